// Which syntactic forms stay in a generic model, and what those that stay do to it.

#include "context/EngineContext.h"
#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/SlotControlRule.h"
#include "syntax/models/GenericModel.h"
#include "syntax/models/SlotDemands.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Single forms

bool CGenericModel::IsSyntFormAdmissible(const CSyntForm& form) const
{
	const auto canBeFilled = [this](const CSurfaceSlotInstance& instance) {
		bool isFinal = false;
		if (IsSlotInstanceAdmissible(instance, TSlotCheck::ForForm, isFinal))
			return true;
		// A final refusal is remembered in the graph under the slot and whether this model has
		// ellipsis items. When the model is narrowed later, supportsSlotOfClass turns the slot
		// down on that record alone.
		if (isFinal)
			GetGraph().UnfillableSlots.insert({&instance, HasEllipsisItems()});
		return false;
	};
	const CSlotCheckDescendantRule* descendantRule = form.GetCheckDescendantRule();
	return CGrammarValueExpression::IsSatisfied(form.GetRequiredExpression(), GrammarValue) &&
	       GetCurrentEngineContext().Switches.AllowedGenres.Contains(form.GetGenre()) &&
	       EverySlotGroupHas(form, canBeFilled) && (descendantRule == nullptr || CheckDescendantRule(*descendantRule));
}

// Trims a form's diatheses in place. With active classes {1, 2} a diathesis of {0, 2} shrinks to
// {2} and stays, while one of {0} becomes empty and goes.
void CGenericModel::FilterDiathesisVariants(CSyntFormVariant& form) const
{
	for (CDiathesisVariant& diathesis : form.Diatheses)
		diathesis.Classes.Intersect(ActiveClasses);
	std::erase_if(form.Diatheses, [&](const CDiathesisVariant& diathesis) {
		return diathesis.Classes.IsEmpty() ||
		       !CGrammarValueExpression::IsSatisfied(diathesis.Relation->GetParentExpression(), GrammarValue);
	});
}

void CGenericModel::CollectParentConditions(const CSyntFormVariant& form, CGrammarValueExpressionList& conditions) const
{
	conditions.clear();
	for (const CDiathesisVariant& diathesis : form.Diatheses) {
		// A diathesis without active classes must not count: if it had no condition, it would lift
		// those of the others.
		if (!diathesis.Classes.Intersects(ActiveClasses))
			continue;
		const CGrammarValueExpression* condition = diathesis.Relation->GetParentExpression();
		// One active diathesis without a condition is met by any value, so the alternatives
		// together demand nothing: conditions A, none, B give an empty list, not A or B.
		if (condition == nullptr)
			return conditions.clear();
		AddOnce(conditions, condition);
	}
}

// Only a form with a lexical slot is tested, and one match is enough: a semantic slot of a surface
// slot that one of the form's classes has or, failing that, one reached through a diathesis whose
// stage is not Synthesis.
bool CGenericModel::HasSemanticSlotForForm(const CSyntFormVariant& form) const
{
	if (!form.SlotTypes.Contains(TSurfaceSlotType::Lexical))
		return true;

	const auto belongsTo = [this](std::uint16_t semanticSlot, const CDynamicBitSet& classes) {
		return std::ranges::any_of(Family->GetClassSlotEntries(semanticSlot),
		                           [&](const auto& entry) { return entry.Classes.Intersects(classes); });
	};
	for (const CSurfaceSlotInstance* instance : form.Form->GetSurfaceSlots()) {
		for (const std::uint16_t semanticSlot : instance->GetSlot().GetSemanticSlots()) {
			if (belongsTo(semanticSlot, form.Classes))
				return true;
		}
	}
	return std::ranges::any_of(form.Diatheses, [&](const CDiathesisVariant& diathesis) {
		return diathesis.Relation->GetStage() != CDiathesisRelation::TStage::Synthesis &&
		       belongsTo(diathesis.Relation->GetSemanticSlot(), diathesis.Classes);
	});
}

// Whether the form stands and falls with a filler of this very slot that agrees with the word.
static bool needsAgreeingFiller(const CSyntForm& form, const CSurfaceSlot& slot, const CGrammarValueSet& parent)
{
	return FindSlotAgreement(slot) != nullptr && !HasRequiredFiller(slot, parent) &&
	       (slot.GetClassIndex() == CSurfaceSlot::NoClass || form.CountSlotsOfClass(slot.GetClassIndex()) == 1);
}

// Narrows the value in place, by the form's own condition, then by those of its diatheses, then by
// agreement with fillers. After false the value may be half narrowed, so callers should pass a
// scratch copy, as uniteValuesOfForms does.
bool RestrictGrammarValueBySyntForm(const CGenericModel& model, const CGenericModel::CSyntFormVariant& form,
                                    CGrammarValueSet& value)
{
	if (!CGrammarValueExpression::Filter(form.Form->GetRequiredExpression(), value))
		return false;
	if (!form.Diatheses.empty()) {
		CGrammarValueExpressionList parentConditions;
		model.CollectParentConditions(form, parentConditions);
		if (!parentConditions.empty() && !parentConditions.FilterGrammarValue(value))
			return false;
	}
	if (model.DerivedKey != 0)
		return true;

	for (const CSurfaceSlotInstance* instance : form.Form->GetSurfaceSlots()) {
		if (!needsAgreeingFiller(*form.Form, instance->GetSlot(), value))
			continue;
		const CGrammarValueSet& filler = model.GetGraph().GetSlotFillerValue(*instance);
		if (filler.IsNull() || !instance->FilterParentGrammarValueByFiller(filler, value))
			return false;
	}
	return true;
}

static bool hasParentCondition(const CGenericDiathesisVariant& diathesis)
{
	return diathesis.Relation->GetParentExpression() != nullptr;
}

// True when both forms would narrow a value alike. Expressions, rules and slots are compared by
// address, so a duplicate stored elsewhere counts as different, which costs only a second
// evaluation. A parent condition on either form also answers no.
bool CGenericSyntFormVariant::HasSameConditions(const CGenericSyntFormVariant& other) const
{
	return Form->GetRequiredExpression() == other.Form->GetRequiredExpression() &&
	       Form->GetCheckDescendantRule() == other.Form->GetCheckDescendantRule() &&
	       std::ranges::none_of(Diatheses, hasParentCondition) &&
	       std::ranges::none_of(other.Diatheses, hasParentCondition) &&
	       std::ranges::equal(Form->GetSurfaceSlots(), other.Form->GetSurfaceSlots());
}

static bool allowsSingleGrammeme(const CGrammarValueExpression& expression)
{
	using enum CGrammarValueExpression::CElement::TKind;
	const CGrammarValueExpression::CElement& root = expression.GetRoot();
	if (root.GetKind() != ValueList)
		return root.GetKind() == Grammeme;

	// The undefined value follows the grammemes.
	const int grammemeCount = CGrammarCategory::Get(&expression, root.GetCategory()).GetGrammemeCount();
	// One word holds 32 values, and the added one leaves room for the undefined value: 31
	// grammemes and it fill one word exactly, while 32 grammemes push it to bit 32, in a second
	// word.
	const CDynamicBitSet values({root.GetValueBits(), static_cast<std::size_t>(grammemeCount / 32 + 1)});
	// With 5 grammemes the undefined value is bit 5. Bit 2 alone passes, bit 5 alone fails the
	// comparison, and bits 2 and 5 together fail the count.
	return values.Count() == 1 && values.FindLast() < grammemeCount;
}

bool CGenericModel::IsFormDeterminedByGrammeme(const CSyntForm& form) const
{
	if (form.GetGrammeme() == UndefinedGrammeme)
		return false;
	const CGrammarValueExpression* expression = form.GetRequiredExpression();
	if (expression == nullptr || allowsSingleGrammeme(*expression))
		return true;

	// The grammeme is selected in a copy and the condition applied to that. If the copy comes out
	// unchanged and unambiguous, the condition adds nothing to the grammeme, at least for the
	// model's present value.
	CGrammarValueSet withGrammeme = GrammarValue;
	withGrammeme.SelectGrammeme(form.GetGrammeme());
	CGrammarValueSet filtered = withGrammeme;
	bool isAmbiguous = false;
	return expression->EvaluateFilterWithFlag(filtered, isAmbiguous) && !isAmbiguous && filtered == withGrammeme;
}

// --- Levels

void CGenericModel::MarkGrammemeDeterminedLevel(CParadigmLevel& level) const
{
	if (level.IsGrammemeDetermined || level.FormCount() == 1)
		return;
	const CSyntForm* previous = nullptr;
	for (const CSyntFormVariant& variant : level.Forms) {
		const CSyntForm& form = *variant.Form;
		// In a run of forms with one condition only the first is evaluated; the rest just need a
		// grammeme. The previous form is one that was accepted, since a refused one ends the
		// method.
		const bool isLikePrevious = previous != nullptr && form.GetGrammeme() != UndefinedGrammeme &&
		                            form.GetRequiredExpression() == previous->GetRequiredExpression();
		if (!isLikePrevious && !IsFormDeterminedByGrammeme(form))
			return;
		previous = &form;
	}
	level.IsGrammemeDetermined = true;
}

CDynamicBitSet CGenericModel::SummarizeForms(CParadigmLevel& level) const
{
	CDynamicBitSet classes;
	level.HasQuality = false;
	level.SlotTypeMask = {};
	for (const CSyntFormVariant& form : level.Forms) {
		classes.Unite(form.Classes);
		level.SlotTypeMask = level.SlotTypeMask | form.SlotTypes;
		level.HasQuality = level.HasQuality || GetSyntFormQuality(*form.Form) != CQuality();
		level.HasDescendantRule |= form.Form->GetCheckDescendantRule() != nullptr;
	}
	return classes;
}

// Whether neither a diathesis nor a filler narrows what the form's own condition leaves.
static bool hasOnlyOwnCondition(const CGenericSyntFormVariant& form)
{
	const auto hasAgreement = [](const CSurfaceSlotInstance* slot) {
		return FindSlotAgreement(slot->GetSlot()) != nullptr;
	};
	return std::ranges::none_of(form.Diatheses, hasParentCondition) &&
	       std::ranges::none_of(form.Form->GetSurfaceSlots(), hasAgreement);
}

// These drop the forms that leave no value, and unite what the others leave in the model's LevelValue.

static void uniteValuesOfForms(const CGenericModel& model, CGenericModel::CParadigmLevel& level)
{
	model.LevelValue.Clear();
	bool isNextKept = false;
	for (int i = level.FormCount(); i-- > 0;) {
		// A twin of the form just kept would add the same value to the union, so it stays without
		// evaluation. The flag also guards the index: it is false in the first round, when no form
		// follows i.
		if (isNextKept && level.Forms[i].HasSameConditions(level.Forms[i + 1]))
			continue;
		model.FormValue.AssignInPlace(model.GrammarValue);
		isNextKept = RestrictGrammarValueBySyntForm(model, level.Forms[i], model.FormValue);
		if (isNextKept)
			model.LevelValue.Unite(model.FormValue);
		else
			level.Forms.erase(level.Forms.begin() + i);
	}
}

// For forms that ask for nothing but their grammemes.
static void uniteGrammemesOfForms(const CGenericModel& model, CGenericModel::CParadigmLevel& level)
{
	model.LevelValue.AssignInPlace(model.GrammarValue);
	// Say the value allows grammemes 1, 2 and 3 of the category and the forms have 2, 3 and 4. The
	// form of 4 goes, and the emptied category is refilled with 2 and 3, so that 1 is lost.
	model.LevelValue.ClearCategory(level.GetCategory());
	std::erase_if(level.Forms, [&](const CGenericModel::CSyntFormVariant& form) {
		return !model.GrammarValue.AllowsGrammeme(form.Form->GetGrammeme());
	});
	for (const CGenericModel::CSyntFormVariant& form : level.Forms)
		model.LevelValue.AddGrammeme(form.Form->GetGrammeme());
}

bool CGenericModel::FinishParadigmLevel(CParadigmLevel& level)
{
	if (level.Forms.empty()) {
		MakeImpossible();
		return false;
	}

	// The short way looks at grammemes alone, so it is open only if no parent condition or
	// agreeing slot could narrow a form further.
	if (level.IsGrammemeDetermined && std::ranges::all_of(level.Forms, hasOnlyOwnCondition))
		uniteGrammemesOfForms(*this, level);
	else
		uniteValuesOfForms(*this, level);

	// SummarizeForms raises this flag but doesn't lower it, so it must start from false here.
	level.HasDescendantRule = false;
	const CDynamicBitSet classes = SummarizeForms(level);
	if (level.Forms.empty())
		return false;
	GrammarValue.Intersect(LevelValue);
	ActiveClasses.Intersect(classes);
	return true;
}

// Whether a form says nothing about the word's children or its parent, so that later steps need not know it.
static bool concernsWordAlone(const CGenericModel& model, const CGenericModel::CSyntFormVariant& form)
{
	if (!form.Form->GetSurfaceSlots().IsEmpty() || !form.Diatheses.empty())
		return false;
	const CSlotCheckDescendantRule* rule = form.Form->GetCheckDescendantRule();
	return rule == nullptr || (rule->GetCheckType() == CSlotCheckDescendantRule::TCheckType::AllChildren &&
	                           (rule->GetPath() == nullptr || !rule->GetPath()->HasInitialSlotIn(model.FormSlots)));
}

// True means that the level needs no place in the model any more: either its effect has been taken
// over or the model is impossible, which the caller must ask separately.
bool CGenericModel::AbsorbSingleFormLevel(const CParadigmLevel& level)
{
	if (level.Forms.empty()) {
		MakeImpossible();
		return true;
	}
	const CSyntFormVariant& form = level.Forms.front();
	if (level.FormCount() > 1 || GetGraph().KeepParadigmLevels || GetCurrentEngineContext().AreParadigmLevelsKept ||
	    !concernsWordAlone(*this, form))
		return false;

	ActiveClasses.Intersect(form.Classes);
	if (const CGrammarValueExpression* expression = form.Form->GetRequiredExpression()) {
		bool isAmbiguous = false;
		if (!expression->EvaluateFilterWithFlag(GrammarValue, isAmbiguous)) {
			MakeImpossible();
			return true;
		}
		// One set can't hold "this and that, or else those": the form must be asked again for narrower values.
		if (isAmbiguous)
			return false;
	}
	// Once the level is erased CalculateLevelsQuality no longer sees its form, so the quality has
	// to be carried over here.
	AbsorbedQuality += GetSyntFormQuality(*form.Form);
	return true;
}

void CGenericModel::CalculateLevelsQuality()
{
	LevelsQuality = CQuality();
	for (const CParadigmLevel& level : ParadigmLevels) {
		if (!level.HasQuality)
			continue;
		CQuality best = ImpossibleQuality;
		for (const CSyntFormVariant& form : level.Forms)
			best = std::max(best, GetSyntFormQuality(*form.Form));
		// The cap keeps a good form on one level from making up for poor ones on another: forms of
		// -3 and -1 add -1, forms of 2 and -1 add nothing.
		LevelsQuality += std::min(best, CQuality());
	}
}

void CGenericModel::IndexLevels()
{
	std::ranges::fill(LevelByCategory, NoLevel);
	int formCount = 0;
	std::int16_t index = 0;
	for (CParadigmLevel& level : ParadigmLevels) {
		if (level.GetCategory() != UndefinedGrammarCategory)
			LevelByCategory[level.GetCategory()] = index;
		// Forms are numbered through all levels: levels of 3, 2 and 4 forms begin at 0, 3 and 5.
		level.FirstFormIndex = formCount;
		formCount += level.FormCount();
		++index;
	}
}
