/*
 * Decides whether a link of control that a search proposes can stand, and which values and classes
 * are left to its controllers and its proform. CheckGrammarValues unites the controllers, filters
 * the result by the model and the rule, drops the classes that no longer fit, and then tests a
 * pronoun or prepares a supplied proform. The steps share the result fields and change them in
 * place, so their order matters, and after a false answer the fields may be half narrowed.
 * CanPassLink stands apart and bounds the walks that lead to a hypothesis.
 */
#include "syntax/control/GraphControlHypothesis.h"

#include "syntax/control/SlotRules.h"

namespace {

TGrammeme defaultForGraphHypothesis(const CGrammarValueSet& value, TGrammarCategory CMainHeader::*category)
{
	return CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category);
}

// The controller's own, but for what belongs to its place.
CGrammarValueSet repeatValueOfControllers(CGrammarValueSet value)
{
	const CMainHeader& header = CMainHeader::Of(&value.GetCategoryTable());
	// The copy gets these three categories open again, whatever the controller had there;
	// prepareProformGrammarValue then settles presence and ellipsis itself.
	for (const TGrammarCategory category :
	     {header.PresenceCategory, header.CommonChildCategory, header.EllipsisCategory})
		value.SetCategoryFull(category);
	Verify(value.HasOtherValuesInCategory(defaultForGraphHypothesis(value, &CMainHeader::PresenceCategory)),
	       "the grammar has no value for a word that is left out");
	return value;
}

// Any form of the controller's classes, outside of coordination. The null set if they have none.
CGrammarValueSet openValueOfControllers(const CGenericModel& model, const CGrammarValueSet& ofControllers)
{
	// To make the companion only fills a cache.
	const CGenericModel* const companion = const_cast<CGenericModel&>(model).GetCompanionModel();
	if (companion == nullptr)
		return {};
	CGrammarValueSet value = model.RestrictParadigmGrammarValue(ofControllers);
	// The paradigm and the companion must both allow a form, so this keeps what they share.
	value.Intersect(companion->GrammarValue);
	for (const auto category : {&CMainHeader::ConjunctionHeadCategory, &CMainHeader::NoConjunctionCategory,
	                            &CMainHeader::CoordinationCategory, &CMainHeader::DoubleConjunctionCategory})
		value.SelectGrammeme(defaultForGraphHypothesis(value, category));
	return value;
}

int getCostOfPassing(const CBaseNonTreeLink& link) { return link.SharesCommonChild() ? 1 : 5; }

int getCostOfPassing(const CGraphControlHypothesis::CPassedLinks& links)
{
	int cost = 0;
	for (const CBaseNonTreeLink* const link : links)
		cost += getCostOfPassing(*link);
	return cost;
}

} // namespace

bool CGraphControlHypothesis::CanPassLink(const CGraphNonTreeLink& link) const
{
	constexpr int MaxCost = 13;
	// Of the governing link only the links that it goes through are counted, neither itself nor
	// its additional dependencies.
	const int inherited = GoverningLink != nullptr ? getCostOfPassing(GoverningLink->GoesThrough) : 0;
	const int own = getCostOfPassing(GoesThrough) + getCostOfPassing(AdditionalDependencies);
	// Two plain links cost 10, which leaves room for three that share a common child, 13 in all; a
	// third plain one would make 15 and is refused. A link with an equal model is refused at any
	// cost.
	return inherited + own + getCostOfPassing(link) <= MaxCost && !link.Model->IsEqual(*Model);
}

bool CGraphControlHypothesis::CheckGrammarValues()
{
	Verify(Model != nullptr && !Controllers.empty(), "a hypothesis lacks its model or its controllers");
	uniteControllers();
	if (!Model->CheckControllerGrammarValue(ControllerGrammarValue) || !restrictControllerByRule() ||
	    !ReconcileControllerClasses())
		return false;

	using enum CNonTreeLinkModel::TControllerKind;
	switch (Model->GetControllerKind()) {
	case Pronoun: {
		Verify(RuleVariant != nullptr, "a pronoun is controlled without a rule");
		const CGrammarValueSet& pronouns = FindVariantGrammarValue(*GetControllerGenericModel(), *RuleVariant);
		return !pronouns.IsNull() && RuleVariant->CheckGrammarValues(pronouns, ControllerGrammarValue);
	}
	case Proform:
		return prepareProformGrammarValue();
	case Constituent:
		return true;
	}
	GenerateInternalError("a proform of an unknown kind");
}

void CGraphControlHypothesis::uniteControllers()
{
	const CPreciseConstituent& first = *Controllers[0];
	ControllerClasses.Clear();
	ControllerGrammarValue = {};
	for (const CPreciseConstituent* const controller : Controllers) {
		// GetControllerGenericModel reads only the first controller, so it must speak for all of
		// them.
		Verify(&controller->GetGenericModel() == &first.GetGenericModel() &&
		           controller->GenericConstituent == first.GenericConstituent,
		       "the controllers of a hypothesis are different words");
		ControllerGrammarValue.Unite(controller->GrammarValue);
		ControllerClasses.Unite(controller->LexicalClasses);
	}
}

bool CGraphControlHypothesis::restrictControllerByRule()
{
	CGrammarValueSet& value = ControllerGrammarValue;
	// Without a rule only a link of a common child narrows anything: its controllers must keep
	// some value other than the default of that category.
	if (RuleVariant == nullptr) {
		return Model->GetModelType() != TNonTreeLinkType::CommonChild ||
		       value.ExcludeGrammeme(defaultForGraphHypothesis(value, &CMainHeader::CommonChildCategory));
	}
	// The owner's expression applies only where the owner is the sole controller.
	const bool isOwner = Controllers.size() == 1 && Controllers[0] == SlotOwner;
	return CGrammarValueExpression::Filter(RuleVariant->GetControllerExpression(), value) &&
	       (!isOwner || CGrammarValueExpression::Filter(RuleVariant->GetOwnerExpression(), value));
}

// The rule may have left no value to some classes. The others then say what remains.
bool CGraphControlHypothesis::ReconcileControllerClasses()
{
	const auto valueOfClass = [&model = *GetControllerGenericModel()](int index) {
		CDynamicBitSet single;
		single.Add(index);
		return model.GetGrammarValueForClasses(single);
	};
	const auto agrees = [&](int index) { return ControllerGrammarValue.Agrees(valueOfClass(index)); };
	if (ControllerClasses.Count() <= 1)
		return true;
	// As long as every class still agrees, value and classes stay untouched.
	const auto firstLost = std::ranges::find_if_not(ControllerClasses, agrees);
	if (firstLost == ControllerClasses.end())
		return true;
	ControllerClasses.Remove(*firstLost);

	CDynamicBitSet kept;
	CGrammarValueSet ofKept;
	for (const int index : ControllerClasses) {
		// Each class starts from a fresh copy, so the classes don't narrow each other. If 5 is
		// lost from {2, 5, 7}, then 2 and 7 are tried apart and the values of those that pass are
		// united.
		CGrammarValueSet value = ControllerGrammarValue;
		if (value.IntersectCheckingCategories(valueOfClass(index))) {
			kept.Add(index);
			ofKept.Unite(value);
		}
	}
	ControllerClasses = std::move(kept);
	if (ofKept.IsNull())
		return false;
	ControllerGrammarValue = std::move(ofKept);
	return true;
}

bool CGraphControlHypothesis::prepareProformGrammarValue()
{
	CGrammarValueSet& value = ProformGrammarValue;
	value = Model->ControllerAndProformHaveTheSameGrammarValue()
	            ? repeatValueOfControllers(ControllerGrammarValue)
	            : openValueOfControllers(*GetControllerGenericModel(), ControllerGrammarValue);
	// The proform is a word left out, so the default of presence must go and something else must
	// remain.
	if (value.IsNull() || !value.ExcludeGrammeme(defaultForGraphHypothesis(value, &CMainHeader::PresenceCategory)))
		return false;
	value.SelectGrammeme(defaultForGraphHypothesis(value, &CMainHeader::EllipsisCategory));
	return Model->RestrictProformGrammarValue(value, ControllerGrammarValue);
}
