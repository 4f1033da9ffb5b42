/*
 * Tests requests and answers that travel as blobs between a sending engine and a worker engine.
 * The sender's splitter turns a document into one shared blob with the settings and one blob for
 * each chunk; the worker answers with a result blob, which is loaded alone or merged by the same
 * splitter. A watcher passed to the worker takes the place of the analysis stages and writes down
 * which settings are in force during the call, so its text shows what arrived and what was left
 * over. Temporary files are counted in a watched folder.
 */
#include "services/tasks/RequestBlobs.h"

#include "context/DictionaryFiles.h"
#include "context/PageContext.h"
#include "dictionary/statistics/UserFrequencyStatistics.h"
#include "dictionary_writer/UserDictionary.h"
#include "dictionary_writer/UserFrequencies.h"
#include "modules/compression/ZlibFile.h"
#include "services/analysis/AnalysisEngine.h"
#include "services/tasks/AnalysisResultsIteratorImpl.h"
#include "support/InstalledDictionary.h"
#include "support/Morphology.h"
#include "support/TinyGrammar.h"
#include "support/TreeEngine.h"
#include "support/WatchedFolder.h"
#include "text/DocumentView.h"

#include <sys/resource.h>
#include <thread>

namespace {

using TRequestBytes = std::vector<std::byte>;

// "0 The cat sleeps. | 16 ..."
std::string listMergedResults(IAnalysisResultsIterator& results)
{
	std::string text;
	for (results.Reset(); !results.IsAtEnd();) {
		CPtr<const ISemanticSentence> sentence;
		int offset = 0;
		results.GetNext(sentence, offset);
		text += (text.empty() ? "" : " | ") + std::to_string(offset) + " " +
		        (sentence ? Utf8Str(sentence->GetText()) : "none");
	}
	return text;
}

// The archive is closed before the blob is taken, so that the blob holds all that was written.
CPtr<CMemoryBlob> storeResults(IAnalysisResultsIterator& results)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	results.Serialize(archive);
	archive.Close();
	return file.Blob();
}

CPtr<IAnalysisResultsIterator> loadResults(const CPtr<CMemoryBlob>& blob)
{
	CMemoryBlobFile file(blob);
	CArchive archive(file, TArchiveDirection::Loading);
	auto results = CreateObject<IAnalysisResultsIterator>(u"SembraEngine.AnalysisResultsIteratorClass");
	results->Serialize(archive);
	return results;
}

// Tells what the engine is set up with while it analyses, and fails if it is asked to.
class CSetUpWatcher : public ISentenceStages {
public:
	std::string Seen;
	std::function<void()> Meanwhile;

	// Each call overwrites Seen. The option's value comes first without a space and each later
	// part brings its own, so with no such option the text is empty or begins with a space. The
	// null result means no analysis, yet the engine still gives back the pieces with their text,
	// as answer() shows.
	std::unique_ptr<IAnalysedSentences> Analyze(const CSentencePiece&, const AnalysisParameters& parameters) override
	{
		const CMemoryManagerSwitcher defaultManager;
		const CEngineContext& context = GetCurrentEngineContext();
		const CUserDictionary& userDictionary = context.Source().Dictionary->UserDictionary();
		const CUserFrequencyStatistics* const statistics = context.Source().UserStatistics.get();
		Seen = Utf8Str(context.Options.GetValue(u"Test", u"Word"));
		Seen += userDictionary.IsAttached() && userDictionary.ContainsLexemeText(u"Paris") ? " dictionary" : "";
		Seen += statistics != nullptr && statistics->GetUserKeyCount(5) == 8 ? " statistics" : "";
		for (int i = 0; i < context.PageContext().ActiveWeights().Count(); ++i)
			Seen += context.PageContext().ActiveWeights()[i] > 0 ? " topic" + std::to_string(i) : "";
		Seen += parameters.MaxStructuresCount == 4 ? " parameters" : "";
		Seen += context.IsLoggingOn() ? " log" : "";
		// These write their files only for Japanese.
		if (const COptionSection* const lexical = context.Options.FindSection(u"LexicalAnalysis")) {
			for (const COptionSection::CEntry& option : lexical->Entries())
				Seen += option.Key.starts_with(u"WordBreakNN") ? " " + Utf8Str(option.Key) : "";
		}
		if (Meanwhile)
			Meanwhile();
		return nullptr;
	}
};

class CRequests : public testing::Test {
protected:
	const CPtr<const ILanguage> language = LoadLanguage(English);
	// Declared before the worker, which gets a pointer to it: fields are destroyed in reverse
	// order.
	CSetUpWatcher watcher;
	const CPtr<IAnalysisEngine> worker = MakeObject<CAnalysisEngine>(&watcher);

	static CPtr<IAnalysisEngine> createSender(std::u16string_view settings = {})
	{
		const auto sender = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
		sender->Initialize(English, {}, settings);
		return sender;
	}
	// Takes one chunk the whole way: analysis into a blob, loading, listing. Chunks after the
	// first are ignored.
	std::string answer(const CRequestBlobs& request)
	{
		return listMergedResults(*loadResults(worker->AnalyzeToBlob(request.Shared, request.Chunks.at(0))));
	}
	// Runs without a request, so Seen then tells what the worker itself has kept.
	void analyseDirectly()
	{
		const auto document = MakeDocument(u"Cats sleep.");
		worker->Analyze(*document, *document->GetBegin(), *document->GetEnd(), {});
	}
};

// A request of a sender that had everything, and is gone with its files.
class CFullRequests : public CRequests {
protected:
	// The order of the fields matters. The grammar gets its topics before it is installed, the
	// request needs the installed dictionary, and the folder is watched only after the request
	// exists, so the sender's files are not counted.
	CTinyGrammar grammar;
	const CInstalledDictionary installed{withTopics(grammar)};
	const CRequestBlobs request = createRequest();
	const std::string everything = "sent dictionary statistics topic1 parameters";
	const CWatchedFolder folder;

private:
	static CTinyGrammar& withTopics(CTinyGrammar& grammar)
	{
		grammar.SetIdentity(u"tiny");
		for (const char16_t* const name : {u"Sport", u"Physics", u"Music"})
			grammar.Topics.Add({.Name = name});
		return grammar;
	}
	CRequestBlobs createRequest() const
	{
		// These files vanish on return, and the sender at the end of its block, so the blobs must
		// hold the contents and not the paths.
		const CTemporaryFile userPath, statisticsPath;
		DictionaryWriter::CUserDictionary user(grammar);
		user.Lexemes.Add({.Lemma = u"Paris"});
		user.Write(userPath.Name());
		DictionaryWriter::CUserFrequencies statistics;
		statistics.AddKey(5, 8);
		statistics.Write(statisticsPath.Name());
		const auto rules = CreateObject<ISegmentationRules>(u"SegmentationRules");
		// As a listed word, "cat." no longer ends a sentence, so the text comes back as one piece.
		// A sender without the rule gives two, the second at offset 13.
		rules->AddWord(u"cat.", English);
		const COptionsFile options("[Test]\r\nWord=sent");

		CRequestBlobs blobs;
		{
			const auto sender = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
			sender->Initialize(English, rules, options.Path, userPath.Name(), statisticsPath.Name());
			// Topics count from 0 in the order of withTopics(), so this is Physics and the watcher
			// writes topic1.
			sender->SetSelectedTopics(std::array{sender->GetAvailableTopics().at(1)});
			const auto document = MakeDocument(u"The old cat. The cat sleeps.");
			blobs = sender->CreateSplitter(document, {.MaxStructuresCount = 4})->CreateRequestBlobs();
		}
		// The path is kept per language, outside the sender. Once cleared, it cannot lead the
		// worker to the dictionary, which has to come out of the request.
		SetUserDictionaryPath(English, {});
		return blobs;
	}
};

TEST_F(CFullRequests, CarryAllThatTheSenderWasSetUpWith)
{
	const auto bare = createSender()->CreateSplitter(MakeDocument(u"The old cat. The cat sleeps."), {});
	EXPECT_EQ(answer(request), "0 The old cat. The cat sleeps.");
	EXPECT_EQ(watcher.Seen, everything);
	EXPECT_EQ(worker->GetLanguage(), English);
	// The second request brings little more than the language and the text, and nothing of the
	// first may show.
	EXPECT_EQ(answer(bare->CreateRequestBlobs()), "0 The old cat. | 13 The cat sleeps.");
	EXPECT_EQ(watcher.Seen, "");
}

TEST_F(CFullRequests, LeaveNothingBehindHoweverTheyEnd)
{
	const COptionsFile ownOptions("[Test]\nWord=own");
	for (const bool isFailing : {false, true}) {
		worker->Initialize(English, {}, ownOptions.Path);
		worker->SetSelectedTopics(std::array{worker->GetAvailableTopics().at(2)});
		watcher.Meanwhile = [&] {
			// The worker's own options file and three files unpacked from the request: options,
			// user dictionary and statistics.
			EXPECT_EQ(folder.CountFiles(), 4);
			Verify(!isFailing, "a sentence that fails");
		};
		if (isFailing)
			EXPECT_THROW(answer(request), CInternalException);
		else
			answer(request);
		EXPECT_EQ(folder.CountFiles(), 1);
		EXPECT_EQ(ISenseStore::Instance().GetUserDictionaryPath(English), u"");

		// The old callback would expect four files again and, in the failing round, throw again.
		watcher.Meanwhile = {};
		analyseDirectly();
		EXPECT_EQ(watcher.Seen, " topic2");
	}
}

// The first request's user dictionary is the one that is loaded, and later ones are compared with its file.
TEST_F(CFullRequests, ShareTheirUserDictionaryWhileOthersComeAndGo)
{
	CSemanticDictionaryPtr heldByAnother;
	// Taken during the first analysis, the pointer keeps that dictionary loaded after the request
	// has ended, so the second answer meets a loaded one.
	watcher.Meanwhile = [&] { heldByAnother = GetSemanticDictionary(English); };
	answer(request);
	answer(request);
	EXPECT_EQ(watcher.Seen, everything);
	heldByAnother.Release();
	{
		std::vector<std::jthread> threads;
		for (int i = 0; i < 3; ++i) {
			threads.emplace_back([this] {
				// Each thread has its own watcher and engine, because Seen is a plain string that
				// every call writes. The request is shared and only read.
				CSetUpWatcher ownWatcher;
				const CPtr<IAnalysisEngine> engine = MakeObject<CAnalysisEngine>(&ownWatcher);
				for (int round = 0; round < 10; ++round) {
					EXPECT_NO_THROW(engine->AnalyzeToBlob(request.Shared, request.Chunks[0]));
					EXPECT_EQ(ownWatcher.Seen, everything);
				}
			});
		}
	}
	EXPECT_EQ(folder.CountFiles(), 0);
}

TEST_F(CRequests, NeverChooseFilesThatTheWorkerWrites)
{
	const CWatchedFolder folder;
	const std::string log = folder.Path / "engine.log";
	const std::filesystem::path profile = Utf8Str(MergePath(GetEXEDir(), u"AnalysisProfile_Custom.ini"));
	const std::string cases[] = {
		"[DocumentTranslation]\nLogFileName=" + log,
		"[documenttranslation]\r\n\t logFILEname\u00A0 = " + log + "\r\n",
		"[Analysis]\nSaveAllProfilesToIni=1",
		"[Quality]\nBadLinearOrderPenalty=-10\nSaveQualitiesChangedByIni=true",
		"[LexicalAnalysis]\nWordBreakNNGetInconsistenMarkup=1\nWordBreakNNSentLogsPath=" + log,
		"[LexicalAnalysis]\nWordBreakNNGetTrainingData=1\nWordBreakNNGetEstimates=1\nDebugLexicalAnalysis=1",
		"[LexicalAnalysis]\nWordBreakNNGetTrainingDataForPspBorder=1\nWordBreakNNGetDebugCounters=1",
		"[LexicalAnalysis]\nWordBreakNNBaseFolder=" + folder.Path.string(),
	};
	for (const std::string& options : cases) {
		SCOPED_TRACE(options);
		// The added word has to arrive, which proves that single options were left out and not
		// that the whole file was lost.
		const COptionsFile settings(options + "\n[Test]\nWord=sent");
		const bool hadProfile = exists(profile);
		answer(createSender(settings.Path)->CreateSplitter(MakeDocument(u"Cats sleep."), {})->CreateRequestBlobs());
		EXPECT_EQ(watcher.Seen, "sent");
		EXPECT_EQ(folder.CountFiles(), 1);
		EXPECT_EQ(exists(profile), hadProfile);
	}
}

// Paragraphs of 1000 characters; each begins with a sentence.
CPtr<Text::ITextDocument> makeDocumentOfThousands(int paragraphs)
{
	std::u16string text;
	// 11 characters of text, 988 spaces and the paragraph end make 1000, so paragraph n, counted
	// from 0, begins at 1000 * n.
	while (paragraphs-- > 0)
		text += u"Cats sleep." + std::u16string(988, u' ') + u"|";
	return MakeDocument(text);
}

TEST_F(CRequests, CoverTheirRangeWithoutGaps)
{
	const auto document = makeDocumentOfThousands(9);
	const auto sender = createSender();
	const auto splitterOf = [&](int begin, int end) {
		return sender->CreateSplitter(document, {},
		                              document->GetRange(*document->GetPosition(begin), *document->GetPosition(end)));
	};
	// The limit acts as a lower bound here: a chunk ends at the first paragraph end that gives it
	// that many characters, and a shorter rest joins the last chunk. From 500 with limit 1000, the
	// border at 1000 gives only 500, so the first chunk goes on to 2000. In 500-2300 the rest of
	// 300 is not split off. With -1 the chunks come to 2000 characters.
	const struct {
		int Begin, End, Limit;
		std::string Ranges;
	} cases[] = {{0, 3000, -1, "0-3000 "},
	             {500, 2300, 1000, "500-2300 "},
	             {500, 4000, 1000, "500-2000 2000-3000 3000-4000 "},
	             {1000, 9000, -1, "1000-3000 3000-5000 5000-7000 7000-9000 "}};
	for (const auto& [begin, end, limit, expected] : cases) {
		std::string ranges;
		for (const auto& range : splitterOf(begin, end)->SplitToRanges(limit)) {
			ranges += std::to_string(range->GetBegin()->GetOffset()) + "-" +
			          std::to_string(range->GetEnd()->GetOffset()) + " ";
		}
		EXPECT_EQ(ranges, expected);
	}
	// The offsets in the answer are those of the document, not of the range. The range begins in
	// the spaces of the first paragraph, so that paragraph's sentence is not in it.
	const CRequestBlobs request = splitterOf(500, 2500)->CreateRequestBlobs();
	EXPECT_EQ(request.ChunkLengths, CArray<int>{2000});
	EXPECT_EQ(answer(request), "1000 Cats sleep. | 2000 Cats sleep.");

	EXPECT_THROW(splitterOf(5, 5)->CreateRequestBlobs(), CInternalException);
	EXPECT_THROW(sender->CreateSplitter({}, {}), CInternalException);
	EXPECT_THROW(sender->CreateSplitter(MakeDocument(u"other"), {}, document->GetRootBlock()->GetRange()),
	             CInternalException);
}

TEST_F(CRequests, AreMergedOnceAndOnlyWithTheirOwnAnswers)
{
	const auto splitter = createSender()->CreateSplitter(makeDocumentOfThousands(7), {});
	const CRequestBlobs request = splitter->CreateRequestBlobs();
	ASSERT_EQ(request.ChunkLengths, (CArray<int>{2000, 2000, 3000}));
	const auto first = worker->AnalyzeToBlob(request.Shared, request.Chunks[0]);
	const auto last = worker->AnalyzeToBlob(request.Shared, request.Chunks[2]);
	const auto merge = [&](CArray<CPtr<CMemoryBlob>> answers) { return splitter->MergeResultBlobs(answers); };

	EXPECT_THROW(merge({first, last}), CInternalException);
	// Every answer has to stand at the place of its own chunk; the right answers in another order
	// are refused. The refusals leave the splitter usable, since the merge below succeeds.
	EXPECT_THROW(merge({first, first, last}), CCheckException);
	EXPECT_THROW(merge({last, nullptr, first}), CCheckException);
	EXPECT_THROW(merge({first, request.Chunks[1], last}), CCheckException);
	// Null stands for an answer that never came. The sentences at 2000 and 3000 are then missing,
	// and the later ones keep their offsets.
	const auto merged = merge({first, nullptr, last});
	EXPECT_EQ(listMergedResults(*merged),
	          "0 Cats sleep. | 1000 Cats sleep. | 4000 Cats sleep. | 5000 Cats sleep. | 6000 Cats sleep.");
	// Agrees with five sentences of two words each; it is not a number of characters.
	EXPECT_EQ(merged->GetTotalLength(), 10);
	EXPECT_THROW(merge({first, nullptr, last}), CInternalException);
}

TEST_F(CRequests, ResultsAreWrittenFirstAndThenRead)
{
	const CWatchedFolder folder;
	{
		const auto empty = MakeObject<CAnalysisResultsIteratorImpl>();
		// An iterator is filled first and read later: reading before RewindForReading() and adding
		// after it both throw.
		EXPECT_THROW(empty->Reset(), CInternalException);
		EXPECT_THROW(empty->AppendResult({}), CInternalException);
		empty->RewindForReading();
		EXPECT_TRUE(loadResults(storeResults(*empty))->IsAtEnd());
		EXPECT_THROW(empty->AppendSentence(nullptr, 0), CInternalException);

		const auto part = MakeObject<CAnalysisResultsIteratorImpl>(),
				   whole = MakeObject<CAnalysisResultsIteratorImpl>();
		for (const AnalysisResultItem& result : CTreeEngine().Analyze("The cat sleeps. Dogs sleep."))
			part->AppendResult(result);
		part->AppendSentence(nullptr, 40);
		part->RewindForReading();
		whole->AppendResults(*part);
		whole->AppendResults(*part);
		whole->RewindForReading();
		const auto loaded = loadResults(storeResults(*whole));
		const std::string once = "0 The cat sleeps. | 16 Dogs sleep. | 40 none";
		EXPECT_EQ(listMergedResults(*loaded), once + " | " + once);
		EXPECT_EQ(loaded->GetTotalLength(), 10);
	}
	EXPECT_EQ(folder.CountFiles(), 0);
}

TRequestBytes inflateRequest(const CPtr<CMemoryBlob>& blob)
{
	CMemoryBlobFile file(blob);
	Zlib::CZlibFile compressed(file, TArchiveDirection::Loading);
	TRequestBytes bytes(compressed.GetLength());
	compressed.Read(bytes.data(), static_cast<int>(bytes.size()));
	return bytes;
}

CPtr<CMemoryBlob> deflateRequest(const CPtr<CMemoryBlob>& plain)
{
	CMemoryBlobFile file;
	Zlib::CZlibFile compressed(file, TArchiveDirection::Storing);
	compressed.Write(plain->Bytes.data(), static_cast<int>(plain->Bytes.size()));
	compressed.Close();
	return file.Blob();
}

long getPeakMegabytes()
{
	// On Linux ru_maxrss is in kilobytes. It is a peak that never falls, so the test compares two
	// readings.
	rusage usage;
	getrusage(RUSAGE_SELF, &usage);
	return usage.ru_maxrss / 1024;
}

TEST_F(CRequests, ThatAreDamagedAreRefusedOrSound)
{
	const auto rules = CreateObject<ISegmentationRules>(u"SegmentationRules");
	rules->AddWord(u"etc.", English);
	const COptionsFile anyFile("[A]\nB=1");
	const auto document = MakeDocument(u"Cats sleep. Dogs sleep.");
	const auto shared = WriteSharedRequestBlob({English, {}, rules, document, {}}, {anyFile.Path, {}, {}});
	// None of these files is a real dictionary or real statistics, which is enough for reading a
	// request; the analyses use the blob without them.
	const auto withFiles =
		WriteSharedRequestBlob({English, {}, rules, document, {1, 2}}, {anyFile.Path, anyFile.Path, anyFile.Path});
	const auto chunk = WriteChunkRequestBlob({0, document->GetLength()});
	const auto result = worker->AnalyzeToBlob(shared, chunk);

	using TBlob = const CPtr<CMemoryBlob>&;
	const auto read = [](TBlob sharedBlob, TBlob chunkBlob) {
		const CReceivedRequest request = ReadAnalysisRequestBlobs(sharedBlob, chunkBlob);
		EXPECT_GT(request.Begin->GetDistanceTo(*request.End), 0);
	};
	// A changed byte in a packed blob may be caught while unpacking. "shared, inside" changes the
	// unpacked bytes and packs them again, so the damage reaches the reading of the fields.
	const struct {
		const char* Name;
		TRequestBytes Whole;
		std::function<void(TBlob)> Use;
	} cases[] = {
		{"shared", withFiles->Bytes, [&](TBlob blob) { read(blob, chunk); }},
		{"shared, inside", inflateRequest(withFiles), [&](TBlob blob) { read(deflateRequest(blob), chunk); }},
		{"chunk", chunk->Bytes, [&](TBlob blob) { worker->AnalyzeToBlob(shared, blob); }},
		{"result", result->Bytes, [](TBlob blob) { listMergedResults(*loadResults(blob)); }},
	};
	const CWatchedFolder folder;
	const long peakBefore = getPeakMegabytes();
	for (const auto& [name, whole, use] : cases) {
		SCOPED_TRACE(name);
		for (std::size_t place = 0; place < whole.size(); ++place) {
			EXPECT_THROW(use(MakeObject<CMemoryBlob>(TRequestBytes(whole.begin(), whole.begin() + place))),
			             CCheckException)
				<< place;
			// A changed byte may pass unnoticed, so no exception is demanded; one of another type
			// still fails the test. The values flip the lowest bit, all bits but the highest, and
			// all bits.
			for (const int change : {0x01, 0x7F, 0xFF}) {
				const auto damaged = MakeObject<CMemoryBlob>(whole);
				damaged->Bytes[place] ^= std::byte(change);
				try {
					use(damaged);
				} catch (const CCheckException&) {
				}
			}
		}
		EXPECT_NO_THROW(use(MakeObject<CMemoryBlob>(whole)));
	}
	// A changed count asks for gigabytes; the sanitizers keep some hundred megabytes of what was freed.
	EXPECT_LT(getPeakMegabytes() - peakBefore, 600);
	EXPECT_THROW(read(shared, WriteChunkRequestBlob({1, document->GetLength()})), CCheckException);

	constexpr std::uint16_t german = 0x0407; // there is no dictionary
	EXPECT_THROW(worker->AnalyzeToBlob(WriteSharedRequestBlob({german, {}, rules, document, {}}, {}), chunk),
	             CFileException);
	// The failed request must not have changed the worker's language or left it unable to analyse.
	EXPECT_EQ(worker->GetLanguage(), English);
	analyseDirectly();
	EXPECT_EQ(folder.CountFiles(), 0);
}

} // namespace
