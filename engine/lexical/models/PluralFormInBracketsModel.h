#pragma once

#include "lexical/models/LexicalModel.h"

// Endings that are written behind a word as another possibility: "book(s)", in German also "Lehrer/in". The segment
// takes the ending only, but reads as the whole word with it.
class CPluralFormInBracketsModel : public CLexicalModel {
public:
	CPluralFormInBracketsModel(CPtr<const CContext> context, CLexicalModel& wordModel);

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	CLexicalModel& WordModel;
	const bool SlashFormsEnabled;

	bool AddSlashForms(int position, CLexicalStructure& structure) const;
	void addBracketedForms(int position, CLexicalStructure& structure) const;
	bool addForms(int wordEnd, std::u16string_view ending, int begin, int end, CLexicalStructure& structure) const;
	bool AddCombinedWordForms(const CLexicalSegment& word, std::u16string_view ending, int begin, int end,
	                          CLexicalStructure& structure) const;
};
