#pragma once

#include "support/TreeEngine.h"

// An entry of English.txt or Russian.txt in tests/sentences/.
struct CTreeCase {
	std::string Text;
	bool IsWrong;
	std::string Trees = {};
};

inline std::vector<CTreeCase> ReadTreeCases(std::string_view language)
{
	std::ifstream file = OpenSentences(language);
	std::vector<CTreeCase> cases;
	for (std::string line; std::getline(file, line);) {
		if (line.starts_with('\t'))
			cases.back().Trees += line + "\n";
		else if (line.starts_with("* "))
			cases.push_back({line.substr(2), true});
		else if (!line.empty() && !line.starts_with('#'))
			cases.push_back({line, false});
	}
	EXPECT_FALSE(cases.empty()) << language;
	return cases;
}
