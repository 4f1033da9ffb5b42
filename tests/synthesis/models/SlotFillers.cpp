/*
 * Checks which words synthesis may put into a slot that a parent leaves open. Articles are tried
 * on the performer grammar: the parent chooses its grammatical slots, and a filler model is made
 * for each. A second grammar, of friends and their titles, covers fillers that narrow their
 * parent, rules that supply a filler, lexemes bound to the shape of the source text, and the order
 * and cost of lexemes. Its tests make a fresh model from a meaning and then compare grammar values
 * and lemmas.
 */
#include "PerformerModel.h"
#include "support/SynthesisGrammar.h"

#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary_writer/RegularExpressions.h"
#include "dictionary_writer/RequiredFillingRules.h"
#include "semantics/structure/Constituent.h"

#include <set>

namespace {

// --- Articles

class SlotFillers : public CPerformerModelTest {
protected:
	// The words for the grammatical slots that a performer with these grammemes leaves open.
	std::string fillersFor(const CNames& grammemes)
	{
		const CModelHolder model = make();
		EXPECT_TRUE(model->RestrictGrammarValue(value(grammemes)) && model->ChooseGrammaticalSlots(root, {}));
		CArray<const CSurfaceSlotInstance*> open;
		model->CollectSlotInstances({TSurfaceSlotType::Grammar}, open);
		// An open slot that can't be filled adds "none", while a form without such slots leaves
		// the text empty, so the two outcomes can be told apart.
		std::string text;
		for (const CSurfaceSlotInstance* const instance : open) {
			const CModelHolder filler = CSynthesisModel::CreateSlotFillerModel(*instance, *model);
			text += filler != nullptr ? lexemesOf(*filler) : "none";
		}
		return text;
	}
};

TEST_F(SlotFillers, ArticleIsInsertedWhereTheFormNeedsOne)
{
	// In the singular Indefinite costs nothing and Definite -5, so the word is "a" unless the
	// definite form is asked for. In the plural Bare is the free choice, and it opens no slot.
	EXPECT_EQ(fillersFor({u"Singular"}), "a");
	EXPECT_EQ(fillersFor({u"Singular", u"Definite"}), "the");
	EXPECT_EQ(fillersFor({u"Plural", u"Definite"}), "the");
	EXPECT_EQ(fillersFor({u"Plural"}), "");
}

// --- A small language in which a friend has a title of the same gender. Titles of men need a name as well, so only
// those of women can be inserted. A woman's owner, a friend too, need not be told.

class CTitleGrammar : public CTinyGrammar {
public:
	CClass& Title = addMeaning(u"title", Reference);
	CClass& Friend = addMeaning(u"friend", Being);
	CClass& Amount = addMeaning(u"amount", Being);
	CClass& Date = addMeaning(u"date", Being);
	CClass& Admirer = Classes.Add({.Name = u"admirer", .Parent = &Friend, .Type = CClass::TType::Derivate});

	CTitleGrammar()
	{
		IsDraft = true;
		QualityParameters = {{u"BadLexemeForSynthesisPenalty", -30}};
		Grammar.AddCategory(
			{u"Gender", TGrammarCategoryKind::ClassifyingForLexeme, {u"Masculine", u"Feminine"}, u"Masculine", false});
		Grammar.AddCategory({u"Politeness", TGrammarCategoryKind::UniversalSyntactic, {u"Polite"}});
		Grammar.AddCategory({u"Naming", TGrammarCategoryKind::UniversalSyntactic, {u"Named"}});
		addLexeme(u"mister", u"Article", u"Masculine", Title);
		addLexeme(u"missis", u"Article", u"Feminine", Title);
		addLexeme(u"boyfriend", u"Noun", u"Masculine", Friend);
		addLexeme(u"girlfriend", u"Noun", u"Feminine", Friend);
		addLexeme(u"admirer", u"Noun", u"Masculine", Admirer);
		addLexeme(u"admiress", u"Noun", u"Feminine", Admirer).BadVariantsForSynthesis = {&Admirer};
		addPatterns(u"#Number", Amount, {u"[0-9]+"});
		addPatterns(u"#RomanNumber", Amount, {u"[IVX]+", u"[ivx]+"});
		// Without a pattern this lexeme matches nothing by itself. It is left for amounts that fit
		// neither of the others, such as "many".
		addPatterns(u"#AnyAmount", Amount, {});
		addPatterns(u"#DayAndMonth", Date, {u"<day:[0-9]+>.<month:[0-9]+>"});
		// The named parts are those of #DayAndMonth in another order, so 12/31 yields day 31 and
		// month 12, which the other pattern can express. The meaning is Being, so this isn't
		// itself a lexeme for Date.
		addPatterns(u"#MonthAndDay", Being, {u"<month:[0-9]+>/<day:[0-9]+>"});
		describeSlots();
		describeParadigms();
	}

private:
	CClass& addMeaning(std::u16string name, CClass& parent)
	{
		// The two flags are copied from the parent by hand, so a title is marked like Reference
		// and a friend like Being.
		return Classes.Add({.Name = name,
		                    .Parent = &parent,
		                    .Type = CClass::TType::Lexical,
		                    .IsNormal = parent.IsNormal,
		                    .IsGrammatical = parent.IsGrammatical});
	}
	DictionaryWriter::CLexemeDescription& addLexeme(std::u16string lemma, std::u16string_view partOfSpeech,
	                                                std::u16string_view gender, CClass& meaning)
	{
		return Lexemes.Add({lemma, Grammar.Grammemes({partOfSpeech, gender}), {&meaning}});
	}
	void addPatterns(std::u16string lemma, CClass& meaning, const std::vector<std::u16string_view>& patterns)
	{
		auto& lexeme = addLexeme(lemma, u"Noun", u"Masculine", meaning);
		for (const std::u16string_view pattern : patterns)
			lexeme.Patterns.push_back(DictionaryWriter::AddRegularExpression(Image, pattern));
	}

	void describeSlots()
	{
		SurfaceSlots.Add(
			{.Name = u"Address", .AgreementRule = AgreementRules.Add(u"Gender", {{{.Categories = {u"Gender"}}}})});
		SurfaceSlots.Add({.Name = u"FullName"});
		// With a feminine parent the first variant has the highest quality, 5, but is barred from
		// synthesis. The choice is then between 1 and 2; the 2 wins and makes the filler feminine
		// as well. With a masculine parent no variant is left for synthesis.
		const std::vector<DictionaryWriter::CRequiredFillingDescription> fillers = {
			{.FillerClass = &Friend, .Quality = CQuality(5), .ShouldUseInSynthesis = false},
			{.ParentCondition = u"Feminine", .FillerClass = &Friend, .Quality = CQuality(1)},
			{.ParentCondition = u"Feminine",
		     .FillerCondition = u"Feminine",
		     .FillerClass = &Friend,
		     .Quality = CQuality(2)},
		};
		SurfaceSlots.Add({.Name = u"Owner",
		                  .RequiredFillingRule = DictionaryWriter::AddRequiredFillingRule(*this, u"Owner", fillers)});
	}
	void describeParadigms()
	{
		const std::vector<std::u16string> categories = {u"PartOfSpeech", u"Gender"};
		// The only form opens FullName, and an inserted title brings no name to fill it. The
		// paradigm for women has no levels and makes no such demand.
		SyntParadigms.Add({.Name = u"TitlesOfMen",
		                   .Categories = categories,
		                   .Condition = u"Article, Masculine",
		                   .UniversalLevels = {SyntParadigms.AddLevel(u"Naming", {{u"Named", {{u"FullName"}}}})}});
		SyntParadigms.Add({.Name = u"TitlesOfWomen", .Categories = categories, .Condition = u"Article, Feminine"});
		// This must be the last paradigm added, because the fixture makes its models with
		// lastParadigm. Amounts and dates are nouns too, so they share it.
		SyntParadigms.Add({.Name = u"Friends",
		                   .Categories = categories,
		                   .Condition = u"Noun",
		                   .UniversalLevels = {SyntParadigms.AddLevel(
							   u"Politeness", {{u"Polite", {{u"Address", {}, &Title}, {u"Owner"}}}})}});
	}
};

class TitledFriends : public CSynthesisGrammarTest<CTitleGrammar> {
protected:
	std::unique_ptr<CSynthesisModel> make(const CTinyGrammar::CClass& described) const
	{
		return makeModel(*dictionary().GetClass(described.Number), lastParadigm());
	}
	const CLexeme* findLexeme(std::u16string_view lemma) const
	{
		CArray<const CLexeme*> found;
		dictionary().FindLexemesByText(lemma, found);
		return found.at(0);
	}
	const CSurfaceSlotInstance& slotOf(const CSynthesisModel& model, std::u16string_view name) const
	{
		CArray<const CSurfaceSlotInstance*> instances;
		// Called for the instances it collects; its answer is not used.
		model.IsSurfaceSlotMandatory(grammar.SurfaceSlots.Slot(name), instances);
		return *instances.at(0);
	}
	CGrammarValueSet valueWith(const CSynthesisModel& model, std::u16string_view grammeme) const
	{
		CGrammarValueSet value = model.GrammarValue;
		EXPECT_TRUE(value.SelectGrammeme(grammar.Grammar.Grammeme(grammeme)));
		return value;
	}
	static std::string lexemesOf(const CSynthesisModel& model)
	{
		// The set sorts the lemmas and drops duplicates, so expected texts are in sorted order
		// whatever the order in the model.
		std::set<std::string> lemmas;
		for (const CLexeme* const lexeme : model.Lexemes)
			lemmas.insert(Utf8Str(lexeme->GetLemma()));
		std::string text;
		for (const std::string& lemma : lemmas)
			text += (text.empty() ? "" : " ") + lemma;
		return text;
	}
};

TEST_F(TitledFriends, ParadigmThatFailsLeavesTheParentAlone)
{
	// Both genders are open at first. The title for men fails for want of a name and the one for
	// women succeeds, and through the agreement on Address the parent becomes feminine too.
	const auto parent = make(grammar.Friend);
	const auto filler = CSynthesisModel::CreateSlotFillerModel(slotOf(*parent, u"Address"), *parent);
	ASSERT_NE(filler, nullptr);
	EXPECT_EQ(lexemesOf(*filler), "missis");
	EXPECT_FALSE(parent->GrammarValue.AllowsGrammeme(grammar.Grammar.Grammeme(u"Masculine")));

	const auto man = make(grammar.Friend);
	ASSERT_TRUE(man->RestrictGrammarValue(valueWith(*man, u"Masculine")));
	// Only a title for men would agree with this parent, and none can be inserted. The copy shows
	// that the failed attempt leaves the parent's value as it was.
	const CGrammarValueSet before = man->GrammarValue;
	EXPECT_EQ(CSynthesisModel::CreateSlotFillerModel(slotOf(*man, u"Address"), *man), nullptr);
	EXPECT_EQ(man->GrammarValue, before);
}

TEST_F(TitledFriends, FillerIsTheOneThatARuleSuppliesOrAnOrdinaryOne)
{
	// This default value marks a filler that no rule supplied; expectOrdinary checks that no other
	// value of its category remains.
	const TGrammeme ordinary =
		CGrammarCategory::GetDefaultGrammemeOf(&dictionary().Header(), &CMainHeader::FilledSlotCategory);
	const auto parent = make(grammar.Friend);
	const CSurfaceSlotInstance& owner = slotOf(*parent, u"Owner");

	// The best variant that holds in synthesis. It stays the model's own.
	const auto supplied = make(grammar.Friend);
	EXPECT_TRUE(supplied->ApplyRequiredFillingRule(owner, valueWith(*parent, u"Feminine")));
	ASSERT_NE(supplied->RequiredFillingRuleVariant, nullptr);
	EXPECT_EQ(supplied->RequiredFillingRuleVariant->GetQuality(), 2);
	EXPECT_TRUE(supplied->IsProform());
	EXPECT_FALSE(supplied->GrammarValue.AllowsGrammeme(grammar.Grammar.Grammeme(u"Masculine")));
	EXPECT_TRUE(supplied->ApplyRequiredFillingRule(owner, valueWith(*parent, u"Feminine")));

	const auto expectOrdinary = [&](CSynthesisModel& model, std::u16string_view genderOfParent) {
		EXPECT_TRUE(model.ApplyRequiredFillingRule(owner, valueWith(*parent, genderOfParent)));
		EXPECT_EQ(model.RequiredFillingRuleVariant, nullptr);
		EXPECT_EQ(lexemesOf(model), "boyfriend girlfriend");
		EXPECT_FALSE(model.GrammarValue.HasOtherValuesInCategory(ordinary));
	};
	// With a masculine parent no variant holds in synthesis, so the model becomes ordinary. The
	// second call offers a feminine parent, for which the variant of quality 2 would hold, and the
	// earlier decision must stand.
	const auto spelled = make(grammar.Friend);
	expectOrdinary(*spelled, u"Masculine");
	expectOrdinary(*spelled, u"Feminine"); // once ordinary, always ordinary
}

TEST_F(TitledFriends, SpecialLexemesMustMatchTheSourceText)
{
	// Fits is the expected answer of RestrictLexemesBySourceText. Full-width digits count as
	// digits. The foreign letter and the empty text rule nothing out, so all three amounts stay.
	// For 12-31 the call answers false, yet the model keeps its lexeme.
	const struct {
		const CTinyGrammar::CClass& Meaning;
		std::u16string_view Text;
		std::string Lexemes;
		bool Fits = true;
	} cases[] = {
		{grammar.Amount, u"25", "#Number"},
		{grammar.Amount, u"２５", "#Number"},
		{grammar.Amount, u"XIV", "#RomanNumber"},
		{grammar.Amount, u"many", "#AnyAmount"},
		{grammar.Amount, u"25ж", "#AnyAmount #Number #RomanNumber"}, // a foreign letter
		{grammar.Amount, u"", "#AnyAmount #Number #RomanNumber"},
		{grammar.Friend, u"25", "boyfriend girlfriend"},
		{grammar.Date, u"31.12", "#DayAndMonth"},
		{grammar.Date, u"12/31", "#DayAndMonth"}, // it can be rewritten
		{grammar.Date, u"12-31", "#DayAndMonth", false},
	};
	for (const auto& [meaning, text, lexemes, fits] : cases) {
		const auto model = make(meaning);
		const std::unique_ptr<CConstituent> node(CConstituent::ConstructWithClass(model->LexicalClass));
		node->SourceLexeme = findLexeme(u"#MonthAndDay");
		node->TextInfo = MakeObject<CConstituentTextInfo>();
		node->TextInfo->Word.SegmentText = text;
		EXPECT_EQ(model->RestrictLexemesBySourceText(*node), fits) << Utf8Str(text);
		EXPECT_EQ(lexemesOf(*model), lexemes) << Utf8Str(text);
	}
}

TEST_F(TitledFriends, UsualLexemesComeFirstAndInAnEmergencyAnyWillDo)
{
	const auto allowedOf = [](const CSynthesisModel& model) {
		CArray<const CLexeme*> lexemes;
		model.GetAllowedLexemes(lexemes);
		std::string text;
		for (const CLexeme* const lexeme : lexemes)
			text += Utf8Str(lexeme->GetLemma()) + " ";
		return text;
	};
	const auto model = make(grammar.Admirer);
	ASSERT_EQ(model->Lexemes.size(), 1u); // the poor one is left out
	// Placed in front, so that the order of Lexemes can't explain why admirer comes first below.
	model->Lexemes.insert(model->Lexemes.begin(), findLexeme(u"admiress"));
	EXPECT_EQ(allowedOf(*model), "admirer ");
	// The model's own value refuses the feminine word. Defaults open both genders, a cleared value
	// admits no lexeme, and IsEmergency then lets both through in spite of it.
	model->GrammarValue.SetToDefaults();
	EXPECT_EQ(allowedOf(*model), "admirer admiress ");
	model->GrammarValue.Clear();
	EXPECT_EQ(allowedOf(*model), "");
	model->IsEmergency = true;
	EXPECT_EQ(allowedOf(*model), "admirer admiress ");
}

TEST_F(TitledFriends, EstimateOfAClassCountsItsBestForms)
{
	const auto estimate = [&](const CTinyGrammar::CClass& meaning, std::u16string_view gender) {
		// The friend's model only lends a grammar value with the right categories; the class being
		// estimated is meaning.
		const auto model = make(grammar.Friend);
		return EstimateClassQuality(*dictionary().GetClass(meaning.Number), valueWith(*model, gender));
	};
	// The masculine has admirer, which costs nothing. The feminine has only admiress, a bad
	// variant, at the -30 set in QualityParameters. Girlfriend isn't a bad variant, so the last
	// estimate has no penalty.
	EXPECT_EQ(estimate(grammar.Admirer, u"Masculine"), CQuality());
	EXPECT_EQ(estimate(grammar.Admirer, u"Feminine"), CQuality(-30));
	EXPECT_EQ(estimate(grammar.Friend, u"Feminine"), CQuality());
}

} // namespace
