// Sorts the required fillers that a constituent may get into groups of alternatives, from each of which a node takes
// one. A filler at which some link ends is mandatory.

#include "syntax/trees/SyntacticStructureBuilder.h"

#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/precise/FormSlots.h"

namespace {

// A required filler never joins another filler of its slot, or of the class of its slot.
bool CanCoexistWithSlots(const CSubstitutedPreciseConstituent& record, CPreciseModel::CInstances slots)
{
	return std::ranges::none_of(slots, [&](const CSurfaceSlotInstance* slot) {
		return AreAlternativeSlots(record.ParentSlot->GetSlot(), slot->GetSlot());
	});
}

bool canFillWithoutController(const CPreciseConstituent& filler)
{
	const TGrammeme uncontrolled =
		CGrammarCategory::GetDefaultGrammemeOf(&filler.GetDictionary().Header(), &CMainHeader::ControlCategory);
	return !filler.PreciseModel->HasOnlyControlledClasses() && filler.GrammarValue.AllowsGrammeme(uncontrolled);
}

// Equal for the slots of one group. The classes come first, then the slots without a class.
std::pair<int, int> getFillerGroupKey(const CSurfaceSlotInstance* instance)
{
	const std::uint16_t slotClass = instance->GetSlot().GetClassIndex();
	return {slotClass, slotClass == CSurfaceSlot::NoClass ? instance->GetSlotNumber() : 0};
}

bool mustFillGroupOfSlot(const CPreciseConstituent& parent, const CSurfaceSlot& slot)
{
	const CPreciseModel& model = *parent.PreciseModel;
	return slot.GetClassIndex() == CSurfaceSlot::NoClass
	           ? model.AcceptsFillerInSlot(parent.LexicalClasses, parent.GrammarValue, slot.GetNumber())
	           : model.AcceptsFillerInSlotKind(parent.LexicalClasses, parent.GrammarValue, slot.GetClassIndex());
}

// Whether a rule of its slot must find a link for this filler.
bool isControlRequiredForFiller(const CSubstitutedPreciseConstituent& record)
{
	const CSurfaceSlot& slot = record.ParentSlot->GetSlot();
	const CSlotControlRule* const rule = slot.GetControlRule();
	const CSlotControlRule* const ellipsisRule = slot.GetControlForEllipsisRule();
	return (rule != nullptr &&
	        (*rule)[0]->IsControlRequired(record.Parent->GrammarValue, record.Constituent->GrammarValue)) ||
	       (ellipsisRule != nullptr && ellipsisRule->IsRequired());
}

} // namespace

bool CSyntacticStructureBuilder::BuildRequiredFillerGroups(CPreciseConstituent& parent,
                                                           CArray<CFillerGroup>& groups) const
{
	groups.clear();
	if (!RequiredFillers.contains(parent.OriginalConstituent))
		return true;
	CInstanceList slots;
	if (!collectFillerGroupSlots(parent, slots))
		return false;

	CFillerRecords records;
	for (const CSurfaceSlotInstance* const slot : slots) {
		records.clear();
		if (!mustFillGroupOfSlot(parent, slot->GetSlot()))
			records.push_back({nullptr, slot, &parent, {}});
		for (const CSubstitutedPreciseConstituent& record : RequiredFillers.ValuesOf(parent.OriginalConstituent)) {
			if (getFillerGroupKey(record.ParentSlot) == getFillerGroupKey(slot))
				records.push_back(record);
		}
		if (!PruneFillerGroup(records))
			return false;

		CFillerGroup& group = groups.emplace_back();
		for (const CSubstitutedPreciseConstituent& record : records)
			appendFillerAlternatives(record, group);
		if (group.empty())
			return false;
	}
	return true;
}

// One slot for each group, in the order of the groups. False when a mandatory filler finds its slot taken.
bool CSyntacticStructureBuilder::collectFillerGroupSlots(const CPreciseConstituent& parent, CInstanceList& slots) const
{
	const auto records = RequiredFillers.ValuesOf(parent.OriginalConstituent);
	CInstanceList taken;
	GetFilledSlots(parent, taken);
	for (const CSubstitutedPreciseConstituent& record : records) {
		if (!LinkEnds.contains(record.Constituent))
			continue;
		if (!CanCoexistWithSlots(record, taken))
			return false;
		taken.push_back(record.ParentSlot);
	}

	for (const CSubstitutedPreciseConstituent& record : records) {
		if (LinkEnds.contains(record.Constituent) ||
		    (canFillWithoutController(*record.Constituent) && CanCoexistWithSlots(record, taken)))
			slots.push_back(record.ParentSlot);
	}
	std::ranges::stable_sort(slots, {}, getFillerGroupKey);
	slots.erase(std::ranges::unique(slots, {}, getFillerGroupKey).begin(), slots.end());
	return true;
}

// Drops the fillers that lack a link which their slot requires, and all but a mandatory one.
bool CSyntacticStructureBuilder::PruneFillerGroup(CFillerRecords& records) const
{
	const auto lacksControl = [&](const CSubstitutedPreciseConstituent& record) {
		return record.Constituent != nullptr && isControlRequiredForFiller(record) &&
		       !ControlledIdentities.contains(record.Constituent->OriginalConstituent);
	};
	const auto isMandatory = [&](const CSubstitutedPreciseConstituent& record) {
		return record.Constituent != nullptr && LinkEnds.contains(record.Constituent);
	};

	const auto mandatoryCount = std::ranges::count_if(records, isMandatory);
	if (mandatoryCount > 1)
		return false;
	if (mandatoryCount == 1)
		std::erase_if(records, std::not_fn(isMandatory));
	std::erase_if(records, lacksControl);
	return !records.empty();
}

// The variant of a proform is left for its link to choose.
void CSyntacticStructureBuilder::appendFillerAlternatives(const CSubstitutedPreciseConstituent& record,
                                                          CFillerGroup& group) const
{
	const CPreciseConstituent* const filler = record.Constituent;
	if (filler == nullptr || isLinkedProform(*filler)) {
		group.push_back({record, nullptr});
		return;
	}
	CArray<const CRequiredFillingRuleVariant*> variants;
	for (const int index : filler->PossibleItems)
		variants.push_back(&filler->GetRequiredFillingVariant(index));
	if (variants.size() > 1)
		FilterRuleVariantsByRefinedValue(*filler, variants);
	for (const CRequiredFillingRuleVariant* const variant : variants)
		group.push_back({record, variant});
}

void CSyntacticStructureBuilder::FilterRuleVariantsByRefinedValue(
	const CPreciseConstituent& filler, CArray<const CRequiredFillingRuleVariant*>& variants) const
{
	if (const CGrammarValueSet* const refined = RefinedGrammarValues.Find(filler.OriginalConstituent)) {
		std::erase_if(variants, [&](const CRequiredFillingRuleVariant* variant) {
			return !CGrammarValueExpression::IsSatisfied(variant->GetFillerExpression(), *refined);
		});
	}
}

bool CSyntacticStructureBuilder::HasNoRequiredFillingDemand(const CPreciseConstituent& constituent)
{
	const auto repeatsPartner = [&](int index) {
		const CEllipsisTemplateItem& item = *constituent.GetGenericModel().EllipsisItems[index];
		return !item.IsEllipted() && (item.IsClassReplicating() || item.NeedsSameLexeme());
	};
	return constituent.IsOvert() &&
	       (!constituent.HasEllipsisItems() || std::ranges::none_of(constituent.PossibleItems, repeatsPartner));
}
