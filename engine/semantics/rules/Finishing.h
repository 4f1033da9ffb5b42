#pragma once

// What several steps need that finish a production.

#include "semantics/rules/RuleInterpreterState.h"
#include "semantics/structure/LinkEditing.h"

namespace Finishing {

using namespace LinkEditing;

using TLinkEnd = CConstituent* CLink::*;

// The first that has these ends; may be missing.
template <class TLinks>
auto* FindLinkBetween(TLinks& links, const CConstituent* proform, const CConstituent* controller)
{
	const auto found = std::ranges::find_if(
		links, [&](const CLink& link) { return link.Proform == proform && link.Controller == controller; });
	return found != links.end() ? &*found : nullptr;
}

inline bool IsAddedByActions(const CRuleInterpreterState& state, const CLink& link)
{
	return FindLinkBetween(state.AddedNonTreeLinks, link.Proform, link.Controller) != nullptr;
}

// May be missing.
inline const CPendingAttachment* FindReplacements(const CRuleInterpreterState& state, const CConstituent* node)
{
	return FindLink(state.PendingAttachments, &CPendingAttachment::Node, node);
}

// Behind a link, one for each of the nodes at this end. Further controllers are improper.
void InsertLinkCopies(CLinks& links, int index, TLinkEnd end, CNodeSpan nodes);

// Whether each node lies in another conjunct of one coordination. They are put in its order then, and else stay.
bool OrderByConjuncts(const CSemanticStructure& structure, CNodes& nodes);

} // namespace Finishing
