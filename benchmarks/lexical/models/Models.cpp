/*
 * Times the lexical models on generated Russian prose, first building the graph alone and then
 * building and evaluating it, so that the difference is the price of the evaluation. The prose,
 * its dictionary and its morphology are made once, on the first call of CProse::Get, and shared by
 * both benchmarks. Each round works on a heap of its own, and readProse calls the given finishing
 * step while that heap is still in use.
 */
#include "benchmarks/morphology/GeneratedLexicon.h"
#include "context/EngineContext.h"
#include "context/TextMarkup.h"
#include "foundation/EngineHeap.h"
#include "lexical/graph/LexicalStructureEvaluator.h"
#include "support/LexicalModels.h"

#include <benchmark/benchmark.h>

// How fast the models cut prose into segments: 20,000 words over a dictionary of 100,000.

namespace {

// The same language that CGeneratedLexicon::Load asks the engine for; dictionary and morphology
// have to agree.
constexpr std::uint16_t russian = 0x0419;

class CProse {
public:
	static const CProse& Get()
	{
		static const CProse prose;
		return prose;
	}

	const CLexicalTools& Tools() const { return tools; }
	const CUnicodeString& Text() const { return text; }
	static constexpr int WordCount = 20'000;

private:
	// The order of the members matters: the dictionary opens the file, the tools take morphology
	// and dictionary, and makeText needs the morphology.
	const CGeneratedDictionary file{CGeneratedLexicon::Get().Words(), russian};
	const CSemanticDictionary dictionary{file.Path()};
	const CPtr<const Morphology::ILanguage> morphology =
		CGeneratedLexicon::Get().Load(CGeneratedLexicon::Get().Folder());
	const CLexicalTools tools{morphology, dictionary};
	const CUnicodeString text = makeText();

	CUnicodeString makeText() const
	{
		CUnicodeString prose;
		std::mt19937 random(4);
		bool beginsSentence = true;
		for (const CUnicodeString& word : CGeneratedLexicon::Get().MakeForms(*morphology, WordCount)) {
			prose += beginsSentence ? ToUpperCase(word.front()) : word.front();
			// A sentence ends after one word in twelve on average; of the other words, one in
			// eight gets a comma. The flag also makes the next word begin with a capital.
			prose += std::u16string_view(word).substr(1);
			beginsSentence = random() % 12 == 0;
			prose += beginsSentence ? u". " : random() % 8 == 0 ? u", " : u" ";
		}
		return prose;
	}
};

// On a heap that is dropped as a whole, as the engine does it.
template <class TFinish>
void readProse(benchmark::State& state, TFinish finish)
{
	const CProse& prose = CProse::Get();
	CAllLexicalModels models(prose.Tools());
	for (auto _ : state) {
		CSembraHeap heap;
		const CMemoryManagerSwitcher onHeap(&heap);
		// The text is never destroyed: its memory goes with the heap. The switcher is declared
		// after the heap, so it is undone before the heap is dropped.
		auto& text = *new (doAlloc(sizeof(CLexicalText))) CLexicalText(prose.Tools(), prose.Text());
		models.Read(text);
		finish(text.Structure);
	}
	state.counters["words"] = benchmark::Counter(CProse::WordCount, benchmark::Counter::kIsIterationInvariantRate);
}

void buildGraph(benchmark::State& state)
{
	readProse(state, [](CLexicalStructure&) {});
}
BENCHMARK(buildGraph)->Unit(benchmark::kMillisecond);

void buildAndRateGraph(benchmark::State& state)
{
	const LexicalAnalyser::CDictionaryContext& language = *CProse::Get().Tools().Context();
	const CQualityCalculatorBase qualities(*language.Dictionary);
	CEngineContext context;
	const CEngineContextScope scope(context);
	const CTextMarkup markup;
	readProse(state, [&](CLexicalStructure& structure) {
		CLexicalStructureEvaluator evaluator(*language.GrammarValueConvertor, structure, qualities, markup);
		Verify(evaluator.Evaluate() && evaluator.ApplyToStructure(), "the text can't be read");
	});
}
BENCHMARK(buildAndRateGraph)->Unit(benchmark::kMillisecond);

} // namespace
