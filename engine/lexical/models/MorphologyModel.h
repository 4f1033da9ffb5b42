/*
 * Keeps one word analyser for derived models and turns the option setters into its flags; the
 * spelling switch is inverted, since it arrives as a prohibition.
 */
#pragma once

#include "lexical/models/LexicalModel.h"
#include "lexical/models/MorphoWordAnalyser.h"

// Finds words by asking the morphology.
class CMorphologyModel : public CLexicalModel {
public:
	CMorphologyModel(CPtr<const CContext> context, bool useMorphologyLemmas, int morphologyFlag);

	void SetMorphologyFlag(int flag) final;
	void SetSpellingCorrectionsDisabled(bool isDisabled) override
	{
		WordAnalyser.SpellingCorrectionsEnabled = !isDisabled;
	}
	void SetKeepMorphologyGrammarValues(bool isKept) override { WordAnalyser.KeepMorphologyGrammarValues = isKept; }

protected:
	CMorphoWordAnalyser WordAnalyser;
};
