#pragma once

#include "base/DynamicBitSet.h"

class CConstituent;
class CSemanticStructure;

// Notes the links of a semantic structure that are to go, and removes them in one sweep: when it is told to, or else at
// its own end. Until then indexes stay valid, and links may be appended.
class CStructureLinksEraser {
public:
	// Indexes into the structure's arrays of these names.
	CDynamicBitSet NonTreeLinks;
	CDynamicBitSet ExternalNonTreeLinks;
	CDynamicBitSet CommonChildLinks;
	CDynamicBitSet ConjunctionLinks;

	explicit CStructureLinksEraser(CSemanticStructure& structure) : structure(structure) {}
	~CStructureLinksEraser() { RemoveMarkedLinks(); }
	CStructureLinksEraser(const CStructureLinksEraser&) = delete;
	CStructureLinksEraser& operator=(const CStructureLinksEraser&) = delete;

	const CSemanticStructure& GetStructure() const { return structure; }

	// Those with an end in the set.
	void MarkLinksOfNodes(const CHashSet<const CConstituent*>& nodes);
	// The others keep their order.
	void RemoveMarkedLinks() noexcept;

private:
	CSemanticStructure& structure;
};
