#pragma once

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/SemanticSlot.h"
#include "syntax/coordination/ConjunctionLinkModel.h"
#include "syntax/precise/PreciseQualities.h"

#include <ranges>

class CPreciseConstituent;

// One way to fill a slot of a precise constituent: a node in the list of the slot's filler variants.
//
// Copies of a constituent may share such lists, or their tails. So a node that is dropped is only unlinked, and stays
// on the heap of the sentence.
struct CPreciseFillerLink : CManaged {
	CPreciseConstituent* Child;
	const CSemanticSlot* SemanticSlot; // none until it is chosen
	CPreciseFillerLink* Next;
	CLinkQuality LinkQuality;

	explicit CPreciseFillerLink(CPreciseConstituent& child, const CSemanticSlot* semanticSlot = nullptr,
	                            CPreciseFillerLink* next = nullptr)
		: Child(&child), SemanticSlot(semanticSlot), Next(next)
	{
	}

	// A new node with the same child and qualities, before another one.
	CPreciseFillerLink* Copy(CPreciseFillerLink* next = nullptr) const
	{
		auto* const copy = new CPreciseFillerLink(*this);
		copy->Next = next;
		return copy;
	}
	// A new last node with the same qualities, for a copy of the child.
	CPreciseFillerLink* CopyWithChild(CPreciseConstituent& child) const
	{
		CPreciseFillerLink* const copy = Copy();
		copy->Child = &child;
		return copy;
	}
	std::uint16_t GetSemanticSlotNumber() const // may be undefined
	{
		return SemanticSlot != nullptr ? SemanticSlot->GetNumber() : UndefinedSemanticSlot;
	}
	// Of the link and of the child's best tree together. The higher one comes first.
	inline CQuality GetRankingKey() const;
};

// The nodes of a list from one on, as a range.
class CPreciseFillerRange : public std::ranges::view_interface<CPreciseFillerRange> {
public:
	class CIterator {
	public:
		using value_type = CPreciseFillerLink;
		using difference_type = std::ptrdiff_t;

		CIterator() = default;
		explicit CIterator(CPreciseFillerLink* link) : link(link) {}

		CPreciseFillerLink& operator*() const { return *link; }
		CPreciseFillerLink* operator->() const { return link; }
		CIterator& operator++()
		{
			link = link->Next;
			return *this;
		}
		CIterator operator++(int) { return CIterator(std::exchange(link, link->Next)); }
		bool operator==(const CIterator&) const = default;

	private:
		CPreciseFillerLink* link = nullptr;
	};

	explicit CPreciseFillerRange(CPreciseFillerLink* first) : first(first) {}

	CIterator begin() const { return CIterator(first); }
	CIterator end() const { return {}; }

private:
	CPreciseFillerLink* first;
};
template <>
inline constexpr bool std::ranges::enable_borrowed_range<CPreciseFillerRange> = true;

// The ways in which two neighbours may be coordinated. Only the last may be the one without a rule. The models are
// shared between copies.
using CConjunctionLinkModels = CShortArray<CConjunctionLinkModel*, 2>;

// Where the next tree comes from in a slot. Each allows less than the one before.
enum class TPossibleStep : std::uint8_t {
	Any,                     // the child's own next tree, or the next filler
	Nonrecursive,            // the next filler
	ToDifferentSemanticSlot, // the first filler with another semantic slot
	None
};

// A filled slot of a precise constituent. All its fillers lie over the same positions.
struct CPreciseChildSlot {
	static constexpr int MaxFillerCount = 50; // after sorting

	const CSurfaceSlotInstance* SurfaceSlot = nullptr;
	CPreciseFillerLink* FillerVariants = nullptr; // never empty; the first, its head, is the chosen one
	CConjunctionLinkModels ConjunctionWithNext;   // empty: not coordinated with the next slot
	CQuality NextVariantLoss = UnsetQuality;      // what it costs to take the next alternative instead of the head
	std::int16_t ConjunctionGroup = 0;            // the index of the first slot of its coordination, else its own
	TPossibleStep PossibleStep = TPossibleStep::Any;
	bool IsHeadFinal = true; // else a tree through the head must still be verified by splitting

	CPreciseFillerLink& Head() const { return *FillerVariants; }
	CPreciseConstituent& Child() const { return *FillerVariants->Child; }
	CPreciseFillerRange Fillers() const { return CPreciseFillerRange(FillerVariants); }
	// The first filler whose semantic slot is not that of the head; may be missing.
	const CPreciseFillerLink* FindOtherSemanticSlot() const
	{
		const CPreciseFillerLink* link = Head().Next;
		while (link != nullptr && link->SemanticSlot == Head().SemanticSlot)
			link = link->Next;
		return link;
	}

	std::uint16_t GetSlotNumber() const { return SurfaceSlot->GetSlotNumber(); }
	const CSurfaceSlot& GetSlot() const { return SurfaceSlot->GetSlot(); }
	bool HasConjunctionWithNext() const { return !ConjunctionWithNext.empty(); }
	bool IsSurelyCoordinatedWithNext() const
	{
		return HasConjunctionWithNext() && ConjunctionWithNext.back()->Rule != nullptr;
	}
	// Every filler expresses a semantic slot.
	bool IsLexical() const { return GetSlot().GetType() == TSurfaceSlotType::Lexical; }
	// Plain: it asks nothing of its fillers, nor of the punctuation around them.
	bool IsEmergency() const { return SurfaceSlot->IsEmergencySlot(); }
};
