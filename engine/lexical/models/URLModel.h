#pragma once

#include "lexical/models/LexicalModel.h"

// Addresses on the web and in the mail, names and paths of files. Where the signs are clear, the words in them go.
class CURLModel : public CLexicalModel {
public:
	explicit CURLModel(CPtr<const CContext> context);

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	const CUnicodeSet& Alphabet;

	enum class TVerdict {
		NoAddress,
		Possible,
		Sure,
		SureWithoutWords // nothing else is read inside
	};
	// What is known of a candidate: the text without brackets around it, and where it stands.
	struct CCandidate {
		std::u16string_view Text;
		std::u16string_view Rest; // of the whole text, from its begin
		int Position;
		bool FollowsSpace;
	};

	int findLength(std::u16string_view text, int freeLength) const;
	TVerdict classify(const CCandidate& candidate, CLexicalStructure& structure) const;
	TVerdict classifyByParts(const CCandidate& candidate, CLexicalStructure& structure) const;
};
