#pragma once

#include "syntax/rough/GenericLexicalArc.h"

class CGenericConstituentsGraph;

// The phrases in brackets that rough analysis considers in a stretch of text: the ways to see sentences in it, and the
// quotations, parentheses and the like inside of those. Where there are too many, only the likely ones.
class CSentenceCandidates {
public:
	using CArcs = CArray<const CGenericLexicalArc*>;
	static constexpr int MaxCount = 100; // of each kind

	// Both by their begins.
	CArcs Sentences;
	CArcs InnerBrackets;

	// The graph must have its positions. With a start position, sentences count that begin from there on and reach into
	// the stretch, however far they go; without one they must lie in it.
	CSentenceCandidates(const CGenericConstituentsGraph& graph, std::optional<int> startPosition);

	// Whether the arc lies between the brackets of some sentence.
	bool Enclose(const CGenericLexicalArc& arc) const;
	// Copies of the sentences that reach beyond the graph's stretch, cut to it. The graph learns that they do.
	CArcs ClipSentences(CGenericConstituentsGraph& graph) const;
};
