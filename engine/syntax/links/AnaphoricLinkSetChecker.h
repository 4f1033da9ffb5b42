#pragma once

#include "syntax/links/NonTreeLinkSet.h"
#include "syntax/links/ReferentialPathSearch.h"

class CReferentialControlChecker;

// Decides whether the anaphoric links of a set keep to the restrictions of their rules. What a pronoun must not refer
// to, it must not share a controller with either: in "she sees her" the two are different people.
class CAnaphoricLinkSetChecker {
public:
	CAnaphoricLinkSetChecker(const CReferentialControlChecker& checker, const CNonTreeLinkSetResult& linkSet)
		: checker(checker), linkSet(linkSet)
	{
	}

	bool Check();

private:
	// The other proforms that stand for the same as that of one link.
	struct CLinkedProforms {
		const CPreciseConstituent& Origin;
		CArray<const CPreciseConstituent*> Found = {};
	};

	const CReferentialControlChecker& checker;
	const CNonTreeLinkSetResult& linkSet;
	std::optional<CMovementLinkMap> movementLinksByController;

	const CMovementLinkMap& GetMovementLinks();
	bool checkLink(const CBaseNonTreeLink& link);
	bool CheckRestriction(const CBaseNonTreeLink& link, const CReferentialControlCondition& restriction);
	CLinkedProforms findLinkedProforms(const CBaseNonTreeLink& link) const;
	void CollectLinkedProforms(const CPreciseConstituent& controller, CLinkedProforms& linked) const;
	void AddLinkedProform(const CBaseNonTreeLink& link, CLinkedProforms& linked) const;
};
