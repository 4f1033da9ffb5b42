#pragma once

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary_writer/DictionaryFile.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;

// The punctuators on both sides of a filler, by their numbers; none is the plain border between words.
struct CSlotPunctuatorsDescription {
	using TStatus = CSlotPunctuators::TStatus;

	std::int32_t Left = UndefinedPunctuator;
	std::int32_t Right = UndefinedPunctuator;
	TStatus LeftStatus = TStatus::Required;
	TStatus RightStatus = TStatus::Required;
	std::u16string ParentCondition = {};
	std::u16string ChildCondition = {};
	std::int32_t Quality = 0;
	bool ShouldUseInSynthesis = true;
};

// Which fillers of a surface slot express one of its semantic slots: "in the garden" is a Place, "from it" an Origin.
struct CRealizationDescription {
	std::u16string SemanticSlot;
	std::u16string FillerCondition = {};
	CLabel FillerMeanings = {}; // a filling of semantic slots
};

// A position that words open for their dependents: "Subject", "Attribute". Whatever else it refers to goes by name.
struct CSurfaceSlotDescription {
	std::u16string Name;
	// By default a grammar slot if it has no meaning and is for certain words, else a lexical one.
	std::optional<TSurfaceSlotType> Type = {};
	std::u16string Class = {};    // of slots
	std::u16string Category = {}; // by default that of the level that holds the slot

	std::vector<std::u16string> SemanticSlots = {};         // expressed in every form that has the slot
	std::vector<CRealizationDescription> Realizations = {}; // the same, for some fillers only
	std::u16string FillerCondition = {};                    // in every form
	CLabel AgreementRule = {};
	const CClassDescription* FillerClass = nullptr; // of a grammar slot; by default what its forms require
	std::vector<std::u16string> MovementAgreementCategories = {};
	std::vector<std::u16string> MovementSources = {}; // surface slots

	bool AllowsMultipleFilling = false;
	bool CanStayEmpty = false;        // in the text; for an optional slot see CSyntParadigms::AddOptional
	bool HasFillerOfAnyClass = false; // if it is restored
	bool CanBeLeft = true;
	bool CanBeRight = true;
	bool KeepsToLeftEdge = false;
	bool KeepsToRightEdge = false;
	bool IsInner = false;
	bool IsReduplication = false;

	bool CanBeCommonInConjunction = true;
	bool IsNeverCommonInConjunction = false;
	bool CanCoordinateOwnFillers = true;
	std::vector<std::u16string> ConjunctableSlots = {};

	// In the order in which they are tried; by default there are no punctuators around the filler.
	std::vector<CSlotPunctuatorsDescription> LeftPunctuators = {};
	std::vector<CSlotPunctuatorsDescription> RightPunctuators = {};
	bool LooksPastBrackets = false;
	bool AllowsIgnorablePunctuators = false;
	bool ContinuesChain = false;
	bool KeepsSourcePunctuation = false; // in a translation

	CLabel ControlRule = {};
	CLabel ControlForEllipsisRule = {};
	CLabel CheckDescendantRule = {};
	CLabel RequiredFillingRule = {};
	std::int32_t Invariant = -1;
};

struct CSurfaceSlotClassDescription {
	std::u16string Name;
	bool AllowsSeveralSlots = false; // to be filled side by side
	bool IsInternal = false;
	std::u16string Category = {};
};

// A slot with the conditions that a syntactic form has for its filler.
struct CSlotInstanceDescription {
	std::u16string Slot;
	std::u16string Condition = {};
	const CClassDescription* RequiredClass = nullptr; // a lexical one
};

class CSurfaceSlots {
public:
	void AddClass(CSurfaceSlotClassDescription slotClass) { classes.push_back(std::move(slotClass)); }
	void Add(CSurfaceSlotDescription slot);
	std::uint16_t Slot(std::u16string_view name) const;
	std::vector<std::uint16_t> Slots(const std::vector<std::u16string>& names) const; // in their order
	std::uint16_t SlotClass(std::u16string_view name) const;
	const CSurfaceSlotDescription& Description(std::uint16_t slot) const { return slots[slot]; }
	const std::vector<CSurfaceSlotDescription>& All() const { return slots; }
	// Slots of an internal class don't, nor emergency slots, which ask nothing of their fillers.
	bool TakesPartInOrder(const CSlotInstanceDescription& instance) const;

	// In a form of a level of this category. Equal instances are one object.
	CLabel AddInstance(CDictionary& dictionary, const CSlotInstanceDescription& instance,
	                   TGrammarCategory level = UndefinedGrammarCategory);
	// Some form expresses the semantic slot by this one.
	void AddDiathesis(std::uint16_t slot, std::uint16_t semanticSlot);

	// Those that do so in every form.
	std::vector<std::uint16_t> SlotsThatExpress(std::u16string_view semanticSlot) const;

	// The same with their restrictions, as a semantic slot lists them.
	CLabel AddRealizations(CDictionary& dictionary, std::u16string_view semanticSlot) const;

	void Write(CDictionary& dictionary);

private:
	std::vector<CSurfaceSlotClassDescription> classes;
	std::vector<CSurfaceSlotDescription> slots;
	// What forms say of a slot.
	struct CUse {
		TGrammarCategory Level = UndefinedGrammarCategory;
		std::vector<std::uint16_t> Diatheses;
		std::set<std::u16string> Conditions;
		std::vector<const CClassDescription*> RequiredClasses;
	};
	std::vector<CUse> uses; // by slot
	std::map<std::tuple<std::uint16_t, std::u16string, const CClassDescription*>, CLabel> instances;

	const CClassDescription* fillerClassOf(std::uint16_t number) const;
	TSurfaceSlotType typeOf(std::uint16_t number) const;
	std::u16string fillerConditionOf(std::uint16_t number) const;
	CRecord recordOf(CDictionary& dictionary, std::uint16_t number) const;
	static CLabel addPunctuators(CDictionary& dictionary, std::vector<CSlotPunctuatorsDescription> punctuators,
	                             bool isSideUsed);
	void writeClasses(CDictionary& dictionary) const;
};

} // namespace DictionaryWriter
