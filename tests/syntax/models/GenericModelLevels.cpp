/*
 * Checks how a model of a word keeps the levels of its paradigm: which forms survive the grammar
 * of word and sentence, when a level is absorbed, and how child slots, omitted words, copies and
 * derived models follow. CRowLanguage describes a small dictionary around one lexeme, and
 * ModelLevels compiles it and reads a short sentence into a graph. Tests build models against that
 * graph with Row or Expanded and compare them as text through Levels. The graph is shared, so what
 * Read and Offer put there holds for the models asked afterwards, and the order of these calls
 * matters.
 */
#include "../rough/SmallText.h"
#include "context/EngineContext.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"
#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericConstituentsGraph.h"

#include <gtest/gtest.h>
#include <set>

namespace {

// "row" is to go by boat, to quarrel, or to line up. Only the first has a level of its own.
class CRowLanguage {
public:
	// The dictionary must outlive this object, since everything is added through the reference and
	// Meanings points at entries inside it.
	DictionaryWriter::CDictionary& Description;
	std::map<std::u16string, DictionaryWriter::CLabel> Labels;
	// The order is that of the classes in a model, on which the class bits of the tests rest.
	std::vector<DictionaryWriter::CClassDescription*> Meanings;

	explicit CRowLanguage(DictionaryWriter::CDictionary& description) : Description(description)
	{
		using namespace DictionaryWriter;
		using enum TGrammarCategoryKind;
		// From here on the order of additions is part of the contract: punctuators, forms and
		// slots are later found by position.
		Description.IsDraft = true;
		Description.Grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}, u"Singular", false});
		Description.Grammar.AddCategory({u"Tense", Morphological, {u"Present", u"Past"}, u"Present", false});
		Description.Grammar.AddCategory({u"Style", UniversalSyntactic, {u"Plain", u"Slang"}, u"Plain", false});
		Description.Grammar.AddCategory({u"Valency", LexicalSyntactic, {u"Alone", u"Taking"}, u"Alone", false});
		Description.Grammar.AddCategory({u"Mood", UniversalSyntactic, {u"Telling", u"Asking"}, u"Telling", false});
		// Numbers follow the order of the signs, so the space is 0, which EmptyPunctuator takes,
		// and the comma is 4, which the constant below repeats. A sign put before the comma would
		// shift it.
		for (const char16_t sign : std::u16string_view(u" +?-,"))
			Description.Punctuators.Add({.Name = {sign}, .Forms = {{sign}}});
		Description.Header.EmptyPunctuator = 0;
		DeclareServiceGrammar(Description);

		// The reference is used again after more classes have been added, so entries of Classes
		// must stay where they are.
		CClassDescription& action = Description.Classes.Add({.Name = u"Action"});
		constexpr std::int32_t comma = 4;
		constexpr TSurfaceSlotType type = TSurfaceSlotType::Grammar;
		Description.SurfaceSlots.AddClass({.Name = u"Complements"});
		Description.SurfaceSlots.Add(
			{.Name = u"Anything", .Type = type, .Class = u"Complements", .FillerClass = &action});
		// Aside stands to the right of the core and needs a comma there. A sentence without a
		// comma therefore cannot fill it, and several tests rest on that.
		Description.SurfaceSlots.Add({.Name = u"Aside",
		                              .Type = type,
		                              .Class = u"Complements",
		                              .CanBeLeft = false,
		                              .RightPunctuators = {{.Left = comma}}});
		CSyntParadigms& paradigms = Description.SyntParadigms;
		// Slang belongs to the informal genre. Unless a test allows that genre, Plain is the one
		// form left, and its -10 ends up in AbsorbedQuality.
		const CParadigmLevel style = paradigms.AddLevel(
			u"Style", {{.Grammeme = u"Plain", .Quality = -10}, {.Grammeme = u"Slang", .Genre = TGenre::Informal}});
		// Alone forces the past; Taking opens Aside, which wants a plural, and Anything, which
		// wants nothing. The order counts: Aside() and Anything() fetch form 1 of this level and
		// its slots 0 and 1.
		const CParadigmLevel valency = paradigms.AddLevel(
			u"Valency", {{.Grammeme = u"Alone", .Condition = u"Past", .Quality = -200},
		                 {.Grammeme = u"Taking", .Slots = {{u"Aside", u"Plural"}, {u"Anything"}}, .Quality = -100}});
		const CClassDescription& oar =
			Description.Classes.Add({.Name = u"oar", .Parent = &action, .Type = CClassDescription::TType::Lexical});
		// The private level of paddle has a single form, and its single slot wants an oar. Where
		// Aside cannot be filled, this meaning has no form left and drops out.
		const CParadigmLevel ownValency =
			paradigms.AddLevel(u"Valency", {{.Grammeme = u"Taking", .Slots = {{u"Aside", u"", &oar}}}});
		// Telling wants the present and Asking the plural, so past with singular leaves no mood at
		// all. Since Alone wants the past, a choice in one level spreads to the other.
		const CParadigmLevel mood = paradigms.AddLevel(u"Mood", {{.Grammeme = u"Telling", .Condition = u"Present"},
		                                                         {.Grammeme = u"Asking", .Condition = u"Plural"}});
		// Valency goes in as the lexical level, the one that GetLexicalLevels()[0] returns. For a
		// class with a private Valency level, such as paddle, the private one takes its place.
		paradigms.Add({u"Verbs", {u"Number", u"Tense"}, {}, {style, mood}, {valency}});

		// The address of the entry is kept because its Number is needed later to find the class in
		// the written dictionary.
		const auto addMeaning = [&](const char16_t* name, std::vector<CParadigmLevel> levels) {
			Meanings.push_back(&Description.Classes.Add({.Name = name,
			                                             .Parent = &action,
			                                             .Type = CClassDescription::TType::Lexical,
			                                             .PrivateParadigmLevels = std::move(levels)}));
		};
		addMeaning(u"paddle", {ownValency});
		addMeaning(u"quarrel", {});
		addMeaning(u"align", {});
		Description.Lexemes.Add({.Lemma = u"row", .LexicalVariants = Meanings});

		using enum CSlotCheckDescendantRule::TCheckType;
		// Each rule asks for a plural, gives a path of surface slots and says where to look.
		// Grandchild has the path of two steps, Anything and then Aside; the others have one step.
		// Labels are kept because they are turned into ids after the dictionary has been written.
		for (const auto& [name, rule] : std::initializer_list<std::pair<std::u16string, CCheckDescendantDescription>>{
				 {u"All", {u"Plural", u"Aside", AllChildren}},
				 {u"Child", {u"Plural", u"Aside", ChildExistence}},
				 {u"Grandchild", {u"Plural", u"Anything Aside", ChildExistence}},
				 {u"Parent", {u"Plural", u"Aside", ParentExistence}}})
			Labels[name] = Description.ControlRules.AddCheckDescendantRule(name, rule);
		// Items 0 and 2 want the plural of quarrel and of align, item 1 wants the present of
		// whatever class. A singular thus leaves item 1, the past leaves items 0 and 2, and both
		// together leave none.
		Description.EllipsisTemplates.Add({u"Gap",
		                                   {{.Classes = {Meanings[1]}, .Condition = u"Plural"},
		                                    {.Condition = u"Present"},
		                                    {.Classes = {Meanings[2]}, .Condition = u"Plural"}}});
		// The tests reach the omitted word through the members of this item, not through the item
		// itself.
		Description.EllipsisTemplates.Add(
			{.Name = u"Phrase", .Items = {{.Members = {{.IsEllipted = true}}}}, .Level = 1});
	}
};

// Members depend on those above them: language writes into languages, and the graph refers to
// words and positions. The switcher stands last so that it is destroyed before the heap it points
// to.
class ModelLevels : public testing::Test {
protected:
	// Bits by position in Meanings, so 7 is all three classes.
	enum { Paddle = 1, Quarrel = 2, Align = 4 };

	CLanguagePair languages;
	CRowLanguage language{languages.English};
	CEngineContext context;
	const CEngineContextScope scope{context};
	CSembraHeap heap{nullptr};
	std::unique_ptr<CGenericLexicalStructure> words;
	std::optional<CLogCoordSystem> positions;
	std::optional<CGenericConstituentsGraph> graph;
	std::optional<CMemoryManagerSwitcher> sentenceHeap;

	ModelLevels()
	{
		// The description has to be complete here, because Write compiles it. Read comes last,
		// since the graph needs the dictionary that SetLanguages makes available.
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
		Read(u"cats row");
	}

	// Replaces the sentence. Words are split with SmallLanguage while the graph works with the
	// dictionary of row, so the text supplies places and punctuation, and the models come from
	// Row. A model made before this call refers to the graph that is destroyed here and must not
	// be used afterwards.
	void Read(std::u16string_view text)
	{
		// The switcher goes first and comes back last, so words, positions and graph are built
		// without it, and it is in place when tests create models.
		sentenceHeap.reset();
		words = CSmallText(SmallLanguage(), text).Build();
		positions.emplace(*words, SmallLanguage().Dictionary(), words->GetBegin(), words->GetEnd());
		graph.emplace(Dictionary(), nullptr, *words, words->GetBegin(), words->GetEnd());
		graph->LogCoords = &*positions;
		// Takes back whatever an earlier Offer has set, so a test that needs a restriction has to
		// offer it again after Read.
		Offer({});
		sentenceHeap.emplace(&heap);
	}
	// All words of the sentence have these grammemes.
	void Offer(std::initializer_list<std::u16string_view> grammemes)
	{
		graph->AllModelsGrammarValue = graph->SentenceGrammarValue = Value(grammemes);
		graph->LayoutFilterValues = graph->LayoutGrammarValues = {Value(grammemes)};
	}

	const CSemanticDictionary& Dictionary() const { return context.GetDictionary(English); }
	const CSyntParadigm& Paradigm() const { return *Dictionary().SyntParadigms()[0]; }
	// Form 1 of the lexical level is Taking. The slot of paddle is another instance of the same
	// surface slot, with a class instead of a condition.
	const CSurfaceSlotInstance& Aside() const { return *(*Paradigm().GetLexicalLevels()[0])[1]->GetSurfaceSlots()[0]; }
	const CSurfaceSlotInstance& Anything() const
	{
		return *(*Paradigm().GetLexicalLevels()[0])[1]->GetSurfaceSlots()[1];
	}
	const CSlotCheckDescendantRule& Rule(const std::u16string& name) const
	{
		// A label becomes an object in two steps: the image knows the id that the label got in
		// writing, and the id is resolved against the header of the loaded dictionary.
		return *ResolveObjectId<CSlotCheckDescendantRule>(&Dictionary().Header(),
		                                                  languages.English.Image.GetId(language.Labels.at(name)));
	}
	// Narrows one category for each name and leaves the others open. With no names both numbers
	// and both tenses remain, which is why {} serves as no restriction. A name that cannot be
	// selected fails the test without stopping it.
	CGrammarValueSet Value(std::initializer_list<std::u16string_view> grammemes) const
	{
		auto value = CGrammarValueSet::Create(Paradigm().GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		for (const std::u16string_view name : grammemes)
			EXPECT_TRUE(value.SelectGrammeme(Dictionary().FindGrammemeByName(name)));
		return value;
	}
	bool Allows(const CGenericModel& model, std::u16string_view grammeme) const
	{
		return model.GrammarValue.AllowsGrammeme(Dictionary().FindGrammemeByName(grammeme));
	}
	static CDynamicBitSet Bits(std::uint32_t word) { return CDynamicBitSet({&word, 1}); }

	// Builds a model of the lexeme row with all three classes, its levels not yet expanded. The
	// class bits are set after construction, so a class keeps its number whichever bits are on.
	// The model is created with new and not deleted here, and callers hold plain references.
	CGenericModel& Row(std::initializer_list<std::u16string_view> grammemes = {}, std::uint32_t classBits = 7)
	{
		CModelVariant variant{.GrammarValues = {Value(grammemes)}, .Lexemes = {}};
		Dictionary().FindLexemesByText(u"row", variant.Lexemes);
		CArray<const CSemanticClass*> classes;
		for (const auto* meaning : language.Meanings)
			classes.push_back(Dictionary().GetClass(meaning->Number));
		auto& model = *new CGenericModel(*graph, {&variant, 1}, Value(grammemes), Paradigm(), classes);
		model.ActiveClasses = Bits(classBits);
		return model;
	}
	CGenericModel& Expanded(std::initializer_list<std::u16string_view> grammemes = {}, std::uint32_t classBits = 7)
	{
		// The bits must be set before the expansion, which drops forms and classes against each
		// other: with Paddle alone and no comma nothing is left.
		CGenericModel& model = Row(grammemes, classBits);
		model.ExpandParadigm();
		return model;
	}
	// Each level with the number of its first form; the forms by name, whatever their order.
	std::string Levels(const CGenericModel& model) const
	{
		// Checks the index on the way: LevelByCategory has to lead from a category to the place of
		// its level, and the count at the end makes sure that an absorbed level has left no entry
		// behind.
		std::string text;
		for (const CGenericModel::CParadigmLevel& level : model.ParadigmLevels) {
			EXPECT_EQ(model.LevelByCategory[level.GetCategory()], &level - model.ParadigmLevels.data());
			std::multiset<std::string> names;
			for (const CGenericModel::CSyntFormVariant& form : level.Forms)
				names.insert(Utf8Str(CGrammeme::Get(form.Form, form.Form->GetGrammeme()).GetName()));
			text += "[" + std::to_string(level.FirstFormIndex);
			for (const std::string& name : names)
				text += " " + name;
			text += "]";
		}
		EXPECT_EQ(std::ranges::count_if(model.LevelByCategory, [](int level) { return level >= 0; }),
		          std::ssize(model.ParadigmLevels));
		return text;
	}
};

TEST_F(ModelLevels, KeepTheFormsThatWordAndSentenceAllow)
{
	const CGenericModel& model = Expanded();
	// Style is missing because its one remaining form was absorbed. Forms are numbered through all
	// levels, so after the two of Valency Mood begins at 2.
	EXPECT_EQ(Levels(model), "[0 Alone Taking][2 Asking Telling]");
	EXPECT_EQ(model.ActiveClasses, Bits(Quarrel | Align)) << "the own level of the first needs a comma";
	// The refusal is recorded in the graph, which the other models of the sentence share.
	EXPECT_TRUE(graph->UnfillableSlots.contains({&Aside(), false}));
	// Taking survives the loss of Aside because Anything is still open. The form of paddle had no
	// second slot to fall back on.
	EXPECT_EQ(model.FormSlots, Bits(1u << Anything().GetSlotNumber()));
	EXPECT_EQ(model.AbsorbedQuality, CQuality(-10));
	EXPECT_FALSE(Allows(model, u"Slang"));

	// The present rules out Alone and the singular rules out Asking. Telling is then absorbed,
	// while Taking, which opens slots, keeps its level.
	EXPECT_EQ(Levels(Expanded({u"Present", u"Singular"})), "[0 Taking]");
	// Past and singular leave neither mood, and paddle by itself lacks its comma.
	for (const CGenericModel* impossible : {&Expanded({u"Past", u"Singular"}), &Expanded({}, Paddle)}) {
		EXPECT_TRUE(impossible->IsImpossible());
		EXPECT_TRUE(impossible->GrammarValue.IsNullOrClear());
		EXPECT_EQ(Levels(*impossible), "");
	}
}

TEST_F(ModelLevels, FollowTheOptions)
{
	// Either option has the effect by itself, so each is turned off again before the next one is
	// tried.
	for (bool* const keepsLevels : {&graph->KeepParadigmLevels, &context.AreParadigmLevelsKept}) {
		*keepsLevels = true;
		const CGenericModel& model = Expanded({u"Present", u"Singular"});
		// Plain and Telling now stay as levels of one form, and the -10 of Plain is not moved into
		// AbsorbedQuality.
		EXPECT_EQ(Levels(model), "[0 Plain][1 Taking][2 Telling]");
		EXPECT_EQ(model.AbsorbedQuality, CQuality());
		EXPECT_FALSE(model.ParadigmLevels[0].IsGrammemeDetermined);
		*keepsLevels = false;
	}

	// With the informal genre allowed Slang stands beside Plain, and these two forms push the
	// later levels from 0 and 2 to 2 and 4.
	context.Switches.AllowedGenres.Add(TGenre::Informal);
	const CGenericModel& model = Expanded();
	EXPECT_EQ(Levels(model), "[0 Plain Slang][2 Alone Taking][4 Asking Telling]");
	EXPECT_TRUE(model.ParadigmLevels[0].IsGrammemeDetermined);
	EXPECT_FALSE(model.ParadigmLevels[2].IsGrammemeDetermined);
}

TEST_F(ModelLevels, AreAbsorbedAndRenumberedByARefresh)
{
	CGenericModel& model = Expanded();
	model.Refresh();
	// The best form of a level counts: -100 of Taking rather than -200 of Alone, and 0 for either
	// mood.
	EXPECT_EQ(model.LevelsQuality, CQuality(-100));
	EXPECT_FALSE(model.HasDescendantRuleLevel);

	// Alone leaves the past, the past leaves Asking, and Asking leaves the plural. Both levels are
	// absorbed, so the quality moves over: -10 - 200 = -210, and LevelsQuality falls back to 0.
	model.GrammarValue.Intersect(Value({u"Alone"}));
	model.Refresh();
	EXPECT_EQ(Levels(model), "") << "alone it is in the past, and then it can only ask";
	EXPECT_FALSE(Allows(model, u"Singular"));
	EXPECT_EQ(model.AbsorbedQuality, CQuality(-210));
	EXPECT_EQ(model.LevelsQuality, CQuality());

	// Child slots refer to levels and forms by number, and a refresh renumbers those, so a model
	// that already has child slots refuses it.
	model.AddChildSlot(Anything());
	EXPECT_THROW(model.Refresh(), CInternalException);
}

TEST_F(ModelLevels, RefuseSlotsThatNothingInTheSentenceFills)
{
	// Asks a new model and hands back isFinal, which tells a refusal for the whole sentence from
	// one that does not reach so far.
	const auto isRefusedForAll = [&] {
		bool isFinal = false;
		EXPECT_FALSE(Row().IsSlotInstanceAdmissible(Aside(), CGenericModel::TSlotCheck::ForForm, isFinal));
		return isFinal;
	};
	using enum CGenericModel::TFillerPlace;
	EXPECT_FALSE(Row().HasPunctuationVariant(Aside(), Right));
	EXPECT_TRUE(isRefusedForAll());

	Read(u"row, cat");
	EXPECT_TRUE(Row().HasPunctuationVariant(Aside(), Right));
	// The comma helps on the right; the left is closed by CanBeLeft.
	EXPECT_FALSE(Row().HasPunctuationVariant(Aside(), Left));
	// The comma is there now, but this instance wants a plural and the sentence offers just the
	// singular.
	Offer({u"Singular"});
	EXPECT_TRUE(isRefusedForAll());

	// Read has also taken back the singular. In a sentence of one word Aside is still refused,
	// though not finally, and Anything, which has no condition, is admitted.
	Read(u"row");
	EXPECT_FALSE(isRefusedForAll());
	bool isFinal = false;
	EXPECT_TRUE(Row().IsSlotInstanceAdmissible(Anything(), CGenericModel::TSlotCheck::ForForm, isFinal));
}

TEST_F(ModelLevels, LookForWhatDescendantRulesAskFor)
{
	const std::uint32_t anything = 1u << Anything().GetSlotNumber(), aside = 1u << Aside().GetSlotNumber();
	// Active slots belong to the graph, opened and filled ones to the model. Grandchild holds when
	// the model opens Anything and Aside is active, and fails when the model opens Aside, the
	// second step of the path. Parent looks at the slots that the model itself may fill, so
	// opening Aside does not help it.
	const struct {
		std::u16string Rule;
		std::u16string_view Sentence;
		std::uint32_t Active, Opened, Filled;
		bool Holds;
	} cases[] = {
		{u"All", u"Singular", 0, 0, 0, true},
		{u"Child", u"Plural", aside, aside, 0, true},
		{u"Child", u"Singular", aside, aside, 0, false},
		{u"Child", u"Plural", anything, aside, 0, false},
		{u"Child", u"Plural", aside, anything, aside, false},
		{u"Grandchild", u"Plural", aside, anything, 0, true},
		{u"Grandchild", u"Plural", aside, aside, 0, false},
		{u"Parent", u"Plural", aside, 0, aside, true},
		{u"Parent", u"Plural", aside, aside, 0, false},
	};
	// One model serves for all cases, so each case sets all four inputs anew.
	CGenericModel& model = Row();
	for (const auto& c : cases) {
		Offer({c.Sentence});
		graph->ActiveSlots = Bits(c.Active);
		model.FormSlots = Bits(c.Opened);
		model.CandidateSlots = Bits(c.Filled);
		EXPECT_EQ(model.CheckDescendantRule(Rule(c.Rule)), c.Holds) << &c - cases;
	}

	// From here on bits number the child slots in the order of adding: 0 is Anything, 1 is Aside.
	// The path starts with Anything, so 0b01 holds and 0b10 does not.
	model.AddChildSlot(Anything());
	model.AddChildSlot(Aside());
	EXPECT_TRUE(model.CheckChildExistenceOnChildSlots(Rule(u"Grandchild"), Bits(0b01)));
	EXPECT_FALSE(model.CheckChildExistenceOnChildSlots(Rule(u"Grandchild"), Bits(0b10)));
	// Child slots cannot decide a rule about the parent, so it passes even with none of them.
	EXPECT_TRUE(model.CheckChildExistenceOnChildSlots(Rule(u"Parent"), {}));

	// A path of one step ends at the child, which must then be what the rule asks for.
	const CSurfaceSlotInstance& oar = *(*model.GetClass(0).GetPrivateParadigmLevels()[0])[0]->GetSurfaceSlots()[0];
	// The new child slot names a class, so the graph has to know a value for oar. No value fails,
	// a singular fails, and the plural satisfies the rule.
	model.AddChildSlot(oar);
	const auto hasChild = [&] { return model.CheckChildExistenceOnChildSlots(Rule(u"Child"), Bits(0b111)); };
	EXPECT_FALSE(hasChild());
	graph->GrammarValueByClass[oar.GetRequiredClass()] = Value({u"Singular"});
	EXPECT_FALSE(hasChild());
	graph->GrammarValueByClass[oar.GetRequiredClass()] = Value({u"Plural"});
	EXPECT_TRUE(hasChild());
}

TEST_F(ModelLevels, AreNarrowedUntilNothingChanges)
{
	// Gives the model two child slots that belong to Taking. The order of forms is not fixed, so
	// its index is found from Alone, which is empty: if form 0 is empty, Taking is 1.
	const auto withChildSlots = [&]() -> CGenericModel& {
		CGenericModel& model = Expanded();
		const auto& forms = model.ParadigmLevels[0].Forms;
		for (const CSurfaceSlotInstance* instance : {&Aside(), &Anything()}) {
			CGenericModel::CChildSlot& slot = model.AddChildSlot(*instance);
			slot.Level = 0;
			slot.Forms.Add(forms[0].Form->IsEmpty() ? 1 : 0);
			slot.Classes = model.ActiveClasses;
		}
		return model;
	};

	CGenericModel& telling = withChildSlots();
	// Telling keeps the present, which removes Alone from the level before it, so one pass from
	// first to last would not be enough. The classes are those in both masks: (2 | 4) & (1 | 4) =
	// 4.
	telling.NarrowToClassesAndValue(Bits(Paddle | Align), Value({u"Telling"}), {});
	EXPECT_EQ(Levels(telling), "[0 Taking]") << "the later level has ruled out the past";
	EXPECT_EQ(telling.ActiveClasses, Bits(Align));
	EXPECT_FALSE(telling.ChildSlots[0].IsLive());
	EXPECT_TRUE(telling.ChildSlots[1].IsLive()) << "an emergency slot stays although it is empty";
	// Taking is form 0 now, whatever its number was, and the child slot has been renumbered with
	// it.
	EXPECT_EQ(telling.ChildSlots[1].Forms, Bits(1));

	CGenericModel& alone = withChildSlots();
	// Both child slots count as filled, yet they go with Taking, the form that opens them. The
	// model remains possible, as Alone needs no slot.
	alone.NarrowToClassesAndValue(Bits(7), Value({u"Alone"}), Bits(0b11));
	EXPECT_EQ(Levels(alone), "");
	EXPECT_FALSE(alone.IsImpossible() || alone.ChildSlots[0].IsLive() || alone.ChildSlots[1].IsLive());

	CGenericModel& contradictory = withChildSlots();
	// Alone needs the past and Telling the present.
	contradictory.NarrowToClassesAndValue(Bits(7), Value({u"Alone", u"Telling"}), {});
	EXPECT_TRUE(contradictory.IsImpossible());
	EXPECT_EQ(Levels(contradictory), "");
}

TEST_F(ModelLevels, LoseAFormWhoseSlotFoundNoFiller)
{
	Read(u"row, cat");
	for (const bool isFilled : {true, false}) {
		CGenericModel& model = Row({}, Paddle);
		const CSurfaceSlotInstance& oar = *(*model.GetClass(0).GetPrivateParadigmLevels()[0])[0]->GetSurfaceSlots()[0];
		// Entered before the expansion, so that the class which the slot requires is known in the
		// sentence when the forms are judged.
		graph->GrammarValueByClass[oar.GetRequiredClass()] = Value({});
		model.ExpandParadigm();
		ASSERT_EQ(Levels(model), "[0 Taking][1 Asking Telling]");
		CGenericModel::CChildSlot& slot = model.AddChildSlot(oar);
		slot.Level = 0;
		// Bit 0 means two things here: Taking as form 0 of the level, and paddle as class 0 of the
		// model.
		slot.Forms = slot.Classes = Bits(1);

		// The last mask holds the child slots that found a filler: bit 0 or nothing. Taking is the
		// one form of paddle, so its loss makes the whole model impossible.
		model.NarrowToClassesAndValue(Bits(Paddle), Value({}), Bits(isFilled));
		EXPECT_EQ(model.IsImpossible(), !isFilled);
		EXPECT_EQ(slot.IsLive(), isFilled);
	}
}

TEST_F(ModelLevels, OfOmittedWordsKeepToTheItemsThatMatch)
{
	const auto& items = Dictionary().EllipsisTemplates()[0]->GetItems();
	const auto restricted = [&](std::initializer_list<std::u16string_view> grammemes) -> const CGenericModel& {
		CGenericModel& model = Row(grammemes);
		model.CandidateSlots = Bits(1u << Anything().GetSlotNumber());
		model.EllipsisItems = {items[0], items[1], items[2]};
		model.ApplyEllipsisRestrictions();
		return model;
	};
	const CGenericModel& past = restricted({u"Past"});
	// Item 1 wants the present and goes. The other two leave their own classes and the plural that
	// both ask for.
	EXPECT_EQ(past.EllipsisItems, (CArray<const CEllipsisTemplateItem*>{items[0], items[2]}));
	EXPECT_EQ(past.ActiveClasses, Bits(Quarrel | Align));
	EXPECT_FALSE(Allows(past, u"Singular"));
	// Item 1 names no classes, which admits all three.
	EXPECT_EQ(restricted({u"Singular"}).ActiveClasses, Bits(7));
	EXPECT_TRUE(restricted({u"Past", u"Singular"}).IsImpossible());
}

TEST_F(ModelLevels, OfACopyAreItsOwn)
{
	CGenericModel& model = Expanded();
	// Companion and derived models are links within a family. The copy gets a family of its own
	// and must not take them over.
	model.Companion = &model;
	model.Family->DerivedModels[&model].push_back(&model);
	model.AddChildSlot(Aside());

	CGenericModel& copy = *model.CopyToGraph(*graph);
	// Spoils the original after the copy was made; the levels and child slots of the copy must not
	// notice.
	model.MakeImpossibleWithoutLevels();
	EXPECT_EQ(Levels(copy), "[0 Alone Taking][2 Asking Telling]");
	EXPECT_EQ(copy.GetChildSlotsBySlot(Aside().GetSlotNumber()).size(), 1u);
	EXPECT_NE(copy.Family, model.Family);
	EXPECT_TRUE(copy.Companion == nullptr && copy.Family->DerivedModels.empty() && !copy.IsImpossible());
}

// --- Models that are made from others, or without text

TEST_F(ModelLevels, ADerivedModelIsMadeOnceForEachKey)
{
	const CGenericModel &paddle = Row({u"Singular"}, Paddle), &quarrel = Row({u"Singular"}, Quarrel);
	const CGenericModel& place = Expanded({u"Plural"});

	// The model that is asked gives the meaning, and the place gives the form: the result has the
	// class of quarrel, but the lexemes and the plural of place.
	const CGenericModel* inPlace = quarrel.GetOrCreateDerivedModel(place, 0);
	ASSERT_NE(inPlace, nullptr);
	EXPECT_EQ(quarrel.GetOrCreateDerivedModel(place, 0), inPlace);
	EXPECT_EQ(inPlace->Family, quarrel.Family);
	EXPECT_EQ(inPlace->ActiveClasses, Bits(Quarrel));
	EXPECT_EQ(inPlace->Lexemes, place.Lexemes);
	EXPECT_FALSE(Allows(*inPlace, u"Singular")) << "the form is that of the other word";
	// A model that is itself derived cannot serve as a place.
	EXPECT_THROW(paddle.GetOrCreateDerivedModel(*inPlace, 0), CInternalException);

	// A refusal is remembered too. The count of 2 further down is the null for key 0 and the model
	// for AnyFormKey.
	for (int request = 0; request < 2; ++request)
		EXPECT_EQ(paddle.GetOrCreateDerivedModel(place, 0), nullptr) << "its slot needs a comma";
	CGenericModel* anyForm = paddle.GetOrCreateDerivedModel(place, CGenericModel::AnyFormKey);
	ASSERT_NE(anyForm, nullptr) << "which only a word of the text does";
	EXPECT_EQ(paddle.Family->DerivedModels.at(&place).size(), 2);
	EXPECT_EQ(anyForm->GetCompanionModel(), anyForm);
}

TEST_F(ModelLevels, ACompanionHasAllFormsAndIsNotInTheText)
{
	CGenericModel& word = Expanded({u"Singular", u"Present"});
	// The companion has to shed this item together with the lexemes, the singular and the present.
	word.EllipsisItems = {Dictionary().EllipsisTemplates()[0]->GetItems()[1]};
	const CGenericModel* companion = word.GetCompanionModel();
	ASSERT_NE(companion, nullptr);
	EXPECT_EQ(word.GetCompanionModel(), companion);
	EXPECT_TRUE(Allows(*companion, u"Plural") && Allows(*companion, u"Past"));
	// The default of this category is meant for words that stand in the text, so a companion must
	// exclude it.
	EXPECT_FALSE(companion->GrammarValue.AllowsGrammeme(
		CGrammarCategory::GetDefaultGrammemeOf(&Paradigm(), &CMainHeader::PresenceCategory)));
	EXPECT_TRUE(companion->Lexemes.empty() && !companion->HasEllipsisItems());
}

TEST_F(ModelLevels, AClassHasModelsOnlyIfItHasLexemes)
{
	const CSemanticClass* const paddle = Dictionary().GetClass(language.Meanings[0]->Number);
	const CSemanticClass* const action = Dictionary().GetClass(language.Meanings[0]->Parent->Number);
	CGenericConstituentsGraph::CModels models;
	CGrammarValueExpressionList anyForm;
	// A null expression sets no condition, so the list has one alternative that any form meets. An
	// empty list would accept nothing.
	anyForm.push_back(nullptr);
	graph->CreateClassModels({&paddle, 1}, anyForm, models);
	ASSERT_EQ(models.size(), 1u);
	EXPECT_TRUE(models[0]->IsActiveClass(*paddle));
	// Aside is open although the sentence has no comma, unlike in a model of a word of the text.
	EXPECT_TRUE(models[0]->FormSlots.Contains(Aside().GetSlotNumber()));
	// The list still holds the model from before, and the call has to empty it, because action has
	// no lexeme.
	graph->CreateClassModels({&action, 1}, anyForm, models);
	EXPECT_TRUE(models.empty());

	const CGenericModel* model = graph->GetClassModel(*paddle, Value({u"Singular"}));
	ASSERT_NE(model, nullptr);
	// The value asked for does not narrow the model, so a request for the plural finds the same
	// one.
	EXPECT_TRUE(Allows(*model, u"Plural"));
	EXPECT_EQ(graph->GetClassModel(*paddle, Value({u"Plural"})), model);
	EXPECT_EQ(graph->GetClassModel(*action, Value({})), nullptr);
}

TEST_F(ModelLevels, AnOmittedWordGetsTheModelsThatItsItemsAllow)
{
	const CArray<const CLexeme*> lexemes = Row().Lexemes;
	const auto create = [&](const CGrammarValueSet& value, const CEllipsisTemplateItem* item) {
		// Starts with a stale entry, so the size check fails if new models are appended to what
		// was there.
		CGenericConstituentsGraph::CModels models = {nullptr};
		graph->CreateEllipsisModels(lexemes, value, {&item, 1}, models);
		EXPECT_LE(models.size(), 1u);
		return models.empty() ? nullptr : models[0];
	};
	const CEllipsisTemplateItem* pluralQuarrel = Dictionary().EllipsisTemplates()[0]->GetItems()[0];
	const CGenericModel* word = create(Value({}), pluralQuarrel);
	ASSERT_NE(word, nullptr);
	EXPECT_EQ(word->ActiveClasses, Bits(Quarrel));
	EXPECT_FALSE(Allows(*word, u"Singular"));
	// The item wants a plural, so a singular gives no model at all rather than an impossible one.
	EXPECT_EQ(create(Value({u"Singular"}), pluralQuarrel), nullptr);

	CGrammarValueSet notElliptic = Value({});
	// The default of this category marks a word that is not omitted, which contradicts the
	// request.
	notElliptic.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&Paradigm(), &CMainHeader::EllipsisCategory));
	EXPECT_EQ(create(notElliptic, pluralQuarrel), nullptr);

	// The member leads to a derived model for any form, which still keeps the plural and the
	// lexemes that were asked for.
	const CGenericModel* phrase =
		create(Value({u"Plural"}), Dictionary().EllipsisTemplates()[1]->GetItems()[0]->GetMembers()[0]);
	ASSERT_NE(phrase, nullptr);
	EXPECT_EQ(phrase->DerivedKey, CGenericModel::AnyFormKey);
	EXPECT_FALSE(Allows(*phrase, u"Singular"));
	EXPECT_EQ(phrase->Lexemes, lexemes);
	EXPECT_EQ(phrase->LexemeArcMasks.size(), 1);
}

} // namespace
