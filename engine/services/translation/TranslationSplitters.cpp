/*
 * Splits a document into tasks for other engines and puts their answers back. Split builds the
 * pages, keeps them in the splitter and writes each as a blob; CollectTopicStatistics takes the
 * answers in the same order, reads them into the kept pages and then writes to the target text. So
 * Split comes first, once, and the document should not change in between. One splitter handles
 * whole documents, the other only the fragments that need an update.
 */
#include "services/translation/TranslationSplitters.h"

#include "services/translation/ParallelBlocks.h"
#include "services/translation/TranslationTasks.h"

using namespace SembraEngine;
using namespace Text;

static CTranslationTasks writeTasks(const CTranslationImp& translation, std::span<const CPtr<CEngineTextPage>> pages)
{
	// Takes the current context, so the caller must have its context scope open.
	const CEngineContext& context = GetCurrentEngineContext();
	CTranslationTasks tasks = {.Common = WriteCommonTaskData(context, translation), .Pages = {}, .PageLengths = {}};
	for (const CPtr<CEngineTextPage>& page : pages) {
		// Pages and lengths grow together: the same index means the same page.
		tasks.Pages.push_back(WritePageTask(*page, context.Source().Dictionary.Get()));
		tasks.PageLengths.push_back(page->Text.Text.Length());
	}
	return tasks;
}

// --- Whole documents

CTranslationTasks CTranslationSplitterImpl::Split(int characterLimit)
{
	// The flag is set before any work, so a split that failed can't be repeated either.
	Verify(!std::exchange(isSplit, true), "a splitter splits once");
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(engine->frame.IsBusy);
	const CEngineContextScope scope(engine->context);
	engine->startRequest(*translation);
	pages = BuildPagesOfParallelDocument(*translation->Document);
	// The page that reaches the limit is still taken. With a limit of 1000 and pages of 600, 500
	// and 300 characters, two pages become tasks. A limit of 0 gives none.
	for (int length = 0; taskCount < std::ssize(pages) && length < characterLimit; ++taskCount)
		length += pages[taskCount]->Text.Text.Length();
	return writeTasks(*translation, std::span(pages).first(taskCount));
}

void CTranslationSplitterImpl::CollectTopicStatistics(std::span<const CPtr<CMemoryBlob>> resultBlobs)
{
	Verify(std::ssize(resultBlobs) == taskCount, "there must be an answer for each page");
	// The message counts pages from 0.
	if (const auto missing = std::ranges::find(resultBlobs, nullptr); missing != resultBlobs.end())
		GenerateInternalError("there is no answer for page " + std::to_string(missing - resultBlobs.begin()));
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(engine->frame.IsBusy);
	engine->restoreLanguages();
	const CEngineContextScope scope(engine->context);

	// Nothing is written before all answers have turned out to be sound.
	const CSemanticDictionary& dictionary = engine->context.Source().Dictionary.Get();
	CTopicDataCollector topics(dictionary);
	// Each answer goes into its kept page, and its topic sums are added to those of the whole
	// document.
	for (int i = 0; i < taskCount; ++i)
		topics.MergeTopicSums(ReadTranslationResult(resultBlobs[i], *pages[i], dictionary));
	taskCount = 0;
	CPtr<ITextPosition> written = translation->Document->GetDocument(DS_Target)->GetBegin();
	// Each page is written from where the previous one ended, so the order must be kept. The loop
	// covers all pages, also those past the limit that had no task.
	for (const CPtr<CEngineTextPage>& page : std::exchange(pages, {}))
		written = page->WriteResults(*written, false);

	CPragmaticClassSet found(dictionary);
	topics.GetDetectedTopics(found);
	CArray<std::uint16_t> topicIds;
	found.GetMembers(topicIds);
	engine->setDetectedTopics(*translation, topicIds);
}

// --- Updates

CTranslationTasks CUpdateTranslationSplitterImpl::Split(int)
{
	// The character limit is ignored here: every page of every fragment becomes a task.
	Verify(!std::exchange(isSplit, true), "a splitter splits once");
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(engine->frame.IsBusy);
	// No tasks and no fragments: the collecting call then expects an empty list of answers.
	if (!CanBeUpdated(*translation->Document))
		return {};
	const CEngineContextScope scope(engine->context);
	engine->startRequest(*translation);
	fragments = CDocumentUpdatesFinder(translation->Document, memory).FindUpdates({});
	if (fragments.empty())
		return {};
	CPageSet pages;
	// The pages are laid end to end in the order of the fragments; the answers are cut up again by
	// the same counts.
	for (const CUpdateFragment& fragment : fragments)
		pages.insert(pages.end(), fragment.Pages.begin(), fragment.Pages.end());
	return writeTasks(*translation, pages);
}

void CUpdateTranslationSplitterImpl::CollectTopicStatistics(std::span<const CPtr<CMemoryBlob>> resultBlobs)
{
	std::size_t pageCount = 0;
	for (const CUpdateFragment& fragment : fragments)
		pageCount += fragment.Pages.size();
	Verify(resultBlobs.size() == pageCount, "there must be an answer for each page, or none in its place");
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(engine->frame.IsBusy);
	engine->restoreLanguages();
	const CEngineContextScope scope(engine->context);

	const CSemanticDictionary& dictionary = engine->context.Source().Dictionary.Get();
	CArray<const CUpdateFragment*> translated;
	for (const CUpdateFragment& fragment : fragments) {
		const auto answers = resultBlobs.first(fragment.Pages.size());
		// Moves on before the check, so that a fragment that is left out still uses up its
		// answers. With fragments of 2 and 1 pages and the answers A, none, C, the first is
		// skipped and the second gets C.
		resultBlobs = resultBlobs.subspan(answers.size());
		if (!std::ranges::all_of(answers, [](const CPtr<CMemoryBlob>& answer) { return static_cast<bool>(answer); }))
			continue;
		for (std::size_t i = 0; i < answers.size(); ++i)
			ReadTranslationResult(answers[i], *fragment.Pages[i], dictionary);
		// Points into fragments, which must stay unchanged until the updates are written.
		translated.push_back(&fragment);
	}

	IParallelDocument& pair = *translation->Document;
	// Starts only after all answers have been read, so one that can't be read leaves the document
	// as it was.
	for (const CUpdateFragment* const fragment : translated)
		WriteUpdate(pair, *fragment);
	fragments.clear();
	// Comes after the last update, since the updates change the blocks that are numbered.
	RenumberParallelBlocks(pair);
}
