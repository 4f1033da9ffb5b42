/*
 * Turns a hypothesis that has all its children into finished ones, in two steps that share nothing
 * but the hypotheses. The movement step branches: it goes recursively through what can move into a
 * free slot or out of its own, and collects the hypotheses in which no child has to move any more.
 * The finalising step works in place on one hypothesis: it realises links, control and
 * coordination, narrows the grammar values until they are stable, leaves open requirements to the
 * parent, and rates the order last.
 */
#include "dictionary/rules/SlotControlRule.h"
#include "semantics/translations/Translation.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/collocations/ItemLinks.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/coordination/ConjunctionSynthesizer.h"
#include "synthesis/hypotheses/HypothesisEvaluation.h"
#include "synthesis/hypotheses/SynthesisDescendantsChecker.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/word_order/OrderSynthesizer.h"

// ==== Movement

namespace {

// Explores what can move in a hypothesis, in what has become of it, and so on.
class CMovementSearch {
public:
	explicit CMovementSearch(CConstituentHypotheses& results) : results(results) {}

	void Explore(CConstituentHypothesis& hypothesis, int depth);

private:
	// The hypothesis given has depth 0, so at the most five movements follow each other.
	static constexpr int MaxDepth = 5;

	CConstituentHypotheses& results;
	// Fillers moved out on the current path of the recursion, with the slots they left. Kept by
	// node ID, since the search goes on in other hypothesis objects. Without it the same child
	// could be moved out of the same slot again further down.
	CArray<CNodeInSlot> movedChildren;

	void exploreAll(const CConstituentHypotheses& moved, int depth);
	bool moveChildren(CConstituentHypothesis& hypothesis, int depth);
};

// No new hypothesis is explored once there are 17 results. Those already being explored may still
// add themselves, so this isn't a strict upper bound.
constexpr std::size_t MaxMovedHypotheses = 16;

// Those that something can move into.
void collectFreeSlots(const CConstituentHypothesis& hypothesis, CArray<const CSurfaceSlotInstance*>& slots)
{
	const CConstituent& node = *hypothesis.Constituent;
	node.GetFreeModelSurfaceSlots({TSurfaceSlotType::Lexical, TSurfaceSlotType::MovementResult}, slots);
	// A slot that the node's present grammar values rule out is no target for movement.
	std::erase_if(slots, [&](const CSurfaceSlotInstance* slot) {
		return !hypothesis.IsSlotRealisable(slot->GetSlotNumber(), node.GrammarValue);
	});
	// A child without a slot is simply not found among them.
	for (const CConstituentChild& entry : node.Children) {
		if (const auto filled = std::ranges::find(slots, entry.SurfaceSlotRef); filled != slots.end())
			slots.erase(filled);
	}
}

// False for a child without a slot and for a slot without a control rule. The first element of the
// rule decides: nothing moves out if the filler is the controller there.
bool letsFillerMove(const CSurfaceSlotInstance* slot)
{
	const CSlotControlRule* const rule = slot != nullptr ? slot->GetSlot().GetControlRule() : nullptr;
	return rule != nullptr && rule->IsMovement() && !(*rule)[0]->IsFillerController();
}

void CMovementSearch::Explore(CConstituentHypothesis& hypothesis, int depth)
{
	if (results.size() > MaxMovedHypotheses || depth > MaxDepth)
		return;
	CArray<const CSurfaceSlotInstance*> freeSlots;
	collectFreeSlots(hypothesis, freeSlots);
	// The order matters when the limit is reached: movements into the last slots are then the ones
	// that have been tried.
	for (const CSurfaceSlotInstance* const slot : std::views::reverse(freeSlots)) {
		CConstituentHypotheses moved;
		CControlSynthesizer(hypothesis).SynthesizeMovementIntoSlot(*slot, moved);
		exploreAll(moved, depth + 1);
	}
	// The children are tried in any case, and the hypothesis comes after all that was derived from
	// it. It is a result itself only if each movement was optional and, where slots are still
	// free, its model can be refitted to those that are filled.
	if (moveChildren(hypothesis, depth) && (freeSlots.empty() || hypothesis.RefitModelForFilledSlots()))
		results.push_back(&hypothesis);
}

void CMovementSearch::exploreAll(const CConstituentHypotheses& moved, int depth)
{
	for (CConstituentHypothesis* const hypothesis : moved)
		Explore(*hypothesis, depth);
}

// Whether all children may stay where they are, too.
bool CMovementSearch::moveChildren(CConstituentHypothesis& hypothesis, int depth)
{
	// One child that has to move is enough to make this false. A child already moved on this path
	// is skipped and has no say.
	bool mayAllStay = true;
	for (int child = 0; child < hypothesis.Constituent->ChildCount(); ++child) {
		const CConstituentChild& entry = hypothesis.Constituent->Children[child];
		const CNodeInSlot place = {entry.Child->ID, entry.SurfaceSlotRef};
		if (!letsFillerMove(place.Slot) || std::ranges::find(movedChildren, place) != movedChildren.end())
			continue;
		CConstituentHypotheses moved;
		bool isOptional = true;
		CControlSynthesizer(hypothesis).SynthesizeMovementOfChild(child, moved, isOptional);
		mayAllStay &= isOptional;
		// Only for the time of the recursion: the next child starts again from the same path.
		movedChildren.push_back(place);
		exploreAll(moved, depth + 1);
		movedChildren.pop_back();
	}
	return mayAllStay;
}

} // namespace

void SynthesizeMovement(CConstituentHypothesis& hypothesis, CConstituentHypotheses& results)
{
	results.clear();
	CMovementSearch(results).Explore(hypothesis, 0);
	// A search cut short may have missed good ones, so the unmoved hypothesis joins them, even if
	// Explore had turned it down.
	if (results.size() > MaxMovedHypotheses)
		AddOnce(results, &hypothesis);
}

// ==== Finalising

namespace {

// An emergency search goes on where a step fails, and charges the hypothesis at the end.
class CHypothesisFinalizer {
public:
	explicit CHypothesisFinalizer(CConstituentHypothesis& hypothesis)
		: hypothesis(hypothesis),
		  node(*hypothesis.Constituent),
		  parameters(hypothesis.QualityCalculator.Parameters()),
		  isEmergency(hypothesis.Synthesizer.IsEmergencyMode())
	{
	}

	bool Run();

private:
	CConstituentHypothesis& hypothesis;
	CConstituent& node;
	const CQualityParameters& parameters;
	const bool isEmergency;
	bool isComplete = true;                 // so far nothing has failed
	bool hasPendingRequirement = false;     // for something above the node
	std::optional<CConstituentIdMap> nodes; // of the subtree

	// Whether to go on.
	bool accept(bool isSuccessful)
	{
		// A failure that an emergency passes over is still noted, for rateOrder to charge.
		isComplete &= isSuccessful;
		return isSuccessful || isEmergency;
	}

	bool applyTranslations();
	bool settleGrammarValues();
	bool checkPendingDescendants();
	bool checkPendingDescendant(const CNodeInSlot& pending, bool& isStillPending);
	bool checkOwnDescendants();
	bool passRequirementsUp();
	bool rateOrder();
	void chargeOpenLinks();
	bool fail();
};

bool CHypothesisFinalizer::applyTranslations()
{
	return std::ranges::all_of(node.Translations, [this](const CTranslation* translation) {
		return CItemLinker(*hypothesis.Structure, node, node)
		    .ApplyItemLinks(*translation, CItemLinker::TForce::IfAsked);
	});
}

bool CHypothesisFinalizer::Run()
{
	// The first refusal ends the chain. The order counts: passRequirementsUp reads what the last
	// round of settleGrammarValues found, and rateOrder charges the links that the steps before it
	// have left without a model.
	return accept(applyTranslations()) && accept(CControlSynthesizer(hypothesis).SynthesizeStructuralControl()) &&
	       accept(CConjunctionSynthesizer(hypothesis).SynthesizeChildChains()) && settleGrammarValues() &&
	       passRequirementsUp() && rateOrder();
}

// Values and requirements narrow each other until nothing changes any more.
bool CHypothesisFinalizer::settleGrammarValues()
{
	// Takes at least one round without change: if the first leaves two of three values, a second
	// must confirm the two. It ends because the steps only take values away; one that put some
	// back could keep it running forever.
	for (;;) {
		const CGrammarValueSet before = node.GrammarValue;
		if (!accept(hypothesis.FilterGrammarValues()) || !checkPendingDescendants() || !checkOwnDescendants())
			return false;
		if (node.GrammarValue == before)
			return true;
	}
}

// What nodes below wanted of something above them.
bool CHypothesisFinalizer::checkPendingDescendants()
{
	CArray<CNodeInSlot>& pending = hypothesis.PendingDescendantSlots;
	// Backwards, so that erasing an entry doesn't shift those still to come.
	for (std::size_t i = pending.size(); i-- > 0;) {
		bool isStillPending = false;
		const bool isSatisfied = checkPendingDescendant(pending[i], isStillPending);
		// Settled either way, so later rounds needn't look at it again.
		if (!isStillPending)
			pending.erase(pending.begin() + i);
		// Something above can still satisfy it, which is no hope for a root.
		const bool canWait = !isStillPending || hypothesis.Parent != nullptr;
		if (!(isSatisfied && canWait) && !isEmergency)
			return false;
	}
	return true;
}

bool CHypothesisFinalizer::checkPendingDescendant(const CNodeInSlot& pending, bool& isStillPending)
{
	// Built when first needed and kept for the later rounds.
	if (!nodes)
		node.AddSubtreeToIdMap(nodes.emplace());
	const auto found = nodes->find(pending.NodeID);
	// The node is no longer below this one, so its wish lapses and leaves the list.
	if (found == nodes->end())
		return true;
	const CSynthesisDescendantsChecker checker(*hypothesis.Structure, node,
	                                           CSynthesisDescendantsChecker::TRules::ForAncestors);
	return checker.Check(*found->second, pending.Slot, isStillPending);
}

bool CHypothesisFinalizer::checkOwnDescendants()
{
	const CSynthesisDescendantsChecker checker(*hypothesis.Structure, node, CSynthesisDescendantsChecker::TRules::All);
	const bool isSatisfied = checker.Check(node, hypothesis.SurfaceSlotRef, hasPendingRequirement);
	return (isSatisfied && (!hasPendingRequirement || hypothesis.Parent != nullptr)) || isEmergency;
}

bool CHypothesisFinalizer::passRequirementsUp()
{
	// Not before the values are settled, or checkPendingDescendants would take the node for one of
	// its own descendants.
	if (hasPendingRequirement)
		hypothesis.PendingDescendantSlots.push_back({node.ID, hypothesis.SurfaceSlotRef});
	return accept(hypothesis.PendingDescendantSlots.empty() || hypothesis.Parent != nullptr);
}

bool CHypothesisFinalizer::rateOrder()
{
	COrderSynthesizer synthesizer(node, *hypothesis.Structure, COrderSynthesizer::TSharedChildren::MayMove);
	const CQuality order =
		synthesizer.SynthesizeOrder(COrderSynthesizer::TOutcome::OnlyRated, COrderSynthesizer::TSearch::Quick);
	// In an emergency the hypothesis survives both failures here, with the one penalty from fail
	// and without the charges for links and grammemes.
	if (!order.IsPossible())
		return fail();
	hypothesis.AddQuality(&CHypothesisQuality::Order, order);
	if (!isComplete)
		return fail();
	chargeOpenLinks();
	hypothesis.ApplyChildGrammemePenalty();
	return true;
}

// Links that no rule has realised.
void CHypothesisFinalizer::chargeOpenLinks()
{
	CArray<const CSemanticStructureNonTreeLink*> links;
	hypothesis.Structure->GetNonTreeLinksOfNode(node, links);
	for (const CSemanticStructureNonTreeLink* const link : links) {
		if (link->Model != nullptr)
			continue;
		// A structural control link left open costs both penalties, any other only this one.
		hypothesis.AddQuality(&CHypothesisQuality::Link, parameters.ExtraNonTreeLinkPenalty);
		if (link->Type == TNonTreeLinkType::StructControl)
			hypothesis.AddQuality(&CHypothesisQuality::Link, parameters.ExtraStructControlPenalty);
	}
}

bool CHypothesisFinalizer::fail()
{
	hypothesis.AddQuality(&CHypothesisQuality::Emergency, parameters.EmergencyHypothesisPenalty);
	return isEmergency;
}

} // namespace

bool FinalizeHypothesis(CConstituentHypothesis& hypothesis) { return CHypothesisFinalizer(hypothesis).Run(); }
