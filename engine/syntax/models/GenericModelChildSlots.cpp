// How a generic model gets its child slots, and what they say about ellipsis and about children that conjuncts share.

#include "syntax/models/GenericModel.h"

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Building them

// A slot with a single side needs its punctuators there. One with two is judged once it has its ranks.
static bool hasPunctuatorsForOnlySide(const CGenericModel& model, const CSurfaceSlotInstance& instance)
{
	using enum CGenericModel::TFillerPlace;
	const CSurfaceSlot& slot = instance.GetSlot();
	// For a slot that can stand only on the left, the second half holds at once and the first asks
	// for a left variant. A slot that can take both sides passes both halves without a question,
	// and so does one of an internal class.
	return slot.IsOfInternalClass() || ((slot.CanBeRight() || model.HasPunctuationVariant(instance, Left)) &&
	                                    (slot.CanBeLeft() || model.HasPunctuationVariant(instance, Right)));
}

// Among those from an index on. None if the sentence can't fill the slot.
static CGenericChildSlot* findOrAddChildSlot(CGenericModel& model, int first, const CSurfaceSlotInstance& instance)
{
	// The search starts at the first slot of the level, so the forms of one level share a slot
	// while another level gets its own for the same instance. The pointer leads into ChildSlots,
	// so it has to be used up before the next slot is added.
	if (const int known = model.FindChildSlotFrom(first, instance); known >= 0)
		return &model.ChildSlots[known];
	if (!hasPunctuatorsForOnlySide(model, instance))
		return nullptr;
	bool isFinal = false;
	if (model.IsSlotInstanceAdmissible(instance, CGenericModel::TSlotCheck::ForChildSlot, isFinal))
		return &model.AddChildSlot(instance);
	if (isFinal && !model.HasEllipsisItems()) // each of these brings punctuators of its own
		model.GetGraph().UnfillableChildSlots.insert({&instance, false});
	return nullptr;
}

static void addChildSlotsOfLevel(CGenericModel& model, int levelIndex)
{
	const CGenericParadigmLevel& level = model.ParadigmLevels[levelIndex];
	const int first = model.ChildSlotCount();
	for (int index = 0; index < level.FormCount(); ++index) {
		const CGenericSyntFormVariant& form = level.Forms[index];
		for (const CSurfaceSlotInstance* instance : form.Form->GetSurfaceSlots()) {
			CGenericChildSlot* const slot = findOrAddChildSlot(model, first, *instance);
			if (slot == nullptr)
				continue;
			const CQuality quality = model.GetSyntFormQuality(*form.Form);
			// Asked before the level is set on the next line, since that is what tells a new slot
			// from one that an earlier form has opened. Forms of quality -5 and then -2 leave the
			// slot with -2.
			slot->FormQuality = slot->IsLive() ? std::max(slot->FormQuality, quality) : quality;
			slot->Level = levelIndex;
			slot->Forms.Add(index);
			slot->Classes.Unite(form.Classes);
		}
	}

	const auto isNeededByForms = [&](const CGenericChildSlot& slot) {
		return model.NeedsOwnFiller(*slot.SlotInstance);
	};
	// Looks only at the slots that this level has just added, so one level's need for fillers
	// never brings agreement on another.
	if (std::ranges::any_of(std::span(model.ChildSlots).subspan(first), isNeededByForms))
		model.ApplyLevelAgreement(levelIndex);
}

// Each step works on what the ones before it have left: the values are narrowed before slots are
// tested against the model, sides are pruned before punctuation and semantics are calculated for
// the slots that survive, and the value for slots is taken last. An impossible model gets no
// slots.
void CGenericModel::BuildChildSlots()
{
	if (IsImpossible())
		return;
	AgreementParentValue.Intersect(GrammarValue);
	FixedGrammemesValue.Intersect(GrammarValue);
	SelectFixedGrammemes(FixedGrammemesValue);

	for (int level = 0; level < std::ssize(ParadigmLevels); ++level)
		addChildSlotsOfLevel(*this, level);

	// A wide first set, from live slots on either side. It is replaced further down by the ranked
	// variant, once pruning has settled which slots still have left ranks.
	CollectCommonConjunctionSlots();
	CreateOrderRankCalculator();
	CalculateLinkDistanceBounds();
	// Has to come before the ellipsis items are checked, because it may put slots out of use that
	// an item would otherwise count on.
	PruneChildSlotSides();
	if (!RestrictEllipsisItemsBySlots())
		return;
	CalculateChildSlotPunctuation();

	for (CChildSlot& slot : ChildSlots) {
		if (slot.IsLive()) {
			CollectChildSlotSemanticEntries(slot);
			CollectChildSlotSemanticClasses(slot);
		}
	}
	CollectConjunctionSideSlots(CDynamicBitSet::Full(ChildSlotCount()));
	CollectRankedCommonConjunctionSlots();
	LeftSideSlotsPresent = std::ranges::any_of(ChildSlots, &CChildSlot::HasLeftRanks);
	RightSideSlotsPresent = std::ranges::any_of(ChildSlots, &CChildSlot::HasRightRanks);

	RestrictByEllipsisItems();
	// Copied only now, because the ellipsis items may just have narrowed the fixed value.
	SlotValue = FixedGrammemesValue;
	FilterGrammarValueByParadigm(SlotValue);
}

// Takes from a slot the ranks of a side where it has no punctuation variant. A slot with both
// sides that lacks only the right variant lives on with its left ranks; one without ranks on
// either side loses its level but stays in the array, so that the indexes of the others still
// hold.
void CGenericModel::PruneChildSlotSides()
{
	for (CChildSlot& slot : ChildSlots) {
		const CSurfaceSlotInstance& instance = *slot.SlotInstance;
		if (slot.GetSlot().IsOfInternalClass() || instance.IsEmergencySlot())
			continue;
		if (slot.HasLeftRanks() && !HasPunctuationVariant(instance, TFillerPlace::Left))
			slot.LeftRanks = {};
		if (slot.HasRightRanks() && !HasPunctuationVariant(instance, TFillerPlace::Right))
			slot.RightRanks = {};
		if (!slot.HasLeftRanks() && !slot.HasRightRanks())
			slot.Level = CChildSlot::NoLevel;
	}
}

// Here the quality is relative to the best form of the level, not absolute as when the slots were
// built. If the forms have qualities -2 and -5 and only the second opens the slot, it gets -5 -
// (-2) = -3; a slot that the best form opens gets 0.
void CGenericModel::CalculateChildSlotClassesAndQuality()
{
	for (CChildSlot& slot : ChildSlots) {
		if (!slot.IsLive())
			continue;
		const CParadigmLevel& level = ParadigmLevels[slot.Level];
		CQuality bestOfLevel = ImpossibleQuality;
		CQuality bestWithSlot = ImpossibleQuality;
		slot.Classes.Clear();
		// Goes through the forms that do not open the slot too, as they count for the best of the
		// level.
		for (int index = 0; index < level.FormCount(); ++index) {
			const CQuality quality = GetSyntFormQuality(*level.Forms[index].Form);
			bestOfLevel = std::max(bestOfLevel, quality);
			if (slot.Forms.Contains(index)) {
				bestWithSlot = std::max(bestWithSlot, quality);
				slot.Classes.Unite(level.Forms[index].Classes);
			}
		}
		slot.Classes.Intersect(ActiveClasses);
		slot.FormQuality = bestWithSlot - bestOfLevel;
	}
}

// --- Finding them

int CGenericModel::FindChildSlotIndex(const CSurfaceSlotInstance& instance) const
{
	// The slot number only narrows the search; the instance itself is recognized by its address.
	// Slots that are no longer live are found as well.
	for (const int index : GetChildSlotsBySlot(instance.GetSlotNumber())) {
		if (ChildSlots[index].SlotInstance == &instance)
			return index;
	}
	return -1;
}

const CGenericChildSlot* CGenericModel::FindEmergencyChildSlot() const
{
	const auto found = std::ranges::find_if(
		ChildSlots, [](const CChildSlot& slot) { return slot.IsLive() && slot.SlotInstance->IsEmergencySlot(); });
	return found != ChildSlots.end() ? &*found : nullptr;
}

// --- Ellipsis: the members of an item that stand in the text are children of the omitted word

// A member that may fill more slots than these says too little about the form of its parent.
static constexpr std::size_t MaxSlotsOfTellingMember = 9;

// Empty where the member may be missing or may fill any slot.
static std::span<const std::uint16_t> slotsNeededByMember(const CEllipsisTemplateItem& member)
{
	return member.IsRequiredInText() ? member.GetSurfaceSlots() : std::span<const std::uint16_t>();
}

bool HasEllipsisItemSlots(const CEllipsisTemplateItem& item, const CDynamicBitSet& surfaceSlots)
{
	// One open slot is enough for a member: if it needs 4 or 7 and the model has 7 and 9, it
	// passes. Two members may count on the same slot, and an item whose members need nothing
	// passes with any model.
	return std::ranges::all_of(item.GetMembers(), [&](const CEllipsisTemplateItem* member) {
		const std::span<const std::uint16_t> needed = slotsNeededByMember(*member);
		return needed.empty() ||
		       std::ranges::any_of(needed, [&](std::uint16_t slot) { return surfaceSlots.Contains(slot); });
	});
}

bool CGenericModel::RestrictEllipsisItemsBySlots()
{
	// A model without items is not restricted at all, so false means that it had some and lost the
	// last of them, which also makes it impossible.
	if (!HasEllipsisItems())
		return true;
	CDynamicBitSet surfaceSlots;
	for (const CChildSlot& slot : ChildSlots) {
		if (slot.IsLive())
			surfaceSlots.Add(slot.GetSlotNumber());
	}
	std::erase_if(EllipsisItems,
	              [&](const CEllipsisTemplateItem* item) { return !HasEllipsisItemSlots(*item, surfaceSlots); });
	if (!HasEllipsisItems())
		MakeImpossible();
	return HasEllipsisItems();
}

// What the forms that open one of the slots leave of a value; the null set if nothing.
static CGrammarValueSet valueWithOneOfSlots(const CGenericModel& model, std::span<const std::uint16_t> surfaceSlots,
                                            const CGrammarValueSet& value)
{
	CGrammarValueSet united;
	for (const std::uint16_t surfaceSlot : surfaceSlots) {
		for (const int index : model.GetChildSlotsBySlot(surfaceSlot)) {
			// A fresh copy for each slot, since the check narrows what it is given and the slots
			// are alternatives.
			CGrammarValueSet part = value;
			if (model.CheckSlotFormsGrammarValue(model.ChildSlots[index], part) && !part.IsNullOrClear())
				united.Unite(part);
		}
	}
	return united;
}

bool CGenericModel::RestrictGrammarValueByEllipsisItem(const CEllipsisTemplateItem& item, CGrammarValueSet& value) const
{
	for (const CEllipsisTemplateItem* member : item.GetMembers()) {
		const std::span<const std::uint16_t> needed = slotsNeededByMember(*member);
		if (needed.empty() || needed.size() > MaxSlotsOfTellingMember)
			continue;
		// The narrowed value is the starting point for the next member, so the members of an item
		// restrict it together, while the slots of one member are alternatives. On failure the
		// value may be left half narrowed, and the caller drops it.
		CGrammarValueSet narrowed = valueWithOneOfSlots(*this, needed, value);
		if (narrowed.IsNull())
			return false;
		value = std::move(narrowed);
	}
	return true;
}

void CGenericModel::RestrictByEllipsisItems()
{
	if (!HasEllipsisItems())
		return;
	CGrammarValueSet united;
	// The predicate does more than choose: while it removes the items that leave nothing, it
	// unites the values of those that stay. Each item starts from the whole GrammarValue, because
	// any one of them may be the right one.
	std::erase_if(EllipsisItems, [&](const CEllipsisTemplateItem* item) {
		CGrammarValueSet part = GrammarValue;
		if (!RestrictGrammarValueByEllipsisItem(*item, part))
			return true;
		united.Unite(part);
		return false;
	});
	if (!united.IsNull())
		FilterGrammarValueByParadigm(united);
	// Tested again after the filter, which may have emptied a value that the items allowed.
	if (united.IsNullOrClear())
		return MakeImpossible();
	GrammarValue.Intersect(united);
	FixedGrammemesValue.Intersect(united);
}

// --- Children that conjuncts share

static bool isSharedByRules(const CGenericChildSlot& slot, const CDynamicBitSet& rules)
{
	return slot.IsLive() && CanConjunctsShareSlot(slot.GetSlot(), rules);
}

void CGenericModel::CollectCommonConjunctionSlots()
{
	CommonConjunctionSlots.Clear();
	for (const CChildSlot& slot : ChildSlots) {
		if (isSharedByRules(slot, ConjunctionRulesC))
			CommonConjunctionSlots.Add(slot.GetSlotNumber());
	}
}

// Unlike CollectCommonConjunctionSlots, this asks for left ranks, so it makes sense only after the
// sides have been pruned.
void CGenericModel::CollectRankedCommonConjunctionSlots()
{
	CommonConjunctionSlots.Clear();
	for (const CChildSlot& slot : ChildSlots) {
		if (slot.HasLeftRanks() && isSharedByRules(slot, ConjunctionRulesC))
			CommonConjunctionSlots.Add(slot.GetSlotNumber());
	}
}

// On the left a child is shared under the rules in which the model is a conjunct (B), on the right
// under those in which it is a head, single or double (A or C). The argument holds indexes of
// child slots, while the results hold surface slot numbers.
void CGenericModel::CollectConjunctionSideSlots(const CDynamicBitSet& childSlots)
{
	LeftConjunctionSlots.Clear();
	RightConjunctionSlots.Clear();
	for (const CChildSlot& slot : ChildSlots) {
		if (!childSlots.Contains(slot.Index))
			continue;
		if (slot.HasLeftRanks() && isSharedByRules(slot, ConjunctionRulesB))
			LeftConjunctionSlots.Add(slot.GetSlotNumber());
		if (slot.HasRightRanks() &&
		    (isSharedByRules(slot, ConjunctionRulesA) || isSharedByRules(slot, ConjunctionRulesC)))
			RightConjunctionSlots.Add(slot.GetSlotNumber());
	}
}
