#pragma once

#include "base/Base.h"

// Prints every way to cut a text into words.
void PrintLexicalGraph(std::u16string_view text);
