/*
 * Checks what a rough graph takes from its surroundings before it has constituents: switches from
 * the options, the language of its dictionary and the lexeme for gaps. The fixture keeps one set
 * of English words, and make builds a new graph over them at each call, so a changed option shows
 * in the next graph.
 */
#include "syntax/rough/GenericConstituentsGraph.h"

#include "SmallText.h"
#include "context/EngineContext.h"
#include "dictionary/SemanticDictionary.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"

class CEmptyRoughGraph : public testing::Test {
protected:
	CLanguagePair languages;
	CEngineContext context;
	const CEngineContextScope scope{context};
	const std::unique_ptr<CGenericLexicalStructure> words = CSmallText(SmallLanguage(), u"cat dog").Build();

	CEmptyRoughGraph()
	{
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
	}

	std::unique_ptr<CGenericConstituentsGraph> make(std::uint16_t language = English)
	{
		return std::make_unique<CGenericConstituentsGraph>(context.GetDictionary(language), nullptr, *words,
		                                                   words->GetBegin(), words->GetEnd());
	}
};

TEST_F(CEmptyRoughGraph, HasSwitchesThatAreOnAtExactlyOne)
{
	EXPECT_TRUE(make()->CutoffByCoreDistance);
	EXPECT_FALSE(make()->ControlCheckState.IsDisabled);
	// "2" shows that a switch isn't turned on by just any number other than 0. The options have to
	// be set before make, as a graph that exists already isn't asked again.
	for (const std::u16string_view value : {u"0", u"1", u"2"}) {
		context.Options.SetValue(u"RoughAnalysis", u"CutoffByCoreDistance", value);
		context.Options.SetValue(u"RoughAnalysis", u"DisableControlChecking", value);
		EXPECT_EQ(make()->CutoffByCoreDistance, value == u"1");
		EXPECT_EQ(make()->ControlCheckState.IsDisabled, value == u"1");
	}
}

TEST_F(CEmptyRoughGraph, RefusesWordsOfAnotherLanguage) { EXPECT_THROW(make(Russian), CInternalException); }

TEST_F(CEmptyRoughGraph, NeedsALexemeForItsGaps)
{
	CSembraHeap heap(nullptr);
	const CMemoryManagerSwitcher sentenceHeap(&heap);
	const auto graph = make();
	graph->LogCoords = new CLogCoordSystem(*words, SmallLanguage().Dictionary(), words->GetBegin(), words->GetEnd());
	// EXPECT_THROW can't look at the message, and only the message tells which lexeme was missed.
	try {
		graph->AddEmergencyGaps();
		ADD_FAILURE() << "nothing covers the words";
	} catch (const CInternalException& exception) {
		EXPECT_NE(std::string_view(exception.what()).find("#EmergencyGap"), std::string_view::npos);
	}
}
