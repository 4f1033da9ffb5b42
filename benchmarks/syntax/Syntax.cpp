// What syntax costs, beside the lexical analysis of the same words.

#include "benchmarks/MakeDocument.h"
#include "benchmarks/Seconds.h"
#include "sembra/AnalysisEngine.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "support/AnalysedSentence.h"
#include "support/OptionsFile.h"

#include <benchmark/benchmark.h>

using namespace SembraEngine;

namespace {

// Nouns that may be verbs, and phrases that may hang on every word before them.
std::u16string makeAmbiguousSentence(int wordCount)
{
	constexpr std::u16string_view places[] = {u" in the old book", u" at the bank", u" of the man"};
	std::u16string text = u"The old man saw the saw";
	// Each phrase brings its own leading space, so the spaces plus one count the words. The text
	// starts with 6 words and the phrases add 4, 3 and 3 in turn: a request for 10 is met after
	// one phrase, while a request for 32 passes 30 and ends at 33. A request below 6 still gets
	// the six words.
	for (int i = 0; std::ranges::count(text, u' ') + 1 < wordCount; ++i)
		text += places[i % std::size(places)];
	return text + u".";
}

void RoughAnalysis(benchmark::State& state)
{
	const std::u16string text = makeAmbiguousSentence(static_cast<int>(state.range(0)));
	double lexical = 0, rough = 0, bytes = 0;
	for (auto _ : state) {
		// A new sentence for each iteration, so that no graph from the iteration before is at
		// hand. Building it falls in neither of the two timed stretches.
		CTestSentence sentence(text);
		// The lexical share includes making the document and the progress object, since both are
		// created inside the timed call.
		lexical += SecondsOf([&] {
			const CMemoryManagerSwitcher defaultManager;
			const auto document = MakeDocument(text);
			CAnalysisProgressCallbackWrapper progress;
			const CFragmentLexicalAnalysis words(*document->GetBegin(), *document->GetEnd(), English, progress, {}, {});
		});
		const double seconds = SecondsOf([&] { sentence.RoughGraph(); });
		state.SetIterationTime(seconds);
		rough += seconds;
		// Unlike the two times, this is overwritten and not summed, so the counter shows the heap
		// after the last iteration.
		bytes = static_cast<double>(sentence.Heap().AllocatedSize());
	}
	state.counters["times_lexical"] = rough / lexical;
	state.counters["heap_KiB"] = bytes / 1024;
}
// The library runs both ends of the range and the powers of two between them: 10, 16, 32, 64 and
// 80. With manual time only what SetIterationTime receives is reported, so the lexical run doesn't
// count.
BENCHMARK(RoughAnalysis)->RangeMultiplier(2)->Range(10, 80)->UseManualTime()->Unit(benchmark::kMillisecond);

CPtr<Text::ITextDocument> makeDocumentOfSentences(int count)
{
	constexpr std::u16string_view sentences[] = {
		u"The old teacher gives the small girl a flower in the garden at the bank of the river at 9:30.\n",
		u"The man saw the saw that the boy bought in the garden, and the girl reads the letter of the teacher.\n",
		u"The book that the old teacher reads at the table lies in the boat at the bank of the river.\n",
		u"The boy wants to read the short letter that the teacher of the girl wrote at the meeting in the garden.\n",
	};
	std::u16string text;
	// The sentences take turns, so 200 of them hold each of the four 50 times. Each ends in a line
	// break, which keeps it apart from the next.
	for (int i = 0; i < count; ++i)
		text += sentences[i % std::size(sentences)];
	return MakeDocument(text);
}

// Sentences of about 20 words. A sentence that needed more than 20 MiB would end the benchmark with an error.
void BestTrees(benchmark::State& state)
{
	const auto document = makeDocumentOfSentences(static_cast<int>(state.range(0)));
	const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	const COptionsFile options("[SyntacticMemory]\nMaximumSize=20");
	engine->Initialize(English, {}, options.Path);
	const auto lexicalEngine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	lexicalEngine->Initialize(English,
	                          {.ExtendedSemanticSegments = true, .UseEngineContext = true, .DetailedSegments = true});

	const auto begin = document->GetBegin(), end = document->GetEnd();
	const AnalysisParameters trees = {.ResultKind = TAnalysisResultKind::BestSyntacticTree};
	double lexical = 0, syntactic = 0, semantic = 0;
	for (auto _ : state) {
		lexical += SecondsOf([&] { lexicalEngine->Analyze(*document, *begin, *end); });
		const double seconds = SecondsOf([&] { engine->Analyze(*document, *begin, *end, trees); });
		// The reported time is that of one sentence: a second for 200 sentences shows as 5 ms. The
		// sums below keep the undivided seconds, as the ratios need the same measure on both
		// sides.
		state.SetIterationTime(seconds / static_cast<double>(state.range(0)));
		syntactic += seconds;
		// The parameters differ from those of the trees in ResultKind alone. The ratio
		// meaning_to_tree therefore compares two whole runs: 1.5 means that the default analysis
		// takes half as long again, not that its last step costs 1.5 times the syntax.
		semantic += SecondsOf([&] { engine->Analyze(*document, *begin, *end, {}); });
	}
	state.counters["times_lexical"] = syntactic / lexical;
	state.counters["meaning_to_tree"] = semantic / syntactic;

	// One more run, after the loop and so outside the reported time, collects the shares of the
	// single steps.
	CDebugAttributes statistics;
	const double seconds =
		SecondsOf([&] { engine->AnalyzeWithStatistics(*document, *begin, *end, trees, statistics); });
	for (const auto& attribute : statistics) {
		// The counter takes the last word of the name; the prefix has a space itself, so rfind
		// finds one. A value of 500 in a run of 2 seconds gives 500 / 10 / 2 = 25, which is a
		// percentage for values in milliseconds.
		if (const std::string name = Utf8Str(attribute->GetName()); name.starts_with("zTime: "))
			state.counters["%" + name.substr(name.rfind(' ') + 1)] = attribute->GetValueAsInteger() / 10. / seconds;
	}
}
BENCHMARK(BestTrees)->Arg(200)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
