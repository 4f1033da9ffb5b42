/*
 * Tests the source dictionary of a context against itself by analysing the name of each
 * collocation or idiom as if it were a text. CollectFailingCollocations walks the semantic classes
 * and asks FailsSelfCheck about each expression they own. That turns the name into a text and
 * looks either for the expression itself or for one of its translation equivalents.
 */
#include "services/collocations/CollocationSelfCheck.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/TranslationEquivalents.h"
#include "semantics/translations/AnalysisTranslations.h"
#include "services/analysis/AnalysisHeap.h"
#include "services/analysis/AnalysisProgressCallbackWrapper.h"
#include "services/collocations/TextAnalysis.h"
#include "syntax/collocations/PreciseCollocationMatcher.h"

namespace {

bool IsFoundInOwnText(CEngineContext& context, const CCollocation& collocation, std::u16string_view text)
{
	const std::unique_ptr<CTextAnalysis> analysis = AnalyzeTextLexically(text, context, TTextMarkup::None);
	AnalyzeTextSyntactically(*analysis, context);
	const CPreciseCollocationMatcher matcher = {.IncludeFlaggedCollocations = true, .StrictRootFreeChildren = true};
	// One matching element in one fragment is enough, however many other readings the text has.
	return std::ranges::any_of(analysis->Fragments, [&](const CCollocationFragment& fragment) {
		return std::ranges::any_of(fragment.Elements, [&](const CPreciseConstituent* element) {
			return matcher.MatchesCollocationThroughChild(*element, collocation);
		});
	});
}

bool IsTranslationConfirmed(CEngineContext& context, const CCollocation& collocation, std::u16string_view text)
{
	CArray<const CSemanticClass*> classes;
	CArray<const void*> equivalents;
	FindTranslationEquivalents(context.Source().Dictionary.Get(), &collocation, context.Target().Dictionary.Get(),
	                           classes, equivalents);
	// Without equivalents there is nothing to confirm, so the collocation passes and isn't listed.
	if (equivalents.empty())
		return true;
	const CAnalysisTranslations* const offered = AnalyzeTextForTranslation(text, context);
	// An equivalent counts only if it is the very same object, as addresses are compared. No
	// analysis, or nodes without a target item, mean that the check fails.
	return offered != nullptr && std::ranges::any_of(offered->TranslationsByNode, [&](const auto& entry) {
			   const CCollocationItem* const item = entry.second->GetTargetItem();
			   return item != nullptr && std::ranges::find(equivalents, &item->GetCollocation()) != equivalents.end();
		   });
}

bool FailsSelfCheck(CEngineContext& context, TSelfCheck check, const CCollocation& collocation)
{
	CAnalysisProgressCallbackWrapper nobody;
	// Each expression gets a heap scope of its own, so a walk through the whole dictionary doesn't
	// gather the analyses of all of them.
	const CAnalysisHeapScope heap(nobody);
	CUnicodeString text(GetDebugInfoOf(&collocation).Name());
	// A name such as take_part becomes the text "take part". The text is a copy, so the stored
	// name stays as it is.
	std::ranges::replace(text, u'_', u' ');
	return !(check == TSelfCheck::Translations ? IsTranslationConfirmed(context, collocation, text)
	                                           : IsFoundInOwnText(context, collocation, text));
}

} // namespace

void CollectFailingCollocations(CEngineContext& context, TSelfCheck check, CArray<std::int32_t>& tarvikIds)
{
	const CEngineContextScope contextScope(context);
	tarvikIds.clear();
	for (const CSemanticClass* const owner : context.Source().Dictionary->Classes()) {
		// The check of translations takes the collocations, not the idioms.
		for (const CCollocation* const collocation :
		     check == TSelfCheck::Idioms ? owner->GetIdioms() : owner->GetCollocations()) {
			if (FailsSelfCheck(context, check, *collocation))
				tarvikIds.push_back(GetDebugInfoOf(collocation).TarvikId());
		}
	}
}
