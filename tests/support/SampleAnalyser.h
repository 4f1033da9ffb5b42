#pragma once

#include "context/TextMarkup.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "support/Languages.h"
#include "support/LexicalText.h"

// The full lexical analysis of a sample language, which owns what it needs.
class CSampleAnalyser : CLexicalTools, public CLexicalAnalyser {
public:
	explicit CSampleAnalyser(std::uint16_t language)
		: CLexicalTools(language), CLexicalAnalyser(*Context()->GrammarValueConvertor, false)
	{
	}

	using CLexicalTools::Context;
};

// The graph of a text, which must be sound and lead to its end.
inline std::unique_ptr<CLexicalStructure> AnalyseAndValidate(const CLexicalAnalyser& analyser, std::u16string_view text)
{
	auto structure = analyser.Analyze(CEngineTextWithFormatting(text), CTextMarkup(), CLexicalText::Begin);
	EXPECT_TRUE(analyser.ValidateLexicalStructure(*structure)) << Utf8Str(text);
	EXPECT_FALSE(structure->GetIncoming(structure->GetEnd()).empty()) << Utf8Str(text);
	return structure;
}
