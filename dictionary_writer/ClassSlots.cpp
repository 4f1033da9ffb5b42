#include "dictionary_writer/ClassSlots.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

namespace {

void collectWithDescendants(const CClassDescription& description, std::set<const CClassDescription*>& classes)
{
	if (!classes.insert(&description).second)
		return;
	for (const CClassDescription* child : description.Children)
		collectWithDescendants(*child, classes);
}

std::int32_t countClasses(const std::vector<CFillingDescription>& fillings)
{
	std::set<const CClassDescription*> classes;
	for (const CFillingDescription& filling : fillings) {
		for (const CClassDescription* description : filling.Classes)
			collectWithDescendants(*description, classes);
	}
	return static_cast<std::int32_t>(classes.size());
}

} // namespace

CLabel CClassSlots::addFillings(const std::vector<CFillingDescription>& fillings)
{
	std::vector<CLabel> records;
	for (const CFillingDescription& filling : fillings)
		records.push_back(CSemanticSlots::AddFilling(dictionary, filling.Classes, filling.Semantemes));
	return records.empty() ? CLabel() : dictionary.Image.Add(ListOf(records));
}

CLabel CClassSlots::addSlot(std::uint16_t number, const CClassSlotDescription& slot)
{
	const std::int32_t listedCount = countClasses(slot.ListedFillings);
	CRecord record;
	record.Bits(12, number).Bits(2, static_cast<std::uint32_t>(slot.Status)).Flag(slot.IsTransit).Bits(17, 0);
	record.Reference(addFillings(slot.Fillings)).Reference(addFillings(slot.ListedFillings));
	record.Int32(std::max(countClasses(slot.Fillings), listedCount)).Int32(listedCount);
	const CLabel label = dictionary.Image.Add(record);
	dictionary.Name(TDictionaryObjectType::SemanticSlot, label, slot.Slot);
	return label;
}

void CClassSlots::Write()
{
	if (slots.empty())
		return;
	std::deque<CClassDescription>& classes = dictionary.Classes.All();
	std::vector<TSlotsByNumber> slotsOfClasses(classes.size());
	const auto ownSlots = [&](const CClassDescription& owner) {
		TSlotsByNumber own;
		for (const auto& [slotOwner, slot] : slots) {
			const std::uint16_t number = dictionary.SemanticSlots.Slot(slot.Slot);
			if (slotOwner == &owner)
				own[number] = {addSlot(number, slot), slot.IsLexicalCore};
		}
		return own;
	};
	for (CClassDescription& owner : classes) { // parents come before their children
		TSlotsByNumber& all = slotsOfClasses[owner.Number];
		all = ownSlots(owner);
		if (owner.Parent != nullptr)
			all.insert(slotsOfClasses[owner.Parent->Number].begin(), slotsOfClasses[owner.Parent->Number].end());
		for (const auto& [number, slot] : all) {
			if (slot.IsLexicalCore)
				owner.LexicalCoreSlot = static_cast<int>(owner.SemanticSlots.size());
			owner.SemanticSlots.push_back(slot.Record);
		}
	}
}

} // namespace DictionaryWriter
