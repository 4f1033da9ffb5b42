/*
 * Holds twelve lexical models over one dictionary context and lets them read a text together. Read
 * passes them to the text, which asks them one after another at each position it reaches and
 * collects their segments in its structure.
 */
#pragma once

#include "lexical/models/EmergencyModel.h"
#include "lexical/models/EnumerationModel.h"
#include "lexical/models/FootnoteModel.h"
#include "lexical/models/InitialsModel.h"
#include "lexical/models/NumberModel.h"
#include "lexical/models/PluralFormInBracketsModel.h"
#include "lexical/models/PunctuatorModel.h"
#include "lexical/models/RigidFormModel.h"
#include "lexical/models/RomanNumberModel.h"
#include "lexical/models/URLModel.h"
#include "lexical/models/UserDictionaryWordModel.h"
#include "lexical/models/WordModel.h"
#include "support/LexicalText.h"

// All models of a language with its sample dictionary, in the order in which an analyser asks them.
class CAllLexicalModels {
public:
	explicit CAllLexicalModels(const CLexicalTools& tools) : Tools(tools) {}

	// Only a reference is kept, so the tools must outlive this object. It is declared before the
	// models because their initialisers use it.
	const CLexicalTools& Tools;

	CLexicalText& Read(CLexicalText& text)
	{
		return text.Read({&punctuators, &words, &plurals, &rigidForms, &userWords, &numbers, &romanNumbers, &addresses,
		                  &initials, &footnotes, &enumerations, &emergency});
	}

private:
	CPunctuatorModel punctuators{Tools.Context()};
	CWordModel words{Tools.Context(), true, 0, 0};
	// Takes the word model declared above, so the two can't change places.
	CPluralFormInBracketsModel plurals{Tools.Context(), words};
	CRigidFormModel rigidForms{Tools.Context(), 0};
	CUserDictionaryWordModel userWords{Tools.Context(), 0};
	CNumberModel numbers{Tools.Context()};
	CRomanNumberModel romanNumbers{Tools.Context()};
	CURLModel addresses{Tools.Context()};
	CInitialsModel initials{Tools.Context(), true};
	CFootnoteModel footnotes{Tools.Context()};
	CEnumerationModel enumerations{Tools.Context()};
	// It is asked last, when the segments of the other models for that position are already in the
	// structure.
	CEmergencyModel emergency{Tools.Context(), words, &rigidForms};
};
