#pragma once

#include "lexical/models/LexicalModel.h"

// Marks of list items: "•", "a)", "2.1.", "(iv)". Where a list is likely, nothing else is read inside of them.
class CEnumerationModel : public CLexicalModel {
public:
	explicit CEnumerationModel(CPtr<const CContext> context);

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	CUnicodeSet MarkerCharacters;

	bool addMarkedStretch(int position, CLexicalStructure& structure) const;
	bool addLineMarker(int position, std::u16string_view text, CLexicalStructure& structure) const;
	void addEnumeration(int begin, int length, CLexicalStructure& structure) const;

	// Lengths of markers that begin the text, 0 for none. Some signs need a place where lists are likely.
	int findMarker(std::u16string_view text, bool isListPlace) const;
	int findBullet(std::u16string_view text, bool isListPlace) const;
	int findLetter(std::u16string_view text) const;
	int findNumber(std::u16string_view text, bool isListPlace) const;
	int findRomanNumber(std::u16string_view text, bool isListPlace) const;

	bool isLetter(char16_t character) const;
	enum class TCore { Number, NoNumber, Wrong };
	TCore classifyCore(std::u16string_view core, bool isClosed) const;
};
