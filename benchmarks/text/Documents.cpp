/*
 * Measures how the document model bears a very long text: making it, loading it from an archive,
 * reading it by pieces, blocks and pages, and editing it in order or at random places. The
 * benchmarks share one text, which is built on first use and kept. Apart from the one that times
 * the making itself, they prepare their document or archive before the timed loop. The two that
 * edit keep one document throughout, so each iteration would find the changes of the one before.
 */
#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "benchmarks/MakeDocument.h"
#include "lexical/graph/EngineTextWithFormatting.h"
#include "sembra/TextDocument.h"

#include <benchmark/benchmark.h>
#include <random>

// Long documents: a million paragraphs of a hundred characters each.

using namespace Text;

namespace {

// Loads the module while the static variables are initialised, before main runs a benchmark. The
// comma drops the result of the call and leaves true as the value.
const bool isTextModelLoaded = (LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"text"))), true);

constexpr int ParagraphCount = 1'000'000;
constexpr int ParagraphLength = 100;

const std::u16string& getText()
{
	static const std::u16string text = [] {
		std::u16string paragraph;
		// Fifteen times 7 characters make 105, which are cut to 99; the separator then brings the
		// paragraph to exactly 100.
		while (paragraph.size() < ParagraphLength - 1)
			paragraph += u"a word ";
		paragraph.resize(ParagraphLength - 1);
		paragraph += ParagraphSeparator;
		std::u16string result;
		result.reserve(std::size_t{ParagraphCount} * ParagraphLength);
		for (int i = 0; i < ParagraphCount; ++i)
			result += paragraph;
		return result;
	}();
	return text;
}

void countParagraphs(benchmark::State& state) { state.SetItemsProcessed(state.iterations() * ParagraphCount); }

void open(benchmark::State& state)
{
	// Builds the shared text before the timing starts; otherwise the first iteration would pay for
	// it.
	getText();
	for (auto _ : state)
		MakeDocument(getText());
	countParagraphs(state);
}
BENCHMARK(open)->Name("MillionParagraphs/open")->Unit(benchmark::kMillisecond);

void load(benchmark::State& state)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	MakeDocument(getText())->Serialize(archive);
	// The archive has to be closed before the blob is read below, so that all that was stored has
	// reached the file.
	archive.Close();
	for (auto _ : state) {
		// Each iteration needs a file of its own to read from the start, and a new document to
		// load into.
		CMemoryBlobFile stored(file.Blob());
		CArchive loading(stored, TArchiveDirection::Loading);
		CreateObject<ITextDocument>(u"Sembra.Text.TextDocument")->Serialize(loading);
	}
	countParagraphs(state);
}
BENCHMARK(load)->Name("MillionParagraphs/load")->Unit(benchmark::kMillisecond);

void readText(benchmark::State& state)
{
	const CPtr<ITextDocument> document = MakeDocument(getText());
	for (auto _ : state) {
		int words = 0;
		// A piece may be shorter than what was asked for, so the offset moves by the length
		// received. The loop relies on no piece being empty before the end.
		for (int offset = 0; offset < document->GetLength();) {
			const std::u16string_view piece = document->GetPiece(offset, document->GetLength());
			words += static_cast<int>(std::count(piece.begin(), piece.end(), u' '));
			offset += static_cast<int>(piece.size());
		}
		benchmark::DoNotOptimize(words);
	}
	countParagraphs(state);
}
BENCHMARK(readText)->Name("MillionParagraphs/read the text")->Unit(benchmark::kMillisecond);

void walkBlocks(benchmark::State& state)
{
	const CPtr<ITextDocument> document = MakeDocument(getText());
	for (auto _ : state) {
		int length = 0;
		for (CPtr<IBlock> block = document->GetRootBlock()->GetFirstChild(); block; block = block->GetNextSibling()) {
			const CPtr<ITextRange> range = block->GetRange();
			length += static_cast<int>(
				document->GetPiece(range->GetBegin()->GetOffset(), range->GetEnd()->GetOffset()).size());
		}
		// This holds only if the blocks follow each other without gaps, separators included, and
		// the text of each comes in a single piece.
		Verify(length == document->GetLength());
	}
	countParagraphs(state);
}
BENCHMARK(walkBlocks)->Name("MillionParagraphs/walk the blocks")->Unit(benchmark::kMillisecond);

// What the engine takes from a document before it analyses it, page after page.
void readPages(benchmark::State& state)
{
	// A page is 4,000 characters, or 40 paragraphs, so the text divides into 25,000 pages with
	// nothing left over.
	constexpr int pageLength = 40 * ParagraphLength;
	const CPtr<ITextDocument> document = MakeDocument(getText());
	for (auto _ : state) {
		for (int offset = 0; offset < document->GetLength(); offset += pageLength) {
			const CEngineTextWithFormatting page(*document->GetPosition(offset),
			                                     *document->GetPosition(offset + pageLength));
			benchmark::DoNotOptimize(page.Text.data());
		}
	}
	countParagraphs(state);
}
BENCHMARK(readPages)->Name("MillionParagraphs/read pages for the engine")->Unit(benchmark::kMillisecond);

// What a translation does: each sentence is replaced in its turn and marked.
void translate(benchmark::State& state)
{
	const CPtr<ITextDocument> document = MakeDocument(getText());
	for (auto _ : state) {
		const CPtr<ITextPosition> position = document->GetBegin();
		for (int i = 0; i < ParagraphCount; ++i) {
			// A copy, because position must stay at the start of the paragraph while the end moves
			// 20 characters on.
			const CPtr<ITextPosition> end = position->Clone();
			end->MoveBy(20);
			// The 20 characters give way to 27, so offsets further on shift by 7 with each
			// paragraph. That is why the loop goes on from the position returned, not from a
			// computed offset.
			const CPtr<ITextPosition> behind = document->ReplaceText(*position, *end, u"a translation, a bit longer");
			document->SetIntegerAttribute(TextAttributes::UserTranslation, i % 2, *position, *behind);
			// Goes to the separator that ends this paragraph and then steps over it, to the start
			// of the next one.
			position->Assign(*document->FindCharacter(u"\u2029", *behind, INT32_MAX));
			position->MoveBy(1);
		}
	}
	countParagraphs(state);
}
// A single iteration, since a second one would replace text that is already translated.
BENCHMARK(translate)->Name("MillionParagraphs/translate")->Unit(benchmark::kMillisecond)->Iterations(1);

// The worst for the storage: every edit is far from the last one.
void editAnywhere(benchmark::State& state)
{
	const CPtr<ITextDocument> document = MakeDocument(getText());
	// A fixed seed gives the same sequence of places in every run.
	std::mt19937 random(1);
	for (auto _ : state) {
		// The remainder keeps the place inside the document, which grows by a character with each
		// edit. An iteration is one insertion, as the replaced range is empty.
		const CPtr<ITextPosition> position = document->GetPosition(random() % document->GetLength());
		document->ReplaceText(*position, *position, u"x");
	}
}
BENCHMARK(editAnywhere)->Name("MillionParagraphs/edit anywhere")->Unit(benchmark::kMillisecond);

} // namespace
