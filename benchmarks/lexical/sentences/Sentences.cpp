/*
 * Splits the cost of lexical analysis into reading and sentence finding, in processor time per
 * word, for three kinds of text: ordinary prose, words without punctuation, and dense quotations.
 * The analyser is told not to look for sentences, and measure then calls the bracket finder
 * itself, with a clock reading between the two. The texts are generated before the timed loop, and
 * the English tools are built once and shared.
 */
#include "base/ObjectRegistry.h"
#include "context/TextMarkup.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "foundation/EngineHeap.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "lexical/sentences/BracketedConstructionsFinder.h"
#include "support/Languages.h"

#include <benchmark/benchmark.h>
#include <ctime>

// What sentence finding adds to the rest of the lexical analysis, and what becomes of texts without a full stop.

namespace {

struct CEnglish {
	CSemanticDictionaryPtr Dictionary = GetSemanticDictionary(English);
	CGrammarValueConvertor Convertor;
	// Optional because it can be built only after Convertor has been filled. As the last member it
	// is destroyed first, before the convertor it was made from.
	std::optional<CLexicalAnalyser> Analyser;

	CEnglish()
	{
		Convertor.Build(&Dictionary.Get(),
		                CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(English));
		Analyser.emplace(Convertor, false);
		// Otherwise Analyze would look for sentences too, and that work would be counted as
		// reading.
		Analyser->FindSentences = false;
	}
};

// Paragraphs with all that prose has between its words.
CUnicodeString makeProse(int wordCount)
{
	constexpr std::u16string_view sentences[] = {
		u"The old teacher gives the girl a flower, and she reads a letter in the garden. ",
		u"\"The dog sleeps,\" said the girl. ",
		u"The man (a doctor from the river) wants to buy five books, two letters and a table. ",
		u"Which book does the boy read? ",
		u"The woman said: \"The cat saw the dog. They sleep.\" ",
		u"He came to the meeting at 9:30 and took money from the bank. ",
		u"The letter that the teacher writes is short; the answer of the woman is old. ",
	};
	CUnicodeString text;
	int words = 0;
	for (int i = 0; words < wordCount; ++i) {
		// Seven sentences go round while a paragraph takes eight, so each paragraph begins one
		// sentence further on: the first with sentence 0, the second with sentence 1.
		const std::u16string_view sentence = sentences[i % std::size(sentences)];
		text += sentence;
		// Each word is followed by a space, so spaces count words; measure relies on the same
		// rule. Sentences are added whole, so the text may run somewhat over wordCount.
		words += static_cast<int>(std::ranges::count(sentence, u' '));
		if (i % 8 == 7)
			text += u'\u2029';
	}
	return text;
}

CUnicodeString makeUnpunctuated(int wordCount)
{
	CUnicodeString text;
	for (int i = 0; i < wordCount; ++i)
		text += i % 3 == 0 ? u"the " : i % 3 == 1 ? u"dog " : u"sees ";
	return text;
}

// Quotation marks everywhere, and hardly a place where a sentence could end.
CUnicodeString makeQuotations(int wordCount)
{
	CUnicodeString text = u"The ";
	// Four steps make one quotation of three words and one word in brackets: "dog sees cat" (the).
	for (int i = 0; i < wordCount; ++i)
		text += i % 4 == 0 ? u"\"dog " : i % 4 == 1 ? u"sees " : i % 4 == 2 ? u"cat\" " : u"(the) ";
	return text;
}

// The share is that of sentence finding in the whole.
void measure(benchmark::State& state, const CUnicodeString& text)
{
	static const CEnglish english;
	const CTextMarkup markup;
	std::clock_t reading = 0, finding = 0; // of the processor
	for (auto _ : state) {
		CSembraHeap heap;
		const CMemoryManagerSwitcher switcher(&heap);
		const std::clock_t begin = std::clock();
		// The structure is made while the round's heap is switched on. Being declared after heap
		// and switcher, it is gone before either of them.
		const auto structure = english.Analyser->Analyze(CEngineTextWithFormatting(text), markup, 0);
		const std::clock_t middle = std::clock();
		CBracketedConstructionsFinder(
			{.Structure = *structure, .Markup = markup, .Dictionary = &english.Dictionary.Get()})
			.FindBrackets();
		reading += middle - begin;
		finding += std::clock() - middle;
	}
	const double words = static_cast<double>(state.iterations() * std::ranges::count(text, u' '));
	const auto nanoseconds = [words](std::clock_t time) {
		// With 1,000,000 ticks a second, 2,000 ticks over 10,000 words are 200 ns per word.
		return 1e9 / CLOCKS_PER_SEC * static_cast<double>(time) / words;
	};
	state.counters["reading_ns_per_word"] = nanoseconds(reading);
	state.counters["finding_ns_per_word"] = nanoseconds(finding);
	state.counters["share"] = nanoseconds(finding) / (nanoseconds(reading) + nanoseconds(finding));
}

void SentencesOfProse(benchmark::State& state) { measure(state, makeProse(2000)); }
BENCHMARK(SentencesOfProse)->Unit(benchmark::kMillisecond);

void SentencesOfUnpunctuatedText(benchmark::State& state)
{
	measure(state, makeUnpunctuated(static_cast<int>(state.range(0))));
}
// The results are per word, so a figure that grows with the length shows work that is more than
// linear.
BENCHMARK(SentencesOfUnpunctuatedText)->Arg(500)->Arg(1000)->Arg(5000)->Arg(20000)->Unit(benchmark::kMillisecond);

void SentencesOfQuotations(benchmark::State& state)
{
	measure(state, makeQuotations(static_cast<int>(state.range(0))));
}
BENCHMARK(SentencesOfQuotations)->Arg(100)->Arg(500)->Arg(1000)->Arg(5000)->Unit(benchmark::kMillisecond);

} // namespace
