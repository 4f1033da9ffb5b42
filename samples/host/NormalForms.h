#pragma once

#include "base/Base.h"

// Prints each noun phrase of a text, and how a dictionary would list it.
void PrintNormalForms(std::u16string_view text, std::u16string_view settingsFile);
