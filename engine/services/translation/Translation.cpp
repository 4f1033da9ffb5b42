/*
 * Adds the topics that the host has picked to a translation request, and strips engine attributes
 * from a range of its source text.
 */
#include "services/translation/Translation.h"

#include "base/ObjectRegistry.h"
#include "services/translation/ParallelBlocks.h"

static const CClassRegistration<CTranslationImp> translationRegistration(u"Translation");

void CTranslationImp::SetSelectedTopics(std::span<const CPtr<ITopic>> topics)
{
	// Ids pile up over several calls; earlier ones stay and duplicates are kept.
	const CArray<std::uint16_t> added = GetTopicIds(topics);
	SelectedTopicIds.insert(SelectedTopicIds.end(), added.begin(), added.end());
}

void CTranslationImp::RemoveEngineAttributes(const Text::ITextRange& range)
{
	if (range.IsEmpty())
		return;
	Verify(Document && &range.GetBegin()->GetDocument() == Document->GetDocument(Text::DS_Source).Get(),
	       "the range lies in another document than the source");
	RemoveEngineAttributesInRange(range);
}
