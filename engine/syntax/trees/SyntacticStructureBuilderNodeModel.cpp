// The model of a node, narrowed to all that is known about its place: first its classes, then its forms, then its
// grammar value.

#include "syntax/trees/SyntacticStructureBuilder.h"

#include "dictionary/forms/RequiredFillingRule.h"
#include "syntax/precise/FillerClasses.h"

namespace {

// Gate for the class checks below. Only for a slot of the Lexical type are classes narrowed by
// roles and forms filtered by a filler's class; slots of other types pass both steps untouched.
bool carriesSemanticSlots(const CSurfaceSlotInstance& slot)
{
	return slot.GetSlot().GetType() == TSurfaceSlotType::Lexical;
}

// Works on a copy of the classes, so the model is touched only after the roles have been met.
// False means that one of the two steps refused, and the caller then gives the model up.
bool RestrictClassesBySlotRestrictions(std::span<const CSemanticSlot* const> roles, CPreciseModel& model)
{
	CDynamicBitSet accepted = model.LexicalClasses;
	return KeepClassesForRoles(roles, *model.GenericModel, accepted) && model.RestrictLexicalClasses(accepted);
}

} // namespace

// Gives null as soon as a step fails that must hold. Classes and forms are cut in the model
// itself, while the grammar value is gathered in a local set, which the later checks narrow in
// turn and which joins the model only at the end.
CPreciseModel* CSyntacticStructureBuilder::ComputeNodeModel(const CNodeRequest& request)
{
	const CNodeVariantKey& key = request.Key;
	const CPreciseModel* const base =
		request.Link != nullptr ? GetSubstitutedModel(*request.Link) : key.Constituent->PreciseModel;
	if (base == nullptr)
		return nullptr;
	// The base serves every hypothesis tried for this constituent, so the cuts below must fall on
	// a copy.
	CPreciseModel& model = copyModel(*base);
	if (!narrowNodeClasses(request, model) || !narrowNodeForms(request, model))
		return nullptr;

	CGrammarValueSet value = model.GrammarValue;
	if (!narrowValueByOwnRole(request, value))
		return nullptr;
	// A copy: what one hypothesis needs of the parent must not bind the next.
	CGrammarValueSet parentValue = key.ParentGrammarValue;
	// Both calls share parentValue, so the second starts from what the first has left of it.
	// Without a slot there is nothing to fit.
	const auto fitsParent = [&](CGrammarValueSet& filler) {
		return key.SurfaceSlot == nullptr || key.SurfaceSlot->RestrictFillerAndParentGrammarValues(filler, parentValue);
	};
	if (!fitsParent(value) && !IsEmergency)
		return nullptr;
	// A substituted model has seen these children already.
	if (request.Link == nullptr && !NarrowBySubstitutedChildren(*key.Constituent, model, value))
		return nullptr;
	if (!narrowByRequiredFillers(request.Hypothesis, model, value))
		return nullptr;
	if (key.RuleVariant != nullptr && !CGrammarValueExpression::Filter(key.RuleVariant->GetFillerExpression(), value))
		return nullptr;

	// The intersection works on the model in place, so the spare must be taken before it. If it
	// fails, a fresh copy of the spare is used, and from here on an emergency always yields a
	// model.
	if (IsEmergency) {
		const CPreciseModel spare = model;
		return model.IntersectGrammarValue(value) ? &model : &copyModel(spare);
	}
	// The parent is asked again because children, fillers and the rule variant may have narrowed
	// the value since the first check, and the node will carry the value that the model has after
	// the intersection.
	return model.IntersectGrammarValue(value) && fitsParent(model.GrammarValue) ? &model : nullptr;
}

// Three cuts in turn: to the class of the rule variant, away from classes that need a controller,
// and to the roles of the parent's slot. An emergency waives only the last.
bool CSyntacticStructureBuilder::narrowNodeClasses(const CNodeRequest& request, CPreciseModel& model) const
{
	const CNodeVariantKey& key = request.Key;
	if (key.RuleVariant != nullptr) {
		Verify(model.OriginalModel == nullptr, "a variant of required filling is chosen for a substituted word");
		const CSemanticClass* const fillerClass = key.RuleVariant->GetFillerClass();
		if (fillerClass == nullptr || !model.SelectLexicalClass(*fillerClass))
			return false;
	}
	if (request.Link == nullptr && !model.RemoveControlledClasses())
		return false;
	return IsEmergency || key.SurfaceSlot == nullptr || !carriesSemanticSlots(*key.SurfaceSlot) ||
	       RestrictClassesBySlotRestrictions(key.SlotRestrictions, model);
}

bool CSyntacticStructureBuilder::narrowNodeForms(const CNodeRequest& request, CPreciseModel& model) const
{
	const CPreciseConstituent& source = *request.Key.Constituent;
	// A derived model has instances of its own, among which the choice is made later.
	const bool isDerived = model.IsSubstitutedPronoun();

	CInstanceList filled;
	GetFilledSlots(source, filled);
	for (const CSubstitutedPreciseConstituentExt& filler : request.Hypothesis)
		filled.push_back(filler.ParentSlot);
	if (!isDerived && !model.KeepFormsWithInstances(filled))
		return false;

	for (const CSubstitutedPreciseConstituentExt& filler : request.Hypothesis) {
		const CSurfaceSlotInstance& slot = *filler.ParentSlot;
		// A filler without a rule variant names no class to test. For a derived model,
		// lexical-syntactic slots are passed over too.
		if (filler.RuleVariant == nullptr || !carriesSemanticSlots(slot) ||
		    (isDerived && isLexicalSyntactic(slot, model.GrammarValue)))
			continue;
		const CSemanticClass* const fillerClass = filler.RuleVariant->GetFillerClass();
		if (fillerClass == nullptr || !model.FilterFormsByFiller(slot, {&fillerClass, 1}))
			return false;
	}
	// Those that the children in the text have left possible.
	if (source.IsOvert() && !model.KeepOrderRules(source.SyntacticFormsMask))
		return false;

	CSlotNumberList numbers;
	// False means that the slots of the controller cannot be told in full. The condition is then
	// not checked at all, since a partial list could refuse a form over a slot that is in fact
	// filled.
	if (request.Link != nullptr && !CollectSubstitutedSlotNumbers(*request.Link, numbers))
		return true;
	for (const CSurfaceSlotInstance* const slot : filled)
		AddOnce(numbers, slot->GetSlotNumber());
	return model.FilterSlotFormsByCondition(numbers);
}

// By its links, or the lack of them, and by its capitals. In an emergency each step does what it can.
bool CSyntacticStructureBuilder::narrowValueByOwnRole(const CNodeRequest& request, CGrammarValueSet& value) const
{
	const CPreciseConstituent& source = *request.Key.Constituent;
	const auto defaultOf = [&](TGrammarCategory CMainHeader::*category) {
		return CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category);
	};
	const bool hasController = request.Link != nullptr;

	// The results are joined with &= and not &&, so a failed step does not keep the later ones
	// from narrowing the value, which an emergency goes on to use.
	bool fits = hasController || value.IntersectCheckingCategories(GetRefinedGrammarValue(source));
	if (const CTextCapitalizations* const capitalization = Capitalizations.Find(&source))
		fits &= source.IsGrammarValueAdmissible(*capitalization, value);
	if (!hasController)
		fits &= value.SelectGrammeme(defaultOf(&CMainHeader::ControlCategory));

	// Three cases: a constituent related to a common child must not have the default grammeme, a
	// follower is left open, and one that is neither must have it.
	const TGrammeme unshared = defaultOf(&CMainHeader::CommonChildCategory);
	if (IsCommonChildRelated(source))
		fits &= value.ExcludeGrammeme(unshared);
	else if (!CommonChildFollowers.contains(&source))
		fits &= value.SelectGrammeme(unshared);
	return fits || IsEmergency;
}

bool CSyntacticStructureBuilder::IsCommonChildRelated(const CPreciseConstituent& constituent) const
{
	return CommonChildLinksByController.contains(&constituent) ||
	       std::ranges::any_of(LinksByProform.ValuesOf(&constituent), &CBaseNonTreeLink::SharesCommonChild);
}

// --- Filled slots

void CSyntacticStructureBuilder::GetFilledSlots(const CPreciseConstituent& constituent, CInstanceList& slots) const
{
	for (const CPreciseChildSlot& slot : constituent.Children)
		AddOnce(slots, slot.SurfaceSlot);
	// The proform of such a link may be overt and so already counted among the children; AddOnce
	// keeps its slot single.
	for (const CBaseNonTreeLink* const link : SubstitutionLinksByProformParent.ValuesOf(&constituent))
		AddOnce(slots, link->ProformSlot);
}

void CSyntacticStructureBuilder::GetFilledSlotNumbers(const CPreciseConstituent& constituent,
                                                      CSlotNumberList& numbers) const
{
	CInstanceList slots;
	GetFilledSlots(constituent, slots);
	// Different instances can share a slot number, so numbers are made unique again. The list is
	// added to and not cleared, which lets CollectSubstitutedSlotNumbers gather from two sources.
	for (const CSurfaceSlotInstance* const slot : slots)
		AddOnce(numbers, slot->GetSlotNumber());
}

void CSyntacticStructureBuilder::GetRequiredFillerSlotNumbers(const CPreciseConstituent& constituent,
                                                              CSlotNumberList& numbers) const
{
	// Counts every filler recorded for the original constituent, whether or not a hypothesis has
	// chosen it.
	for (const CSubstitutedPreciseConstituent& record : RequiredFillers.ValuesOf(constituent.OriginalConstituent))
		AddOnce(numbers, record.ParentSlot->GetSlotNumber());
}

// True means that the list is complete, even if nothing was added to it; false means that the
// slots are unknown.
bool CSyntacticStructureBuilder::CollectSubstitutedSlotNumbers(const CBaseNonTreeLink& link,
                                                               CSlotNumberList& numbers) const
{
	// Where the slots of the controller do not count, a word of the text has just its own, and an empty one may lack
	// any.
	if (!link.Model->HasRuleFlagB())
		return !link.AttachesProform();

	const CPreciseNonTreeLink* const inner = link.AsPrecise();
	if (inner == nullptr || isLinkedProform(*inner->Controller))
		return false;
	GetFilledSlotNumbers(*inner->Controller, numbers);
	GetRequiredFillerSlotNumbers(*inner->Controller, numbers);
	return true;
}

// --- Agreement with children

bool CSyntacticStructureBuilder::NarrowBySubstitutedChildren(const CPreciseConstituent& constituent,
                                                             const CPreciseModel& model, CGrammarValueSet& value) const
{
	const auto agrees = [&](const CBaseNonTreeLink* link) {
		return narrowByChild(*link->ProformSlot, *link->Proform, model, value);
	};
	// The links narrow one and the same value in turn, so each child must agree with what the
	// earlier ones have left. With no links the value passes unchanged.
	return std::ranges::all_of(SubstitutionLinksByProformParent.ValuesOf(&constituent), agrees);
}

bool CSyntacticStructureBuilder::narrowByRequiredFillers(CChildrenHypothesis hypothesis, const CPreciseModel& model,
                                                         CGrammarValueSet& value) const
{
	return std::ranges::all_of(hypothesis, [&](const CSubstitutedPreciseConstituentExt& filler) {
		return UniteRequiredFillingGrammarValues(filler.Constituent, value) &&
		       (filler.RuleVariant == nullptr ||
		        CGrammarValueExpression::Filter(filler.RuleVariant->GetParentExpression(), value)) &&
		       narrowByChild(*filler.ParentSlot, *filler.Constituent, model, value);
	});
}

bool CSyntacticStructureBuilder::narrowByChild(const CSurfaceSlotInstance& slot, const CPreciseConstituent& child,
                                               const CPreciseModel& model, CGrammarValueSet& value) const
{
	const CGrammarValueSet& childValue = GetRefinedGrammarValue(child);
	// A derived model has not chosen its slot instances yet, so outside lexical-syntactic slots
	// the instance's own filter is not used. Only the agreement rule of the slot is applied there,
	// and a slot without one accepts the child.
	if (!model.IsSubstitutedPronoun() || isLexicalSyntactic(slot, value))
		return slot.FilterParentGrammarValueByFiller(childValue, value);
	const CAgreementRule* const rule = slot.GetSlot().GetAgreementRule();
	return rule == nullptr || rule->FilterGrammarValue(value, childValue);
}
