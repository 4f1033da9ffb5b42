// Which of several forms a word gets.

#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "support/MeaningTree.h"
#include "support/Morphology.h"
#include "support/SynthesisGrammar.h"
#include "synthesis/words/WordFormSynthesizer.h"

namespace {

constexpr std::string_view Lexicon = R"(
language 0x0409
letters  abcdefghijklmnopqrstuvwxyz
rank     forms
category PartOfSpeech  Noun Verb
category Case          Common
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
words
	cat     book   10
	brother book   10     Plural=~brethren,!brothren
	louse   book   10     Plural=!lice
	fish    book   1000   Plural=!fishes
	fish    sheep  1
	tooth   tooth  10
)";

struct CNounGrammar : CTinyGrammar {
	CNounGrammar()
	{
		for (const char16_t* const noun : {u"brother", u"louse", u"fish", u"tooth"})
			AddWord(noun, u"Noun", Being);
	}
};

class WordForms : public CSynthesisGrammarTest<CNounGrammar> {
protected:
	std::string pluralOf(std::string_view noun)
	{
		const CMeaningTree tree(dictionary(), noun);
		auto model = makeModel(*tree.Root->Class, *dictionary().SyntParadigms()[0]);
		CGrammarValueSet value = model->GrammarValue;
		EXPECT_TRUE(value.SelectGrammeme(dictionary().FindGrammemeByName(u"Plural")));
		EXPECT_TRUE(model->RestrictGrammarValue(value));
		tree.Root->SetModel(model.release());
		CGrammarValueConvertor convertor;
		convertor.Build(&dictionary(), folder.Load(English));
		CTargetWord word;
		word.Constituent = tree.Root;
		CWordFormSynthesizer(convertor, 0).SynthesizeWordText(word, nullptr);
		return Utf8Str(word.Text);
	}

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
