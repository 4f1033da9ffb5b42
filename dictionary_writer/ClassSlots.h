#pragma once

#include "dictionary/words/SemanticSlot.h"
#include "dictionary_writer/DictionaryFile.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;

// Meanings that may stand in a place: some classes with all that is below them, as far as they have the semantemes.
struct CFillingDescription {
	std::vector<const CClassDescription*> Classes;
	std::vector<std::uint16_t> Semantemes = {}; // ascending
};

// A slot that a class opens: "reading" has an Agent, a human being, and an Object, a text. Everything below the class
// has it too, unless it has its own one of this name.
struct CClassSlotDescription {
	using TStatus = CSemanticSlot::TStatus;

	std::u16string Slot;
	std::vector<CFillingDescription> Fillings;
	std::vector<CFillingDescription> ListedFillings = {}; // those that fit best
	TStatus Status = TStatus::Neutral;
	bool IsTransit = false;     // the filler's own children count as children of the class
	bool IsLexicalCore = false; // the class is only the shell of what stands here: "a glass of milk"
};

class CClassSlots {
public:
	explicit CClassSlots(CDictionary& dictionary) : dictionary(dictionary) {}

	void Add(const CClassDescription& owner, CClassSlotDescription slot)
	{
		slots.emplace_back(&owner, std::move(slot));
	}

	// Of any class, for a child that plays no other part.
	std::optional<CClassSlotDescription> Default;

	// Gives the classes their slots.
	void Write();

private:
	CDictionary& dictionary;
	struct CSlot {
		CLabel Record;
		bool IsLexicalCore;
	};
	using TSlotsByNumber = std::map<std::uint16_t, CSlot>;
	std::vector<std::pair<const CClassDescription*, CClassSlotDescription>> slots;

	CLabel addSlot(std::uint16_t number, const CClassSlotDescription& slot);
	CLabel addFillings(const std::vector<CFillingDescription>& fillings);
};

} // namespace DictionaryWriter
