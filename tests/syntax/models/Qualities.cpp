/*
 * Checks the numbers by which the engine compares readings and translations: slot fillers, links,
 * word orders, punctuation, conjunctions, hints, collocations and frequencies. The fixture
 * describes a small English dictionary; a test adds its own words and counts, calls Start to
 * compile everything, and asks the calculator that Start returns. The expected values are exact
 * and spelled out as sums, so the parts can be read off. Later questions in a test may depend on
 * hints added or options switched off before them.
 */
#include "syntax/models/QualityCalculator.h"

#include "context/EngineContext.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/words/SemanticValue.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"
#include "support/Qualities.h"
#include "syntax/models/GenericModel.h"
#include "syntax/models/ParallelAnalysisContext.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/rough/LogCoordSystem.h"
#include "syntax/rough/SmallText.h"

#include <gtest/gtest.h>

namespace QualityTests {

using namespace DictionaryWriter;
using enum TWeakFillers;

// Answers in units, each with what it is the answer to.
struct CAnswer {
	const char* Question;
	CQuality Quality;
	std::int32_t Expected;
};
// The question is printed with a wrong answer and the loop goes on, so one run shows all the
// numbers that are off.
void expectAnswers(std::initializer_list<CAnswer> answers)
{
	for (const CAnswer& answer : answers)
		EXPECT_EQ(answer.Quality.Units(), answer.Expected) << answer.Question;
}

// A few meanings, and a verb with a slot of every kind and two orders. Tests add what they need and call Start.
// Statistics weigh twice what is written.
class CQualities : public testing::Test {
protected:
	// The numbers repeat the order in which the constructor adds the slots. It adds no paradigm
	// for Noun, which is just the number under which tests store and look up counts for the child.
	static constexpr std::uint16_t Object = 0, Particle = 1, IdiomPart = 2, Moved = 3, Repeated = 4; // surface slots
	static constexpr std::uint16_t Patient = 0, Degree = 1;                                          // semantic slots
	static constexpr std::uint16_t Verb = 0, Noun = 1;                                               // paradigms

	CLanguagePair languages;
	// Must stand above the classes: their initializers call Word, which writes into this map and
	// into the dictionary.
	std::map<const CClassDescription*, CLexemeDescription*> lexemes;
	CDictionary& english = languages.English;
	DictionaryWriter::CStatistics& counts = english.Statistics;
	CClassDescription* const action = Meaning(u"Action");
	CClassDescription* const animal = Meaning(u"Animal");
	CClassDescription* const tool = Meaning(u"Tool");
	CClassDescription* const feed = Word(u"feed", action);
	CClassDescription* const cat = Word(u"cat", animal);
	CClassDescription* const mouse = Word(u"mouse", animal);
	CClassDescription* const computerMouse = Word(u"computer mouse", tool);
	CClassDescription* const keyboard = Word(u"keyboard", tool);
	CClassDescription* const it = Word(u"it", Meaning(u"Pronoun"));
	CLabel plainOrder, invertedOrder;

	CEngineContext context;
	const CEngineContextScope scope{context};

	CQualities()
	{
		it->IsPronoun = true;
		// The first punctuator gets number 0, to which the right punctuators of Object refer and
		// which is bit 0 in punctuation masks.
		english.Header.EmptyPunctuator = english.Punctuators.Add({.Name = u"Space", .IsVirtual = true}).Number;
		english.SemanticSlots.Add({.Name = u"Patient", .IsRestrictedByLexicalCore = true});
		english.SemanticSlots.Add({.Name = u"Degree"});
		english.Grammar.AddCategory({u"Frame", TGrammarCategoryKind::LexicalSyntactic, {u"Full", u"Bare"}});
		using enum TSurfaceSlotType;
		english.SurfaceSlots.Add(
			{.Name = u"Object", .Type = Lexical, .SemanticSlots = {u"Patient"}, .RightPunctuators = {{0, 0}}});
		english.SurfaceSlots.Add({.Name = u"Particle", .Type = Grammar, .FillerClass = tool});
		english.SurfaceSlots.Add({.Name = u"IdiomPart", .Type = Idiomatic});
		english.SurfaceSlots.Add({.Name = u"Moved", .Type = MovementResult});
		english.SurfaceSlots.Add(
			{.Name = u"Repeated", .Type = Lexical, .SemanticSlots = {u"Degree"}, .IsReduplication = true});
		english.IsDraft = true;
		// The single form Full opens all five slots, so a test can use whichever it needs without
		// choosing a form.
		const CParadigmLevel level = english.SyntParadigms.AddLevel(
			u"Frame", {{u"Full", {{u"Object"}, {u"Particle"}, {u"IdiomPart"}, {u"Moved"}, {u"Repeated"}}}});
		// The orders have qualities of their own, -10 and -110. Plain puts Object after the core
		// and Inverted puts it before; Inverted has no place for Moved, Repeated or IdiomPart.
		english.SyntParadigms.Add(
			{.Name = u"Verb",
		     .Categories = {u"Frame"},
		     .LexicalLevels = {level},
		     .Order = {{u"Plain", u"Moved, core, Repeated, Particle, IdiomPart, Object", u"", -10},
		               {u"Inverted", u"Object, core, Particle", u"", -110}}});
		plainOrder = english.OrderRules.Rule(u"Verb", u"Plain");
		invertedOrder = english.OrderRules.Rule(u"Verb", u"Inverted");
	}

	// Adds a class without a lexeme; Word is for those that need one.
	CClassDescription* Meaning(std::u16string name, CClassDescription* parent = nullptr)
	{
		return &english.Classes.Add({.Name = name, .Parent = parent});
	}
	// It stands for its parent.
	CClassDescription* Word(std::u16string name, CClassDescription* parent)
	{
		CClassDescription* const word = &english.Classes.Add({.Name = name,
		                                                      .Parent = parent,
		                                                      .Type = CClassDescription::TType::Lexical,
		                                                      .IsRepresentative = true,
		                                                      .IsTranslationViaParentAllowed = true});
		// The class and its lexeme share the name, and the map leads from the one to the other for
		// LexemeOf.
		lexemes[word] = &english.Lexemes.Add({.Lemma = name, .LexicalVariants = {word}});
		return word;
	}
	CLexemeDescription* LexemeOf(const CClassDescription* word) { return lexemes.at(word); }

	// Has to come after the last change to the description, since Write compiles the dictionaries
	// with their counts. Tests keep the returned reference and go on using it after SwitchOff.
	const CQualityCalculator& Start()
	{
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
		return context.GetQualityCalculator(English);
	}
	// The option takes effect through ApplySettings, so both steps are needed. Nothing turns it
	// off again, so later switches in a test add to the earlier ones.
	void SwitchOff(std::u16string_view key)
	{
		context.Options.SetValue(u"Statistics", key, u"1");
		context.GetQualityCalculator(English).ApplySettings(context.Options);
	}

	const CSemanticDictionary& Dictionary() const { return context.GetDictionary(English); }
	const CSemanticClass& Get(const CClassDescription* c) const { return *Dictionary().GetClass(c->Number); }
	const CLexeme& Get(const CLexemeDescription* lexeme) const { return *Dictionary().GetLexeme(lexeme->Number); }
	template <class T>
	const T& Get(CLabel label) const
	{
		// Works after Start, because writing is what gives a label its id.
		return *ResolveObjectId<T>(&Dictionary().Header(), english.Image.GetId(label));
	}
	// The owner must have got a slot through ClassSlots before Start; its first one is taken.
	const CSemanticSlot* SlotOf(const CClassDescription* owner) const { return Get(owner).GetSemanticSlots()[0]; }
	const CCollocationItem& FirstChild(CLabel collocation) const
	{
		return Get<CCollocation>(collocation).GetRootItem().GetChildren()[0];
	}
	// Bit 0 is Plain and bit 1 Inverted, so 3 allows both and 0 none.
	COrderTemplateSet Orders(std::uint32_t mask) const { return {*Dictionary().SyntParadigms()[Verb], mask}; }
	CVariantSet Only(const CClassDescription* c) const { return CVariantSet(Get(c)); }
	// A word that rather means the animal.
	CVariantSet Mouse()
	{
		// The variants live in the fixture, not in this call, so they are still there while the
		// caller uses the set. The tool is 300 worse than the animal, and that 300 returns in many
		// expected sums whenever the tool is chosen.
		mouseVariants = {{{&Get(mouse), q(-100)}, {&Get(computerMouse), q(-400)}}};
		return CVariantSet(mouseVariants);
	}

private:
	std::array<CLexicalVariant, 2> mouseVariants;
};

TEST_F(CQualities, WorkedNumbers)
{
	// With the root class set to this one, a slot without restrictions chooses among the 1000
	// words below it.
	CClassDescription* const crowd = Meaning(u"Crowd");
	english.Header.RootClass = english.Header.TargetRootClass = crowd->Number;
	std::vector<const CClassDescription*> all;
	for (int i = 0; i < 1000; ++i)
		all.push_back(Word(u"word" + std::u16string(UnicodeStr(i)), crowd));
	// All 1000 words are admitted and the first ten are also listed, so all[10] is the first that
	// is merely admitted. cat is neither and costs the full -102400.
	english.ClassSlots.Add(*feed, {.Slot = u"Patient",
	                               .Fillings = {{all}},
	                               .ListedFillings = {{{all.begin(), all.begin() + 10}}},
	                               .Status = CSemanticSlot::TStatus::Preferred});
	// A word at -1229 counts as rare and one at -205 as common. Preferring only the rare one earns
	// 1024; a common one in the same list brings that down to 0.
	english.Topics.FrequentLexemes = {{LexemeOf(cat), q(-205)}, {LexemeOf(mouse), q(-1229)}};
	const CCollocationItemDescription object = {.Classes = {cat}, .SurfaceSlots = {u"Object"}};
	// The cost of a collocation that was never seen is shared by its children: -108 with one
	// child, and -108 / 2 = -54 for either of two.
	const CLabel pair = english.Collocations.Add(*feed, {u"pair", {.Children = {object}}});
	const CLabel triple = english.Collocations.Add(*feed, {u"triple", {.Children = {object, object}}});
	const auto sign = [&](std::u16string form) {
		return english.Punctuators.Add({.Name = form, .Forms = {form}}).Number;
	};
	// A punctuator is a bit at its number in these masks. The second argument of the mask question
	// takes punctuators out of account: comma with semicolon gives 2048, and 1024 once the
	// semicolon is left out.
	const std::uint32_t space = 1, comma = 1 << sign(u","), semicolon = 1 << sign(u";"), dash = 1 << sign(u"—");
	english.Header.CompositeJoinPunctuator = english.Punctuators.Add({.Name = u"Join", .IsVirtual = true}).Number;
	const std::uint32_t join = 1 << english.Header.CompositeJoinPunctuator;
	// An optional punctuator in the mask outweighs the others: dash with semicolon gives 0, not
	// 2048. The join punctuator does the same with -1024.
	english.Header.OptionalPunctuators = dash;
	// A child at distance 3 lies beyond the last bucket, which is what costs 10240.
	counts.LinkDistances.LastBucket = 2;
	const CQualityCalculator& c = Start();

	const auto preferred = [&](std::vector<const CLexeme*> words) {
		return c.CalculatePreferredLexicalVariantQuality(words);
	};
	// The width of the choice costs 102 for a factor of ten: 306 for 1000 classes, and 204 for
	// 1000 admitted against 10 listed, both on top of 1024. For a pronoun it is (-1330 - 102) / 2
	// + 102 = -614.
	const auto filling = [&](const CSemanticSlot* slot, const CClassDescription* filler) {
		return c.CalculateSemanticSlotFillingQuality(Get(feed), slot, Get(filler), Accepted);
	};
	const COrderedWord word = {TParentSlotLocation::Left, false};
	const CQuality items[] = {q(100), q(200), q(400)};
	using enum CTranslationVariant::TType;
	// Orders(2) allows Inverted alone. Without counts it gives 0 in a slot and 0 for slots
	// together, and its own -110 shows when the order is judged by itself.
	expectAnswers({
		{"a common word is preferred", preferred({&Get(LexemeOf(mouse)), &Get(LexemeOf(cat))}), 0},
		{"a rare word is preferred", preferred({&Get(LexemeOf(mouse))}), 1024},
		{"any of 1000 classes fills", filling(nullptr, cat), -306 - 1024},
		{"a listed filler", filling(SlotOf(feed), all[0]), 0},
		{"an admitted filler", filling(SlotOf(feed), all[10]), -1228},
		{"a pronoun", filling(SlotOf(feed), it), (-1330 - 102) / 2 + 102},
		{"another filler", filling(SlotOf(feed), cat), -102400},
		{"an empty diathesis", c.CalculateDiathesisRestrictionQuality({}, Get(cat), nullptr, TUnfilledCore::Excluded),
	     0},
		{"a child too far away", c.CalculateLinkDistanceQuality({.SurfaceSlot = Object, .Distance = 3}, Orders(1)),
	     -10240},
		{"an order in a slot", c.CalculateBestOrderTemplateSlotQuality(Object, Orders(2), word, Mouse()), 0},
		{"slots together", c.CalculateSlotCombinationsQuality(word, Orders(2), {}, {Object, Noun}), 0},
		{"an order by itself", c.CalculateBestOrderTemplateQuality(Orders(2), word, Mouse()), -110},
		{"a grammatical slot", c.GetSlotKindQuality(Particle), 0},
		{"an idiomatic slot", c.GetSlotKindQuality(IdiomPart), 2048},
		{"a slot of moved words", c.GetSlotKindQuality(Moved), -614},
		{"a slot that repeats", c.GetSlotKindQuality(Repeated), 1638},
		{"a link never counted", c.CalculateSlotStatisticsQuality({Object, Verb, Only(feed), Noun, Mouse()}), 0},
		{"a controller next door", c.CalculateReferentialControlDistanceQuality(true, 0, 0), 1024},
		{"20 words away", c.CalculateReferentialControlDistanceQuality(true, 20, 0), 643},
		{"a sentence away", c.CalculateReferentialControlDistanceQuality(false, 0, 1), 563},
		{"the same for an omitted word", c.CalculateReferentialControlDistanceQuality(true, 0, 1), 154},
		{"no punctuator", c.CalculateAttachmentMaskQuality(space, 0), 0},
		{"a comma", c.CalculateAttachmentMaskQuality(space | comma, 0), 1024},
		{"a semicolon", c.CalculateAttachmentMaskQuality(comma | semicolon, 0), 2048},
		{"one that does not count", c.CalculateAttachmentMaskQuality(comma | semicolon, semicolon), 1024},
		{"an optional one", c.CalculateAttachmentMaskQuality(dash | semicolon, 0), 0},
		{"inside a word", c.CalculateAttachmentMaskQuality(join | semicolon, 0), -1024},
		{"no collocations", c.CalculateCollocationsSumQuality(0, items), 0},
		{"three collocations", c.CalculateCollocationsSumQuality(3, items), 85},
		{"two poor collocations", c.CalculateCollocationsSumQuality(2, std::span(items, 2)), 0},
		{"a pair never seen", c.CalculateCollocationStatisticsQuality(FirstChild(pair)), -108},
		{"a triple never seen", c.CalculateCollocationStatisticsQuality(FirstChild(triple)), -54},
		{"a plain translation", c.CalculateTranslationQuality({Class, Class, &Get(cat), nullptr, &Get(cat)}, {}), 256},
	});
	// A negative distance is a mistake of the caller and throws, while one that is too great
	// merely costs.
	EXPECT_THROW(c.CalculateReferentialControlDistanceQuality(true, -1, 0), CInternalException);
	// The same child at distance 3 has just cost 10240; without these statistics the distance
	// costs nothing.
	SwitchOff(u"DisableTreeLinkDistanceStatistics");
	EXPECT_EQ(c.CalculateLinkDistanceQuality({.SurfaceSlot = Object, .Distance = 3}, Orders(1)), q(0));
}

TEST_F(CQualities, ConjunctsChooseTheMeaningsThatGoTogether)
{
	// A conjunct gets its own count twice and an equal share of the doubled pair: 2 * 10 + 200 =
	// 220 for the first, 2 * 20 + 200 = 240 for the second.
	counts.Slots.Conjuncts[0] = {.First = {{tool, q(10)}}, .Second = {{tool, q(20)}}, .Pairs = {{tool, tool, q(200)}}};
	const CQualityCalculator& c = Start();
	// Flattens the answer to quality and lexical loss of the first conjunct, then the same of the
	// second.
	const auto parts = [&](int kind, const CVariantSet& first, const CVariantSet& second) {
		const auto [a, b] = c.CalculateConjunctedClassesQuality(kind, first, second);
		return std::array{a.Quality.Units(), a.LexicalLoss.Units(), b.Quality.Units(), b.LexicalLoss.Units()};
	};
	// cat is no tool, so nothing was counted, and mouse keeps its better meaning without loss.
	EXPECT_EQ(parts(1, Only(cat), Mouse()), (std::array{0, 0, 0, 0}));
	// The tool meaning wins since 220 + 240 - 300 is above 0. Its loss is reported apart, on the
	// side of the ambiguous word.
	EXPECT_EQ(parts(1, Only(keyboard), Mouse()), (std::array{220, 0, 240, -300}));
	EXPECT_EQ(parts(1, Mouse(), Only(keyboard)), (std::array{220, -300, 240, 0}));
	// Kind 1 uses the counts given under index 0. Kind 2 is valid but has none here, and kind 3
	// throws.
	EXPECT_EQ(parts(2, Only(keyboard), Mouse()), (std::array{0, 0, 0, 0}));
	EXPECT_EQ(parts(1, Only(keyboard), {}), (std::array{0, 0, 0, 0}));
	EXPECT_THROW(parts(3, Only(cat), Mouse()), CInternalException);
}

TEST_F(CQualities, OfConjunctionRulesAndTheirDistances)
{
	// The rule's own quality is taken once and its count twice: 5 + 2 * 50 = 105. Mixed has no
	// count and gets the fixed -102 for unlike conjuncts.
	english.ConjunctionRules.Add({.Name = u"And", .Quality = q(5), .StatisticsIndex = 1});
	english.ConjunctionRules.Add({.Name = u"Mixed", .IsHomogeneous = false, .StatisticsIndex = 2});
	counts.Conjunctions.Rules = {{1, q(50)}};
	// The position in Qualities is the distance. Beyond the last one its cost grows, from -100 at
	// 2 to -300 at 6, and has reached -2048 at 600. A bonus does not grow in this way: after
	// thirty entries of 1 it is 0 at 60.
	counts.Conjunctions.Distances = {{.Rule = 1, .Qualities = {q(7), q(0), q(-100)}},
	                                 {.Rule = 1, .Coreless = {.Right = true}, .Qualities = std::vector(30, q(1))}};
	const CQualityCalculator& c = Start();
	const CConjunctionRule &counted = *Dictionary().ConjunctionRules()[0],
						   &unknown = *Dictionary().ConjunctionRules()[1];
	const CConjunctionStatistics& statistics = c.Statistics().Conjunctions;
	// The distances are asked of the statistics directly, so 7 stays 7, while the calculator
	// doubles what it reads.
	expectAnswers({
		{"a counted rule", c.CalculateConjunctionRuleQuality(counted), 105},
		{"a rule for unlike conjuncts", c.CalculateConjunctionRuleQuality(unknown), -102},
		{"a counted distance", statistics.GetDistanceQuality(counted, {}, 0), 7},
		{"beyond those", statistics.GetDistanceQuality(counted, {}, 6), -300},
		{"far beyond", statistics.GetDistanceQuality(counted, {}, 600), -2048},
		{"beyond a good one", statistics.GetDistanceQuality(counted, {.Right = true}, 60), 0},
		{"nothing counted", statistics.GetDistanceQuality(counted, {.Left = true}, 15), -1024},
	});
	// The limit lies a little beyond what was counted, 4 for three distances and 34 for thirty,
	// and is 30 where nothing was counted.
	EXPECT_EQ(statistics.GetDistanceLimit(counted, {}), 4);
	EXPECT_EQ(statistics.GetDistanceLimit(counted, {.Right = true}), 34);
	EXPECT_EQ(statistics.GetDistanceLimit(unknown, {}), 30);
}

TEST_F(CQualities, HintsAndAlignedTextsGiveBonuses)
{
	const CQualityCalculator& c = Start();
	const auto link = [&](const CParallelAnalysisContext* alignment, std::uint16_t surfaceSlot) {
		return c.CalculateParallelLinkBonus(alignment, Only(feed), Mouse(), surfaceSlot, Patient);
	};
	// Asked before a hint exists, and with null for the alignment, which counts as no support.
	expectAnswers({{"no hints", c.CalculateParallelTextQuality(nullptr, Mouse()) + link(nullptr, Object), 0}});

	context.ClearCaches(2 * QualityUnit);
	CParallelAnalysisContext alignment;
	alignment.AddLexicalSupport(mouse->Number, {3, 5}, q(512));
	// The parent is left open with -1. The answer is 1024 halved for that and halved again because
	// mouse has 512 of 1024 as lexical support, which makes 256.
	alignment.AddLinkSupport({-1, mouse->Number, Patient}, q(1024));
	// A hint for a class reaches the words below it, so tool covers the computer mouse. The hint
	// for animal is given for Russian and does nothing for the English mouse.
	context.AddObjectHint(tool->Number, English);
	context.AddObjectHint(animal->Number, Russian);
	// Both ends are classes again: feed is below action and the computer mouse below tool. The
	// hint names Object, so the same link in Moved gets nothing.
	context.AddPairHint({action->Number, tool->Number, Object, UndefinedSemanticSlot}, 1, English);
	const CLinkHintKey chosen = {feed->Number, mouse->Number, UndefinedSurfaceSlot, Patient};
	context.Hints.ChosenPairs[chosen] = 1;
	// Records how the earlier pair was joined: in Object, with paradigm Noun. A later question can
	// then ask whether one of these is the same again, and Particle is not.
	context.Hints.AddLexicalChoiceLink(chosen, Object, Noun);
	const auto again = [&](TEarlierChoice choice, std::uint16_t number) {
		return c.CalculateParallelPairBonus(Get(feed), Patient, Get(mouse), choice, number);
	};
	expectAnswers({
		{"a word below a hinted class", c.CalculateParallelClassBonus(Mouse()), 1024},
		{"a hint for another language", c.CalculateParallelClassBonus(Only(mouse)), 0},
		{"an aligned word", c.CalculateParallelTextQuality(&alignment, Only(mouse)), 512},
		{"the better of both", c.CalculateParallelTextQuality(&alignment, Mouse()), 1024},
		{"a hinted link", link(&alignment, Object), 1024},
		{"a link in another slot", link(nullptr, Moved), 0},
		{"an aligned link", link(&alignment, Moved), 256},
		{"a pair chosen before", c.CalculateParallelPairBonus(Only(feed), Patient, Mouse()), 1024},
		{"in another slot", c.CalculateParallelPairBonus(Get(feed), Degree, Get(mouse)), 0},
		{"with the same paradigm", again(TEarlierChoice::Paradigm, Noun), 1024},
		{"with another surface slot", again(TEarlierChoice::SurfaceSlot, Particle), 0},
	});
}

TEST_F(CQualities, AlignmentKeepsTheBestSupport)
{
	Start();
	CParallelAnalysisContext alignment;
	const auto add = [&](CWordSpan span, int units) { alignment.AddLexicalSupport(cat->Number, span, q(units)); };
	const auto get = [&](CWordSpan span) { return alignment.GetLexicalSupport(cat->Number, span).Units(); };
	// Support without a span says nothing about a place. A question without a span gives the best
	// there is, 400, and a question about words 3 to 5 gives 0.
	add({}, 300);
	add({}, 400);
	EXPECT_EQ(std::pair(get({}), get({3, 5})), std::pair(400, 0));
	add({3, 5}, 512);
	add({8, 9}, 700);
	// Weaker support for the same span does not replace the stronger, so 700 stays and is also the
	// best over all.
	add({8, 9}, 100);
	EXPECT_EQ(std::tuple(get({3, 5}), get({8, 9}), get({1, 2}), get({})), std::tuple(512, 700, 0, 700));
	// AnySpan is a floor wherever the word stands: it lifts 512 and the empty place to 600 and
	// leaves 700 alone.
	add(CParallelAnalysisContext::AnySpan, 600);
	EXPECT_EQ(std::tuple(get({3, 5}), get({8, 9}), get({1, 2})), std::tuple(600, 700, 600));
	add(CParallelAnalysisContext::AnySpan, 1024);
	// A span that is weaker than the floor cannot lower it.
	add({3, 5}, 512);
	EXPECT_EQ(get({3, 5}), 1024);

	// A link that names its parent depends on the lexical support of that parent, and feed has
	// none yet. With the parent left open half of 1024 counts, and once feed has full support the
	// named link counts whole.
	alignment.AddLinkSupport({feed->Number, cat->Number, Patient}, q(1024));
	EXPECT_EQ(alignment.GetLinkSupport(Only(feed), Only(cat), Patient), q(0));
	alignment.AddLinkSupport({-1, cat->Number, Patient}, q(1024));
	EXPECT_EQ(alignment.GetLinkSupport(Only(feed), Only(cat), Patient), q(512));
	alignment.AddLexicalSupport(feed->Number, {0, 2}, q(1024));
	EXPECT_EQ(alignment.GetLinkSupport(Only(feed), Only(cat), Patient), q(1024));
}

TEST_F(CQualities, OfFillersAndDiatheses)
{
	// One feeds animals, above all cats; a herd is a shell for them.
	CClassDescription* const herd = Word(u"herd", Meaning(u"Group"));
	// Both animals are admitted and cat is listed as well, so mouse is the filler that has to pay.
	english.ClassSlots.Add(*feed, {.Slot = u"Patient", .Fillings = {{{cat, mouse}}}, .ListedFillings = {{{cat}}}});
	english.ClassSlots.Add(*keyboard, {.Slot = u"Patient", .Fillings = {{{computerMouse}}}});
	// The slot of herd is transit and lexical core, so the herd can pass for the animals in it.
	// Accepted allows that and gives the value of an admitted filler; Refused treats it as a wrong
	// one.
	english.ClassSlots.Add(*herd, {.Slot = u"Patient",
	                               .Fillings = {{{animal}}},
	                               .ListedFillings = {{{animal}}},
	                               .IsTransit = true,
	                               .IsLexicalCore = true});
	const CLabel animals = CSemanticSlots::AddFilling(english, {animal}, {});
	const CLabel cats = CSemanticSlots::AddFilling(english, {cat}, {});
	const CQualityCalculator& c = Start();

	// The -30 is for one listed filler among two admitted ones, by the same measure as 306 for
	// 1000.
	constexpr int Admitted = -30 - 1024; // one of two
	const auto over = [&](const CClassDescription* owner, const CVariantSet& filler, TWeakFillers weak) {
		return c.CalculateSemanticSlotFillingQualityOverVariants(Only(owner), SlotOf(owner), filler, weak);
	};
	const CSemanticValue nothing = CSemanticValue::CreateUndefined(Dictionary());
	// Synthesis weakens the cost by 614 / 1024, so -1054 becomes -631. A class above a listed word
	// is as good as listed, which gives animal its 0 through cat. Asking twice checks that a
	// remembered answer is the same.
	const auto synthesis = [&](const CClassDescription* filler) {
		return c.CalculateSemanticSlotFillingQualityForSynthesis(SlotOf(feed), Get(filler), nothing).Quality;
	};
	// A restriction that is not met costs 10240. It is 614 if the core of a shell may still be
	// filled, or if a pronoun could stand for the class; a pronoun may be an animal, but not the
	// word cat.
	const auto diathesis = [&](CLabel meanings, const CVariantSet& filler,
	                           TUnfilledCore core = TUnfilledCore::Excluded) {
		const CRestrictionPair restrictions[] = {{&Get<CSemanticSlotFilling>(meanings)}};
		return c.CalculateDiathesisRestrictionsQuality(restrictions, filler, nullptr, core);
	};
	// An empty list of diatheses costs 10240000, whereas a single empty restriction, asked in
	// WorkedNumbers, costs nothing.
	expectAnswers({
		{"the usual meaning fits", over(feed, Mouse(), Refused), Admitted},
		{"the rarer meaning fits", over(keyboard, Mouse(), Refused), -1024 - 300},
		{"a shell is refused", over(feed, Only(herd), Refused), -102400},
		{"a shell is accepted", over(feed, Only(herd), Accepted), Admitted},
		{"a word for the class is listed", synthesis(animal), 0},
		{"the same, remembered", synthesis(animal), 0},
		{"a word is admitted", synthesis(mouse), Admitted * 614 / 1024},
		{"a shell in synthesis", synthesis(herd), Admitted * 614 / 1024},
		{"no word fits", synthesis(tool), -102400},
		{"a diathesis holds", diathesis(animals, Mouse()), 0},
		{"there is no diathesis", c.CalculateDiathesisRestrictionsQuality({}, Mouse(), nullptr, {}), -10240000},
		{"one does not hold", diathesis(animals, Only(herd)), -10240},
		{"the core may be filled", diathesis(animals, Only(herd), TUnfilledCore::Possible), -614},
		{"a pronoun may be an animal", diathesis(animals, Only(it)), -614},
		{"but no certain word", diathesis(cats, Only(it)), -10240},
	});
}

TEST_F(CQualities, LexicalFunctionsJoinWordsThatAreMeantForEachOther)
{
	CClassDescription* const intensity = Meaning(u"Intensity");
	CClassDescription* const fat = Word(u"fat", intensity);
	// The first slot is for arguments that fill it and the second for arguments that own it; the
	// undefined one marks the side not used. fat thus serves animals in Degree, and feed takes
	// mouse and cat in Patient.
	fat->LexicalFunctionArguments = {{UndefinedSemanticSlot, Degree, {animal}}};
	feed->LexicalFunctionArguments = {{Patient, UndefinedSemanticSlot, {mouse, cat}}};
	// cat and keyboard are admitted alike and neither is listed, so the difference at the end
	// holds nothing but the bonus of an argument and the penalty of a word that is none.
	english.ClassSlots.Add(*feed, {.Slot = u"Patient", .Fillings = {{{cat, keyboard}}}});
	const CQualityCalculator& c = Start();
	using enum TLexicalFunctionRelation;
	// A class above an argument is enough, as animal is above mouse and cat. In the third question
	// intensity stands in for fat in the same way.
	EXPECT_EQ(c.GetLexicalFunctionRelation(Get(feed), Patient, Get(animal)), FillerIsArgument);
	EXPECT_EQ(c.GetLexicalFunctionRelation(Get(feed), Patient, Get(tool)), FillerIsNoArgument);
	EXPECT_EQ(c.GetLexicalFunctionRelation(Get(cat), Degree, Get(intensity)), OwnerIsArgument);
	EXPECT_EQ(c.GetLexicalFunctionRelation(Get(keyboard), Degree, Get(fat)), OwnerIsNoArgument);
	EXPECT_EQ(c.GetLexicalFunctionRelation(Get(cat), Patient, Get(fat)), None);
	const auto filling = [&](const CClassDescription* filler) {
		return c.CalculateSemanticSlotFillingQuality(Get(feed), SlotOf(feed), Get(filler), Refused);
	};
	EXPECT_EQ(filling(cat) - filling(keyboard), q(307 + 819));
}

TEST_F(CQualities, OfLinks)
{
	english.ClassSlots.Add(*feed, {.Slot = u"Patient", .Fillings = {{{mouse}}}});
	// As an animal mouse gets 4 + 1 = 5, as a tool 4 + 1 + 20 + 300 = 325. Doubled and less the
	// loss of 300 that is 10 against 350, so the rarer meaning wins.
	const CClassPairQualities classes = {
		.First = {{action, q(1)}}, .Second = {{tool, q(20)}}, .Pairs = {{feed, tool, q(300)}}};
	counts.Slots.Links = {{Object, Verb, Noun, q(4), classes}, {IdiomPart, Verb, Noun, q(4)}};
	// PairStatistics adds these as written, 7 + 40 = 47. When one word of a pair is chosen, just
	// the count of its side matters, doubled: 80 for the second and 0 for the first, which has
	// none.
	counts.Frequencies.SemanticSlots = {{Patient, q(7), {.Second = {{animal, q(40)}}}}};
	counts.SlotCombinations.Orders = {
		{.OrderTemplate = plainOrder, .Variant = 1, .Children = {{Object, Noun, TChildSide::NotFilled, q(-5)}}}};
	const CLabel object = english.SurfaceSlots.AddInstance(english, {u"Object"});
	const CLabel idiom = english.SurfaceSlots.AddInstance(english, {u"IdiomPart"});
	const CLabel tools = CSemanticSlots::AddFilling(english, {tool}, {});
	const CQualityCalculator& c = Start();

	// Plays the parent of the link: the calculator fetches meanings, orders and restrictions
	// through this interface. The slot instance is ignored, so Object and IdiomPart get the same
	// restrictions.
	struct CFeeding : ISlotOwner {
		const CSemanticClass& Class;
		const COrderTemplateSet Orders;
		const CRestrictionPair Diathesis;

		CFeeding(const CSemanticClass& c, COrderTemplateSet orders, CRestrictionPair diathesis)
			: Class(c), Orders(orders), Diathesis(diathesis)
		{
		}
		CVariantSet GetVariants() const override { return CVariantSet(Class); }
		COrderTemplateSet GetOrderTemplates() const override { return Orders; }
		COrderedWord GetOrderedWord() const override { return {TParentSlotLocation::Left, false}; }
		void CollectFillerRestrictions(const CSurfaceSlotInstance&, CArray<const CSemanticSlot*>& slots) const override
		{
			slots.push_back(Class.GetSemanticSlots()[0]);
		}
		void CollectDiathesisRestrictions(const CSurfaceSlotInstance&, std::uint16_t,
		                                  CArray<CRestrictionPair>& restrictions) const override
		{
			restrictions.push_back(Diathesis);
		}
	};
	// The diathesis wants tools, so an animal breaks it. That costs 10240 when the term is asked
	// for and goes unnoticed otherwise.
	const CFeeding feeding(Get(feed), Orders(3), {&Get<CSemanticSlotFilling>(tools)});
	// The terms choose what is summed. With none of them the semantic filling remains, -1024 for
	// mouse, which is the one admitted filler.
	const auto link = [&](CLabel slot, const CClassDescription* child, CSlotLinkTerms terms) {
		return c.CalculateSlotLinkQuality(feeding, Get<CSurfaceSlotInstance>(slot), nullptr, Noun, Only(child), terms);
	};
	const auto counted = [&](std::uint16_t childParadigm) {
		return c.CalculateSlotStatisticsQuality({Object, Verb, Only(feed), childParadigm, Mouse()});
	};
	using enum TSlotLinkTerm;
	// SlotTerms adds 2 * 5 = 10 for the link, and the slot combination takes 2 * 5 = 10 away again
	// unless NoSlotCombinations is given. The idiom part gets its 2048 without the count of 4 and
	// without the cost of a wrong meaning.
	expectAnswers({
		{"statistics make the rarer meaning win", counted(Noun), 650 - 300},
		{"another paradigm", counted(Verb), 0},
		{"what the classes add", c.CalculateTreeLinkStatisticsDifference(Object, Verb, &Get(feed), Noun, &Get(tool)),
	     321},
		{"the parent alone", c.GetTreeLinkParentClassStatistic(Object, Verb, Noun, Get(feed)), 1},
		{"the child alone", c.GetTreeLinkChildClassStatistic(Object, Verb, Noun, Get(keyboard)), 20},
		{"a pair, the first chosen",
	     c.CalculatePairFrequencyQuality(Patient, Get(feed), Get(cat), CFrequencyStatistics::TSide::First), 0},
		{"a pair, the second chosen",
	     c.CalculatePairFrequencyQuality(Patient, Get(feed), Get(cat), CFrequencyStatistics::TSide::Second), 80},
		{"meaning alone", link(object, mouse, {}), -1024},
		{"a wrong meaning", link(object, cat, {SlotTerms}), -102400},
		{"with pairs", link(object, mouse, {PairStatistics}), -1024 + 47},
		{"with the diathesis", link(object, mouse, {DiathesisRestrictions}), -1024 - 10240},
		{"with the slot", link(object, mouse, {SlotTerms, NoSlotCombinations}), -1024 + 10},
		{"with the other slots", link(object, mouse, {SlotTerms}), -1024 + 10 - 10},
		{"idioms are not counted", link(idiom, cat, {SlotTerms}), 2048},
	});
	// These two terms exclude each other, and asking for both throws.
	EXPECT_THROW(link(object, mouse, {PairStatistics, SlotTerms}), CInternalException);
	// PairStatistics goes silent with the tree links, so its 47 disappears as well.
	SwitchOff(u"DisableTreeLinkStatistics");
	EXPECT_EQ(counted(Noun), q(0));
	EXPECT_EQ(link(object, mouse, {PairStatistics}), q(-1024));
}

TEST_F(CQualities, OfOrdersAndDistances)
{
	using enum TParentSlotLocation;
	// Doubled, this lifts Inverted from -110 to -60, while Plain stays at -10.
	counts.Slots.OrderTemplates = {{invertedOrder, q(25)}}; // 50 worse than the plain one then
	// Key 2 is the right side, and four times the slot number is added for a child in that slot,
	// here 2 + 4 * 3 = 14. A count found by key stands in for that of the order: a tool on the
	// right gets -110 + 2 * 250 = 390.
	counts.Slots.OrderKeys = {{.Template = invertedOrder, .Key = 2, .Classes = {{tool, q(250)}}},
	                          {.Template = invertedOrder, .Key = 2 + 4 * Moved, .Quality = q(40)}};
	counts.LinkDistances.LastBucket = counts.LinkDistances.LastBucketOfKnown = 2;
	// For a placed child the length and the distance go together: 100 + (40 - 8) / 4 = 108. If
	// just the distance is known, -8 counts whole and 40 by a quarter, 100 - 8 + 10 = 102, and
	// that is doubled.
	counts.LinkDistances.Links = {
		{Object, invertedOrder, {{.Quality = q(100), .Lengths = {{q(40), {q(0), q(-8), q(0), q(-20)}}}}}}};
	// For both orders this is 2 * (60 + 5) - 50 = 80, as Inverted is 50 below Plain. Inverted by
	// itself, with 0 as the last argument, gives 2 * 60 = 120. With an omitted word it is 0.
	counts.SlotCombinations.Orders = {
		{.OrderTemplate = invertedOrder, .Variant = 2, .Children = {{Object, Noun, TChildSide::Left, q(60), q(5)}}}};
	const CQualityCalculator& c = Start();
	const CCommunicativeForm& inverted = Get<CCommunicativeForm>(invertedOrder);
	const CSlotChild children[] = {{Object, Noun}};
	const auto distance = [&](int words, std::uint32_t orders) {
		return c.CalculateLinkDistanceQuality({.SurfaceSlot = Object, .Distance = words}, Orders(orders));
	};
	const auto text = CSmallText(SmallLanguage(), u"cat dog cat dog").Build();
	const CLogCoordSystem coords(*text, SmallLanguage().Dictionary(), text->GetBegin(), text->GetEnd());
	const CPlacedConstituent lastWord = {0, 4, 3, 4, false};
	const CPlacedChild object[] = {{Object, {0, 2, 1, 2, false}}};
	// Among several orders the right side takes Inverted with the tool, 390 - 300 = 90, and the
	// left side Plain with -10. Inside a slot or link an order counts by its lag behind the best:
	// 80 - 50 = 30 in Moved, and 2 * 90 - 50 = 130 at distance 3, which Inverted alone reaches.
	expectAnswers({
		{"a placed child", c.CalculateChildLinkDistanceQuality(coords, lastWord, inverted, object[0]),
	     100 + (40 - 8) / 4},
		{"all of them", c.CalculateChildrenLinkDistanceQuality(coords, lastWord, Orders(3), object), 2 * 108 - 50},
		{"an order", c.CalculateOrderTemplateQuality(inverted), -60},
		{"of a tool on the right", c.CalculateOrderTemplateKeyQuality(inverted, Right, Get(keyboard)), 390},
		{"the best, on the right", c.CalculateBestOrderTemplateQuality(Orders(3), {Right, false}, Mouse()), 90},
		{"the best, on the left", c.CalculateBestOrderTemplateQuality(Orders(3), {Left, false}, Mouse()), -10},
		{"in a slot", c.CalculateOrderTemplateSlotQuality(Moved, Right, inverted, Get(cat)), 80},
		{"the best in a slot", c.CalculateBestOrderTemplateSlotQuality(Moved, Orders(3), {Right, false}, Mouse()), 30},
		{"a near child", distance(1, 2), 2 * (100 - 8 + 10)},
		{"only the worse order reaches", distance(3, 3), 2 * (100 - 20 + 10) - 50},
		{"no order is left", distance(3, 0), 0},
		{"a child on the left", c.CalculateChildrenSlotCombinationsQuality({Right, false}, Orders(3), children, 1), 80},
		{"on the right", c.CalculateTemplateSlotCombinationsQuality({Right, false}, inverted, children, 0), 120},
		{"of an omitted word", c.CalculateTemplateSlotCombinationsQuality({Right, true}, inverted, children, 1), 0},
	});
}

TEST_F(CQualities, OfPunctuatorsAndFunctionWords)
{
	const std::int32_t stop = english.Punctuators.Add({.Name = u"Stop", .Forms = {u"."}}).Number;
	english.Header.SentenceBreakPunctuator = stop;
	// This count is for the stop at the right edge, so plain spaces get 0. The omitted stop gets 2
	// * 30, less the 7 of its own variant.
	counts.Slots.Punctuation = {{Object, Verb, false, 0, stop, q(30)}};
	const CFillingPunctuationKey on = {Particle, 70, 71};
	const CFilledSlotKey object = {Object, Verb, Noun};
	// For feed and the tool meaning this is 2 * (200 + 1 + 10) - 300 = 122. Without a parent and
	// with cat just the 1 of the slot is left, doubled.
	counts.SlotFillings.Punctuations = {
		{.Key = on, .Classes = {{}, {{tool, q(200)}}}, .Slots = {{object, q(1), {{feed, q(10)}}}}}};
	// This is what it costs to leave Particle out, 2 * (-3 - 20) = -46. Once Particle is among the
	// filled slots nothing is missing and the cost goes.
	counts.SlotFillings.Slots = {{.Key = object, .Variants = {{Particle, q(-3), {{feed, q(-20)}}}}}};
	const CQualityCalculator& c = Start();

	CSlotPunctuationVariant plain(Dictionary().SurfaceSlots()[Object]->GetPunctuators(CSurfaceSlot::TSide::Right)[0]);
	CSlotPunctuationVariant omitted = plain;
	// Changed on a copy, so that plain still describes the spaces.
	omitted.IsRightReplacement = true;
	omitted.Quality = q(-7);
	const CSlotLink link = {Object, Verb, Only(feed), Noun, Mouse()};
	CDynamicBitSet filled;
	filled.Add(Particle);
	expectAnswers({
		{"spaces", c.CalculatePunctuatorQuality(Object, Verb, CSurfaceSlot::TSide::Right, plain), 0},
		{"an omitted stop", c.CalculatePunctuatorQuality(Object, Verb, CSurfaceSlot::TSide::Right, omitted), 53},
		{"a preposition", c.CalculateFillingPunctuationQuality(link, on), 20 + 402 - 300},
		{"without the parent", c.CalculateFillingPunctuationQuality({Object, Verb, {}, Noun, Only(cat)}, on), 2},
		{"none", c.CalculatePreciseFillingPunctuationQuality(link, {}), -46},
		{"none is missing", c.CalculatePreciseFillingPunctuationQuality(link, filled), 0},
	});
	// Particle is the one slot that these counts name as holding a function word.
	EXPECT_EQ(CDynamicBitSet(c.Statistics().SlotFillings.GetFunctionWordSlots().Words()), filled);
}

TEST_F(CQualities, OfCollocationsAndTranslations)
{
	counts.Frequencies.Classes = {{feed, q(-2048)}, {cat, q(-1024)}};
	// The weight is half of 1024 and applies in synthesis: half of 2 * 1613 is 1613, and with the
	// 1 that is taken off there it is 1612.
	english.Collocations.AddSource({.Name = u"List", .SynthesisWeight = q(512)});
	const CCollocationItemDescription root = {.Children = {{.Classes = {cat}, .SurfaceSlots = {u"Object"}}}};
	const CLabel common = english.Collocations.Add(*feed, {.Name = u"common", .Root = root, .Source = u"List"});
	const CLabel rare = english.Collocations.Add(*feed, {.Name = u"rare", .Root = root});
	const CLabel term = english.Collocations.Add(*tool, {.Name = u"term",
	                                                     .Root = {.Classes = {keyboard}},
	                                                     .Kind = CCollocation::TKind::Term,
	                                                     .Class = tool,
	                                                     .IsTranslationOfClass = true});
	// This count earns the common collocation 33, where the one without a count loses 3.
	counts.Frequencies.Collocations = {{common, 1'467'520}}; // one order above the usual
	const CQualityCalculator& c = Start();

	using enum TCollocationUse;
	using enum CTranslationVariant::TType;
	const CCollocationItem* const termRoot = &Get<CCollocation>(term).GetRootItem();
	const CQuality items[] = {q(10), q(400)};
	const auto translation = [&](CTranslationVariant variant, std::span<const CQuality> qualities = {}) {
		return c.CalculateTranslationQuality(variant, qualities);
	};
	// The part that both collocations share, as they join the same two rare words. It is 1580, so
	// the rare one gets 2 * (1580 - 3) = 3154 in analysis.
	constexpr int OfRareWords = 2 * 790;
	// The quality sits on the child and the root gives 0. A collocation rendered by another one
	// gets 110 + 400 + 3072 - 205 = 3377, and a term rendered by its class gets 512 less than
	// that.
	expectAnswers({
		{"a common collocation", c.CalculateCollocationQuality(FirstChild(common), Analysis), 2 * (33 + OfRareWords)},
		{"in synthesis", c.CalculateCollocationQuality(FirstChild(common), Synthesis), 33 + OfRareWords - 1},
		{"a rare one without a source", c.CalculateCollocationQuality(FirstChild(rare), Analysis),
	     2 * (OfRareWords - 3)},
		{"a root", c.CalculateCollocationQuality(Get<CCollocation>(rare).GetRootItem(), Analysis), 0},
		{"its translation", translation({Collocation, Collocation}, items), 110 + 400 + 3072 - 205},
		{"a term as its class", translation({Term, Class, nullptr, termRoot, &Get(tool)}, items), 3377 - 512},
		{"a class as its term", translation({Class, Term, &Get(tool), nullptr, nullptr, true}), -1229},
		{"a user's idiom", translation({Class, Idiom, &Get(cat), nullptr, nullptr, false, false, true}), 10240},
	});
}

TEST_F(CQualities, OfWhatAWordOfTheTextMeans)
{
	mouse->IsUnderConstruction = true;
	// A second lexeme for the class of mouse, and the one that a user prefers for it. With -300 it
	// is much rarer in this meaning than the lexeme mouse with -7.
	CLexemeDescription* const rodent = &english.Lexemes.Add({.Lemma = u"rodent", .LexicalVariants = {mouse}});
	rodent->PreferredVariants = {mouse};
	counts.Frequencies.Classes = {{mouse, q(-50)}};
	counts.Frequencies.Words = {{mouse, LexemeOf(mouse), q(-7)}, {mouse, rodent, q(-300)}};
	const CQualityCalculator& c = Start();

	const auto text = CSmallText(SmallLanguage(), u"cat").Build();
	CGenericConstituentsGraph graph(Dictionary(), nullptr, *text, text->GetBegin(), text->GetEnd());
	CSembraHeap heap(nullptr);
	const auto makeModel = [&](std::vector<const CLexemeDescription*> words) -> const CGenericModel& {
		// Lives as long as the call, so the models are created under it and the rest of the test
		// is not.
		const CMemoryManagerSwitcher sentenceHeap(&heap);
		// An empty set of orders is just a short way to the Verb paradigm.
		const CSyntParadigm& paradigm = Orders(0).Paradigm;
		const auto value = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		CModelVariant variants[] = {{.GrammarValues = {value}, .Lexemes = {}}};
		for (const CLexemeDescription* word : words)
			variants[0].Lexemes.push_back(&Get(word));
		const CSemanticClass* const classes[] = {&Get(mouse), &Get(cat)};
		return *new CGenericModel(graph, variants, value, paradigm, classes);
	};
	// The lexeme cat cannot mean mouse, so rare has to rely on rodent and pays 2 * 300 = 600. In
	// the next model the lexeme mouse is there too, and the better word costs 14.
	const CGenericModel& rare = makeModel({LexemeOf(cat), rodent});
	const CGenericModel& either = makeModel({LexemeOf(cat), LexemeOf(mouse), rodent});
	using enum TSentencePosition;
	// The total is the sum of the parts: -1024 - 100 + 1024 - 600 = -700. With the better word it
	// is -114, and without text no word is charged, which leaves -100.
	const CLexicalVariantQuality parts = c.CalculateLexicalVariantQuality(rare, 0, Plain);
	expectAnswers({
		{"under construction", parts.Basic, -1024},
		{"a rare meaning", parts.FrequencyBonus, -100},
		{"that a user prefers", parts.UserStatisticsBonus, 1024},
		{"a rare word for it", parts.RareLexemePenalty, -600},
		{"all together", parts.Total, -700},
		{"the better of two words", c.CalculateLexicalVariantQuality(either, 0, Plain).Total, -114},
		{"no word at all", c.CalculateLexicalVariantQuality(rare, 0, NoText).Total, -100},
	});
	// Takes away the -100 of the class. The second switch takes the -600 of the word, and the
	// remaining -1024 and 1024 cancel out.
	SwitchOff(u"DisableClassFrequencyStatistics");
	EXPECT_EQ(c.CalculateLexicalVariantQuality(rare, 0, Plain).Total, q(-600));
	SwitchOff(u"DisableLexemesFrequency");
	EXPECT_EQ(c.CalculateLexicalVariantQuality(rare, 0, Plain).Total, q(0));
}

TEST_F(CQualities, OfWordsForSynthesis)
{
	// Huge lies below Big, Small stands beside it, and Old belongs to another category. The four
	// ways of missing the meaning come from these relations.
	english.Semantemes.AddCategory(u"Size", {{u"Big", {{u"Huge"}}}, {u"Small"}});
	english.Semantemes.AddCategory(u"Age", {{u"Old"}});
	cat->Semantemes = english.Semantemes.Semantemes({u"Big"});
	mouse->Semantemes = english.Semantemes.Semantemes({u"Huge"});
	cat->IsUnderConstruction = true;
	// Costs the -1000 of the parameter below and twice the -7 of the word, together -1014. It also
	// takes the pair of lexeme and class out of what HasLexemeClassPair finds.
	LexemeOf(cat)->BadVariantsForSynthesis = {cat};
	LexemeOf(mouse)->PreferredVariants = {mouse};
	english.QualityParameters = {{u"BadLexemeForSynthesisPenalty", -1000}};
	counts.Frequencies.Classes = {{cat, q(-50)}};
	counts.Frequencies.Words = {{cat, LexemeOf(cat), q(-7)}};
	counts.Frequencies.OmittedWords = {{LexemeOf(it), q(9)}};
	// Counts for the language of the original take the place of the general ones: a translation
	// from Russian gets 2 * 30 = 60 where the class by itself has -100.
	counts.Frequencies.Languages = {{Russian, {}, {{cat, q(30)}}}};
	// Gives the Russian dictionary a class, so that number 0 exists to serve as the original.
	languages.Russian.Classes.Add({.Name = u"Animal"});
	const CQualityCalculator& c = Start();

	const CSemanticClass* const original = context.GetDictionary(Russian).GetClass(0);
	// The semantemes of the word are held against what is meant. Huge for Big costs 1126, Big for
	// Huge 1229, a contradiction 6144, and leaving Old unsaid 1536.
	const auto saying = [&](const CClassDescription* word, std::initializer_list<std::u16string_view> meant) {
		CSemanticValue meaning = CSemanticValue::CreateUndefined(Dictionary());
		meaning.SetSemantemes(english.Semantemes.Semantemes(meant));
		return c.CalculateSemantemesQuality(Get(word), meaning);
	};
	expectAnswers({
		{"a class", c.CalculateClassStatisticsQuality(&Get(cat)), -100},
		{"for itself", c.CalculateLexicalClassQuality(Get(cat), &Get(cat)).Total, -1024 + 1024 - 100},
		{"as a translation", c.CalculateLexicalClassQuality(Get(cat), original).Total, -1024 + 60},
		{"a bad lexeme", c.CalculateLexemeForSynthesisQuality(Get(cat), Get(LexemeOf(cat))), -1014},
		{"another lexeme", c.CalculateLexemeForSynthesisQuality(Get(mouse), Get(LexemeOf(mouse))), 0},
		{"an omitted lexeme", c.Statistics().Frequencies.GetEllipsisQuality(LexemeOf(it)->Number), 9},
		{"just what is meant", saying(cat, {u"Big"}), 0},
		{"more", saying(mouse, {u"Big"}), -1126},
		{"less", saying(cat, {u"Huge"}), -1229},
		{"the opposite", saying(cat, {u"Small"}), -6144},
		{"not all", saying(cat, {u"Big", u"Old"}), -1536},
	});
	EXPECT_TRUE(Dictionary().HasLexemeClassPair(LexemeOf(mouse)->Number, mouse->Number));
	EXPECT_FALSE(Dictionary().HasLexemeClassPair(LexemeOf(cat)->Number, cat->Number));
	// The class to be judged must belong to the calculator's own language; the original may come
	// from another.
	EXPECT_THROW(c.CalculateLexicalClassQuality(*original, nullptr), CInternalException);
	SwitchOff(u"DisableClassFrequencyStatistics");
	// The 60 from the Russian counts goes with the switch, and the cost of a word under
	// construction remains.
	EXPECT_EQ(c.CalculateLexicalClassQuality(Get(cat), original).Total, q(-1024));
}

} // namespace QualityTests
