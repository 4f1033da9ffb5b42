/*
 * Measures two kinds of statistics lookups: the quality of a pair of classes in a slot, and the
 * quality of the n-gram at a given token. Both ask one generated dictionary, which is described in
 * memory, written to a temporary file and opened from there on the first call of
 * CCountedDictionary::Get, ahead of the timed loops. The questions come from seeded generators, so
 * each run asks the same ones in the same order.
 */
#include "dictionary/statistics/FrequencyStatistics.h"
#include "dictionary/statistics/NGramModel.h"
#include "dictionary_writer/Dictionary.h"

#include "base/Path.h"

#include <benchmark/benchmark.h>
#include <random>

// Statistics are asked for every candidate of every link, so each question takes some tens of nanoseconds.

namespace {

using DictionaryWriter::CClassDescription;

// Meanings five levels below the root, with statistics for a part of them, and n-grams of three tokens.
class CCountedDictionary {
public:
	static constexpr int ClassCount = 50'000, TokenCount = 300;

	CCountedDictionary()
	{
		std::mt19937 random(3);
		DictionaryWriter::CDictionary description(1033);
		std::vector<CClassDescription*> classes = {&description.Classes.Add({.Name = u"Root"})};
		// Class i hangs below class (i - 1) / 8: classes 1 to 8 are children of the root, and
		// class 9 is the first child of class 1. A parent has a smaller number than its children,
		// so it is already in the vector.
		for (int i = 1; i < ClassCount; ++i)
			classes.push_back(&description.Classes.Add({.Name = u"Class", .Parent = classes[(i - 1) / 8]}));

		DictionaryWriter::CClassPairQualities pairs;
		for (int i = 0; i < ClassCount; i += 7)
			pairs.First.push_back({classes[i], CQuality(i % 1000)});
		// The division rounds down to a multiple of five: 738 gives 735, and second = 2 makes it
		// 737. So the five partners of one class differ in their remainder by five.
		for (int i = 0; i < 5000; ++i) {
			for (int second = 0; second < 5; ++second)
				pairs.Pairs.push_back({classes[i], classes[random() % 1000 / 5 * 5 + second], CQuality(1)});
		}
		std::ranges::sort(pairs.Pairs, {}, [](const auto& pair) { return std::pair(pair.First, pair.Second); });
		const auto same =
			std::ranges::unique(pairs.Pairs, {}, [](const auto& p) { return std::pair(p.First, p.Second); });
		pairs.Pairs.erase(same.begin(), same.end());
		description.Statistics.Frequencies.SemanticSlots = {{0, CQuality(), std::move(pairs)}};

		DictionaryWriter::CNGrams grams = {.Order = 3};
		for (int last = 0; last < TokenCount; ++last) {
			DictionaryWriter::CNGram& gram = grams.Last.emplace_back(last, CQuality(1));
			// A token goes before the last one only if both have the same remainder by three, so
			// about two of three random questions meet a pair that the model lacks. For last = 7
			// these are 1, 4, 7 and so on; beyond 4 come the tokens 0 and 104.
			for (int before = last % 3; before < TokenCount; before += 3)
				gram.Before.push_back(
					{before, CQuality(1), {{last % 7, CQuality(1)}, {100 + before % 7, CQuality(1)}}});
		}
		const DictionaryWriter::CLabel model = grams.AddTo(description.Image);
		description.Write(path);
		// The file has to be written before it is opened. The id is then resolved against the
		// header of the opened dictionary, so nGrams is valid only as long as dictionary is.
		dictionary.emplace(path);
		nGrams = ResolveObjectId<CNGramModel>(&dictionary->Header(), description.Image.GetId(model));
	}
	~CCountedDictionary() { TempFile::Delete(path); }

	static const CCountedDictionary& Get()
	{
		static const CCountedDictionary counted;
		return counted;
	}

	const CSemanticDictionary& Dictionary() const { return *dictionary; }
	const CNGramModel& NGrams() const { return *nGrams; }

private:
	const CUnicodeString path = TempFile::New(u"counted", u"bin");
	std::optional<CSemanticDictionary> dictionary;
	const CNGramModel* nGrams;
};

std::vector<std::int32_t> randomNumbers(int end)
{
	std::mt19937 random(4);
	std::vector<std::int32_t> numbers(1 << 12);
	std::ranges::generate(numbers, [&] { return static_cast<std::int32_t>(random() % end); });
	return numbers;
}

void slotPair(benchmark::State& state)
{
	const CSemanticDictionary& dictionary = CCountedDictionary::Get().Dictionary();
	const CFrequencyStatistics statistics(dictionary);
	const std::vector<std::int32_t> numbers = randomNumbers(CCountedDictionary::ClassCount);
	for (auto _ : state) {
		// Neighbours form overlapping pairs: 4,096 numbers make 4,095 questions, hence the minus
		// one in the count of items.
		for (std::size_t i = 1; i < numbers.size(); ++i) {
			benchmark::DoNotOptimize(
				statistics.GetSlotPairQuality(0, dictionary.GetClass(numbers[i - 1]), dictionary.GetClass(numbers[i])));
		}
	}
	state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(numbers.size() - 1));
}
BENCHMARK(slotPair)->Name("Statistics/pair of classes in a slot");

void nGram(benchmark::State& state)
{
	const CNGramModel& model = CCountedDictionary::Get().NGrams();
	const std::vector<std::int32_t> tokens = randomNumbers(CCountedDictionary::TokenCount);
	for (auto _ : state) {
		for (std::size_t i = 0; i < tokens.size(); ++i)
			benchmark::DoNotOptimize(model.AccumulateNGramQuality(tokens, static_cast<int>(i)));
	}
	state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(tokens.size()));
}
BENCHMARK(nGram)->Name("Statistics/n-gram of three");

} // namespace
