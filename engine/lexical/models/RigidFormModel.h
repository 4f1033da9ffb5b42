#pragma once

#include "lexical/models/LexicalModel.h"

// Words of the dictionary that are written in one way only: "e.g.", "in front of". They may hold spaces and signs, so
// they are found character by character.
class CRigidFormModel : public CLexicalModel {
public:
	CRigidFormModel(CPtr<const CContext> context, int morphologyFlag);

	void SetSpellingCorrectionsDisabled(bool isDisabled) override { SpellingCorrectionsDisabled = isDisabled; }

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	const bool IsCJK;
	const bool MorphologyFlag;
	bool SpellingCorrectionsDisabled = false;

	bool canEndBefore(char16_t next, char16_t last) const;
	void emitRigidForm(const CLexeme& lexeme, int begin, int end, std::u16string_view text,
	                   CLexicalStructure& structure, CArray<CLexicalSegmentPtr>& segments) const;
	void glue(int begin, int end, CLexicalStructure& structure) const;
	void addSegments(CArray<CLexicalSegmentPtr>& segments, CLexicalStructure& structure) const;
};

struct CSpellingMatch {
	bool IsMatch = false;
	bool IsCaseMismatch = false; // a capital that the spelling asks for is missing
};
// Compares a text with the begin of a dictionary spelling. Spaces beside separators don't matter, and signs stand for
// each other.
CSpellingMatch MatchesDictionarySpelling(const LexicalAnalyser::CDictionaryContext& context, std::u16string_view text,
                                         std::u16string_view spelling);
