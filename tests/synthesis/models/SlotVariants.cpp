/*
 * Checks how a synthesis model lists the ways in which its forms can fill a slot, and what
 * choosing such a variant does to the model. The fixture collects variants and turns them into one
 * line of text for comparison; other tests hand them back to a model as a restriction. A variant
 * refers to the open levels of the model that it came from, so it is printed against that model in
 * the state in which it was collected.
 */
#include "PerformerModel.h"
#include "support/LogText.h"
#include "support/Qualities.h"

#include "dictionary/file/ObjectLog.h"

namespace {

class SlotVariants : public CPerformerModelTest {
protected:
	using CVariantList = std::vector<const CSlotVariant*>;

	// The holder is const but the model behind it is not, so tests narrow it in place. GoogleTest
	// builds a new fixture for each test, so this doesn't reach the next one.
	const CModelHolder model = make();
	const std::uint16_t quality = grammar.SemanticSlots.Slot(u"Quality");
	const std::uint16_t agent = grammar.SemanticSlots.Slot(u"Agent");

	// "Epithet: Praised Cast, 0"
	std::string textOf(const CSynthesisModel& owner, const CSlotVariantArray& variants) const
	{
		std::string text;
		for (const CSlotVariant& variant : variants) {
			text += (text.empty() ? "" : "; ") + Utf8Str(GetDebugInfoOf(&variant.Instance->GetSlot()).Name()) + ":";
			for (const int form : variant.Forms) {
				// Level counts within OpenLevels and a form is a position within that level, so
				// the owner has to be the model whose variants these are. A variant with NoLevel
				// can't be printed here.
				const CSyntForm& syntForm = *(*(*owner.OpenLevels)[variant.Level])[form];
				text += " " + Utf8Str(CGrammeme::Get(&syntForm, syntForm.GetGrammeme()).GetName());
			}
			text += ", " + std::to_string(variant.Quality.Total.Units());
		}
		return text;
	}
	std::string variantsFor(const CSynthesisModel& owner, std::uint16_t semanticSlot) const
	{
		CSlotVariantArray variants;
		owner.CollectSlotVariantsForSemanticSlot(semanticSlot, variants);
		return textOf(owner, variants);
	}
	std::string emergencyVariantsFor(const CSynthesisModel& owner, std::uint16_t semanticSlot) const
	{
		CSlotVariantArray variants;
		owner.CollectEmergencySlotVariants(semanticSlot, variants);
		return textOf(owner, variants);
	}
};

TEST_F(SlotVariants, FormsExpressASemanticSlotByThemselvesOrByADiathesis)
{
	EXPECT_EQ(variantsFor(*model, quality), "Epithet: Praised Cast, 0");
	EXPECT_EQ(variantsFor(*model, agent), "Role: Cast, 51"); // the preferred slot
	ASSERT_TRUE(model->RestrictGrammarValue(value({u"Singular"})));
	EXPECT_EQ(variantsFor(*model, agent), "");
	EXPECT_EQ(emergencyVariantsFor(*model, agent), "Role: Cast, -5120");
	// Praised rules out Cast as well, and the charge doubles: 2 * -5120 = -10240.
	ASSERT_TRUE(model->RestrictGrammarValue(value({u"Praised"})));
	EXPECT_EQ(emergencyVariantsFor(*model, agent), "Role: Cast, -10240");
}

TEST_F(SlotVariants, EqualOnesAreMerged)
{
	CSlotVariantArray variants;
	const auto add = [&](int form, std::int32_t total, std::int32_t formQuality) {
		CSlotVariant variant;
		variant.Instance = &epithet();
		variant.Quality.Add(&CSlotLinkQuality::Relation, q(total));
		variant.FormQuality = q(formQuality);
		variant.Forms.Add(form);
		variants.AddOrMerge(variant);
	};
	add(1, 5, -3);
	add(2, 3, -1);
	add(4, 7, -2);
	ASSERT_EQ(variants.size(), 1u);
	// The better number wins separately in each field: 7 comes from the third variant, max(5, 3,
	// 7), and -1 from the second, max(-3, -1, -2). The merged one therefore equals none of those
	// added.
	EXPECT_EQ(variants[0].Quality.Relation, q(7));
	EXPECT_EQ(variants[0].FormQuality, q(-1));
	EXPECT_EQ(variants[0].Forms.Count(), 3);
}

TEST_F(SlotVariants, ChosenOnesRestrictTheModel)
{
	CSlotVariantArray articles, epithets, roles;
	model->CollectSlotVariantsForSurfaceSlot(slot(u"PerformerArticle"), articles);
	model->CollectSlotVariantsForSemanticSlot(quality, epithets);
	model->CollectSlotVariantsForSemanticSlot(agent, roles);
	EXPECT_EQ(textOf(*model, articles), "PerformerArticle: Indefinite, 0; PerformerArticle: Definite, 0");
	EXPECT_TRUE(model->CheckSlotVariantsGrammarValue(CVariantList{&articles[0], &epithets[0]}));

	CSynthesisModel praised = *model;
	EXPECT_TRUE(praised.RestrictToSlotVariants(CVariantList{&articles[0], &epithets[0]}));
	EXPECT_EQ(formsOf(praised), "Bound, Calm, Indefinite, Praised|Cast");
	EXPECT_EQ(valuesOf(praised, u"Number"), "Singular");
	EXPECT_FALSE(praised.RestrictToSlotVariant(articles[1]));

	// Without a level, any form that can express the meaning by the slot will do.
	CSlotVariant role = roles[0];
	role.Level = CSlotVariant::NoLevel;
	CSynthesisModel cast = *model;
	EXPECT_TRUE(cast.RestrictToSlotVariant(role));
	EXPECT_EQ(formsOf(cast), "Bound, Calm, Indefinite|Bare|Definite, Cast");
	EXPECT_FALSE(praised.RestrictToSlotVariant(role)); // not in the singular

	// A single variant was found for the model, so nobody asks again.
	ASSERT_TRUE(model->RestrictGrammarValue(value({u"Plural"})));
	EXPECT_TRUE(model->CheckSlotVariantsGrammarValue(CVariantList{&articles[0]}));
	// The value is Plural, which Indefinite doesn't allow. A list of one is accepted without a
	// look at that; with two variants the values are really compared and the conflict shows.
	EXPECT_FALSE(model->CheckSlotVariantsGrammarValue(CVariantList{&articles[0], &epithets[0]}));
}

TEST_F(SlotVariants, EstimateLeavesOutLevelsWhoseFormsCostTheSame)
{
	EXPECT_EQ(EstimateParadigmFormsQuality(paradigm(), value({})), q(0));
	// The -7 that a whole model holds in FixedFormsQuality is missing from both results; what
	// remains is the -5 of Definite.
	EXPECT_EQ(EstimateParadigmFormsQuality(paradigm(), value({u"Definite"})), q(-5));
}

TEST_F(SlotVariants, ModelIsShownInTheLog)
{
	ASSERT_TRUE(model->RestrictGrammarValue(value({u"Definite", u"Feminine"})));
	const CLogElement log = WriteToLog([&](CXmlLog& output) {
		WriteSynthesisModel(output, *model);
		WriteParadigmLevelLink(output, *model, dictionary().FindCategoryByName(u"Article"));
	});
	EXPECT_EQ(log.Children.back().Attribute("NodeLinkID"), log.Find("Article")->Attribute("NodeID"));
	const CLogElement& shown = *log.Find("SynthesisModel");
	EXPECT_EQ(shown.Find("Lexemes")->Summary(), "Size=1; Lexeme=actress");
	EXPECT_EQ(shown.Find("ParadigmLevels")->Summary(),
	          "ParadigmLevel[Bond] { SyntForm=Bound }; ParadigmLevel[Tone] { SyntForm=Calm }; "
	          "ParadigmLevel[Article] { SyntForm=Definite }; "
	          "ParadigmLevel[Company] { SyntForm=Alone; SyntForm=Praised; SyntForm=Cast }");
	// Quality units are logged as thousandths: -5 becomes -0.005, and -7 - 5 = -12 becomes -0.012
	// below.
	EXPECT_EQ(shown.Find("FormsWithNonZeroQualities")->Summary(), "-0.005=Definite");
	EXPECT_EQ(shown.Find("SurfaceSlots")->Summary(),
	          "Size=3; SurfaceSlot=PerformerArticle; SurfaceSlot=Epithet; SurfaceSlot=Role");
	EXPECT_EQ(shown.Value("SyntFormsQuality"), "-0.012");
	EXPECT_EQ(shown.Value("IsProform"), "no");

	// Clearing the lexemes is enough to turn this model into a proform, and the log then drops the
	// Lexemes element instead of writing an empty one.
	model->Lexemes.clear();
	const CLogElement proform = WriteToLog([&](CXmlLog& output) { WriteSynthesisModel(output, *model); });
	EXPECT_EQ(proform.Find("SynthesisModel")->Value("IsProform"), "yes");
	EXPECT_EQ(proform.Find("Lexemes"), nullptr);
}

} // namespace
