/*
 * Follows the path of a rule through the tree as a set of states: the grammar value of the first
 * word gives the initial set, each slot passed gives the next one, and an empty set ends the way.
 * ApplyDiathesisRestrictions is the entry for a subtree. At each node it applies the rules of the
 * slots, descends into the children, and at last switches off the forms whose rules fail. The
 * Check methods just answer, while the Apply and Filter methods also narrow the grammar values of
 * the words they reach.
 */
#pragma once

#include "semantics/analysis/ControlPathFinder.h"
#include "syntax/control/DescendantRulePath.h"

// What a slot or a form asks of the words along a path: of all below, of one below or of one above. Tests a tree
// against one such rule, or narrows it to the rule.
template <class TNode>
class CPathRestriction {
public:
	using CTree = CFilteredTree<TNode>;

	CPathRestriction(CTree& tree, const CSlotCheckDescendantRule& rule)
		: tree(tree), path(rule), expression(rule.GetDescendantExpression()), kind(rule.GetCheckType())
	{
		Verify(kind <= TKind::ParentExistence, "a rule for descendants of an unknown kind");
	}

	// For the rule of a form that the node may do without, and for one that it needs.
	bool CheckPathRestriction(TNode& node)
	{
		const CStateSet states = startAt(node);
		// The path can't begin at this word. A demand on all words below then holds for want of
		// any, but one for an existing word fails.
		if (states.IsEmpty())
			return kind == TKind::AllChildren;
		if (kind == TKind::AllChildren)
			return CheckAllOnPath(node, states);
		if (kind == TKind::ChildExistence)
			return !tree.Settings.RequirePathTargets || !findBelow(node, states).empty();
		const CAncestor ancestor = FindAncestorOnPath(node, states);
		return ancestor.Node != nullptr || ancestor.IsUndecided;
	}
	bool ApplyFormPathRestriction(TNode& node) { return filterFrom(node, startAt(node)); }

	// For the rule of a slot.
	bool ApplySlotPathRestriction(TNode& parent, const CSurfaceSlotInstance& slot, TNode& child)
	{
		const CStateSet states = startAt(parent);
		if (states.IsEmpty())
			return false;
		// A rule about an ancestor climbs from the parent. For the other kinds the path first
		// passes through this slot, so the search begins at the child with the states after that
		// step.
		return kind == TKind::ParentExistence ? filterFrom(parent, states)
		                                      : filterFrom(child, pass(states, slot.GetSlotNumber(), child));
	}

private:
	using TKind = CSlotCheckDescendantRule::TCheckType;
	using TTraits = typename CTree::TTraits;
	using CFound = CShortArray<TNode*, 4>;
	struct CAncestor {
		TNode* Node = nullptr;
		bool IsUndecided = false; // it may stand above the root
	};
	// Counts links followed, not levels of the tree: 13 are followed and a 14th isn't. Without a
	// limit, a link from a word to one above it could lead round for ever.
	static constexpr int MaxLinkDepth = 13;

	CTree& tree;
	const CDescendantRulePath path;
	const CGrammarValueExpression* const expression;
	const TKind kind;

	CStateSet startAt(const TNode& node) const { return path.Start(node.GrammarValue); }
	// Unlike the checks that come before, this goes wherever some value of a word lets it.
	CStateSet pass(const CStateSet& states, std::uint16_t slot, const TNode& entered) const
	{
		// A rule without a path yields no states, so nothing beyond the first word is reached.
		const CControlPath* const steps = path.Rule.GetPath();
		return steps != nullptr ? steps->PassSlot(states, slot, entered.GrammarValue, ValueFilterCondition)
		                        : CStateSet();
	}
	bool canSatisfy(const TNode& node) const { return path.IsMetBy(node.GrammarValue); }

	bool filterFrom(TNode& node, const CStateSet& states)
	{
		if (states.IsEmpty())
			return kind == TKind::AllChildren;
		if (kind == TKind::AllChildren)
			return FilterAllOnPath(node, states);
		return kind == TKind::ChildExistence ? FilterSingleOnPath(node, states) : FilterAncestorOnPath(node, states);
	}

	// Whether holds(node) for every word below at which the path may end.
	template <class TTest>
	bool holdsForAll(TNode& node, const CStateSet& states, TTest holds) const
	{
		// Below a word without a lexical core nothing is tested. The walk stops at the first
		// failure, and when the test is a filtering one, words visited earlier stay narrowed.
		if (states.IsEmpty() || !TTraits::HasLexicalCore(node))
			return true;
		if (path.CanEndIn(states) && !holds(node))
			return false;
		for (const auto [child, slot] : TTraits::GetChildren(node)) {
			if (!holdsForAll(*child, pass(states, slot->GetSlotNumber(), *child), holds))
				return false;
		}
		return true;
	}
	bool CheckAllOnPath(TNode& node, const CStateSet& states) const
	{
		return holdsForAll(node, states, [this](const TNode& reached) { return canSatisfy(reached); });
	}
	bool FilterAllOnPath(TNode& node, const CStateSet& states)
	{
		return holdsForAll(
			node, states, [this](TNode& reached) { return tree.Passes(tree.FilterByExpression(reached, expression)); });
	}

	CFound findBelow(TNode& node, const CStateSet& states) const
	{
		CFound found;
		CollectOnPath(node, states, 0, found);
		return found;
	}
	void CollectOnPath(TNode& node, const CStateSet& states, int depth, CFound& found) const
	{
		if (states.IsEmpty() || depth > MaxLinkDepth)
			return;
		if (TTraits::HasLexicalCore(node)) {
			if (path.CanEndIn(states) && canSatisfy(node))
				AddOnce(found, &node);
			for (const auto [child, slot] : TTraits::GetChildren(node))
				CollectOnPath(*child, pass(states, slot->GetSlotNumber(), *child), depth, found);
		}
		if (!path.Rule.ShouldTraceNonTreeLinks())
			return;
		// The controller stands in for the word itself, so it is entered with the same states and
		// no slot is passed. This also happens for a word without a lexical core, which isn't
		// tested itself.
		for (const auto* const link : tree.CommonChildLinks) {
			if (link->Proform == &node)
				CollectOnPath(*link->Controller, states, depth + 1, found);
		}
	}
	// Of several words that would do, none has to.
	bool FilterSingleOnPath(TNode& node, const CStateSet& states)
	{
		if (!tree.Settings.RequirePathTargets)
			return true;
		// No word found means failure, and exactly one must be narrowed to the expression. With
		// two or more the rule holds and all stay as they are, since it isn't known which one
		// meets it.
		const CFound found = findBelow(node, states);
		return found.size() == 1 ? tree.FilterByExpression(*found[0], expression) : !found.empty();
	}

	CAncestor FindAncestorOnPath(TNode& start, CStateSet states) const
	{
		// The first word itself counts if the path may end at once. A word without a lexical core
		// stops the climb with nothing found. At the root the answer is undecided if the tree may
		// go on above it, and callers let that pass.
		for (TNode* node = &start; !states.IsEmpty();) {
			if (path.CanEndIn(states) && canSatisfy(*node))
				return {.Node = node};
			if (!TTraits::HasLexicalCore(*node))
				break;
			TNode* const parent = tree.GetParent(*node);
			if (parent == nullptr)
				return {.IsUndecided = tree.Settings.TreeMayContinueUpward};
			states = pass(states, tree.GetSlot(*node), *parent);
			node = parent;
		}
		return {};
	}
	bool FilterAncestorOnPath(TNode& node, const CStateSet& states)
	{
		const CAncestor ancestor = FindAncestorOnPath(node, states);
		return ancestor.Node != nullptr ? tree.FilterByExpression(*ancestor.Node, expression) : ancestor.IsUndecided;
	}
};

// Switches off the forms of a node whose rules don't hold.
template <class TNode>
bool ApplyFormPathRestrictions(CFilteredTree<TNode>& tree, TNode& node)
{
	const auto* const model = tree.GetCurrentModel(node);
	if (model == nullptr)
		return false;
	CArray<const CSlotCheckDescendantRule*> rules;
	CDynamicBitSet uncertain;
	CValueFilterTraits<TNode>::CollectDescendantRules(*model, rules, uncertain);

	CArray<const CSlotCheckDescendantRule*> retained;
	for (int i = 0; i < std::ssize(rules); ++i) {
		CPathRestriction<TNode> restriction(tree, *rules[i]);
		// The node may do without a form whose rule is uncertain, so such a rule is only checked.
		// Narrowing other words for its sake could rule out values that the remaining forms allow.
		if (uncertain.Contains(i) ? restriction.CheckPathRestriction(node) : restriction.ApplyFormPathRestriction(node))
			retained.push_back(rules[i]);
	}
	// If all rules hold, the model isn't touched. If 2 of 3 do, the working model is cut down to
	// the forms that get by with those 2, and the node fails if that can't be done.
	return retained.size() == rules.size() || tree.NarrowWorkingModel(node, [&](auto& working) {
		return CValueFilterTraits<TNode>::KeepDescendantRules(working, retained);
	});
}

// The rules of all slots and forms of a subtree.
template <class TNode>
bool ApplyDiathesisRestrictions(CFilteredTree<TNode>& tree, TNode& node)
{
	using TTraits = CValueFilterTraits<TNode>;
	for (const auto [child, slot] : TTraits::GetChildren(node)) {
		const CSlotCheckDescendantRule* const rule = slot->GetSlot().GetCheckDescendantRule();
		// The rule of a slot is left out when the child has no lexical core, but the child's own
		// subtree is still visited.
		if (rule != nullptr && TTraits::HasLexicalCore(*child) &&
		    !tree.Passes(CPathRestriction<TNode>(tree, *rule).ApplySlotPathRestriction(node, *slot, *child)))
			return false;
		if (!ApplyDiathesisRestrictions(tree, *child))
			return false;
	}
	return tree.Passes(ApplyFormPathRestrictions(tree, node));
}
