// Whether the rule of a link still finds the controller from the place that its proform gets. Walks lead up the tree,
// and from a word that has moved, or is shared, also on from where it belongs.

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

using CLink = CSemanticStructureNonTreeLink;

namespace {

// Values aren't settled yet.
constexpr CControlPath::TCondition SomeValueFits = CControlPath::TCondition::SomeValueFits;

bool isAmong(const CConstituent* node, const CControlPathNodes& nodes)
{
	return std::find(nodes.begin(), nodes.end(), node) != nodes.end();
}

CControlPathNodes nodesOf(const CConstituent& start)
{
	CControlPathNodes nodes;
	nodes.push_back(&start);
	return nodes;
}

// The ends belong to the paths.
bool meetOnlyAtEnd(const CControlPathNodes& a, const CControlPathNodes& b)
{
	// Testing one path is enough: a shared node other than the last of a must lie in the front
	// part of a. The paths can't be empty, since a walk begins with its start node.
	return std::none_of(a.begin(), a.end() - 1, [&](const CConstituent* node) { return isAmong(node, b); });
}

// No path gives the empty set, which the walks below read as a path that ends where it starts.
CStateSet getStartStates(const CControlPath* path) { return path != nullptr ? path->GetInitialStates() : CStateSet(); }

// A node that may still go to another place is judged by the invariant value of its model, which
// must then be set. A settled one is judged by its present value.
const CGrammarValueSet& getValue(const CConstituent& node, CControlSynthesizer::TPathStart start)
{
	return start == CControlSynthesizer::TPathStart::AnyPlace ? node.Model->InvariantGrammarValue : node.GrammarValue;
}

} // namespace

// A missing slot leaves no states, and that stops a walk.
CStateSet PassSlot(const CControlPath& path, const CStateSet& states, const CSurfaceSlotInstance* slot,
                   const CGrammarValueSet& value)
{
	return slot != nullptr ? path.PassSlot(states, slot->GetSlotNumber(), value, SomeValueFits) : CStateSet();
}

// ==== The test of an item

bool CControlSynthesizer::CheckControlPath(const CControlSynthesisItem& item, const CConstituent& controller) const
{
	// Slot control needs no walk. It starts from the states stored in the link model and asks
	// whether the slot of the proform leads to a final one.
	if (const auto* const control = item.LinkModel->As<CSlotControlModel>()) {
		const CControlPath& path = control->RuleVariant.GetPath();
		return path.CanEndIn(
			PassSlot(path, control->StartStates, item.ProformSurfaceSlot, item.ProformModel->GrammarValue));
	}
	// A link model of neither kind is refused.
	const auto* const anaphora = item.LinkModel->As<CAnaphoricModel>();
	if (anaphora == nullptr)
		return false;
	const CReferentialControlRuleVariant& rule = anaphora->RuleVariant;
	const auto isMet = [&](const CReferentialControlCondition& condition, const CGrammarValueExpression* ruleCondition,
	                       TControllerPlace place) {
		CArray<CControlPathMatch> matches;
		MatchControlPathEnds(WalkFromProform(item, condition.GetProformPath()),
		                     WalkFromConstituent(controller, condition.GetControllerPath(), TPathStart::Settled),
		                     ruleCondition, condition.GetNodeCondition(), place, matches);
		return !matches.empty();
	};
	// Without a controller model the controller counts as outside the tree, so the two paths need
	// not meet in one node.
	const TControllerPlace place =
		item.ControllerModel == nullptr ? TControllerPlace::Outside : TControllerPlace::InTree;
	// One fulfilled link condition is enough, but one fulfilled restriction rejects the place.
	// Restrictions are tested without the rule's meeting-node expression, and not at all for a
	// controller outside the tree.
	return std::ranges::any_of(rule.GetLinkConditions(),
	                           [&](const CReferentialControlCondition& condition) {
								   return isMet(condition, rule.GetMeetingNodeExpression(), place);
							   }) &&
	       (place == TControllerPlace::Outside ||
	        std::ranges::none_of(rule.GetAnalysisRestrictions(), [&](const CReferentialControlCondition& condition) {
				return isMet(condition, nullptr, TControllerPlace::InTree);
			}));
}

// In the tree both paths must end in the same node and share no other. Outside it the ends are
// simply paired: two admitted proform ends and three admitted controller ends give six matches.
void MatchControlPathEnds(const CControlPathEnds& proformEnds, const CControlPathEnds& controllerEnds,
                          const CGrammarValueExpression* ruleCondition, const CGrammarValueExpression* nodeCondition,
                          TControllerPlace place, CArray<CControlPathMatch>& matches)
{
	const auto isAdmitted = [&](const CControlPathEnd& end) {
		const CGrammarValueSet& value = end.GetNode().GrammarValue;
		return CGrammarValueExpression::IsSatisfied(ruleCondition, value) &&
		       CGrammarValueExpression::IsSatisfied(nodeCondition, value);
	};
	for (const CControlPathEnd& ofProform : proformEnds) {
		if (!isAdmitted(ofProform))
			continue;
		const auto add = [&](const CControlPathEnd& ofController) {
			matches.push_back({&ofProform.GetNode(), &ofController.GetNode(), ofProform.States, ofController.States});
		};
		if (place == TControllerPlace::Outside) {
			std::ranges::for_each(controllerEnds | std::views::filter(isAdmitted), add);
			continue;
		}
		// The controller's end needs no admission test here, because it is the very node that has
		// just been admitted for the proform.
		const auto met = std::ranges::find(controllerEnds, &ofProform.GetNode(),
		                                   [](const CControlPathEnd& end) { return &end.GetNode(); });
		if (met != controllerEnds.end() && meetOnlyAtEnd(ofProform.Nodes, met->Nodes))
			add(*met);
	}
}

// ==== Walks

CControlPathEnds CControlSynthesizer::WalkFromProform(const CControlSynthesisItem& item, const CControlPath* path) const
{
	// The value and the slot come from the item, not from the tree, which still shows the state
	// before the item is applied.
	const CGrammarValueSet& value = item.ProformModel->GrammarValue;
	CControlPathNodes nodes = nodesOf(*item.Proform);
	const CStateSet start = getStartStates(path);
	if (start.IsEmpty())
		return {{nodes, start}};
	CControlPathEnds ends;
	// The path may also end at the proform itself, if its states get on without passing a slot.
	if (const CStateSet last = path->ApplyEmptyTransitions(start, value, SomeValueFits); !last.IsEmpty())
		ends.push_back({nodes, last});
	if (item.Proform->Parent != nullptr) {
		nodes.push_back(item.Proform->Parent);
		// The first step is taken by hand with the candidate slot. If that slot refuses, the set
		// is empty and the walk returns at once. From the parent upward the tree is taken as it
		// stands.
		WalkUpward(nodes, *path, PassSlot(*path, start, item.ProformSurfaceSlot, value), TPathStart::Settled, ends);
	}
	return ends;
}

CControlPathEnds CControlSynthesizer::WalkFromConstituent(const CConstituent& node, const CControlPath* path,
                                                          TPathStart start) const
{
	CControlPathNodes nodes = nodesOf(node);
	CControlPathEnds ends;
	const CStateSet states = getStartStates(path);
	if (!states.IsEmpty()) {
		WalkUpward(nodes, *path, states, start, ends);
		return ends;
	}
	// With no path to follow, the end is the node itself and, if it is settled, also the places
	// linked to it. Those ends have two nodes, the start and the linked one.
	ends.push_back({nodes, states});
	if (start == TPathStart::Settled) {
		CControlPathNodes linked;
		CollectLinkedConstituents(node, linked);
		for (const CConstituent* const other : linked) {
			// The linked list begins with the node itself, which has been added already.
			if (other == &node)
				continue;
			nodes.push_back(other);
			ends.push_back({nodes, states});
			nodes.pop_back();
		}
	}
	return ends;
}

// Goes on from the last node. None is passed twice, or links that run in a circle would lead on for ever.
void CControlSynthesizer::WalkUpward(CControlPathNodes& nodes, const CControlPath& path, const CStateSet& states,
                                     TPathStart start, CControlPathEnds& ends) const
{
	// Empty states end the recursion: no slot further up could bring them back.
	if (states.IsEmpty())
		return;
	const CConstituent* const last = nodes.back();
	const int length = nodes.size();
	CControlPathNodes linked;
	CollectLinkedConstituents(*last, linked);
	const auto forEachPlace = [&](auto visit) {
		for (const CConstituent* const node : linked) {
			// The last node is on the path already, so it is exempt from the test; otherwise the
			// walk could not go on from its own place. Moving to a linked node passes no slot, so
			// the same states continue from there.
			if (node != last && isAmong(node, nodes))
				continue;
			if (node != last)
				nodes.push_back(node);
			visit(*node);
			// Cutting back to the old length removes the linked node and also the parent that the
			// climbing visit has pushed.
			nodes.resize(length);
		}
	};
	// The ends of this level are recorded before the climb, so nearer ends precede those above
	// them in the result.
	forEachPlace([&](const CConstituent& node) {
		const CStateSet reached = path.ApplyEmptyTransitions(states, getValue(node, start), SomeValueFits);
		if (!reached.IsEmpty())
			ends.push_back({nodes, reached});
	});
	forEachPlace([&](const CConstituent& node) {
		if (node.Parent == nullptr || isAmong(node.Parent, nodes))
			return;
		const CStateSet passed = passPlace(node, path, states, start);
		nodes.push_back(node.Parent);
		// Just the starting level may have an open place. From the parent on, slots and values are
		// read from the tree.
		WalkUpward(nodes, path, passed, TPathStart::Settled, ends);
	});
}

// The states behind the slot of a node.
CStateSet CControlSynthesizer::passPlace(const CConstituent& node, const CControlPath& path, const CStateSet& states,
                                         TPathStart start) const
{
	const CConstituentChild& entry = node.GetEntryInParent();
	if (start == TPathStart::Settled)
		return PassSlot(path, states, entry.SurfaceSlotRef, node.GrammarValue);
	// Without a semantic slot there are no alternatives to gather. A known surface slot is passed
	// without a test of the value, and with neither slot the way is closed.
	if (entry.SemanticSlot == UndefinedSemanticSlot)
		return entry.SurfaceSlot != UndefinedSurfaceSlot ? path.PassSlotUnconditionally(states, entry.SurfaceSlot)
		                                                 : CStateSet();
	// With an open place, each surface slot that the parent's model has for the semantic slot may
	// be the one. The states are united, so one slot that lets the path through is enough. The
	// parent must have a model.
	CArray<const CSurfaceSlotInstance*> slots;
	node.Parent->Model->CollectAllInstancesForSemanticSlot(entry.SemanticSlot, slots);
	CStateSet passed;
	for (const CSurfaceSlotInstance* const slot : slots)
		passed |= PassSlot(path, states, slot, getValue(node, start));
	return passed;
}

// The node, and the places to which it belongs: those from which it has moved, and those of the conjuncts that share
// it.
void CControlSynthesizer::CollectLinkedConstituents(const CConstituent& node, CControlPathNodes& nodes) const
{
	// The list grows while it is being run through, so links are followed over several steps. The
	// limit is on the nodes expanded, not on the length: the thirteenth may still add its
	// proforms. The list must be empty on entry, as expansion begins at index 0.
	constexpr int maxExpanded = 13;
	nodes.push_back(&node);
	for (int i = 0; i < std::min(nodes.size(), maxExpanded); ++i) {
		const auto addProforms = [&](TLinkArray array, auto leadsOn) {
			ForEachLink(array, [&](const CLink& link) {
				// The way leads from controller to proform. Nodes already in the list are not
				// added again, which keeps circular links from filling it with repeats.
				if (link.Controller == nodes[i] && !link.IsImproperLink && link.Model != nullptr && leadsOn(link) &&
				    !isAmong(link.Proform, nodes))
					nodes.push_back(link.Proform);
			});
		};
		// Of the non-tree links just movements lead on, since there the proform marks the place
		// that the word has left.
		addProforms(TLinkArray::NonTree,
		            [](const CLink& link) { return link.Model->GetModelType() == TNonTreeLinkType::Movement; });
		addProforms(TLinkArray::CommonChild, [](const CLink&) { return true; });
	}
}
