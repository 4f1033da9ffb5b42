#include "dictionary_writer/NGramCounts.h"

#include "dictionary_writer/Statistics.h"

#include <cmath>

namespace DictionaryWriter {

void CNGramCounts::Count(std::span<const std::int32_t> sentence)
{
	const int contextSize = Order - 1;
	std::vector<std::int32_t> text(contextSize, LeftBorder);
	text.insert(text.end(), sentence.begin(), sentence.end());
	text.push_back(RightBorder);
	for (std::size_t i = contextSize; i < text.size(); ++i) {
		CCount* token = &tokens.Before[text[i]];
		CCount* context = &contexts;
		++token->Times;
		++context->Times;
		for (int distance = 1; distance <= contextSize; ++distance) {
			token = &token->Before[text[i - distance]];
			context = &context->Before[text[i - distance]];
			++token->Times;
			++context->Times;
		}
	}
}

void CNGramCounts::Write(CImage& image, CStatistics& statistics) const
{
	if (tokens.Before.empty())
		return;
	constexpr int PunctuatorCount = 32;
	std::vector<std::int32_t> ofPunctuators(PunctuatorCount, CNGramModel::UnknownToken);
	for (const auto& [punctuator, token] : punctuatorTokens)
		ofPunctuators.at(punctuator) = token;
	CCompiledMap<CNumberMapEntry> keys;
	for (const auto& [key, token] : keyTokens)
		keys.Add({static_cast<std::int32_t>(key), token});
	CCompiledMap<CNGramWordToken> words;
	for (const auto& [word, token] : wordTokens)
		words.Add({static_cast<std::int32_t>(word.second), word.first->Number, token});

	CRecord vocabulary;
	vocabulary.Reference(makeModel().AddTo(image)).Int32(LeftBorder).Int32(RightBorder).Int32(BorderQuality.Units());
	vocabulary.Reference(image.Add(ListOf(ofPunctuators)));
	vocabulary.Reference(image.Add(ListOf(std::vector<std::int32_t>(PunctuatorCount)))); // their own qualities: neutral
	vocabulary.Reference(std::move(keys).AddTo(image)).Reference(std::move(words).AddTo(image));
	statistics.Set(TStatisticsTable::NGrams, image.Add(vocabulary));
}

CNGrams CNGramCounts::makeModel() const
{
	// Every token is listed, those that were never met as well.
	CNGrams model = {.Order = Order};
	for (std::int32_t token = 0; token < tokenCount; ++token) {
		const auto met = tokens.Before.find(token);
		const CCount count = met != tokens.Before.end() ? met->second : CCount();
		model.Last.push_back(makeEntry(token, count, contexts, 1.0 / tokenCount, 1));
	}
	return model;
}

// What each token before makes of the likelihood that was known without it.
std::vector<CNGram> CNGramCounts::makeLevel(const CCount& level, const CCount& context, double likelihood,
                                            int depth) const
{
	std::vector<CNGram> entries;
	// Two words that never met are unlikely to meet, but longer contexts are too rare to say so.
	if (depth == 2 && !level.Before.empty()) {
		const double meanTimes = static_cast<double>(context.Times) / static_cast<double>(context.Before.size());
		entries.push_back({CNGramModel::UnknownToken, CQuality::FromReal(-std::log10(meanTimes + 1))});
	}
	for (const auto& [token, count] : level.Before)
		entries.push_back(makeEntry(token, count, context.Before.at(token), likelihood, depth));
	return entries;
}

// The more often a context was met, the more its own counts say.
CNGram CNGramCounts::makeEntry(std::int32_t token, const CCount& count, const CCount& context, double likelihood,
                               int depth) const
{
	const double better = (count.Times + likelihood) / (context.Times + 1);
	return {token, CQuality::FromReal(std::log10(depth == 1 ? better : better / likelihood)),
	        makeLevel(count, context, better, depth + 1)};
}

} // namespace DictionaryWriter
