// A request may fail wherever it allocates and wherever it calls its host. These tests make it fail at one such place
// after the other, and ask the same engine again. They use the engine as a host does, so they cover every stage that it
// has.
//
// SEMBRA_TRIALS=100000 in the environment leaves out no place, and takes much longer.

#include "context/EngineContext.h"
#include "foundation/EngineHeap.h"
#include "sembra/CollocationMatchEngine.h"
#include "sembra/LanguageDetector.h"
#include "sembra/ParallelAnalysisEngine.h"
#include "sembra/TranslationEngine.h"
#include "services/failures/Failures.h"
#include "support/Languages.h"
#include "support/Morphology.h"
#include "text/DocumentView.h"

using namespace SembraEngine;

namespace {

// The places where an engine's heap and where the host can fail. OnMemoryStep asks heapAllocations
// and then, through hear(), notices; the third counter, processAllocations, is asked by operator
// new. A counter that is not started fails nowhere, so the same host also serves untroubled
// requests.
constinit CFailures heapAllocations, notices;

// Has no base class, so a handler for CException or std::exception on the way lets it pass.
struct CHostFailure {};

class CFailingHost : public IEngineProgressCallback {
public:
	bool AcceptsFailures = false;
	bool HasAcceptedFailure = false;
	bool HasHeardOfMemory = false;
	std::set<std::size_t> OtherErrors; // hashes of their texts: a sentence may fail by itself, each time alike

	void OnSentence(CPosition, CPosition, TEngineStage) override { hear(); }
	void OnNotice(CPosition, CPosition, CPosition, CPosition, TEngineStage) override { hear(); }
	void OnMessage(std::u16string_view) override { hear(); }
	void OnOutOfMemory() override
	{
		// Noted before hear(), which may throw, so that the flag is set even then.
		HasHeardOfMemory = true;
		hear();
	}
	bool OnProgress(int) override { return hear(), true; }
	bool OnMemoryStep() override
	{
		// The heap's failure comes before the notice, so one memory step can be a place of both
		// counters, and a step that fails here is not counted as a notice.
		if (heapAllocations.FailsHere())
			ThrowMemoryException();
		return hear(), true;
	}
	bool OnUnexpectedError() override { return hear(), accept(); }
	bool OnError(const CException& error) override
	{
		hear();
		// Memory failures are what a trial makes, so they get the answer that the trial has set.
		// Other errors are noted and passed over, to be compared with those of an untroubled
		// request. Noting a new one allocates a node of the set, which is a place of
		// processAllocations too.
		if (dynamic_cast<const CMemoryException*>(&error) != nullptr)
			return accept();
		OtherErrors.insert(std::hash<std::string_view>()(error.what()));
		return true;
	}

private:
	static void hear()
	{
		if (notices.FailsHere())
			throw CHostFailure();
	}
	bool accept() { return HasAcceptedFailure = AcceptsFailures; }
};

// An engine with a request that it gets again and again.
class CAskedEngine {
public:
	virtual ~CAskedEngine() = default;
	virtual void Ask(CFailingHost& host) = 0;
	virtual void Initialize() {}
	// Two engines with the same request must give equal bytes, so nothing may go in that differs
	// from run to run, such as an address. It describes the last Ask() that returned.
	virtual std::vector<std::byte> DescribeAnswer() const = 0;
	virtual bool TellsOfFailure() const { return false; } // the last answer
	virtual bool IsSound() const { return true; }         // whatever has failed
	// Drops the engine but not its answer, so that failAndAskAgain can watch the engine's
	// destruction by itself.
	virtual void ReleaseEngine() = 0;
};

// What is the same each time that a sentence is analysed.
void write(CArchive& archive, const ISemanticSentence* sentence)
{
	if (sentence == nullptr)
		return;
	archive.WriteString(sentence->GetText());
	archive.WriteObject(sentence->GetLexicalResult().Get());
	for (const int count : {sentence->GetLogCoordsCount(), sentence->GetConstituentsCount(),
	                        sentence->GetNonTreeLinksCount(), sentence->GetCollocationMatchesCount()})
		archive.WriteValue(count);
	for (int i = 0; i < sentence->GetStructuresCount(); ++i)
		archive.WriteValue(sentence->GetStructureQuality(i));
	for (int i = 0; i < sentence->GetCoresCount(); ++i) {
		archive.WriteString(sentence->GetCore(i).GetText());
		for (const std::int32_t meaning : sentence->GetCore(i).GetLexicalVariants())
			archive.WriteValue(meaning);
	}
	CArray<ISemanticTreeLink*> links;
	sentence->GetTreeLinks(links);
	for (const ISemanticTreeLink* link : links) {
		// A braced list in a range-based for needs elements of one type, hence the slots are made
		// int like the ids.
		for (const int number : {link->GetParent().GetId(), link->GetChild().GetId(), int{link->GetSurfaceSlot()},
		                         int{link->GetSemanticSlot()}})
			archive.WriteValue(number);
	}
}

std::vector<std::byte> describe(std::initializer_list<const CAnalysisResults*> texts)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	for (const CAnalysisResults* const results : texts) {
		for (const AnalysisResultItem& result : *results) {
			archive.WriteValue(result.BeginPosition->GetOffset());
			write(archive, result.Sentence.Get());
			write(archive, result.Translation.Get());
		}
	}
	archive.Close();
	return file.Blob()->Bytes;
}

class CAskedAnalysisEngine : public CAskedEngine {
public:
	CAskedAnalysisEngine(std::u16string text, TAnalysisResultKind resultKind)
		: resultKind(resultKind), document(MakeDocument(std::move(text)))
	{
		Initialize();
	}

	// Being final, it can be called from the constructor: no derived class has a version that the
	// call would miss. The engine exists by then, since its member initialiser runs before the
	// constructor's body.
	void Initialize() final { engine->Initialize(English); }
	void Ask(CFailingHost& host) override
	{
		const AnalysisParameters everything = {.ResultKind = resultKind,
		                                       .Translate = true,
		                                       .ExportSemantemes = true,
		                                       .ExportGrammaticalInfo = true,
		                                       .MatchCollocations = true,
		                                       .TwoPass = true,
		                                       .AttachLexicalResult = true};
		CArray<CDebugAttributes> attributes;
		// When the engine throws, the assignment does not happen and results keeps its former
		// value, so the answer is worth describing only after an Ask() that returned.
		results = engine->AnalyzeWithDebugAttributes(*document, *document->GetBegin(), *document->GetEnd(), everything,
		                                             attributes, &host);
	}

	std::vector<std::byte> DescribeAnswer() const override { return describe({&results}); }
	void ReleaseEngine() override { engine = nullptr; }

private:
	const TAnalysisResultKind resultKind;
	const CPtr<Text::ITextDocument> document;
	CPtr<IAnalysisEngine> engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	CAnalysisResults results;
};

class CAskedParallelEngine : public CAskedEngine {
public:
	CAskedParallelEngine(std::u16string text, std::u16string translation)
		: text(MakeDocument(std::move(text))), translation(MakeDocument(std::move(translation)))
	{
		Initialize();
	}

	void Initialize() final { engine->Initialize(English, Russian, {.Translate = true, .MatchCollocations = true}); }
	void Ask(CFailingHost& host) override
	{
		results = engine->AnalyzePair({*text, *text->GetBegin(), *text->GetEnd()},
		                              {*translation, *translation->GetBegin(), *translation->GetEnd()}, &host);
	}
	std::vector<std::byte> DescribeAnswer() const override { return describe({&results.Source, &results.Target}); }
	void ReleaseEngine() override { engine = nullptr; }

private:
	const CPtr<Text::ITextDocument> text;
	const CPtr<Text::ITextDocument> translation;
	CPtr<IParallelAnalysisEngine> engine = CreateObject<IParallelAnalysisEngine>(u"IParallelAnalysisEngine");
	IParallelAnalysisEngine::CPairResults results;
};

// Here the answer is not returned but written into the target document of pair, where it stays
// between requests. Whatever a failed request leaves there, the next one has to replace by the
// full text.
class CAskedTranslationEngine : public CAskedEngine {
public:
	explicit CAskedTranslationEngine(std::u16string text)
	{
		Initialize();
		pair->SetDocument(Text::DS_Source, MakeDocument(std::move(text)));
		translation->SetDocument(pair);
	}

	void Initialize() final { engine->Initialize(English, Russian); }
	void Ask(CFailingHost& host) override { engine->TranslateWithProgress(*translation, &host); }
	std::vector<std::byte> DescribeAnswer() const override
	{
		const std::string text = GetText(*pair->GetDocument(Text::DS_Target));
		const auto bytes = std::as_bytes(std::span(text));
		return {bytes.begin(), bytes.end()};
	}
	// A sentence that needs too much memory stays as it is.
	bool TellsOfFailure() const override
	{
		const CPtr<Text::ITextDocument> target = pair->GetDocument(Text::DS_Target);
		const auto sentences =
			target->GetOccurrences(TextAttributes::SentenceInText, *target->GetBegin(), *target->GetEnd());
		return std::ranges::any_of(sentences, [](const Text::CAttributeOccurrence& sentence) {
			return TextAttributes::As<TextAttributes::ISentenceInText>(sentence.Object).Flags().HasAnalysisError;
		});
	}
	void ReleaseEngine() override { engine = nullptr; }

protected:
	CPtr<ITranslationEngine> engine = CreateObject<ITranslationEngine>(u"TranslationEngine");
	const CPtr<ITranslation> translation = CreateObject<ITranslation>(u"Translation");

private:
	const CPtr<Text::IParallelDocument> pair = CreateObject<Text::IParallelDocument>(u"Sembra.Text.ParallelDocument");
};

// Brings a translation up to date. Whatever fails, each change has its old translation or its new one.
class CAskedUpdate : public CAskedTranslationEngine {
public:
	CAskedUpdate() : CAskedTranslationEngine(u"The cat sleeps. The dog sees the girl.|The boy sleeps.")
	{
		// The first translation must exist before the edits, since Ask() only brings it up to
		// date. It is made in the constructor, before a trial starts its counter, so no trial
		// makes it fail.
		engine->Translate(*translation);
		const CPtr<Text::ITextDocument> source = translation->GetDocument()->GetDocument(Text::DS_Source);
		// The later place comes first, because "girl" is a letter longer than the word it
		// replaces. "cat" begins at 4 and "boy" at 43; were "cat" replaced first, "boy" would
		// begin at 44.
		for (const int place : {43, 4})
			source->ReplaceText(*source->GetPosition(place), *source->GetPosition(place + 3), u"girl");
	}

	void Ask(CFailingHost& host) override
	{
		engine->UpdateTranslationWithProgress(*translation, &host);
		isHostTold = host.HasHeardOfMemory;
	}
	bool TellsOfFailure() const override { return isHostTold; }
	bool IsSound() const override
	{
		// Two sentences are edited and each may be old or new, which makes 2 x 2 texts. The
		// sentence between them was not edited and reads the same in all four.
		static const std::set<std::string> texts = {
			"Кошка спит. Собака видит девочку.|Мальчик спит.|", "Кошка спит. Собака видит девочку.|Девочка спит.|",
			"Девочка спит. Собака видит девочку.|Мальчик спит.|", "Девочка спит. Собака видит девочку.|Девочка спит.|"};
		return texts.contains(GetText(*translation->GetDocument()->GetDocument(Text::DS_Target)));
	}

private:
	bool isHostTold = false;
};

// Sends its pages to itself.
class CAskedTranslationWorker : public CAskedTranslationEngine {
public:
	using CAskedTranslationEngine::CAskedTranslationEngine;

	void Ask(CFailingHost& host) override
	{
		const CPtr<ITranslationSplitter> splitter = engine->CreateTranslationSplitter(*translation, false);
		// Just page 0 is sent below, so the limit is the largest int, to have the whole text on
		// it.
		const CTranslationTasks tasks = splitter->Split(INT_MAX);
		const CPtr<CMemoryBlob> result =
			engine->TranslateDocumentBlobWithProgress(tasks.Common, tasks.Pages.at(0), &host);
		// The braces make a span of one result. The inherited DescribeAnswer() reads the target
		// document, not this blob.
		splitter->CollectTopicStatistics({&result, 1});
	}
};

class CAskedLanguageDetector : public CAskedEngine {
public:
	explicit CAskedLanguageDetector(std::u16string text) : document(MakeDocument(std::move(text)))
	{
		const std::uint16_t languages[] = {English, Russian};
		detector->SetLanguages(languages);
	}

	void Ask(CFailingHost&) override
	{
		// Both questions make one request, so a trial can also fail in the second, with languages
		// renewed and shares still old.
		languages = detector->DetectLanguages(*document);
		shares = detector->DetectLanguageShares(*document);
	}
	std::vector<std::byte> DescribeAnswer() const override
	{
		std::vector<std::byte> bytes;
		// Copies the bytes of a single value. Language and share are added one by one, because a
		// pair of them may have padding, whose bytes need not be equal. The shares have to agree
		// to the last bit.
		const auto add = [&bytes](const auto& value) {
			std::ranges::copy(std::as_bytes(std::span(&value, 1)), std::back_inserter(bytes));
		};
		std::ranges::for_each(languages, add);
		for (const auto& [language, share] : shares) {
			add(language);
			add(share);
		}
		return bytes;
	}
	void ReleaseEngine() override { detector = nullptr; }

private:
	const CPtr<Text::ITextDocument> document;
	CPtr<ILanguageDetector> detector = CreateObject<ILanguageDetector>(u"LanguageDetector");
	CArray<std::uint16_t> languages;
	CSortedMap<std::uint16_t, double> shares;
};

// It has no host that could hear of its heap.
class CAskedCollocationEngine : public CAskedEngine {
public:
	CAskedCollocationEngine(CUnicodeString phrase, CUnicodeString translation)
		: phrase(std::move(phrase)), translation(std::move(translation))
	{
		engine->Initialize(English, Russian);
	}

	void Ask(CFailingHost&) override
	{
		result = engine->Analyze(phrase, {&translation, 1}, {.AnalyzeAsPair = true, .AlignVariables = true});
	}
	std::vector<std::byte> DescribeAnswer() const override
	{
		CMemoryBlobFile file;
		CArchive archive(file, TArchiveDirection::Storing);
		for (const auto* const text : {&result->GetSourceResult(), &result->GetParallelResult(0)}) {
			for (const CFoundCollocation& found : text->GetCollocations())
				archive.WriteString(found.Name);
			for (int i = 0; i < text->GetTemplateItemMatchCount(); ++i)
				writePlace(archive, text->GetTemplateItemMatch(i));
		}
		archive.Close();
		return file.Blob()->Bytes;
	}
	void ReleaseEngine() override { engine = nullptr; }

private:
	CPtr<ICollocationMatchEngine> engine =
		CreateObject<ICollocationMatchEngine>(u"Sembra.Engine.CollocationMatchEngine");
	const CUnicodeString phrase;
	const CUnicodeString translation;
	CPtr<ICollocationAnalysisResult> result;

	static void writePlace(CArchive& archive, const ICollocationTemplateItemMatch& place)
	{
		archive.WriteString(place.GetText());
		archive.WriteString(place.GetVariableName());
		for (int i = 0; i < place.GetChildCount(); ++i)
			writePlace(archive, place.GetChild(i));
	}
};

class CFailingRequest : public testing::Test {
protected:
	CFailingRequest() { LoadLanguage(English); }
	// AllocationsInStep is static and outlives the test, so its former value is put back even
	// after a failure. usualStep was read when the fixture was made, before a test body could
	// change it.
	~CFailingRequest() override { CSembraHeap::AllocationsInStep = usualStep; }

	// Syntax takes longer than words, and so gets shorter texts and fewer trials.
	void Sweep(CFailures& failures, int usualTrials)
	{
		SweepRequest(failures, usualTrials, [] {
			return std::make_unique<CAskedAnalysisEngine>(
				u"The old man (a teacher) saw 2 cats and a dog. She said: \"It sleeps.\"|Mr. Smith reads xyzzy-books",
				TAnalysisResultKind::SemanticTree);
		});
		SweepRequest(failures, usualTrials / 2, [] {
			return std::make_unique<CAskedAnalysisEngine>(u"Old cats and dogs sleep. Sees xyzzy the.",
			                                              TAnalysisResultKind::BestTreeAndGraph);
		});
		SweepRequest(failures, usualTrials / 2,
		             [] { return std::make_unique<CAskedTranslationEngine>(u"The cat sleeps. 12!|Old dogs sleep."); });
		SweepRequest(failures, usualTrials / 4,
		             [] { return std::make_unique<CAskedTranslationWorker>(u"The cat sleeps. 12!|Old dogs sleep."); });
		SweepRequest(failures, usualTrials / 2, [] {
			return std::make_unique<CAskedParallelEngine>(u"The boy sees the bank.", u"Мальчик видит берег.");
		});
	}

	// Each trial has a new engine, so that it also fails while caches are filled.
	using TMakeEngine = std::function<std::unique_ptr<CAskedEngine>()>;

	// Learns the right answer from an untroubled engine, counts the places on a second one, and
	// spreads the trials over them. The count fits the trials because their engines come to the
	// request in the same state, new and with the dictionary loaded.
	void SweepRequest(CFailures& failures, int usualTrials, const TMakeEngine& makeEngine)
	{
		const std::unique_ptr<CAskedEngine> untroubled = makeEngine(); // also keeps the dictionary loaded
		CFailingHost host;
		untroubled->Ask(host);
		expected = untroubled->DescribeAnswer();
		expectedErrors = host.OtherErrors;

		const std::unique_ptr<CAskedEngine> counted = makeEngine();
		// A dry run: with Never as the first place nothing fails, but the places are counted. The
		// engine was made before Start(), so its construction is neither counted here nor made to
		// fail in a trial.
		failures.Start(CFailures::Never, false);
		counted->Ask(host);
		failures.Stop();
		const std::int64_t places = failures.GetCount();
		// A counter that is hardly ever reached would let the sweep pass without having tested
		// anything.
		ASSERT_GT(places, 5);

		const char* const wanted = std::getenv("SEMBRA_TRIALS");
		// SEMBRA_TRIALS replaces the usual number in each sweep. More than 4 * places would only
		// repeat trials, for a place has four variants: later ones fail or not, and the host
		// accepts or not.
		const std::int64_t trials =
			std::min<std::int64_t>(wanted != nullptr ? std::atoi(wanted) : usualTrials, 4 * places);
		for (std::int64_t i = 0; i < trials && !HasFailure(); ++i) {
			// Spreads the trials evenly: 100 trials over 1000 places fail at 0, 10, 20 and so on
			// up to 990. At the upper limit of 4 * places this is i / 4, so four neighbouring
			// trials share a place, and the remainders of i below give each of them another
			// variant.
			const std::int64_t place = i * places / trials;
			SCOPED_TRACE("trial " + std::to_string(i) + ", at " + std::to_string(place) + " of " +
			             std::to_string(places));
			failAndAskAgain(failures, *makeEngine(),
			                {.Place = place, .DoLaterOnesFail = i % 2 == 1, .IsAccepted = i % 4 >= 2});
		}
	}

private:
	struct CTrial {
		std::int64_t Place;
		// As when memory stays full: whatever runs after the first failure, such as its handling,
		// meets the next one.
		bool DoLaterOnesFail;
		bool IsAccepted; // by the host, if it is asked
	};

	const std::uint32_t usualStep = CSembraHeap::AllocationsInStep;
	std::vector<std::byte> expected;
	std::set<std::size_t> expectedErrors;

	void failAndAskAgain(CFailures& failures, CAskedEngine& engine, CTrial trial)
	{
		CFailingHost host;
		host.AcceptsFailures = trial.IsAccepted;
		bool isAnswered = false;
		// Started right before the request and stopped right after it on each way out, since the
		// checks and the test framework allocate too and would be counted or fail with it.
		failures.Start(trial.Place, trial.DoLaterOnesFail);
		// A failure may reach the caller as one of the three types below. Any other exception goes
		// on and fails the test, but the counter is global and has to be stopped first.
		try {
			engine.Ask(host);
			isAnswered = true;
		} catch (const CMemoryException&) {
		} catch (const std::bad_alloc&) {
		} catch (const CHostFailure&) {
		} catch (...) {
			failures.Stop();
			throw;
		}
		failures.Stop();

		EXPECT_TRUE(engine.IsSound());
		// Between requests there is no current memory manager and no engine context, for which
		// GetCurrentEngineContext() throws. A failed request must have unwound both.
		EXPECT_EQ(CMemoryManagerSwitcher::CurrentManager(), nullptr);
		EXPECT_THROW(GetCurrentEngineContext(), CInternalException);
		// Fewer errors are fine, as a request that breaks off hears of less, but a new one is not.
		// std::ranges::includes needs sorted ranges, which sets are.
		EXPECT_TRUE(std::ranges::includes(expectedErrors, host.OtherErrors)) << "one failure has led to another";
		// An answer that came back in spite of the failure may differ from the expected one in two
		// cases: the host agreed to it, or the engine tells of it.
		if (isAnswered) {
			const bool isAsEver = engine.DescribeAnswer() == expected;
			EXPECT_TRUE(isAsEver || host.HasAcceptedFailure || engine.TellsOfFailure())
				<< "the host was not told of the failure";
		}
		CFailingHost nextHost;
		engine.Ask(nextHost);
		EXPECT_TRUE(engine.DescribeAnswer() == expected) << "the next request has other results";

		// From place 0 on each allocation fails, whichever counter the sweep uses, so one made
		// during the destruction is counted and also meets a failure. The answer is still held, so
		// it is the engine that goes.
		processAllocations.Start(0, true);
		engine.ReleaseEngine();
		processAllocations.Stop();
		EXPECT_EQ(processAllocations.GetCount(), 0) << "a destructor allocates";
	}
};

} // namespace

TEST_F(CFailingRequest, LeavesNoTraceWhenAHeapIsFull)
{
	// With a step of one allocation, OnMemoryStep gives heapAllocations the finest places that it
	// can have.
	CSembraHeap::AllocationsInStep = 1;
	Sweep(heapAllocations, 100);
}

TEST_F(CFailingRequest, LeavesNoTraceWhenTheProcessHasNoMemory)
{
	Sweep(processAllocations, 100);
	// This engine and the next are not in Sweep(), since their Ask() ignores the host: the other
	// two counters would find no place, and SweepRequest would fail its check of the count.
	SweepRequest(processAllocations, 50,
	             [] { return std::make_unique<CAskedCollocationEngine>(u"the central banks", u"центральные банки"); });
	// It has neither a heap of limited size nor a host that could fail.
	SweepRequest(processAllocations, 100, [] {
		return std::make_unique<CAskedLanguageDetector>(
			u"The old man saw 2 cats and a dog.|Девочка читает книгу в саду.|The end|Кот");
	});
}

// OnMemoryStep goes through hear() as well, so the host also throws there, at the usual step.
TEST_F(CFailingRequest, LeavesNoTraceWhenTheHostThrows) { Sweep(notices, 100); }

TEST_F(CFailingRequest, LeavesWhatAnUpdateCannotRenew)
{
	CSembraHeap::AllocationsInStep = 1;
	// Each trial translates and edits anew, and then fails in the update. IsSound() is checked
	// even if the update threw, and the second update has to renew whatever the first left old.
	for (CFailures* const failures : {&heapAllocations, &processAllocations, &notices})
		SweepRequest(*failures, 30, [] { return std::make_unique<CAskedUpdate>(); });
}

// It would find the engine in the midst of its work.
TEST(Request, IsRefusedWhileTheSameEngineCallsItsHost)
{
	// Asks the engine again from within its own callbacks. It derives from CFailingHost because
	// Ask() takes that type; no counter is started here, so nothing is made to fail.
	struct CAskingHost : CFailingHost {
		CAskedEngine& Engine;
		std::unique_ptr<CAskedEngine> OtherEngine;
		int RefusalCount = 0;

		CAskingHost(CAskedEngine& engine, std::unique_ptr<CAskedEngine> otherEngine)
			: Engine(engine), OtherEngine(std::move(otherEngine))
		{
		}
		void OnSentence(CPosition, CPosition, TEngineStage) override { ask(); }
		void OnNotice(CPosition, CPosition, CPosition, CPosition, TEngineStage) override { ask(); }

	private:
		void ask()
		{
			CFailingHost nobody;
			EXPECT_THROW(Engine.Ask(nobody), CInternalException);
			EXPECT_THROW(Engine.Initialize(), CInternalException);
			// Another engine may work at this moment, which is tried once, in the first callback.
			// The host given to it is a plain one and does not come back here.
			if (RefusalCount++ == 0)
				OtherEngine->Ask(nobody);
		}
	};
	LoadLanguage(English);
	constexpr std::u16string_view text = u"The cat sees the bank. It sleeps.";
	// These engines pass the host on in Ask(). The detector and the collocation engine get none,
	// so nothing could ask them from within.
	const std::function<std::unique_ptr<CAskedEngine>()> makers[] = {
		[&] { return std::make_unique<CAskedAnalysisEngine>(std::u16string(text), TAnalysisResultKind::SemanticTree); },
		[&] { return std::make_unique<CAskedTranslationEngine>(std::u16string(text)); },
		[&] { return std::make_unique<CAskedTranslationWorker>(std::u16string(text)); },
		[] { return std::make_unique<CAskedUpdate>(); },
		[] { return std::make_unique<CAskedParallelEngine>(u"The boy sees the bank.", u"Мальчик видит берег."); }};
	for (const auto& makeEngine : makers) {
		const std::unique_ptr<CAskedEngine> untroubled = makeEngine(), engine = makeEngine();
		CFailingHost nobody;
		untroubled->Ask(nobody);
		CAskingHost host(*engine, makeEngine());
		engine->Ask(host);
		EXPECT_GT(host.RefusalCount, 0);
		EXPECT_TRUE(engine->DescribeAnswer() == untroubled->DescribeAnswer());
	}
}

namespace {

// Fills the heap of the first sentence while its translation is being made.
class CHeapFillingHost : public IEngineProgressCallback {
public:
	// With the default place it only counts, unless the count should reach INT_MAX.
	explicit CHeapFillingHost(int place = INT_MAX) : place(place) {}
	int GetAllocationCount() const { return allocationCount; }

	void OnSentence(CPosition, CPosition, TEngineStage stage) override
	{
		// The comparison adds 1 or 0, so the sentences are counted by their analysis. A notice of
		// any stage but translation turns the flag off again.
		sentenceCount += stage == TEngineStage::Analysis;
		isTranslating = stage == TEngineStage::Translation;
	}
	bool OnMemoryStep() override
	{
		// The order of the conditions matters: allocationCount grows only while the first sentence
		// is being translated, so places are counted from there. The test for equality lets one
		// step throw and those after it go through.
		if (isTranslating && sentenceCount == 1 && allocationCount++ == place)
			ThrowMemoryException();
		return true;
	}

private:
	const int place;
	int sentenceCount = 0;
	int allocationCount = 0;
	bool isTranslating = false;
};

} // namespace

TEST_F(CFailingRequest, LeavesASentenceWhoseTranslationFillsTheHeapAndTranslatesTheNext)
{
	CSembraHeap::AllocationsInStep = 1;
	// Each run makes its engine and documents anew, so that places counted in the untroubled run
	// also fit the runs that fail.
	const auto translate = [](CHeapFillingHost& host) {
		const auto engine = CreateObject<ITranslationEngine>(u"TranslationEngine");
		engine->Initialize(English, Russian);
		const auto pair = CreateObject<Text::IParallelDocument>(u"Sembra.Text.ParallelDocument");
		pair->SetDocument(Text::DS_Source, MakeDocument(u"The girl that reads a book sleeps. The cat sleeps."));
		const auto translation = CreateObject<ITranslation>(u"Translation");
		translation->SetDocument(pair);
		engine->TranslateWithProgress(*translation, &host);
		return GetText(*pair->GetDocument(Text::DS_Target));
	};
	CHeapFillingHost untroubled;
	ASSERT_EQ(translate(untroubled), "Девочка, которая читает книгу, спит. Кошка спит.|");
	constexpr int trialCount = 10;
	for (int trial = 0; trial < trialCount; ++trial) {
		// The division comes first and rounds down: 1234 steps would give the places 0, 123, 246
		// and so on up to 1107, which stays below the count.
		CHeapFillingHost host(untroubled.GetAllocationCount() / trialCount * trial);
		EXPECT_EQ(translate(host), "The girl that reads a book sleeps. Кошка спит.|");
	}
}

// The work is done for texts of different length, when the caches are filled.
template <class TWork>
static void expectNothingLeft(std::u16string_view sentences, TWork work)
{
	// Returns how many blocks of operator new are alive after the work. The text is moved on, so
	// its block belongs to the work and should be gone with it.
	const auto countBlocksAfter = [&](int repeatCount) {
		std::u16string text;
		for (int i = 0; i < repeatCount; ++i)
			text += sentences;
		work(std::move(text));
		return liveBlockCount;
	};
	// The first run may fill caches, the second must add nothing. One block left for each
	// repetition would make the second count 32 higher.
	const std::int64_t withFilledCaches = countBlocksAfter(16);
	EXPECT_EQ(countBlocksAfter(32), withFilledCaches);
}

TEST(Request, LeavesNothingOfItsSentencesInTheEngine)
{
	LoadLanguage(English);
	const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(English);
	for (const auto kind : {TAnalysisResultKind::SemanticTree, TAnalysisResultKind::BestSyntacticTree}) {
		expectNothingLeft(u"The girl sees a cat and a dog. She sleeps. ", [&](std::u16string text) {
			const auto document = MakeDocument(std::move(text));
			engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), {.ResultKind = kind});
		});
	}

	const auto parallelEngine = CreateObject<IParallelAnalysisEngine>(u"IParallelAnalysisEngine");
	parallelEngine->Initialize(English, Russian);
	// Made outside the lambda and so alive at both counts, where it cancels out.
	const auto translation = MakeDocument(u"Девочка видит кошку.");
	expectNothingLeft(u"The girl sees a cat. The old dog sleeps. ", [&](std::u16string text) {
		const auto document = MakeDocument(std::move(text));
		parallelEngine->AnalyzePair({*document, *document->GetBegin(), *document->GetEnd()},
		                            {*translation, *translation->GetBegin(), *translation->GetEnd()});
	});

	const auto detector = CreateObject<ILanguageDetector>(u"LanguageDetector");
	const std::uint16_t languages[] = {English, Russian};
	detector->SetLanguages(languages);
	expectNothingLeft(u"The girl sees a cat. Девочка спит. ", [&](std::u16string text) {
		const auto document = MakeDocument(std::move(text));
		detector->DetectLanguages(*document);
		detector->DetectLanguageShares(*document);
	});

	const auto collocationEngine = CreateObject<ICollocationMatchEngine>(u"Sembra.Engine.CollocationMatchEngine");
	collocationEngine->Initialize(English, Russian);
	expectNothingLeft(u"The girl sees a cat. ", [&](std::u16string text) {
		const CUnicodeString ofGirl[] = {u"Девочка видит кошку."};
		collocationEngine->Analyze(text, ofGirl, {.AnalyzeAsPair = true, .AlignVariables = true});
	});

	const auto translationEngine = CreateObject<ITranslationEngine>(u"TranslationEngine");
	translationEngine->Initialize(English, Russian);
	expectNothingLeft(u"The girl sees a cat. The old dog sleeps. ", [&](std::u16string text) {
		const auto pair = CreateObject<Text::IParallelDocument>(u"Sembra.Text.ParallelDocument");
		pair->SetDocument(Text::DS_Source, MakeDocument(std::move(text)));
		const auto translation = CreateObject<ITranslation>(u"Translation");
		translation->SetDocument(pair);
		translationEngine->Translate(*translation);
	});
}
