/*
 * Compares two stretches of text by dynamic programming over their segment graphs. align fills a
 * table with the lowest penalty for reaching each pair of offsets; alignSegments and alignLemmas
 * run it with different costs for skipping a segment and for pairing two. Calculate adds both
 * results and spreads them over the words of the stretch that has fewer. Penalties are positive
 * all the way and change sign only when the quality is made.
 */
#include "lexical/graph/LexicalStructureMatcher.h"

#include "modules/letters/Letters.h"

namespace {

// Real penalties are 0 or more, so -1 cannot be mistaken for one, but it must be tested for before
// anything is added up.
constexpr int NoWay = -1; // in place of a penalty
constexpr int DifferentWord = 1024;
constexpr int DifferentForm = 51;

// The lowest penalty of every way to come to a place in both texts at once.
class CAlignmentTable {
public:
	static constexpr std::int64_t NotReached = UnsetQuality.Units();

	// The cast comes before the multiplication, so that the product is formed in std::size_t and
	// not in int.
	CAlignmentTable(int rows, int columns) : columns(columns), penalties(std::size_t(rows) * columns, NotReached)
	{
		penalties[0] = 0;
	}

	std::int64_t Get(int row, int column) const { return penalties[std::size_t(row) * columns + column]; }
	void Offer(int row, int column, std::int64_t penalty)
	{
		std::int64_t& known = penalties[std::size_t(row) * columns + column];
		known = std::min(known, penalty);
	}

private:
	const int columns;
	CArray<std::int64_t> penalties;
};

int matchForms(const CLexicalSegment& source, const CLexicalSegment& target, bool areTextsEqual)
{
	// Equal texts are not enough: the segments must also cover the same number of positions, or
	// the pair costs 51.
	return areTextsEqual && source.End - source.Begin == target.End - target.Begin ? 0 : DifferentForm;
}

} // namespace

// A segment that one text has more costs skip(segment), two that stand for each other cost match(source, target).
template <class TSkip, class TMatch>
std::int64_t CLexicalStructureMatcher::align(TSkip skip, TMatch match) const
{
	// One row and column more than the lengths, because offsets include both ends: lengths 5 and 7
	// need 6 by 8 cells.
	CAlignmentTable table(source.GetLength() + 1, target.GetLength() + 1);
	const auto forEachSegment = [&skip](const CLexicalStretch& stretch, int offset, auto function) {
		for (const CLexicalSegment* const segment : stretch.Structure.GetOutgoing(stretch.Begin + offset)) {
			// A segment that runs over the end of the stretch, or that skip refuses, is not handed
			// on at all. It can thus be neither skipped nor matched, which is how overlays are
			// kept out of both alignments.
			const int skipPenalty = segment->End <= stretch.End ? skip(*segment) : NoWay;
			if (skipPenalty != NoWay)
				function(*segment, segment->End - stretch.Begin, skipPenalty);
		}
	};
	// Going upwards works because segments lead to higher offsets: a cell has received its offers
	// before it is read.
	for (int i = 0; i <= source.GetLength(); ++i) {
		for (int k = 0; k <= target.GetLength(); ++k) {
			const std::int64_t penalty = table.Get(i, k);
			if (penalty >= CAlignmentTable::NotReached)
				continue;
			forEachSegment(source, i, [&](const CLexicalSegment& ofSource, int sourceEnd, int sourceSkip) {
				table.Offer(sourceEnd, k, penalty + sourceSkip);
				// Pairing moves on in both texts at once. Two different words cost 1024 as a pair,
				// but 2048 when each is skipped.
				forEachSegment(target, k, [&](const CLexicalSegment& ofTarget, int targetEnd, int) {
					const int matchPenalty = match(ofSource, ofTarget);
					if (matchPenalty != NoWay)
						table.Offer(sourceEnd, targetEnd, penalty + matchPenalty);
				});
			});
			forEachSegment(target, k, [&](const CLexicalSegment&, int targetEnd, int targetSkip) {
				table.Offer(i, targetEnd, penalty + targetSkip);
			});
		}
	}
	return table.Get(source.GetLength(), target.GetLength());
}

std::int64_t CLexicalStructureMatcher::alignSegments() const
{
	const auto skip = [](const CLexicalSegment& segment) {
		return segment.IsOverlay() ? NoWay : SpacingSegmentKinds.Contains(segment.Kind) ? 0 : DifferentWord;
	};
	const auto match = [language = source.Structure.Language](const CLexicalSegment& first,
	                                                          const CLexicalSegment& second) {
		if (first.Kind != second.Kind)
			return NoWay;
		if (first.IsSeparator())
			return first.Punctuators == second.Punctuators ? 0 : DifferentWord;
		if (DictionaryWordSegmentKinds.Contains(first.Kind)) {
			if (first.Lemma == second.Lemma)
				return matchForms(first, second, first.Text == second.Text);
			// Where either word is surely grammatical, different lemmas may not stand for each
			// other, and both have to be skipped.
			return first.IsSureGrammatical || second.IsSureGrammatical ? NoWay : DifferentWord;
		}
		return Unicode::AreCaseInsensitiveEqual(first.Text, second.Text, language, Unicode::SP_Inner)
		           ? matchForms(first, second, true)
		           : DifferentWord;
	};
	return align(skip, match);
}

std::int64_t CLexicalStructureMatcher::alignLemmas() const
{
	const auto skip = [](const CLexicalSegment& segment) {
		return segment.IsOverlay() ? NoWay : segment.IsSeparator() ? 0 : DifferentWord;
	};
	// Only the lemma counts here, so another form of the same word costs nothing in this
	// alignment, though it costs 51 in the other.
	const auto match = [](const CLexicalSegment& first, const CLexicalSegment& second) {
		if (!first.IsWordLike() || !second.IsWordLike())
			return NoWay;
		return first.Lemma == second.Lemma ? 0 : DifferentWord;
	};
	return align(skip, match);
}

CQuality CLexicalStructureMatcher::Calculate() const
{
	const auto countWords = [](const CLexicalStretch& stretch) {
		return stretch.Structure.CountSegmentsOfKinds(AnyWordSegmentKinds, stretch.Begin, stretch.End);
	};
	const std::int64_t penalty = alignSegments() + alignLemmas();
	const int wordCount = std::min(countWords(source), countWords(target));
	// The limit is 512 a word. Of 10 words, one replaced by another costs 1024 in each alignment:
	// 2048 is below 5120, and the quality is -204. Without words the limit is 0, which no penalty
	// falls below, so the division by zero is not reached.
	const std::int64_t tooMuch = std::int64_t{wordCount} * 512;
	return penalty < tooMuch ? CQuality(static_cast<std::int32_t>(-penalty / wordCount)) : ImpossibleQuality;
}
