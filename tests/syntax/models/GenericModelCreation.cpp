/*
 * Builds a tiny English dictionary around the word "crane" and checks which syntactic models the
 * constituents graph makes from readings of a single word. The fixture describes the dictionary,
 * writes it, opens it through an engine context and creates a graph over a one-word text, in that
 * order, because each step needs the one before. A test then adds arcs with chosen lexemes and
 * forms, has the graph group them into models, and compares their classes and grammatical values
 * as text. Later tests set fields of the graph or of a model by hand and run one narrowing step at
 * a time, so expected results depend on the small vocabulary and rules described here.
 */
#include "../rough/SmallText.h"
#include "context/EngineContext.h"
#include "context/TextMarkup.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"
#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// All that "crane" may be. Only living things can be addressed; feminine nouns have a second paradigm, as names.
class CCraneLanguage {
public:
	// Held by reference, so the dictionary must outlive this object; the fixture declares its
	// language pair first for that reason.
	DictionaryWriter::CDictionary& Description;
	// The maps keep the addresses returned by the description, and tests read each entry's Number
	// through them to find the same entry in the loaded dictionary.
	std::map<std::u16string, DictionaryWriter::CClassDescription*> Classes;
	std::map<std::u16string, const DictionaryWriter::CLexemeDescription*> Lexemes;
	std::map<std::u16string, DictionaryWriter::CLabel> Conditions;

	explicit CCraneLanguage(DictionaryWriter::CDictionary& description) : Description(description)
	{
		Description.IsDraft = true;
		// The order matters: words resolve grammemes by name, so the categories must exist, and
		// the rules look up classes that the words add.
		describeGrammar();
		describeWords();
		describeRules();
	}

private:
	void describeGrammar()
	{
		using enum TGrammarCategoryKind;
		DictionaryWriter::CGrammar& grammar = Description.Grammar;
		grammar.AddCategory({u"PartOfSpeech", ClassifyingForLexeme, {u"Noun", u"Verb"}, u"Noun", false});
		grammar.AddCategory({u"Case", Morphological, {u"Nominative", u"Genitive"}, u"Nominative", false});
		grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}, u"Singular", false});
		grammar.AddCategory({u"Gender", ClassifyingForLexeme, {u"Masculine", u"Feminine"}, u"Masculine", false});
		grammar.AddCategory({u"Animacy", ClassifyingForLexicalClass, {u"Animate", u"Inanimate"}, u"Inanimate", false});
		grammar.AddCategory({u"Role", UniversalSyntactic, {u"Plain", u"Address"}, u"Plain", false});
		DeclareServiceGrammar(Description);

		// The Address form is open to a value that is both animate and nominative, and costs -300.
		// Tests meet both effects: choosing Address forces the nominative, and the Address
		// condition reports a loss of -300.
		const DictionaryWriter::CParadigmLevel role = Description.SyntParadigms.AddLevel(
			u"Role",
			{{.Grammeme = u"Plain"}, {.Grammeme = u"Address", .Condition = u"Animate, Nominative", .Quality = -300}});
		const std::vector<std::u16string> nominal = {u"PartOfSpeech", u"Case", u"Number", u"Gender", u"Animacy"};
		// Nouns carries the Role level while Names does not. A feminine noun meets both
		// conditions, so "she-crane" yields two models where "crane" yields one.
		Description.SyntParadigms.Add({u"Nouns", nominal, u"Noun", {role}});
		Description.SyntParadigms.Add({u"Verbs", {u"PartOfSpeech", u"Number"}, u"Verb"});
		Description.SyntParadigms.Add({u"Names", nominal, u"Noun, Feminine"});
		for (const char16_t* const condition : {u"Address", u"Plural", u"Verb"})
			Conditions[condition] = Description.Conditions.Add(condition);
	}

	void describeWords()
	{
		const auto grammemes = [&](std::initializer_list<std::u16string_view> names) {
			return Description.Grammar.Grammemes(names);
		};
		// A parent is looked up with at(), which throws if it has not been added yet, so ancestors
		// must come first: Entity, then Animal, then the meanings below them.
		const auto addClass = [&](DictionaryWriter::CClassDescription added, const char16_t* parent) {
			if (parent != nullptr)
				added.Parent = Classes.at(parent);
			return Classes[added.Name] = &Description.Classes.Add(added);
		};
		const auto meaning = [&](DictionaryWriter::CClassDescription added, const char16_t* parent = u"Entity") {
			added.Type = DictionaryWriter::CClassDescription::TType::Lexical;
			return addClass(added, parent);
		};
		const auto word = [&](const char16_t* name, DictionaryWriter::CLexemeDescription added) {
			Lexemes[name] = &Description.Lexemes.Add(std::move(added));
		};
		addClass({.Name = u"Entity"}, nullptr);
		addClass({.Name = u"Animal"}, u"Entity");
		// One lexeme with two classes that differ in animacy and ancestry. This lets tests split a
		// single model by class: bird is animate and under Animal, machine is neither.
		word(u"crane", {u"crane",
		                grammemes({u"Noun"}),
		                {meaning({.Name = u"bird", .Grammemes = grammemes({u"Animate"})}, u"Animal"),
		                 meaning({.Name = u"machine"})}});
		word(u"she-crane", {u"crane",
		                    grammemes({u"Noun", u"Feminine"}),
		                    {meaning({.Name = u"hen", .Grammemes = grammemes({u"Animate"})}, u"Animal")}});
		word(u"to crane", {u"crane", grammemes({u"Verb"}), {meaning({.Name = u"stretch"})}});
		// The second meaning is grammatical, which keeps it out of the model of the first although
		// both use the Verbs paradigm.
		word(u"to have", {u"have",
		                  grammemes({u"Verb"}),
		                  {meaning({.Name = u"own"}), meaning({.Name = u"perfect", .IsGrammatical = true})}});
		word(u"bucket", {u"bucket", grammemes({u"Noun"}), {meaning({.Name = u"pail"})}});
		word(u"to kick", {u"kick", grammemes({u"Verb"}), {meaning({.Name = u"strike"}), meaning({.Name = u"die"})}});
		word(u"#Number", {u"#Number", grammemes({u"Noun"}), {meaning({.Name = u"amount"})}});
		// This has to follow the words, because the lookup with [] would otherwise insert a null
		// lexeme for #Number.
		Description.Statistics.SpecialLexemeLengths.Penalties = {CQuality(), CQuality(-100), CQuality(-200)};
		Description.Statistics.SpecialLexemeLengths.Lexemes = {{Lexemes[u"#Number"], {{1, CQuality()}}}};
	}

	void describeRules()
	{
		Description.SurfaceSlots.Add({.Name = u"Object"});
		// Attached to the class "die", which therefore needs a "pail" in the sentence. Both the
		// root and the pail must be singular, while the hen may be absent. A misspelt name here
		// would make the [] lookup return a null class.
		Description.Collocations.Add(*Classes[u"die"],
		                             {.Name = u"kick the bucket",
		                              .Root = {.Condition = u"Singular",
		                                       .Children = {{.Classes = {Classes[u"pail"]}, .Condition = u"Singular"},
		                                                    {.Classes = {Classes[u"hen"]}, .IsObligatory = false}}},
		                              .Kind = CCollocation::TKind::Idiom});
		Description.EllipsisTemplates.Add({u"Remnant", {{.SurfaceSlots = {u"Object"}}}});
		// The order of these three calls fixes the rule bits used in the conjunction tests: And is
		// bit 0, Both is bit 1, Mixed is bit 2. Adding a rule before them would shift those masks.
		Description.ConjunctionRules.Add({.Name = u"And", .HeadCondition = u"Noun", .ConjunctCondition = u"Plural"});
		Description.ConjunctionRules.Add({.Name = u"Both", .IsDouble = true, .FirstConjunctCondition = u"Verb"});
		Description.ConjunctionRules.Add({.Name = u"Mixed", .IsHomogeneous = false, .SurfaceSlots = {u"Object"}});
	}
};

// Members are initialized in the order of declaration, and later ones depend on earlier ones: the
// description refers to the language pair, and the scope refers to the context. Moving them can
// break construction or teardown.
class ModelsOfWords : public testing::Test {
protected:
	using CNames = std::vector<std::u16string>;

	CLanguagePair languages;
	CCraneLanguage language{languages.English};
	CEngineContext context;
	const CEngineContextScope scope{context};
	const std::unique_ptr<CGenericLexicalStructure> words = CSmallText(SmallLanguage(), u"cranes").Build();
	// Models are created while this heap is current. As a member, it lets the returned pointers be
	// used after the helper that made them has ended.
	CSembraHeap heap{nullptr};
	// Optional because the graph takes the dictionary, which can be fetched from the context only
	// after the constructor body has written the languages and set them.
	std::optional<CGenericConstituentsGraph> graph;
	// A deque keeps references to its elements valid when more are appended, so the arc returned
	// by AddArc can still be edited after another call. Clearing the deque ends that.
	std::deque<CGenericLexicalArc> arcs;

	ModelsOfWords()
	{
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
		graph.emplace(Dictionary(), nullptr, *words, words->GetBegin(), words->GetEnd());
	}

	const CSemanticDictionary& Dictionary() const { return context.GetDictionary(English); }
	std::int32_t ClassNumber(const std::u16string& name) const { return language.Classes.at(name)->Number; }
	// Turns the label saved while describing the grammar into an expression of the loaded
	// dictionary, by way of its id in the written image. It works only for the three texts
	// registered there; at() throws for others.
	const CGrammarValueExpression* Condition(const std::u16string& text) const
	{
		return ResolveObjectId<CGrammarValueExpression>(&Dictionary().Header(),
		                                                languages.English.Image.GetId(language.Conditions.at(text)));
	}
	// Works on its own copy, so the value passed in stays as it was. A grammeme that cannot be
	// selected is reported as a test failure under its name, and the remaining ones are still
	// applied.
	CGrammarValueSet With(CGrammarValueSet value, const CNames& grammemes) const
	{
		for (const std::u16string& name : grammemes)
			EXPECT_TRUE(value.SelectGrammeme(Dictionary().FindGrammemeByName(name))) << Utf8Str(name);
		return value;
	}
	// Categories that are not named stay open: Form({}) still allows both numbers, as the "to
	// kick" test shows. That differs from an arc with no form at all, whose model gets the
	// singular by default.
	CGrammarValueSet Form(const CNames& grammemes) const
	{
		const CGrammarCategoryTable& table = CGrammarCategoryTable::GetLexical(&Dictionary().Header());
		return With(CGrammarValueSet::Create(table, CGrammarValueSet::TValues::Defaults), grammemes);
	}
	std::string Text(const CGrammarValueSet& value, std::u16string_view category) const
	{
		CUnicodeString text;
		for (TGrammeme grammeme = value.GetFirstGrammemeInCategory(Dictionary().FindCategoryByName(category));
		     grammeme != UndefinedGrammeme; grammeme = value.GetNextGrammemeInCategory(grammeme))
			(text += text.empty() ? u"" : u" ") += CGrammeme::Get(&Dictionary().Header(), grammeme).GetName();
		return Utf8Str(text);
	}
	// Bits are positions within the model, not dictionary numbers, so each goes through GetClass
	// before its name is found. Each name is preceded by a space, so an empty set gives an empty
	// string.
	std::string ClassNames(const CGenericModel& model, const CDynamicBitSet& classes) const
	{
		std::string text;
		for (const int index : classes)
			text += " " + Utf8Str(languages.English.Classes.All()[model.GetClass(index).GetNumber()].Name);
		return text;
	}

	// Another reading of the one word.
	CGenericLexicalArc& AddArc(const CNames& lexemes, const std::vector<CNames>& forms = {})
	{
		CGenericLexicalArc& arc = arcs.emplace_back(*words->GetOutgoing(words->GetBegin())[0]);
		for (const std::u16string& name : lexemes)
			arc.Lexemes.push_back(Dictionary().GetLexeme(language.Lexemes.at(name)->Number));
		for (const CNames& form : forms)
			arc.GrammarValueSets.push_back(Form(form));
		return arc;
	}
	// Hands over all current arcs as one group, so call arcs.clear() first when a new case must
	// not mix with the old one. Lexemes passed here are used instead of those of the arcs.
	CGenericConstituentsGraph::CModels Models(std::span<const CLexeme* const> lexemes = {})
	{
		std::vector<const CGenericLexicalArc*> group;
		for (const CGenericLexicalArc& arc : arcs)
			group.push_back(&arc);
		CGenericConstituentsGraph::CModels models;
		const CMemoryManagerSwitcher sentenceHeap(&heap);
		graph->CreateModelsForArcs(group, lexemes, models);
		return models;
	}
	std::string Describe(const CGenericConstituentsGraph::CModels& models) const
	{
		std::string text;
		for (const CGenericModel* const model : models) {
			const std::string name = Utf8Str(model->GetDebugName());
			// Keeps the debug name from the paradigm in angle brackets onwards. A name without '<'
			// would make substr throw, since find then returns npos.
			text += name.substr(name.find('<')) + ClassNames(*model, model->ActiveClasses);
		}
		return text;
	}
	// The first model, with every form of its paradigm.
	CGenericModel& ModelWithLevels()
	{
		CGenericModel& model = *Models().at(0);
		const CMemoryManagerSwitcher sentenceHeap(&heap);
		for (const CSyntParadigmLevel* const level : model.Paradigm->GetUniversalLevels()) {
			CGenericModel::CParadigmLevel& added = model.ParadigmLevels.emplace_back();
			for (const CSyntForm* const form : *level)
				added.Forms.push_back({form, model.ActiveClasses, {}, form->GetSlotTypeMask()});
		}
		return model;
	}
	// Bit i stands for element i, so Bits(0b10) selects the second class of a model or the second
	// conjunction rule.
	static CDynamicBitSet Bits(std::uint32_t word) { return CDynamicBitSet({&word, 1}); }
};

TEST_F(ModelsOfWords, AreOneForEachParadigmThatFits)
{
	// Models and classes come out in the order of the description, not of the lexeme list: "to
	// crane", "she-crane", "crane" still gives Nouns, Verbs, Names, with bird and machine before
	// hen. An arc without lexemes gives no model.
	const std::pair<CNames, std::string> cases[] = {
		{{u"crane"}, "<Nouns> bird machine"},
		{{u"she-crane"}, "<Nouns> hen<Names> hen"},
		{{u"to crane", u"she-crane", u"crane"}, "<Nouns> bird machine hen<Verbs> stretch<Names> hen"},
		{{u"to have"}, "<Verbs> own<Verbs> perfect"},
		{{}, ""},
	};
	for (const auto& [lexemes, expected] : cases) {
		arcs.clear();
		AddArc(lexemes, {{u"Plural"}});
		EXPECT_EQ(Describe(Models()), expected);
	}
	// The arc still says "crane", but the model has the class of "bucket", so explicit lexemes
	// replace those of the arc.
	const CLexeme* const given[] = {Dictionary().GetLexeme(language.Lexemes[u"bucket"]->Number)};
	arcs.clear();
	AddArc({u"crane"});
	EXPECT_EQ(Describe(Models(given)), "<Nouns> pail");
	arcs.clear();
	// An empty group is an error, unlike an arc without lexemes, which gives an empty list.
	EXPECT_THROW(Models(), CInternalException);
}

TEST_F(ModelsOfWords, HaveTheValuesOfTheirWordsAndClasses)
{
	// Each category has its own source here: number and case come from the form, gender from the
	// lexeme, and animacy is the union over the classes, bird being animate and machine inanimate.
	AddArc({u"crane"}, {{u"Plural", u"Genitive"}});
	const CGrammarValueSet& value = Models()[0]->GrammarValue;
	EXPECT_EQ(Text(value, u"Number"), "Plural");
	EXPECT_EQ(Text(value, u"Gender"), "Masculine");
	EXPECT_EQ(Text(value, u"Animacy"), "Animate Inanimate");
	EXPECT_EQ(Text(value, u"#Stage"), "#Analysis");
	EXPECT_EQ(Text(value, u"#Presence"), "#Overt");

	arcs.clear();
	AddArc({u"to have"});
	const auto models = Models();
	EXPECT_EQ(Text(models[0]->GrammarValue, u"Number"), "Singular") << "a word without grammar has the default form";
	EXPECT_EQ(Text(models[0]->GrammarValue, u"#Coordination"), "#Uncoordinated #Coordinated");
	EXPECT_EQ(Text(models[1]->GrammarValue, u"#Coordination"), "#Uncoordinated");
}

TEST_F(ModelsOfWords, HoldAtMost32Arcs)
{
	// Active arcs are a 32-bit mask, so a larger group is split: 40 arcs give one model with 32
	// and one with 8.
	for (int i = 0; i < 40; ++i)
		AddArc({u"crane"});
	const auto models = Models();
	ASSERT_EQ(models.size(), 2u);
	EXPECT_EQ(models[0]->ActiveArcs, ~0u);
	EXPECT_EQ(models[1]->Arcs.size(), 8);
}

TEST_F(ModelsOfWords, KeepToTheMarkup)
{
	const CGenericLexicalArc& arc = AddArc({u"crane", u"to crane"}, {{u"Singular"}});
	// Marks exactly the span of the arc and clears earlier markup first, so that restrictions from
	// one call do not pile up on the next.
	const auto marked = [&](auto mark) {
		auto item = std::make_unique<CTextMarkupItem>(arc.Begin, arc.End);
		mark(*item);
		context.TextMarkup().Clear();
		context.TextMarkup().AddItem(std::move(item));
		return Models();
	};
	const auto withGrammeme = [&](std::u16string_view name) {
		return marked([&](CTextMarkupItem& item) {
			const TGrammeme grammeme = Dictionary().FindGrammemeByName(name);
			item.GrammarValue.emplace_back().Category = languages.English.Grammar.CategoryOf(grammeme);
			item.GrammarValue[0].Grammemes.push_back(grammeme);
		});
	};
	// A class in the markup covers its descendants: Animal leaves bird when required, and leaves
	// machine and stretch when prohibited.
	EXPECT_EQ(Describe(marked([&](CTextMarkupItem& item) { item.LexicalClass = ClassNumber(u"Animal"); })),
	          "<Nouns> bird");
	EXPECT_EQ(Describe(marked([&](CTextMarkupItem& item) { item.ProhibitedLexicalClass = {ClassNumber(u"Animal")}; })),
	          "<Nouns> machine<Verbs> stretch");
	// The one form is singular, so a required plural leaves no model at all. The genitive is
	// accepted because the form leaves case open.
	EXPECT_EQ(Describe(withGrammeme(u"Plural")), "");
	const auto models = withGrammeme(u"Genitive");
	ASSERT_EQ(Describe(models), "<Nouns> bird machine") << "verbs have no case";
	EXPECT_EQ(Text(models[0]->GrammarValue, u"Case"), "Genitive");
}

TEST_F(ModelsOfWords, TakeUpOnlyWhatTheSentenceHasWordsAndSlotsFor)
{
	AddArc({u"to kick"}, {{}});
	EXPECT_EQ(Describe(Models()), "<Verbs> strike");
	// An entry for "pail" tells the graph that the sentence can supply the obligatory word of the
	// idiom, so "die" joins the model. The optional hen has no entry and is not missed.
	graph->GrammarValueByClass[ClassNumber(u"pail")] = graph->UniversalGrammarValue;
	const auto models = Models();
	ASSERT_EQ(Describe(models), "<Verbs> strike die");
	EXPECT_EQ(Text(models[0]->GetGrammarValueForClasses(Bits(0b01)), u"Number"), "Singular Plural");
	EXPECT_EQ(Text(models[0]->GetGrammarValueForClasses(Bits(0b10)), u"Number"), "Singular") << "as the idiom wants";

	const CCollocationItem& root = models[0]->GetClass(1).GetIdioms()[0]->GetRootItem();
	// The item check reads a different table, GrammarValueByClassChain. It fails while "pail" has
	// no entry there, fails again for a plural pail, and passes for a singular one.
	EXPECT_FALSE(graph->CheckCollocationItemValues(root));
	for (const std::u16string number : {u"Plural", u"Singular"}) {
		graph->GrammarValueByClassChain[ClassNumber(u"pail")] = With(graph->UniversalGrammarValue, {number});
		EXPECT_EQ(graph->CheckCollocationItemValues(root), number == u"Singular");
	}

	const CEllipsisTemplate& remnant = *Dictionary().EllipsisTemplates()[0];
	EXPECT_TRUE(graph->CheckEllipsisItemListSlots(remnant));
	graph->ActiveSlots.Remove(languages.English.SurfaceSlots.Slot(u"Object"));
	EXPECT_FALSE(graph->CheckEllipsisItemListSlots(remnant));
}

TEST_F(ModelsOfWords, KnowWhichValuesGoTogether)
{
	// The two forms tie case to number: genitive with singular, nominative with plural. Selecting
	// one value therefore settles the other, and Address, which needs the nominative, leads to the
	// plural and contradicts the singular. The classes are 0 bird, 1 machine, 2 hen.
	AddArc({u"crane", u"she-crane"}, {{u"Genitive", u"Singular"}, {u"Nominative", u"Plural"}});
	const CGenericModel& model = ModelWithLevels();
	const auto filtered = [&](const CNames& grammemes) {
		CGrammarValueSet value = With(model.GrammarValue, grammemes);
		model.FilterGrammarValueByParadigm(value);
		return value;
	};
	for (int round = 0; round < 2; ++round) { // the second one is answered from the caches
		EXPECT_EQ(Text(filtered({u"Plural"}), u"Case"), "Nominative");
		EXPECT_EQ(Text(filtered({u"Address"}), u"Animacy"), "Animate");
		EXPECT_EQ(Text(filtered({u"Address"}), u"Number"), "Plural");
		EXPECT_TRUE(filtered({u"Address", u"Singular"}).IsNullOrClear());
		EXPECT_EQ(Text(model.GetGrammarValueForCondition(Condition(u"Plural")), u"Case"), "Nominative");

		EXPECT_EQ(model.GetConditionQualityLoss(nullptr), CQuality());
		EXPECT_EQ(model.GetConditionQualityLoss(Condition(u"Plural")), CQuality());
		EXPECT_EQ(model.GetConditionQualityLoss(Condition(u"Address")), CQuality(-300));
		EXPECT_EQ(model.GetConditionQualityLoss(Condition(u"Verb")), FailureQuality);

		// Bit 3 matches no class. It does no harm beside real ones, but alone it gives an empty
		// value.
		EXPECT_EQ(model.GetGrammarValueForClasses(Bits(0b1111)), model.GrammarValue);
		EXPECT_EQ(Text(model.GetGrammarValueForClasses(Bits(0b010)), u"Role"), "Plain");
		EXPECT_EQ(Text(model.GetGrammarValueForClasses(Bits(0b100)), u"Gender"), "Feminine");
		EXPECT_TRUE(model.GetGrammarValueForClasses(Bits(0b1000)).IsNullOrClear());
	}
	EXPECT_TRUE(model.IsGrammarValueRealizable(With(model.GrammarValue, {u"Address"})));
	EXPECT_FALSE(model.IsGrammarValueRealizable(With(model.GrammarValue, {u"Address", u"Genitive"})));
	// The paradigm alone is consulted here: Address still brings animacy, but the number is open
	// again, although the filtered value passed in was already plural.
	const CGrammarValueSet ofLiving = model.RestrictParadigmGrammarValue(filtered({u"Address"}));
	EXPECT_EQ(Text(ofLiving, u"Animacy"), "Animate");
	EXPECT_EQ(Text(ofLiving, u"Number"), "Singular Plural");
	EXPECT_EQ(ClassNames(model, model.SelectClassesWithAncestor(ClassNumber(u"Animal"))), " bird hen");
	EXPECT_EQ(ClassNames(model, model.SelectClassesWithAncestor(ClassNumber(u"pail"))), "");
}

TEST_F(ModelsOfWords, LoseArcsLexemesAndClassesWithTheirValues)
{
	AddArc({u"crane"}, {{u"Genitive", u"Singular"}});
	AddArc({u"she-crane"}, {{u"Nominative", u"Plural"}});
	// Builds a fresh model for every call, so each step is seen alone and one narrowing cannot
	// affect the next.
	const auto narrowed = [&](const CNames& grammemes, auto step) -> const CGenericModel& {
		CGenericModel& model = *Models()[0];
		model.GrammarValue = With(model.GrammarValue, grammemes);
		(model.*step)();
		return model;
	};

	const CGenericModel& plural = narrowed({u"Plural"}, &CGenericModel::RestrictArcGrammarValues);
	EXPECT_EQ(plural.ActiveArcs, 0b10u);
	EXPECT_EQ(plural.Lexemes, arcs[1].Lexemes);
	EXPECT_EQ(ClassNames(plural, plural.ActiveClasses), " hen");
	EXPECT_EQ(Text(plural.GrammarValue, u"Case"), "Nominative");
	// Plural and genitive are each allowed by some arc, but by no single one, so nothing remains.
	// The same holds for plural and masculine, since the masculine arc is singular.
	EXPECT_TRUE(narrowed({u"Plural", u"Genitive"}, &CGenericModel::RestrictArcGrammarValues).IsImpossible());
	EXPECT_TRUE(narrowed({u"Plural", u"Masculine"}, &CGenericModel::RestrictArcGrammarValues).IsImpossible());

	const CGenericModel& masculine = narrowed({u"Masculine"}, &CGenericModel::RestrictLexemes);
	EXPECT_EQ(masculine.ActiveArcs, 0b01u);
	EXPECT_EQ(ClassNames(masculine, masculine.ActiveClasses), " bird machine");
	const CGenericModel& inanimate = narrowed({u"Inanimate"}, &CGenericModel::RestrictByClassGrammemes);
	EXPECT_EQ(ClassNames(inanimate, inanimate.ActiveClasses), " machine");
}

TEST_F(ModelsOfWords, KeepTheirValuesWithoutAnyArc)
{
	AddArc({u"crane"}, {{u"Genitive", u"Singular"}, {u"Nominative", u"Plural"}});
	const CGenericModel& written = *Models()[0];
	const CMemoryManagerSwitcher sentenceHeap(&heap);
	// A variant with no arc behind it, given just the lexemes and forms of a real model.
	CModelVariant variant{nullptr, {}, written.Lexemes};
	variant.GrammarValues.append_range(written.GrammarValues);
	// The result is the overlap of this list with the classes of the lexemes: "pail" is dropped
	// because "crane" lacks it, and "machine" because it is not listed.
	const std::int32_t classes[] = {ClassNumber(u"bird"), ClassNumber(u"pail")};
	CGenericConstituentsGraph::CModels models;
	graph->CreateModelForBatch({&variant, 1}, classes, *written.Paradigm, models);
	models.at(0)->RestrictArcGrammarValues();
	EXPECT_EQ(Describe(models), "<Nouns> bird");
	// Restricting by arcs must not discard the forms when there are no arcs. The word form text is
	// empty, as no arc supplies a lemma.
	EXPECT_EQ(models[0]->GrammarValues.size(), 2u);
	EXPECT_TRUE(models[0]->GetWordFormText(written.GrammarValue).empty());
}

TEST_F(ModelsOfWords, LeaveAFormToTheClassesThatCanTakeIt)
{
	AddArc({u"crane"}, {{}});
	// Both ways of computing class values must agree on these cases. Without a chosen role, only
	// the Address form loses machine; once Address is selected, the whole model does, and its case
	// becomes nominative.
	for (const auto classValues : {CGenericModel::TClassValues::ByGrammemes, CGenericModel::TClassValues::Exact}) {
		CGenericModel& model = ModelWithLevels();
		model.RefineByClassGrammarValues(classValues);
		EXPECT_EQ(ClassNames(model, model.ParadigmLevels[0].Forms[0].Classes), " bird machine");
		EXPECT_EQ(ClassNames(model, model.ParadigmLevels[0].Forms[1].Classes), " bird");

		CGenericModel& addressed = ModelWithLevels();
		addressed.GrammarValue = With(addressed.GrammarValue, {u"Address"});
		addressed.RefineByClassGrammarValues(classValues);
		EXPECT_EQ(ClassNames(addressed, addressed.ActiveClasses), " bird");
		EXPECT_EQ(Text(addressed.GrammarValue, u"Case"), "Nominative");

		CGenericModel& impossible = ModelWithLevels();
		impossible.GrammarValue = With(impossible.GrammarValue, {u"Address", u"Genitive"});
		impossible.RefineByClassGrammarValues(classValues);
		EXPECT_TRUE(impossible.IsImpossible());
	}
}

TEST_F(ModelsOfWords, KeepTheConjunctionRulesThatTheyAndTheSentenceAllow)
{
	// These masks follow the order in which the rules were added to the dictionary.
	enum { And = 1, Both = 2, Mixed = 4 };
	// In the third row a verb cannot head And, which wants a noun, but can be its plural conjunct,
	// and it fits Both as first conjunct. In the fourth the sentence has only nouns, so Both is
	// out, and the singular word cannot be a conjunct. In the fifth the sentence offers no plural
	// conjunct, so the word cannot be a head.
	const struct {
		std::u16string Lexeme;
		CNames Form, Sentence;
		std::uint32_t Candidates;
		bool MayBeObject;
		std::uint32_t AsHead, AsConjunct, AsDoubleHead;
	} cases[] = {
		{u"crane", {}, {}, 7, true, And | Both | Mixed, And | Both | Mixed, 0},
		{u"crane", {}, {}, 7, false, And | Both, And | Both, 0},
		{u"to crane", {}, {}, 7, false, Both, And | Both, Both},
		{u"crane", {u"Singular"}, {u"Noun"}, 7, false, And, 0, 0},
		{u"crane", {}, {u"Singular"}, And, true, 0, And, 0},
		{u"crane", {}, {}, Mixed, false, 0, 0, 0},
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(&c - cases);
		arcs.clear();
		AddArc({c.Lexeme}, {c.Form});
		CGenericModel& model = *Models()[0];
		graph->SentenceGrammarValue = With(graph->UniversalGrammarValue, c.Sentence);
		graph->CandidateConjunctionRules = Bits(c.Candidates);
		model.CandidateSlots = Bits(c.MayBeObject ? ~0u : 0);
		model.FilterConjunctionRules(CGenericModel::TConjunctionFilter::RulesOnly);
		// Restores all three rules, because the next row builds its model before setting its own
		// candidates.
		graph->CandidateConjunctionRules = Bits(7);

		EXPECT_EQ(model.ConjunctionRulesA, Bits(c.AsHead));
		EXPECT_EQ(model.ConjunctionRulesB, Bits(c.AsConjunct));
		EXPECT_EQ(model.ConjunctionRulesC, Bits(c.AsDoubleHead));
		const auto allows = [&](std::u16string_view grammeme) {
			return model.GrammarValue.AllowsGrammeme(Dictionary().FindGrammemeByName(grammeme));
		};
		EXPECT_EQ(allows(u"#HasNextConjunct"), c.AsHead != 0);
		EXPECT_EQ(allows(u"#HasPreviousConjunct"), c.AsConjunct != 0);
		EXPECT_EQ(allows(u"#Coordinated"), (c.AsHead | c.AsConjunct) != 0);
		EXPECT_EQ(allows(u"#OpensDoubleConjunction"), c.AsDoubleHead != 0);
		// Follows the candidates: rows that include And keep #Shared, and the row with Mixed alone
		// loses it.
		EXPECT_EQ(allows(u"#Shared"), c.Candidates != Mixed);
	}
}

TEST_F(ModelsOfWords, AreNarrowedToStandingAloneOrTakingARole)
{
	AddArc({u"crane"}, {{u"Genitive", u"Singular"}, {u"Nominative", u"Plural"}});
	// With no plural in the sentence there is no conjunct for this word to head, so under rule And
	// it can be coordinated only as a conjunct itself.
	graph->SentenceGrammarValue = With(graph->UniversalGrammarValue, {u"Singular"});
	graph->CandidateConjunctionRules = Bits(1);
	using enum CGenericModel::TConjunctionFilter;
	for (const auto filter : {RulesOnly, RulesAndValue}) {
		CGenericModel& model = ModelWithLevels();
		model.GrammarValue = With(model.GrammarValue, {u"Address"});
		model.FilterConjunctionRules(filter);
		// RulesOnly leaves the number alone. RulesAndValue also applies paradigm and forms:
		// Address needs the nominative, and the nominative form is plural.
		EXPECT_EQ(Text(model.GrammarValue, u"Number"), filter == RulesOnly ? "Singular Plural" : "Plural");
	}

	// A conjunct must be plural, which the word is in the nominative alone.
	for (const std::u16string wordCase : {u"Nominative", u"Genitive"}) {
		CGenericModel& model = ModelWithLevels();
		model.GrammarValue = With(model.GrammarValue, {wordCase});
		model.FilterConjunctionRules(RulesAndValue);
		EXPECT_EQ(Text(model.GrammarValue, u"#Coordination"),
		          wordCase == u"Nominative" ? "#Uncoordinated #Coordinated" : "#Uncoordinated");
	}
}

TEST_F(ModelsOfWords, HaveALemmaForEachForm)
{
	CGenericLexicalArc& arc = AddArc({u"crane"}, {{u"Genitive", u"Plural"}, {u"Nominative"}, {u"Genitive", u"Plural"}});
	arc.MorphoLemma = u"crane";
	EXPECT_EQ(Models()[0]->GetWordFormText(Form({})), u"crane");

	arc.MorphoLemma.clear();
	arc.MorphologyLemmas = {u"crane", u"unused", u"cranes'"};
	// One index per form, in the same order: the genitive plural points to "cranes'", the
	// nominative to "crane". For a value that several forms fit, GetWordFormText gives the lemma
	// of the first.
	arc.MorphoLemmaIndices = {2, 0, 2};
	const CGenericModel& model = *Models()[0];
	EXPECT_EQ(model.GetWordFormText(model.GrammarValue), u"cranes'");
	EXPECT_EQ(model.GetWordFormText(With(model.GrammarValue, {u"Nominative"})), u"crane");
	EXPECT_EQ(model.GetWordFormText(With(model.GrammarValue, {u"Genitive", u"Singular"})), u"");
	// Old contents are replaced and the repeated lemma appears once. "crane" comes first although
	// the first form points to "cranes'".
	CArray<CUnicodeString> texts = {u"old"};
	model.GetWordFormTexts(model.GrammarValue, texts);
	EXPECT_EQ(texts, (CArray<CUnicodeString>{u"crane", u"cranes'"}));
}

TEST_F(ModelsOfWords, ExplainCapitalsByTheirPlace)
{
	using namespace SembraEngine;
	using namespace Morphology;
	using enum TSentencePosition;
	// The result depends on word and text together: a lower-case word explains no capitals, and a
	// proper one explains just the first, even in a text all in capitals.
	const std::tuple<CWordCaseTypes, CTextCapitalizations, TSentencePosition> cases[] = {
		{{WCT_Lower}, {TC_FirstCap, TC_AllCaps}, Plain}, {{WCT_Proper}, {TC_Normal}, Plain},
		{{WCT_Proper}, {TC_FirstCap}, FirstCapital},     {{WCT_Proper}, {TC_AllCaps}, FirstCapital},
		{{WCT_Upper}, {TC_AllFirstCap}, FirstCapital},   {{WCT_Upper}, {TC_AllCaps}, AllCapitals},
	};
	CGenericLexicalArc& arc = AddArc({u"crane"});
	for (const auto& [caseTypes, place, expected] : cases) {
		arc.CaseTypes = caseTypes;
		EXPECT_EQ(ClassifyCapitalizationMatch(*Models()[0], place), expected);
	}
}

TEST_F(ModelsOfWords, RateTheirClassesAndLexemes)
{
	using enum TSentencePosition;
	AddArc({u"crane"});
	CGenericModel& model = *Models()[0];
	const CLexicalVariantQuality& bird = model.GetLexicalVariantQuality(0, Plain);
	EXPECT_GT(bird.Total, FailureQuality);
	// Addresses are compared to show that both positions share one stored rating, while NoText has
	// its own.
	EXPECT_EQ(&model.GetLexicalVariantQuality(0, FirstCapital), &bird) << "the word has no capital";
	EXPECT_NE(&model.GetLexicalVariantQuality(0, NoText), &bird);
	// The model has two classes, so index 2 is an error, whereas a class that exists but was
	// removed is rated as a failure.
	EXPECT_THROW(model.GetLexicalVariantQuality(2, Plain), CInternalException);
	model.ActiveClasses.Remove(1);
	EXPECT_EQ(model.GetLexicalVariantQuality(1, Plain).Total, FailureQuality);
	// The loss is the best rating before minus the best after. Machine already counts as a
	// failure, so dropping it costs nothing, while dropping bird costs the full distance to
	// failure.
	EXPECT_EQ(CalculateFilteringQualityLoss(model, Bits(0b11), Bits(0b01), Plain), CQuality());
	EXPECT_EQ(CalculateFilteringQualityLoss(model, Bits(0b11), Bits(0b10), Plain), bird.Total - FailureQuality);

	arcs.clear();
	AddArc({u"#Number"});
	CGenericModel& number = *Models()[0];
	// Copied by value so that it can be compared with the rating calculated again after the text
	// length changes.
	const CQuality ofLongText = number.CalculateLexicalVariantQualities()[0];
	EXPECT_EQ(number.MaxLexemeQuality, ofLongText);
	number.SpecialTextLength = 0;
	EXPECT_NE(number.CalculateLexicalVariantQualities()[0], ofLongText);
}

} // namespace
