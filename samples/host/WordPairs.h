#pragma once

#include "base/Base.h"

// Prints which words of a text and its translation belong together, and how much the two differ.
void PrintWordPairs(std::u16string_view text, std::u16string_view translation);
