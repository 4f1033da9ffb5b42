// Links outside the tree, as a host describes them.

#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "results/export/NonTreeLinkFromModel.h"
#include "semantics/structure/LinkEditing.h"
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"
#include "synthesis/control/ProformPlace.h"

using CTransformer = CNormalFormSynthesizerStructureTransformer;

namespace {

using TOrigin = CNonTreeLinkModel::TOrigin;

// Finds the rules that a host names by the identifiers of the dictionary tool.
class CLinkRules {
public:
	explicit CLinkRules(const CSemanticDictionary& dictionary) : dictionary(dictionary) {}

	// None where the rule is unknown, or the link doesn't have the places that it speaks of.
	const CNonTreeLinkModel* CreateModel(const CSemanticStructureNonTreeLink& link, std::int32_t rule) const
	{
		// The model of an ellipsis reads the slot of the proform in its parent, and the root has
		// none.
		if (link.Proform->Parent == nullptr)
			return nullptr;
		switch (link.Type) {
		case TNonTreeLinkType::CommonChild:
			return createCommonChildModel(link, rule);
		case TNonTreeLinkType::Anaphoric:
			return createAnaphoricModel(link, rule);
		case TNonTreeLinkType::Elliptic:
			return createEllipsisModel(link, rule);
		// Each type not named above is treated as control of a slot.
		default:
			return createControlModel(link, rule);
		}
	}

private:
	using TFind = bool (CTarvikIds::*)(std::int32_t id, TObjectId& rule) const;

	// Held by reference, so the dictionary has to outlive this object.
	const CSemanticDictionary& dictionary;

	// Goes in two steps: the given function turns the host's identifier into an object identifier,
	// and this is resolved to the rule. None if the first step finds nothing.
	template <class TRule>
	const TRule* findRule(TFind find, std::int32_t id) const
	{
		TObjectId rule = NoObjectId;
		return (dictionary.*find)(id, rule) ? ResolveObjectId<TRule>(&dictionary.Header(), rule) : nullptr;
	}

	// The model speaks of the controller, of its parent and of the slot between them, so a
	// controller without a parent gives no model.
	const CNonTreeLinkModel* createCommonChildModel(const CSemanticStructureNonTreeLink& link, std::int32_t id) const
	{
		const auto* const rule =
			findRule<CConjunctionCommonSlotRule>(&CTarvikIds::FindConjunctionCommonSlotRuleByTarvikId, id);
		const CConstituent& controller = *link.Controller;
		if (rule == nullptr || controller.Parent == nullptr)
			return nullptr;
		return new CCommonChildModel(TOrigin::Synthesis, *rule, controller.ID, controller.Parent->ID,
		                             controller.GetEntryInParent().SurfaceSlot);
	}

	// The proform is empty if it was put in by substitution, which CreateConstituent decides for
	// hidden words; otherwise it is in the text.
	const CNonTreeLinkModel* createAnaphoricModel(const CSemanticStructureNonTreeLink& link, std::int32_t id) const
	{
		const auto* const rule =
			findRule<CReferentialControlRuleVariant>(&CTarvikIds::FindReferentialControlRuleVariantByTarvikId, id);
		using TProform = CAnaphoricModel::TProform;
		return rule == nullptr
		           ? nullptr
		           : new CAnaphoricModel(TOrigin::Synthesis, GetProformPlace(*link.Proform),
		                                 link.Proform->IsSubstitutedProform ? TProform::Empty : TProform::InText,
		                                 *rule);
	}

	// A host names the template alone, and several templates may share an identifier.
	const CNonTreeLinkModel* createEllipsisModel(const CSemanticStructureNonTreeLink& link, std::int32_t id) const
	{
		TObjectId found = NoObjectId;
		// Goes through the templates with this identifier by index, from 0 until the dictionary
		// has no more, and takes the first with an item that suits both words.
		for (int i = 0; dictionary.FindEllipsisTemplateByTarvikIdAndIndex(id, i, found); ++i) {
			const auto& known = *ResolveObjectId<CEllipsisTemplate>(&dictionary.Header(), found);
			if (const CEllipsisTemplateItem* const item = findItem(known.GetItems(), link))
				return new CEllipsisControlModel(TOrigin::Synthesis, GetProformPlace(*link.Proform), *item,
				                                 link.Controller->ID);
		}
		return nullptr;
	}
	// The first that the proform may be, and the controller its partner.
	static const CEllipsisTemplateItem* findItem(const CObjectList<CEllipsisTemplateItem>& items,
	                                             const CSemanticStructureNonTreeLink& link)
	{
		const CGrammarValueSet& proform = link.Proform->GrammarValue;
		// An item is tried before its members, and its members before the next item. One without a
		// partner can't be the answer itself, but its members still may be.
		for (const CEllipsisTemplateItem* const item : items) {
			if (item->GetPartner() != nullptr &&
			    item->AcceptsGrammarValueInSlot(link.Proform->GetEntryInParent().SurfaceSlot, proform) &&
			    item->CheckGrammarValuePair(proform, link.Controller->GrammarValue))
				return item;
			if (const CEllipsisTemplateItem* const member = findItem(item->GetMembers(), link))
				return member;
		}
		return nullptr;
	}

	// The rule says which part the controller plays. If it owns the slot, the filler is the branch
	// below it that leads to the proform; if it fills the slot, the owner is its parent.
	const CNonTreeLinkModel* createControlModel(const CSemanticStructureNonTreeLink& link, std::int32_t id) const
	{
		const auto* const rule =
			findRule<CSlotControlRuleVariant>(&CTarvikIds::FindSlotControlRuleVariantByTarvikId, id);
		if (rule == nullptr)
			return nullptr;
		// Who has the slot of the rule, and who fills it.
		const CConstituent* const owner = rule->IsOwnerController() ? link.Controller : link.Controller->Parent;
		const CConstituent* const filler =
			rule->IsFillerController() ? link.Controller : LinkEditing::FindBranch(owner, link.Proform);
		// The controller may be the root, or no branch may lead from the owner to the proform; the
		// rule can't apply then.
		if (owner == nullptr || filler == nullptr)
			return nullptr;
		// The slot is read from the filler's entry in its parent, so that parent must be the
		// owner.
		Verify(filler->Parent == owner, "a rule of control without a slot");
		return new CSlotControlModel(TOrigin::Synthesis, owner->ID, filler->GetEntryInParent().SurfaceSlotRef, *rule,
		                             filler->ID);
	}
};

} // namespace

// Turns the host's links into links between the exported nodes, so ExportSourceData has to fill
// ClientConstituentMap first. The answer is false if some link got no model, but the others are
// still added.
bool CTransformer::CreateNonTreeLinks()
{
	const CLinkRules rules(Dictionary);
	bool areCreated = true;
	for (const CStructureForSynthesisLink& link : Structure.Links) {
		const auto controller = ClientConstituentMap.find(link.Controller),
				   proform = ClientConstituentMap.find(link.Proform);
		// Links of this type, and those with an end that has no node, are passed over and don't
		// make the answer false.
		if (link.Type == SembraEngine::TNonTreeLinkType::AnaphoricEntity || controller == ClientConstituentMap.end() ||
		    proform == ClientConstituentMap.end())
			continue;
		CSemanticStructureNonTreeLink created = {.Type = ModelKindOfLinkType(link.Type),
		                                         .Proform = proform->second,
		                                         .Controller = controller->second,
		                                         .IsClassReplicating = link.IsClassReplicating,
		                                         .IsImproperLink = link.IsImproperLink};
		// The rules read the type and both ends from the link, so these are filled in before the
		// model is made.
		created.Model = rules.CreateModel(created, link.RuleTarvikId);
		if (created.Model == nullptr) {
			areCreated = false;
			continue;
		}
		Target.NonTreeLinks.push_back(created);
		// Such a link is in both lists, not in the second one alone.
		if (created.Type == TNonTreeLinkType::CommonChild)
			Target.CommonChildLinks.push_back(created);
	}
	return areCreated;
}

// Words that take over another one's class are controlled, all others aren't.
bool CTransformer::FilterControlledCategory()
{
	// A set, because common child links are met twice, once in each list.
	CConstituentSet controlled;
	for (const CSemanticStructure::CNonTreeLinks* const links : {&Target.NonTreeLinks, &Target.CommonChildLinks}) {
		for (const CSemanticStructureNonTreeLink& link : *links) {
			// It is the proform that takes over the class, so the controller isn't marked.
			if (link.IsActiveClassReplicating())
				controlled.insert(link.Proform);
		}
	}
	// The default of this category says that a word isn't controlled.
	const TGrammeme free = CGrammarCategory::GetDefaultGrammemeOf(&Dictionary.Header(), &CMainHeader::ControlCategory);
	bool isPossible = true;
	Target.Root->ForEachInSubtree([&](CConstituent& node) {
		// With &= each node is narrowed even after one has failed; a short-circuit && would leave
		// the remaining nodes as they were.
		isPossible &= controlled.contains(&node) ? node.GrammarValue.ExcludeGrammeme(free)
		                                         : node.GrammarValue.SelectGrammeme(free);
	});
	return isPossible;
}
