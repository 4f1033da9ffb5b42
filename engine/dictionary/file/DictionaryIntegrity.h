#pragma once

#include "base/Base.h"

// Is the file of a language's dictionary whole, as the digest in its header says? False as well when there is no such
// file or it can't be read.
bool CheckDictionaryIntegrity(std::uint16_t language);

// Do two files hold the same? False when one of them can't be read.
bool AreSameDictionaryFiles(std::u16string_view first, std::u16string_view second);
