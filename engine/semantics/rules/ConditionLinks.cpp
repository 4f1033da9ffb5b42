// Conditions on the node at the other end of a link. They find no new nodes for a variable: where they name one, that
// end must be among its nodes already.

#include "semantics/rules/ConditionEvaluator.h"

#include "semantics/structure/LinkEditing.h"

namespace {

using CVisitedLinkEnds = CShortArray<const CConstituent*, 8>;

bool isVisitedEnd(const CVisitedLinkEnds& visited, const CConstituent* node)
{
	return std::ranges::find(visited, node) != visited.end();
}

// The node, and those that it stands for as a common child.
CVisitedLinkEnds CommonChildChain(const CSemanticStructure& structure, const CConstituent& node)
{
	CVisitedLinkEnds chain;
	for (const CConstituent* next = &node; next != nullptr && !isVisitedEnd(chain, next);) {
		chain.push_back(next);
		const auto* link = LinkEditing::FindLink(structure.CommonChildLinks, &LinkEditing::CLink::Proform, next);
		next = link != nullptr ? link->Controller : nullptr;
	}
	return chain;
}

bool isOfWantedConjunctionType(const CSemanticStructureConjunctionLink& link, std::int32_t type)
{
	return type == CSemanticStructureConjunctionLink::NullConjunctionType || link.Type == type;
}

// The conjunct with the "either", if the node has an "or" of this type.
CConstituent* findDoubleConjunctionHead(const CSemanticStructure& structure, const CConstituent& node,
                                        std::int32_t type)
{
	const auto* own =
		LinkEditing::FindLink(structure.ConjunctionLinks, &CSemanticStructureConjunctionLink::Conjunct, &node);
	return own != nullptr && isOfWantedConjunctionType(*own, type) ? structure.FindLeftBracketHead(node) : nullptr;
}

} // namespace

// Tries the nested item of one condition on the ends of links.
class CConditionEvaluator::CLinkFollower {
public:
	// The cursor is at that item.
	CLinkFollower(CConditionEvaluator& evaluator, int variable)
		: evaluator(evaluator), variable(variable), item(evaluator.stream.Cursor())
	{
		// Now or never: while an alternative has bound the variable, it has no other node.
		if (variable != NoRuleVariable)
			allowedEnds = evaluator.production.GetVariableValues(variable);
	}

	// Whether the item held for any end so far.
	bool IsFound() const { return isFound; }

	void Try(CConstituent& end)
	{
		evaluator.production.OpenAlternative();
		const bool isAllowed = variable == NoRuleVariable || std::ranges::count(allowedEnds, &end) != 0;
		isFound |= isAllowed ? evaluator.tryCandidate(variable, item, end) : evaluator.record(false);
	}

	// The far ends come first. No node is left twice, so a circle ends.
	template <class TLink, class TAccepts>
	void Follow(const CArray<TLink>& links, const CConstituent& node, CConstituent* TLink::*from,
	            CConstituent* TLink::*to, TReach reach, TAccepts accepts)
	{
		visited.push_back(&node);
		for (const TLink& link : links) {
			if (link.*from != &node || !accepts(link))
				continue;
			if (reach == TReach::Iterative && !isVisitedEnd(visited, link.*to))
				Follow(links, *(link.*to), from, to, reach, accepts);
			Try(*(link.*to));
		}
	}

private:
	CConditionEvaluator& evaluator;
	const int variable;
	const TPosition item;
	CVariableValues allowedEnds;
	CVisitedLinkEnds visited;
	bool isFound = false;
};

bool CConditionEvaluator::checkNonTreeLinks(const CConstituent& node, TDirection direction, TLinkFamily family)
{
	CVisitedLinkEnds proforms;
	if (direction == TDirection::Back) {
		stream.ReadWord(); // says nothing
		proforms = CommonChildChain(state.Structure, node);
	}
	CLinkFollower follower(*this, stream.ReadVariable());
	const auto follow = [&](const auto& link) {
		if ((link.Type == TNonTreeLinkType::AnaphoricEntity) != (family == TLinkFamily::AnaphoricEntity))
			return;
		// A controller in an earlier sentence is looked at like any other node.
		if (direction == TDirection::Back && isVisitedEnd(proforms, link.Proform))
			follower.Try(const_cast<CConstituent&>(*link.Controller));
		else if (direction == TDirection::Forth && link.Controller == &node)
			follower.Try(*link.Proform);
	};

	const bool isClassReplicating = family != TLinkFamily::DifferentClasses;
	for (const CSemanticStructureNonTreeLink& link : state.Structure.NonTreeLinks) {
		if (link.IsClassReplicating == isClassReplicating)
			follow(link);
	}
	if (isClassReplicating && !follower.IsFound())
		std::ranges::for_each(state.Structure.ExternalNonTreeLinks, follow);
	return follower.IsFound();
}

bool CConditionEvaluator::checkCommonChildLinks(const CConstituent& node, TDirection direction, TReach reach)
{
	using CLink = CSemanticStructureNonTreeLink;
	auto from = &CLink::Controller, to = &CLink::Proform;
	if (direction == TDirection::Back) {
		stream.ReadWord(); // says nothing
		std::swap(from, to);
	}
	CLinkFollower follower(*this, stream.ReadVariable());
	follower.Follow(state.Structure.CommonChildLinks, node, from, to, reach, [](const CLink&) { return true; });
	return follower.IsFound();
}

bool CConditionEvaluator::checkConjunctionLinks(const CConstituent& node, TDirection direction, TReach reach)
{
	using CLink = CSemanticStructureConjunctionLink;
	auto from = &CLink::Head, to = &CLink::Conjunct;
	if (direction == TDirection::Back)
		std::swap(from, to);
	const int variable = stream.ReadVariable();
	const std::int32_t type = stream.ReadWord();
	CLinkFollower follower(*this, variable);
	follower.Follow(state.Structure.ConjunctionLinks, node, from, to, reach,
	                [&](const CLink& link) { return isOfWantedConjunctionType(link, type); });
	return follower.IsFound();
}

bool CConditionEvaluator::checkDoubleConjunctionHead(const CConstituent& node)
{
	const int variable = stream.ReadVariable();
	CConstituent* const head = findDoubleConjunctionHead(state.Structure, node, stream.ReadWord());
	if (head == nullptr || variable == NoRuleVariable)
		return head != nullptr;
	if (std::ranges::count(production.GetVariableValues(variable), head) == 0)
		return false;
	production.BindVariable(variable, *head);
	return true;
}

bool CConditionEvaluator::checkDoubleConjunctionConjunct(const CConstituent& node)
{
	const int variable = stream.ReadVariable();
	const std::int32_t type = stream.ReadWord();
	const CSemanticStructure& structure = state.Structure;
	if (variable == NoRuleVariable) {
		CSemanticStructure::CConjunctionLinks chain;
		structure.GetConjunctionLinkChain(node, chain);
		return std::ranges::any_of(chain, [&](const CSemanticStructureConjunctionLink& link) {
			return isOfWantedConjunctionType(link, type) && structure.FindLeftBracketHead(*link.Conjunct) == &node;
		});
	}
	bool isFound = false;
	for (CConstituent* const conjunct : production.GetVariableValues(variable)) {
		if (findDoubleConjunctionHead(structure, *conjunct, type) == &node) {
			production.BindVariable(variable, *conjunct);
			isFound = record(true);
		}
	}
	return isFound;
}
