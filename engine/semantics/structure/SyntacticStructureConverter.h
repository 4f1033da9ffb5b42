#pragma once

#include "base/OrderedMap.h"

class CConstituent;
class CPreciseConstituent;
class CSemanticStructure;
class CSyntacticStructure;

// Copies a syntactic reading into a semantic structure that has no tree yet, node for node and link for link, and tells
// each node where it stands in the text. It lives on the stack for one reading.
class CSyntacticStructureConverter {
public:
	// Links point to the models that they were made from.
	bool KeepModelReferences = false;
	// For emergency readings: a dependent may be shared by words that have turned out not to be conjuncts.
	bool RepairCommonChildLinks = false;

	CSyntacticStructureConverter(const CSyntacticStructure& source, CSemanticStructure& target)
		: source(source), target(target)
	{
	}

	void Convert();

private:
	const CSyntacticStructure& source;
	CSemanticStructure& target;
	COrderedMap<const CPreciseConstituent*, CConstituent*> constituentMap;

	CConstituent* ConvertSubtree(const CPreciseConstituent& constituent);
	void ConvertConjunctionLinks(const CPreciseConstituent& constituent);
	void ConvertNonTreeLinks();
	void AttachTextInfo();

	CConstituent* nodeOf(const CPreciseConstituent* constituent) const;
	template <class TModel>
	TModel* referenceTo(TModel* model) const
	{
		return KeepModelReferences ? model : nullptr;
	}
};

// A structure whose links are not valid is an internal error; it goes to the debug log first, under this title.
void VerifyConvertedLinks(const CSemanticStructure& structure, std::u16string_view title);
