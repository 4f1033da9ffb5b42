/*
 * Weighs unknown words, misspelt words and acronyms against the other readings of the same text,
 * and deletes, reprices, joins or adds segments in the structure it is given. Rivals are found by
 * position: twins share both Begin and End, so the steps search the arcs that leave or enter one
 * position. The chain merger follows pieces across separators, adds one segment over the whole
 * chain, then deletes the unknown pieces inside it unless the chain has a real word. The last step
 * reads the overlays that mark sentences, so these must be in the structure before it runs.
 */
#include "lexical/analysis/EmergencySteps.h"

#include "dictionary/words/Lexeme.h"
#include "lexical/analysis/ForeignWords.h"
#include "lexical/analysis/StepTools.h"

using namespace ExpressionMerging;

static bool isEmergencySegment(const CSegment& segment) { return segment.Kind == TKind::Emergency; }
static bool isCapitalizedLemma(const CSegment& word)
{
	return word.ClassifyingCaseTypes.ContainsAny(CapitalizedCaseTypes);
}
static bool isCorrectlySpelledWord(const CSegment& word)
{
	return isDictionaryWord(word) && !word.IsSpelledIncorrectly;
}

// Wrong in its capitals or its accents, say.
static bool isMisspelledAtNoCost(const CSegment& word)
{
	return word.IsSpelledIncorrectly && isDictionaryWord(word) && word.SpellingCorrectionCost == CQuality();
}

// The twin must cover exactly the same positions. Overlays don't count, because FirstOf skips
// them.
static bool hasCorrectTwin(const CLexicalStructure& structure, const CSegment& segment)
{
	return FirstOf(structure.GetOutgoing(segment.Begin), [&segment](const CSegment& twin) {
		return twin.End == segment.End && isCorrectlySpelledWord(twin);
	});
}

// --- Filters

// An unknown word that takes the place of the fallback becomes one itself.
static bool IsRedundantCompositeFallback(const CLexicalStructure& structure, const CSegment& fallback)
{
	// Stays true until the walk meets the fallback itself, so it tells whether the other one
	// stands before it in the list. Of two fallbacks with like capitals the later is redundant and
	// the earlier stays, whichever is tested first.
	bool isEarlier = true;
	for (CSegment* other : structure.GetOutgoing(fallback.Begin)) {
		isEarlier &= other != &fallback;
		if (other == &fallback || other->End != fallback.End || other->LeftCompositePart || other->RightCompositePart)
			continue;
		const bool isWrittenAlike = isCapitalizedLemma(*other) == isCapitalizedLemma(fallback);
		// A reading that is neither unknown nor a fallback wins whatever its capitals.
		if (!isEmergencySegment(*other)) {
			if (!other->IsCompositeFallback)
				return true;
		} else if (!other->IsCompositeFallback) {
			// The test also writes: a plain unknown word takes over the mark if its capitals
			// match, or if the fallback is capitalized. In the second case alone nothing is
			// settled yet, and the loop goes on with both in place.
			other->IsCompositeFallback = isWrittenAlike || isCapitalizedLemma(fallback);
			if (isWrittenAlike)
				return true;
		} else if (isEarlier && isWrittenAlike) {
			return true;
		}
	}
	return false;
}

void mergeEmergencyCompositeArcs(CLexicalStructure& structure)
{
	ForEachSegmentFromLast(structure, {TKind::Emergency}, [&structure](CSegment* segment) {
		if (segment->IsCompositeFallback && IsRedundantCompositeFallback(structure, *segment))
			structure.DetachSegment(segment);
	});
}

// A word without lexemes passes too. One that has lexemes needs at least one with a normal
// meaning.
static bool isReliableWord(const CSegment& word)
{
	return isCorrectlySpelledWord(word) &&
	       (word.Lexemes.empty() || std::ranges::any_of(word.Lexemes, &CLexeme::HasNormalMeaning));
}

// Ascending, each once.
static CArray<int> findEndsOfEmergencySegments(const CLexicalStructure& structure)
{
	CArray<int> ends;
	// Positions are kept rather than pointers, since the caller deletes segments while it goes
	// through the result.
	ForEachSegmentFromLast(structure, {TKind::Emergency},
	                       [&](const CSegment* unknown) { ends.push_back(unknown->End); });
	// Sorting must come first, because unique drops only neighbours that are equal: 9, 5, 9
	// becomes 5, 9, 9 and then 5, 9.
	std::ranges::sort(ends);
	ends.erase(std::ranges::unique(ends).begin(), ends.end());
	return ends;
}

void filterEmergencySegments(CLexicalStructure& structure)
{
	for (const int position : findEndsOfEmergencySegments(structure)) {
		const CSegments& ending = structure.GetIncoming(position);
		// A single arc has no rival, so the search is spared.
		const CSegment* const reliable = ending.size() > 1 ? LongestOf(ending, isReliableWord) : nullptr;
		if (reliable == nullptr)
			continue;
		// With a reliable word at 4–10, unknown words at 4–10 and 7–10 go, while one at 2–10 stays
		// because it begins earlier. A capitalized unknown word also stays if a segment of kind
		// Word covers the same positions, as it may be a name.
		const auto isNeedless = [&structure, from = reliable->Begin](const CSegment& unknown) {
			return isEmergencySegment(unknown) && unknown.Begin >= from &&
			       !(isCapitalizedLemma(unknown) &&
			         structure.HasSegmentOfKind(TKind::Word, unknown.Begin, unknown.End));
		};
		DeleteSegmentsAt(structure, &CLexicalStructure::GetIncoming, position, isNeedless);
	}
}

void filterIncorrectlySpelledSegments(CLexicalStructure& structure)
{
	// A text without capitals says nothing by the lack of one.
	const bool isAllLowerCase = !LettersSets::UppercaseLetters.ContainsAny(structure.GetText()) &&
	                            LettersSets::LowercaseLetters.ContainsAny(structure.GetText());
	ForEachSegmentFromLast(structure, DictionaryWordSegmentKinds, [&](CSegment* word) {
		if (!isMisspelledAtNoCost(*word) || !hasCorrectTwin(structure, *word))
			return;
		// Four cases follow from the two flags. Up to three characters, the word is deleted in a
		// text with capitals and gets a cost in one without. From four characters on, it gets a
		// cost in a text with capitals and is left as it is in one without.
		const bool isShort = lengthOf(*word) <= 3;
		if (isShort == isAllLowerCase)
			word->SpellingCorrectionCost = QualityUnit;
		else if (isShort)
			structure.DeleteSegmentWithDeadEnds(word);
	});
}

// --- Chains of foreign words and acronyms

namespace {

// Joins at most one chain a call. Chains that already have an arc over their whole length are only
// cleared of their pieces on the way.
class CEmergencyChainMerger {
public:
	CEmergencyChainMerger(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
		: analyser(analyser), structure(structure), test(structure.Language)
	{
	}

	void Merge()
	{
		constexpr CLexicalSegmentKindSet kinds = {TKind::Acronym, TKind::Emergency};
		const int limit = structure.GetEnd();
		// The search goes on one position after the last begin, not after the chain. Where the
		// pieces of a joined chain were kept, its tail is therefore looked at as a chain of its
		// own.
		for (int position = structure.GetBegin();
		     (position = structure.FindPositionOfKinds(kinds, position, limit)) < limit; ++position) {
			const CSegment* const first = findLongestPiece(position, isPiece);
			// A piece that ends together with a dictionary word begun earlier is only the tail of
			// that word, and must not start a chain.
			if (first == nullptr || isEndOfLongerWord(*first))
				continue;
			const CChain chain = followChain(*first);
			if (chain.Last == first)
				continue;
			const int end = chain.Last->End;
			const bool endsWithDot = FirstOf(structure.GetIncoming(end), withText(u".")) != nullptr;
			// The pass ends here even if no segment could be made. The structure may have changed,
			// and the chain's pointers with it.
			if (!structure.HasArc(position, end))
				return addJoined(chain, endsWithDot);
			// The dot shortens the range only if a reading without it, ending at end - 1, is there
			// as well.
			if (!chain.HasRealWord)
				deletePieces(position, end, endsWithDot && structure.HasArc(position, end - 1));
		}
	}

private:
	// First and Last are the same segment when nothing could be joined. They point into the
	// structure, so they must be read before any piece is deleted.
	struct CChain {
		const CSegment* First;
		const CSegment* Last;
		bool HasRealWord; // as another reading of a piece
		// One foreign piece is enough. It makes the joined segment a foreign word instead of an
		// acronym.
		bool IsForeign;
	};

	const CLexicalAnalyser& analyser;
	CLexicalStructure& structure;
	const CForeignPieceTest test;

	static bool isPiece(const CSegment& segment)
	{
		return segment.Kind == TKind::Acronym ||
		       (isEmergencySegment(segment) && segment.Lemma == LexicalClassForeignWord);
	}

	// None where a part of a compound reaches as far.
	template <class TTest>
	const CSegment* findLongestPiece(int position, TTest isCandidate) const
	{
		const CSegment* longest = nullptr;
		int furthest = position;
		for (const CSegment* segment : structure.GetOutgoing(position)) {
			// At equal length the compound part wins in either order: it may replace a candidate
			// that reaches as far, while a candidate must reach farther than what was found
			// before.
			if (segment->IsCompositePartChecked ? segment->End >= furthest
			                                    : segment->End > furthest && isCandidate(*segment)) {
				longest = segment->IsCompositePartChecked ? nullptr : segment;
				furthest = segment->End;
			}
		}
		return longest;
	}

	bool isEndOfLongerWord(const CSegment& piece) const
	{
		return FirstOf(structure.GetIncoming(piece.End),
		               [&piece](const CSegment& word) { return isDictionaryWord(word) && word.Begin < piece.Begin; });
	}
	bool isBeginOfLongerWord(const CSegment& piece) const
	{
		return FirstOf(structure.GetOutgoing(piece.Begin),
		               [&piece](const CSegment& word) { return isDictionaryWord(word) && word.End > piece.End; });
	}

	const CSegment* findNextPiece(const CSegment& piece) const
	{
		const CSegment* const separator = FindSeparatorInChain(structure, piece);
		if (separator == nullptr)
			return nullptr;
		const bool isApostrophe = IsApostropheSegment(*separator);
		const bool isJoiningSign = !isApostrophe && separator->Kind != TKind::Space;
		// An apostrophe joins only if one side is a single character, as in "l'amour". A number
		// classed as foreign may follow a sign such as a hyphen, but not a space or an apostrophe.
		return findLongestPiece(separator->End, [&](const CSegment& next) {
			const bool isForeignNumber = next.Kind == TKind::Number && next.Lemma == LexicalClassForeignWord;
			return (isPiece(next) || (isJoiningSign && isForeignNumber)) &&
			       (!isApostrophe || lengthOf(piece) == 1 || lengthOf(next) == 1);
		});
	}

	CChain followChain(const CSegment& first) const
	{
		// For the first piece a correct word of whatever length from the same begin counts as
		// real; later pieces need one of exactly their own length.
		CChain chain = {&first, &first, FirstOf(structure.GetOutgoing(first.Begin), isCorrectlySpelledWord) != nullptr,
		                test.IsForeignWordPiece(first)};
		// The chain stops before a piece that begins a longer dictionary word, so that word is not
		// cut in two.
		for (const CSegment* next; (next = findNextPiece(*chain.Last)) != nullptr && !isBeginOfLongerWord(*next);) {
			chain.Last = next;
			chain.HasRealWord |= hasCorrectTwin(structure, *next);
			chain.IsForeign |= test.IsForeignWordPiece(*next);
		}
		return chain;
	}

	void addJoined(const CChain& chain, bool endsWithDot)
	{
		// Copied, because deletePieces may delete the segments that the chain points to.
		const int begin = chain.First->Begin, end = chain.Last->End;
		CLexicalSegmentPtr joined =
			chain.IsForeign ? analyser.CreateSegment(structure, begin, end, TKind::Emergency, LexicalClassForeignWord)
							: analyser.CreateSegment(structure, begin, end, TKind::Acronym, LexicalClassAcronym);
		if (joined->Lexemes.empty())
			return;
		TakeCaseTypes(*joined, *chain.First);
		TakeCompositeEdges(*joined, *chain.First, *chain.Last);
		// The variants are made from the joined segment, so this must precede the move below.
		if (structure.HasFullStopSegment(end - 1, end))
			AddVariantsWithoutFinalDot(analyser, structure, *joined);
		structure.AddOrFindSegment(std::move(joined));
		if (!chain.HasRealWord)
			deletePieces(begin, end, endsWithDot);
	}

	void deletePieces(int begin, int end, bool endsWithDot)
	{
		// A joined segment neither begins nor ends at an inner position, so it survives. For 0–10
		// the loop visits 1 to 8, or 1 to 7 with a dot; position 9, where a variant without the
		// dot ends, is left alone. Acronyms stay in either case.
		for (int position = begin + 1; position <= end - (endsWithDot ? 3 : 2); ++position) {
			DeleteSegmentsAt(structure, &CLexicalStructure::GetOutgoing, position, isEmergencySegment);
			DeleteSegmentsAt(structure, &CLexicalStructure::GetIncoming, position, isEmergencySegment);
		}
	}
};

} // namespace

void mergeEmergencySegments(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	CEmergencyChainMerger(analyser, structure).Merge();
}

// --- Words of idioms

static bool isWordOfIdiomsOnly(const CSegment& word)
{
	return isDictionaryWord(word) && word.HasOnlyIdiomaticLexemes();
}

// An unknown word of the same length also counts as another reading. Once one has been added, a
// second idiomatic word at those positions asks for no more.
static bool hasIdiomaticReadingsOnly(const CLexicalStructure& structure, const CSegment& word)
{
	return isWordOfIdiomsOnly(word) && !FirstOf(structure.GetOutgoing(word.Begin), [&word](const CSegment& other) {
			   return other.End == word.End && !isWordOfIdiomsOnly(other);
		   });
}

void backupIdiomaticSegmentsWithUnknown(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	std::optional<CLexicalStructure> unknownWords; // few texts need it
	structure.ForEachPositionOfKinds(DictionaryWordSegmentKinds, [&](int position) {
		// By index, and with the size read anew, because the loop adds segments to the very list
		// it walks.
		for (int i = 0; i < structure.GetOutgoing(position).size(); ++i) {
			const CSegment& word = *structure.GetOutgoing(position)[i];
			if (!hasIdiomaticReadingsOnly(structure, word) ||
			    (word.End < structure.GetEnd() && structure.GetOutgoing(word.End).empty()))
				continue;
			if (!unknownWords)
				unknownWords.emplace(structure.GetBegin(), structure.AnalysedText, structure.Language);
			analyser.RunEmergencyModel(position, *unknownWords);
			// A copy, since detaching a segment changes the list in the scratch structure. Unknown
			// words of other lengths remain there and never reach the real one.
			const CSegments found = unknownWords->GetOutgoing(position);
			for (CSegment* unknown : found) {
				if (unknown->End == word.End)
					structure.AddOrFindSegment(unknownWords->DetachSegment(unknown));
			}
		}
	});
}

// --- Texts without capitals

static bool isNameWithoutItsCapital(const CSegment& word)
{
	return isMisspelledAtNoCost(word) && word.CaseTypes.Contains(Morphology::WCT_Lower) &&
	       !word.ClassifyingCaseTypes.Contains(Morphology::WCT_Lower) && !word.IsCompositePartChecked &&
	       !word.LeftCompositePart && !word.RightCompositePart;
}

static void deleteUnknownTwinsOfNames(CLexicalStructure& structure, int position)
{
	ForEachFromLast(structure, &CLexicalStructure::GetOutgoing, position, [&](CSegment* unknown) {
		if ((isEmergencySegment(*unknown) || unknown->Kind == TKind::Acronym) &&
		    FirstOf(structure.GetOutgoing(position), [unknown](const CSegment& name) {
				return name.End == unknown->End && isNameWithoutItsCapital(name);
			}))
			structure.DetachSegment(unknown);
	});
}

void deleteLowerCaseEmergencyAlternatives(CLexicalStructure& structure)
{
	CSortedSet<int> sentenceBegins = {structure.GetBegin()}; // behind nothing but separators
	int sentenceEnd = structure.GetBegin();
	// The bound grows during the walk. If a space covers 0–1 and a suitable sentence 1–20,
	// position 1 becomes a begin, the end moves to 20, and positions 1 to 19 are cleared. Without
	// such a sentence nothing is deleted.
	for (int position = structure.GetBegin(); position < sentenceEnd || position <= *sentenceBegins.rbegin();
	     ++position) {
		if (sentenceBegins.contains(position)) {
			for (const CSegment* segment : structure.GetOutgoing(position)) {
				if (segment->IsSeparator())
					sentenceBegins.insert(segment->End);
				else if (segment->IsOverlay() && segment->IsMainSentence &&
				         segment->BracketedConstructionsCapitalization.Contains(SembraEngine::TC_Normal))
					sentenceEnd = std::max(sentenceEnd, segment->End);
			}
		}
		if (position < sentenceEnd)
			deleteUnknownTwinsOfNames(structure, position);
	}
}
