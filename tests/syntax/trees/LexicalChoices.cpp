/*
 * Generates the best tree of a sentence, collects its lexical choices, stores them in the engine
 * context and reads them back from the hints there. Class numbers are turned into names for
 * comparison, and sets make their order irrelevant.
 */
#include "syntax/trees/LexicalChoices.h"

#include "dictionary/file/ObjectLog.h"
#include "support/TinyGrammar.h"
#include "syntax/precise/GeneratedTree.h"

TEST(LexicalChoiceCollector, RemembersWordsAndWhatJoinsThem)
{
	CTinyGrammar grammar;
	CTestSentence sentence(u"the old cat sleeps.", grammar, WithoutControl);
	CLexicalChoiceCollector choices;
	choices.Collect(GenerateBestTree(sentence));
	choices.StoreInEngineContext();

	const CCommonHints& hints = sentence.Context.Hints;
	const auto nameOf = [&](std::int32_t number) {
		return Utf8Str(GetDebugInfoOf(sentence.Dictionary().GetClass(number)).Name());
	};
	std::set<std::string> words, links;
	for (const std::int32_t number : hints.Objects)
		words.insert(nameOf(number));
	EXPECT_EQ(words, (std::set<std::string>{"#Sentence", "cat", "old", "sleep"})) << "an article only serves grammar";
	for (const auto& [link, surfaceSlot] : hints.ChosenSurfaceSlots) {
		// A link has to be known to all three containers, not only to the one that is walked here.
		EXPECT_TRUE(hints.ChosenPairs.contains(link) && hints.ChosenParadigms.contains(link));
		links.insert(nameOf(link.Parent) + " " + nameOf(link.Child));
	}
	EXPECT_EQ(links, (std::set<std::string>{"#Sentence sleep", "cat old", "sleep cat"}));
}
