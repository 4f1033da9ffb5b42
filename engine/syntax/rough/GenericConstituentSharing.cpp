// A dependent on the outer side of a coordination may belong to every conjunct: "old cats and dogs". It is a child of
// the nearest one, and a second child of the others.

#include "syntax/rough/ConstituentSide.h"

namespace {

// Declared ahead because sharing is recursive: a filler added to one conjunct is passed on from
// there to the next.
void AddSharedFiller(CGenericConstituent& conjunct, const CGenericConstituent& child, std::uint16_t surfaceSlot);

// The side is that of the child; the conjuncts are on the other.
template <TCoreSide Side>
void passFillerAlongChain(const CGenericConstituent& conjunct, const CGenericConstituent& child,
                          const CGenericChildSlot& slot)
{
	if (!SideOf<Side>(conjunct).CanHave(child))
		return;
	// A child on the left is passed to the conjuncts on the right and the reverse, so the walk
	// keeps one direction along the chain.
	const auto towardsChain = SideOf<OppositeSide(Side)>(conjunct);
	const std::span<const std::uint32_t> sharingRules = slot.GetSlot().GetConjunctionRules().Words();
	for (const int id : towardsChain.Conjuncts()) {
		const auto partner = SideOf<Side>(conjunct.Graph->GetConstituent(id));
		// One and the same rule has to allow sharing for the slot, link this conjunct towards the
		// chain, and link the partner back on the side of the child. The partner must also be able
		// to have the child on that side.
		if (HaveCommonMember(sharingRules, towardsChain.RulesWithConjuncts(), partner.RulesWithConjuncts()) &&
		    partner.CanHave(child))
			AddSharedFiller(partner.Whole, child, slot.GetSlotNumber());
	}
}

template <TCoreSide Side>
void placeSharedFillerIfOnSide(CGenericConstituent& conjunct, const CGenericConstituent& child,
                               const CGenericChildSlot& slot)
{
	const auto side = SideOf<Side>(conjunct);
	if (!side.CanHave(child))
		return;
	// The mark is set before the filler goes further, and AddSharedFiller() skips marked pairs, so
	// a conjunct reached by two paths takes the filler once.
	conjunct.SlotFillerTable.MarkShared(child.Id, slot.Index);
	conjunct.SecondFilledSlots.Add(slot.Index);
	side.SecondFilledSlots().Add(slot.Index);
	conjunct.SecondChildren.Add(child.Id);
	// The stamp changes only if the steps of the grammar value did, which tells in which pass this
	// last happened.
	if (conjunct.UpdateGrammarValueSteps(side.ConjunctGrammarValues(),
	                                     side.ExtentAt(SideOf<Side>(child).ExtendedEdge()), slot, child.GrammarValue))
		conjunct.GrammarValueStamp = conjunct.Graph->PassNumber;
	if (slot.GetSlot().CanBeCommonInConjunction())
		passFillerAlongChain<Side>(conjunct, child, slot);
}

// The two need not meet, so only the first stage of the checks is asked; an attachment would go on with the second.
bool canFillAsSharedFiller(CGenericConstituent& conjunct, const CGenericConstituent& child,
                           const CGenericChildSlot& slot)
{
	TFillerCode code = conjunct.SlotFillerTable.GetCode(child.Id, slot.Index);
	if (code == TFillerCode::Unchecked) {
		// AgreementFailed records here that the first stage has been passed, not that the child is
		// unfit: for sharing, every code but Impossible is good enough.
		code = conjunct.CanFillSlot(child, slot) ? TFillerCode::AgreementFailed : TFillerCode::Impossible;
		conjunct.SlotFillerTable.SetCode(child.Id, slot.Index, code);
	}
	return code != TFillerCode::Impossible;
}

void AddSharedFiller(CGenericConstituent& conjunct, const CGenericConstituent& child, std::uint16_t surfaceSlot)
{
	const CGenericModel& model = *conjunct.Model;
	if (!model.LeftConjunctionSlots.Contains(surfaceSlot) && !model.RightConjunctionSlots.Contains(surfaceSlot))
		return;
	// A surface slot may have several child slots in the model, and the filler is tried in each.
	// Within one, both sides are offered, and the side that can't have the child does nothing.
	for (const int index : model.GetChildSlotsBySlot(surfaceSlot)) {
		const CGenericChildSlot& slot = model.ChildSlots[index];
		if (conjunct.SlotFillerTable.IsShared(child.Id, index) || !canFillAsSharedFiller(conjunct, child, slot))
			continue;
		placeSharedFillerIfOnSide<TCoreSide::Left>(conjunct, child, slot);
		placeSharedFillerIfOnSide<TCoreSide::Right>(conjunct, child, slot);
	}
}

bool isOuterDependentOfPair(const CGenericConstituent& child, const CGenericConstituent& conjunct,
                            const CGenericConstituent& partner)
{
	// If this conjunct comes first, the child must not be to the right of either, as "old" in "old
	// cats and dogs". If it comes second, the child must not be to the left of either. What stands
	// between the two is thus kept from being shared.
	if (conjunct.CoreBegin < partner.CoreEnd)
		return !conjunct.CanHaveOnRight(child) && !partner.CanHaveOnRight(child);
	return !conjunct.CanHaveOnLeft(child) && !partner.CanHaveOnLeft(child);
}

void offerDependentToPartner(const CGenericConstituent& conjunct, const CGenericConstituent& child,
                             CGenericConstituent& partner)
{
	// AddSharedFiller() goes through all child slots with the given number itself, so neighbouring
	// slots with the same number need one offer.
	std::uint16_t lastOffered = UndefinedSurfaceSlot;
	for (const CGenericChildSlot& slot : conjunct.Model->ChildSlots) {
		const bool isFilled =
			conjunct.IsAttached(child.Id, slot.Index) || conjunct.SlotFillerTable.IsShared(child.Id, slot.Index);
		if (isFilled && slot.GetSlotNumber() != lastOffered && slot.GetSlot().CanBeCommonInConjunction()) {
			lastOffered = slot.GetSlotNumber();
			AddSharedFiller(partner, child, lastOffered);
		}
	}
}

} // namespace

void CGenericConstituent::ShareFillerWithRightConjuncts(const CGenericConstituent& child, const CChildSlot& slot)
{
	// The side in the template is that of the child, opposite to the conjuncts named by the
	// method.
	passFillerAlongChain<TCoreSide::Left>(*this, child, slot);
}

void CGenericConstituent::ShareFillerWithLeftConjuncts(const CGenericConstituent& child, const CChildSlot& slot)
{
	passFillerAlongChain<TCoreSide::Right>(*this, child, slot);
}

void CGenericConstituent::ShareDependentsWithConjunct(CGenericConstituent& partner)
{
	// Second children are included, so a dependent that this conjunct has itself received through
	// sharing reaches the partner too.
	CDynamicBitSet dependents = Children;
	dependents.Unite(SecondChildren);
	// One conjunct may be recorded as a child of the other, and the partner can't be its own
	// dependent.
	dependents.Remove(partner.Id);
	for (const int id : dependents) {
		const CGenericConstituent& child = Graph->GetConstituent(id);
		// Sharing goes from this conjunct to the partner; the reverse needs a call with the two
		// exchanged.
		if (isOuterDependentOfPair(child, *this, partner))
			offerDependentToPartner(*this, child, partner);
	}
}
