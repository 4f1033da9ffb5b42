/*
 * Times how the lexical models read 20,000 words of generated Russian prose. The prose and the
 * tools are made once, on the first call of CProse::Get, and the models once per run, so a round
 * covers only the making, reading and destruction of a CLexicalText.
 */
#include "benchmarks/morphology/GeneratedLexicon.h"
#include "support/LexicalModels.h"

#include <benchmark/benchmark.h>

// How fast the models cut prose into segments: 20,000 words over a dictionary of 100,000.

namespace {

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
	// Each member is built from those above it, and makeText needs the morphology, so the order
	// has to stay.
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
			prose += std::u16string_view(word).substr(1);
			// Drawn before the separator, as it decides both the full stop here and the capital of
			// the next word.
			beginsSentence = random() % 12 == 0;
			prose += beginsSentence ? u". " : random() % 8 == 0 ? u", " : u" ";
		}
		return prose;
	}
};

void buildGraph(benchmark::State& state)
{
	const CProse& prose = CProse::Get();
	CAllLexicalModels models(prose.Tools());
	for (auto _ : state) {
		CLexicalText text(prose.Tools(), prose.Text());
		models.Read(text);
	}
	state.counters["words"] = benchmark::Counter(CProse::WordCount, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(buildGraph)->Unit(benchmark::kMillisecond);

} // namespace
