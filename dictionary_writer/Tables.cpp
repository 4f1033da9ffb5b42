/*
 * Lays out lists, bit sets and two kinds of hash table as words of the dictionary image. The
 * simple lists are built at once, while both tables move themselves into a callback for AddLate,
 * because their keys may be object identifiers that have to be looked up in the image before they
 * can be hashed. Both tables sort their entries by hash place and compute every offset before the
 * data it points to is written, so the sizes assumed for the offsets must match what is written
 * later.
 */
#include "dictionary_writer/Tables.h"

#include "base/DynamicBitSet.h"

#include <bit>

namespace DictionaryWriter {

using namespace CompiledMapLayout;

namespace {

// Where the words of a table refer to, counted from its own start.
std::int32_t referenceToWord(std::size_t word) { return static_cast<std::int32_t>(2 * word); }

} // namespace

CRecord ListOf(std::span<const std::int32_t> numbers)
{
	// The count comes first, then the elements; the other lists here have the same shape.
	CRecord list;
	list.Int32(static_cast<std::int32_t>(numbers.size()));
	for (const std::int32_t number : numbers)
		list.Int32(number);
	return list;
}

CRecord ShortListOf(std::span<const std::uint16_t> numbers)
{
	CRecord list;
	list.Int32(static_cast<std::int32_t>(numbers.size()));
	for (const std::uint16_t number : numbers)
		list.Int16(number);
	return list;
}

CRecord BitSetOf(std::span<const std::uint16_t> members)
{
	CDynamicBitSet set;
	for (const std::uint16_t member : members)
		set.Add(member);
	CRecord record;
	// The count is of words, not of members.
	record.Int32(static_cast<std::int32_t>(set.Words().size()));
	for (const std::uint32_t word : set.Words())
		record.Bits(32, word);
	return record;
}

CRecord ListOf(std::span<const CLabel> objects)
{
	CRecord list;
	list.Int32(static_cast<std::int32_t>(objects.size()));
	for (const CLabel object : objects)
		list.Id(object);
	return list;
}

std::uint32_t PrimeAtLeast(std::uint32_t number)
{
	// Expects an odd candidate, since it tries odd divisors only. Comparing with candidate /
	// divisor avoids squaring the divisor, which could overflow.
	const auto isPrime = [](std::uint32_t candidate) {
		for (std::uint32_t divisor = 3; divisor <= candidate / divisor; divisor += 2) {
			if (candidate % divisor == 0)
				return false;
		}
		return true;
	};
	if (number <= 2)
		return 2;
	// Setting the lowest bit makes an even number odd: 8 becomes 9, which 3 divides, so the result
	// is 11.
	std::uint32_t candidate = number | 1;
	while (!isPrime(candidate))
		candidate += 2;
	return candidate;
}

// The table is moved into the callback, so the object is used up by this call.
CLabel CKeyedTable::AddTo(CImage& image) &&
{
	return image.AddLate([table = std::move(*this)](const CImage& image) { return table.build(image); });
}

// The layout is the bucket count, a reference for each bucket, then for each bucket in use its
// entry count and its pairs of key and value. An empty table is a single zero.
CRecord CKeyedTable::build(const CImage& image) const
{
	CRecord table;
	if (entries.empty())
		return table.Int32(0);

	const std::uint32_t bucketCount = PrimeAtLeast(static_cast<std::uint32_t>(entries.size()));
	std::vector<std::pair<std::uint32_t, const CEntry*>> sorted; // by bucket
	sorted.reserve(entries.size());
	std::vector<std::uint32_t> counts(bucketCount);
	for (const CEntry& entry : entries) {
		// A text is hashed by its characters, because the identifier of the stored text says
		// nothing about its content.
		const std::uint32_t hash = entry.TextHash ? *entry.TextHash : entry.Key.Value(image);
		sorted.emplace_back(hash % bucketCount, &entry);
		++counts[hash % bucketCount];
	}
	// Stability keeps entries with one key in the order they were added.
	std::ranges::stable_sort(sorted, {}, &std::pair<std::uint32_t, const CEntry*>::first);

	table.Int32(static_cast<std::int32_t>(bucketCount));
	// The first bucket starts after the count and the references. Counts of 2, 0 and 1 give the
	// words 4 and 9, written as the references 8, 0 and 18. Zero can mark an empty bucket because
	// no bucket starts at word 0.
	std::size_t place = 1 + bucketCount;
	for (const std::uint32_t count : counts) {
		table.Int32(count == 0 ? 0 : referenceToWord(place));
		place += count == 0 ? 0 : 1 + 2 * std::size_t{count};
	}
	for (std::size_t i = 0; i < sorted.size(); ++i) {
		const auto& [bucket, entry] = sorted[i];
		if (i == 0 || sorted[i - 1].first != bucket)
			table.Int32(static_cast<std::int32_t>(counts[bucket]));
		entry->Key.WriteTo(table);
		entry->Value.WriteTo(table);
	}
	return table;
}

// An entry and where its key leads.
struct CCompiledMapBase::CPlacedEntry {
	std::uint32_t Page;
	std::uint32_t Slot;
	// The number of the entry in the order of adding; entryArray multiplies it by entryWords to
	// find the fields.
	std::uint32_t Entry;
	bool HasKeyOfPrevious = false;
};

// A page has a slot for every hash modulo the map's modulus. A slot of 32 bits names the run of its entries in the
// page's entry array, or an array of their own when they are too many.
class CCompiledMapBase::CPage {
public:
	CPage(std::uint32_t modulus, std::uint32_t pageCount) : slots(modulus), pageCount(pageCount) {}

	// Entry numbers, with the runs of the slots one after another. They are written as an array of
	// their own, apart from the page.
	std::vector<std::uint32_t> Entries;

	// The entries of one slot, sorted by their keys.
	void AddSlot(std::span<const CPlacedEntry> run, std::vector<std::vector<std::uint32_t>>& overflowArrays)
	{
		// A slot has limited room for the count and for the start of the run, so a run that
		// exceeds either goes to an array of its own.
		const bool isOverflow = run.size() > MaxSlotCount || Entries.size() > SlotIndexMask;
		if (isOverflow) {
			// The arrays of the pages come first and take the numbers below pageCount. With 2
			// pages, the third overflow array has the number 4.
			slots[run.front().Slot] = OverflowSlot | static_cast<std::uint32_t>(pageCount + overflowArrays.size());
			overflowArrays.emplace_back();
		} else {
			slots[run.front().Slot] = static_cast<std::uint32_t>(run.size() << SlotCountShift | Entries.size());
		}
		for (const CPlacedEntry& entry : run) {
			(isOverflow ? overflowArrays.back() : Entries).push_back(entry.Entry);
			hasEqualKeys |= entry.HasKeyOfPrevious;
		}
	}

	// Slots of 16 bits take half the room, as long as not too many have to go on in one of 32 bits.
	CRecord Build() const
	{
		const bool isCompact = std::ranges::count_if(slots, needsLongSlot) < MaxLongSlots;
		CRecord page;
		page.Int32((isCompact ? CompactPage : 0) | (hasEqualKeys ? 0 : SingleValuedPage)).Int32(0);
		if (isCompact) {
			std::uint32_t longCount = 0;
			for (const std::uint32_t slot : slots) {
				// An empty slot needs a marker here, since index 0 is a valid place for a single
				// entry.
				const std::uint32_t single = slot == 0 ? EmptyCompactSlot : slot & MaxCompactIndex;
				// The low bits number the long slots in the order in which the last loop writes
				// them, so both loops must use the same test and order.
				page.Bits(16, needsLongSlot(slot) ? EscapedSlot | longCount++ : single);
			}
			// An odd number of short slots is padded so that the long ones start on a whole word.
			if (slots.size() % 2 != 0)
				page.Int16(0);
		}
		for (const std::uint32_t slot : slots) {
			if (!isCompact || needsLongSlot(slot))
				page.Bits(32, slot);
		}
		return page;
	}

private:
	// Also used as a mask, which requires EscapedSlot to be a power of two.
	static constexpr std::uint32_t MaxCompactIndex = EscapedSlot - 1;
	static constexpr std::ptrdiff_t MaxLongSlots = EmptyCompactSlot - EscapedSlot;

	std::vector<std::uint32_t> slots;
	const std::uint32_t pageCount;
	bool hasEqualKeys = false;

	// A compact slot alone can only name a single entry near the start of the array.
	static bool needsLongSlot(std::uint32_t slot)
	{
		// Without its low index bits, a slot equals a count of one exactly when it names one entry
		// at an index that fits. Longer runs, later starts and overflow slots all differ.
		return slot != 0 && (slot & ~MaxCompactIndex) != 1u << SlotCountShift;
	}
};

void CCompiledMapBase::Add(std::span<const CField> entry)
{
	Verify(entry.size() == entryWords, "an entry of another shape than its map");
	fields.insert(fields.end(), entry.begin(), entry.end());
}

CLabel CCompiledMapBase::AddTo(CImage& image) &&
{
	return image.AddLate([map = std::move(*this)](const CImage& image) { return map.build(image); });
}

CRecord CCompiledMapBase::build(const CImage& image) const
{
	constexpr std::uint32_t EntriesPerPage = 16384;
	const auto entryCount = static_cast<std::uint32_t>(fields.size() / entryWords);
	CRecord map;
	if (entryCount == 0)
		return map.Int32(0).Int32(0).Int32(0).Int32(0);

	// A power of two lets pageCount - 1 serve as a mask. 40000 entries need 3 pages, rounded up to
	// 4; the modulus then starts from 10000 * 5 / 4 + 1 = 12501 and becomes the prime 12503, about
	// a quarter more slots than entries.
	const std::uint32_t pageCount = std::bit_ceil((entryCount + EntriesPerPage - 1) / EntriesPerPage);
	const std::uint32_t modulus = PrimeAtLeast(entryCount / pageCount * 5 / 4 + 1);
	const std::vector<CPlacedEntry> entries = sortIntoSlots(image, modulus, pageCount);

	std::vector<CPage> pages(pageCount, CPage(modulus, pageCount));
	std::vector<std::vector<std::uint32_t>> overflowArrays;
	for (auto run = entries.begin(); run != entries.end();) {
		// Sorting has put the entries of one slot side by side, so AddSlot is called once for each
		// slot in use. A second call would overwrite the first run.
		const auto end = std::find_if(run, entries.end(), [run](const CPlacedEntry& entry) {
			return entry.Page != run->Page || entry.Slot != run->Slot;
		});
		pages[run->Page].AddSlot({run, end}, overflowArrays);
		run = end;
	}

	// The order of pages, page arrays and overflow arrays is fixed by the array numbers that
	// AddSlot has stored.
	std::vector<CRecord> parts;
	for (const CPage& page : pages)
		parts.push_back(page.Build());
	for (const CPage& page : pages)
		parts.push_back(entryArray(page.Entries));
	for (const std::vector<std::uint32_t>& array : overflowArrays)
		parts.push_back(entryArray(array));

	// The third word is the room in words that the padded short slots of a compact page take: 4
	// for a modulus of 7.
	map.Bits(32, pageCount - 1).Bits(32, modulus).Bits(32, (modulus + 1) / 2);
	map.Int32(static_cast<std::int32_t>(parts.size() - pageCount));
	// The parts start after the header and one reference each. One page with one array starts at
	// word 4 + 2 = 6, so its reference is 12.
	std::size_t place = map.WordCount() + parts.size();
	for (const CRecord& part : parts) {
		map.Int32(referenceToWord(place));
		place += part.WordCount();
	}
	for (const CRecord& part : parts)
		map.Append(part);
	return map;
}

std::vector<CCompiledMapBase::CPlacedEntry> CCompiledMapBase::sortIntoSlots(const CImage& image, std::uint32_t modulus,
                                                                            std::uint32_t pageCount) const
{
	// The key words of every entry, one entry after another.
	std::vector<std::uint32_t> keys;
	keys.reserve(fields.size() / entryWords * keyWords);
	std::vector<CPlacedEntry> entries;
	entries.reserve(fields.size() / entryWords);
	for (std::size_t field = 0; field < fields.size(); field += entryWords) {
		for (std::size_t word = 0; word < keyWords; ++word)
			keys.push_back(fields[field + word].Value(image));
		const std::uint32_t keyHash = hash(keys.data() + keys.size() - keyWords);
		const auto number = static_cast<std::uint32_t>(entries.size());
		// The remainder chooses the slot and the quotient the page. With modulus 7 and 4 pages,
		// the hash 101 gives the quotient 14, hence page 2, and slot 3.
		entries.push_back({keyHash / modulus & (pageCount - 1), keyHash % modulus, number});
	}

	const auto keyOf = [&](const CPlacedEntry& entry) {
		return std::span<const std::uint32_t>(keys.data() + entry.Entry * keyWords, keyWords);
	};
	// Comparing the keys last brings equal keys together within a slot, and stability keeps their
	// entries in the order of adding.
	std::ranges::stable_sort(entries, [&](const CPlacedEntry& first, const CPlacedEntry& second) {
		if (first.Page != second.Page)
			return first.Page < second.Page;
		if (first.Slot != second.Slot)
			return first.Slot < second.Slot;
		return std::ranges::lexicographical_compare(keyOf(first), keyOf(second));
	});
	for (std::size_t i = 1; i < entries.size(); ++i)
		entries[i].HasKeyOfPrevious = std::ranges::equal(keyOf(entries[i - 1]), keyOf(entries[i]));
	return entries;
}

CRecord CCompiledMapBase::entryArray(std::span<const std::uint32_t> entries) const
{
	CRecord array;
	array.Int32(static_cast<std::int32_t>(entries.size()));
	for (const std::uint32_t entry : entries) {
		// Fields are written by WriteTo, not as plain values, so that references and marks inside
		// an entry take effect.
		for (std::size_t field = 0; field < entryWords; ++field)
			fields[std::size_t{entry} * entryWords + field].WriteTo(array);
	}
	return array;
}

} // namespace DictionaryWriter
