#pragma once

#include "semantics/structure/Constituent.h"

// What a node was, so that changes to it can be undone.
struct CSavedConstituent {
	CConstituent Node; // without parent and children, so that it owns nothing
	CArray<CConstituentChild> Children;
	CConstituent* Parent;

	explicit CSavedConstituent(const CConstituent& node) : Node(node), Children(node.Children), Parent(node.Parent) {}
	void RestoreTo(CConstituent& node) &&;
};
