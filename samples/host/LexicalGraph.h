#pragma once

#include "base/Base.h"

// Prints every way to cut a text into words. The viewer shows the debug log of the result if it is wanted.
enum class TDebugLog { None, Shown };
void PrintLexicalGraph(std::u16string_view text, TDebugLog debugLog);
