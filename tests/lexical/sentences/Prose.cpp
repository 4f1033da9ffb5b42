#include "base/ObjectRegistry.h"
#include "sembra/AnalysisEngine.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "support/Languages.h"
#include "support/MarkedText.h"
#include "support/Morphology.h"

using namespace SembraEngine;

namespace {

CPtr<Text::ITextDocument> makeProse(std::u16string_view text)
{
	LoadLanguage(English); // and with it the engine
	const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	return document;
}

TEST(Prose, WithoutStopsIsCutBetweenClauses)
{
	const std::u16string_view clauses[] = {u"the cat sleeps in the garden ", u"the teacher gave the girl a book ",
	                                       u"he came ", u"she wants to read a letter ", u"the old dog sees the cat "};
	std::u16string text;
	std::set<int> clauseBegins;
	for (int i = 0; i < 40; ++i) {
		clauseBegins.insert(static_cast<int>(text.size()));
		text += clauses[i % std::size(clauses)];
	}
	const auto document = makeProse(text);
	const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	engine->Initialize(English, {.UseEngineContext = true});
	const CPtr<ILexicalGLD> graph = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd());

	int count = 0;
	for (int begin = 0, end = 0; graph->FindNextMainSentence(end, begin, end); ++count) {
		EXPECT_TRUE(clauseBegins.contains(begin)) << Utf8Str(text.substr(begin));
		EXPECT_LT(std::count(text.begin() + begin, text.begin() + end, u' '), 76);
	}
	EXPECT_GE(count, 3);
}

} // namespace
