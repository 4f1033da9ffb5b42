#pragma once

#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "semantics/analysis/FilteredTree.h"

#include <optional>

// The filter narrows values to those that fit a path, so a condition holds if any value of a node fits it.
inline constexpr CControlPath::TCondition ValueFilterCondition = CControlPath::TCondition::SomeValueFits;

// The way that a non-tree link takes through a tree, or one of the two halves of it.
template <class TNode>
struct CControlPathRecord {
	struct CStep {
		TNode* Node;
		std::uint16_t Slot; // by which it hangs on the next one; undefined for the root
	};
	// Slot control describes its paths from the owner of the slot down, anaphora from both ends up.
	enum class TDirection { Down, Up };

	typename CValueFilterTraits<TNode>::TNonTreeLink* Link;
	const CControlPath* Automaton = nullptr;
	TDirection Direction = TDirection::Down;
	CShortArray<CStep, 5> Steps = {}; // from the lower end up; none where the link has no path
	int JumpCount = 0;                // from a moved word to the place where it belongs; only counted on the way up
	CStateSet FinalStates = {};

	// Otherwise any steps will do.
	bool HasStates() const { return Automaton != nullptr && !Automaton->GetInitialStates().IsEmpty(); }
	bool Contains(const TNode* node) const { return std::ranges::find(Steps, node, &CStep::Node) != Steps.end(); }
};

// Finds the path of a link that the rule of a slot has made: down to the proform from the word that opens the slot.
// Where the tree has none, the path may go on from a moved or shared word at the place where this belongs.
template <class TNode>
class CSlotControlPathFinder {
public:
	using CTree = CFilteredTree<TNode>;
	using TLink = typename CTree::TLink;
	using CRecord = CControlPathRecord<TNode>;

	// The word that opens the slot.
	static TNode& FindControllingNode(const CTree& tree, TNode& controller, const CSlotControlModel& model)
	{
		const CControlPath* const path = model.RuleVariant.GetPathToController();
		if (path != nullptr && path->GetRemainingLength(path->GetInitialStates()) >= 2)
			return tree.GetByIdentity(model.RuleOwnerIdentity);
		if (model.RuleVariant.IsOwnerController())
			return controller;
		TNode* const parent = tree.GetParent(controller);
		Verify(parent != nullptr, "the controller of a slot has no parent");
		return *parent;
	}

	CSlotControlPathFinder(CTree& tree, TLink& link, const CSlotControlModel& model)
		: tree(tree), link(link), model(model)
	{
		usedLinks.push_back(&link);
	}

	void BuildSlotControlPath(CArray<CRecord>& records)
	{
		TNode* const top = model.RuleVariant.IsForEllipsis() ? findEllipsisPartner()
		                                                     : &FindControllingNode(tree, *link.Controller, model);
		if (top != nullptr)
			records.push_back(findPathTo(*top).value_or(makeRecord()));
	}

private:
	using CRecords = CArray<CRecord>;
	enum class TDetours { Movement, CommonChild };
	static constexpr int MaxDetourDepth = 13;

	CTree& tree;
	TLink& link;
	const CSlotControlModel& model;
	CShortArray<const TLink*, 4> usedLinks;

	CRecord makeRecord() const { return {.Link = &link, .Automaton = &model.RuleVariant.GetPath()}; }

	// The word that the controller's parent repeats; may be missing.
	TNode* findEllipsisPartner() const
	{
		Verify(model.RuleVariant.IsFillerController(), "control for ellipsis by another word than the filler");
		const TNode* const parent = tree.GetParent(*link.Controller);
		for (const TLink* const other : tree.NonTreeLinks) {
			if (other->Proform == parent &&
			    (other->Model == nullptr || other->Model->GetModelType() == TNonTreeLinkType::Elliptic))
				return other->Controller;
		}
		return nullptr;
	}

	std::optional<CRecord> findPathTo(const TNode& top)
	{
		CRecords candidates;
		const auto findAccepted = [&]() -> std::optional<CRecord> {
			const auto found = std::ranges::find_if(candidates, IsControlPathAccepted);
			return found != candidates.end() ? std::optional(std::move(*found)) : std::nullopt;
		};
		addDirectPath(top, candidates);
		std::optional<CRecord> accepted = findAccepted();
		for (const TDetours detours : {TDetours::Movement, TDetours::CommonChild}) {
			if (accepted)
				break;
			candidates.clear();
			CollectDetourPaths(detours, top, 0, candidates);
			accepted = findAccepted();
		}
		return accepted;
	}

	static bool IsControlPathAccepted(const CRecord& record)
	{
		if (!record.HasStates())
			return true;
		const CControlPath& path = *record.Automaton;
		CStateSet states = path.GetInitialStateSet(record.Steps.back().Node->GrammarValue, ValueFilterCondition);
		for (int i = record.Steps.size() - 2; i >= 0 && !states.IsEmpty(); --i)
			states =
				path.PassSlot(states, record.Steps[i].Slot, record.Steps[i].Node->GrammarValue, ValueFilterCondition);
		return path.CanEndIn(states);
	}

	// The upper node is at or above the lower one, and both become steps.
	void appendSteps(CRecord& record, TNode& lower, const TNode& upper) const
	{
		for (TNode* node = &lower;; node = tree.GetParent(*node)) {
			record.Steps.push_back({node, tree.GetSlot(*node)});
			if (node == &upper)
				return;
		}
	}

	void addDirectPath(const TNode& target, CRecords& paths) const
	{
		if (tree.IsAtOrAbove(&target, *link.Proform))
			appendSteps(paths.emplace_back(makeRecord()), *link.Proform, target);
	}

	void CollectDetourPaths(TDetours detours, const TNode& target, int depth, CRecords& paths)
	{
		const bool isMovement = detours == TDetours::Movement;
		for (const TLink* const detour : isMovement ? tree.NonTreeLinks : tree.CommonChildLinks) {
			if (isMovement && (detour->Model == nullptr || !detour->Model->IsMovementLike()))
				continue;
			TNode& place = *detour->Proform;
			if (std::ranges::find(usedLinks, detour) != usedLinks.end() || !tree.IsAtOrAbove(&target, place))
				continue;

			const std::size_t firstNew = paths.size();
			usedLinks.push_back(detour);
			BuildPathsToTarget(*detour->Controller, depth, paths);
			usedLinks.pop_back();
			if (&place == &target)
				continue;
			for (CRecord& path : std::span(paths).subspan(firstNew)) {
				path.Steps.back().Slot = tree.GetSlot(place);
				appendSteps(path, *tree.GetParent(place), target);
			}
		}
	}

	void BuildPathsToTarget(const TNode& target, int depth, CRecords& paths)
	{
		if (depth > MaxDetourDepth)
			return;
		if (const auto conjuncts = tree.GetConjunctGroup(target); !conjuncts.empty()) {
			for (const TNode* const conjunct : conjuncts)
				addDirectPath(*conjunct, paths);
			return;
		}
		addDirectPath(target, paths);
		CollectDetourPaths(TDetours::Movement, target, depth + 1, paths);
		CollectDetourPaths(TDetours::CommonChild, target, depth + 1, paths);
	}
};

// Finds the best two paths that lead from a pronoun and from its controller up to one node, and narrows the nodes where
// such paths meet.
template <class TNode>
class CAnaphoricPathFinder {
public:
	using CTree = CFilteredTree<TNode>;
	using TLink = typename CTree::TLink;
	using CRecord = CControlPathRecord<TNode>;

	CAnaphoricPathFinder(CTree& tree, TLink& link, const CAnaphoricModel& model)
		: tree(tree), link(link), rule(model.RuleVariant)
	{
	}

	void BuildAnaphoricPaths(CArray<CRecord>& records)
	{
		if (rule.IgnoresSeries() || !areEndsCoordinated()) {
			for (const CReferentialControlCondition& condition : rule.GetLinkConditions())
				tryCondition(condition);
		}
		if (best) {
			records.push_back(std::move(best->OfProform));
			records.push_back(std::move(best->OfController));
		} else {
			records.push_back({.Link = &link});
		}
	}

private:
	using CRecords = CArray<CRecord>;
	struct CPair {
		CRecord OfProform;
		CRecord OfController;
	};
	struct CUpwardStep {
		typename CRecord::CStep Step;
		int JumpCount;
	};
	using CUpwardSteps = CShortArray<CUpwardStep, 4>;

	CTree& tree;
	TLink& link;
	const CReferentialControlRuleVariant& rule;
	std::optional<CPair> best;

	bool areEndsCoordinated() const
	{
		return std::ranges::any_of(tree.ConjunctionChains, [this](const auto& chain) {
			const auto isMember = [&chain](const TNode* node) {
				return std::ranges::any_of(
					chain, [node](const auto& pair) { return pair.Head == node || pair.Conjunct == node; });
			};
			return isMember(link.Proform) && isMember(link.Controller);
		});
	}

	void tryCondition(const CReferentialControlCondition& condition)
	{
		const CRecords proformPaths = CollectUpwardPaths(condition.GetProformPath(), *link.Proform);
		const CRecords controllerPaths = CollectUpwardPaths(condition.GetControllerPath(), *link.Controller);
		for (const CRecord& ofProform : proformPaths) {
			TNode& top = *ofProform.Steps.back().Node;
			for (const CRecord& ofController : controllerPaths) {
				if (meetOnlyAtTop(ofProform, ofController) &&
				    tree.FilterByExpression(top, rule.GetMeetingNodeExpression()) &&
				    tree.FilterByExpression(top, condition.GetNodeCondition()) &&
				    (!best || rank(ofProform, ofController) < rank(best->OfProform, best->OfController)))
					best = CPair{ofProform, ofController};
			}
		}
	}

	static bool meetOnlyAtTop(const CRecord& a, const CRecord& b)
	{
		return a.Steps.back().Node == b.Steps.back().Node &&
		       std::none_of(a.Steps.begin(), a.Steps.end() - 1, [&b](const auto& step) {
				   return std::any_of(b.Steps.begin(), b.Steps.end() - 1,
			                          [&step](const auto& other) { return other.Node == step.Node; });
			   });
	}

	// The lower the better.
	static auto rank(const CRecord& ofProform, const CRecord& ofController)
	{
		const auto quality = [](const CRecord& path) {
			return path.HasStates() ? path.Automaton->GetBestQualityOfStates(path.FinalStates) : CQuality();
		};
		const auto id = [](const CRecord& path) {
			return path.Automaton != nullptr ? GetObjectId(path.Automaton, path.Automaton) : NoObjectId;
		};
		return std::tuple(CQuality() - quality(ofProform) - quality(ofController),
		                  ofProform.JumpCount + ofController.JumpCount, id(ofProform), id(ofController));
	}

	CRecords CollectUpwardPaths(const CControlPath* automaton, TNode& start)
	{
		const CRecord empty = {.Link = &link, .Automaton = automaton, .Direction = CRecord::TDirection::Up};
		CRecords paths;
		if (empty.HasStates()) {
			ExtendUpwardPaths(empty, start, automaton->GetInitialStates(), paths);
		} else {
			for (const CUpwardStep& step : GetUpwardSteps(start))
				paths.push_back(extended(empty, step));
		}
		return paths;
	}

	void ExtendUpwardPaths(const CRecord& below, TNode& node, const CStateSet& states, CRecords& paths)
	{
		const CControlPath& automaton = *below.Automaton;
		const CUpwardSteps steps = GetUpwardSteps(node);
		for (const CUpwardStep& step : steps) {
			const CStateSet last =
				automaton.ApplyEmptyTransitions(states, step.Step.Node->GrammarValue, ValueFilterCondition);
			if (!last.IsEmpty())
				paths.emplace_back(extended(below, step)).FinalStates = last;
		}
		for (const CUpwardStep& step : steps) {
			const auto [place, slot] = step.Step;
			TNode* const parent = tree.GetParent(*place);
			if (parent == nullptr || below.Contains(place))
				continue;
			const CStateSet passed = automaton.PassSlot(states, slot, place->GrammarValue, ValueFilterCondition);
			if (!passed.IsEmpty())
				ExtendUpwardPaths(extended(below, step), *parent, passed, paths);
		}
	}

	static CRecord extended(CRecord path, const CUpwardStep& step)
	{
		path.Steps.push_back(step.Step);
		path.JumpCount += step.JumpCount;
		return path;
	}

	// From where the node stands, and from all places from which it has moved there.
	CUpwardSteps GetUpwardSteps(TNode& node)
	{
		CUpwardSteps steps;
		steps.push_back({{&node, tree.GetSlot(node)}, 0});
		for (int i = 0; i < steps.size(); ++i) {
			for (const TLink* const movement : tree.Info(*steps[i].Step.Node).ControllerLinks) {
				TNode* const place = movement->Proform;
				Verify(tree.GetParent(*place) != nullptr, "a proform without a parent");
				if (std::ranges::none_of(steps, [place](const CUpwardStep& known) { return known.Step.Node == place; }))
					steps.push_back({{place, tree.GetSlot(*place)}, steps[i].JumpCount + 1});
			}
		}
		return steps;
	}
};
