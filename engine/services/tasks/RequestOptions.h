#pragma once

#include "base/TemporaryFile.h"

// The whole text of an engine's settings file; empty for no name.
CUnicodeString ReadOptionText(std::u16string_view settingsFile);

// A settings file with the options that came in a request; none for no text. Whoever sends a request says how its text
// is analysed, but never which files the worker writes: such options are left out.
std::unique_ptr<CTemporaryFile> WriteRequestOptions(std::u16string_view text);
