#pragma once

#include "sembra/TextDocument.h"

// Cuts a stretch of a document where its structure ends something. A cut comes as soon as a fragment is long enough.
class CTextDocumentCutter {
public:
	// As the engine cuts what it analyses itself.
	CTextDocumentCutter() = default;
	explicit CTextDocumentCutter(int minLength);

	CArray<CPtr<Text::ITextPosition>> FindCuts(const Text::ITextPosition& begin, const Text::ITextPosition& end) const;

private:
	int minLength = 2000; // of a fragment
	int maxLength = 4000; // of a step; shorter stretches stay whole

	int findNextCut(const Text::ITextPosition& position) const;
	int findCutInTable(const Text::ITextPosition& position) const;
	int findCutInsideBlock(const Text::ITextPosition& position, int paragraphEnd) const;
};
