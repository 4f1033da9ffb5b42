#pragma once

#include "base/OrderedMap.h"
#include "results/sentence/SemanticSentenceImpl.h"

class CConstituent;
class CGrammarValueSet;
class CSurfaceSlot;
struct CSemanticStructureNonTreeLink;

// What stands for the nodes of a tree of meanings in an exported sentence.
class CNodeConstituents : public COrderedMap<const CConstituent*, CSemanticConstituentImpl*> {
public:
	// It must be there.
	CSemanticConstituentImpl& Get(const CConstituent* node) const
	{
		CSemanticConstituentImpl* const* const constituent = Find(node);
		Verify(constituent != nullptr, "an end of a link is not in the tree");
		return **constituent;
	}
	// The link gets its ends, and belongs to the only structure of the sentence.
	void AddNonTreeLink(std::unique_ptr<CSemanticNonTreeLinkImpl> link, const CSemanticStructureNonTreeLink& source,
	                    CSemanticSentenceImpl& sentence) const;
};

// How the filler of a slot agrees with the word that it hangs on.
void AddAgreementVariants(const CSurfaceSlot& slot, const CGrammarValueSet& parent, const CGrammarValueSet& filler,
                          CCompactIdSet& ids);
