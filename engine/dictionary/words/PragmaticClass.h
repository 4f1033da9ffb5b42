#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "dictionary/file/Reference.h"

// A topic that texts can be about. Topics form a hierarchy, in which every topic has a greater number than those above
// it.
class CPragmaticClass : public CDictionaryRecord {
public:
	std::uint16_t GetNumber() const { return number; }
	std::u16string_view GetName() const { return ZeroTerminatedText(ResolveReference<char16_t>(this, name)); }
	// Those above it, the nearest one first.
	std::span<const std::uint16_t> GetAncestors() const { return ResolveList<std::uint16_t>(this, ancestors); }
	// Can users select it?
	bool IsAvailable() const { return isAvailable != 0; }

private:
	std::uint16_t number;
	std::uint8_t isAvailable;
	std::uint8_t unused;
	std::uint16_t ancestors;
	std::uint16_t name;
};
static_assert(sizeof(CPragmaticClass) == 8);
