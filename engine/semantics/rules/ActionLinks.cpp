// Actions that add and delete links.

#include "semantics/rules/ActionExecutor.h"

#include "semantics/structure/LinkEditing.h"

using namespace LinkEditing;

namespace {

using TConjunctionLinkEnd = CConstituent* CConjunctionLink::*;

// Moves the nodes that lie further along the chain from the last ordered one. Chains are validated only after the
// actions, so this one may run in a circle.
void takeAlongChain(const CSemanticStructure::CConjunctionLinks& links, TConjunctionLinkEnd from,
                    TConjunctionLinkEnd to, CVariableValues& unordered, CVariableValues& ordered)
{
	const CConstituent* node = ordered.back();
	for (std::size_t step = 0; step < links.size(); ++step) {
		const CConjunctionLink* const link = FindLink(links, from, node);
		if (link == nullptr)
			return;
		node = link->*to;
		if (const auto found = std::ranges::find(unordered, node); found != unordered.end()) {
			ordered.push_back(*found);
			unordered.erase(found);
		}
	}
}

// Those that don't follow another one of them directly.
CVariableValues keepChainHeads(const CSemanticStructure::CConjunctionLinks& links, const CVariableValues& nodes)
{
	CVariableValues heads;
	for (CConstituent* const node : nodes) {
		const CConjunctionLink* const link = FindLink(links, &CConjunctionLink::Conjunct, node);
		if (link == nullptr || !IsAmong(link->Head, nodes))
			heads.push_back(node);
	}
	return heads;
}

// An end that is in no chain on its side goes between the other end and that one's neighbour.
void insertConjunctionLink(CSemanticStructure::CConjunctionLinks& links, const CConjunctionLink& link)
{
	CConjunctionLink* const behindHead = FindLink(links, &CConjunctionLink::Head, link.Head);
	CConjunctionLink* const beforeConjunct = FindLink(links, &CConjunctionLink::Conjunct, link.Conjunct);
	if (behindHead == nullptr && beforeConjunct != nullptr)
		beforeConjunct->Conjunct = link.Head;
	else if (behindHead != nullptr && beforeConjunct == nullptr)
		behindHead->Head = link.Conjunct;
	links.push_back(link);
}

bool isWantedLinkEnd(const CConstituent* end, const CConstituent* wanted) { return wanted == nullptr || end == wanted; }

// Of the first link with the same two ends; the number of links if there is none.
int findLinkWithEndsOf(const CLinks& links, const CLink& pattern)
{
	const auto hasSameEnds = [&](const CLink& link) {
		return link.Proform == pattern.Proform && link.Controller == pattern.Controller;
	};
	return static_cast<int>(std::ranges::find_if(links, hasSameEnds) - links.begin());
}

} // namespace

void CActionExecutor::orderAlongConjunctionChain(CVariableValues& nodes) const
{
	if (nodes.size() < 2)
		return;
	CVariableValues ordered;
	ordered.push_back(nodes.back());
	nodes.pop_back();
	takeAlongChain(structure.ConjunctionLinks, &CConjunctionLink::Conjunct, &CConjunctionLink::Head, nodes, ordered);
	std::ranges::reverse(ordered);
	takeAlongChain(structure.ConjunctionLinks, &CConjunctionLink::Head, &CConjunctionLink::Conjunct, nodes, ordered);
	if (!nodes.empty())
		state.Fail({.Code = TRuleFailure::NotOneChain, .Constituent = nodes[0]});
	nodes = std::move(ordered);
}

// Adding links.

void CActionExecutor::appendNonTreeLink(const CLink& link)
{
	structure.NonTreeLinks.push_back(link);
	state.AddedNonTreeLinks.push_back(link);
}

void CActionExecutor::addNonTreeLinks(CConstituent& node, TLinkEnd end, TLinkClasses classes)
{
	const bool addsControllers = end == TLinkEnd::Controller;
	const bool takesHeadsOnly = addsControllers && stream.ReadWord() == 1;
	const int variable = stream.ReadVariable();
	CVariableValues others = resolve(variable);
	if (takesHeadsOnly)
		others = keepChainHeads(structure.ConjunctionLinks, others);
	forEachBound(variable, others, [&](CConstituent& other) {
		appendNonTreeLink({.Proform = addsControllers ? &node : &other,
		                   .Controller = addsControllers ? &other : &node,
		                   .IsClassReplicating = classes == TLinkClasses::Same});
		Execute(other);
	});
}

// Of several conjuncts the first gives its class.
void CActionExecutor::addCommonChildControllers(CConstituent& node)
{
	stream.ReadWord(); // where other controllers have the flag for the heads of chains
	const int variable = stream.ReadVariable();
	CVariableValues controllers = resolve(variable);
	orderAlongConjunctionChain(controllers);
	forEachBound(variable, controllers, [&](CConstituent& controller) {
		structure.CommonChildLinks.push_back({.Type = TNonTreeLinkType::CommonChild,
		                                      .Proform = &node,
		                                      .Controller = &controller,
		                                      .IsImproperLink = &controller != controllers[0]});
		Execute(controller);
	});
}

void CActionExecutor::addCommonChildProforms(CConstituent& node)
{
	const int variable = stream.ReadVariable();
	forEachBound(variable, resolve(variable), [&](CConstituent& proform) {
		structure.CommonChildLinks.push_back(
			{.Type = TNonTreeLinkType::CommonChild, .Proform = &proform, .Controller = &node});
		Execute(proform);
	});
}

void CActionExecutor::addConjunctionLinks(CConstituent& node, TChainEnd end)
{
	const int variable = stream.ReadVariable();
	const std::int32_t type = stream.ReadWord();
	forEachBound(variable, resolve(variable), [&](CConstituent& other) {
		if (end == TChainEnd::Head)
			conjoin(other, node, type);
		else
			conjoin(node, other, type);
		Execute(other);
	});
}

void CActionExecutor::conjoin(CConstituent& head, CConstituent& conjunct, std::int32_t type)
{
	for (CConjunctionLink& link : structure.ConjunctionLinks) {
		if (link.Head == &head && link.Conjunct == &conjunct) {
			link.Type = type;
			return;
		}
	}
	if (&head == &conjunct)
		state.Fail({.Code = TRuleFailure::SelfConjunction, .Constituent = &head, .SecondConstituent = &conjunct});
	defer(TRequirement::SameParent, head, &conjunct);
	state.AddedConjunctionLinks.push_back({.Head = &head, .Conjunct = &conjunct, .Type = type});
	insertConjunctionLink(structure.ConjunctionLinks, state.AddedConjunctionLinks.back());
}

// It takes the meaning that its first antecedent has now, not that of the snapshot.
void CActionExecutor::makeProform(CConstituent& node)
{
	CVariableValues antecedents = readNodes();
	if (antecedents.empty())
		return;
	orderAlongConjunctionChain(antecedents);
	CConstituent& first = *antecedents[0];

	setClass(node, first.Class);
	node.SemanticValue = first.SemanticValue;
	node.WasEverSubstitutedAsProform = true;
	if (state.RuleKind == TTransformationRuleKind::Analysis || state.RuleKind == TTransformationRuleKind::Translation)
		node.IsSubstitutedProform = true;
	for (CConstituent* const antecedent : antecedents)
		appendNonTreeLink({.Proform = &node, .Controller = antecedent, .IsImproperLink = antecedent != &first});
	state.ProformSubstitutions.push_back({&node, &first});
}

void CActionExecutor::leaveLinks(CNodes& leftAlone) { std::ranges::copy(readNodes(), std::back_inserter(leftAlone)); }

// Deleting links. The first end is the controller or the head.

void CActionExecutor::deleteLinksOfVariables(TRuleItemKind kind)
{
	const int firstVariable = stream.ReadVariable();
	const int secondVariable = stream.ReadVariable();
	const auto requireDeleted = [&](const CConstituent& node, bool hasLostLink) {
		if (!hasLostLink)
			state.Fail({.Code = TRuleFailure::NoLinkToDelete, .Constituent = &node});
	};

	if (secondVariable == NoRuleVariable) {
		for (const CConstituent* const first : resolve(firstVariable))
			requireDeleted(*first, deleteLinks(kind, first, nullptr));
	} else if (firstVariable == NoRuleVariable) {
		for (const CConstituent* const second : resolve(secondVariable))
			requireDeleted(*second, deleteLinks(kind, nullptr, second));
	} else {
		forEachBound(firstVariable, resolve(firstVariable), [&](const CConstituent& first) {
			const CVariableValues seconds = resolve(secondVariable);
			bool hasLostLink = false;
			for (const CConstituent* const second : seconds)
				hasLostLink |= deleteLinks(kind, &first, second);
			requireDeleted(first, hasLostLink || seconds.empty());
		});
	}
}

bool CActionExecutor::deleteLinks(TRuleItemKind kind, const CConstituent* first, const CConstituent* second)
{
	if (kind == TRuleItemKind::DeleteConjunctionLink) {
		return 0 != std::erase_if(structure.ConjunctionLinks, [&](const CConjunctionLink& link) {
				   return isWantedLinkEnd(link.Head, first) && isWantedLinkEnd(link.Conjunct, second);
			   });
	}
	if (kind == TRuleItemKind::DeleteCommonChildLink) {
		return 0 != std::erase_if(structure.CommonChildLinks, [&](const CLink& link) {
				   return isWantedLinkEnd(link.Controller, first) && isWantedLinkEnd(link.Proform, second);
			   });
	}
	return deleteNonTreeLinks(kind == TRuleItemKind::DeleteNontreeLink ? TLinkClasses::Same : TLinkClasses::Different,
	                          first, second);
}

bool CActionExecutor::deleteNonTreeLinks(TLinkClasses classes, const CConstituent* controller,
                                         const CConstituent* proform)
{
	const CLinks& links = structure.NonTreeLinks;
	const std::size_t countBefore = links.size();
	// A group may take several links along.
	for (std::size_t end = links.size(); end > 0; end = std::min(end - 1, links.size())) {
		const CLink& link = links[end - 1];
		if (link.IsClassReplicating == (classes == TLinkClasses::Same) &&
		    isWantedLinkEnd(link.Controller, controller) && isWantedLinkEnd(link.Proform, proform))
			deleteNonTreeLinkWithGroup(static_cast<int>(end - 1));
	}
	return links.size() != countBefore;
}

void CActionExecutor::deleteNonTreeLinkWithGroup(int index)
{
	CLinks& links = structure.NonTreeLinks;
	const auto remove = [&](int position) {
		state.RemovedNonTreeLinks.push_back(links[position]);
		links.erase(links.begin() + position);
	};
	const auto group = std::ranges::find_if(state.NonTreeLinkGroups, [&](const CLinks& members) {
		return findLinkWithEndsOf(members, links[index]) < std::ssize(members);
	});
	if (group == state.NonTreeLinkGroups.end())
		return remove(index);

	CSortedSet<int> positions;
	for (const CLink& member : *group) {
		if (const int position = findLinkWithEndsOf(links, member); position < std::ssize(links))
			positions.insert(position);
	}
	std::ranges::for_each(std::views::reverse(positions), remove);
}
