#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"
#include "syntax/word_order/OrderRankRecord.h"

#include <limits>

class CGenericModel;

// A surface slot that the forms of one level of a generic model open and that the sentence may fill, with all that
// attaching a child needs to know about it. A slot that turns out to be useless dies but keeps its place.
struct CGenericChildSlot : COrderRankRecord {
	static constexpr int NoLevel = -1;

	// How many words away from the core a filler may stand.
	struct CDistanceBounds {
		static constexpr std::int32_t NotCalculated = std::numeric_limits<std::int32_t>::max();

		std::int32_t WithCore = NotCalculated;
		std::int32_t Coreless = NotCalculated; // an elliptic filler
	};
	// The punctuators, as bits, that may stand before and behind a filler.
	struct CPunctuationMasks {
		std::uint32_t LeftEdge = 0;
		std::uint32_t RightEdge = 0;
	};
	struct CPunctuationMasksBySide {
		CPunctuationMasks Left; // of the core
		CPunctuationMasks Right;
	};

	const CSurfaceSlotInstance* SlotInstance;
	int Index; // among the child slots of the model

	int Level = NoLevel;            // index of the paradigm level
	CDynamicBitSet Forms;           // those of the level that open the slot
	CDynamicBitSet Classes;         // of the model, that can take such a form
	CDynamicBitSet CompatibleSlots; // the child slots that can be filled together with this one
	CQuality FormQuality;           // of the best such form; after narrowing, against the best of the level

	CDistanceBounds LeftDistanceBounds;
	CDistanceBounds RightDistanceBounds;
	CPunctuationMasksBySide PunctuationMasks;

	// Of lexical slots: the family's class slot entries that the slot expresses, by index, and the numbers of the
	// classes that they take, ascending.
	CShortArray<std::int32_t, 2> SemanticEntries;
	CShortArray<std::int32_t, 2> SemanticClasses;
	bool HasFlaggedSemanticSlot = true; // in one of them the lexical core of a filler decides
	bool InCollocation = false;         // an idiom of the model's classes names the slot

	// The model's value when the slot is filled on a side.
	CGrammarValueSet LeftSideValue;
	CGrammarValueSet RightSideValue;
	std::uint32_t ConjunctionMask = 0; // separators of conjuncts, as punctuator bits

	CGenericChildSlot(const CSurfaceSlotInstance& instance, int index) : SlotInstance(&instance), Index(index) {}

	bool IsLive() const { return Level != NoLevel && !Forms.IsEmpty(); }
	std::uint16_t GetSlotNumber() const { return SlotInstance->GetSlotNumber(); }
	const CSurfaceSlot& GetSlot() const { return SlotInstance->GetSlot(); }

	// Whether the meanings allow some of these classes of another model to fill the slot.
	bool AcceptsFillerClasses(const CGenericModel& filler, const CDynamicBitSet& fillerClasses) const;
};
