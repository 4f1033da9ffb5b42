// Which words may move: a question word to the beginning of its clause, out of the place that its role gives it.

#include "synthesis/control/MovementSynthesizer.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/rules/ControlPath.h"
#include "syntax/control/SlotRules.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/hypotheses/SynthesisDescendantsChecker.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CLink = CSemanticStructureNonTreeLink;
using CVariant = CSlotControlRuleVariant;
using TLinkArray = CControlSynthesizer::TLinkArray;

constexpr CControlPath::TCondition MayFit = CControlPath::TCondition::SomeValueFits;

// Missing if the slot has another rule, or none.
const CSlotControlRule* findMovementRule(const CSurfaceSlotInstance& slot)
{
	// The callers read (*rule)[0] without a further look, so a rule without variants has to count
	// as none here.
	const CSlotControlRule* const rule = slot.GetSlot().GetControlRule();
	return HasVariants(rule) && rule->IsMovement() ? rule : nullptr;
}

bool isMovement(const CLink& link)
{
	// A link may have no model yet; such a link never counts as a movement.
	return link.Model != nullptr && link.Model->GetModelType() == TNonTreeLinkType::Movement;
}

// One search belongs to one hypothesis, whose topmost constituent is the root. SearchForSlot
// starts the walk at the root and SearchInChild inside one of its children; from there on both use
// the same walk, which fills Candidates and HasMovedAlready. The candidates point to root models
// that the search owns, so the search must live until they have been applied.
class CMovementCandidateSearch {
public:
	explicit CMovementCandidateSearch(const CControlSynthesizer& control)
		: control(control), root(*control.Hypothesis.Constituent)
	{
	}

	CMovementCandidates Candidates;
	// Set as soon as the walk meets an empty place whose word already stands in the target slot by
	// this rule; nothing sets it back, so one search should answer one question.
	bool HasMovedAlready = false;

	void SearchForSlot(const CSurfaceSlotInstance& slot);
	void SearchInChild(const CConstituentChild& child);

private:
	const CControlSynthesizer& control;
	CConstituent& root;
	// Keyed by the slot instance, so that several variants and targets share one model for each
	// slot.
	CHashMap<const CSurfaceSlotInstance*, std::unique_ptr<CSynthesisModel>> rootModels; // null where no form fits

	const CSynthesisModel* getRootModel(const CSurfaceSlotInstance& slot);
	bool isApplicable(const CVariant& variant, const CGrammarValueSet& owner) const;
	CSlotControlModel makeModel(const CSurfaceSlotInstance& ruleSlot, const CVariant& variant) const
	{
		return {CNonTreeLinkModel::TOrigin::Synthesis, static_cast<TConstituentIdentity>(root.ID), &ruleSlot, variant};
	}
	CArray<const CSurfaceSlotInstance*> collectTargetSlots(const CVariant& variant) const;

	void CollectMovementCandidates(CConstituent& node, const CStateSet& states, const CMovementCandidate& walk);
	void jumpFrom(const CConstituent& node, TLinkArray array, const CStateSet& states, const CMovementCandidate& walk);
	void addCandidate(CConstituent& node, const CStateSet& above, const CStateSet& reached,
	                  const CMovementCandidate& walk);
	CQuality rate(const CVariant& variant, const CStateSet& reached) const;

	bool CheckMovementCandidate(const CMovementCandidate& walk, const CConstituent& node) const;
	bool isFreeToMove(const CMovementCandidate& walk, const CConstituent& node) const;
	bool fitsSlot(const CMovementCandidate& walk, const CConstituent& node) const;

	enum class TPlace { AtRoot, Anywhere };
	bool FindMovementLink(const CMovementCandidate& walk, const CConstituent* proform, TPlace place) const;
};

// ==== The rules of a slot

bool CMovementCandidateSearch::isApplicable(const CVariant& variant, const CGrammarValueSet& owner) const
{
	// The owner is not the same for both directions: SearchForSlot passes the value that the root
	// has with the slot filled, SearchInChild the value that the root has now.
	return variant.ShouldUseInSynthesis() && CGrammarValueExpression::IsSatisfied(variant.GetOwnerExpression(), owner);
}

const CSynthesisModel* CMovementCandidateSearch::getRootModel(const CSurfaceSlotInstance& slot)
{
	// A new key starts with null. If the slot can't be combined with any form of the root, the
	// null stays in the map, and the slot isn't tried again. The returned pointer survives later
	// insertions, since the map holds only the owner of the model and not the model itself.
	const auto [model, isNew] = rootModels.try_emplace(&slot);
	if (isNew) {
		model->second = std::make_unique<CSynthesisModel>(*root.Model);
		if (!model->second->RestrictToSlotInstance(slot))
			model->second.reset();
	}
	return model->second.get();
}

// A word from below comes up into the slot.
void CMovementCandidateSearch::SearchForSlot(const CSurfaceSlotInstance& slot)
{
	const CSlotControlRule* const rule = findMovementRule(slot);
	// The first variant speaks for the whole rule; the loop below verifies that the others are of
	// the same kind.
	if (rule == nullptr || !(*rule)[0]->IsFillerController()) // only rules of other slots lead there
		return;
	const CSynthesisModel* const model = getRootModel(slot);
	if (model == nullptr)
		return;
	for (const CVariant* const variant : *rule) {
		Verify(variant->IsMovement() && variant->IsFillerController(),
		       "a slot that is filled by movement has another rule, too");
		// The value comes from the model restricted to the slot, because the variant must suit the
		// root as it will be after the movement.
		if (!isApplicable(*variant, model->GrammarValue))
			continue;
		const CStateSet start = variant->GetPath().GetInitialStateSet(root.GrammarValue, MayFit);
		if (start.IsEmpty())
			continue;
		// This model lives only as long as the walk of this variant. That is enough, since
		// addCandidate gives each candidate a copy of its own.
		const CSlotControlModel ruleModel = makeModel(slot, *variant);
		CollectMovementCandidates(root, start,
		                          {.Model = &ruleModel, .Slot = &slot, .RootModel = model, .Start = &root});
	}
	// HasMovedAlready means that a link by this rule ends in this very slot under the root. The
	// slot would then be occupied, and the caller must ask for free ones only.
	Verify(!HasMovedAlready, "a word has moved to a free slot");
}

// A word from inside the child goes where the rule of its slot says.
void CMovementCandidateSearch::SearchInChild(const CConstituentChild& child)
{
	// The rule is used without a test for null: the caller must have made sure that the slot of
	// the child has a movement rule, as SynthesizeMovementOfChild does.
	for (const CVariant* const variant : *findMovementRule(*child.SurfaceSlotRef)) {
		Verify(variant->IsMovement() && !variant->IsFillerController(),
		       "a slot whose filler lets words move has another rule, too");
		if (!isApplicable(*variant, root.GrammarValue))
			continue;
		const CControlPath& path = variant->GetPath();
		// The path begins at the root, but the walk begins with the children of this child. The
		// step from the root into the child is therefore taken here, and the child itself never
		// becomes a candidate.
		const CStateSet start = PassSlot(path, path.GetInitialStateSet(root.GrammarValue, MayFit), child.SurfaceSlotRef,
		                                 child.Child->GrammarValue);
		const CArray<const CSurfaceSlotInstance*> targets = collectTargetSlots(*variant);
		if (start.IsEmpty() || targets.empty())
			continue;
		const CSlotControlModel ruleModel = makeModel(*child.SurfaceSlotRef, *variant);
		// One walk serves all targets. Only the slot, the root model and FitsBesideChildren change
		// between them; jumps count on copies, so JumpCount is 0 again for the next target.
		CMovementCandidate walk = {.Model = &ruleModel, .Start = child.Child};
		for (const CSurfaceSlotInstance* const target : targets) {
			walk.Slot = target;
			walk.RootModel = getRootModel(*target);
			// A target that can't stand beside the present children is still worth a walk if some
			// word has moved there by this rule: the walk then finds out whether it came from this
			// child. Without such a link it could find nothing, and the target is skipped.
			walk.FitsBesideChildren = std::ranges::all_of(root.Children, [&](const CConstituentChild& entry) {
				return entry.SurfaceSlotRef == nullptr || target->CanCoexistWith(*entry.SurfaceSlotRef);
			});
			if (walk.RootModel != nullptr &&
			    (walk.FitsBesideChildren || FindMovementLink(walk, nullptr, TPlace::AtRoot)))
				CollectMovementCandidates(*child.Child, start, walk);
		}
	}
}

CArray<const CSurfaceSlotInstance*> CMovementCandidateSearch::collectTargetSlots(const CVariant& variant) const
{
	CArray<const CSurfaceSlotInstance*> targets;
	// Without a path to the controller the list stays empty, and SearchInChild passes over the
	// variant.
	if (const CControlPath* const path = FindPathToController(variant)) {
		for (const std::uint16_t slot : path->GetInitialSlots()) {
			if (slot != UndefinedSurfaceSlot)
				root.Model->IsSurfaceSlotMandatory(slot, targets);
		}
	}
	return targets;
}

// ==== The walk

void CMovementCandidateSearch::CollectMovementCandidates(CConstituent& node, const CStateSet& states,
                                                         const CMovementCandidate& walk)
{
	// Jumps follow links, which may lead back to where the walk has been, so the depth of the tree
	// doesn't bound the recursion. Only jumps count, not steps down: a walk after its 12th jump
	// still goes on, one after its 13th returns at once.
	constexpr int maxJumpCount = 12;
	if (walk.JumpCount > maxJumpCount)
		return;
	const CControlPath& path = walk.Model->RuleVariant.GetPath();
	for (const CConstituentChild& entry : node.Children) {
		CConstituent& child = *entry.Child;
		// The same step is taken twice: with the value that the child has now, and with the widest
		// one that its model permits. The first decides whether the walk goes on below the child,
		// the second whether the child itself could be the word that moves.
		const CStateSet passed = PassSlot(path, states, entry.SurfaceSlotRef, child.GrammarValue);
		const CStateSet possible = PassSlot(path, states, entry.SurfaceSlotRef, child.Model->InvariantGrammarValue);
		if (possible.IsEmpty()) {
			Verify(passed.IsEmpty(), "a word is what it can't be");
			continue;
		}
		// A place that a word has already left is not offered again, hence the else. The walk goes
		// on below it in either case.
		if (path.CanEndIn(passed) && FindMovementLink(walk, &child, TPlace::AtRoot))
			HasMovedAlready = true;
		else if (walk.FitsBesideChildren && path.CanEndIn(possible) && CheckMovementCandidate(walk, child))
			addCandidate(child, states, possible, walk);
		if (passed.IsEmpty())
			continue;
		// Words that have moved are followed only from places directly below the root, shared ones
		// from every level.
		if (&node == &root)
			jumpFrom(child, TLinkArray::NonTree, passed, walk);
		jumpFrom(child, TLinkArray::CommonChild, passed, walk);
		CollectMovementCandidates(child, passed, walk);
	}
}

// Goes on where the word stands that belongs in the place of the node: it has moved inside the part where the walk
// began, or it is shared with a conjunct elsewhere.
void CMovementCandidateSearch::jumpFrom(const CConstituent& node, TLinkArray array, const CStateSet& states,
                                        const CMovementCandidate& walk)
{
	const bool isShared = array == TLinkArray::CommonChild;
	// The last comparison turns round with the kind of link. A movement is followed only if its
	// controller lies inside the part where the walk began, a shared word only if its controller
	// lies outside, since inside it the walk gets there by itself.
	control.ForEachLink(array, [&](const CLink& link) {
		if (link.Proform != &node || (isShared ? link.Controller->Model == nullptr : !isMovement(link)) ||
		    walk.Start->IsAncestorOrSelfOf(*link.Controller) == isShared)
			return;
		// The jump works on a copy, so the siblings of the node still see the old start and count.
		// Once the walk has passed a shared word, the flag stays set for everything behind it.
		CMovementCandidate next = walk;
		next.Start = link.Controller;
		++next.JumpCount;
		next.IsBehindSharedWord |= isShared;
		CollectMovementCandidates(*link.Controller, states, next);
	});
}

void CMovementCandidateSearch::addCandidate(CConstituent& node, const CStateSet& above, const CStateSet& reached,
                                            const CMovementCandidate& walk)
{
	// The model of the walk is shared by all its candidates and belongs to the caller. Each
	// candidate needs its own one, because the start states differ from word to word.
	auto* const model = new CSlotControlModel(*walk.Model);
	model->StartStates = above;
	CMovementCandidate& candidate = Candidates.emplace_back(walk);
	candidate.Constituent = &node;
	candidate.Model = model;
	candidate.Quality = rate(model->RuleVariant, reached);
}

CQuality CMovementCandidateSearch::rate(const CVariant& variant, const CStateSet& reached) const
{
	const CQualityParameters& parameters = control.Hypothesis.QualityCalculator.Parameters();
	const CSurfaceSlotInstance* const ownSlot = control.Hypothesis.SurfaceSlotRef;
	// In an emergency slot the path and the variant don't matter: each candidate gets the same
	// flat penalty.
	if (ownSlot != nullptr && ownSlot->IsEmergencySlot())
		return parameters.EmergencyNonTreeLinkPenalty;
	const CControlPath& path = variant.GetPath();
	// Only states in which the path may end count. There is at least one, as the walk has asked
	// CanEndIn for the same states before it adds a candidate.
	return path.GetBestQualityOfStates(reached & path.GetFinalStates()) + CQuality(variant.GetQuality()) +
	       parameters.SynthesisCorelessConstituentQuality;
}

// ==== One word

bool CMovementCandidateSearch::CheckMovementCandidate(const CMovementCandidate& walk, const CConstituent& node) const
{
	if (control.ConjunctionChains.IsConjunct(node)) // it moves with the first one
		return false;
	// Behind a shared word only a word that has already moved by this rule, under whatever node,
	// becomes a candidate. No hypothesis is built from it later; see ApplyMovementCandidate.
	return walk.IsBehindSharedWord ? FindMovementLink(walk, &node, TPlace::Anywhere)
	                               : isFreeToMove(walk, node) && fitsSlot(walk, node);
}

bool CMovementCandidateSearch::isFreeToMove(const CMovementCandidate& walk, const CConstituent& node) const
{
	bool isFree = true;
	// The loops can't stop early, so isFree is only ever turned to false. A word is held back if
	// it is the empty end of a movement. If it is a proform with another modelled link, it may go
	// only if the controller hangs under the same parent.
	control.ForEachLink(TLinkArray::NonTree, [&](const CLink& link) {
		if (link.Proform == &node && link.Model != nullptr)
			isFree =
				isFree && !isMovement(link) && (!node.Model->IsProform() || link.Controller->Parent == node.Parent);
	});
	control.ForEachLink(TLinkArray::CommonChild, [&](const CLink& link) {
		// A word that stands for one shared from above the start of the walk stays where it is.
		if (link.Proform == &node)
			isFree = isFree && !link.Controller->IsAncestorOrSelfOf(*walk.Start);
	});
	return isFree;
}

bool CMovementCandidateSearch::fitsSlot(const CMovementCandidate& walk, const CConstituent& node) const
{
	const CSlotControlModel& model = *walk.Model;
	const CGrammarValueSet& invariant = node.Model->InvariantGrammarValue;
	// All checks here work on copies of the grammar values; neither the word nor the root is
	// changed before the candidate is applied.
	if (!model.CheckProformGrammarValue(invariant))
		return false;

	CGrammarValueSet moved = node.GrammarValue;
	// If the rule lets the two ends differ, the word isn't bound to its present form: its widest
	// value counts, with the categories of the rule fully open. CMovement::widenModel opens the
	// same categories when the word really moves.
	if (!model.RuleVariant.HaveTheSameGrammarValue()) {
		moved = invariant;
		for (const TGrammarCategory category : model.GetRuleCategoryList())
			moved.SetCategoryFull(category);
	}
	CGrammarValueSet rootValue = root.GrammarValue;
	if (!walk.Slot->RestrictFillerAndParentGrammarValues(moved, rootValue))
		return false;

	// What is left in its place may be anything that can stand there.
	CGrammarValueSet proform =
		CGrammarValueSet::CreateUniversal(node.GetDictionary(), CGrammarValueSet::TValues::Defaults);
	// A word without a surface slot leaves the value universal.
	if (const CSurfaceSlotInstance* const slot = node.GetEntryInParent().SurfaceSlotRef)
		slot->RestrictFillerGrammarValue(proform, node.Parent->GrammarValue);
	// By now the first value holds what the old place admits and the second what the new slot
	// admits, so this asks whether the rule can join the two.
	if (!model.RuleVariant.RestrictGrammarValues(proform, moved))
		return false;

	bool isOpen = false;
	return CSynthesisDescendantsChecker(control.Structure, root, CSynthesisDescendantsChecker::TRules::All)
	    .CheckSlotRule(node, walk.Slot, isOpen);
}

// Whether a word has moved to the slot by the same rule, from the place of the proform if there is one.
bool CMovementCandidateSearch::FindMovementLink(const CMovementCandidate& walk, const CConstituent* proform,
                                                TPlace place) const
{
	// Without a proform, a link from any place will do. The parent of the controller is tested
	// before its entry is read, as a controller at the top has none.
	bool isFound = false;
	control.ForEachLink(TLinkArray::NonTree, [&](const CLink& link) {
		isFound = isFound || ((proform == nullptr || link.Proform == proform) && isMovement(link) &&
		                      walk.Model->IsCompatibleWith(*link.Model, CNonTreeLinkModel::TCompatibility::ByRule) &&
		                      link.Controller->Parent != nullptr &&
		                      (place == TPlace::Anywhere || link.Controller->Parent == &root) &&
		                      link.Controller->GetEntryInParent().SurfaceSlotRef == walk.Slot);
	});
	return isFound;
}

} // namespace

void CControlSynthesizer::SynthesizeMovementIntoSlot(const CSurfaceSlotInstance& slot,
                                                     CConstituentHypotheses& hypotheses)
{
	hypotheses.clear();
	CMovementCandidateSearch search(*this);
	// The search stays alive until the candidates are applied, since it owns the root models they
	// point to.
	search.SearchForSlot(slot);
	ApplyMovementCandidates(*this, search.Candidates, hypotheses);
}

void CControlSynthesizer::SynthesizeMovementOfChild(int child, CConstituentHypotheses& hypotheses, bool& isOptional)
{
	hypotheses.clear();
	const CConstituentChild& entry = Hypothesis.Constituent->Children[child];
	const CSlotControlRule* const rule = findMovementRule(*entry.SurfaceSlotRef);
	Verify(rule != nullptr, "nothing may move out of this child");
	// Only the first variant is asked whether the movement is required.
	isOptional = !(*rule)[0]->IsControlRequired(Hypothesis.Constituent->GrammarValue, entry.Child->GrammarValue);
	CMovementCandidateSearch search(*this);
	search.SearchInChild(entry);
	// If the word has moved already, nothing more has to happen: the result stays empty and the
	// movement counts as optional, even where the rule requires it.
	isOptional |= search.HasMovedAlready;
	if (!search.HasMovedAlready)
		ApplyMovementCandidates(*this, search.Candidates, hypotheses);
}
