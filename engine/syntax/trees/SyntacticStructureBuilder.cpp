/*
 * Prepares a tree and a chosen set of links for building structures, and frees what the building
 * leaves behind. The links are first indexed by their ends, and these indexes decide which
 * ellipsis hypotheses matter and whether the set fits the tree. Grammar values then travel along
 * the links from proforms to controllers, and a conflict rejects the set except in an emergency.
 * The indexes hold pointers to the links, so the links must outlive their use here.
 */
#include "syntax/trees/SyntacticStructureBuilder.h"

#include "context/EngineContext.h"
#include "dictionary/rules/CommonChild.h"
#include "syntax/trees/SyntacticStructure.h"

CSyntacticStructureBuilder::CSyntacticStructureBuilder(CPreciseConstituent& root,
                                                       const CRequiredFillingMap& requiredFillers,
                                                       std::span<const CElliptedConstituentHypothesis> ellipsisRecords,
                                                       const CNonTreeLinkSetResult& linkSet)
	: Root(root),
	  RequiredFillers(requiredFillers),
	  LinkSet(linkSet),
	  ConjunctionParentId(GetCurrentIntOption(u"PreciseAnalysis", u"ConjunctionParentID", -1))
{
	// The order matters: the two steps that follow read LinkEnds, which is filled here.
	IndexLinks();
	FilterEllipsisRecords(ellipsisRecords);
	Verify(CheckLinkEnds(), "a link has an end outside its tree");
}

void CSyntacticStructureBuilder::IndexLinks()
{
	// Links whose controller kind is Constituent are left out of the index by proform, but may
	// still be listed under the parent to which they attach the proform.
	const auto indexByProform = [this](const auto& link, auto& byProform) {
		if (link.Model->GetControllerKind() != CNonTreeLinkModel::TControllerKind::Constituent)
			byProform.Add(link.Proform, &link);
		if (link.AttachesProform())
			SubstitutionLinksByProformParent.Add(link.ProformParent, &link);
	};
	// An improper link is not indexed by proform or parent, yet its ends, common child and
	// controlled identity still count.
	for (const CPreciseNonTreeLink* const link : LinkSet.Links) {
		if (!link->IsImproperLink)
			indexByProform(*link, LinksByProform);
		LinkEnds.insert({link->Proform, link->ProformParent, link->Controller, link->ControllerParent});
		if (link->SharesCommonChild())
			indexCommonChildLink(*link);
		if (const auto* const control = link->Model->As<CSlotControlModel>())
			ControlledIdentities.insert(control->RuleSlotFillerIdentity);
	}
	for (const CPreciseExternalNonTreeLink* const link : LinkSet.ExternalLinks) {
		indexByProform(*link, ExternalLinksByProform);
		// The controller of an external link lies outside this tree, so only the near ends are
		// recorded for the check.
		LinkEnds.insert({link->Proform, link->ProformParent});
	}
	// CheckLinkEnds dereferences each end, so null must not stay in the set.
	LinkEnds.erase(nullptr); // the parent of the root
}

void CSyntacticStructureBuilder::indexCommonChildLink(const CPreciseNonTreeLink& link)
{
	CommonChildLinksByController.Add(link.Controller, &link);
	Verify(link.ControllerParent != nullptr, "a common child has no parent");
	if (!link.Controller->IsOvert())
		return;

	const CArray<CPreciseChildSlot>& slots = link.ControllerParent->Children;
	const auto own =
		std::ranges::find(slots, link.Controller, [](const CPreciseChildSlot& slot) { return &slot.Child(); });
	Verify(own != slots.end(), "a common child is no child of its parent");
	// Collects the siblings that directly follow the common child in the same slot and conjunction
	// group, and stops at the first that differs. For children A, B, C, D with B as the common
	// child, where C matches and D does not, only C is taken.
	for (const CPreciseChildSlot& next : std::ranges::subrange(own + 1, slots.end())) {
		if (next.SurfaceSlot != link.ControllerSlot || next.ConjunctionGroup != own->ConjunctionGroup)
			break;
		CommonChildFollowers.insert(&next.Child());
	}
}

void CSyntacticStructureBuilder::FilterEllipsisRecords(std::span<const CElliptedConstituentHypothesis> records)
{
	for (const CElliptedConstituentHypothesis& record : records) {
		// Compares the item of the hypothesis with the one that an ellipsis link names for the
		// same constituent. Links of other models raise no objection.
		const auto namesOtherItem = [&](const CPreciseNonTreeLink* link) {
			const auto* const ellipsis = link->Model->As<CEllipsisControlModel>();
			return ellipsis != nullptr && link->Proform == record.Constituent && &ellipsis->ProformItem != record.Item;
		};
		// A hypothesis about a silent constituent matters only if some link has an end there.
		const bool isInStructure = record.Constituent->IsOvert() || LinkEnds.contains(record.Constituent);
		if (isInStructure && std::ranges::none_of(LinkSet.Links, namesOtherItem))
			EllipsisRecords.push_back(record);
	}
}

bool CSyntacticStructureBuilder::CheckLinkEnds() const
{
	if (LinkEnds.empty())
		return true;
	CPreciseConstituentSet tree;
	CollectHeadTree(Root, tree);
	// Required fillers and attached proforms are not yet part of the head tree, but links may end
	// at them because they will be put in place.
	for (const auto& [parent, filler] : RequiredFillers)
		tree.Add(*filler.Constituent);
	for (const CPreciseNonTreeLink* const link : LinkSet.Links) {
		if (!link->IsImproperLink && link->AttachesProform())
			tree.Add(*link->Proform);
	}
	return std::ranges::all_of(LinkEnds, [&](const CPreciseConstituent* end) { return tree.Contains(*end); });
}

// --- Grammar values

// Values only get narrower, so this ends also where links form a cycle.
bool CSyntacticStructureBuilder::PropagateLinkGrammarValues()
{
	// Remembers the value each link last saw at its proform, so a link is tried again only when
	// that has changed. If the proform of link 1 is the controller of link 2, narrowing it in link
	// 2 brings a second round, in which link 1 passes the narrower value on.
	CArray<CGrammarValueSet> seenAtProform(LinkSet.Links.size());
	for (bool isChanged = true; std::exchange(isChanged, false);) {
		for (std::size_t i = 0; i < LinkSet.Links.size(); ++i) {
			const CPreciseNonTreeLink& link = *LinkSet.Links[i];
			const CGrammarValueSet& proform = GetRefinedGrammarValue(*link.Proform);
			if (proform == seenAtProform[i])
				continue;
			seenAtProform[i] = proform;

			// This is a copy, because a failed attempt may leave it half narrowed. In an emergency
			// it is then dropped, and the controller keeps its former value.
			CGrammarValueSet controller = GetRefinedGrammarValue(*link.Controller);
			if (!narrowControllerByProform(link, proform, controller)) {
				if (!IsEmergency)
					return false;
			} else if (controller != GetRefinedGrammarValue(*link.Controller)) {
				RefinedGrammarValues[link.Controller->OriginalConstituent] = std::move(controller);
				isChanged = true;
			}
		}
	}
	return true;
}

bool CSyntacticStructureBuilder::narrowControllerByProform(const CPreciseNonTreeLink& link,
                                                           const CGrammarValueSet& proform,
                                                           CGrammarValueSet& controller) const
{
	if (!link.Model->RestrictControllerGrammarValue(proform, controller))
		return false;
	if (!link.Model->ControllerAndProformHaveTheSameGrammarValue())
		return true;

	// It is one word in two places, so it must fit the slot of the proform too.
	const CGrammarValueSet inOwnPlace = controller;
	// The categories that depend on the place are borrowed from the proform for the check of its
	// slot, and the controller's own are put back afterwards. What the slot narrowed in the other
	// categories stays.
	CopyCategoriesOfPlace(controller, proform);
	CGrammarValueSet parent = link.ProformParent->GrammarValue; // which other trees share
	if (!link.ProformSlot->RestrictFillerAndParentGrammarValues(controller, parent))
		return false;
	CopyCategoriesOfPlace(controller, inOwnPlace);
	return true;
}

// --- Memory

CPreciseModel& CSyntacticStructureBuilder::copyModel(const CPreciseModel& model)
{
	// The list holds pointers, so the reference stays good when the list grows.
	return *NodesOfTree->Models.emplace_back(new CPreciseModel(model));
}

void CSyntacticStructureBuilder::deleteLinksOf(CSyntacticStructure& structure)
{
	for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks)
		delete link;
	for (const CPreciseExternalNonTreeLink* const link : structure.ExternalNonTreeLinks)
		delete link;
	// The lists are emptied so that no pointer to a deleted link remains in the structure.
	structure.NonTreeLinks.clear();
	structure.ExternalNonTreeLinks.clear();
}

// Accepted structures have trees of their own, but share the models.
void CSyntacticStructureBuilder::Clear()
{
	SubstitutedModels.clear();
	// The links and the tree are reached through the structure, so it is deleted last.
	for (CSyntacticStructure* const structure : RejectedStructures) {
		deleteLinksOf(*structure);
		structure->Root->DeleteSubtree();
		delete structure;
	}
	RejectedStructures.clear();

	// A mark set by an earlier call stays, even if nothing has been accepted since. It has to be
	// set before the nodes are cleared, as accepted structures still refer to the models.
	NodesOfTree->AreModelsInUse |= !AcceptedStructures.empty();
	OwnNodes.Clear();
}
