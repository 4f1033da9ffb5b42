#pragma once

#include "dictionary/expressions/BracketedConstruction.h"
#include "foundation/PositionGraph.h"
#include "syntax/rough/GenericLexicalStructure.h"

// Syntactic analysis does not count characters. Its positions are the gaps between words, numbered in the order of the
// text: n words have n + 1 of them. A gap may be wide: whatever separates the words lies in it. Sets of punctuators
// have a bit for each.

// A bracketed stretch between two gaps, read as one construction.
struct CBracketPunctuators : CManaged {
	// Logical positions.
	int Begin;
	int End;
	// The segment in the lexical structure.
	int BeginNode;
	int InternalBeginNode;
	int InternalEndNode;
	int EndNode;
	const CBracketedConstruction* Construction;
	bool IsIgnorable; // the words in it are analysed as if the brackets were not there
};

struct CLogCoordPosition {
	explicit CLogCoordPosition(int node) : Begin(node), End(node) {}

	// Nodes of the lexical structure.
	int Begin;
	int End;

	std::uint32_t Punctuators = 0;
	std::uint32_t RarePunctuators = 0;     // only from rare readings of the text
	std::uint32_t RepeatedPunctuators = 0; // more than one of a kind
	// Punctuators that come together in one reading. Closing a set over them is one pass in this order.
	CShortArray<std::uint32_t, 2> Combinations;
	std::uint32_t IgnorablePunctuators = 0;
	std::uint32_t InWordPunctuators = 0; // accents
	std::uint32_t BoundPunctuators = 0;  // that belong to a word or a bracket
	// With all that they imply: where a constituent begins or ends here, it may have these on its side.
	std::uint32_t SidePunctuators = 0;
	// Of ignorable brackets that begin or end here.
	std::uint32_t BracketAbsorbedPunctuators = 0;
	std::uint32_t BracketPunctuators = 0;
	// That may have been left out, and how likely.
	std::uint32_t SentenceBreakPunctuators = 0;
	CQuality BreakQuality = FailureQuality;

	std::uint32_t PunctuatorsWithoutBoundary = 0;
	CShortArray<std::uint32_t, 2> Groups; // the same, closed over the combinations

	// What bracketed stretches say about capitals: of the next word, or of all words around.
	CTextCapitalizations BracketCapitalizations;

	int Ordinal = 0;              // how many borders between words there are up to here
	bool IsCompositeJoin = false; // inside a word that is written as one
	bool IsExplicitBoundary = false;

	std::uint32_t CloseOverCombinations(std::uint32_t punctuators) const
	{
		for (const std::uint32_t combination : Combinations) {
			if ((combination & punctuators) != 0)
				punctuators |= combination;
		}
		return punctuators;
	}
	// Whether nothing stands here but these, what comes together with them, and what needs no explanation.
	bool IsAccountedFor(std::uint32_t punctuators) const
	{
		const std::uint32_t explained = (punctuators | IgnorablePunctuators | BoundPunctuators) & Punctuators;
		return (Punctuators & ~CloseOverCombinations(explained)) == 0;
	}
};

// The logical positions of a stretch of a lexical structure, and what stands between its words.
class CLogCoordSystem : public CManaged {
public:
	CLogCoordSystem(const CGenericLexicalStructure& structure, const CSemanticDictionary& dictionary, int firstNode,
	                int lastNode);

	int GetFirstNode() const { return firstNode; }
	int GetLastNode() const { return lastNode; }

	int GetPositionCount() const { return static_cast<int>(positions.size()); }
	const CLogCoordPosition& GetPosition(int position) const { return positions[position]; }
	int GetBegin(int position) const { return checkedPosition(position).Begin; }
	int GetEnd(int position) const { return checkedPosition(position).End; }
	// -1 for a node that lies in no gap.
	int FindPosition(int node) const
	{
		return node >= firstNode && node <= lastNode ? nodePositions[node - firstNode] : -1;
	}
	// Brackets by the logical positions where they begin and end.
	const CGLD<CBracketPunctuators>& GetBrackets() const { return brackets; }

	// All positions together: punctuators, and what may belong to a constituent on either side.
	std::uint32_t GetAllPunctuators() const { return allPunctuators; }
	std::uint32_t GetAllLeftPunctuators() const { return allLeftPunctuators; }
	std::uint32_t GetAllRightPunctuators() const { return allRightPunctuators; }
	std::uint32_t GetAllSentenceBreakPunctuators() const { return allSentenceBreakPunctuators; }

	// What stands at a position depends on who asks: brackets may bring punctuators along. Those that begin at the
	// position count if they reach at least to the right bound, those that end there if they reach to the left one.
	enum class TBrackets { None, Ignorable, NotIgnorable, All };
	std::uint32_t GetPunctuatorMask(int position, int leftBound, int rightBound, TBrackets brackets) const;
	// What may belong to a constituent that begins, or ends, at the position.
	std::uint32_t GetOpeningPunctuators(int position, int rightBound, TBrackets brackets) const;
	std::uint32_t GetClosingPunctuators(int position, int leftBound, TBrackets brackets) const;

	// What ignorable brackets are written with at the position. The first one adds all that is ignorable there.
	std::uint32_t GetBracketPunctuatorKinds(int position, int leftBound, int rightBound) const;
	std::uint32_t GetOpeningBracketPunctuators(int position, int rightBound) const;
	std::uint32_t GetClosingBracketPunctuators(int position, int leftBound) const;

	void GetIgnorableBracketArcs(int position, CArray<const CBracketPunctuators*>& arcs) const;

	// Of the separators that lie in the node's gap before or behind the node.
	std::uint32_t GetSeparatorPunctuatorsBefore(const CGenericLexicalStructure& structure, int node) const;
	std::uint32_t GetSeparatorPunctuatorsAfter(const CGenericLexicalStructure& structure, int node) const;

private:
	friend class CLogCoordSystemBuilder;

	const int firstNode;
	const int lastNode;
	CArray<CLogCoordPosition> positions;
	CArray<std::int32_t> nodePositions;
	CGLD<CBracketPunctuators> brackets{0};
	std::uint32_t allPunctuators = 0;
	std::uint32_t allLeftPunctuators = 0;
	std::uint32_t allRightPunctuators = 0;
	std::uint32_t allSentenceBreakPunctuators = 0;

	std::uint32_t getAbsorbedByOpening(int position, int rightBound, TBrackets which) const;
	std::uint32_t getAbsorbedByClosing(int position, int leftBound, TBrackets which) const;
	std::uint32_t getLeftBrackets(int position, int rightBound) const;
	std::uint32_t getRightBrackets(int position, int leftBound) const;
	std::uint32_t getWrittenTogether(int position, std::uint32_t punctuators) const
	{
		return positions[position].CloseOverCombinations(punctuators & positions[position].Punctuators);
	}
	const CLogCoordPosition& checkedPosition(int position) const
	{
		Verify(position >= 0 && position < GetPositionCount(), "there is no such logical position");
		return positions[position];
	}
};
