/*
 * Estimates what a text is about from the weights of its lexemes. CollectFromLexicalStructure
 * walks through a graph and shares each position out among the competing readings; whatever says
 * nothing about a topic goes to one common entry, so that it still counts in the total. The
 * weights add up over several calls, and the scores and the characteristic lexemes are computed
 * from them on demand. The list keeps one collector for each language and averages their scores by
 * the amount of text.
 */
#include "lexical_models/TopicDataCollector.h"

#include "dictionary/SemanticClass.h"
#include "lexical_graph/LexicalStructure.h"

#include <cmath>
#include <limits>

// How likely a quality is. Those of n-grams are steeper than others.
static double likelihoodOf(CQuality quality)
{
	// Quality 0 gives 1, and each whole step down divides the result by 2 to the power of 15.
	// Anything below this floor counts like the floor.
	constexpr CQuality Lowest(-2048);
	return std::exp2(15 * std::max(quality, Lowest).ToReal());
}

bool CTopicDataCollector::isTopical(const CLexeme& lexeme) const
{
	// One variant that is a pronoun or can be controlled referentially is enough to rule the
	// lexeme out. Variants without a class don't matter.
	return !lexeme.HasGrammaticalMeaning() && !lexeme.IsSpecial() &&
	       std::ranges::none_of(lexeme.GetLexicalVariants(), [&](std::int32_t variant) {
			   const CSemanticClass* meaning = dictionary.GetClass(variant);
			   return meaning != nullptr && (meaning->IsPronoun() || meaning->CanBeReferentiallyControlled());
		   });
}

double CTopicDataCollector::GetTotal() const
{
	double total = 0;
	for (const auto& [lexeme, weight] : lexemeWeights)
		total += weight;
	return total;
}

void CTopicDataCollector::AddLexemeWeight(const CLexeme* lexeme, double weight)
{
	// Other lexemes and null share one entry, which GetTotal includes.
	lexemeWeights[lexeme != nullptr && isTopical(*lexeme) ? lexeme->GetNumber() : OtherWords] += weight;
}

namespace {

using CLexemeScores = CArray<CTopicDataCollector::CLexemeScore>;

// Shares a weight out among the lexemes of a segment that fit one of the given grammar value sets, by how frequent they
// are.
void distribute(const CTopicStatistics& statistics, const CLexicalSegment& segment,
                const CDynamicBitSet* grammarValueSets, double weight, CLexemeScores& shares)
{
	// No sets, or an empty choice of them, means that every lexeme fits. A null grammar value set
	// fits every lexeme, too.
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
	// A single lexeme takes the whole weight without any test of its forms.
	if (segment.Lexemes.size() == 1) {
		shares.push_back({segment.Lexemes.front(), weight});
		return;
	}
	const std::size_t first = shares.size();
	double sum = 0;
	for (const CLexeme* lexeme : segment.Lexemes) {
		if (!fits(*lexeme))
			continue;
		const auto frequency = statistics.FindRowFrequency(lexeme->GetNumber());
		shares.push_back({lexeme, frequency ? likelihoodOf(*frequency) : 1});
		sum += shares.back().Score;
	}
	// Only the shares added by this call are scaled. With likelihoods 0.03 and 0.01 and a weight
	// of 0.4 they become 0.3 and 0.1. When no lexeme fits, the loop is empty and nothing is
	// divided by the zero sum.
	for (std::size_t i = first; i < shares.size(); ++i)
		shares[i].Score *= weight / sum;
}

// Answers the weight of the segment.
double distributeSegment(const CTopicStatistics& statistics, const CLexicalSegment& segment, CLexemeScores& shares)
{
	const auto& variants = segment.GrammarValueNGrammQualities;
	// With one lexeme or at most one grammar value set there is nothing to tell apart, so the
	// segment's own quality is enough.
	if (segment.Lexemes.size() == 1 || segment.GrammarValueSets.size() <= 1 || variants.empty()) {
		const double weight = likelihoodOf(segment.NGrammQuality);
		distribute(statistics, segment, nullptr, weight, shares);
		return weight;
	}
	double sum = 0;
	// A lexeme that fits several variants gets a share from each; AddLexemeWeight adds them up
	// later.
	for (const CLexicalSegment::CGrammarValueNGrammQuality& variant : variants) {
		if (variant.GrammarValueSets.IsEmpty())
			continue;
		const double weight = likelihoodOf(variant.Quality + segment.NGrammQuality);
		distribute(statistics, segment, &variant.GrammarValueSets, weight, shares);
		sum += weight;
	}
	return sum;
}

} // namespace

void CTopicDataCollector::CollectFromLexicalStructure(const CLexicalStructure& structure)
{
	Verify(structure.Language == dictionary.GetLanguage(), "the text is in another language");

	// For each position the weight of all readings that cover it.
	CArray<double> coverage(structure.GetEnd() - structure.GetBegin());
	CLexemeScores shares;
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		shares.clear();
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (!DictionaryWordSegmentKinds.Contains(segment->Kind) || segment->IsRare || segment->Lexemes.empty())
				continue;
			// One such reading decides for the whole position: the shares gathered so far are
			// dropped, and the position counts as one other word.
			if (segment->IsSureGrammatical ||
			    !std::ranges::all_of(segment->Lexemes, [&](const CLexeme* lexeme) { return isTopical(*lexeme); })) {
				shares.clear();
				AddLexemeWeight(nullptr, 1);
				break;
			}
			const double weight = distributeSegment(statistics, *segment, shares);
			for (int covered = segment->Begin; covered < segment->End; ++covered)
				coverage[covered - structure.GetBegin()] += weight;
		}
		// Every reading that covers this position begins here or earlier, so its coverage is
		// complete now. If "AB" weighs 0.25 and "A" and "B" 0.75 each, the coverage is 1 at both
		// places, and the lexemes get 0.25, 0.75 and 0.75.
		for (const CLexemeScore& share : shares)
			AddLexemeWeight(share.Lexeme, share.Score / coverage[position - structure.GetBegin()]);
	}
}

CArray<double> CTopicDataCollector::sumByTopics(double total) const
{
	CArray<double> sums(dictionary.PragmaticClasses().Count());
	// With a total of 100 a lexeme counts for 6 at most, with 1000 for 51.
	const double limit = 0.05 * total + 1; // no word decides alone
	for (const auto& [lexeme, weight] : lexemeWeights) {
		if (lexeme == OtherWords || !statistics.HasRowTopics(lexeme))
			continue;
		for (std::size_t topic = 0; topic < sums.size(); ++topic) {
			const CQuality quality = statistics.GetRowTopicQuality(lexeme, static_cast<std::uint16_t>(topic));
			sums[topic] += quality.ToReal() * std::min(weight, limit);
		}
	}
	return sums;
}

void CTopicDataCollector::GetTopicScores(CPragmaticClassWeights& scores) const
{
	ResetPragmaticClassWeights(scores, dictionary);
	const double total = GetTotal();
	const CArray<double> sums = sumByTopics(total);
	for (int topic = 0; topic < scores.Count(); ++topic) {
		const double expected = statistics.GetTopicFrequency(static_cast<std::uint16_t>(topic)).ToReal() * total;
		// The lower bound of 3 damps the scores of short texts and rare topics, and avoids a
		// division by zero.
		const double score = sums[topic] / std::max(expected, 3.0);
		scores[topic] = score > 0.01 ? score : 0;
	}
}

// The logarithm of the ratio of two shares; nothing when one of them is next to nothing.
static double logRatio(double expected, double observed)
{
	// Guards the division and the logarithm, for example when a lexeme makes up the whole text and
	// 1 - observed is 0.
	constexpr double Nothing = std::numeric_limits<double>::epsilon();
	return observed > Nothing && expected / observed > Nothing ? std::log(expected / observed) : 0;
}

void CTopicDataCollector::GetCharacteristicLexemes(const CPragmaticClassWeights& pageWeights,
                                                   CArray<CLexemeScore>& lexemes) const
{
	lexemes.clear();
	const double total = GetTotal();
	for (const auto& [lexeme, weight] : lexemeWeights) {
		if (lexeme == OtherWords || weight < 1.5)
			continue;
		const CQuality frequency = statistics.FindRowFrequency(lexeme).value_or(CQuality());
		const double expected = likelihoodOf(frequency + statistics.GetWeightedRowQuality(lexeme, pageWeights));
		const double observed = weight / total;
		// A log-likelihood ratio of the observed share against the expected one. A weight of 20 in
		// a total of 1000, where 0.001 was expected, gives 20 * ln 20 - 980 * ln(0.999 / 0.98),
		// about 41, and passes; a weight of 10 gives about 14 and doesn't.
		const double surprise =
			-weight * logRatio(expected, observed) + (weight - total) * logRatio(1 - expected, 1 - observed);
		if (surprise > 20)
			lexemes.push_back({dictionary.GetLexeme(lexeme), surprise});
	}
	std::ranges::stable_sort(lexemes, std::greater(), &CLexemeScore::Score);
}

void CTopicDataCollectorList::Initialize(std::span<const CSemanticDictionary* const> dictionaries)
{
	collectors.clear();
	for (const CSemanticDictionary* dictionary : dictionaries) {
		Verify(dictionary != nullptr, "a dictionary is missing");
		const auto isSameLanguage = [&](const std::unique_ptr<CTopicDataCollector>& collector) {
			return collector->Dictionary().GetLanguage() == dictionary->GetLanguage();
		};
		// The first dictionary of a language gets the collector; later ones of that language are
		// passed over.
		if (std::ranges::none_of(collectors, isSameLanguage))
			collectors.push_back(std::make_unique<CTopicDataCollector>(*dictionary));
	}
}

CTopicDataCollector& CTopicDataCollectorList::GetForLanguage(std::uint16_t language) const
{
	for (const std::unique_ptr<CTopicDataCollector>& collector : collectors) {
		if (collector->Dictionary().GetLanguage() == language)
			return *collector;
	}
	GenerateInternalError("no topics are collected for this language");
}

void CTopicDataCollectorList::GetTopicScores(CPragmaticClassWeights& scores) const
{
	Verify(!collectors.empty(), "no topics are collected");
	if (collectors.size() == 1)
		return collectors.front()->GetTopicScores(scores);

	ResetPragmaticClassWeights(scores, collectors.front()->Dictionary());
	double sum = 0;
	for (const std::unique_ptr<CTopicDataCollector>& collector : collectors) {
		CPragmaticClassWeights ofLanguage;
		collector->GetTopicScores(ofLanguage);
		// A mean weighted by the totals: scores of 0.4 and 0.8 from totals of 300 and 100 give
		// (120 + 80) / 400 = 0.5.
		scores.AddScaled(ofLanguage, collector->GetTotal());
		sum += collector->GetTotal();
	}
	if (sum > 0.5) {
		for (double& score : scores)
			score /= sum;
	}
}
