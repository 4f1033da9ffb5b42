#pragma once

#include "lexical/models/LexicalModel.h"

// Marks of footnotes behind a word: stars, small digits, or anything that is written above or below the line.
class CFootnoteModel : public CLexicalModel {
public:
	explicit CFootnoteModel(CPtr<const CContext> context);

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	const bool Disabled; // the dictionary has no word for them

	int findMarkerLength(std::u16string_view text) const;
};
