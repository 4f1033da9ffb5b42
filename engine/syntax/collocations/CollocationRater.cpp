/*
 * Turns a match into bonuses on the links of its words. An item is worth its collocation quality
 * less its share of the cost of the collocation, which the obligatory items of a group bear
 * together. That value is halved for flaws and, in syntactic mode, lowered by what is lost when
 * words and links are held to the meanings that the items allow. Rate works out all entries of the
 * match before it raises a bonus, because rateEntry reads the link qualities that the bonuses
 * belong to.
 */
#include "syntax/collocations/CollocationRater.h"

#include "syntax/models/CollocationCost.h"
#include "syntax/models/QualityCalculator.h"

namespace {

using CPayingItems = CShortArray<CPayingItem, 8>;
using CGroupItems = CShortArray<const CCollocationItem*, 8>;

const CCollocationItem& getHeadOfGroup(const CCollocationItem& item)
{
	// An obligatory item belongs to the group of its parent, and so on upwards: with B obligatory
	// below A and A optional, the head of both is A.
	return !item.IsRoot() && item.IsObligatory() ? getHeadOfGroup(*item.GetParent()) : item;
}

// Those that have a link to be rewarded: all but a root that needs no slot.
void collectGroupItems(const CCollocationItem& head, CGroupItems& items)
{
	if (!head.IsRoot() || head.HasSlotRestriction())
		items.push_back(&head);
	for (const CCollocationItem& child : head.GetChildren()) {
		if (child.IsObligatory())
			collectGroupItems(child, items);
	}
}

int countItemsAboveGroup(const CCollocationItem& head)
{
	CGroupItems above;
	for (const CCollocationItem* group = &head; !group->IsRoot();) {
		// The parent of a head lies in another group, so no item is counted twice.
		group = &getHeadOfGroup(*group->GetParent());
		collectGroupItems(*group, above);
	}
	return above.size();
}

CQuality atLeastNothing(CQuality quality) { return std::max(quality, CQuality()); }

// "Sulphuric and nitric acid": the word has a conjunct that is not in the match.
bool hasConjunctOutsideMatch(const CPreciseCollocationMatcher::CMatch& match, const CPreciseConstituent& parent,
                             int slot)
{
	const auto isOutside = [&](int neighbour) {
		return std::ranges::none_of(match.ItemMatches, [&](const CPreciseCollocationMatcher::CItemMatch& other) {
			return other.Parent == &parent && other.SlotIndex == neighbour;
		});
	};
	return (slot > 0 && parent.Children[slot - 1].IsSurelyCoordinatedWithNext() && isOutside(slot - 1)) ||
	       (parent.Children[slot].IsSurelyCoordinatedWithNext() && isOutside(slot + 1));
}

// The ways in which the words of a link are not quite as the collocation has them. Each halves its value.
int countFlawsOfEntry(const CPreciseCollocationMatcher::CMatch& match,
                      const CPreciseCollocationMatcher::CItemMatch& entry)
{
	const CCollocationItem& item = *entry.Item;
	const CPreciseConstituent& word = *entry.Filler->Child;
	const bool isTerm = item.GetCollocation().GetKind() == CCollocation::TKind::Term;
	// The first two concern terms alone. A root has no parent item to compare with, hence the
	// tests for it. With two flaws a value of 80 comes down to 20.
	const bool flaws[] = {
		isTerm && !(word.IsOvert() && MayBeUnshared(word)),
		isTerm && !item.IsRoot() && hasConjunctOutsideMatch(match, *entry.Parent, entry.SlotIndex),
		!item.CheckRequiredGrammeme(word.GrammarValue),
		!item.IsRoot() && !item.GetParent()->CheckRequiredGrammeme(entry.Parent->GrammarValue),
	};
	return static_cast<int>(std::ranges::count(flaws, true));
}

// A root without a link of its own passes its loss on to the items that are glued to it.
void chargeLossOfRoot(const CPreciseCollocationMatcher::CMatch& match, CQuality loss, std::span<CQuality> values)
{
	if (values.size() == 1) {
		values[0] = atLeastNothing(values[0] - loss);
		return;
	}
	CPayingItems payers;
	const auto findPayer = [&](std::size_t i) {
		return std::ranges::find(payers, match.ItemMatches[i].Item, &CPayingItem::Item);
	};
	for (std::size_t i = 0; i < values.size(); ++i) {
		// An item with several fillers pays once, by its worst value. Just obligatory items right
		// below the root pay; if there are none, the loss is dropped.
		const CCollocationItem& item = *match.ItemMatches[i].Item;
		if (CPayingItem* const known = findPayer(i); known != payers.end())
			known->Value = std::min(known->Value, values[i]);
		else if (item.IsObligatory() && item.GetParent()->IsRoot())
			payers.push_back({&item, values[i]});
	}
	if (payers.empty())
		return;
	// The better fillers of an item may still have something when the worst has paid all that it has.
	const CQuality rest(ShareAmongItems(loss, payers).Units() / payers.size());
	// With a loss of 100 and payers worth 30 and 50, both give all they have, 20 is left, and 10
	// more comes off for each. A second filler of the first item, worth 45, keeps 45 - 30 - 10 =
	// 5. Payers are looked up by item, as ShareAmongItems has sorted them.
	for (std::size_t i = 0; i < values.size(); ++i) {
		if (const CPayingItem* const payer = findPayer(i); payer != payers.end())
			values[i] = atLeastNothing(values[i] - payer->Share - rest);
	}
}

bool raiseCollocationBonus(CPreciseFillerLink& link, CQuality value)
{
	// A bonus is replaced just by a higher one, so a link in several matches keeps the best,
	// whatever their order.
	return value > link.LinkQuality[TLinkComponent::Collocation] &&
	       link.LinkQuality.Set(TLinkComponent::Collocation, value);
}

// Those that a slot may express for some classes of the parent, and that the item allows.
void collectSemanticSlotsOfEntry(const CPreciseCollocationMatcher::CItemMatch& entry,
                                 const CDynamicBitSet& parentClasses, CArray<const CSemanticSlot*>& roles)
{
	const CPreciseConstituent& parent = *entry.Parent;
	const CPreciseChildSlot& slot = parent.Children[entry.SlotIndex];
	const CItemRestriction allowed = entry.Item->GetSemanticSlots();
	if (allowed.IsAbsent())
		return parent.PreciseModel->GetFillerRestrictions(*slot.SurfaceSlot, parentClasses, parent.GrammarValue, roles);

	CDynamicBitSet owners;
	for (const std::uint16_t role : allowed) {
		// A role counts for those classes of the parent that can express it in this slot, so one
		// number may add several semantic slots.
		parent.PreciseModel->GetClassesForSemanticSlot(slot.GetSlotNumber(), parentClasses, parent.GrammarValue, role,
		                                               owners);
		for (const auto& ofClasses : parent.GetGenericModel().Family->GetClassSlotEntries(role)) {
			if (ofClasses.Classes.Intersects(owners))
				roles.push_back(ofClasses.Slot);
		}
	}
}

} // namespace

// --- Items

CQuality ShareAmongItems(CQuality cost, std::span<CPayingItem> items)
{
	// The poorest pay first, so that what they lack passes to the richer ones: 90 among 10, 40 and
	// 100 gives shares of 10, 40 and 40. Ordering equal values by item makes the result
	// independent of the order given.
	std::ranges::sort(items, {}, [](const CPayingItem& one) { return std::pair(one.Value, one.Item); });
	const int count = static_cast<int>(items.size());
	for (int i = 0; i < count && cost > CQuality(); ++i) {
		// At least one unit is paid, as the division would round small costs to nothing. With 2
		// units among three items the first two pay 1, and the last keeps the share it came with.
		items[i].Share = std::min(items[i].Value, CQuality(std::max(1, cost.Units() / (count - i))));
		cost -= items[i].Share;
	}
	return atLeastNothing(cost);
}

CQuality CCollocationItemValues::Get(const CCollocationItem& item)
{
	if (const CQuality* const known = values.Find(&item))
		return *known;

	const CCollocationItem& head = getHeadOfGroup(item);
	CGroupItems members;
	collectGroupItems(head, members);
	// A root that needs no slot is no member of its own group and has no value.
	if (std::ranges::find(members, &item) == members.end())
		return {};
	CPayingItems group;
	for (const CCollocationItem* const member : members)
		group.push_back({member, calculator.CalculateCollocationQuality(*member, TCollocationUse::Analysis)});

	const std::int64_t wholeCost = (-CollocationCost * calculator.Parameters().CollocationQuality).Units();
	// A group bears a part by its size: 2 items with 3 above them pay 2/5, so 40 of 100.
	// Multiplying first matters, as 2 / 5 alone would be 0 in integers.
	const CQuality cost = CQuality::FromUnits(wholeCost * group.size() / (group.size() + countItemsAboveGroup(head)));
	if (group.size() == 1)
		group[0].Share = cost;
	else
		ShareAmongItems(cost, group);
	for (const CPayingItem& member : group)
		values[member.Item] = atLeastNothing(member.Value - member.Share);
	return values[&item];
}

// --- Links

bool CCollocationRater::Rate(const CMatch& match)
{
	const CQuality rootLoss =
		matcher.SyntacticMode ? getClassFilter(*match.RootItem, match.GetRootWord()).Loss : CQuality();
	CShortArray<CQuality, 8> values;
	for (const CItemMatch& entry : match.ItemMatches)
		values.push_back(rateEntry(match, entry));

	bool isChanged = false;
	if (match.Filler != nullptr) {
		// Its link pays the loss once as any link does, and once for the match as a whole.
		const CQuality value = rateEntry(match, {match.Constituent, match.SlotIndex, match.RootItem, match.Filler});
		isChanged = raiseCollocationBonus(*match.Filler, value - rootLoss);
	} else if (rootLoss > CQuality()) {
		chargeLossOfRoot(match, rootLoss, values);
	}
	for (int i = 0; i < values.size(); ++i)
		isChanged |= raiseCollocationBonus(*match.ItemMatches[i].Filler, values[i]);
	return isChanged;
}

CQuality CCollocationRater::rateEntry(const CMatch& match, const CItemMatch& entry)
{
	constexpr CQuality Half(512);
	CQuality value = itemValues.Get(*entry.Item);
	for (int flaws = countFlawsOfEntry(match, entry); flaws > 0; --flaws)
		value *= Half;
	if (!matcher.SyntacticMode)
		return value;

	// So far word and link are rated by their best meanings, which may not be those of the collocation.
	value -= getClassFilter(*entry.Item, *entry.Filler->Child).Loss;
	return value > CQuality() ? atLeastNothing(value + calculateSemanticSlotPenalty(entry)) : CQuality();
}

const CCollocationRater::CClassFilter& CCollocationRater::getClassFilter(const CCollocationItem& item,
                                                                         const CPreciseConstituent& word)
{
	// The result is kept for the pair, so the classes of a word must not change while this rater
	// is in use.
	if (const CClassFilter* const known = filters.Find({&item, &word}))
		return *known;
	const CGenericModel& model = word.GetGenericModel();
	CDynamicBitSet classes = matcher.GetClassesMatchingItem(item, model, word.LexicalClasses);
	// If no class of the word fits the item, the word keeps all of its classes, and the loss is
	// calculated for these.
	if (classes.IsEmpty())
		classes = word.LexicalClasses;
	const CQuality loss = CalculateFilteringQualityLoss(model, word.LexicalClasses, classes, word.CapitalizationClass);
	return filters.Add({&item, &word}, {std::move(classes), loss});
}

// What the link loses with the classes and semantic slots that the items allow: 0 or less.
CQuality CCollocationRater::calculateSemanticSlotPenalty(const CItemMatch& entry)
{
	const CCollocationItem& item = *entry.Item;
	const CPreciseConstituent& parent = *entry.Parent;
	const CPreciseConstituent& word = *entry.Filler->Child;
	// This reference is still in use when the next statement may add a filter, so the map must
	// leave its values in place.
	const CDynamicBitSet& classes = getClassFilter(item, word).Classes;
	const CDynamicBitSet& parentClasses =
		item.IsRoot() ? parent.LexicalClasses : getClassFilter(*item.GetParent(), parent).Classes;
	if (item.GetSemanticSlots().IsAbsent() && classes == word.LexicalClasses && parentClasses == parent.LexicalClasses)
		return {};

	CArray<const CSemanticSlot*> roles;
	collectSemanticSlotsOfEntry(entry, parentClasses, roles);
	if (roles.empty())
		return {};
	// ChooseSemanticSlot gets a copy, so the link itself stays as it is. The difference of the
	// totals is the penalty, and a gain is cut to zero.
	CLinkQuality narrowed = entry.Filler->LinkQuality;
	parent.ChooseSemanticSlot(narrowed, parentClasses, word, classes, parent.GetMarkupUse(word),
	                          *parent.Children[entry.SlotIndex].SurfaceSlot, roles);
	return std::min(narrowed.Total() - entry.Filler->LinkQuality.Total(), CQuality());
}
