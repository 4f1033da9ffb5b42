#pragma once

#include "services/analysis/FragmentLexicalAnalysis.h"

struct CSentenceRange;

// A stretch of a lexical structure that is analysed at once: a sentence, or a part of one that is too long.
struct CSentencePiece {
	const CFragmentLexicalResults& Fragment;
	int SentenceBegin; // -1: the piece is a sentence of its own, and stays whole
	int Begin;
	int End;
	bool IsSecondPass;
	bool HasFilledHeap = false; // when it was tried as a whole
};

// What an engine does on its way through a fragment.
class ISentenceVisitor {
public:
	// Answers where the piece ended: before its end if it was too long. None if the host does not want to go on.
	virtual std::optional<int> VisitPiece(const CSentencePiece& piece) = 0;
	// How much of the fragment is done, 1 being all. Answers whether it goes on.
	virtual bool ReportDone(double part) = 0;

protected:
	~ISentenceVisitor() = default;
};

enum class TPassCount { One, Two };

// Leads through the sentences of a fragment one after the other, piece by piece where they are too long. The left
// context follows. Both passes answer whether the host wants more; the end of the fragment itself is for the caller to
// report.
bool WalkThroughSentences(const CFragmentLexicalResults& fragment, TPassCount passes, ISentenceVisitor& visitor);
// The second pass visits what may mean something else on this page, once all of it is known.
CArray<CSentenceRange> FindSecondPassRanges(const CFragmentLexicalResults& fragment);
bool WalkThroughRanges(const CFragmentLexicalResults& fragment, std::span<const CSentenceRange> ranges,
                       ISentenceVisitor& visitor);

// Where the first sentence begins, then where each one ends.
CArray<int> FindSentenceBorders(const SembraEngine::ILexicalGLD& graph);
