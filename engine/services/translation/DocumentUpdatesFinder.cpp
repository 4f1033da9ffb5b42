#include "services/translation/DocumentUpdatesFinder.h"

#include "services/translation/ParallelBlocks.h"

using namespace Text;
using namespace TextAttributes;

CDocumentUpdatesFinder::CDocumentUpdatesFinder(const CPtr<IParallelDocument>& pair)
	: source(pair->GetDocument(DS_Source)), target(pair->GetDocument(DS_Target))
{
}

CArray<CUpdateFragment> CDocumentUpdatesFinder::FindUpdates(const CPtr<ITextRange>& updateRange)
{
	for (const CAttributeOccurrence& translation :
	     target->GetOccurrences(SentenceInText, *target->GetBegin(), *target->GetEnd()))
		translations.emplace(translation.Object.Get(), translation);
	findInTree(*source->GetRootBlock(), target->GetRootBlock());
	for (int i = 0; i < source->GetFurtherBlockTreeCount(); ++i)
		findInTree(*source->GetFurtherBlockTree(i),
		           i < target->GetFurtherBlockTreeCount() ? target->GetFurtherBlockTree(i) : nullptr);
	if (updateRange)
		keepFragmentsInRange(*updateRange);
	for (CUpdateFragment& fragment : fragments)
		fragment.Pages = BuildPagesOfRange(source, *fragment.Begin.Source, *fragment.End.Source);
	return std::move(fragments);
}

// A new note has no translation yet: its place is the end of the target.
void CDocumentUpdatesFinder::findInTree(const IBlock& tree, const CPtr<IBlock>& translation)
{
	const CPtr<ITextRange> range = tree.GetRange();
	const CPtr<ITextRange> translatedRange =
		translation ? translation->GetRange() : target->GetRange(*target->GetEnd(), *target->GetEnd());
	CParallelPosition last = {range->GetBegin(), translatedRange->GetBegin(), nullptr, nullptr};
	for (const CAttributeOccurrence& sentence :
	     source->GetOccurrences(SentenceInText, *range->GetBegin(), *range->GetEnd())) {
		const CAttributeOccurrence* const translated = findTranslation(sentence, last.Target->GetOffset());
		if (translated == nullptr) {
			const auto linkedIds = As<ISentenceInText>(sentence.Object).GetLinkedSentenceIds();
			changedIds.insert(linkedIds.begin(), linkedIds.end());
			continue;
		}
		const CPtr<ITextPosition> begin = source->GetPosition(sentence.Begin);
		const CPtr<ITextPosition> translatedBegin = target->GetPosition(translated->Begin);
		CParallelPosition unchanged = {begin, translatedBegin, begin->GetBlock(), translatedBegin->GetBlock()};
		ClassifyGap(last, unchanged);
		unchanged.Source = source->GetPosition(sentence.End);
		unchanged.Target = target->GetPosition(translated->End);
		last = std::move(unchanged);
	}
	ClassifyGap(last, {range->GetEnd(), translatedRange->GetEnd(), nullptr, nullptr});
}

// The user has chosen another translation for one of its words.
static bool hasMarkedWordLink(const ITextDocument& document, const ITextPosition& begin, const ITextPosition& end)
{
	return std::ranges::any_of(document.GetOccurrences(WordInParallelText, begin, end),
	                           [](const auto& word) { return As<IWordInParallelText>(word.Object).IsMarked(); });
}

// None for a sentence that must be translated again. Translations follow each other like their sentences.
const CAttributeOccurrence* CDocumentUpdatesFinder::findTranslation(const CAttributeOccurrence& sentence,
                                                                    int targetBegin)
{
	const auto& link = As<ISentenceInText>(sentence.Object);
	const auto found = translations.find(sentence.Object.Get());
	if (found == translations.end() || found->second.Begin < targetBegin || changedIds.contains(link.GetId()))
		return nullptr;
	const CPtr<ITextPosition> begin = source->GetPosition(sentence.Begin), end = source->GetPosition(sentence.End);
	const bool isUnchanged = link.HasText(DS_Source, *begin, *end) && !hasMarkedWordLink(*source, *begin, *end) &&
	                         AreParallelBlocks(begin->GetBlock(), target->GetPosition(found->second.Begin)->GetBlock());
	return isUnchanged ? &found->second : nullptr;
}

void CDocumentUpdatesFinder::ClassifyGap(const CParallelPosition& begin, const CParallelPosition& end)
{
	if (isChanged(begin, end))
		fragments.push_back({begin, end, {}});
}

// What the user has typed where the source has nothing stays. Objects are copied, not typed.
bool CDocumentUpdatesFinder::isChanged(const CParallelPosition& begin, const CParallelPosition& end) const
{
	const auto hasSentence = [](const ITextPosition& from, const ITextPosition& to) {
		return !from.GetDocument().GetOccurrences(SentenceInText, from, to).empty();
	};
	if (hasSentence(*begin.Source, *end.Source) || hasSentence(*begin.Target, *end.Target))
		return true;
	const auto isTyped = [](char16_t character) { return !IsUnicodeSpace(character) && character != EmbeddedObject; };
	const CUnicodeString text = source->GetPlainText(*begin.Source, *end.Source);
	const CUnicodeString translation = target->GetPlainText(*begin.Target, *end.Target);
	return text != translation &&
	       (!std::ranges::all_of(text, IsUnicodeSpace) || std::ranges::none_of(translation, isTyped));
}

void CDocumentUpdatesFinder::keepFragmentsInRange(const ITextRange& range)
{
	const ITextDocument* const document = &range.GetBegin()->GetDocument();
	Verify(document == source.Get() || document == target.Get(), "a range of another document");
	const auto side = document == source.Get() ? &CParallelPosition::Source : &CParallelPosition::Target;
	std::erase_if(fragments, [&](const CUpdateFragment& fragment) {
		return (fragment.End.*side)->Compare(*range.GetBegin()) < 0 ||
		       range.GetEnd()->Compare(*(fragment.Begin.*side)) < 0;
	});
}
