// A request may fail wherever it allocates and wherever it calls its host. These tests make it fail at one such place
// after the other, and ask the same engine again. They use the engine as a host does, so they cover every stage that it
// has. They are a program of their own because they replace operator new.
//
// SEMBRA_TRIALS=100000 in the environment leaves out no place, and takes much longer.

#include "context/EngineContext.h"
#include "foundation/EngineHeap.h"
#include "sembra/AnalysisEngine.h"
#include "support/Morphology.h"
#include "text/DocumentView.h"

using namespace SembraEngine;

namespace {

// Counts the places of some kind that a request comes to, and says at which of them it fails.
class CFailures {
public:
	static constexpr std::int64_t Never = INT64_MAX;

	void Start(std::int64_t firstFailing, bool doLaterOnesFail)
	{
		count = 0;
		first = firstFailing;
		last = doLaterOnesFail ? Never : firstFailing;
		isOn = true;
	}
	void Stop() { isOn = false; }
	std::int64_t GetCount() const { return count; }

	bool FailsHere()
	{
		if (!isOn)
			return false;
		const std::int64_t place = count++;
		return first <= place && place <= last;
	}

private:
	bool isOn = false;
	std::int64_t count = 0;
	std::int64_t first = Never;
	std::int64_t last = Never;
};

constinit CFailures heapAllocations, processAllocations, notices;
constinit std::int64_t liveBlockCount = 0; // of the process

struct CHostFailure {};

class CFailingHost : public IEngineProgressCallback {
public:
	bool AcceptsFailures = false;
	bool HasAcceptedFailure = false;
	std::set<std::size_t> OtherErrors; // hashes of their texts: a sentence may fail by itself, each time alike

	void OnSentence(CPosition, CPosition, TEngineStage) override { hear(); }
	void OnNotice(CPosition, CPosition, CPosition, CPosition, TEngineStage) override { hear(); }
	void OnMessage(std::u16string_view) override { hear(); }
	void OnOutOfMemory() override { hear(); }
	bool OnProgress(int) override { return hear(), true; }
	bool OnMemoryStep() override
	{
		if (heapAllocations.FailsHere())
			ThrowMemoryException();
		return hear(), true;
	}
	bool OnUnexpectedError() override { return hear(), accept(); }
	bool OnError(const CException& error) override
	{
		hear();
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

class CFailingRequest : public testing::Test {
protected:
	static constexpr std::uint16_t English = 0x0409;

	~CFailingRequest() override { CSembraHeap::AllocationsInStep = usualStep; }

	// Syntax takes longer than words, and so gets a shorter text and fewer trials.
	void Sweep(CFailures& failures, int usualTrials)
	{
		sweepRequest(failures, usualTrials);
		resultKind = TAnalysisResultKind::BestTreeAndGraph;
		document = MakeDocument(u"Old cats and dogs sleep. Sees xyzzy the.");
		sweepRequest(failures, usualTrials / 2);
	}

private:
	void sweepRequest(CFailures& failures, int usualTrials)
	{
		const CPtr<IAnalysisEngine> untroubled = createEngine(); // also keeps the dictionary loaded
		CFailingHost host;
		expected = describe(analyse(*untroubled, host));
		expectedErrors = host.OtherErrors;

		const CPtr<IAnalysisEngine> counted = createEngine();
		failures.Start(CFailures::Never, false);
		analyse(*counted, host);
		failures.Stop();
		const std::int64_t places = failures.GetCount();
		ASSERT_GT(places, 5);

		const char* const wanted = std::getenv("SEMBRA_TRIALS");
		const std::int64_t trials =
			std::min<std::int64_t>(wanted != nullptr ? std::atoi(wanted) : usualTrials, 4 * places);
		for (std::int64_t i = 0; i < trials && !HasFailure(); ++i) {
			const std::int64_t place = i * places / trials;
			SCOPED_TRACE("trial " + std::to_string(i) + ", at " + std::to_string(place) + " of " +
			             std::to_string(places));
			failAndAskAgain(failures, {.Place = place, .DoLaterOnesFail = i % 2 == 1, .IsAccepted = i % 4 >= 2});
		}
	}

	struct CTrial {
		std::int64_t Place;
		bool DoLaterOnesFail;
		bool IsAccepted; // by the host, if it is asked
	};

	const std::uint32_t usualStep = CSembraHeap::AllocationsInStep;
	TAnalysisResultKind resultKind = TAnalysisResultKind::SemanticTree;
	CPtr<Text::ITextDocument> document = MakeDocument(
		u"The old man (a teacher) saw 2 cats and a dog. She said: \"It sleeps.\"|Mr. Smith reads xyzzy-books");
	std::vector<std::byte> expected;
	std::set<std::size_t> expectedErrors;

	// Each trial has a new one, so that it also fails while caches are filled.
	static CPtr<IAnalysisEngine> createEngine()
	{
		LoadLanguage(English);
		const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
		engine->Initialize(English);
		return engine;
	}

	CAnalysisResults analyse(IAnalysisEngine& engine, CFailingHost& host) const
	{
		const AnalysisParameters everything = {.ResultKind = resultKind,
		                                       .Translate = true,
		                                       .ExportSemantemes = true,
		                                       .ExportGrammaticalInfo = true,
		                                       .MatchCollocations = true,
		                                       .TwoPass = true,
		                                       .AttachLexicalResult = true};
		CArray<CDebugAttributes> attributes;
		return engine.AnalyzeWithDebugAttributes(*document, *document->GetBegin(), *document->GetEnd(), everything,
		                                         attributes, &host);
	}

	// What is the same each time that a sentence is analysed.
	static void write(CArchive& archive, const ISemanticSentence* sentence)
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
			for (const int number : {link->GetParent().GetId(), link->GetChild().GetId(), int{link->GetSurfaceSlot()},
			                         int{link->GetSemanticSlot()}})
				archive.WriteValue(number);
		}
	}

	static std::vector<std::byte> describe(const CAnalysisResults& results)
	{
		CMemoryBlobFile file;
		CArchive archive(file, TArchiveDirection::Storing);
		for (const AnalysisResultItem& result : results) {
			archive.WriteValue(result.BeginPosition->GetOffset());
			write(archive, result.Sentence.Get());
			write(archive, result.Translation.Get());
		}
		archive.Close();
		return file.Blob()->Bytes;
	}

	void failAndAskAgain(CFailures& failures, CTrial trial)
	{
		CPtr<IAnalysisEngine> engine = createEngine();
		CFailingHost host;
		host.AcceptsFailures = trial.IsAccepted;
		std::optional<CAnalysisResults> results;
		failures.Start(trial.Place, trial.DoLaterOnesFail);
		try {
			results = analyse(*engine, host);
		} catch (const CMemoryException&) {
		} catch (const std::bad_alloc&) {
		} catch (const CHostFailure&) {
		} catch (...) {
			failures.Stop();
			throw;
		}
		failures.Stop();

		EXPECT_EQ(CMemoryManagerSwitcher::CurrentManager(), nullptr);
		EXPECT_THROW(GetCurrentEngineContext(), CInternalException);
		EXPECT_TRUE(std::ranges::includes(expectedErrors, host.OtherErrors)) << "one failure has led to another";
		if (results) {
			const bool isAsEver = describe(*results) == expected;
			EXPECT_TRUE(isAsEver || host.HasAcceptedFailure) << "the host was not told of the failure";
		}
		CFailingHost nextHost;
		EXPECT_TRUE(describe(analyse(*engine, nextHost)) == expected) << "the next request has other results";

		processAllocations.Start(0, true);
		engine = nullptr;
		processAllocations.Stop();
		EXPECT_EQ(processAllocations.GetCount(), 0) << "a destructor allocates";
	}
};

} // namespace

TEST_F(CFailingRequest, LeavesNoTraceWhenAHeapIsFull)
{
	CSembraHeap::AllocationsInStep = 1;
	Sweep(heapAllocations, 100);
}

TEST_F(CFailingRequest, LeavesNoTraceWhenTheProcessHasNoMemory) { Sweep(processAllocations, 100); }

TEST_F(CFailingRequest, LeavesNoTraceWhenTheHostThrows) { Sweep(notices, 100); }

TEST(Request, LeavesNothingOfItsSentencesInTheEngine)
{
	constexpr std::uint16_t english = 0x0409;
	LoadLanguage(english);
	const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(english);
	const auto countBlocksAfter = [&](int repeatCount, TAnalysisResultKind kind) {
		{
			std::u16string text;
			for (int i = 0; i < repeatCount; ++i)
				text += u"The girl sees a cat and a dog. She sleeps. ";
			const auto document = MakeDocument(text);
			engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), {.ResultKind = kind});
		}
		return liveBlockCount;
	};
	for (const auto kind : {TAnalysisResultKind::SemanticTree, TAnalysisResultKind::BestSyntacticTree}) {
		const std::int64_t withFilledCaches = countBlocksAfter(3, kind);
		EXPECT_EQ(countBlocksAfter(6, kind), withFilledCaches);
	}
}

// --- The memory of the process, which is also that of the default manager

void* operator new(std::size_t size, const std::nothrow_t&) noexcept
{
	void* const block = processAllocations.FailsHere() ? nullptr : std::malloc(std::max<std::size_t>(size, 1));
	liveBlockCount += block != nullptr;
	return block;
}
void* operator new(std::size_t size)
{
	if (void* block = operator new(size, std::nothrow))
		return block;
	throw std::bad_alloc();
}
void* operator new[](std::size_t size) { return operator new(size); }
void* operator new[](std::size_t size, const std::nothrow_t&) noexcept { return operator new(size, std::nothrow); }
void operator delete(void* block) noexcept
{
	liveBlockCount -= block != nullptr;
	std::free(block);
}
void operator delete(void* block, std::size_t) noexcept { operator delete(block); }
void operator delete[](void* block) noexcept { operator delete(block); }
void operator delete[](void* block, std::size_t) noexcept { operator delete(block); }
