/*
 * Measures opening and searching a dictionary file at sizes of up to 1,000,000 words. Random
 * questions drawn with a fixed seed go to the dictionary, to a hand-made hash table and to
 * std::unordered_set, so that the times can be compared. The two tables hold their words in memory
 * and are filled before the timing starts. A last benchmark opens the file, looks up some words
 * and reports how much of the mapping the process then has in memory.
 */
#include "dictionary/SemanticDictionary.h"
#include "GeneratedDictionary.h"

#include <benchmark/benchmark.h>
#include <fstream>

// A dictionary is read in place: opening it costs the same whatever its size, and memory holds what was asked for.

namespace {

// Words of a dictionary in the order in which a text might ask for them.
std::vector<std::u16string> makeQuestions(const CGeneratedDictionary& dictionary)
{
	std::mt19937 random(2);
	std::uniform_int_distribution<std::size_t> index(0, dictionary.Words().size() - 1);
	std::vector<std::u16string> questions(1 << 16);
	std::ranges::generate(questions, [&] { return dictionary.Words()[index(random)].Lemma; });
	return questions;
}

void open(benchmark::State& state)
{
	const CGeneratedDictionary& generated = CGeneratedDictionary::Get(static_cast<int>(state.range(0)));
	// The temporary is destroyed within the iteration, so the time covers opening, one count and
	// closing.
	for (auto _ : state)
		benchmark::DoNotOptimize(CSemanticDictionary(generated.Path()).Lexemes().Count());
}
BENCHMARK(open)->Name("Dictionary/open")->Arg(100)->Arg(100'000)->Arg(1'000'000);

void findText(benchmark::State& state)
{
	const CGeneratedDictionary& generated = CGeneratedDictionary::Get(static_cast<int>(state.range(0)));
	const std::vector<std::u16string> questions = makeQuestions(generated);
	const CSemanticDictionary dictionary(generated.Path());
	CArray<const CLexeme*> found;
	for (auto _ : state) {
		for (const std::u16string& question : questions) {
			// One list serves all look-ups; the test for exactly one result relies on each call
			// replacing the earlier content.
			dictionary.FindLexemesByText(question, found);
			if (found.size() != 1)
				state.SkipWithError("a word is missing");
		}
	}
	state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(questions.size()));
}
BENCHMARK(findText)->Name("Dictionary/find text")->Arg(100)->Arg(100'000)->Arg(1'000'000);

// What to measure the look-up by: a table with open addresses over the same words, which lie one behind the other.
class CFlatTable {
public:
	// A power of two lets a mask stand for the remainder, and at least half of the places stay
	// empty, which ends a search for a missing word: 100 words get 256 places.
	explicit CFlatTable(const std::vector<std::u16string>& words) : places(std::bit_ceil(words.size() * 2))
	{
		for (const std::u16string& word : words) {
			std::size_t place = hash(word);
			while (places[place].Begin != 0)
				place = next(place);
			// The hash is kept as already masked, the same form in which Contains compares it.
			places[place] = {static_cast<std::uint32_t>(hash(word)), static_cast<std::uint32_t>(texts.size()),
			                 static_cast<std::uint32_t>(word.size())};
			texts += word;
		}
	}
	bool Contains(std::u16string_view word) const
	{
		const std::size_t wordHash = hash(word);
		for (std::size_t place = wordHash; places[place].Begin != 0; place = next(place)) {
			const CPlace& candidate = places[place];
			if (candidate.Hash == wordHash &&
			    std::u16string_view(texts).substr(candidate.Begin, candidate.Size) == word)
				return true;
		}
		return false;
	}

private:
	struct CPlace {
		std::uint32_t Hash;
		std::uint32_t Begin; // in the texts, 0 for an empty place
		std::uint32_t Size;
	};
	std::vector<CPlace> places;
	// Starts with one character so that the first word begins at 1 and 0 can mean an empty place.
	std::u16string texts = u" ";

	std::size_t hash(std::u16string_view word) const { return GetUnicodeStringHash(word) & (places.size() - 1); }
	std::size_t next(std::size_t place) const { return (place + 1) & (places.size() - 1); }
};

template <class TTable>
void findInMemory(benchmark::State& state)
{
	const CGeneratedDictionary& generated = CGeneratedDictionary::Get(static_cast<int>(state.range(0)));
	const std::vector<std::u16string> questions = makeQuestions(generated);
	// The list of lemmas is gone after this line, so a table must hold its own texts.
	const TTable table(generated.Lemmas());
	for (auto _ : state) {
		for (const std::u16string& question : questions)
			benchmark::DoNotOptimize(table.Contains(question));
	}
	state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(questions.size()));
}
BENCHMARK(findInMemory<CFlatTable>)->Name("Flat table/find text")->Arg(100)->Arg(100'000)->Arg(1'000'000);

class CStandardTable : std::unordered_set<std::u16string> {
public:
	explicit CStandardTable(const std::vector<std::u16string>& words) : unordered_set(words.begin(), words.end()) {}
	// Takes a string, not a view: with its default hash the set would need a string made for each
	// view.
	bool Contains(const std::u16string& word) const { return contains(word); }
};
BENCHMARK(findInMemory<CStandardTable>)->Name("std::unordered_set/find text")->Arg(1'000'000);

// How much of a mapped file is in memory for this process.
double residentKilobytes(std::u16string_view path)
{
	std::ifstream mappings("/proc/self/smaps");
	const std::string name = Utf8Str(path);
	double sum = 0;
	bool isOfFile = false;
	for (std::string line; std::getline(mappings, line);) {
		// A line that starts a mapping has a dash in its address range before the first space; the
		// lines of figures after it, such as Rss:, belong to it. A file may have several mappings,
		// hence the sum.
		if (line.find('-') < line.find(' '))
			isOfFile = line.ends_with(name);
		else if (isOfFile && line.starts_with("Rss:"))
			sum += std::atof(line.c_str() + 4);
	}
	return sum;
}

void touchPages(benchmark::State& state)
{
	const CGeneratedDictionary& generated = CGeneratedDictionary::Get(1'000'000);
	const std::vector<std::u16string> questions = makeQuestions(generated);
	CArray<const CLexeme*> found;
	for (auto _ : state) {
		const CSemanticDictionary dictionary(generated.Path());
		for (int i = 0; i < state.range(0); ++i)
			dictionary.FindLexemesByText(questions[i], found);
		// Read while the dictionary is still open, since its mapping ends with it, and outside the
		// measured time.
		state.PauseTiming();
		state.counters["resident KB"] = residentKilobytes(generated.Path());
		state.ResumeTiming();
	}
}
BENCHMARK(touchPages)->Name("Dictionary/open and find so many words")->Arg(0)->Arg(10)->Arg(1000)->Iterations(1);

} // namespace
