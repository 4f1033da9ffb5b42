/*
 * Checks how the engine divides a document into sentences, reports to its host, keeps to memory
 * limits and carries on after failures. Most tests put CStages in the place of syntax and meaning:
 * its function decides what becomes of each piece, and without an analysis a result has only its
 * words. CHost turns the calls it gets into one line of text, so a test can compare their order,
 * and the fixture clears that line before each request made through it. An engine must be
 * initialised before it analyses, and may be initialised again with other options. The last tests
 * compare whole engines on several threads and check how second-pass results replace earlier ones.
 */
#include "services/analysis/AnalysisEngine.h"
#include "support/Languages.h"

#include "context/AnalysisStatistics.h"
#include "context/DictionaryFiles.h"
#include "services/analysis/FragmentAnalysis.h"
#include "support/Morphology.h"
#include "text/DocumentView.h"

#include <thread>

using namespace SembraEngine;

namespace {

// Writes down what it hears.
class CHost : public IEngineProgressCallback {
public:
	std::string Heard;
	int LastPercent = INT32_MAX; // where it has enough
	// Answers for expected and unexpected errors alike. With false the failure leaves Analyze as
	// an exception.
	bool AcceptsErrors = true;

	void OnSentence(CPosition begin, CPosition end, TEngineStage stage) override
	{
		hear((stage == TEngineStage::PageStart ? "page " : "") + std::to_string(begin->GetOffset()) + "-" +
		     std::to_string(end->GetOffset()));
	}
	bool OnProgress(int percent) override
	{
		hear(std::to_string(percent) + "%");
		// The first report that reaches LastPercent is answered with no, so with 40 the engine
		// hears yes up to 39%.
		return percent < LastPercent;
	}
	bool OnError(const CException&) override
	{
		hear("error");
		return AcceptsErrors;
	}
	bool OnUnexpectedError() override
	{
		hear("unexpected error");
		return AcceptsErrors;
	}
	void OnOutOfMemory() override { hear("out of memory"); }

private:
	void hear(const std::string& text) { Heard += (Heard.empty() ? "" : ", ") + text; }
};

// In place of syntax and meaning: does what a test says for each piece of text.
class CStages : public ISentenceStages {
public:
	std::function<std::unique_ptr<IAnalysedSentences>(const CSentencePiece&)> Do;

	std::unique_ptr<IAnalysedSentences> Analyze(const CSentencePiece& piece, const AnalysisParameters&) override
	{
		// Without a function there is no analysis, and the engine makes do with the words of the
		// piece.
		return Do ? Do(piece) : nullptr;
	}
};

// A piece without sentences that ends early.
class CShortPiece : public IAnalysedSentences {
public:
	explicit CShortPiece(int end) : end(end) {}

	// The engine takes up the text again at this place, so it decides how a sentence is cut into
	// pieces.
	int GetEnd() const override { return end; }
	int GetCount() const override { return 0; }
	int GetWordCount(int) const override { return 0; }
	bool IsCorrectlyAnalysed(int) const override { return false; }
	// Asks the virtual GetCount, so a derived piece with one sentence gets the right answer
	// without overriding this too.
	int Interpret() override { return GetCount(); }
	SentenceResult Export(int) override { return {}; }
	CPtr<ISemanticSentence> Translate(int) override { return {}; }

private:
	const int end;
};

// The same with a sentence that can't be translated.
class CUntranslatablePiece : public CShortPiece {
public:
	CUntranslatablePiece(const CSentencePiece& piece, int end) : CShortPiece(end), piece(piece) {}

	int GetCount() const override { return 1; }
	// Builds a real result from the words, up to the end this piece claims and not the one it was
	// offered, so that the texts of successive pieces don't overlap.
	SentenceResult Export(int) override { return *BuildLexicalOnlyResult(piece.Fragment, piece.Begin, GetEnd(), {}); }
	CPtr<ISemanticSentence> Translate(int) override { GenerateInternalError("a translation with a fault"); }

private:
	const CSentencePiece piece;
};

// The same with a sentence whose export or translation needs much memory.
class CGreedyPiece : public CUntranslatablePiece {
public:
	enum TStep { InExport, InTranslation };
	CGreedyPiece(const CSentencePiece& piece, TStep step) : CUntranslatablePiece(piece, piece.End), step(step) {}

	SentenceResult Export(int index) override
	{
		// With 4 bytes to an int this is 4 MB, well above the 1 MB the test allows. In the other
		// step a single element is taken, so only the chosen step fails.
		const CArray<int> scratch(step == InExport ? 1 << 20 : 1);
		return CUntranslatablePiece::Export(index);
	}
	CPtr<ISemanticSentence> Translate(int) override
	{
		const CArray<int> scratch(step == InTranslation ? 1 << 20 : 1);
		return {};
	}

private:
	const TStep step;
};

class CAnalysis : public testing::Test {
protected:
	CStages stages;
	CHost host;
	// Declared after the stages because it is given their address. Members are destroyed in
	// reverse order, so the engine goes before the stages it uses.
	const CPtr<IAnalysisEngine> engine = createEngine();

	~CAnalysis() override
	{
		// Done here so that the files go even when a failed assertion ends a test early.
		for (const CUnicodeString& file : optionFiles)
			TempFile::Delete(file);
	}
	CPtr<IAnalysisEngine> createEngine()
	{
		LoadLanguage(English);
		return MakeObject<CAnalysisEngine>(&stages);
	}
	void initialize(std::string_view options)
	{
		const CUnicodeString& path = optionFiles.emplace_back(TempFile::New(u"options", u"ini"));
		// The temporary stream is closed at the end of the statement, so Initialize reads a
		// complete file.
		std::ofstream(Utf8Str(path)) << options;
		engine->Initialize(English, {}, path);
	}
	CAnalysisResults analyse(const CPtr<Text::ITextDocument>& document, const AnalysisParameters& parameters = {})
	{
		// What the host heard is then about the latest request alone.
		host.Heard.clear();
		return engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), parameters, &host);
	}

private:
	CArray<CUnicodeString> optionFiles;
};

// "0 The cat sleeps." for each result, at its place in the document.
std::string textOf(const CAnalysisResults& results)
{
	std::string text;
	for (const AnalysisResultItem& result : results) {
		text += text.empty() ? "" : " | ";
		text += std::to_string(result.BeginPosition->GetOffset()) + " " + Utf8Str(result.Sentence->GetText());
	}
	return text;
}

} // namespace

TEST_F(CAnalysis, GivesAResultForEachSentence)
{
	engine->Initialize(English);
	EXPECT_EQ(engine->GetLanguage(), English);
	const auto document = MakeDocument(u"The cat sees the dog.|  The dog sleeps. |Which book does the boy read?");
	const CAnalysisResults results = analyse(document, {.AttachLexicalResult = true});
	// Spaces around a sentence belong to no result: the second paragraph begins at 22, but its
	// sentence at 24.
	EXPECT_EQ(textOf(results), "0 The cat sees the dog. | 24 The dog sleeps. | 41 Which book does the boy read?");
	// Progress is the part of the page that is done: 21 of 71 positions give 30%, 39 give 55%. The
	// last report is 100% though the last sentence ends at 70.
	EXPECT_EQ(host.Heard, "page 0-71, 0-21, 30%, 24-39, 55%, 41-70, 100%");

	const ISemanticSentence& sentence = *results[1].Sentence;
	EXPECT_EQ(sentence.GetSentenceType(), ST_SemanticTree);
	EXPECT_TRUE(sentence.IsEmpty());
	// One more than there are words: 4 for three words, as it is 2 for the single "A" in a later
	// test.
	EXPECT_EQ(sentence.GetLogCoordsCount(), 4);
	EXPECT_EQ(sentence.GetLexicalResult()->GetBegin(), 24);
	EXPECT_EQ(sentence.GetLexicalResult()->GetEnd(), 39);
	EXPECT_EQ(results[1].Translation, nullptr);

	// A part of the document; and nothing at all.
	const CAnalysisResults part = engine->Analyze(*document, *document->GetPosition(22), *document->GetPosition(40),
	                                              {.ResultKind = TAnalysisResultKind::SyntacticGraph});
	EXPECT_EQ(textOf(part), "24 The dog sleeps.");
	EXPECT_EQ(part[0].Sentence->GetSentenceType(), ST_SemanticGraph);
	EXPECT_EQ(part[0].Sentence->GetLexicalResult(), nullptr);
	// A range whose end lies before its beginning gives no results and is not an error.
	EXPECT_TRUE(engine->Analyze(*document, *document->GetEnd(), *document->GetBegin(), {}).empty());
	EXPECT_TRUE(analyse(MakeDocument(u" | ")).empty());
}

TEST_F(CAnalysis, StopsWhenTheHostSaysNo)
{
	engine->Initialize(English);
	const auto document = MakeDocument(Repeat(u"The dog sleeps. ", 500));
	host.LastPercent = 40;
	const std::size_t kept = analyse(document).size();
	// Each sentence takes 16 characters with its space, so 40% of the 500 are 200. The bounds
	// leave room for where exactly the report falls.
	EXPECT_GT(kept, 190);
	EXPECT_LT(kept, 210);
	EXPECT_TRUE(host.Heard.ends_with(" 40%"));
	host.LastPercent = INT32_MAX;
	EXPECT_EQ(analyse(document).size(), 500);
}

TEST_F(CAnalysis, GoesOnWhenASentenceFails)
{
	initialize("[SyntacticMemory]\nMaximumSize=1\n");
	const auto document = MakeDocument(u"The cat sleeps. The dog sleeps. The boy reads.");
	const std::string whole = "0 The cat sleeps. | 16 The dog sleeps. | 32 The boy reads.";
	stages.Do = [](const CSentencePiece& piece) -> std::unique_ptr<IAnalysedSentences> {
		// Fails for the second sentence only, which begins at 16.
		Verify(piece.Begin != 16, "a sentence with a fault");
		if (piece.Begin == 32)
			CArray<int>(1 << 20); // more than it may have
		return nullptr;
	};
	EXPECT_EQ(textOf(analyse(document)), whole);
	// The failed sentences still have their results, made from their words. The shortage of memory
	// is heard twice before it is reported as an error.
	EXPECT_EQ(host.Heard, "page 0-47, 0-15, 32%, 16-31, error, 66%, 32-46, out of memory, out of memory, error, 100%");

	// Only what is none of the library's failures is unexpected.
	const auto failing =
		std::exchange(stages.Do, [](const CSentencePiece& piece) -> std::unique_ptr<IAnalysedSentences> {
			// A bad_alloc counts as an ordinary error, while the out_of_range thrown for the other
			// sentences reaches OnUnexpectedError.
			if (piece.Begin == 0)
				throw std::bad_alloc();
			throw std::out_of_range("a fault");
		});
	EXPECT_EQ(textOf(analyse(document)), whole);
	EXPECT_THAT(host.Heard, testing::StartsWith("page 0-47, 0-15, error, 32%, 16-31, unexpected error"));
	stages.Do = failing;

	// Unless the host accepts it, the failure is the request's. The next request is fine.
	host.AcceptsErrors = false;
	EXPECT_THROW(analyse(document), CInternalException);
	// Without a host nobody can accept the error, so the outcome is the same as with one that
	// refuses.
	EXPECT_THROW(engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), {}), CInternalException);
	// The exception must not leave the engine's context or its memory manager set on this thread,
	// or later allocations here would go to a sentence that is gone.
	EXPECT_THROW(GetCurrentEngineContext(), CInternalException);
	EXPECT_EQ(CMemoryManagerSwitcher::CurrentManager(), nullptr);
	stages.Do = nullptr;
	EXPECT_EQ(textOf(analyse(document)), whole);
}

TEST_F(CAnalysis, ExportsAndTranslatesWithinTheLimitsOfTheSentence)
{
	initialize("[SyntacticMemory]\nMaximumSize=1\n");
	for (const CGreedyPiece::TStep step : {CGreedyPiece::InExport, CGreedyPiece::InTranslation}) {
		stages.Do = [step](const CSentencePiece& piece) { return std::make_unique<CGreedyPiece>(piece, step); };
		// Translation is asked for so that both steps are run. Whichever of them runs out of
		// memory, the sentence keeps its result.
		EXPECT_EQ(textOf(analyse(MakeDocument(u"The cat sleeps."), {.Translate = true})), "0 The cat sleeps.");
		EXPECT_THAT(host.Heard, testing::EndsWith("out of memory, error, 100%")) << step;
	}
}

TEST_F(CAnalysis, KeepsAWordThatMayBeReadAsASeparator)
{
	engine->Initialize(English);
	for (const std::u16string_view variant : {u".", u",", u" "}) {
		const auto document = MakeDocument(u"A");
		const auto variants = CreateObject<TextAttributes::ISymbolVariants>(TextAttributes::SymbolVariants);
		variants->AddVariant(variant);
		document->SetRangeAttribute(TextAttributes::SymbolVariants, variants, *document->GetBegin(),
		                            *document->GetPosition(1));
		const CAnalysisResults results = analyse(document);
		ASSERT_THAT(textOf(results), testing::StartsWith("0 A")) << Utf8Str(variant);
		// The single letter must remain a word although one of its variants is a full stop, a
		// comma or a space.
		EXPECT_EQ(results[0].Sentence->GetLogCoordsCount(), 2);
	}
}

TEST_F(CAnalysis, TakesLongSentencesInPieces)
{
	engine->Initialize(English);
	const auto document = MakeDocument(u"The cat sees the dog.");
	int pieceLength = 8;
	stages.Do = [&](const CSentencePiece& piece) {
		// Begin moves on from piece to piece, but SentenceBegin stays at the start of the sentence
		// they were cut from.
		EXPECT_EQ(piece.SentenceBegin, 0);
		return std::make_unique<CShortPiece>(std::min(piece.End, piece.Begin + pieceLength));
	};
	// The 21 characters are cut at 8 and 16. The pieces keep the spaces at their edges, unlike
	// whole sentences.
	const std::string pieces = "0 The cat  | 8 sees the | 16  dog.";
	EXPECT_EQ(textOf(analyse(document)), pieces);
	// The lambda holds this by reference, so the change works at once. A piece that ends where it
	// begins would bring the engine back to the same place for ever, so it has to be an error.
	pieceLength = 0;
	host.AcceptsErrors = false;
	EXPECT_THROW(analyse(document), CInternalException);

	// Nothing is lost behind a piece that fails.
	stages.Do = [](const CSentencePiece& piece) {
		// Translation fails for each piece, yet the engine must go on from where the piece ended
		// and not from the end of the sentence.
		return std::make_unique<CUntranslatablePiece>(piece, std::min(piece.End, piece.Begin + 8));
	};
	host.AcceptsErrors = true;
	EXPECT_EQ(textOf(analyse(document, {.Translate = true})), pieces);
}

TEST_F(CAnalysis, ReportsWhatItCounted)
{
	engine->Initialize(English);
	const auto document = MakeDocument(u"The cat sees the dog. The dog sleeps.");
	const auto countsOf = [](const CDebugAttributes& attributes) {
		std::string text;
		for (const CPtr<ITranslationDebugAttribute>& attribute : attributes) {
			// Leaves out all other statistics, so that the texts below don't depend on them.
			if (attribute->GetName().ends_with(u"SentencesCount") || attribute->GetName() == u"SentencesSumLength")
				text += Utf8Str(attribute->GetName() + u"=" + attribute->GetValueAsText() + u" ");
		}
		return text;
	};
	CDebugAttributes statistics;
	engine->AnalyzeWithStatistics(*document, *document->GetBegin(), *document->GetEnd(), {}, statistics);
	// The length is counted in words: 5 and 3 make 8. The second sentence alone has 3.
	EXPECT_TRUE(countsOf(statistics)
	                .ends_with("AnalyzedSentencesCount=2 IncorrectlyAnalyzedSentencesCount=0 SentencesSumLength=8 "));
	EXPECT_EQ(statistics.back()->GetName(), u"OneAnalysisActGUID");

	CArray<CDebugAttributes> attributes;
	engine->AnalyzeWithDebugAttributes(*document, *document->GetBegin(), *document->GetEnd(), {}, attributes);
	ASSERT_EQ(attributes.size(), 2);
	EXPECT_TRUE(countsOf(attributes[1])
	                .ends_with("AnalyzedSentencesCount=1 IncorrectlyAnalyzedSentencesCount=0 SentencesSumLength=3 "));
	// Both sentences end with the same attribute, because they were analysed in one request.
	EXPECT_EQ(attributes[0].back(), attributes[1].back());
}

TEST_F(CAnalysis, RefusesWhatItCannotDo)
{
	const auto document = MakeDocument(u"The cat sleeps.");
	EXPECT_EQ(engine->GetLanguage(), 0);
	EXPECT_THROW(analyse(document), CInternalException); // not initialised
	EXPECT_TRUE(engine->GetAvailableTopics().empty());

	// A user dictionary that is missing is nobody's problem afterwards.
	EXPECT_THROW(engine->Initialize(English, {}, {}, u"/no/such/file"), CFileException);
	// The language is set only by an Initialize that succeeds.
	EXPECT_EQ(engine->GetLanguage(), 0);
	EXPECT_NO_THROW(GetSemanticDictionary(English));
	SetUserDictionaryPath(English, u"/no/such/file"); // of an engine that is gone

	engine->Initialize(English);
	const auto other = MakeDocument(u"other");
	EXPECT_THROW(engine->Analyze(*document, *document->GetBegin(), *other->GetEnd(), {}), CInternalException);
	// The list holds one empty pointer, which is refused as a topic.
	EXPECT_THROW(engine->SetSelectedTopics(CArray<CPtr<ITopic>>(1)), CInternalException);
	EXPECT_ANY_THROW(analyse(document, {.Translate = true, .TargetLanguage = 0x0407})); // it has no German
	EXPECT_EQ(textOf(analyse(document)), "0 The cat sleeps.");

	// Options count megabytes, so a limit of a few kilobytes is none at all. No sentence gets far, but all have words.
	initialize("[SyntacticMemory]\nMaximumSize=0\nWarningSize=0\nMaxBlockSize=0\n");
	stages.Do = [](const CSentencePiece&) {
		CArray<int>(100);
		return nullptr;
	};
	EXPECT_EQ(textOf(analyse(document)), "0 The cat sleeps.");
	EXPECT_EQ(host.Heard, "page 0-16, 0-15, out of memory, out of memory, error, 100%");
	host.AcceptsErrors = false;

	// The log file can't be created, but that shows only when a document is analysed. Initialize
	// itself must succeed.
	initialize("[DocumentTranslation]\nLogFileName=/nowhere/engine.log\n");
	EXPECT_THROW(analyse(document), CFileException);
	// Initialising without an options file drops the log file, so the next request works again.
	engine->Initialize(English);
	stages.Do = nullptr;
	EXPECT_EQ(textOf(analyse(document)), "0 The cat sleeps.");
}

TEST_F(CAnalysis, RefusesSettingsByTheirFileAndKey)
{
	// Gives the message of the refusal, or an empty text if the settings were accepted, which then
	// matches no complaint.
	const auto refusal = [this](std::u16string_view path) -> std::string {
		try {
			engine->Initialize(English, {}, path);
		} catch (const CException& exception) {
			return exception.what();
		}
		return {};
	};
	const struct {
		std::string_view Options;
		std::string_view Complaint;
	} cases[] = {{"[SyntacticMemory]\nMaximumSize=-5\n", "MaximumSize=-5"},
	             {"[SyntacticMemory]\nMaxBlockSize=5000\n", "MaxBlockSize=5000"},
	             {"[SyntacticMemory]\nMaximumSize\n", "ERR_BAD_INI_FILE"}};
	for (const auto& [options, complaint] : cases) {
		const CUnicodeString path = TempFile::New(u"options", u"ini");
		std::ofstream(Utf8Str(path)) << options;
		// The message must name the file as well as the key with its value. A line without an
		// equals sign has no value to show, so there the name of the error is looked for.
		EXPECT_THAT(refusal(path), testing::AllOf(testing::HasSubstr(Utf8Str(path)), testing::HasSubstr(complaint)));
		TempFile::Delete(path);
		EXPECT_THAT(refusal(path), testing::HasSubstr(Utf8Str(path))) << "it is gone";
	}
}

// Engines on several threads share their dictionaries.
TEST(AnalysisEngine, GivesTheSameOnEveryThread)
{
	LoadLanguage(English);
	// Even numbers analyse English and odd ones Russian, so both languages are in use at the same
	// time. The number also varies the length of the document.
	const auto analyse = [](int number) {
		const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
		engine->Initialize(number % 2 == 0 ? English : Russian);
		const std::u16string_view sentence = number % 2 == 0 ? u"The man saw the saw. " : u"Кошка видит собаку. ";
		const auto document = MakeDocument(Repeat(sentence, 200 + number));
		const CAnalysisResults results = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(),
		                                                 {.TwoPass = true, .AttachLexicalResult = true});
		std::string text;
		for (const AnalysisResultItem& result : results) {
			const CPtr<ILexicalGLD> words = result.Sentence->GetLexicalResult();
			for (int position = words->GetBegin(); position < words->GetEnd(); ++position) {
				// A position may have several segments. All go into the text with lemma and
				// quality, so a difference in any of them shows.
				for (int i = 0; i < words->GetSegmentCount(position); ++i) {
					const ILexicalSegment& word = words->GetSegment(position, i);
					text += Utf8Str(word.GetMorphoLemma()) + std::to_string(word.GetNGrammQuality()) + " ";
				}
			}
		}
		return text;
	};
	std::string results[4];
	std::vector<std::thread> threads;
	// The number of a thread is the index of its result in the array. Each writes only to its own
	// element, so they need no lock.
	for (std::string& result : results)
		threads.emplace_back([&] { result = analyse(static_cast<int>(&result - results)); });
	for (std::thread& thread : threads)
		thread.join();
	// Compares with the same work done again on this thread, after all others have ended.
	for (const std::string& result : results)
		EXPECT_EQ(result, analyse(static_cast<int>(&result - results)));
}

TEST(AnalysisEngine, PutsTheSecondPassInThePlaceOfTheFirst)
{
	// Results of the second pass are told by their attributes.
	const auto makeResults = [](std::initializer_list<int> offsets, int pass) {
		CArray<SentenceResult> results;
		for (const int offset : offsets) {
			SentenceResult& result = results.emplace_back();
			result.BeginOffset = offset;
			// One attribute stands for the first pass and two for the second, which view shows
			// with a stroke behind the offset.
			result.DebugAttributes.resize(pass);
		}
		return results;
	};
	const auto view = [](const CArray<SentenceResult>& results) {
		std::string text;
		for (const SentenceResult& result : results)
			text += std::to_string(result.BeginOffset) + (result.DebugAttributes.size() == 2 ? "' " : " ");
		return text;
	};

	CArray<SentenceResult> results = makeResults({0, 10, 20, 30, 40}, 1);
	const CSentenceRange ranges[] = {{10, 25, 10}, {40, 50, 40}};
	ReplaceResults(results, makeResults({10, 15, 30, 40, 45}, 2), ranges, {});
	// The range from 10 to 25 loses 10 and 20 and gets 10 and 15; the one from 40 to 50 gets 40
	// and 45. The new result at 30 lies in no range, so it is dropped and the old one stays.
	EXPECT_EQ(view(results), "0 10' 15' 30 40' 45' ");

	// Ranges count the text without the signs of markup, results the document.
	CTextPositionMap map(0, 60);
	// With 8 signs removed in front, place 10 of the text is place 18 of the document. The range
	// from 10 to 20 so covers 18 up to 28, and the result at 28 stays because the end is not
	// included.
	map.RemoveRanges({{0, 8}});
	results = makeResults({8, 18, 28}, 1);
	const CSentenceRange moved[] = {{10, 20, 10}};
	ReplaceResults(results, makeResults({18}, 2), moved, map);
	EXPECT_EQ(view(results), "8 18' 28 ");
}
