/*
 * Times two steps in reading a text: the evaluator run over a whole lexical structure, and the
 * search for best paths in an n-gram graph alone. For the first, random lemmas of a generated
 * dictionary are joined into a text, cut at the spaces into segments, and given lexemes and
 * grammar values. For the second, arcs with random keys stand in for the words, so that the number
 * of readings per word can be set exactly. Texts and arcs are prepared outside the timed loops.
 */
#include "lexical/graph/LexicalStructureEvaluator.h"

#include "base/ObjectRegistry.h"
#include "benchmarks/dictionary/GeneratedDictionary.h"
#include "context/EngineContext.h"
#include "context/TextMarkup.h"

#include <benchmark/benchmark.h>

namespace {

// Made-up prose: every third word is ambiguous, and so is its case.
class CGeneratedStructure {
public:
	CGeneratedStructure(const CGeneratedDictionary& words, const CSemanticDictionary& dictionary, int wordCount)
		: dictionary(dictionary),
		  text(makeText(words, wordCount)),
		  Structure(0, CEngineTextWithFormatting(text), dictionary.GetLanguage())
	{
		// The last word has no space after it, so find returns npos and min takes the length of
		// the text instead. "ab cd" gives a word from 0 to 2, a space from 2 to 3 and a word from
		// 3 to 5.
		for (int begin = 0; begin < Structure.GetEnd();) {
			const std::size_t space = text.find(u' ', begin);
			const int end = static_cast<int>(std::min(space, text.size()));
			addWord(begin, end);
			if (end < Structure.GetEnd())
				Structure.AddSegment(std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Space, end, end + 1));
			begin = end + 1;
		}
	}

private:
	const CSemanticDictionary& dictionary;
	const std::u16string text;
	int wordNumber = 0;

public:
	// Has to stay below text: members are initialised in the order of declaration, and the
	// constructor builds the structure from text.
	CLexicalStructure Structure;

private:
	static std::u16string makeText(const CGeneratedDictionary& words, int wordCount)
	{
		std::mt19937 random(3);
		std::u16string text;
		for (int i = 0; i < wordCount; ++i) {
			text += words.Words()[random() % words.Words().size()].Lemma;
			// No space after the last word, or the constructor would have a space segment at the
			// end.
			text += i + 1 < wordCount ? u" " : u"";
		}
		return text;
	}

	void addWord(int begin, int end)
	{
		auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Word, begin, end);
		segment->Text = Structure.GetText(begin, end);
		segment->CaseTypes = segment->ClassifyingCaseTypes = {Morphology::WCT_Lower};
		const CMainHeader& header = dictionary.Header();
		const auto* const table = ResolveObjectId<CGrammarCategoryTable>(&header, header.LexicalCategoryTable);
		dictionary.FindLexemesByText(segment->Text, segment->Lexemes);
		// Words 3, 6, 9 and so on get one more lexeme, the one whose number is that of the word,
		// whatever their text is. The dictionary must therefore have more lexemes than the text
		// has words.
		if (++wordNumber % 3 == 0)
			segment->Lexemes.push_back(dictionary.GetLexeme(wordNumber));
		// Each lexeme gets one set of grammar values at the same index, so the two lists must grow
		// together and keep their order.
		for (const CLexeme* lexeme : segment->Lexemes) {
			CGrammarValueSet reading = CGrammarValueSet::Create(*table, CGrammarValueSet::TValues::Defaults);
			reading.SelectGrammeme(lexeme->GetPartOfSpeech());
			segment->GrammarValueSets.push_back(std::move(reading));
		}
		Structure.AddSegment(std::move(segment));
	}
};

void evaluate(benchmark::State& state)
{
	const auto wordCount = static_cast<int>(state.range(0));
	const CGeneratedDictionary& generated = CGeneratedDictionary::Get(100'000);
	const CSemanticDictionary dictionary(generated.Path());
	CGrammarValueConvertor convertor;
	convertor.Build(&dictionary, CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(0x0409));
	const CQualityCalculatorBase qualities(dictionary);
	CEngineContext context;
	const CEngineContextScope scope(context);
	const CTextMarkup markup;
	CGeneratedStructure text(generated, dictionary, wordCount);
	for (auto _ : state) {
		CLexicalStructureEvaluator evaluator(convertor, text.Structure, qualities, markup);
		// The result is applied only if the evaluation has succeeded, because || stops at the
		// first failure.
		if (!evaluator.Evaluate() || !evaluator.ApplyToStructure())
			state.SkipWithError("the text can't be read");
	}
	state.SetItemsProcessed(state.iterations() * wordCount); // words
}
BENCHMARK(evaluate)->Name("LexicalGraph/evaluate")->Arg(1000)->Arg(20'000)->Unit(benchmark::kMillisecond);

// What ambiguity costs: every word may be one of several tokens.
void findPaths(benchmark::State& state)
{
	constexpr int wordCount = 1000;
	const auto tokenCount = static_cast<int>(state.range(0));
	const CSemanticDictionary dictionary(CGeneratedDictionary::Get(100'000).Path());
	std::mt19937 random(4);
	std::vector<CNGrammArc> arcs;
	for (int word = 0; word < wordCount; ++word) {
		// Parallel arcs lead from each word to the next, with keys from 2 to 501. At 12 tokens
		// that makes 12,000 arcs, and 144 combinations for two neighbouring words.
		for (int i = 0; i < tokenCount; ++i) {
			arcs.push_back({.InitialCoord = word, .FinalCoord = word + 1, .HasKey = true});
			arcs.back().Key = 2 + static_cast<int>(random() % 500);
		}
	}
	for (auto _ : state) {
		// The graph is built anew in every round, so the time includes adding the arcs as well as
		// the search. The coordinates run from 0 to 1,000, which makes 1,001 of them.
		CNGrammGraph graph(CNGramVocabulary::Find(dictionary), 0, {});
		for (const CNGrammArc& arc : arcs)
			graph.AddArc(arc);
		benchmark::DoNotOptimize(graph.FindBestPaths(wordCount + 1));
	}
	state.SetItemsProcessed(state.iterations() * wordCount); // words
}
BENCHMARK(findPaths)->Name("LexicalGraph/find paths")->Arg(2)->Arg(6)->Arg(12)->Unit(benchmark::kMillisecond);

} // namespace
