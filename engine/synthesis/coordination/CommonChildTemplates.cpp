// Which rule lets two conjuncts share a dependent that the meaning says they share.

#include "dictionary/rules/CommonChild.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "semantics/structure/LinkEditing.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "synthesis/coordination/CommonChildHandler.h"
#include "synthesis/models/SynthesisModel.h"

// A dependent of one conjunct, and its copy below the other.
struct CCommonChildHandler::CSharedPair {
	const CLink* Link = nullptr; // missing when the dependent isn't shared
	CConstituent* Proform = nullptr;
	CConstituent* Controller = nullptr;
};

// A place without a surface slot accepts anything; otherwise the filler is checked against the
// parent of the node that it would replace.
static bool fitsPlaceOf(const CConstituent& filler, const CConstituent& replaced)
{
	const CSurfaceSlotInstance* const slot = replaced.GetEntryInParent().SurfaceSlotRef;
	return slot == nullptr || slot->CheckFillerGrammarValue(filler.GrammarValue, replaced.Parent->GrammarValue);
}

// Restricts a copy of the conjunct's model, which must exist, and takes the narrowed value from
// that copy.
bool CCommonChildHandler::RestrictByModel(const CConstituent& conjunct, CGrammarValueSet& value) const
{
	CSynthesisModel model = *conjunct.Model;
	if (!model.RestrictGrammarValue(value))
		return false;
	value = std::move(model.GrammarValue);
	return true;
}

// Searches in both directions, as the dependent that is spelt out may stand below either conjunct,
// and then judges all templates in the list together by the rule of the conjunction.
bool CCommonChildHandler::GetConjunctPairTemplates(CConstituent& left, CConstituent& right,
                                                   const CConjunctionLinkModel& model, CConjunctionTemplates& templates)
{
	if (model.Rule != nullptr && !structure.CommonChildLinks.empty()) {
		const auto addFor = [&](const CConstituent& controllerParent, CConstituent& proformParent) {
			// Required rules are tried before allowed ones, so a link that suits both kinds gets
			// its template from a required rule.
			for (const auto* const rules :
			     {&model.Rule->GetRequiredCommonSlotRules(), &model.Rule->GetAllowedCommonSlotRules()}) {
				for (const CConjunctionCommonSlotRule* const rule : *rules)
					addRuleTemplates(left, controllerParent, proformParent, *rule, templates);
			}
		};
		addFor(left, right);
		addFor(right, left);
	}

	// An improper link can't stand by itself: without a proper template to the same proform the
	// pair of conjuncts is refused.
	const auto isProperOfSameProform = [](const CNonTreeLinkTemplate& link) {
		return [&link](const CNonTreeLinkTemplate* other) {
			return !other->IsImproperLink && other->Proform == link.Proform;
		};
	};
	CShortArray<const CConjunctionCommonSlotRule*, 4> rules;
	for (const CNonTreeLinkTemplate* const link : templates) {
		if (link->IsImproperLink && std::ranges::none_of(templates, isProperOfSameProform(*link)))
			return false;
		rules.push_back(&link->CommonChildModel->Rule);
	}
	return AllowsSharedDependents(model.Rule, rules);
}

void CCommonChildHandler::addRuleTemplates(const CConstituent& conjunct, const CConstituent& controllerParent,
                                           CConstituent& proformParent, const CConjunctionCommonSlotRule& rule,
                                           CConjunctionTemplates& templates)
{
	for (const CConstituentChild& entry : controllerParent.Children) {
		if (!rule.HasKey(entry.SurfaceSlot))
			continue;
		const CSharedPair pair = findSharedPair(*entry.Child);
		// A link with a model has its rule already, and one whose copy hangs below some other
		// parent doesn't concern this pair of conjuncts.
		if (pair.Link == nullptr || pair.Link->Model != nullptr || pair.Proform->Parent != &proformParent ||
		    !canExchange(*pair.Proform, *pair.Controller))
			continue;
		// The first rule that fits a link keeps it.
		if (std::ranges::find(templates, pair.Link->ID, &CNonTreeLinkTemplate::LinkID) != templates.end())
			continue;
		// Held through a pointer, the template keeps its address while the array grows, on which
		// the pointers handed out below depend. The ends are set anew because the pair may stand
		// one level above those of the link.
		auto& shared = *ownTemplates.emplace_back(std::make_unique<CNonTreeLinkTemplate>(*pair.Link));
		shared.Proform = pair.Proform;
		shared.Controller = pair.Controller;
		shared.CommonChildModel = new CCommonChildModel(CNonTreeLinkModel::TOrigin::Synthesis, rule, entry.Child->ID,
		                                                conjunct.ID, entry.SurfaceSlot);
		shared.OwnerNode = &proformParent;
		templates.push_back(&shared);
	}
}

// A dependent is shared as a whole if all that it has below it is.
auto CCommonChildHandler::findSharedPair(CConstituent& child) const -> CSharedPair
{
	const CSemanticStructure::CNonTreeLinks& links = structure.CommonChildLinks;
	if (const CLink* const link = LinkEditing::FindLink(links, &CLink::Controller, &child))
		return {link, link->Proform, &child};
	if (child.ChildCount() != 1)
		return {};
	// The pair moves one level up here: if y, the only child of x, has a link to y2, and y2 is the
	// only child of x2, the pair is x and x2. Both must have the same class, and their children
	// the same surface slot.
	const CLink* const link = LinkEditing::FindLink(links, &CLink::Controller, &child.GetChild(0));
	CConstituent* const proform = link != nullptr ? link->Proform->Parent : nullptr;
	const bool isCopy = proform != nullptr && proform->ChildCount() == 1 && proform->Class == child.Class &&
	                    proform->Children[0].SurfaceSlot == child.Children[0].SurfaceSlot;
	return isCopy ? CSharedPair{link, proform, &child} : CSharedPair();
}

// The checks run both ways: each of the two must fit the other's slot under the other's parent,
// and suit the links in which the other takes part.
bool CCommonChildHandler::canExchange(const CConstituent& proform, const CConstituent& controller) const
{
	return proform.GetEntryInParent().SurfaceSlot == controller.GetEntryInParent().SurfaceSlot &&
	       CheckCommonChildGrammarValuePair(proform.GrammarValue, controller.GrammarValue) &&
	       fitsPlaceOf(controller, proform) && fitsPlaceOf(proform, controller) &&
	       agreesInLinksOf(controller, proform) && agreesInLinksOf(proform, controller);
}

// Puts the substitute at whichever end of a link the node holds and asks the link's model again,
// with the other end unchanged. A link without a model sets no condition.
bool CCommonChildHandler::agreesInLinksOf(const CConstituent& substitute, const CConstituent& node) const
{
	return std::ranges::all_of(structure.NonTreeLinks, [&](const CLink& link) {
		if (link.Model == nullptr)
			return true;
		return (link.Proform != &node ||
		        link.Model->CheckGrammarValuePair(substitute.GrammarValue, link.Controller->GrammarValue)) &&
		       (link.Controller != &node ||
		        link.Model->CheckGrammarValuePair(link.Proform->GrammarValue, substitute.GrammarValue));
	});
}
