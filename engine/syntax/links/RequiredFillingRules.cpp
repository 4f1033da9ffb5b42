/*
 * Finds words for required slots that no child fills, and enters them in a map without changing
 * the tree. For an open slot, the variants of its rule are first matched against the parent, which
 * gives the classes to look for and the parent values to look under. Each candidate model is then
 * narrowed together with the variants, built into a constituent, checked and rated. Whatever fails
 * on the way is dropped silently, so a slot may get several fillers or none.
 */
#include "syntax/links/RequiredFillingRules.h"

#include "dictionary/forms/RequiredFillingRule.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

#include <memory>

namespace {

// --- What the variants of a rule allow. Sets of variants hold indexes into the rule.

const CRequiredFillingRuleVariant& getFillingVariant(const CRequiredFillingRule& rule, int index)
{
	Verify(rule[index] != nullptr, "a required filling rule lacks a variant");
	return *rule[index];
}

// A derivate counts as the word that it is derived from.
bool isFillerClassOf(const CRequiredFillingRuleVariant& variant, const CSemanticClass& lexicalClass)
{
	Verify(lexicalClass.IsLexical(), "a required filler has a class without words");
	const std::int32_t wanted = variant.GetFillerClassNumber();
	return lexicalClass.GetNumber() == wanted ||
	       (lexicalClass.GetType() == CSemanticClass::TType::Derivate && lexicalClass.GetParentNumber() == wanted);
}

// Narrows the set in place and returns false when nothing is left. Variants are removed while the
// loop walks the same set, so its iteration must allow that.
bool FilterVariantsByFillerClass(const CPreciseModel& model, const CRequiredFillingRule& rule, CDynamicBitSet& variants)
{
	for (const int variant : variants) {
		if (std::ranges::none_of(model.LexicalClasses, [&](int index) {
				return isFillerClassOf(getFillingVariant(rule, variant), model.GenericModel->GetClass(index));
			}))
			variants.Remove(variant);
	}
	return !variants.IsEmpty();
}

// The opposite direction of the filter above: here the variants decide which classes of the model
// stay.
bool restrictClassesToVariants(CPreciseModel& model, const CRequiredFillingRule& rule, const CDynamicBitSet& variants)
{
	CDynamicBitSet classes;
	for (const int index : model.LexicalClasses) {
		if (std::ranges::any_of(variants, [&](int variant) {
				return isFillerClassOf(getFillingVariant(rule, variant), model.GenericModel->GetClass(index));
			}))
			classes.Add(index);
	}
	return model.RestrictLexicalClasses(classes);
}

// Keeps the variants that allow some of the value, and of the value what they allow.
bool FilterVariantsByFillerGrammarValue(const CRequiredFillingRule& rule, CDynamicBitSet& variants,
                                        CGrammarValueSet& value)
{
	CGrammarValueSet united;
	for (const int variant : variants) {
		// Variants are alternatives, so each filters its own copy of the value and the results are
		// united. If the value is {a, b}, one variant allows a and another only c, then {a}
		// remains and the second variant goes. The value is overwritten even when no variant is
		// left.
		CGrammarValueSet allowed = value;
		if (CGrammarValueExpression::Filter(getFillingVariant(rule, variant).GetFillerExpression(), allowed))
			united.Unite(allowed);
		else
			variants.Remove(variant);
	}
	value = std::move(united);
	return !variants.IsEmpty();
}

// Classes, variants, the slot and the forms of the filler narrow each other, until nothing changes. May be missing.
const CPreciseModel* MakeFillerModel(const CPreciseModel& candidate, const CRequiredFillingRule& rule,
                                     CDynamicBitSet& variants, const CSurfaceSlotInstance& slot,
                                     CGrammarValueSet& parent)
{
	CGrammarValueSet value = candidate.GrammarValue;
	if (!FilterVariantsByFillerClass(candidate, rule, variants) ||
	    !FilterVariantsByFillerGrammarValue(rule, variants, value))
		return nullptr;
	// Nothing was cut from the value, so the candidate serves as it is and parent stays untouched;
	// variants may have become fewer all the same.
	if (value == candidate.GrammarValue)
		return &candidate;

	// Narrowing is done on a copy, because the candidate is const and belongs to the caller's
	// list.
	CPreciseModel model = candidate;
	// Each round brings the model down to the value, then lets the slot and the variants cut the
	// value again. If the model has {a, b} and the slot leaves {a}, the two differ, and a second
	// round takes the model to {a} as well. An empty result at some step ends the search for this
	// candidate.
	do {
		if (!restrictClassesToVariants(model, rule, variants) || !model.IntersectGrammarValue(value))
			return nullptr;
		value = model.GrammarValue;
		if (!FilterVariantsByFillerClass(model, rule, variants) ||
		    !slot.RestrictFillerAndParentGrammarValues(value, parent) ||
		    !FilterVariantsByFillerGrammarValue(rule, variants, value))
			return nullptr;
	} while (value != model.GrammarValue);
	return model.GenericModel->GetOrCreatePreciseModel(model.LexicalClasses, model.GrammarValue);
}

// --- The fillers of one slot

// The variants of a rule that hold for a parent, and what they say together.
struct CFillingDemand {
	CDynamicBitSet Variants;
	// United over the variants, so it may be wider than what a single one of them allows.
	CGrammarValueSet ParentValue;
	CShortArray<const CSemanticClass*, 4> FillerClasses;
};

CFillingDemand findFillingDemand(const CRequiredFillingRule& rule, const CPreciseConstituent& parent)
{
	CFillingDemand demand;
	for (int index = 0; index < rule.Count(); ++index) {
		const CRequiredFillingRuleVariant& variant = getFillingVariant(rule, index);
		CGrammarValueSet value = parent.GrammarValue;
		// The expression must leave some of the parent's value, and the parent's model must agree
		// with what is left. Each variant starts from the full value, so their order does not
		// matter.
		if (!CGrammarValueExpression::Filter(variant.GetParentExpression(), value) ||
		    !parent.PreciseModel->AgreesWithGrammarValue(value))
			continue;
		demand.Variants.Add(index);
		demand.ParentValue.Unite(value);
		// Several variants may name one class, which should be looked up once.
		AddOnce(demand.FillerClasses, variant.GetFillerClass());
	}
	return demand;
}

// It must go with the slots that the text fills, and none of these may stand in its stead.
bool isOpenForRequiredFiller(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot)
{
	const std::uint16_t slotClass = slot.GetSlot().GetClassIndex();
	const auto takesItsPlace = [&](const CPreciseChildSlot& filled) {
		// A slot with a class is taken by a child in another slot of that class: a child in slot 9
		// closes slot 5 if both have class 3. Without a class only the same slot number counts.
		return slotClass != CSurfaceSlot::NoClass ? filled.GetSlot().GetClassIndex() == slotClass
		                                          : filled.GetSlotNumber() == slot.GetSlotNumber();
	};
	if (std::ranges::any_of(parent.Children, takesItsPlace))
		return false;
	CPreciseConstituent::CInstanceList compatible;
	parent.GetCompatibleSlotVariantsOf(slot.GetSlotNumber(), compatible);
	// Compared by address: the list must hold this very instance, not just one with the same slot
	// number.
	return std::ranges::find(compatible, &slot) != compatible.end();
}

CQuality rateRequiredFiller(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
                            const CPreciseConstituent& filler)
{
	const CQualityCalculator& calculator = parent.GetQualityCalculator();
	const CGenericModel& model = filler.GetGenericModel();
	// The filler has no word in the text, so the quality of a coreless constituent is added and
	// the position is NoText. Of the link terms only the two listed are asked for.
	return calculator.Parameters().CorelessConstituentQuality +
	       calculator.CalculateSlotLinkQuality(CPreciseSlotOwner(parent), slot, &filler.GrammarValue,
	                                           model.Paradigm->GetNumber(),
	                                           {model, filler.LexicalClasses, TSentencePosition::NoText},
	                                           {TSlotLinkTerm::DiathesisRestrictions, TSlotLinkTerm::SlotTerms});
}

void fillRequiredSlot(CRequiredFillingMap& fillers, CPreciseConstituent& parent, const CSurfaceSlotInstance& slot)
{
	// The slot must have a rule, as it is dereferenced unchecked; FillRequiredSlots passes slots
	// that the model lists as having one.
	const CRequiredFillingRule& rule = *slot.GetSlot().GetRequiredFillingRule();
	const CFillingDemand demand = findFillingDemand(rule, parent);
	if (demand.Variants.IsEmpty())
		return;
	CArray<const CPreciseModel*> candidates;
	CreatePreciseModelsForClasses(parent.GetGenericGraph().RequiredFillingModels, demand.FillerClasses, slot,
	                              demand.ParentValue, candidates);

	for (const CPreciseModel* const candidate : candidates) {
		// Fresh copies for each candidate, since MakeFillerModel narrows both in place and one
		// candidate must not limit the next.
		CDynamicBitSet variants = demand.Variants;
		CGrammarValueSet parentValue = demand.ParentValue;
		const CPreciseModel* const model = MakeFillerModel(*candidate, rule, variants, slot, parentValue);
		// The parent's model is asked again only if the filler has narrowed the parent value.
		if (model == nullptr ||
		    (parentValue != demand.ParentValue && !parent.PreciseModel->AgreesWithGrammarValue(parentValue)))
			continue;

		std::unique_ptr<CPreciseConstituent> filler(
			CPreciseConstituent::ConstructFromModel(*model, &rule, std::move(variants)));
		if (!filler->CheckAndEvaluate(TCheckMode::Strict))
			continue;
		if (const CQuality quality = rateRequiredFiller(parent, slot, *filler); !quality.IsFailed()) {
			// The entry is filed under OriginalConstituent but points to this parent. Release
			// comes after Add, so a filler is freed by its pointer until the map has it.
			fillers.Add(parent.OriginalConstituent, {filler.get(), &slot, &parent, quality});
			filler.release();
		}
	}
}

} // namespace

void FillRequiredSlots(CRequiredFillingMap& fillers, CPreciseConstituent& constituent)
{
	// Without a word to supply there is nothing to look for.
	if (constituent.GetGenericGraph().RequiredFillingModels.empty())
		return;
	CPreciseConstituent::CInstanceList required;
	constituent.PreciseModel->GetSlotsWithRequiredFilling(required);
	for (const CSurfaceSlotInstance* const slot : required) {
		if (isOpenForRequiredFiller(constituent, *slot))
			fillRequiredSlot(fillers, constituent, *slot);
	}
}

void FillRequiredSlotsInSubtree(CRequiredFillingMap& fillers, CPreciseConstituent& root)
{
	FillRequiredSlots(fillers, root);
	// Fillers go to the map and not among the children, so this walk meets only constituents
	// already in the tree.
	for (const CPreciseChildSlot& slot : root.Children)
		FillRequiredSlotsInSubtree(fillers, slot.Child());
}
