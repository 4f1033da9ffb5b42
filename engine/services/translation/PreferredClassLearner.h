#pragma once

#include "sembra/TextDocument.h"
#include "services/translation/TargetStructureUpdate.h"

class CPreciseConstituent;

// Finds out in which sense a user wants the words of a document: from translations that he has rewritten, and from the
// classes that he has set. What it learns becomes a preference of the source document. It works for the languages of
// the current engine context.
class CPreferredClassLearner {
public:
	explicit CPreferredClassLearner(const CPtr<Text::IParallelDocument>& pair);

	// The user has rewritten the translation of a stretch, whose source is unchanged.
	void LearnClassesFromEditedPair(const CParallelPosition& begin, const CParallelPosition& end);
	// The same from the tree of a source sentence that was analysed beside its new translation. Positions count from
	// the begin of the document.
	void CollectChangedWordClasses(CPreciseConstituent& root);
	// Classes that the user has set for words of a stretch of the source.
	void LearnExactClasses(const Text::ITextPosition& begin, const Text::ITextPosition& end);

	// Adds what was learned to the preferred classes of the source document. Answers those that are new there, numbers
	// of the source dictionary in ascending order, and begins anew.
	CArray<std::int32_t> UpdatePreferredClasses();

private:
	const CPtr<Text::ITextDocument> source;
	CSortedSet<std::int32_t> classes;
};
