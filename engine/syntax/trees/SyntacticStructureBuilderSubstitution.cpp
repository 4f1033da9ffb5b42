// A proform with a controller gets a model with the classes of that controller, in the forms that its own place and its
// own children allow. The controller may be such a proform in turn.

#include "syntax/trees/SyntacticStructureBuilder.h"

#include "context/EngineContext.h"
#include "dictionary/rules/CommonChild.h"
#include "semantics/structure/Constituent.h"

namespace {

// Narrows the value of a proform as if it stood in the place of its controller, and so on back to a word of the text.
bool PropagateControllerCategories(const CPreciseNonTreeLink& link, const CPreciseNonTreeLinks& links,
                                   CShortArray<const CPreciseNonTreeLink*, 8>& visited, CGrammarValueSet& value)
{
	// A link met before has already had its say, so it raises no objection. This also ends the
	// walk when controllers form a ring.
	if (!AddOnce(visited, &link))
		return true;

	const CPreciseConstituent& controller = *link.Controller;
	CopyCategoriesOfPlace(value, controller.GrammarValue);
	if (link.ControllerParent != nullptr) {
		// The slot restricts both values, so the parent's is copied and the tree stays unchanged.
		CGrammarValueSet parentValue = link.ControllerParent->GrammarValue;
		if (!link.ControllerSlot->RestrictFillerAndParentGrammarValues(value, parentValue))
			return false;
	}
	// An overt controller ends the walk. Otherwise it goes on through the links in which this
	// controller is itself the proform, as far as their models demand the same grammar value; if
	// there are none, the value stands.
	return controller.IsOvert() || std::ranges::all_of(links, [&](const CPreciseNonTreeLink* earlier) {
			   return earlier->Proform != &controller ||
		              !earlier->Model->ControllerAndProformHaveTheSameGrammarValue() ||
		              PropagateControllerCategories(*earlier, links, visited, value);
		   });
}

bool narrowByPlacesOfControllers(const CBaseNonTreeLink& link, const CPreciseNonTreeLinks& links,
                                 CGrammarValueSet& value)
{
	if (link.AsPrecise() == nullptr || !link.Model->ControllerAndProformHaveTheSameGrammarValue())
		return true;
	// The walk leaves the categories of place of the last controller in the value. The proform's
	// own are put back afterwards, while the narrowing of the other categories remains.
	const CGrammarValueSet own = value;
	CShortArray<const CPreciseNonTreeLink*, 8> visited;
	if (!PropagateControllerCategories(*link.AsPrecise(), links, visited, value))
		return false;
	CopyCategoriesOfPlace(value, own);
	return true;
}

} // namespace

// Derives the model once for each proform and remembers it, so a second link with the same proform
// gets the answer found for the first. An entry has three states: without a value while the
// derivation is running, nullptr when it failed, and otherwise the model.
const CPreciseModel* CSyntacticStructureBuilder::GetSubstitutedModel(const CBaseNonTreeLink& link)
{
	if (const auto* const known = SubstitutedModels.Find(link.Proform)) {
		Verify(known->has_value(), "proforms get their classes from each other");
		return **known;
	}
	// The empty entry must exist before the derivation starts, since that may come back here for
	// the controller. Meeting an entry still without a value means that the proforms depend on
	// each other in a ring, which the check above reports.
	std::optional<const CPreciseModel*>& answer = SubstitutedModels[link.Proform];

	CGrammarValueSet controllerValue;
	const CPreciseModel* const raw = DeriveSubstitutedModel(link, controllerValue);
	const CPreciseModel* model = raw != nullptr ? FinishSubstitutedModel(link, *raw, controllerValue) : nullptr;
	// In an emergency a model that was derived but didn't survive the narrowing is still used as
	// it was derived. Only if there is none does the proform's own come into question.
	if (model == nullptr && IsEmergency)
		model = raw != nullptr ? raw : getEmergencyModel(link);
	answer = model;
	return model;
}

// The proform's own; but not even then may a pronoun have a controller and none of its classes.
const CPreciseModel* CSyntacticStructureBuilder::getEmergencyModel(const CBaseNonTreeLink& link)
{
	const CPreciseModel* const own = link.Proform->PreciseModel;
	const bool isPronoun = link.Model->GetControllerKind() == CBaseNonTreeLink::TControllerKind::Pronoun;
	return !isPronoun || own->IsSubstitutedPronoun() ? own : nullptr;
}

// Besides the model it hands back the grammar value of the controller, which
// FinishSubstitutedModel needs. That is set whenever a model is returned.
const CPreciseModel* CSyntacticStructureBuilder::DeriveSubstitutedModel(const CBaseNonTreeLink& link,
                                                                        CGrammarValueSet& controllerValue)
{
	const CPreciseModel* controller = nullptr;
	if (const CPreciseNonTreeLink* const inner = link.AsPrecise()) {
		// If the controller is substituted too, its own model is settled first. In a chain where C
		// takes its classes from B and B from the word A, the request for C leads to B, which
		// reads the model of A. A failure anywhere in the chain fails all that depend on it.
		const CBaseNonTreeLink* const earlier = FindSubstitutingLink(*inner->Controller);
		controller = earlier != nullptr ? GetSubstitutedModel(*earlier) : inner->Controller->PreciseModel;
		if (controller == nullptr)
			return nullptr;
	}
	controllerValue = controller != nullptr ? controller->GrammarValue : link.GetControllerGrammarValue();

	// A rule that names classes restricts the proform to them first, and the derivation then
	// starts from the restricted copy.
	const bool namesClasses = link.Model->GetRuleOwner() != nullptr || !link.Model->GetRuleObjectList().empty();
	const CPreciseModel* const proform =
		namesClasses ? RestrictProformModelByRuleObjects(link, controllerValue) : link.Proform->PreciseModel;
	if (proform == nullptr)
		return nullptr;
	if (controller != nullptr)
		return deriveFromController(link, *proform, *controller);

	// Links with a precise controller have all returned by now, so this one is external. Its
	// controller offers a semantic class instead of a model, and without a class nothing can be
	// derived.
	const CSemanticClass* const meaning = link.AsExternal()->Controller->Class;
	CPreciseModel* const derived =
		meaning != nullptr ? proform->CreateDerivedModel(*meaning, controllerValue) : nullptr;
	if (derived != nullptr)
		NodesOfTree->Models.push_back(derived);
	return derived;
}

const CPreciseModel* CSyntacticStructureBuilder::deriveFromController(const CBaseNonTreeLink& link,
                                                                      const CPreciseModel& proform,
                                                                      const CPreciseModel& controller)
{
	// Where the link doesn't hand on classes, the controller contributes none, and the proform's
	// model is returned with whatever the rule has already taken from it.
	if (!link.Model->IsClassReplicating())
		return &proform;

	// An empty word repeats its controller; any other proform keeps its own paradigm.
	if (link.AttachesProform() && !link.IsOfType(TNonTreeLinkType::Elliptic)) {
		// The forms must suit the place of the proform, but its class categories describe the
		// empty word and not the controller. They are opened fully so that they don't rule out the
		// controller's classes.
		CGrammarValueSet value = link.Proform->GrammarValue;
		value.SetCategoriesOfKindsFull(
			{TGrammarCategoryKind::ClassifyingForLexicalClass, TGrammarCategoryKind::Idiomatic});
		return controller.GenericModel->CreateRestrictedPreciseModel(controller.LexicalClasses, value);
	}

	const CGenericModel& place = *proform.GenericModel;
	const CGenericModel* const generic = controller.GenericModel->GetOrCreateDerivedModel(place, place.DerivedKey);
	if (generic == nullptr) {
		GetCurrentDebugLog().AddNodeNamePrefix(u"* ");
		return nullptr;
	}
	const CPreciseModel* const cached = proform.FindDerivedModel(*generic, controller.LexicalClasses);
	if (cached == nullptr)
		return nullptr;
	// The model found may serve other proforms too, so OriginalModel is set on a copy.
	CPreciseModel& derived = copyModel(*cached);
	derived.OriginalModel = &proform;
	return &derived;
}

const CPreciseModel*
CSyntacticStructureBuilder::RestrictProformModelByRuleObjects(const CBaseNonTreeLink& link,
                                                              const CGrammarValueSet& controllerValue)
{
	const CPreciseConstituent& proform = *link.Proform;
	CGrammarValueSet value = proform.GrammarValue;
	if (!link.Model->RestrictProformGrammarValue(value, controllerValue))
		return nullptr;

	CArray<const CSemanticClass*> namedClasses;
	link.Model->CollectRuleObjects(namedClasses);
	CDynamicBitSet classes;
	// A class qualifies if it descends from any of the named ones and the proform already has it.
	// If the named classes select {1, 4} and {4, 7} and the proform has {4, 7, 9}, then {4, 7}
	// remains.
	for (const CSemanticClass* const named : namedClasses)
		classes.Unite(proform.GetGenericModel().SelectClassesWithAncestor(named->GetNumber()));
	classes.Intersect(proform.LexicalClasses);
	if (classes.IsEmpty())
		return nullptr;

	// The narrowing is done on a copy, because the proform's PreciseModel is still used elsewhere
	// in its old form, for instance by getEmergencyModel.
	CPreciseModel& model = copyModel(*proform.PreciseModel);
	return model.RestrictLexicalClasses(classes) && model.IntersectGrammarValue(value) ? &model : nullptr;
}

const CPreciseModel* CSyntacticStructureBuilder::FinishSubstitutedModel(const CBaseNonTreeLink& link,
                                                                        const CPreciseModel& model,
                                                                        const CGrammarValueSet& controllerValue)
{
	// The model passed in must stay unnarrowed: GetSubstitutedModel falls back on it in an
	// emergency.
	CPreciseModel& finished = copyModel(model);
	if (!narrowProformForms(link, finished))
		return nullptr;
	// Taken after the forms are narrowed, so that it starts from what they leave. Each step below
	// narrows it further, the first failure ends the chain, and only the last step brings the
	// result into the model.
	CGrammarValueSet value = finished.GrammarValue;
	const bool fits = narrowProformByPlace(link, finished, value) &&
	                  narrowByPlacesOfControllers(link, LinkSet.Links, value) &&
	                  link.Model->RestrictProformGrammarValue(value, controllerValue) &&
	                  narrowProformByOtherLinks(link, finished, value) && finished.IntersectGrammarValue(value);
	return fits ? &finished : nullptr;
}

bool CSyntacticStructureBuilder::narrowProformForms(const CBaseNonTreeLink& link, CPreciseModel& model) const
{
	const CPreciseConstituent& proform = *link.Proform;
	CInstanceList filled;
	GetFilledSlots(proform, filled);
	for (const CSurfaceSlotInstance* const slot : filled) {
		// Where the new classes govern the slot, any of their instances may do.
		const std::uint16_t number = slot->GetSlotNumber();
		// The children were attached under the old model, so by default the forms must have the
		// very instance each child fills. For a governed slot of a substituted pronoun its number
		// is enough.
		const bool isGoverned = model.IsSubstitutedPronoun() && isLexicalSyntactic(*slot, model.GrammarValue);
		if (!(isGoverned ? model.KeepFormsWithSlots({&number, 1}) : model.KeepFormsWithInstance(*slot)))
			return false;
	}

	// The filled and the required slots join the substituted ones in one list, as the condition on
	// the forms has to be tested against all of them together. Without substituted slots to
	// collect, there is nothing more to test.
	CSlotNumberList numbers;
	if (!CollectSubstitutedSlotNumbers(link, numbers))
		return true;
	GetFilledSlotNumbers(proform, numbers);
	GetRequiredFillerSlotNumbers(proform, numbers);
	return model.FilterSlotFormsByCondition(numbers);
}

bool CSyntacticStructureBuilder::narrowProformByPlace(const CBaseNonTreeLink& link, const CPreciseModel& model,
                                                      CGrammarValueSet& value) const
{
	// All children narrow the same value, so each must agree with what the earlier ones have left.
	const auto agrees = [&](const CPreciseChildSlot& slot) {
		return narrowByChild(*slot.SurfaceSlot, slot.Child(), model, value);
	};
	// A copy, since the restriction works on both sides and the parent in the tree must keep its
	// value.
	CGrammarValueSet parentValue = link.ProformParent->GrammarValue;
	return link.ProformSlot->RestrictFillerAndParentGrammarValues(value, parentValue) &&
	       std::ranges::all_of(link.Proform->Children, agrees) &&
	       NarrowBySubstitutedChildren(*link.Proform, model, value);
}

// A derived model no longer has the class grammemes that the other links were checked against, so those are passed over
// where classes are handed on.
bool CSyntacticStructureBuilder::narrowProformByOtherLinks(const CBaseNonTreeLink& link, const CPreciseModel& model,
                                                           CGrammarValueSet& value) const
{
	const CPreciseConstituent* const proform = link.Proform;
	const auto handsOnDerivedClasses = [&](const CBaseNonTreeLink& one) {
		return model.IsSubstitutedPronoun() && one.Model->IsClassReplicating();
	};
	// These three tests also narrow the value as they go, so they aren't mere checks. Links that
	// don't concern the proform as their controller pass untouched.
	const auto fitsAsController = [&](const CPreciseNonTreeLink* other) {
		return other->Controller != proform || handsOnDerivedClasses(*other) ||
		       other->Model->RestrictControllerGrammarValue(GetRefinedGrammarValue(*other->Proform), value);
	};
	// The link being substituted is left out, as FinishSubstitutedModel has already applied it
	// with the controller's value.
	const auto fitsInnerController = [&](const CPreciseNonTreeLink* other) {
		return other == &link ||
		       other->Model->RestrictProformGrammarValue(value, GetRefinedGrammarValue(*other->Controller));
	};
	const auto fitsExternalController = [&](const CPreciseExternalNonTreeLink* other) {
		return other == &link || other->Model->RestrictProformGrammarValue(value, other->GetControllerGrammarValue());
	};

	// Links controlled by the proform count only if its value was refined. Other links to its
	// inner controllers are passed over when this link hands on derived classes, but the external
	// ones are tested in either case.
	const bool isRefined = RefinedGrammarValues.contains(proform->OriginalConstituent);
	return (!isRefined || std::ranges::all_of(LinkSet.Links, fitsAsController)) &&
	       (handsOnDerivedClasses(link) ||
	        std::ranges::all_of(LinksByProform.ValuesOf(proform), fitsInnerController)) &&
	       std::ranges::all_of(ExternalLinksByProform.ValuesOf(proform), fitsExternalController);
}
