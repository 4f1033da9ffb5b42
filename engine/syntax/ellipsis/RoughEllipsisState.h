#pragma once

#include "base/OrderedMap.h"
#include "dictionary/grammar_values/GrammarValueSet.h"
#include "foundation/ProfileSettings.h"

class CEllipsisTemplate;
class CEllipsisTemplateItem;
class CGenericConstituent;
class CGenericConstituentsGraph;
class CGenericModel;
class CLexeme;

namespace RoughEllipsis {

using CItem = CEllipsisTemplateItem;
using CModelList = CArray<const CGenericModel*>;
template <class T>
using CByItem = COrderedMap<const CItem*, T>;

// What may be restored at a position.
struct CPositionValue {
	CGrammarValueSet Value; // null: nothing
	bool HasLeftPart = false;
	bool HasRightPart = false;
};
using CPositionValues = CArray<CPositionValue>; // by position; empty where nothing may be restored at all

// A restored word whose match is hardly better than that of an item which is too poor to restore one of its own.
struct CSimilarItemMatch {
	int Position;
	int ConstituentId;
};

struct CMatchRecord {
	CGenericConstituent* First;
	const CGenericConstituent* Second;
	const CItem* Item;
};

struct CSlotCompatibilityKey {
	const CGenericModel* Parent;
	const CGenericModel* Candidate;
	const CItem* Item;

	bool operator==(const CSlotCompatibilityKey&) const = default;
	struct CHash {
		std::size_t operator()(const CSlotCompatibilityKey& key) const
		{
			const std::hash<const void*> hash;
			return (hash(key.Parent) * 1031 + hash(key.Candidate)) * 1031 + hash(key.Item);
		}
	};
};

// What the steps of CRoughEllipsisProcessor share. Sets hold logical positions or ids of rough constituents.
struct CState {
	CGenericConstituentsGraph& Graph;
	const RoughEllipsisSettings& Settings;

	// Options.
	bool DisableConjunctedEllipsisProcessing = false;
	// A preparatory cycle comes first, so that a template may count on the words that later levels restore.
	bool EnableTwoPassAnalysis = false;
	CHashMap<TObjectId, CArray<TGrammeme>> ItemGrammarFilter = {}; // what the words of some items must have

	// The graph has neither links nor finished models yet.
	bool IsInitialPass = true;

	// --- What the items have found in this cycle: on the way forwards, and what the way back has left of it

	CByItem<CDynamicBitSet> ItemConstituents = {};
	CByItem<CDynamicBitSet> ItemFinalConstituents = {}; // an item is "matched" if it has an entry, even an empty one
	// Of words that other templates may come to restore.
	CByItem<CModelList> ItemModels = {};
	CByItem<CModelList> ItemFinalModels = {};
	// Where the core is left out.
	CByItem<CDynamicBitSet> ItemPositions = {};
	CByItem<CDynamicBitSet> ItemFinalPositions = {};
	CByItem<CSimilarItemMatch> SimilarItemMatches = {}; // several for an item
	CArray<CMatchRecord> MatchRecords = {};             // of the current template

	// --- What the templates of the other levels may restore

	CHashSet<const CLexeme*> PresentObjects = {};
	CPositionValues PositionGrammarValues = {}; // only in the initial pass
	CGrammarValueSet WorkGrammarValue = {};     // of them all; may be null
	CDynamicBitSet FillableSlots = {};          // only in the initial pass: by these or by words of the text

	// --- What stays from pass to pass

	CByItem<CGenericModel*> ItemEllipsisModels = {}; // several for an item
	// The models of groups that have restored nothing yet, and where they might.
	COrderedMap<const CGenericModel*, CDynamicBitSet> EllipsisModelBits = {};
	COrderedMap<int, const CGenericConstituent*> PositionEllipsisConstituents = {}; // several at a position
	CHashMap<CSlotCompatibilityKey, bool, CSlotCompatibilityKey::CHash> SlotCompatibilityCache = {};

	bool IsMatched(const CItem& item) const { return ItemFinalConstituents.contains(&item); }
	// Empty for an item that is not matched.
	const CDynamicBitSet& MatchesOf(const CItem& item) const
	{
		static const CDynamicBitSet none;
		const CDynamicBitSet* const matches = ItemFinalConstituents.Find(&item);
		return matches != nullptr ? *matches : none;
	}
};

} // namespace RoughEllipsis
