#pragma once

#include "base/ShortArray.h"
#include "dictionary/rules/StateSet.h"

class CConstituent;
class CControlPath;
class CGrammarValueExpression;
class CGrammarValueSet;
class CSurfaceSlotInstance;

// The states behind a slot, for a filler whose value isn't settled yet. What hasn't a slot lies on no path.
CStateSet PassSlot(const CControlPath& path, const CStateSet& states, const CSurfaceSlotInstance* slot,
                   const CGrammarValueSet& value);

// The nodes of a walk up a tree, from its start.
using CControlPathNodes = CShortArray<const CConstituent*, 5>;

// A node that a walk along a control path has reached and where the path may end.
struct CControlPathEnd {
	CControlPathNodes Nodes; // the last is the end itself
	CStateSet States;

	const CConstituent& GetNode() const { return *Nodes[Nodes.size() - 1]; }
};
// In the order in which they were reached; several may have the same node.
using CControlPathEnds = CArray<CControlPathEnd>;

// An end of the proform's path that goes with one of its controller's.
struct CControlPathMatch {
	const CConstituent* ProformEnd;
	const CConstituent* ControllerEnd;
	CStateSet ProformStates;
	CStateSet ControllerStates;
};

// Two paths in one tree must meet at a node that satisfies both conditions, which may be missing, and nowhere before.
// With a controller outside the tree both ends must satisfy them.
enum class TControllerPlace { InTree, Outside };
void MatchControlPathEnds(const CControlPathEnds& proformEnds, const CControlPathEnds& controllerEnds,
                          const CGrammarValueExpression* ruleCondition, const CGrammarValueExpression* nodeCondition,
                          TControllerPlace place, CArray<CControlPathMatch>& matches);
