#pragma once

#include "dictionary/statistics/NGramVocabulary.h"
#include "dictionary_writer/Lexemes.h"
#include "dictionary_writer/NGramModel.h"

namespace DictionaryWriter {

class CStatistics;

// Which words and punctuators usually follow each other: counted in sentences, for CNGramVocabulary. Sentences are told
// as tokens, which are given on their first use.
class CNGramCounts {
public:
	int Order = 3;
	CQuality BorderQuality; // of the end of a sentence, wherever it stands

	std::int32_t KeyToken(CNGramKey key) { return tokenOf(keyTokens, key.Bits()); }
	std::int32_t WordToken(const CLexemeDescription& lexeme, CNGramKey key)
	{
		return tokenOf(wordTokens, std::pair(&lexeme, key.Bits()));
	}
	std::int32_t PunctuatorToken(int punctuator) { return tokenOf(punctuatorTokens, punctuator); }

	void Count(std::span<const std::int32_t> sentence);

	void Write(CImage& image, CStatistics& statistics) const;

private:
	// How often a token stood here, and what stood before it then.
	struct CCount {
		int Times = 0;
		std::map<std::int32_t, CCount> Before = {};
	};
	static constexpr std::int32_t LeftBorder = 0, RightBorder = 1;

	std::int32_t tokenCount = 2;
	std::map<std::uint32_t, std::int32_t> keyTokens;
	std::map<std::pair<const CLexemeDescription*, std::uint32_t>, std::int32_t> wordTokens;
	std::map<int, std::int32_t> punctuatorTokens;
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
	std::vector<CNGram> makeLevel(const CCount& level, const CCount& context, double likelihood, int depth) const;
	CNGram makeEntry(std::int32_t token, const CCount& count, const CCount& context, double likelihood,
	                 int depth) const;
};

} // namespace DictionaryWriter
