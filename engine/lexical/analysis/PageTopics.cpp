// How the words of a lexical structure tell a page what it is about.

#include "context/PageContext.h"
#include "context/TopicDataCollector.h"
#include "dictionary/words/PragmaticClass.h"
#include "lexical/graph/LexicalStructure.h"

namespace {

using CLexemeScores = CArray<CTopicDataCollector::CLexemeScore>;

// Shares a weight out among the lexemes of a segment that fit one of the given grammar value sets, by how frequent they
// are.
void distribute(const CTopicStatistics& statistics, const CLexicalSegment& segment,
                const CDynamicBitSet* grammarValueSets, double weight, CLexemeScores& shares)
{
	// Without a selection, or with an empty one, each lexeme fits. Otherwise one selected set that
	// is null or suits the lexeme is enough.
	const auto fits = [&](const CLexeme& lexeme) {
		if (grammarValueSets == nullptr || grammarValueSets->IsEmpty())
			return true;
		for (std::size_t i = 0; i < segment.GrammarValueSets.size(); ++i) {
			const CGrammarValueSet& set = segment.GrammarValueSets[i];
			if (grammarValueSets->Contains(static_cast<int>(i)) &&
			    (set.IsNull() || LexemeFitsGrammarValueSet(lexeme, set)))
				return true;
		}
		return false;
	};
	// A sole lexeme takes the whole weight and is not tested for fit.
	if (segment.Lexemes.size() == 1) {
		shares.push_back({segment.Lexemes.front(), weight});
		return;
	}
	// The array may already hold shares of other segments, so only those added from here on are
	// scaled.
	const std::size_t first = shares.size();
	double sum = 0;
	for (const CLexeme* lexeme : segment.Lexemes) {
		if (!fits(*lexeme))
			continue;
		const auto frequency = statistics.FindRowFrequency(lexeme->GetNumber());
		shares.push_back({lexeme, frequency ? CTopicDataCollector::LikelihoodOf(*frequency) : 1});
		sum += shares.back().Score;
	}
	// Makes the new shares add up to the weight: scores of 1 and 3 with a weight of 0.5 become
	// 0.125 and 0.375. If no lexeme fitted, the loop does not run and there is no division by the
	// zero sum.
	for (std::size_t i = first; i < shares.size(); ++i)
		shares[i].Score *= weight / sum;
}

// Answers the weight of the segment.
double distributeSegment(const CTopicStatistics& statistics, const CLexicalSegment& segment, CLexemeScores& shares)
{
	const auto& variants = segment.GrammarValueNGrammQualities;
	// With one lexeme or at most one grammar value set, the variants have nothing to tell apart.
	if (segment.Lexemes.size() == 1 || segment.GrammarValueSets.size() <= 1 || variants.empty()) {
		const double weight = CTopicDataCollector::LikelihoodOf(segment.NGrammQuality);
		distribute(statistics, segment, nullptr, weight, shares);
		return weight;
	}
	double sum = 0;
	for (const CLexicalSegment::CGrammarValueNGrammQuality& variant : variants) {
		// An empty selection must be skipped here, because distribute would take it as no
		// restriction.
		if (variant.GrammarValueSets.IsEmpty())
			continue;
		// A lexeme that fits several variants gets a share from each of them.
		const double weight = CTopicDataCollector::LikelihoodOf(variant.Quality + segment.NGrammQuality);
		distribute(statistics, segment, &variant.GrammarValueSets, weight, shares);
		sum += weight;
	}
	return sum;
}

} // namespace

void CTopicDataCollector::CollectFromLexicalStructure(const CLexicalStructure& structure)
{
	Verify(structure.Language == dictionary->GetLanguage(), "the text is in another language");

	// For each position the weight of all readings that cover it.
	CArray<double> coverage(structure.GetEnd() - structure.GetBegin());
	CLexemeScores shares;
	structure.ForEachPositionOfKinds(DictionaryWordSegmentKinds, [&](int position) {
		shares.clear();
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (!DictionaryWordSegmentKinds.Contains(segment->Kind) || segment->IsRare || segment->Lexemes.empty())
				continue;
			// One sure grammatical reading, or one with a lexeme that is not topical, settles the
			// position: the shares gathered so far are dropped, and a weight of 1 is booked
			// without a lexeme.
			if (segment->IsSureGrammatical ||
			    !std::ranges::all_of(segment->Lexemes, [&](const CLexeme* lexeme) { return isTopical(*lexeme); })) {
				shares.clear();
				AddLexemeWeight(nullptr, 1);
				break;
			}
			const double weight = distributeSegment(*statistics, *segment, shares);
			// The weight counts at each position the segment covers, so a long reading also lowers
			// the shares of words that begin inside it.
			for (int covered = segment->Begin; covered < segment->End; ++covered)
				coverage[covered - structure.GetBegin()] += weight;
		}
		// By now the coverage must include the segments that began earlier, which requires
		// ascending positions. With 0.2 from a longer reading and 0.3 from a word that begins
		// here, the word gets 0.3 / 0.5 = 0.6.
		for (const CLexemeScore& share : shares)
			AddLexemeWeight(share.Lexeme, share.Score / coverage[position - structure.GetBegin()]);
	});
}

void CPageContext::ProcessLexicalStructure(const CLexicalStructure& source, const CLexicalStructure* target)
{
	Verify(dictionary != nullptr && source.Language == dictionary->GetLanguage(), "the page is in another language");
	Verify(target == nullptr || (secondDictionary != nullptr && target->Language == secondDictionary->GetLanguage()),
	       "the translation of the page is in another language");
	const CMemoryManagerSwitcher defaultManager;
	// Done before the early return, so that the weights are reset even when topics are off.
	ResetPragmaticClassWeights(activeWeights, *dictionary);
	initializeCollectors();
	if (!IsCollecting || !AreTopicsOn)
		return;

	collectors->GetForLanguage(source.Language).CollectFromLexicalStructure(source);
	if (target != nullptr)
		collectors->GetForLanguage(target->Language).CollectFromLexicalStructure(*target);
	// Detection comes after both texts have been collected, and the weights are activated before
	// the lexeme scores are built.
	detectTopics();
	activateWeights();
	lexemeScores.clear();
	AccumulateLexemeScores(source.Language);
	// Two texts in one language are accumulated together by the call above; a second call would
	// add the same language again.
	if (target != nullptr && target->Language != source.Language)
		AccumulateLexemeScores(target->Language);
}
