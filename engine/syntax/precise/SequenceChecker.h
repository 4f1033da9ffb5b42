#pragma once

#include "syntax/precise/PreciseModel.h"

class CConstituentFragment;
class CGenericConstituent;

// What a precise model says about a sequence of children by their slots alone, before the children themselves are
// looked at. Many sequences fill the same slots, so the answers are remembered.
class CSequenceChecker : public CManaged {
public:
	// In the order of the text.
	using CFragments = std::span<const CConstituentFragment* const>;

	// The model of the forms that open these slots and need no others but those that are filled from elsewhere. It
	// belongs to the heap of the sentence. None if there is no such form.
	const CPreciseModel* SelectParentModel(const CGenericConstituent& parent, const CPreciseModel& model,
	                                       CFragments children);
	// What their order costs beyond what the children's qualities allow for: 0 or less. Failed if no rule allows it.
	CQuality CalculateOrderQuality(const CGenericConstituent& parent, const CPreciseModel& model, CFragments children);

private:
	struct CSlotsKey {
		const CPreciseModel* Model;
		CDynamicBitSet Filled;
		CDynamicBitSet Free;

		bool operator==(const CSlotsKey&) const = default;
	};
	struct COrderKey {
		const CGenericConstituent* Parent;
		const CPreciseModel* Model;
		CShortArray<std::uint16_t, 8> Slots; // with the core

		bool operator==(const COrderKey& other) const
		{
			return Parent == other.Parent && Model == other.Model && std::ranges::equal(Slots, other.Slots);
		}
	};
	struct CKeyHash {
		std::size_t operator()(const CSlotsKey& key) const;
		std::size_t operator()(const COrderKey& key) const;
	};

	CHashMap<CSlotsKey, const CPreciseModel*, CKeyHash> parentModels;
	CHashMap<COrderKey, CQuality, CKeyHash> orderQualityCache;
};

// Whether the children can express semantic slots that go together.
bool CheckSlotCombination(const CPreciseModel& model, CSequenceChecker::CFragments children);
