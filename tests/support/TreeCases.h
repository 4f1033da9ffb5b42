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

inline std::vector<std::string> PrintResultsWithPlaces(const CAnalysisResults& results)
{
	std::vector<std::string> printed;
	for (const auto& [sentence, position, translation] : results) {
		printed.push_back(std::to_string(position->GetOffset()) + " " + Utf8Str(sentence->GetText()) + "\n");
		if (!sentence->IsEmpty()) {
			printed.back() += sentence->GetSentenceType() == ST_SemanticTree ? DescribeMeaning(*sentence, results)
			                                                                 : DescribeTree(*sentence, 0, results);
		}
	}
	return printed;
}
