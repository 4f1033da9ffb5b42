/*
 * Checks the control checker on small trees put together by hand under a tiny invented language,
 * then on trees parsed from real English and Russian sentences. A TreeControl test first calls
 * readWith, which turns a CRules into a dictionary and reads a short text with it, and then joins
 * words into a tree with fill, chain or coordinate. The tree goes to a new CControlChecker, and
 * the outcome is compared as pass or fail, or as link texts made by describeSharingIn and
 * describeControlIn. Trees have to be built after readWith, because it replaces the sentence they
 * belong to. The last test hands a list of roots to CGraphControlChecker instead.
 */
#include "syntax/control/ControlChecker.h"

#include "../precise/HandMadeTrees.h"
#include "dictionary_writer/RequiredFillingRules.h"
#include "dictionary_writer/ServiceObjects.h"
#include "syntax/control/GraphControlChecker.h"
#include "syntax/precise/PreciseConstituentsGraphBuilder.h"
#include "syntax/precise/PreciseConstituentsGraphGenerator.h"

#include <gmock/gmock.h>

namespace {

using CDescendantCheck = DictionaryWriter::CCheckDescendantDescription;
using TDescendantCheck = CSlotCheckDescendantRule::TCheckType;
using CSharingRule = DictionaryWriter::CCommonSlotRuleDescription;
using CControlVariants = std::vector<DictionaryWriter::CControlVariantDescription>;
// A candidate for an empty Addressee. An empty condition sets no limit: {u"cat"} is accepted under
// "ask", but {u"cat", u"Verb"} is not, because "ask" is of the kind Asking.
struct CRequiredFiller {
	std::u16string Word;
	std::u16string ParentCondition = {};
	// Tested on the candidate and not on its parent: with u"Question" here "cat" drops out, since
	// it is a Noun.
	std::u16string FillerCondition = {};
};
using CLinkTexts = std::vector<std::string>;

// "receiver Slot child", and in brackets the link that it builds on.
std::string describeSharing(const CPreciseNonTreeLink& link)
{
	// An empty word has no text to be named by, so it shows as "_".
	const auto nameOf = [](const CPreciseConstituent& word) {
		return word.IsOvert() ? CTestSentence::NameOf(*word.GenericConstituent) : "_";
	};
	// Calls itself for the base link, so a chain of links nests its brackets and ends at the link
	// without a base: "ask Attribute cat (ask Object what)".
	return nameOf(*link.ProformParent) + " " + Utf8Str(GetDebugInfoOf(&link.ProformSlot->GetSlot()).Name()) + " " +
	       nameOf(link.FindOriginalCommonChild()) +
	       (link.BaseLink != nullptr ? " (" + describeSharing(*link.BaseLink->AsPrecise()) + ")" : "");
}

// A tree that fails the check is reported as a test failure, but the links made so far are still
// returned. Callers read the links after the checker is gone.
CPreciseNonTreeLinks makeLinksOfTree(CPreciseConstituent& root, TCheckMode mode = TCheckMode::Strict)
{
	CRequiredFillingMap none;
	CControlChecker checker(root, {}, none, mode);
	EXPECT_TRUE(checker.Check());
	return checker.CreatedLinks;
}

CLinkTexts describeSharingIn(CPreciseConstituent& root, TCheckMode mode = TCheckMode::Strict)
{
	// Texts keep the order in which the checker lists its links, and the tests compare that order
	// too.
	CLinkTexts texts;
	std::ranges::transform(makeLinksOfTree(root, mode), std::back_inserter(texts),
	                       [](const CPreciseNonTreeLink* link) { return describeSharing(*link); });
	return texts;
}

// "parent Slot <- controller" for each link, and which links it needs; "refused" where the check fails.
CLinkTexts describeControlIn(CPreciseConstituent& root, CRequiredFillingMap supplied = {})
{
	CControlChecker checker(root, {}, supplied, TCheckMode::Strict);
	// A refused tree gives the single text "refused", while a tree that passes without any link
	// gives an empty list. The tables below rely on this difference.
	if (!checker.Check())
		return {"refused"};
	const auto nameOf = [](const CPreciseConstituent* word) {
		return word->IsOvert() ? CTestSentence::NameOf(*word->GenericConstituent) : "_";
	};
	CLinkTexts texts;
	for (const CPreciseNonTreeLink* const link : checker.CreatedLinks) {
		// The suffixes come in a fixed order: based, through, dependent. The controller may itself
		// be an empty word, as in "ask Addressee <- _, dependent".
		texts.push_back(nameOf(link->ProformParent) + " " +
		                Utf8Str(GetDebugInfoOf(&link->ProformSlot->GetSlot()).Name()) + " <- " +
		                nameOf(link->Controller) + (link->BaseLink != nullptr ? ", based" : "") +
		                (link->GoesThrough.empty() ? "" : ", through") +
		                (link->AdditionalDependencies.empty() ? "" : ", dependent"));
	}
	return texts;
}

// Any word may have a Clause, an Object and an Attribute; "ask" needs an Addressee too.
class TreeControl : public CHandMadeTreeTest {
protected:
	// What a test may vary in the language. With the defaults no slot or form has a descendant or
	// control rule, the Addressee may stay empty, and conjuncts may share an Attribute.
	struct CRules {
		std::optional<CDescendantCheck> OfClause = {};
		std::optional<CDescendantCheck> OfAskingForm = {};
		bool CanAddresseeStayEmpty = true;
		CControlVariants ControlOfClause = {};
		CControlVariants ControlOfAttribute = {};
		std::vector<CRequiredFiller> FillersOfAddressee = {};
		// share() takes the first of these rules for its link model, so a test that calls it must
		// leave at least one here.
		std::vector<CSharingRule> Sharing = {{.Name = u"Shared", .SurfaceSlots = {u"Attribute"}}};
	};
	// The values are indexes into the dictionary's conjunction rules, so they must follow the
	// order in which describe() adds Series and Mixed.
	enum TConjunction { Homogeneous, Heterogeneous };

	// The rules are part of the dictionary, so another set of rules needs another call. The order
	// of words in the text matters as well: it settles which child is left, right or between
	// conjuncts.
	void readWith(const CRules& rules, std::u16string_view text = u"say ask cat what.")
	{
		sentence.reset();
		DictionaryWriter::CDictionary language(1033);
		describe(language, rules);
		// The setting turns control checking off while the text is read, so that the rules meet
		// only the trees that a test builds and checks itself.
		sentence.emplace(text, language, "[RoughAnalysis]\nDisableControlChecking=1");
	}

	// Each word is the Object of the one before, but the second is the Clause of the first.
	CConstituent& chain(const std::vector<std::string_view>& names)
	{
		CConstituent* top = &word(names.back());
		// Works from the last word up to the first: {"say", "say", "cat", "what"} makes "what" the
		// Object of "cat", "cat" the Object of the second "say", and that the Clause of the first.
		// The index is signed, so a single name starts at -1 and comes back as a bare word. The
		// list must not be empty.
		for (int i = std::ssize(names) - 2; i >= 0; --i)
			top = &fill(word(names[i]), i == 0 ? u"Clause" : u"Object", {top});
		return *top;
	}
	// Both conjuncts become Clauses of a new "say", left as child 0 and right as child 1, and the
	// conjunction is set on child 0 to join it with the next.
	CConstituent& coordinate(CConstituent& left, CConstituent& right, TConjunction conjunction)
	{
		CConstituent& parent = fill(fill(word("say"), u"Clause", {&left}), u"Clause", {&right});
		parent.SetSingleConjunctionWithNext(
			0, new CConjunctionLinkModel(sentence->Dictionary().ConjunctionRules()[conjunction]));
		return parent;
	}
	// Builds by hand the link that lets the receiver use another word's child, for tests that pass
	// links in and don't wait for the checker to create them.
	CPreciseNonTreeLink* share(CConstituent& child, CConstituent& receiver, std::u16string_view slotName)
	{
		auto* const link = new CPreciseNonTreeLink;
		link->Controller = &child;
		// The proform is made from "cat" whatever the shared child is; the link knows the real
		// child through Controller and through the model below.
		link->Proform = CConstituent::ConstructFromModel(model("cat"));
		link->ProformParent = &receiver;
		link->ProformSlot = &slot(receiver, slotName);
		link->Model = new CCommonChildModel(
			CNonTreeLinkModel::TOrigin::Analysis,
			*sentence->Dictionary().ConjunctionRules()[Homogeneous]->GetAllowedCommonSlotRules()[0],
			child.OriginalConstituent, receiver.OriginalConstituent, link->ProformSlot->GetSlotNumber());
		return link;
	}

	// Runs the whole check with no supplied words, so a slot that must be filled can count on the
	// tree and the given links alone.
	static bool passes(CConstituent& root, const CPreciseNonTreeLinks& links = {}, TCheckMode mode = TCheckMode::Strict)
	{
		CRequiredFillingMap none;
		return CControlChecker(root, links, none, mode).Check();
	}
	// Runs just the check of paths, without the rest of Check(). It can accept a tree that the
	// whole check refuses: with a rule that wants a question below, "what say cat" passes here and
	// fails there.
	static bool passesAtFirst(CConstituent& root)
	{
		CRequiredFillingMap none;
		return CControlChecker(root, {}, none, TCheckMode::Strict).CheckControlPaths(root);
	}

private:
	// Builds the whole language in dependency order: grammar, then words with their meanings,
	// slots, paradigms, punctuation and conjunctions, since later descriptions refer to earlier
	// ones by name, label or pointer.
	static void describe(DictionaryWriter::CDictionary& language, const CRules& rules)
	{
		using namespace DictionaryWriter;
		using enum TGrammarCategoryKind;
		language.Separators = u",.";
		language.Header.PartOfSpeechCategory = language.Grammar.AddCategory(
			{u"Kind", ClassifyingForLexeme, {u"Verb", u"Asking", u"Noun", u"Question", u"Sentence"}});
		language.Grammar.AddCategory({u"Use", UniversalSyntactic, {u"Plain", u"Asks"}});
		DeclareServiceGrammar(language);
		CClassDescription& anything = language.Classes.Add({.Name = u"Anything"});
		std::map<std::u16string, const CClassDescription*> meanings;
		// Gives the lemma a lexical class of its own under Anything and remembers it in meanings,
		// where the fillers of the Addressee look it up by the same lemma.
		const auto addWord = [&](std::u16string lemma, std::u16string_view kind) {
			CClassDescription& meaning =
				language.Classes.Add({.Name = lemma, .Parent = &anything, .Type = CClassDescription::TType::Lexical});
			meanings[lemma] = &meaning;
			return &language.Lexemes.Add({.Lemma = lemma,
			                              .Grammemes = language.Grammar.Grammemes({kind}),
			                              .LexicalVariants = {&meaning},
			                              .IsFlective = false});
		};
		addWord(u"say", u"Verb");
		addWord(u"ask", u"Asking");
		addWord(u"what", u"Question");
		for (const auto noun :
		     {u"cat", u"#UnknownWord", u"#ForeignWord", u"#Acronym", u"#Expression", u"#EmergencyGap"})
			addWord(noun, u"Noun");
		// The four surface slots of words share this one role, so it must allow several fillers:
		// "say" with an Object and a Clause fills it twice.
		language.SemanticSlots.Add({.Name = u"Role", .AllowsMultipleFilling = true});
		language.ClassSlots.Add(anything, {.Slot = u"Role", .Fillings = {{.Classes = {&anything}}}});

		// Without a rule the label stays empty, and the slot or form is described as having none.
		// The next helper does the same for control rules.
		const auto addCheck = [&](std::u16string name, const std::optional<CDescendantCheck>& rule) {
			return rule ? language.ControlRules.AddCheckDescendantRule(name, *rule) : CLabel();
		};
		const auto addControl = [&](std::u16string name, const CControlVariants& variants) {
			return variants.empty() ? CLabel() : language.ControlRules.Add(name, variants);
		};
		std::vector<CRequiredFillingDescription> fillers;
		// The order changes here: a test names the word first, the description takes the two
		// conditions first and the meaning last.
		for (const auto& [word, ofParent, ofFiller] : rules.FillersOfAddressee)
			fillers.push_back({ofParent, ofFiller, meanings.at(word)});
		language.SurfaceSlots.Add({.Name = u"Clause",
		                           .SemanticSlots = {u"Role"},
		                           .ControlRule = addControl(u"Control", rules.ControlOfClause),
		                           .CheckDescendantRule = addCheck(u"Slot", rules.OfClause)});
		language.SurfaceSlots.Add({.Name = u"Object", .SemanticSlots = {u"Role"}});
		language.SurfaceSlots.Add({.Name = u"Attribute",
		                           .SemanticSlots = {u"Role"},
		                           .ControlRule = addControl(u"Movement", rules.ControlOfAttribute)});
		language.SurfaceSlots.Add(
			{.Name = u"Addressee",
		     .SemanticSlots = {u"Role"},
		     .CanStayEmpty = rules.CanAddresseeStayEmpty,
		     .RequiredFillingRule =
		         fillers.empty() ? CLabel() : AddRequiredFillingRule(language, u"Somebody", fillers)});
		std::vector<CParadigmLevel> levels;
		for (const char16_t* const name : {u"Clause", u"Object", u"Attribute"})
			levels.push_back(language.SyntParadigms.AddOptional({{name}}));
		// The kind of a word decides its form. "ask" fits just Asks, which brings the Addressee
		// and may carry a descendant rule; verbs, nouns and questions fit just Plain. So when the
		// rule of Asks fails, "ask" has no other form to fall back on.
		levels.push_back(
			language.SyntParadigms.AddLevel(u"Use", {{.Grammeme = u"Plain", .Condition = u"Verb | Noun | Question"},
		                                             {.Grammeme = u"Asks",
		                                              .Slots = {{u"Addressee"}},
		                                              .Condition = u"Asking",
		                                              .CheckDescendantRule = addCheck(u"Form", rules.OfAskingForm)}}));
		language.SyntParadigms.Add({.Name = u"Words",
		                            .Categories = {u"Kind"},
		                            .Condition = u"Verb | Asking | Noun | Question",
		                            .UniversalLevels = levels});

		const auto comma = language.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
		// Words get their constituents only inside of a sentence.
		language.Punctuators.Add({.Name = u"FullStop", .Forms = {u"."}, .IsBeforeSpace = true});
		// A text is a row of words and commas closed by a full stop, so the texts given to
		// readWith need that final stop.
		language.BracketedConstructions.Add({.Name = u"Statement",
		                                     .Content = u"(Word | Comma)+",
		                                     .RightBracket = u"FullStop",
		                                     .Lexeme = addWord(u"#Sentence", u"Sentence"),
		                                     .IsMainSentence = true});
		language.SurfaceSlots.AddClass({.Name = u"Inside", .IsInternal = true});
		language.SurfaceSlots.Add(
			{.Name = u"Fragment", .Class = u"Inside", .AllowsMultipleFilling = true, .IsInner = true});
		language.SyntParadigms.Add({.Name = u"Sentences",
		                            .Categories = {u"Kind"},
		                            .Condition = u"Sentence",
		                            .UniversalLevels = {language.SyntParadigms.AddOptional({{u"Fragment"}})}});

		std::vector<CLabel> sharing;
		for (const CSharingRule& rule : rules.Sharing)
			sharing.push_back(language.ConjunctionRules.AddCommonSlotRule(rule));
		language.ConjunctionRules.Add({.Name = u"Series", .AllowedCommonSlotRules = sharing, .Punctuators = {{comma}}});
		// Uses the same comma as Series but is not homogeneous and has no sharing rules, so the
		// two kinds of coordination differ in the rule alone and not in the text.
		language.ConjunctionRules.Add({.Name = u"Mixed", .IsHomogeneous = false, .Punctuators = {{comma}}});
	}
};

// Starts with a slot that may stay empty, then makes it necessary and goes through the ways to
// satisfy it. The failing chain puts "ask" two levels down, so the need is checked below the top
// of the tree as well. Tolerant mode lets the empty slot pass.
TEST_F(TreeControl, ASlotThatIsNeededIsFilledByAChildAConjunctALinkOrASuppliedWord)
{
	readWith({.CanAddresseeStayEmpty = true});
	EXPECT_TRUE(passes(chain({"say", "ask"})));

	readWith({.CanAddresseeStayEmpty = false});
	const auto complete = [&]() -> CConstituent& { return fill(word("ask"), u"Addressee", {&word("cat")}); };
	EXPECT_TRUE(passes(fill(word("say"), u"Clause", {&complete()})));
	EXPECT_FALSE(passes(chain({"say", "say", "ask"})));
	EXPECT_TRUE(passes(chain({"say", "ask"}), {}, TCheckMode::Tolerant));

	// One filled Addressee serves both conjuncts, whichever of them has it, but not across a
	// heterogeneous conjunction.
	EXPECT_TRUE(passes(coordinate(word("ask"), complete(), Homogeneous)));
	EXPECT_TRUE(passes(coordinate(complete(), word("ask"), Homogeneous)));
	EXPECT_FALSE(passes(coordinate(word("ask"), complete(), Heterogeneous)));

	CConstituent& tree = chain({"say", "ask"});
	CConstituent& ask = tree.GetChild(0);
	EXPECT_TRUE(passes(tree, {share(word("cat"), ask, u"Addressee")}));
	// A supplied word is filed under the original constituent of the word that lacks it, with the
	// slot and the parent it belongs to. The step that looks at coordinated slots is called by
	// itself here.
	CRequiredFillingMap supplied;
	supplied.Add(ask.OriginalConstituent,
	             {CConstituent::ConstructFromModel(model("cat")), &slot(ask, u"Addressee"), &ask, {}});
	EXPECT_TRUE(CControlChecker(tree, {}, supplied, TCheckMode::Strict).CheckCoordinatedSlots(tree));
}

// The rule sits on the Clause slot, and its path starts from the word that has this slot, not from
// the Clause. Paths with "?" or "*" may take no step at that point, so "Clause?" also reaches the
// starting word.
TEST_F(TreeControl, DescendantRulesOfASlotFollowTheirPaths)
{
	using enum TDescendantCheck;
	const CDescendantCheck onlyNouns = {u"Noun", u"Clause Object+", AllChildren};
	const CDescendantCheck someQuestion = {u"Question", u"Clause Object*", ChildExistence};
	// AllChildren holds when the path reaches nothing, as for "say say". "Clause?" with Noun fails
	// on "say cat", since the path without a step reaches the verb "say"; an empty path looks at
	// the starting word alone, so "cat say" passes. "what say cat" passes at first, but fails in
	// the end because "Clause Object*" reaches "say" and "cat" and no question. "say what" has no
	// Object to follow, so it fails at once.
	const struct {
		CDescendantCheck Rule;
		std::vector<std::string_view> Words;
		bool PassesAtFirst;
		bool Passes;
	} cases[] = {
		{onlyNouns, {"say", "say"}, true, true},
		{onlyNouns, {"say", "say", "cat", "cat"}, true, true},
		{onlyNouns, {"say", "say", "cat", "what"}, false, false},
		{{u"Noun", u"Clause?", AllChildren}, {"say", "cat"}, false, false},
		{{u"Noun", u"Clause?", AllChildren}, {"cat", "cat"}, true, true},
		{{u"Noun", u"", AllChildren}, {"cat", "say"}, true, true},
		{someQuestion, {"say", "say", "cat", "what"}, true, true},
		{someQuestion, {"what", "say", "cat"}, true, false},
		{{u"Question", u"Object", ChildExistence}, {"say", "what"}, false, false},
		{{u"Question", u"Clause?", ChildExistence}, {"what", "say"}, true, true},
		{{u"Question", u"Object", ParentExistence}, {"say", "what"}, true, false},
	};
	for (const auto& one : cases) {
		SCOPED_TRACE(&one - cases);
		readWith({.OfClause = one.Rule});
		EXPECT_EQ(passesAtFirst(chain(one.Words)), one.PassesAtFirst);
		EXPECT_EQ(passes(chain(one.Words)), one.Passes);
	}

	// ParentExistence looks upwards: the path must lead from a question down to the word with the
	// Clause. In below(), that word is the Object of "cat", and "cat" hangs under the top word.
	// With "what" on top and Object twice, "Object+" fits; with "cat" on top there is no question,
	// and an Attribute step breaks the path.
	readWith({.OfClause = CDescendantCheck{u"Question", u"Object+", ParentExistence}});
	const auto below = [&](std::string_view top, std::u16string_view slotName) -> CConstituent& {
		return fill(word(top), slotName, {&fill(word("cat"), u"Object", {&chain({"say", "say"})})});
	};
	EXPECT_TRUE(passes(below("what", u"Object")));
	EXPECT_FALSE(passes(below("cat", u"Object")));
	EXPECT_FALSE(passes(below("what", u"Attribute")));
}

// The check of paths is content when one conjunct has the question, but the whole check wants it
// for both. The link gives the first conjunct an Object too, and that counts only if the rule is
// told to follow links, the last value of the description.
TEST_F(TreeControl, AConjunctGetsItsDescendantOnlyThroughALinkThatTheRuleFollows)
{
	for (const bool followsLinks : {false, true}) {
		readWith({.OfClause =
		              CDescendantCheck{u"Question", u"Clause Object", TDescendantCheck::ChildExistence, followsLinks}});
		EXPECT_FALSE(passesAtFirst(coordinate(word("say"), word("say"), Homogeneous)));

		CConstituent &question = word("what"), &first = word("say");
		CConstituent& tree = coordinate(first, fill(word("say"), u"Object", {&question}), Homogeneous);
		EXPECT_TRUE(passesAtFirst(tree));
		EXPECT_FALSE(passes(tree));
		EXPECT_EQ(passes(tree, {share(question, first, u"Object")}), followsLinks);
	}
}

// The rule belongs to the form Asks and not to a slot. With "cat" as its Object "ask" loses its
// one form, so the tree is refused.
TEST_F(TreeControl, AWordNeedsAFormWhoseDescendantRuleHolds)
{
	readWith({.OfAskingForm = CDescendantCheck{u"Question", u"Object", TDescendantCheck::ChildExistence}});
	EXPECT_TRUE(passes(chain({"say", "ask", "what"})));
	EXPECT_FALSE(passes(chain({"say", "ask", "cat"})));
}

// Path leads from the owner of the rule to the position that is controlled, PathToController to
// the controller. When the filler is the controller, the second path starts from the filler:
// "Object" then gives "what", the Object of "ask", and not "cat", the Object of "say".
TEST_F(TreeControl, AVariantSaysWhoControlsWhatAndTheFirstWhetherItMust)
{
	using enum CSlotControlRuleVariant::TProformType;
	const std::u16string path = u"Clause Addressee";
	const CLinkTexts refused = {"refused"};
	// In the fourth case the first variant is not required, so nothing is refused although the
	// second one is. In the fifth the first is required and finds no Attribute, but the second
	// finds "cat", and that is enough. A condition that fails on a variant that is not required
	// gives no link and no refusal. Owner and path can both supply controllers, which makes two
	// links for the same slot.
	const struct {
		CControlVariants Variants;
		CLinkTexts Links;
	} cases[] = {
		{{{.Path = path, .PathToController = u"Object", .IsRequired = true}}, {"ask Addressee <- cat"}},
		{{{.Path = path, .PathToController = u"Attribute", .IsRequired = true}}, refused},
		{{{.Path = path, .IsRequired = true}}, refused},
		{{{.Path = path, .PathToController = u"Attribute"},
	      {.Path = path, .PathToController = u"Attribute", .IsRequired = true}},
	     {}},
		{{{.Path = path, .PathToController = u"Attribute", .IsRequired = true},
	      {.Path = path, .PathToController = u"Object"}},
	     {"ask Addressee <- cat"}},
		{{{.Path = path, .PathToController = u"Object", .ControllerCondition = u"Question"}}, {}},
		{{{.Path = path, .PathToController = u"Object", .OwnerCondition = u"Noun"}}, {}},
		{{{.Path = path, .PathToController = u"Object", .ControllerCanBeLeft = false}}, {}},
		{{{.Path = path, .PathToController = u"Object", .ControllerCanBeRight = false}}, {"ask Addressee <- cat"}},
		{{{.Path = path, .IsOwnerController = true}}, {"ask Addressee <- say"}},
		{{{.Path = path, .PathToController = u"Object?", .IsOwnerController = true}},
	     {"ask Addressee <- say", "ask Addressee <- cat"}},
		{{{.Path = u"Attribute", .IsFillerController = true}}, {"say Attribute <- ask"}},
		{{{.Path = u"Attribute", .PathToController = u"Object", .IsFillerController = true}},
	     {"say Attribute <- what"}},
		// A position that the text has filled takes no empty word, but its filler may be the proform.
		{{{.Path = u"Clause Object", .IsRequired = true, .IsOwnerController = true}}, refused},
		{{{.Path = u"Clause Object",
	       .IsRequired = true,
	       .IsNotRequiredIfPositionFilled = true,
	       .IsOwnerController = true}},
	     {}},
		{{{.Path = u"Clause Object", .PathToController = u"Object", .ProformType = Pronoun}}, {"ask Object <- cat"}},
		{{{.Path = u"Clause Object",
	       .PathToController = u"Object",
	       .ProformType = Pronoun,
	       .ProformCondition = u"Noun"}},
	     {}},
		{{{.Path = u"Object", .ProformType = Constituent, .IsFillerController = true}}, {"say Object <- ask"}},
		{{{.Path = u"Attribute?", .ProformType = Constituent, .IsFillerController = true}}, {}},
	};
	for (const auto& one : cases) {
		SCOPED_TRACE(&one - cases);
		// "cat" stands before "say" and "ask", so a variant that forbids controllers on the left
		// finds none, while one that forbids them on the right still gets "cat".
		readWith({.ControlOfClause = one.Variants}, u"cat say ask what.");
		CConstituent& tree = fill(word("say"), u"Object", {&word("cat")});
		// fill changes the tree in place, so its result can be dropped here.
		fill(tree, u"Clause", {&fill(word("ask"), u"Object", {&word("what")})});
		EXPECT_EQ(describeControlIn(tree), one.Links);
	}
}

// Two rules work together: the Attribute of "say" is linked to an empty Object of "say", and the
// rule of the Clause then looks for its controller through that empty Object.
TEST_F(TreeControl, PathsLeadThroughProformsAndOnToWordsThatWereMoved)
{
	const DictionaryWriter::CControlVariantDescription toObject = {
		.Path = u"Object", .HaveTheSameGrammarValue = true, .IsFillerController = true, .IsMovement = true};
	const auto check = [&](std::u16string pathToController) {
		readWith({.ControlOfClause = {{.Path = u"Clause Addressee",
		                               .PathToController = pathToController,
		                               .IsRequired = true}},
		          .ControlOfAttribute = {toObject}},
		         u"what cat say ask.");
		// "what" hangs under the moved "cat", so a path can reach it only by going from the empty
		// Object on to "cat".
		CConstituent& moved = fill(word("cat"), u"Object", {&word("what")});
		return describeControlIn(fill(fill(word("say"), u"Attribute", {&moved}), u"Clause", {&word("ask")}));
	};
	// "Object" stops at the empty word, which becomes the controller, and the new link depends on
	// another. "Object Object" goes on through it to "cat" and its Object "what". "Object
	// Attribute" gets as far as "cat", which has no Attribute, and the required control fails.
	EXPECT_EQ(check(u"Object"), (CLinkTexts{"say Object <- cat", "ask Addressee <- _, dependent"}));
	EXPECT_EQ(check(u"Object Object"), (CLinkTexts{"say Object <- cat", "ask Addressee <- what, through"}));
	EXPECT_EQ(check(u"Object Attribute"), CLinkTexts{"refused"});
}

// The Addressee of "ask" must be filled and must also control the Object of "say". The supplied
// words are collected from the finished tree before the check, which receives them as a map.
TEST_F(TreeControl, ASlotWithARuleOfRequiredFillingGetsAWordThatCanControl)
{
	const auto supply = [&](std::vector<CRequiredFiller> fillers, bool isFilledInText = false) {
		readWith({.CanAddresseeStayEmpty = false,
		          .ControlOfClause = {{.Path = u"Clause Object", .PathToController = u"Addressee", .IsRequired = true}},
		          .FillersOfAddressee = std::move(fillers)},
		         u"ask what say.");
		CConstituent& tree = isFilledInText ? fill(word("ask"), u"Addressee", {&word("what")}) : word("ask");
		CRequiredFillingMap supplied;
		FillRequiredSlotsInSubtree(supplied, fill(tree, u"Clause", {&word("say")}));
		CLinkTexts texts = describeControlIn(tree, supplied);
		// Adds the class of a supplied word and the indexes of the filler descriptions that fit,
		// counted from 0 in the order of the list. A slot filled in the text gets no entry, so
		// nothing is added.
		for (const CRequiredFillingEntry& entry : supplied.ValuesOf(tree.OriginalConstituent)) {
			texts.push_back(Utf8Str(GetDebugInfoOf(&entry.Constituent->GetFirstLexicalClass()).Name()));
			for (const int variant : entry.Constituent->PossibleItems)
				texts.back() += " " + std::to_string(variant);
		}
		return texts;
	};
	EXPECT_EQ(supply({{u"cat"}}), (CLinkTexts{"say Object <- _", "cat 0"}));
	EXPECT_EQ(supply({{u"cat"}}, true), CLinkTexts{"say Object <- what"});
	EXPECT_EQ(supply({{u"cat", u"Verb"}}), CLinkTexts{"refused"});
	// Variant 0 wants a verb as parent and "ask" is not one; variant 1 wants a question as filler
	// and "cat" is a noun; variant 2 fits. Hence "cat 2".
	EXPECT_EQ(supply({{u"cat", u"Verb"}, {u"cat", {}, u"Question"}, {u"cat", u"Asking", u"#LeftChild"}}),
	          (CLinkTexts{"say Object <- _", "cat 2"}));
}

// A child nearer to the conjuncts can be shared only after the shareable ones outside it, and its
// link then builds on theirs. In "what cat say, ask." the outermost child is "what", so the link
// of "cat" is based on the link of "what".
TEST_F(TreeControl, ChildrenAreSharedFromTheOuterEdgeInwards)
{
	const CRules both = {.Sharing = {{.Name = u"Shared", .SurfaceSlots = {u"Attribute", u"Object"}}}};
	const auto giver = [&](std::u16string_view ofWhat, std::u16string_view ofCat) -> CConstituent& {
		return fill(fill(word("say"), ofWhat, {&word("what")}), ofCat, {&word("cat")});
	};
	readWith(both, u"what cat say, ask.");
	EXPECT_EQ(describeSharingIn(coordinate(giver(u"Object", u"Attribute"), word("ask"), Homogeneous)),
	          (CLinkTexts{"ask Object what", "ask Attribute cat (ask Object what)"}));
	EXPECT_EQ(describeSharingIn(coordinate(giver(u"Object", u"Attribute"), word("ask"), Heterogeneous)), CLinkTexts());
	// A child that is never shared is not in the way; one that could be shared, but isn't, is.
	EXPECT_EQ(describeSharingIn(coordinate(giver(u"Clause", u"Attribute"), word("ask"), Homogeneous)),
	          CLinkTexts{"ask Attribute cat"});
	// This "ask" has an Object already, so it can take no second one. If "what" is the Object of
	// the giver, it is not shared and blocks "cat" behind it. If "what" is the Attribute, it is
	// shared first and only "cat" is left out.
	const auto withObject = [&]() -> CConstituent& { return fill(word("ask"), u"Object", {&word("ask")}); };
	EXPECT_EQ(describeSharingIn(coordinate(giver(u"Object", u"Attribute"), withObject(), Homogeneous)), CLinkTexts());
	EXPECT_EQ(describeSharingIn(coordinate(giver(u"Attribute", u"Object"), withObject(), Homogeneous)),
	          CLinkTexts{"ask Attribute what"});

	readWith(both, u"ask, say what cat.");
	// The mirror image: the children follow the giver, so the outer edge is on the right and "cat"
	// comes first.
	CConstituent& tree = coordinate(word("ask"), giver(u"Object", u"Attribute"), Homogeneous);
	EXPECT_EQ(describeSharingIn(tree), (CLinkTexts{"ask Attribute cat", "ask Object what (ask Attribute cat)"}));
	// A link goes with an end that is refused, and takes along what builds on it.
	tree.GetChild(1).GetChild(1).IsAlive = false;
	EXPECT_EQ(describeSharingIn(tree), CLinkTexts());
}

// In "say cat, ask." the child stands between the conjuncts. As a child of "say" it can be shared
// with "ask" if the rule allows inner dependents.
TEST_F(TreeControl, AChildBetweenConjunctsIsSharedOnlyRightwardsAndByARuleThatAllowsIt)
{
	for (const bool isAllowed : {false, true}) {
		readWith({.Sharing = {{.Name = u"Shared", .SurfaceSlots = {u"Object"}, .AllowsInnerDependents = isAllowed}}},
		         u"say cat, ask.");
		EXPECT_EQ(describeSharingIn(coordinate(fill(word("say"), u"Object", {&word("cat")}), word("ask"), Homogeneous)),
		          isAllowed ? CLinkTexts{"ask Object cat"} : CLinkTexts());
		// As a child of the right conjunct the same "cat" would have to be shared leftwards, and
		// no setting of the rule permits that.
		EXPECT_EQ(describeSharingIn(coordinate(word("say"), fill(word("ask"), u"Object", {&word("cat")}), Homogeneous)),
		          CLinkTexts());
	}
}

// "what" can go from "say" to "ask", and "cat" from "ask" to "say". Without "cat" there is no link
// in return, so the link of "what" is dropped too.
TEST_F(TreeControl, ALinkThatNeedsAPartnerStaysOnlyWithIt)
{
	readWith({.Sharing = {{.Name = u"Shared", .SurfaceSlots = {u"Attribute", u"Object"}, .NeedsPartnerLink = true}}},
	         u"what say, ask cat.");
	CConstituent& first = fill(word("say"), u"Attribute", {&word("what")});
	EXPECT_EQ(describeSharingIn(coordinate(first, word("ask"), Homogeneous)), CLinkTexts());

	const CPreciseNonTreeLinks links =
		makeLinksOfTree(coordinate(first, fill(word("ask"), u"Object", {&word("cat")}), Homogeneous));
	ASSERT_EQ(links.size(), 2u);
	// The two links depend on each other: link 0 names link 1 and link 1 names link 0, as 1 - i
	// picks the other one.
	for (const int i : {0, 1}) {
		ASSERT_EQ(links[i]->AdditionalDependencies.size(), 1);
		EXPECT_EQ(links[i]->AdditionalDependencies[0], links[1 - i]);
	}
}

// The four rules allow the same link. The one with quality 0 wins, -100 and -5119 stay as variants
// from better to worse, and -5120 is too bad to be kept. The rules are added in another order, so
// the result cannot come from their order alone.
TEST_F(TreeControl, RulesForOneChildGiveOneLinkWithTheBestOfThemAndTheGoodOnesAsItsVariants)
{
	// Clears the default rule, which would otherwise compete with the four below.
	CRules rules = {.Sharing = {}};
	for (const int quality : {-5119, -100, 0, -5120}) {
		rules.Sharing.push_back({.Name = u"Rule" + std::u16string(rules.Sharing.size(), u'+'),
		                         .SurfaceSlots = {u"Attribute"},
		                         .Quality = CQuality(quality)});
	}
	readWith(rules, u"cat say, ask.");
	const CPreciseNonTreeLinks links =
		makeLinksOfTree(coordinate(fill(word("say"), u"Attribute", {&word("cat")}), word("ask"), Homogeneous));
	ASSERT_EQ(links.size(), 1u);
	const auto ruleOf = [](const auto* link) {
		return link->Model->template As<CCommonChildModel>()->Rule.GetQuality();
	};
	EXPECT_EQ(ruleOf(links[0]), 0);
	std::vector<int> variants;
	// Variants differ from the main link in their rule; they point back to it as their group and
	// share its proform.
	for (const CPreciseNonTreeLink* const variant : links[0]->VariantList) {
		variants.push_back(ruleOf(variant));
		EXPECT_EQ(variant->VariantGroup, links[0]);
		EXPECT_EQ(variant->Proform, links[0]->Proform);
	}
	EXPECT_THAT(variants, testing::ElementsAre(-100, -5119));
}

// Builds four Clauses of which the first three are joined homogeneously and the last one
// heterogeneously. A run is the same whichever of its members is asked about, and a word joined by
// no homogeneous conjunction has an empty one.
TEST_F(TreeControl, ARunOfConjunctsEndsWhereUnlikeOnesAreJoined)
{
	readWith({});
	CConstituent& tree = coordinate(word("ask"), word("cat"), Homogeneous);
	for (const TConjunction conjunction : {Homogeneous, Heterogeneous}) {
		fill(tree, u"Clause", {&word("what")});
		// The conjunction is set on the left one of the two words it joins. After the new child is
		// added, that is the last but one: index 1 of three children, then index 2 of four.
		tree.SetSingleConjunctionWithNext(
			tree.ChildCount() - 2, new CConjunctionLinkModel(sentence->Dictionary().ConjunctionRules()[conjunction]));
	}
	CRequiredFillingMap none;
	// The queries below work on a checker whose Check() was not called.
	const CControlChecker checker(tree, {}, none, TCheckMode::Strict);
	for (const int index : {0, 1, 2}) {
		EXPECT_THAT(checker.GetConjunctRun(tree.GetChild(index)),
		            testing::ElementsAre(&tree.GetChild(0), &tree.GetChild(1), &tree.GetChild(2)));
		EXPECT_EQ(checker.IsHomogeneousRightConjunct(tree.GetChild(index)), index > 0);
	}
	EXPECT_THAT(checker.GetConjunctRun(tree.GetChild(3)), testing::IsEmpty());
	EXPECT_THAT(checker.GetConjunctRun(tree), testing::IsEmpty());
}

// Works with the real dictionaries and the first tree found for each sentence, so the expected
// links depend on the analysis as well as on the checker.
TEST(ControlOfSentences, ConjunctsGetLinksToTheirCommonChildren)
{
	// With three verbs the links go from the verb that has the child to its neighbour and then
	// further: "buys" gives its Subject to "opens", and the link of "reads" builds on that one.
	// The Object goes the other way, from "reads" to "opens" to "buys". In "Cats and old dogs" the
	// adjective stands between the conjuncts and is not shared, and singular "Старая" does not
	// agree with plural "собаки".
	const struct {
		std::uint16_t Language;
		std::u16string_view Text;
		CLinkTexts Links;
	} cases[] = {
		{English, u"Old cats and dogs sleep in the garden.", {"dogs Attribute Old"}},
		{English, u"Cats and old dogs sleep in the garden.", {}},
		{English, u"The girl buys and reads the book.", {"reads Subject girl", "buys Object book"}},
		{English,
	     u"The girl buys, opens and reads the book.",
	     {"opens Subject girl", "reads Subject girl (opens Subject girl)", "opens Object book",
	      "buys Object book (opens Object book)"}},
		{English, u"The girl sleeps and reads the book.", {"reads Subject girl"}},
		{English, u"She reads the letter, and he writes the answer.", {}},
		{Russian, u"Старые кошки и собаки спят в саду.", {"собаки Attribute Старые"}},
		{Russian, u"Старая кошка и собаки спят в саду.", {}},
		{Russian, u"Девочка покупает и читает книгу.", {"читает Subject Девочка", "покупает Object книгу"}},
		{Russian,
	     u"Девочка покупает, открывает и читает книгу.",
	     {"открывает Subject Девочка", "читает Subject Девочка (открывает Subject Девочка)", "открывает Object книгу",
	      "покупает Object книгу (открывает Object книгу)"}},
		{Russian, u"Она читает письмо, а он пишет ответ.", {}},
	};
	for (const auto& [language, text, links] : cases) {
		SCOPED_TRACE(Utf8Str(text));
		CTestSentence sentence(text, language);
		CPreciseConstituentsGraphBuilder builder(*sentence.IntermediateGraph());
		CPreciseConstituentsGraphBuilder::CGraphs graphs;
		// The graphs are read only after both steps succeed; otherwise the tree is null, and the
		// failure is recorded without stopping the other sentences.
		CPreciseConstituent* const tree =
			builder.Build() && builder.GetNextGraphs(graphs) ? graphs[0]->GetNextTree() : nullptr;
		if (tree == nullptr) {
			ADD_FAILURE() << "no tree";
			continue;
		}
		// The same tree is checked twice, so the first check must leave it fit for the second, and
		// both modes must give the same links.
		for (const TCheckMode mode : {TCheckMode::Strict, TCheckMode::Tolerant})
			EXPECT_EQ(describeSharingIn(*tree, mode), links);
	}
}

// Takes plain sentences through the generator, which has to be prepared before it generates, and
// checks the first result. A failed ASSERT ends the whole test, so the second sentence is not
// tried then.
TEST(ControlOfSentences, SentencesWithoutRulesPassAllChecks)
{
	for (const std::u16string_view text : {u"The cat sleeps.", u"The old cat sleeps."}) {
		CTestSentence sentence(text, English);
		CPreciseConstituentsGraphGenerator generator(sentence.IntermediateGraph()->GetResultConstituents());
		ASSERT_TRUE(generator.Prepare());
		generator.Generate();
		ASSERT_THAT(generator.Output, testing::Not(testing::IsEmpty()));

		CPreciseConstituent& root = *generator.Output.front();
		CRequiredFillingMap supplied;
		EXPECT_TRUE(CControlChecker(root, {}, supplied, TCheckMode::Strict).Check());
		const CPreciseConstituent& verb = root.GetChild(0);
		EXPECT_EQ(CTestSentence::NameOf(*verb.GetChild(0).GenericConstituent), "cat");
		// The default grammeme of the control category serves as the yardstick: the verb must have
		// no other value in that category after the check.
		const TGrammeme uncontrolled =
			CGrammarCategory::GetDefaultGrammemeOf(&sentence.Dictionary().Header(), &CMainHeader::ControlCategory);
		EXPECT_FALSE(verb.GrammarValue.HasOtherValuesInCategory(uncontrolled));
	}
}

// The main pass over a graph, with a verb that lacks its subject beside one that has it.
using GraphControlPass = CHandMadeTreeTest;

// The bare "sleeps" has no Subject and is taken out of the list that the caller passed in, while
// the complete phrase stays.
TEST_F(GraphControlPass, ARootThatLacksASlotIsRemoved)
{
	read();
	CConstituent& complete = fill(phrase("sleeps", 2, 4), u"Subject", {&word("cat")});
	CPreciseConstituents roots = {&word("sleeps"), &complete};
	CGraphControlChecker().Check(roots);
	EXPECT_THAT(roots, testing::ElementsAre(&complete));
}

} // namespace
