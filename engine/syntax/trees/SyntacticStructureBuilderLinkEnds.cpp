/*
 * Brings the two ends of each link into accord after a structure has its links, and checks links
 * against the markup of the text. RebuildLinkedModels follows proforms to their controllers to
 * learn which slots are filled, and filters forms by that. Class chains are treated as undirected
 * groups: one member is narrowed to all the others, and these are then narrowed to it. Changed
 * models are copies in the node store, put in place with ReplaceModel, so that other holders of
 * the old model see no change. The markup check only reads, and follows links from proform to
 * controller.
 */
#include "syntax/trees/SyntacticStructureBuilder.h"

#include "context/EngineContext.h"
#include "syntax/trees/SyntacticStructure.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

using CVisitedLinkEnds = CShortArray<const CPreciseConstituent*, 10>;
using CClassChainMembers = CShortArray<CPreciseConstituent*, 8>;

bool isAmongLinkEnds(const auto& ends, const CPreciseConstituent* end)
{
	return std::ranges::find(ends, end) != ends.end();
}

// Which slots count as filled at the proforms of a structure.
class CSlotsFilledThroughLinks {
public:
	// A proform has one entry in the map, so a later link with the flag replaces the controller of
	// an earlier one. An attached proform whose link lacks the flag goes to the unknown ones
	// instead.
	explicit CSlotsFilledThroughLinks(const CPreciseNonTreeLinks& links)
	{
		for (const CPreciseNonTreeLink* const link : links) {
			if (link->Model->HasRuleFlagB())
				controllers[link->Proform] = link->Controller;
			else if (link->AttachesProform())
				unknown.push_back(link->Proform);
		}
	}

	// Its own, those of its controller, and so on. False when that leads to a proform of which nobody knows them.
	bool Collect(const CPreciseConstituent& start, CArray<std::uint16_t>& slots) const
	{
		slots.clear();
		CVisitedLinkEnds visited;
		// If a proform with slot 3 leads to a controller with slots 3 and 5, the result is 3 and
		// 5. The visited list ends the walk when links form a circle. After false the list may be
		// partly filled and must not be used.
		for (const CPreciseConstituent* end = &start; end != nullptr && !isAmongLinkEnds(visited, end);
		     end = findController(*end)) {
			if (isAmongLinkEnds(unknown, end))
				return false;
			visited.push_back(end);
			for (const CPreciseChildSlot& slot : end->Children)
				AddOnce(slots, slot.GetSlotNumber());
		}
		return true;
	}

private:
	CPreciseConstituentMap<const CPreciseConstituent*> controllers;
	CVisitedLinkEnds unknown;

	const CPreciseConstituent* findController(const CPreciseConstituent& proform) const
	{
		const auto* const found = controllers.Find(&proform);
		return found != nullptr ? *found : nullptr;
	}
};

// Improper links stay out of the chains; CheckChainedStructure fits their controllers separately.
bool isLinkOfClassChain(const CPreciseNonTreeLink& link)
{
	return !link.IsImproperLink && link.Model->IsClassReplicating();
}

// Keeps the classes of a model that the partner has too. False when none is left.
bool FilterClassesByPartner(const CGenericModel& model, CDynamicBitSet& classes, const CPreciseConstituent& partner)
{
	for (const int index : classes) {
		// Indices are valid within one generic model only, so the partner, which may have another,
		// is asked by class number.
		if (!partner.PreciseModel->HasLexicalClassInSet(partner.LexicalClasses, model.GetClass(index).GetNumber()))
			classes.Remove(index);
	}
	return !classes.IsEmpty();
}

// The same for all members that can be reached from one, and are not yet in the list; appends them.
bool HarmoniseClassChainFrom(const CGenericModel& model, CDynamicBitSet& classes, const CSyntacticStructure& structure,
                             const CPreciseConstituent& member, CClassChainMembers& processed)
{
	// Links are followed in both directions, depth first, and the indices in the set always refer
	// to the model of the start. If A has classes 1, 2 and 3, B has 1 and 2, and C has 2 and 3, a
	// walk from A through B to C leaves 2.
	for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks) {
		if (!isLinkOfClassChain(*link) || (link->Proform != &member && link->Controller != &member))
			continue;
		CPreciseConstituent* const partner = link->Proform == &member ? link->Controller : link->Proform;
		if (isAmongLinkEnds(processed, partner))
			continue;
		// The partner is listed before the recursion, or the walk would come straight back over
		// the same link.
		processed.push_back(partner);
		if (!FilterClassesByPartner(model, classes, *partner) ||
		    !HarmoniseClassChainFrom(model, classes, structure, *partner, processed))
			return false;
	}
	return true;
}

// Whether links of one kind lead from a proform to a word with this label.
bool FindMarkupReferent(const CTextMarkupChecker& markup, const CPreciseConstituent& proform, std::u16string_view label,
                        CTextMarkupChecker::TReferents kind, const CSyntacticStructure& structure)
{
	CVisitedLinkEnds reached;
	reached.push_back(&proform);
	// The list grows while it is read, hence the index. Each end is listed once, so circles of
	// links come to an end too.
	for (int i = 0; i < reached.size(); ++i) {
		const CPreciseConstituent* const end = reached[i];
		// The proform's own label does not count, and a controller without text is merely a step
		// on the way to the next one.
		if (end != &proform && end->IsOvert() && markup.GetMarkupId(*end) == label)
			return true;
		const auto leadsOn = [&](const CBaseNonTreeLink& link) {
			return link.Proform == end &&
			       link.Model->IsClassReplicating() == (kind == CTextMarkupChecker::TReferents::Coreferential);
		};
		for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks) {
			if (leadsOn(*link) && !isAmongLinkEnds(reached, link->Controller))
				reached.push_back(link->Controller);
		}
		// An external controller is compared at once and not followed further, since the search
		// continues only through links inside the structure.
		for (const CPreciseExternalNonTreeLink* const link : structure.ExternalNonTreeLinks) {
			if (leadsOn(*link) && markup.GetExternalMarkupId(*link->Controller) == label)
				return true;
		}
	}
	return false;
}

bool CheckControllerMarkup(const CTextMarkupChecker& markup, const CPreciseConstituent& proform,
                           CTextMarkupChecker::TReferents kind, const CSyntacticStructure& structure)
{
	// A proform for which the markup names no referents passes.
	return std::ranges::all_of(markup.GetRequiredReferents(proform, kind), [&](std::u16string_view label) {
		return FindMarkupReferent(markup, proform, label, kind, structure);
	});
}

} // namespace

bool CSyntacticStructureBuilder::RebuildLinkedModels(CSyntacticStructure& structure)
{
	// In an emergency nobody has held the forms against the filled slots so far.
	CPreciseConstituentSet candidates;
	if (IsEmergency)
		CollectHeadTree(*structure.Root, candidates);
	for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks) {
		// The set takes a proform once, even if several links lead from it.
		if (link->Model->HasRuleFlagB())
			candidates.Add(*link->Proform);
	}

	// Slots are read from the children and not from the models, so the models replaced in the loop
	// below don't make this out of date.
	const CSlotsFilledThroughLinks filledSlots(structure.NonTreeLinks);
	CSlotNumberList slots;
	for (CPreciseConstituent* const constituent : candidates) {
		// Where the filled slots can't be known, the model is left alone, as a form could be
		// dropped wrongly.
		if (!filledSlots.Collect(*constituent, slots))
			continue;
		CPreciseModel& model = copyModel(*constituent->PreciseModel);
		if (!model.FilterSlotFormsByCondition(slots)) {
			if (!IsEmergency)
				return false;
			// The failed filter may have changed the copy, so it starts again from the old model,
			// and the forms are now ranked by the slots instead of being dropped.
			model = *constituent->PreciseModel;
			model.PreferFormsCoveredBySlots(slots);
		}
		constituent->ReplaceModel(model);
	}
	return true;
}

bool CSyntacticStructureBuilder::harmoniseClassChains(const CSyntacticStructure& structure)
{
	CClassChainMembers processed;
	return std::ranges::all_of(structure.NonTreeLinks, [&](const CPreciseNonTreeLink* link) {
		// A walk gathers the whole chain in both directions, so a link whose proform is already
		// listed has been dealt with.
		return !isLinkOfClassChain(*link) || isAmongLinkEnds(processed, link->Proform) ||
		       HarmoniseClassChain(structure, *link->Proform, processed);
	});
}

// The start is narrowed to all the others, and then these to the start.
bool CSyntacticStructureBuilder::HarmoniseClassChain(const CSyntacticStructure& structure, CPreciseConstituent& start,
                                                     CClassChainMembers& processed)
{
	processed.push_back(&start);
	// The list is shared by all chains of the structure; the members of this one begin here.
	const int firstOther = processed.size();
	CDynamicBitSet classes = start.LexicalClasses;
	// The start must have its final classes before the loop below, which compares the others with
	// it alone. In the example of 1, 2, 3 above, B and C are then cut to 2 as well.
	if (!HarmoniseClassChainFrom(start.GetGenericModel(), classes, structure, start, processed) ||
	    !ApplyClassSet(start, classes))
		return false;

	for (int i = firstOther; i < processed.size(); ++i) {
		CPreciseConstituent& member = *processed[i];
		classes = member.LexicalClasses;
		if (!FilterClassesByPartner(member.GetGenericModel(), classes, start) || !ApplyClassSet(member, classes))
			return false;
	}
	return true;
}

bool CSyntacticStructureBuilder::ApplyClassSet(CPreciseConstituent& constituent, const CDynamicBitSet& classes)
{
	if (classes == constituent.LexicalClasses)
		return true;
	// The work is done on a local copy, so a failure leaves the constituent as it was and adds
	// nothing to the store. The intersection keeps the new model within the value that the
	// constituent has already been narrowed to.
	CPreciseModel model = *constituent.PreciseModel;
	if (!model.RestrictLexicalClasses(classes) || !model.IntersectGrammarValue(constituent.GrammarValue))
		return false;
	constituent.ReplaceModel(copyModel(model));
	return true;
}

bool CheckControllerMarkupRecursively(const CTextMarkupChecker& markup, const CPreciseConstituent& constituent,
                                      const CSyntacticStructure& structure)
{
	using enum CTextMarkupChecker::TReferents;
	return CheckControllerMarkup(markup, constituent, Coreferential, structure) &&
	       CheckControllerMarkup(markup, constituent, Syntactic, structure) &&
	       std::ranges::all_of(constituent.Children, [&](const CPreciseChildSlot& slot) {
			   return CheckControllerMarkupRecursively(markup, slot.Child(), structure);
		   });
}
