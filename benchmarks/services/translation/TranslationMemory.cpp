/*
 * Fills a translation memory with generated sentences and times three kinds of work on the same
 * queries: analysing their words, finding similar units and finding a translation. The generator
 * supplies both the units and the queries, and the fixture keeps the queries already analysed. The
 * engine's module and a context with its languages and settings must be in place before the
 * fixture is made.
 */
#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "context/EngineContext.h"
#include "services/translation/TMManager.h"
#include "support/Languages.h"

#include <benchmark/benchmark.h>
#include <random>

// Sentences among 100,000 in a translation memory, half of which are there. To look one up should take no more than
// ten times as long as to analyse its words.

using namespace TMEngine;

namespace {

constexpr int UnitCount = 100'000;
constexpr int QueryCount = 200;

// A few words make up nearly half of a text, and the others are the rarer the more of them there are.
class CSentenceGenerator {
public:
	CUnicodeString Next()
	{
		// From 6 to 19 words.
		const int wordCount = 6 + static_cast<int>(random() % 14);
		CUnicodeString text;
		for (int i = 0; i < wordCount; ++i)
			text += (i == 0 ? u"" : u" ") + nextWord();
		return text + u".";
	}

private:
	// The seed is fixed, so each fixture gets the same units and queries and the three times can
	// be compared.
	std::mt19937 random{1};

	CUnicodeString nextWord()
	{
		constexpr std::u16string_view grammatical[] = {u"the", u"a", u"in", u"and", u"to", u"is"};
		constexpr std::u16string_view known[] = {u"girl",  u"boy",  u"book",   u"letter", u"reads", u"sees",
		                                         u"house", u"bank", u"garden", u"dog",    u"old",   u"writes"};
		constexpr double wordCount = 10'000;
		// Two words in five are grammatical ones.
		if (random() % 5 < 2)
			return CUnicodeString(grammatical[random() % std::size(grammatical)]);
		// The exponent is even between 0 and 1, so low ranks come far more often than high ones:
		// 0.5 gives 100 - 1 = 99, and 0.25 gives 9.
		auto rank = static_cast<std::size_t>(std::pow(wordCount, std::generate_canonical<double, 32>(random))) - 1;
		if (rank < std::size(known))
			return CUnicodeString(known[rank]);
		CUnicodeString word;
		// Spells the rank in base 20, a syllable for each digit, the lowest first. The consonant
		// alone tells the digit, so different ranks make different words: 99 is 19 and then 4,
		// which gives "zugu". The rank is at least 12 here, so the word isn't empty.
		for (; rank > 0; rank /= 20)
			word += {u"bcdfghjklmnprstvwxyz"[rank % 20], u"aeiou"[rank % 5]};
		return word;
	}
};

class CFilledMemory {
public:
	CTMManager Manager;
	// Has to follow Manager, which creates it.
	CPtr<ITMBase> Base = Manager.CreateBase();
	const CPlainTextAnalyser Analyser{English};
	CArray<std::unique_ptr<CLexicalStructure>> Queries;

	CFilledMemory()
	{
		CSentenceGenerator sentences;
		CArray<CUnicodeString> texts;
		CArray<CPtr<ITMUnit>> units;
		for (int i = 0; i < UnitCount; ++i) {
			const CUnicodeString text = sentences.Next();
			units.push_back(Base->CreateUnit());
			units.back()->AddSegment({text, English});
			units.back()->AddSegment({text, Russian});
			// The first 100 units double as queries, so these have an exact match.
			if (i < QueryCount / 2)
				texts.push_back(text);
		}
		Base->AddUnits(units);
		// The generator simply goes on, so the other 100 queries are new sentences.
		while (std::ssize(texts) < QueryCount)
			texts.push_back(sentences.Next());
		for (const CUnicodeString& text : texts)
			Queries.push_back(Analyser.Analyze(CEngineTextWithFormatting(text)));
	}
};

template <class TWork>
void workOnQueries(benchmark::State& state, TWork work)
{
	// A static of a template, so the module is loaded once for each kind of work, however often
	// the benchmark library calls the function.
	[[maybe_unused]] static const bool isEngineLoaded =
		(LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"))), true);
	CEngineContext context;
	const CEngineContextScope scope(context);
	context.SetLanguages(English, Russian);
	context.LoadSettings({});
	// Made inside the scope of the context and destroyed before it ends. Filling it is not timed.
	CFilledMemory memory;
	for (auto _ : state) {
		for (const std::unique_ptr<CLexicalStructure>& query : memory.Queries)
			work(memory, *query);
	}
	state.SetItemsProcessed(state.iterations() * QueryCount);
}

void analyseWords(benchmark::State& state)
{
	workOnQueries(state, [](CFilledMemory& memory, const CLexicalStructure& query) {
		benchmark::DoNotOptimize(memory.Analyser.Analyze(CEngineTextWithFormatting(query.GetText())));
	});
}
BENCHMARK(analyseWords)->Name("TranslationMemory/analyseWords")->Unit(benchmark::kMillisecond);

void findMatches(benchmark::State& state)
{
	workOnQueries(state, [](CFilledMemory& memory, const CLexicalStructure& query) {
		const int wordCount = query.CountSegmentsOfKinds(WordLikeSegmentKinds, query.GetBegin(), query.GetEnd());
		// A third of the words, up to five: 6 words allow 2, and 15 or more allow 5.
		const int tolerance = std::min(5, wordCount / 3); // as if the dictionary knew every word
		benchmark::DoNotOptimize(memory.Base->FindMatches({query.GetText(), English}, Russian, tolerance));
	});
}
BENCHMARK(findMatches)->Name("TranslationMemory/findMatches")->Unit(benchmark::kMillisecond);

void findTranslation(benchmark::State& state)
{
	workOnQueries(state, [](CFilledMemory& memory, const CLexicalStructure& query) {
		benchmark::DoNotOptimize(memory.Manager.FindTranslation(query, query.GetBegin(), query.GetEnd(), Russian));
	});
}
BENCHMARK(findTranslation)->Name("TranslationMemory/findTranslation")->Unit(benchmark::kMillisecond);

} // namespace
