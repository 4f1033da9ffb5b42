/*
 * Numbers semantic slots and their classes in the order in which they are added, finds them by
 * name, and writes both as lists that the main header names. A slot's number is its place in the
 * vector of slots, and other records hold that number, so whatever looks up a name must come after
 * the slot was added. Writing also asks the surface slots which of them express each slot, so
 * those must be described by then.
 */
#include "dictionary_writer/SemanticSlots.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

// Gives the slots of a class consecutive numbers, so that the class needs to store only the first
// number and a count. With five slots already there, a class of three takes 5, 6 and 7.
void CSemanticSlots::AddClass(CSemanticSlotClassDescription slotClass)
{
	const auto number = static_cast<std::uint32_t>(classes.size());
	const auto firstSlot = static_cast<std::uint16_t>(slots.size());
	for (CSemanticSlotDescription& slot : slotClass.Slots)
		slots.push_back({std::move(slot), number});
	// The loop moved the slots' contents away but left the vector at its length, so the count is
	// still right here. It must be taken before the whole description is moved.
	const auto slotCount = static_cast<std::uint16_t>(slotClass.Slots.size());
	classes.push_back({std::move(slotClass), firstSlot, slotCount});
}

std::uint16_t CSemanticSlots::SlotClass(std::u16string_view name) const
{
	const auto found =
		std::ranges::find_if(classes, [&](const CClass& slotClass) { return slotClass.Description.Name == name; });
	Verify(found != classes.end(), "no class of semantic slots is called " + Utf8Str(name));
	return static_cast<std::uint16_t>(found - classes.begin());
}

// Where two slots share a name, the one added first is found. An unknown name fails the check
// instead of giving a number.
std::uint16_t CSemanticSlots::Slot(std::u16string_view name) const
{
	const auto found = std::ranges::find_if(slots, [&](const CSlot& slot) { return slot.Description.Name == name; });
	Verify(found != slots.end(), "no semantic slot is called " + Utf8Str(name));
	return static_cast<std::uint16_t>(found - slots.begin());
}

std::vector<std::uint16_t> CSemanticSlots::Slots(const std::vector<std::u16string>& names) const
{
	std::vector<std::uint16_t> numbers;
	for (const std::u16string& name : names)
		numbers.push_back(Slot(name));
	// The numbers follow the order of adding, not that of the names, so they are sorted here. A
	// name given twice gives its number twice.
	std::ranges::sort(numbers);
	return numbers;
}

static CLabel addClassList(CDictionaryFile& file, const std::vector<const CClassDescription*>& classes)
{
	if (classes.empty())
		return file.EmptyList();
	std::vector<std::int32_t> numbers;
	for (const CClassDescription* description : classes)
		numbers.push_back(description->Number);
	std::ranges::sort(numbers);
	return file.Image.Add(ListOf(numbers));
}

// Writes the filling at once, so the classes must already have their final numbers. Those numbers
// are sorted on the way, but the semantemes are written in the order in which they come.
CLabel CSemanticSlots::AddFilling(CDictionaryFile& file, const std::vector<const CClassDescription*>& classes,
                                  const std::vector<std::uint16_t>& semantemes)
{
	CRecord record;
	record.Reference(addClassList(file, classes), 16).Reference(file.List(semantemes), 16);
	const CLabel filling = file.Image.Add(record);
	file.Name(TDictionaryObjectType::SemanticSlotFilling, filling, u"filling");
	return filling;
}

void CSemanticSlots::writeClasses(CDictionary& dictionary) const
{
	CImage& image = dictionary.Image;
	std::vector<CLabel> records;
	for (const CClass& slotClass : classes) {
		std::vector<std::uint16_t> excluded;
		// Names are resolved only now, so a class may exclude one that was added after it.
		for (const std::u16string& name : slotClass.Description.ExcludedClasses)
			excluded.push_back(SlotClass(name));
		CRecord record;
		// The first slot, the flag and the count share 32 bits: 16 + 1 + 15.
		record.Bits(16, slotClass.FirstSlot).Flag(slotClass.Description.AllowsSeveralSlots);
		record.Bits(15, slotClass.SlotCount).Reference(excluded.empty() ? CLabel() : image.Add(BitSetOf(excluded)));
		records.push_back(image.Add(record));
		dictionary.Name(TDictionaryObjectType::SemanticSlotClassInfo, records.back(), slotClass.Description.Name);
	}
	dictionary.Set(&CMainHeader::SemanticSlotClasses, image.Add(ListOf(records)));
}

void CSemanticSlots::Write(CDictionary& dictionary)
{
	CImage& image = dictionary.Image;
	std::vector<CLabel> records;
	CToolIds toolIds;
	for (std::size_t i = 0; i < slots.size(); ++i) {
		const auto& [description, slotClass] = slots[i];
		const auto number = static_cast<std::uint16_t>(i);
		const std::vector<std::uint16_t> surfaceSlots = dictionary.SurfaceSlots.SlotsThatExpress(description.Name);

		CRecord record;
		// The class has 14 bits, and NoClass, 0x3FFF, is the highest value that fits them. Numbers
		// of real classes must therefore stay below 16383.
		record.Int32(number).Bits(14, slotClass).Flag(description.AllowsMultipleFilling);
		record.Flag(description.IsRestrictedByLexicalCore).Bits(16, 0);
		record.Int16(0).Reference(addClassList(dictionary, description.ExcludedClasses), 16);
		record.Int16(0).Reference(image.Add(BitSetOf(surfaceSlots)), 16);
		record.Reference(dictionary.SurfaceSlots.AddRealizations(dictionary, description.Name)).Int32(0);
		record.Id(dictionary.List(description.ExcludedSemantemes));
		record.Bits(31, 0).Flag(description.IsIgnoredInAlignment);
		records.push_back(image.Add(record));

		const CLabel name = image.AddText(description.Name);
		toolIds.Add(dictionary.Name(TDictionaryObjectType::SemanticSlotInfo, records.back(), description.Name, name),
		            number);
		dictionary.Debug.AddToIndex(CDebugInformation::TNameIndex::SemanticSlots, description.Name, name, number);
	}
	dictionary.Set(&CMainHeader::SemanticSlots, image.Add(ListOf(records)));
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::SemanticSlotsByTarvikId,
	                      &CMainHeader::SemanticSlotTarvikIds);
	writeClasses(dictionary);
}

} // namespace DictionaryWriter
