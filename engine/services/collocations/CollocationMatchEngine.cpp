/*
 * Analyses a phrase together with its translations, describes dictionary templates and runs the
 * self-checks of a dictionary for a host. Initialize builds one context for each direction of the
 * language pair, and the calls that need the contexts verify that they exist. Analyze sends the
 * phrase through the forward context and the translations through the backward one: lexical
 * analysis, syntactic analysis, filters, alignment of variables and last the result. Each public
 * call first makes the default memory manager current, as the builders of results expect.
 */
#include "sembra/CollocationMatchEngine.h"

#include "base/ObjectRegistry.h"
#include "context/PageContext.h"
#include "dictionary/expressions/CollocationItemTemplate.h"
#include "dictionary/words/Lexeme.h"
#include "services/analysis/AnalysisHeap.h"
#include "services/collocations/CollocationAnalysisResult.h"
#include "services/collocations/CollocationItemTemplateMatch.h"
#include "services/collocations/CollocationSelfCheck.h"
#include "services/collocations/FragmentFilters.h"
#include "services/collocations/VariableAlignment.h"

using namespace SembraEngine;

namespace {

void setUpContext(CEngineContext& context, std::uint16_t source, std::uint16_t target, std::u16string_view settingsFile)
{
	const CEngineContextScope scope(context);
	context.SetLanguages(source, target);
	context.Profile.SetRequestedMode(AM_Normal);
	// The two page flags are set after this, so that they end up off whatever the settings say.
	context.LoadSettings(settingsFile);
	// A phrase has no page around it.
	context.PageContext().AreTopicsOn = false;
	context.PageContext().IsSecondPassOn = false;
}

// Each text is analysed in the context of its language.
struct CContextPair {
	CContextPair(std::uint16_t language, std::uint16_t translationLanguage, std::u16string_view settingsFile)
	{
		setUpContext(ForwardContext, language, translationLanguage, settingsFile);
		// The languages change places: for the pair 1 and 2, the forward context goes from 1 to 2
		// and this one from 2 to 1.
		setUpContext(BackwardContext, translationLanguage, language, settingsFile);
	}

	// Analyze and DescribeTemplate unpack the pair by position. Both fields have the same type, so
	// another order would swap the directions and still compile.
	CEngineContext ForwardContext;
	CEngineContext BackwardContext;
};

class CCollocationMatchEngine final : public ICollocationMatchEngine {
public:
	void Initialize(std::uint16_t language, std::uint16_t translationLanguage,
	                std::u16string_view settingsFile) override
	{
		const CMemoryManagerSwitcher defaultManager;
		// The new pair is complete before it replaces the old one. If building it throws, the
		// engine keeps the contexts it had.
		contexts = std::make_unique<CContextPair>(language, translationLanguage, settingsFile);
	}

	CPtr<ICollocationAnalysisResult> Analyze(std::u16string_view text, std::span<const CUnicodeString> translations,
	                                         const CCollocationMatchOptions& options) override;
	CPtr<ICollocationTemplateItemMatch> DescribeTemplate(std::uint16_t language, std::int32_t tarvikId) override;

	void FindCollocationsUnmatchedByName(CArray<std::int32_t>& tarvikIds) override
	{
		runSelfCheck(TSelfCheck::Collocations, tarvikIds);
	}
	void FindIdiomsUnmatchedByName(CArray<std::int32_t>& tarvikIds) override
	{
		runSelfCheck(TSelfCheck::Idioms, tarvikIds);
	}
	void FindUnconfirmedTranslations(CArray<std::int32_t>& tarvikIds) override
	{
		runSelfCheck(TSelfCheck::Translations, tarvikIds);
	}
	void GetWordClasses(std::u16string_view word, CArray<std::int32_t>& tarvikIds, std::uint16_t language) override;

private:
	std::unique_ptr<CContextPair> contexts; // none before the first set-up

	CContextPair& getContexts() const
	{
		Verify(contexts != nullptr, "the engine is not initialised");
		return *contexts;
	}
	void runSelfCheck(TSelfCheck check, CArray<std::int32_t>& tarvikIds) const
	{
		const CMemoryManagerSwitcher defaultManager;
		// Only the forward context is used, so the words checked are those of the first language
		// given to Initialize.
		CollectFailingCollocations(getContexts().ForwardContext, check, tarvikIds);
	}
};

const CClassRegistration<CCollocationMatchEngine> registration(u"Sembra.Engine.CollocationMatchEngine");

CPtr<ICollocationAnalysisResult> CCollocationMatchEngine::Analyze(std::u16string_view text,
                                                                  std::span<const CUnicodeString> translations,
                                                                  const CCollocationMatchOptions& options)
{
	const CMemoryManagerSwitcher defaultManager;
	auto& [forward, backward] = getContexts();
	// Pair analysis and alignment take the front of the list below, so they need exactly one
	// translation. With neither option, none or three will do.
	Verify(translations.size() == 1 || !(options.AnalyzeAsPair || options.AlignVariables),
	       "a pair needs exactly one translation");

	const CEngineContextScope contextScope(forward);
	CAnalysisProgressCallbackWrapper nobody;
	// Locals are destroyed in reverse order, so the analyses declared below go while this scope
	// still stands. It has to stay above them.
	const CAnalysisHeapScope heap(nobody);
	const CallDepthScope backwardCall(backward);
	const TTextMarkup markup = options.TextsHaveMarkup ? TTextMarkup::Debug : TTextMarkup::None;

	// All texts pass the lexical step first, because AnalyzeParallelPair takes the phrase and its
	// translation together.
	const std::unique_ptr<CTextAnalysis> analysis = AnalyzeTextLexically(text, forward, markup);
	CArray<std::unique_ptr<CTextAnalysis>> ofTranslations;
	for (const CUnicodeString& translation : translations)
		ofTranslations.push_back(AnalyzeTextLexically(translation, backward, markup));
	if (options.AnalyzeAsPair) {
		AnalyzeParallelPair(*analysis, forward, *ofTranslations.front(), backward);
	} else {
		AnalyzeTextSyntactically(*analysis, forward);
		for (const std::unique_ptr<CTextAnalysis>& translation : ofTranslations)
			AnalyzeTextSyntactically(*translation, backward);
		// With AnalyzeAsPair this option has no effect. The call may shorten the list: when the
		// second of three translations is dropped, the third takes its place.
		if (options.FilterByRelatedClasses)
			FilterByRelatedClasses(*analysis, ofTranslations);
	}

	// The order is fixed: FilterByNominative verifies that an element has exactly one child, and
	// KeepSlotElements leaves only such elements.
	const auto filterFragments = [](CTextAnalysis& filtered, const CEngineContext& context) {
		KeepSlotElements(filtered.Fragments);
		FilterByNominative(filtered.Fragments, context);
	};
	filterFragments(*analysis, forward);
	for (const std::unique_ptr<CTextAnalysis>& translation : ofTranslations)
		filterFragments(*translation, backward);
	if (options.AlignVariables) {
		// Checked again because FilterByRelatedClasses may have dropped the only translation since
		// the first check.
		Verify(ofTranslations.size() == 1, "the translation has nothing in common with the text");
		AlignParallelVariables(*analysis, *ofTranslations.front());
	}
	return BuildAnalysisResult(*analysis, forward, ofTranslations, backward);
}

CPtr<ICollocationTemplateItemMatch> CCollocationMatchEngine::DescribeTemplate(std::uint16_t language,
                                                                              std::int32_t tarvikId)
{
	const CMemoryManagerSwitcher defaultManager;
	const auto& [forward, backward] = getContexts();
	Verify(language == forward.Source().Language || language == backward.Source().Language,
	       "the engine does not know this language");
	const CSemanticDictionaryPtr& dictionary = forward.GetLanguageSlot(language).Dictionary;
	TObjectId id = NoObjectId;
	const bool isFound = dictionary->FindCollocationItemTemplateByTarvikId(tarvikId, id);
	Verify(isFound, "no template has this identifier");
	// CVariableNames holds a reference to this map, so the map has to live as long as the names.
	const CPreciseConstituentMap<std::int32_t> noNumbers;
	CVariableNames names = {noNumbers};
	return BuildItemMatchFromTemplate(*ResolveObjectId<CCollocationItemTemplate>(&dictionary->Header(), id), {}, names,
	                                  dictionary);
}

void CCollocationMatchEngine::GetWordClasses(std::u16string_view word, CArray<std::int32_t>& tarvikIds,
                                             std::uint16_t language)
{
	const CMemoryManagerSwitcher defaultManager;
	tarvikIds.clear();
	// The dictionary comes from the language alone, not from the contexts, so there is no check
	// here that Initialize was called.
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
	CArray<const CLexeme*> lexemes;
	dictionary->FindLexemesByText(word, lexemes);
	// Lexemes of one word may share classes, and the set keeps each once. Variants 7, 3 and 3, 9
	// give the classes 3, 7, 9, and the identifiers follow in that order of class numbers.
	std::set<std::int32_t> classes;
	for (const CLexeme* const lexeme : lexemes)
		classes.insert(lexeme->GetLexicalVariants().begin(), lexeme->GetLexicalVariants().end());
	for (const std::int32_t number : classes)
		tarvikIds.push_back(dictionary->GetClassTarvikId(number));
}

} // namespace
