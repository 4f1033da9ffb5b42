#pragma once

#include "dictionary/rules/ControlPath.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/links/NonTreeLinkTreeIndex.h"

class CReferentialControlCondition;

// By their controllers.
using CMovementLinkMap = CPreciseConstituentMap<CPreciseNonTreeLink*>;
using CLinkPath = CShortArray<CBaseNonTreeLink*, 2>;
using CNodePath = CShortArray<const CPreciseConstituent*, 5>;

// A node at which the path from a proform may end.
struct CMeetingCandidate {
	const CPreciseConstituent* Node;
	CNodePath NodePath; // from the proform to it
	CStateSet States;
	CLinkPath LinkPath; // the movements on the way
};
using CMeetingCandidates = CArray<CMeetingCandidate>;

// A path from a controller that ends at such a node. A path that walks nothing has no states.
struct CPathConnection {
	CStateSet ControllerStates;
	CStateSet ProformStates;
	CLinkPath LinkPath; // of both
};
using CPathConnections = CArray<CPathConnection>;

// A path that is missing, or has no state to begin in, leaves its end where it is.
inline bool WalksAnywhere(const CControlPath* path) { return path != nullptr && !path->GetInitialStates().IsEmpty(); }
// Of a walk that has ended in these states.
inline CQuality RateReferentialPath(const CControlPath* path, const CStateSet& states)
{
	return WalksAnywhere(path) ? path->GetBestQualityOfStates(states) : CQuality();
}

// A rule joins a proform and a controller by two paths, which lead up the tree from both to one node. What has moved is
// also looked for at the places that it has moved from.
class CReferentialPathSearch {
public:
	// A way to a controller may be open; one that forbids it must be so whatever the values come to be.
	static constexpr auto ForLinks = CControlPath::TCondition::SomeValueFits;
	static constexpr auto ForRestrictions = CControlPath::TCondition::EveryValueFits;

	CReferentialPathSearch(const CNonTreeLinkTreeIndex& places, const CMovementLinkMap& movements,
	                       CControlPath::TCondition mode)
		: places(places), movements(movements), mode(mode)
	{
	}

	// The node itself and the places that it has moved from, nearest first.
	struct CMovedPlace {
		const CPreciseConstituent* Node;
		CLinkPath LinkPath;
	};
	using CMovementChain = CArray<CMovedPlace>;
	CMovementChain CollectMovementChain(const CPreciseConstituent& start) const;

	CMeetingCandidates FindControllerCandidates(const CPreciseConstituent& proform, const CControlPath* path) const;
	// By the path of a condition, and only the nodes that meet it.
	CMeetingCandidates FindControllerCandidates(const CPreciseConstituent& proform,
	                                            const CReferentialControlCondition& condition) const;

	enum class TWanted : bool { All, First };
	CPathConnections FindControllerConnections(const CPreciseConstituent& controller, const CControlPath* path,
	                                           const CMeetingCandidates& candidates, TWanted wanted) const;

private:
	struct CWalk;
	struct CMeetings;

	const CNonTreeLinkTreeIndex& places;
	const CMovementLinkMap& movements;
	const CControlPath::TCondition mode;

	std::optional<CWalk> stepUp(const CWalk& walk) const;
	void WalkProformPath(const CWalk& walk, CMeetingCandidates& found) const;
	void FindPathConnections(const CWalk& walk, CMeetings& meetings) const;
};

// ---- Paths in an earlier sentence

// The states in which a path from the node ends first; none if it never does.
CStateSet WalkExternalControllerPath(const CConstituent& controller, const CControlPath& path);
// Whether the path of a restriction leaves the node free: false when it leads to the root of its sentence.
bool CheckExternalControllerPath(const CConstituent& controller, const CControlPath* path);
