/*
 * Narrows the grammar values of tree nodes to what the rules of control permit, and answers false
 * as soon as a result doesn't pass. FilterControllingNodes handles the owners of controlled slots,
 * remembers these slots, and then walks the tree for slots with a rule that no link serves.
 * FilterAlongControlPath takes a path found beforehand, runs its automaton over the steps, narrows
 * words on the way and leaves the last states in the record.
 */
#pragma once

#include "dictionary/grammar_values/GrammarValueAlternatives.h"
#include "semantics/analysis/ControlPathFinder.h"

// The part of the grammar value filter that narrows by the rules of control: the words that open controlled slots, and
// all that stand on the path of a link.
template <class TNode>
class CControlFilter {
public:
	using CTree = CFilteredTree<TNode>;
	using CRecord = CControlPathRecord<TNode>;

	explicit CControlFilter(CTree& tree) : tree(tree) {}

	bool FilterControllingNodes()
	{
		for (const auto* const link : tree.NonTreeLinks) {
			const CNonTreeLinkModel* const anyModel = link->Model;
			const auto* const model = anyModel != nullptr ? anyModel->As<CSlotControlModel>() : nullptr;
			if (model == nullptr)
				continue;
			TNode& owner = CSlotControlPathFinder<TNode>::FindControllingNode(tree, *link->Controller, *model);
			controlledSlots.emplace_back(&owner, model->RuleSlot);
			if (!tree.Passes(tree.FilterByExpression(owner, model->RuleVariant.GetOwnerExpression())))
				return false;
		}
		// Must come after the loop: the walk treats a slot as uncontrolled unless the loop has
		// listed it with its owner.
		return ApplyDescendantRules(tree.TreeRoot);
	}

	// Also sets the states in which the path ends.
	bool FilterAlongControlPath(CRecord& record)
	{
		if (record.Automaton != nullptr && !record.HasStates())
			return true;
		// A path without an automaton still needs steps where path targets are required, so this
		// check comes before the next one.
		if (record.Steps.empty())
			return !tree.Settings.RequirePathTargets;
		if (record.Automaton == nullptr)
			return true;
		const CStateSet last = record.Direction == CRecord::TDirection::Down ? filterDown(record) : filterUp(record);
		if (last.IsEmpty())
			return false;
		record.FinalStates = last;
		return true;
	}

private:
	using CSlotOfNode = std::pair<const TNode*, const CSurfaceSlotInstance*>;

	CTree& tree;
	CArray<CSlotOfNode> controlledSlots;
	CArray<const CGrammarValueExpression*> targets;

	// A slot that no link serves must do without control.
	bool ApplyDescendantRules(TNode& node)
	{
		for (const auto [child, slot] : CTree::TTraits::GetChildren(node)) {
			if (!ApplyDescendantRules(*child))
				return false;
			const CSlotControlRule* const rule = slot->GetSlot().GetControlRule();
			if (rule != nullptr &&
			    std::ranges::find(controlledSlots, CSlotOfNode(&node, slot)) == controlledSlots.end() &&
			    !tree.Passes(avoidRequiredControl(*(*rule)[0], node, *child)))
				return false;
		}
		return true;
	}

	bool avoidRequiredControl(const CSlotControlRuleVariant& variant, TNode& owner, TNode& filler)
	{
		if (!variant.IsControlRequired(owner.GrammarValue, filler.GrammarValue))
			return true;
		const CGrammarValueExpression* const ofOwner = variant.GetOwnerExpressionForRequiredControl();
		const CGrammarValueExpression* const ofFiller = variant.GetFillerExpressionForRequiredControl();
		const bool ownerCan = ofOwner != nullptr && CGrammarValueExpression::IsSatisfied(ofOwner, owner.GrammarValue);
		const bool fillerCan =
			ofFiller != nullptr && CGrammarValueExpression::IsSatisfied(ofFiller, filler.GrammarValue);
		// If both sides satisfy their expressions, or neither does, nothing tells which one to
		// narrow, and both stay as they are. If only the owner does, its expression is filtered
		// out of the owner; likewise for the filler.
		if (ownerCan == fillerCan)
			return true;
		return ownerCan ? tree.FilterOutExpression(owner, *ofOwner) : tree.FilterOutExpression(filler, *ofFiller);
	}

	// These two answer the states at the end; none when the path fails.
	CStateSet filterDown(const CRecord& record)
	{
		const CControlPath& path = *record.Automaton;
		TNode& top = *record.Steps.back().Node;
		CStateSet states = path.GetInitialStateSet(top.GrammarValue, ValueFilterCondition);
		if (!FilterStepByPathTargets(path, top, states))
			return {};
		// Steps run from the lower end up: with three of them, the top is step 2, and the loop
		// takes step 1, then step 0.
		for (int i = record.Steps.size() - 2; i >= 0; --i) {
			const auto [node, slot] = record.Steps[i];
			states = path.PassSlot(states, slot, node->GrammarValue, ValueFilterCondition);
			// Cut to the final states before narrowing, so that the lowest word is held to the
			// conditions of transitions that reach an accepted end.
			if (i == 0)
				states = states & path.GetFinalStates();
			if (!FilterStepByPathTargets(path, *node, states))
				return {};
		}
		return states;
	}

	CStateSet filterUp(const CRecord& record)
	{
		const CControlPath& path = *record.Automaton;
		CStateSet states = path.GetInitialStates();
		// The last step is the node where both halves meet. With three steps, slots are passed for
		// 0 and 1, while step 2 only gets empty transitions and isn't narrowed here.
		for (int i = 0; i + 1 < record.Steps.size(); ++i) {
			const auto [node, slot] = record.Steps[i];
			states = path.PassSlot(states, slot, node->GrammarValue, ValueFilterCondition);
			if (!FilterStepByPathTargets(path, *node, states))
				return {};
		}
		return path.ApplyEmptyTransitions(states, record.Steps.back().Node->GrammarValue, ValueFilterCondition);
	}

	// Narrows a word, in all its places, to the conditions of the steps that have led to these states.
	bool FilterStepByPathTargets(const CControlPath& path, TNode& node, const CStateSet& states)
	{
		if (states.IsEmpty())
			return false;
		path.CollectTransitionTargets(states, targets);
		if (targets.empty())
			return true;

		const auto byTargets = [this](CGrammarValueSet& value) {
			return NarrowByAlternatives(value, targets, CGrammarValueExpression::Filter);
		};
		// Predefined categories describe the place, not the word.
		const auto inOtherPlace = [&byTargets](CGrammarValueSet& value) {
			CGrammarValueSet anywhere = value;
			// Filled so that conditions on predefined categories, which were met at the other
			// place, can't fail at this one.
			anywhere.SetCategoriesOfKindsFull({TGrammarCategoryKind::Predefined});
			if (!byTargets(anywhere))
				return false;
			// Narrowing may have cut these categories again. Once refilled, they let the
			// intersection leave the value's own ones as they were.
			anywhere.SetCategoriesOfKindsFull({TGrammarCategoryKind::Predefined});
			value.Intersect(anywhere);
			return true;
		};
		return tree.Passes(tree.NarrowGrammarValue(node, byTargets)) &&
		       std::ranges::all_of(tree.GetSameValueGroup(node), [&](TNode* member) {
				   return member == &node || tree.Passes(tree.NarrowGrammarValue(*member, inOtherPlace));
			   });
	}
};
