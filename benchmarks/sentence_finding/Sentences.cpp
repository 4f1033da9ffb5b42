/*
 * Times two stages over the same text: the lexical models that add segments to a structure, and
 * the finder of bracketed constructions that then works on what they added. A reader shared by the
 * benchmarks holds the dictionary and the models, while the structure and its heap are new for
 * each iteration. The structure must be read before sentences are sought in it. Processor time is
 * summed apart for the two stages and reported per word, with the finder's share of the sum.
 */
#include "base/ObjectRegistry.h"
#include "dictionary/DictionaryRegistry.h"
#include "foundation/EngineHeap.h"
#include "lexical_graph/TextMarkup.h"
#include "lexical_models/EmergencyModel.h"
#include "lexical_models/EnumerationModel.h"
#include "lexical_models/InitialsModel.h"
#include "lexical_models/NumberModel.h"
#include "lexical_models/PunctuatorModel.h"
#include "lexical_models/RomanNumberModel.h"
#include "lexical_models/URLModel.h"
#include "lexical_models/WordModel.h"
#include "sentence_finding/BracketedConstructionsFinder.h"

#include <benchmark/benchmark.h>
#include <ctime>

// What sentence finding adds to the models that read a text, and what becomes of a text without a full stop.

namespace {

constexpr std::uint16_t English = 0x0409;

class CReader {
public:
	CReader()
	{
		// The convertor has to be built before the context, which receives its address along with
		// the dictionary's.
		const auto morphology = CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(English);
		convertor.Build(&dictionary.Get(), morphology);
		const auto context = MakeObject<LexicalAnalyser::CDictionaryContext>(morphology, &dictionary.Get(), &convertor);
		models.push_back(std::make_unique<CPunctuatorModel>(context));
		auto words = std::make_unique<CWordModel>(context, true, 0, 0);
		// The reference is taken before the move. Moving a unique_ptr leaves the object where it
		// is, so the emergency model can still be given this word model.
		CWordModel& wordModel = *words;
		models.push_back(std::move(words));
		models.push_back(std::make_unique<CNumberModel>(context));
		models.push_back(std::make_unique<CRomanNumberModel>(context));
		models.push_back(std::make_unique<CURLModel>(context));
		models.push_back(std::make_unique<CEnumerationModel>(context));
		models.push_back(std::make_unique<CEmergencyModel>(context, wordModel, nullptr));
	}

	void Read(CLexicalStructure& structure) const
	{
		for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
			// A position that no segment leads to is skipped, since no reading of the text arrives
			// there. The beginning is exempt because nothing comes before it.
			if (position != structure.GetBegin() && structure.GetIncoming(position).empty())
				continue;
			// The order of the models counts: IsApplicable is asked with the structure as the
			// earlier models have left it at this position.
			for (const auto& model : models) {
				if (model->IsApplicable(structure, position))
					model->AddSegments(position, structure);
			}
		}
	}
	void FindSentences(CLexicalStructure& structure) const
	{
		CBracketedConstructionsFinder({.Structure = structure, .Markup = markup, .Dictionary = &dictionary.Get()})
			.FindBrackets();
	}

private:
	// The order of these members matters: models are destroyed before the convertor and the
	// dictionary whose addresses their context was given.
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(English);
	CGrammarValueConvertor convertor;
	CArray<std::unique_ptr<CLexicalModel>> models;
	const CTextMarkup markup;
};

const CReader& reader()
{
	static const CReader reader;
	return reader;
}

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
		const std::u16string_view sentence = sentences[i % std::size(sentences)];
		text += sentence;
		words += static_cast<int>(std::ranges::count(sentence, u' '));
		// Seven sentences against paragraphs of eight, so each paragraph begins one sentence
		// further on in the list than the last.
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

// The share is that of sentence finding in the whole.
void measure(benchmark::State& state, const CUnicodeString& text)
{
	// The first call builds the reader, so loading the dictionary stays outside both clocks.
	const CReader& models = reader();
	std::clock_t reading = 0, finding = 0; // of the processor
	for (auto _ : state) {
		CSembraHeap heap;
		// Declared between the heap and the structure, so that on leaving the iteration the
		// structure goes first, then the switcher, then the heap.
		const CMemoryManagerSwitcher switcher(&heap);
		CLexicalStructure structure(0, CEngineTextWithFormatting(text), English);
		const std::clock_t begin = std::clock();
		models.Read(structure);
		const std::clock_t middle = std::clock();
		models.FindSentences(structure);
		reading += middle - begin;
		finding += std::clock() - middle;
	}
	// Words are counted by spaces, as makeProse does, and multiplied by the iterations because
	// both times are sums over all of them.
	const double words = static_cast<double>(state.iterations() * std::ranges::count(text, u' '));
	const auto nanoseconds = [words](std::clock_t time) {
		// With 1,000,000 clocks a second, 5,000 clocks over 2,000 words make 2,500 ns a word.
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
BENCHMARK(SentencesOfUnpunctuatedText)->Arg(500)->Arg(1000)->Arg(5000)->Arg(20000)->Unit(benchmark::kMillisecond);

} // namespace
