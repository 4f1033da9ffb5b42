#pragma once

#include "base/Base.h"

// What is to be shown of each sentence, and how the engine is set up for it.
struct CSentenceDisplay {
	int TreeCount = 1;
	bool ShowsWords = false;    // in the place of trees: every way to read each word
	bool FollowsMarkup = false; // of a text that begins with "#"
	bool ShowsDebugLog = false;
	CUnicodeString SettingsFile;
	std::uint16_t TargetLanguage = 0; // none: no translation
};

// Prints what the engine makes of a text.
void PrintSentences(std::u16string_view text, const CSentenceDisplay& display);
