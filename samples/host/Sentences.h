#pragma once

#include <string_view>

// Prints what the engine makes of a text: each sentence with its words, and every way to read them. The viewer shows
// the debug log of the analysis if it is wanted.
enum class TDebugLog { None, Shown };
void PrintSentences(std::u16string_view text, TDebugLog debugLog);
