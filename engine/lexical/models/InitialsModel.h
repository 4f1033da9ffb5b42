#pragma once

#include "lexical/models/LexicalModel.h"

// Letters with full stops that stand for names: "J.", "J. R.", "J.-P.".
class CInitialsModel : public CLexicalModel {
public:
	CInitialsModel(CPtr<const CContext> context, bool makeVariants);

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	const bool MakeVariants; // also without the last full stop

	int ParseInitials(std::u16string_view text) const;
	bool isForeignAmongWords(std::u16string_view text, int index, int freeLength) const;
};
