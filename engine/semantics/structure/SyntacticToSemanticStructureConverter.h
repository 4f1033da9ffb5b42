#pragma once

#include "base/Containers.h"
#include "foundation/FixedPoint.h"

class CConstituent;
class CQualityCalculator;
class CSemanticDictionary;
class CSemanticStructure;
class CSyntacticStructure;
struct CCollocationItemMatch;
struct CCollocationNodeMatch;

// Turns a syntactic reading of a sentence into its tree of meanings: collocations become units, moved words go back to
// the places that they belong to, proforms get the classes of their controllers, and words that play no role leave the
// tree. It lives on the stack for one reading and owns nothing.
class CSyntacticToSemanticStructureConverter {
public:
	// The reading comes from an emergency graph: what is wrong with idioms and common children is put up with.
	bool IsEmergency = false;
	// Afterwards: of all collocations that were found.
	CQuality CollocationQuality;

	// The structure is empty; calculator and dictionary are those of the sentence's language.
	CSyntacticToSemanticStructureConverter(const CQualityCalculator& calculator, CSemanticStructure& structure,
	                                       const CSemanticDictionary& dictionary)
		: calculator(calculator), structure(structure), dictionary(dictionary)
	{
	}

	// False when the reading makes no sense; the structure is of no use then.
	bool Convert(const CSyntacticStructure& source);
	// Its second half, for a structure that is a plain copy of a reading.
	bool ProcessStructure();

	// What it does with collocations that have been found: the structure learns them, and their quality is added.
	using CMatches = CArray<std::unique_ptr<CCollocationItemMatch>>;
	// The idiom becomes one unit. False, and nothing changes, if it leaves a word in an idiomatic slot unexplained.
	bool TakeIdiom(const CCollocationItemMatch& match);
	// Those whose nodes all belong to another match move to the second list.
	void SelectCollocationMatches(CMatches& matches, CMatches& discarded);

private:
	const CQualityCalculator& calculator;
	CSemanticStructure& structure;
	const CSemanticDictionary& dictionary;

	// ==== SyntacticToSemanticStructureConverterMovement.cpp

	// Puts moved words into the places of their proforms. False when the links of one contradict each other.
	bool DistributeMovementProforms();

	// ==== SyntacticToSemanticStructureConverterCollocations.cpp

	// False when a word whose meaning needs an idiom has none.
	bool MatchCollocationsInSubtree(CConstituent& node);
	bool MatchNodeCollocation(CConstituent& node);
	void MatchRemainingCollocations(CConstituent& root);
	void CollectCollocationMatches(CConstituent& node, CMatches& matches) const;
	void discardCoveredMatches(CMatches& matches, CMatches& discarded) const;
	CQuality rateMatches(const CMatches& matches) const;
	CQuality CalculateItemQuality(const CCollocationNodeMatch& match) const;
};
