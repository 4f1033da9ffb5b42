/*
 * Puts yes-or-no questions to semantic classes of a generated dictionary of 100,000 words. The
 * first call of questions() opens it and draws 4096 classes with a fixed seed, which the
 * benchmarks share. Ask passes neighbours in that list to the question it is given; a question
 * about one class ignores the second.
 */
#include "dictionary/words/SemanticClass.h"
#include "GeneratedDictionary.h"
#include "dictionary/words/SemanticSlot.h"

#include <benchmark/benchmark.h>

// What analysis asks most of the meanings of words: whether one is below another, and whether it may fill a slot. None
// of it allocates.

namespace {

class CQuestions {
public:
	CQuestions() : dictionary(CGeneratedDictionary::Get(100'000).Path())
	{
		std::mt19937 random(3);
		std::uniform_int_distribution<int> number(0, dictionary.Classes().Count() - 1);
		for (int i = 0; i < 1 << 12; ++i)
			classes.push_back(dictionary.GetClass(number(random)));
	}

	template <class TAsk>
	void Ask(benchmark::State& state, TAsk ask) const
	{
		for (auto _ : state) {
			// Starts at 1 because the class before it is passed as well: 4095 questions a pass.
			for (std::size_t i = 1; i < classes.size(); ++i)
				benchmark::DoNotOptimize(ask(*classes[i], *classes[i - 1]));
		}
		state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(classes.size() - 1));
	}

	const CSemanticDictionary dictionary;
	std::vector<const CSemanticClass*> classes;
};

const CQuestions& questions()
{
	// The generated dictionary is finished inside this constructor, so at exit it is destroyed,
	// and its file deleted, after this object.
	static const CQuestions questions;
	return questions;
}

void ancestry(benchmark::State& state)
{
	questions().Ask(state,
	                [](const CSemanticClass& a, const CSemanticClass& b) { return IsSemanticClassDescendantOf(a, b); });
}
BENCHMARK(ancestry)->Name("Dictionary/is a class below another");

void classList(benchmark::State& state)
{
	std::vector<std::int32_t> list;
	// Spreads the list evenly over the class numbers: with 1000 classes and ten entries 1, 101,
	// 201 and so on.
	for (int i = 0; i < state.range(0); ++i)
		list.push_back(i * questions().dictionary.Classes().Count() / static_cast<int>(state.range(0)) + 1);
	questions().Ask(state, [&](const CSemanticClass& a, const CSemanticClass&) { return a.IsInClassList(list); });
}
BENCHMARK(classList)->Name("Dictionary/is a class below one of a list")->Arg(1)->Arg(10)->Arg(1000);

void fillers(benchmark::State& state)
{
	const CSemanticSlot& slot = *questions().dictionary.GetClass(1)->GetSemanticSlots()[0];
	questions().Ask(state, [&](const CSemanticClass& a, const CSemanticClass&) { return slot.AcceptsFiller(a); });
}
BENCHMARK(fillers)->Name("Dictionary/may a class fill a slot");

} // namespace
