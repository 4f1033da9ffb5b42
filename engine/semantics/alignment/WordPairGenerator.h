#pragma once

#include "foundation/MatchingGenerator.h"
#include "semantics/alignment/WordPairScoring.h"

struct CWordPairPenalty {
	CQuality operator()(const LinearizedSemanticStructure::CWordPairPtr& pair) const
	{
		return pair ? pair->Penalty : CQuality();
	}
};

// Gives out matchings of the words of two fragments, by what they cost at least. Pairs that can never be worth it are
// ruled out beforehand. The first words of both sides may have their pairs already; they only count as parents and
// children of the others.
class CWordPairGenerator
	: public Zentha::CMatchingGenerator<LinearizedSemanticStructure::CWordPairPtr, CWordPairPenalty> {
public:
	using CFragment = LinearizedSemanticStructure::CFragment;
	using CWord = LinearizedSemanticStructure::CWord;
	using CWordPair = LinearizedSemanticStructure::CWordPair;

	// The settled pairs of the first source words; none for a word that is missed.
	using CSettledPairs = CArray<const CWordPair*>;

	// The scoring serves the candidates afterwards.
	CWordPairGenerator(CWordPairScoring& scoring, const CFragment& source, const CFragment& target,
	                   const CSettledPairs& settledPairs, int settledTargetCount);

private:
	const CWordPairScoring& scoring;
	const CFragment& source;
	const CFragment& target;
	const CSettledPairs& settledPairs;
	const int firstSource; // the words from here on are matched
	const int firstTarget;
	CArray<int> possibleOfSource; // how many pairs a word may still form
	CArray<int> possibleOfTarget;

	// Words go by their identifiers.
	auto& pairOf(int sourceWord, int targetWord) { return Pair(sourceWord - firstSource, targetWord - firstTarget); }
	CQuality missedPenalty(const CWord& sourceWord, const CWord& targetWord)
	{
		return MissedLeft(sourceWord.Id - firstSource)->Penalty + MissedRight(targetWord.Id - firstTarget)->Penalty;
	}
	template <class TFunction>
	void forEachPossiblePair(TFunction function);
	void forbid(int sourceWord, int targetWord);

	void makePairs(CWordPairScoring& scoring);
	bool penalizeParentChanges();
	void collectParentImages(const CWord& sourceWord, CDynamicBitSet& images);
	bool forbidDearPairs();
	CQuality estimateChildLoss(const CWord& sourceWord, const CWord& targetWord);
	CQuality estimatePairGain(const CWordPair& pair);
	template <class TGetMissed>
	CQuality sumChildGains(const CWord& word, TGetMissed missed) const;
};
