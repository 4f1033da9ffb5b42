/*
 * Rates how the children of a word fill its slots. FindRecord picks the record for an order
 * template, and CalculateQuality adds up what it says about each child, about the number of
 * fillers on either side and about the sequence as a whole, which an n-gram model judges.
 * References in a record are counted from the root of these statistics, so a record must be used
 * with the statistics that returned it. No record, or a missing map, list or model, adds 0.
 */
#include "dictionary/statistics/SurfaceSlotsCombinationsStatistics.h"

#include "base/ShortArray.h"

struct CDictionarySurfaceSlotsCombinationsStatistics::CRoot {
	// Symbols of the sequences that aren't children.
	std::int32_t Start;
	std::int32_t End;
	// Stands between the left and the right children, or after the left ones if none follows on
	// the right.
	std::int32_t Head;
	std::int32_t UncountedSlots; // a set: their fillers don't add to the number of children
	std::int32_t Records;
};

std::uint32_t CSlotCombinations::PackSymbol(std::uint16_t slot, std::uint16_t paradigm, TChildSide side,
                                            int fillerCount)
{
	// Counts are grouped: 1 alone, 2 to 3, 4 to 7, and 8 or more. The group goes above bit 20
	// because the side takes bits 18 and 19. The keys of the symbol map are built with the same
	// groups, so changing them here would make lookups miss.
	constexpr std::uint32_t buckets[] = {0, 1, 2, 2, 3, 3, 3, 3, 4};
	return PackSide(slot, paradigm, side) | buckets[std::clamp<int>(fillerCount, 0, std::size(buckets) - 1)] << 20;
}

CDictionarySurfaceSlotsCombinationsStatistics::CDictionarySurfaceSlotsCombinationsStatistics(
	const CSemanticDictionary& dictionary)
	: dictionary(dictionary),
	  root(CStatisticsHeader::FindTable<CRoot>(dictionary.Header(), TStatisticsTable::SlotCombinations))
{
}

const CSlotCombinations* CDictionarySurfaceSlotsCombinationsStatistics::FindRecord(int variant, bool flag,
                                                                                   TObjectId orderTemplate) const
{
	Verify(variant >= 0 && variant <= 3, "there is no such variant of slot combinations");
	// The reference to the records is resolved below as one that must exist, so 0 has to be caught
	// here.
	if (root == nullptr || root->Records == 0 || orderTemplate == NoObjectId)
		return nullptr;
	return ResolveReference<CCompiledHashMap<CSlotCombinations>>(root, root->Records)
	    ->Find(CSlotCombinations::PackKey(orderTemplate, variant, flag));
}

TChildSide CDictionarySurfaceSlotsCombinationsStatistics::getSide(const CSlotChild& child, bool isLeft) const
{
	// This test goes first, so an empty slot counts as not filled even if it is an inner one. The
	// next test must rule out the undefined slot before using it as an index.
	if (child.FillerCount == CSlotChild::NotFilled)
		return TChildSide::NotFilled;
	if (child.SurfaceSlot != UndefinedSurfaceSlot && dictionary.SurfaceSlots()[child.SurfaceSlot]->IsOfInternalClass())
		return TChildSide::Inner;
	return isLeft ? TChildSide::Left : TChildSide::Right;
}

static CQuality findQuality(const void* root, std::int32_t map, std::uint32_t key)
{
	const auto* qualities = ResolveOptionalReference<CNumberMap>(root, map);
	const CNumberMapEntry* entry = qualities != nullptr ? qualities->Find(key) : nullptr;
	return CQuality(entry != nullptr ? entry->Value : 0);
}

CQuality CDictionarySurfaceSlotsCombinationsStatistics::getChildQuality(const CSlotCombinations& record,
                                                                        const CSlotChild& child, TChildSide side) const
{
	// Inner children count as filled here. An empty slot is looked up in both maps, since "not
	// filled" is one of the sides as well.
	const bool isFilled = side != TChildSide::NotFilled;
	return findQuality(root, record.Presence,
	                   CSlotCombinations::PackPresence(child.SurfaceSlot, child.Paradigm, isFilled)) +
	       findQuality(root, record.Sides, CSlotCombinations::PackSide(child.SurfaceSlot, child.Paradigm, side));
}

CQuality CDictionarySurfaceSlotsCombinationsStatistics::getCountQuality(std::int32_t counts, int fillerCount) const
{
	// The last entry holds for all greater counts: with 4 entries, 6 fillers read entry 3.
	const std::span<const std::int32_t> qualities = ResolveList<std::int32_t>(root, counts);
	return qualities.empty() ? CQuality()
	                         : CQuality(qualities[std::min<std::size_t>(fillerCount, qualities.size() - 1)]);
}

CQuality CDictionarySurfaceSlotsCombinationsStatistics::GetChildQuality(const CSlotCombinations* record, bool isLeft,
                                                                        const CSlotChild& child) const
{
	return record != nullptr ? getChildQuality(*record, child, getSide(child, isLeft)) : CQuality();
}

CQuality CDictionarySurfaceSlotsCombinationsStatistics::CalculateQuality(const CSlotCombinations* record,
                                                                         std::span<const CSlotChild> children,
                                                                         int headPosition) const
{
	if (record == nullptr)
		return CQuality();
	const CDictionaryBitSet& uncounted = CDictionaryBitSet::Resolve(root, root->UncountedSlots);
	CQuality sum;
	int leftCount = 0, rightCount = 0;
	for (int i = 0; i < std::ssize(children); ++i) {
		const CSlotChild& child = children[i];
		const TChildSide side = getSide(child, i < headPosition);
		// Empty slots have to stay out of the sums, as their filler count of -1 would lower them.
		// Inner children lie on neither side and are left out too.
		if ((side == TChildSide::Left || side == TChildSide::Right) && !uncounted.Contains(child.SurfaceSlot))
			(side == TChildSide::Left ? leftCount : rightCount) += child.FillerCount;
		sum += getChildQuality(*record, child, side);
	}
	sum += getCountQuality(record->LeftCounts, leftCount);
	sum += getCountQuality(record->RightCounts, rightCount);
	return sum + GetSequenceQuality(*record, children, headPosition);
}

CQuality CDictionarySurfaceSlotsCombinationsStatistics::GetSequenceQuality(const CSlotCombinations& record,
                                                                           std::span<const CSlotChild> children,
                                                                           int headPosition) const
{
	const int childCount = static_cast<int>(children.size());
	// Both ends are allowed: 0 puts all children right of the head, childCount puts them all left.
	Verify(headPosition >= 0 && headPosition <= childCount, "the head does not stand among its children");
	const auto* model = ResolveOptionalReference<CNGramModel>(root, record.Sequences);
	// A word without children gets 0 here. One whose slots are all empty does not: its start, head
	// and end symbols still go through the model.
	if (model == nullptr || children.empty())
		return CQuality();
	const auto* symbolMap = ResolveOptionalReference<CNumberMap>(root, record.Symbols);

	CShortArray<std::int32_t, 11> symbols;
	// Padding gives the first real symbol a full context: a model of order 3 needs two start
	// symbols.
	const int startCount = model->GetOrder() - 1;
	for (int i = 0; i < startCount; ++i)
		symbols.push_back(root->Start);
	bool isHeadPlaced = false;
	// The index moves inside the body, because one symbol may use up several children.
	for (int i = 0; i < childCount;) {
		const CSlotChild& child = children[i];
		const bool isLeft = i < headPosition;
		const TChildSide side = getSide(child, isLeft);
		++i;
		if (side == TChildSide::NotFilled || side == TChildSide::Inner)
			continue;

		// Fillers of one slot that belong together are one symbol. The head parts them.
		int fillerCount = child.FillerCount;
		const int end = isLeft ? headPosition : childCount;
		for (int next = i; next < end; ++next) {
			// Empty slots do not break a run of conjuncts. The index moves only past a child that
			// has joined, so empty slots behind the last conjunct are visited again by the outer
			// loop and dropped there. Two joined fillers of 2 and 3 words become one symbol for 5
			// words, with the paradigm of the first.
			if (children[next].FillerCount == CSlotChild::NotFilled)
				continue;
			if (!children[next].JoinsPrevious || children[next].SurfaceSlot != child.SurfaceSlot)
				break;
			fillerCount += children[next].FillerCount;
			i = next + 1;
		}

		// The head goes in once, before the first right child that yields a symbol; empty and
		// inner slots have been skipped by now and do not trigger it.
		if (!isLeft && !std::exchange(isHeadPlaced, true))
			symbols.push_back(root->Head);
		const std::uint32_t key = CSlotCombinations::PackSymbol(child.SurfaceSlot, child.Paradigm, side, fillerCount);
		const CNumberMapEntry* symbol = symbolMap != nullptr ? symbolMap->Find(key) : nullptr;
		// A child without a symbol still takes its place as the unknown token, otherwise its
		// neighbours would seem to be adjacent.
		symbols.push_back(symbol != nullptr ? symbol->Value : CNGramModel::UnknownToken);
	}
	if (!isHeadPlaced)
		symbols.push_back(root->Head);
	symbols.push_back(root->End);

	CQuality sum;
	// Start symbols serve as context and are not rated themselves. With order 3, one left and one
	// right child, the sequence is start, start, left, head, right, end, and positions 2 to 5 are
	// summed.
	for (int last = startCount; last < symbols.size(); ++last)
		sum += model->AccumulateNGramQuality({symbols.begin(), static_cast<std::size_t>(symbols.size())}, last);
	return sum;
}
