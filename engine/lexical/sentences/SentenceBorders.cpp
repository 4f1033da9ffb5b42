#include "foundation/Constants.h"
#include "lexical/sentences/SentenceDivision.h"
#include "lexical/sentences/SentenceSigns.h"

#include <ranges>

// To a construction all words are alike, so "in the U.S. The cat" reads as well with a border as without. Whoever has
// no tree to tell them apart takes the longer sentence; so what the writing makes plain is settled here.

namespace {

bool isQuotationMark(char16_t sign) { return std::ranges::count(std::u16string_view(u"\"'«»‘’“”„"), sign) > 0; }

// IsCapitalized alone also holds for a word without letters.
bool hasCapitalLetter(const CLexicalSegment& word) { return !word.CaseTypes.IsEmpty() && IsCapitalized(word); }

class CBorderJudge {
public:
	CBorderJudge(const CTextInterval& interval, const CMainHeader& header)
		: structure(interval.Structure), end(interval.End), unitGrammeme(header.AfterNumberGrammeme)
	{
	}

	// Above 0 if the sentence surely ends where it does, below if it hardly does.
	int Rate(const CBracketedSegment& sentence) const
	{
		if (sentence.End == end)
			return 0;
		if (!structure.HasOutgoingSegmentOfKinds(SpacingSegmentKinds, sentence.End))
			return -2; // outweighs what the next one gains by losing its opening mark
		const CLexicalSegment* const next = findNextWord(sentence.End);
		if (next == nullptr || !hasCapitalOfSentence(*next))
			return 0;
		const TEnding ending = classify(sentence);
		if (ending == TEnding::FullStop)
			return 0;
		return ending == TEnding::BeforeNoName || isFunctionWord(*next) ? 1 : 0;
	}

private:
	enum class TEnding {
		FullStop,     // only brackets carry a sentence over it, and these are the dictionary's business
		BeforeName,   // "the U.S. Army", "“Why?” Smith asked"
		BeforeNoName, // "31.20.", "5 lbs.", "etc.", "…"
	};

	const CLexicalStructure& structure;
	const int end;
	const TGrammeme unitGrammeme;

	TEnding classify(const CBracketedSegment& sentence) const
	{
		bool isOwned = false;
		for (const CLexicalSegment* word : structure.GetIncoming(sentence.End)) {
			if (word->IsWordLike() && word->Begin > sentence.Begin && closesPhrase(*word))
				return TEnding::BeforeNoName;
			isOwned |= word->IsWordLike();
		}
		const std::u16string_view text = structure.GetText(sentence.Begin, sentence.End);
		if (isOwned || (isQuotationMark(text.front()) && isQuotationMark(text.back())))
			return TEnding::BeforeName;
		return text.substr(sentence.InternalEnd - sentence.Begin) == u"." ? TEnding::FullStop : TEnding::BeforeNoName;
	}

	// A number, its unit, or the end of a list.
	bool closesPhrase(const CLexicalSegment& word) const
	{
		constexpr std::u16string_view endsOfLists[] = {u"etc.", u"т. д.", u"т. п.", u"др.", u"пр."};
		if (hasCapitalLetter(word))
			return false; // an initial, which may spell a unit
		return word.Lemma == LexicalClassEnumeration || AllLexemesCarry(word, unitGrammeme) ||
		       (AnyLexemeCarries(word, unitGrammeme) && followsNumber(word)) || // «1988 г.», but «г. Тверь»
		       std::ranges::count(endsOfLists, std::u16string_view(word.Lemma)) > 0;
	}

	bool followsNumber(const CLexicalSegment& word) const
	{
		const int endBefore = structure.SkipBackwardOverKinds(SpaceSegmentKinds, word.Begin);
		return structure.HasIncomingSegmentOfKinds({TLexicalSegmentKind::Number}, endBefore);
	}

	// The shortest reading: longer ones are made of several words.
	const CLexicalSegment* findNextWord(int position) const
	{
		for (; position < end; ++position) {
			const CLexicalSegment* shortest = nullptr;
			for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
				if (segment->IsWordLike() && (shortest == nullptr || segment->End < shortest->End))
					shortest = segment;
			}
			if (shortest != nullptr)
				return shortest;
		}
		return nullptr;
	}

	static bool hasCapitalOfSentence(const CLexicalSegment& word)
	{
		return hasCapitalLetter(word) &&
		       !word.ClassifyingCaseTypes.ContainsAny({Morphology::WCT_Proper, Morphology::WCT_Upper});
	}

	// "A." is an initial.
	bool isFunctionWord(const CLexicalSegment& word) const
	{
		return word.IsSureGrammatical && !structure.GetText(word.End, end).starts_with(u'.');
	}
};

} // namespace

// Of the best divisions those stay whose borders are rated highest.
void CSentenceDivision::keepPlainestDivisions()
{
	const auto overlap = [](const CBracketedSegment* one, const CBracketedSegment* next) {
		return next->Begin < one->End;
	};
	if (std::ranges::adjacent_find(reachableSentences, overlap) == reachableSentences.end())
		return;

	struct CStep {
		CBracketedSegment* Sentence;
		int From, To, Rating;
	};
	const auto nodeAt = [this](int position) {
		return std::min(interval.Structure.SkipForwardOverKinds(SpacingSegmentKinds, position), interval.End) -
		       interval.Begin;
	};
	const CBorderJudge judge(interval, context.Dictionary->Header());
	CArray<CStep> steps; // in the order of their begins
	for (CBracketedSegment* sentence : reachableSentences)
		steps.push_back({sentence, nodeAt(sentence->Begin), nodeAt(sentence->End), judge.Rate(*sentence)});

	constexpr int unreached = std::numeric_limits<int>::min() / 4;
	CArray<int> before(nodeAt(interval.End) + 1, unreached), behind = before;
	before[nodeAt(interval.Begin)] = behind.back() = 0;
	for (const CStep& step : steps)
		before[step.To] = std::max(before[step.To], before[step.From] + step.Rating);
	for (const CStep& step : steps | std::views::reverse)
		behind[step.From] = std::max(behind[step.From], behind[step.To] + step.Rating);
	for (const CStep& step : steps) {
		if (before[step.From] + step.Rating + behind[step.To] < before.back()) {
			log.LogSegmentMessage(*step.Sentence, u"another division is plainer");
			step.Sentence->IsReachableSentence = false;
		}
	}
}
