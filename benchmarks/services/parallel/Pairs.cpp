// What it costs to analyse a text beside its translation, and to pair their words.

#include "base/ObjectRegistry.h"
#include "benchmarks/MakeDocument.h"
#include "benchmarks/Seconds.h"
#include "sembra/ParallelAnalysisEngine.h"
#include "sembra/SemanticSentenceMapper.h"
#include "support/Languages.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

using namespace SembraEngine;

namespace {

// Views without ownership: the strings behind them must outlive the pair.
struct CTranslatedText {
	std::u16string_view English;
	std::u16string_view Russian;
};
// About 20 words each.
constexpr CTranslatedText sentences[] = {
	{u"The old teacher gives the small girl a flower in the garden at the bank of the river at 9:30. ",
     u"Старый учитель даёт маленькой девочке цветок в саду у берега реки в 9:30. "},
	{u"The man saw the saw that the boy bought in the garden, and the girl reads the letter of the teacher. ",
     u"Мужчина видел пилу, которую мальчик купил в саду, а девочка читает письмо учителя. "},
	{u"The book that the old teacher reads at the table lies in the boat at the bank of the river. ",
     u"Книга, которую старый учитель читает у стола, лежит в лодке у берега реки. "},
	{u"The boy wants to read the short letter that the teacher of the girl wrote at the meeting in the garden. ",
     u"Мальчик хочет прочитать короткое письмо, которое учитель девочки написал на собрании в саду. "},
};

// An engine for each language, one for both, and what pairs the words.
class CEngines {
public:
	// The engines exist by now, made by the member initializers below. They get their languages
	// here, once, so that no measured call includes it.
	CEngines()
	{
		english->Initialize(English);
		russian->Initialize(Russian);
		pairs->Initialize(English, Russian);
		mapper->SetLanguages(English, Russian);
	}

	// Builds both documents within the call, as AnalysePair does, so that this cost is on both
	// sides when the two are compared.
	IParallelAnalysisEngine::CPairResults AnalyseAlone(const CTranslatedText& text) const
	{
		const auto source = MakeDocument(text.English), target = MakeDocument(text.Russian);
		return {english->Analyze(*source, *source->GetBegin(), *source->GetEnd(), {}),
		        russian->Analyze(*target, *target->GetBegin(), *target->GetEnd(), {})};
	}
	IParallelAnalysisEngine::CPairResults AnalysePair(const CTranslatedText& text) const
	{
		const auto source = MakeDocument(text.English), target = MakeDocument(text.Russian);
		return pairs->AnalyzePair({*source, *source->GetBegin(), *source->GetEnd()},
		                          {*target, *target->GetBegin(), *target->GetEnd()});
	}
	void Map(const IParallelAnalysisEngine::CPairResults& results) const
	{
		mapper->Map(getSentences(results.Source), getSentences(results.Target));
	}

private:
	const CPtr<IAnalysisEngine> english = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	const CPtr<IAnalysisEngine> russian = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	const CPtr<IParallelAnalysisEngine> pairs = CreateObject<IParallelAnalysisEngine>(u"IParallelAnalysisEngine");
	const CPtr<ISemanticSentenceMapper> mapper =
		CreateObject<ISemanticSentenceMapper>(u"Sembra.Engine.SemanticSentenceMapper");

	// Takes the sentences out of the results in their order, as the mapper wants two plain lists.
	static std::vector<CPtr<const ISemanticSentence>> getSentences(const CAnalysisResults& results)
	{
		std::vector<CPtr<const ISemanticSentence>> found;
		for (const AnalysisResultItem& result : results)
			found.push_back(result.Sentence);
		return found;
	}
};

// Analyses the same texts in both ways, one after the other in the same iteration, so that the
// ratios compare like with like. The engines are made before the loop and stay out of the times.
void measure(benchmark::State& state, std::span<const CTranslatedText> texts)
{
	const CEngines engines;
	double alone = 0, together = 0, mapping = 0;
	for (auto _ : state) {
		for (const CTranslatedText& text : texts) {
			// Declared outside the lambdas because the mapping works on what the separate analyses
			// have left here.
			IParallelAnalysisEngine::CPairResults results;
			alone += SecondsOf([&] { results = engines.AnalyseAlone(text); });
			mapping += SecondsOf([&] { engines.Map(results); });
			// The time of the pair analysis is what the benchmark itself reports. The other two
			// times show up just in the counters.
			const double seconds = SecondsOf([&] { engines.AnalysePair(text); });
			state.SetIterationTime(seconds);
			together += seconds;
		}
	}
	// Both ratios have the separate analyses below the line. If these take 2 s, the pairs 3 s and
	// the mapping 0.1 s, the counters are 1.5 and 0.05.
	state.counters["pair_to_texts_alone"] = together / alone;
	state.counters["mapping_to_analysis"] = mapping / alone;
}

void SentencePairs(benchmark::State& state) { measure(state, sentences); }
BENCHMARK(SentencePairs)->Iterations(20)->UseManualTime()->Unit(benchmark::kMillisecond);

// A paragraph of 100 words, a third of which it repeats.
void ParagraphPairs(benchmark::State& state)
{
	std::u16string english, russian;
	// The first sentence comes again at the end, in both languages, so the two texts still match
	// sentence by sentence.
	for (const int i : {0, 1, 2, 3, 0}) {
		english += sentences[i].English;
		russian += sentences[i].Russian;
	}
	// The views point into the two strings, which must not change from here on.
	const CTranslatedText paragraph = {english, russian};
	measure(state, {&paragraph, 1});
}
BENCHMARK(ParagraphPairs)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

// What 10,000 pairs leave behind.
void MemoryOfPairs(benchmark::State& state)
{
	const CEngines engines;
	const CTranslatedText text = {u"The boy sees the bank.", u"Мальчик видит берег."};
	const auto analyse = [&](int count) {
		for (int i = 0; i < count; ++i)
			engines.AnalysePair(text);
		// The results of a pair are dropped at the end of its statement, so what is still
		// allocated here was kept by something other than the caller.
		return static_cast<double>(mallinfo2().uordblks);
	};
	for (auto _ : state) {
		// The first 100 pairs let whatever is allocated on first use settle, so that it isn't
		// counted as growth. If 50,000,000 bytes are in use after them and 50,020,000 after the
		// next 10,000, the counter shows 20,000, or two bytes a pair.
		const double before = analyse(100);
		state.counters["bytes_left_by_10000"] = analyse(10'000) - before;
	}
}
BENCHMARK(MemoryOfPairs)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
