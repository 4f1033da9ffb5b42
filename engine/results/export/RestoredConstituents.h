#pragma once

#include "syntax/trees/SyntacticStructure.h"

// A restored constituent is one that analysis supplies: an empty subject, a shared dependent, a required filler. Hosts
// compare the words of different structures by their generic ids, and no rough constituent gives it one.

// Gives out such ids, behind those of a rough graph. The same place gets the same id in every structure.
class CRestoredIdTable {
public:
	struct CKey {
		std::int32_t ParentId;
		std::uint16_t SurfaceSlot;
		CArray<std::int32_t> TargetIds; // ascending
		int Attempt = 0;                // tells apart those of one structure that agree in all else

		auto operator<=>(const CKey&) const = default;
	};

	// Forgets everything, unless the graph is that of the last sentence.
	void BeginSentence(const CGenericConstituentsGraph& graph);
	std::int32_t GetId(const CKey& key);

private:
	const CGenericConstituentsGraph* genericGraph = nullptr;
	std::int32_t lastId = 0;
	CSortedMap<CKey, std::int32_t> restoredIdByKey;
};

// The restored constituents of one structure: their ids, and the words that they stand for.
class CRestoredConstituents {
public:
	// The root is that of all trees which will be asked about. Only in tolerant mode may two constituents be restored
	// for the same reason in the same place.
	CRestoredConstituents(std::span<CPreciseNonTreeLink* const> links, CPreciseConstituent& root, CRestoredIdTable& ids,
	                      TCheckMode mode);

	// Also for an overt one.
	std::int32_t GetGenericId(const CPreciseConstituent& constituent) const;
	// The constituent whose class a proform has, over any number of links; may be missing.
	const CPreciseConstituent* FindTarget(const CPreciseConstituent& proform) const;

private:
	static constexpr std::int32_t NoId = -1;

	struct RestoredTargetEntry {
		CShortArray<const CPreciseConstituent*, 1> Candidates;
		const CPreciseConstituent* Target = nullptr;
		std::int32_t Id = NoId;
	};
	// Where one hangs. Each copy of its parent is a place of its own.
	struct CPlace {
		const CPreciseConstituent* Parent;
		std::uint16_t SurfaceSlot;
		std::int32_t Id = NoId;
	};

	CRestoredIdTable& ids;
	const TCheckMode mode;
	CIdentityMap<RestoredTargetEntry> restoredTargets;
	CIdentityMap<CPlace> places;
	CHashMap<std::int32_t, TConstituentIdentity> identityByRestoredId;

	void CollectRestoredTargets(std::span<CPreciseNonTreeLink* const> links);
	const CPreciseConstituent* ResolveRestoredTarget(RestoredTargetEntry& entry, int depth);
	void collectPlaces(CPreciseConstituent& parent, CPreciseConstituentSet& visited);
	void AssignRestoredIds(CPreciseConstituent& root);
	std::int32_t AssignRestoredId(TConstituentIdentity identity, CPlace& place, int depth);
	std::int32_t GetConstituentGenericId(const CPreciseConstituent& constituent, int depth);
	std::int32_t claimId(CRestoredIdTable::CKey key, TConstituentIdentity identity);
};
