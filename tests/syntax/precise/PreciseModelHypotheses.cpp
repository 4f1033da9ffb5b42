/*
 * Checks how a precise model chooses its best grammar value by ranking hypotheses, and how
 * agreement with a head and with children weighs in. The grammar of the guide gets three more
 * levels, made so that the best start leads to a worse end and the search has to keep many
 * candidates. ApplyConstraintChain takes a chain of constraints from above and pairs of child
 * value and slot from below, then narrows the model or reports a clash. Lower-level tests call the
 * search, the order rule filter and the agreement step directly.
 */
#include "GuideModel.h"
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "syntax/precise/FormHypothesis.h"

namespace {

// A guide also has a shade, the later the worse, and it pays to be rich, which only the last shade can be. An escort
// has the gender of its head, or rarely the other one.
CGuideGrammar::CLevels describeShades(CGuideGrammar& grammar)
{
	using enum TGrammarCategoryKind;
	std::vector<std::u16string> shades;
	std::vector<DictionaryWriter::CSyntFormDescription> forms;
	for (char16_t letter = u'A'; letter <= u'Q'; ++letter) {
		shades.push_back(std::u16string(u"Shade") + letter);
		// The quality is 0 for ShadeA and falls by one a letter to -16 for ShadeQ. Poor costs 500,
		// so ShadeA with Poor comes to -500 and loses to ShadeQ with Rich at -16, although ShadeQ
		// looks worst on its own level.
		forms.push_back({.Grammeme = shades.back(), .Quality = u'A' - letter});
	}
	grammar.Grammar.AddCategory({u"Shade", UniversalSyntactic, {shades.begin(), shades.end()}, {}, false});
	grammar.Grammar.AddCategory({u"Wealth", UniversalSyntactic, {u"Rich", u"Poor"}, {}, false});
	grammar.Grammar.AddCategory({u"Mood", UniversalSyntactic, {u"Merry", u"Calm"}, u"Calm", false});
	grammar.SurfaceSlots.Add({.Name = u"Escort",
	                          .AgreementRule = grammar.AgreementRules.Add(
								  u"Escort", {{{.Categories = {u"Gender"}}, {.Categories = {}, .IsRare = true}}})});
	return {grammar.SyntParadigms.AddLevel(u"Shade", forms),
	        grammar.SyntParadigms.AddLevel(
				u"Wealth", {{.Grammeme = u"Rich", .Condition = u"ShadeQ"}, {.Grammeme = u"Poor", .Quality = -500}}),
	        grammar.SyntParadigms.AddLevel(u"Mood", {{u"Merry", {{u"Escort"}}}, {u"Calm"}})};
}

class PreciseModelHypotheses : public CGuideModelTest {
protected:
	const CGrammarValueConstraintChain root = {};

	PreciseModelHypotheses() : CGuideModelTest(describeShades) {}

	const CSurfaceSlotInstance& Escort() const
	{
		// Relies on Mood being the last level that describeShades returns and on Merry, which
		// opens the escort slot, being its first form.
		return *generic->ParadigmLevels.back().Forms[0].Form->GetSurfaceSlots()[0];
	}
	std::string Gender(const CPreciseModel& model) const { return Values(model.GrammarValue, u"Masculine"); }
};

TEST_F(PreciseModelHypotheses, BestFormsWinAndDefaultsBreakTies)
{
	const std::pair<CNames, std::string> cases[] = {
		{{u"ShadeA"}, "Plain Direct Neutral ShadeA Poor Calm"},
		{{u"ShadeQ", u"Bare"}, "Plain Bare Stressed ShadeQ Rich Calm"},
		{{u"Poor", u"Slang", u"Merry"}, "Slang Direct Neutral ShadeA Poor Merry"},
		// The winner has been merged with worse ones on its way, and is found by the second pass.
		{{}, "Plain Direct Neutral ShadeQ Rich Calm"},
	};
	for (const auto& [grammemes, forms] : cases) {
		CPreciseModel model = Model(grammemes);
		EXPECT_TRUE(ApplyConstraintChain(model, root, {}));
		EXPECT_EQ(Forms(model), forms);
		EXPECT_TRUE(model.IsConsistent);
	}
}

TEST_F(PreciseModelHypotheses, MergedWinnerAsksForMore)
{
	bool wantsMore = false;
	CPreciseModel narrow = Model();
	// A bound of 15 is less than the 17 shades, so hypotheses get merged. Rich is already certain,
	// but Plain and Slang are still mixed in the winner, and wantsMore asks for a wider search.
	// The second call starts with wantsMore true, so it also has to reset it.
	EXPECT_TRUE(narrow.SelectGrammarValueByHypotheses(root, {}, 15, wantsMore));
	EXPECT_TRUE(wantsMore);
	EXPECT_EQ(Values(narrow.GrammarValue, u"Rich"), "Rich");
	EXPECT_EQ(Values(narrow.GrammarValue, u"Plain"), "Plain | Slang");

	CPreciseModel wide = Model();
	EXPECT_TRUE(wide.SelectGrammarValueByHypotheses(root, {}, 1000, wantsMore));
	EXPECT_FALSE(wantsMore);
	EXPECT_EQ(Forms(wide), "Plain Direct Neutral ShadeQ Rich Calm");
}

TEST_F(PreciseModelHypotheses, RareAgreementCostsOnceAgainstLexemes)
{
	const CGrammarValueConstraintChain masculineHead(root, Value({u"Masculine"}), Escort());
	const std::array masculineEscort{CAgreementPair{Value({u"Masculine"}), &Escort()}};
	const auto genderWith = [&](int lossOfMasculine, const CGrammarValueConstraintChain& chain,
	                            std::span<const CAgreementPair> children) {
		generic->CalculateLexicalVariantQualities();
		generic->LexemeQualities[0] = generic->MaxLexemeQuality - CQuality(lossOfMasculine);
		CPreciseModel model = Model();
		EXPECT_TRUE(ApplyConstraintChain(model, chain, children));
		return Gender(model);
	};
	EXPECT_EQ(genderWith(0, root, {}), "Masculine | Feminine");
	EXPECT_EQ(genderWith(1, root, {}), "Feminine");
	// The price of the rare rule lies between 1000 and 1100: a masculine lexeme worse by 1000
	// still wins over a disagreeing escort, one worse by 1100 doesn't. With both a head and a
	// child to disagree with, the price is paid for each, so even 2000 is not enough for the
	// feminine.
	EXPECT_EQ(genderWith(1000, root, masculineEscort), "Masculine");
	EXPECT_EQ(genderWith(1000, masculineHead, {}), "Masculine");
	EXPECT_EQ(genderWith(1100, root, masculineEscort), "Feminine");
	EXPECT_EQ(genderWith(1100, masculineHead, {}), "Feminine");
	EXPECT_EQ(genderWith(2000, masculineHead, masculineEscort), "Masculine");
}

TEST_F(PreciseModelHypotheses, BestHypothesisNeedsAnOrderRule)
{
	// The rule for slang is for masculine words.
	CFormHypothesis feminineSlang{Value({u"Feminine", u"Slang"})};
	CFormHypothesis masculine{Value({u"Masculine"}), CQuality(-1)};
	CFormHypothesis worse{Value(), CQuality(-2)};
	CArray<CFormHypothesis> list{feminineSlang, masculine, worse};
	EXPECT_TRUE(Model().FilterHypothesesByParadigmVariants({}, root, list));
	ASSERT_EQ(list.size(), 1u);
	EXPECT_EQ(list[0].GrammarValue, masculine.GrammarValue);
}

TEST_F(PreciseModelHypotheses, DisagreementLeavesDefaults)
{
	const std::array feminineObject{CAgreementPair{Value({u"Feminine"}), &Object()}};
	CPreciseModel model = Model();
	EXPECT_TRUE(ApplyConstraintChain(model, root, feminineObject));
	EXPECT_EQ(Gender(model), "Feminine");

	// An object is in the genitive, which only the masculine lexeme has.
	const CGrammarValueConstraintChain asObject(root, Value(), Object());
	model = Model();
	// After a clash the grammar value falls back to defaults, but the forms stay as they were, so
	// the model is left inconsistent and the caller has to heed the false result.
	EXPECT_FALSE(ApplyConstraintChain(model, asObject, feminineObject));
	EXPECT_EQ(Forms(model), Forms(Model()));
	EXPECT_EQ(Gender(model), "Masculine");
	EXPECT_EQ(Values(model.GrammarValue, u"Genitive"), "Nominative");
	EXPECT_FALSE(model.IsConsistent);

	model = Model();
	// With DerivedKey set the same clash counts as success and the value is left alone.
	generic->DerivedKey = 1;
	EXPECT_TRUE(ApplyConstraintChain(model, asObject, feminineObject));
	EXPECT_EQ(model.GrammarValue, Model().GrammarValue);
}

TEST_F(PreciseModelHypotheses, AgreesAsFarAsItCan)
{
	CPreciseModel model = Model({u"Singular"});
	model.AgreeWithGrammarValue(Value({u"Plural", u"Feminine"}));
	EXPECT_EQ(model.GrammarValue, Model({u"Singular", u"Feminine"}).GrammarValue);

	model = Model();
	// Each grammeme fits the model, but no arc has both, so neither is taken. Above, Plural
	// clashed by itself and was skipped, while Feminine was still applied.
	model.AgreeWithGrammarValue(Value({u"Genitive", u"Feminine"}));
	EXPECT_EQ(model.GrammarValue, Model().GrammarValue);
	EXPECT_TRUE(model.IsConsistent);
}

} // namespace
