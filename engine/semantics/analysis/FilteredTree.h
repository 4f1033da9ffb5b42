#pragma once

#include "base/ShortArray.h"
#include "semantics/analysis/AgreementLinks.h"

#include <memory>

// A tree while the grammar value filter works on it: how its nodes are related, and what is left of their models.
//
// The model of a node is not touched. When its value departs from the model's, a copy is narrowed along with it, the
// working model; the nodes get these when the whole filter has succeeded.
template <class TNode>
class CFilteredTree {
public:
	using TTraits = CValueFilterTraits<TNode>;
	using TModel = typename TTraits::TModel;
	using TLink = typename TTraits::TNonTreeLink;
	using CLinks = std::span<TLink* const>;
	using CNodes = std::span<TNode* const>;
	using CConjunction = CValueFilterConjunction<TNode>;
	using CConjunctionChain = CArray<CConjunction>; // each link begins where the one before ends

	static constexpr int NoGroup = -1;
	struct CNodeInfo {
		TNode* Parent = nullptr;
		std::uint16_t Slot = UndefinedSurfaceSlot; // in the parent
		bool IsInTree = false;

		bool IsConjunctionHead = false;
		bool IsConjunct = false;
		bool IsDoubleConjunctionFirst = false;
		bool IsCommonChildEnd = false;
		int ConjunctGroup = NoGroup;
		int SameValueGroup = NoGroup;

		CShortArray<TNode*, 1> ProformControllers; // of the links that make it another place of a word
		CShortArray<TLink*, 1> ControllerLinks;    // that lead to the places from which it has moved
		CShortArray<CAgreementLink<TNode>*, 4> AgreementLinks;

		std::unique_ptr<TModel> WorkingModel;
		bool IsFailed = false; // no model admits its value
	};

	TNode& TreeRoot;
	const CLinks NonTreeLinks; // without those of common children
	const CLinks CommonChildLinks;
	const CValueFilterSettings& Settings;
	CArray<CConjunctionChain> ConjunctionChains;

	CFilteredTree(TNode& root, CLinks nonTreeLinks, CLinks commonChildLinks, const CValueFilterSettings& settings)
		: TreeRoot(root), NonTreeLinks(nonTreeLinks), CommonChildLinks(commonChildLinks), Settings(settings)
	{
		addSubtree(root);
		CollectControllerLinks(commonChildLinks);
		CollectControllerLinks(nonTreeLinks);
	}

	// Whether the work goes on after a step.
	bool Passes(bool isSuccess) const { return isSuccess || Settings.Tolerant; }

	// ---- Relations

	CNodeInfo& Info(const TNode& node) { return infos[&node]; }
	// Parents first.
	CNodes GetNodes() const { return nodes; }
	// None for the root.
	TNode* GetParent(const TNode& node) const { return getPlace(node).Parent; }
	std::uint16_t GetSlot(const TNode& node) const { return getPlace(node).Slot; }
	bool IsAtOrAbove(const TNode* upper, const TNode& lower) const
	{
		const TNode* node = &lower;
		while (node != nullptr && node != upper)
			node = GetParent(*node);
		return node != nullptr;
	}
	// The last one, if there are copies.
	TNode& GetByIdentity(TConstituentIdentity identity) const
	{
		const auto found = std::find_if(nodes.rbegin(), nodes.rend(), [identity](const TNode* node) {
			return TTraits::GetIdentity(*node) == identity;
		});
		Verify(found != nodes.rend(), "a link names a node that is not in the tree");
		return **found;
	}

	// The conjuncts that fill one slot with it, and all places of its word. Each is empty or has the node itself too.
	CNodes GetConjunctGroup(const TNode& node) { return getGroup(Info(node).ConjunctGroup); }
	CNodes GetSameValueGroup(const TNode& node) { return getGroup(Info(node).SameValueGroup); }

	void AddConjunctGroup(const CConjunctionChain& chain)
	{
		const int group = addGroup();
		for (const CConjunction& link : chain) {
			if (link.Model->Rule != nullptr && link.Model->Rule->IsHomogeneous()) {
				join(*link.Head, &CNodeInfo::ConjunctGroup, group);
				join(*link.Conjunct, &CNodeInfo::ConjunctGroup, group);
			}
		}
	}

	void AddSameValuePair(TNode& proform, TNode& controller)
	{
		Info(proform).ProformControllers.push_back(&controller);
		const int proformGroup = Info(proform).SameValueGroup;
		const int controllerGroup = Info(controller).SameValueGroup;
		const int group = proformGroup != NoGroup      ? proformGroup
		                  : controllerGroup != NoGroup ? controllerGroup
		                                               : addGroup();
		join(proform, &CNodeInfo::SameValueGroup, group);
		if (controllerGroup == NoGroup) {
			join(controller, &CNodeInfo::SameValueGroup, group);
		} else if (controllerGroup != group) {
			for (TNode* const member : groups[controllerGroup])
				join(*member, &CNodeInfo::SameValueGroup, group);
		}
	}

	// ---- Models

	// The working model, or else the node's own. None for a node that has failed.
	const TModel* GetCurrentModel(const TNode& node)
	{
		const CNodeInfo& info = Info(node);
		return info.IsFailed || info.WorkingModel != nullptr ? info.WorkingModel.get() : TTraits::GetModel(node);
	}
	// Makes it if need be.
	TModel* GetWorkingModel(const TNode& node)
	{
		CNodeInfo& info = Info(node);
		const TModel* const own = TTraits::GetModel(node);
		if (!info.IsFailed && info.WorkingModel == nullptr && own != nullptr)
			info.WorkingModel = std::make_unique<TModel>(*own);
		return info.WorkingModel.get();
	}

	// Narrows the working model and then the node to it. Where narrow(model) is false the node has failed for good.
	template <class TNarrow>
	bool NarrowWorkingModel(TNode& node, TNarrow narrow)
	{
		TModel* const model = GetWorkingModel(node);
		CNodeInfo& info = Info(node);
		if (model == nullptr || !narrow(*model) || !TTraits::NarrowToModel(node, *model)) {
			info.IsFailed = true;
			info.WorkingModel.reset();
			return false;
		}
		for (CAgreementLink<TNode>* const link : info.AgreementLinks)
			link->IsApplied = false;
		return true;
	}
	// After the node's value has changed.
	bool UpdateWorkingModel(TNode& node)
	{
		return NarrowWorkingModel(node,
		                          [&node](TModel& model) { return TTraits::IntersectModel(model, node.GrammarValue); });
	}

	// The same for all nodes; those that still have the value of their own model need no copy.
	bool PrepareWorkingModels()
	{
		return std::ranges::all_of(nodes, [this](TNode* node) {
			const TModel* const own = TTraits::GetModel(*node);
			const bool isUntouched =
				own != nullptr && GetCurrentModel(*node) == own && node->GrammarValue == own->GrammarValue;
			return isUntouched || Passes(UpdateWorkingModel(*node));
		});
	}
	// From then on they belong to the heap, as all models of nodes do.
	void InstallWorkingModels()
	{
		for (TNode* const node : nodes) {
			if (TModel* const model = Info(*node).WorkingModel.release())
				TTraits::InstallModel(*node, *model);
		}
	}
	void DiscardWorkingModels()
	{
		for (auto& [node, info] : infos)
			info.WorkingModel.reset();
	}

	// ---- Values

	bool CommitGrammarValue(TNode& node, const CGrammarValueSet& value)
	{
		if (value == node.GrammarValue)
			return true;
		TTraits::SetGrammarValue(node, value);
		return UpdateWorkingModel(node);
	}
	// Where narrow(value) is false the node stays as it is.
	template <class TNarrow>
	bool NarrowGrammarValue(TNode& node, TNarrow narrow)
	{
		CGrammarValueSet value = node.GrammarValue;
		return narrow(value) && CommitGrammarValue(node, value);
	}
	// The expression may be missing.
	bool FilterByExpression(TNode& node, const CGrammarValueExpression* expression)
	{
		return NarrowGrammarValue(
			node, [expression](CGrammarValueSet& value) { return CGrammarValueExpression::Filter(expression, value); });
	}
	bool FilterOutExpression(TNode& node, const CGrammarValueExpression& expression)
	{
		return NarrowGrammarValue(node,
		                          [&](CGrammarValueSet& value) { return expression.EvaluateNegatedFilter(value); });
	}

private:
	CHashMap<const TNode*, CNodeInfo> infos;
	CArray<TNode*> nodes;
	CArray<CArray<TNode*>> groups;

	void addSubtree(TNode& node)
	{
		nodes.push_back(&node);
		Info(node).IsInTree = true;
		for (const auto [child, slot] : TTraits::GetChildren(node)) {
			Verify(slot != nullptr, "a child without a surface slot");
			CNodeInfo& info = Info(*child);
			info.Parent = &node;
			info.Slot = slot->GetSlotNumber();
			addSubtree(*child);
		}
	}
	void CollectControllerLinks(CLinks links)
	{
		for (TLink* const link : links) {
			if (link->Model != nullptr && link->Model->IsMovementLike())
				Info(*link->Controller).ControllerLinks.push_back(link);
		}
	}
	const CNodeInfo& getPlace(const TNode& node) const
	{
		const auto found = infos.find(&node);
		Verify(found != infos.end() && found->second.IsInTree, "the end of a link is not in the tree");
		return found->second;
	}

	CNodes getGroup(int group) const { return group != NoGroup ? CNodes(groups[group]) : CNodes(); }
	int addGroup()
	{
		groups.emplace_back();
		return static_cast<int>(groups.size()) - 1;
	}
	void join(TNode& node, int CNodeInfo::*membership, int group)
	{
		if (std::exchange(Info(node).*membership, group) != group)
			groups[group].push_back(&node);
	}
};
