#pragma once

#include "synthesis/words/TargetLexicalStructure.h"

class CGrammarValueConvertor;
class CSemanticClass;
class CSemanticDictionary;
class CSentenceAnalysisStatistics;
class ITransliterator;

// Offers a user other translations of single words: what else a source word could mean on its page, in the form that
// its translation has.
class CTranslationVariantsFinder {
public:
	// The convertor is that of the target; without a transliterator no word is rewritten in its letters.
	CTranslationVariantsFinder(const CSemanticDictionary& sourceDictionary, const CGrammarValueConvertor& convertor,
	                           CPtr<ITransliterator> transliterator)
		: sourceDictionary(sourceDictionary), convertor(convertor), transliterator(std::move(transliterator))
	{
	}

	// Fills the word's variants, its own text first, and what its source word is. Words that only the target wants get
	// nothing.
	void FindVariants(CTargetWord& word, const CSentenceAnalysisStatistics& sentence) const;

private:
	const CSemanticDictionary& sourceDictionary;
	const CGrammarValueConvertor& convertor;
	const CPtr<ITransliterator> transliterator;

	void describeSource(CTargetWord& word) const;
	void FindVariantsForClasses(CTargetWord& word, std::span<const CSemanticClass* const> classes) const;
	void FindVariantForClass(const CSemanticClass& meaning, const Morphology::CGrammarValue& formFilter,
	                         const CGrammarValueSet& value, CTargetWord& word) const;
	Morphology::CWordAnalysisPtr findBestForm(const CLexeme& lexeme, const Morphology::CGrammarValue& formFilter,
	                                          const CGrammarValueSet& wanted) const;
	CTargetWord::CVariant makeVariant(CUnicodeString text, const CSemanticClass* meaning) const;
};
