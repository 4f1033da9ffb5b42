/*
 * Recognizes pieces of words in a foreign script, joins chains of them into one segment, and
 * removes web addresses that are really two words. A chain grows piece by piece, each time across
 * a single separator that is the only way on. The merger then adds a segment over the whole chain;
 * if dictionary words are among the pieces, it keeps them and also joins the runs between them.
 * The test for pieces, the separator search and the variants without a final dot serve other steps
 * too.
 */
#include "lexical/analysis/ForeignWords.h"

#include "lexical/analysis/StepTools.h"

using namespace ExpressionMerging;

// Both sets are held by reference, so they must outlive the test.
CForeignPieceTest::CForeignPieceTest(std::uint16_t language)
	: alphabet(Languages::GetAlphabet(language)), punctuators(Languages::GetInterwordPunctuators(language))
{
}

bool CForeignPieceTest::IsForeignWordPiece(const CLexicalSegment& segment) const
{
	constexpr CLexicalSegmentKindSet kinds = {TKind::Word, TKind::RigidForm, TKind::Emergency, TKind::Acronym,
	                                          TKind::Initials};
	if (segment.Lemma == LexicalClassForeignWord)
		return true;
	// One character is enough, provided it is no letter of the language, space, interword
	// punctuator or digit. In a Russian text "x5" passes by its Latin letter, while "55" does not.
	// Segments without lexemes pass only by their lemma, above.
	return kinds.Contains(segment.Kind) && !segment.Lexemes.empty() &&
	       std::ranges::any_of(segment.Text, [this](char16_t character) {
			   return !alphabet.Contains(character) && character != u' ' && !punctuators.Contains(character) &&
		              !Unicode::GetDigits().Contains(character);
		   });
}

const CLexicalSegment* FindSeparatorInChain(const CLexicalStructure& structure, const CLexicalSegment& piece)
{
	const CSegments& following = structure.GetOutgoing(piece.End);
	// A second arc of whatever kind means that the text can be read in another way here, so the
	// chain ends.
	if (following.size() != 1)
		return nullptr;
	const CSegment& sign = *following[0];
	// The signs must stand alone: a segment with the text "--" or "..." has more than one
	// character and doesn't match.
	const bool joins = sign.Kind == TKind::Space || oneOf(u"-/:.")(sign) || IsApostropheSegment(sign);
	return sign.IsSeparator() && joins ? &sign : nullptr;
}

void AddVariantsWithoutFinalDot(const CLexicalAnalyser& analyser, CLexicalStructure& structure,
                                const CLexicalSegment& word)
{
	CArray<CLexicalSegmentPtr> variants;
	word.CreateVariantsWithoutLastCharacter(analyser.GetSemanticDictionary(), variants);
	for (CLexicalSegmentPtr& variant : variants)
		structure.AddOrFindSegment(std::move(variant));
}

namespace {

class CForeignWordMerger {
public:
	CForeignWordMerger(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
		: analyser(analyser), structure(structure), test(structure.Language)
	{
	}

	void Merge()
	{
		const auto beginsChain = [this](const CSegment& piece) {
			return test.IsForeignWordPiece(piece) && !(isDictionaryWord(piece) && piece.RightCompositePart);
		};
		structure.ForEachPositionOfKinds(AnyWordSegmentKinds, [&](int& position) {
			if (const CSegment* const first = LongestOf(structure.GetOutgoing(position), beginsChain)) {
				collectChain(*first);
				// The walk goes on from the end of the chain, so its pieces start no chains of
				// their own. This must be read before merging, which may delete the last piece.
				position = chain.back()->End;
				if (chain.size() > 1)
					mergeChain();
			}
		});
	}

private:
	static constexpr std::uint16_t greek = 0x0408;

	const CLexicalAnalyser& analyser;
	CLexicalStructure& structure;
	const CForeignPieceTest test;
	// Filled anew for each chain. The pointers lead into the structure and hold only until its
	// pieces are deleted.
	CShortArray<const CSegment*, 16> chain;

	const CSegment* NextForeignPiece(const CSegment& piece) const
	{
		const CSegment* const separator = FindSeparatorInChain(structure, piece);
		if (separator == nullptr)
			return nullptr;
		const CSegments& following = structure.GetOutgoing(separator->End);
		// Greek letters beside a sign are a formula.
		const auto hasGreek = [](const CSegment& word) { return Languages::GetAlphabet(greek).ContainsAny(word.Text); };
		// All segments behind the sign are looked at, not just the foreign ones. So outside Greek
		// texts "α-x" is not joined, but "α x" may be.
		if (structure.Language != greek && separator->Kind != TKind::Space &&
		    (hasGreek(piece) || FirstOf(following, hasGreek)))
			return nullptr;
		return LongestOf(following, [this](const CSegment& next) { return test.IsForeignWordPiece(next); });
	}

	void collectChain(const CSegment& first)
	{
		chain.clear();
		chain.push_back(&first);
		while (const CSegment* const next = NextForeignPiece(*chain.back())) {
			// Two acronyms in a row remain two words, though an acronym may follow or precede
			// another kind of piece.
			if ((isDictionaryWord(*next) && next->LeftCompositePart) ||
			    (next->Kind == TKind::Acronym && chain.back()->Kind == TKind::Acronym))
				break;
			chain.push_back(next);
		}
	}

	// A chain with words of the dictionary is one reading among others.
	void mergeChain()
	{
		const auto isWord = [](const CSegment* piece) { return isDictionaryWord(*piece); };
		// The first piece counts as a word even if misspelt; a later one must be spelled
		// correctly.
		const bool isWordy = isWord(chain[0]) || std::ranges::any_of(chain, [&](const CSegment* piece) {
								 return isWord(piece) && !piece->IsSpelledIncorrectly;
							 });
		MergeForeignChain(*chain[0], *chain.back(), isWordy);
		// With pieces U U W U U U, where W is a dictionary word, the first two and the last three
		// are also joined by themselves. The loop runs only for wordy chains, because for others
		// the call above may have deleted the pieces that it would read.
		for (auto first = chain.begin(); isWordy && first != chain.end();) {
			const auto end = std::find_if(first, chain.end(), isWord);
			if (end - first > 1)
				MergeForeignChain(**first, *end[-1], isWordy);
			first = std::find_if_not(end, chain.end(), isWord);
		}
	}

	void MergeForeignChain(const CSegment& first, const CSegment& last, bool isWordy)
	{
		const int begin = first.Begin, end = last.End;
		// A segment that already covers the chain is enough: nothing is added, and the pieces
		// stay.
		if (structure.HasArc(begin, end))
			return;
		CLexicalSegmentPtr segment =
			analyser.CreateSegment(structure, begin, end, TKind::Emergency, LexicalClassForeignWord);
		if (segment->Lexemes.empty())
			return;
		TakeCompositeEdges(*segment, first, last);
		// The pointer is empty after the move, but the variants below still need the segment.
		const CSegment& joined = *segment;
		structure.AddSegment(std::move(segment));

		const bool endsWithDot = structure.HasFullStopSegment(end - 1, end);
		if (endsWithDot)
			AddVariantsWithoutFinalDot(analyser, structure, joined);
		// For a chain at 0–12 that ends with a full stop the range is 0–11, which leaves out the
		// stop's own segment at 11–12.
		if (!isWordy)
			structure.DeleteRange(begin, endsWithDot ? end - 1 : end);
	}
};

} // namespace

void mergeForeignWords(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	CForeignWordMerger(analyser, structure).Merge();
}

void FilterUrlsBetweenWords(CLexicalStructure& structure)
{
	if (Languages::GetPrimaryLanguage(structure.Language) != Languages::PL_Russian)
		return;
	// Each side of the dot must be covered by a single dictionary word. In "дом.Он" these are 0–3
	// and 4–6, with the dot at 3–4. An address not marked as rare is kept.
	const auto isTwoWords = [&structure](const CSegment& address) {
		if (address.Kind != TKind::Expression || !address.IsRare || address.Lemma != LexicalClassURL)
			return false;
		const CSegment* const dot = structure.FindSegmentWithText(u".", address.Begin, address.End);
		return dot != nullptr && structure.HasSegmentOfKinds(DictionaryWordSegmentKinds, address.Begin, dot->Begin) &&
		       structure.HasSegmentOfKinds(DictionaryWordSegmentKinds, dot->End, address.End);
	};
	structure.ForEachPositionOfKinds({TKind::Expression}, [&](int position) {
		if (CSegment* const address = FirstOf(structure.GetOutgoing(position), isTwoWords))
			structure.DeleteSegmentWithDeadEnds(address);
	});
}
