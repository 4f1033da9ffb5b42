/*
 * Checks how dictionary objects, lists, bit sets and links are written to the XML log. A small
 * grammar is compiled, a callback writes one sample of each kind, and the resulting element tree
 * is compared by position and by name. Objects without a name or without a value have to give a
 * usable text too.
 */
#include "dictionary/file/ObjectLog.h"

#include "support/LogText.h"
#include "support/SmallGrammar.h"

TEST(ObjectLog, ReferencesAndLists)
{
	CSmallGrammar grammar;
	// A record that has no name to show; the log then falls back on the name of its type,
	// Collocation.
	const DictionaryWriter::CLabel nameless = grammar.Description.Image.Add(DictionaryWriter::CRecord().Int32(0));
	const CSemanticDictionary& dictionary = *grammar.Compile();
	const TObjectId namelessId = grammar.Description.Image.GetId(nameless);
	const void* const caseRecord = dictionary.GrammarCategories()[grammar.Category(u"Case")];
	const std::string caseId = std::to_string(GetObjectId(caseRecord, caseRecord));

	const CLogElement log = WriteToLog([&](CXmlLog& l) {
		WriteGrammarCategoryAttribute(l, dictionary, grammar.Category(u"Case"));
		WriteGrammemeAttribute(l, dictionary, UndefinedGrammeme, u"Value");
		WriteDictionaryObjectToXML(l, dictionary, TDictionaryObjectType::Collocation, namelessId);
		const TGrammeme grammemes[] = {grammar.Grammeme(u"Plural"), UndefinedGrammeme};
		WriteObjectList(l, dictionary, u"Grammemes", TDictionaryObjectType::GrammemeInfo, grammemes);
		WriteObjectList(l, dictionary, u"Nothing", TDictionaryObjectType::Lexeme, std::span<const std::int32_t>());
		// Bits are numbered through the words: 0x21 is bits 0 and 5, and bit 31 of the second word
		// is 32 + 31 = 63.
		WriteBitSetAttribute(l, std::array{0x21u, 0x8000'0000u});
		WriteBitSetAttribute(l, {}, u"States");
		const std::int32_t ids[] = {5001, 5002};
		AddTarvikLinkToObjects(l, 0, TDictionaryObjectType::ConjunctionCommonSlotRule, ids, u"Rules", u"Both");
	});
	// Eight calls leave seven children, so an empty input can pass without a trace.
	ASSERT_EQ(log.Children.size(), 7);
	EXPECT_EQ(log.Children[0].Attribute("Param"), "1033;" + caseId + ";38;");
	EXPECT_EQ(log.Value("GrammarCategoryInfo"), "Case");
	EXPECT_EQ(log.Children[1].Text(), "AttrLink Name=Value Value=");
	EXPECT_EQ(log.Value("Collocation"), "Collocation");
	EXPECT_EQ(log.Find("Grammemes")->Children.size(), 2);
	EXPECT_EQ(log.Find("Grammemes")->Value("Size"), "2");
	EXPECT_EQ(log.Value("Elements"), "0, 5, 63");
	EXPECT_EQ(log.Value("States"), "");
	EXPECT_EQ(log.Children[6].Attribute("Param"), "0;12;-1;5001;5002");

	CXmlLog disabled;
	WriteGrammemeAttribute(disabled, dictionary, 0);
	EXPECT_FALSE(OpenObjectNode(disabled, caseRecord, u"Category"));
	// Turns the identifier into an address by hand: it is in block 0 and counts units of 4 bytes.
	EXPECT_THROW(OpenObjectNode(disabled, dictionary.MemoryManager().Blocks()[0].Base + 4 * namelessId, u"Object"),
	             CCheckException);
}
