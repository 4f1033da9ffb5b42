/*
 * Numbers the invariants in the order they are added and writes them as records that name their
 * substitutes by number.
 */
#include "dictionary_writer/SurfaceSlotInvariants.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CSurfaceSlotInvariantDescription& CSurfaceSlotInvariants::Add(CSurfaceSlotInvariantDescription description)
{
	// The number is fixed at once, so a substitute may come later in the list than the invariant
	// that prefers it. Elements of the deque don't move when others are added at its end, which
	// keeps the returned reference and pointers to it valid.
	description.Number = static_cast<std::int32_t>(invariants.size());
	return invariants.emplace_back(std::move(description));
}

void CSurfaceSlotInvariants::Write(CDictionary& dictionary) const
{
	CImage& image = dictionary.Image;
	std::vector<CLabel> records;
	for (const CSurfaceSlotInvariantDescription& invariant : invariants) {
		std::vector<std::int32_t> substitutes;
		for (const CSurfaceSlotInvariantDescription* substitute : invariant.PreferredSubstitutes)
			substitutes.push_back(substitute->Number);
		CRecord record;
		record.Int32(invariant.Number).Int32(invariant.Weight.Units());
		record.Reference(substitutes.empty() ? CLabel() : image.Add(ListOf(substitutes)));
		records.push_back(image.Add(record));
		dictionary.Name(TDictionaryObjectType::SurfaceSlotInvariant, records.back(), invariant.Name);
	}
	dictionary.Set(&CMainHeader::SurfaceSlotInvariants, image.Add(ListOf(records)));
}

} // namespace DictionaryWriter
