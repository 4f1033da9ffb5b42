/*
 * Checks how narrowing one part of a precise model narrows the others: grammemes, lexical classes,
 * lexemes, cores, order rules and the active forms of the paradigm levels. Model() makes such a
 * model from the fixture's one generic model, and the tests filter it and compare what is left
 * with expected text or bit masks. Later tests price choices, restore fillers for elliptic places
 * and write a level to the log. An impossible choice shows as a false result or a null model, so
 * the return value matters as much as the parts.
 */
#include "GuideModel.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "support/LogText.h"

namespace {

using PreciseModel = CGuideModelTest;

TEST_F(PreciseModel, PartsFollowEachOther)
{
	ASSERT_TRUE(generic->ParadigmLevels[0].IsGrammemeDetermined);
	ASSERT_FALSE(generic->ParadigmLevels[1].IsGrammemeDetermined);
	// Classes and the last four fields are masks with a bit per item. Animate, for example, leaves
	// Person, which goes with the first lexeme, so Lexemes and Cores are 1, while both order rules
	// stay possible, which gives 3. Forms lists the active forms level by level: style, frame,
	// stress.
	const struct {
		CNames Grammemes;
		std::uint32_t Classes;
		std::string Forms;
		std::uint32_t ClassesLeft, Lexemes, Cores, OrderRules;
	} cases[] = {
		{{}, AllMeanings, "Plain Slang Direct Phrasal Bare Neutral Stressed", AllMeanings, 3, 3, 3},
		{{u"Animate"}, AllMeanings, "Plain Slang Direct Phrasal Bare Neutral Stressed", Person, 1, 1, 3},
		// A book is feminine, which no order rule allows in slang.
		{{}, Book, "Plain Direct Bare Neutral Stressed", Book, 2, 2, 1},
		{{u"Slang", u"Lifeless"}, AllMeanings, "Slang Direct Bare Neutral Stressed", Rail, 1, 1, 2},
		// Only the first arc has a genitive, in the singular. A bare word is stressed, and that needs the nominative.
		{{u"Genitive"}, AllMeanings, "Plain Slang Direct Neutral", Person | Rail, 1, 1, 3},
		// Phrasal words are plural persons.
		{{u"Phrasal"}, AllMeanings, "Plain Slang Phrasal Neutral Stressed", Person, 1, 1, 3},
	};
	for (const auto& expected : cases) {
		SCOPED_TRACE(&expected - cases);
		const CPreciseModel model = Model(expected.Grammemes, expected.Classes);
		EXPECT_EQ(Forms(model), expected.Forms);
		EXPECT_EQ(model.LexicalClasses, Bits(expected.ClassesLeft));
		EXPECT_EQ(model.Lexemes, Bits(expected.Lexemes));
		EXPECT_EQ(model.CoreSet, expected.Cores);
		EXPECT_EQ(model.ParadigmVariants, expected.OrderRules);

		// Narrowing a full model in steps has to end where creation in one go ends. MakeConsistent
		// comes last, to bring the other parts into line with the narrowed classes before they are
		// compared.
		CPreciseModel stepByStep = Model();
		EXPECT_TRUE(stepByStep.IntersectGrammarValue(Value(expected.Grammemes)));
		EXPECT_TRUE(stepByStep.RestrictLexicalClasses(Bits(expected.Classes)) && stepByStep.MakeConsistent());
		EXPECT_EQ(stepByStep.GrammarValue, model.GrammarValue);
		EXPECT_EQ(stepByStep.ActiveSyntForms, model.ActiveSyntForms);
	}
	EXPECT_EQ(Values(Model({u"Phrasal"}).GrammarValue, u"Genitive"), "Nominative");
	EXPECT_EQ(Values(Model({}, Book).GrammarValue, u"Slang"), "Plain");
}

TEST_F(PreciseModel, ContradictionsLeaveNone)
{
	// Every grammeme here is possible by itself, and it is the pair that fails. Bare asks for
	// Stressed and so shuts out Neutral, Phrasal asks for a person and so shuts out Lifeless, and
	// the genitive exists neither in the plural nor in the feminine.
	for (const CNames& grammemes : {CNames{u"Animate", u"Feminine"},
	                                {u"Genitive", u"Plural"},
	                                {u"Bare", u"Neutral"},
	                                {u"Phrasal", u"Lifeless"},
	                                {u"Slang", u"Feminine"},
	                                {u"Genitive", u"Feminine"}}) {
		EXPECT_EQ(generic->GetOrCreatePreciseModel(Bits(AllMeanings), Value(grammemes)), nullptr);
		EXPECT_FALSE(Model().IntersectGrammarValue(Value(grammemes)));
	}

	// Nothing but the generic model's own value speaks of the tone.
	generic->GrammarValues.clear();
	generic->GrammarValue = Value({u"High"});
	EXPECT_EQ(generic->GetOrCreatePreciseModel(Bits(AllMeanings), Value({u"Low"})), nullptr);
}

TEST_F(PreciseModel, CacheRemembersModelsAndFailures)
{
	const CPreciseModel* found = nullptr;
	// The use tells cached models apart: one made for restoring is not handed to an ordinary
	// lookup, which finds nothing until the ordinary model has been made.
	const CPreciseModel* const restoring =
		generic->GetOrCreatePreciseModel(Bits(Rail), Value(), TPreciseModelUse::Restoring);
	EXPECT_FALSE(generic->FindPreciseModel(Bits(Rail), Value(), found));
	const CPreciseModel* const ordinary = generic->GetOrCreatePreciseModel(Bits(Rail), Value());
	EXPECT_NE(ordinary, restoring);

	// Bit 70 lies past the first 64, so adding and removing it can leave longer storage with the
	// same members. The lookup must go by members, or the same question would create a second
	// model.
	CDynamicBitSet padded = Bits(Rail);
	padded.Add(70);
	padded.Remove(70);
	EXPECT_EQ(generic->GetOrCreatePreciseModel(padded, Value()), ordinary);
	EXPECT_TRUE(generic->FindPreciseModel(Bits(Rail), Value(), found));
	EXPECT_EQ(found, ordinary);

	// A failure is remembered too: FindPreciseModel returns true with a null pointer. Its result
	// says whether the answer is known, and the pointer whether a model exists. An empty class
	// set, below, is refused without being remembered.
	EXPECT_EQ(generic->GetOrCreatePreciseModel(Bits(Rail), Value({u"Animate"})), nullptr);
	EXPECT_TRUE(generic->FindPreciseModel(Bits(Rail), Value({u"Animate"}), found));
	EXPECT_EQ(found, nullptr);
	EXPECT_EQ(generic->GetOrCreatePreciseModel({}, Value()), nullptr);
	EXPECT_FALSE(generic->FindPreciseModel({}, Value(), found));
}

TEST_F(PreciseModel, AppliedValueNeverLeavesACategoryEmpty)
{
	CPreciseModel model = Model({u"Genitive", u"High"});
	model.ApplyGrammarValue(Value({u"Slang"}));
	EXPECT_TRUE(model.IsConsistent);
	EXPECT_EQ(Forms(model), "Slang Direct Neutral");

	// Both grammemes contradict the model now. Slang and Plain have nothing in common, so that
	// category falls back to its default, Plain. High and Low have no default, so High stays, and
	// the case, of which the applied value says nothing, stays genitive.
	model.ApplyGrammarValue(Value({u"Plain", u"Low"}));
	EXPECT_FALSE(model.GrammarValue.HasEmptyCategory());
	EXPECT_EQ(Values(model.GrammarValue, u"Slang"), "Plain") << "the default";
	EXPECT_EQ(Values(model.GrammarValue, u"Low"), "High") << "no default: as before";
	EXPECT_EQ(Values(model.GrammarValue, u"Genitive"), "Genitive");
}

TEST_F(PreciseModel, ClassFiltersKeepTheModelWhenNothingWouldBeLeft)
{
	CPreciseModel model = Model();
	EXPECT_FALSE(model.HasNoNonReferentialControlledClass());
	EXPECT_TRUE(model.RemoveNonReferentialControlledClasses());
	EXPECT_EQ(model.LexicalClasses, Bits(Person | Book));
	EXPECT_TRUE(model.HasNoNonReferentialControlledClass());
	EXPECT_FALSE(model.HasOnlyControlledClasses());
	EXPECT_TRUE(model.RemoveControlledClasses());
	EXPECT_EQ(Values(model.GrammarValue, u"Animate"), "Animate");
	// The grammar value is narrowed at once, but the other parts are not yet matched to it, so
	// MakeConsistent has to run before they are relied on.
	EXPECT_FALSE(model.IsConsistent);

	// A rail and a book are left, both controlled. The three refused calls would leave no class,
	// so they return false and must change neither the classes nor the consistent state.
	model = Model({u"Lifeless"});
	EXPECT_TRUE(model.HasOnlyControlledClasses());
	EXPECT_FALSE(model.RemoveControlledClasses());
	EXPECT_FALSE(model.RestrictLexicalClasses(Bits(Person)));
	EXPECT_FALSE(model.SelectLexicalClass(*Class(0)));
	EXPECT_TRUE(model.RestrictLexicalClasses(Bits(AllMeanings)));
	EXPECT_EQ(model.LexicalClasses, Bits(Rail | Book));
	EXPECT_TRUE(model.IsConsistent);

	EXPECT_TRUE(model.HasLexicalClassUnder(Bits(AllMeanings), grammar.Text.Number));
	EXPECT_FALSE(model.HasLexicalClassUnder(Bits(AllMeanings), grammar.Being.Number));
	EXPECT_FALSE(model.HasLexicalClassUnder(Bits(Person), grammar.Text.Number));
	EXPECT_FALSE(model.HasLexicalClassInSet(Bits(AllMeanings), Class(0)->GetNumber()));
	EXPECT_TRUE(model.SelectLexicalClass(*Class(2)) && model.MakeConsistent());
	EXPECT_EQ(model.GetFirstLexeme(), &Lexeme(u"guida"));
	EXPECT_FALSE(model.HasLexeme(Lexeme(u"guide")));
}

TEST_F(PreciseModel, AgreesOnlyWithWhatOneOfItsArcsHas)
{
	// The model has both the genitive and the plural, but on different arcs. Comparing category by
	// category would accept the pair, so one arc has to have them both.
	EXPECT_TRUE(Model().AgreesWithGrammarValue(Value({u"Genitive"})));
	EXPECT_FALSE(Model().AgreesWithGrammarValue(Value({u"Genitive", u"Plural"})));
	EXPECT_FALSE(Model({u"Slang"}).AgreesWithGrammarValue(Value({u"Plain"})));

	const CPreciseModel first = Model({u"#NoPreviousConjunct", u"#NoNextConjunct"});
	EXPECT_FALSE(first.HasFirstOrderGrammeme());
	EXPECT_TRUE(first.HasSecondOrderGrammeme());
	const CPreciseModel last = Model({u"#NoNextConjunct", u"#NoDoubleConjunction"});
	EXPECT_TRUE(last.HasFirstOrderGrammeme());
	EXPECT_FALSE(last.HasSecondOrderGrammeme());
}

TEST_F(PreciseModel, DescendantRulesAreCertainWhereAllFormsHaveThem)
{
	// Plural leaves Direct and Phrasal, each with its own rule: neither rule is in both forms, so
	// both are uncertain, mask 3, yet whichever form wins brings a rule, hence one set. Singular
	// leaves Direct and Bare: the rule of Direct is uncertain, mask 1, and as Bare has none, there
	// is no set.
	const CSlotCheckDescendantRule* const many = Form(u"Direct").GetCheckDescendantRule();
	const CSlotCheckDescendantRule* const one = Form(u"Phrasal").GetCheckDescendantRule();
	const struct {
		CNames Grammemes;
		CPreciseModel::CDescendantRules Rules;
		std::uint32_t Uncertain;
		std::size_t SetCount;
	} cases[] = {{{u"Direct"}, {many}, 0, 1}, {{u"Plural"}, {many, one}, 3, 1}, {{u"Singular"}, {many}, 1, 0}};
	for (const auto& expected : cases) {
		CPreciseModel::CDescendantRules rules;
		CDynamicBitSet uncertain;
		CArray<CPreciseModel::CDescendantRules> sets;
		Model(expected.Grammemes).GetDiathesisRestrictions(rules, uncertain);
		Model(expected.Grammemes).GetDiathesisRestrictionSets(sets);
		EXPECT_EQ(rules, expected.Rules);
		EXPECT_EQ(uncertain, Bits(expected.Uncertain));
		EXPECT_EQ(sets.size(), expected.SetCount);
	}

	CPreciseModel model = Model();
	// A form stays if its rule is in the list or if it has no rule: Direct goes, Phrasal and Bare
	// stay. An empty list leaves Bare, which a plural can't be.
	EXPECT_TRUE(model.FilterByDiathesisRestrictions({&one, 1}));
	EXPECT_EQ(Forms(model), "Plain Slang Phrasal Bare Neutral Stressed");
	EXPECT_TRUE(model.FilterByDiathesisRestrictions({}));
	EXPECT_EQ(Values(model.GrammarValue, u"Bare"), "Bare");
	EXPECT_FALSE(Model({u"Plural"}).FilterByDiathesisRestrictions({}));
}

TEST_F(PreciseModel, ChoicesCostTheFormsThatTheyRuleOut)
{
	const CPreciseModel model = Model();
	const CDynamicBitSet& all = model.LexicalClasses;
	// The best choice of forms is worth -10, and a loss is the best quality under a restriction
	// minus that. Bare lowers the best to -2100, and -2100 - (-10) = -2090. A phrasal singular is
	// impossible, so the same subtraction gives FailureQuality + 10.
	EXPECT_EQ(model.CalculateSyntFormsQuality(), CQuality(-10));
	EXPECT_EQ(model.CalculateSyntFormsQualityFor(all, Value({u"Slang", u"Phrasal"})), CQuality(-350));
	EXPECT_EQ(model.CalculateSyntFormsQualityFor(Bits(Rail), Value({u"Phrasal"})), FailureQuality);
	EXPECT_EQ(model.CalculateGrammarValueLoss(Value({u"Bare"})), CQuality(-2090));
	EXPECT_EQ(model.CalculateGrammarValueLoss(Value({u"Phrasal", u"Singular"})), FailureQuality + CQuality(10));
	EXPECT_EQ(model.CalculateSlotInstanceLoss(Object()), CQuality());
	EXPECT_EQ(model.CalculateSlotInstanceLoss(Particle()), CQuality(-290));
	EXPECT_EQ(Values(model.GetGrammarValueForClasses(Bits(Book)), u"Feminine"), "Feminine");
	EXPECT_TRUE(Model({u"Animate"}).GetGrammarValueForClasses(Bits(Book)).IsNullOrClear());

	// Absence is priced by the best form that does without the slot. Direct has no particle, so
	// that costs nothing, but doing without an object leaves just Bare.
	const auto absence = [&](const CNames& grammemes, const CSurfaceSlotInstance& slot) {
		return model.CalculateSlotClassAbsenceLoss(all, Value(grammemes), slot.GetSlot().GetClassIndex());
	};
	EXPECT_EQ(absence({}, Particle()), CQuality());
	EXPECT_EQ(absence({}, Object()), CQuality(-2090)) << "a bare word must be stressed";
	EXPECT_EQ(absence({u"Genitive"}, Object()), ImpossibleQuality) << "which it can't be";
	EXPECT_EQ(absence({u"Plural"}, Object()), ImpossibleQuality);

	const CSemanticSlot& patient = *Class(0)->GetSemanticSlots()[Class(0)->GetSemanticSlots().Count() - 1];
	const auto loss = [&](std::uint32_t classes, const CNames& filler) {
		return model.CalculateSemanticSlotLoss(Bits(classes), Value(), Object(), patient, Value(filler), *Class(1));
	};
	EXPECT_EQ(loss(AllMeanings, {u"Plural"}), CQuality());
	EXPECT_EQ(loss(AllMeanings, {u"Singular"}), CQuality(-290)) << "only a phrasal word takes a singular patient";
	EXPECT_EQ(loss(Rail, {u"Singular"}), CQuality());
}

TEST_F(PreciseModel, RestoredFillersFitTheirSlotAndParent)
{
	CArray<const CPreciseModel*> models;
	const std::array classes = {Class(0), Class(2)};
	// The object slot wants the genitive, which the masculine lexeme alone has, so the person
	// passes and the feminine book yields no model.
	CreatePreciseModelsForClasses({&generic, 1}, classes, Object(), Value({u"Masculine"}), models);
	ASSERT_EQ(models.size(), 1u);
	EXPECT_EQ(models[0]->LexicalClasses, Bits(Person));
	EXPECT_EQ(Values(models[0]->GrammarValue, u"Genitive"), "Genitive");
	EXPECT_EQ(Values(models[0]->GrammarValue, u"#DefaultFiller"), "#DefaultFiller");
	EXPECT_FALSE(models[0]->HasFirstOrderGrammeme());
	// The list still holds the person from the call before, so its being empty afterwards also
	// shows that the call replaces the content.
	CreatePreciseModelsForClasses({&generic, 1}, classes, Object(), Value({u"Feminine"}), models);
	EXPECT_TRUE(models.empty());

	const CEllipsisTemplateItem& item = *dictionary.EllipsisTemplates()[0]->GetItems()[0];
	CreatePreciseModelsForTemplateItem({&generic, 1}, item, Particle(), Value(), models);
	EXPECT_TRUE(models.empty());
	generic->EllipsisItems = {&item};
	CreatePreciseModelsForTemplateItem({&generic, 1}, item, Particle(), Value(), models);
	ASSERT_EQ(models.size(), 1u);
	EXPECT_EQ(models[0]->LexicalClasses, Bits(Rail | Book));
	EXPECT_EQ(Values(models[0]->GrammarValue, u"Plural"), "Plural");
	EXPECT_EQ(Values(models[0]->GrammarValue, u"#Elliptic"), "#Elliptic");
}

TEST_F(PreciseModel, LogShowsTheActiveFormsOfALevel)
{
	const CPreciseModel model = Model({u"Singular"});
	// Declared before the log element, the switcher stays in force until that element has been
	// destroyed.
	const CMemoryManagerSwitcher defaultManager;
	const CLogElement log = WriteToLog([&](CXmlLog& log) {
		WriteParadigmLevel(log, model, generic->ParadigmLevels[1]);
		WriteParadigmLevel(log, model, {});
	});
	ASSERT_TRUE(log.Find("Frame") && log.Find("EmptyLevel"));
	EXPECT_EQ(log.Find("Frame")->Summary(), "SyntForm=Direct; SyntForm=Bare");
}

} // namespace
