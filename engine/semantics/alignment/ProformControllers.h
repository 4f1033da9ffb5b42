#pragma once

#include "syntax/precise/PreciseConstituent.h"

class CPreciseNonTreeLink;
class CSyntacticStructure;

// Which constituents of a structure share a word with others, or stand for them. Its links tell. It may be asked about
// copies too, since these keep their identities.
class CProformControllers {
public:
	// Of one that stands in no place of the text.
	struct CRestoredRecord {
		CPreciseConstituent* Parent;
		std::uint16_t SurfaceSlot;
		CArray<const CPreciseConstituent*> Targets = {}; // what it stands for, each once
	};

	explicit CProformControllers(const CSyntacticStructure& structure);

	// Where a word has moved to another place or is shared, all places have that one.
	const CPreciseConstituent& GetWordOwner(const CPreciseConstituent& constituent) const;
	// A moved word belongs where it came from, and not where it stands.
	bool HasMoved(const CPreciseConstituent& constituent) const
	{
		return movedWords.contains(constituent.OriginalConstituent);
	}
	const CRestoredRecord& GetRestoredRecord(const CPreciseConstituent& constituent) const;
	int GetRestoredCount() const { return restored.size(); }

	// The constituent that is written for this one: its only target, or itself.
	const CPreciseConstituent& GetSpeller(const CPreciseConstituent& constituent) const;

private:
	using CLinks = std::span<CPreciseNonTreeLink* const>;
	struct CAntecedent {
		const CPreciseConstituent* Proform;
		const CPreciseConstituent* Controller;
	};

	CIdentityMap<CRestoredRecord> restored;
	CIdentityMap<const CPreciseConstituent*> wordOwners;
	CHashSet<TConstituentIdentity> movedWords;
	CIdentityMap<CAntecedent> antecedents;
	CIdentityMap<const CPreciseConstituent*> finalTargets; // of what has antecedents

	void CollectRestoredConstituents(CPreciseConstituent& parent);
	void ResolveControllers(CLinks links);
	void collectWordOwners(CLinks links);
	void collectAntecedents(CLinks links);
	const CPreciseConstituent* resolveAntecedents(TConstituentIdentity proform, int depth);
	void addTargets(const CPreciseConstituent& proform, const CPreciseConstituent& controller);
	bool isBetterOwner(const CPreciseConstituent& constituent, const CPreciseConstituent& other) const;
	const CPreciseConstituent& findOvertAncestor(const CPreciseConstituent& constituent) const;
};
