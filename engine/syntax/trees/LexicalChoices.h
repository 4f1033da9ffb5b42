#pragma once

#include "context/AnalysisHints.h"

class CPreciseConstituent;

// Remembers the words and links of sentences, so that what is made of them in the same language keeps to these.
class CLexicalChoiceCollector {
public:
	// A finished tree. Links that only serve grammar are left out, with all below them.
	void Collect(const CPreciseConstituent& constituent);
	// Adds them to the hints of the current engine context.
	void StoreInEngineContext() const;

private:
	struct CLink {
		CLinkHintKey Key;
		std::uint16_t SurfaceSlot;
		std::uint16_t SyntParadigm;
	};

	CArray<std::int32_t> classes;
	CArray<CLink> links;
};
