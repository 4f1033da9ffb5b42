#include "context/TopicDataCollector.h"

#include "base/SerializeArray.h"
#include "dictionary/words/SemanticClass.h"

#include <cmath>
#include <limits>

void CTopicDataCollector::Initialize(const CSemanticDictionary& newDictionary)
{
	mergedSums.assign(newDictionary.PragmaticClasses().Count(), 0);
	mergedTotal = 0;
	lexemeWeights.clear();
	dictionary = &newDictionary;
	statistics = &CTopicStatistics::Of(newDictionary);
}

double CTopicDataCollector::LikelihoodOf(CQuality quality)
{
	constexpr CQuality Lowest(-2048);
	return std::exp2(15 * std::max(quality, Lowest).ToReal());
}

bool CTopicDataCollector::isTopical(const CLexeme& lexeme) const
{
	return !lexeme.HasGrammaticalMeaning() && !lexeme.IsSpecial() &&
	       std::ranges::none_of(lexeme.GetLexicalVariants(), [&](std::int32_t variant) {
			   const CSemanticClass* meaning = dictionary->GetClass(variant);
			   return meaning != nullptr && (meaning->IsPronoun() || meaning->CanBeReferentiallyControlled());
		   });
}

double CTopicDataCollector::GetTotal() const
{
	if (lexemeWeights.empty())
		return mergedTotal;
	double total = 0;
	for (const auto& [lexeme, weight] : lexemeWeights)
		total += weight;
	return total;
}

void CTopicDataCollector::AddLexemeWeight(const CLexeme* lexeme, double weight)
{
	lexemeWeights[lexeme != nullptr && isTopical(*lexeme) ? lexeme->GetNumber() : OtherWords] += weight;
}

void CTopicDataCollector::AddLexemesWeight(std::span<const CLexeme* const> lexemes, double weight)
{
	const auto saysNothing = [this](const CLexeme* lexeme) { return lexeme == nullptr || !isTopical(*lexeme); };
	if (lexemes.empty() || std::ranges::any_of(lexemes, saysNothing))
		return AddLexemeWeight(nullptr, weight);
	for (const CLexeme* lexeme : lexemes)
		AddLexemeWeight(dictionary->GetLexeme(lexeme->GetNumber()), weight / static_cast<double>(lexemes.size()));
}

void CTopicDataCollector::AddLexemeNumbers(std::span<const std::int32_t> numbers)
{
	CArray<const CLexeme*> lexemes;
	for (const std::int32_t number : numbers)
		lexemes.push_back(dictionary->GetLexeme(number));
	AddLexemesWeight(lexemes, 1);
}

void CTopicDataCollector::MergeTopicSums(const CTopicDataCollector& other)
{
	const double total = other.GetTotal();
	const CArray<double> sums = other.sumByTopics(total);
	Verify(sums.size() == mergedSums.size(), "the dictionaries have different topics");
	std::ranges::transform(mergedSums, sums, mergedSums.begin(), std::plus());
	mergedTotal += total;
}

void CTopicDataCollector::SerializeTopicSums(CArchive& archive)
{
	double total = GetTotal();
	CArray<double> sums = sumByTopics(total);
	const auto serializeSum = [&archive](double& sum) {
		archive.SerializeValue(sum);
		archive.Check(std::isfinite(sum));
	};
	SerializeArray(archive, sums, sizeof(double), serializeSum);
	serializeSum(total);
	if (archive.IsStoring())
		return;
	archive.Check(sums.size() == mergedSums.size() && total >= 0);
	lexemeWeights.clear();
	mergedSums = std::move(sums);
	mergedTotal = total;
}

CArray<double> CTopicDataCollector::sumByTopics(double total) const
{
	if (lexemeWeights.empty())
		return mergedSums;
	CArray<double> sums(dictionary->PragmaticClasses().Count());
	const double limit = 0.05 * total + 1; // no word decides alone
	for (const auto& [lexeme, weight] : lexemeWeights) {
		if (lexeme == OtherWords || !statistics->HasTopicMarkers(lexeme))
			continue;
		for (std::size_t topic = 0; topic < sums.size(); ++topic) {
			const CQuality quality = statistics->GetTopicMarkerQuality(lexeme, static_cast<std::uint16_t>(topic));
			sums[topic] += quality.ToReal() * std::min(weight, limit);
		}
	}
	return sums;
}

void CTopicDataCollector::GetTopicScores(CPragmaticClassWeights& scores) const
{
	ResetPragmaticClassWeights(scores, *dictionary);
	const double total = GetTotal();
	const CArray<double> sums = sumByTopics(total);
	for (int topic = 0; topic < scores.Count(); ++topic) {
		const double expected = statistics->GetTopicFrequency(static_cast<std::uint16_t>(topic)).ToReal() * total;
		const double score = sums[topic] / std::max(expected, 3.0);
		scores[topic] = score > 0.01 ? score : 0;
	}
}

static CPragmaticClassSet selectTopics(const CSemanticDictionary& dictionary, const CPragmaticClassWeights& scores,
                                       double total)
{
	double threshold = 10 / (total + 100) + 0.1;
	for (const double score : scores)
		threshold = std::max(threshold, score / 2);
	CPragmaticClassSet topics(dictionary);
	for (int topic = 0; topic < scores.Count(); ++topic) {
		if (scores[topic] > threshold)
			topics.Add(static_cast<std::uint16_t>(topic));
	}
	return topics;
}

void CTopicDataCollector::GetDetectedTopics(CPragmaticClassSet& topics) const
{
	CPragmaticClassWeights scores;
	GetTopicScores(scores);
	topics = selectTopics(*dictionary, scores, GetTotal());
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
		const CQuality frequency = statistics->FindRowFrequency(lexeme).value_or(CQuality());
		const double expected = LikelihoodOf(frequency + statistics->GetWeightedRowQuality(lexeme, pageWeights));
		const double observed = weight / total;
		const double surprise =
			-weight * logRatio(expected, observed) + (weight - total) * logRatio(1 - expected, 1 - observed);
		if (surprise > 20)
			lexemes.push_back({dictionary->GetLexeme(lexeme), surprise});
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

void CTopicDataCollectorList::GetDetectedTopics(CPragmaticClassSet& topics) const
{
	CPragmaticClassWeights scores;
	GetTopicScores(scores);
	double total = 0;
	for (const std::unique_ptr<CTopicDataCollector>& collector : collectors)
		total += collector->GetTotal();
	topics = selectTopics(collectors.front()->Dictionary(), scores, total);
}

void CTopicDataCollectorList::GetLanguages(CArray<std::uint16_t>& languages) const
{
	languages.clear();
	for (const std::unique_ptr<CTopicDataCollector>& collector : collectors)
		languages.push_back(collector->Dictionary().GetLanguage());
}

void CTopicDataCollectorList::AddWeight(std::uint16_t language, std::int32_t lexeme, double weight)
{
	Verify(lexeme != -1, "a weight is given to no lexeme");
	CTopicDataCollector& collector = GetForLanguage(language);
	collector.AddLexemeWeight(collector.Dictionary().GetLexeme(lexeme), weight);
}
