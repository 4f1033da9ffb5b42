/*
 * Counts which tokens follow each other and turns the counts into the qualities of an n-gram
 * model. CountRow grows two trees side by side: one leads from the last token of a row back to
 * those before it, the other has the same tokens before but leaves out the last. Write comes after
 * the counting and walks both together, so that each token further back refines the likelihood
 * that the shorter row gave.
 */
#include "dictionary_writer/NGramCounts.h"

#include "dictionary_writer/Statistics.h"

#include <cmath>

namespace DictionaryWriter {

void CNGramCounts::Count(std::span<const std::int32_t> sentence)
{
	// With order 3, the sentence 5 6 becomes 0 0 5 6 1 and gives the rows 0 0 5, 0 5 6 and 5 6 1.
	const int contextSize = Order - 1;
	std::vector<std::int32_t> text(contextSize, LeftBorder);
	text.insert(text.end(), sentence.begin(), sentence.end());
	text.push_back(RightBorder);
	for (std::size_t begin = 0; begin + contextSize < text.size(); ++begin)
		CountRow(std::span(text).subspan(begin, Order));
}

void CNGramCounts::CountRow(std::span<const std::int32_t> row, int times)
{
	Verify(!row.empty() && std::ssize(row) <= Order, "a row is at most as long as the order of the model");
	CCount* token = &tokens;
	CCount* context = &contexts;
	context->Times += times;
	for (const std::int32_t current : std::views::reverse(row)) {
		// The last token of a row is no context, so the contexts start one step later: for the row
		// 4 5 6, tokens goes down by 6, 5, 4 and contexts by 5, 4.
		if (token != &tokens) {
			context = &context->Before[current];
			context->Times += times;
		}
		token = &token->Before[current];
		token->Times += times;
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
	// The number is read here, so the lexemes must have theirs by now.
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
	std::vector<int> timesOfKinds(tokenCount);
	for (const auto& [token, count] : tokens.Before)
		timesOfKinds[kindOf(token)] += count.Times;
	CNGrams model = {.Order = Order};
	const double prior = 1.0 / tokenCount;
	for (std::int32_t token = 0; token < tokenCount; ++token) {
		const auto met = tokens.Before.find(token);
		const CCount count = met != tokens.Before.end() ? met->second : CCount();
		CNGram& gram = model.Last.emplace_back(makeEntry(token, count, contexts, prior, 1));
		// The token's own count has shaped the levels below; its quality is replaced by that of
		// its whole kind. Kinds are indices here and must be below the token count.
		gram.Quality = rate(findLikelihood(timesOfKinds[kindOf(token)], contexts, prior));
	}
	return model;
}

// What each token before makes of the likelihood that was known without it. One that was met, but never before this
// token, tells something where the two should have met at least once.
std::vector<CNGram> CNGramCounts::makeLevel(const CCount& level, const CCount& context, double likelihood,
                                            int depth) const
{
	std::vector<CNGram> entries;
	// No token of the level is missed, since rows are counted in both trees. With a likelihood of
	// 0.1, a token met 20 times but never here gets an entry (2 expected), one met 5 times gets
	// none.
	for (const auto& [token, contextCount] : context.Before) {
		const auto met = level.Before.find(token);
		if (met != level.Before.end())
			entries.push_back(makeEntry(token, met->second, contextCount, likelihood, depth));
		else if (contextCount.Times * likelihood >= 1)
			entries.push_back(makeEntry(token, {}, contextCount, likelihood, depth));
	}
	return entries;
}

// The more often a context was met, the more its own counts say.
double CNGramCounts::findLikelihood(int times, const CCount& context, double prior) const
{
	return (times + PriorWeight * prior) / (context.Times + PriorWeight);
}

CNGram CNGramCounts::makeEntry(std::int32_t token, const CCount& count, const CCount& context, double likelihood,
                               int depth) const
{
	const double better = findLikelihood(count.Times, context, likelihood);
	return {token, rate(better / likelihood), makeLevel(count, context, better, depth + 1)};
}

} // namespace DictionaryWriter
