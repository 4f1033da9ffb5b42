/*
 * Sets the translation of sentences through the analysis engine against that of a whole document
 * through the translation engine. Both get text from the same generator, so at equal word counts
 * the difference is the work on the document.
 */
#include "benchmarks/services/LongDocument.h"
#include "sembra/TranslationEngine.h"

#include <benchmark/benchmark.h>

using namespace SembraEngine;

// What a translated document costs beyond the translation of its sentences, and how that grows with its length.

namespace {

// Six sentences have 73 words, so this comes to 2,006 sentences.
constexpr int WordsOfTwoThousandSentences = 24'400;

void TranslateSentences(benchmark::State& state)
{
	const CPtr<Text::ITextDocument> document = MakeLongDocument(WordsOfTwoThousandSentences);
	const CPtr<IAnalysisEngine> engine = CreateEnglishEngine();
	for (auto _ : state)
		engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(),
		                {.Translate = true, .TargetLanguage = Russian});
}

void TranslateDocument(benchmark::State& state)
{
	const auto pair = CreateObject<Text::IParallelDocument>(u"Sembra.Text.ParallelDocument");
	FillWithSentences(*pair->GetDocument(Text::DS_Source), static_cast<int>(state.range(0)));
	const auto translation = CreateObject<ITranslation>(u"Translation");
	// The source is filled before the translation gets the pair.
	translation->SetDocument(pair);
	const auto engine = CreateObject<ITranslationEngine>(u"TranslationEngine");
	engine->Initialize(English, Russian);
	for (auto _ : state)
		engine->Translate(*translation);
}

BENCHMARK(TranslateSentences)->Iterations(1)->Unit(benchmark::kSecond);
// Twice the length should show whether time grows in proportion. With one iteration Translate
// meets a document not yet translated.
BENCHMARK(TranslateDocument)
	->Arg(WordsOfTwoThousandSentences)
	->Arg(2 * WordsOfTwoThousandSentences)
	->Iterations(1)
	->Unit(benchmark::kSecond);

} // namespace
