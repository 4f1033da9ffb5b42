#pragma once

#include "lexical/models/LexicalModel.h"

// Roman numbers up to thirty, alone and in ranges: larger ones are more often words.
class CRomanNumberModel : public CLexicalModel {
public:
	explicit CRomanNumberModel(CPtr<const CContext> context);

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	enum class TVariants { None, WithoutFullStop };
	void AddRomanNumberSegment(int begin, int length, CLexicalStructure& structure, TVariants variants) const;
};

bool IsRomanNumber(std::u16string_view text);
