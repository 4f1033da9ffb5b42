// In which ways the forms of a model express a semantic slot, and what a choice among these leaves of the model.

#include "context/EngineContext.h"
#include "context/QualityParameters.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/models/GrammarValueExpressionList.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/FormSlots.h"
#include "synthesis/models/SlotExpression.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// Lists the ways in which the forms of a model can fill a slot, and cuts the model down to the way
// that was chosen. The collectors walk the forms of the open levels and merge equal ways into one
// variant that remembers its level and the numbers of its forms there. Those numbers are read
// again when variants are checked or applied, so a variant must meet a model whose level has the
// same forms in the same order. The estimates at the end rate paradigms and classes from a grammar
// value alone, before a model is built.
const CQualityCalculator& getCalculatorOf(const void* record)
{
	return GetCurrentEngineContext().GetQualityCalculator(CMainHeader::Of(record).Language);
}

// A form of an open level, and its number there.
struct CPlacedForm {
	const CSyntForm& Form;
	int Level;
	// Counts from the start of the level, not of all levels.
	int Number;
	// Forms that are ruled out are visited too, so each visitor has to look at this flag itself.
	bool IsAllowed;

	// The variant starts with this one form; others join it through AddOrMerge. The restrictions
	// are left for the caller to set.
	CSlotVariant MakeVariant(std::uint16_t semanticSlot, const CSurfaceSlotInstance& instance) const
	{
		CSlotVariant variant;
		variant.SemanticSlot = semanticSlot;
		variant.Instance = &instance;
		variant.FormQuality = getCalculatorOf(&Form).ObjectQualities().GetSyntFormQuality(Form);
		variant.Level = Level;
		variant.Forms.Add(Number);
		return variant;
	}
};

template <class TVisit>
void forEachFormOfLevel(const CSynthesisModel& model, int level, TVisit visit)
{
	const CSyntParadigmLevel& forms = *(*model.OpenLevels)[level];
	// AllowedForms is one set for all levels, so the number within the level is shifted by the
	// level's first form: number 2 in a level that starts at 4 is bit 6.
	const int first = model.OpenLevels->GetFirstForm(level);
	for (int number = 0; number < forms.Count(); ++number)
		visit(CPlacedForm{*forms[number], level, number, model.AllowedForms.Contains(first + number)});
}

template <class TVisit>
void forEachOpenForm(const CSynthesisModel& model, TVisit visit)
{
	for (int level = 0; level < std::ssize(*model.OpenLevels); ++level)
		forEachFormOfLevel(model, level, visit);
}

// The diatheses of a form for one semantic slot.
using CDiatheses = CShortArray<const CDiathesisRelation*, 8>;

// Each diathesis that uses this instance gives a variant with its own restrictions, so two of them
// remain two choices unless their restrictions are equal.
void addVariantsOfDiatheses(const CDiatheses& diatheses, int instance, const CSlotVariant& plain,
                            CSlotVariantArray& variants)
{
	for (const CDiathesisRelation* const diathesis : diatheses) {
		if (!ExpressesBySlot(*diathesis, instance))
			continue;
		CSlotVariant variant = plain;
		variant.SemanticRestriction = diathesis->GetSemanticRestriction();
		variant.GrammarRestriction = diathesis->GetRestrictingExpression();
		// The bonus goes to the slot that the diathesis prefers, and its other slots remain
		// possible without it.
		if (diathesis->GetPreferredSlot() == instance)
			variant.Quality.Add(&CSlotLinkQuality::PreferredSlot,
			                    getCalculatorOf(diathesis).Parameters().PreferredSurfaceSlotBonus);
		variants.AddOrMerge(std::move(variant));
	}
}

void addVariantsOfRealizations(const CSlotVariant& plain, CSlotVariantArray& variants)
{
	for (const CDefaultRealization& realization :
	     CSemanticSlotInfo::Get(plain.Instance, plain.SemanticSlot).GetDefaultRealizations()) {
		// The realizations belong to the semantic slot and may name several surface slots, of
		// which only the present one matters here.
		if (realization.GetSurfaceSlot() != plain.GetSurfaceSlot())
			continue;
		if (realization.GetRestrictions().empty())
			variants.AddOrMerge(plain);
		// Restrictions of one realization are alternatives, each with a variant of its own. A
		// realization without any gives the plain variant above.
		for (const CRealizationRestriction& restriction : realization.GetRestrictions()) {
			CSlotVariant variant = plain;
			variant.SemanticRestriction = restriction.GetSemanticRestriction();
			variant.GrammarRestriction = restriction.GetRestrictingExpression();
			variants.AddOrMerge(std::move(variant));
		}
	}
}

void addVariantsOfForm(const CPlacedForm& placed, std::uint16_t semanticSlot, const CGrammarValueSet& value,
                       CSlotVariantArray& variants)
{
	CDiatheses diatheses;
	// Collected once for the form, since the loop below asks about them for every slot. A
	// diathesis that does not pass for the grammar value is left out, and so does not displace the
	// default realizations.
	for (const CDiathesisRelation& diathesis : placed.Form.GetDiatheses()) {
		if (IsDiathesisFor(diathesis, semanticSlot, value))
			diatheses.push_back(&diathesis);
	}
	const CObjectList<CSurfaceSlotInstance>& instances = placed.Form.GetSurfaceSlots();
	for (int i = 0; i < instances.Count(); ++i) {
		const CSurfaceSlot& slot = instances[i]->GetSlot();
		// Slots of other types do not express a semantic slot here, and isEverUsedFor draws the
		// same line.
		if (slot.GetType() != TSurfaceSlotType::Lexical)
			continue;
		// What a diathesis says of a slot stands for what holds in every form.
		if (std::ranges::any_of(diatheses, [i](const auto* diathesis) { return ExpressesBySlot(*diathesis, i); }))
			addVariantsOfDiatheses(diatheses, i, placed.MakeVariant(semanticSlot, *instances[i]), variants);
		else if (slot.GetDirectSemanticSlots().Contains(semanticSlot))
			addVariantsOfRealizations(placed.MakeVariant(semanticSlot, *instances[i]), variants);
	}
}

// Whether some word expresses the semantic slot by this one, in some form.
bool isEverUsedFor(const CSurfaceSlot& slot, std::uint16_t semanticSlot)
{
	// Asks the slot itself and not a form or a grammar value, which makes it broader than
	// addVariantsOfForm. That breadth is what the emergency search needs.
	return slot.GetType() == TSurfaceSlotType::Lexical && (slot.GetDirectSemanticSlots().Contains(semanticSlot) ||
	                                                       slot.GetDiathesisSemanticSlots().Contains(semanticSlot));
}

} // namespace

// Variants are equal if they share the instance and both restrictions. The semantic slot is not
// compared, so one array must serve one semantic slot only, and the collectors clear it first for
// that reason.
void CSlotVariantArray::AddOrMerge(CSlotVariant variant)
{
	const auto same = std::ranges::find_if(*this, [&](const CSlotVariant& other) {
		return other.Instance == variant.Instance && other.SemanticRestriction == variant.SemanticRestriction &&
		       other.GrammarRestriction == variant.GrammarRestriction;
	});
	if (same == end())
		return push_back(std::move(variant));
	// The better link quality wins and a tie goes to the newcomer, while the form quality is
	// maximized separately. Totals of 2 and 5 with form qualities of -1 and -3 merge into 5 and
	// -1, which may come from different forms.
	if (variant.Quality.Total >= same->Quality.Total)
		same->Quality = variant.Quality;
	same->FormQuality = std::max(same->FormQuality, variant.FormQuality);
	// Forms are numbers within a level, so the union has a meaning only because the merged
	// variants share an instance and with it a level.
	same->Forms.Unite(variant.Forms);
}

// --- Finding them

void CSynthesisModel::CollectSlotVariantsForSemanticSlot(std::uint16_t semanticSlot, CSlotVariantArray& variants) const
{
	variants.clear();
	forEachOpenForm(*this, [&](const CPlacedForm& placed) {
		// Unlike in an emergency, forms that are ruled out contribute nothing.
		if (placed.IsAllowed)
			addVariantsOfForm(placed, semanticSlot, GrammarValue, variants);
	});
}

void CSynthesisModel::CollectSlotVariantsForSurfaceSlot(std::uint16_t surfaceSlot, CSlotVariantArray& variants) const
{
	variants.clear();
	// Only the one level that the slot belongs to is searched. Without such a level the array
	// stays empty, which is no error.
	const int level = findLevelOfSlot(surfaceSlot);
	if (level == CSlotVariant::NoLevel)
		return;
	forEachFormOfLevel(*this, level, [&](const CPlacedForm& placed) {
		const CSurfaceSlotInstance* const instance = FindInstanceOfSlot(placed.Form, surfaceSlot);
		// No meaning is attached, so neither diatheses nor realizations are consulted and the
		// variant carries no restrictions. Forms that share the instance end up in one variant.
		if (placed.IsAllowed && instance != nullptr)
			variants.AddOrMerge(placed.MakeVariant(UndefinedSemanticSlot, *instance));
	});
}

// Any slot will do that ever expresses the meaning, even one of a form that is out of the question already.
void CSynthesisModel::CollectEmergencySlotVariants(std::uint16_t semanticSlot, CSlotVariantArray& variants) const
{
	variants.clear();
	// Halved so that an allowed form pays one half and a form that is ruled out pays both: a
	// penalty of 10 units becomes 5 or 10. If both kinds of form share an instance, AddOrMerge
	// keeps the better total.
	const CQuality halfPenalty(qualityCalculator().Parameters().EmergencyDiathesisPenalty.Units() / 2);
	forEachOpenForm(*this, [&](const CPlacedForm& placed) {
		for (const CSurfaceSlotInstance* const instance : placed.Form.GetSurfaceSlots()) {
			if (!isEverUsedFor(instance->GetSlot(), semanticSlot))
				continue;
			CSlotVariant variant = placed.MakeVariant(semanticSlot, *instance);
			variant.Quality.Add(&CSlotLinkQuality::Emergency, halfPenalty * (placed.IsAllowed ? 1 : 2));
			variants.AddOrMerge(std::move(variant));
		}
	});
}

// --- Choosing among them

bool CSynthesisModel::CheckSlotVariantsGrammarValue(std::span<const CSlotVariant* const> variants) const
{
	// The question is whether variants go together, so a single one has nothing to clash with.
	if (variants.size() < 2)
		return true;
	// One copy is narrowed by variant after variant. Two variants that each fit the model alone
	// can therefore still fail together, and the model itself is not touched.
	CGrammarValueSet value = GrammarValue;
	return std::ranges::all_of(variants, [&](const CSlotVariant* variant) {
		// A variant without a level names no forms and sets no condition here.
		if (variant->Level == CSlotVariant::NoLevel)
			return true;
		const CSyntParadigmLevel& level = *(*OpenLevels)[variant->Level];
		CGrammarValueExpressionList conditions;
		// Forms often share a condition, and each distinct one is listed once.
		for (const int form : variant->Forms)
			AddOnce(conditions, level[form]->GetRequiredExpression());
		return conditions.FilterGrammarValue(value);
	});
}

// Answers whether the model has such a form.
static bool keepFormsOfVariant(CSynthesisModel& model, const CSlotVariant& variant)
{
	// Looked up by the category of the slot and not taken from the variant, which may have no
	// level. The check below makes sure that the two agree when it has one.
	const int level = model.FindLevel(variant.Instance->GetSlot().GetCategory());
	if (level == CSlotVariant::NoLevel)
		return false;
	Verify(variant.Level == CSlotVariant::NoLevel || variant.Level == level, "a slot variant of another level");
	const CSyntParadigmLevel& forms = *(*model.OpenLevels)[level];
	return model.KeepForms(level, [&](const CSyntForm& form) {
		// A collected variant names its forms by number, and exactly these are kept, whether or
		// not they were found for an emergency.
		if (variant.Level != CSlotVariant::NoLevel)
			return std::ranges::any_of(variant.Forms, [&](int number) { return forms[number] == &form; });
		// A variant without a level is matched by content: the form must have the slot and, if a
		// meaning is given, be able to express it under the present grammar value.
		const int instance = FindSlotPosition(form, *variant.Instance);
		return instance >= 0 && (variant.SemanticSlot == UndefinedSemanticSlot ||
		                         CanExpress(form, instance, variant.SemanticSlot, model.GrammarValue));
	});
}

bool CSynthesisModel::RestrictToSlotVariant(const CSlotVariant& variant)
{
	if (!keepFormsOfVariant(*this, variant))
		return false;
	// Once the cut has led to a chosen form, the grammar value must also allow its condition. Null
	// means that no form is chosen yet and there is nothing to test. A false from here comes after
	// the forms were cut.
	const CSyntForm* const chosen = ChosenForms[findLevelOfSlot(variant.GetSurfaceSlot())];
	return chosen == nullptr || CGrammarValueExpression::IsSatisfied(chosen->GetRequiredExpression(), GrammarValue);
}

// Applies the variants in order and stops at the first that fails, with the cuts of the earlier
// ones already made. It does not test the condition of a chosen form, as RestrictToSlotVariant
// does.
bool CSynthesisModel::RestrictToSlotVariants(std::span<const CSlotVariant* const> variants)
{
	return std::ranges::all_of(variants,
	                           [this](const CSlotVariant* variant) { return keepFormsOfVariant(*this, *variant); });
}

// --- Estimates before there is a model

CQuality EstimateParadigmFormsQuality(const CSyntParadigm& paradigm, const CGrammarValueSet& value)
{
	const CObjectsQualityCalculator& qualities = getCalculatorOf(&paradigm).ObjectQualities();
	CQuality total;
	for (const CSyntParadigmLevel* const level : paradigm.GetUniversalLevels()) {
		// A level whose forms all have the same quality of their own cannot tell one grammar value
		// from another and is skipped. Reading the first form requires that no level is empty.
		const CQuality first = (*level)[0]->GetQuality();
		if (std::ranges::all_of(*level, [first](const CSyntForm* form) { return form->GetQuality() == first; }))
			continue;
		// Remains if the value satisfies no form of the level, and then weighs down the total.
		CQuality best = FailureQuality;
		for (const CSyntForm* const form : *level) {
			if (CGrammarValueExpression::IsSatisfied(form->GetRequiredExpression(), value))
				best = std::max(best, qualities.GetSyntFormQuality(*form));
		}
		// Good forms earn nothing, so the total is never above zero: levels with best forms of 3
		// and -2 give 0 - 2 = -2.
		total += std::min(best, CQuality());
	}
	return total;
}

// Adds the best paradigm to the best lexeme, each sought on its own, so the two need not belong
// together.
CQuality EstimateClassQuality(const CSemanticClass& lexicalClass, const CGrammarValueSet& value)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&lexicalClass);
	const std::span<const std::int32_t> lexemes = lexicalClass.GetLexemes();
	// With a single lexeme there is nothing to compare, and a class of the lexical type is rated
	// by its paradigms alone.
	const bool areLexemesRated = lexemes.size() > 1 && lexicalClass.GetType() != CSemanticClass::TType::Lexical;

	CQuality best = FailureQuality;
	CDynamicBitSet fitting;
	for (const CSyntParadigm* const paradigm : dictionary.SyntParadigms()) {
		if (!CGrammarValueExpression::IsSatisfied(paradigm->GetExpression(), value))
			continue;
		best = std::max(best, EstimateParadigmFormsQuality(*paradigm, value));
		// Zero is the most that a paradigm can reach, so the search ends once it is found and no
		// lexeme is left to discover. With two lexemes of which one fits so far, it goes on even
		// at zero.
		if (best == CQuality() && (!areLexemesRated || fitting.Count() == std::ssize(lexemes)))
			break;
		for (int i = 0; areLexemesRated && i < std::ssize(lexemes); ++i) {
			// A lexeme needs only one paradigm that admits it, and once found it is not tested
			// again.
			if (!fitting.Contains(i) &&
			    value.AllowsGrammemesWithDefaults(paradigm->GetCategoryTable(),
			                                      dictionary.GetLexeme(lexemes[i])->GetClassifyingGrammemes()))
				fitting.Add(i);
		}
	}
	// Failure here means that no paradigm accepts the value, and rating lexemes could not help.
	if (!areLexemesRated || best == FailureQuality)
		return best;

	const CQualityCalculator& calculator = getCalculatorOf(&lexicalClass);
	// Remains if no lexeme fits the value in any accepted paradigm, and then goes into the sum.
	CQuality bestLexeme = FailureQuality;
	for (const int i : fitting)
		bestLexeme = std::max(
			bestLexeme, calculator.CalculateLexemeForSynthesisQuality(lexicalClass, *dictionary.GetLexeme(lexemes[i])));
	return best + bestLexeme;
}
