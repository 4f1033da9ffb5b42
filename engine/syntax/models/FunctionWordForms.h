#pragma once

#include "base/ShortArray.h"
#include "dictionary/file/ObjectNumbers.h"

class CSemanticDictionary;
class CSyntParadigm;

// The forms that words have only beside function words: a noun is in a place only behind "in", "at" and the like. There
// are too many of them to look for in every sentence.
class CFunctionWordForms {
public:
	struct CForm {
		TGrammeme Grammeme;
		CShortArray<std::int32_t, 2> FunctionWords; // classes; the form needs them all
	};
	using CForms = CArray<CForm>;

	explicit CFunctionWordForms(const CSemanticDictionary& dictionary);

	// Those of a grammeme follow each other. Grammemes that also have a form without function words are left out.
	const CForms& GetFormsOf(const CSyntParadigm& paradigm) const;

private:
	CArray<CForms> formsByParadigm;
};
