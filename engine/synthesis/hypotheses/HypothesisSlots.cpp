// How a model gets along with the slots that are filled: by the children, by what may still move into a slot, and by
// the children of a controller whose forms a proform shares.

#include "dictionary/rules/SlotControlRule.h"
#include "syntax/control/SlotRules.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/hypotheses/ChildDiathesisVariant.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/models/SynthesisValueFilter.h"

namespace {

using enum TSurfaceSlotType;
using CSlotNumbers = CArray<std::uint16_t>;
using CVariant = CSlotControlRuleVariant;

// The types of slots that a form needs filled. Movement comes after the diatheses.
constexpr CSurfaceSlotTypes TypesBeforeMovement = {Lexical, Idiomatic, Core};
// Used by the later fit and by RefitModelForFilledSlots, when slots count only if something stands
// in them.
constexpr CSurfaceSlotTypes TypesAfterMovement = ContentSurfaceSlots;

// The number is used as an index without a test, so UndefinedSurfaceSlot must be kept out by the
// caller.
TSurfaceSlotType typeOf(const CSemanticDictionary& dictionary, std::uint16_t slot)
{
	return dictionary.SurfaceSlots()[slot]->GetType();
}

// Slots of other types are dropped here, so the list holds just what the restriction is about, and
// a slot filled twice is listed once.
void addSlot(const CSemanticDictionary& dictionary, std::uint16_t slot, CSurfaceSlotTypes types, CSlotNumbers& slots)
{
	if (types.Contains(typeOf(dictionary, slot)))
		AddOnce(slots, slot);
}

// None unless the slot has one for movement.
const CSlotControlRule* findMovementRule(const CSemanticDictionary& dictionary, std::uint16_t slot)
{
	const CSlotControlRule* const rule = dictionary.SurfaceSlots()[slot]->GetControlRule();
	return HasVariants(rule) && rule->IsMovement() ? rule : nullptr;
}

// What moves out of the filler of a slot may come to stand in these.
void collectControlSlots(const CSemanticDictionary& dictionary, std::uint16_t slot, const CGrammarValueSet& owner,
                         CSurfaceSlotTypes types, CSlotNumbers& slots)
{
	// A slot without a movement rule adds nothing. Otherwise each variant that suits the owner
	// adds the slots in which its path to the controller can begin.
	const CSlotControlRule* const rule = findMovementRule(dictionary, slot);
	if (rule == nullptr)
		return;
	for (const CVariant* const variant : *rule) {
		const CControlPath* const path = FindPathToController(*variant);
		// If the filler is itself the controller, nothing moves out of it through a path;
		// IsSlotRealisable deals with such variants.
		if (variant->IsFillerController() || path == nullptr ||
		    !CGrammarValueExpression::IsSatisfied(variant->GetOwnerExpression(), owner))
			continue;
		for (const std::uint16_t target : path->GetInitialSlots()) {
			if (target != UndefinedSurfaceSlot)
				addSlot(dictionary, target, types, slots);
		}
	}
}

// A proform that shares the forms of its controller needs no slots of its own where the controller has them filled.
// False if a link leaves open which slots count.
class CLinkedSlots {
public:
	CLinkedSlots(const CSemanticStructure& structure, CSurfaceSlotTypes types) : structure(structure), types(types) {}

	// Adds the slots that the node has through its links, not those of its own children, which the
	// callers add. After false the list may be half filled and is of no use.
	bool Collect(const CConstituent& node, CSlotNumbers& slots)
	{
		// The count is the depth of the recursion, and a chain without a circle uses each link
		// once at most. With two links the depth can reach 3; a fourth nested call proves a
		// circle.
		Verify(++stepCount <= structure.NonTreeLinks.size() + structure.CommonChildLinks.size() + 1,
		       "the links of a hypothesis run in a circle");
		// A link that replicates no class, or has another proform, doesn't matter and passes. The
		// IDs are compared, not the addresses, so a link may name another copy of the node.
		const auto collect = [&](const CSemanticStructureNonTreeLink& link) {
			return !link.IsClassReplicating || link.Proform->ID != node.ID || collectAlong(link, slots);
		};
		const bool isSettled = std::ranges::all_of(structure.NonTreeLinks, collect) &&
		                       std::ranges::all_of(structure.CommonChildLinks, collect);
		--stepCount;
		return isSettled;
	}

private:
	const CSemanticStructure& structure;
	const CSurfaceSlotTypes types;
	std::size_t stepCount = 0;

	// Follows one link to its controller, and through Collect to the controllers further on, so a
	// chain of proforms gathers the slots of all of them.
	bool collectAlong(const CSemanticStructureNonTreeLink& link, CSlotNumbers& slots)
	{
		const bool sharesSlots =
			link.Model != nullptr ? link.Model->HasRuleFlagB() : link.Type == TNonTreeLinkType::CommonChild;
		// Without shared slots the node stands on its own, and the matter is settled only if the
		// link has a model whose controller kind isn't Proform.
		if (!sharesSlots)
			return link.Model != nullptr &&
			       link.Model->GetControllerKind() != CNonTreeLinkModel::TControllerKind::Proform;
		// A controller without a model hasn't been worked out, so its slots can't be relied on and
		// the question stays open.
		if (link.Controller->Model == nullptr || !Collect(*link.Controller, slots))
			return false;
		link.Controller->CollectChildSurfaceSlots(types, slots);
		return true;
	}
};

} // namespace

// The controller may stand below the filler; then nothing moves unless it may also be the filler itself.
bool CConstituentHypothesis::IsSlotRealisable(std::uint16_t slot, const CGrammarValueSet& value) const
{
	const CSemanticDictionary& dictionary = Constituent->GetDictionary();
	// Slots of this type exist to receive what has moved, so they need no rule of their own.
	if (typeOf(dictionary, slot) == MovementResult)
		return true;
	const CSlotControlRule* const rule = findMovementRule(dictionary, slot);
	// One variant is enough: the filler may be the controller, the path to it is absent or may be
	// empty, and the owner expression holds for the given value.
	return rule != nullptr && std::ranges::any_of(*rule, [&](const CVariant* variant) {
			   const CControlPath* const path = FindPathToController(*variant);
			   return variant->IsFillerController() && (path == nullptr || path->MayBeEmpty()) &&
		              CGrammarValueExpression::IsSatisfied(variant->GetOwnerExpression(), value);
		   });
}

// Narrows the model first to the slot variants of the children, then to the forms whose needs
// agree with the filled slots. False means that no form is left; the model may be changed by then,
// so callers pass a copy.
bool CConstituentHypothesis::fitSlots(CSynthesisModel& model, const CConstituent& node, CSlotVariants children,
                                      TFit fit) const
{
	if (!model.RestrictToSlotVariants(children))
		return false;
	const CSurfaceSlotTypes types = fit == TFit::First ? TypesBeforeMovement : TypesAfterMovement;
	CSlotNumbers filled;
	// While a link leaves the slots open, nothing can be held against the model, and only the
	// restriction to the children's variants applies.
	if (!CLinkedSlots(*Structure, types).Collect(node, filled))
		return true;
	const CSemanticDictionary& dictionary = model.GetDictionary();
	for (const CSlotVariant* const child : children) {
		// A child without an instance has no surface slot, so it fills nothing.
		if (child->Instance == nullptr)
			continue;
		addSlot(dictionary, child->GetSurfaceSlot(), types, filled);
		// Before movement, a slot also counts as filled if something inside this child may move
		// there later. Without this, forms that rely on movement would be dropped too early.
		if (fit == TFit::First)
			collectControlSlots(dictionary, child->GetSurfaceSlot(), model.GrammarValue, types, filled);
	}
	if (fit == TFit::First) {
		for (const std::uint16_t slot : Synthesizer.GetMovementSlots()) {
			if (IsSlotRealisable(slot, model.GrammarValue))
				addSlot(dictionary, slot, types, filled);
		}
	}

	if (!Synthesizer.IsEmergencyMode())
		return model.RestrictByFilledSlots(types, filled);
	// The restriction works on the model itself, so its state is kept to go back to. In emergency
	// mode the model then survives with its forms as they were, but marked.
	CSynthesisModel former = model;
	if (!model.RestrictByFilledSlots(types, filled)) {
		model.TakeStateFrom(std::move(former));
		model.IsEmergency = true;
	}
	return true;
}

// Works on a copy of the node's model, so the node stays as it is whatever the outcome. The caller
// owns the result; null means that the children and the model don't go together.
CSynthesisModel* CConstituentHypothesis::FitModelToChildren(std::span<const CChildDiathesisVariant* const> items) const
{
	auto model = std::make_unique<CSynthesisModel>(*Constituent->Model);
	const CArray<const CSlotVariant*> children(items.begin(), items.end());
	if (!fitSlots(*model, *Constituent, children, TFit::First))
		return nullptr;
	// One value is passed along and narrowed by the slot of the node and then by each child, so a
	// child is tested against what the earlier ones have left. The model is restricted once, at
	// the end.
	CGrammarValueSet value = model->GrammarValue;
	if (SurfaceSlotRef != nullptr && !SurfaceSlotRef->RestrictFillerGrammarValue(value, Parent->GrammarValue))
		return nullptr;
	for (const CChildDiathesisVariant* const item : items) {
		if (item->Instance != nullptr &&
		    !item->Instance->FilterParentGrammarValueByFiller(item->Hypothesis->GrammarValue, value))
			return nullptr;
	}
	return model->RestrictGrammarValue(value) ? model.release() : nullptr;
}

CSynthesisModel* CConstituentHypothesis::CreateModelForSlot(const CConstituent& node, TFit fit) const
{
	return CreateModelForSlot(node, node.GetSurfaceSlotRefInParent(), node.Parent, fit);
}

CSynthesisModel* CConstituentHypothesis::CreateModelForSlot(const CConstituent& node, const CSurfaceSlotInstance* slot,
                                                            const CConstituent* parent, TFit fit) const
{
	// Starts from the invariant value, not from the current one, which may already be narrowed to
	// the forms of another slot. A slot needs its parent here, as the parent's value is read.
	CGrammarValueSet value = node.Model->InvariantGrammarValue;
	if (slot != nullptr && !slot->RestrictFillerGrammarValue(value, parent->GrammarValue))
		return nullptr;

	std::unique_ptr<CSynthesisModel> model = node.Model->CloneWithoutLexemes();
	CSlotVariantArray places;
	for (const CConstituentChild& entry : node.Children) {
		// For a proform or a model with a PronounClass, children that were substituted don't count
		// as filling a slot. For other models they do.
		const bool isNeeded = !model->IsProform() && model->PronounClass == nullptr;
		if (!isNeeded && entry.Child->IsSubstitutedConstituent)
			continue;
		CSlotVariant& place = places.emplace_back();
		place.SemanticSlot = entry.SemanticSlot;
		place.Instance = entry.SurfaceSlotRef;
	}
	CArray<const CSlotVariant*> children;
	// The pointers are taken only when the array is complete, because adding places could move the
	// earlier ones.
	for (const CSlotVariant& place : places)
		children.push_back(&place);

	return FitModel(*model, value, children, node, slot, parent, fit) ? model.release() : nullptr;
}

// The order matters: the slots decide which forms remain, the value is calculated from these, and
// the slot is checked against the value that comes out. The model is changed even when the result
// is false.
bool CConstituentHypothesis::FitModel(CSynthesisModel& model, CGrammarValueSet value, CSlotVariants children,
                                      const CConstituent& node, const CSurfaceSlotInstance* slot,
                                      const CConstituent* parent, TFit fit) const
{
	return fitSlots(model, node, children, fit) &&
	       Synthesizer.CalculateModelGrammarValue(model, value, CSynthesizer::TRareForms::Usual,
	                                              CSynthesizer::TForms::All) &&
	       model.RestrictGrammarValue(value) &&
	       (slot == nullptr || slot->CheckFillerGrammarValue(model.GrammarValue, parent->GrammarValue));
}

// Repeats the restriction for a node whose children are in place, with the slots they really fill.
// The new model replaces that of the node only on success or in emergency mode.
bool CConstituentHypothesis::RefitModelForFilledSlots()
{
	CSlotNumbers filled;
	if (!CLinkedSlots(*Structure, TypesAfterMovement).Collect(*Constituent, filled))
		return true;
	Constituent->CollectChildSurfaceSlots(TypesAfterMovement, filled);
	auto model = std::make_unique<CSynthesisModel>(*Constituent->Model);
	// The value is passed as a copy, so the argument doesn't change while the model it came from
	// is being restricted.
	if (!model->RestrictByFilledSlots(TypesAfterMovement, filled) ||
	    !model->RestrictGrammarValue(CGrammarValueSet(model->GrammarValue))) {
		if (!Synthesizer.IsEmergencyMode())
			return false;
		// The failed attempt has altered the copy, so emergency mode begins again with a fresh
		// one.
		model = std::make_unique<CSynthesisModel>(*Constituent->Model);
		model->IsEmergency = true;
	}
	Constituent->SetModel(model.release());
	RecalculateFormsQuality();
	return true;
}

bool CConstituentHypothesis::FilterGrammarValues()
{
	CConstituent& node = *Constituent;
	// Where the slot's punctuators join the node to its parent, secondary rare forms are let in as
	// well.
	const bool isJoinedToParent =
		SurfaceSlotRef != nullptr && node.Parent != nullptr &&
		SurfaceSlotRef->GetSlot().MatchesRequiredPunctuators(&node.Parent->GrammarValue, &node.GrammarValue);
	bool hasUsualForm = true;
	const bool hasForm = Synthesizer.CalculateModelGrammarValue(*node.Model, node.GrammarValue,
	                                                            isJoinedToParent ? CSynthesizer::TRareForms::Secondary
	                                                                             : CSynthesizer::TRareForms::Usual,
	                                                            CSynthesizer::TForms::All, &hasUsualForm);
	// Without a form the hypothesis ends here, except in emergency mode, which goes on to the
	// filtering.
	if (!hasForm && !Synthesizer.IsEmergencyMode())
		return false;
	if (!hasUsualForm)
		SetQuality(&CHypothesisQuality::RareForm, QualityCalculator.Parameters().RareMorphologicalFormPenalty);

	// What is above the node hasn't been settled yet.
	const bool isWhole = node.Parent == nullptr;
	// The scope operator is needed, since the method's own name hides the free function. For a
	// node with a parent, whatever depends on the rest of the tree is switched off.
	const bool areConsistent = ::FilterGrammarValues(*Structure, node,
	                                                 {.ApplyRoleDefaults = isWhole,
	                                                  .ShareAcrossIdentityLinks = isWhole,
	                                                  .RequirePathTargets = isWhole,
	                                                  .Tolerant = Synthesizer.IsEmergencyMode(),
	                                                  .TreeMayContinueUpward = !isWhole});
	RecalculateFormsQuality();
	return areConsistent;
}
