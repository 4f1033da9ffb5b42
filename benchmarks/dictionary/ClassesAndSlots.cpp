/*
 * Times single accessors of a semantic dictionary: ancestor tests, the walk to the root and
 * questions about surface slots. The dictionary is generated and opened on the first call of Get
 * and stays open for the rest of the program. Each benchmark draws 4096 questions from it and
 * passes them to run, which answers them under a memory manager that refuses to allocate. The
 * generators have fixed seeds, so the questions are the same from run to run.
 */
#include "base/Path.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary_writer/Dictionary.h"

#include <benchmark/benchmark.h>
#include <random>

// What analysis asks of the dictionary for every word and every link that it considers.

namespace {

constexpr int ClassCount = 100'000, SlotCount = 400, FormCount = 1000;

class CGeneratedHierarchy {
public:
	static const CSemanticDictionary& Get()
	{
		static const CGeneratedHierarchy hierarchy;
		return *hierarchy.dictionary;
	}

private:
	std::optional<CSemanticDictionary> dictionary;

	CGeneratedHierarchy()
	{
		DictionaryWriter::CDictionary description(0x0409);
		addClasses(description);
		addForms(description);
		const CUnicodeString path = TempFile::New(u"hierarchy", u".lxq64");
		description.Write(path);
		dictionary.emplace(path);
		TempFile::Delete(path);
	}

	// About fifteen classes from the root to a word's meaning. Every other class is lexical.
	static void addClasses(DictionaryWriter::CDictionary& description)
	{
		using CClass = DictionaryWriter::CClassDescription;
		std::mt19937 random(1);
		// Pointers to descriptions are kept while more classes are added, so Add must leave
		// earlier ones where they are. Lexical classes stay out of this list and so remain leaves.
		std::vector<CClass*> semantic = {&description.Classes.Add({.Name = u"root"})};
		for (int i = 1; i < ClassCount; ++i) {
			// With 1000 semantic classes the parent comes from places 100 to 999; the root can be
			// drawn only while there are fewer than ten.
			const auto first = static_cast<int>(semantic.size()) / 10; // not the first ones: the tree grows deep
			CClass added = {.Name = std::u16string(UnicodeStr(i))};
			added.Parent = semantic[first + random() % (semantic.size() - first)];
			added.Type = i % 2 == 0 ? CClass::TType::Lexical : CClass::TType::Semantic;
			CClass& place = description.Classes.Add(std::move(added));
			if (place.Type == CClass::TType::Semantic)
				semantic.push_back(&place);
		}
	}

	static void addForms(DictionaryWriter::CDictionary& description)
	{
		description.Grammar.AddCategory({u"Government", TGrammarCategoryKind::LexicalSyntactic, {u"Any"}});
		description.IsDraft = true;
		description.SurfaceSlots.AddClass({.Name = u"Arguments"});
		for (int i = 0; i < SlotCount; ++i)
			description.SurfaceSlots.Add({.Name = std::u16string(UnicodeStr(i)), .Class = u"Arguments"});
		std::vector<DictionaryWriter::CSyntFormDescription> forms(FormCount);
		std::mt19937 random(2);
		// The eight draws are independent, so a form may name the same slot twice.
		// makeSlotQuestions counts on eight per form.
		for (DictionaryWriter::CSyntFormDescription& form : forms) {
			for (int i = 0; i < 8; ++i)
				form.Slots.push_back({std::u16string(UnicodeStr(random() % SlotCount))});
		}
		description.SyntParadigms.Add({.Name = u"Words",
		                               .Categories = {u"Government"},
		                               .LexicalLevels = {description.SyntParadigms.AddLevel(u"Government", forms)}});
	}
};

// Nothing here may allocate.
class CNoMemory : public IMemoryManager {
public:
	void* Alloc(std::size_t) override { GenerateInternalError("an accessor allocates"); }
	void Free(void*) noexcept override {}
};

// Calls ask(question) for questions in random order.
template <class TQuestion, class TAsk>
void run(benchmark::State& state, const std::vector<TQuestion>& questions, TAsk ask)
{
	CNoMemory noMemory;
	// The caller has built the questions before this point, and with them the dictionary, whose
	// making may allocate.
	const CMemoryManagerSwitcher switcher(&noMemory);
	for (auto _ : state) {
		for (const TQuestion& question : questions)
			benchmark::DoNotOptimize(ask(question));
	}
	// Questions times iterations, divided by the time and then inverted, is the time of one
	// question: a pass over 4096 that takes 8192 ns shows 2 ns.
	state.counters["time each"] =
		benchmark::Counter(static_cast<double>(questions.size()),
	                       benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

std::vector<std::pair<const CSemanticClass*, std::int32_t>> makeClassPairs()
{
	const CSemanticDictionary& dictionary = CGeneratedHierarchy::Get();
	std::mt19937 random(3);
	std::vector<std::pair<const CSemanticClass*, std::int32_t>> pairs(4096);
	for (auto& [first, second] : pairs) {
		first = dictionary.GetClass(random() % ClassCount);
		const std::span<const std::int32_t> ancestors = first->GetStoredAncestors();
		// About half of the pairs name a stored ancestor, the others a class drawn from the whole
		// dictionary. The list of ancestors must not be empty, as the remainder by zero is
		// undefined.
		second = random() % 2 == 0 ? ancestors[random() % ancestors.size()] : random() % ClassCount;
	}
	return pairs;
}

void hasAncestor(benchmark::State& state)
{
	run(state, makeClassPairs(), [](const auto& pair) { return pair.first->HasAncestor(pair.second); });
}
BENCHMARK(hasAncestor)->Name("Classes/has ancestor");

void walkToRoot(benchmark::State& state)
{
	run(state, makeClassPairs(), [](const auto& pair) {
		int depth = 0;
		// Counts the class itself as well: a child of the root gives 2.
		for (const CSemanticClass* c = pair.first; c != nullptr; c = c->GetParent())
			++depth;
		return depth;
	});
}
BENCHMARK(walkToRoot)->Name("Classes/walk to the root");

std::vector<std::pair<const CSyntForm*, int>> makeSlotQuestions()
{
	// addForms makes one paradigm with one lexical level, hence index 0 for both.
	const CSyntParadigmLevel& forms =
		*CSyntParadigm::Get(&CGeneratedHierarchy::Get().Header(), 0).GetLexicalLevels()[0];
	std::mt19937 random(4);
	std::vector<std::pair<const CSyntForm*, int>> questions(4096);
	for (auto& [form, slot] : questions) {
		form = forms[random() % FormCount];
		slot = random() % 8;
	}
	return questions;
}

void slotOfForm(benchmark::State& state)
{
	run(state, makeSlotQuestions(), [](const auto& question) {
		return question.first->GetSurfaceSlots()[question.second]->GetSlot().AllowsMultipleFilling();
	});
}
BENCHMARK(slotOfForm)->Name("Slots/slot of a form");

void canCoexist(benchmark::State& state)
{
	run(state, makeSlotQuestions(), [](const auto& question) {
		const CObjectList<CSurfaceSlotInstance>& slots = question.first->GetSurfaceSlots();
		// About one question in eight has slot 0 on both sides.
		return slots[question.second]->CanCoexistWith(*slots[0]);
	});
}
BENCHMARK(canCoexist)->Name("Slots/can two be filled");

} // namespace
