#pragma once

#include "base/Error.h"

#include <array>
#include <bitset>
#include <memory>
#include <string_view>

namespace Brindle {

// A set of UTF-16 code units: 64 pages of 1024 bits, made when their first member comes.
class CUnicodeSet {
public:
	CUnicodeSet() = default;
	CUnicodeSet(std::u16string_view members) { Add(members); }
	CUnicodeSet(const char16_t* members) : CUnicodeSet(std::u16string_view(members)) {}
	CUnicodeSet(const CUnicodeSet& other) { Add(other); }
	CUnicodeSet(CUnicodeSet&&) noexcept = default;
	CUnicodeSet& operator=(CUnicodeSet other) noexcept
	{
		pages.swap(other.pages);
		return *this;
	}

	bool Contains(char16_t character) const
	{
		const CPage* page = pages[character / PageSize].get();
		return page != nullptr && (*page)[character % PageSize];
	}
	bool ContainsAll(std::u16string_view text) const;
	bool ContainsAny(std::u16string_view text) const;

	void Add(char16_t character);
	void Add(std::u16string_view members);
	void Add(const char16_t* members) { Add(std::u16string_view(members)); }
	void Add(const CUnicodeSet& other);
	void Intersect(const CUnicodeSet& other);

	friend CUnicodeSet operator|(CUnicodeSet first, const CUnicodeSet& second)
	{
		first.Add(second);
		return first;
	}

private:
	static constexpr int PageSize = 1024;
	using CPage = std::bitset<PageSize>;
	std::array<std::unique_ptr<CPage>, 0x10000 / PageSize> pages;
};

const CUnicodeSet& GetUnicodeSpaces();

} // namespace Brindle
