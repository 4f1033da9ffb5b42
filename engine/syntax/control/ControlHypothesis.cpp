/*
 * Decides whether a candidate can be a controller, and which grammar value its proform gets.
 * Prepare clears what an earlier controller left, takes the value from the constituent at which
 * the chain of equal values ends, and narrows it by place, rule and lexical classes. Only then
 * does it turn to the pronoun or proform that the model asks for. The steps pass their results on
 * through ControllerGrammarValue, Controllers and ControllerClasses, so their order matters.
 * GetAdjustedControllerGrammarValue builds on a finished Prepare, and IsSlotTakenInBaseChain on
 * the base link.
 */
#include "syntax/control/ControlHypothesis.h"

#include "dictionary/rules/CommonChild.h"
#include "syntax/control/ControlChecker.h"

namespace {

// They tell of the place in which a word stands, and not of the word.
void copyTransferCategories(CGrammarValueSet& value, const CGrammarValueSet& place)
{
	const CMainHeader& header = CMainHeader::Of(&value.GetCategoryTable());
	CopyCategoriesOfPlace(value, place);
	value.CopyCategory(header.ControlledProformCategory, place);
	value.CopyCategory(header.OrderPositionCategory, place);
}

// A proform that only repeats the value of its controller is not the one to ask.
const CPreciseConstituent& findGrammarValueSource(const CPreciseConstituent& controller, const CControlChecker& checker)
{
	const CPreciseConstituent* source = &controller;
	// Stops at the first link that does not keep the value, even if later ones would. If a keeps
	// it and b does not, the controller of a is the source. Without a chain the controller is its
	// own source.
	for (const CPreciseNonTreeLink* const link : checker.GetControllingChain(controller)) {
		if (!link->Model->ControllerAndProformHaveTheSameGrammarValue())
			break;
		source = link->Controller;
	}
	return *source;
}

CGrammarValueSet getValueOfSingleClass(const CPreciseConstituent& word, int classIndex)
{
	CDynamicBitSet single;
	single.Add(classIndex);
	return word.GetGenericModel().GetGrammarValueForClasses(single);
}

} // namespace

bool CControlHypothesis::Prepare(const CControlChecker& checker)
{
	Verify(Model != nullptr, "a hypothesis of control has no model");
	// The adjusted value must be null again, or GetAdjustedControllerGrammarValue would go on
	// giving that of the controller before.
	ProformGrammarValue = adjustedControllerGrammarValue = {};
	Controllers.clear();
	ControllerClasses.clear();
	VisitedStates.clear();

	const CPreciseConstituent& source = findGrammarValueSource(*Controller, checker);
	if (!takeControllerGrammarValue(source, checker) || !narrowControllerByRule())
		return false;
	CShortArray<const CPreciseConstituent*, 8> visited;
	CollectControllers(*Controller, checker, visited);
	// With no word to hand on a class, there is nothing that the proform could stand for.
	if (Controllers.empty() || !NarrowByControllerClasses(source))
		return false;

	switch (Model->GetControllerKind()) {
	case CNonTreeLinkModel::TControllerKind::Pronoun:
		return hasFittingPronoun();
	case CNonTreeLinkModel::TControllerKind::Proform:
		return prepareProformGrammarValue(checker);
	case CNonTreeLinkModel::TControllerKind::Constituent:
		return true;
	}
	GenerateInternalError("a proform of an unknown kind");
}

// --- The controller

bool CControlHypothesis::takeControllerGrammarValue(const CPreciseConstituent& source, const CControlChecker& checker)
{
	// A source other than the controller stands elsewhere in the tree, so its categories of place
	// are replaced by those of the controller, and the place then narrows the value anew.
	ControllerGrammarValue = source.GrammarValue;
	if (&source == Controller)
		return true;
	copyTransferCategories(ControllerGrammarValue, Controller->GrammarValue);
	return narrowByControllerPlace(ControllerGrammarValue, checker);
}

bool CControlHypothesis::narrowByControllerPlace(CGrammarValueSet& value, const CControlChecker& checker) const
{
	// A controller that is itself a controlled proform is narrowed by the slots of its link.
	// Otherwise its own slot decides, which must be set whenever there is a parent. Without a
	// parent nothing is narrowed.
	if (const CPreciseNonTreeLink* const link = checker.GetKind1ControllingLink(*Controller))
		return link->NarrowByProformSlots(value);
	return ControllerParent == nullptr ||
	       ControllerSlot->RestrictFillerGrammarValue(value, ControllerParent->GrammarValue);
}

bool CControlHypothesis::narrowControllerByRule()
{
	if (!Model->CheckControllerGrammarValue(ControllerGrammarValue))
		return false;
	if (RuleVariant == nullptr) {
		return Model->GetModelType() != TNonTreeLinkType::CommonChild ||
		       ControllerGrammarValue.ExcludeGrammeme(CGrammarCategory::GetDefaultGrammemeOf(
				   &ControllerGrammarValue.GetCategoryTable(), &CMainHeader::CommonChildCategory));
	}
	// When the controller is also the owner of the slot, it has to meet both expressions, and the
	// second filters what the first has left.
	return CGrammarValueExpression::Filter(RuleVariant->GetControllerExpression(), ControllerGrammarValue) &&
	       (ProformParent != Controller ||
	        CGrammarValueExpression::Filter(RuleVariant->GetOwnerExpression(), ControllerGrammarValue));
}

void CControlHypothesis::CollectControllers(CPreciseConstituent& candidate, const CControlChecker& checker,
                                            CShortArray<const CPreciseConstituent*, 8>& visited)
{
	// Ends loops, and keeps a word reached by two ways from being added twice. If A gets its class
	// from B and B from A, the second visit to A stops here.
	if (!AddOnce(visited, &candidate))
		return;

	// Among the links that this one builds on, the controller of the candidate is settled.
	for (const CBaseNonTreeLink* link = BaseLink; link != nullptr; link = link->BaseLink) {
		// The nearest base link that matches decides alone: the candidate itself is not added, and
		// its other links are not followed.
		if (link->Proform == &candidate && link->Model->IsClassReplicating())
			return CollectControllers(*link->AsPrecise()->Controller, checker, visited);
	}

	// A word that must get its class from a controller has none to hand on.
	if (candidate.PreciseModel->HasNoNonReferentialControlledClass()) {
		Controllers.push_back(&candidate);
		// Words with the same generic model share one entry. Classes 0 of one and 2 of another
		// become 0 and 2.
		ControllerClasses[&candidate.GetGenericModel()].Unite(candidate.LexicalClasses);
	}
	for (const CPreciseNonTreeLink* const link : checker.GetClassReplicatingLinksOf(candidate))
		CollectControllers(*link->Controller, checker, visited);
}

// Drops the classes that the value rules out, and leaves of the value what the others allow.
bool CControlHypothesis::NarrowByControllerClasses(const CPreciseConstituent& source)
{
	if (source.LexicalClasses.Count() < 2)
		return true;
	CGrammarValueSet value = ControllerGrammarValue;
	// The classes are compared with the source, so the value must carry the categories of the
	// place where the source stands. They are exchanged back further down.
	if (&source != Controller)
		copyTransferCategories(value, source.GrammarValue);
	if (std::ranges::all_of(source.LexicalClasses,
	                        [&](int index) { return value.Agrees(getValueOfSingleClass(source, index)); }))
		return true;

	CDynamicBitSet kept;
	CGrammarValueSet united;
	// Starts from a fresh copy for each class, as the intersection changes it. If classes 0 and 2
	// of 0, 1, 2 fit, both are kept, and the value becomes the union of their two intersections.
	for (const int index : source.LexicalClasses) {
		CGrammarValueSet ofClass = value;
		if (ofClass.IntersectCheckingCategories(getValueOfSingleClass(source, index))) {
			kept.Add(index);
			united.Unite(ofClass);
		}
	}
	if (kept.IsEmpty())
		return false;

	if (&source != Controller)
		copyTransferCategories(united, ControllerGrammarValue);
	ControllerGrammarValue = std::move(united);
	// The source need not be among the collected controllers, so there may be no entry to narrow.
	// Entries of other models stay as they are.
	if (CDynamicBitSet* const classes = ControllerClasses.Find(&source.GetGenericModel()))
		classes->Intersect(kept);
	return true;
}

// --- The proform

bool CControlHypothesis::hasFittingPronoun() const
{
	Verify(RuleVariant != nullptr, "a pronoun is controlled without a rule");
	// A null value means that the variant offers no pronoun for this word, so the controller is
	// refused.
	const CGrammarValueSet& pronouns = FindVariantGrammarValue(Controller->GetGenericModel(), *RuleVariant);
	return !pronouns.IsNull() && RuleVariant->CheckGrammarValues(pronouns, ControllerGrammarValue);
}

// What can't be selected or narrowed here is noticed when the proform gets its model.
bool CControlHypothesis::prepareProformGrammarValue(const CControlChecker& checker)
{
	const CGenericModel& word = Controller->GetGenericModel();
	// To make the companion only fills a cache.
	const CGenericModel* const companion = const_cast<CGenericModel&>(word).GetCompanionModel();
	if (companion == nullptr)
		return false;

	CGrammarValueSet& value = ProformGrammarValue;
	value = word.RestrictParadigmGrammarValue(ControllerGrammarValue);
	value.Intersect(companion->GrammarValue);
	const CMainHeader& header = word.GetDictionary().Header();
	// Unlike the narrowing around it, this step can refuse the controller at once.
	if (!value.ExcludeGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::PresenceCategory)))
		return false;
	SelectFixedGrammemes(value);

	if (Model->GetModelType() == TNonTreeLinkType::CommonChild) {
		value.SelectGrammeme(IsOfLeftConjunct ? header.LeftChildGrammeme : header.RightChildGrammeme);
		narrowByControllerPlace(value, checker);
	} else {
		// The place of the controller binds the proform only if both have the same value;
		// otherwise the proform may differ from what that place allows.
		if (Model->ControllerAndProformHaveTheSameGrammarValue())
			narrowByControllerPlace(value, checker);
		value.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::ControlledProformCategory));
	}
	return Model->RestrictGrammarValuePair(value, ControllerGrammarValue);
}

const CGrammarValueSet& CControlHypothesis::GetAdjustedControllerGrammarValue()
{
	// Null marks a value not yet worked out. It is kept until the next Prepare, so a later change
	// to either of the two values it is made from does not show.
	if (adjustedControllerGrammarValue.IsNull()) {
		adjustedControllerGrammarValue = ControllerGrammarValue;
		copyTransferCategories(adjustedControllerGrammarValue, ProformGrammarValue);
	}
	return adjustedControllerGrammarValue;
}

bool CControlHypothesis::IsSlotTakenInBaseChain(const CPreciseConstituent& parent, std::uint16_t surfaceSlot) const
{
	if (BaseLink == nullptr)
		return false;
	// A slot filled by the base chain does not count as taken when a common child is shared beside
	// another child of the same parent that the base link shares.
	const bool isSharedBesideBase = Model->GetModelType() == TNonTreeLinkType::CommonChild &&
	                                BaseLink->SharesAnotherChildOf(ControllerParent, *Controller);
	return !isSharedBesideBase && BaseLink->AttachesSubstitutedAt(parent, surfaceSlot);
}
