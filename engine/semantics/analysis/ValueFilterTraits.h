#pragma once

class CSurfaceSlotInstance;
struct CConjunctionLinkModel;

// What the grammar value filter needs to know of a kind of tree; PreciseValueFilter.h has a specialisation with all
// that it must offer. Besides, the filter reads these members itself:
//   of a node and of a model   GrammarValue
//   of a non-tree link         Proform, Controller, Model, IsImproperLink
//   of an external link        Proform, Model
// and it copies models.
template <class TNode>
struct CValueFilterTraits;

template <class TNode>
struct CValueFilterChild {
	TNode* Node;
	const CSurfaceSlotInstance* Slot;
};

template <class TNode>
struct CValueFilterConjunction {
	TNode* Head; // the earlier of two conjuncts
	TNode* Conjunct;
	CConjunctionLinkModel* Model; // may be missing
};

struct CValueFilterSettings {
	// The tree has all its coordinations and common children: who takes no part in them gets the grammemes that say so.
	bool ApplyRoleDefaults = true;
	// Two places of one word come as close to one value as their models let them.
	bool ShareAcrossIdentityLinks = true;
	// A link needs a path, and a descendant that a rule asks for must be there.
	bool RequirePathTargets = true;
	// What fails is passed over, and the run succeeds.
	bool Tolerant = false;
	// An agreement that fails in a tolerant run is tried again, and leaves no mark in the tree.
	bool KeepFailedLinksOpen = false;
	// An ancestor that a rule asks for may stand above the root.
	bool TreeMayContinueUpward = false;
};
