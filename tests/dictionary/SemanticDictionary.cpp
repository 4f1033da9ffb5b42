/*
 * Opens compiled dictionaries and checks which files are refused, what is answered when tables are
 * missing, and how lookups by text, name and identifier lead to objects and back. A test describes
 * its dictionary in a CDictionary, then either writes it to a file, which can be altered before
 * opening, or hands it to COpenedDictionary. The description has to be complete by then. The
 * translation test opens its target dictionary first, because the source stores identifiers taken
 * from it.
 */
#include "ContainerFile.h"
#include "TestDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/TranslationEquivalents.h"
#include "support/Languages.h"

using namespace DictionaryWriter;

namespace {

TEST(OpeningADictionary, RefusesWhatIsNone)
{
	const CTestFile file;
	const auto open = [&] { CSemanticDictionary dictionary(file); };
	const std::string path = Utf8Str(file);
	CDictionary(English).Write(file);
	EXPECT_EQ(FailureOf(open), "");

	file.Patch(&CMainHeader::Version, 345);
	EXPECT_EQ(FailureOf(open), "ERR_DKT_BAD_DICTIONARY_VERSION " + path);
	// The wrong version is still in the file, so this also shows that the magic number is reported
	// before the version.
	file.Patch(&CMainHeader::MagicNumber, 0x1112);
	EXPECT_EQ(FailureOf(open), "ERR_DKT_BAD_DICTIONARY " + path);
	// Leaves the main header, which follows the section table, one byte short.
	CFile(file, TFileMode::ReadWrite).SetLength(CSectionTable::Size + sizeof(CMainHeader) - 1);
	EXPECT_EQ(FailureOf(open), "ERR_DKT_BAD_DICTIONARY " + path);
}

TEST(OpeningADictionary, WarnsOfAForeignBuild)
{
	CDictionary description(English);
	description.Header.IsForeignBuild = 1;
	// The warning is printed while the dictionary is being opened, so capturing has to start
	// before that. Opening still succeeds, and the dictionary answers afterwards.
	testing::internal::CaptureStderr();
	const COpenedDictionary dictionary(description);
	EXPECT_EQ(testing::internal::GetCapturedStderr(),
	          "Warning! Compiled binary dictionary and code has different build versions\n");
	EXPECT_EQ(dictionary.GetLanguage(), English);
}

// A dictionary without any table answers every question: nothing is known.
TEST(OpeningADictionary, NeedsNoTables)
{
	const CTestFile file;
	CDictionary(English).Write(file);
	CMainHeader empty;
	// Walks over the identifiers from GrammarCategories up to RootClass, which is left alone. This
	// relies on their being neighbours of one type in the header, in this order. Those before
	// Classes get NoObjectId and the rest 0.
	for (TObjectId* table = &empty.GrammarCategories; table != &empty.RootClass; ++table)
		*table = table < &empty.Classes ? NoObjectId : 0;
	{
		// The inner block ends the life of this file object before the dictionary opens the same
		// file.
		CFile opened(file, TFileMode::ReadWrite);
		opened.Seek(CSectionTable::Size, TSeekFrom::Begin);
		opened.Write(&empty, sizeof(empty));
	}

	const CSemanticDictionary dictionary(file);
	CArray<const CLexeme*> lexemes;
	// Starting from 5 shows that a failed search overwrites the result with the undefined value
	// instead of leaving it as it was.
	std::int32_t number = 5;
	TGrammeme grammeme = 5;
	EXPECT_TRUE(dictionary.Classes().IsEmpty() && dictionary.Grammemes().IsEmpty());
	EXPECT_TRUE(dictionary.PreresolvedObjects().IsEmpty());
	EXPECT_FALSE(dictionary.ContainsLexemeText(u"word"));
	EXPECT_EQ(dictionary.FindGrammemeByName(u"Plural"), UndefinedGrammeme);
	EXPECT_FALSE(dictionary.FindPunctuatorByTarvikId(7, number));
	EXPECT_EQ(number, UndefinedPunctuator);
	EXPECT_FALSE(dictionary.FindGrammemeByTarvikId(7, grammeme));
	EXPECT_EQ(grammeme, UndefinedGrammeme);
	EXPECT_EQ(dictionary.GetClassTarvikId(0), -1);
	EXPECT_TRUE(dictionary.SeparatorCharacters().Contains(u' '));
	EXPECT_EQ(dictionary.GetDebugInfo().GetObjectDebugInfo(0).Name(), u"");
}

TEST(Lexemes, AreFoundByTheirSpelling)
{
	// Every third word has a homograph, and every fifth one is left to the machine that made it.
	CDictionary description(English);
	// How many lexemes a search by text should find. Automatic ones don't count: word1 gives 1,
	// word3 gives 2, word5 gives 0, and so does word15 in spite of its homograph.
	std::map<std::u16string, int> expected;
	for (int i = 0; i < 3000; ++i) {
		const std::u16string lemma = u"word" + std::u16string(UnicodeStr(i));
		for (int homograph = 0; homograph <= (i % 3 == 0); ++homograph)
			description.Lexemes.Add({.Lemma = lemma, .IsAutomatic = i % 5 == 0});
		expected[lemma] = i % 5 == 0 ? 0 : 1 + (i % 3 == 0);
	}
	const COpenedDictionary dictionary(description);

	CArray<const CLexeme*> found;
	for (const auto& [lemma, count] : expected) {
		// Holds for automatic lexemes too, although the search below leaves them out.
		EXPECT_TRUE(dictionary.ContainsLexemeText(lemma));
		// The array is reused, so a search has to replace what the last one left in it.
		dictionary.FindLexemesByText(lemma, found);
		ASSERT_EQ(found.size(), static_cast<std::size_t>(count)) << Utf8Str(lemma);
		for (const CLexeme* lexeme : found) {
			EXPECT_EQ(lexeme->GetLemma(), lemma);
			EXPECT_EQ(dictionary.GetLexeme(lexeme->GetNumber()), lexeme);
			EXPECT_EQ(&CSemanticDictionary::Of(lexeme), &dictionary);
		}
	}
	// The beginning of known words, the number after the last one, another letter case and the
	// empty text: only a whole and exact spelling counts.
	for (const std::u16string_view unknown : {u"word", u"word3000", u"Word1", u""}) {
		EXPECT_FALSE(dictionary.ContainsLexemeText(unknown));
		dictionary.FindLexemesByText(unknown, found);
		EXPECT_TRUE(found.empty());
	}
}

TEST(TarvikIds, LeadToObjectsAndBack)
{
	CDictionary description(English);
	description.Grammar.AddCategory({u"Number", TGrammarCategoryKind::Morphological, {u"Singular", u"Plural"}});
	description.Punctuators.Add({.Name = u"Comma", .Forms = {u","}});
	CClassDescription& entity = description.Classes.Add({.Name = u"ENTITY"});
	description.Classes.Add({.Name = u"dog:DOG", .Parent = &entity, .Type = CClassDescription::TType::Lexical});
	description.Lexemes.Add({.Lemma = u"dog"});
	description.Lexemes.Add({.Lemma = u"cat"});

	// Templates of an ellipsis share the identifier of the object that they come from.
	const CLabel first = description.Image.AddText(u"first"), second = description.Image.AddText(u"second");
	// Two maps for the two directions: (900, 0) leads to the first text, and the first text back
	// to (900, 0).
	CCompiledMap<CEllipsisTemplateByKey> templates;
	CCompiledMap<CEllipsisTemplateIdentity> identities;
	templates.Add({900, 0, first});
	templates.Add({900, 1, second});
	identities.Add({first, 900, 0});
	identities.Add({second, 900, 1});
	description.Set(&CMainHeader::EllipsisTemplatesByTarvikIdAndIndex, std::move(templates).AddTo(description.Image));
	description.Set(&CMainHeader::EllipsisTemplateTarvikIdsAndIndexes, std::move(identities).AddTo(description.Image));
	const COpenedDictionary dictionary(description);

	std::int32_t number;
	// There are two classes, two lexemes and two grammemes, numbered 0 and 1 in order of addition.
	for (int i = 0; i < 2; ++i) {
		EXPECT_TRUE(dictionary.GetClassByTarvikId(dictionary.GetClassTarvikId(i), number));
		EXPECT_EQ(number, i);
		EXPECT_TRUE(dictionary.FindLexemeByTarvikId(dictionary.GetLexemeTarvikId(i), number));
		EXPECT_EQ(number, i);
		TGrammeme grammeme;
		EXPECT_TRUE(dictionary.FindGrammemeByTarvikId(dictionary.GetGrammemeTarvikId(i), grammeme));
		EXPECT_EQ(grammeme, i);

		TObjectId ellipsisTemplate;
		std::int32_t id;
		int index;
		EXPECT_TRUE(dictionary.FindEllipsisTemplateByTarvikIdAndIndex(900, i, ellipsisTemplate));
		EXPECT_EQ(ellipsisTemplate, description.Image.GetId(i == 0 ? first : second));
		EXPECT_TRUE(dictionary.GetEllipsisTemplateTarvikIdAndIndex(ellipsisTemplate, id, index));
		EXPECT_EQ(id, 900);
		EXPECT_EQ(index, i);
	}
	TGrammarCategory category;
	EXPECT_TRUE(dictionary.FindGrammarCategoryByTarvikId(dictionary.GetGrammarCategoryTarvikId(0), category));
	EXPECT_EQ(category, dictionary.FindCategoryByName(u"Number"));
	EXPECT_TRUE(dictionary.FindPunctuatorByTarvikId(dictionary.GetPunctuatorTarvikId(0), number));
	EXPECT_EQ(number, 0);

	// The variable holds 0 from the last search, so the failing one has to set it.
	EXPECT_FALSE(dictionary.GetClassByTarvikId(12345, number));
	EXPECT_EQ(number, UndefinedClass);
	EXPECT_EQ(dictionary.GetLexemeTarvikId(2), -1);
	EXPECT_EQ(dictionary.FindGrammemeByName(u"Plural"), 1);
	EXPECT_EQ(dictionary.FindGrammemeByName(u"Dual"), UndefinedGrammeme);
}

// Equivalents are looked up in the source dictionary and resolved by the target one.
TEST(TranslationEquivalents, LeadFromOneDictionaryToAnother)
{
	CDictionary russian(Russian);
	russian.Classes.Add({.Name = u"СУЩНОСТЬ"});
	russian.Classes.Add({.Name = u"СОБАКА"});
	const CLabel phrase = russian.Image.AddText(u"собачий холод");
	CCompiledMap<CNumberMapEntry> collocations;
	collocations.Add({77, phrase});
	russian.Set(&CMainHeader::CollocationsByTarvikId, std::move(collocations).AddTo(russian.Image));
	const COpenedDictionary target(russian);

	CDictionary english(English);
	const CLabel dog = english.Image.AddText(u"dog"), cat = english.Image.AddText(u"cat");
	CCompiledMap<CTranslationEquivalent> equivalents;
	const auto add = [&](std::uint16_t language, CTranslationEquivalent::TKind kind, std::int32_t tarvikId) {
		// The kind takes the bits above the lower 16, which hold the language, so the two don't
		// overlap.
		equivalents.Add({dog, kind << 16 | language, tarvikId});
	};
	add(Russian, CTranslationEquivalent::Collocation, 77);
	add(Russian, CTranslationEquivalent::Class, target.GetClassTarvikId(1));
	add(Russian, CTranslationEquivalent::Class, target.GetClassTarvikId(0));
	add(Russian, CTranslationEquivalent::Class, 12345); // nobody knows it any more
	// Must not show up in the result for a Russian target, although the class exists there.
	add(Japanese, CTranslationEquivalent::Class, target.GetClassTarvikId(0));
	english.Set(&CMainHeader::EquivalentsById, std::move(equivalents).AddTo(english.Image));
	const COpenedDictionary source(english);
	const auto find = [&](CLabel label) { return ResolveObjectId<void>(&source.Header(), english.Image.GetId(label)); };

	CArray<const CSemanticClass*> classes;
	CArray<const void*> objects;
	FindTranslationEquivalents(source, find(dog), target, classes, objects);
	// The unknown identifier and the Japanese entry are left out. The classes come out as 0, 1
	// though they were added as 1, 0.
	EXPECT_THAT(classes, testing::ElementsAre(target.GetClass(0), target.GetClass(1)));
	EXPECT_THAT(objects, testing::ElementsAre(ResolveObjectId<void>(&target.Header(), russian.Image.GetId(phrase))));
	// The filled arrays are passed again and have to come back empty.
	FindTranslationEquivalents(source, find(cat), target, classes, objects);
	EXPECT_TRUE(classes.empty() && objects.empty());

	// Without a language any entry is enough; with one, only an entry of that language counts, and
	// there is none for English.
	EXPECT_TRUE(HasTranslationEquivalent(find(dog)));
	EXPECT_TRUE(HasTranslationEquivalent(find(dog), Japanese));
	EXPECT_FALSE(HasTranslationEquivalent(find(dog), English));
	EXPECT_FALSE(HasTranslationEquivalent(find(cat)));
}

TEST(TextLength, WeighsJapaneseCharacters)
{
	// The weight depends on the language of the dictionary: the same three characters count 7 in a
	// Japanese one and 3 in an English one.
	for (const auto& [language, weight] : {std::pair(Japanese, 7), std::pair(English, 3)}) {
		CDictionary description(language);
		EXPECT_EQ(COpenedDictionary(description).GetWeightedTextLength(u"犬ドg"), weight);
	}
}

} // namespace
