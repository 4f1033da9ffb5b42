#pragma once

#include "dictionary/file/CharacterTrie.h"
#include "dictionary/statistics/StatisticsHeader.h"

// By what numbers the network that finds the ends of sentences knows words and the punctuation between them.
class CSentenceBreakVocabulary : public CDictionaryRecord {
public:
	// None when the dictionary has no such network.
	static const CSentenceBreakVocabulary* Find(const CMainHeader& header)
	{
		return CStatisticsHeader::FindTable<CSentenceBreakVocabulary>(header, TStatisticsTable::SentenceBreakNetwork);
	}

	// These leave the number as it is when the text is unknown.
	void FindWordInCharacterTrie(std::u16string_view text, std::int32_t& number) const { find(words, text, number); }
	// The second trie is for gaps that hold all the optional punctuators of the main header.
	void FindTextInCharacterTrie(std::u16string_view text, bool isSecondTrie, std::int32_t& number) const
	{
		find(isSecondTrie ? sentencePunctuation : punctuation, text, number);
	}

	// Where a grammeme stands in what the network is told of a word.
	static constexpr std::uint16_t NoFeature = 0xFFFF;
	std::uint16_t GetGrammemeFeature(TGrammeme grammeme) const
	{
		const std::span<const std::uint16_t> features = ResolveList<std::uint16_t>(this, grammemes);
		return grammeme < features.size() ? features[grammeme] : NoFeature;
	}
	// The file section that holds the network.
	int GetNetworkSection() const { return networkSection; }

private:
	std::int32_t words;
	std::int32_t grammemes;
	std::int32_t punctuation;
	std::int32_t sentencePunctuation;
	std::int32_t networkSection;

	void find(std::int32_t trie, std::u16string_view text, std::int32_t& number) const
	{
		const auto* root = ResolveOptionalReference<CTrieNode<std::int16_t>>(this, trie);
		const std::span<const std::int16_t> values =
			root != nullptr ? root->Find(text) : std::span<const std::int16_t>();
		if (!values.empty())
			number = values.front();
	}
};
static_assert(sizeof(CSentenceBreakVocabulary) == 20);
