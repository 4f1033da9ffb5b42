#pragma once

#include "base/Containers.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"

class CCollocationItem;
class CGenericConstituentsGraph;
class CGenericModel;

// An item of a collocation and the classes of a model that may stand for it.
struct CGenericCollocationEntry {
	const CCollocationItem* Item;
	CDynamicBitSet Classes;
};

// The lexical classes of a generic model and what follows from them alone. The models derived from a model share its
// family. Sets of classes, here and in the models, are sets of indexes into Classes.
class CGenericModelFamily : public CManaged {
public:
	// A semantic slot as the dictionary describes it for some of the classes.
	struct CClassSlotEntry {
		const CSemanticSlot* Slot;
		CDynamicBitSet Classes;
	};
	static constexpr std::int16_t NoEntry = -1;

	CGenericConstituentsGraph* Graph;
	CArray<const CSemanticClass*> Classes;

	// Of the active classes, all ascending: their numbers with those of their ancestors, and their semantemes.
	CArray<std::int32_t> ClassIds;
	CArray<TSemanteme> ClassSemantemes;

	CArray<CClassSlotEntry> ClassSlotEntries; // by the number of the semantic slot
	CArray<std::int16_t> SemanticSlotIndex;   // for each such number its first entry
	CArray<std::int32_t> SlotEntryValues;     // the classes that the transit slots among them take, ascending

	CDynamicBitSet ClassesMarkedByLexeme;  // for which none of the model's lexemes is representative
	CDynamicBitSet ClassesWithLexemeEntry; // that the dictionary pairs with one of the lexemes
	CDynamicBitSet PronounClasses;
	CDynamicBitSet ControlledClasses;
	CDynamicBitSet RefControllableClasses;
	CDynamicBitSet HyperonymClasses; // pronouns and unknown words, which may mean anything in their scope
	CDynamicBitSet ClassesWithIdioms;
	CDynamicBitSet ClassesWithRestrictedIdioms; // an idiom whose root must fill certain slots

	bool HasClassFlag80 = true;   // some active class is a normal one
	bool HasClassFlag100 = false; // some active class is grammatical and not normal
	bool FirstArcKind6 = false;   // the core is a phrase in brackets, a sentence for example

	CArray<CGenericCollocationEntry> CollocationRoots;
	// By the model that lent its paradigm; those of one such model differ in their keys.
	CHashMap<const CGenericModel*, CShortArray<CGenericModel*, 2>> DerivedModels;

	CGenericModelFamily(CGenericConstituentsGraph& graph, const CSemanticDictionary& dictionary,
	                    std::span<const CSemanticClass* const> classes);
	CGenericModelFamily& operator=(const CGenericModelFamily&) = delete;
	// A new family without derived models.
	CGenericModelFamily* CopyToGraph(CGenericConstituentsGraph& graph) const;

	int ClassCount() const { return static_cast<int>(Classes.size()); }
	// The entries of one semantic slot; may be empty.
	std::span<const CClassSlotEntry> GetClassSlotEntries(std::uint16_t semanticSlot) const;
	// Adds the semantic slots that some classes have.
	void MergeClassSlotEntries(const CObjectList<CSemanticSlot>& slots, const CDynamicBitSet& classes);

private:
	CGenericModelFamily(const CGenericModelFamily&) = default;
};
