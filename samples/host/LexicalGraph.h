#pragma once

#include "base/Base.h"

// Prints a text sentence by sentence, with every way to cut it into words. The viewer shows the debug log of the result
// if it is wanted.
enum class TDebugLog { None, Shown };
void PrintLexicalGraph(std::u16string_view text, TDebugLog debugLog);
