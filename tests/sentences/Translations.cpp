// Translations between the sample languages, as a host gets them.

#include "support/TreeEngine.h"

#include <gtest/gtest.h>

TEST(Translations, OfSentences)
{
	CTreeEngine english(English), russian(Russian);
	english.Parameters = {.Translate = true, .TargetLanguage = Russian};
	russian.Parameters = {.Translate = true, .TargetLanguage = English};
	std::ifstream file = OpenSentences("Translations");
	std::string source;
	int count = 0;
	for (std::string line; std::getline(file, line);) {
		if (!line.starts_with('\t')) {
			source = line;
			continue;
		}
		const bool isEnglish = static_cast<unsigned char>(source.front()) < 0x80;
		const CAnalysisResults results = (isEnglish ? english : russian).Analyze(source);
		ASSERT_EQ(results.size(), 1u) << source;
		ASSERT_NE(results[0].Translation, nullptr) << source;
		EXPECT_EQ("\t" + Utf8Str(results[0].Translation->GetText()), line) << source;
		++count;
	}
	EXPECT_GT(count, 0);
}
