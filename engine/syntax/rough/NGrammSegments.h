#pragma once

#include "base/Containers.h"
#include "base/DynamicBitSet.h"

class CGenericConstituent;
class CGenericConstituentsGraph;
class CLogCoordSystem;
class CGenericLexicalStructure;

// Cuts the text of a rough graph into the segments between which n-grams see a token. A new one begins where a live
// constituent ends, and behind a punctuator that leads on to a word; blanks and words without a constituent disappear
// inside of segments. Where a sentence ends there are two, and the end of the sentence stands between them.
class CNGrammSegments {
public:
	explicit CNGrammSegments(const CGenericConstituentsGraph& graph);

	int Count() const { return count; }
	// The segments in which something ends, and begins, at a node of the lexical structure.
	int GetBefore(int node) const { return marksOf(node).Before; }
	int GetAfter(int node) const { return marksOf(node).After; }

	// Whether a word begins at the node, or separators lead from here to a word or to the end of the text.
	bool LeadsOn(int node) const { return marksOf(node).LeadsOn; }
	// Whether one sentence ends at the node while another one goes on.
	bool IsOptionalSentenceEnd(int node) const { return marksOf(node).IsSentenceEnd && marksOf(node).IsInsideSentence; }

	// Those that count here.
	static bool IsRated(const CGenericConstituent& constituent);

private:
	struct CPositionMarks {
		int Before = 0;
		int After = 0;
		bool IsCoreEnd = false;
		bool IsSentenceEnd = false;
		bool IsInsideSentence = false;
		bool IsReached = false; // from a word or the begin of the text, over separators
		bool LeadsOn = false;
	};

	const CGenericLexicalStructure& words;
	const CLogCoordSystem& coords;
	const int first;
	const int last;
	CArray<CPositionMarks> marks; // by node
	int count = 1;

	const CPositionMarks& marksOf(int node) const { return marks[node - first]; }
	CPositionMarks& marksOf(int node) { return marks[node - first]; }

	void markSentence(int begin, int end);
	void markEdgesOfText(int firstWordBegin, int lastWordEnd);
	void followSeparators(int position);
	bool isBehindPunctuator(int node) const;
	void numberSegments();
};
