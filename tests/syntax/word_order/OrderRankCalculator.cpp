/*
 * Compiles small word-order rules and checks the places that COrderRankCalculator gives to the
 * child slots of a verb on either side of its core. A test changes the grammar first, then calls
 * describe(), which fills the children and calculates their ranks. The model reads the fixture's
 * fields by reference, so a later change to them takes effect at the next calculation. calculate()
 * starts again with a new calculator, while Recalculate() goes on narrowing the rules that the
 * present one has left. Ranks grow from the core outward, and bit n of a rule mask stands for rule
 * n of the description.
 */
#include "syntax/word_order/OrderRankCalculator.h"
#include "support/OrderGrammar.h"

#include <gmock/gmock.h>

namespace {

using enum CSurfaceSlot::TSide;

// A verb with a child slot for each slot of its form.
class COrderRanksTest : public testing::Test {
protected:
	// These serve both as slot numbers and as indexes into children. The two agree while a test
	// keeps the first three slots in place; a test that replaces the whole slot list can't rely on
	// them as indexes.
	enum TSlot : std::uint16_t { Subject, Object, Adverbial, Marker, Inside, Rest };

	COrderGrammar grammar;
	// Filled once by describe(), in the order of the form's slots, so that a child's Index is also
	// its position here. A second describe() in one test would append to the old children.
	std::vector<CGenericChildSlot> children;
	// All three start as the full value of the grammar. Narrowing value alone closes rules for
	// this word but still lets the paradigm's other rules count in the measure of quality.
	CGrammarValueSet value, paradigmValue, sentenceValue;
	CDynamicBitSet commonSlots;
	CDynamicBitSet closedByConditions; // child slots
	bool canBeConjunct = false;
	// Its model holds a reference to this fixture, so it is declared after the fields it reads and
	// is destroyed before them.
	std::optional<COrderRankCalculator> calculator;

	void describe(const COrderGrammar::CRules& rules)
	{
		grammar.Compile(rules);
		value = paradigmValue = sentenceValue = grammar.Value();
		for (const CSurfaceSlotInstance* instance : grammar.Form().GetSurfaceSlots()) {
			CGenericChildSlot& child = children.emplace_back(*instance, static_cast<int>(children.size()));
			// A level and a form make the child take part in the calculation. With NoLevel it
			// would get no ranks.
			child.Level = 0;
			child.Forms.Add(0);
		}
		calculate();
	}
	void calculate()
	{
		// Replaces the former calculator, so rules that it had dropped are considered again.
		calculator.emplace(model());
		CArray<COrderRankRecord> records;
		calculator->CalculateRanks(calculator->GetRuleMask(), records);
		// Assigns the record part of the child and leaves its slot, level and forms as they are.
		for (CGenericChildSlot& child : children)
			static_cast<COrderRankRecord&>(child) = records[child.Index];
	}
	std::unique_ptr<IOrderedModel> model() { return std::make_unique<CModel>(*this); }

	// "from/rank", the quality unless it is 0, and what may stand farther out; "-" for no place.
	std::string textOf(const COrderRankRecord& record, CSurfaceSlot::TSide side) const
	{
		const auto [from, rank] = side == Left ? record.LeftRanks : record.RightRanks;
		if (rank == COrderRankRecord::CRanks::None)
			return "-";
		const int quality = (side == Left ? record.LeftOrderQuality : record.RightOrderQuality).Units();
		std::string text = std::to_string(from) + "/" + std::to_string(rank);
		text += quality == 0 ? "" : " " + std::to_string(quality);
		// The outer slots are indexes of children, not slot numbers, so two children of one slot
		// give the same name twice.
		for (const int outer : side == Left ? record.PrecedingSlots : record.FollowingSlots)
			text += " " + grammar.SlotName(children[outer].GetSlotNumber());
		return text;
	}
	std::vector<std::string> ranks(CSurfaceSlot::TSide side) const
	{
		std::vector<std::string> texts;
		for (const CGenericChildSlot& child : children)
			texts.push_back(textOf(child, side));
		return texts;
	}
	// Asks about one filler at a time, described by the grammeme in child. The default mask admits
	// every rule, and the answer is measured against the best rule that the mask leaves.
	int quality(TSlot slot, CSurfaceSlot::TSide side, std::u16string_view child = u"Noun",
	            TOrderRuleMask mask = ~0u) const
	{
		return calculator->CalculateOrderQuality(mask, slot, grammar.Value({child}), side).Units();
	}

private:
	struct CModel : IOrderedModel {
		COrderRanksTest& test;

		explicit CModel(COrderRanksTest& test) : test(test) {}
		const CCommunicativeParadigm* GetOrderRules() const override
		{
			return test.grammar.Verbs().GetCommunicativeParadigm();
		}
		CQuality GetRuleQuality(const CCommunicativeForm& rule) const override { return rule.GetQuality(); }
		const CGrammarValueSet& GetGrammarValue() const override { return test.value; }
		const CGrammarValueSet& GetParadigmGrammarValue() const override { return test.paradigmValue; }
		const CGrammarValueSet& GetGrammarValueForCondition(const CGrammarValueExpression* condition) const override
		{
			// Filters a copy, so the value of the test stays whole. The returned reference holds
			// until the next call overwrites it.
			CGrammarValueExpression::Filter(condition, narrowed = test.value);
			return narrowed;
		}
		std::span<CGenericChildSlot> GetChildSlots() const override { return test.children; }
		// Ignores the value and closes just the children that the test has listed.
		CDynamicBitSet GetChildSlotsOpenFor(CGrammarValueSet) const override
		{
			CDynamicBitSet open = CDynamicBitSet::Full(static_cast<int>(test.children.size()));
			open.Subtract(test.closedByConditions);
			return open;
		}
		bool CanBeHomogeneousConjunct() const override { return test.canBeConjunct; }
		const CDynamicBitSet& GetCommonConjunctionSlots() const override { return test.commonSlots; }
		const CGrammarValueSet& GetSentenceGrammarValue() const override { return test.sentenceValue; }
		// One value answers for each slot, so a test can take a kind of word away from the whole
		// sentence at once.
		const CGrammarValueSet& GetFillerGrammarValue(std::uint16_t) const override { return test.sentenceValue; }

		mutable CGrammarValueSet narrowed;
	};
};

constexpr int NoPlace = ImpossibleQuality.Units();

} // namespace

using testing::ElementsAre;

TEST_F(COrderRanksTest, StrictOrder)
{
	describe({{u"Plain", u"Subject, core, Object, Adverbial"}});
	EXPECT_THAT(ranks(Left), ElementsAre("3/2", "-", "-"));
	EXPECT_THAT(ranks(Right), ElementsAre("-", "3/2 Adverbial", "6/4 Adverbial"));
	EXPECT_EQ(children[Object].LeftOrderQuality, ImpossibleQuality);
	EXPECT_EQ(quality(Subject, Left), 0);
	EXPECT_EQ(quality(Subject, Right), NoPlace);
	EXPECT_EQ(quality(Object, Left), NoPlace);
	// The single rule is bit 0, so the mask 0b10 leaves no rule that could give a place.
	EXPECT_EQ(quality(Subject, Left, u"Noun", 0b10), NoPlace);
	// The form has no slot with this number and the order doesn't name it, so nothing counts
	// against it.
	EXPECT_EQ(quality(Rest, Left), 0);
}

TEST_F(COrderRanksTest, FreeOrderWithPreferences)
{
	grammar.Description.OrderRules.Define(u"Behind", u"{Subject -200, Object, Adverbial if[Question], Adverbial -40}");
	describe({{u"Free", u"{Subject, Object -300, Object[Pronoun] -50, Adverbial}, core, Behind -1"}});
	// Members of a free group may stand outside of each other and of themselves. Their preferences
	// don't show in the records, whose quality stays 0, but in the quality asked for a single
	// filler.
	for (const auto side : {Left, Right}) {
		EXPECT_THAT(ranks(side), ElementsAre("8/2 Subject Object Adverbial", "8/4 Subject Object Adverbial",
		                                     "8/6 Subject Object Adverbial"));
	}
	EXPECT_EQ(quality(Subject, Left), 0);
	// The preference inside the named group and that of the group itself add up: -200 - 1.
	EXPECT_EQ(quality(Subject, Right), -201);
	EXPECT_EQ(quality(Object, Left), -300);
	EXPECT_EQ(quality(Object, Left, u"Pronoun"), -50);
	EXPECT_EQ(quality(Adverbial, Right), -1);
	// Without Question the conditional place of Adverbial is gone, and the plain one costs -40 -
	// 1. The quality follows the new value with no recalculation.
	value = grammar.Value({u"Statement"});
	EXPECT_EQ(quality(Adverbial, Right), -41);
}

TEST_F(COrderRanksTest, ElementsOrderTheirMembersFromTheCoreOutward)
{
	grammar.Slots[2] = {u"Marker", u"Adverb"};
	// The form has no Adverbial, and the chain closes over it: Object, Subject and Marker get 2, 4
	// and 6 on the left with no gap.
	describe({{u"Chains", u"(Marker + Adverbial + Subject + Object), core, ((Subject | Adverbial), Object)"}});
	EXPECT_THAT(ranks(Left), ElementsAre("4/4 Marker", "3/2 Subject Marker", "6/6"));
	EXPECT_THAT(ranks(Right), ElementsAre("3/2 Object", "4/4", "-"));
}

TEST_F(COrderRanksTest, SlotsOutsideOfTheOrderAndSlotsThatRepeat)
{
	auto& marker = grammar.Description.Classes.Add({.Name = u"Particle"});
	grammar.Slots = {
		{u"Inside", u"Noun"}, {u"Rest"}, {u"Object", u"Noun"}, {u"Object", u"Adverb", &marker}, {u"Subject", u"Noun"}};
	describe({{u"Plain", u"Subject, Object, core"}});
	// A child without a level is passed over. Its quality stays at the default instead of becoming
	// impossible, as it does for a child that was considered and found no place.
	children[4].Level = CGenericChildSlot::NoLevel;
	calculate();
	const std::string all = " Inside Rest Object Object Subject";
	// Inside gets ranks below those of the ordered slots, hence nearer to the core, and Rest has a
	// range that ends at 0. The two Objects share rank 2, and neither is listed as standing
	// outside of the other.
	EXPECT_THAT(ranks(Left),
	            ElementsAre("-16381/-16382" + all, "-32768/0" + all, "3/2 Inside Rest", "2/2 Inside Rest", "-"));
	EXPECT_EQ(children[4].LeftOrderQuality, CQuality());
}

TEST_F(COrderRanksTest, NarrowerValuesLeaveFewerRules)
{
	describe({{u"Plain", u"Subject, core, Object, Adverbial", u"Statement"},
	          {u"Inverted", u"Object, core, Adverbial, Subject", u"Question", -1024},
	          {u"Bare", u"core, Object", u"Command", 100},
	          {u"Written", u"core, Object", u"Command, #Synthesis", 500}});
	// Command is excluded here, which drops the last two rules and leaves bits 0 and 1. The
	// paradigm value is still full.
	value = grammar.Value({u"Statement", u"Question"});
	calculate();
	EXPECT_EQ(calculator->GetRuleMask(), 0b011u);
	// The third rule sets the measure, since the verb has such a form. The last one is not for analysis.
	EXPECT_THAT(ranks(Left), ElementsAre("3/2 -100", "3/4 -1124", "-"));
	EXPECT_EQ(children[Adverbial].RightRankVariants, 0b011u);
	// Here the measure is the best rule still in the mask: -1024 - 0 with both rules, and 0 when
	// the second is alone.
	EXPECT_EQ(quality(Object, Left), -1024);
	EXPECT_EQ(quality(Object, Left, u"Noun", 0b010), 0);

	// There is no separate answer for a value that keeps the same rules, nor for one that leaves
	// none of them.
	EXPECT_EQ(calculator->GetRanksForGrammarValue(value), nullptr);
	EXPECT_EQ(calculator->GetRanksForGrammarValue(grammar.Value({u"Command"})), nullptr);
	const CArray<COrderRankRecord>* asked = calculator->GetRanksForGrammarValue(grammar.Value({u"Question"}));
	// With the second rule alone Object is the first slot from the core and gets rank 2, not the 4
	// it has beside Subject of the first rule.
	EXPECT_EQ(textOf(asked->at(Object), Left), "3/2 -1124");
	// Command adds no rule to those still possible, so the same records come back.
	EXPECT_EQ(calculator->GetRanksForGrammarValue(grammar.Value({u"Question", u"Command"})), asked);

	// A side that remains keeps its ranks; a copy goes its own way.
	COrderRankCalculator copy(*calculator, model());
	value = grammar.Value({u"Question"});
	EXPECT_TRUE(calculator->Recalculate());
	// Recalculate() writes to the children through the model. Object keeps rank 4, unlike in the
	// separate answer above.
	EXPECT_THAT(ranks(Left), ElementsAre("-", "3/4 -1124", "-"));
	EXPECT_EQ(children[Adverbial].RightRankVariants, 0b010u);

	value = grammar.Value({u"Command"});
	EXPECT_TRUE(calculator->Recalculate()) << "the last rule is not tested";
	// The copy still has two rules, and neither allows Command, so it fails where the calculator
	// with its single rule does not.
	EXPECT_FALSE(copy.Recalculate());
	TOrderRuleMask mask = 1;
	EXPECT_FALSE(copy.SelectRanksByGrammarValue(grammar.Value(), mask));
	// A failed selection also clears the mask that was passed in.
	EXPECT_EQ(mask, 0u);
}

TEST_F(COrderRanksTest, RulesNeedTheirObligatoryPlaces)
{
	grammar.Slots[2].Condition = u"Question";
	describe({{u"Plain", u"Subject, core, Object, Adverbial", u"Statement"},
	          {u"Fronted", u"Object!, core, Subject", u"~Command"}});
	TOrderRuleMask mask = 0;
	const CDynamicBitSet subject = CDynamicBitSet::Full(1), both = CDynamicBitSet::Full(2);
	EXPECT_TRUE(calculator->SelectRanksByChildren(value, both, {}, mask));
	EXPECT_EQ(mask, 0b11u);
	// Object has no place to go, and Fronted requires it, so just Plain remains. In a Question
	// Plain is excluded too and the selection fails.
	EXPECT_TRUE(calculator->SelectRanksByChildren(value, subject, both, mask));
	EXPECT_EQ(mask, 0b01u);
	EXPECT_FALSE(calculator->SelectRanksByChildren(grammar.Value({u"Question"}), subject, both, mask));
	for (int time = 0; time < 2; ++time) {
		// The slot exists in a Question, which Plain doesn't allow. The second round checks that
		// asking again gives the same answer.
		EXPECT_TRUE(calculator->SelectRanksBySlotInstance(*children[2].SlotInstance, mask));
		EXPECT_EQ(mask, 0b10u);
	}

	EXPECT_NE(ranks(Right)[Subject], "-");
	// With its obligatory Object closed Fronted falls away, and with it the place of Subject on
	// the right.
	closedByConditions.Add(Object);
	calculate();
	EXPECT_THAT(ranks(Right), ElementsAre("-", "-", "4/2 Adverbial"));
}

TEST_F(COrderRanksTest, PlacesNeedFittingWordsInTheSentence)
{
	describe({{u"Plain", u"Object[Pronoun], Adverbial if[Question], (Subject)[Shared], core"}});
	EXPECT_THAT(ranks(Left), ElementsAre("-", "4/4", "4/2 Object Adverbial"));
	// No pronoun is left for Object and no Question for Adverbial, while the possible conjunct now
	// opens the shared place of Subject.
	sentenceValue = grammar.Value({u"Noun"});
	paradigmValue = value = grammar.Value({u"Statement"});
	canBeConjunct = true;
	calculate();
	EXPECT_THAT(ranks(Left), ElementsAre("3/2", "-", "-"));
}

TEST_F(COrderRanksTest, SharedChildrenStandOutsideOfADoubleConjunction)
{
	grammar.Slots[2] = {u"Marker", u"Adverb"};
	commonSlots.Add(Subject);
	describe({{u"Plain", u"Marker, Subject, core, Object"}});
	// The order puts Subject nearer to the core than Marker, yet as a common child it may also
	// stand outside of it. The value Alone takes this away.
	EXPECT_EQ(ranks(Left)[2], "4/4 Subject");
	value = grammar.Value({u"Alone"});
	calculate();
	EXPECT_EQ(ranks(Left)[2], "4/4");
}

TEST_F(COrderRanksTest, WithoutRulesEverySelectionSucceeds)
{
	grammar.Slots = {{u"Rest"}};
	describe({});
	EXPECT_FALSE(calculator->HasOrderRules());
	TOrderRuleMask mask = 1;
	// Success with an empty mask means that there is nothing to choose from, so the returned flag,
	// not the mask, tells it from a rejection.
	EXPECT_TRUE(calculator->SelectRanksByChildren(value, {}, {}, mask));
	EXPECT_EQ(mask, 0u);
	EXPECT_TRUE(calculator->Recalculate());
}
