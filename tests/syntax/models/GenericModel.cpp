/*
 * Tests what a generic model works out from the variants it is made of: its lexemes, values and
 * arcs, the slots it may fill, and the fillers its own slots take. A small dictionary about eating
 * and drinking is written and compiled first, and the models are then built by hand on a graph
 * over a one-word text of another small language. That text only supplies the arcs and the bounds
 * of the graph; the words of the models come from the meal dictionary. Sets of active classes hold
 * indices into the class list given to Make, while semantic classes are dictionary numbers.
 */
#include "syntax/models/GenericModel.h"

#include "../rough/SmallText.h"
#include "context/EngineContext.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// A few verbs and things to eat or drink, all in one paradigm with an object.
class CMealLanguage {
public:
	CMealLanguage()
	{
		using namespace DictionaryWriter;
		using enum TGrammarCategoryKind;
		description.Grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}, u"Singular"});
		description.Grammar.AddCategory({u"Government", LexicalSyntactic, {u"Governing"}});
		description.SemanticSlots.Add({.Name = u"Patient", .IsRestrictedByLexicalCore = true});
		description.SemanticSlots.Add({.Name = u"Content"});

		// Parents come before their children, because addClass looks the parent up and throws if
		// it isn't there yet.
		description.Header.RootClass = Number(addClass({.Name = u"Entity"}, {}).Name);
		for (const char16_t* name : {u"Action", u"Food", u"Thing"})
			addClass({.Name = name}, u"Entity");
		addClass({.Name = u"Drink"}, u"Food");
		addWord({.Name = u"consume"}, u"Action");
		addWord({.Name = u"sip"}, u"Action");
		addWord({.Name = u"sleep"}, u"Action");
		addWord({.Name = u"tea"}, u"Drink");
		addWord({.Name = u"bread"}, u"Food");
		addWord({.Name = u"stone"}, u"Thing");
		addWord({.Name = u"cup"}, u"Thing");
		addWord({.Name = u"it", .IsPronoun = true}, u"Thing");
		constexpr auto unknown = CClassDescription::THyperonym::UnknownWord;
		// Both unknown words hang under Thing and differ only in their scope. It is the scope, not
		// the parent, that decides later whether they can be the object of "sip".
		addWord({.Name = u"#Dish", .Hyperonym = unknown, .HyperonymScope = classes[u"Food"]}, u"Thing");
		addWord({.Name = u"#Tool", .Hyperonym = unknown, .HyperonymScope = classes[u"Thing"]}, u"Thing");
		// "quaff" stands for both verbs, but poorly for "sip". This is what lets a test tell a
		// class with a good lexeme from one with only a poor one.
		description.Lexemes.Add({.Lemma = u"quaff",
		                         .LexicalVariants = {classes[u"sip"], classes[u"consume"]},
		                         .NonRepresentativeVariants = {classes[u"sip"]}});

		// From here on the classes are read with the subscript operator, which quietly gives null
		// for a name that was never added. So all the words must be in place, and a misspelt name
		// shows up only later.
		description.ClassSlots.Add(*classes[u"consume"], {.Slot = u"Patient", .Fillings = {{{classes[u"Food"]}}}});
		description.ClassSlots.Add(*classes[u"sip"], {.Slot = u"Patient", .Fillings = {{{classes[u"Drink"]}}}});
		// The transit slot lets a cup stand for the drink in it, so "sip" takes a cup although a
		// cup is a thing.
		description.ClassSlots.Add(*classes[u"cup"],
		                           {.Slot = u"Content", .Fillings = {{{classes[u"Drink"]}}}, .IsTransit = true});

		// Object asks for a singular filler and takes its classes from the verb's Patient. Flavour
		// names its class itself and has no condition on number. The tests tell the two apart by
		// just these differences.
		description.SurfaceSlots.Add({.Name = u"Object",
		                              .Type = TSurfaceSlotType::Lexical,
		                              .SemanticSlots = {u"Patient"},
		                              .FillerCondition = u"Singular"});
		description.SurfaceSlots.Add(
			{.Name = u"Flavour", .Type = TSurfaceSlotType::Grammar, .FillerClass = classes[u"Drink"]});
		const CParadigmLevel level = description.SyntParadigms.AddLevel(
			u"Government", {{.Grammeme = u"Governing", .Slots = {{u"Object", u"Singular"}, {u"Flavour"}}}});
		description.SyntParadigms.Add(
			{.Name = u"Words", .Categories = {u"Number", u"Government"}, .LexicalLevels = {level}});
		description.IsDraft = true;
		// Compiling comes last, when the description is complete.
		compiled.emplace(description);
	}

	const CSemanticDictionary& Dictionary() const { return **compiled; }
	const CSyntParadigm& Paradigm() const { return *Dictionary().SyntParadigms()[0]; }
	const CSurfaceSlotInstance& Slot(int index) const
	{
		return *(*Paradigm().GetLexicalLevels()[0])[0]->GetSurfaceSlots()[index];
	}
	std::int32_t Number(const std::u16string& className) const { return classes.at(className)->Number; }
	const CLexeme* Lexeme(std::u16string_view lemma) const
	{
		CArray<const CLexeme*> found;
		Dictionary().FindLexemesByText(lemma, found);
		return found.at(0);
	}
	CGrammarValueSet Value(std::u16string_view grammeme = {}) const
	{
		auto value = CGrammarValueSet::Create(Paradigm().GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		if (!grammeme.empty())
			value.SelectGrammeme(Dictionary().FindGrammemeByName(grammeme));
		return value;
	}

private:
	DictionaryWriter::CDictionary description{English};
	// These point into description.Classes, so they rely on earlier classes staying where they are
	// when others are added.
	std::map<std::u16string, DictionaryWriter::CClassDescription*> classes;
	std::optional<CCompiledDictionary> compiled;

	DictionaryWriter::CClassDescription& addClass(DictionaryWriter::CClassDescription added,
	                                              const std::u16string& parent)
	{
		added.Parent = parent.empty() ? nullptr : classes.at(parent);
		return *(classes[added.Name] = &description.Classes.Add(added));
	}
	void addWord(DictionaryWriter::CClassDescription meaning, const std::u16string& parent)
	{
		meaning.Type = DictionaryWriter::CClassDescription::TType::Lexical;
		description.Lexemes.Add({.Lemma = meaning.Name, .LexicalVariants = {&addClass(meaning, parent)}});
	}
};

class GenericModel : public testing::Test {
protected:
	using CNames = std::vector<std::u16string>;

	const CMealLanguage language;
	CLanguagePair languages;
	CEngineContext context;
	const CEngineContextScope scope{context};
	const std::unique_ptr<CGenericLexicalStructure> words = CSmallText(SmallLanguage(), u"cats").Build();
	std::optional<CGenericConstituentsGraph> graph;
	CSembraHeap heap{nullptr};

	GenericModel()
	{
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
		graph.emplace(language.Dictionary(), nullptr, *words, words->GetBegin(), words->GetEnd());
	}

	CGenericLexicalArc Arc() const { return *words->GetOutgoing(words->GetBegin())[0]; }

	CGenericModel& Make(const std::vector<CModelVariant>& variants, const CNames& classNames,
	                    std::u16string_view grammeme = {})
	{
		// The model is allocated while the sentence heap is the current one, and no test deletes
		// it. The switcher puts the former memory manager back on return.
		const CMemoryManagerSwitcher sentenceHeap(&heap);
		CArray<const CSemanticClass*> classes;
		for (const std::u16string& name : classNames)
			classes.push_back(language.Dictionary().GetClass(language.Number(name)));
		return *new CGenericModel(*graph, variants, language.Value(grammeme), language.Paradigm(), classes);
	}
	// Without text; each word stands for the class of its name.
	CGenericModel& Make(const CNames& lemmas, std::u16string_view grammeme = {})
	{
		CModelVariant variant{.GrammarValues = {language.Value(grammeme)}, .Lexemes = {}};
		for (const std::u16string& lemma : lemmas)
			variant.Lexemes.push_back(language.Lexeme(lemma));
		return Make({variant}, lemmas, grammeme);
	}
	const CGenericModel::CChildSlot& ObjectOf(const CNames& verbs)
	{
		CGenericModel& model = Make(verbs);
		const CMemoryManagerSwitcher sentenceHeap(&heap);
		CGenericModel::CChildSlot& slot = model.AddChildSlot(language.Slot(0));
		// The level and the full set of classes are set by hand, as the collecting steps start
		// from them. The entries come first, since the semantic classes are gathered from them;
		// both steps may narrow the slot, even down to having no level.
		slot.Level = 0;
		slot.Classes = model.ActiveClasses;
		model.CollectChildSlotSemanticEntries(slot);
		model.CollectChildSlotSemanticClasses(slot);
		return slot;
	}
	template <class TNumbers>
	static std::vector<int> Numbers(const TNumbers& numbers)
	{
		return {numbers.begin(), numbers.end()};
	}
};

TEST_F(GenericModel, KeepsEachLexemeAndValueOnceWithTheArcsThatHaveIt)
{
	const CGenericLexicalArc first = Arc();
	CGenericLexicalArc second = Arc();
	const CLexeme *const sip = language.Lexeme(u"sip"), *const quaff = language.Lexeme(u"quaff");
	// Bit 0 is the first arc and bit 1 the second. "sip" and the singular occur in both, which
	// gives 1 + 2 = 3; "quaff" and the plural occur only in the second, which gives 2. Each is
	// listed where it first appears, so "sip" comes before "quaff".
	const std::vector<CModelVariant> variants = {
		{&first, {language.Value(u"Singular")}, {sip}},
		{&second, {language.Value(u"Plural"), language.Value(u"Singular")}, {quaff, sip}}};

	CGenericModel& model = Make(variants, {u"consume", u"sip"});
	EXPECT_EQ(model.ActiveArcs, 3u);
	EXPECT_EQ(Numbers(model.LexemeArcMasks), (std::vector{3, 2}));
	EXPECT_EQ(Numbers(model.GrammarValueArcMasks), (std::vector{3, 2}));
	EXPECT_FALSE(model.ParadigmGrammarValue.IsNullOrClear());
	EXPECT_EQ(Utf8Str(model.GetDebugName()), "\"sip, quaff\"<Words>");
	model.MakeImpossible();
	EXPECT_EQ(Utf8Str(model.GetDebugName()), "\"sip, quaff\"<Words>(filtered)");

	// The variants point to the arcs, so a change to second reaches them without building them
	// again.
	second.NGrammQuality = first.NGrammQuality + QualityUnit;
	EXPECT_THROW(Make(variants, {u"sip"}), CInternalException) << "the best arc comes first";
	second.NGrammQuality = first.NGrammQuality;
	second.IsRare = true;
	EXPECT_THROW(Make(variants, {u"sip"}), CInternalException) << "the arcs are not alike";
}

TEST_F(GenericModel, MeasuresTheTextOfSpecialLexemesOnly)
{
	CGenericLexicalArc arc = Arc();
	const auto length = [&](const std::u16string& lemma) {
		return Make({{&arc, {language.Value()}, {language.Lexeme(lemma)}}}, {lemma}, u"Singular").SpecialTextLength;
	};
	EXPECT_EQ(length(u"tea"), 0);
	// With no lemma on the arc the length is that of the text, "cats".
	EXPECT_EQ(length(u"#Dish"), 4);
	// The model is singular, which fits the value at index 1. The lemma index there is 0, so the
	// lemma is "ab" with length 2; the plural would have led to "abcdef" and 6. A lemma set on the
	// arc itself goes before both.
	arc.GrammarValueSets = {language.Value(u"Plural"), language.Value(u"Singular")};
	arc.MorphologyLemmas = {u"ab", u"abcdef"};
	arc.MorphoLemmaIndices = {1, 0};
	EXPECT_EQ(length(u"#Dish"), 2) << "the lemma of the form that fits";
	arc.MorphoLemma = u"cat";
	EXPECT_EQ(length(u"#Dish"), 3);
}

TEST_F(GenericModel, MarksAClassThatOnlyPoorLexemesStandFor)
{
	const CLexeme *const sip = language.Lexeme(u"sip"), *const quaff = language.Lexeme(u"quaff");
	const CNames classes = {u"consume", u"sip", u"sleep"};
	// Only "sip", at index 1, is marked. "quaff" is a good lexeme for "consume", and "sleep" has
	// no lexeme here at all, which doesn't count as having a poor one.
	EXPECT_EQ(Numbers(Make({{nullptr, {}, {quaff}}}, classes).Family->ClassesMarkedByLexeme), std::vector{1});
	EXPECT_TRUE(Make({{nullptr, {}, {quaff, sip}}}, classes).Family->ClassesMarkedByLexeme.IsEmpty());
}

TEST_F(GenericModel, MayFillTheSlotsThatTakeItsClassesAndValue)
{
	EXPECT_EQ(Numbers(Make({u"tea"}).CandidateSlots), (std::vector{0, 1}));
	// Object wants a singular, so the plural leaves only Flavour. Bread is food but no drink, so
	// it has only Object, and nothing once the graph drops that slot.
	EXPECT_EQ(Numbers(Make({u"tea"}, u"Plural").CandidateSlots), std::vector{1});
	EXPECT_EQ(Numbers(Make({u"bread"}).CandidateSlots), std::vector{0});
	graph->ActiveSlots.Remove(0);
	EXPECT_TRUE(Make({u"bread"}).CandidateSlots.IsEmpty());
}

TEST_F(GenericModel, ALexicalSlotTakesWhatTheSemanticSlotsOfItsClassesTake)
{
	const auto& common = ObjectOf({u"consume", u"sip", u"sleep"});
	// "sleep" has no Patient, so index 2 falls out; alone it leaves the slot without a level.
	EXPECT_EQ(Numbers(common.Classes), (std::vector{0, 1}));
	EXPECT_EQ(Numbers(common.SemanticClasses), std::vector{language.Number(u"Food")}) << "drinks are food";
	EXPECT_EQ(ObjectOf({u"sleep"}).Level, CGenericModel::CChildSlot::NoLevel);

	const auto& sipped = ObjectOf({u"sip"});
	// "sip" wants a drink. A pronoun passes whatever its class, and the cup passes through its
	// transit slot. The scope of "#Dish" is Food, which includes drinks, so it may turn out to be
	// one; the scope of "#Tool" is Thing, which doesn't.
	const std::pair<const char16_t*, bool> cases[] = {{u"tea", true},   {u"bread", false}, {u"stone", false},
	                                                  {u"it", true},    {u"cup", true},    {u"#Dish", true},
	                                                  {u"#Tool", false}};
	for (const auto& [word, isAccepted] : cases) {
		const CGenericModel& filler = Make({word});
		EXPECT_EQ(sipped.AcceptsFillerClasses(filler, filler.ActiveClasses), isAccepted) << Utf8Str(word);
	}
}

TEST_F(GenericModel, FindsChildSlotsByTheirSurfaceSlot)
{
	CGenericModel& model = Make({u"sip"});
	const CMemoryManagerSwitcher sentenceHeap(&heap);
	// Slots are added as 1, 0, 1, 0, so slot 0 is found at indices 1 and 3. A slot that was never
	// added gives an empty list, not an error.
	for (const int slot : {1, 0, 1, 0})
		model.AddChildSlot(language.Slot(slot));
	EXPECT_EQ(Numbers(model.GetChildSlotsBySlot(0)), (std::vector{1, 3}));
	EXPECT_EQ(Numbers(model.GetChildSlotsBySlot(1)), (std::vector{0, 2}));
	EXPECT_TRUE(model.GetChildSlotsBySlot(2).empty());
}

} // namespace
