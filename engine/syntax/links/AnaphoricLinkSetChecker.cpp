/*
 * Tests each link of a set, inner and external, against the analysis restrictions of its rule, and
 * stops at the first that fails. For a restriction it finds the nodes that the proform must not
 * refer to, then gathers the other proforms that share its controller, directly or through further
 * links, and looks for a connection from one of them to such a node. The movement links of the set
 * serve all these searches.
 */
#include "syntax/links/AnaphoricLinkSetChecker.h"

#include "dictionary/rules/ReferentialControlRule.h"
#include "syntax/links/ReferentialControlChecker.h"

bool CAnaphoricLinkSetChecker::Check()
{
	const auto passes = [this](const CBaseNonTreeLink* link) { return checkLink(*link); };
	return std::ranges::all_of(linkSet.Links, passes) && std::ranges::all_of(linkSet.ExternalLinks, passes);
}

bool CAnaphoricLinkSetChecker::checkLink(const CBaseNonTreeLink& link)
{
	// A link whose model isn't of this kind has no restrictions to break and passes.
	const auto* const model = link.Model->As<CAnaphoricModel>();
	return model == nullptr ||
	       std::ranges::all_of(model->RuleVariant.GetAnalysisRestrictions(),
	                           [&](const auto& restriction) { return CheckRestriction(link, restriction); });
}

// Those of this set, improper ones too.
const CMovementLinkMap& CAnaphoricLinkSetChecker::GetMovementLinks()
{
	// Built for the first restriction and then kept, so the links of the set must not change
	// between checks.
	if (!movementLinksByController) {
		CMovementLinkMap movements;
		for (CPreciseNonTreeLink* const link : linkSet.Links) {
			if (link->Model->IsMovementLike())
				movements.Add(link->Controller, link);
		}
		movementLinksByController.emplace(std::move(movements));
	}
	return *movementLinksByController;
}

bool CAnaphoricLinkSetChecker::CheckRestriction(const CBaseNonTreeLink& link,
                                                const CReferentialControlCondition& restriction)
{
	const CReferentialPathSearch paths(checker.Places, GetMovementLinks(), CReferentialPathSearch::ForRestrictions);
	const CMeetingCandidates nodes = paths.FindControllerCandidates(*link.Proform, restriction);
	// Where the restriction reaches no node, it forbids nothing.
	if (nodes.empty())
		return true;

	const CControlPath* const path = restriction.GetControllerPath();
	const CLinkedProforms linked = findLinkedProforms(link);
	for (const CPreciseConstituent* const proform : linked.Found) {
		// A single connection settles the matter, so no more than the first is asked for.
		if (!paths.FindControllerConnections(*proform, path, nodes, CReferentialPathSearch::TWanted::First).empty())
			return false;
	}
	const CPreciseExternalNonTreeLink* const external = link.AsExternal();
	return external == nullptr || std::ranges::find(nodes, &checker.Tree, &CMeetingCandidate::Node) == nodes.end() ||
	       CheckExternalControllerPath(*external->Controller, path);
}

auto CAnaphoricLinkSetChecker::findLinkedProforms(const CBaseNonTreeLink& link) const -> CLinkedProforms
{
	CLinkedProforms linked = {*link.Proform};
	// If A controls B and C, and C controls D, the link from A to B yields C and D. The search
	// runs only downwards from the controller.
	if (const CPreciseNonTreeLink* const internal = link.AsPrecise()) {
		CollectLinkedProforms(*internal->Controller, linked);
		return linked;
	}
	for (const CPreciseExternalNonTreeLink* const other : linkSet.ExternalLinks) {
		if (other->Controller == link.AsExternal()->Controller)
			AddLinkedProform(*other, linked);
	}
	return linked;
}

void CAnaphoricLinkSetChecker::CollectLinkedProforms(const CPreciseConstituent& controller,
                                                     CLinkedProforms& linked) const
{
	for (const CPreciseNonTreeLink* const link : linkSet.Links) {
		// Improper links aren't followed here, though the movement map holds them.
		if (link->Controller == &controller && !link->IsImproperLink)
			AddLinkedProform(*link, linked);
	}
}

// No proform is followed twice, so links that go in a circle do no harm.
void CAnaphoricLinkSetChecker::AddLinkedProform(const CBaseNonTreeLink& link, CLinkedProforms& linked) const
{
	const CPreciseConstituent& proform = *link.Proform;
	// A proform refused here is not followed further either, so what is reached only through it
	// stays out.
	if (&proform == &linked.Origin || !link.Model->IsClassReplicating() ||
	    std::ranges::find(linked.Found, &proform) != linked.Found.end() ||
	    checker.AreInSamePosition(linked.Origin, proform))
		return;
	// It must be entered before the descent, or a circle of links would recurse without end.
	linked.Found.push_back(&proform);
	CollectLinkedProforms(proform, linked);
}
