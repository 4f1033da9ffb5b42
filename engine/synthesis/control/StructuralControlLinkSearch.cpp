/*
 * Collects the ways in which non-tree links can be realised by rules of control: that of the
 * root's slot in its parent, that of a child's slot, or one given for ellipsis. For a usable
 * variant, forEachVariant makes a model and a walk, a template that holds a node and the states of
 * the rule's path there. Controllers come from the variant's second path if it has one.
 * CollectLinkTemplatesOnPath then looks for links from them to proforms within reach of the walk,
 * also by jumping over other links, and addTemplate and FinishLinkTemplate test and rate what it
 * finds.
 */
#include "synthesis/control/StructuralControlLinkSearch.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/rules/ControlPath.h"
#include "syntax/control/SlotRules.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CLink = CSemanticStructureNonTreeLink;
using CVariant = CSlotControlRuleVariant;
using TLinkArray = CControlSynthesizer::TLinkArray;

// Values aren't settled yet.
constexpr CControlPath::TCondition ValueMayFit = CControlPath::TCondition::SomeValueFits;

// Jumps can lead in a circle, and no record is kept of the nodes visited, so this bound is what
// ends the recursion.
constexpr int MaxJumpCount = 12;

// An empty result means that the path doesn't lead into this child. The present grammar value of
// the child is used here, unlike in passRole.
CStateSet passChild(const CControlPath& path, const CStateSet& states, const CConstituentChild& entry)
{
	return PassSlot(path, states, entry.SurfaceSlotRef, entry.Child->GrammarValue);
}

const CVariant& variantOf(const CNonTreeLinkTemplate& walk) { return walk.SlotControlModel->RuleVariant; }
const CControlPath& pathOf(const CNonTreeLinkTemplate& walk) { return variantOf(walk).GetPath(); }

// ==== Controllers

// Those at which the second path can end, parents first.
void CollectControllerCandidatesBelow(CConstituent& node, const CVariant& variant, const CStateSet& states,
                                      CArray<CConstituent*>& controllers)
{
	const CControlPath& path = *variant.GetPathToController();
	// A hit doesn't end the search, as the path may lead on to further controllers below. The
	// states must already include the step into this node.
	if (path.CanEndIn(states) && variant.TestControllerGrammarValue(node.GrammarValue))
		controllers.push_back(&node);
	for (const CConstituentChild& entry : node.Children) {
		// A branch is left as soon as no state survives.
		if (const CStateSet passed = passChild(path, states, entry); !passed.IsEmpty())
			CollectControllerCandidatesBelow(*entry.Child, variant, passed, controllers);
	}
}

// Without a second path that is the node itself.
CArray<CConstituent*> CollectControllerCandidates(CConstituent& start, const CVariant& variant)
{
	CArray<CConstituent*> controllers;
	if (const CControlPath* const path = FindPathToController(variant)) {
		// The start node may itself be found, if the path can end before its first step.
		const CStateSet states = path->GetInitialStateSet(start.GrammarValue, ValueMayFit);
		if (!states.IsEmpty())
			CollectControllerCandidatesBelow(start, variant, states, controllers);
	} else if (variant.TestControllerGrammarValue(start.GrammarValue)) {
		controllers.push_back(&start);
	}
	return controllers;
}

// ==== Proforms

// Where the walk is when it comes to a node below its position; no states if it doesn't.
CStateSet GetPathStateAt(const CNonTreeLinkTemplate& walk, const CConstituent* node)
{
	// Goes up to the walk's node, takes its states, and repeats the steps on the way back. For C
	// below B below the walk's node A, the states of A are passed through the slot of B and then
	// that of C. Coming to null means that the node isn't below A.
	if (node == nullptr || node == walk.OwnerNode)
		return node != nullptr ? walk.States : CStateSet();
	const CStateSet above = GetPathStateAt(walk, node->Parent);
	return above.IsEmpty() ? above : passChild(pathOf(walk), above, node->GetEntryInParent());
}

// The proform may still change to any slot that expresses its role.
CStateSet passRole(const CControlPath& path, const CStateSet& states, const CConstituent& proform)
{
	// The invariant value is used because the rest of the proform's grammar value may change along
	// with its slot.
	const CConstituentChild& entry = proform.GetEntryInParent();
	const CGrammarValueSet& value = proform.Model->InvariantGrammarValue;
	// Without a role there is nothing by which to find other slots, so the present one has to do.
	if (entry.SemanticSlot == UndefinedSemanticSlot)
		return PassSlot(path, states, entry.SurfaceSlotRef, value);
	CArray<const CSurfaceSlotInstance*> slots;
	proform.Parent->Model->CollectAllInstancesForSemanticSlot(entry.SemanticSlot, slots);
	CStateSet passed;
	// The slots are alternatives, so their states are united: if one leads to state 1 and another
	// to state 2, the result holds both.
	for (const CSurfaceSlotInstance* const slot : slots)
		passed |= PassSlot(path, states, slot, value);
	return passed;
}

// Tells whether the path fails to end through the slot that the proform has now. The answer is no
// for pronouns and for proforms without a role. FinishLinkTemplate asks only after passRole has
// found some slot that works.
bool mustChangeSlot(const CVariant& variant, const CStateSet& states, const CConstituent& proform)
{
	const CConstituentChild& entry = proform.GetEntryInParent();
	return entry.SemanticSlot != UndefinedSemanticSlot && variant.GetProformType() != CVariant::TProformType::Pronoun &&
	       !variant.GetPath().CanEndIn(
			   PassSlot(variant.GetPath(), states, entry.SurfaceSlotRef, proform.Model->InvariantGrammarValue));
}

void sortByQuality(CStructuralControlLinkSearch::CTemplates& templates)
{
	// Templates of equal quality stay in the order in which they were found, that is, by variant
	// first.
	std::ranges::stable_sort(templates, std::greater(), &CNonTreeLinkTemplate::Quality);
}

} // namespace

CStructuralControlLinkSearch::CStructuralControlLinkSearch(const CControlSynthesizer& control)
	: control(control), root(*control.Hypothesis.Constituent)
{
}

// ==== The rules of a slot

// Calls collect(walk) for the variants that hold for the owner; the walk has a model, and is about to start. Ends when
// it answers false.
template <class TCollect>
void CStructuralControlLinkSearch::forEachVariant(const CSlotControlRule* rule, const CConstituent& owner,
                                                  const CSurfaceSlotInstance* slot, CTemplates& templates,
                                                  TCollect collect) const
{
	// Each template comes from a non-tree link, so without these there is nothing to search for.
	if (control.Structure.NonTreeLinks.empty())
		return;
	for (const CVariant* const variant : *rule) {
		if (!variant->ShouldUseInSynthesis() ||
		    !CGrammarValueExpression::IsSatisfied(variant->GetOwnerExpression(), owner.GrammarValue))
			continue;
		auto model =
			std::make_unique<CSlotControlModel>(CNonTreeLinkModel::TOrigin::Synthesis, owner.ID, slot, *variant);
		CNonTreeLinkTemplate walk;
		walk.SlotControlModel = model.get();
		walk.IsClassReplicating = model->IsClassReplicating();
		const bool goesOn = collect(walk);
		// If a template points to this model, it has to outlive the loop and is released;
		// otherwise it is deleted here. Templates for which FinishLinkTemplate made a copy of the
		// model don't count, as they point to the copy.
		if (std::ranges::find(templates, model.get(), &CNonTreeLinkTemplate::SlotControlModel) != templates.end())
			model.release();
		if (!goesOn)
			return;
	}
}

// Covers the variants whose controller is found from the owner of the root's slot: the owner
// itself or a node on the second path below it. The hypothesis must have a parent and a slot.
CStructuralControlLinkSearch::CTemplates CStructuralControlLinkSearch::CollectParentSlotTemplates() const
{
	CTemplates templates;
	const CSurfaceSlotInstance* const slot = control.Hypothesis.SurfaceSlotRef;
	CConstituent& owner = *control.Hypothesis.Parent;
	CNodes linked;
	forEachVariant(slot->GetSlot().GetControlRule(), owner, slot, templates, [&](CNonTreeLinkTemplate& walk) {
		if (!variantOf(walk).IsOwnerController())
			return true;
		const CControlPath& path = pathOf(walk);
		walk.OwnerNode = &root;
		// The step from the owner into the root is made here, so the walk begins at the root with
		// the states after that step. BelowWalk includes the root as a possible proform.
		walk.States = PassSlot(path, path.GetInitialStateSet(owner.GrammarValue, ValueMayFit), slot, root.GrammarValue);
		if (walk.States.IsEmpty())
			return true;
		for (CConstituent* const controller : CollectControllerCandidates(owner, variantOf(walk))) {
			walk.Controller = controller;
			control.CollectLinkedGroup(*controller, linked);
			CollectLinkTemplatesOnPath(walk, linked, TPosition::BelowWalk, templates);
		}
		return true;
	});
	sortByQuality(templates);
	return templates;
}

CStructuralControlLinkSearch::CTemplates
CStructuralControlLinkSearch::CollectChildSlotTemplates(const CConstituentChild& child) const
{
	// Variants with the owner as controller are passed over here, since CollectParentSlotTemplates
	// handles them from the other side of the slot. For the rest, the controller comes either from
	// the filler or from one of its siblings.
	CTemplates templates;
	bool isComplete = true;
	const CSurfaceSlotInstance* const slot = child.SurfaceSlotRef;
	forEachVariant(slot->GetSlot().GetControlRule(), root, slot, templates, [&](CNonTreeLinkTemplate& walk) {
		const CVariant& variant = variantOf(walk);
		const CControlPath& path = variant.GetPath();
		const CStateSet start = path.GetInitialStateSet(root.GrammarValue, ValueMayFit);
		if (variant.IsOwnerController() || start.IsEmpty())
			return true;
		walk.Controller = child.Child;
		if (variant.IsFillerController()) {
			walk.OwnerNode = &root;
			// No step has been made yet; CollectTemplatesFromFillerControllers makes the first one
			// into each child of the root.
			walk.States = start;
			CollectTemplatesFromFillerControllers(walk, templates);
			return true;
		}
		// A rule that names no controller ends the search.
		isComplete = FindPathToController(variant) != nullptr;
		if (!isComplete)
			return false;
		walk.OwnerNode = child.Child;
		// Two cases are united: the path ends before any step, or it leads into the child. With
		// start state 0, final states 0 and 5, and a step to state 3, the walk gets 0 and 3, which
		// CollectTemplatesForController separates again.
		walk.States = (start & path.GetFinalStates()) | passChild(path, start, child);
		if (!walk.States.IsEmpty())
			collectTemplatesFromSiblings(walk, templates);
		return true;
	});
	// If the search was ended early, the templates found up to then are returned unsorted.
	if (isComplete)
		sortByQuality(templates);
	return templates;
}

// The filler of the slot is the controller, and the proforms are looked for in another subtree,
// from the repeated node downwards. The child must have a parent.
CStructuralControlLinkSearch::CTemplates
CStructuralControlLinkSearch::CollectEllipsisControlTemplates(const CSlotControlRule& rule, CConstituent& child,
                                                              CConstituent& repeated) const
{
	CTemplates templates;
	CNodes linked;
	control.CollectLinkedGroup(child, linked);
	const CSurfaceSlotInstance* const slot = child.GetEntryInParent().SurfaceSlotRef;
	forEachVariant(&rule, *child.Parent, slot, templates, [&](CNonTreeLinkTemplate& walk) {
		const CVariant& variant = variantOf(walk);
		Verify(variant.IsFillerController() && FindPathToController(variant) == nullptr,
		       "a rule of control for ellipsis whose controller isn't the filler of its slot");
		// As there is no second path, CollectControllerCandidates isn't used, and the controller
		// has to be tested here.
		if (!CGrammarValueExpression::IsSatisfied(variant.GetControllerExpression(), child.GrammarValue))
			return true;
		walk.Controller = &child;
		walk.OwnerNode = &repeated;
		walk.States = variant.GetPath().GetInitialStates();
		CollectLinkTemplatesOnPath(walk, linked, TPosition::BelowWalk, templates);
		return true;
	});
	sortByQuality(templates);
	return templates;
}

// ==== Controllers at a child's slot

// The walk stands at the owner of the slot, before its first step.
void CStructuralControlLinkSearch::CollectTemplatesFromFillerControllers(const CNonTreeLinkTemplate& walk,
                                                                         CTemplates& templates) const
{
	const CControlPath& path = pathOf(walk);
	CNodes linked;
	for (CConstituent* const controller : CollectControllerCandidates(*walk.Controller, variantOf(walk))) {
		control.CollectLinkedGroup(*controller, linked);
		// An empty path makes no step, so the proform is the owner of the slot itself and not a
		// node below it.
		if (path.MayBeEmpty())
			CollectLinkTemplatesOnPath(walk, linked, TPosition::AtWalk, templates);
		CNonTreeLinkTemplate below = walk;
		below.Controller = controller;
		// A conjunct directly below the root may also control through an improper link. This flag
		// only permits that; addTemplate still takes proper links.
		below.WasImproperLink =
			controller->Parent == &root && walk.IsClassReplicating && control.ConjunctionChains.IsConjunct(*controller);
		for (const CConstituentChild& entry : root.Children) {
			below.OwnerNode = entry.Child;
			below.States = passChild(path, walk.States, entry);
			// The first step into the child has been made, so the child itself may be the proform,
			// as well as anything below it.
			if (!below.States.IsEmpty())
				CollectLinkTemplatesOnPath(below, linked, TPosition::BelowWalk, templates);
		}
	}
}

// The walk stands at the filler of the slot, and another child is the controller or has it below.
void CStructuralControlLinkSearch::collectTemplatesFromSiblings(const CNonTreeLinkTemplate& walk,
                                                                CTemplates& templates) const
{
	const CVariant& variant = variantOf(walk);
	const CControlPath& path = *variant.GetPathToController();
	const CStateSet start = path.GetInitialStateSet(root.GrammarValue, ValueMayFit);
	CNodes controllers;
	for (const CConstituentChild& sibling : root.Children) {
		// The filler of the slot is left out, because the walk for the proform stands there.
		const CStateSet passed = sibling.Child != walk.OwnerNode ? passChild(path, start, sibling) : CStateSet();
		if (passed.IsEmpty())
			continue;
		// The search below a sibling appends to the array, so the controllers of the sibling
		// before must go first.
		controllers.clear();
		CollectControllerCandidatesBelow(*sibling.Child, variant, passed, controllers);
		for (CConstituent* const controller : controllers) {
			CNonTreeLinkTemplate found = walk;
			found.Controller = controller;
			// Unlike WasImproperLink, this flag demands an improper link. It is set when the
			// controller is the conjunct itself, not a node further down in it.
			found.IsImproperLink = controller->Parent == &root && walk.IsClassReplicating &&
			                       control.ConjunctionChains.IsConjunct(*sibling.Child);
			CollectTemplatesForController(found, templates);
		}
	}
}

void CStructuralControlLinkSearch::CollectTemplatesForController(const CNonTreeLinkTemplate& walk,
                                                                 CTemplates& templates) const
{
	const CControlPath& path = pathOf(walk);
	// States in which the path can both begin and end need no step, so they allow only the walk's
	// node as the proform. With states 0 and 3, of which 0 is initial and final, 0 is searched at
	// the node and 3 from the node downwards.
	const CStateSet atOnce = path.GetInitialStates() & path.GetFinalStates();
	CNodes linked;
	control.CollectLinkedGroup(*walk.Controller, linked);
	CNonTreeLinkTemplate part = walk;
	part.States = walk.States & atOnce;
	if (!part.States.IsEmpty())
		CollectLinkTemplatesOnPath(part, linked, TPosition::AtWalk, templates);
	part.States = walk.States - atOnce;
	if (!part.States.IsEmpty())
		CollectLinkTemplatesOnPath(part, linked, TPosition::BelowWalk, templates);
}

// ==== Links

void CStructuralControlLinkSearch::CollectLinkTemplatesOnPath(const CNonTreeLinkTemplate& walk,
                                                              const CNodes& controllers, TPosition position,
                                                              CTemplates& templates) const
{
	// This tests only the place of the proform; whether the path can end there is left to
	// FinishLinkTemplate.
	const auto isReached = [&](const CConstituent& node) {
		return position == TPosition::AtWalk ? &node == walk.OwnerNode : walk.OwnerNode->IsAncestorOrSelfOf(node);
	};
	control.ForEachLink(TLinkArray::NonTree, [&](const CLink& link) {
		if (link.IsClassReplicating == walk.IsClassReplicating &&
		    std::ranges::find(controllers, link.Controller) != controllers.end() && isReached(*link.Proform))
			addTemplate(walk, link, templates);
	});
	// A walk of depth 12 still jumps; one of depth 13 takes only the links where it stands.
	if (walk.Depth > MaxJumpCount)
		return;

	CNonTreeLinkTemplate next = walk;
	++next.Depth;
	control.ForEachLink(TLinkArray::NonTree, [&](const CLink& link) {
		// The walk goes on at the controller of a movement-like link with the same states, as if
		// that node stood in the place of the proform.
		if (link.Proform != walk.OwnerNode || link.Model == nullptr || !link.Model->IsMovementLike())
			return;
		next.OwnerNode = link.Controller;
		CollectLinkTemplatesOnPath(next, controllers, position, templates);
	});
	// Must come after the loop over movement-like links, since jumps over those don't permit
	// improper links by themselves.
	next.WasImproperLink = true;
	control.ForEachLink(TLinkArray::CommonChild, [&](const CLink& link) {
		if (link.Controller->Model == nullptr || !walk.OwnerNode->IsAncestorOrSelfOf(*link.Proform))
			return;
		const bool isAtEnd = position == TPosition::AtWalk && link.Proform == walk.OwnerNode;
		next.States = isAtEnd ? CStateSet() : GetPathStateAt(walk, link.Proform);
		if (!isAtEnd && next.States.IsEmpty())
			return;
		// The walk moves to the shared node but keeps the states that belong to the other place,
		// that of the link's proform.
		next.OwnerNode = link.Controller;
		CollectLinkTemplatesOnPath(next, controllers, position, templates);
	});
}

// A link that has a rule already must have this one.
void CStructuralControlLinkSearch::addTemplate(const CNonTreeLinkTemplate& walk, const CLink& link,
                                               CTemplates& templates) const
{
	// An anaphoric link is open only to variants that may be used in its place.
	if (!walk.SlotControlModel->CheckProformGrammarValue(link.Proform->Model->InvariantGrammarValue) ||
	    (link.Type == TNonTreeLinkType::Anaphoric && !variantOf(walk).CanBeSynthesizedInPlaceOfAnaphoric()))
		return;
	if (link.Model != nullptr) {
		// The template is built from the link and not from the walk, so the path isn't rated again
		// and the walk's model isn't needed for it.
		if (walk.SlotControlModel->IsCompatibleWith(*link.Model, CNonTreeLinkModel::TCompatibility::ByRule))
			templates.emplace_back(link);
		return;
	}
	// An improper walk takes improper links only. A proper one takes proper links, and improper
	// ones as well if WasImproperLink is set.
	if (walk.IsImproperLink != link.IsImproperLink && !(walk.WasImproperLink && link.IsImproperLink))
		return;
	CNonTreeLinkTemplate found = walk;
	found.Proform = link.Proform;
	found.IsImproperLink = link.IsImproperLink;
	found.LinkID = link.ID;
	if (FinishLinkTemplate(found))
		templates.push_back(found);
}

// Rates the last steps down to the proform; false if the path doesn't end there.
bool CStructuralControlLinkSearch::FinishLinkTemplate(CNonTreeLinkTemplate& link) const
{
	const CConstituent& proform = *link.Proform;
	const CVariant& variant = variantOf(link);
	const CControlPath& path = variant.GetPath();
	const CQualityCalculator& calculator = control.Hypothesis.QualityCalculator;
	CQuality quality = calculator.ObjectQualities().GetObjectQuality(variant);
	if (!link.OwnerNode->IsAncestorOrSelfOf(proform))
		return false;
	// If the proform is the walk's own node, there is no last step, and the states of the walk are
	// already those at the proform.
	CStateSet reached = link.States;
	if (&proform != link.OwnerNode) {
		const CStateSet above = GetPathStateAt(link, proform.Parent);
		// The nodes above keep their slots, so the way to the parent is fixed; only the last step
		// is open to other slots with the same role.
		reached = passRole(path, above, proform);
		if (!path.CanEndIn(reached))
			return false;
		if (mustChangeSlot(variant, above, proform))
			quality += calculator.Parameters().ControlRuleProformSlotChangePenalty;
		// StartStates depends on the place of this proform, while the walk's model is shared by
		// the links found for the variant. Writing to that model would change the other templates,
		// hence the copy.
		auto* const model = new CSlotControlModel(*link.SlotControlModel);
		model->StartStates = above;
		link.SlotControlModel = model;
	}
	// Only states in which the path can end count for the quality. If none is left, the answer is
	// false and addTemplate drops the template.
	link.States = reached & path.GetFinalStates();
	link.Quality = quality + path.GetBestQualityOfStates(link.States);
	return !link.States.IsEmpty();
}
