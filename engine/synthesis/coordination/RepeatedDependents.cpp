// Shared dependents in the finished tree: repetitions that become shared, and copies that stay unsaid.

#include "dictionary/rules/ConjunctionRule.h"
#include "semantics/structure/LinkEditing.h"
#include "semantics/structure/NamedProperties.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/coordination/CommonChildHandler.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

namespace {

using TSlotTest = bool (CSurfaceSlot::*)() const;

// A child without a surface slot passes no test.
bool hasSlotThat(const CConstituentChild& entry, TSlotTest test)
{
	return entry.SurfaceSlotRef != nullptr && (entry.SurfaceSlotRef->GetSlot().*test)();
}

bool hasSlotOfType(const CConstituentChild& entry, CSurfaceSlotTypes types)
{
	return entry.SurfaceSlotRef != nullptr && types.Contains(entry.SurfaceSlotRef->GetSlot().GetType());
}

// Equal flags, both set or both clear, leave the side open.
bool standsOnOneSide(const CConstituentChild& entry) { return entry.IsLeft != entry.IsRight; }
bool isOnSameSide(const CConstituentChild& one, const CConstituentChild& other)
{
	return one.IsLeft == other.IsLeft && one.IsRight == other.IsRight;
}

// Also true of a node without children.
bool areChildrenTriviallyModelled(const CConstituent& node)
{
	return std::ranges::all_of(
		node.Children, [](const CConstituentChild& entry) { return entry.Child->IsSubtreeTriviallyModelled(); });
}

// Nobody has said it: the target language wants it.
bool isReplaceable(const CConstituentChild& entry)
{
	const CConstituent& node = *entry.Child;
	const auto isMark = [](std::u16string_view property) { return property == SubstitutedByRuleOrCollocationProperty; };
	return node.IsSubstitutedConstituent || std::ranges::any_of(node.NamedProperties, isMark) ||
	       (hasSlotOfType(entry, {TSurfaceSlotType::Grammar}) && !node.TextInfo && node.Children.empty());
}

// Children are compared pairwise in order, so the same ones in another order differ. Only the
// second subtree must be without text, at every depth: it is the one that may go unsaid, and no
// word that was said may vanish with it.
bool isSameSubtree(const CConstituentChild& one, const CConstituentChild& other)
{
	return one.SemanticSlot == other.SemanticSlot && one.SurfaceSlot == other.SurfaceSlot &&
	       one.Child->Class == other.Child->Class && !other.Child->TextInfo &&
	       std::ranges::equal(one.Child->Children, other.Child->Children, isSameSubtree);
}

// What no conjunct shares goes further inside than what they do.
void shiftAfterSharedLeftChildren(CConstituent& parent, const CConstituentSet& accepted)
{
	// Moves the first child that is never common to the right, past the accepted left children
	// directly behind it. If x is never common and a and b are accepted, x a b c becomes a x b c,
	// then a b x c, and stops at c. After each swap the iterator steps on and so points at x
	// again.
	auto& children = parent.Children;
	auto unshared = std::ranges::find_if(children, [](const CConstituentChild& entry) {
		return hasSlotThat(entry, &CSurfaceSlot::IsNeverCommonInConjunction);
	});
	for (; unshared != children.end() && unshared + 1 != children.end(); ++unshared) {
		if (!unshared[1].IsLeft || !accepted.contains(unshared[1].Child))
			break;
		std::swap(unshared[0], unshared[1]);
	}
	for (const CConstituentChild& entry : children)
		shiftAfterSharedLeftChildren(*entry.Child, accepted);
}

} // namespace

void CCommonChildHandler::ReduceSharedDependents(CArray<CConstituent*>& unrealized)
{
	unrealized.clear();
	// linkDuplicateChild reads the rule of the link without asking, so links that were left
	// without one must be kept out here.
	for (const CSemanticStructureConjunctionLink& link : structure.ConjunctionLinks) {
		if (link.Model != nullptr && link.Model->Rule != nullptr)
			findDuplicateChildren(link);
	}
	// The groups come after the search, which adds to the common child links.
	CGroups groups;
	collectGroups(groups);
	if (groups.empty())
		return;
	CConstituentSet accepted;
	for (const CCommonChildLinkGroup& group : groups)
		acceptGroup(group, unrealized, accepted);
	// Children are moved only when all groups are decided, because isAtOuterEdge judges by their
	// present places.
	moveSharedRightChildrenLast(*hypothesis.Constituent, nullptr);
	shiftAfterSharedLeftChildren(*hypothesis.Constituent, accepted);
}

// ==== Repetitions

bool CCommonChildHandler::isProformOfOtherLink(const CConstituent& node) const
{
	// Among the links inside the structure only those that replicate the class count; among the
	// external ones any does.
	return std::ranges::any_of(
			   structure.NonTreeLinks,
			   [&](const CLink& link) { return link.Proform == &node && link.IsActiveClassReplicating(); }) ||
	       LinkEditing::FindLink(structure.ExternalNonTreeLinks, &CSemanticStructureExternalNonTreeLink::Proform,
	                             &node) != nullptr;
}

bool CCommonChildHandler::mayBeSkipped(const CConstituent& child) const
{
	return structure.FindCommonChildLinkByProform(child) != CSemanticStructure::NoLink || isProformOfOtherLink(child);
}

// "In the garden and in the house": from the conjunction outwards, as long as there are repetitions.
void CCommonChildHandler::findDuplicateChildren(const CSemanticStructureConjunctionLink& link)
{
	// The attempt to link stands last because it adds a link when it succeeds; a child that can be
	// passed otherwise must not get one.
	const auto goesOn = [&](const CConstituentChild& entry, TSlotTest keepsToEdge, const CConstituent& other) {
		return hasSlotThat(entry, keepsToEdge) || mayBeSkipped(*entry.Child) ||
		       (isReplaceable(entry) && linkDuplicateChild(link, *entry.Child, other));
	};
	// The leftmost child is the one next to the conjunction. The first child that cannot be passed
	// ends the walk, so a repetition behind a differing child is not looked at.
	for (const CConstituentChild& entry : link.Conjunct->Children) {
		if (!entry.IsLeft || !goesOn(entry, &CSurfaceSlot::KeepsToLeftEdge, *link.Head))
			break;
	}
	// The mirror image, from the last child of the head. Here the head's child becomes the proform
	// and the one in the conjunct its controller, so in both walks the copy nearer to the
	// conjunction is the one that may go unsaid.
	for (const CConstituentChild& entry : std::views::reverse(link.Head->Children)) {
		if (!entry.IsRight || !goesOn(entry, &CSurfaceSlot::KeepsToRightEdge, *link.Conjunct))
			break;
	}
}

bool CCommonChildHandler::linkDuplicateChild(const CSemanticStructureConjunctionLink& link, CConstituent& child,
                                             const CConstituent& otherConjunct)
{
	const CConstituentChild& entry = child.GetEntryInParent();
	// The first rule with a fitting candidate wins, and at most one link is made for a child.
	for (const CConjunctionCommonSlotRule* const rule : link.Model->Rule->GetAllowedCommonSlotRules()) {
		if (!rule->MergesRepeatedDependents() || !rule->HasKey(entry.SurfaceSlot))
			continue;
		for (const CConstituentChild& candidate : otherConjunct.Children) {
			if (!isDuplicate(candidate, entry))
				continue;
			CLink& shared = structure.CommonChildLinks.emplace_back();
			shared.Type = TNonTreeLinkType::CommonChild;
			shared.Proform = &child;
			shared.Controller = candidate.Child;
			shared.Model = new CCommonChildModel(CNonTreeLinkModel::TOrigin::Synthesis, *rule, candidate.Child->ID,
			                                     link.Head->ID, candidate.SurfaceSlot);
			return true;
		}
	}
	return false;
}

bool CCommonChildHandler::isDuplicate(const CConstituentChild& candidate, const CConstituentChild& entry) const
{
	// The slot is checked with the candidate's form but the parent of the entry, since the one
	// word that is said has to serve in both conjuncts.
	const CConstituent& node = *entry.Child;
	return candidate.SurfaceSlot == entry.SurfaceSlot && isOnSameSide(candidate, entry) && isReplaceable(candidate) &&
	       (areChildrenTriviallyModelled(node) || isSameSubtree(candidate, entry)) &&
	       !isProformOfOtherLink(*candidate.Child) && candidate.Child->GetBestLexeme() == node.GetBestLexeme() &&
	       (entry.SurfaceSlotRef == nullptr ||
	        entry.SurfaceSlotRef->CheckFillerGrammarValue(candidate.Child->GrammarValue, node.Parent->GrammarValue));
}

// ==== What stays unsaid

void CCommonChildHandler::acceptGroup(const CCommonChildLinkGroup& group, CNodes& unrealized,
                                      CConstituentSet& accepted) const
{
	// A group whose first controller is itself the proform of another link is dropped whole: what
	// the others lean on might not be said. Unlike in isProformOfOtherLink, any non-tree link
	// counts here.
	const CConstituent& first = *group.ChainLinks.front().Controller;
	if (LinkEditing::FindLink(structure.NonTreeLinks, &CLink::Proform, &first) != nullptr ||
	    LinkEditing::FindLink(structure.ExternalNonTreeLinks, &CSemanticStructureExternalNonTreeLink::Proform,
	                          &first) != nullptr)
		return;
	const bool hasWordsBelow = !areChildrenTriviallyModelled(first);
	// Decided link by link, so one refusal does not keep the other proforms from staying unsaid.
	for (const CLink& link : group.ChainLinks) {
		if (!mayStayUnrealized(link, hasWordsBelow))
			continue;
		accepted.insert(link.Controller);
		accepted.insert(link.Proform);
		AddOnce(unrealized, link.Proform);
	}
}

bool CCommonChildHandler::mayStayUnrealized(const CLink& link, bool hasWordsBelow) const
{
	// Different classes are borne if the controller has words below it, or in emergency mode.
	if (!hasWordsBelow && link.Proform->Class != link.Controller->Class && !hypothesis.Synthesizer.IsEmergencyMode())
		return false;
	using enum TSurfaceSlotType;
	if (hasSlotOfType(link.Controller->GetEntryInParent(), {Grammar, Idiomatic}) && !isAtOuterEdge(*link.Proform))
		return false;
	// Without a common child model there is no rule that could ask for a partner.
	const CCommonChildModel* const model = link.Model != nullptr ? link.Model->As<CCommonChildModel>() : nullptr;
	return model == nullptr || !model->Rule.NeedsPartnerLink() || hasSharedSibling(*link.Controller);
}

bool CCommonChildHandler::isAtOuterEdge(const CConstituent& proform) const
{
	const auto& siblings = proform.Parent->Children;
	const auto place = siblings.begin() + proform.GetIndexInParent();
	if (!standsOnOneSide(*place))
		return false;
	const auto isShared = [this](const CConstituentChild& entry) { return ends.contains(entry.Child); };
	// Everything further out must be shared as well or belong to the edge. A proform that is
	// already the last child has nothing behind it and passes.
	if (place->IsRight)
		return std::all_of(place + 1, siblings.end(), [&](const CConstituentChild& entry) {
			return isShared(entry) || hasSlotThat(entry, &CSurfaceSlot::KeepsToRightEdge);
		});
	// On the left a child that is never common may also stand before the proform, because
	// shiftAfterSharedLeftChildren can move it inwards later.
	return std::all_of(siblings.begin(), place, [&](const CConstituentChild& entry) {
		return isShared(entry) || hasSlotThat(entry, &CSurfaceSlot::KeepsToLeftEdge) ||
		       hasSlotThat(entry, &CSurfaceSlot::IsNeverCommonInConjunction);
	});
}

bool CCommonChildHandler::hasSharedSibling(const CConstituent& controller) const
{
	// A controller whose side is open has no such sibling. The controller itself is left out, or
	// it would count as its own partner.
	const CConstituentChild& own = controller.GetEntryInParent();
	return standsOnOneSide(own) &&
	       std::ranges::any_of(controller.Parent->Children, [&](const CConstituentChild& entry) {
			   return entry.Child != &controller && ends.contains(entry.Child) && isOnSameSide(entry, own);
		   });
}
