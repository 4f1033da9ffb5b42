#pragma once

#include "dictionary_writer/Tables.h"

namespace DictionaryWriter {

// Texts and the numbers that they lead to, as CTrieNode reads them.
class CCharacterTrie {
public:
	enum class TValues { Short, Long, Pair }; // of 16 or 32 bits, or two of 32 bits

	explicit CCharacterTrie(TValues width) : width(width) {}

	// A text may have several values; they stay in their order.
	void Add(std::u16string_view text, std::int32_t value)
	{
		Verify(text.find(u'\0') == text.npos, "a text of a trie has no zeros");
		texts[std::u16string(text)].push_back({value, 0});
	}
	void Add(std::u16string_view text, CField first, CField second)
	{
		texts[std::u16string(text)].push_back({first, second});
	}

	// The label is that of the root.
	CLabel AddTo(CImage& image) const;

private:
	struct CValue {
		CField First;
		CField Second;
	};
	using TTexts = std::map<std::u16string, std::vector<CValue>>;
	using TIterator = TTexts::const_iterator;

	const TValues width;
	TTexts texts;

	void writeNode(CImage& image, CRecord& record, TIterator begin, TIterator end, std::size_t depth) const;
	void writeLeaf(CImage& image, CRecord& record, const std::vector<CValue>& values) const;
};

} // namespace DictionaryWriter
