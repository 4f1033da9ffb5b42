// The empty word that a link puts into a slot: it has the classes of its controller, in a form that fits there.

#include "dictionary/rules/CommonChild.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/control/ControlChecker.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// Builds the empty word for a link, from the choice of its model to the finished link or variant.
// BuildProformLink asks chooseProformModel for a model of the controller whose grammar value suits
// the slot, the rule and, where the values must agree, the places along the controlling chain. It
// then makes the proform, or reuses that of the owner, and tests the link on it. A new variant
// ends up on the proform of its owner, which is widened or replaced to suit both.
const CPreciseModel* findProformModelOf(const CPreciseConstituent& controller, const CGrammarValueSet& value)
{
	return controller.GetGenericModel().CreateRestrictedPreciseModel(controller.PreciseModel->LexicalClasses, value);
}

// Whether a proform may open the slot although its controller doesn't.
bool canProformLeaveSlotEmpty(const CPreciseModel& model, const CSurfaceSlot& slot)
{
	// A grammar slot without a filler class is refused outright, so the sentence value below
	// serves only slots of other types.
	if (!slot.CanStayEmpty() ||
	    (slot.GetFillerClass() == UndefinedClass && slot.GetType() == TSurfaceSlotType::Grammar))
		return false;
	const CGenericConstituentsGraph& graph = model.GenericModel->GetGraph();
	const CGrammarValueSet& filler = slot.GetFillerClass() != UndefinedClass
	                                     ? graph.GetGrammarValueByClass(slot.GetFillerClass())
	                                     : graph.SentenceGrammarValue;
	if (filler.IsNullOrClear())
		return false;
	CPreciseConstituent::CInstanceList instances;
	model.GetSlotVariantsOf(slot.GetNumber(), instances);
	// The instances of a slot may differ in what they accept; one that takes the filler is enough.
	return std::ranges::any_of(instances, [&](const CSurfaceSlotInstance* instance) {
		return instance->CheckFillerGrammarValue(filler, model.GrammarValue);
	});
}

CDynamicBitSet CollectAdmissibleSlots(const CControlHypothesis& hypothesis, const CPreciseModel& model)
{
	CDynamicBitSet ofController, opened, admissible;
	// With this flag a slot that the controller opens too is admitted without further tests. If
	// the model opens 3, 5 and 8, the controller opens 5 and only 8 can be left empty, the result
	// is 5 and 8.
	if (hypothesis.Model->HasRuleFlagB())
		hypothesis.Controller->PreciseModel->GetSlotObjectsOfKinds(AllSurfaceSlotTypes, ofController);
	model.GetSlotObjectsOfKinds(AllSurfaceSlotTypes, opened);
	for (const int slot : opened) {
		if (ofController.Contains(slot) || canProformLeaveSlotEmpty(model, model.GetSurfaceSlot(slot)))
			admissible.Add(slot);
	}
	return admissible;
}

// Whether one of the words that the controller stands for could take the place of the proform.
bool CheckControllersAcceptModel(const CControlHypothesis& hypothesis, const CPreciseModel& model,
                                 const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot)
{
	// The model was derived from this very controller, so there is nothing more to test. Otherwise
	// one suitable word is enough, and an empty list fails.
	if (hypothesis.Controllers.size() == 1 && hypothesis.Controllers[0] == hypothesis.Controller)
		return true;
	return std::ranges::any_of(hypothesis.Controllers, [&](const CPreciseConstituent* controller) {
		return CheckDerivedModelFiller(controller->GetGenericModel(), model, slot, parent.GrammarValue);
	});
}

void MergeProformGrammarValues(const CPreciseConstituent& controller, CPreciseConstituent& proform,
                               const CPreciseConstituent& other)
{
	// Values and classes are united first and the model is then made for both, so that the proform
	// fits the old variants as well as the new one. It is changed in place, because links and
	// places point to it.
	const CGrammarValueSet value = CGrammarValueSet::Union(proform.GrammarValue, other.GrammarValue);
	CDynamicBitSet classes = proform.LexicalClasses;
	classes.Unite(other.LexicalClasses);
	const CPreciseModel* const model = controller.GetGenericModel().CreateRestrictedPreciseModel(classes, value);
	Verify(model != nullptr, "two proforms of one controller have no model together");
	proform.ReplaceModelWithValues(*model, value, classes);
}

// All variants of a link have one proform, which allows what those of them need that pruning will leave.
void adaptProformToVariant(CPreciseNonTreeLink& owner, const CPreciseNonTreeLink& variant)
{
	const CPreciseConstituent& needed = *variant.Proform;
	// Has to be measured before AddVariant, which may swap the qualities. If the margin were 5, a
	// gain of 7 would replace the model, a gain of 2 would merge the two, and a loss of 5 or more
	// would change nothing, since PruneLinks drops such a variant.
	const CQuality gain = variant.Quality.Total() - owner.Quality.Total();
	if (gain > CControlChecker::PruningMargin)
		owner.Proform->ReplaceModelWithValues(*needed.PreciseModel, needed.GrammarValue, needed.LexicalClasses);
	else if (gain > -CControlChecker::PruningMargin)
		MergeProformGrammarValues(*owner.Controller, *owner.Proform, needed);
}

} // namespace

CPreciseNonTreeLink* CControlChecker::BuildProformLink(const CControlHypothesis& hypothesis,
                                                       CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
                                                       CPreciseNonTreeLink* owner)
{
	const CPreciseModel* const model = chooseProformModel(hypothesis, parent, slot);
	if (model == nullptr)
		return nullptr;

	// Stays null if the proform of the owner already has the chosen model. With an owner and
	// another model, it is a trial copy on which the new variant is judged.
	std::unique_ptr<CPreciseConstituent> made;
	if (owner == nullptr)
		made.reset(CPreciseConstituent::ConstructFromModel(*model));
	else if (owner->Proform->PreciseModel != model)
		made.reset(CPreciseConstituent::ConstructWithModel(*owner->Proform, *model));
	std::unique_ptr<CPreciseNonTreeLink> link = CreateLink(hypothesis, &parent, &slot, made ? *made : *owner->Proform);
	// On failure both the link and the constituent made for it are freed here, and the owner is
	// still untouched.
	if (link == nullptr || !meetsDescendantRuleOfSlot(*link))
		return nullptr;

	if (owner == nullptr) {
		// The place is entered while made still holds the address. RegisterLink, which comes next
		// in ObtainProformLink, insists on finding it.
		places[made.get()] = {&parent, &slot};
		made.release();
		return link.release();
	}
	if (made != nullptr) {
		adaptProformToVariant(*owner, *link);
		// The trial copy dies at the end of this method, so the variant must be moved to the
		// proform of its owner.
		link->Proform = owner->Proform;
	}
	// What comes back may be the owner, if the new variant proved better and took its place.
	return &AddVariant(*owner, *link.release());
}

// A moved or shared word brings its own children along.
bool CControlChecker::meetsDescendantRuleOfSlot(const CPreciseNonTreeLink& link) const
{
	// A slot without such a rule passes at once. The search is full here even before the final
	// pass.
	return link.ProformSlot->GetSlot().GetCheckDescendantRule() == nullptr ||
	       CheckSlotPathRestriction(*link.ProformParent, *link.ProformSlot,
	                                link.Model->IsMovementLike() ? *link.Controller : *link.Proform, TPathSearch::Full);
}

// --- Its model

const CPreciseModel* CControlChecker::chooseProformModel(const CControlHypothesis& hypothesis,
                                                         const CPreciseConstituent& parent,
                                                         const CSurfaceSlotInstance& slot) const
{
	// Starts from the value in the hypothesis and works on a copy, as the narrowing below changes
	// it.
	CGrammarValueSet value = hypothesis.ProformGrammarValue;
	if (!NarrowProformGrammarValue(hypothesis, parent, slot, value))
		return nullptr;
	const CPreciseModel* model = findProformModelOf(*hypothesis.Controller, value);
	// The pair is checked with the value of the model that was found, not with the one that was
	// asked for.
	if (model == nullptr ||
	    !hypothesis.Model->CheckGrammarValuePair(model->GrammarValue, hypothesis.ControllerGrammarValue))
		return nullptr;
	if (hypothesis.Model->HasRuleFlagB() && IsFreeOfEllipsisDemands(*hypothesis.Controller))
		model = RestrictToAdmissibleSlots(hypothesis, parent, slot, *model);
	// The words behind the controller are asked last, about the model in its final, restricted
	// form.
	return model != nullptr && CheckControllersAcceptModel(hypothesis, *model, parent, slot) ? model : nullptr;
}

bool CControlChecker::NarrowProformGrammarValue(const CControlHypothesis& hypothesis, const CPreciseConstituent& parent,
                                                const CSurfaceSlotInstance& slot, CGrammarValueSet& value) const
{
	if (!slot.RestrictFillerGrammarValue(value, parent.GrammarValue))
		return false;
	if (hypothesis.Model->ControllerAndProformHaveTheSameGrammarValue()) {
		// The walk through the places of the controller overwrites the categories that belong to a
		// place. They are saved here and put back afterwards, so that the proform keeps those of
		// its own slot.
		const CGrammarValueSet inOwnPlace = value;
		if (!NarrowThroughController({hypothesis.ControllerParent, hypothesis.ControllerSlot}, *hypothesis.Controller,
		                             value))
			return false;
		CopyCategoriesOfPlace(value, inOwnPlace);
	}
	// The rule comes last and sees the value after the slots have narrowed it.
	return hypothesis.Model->RestrictProformGrammarValue(value, hypothesis.ControllerGrammarValue);
}

// One value must do for all the places that a word has.
bool CControlChecker::NarrowThroughController(CPlace place, const CPreciseConstituent& controller,
                                              CGrammarValueSet& value) const
{
	CopyCategoriesOfPlace(value, controller.GrammarValue);
	for (const CPreciseNonTreeLink* const link : GetControllingChain(controller)) {
		if (!link->NarrowByProformSlots(value))
			return false;
		// Beyond a link that lets the two values differ, the earlier places have no say over this
		// one, so the walk may end with success.
		if (!link->Model->ControllerAndProformHaveTheSameGrammarValue())
			return true;
		// The place moves along with the chain, so that after the loop it is that of the last
		// controller. With an empty chain it is still the one passed in.
		place = {link->ControllerParent, link->ControllerSlot};
		CopyCategoriesOfPlace(value, link->Controller->GrammarValue);
	}
	// A last controller without a parent has no slot to satisfy.
	return place.Parent == nullptr || place.Slot->RestrictFillerGrammarValue(value, place.Parent->GrammarValue);
}

// False where the slots of the controller are not known yet, since it is itself restored from another word.
bool CControlChecker::IsFreeOfEllipsisDemands(const CPreciseConstituent& controller) const
{
	const CPreciseConstituent* word = &controller;
	for (const CPreciseNonTreeLink* const link : GetControllingChain(controller)) {
		if (!link->Model->HasRuleFlagB())
			return false;
		// Follows the chain to its end, so that the ellipsis items are those of the last
		// controller and not of a proform in between.
		word = link->Controller;
	}
	if (!word->IsOvert() || !word->HasEllipsisItems())
		return true;
	// One item that isn't ellipted and either replicates a class or needs the same lexeme is
	// enough for a demand.
	return std::ranges::none_of(word->PossibleItems, [&](int index) {
		const CEllipsisTemplateItem& item = *word->GetGenericModel().EllipsisItems[index];
		return !item.IsEllipted() && (item.IsClassReplicating() || item.NeedsSameLexeme());
	});
}

// A proform has no children of its own, so its forms must do with those of its controller.
const CPreciseModel* CControlChecker::RestrictToAdmissibleSlots(const CControlHypothesis& hypothesis,
                                                                const CPreciseConstituent& parent,
                                                                const CSurfaceSlotInstance& slot,
                                                                const CPreciseModel& model) const
{
	// The model passed in may serve elsewhere and is const, so the forms are filtered in a copy.
	CPreciseModel restricted = model;
	if (!restricted.FilterSlotFormsBySlotSet(CollectAdmissibleSlots(hypothesis, model)))
		return nullptr;
	// If the value hasn't changed, the given model is returned, not the local copy, whose address
	// would be dead after the return.
	if (restricted.GrammarValue == model.GrammarValue)
		return &model;
	// With fewer forms the value may be narrower, so slot, chain and rule are applied once more
	// before a model is looked up for it.
	if (!NarrowProformGrammarValue(hypothesis, parent, slot, restricted.GrammarValue))
		return nullptr;
	return findProformModelOf(*hypothesis.Controller, restricted.GrammarValue);
}
