/*
 * Turns the matches of one template into links from each proform to the controllers it may repeat.
 * The constructor records the place of each constituent in the tree and takes a copy of the
 * matches, so the matcher must have matched before. Build then makes the links, withdraws proforms
 * that get none, lets the matcher revalidate, and only after that sorts the links, ties them to
 * each other and hands them over. Item chains and tree levels run in parallel throughout: one
 * group up in the template is one parent up in the tree.
 */
#include "syntax/ellipsis/EllipsisLinksBuilder.h"

#include "syntax/ellipsis/EllipsisNarrowing.h"
#include "syntax/ellipsis/EllipsisTemplateQuality.h"
#include "syntax/models/QualityCalculator.h"

#include <cmath>

namespace {

// --- Items

// How many levels above an item another one is; none if it is neither the item nor one of its groups.
std::optional<int> countLevelsUpTo(const CEllipsisTemplateItem& item, const CEllipsisTemplateItem& ancestor)
{
	const CItemChain chain = CollectItemChain(item);
	// The distance is 0 for the item itself, 1 for its group, and so on.
	const auto found = std::ranges::find(chain, &ancestor);
	return found != chain.end() ? std::optional(static_cast<int>(found - chain.begin())) : std::nullopt;
}

bool isInEveryMatch(const CEllipsisTemplateItem& item)
{
	// An obligatory member of an optional group can still be absent, so the whole chain is tested.
	return std::ranges::all_of(CollectItemChain(item), &CEllipsisTemplateItem::IsObligatory);
}

int countItemsWithPartner(const CObjectList<CEllipsisTemplateItem>& row)
{
	int count = 0;
	// Groups are counted with all that lies inside them, since a group and its members can each
	// have a partner.
	for (const CEllipsisTemplateItem* const item : row)
		count += (item->GetPartner() != nullptr) + countItemsWithPartner(item->GetMembers());
	return count;
}

// --- Qualities

// An overt proform without a core has paid for its best template already; other links share what theirs is worth.
CQuality calculateTemplateShare(const CPreciseConstituent& proform, const CEllipsisTemplateItem& item)
{
	if (item.HasOmittedCore() && proform.IsOvert())
		return CalculateTemplateQuality(proform, item) - proform.ProperQuality[TProperComponent::Ellipsis];
	const CEllipsisTemplate& owner = item.GetTemplate();
	const CQuality whole = proform.GetQualityCalculator().ObjectQualities().GetEllipsisTemplateQuality(owner);
	// With three partnered items in the template, each link gets a third. The divisor is at least
	// 1, because links are built only for items that have a partner.
	return CQuality(whole.Units() / countItemsWithPartner(owner.GetItems()));
}

CQuality calculateDistanceShare(const CPreciseConstituent& proform, const CPreciseConstituent& controller)
{
	constexpr int LastLinearGap = 10;
	constexpr double QualityOfWord = -0.05;
	if (!proform.IsOvert() || !controller.IsOvert())
		return {};
	// One of the two differences is for a proform behind its controller, the other for one before
	// it; the greater is the real one. If the later core begins at 7 and the earlier ends at 4,
	// the gap is 2 and the quality -0.1.
	const int gap =
		std::abs(std::max(proform.CoreBegin - controller.CoreEnd, controller.CoreBegin - proform.CoreEnd) - 1);
	return CQuality::FromReal(QualityOfWord *
	                          (gap <= LastLinearGap ? gap : LastLinearGap + std::log(gap - LastLinearGap + 1)));
}

auto getSortKeyOfEllipsisLink(const CPreciseNonTreeLink& link)
{
	// A slot can be null, as the root of a tree has none; it then gets NoObjectId.
	const auto idOf = [](const void* object) { return object != nullptr ? GetObjectId(object, object) : NoObjectId; };
	const auto roughIdOf = [](const CPreciseConstituent* constituent) {
		// What is not overt gets the greatest number here and so comes behind overt constituents
		// in this part of the key.
		return constituent->IsOvert() ? constituent->GenericConstituent->Id : std::numeric_limits<int>::max();
	};
	return std::tuple(idOf(link.ProformSlot), idOf(link.ControllerSlot), roughIdOf(link.Controller),
	                  roughIdOf(link.ProformParent), roughIdOf(link.Proform), idOf(&GetItemOfLink(link)),
	                  link.Controller->OriginalConstituent, link.ProformParent->OriginalConstituent,
	                  link.Proform->OriginalConstituent);
}

} // namespace

const CEllipsisTemplateItem& GetItemOfLink(const CBaseNonTreeLink& link)
{
	// The cast below relies on the type of the link, so that is checked first.
	Verify(link.IsOfType(TNonTreeLinkType::Elliptic), "a link of another kind is taken for an elliptic one");
	return link.Model->As<CEllipsisControlModel>()->ProformItem;
}

bool CompareEllipsisLinks(const CPreciseNonTreeLink* first, const CPreciseNonTreeLink* second)
{
	return getSortKeyOfEllipsisLink(*first) < getSortKeyOfEllipsisLink(*second);
}

CEllipsisLinksBuilder::CEllipsisLinksBuilder(CEllipsisTemplateMatcher& matcher,
                                             const CEllipsisTemplateMatcher::CConstituentsGLD& graph)
	: matcher(matcher)
{
	using CArc = CEllipsisTemplateMatcher::CPreciseConstituentArc;
	for (int position = graph.GetBegin(); position < graph.GetEnd(); ++position) {
		for (const CArc* const arc : graph.GetOutgoing(position)) {
			// Places are looked up by constituent alone, so a second arc for the same one would
			// make its parent and slot ambiguous.
			Verify(!places.contains(arc->Constituent), "a constituent has two places in a tree");
			places.Add(arc->Constituent, *arc);
		}
	}
	// Candidates of the matcher are not in the graph, but proforms and controllers may be among
	// them, so they need places too.
	for (const CEllipsisItemCandidate& candidate : matcher.GetCandidates())
		places.Add(candidate.Constituent, CArc(candidate));
	matcher.ExportMatchesByItem(matches);
}

bool CEllipsisLinksBuilder::Build(CPreciseNonTreeLinks& result)
{
	for (const auto& [item, constituent] : matches) {
		// The loop runs over the copy of the matches, so a rejection in the matcher does not
		// disturb it.
		if (!BuildEllipsisLinks({constituent, item}))
			matcher.RejectMatch({constituent, item});
	}
	// On failure the caller's list has not been touched yet.
	if (!matcher.Revalidate())
		return false;
	// Sorted before the dependencies are added, so that these too follow the order of the links
	// and not that of the matches.
	std::ranges::sort(links, CompareEllipsisLinks);
	AddCompanionLinks();
	result.insert(result.end(), links.begin(), links.end());
	return true;
}

auto CEllipsisLinksBuilder::placeOf(const CPreciseConstituent* constituent) const
	-> const CEllipsisTemplateMatcher::CPreciseConstituentArc&
{
	const auto* const place = places.Find(constituent);
	Verify(place != nullptr, "a constituent has no place in the tree");
	return *place;
}

CPreciseConstituent* CEllipsisLinksBuilder::walkUp(CPreciseConstituent* constituent, int levels) const
{
	// Zero levels give the constituent itself. One step above the root gives null, and a further
	// one fails in placeOf.
	for (; levels > 0; --levels)
		constituent = placeOf(constituent).Parent;
	return constituent;
}

// --- Links of one proform

// False when it needs a link and gets none.
bool CEllipsisLinksBuilder::BuildEllipsisLinks(CMatch proform)
{
	const CItem& item = *proform.Item;
	if (item.GetPartner() == nullptr)
		return true;
	CPreciseNonTreeLink prepared;
	prepared.Proform = proform.Constituent;
	prepared.ProformParent = placeOf(proform.Constituent).Parent;
	prepared.ProformSlot = placeOf(proform.Constituent).Slot;
	// The parent and the slot are used without further tests when links are checked, sorted and
	// compared.
	Verify(prepared.ProformParent != nullptr, "the root of a tree repeats a partner");
	const CProformPlace place = {prepared.Proform->OriginalConstituent, prepared.ProformParent->OriginalConstituent,
	                             prepared.ProformSlot};

	const std::size_t countBefore = links.size();
	// One prepared link serves for all controllers and only its controller end changes. Model and
	// qualities go to the clone, so nothing carries over from one controller to the next.
	for (CPreciseConstituent* const controller : FindControllerCandidates(proform, *item.GetPartner())) {
		prepared.Controller = controller;
		prepared.ControllerSlot = placeOf(controller).Slot;
		if (!CheckEllipsisLink(prepared, item))
			continue;
		CPreciseNonTreeLink* const link = links.emplace_back(prepared.Clone());
		link->Model = new CEllipsisControlModel(CNonTreeLinkModel::TOrigin::Analysis, place, item,
		                                        controller->OriginalConstituent);
		link->Quality.Add(ENonTreeLinkQualityComponent::Ellipsis, calculateTemplateShare(*link->Proform, item));
		link->Quality.Add(ENonTreeLinkQualityComponent::ReferentialDistance,
		                  calculateDistanceShare(*link->Proform, *controller));
	}
	// An item with a partner but no link makes its match invalid, and Build withdraws it.
	return links.size() > countBefore;
}

// The constituents of the wanted item that may belong to the same match as a given pair.
CPreciseConstituents CEllipsisLinksBuilder::FindControllerCandidates(CMatch from, const CItem& wanted)
{
	// Both chains without the groups that they share.
	CItemChain own = CollectItemChain(*from.Item), other = CollectItemChain(wanted);
	const bool haveCommonGroup = RemoveCommonGroups(own, other) != nullptr;
	// Here the wanted item is a group around the given one, so a single constituent is possible.
	// For a member and its own group, one item remains in the first chain, and the answer is the
	// parent.
	if (!own.empty() && other.empty())
		return {walkUp(from.Constituent, own.size())};

	// Past the return above, a first chain that is not empty means that the second is not empty
	// either, so both ends can be read. They are the outermost items that differ, and they stand
	// in one row.
	const bool areUnrelated =
		!own.empty() && !haveCommonGroup && !AreItemsOfOneCoordination(*own.back(), *other.back());
	const auto fits = [&](CPreciseConstituent* candidate) {
		// The wanted item lies inside the given one, so the candidate must lie as many levels
		// below the constituent. For the same item that is zero levels, and only the constituent
		// itself fits.
		if (own.empty())
			return walkUp(candidate, other.size()) == from.Constituent;
		// Items with no common group and no coordination between them put no condition on each
		// other. Otherwise both constituents are raised to the level where their items are
		// neighbours; that is one step less than the chain is long, as the chain includes the item
		// itself.
		return areUnrelated ||
		       matcher.AreCompatibleNeighbours({walkUp(candidate, other.size() - 1), other.back()},
		                                       {walkUp(from.Constituent, own.size() - 1), own.back()}, places);
	};
	CPreciseConstituents found;
	std::ranges::copy_if(matches.ValuesOf(&wanted), std::back_inserter(found), fits);
	return found;
}

bool CEllipsisLinksBuilder::CheckEllipsisLink(const CPreciseNonTreeLink& link, const CItem& item)
{
	const CPreciseConstituent& proform = *link.Proform;
	const CPreciseConstituent& controller = *link.Controller;
	const auto canFillSlot = [&](const CPreciseConstituent& source, const CDynamicBitSet& classes) {
		// The slot is asked about the proform's grammar value, but with the model and classes of
		// the source. An empty set of classes fails at once.
		return !classes.IsEmpty() && link.ProformParent->CanAcceptFiller(*link.ProformSlot, proform.GrammarValue,
		                                                                 source.GetGenericModel(), classes);
	};
	const auto areInSameSlot = [&] {
		// The controller may be the root and have no slot, which then counts as a different one.
		return link.ControllerSlot != nullptr &&
		       link.ControllerSlot->GetSlotNumber() == link.ProformSlot->GetSlotNumber();
	};
	return item.CheckGrammarValuePair(proform.GrammarValue, controller.GrammarValue) &&
	       (!item.NeedsSameSlot() || areInSameSlot()) &&
	       (!item.IsClassReplicating() || canFillSlot(controller, controller.LexicalClasses)) &&
	       (!item.NeedsSameLexeme() || !proform.IsOvert() ||
	        canFillSlot(proform, SelectClassesOfLexemes(proform, GetRemainingLexemes(controller))));
}

// --- Links that need each other

// Every match has a link for each obligatory item with a partner. So a link depends on the one of these that goes with
// it, if only one does.
void CEllipsisLinksBuilder::AddCompanionLinks()
{
	if (links.size() <= 2)
		return;
	COrderedMap<const CItem*, CPreciseNonTreeLinks> groups;
	for (CPreciseNonTreeLink* const link : links) {
		// Links of items that a match can do without are left out, as nothing may depend on them;
		// they can still depend on others below.
		if (const CItem& item = GetItemOfLink(*link); isInEveryMatch(item))
			groups[&item].push_back(link);
	}
	if (groups.size() < 2)
		return;
	for (const auto& [item, group] : groups) {
		for (CPreciseNonTreeLink* const link : links) {
			if (&GetItemOfLink(*link) == item)
				continue;
			// Suppose that item A has one link and item B two. Both links of B then depend on that
			// of A, while the link of A depends on one of B only if the other can be ruled out.
			if (CPreciseNonTreeLink* const companion = FindCompanionLink(*link, group))
				link->AdditionalDependencies.push_back(companion);
		}
	}
}

CPreciseNonTreeLink* CEllipsisLinksBuilder::FindCompanionLink(const CPreciseNonTreeLink& link,
                                                              CPreciseNonTreeLinks group)
{
	// The item is in every match and has no other link, so there is nothing to compare.
	if (group.size() == 1)
		return group.front();
	const CItem& item = GetItemOfLink(*group.front());
	const CPreciseConstituents controllers = findSeenFromBothEnds(link, *item.GetPartner());
	const CPreciseConstituents proforms = findSeenFromBothEnds(link, item);
	// The group is a copy, so rivals can be struck out without harm to the caller's list. A rival
	// stays only if both its ends can go with both ends of the link.
	std::erase_if(group, [&](const CPreciseNonTreeLink* rival) {
		return std::ranges::count(controllers, rival->Controller) == 0 ||
		       std::ranges::count(proforms, rival->Proform) == 0;
	});

	const CItem& ownItem = GetItemOfLink(link);
	// A second, stricter test, made only while several rivals are left: each end of the link is
	// compared with each end of the rival.
	for (const CMatch end : {CMatch{link.Proform, &ownItem}, CMatch{link.Controller, ownItem.GetPartner()}}) {
		if (group.size() <= 1)
			break;
		std::erase_if(group, [&](const CPreciseNonTreeLink* rival) {
			return !areInLineIfItemsAre(end, {rival->Proform, &item}) ||
			       !areInLineIfItemsAre(end, {rival->Controller, item.GetPartner()});
		});
	}
	// None left or several left both mean that no single link is needed.
	return group.size() == 1 ? group.front() : nullptr;
}

CPreciseConstituents CEllipsisLinksBuilder::findSeenFromBothEnds(const CPreciseNonTreeLink& link, const CItem& wanted)
{
	const CItem& item = GetItemOfLink(link);
	CPreciseConstituents found = FindControllerCandidates({link.Controller, item.GetPartner()}, wanted);
	const CPreciseConstituents fromProform = FindControllerCandidates({link.Proform, &item}, wanted);
	// Each end alone may allow constituents that the other excludes, so only those that both allow
	// are kept.
	std::erase_if(found, [&](const CPreciseConstituent* one) { return std::ranges::count(fromProform, one) == 0; });
	return found;
}

// Where one item lies inside the other, the constituents must do so too.
bool CEllipsisLinksBuilder::areInLineIfItemsAre(CMatch one, CMatch other) const
{
	const auto liesInside = [this](CMatch inner, CMatch outer) {
		const std::optional<int> levels = countLevelsUpTo(*inner.Item, *outer.Item);
		// Items that are not nested set no condition in this direction. For equal items the
		// distance is 0, and the constituents must be the same.
		return !levels || walkUp(inner.Constituent, *levels) == outer.Constituent;
	};
	return liesInside(one, other) && liesInside(other, one);
}
