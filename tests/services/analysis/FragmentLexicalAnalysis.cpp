/*
 * Checks the lexical analysis of a stretch of a document, and how it replaces and gives back the
 * text markup of the current engine context. The fixture sets up a context and analyse builds a
 * CFragmentLexicalAnalysis from two positions. As long as that object is the latest one, the
 * context points to its markup.
 */
#include "services/analysis/FragmentLexicalAnalysis.h"
#include "lexical/markup/DebugMarkupParser.h"
#include "support/Languages.h"

#include "support/Morphology.h"
#include "text/DocumentView.h"

using namespace SembraEngine;

namespace {

class FragmentLexicalAnalysis : public testing::Test {
protected:
	FragmentLexicalAnalysis()
	{
		LoadLanguage(English);
		context.SetLanguages(English, English);
		context.LoadSettings(u"");
	}

	CEngineContext context;
	// Declared after the context, so it is built later and destroyed earlier. It is already in
	// force when the constructor body loads the language and the settings.
	const CEngineContextScope scope{context};
	CAnalysisProgressCallbackWrapper progress;
	AnalysisParameters parameters;

	std::unique_ptr<CFragmentLexicalAnalysis> analyse(const CPtr<Text::ITextDocument>& document, int begin, int end,
	                                                  const CPtr<ISegmentationRules>& rules = {})
	{
		return std::make_unique<CFragmentLexicalAnalysis>(*document->GetPosition(begin), *document->GetPosition(end),
		                                                  English, progress, parameters, rules);
	}
};

int countSentences(const CFragmentLexicalResults& results)
{
	int count = 0;
	const CLexicalGLDImpl& graph = *results.LexicalGraph;
	// The end of one sentence is where the search for the next begins, until none is found.
	for (int begin = graph.GetBegin(), end = 0; graph.FindNextMainSentence(begin, begin, end); begin = end)
		++count;
	return count;
}

} // namespace

TEST_F(FragmentLexicalAnalysis, FindsTheWordsOfAStretchOfADocument)
{
	const auto document = MakeDocument(u"Before it. The cat sleeps.|Behind it.");
	const CTextMarkup* const ownMarkup = &context.TextMarkup();
	auto fragment = analyse(document, 11, 26);
	const CFragmentLexicalResults& results = fragment->Results();
	EXPECT_EQ(results.Text, u"The cat sleeps.");
	EXPECT_EQ(results.StartOffset, 11);
	EXPECT_EQ(&context.TextMarkup(), &results.Markup);
	EXPECT_EQ(results.LexicalStructure->GetBegin(), 11);
	EXPECT_EQ(results.LexicalGraph->GetEnd(), 26);
	// Places are those of the document, not of the stretch: "cat" is 4 characters into a text that
	// starts at 11.
	EXPECT_TRUE(results.GenericStructure->HasDictionaryWord(15, 18));
	EXPECT_EQ(countSentences(results), 1);

	// The markup of another fragment stays when this one goes.
	auto next = analyse(document, 27, 37);
	const CTextMarkup* const nextMarkup = &next->Results().Markup;
	// The older fragment goes first here, so it must not put back the markup it found. When the
	// newer one goes too, the context must return to its own markup and not to that of the dead
	// fragment.
	fragment.reset();
	EXPECT_EQ(&context.TextMarkup(), nextMarkup);
	next.reset();
	EXPECT_EQ(&context.TextMarkup(), ownMarkup);

	EXPECT_TRUE(analyse(document, 11, 11)->Results().Text.empty());
}

TEST_F(FragmentLexicalAnalysis, LeavesTheContextAsItWasWhenItFails)
{
	const auto document = MakeDocument(u"#[My cat");
	const CTextMarkup* const ownMarkup = &context.TextMarkup();
	EXPECT_EQ(analyse(document, 0, 8)->Results().Text, u"#[My cat");
	// The same characters were plain text above. As markup they open a bracket that is never
	// closed.
	parameters.IsDebugMarkupText = true;
	EXPECT_THROW(analyse(document, 0, 8), CParserException);
	// An object whose constructor throws gets no destructor call, so the constructor itself has to
	// undo the switch.
	EXPECT_EQ(&context.TextMarkup(), ownMarkup);

	const auto other = MakeDocument(u"other");
	// Both ends must belong to one document, and the language must fit the context, which was set
	// to English only.
	EXPECT_THROW(CFragmentLexicalAnalysis(*document->GetBegin(), *other->GetEnd(), English, progress, parameters, {}),
	             CInternalException);
	EXPECT_THROW(
		CFragmentLexicalAnalysis(*document->GetBegin(), *document->GetEnd(), Russian, progress, parameters, {}),
		CInternalException);
}

TEST_F(FragmentLexicalAnalysis, HeedsTheAbbreviationsOfTheHost)
{
	const auto document = MakeDocument(u"The cat sees the dog. The cat sleeps.");
	EXPECT_EQ(countSentences(analyse(document, 0, 37)->Results()), 2);
	const auto rules = CreateObject<ISegmentationRules>(u"SegmentationRules");
	// The word includes its full stop, so the stop after "dog" no longer ends a sentence and two
	// sentences become one.
	rules->AddWord(u"dog.", English);
	EXPECT_EQ(countSentences(analyse(document, 0, 37, rules)->Results()), 1);
}
