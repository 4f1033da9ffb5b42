/*
 * Measures one stretch of a lexical graph for the search for sentence borders. The constructor
 * makes a table of word counts, on which CountWords and FindFurthestSentenceEnd rest; a second
 * table, of crossing segments, is made on first request. Both are indexed by the distance from
 * Begin, while the methods take and return positions of the whole structure.
 */
#include "lexical/sentences/TextInterval.h"

CTextInterval::CTextInterval(const CLexicalStructure& structure, const CTextMarkup& markup, int begin, int end)
	: Structure(structure), Markup(markup), Begin(begin), End(end), wordCounts(end - begin + 1)
{
	int most = 0;
	for (int position = begin; position <= end; ++position) {
		structure.PrefetchAhead(position);
		// The running maximum carries a count over blanks and the insides of words, so the table
		// never falls, as the binary search in FindFurthestSentenceEnd needs. Words at 0..2 and
		// 3..5 give 0, 0, 1, 1, 1, 2.
		most = wordCounts[position - begin] = std::max(most, wordCounts[position - begin]);
		if (position == end)
			break;
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (!segment->IsWordLike() || segment->End > end)
				continue;
			int& count = wordCounts[segment->End - begin];
			count = std::max(count, most + (segment->RightCompositePart ? 0 : 1));
		}
	}
}

int CTextInterval::CountWords(int from, int to) const
{
	Verify(Begin <= from && from <= to, "words are counted inside the interval");
	return wordCounts[std::min(to, End) - Begin] - wordCounts[from - Begin];
}

int CTextInterval::FindFurthestSentenceEnd(int position, int maxWords) const
{
	Verify(Begin <= position && position < End && maxWords >= 0, "a sentence begins inside the interval");
	// The first position with more than maxWords words behind the start, or End + 1 when there is
	// none; the loop is then skipped and End returned.
	const int firstBeyond = static_cast<int>(std::upper_bound(wordCounts.begin() + (position - Begin), wordCounts.end(),
	                                                          wordCounts[position - Begin] + maxWords) -
	                                         wordCounts.begin()) +
	                        Begin;
	for (int beyond = firstBeyond; beyond < End; ++beyond) {
		if (!canEndSentence(position, beyond))
			continue;
		// Gives the last permitted end within the limit. Without one the sentence runs on to the
		// first permitted end behind it, and so exceeds maxWords.
		for (int end = firstBeyond - 1; end > position + 1; --end) {
			if (canEndSentence(position, end))
				return end;
		}
		return beyond;
	}
	return End;
}

int CTextInterval::EndOfPunctuationRun(int position) const
{
	// Positions that the run reaches, ascending.
	CShortArray<int, 16> reached;
	reached.push_back(position);
	// The list grows while it is walked. A segment ends behind its beginning, so insertions land
	// after i and the order holds.
	for (int i = 0; i < reached.size(); ++i) {
		if (reached[i] >= End)
			break;
		for (const CLexicalSegment* segment : Structure.GetOutgoing(reached[i])) {
			if (!segment->IsSeparator() || segment->End > End)
				continue;
			const int* place = std::lower_bound(reached.begin(), reached.end(), segment->End);
			if (place == reached.end() || *place != segment->End)
				reached.insert(place, segment->End);
		}
	}
	return reached.back();
}

void CTextInterval::countCrossingSegments() const
{
	crossingCounts.assign(End - Begin + 1, 0);
	for (int position = Begin; position < End; ++position) {
		for (const CLexicalSegment* segment : Structure.GetOutgoing(position)) {
			if (segment->IsOverlay() || segment->End > End || segment->End - segment->Begin <= 1)
				continue;
			// A segment 3..6 lies over 4 and 5: one is added at 4 and taken off at 6, and the
			// summation below fills in what is between.
			++crossingCounts[segment->Begin + 1 - Begin];
			--crossingCounts[segment->End - Begin];
		}
	}
	for (std::size_t i = 1; i < crossingCounts.size(); ++i)
		crossingCounts[i] += crossingCounts[i - 1];
}

int CTextInterval::CountCrossingSegments(int position) const
{
	if (position <= Begin || position >= End)
		return 0;
	// An empty table means that nothing was counted yet; a filled one has at least two entries.
	if (crossingCounts.empty())
		countCrossingSegments();
	return crossingCounts[position - Begin];
}

bool CTextInterval::IsInsideShortBrackets(int sentenceStart, int position) const
{
	constexpr int distance = 30;
	constexpr std::u16string_view openings = u"([«", closings = u")]»";
	for (std::size_t i = 0; i < openings.size(); ++i) {
		const std::u16string_view openingText = openings.substr(i, 1), closingText = closings.substr(i, 1);
		const CLexicalSegment* opening =
			Structure.FindSegmentWithTextBackward(openingText, position, position - distance);
		if (opening == nullptr || opening->Begin < std::max(sentenceStart, Begin) ||
		    Structure.FindSegmentWithText(closingText, opening->End, position) != nullptr)
			continue;
		const CLexicalSegment* closing = Structure.FindSegmentWithText(closingText, position, position + distance);
		// Each search may go 30 characters its own way, so the whole inside is measured again
		// here: 20 before the position and 15 behind it are too many.
		if (closing != nullptr && closing->End <= End && closing->Begin - opening->End <= distance &&
		    Structure.FindSegmentWithText(openingText, position, closing->Begin) == nullptr)
			return true;
	}
	return false;
}

bool CTextInterval::EndsWithForbiddenAbbreviation(int position, const SembraEngine::ISegmentationRules* rules) const
{
	if (rules == nullptr)
		return false;
	// A negative option leaves the loop without a round.
	const int maxLength = std::min(rules->GetOption(), position - Structure.GetBegin()); // hosts may set any number
	for (int length = 1; length <= maxLength; ++length) {
		const int begin = position - length;
		const auto& words = Structure.GetOutgoing(begin);
		// The text looked up must begin where a word begins, so the tail of a longer word does not
		// match.
		if (std::any_of(
				words.begin(), words.end(),
				[position](const CLexicalSegment* word) { return word->IsWordLike() && word->End <= position; }) &&
		    rules->HasWord(Structure.GetText(begin, position), Structure.Language))
			return true;
	}
	return false;
}
