/*
 * Times the lexical analysis of a long English document through the engine's object interface,
 * once with a dictionary and once with segmentation only, and reports how far the memory peak
 * rises. A further benchmark times just the reading of the document into text and markup, to be
 * set against the whole. Documents and engines are made before the timed loops.
 */
#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "benchmarks/MakeDocument.h"
#include "lexical/graph/EngineTextWithFormatting.h"
#include "lexical/graph/TextDocumentMarkupImporter.h"
#include "sembra/LexicalAnalysisEngine.h"

#include <benchmark/benchmark.h>
#include <fstream>

// A document of 200,000 words through the engine for hosts.

using namespace SembraEngine;
using namespace Text;

namespace {

// The comma operator turns the call into an initialiser, so the module is loaded at startup,
// before a benchmark creates an object from it.
const bool isEngineLoaded = (LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"))), true);

constexpr int WordCount = 200'000;

CPtr<ITextDocument> makeDocument()
{
	constexpr std::u16string_view paragraph =
		u"The girl opened the letter. It was short. The old dogs see small cats in the garden, and the boy gives the "
		u"girl a flower at 9:30.\u2029"; // 27 words
	std::u16string text;
	// Whole paragraphs are added until the count is reached: 7,408 of them, or 200,016 words,
	// while the rates are reckoned with 200,000.
	for (int words = 0; words < WordCount; words += 27)
		text += paragraph;
	return MakeDocument(text);
}

// Of the process, in megabytes; the peak counts from the last reset.
double readPeakMemory()
{
	// Linux gives the peak in kilobytes after the label VmHWM. Where there is no such file the
	// loop does not run and the result is 0.
	std::ifstream status("/proc/self/status");
	for (std::string name; status >> name;) {
		if (double kilobytes; name == "VmHWM:" && status >> kilobytes)
			return kilobytes / 1024;
	}
	return 0;
}
void resetPeakMemory() { std::ofstream("/proc/self/clear_refs") << "5"; }

void analyse(benchmark::State& state, const CLexicalAnalysisSettings& settings)
{
	const auto document = makeDocument();
	const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	engine->Initialize(0x0409, settings);
	// Writing 5 to clear_refs sets the peak back to the present resident size. Done after
	// Initialize, it keeps what the engine loads there out of the difference.
	resetPeakMemory();
	const double before = readPeakMemory();
	for (auto _ : state)
		benchmark::DoNotOptimize(engine->Analyze(*document, *document->GetBegin(), *document->GetEnd()));
	state.SetItemsProcessed(state.iterations() * WordCount);
	state.counters["peak_MB"] = readPeakMemory() - before;
}
BENCHMARK_CAPTURE(analyse, dictionary, {.UseEngineContext = true})
	->Name("LexicalAnalysis/dictionary")
	->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(analyse, segmentation, {.SegmentationOnly = true, .DictionaryFree = true})
	->Name("LexicalAnalysis/segmentationWithoutDictionary")
	->Unit(benchmark::kMillisecond);

// The part of it that the text model takes.
void read(benchmark::State& state)
{
	const auto document = makeDocument();
	for (auto _ : state) {
		CEngineTextWithFormatting text(*document->GetBegin(), *document->GetEnd());
		CTextMarkup markup;
		CTextDocumentMarkupImporter(*document->GetBegin(), *document->GetEnd(), *document->GetBegin())
			.Import(markup, text.Text, nullptr);
		benchmark::DoNotOptimize(text);
	}
	state.SetItemsProcessed(state.iterations() * WordCount);
}
BENCHMARK(read)->Name("LexicalAnalysis/readDocument")->Unit(benchmark::kMillisecond);

} // namespace
