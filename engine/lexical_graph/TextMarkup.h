#pragma once

#include "base/Base.h"

// A stretch of the text about which something is known before the analysis.
struct CTextMarkupItem {
	enum TType : std::int32_t { Word, BracketedConstituent, ElliptedCore, SubstitutedProform };

	CTextMarkupItem(std::int32_t begin, std::int32_t end) : BeginPos(begin), EndPos(end) {}

	std::int32_t BeginPos;
	std::int32_t EndPos;
	TType Type = Word;
	std::int32_t LexicalClass = -1;                  // the word has this class
	CArray<std::int32_t> PreferredLexicalClass = {}; // ascending

	// Takes over what another item says about the same stretch.
	void Merge(CTextMarkupItem&& other);
};

// What a user or a document says about the analysis of a text before it starts.
class CTextMarkup {
public:
	// In the order of their places and types.
	const CArray<std::unique_ptr<CTextMarkupItem>>& MarkedWords() const { return markedWords; }

	// Joins the item to one of the same place and type, if there is one.
	void AddItem(std::unique_ptr<CTextMarkupItem> item);
	void Clear() { markedWords.clear(); }

private:
	CArray<std::unique_ptr<CTextMarkupItem>> markedWords;
};
