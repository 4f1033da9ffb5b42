#pragma once

#include "modules/translation_memory/TranslationMemory.h"
#include "services/translation/ClassifiedDocument.h"
#include "services/translation/PageSet.h"

class CPreferredClassLearner;

// A stretch of a translated document that must be translated again. It lies in one block tree.
struct CUpdateFragment {
	CParallelPosition Begin;
	CParallelPosition End;
	CPageSet Pages; // its source
	// In the source: from here on the sentences before it may decide what its words refer to.
	CPtr<Text::ITextPosition> ContextBegin = {};
};

// Whether the target is a translation that can follow its source. One that was made of debug markup can't: an update
// would take the markup for text.
bool CanBeUpdated(const Text::IParallelDocument& pair);

// Puts the translated pages into the target. If a sentence has failed, or there is no memory, an old translation stays,
// and the next update tries it again.
void WriteUpdate(Text::IParallelDocument& pair, const CUpdateFragment& fragment);

// Finds out what has to be translated again in a document that was edited after its translation. What a user has
// written into a translation can't be made again: it stays where it is, as long as its source does.
class CDocumentUpdatesFinder {
public:
	// For the languages of the current engine context. There may be no memory.
	CDocumentUpdatesFinder(const CPtr<Text::IParallelDocument>& pair, const CPtr<TMEngine::ITMBase>& memory);

	// In a range of either side, or everywhere; in the order of the source. Afterwards the memory has what the user has
	// written there, and the source document prefers the classes that it shows.
	CArray<CUpdateFragment> FindUpdates(const CPtr<Text::ITextRange>& updateRange);
	// Only puts what the user has written into the memory.
	void StoreEditsToTranslationMemory() const;

private:
	struct CSearchedRange {
		Text::TDocumentSide Side = Text::DS_Source;
		int Begin = 0;
		int End = INT_MAX;
	};

	const CPtr<Text::IParallelDocument> pair;
	const CPtr<TMEngine::ITMBase> memory;
	const CClassifiedDocument document;
	const int fragmentCount;

	CSearchedRange range;
	CArray<bool> isSelected;         // which fragments of the document are translated again
	CHashSet<int> linkedIds;         // of sentences that go with them
	CArray<std::int32_t> newClasses; // which the user has shown to be meant

	void select(int fragment);
	void KeepFragmentsInRange(const Text::ITextRange& updateRange);
	bool isInRange(const CParallelFragment& fragment) const;

	void learnFromUser();
	void learnFromTranslation(CPreferredClassLearner& learner, const CParallelFragment& translation) const;
	void AddPairsToTranslationMemory(std::span<const CParallelFragment> edits) const;

	void selectCutSentences();
	void selectNeighbour(int fragment, int step);
	bool isInsideSentence(int place) const;

	void selectLinkedSentences();
	void CollectLinkedSentenceIds(const CParallelFragment& fragment);
	bool MustRetranslateSentence(const CParallelFragment& sentence) const;
	bool hasWordOfNewClass(const CParallelFragment& sentence) const;

	int MergeAdjacentFragments(int first) const;
	void AddUpdateFragment(int first, int last, CArray<CUpdateFragment>& updates) const;
};
