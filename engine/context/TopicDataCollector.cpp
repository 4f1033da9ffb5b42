#include "context/TopicDataCollector.h"

#include "dictionary/SemanticClass.h"

#include <cmath>
#include <limits>

double CTopicDataCollector::LikelihoodOf(CQuality quality)
{
	constexpr CQuality Lowest(-2048);
	return std::exp2(15 * std::max(quality, Lowest).ToReal());
}

bool CTopicDataCollector::isTopical(const CLexeme& lexeme) const
{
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
	lexemeWeights[lexeme != nullptr && isTopical(*lexeme) ? lexeme->GetNumber() : OtherWords] += weight;
}

CArray<double> CTopicDataCollector::sumByTopics(double total) const
{
	CArray<double> sums(dictionary.PragmaticClasses().Count());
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
		const double score = sums[topic] / std::max(expected, 3.0);
		scores[topic] = score > 0.01 ? score : 0;
	}
}

// The logarithm of the ratio of two shares; nothing when one of them is next to nothing.
static double logRatio(double expected, double observed)
{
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
		const double expected = LikelihoodOf(frequency + statistics.GetWeightedRowQuality(lexeme, pageWeights));
		const double observed = weight / total;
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
		scores.AddScaled(ofLanguage, collector->GetTotal());
		sum += collector->GetTotal();
	}
	if (sum > 0.5) {
		for (double& score : scores)
			score /= sum;
	}
}
