#pragma once

#include "syntax/collocations/CollocationWords.h"

class CCollocationItemTemplate;
class CLogCoordSystem;

// The shape of a phrase that no template describes: where its words stand and how they hang together. Several readings
// may have the same shape, and a part of the phrase may still have that of a template.
struct CStructureTreeNode : CManaged {
	// The constituents of all readings that a tree describes.
	using CTreeMap = COrderedMap<const CStructureTreeNode*, CPreciseConstituent*>;
	// The same for each node and a constituent, which may hang in several places; empty where they don't match.
	using CKnownMatches = CHashMap<CAtWord<CStructureTreeNode>, CTreeMap>;

	// Logical positions. Each sentence of a pair counts its own.
	const CLogCoordSystem* LogCoords;
	int Begin;
	int End;
	int CoreBegin;
	int CoreEnd;
	const CSurfaceSlotInstance* ParentSlot;
	bool IsRoot;
	// It is coordinated with the child before it, and with the next one.
	bool FollowsPrevious = false;
	bool LinkedToNext = false;
	const CCollocationItemTemplate* Template = nullptr; // may be missing
	CArray<std::unique_ptr<CStructureTreeNode>> Children;

	// The tree of a reading; none if a word has moved, or the main word is left out.
	static std::unique_ptr<CStructureTreeNode> BuildRoot(CPreciseConstituent& reading,
	                                                     const CSurfaceSlotInstance& slot);
	// Whether the tree describes a reading. Only then is the reading added to the map.
	bool Match(CPreciseConstituent& reading, const CSurfaceSlotInstance& slot, CTreeMap& map,
	           CKnownMatches& known) const;

private:
	// What is known of constituents while a tree is built. They may hang in several places.
	struct CKnownWords {
		CPreciseConstituentMap<const CCollocationItemTemplate*> Templates; // the items that they stand for
		CPreciseConstituentSet WithoutNode;
	};

	CStructureTreeNode(const CPreciseConstituent& constituent, const CSurfaceSlotInstance& slot, bool isRoot);

	static std::unique_ptr<CStructureTreeNode> Build(CPreciseConstituent& constituent, const CSurfaceSlotInstance& slot,
	                                                 bool isRoot, CKnownWords& known);
	bool addChildren(const CPreciseConstituent& constituent, CKnownWords& known);
	bool matchChildren(const CPreciseConstituent& constituent, CTreeMap& map, CKnownMatches& known) const;
};

// The constituents that may fill a slot, each once.
CPreciseConstituentSet GetDistinctFillers(const CPreciseChildSlot& slot);
