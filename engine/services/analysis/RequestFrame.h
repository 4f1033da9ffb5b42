#pragma once

#include "context/EngineContext.h"
#include "sembra/AnalysisParameters.h"
#include "sembra/Topic.h"
#include "services/analysis/EngineBusyScope.h"

// What the requests of an engine share: its languages, settings and topics stay from one to the next, while the page
// and the sentences before begin anew.
class CRequestFrame {
public:
	CEngineContext Context;
	CUnicodeString SettingsFile;            // none: every option has its default
	CUnicodeString UserFrequencyStatistics; // a file for the source language, or none
	CArray<std::uint16_t> SelectedTopics;
	bool IsLogOpenedInViewer = false;
	bool IsBusy = false; // CEngineBusyScope

	CArray<CPtr<SembraEngine::ITopic>> GetAvailableTopics() const;
	void SelectTopics(std::span<const CPtr<SembraEngine::ITopic>> topics);

	// Within the scope of the context.

	// All of it or nothing.
	void SetLanguages(std::uint16_t source, std::uint16_t target);
	void StartRequest(const SembraEngine::AnalysisParameters& parameters, bool showLogInViewer);
	// A page knows what the text was about so far; the first one has none before it.
	void StartPage(const CPageContext* previous);
	// For a text whose translation is there, and tells of its topics too.
	void StartPageWithTranslation();
};
