#pragma once

#include "foundation/PositionGraph.h"
#include "syntax/ellipsis/EllipsisItems.h"
#include "syntax/precise/PreciseConstituent.h"

class CEllipsisTemplate;

// A word that may stand for an ellipted item under a parent.
struct CEllipsisItemCandidate {
	const CEllipsisTemplateItem* Item;
	CPreciseConstituent* Constituent;
	const CSurfaceSlotInstance* Slot;
	CPreciseConstituent* Parent;
};
using CEllipsisItemCandidates = CArray<CEllipsisItemCandidate>;
using CEllipsisCandidateQuality = CRequiredFillingEntry;

// Finds the constituents that take part in some match of one ellipsis template.
//
// The items run over the constituents as a regular expression does over a lattice. A forward pass finds the pairs of
// constituent and item that can be reached from the left; a backward pass confirms those that also lead to the end.
// The caller may then reject pairs for reasons of its own, and have the rest confirmed again.
class CEllipsisTemplateMatcher {
public:
	using CItem = CEllipsisTemplateItem;

	// A constituent in one of its places.
	struct CPreciseConstituentArc : CManaged {
		CPreciseConstituent* Constituent;
		CPreciseConstituent* Parent;                // none for a root, …
		const CSurfaceSlotInstance* Slot = nullptr; // … nor this
		int Begin;
		int End;
		bool HasNextConjunct = false;
		bool HasPreviousConjunct = false;
		bool HasNextConjunctInSameSlot = false;
		bool HasPreviousConjunctInSameSlot = false;

		CPreciseConstituentArc(CPreciseConstituent& constituent, CPreciseConstituent* parent, int slot);
		explicit CPreciseConstituentArc(const CEllipsisItemCandidate& candidate);
	};
	class CConstituentsGLD : public CGLD<CPreciseConstituentArc> {
	public:
		CConstituentsGLD() : CGLD(0) {}
		// The constituent must be overt; the graph grows to hold it.
		void Add(CPreciseConstituent& constituent, CPreciseConstituent* parent, int slot);
	};
	// Only in a tree has each constituent a single place.
	using CArcMap = CPreciseConstituentMap<CPreciseConstituentArc>;

	struct CMatch {
		CPreciseConstituent* Constituent;
		const CItem* Item;

		bool operator==(const CMatch&) const = default;
	};
	using CItemsByConstituent = COrderedMap<CPreciseConstituent*, const CItem*>;
	using CConstituentsByItem = COrderedMap<const CItem*, CPreciseConstituent*>;

	// Whether the words for ellipted items are made by the matcher, or hang in the tree already.
	enum class TElliptedWords : bool { Restored, InTree };

	// The graph must live longer.
	CEllipsisTemplateMatcher(const CConstituentsGLD& graph, TElliptedWords words) : graph(graph), words(words) {}

	bool MatchTemplate(const CEllipsisTemplate& ellipsis);

	// These add the confirmed pairs, and then the candidates.
	void ExportMatchesByConstituent(CItemsByConstituent& items) const;
	void ExportMatchesByItem(CConstituentsByItem& constituents) const;
	// In the order of their items in the dictionary.
	CEllipsisItemCandidates GetCandidates() const;
	static CEllipsisCandidateQuality GetCandidateQuality(const CEllipsisItemCandidate& candidate);

	void RejectMatch(CMatch match);
	// Whether the template still matches without the rejected pairs.
	bool Revalidate();

	// Whether two pairs of different items in one row, given in either order, can belong to the same match.
	bool AreCompatibleNeighbours(CMatch left, CMatch right, const CArcMap& arcs);

private:
	enum class TState : std::uint8_t { Rejected, MatchedForward, Confirmed };
	struct CMatchHash {
		std::size_t operator()(const CMatch& match) const
		{
			return reinterpret_cast<std::size_t>(match.Constituent) * 31 + reinterpret_cast<std::size_t>(match.Item);
		}
	};
	using CItemMatchState = COrderedMap<CMatch, TState, CMatchHash>;
	using CPositions = CDynamicBitSet;

	const CConstituentsGLD& graph;
	const TElliptedWords words;
	CItemMatchState states;
	COrderedMap<CMatch, CEllipsisItemCandidate, CMatchHash> candidates; // by parent and item

	template <class TVisit>
	void forEachMatch(TVisit visit) const;
	template <class TTest>
	int removeCandidates(TTest isRemoved);

	bool MatchForward(const CEllipsisTemplate& ellipsis);
	bool MatchBackward(const CEllipsisTemplate& ellipsis);
	// Replace the positions where the item may begin by those where it then ends, or the other way round. Without a
	// parent any constituent will do. False when none is left.
	bool StepForward(const CItem& item, const CPreciseConstituent* parent, CPositions& positions);
	bool StepBackward(const CItem& item, const CPreciseConstituent* parent, CPositions& positions);
	bool passesForward(const CItem& item, const CPreciseConstituentArc& arc);
	bool passesBackward(const CItem& item, const CPreciseConstituentArc& arc);
	bool MatchGroupForward(CPreciseConstituent& constituent, const CItem& item);
	bool MatchGroupBackward(CPreciseConstituent& constituent, const CItem& item);

	static bool CheckArc(const CItem& item, const CPreciseConstituentArc& arc);
	static bool CheckConstituent(const CItem& item, const CPreciseConstituent& constituent);

	void CollectEllipsisCandidates(CPreciseConstituent& parent, const CItem& item);
	void restoreCandidates(CPreciseConstituent& parent, const CItem& item);
	void offerCandidate(const CEllipsisItemCandidate& candidate);
	bool HasEllipsisCandidate(CPreciseConstituent& parent, const CItem& item) const;
};

// Templates, each once, in the order of their adding.
class CEllipsisTemplateList {
public:
	void AddTemplateOf(const CEllipsisTemplateItem& item);
	// Those by which a word that has no rough constituent may be restored.
	void AddRestoringTemplates(const CGenericConstituentsGraph& graph);

	auto begin() const { return templates.begin(); }
	auto end() const { return templates.end(); }

private:
	CShortArray<const CEllipsisTemplate*, 8> templates;
};
