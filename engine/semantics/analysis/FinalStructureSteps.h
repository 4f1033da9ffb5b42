#pragma once

#include "syntax/collocations/PreciseCollocationMatcher.h"

class CCollocation;
class CSyntacticStructure;

// The steps that make a tree with chosen classes and semantic slots a final structure, in the order in which
// CSemanticPreciseConstituentsGraph takes them. They change the tree in place. A debug id is that of the rough
// constituent which the log follows, and may be NoConstituent.

inline bool IsFollowedByLog(const CPreciseConstituent& constituent, int debugId)
{
	return debugId != CGenericConstituent::NoConstituent && constituent.IsOvert() &&
	       constituent.GenericConstituent->Id == debugId;
}

// ==== FinalModels.cpp

// Gives each constituent a model that is narrowed to its class, its children and its place, checks the order and rates
// the tree anew. The tree is made from that of the structure. False when a strict check fails.
bool AssignFinalModels(CPreciseConstituent& tree, const CSyntacticStructure& source, TCheckMode mode, int debugId);
// A shared child stands only once in the text: its proforms take the position that it has in the order of words.
void PropagateCommonChildCategory(const CSyntacticStructure& structure);

// ==== DiathesisFilter.cpp

// Narrows each child to the values in which it may express its semantic slot, if it has any such.
void FilterDiathesisRecursively(CPreciseConstituent& tree, int debugId);
// The same for a single one, with what the forms of its parent ask. Null when it meets none of the restrictions.
CGrammarValueSet FilterByDiathesis(const CPreciseFillerLink& link, std::span<const CFillerCondition> restrictions);

// ==== CollocationValues.cpp

// Collects matches, and narrows their words to the forms that the collocations prescribe.
class CCollocationSink final : public CPreciseCollocationMatcher::IMatchSink {
public:
	void OnMatch(const CPreciseCollocationMatcher::CMatch& match) override;
	// Idioms first, then terms, then by quality: the first has its way where two disagree. False without a match.
	bool Apply() const;

private:
	struct CMatchedItem {
		const CCollocationItem* Item;
		CPreciseConstituent* Word;
	};
	struct CMatches {
		CArray<CMatchedItem> Items;
		CQuality Best; // of a whole match
	};
	COrderedMap<const CCollocation*, CMatches> matches;
};
bool ApplyCollocations(const CSyntacticStructure& structure);

// ==== CapitalizationGrammemes.cpp

// Decides for each word, and each phrase in brackets, whether it has a capital of its own.
void SetCapitalizationGrammemes(CPreciseConstituent& tree);
