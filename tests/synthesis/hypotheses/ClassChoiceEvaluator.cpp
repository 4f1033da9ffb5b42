/*
 * Checks how a source meaning finds a class and a lexeme in the target language. Each test marks
 * target classes as representative or adds lexemes, and choose then returns the lemma found, or
 * "-" when the target has nothing to say.
 */
#include "synthesis/hypotheses/ClassChoiceEvaluator.h"

#include "dictionary/words/Lexeme.h"
#include "support/TranslatedMeanings.h"

namespace {

class TargetClasses : public CTranslatedMeaningTest {
protected:
	// The Russian word for the class of a node; "-" if there is none.
	std::string choose(const std::string& node, int paradigm = 0)
	{
		make(node);
		// Starts from the default values but opens the categories that classify lexemes, so that
		// their defaults don't narrow the choice of a word.
		CGrammarValueSet value = CGrammarValueSet::CreateUniversal(target(), CGrammarValueSet::TValues::Defaults);
		value.SetCategoriesOfKindsFull({TGrammarCategoryKind::ClassifyingForLexeme});
		const CSemanticClass* meaning = nullptr;
		const CLexeme* const lexeme = ChooseTargetClassAndLexeme(
			*tree->Root->Class, *target().SyntParadigms()[paradigm], value, target(), meaning);
		// Class and lexeme are found together or not at all.
		EXPECT_EQ(meaning != nullptr, lexeme != nullptr);
		return lexeme != nullptr ? Utf8Str(lexeme->GetLemma()) : "-";
	}
};

TEST_F(TargetClasses, AreLookedForAsFarAsTheTargetHasThem)
{
	classOf(russian, u"cat").IsRepresentative = true;
	// Each stands for the one above, so that the search for a wider meaning passes the top.
	russian.Property.IsRepresentative = russian.Anything.IsRepresentative = true;
	constexpr int missingCount = 50;
	// The names are runs of one letter, "g", "gg" and so on, so that each class is a new one
	// without a counterpart in the target.
	for (int i = 1; i <= missingCount; ++i)
		english.Classes.Add({.Name = std::u16string(i, u'g'), .Parent = &english.Anything});
	EXPECT_EQ(choose("cat"), "cat");
	EXPECT_EQ(choose("old", 1), "-");
	for (int i = 1; i <= missingCount; ++i)
		EXPECT_EQ(choose(std::string(i, 'g')), "-");
}

TEST_F(TargetClasses, AreSaidByTheirBestLexeme)
{
	russian.QualityParameters = {{u"BadLexemeForSynthesisPenalty", -30}};
	CClass& cat = classOf(russian, u"cat");
	cat.IsRepresentative = true;
	std::ranges::find(russian.Lexemes.All(), u"cat", &DictionaryWriter::CLexemeDescription::Lemma)
		->BadVariantsForSynthesis = {&cat};
	const auto addLexeme = [&](std::u16string lemma) -> auto&
	{
		return russian.Lexemes.Add({.Lemma = std::move(lemma),
		                            .Grammemes = russian.Grammar.Grammemes({u"Noun"}),
		                            .LexicalVariants = {&cat},
		                            .IsFlective = true});
	};
	addLexeme(u"mouser");
	// The good word stands between two bad ones, "cat" before it and this one after it, so it
	// can't win just by being first or last.
	addLexeme(u"puss").BadVariantsForSynthesis = {&cat};
	EXPECT_EQ(choose("cat"), "mouser");
}

} // namespace
