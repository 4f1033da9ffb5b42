#pragma once

#include "base/UnicodeString.h"

#include <algorithm>
#include <array>

namespace Brindle {

// A constant list of short words, put in order by the compiler.
template <std::size_t Size>
class CWordSet {
public:
	constexpr CWordSet(const std::u16string_view (&list)[Size])
	{
		std::ranges::copy(list, words.begin());
		std::ranges::sort(words);
		for (const std::u16string_view word : words)
			longest = std::max(longest, word.size());
	}

	constexpr std::size_t Count() const { return Size; }
	constexpr bool Contains(std::u16string_view word) const { return std::ranges::binary_search(words, word); }

	// The words of the list must be in lower case.
	bool ContainsNoCase(std::u16string_view word) const
	{
		char16_t lower[16];
		if (word.size() > std::min(longest, std::size(lower)))
			return false;
		std::ranges::transform(word, lower, ToLowerCase);
		return Contains({lower, word.size()});
	}

private:
	std::array<std::u16string_view, Size> words;
	std::size_t longest = 0;
};

} // namespace Brindle
