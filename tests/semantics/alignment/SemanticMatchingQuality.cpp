/*
 * Checks the price and the flags that the calculator gives to a pair of classes, first by their
 * place in the hierarchy and then by their semantemes. The tests describe classes in a tiny
 * grammar, compile it, and look the classes up by number before comparing them. The references to
 * descriptions are held while more classes are added, so the grammar must keep them in place.
 */
#include "semantics/alignment/SemanticMatchingQualityCalculator.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

using namespace SembraEngine;

namespace {

class SemanticMatchingQuality : public testing::Test {
protected:
	using CClass = DictionaryWriter::CClassDescription;
	using TType = CClass::TType;

	CTinyGrammar grammar;

	// A semantic class, or a word where the name is in small letters.
	CClass& add(std::u16string name, CClass& parent, bool isViaParent, bool isRepresentative = false,
	            std::initializer_list<std::u16string_view> semantemes = {})
	{
		// Decided before the name is moved into the description below, after which its first
		// letter could no longer be relied on.
		const bool isWord = name[0] >= u'a';
		return grammar.Classes.Add({.Name = std::move(name),
		                            .Parent = &parent,
		                            .Type = isWord ? TType::Lexical : TType::Semantic,
		                            .Semantemes = grammar.Semantemes.Semantemes(semantemes),
		                            .IsRepresentative = isRepresentative,
		                            .IsTranslationViaParentAllowed = isViaParent});
	}
};

struct CMatchingCase {
	// The descriptions are held by reference and their Number is read when the case runs, after
	// the grammar has been compiled.
	const DictionaryWriter::CClassDescription& First;
	const DictionaryWriter::CClassDescription& Second;
	int Penalty;
	std::uint32_t Flags;
};

TEST_F(SemanticMatchingQuality, FollowsTheHierarchy)
{
	CClass& girl = add(u"Girl", grammar.Being, false);
	CClass& twin = add(u"girl", girl, true);
	CClass& otherTwin = add(u"devochka", girl, true);
	CClass& boy = add(u"boy", add(u"Boy", grammar.Being, false), true);
	CClass& pet = add(u"Pet", grammar.Being, true, true);
	CClass& cattle = add(u"Cattle", grammar.Being, true);
	CClass& herd = add(u"Herd", cattle, true);
	CClass& wolf = add(u"Wolf", add(u"Predator", grammar.Being, false), false);
	CClass& bear = add(u"Bear", add(u"Giant", grammar.Being, false), false, true);
	CClass& person = add(u"person", girl, false);
	// A hyperonym can stand for classes within its scope. The scope is Being and wolf lies below
	// it, so the pair costs 512 in either order, although neither class may be translated via its
	// parent.
	person.Hyperonym = CClass::THyperonym::Hyperonym;
	person.HyperonymScope = &grammar.Being;

	// Words under one semantic class cost nothing. A step up from a class that is not
	// representative costs 256, while Pet, which is, climbs for free. Herd and Swarm need three
	// such steps between them, yet pay 512 and not 768. The words twin and boy may leave for their
	// parents, but Girl and Boy lead no further, which gives 1024. If neither side can move, as
	// with wolf and bear, the price is 3072, even though bear is representative.
	const CMatchingCase cases[] = {
		{twin, otherTwin, 0, 0},
		{twin, twin, 0, 0},
		{grammar.Being, grammar.Being, 0, 0},
		{grammar.Being, pet, 0, 0},
		{grammar.Being, cattle, 256, MF_ClassNotRepresentative},
		{pet, cattle, 256, MF_ClassNotRepresentative},
		{herd, add(u"Swarm", grammar.Being, true), 512, MF_ClassNotRepresentative},
		{person, wolf, 512, MF_Hyperonym},
		{wolf, person, 512, MF_Hyperonym},
		{twin, boy, 1024, MF_TranslationViaParent},
		// One leads up to what they share, the other gets stuck on its way.
		{cattle, wolf, 1536, MF_TranslationViaParent},
		{wolf, bear, 3072, MF_ClassChange},
		{grammar.Being, grammar.Reference, 3072, MF_ClassChange},
	};
	// Compiled after the table, because the table itself still adds Swarm to the grammar.
	const CCompiledDictionary dictionary(grammar);
	const CQualityParameters parameters;
	const CSemanticMatchingQualityCalculator calculator(parameters);
	for (const CMatchingCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.First.Name + u" - " + c.Second.Name));
		const CSemanticMatchingQuality quality =
			calculator.CalculateQuality(*dictionary->GetClass(c.First.Number), *dictionary->GetClass(c.Second.Number));
		EXPECT_EQ(quality.Penalty.Units(), c.Penalty);
		EXPECT_EQ(quality.Flags, c.Flags);
	}
}

TEST_F(SemanticMatchingQuality, SemantemesOfOneCategoryContradictEachOther)
{
	using TKind = CSemantemeCategory::TKind;
	const auto addCategory = [&](std::u16string name, int weight, TKind kind) {
		// Each category has two values, 1 and 2, and 11 lies below 1. This allows both a
		// contradiction, 1 against 2, and a mere refinement, 1 against 11.
		grammar.Semantemes.AddCategory(name, {{name + u"1", {{name + u"11"}}}, {name + u"2"}},
		                               {.Kind = kind, .Weight = CQuality(weight)});
	};
	addCategory(u"Size", 4096, TKind::Exclusive);
	addCategory(u"Tone", 4096, TKind::Shading);
	addCategory(u"Age", 4096, TKind::ExclusiveIfDefined);
	addCategory(u"Life", 10240, TKind::Exclusive);
	addCategory(u"Taste", 0, TKind::Exclusive);

	struct CSemantemeCase {
		std::initializer_list<std::u16string_view> First, Second;
		int Penalty;
	};
	// The prices fit a twentieth of the weight: 4096 / 20 = 204.8 gives 205, and 10240 / 20 gives
	// 512. A shading category costs half of that, 102. An exclusive one costs the full price even
	// against nothing, while ExclusiveIfDefined then costs a fifth, 41. In the last case Tone
	// gives 102 and the one-sided Age 41, and the result is 102 instead of their sum.
	const CSemantemeCase cases[] = {
		{{}, {}, 0},
		{{u"Size1", u"Age1"}, {u"Size1", u"Age1"}, 0},
		{{u"Size1"}, {u"Size2"}, 205},
		{{u"Size1"}, {u"Size11"}, 8}, // twice a fifth
		{{u"Size1"}, {}, 205},        // beside the undefined one
		{{}, {u"Size1"}, 205},
		{{u"Tone1"}, {u"Tone2"}, 102},
		{{u"Age1"}, {u"Age2"}, 205},
		{{u"Age1"}, {}, 41},
		{{u"Life1"}, {u"Life2"}, 512},
		{{u"Taste1"}, {u"Taste2"}, 0},
		{{u"Size1", u"Tone1", u"Taste2"}, {u"Size1", u"Tone2", u"Age2"}, 102}, // the worst one counts
	};
	// The classes for all cases are added first and the dictionary is compiled once, so the
	// pointers are kept in the order of the cases and found again by index.
	std::vector<std::pair<const CClass*, const CClass*>> classes;
	for (const CSemantemeCase& c : cases)
		classes.push_back({&add(u"first", grammar.Being, true, false, c.First),
		                   &add(u"second", grammar.Being, true, false, c.Second)});
	const CCompiledDictionary dictionary(grammar);
	const CQualityParameters parameters;
	const CSemanticMatchingQualityCalculator calculator(parameters);
	for (std::size_t i = 0; i < std::size(cases); ++i) {
		const CSemanticMatchingQuality quality = calculator.CalculateQuality(
			*dictionary->GetClass(classes[i].first->Number), *dictionary->GetClass(classes[i].second->Number));
		EXPECT_EQ(quality.Penalty.Units(), cases[i].Penalty) << "case " << i;
		// The flag goes with the price: a weight of 0 leaves the contradiction in Taste both free
		// and unmarked.
		EXPECT_EQ(quality.Flags, cases[i].Penalty > 0 ? MF_ContradictingSemantemes : 0u) << "case " << i;
	}
}

} // namespace
