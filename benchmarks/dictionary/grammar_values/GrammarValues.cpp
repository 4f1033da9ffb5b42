/*
 * Times copying, narrowing and testing of grammar values next to the same work on plain bit masks.
 * A small grammar with a noun table, two conditions and an agreement rule is written to a
 * temporary file, and pointers to these objects are taken from the opened dictionary. run repeats
 * a piece of work over 256 equal sets and counts the allocations that it causes. The masks are
 * laid out by hand after the noun's categories, so a change to those calls for a change to the
 * masks.
 */
#include "base/Path.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/grammar_values/AgreementRule.h"
#include "dictionary_writer/Dictionary.h"

#include <benchmark/benchmark.h>

// What syntactic analysis does most: it copies, narrows and compares the grammar values of words. Each operation stands
// beside the same work on bit masks that are written out by hand.

namespace {

using DictionaryWriter::CLabel;

// A noun's values take 5 words of 32 bits, those of everything 11.
class CGrammarOfSomeLanguage {
public:
	const CGrammarCategoryTable* Noun;
	const CGrammarCategoryTable* Universal;
	const CGrammarValueExpression* OneCategory;
	const CGrammarValueExpression* Alternatives;
	const CAgreementRule* Agreement;

	CGrammarOfSomeLanguage()
	{
		using enum TGrammarCategoryKind;
		DictionaryWriter::CDictionary description(1049);
		DictionaryWriter::CGrammar& grammar = description.Grammar;
		// The initialisers run from left to right, which makes Case, Number and Gender categories
		// 0, 1 and 2, the numbers that testAgreement uses.
		const TGrammarCategory nounCategories[] = {
			grammar.AddCategory({u"Case", Morphological, values(u"Case", 7)}),
			grammar.AddCategory({u"Number", Morphological, values(u"Number", 2)}),
			grammar.AddCategory({u"Gender", Morphological, values(u"Gender", 3)}),
			grammar.AddCategory({u"Animacy", ClassifyingForLexeme, values(u"Animacy", 2)}),
			grammar.AddCategory({u"Sort", ClassifyingForLexicalClass, values(u"Sort", 20)}),
			grammar.AddCategory({u"Role", LexicalSyntactic, values(u"Role", 25)}),
			grammar.AddCategory({u"Place", UniversalSyntactic, values(u"Place", 28)}),
		};
		// These stay out of the noun's table and lengthen the universal one. The underscore keeps
		// names apart: without it value 0 of Other1 would be called Other10, like a category.
		for (int i = 0; i < 30; ++i) {
			const std::u16string name = u"Other" + std::u16string(UnicodeStr(i));
			grammar.AddCategory({name, i % 2 == 0 ? Morphological : UniversalSyntactic, values(name + u"_", 5)});
		}
		const CLabel noun = grammar.AddCategoryTable(description, nounCategories);
		const CLabel oneCategory = description.Conditions.Add(u"(Case0 | Case3)");
		const CLabel alternatives = description.Conditions.Add(u"~Number1, Case0 | (Case3, Gender1)");
		const CLabel agreement =
			description.AgreementRules.Add(u"Attribute", {{{{u"Case", u"Number", u"Gender"}, u"Case0 | Case3"}}});

		const CUnicodeString path = TempFile::New(u"benchmark", u".bin");
		description.Write(path);
		dictionary.emplace(path);
		TempFile::Delete(path);
		// Goes from the writer's label to an id and from there to the object in the opened
		// dictionary, so it has to run after Write and emplace. The type to resolve follows from
		// the field.
		const auto get = [&]<class T>(CLabel label, const T*& place) {
			place = ResolveObjectId<T>(&dictionary->Header(), description.Image.GetId(label));
		};
		get(noun, Noun);
		get(oneCategory, OneCategory);
		get(alternatives, Alternatives);
		get(agreement, Agreement);
		Universal = CGrammarCategoryTable::GetUniversal(&dictionary->Header());
	}

	static const CGrammarOfSomeLanguage& Get()
	{
		static const CGrammarOfSomeLanguage grammar;
		return grammar;
	}

private:
	std::optional<CSemanticDictionary> dictionary;

	static std::vector<std::u16string> values(const std::u16string& category, int count)
	{
		std::vector<std::u16string> names;
		for (int i = 0; i < count; ++i)
			names.push_back(category + std::u16string(UnicodeStr(i)));
		return names;
	}
};

class CAllocationCounter : public IMemoryManager {
public:
	std::int64_t Count = 0;

	void* Alloc(std::size_t size) override
	{
		++Count;
		// Makes the default manager current until the call returns, so that the block comes from
		// there and this object just counts.
		const CMemoryManagerSwitcher defaultManager;
		return doAlloc(size);
	}
	void Free(void*) noexcept override {} // blocks belong to the default manager
};

CGrammarValueSet everything(const CGrammarCategoryTable& table)
{
	return CGrammarValueSet::Create(table, CGrammarValueSet::TValues::Defaults);
}

// Runs work(set) on sets that lie in memory as those of a sentence do.
template <class TSet, class TWork>
void run(benchmark::State& state, const TSet& set, TWork work)
{
	// Made before the counter takes over, so that the count covers the work alone, and destroyed
	// after the counter has stepped down.
	std::vector<TSet> sets(256, set);
	CAllocationCounter allocations;
	const CMemoryManagerSwitcher switcher(&allocations);
	for (auto _ : state) {
		for (const TSet& one : sets)
			benchmark::DoNotOptimize(work(one));
	}
	state.SetItemsProcessed(state.iterations() * std::ssize(sets));
	state.counters["allocations"] = static_cast<double>(allocations.Count) / state.items_processed();
}

// The same by hand: the first word has case, number and gender in this order, each with a last bit for "none".
struct CMasks {
	std::array<std::uint32_t, 8> Words;
};
// One bit for each value and one for none: case 7 + 1, number 2 + 1 and gender 3 + 1 fill 15 bits,
// 0x7FFF. The next words hold 3, 21, 26 and 29 bits for animacy, sort, role and place; the last
// three are zero.
constexpr CMasks EveryValue = {{0x7FFF, 0x7, 0x1FFFFF, 0x3FFFFFF, 0x1FFFFFFF}};
constexpr std::uint32_t CaseMask = 0xFF, NumberMask = 0x700, GenderMask = 0x7800;
// Number starts at bit 8 and gender at bit 11, so Number1 is bit 9 and Gender1 bit 12.
constexpr std::uint32_t Case0 = 1, Case3 = 8, Number1 = 0x200, Gender1 = 0x1000;

bool agree(const CMasks& a, const CMasks& b)
{
	// Each category needs a shared bit of its own; the bit for none counts as well.
	const std::uint32_t common = a.Words[0] & b.Words[0];
	return (common & CaseMask) != 0 && (common & NumberMask) != 0 && (common & GenderMask) != 0;
}

template <const CGrammarCategoryTable* CGrammarOfSomeLanguage::*table>
void intersectCopies(benchmark::State& state)
{
	const CGrammarValueSet set = everything(*(CGrammarOfSomeLanguage::Get().*table));
	CGrammarValueSet other = set;
	other.SelectGrammeme(1);
	// Takes the set by value: copying is part of the work, and the next call finds a full set
	// again.
	run(state, set, [&](CGrammarValueSet copy) {
		copy.Intersect(other);
		return copy.IsNullOrClear();
	});
}
BENCHMARK(intersectCopies<&CGrammarOfSomeLanguage::Noun>)->Name("GrammarValues/intersect a copy");
BENCHMARK(intersectCopies<&CGrammarOfSomeLanguage::Universal>)->Name("GrammarValues/intersect a copy of a long set");

void intersectMasks(benchmark::State& state)
{
	CMasks other = EveryValue;
	// Keeps bit 1 as the only case and leaves number and gender alone: 0x7FFF becomes 0x7F02.
	other.Words[0] &= ~CaseMask | 2;
	benchmark::DoNotOptimize(other);
	run(state, EveryValue, [&](CMasks copy) {
		std::uint32_t rest = 0;
		// The inner assignment narrows the copy, and its result is collected in rest, which stays
		// 0 when no word shares a bit.
		for (std::size_t i = 0; i < copy.Words.size(); ++i)
			rest |= copy.Words[i] &= other.Words[i];
		// Nothing else reads the narrowed copy, so without this the compiler could drop the
		// stores.
		benchmark::DoNotOptimize(copy);
		return rest == 0;
	});
}
BENCHMARK(intersectMasks)->Name("Masks/intersect a copy");

void selectGrammeme(benchmark::State& state)
{
	run(state, everything(*CGrammarOfSomeLanguage::Get().Noun),
	    [](CGrammarValueSet copy) { return copy.SelectGrammeme(3); });
}
BENCHMARK(selectGrammeme)->Name("GrammarValues/select a grammeme");

void testAgreement(benchmark::State& state)
{
	const CGrammarOfSomeLanguage& grammar = CGrammarOfSomeLanguage::Get();
	const CGrammarValueSet other = everything(*grammar.Noun);
	const TGrammarCategory categories[] = {0, 1, 2};
	run(state, other, [&](const CGrammarValueSet& set) { return set.AgreesInCategories(categories, other); });
}
BENCHMARK(testAgreement)->Name("GrammarValues/agree in three categories");

void testAgreementOfMasks(benchmark::State& state)
{
	CMasks other = EveryValue;
	benchmark::DoNotOptimize(other);
	run(state, EveryValue, [&](const CMasks& set) { return agree(set, other); });
}
BENCHMARK(testAgreementOfMasks)->Name("Masks/agree in three categories");

void testAgreementRule(benchmark::State& state)
{
	const CGrammarOfSomeLanguage& grammar = CGrammarOfSomeLanguage::Get();
	const CGrammarValueSet other = everything(*grammar.Noun);
	run(state, other, [&](const CGrammarValueSet& set) { return grammar.Agreement->IsSatisfied(set, other); });
}
BENCHMARK(testAgreementRule)->Name("GrammarValues/agreement rule");

template <const CGrammarValueExpression* CGrammarOfSomeLanguage::*expression>
void testExpression(benchmark::State& state)
{
	const CGrammarOfSomeLanguage& grammar = CGrammarOfSomeLanguage::Get();
	run(state, everything(*grammar.Noun),
	    [&](const CGrammarValueSet& set) { return CGrammarValueExpression::IsSatisfied(grammar.*expression, set); });
}
BENCHMARK(testExpression<&CGrammarOfSomeLanguage::OneCategory>)->Name("Expressions/test one category");
BENCHMARK(testExpression<&CGrammarOfSomeLanguage::Alternatives>)->Name("Expressions/test alternatives");

void testMasks(benchmark::State& state)
{
	// The condition ~Number1, Case0 | (Case3, Gender1) by hand: some number other than Number1,
	// and either Case0 or both Case3 and Gender1. EveryValue passes: 0x7FFF & 0x700 & ~0x200 is
	// 0x500, and Case0 is set.
	run(state, EveryValue, [](const CMasks& set) {
		const std::uint32_t word = set.Words[0];
		return (word & NumberMask & ~Number1) != 0 &&
		       ((word & Case0) != 0 || ((word & Case3) != 0 && (word & Gender1) != 0));
	});
}
BENCHMARK(testMasks)->Name("Masks/test alternatives");

template <const CGrammarValueExpression* CGrammarOfSomeLanguage::*expression>
void filterByExpression(benchmark::State& state)
{
	const CGrammarOfSomeLanguage& grammar = CGrammarOfSomeLanguage::Get();
	// By value, so that a call filters a full set whatever the one before left in its argument.
	run(state, everything(*grammar.Noun),
	    [&](CGrammarValueSet copy) { return CGrammarValueExpression::Filter(grammar.*expression, copy); });
}
BENCHMARK(filterByExpression<&CGrammarOfSomeLanguage::OneCategory>)->Name("Expressions/filter by one category");
BENCHMARK(filterByExpression<&CGrammarOfSomeLanguage::Alternatives>)->Name("Expressions/filter by alternatives");

} // namespace
