#pragma once

#include "syntax/precise/PreciseConstituent.h"

// What the evaluations of all fillers of one slot have in common. It lives for one pass over them.
class CSlotFillingContext {
public:
	// Direct: nothing is remembered, and the function words that conjuncts share are not looked for.
	enum class TStatistics : bool { Cached, Direct };

	const CPreciseConstituent& Parent;
	const TStatistics Statistics;
	CArray<const CSemanticSlot*> SemanticSlots; // that the slot may express

	CSlotFillingContext(const CPreciseConstituent& parent, TStatistics statistics)
		: Parent(parent), Statistics(statistics)
	{
	}

	// How well the function words below a child go with the slot that it fills.
	CQuality CalculateChildFillingQuality(int slot, const CPreciseConstituent& child);

private:
	// A function word in a slot of some reading that fills a slot of the parent. It points into the fillers, which
	// don't change during the pass.
	struct CFunctionWord {
		std::uint16_t ParentSlot;
		const CGenericModel* OwnerModel;
		const CDynamicBitSet* OwnerClasses;
		TSentencePosition OwnerPosition;
		std::uint16_t WordSlot;
		const CPreciseConstituent* Word;

		bool operator==(const CFunctionWord& other) const
		{
			return Word == other.Word && OwnerModel == other.OwnerModel && ParentSlot == other.ParentSlot &&
			       WordSlot == other.WordSlot && OwnerPosition == other.OwnerPosition &&
			       *OwnerClasses == *other.OwnerClasses;
		}
		struct CHash {
			std::size_t operator()(const CFunctionWord& key) const
			{
				return 33 * reinterpret_cast<std::size_t>(key.Word) + reinterpret_cast<std::size_t>(key.OwnerModel) +
				       key.WordSlot;
			}
		};
	};
	CHashMap<CFunctionWord, CQuality, CFunctionWord::CHash> known;

	// Of the best filler of a slot of function words, as if it were the owner's.
	CQuality rateBestWord(int slot, const CPreciseConstituent& owner, TSentencePosition position,
	                      const CPreciseChildSlot& words);
	CQuality GetSlotStatisticsQuality(const CFunctionWord& word);
	// Adds the slots in which the conjunct may borrow a word.
	CQuality rateSharedWords(int slot, const CPreciseConstituent& conjunct, CDynamicBitSet& filledSlots);
	// Raises the quality to that of the words which a neighbour on one side lends. True when all its fillers have one.
	bool CalculateNeighbourFillingQuality(CQuality& best, int slot, const CPreciseConstituent& conjunct,
	                                      CSurfaceSlot::TSide side, int neighbour, std::uint16_t wordSlot);
};
