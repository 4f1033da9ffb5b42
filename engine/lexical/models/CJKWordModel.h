#pragma once

#include "lexical/models/MorphologyModel.h"

// Finds the words that begin at a position of a text without spaces. Nothing there tells where a word ends, so the
// morphology gets the whole run of letters and answers for every length.
class CCJKWordModel : public CMorphologyModel {
public:
	using CMorphologyModel::CMorphologyModel;

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	static constexpr int MaxWordLength = 80;
	using CCuts = CShortArray<std::int32_t, MaxWordLength>;

	// Begin and end are indexes in the normalised text of the structure.
	void collectCuts(const CLexicalStructure& structure, int begin, int end, CCuts& cuts) const;
	void analyseCut(CWordCandidate& candidate, std::span<const Morphology::CWordAnalysisPtr> analyses) const;
};
