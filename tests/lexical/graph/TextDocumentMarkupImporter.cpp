/*
 * Checks how attributes set on a text document become the marked words and preferred classes of a
 * CTextMarkup. A test attaches its rules through mark() or straight to the document; import() then
 * runs the importer over the middle of the document and renders the markup as one string to
 * compare. Document, markup and text are shared within a test, so attributes pile up from one
 * import to the next, while the markup is filled anew.
 */
#include "lexical/graph/TextDocumentMarkupImporter.h"
#include "support/Languages.h"

#include "dictionary/TestDictionary.h"
#include "text/DocumentView.h"

using namespace Text;
using namespace TextAttributes;

namespace {

// Classes ENTITY, DOG and CAT with the numbers 0 to 2, and a semantic slot.
class MarkupImporter : public testing::Test {
protected:
	std::unique_ptr<COpenedDictionary> dictionary;
	// The imported stretch is 2 to 17, the 15 characters between the underscores. Since positions
	// count from 1, "dog" at 6 to 9 in the document is reported as 5-8.
	const CPtr<ITextDocument> document = MakeDocument(u"__the dog sees it__|");
	CUnicodeString text = u"the dog sees it";
	CTextMarkup markup;

	void SetUp() override
	{
		DictionaryWriter::CDictionary description(English);
		// The reference and the parent pointers made from it are used while more classes are
		// added, so Add must leave earlier elements where they are.
		auto& entity = description.Classes.Add({.Name = u"ENTITY"});
		for (const std::u16string_view name : {u"dog:DOG", u"cat:CAT"}) {
			description.Classes.Add({.Name = std::u16string(name),
			                         .Parent = &entity,
			                         .Type = DictionaryWriter::CClassDescription::TType::Lexical});
		}
		description.SemanticSlots.Add({.Name = u"Agent"});
		dictionary = std::make_unique<COpenedDictionary>(description);
	}

	int classId(int number) const { return dictionary->GetClassTarvikId(number); }
	// Sets an attribute on the first occurrence of the word. Callers fill the attribute after it
	// has been attached, so this works only because the document keeps the same object and not a
	// copy.
	template <class TInterface>
	TInterface& mark(std::u16string_view word, std::u16string_view name) const
	{
		const auto attribute = CreateObject<TInterface>(name);
		const CPtr<ITextRange> range = document->FindText(word, *document->GetBegin());
		document->SetRangeAttribute(name, attribute, *range->GetBegin(), *range->GetEnd());
		return *attribute;
	}

	// Everything but the underscores; positions count from the first one.
	std::string import(const CSemanticDictionary* usedDictionary)
	{
		// The arguments are the begin and end of the stretch and the position that counts as zero.
		CTextDocumentMarkupImporter(*document->GetPosition(2), *document->GetPosition(17), *document->GetPosition(1))
			.Import(markup, text, usedDictionary);
		std::string result;
		// Writes the prefix before each number and nothing between them, so two preferred classes
		// read "prefer 1prefer 2".
		const auto addList = [&result](const char* name, const auto& classes) {
			for (const std::int32_t number : classes)
				result += name + std::to_string(number);
		};
		for (const auto& item : markup.MarkedWords()) {
			result += std::to_string(item->BeginPos) + "-" + std::to_string(item->EndPos);
			result += item->LexicalClass != UndefinedClass ? " is " + std::to_string(item->LexicalClass) : "";
			addList(" not ", item->ProhibitedLexicalClass);
			result += item->SemanticSlot != UndefinedSemanticSlot ? " slot " + std::to_string(item->SemanticSlot) : "";
			result += item->UserLabel.empty() ? "" : " label " + Utf8Str(item->UserLabel);
			for (const CUnicodeString& label : item->CoreferentialPronounLabel)
				result += " for " + Utf8Str(label);
			for (const CUnicodeString& label : item->SyntaxPronounLabel)
				result += " syntactically for " + Utf8Str(label);
			result += item->ParentWord != nullptr ? " below " + std::to_string(item->ParentWord->BeginPos) : "";
			result += "; ";
		}
		addList("prefer ", markup.WholeTextPreferredClasses());
		return result;
	}
};

} // namespace

TEST_F(MarkupImporter, ReadsRulesOfTheDictionary)
{
	// The classes are out of order and have an unknown identifier among them; the import drops the
	// unknown one and lists 1 before 2.
	const int classes[] = {classId(2), 999999, classId(1)}, exactClass[] = {classId(1)}, unknown[] = {999999};
	const auto preferred = CreateObject<IPreferredClassesList>(PreferredClassList);
	preferred->SetClassIds(English, classes);
	document->SetAttribute(PreferredClassList, preferred);
	mark<ITextRuleWithClassId>(u"the", ForbiddenClassRule).SetClassIds(English, unknown);
	mark<ITextRuleWithClassId>(u"sees", ForbiddenClassRule).SetClassIds(English, classes);
	// The dictionary is English, so a rule with Russian classes leaves no marked word at all,
	// whereas "the", with an unknown English class, stays as a bare 1-4.
	mark<ITextRuleWithClassId>(u"it", ForbiddenClassRule).SetClassIds(Russian, classes);
	ITextRuleWithClassId& exactRule = mark<ITextRuleWithClassId>(u"dog", ExactClassRule);
	exactRule.SetClassIds(English, exactClass);
	mark<IExactSemanticSlotRule>(u"dog", ExactSemanticSlotRule)
		.SetSemanticSlotId(English, dictionary->GetSemanticSlotTarvikId(0));
	mark<IExactSemanticSlotRule>(u"sees", ExactSemanticSlotRule).SetSemanticSlotId(English, 999999);

	EXPECT_EQ(import(dictionary.get()), "1-4; 5-8 is 1 slot 0; 9-13 not 1 not 2; prefer 1prefer 2");
	// Rules about classes and slots mean nothing without a dictionary, so the words that carry
	// only such rules aren't marked either.
	EXPECT_EQ(import(nullptr), "");
	// An exact rule stands for one class; a list of three makes the import throw.
	exactRule.SetClassIds(English, classes);
	EXPECT_THROW(import(dictionary.get()), CInternalException);
}

TEST_F(MarkupImporter, ReadsLabelsAndParentsWithoutADictionary)
{
	mark<ILabeledWord>(u"dog", LabeledWord).SetLabel(u"A");
	mark<ILabeledPronounWord>(u"it", LabeledPronounWord).SetLabel(u"A");
	mark<ISyntaxPronounWord>(u"it", SyntaxPronounWord).SetLabel(u"B");
	mark<ITextAttribute>(u"_the", FixedMarkedCore); // begins before the stretch
	// Parents are given in document positions: 10 to 14 is "sees", which has no mark of its own
	// and gets the bare item 9-13 to be pointed at.
	mark<IFixedParentRule>(u"dog", FixedParentRule).SetParent(10, 14);
	mark<IFixedParentRule>(u"it", FixedParentRule).SetParent(6, 9); // the place of a word that is marked already
	// The mark on "_the" is cut to the stretch and so begins at 1, not at 0.
	EXPECT_EQ(import(nullptr), "1-4; 5-8 label A below 9; 9-13; 14-16 for A syntactically for B below 5; ");
	// An integer where an object with a label is expected makes the import throw.
	document->SetIntegerAttribute(LabeledWord, 1, *document->GetPosition(10), *document->GetPosition(14));
	EXPECT_THROW(import(nullptr), CInternalException);
}

TEST_F(MarkupImporter, BlanksInvisibleText)
{
	// Both ranges reach beyond the stretch. Of the first, only 2 to 5 counts, which is "the"; of
	// the second, 15 to 17, which is "it".
	document->SetIntegerAttribute(InvisibleText, 1, *document->GetBegin(), *document->GetPosition(5));
	document->SetIntegerAttribute(InvisibleText, 1, *document->GetPosition(15), *document->GetEnd());
	EXPECT_EQ(import(nullptr), "");
	// One zero-width space replaces each hidden character, so the length and all later positions
	// stay the same.
	EXPECT_EQ(text, u"\u200B\u200B\u200B dog sees \u200B\u200B");

	// The separator stands only in the text, at the place of a space in the document, so the
	// import must look at the text to spare it.
	text = u"the\u2029dog sees it";
	document->SetIntegerAttribute(InvisibleText, 1, *document->GetBegin(), *document->GetEnd());
	import(nullptr);
	EXPECT_EQ(text.find(ParagraphSeparator), 3) << "or the translation would join the paragraphs";
}
