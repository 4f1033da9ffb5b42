/*
 * Looks up the paradigms of a lemma under the grammar value built from the classifying grammemes
 * of its lexeme, and keeps those with exactly that lemma.
 */
#include "synthesis/words/LexemeParadigms.h"

#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/words/Lexeme.h"

void GetLexemeParadigms(const CLexeme& lexeme, const CGrammarValueConvertor& convertor,
                        CArray<Morphology::CParadigmPtr>& paradigms)
{
	const Morphology::ILanguage& morphology = convertor.GetMorphology();
	// One place for each category of the morphology, filled in by the convertor.
	CArray<std::int32_t> values(morphology.GetCategoryNames().size());
	for (const TGrammeme grammeme : lexeme.GetClassifyingGrammemes())
		convertor.AddMorphologyValue(grammeme, values);
	morphology.GetParadigms(lexeme.GetLemma(), morphology.CreateGrammarValue(values),
	                        Morphology::AF_ExactSpelling | Morphology::AF_CompoundParts, paradigms);
	std::erase_if(paradigms,
	              [&](const Morphology::CParadigmPtr& paradigm) { return paradigm->GetLemma() != lexeme.GetLemma(); });
}
