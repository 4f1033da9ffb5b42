/*
 * Turns the length of finished pages plus a position within the current one into one percentage
 * for the host, and holds memory notices back once the host has cancelled.
 */
#include "services/translation/DocumentTranslatorProgress.h"

void CDocumentTranslatorProgress::AddPages(const CPageSet& pages)
{
	for (const CPtr<CEngineTextPage>& page : pages)
		total += page->Text.Text.Length();
}

void CDocumentTranslatorProgress::OnLowMemory()
{
	if (!IsCancelled())
		CAnalysisProgressCallbackWrapper::OnLowMemory();
}

void CDocumentTranslatorProgress::OnOutOfMemory()
{
	if (!IsCancelled())
		CAnalysisProgressCallbackWrapper::OnOutOfMemory();
}

void CDocumentTranslatorProgress::StartPage(const CEngineTextPage& page)
{
	const CMemoryManagerSwitcher defaultManager;
	if (GetHost() != nullptr)
		GetHost()->OnSentence(page.GetBegin(), page.GetEnd(), SembraEngine::TEngineStage::PageStart);
	OnMemoryStep();
}

bool CDocumentTranslatorProgress::ReportPercent(int position)
{
	if (IsCancelled())
		return false;
	// With 1000 characters in total, 300 done and 100 into the page, this reports 40. A total of
	// zero skips the division and lets the translation go on.
	return total == 0 ||
	       CAnalysisProgressCallbackWrapper::ReportPercent(static_cast<int>(100 * (done + position) / total));
}

void CDocumentTranslatorProgress::FinishPage(const CEngineTextPage& page)
{
	done += page.Text.Text.Length();
	ReportPercent();
}
