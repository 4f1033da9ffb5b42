// A constituent keeps changing after its main check. Each change rates anew only what depends on it.

#include "syntax/precise/PreciseConstituent.h"

#include "dictionary/forms/SyntParadigm.h"
#include "syntax/punctuation/PrecisePunctuation.h"
#include "syntax/word_order/OrderChecker.h"

// False comes only in strict mode. It leaves the constituent half updated, with components dropped
// and not yet rated again, so it shouldn't be used further. Tolerant mode passes over failed
// filters and runs to the end.
bool CPreciseConstituent::Reevaluate(TCheckMode mode)
{
	using enum TProperComponent;
	// What isn't listed is dropped before the steps below rate it again. SyntForms and
	// MissingRequiredSlots come back through Add, so an old value left here would be counted as
	// well.
	ProperQuality.KeepOnly({GenericModel, Ellipsis, RequiredFiller, Punctuation, LinearOrder, SurfaceTreeStatistics,
	                        CoreLength, LinkLengthAndLinearOrder, LexemeNGramms});
	if (HasGrammarDependentSlotPunctuation(*this)) {
		CSlotPunctuationTable ofSlots(*this);
		UpdatePunctuationQuality(*this, ofSlots);
	}

	for (int slot = 0; slot < ChildCount(); ++slot) {
		if (!RefilterSlotFillersBySemanticLinks(slot) && mode == TCheckMode::Strict)
			return false;
	}
	// The call answers the slot to go on from, which lets a conjunction group be rated as a whole.
	// The answer must lie beyond the given slot, or the loop won't end.
	for (int slot = 0; slot < ChildCount();)
		slot = EvaluateConjunctionGroup(slot);
	// The first filler of a slot is its head, so the sorting waits until filters and conjunctions
	// have had their say.
	for (int slot = 0; slot < ChildCount(); ++slot)
		SortFillerVariants(slot);
	bool isHeadChanged = false;
	if (!FilterConflictingSemanticSlots(TFillerLists::Duplicated, NoSlot, isHeadChanged) && mode == TCheckMode::Strict)
		return false;

	UpdateLexicalVariantQuality();
	if (IsOvert()) {
		ProperQuality.Add(SyntForms, CalculateSlotFormsQuality() +
		                                 PreciseModel->CalculateSyntFormsQualityFor(LexicalClasses, GrammarValue));
		ProperQuality.Add(MissingRequiredSlots, CalculateMissingRequiredSlotsQuality());
	}
	UpdateConjunctionQuality();
	UpdateChildrenState();
	return true;
}

bool CPreciseConstituent::RecheckLinearOrder()
{
	if (!IsOvert())
		return true;
	const CQuality order = COrderChecker(*PreciseModel, GenericConstituent).CheckConstituent(*this, SyntacticFormsMask);
	// The filter works on a copy, so a refusal leaves GrammarValue as it was.
	CGrammarValueSet value = GrammarValue;
	if (order.IsFailed() ||
	    !GetGenericModel().Paradigm->FilterGrammarValueBySelectedVariants(SyntacticFormsMask, value))
		return false;
	SetGrammarValue(value);
	ProperQuality.Set(TProperComponent::LinearOrder, order + CalculateBestSyntFormQuality());
	return true;
}

bool CPreciseConstituent::ApplyLinearOrderConstraint(CNonTreeLinkSpan links)
{
	if (!IsOvert())
		return true;
	TOrderRuleMask rules = 0;
	const CQuality order =
		COrderChecker(*PreciseModel, GenericConstituent).AssignPositionGrammemes(*this, links, rules);
	if (order.IsFailed())
		return false;
	// The new rules are taken over only after success. Statistics are rated again only if the mask
	// really differs: going from 6 to 2 does it, from 6 to 6 does not.
	if (std::exchange(SyntacticFormsMask, rules) != rules)
		UpdateStatisticsComponents();
	ProperQuality.Set(TProperComponent::LinearOrder, order + CalculateBestSyntFormQuality());
	return true;
}

void CPreciseConstituent::UpdateChildLinkQualities()
{
	UpdateConjunctionQuality();
	UpdateStatisticsComponents();
	for (int slot = 0; slot < ChildCount(); ++slot) {
		// Only slots whose components have changed can need a new order.
		if (UpdateConjunctionComponents(slot))
			SortFillerVariants(slot);
	}
}

void CPreciseConstituent::SetCapitalization(CTextCapitalizations capitalization)
{
	ParentCapitalization = capitalization;
	const TSentencePosition position = ClassifyCapitalizationMatch(GetGenericModel(), capitalization);
	// The parent's capitalization is stored in any case, but the lexical quality is rated again
	// only when the class of the match changes.
	if (std::exchange(CapitalizationClass, position) != position && IsOvert())
		UpdateLexicalVariantQuality();
}

void CPreciseConstituent::ReplaceModel(const CPreciseModel& model)
{
	ReplaceModelWithValues(model, GrammarValue, LexicalClasses);
}

void CPreciseConstituent::ReplaceModelWithValues(const CPreciseModel& model, const CGrammarValueSet& value,
                                                 const CDynamicBitSet& classes)
{
	// LexicalClasses holds indices into the generic model, so they keep their meaning only if both
	// precise models share it.
	Verify(model.GenericModel == PreciseModel->GenericModel, "a constituent is given the model of another word");
	CDynamicBitSet left = classes;
	left.Intersect(model.LexicalClasses);
	// Compared before LexicalClasses is overwritten; afterwards the difference couldn't be seen.
	const bool areClassesChanged = left != LexicalClasses;
	SetGrammarValue(CGrammarValueSet::Intersection(value, model.GrammarValue));
	LexicalClasses = std::move(left);
	PreciseModel = &model;
	if (!IsOvert())
		return;
	// The lower of the two qualities stays, so changing the model never raises this component.
	ProperQuality.Set(TProperComponent::SyntForms,
	                  std::min(ProperQuality[TProperComponent::SyntForms], model.CalculateSyntFormsQuality()));
	if (areClassesChanged)
		UpdateLexicalVariantQuality();
}

bool CPreciseConstituent::RestrictLexicalClasses(const CDynamicBitSet& classes)
{
	// Classes {1, 3} restricted to {5} fail, to {1, 3, 7} stay as they are, and to {3, 5} become
	// {3}. Both refusals come before the first assignment, so false means that nothing has
	// changed.
	if (!LexicalClasses.Intersects(classes))
		return false;
	if (LexicalClasses.IsSubsetOf(classes))
		return true;
	CDynamicBitSet left = LexicalClasses;
	left.Intersect(classes);
	CGrammarValueSet value = GrammarValue;
	if (!value.IntersectCheckingCategories(PreciseModel->GetGrammarValueForClasses(left)))
		return false;
	SetGrammarValue(value);
	LexicalClasses = std::move(left);
	return true;
}

void CPreciseConstituent::RecalculateAgreementQualities()
{
	for (int slot = 0; slot < ChildCount(); ++slot)
		UpdateAgreementComponents(slot);
}
