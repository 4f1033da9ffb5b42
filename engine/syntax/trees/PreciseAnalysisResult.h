#pragma once

#include "syntax/trees/SyntacticStructure.h"

class CSemanticStructure;
class CSentenceAnalysisStatistics;
struct CAnalysisTranslations;

// One finished reading of a sentence: how it is built, and what it means. The record and its structures belong to the
// heap of the sentence; copies of the record share them.
struct PreciseAnalysisResult : CManaged {
	// What it was chosen from: one tree with one set of links, whose words may still have several classes. Results
	// with the same one are the same alternative of a syntactic graph.
	CSyntacticStructure* SourceStructure = nullptr;
	// Here every word has its class, and every link its semantic slot.
	CSyntacticStructure* Structure = nullptr;
	// The same as a tree of meanings; its nodes name the constituents of that structure.
	CSemanticStructure* ConvertedStructure = nullptr;
	// What semantic analysis has made of that; none before.
	CSemanticStructure* SemanticStructure = nullptr;
	// What it has found for the translation; none if nothing.
	CAnalysisTranslations* Translations = nullptr;

	// It comes from emergency handling, has failed a check, or goes against the markup of the text.
	bool IsIncomplete = false;
	// It is a piece of a sentence that goes on beyond the analysed stretch.
	bool HasClippedWord = false;

	// What the page remembers of it, and owns; none when the page is not learning.
	CSentenceAnalysisStatistics* PageRecord = nullptr;

	CPreciseConstituent& GetRoot() const { return *Structure->Root; }
	CQuality GetFinalQuality() const { return Structure->GetFinalQuality(); }
	bool IsCorrectlyAnalysed() const { return !IsIncomplete && !HasClippedWord; }
	// What is asked of its tree when that is looked at again.
	TCheckMode GetCheckMode() const { return IsIncomplete ? TCheckMode::Tolerant : TCheckMode::Strict; }
};

using CPreciseAnalysisResults = CArray<PreciseAnalysisResult*>;
