#pragma once

#include "semantics/alignment/LinearizedSemanticStructure.h"
#include "semantics/alignment/SemanticMatchingQualityCalculator.h"
#include "semantics/alignment/WordSpelling.h"

// What it costs to pair a word with a word of the translation. Some of that shows in the two words alone, the rest only
// beside the other pairs. So the scoring knows which pairs are made: first all that are possible, to find out what a
// pair costs at least, and then those of one candidate.
class CWordPairScoring {
public:
	using CFragment = LinearizedSemanticStructure::CFragment;
	using CWord = LinearizedSemanticStructure::CWord;
	using CWordPair = LinearizedSemanticStructure::CWordPair;
	using CWordPairRecord = LinearizedSemanticStructure::CWordPairRecord;

	CWordPairScoring(const CQualityParameters& parameters, const CFragment& source, const CFragment& target);

	const CQuality MissedWordPenalty;
	// Of words whose parents are not paired with each other.
	CQuality GetParentChangePenalty(const CWord& source, const CWord& target) const;
	CQuality GetParentChangePenalty() const { return parentChange; } // if neither word is derived

	// --- What a pair costs at least

	// By the two words alone. The pair may turn out to be impossible.
	void CalculatePairPenalty(CWordPair& pair);
	void RegisterClassPairs(const CWordPair& pair); // as a pair that is made
	// By their parents, once all pairs are registered. Parts of a term that may be missed make it cheaper.
	void CalculatePairParentPenalty(CWordPair& pair) const;
	// The words that would be such parts. For each side a set of identifiers.
	static void CollectCollocationMembers(const CWordPair& pair, CDynamicBitSet& sourceWords,
	                                      CDynamicBitSet& targetWords);

	// --- What the pairs of a candidate cost

	void SetCurrentMatching(std::span<const CWordPairRecord> candidate);
	void ScoreMatchedPair(CWordPairRecord& record) const;
	// These two answer what they have added to the records.
	CQuality CalculateParentChangePenalties(std::span<CWordPairRecord> candidate) const;
	CQuality CalculateOrderBreakPenalties(std::span<CWordPairRecord> candidate) const;

private:
	struct CSpellingTerms {
		CQuality Penalty;
		std::uint32_t Flags = 0;
	};
	struct CParentLinks {
		bool AreComparable = false;
		CQuality Penalty = UnsetQuality;
		std::uint32_t Flag = 0;
		CQuality Quality;
	};

	const CQualityParameters& parameters;
	const CQuality halfSlotChange;
	const CQuality otherSlot; // dearer than a change of the slot: the link is another one altogether
	const CQuality parentChange;
	const CSemanticMatchingQualityCalculator classes;
	CSpellingComparer spellings;

	const int targetCount;
	CArray<const CWordPair*> madePairs; // by source word, then by target word
	CArray<std::size_t> madePlaces;     // where there is one
	// In the current matching; none for a word that is missed.
	CArray<const CWord*> partnersOfSource;
	CArray<const CWord*> partnersOfTarget;

	void calculatePairVariants(CWordPair& pair);
	CSemanticMatchingQuality compareClasses(const CWordPair& pair, const CSemanticClass& source,
	                                        const CSemanticClass& target) const;
	CSpellingTerms compareSpelling(const CWord& source, const CWord& target);
	CQuality getPositionPenalty(const CWord& source, const CWord& target) const;
	bool isClassPairMade(const CWord& source, int sourceClass, const CWord& target, int targetClass) const;
	CParentLinks calculateParentLinkPenalty(const CWordPair& pair, int sourceClass, int targetClass) const;
	CParentLinks getPenaltyWithoutParentLinks(const CWordPair& pair) const;
	CQuality calculateCollocationItemsPenalty(const CWord& word, int classIndex,
	                                          const CArray<const CWord*>& partners) const;
	bool haveParentsPaired(const CWord& source, const CWord& target) const;
};
