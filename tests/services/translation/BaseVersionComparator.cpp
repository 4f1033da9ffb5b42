/*
 * Checks when a text may stay untranslated because nothing that concerns it has changed since the
 * base version. One tiny grammar serves as source and target language, and its BaseVersionChanges
 * name the lexemes and classes that count as changed. A test edits these lists and then calls
 * Translate, which installs the grammar as it is at that moment, so later edits have no effect on
 * that translation. The outcome is read from the translated text, where a placeholder takes the
 * place of what is unchanged, from a debug attribute and from the log.
 */
#include "services/translation/BaseVersionComparator.h"

#include "sembra/TranslationEngine.h"
#include "support/InstalledDictionary.h"
#include "support/LogText.h"
#include "support/Morphology.h"
#include "support/OptionsFile.h"
#include "support/TinyGrammar.h"
#include "text/DocumentView.h"

using namespace SembraEngine;

namespace {

// A language into which its own texts are "translated", with words that say what has changed since the base version.
class CComparedLanguage {
public:
	CTinyGrammar Grammar;

	CComparedLanguage()
	{
		LoadLanguage(Grammar.Header.Language);
		// Empty lists mean that nothing has changed. Without any lists that can't be known, and
		// the text is translated, as the case "there are no lists" shows.
		Grammar.BaseVersionChanges.emplace();
		// "cat" may mean the begin of an idiom, too.
		addWord(u"dog", u"Noun", Grammar.Being).LexicalVariants[0]->IsRepresentative = true;
		addWord(u"new", u"Adjective", Grammar.Property);
		// Has to come after "new" is added, since addIdiom looks up both words by their lemmas.
		addIdiom(u"cat", u"new");
	}

	DictionaryWriter::CLexemeDescription& FindLexeme(std::u16string_view lemma)
	{
		// The lemma has to be in the grammar: for any other one, find returns the end, which must
		// not be dereferenced.
		return *std::ranges::find(Grammar.Lexemes.All(), lemma, &DictionaryWriter::CLexemeDescription::Lemma);
	}
	const DictionaryWriter::CClassDescription* FindClass(std::u16string_view name)
	{
		// Turns the iterator into a pointer, because the lists of changes and the collocations
		// hold pointers to classes. It points into this grammar and is of no use for another
		// language object.
		return &*std::ranges::find(Grammar.Classes.All(), name, &DictionaryWriter::CClassDescription::Name);
	}

	std::string Translate(std::u16string text, std::u16string_view options = {})
	{
		const CInstalledDictionary installed(Grammar);
		const auto engine = CreateObject<ITranslationEngine>(u"TranslationEngine");
		engine->Initialize(installed.Language, installed.Language);
		const auto pair = CreateObject<Text::IParallelDocument>(u"Sembra.Text.ParallelDocument");
		pair->SetDocument(Text::DS_Source, MakeDocument(std::move(text)));
		const auto translation = CreateObject<ITranslation>(u"Translation");
		translation->SetDocument(pair);
		translation->SetOptions(options);
		translation->SetCompareWithBaseVersion(true);
		engine->TranslateWithDebugAttributes(*translation);
		const auto attributes = translation->GetDebugAttributes();
		// A second sign of the outcome, beside the returned text. It is set anew by each call, so
		// it has to be read before the next one.
		IsReportedAsSame = std::ranges::any_of(attributes, [](const CPtr<ITranslationDebugAttribute>& attribute) {
			return attribute->GetName() == u"TextTheSameAsInBaseVersion";
		});
		return GetText(*pair->GetDocument(Text::DS_Target));
	}
	bool IsReportedAsSame = false;

private:
	DictionaryWriter::CLexemeDescription& addWord(std::u16string lemma, std::u16string_view partOfSpeech,
	                                              CTinyGrammar::CClass& parent)
	{
		return Grammar.AddWord(std::move(lemma), partOfSpeech, parent);
	}
	void addIdiom(std::u16string_view first, std::u16string_view second)
	{
		CTinyGrammar::CClass& meaning = Grammar.Classes.Add({.Name = u"Idiom",
		                                                     .Parent = &Grammar.Being,
		                                                     .Type = CTinyGrammar::CClass::TType::Lexical,
		                                                     .IsIdiomatic = true});
		// The word and its new meaning are linked in both directions, by this line and the next.
		FindLexeme(first).LexicalVariants.push_back(&meaning);
		meaning.Lexemes.push_back(&FindLexeme(first));
		// The idiom needs the second word as an attribute of the first: "new cat" may be one,
		// "cat" alone may not.
		Grammar.Collocations.Add(
			meaning, {.Name = u"idiom",
		              .Root = {.Classes = {&meaning},
		                       .Children = {{.Classes = {FindClass(second)}, .SurfaceSlots = {u"Attribute"}}}},
		              .Kind = DictionaryWriter::CCollocationDescription::TKind::Idiom});
	}
};

constexpr const char* samePlaceholder = "<The same as base version>";

TEST(BaseVersionComparator, LetsATextGoUntranslatedThatNoChangeConcerns)
{
	using TChange = std::function<void(CComparedLanguage&, DictionaryWriter::CDictionary::CBaseVersionChanges&)>;
	// A change is a function and not a pointer, since each case builds its own language in the
	// loop below and the lists have to point into that one. The function keeps only a view of the
	// lemma, which must outlive it, as literals do.
	const auto lexeme = [](std::u16string_view lemma) -> TChange {
		return [lemma](auto& language, auto& changes) { changes.Lexemes.push_back(&language.FindLexeme(lemma)); };
	};
	const auto meaning = [](std::u16string_view name) -> TChange {
		return [name](auto& language, auto& changes) { changes.Classes.push_back(language.FindClass(name)); };
	};
	const std::u16string text = u"the cat sleeps.", withNew = u"the new cat sleeps.";
	// A change matters if it may touch the source or its translation. "old" is in neither, so it
	// changes nothing. "dog" isn't in the text but may be used to translate it. The idiom counts
	// only where "new" stands beside "cat", even if it need not be meant there.
	const struct {
		const char* Name;
		std::u16string Text;
		TChange Change;
		bool IsSame;
	} cases[] = {
		{"nothing", text, [](auto&, auto&) {}, true},
		{"another word", text, lexeme(u"old"), true},
		{"what another word means", text, meaning(u"old"), true},
		{"a word of the text", text, lexeme(u"sleep"), false},
		{"what it means", text, meaning(u"sleep"), false},
		{"a word into which it may be translated", text, meaning(u"dog"), false},
		{"an idiom that isn't there", text, meaning(u"Idiom"), true},
		{"an idiom that may be there", withNew, meaning(u"Idiom"), false},
		{"there are no lists", text, [](auto& language, auto&) { language.Grammar.BaseVersionChanges.reset(); }, false},
	};
	for (const auto& [name, caseText, change, isSame] : cases) {
		SCOPED_TRACE(name);
		CComparedLanguage language;
		// The constructor has filled the optional, so it can be dereferenced here. The last case
		// empties it and therefore leaves its second parameter unused.
		change(language, *language.Grammar.BaseVersionChanges);
		EXPECT_EQ(language.Translate(caseText + u"|") == samePlaceholder + std::string("|"), isSame);
		EXPECT_EQ(language.IsReportedAsSame, isSame);
	}
}

TEST(BaseVersionComparator, KeepsParagraphs)
{
	CComparedLanguage language;
	// The space in front and all paragraph ends stay. Each paragraph with content becomes one
	// placeholder, whether it holds a sentence and an unknown word or just a number, and the empty
	// one between them stays empty.
	EXPECT_EQ(language.Translate(u" the cat sleeps. xyzzy||12|"),
	          " " + std::string(samePlaceholder) + "||" + samePlaceholder + "|");
}

TEST(BaseVersionComparator, TellsInTheLogWhatHasChanged)
{
	CComparedLanguage language;
	language.Grammar.BaseVersionChanges->Lexemes = {&language.FindLexeme(u"old")};
	language.Grammar.BaseVersionChanges->Classes = {language.FindClass(u"dog")};
	const CUnicodeString path = TempFile::New(u"log", u".bin");
	const COptionsFile options("[DocumentTranslation]\nLogFileName=" + Utf8Str(path));
	language.Translate(u"the cat sleeps.|", options.Path);
	const CXmlLogReader log(path);
	// Deleted before the assertions, because a failed ASSERT leaves the test at once and the file
	// would remain.
	TempFile::Delete(path);
	const CLogElement* const comparison = log.Root().Find("FastCompareWithBaseVersion");
	ASSERT_NE(comparison, nullptr);
	EXPECT_EQ(comparison->Value("Result"), "no");
	// "old" has changed in the dictionary but isn't in the text, so the text has no list of
	// changed lexemes. The "no" comes from "dog", into which "cat" may be translated.
	EXPECT_EQ(comparison->Find("Src_ChangedLexemes"), nullptr);
	// One lexeme and one class were changed, so each list has one entry. The class is listed for
	// both sides, as source and target are the same language.
	for (const char* const list : {"Src_ChangedLexemesInDic", "Src_ChangedClassesInDic", "Dst_ChangedClasses"}) {
		const CLogElement* const found = comparison->Find(list);
		ASSERT_NE(found, nullptr) << list;
		EXPECT_EQ(found->Value("Size"), "1");
	}
}

} // namespace
