// Control by the rules of surface slots: whose subject an infinitive leaves unsaid, what a relative pronoun stands for.
//
// The rule of a slot is realised where all that it speaks of is known: in the hypothesis of the filler if the owner of
// the slot is the controller, else in that of the owner. What a repeated word controls may have to wait for a
// hypothesis further up.

#include "dictionary/forms/SurfaceSlot.h"
#include "syntax/control/SlotRules.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/control/StructuralControlLinkSearch.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CVariant = CSlotControlRuleVariant;
using CTemplates = CStructuralControlLinkSearch::CTemplates;

// Missing if the slot has none, or one for movement.
const CSlotControlRule* findStructuralRule(const CSurfaceSlotInstance* slot)
{
	const CSlotControlRule* const rule = slot != nullptr ? slot->GetSlot().GetControlRule() : nullptr;
	return HasVariants(rule) && !rule->IsMovement() ? rule : nullptr;
}

// Whether some controller isn't the owner of the slot.
bool HasOwnerSideVariant(const CSlotControlRule& rule)
{
	return !std::ranges::all_of(rule, &CVariant::IsOwnerController);
}

// The first variant speaks for the rule.
bool isRequired(const CSlotControlRule& rule, const CConstituent& owner, const CConstituent& filler)
{
	return rule[0]->IsControlRequired(owner.GrammarValue, filler.GrammarValue);
}

bool HasApplicableEllipsisControlVariant(const CSlotControlRule& rule, const CConstituent& child)
{
	return std::ranges::any_of(rule, [&](const CVariant* variant) {
		return variant->ShouldUseInSynthesis() &&
		       CGrammarValueExpression::IsSatisfied(variant->GetOwnerExpression(), child.Parent->GrammarValue) &&
		       (!variant->IsFillerController() ||
		        CGrammarValueExpression::IsSatisfied(variant->GetControllerExpression(), child.GrammarValue));
	});
}

class CStructuralControl {
public:
	explicit CStructuralControl(CControlSynthesizer& control)
		: control(control), hypothesis(control.Hypothesis), root(*hypothesis.Constituent), search(control)
	{
	}

	bool Synthesize();

private:
	CControlSynthesizer& control;
	CConstituentHypothesis& hypothesis;
	CConstituent& root;
	const CStructuralControlLinkSearch search;

	bool SynthesizeParentSlotControl(const CSlotControlRule& rule);
	bool SynthesizeChildSlotControl(const CSlotControlRule& rule, const CConstituentChild& child);

	// ---- What a word controls in the place of the one that it repeats

	bool SynthesizeEllipsisControl();
	bool SynthesizeEllipsisControlOfChild(const CSlotControlRule& rule, CConstituent& child, CConstituent& repeated);
	bool ResolveDeferredEllipsisControl();
	CConstituent* findRepeatedWord() const;
	bool IsControllerSynthesized(const CConstituent& node) const
	{
		return node.Model != nullptr && &node != hypothesis.Parent;
	}

	// ---- Groups of links

	bool realizeBestGroup(CTemplates templates);
	bool TakeCompatibleTemplateGroup(CTemplates& templates, CNonTreeLinkTemplateGroup& group) const;
	bool RealizeTemplateGroup(CNonTreeLinkTemplateGroup& group);
	bool hasModel(const CNonTreeLinkTemplate& link) const;
};

bool CStructuralControl::Synthesize()
{
	if (!ResolveDeferredEllipsisControl())
		return false;
	const CSlotControlRule* const ownRule = findStructuralRule(hypothesis.SurfaceSlotRef);
	if (ownRule != nullptr && std::ranges::any_of(*ownRule, &CVariant::IsOwnerController) &&
	    !SynthesizeParentSlotControl(*ownRule))
		return false;
	for (const CConstituentChild& child : root.Children) {
		const CSlotControlRule* const rule = findStructuralRule(child.SurfaceSlotRef);
		if (rule != nullptr && HasOwnerSideVariant(*rule) && !SynthesizeChildSlotControl(*rule, child))
			return false;
	}
	if (!SynthesizeEllipsisControl())
		return false;
	control.Eraser.RemoveMarkedLinks();
	return true;
}

// Where this fails, the hypothesis of the parent may still find another controller.
bool CStructuralControl::SynthesizeParentSlotControl(const CSlotControlRule& rule)
{
	hypothesis.HasStructuralControl =
		realizeBestGroup(search.CollectParentSlotTemplates()) || !isRequired(rule, *hypothesis.Parent, root);
	return hypothesis.HasStructuralControl || (hypothesis.ParentHypothesis != nullptr && HasOwnerSideVariant(rule));
}

bool CStructuralControl::SynthesizeChildSlotControl(const CSlotControlRule& rule, const CConstituentChild& child)
{
	const auto& controlled = hypothesis.StructurallyControlledChildren;
	return realizeBestGroup(search.CollectChildSlotTemplates(child)) || !isRequired(rule, root, *child.Child) ||
	       std::ranges::find(controlled, CNodeInSlot{child.Child->ID, child.SurfaceSlotRef}) != controlled.end();
}

// ==== Ellipsis

// The last link counts.
CConstituent* CStructuralControl::findRepeatedWord() const
{
	CConstituent* repeated = nullptr;
	control.ForEachLink(CControlSynthesizer::TLinkArray::NonTree, [&](const CSemanticStructureNonTreeLink& link) {
		if (link.Type == TNonTreeLinkType::Elliptic && link.Proform == &root)
			repeated = link.Controller;
	});
	return repeated;
}

bool CStructuralControl::SynthesizeEllipsisControl()
{
	CConstituent* const repeated = findRepeatedWord();
	for (const CConstituentChild& child : root.Children) {
		const CSlotControlRule* const rule =
			child.SurfaceSlotRef != nullptr ? child.SurfaceSlotRef->GetSlot().GetControlForEllipsisRule() : nullptr;
		if (!HasVariants(rule))
			continue;
		if (repeated != nullptr && IsControllerSynthesized(*repeated)) {
			if (!SynthesizeEllipsisControlOfChild(*rule, *child.Child, *repeated))
				return false;
			continue;
		}
		if (isRequired(*rule, root, *child.Child) &&
		    (repeated == nullptr || !HasApplicableEllipsisControlVariant(*rule, *child.Child)))
			return false;
		if (repeated != nullptr) {
			Verify(hypothesis.Parent != nullptr, "control waits for a word above the whole sentence");
			hypothesis.StructuralControlRequirements.push_back({rule, child.Child->ID, repeated->ID});
		}
	}
	return true;
}

bool CStructuralControl::SynthesizeEllipsisControlOfChild(const CSlotControlRule& rule, CConstituent& child,
                                                          CConstituent& repeated)
{
	Verify(rule.IsForEllipsis(), "a rule of control that isn't for ellipsis");
	return realizeBestGroup(search.CollectEllipsisControlTemplates(rule, child, repeated)) ||
	       !isRequired(rule, *child.Parent, child);
}

// What still can't be decided travels on, up to the top of the sentence.
bool CStructuralControl::ResolveDeferredEllipsisControl()
{
	auto& requirements = hypothesis.StructuralControlRequirements;
	if (requirements.empty())
		return true;
	CConstituentIdMap nodes;
	root.AddSubtreeToIdMap(nodes);
	for (std::size_t i = requirements.size(); i-- > 0;) {
		const CStructuralControlRequirement& requirement = requirements[i];
		const auto repeated = nodes.find(requirement.ControllerID);
		if (repeated == nodes.end() || !IsControllerSynthesized(*repeated->second)) {
			if (hypothesis.Parent == nullptr)
				return false;
			continue;
		}
		const auto controlled = nodes.find(requirement.ControlledID);
		Verify(controlled != nodes.end(), "a word that waits for control has left the tree");
		if (!SynthesizeEllipsisControlOfChild(*requirement.Rule, *controlled->second, *repeated->second))
			return false;
		requirements.erase(requirements.begin() + i);
	}
	return true;
}

// ==== Groups

bool CStructuralControl::realizeBestGroup(CTemplates templates)
{
	while (!templates.empty()) {
		CNonTreeLinkTemplateGroup group;
		if (TakeCompatibleTemplateGroup(templates, group) && RealizeTemplateGroup(group))
			return true;
	}
	return false;
}

// The best template, and those that go with it. A proform that is still to be synthesised will see to its link itself.
bool CStructuralControl::TakeCompatibleTemplateGroup(CTemplates& templates, CNonTreeLinkTemplateGroup& group) const
{
	CTemplates rest;
	for (CNonTreeLinkTemplate& link : templates) {
		if (group.CanJoin(link, control.Structure))
			group.push_back(link);
		else
			rest.push_back(link);
	}
	templates = std::move(rest);
	std::erase_if(group, [&](const CNonTreeLinkTemplate& link) {
		return link.Proform->Model == nullptr && !root.IsAncestorOrSelfOf(*link.Proform);
	});
	return !group.empty();
}

bool CStructuralControl::RealizeTemplateGroup(CNonTreeLinkTemplateGroup& group)
{
	std::erase_if(group, [&](const CNonTreeLinkTemplate& link) { return hasModel(link); });
	if (group.empty())
		return true;
	const bool isRealized = group.front().GetModel()->IsClassReplicating()
	                            ? control.SynthesizeLinkGroup(group)
	                            : std::ranges::all_of(group, [&](const CNonTreeLinkTemplate& link) {
									  return control.CheckLink(*link.GetModel(), *link.Controller, *link.Proform);
								  });
	if (isRealized) {
		for (const CNonTreeLinkTemplate& link : group)
			control.StoreLinkTemplate(link);
	}
	return isRealized;
}

// Whether the link itself has been realised before.
bool CStructuralControl::hasModel(const CNonTreeLinkTemplate& link) const
{
	const auto& links = control.Structure.NonTreeLinks;
	const auto found = std::ranges::find(links, link.LinkID, &CSemanticStructureNonTreeLink::ID);
	Verify(found != links.end(), "a link template of another structure");
	Verify(found->Model == nullptr || found->Model == link.SlotControlModel, "a link has got another rule");
	return found->Model != nullptr;
}

} // namespace

bool CControlSynthesizer::SynthesizeStructuralControl() { return CStructuralControl(*this).Synthesize(); }
