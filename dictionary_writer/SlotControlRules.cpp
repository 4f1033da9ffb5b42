/*
 * Collects the rules for control and for checking descendants, and writes them once the rest is
 * described. Adding a rule only reserves a label, which other records can refer to at once; Write
 * then puts the content in its place. Names of slots and categories, conditions and paths stay
 * text until then, which is what lets a rule speak of slots that are added after it.
 */
#include "dictionary_writer/SlotControlRules.h"

#include "dictionary_writer/ControlPaths.h"
#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CLabel CSlotControlRules::Add(std::u16string name, std::vector<CControlVariantDescription> variants)
{
	Verify(!variants.empty(), "a control rule has a variant");
	// The label is reserved here and gets its content in Write. Until then it may be referred to
	// but has nothing behind it.
	rules.push_back({std::move(name), dictionary.Image.Reserve(), std::move(variants)});
	return rules.back().Label;
}

CLabel CSlotControlRules::AddCheckDescendantRule(std::u16string name, CCheckDescendantDescription description)
{
	checkDescendantRules.push_back({std::move(name), dictionary.Image.Reserve(), std::move(description)});
	return checkDescendantRules.back().Label;
}

// Turns the names, conditions and paths of a variant into numbers and references and writes its
// record. Slots and categories must exist by now.
CLabel CSlotControlRules::addVariant(const CControlVariantDescription& v)
{
	CGrammarValueExpressions& conditions = dictionary.Conditions;
	std::vector<std::uint16_t> categories;
	for (const std::u16string& category : v.ProformSemanticCategories)
		categories.push_back(dictionary.Grammar.Category(category));
	const std::vector<std::uint16_t> slots = dictionary.SurfaceSlots.Slots(v.PossibleControllerSlots);

	CRecord record;
	// A variant without a proform class stores the undefined class, not a null reference.
	record.Int32(v.ProformClass != nullptr ? v.ProformClass->Number : UndefinedClass);
	record.Id(conditions.Add(v.ControllerCondition)).Id(conditions.Add(v.ProformCondition));
	record.Id(conditions.Add(v.OwnerCondition)).Id(conditions.Add(v.OwnerConditionForRequiredControl));
	record.Id(conditions.Add(v.FillerConditionForRequiredControl)).Int32(v.Quality.Units()).Id(v.AgreementRule);
	// The flags and short fields are packed around the path to fill 32 bits: 1 + 25 + 2 + 2 + 2.
	// The order of the calls is the layout of the record, so a field can't be moved or widened
	// alone.
	record.Flag(v.HaveTheSameGrammarValue).Reference(AddControlPath(dictionary, v.Path), 25);
	record.Flag(v.IsMovement).Flag(v.IsRequired);
	record.Flag(v.IsOwnerController).Flag(v.IsFillerController).Bits(2, static_cast<std::uint32_t>(v.ProformType));
	record.Reference(dictionary.List(categories), 16).Reference(dictionary.Image.Add(BitSetOf(slots)), 16);
	// The second packed word: seven flags and a reference of 25 bits make 32 again.
	record.Flag(v.ShouldUseInSynthesis).Flag(v.ControllerCanBeLeft).Flag(v.ControllerCanBeRight).Flag(v.IsForEllipsis);
	record.Flag(v.AllowsAdjacentController).Flag(v.IsNotRequiredIfPositionFilled);
	record.Flag(v.CanBeSynthesizedInPlaceOfAnaphoric).Reference(AddControlPath(dictionary, v.PathToController), 25);
	return dictionary.Image.Add(record);
}

void CSlotControlRules::Write()
{
	CToolIds variantIds;
	for (const CRule& rule : rules) {
		std::vector<CLabel> variants;
		for (const CControlVariantDescription& description : rule.Variants) {
			const CLabel variant = addVariant(description);
			// Variants have no numbers of their own, so the label serves as the value too. All
			// variants of a rule share its name.
			variantIds.Add(dictionary.Name(TDictionaryObjectType::SlotControlRuleVariant, variant, rule.Name), variant,
			               variant);
			variants.push_back(variant);
		}
		// The variants are written before the list that refers to them, and the list keeps the
		// order of the description.
		dictionary.Image.Place(rule.Label, ListOf(variants));
		dictionary.Name(TDictionaryObjectType::SlotControlRule, rule.Label, rule.Name);
	}
	dictionary.SetToolIds(std::move(variantIds), &CMainHeader::SlotControlRuleVariantsByTarvikId,
	                      &CMainHeader::SlotControlRuleVariantTarvikIds);

	// These rules have a single record each, placed straight at the reserved label. They get names
	// but no tool ids.
	for (const CCheckDescendantRule& rule : checkDescendantRules) {
		const CCheckDescendantDescription& d = rule.Description;
		CRecord record;
		record.Id(dictionary.Conditions.Add(d.Condition)).Reference(AddControlPath(dictionary, d.Path), 16);
		// With the 16 bits of the path, these fields fill one word: 16 + 2 + 1 + 13 = 32.
		record.Bits(2, static_cast<std::uint32_t>(d.CheckType)).Flag(d.ShouldTraceNonTreeLinks).Bits(13, 0);
		dictionary.Image.Place(rule.Label, record);
		dictionary.Name(TDictionaryObjectType::SlotCheckDescendantRule, rule.Label, rule.Name);
	}
}

} // namespace DictionaryWriter
