#pragma once

#include "base/Base.h"

// Prints what can be said of a text without understanding its sentences: its language, with the share of each one in
// its words, its topics, the marks of its lists, and the words that nobody knows, with what they may be meant for.
void PrintTextDescription(std::u16string_view text);
