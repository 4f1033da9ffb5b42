#pragma once

#include "semantics/alignment/LinearizedSemanticStructure.h"

class CWordPairScoring;
struct CQualityParameters;

// Finds out which words of a text and its translation belong together: of all ways to pair them the one that costs
// least. A word has one partner or none. Ways are tried by what they cost at least, and some of the first are rated
// exactly (WordPairScoring.h).
class CLinearizedSemanticStructureMapper {
public:
	using CFragment = LinearizedSemanticStructure::CFragment;
	using CWordPairRecord = LinearizedSemanticStructure::CWordPairRecord;

	static constexpr int MaxCandidates = 100;

	explicit CLinearizedSemanticStructureMapper(const CQualityParameters& parameters) : parameters(parameters) {}

	// The first words of both sides may have their records already, from an earlier mapping.
	void Map(CPtr<CFragment> source, CPtr<CFragment> target, std::span<const CWordPairRecord> initialRecords = {});

	const CPtr<CFragment>& GetSource() const { return source; }
	const CPtr<CFragment>& GetTarget() const { return target; }

	// Each word is in one record.
	const CArray<CWordPairRecord>& GetResult() const { return result; }
	// What the result costs. UnsetQuality when a side has no words.
	CQuality GetBestTotal() const { return bestTotal; }
	// What parents and order have in it.
	CQuality GetParentChangeTotal() const { return parentChangeTotal; }
	CQuality GetOrderBreakTotal() const { return orderBreakTotal; }
	// How many candidates were rated before it; none without a search.
	int GetBestCandidate() const { return bestCandidate; }

private:
	const CQualityParameters& parameters;
	CPtr<CFragment> source;
	CPtr<CFragment> target;

	CArray<CWordPairRecord> result;
	CQuality bestTotal;
	CQuality parentChangeTotal;
	CQuality orderBreakTotal;
	int bestCandidate;

	void findBestMatching(CWordPairScoring& scoring, std::span<const CWordPairRecord> initialRecords,
	                      int settledSourceCount, int settledTargetCount);
	void missOtherWords(CQuality penalty, std::span<const CWordPairRecord> initialRecords, int settledSourceCount,
	                    int settledTargetCount);
	void checkEachWordOnce(std::span<const CWordPairRecord> records, int sourceCount, int targetCount) const;
};
