#pragma once

#include "lexical/models/LexicalModel.h"
#include "lexical/models/MorphoWordAnalyser.h"

// Finds the words that begin at a position of a text without spaces. Nothing there tells where a word ends, so the
// morphology gets the whole run of letters and answers for every length.
class CCJKWordModel : public CLexicalModel {
public:
	CCJKWordModel(CPtr<const CContext> context, bool useMorphologyLemmas, int morphologyFlag);

	void SetMorphologyFlag(int flag) override;
	void SetSpellingCorrectionsDisabled(bool isDisabled) override;
	void SetKeepMorphologyGrammarValues(bool isKept) override;

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	static constexpr int MaxWordLength = 80;
	using CCuts = CShortArray<std::int32_t, MaxWordLength>;

	CMorphoWordAnalyser WordAnalyser;

	// Begin and end are indexes in the normalised text of the structure.
	void collectCuts(const CLexicalStructure& structure, int begin, int end, CCuts& cuts) const;
	void analyseCut(CWordCandidate& candidate, std::span<const Morphology::CWordAnalysisPtr> analyses) const;
};
