#pragma once

#include "services/analysis/AnalysisProgressCallbackWrapper.h"
#include "services/translation/PageSet.h"

// Counts how much of some pages is translated, and stands between the translator and its host.
class CDocumentTranslatorProgress : public CAnalysisProgressCallbackWrapper {
public:
	using CAnalysisProgressCallbackWrapper::CAnalysisProgressCallbackWrapper;

	// Before the first page starts.
	void AddPages(const CPageSet& pages);

	// A host that has asked to stop hears no more.
	void OnLowMemory() override;
	void OnOutOfMemory() override;

	void StartPage(const CEngineTextPage& page);
	// So many characters of the page are translated. Answers whether the translation goes on.
	bool ReportPercent(int position = 0);
	void FinishPage(const CEngineTextPage& page);

private:
	std::int64_t total = 0; // characters of all pages
	std::int64_t done = 0;  // of those before the current one
};
