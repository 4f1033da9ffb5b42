// Links that a set can't do without, for the sake of its other links or of its tree.

#include "context/EngineContext.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/links/NonTreeLinkSetChecker.h"
#include "syntax/precise/PreciseConstituentLog.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// A proform that can only be a default filler, or only elliptic, has no positions of its own to be controlled.
bool IsExemptFromRequiredControl(const CPreciseConstituent& proform)
{
	const auto allowsDefault = [&](TGrammarCategory CMainHeader::*category) {
		// A paradigm without a default for the category gives an undefined grammeme, which counts
		// as not allowed and so makes the proform exempt.
		const TGrammeme grammeme = CGrammarCategory::GetDefaultGrammemeOf(proform.GetGenericModel().Paradigm, category);
		return grammeme != UndefinedGrammeme && proform.GrammarValue.AllowsGrammeme(grammeme);
	};
	return !allowsDefault(&CMainHeader::FilledSlotCategory) || !allowsDefault(&CMainHeader::EllipsisCategory);
}

bool doesSlotOfProformRequireControl(const CBaseNonTreeLink& link)
{
	const CSlotControlRule* const rule = link.ProformSlot->GetSlot().GetControlRule();
	const CSlotControlRule* const forEllipsis = link.ProformSlot->GetSlot().GetControlForEllipsisRule();
	// The ordinary rule is asked through its first element and depends on the grammar values of
	// parent and proform; the rule for ellipsis is required or not regardless of them.
	return (rule != nullptr &&
	        (*rule)[0]->IsControlRequired(link.ProformParent->GrammarValue, link.Proform->GrammarValue)) ||
	       (forEllipsis != nullptr && forEllipsis->IsRequired());
}

bool isWordRestoredByEllipsis(const CPreciseConstituent& proform)
{
	if (proform.IsOvert() || !proform.HasEllipsisItems())
		return false;
	const auto& restorable = proform.GetGenericGraph().ExtraModels;
	// Models are compared by address, so the proform must use one of the graph's own extra models,
	// not merely an equal one.
	return std::ranges::find(restorable, &proform.GetGenericModel()) != restorable.end();
}

// What each link asks of the others in its set. The checks log why they refuse.
class CLinkCompanionRules {
public:
	// The set is kept by reference and has to outlive this object. Attaching and elliptic links
	// are sought in the whole set, including links into other sentences; base links, partners and
	// slot control only among the inner ones.
	CLinkCompanionRules(const CBaseNonTreeLinks& all, CNonTreeLinkSetChecker::CInnerLinks inner)
		: all(all), inner(inner)
	{
	}

	bool CheckDependencies(const CBaseNonTreeLink& link) const
	{
		const auto isInSet = [&](const CBaseNonTreeLink* needed) {
			return std::ranges::find(inner, needed) != inner.end();
		};
		// Having no base link is fine, and empty lists of dependencies pass. Whatever is named
		// must be among the inner links of this very set; being a candidate elsewhere is not
		// enough.
		if (link.BaseLink != nullptr && !isInSet(link.BaseLink))
			return RefuseLink(u"Missing base link", link);
		if (!std::ranges::all_of(link.GoesThrough, isInSet))
			return RefuseLink(u"Missing goes-through link", link);
		if (!std::ranges::all_of(link.AdditionalDependencies, isInSet))
			return RefuseLink(u"Missing additional dependency link", link);
		return true;
	}

	bool CheckInnerLink(const CPreciseNonTreeLink& link) const
	{
		// The tests run in this order, and the first that fails gives the logged reason. Ends that
		// hang on nothing come first, so that later reasons aren't reported for a link that has no
		// place at all.
		if (isLeftUnattached(link.Controller)) {
			return RefuseLink(
				u"Substituted proform is used as non-tree controller, but substituting non-tree link is missing", link);
		}
		if (isLeftUnattached(link.ControllerParent)) {
			return RefuseLink(
				u"Substituted proform is used as non-tree controller parent, but substituting non-tree link is missing",
				link);
		}
		if (isOrphan(link))
			return RefuseLink(u"Orphan improper link", link);
		if (lacksRequiredControl(link))
			return RefuseLink(u"Missing required control", link);
		// Only movement links that are improper are restricted in this way; the controller may be
		// either end of a link that shares a common child.
		if (link.IsImproperLink && link.IsOfType(TNonTreeLinkType::Movement) && !isCommonChild(*link.Controller))
			return RefuseLink(u"Improper movement link must originate from common child chain", link);
		if (lacksPartnerLink(link))
			return RefuseLink(u"Missing required base common-child link", link);
		return true;
	}

	bool CheckProform(const CBaseNonTreeLink& link) const
	{
		// The parent is tested before the proform, so a missing link higher up is the one
		// reported.
		if (isLeftUnattached(link.ProformParent)) {
			return RefuseLink(
				u"Substituted proform is used as non-tree proform parent, but substituting non-tree link is missing",
				link);
		}
		if (isLeftUnattached(link.Proform)) {
			return RefuseLink(
				u"Substituted proform is used as non-tree proform, but substituting non-tree link is missing", link);
		}
		const auto restoresProform = [&](const CBaseNonTreeLink* other) {
			return other->Proform == link.Proform && other->IsOfType(TNonTreeLinkType::Elliptic);
		};
		// The elliptic link may be this one or another link of the same proform.
		if (isWordRestoredByEllipsis(*link.Proform) && std::ranges::none_of(all, restoresProform))
			return RefuseLink(u"Missing required ellipsis link to ellipted proform", link);
		return true;
	}

private:
	const CBaseNonTreeLinks& all;
	const CNonTreeLinkSetChecker::CInnerLinks inner;

	bool isLeftUnattached(const CPreciseConstituent* end) const
	{
		// A missing end, or one that stands without a link, passes. Otherwise some link must have
		// it as its proform and also attach it; a link that merely ends there is not enough.
		return end != nullptr && NeedsAttachingLink(*end) &&
		       std::ranges::none_of(
				   all, [&](const CBaseNonTreeLink* link) { return link->Proform == end && link->AttachesProform(); });
	}

	// An improper link leaves it to another one to give the proform its class.
	bool isOrphan(const CPreciseNonTreeLink& link) const
	{
		return link.IsImproperLink && link.Model->IsClassReplicating() &&
		       std::ranges::none_of(inner, [&](const CPreciseNonTreeLink* other) {
				   // The link that gives the class must be proper, so an improper link can never
				   // vouch for itself or for another improper one.
				   return !other->IsImproperLink && HaveSameProformPlace(link, *other) &&
			              other->Model->IsClassReplicating() && !other->IsOfType(TNonTreeLinkType::Anaphoric);
			   });
	}

	// The rule of a slot holds for a filler without text too.
	bool lacksRequiredControl(const CPreciseNonTreeLink& link) const
	{
		if (link.Proform->IsOvert() || !doesSlotOfProformRequireControl(link) ||
		    IsExemptFromRequiredControl(*link.Proform))
			return false;
		// The rule must be applied to this exact slot and to the constituent that the proform was
		// made from. The link being checked may itself be the one that does so.
		return std::ranges::none_of(inner, [&](const CPreciseNonTreeLink* other) {
			const auto* const model = other->Model->As<CSlotControlModel>();
			return model != nullptr && model->RuleSlot == link.ProformSlot &&
			       model->RuleSlotFillerIdentity == link.Proform->OriginalConstituent;
		});
	}

	bool isCommonChild(const CPreciseConstituent& child) const
	{
		return std::ranges::any_of(inner, [&](const CPreciseNonTreeLink* link) {
			return link->SharesCommonChild() && (link->Controller == &child || link->Proform == &child);
		});
	}

	// Some children are shared only together with another one, by the same conjunct and from the same side.
	bool lacksPartnerLink(const CPreciseNonTreeLink& link) const
	{
		// A base link that shares a common child already serves as the partner. CheckDependencies
		// has made sure by then that it is in the set.
		const auto* const model = link.Model->As<CCommonChildModel>();
		if (model == nullptr || !model->Rule.NeedsPartnerLink() ||
		    (link.BaseLink != nullptr && link.BaseLink->SharesCommonChild()))
			return false;
		return std::ranges::none_of(inner, [&](const CPreciseNonTreeLink* other) {
			const auto* const otherModel = other->Model->As<CCommonChildModel>();
			// Without the first condition the link would be found as its own partner, and the
			// check would never refuse anything.
			return other != &link && otherModel != nullptr && otherModel->ConjunctIdentity == model->ConjunctIdentity &&
			       SharesChildForwards(*other) == SharesChildForwards(link);
		});
	}
};

bool isRuleOfSlotAppliedBy(CNonTreeLinkSetChecker::CInnerLinks links, const CNonTreeLinkTreeIndex::CPlace& place)
{
	return std::ranges::any_of(links, [&](const CPreciseNonTreeLink* link) {
		const auto* const model = link->Model->As<CSlotControlModel>();
		// The slot alone doesn't settle it: the owner of the rule must also match the parent of
		// this place.
		return model != nullptr && model->RuleSlot == place.Slot &&
		       model->RuleOwnerIdentity == place.Parent->OriginalConstituent;
	});
}

void logUncontrolledSlot(const CPreciseConstituent& filler, const CNonTreeLinkTreeIndex::CPlace& place)
{
	CXmlLog& log = GetCurrentDebugLog();
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope node(&log, true, u"Node", u"Slot has required control rule without the link");
	WritePreciseConstituent(log, *place.Parent, u"Parent");
	WritePreciseConstituent(log, filler, u"Filler");
	WriteSurfaceSlotAttributeByIndex(log, filler.GetDictionary(), place.Slot->GetSlotNumber(), u"slot");
}

} // namespace

bool CNonTreeLinkSetChecker::CheckRequiredLinks(CInnerLinks links) const
{
	const CLinkCompanionRules rules(Links, links);
	// Dependencies are checked first because the later tests rely on them: lacksPartnerLink
	// accepts a base link without looking for it in the set. Each step runs only if all earlier
	// ones have passed.
	return std::ranges::all_of(Links, [&](const CBaseNonTreeLink* link) { return rules.CheckDependencies(*link); }) &&
	       std::ranges::all_of(links, [&](const CPreciseNonTreeLink* link) { return rules.CheckInnerLink(*link); }) &&
	       CheckCommonChildChains(links) &&
	       std::ranges::all_of(Links, [&](const CBaseNonTreeLink* link) { return rules.CheckProform(*link); }) &&
	       CheckCommonChildFillerLinks(links);
}

bool CNonTreeLinkSetChecker::CheckRequiredSlotControl(CInnerLinks links) const
{
	// The index has the proforms of all candidates; the slots of one that this set doesn't have ask for nothing.
	const auto isThere = [&](const CPreciseConstituent& parent) {
		return !NeedsAttachingLink(parent) ||
		       std::ranges::find(Links, &parent, &CBaseNonTreeLink::Proform) != Links.end();
	};
	// This starts from the places of the tree rather than from the links, so it also finds a slot
	// whose required control no link mentions.
	for (const auto& [filler, place] : tree.Places()) {
		const CSlotControlRule* const rule = place.Slot != nullptr ? place.Slot->GetSlot().GetControlRule() : nullptr;
		// A place is refused only if its rule is required, no link applies it, the parent is there
		// in this set and the parent's model has the slot active. Places without a slot have no
		// rule and are passed over.
		if (rule != nullptr && rule->IsRequired() && !isRuleOfSlotAppliedBy(links, place) && isThere(*place.Parent) &&
		    place.Parent->PreciseModel->HasActiveSlotFor(*place.Slot)) {
			logUncontrolledSlot(*filler, place);
			return false;
		}
	}
	return true;
}
