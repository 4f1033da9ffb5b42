#include "base/ObjectRegistry.h"
#include "dictionary/DictionaryIntegrity.h"
#include "dictionary/DictionaryRegistry.h"
#include "dictionary/GrammarCategories.h"
#include "dictionary/Lexeme.h"
#include "modules/morphology/Morphology.h"

namespace {

class CSampleLanguage : public testing::TestWithParam<std::uint16_t> {
protected:
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(GetParam());
};

INSTANTIATE_TEST_SUITE_P(All, CSampleLanguage, testing::Values(0x0409, 0x0419));

TEST_P(CSampleLanguage, IsWhole) { EXPECT_TRUE(CheckDictionaryIntegrity(GetParam())); }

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

		Morphology::CGrammarValue grammar = morphology->CreateGrammarValue();
		for (const TGrammeme grammeme : lexeme->GetClassifyingGrammemes())
			grammar.AddValue(morphology->FindValue(dictionary->Grammemes()[grammeme]->GetName()).value());
		CArray<Morphology::CParadigmPtr> paradigms;
		morphology->GetParadigms(lexeme->GetLemma(), grammar, Morphology::AF_ExactSpelling, paradigms);
		EXPECT_FALSE(paradigms.empty());
	}
}

} // namespace
