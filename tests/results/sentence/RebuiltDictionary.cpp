// A stored sentence outlasts the build of the dictionary that it was analysed with.

#include "dictionary/file/DictionaryRegistry.h"
#include "support/InstalledDictionary.h"
#include "support/LogText.h"
#include "support/StoredSentence.h"
#include "support/TinyGrammar.h"

#include <gmock/gmock.h>

namespace {

// One more of each kind, in front of the others.
void describeNewcomers(CTinyGrammar& grammar)
{
	grammar.Grammar.AddCategory({u"Style", TGrammarCategoryKind::ClassifyingForLexeme, {u"Plain", u"Lofty"}});
	// Three words in front move the later ones along, so a lexeme's number in the first dictionary
	// is not its number in the second.
	for (const char16_t* const lemma : {u"#First", u"#Second", u"#Third"})
		grammar.AddWord(lemma, u"Lofty", grammar.Being);
	grammar.SemanticSlots.Add({.Name = u"Place"});
	grammar.SurfaceSlots.Add({.Name = u"Aside"});
	grammar.SyntParadigms.Add({.Name = u"Exclamations",
	                           .Categories = {u"Style"},
	                           .Condition = u"Lofty",
	                           .UniversalLevels = {grammar.SyntParadigms.AddOptional({{u"Aside"}})}});
	grammar.Punctuators.Add({.Name = u"Bang", .Forms = {u"!"}});
	grammar.IsDraft = true;
}

// The dump names everything that a sentence has by number.
std::string describeByNames(const ISemanticSentence& sentence)
{
	// Direct children called "Size" are cut out before the summary is made, so two sentences that
	// differ in that element alone still compare as equal.
	CLogElement dump = *WriteToLog([&](CXmlLog& log) { sentence.WriteToXmlLog(log); }).Find("SemanticSentence");
	std::erase_if(dump.Children, [](const CLogElement& child) { return child.Name == "Size"; });
	std::string text = dump.Summary();
	// With one item to a line, a failed comparison can show the lines that differ instead of one
	// long string.
	std::ranges::replace(text, ';', '\n');
	return text;
}

const ISemanticCore& findCoreOfWord(const ISemanticSentence& sentence, std::u16string_view word)
{
	// The first exact match wins. The result is a reference into the sentence, which has to
	// outlive it.
	for (int i = 0; i < sentence.GetCoresCount(); ++i) {
		if (sentence.GetCore(i).GetText() == word)
			return sentence.GetCore(i);
	}
	GenerateInternalError("the sentence has no such word");
}

// One of each kind, from the noun and its link to the verb.
std::vector<int> listNumbersOfSubject(const ISemanticSentence& sentence)
{
	const ISemanticCore& noun = findCoreOfWord(sentence, u"cat");
	CArray<ISemanticTreeLink*> links;
	sentence.GetTreeLinks(links);
	// The search compares the address of the noun's core with that of each link's child, so the
	// noun must be somebody's child. The first star undoes the iterator, the second the pointer
	// that it stands on.
	const ISemanticTreeLink& link =
		**std::ranges::find(links, &noun, [](const ISemanticTreeLink* one) { return one->GetChild().GetCore(); });
	// The order is fixed, since the test compares two such lists index by index. Every list read
	// here needs at least one element.
	return {noun.GetLexemes()[0],
	        noun.GetLexicalVariants()[0],
	        noun.GetSyntParadigm(),
	        noun.GetGrammemes()[0],
	        sentence.GetCoreSyntFormIds(noun)[0],
	        link.GetSurfaceSlot(),
	        link.GetSemanticSlot(),
	        link.GetAgreementRuleVariants()[0],
	        sentence.GetLogCoord(sentence.GetLogCoordsCount() - 1).Punctuators[0].Number};
}

TEST(RebuiltDictionary, GivesAStoredSentenceNewNumbersAndLeavesOutWhatItLacks)
{
	// These four outlive the block below, while its dictionary and engine are gone before the
	// second dictionary is installed. Whatever is loaded later can rely on the bytes alone.
	TStoredBytes cat, boy;
	std::string names;
	std::vector<int> numbers;
	{
		CTinyGrammar first;
		first.AddWord(u"boy", u"Noun", first.Being);
		// Declared ahead of the engine, so it is destroyed after it.
		const CInstalledDictionary installed(first);
		CTreeEngine engine;
		engine.Parameters = AskForEverything(TAnalysisResultKind::BestSyntacticTree);
		const CAnalysisResults results = engine.Analyze("The old cat sleeps.\nThe boy sleeps.");
		ASSERT_EQ(results.size(), 2u);
		cat = StoreSentence(*results[0].Sentence);
		boy = StoreSentence(*results[1].Sentence);
		names = describeByNames(*results[0].Sentence);
		numbers = listNumbersOfSubject(*results[0].Sentence);
	}
	CTinyGrammar second(CTinyGrammar::TVerbs::Intransitive, describeNewcomers);
	// The same call as for the first dictionary, so the class of the word is described alike. With
	// the lemma then changed, the stored lexeme has no counterpart here, but its lexical variant
	// has.
	auto& girl = second.AddWord(u"boy", u"Noun", second.Being);
	girl.Lemma = u"girl"; // the meaning stays
	const CInstalledDictionary installed(second);
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(English);

	const CPtr<ISemanticSentence> whole = LoadSentence(cat);
	// Equal names here and unequal numbers below belong together: numbers copied as they were
	// would pass neither check.
	EXPECT_EQ(describeByNames(*whole), names);
	for (std::size_t i = 0; i < numbers.size(); ++i)
		EXPECT_NE(listNumbersOfSubject(*whole)[i], numbers[i]) << i;

	const CPtr<ISemanticSentence> lacking = LoadSentence(boy);
	const ISemanticCore& noun = findCoreOfWord(*lacking, u"boy");
	// The lexeme that can't be found is dropped without failing the load, and the rest of the core
	// stays.
	EXPECT_TRUE(noun.GetLexemes().empty());
	EXPECT_THAT(noun.GetLexicalVariants(), testing::ElementsAre(girl.LexicalVariants[0]->Number));
	EXPECT_EQ(findCoreOfWord(*lacking, u"sleeps").GetLexemes().size(), 1u);
	// A second round trip loses nothing more, although the sentence already lacks a lexeme.
	EXPECT_EQ(describeByNames(*LoadSentence(StoreSentence(*lacking))), describeByNames(*lacking));
}

} // namespace
