/*
 * Times translation against update in three settings: one edited sentence in a long document, the
 * search for changes alone, and notes added to a document with many. The updates work on a
 * document that has been translated before, or made to look so by linking its sentences to a copy.
 * The engine's module is loaded while statics are initialised, before a benchmark runs.
 */
#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "context/EngineContext.h"
#include "sembra/TranslationEngine.h"
#include "services/translation/DocumentUpdatesFinder.h"
#include "services/translation/ParallelBlocks.h"
#include "support/Languages.h"

#include <benchmark/benchmark.h>

// To update a document of 2,000 sentences after an edit of one of them should take no more than a fiftieth of
// translating it, and to find what was changed should take as long for each sentence of any document.

using namespace SembraEngine;
using namespace Text;

static const bool isEngineLoaded =
	(LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"))), true);

static void translateLongDocument(benchmark::State& state, bool isUpdate)
{
	const auto engine = CreateObject<ITranslationEngine>(u"TranslationEngine");
	engine->Initialize(English, Russian);
	const auto pair = CreateObject<IParallelDocument>(u"Sembra.Text.ParallelDocument");
	std::u16string text;
	// Makes 250 paragraphs, each of which ends with the one sentence that has "old" in it.
	for (int i = 0; i < 2000; ++i)
		text += i % 8 == 7 ? u"The dog sees the old cat.\u2029" : u"The girl reads a book. ";
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	source->ReplaceText(*source->GetBegin(), *source->GetEnd(), text);
	const auto translation = CreateObject<ITranslation>(u"Translation");
	translation->SetDocument(pair);
	// An update needs a translation to start from, and this first one is not timed.
	if (isUpdate)
		engine->Translate(*translation);
	for (auto _ : state) {
		if (!isUpdate) {
			engine->Translate(*translation);
			continue;
		}
		// Searches from the middle, and the word found is then deleted, so the next iteration
		// finds another sentence to edit. This limits the iterations: 20 of them need 20 sentences
		// that still have the word.
		const CPtr<ITextRange> word = source->FindText(u"old ", *source->GetPosition(source->GetLength() / 2));
		source->ReplaceText(*word->GetBegin(), *word->GetEnd(), u"");
		engine->UpdateTranslation(*translation);
	}
}
BENCHMARK_CAPTURE(translateLongDocument, translateAll, false)
	->Name("Updates/translateAll")
	->Unit(benchmark::kMillisecond)
	->Iterations(1);
BENCHMARK_CAPTURE(translateLongDocument, updateOneSentence, true)
	->Name("Updates/updateOneSentence")
	->Unit(benchmark::kMillisecond)
	->Iterations(20);

// A document whose translation is a copy.
static CPtr<IParallelDocument> makeTranslatedDocument(int sentenceCount)
{
	const auto pair = CreateObject<IParallelDocument>(u"Sembra.Text.ParallelDocument");
	constexpr std::u16string_view sentence = u"The girl reads a book.", paragraph = u"The girl reads a book.\u2029";
	std::u16string text;
	for (int i = 0; i < sentenceCount; ++i)
		text += paragraph;
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	source->ReplaceText(*source->GetBegin(), *source->GetEnd(), text);
	// Must come after the source has its text, as the links below use the same positions on both
	// sides.
	pair->RenewTarget();
	AssignParallelBlockIds(*pair);
	for (int i = 0; i < sentenceCount; ++i) {
		// One link serves both sides and records where the sentence is in each.
		const auto link = CreateObject<TextAttributes::ISentenceInText>(TextAttributes::SentenceInText);
		link->SetSentence(i, 5, {});
		for (const TDocumentSide side : {DS_Source, DS_Target}) {
			const CPtr<ITextDocument> document = pair->GetDocument(side);
			// A paragraph is 23 characters long and its sentence 22. So sentence 2 goes from 46 to
			// 68, and the separator stays outside the link.
			const CPtr<ITextPosition> begin = document->GetPosition(i * static_cast<int>(paragraph.size()));
			// A copy, because MoveBy changes the position it is called on.
			const CPtr<ITextPosition> end = begin->Clone();
			end->MoveBy(static_cast<int>(sentence.size()));
			link->SetText(side, *begin, *end);
			document->SetRangeAttribute(TextAttributes::SentenceInText, link, *begin, *end);
		}
	}
	return pair;
}

static void findChanges(benchmark::State& state)
{
	CEngineContext context;
	const CEngineContextScope scope(context);
	context.SetLanguages(English, Russian);
	context.LoadSettings({});
	const CPtr<IParallelDocument> pair = makeTranslatedDocument(static_cast<int>(state.range(0)));
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	const CPtr<ITextPosition> middle = source->GetPosition(source->GetLength() / 2);
	// An insertion, as the range is empty. It is done once, before the loop, so that the time is
	// that of the search.
	source->ReplaceText(*middle, *middle, u"x");
	for (auto _ : state)
		benchmark::DoNotOptimize(CDocumentUpdatesFinder(pair, nullptr).FindUpdates({}));
	// Items are sentences, so equal rates for 5,000 and 20,000 mean that the time for each doesn't
	// grow.
	state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(findChanges)->Name("Updates/findChanges")->Arg(5'000)->Arg(20'000)->Unit(benchmark::kMillisecond);

// A user adds notes to a document that has many.
static void addNotes(benchmark::State& state)
{
	const auto engine = CreateObject<ITranslationEngine>(u"TranslationEngine");
	engine->Initialize(English, Russian);
	const auto pair = CreateObject<IParallelDocument>(u"Sembra.Text.ParallelDocument");
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	const auto add = [&](int count) {
		while (count-- > 0) {
			// Each note gets a block tree of its own and is written at its beginning.
			const CPtr<ITextPosition> begin = source->AddFurtherBlockTree()->GetRange()->GetBegin();
			source->ReplaceText(*begin, *begin, u"The cat sleeps.");
		}
	};
	const auto translation = CreateObject<ITranslation>(u"Translation");
	translation->SetDocument(pair);
	// These notes are translated before the clock runs. What is timed is adding 400 more and the
	// update that follows, which should depend on the new ones rather than on the 4,000.
	add(4000);
	engine->Translate(*translation);
	for (auto _ : state) {
		add(400);
		engine->UpdateTranslation(*translation);
	}
}
BENCHMARK(addNotes)->Name("Updates/addNotes")->Unit(benchmark::kMillisecond)->Iterations(1);
