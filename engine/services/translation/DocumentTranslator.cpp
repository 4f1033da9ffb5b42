/*
 * Translates whole documents, changed fragments of them or single pages. Each of these ways sets
 * up a progress object and hands its pages to translatePages, which starts a page, analyses its
 * words, translates its sentences and lets a writer take the result. The pages share the engine
 * context, whose left context carries knowledge of earlier sentences forward, so they must come in
 * the order of the text. Topics gather from finished pages and are evaluated at the end.
 */
#include "services/translation/DocumentTranslator.h"

#include "context/AnalysisStatistics.h"
#include "semantics/analysis/LeftContext.h"
#include "services/analysis/AnalysisHeap.h"
#include "services/analysis/FragmentAnalysis.h"
#include "services/translation/BaseVersionComparator.h"
#include "services/translation/FragmentTranslator.h"
#include "services/translation/ParallelBlocks.h"
#include "services/translation/TranslationLog.h"

#include <cmath>

using namespace Text;

// Any number but 0 switches the option on.
static bool readNumberSwitch(const CEngineDebugInfoIni& options, std::u16string_view key, int defaultValue)
{
	return options.GetNumber(u"Statistics", key, defaultValue) != 0;
}

CDocumentTranslator::CDocumentTranslator(CRequestFrame& frame, SembraEngine::IEngineProgressCallback* host)
	: frame(frame),
	  host(host),
	  isSecondPassOn(readNumberSwitch(context.Options, u"EnableSecondPass", 0)),
	  isWordChoiceLearnt(readNumberSwitch(context.Options, u"UseLexicalChoiseStatisticsFromFirstPass", 0)),
	  areTopicsUsed(readNumberSwitch(context.Options, u"UsePragmaticClassesStatisticsFromText", 1)),
	  isStoppedAfterWords(context.Options.GetNumber(u"LexicalAnalysis", u"StopAfterLexicalAnalysis", false)),
	  topics(context.Source().Dictionary.Get())
{
}

// Nothing of the text stays in the context.
CDocumentTranslator::~CDocumentTranslator()
{
	// The context was given a pointer into the last page, which may go together with this object.
	context.SetCurrentPageContext(nullptr);
	context.LeftContext().ClearEntries();
}

// --- Documents

void CDocumentTranslator::TranslateDocument(IParallelDocument& pair)
{
	// The scope stands before the opening, so the log is closed on every way out, exceptions
	// included.
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();
	CPageSet pages = BuildPagesOfParallelDocument(pair);
	progress = std::make_unique<CDocumentTranslatorProgress>(host, pair.GetDocument(DS_Source).Get());
	progress->AddPages(pages);
	// Each page is written where the one before it ended, so the position has to be carried from
	// call to call.
	CPtr<ITextPosition> written = pair.GetDocument(DS_Target)->GetBegin();
	translatePages(std::move(pages),
	               [&](const CPtr<CEngineTextPage>& page) { written = page->WriteResults(*written, false); });
	// Has to follow the pages, as finishPage is what adds their topics to the sum.
	detectTopics();
	describeDictionaries();
}

// In the order of the text: what a change needs to know of the sentences before it may be there already.
void CDocumentTranslator::UpdateTranslation(const CPtr<IParallelDocument>& pair, const CPtr<TMEngine::ITMBase>& memory,
                                            const CPtr<ITextRange>& updateRange)
{
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();
	// Nothing here switches it on again, so later calls on the same object also make one pass.
	isSecondPassOn = false;
	CArray<CUpdateFragment> fragments = CDocumentUpdatesFinder(pair, memory).FindUpdates(updateRange);
	progress = std::make_unique<CDocumentTranslatorProgress>(host, pair->GetDocument(DS_Source).Get());
	for (const CUpdateFragment& fragment : fragments)
		progress->AddPages(fragment.Pages);
	try {
		int translated = 0; // up to here the left context knows the text
		for (CUpdateFragment& fragment : fragments) {
			if (progress->IsCancelled())
				break;
			prepareContext(*pair, fragment, translated);
			translateFragment(*pair, fragment);
			translated = fragment.End.Source->GetOffset();
		}
	} catch (...) {
		RenumberParallelBlocks(*pair); // what was finished stays
		throw;
	}
	RenumberParallelBlocks(*pair);
	detectTopics();
	describeDictionaries();
}

// The sentences before a change decide over its pronouns.
void CDocumentTranslator::prepareContext(const IParallelDocument& pair, const CUpdateFragment& fragment, int translated)
{
	const CPtr<ITextDocument> source = pair.GetDocument(DS_Source);
	CPtr<ITextPosition> begin = fragment.ContextBegin;
	// With text translated up to 500 and a context that begins at 420, only the part from 500 on
	// is read and the left context is kept. If the context begins at 700, the sentences known so
	// far do not adjoin it and are cleared.
	if (begin->GetOffset() < translated)
		begin = source->GetPosition(translated);
	else
		context.LeftContext().ClearEntries();
	context.LeftContext().ForgetSentencesBefore(begin->GetOffset());

	// The host hears nothing of them, and whatever goes wrong there is no reason to give the change up.
	class CIndifferentHost : public SembraEngine::IEngineProgressCallback {
		bool OnError(const CException&) override { return true; }
		bool OnUnexpectedError() override { return true; }
	} nobody;
	// translatePages works with the member, so it is exchanged for the time being and the real
	// progress counts none of these pages. It must be put back before nobody goes out of scope,
	// because the temporary one refers to it.
	auto ownProgress = std::exchange(progress, std::make_unique<CDocumentTranslatorProgress>(&nobody));
	// Without a writer finishPage is not reached either, so the topics of these sentences are not
	// counted for the context.
	RunUnlessHostAcceptsFailure(
		&nobody, [&] { translatePages(BuildPagesOfRange(source, *begin, *fragment.Begin.Source), nullptr); });
	progress = std::move(ownProgress);
}

// The target is only touched when all of the fragment is translated: whatever happens before leaves the old
// translation.
void CDocumentTranslator::translateFragment(IParallelDocument& pair, CUpdateFragment& fragment)
{
	// The pages are moved out, and the writer puts back those that were translated; pages with
	// empty text do not return.
	translatePages(std::exchange(fragment.Pages, {}),
	               [&](const CPtr<CEngineTextPage>& page) { fragment.Pages.push_back(page); });
	// After a cancellation the fragment may hold only some of its pages, and after a stop behind
	// the words it holds none.
	if (!progress->IsCancelled() && !isStoppedAfterWords)
		WriteUpdate(pair, fragment);
	// The list of fragments lives until the whole update is done, so the pages are released here,
	// one fragment at a time.
	fragment.Pages.clear();
}

bool CDocumentTranslator::TranslatePage(const CPtr<CEngineTextPage>& page)
{
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();
	progress = std::make_unique<CDocumentTranslatorProgress>(host);
	progress->AddPages({page});
	// The writer does nothing, but it must not be null: without one finishPage would be skipped,
	// and with it the topics, the log and the progress of the page. The result stays in the page.
	translatePages({page}, [](const CPtr<CEngineTextPage>&) {});
	describeDictionaries();
	return !progress->IsCancelled();
}

void CDocumentTranslator::detectTopics()
{
	// After a cancellation the sums cover only part of the text, and detectedTopicIds keeps what
	// it had.
	if (progress->IsCancelled())
		return;
	CPragmaticClassSet found(topics.Dictionary());
	topics.GetDetectedTopics(found);
	found.GetMembers(detectedTopicIds);
}

void CDocumentTranslator::describeDictionaries()
{
	WriteDictionariesInfo(context);
	context.Statistics.AddDebugAttribute(u"SourceDictionaryVersion",
	                                     GetDictionaryVersion(context.Source().Dictionary.Get()).Version);
	context.Statistics.AddDebugAttribute(u"TargetDictionaryVersion",
	                                     GetDictionaryVersion(context.Target().Dictionary.Get()).Version);
}

// --- Pages

// A page is written as far as it is translated. Without a writer only the left context keeps something of it.
void CDocumentTranslator::translatePages(CPageSet pages, const CPageWriter& writePage)
{
	// The comparison works only for a call with a single page; a document of three pages is
	// translated in full.
	isComparedWithBaseVersion = context.IsComparedWithBaseVersion && pages.size() == 1;
	const std::uint16_t language = context.Source().Language;
	CFragmentLexicalStructureBuilder wordBuilder(language, *progress, {});
	wordBuilder.Analyser().SetUserFrequencyStatistics(context.GetUserFrequencyStatistics(language));
	for (std::size_t i = 0; i < pages.size() && progress->ReportPercent(); ++i) {
		const CPtr<CEngineTextPage> page = std::move(pages[i]); // goes when the next one has begun
		// An empty page is neither started nor finished, but it keeps its number, so the index
		// given to finishPage may skip values.
		if (page->Text.Text.empty())
			continue;
		progress->StartPage(*page);
		startPage(page, i == 0 ? TPagePlace::First : TPagePlace::Further);
		translateCurrentPage(wordBuilder);
		if (isStoppedAfterWords || !writePage)
			continue;
		writePage(page);
		finishPage(static_cast<int>(i));
	}
}

void CDocumentTranslator::startPage(const CPtr<CEngineTextPage>& page, TPagePlace place)
{
	// The previous page is held until this method returns, because frame.StartPage still gets its
	// context below.
	const CPtr<CEngineTextPage> previous = std::exchange(currentPage, page);
	context.SetCurrentPageContext(&page->PageContext);
	// currentPage may be left from an earlier call. The first page of a call therefore passes null
	// instead of that page's context.
	frame.StartPage(place == TPagePlace::Further && previous ? &previous->PageContext : nullptr);
	page->PageContext.IsSecondPassOn = isWordChoiceLearnt;
	page->PageContext.AreTopicsOn = areTopicsUsed;
	// For the first page the left context stays as the caller prepared it, as prepareContext does
	// for a change.
	if (place == TPagePlace::Further)
		context.LeftContext().ForgetSentencesBefore(page->Offset);
	WriteSourceText(context, *page);
}

void CDocumentTranslator::translateCurrentPage(const CFragmentLexicalStructureBuilder& wordBuilder)
{
	const StageTimerScope timer(context, ST_TranslationTotal);
	const CallDepthScope call(context);
	// The text, its offset and a copy of the markup are put in place before the words are built;
	// the page keeps its own markup.
	const CFragmentLexicalAnalysis words(*progress, [&](CFragmentLexicalResults& results) {
		results.Text = currentPage->Text.Text;
		results.StartOffset = currentPage->Offset;
		results.Markup.CopyFrom(currentPage->Markup);
		results.MakeMarkupCurrent();
		wordBuilder.BuildFromText(results, currentPage->Text);
	});
	context.LeftContext().SetCurrentPosition(currentPage->Offset);
	// The page gets its words even when the work stops after them.
	ShowWordsToPage(words.Results());
	if (!isStoppedAfterWords)
		translateSentences(words.Results());
}

void CDocumentTranslator::finishPage(int index)
{
	topics.MergeTopicSums(currentPage->PageContext.GetSourceTopicData());
	currentPage->WriteToXmlLog(context.DebugLog);
	ReportProperNames(context, *currentPage, index);
	progress->FinishPage(*currentPage);
}

// --- Sentences

namespace {

// Has the sentences of a page translated, and lets the page take them over.
class CPageTranslation final : public ISentenceVisitor {
public:
	// Keeps references to the page and the progress, so it must not outlive the call that
	// translates the page.
	CPageTranslation(CEngineTextPage& page, CDocumentTranslatorProgress& progress)
		: page(page), progress(progress), translator(progress, page.CheckMarkup)
	{
	}

	std::optional<int> VisitPiece(const CSentencePiece& piece) override
	{
		// A translation may end elsewhere than the piece does, so the end it reports is returned
		// to the walk. An empty result tells the walk of a cancellation; sentences finished by
		// then have already been added.
		const int end = translator.TranslateFragment(piece);
		for (const std::unique_ptr<CTargetLexicalStructure>& sentence : translator.GetSentences())
			page.AddSentence(*sentence, page.PageContext.FindSentence(sentence->SourceBegin, sentence->SourceEnd));
		return progress.IsCancelled() ? std::nullopt : std::optional(end);
	}
	bool ReportDone(double part) override
	{
		// Turns the share of the page into characters: 0.25 of a page of 4,000 gives 1,000.
		return progress.ReportPercent(static_cast<int>(std::lround(part * page.Text.Text.Length())));
	}

private:
	CEngineTextPage& page;
	CDocumentTranslatorProgress& progress;
	CSimpleFragmentTranslator translator;
};

} // namespace

static bool isSameAsInBaseVersion(CEngineTextPage& page, const CFragmentLexicalResults& words)
{
	CBaseVersionComparator comparator;
	if (!comparator.CompareSentence(*words.LexicalGraph))
		return false;
	// The text was not translated, so the placeholders stand in for its sentences and there is no
	// sentence of the page context to go with them.
	for (const std::unique_ptr<CTargetLexicalStructure>& placeholder : comparator.GetSentences())
		page.AddSentence(*placeholder, nullptr);
	return true;
}

void CDocumentTranslator::translateSentences(const CFragmentLexicalResults& words)
{
	if (!progress->ReportPercent())
		return;
	// When this succeeds, neither pass takes place. The switch is tested first, so the comparator
	// is only built when it is needed.
	if (isComparedWithBaseVersion && isSameAsInBaseVersion(*currentPage, words))
		return;
	CPageTranslation translation(*currentPage, *progress);
	const TPassCount passes = isSecondPassOn ? TPassCount::Two : TPassCount::One;
	// The second pass starts only if the first walk reports success, and it uses the same visitor,
	// so its sentences reach the page in the same way.
	if (WalkThroughSentences(words, passes, translation) && isSecondPassOn)
		translateAgain(words, translation);
}

// Those whose words mean something else on this page.
void CDocumentTranslator::translateAgain(const CFragmentLexicalResults& words, ISentenceVisitor& translation)
{
	const CXmlLogNodeScope node(&context.DebugLog, context.DebugLog.IsEnabled(), u"SecondPass");
	const CArray<CSentenceRange> ranges = FindSecondPassRanges(words);
	// Logged before the sentences are translated again, so that the log has the result of the
	// first pass as well. With no ranges there is nothing to tell apart.
	if (!ranges.empty())
		currentPage->WriteToXmlLog(context.DebugLog);
	WalkThroughRanges(words, ranges, translation);
}
