// Which of several forms a word gets.

#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "support/MeaningTree.h"
#include "support/Morphology.h"
#include "support/SynthesisGrammar.h"
#include "synthesis/words/WordFormSynthesizer.h"

namespace {

// Forms given with a word replace those of its paradigm, so "brothers" doesn't occur. An
// exclamation mark stands for a rare form and a plus for one used in compounds. A form with a
// tilde is preferred to both, as "brethren" and "tooths" show.
constexpr std::string_view Lexicon = R"(
language 0x0409
letters  abcdefghijklmnopqrstuvwxyz
rank     forms
category PartOfSpeech  Noun Verb
category Case          Common Genitive
category Number        Singular Plural
paradigm book Noun
	          Singular   Plural
	Common    -          -s
paradigm sheep Noun
	          Singular   Plural
	Common    -          -
paradigm tooth Noun
	          Singular   Plural
	Common    -          +-en,~-s
paradigm owner Noun
	          Singular   Plural
	Common    -          -s
	Genitive  -'s        -s'
words
	cat     book   10
	brother book   10     Plural=~brethren,!brothren
	louse   book   10     Plural=!lice
	fish    book   1000   Plural=!fishes
	fish    sheep  1
	tooth   tooth  10
	man     owner  10
	woman   owner  10
	bull    owner  10
)";

struct CNounGrammar : CTinyGrammar {
	CNounGrammar()
	{
		for (const char16_t* const noun : {u"brother", u"louse", u"fish", u"tooth", u"man", u"bull"})
			AddWord(noun, u"Noun", Being);
		// Both lemmas then belong to one class, so a model of man offers two lexemes to choose
		// from.
		addSynonym(u"man", u"woman");
		addSynonym(u"bull", u"ox"); // which has no forms
		Grammar.AddCategory({u"Case", TGrammarCategoryKind::Morphological, {u"Common", u"Genitive"}});
		// Has to be the last paradigm added, for formOf fetches it with lastParadigm.
		SyntParadigms.Add(
			{.Name = u"Cases", .Categories = {u"PartOfSpeech", u"Number", u"Case"}, .Condition = u"Noun"});
	}

private:
	void addSynonym(std::u16string_view word, std::u16string synonym)
	{
		// The word must have been added before, as the result of the search isn't checked. The
		// copy keeps everything but the lemma.
		DictionaryWriter::CLexemeDescription added =
			*std::ranges::find(Lexemes.All(), word, &DictionaryWriter::CLexemeDescription::Lemma);
		added.Lemma = std::move(synonym);
		Lexemes.Add(std::move(added));
	}
};

class WordForms : public CSynthesisGrammarTest<CNounGrammar> {
protected:
	std::string formOf(std::string_view noun, std::u16string_view number, std::u16string_view grammaticalCase,
	                   std::u16string_view sourceLemma = {})
	{
		const CMeaningTree tree(dictionary(), noun);
		auto model = makeModel(*tree.Root->Class, lastParadigm());
		// A copy is narrowed to the wanted number and case first, and only then is the model
		// restricted to it.
		CGrammarValueSet value = model->GrammarValue;
		for (const std::u16string_view grammeme : {number, grammaticalCase})
			EXPECT_TRUE(value.SelectGrammeme(dictionary().FindGrammemeByName(grammeme)));
		// Marks the lexeme that the source text is supposed to have used, if the model has one
		// with that lemma.
		for (const CLexeme* const lexeme : model->Lexemes) {
			if (lexeme->HasLemma(sourceLemma))
				tree.Root->SourceLexeme = lexeme;
		}
		EXPECT_TRUE(model->RestrictGrammarValue(value));
		// The model is given away here, so everything that needs it must come before.
		tree.Root->SetModel(model.release());
		CGrammarValueConvertor convertor;
		convertor.Build(&dictionary(), folder.Load(English));
		CTargetWord word;
		word.Constituent = tree.Root;
		CWordFormSynthesizer(convertor, 0).SynthesizeWordText(word, nullptr);
		return Utf8Str(word.Text);
	}

	std::string pluralOf(std::string_view noun) { return formOf(noun, u"Plural", u"Common"); }

private:
	const CDataFolder folder{u"English", Lexicon};
};

} // namespace

TEST_F(WordForms, RareOnesAreUsedOnlyWhereThereAreNoOthers)
{
	EXPECT_EQ(pluralOf("cat"), "cats");
	EXPECT_EQ(pluralOf("brother"), "brethren");
	EXPECT_EQ(pluralOf("louse"), "lice");
	EXPECT_EQ(pluralOf("fish"), "fish") << "however frequent the word is that has the rare form";
	EXPECT_EQ(pluralOf("tooth"), "tooths") << "the other one stands in compounds only";
}

TEST_F(WordForms, OneThatIsMissingGivesWayToWhatIsClosest)
{
	// This paradigm has a genitive. That of cat has none, so there the case gives way while the
	// number is kept: "cats" for the plural and "cat" for the singular.
	EXPECT_EQ(formOf("man", u"Plural", u"Genitive", u"man"), "mans'");
	EXPECT_EQ(formOf("cat", u"Plural", u"Genitive"), "cats");
	EXPECT_EQ(formOf("cat", u"Singular", u"Genitive"), "cat");
	// The lexicon has no entry for ox, so the choice falls on bull, though both belong to the same
	// class.
	EXPECT_EQ(pluralOf("bull"), "bulls") << "another word that can be inflected is better";
}

TEST_F(WordForms, WordOfTheSourceIsPreferred)
{
	// Both lexemes have the same paradigm and frequency, so only the source lexeme can tip the
	// balance.
	EXPECT_EQ(formOf("man", u"Plural", u"Common", u"man"), "mans");
	EXPECT_EQ(formOf("man", u"Plural", u"Common", u"woman"), "womans");
}
