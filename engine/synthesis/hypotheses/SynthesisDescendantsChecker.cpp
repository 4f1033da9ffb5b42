/*
 * Decides whether the constituents around a node meet the rules that its slot and its forms bring
 * along. A rule is followed as a path through the tree: a set of states is passed from slot to
 * slot, and a node counts where the path can end and the node's value fits. Rules of slots start
 * at the parent of the filler, those of forms at the constituent itself. Searches go down through
 * children and shared children, or up through parents as far as the top, where an unmet wish is
 * left open.
 */
#include "synthesis/hypotheses/SynthesisDescendantsChecker.h"

#include "syntax/control/DescendantRulePath.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using TCheckType = CSlotCheckDescendantRule::TCheckType;

// A rule about all children, too, holds for whatever some value of a word lets the path reach.
CStateSet passSlot(const CDescendantRulePath& path, const CStateSet& states, std::uint16_t slot,
                   const CConstituent& entered)
{
	const CControlPath* const steps = path.Rule.GetPath();
	return steps != nullptr
	           ? steps->PassSlot(states, slot, entered.GrammarValue, CControlPath::TCondition::SomeValueFits)
	           : CStateSet();
}

// Both are needed: a node with a fitting value in the middle of the path doesn't count.
bool isWanted(const CDescendantRulePath& path, const CConstituent& node, const CStateSet& states)
{
	return path.CanEndIn(states) && path.IsMetBy(node.GrammarValue);
}

void verifyWithoutLinks(const CDescendantRulePath& path)
{
	Verify(!path.Rule.ShouldTraceNonTreeLinks(), "only a search for one descendant follows links");
}

} // namespace

// A constituent without a slot, or in a slot without such a rule, passes. Otherwise the filler
// must have a parent, since the path begins there.
bool CSynthesisDescendantsChecker::CheckSlotRule(const CConstituent& filler, const CSurfaceSlotInstance* slot,
                                                 bool& isOpen) const
{
	const CSlotCheckDescendantRule* const rule = slot != nullptr ? slot->GetSlot().GetCheckDescendantRule() : nullptr;
	if (rule == nullptr)
		return true;
	Verify(filler.Parent != nullptr, "a root stands in a slot");
	const CDescendantRulePath path(*rule);
	const CStateSet states = path.Start(filler.Parent->GrammarValue);
	if (states.IsEmpty())
		return false;
	if (rule->GetCheckType() == TCheckType::ParentExistence) {
		// What stands above the top isn't settled, and for the top itself the search would begin
		// there. So the rule counts as met and is reported as open.
		isOpen |= &filler == &top;
		return &filler == &top || CheckAncestors(path, *filler.Parent, states, isOpen);
	}
	// The path begins at the parent, so the states must first pass the slot into the filler before
	// the search goes down from it.
	return rules == TRules::ForAncestors ||
	       checkDescendants(path, filler, passSlot(path, states, slot->GetSlotNumber(), filler));
}

// A failed rule doesn't reject the constituent at once; it only removes the forms that need it.
// False means that no form is left, and the constituent keeps its former model then.
bool CSynthesisDescendantsChecker::CheckFormRules(CConstituent& constituent, bool& isOpen) const
{
	const CSynthesisModel& model = *constituent.Model;
	CArray<const CSlotCheckDescendantRule*> formRules;
	CDynamicBitSet undecided;
	model.CollectDescendantCheckRules(formRules, undecided);
	if (formRules.empty())
		return true;
	std::erase_if(formRules,
	              [&](const CSlotCheckDescendantRule* rule) { return !checkFormRule(*rule, constituent, isOpen); });
	auto narrowed = std::make_unique<CSynthesisModel>(model);
	// A value already applied by the restriction isn't applied a second time.
	if (!narrowed->RestrictToDescendantCheckRules(formRules) || !(narrowed->IsApplied || narrowed->ApplyGrammarValue()))
		return false;
	constituent.SetModel(narrowed.release());
	return true;
}

bool CSynthesisDescendantsChecker::checkFormRule(const CSlotCheckDescendantRule& rule, const CConstituent& constituent,
                                                 bool& isOpen) const
{
	const CDescendantRulePath path(rule);
	const CStateSet states = path.Start(constituent.GrammarValue);
	if (states.IsEmpty())
		return false;
	if (rule.GetCheckType() == TCheckType::ParentExistence)
		return CheckAncestors(path, constituent, states, isOpen);
	return rules == TRules::ForAncestors || checkDescendants(path, constituent, states);
}

// The path may have led nowhere.
bool CSynthesisDescendantsChecker::checkDescendants(const CDescendantRulePath& path, const CConstituent& node,
                                                    const CStateSet& states) const
{
	// An empty set of states means different things: a wanted descendant can't be found, but a
	// demand on all of them has nothing to object to.
	if (path.Rule.GetCheckType() == TCheckType::ChildExistence)
		return !states.IsEmpty() && ExistsDescendant(path, node, states, {});
	Verify(path.IsAboutAllChildren(), "a rule for descendants of an unknown kind");
	return states.IsEmpty() || AllDescendants(path, node, states);
}

// The node itself is tested first, then its children, each with the states that remain after its
// slot. A branch ends where no state is left.
bool CSynthesisDescendantsChecker::ExistsDescendant(const CDescendantRulePath& path, const CConstituent& node,
                                                    const CStateSet& states, CDepth depth) const
{
	constexpr int LastDepthWithSharedChildren = 1;
	if (isWanted(path, node, states))
		return true;
	for (const CConstituentChild& entry : node.Children) {
		if (entry.Child->IsSubstitutedProform)
			continue;
		const CStateSet inside = passSlot(path, states, entry.SurfaceSlot, *entry.Child);
		if (!inside.IsEmpty() && ExistsDescendant(path, *entry.Child, inside, {depth.Node + 1, depth.Link}))
			return true;
	}
	// Shared children are looked up only for the starting node and its direct children. The second
	// count bounds the way through links: with two links, two controllers in a row are visited at
	// most, so a circle comes to an end.
	if (!path.Rule.ShouldTraceNonTreeLinks() || depth.Node > LastDepthWithSharedChildren ||
	    depth.Link == structure.CommonChildLinks.size())
		return false;
	// The controller takes the place of the proform, so the states are passed on unchanged and the
	// depth in the tree doesn't grow.
	return std::ranges::any_of(structure.CommonChildLinks, [&](const CSemanticStructureNonTreeLink& link) {
		return link.Proform == &node && link.Controller->Model != nullptr &&
		       ExistsDescendant(path, *link.Controller, states, {depth.Node, depth.Link + 1});
	});
}

bool CSynthesisDescendantsChecker::AllDescendants(const CDescendantRulePath& path, const CConstituent& node,
                                                  const CStateSet& states) const
{
	verifyWithoutLinks(path);
	if (path.CanEndIn(states) && !path.IsMetBy(node.GrammarValue))
		return false;
	// A child that the path can't enter is no concern of the rule, and neither is what stands
	// below it.
	return std::ranges::all_of(node.Children, [&](const CConstituentChild& entry) {
		if (entry.Child->IsSubstitutedProform)
			return true;
		const CStateSet inside = passSlot(path, states, entry.SurfaceSlot, *entry.Child);
		return inside.IsEmpty() || AllDescendants(path, *entry.Child, inside);
	});
}

// Climbs from the node, which is itself tested first. Success comes from a wanted node or from
// reaching the top, the latter with isOpen set; a root below which nothing fitted, or an empty set
// of states, means failure.
bool CSynthesisDescendantsChecker::CheckAncestors(const CDescendantRulePath& path, const CConstituent& node,
                                                  CStateSet states, bool& isOpen) const
{
	verifyWithoutLinks(path);
	for (const CConstituent* ancestor = &node; !isWanted(path, *ancestor, states); ancestor = ancestor->Parent) {
		if (ancestor == &top) {
			isOpen = true;
			return true;
		}
		const CConstituent* const parent = ancestor->Parent;
		if (parent == nullptr)
			return false;
		// A parent that is a copy doesn't know the node as its child.
		const int index = parent->FindChildIndex(*ancestor);
		const std::uint16_t slot =
			index != CConstituent::NoChild ? parent->Children[index].SurfaceSlot : UndefinedSurfaceSlot;
		// Going up, the parent is the node that is entered, so its value is the one tested, with
		// the slot in which the lower node stands.
		states = passSlot(path, states, slot, *parent);
		if (states.IsEmpty())
			return false;
	}
	return true;
}
