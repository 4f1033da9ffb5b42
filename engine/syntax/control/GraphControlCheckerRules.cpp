// The control rules of a filled slot: each variant looks for its controllers, and then for their proforms.

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/control/GraphControlCheckerSearches.h"

namespace {

// A proform may fill a slot that has rules in turn, and so on; but not for ever.
bool isGoverningChainTooLong(const CBaseNonTreeLink* link)
{
	// Links that share a common child add nothing, and the walk stops once the count passes the
	// limit. A chain with five counted links still gives false, a sixth gives true, and a null
	// link gives false at once.
	constexpr int MaxControlLinkCount = 5;
	int count = 0;
	for (; link != nullptr && count <= MaxControlLinkCount; link = link->BaseLink)
		count += link->SharesCommonChild() ? 0 : 1;
	return count > MaxControlLinkCount;
}

// An empty span gives true, because nothing in it contradicts the requirement.
bool isControlRequiredForAll(const CGraphControlHypothesis& hypothesis, std::span<CPreciseConstituent* const> fillers)
{
	return std::ranges::all_of(fillers, [&](const CPreciseConstituent* filler) {
		return hypothesis.RuleVariant->IsControlRequired(hypothesis.SlotOwner->GrammarValue, filler->GrammarValue);
	});
}

} // namespace

bool CGraphControlChecker::CheckSlotControlRules(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
                                                 int childSlot, CPreciseConstituent* filler,
                                                 CGraphNonTreeLink* governingLink)
{
	// Exactly one of the two must be given: either a child slot and a null filler, or NoSlot and a
	// filler.
	Verify((childSlot == CPreciseConstituent::NoSlot) == (filler != nullptr),
	       "a controlled position is either a child slot or a supplied filler");
	if (isGoverningChainTooLong(governingLink))
		return false;
	const CSurfaceSlot& surfaceSlot = slot.GetSlot();
	Verify(!HasVariants(surfaceSlot.GetControlRule()) || surfaceSlot.GetType() != TSurfaceSlotType::Grammar,
	       "a grammatical slot has a rule of control");

	const auto apply = [&](const CSlotControlRule* rule) {
		if (!HasVariants(rule))
			return true;
		// The |= has no short circuit, so each variant is applied and can add its links even after
		// an earlier one has succeeded.
		bool isLinked = false;
		for (const CSlotControlRuleVariant* const variant : *rule)
			isLinked |= ApplySlotControlRuleVariant(owner, slot, *variant, childSlot, filler, governingLink);
		// A rule that isn't required passes even when no variant has linked anything.
		return isLinked || !rule->IsRequired();
	};
	return apply(surfaceSlot.GetControlRule()) && apply(surfaceSlot.GetControlForEllipsisRule());
}

bool CGraphControlChecker::ApplySlotControlRuleVariant(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
                                                       const CSlotControlRuleVariant& variant, int childSlot,
                                                       CPreciseConstituent* filler, CGraphNonTreeLink* governingLink)
{
	// This is tested before the model is made, so a variant that doesn't suit the owner leaves
	// nothing behind.
	if (!CGrammarValueExpression::IsSatisfied(variant.GetOwnerExpression(), owner.GrammarValue))
		return false;
	CGraphNonTreeLink::CEnds fillers;
	if (filler != nullptr) {
		fillers.push_back(filler);
	} else {
		for (const CPreciseFillerLink& link : owner.Children[childSlot].Fillers())
			fillers.push_back(link.Child);
	}

	const CPreciseConstituent& best = filler != nullptr ? *filler : owner.GetChild(childSlot);
	// The model is stored before the search because the links need it. The list holds it by
	// unique_ptr, so the raw pointer in the hypothesis stays valid when further rules add models
	// and the list grows.
	createdModels.push_back(std::make_unique<CSlotControlModel>(
		CNonTreeLinkModel::TOrigin::Analysis, owner.OriginalConstituent, &slot, variant, best.OriginalConstituent));
	CGraphControlHypothesis hypothesis;
	hypothesis.Model = createdModels.back().get();
	hypothesis.GoverningLink = governingLink;
	hypothesis.RuleVariant = &variant;
	// The search begins at the owner by default. Only linkToPartners moves SearchStart elsewhere.
	hypothesis.SlotOwner = hypothesis.SearchStart = &owner;
	hypothesis.ChildIndex = childSlot;
	hypothesis.Filler = filler;

	// The size before the search is kept for the comparison below, which relies on links being
	// appended only.
	const std::size_t linkCount = createdLinks.size();
	const bool isLinked =
		variant.IsForEllipsis() ? linkToPartners(hypothesis, fillers) : linkControllers(hypothesis, slot, fillers);
	// Only a new link leads to further rules, so without one the model is unused and still the last.
	if (createdLinks.size() == linkCount)
		createdModels.pop_back();
	return isLinked;
}

bool CGraphControlChecker::linkControllers(CGraphControlHypothesis& hypothesis, const CSurfaceSlotInstance& slot,
                                           CFillers fillers)
{
	// The alternatives keep a reference to the hypothesis, and Next() changes it in place. So each
	// pass of the loops below builds a new CProformSearch, which starts with no explored states.
	CControllerAlternatives alternatives(*this, hypothesis, slot, fillers);
	bool isLinked = false;
	if (hypothesis.RuleVariant->IsFillerController()) {
		// The fillers are the same for all alternatives here, so the requirement is worked out
		// once, before the loop.
		hypothesis.IsRequired = isControlRequiredForAll(hypothesis, fillers);
		// The filler is on the controller's side, so the search starts at the owner and leaves out
		// this slot's filler. The fillers must not be empty, since the first is taken unchecked.
		while (alternatives.Next())
			isLinked |= CProformSearch(*this, hypothesis).SearchProformFromStart(fillers[0], &slot);
		return isLinked;
	}
	while (alternatives.Next()) {
		for (CPreciseConstituent* const& filler : fillers) {
			// Each filler is the start of its own search, so the requirement is asked for it
			// alone, through a span of one.
			hypothesis.IsRequired = isControlRequiredForAll(hypothesis, {&filler, 1});
			isLinked |= CProformSearch(*this, hypothesis).SearchProformFromFiller(*filler, slot);
		}
	}
	return isLinked;
}

// The filler belongs to an omitted word; its proform is looked for below the word that this one repeats.
bool CGraphControlChecker::linkToPartners(CGraphControlHypothesis& hypothesis, CFillers fillers)
{
	const CSlotControlRuleVariant& variant = *hypothesis.RuleVariant;
	Verify(variant.IsFillerController() && FindPathToController(variant) == nullptr,
	       "the controller of a rule for ellipsis is not the filler itself");
	// Only fillers whose value the variant accepts become controllers. They are then searched for
	// together, as one set of ends.
	for (CPreciseConstituent* const filler : fillers) {
		if (variant.TestControllerGrammarValue(filler->GrammarValue))
			hypothesis.Controllers.push_back(filler);
	}
	if (hypothesis.Controllers.empty())
		return false;
	hypothesis.IsRequired = isControlRequiredForAll(hypothesis, hypothesis.Controllers);
	hypothesis.Holders.push_back(hypothesis.SlotOwner);

	bool isLinked = false;
	// The partners may include the owner itself, which is skipped. Each other start gets its own
	// search with no child left out, since the slot with the filler belongs to the owner.
	for (CPreciseConstituent* const start : CollectEllipsisStarts(*hypothesis.SlotOwner)) {
		if (start == hypothesis.SlotOwner)
			continue;
		hypothesis.SearchStart = start;
		isLinked |= CProformSearch(*this, hypothesis).SearchProformFromStart(nullptr, nullptr);
	}
	return isLinked;
}

// Goes from the owner's possible ellipsis items to the partner of each, and from there to the
// constituents that the ellipsis checker has matched with that partner. An owner without such
// items gives an empty set, and linkToPartners then finds nothing.
CPreciseConstituentSet CGraphControlChecker::CollectEllipsisStarts(const CPreciseConstituent& owner) const
{
	CPreciseConstituentSet starts;
	if (!owner.HasEllipsisItems())
		return starts;
	for (const int index : owner.PossibleItems) {
		const CEllipsisTemplateItem* const partner = owner.GetGenericModel().EllipsisItems[index]->GetPartner();
		for (CPreciseConstituent* const matched : ellipsisChecker.ConstituentsByMatchedItem.ValuesOf(partner))
			starts.Add(*matched);
	}
	return starts;
}
