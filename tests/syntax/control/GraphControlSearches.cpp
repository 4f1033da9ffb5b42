/*
 * Tests control rules and rules about descendants on a small grammar where verbs combine freely.
 * The first part builds graphs from whole sentences: checkGraphCases() gathers the trees that are
 * left and the control links in the log, and compares both with the expected sets. The second part
 * makes random graphs with shared children and compares the searches of CGraphControlChecker and
 * CGraphControlFilter, which remember results, with CPlainRecursion, which defines the right
 * answer by walking each way anew.
 */
#include "../precise/HandMadeTrees.h"
#include "support/XmlLogReader.h"
#include "syntax/control/GraphControlChecker.h"
#include "syntax/control/GraphControlFilter.h"
#include "syntax/precise/PreciseConstituentsGraphBuilder.h"

#include <random>

namespace {

using DictionaryWriter::CCheckDescendantDescription;
using DictionaryWriter::CControlVariantDescription;
using enum CSlotCheckDescendantRule::TCheckType;
using enum CSlotControlRuleVariant::TProformType;

// Both maps are keyed by the name of the surface slot that gets the rule; a slot without an entry
// is unrestricted.
struct CRulesOfVerbs {
	std::map<std::u16string, CControlVariantDescription> Control = {}; // by slot
	std::map<std::u16string, CCheckDescendantDescription> Descendants = {};
};

// Any verb may have a Subject, an Object and another verb as its Complement; and a Topic, if there is a rule for it.
// Complements may be a series with one Object for all. "Book" serves as the pronoun.
class CGrammarOfFreeVerbs : public CTinyGrammar {
public:
	// The rules are taken by value because the constructor completes them: the class of the
	// pronoun exists only once this grammar has added the word, so a caller cannot name it.
	explicit CGrammarOfFreeVerbs(CRulesOfVerbs rules) : CTinyGrammar(TVerbs::None)
	{
		for (const char16_t* const verb : {u"want", u"try", u"see", u"sleep"})
			AddWord(verb, u"Verb", Process);
		AddWord(u"dog", u"Noun", Being);
		const CClass* const pronoun = AddWord(u"book", u"Noun", Being).LexicalVariants[0];

		std::vector<DictionaryWriter::CParadigmLevel> levels;
		const bool hasTopic = rules.Control.contains(u"Topic");
		for (const std::u16string name : {u"Topic", u"Subject", u"Object", u"Complement"}) {
			// Without its rule the Topic would be one more free place for a noun before the verb
			// and would add readings to the other cases.
			if (name == u"Topic" && !hasTopic)
				continue;
			SemanticSlots.Add({.Name = name + u"Role"});
			ClassSlots.Add(Process, {.Slot = name + u"Role", .Fillings = {{.Classes = {&Being, &Process}}}});
			DictionaryWriter::CSurfaceSlotDescription slot = {.Name = name,
			                                                  .SemanticSlots = {name + u"Role"},
			                                                  .FillerCondition =
			                                                      name == u"Complement" ? u"Verb" : u"Noun"};
			if (const auto rule = rules.Control.find(name); rule != rules.Control.end()) {
				// Only rules with a pronoun as the proform get a class; for the other proform
				// types it is cleared.
				rule->second.ProformClass = rule->second.ProformType == Pronoun ? pronoun : nullptr;
				slot.ControlRule = ControlRules.Add(name, {rule->second});
			}
			if (const auto rule = rules.Descendants.find(name); rule != rules.Descendants.end())
				slot.CheckDescendantRule = ControlRules.AddCheckDescendantRule(name, rule->second);
			SurfaceSlots.Add(slot);
			// Each slot is a level of its own and optional, so a verb can stand with any subset of
			// them. Their sequence in the text is set by the Order below.
			levels.push_back(SyntParadigms.AddOptional({{name}}));
		}
		SyntParadigms.Add({.Name = u"Verbs",
		                   .Categories = {u"PartOfSpeech", u"Number"},
		                   .Condition = u"Verb",
		                   .UniversalLevels = levels,
		                   .Order = {{u"Statement", std::u16string(hasTopic ? u"Topic, " : u"") +
		                                                u"Subject, core, Object, Complement"}}});
		ConjunctionRules.Add(
			{.Name = u"Series",
		     .HeadAgreementRule = AgreementRules.Add(u"Alike", {{{.Categories = {u"PartOfSpeech"}}}}),
		     .AllowedCommonSlotRules = {ConjunctionRules.AddCommonSlotRule(
				 {.Name = u"Shared", .SurfaceSlots = {u"Object"}})},
		     .Punctuators = {{Punctuators.Add({.Name = u"Comma", .Forms = {u","}, .IsBeforeSpace = true}).Number}}});
		// Allows one comma with words on both sides before the full stop, as in "cats want try,
		// see dogs."
		BracketedConstructions.Add({.Name = u"Statement with a series",
		                            .Content = u"Word+ Comma Word+",
		                            .RightBracket = u"FullStop",
		                            .Lexeme = &AddWord(u"#SentenceWithSeries", u"Sentence", Text),
		                            .IsMainSentence = true});
	}
};

// --- Whole sentences

using CTexts = std::set<std::string>;

// "want(S:cats C:sleep)", with the first letters of the slots.
std::string describeWithSlots(const CPreciseConstituent& word)
{
	std::string children;
	for (const CPreciseChildSlot& slot : word.Children) {
		// One letter is enough because the slots of this grammar begin with different letters: T,
		// S, O and C.
		children += (children.empty() ? "" : " ") + Utf8Str(GetDebugInfoOf(&slot.GetSlot()).Name()).substr(0, 1) + ":" +
		            describeWithSlots(slot.Child());
	}
	return CTestSentence::NameOf(*word.GenericConstituent) + (children.empty() ? "" : "(" + children + ")");
}

// "sleep Subject cat" for each link of slot control that the log shows; "_" is a proform.
void collectLoggedControl(const CLogElement& element, CTexts& links)
{
	const auto quoted = [](const std::string& name) {
		return name.starts_with('"') ? name.substr(1, name.find('"', 1) - 1) : "_";
	};
	const std::string link = element.Attribute("Name");
	// The log shows both types of link in the same form, so movement is marked with "moved" to
	// keep it apart from control. Since the result is a set, links that look alike are merged.
	for (const TNonTreeLinkType type : {TNonTreeLinkType::StructControl, TNonTreeLinkType::Movement}) {
		if (link.find(Utf8Str(GetNonTreeLinkTypeName(type))) == std::string::npos)
			continue;
		const std::string place = element.Attribute("Value");
		links.insert(quoted(place) + place.substr(place.rfind(' ')) + " " + quoted(link) +
		             (type == TNonTreeLinkType::Movement ? " moved" : ""));
	}
	for (const CLogElement& child : element.Children)
		collectLoggedControl(child, links);
}

struct CGraphCase {
	CRulesOfVerbs Rules;
	std::u16string_view Text;
	CTexts Trees; // all that are left
	CTexts Links = {};
};

void checkGraphCases(std::initializer_list<CGraphCase> cases)
{
	for (const CGraphCase& one : cases) {
		SCOPED_TRACE(std::to_string(&one - cases.begin()) + ": " + Utf8Str(one.Text));
		CGrammarOfFreeVerbs grammar(one.Rules);
		CTestSentence sentence(one.Text, grammar, "[PreciseAnalysis]\nOutputSyntacticPreciseConstituentsGraph=1");
		CTexts trees, links;
		// Without an intermediate graph both sets stay empty, which is also what a case with no
		// trees expects: such a case does not tell at which stage the sentence was refused.
		if (const CIntermediateConstituentsGraph* const intermediate = sentence.IntermediateGraph()) {
			CPreciseConstituentsGraphBuilder builder(*intermediate);
			const CUnicodeString path = TempFile::New(u"log", u".bin");
			sentence.Context.DebugLog.SetFileName(path);
			const bool isBuilt = builder.Build();
			sentence.Context.DebugLog.Close();
			// Links are read whether or not the build succeeded, so a case without trees also
			// fails if the log shows a link that it does not list.
			collectLoggedControl(CXmlLogReader(path).Root(), links);
			TempFile::Delete(path);

			CPreciseConstituentsGraphBuilder::CGraphs graphs;
			// All trees of all graphs are gathered, so that a reading that should have been pruned
			// is noticed even if it is far from the best. Emergency results are left out, since
			// they would hide that no proper tree remains.
			while (isBuilt && !builder.IsEmergencyUsed() && builder.GetNextGraphs(graphs)) {
				while (const CPreciseConstituent* const tree = graphs.at(0)->GetNextTree()) {
					if (tree->ChildCount() == 1 && !tree->Children[0].IsEmergency())
						trees.insert(describeWithSlots(tree->GetChild(0)));
				}
			}
		}
		EXPECT_EQ(trees, one.Trees);
		EXPECT_EQ(links, one.Links);
	}
}

// The two readings of "cats want dogs sleep.": dogs are the object of "want" or the subject of
// "sleep". In most cases a rule decides which of them survive.
const std::string AsObject = "want(S:cats O:dogs C:sleep)", AsSubject = "want(S:cats C:sleep(S:dogs))";

CControlVariantDescription controlBy(std::u16string slot, void (*change)(CControlVariantDescription&) = nullptr)
{
	// Path leads from the verb with the rule, through its Complement, to the Subject where the
	// proform belongs; PathToController starts at the same verb. For "cats want dogs sleep" with
	// the controller in Subject, the empty subject of "sleep" is linked to "cats".
	CControlVariantDescription variant = {.Path = u"Complement Subject", .PathToController = slot, .IsRequired = true};
	if (change != nullptr)
		change(variant);
	return variant;
}

TEST(RulesInGraph, ControlLinksWhatItCanAndRefusesTheRest)
{
	const auto complement = [](CControlVariantDescription variant) {
		return CRulesOfVerbs{.Control = {{u"Complement", variant}}};
	};
	// A required rule removes AsSubject because dogs already fill the place of the proform, and it
	// removes everything if there is no controller, as in "cats want sleep" with control by
	// Object. An optional rule keeps both readings but still makes the link where it can. With a
	// pronoun it is the reverse: the place must be filled, and by "book", so "dogs" will not do.
	// In the last case each proform opens a Complement with the same rule, so the search for links
	// must come to an end by itself.
	checkGraphCases({
		{{}, u"cats want dogs sleep.", {AsObject, AsSubject}},
		{complement(controlBy(u"Subject")), u"cats want dogs sleep.", {AsObject}, {"sleep Subject cat"}},
		{complement(controlBy(u"Object")), u"cats want dogs sleep.", {AsObject}, {"sleep Subject dog"}},
		{complement(controlBy(u"Subject | Object")),
	     u"cats want dogs sleep.",
	     {AsObject},
	     {"sleep Subject cat", "sleep Subject dog"}},
		{complement(controlBy(u"Object")), u"cats want sleep.", {}},
		{complement(controlBy(u"Object", [](auto& rule) { rule.IsRequired = false; })),
	     u"cats want dogs sleep.",
	     {AsObject, AsSubject},
	     {"sleep Subject dog"}},
		{complement(controlBy(u"Subject", [](auto& rule) { rule.IsNotRequiredIfPositionFilled = true; })),
	     u"cats want dogs sleep.",
	     {AsObject, AsSubject},
	     {"sleep Subject cat"}},
		// Which controllers count.
		{complement(controlBy(u"Subject | Object", [](auto& rule) { rule.AllowsAdjacentController = false; })),
	     u"cats want dogs sleep.",
	     {AsObject},
	     {"sleep Subject cat"}},
		{complement(controlBy(u"Subject | Object", [](auto& rule) { rule.ControllerCondition = u"Singular"; })),
	     u"cats want dog sleep.",
	     {"want(S:cats O:dog C:sleep)"},
	     {"sleep Subject dog"}},
		{complement(controlBy(u"Subject", [](auto& rule) { rule.ControllerCanBeLeft = false; })),
	     u"cats want sleep.",
	     {}},
		// A proform as the controller.
		{complement(controlBy(u"Subject")),
	     u"cats want try sleep.",
	     {"want(S:cats C:try(C:sleep))"},
	     {"try Subject cat", "sleep Subject _"}},
		// Words of the text as proforms.
		{complement(controlBy(u"Subject", [](auto& rule) { rule.ProformType = Pronoun; })),
	     u"cats want books sleep.",
	     {"want(S:cats C:sleep(S:books))"},
	     {"sleep Subject cat"}},
		{complement(controlBy(u"Subject", [](auto& rule) { rule.ProformType = Pronoun; })),
	     u"cats want dogs sleep.",
	     {}},
		{complement({.Path = u"Complement Subject",
	                 .ProformType = Constituent,
	                 .IsRequired = true,
	                 .IsOwnerController = true}),
	     u"cats want dogs sleep.",
	     {AsSubject},
	     {"sleep Subject want"}},
		// The controller lies below the filler, and the proform outside of it.
		{complement(
			 {.Path = u"Subject", .PathToController = u"Object", .IsRequired = true, .IsFillerController = true}),
	     u"want see dogs.",
	     {"want(C:see(O:dogs))"},
	     {"want Subject dog"}},
		// Each proform fills a slot that asks for the next one.
		{complement({.Path = u"Complement Complement", .IsOwnerController = true}),
	     u"want sleep.",
	     {"want(C:sleep)"},
	     {"sleep Complement want", "_ Complement sleep", "_ Complement _"}},
	});
}

TEST(RulesInGraph, AMovedWordNeedsAPlaceThatItHasLeft)
{
	// The star lets the path pass any number of complements, including none, so in "dogs cats want
	// see" dogs may have left the Object of either verb. If the only Object is taken, as in "dogs
	// cats see books", there is no place left and no tree.
	const CControlVariantDescription movement = {.Path = u"Complement* Object",
	                                             .HaveTheSameGrammarValue = true,
	                                             .IsRequired = true,
	                                             .IsFillerController = true,
	                                             .IsMovement = true};
	const CRulesOfVerbs moving = {.Control = {{u"Topic", movement}}};
	checkGraphCases({
		{moving, u"dogs cats see.", {"see(T:dogs S:cats)"}, {"see Object dog moved"}},
		{moving, u"dogs cats see books.", {}},
		{moving,
	     u"dogs cats want see.",
	     {"want(T:dogs S:cats C:see)"},
	     {"want Object dog moved", "see Object dog moved"}},
		// It controls from that place.
		{{.Control = {{u"Topic", movement}, {u"Complement", controlBy(u"Object")}}},
	     u"dogs cats want see books.",
	     {"want(T:dogs S:cats C:see(O:books))"},
	     {"want Object dog moved", "see Subject _"}},
	});
}

TEST(RulesInGraph, RulesAboutDescendantsPrune)
{
	// The fields of a rule are what the word must be, the path to it and the kind of check; the
	// optional fourth says whether words reached only through a link count.
	const auto in = [](std::u16string slot, CCheckDescendantDescription rule) {
		return CRulesOfVerbs{.Descendants = {{slot, rule}}};
	};
	// AllChildren also holds where the path leads nowhere: "Singular" for the subject of the
	// complement removes AsSubject but not AsObject, which has no such subject. ChildExistence
	// needs a word there and so does the opposite. ParentExistence walks upwards: dogs may be an
	// Object only if their verb is itself the Complement of a verb.
	checkGraphCases({
		{in(u"Complement", {u"Singular", u"Complement Subject", AllChildren}), u"cats want dogs sleep.", {AsObject}},
		{in(u"Complement", {u"Plural", u"Complement Subject", AllChildren}),
	     u"cats want dogs sleep.",
	     {AsObject, AsSubject}},
		{in(u"Complement", {u"Plural", u"Complement Subject", ChildExistence}), u"cats want dogs sleep.", {AsSubject}},
		{in(u"Complement", {u"Singular", u"Complement Subject", ChildExistence}), u"cats want dogs sleep.", {}},
		{in(u"Object", {u"Verb", u"Complement", ParentExistence}), u"cats want dogs sleep.", {AsSubject}},
		{in(u"Object", {u"Verb", u"Complement", ParentExistence}),
	     u"cats want see dogs.",
	     {"want(S:cats C:see(O:dogs))"}},
		// The first conjunct has its object only through a link.
		{{}, u"cats want try, see dogs.", {"want(S:cats C:try C:see(O:dogs))"}},
		{in(u"Complement", {u"Plural", u"Complement Object", ChildExistence, true}),
	     u"cats want try, see dogs.",
	     {"want(S:cats C:try C:see(O:dogs))"}},
		{in(u"Complement", {u"Plural", u"Complement Object", ChildExistence, false}), u"cats want try, see dogs.", {}},
	});
}

// --- Random graphs

// What a rule means, without any memo.
struct CPlainRecursion {
	// The marks are used for the way up, so they must come from the same graph and have their
	// parent occurrences collected.
	const CSlotCheckDescendantRule& Rule;
	const CConstituentMarks& Marks;

	bool Holds(const CPreciseConstituent& parent, const CPreciseChildSlot& slot,
	           const CPreciseConstituent& filler) const
	{
		// The path starts at the parent. Upwards the search begins there too, whatever the slot
		// and the filler; downwards the first step passes the slot to the filler.
		const CStateSet start = path().GetInitialStateSet(parent.GrammarValue, condition());
		if (Rule.GetCheckType() == ParentExistence)
			return holdsAbove(parent, start);
		return holdsBelow(filler, pass(start, slot, filler));
	}

private:
	const CControlPath& path() const { return *Rule.GetPath(); }
	bool isForAll() const { return Rule.GetCheckType() == AllChildren; }
	CControlPath::TCondition condition() const
	{
		// Where a grammar value is still open, doubt favours the filler. Each state adds a demand
		// for AllChildren, so a step is taken only if every value fits it, while for existence
		// each state adds a chance, and one fitting value is enough.
		return isForAll() ? CControlPath::TCondition::EveryValueFits : CControlPath::TCondition::SomeValueFits;
	}
	CStateSet pass(const CStateSet& states, const CPreciseChildSlot& slot, const CPreciseConstituent& entered) const
	{
		return path().PassSlot(states, slot.GetSlotNumber(), entered.GrammarValue, condition());
	}
	bool isMetBy(const CPreciseConstituent& word) const
	{
		return CGrammarValueExpression::IsSatisfied(Rule.GetDescendantExpression(), word.GrammarValue);
	}

	bool holdsBelow(const CPreciseConstituent& word, const CStateSet& states) const
	{
		// The path cannot go on from here: nothing is left to object to for AllChildren, and
		// nothing is left to find for existence.
		if (states.IsEmpty())
			return isForAll();
		// One word settles the answer: a word that fails ends AllChildren with false, and a word
		// that fits ends existence with true. Otherwise the search goes on below, since the path
		// may end again deeper.
		if (path().CanEndIn(states) && isMetBy(word) != isForAll())
			return !isForAll();
		const auto holdsIn = [&](const CPreciseChildSlot& slot) {
			// Fillers of a slot are alternatives, of which a tree takes one, so one good filler is
			// enough even for AllChildren. The slots stand in a tree together, so AllChildren
			// needs every one of them.
			return std::ranges::any_of(slot.Fillers(), [&](const CPreciseFillerLink& link) {
				return holdsBelow(*link.Child, pass(states, slot, *link.Child));
			});
		};
		return isForAll() ? std::ranges::all_of(word.Children, holdsIn) : std::ranges::any_of(word.Children, holdsIn);
	}
	bool holdsAbove(const CPreciseConstituent& word, const CStateSet& states) const
	{
		return (path().CanEndIn(states) && isMetBy(word)) ||
		       std::ranges::any_of(Marks[word].ParentOccurrences, [&](const auto& place) {
				   return holdsAbove(*place.Parent, pass(states, place.Parent->Children[place.Slot], *place.Parent));
			   });
	}
};

class GraphSearchesWithMemo : public CHandMadeTreeTest {
protected:
	static constexpr std::u16string_view Slots[] = {u"Subject", u"Object", u"Complement"};
	// Default construction gives the same seed in each run, so a failing graph can be reproduced
	// by its round.
	std::mt19937 random;

	// Its constituents share their children; the root is the last.
	std::vector<CConstituent*> makeGraph()
	{
		std::vector<CConstituent*> made;
		for (int count = 0; count < 8; ++count) {
			CConstituent& parent = word("sleep");
			parent.GrammarValue.SelectGrammeme(
				sentence->Dictionary().FindGrammemeByName(random() % 2 == 0 ? u"Singular" : u"Plural"));
			for (const std::u16string_view name : Slots) {
				// Children are taken only from constituents made before, so there are no cycles.
				// The first has none to choose from, and the check of count also keeps the
				// remainder below from dividing by zero.
				if (count > 0 && random() % 3 != 0) {
					std::vector<CConstituent*> children(1 + random() % 2);
					std::ranges::generate(children, [&] { return made[random() % count]; });
					fill(parent, name, children);
				}
			}
			made.push_back(&parent);
		}
		return made;
	}

	// A universal rule is asked about a list with this one filler, so its result is the answer for
	// that filler, and kept is not needed.
	static bool passesFilter(CGraphControlFilter& filter, const CSurfaceSlot& slot, CConstituent& filler)
	{
		const CSlotCheckDescendantRule& rule = *slot.GetCheckDescendantRule();
		CDynamicBitSet kept;
		return rule.GetCheckType() == AllChildren ? filter.FilterByUniversalRule(rule, slot, {&filler}, kept)
		                                          : filter.HasMatchingDescendant(slot, filler);
	}

	// One filter answers all questions about a parent, by whichever rule.
	void compareOnGraph(std::set<bool>& answers)
	{
		const std::vector<CConstituent*> graph = makeGraph();
		CGraphControlChecker checker;
		// Only what is below the last constituent is marked and compared; others may be
		// unreachable from it.
		checker.Marks.MarkConstituents(std::span(graph).last(1), CConstituentMarks::TParentOccurrences::Collected);
		for (CConstituent* const parent : checker.Marks.Constituents) {
			// The filter lives for all slots of one parent and the checker for the whole graph, so
			// a result remembered under one rule or place and wrongly reused for another shows up
			// as a difference.
			CGraphControlFilter filter(*parent);
			for (const CPreciseChildSlot& slot : parent->Children) {
				const CPlainRecursion plain = {*slot.GetSlot().GetCheckDescendantRule(), checker.Marks};
				for (const CPreciseFillerLink& link : slot.Fillers()) {
					const bool holds = plain.Holds(*parent, slot, *link.Child);
					answers.insert(holds);
					ASSERT_EQ(checker.CheckDescendantRule(*parent, *slot.SurfaceSlot, *link.Child), holds);
					// The filter is asked only about rules that look downwards; those about
					// parents are compared through the checker alone.
					if (plain.Rule.GetCheckType() != ParentExistence) {
						ASSERT_EQ(passesFilter(filter, slot.GetSlot(), *link.Child), holds);
					}
				}
			}
		}
	}
};

TEST_F(GraphSearchesWithMemo, AgreeWithPlainRecursion)
{
	const std::u16string any = u"(Subject | Object | Complement)";
	// In each of these a walk is in several states at once.
	const std::u16string paths[] = {any + u"* Subject " + any, any + u"+ Object{Plural} " + any + u" Subject",
	                                any + u" (Subject Object | " + any + u"+ Complement Complement)"};
	// Three paths with three kinds of check and 100 graphs each make 900 graphs.
	for (const std::u16string& path : paths) {
		for (const auto type : {AllChildren, ChildExistence, ParentExistence}) {
			SCOPED_TRACE(Utf8Str(path) + ", check type " + std::to_string(static_cast<int>(type)));
			CGrammarOfFreeVerbs verbs({.Descendants = {{u"Subject", {u"Plural", path, type}},
			                                           {u"Object", {u"Singular", path, type}},
			                                           {u"Complement", {u"Plural", path, type}}}});
			// A verb keeps only the slots whose rules the sentence could meet.
			sentence.emplace(u"cats want dog sleep dogs sees cat.", verbs, "[RoughAnalysis]\nDisableControlChecking=1");
			std::set<bool> answers;
			for (int round = 0; round < 100; ++round)
				ASSERT_NO_FATAL_FAILURE(compareOnGraph(answers)) << "graph " << round;
			// Both answers must have occurred, otherwise a search that always says the same could
			// agree by chance.
			EXPECT_EQ(answers.size(), 2);
		}
	}
}

} // namespace
