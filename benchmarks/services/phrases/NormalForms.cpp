/*
 * Compares the time to analyse one sentence with the time to get the normal form of its longest
 * noun phrase, and checks what memory repeated requests keep. One fixture holds the engine, the
 * document and the phrase service. The sentence has to be analysed first, as the phrase is a part
 * of it.
 */
#include "benchmarks/MakeDocument.h"
#include "benchmarks/services/LongDocument.h"
#include "samples/host/NounPhrases.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

using namespace SembraEngine;

// The normal form of a phrase should take no longer than the analysis of its sentence.

namespace {

constexpr std::u16string_view text =
	u"The old teacher of the small girl gives the boy a flower, and she reads a short letter in the garden.";

class CPhrases {
public:
	CPtr<const ISemanticSentence> Analyse() const
	{
		// The sentence is copied out of the results as a counted pointer, so it outlives the list
		// it came in.
		return engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), parameters).at(0).Sentence;
	}
	// The longest one.
	const ISemanticConstituent& FindPhrase(const ISemanticSentence& sentence) const
	{
		// The sentence must have at least one noun. The answer refers into it, so the caller has
		// to hold the sentence for as long as it uses the phrase.
		const ISemanticConstituent* longest = nullptr;
		const auto lengthOf = [](const ISemanticConstituent& phrase) {
			return phrase.GetEndPosition() - phrase.GetBeginPosition();
		};
		for (int i = 0; i < sentence.GetConstituentsCount(); ++i) {
			const ISemanticConstituent& word = sentence.GetConstituent(i);
			// Of phrases equally long the first one stays: with lengths 5, 9 and 9 it is the
			// second that is returned.
			if (NounPhrases.IsNoun(word) && (longest == nullptr || lengthOf(word) > lengthOf(*longest)))
				longest = &word;
		}
		return *longest;
	}

	const CNounPhrases NounPhrases = CNounPhrases(English);

private:
	const CPtr<IAnalysisEngine> engine = CreateEnglishEngine();
	const CPtr<Text::ITextDocument> document = MakeDocument(text);
	const AnalysisParameters parameters = {.ResultKind = TAnalysisResultKind::BestSyntacticTree,
	                                       .ExportGrammaticalInfo = true};
};

void AnalysisOfSentence(benchmark::State& state)
{
	const CPhrases phrases;
	for (auto _ : state)
		benchmark::DoNotOptimize(phrases.Analyse());
}
BENCHMARK(AnalysisOfSentence)->Unit(benchmark::kMillisecond);

void NormalFormOfItsPhrase(benchmark::State& state)
{
	const CPhrases phrases;
	const auto sentence = phrases.Analyse();
	// Found before the loop, so that the time is that of the normal form alone.
	const ISemanticConstituent& phrase = phrases.FindPhrase(*sentence);
	for (auto _ : state)
		benchmark::DoNotOptimize(phrases.NounPhrases.GetNormalForm(phrase));
}
BENCHMARK(NormalFormOfItsPhrase)->Unit(benchmark::kMillisecond);

// What the last 9,000 requests leave behind.
void MemoryOfNormalForms(benchmark::State& state)
{
	const CPhrases phrases;
	const auto sentence = phrases.Analyse();
	const ISemanticConstituent& phrase = phrases.FindPhrase(*sentence);
	std::size_t warm = 0;
	for (auto _ : state) {
		for (int i = 0; i < 10'000; ++i) {
			// Requests 0 to 999 have been made by now, and 1000 to 9999 are still to come.
			if (i == 1000)
				warm = mallinfo2().uordblks;
			phrases.NounPhrases.GetNormalForm(phrase);
		}
	}
	// Converted before the subtraction, since unsigned numbers would wrap round if the heap had
	// shrunk.
	state.counters["kept_bytes"] = static_cast<double>(mallinfo2().uordblks) - static_cast<double>(warm);
}
BENCHMARK(MemoryOfNormalForms)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
