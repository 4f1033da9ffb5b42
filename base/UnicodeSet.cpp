#include "base/UnicodeSet.h"

#include "base/UnicodeString.h"

#include <algorithm>

namespace Brindle {

void CUnicodeSet::Intersect(const CUnicodeSet& other)
{
	for (std::size_t i = 0; i < pages.size(); ++i) {
		if (other.pages[i] == nullptr)
			pages[i].reset();
		else if (pages[i] != nullptr)
			*pages[i] &= *other.pages[i];
	}
}

const CUnicodeSet& GetUnicodeSpaces()
{
	static const CUnicodeSet set = [] {
		CUnicodeSet spaces;
		for (char32_t character = 0; character < 0x10000; ++character) {
			if (IsUnicodeSpace(static_cast<char16_t>(character)))
				spaces.Add(static_cast<char16_t>(character));
		}
		return spaces;
	}();
	return set;
}

bool CUnicodeSet::ContainsAll(std::u16string_view text) const
{
	return std::all_of(text.begin(), text.end(), [this](char16_t character) { return Contains(character); });
}

bool CUnicodeSet::ContainsAny(std::u16string_view text) const
{
	return std::any_of(text.begin(), text.end(), [this](char16_t character) { return Contains(character); });
}

void CUnicodeSet::Add(char16_t character)
{
	std::unique_ptr<CPage>& page = pages[character / PageSize];
	if (page == nullptr)
		page = std::make_unique<CPage>();
	page->set(character % PageSize);
}

void CUnicodeSet::Add(std::u16string_view members)
{
	for (char16_t character : members)
		Add(character);
}

void CUnicodeSet::Add(const CUnicodeSet& other)
{
	for (std::size_t index = 0; index < pages.size(); ++index) {
		if (other.pages[index] == nullptr)
			continue;
		if (pages[index] == nullptr)
			pages[index] = std::make_unique<CPage>(*other.pages[index]);
		else
			*pages[index] |= *other.pages[index];
	}
}

} // namespace Brindle
