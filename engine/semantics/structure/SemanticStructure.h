#pragma once

#include "context/EngineContext.h"
#include "syntax/links/NonTreeLinkModel.h"

// The meaning of a sentence: a tree of constituents and the links outside it. So far it has only the links.

class CConstituent;
struct CConjunctionLinkModel;

struct CSemanticStructureNonTreeLink {
	TNonTreeLinkType Type = TNonTreeLinkType::Unknown;
	CConstituent* Proform = nullptr;
	CConstituent* Controller = nullptr;
	bool IsClassReplicating = true;
	bool IsImproperLink = false;
	const CNonTreeLinkModel* Model = nullptr; // may be missing
	std::int32_t ID = GetCurrentEngineContext().NextLinkNumber();
};

// Its controller belongs to an earlier sentence.
struct CSemanticStructureExternalNonTreeLink {
	TNonTreeLinkType Type = TNonTreeLinkType::Unknown;
	CConstituent* Proform = nullptr;
	const CConstituent* Controller = nullptr;
	const CNonTreeLinkModel* Model = nullptr; // may be missing
	std::int32_t ID = GetCurrentEngineContext().NextLinkNumber();
};

// From a conjunct to the next one.
struct CSemanticStructureConjunctionLink {
	CConstituent* Head = nullptr;
	CConstituent* Conjunct = nullptr;
	int LeftBracketPosition = -1;
	std::int32_t Type = -1;
	const CConjunctionLinkModel* Model = nullptr; // may be missing
	std::int32_t ID = GetCurrentEngineContext().NextLinkNumber();
};

class CSemanticStructure : public CManaged {
public:
	CArray<CSemanticStructureNonTreeLink> NonTreeLinks;
	CArray<CSemanticStructureNonTreeLink> CommonChildLinks;
	CArray<CSemanticStructureExternalNonTreeLink> ExternalNonTreeLinks;
	CArray<CSemanticStructureConjunctionLink> ConjunctionLinks;
};
