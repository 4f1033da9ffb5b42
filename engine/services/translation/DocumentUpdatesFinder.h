#pragma once

#include "services/translation/PageSet.h"
#include "services/translation/TargetStructureUpdate.h"

// A stretch of a translated document that must be translated again. It lies in one block tree.
struct CUpdateFragment {
	CParallelPosition Begin;
	CParallelPosition End;
	CPageSet Pages; // its source
};

// Finds out what was changed in a document after its translation: everything between the sentences that still are what
// they were. A translation that the user has rewritten stays while its source does.
class CDocumentUpdatesFinder {
public:
	explicit CDocumentUpdatesFinder(const CPtr<Text::IParallelDocument>& pair);

	// In a range of either side, or everywhere. In the order of the source.
	CArray<CUpdateFragment> FindUpdates(const CPtr<Text::ITextRange>& updateRange);

private:
	const CPtr<Text::ITextDocument> source;
	const CPtr<Text::ITextDocument> target;
	CHashMap<const IObject*, Text::CAttributeOccurrence> translations; // by the attribute of their sentences
	CHashSet<int> changedIds;                                          // sentences that refer to a changed one
	CArray<CUpdateFragment> fragments;

	void findInTree(const Text::IBlock& tree, const CPtr<Text::IBlock>& translation);
	const Text::CAttributeOccurrence* findTranslation(const Text::CAttributeOccurrence& sentence, int targetBegin);
	void ClassifyGap(const CParallelPosition& begin, const CParallelPosition& end);
	bool isChanged(const CParallelPosition& begin, const CParallelPosition& end) const;
	void keepFragmentsInRange(const Text::ITextRange& range);
};
