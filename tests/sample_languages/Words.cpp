#include "base/ObjectRegistry.h"
#include "context/EngineContext.h"
#include "dictionary/file/DictionaryIntegrity.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "modules/morphology/Morphology.h"

namespace {

class CSampleLanguage : public testing::TestWithParam<std::uint16_t> {
protected:
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(GetParam());
};

INSTANTIATE_TEST_SUITE_P(All, CSampleLanguage, testing::Values(0x0409, 0x0419));

TEST_P(CSampleLanguage, IsWhole) { EXPECT_TRUE(CheckDictionaryIntegrity(GetParam())); }

TEST(SampleLanguages, CanBePaired)
{
	CEngineContext context;
	EXPECT_NO_THROW(context.SetLanguages(0x0409, 0x0419));
}

// Both describe the same words: what the dictionary says of a word, the morphology must know.
TEST_P(CSampleLanguage, HasWordsWithFormsAndMeanings)
{
	const CPtr<const Morphology::ILanguage> morphology =
		CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(GetParam());
	for (const CLexeme* lexeme : dictionary->Lexemes()) {
		if (!lexeme->IsFlective())
			continue;
		SCOPED_TRACE(Utf8Str(lexeme->GetLemma()));
		EXPECT_FALSE(lexeme->GetLexicalVariants().empty());
		if (dictionary->Grammemes()[lexeme->GetPartOfSpeech()]->GetName() == u"Prefix")
			continue; // the morphology finds it inside compounds only

		Morphology::CGrammarValue grammar = morphology->CreateGrammarValue();
		for (const TGrammeme grammeme : lexeme->GetClassifyingGrammemes()) {
			// Some the grammar needs alone: «тот, кто».
			if (const auto value = morphology->FindValue(dictionary->Grammemes()[grammeme]->GetName()))
				grammar.AddValue(*value);
		}
		CArray<Morphology::CParadigmPtr> paradigms;
		morphology->GetParadigms(lexeme->GetLemma(), grammar, Morphology::AF_ExactSpelling, paradigms);
		EXPECT_FALSE(paradigms.empty());
	}
}

// The parts of a meaning take what makes sense in them, and words that are said together know each other.
TEST_P(CSampleLanguage, TellsWhatGoesTogether)
{
	const bool isEnglish = GetParam() == 0x0409;
	const auto meaningOf = [&](std::u16string_view lemma) {
		CArray<const CLexeme*> lexemes;
		dictionary->FindLexemesByText(lemma, lexemes);
		return dictionary->GetClass(lexemes.at(0)->GetLexicalVariants()[0]);
	};
	const CSemanticClass& reading = *meaningOf(isEnglish ? u"read" : u"читать");
	const auto slot = std::ranges::find(reading.GetSemanticSlots(), u"Object", [](const CSemanticSlot* candidate) {
		return GetDebugInfoOf(&candidate->GetInfo()).Name();
	});
	ASSERT_NE(slot, reading.GetSemanticSlots().end());
	EXPECT_TRUE((*slot)->AcceptsFiller(*meaningOf(isEnglish ? u"letter" : u"письмо")));
	EXPECT_TRUE((*slot)->AcceptsFiller(*meaningOf(isEnglish ? u"it" : u"он")));
	EXPECT_FALSE((*slot)->AcceptsFiller(*meaningOf(isEnglish ? u"table" : u"стол")));

	// Either language joins words in several ways with one conjunction, and with pairs as "both … and".
	EXPECT_GT(dictionary->ConjunctionRules().Count(), 2);
	EXPECT_EQ(std::ranges::count_if(dictionary->ConjunctionRules(), &CConjunctionRule::IsDouble), 4);
}

} // namespace
