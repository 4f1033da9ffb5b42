#pragma once

#include "dictionary_writer/DictionaryFile.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;

// A part that something can play in what a word says: "Agent", "Locative".
struct CSemanticSlotDescription {
	std::u16string Name;
	bool AllowsMultipleFilling = false;
	bool IsRestrictedByLexicalCore = false;
	bool IsIgnoredInAlignment = false; // of a text with its translation

	// What never plays it.
	std::vector<const CClassDescription*> ExcludedClasses = {};
	std::vector<std::uint16_t> ExcludedSemantemes = {}; // ascending
};

struct CSemanticSlotClassDescription {
	std::u16string Name;
	std::vector<CSemanticSlotDescription> Slots;
	bool AllowsSeveralSlots = false; // to be filled side by side
	std::vector<std::u16string> ExcludedClasses = {};
};

class CSemanticSlots {
public:
	void Add(CSemanticSlotDescription slot) { slots.push_back({std::move(slot), NoClass}); }
	void AddClass(CSemanticSlotClassDescription slotClass);

	std::uint16_t Slot(std::u16string_view name) const;
	std::uint16_t SlotClass(std::u16string_view name) const;
	std::vector<std::uint16_t> Slots(const std::vector<std::u16string>& names) const; // ascending

	// Which meanings may fill a slot, or are allowed by a diathesis.
	static CLabel AddFilling(CDictionaryFile& file, const std::vector<const CClassDescription*>& classes,
	                         const std::vector<std::uint16_t>& semantemes);

	void Write(CDictionary& dictionary);

private:
	static constexpr std::uint32_t NoClass = 0x3FFF;
	struct CSlot {
		CSemanticSlotDescription Description;
		std::uint32_t Class;
	};
	struct CClass {
		CSemanticSlotClassDescription Description; // its slots are among the others
		std::uint16_t FirstSlot;
		std::uint16_t SlotCount;
	};
	std::vector<CSlot> slots;
	std::vector<CClass> classes;

	void writeClasses(CDictionary& dictionary) const;
};

} // namespace DictionaryWriter
