/*
 * Works out, for each child slot, its rank on both sides of the core, the rules that place it
 * there, the quality of that place and the slots that may stand outside of it. CalculateRanks
 * builds a fresh CRankEntries, adds the rules of a mask, then the common children where a double
 * conjunction is possible, assigns ranks and reads off one record per child. That order matters,
 * because each step reads what the earlier ones left in the entries. GetRanksForGrammarValue
 * caches results by mask, while Recalculate writes them into the model's child slots.
 */
#include "syntax/word_order/OrderRankCalculator.h"

namespace {

// What is known about one order index on one side while ranks are worked out.
struct CRankEntry {
	// Order indexes that may stand farther from the core on this side; it can hold the entry's own
	// index.
	CDynamicBitSet Outer;
	COrderRankRecord::CRanks Ranks;
	TOrderRuleMask Rules = 0; // that place it there
	// The best among these rules, relative to bestRuleQuality.
	CQuality Quality = ImpossibleQuality;
};

// The more slots may stand outside of one, the nearer to the core it ranks. A slot can come only after all that it may
// stand outside of, so its interval begins behind the highest of their ranks.
void assignOrderRanks(CArray<CRankEntry>& entries, const CDynamicBitSet& present)
{
	struct CRanked {
		int OuterCount;
		int Index;
	};
	CShortArray<CRanked, 50> ranked;
	constexpr std::int16_t FirstRank = 2;
	for (const int index : present) {
		// Slots that are not present must not count, or they would distort the order of the ranks.
		entries[index].Outer.Intersect(present);
		entries[index].Ranks.From = FirstRank;
		ranked.push_back({entries[index].Outer.Count(), index});
	}
	// Largest outer set first; the index settles ties, so equal input gives equal ranks.
	std::ranges::sort(ranked, {}, [](const CRanked& entry) { return std::pair(-entry.OuterCount, entry.Index); });

	// If a has b and c outside, and b has c, the ranks are 2, 4 and 6. From stays 2 for a, becomes
	// 3 for b, and for c first 3, then 5.
	std::int16_t rank = FirstRank;
	for (const CRanked& inner : ranked) {
		entries[inner.Index].Ranks.Rank = rank;
		// Ranks ascend, so the last write comes from the highest one. Two slots that may each
		// stand outside the other get ranks 2 and 4 but From values 5 and 3, so From can exceed
		// Rank.
		for (const int outer : entries[inner.Index].Outer)
			entries[outer].Ranks.From = static_cast<std::int16_t>(rank + 1);
		rank += 2;
	}
}

// Leaves room for a further filler of the same rank: another child of the slot, or a conjunct.
void allowSecondFiller(COrderRankRecord& record)
{
	for (COrderRankRecord::CRanks* ranks : {&record.LeftRanks, &record.RightRanks}) {
		if (ranks->Exist())
			++ranks->From;
	}
}

} // namespace

// One calculation of ranks: the entries of both sides, by order index.
class COrderRankCalculator::CRankEntries {
public:
	explicit CRankEntries(const COrderRankCalculator& calculator)
		: calculator(calculator),
		  children(calculator.model->GetChildSlots()),
		  left(calculator.slotIndex.Count()),
		  right(calculator.slotIndex.Count()),
		  liveChildren(calculator.slotIndex.Count())
	{
		for (const CGenericChildSlot& child : children) {
			if (!child.IsLive())
				continue;
			// A live child goes either into the entries by order index or among the unordered
			// ones, never both.
			if (COrderSlotIndex::TakesPartInOrder(child))
				use(child);
			else
				unorderedChildren.Add(child.Index);
		}
	}

	void AddRule(int number)
	{
		const CRule& rule = calculator.rules[number];
		// No child has a side yet, so each side is tested with all the children that the rule's
		// condition leaves.
		if (calculator.canFillObligatoryItems(rule, rule.Children, rule.Children)) {
			addSide(number, TSide::Left);
			addSide(number, TSide::Right);
		}
	}

	// What the conjuncts of a double conjunction share stands outside of what belongs to the first one alone.
	void AddCommonChildren()
	{
		// Needs the rules to be added already, since only indexes that one of them places on the
		// left count as common.
		CDynamicBitSet common;
		for (const CGenericChildSlot& child : children) {
			const int index = indexOf(child);
			if (index != COrderSlotIndex::NoIndex && left[index].Rules != 0 &&
			    calculator.model->GetCommonConjunctionSlots().Contains(child.GetSlotNumber()))
				common.Add(index);
		}
		// A second pass, because the set of common indexes must be complete before it is united.
		for (const CGenericChildSlot& child : children) {
			const int index = indexOf(child);
			if (index != COrderSlotIndex::NoIndex && child.GetSlot().IsNeverCommonInConjunction())
				left[index].Outer.Unite(common);
		}
	}

	void AssignRanks()
	{
		for (CArray<CRankEntry>* entries : {&left, &right}) {
			CDynamicBitSet present;
			for (int index = 0; index < std::ssize(liveChildren); ++index) {
				// An index needs both a rule that places it and a live child; the others keep
				// their default ranks.
				if ((*entries)[index].Rules != 0 && !liveChildren[index].IsEmpty())
					present.Add(index);
			}
			assignOrderRanks(*entries, present);
		}
	}

	COrderRankRecord RecordOf(const CGenericChildSlot& child) const
	{
		if (!child.IsLive())
			return {};
		COrderRankRecord record =
			unorderedChildren.Contains(child.Index) ? recordOfUnordered(child) : recordOfOrdered(indexOf(child));
		// Changes only this child's record, as children that share an order index also share its
		// entry but may differ here.
		if (child.GetSlot().AllowsMultipleFilling() || child.SlotInstance->GetRequiredClass() == UndefinedClass)
			allowSecondFiller(record);
		return record;
	}

private:
	const COrderRankCalculator& calculator;
	const std::span<const CGenericChildSlot> children;
	CArray<CRankEntry> left;
	CArray<CRankEntry> right;
	CArray<CDynamicBitSet> liveChildren; // the child slots of each order index
	CDynamicBitSet unorderedChildren;    // live ones that may stand anywhere

	CArray<CRankEntry>& entriesOn(TSide side) { return side == TSide::Left ? left : right; }
	int indexOf(const CGenericChildSlot& child) const { return calculator.slotIndex.Find(child.GetSlotNumber()); }

	void use(const CGenericChildSlot& child)
	{
		const int index = indexOf(child);
		Verify(index != COrderSlotIndex::NoIndex, "a child slot was added after the order ranks");
		liveChildren[index].Add(child.Index);
		for (const TSide side : {TSide::Left, TSide::Right}) {
			CDynamicBitSet& outer = entriesOn(side)[index].Outer;
			outer.Unite(calculator.tableOf(side).GetOuterSet(index));
			// Being outside of itself puts the slot's From above its own rank: with rank 4 it is
			// at least 5.
			if (child.GetSlot().AllowsMultipleFilling())
				outer.Add(index);
		}
	}

	void addSide(int number, TSide side)
	{
		const CRule& rule = calculator.rules[number];
		// Items run towards the core, so this gathers what lies farther out. It grows only after
		// an item is done, which keeps the slots of one item from standing outside each other: for
		// items {0}, {1, 2}, {3}, slots 1 and 2 get {0}, and 3 gets {0, 1, 2}.
		CDynamicBitSet outer;
		for (const int item : side == TSide::Left ? rule.LeftItems : rule.RightItems) {
			CDynamicBitSet indexes = calculator.tableOf(side).GetItemSet(item);
			indexes.Intersect(rule.Children);
			for (const int index : indexes) {
				CRankEntry& entry = entriesOn(side)[index];
				entry.Outer.Unite(outer);
				entry.Rules |= 1u << number;
				entry.Quality = std::max(entry.Quality, rule.Quality - calculator.bestRuleQuality);
			}
			outer.Unite(indexes);
		}
	}

	COrderRankRecord recordOfUnordered(const CGenericChildSlot& child) const
	{
		COrderRankRecord record;
		if (child.GetSlot().IsOfInternalClass())
			record.LeftRanks = {InternalRank, InternalRank};
		else
			record.LeftRanks.Rank = EmergencyRank;
		record.RightRanks = record.LeftRanks;
		// These sets hold positions among the child slots, not order indexes.
		record.PrecedingSlots = record.FollowingSlots = CDynamicBitSet::Full(static_cast<int>(children.size()));
		return record;
	}

	COrderRankRecord recordOfOrdered(int index) const
	{
		return {.LeftRanks = left[index].Ranks,
		        .RightRanks = right[index].Ranks,
		        .LeftRankVariants = left[index].Rules,
		        .RightRankVariants = right[index].Rules,
		        .LeftOrderQuality = left[index].Quality,
		        .RightOrderQuality = right[index].Quality,
		        .PrecedingSlots = childrenOutsideOf(left[index]),
		        .FollowingSlots = childrenOutsideOf(right[index])};
	}

	// Turns order indexes back into child slots. Unordered children may stand anywhere, so they
	// are always included.
	CDynamicBitSet childrenOutsideOf(const CRankEntry& entry) const
	{
		CDynamicBitSet outer = unorderedChildren;
		for (const int index : entry.Outer)
			outer.Unite(liveChildren[index]);
		return outer;
	}
};

void COrderRankCalculator::CalculateRanks(TOrderRuleMask mask, CArray<COrderRankRecord>& records) const
{
	CRankEntries entries(*this);
	VisitOrderRules(mask, [&](int number) {
		// A mask may name rules that the model never met; these have no Form and are passed over.
		if (number < std::ssize(rules) && rules[number].Form != nullptr)
			entries.AddRule(number);
	});
	const CGrammarValueSet& value = model->GetGrammarValue();
	if (value.HasOtherValuesInCategory(
			CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), &CMainHeader::DoubleConjunctionCategory)))
		entries.AddCommonChildren();
	entries.AssignRanks();

	records.clear();
	// Records follow the order of the child slots, and Recalculate looks them up by child.Index.
	records.reserve(model->GetChildSlots().size());
	for (const CGenericChildSlot& child : model->GetChildSlots())
		records.push_back(entries.RecordOf(child));
}

const CArray<COrderRankRecord>* COrderRankCalculator::GetRanksForGrammarValue(const CGrammarValueSet& value) const
{
	TOrderRuleMask mask = 0;
	if (!SelectRanksByGrammarValue(value, mask) || mask == ruleMask || model->GetChildSlots().empty())
		return nullptr;
	// Values that leave the same rules share one array. Callers keep the pointer, so entries must
	// not move when the cache grows.
	if (const auto known = rankCache.find(mask); known != rankCache.end())
		return &known->second;
	CArray<COrderRankRecord> records;
	CalculateRanks(mask, records);
	return &rankCache.emplace(mask, std::move(records)).first->second;
}

bool COrderRankCalculator::Recalculate()
{
	TOrderRuleMask remaining = 0;
	const bool isPossible = SelectRanksByGrammarValue(model->GetGrammarValue(), remaining);
	ruleMask = remaining;
	// On failure the mask is already empty, while the caches and child slots keep their old
	// contents.
	if (!isPossible)
		return false;
	// Both caches were filled under the wider mask and the earlier value.
	slotInstanceMasks.clear();
	rankCache.clear();

	CArray<COrderRankRecord> records;
	CalculateRanks(ruleMask, records);
	for (CGenericChildSlot& child : model->GetChildSlots()) {
		// Constituents have recorded the old ranks, so these stay as long as their side does.
		COrderRankRecord& record = records[child.Index];
		// A side that no remaining rule allows loses its ranks; otherwise the child's old ones
		// replace the new.
		record.LeftRanks = record.HasLeftRanks() ? child.LeftRanks : COrderRankRecord::CRanks();
		record.RightRanks = record.HasRightRanks() ? child.RightRanks : COrderRankRecord::CRanks();
		// Assigns only the record part of the child slot; its other fields stay.
		static_cast<COrderRankRecord&>(child) = std::move(record);
	}
	return true;
}
