/*
 * Runs the lexical engine through its public interface and compares each graph with a line of text
 * that shows words, offsets and sentence begins. One makeEngine gives a raw engine, the other an
 * initialized one; makeDocument supplies the text, and analyse joins Analyze with textOf over a
 * whole document. The offsets in the expected strings are counted in the document, with blanks and
 * separators included. Several tests are about the order of calls and the state of the engine:
 * what throws before initialization, for contradictory settings, and while a callback runs.
 */
#include "sembra/LexicalAnalysisEngine.h"
#include "support/Languages.h"

#include "sembra/TextDocumentSplitter.h"
#include "support/Morphology.h"

using namespace SembraEngine;
using namespace Text;

namespace {

// The context is not optional here: in RefusesWhatCannotWork an English engine without it throws
// on Analyze until SetUseEngineContext(true).
constexpr CLexicalAnalysisSettings WithDictionary = {.UseEngineContext = true, .DetailedSegments = true};

// Gives an engine that is not initialized yet. Analyze and SetSelectedTopics throw in that state,
// so callers initialize it first unless the refusal is what they test.
CPtr<ILexicalAnalysisEngine> makeEngine()
{
	LoadLanguage(English); // and with it the engine
	return CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
}
CPtr<ILexicalAnalysisEngine> makeEngine(std::uint16_t language, const CLexicalAnalysisSettings& settings)
{
	const auto engine = makeEngine();
	engine->Initialize(language, settings);
	return engine;
}

CPtr<ITextDocument> makeDocument(std::u16string_view text)
{
	const auto document = CreateObject<ITextDocument>(u"Sembra.Text.TextDocument");
	// The new document is replaced as a whole, so the text starts at offset 0 and places in the
	// string are places in the document.
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	return document;
}

// "4:cat" for each segment but blanks, at its place in the document; alternatives follow a stroke. Where a sentence
// begins there is a "*".
std::string textOf(const ILexicalGLD& graph)
{
	std::string text;
	for (int position = graph.GetBegin(); position < graph.GetEnd(); ++position) {
		std::string words;
		bool isSentenceBegin = false;
		for (int i = 0; i < graph.GetSegmentCount(position); ++i) {
			const ILexicalSegment& segment = graph.GetSegment(position, i);
			// Must come before the skip below, since a segment that marks a sentence may itself be
			// left out of the words. The star is printed only if the position also has a word.
			isSentenceBegin |= segment.IsMainSentence();
			if (segment.GetType() >= LWT_Space || segment.IsBracketed())
				continue;
			words += (words.empty() ? "" : "|") + std::to_string(position) + ":";
			// A segment without a lemma is shown by the text it covers, so that it still appears
			// in the result.
			words += Utf8Str(segment.GetMorphoLemma().empty() ? graph.GetSubText(position, segment.GetEnd())
			                                                  : segment.GetMorphoLemma());
		}
		if (!words.empty())
			text += (text.empty() ? "" : " ") + std::string(isSentenceBegin ? "*" : "") + words;
	}
	return text;
}

std::string analyse(ILexicalAnalysisEngine& engine, const ITextDocument& document)
{
	return textOf(*engine.Analyze(document, *document.GetBegin(), *document.GetEnd()));
}

TEST(LexicalAnalysisEngine, FindsTheSegmentsOfADocument)
{
	// Offsets for the expected strings: the paragraph separator is at 7, so "sleeps" begins at 8,
	// and the last full stop is at 40.
	const auto document = makeDocument(u"The cat\u2029sleeps in glorp. Dogs1 seethecat.");
	const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
	table->SetSize(2, 1);
	document->GetRootBlock()->AppendChild(*table);
	const int tableBegin = table->GetRange()->GetBegin()->GetOffset();
	document->ReplaceText(*document->GetPosition(tableBegin), *document->GetPosition(tableBegin), u"dog");
	const auto mark = [&](std::u16string_view text, std::u16string_view attribute) {
		const auto range = document->FindText(text, *document->GetBegin());
		document->SetIntegerAttribute(attribute, 1, *range->GetBegin(), *range->GetEnd());
	};
	mark(u"glorp", TextAttributes::UntranslatableText);
	// "Dogs1" and "seethecat" contain no blanks; the expected 25:dog 29:1 and 31:see 34:the 37:cat
	// have word borders where the formatting changes.
	mark(u"the", TextAttributes::Link);
	const auto footnote = document->FindText(u"1", *document->GetBegin());
	document->SetStyle({.Flags = TSF_Superscript}, *footnote->GetBegin(), *footnote->GetEnd());

	const auto engine = makeEngine(English, WithDictionary);
	EXPECT_EQ(analyse(*engine, *document),
	          "*0:the 4:cat *8:sleep 15:in|15:in 18:glorp 23:. *25:dog 29:1 31:see 34:the 37:cat 40:. *42:dog");
	// Offset 12 lies inside "sleeps", which covers 8 to 14, so "slee" is left of it. Positions go
	// on counting from the begin of the document, not of the part.
	const CPtr<ILexicalGLD> part = engine->Analyze(*document, *document->GetPosition(4), *document->GetPosition(12));
	EXPECT_EQ(textOf(*part), "*4:cat *8:slee"); // a word may be cut
	EXPECT_EQ(part->GetBegin(), 4);
	EXPECT_TRUE(part->HasSemanticDictionary());
	// An empty range is no error: it gives a graph of length 0.
	EXPECT_EQ(engine->Analyze(*document, *document->GetPosition(4), *document->GetPosition(4))->GetLength(), 0);

	// The filter takes effect at the next Analyze without another Initialize. No star is left, as
	// neither full stop stands where a sentence begins.
	engine->SetSegmentTypes({LWT_Punctuator});
	EXPECT_EQ(analyse(*engine, *document), "23:. 40:.");
}

TEST(LexicalAnalysisEngine, GivesResultsInPieces)
{
	const auto engine = makeEngine(English, WithDictionary);
	const auto document = makeDocument(u"  The saw\u2029 (1,2)  ");
	std::string pieces;
	// Pieces keep the offsets of the document: "The" begins at 2, behind two blanks, and the
	// bracket at 11, behind the separator at 9 and a blank.
	for (const CPtr<ILexicalGLD>& piece :
	     engine->AnalyzeToResults(*document, *document->GetBegin(), *document->GetEnd()))
		pieces += "[" + textOf(*piece) + "]";
	EXPECT_EQ(pieces, "[*2:the 6:saw|6:see][*11:( 12:1,2|12:1 13:, 14:2 15:)]");
	// Only the two leading blanks lie in this range, and they give no piece at all rather than an
	// empty one.
	EXPECT_TRUE(engine->AnalyzeToResults(*document, *document->GetBegin(), *document->GetPosition(2)).empty());
}

TEST(LexicalAnalysisEngine, GivesTheWholeInFragments)
{
	std::u16string text;
	for (int i = 0; i < 20; ++i)
		text += u"The man saw the saw at 9:30, e.g. in the garden.\u2029";
	const auto document = makeDocument(text);
	const auto engine = makeEngine(English, WithDictionary);
	const auto splitter = CreateObject<ITextDocumentSplitter>(u"SembraEngine.TextDocumentSplitter");
	splitter->SetDocument(document);
	// A paragraph has 49 characters, so the first paragraph end beyond a step of 200 is the fifth,
	// at 245. The end of the range is not among the cuts; it is added below, or the last fragment
	// would be lost.
	CArray<CPtr<ITextPosition>> cuts = splitter->Split(*document->GetBegin(), *document->GetEnd(), 200);
	ASSERT_GT(cuts.size(), 2);
	cuts.push_back(document->GetEnd());

	CArray<CPtr<ILexicalGLD>> graphs;
	// Each fragment begins where the one before it ended: exchange hands over the old begin and
	// keeps the cut for the next round, so there are no gaps and no overlaps.
	CPtr<ITextPosition> begin = document->GetBegin();
	for (const CPtr<ITextPosition>& end : cuts)
		graphs.push_back(engine->Analyze(*document, *std::exchange(begin, end), *end));
	const auto merger = CreateObject<ILexicalGLDMerger>(u"Sembra.ILexicalGLDMerger");
	// The merged graph has to match an analysis in one go, with the same offsets, readings and
	// sentence begins, so the cuts may leave no trace.
	EXPECT_EQ(textOf(*merger->Merge(graphs, text, 0)), analyse(*engine, *document));
}

TEST(LexicalAnalysisEngine, WorksWithoutADictionary)
{
	const auto engine = makeEngine();
	engine->InitializeWithDefaults(Russian, true, true);
	EXPECT_EQ(engine->GetLanguage(), Russian);
	EXPECT_EQ(analyse(*engine, *makeDocument(u"Кошки и глорп")), "*0:кошка 6:и 8:глорп");
	// A setting may change between two analyses; the grammar values below come from the
	// morphology.
	engine->SetDetailedSegments(true);
	const auto document = makeDocument(u"Кошки");
	const CPtr<ILexicalGLD> graph = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd());
	EXPECT_EQ(graph->GetGrammemesType(), GrammemesType::Morphology);
	EXPECT_GT(graph->GetSegment(0, 0).GetGrammarValueCount(), 0);

	// The same object may take another language, and a dictionary.
	engine->Initialize(English, WithDictionary);
	EXPECT_EQ(analyse(*engine, *makeDocument(u"cats")), "*0:cat");
}

TEST(LexicalAnalysisEngine, TakesDebugMarkupOutIfAsked)
{
	const auto document = makeDocument(u"#$Subject: cats|1| sleep");
	const auto engine = makeEngine(English, WithDictionary);
	EXPECT_THAT(analyse(*engine, *document), testing::HasSubstr("11:cat"));
	engine->SetDebugMarkupEnabled(true);
	// Offsets now count in the text without its markup, "cats sleep", so they are 0 and 5. Before,
	// "cats" had its document offset, 11.
	EXPECT_EQ(analyse(*engine, *document), "*0:cat 5:sleep");
}

TEST(LexicalAnalysisEngine, RefusesWhatCannotWork)
{
	const auto document = makeDocument(u"cat"), other = makeDocument(u"dog");
	const CPtr<ITextPosition> begin = document->GetBegin(), end = document->GetEnd();
	const auto engine = makeEngine();
	EXPECT_THROW(engine->Analyze(*document, *begin, *end), CInternalException);
	EXPECT_THROW(engine->SetSelectedTopics({}), CInternalException);
	const CLexicalAnalysisSettings contradictions[] = {
		{.ModelsUseDictionary = false},
		{.DictionaryFree = true, .UseEngineContext = true},
		{.DictionaryFree = true, .ExtendedSemanticSegments = true},
		{.DictionaryFree = true}, // not segmentation only
	};
	EXPECT_THROW(engine->Initialize(English, {}, {}, {}, u"/no/such/file"), CFileException);
	// A failed Initialize leaves no language behind, and the same object can still be initialized
	// further down.
	EXPECT_EQ(engine->GetLanguage(), 0);
	for (const CLexicalAnalysisSettings& settings : contradictions)
		EXPECT_THROW(engine->Initialize(English, settings), CInternalException);

	engine->InitializeWithDefaults(English, false, false);
	EXPECT_THROW(engine->Analyze(*document, *begin, *end), CInternalException); // nothing rates the readings
	engine->SetUseEngineContext(true);
	EXPECT_EQ(analyse(*engine, *document), "*0:cat");
	// Setters refuse contradictions just as Initialize does. The last analysis of this test shows
	// that the refused calls left the engine usable.
	EXPECT_THROW(engine->SetUseDictionaryInModels(false), CInternalException);
	EXPECT_THROW(engine->Analyze(*other, *begin, *end), CInternalException);
	EXPECT_THROW(engine->Analyze(*document, *end, *begin), CInternalException);
	EXPECT_EQ(analyse(*engine, *document), "*0:cat");
}

TEST(LexicalAnalysisEngine, TellsTheHostWhatItBegins)
{
	struct CCallback : IEngineProgressCallback {
		std::string Calls;
		void OnSentence(CPosition begin, CPosition end, TEngineStage stage) override
		{
			// A call for another stage would add its range without " begun", so the expected
			// string also proves that there is exactly one call.
			Calls += std::to_string(begin->GetOffset()) + "-" + std::to_string(end->GetOffset()) +
			         (stage == TEngineStage::PageStart ? " begun" : "");
		}
	} callback;
	const auto document = makeDocument(u"A cat");
	makeEngine(English, WithDictionary)
		->Analyze(*document, *document->GetPosition(2), *document->GetPosition(5), &callback);
	EXPECT_EQ(callback.Calls, "2-5 begun");
}

TEST(LexicalAnalysisEngine, IsNotSetUpWhileItCallsItsHost)
{
	struct CCallback : IEngineProgressCallback {
		CPtr<ILexicalAnalysisEngine> Engine = makeEngine(English, WithDictionary);
		void OnSentence(CPosition, CPosition, TEngineStage) override
		{
			// A change of settings here would reach an analysis that is still running.
			// EXPECT_THROW catches the exceptions, so none of them leaves the callback.
			EXPECT_THROW(Engine->Initialize(Russian, WithDictionary), CInternalException);
			EXPECT_THROW(Engine->SetUseEngineContext(false), CInternalException);
		}
	} callback;
	const auto document = makeDocument(u"A cat");
	const auto words = callback.Engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), &callback);
	// The second analysis runs without the callback; equal words show that the refused calls
	// changed nothing.
	EXPECT_EQ(textOf(*words), analyse(*callback.Engine, *document));
}

} // namespace
