/*
 * Follows a synthesis model from its creation to the last choices. A model starts with the words,
 * values and forms that its class and paradigm permit; narrowing one of them narrows the others,
 * and a restriction that can't be met returns false. The choosing calls in the second fixture
 * settle on one value or form, even where the relatives can't all be pleased. Restrictions change
 * a model in place, so tests copy it before they try alternatives. The last test asks a
 * constituent about the model that it was given.
 */
#include "PerformerModel.h"
#include "support/Qualities.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "semantics/structure/Constituent.h"

namespace {

class SynthesisModel : public CPerformerModelTest {};

TEST_F(SynthesisModel, BeginsWithAllThatItsClassAllows)
{
	const CModelHolder model = make();
	ASSERT_NE(model, nullptr);
	// A poor word is left out while there are others, and an informal form where only neutral ones are allowed. The
	// level with one form that asks for nothing is closed.
	EXPECT_EQ(lexemesOf(*model), "actress actor");
	EXPECT_EQ(formsOf(*model), "Bound, Calm, Indefinite|Bare|Definite, Alone|Praised|Cast");
	EXPECT_EQ(valuesOf(*model, u"Number"), "Singular | Plural");
	EXPECT_EQ(valuesOf(*model, u"Case"), "Nominative | Genitive");
	// This part of the price is there before anything is chosen; it turns up again in the totals
	// below, as in -7 - 5 once Definite is chosen.
	EXPECT_EQ(model->FixedFormsQuality, q(-7));
	EXPECT_TRUE(model->IsApplied);
	EXPECT_EQ(model->InvariantGrammarValue, model->GrammarValue);
}

TEST_F(SynthesisModel, WithoutWordsThereIsNoneButForAProformOrAnEmergency)
{
	const auto makeGhost = [&](CSynthesisModel::TProform proform, CSynthesisModel::TEmergency emergency) {
		return CSynthesisModel::CreateForClass(classOf(grammar.Ghost), paradigm(), proform, emergency);
	};
	EXPECT_EQ(makeGhost(Never, No), nullptr);
	const CModelHolder proform = makeGhost(Possible, No);
	ASSERT_NE(proform, nullptr);
	EXPECT_FALSE(proform->IsProform());
	EXPECT_EQ(proform->CalculateFormsQuality().Total, q(-7));

	const CModelHolder emergency = makeGhost(Never, Yes);
	ASSERT_NE(emergency, nullptr);
	EXPECT_TRUE(emergency->IsProform());
	// An emergency model is a proform although proforms were ruled out, and it pays 2 * 102400 =
	// 204800 on top of the usual 7, which gives -204807.
	EXPECT_EQ(emergency->CalculateFormsQuality().Total, q(-7 - 2 * 102400));
}

TEST_F(SynthesisModel, ProformsFollowTheLexemesOfTheirPronoun)
{
	const auto paradigmsOf = [&](const CSemanticClass* pronounClass) {
		CArray<CSynthesisModel*> models;
		// The models come as raw pointers that the caller has to delete, hence the delete in the
		// loop. In the text a plus marks a model that isn't a proform.
		CSynthesisModel::CreateProformModels(classOf(grammar.Ghost), pronounClass, models);
		std::string text;
		for (CSynthesisModel* const model : models) {
			text += Utf8Str(GetDebugInfoOf(model->SyntParadigm).Name()) + (model->IsProform() ? " " : "+ ");
			delete model;
		}
		return text;
	};
	EXPECT_EQ(paradigmsOf(&classOf(grammar.Performer)), "Performers+ ");
	EXPECT_EQ(paradigmsOf(nullptr), "Nouns Others Verbs Sentences Performers ");
}

TEST_F(SynthesisModel, IsMadeAnewForAnotherParadigmOrAnEllipsis)
{
	const CModelHolder model = make();
	const CModelHolder clone = model->CloneWithParadigm(paradigm(), Possible);
	ASSERT_NE(clone, nullptr);
	EXPECT_TRUE(clone->CanBeProform);
	EXPECT_EQ(lexemesOf(*clone), "actress actor");
	const CSyntParadigm& wordsWithoutGender = *dictionary().SyntParadigms()[0];
	EXPECT_EQ(model->CloneWithParadigm(wordsWithoutGender, Never), nullptr);

	const CEllipsisTemplateItem& group = *dictionary().EllipsisTemplates()[0]->GetItems()[0];
	const CModelHolder centre = model->CloneForEllipsisItem(group);
	ASSERT_NE(centre, nullptr);
	EXPECT_EQ(valuesOf(*centre, u"Number") + " " + lexemesOf(*centre), "Plural actress actor");
	const CModelHolder ellipted = model->CloneForEllipsisItem(*group.GetMembers()[0]);
	ASSERT_NE(ellipted, nullptr);
	EXPECT_TRUE(ellipted->IsProform());
}

TEST_F(SynthesisModel, ValueFormsAndLexemesNarrowEachOther)
{
	// Each row gives one restriction and the state that follows from it. Forms and value work on
	// each other in both directions: Singular closes Bare and with it the Nominative, Nominative
	// closes Indefinite and with it the Singular. Feminine touches nothing but the words.
	struct {
		CNames Grammemes;
		std::string Forms, Number, Case, Lexemes;
	} const cases[] = {
		{{u"Singular"},
	     "Bound, Calm, Indefinite|Definite, Alone|Praised|Cast",
	     "Singular",
	     "Genitive",
	     "actress actor"},
		{{u"Nominative"}, "Bound, Calm, Bare|Definite, Alone|Praised|Cast", "Plural", "Nominative", "actress actor"},
		{{u"Indefinite"}, "Bound, Calm, Indefinite, Alone|Praised|Cast", "Singular", "Genitive", "actress actor"},
		{{u"Feminine"},
	     "Bound, Calm, Indefinite|Bare|Definite, Alone|Praised|Cast",
	     "Singular | Plural",
	     "Nominative | Genitive",
	     "actress"},
	};
	const CModelHolder whole = make();
	const std::string wholeForms = formsOf(*whole);
	for (const auto& [grammemes, forms, number, grammaticalCase, lexemes] : cases) {
		CSynthesisModel model = *whole;
		EXPECT_TRUE(model.RestrictGrammarValue(value(grammemes)));
		EXPECT_EQ(formsOf(model), forms);
		EXPECT_EQ(valuesOf(model, u"Number"), number);
		EXPECT_EQ(valuesOf(model, u"Case"), grammaticalCase);
		EXPECT_EQ(lexemesOf(model), lexemes);
	}
	CSynthesisModel model = *whole;
	EXPECT_FALSE(model.RestrictGrammarValue(value({u"Singular", u"Nominative"})));
	// After a refused restriction the state isn't relied upon but put back from a copy. Nothing of
	// the Singular may stay behind, or Plural would be refused next.
	model.TakeStateFrom(CSynthesisModel(*whole));
	EXPECT_EQ(formsOf(model), wholeForms);
	EXPECT_TRUE(model.RestrictGrammarValue(value({u"Plural"})));
	// Copies don't share what a restriction changes, so the original still has its forms.
	EXPECT_EQ(formsOf(*whole), wholeForms);
}

TEST_F(SynthesisModel, SoftRestrictionTakesWhatAgreesOrNothing)
{
	const CModelHolder model = make();
	ASSERT_TRUE(model->RestrictGrammarValue(value({u"Singular"})));
	// Taken category by category: Plural contradicts the Singular already there and is dropped,
	// Feminine agrees and is kept.
	model->RestrictGrammarValueSoftly(value({u"Plural", u"Feminine"}));
	EXPECT_EQ(valuesOf(*model, u"Number") + valuesOf(*model, u"Gender"), "SingularFeminine");

	// Each category agrees, but not both together.
	const CModelHolder whole = make();
	const std::string forms = formsOf(*whole);
	// Singular would leave only Genitive, Nominative only Plural. As the combination is
	// impossible, neither is taken and the forms are as before.
	whole->RestrictGrammarValueSoftly(value({u"Singular", u"Nominative"}));
	EXPECT_EQ(valuesOf(*whole, u"Number"), "Singular | Plural");
	EXPECT_EQ(formsOf(*whole), forms);
}

TEST_F(SynthesisModel, InvariantValueReachesTheModel)
{
	const CModelHolder model = make();
	EXPECT_TRUE(model->RestrictToLexeme(*model->Lexemes[0]));
	EXPECT_EQ(valuesOf(*model, u"Gender"), "Feminine");
	// With Agreeing, a category that contradicts the model is skipped: Feminine stays and Singular
	// is taken. Without that argument the same clash makes the call fail, as the last line shows.
	EXPECT_TRUE(
		model->SetInvariantGrammarValue(value({u"Masculine", u"Singular"}), CSynthesisModel::TCategories::Agreeing));
	EXPECT_EQ(valuesOf(*model, u"Number") + valuesOf(*model, u"Gender"), "SingularFeminine");
	EXPECT_EQ(formsOf(*model->CloneWithoutLexemes()), "Calm, Indefinite|Definite, Alone|Praised|Cast");
	EXPECT_FALSE(model->SetInvariantGrammarValue(value({u"Masculine"})));
}

TEST_F(SynthesisModel, SlotsAreAskedForAndSettled)
{
	CArray<const CSurfaceSlotInstance*> instances;
	const CModelHolder model = make();
	EXPECT_TRUE(model->HasSurfaceSlot(slot(u"Role")));
	EXPECT_FALSE(model->HasSurfaceSlot(slot(u"Subject")));
	EXPECT_FALSE(model->IsSurfaceSlotMandatory(slot(u"PerformerArticle"), instances));
	// The answer above is no, yet both instances are collected. The second one is that of
	// Definite, which the end of the test relies on.
	EXPECT_EQ(instances.size(), 2);
	CArray<std::uint16_t> slots;
	model->CollectSlotNumbers({TSurfaceSlotType::Lexical}, slots);
	EXPECT_EQ(slots, (CArray<std::uint16_t>{slot(u"Epithet"), slot(u"Role")}));

	// Another slot of its class does for the role.
	CSynthesisModel cast = *model;
	EXPECT_TRUE(cast.RestrictToFormsWithoutSlot(slot(u"Role")));
	EXPECT_EQ(formsOf(cast), "Bound, Calm, Indefinite|Bare|Definite, Alone|Praised|Cast");
	EXPECT_TRUE(cast.RestrictToFormsWithoutSlot(slot(u"Epithet")));
	EXPECT_EQ(formsOf(cast), "Bound, Calm, Indefinite|Bare|Definite, Alone|Cast");
	EXPECT_FALSE(cast.RestrictToFormsWithoutSlot(slot(u"Subject")));

	// Of these types nothing is filled: the levels whose form says no more than the value are closed.
	ASSERT_TRUE(model->RestrictGrammarValue(value({u"Singular"})));
	EXPECT_TRUE(model->RestrictByFilledSlots({TSurfaceSlotType::Lexical}, {}));
	EXPECT_EQ(formsOf(*model), "Indefinite|Definite");
	// Closing a level takes it from the open ones; AllLevels still counts four.
	EXPECT_EQ(model->AllLevels->size(), 4);
	EXPECT_TRUE(model->RestrictToSlotInstance(*instances[1]));
	EXPECT_EQ(formsOf(*model), "Definite");
	EXPECT_FALSE(model->RestrictToSlotInstance(*instances[0]));
	EXPECT_EQ(model->CalculateFormsQuality().Forms, q(-7 - 5));
}

TEST_F(SynthesisModel, SemanticSlotsFindTheirSurfaceSlots)
{
	const auto slotsFor = [&](const CSynthesisModel& model, std::u16string_view semanticSlot) {
		CArray<const CSurfaceSlotInstance*> some, all, pair;
		const std::uint16_t number = grammar.SemanticSlots.Slot(semanticSlot);
		model.CollectInstancesForSemanticSlot(number, some);
		model.CollectAllInstancesForSemanticSlot(number, all);
		model.CollectInstancesForSlotPair(number, slot(u"Role"), pair);
		// The three counts tell the calls apart. Alone takes Quality from the first count but not
		// from the second, so the second doesn't depend on that form; Singular takes Agent from
		// both. The third counts instances that join the semantic slot with Role, which is why
		// Quality has none there.
		return std::array{some.size(), all.size(), pair.size()};
	};
	const CModelHolder model = make();
	EXPECT_EQ(slotsFor(*model, u"Quality"), (std::array<std::size_t, 3>{1, 1, 0}));
	EXPECT_EQ(slotsFor(*model, u"Agent"), (std::array<std::size_t, 3>{1, 1, 1}));
	CSynthesisModel singular = *model;
	ASSERT_TRUE(singular.RestrictGrammarValue(value({u"Singular"})));
	EXPECT_EQ(slotsFor(singular, u"Agent"), (std::array<std::size_t, 3>{0, 0, 0}));
	ASSERT_TRUE(model->RestrictGrammarValue(value({u"Alone"})));
	EXPECT_EQ(slotsFor(*model, u"Quality"), (std::array<std::size_t, 3>{0, 1, 0}));
}

// --- The last steps

class SynthesisModelChoices : public CPerformerModelTest {
protected:
	CModelHolder model = make();

	CAgreementPair child(const CNames& grammemes) const { return {value(grammemes), &epithet()}; }
};

TEST_F(SynthesisModelChoices, ArticleIsLeftOutWhereItMay)
{
	CSynthesisModel singular = *model;
	ASSERT_TRUE(singular.RestrictGrammarValue(value({u"Singular"})));
	// Bare isn't open in the singular, so this model has to take an article; of the two left,
	// Indefinite is the one without the -5 of Definite.
	EXPECT_TRUE(singular.ChooseGrammaticalSlots(root, {}));
	EXPECT_EQ(formsOf(singular), "Bound, Calm, Indefinite, Alone|Praised|Cast");

	EXPECT_TRUE(model->ChooseGrammaticalSlots(root, {}));
	EXPECT_EQ(formsOf(*model), "Bound, Calm, Bare, Alone|Praised|Cast");
	EXPECT_EQ(valuesOf(*model, u"Number"), "Plural");
}

TEST_F(SynthesisModelChoices, RelativesDecideOverSlots)
{
	// A parent in the singular, and a child that no value suits.
	const CGrammarValueConstraintChain parent(root, value({u"Singular"}), epithet());
	CSynthesisModel agreeing = *model;
	EXPECT_TRUE(agreeing.ChooseGrammaticalSlots(parent, {}));
	EXPECT_EQ(formsOf(agreeing), "Bound, Calm, Indefinite, Alone|Praised|Cast");

	const std::array children{child({u"Plural"})};
	// False reports that the relatives can't be satisfied together, not that the model is
	// unusable: a choice has been made, the same Bare as without relatives.
	EXPECT_FALSE(model->ChooseGrammaticalSlots(parent, children));
	EXPECT_EQ(formsOf(*model), "Bound, Calm, Bare, Alone|Praised|Cast");
}

TEST_F(SynthesisModelChoices, LexemeAgreesIfItCan)
{
	const std::array masculine{child({u"Masculine"})};
	// The expected order of strength is the preferred lexeme, then agreement with a child, then
	// the place in Lexemes: a preferred actress wins even over a masculine child. Each call works
	// on a copy, so the choices don't affect one another.
	const auto genderWith = [&](std::span<const CAgreementPair> children, const CLexeme* preferred) {
		CSynthesisModel chosen = *model;
		chosen.PreferredLexeme = preferred;
		EXPECT_TRUE(chosen.ChooseBestLexemeGrammarValue(root, children));
		return valuesOf(chosen, u"Gender");
	};
	EXPECT_EQ(genderWith({}, nullptr), "Feminine"); // the first of equal ones
	EXPECT_EQ(genderWith({}, model->Lexemes[1]), "Masculine");
	EXPECT_EQ(genderWith(masculine, nullptr), "Masculine");
	EXPECT_EQ(genderWith(masculine, model->Lexemes[0]), "Feminine"); // rare, but possible
}

TEST_F(SynthesisModelChoices, FormsAreChosenLevelByLevel)
{
	CSynthesisModel free = *model;
	EXPECT_TRUE(free.ChooseBestForms(root, {}));
	EXPECT_EQ(formsOf(free), "Bound, Calm, Bare, Alone");

	CSynthesisModel agreeing = *model;
	const std::array children{child({u"Singular"})};
	EXPECT_TRUE(agreeing.ChooseBestForms(root, children));
	EXPECT_EQ(formsOf(agreeing), "Bound, Calm, Indefinite, Alone");
	EXPECT_EQ(valuesOf(agreeing, u"Number"), "Singular");

	// One relative wants a singular, the other one a nominative. The model keeps some value of each category.
	const CGrammarValueConstraintChain parent(root, value({}), role());
	// Singular goes with Genitive here and Nominative with Plural, so one of the relatives must
	// lose and the call returns false.
	EXPECT_FALSE(model->ChooseBestForms(parent, children));
	EXPECT_FALSE(model->GrammarValue.HasEmptyCategory());
}

// --- The model of a node

TEST_F(SynthesisModel, NodeAnswersForItsModel)
{
	const std::unique_ptr<CConstituent> node(CConstituent::ConstructWithClass(&classOf(grammar.Performer)));
	CConstituent* const child = CConstituent::ConstructWithClass(&classOf(grammar.Performer));
	const CModelHolder model = make();
	EXPECT_FALSE(node->IsSubtreeTriviallyModelled());
	node->SetModel(model.get());
	EXPECT_EQ(node->GrammarValue, model->GrammarValue);
	EXPECT_EQ(Utf8Str(node->GetDebugName()), "\"performer\"<Performers>(ID=1)");
	EXPECT_EQ(node->GetBestLexeme(), model->Lexemes[0]);
	// The node looks the lexeme up in the model at the time of the call: the grammeme is selected
	// in the model without another SetModel, and the answer changes from actress to actor.
	ASSERT_TRUE(model->GrammarValue.SelectGrammeme(dictionary().FindGrammemeByName(u"Masculine")));
	EXPECT_EQ(node->GetBestLexeme(), model->Lexemes[1]);

	const auto countFreeSlots = [&] {
		CArray<const CSurfaceSlotInstance*> free;
		node->GetFreeModelSurfaceSlots({TSurfaceSlotType::Grammar, TSurfaceSlotType::Lexical}, free);
		return free.size();
	};
	// Two article instances, Epithet and Role. One child in Epithet then takes two of them away,
	// not one.
	EXPECT_EQ(countFreeSlots(), 4);
	node->InsertChild(*child, UndefinedSemanticSlot, &epithet(), CConstituentChild::NoInvariant, nullptr);
	EXPECT_EQ(countFreeSlots(), 2);

	model->Lexemes.clear();
	node->SetModel(model.get());
	EXPECT_TRUE(node->IsSubstitutedProform);
	// The answer covers the subtree: the node is a proform already, but its child has no model
	// until the next line.
	EXPECT_FALSE(node->IsSubtreeTriviallyModelled());
	child->SetModel(model.get());
	EXPECT_TRUE(node->IsSubtreeTriviallyModelled());
}

} // namespace
