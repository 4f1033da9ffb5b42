// Children and conjuncts were attached when more was possible. These steps drop those that no longer fit.

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/rough/ConstituentSide.h"

// --- Children

static void dropSlotsWithoutForms(CGenericConstituent& parent)
{
	// A filled slot stays when it is live, shares a class with the parent and has a form that fits
	// the parent's grammar value. Taking its index out of FilledSlots is also what detaches its
	// children: stillFillsSlotAsChild asks for the index there, so recheckAttachedChildren drops
	// their links later.
	for (const CGenericChildSlot& slot : parent.Model->ChildSlots) {
		if (!parent.FilledSlots.Contains(slot.Index) && !parent.SecondFilledSlots.Contains(slot.Index))
			continue;
		if (!slot.IsLive() || !slot.Classes.Intersects(parent.LexicalClasses) ||
		    !HasFormCompatibleWithGrammarValue(*parent.Model, slot, parent.GrammarValue)) {
			parent.FilledSlots.Remove(slot.Index);
			parent.SecondFilledSlots.Remove(slot.Index);
		}
	}
}

// Negative ranks are those of fillers inside their parent, which no order rule places.
template <TCoreSide Side>
static bool keepsOrderWithFiller(const CGenericConstituent& parent, const CGenericChildSlot& slot)
{
	const CChildSlotSide<Side> place{slot};
	// One order rule that is still open to the parent and places the slot on this side is enough.
	return (place.RankVariants() & parent.OrderRanks) != 0 || (place.Ranks().Exist() && place.Ranks().Rank < 0);
}

static bool stillFitsSlotByGrammarAndMeaning(const CGenericConstituent& parent, const CGenericConstituent& child,
                                             const CGenericChildSlot& slot)
{
	if (!slot.AcceptsFillerClasses(*child.Model, child.LexicalClasses))
		return false;
	// A copy, because the restriction narrows the value in place and the child must keep its own
	// for the other slots.
	CGrammarValueSet value = child.GrammarValue;
	if (!slot.SlotInstance->RestrictFillerGrammarValue(value, parent.GrammarValue))
		return false;
	// The slot's restriction may leave a combination of grammemes that no form of the child's
	// paradigm has. The filter removes such leftovers, so an empty value means that no real form
	// fits.
	child.Model->FilterGrammarValueByParadigm(value);
	return !value.IsNullOrClear();
}

static bool stillFillsSlotAsChild(const CGenericConstituent& parent, const CGenericConstituent& child,
                                  const CGenericChildSlot& slot)
{
	// The link must still stand at both ends, in the child's Parents and in the parent's
	// FilledSlots. The order test is made for each side that the child can take, so a child that
	// can stand on both sides needs a fitting rank on both.
	return child.IsAlive() && child.Parents.Contains(parent.Id) && parent.FilledSlots.Contains(slot.Index) &&
	       (child.HasCore() || parent.CanStandAtSlotSide(child, slot)) &&
	       (!slot.GetSlot().IsReduplication() || parent.SharesRestrictedClass(child)) &&
	       (!parent.CanHaveOnLeft(child) || keepsOrderWithFiller<TCoreSide::Left>(parent, slot)) &&
	       (!parent.CanHaveOnRight(child) || keepsOrderWithFiller<TCoreSide::Right>(parent, slot)) &&
	       parent.CheckOwnTemplateItems(child, slot.Index) && parent.CheckChildTemplateItems(child, slot.Index) &&
	       stillFitsSlotByGrammarAndMeaning(parent, child, slot);
}

static bool stillFillsSlotAsSharedChild(const CGenericConstituent& parent, const CGenericConstituent& child,
                                        const CGenericChildSlot& slot)
{
	if (!child.IsAlive() || !parent.SecondFilledSlots.Contains(slot.Index))
		return false;
	// Unlike an ordinary child, a shared one needs just one good side. That side must also list
	// the slot number among its conjunction slots.
	const bool hasPlace = (parent.CanHaveOnLeft(child) && keepsOrderWithFiller<TCoreSide::Left>(parent, slot) &&
	                       parent.Model->LeftConjunctionSlots.Contains(slot.GetSlotNumber())) ||
	                      (parent.CanHaveOnRight(child) && keepsOrderWithFiller<TCoreSide::Right>(parent, slot) &&
	                       parent.Model->RightConjunctionSlots.Contains(slot.GetSlotNumber()));
	// The pass over Children runs first and has tested the grammar and meaning of a link that is
	// still attached, so the test is made here for the other links.
	return hasPlace &&
	       (parent.IsAttached(child.Id, slot.Index) || stillFitsSlotByGrammarAndMeaning(parent, child, slot));
}

// False when no slot is left to the child.
static bool recheckSlotsOfChild(CGenericConstituent& parent, const CGenericConstituent& child)
{
	bool hasSlot = false;
	for (const CGenericChildSlot& slot : parent.Model->ChildSlots) {
		if (!parent.IsAttached(child.Id, slot.Index))
			continue;
		if (!stillFillsSlotAsChild(parent, child, slot)) {
			// The shared mark goes together with the link. Otherwise the later pass over
			// SecondChildren would still find the pair and could fill the slot from it.
			parent.SlotFillerTable.SetCode(child.Id, slot.Index, TFillerCode::Impossible);
			parent.SlotFillerTable.UnmarkShared(child.Id, slot.Index);
			continue;
		}
		hasSlot = true;
		// A child that can stand on either side fills the slot on both.
		if (parent.CanHaveOnLeft(child))
			parent.LeftFilledSlots.Add(slot.Index);
		if (parent.CanHaveOnRight(child))
			parent.RightFilledSlots.Add(slot.Index);
	}
	return hasSlot;
}

static bool recheckSlotsOfSharedChild(CGenericConstituent& parent, const CGenericConstituent& child)
{
	bool hasSlot = false;
	for (const CGenericChildSlot& slot : parent.Model->ChildSlots) {
		if (!parent.SlotFillerTable.IsShared(child.Id, slot.Index))
			continue;
		if (!stillFillsSlotAsSharedChild(parent, child, slot)) {
			// The filler code is left as it is: losing the shared role says nothing about an
			// ordinary link of the same pair.
			parent.SlotFillerTable.UnmarkShared(child.Id, slot.Index);
			continue;
		}
		hasSlot = true;
		if (parent.CanHaveOnLeft(child))
			parent.SecondLeftFilledSlots.Add(slot.Index);
		if (parent.CanHaveOnRight(child))
			parent.SecondRightFilledSlots.Add(slot.Index);
	}
	return hasSlot;
}

// Works out anew on which sides the slots are filled. A parent that is impossible has no slots by now.
static void recheckAttachedChildren(CGenericConstituent& parent)
{
	// The recheck below can just add to the four side sets, so they have to start empty. Otherwise
	// a slot would go on counting as filled by a child that is gone.
	parent.LeftFilledSlots.Clear();
	parent.RightFilledSlots.Clear();
	parent.SecondLeftFilledSlots.Clear();
	parent.SecondRightFilledSlots.Clear();
	for (const int id : parent.Children) {
		CGenericConstituent& child = parent.Graph->GetConstituent(id);
		// A child may lose some slots and stay. When the last one goes, the link is removed at
		// both ends, so that Children and Parents keep matching.
		if (!recheckSlotsOfChild(parent, child)) {
			parent.Children.Remove(id);
			child.Parents.Remove(parent.Id);
		}
	}
	for (const int id : parent.SecondChildren) {
		if (!recheckSlotsOfSharedChild(parent, parent.Graph->GetConstituent(id)))
			parent.SecondChildren.Remove(id);
	}
}

static void giveUpSlotsThatLostFillers(CGenericConstituent& parent)
{
	for (const CGenericChildSlot& slot : parent.Model->ChildSlots) {
		const int index = slot.Index;
		// Read before the removals below. A slot that was not filled has nothing to give up, and
		// the grammar value is not narrowed for it.
		const bool wasFilled = parent.FilledSlots.Contains(index) || parent.SecondFilledSlots.Contains(index);
		if (!wasFilled)
			continue;
		// The side sets were just rebuilt, so a slot missing from both has no child left. An
		// external filler keeps it filled without any child.
		if (!parent.LeftFilledSlots.Contains(index) && !parent.RightFilledSlots.Contains(index) &&
		    !parent.HasExternalFiller(slot.SlotInstance))
			parent.FilledSlots.Remove(index);
		if (!parent.SecondLeftFilledSlots.Contains(index) && !parent.SecondRightFilledSlots.Contains(index))
			parent.SecondFilledSlots.Remove(index);
		// The value is narrowed once neither kind of filler remains. If slot 3 loses its ordinary
		// child but still has a shared one, it leaves FilledSlots, stays in SecondFilledSlots, and
		// the forms that need it survive.
		if (!parent.FilledSlots.Contains(index) && !parent.SecondFilledSlots.Contains(index))
			parent.Model->RestrictValueToFormsWithoutSlot(slot, parent.GrammarValue);
	}
}

// --- Conjuncts

static bool mayStillBeConjuncts(const CGenericConstituent& left, const CGenericConstituent& right)
{
	// The two stretches may touch but not overlap: a left one that ends at 4 goes with a right one
	// that begins at 4. They also need a parent in common.
	return left.IsAlive() && right.IsAlive() && left.ExtendedEnd <= right.ExtendedBegin &&
	       left.LeftConjunctRules.Intersects(right.RightConjunctRules) &&
	       left.Model->ConjunctionRulesA.Intersects(right.RightConjunctRules) && left.Parents.Intersects(right.Parents);
}

static bool conjunctsStillAgree(const CConjunctionRule& rule, const CGenericConstituent& left,
                                const CGenericConstituent& right)
{
	// A pair is the whole chain when nothing stands to the left of its left member or to the right
	// of its right one. With A, B and C joined in a row, A and B begin the chain but are not all
	// of it, so the last test is skipped for them.
	const bool beginsChain = left.LeftConjuncts.IsEmpty();
	const bool isWholeChain = beginsChain && right.RightConjuncts.IsEmpty();
	// Head agreement is required of each pair. Double rules add a test for the pair that begins
	// the chain, and a pair that is the whole chain needs one member that satisfies the rule's
	// expressions.
	return rule.CheckHeadConjunctAgreement(left.GrammarValue, right.GrammarValue) &&
	       (!rule.IsDouble() || !beginsChain || rule.CheckConjunctsAgreement(left.GrammarValue, right.GrammarValue)) &&
	       (!isWholeChain || rule.IsSatisfiedByAnyExpression(right.GrammarValue) ||
	        rule.IsSatisfiedByAnyExpression(left.GrammarValue));
}

// Adds the rules that still join the two. False when there is none.
static bool recheckRulesOfConjunctPair(const CGenericConstituent& left, CGenericConstituent& right,
                                       CDynamicBitSet& keptRules)
{
	// The right conjunct holds the table, addressed by the id of the left one and the number of
	// the rule.
	CConjunctionTable& table = right.ConjunctionTable.value();
	bool hasRule = false;
	for (const int number : right.RightConjunctRules) {
		if (!left.LeftConjunctRules.Contains(number) || table.GetCode(left.Id, number) != TConjunctionCode::Accepted)
			continue;
		if (conjunctsStillAgree(*right.Graph->Dictionary.ConjunctionRules()[number], left, right)) {
			keptRules.Add(number);
			hasRule = true;
		} else {
			// Affects this pair alone. The same rule may still join the right conjunct to another
			// left one.
			table.SetCode(left.Id, number, TConjunctionCode::Impossible);
		}
	}
	return hasRule;
}

static void recheckAgreementWithLeftConjuncts(CGenericConstituent& right)
{
	CDynamicBitSet keptRules;
	for (const int id : right.LeftConjuncts) {
		CGenericConstituent& left = right.Graph->GetConstituent(id);
		// When the first test fails, the second isn't run, so such a pair adds nothing to
		// keptRules.
		if (!mayStillBeConjuncts(left, right) || !recheckRulesOfConjunctPair(left, right, keptRules)) {
			right.LeftConjuncts.Remove(id);
			left.RightConjuncts.Remove(right.Id);
		}
	}
	// Done after the loop, since each pair reads the full set of rules. keptRules is the union
	// over the pairs: a rule survives if one left conjunct still supports it, and with no left
	// conjuncts none survives.
	right.RightConjunctRules.Intersect(keptRules);
	// Without a rule there is no left conjunct to take grammemes from, so what the model itself
	// fixes is all that is left.
	if (right.RightConjunctRules.IsEmpty())
		right.LeftConjunctGrammarValues.Assign(right.Model->FixedGrammemesValue);
}

// --- The two steps

void CGenericConstituent::RecheckSlotFillers()
{
	// The order matters: slots without forms go first, then the children that relied on them, and
	// then the slots that those children leave empty, which narrows the grammar value. The
	// conjunct checks come last and so see the narrowed value.
	dropSlotsWithoutForms(*this);
	recheckAttachedChildren(*this);
	giveUpSlotsThatLostFillers(*this);
	NarrowExtentGrammarValues();

	// Both rule sets are cut to what the model still allows before the pairs are compared, because
	// the comparison reads them.
	LeftConjunctRules.Intersect(Model->ConjunctionRulesA);
	RightConjunctRules.Intersect(Model->ConjunctionRulesB);
	recheckAgreementWithLeftConjuncts(*this);
	RestrictConjunctionPositions();
}

void CGenericConstituent::ApplyUnfilledSlots()
{
	for (const int index : FilledSlots) {
		const CChildSlot& slot = Model->ChildSlots[index];
		// A shared or external filler is reason enough to keep the forms that need the slot.
		if (SecondFilledSlots.Contains(index) || HasExternalFiller(slot.SlotInstance))
			continue;
		// The slot counts as filled, yet no child is attached to it. It stays in FilledSlots, and
		// just the forms that can do without it are kept.
		if (std::ranges::none_of(Children, [&](int id) { return IsAttached(id, index); }))
			Model->RestrictValueToFormsWithoutSlot(slot, GrammarValue);
	}
	NarrowExtentGrammarValues();
	// The values kept per extent were worked out under the wider value and must not allow more
	// than the constituent now does.
	for (auto& [extent, value] : GrammarValueMap)
		value.Intersect(GrammarValue);
}
