#pragma once

#include "sembra/TextDocument.h"
#include "services/text/ListEnumerationVariant.h"

// Finds the paragraphs of a document that are items of lists: they begin with a mark, and a mark that may come before
// or after it in a list is near. The attribute PossibleEnumeration shows such marks to the lexical analysis.
class CEnumerationDetector {
public:
	CEnumerationDetector(std::uint16_t language, Text::ITextDocument& document) : language(language), document(document)
	{
	}

	// Earlier marks of the whole document go.
	void Detect();

private:
	struct CEnumerationCandidate {
		CListEnumerationVariants Variants;
		int Position; // of the first character of the mark
		bool IsPaired = false;
	};

	const std::uint16_t language;
	Text::ITextDocument& document;
	CArray<CEnumerationCandidate> candidates;

	void CollectCandidates();
	void pairCandidates();
	void DropUnpairedCandidates();
	void MarkEnumerations();
};
