#pragma once

#include "base/UnicodeString.h"

namespace DictionaryWriter {

// Skips the sign, and blanks around it, if it comes next in what is left of a text.
inline bool TakeSign(std::u16string_view& rest, char16_t sign)
{
	rest = TrimmedView(rest);
	if (rest.empty() || rest.front() != sign)
		return false;
	rest = TrimmedView(rest.substr(1));
	return true;
}

} // namespace DictionaryWriter
