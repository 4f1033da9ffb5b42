#pragma once

#include "base/ShortArray.h"
#include "lexical_models/DictionaryContext.h"

// What numbers look like. The models for numbers and for words ask this.

struct CNumberSyntax {
	bool IsGerman = false; // a full stop makes an ordinal
	bool IsCJK = false;    // nothing separates words
};

// The length of the longest number that begins the text, 0 when none does. The lengths of shorter numbers that one may
// read there are appended, ascending.
int RecognizeNumber(const LexicalAnalyser::CDictionaryContext& context, std::u16string_view text, CNumberSyntax syntax,
                    CShortArray<int, 8>& shorterLengths);

// Are these the whole text?
bool IsNumber(const LexicalAnalyser::CDictionaryContext& context, std::u16string_view text);
bool IsRomanNumber(std::u16string_view text); // up to thirty, also ranges: "XIV-XV"
