#pragma once

#include "syntax/precise/ConstituentTextInfo.h"

class CLeftContext;
struct CAnalysisTranslations;

// What a translation must know of its source sentence, besides the meaning.
struct CSourceSentenceInfo {
	const CLeftContext& LeftContext; // with the translations of earlier sentences
	std::uint16_t Language = 0;      // none: words of the source are neither translated nor transliterated
	// In the analysed text.
	int Begin = CSourceTextSpan::NoPosition;
	int End = CSourceTextSpan::NoPosition;
	// Pieces that are carried over as they are. Each opening bracket has a closing one.
	CArray<CSourceTextSpan> Separators = {};
	CArray<CSourceTextSpan> OpeningBrackets = {};
	CArray<CSourceTextSpan> ClosingBrackets = {};
	bool IsCutAtEnd = false; // it is a piece of a longer one, and needs no capital
	const CAnalysisTranslations* Translations = nullptr;
};
