#pragma once

#include "base/OrderedMap.h"
#include "sembra/SemanticSentence.h"

// Which words of a sentence stand for other ones. The links outside the tree tell, and each way to understand the
// sentence has its own: so this knows those that hold together.
class CProformSubstitution {
public:
	using ISemanticConstituent = SembraEngine::ISemanticConstituent;
	using ISemanticCore = SembraEngine::ISemanticCore;
	using ISemanticNonTreeLink = SembraEngine::ISemanticNonTreeLink;
	using CLinks = CArray<const ISemanticNonTreeLink*>;

	// None of the links holds yet.
	explicit CProformSubstitution(const SembraEngine::ISemanticSentence& sentence);

	// Those that may be asked for.
	const CLinks& GetLinks() const { return links; }
	// Only these hold now.
	void ResolveSubstitutions(const CLinks& chosen);

	struct CSubstitutionRecord {
		const ISemanticCore* Word; // where a word has moved to another place or is shared, all places have that one
		const ISemanticCore* Text; // a pronoun is spelled like its antecedent
	};
	// A word that stands for nothing else is both itself.
	CSubstitutionRecord FindSubstitution(const ISemanticCore& core) const;

	// A word that has moved hangs where it came from.
	bool HasMoved(const ISemanticCore& core) const { return movedWords.contains(core.GetGenericId()); }
	// The constituents that have moved away from this place, if they may mean the same.
	void AddMovedControllers(const ISemanticConstituent& proform, CArray<const ISemanticConstituent*>& found) const;

private:
	using TId = std::int32_t;
	struct CTie {
		TId Proform;
		TId Controller;
	};
	using CTies = CArray<CTie>;
	using CAntecedents = COrderedMap<TId, TId>;

	const SembraEngine::ISemanticSentence& sentence;
	CLinks links;
	CHashMap<TId, const ISemanticCore*> controllers;
	mutable CHashMap<TId, const ISemanticCore*> parentsOfProforms; // empty until somebody asks

	CHashMap<TId, CSubstitutionRecord> records;
	CHashSet<TId> movedWords;
	COrderedMap<const ISemanticConstituent*, const ISemanticNonTreeLink*> movements; // by the place that was left

	void registerMovement(const ISemanticNonTreeLink& link);
	CTies collectChains(const CLinks& chosen) const;
	bool normalizeChain(CTies& chains, std::size_t index, int depth) const;
	const ISemanticCore* resolveSubstitution(TId proform, const CAntecedents& antecedents, int depth);

	bool isBetterRepresentative(const ISemanticCore& core, const ISemanticCore& other) const;
	const ISemanticCore* findProformHost(TId proform) const;
};
