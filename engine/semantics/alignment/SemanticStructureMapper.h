#pragma once

#include "semantics/alignment/SemanticMatchingQualityCalculator.h"

class CConstituent;
class CXmlLog;

// Finds out which nodes of two trees of one language correspond: those of a sentence that is being synthesized, and
// those of a pattern for it. A node has one partner or none, and the sum of the differences is as low as can be found.
class CSemanticStructureMapper {
public:
	static constexpr int MaxCandidates = 100;

	// A node without its partner is missed.
	struct CMappedConstituent {
		const CConstituent* Source = nullptr;
		const CConstituent* Target = nullptr;
		CQuality Penalty;
	};
	using CMappedConstituents = CArray<CMappedConstituent>;

	explicit CSemanticStructureMapper(const CQualityParameters& parameters)
		: parameters(parameters), classes(parameters)
	{
	}

	// Does nothing without one of the roots. The result is only replaced by a better one.
	void Map(const CConstituent* sourceRoot, const CConstituent* targetRoot);
	void Clear();

	// Every node of both trees is in it once.
	const CMappedConstituents& GetResult() const { return result; }
	CQuality GetTotalPenalty() const { return totalPenalty; }
	// None for a node of another tree.
	const CMappedConstituent* FindBySource(const CConstituent& node) const { return find(sourceLookup, node); }
	const CMappedConstituent* FindByTarget(const CConstituent& node) const { return find(targetLookup, node); }

	void WriteResultToXml(CXmlLog& log) const;

private:
	using CLookup = CHashMap<const CConstituent*, int>;
	struct CMappedTree;

	const CQualityParameters& parameters;
	const CSemanticMatchingQualityCalculator classes;
	CMappedConstituents result;
	CQuality totalPenalty = UnsetQuality;
	CLookup sourceLookup;
	CLookup targetLookup;

	const CMappedConstituent* find(const CLookup& lookup, const CConstituent& node) const
	{
		const auto found = lookup.find(&node);
		return found != lookup.end() ? &result[found->second] : nullptr;
	}
	CMappedConstituent makePair(const CConstituent* source, const CConstituent* target) const
	{
		return {source, target, calculatePenalty(source, target)};
	}
	CQuality calculatePenalty(const CConstituent* source, const CConstituent* target) const;
	CQuality compareMeanings(const CConstituent& source, const CConstituent& target) const;
	CQuality compareSlots(const CConstituent& source, const CConstituent& target) const;
	void mapTrees(const CMappedTree& source, const CMappedTree& target);
	static CArray<int> getPartners(const CMappedTree& source, const CMappedTree& target,
	                               std::span<const CMappedConstituent> matching);
	CQuality calculateParentChangePenalty(const CMappedTree& source, const CMappedTree& target,
	                                      std::span<const int> partners) const;
	CQuality calculateLinearOrderPenalty(std::span<const int> partners) const;
};
