/*
 * Runs order rules, written as text, on clauses whose children are written as text too, and
 * compares quality, remaining grammar values and assigned positions. COrderedClause turns the
 * rules into a grammar, reads one sentence with it to get a rough verb, and copies that verb's
 * model. With() then sets up Verb, which Check, Filter, Assign and Edge need; Sequence works on
 * slot numbers alone. Checks can narrow the verb and its children in place, so a test calls With()
 * again where it wants a fresh start.
 */
#include "syntax/word_order/OrderChecker.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"
#include "syntax/links/NonTreeLink.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// A verb with the slots A, B, C, Once and And, under the rules of a test. Its children are written as in the text:
//     "A core B:Plural +B &C"
// "+" is coordinated with the child before, "&" as like with like. Children are nouns of any number or position, but
// for the grammeme behind the colon.
class COrderedClause {
public:
	using CRules = std::vector<DictionaryWriter::COrderRuleDescription>;
	using enum COrderChecker::TSequence;

	explicit COrderedClause(const std::u16string& order) : COrderedClause(CRules{{u"Only", order}}) {}
	explicit COrderedClause(const CRules& rules)
	{
		describe(rules);
		sentence.emplace(u"the old cat sleeps.", grammar);
		for (CGenericConstituent* const verb : CTestSentence::Find(sentence->InitialGraph(), "sleeps")) {
			if (findSlot(*verb, "A") != nullptr)
				Rough = verb;
		}
		Verify(Rough != nullptr, "no verb with these slots");
		// A copy of its own, so tests can change grammar value and variants without touching the
		// model in the graph.
		Model = new CPreciseModel(modelOf(*Rough));
		// describe() appends a spare rule to its own copy of the list, so this count covers just
		// the caller's rules: two rules give 0b11, and bit 2 of the spare one is cleared.
		Model->ParadigmVariants &= (1u << rules.size()) - 1;
	}

	CGenericConstituent* Rough = nullptr;
	CPreciseModel* Model = nullptr;
	CPreciseConstituent* Verb = nullptr;

	COrderChecker Checker() const { return {*Model, Rough}; }
	const CSurfaceSlotInstance& Slot(const std::string& name) const { return *findSlot(*Rough, name); }
	TGrammeme Grammeme(const std::string& name) const
	{
		return sentence->Dictionary().FindGrammemeByName(std::u16string(name.begin(), name.end()));
	}
	TGrammarCategory CategoryOf(const std::string& grammeme) const
	{
		return grammar.Grammar.CategoryOf(Grammeme(grammeme));
	}

	const CConjunctionCommonSlotRule& SharingRule() const
	{
		return *sentence->Dictionary().ConjunctionRules()[0]->GetAllowedCommonSlotRules()[0];
	}

	CPreciseConstituent& Noun(const std::string& grammeme = {})
	{
		const CGenericConstituent& cat = *CTestSentence::Find(sentence->InitialGraph(), "cat").at(0);
		auto& noun = *new CPreciseConstituent(cat, modelOf(cat), 2, 3, false, TParentSlotLocation::Left);
		// "cat" stands in the singular in the text. Refilling both categories makes the noun
		// neutral, so that just the grammeme asked for restricts it.
		noun.GrammarValue.SetCategoryFull(CategoryOf("Plural"));
		noun.GrammarValue.SetCategoryFull(CategoryOf("#HasPreviousConjunct"));
		EXPECT_TRUE(grammeme.empty() || noun.GrammarValue.SelectGrammeme(Grammeme(grammeme)));
		return noun;
	}
	COrderedClause& With(const std::string& children)
	{
		Verb = new CPreciseConstituent(*Rough, *Model, 3, 4, false, TParentSlotLocation::Left);
		std::istringstream words(children);
		std::int16_t position = 0;
		for (std::string word; words >> word; ++position) {
			// The core takes a position too: in "A core B" the children begin at 0 and 2 with the
			// core at 1, which decides their sides.
			if (word == "core") {
				Verb->CoreBegin = position;
				continue;
			}
			// The indexes follow the order in describe(): 0 is "Like", 1 is "Unlike". The link
			// hangs on the child before, so the first child must not have a sign.
			if (word[0] == '+' || word[0] == '&') {
				const CConjunctionRule* const rule = sentence->Dictionary().ConjunctionRules()[word[0] == '&' ? 0 : 1];
				Verb->Children.back().ConjunctionWithNext.push_back(new CConjunctionLinkModel(rule));
				word.erase(0, 1);
			}
			const std::size_t colon = word.find(':');
			CPreciseConstituent& child = Noun(colon != word.npos ? word.substr(colon + 1) : "");
			child.Begin = position;
			Verb->AppendChildSlot(Slot(word.substr(0, colon)), *new CPreciseFillerLink(child));
		}
		return *this;
	}
	// A last child that isn't in the text.
	CPreciseConstituent& AddProform(const std::string& slot)
	{
		CPreciseConstituent& proform = *CPreciseConstituent::ConstructFromModel(*Noun().PreciseModel);
		Verb->AppendChildSlot(Slot(slot), *new CPreciseFillerLink(proform));
		return proform;
	}

	CQuality Sequence(const std::string& children, COrderChecker::TSequence kind = AllChildren) const
	{
		std::vector<std::uint16_t> slots;
		std::istringstream words(children);
		for (std::string word; words >> word;)
			slots.push_back(word == "core" ? COrderChecker::CoreMarker : Slot(word).GetSlotNumber());
		COrderChecker checker = Checker();
		// SetChildSlots() refuses a list that is too long for the checker, which is a failure and
		// not an impossible order.
		return checker.SetChildSlots(slots) ? checker.CalculateSequenceQuality(kind) : FailureQuality;
	}
	// The verb's own mask goes in as the result, so afterwards it shows which rules have matched.
	CQuality Check() { return Checker().CheckConstituent(*Verb, Verb->SyntacticFormsMask); }
	bool Filter(COrderChecker::TEmptyPlace emptyPlace = COrderChecker::TEmptyPlace::Refused)
	{
		return Checker().FilterGrammarValues(*Verb, emptyPlace);
	}
	CQuality Assign(CNonTreeLinkSpan links = {})
	{
		return Checker().AssignPositionGrammemes(*Verb, links, Verb->SyntacticFormsMask);
	}
	CQuality Edge(const std::string& slot, COrderChecker::TSide side)
	{
		return Checker().CalculateEdgeChildQuality(*Verb, Slot(slot).GetSlotNumber(), Noun().GrammarValue, side);
	}

	// What is left of the category of a grammeme, in each child; and of the verb's mood.
	std::string ChildValues(const std::string& grammeme = "Topic") const
	{
		std::string text;
		for (int child = 0; child < Verb->ChildCount(); ++child)
			text += (child > 0 ? ", " : "") + valuesOf(Verb->GetChild(child), grammeme);
		return text;
	}
	std::string Moods() const { return valuesOf(*Verb, "Question"); }

private:
	// Declared before the sentence, which was read with it and so has to be destroyed first.
	CTinyGrammar grammar;
	std::optional<CTestSentence> sentence;

	void describe(CRules rules)
	{
		using enum TGrammarCategoryKind;
		// The category that "as Topic" and "as Focus" in a rule set; a child placed without such a
		// mark is Plain.
		grammar.Header.OrderPositionCategory =
			grammar.Grammar.AddCategory({u"Zone", Predefined, {u"Plain", u"Topic", u"Focus"}, u"Plain"});
		grammar.Grammar.AddCategory({u"Mood", UniversalSyntactic, {u"Telling", u"Question", u"Command"}});
		grammar.SurfaceSlots.AddClass({.Name = u"Hidden", .IsInternal = true});
		std::vector<DictionaryWriter::CParadigmLevel> levels;
		for (const std::u16string name : {u"A", u"B", u"C", u"Once", u"And", u"Inner"}) {
			// "Inner" is in an internal class and stands in no order rule; clauses with it still
			// match, and it stays Plain.
			grammar.SurfaceSlots.Add({.Name = name,
			                          .Class = name == u"Inner" ? u"Hidden" : u"",
			                          .SemanticSlots = {u"Agent"},
			                          .AllowsMultipleFilling = name != u"Once",
			                          .KeepsToLeftEdge = name == u"And",
			                          .KeepsToRightEdge = name == u"And"});
			// Each slot is an optional level of its own, so one verb can have them in whatever
			// combination a test writes.
			levels.push_back(grammar.SyntParadigms.AddOptional({{name, u"Noun"}}));
		}
		const auto sharing = grammar.ConjunctionRules.AddCommonSlotRule({u"Sharing", {u"A", u"C"}});
		grammar.ConjunctionRules.Add(
			{.Name = u"Like", .AllowedCommonSlotRules = {sharing}, .SurfaceSlots = {u"A"}, .Punctuators = {{0}}});
		grammar.ConjunctionRules.Add(
			{.Name = u"Unlike", .IsHomogeneous = false, .SurfaceSlots = {u"A"}, .Punctuators = {{0}}});
		grammar.OrderRules.Define(u"Pair", u"(B, C)");
		// The writer wants a place for every slot.
		rules.push_back({u"Spare", u"{A, B, C, Once, And}, core, {A, B, C, Once, And}"});
		grammar.SyntParadigms.Add({.Name = u"Clauses",
		                           .Categories = {u"PartOfSpeech", u"Number", u"Mood"},
		                           .Condition = u"Verb",
		                           .UniversalLevels = levels,
		                           .Order = rules});
	}
	static const CPreciseModel& modelOf(const CGenericConstituent& word)
	{
		return *word.Model->GetOrCreatePreciseModel(word.LexicalClasses, word.GrammarValue);
	}
	static const CSurfaceSlotInstance* findSlot(const CGenericConstituent& word, const std::string& name)
	{
		for (const CGenericChildSlot& open : word.Model->ChildSlots) {
			if (Utf8Str(GetDebugInfoOf(&open.GetSlot()).Name()) == name)
				return open.SlotInstance;
		}
		return nullptr;
	}
	std::string valuesOf(const CPreciseConstituent& word, const std::string& grammeme) const
	{
		std::string text = Utf8Str(word.GrammarValue.GetCategoryText(CategoryOf(grammeme)));
		std::erase(text, ' ');
		return text;
	}
};

constexpr int NoOrder = ImpossibleQuality.Units();

std::string repeatChildren(const std::string& children, int times)
{
	std::string text;
	while (times-- > 0)
		text += children + " ";
	return text;
}

TEST(OrderChecker, MatchesSlotsAndConstituentsAlike)
{
	struct CCase {
		const char16_t* Order;
		std::vector<std::pair<const char*, int>> Qualities;
	};
	// A number after a place is charged for each child in it: "B A B core" costs -300 twice.
	// Places joined by + come together or not at all and cost as much as the worse of them, so "C
	// A B" gives -70, and two such pairs -140. Of places parted by | one is taken, the cheaper if
	// both fit. Braces leave the order free, and "!" asks for a filler. Brackets straight after a
	// slot test the child, while "if" tests the verb.
	const CCase cases[] = {
		{u"A, core, B, C",
	     {{"A core B C", 0}, {"core", 0}, {"core C C", 0}, {"A core C B", NoOrder}, {"B core A", NoOrder}}},
		{u"{A, B -300}, core, {A -200, B, C}",
	     {{"A core C B", 0}, {"B core A", -500}, {"B A B core", -600}, {"C core", NoOrder}}},
		{u"A!, core, B", {{"A core", 0}, {"core B", NoOrder}}},
		{u"core, (A, B)", {{"core A B", 0}, {"core B", 0}, {"core B A", NoOrder}}},
		{u"core, (A + B), C", {{"core A B C", 0}, {"core C", 0}, {"core A C", NoOrder}, {"core B", NoOrder}}},
		{u"core, (A | B)", {{"core B", 0}, {"core A B", NoOrder}}},
		{u"core, {(A -50 + B -70), C}",
	     {{"core C A B", -70}, {"core A B C A B", -140}, {"core A C B", NoOrder}, {"core B A", NoOrder}}},
		{u"core, A, Pair -10", {{"core A B C", -20}, {"core C B", NoOrder}}},
		{u"core, (A -2048 | A -5)", {{"core A", -5}}},
		{u"core, A if[Plural], {B if[Plural], C if[Singular]}",
	     {{"core C", 0}, {"core A", NoOrder}, {"core B", NoOrder}}},
		{u"core, A[Verb], B[Noun]", {{"core B", 0}, {"core A", NoOrder}}}};
	for (const CCase& test : cases) {
		COrderedClause clause(test.Order);
		clause.Model->GrammarValue.SelectGrammeme(clause.Grammeme("Singular"));
		for (const auto& [children, quality] : test.Qualities) {
			SCOPED_TRACE(Utf8Str(test.Order) + ": " + children);
			EXPECT_EQ(clause.With(children).Check().Units(), quality);
			EXPECT_EQ(clause.With(children).Assign().Units(), quality);
			EXPECT_EQ(clause.With(children).Filter(), quality != NoOrder);
			// Slot numbers tell whether an order is possible; the costs of single places don't
			// enter.
			EXPECT_EQ(clause.Sequence(children).Units(), quality != NoOrder ? 0 : NoOrder);
		}
	}
}

TEST(OrderChecker, ChoosesAmongTheRulesThatAreLeft)
{
	COrderedClause clause({{u"Rare", u"A, core, {B, C}", u"", -3072},
	                       {u"Usual", u"A, core, B -4096, C", u"", -1024},
	                       {u"Asking", u"core, A", u"Question"}});
	EXPECT_EQ(clause.Sequence("A core B C").Units(), -1024);
	EXPECT_EQ(clause.Sequence("A core C B").Units(), -3072);
	// Rare costs -3072, and Usual -1024 and -4096, together -5120. The better total is counted
	// from the best rule that matches: -3072 less -1024 is -2048. With Usual alone, -5120 less
	// -1024 leaves -4096.
	EXPECT_EQ(clause.With("A core B").Check().Units(), -2048);
	EXPECT_EQ(clause.Verb->SyntacticFormsMask, 0b011u);
	clause.Verb->SyntacticFormsMask = 0b010;
	EXPECT_EQ(clause.Check().Units(), -4096);

	// Asking is the one rule with A behind the core, and it holds for questions, so a command
	// leaves none.
	EXPECT_EQ(clause.With("core A").Check().Units(), 0);
	clause.Verb->GrammarValue.SelectGrammeme(clause.Grammeme("Command"));
	EXPECT_EQ(clause.Check().Units(), NoOrder);
	EXPECT_EQ(clause.Verb->SyntacticFormsMask, 0u);

	// Slots without a rule in common leave a model none: that is no licence for any order.
	clause.Model->ParadigmVariants = 0;
	EXPECT_EQ(clause.Sequence("A core").Units(), NoOrder);
	EXPECT_EQ(clause.With("A core").Check().Units(), NoOrder);
}

TEST(OrderChecker, ExcusesAnEmptyPlaceThatASharedChildMayFill)
{
	COrderedClause clause(u"Once!, core, Once, B");
	clause.Model->GrammarValue.SetCategoryFull(clause.CategoryOf("#HasPreviousConjunct"));
	EXPECT_EQ(clause.Sequence("core B").Units(), NoOrder) << "rough analysis found no such child";
	EXPECT_EQ(clause.Sequence("core B", COrderedClause::Conjuncts).Units(), 0);

	// Tells the checker that a word left of the verb could fill Once. That excuses the empty
	// place, though Filter() has to be told to accept the excuse.
	clause.Rough->LeftFilledSlots.Add(clause.Rough->Model->FindChildSlotIndex(clause.Slot("Once")));
	EXPECT_EQ(clause.Sequence("core B").Units(), 0);
	EXPECT_EQ(clause.With("core B").Check().Units(), 0);
	EXPECT_TRUE(clause.With("core B").Filter(COrderChecker::TEmptyPlace::Excused));
	EXPECT_FALSE(clause.With("core B").Filter(COrderChecker::TEmptyPlace::Refused));
	EXPECT_EQ(clause.Sequence("core Once").Units(), NoOrder) << "the slot is taken";

	// Without a conjunct before it the verb has nobody to share with, so the excuse is gone.
	clause.Model->GrammarValue.SelectGrammeme(clause.Grammeme("#NoPreviousConjunct"));
	EXPECT_EQ(clause.Sequence("core B").Units(), NoOrder);
}

TEST(OrderChecker, TakesConjunctsTogether)
{
	{
		COrderedClause clause(u"core, (A | B -10)");
		// The coordination goes into one place of the group, and each B in it costs -10. An A
		// outside it would need a second place.
		EXPECT_EQ(clause.With("core A +B +A +B").Check().Units(), -20);
		EXPECT_EQ(clause.With("core A +B A").Check().Units(), NoOrder);
	}
	{
		COrderedClause clause(u"core, B, A[#HasPreviousConjunct]");
		EXPECT_EQ(clause.With("core B +A").Check().Units(), 0);
		EXPECT_EQ(clause.With("core B A").Check().Units(), NoOrder);
	}
	COrderedClause clause(u"core, Once, (A + B + C), And");
	// A conjunct may lack members of the joined group next to the core or at the end of its side,
	// where a shared child could stand.
	for (const char* const children : {"core B", "core B C And", "core Once A B"}) {
		EXPECT_EQ(clause.Sequence(children, COrderedClause::Conjuncts).Units(), 0) << children;
		EXPECT_EQ(clause.Sequence(children).Units(), NoOrder) << children;
	}
	// Here the gap lies between two children that are present: A is missing behind Once, C before
	// And, B between A and C.
	for (const char* const children : {"core Once B", "core B And", "core A C"})
		EXPECT_EQ(clause.Sequence(children, COrderedClause::Conjuncts).Units(), NoOrder) << children;
}

TEST(OrderChecker, HasRoomForLongCoordinationsButNotForAnyNumberOfChildren)
{
	COrderedClause clause(u"core, {A, B} as Focus");
	EXPECT_TRUE(clause.With("core A " + repeatChildren("+A", 39)).Filter());
	EXPECT_EQ(clause.ChildValues() + ", ", repeatChildren("Focus,", 40));

	// 31 children in alternating slots and the core make 32 entries, which still fit. Another A
	// beside the last one takes no further room, while a B does.
	const std::string full = "core " + repeatChildren("A B", 15) + "A ";
	EXPECT_EQ(clause.Sequence(full + "A").Units(), 0);
	EXPECT_EQ(clause.Sequence(full + "B"), FailureQuality);
	EXPECT_EQ(clause.With(full).Check().Units(), 0);
	EXPECT_EQ(clause.With(full + "B").Check(), FailureQuality);
}

TEST(OrderChecker, FiltersByTheWaysThatLeadToTheEnd)
{
	struct CCase {
		COrderedClause::CRules Rules;
		const char* Children;
		const char* Positions;
		const char* Moods = "Telling|Question|Command";
	};
	// A position or mood survives if some complete match uses it. In (A if[Question] | A) the
	// second way has no condition, so the mood stays open; where both ways have one, Telling is
	// lost.
	const CCase cases[] = {
		{{{u"R", u"A as Topic, A as Focus, core"}}, "A core Inner", "Topic|Focus, Plain"},
		// The last place can take the first child too, but nothing takes the second then.
		{{{u"R", u"A as Topic, B, A if[Question] as Focus, core"}}, "A B core", "Topic, Plain"},
		// Nothing stays of a rule that fails, before or behind one that holds.
		{{{u"R", u"A as Focus, core"}, {u"S", u"A if[Question] as Topic, core, B"}},
	     "A core B",
	     "Topic, Plain",
	     "Question"},
		{{{u"R", u"{A} as Topic, core, {B}"}, {u"S", u"{A} as Focus, core"}}, "A core B", "Topic, Plain"},
		{{{u"R", u"A as Topic, core", u"Question"}, {u"S", u"A, core", u"Command"}},
	     "A core",
	     "Plain|Topic",
	     "Question|Command"},
		{{{u"R", u"(A if[Question] | A if[Command]), core"}}, "A core", "Plain", "Question|Command"},
		{{{u"R", u"{A if[Question], A if[Command]}, core"}}, "A core", "Plain", "Question|Command"},
		{{{u"R", u"(A if[Question] | A), core"}}, "A core", "Plain"}};
	for (const CCase& test : cases) {
		SCOPED_TRACE(Utf8Str(test.Rules[0].Order));
		COrderedClause clause(test.Rules);
		COrderChecker checker = clause.With(test.Children).Checker();
		// Written, not read: the rules to try come from the verb's mask, so starting at 0 excludes
		// nothing. The positions asked for below are kept by this checker, which is why the same
		// object is used.
		TOrderRuleMask passed = 0;
		checker.CheckConstituent(*clause.Verb, passed);

		EXPECT_TRUE(clause.Filter());
		EXPECT_EQ(clause.ChildValues(), test.Positions);
		EXPECT_EQ(clause.Moods(), test.Moods);
		for (const char* const position : {"Plain", "Topic", "Focus"}) {
			EXPECT_EQ(std::ranges::count(checker.GetPositionGrammemes(0), clause.Grammeme(position)),
			          clause.Verb->GetChild(0).GrammarValue.AllowsGrammeme(clause.Grammeme(position)));
		}
	}

	// A has one place and loses the singular; C fits either alternative and keeps both numbers.
	COrderedClause clause(u"A[Plural], B if[Question], core, (C[Plural] | C[Singular]), B if[Command]");
	EXPECT_TRUE(clause.With("A core C").Filter());
	EXPECT_EQ(clause.ChildValues("Plural"), "Plural, Singular|Plural");
	EXPECT_FALSE(clause.With("A:Singular core").Filter());
	EXPECT_FALSE(clause.With("B core B").Filter()) << "no mood suits both";
}

TEST(OrderChecker, CutsASideIntoTheBestSegments)
{
	struct CCase {
		const char16_t* Order;
		const char* Children;
		const char* Positions;
		int Quality = 0;
	};
	// A side is cut where the sum is best. "A B A" gives 0 for the first A as Topic and -1 and -5
	// behind it, -6 in all, against -20 for one Topic segment and -11 for one Focus segment. If B
	// must be Topic, one segment at -20 beats a cut behind B at -25. Like conjuncts (&) stay in
	// one segment, at -20 rather than -50, while those with + may be cut apart. Where both places
	// of "A core" cost the same, the later one is taken.
	const CCase cases[] = {
		{u"A as Topic, B as Focus, C as Focus, core, A", "A B C core A Inner", "Topic, Focus, Focus, Plain, Plain"},
		{u"{A, B -20} as Topic, {A -5, B -1} as Focus, core", "A B A core", "Topic, Focus, Focus", -6},
		{u"{A, B -20} as Topic, {A -5, B -1} as Focus, core", "A B:Topic A core", "Topic, Topic, Topic", -20},
		{u"{A, B -20} as Topic, {A -50, B} as Focus, core", "A +B core", "Topic, Focus"},
		{u"{A, B -20} as Topic, {A -50, B} as Focus, core", "A &B core", "Topic, Topic", -20},
		{u"A as Topic, A as Focus, core", "A core", "Focus"},
		{u"A as Topic, B! as Focus, core", "A core", "Plain", NoOrder}};
	for (const CCase& test : cases) {
		SCOPED_TRACE(Utf8Str(test.Order) + ": " + test.Children);
		COrderedClause clause(test.Order);
		EXPECT_EQ(clause.With(test.Children).Assign().Units(), test.Quality);
		EXPECT_EQ(clause.ChildValues(), test.Positions);
	}
}

TEST(OrderChecker, SettlesOnTheBestRules)
{
	// The common -7 drops out, as totals are counted from the best rule. Asking and Ordering tie
	// at -30 and both stay in the mask (bits 1 and 2), but the child gets one position, that of
	// Asking.
	COrderedClause clause({{u"Telling", u"A -100, core", u"Telling", -7},
	                       {u"Asking", u"A if[Question] -30 as Focus, core", u"Question", -7},
	                       {u"Ordering", u"A -30 as Topic, core", u"Command", -7}});
	EXPECT_EQ(clause.With("A core").Assign().Units(), -30);
	EXPECT_EQ(clause.Moods(), "Question|Command");
	EXPECT_EQ(clause.ChildValues(), "Focus");
	EXPECT_EQ(clause.Verb->SyntacticFormsMask, 0b110u);
	EXPECT_EQ(clause.With("A core Inner:Topic").Assign(), FailureQuality);
}

TEST(OrderChecker, PlacesASharedChildWhereItStandsInTheText)
{
	COrderedClause clause(u"And, A! as Topic, B, core, C as Focus, And");
	const CCommonChildModel sharing(CNonTreeLinkModel::TOrigin::Analysis, clause.SharingRule(), 0, 0, 0);
	const auto share = [&](CPreciseConstituent& proform, CPreciseConstituent& controller) {
		auto* const link = new CPreciseNonTreeLink;
		link->Proform = &proform;
		link->Controller = &controller;
		link->Model = &sharing;
		return link;
	};
	CPreciseConstituent &before = clause.Noun(), &behind = clause.Noun();
	// The positions lie outside those of the clause, 0 to 3, one on each side.
	before.Begin = -5;
	behind.Begin = 50;

	clause.With("And B core And").AddProform("A");
	// Without a link the proform has no place in the text, so A! stays empty.
	EXPECT_EQ(clause.Assign().Units(), NoOrder);

	// The left one comes through a conjunct in between.
	CPreciseConstituent& between = clause.AddProform("A");
	// Makes a new verb. The proform above stays with the former one and so stands for a child of
	// another conjunct.
	clause.With("And B core And");
	CPreciseNonTreeLink* const handedOn = share(clause.AddProform("A"), between);
	// Leads on from the proform in between to the word at -5, which puts A to the left of the
	// core.
	handedOn->BaseLink = share(between, before);
	const CBaseNonTreeLink* const links[] = {handedOn, share(clause.AddProform("C"), behind)};
	EXPECT_EQ(clause.Assign(links).Units(), 0);
	EXPECT_EQ(clause.ChildValues(), "Plain, Plain, Plain, Topic, Focus");
}

TEST(OrderChecker, RatesOneMoreChildAtAnEdge)
{
	using enum COrderChecker::TSide;
	{
		COrderedClause clause(u"And, A -100, B -20, core, B -3, C -2048");
		clause.With("And B core B Inner").AddProform("A");
		// Counts the new child alone, not the -3 for the B already there.
		EXPECT_EQ(clause.Edge("C", Right).Units(), -2048);
		// The new A goes inside And, which keeps to the edge.
		EXPECT_EQ(clause.Edge("A", Left).Units(), -100);
		EXPECT_EQ(clause.Edge("C", Left), FailureQuality);
		EXPECT_EQ(clause.With("core").Edge("B", Left).Units(), -20);
	}
	// Without the new child the others don't match.
	COrderedClause clause(u"{(A -9 + B -9)}, core, {(A -9 + C + B -9)}");
	EXPECT_EQ(clause.With("B core").Edge("A", Left).Units(), 0);
	EXPECT_EQ(clause.With("core A C").Edge("B", Right).Units(), 0);
	EXPECT_EQ(clause.With("core A").Edge("B", Right), FailureQuality);
	// With a word right of the verb that could fill C, the missing middle of the group is excused.
	clause.Rough->RightFilledSlots.Add(clause.Rough->Model->FindChildSlotIndex(clause.Slot("C")));
	EXPECT_EQ(clause.Edge("B", Right).Units(), 0);
}

} // namespace
