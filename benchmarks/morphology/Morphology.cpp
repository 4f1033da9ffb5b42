/*
 * Times the morphology engine on the generated lexicon: loading it, analysing forms it knows, and
 * predicting, rejecting and correcting words it does not know. Apart from loading, the benchmarks
 * get the language first and pass a word list and an action to measureWords, which reports words
 * per second. The three benchmarks of unknown words use the same list, so their figures can be
 * compared.
 */
#include "benchmarks/morphology/GeneratedLexicon.h"

#include <benchmark/benchmark.h>

using namespace Morphology;

namespace {

// A file is loaded once in a process, so every round reads a copy.
void loadLexicon(benchmark::State& state)
{
	int copies = 0;
	for (auto _ : state) {
		state.PauseTiming();
		// The copies lie inside the lexicon's folder and are removed with it. The first call of
		// Get also generates the lexicon, which happens here while the clock is stopped.
		const std::filesystem::path copy = CGeneratedLexicon::Get().Folder() / std::to_string(++copies);
		std::filesystem::create_directories(copy);
		std::filesystem::copy_file(CGeneratedLexicon::Get().Folder() / "Russian.lexicon", copy / "Russian.lexicon",
		                           std::filesystem::copy_options::overwrite_existing);
		state.ResumeTiming();
		CGeneratedLexicon::Get().Load(copy);
	}
	state.counters["lemmas"] =
		benchmark::Counter(CGeneratedLexicon::LemmaCount, benchmark::Counter::kIsIterationInvariantRate);
}
// With the number of rounds fixed, the function is not called again to find a suitable one. A
// second call would number its copies from 1 again and meet files that are already loaded.
BENCHMARK(loadLexicon)->Unit(benchmark::kMillisecond)->Iterations(3);

template <class F>
void measureWords(benchmark::State& state, const std::vector<CUnicodeString>& words, F action)
{
	// One round goes through the whole list, so the counter is given the number of words, and the
	// library multiplies it by the rounds and divides by the time.
	for (auto _ : state) {
		for (const CUnicodeString& word : words)
			action(word);
	}
	state.counters["words"] =
		benchmark::Counter(static_cast<double>(words.size()), benchmark::Counter::kIsIterationInvariantRate);
}

void analyseKnownWords(benchmark::State& state)
{
	const CPtr<const ILanguage> language = CGeneratedLexicon::Get().Load(CGeneratedLexicon::Get().Folder());
	// Kept outside the action, so that one array serves all the words.
	CArray<CWordAnalysisPtr> analyses;
	measureWords(state, CGeneratedLexicon::Get().MakeForms(*language),
	             [&](const CUnicodeString& word) { language->AnalyseWord(word, 0x6208, analyses); });
}
BENCHMARK(analyseKnownWords);

std::vector<CUnicodeString> makeUnknownWords()
{
	std::mt19937 random(3);
	std::vector<CUnicodeString> words;
	while (words.size() < 1000)
		words.push_back(UnicodeStr(CGeneratedLexicon::MakeStem(random, 4) + "кхами"));
	return words;
}

void predictUnknownWords(benchmark::State& state)
{
	const CPtr<const ILanguage> language = CGeneratedLexicon::Get().Load(CGeneratedLexicon::Get().Folder());
	CArray<CWordAnalysisPtr> analyses;
	measureWords(state, makeUnknownWords(),
	             [&](const CUnicodeString& word) { language->PredictWordAnalyses(word, 0x46240, analyses, 3); });
}
BENCHMARK(predictUnknownWords);

// Every candidate that is no word is tried as a compound as well.
void rejectUnknownWords(benchmark::State& state)
{
	const CPtr<const ILanguage> language = CGeneratedLexicon::Get().Load(CGeneratedLexicon::Get().Folder());
	CArray<CWordAnalysisPtr> analyses;
	measureWords(state, makeUnknownWords(),
	             [&](const CUnicodeString& word) { language->AnalyseWord(word, 0x6800, analyses); });
}
BENCHMARK(rejectUnknownWords);

void correctUnknownWords(benchmark::State& state)
{
	const CPtr<const ILanguage> language = CGeneratedLexicon::Get().Load(CGeneratedLexicon::Get().Folder());
	CArray<CSpellingCorrection> corrections;
	measureWords(state, makeUnknownWords(), [&](const CUnicodeString& word) {
		language->GetCorrections(word, CF_WholeWords | CF_InflectedForms | CF_RareForms, 5, corrections);
	});
}
BENCHMARK(correctUnknownWords);

} // namespace
