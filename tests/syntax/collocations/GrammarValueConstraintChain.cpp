/*
 * Checks how a filler's grammar value is tested against the parents above it: agreement in its own
 * slot, the condition of that slot, and the values further up. The fixture fills a grammar with
 * three slots, compiles it, and hands out slots and Number values. The tests link these into
 * chains from the outermost parent inwards, starting at the shared empty chain, and ask the last
 * link.
 */
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "dictionary/forms/SyntParadigm.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

namespace {

class ConstraintChain : public testing::Test {
protected:
	using CChain = CGrammarValueConstraintChain;
	// Keep this in the order of the alternatives given to AddOptional, since Slot() uses the
	// enumerator as an index.
	enum TSlot { Agreeing, PluralOnly, Collective };

	CTinyGrammar grammar;
	DictionaryWriter::CLabel level;
	std::optional<CCompiledDictionary> dictionary;
	const CChain empty = {};

	ConstraintChain()
	{
		grammar.IsDraft = true;
		auto& rules = grammar.AgreementRules;
		grammar.SurfaceSlots.Add({.Name = u"Agreeing", .AgreementRule = rules.Add(u"Same", {{{{u"Number"}}}})});
		grammar.SurfaceSlots.Add({.Name = u"PluralOnly"});
		// "The team are": rarely a plural head takes a singular dependent. "Two is" stands for an uneven regular case.
		grammar.SurfaceSlots.Add(
			{.Name = u"Collective",
		     .AgreementRule = rules.Add(
				 u"Loose", {{{{u"Number"}}, {{}, u"Plural", u"Singular", true}, {{}, u"Singular", u"Plural"}}})});
		level = grammar.SyntParadigms.AddOptional({{u"Agreeing"}, {u"PluralOnly", u"Plural"}, {u"Collective"}}).Record;
		dictionary.emplace(grammar);
	}

	const CSurfaceSlotInstance& Slot(TSlot slot) const
	{
		// Place 0 of the optional level is none of the three alternatives, hence the one added:
		// PluralOnly is 1 and is read from place 2.
		return *(*dictionary->Get<CSyntParadigmLevel>(level))[1 + slot]->GetSurfaceSlots()[0];
	}
	CGrammarValueSet Value(std::u16string_view number = {}) const
	{
		auto value = CGrammarValueSet::CreateUniversal(**dictionary, CGrammarValueSet::TValues::Defaults);
		if (!number.empty())
			value.SelectGrammeme((*dictionary)->FindGrammemeByName(number));
		return value;
	}
};

TEST_F(ConstraintChain, PassesANarrowerValueUpAsLongAsItChangesSomething)
{
	const CChain underPlural(empty, Value(u"Plural"), Slot(Agreeing));
	// The open parent in the middle becomes Plural or Singular by agreeing with the filler, and it
	// is this narrowed value that the Plural grandparent has to accept.
	const CChain underAny(underPlural, Value(), Slot(Agreeing));
	EXPECT_TRUE(underAny.IsSatisfiedBy(Value(u"Plural")));
	EXPECT_FALSE(underAny.IsSatisfiedBy(Value(u"Singular"))) << "the grandparent objects";

	// This parent is Singular already, so a Singular filler takes nothing from it and the question
	// stops there, although Singular would not agree with the Plural above.
	const CChain underSingular(underPlural, Value(u"Singular"), Slot(Agreeing));
	EXPECT_TRUE(underSingular.IsSatisfiedBy(Value(u"Singular"))) << "the grandparent isn't asked";
	EXPECT_FALSE(underSingular.IsSatisfiedBy(Value(u"Plural")));

	const CChain inPluralSlot(empty, Value(), Slot(PluralOnly));
	EXPECT_FALSE(CChain(inPluralSlot, Value(), Slot(Agreeing)).IsSatisfiedBy(Value(u"Singular")));
}

TEST_F(ConstraintChain, NarrowsTheFillerByTheConditionOfItsOwnSlotAlone)
{
	CGrammarValueSet filler = Value();
	EXPECT_TRUE(empty.Check(filler));
	// Agreeing has no condition, so a Singular parent leaves the filler open here; the
	// disagreement is a matter for IsSatisfiedBy().
	EXPECT_TRUE(CChain(empty, Value(u"Singular"), Slot(Agreeing)).Check(filler));
	EXPECT_EQ(filler, Value());
	EXPECT_TRUE(CChain(empty, Value(), Slot(PluralOnly)).Check(filler));
	EXPECT_EQ(filler, Value(u"Plural"));
}

TEST_F(ConstraintChain, TellsRareAgreementFromBothEndsOfALink)
{
	const struct {
		TSlot Slot;
		const char16_t *Parent, *Child;
		bool IsRegular;
	} cases[] = {{Collective, u"Plural", u"Plural", true},
	             {Collective, u"Plural", u"Singular", false},
	             {Collective, u"Singular", u"Plural", true},
	             {Agreeing, u"Plural", u"Singular", true}, // without rare variants there is nothing to tell
	             {PluralOnly, u"Plural", u"Singular", true}};
	for (const auto& test : cases) {
		SCOPED_TRACE(&test - cases);
		// The chain holds the parent and is given the child; the pair below holds the child and is
		// given the parent. Both must give the same answer.
		EXPECT_EQ(CChain(empty, Value(test.Parent), Slot(test.Slot)).CheckRegularAgreement(Value(test.Child)),
		          test.IsRegular);
		EXPECT_EQ((CAgreementPair{Value(test.Child), &Slot(test.Slot)}.CheckRegularAgreement(Value(test.Parent))),
		          test.IsRegular);
	}
	EXPECT_TRUE(empty.CheckRegularAgreement(Value()));
}

} // namespace
