#pragma once

#include "dictionary/statistics/NGramVocabulary.h"
#include "dictionary_writer/Lexemes.h"
#include "dictionary_writer/NGramModel.h"

#include <cmath>

namespace DictionaryWriter {

class CStatistics;

// Which words and punctuators usually follow each other: counted in sentences, for CNGramVocabulary. Sentences are told
// as tokens, which are given on their first use.
class CNGramCounts {
public:
	int Order = 3;
	CQuality BorderQuality; // of the end of a sentence, wherever it stands
	double Weight = 1;      // of a decimal order of likelihood
	double PriorWeight = 1; // how many counts of a longer row outweigh what shorter ones say

	std::int32_t KeyToken(CNGramKey key) { return tokenOf(keyTokens, key.Bits()); }
	std::int32_t WordToken(const CLexemeDescription& lexeme, CNGramKey key)
	{
		return tokenOf(wordTokens, std::pair(&lexeme, key.Bits()));
	}
	std::int32_t PunctuatorToken(int punctuator) { return tokenOf(punctuatorTokens, punctuator); }
	// Words that stand in the same places may share a token. One that has its own counts as often as all of its kind:
	// how rare it is among these is for other statistics to say.
	void ShareToken(CNGramKey key, std::int32_t token) { keyTokens.emplace(key.Bits(), token); }
	void ShareToken(const CLexemeDescription& lexeme, CNGramKey key, std::int32_t token)
	{
		wordTokens.emplace(std::pair(&lexeme, key.Bits()), token);
	}
	void SetKind(std::int32_t token, std::int32_t kind) { kinds[token] = kind; }

	void Count(std::span<const std::int32_t> sentence);
	// The last of these tokens was met behind the others, of which there are at most as many as the order allows.
	// Borders have tokens, too.
	void CountRow(std::span<const std::int32_t> row, int times = 1);
	static constexpr std::int32_t LeftBorder = 0, RightBorder = 1;

	void Write(CImage& image, CStatistics& statistics) const;

private:
	// How often a token stood here, and what stood before it then.
	struct CCount {
		int Times = 0;
		std::map<std::int32_t, CCount> Before = {};
	};

	std::int32_t tokenCount = 2;
	std::map<std::uint32_t, std::int32_t> keyTokens;
	std::map<std::pair<const CLexemeDescription*, std::uint32_t>, std::int32_t> wordTokens;
	std::map<int, std::int32_t> punctuatorTokens;
	std::map<std::int32_t, std::int32_t> kinds; // by token
	CCount tokens;
	CCount contexts; // what stood before any token

	template <class TKey>
	std::int32_t tokenOf(std::map<TKey, std::int32_t>& known, const TKey& key)
	{
		const auto [place, isNew] = known.emplace(key, tokenCount);
		tokenCount += isNew;
		Verify(tokenCount <= INT16_MAX, "an n-gram model has less than 32767 tokens");
		return place->second;
	}

	CNGrams makeModel() const;
	std::int32_t kindOf(std::int32_t token) const
	{
		const auto kind = kinds.find(token);
		return kind != kinds.end() ? kind->second : token;
	}
	CQuality rate(double likelihood) const { return CQuality::FromReal(Weight * std::log10(likelihood)); }
	double findLikelihood(int times, const CCount& context, double prior) const;
	std::vector<CNGram> makeLevel(const CCount& level, const CCount& context, double likelihood, int depth) const;
	CNGram makeEntry(std::int32_t token, const CCount& count, const CCount& context, double likelihood,
	                 int depth) const;
};

} // namespace DictionaryWriter
