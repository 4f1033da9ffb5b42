// A node that the actions have copied into several conjuncts becomes a dependent that these share.

#include "semantics/rules/Finishing.h"

using namespace Finishing;

namespace {

// What a link end must become so that the link stays within its conjunct when a node and another change places; missing
// if it may stay.
CConstituent* findEndAfterExchange(const CConstituent* end, const CConstituent& otherEnd, CConstituent& node,
                                   CConstituent& other)
{
	if (!node.IsAncestorOrSelfOf(otherEnd)) {
		const bool isBeside = &otherEnd != node.Parent && node.Parent->IsAncestorOrSelfOf(otherEnd);
		return end == &node && isBeside ? &other : nullptr;
	}
	if (end == node.Parent)
		return other.Parent;
	return end == other.Parent ? node.Parent : nullptr;
}

void exchangeWithLinks(CRuleInterpreterState& state, CConstituent& first, CConstituent& original)
{
	const auto rewrite = [&](CConstituent* end, const CConstituent* otherEnd) {
		CConstituent* changed = findEndAfterExchange(end, *otherEnd, first, original);
		if (changed == nullptr)
			changed = findEndAfterExchange(end, *otherEnd, original, first);
		return changed != nullptr ? changed : end;
	};
	for (CConstituent* const node : {&first, &original, first.Parent, original.Parent})
		state.RememberOriginal(*node);
	for (CLink& link : state.Structure.NonTreeLinks) {
		const CLink before = link;
		link.Controller = rewrite(before.Controller, before.Proform);
		link.Proform = rewrite(before.Proform, before.Controller);
	}
	first.SwapPositions(original);
}

CNodes withoutRemoved(const CRuleInterpreterState& state, CNodes nodes)
{
	std::erase_if(nodes, [&](const CConstituent* node) { return state.IsRemoved(*node); });
	return nodes;
}

// Below a copy only proforms stay: all else is said by the original.
void distributeChildrenOverCopies(CRuleInterpreterState& state, CNodeSpan list)
{
	CConstituent& original = *list.front();
	if (const CNodes* const conjuncts = state.SharedChildConjuncts.Find(&original)) {
		for (const CConstituentChild& entry : original.Children)
			state.RememberOriginal(*entry.Child);
		for (CConstituent* const node : list)
			state.RememberOriginal(*node);
		CSemanticStructureTransformer(state.Structure).DistributeProformLeaves(withoutRemoved(state, *conjuncts), list);
	}
	for (const CConstituent* const copy : list.subspan(1)) {
		for (int i = copy->ChildCount() - 1; i >= 0; --i) {
			if (!copy->GetChild(i).WasEverSubstitutedAsProform)
				state.ParkNode(copy->GetChild(i));
		}
	}
}

// In the order of their conjuncts. The original has the subtree, so it goes to the first of these.
CNodes arrangeCopies(CRuleInterpreterState& state, CConstituent& master)
{
	CNodes list = {&master};
	std::ranges::copy(state.MasterCopies.ValuesOf(&master), std::back_inserter(list));
	list = withoutRemoved(state, std::move(list));
	if (list.size() < 2)
		return list;

	CConstituent* const original = list.front();
	if (!OrderByConjuncts(state.Structure, list))
		state.Fail({.Code = TRuleFailure::UnorderedCopies, .Constituent = &master});
	if (list.front() != original) {
		exchangeWithLinks(state, *list.front(), *original);
		std::iter_swap(list.begin(), std::ranges::find(list, original));
	}
	distributeChildrenOverCopies(state, list);
	return list;
}

// The next conjunct of a node, or the one before, if that was copied too; may be missing.
CConstituent* findCopiedNeighbour(const CSemanticStructure& structure, const CArray<CNodes>& lists,
                                  const CConstituent* node, CConstituent* CConjunctionLink::*from,
                                  CConstituent* CConjunctionLink::*to)
{
	const CConjunctionLink* const link = FindLink(structure.ConjunctionLinks, from, node);
	const auto isOfNeighbour = [&](const CNodes& list) { return list.front() == link->*to; };
	return link != nullptr && std::ranges::any_of(lists, isOfNeighbour) ? link->*to : nullptr;
}

void markAsProform(CRuleInterpreterState& state, CConstituent& copy)
{
	state.RememberOriginal(copy);
	copy.WasEverSubstitutedAsProform = true;
	if (state.RuleKind == TTransformationRuleKind::Analysis || state.RuleKind == TTransformationRuleKind::Translation)
		copy.IsSubstitutedProform = true;
}

// The copies of the first of several shared conjuncts stand for them all. Chains of conjuncts have been validated.
void linkCopyList(CRuleInterpreterState& state, const CArray<CNodes>& lists, CNodeSpan list)
{
	CSemanticStructure& structure = state.Structure;
	const CNodeSpan copies = list.subspan(1);
	AppendCommonChildChain(structure.CommonChildLinks, list);
	for (CConstituent* const copy : copies)
		markAsProform(state, *copy);

	CConstituent* follower = list.front();
	while ((follower = findCopiedNeighbour(structure, lists, follower, &CConjunctionLink::Head,
	                                       &CConjunctionLink::Conjunct)) != nullptr)
		AppendImproperCommonChildLink(structure.CommonChildLinks, copies.front(), follower);

	CLinks& links = structure.NonTreeLinks;
	for (int i = static_cast<int>(links.size()) - 1; i >= 0; --i) {
		if (links[i].Proform == list.front() && !IsAddedByActions(state, links[i]))
			InsertLinkCopies(links, i, &CLink::Proform, copies);
	}
}

} // namespace

void CRuleInterpreterState::LinkCopies()
{
	CArray<CNodes> lists;
	for (CConstituent* const master : CopiedMasters) {
		CNodes list = arrangeCopies(*this, *master);
		if (list.size() < 2)
			continue;
		if (CLink* const handedOn = FindLink(Structure.CommonChildLinks, &CLink::Controller, master))
			handedOn->Controller = list.back();
		lists.push_back(std::move(list));
	}
	for (const CNodes& list : lists) {
		if (!findCopiedNeighbour(Structure, lists, list[0], &CConjunctionLink::Conjunct, &CConjunctionLink::Head)) {
			linkCopyList(*this, lists, list);
			continue;
		}
		for (CConstituent* const copy : CNodeSpan(list).subspan(1))
			ParkNode(*copy);
	}
}
