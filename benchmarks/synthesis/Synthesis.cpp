// What translating costs, beside the analysis of the same sentences, and how it grows with their length.

#include "semantics/analysis/SemanticAnalyser.h"
#include "support/AnalysedSentence.h"
#include "syntax/trees/SyntacticAnalyser.h"
#include "synthesis/SentenceSynthesis.h"
#include "synthesis/SourceSentenceInfo.h"

#include <benchmark/benchmark.h>
#include <ctime>

namespace {

// The clock of the process, not of the wall: time spent waiting is left out.
double processorSeconds() { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

// Of 10 and of 20 words.
constexpr std::u16string_view sentences[][2] = {
	{u"The old teacher gives the small girl a short letter.",
     u"The old teacher gives the small girl a short letter, and the boy reads a new book in the garden."},
	{u"The boy sees the old dog of the small girl.",
     u"The boy sees the old dog of the small girl that reads the short letter of the teacher in gardens."},
};

// Sums over all the translations added to it; the benchmarks turn them into ratios or averages.
struct CCost {
	double AnalysisSeconds = 0;
	double Seconds = 0;
	double Bytes = 0; // of the sentence's heap
};

void addTranslation(std::u16string_view text, CCost& cost)
{
	// The sentence is set up before the clock is first read, so its construction belongs to
	// neither share.
	CTestSentence sentence(text, English, {}, Russian);
	CEngineContext& context = sentence.Context;
	const double begin = processorSeconds();
	CSyntacticAnalyser analyser(sentence.Dictionary(), context.LeftContext(),
	                            sentence.Fragment().LexicalStructure.get(), sentence.Words(), sentence.Begin,
	                            sentence.End);
	analyser.ContextBegin = sentence.Begin;
	analyser.Analyze();
	// The analysis share ends only after this, so it covers syntax and semantics together.
	const CPreciseAnalysisResults results =
		RunSemanticAnalysis(analyser.Results, context.LeftContext(), context.Target().Dictionary.Get());
	const double analysed = processorSeconds();
	// Taken after the analysis, so that only what the synthesis allocates is counted.
	const std::uint64_t bytesBefore = sentence.Heap().AllocatedSize();
	// Every result of the analysis is synthesised, not just the first, so an ambiguous sentence
	// costs more here. The translations themselves are dropped.
	for (const PreciseAnalysisResult* const result : results)
		SynthesizeSentence(*result, DescribeSourceSentence(*result, context.LeftContext()));
	cost.AnalysisSeconds += analysed - begin;
	cost.Seconds += processorSeconds() - analysed;
	cost.Bytes += static_cast<double>(sentence.Heap().AllocatedSize() - bytesBefore);
}

void Translation(benchmark::State& state)
{
	CCost ofShort, ofLong;
	for (auto _ : state) {
		// Each iteration adds every short and every long sentence once. Both sums thus cover
		// equally many translations, and their ratios need no division by the iterations.
		for (const auto& [shortOne, longOne] : sentences) {
			addTranslation(shortOne, ofShort);
			addTranslation(longOne, ofLong);
		}
	}
	state.counters["10_words_to_analysis"] = ofShort.Seconds / ofShort.AnalysisSeconds;
	state.counters["20_words_to_analysis"] = ofLong.Seconds / ofLong.AnalysisSeconds;
	// Twice the words would give about 2 here if the cost grew in proportion to the length, and
	// about 4 if it grew with its square.
	state.counters["time_20_to_10_words"] = ofLong.Seconds / ofShort.Seconds;
	state.counters["heap_20_to_10_words"] = ofLong.Bytes / ofShort.Bytes;
}
// The time that the library reports itself is for all four sentences, analysis included; the cost
// of the synthesis is seen in the counters.
BENCHMARK(Translation)->Unit(benchmark::kMillisecond);

// Of 20 words each.
constexpr std::u16string_view plainSentence =
	u"The small boy of the old teacher reads the short letter of the old woman in the garden of the doctor.";
constexpr std::u16string_view linkedSentence = // by a coordination, an infinitive and a relative clause
	u"The old teacher that the girl sees wants to read the short letter and the new book in the small garden.";

void TranslationOfLinks(benchmark::State& state)
{
	// The two sentences are equally long, so a difference between the sums comes from their
	// structure and not from the number of words.
	CCost plain, linked;
	for (auto _ : state) {
		addTranslation(plainSentence, plain);
		addTranslation(linkedSentence, linked);
	}
	const auto show = [&](const std::string& name, const CCost& cost) {
		using benchmark::Counter;
		// These are absolute amounts, so the library has to divide the sums by the iterations: 0.5
		// seconds over 100 iterations become 500 / 100 = 5 ms.
		state.counters[name + "_ms"] = Counter(cost.Seconds * 1000, Counter::kAvgIterations);
		state.counters[name + "_heap_KiB"] = Counter(cost.Bytes / 1024, Counter::kAvgIterations);
	};
	show("plain", plain);
	show("linked", linked);
	// Both sums grew over the same iterations, so the quotient stands without averaging.
	state.counters["time_linked_to_plain"] = linked.Seconds / plain.Seconds;
	state.counters["heap_linked_to_plain"] = linked.Bytes / plain.Bytes;
}
BENCHMARK(TranslationOfLinks)->Unit(benchmark::kMillisecond);

} // namespace
