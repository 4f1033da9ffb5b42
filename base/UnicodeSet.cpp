#include "base/UnicodeSet.h"

#include "base/UnicodeString.h"

#include <algorithm>

namespace Brindle {

static constexpr std::u16string_view spaces =
	u"\t\n\v\f\r \u0085\u00A0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200A\u2028\u2029"
	u"\u202F\u205F\u3000";

bool IsUnicodeSpace(char16_t character)
{
	if (character < 0x80)
		return character == u' ' || (character >= u'\t' && character <= u'\r');
	return spaces.find(character) != std::u16string_view::npos;
}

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
	static const CUnicodeSet set(spaces);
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
