#pragma once

#include "dictionary/SemanticDictionary.h"

// The categories of semantemes that a word hands on neither to its proforms nor to its shared copies.
inline const CCountedArray<std::uint16_t>& GetSemantemeCategoriesOfOriginal(const CSemanticDictionary& dictionary)
{
	const CMainHeader& header = dictionary.Header();
	return header.Table<CCountedArray<std::uint16_t>>(header.SemantemeCategoriesOfOriginal);
}
