/*
 * Tests the matching of collocations and templates on syntactic trees, and the checker that turns
 * matches into link bonuses or drops the meanings of absent idioms. The fixture describes a small
 * grammar. A test adds its collocations, then either installs the grammar and analyses sentences,
 * or reads one sentence for its words and builds trees by hand from short texts. Matches go to a
 * listing sink, which writes them as text to compare. Collocations have to be added before the
 * sentence is read or the grammar installed, since labels are resolved in the dictionary made from
 * it.
 */
#include "syntax/collocations/PreciseCollocationChecker.h"

#include "dictionary/expressions/CollocationItemTemplate.h"
#include "semantics/analysis/SemanticGraphGenerator.h"
#include "support/Qualities.h"
#include "syntax/collocations/PreciseCollocationTemplateMatcher.h"
#include "syntax/links/NonTreeLinksGenerator.h"
#include "syntax/precise/HandMadeTrees.h"
#include "syntax/precise/PreciseConstituentsGraphBuilder.h"
#include "syntax/trees/SyntacticStructure.h"
#include "syntax/trees/SyntacticStructureBuilder.h"

namespace {

// Transitive verbs with a particle and a place for a moved object. "Take" and "part" have two meanings each.
class PreciseCollocations : public CHandMadeTreeTest {
protected:
	using CClass = CTinyGrammar::CClass;
	using CItem = DictionaryWriter::CCollocationItemDescription;
	using CMatcher = CPreciseCollocationMatcher;
	using TKind = CCollocation::TKind;

	CClass &taking = meaning(u"Taking", grammar.Process), &starting = meaning(u"Starting", grammar.Process);
	CClass &piece = meaning(u"Piece", grammar.Being), &participation = meaning(u"Participation", grammar.Being);
	CClass& give = *grammar.AddWord(u"give", u"Verb", grammar.Process).LexicalVariants[0];
	CClass& book = *grammar.AddWord(u"book", u"Noun", grammar.Being).LexicalVariants[0];
	CClass& red = *grammar.AddWord(u"red", u"Adjective", grammar.Property).LexicalVariants[0];
	CClass& big = *grammar.AddWord(u"big", u"Adjective", grammar.Property).LexicalVariants[0];
	CClass& up = meaning(u"Up", grammar.Property);
	// Asks for Participation, the second meaning of "part", so that a match also decides between
	// the meanings of the word.
	const CItem part = {.Classes = {&participation}, .SurfaceSlots = {u"Object"}};
	const CItem particle = {.Classes = {&up}, .SurfaceSlots = {u"Particle"}};
	// Shared by all joints that parse() makes. The children keep its address, so it must live as
	// long as the trees.
	CConjunctionLinkModel conjunction;

	PreciseCollocations()
	{
		// The order of the variants gives them their indices: Taking is 0 and Starting 1, and for
		// the next word Piece is 0 and Participation 1. Tests depend on it, both where they pick a
		// meaning by index and where classesOf() lists the names.
		grammar.Lexemes.Add({.Lemma = u"take",
		                     .Grammemes = grammar.Grammar.Grammemes({u"Verb"}),
		                     .LexicalVariants = {&taking, &starting},
		                     .IsFlective = true});
		grammar.Lexemes.Add({.Lemma = u"part",
		                     .Grammemes = grammar.Grammar.Grammemes({u"Noun"}),
		                     .LexicalVariants = {&piece, &participation},
		                     .IsFlective = true});
		grammar.Lexemes.Add(
			{.Lemma = u"up", .Grammemes = grammar.Grammar.Grammemes({u"Article"}), .LexicalVariants = {&up}});
		grammar.SemanticSlots.Add({.Name = u"Theme"});
		grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Theme", .Fillings = {{.Classes = {&grammar.Being}}}});

		// Theme is what connects this slot with items that name a role in place of a surface slot.
		grammar.SurfaceSlots.Add(
			{.Name = u"Object", .SemanticSlots = {u"Theme"}, .FillerCondition = u"Noun", .CanStayEmpty = true});
		grammar.SurfaceSlots.Add({.Name = u"Particle", .Type = TSurfaceSlotType::Idiomatic});
		// A noun put in front is the controller of whatever stands in Object: the rule's path
		// leads there and marks the link as movement. movement() below builds its links from this
		// same rule, so a change here changes the hand-made links too.
		grammar.SurfaceSlots.Add(
			{.Name = u"Fronted",
		     .Type = TSurfaceSlotType::MovementResult,
		     .FillerCondition = u"Noun",
		     .MovementSources = {u"Object"},
		     .ControlRule = grammar.ControlRules.Add(u"Fronting", {{.Path = u"Object",
		                                                            .HaveTheSameGrammarValue = true,
		                                                            .IsRequired = true,
		                                                            .IsFillerController = true,
		                                                            .IsMovement = true}})});
		// Object comes with the transitive level, while Fronted and Particle are optional levels
		// of their own, so a form may lack either. The order puts Fronted before the subject and
		// Particle before Object, which lets both "part the cat takes" and "the cat takes up the
		// book" be read.
		auto& paradigms = grammar.SyntParadigms;
		const DictionaryWriter::CParadigmLevel transitive =
			paradigms.AddLevel(u"Government", {{.Grammeme = u"Transitive",
		                                        .Slots = {{u"Subject", u"Noun"}, {u"Object"}},
		                                        .Diatheses = {{u"Agent", {u"Subject"}}}}});
		paradigms.Add({.Name = u"TransitiveVerbs",
		               .Categories = {u"PartOfSpeech", u"Number"},
		               .Condition = u"Verb",
		               .UniversalLevels = {paradigms.AddOptional({{u"Fronted"}})},
		               .LexicalLevels = {transitive, paradigms.AddOptional({{u"Particle", {}, &up}},
		                                                                   TGrammarCategoryKind::Idiomatic)},
		               .Order = {{u"Clause", u"Fronted, Subject, core, Particle, Object"}}});
		// add() refers to this source by name, and so do the options with which tests switch it
		// off.
		grammar.Collocations.AddSource({.Name = u"Manual"});
	}

	CClass& meaning(std::u16string name, CClass& parent)
	{
		return grammar.Classes.Add({.Name = std::move(name), .Parent = &parent, .Type = CClass::TType::Lexical});
	}
	// All collocations get the same name, so the label returned here is what tells them apart.
	DictionaryWriter::CLabel add(CClass& owner, CItem root, TKind kind = TKind::Collocation, bool isOnRequest = false)
	{
		return grammar.Collocations.Add(owner, {.Name = u"Phrase",
		                                        .Root = std::move(root),
		                                        .Kind = kind,
		                                        .Source = u"Manual",
		                                        .IsOnRequest = isOnRequest});
	}
	// Needs a sentence that has been read after the collocation was added: the id comes from the
	// grammar's image, but the object is looked up in the sentence's dictionary.
	const CCollocation& compiled(DictionaryWriter::CLabel label) const
	{
		return *ResolveObjectId<CCollocation>(&sentence->Dictionary().Header(), grammar.Image.GetId(label));
	}
	// Works on a copy, as closed() does, so the shared items keep their settings and can be used
	// both ways in one test.
	static CItem optional(CItem item) { return item.IsObligatory = false, item; }
	static CItem closed(CItem item) { return item.AllowsFreeChildren = false, item; }

	// --- Trees by hand

	void readAllWords(std::string_view options = {})
	{
		// The order of the words means nothing. They are listed so that widestWord() can find each
		// by its form; a word that a tree names without _ must occur in the sentence.
		sentence.emplace(u"book the old red big cat takes up part gives.", grammar, options);
	}
	// "takes(Subject:cat Object:part(Attribute:red&Attribute:big)|book)": | parts fillers, & joins conjuncts, and a
	// word that analysis has supplied begins with _.
	CConstituent& tree(std::string_view text) { return parse(text); }
	// Reads one word with its brackets and moves rest past it, so the caller goes on where the
	// child has ended. In "takes(Object:book|part)" the outer call reads the slot name, then the
	// colon and the bar each start a nested call, and both words end up as fillers of the same
	// slot.
	CConstituent& parse(std::string_view& rest)
	{
		// Tells whether the sign came next, and if so also consumes it. The conditions below count
		// on this side effect.
		const auto skip = [&](char sign) { return rest.starts_with(sign) && (rest.remove_prefix(1), true); };
		const auto name = [&] {
			const std::string_view found = rest.substr(0, rest.find_first_of("():|& "));
			return rest.remove_prefix(found.size()), found;
		};
		CConstituent& made = skip('_') ? *CConstituent::ConstructFromModel(model(name())) : widestWord(name());
		// One round reads one slot. The loop ends at a closing bracket and nowhere else, so a
		// bracket opened in the text must be closed.
		for (bool hasMore = skip('('); hasMore; hasMore = !skip(')')) {
			const CUnicodeString slotName = UnicodeStr(name());
			std::vector<CConstituent*> children;
			while (skip(':') || skip('|'))
				children.push_back(&parse(rest));
			fill(made, slotName, children);
			// The joint is stored with the slot just filled and refers to the one after it. In
			// "part(Attribute:red&)" the bracket closes straight away, which leaves a joint with
			// nothing behind it.
			if (skip('&'))
				made.Children.back().ConjunctionWithNext.push_back(&conjunction);
			skip(' ');
		}
		return made;
	}
	// Verbs are intransitive too.
	CConstituent& widestWord(std::string_view name)
	{
		// The reading with the most child slots is the one that has a place for Object, and trees
		// such as "takes(Object:part)" need that place.
		const CGenericConstituent& word =
			*std::ranges::max(CTestSentence::Find(sentence->InitialGraph(), name), {},
		                      [](const CGenericConstituent* one) { return one->Model->ChildSlotCount(); });
		// All lexical classes of the word go into the model, so its meanings are still open and a
		// test can see which of them the checker drops.
		const CPreciseModel& precise = *word.Model->GetOrCreatePreciseModel(word.LexicalClasses, word.GrammarValue);
		return *new CConstituent(word, precise, word.CoreBegin, word.CoreEnd, false, TParentSlotLocation::Left);
	}
	CConstituent& proformOf(const CConstituent& word)
	{
		// The companion model belongs to the moved word's own model, so the proform fits the
		// places where that word could have stood.
		const CGenericModel& companion = *word.GenericConstituent->Model->GetCompanionModel();
		return *CConstituent::ConstructFromModel(
			*companion.GetOrCreatePreciseModel(companion.ActiveClasses, companion.GrammarValue));
	}
	CPreciseNonTreeLink* movement(CConstituent& verb, CConstituent& controller, CConstituent& proform)
	{
		// Uses the first entry of the control rule that the grammar gives to Fronted. Controller
		// and proform are passed in, so a test can also link proforms to one another, in a chain
		// or in a circle.
		const CSurfaceSlotInstance& fronted = slot(verb, u"Fronted");
		auto* const link = new CPreciseNonTreeLink;
		link->Controller = &controller;
		link->Proform = &proform;
		link->Model = new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, verb.OriginalConstituent, &fronted,
		                                    *(*fronted.GetSlot().GetControlRule())[0]);
		return link;
	}

	// --- What is found

	static std::string nameOf(const CConstituent& word)
	{
		return word.IsOvert() ? CTestSentence::NameOf(*word.GenericConstituent) : "_";
	}
	// The matches of one collocation: "takes part; takes part", and "^" before a root that has matched in its slot.
	struct CListingSink final : CMatcher::IMatchSink {
		const CCollocation* Wanted;
		std::string Text;

		explicit CListingSink(const CCollocation& wanted) : Wanted(&wanted) {}
		void OnMatch(const CMatcher::CMatch& match) override
		{
			// A matcher reports whatever it finds in the tree, and tests add several collocations
			// at once; the others must not get into the text.
			if (&match.RootItem->GetCollocation() != Wanted)
				return;
			Text += std::string(Text.empty() ? "" : "; ") + (match.Filler ? "^" : "") + nameOf(match.GetRootWord());
			for (const CMatcher::CItemMatch& below : match.ItemMatches) {
				// An item directly below the root must have been found below the root word, and a
				// deeper item below another word. In "takes part big" the parent of "part" is
				// "takes", and that of "big" is "part". Words are compared by the family of their
				// models, so a collocation whose root recurs among the parents of its deeper items
				// would not suit this check.
				EXPECT_EQ(below.Item->GetParent()->IsRoot(),
				          below.Parent->GetGenericModel().Family == match.GetRootWord().GetGenericModel().Family);
				Text += " " + nameOf(*below.Filler->Child);
			}
		}
	};
	std::string matchesOf(DictionaryWriter::CLabel label, CConstituent& root, const CMatcher& matcher = {})
	{
		// Resolved before matching, so the sentence must have been read by now.
		CListingSink sink(compiled(label));
		// The set holds number 0 alone, for the one source of the fixture. With an empty set plain
		// collocations aren't found, as CallersChooseSourcesAndKinds shows.
		matcher.MatchCollocationsInTree(root, CDynamicBitSet::Full(1), sink);
		return sink.Text;
	}

	struct CCase {
		DictionaryWriter::CLabel Collocation;
		std::string_view Tree;
		std::string_view Matches;
		CMatcher Matcher = {};
	};
	void expectMatches(const std::vector<CCase>& cases)
	{
		// Reads the sentence anew, so all collocations of the cases must have been added by now.
		readAllWords();
		for (const CCase& one : cases) {
			EXPECT_EQ(matchesOf(one.Collocation, tree(one.Tree), one.Matcher), one.Matches)
				<< "case " << &one - cases.data() << ": " << one.Tree;
		}
	}

	static CQuality bonusOf(const CConstituent& parent, int slot)
	{
		// Looks at the first filler of the slot. The bonus of a later one has to be read through
		// Head().Next.
		return parent.Children[slot].Head().LinkQuality[TLinkComponent::Collocation];
	}
	CQuality qualityOf(const CCollocationItem& item)
	{
		// The word lends nothing but its calculator. The result is the value of an item before any
		// cost, which is why tests take 205 or a part of it off.
		return word("cat").GetQualityCalculator().CalculateCollocationQuality(item, TCollocationUse::Analysis);
	}
	static std::string classesOf(const CConstituent& word)
	{
		// Joins the names without a space, in the order of the class indices: "TakingStarting" is
		// a word with both meanings still open, "Taking" one that has lost the second.
		std::string names;
		for (const int index : word.LexicalClasses)
			names += Utf8Str(GetDebugInfoOf(&word.GetGenericModel().GetClass(index)).Name());
		return names;
	}

	// --- Whole sentences

	struct CReading {
		std::string Meanings = "none"; // of the words, in the order of the text
		CQuality BonusInGraph = {};    // of the tree as it is drawn
		CQuality Bonus = {};           // once it has its links and meanings
		CQuality Quality = {};
	};
	// The first that comes through all steps of precise analysis.
	static CReading analyse(std::u16string_view text, std::string_view options = {})
	{
		// Takes a language and no grammar, so a test must have installed its own grammar before
		// the call and keep it installed.
		CTestSentence words(text, English, options);
		CPreciseConstituentsGraphBuilder builder(*words.IntermediateGraph());
		CPreciseConstituentsGraphBuilder::CGraphs graphs;
		if (!builder.Build() || !builder.GetNextGraphs(graphs))
			return {};
		// Goes through the trees of the first pair of graphs until one passes finish(). If none
		// does, the default reading with "none" is returned.
		while (CConstituent* const tree = graphs[0]->GetNextTree()) {
			// Has to be read before finish(), because the later steps work on this same tree and
			// choose its meanings.
			const CQuality inGraph = tree->SumLinkQualityComponent(TLinkComponent::Collocation);
			if (CConstituent* const root = finish(*tree, words.Context.LeftContext()))
				return {meaningsOf(*root), inGraph, root->SumLinkQualityComponent(TLinkComponent::Collocation),
				        root->BestSubtreeQuality};
		}
		return {};
	}
	static CConstituent* finish(CConstituent& tree, CLeftContext& leftContext)
	{
		// Each stage feeds the next: links between words outside the tree, then syntactic
		// structures with these links, then meanings. Of the links just the first hypothesis is
		// tried, and of the meanings the first tree. A stage that fails ends the attempt with
		// null, and analyse() goes on to the next tree.
		CNonTreeLinksGenerator links(&leftContext, tree, TCheckMode::Strict);
		CNonTreeLinkSetResult linkSet;
		if (!links.Generate() || !links.BuildNextHypothesis(linkSet))
			return nullptr;
		CSyntacticStructureBuilder structures(links.Root, links.RequiredFillers, links.EllipsisHypotheses, linkSet);
		if (!structures.BuildStructures())
			return nullptr;
		CSemanticGraphGenerator meanings(structures.AcceptedStructures, TCheckMode::Strict);
		// A failed build gives an empty tree, which the next line tests, so both ways of having no
		// meaning end in null.
		const CSemanticTree best = meanings.Build() ? meanings.GetNextTree() : CSemanticTree();
		const CSyntacticStructure* const final = best ? best.Graph->BuildFinalSyntacticStructure(*best.Root) : nullptr;
		return final != nullptr ? final->Root : nullptr;
	}
	static std::string meaningsOf(CConstituent& root)
	{
		// The set has no order of the text, so the names are sorted by the position of each word.
		// Supplied words are left out: in "part the cat takes" the proform of "part" adds no name
		// of its own.
		CPreciseConstituentSet all;
		CollectHeadTree(root, all);
		std::map<int, std::string> meanings;
		for (const CConstituent* const word : all) {
			if (word->IsOvert() && !word->IsBracketed)
				meanings[word->CoreBegin] = classesOf(*word);
		}
		std::string joined;
		for (const auto& [position, name] : meanings)
			joined += (joined.empty() ? "" : " ") + name;
		return joined;
	}
};

// --- Whole sentences

TEST_F(PreciseCollocations, ACollocationChoosesItsMeaningsAndRaisesTheQualityOfItsSentence)
{
	// Starting and Participation are each 50 units less likely than their rivals. Without a
	// collocation Taking and Piece win, so a reading with the two rarer meanings must be the work
	// of the collocation.
	grammar.Statistics.Frequencies.Classes = {
		{&taking, q(-2000)}, {&starting, q(-2050)}, {&piece, q(-2000)}, {&participation, q(-2050)}};
	add(starting, {.Children = {part}});
	const CInstalledDictionary installed(grammar);
	const std::string_view switchedOff = "[Collocations]\nDisabledCollocationSources=Manual";

	// Both readings use the same installed grammar and differ just in the option, so any
	// difference between them comes from the collocation.
	const CReading with = analyse(u"the cat takes part."), without = analyse(u"the cat takes part.", switchedOff);
	EXPECT_EQ(with.Meanings, "the cat Starting Participation");
	EXPECT_EQ(without.Meanings, "the cat Taking Piece");
	EXPECT_GT(with.BonusInGraph, q(0));
	EXPECT_GT(with.Bonus, with.BonusInGraph); // there it has paid for the rarer meanings
	EXPECT_EQ(without.Bonus, q(0));
	EXPECT_GT(with.Quality, without.Quality);

	// Each sentence lacks one thing that the collocation asks for: the noun, its place as the
	// object, or the verb.
	for (const char16_t* const other :
	     {u"the cat takes the book.", u"the part takes the book.", u"the cat gives part."}) {
		const CReading reading = analyse(other);
		EXPECT_NE(reading.Meanings, "none");
		EXPECT_EQ(reading.BonusInGraph + reading.Bonus, q(0)) << reading.Meanings;
	}

	// The word has moved, and its proform stands for it.
	const CReading moved = analyse(u"part the cat takes.");
	EXPECT_EQ(moved.Meanings, "Participation the cat Starting");
	EXPECT_EQ(moved.Bonus, with.Bonus);
}

TEST_F(PreciseCollocations, AMeaningOfAnIdiomIsNotHadWithoutIt)
{
	// "Take" has another meaning to fall back on when the particle is absent. "Give" has this one
	// alone, so without "up" no meaning is left and the whole sentence has no reading.
	add(taking, {.Children = {particle}}, TKind::Idiom);
	add(give, {.Children = {particle}}, TKind::Idiom);
	const CInstalledDictionary installed(grammar);
	EXPECT_EQ(analyse(u"the cat takes up the book.").Meanings, "the cat Taking Up the book");
	EXPECT_EQ(analyse(u"the cat takes the book.").Meanings, "the cat Starting the book");
	EXPECT_EQ(analyse(u"the cat gives up the book.").Meanings, "the cat give Up the book");
	EXPECT_EQ(analyse(u"the cat gives the book.").Meanings, "none");
}

// --- The matcher

TEST_F(PreciseCollocations, ItemsAskForClassesFormsAndSlots)
{
	// Names no slot, so the place of the word is left open and its class decides.
	const CItem reddish = {.Classes = {&red}};
	CItem withAttribute = part, withRole = part;
	withAttribute.Children = {optional(reddish), {.Classes = {&big}}};
	withRole.SurfaceSlots = {};
	withRole.SemanticSlots = {u"Theme"};
	const auto plain = add(taking, {.Children = {part}}), deep = add(taking, {.Children = {withAttribute}});
	const auto general = add(taking, {.Children = {{.Classes = {&grammar.Being}, .SurfaceSlots = {u"Object"}}}});
	// Names no class, so the slot and the form decide. "Book" is singular in the text and must
	// fail.
	const auto plural = add(taking, {.Children = {{.SurfaceSlots = {u"Object"}, .Condition = u"Plural"}}});
	const auto byRole = add(taking, {.Children = {withRole}});
	// Additional children have to be found like the others but aren't reported: the listing shows
	// "takes" without "part".
	const auto additional = add(taking, {.AdditionalChildren = {part}});
	// Here the root itself asks for a slot, so it can match only as somebody's child. The listing
	// marks that with "^".
	const auto inSlot = add(participation, {.SurfaceSlots = {u"Object"}, .Children = {reddish}});
	const CMatcher beforeLinks = {.SyntacticMode = true, .UseMovementResultSlots = true};
	// Matches are listed in the order of the items, not of the tree: "big" stands before "red" in
	// the tree of the first deep case, but "red" is the first item. Syntactic mode accepts a slot
	// that could carry the role, so Object passes for Theme and Subject doesn't. In the last case
	// the moved root may still belong to Object, so it matches, but without a filler in that slot
	// and hence without "^".
	expectMatches({
		{plain, "takes(Subject:cat Object:part)", "takes part"},
		{plain, "takes(Subject:cat Object:book(Determiner:the))", ""},
		{plain, "takes(Subject:part Object:book)", ""},
		{plain, "takes(Subject:cat)", ""},
		{plain, "takes(Object:part)", "takes", {.CollectItemMatches = false}},
		{general, "takes(Object:book)", "takes book"},
		{plural, "takes(Object:book)", ""},
		// Obligatory and optional items.
		{deep, "takes(Object:part(Attribute:big Attribute:red))", "takes part red big"},
		{deep, "takes(Object:part(Attribute:big))", "takes part big"},
		{deep, "takes(Object:part(Attribute:red))", ""},
		{additional, "takes(Object:part)", "takes"},
		{additional, "takes(Object:book)", ""},
		// No filler has a semantic slot yet.
		{byRole, "takes(Object:part)", ""},
		{byRole, "takes(Object:part)", "takes part", {.SyntacticMode = true}},
		{byRole, "takes(Subject:part)", "", {.SyntacticMode = true}},
		// A root that needs a slot.
		{inSlot, "takes(Object:part(Attribute:red))", "^part red"},
		{inSlot, "takes(Subject:part(Attribute:red))", ""},
		{inSlot, "part(Attribute:red)", ""},
		{inSlot, "takes(Fronted:part(Attribute:red))", ""},
		{inSlot, "takes(Fronted:part(Attribute:red))", "part red", beforeLinks},
	});
}

TEST_F(PreciseCollocations, ChildrenStayFreeOnlyWhereTheyMay)
{
	// One closes the noun, the other the verb, which shows that each item guards just the children
	// of its own word.
	const auto leaf = add(taking, {.Children = {closed(part)}}), root = add(taking, closed({.Children = {part}}));
	const auto open = add(taking, {.Children = {part}});
	const auto idiom = add(give, {.Children = {closed(part)}}, TKind::Idiom);
	// An empty list of links isn't the same as no list. It says that links have been made, and
	// then a word in Fronted no longer counts as a free child of the verb; with no list it does
	// and spoils the match.
	const CMatcher linked = {.NonTreeLinks = CMatcher::CLinks::value_type()};
	// A determiner and a supplied word don't count as free children, while an attribute from the
	// text does. StrictRootFreeChildren closes even a root that allows such children.
	expectMatches({
		{leaf, "takes(Object:part(Determiner:the))", "takes part"},
		{leaf, "takes(Object:part(Attribute:red))", ""},
		{leaf, "takes(Object:part(Attribute:_red))", "takes part"},
		{root, "takes(Subject:cat Object:part)", ""},
		{root, "takes(Subject:_cat Object:part)", "takes part"},
		{root, "takes(Fronted:cat Object:part)", ""},
		{root, "takes(Fronted:cat Object:part)", "takes part", linked},
		{open, "takes(Subject:cat Object:part)", "", {.StrictRootFreeChildren = true}},
		// Only an idiom must explain a particle.
		{root, "takes(Particle:up Object:part)", "takes part"},
		{idiom, "gives(Object:part)", "gives part"},
		{idiom, "gives(Particle:up Object:part)", ""},
	});

	{
		// The block ends the switch of the memory manager right after the option is set, so the
		// trees below are made under the same manager as those above.
		const CMemoryManagerSwitcher defaultManager;
		sentence->Context.Options.SetValue(u"Collocations", u"AllowFreeChildrenInPreciseAnalysis", u"1");
	}
	CConstituent& takes = tree("takes(Object:part(Attribute:red))");
	EXPECT_EQ(matchesOf(leaf, takes), "takes part");
	// The option opens closed items of plain collocations, but not those of an idiom.
	EXPECT_EQ(matchesOf(idiom, tree("gives(Object:part(Attribute:red))")), "");
	CListingSink sink(compiled(leaf));
	// The same tree and the same option, yet this entry point still keeps to the closed item.
	CMatcher().MatchRootCollocations(takes, CDynamicBitSet::Full(1), sink);
	EXPECT_EQ(sink.Text, "");
}

TEST_F(PreciseCollocations, FillersAreDealtOutToItems)
{
	const CItem isRed = {.Classes = {&red}}, isBig = {.Classes = {&big}};
	const auto both = add(book, {.Children = {isRed, isBig}}), one = add(book, closed({.Children = {isRed}}));
	// "Big" is optional, but as a conjunct it is tied to the head: "red" by itself, or joined to
	// another word, is not enough.
	const auto pair = add(book, {.Children = {{.Classes = {&red}, .IsConjunctionHead = true},
	                                          optional({.Classes = {&big}, .IsConjunct = true})}});
	// Looks at all fillers of a slot, as in a graph. The default sees just the first, so in
	// "old|red" it finds no "red".
	const CMatcher graph = {.FirstFillerOnly = false};
	// Each of these slots doubles the choices. With all of them first choices win, and no word is "big".
	const auto manySlots = [](int count) {
		std::string text = "book(";
		while (count-- > 0)
			text += "Attribute:red|big&";
		return text + "Attribute:red)";
	};
	// With 12 slots of two fillers there are 2^12 = 4096 choices, and all of them are tried. With
	// 13 there are 8192, and the matcher settles for the first filler of each slot, which is "red"
	// throughout.
	const std::string enumerated = manySlots(12), greedy = manySlots(13);
	// Two items can't be served by one slot, so "red|big" alone fails. With "red|big" and
	// "red|old" the first slot must give "big", since no other has it, and so the "red" reported
	// is that of the second. With "red|big" and "big|red" both ways of dealing work, and all four
	// fillers are listed, grouped by item.
	expectMatches({
		{both, "book(Attribute:old|red Attribute:big)", ""},
		{both, "book(Attribute:old|red Attribute:big)", "book red big", graph},
		{both, "book(Attribute:red|red Attribute:big)", "book red red big", graph},
		{both, "book(Attribute:red|big)", "", graph},
		{both, "book(Attribute:red|big Attribute:red|old)", "book red big", graph},
		{both, "book(Attribute:red|big Attribute:big|red)", "book red red big big", graph},
		{both, greedy, "", graph},
		{one, "book(Attribute:red Attribute:red)", ""},
		{one, "book(Attribute:red&Attribute:red)", "book red red"},
		{one, "book(Attribute:red Attribute:old|red)", "", graph},
		{pair, "book(Attribute:red&Attribute:big)", "book red big"},
		{pair, "book(Attribute:red Attribute:big)", ""},
		{pair, "book(Attribute:red&Attribute:old)", ""},
		{pair, "book(Attribute:red&)", ""},
	});
	// The listing is long, so it is enough that there is a match at all.
	EXPECT_NE(matchesOf(both, tree(enumerated), graph), "");
}

TEST_F(PreciseCollocations, AnItemMayWaitForAMovedWordUntilThereAreLinks)
{
	// The same item under an idiom and under a plain collocation: before there are links, the
	// idiom is let through and the plain one is not.
	const auto idiom = add(give, {.Children = {part}}, TKind::Idiom), named = add(taking, {.Children = {part}});
	const auto anyObject = add(taking, {.Children = {{.SurfaceSlots = {u"Object"}, .Condition = u"Plural"}}});
	const auto anyParticle = add(taking, {.Children = {{.SurfaceSlots = {u"Particle"}}}});
	const CMatcher beforeLinks = {.SyntacticMode = true, .UseMovementResultSlots = true};
	// A match that waits lists no filler for its item, hence "gives" without "part". It waits only
	// while Object is empty: with "book" there the idiom fails at once.
	expectMatches({
		{idiom, "gives(Fronted:part)", "gives", beforeLinks},
		{idiom, "gives(Fronted:part)", "", {.SyntacticMode = true}},
		{idiom, "gives(Object:book)", "", beforeLinks},
		{named, "takes(Fronted:part)", "", beforeLinks},
		{anyObject, "takes(Fronted:part)", "takes", beforeLinks},
		{anyParticle, "takes(Fronted:part)", "", beforeLinks}, // not every form has one
	});
}

TEST_F(PreciseCollocations, AProformHasTheChildrenOfTheWordThatHasMoved)
{
	CItem redPart = part;
	redPart.Children = {{.Classes = {&red}}};
	const auto collocation = add(taking, {.Children = {redPart}});
	// The idiom has no children and asks just for its place. Participation is thus allowed in
	// Object, where the proform stands, and not in Fronted, where the word itself stands.
	add(participation, {.SurfaceSlots = {u"Object"}}, TKind::Idiom);
	readAllWords();
	CConstituent& takes = tree("takes(Fronted:part(Attribute:red))");
	// The fronted word is child 0 because it is the only child so far; the proform is added after
	// it.
	CConstituent &moved = takes.GetChild(0), &proform = proformOf(moved), &between = proformOf(moved);
	fill(takes, u"Object", {&proform});
	// Leads from the proform through a second one to the word, so the matcher has to follow more
	// than one link to reach "red".
	const std::array chain = {movement(takes, between, proform), movement(takes, moved, between)};
	// Here the two proforms control each other and no word is ever reached. The search must still
	// end, and find nothing.
	const std::array cycle = {movement(takes, between, proform), movement(takes, proform, between)};
	EXPECT_EQ(matchesOf(collocation, takes), "");
	EXPECT_EQ(matchesOf(collocation, takes, {.NonTreeLinks = chain}), "takes _ red");
	EXPECT_EQ(matchesOf(collocation, takes, {.NonTreeLinks = cycle}), "");

	// The idiom that has matched at the proform is that of the moved word.
	CPreciseCollocationChecker checker(takes.GetQualityCalculator());
	checker.DoCheckIdiomClasses = true;
	checker.DoReorderFillerVariants = false;
	checker.NonTreeLinks = chain;
	EXPECT_TRUE(checker.CheckConstituent(takes, CPreciseCollocationChecker::TLinkEnds::InTree));
	EXPECT_EQ(classesOf(moved), "PieceParticipation");
	checker.NonTreeLinks = cycle;
	// Must come after the chain: the checker takes Participation away from the word itself, and a
	// later check could not see it kept.
	checker.CheckGraph(std::array{&takes});
	EXPECT_EQ(classesOf(moved), "Piece");
}

TEST_F(PreciseCollocations, CallersChooseSourcesAndKinds)
{
	const auto plain = add(taking, {.Children = {part}});
	// Is there only for callers that ask for it with IncludeFlaggedCollocations.
	const auto asked = add(taking, {.Children = {part}}, TKind::Term, true);
	const auto idiom = add(starting, {.Children = {part}}, TKind::Idiom);
	const auto inSlot = add(participation, {.SurfaceSlots = {u"Object"}, .Children = {{.Classes = {&red}}}});
	const CInstalledDictionary installed(grammar);

	// The lists of the models have nothing of a source that the engine has switched off.
	for (const std::string_view options : {"", "[Collocations]\nDisabledCollocationSources=Manual"}) {
		SCOPED_TRACE(options);
		sentence.emplace(u"cat takes red part gives.", English, options);
		CConstituent& takes = tree("takes(Object:part(Attribute:red))");
		EXPECT_EQ(matchesOf(plain, takes), "takes part");
		EXPECT_EQ(matchesOf(plain, takes, {.IncludeFlaggedCollocations = true}), "takes part");
		EXPECT_EQ(matchesOf(asked, takes), "");
		EXPECT_EQ(matchesOf(asked, takes, {.IncludeFlaggedCollocations = true}), "takes part");
		EXPECT_EQ(matchesOf(idiom, takes), "takes part");
		EXPECT_EQ(matchesOf(idiom, takes, {.AllowIdioms = false}), "");
		// With no source at all the plain collocation is gone, but the idiom is still found.
		for (const auto& [label, matches] : {std::pair{plain, ""}, {idiom, "takes part"}}) {
			CListingSink sink(compiled(label));
			CMatcher().MatchCollocationsInTree(takes, {}, sink);
			EXPECT_EQ(sink.Text, matches);
		}

		// A shared filler is matched once, and reported for each parent.
		CListingSink sink(compiled(inSlot));
		// Puts the very same constituent under a second verb, as a graph does with a common
		// subtree.
		CConstituent& gives = fill(tree("gives"), u"Object", {&takes.GetChild(0)});
		// "Takes" is passed twice and still gives one report. The second report, for "gives",
		// repeats the root but not the items below it.
		CMatcher{.FirstFillerOnly = false}.MatchCollocations(std::array{&takes, &gives, &takes},
		                                                     CDynamicBitSet::Full(1), sink);
		EXPECT_EQ(sink.Text, "^part red; ^part");
		EXPECT_TRUE(CMatcher().MatchesCollocationThroughChild(gives, compiled(inSlot)));
		EXPECT_FALSE(CMatcher().MatchesCollocationThroughChild(tree("gives(Object:part)"), compiled(inSlot)));
		// The sentence is a member and would outlive the grammar installed by this test, from
		// which it was read. It has to go first.
		sentence.reset();
	}
}

// --- The checker

TEST_F(PreciseCollocations, BonusesGoToLinksAndAreTakenBack)
{
	const auto collocation = add(taking, {.Children = {part}});
	readAllWords();
	// The collocation has a single item below its root, so that item bears the whole cost of 205.
	const CQuality expected = qualityOf(compiled(collocation).GetRootItem().GetChildren()[0]) - q(205);
	// Without a bonus above zero the comparisons below would hold even if the checker did nothing.
	ASSERT_GT(expected, q(0));
	// "Part" is the second filler, so the tree of first fillers has no match and the graph has
	// one.
	CConstituent& takes = tree("takes(Subject:cat Object:book|part)");
	CPreciseCollocationChecker checker(takes.GetQualityCalculator());
	checker.DoReorderFillerVariants = false;

	EXPECT_TRUE(checker.CheckConstituent(takes));
	EXPECT_FALSE(checker.IsChanged || takes.IsRootOfCollocation);
	// The second run shows that a bonus is set anew and not added to the one already there.
	for (int run = 0; run < 2; ++run) {
		checker.CheckGraph(std::array{&takes});
		EXPECT_TRUE(checker.IsChanged && takes.IsRootOfCollocation);
		EXPECT_EQ(takes.Children[1].Head().Next->LinkQuality.Total(), expected);
		EXPECT_EQ(takes.SumLinkQualityComponent(TLinkComponent::Collocation), q(0));
	}
	// Its best tree is the other one.
	checker.CheckConstituent(takes);
	EXPECT_TRUE(checker.IsChanged && !takes.IsRootOfCollocation);
	EXPECT_EQ(takes.Children[1].Head().Next->LinkQuality.Total(), q(0));

	// Makes the two fillers equal in themselves, so that the bonus on the link alone decides which
	// comes first.
	takes.GetChild(1).BestSubtreeQuality = takes.Children[1].Head().Next->Child->BestSubtreeQuality;
	checker.DoReorderFillerVariants = true;
	checker.CheckGraph(std::array{&takes});
	EXPECT_EQ(nameOf(takes.GetChild(1)), "part");

	// Reordering is still on, and it can't be asked for when qualities aren't to be applied: the
	// checker throws.
	checker.DoApplyQualities = false;
	EXPECT_ANY_THROW(checker.CheckConstituent(takes));
}

TEST_F(PreciseCollocations, GroupsOfItemsShareTheCost)
{
	CItem object = part;
	// "Red" is obligatory and belongs with its noun to one group; "big" is optional and pays as a
	// group of its own.
	object.Children = {{.Classes = {&red}}, optional({.Classes = {&big}})};
	const auto collocation = add(taking, {.Children = {object}});
	const auto term = add(book, {.Children = {{.Classes = {&red}, .RequiresCapitalization = true}}}, TKind::Term);
	readAllWords();
	const CCollocationItem& noun = compiled(collocation).GetRootItem().GetChildren()[0];
	// Child 0 of the verb is the book with its supplied attribute, and child 1 the part. The calls
	// of bonusOf() below count on these places.
	CConstituent& takes = tree("takes(Subject:book(Attribute:_red) Object:part(Attribute:red Attribute:big))");
	CPreciseCollocationChecker checker(takes.GetQualityCalculator());
	checker.DoReorderFillerVariants = false;
	checker.CheckConstituent(takes);

	// The two obligatory items pay 205 once between them. Their sum is compared, since how they
	// divide the cost is not the matter here.
	EXPECT_EQ(bonusOf(takes, 1) + bonusOf(takes.GetChild(1), 0),
	          qualityOf(noun) + qualityOf(noun.GetChildren()[0]) - q(205));
	// The division is between whole numbers: 205 / 3 = 68 is taken off.
	EXPECT_EQ(bonusOf(takes.GetChild(1), 1), qualityOf(noun.GetChildren()[1]) - q(205 / 3)); // two items lie above
	// Half for a word that is not in the text, and half for its missing capital.
	const CQuality ofTerm = qualityOf(compiled(term).GetRootItem().GetChildren()[0]) - q(205);
	// The cost comes off first and the halving follows, so the order of these two lines matters
	// for the result.
	EXPECT_EQ(bonusOf(takes.GetChild(0), 0), q(ofTerm.Units() / 4));

	std::array<CPayingItem, 3> items = {{{nullptr, q(300)}, {nullptr, q(10)}, {nullptr, q(100)}}};
	// The items are sorted by quality as they pay, to 10, 100 and 300, and the shares are read in
	// that order. An even share of 205 would be 68, but the first has only 10 to give. The other
	// two divide the remaining 195 into 97 and 98.
	EXPECT_EQ(ShareAmongItems(q(205), items), q(0));
	EXPECT_EQ((std::array{items[0].Share, items[1].Share, items[2].Share}), (std::array{q(10), q(97), q(98)}));
	// Together the items are worth 10 + 100 + 300 = 410, so of 500 a rest of 90 stays unpaid and
	// is returned.
	EXPECT_EQ(ShareAmongItems(q(500), items), q(90));
}

TEST_F(PreciseCollocations, InSyntaxAMatchPaysForMeaningsThatAreNotTheBest)
{
	// Has no name of its own in the fixture and is found by its place, so it must stay the first
	// child of Property.
	const CClass* const old = grammar.Property.Children.at(0);
	// Participation is the only less likely meaning here; the others are level, so that nothing
	// else can cause a loss.
	grammar.Statistics.Frequencies.Classes = {{&piece, q(-2000)}, {&participation, q(-2100)}, {&red, q(-2000)},
	                                          {&big, q(-2000)},   {&give, q(-2000)},          {old, q(-2000)}};
	const CItem isRed = {.Classes = {&red}}, isBig = {.Classes = {&big}};
	add(participation, {.Children = {isRed, optional(isBig), optional({.Condition = u"Article"})}});
	add(participation, {.SurfaceSlots = {u"Subject"}});
	add(participation, {.Children = {isBig, {.Classes = {old}}}});
	add(give, {.Children = {part}});
	readAllWords();
	const CConstituent& word = tree("part");
	CDynamicBitSet second;
	// Index 1 is Participation, the second variant of "part". The loss is what the word gives up
	// when it is narrowed to that meaning.
	second.Add(1);
	const CQuality loss =
		CalculateFilteringQualityLoss(word.GetGenericModel(), word.LexicalClasses, second, word.CapitalizationClass);
	ASSERT_GT(loss, q(0));

	const auto lossesIn = [&](std::string_view text) {
		CConstituent& root = tree(text);
		std::vector<CQuality> losses(root.ChildCount());
		for (int slot = 0; slot < root.ChildCount(); ++slot)
			root.FilterSlotFillersByLinkEvaluation(slot);
		// The plain check comes first and the syntactic one second, and each round subtracts the
		// former result from its own. With bonuses of 300 and then 200 the entry goes from 0 to
		// 300 to -100, and the change of sign at the end makes it a loss of 100.
		for (const bool isSyntactic : {false, true}) {
			CPreciseCollocationChecker checker(root.GetQualityCalculator());
			checker.SyntacticMode = isSyntactic;
			checker.DoReorderFillerVariants = false;
			checker.CheckConstituent(root);
			for (int slot = 0; slot < root.ChildCount(); ++slot)
				losses[slot] = bonusOf(root, slot) - losses[slot];
		}
		std::ranges::transform(losses, losses.begin(), std::negate());
		return losses;
	};
	const CQuality half(loss.Units() / 2);
	// The whole loss falls on the one link that the match has.
	EXPECT_EQ(lossesIn("gives(Object:part)"), std::vector{loss});
	EXPECT_EQ(lossesIn("gives(Subject:part)"), std::vector{2 * loss});
	EXPECT_EQ(lossesIn("part(Attribute:red)"), std::vector{loss});
	// The obligatory "red" pays alone, and the optional "big" keeps its full bonus.
	EXPECT_EQ(lossesIn("part(Attribute:red Attribute:big)"), (std::vector{loss, q(0)}));
	// Both items are obligatory and pay half each. An odd loss can't be halved evenly: 101 gives
	// 50 and 51. The multiset leaves open which link pays the odd unit.
	const std::vector<CQuality> shared = lossesIn("part(Attribute:big Attribute:old)");
	EXPECT_EQ(std::multiset(shared.begin(), shared.end()), (std::multiset{half, loss - half}));
}

TEST_F(PreciseCollocations, IdiomClassesAreKeptOnlyWhereTheirIdiomIs)
{
	add(starting, {.Children = {particle}}, TKind::Idiom);
	// The condition on the form is what earns the word itself a reward, apart from the links.
	add(give, {.Condition = u"Singular", .Children = {particle}}, TKind::Idiom);
	readAllWords();
	sentence->Context.Switches.UsedObjectsToReport = {TUsedObjectKind::Idiom};
	CConstituent &takes = tree("takes"), &takesUp = tree("takes(Particle:up)");
	CConstituent &gives = tree("gives"), &givesUp = tree("gives(Particle:up)");
	// Brings the quality of the word up to date before it is noted, so that the later difference
	// comes from the idiom and nothing else.
	givesUp.UpdateLexicalVariantQuality();
	const CQuality before = givesUp.ProperQuality.Total();

	CPreciseCollocationChecker checker(takes.GetQualityCalculator());
	checker.DoCheckIdiomClasses = checker.DoRegisterUsedCollocations = true;
	// Meanings can be checked without giving bonuses: the links and the marks of the words must
	// stay as they were.
	checker.DoApplyQualities = checker.DoReorderFillerVariants = false;
	checker.CheckGraph(std::array{&takes, &takesUp, &gives, &givesUp});
	// Of the four only "gives" has no meaning left. "Takes" loses Starting but goes on with
	// Taking.
	EXPECT_EQ(CChildren(checker.FailedConstituents.begin(), checker.FailedConstituents.end()), CChildren{&gives});
	EXPECT_EQ(classesOf(takes), "Taking");
	// The particle permits the meaning of the idiom but doesn't force it, so Taking stays as well.
	EXPECT_EQ(classesOf(takesUp), "TakingStarting");
	EXPECT_EQ(bonusOf(takesUp, 0), q(0));
	EXPECT_FALSE(takesUp.IsRootOfCollocation || takesUp.IsInCollocation);
	// An idiom that asks for a form rewards its word.
	EXPECT_EQ(givesUp.ProperQuality.Total(),
	          before + givesUp.GetQualityCalculator().Parameters().IdiomGrammarValueQuality);

	// The verdict is the same when each word is checked by itself.
	EXPECT_FALSE(checker.CheckConstituent(gives));
	EXPECT_TRUE(checker.CheckConstituent(givesUp));
}

// --- Templates

TEST_F(PreciseCollocations, TemplatesDescribeTheShapeOfPhrases)
{
	using CTemplate = DictionaryWriter::CCollocationTemplateDescription;
	const CTemplate object = {.Name = u"Object", .SurfaceSlots = {u"Object"}, .AllowsFreeChildren = true};
	// Free children aren't mentioned here, so this item keeps the default.
	const CTemplate attribute = {.Name = u"Attribute", .SurfaceSlots = {u"Attribute"}};
	CTemplate theme = {.Name = u"Theme", .SemanticSlots = {u"Theme"}}, next = attribute, linked = attribute;
	CTemplate simpleObject = object, described = object;
	next.Name = u"Next";
	next.FollowsPrevious = true;
	linked.IsLinkedToNext = true;
	simpleObject.AllowsFreeChildren = false;
	// The attribute is required below the object, and its word is reported along with the object.
	described.Children = {attribute};
	// Hides the fixture's add() in this test: these are templates, which have a condition and no
	// owner. The root is closed unless isOpen is given.
	const auto add = [&](std::u16string condition, std::vector<CTemplate> children, bool isOpen = false) {
		return grammar.CollocationTemplates.Add({.Name = u"Phrase",
		                                         .Condition = std::move(condition),
		                                         .AllowsFreeChildren = isOpen,
		                                         .Children = std::move(children)});
	};
	const auto withObject = add(u"Verb", {object}), withSimpleObject = add(u"Verb", {simpleObject});
	const auto open = add(u"Verb", {object}, true), alone = add(u"Noun", {});
	// The first item names no slot and can take a word from any, but not the word that the second
	// item needs.
	const auto anyThenSubject = add(u"Verb", {{.Name = u"Any"}, {.Name = u"Subject", .SurfaceSlots = {u"Subject"}}});
	const auto withTheme = add(u"Verb", {theme}), withDescribedObject = add(u"Verb", {described}, true);
	const auto inRow = add(u"Noun", {attribute, next}), beforeAnother = add(u"Noun", {linked, next});
	readAllWords();

	const auto expect = [&](DictionaryWriter::CLabel label, std::string_view text, std::string_view words,
	                        bool treeMode = true) {
		const auto* const root =
			ResolveObjectId<CCollocationItemTemplate>(&sentence->Dictionary().Header(), grammar.Image.GetId(label));
		// Starts empty for each call, because MatchTemplates() adds to what is already in the
		// list.
		CPreciseCollocationTemplateMatcher::CTemplateMatches matches;
		CPreciseCollocationTemplateMatcher{sentence->Dictionary(), treeMode}.MatchTemplates(tree(text), matches);
		std::string found;
		for (const auto& match : matches) {
			for (const auto& [item, word] : match.Constituents) {
				// The dictionary holds all templates of this test and the matcher reports each
				// that fits, so the others are passed over.
				if (match.Template == root)
					found += (found.empty() ? "" : " ") + nameOf(*word);
			}
		}
		EXPECT_EQ(found, words) << text << (treeMode ? "" : ", as a part");
	};
	expect(withObject, "takes(Object:part)", "takes part");
	expect(withObject, "takes(Object:part|book)", "takes part book");
	expect(withObject, "takes(Object:part(Attribute:red))", "takes part");
	expect(withSimpleObject, "takes(Object:part(Attribute:red))", "");
	// Fillers are judged one by one: the first has a child that isn't allowed and drops out, the
	// second stays.
	expect(withSimpleObject, "takes(Object:part(Attribute:red)|book)", "takes book");
	expect(withObject, "takes", "");
	expect(withObject, "part(Attribute:red)", "");

	// Only words in lexical slots count, and what analysis has supplied does not.
	expect(withObject, "takes(Subject:cat Object:part)", "");
	expect(withObject, "takes(Subject:_cat Particle:up Object:part)", "takes part");
	expect(withObject, "takes(Fronted:book Object:part)", "");
	// In tree mode the phrase must cover the tree, so even an open root is refused because of
	// "cat". As a part of a tree it matches.
	expect(open, "takes(Subject:cat Object:part)", "");
	expect(open, "takes(Subject:cat Object:part)", "takes part", false);
	expect(open, "takes(Fronted:book Object:part)", "takes part", false);
	expect(alone, "part", "part");
	expect(alone, "part(Attribute:red)", "");
	expect(alone, "_part", "");

	// Words come in the order of the template's items, so "part" stands before the subject "cat".
	// With "cat" alone, as in the next case, one of the two items stays without a word.
	expect(anyThenSubject, "takes(Subject:cat Object:part)", "takes part cat");
	expect(anyThenSubject, "takes(Subject:cat)", "");
	expect(withDescribedObject, "takes(Object:part(Attribute:red)|book)", "takes part red");
	expect(withDescribedObject, "takes(Object:part(Attribute:red)|book(Attribute:big))", "takes part red book big");

	// In a hand-made tree the joint is what makes one attribute follow another. Without it the
	// same two words don't count as a row.
	expect(inRow, "part(Attribute:red&Attribute:big)", "part red big");
	expect(inRow, "part(Attribute:red Attribute:big)", "");
	expect(beforeAnother, "part(Attribute:red&Attribute:big)", "part red big");

	expect(withTheme, "takes(Object:part)", ""); // which has no role yet
	CConstituent& takes = tree("takes(Object:part)");
	CArray<const CSemanticSlot*> roles;
	// No semantic step has run, so the test asks the verb's model which roles it allows in this
	// slot and puts the first one on the link by hand.
	takes.PreciseModel->GetFillerRestrictions(*takes.Children[0].SurfaceSlot, takes.LexicalClasses, takes.GrammarValue,
	                                          roles);
	takes.Children[0].Head().SemanticSlot = roles.at(0);
	CPreciseCollocationTemplateMatcher::CTemplateMatches matches;
	const CPreciseCollocationTemplateMatcher matcher = {sentence->Dictionary()};
	matcher.MatchTemplates(takes, matches);
	const auto isWithTheme = [&](const auto& match) {
		return GetObjectId(match.Template, match.Template) == grammar.Image.GetId(withTheme);
	};
	EXPECT_TRUE(std::ranges::any_of(matches, isWithTheme));
	const std::size_t count = matches.size();
	// Adds to the same list. The templates that fit "gives" are there already, so the words join
	// the existing entries and the list doesn't grow.
	matcher.MatchTemplates(tree("gives(Object:part)"), matches);
	EXPECT_EQ(matches.size(), count); // another reading of the same phrase
	// The root of the first template now holds two words, one from each tree.
	EXPECT_EQ(std::ranges::distance(matches.front().Constituents.ValuesOf(matches.front().Template)), 2);
}

} // namespace
