/*
 * Counts each token of a sentence, and its end, together with the tokens before it, and writes the
 * resulting likelihoods straight into nested records. Count keeps two trees in step, one that
 * begins with the token itself and one with only what stood before. Writing follows the same paths
 * in both: writeEntry rates a token and calls addLevel for those before it, which calls writeEntry
 * again one level deeper.
 */
#include "dictionary_writer/NGrams.h"

#include "dictionary_writer/Statistics.h"

#include <cmath>

namespace DictionaryWriter {

void CNGrams::Count(std::span<const std::int32_t> sentence)
{
	const int contextSize = Order - 1;
	std::vector<std::int32_t> text(contextSize, LeftBorder);
	text.insert(text.end(), sentence.begin(), sentence.end());
	text.push_back(RightBorder);
	// Starts behind the left borders, which are context only. With order 3, the sentence 5 6 is 0
	// 0 5 6 1, and its first step counts 5, then 0 before it, then 0 before that.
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

void CNGrams::Write(CImage& image, CStatistics& statistics) const
{
	if (tokens.Before.empty())
		return;
	constexpr int PunctuatorCount = 32;
	std::vector<std::int32_t> ofPunctuators(PunctuatorCount, UnknownNGramToken);
	for (const auto& [punctuator, token] : punctuatorTokens)
		ofPunctuators.at(punctuator) = token;
	CCompiledMap<CNumberMapEntry> keys;
	for (const auto& [key, token] : keyTokens)
		keys.Add({static_cast<std::int32_t>(key), token});
	CCompiledMap<CNGramWordToken> words;
	for (const auto& [word, token] : wordTokens)
		words.Add({static_cast<std::int32_t>(word.second), word.first->Number, token});

	CRecord vocabulary;
	vocabulary.Reference(addModel(image)).Int32(LeftBorder).Int32(RightBorder).Int32(BorderQuality.Units());
	vocabulary.Reference(image.Add(ListOf(ofPunctuators)));
	vocabulary.Reference(image.Add(ListOf(std::vector<std::int32_t>(PunctuatorCount)))); // their own qualities: neutral
	vocabulary.Reference(std::move(keys).AddTo(image)).Reference(std::move(words).AddTo(image));
	statistics.Set(TStatisticsTable::NGrams, image.Add(vocabulary));
}

CLabel CNGrams::addModel(CImage& image) const
{
	// Every token is listed, those that were never met as well.
	CRecord level;
	level.Int32(tokenCount);
	for (std::int32_t token = 0; token < tokenCount; ++token) {
		const auto met = tokens.Before.find(token);
		// A token that was never met goes in with an empty count. With 4 tokens and 7 counted
		// positions it gets 0.25 / 8 = 0.03125.
		writeEntry(image, level, token, met != tokens.Before.end() ? met->second : CCount(), contexts, 1.0 / tokenCount,
		           1);
	}
	return image.Add(CRecord().Int32(Order).Reference(image.Add(level)));
}

// What each token before makes of the likelihood that was known without it.
CLabel CNGrams::addLevel(CImage& image, const CCount& level, const CCount& context, double likelihood, int depth) const
{
	if (level.Before.empty())
		return CLabel();
	// Two words that never met are unlikely to meet, but longer contexts are too rare to say so.
	const bool hasWildcard = depth == 2;
	CRecord record;
	record.Int32(static_cast<std::int32_t>(level.Before.size()) + hasWildcard);
	if (hasWildcard) {
		// How often a preceding token was met on average: 12 positions with 4 different tokens
		// before them give 3, and the wildcard the quality of -log10(4), about -0.6.
		const double meanTimes = static_cast<double>(context.Times) / static_cast<double>(context.Before.size());
		record.Int16(UnknownNGramToken).Int16(CQuality::FromReal(-std::log10(meanTimes + 1)).Units());
		// Stands where the other entries of this level have their reference; nothing is known
		// further back.
		if (depth < Order)
			record.Int32(0);
	}
	// The lookup can't fail, because Count enters each preceding token in both trees.
	for (const auto& [token, count] : level.Before)
		writeEntry(image, record, token, count, context.Before.at(token), likelihood, depth);
	return image.Add(record);
}

// The more often a context was met, the more its own counts say.
void CNGrams::writeEntry(CImage& image, CRecord& record, std::int32_t token, const CCount& count, const CCount& context,
                         double likelihood, int depth) const
{
	// The shorter row's likelihood weighs as much as one count: 3 of 7 with 0.25 gives 3.25 / 8 =
	// 0.40625. One level deeper, 1 of 2 gives 1.40625 / 3 = 0.46875, and only the ratio of the
	// two, about 1.15, is written.
	const double better = (count.Times + likelihood) / (context.Times + 1);
	const CQuality quality = CQuality::FromReal(std::log10(depth == 1 ? better : better / likelihood));
	record.BeginEntry().Int16(token).Int16(quality.Units());
	if (depth < std::max(Order, 2))
		record.Reference(addLevel(image, count, context, better, depth + 1));
}

} // namespace DictionaryWriter
