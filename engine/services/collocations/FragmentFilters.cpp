/*
 * Narrows the fragments of analysed texts in place, by dropping elements and the fragments that
 * are left without any. KeepSlotElements has to run first, because the other filters read the only
 * slot of an element and verify that there is just one. FilterByRelatedClasses does that itself
 * and then compares a text with its translations in both directions.
 */
#include "services/collocations/FragmentFilters.h"

#include "dictionary/words/SemanticClass.h"
#include "modules/letters/Letters.h"

namespace {

using CFragmentClasses = CArray<const CSemanticClass*>;

// The test may change the element it is given, as two of the callers do. That works because
// std::erase_if asks once for each element.
template <class TTest>
void keepElements(CCollocationFragments& fragments, TTest isKept)
{
	for (CCollocationFragment& fragment : fragments)
		std::erase_if(fragment.Elements, [&](CPreciseConstituent* element) { return !isKept(*element); });
	std::erase_if(fragments, [](const CCollocationFragment& fragment) { return fragment.Elements.empty(); });
}

const CPreciseChildSlot& getOnlySlot(const CPreciseConstituent& element)
{
	Verify(element.ChildCount() == 1, "an element has no readings");
	return element.Children.front();
}

// Whether what one of them means in any language lies below what the other one means: the last ancestors tell that.
// A class may have none.
bool haveRelatedMeanings(const CSemanticClass& one, const CSemanticClass& other)
{
	const std::span<const std::int32_t> above = one.GetStoredAncestors(), otherAbove = other.GetStoredAncestors();
	// The binary searches need ancestors in ascending order. 2, 5, 9 and 2, 5 are related, since 5
	// is in the first list. 2, 5, 9 and 2, 7 are not: the common 2 isn't enough, as neither last
	// ancestor is in the other list.
	return !above.empty() && !otherAbove.empty() &&
	       (std::ranges::binary_search(above, otherAbove.back()) ||
	        std::ranges::binary_search(otherAbove, above.back()));
}

// Adds to what the list already holds, so that the classes of several translations can be gathered
// in one.
void CollectFragmentClasses(const CCollocationFragments& fragments, CFragmentClasses& classes)
{
	for (const CCollocationFragment& fragment : fragments) {
		for (const CPreciseConstituent* const element : fragment.Elements) {
			for (const CPreciseFillerLink& reading : getOnlySlot(*element).Fillers()) {
				const CSemanticClass* const lexicalClass = &reading.Child->GetFirstLexicalClass();
				AddOnce(classes, lexicalClass);
			}
		}
	}
}

void FilterElementsByClasses(CCollocationFragments& fragments, const CFragmentClasses& classes)
{
	const auto isRelated = [&](const CPreciseFillerLink& reading) {
		return std::ranges::any_of(classes, [&](const CSemanticClass* other) {
			return haveRelatedMeanings(reading.Child->GetFirstLexicalClass(), *other);
		});
	};
	// An element stays as long as one of its readings is related. With an empty list of classes
	// nothing is related, and every element goes.
	keepElements(fragments, [&](CPreciseConstituent& element) {
		return element.FilterSlotFillers(0, isRelated) != TFilterResult::NonePassed;
	});
}

} // namespace

void KeepSlotElements(CCollocationFragments& fragments)
{
	keepElements(fragments, [](CPreciseConstituent& element) {
		// Elements may share their lists of readings, which are filtered for each of them.
		if (element.ChildCount() == 1)
			element.DuplicateFillerVariants(element, 0);
		return element.ChildCount() == 1;
	});
}

void FilterByNominative(CCollocationFragments& fragments, const CEngineContext& context)
{
	const CSemanticDictionary& dictionary = context.Source().Dictionary.Get();
	if (Languages::GetPrimaryLanguage(context.Source().Language) != Languages::PL_Russian)
		return;
	const TGrammarCategory caseCategory = dictionary.FindCategoryByName(u"Case");
	const TGrammeme nominative = dictionary.FindGrammemeByName(u"Nominative");
	// Words without case, such as adverbs, stay. So does a form that may be nominative or
	// accusative, while a purely genitive one goes. One child decides for the whole element.
	keepElements(fragments, [&](const CPreciseConstituent& element) {
		const CGrammarValueSet& value = getOnlySlot(element).Child().GrammarValue;
		return !value.GetCategoryTable().HasCategory(caseCategory) || value.AllowsGrammeme(nominative);
	});
}

// The text keeps what any of its translations may mean: they may be those of different senses.
void FilterByRelatedClasses(CTextAnalysis& text, CArray<std::unique_ptr<CTextAnalysis>>& translations)
{
	KeepSlotElements(text.Fragments);
	// Without this return, the empty list of classes would remove the whole text at the end.
	if (translations.empty())
		return;
	CFragmentClasses ofText, ofTranslations;
	CollectFragmentClasses(text.Fragments, ofText);
	for (const std::unique_ptr<CTextAnalysis>& translation : translations) {
		KeepSlotElements(translation->Fragments);
		FilterElementsByClasses(translation->Fragments, ofText);
		CollectFragmentClasses(translation->Fragments, ofTranslations);
	}
	std::erase_if(translations, [](const auto& translation) { return translation->Fragments.empty(); });
	// Only the classes that survived in the translations count. If every translation was dropped,
	// the text loses all its fragments too.
	FilterElementsByClasses(text.Fragments, ofTranslations);
}
