// A word takes one form of each level, and is as good as the best ones that it has left. A choice that rules those out
// costs the difference to the next best.

#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/FormSlots.h"
#include "syntax/precise/PreciseModel.h"

namespace {

using CPreciseForm = CPreciseModel::CForm;
using CPreciseLevel = CPreciseModel::CLevel;

// The sums and losses below run over these levels alone, so a level without the flag counts as
// zero. The view is lazy and refers to the levels of the generic model, which must outlive it.
auto levelsWithQuality(const CPreciseModel& model)
{
	return std::views::filter(model.GenericModel->ParadigmLevels, &CPreciseLevel::HasQuality);
}

CQuality qualityOfForm(const CPreciseModel& model, const CPreciseForm& form)
{
	return model.GenericModel->GetSyntFormQuality(*form.Form);
}

// Of the forms that pass a test, which is put only to those that would raise the answer; no less than the floor.
template <class TForms, class TTest>
CQuality findBestFormQuality(const CPreciseModel& model, TForms forms, CQuality floor, TTest test)
{
	// The quality is compared first because the test may be the dearer part. With a floor of -10
	// and forms of -3, -1 and -2, the test is put to -3 and then to -1; if -1 passes, -2 is never
	// tested. If nothing passes, the floor itself comes back, so a caller can choose a floor that
	// tells it so.
	CQuality best = floor;
	for (const CPreciseForm& form : forms) {
		const CQuality quality = qualityOfForm(model, form);
		if (quality > best && test(*form.Form))
			best = quality;
	}
	return best;
}

bool isAnyForm(const CSyntForm&) { return true; }

auto formAdmits(const CGrammarValueSet& value)
{
	// Holds the value by reference, so the value must live as long as the test does.
	return [&value](const CSyntForm& form) {
		return CGrammarValueExpression::IsSatisfied(form.GetRequiredExpression(), value);
	};
}

// What it costs to take a form that passes a test.
template <class TTest>
CQuality calculateLevelLoss(const CPreciseModel& model, const CPreciseLevel& level, TTest test)
{
	// Never above zero, since the first search sees a part of what the second sees. With forms of
	// 0 and -2 of which only the second passes, the loss is -2 - 0 = -2. If none passes,
	// FailureQuality stands in for the missing form; if the level has no active forms at all, both
	// searches give it and the loss is zero.
	return findBestFormQuality(model, model.ActiveForms(level), FailureQuality, test) -
	       findBestFormQuality(model, model.ActiveForms(level), FailureQuality, isAnyForm);
}

// What the other levels lose when the choice of a form has narrowed the value; ImpossibleQuality if one has no form
// left.
CQuality calculateLossOfOtherLevels(const CPreciseModel& model, const CPreciseLevel& chosen,
                                    const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                    const CGrammarValueSet& narrowed)
{
	CQuality loss;
	for (const CPreciseLevel& level : levelsWithQuality(model)) {
		// Levels are told apart by address, so the chosen one must be a reference to an element of
		// the generic model's own list, not a copy.
		if (&level == &chosen)
			continue;
		const auto forms = model.ActiveForms(level, classes, value);
		// The forms are those active for the value before narrowing, and the narrowed value is
		// only a test on them. That way both searches below start from the same forms.
		const CQuality left = findBestFormQuality(model, forms, ImpossibleQuality, formAdmits(narrowed));
		if (!left.IsPossible())
			return ImpossibleQuality;
		// What is left serves as the floor, so only better forms are looked for. With forms of -1
		// and -3 where only -3 admits the narrowed value, the level adds -3 - (-1) = -2.
		loss += left - findBestFormQuality(model, forms, left, isAnyForm);
	}
	return loss;
}

// Whether a model would lose nothing of its value if it had only these classes.
bool keepsValueWithClasses(const CPreciseModel& model, const CDynamicBitSet& classes)
{
	const auto admitsValue = [&](int index) {
		// The match gets a copy that it may narrow. A class passes only if the copy comes out
		// equal to the value of the model, so this comparison has to follow the match.
		CGrammarValueSet value = model.GrammarValue;
		return model.GenericModel->Paradigm->MatchesSyntForm(
				   model.GenericModel->GetClass(index).GetClassifyingGrammemes(), value) &&
		       value == model.GrammarValue;
	};
	const auto isOpenToAll = [&](const CPreciseLevel& level) {
		return std::ranges::all_of(model.ActiveForms(level),
		                           [&](const CPreciseForm& form) { return classes.IsSubsetOf(form.Classes); });
	};
	// These conditions are strict on purpose of speed alone: when one fails,
	// GetGrammarValueForClasses takes the longer way through a narrowed model. Each level must
	// have all its active forms open to all of the classes, or dropping the other classes could
	// drop forms too.
	return model.IsConsistent && model.Lexemes.Count() <= 1 && std::ranges::all_of(classes, admitsValue) &&
	       std::ranges::all_of(model.GenericModel->ParadigmLevels, isOpenToAll);
}

} // namespace

CQuality CPreciseModel::CalculateSyntFormsQuality() const
{
	CQuality sum;
	// A level with no active form that beats FailureQuality counts as FailureQuality.
	for (const CLevel& level : levelsWithQuality(*this))
		sum += findBestFormQuality(*this, ActiveForms(level), FailureQuality, isAnyForm);
	return sum;
}

CQuality CPreciseModel::CalculateSyntFormsQualityFor(const CDynamicBitSet& classes, const CGrammarValueSet& value) const
{
	const bool isOwnValue = value == GrammarValue;
	if (isOwnValue && classes == LexicalClasses)
		return CalculateSyntFormsQuality();

	// For the model's own value the forms that are active are taken as they are; the expression is
	// tested only for another value.
	const auto admits = [&](const CSyntForm& form) { return isOwnValue || formAdmits(value)(form); };
	CQuality sum;
	for (const CLevel& level : levelsWithQuality(*this)) {
		const CQuality best =
			findBestFormQuality(*this, ActiveForms(level, classes, GrammarValue), ImpossibleQuality, admits);
		// A level with no fitting form is put down as FailureQuality, the same as in
		// CalculateSyntFormsQuality, so that the two sums can be compared.
		sum += best.IsPossible() ? best : FailureQuality;
	}
	return sum;
}

CGrammarValueSet CPreciseModel::GetGrammarValueForClasses(const CDynamicBitSet& classes) const
{
	CGrammarValueSet value = GrammarValue;
	if (classes == LexicalClasses || keepsValueWithClasses(*this, classes))
		return value;
	// Asks for a whole model of these classes, which may have to be built, hence the cheaper
	// checks before it. Intersecting keeps the result within the present value. If no such model
	// can be had, the value is cleared, and the caller must be ready for an empty set.
	if (const CPreciseModel* const narrowed = GenericModel->GetOrCreatePreciseModel(classes, GrammarValue))
		value.Intersect(narrowed->GrammarValue);
	else
		value.Clear();
	return value;
}

CQuality CPreciseModel::CalculateGrammarValueLoss(const CGrammarValueSet& value) const
{
	CQuality loss;
	// The own value costs nothing, whatever the expressions of the forms say, and the walk over
	// the levels is saved.
	if (value == GrammarValue)
		return loss;
	for (const CLevel& level : levelsWithQuality(*this))
		loss += calculateLevelLoss(*this, level, formAdmits(value));
	return loss;
}

CQuality CPreciseModel::CalculateSlotInstanceLoss(const CSurfaceSlotInstance& instance) const
{
	// A slot is opened by forms of the level of its category, so no other level can lose by it.
	const CLevel& level = GetLevel(instance.GetSlot().GetCategory());
	if (!level.HasQuality)
		return {};
	return calculateLevelLoss(*this, level, [&](const CSyntForm& form) { return OpensInstance(form, instance); });
}

CQuality CPreciseModel::CalculateRelationQuality(const CForm& form, const CSurfaceSlotInstance& instance,
                                                 std::uint16_t semanticSlot, const CGrammarValueSet& value,
                                                 const CSemanticClass& fillerClass, const CGrammarValueSet& fillerValue,
                                                 const CDynamicBitSet& classes) const
{
	// This is what comes back if no diathesis fits the semantic slot, the classes and the value of
	// the parent.
	CQuality best = FailureQuality;
	for (const CGenericDiathesisVariant& diathesis : form.GetDiathesesOf(instance)) {
		const CDiathesisRelation& relation = *diathesis.Relation;
		if (relation.GetSemanticSlot() != semanticSlot || !diathesis.Classes.Intersects(classes) ||
		    !CGrammarValueExpression::IsSatisfied(relation.GetParentExpression(), value))
			continue;
		const CFillerCondition condition = {relation.GetSemanticRestriction(), relation.GetRestrictingExpression()};
		// A diathesis that asks nothing of the filler settles the matter with the default quality,
		// and the rest need not be rated.
		if (condition == CFillerCondition())
			return {};
		best = std::max(best, GenericModel->GetQualityCalculator().CalculateDiathesisRestrictionQuality(
								  condition, fillerClass, &fillerValue, TUnfilledCore::Excluded));
	}
	return best;
}

CQuality CPreciseModel::CalculateSemanticSlotLoss(const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                                  const CSurfaceSlotInstance& instance,
                                                  const CSemanticSlot& semanticSlot,
                                                  const CGrammarValueSet& fillerValue,
                                                  const CSemanticClass& fillerClass) const
{
	const CSurfaceSlot& slot = instance.GetSlot();
	// A direct semantic slot holds whatever the form, so no better form has to be given up for it.
	if (slot.GetDirectSemanticSlots().Contains(semanticSlot.GetNumber()))
		return {};
	const CLevel& level = GetLevel(slot.GetCategory());
	if (!level.HasQuality)
		return {};

	CQuality best;
	CQuality chosen;
	std::optional<CQuality> chosenWithFiller;
	// Finds the form that is best together with the filler, and answers how far its own quality
	// falls short of the best form. Say form A has 0 and its relation -5, and form B has -1 and
	// its relation 0. The totals are -5 and -1, so B is chosen, the best own quality is 0, and the
	// loss is -1 - 0 = -1. The quality of the relation helps to choose but is not part of the
	// loss. Without a fitting form the loss is zero.
	for (const CForm& form : ActiveForms(level, classes, GrammarValue)) {
		if (!formAdmits(value)(*form.Form))
			continue;
		const CQuality quality = qualityOfForm(*this, form);
		const CQuality withFiller = quality + CalculateRelationQuality(form, instance, semanticSlot.GetNumber(), value,
		                                                               fillerClass, fillerValue, classes);
		// The first fitting form sets the value outright. Compared with the initial default
		// instead, a level of forms that are all below it would seem to have a better one.
		best = chosenWithFiller ? std::max(best, quality) : quality;
		// Only a strictly better total replaces the choice, so of equal totals the first one
		// counts.
		if (!chosenWithFiller || withFiller > *chosenWithFiller) {
			chosen = quality;
			chosenWithFiller = withFiller;
		}
	}
	return chosen - best;
}

CQuality CPreciseModel::CalculateSlotClassAbsenceLoss(const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                                      std::uint16_t slotClass) const
{
	const CLevel& level = GetLevel(GetDictionary().SurfaceSlotClasses()[slotClass]->GetCategory());
	CQuality best = ImpossibleQuality;
	CQuality bestWithout = ImpossibleQuality;
	CShortArray<TGrammeme, 8> grammemesWithout;
	for (const CForm& form : ActiveForms(level, classes, value)) {
		// In a level without quality all forms count alike, and only the question whether some
		// form lacks the slot class remains.
		const CQuality quality = level.HasQuality ? qualityOfForm(*this, form) : CQuality();
		best = std::max(best, quality);
		if (form.Form->CountSlotsOfClass(slotClass) == 0) {
			bestWithout = std::max(bestWithout, quality);
			grammemesWithout.push_back(form.Form->GetGrammeme());
		}
	}
	// Each form that is left opens a slot of the class, so the class cannot be absent.
	if (grammemesWithout.empty())
		return ImpossibleQuality;

	// The grammemes of these forms may cost the word forms of other levels, unless one of them needs no grammeme.
	const CQuality loss = bestWithout - best;
	if (std::ranges::find(grammemesWithout, UndefinedGrammeme) != grammemesWithout.end())
		return loss;
	CGrammarValueSet narrowed = value;
	if (!narrowed.RestrictCategoryToGrammemes(level.GetCategory(), grammemesWithout))
		return ImpossibleQuality;
	// No other level can lose if the grammemes have taken nothing from the value.
	if (narrowed == value)
		return loss;
	// Adds what the other levels lose to what this one loses: -1 here and -2 there make -3. One
	// level left without a form makes the whole impossible, so that case is kept out of the sum.
	const CQuality otherLoss = calculateLossOfOtherLevels(*this, level, classes, value, narrowed);
	return otherLoss.IsPossible() ? loss + otherLoss : ImpossibleQuality;
}
