#pragma once

#include "dictionary/file/Reference.h"

// Texts that lead to numbers, character after character. A node is one word: it refers to its children, or a leaf to
// its values. Where a text ends that others go on from, the character 0 leads to the leaf that has its values.
template <class TValue>
class CTrieNode : public CDictionaryRecord {
public:
	// None when no text goes on so.
	const CTrieNode* FindChild(char16_t character) const
	{
		if (isLeaf || character == 0)
			return nullptr;
		const std::span<const char16_t> characters = childCharacters();
		const auto found = std::ranges::lower_bound(characters, character);
		return found != characters.end() && *found == character ? children() + (found - characters.begin()) : nullptr;
	}

	// Of the text that ends here.
	std::span<const TValue> GetValues() const
	{
		if (!isLeaf) {
			const std::span<const char16_t> characters = childCharacters();
			const bool isEnd = !characters.empty() && characters.front() == 0;
			return isEnd ? children()->GetValues() : std::span<const TValue>();
		}
		if (reference == 0)
			return {};
		if (hasSeveralValues)
			return *ResolveReference<CCountedArray<TValue>>(this, reference);
		return {ResolveReference<TValue>(this, reference), 1};
	}

	// The values of a whole text, from the root on.
	std::span<const TValue> Find(std::u16string_view text) const
	{
		const CTrieNode* node = this;
		for (const char16_t character : text) {
			node = node->FindChild(character);
			if (node == nullptr)
				return {};
		}
		return node->GetValues();
	}

private:
	std::uint32_t reference : 30;
	std::uint32_t hasSeveralValues : 1;
	std::uint32_t isLeaf : 1;

	// A count, the characters in ascending order, and from the next full word on a node for each.
	std::span<const char16_t> childCharacters() const
	{
		if (reference == 0)
			return {};
		const char16_t* block = ResolveReference<char16_t>(this, reference);
		return {block + 1, block[0]};
	}
	const CTrieNode* children() const
	{
		const std::span<const char16_t> characters = childCharacters();
		return reinterpret_cast<const CTrieNode*>(characters.data() + (characters.size() | 1));
	}
};
static_assert(sizeof(CTrieNode<std::int16_t>) == 4);
