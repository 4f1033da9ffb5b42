#pragma once

#include "dictionary/file/ObjectList.h"
#include "dictionary/file/ObjectNumbers.h"

// The set of one punctuator; empty for the undefined one and for any other number that has no bit.
constexpr std::uint32_t GetPunctuatorSet(std::int32_t punctuator)
{
	return punctuator >= 0 && punctuator < 32 ? std::uint32_t{1} << punctuator : 0;
}

// What stands between words. A punctuator has a number below 32, so that a word of bits holds a set of them.
class CPunctuator : public CDictionaryRecord {
public:
	std::int32_t GetNumber() const { return number; }
	std::uint32_t GetBit() const { return std::uint32_t{1} << number; }
	std::u16string_view GetName() const { return ZeroTerminatedText(ResolveReference<char16_t>(this, name)); }
	// How it is written.
	const CObjectList<char16_t>& GetForms() const { return CObjectList<char16_t>::Resolve(this, forms); }

	bool IsVirtual() const { return isVirtual; } // never found by its forms
	// Its position may count for nothing.
	bool IsIgnorable() const { return isIgnorable || isIgnorableByRule; }
	bool IsAfterSeparator() const { return isAfterSeparator; } // one expects a separator before it
	bool IsBeforeSpace() const { return isBeforeSpace; }       // one expects a space or a line end behind it
	std::uint32_t GetImpliedPunctuators() const { return impliedPunctuators; }
	// A translation writes the default form, whatever the source text has there.
	bool IsWithoutSourceText() const { return isWithoutSourceText; }
	std::u16string_view GetDefaultForm() const
	{
		return defaultForm < 0 ? std::u16string_view() : ZeroTerminatedText(GetForms()[defaultForm]);
	}
	bool HasForm(std::u16string_view text) const
	{
		return std::ranges::any_of(GetForms(), [text](const char16_t* form) { return IsSameText(form, text); });
	}

private:
	std::int32_t number;
	std::uint16_t name;
	std::uint16_t forms;
	std::uint32_t unused1 : 16;
	std::uint32_t isVirtual : 1;
	std::uint32_t unused2 : 1;
	std::uint32_t isIgnorable : 1;
	std::uint32_t isIgnorableByRule : 1;
	std::uint32_t isAfterSeparator : 1;
	std::uint32_t isBeforeSpace : 1;
	std::uint32_t isWithoutSourceText : 1;
	std::uint32_t unused3 : 9;
	std::int32_t defaultForm; // -1 for a punctuator without forms
	std::uint32_t impliedPunctuators;
};
static_assert(sizeof(CPunctuator) == 20);
