// What the items of ellipsis templates leave of the model of an omitted word.

#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// False when no slot takes the value. With many slots the union is hardly narrower than the value, and costs much.
static bool restrictToFillersOfSlots(const CSemanticDictionary& dictionary, const CDynamicBitSet& slots,
                                     CGrammarValueSet& value)
{
	// With 19 slots the value is still filtered; with 20 it is accepted unchanged.
	constexpr int maxSlotCount = 19;
	if (slots.Count() > maxSlotCount)
		return true;
	CGrammarValueExpressionList conditions;
	for (const int slot : slots)
		AddOnce(conditions, dictionary.SurfaceSlots()[slot]->GetFillerExpression());
	return conditions.FilterGrammarValue(value);
}

// Tries each item on the model's value, keeps the items that match, and narrows the value to the
// union of what they allow. The model becomes impossible if nothing remains.
static void restrictToEllipsisItems(CGenericModel& model)
{
	CGrammarValueSet united;
	CDynamicBitSet slots;
	std::size_t keptCount = 0;
	for (const CEllipsisTemplateItem* item : model.EllipsisItems) {
		CGrammarValueSet value = model.GrammarValue;
		if (!model.MatchesEllipsisItem(*item, value))
			continue;
		united.Unite(value);
		// Kept items move forward in the same array, never past the one being read. If the second
		// of three fails, the third goes to index 1 and the size becomes 2.
		model.EllipsisItems[keptCount++] = item;
		// An item that names no slots puts no limit on them, so all candidates remain.
		if (item->GetSurfaceSlots().empty())
			slots.Unite(model.CandidateSlots);
		for (const std::uint16_t slot : item->GetSurfaceSlots())
			slots.Add(slot);
	}
	// Must be found out before the resize, after which both numbers are equal.
	const bool isAnyDropped = keptCount < model.EllipsisItems.size();
	model.EllipsisItems.resize(keptCount);
	model.CandidateSlots.Intersect(slots);

	if (united.IsNull() || !restrictToFillersOfSlots(model.GetDictionary(), model.CandidateSlots, united))
		return model.MakeImpossible();
	model.GrammarValue = std::move(united);
	if (isAnyDropped)
		model.RestrictClassesByEllipsisItems();
}

void CGenericModel::ApplyEllipsisRestrictions()
{
	// Models that borrow a paradigm for words of the text are left as they are.
	if (UseClassGrammemes && DerivedKey == 0)
		return;
	if (HasEllipsisItems()) {
		if (DerivedKey == 0)
			restrictToEllipsisItems(*this);
		return;
	}

	// A model without ellipsis items must take the default grammeme of the ellipsis category, if
	// its paradigm has that category.
	const CGrammarCategoryTable& table = GrammarValue.GetCategoryTable();
	if (table.HasCategory(CMainHeader::Of(&table).EllipsisCategory) &&
	    !GrammarValue.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&table, &CMainHeader::EllipsisCategory)))
		MakeImpossible();
}

// May narrow the value even when it returns false, so callers should pass a copy. Each obligatory
// member that names slots needs at least one of them among the form slots of the model.
bool CGenericModel::MatchesEllipsisItem(const CEllipsisTemplateItem& item, CGrammarValueSet& value) const
{
	const auto hasSlotFor = [this](const CEllipsisTemplateItem* member) {
		const std::span<const std::uint16_t> slots = member->GetSurfaceSlots();
		return !member->IsObligatory() || slots.empty() ||
		       std::ranges::any_of(slots, [this](std::uint16_t slot) { return FormSlots.Contains(slot); });
	};
	return item.FilterGrammarValue(value) && GetGraph().CheckEllipsisItemListSlots(item.GetTemplate()) &&
	       std::ranges::all_of(item.GetMembers(), hasSlotFor);
}

void CGenericModel::RestrictClassesByEllipsisItems()
{
	CDynamicBitSet admitted;
	// Classes are united over the items. Of classes 1, 2 and 3, items that admit {1} and {2} leave
	// {1, 2}. An item that removes none admits them all, so the others no longer matter.
	for (const CEllipsisTemplateItem* item : EllipsisItems) {
		CDynamicBitSet classes = ActiveClasses;
		if (!FilterLexicalClassesByList(*item, classes))
			return;
		admitted.Unite(classes);
	}
	// Without items the union is empty, and using it would wrongly remove every class.
	if (!HasEllipsisItems() || admitted == ActiveClasses)
		return;

	ActiveClasses = std::move(admitted);
	CollectClassIds();
	if (IsImpossible())
		MakeImpossible();
}

// False means that the item admits all the given classes, either because it has no class list or
// because they are all on it.
bool CGenericModel::FilterLexicalClassesByList(const CEllipsisTemplateItem& item, CDynamicBitSet& classes) const
{
	if (item.GetClasses().empty())
		return false;
	bool isAnyRemoved = false;
	for (const int index : classes) {
		if (!GetClass(index).IsInClassList(item.GetClasses())) {
			classes.Remove(index);
			isAnyRemoved = true;
		}
	}
	return isAnyRemoved;
}

bool CGenericModel::IsSlotOfEllipsisItems(const CSurfaceSlotInstance& instance) const
{
	// The slots of a member must be in ascending order for this search.
	const auto mayFillSlot = [&](const CEllipsisTemplateItem* member) {
		const std::span<const std::uint16_t> slots = member->GetSurfaceSlots();
		return slots.empty() || std::ranges::binary_search(slots, instance.GetSlotNumber());
	};
	return std::ranges::any_of(EllipsisItems, [&](const CEllipsisTemplateItem* item) {
		return std::ranges::any_of(item->GetMembers(), mayFillSlot);
	});
}

void CGenericModel::AddItemPunctuatorClasses(std::uint32_t& punctuators) const
{
	std::uint32_t forCore = 0;
	for (const CEllipsisTemplateItem* item : EllipsisItems)
		forCore |= item->GetPunctuators();
	// Each step clears the lowest set bit, which serves as the index of a punctuator: binary 10100
	// gives 2, then 4, then ends.
	for (forCore &= GetGraph().LogCoords->GetAllPunctuators(); forCore != 0; forCore &= forCore - 1)
		punctuators |= GetDictionary().Punctuators()[std::countr_zero(forCore)]->GetImpliedPunctuators();
}
