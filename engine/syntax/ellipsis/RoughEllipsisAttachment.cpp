// How the matches of an item are hung on the constituents that may be their parents.

#include "syntax/ellipsis/RoughEllipsisSteps.h"

namespace RoughEllipsis {

namespace {

// Tries the matches of one item on one parent after another. The two attached sets grow over all
// calls of AttachTo, and a match may be linked to several parents. AttachItem takes the sets as
// the survivors once all parents have been tried.
class CItemAttachment {
public:
	CDynamicBitSet AttachedParents;
	CDynamicBitSet AttachedMatches;

	CItemAttachment(CState& state, const CItem& item);

	bool HasCandidates() const { return !candidates.empty(); }
	void AttachTo(CGenericConstituent& parent);

private:
	// What the template says of the item as a child on one side.
	struct CPlace {
		bool IsAllowed;
		bool IsBesideCentre;
		int WordsToParent; // that its siblings need
		int WordsInside;   // that its own members need, towards the parent
	};
	struct CPair {
		CGenericConstituent& Parent;
		CGenericConstituent& Child;
		bool IsFirst; // of those that are tried for this parent
	};

	CState& state;
	const CItem& item;
	const CItem* const parentItem; // may be none
	const CPlace left;
	const CPlace right;
	CArray<CGenericConstituent*> candidates; // in the order of the text

	void tryPair(CPair pair);
	bool isExcluded(CPair pair) const;
	bool isNearEnough(CPair pair) const;
	template <TCoreSide Side>
	bool isNearOrBehindConjunct(CPair pair, int distance) const;
	template <TCoreSide Side>
	bool mayStandOn(CPair pair) const;
	template <TCoreSide Side>
	bool fitsOn(CPair pair) const;
	template <TCoreSide Side>
	static bool hasAttachedConjunctTowardsParent(CPair pair);
	bool link(CPair pair);
};

CItemAttachment::CItemAttachment(CState& state, const CItem& item)
	: state(state),
	  item(item),
	  parentItem(item.GetParentGroup()),
	  left{item.CanBeLeft(), IsRequiredBesideCentre<TCoreSide::Left>(item), item.CountEllipsedUntilRightBoundary(),
           item.CountEllipsedAfter()},
	  right{item.CanBeRight(), IsRequiredBesideCentre<TCoreSide::Right>(item), item.CountEllipsedUntilLeftBoundary(),
            item.CountEllipsedBefore()}
{
	for (const int id : state.MatchesOf(item)) {
		// Sentences are left out as children; AttachItem deals with them when no other match
		// exists.
		if (CGenericConstituent& match = state.Graph.GetConstituent(id); !match.IsSentence)
			candidates.push_back(&match);
	}
	// The Id settles ties between equal core beginnings, so the order of attaching doesn't depend
	// on the sort.
	std::ranges::sort(candidates, {},
	                  [](const CGenericConstituent* one) { return std::pair(one->CoreBegin, one->Id); });
}

// The nearest first. Attaching changes extents, so the sides are settled beforehand.
void CItemAttachment::AttachTo(CGenericConstituent& parent)
{
	if (item.NeedsBracketedParent() && !HasRealBrackets(parent))
		return;
	// A child that could stand on both sides counts as left, and so is tried only once.
	const auto goesLeft = [&](const CGenericConstituent& child) {
		return parent.Model->LeftSideSlotsPresent && parent.CanHaveOnLeft(child);
	};
	CShortArray<CGenericConstituent*, 16> children;
	// Walking backwards puts the nearest left child first. For a parent at 10 and matches at 2, 5,
	// 12 and 15 the row becomes 5, 2, 12, 15, and 5 is the one marked as first.
	for (CGenericConstituent* const child : std::views::reverse(candidates)) {
		if (child != &parent && goesLeft(*child))
			children.push_back(child);
	}
	for (CGenericConstituent* const child : candidates) {
		if (child != &parent && !goesLeft(*child) && parent.Model->RightSideSlotsPresent &&
		    parent.CanHaveOnRight(*child))
			children.push_back(child);
	}
	for (int i = 0; i < children.size(); ++i)
		tryPair({parent, *children[i], i == 0});
}

void CItemAttachment::tryPair(CPair pair)
{
	// link comes last because it alone leaves traces in the parent and in the match records; the
	// tests before it change nothing. Fitting on one side is enough.
	if (isExcluded(pair) || !isNearEnough(pair) || !(fitsOn<TCoreSide::Left>(pair) || fitsOn<TCoreSide::Right>(pair)) ||
	    !link(pair))
		return;
	AttachedParents.Add(pair.Parent.Id);
	AttachedMatches.Add(pair.Child.Id);
	if (!IsMemberOfGroup(item))
		return;
	if (item.IsRequiredInText())
		pair.Parent.RegisterEllipsisPartner(item, pair.Child);
	if (item.IsPreferred()) {
		Verify(!pair.Parent.HasCore(), "a group is matched with a word of the text");
		pair.Parent.ExtraCandidates.Add(pair.Child.Id);
	}
}

bool CItemAttachment::isExcluded(CPair pair) const
{
	const auto& [parent, child, isFirst] = pair;
	// The link of such an item exists in the text already, so only present children of the parent
	// qualify.
	if (IsLinkedInText(item) && !parent.Children.Contains(child.Id))
		return true;
	if (parentItem == nullptr)
		return false;
	// Neither end has a word of the text, and this template leaves out the core of neither, so the
	// pair would rest on other templates alone.
	const bool areBothRestoredElsewhere =
		!parent.HasCore() && !child.HasCore() && !parentItem->HasOmittedCore() && !item.HasOmittedCore();
	// A centre has its members beside it, not inside.
	const bool isInsideBrackets = parent.IsBracketed() && parentItem->GetCentre() >= 0 &&
	                              parent.CoreBegin < child.CoreBegin && child.CoreEnd < parent.CoreEnd;
	return areBothRestoredElsewhere || isInsideBrackets;
}

bool CItemAttachment::isNearEnough(CPair pair) const
{
	// Distance matters only for a parent without a core and an item that the text must supply, and
	// only while the graph asks for the cutoff.
	if (!state.Graph.CutoffByCoreDistance || pair.Parent.HasCore() || !item.IsRequiredInText())
		return true;
	// A child that is itself restored has a limit of its own. Being within the limit is not enough
	// for a member that belongs beside the centre: both sides are then held to the anchor distance
	// as well.
	const int distance = pair.Parent.GetWordDistance(pair.Child);
	return distance <= (pair.Child.HasCore() ? state.Settings.MaxEllipsisAttachmentDistance
	                                         : state.Settings.MaxEllipsisToEllipsisAttachmentDistance) &&
	       isNearOrBehindConjunct<TCoreSide::Left>(pair, distance) &&
	       isNearOrBehindConjunct<TCoreSide::Right>(pair, distance);
}

template <TCoreSide Side>
bool CItemAttachment::isNearOrBehindConjunct(CPair pair, int distance) const
{
	// Only the first child is held to the anchor distance, since those after it may stand behind
	// it.
	if (!IsMemberOfGroup(item) || !pair.IsFirst || !OnSide<Side>(left, right).IsBesideCentre ||
	    distance <= state.Settings.MaxEllipsisAnchorAttachmentDistance)
		return true;
	// Works on a copy, as the intersection would otherwise strip the parent of its children. A
	// distant match is still accepted when a match of the same item, already attached next to the
	// parent, is its conjunct.
	CDynamicBitSet attached = pair.Parent.Children;
	attached.Intersect(state.MatchesOf(item));
	return HaveCommonMember(attached, SideOf<Side>(pair.Parent).Neighbours(),
	                        SideOf<OppositeSide(Side)>(pair.Child).Conjuncts());
}

template <TCoreSide Side>
bool CItemAttachment::mayStandOn(CPair pair) const
{
	return OnSide<Side>(left, right).IsAllowed && SideOf<Side>(pair.Parent).CanHave(pair.Child);
}

template <TCoreSide Side>
bool CItemAttachment::fitsOn(CPair pair) const
{
	if (!mayStandOn<Side>(pair))
		return false;
	using COut = COutwards<Side>;
	constexpr bool isLeft = Side == TCoreSide::Left;
	const CPlace& place = OnSide<Side>(left, right);
	const int limit = SideOf<Side>(pair.Parent).Limit();
	const auto inner = SideOf<OppositeSide(Side)>(pair.Child);
	// Leaves room for the words that are still to be restored between the two. If the siblings
	// need one word and the item's own members two, the child's extended edge must be at least one
	// word from the limit and its core at least three.
	if (COut::Distance(limit, inner.ExtendedEdge()) < place.WordsToParent ||
	    COut::Distance(limit, inner.CoreEdge()) < place.WordsToParent + place.WordsInside)
		return false;

	// The first child of an item that belongs beside the centre must be able to reach the parent's
	// edge, or there would be a gap that no member fills.
	const bool fallsShort = pair.IsFirst && place.IsBesideCentre && !inner.CanHaveEdgeAt(limit);
	const bool needsConjunct = isLeft ? item.NeedsNextConjunct() && mayStandOn<TCoreSide::Right>(pair)
	                                  : item.NeedsPreviousConjunct() && !mayStandOn<TCoreSide::Left>(pair);
	if ((fallsShort || needsConjunct) && !hasAttachedConjunctTowardsParent<Side>(pair))
		return false;
	// A parent without a core, under an item that has no group above it, needs at least one
	// ellipsis match of its own with an overt edge on this side.
	return pair.Parent.HasCore() || parentItem != nullptr ||
	       pair.Parent.AnyEllipsisMatch(isLeft ? HasOvertLeftEdge : HasOvertRightEdge);
}

// Inside of brackets a child is on both sides, and its conjunct need not be a neighbour on this one.
template <TCoreSide Side>
bool CItemAttachment::hasAttachedConjunctTowardsParent(CPair pair)
{
	const CDynamicBitSet& conjuncts = SideOf<OppositeSide(Side)>(pair.Child).Conjuncts();
	return SideOf<OppositeSide(Side)>(pair.Parent).CanHave(pair.Child)
	           ? conjuncts.Intersects(pair.Parent.Children)
	           : HaveCommonMember(conjuncts, pair.Parent.Children, SideOf<Side>(pair.Parent).Neighbours());
}

bool CItemAttachment::link(CPair pair)
{
	// Nothing is attached or recorded here: the child hangs on the parent already, and only the
	// slot is checked.
	if (IsLinkedInText(item))
		return pair.Parent.HasChildThroughSlots(pair.Child, item.GetSurfaceSlots());
	if (!pair.Parent.CheckEllipsisAttachment(pair.Child, item))
		return false;
	// In both records the end that stands for the group comes second: the child when the item
	// itself omits its core, the parent when the item is a member.
	if (item.HasOmittedCore())
		state.MatchRecords.push_back({&pair.Parent, &pair.Child, &item});
	else if (IsMemberOfGroup(item))
		state.MatchRecords.push_back({&pair.Child, &pair.Parent, &item});
	return true;
}

} // namespace

// False tells the caller that the template can't match with these parents. Only a demanded item
// that the text must supply can cause that; for others links are made where possible, and the
// parents stay as they were.
bool AttachItem(CState& state, const CItem& item, CDynamicBitSet& parents, TAttachment attachment)
{
	const bool isNeeded = attachment == TAttachment::Demanded && item.IsRequiredInText();
	CDynamicBitSet* const matches = state.ItemFinalConstituents.Find(&item);
	// Without matches, or for an optional item linked in the text already, there is nothing to
	// attach.
	if (matches == nullptr || (!item.IsObligatory() && IsLinkedInText(item)))
		return !isNeeded;

	CItemAttachment links(state, item);
	if (!links.HasCandidates()) {
		// A whole sentence needs no parent.
		const bool mayStandAlone =
			item.GetParentGroup() == nullptr && !item.NeedsPreviousConjunct() && !item.NeedsNextConjunct();
		// Matches that are left although there are no candidates must be whole sentences, since
		// the constructor drops nothing else.
		return !isNeeded || (mayStandAlone && !matches->IsEmpty());
	}
	for (const int id : parents)
		links.AttachTo(state.Graph.GetConstituent(id));
	if (!isNeeded)
		return true;
	// Narrows both sets to what was linked: of parents 3 and 7 with a link only on 7, just 7
	// remains. This must wait until all parents are done, because the conjunct test reads the same
	// matches through the state.
	parents = std::move(links.AttachedParents);
	*matches = std::move(links.AttachedMatches);
	return !parents.IsEmpty();
}

// --- Children that are left out altogether

static CGrammarValueSet uniteValuesOfMatches(const CState& state, const CItem& item)
{
	auto united = CGrammarValueSet::CreateUniversal(state.Graph.Dictionary, CGrammarValueSet::TValues::None);
	for (const int id : state.MatchesOf(item)) {
		// Filters a copy, so that the constituent keeps its own value.
		CGrammarValueSet value = state.Graph.GetConstituent(id).GrammarValue;
		if (CGrammarValueExpression::Filter(item.GetExpression(), value))
			united.UniteByCategories(value);
	}
	return united;
}

// Clear where no word can be restored for it.
static CGrammarValueSet getValueOfElliptedItem(const CState& state, const CItem& item)
{
	auto united = CGrammarValueSet::CreateUniversal(state.Graph.Dictionary, CGrammarValueSet::TValues::None);
	const CItem* const partner = item.GetPartner();
	const CGrammarValueSet partnerValue = partner != nullptr ? uniteValuesOfMatches(state, *partner) : united;
	// A partner whose matches offer no fitting value leaves nothing to agree with, so the clear
	// value is returned before any model is tried.
	if (partner != nullptr && partnerValue.IsNullOrClear())
		return united;
	for (const CGenericModel* const model : state.ItemEllipsisModels.ValuesOf(&item)) {
		CGrammarValueSet value = model->GrammarValue;
		// The values of all possible models are united, so one model that agrees with the partner
		// is enough.
		if (!model->IsImpossible() && item.FilterGrammarValueByPartner(value, partnerValue))
			united.UniteByCategories(value);
	}
	return united;
}

bool FilterByPartnerGrammarValue(CState& state, const CItem& item, CDynamicBitSet& parents)
{
	if (!item.IsEllipted())
		return true;
	const CGrammarValueSet value = getValueOfElliptedItem(state, item);
	if (value.IsNullOrClear())
		return false;
	for (const int id : parents) {
		CGenericConstituent& parent = state.Graph.GetConstituent(id);
		const auto isNear = [&](int partnerId) {
			// The limit itself is already too far: with a limit of 10 words a partner at 9 counts
			// and one at 10 doesn't.
			return parent.GetWordDistance(state.Graph.GetConstituent(partnerId)) <
			       state.Settings.MaxDistanceToController;
		};
		const bool hasPartner =
			item.GetPartner() == nullptr || std::ranges::any_of(state.MatchesOf(*item.GetPartner()), isNear);
		// The filler is added only when the partner test has passed. A parent that can't take it
		// is dropped for an obligatory item and kept for an optional one.
		if (!(hasPartner && parent.AddExternalFiller(item, value)) && item.IsObligatory())
			parents.Remove(id);
	}
	return !parents.IsEmpty();
}

} // namespace RoughEllipsis
