/*
 * Prepares the engine context for requests and their pages. StartRequest takes over the modes and
 * settings of a request, and then a page is started, either from the options and selected topics
 * or from the weights of the page before. The languages must be set earlier, since the first page
 * needs the source dictionary.
 */
#include "services/analysis/RequestFrame.h"

#include "context/PageContext.h"
#include "lexical/models/TopicImpl.h"

using namespace SembraEngine;

CArray<CPtr<ITopic>> CRequestFrame::GetAvailableTopics() const
{
	const auto dictionaryOf = [](const CEngineLanguageSlot& slot) {
		// A slot without a dictionary is passed on as null.
		return slot.Dictionary ? &slot.Dictionary.Get() : nullptr;
	};
	return CollectAvailableTopics(dictionaryOf(Context.Source()), dictionaryOf(Context.Target()));
}

void CRequestFrame::SelectTopics(std::span<const CPtr<ITopic>> topics) { SelectedTopics = GetTopicIds(topics); }

void CRequestFrame::SetLanguages(std::uint16_t source, std::uint16_t target)
{
	try {
		Context.SetLanguages(source, target);
		if (!UserFrequencyStatistics.empty())
			Context.SetUserFrequencyStatistics(source, UserFrequencyStatistics);
	} catch (...) {
		// After a failure the context has no languages, not those of before, so they must be set
		// again.
		Context.ResetLanguages();
		throw;
	}
}

void CRequestFrame::StartRequest(const AnalysisParameters& parameters, bool showLogInViewer)
{
	Context.AreParadigmLevelsKept = parameters.KeepAllLexicalVariants;
	Context.Profile.SetRequestedMode(parameters.AnalysisMode);
	Context.LoadSettings(SettingsFile, showLogInViewer); // which also empties the left context
}

static void startFirstPage(const CRequestFrame& frame, const CSemanticDictionary* secondDictionary)
{
	const CEngineContext& context = frame.Context;
	context.PageContext().Initialize(context.Options, context.Source().Dictionary.Get(), secondDictionary,
	                                 frame.SelectedTopics);
	context.PageContext().IsCollecting = true;
}

void CRequestFrame::StartPageWithTranslation() { startFirstPage(*this, &Context.Target().Dictionary.Get()); }

void CRequestFrame::StartPage(const CPageContext* previous)
{
	if (previous == nullptr) {
		startFirstPage(*this, nullptr);
		return;
	}
	// The selected topics are not read here; they count through the first page.
	Context.PageContext().CopyWeightsFrom(*previous);
	Context.PageContext().IsCollecting = true;
}
