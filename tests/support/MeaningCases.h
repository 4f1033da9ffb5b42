#pragma once

#include "support/TreeEngine.h"

// A case of tests/sentences/Meanings.txt.
struct CMeaningCase {
	std::vector<std::string> Wordings;
	std::string Outline;
	std::vector<std::string> ChangedByTranslation; // the wordings whose translation means something else
};

inline std::vector<CMeaningCase> ReadMeaningCases()
{
	std::ifstream file = OpenSentences("Meanings");
	std::vector<CMeaningCase> cases;
	for (std::string line; std::getline(file, line);) {
		if (line.starts_with('\t')) {
			cases.back().Outline += line + "\n";
		} else if (!line.empty() && !line.starts_with('#')) {
			if (cases.empty() || !cases.back().Outline.empty())
				cases.emplace_back();
			if (line.starts_with('~')) {
				line.erase(0, 1);
				cases.back().ChangedByTranslation.push_back(line);
			}
			cases.back().Wordings.push_back(line);
		}
	}
	EXPECT_FALSE(cases.empty());
	return cases;
}

// Of the sample languages the one that a text is written in.
inline std::uint16_t GetLanguageOf(std::string_view text)
{
	return text.find_first_of("\xD0\xD1") != text.npos ? Russian : English; // Cyrillic letters begin with these
}
