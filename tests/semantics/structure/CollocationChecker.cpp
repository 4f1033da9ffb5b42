/*
 * Tests how collocations, patterns of a root word with items below it, are found in meaning trees
 * and kept while rules change those trees. Descriptions are added to the grammar, read back
 * compiled and given to a checker with a tree; the resulting match is turned into a short text for
 * comparison. A match keeper then takes such matches through a rule and either updates them or
 * refuses the rule. The last tests follow classes to the words that express them and nodes over
 * the links between them.
 */
#include "semantics/structure/CollocationChecker.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/expressions/CollocationLog.h"
#include "dictionary/words/LexicalizedClasses.h"
#include "semantics/structure/CollocationMatchKeeper.h"
#include "semantics/structure/LinkedConstituents.h"
#include "support/LogText.h"
#include "support/RuleCases.h"

namespace {

class CollocationsInMeanings : public CRuleTest {
protected:
	using CItem = DictionaryWriter::CCollocationItemDescription;
	using CDescription = DictionaryWriter::CCollocationDescription;
	using CClass = CTinyGrammar::CClass;
	using TKind = CCollocation::TKind;

	CClass& take = addWord(u"take", u"Verb", grammar.Process);
	CClass& part = addWord(u"part", u"Noun", grammar.Being);
	CClass& book = addWord(u"book", u"Noun", grammar.Being);
	CClass& anyProform = grammar.Classes.Add({.Name = u"AnyProform", .IsControlled = true});
	// The items hold pointers to the classes, so these members must stay behind the words they
	// name.
	const CItem aPart = {.Classes = {&part}}, aBook = {.Classes = {&book}}, aBeing = {.Classes = {&grammar.Being}};
	const CItem maybeBook = {.Classes = {&book}, .IsObligatory = false};

	CollocationsInMeanings()
	{
		grammar.Collocations.AddSource({.Name = u"Manual"});
		grammar.Collocations.AddSource({.Name = u"Gathered", .IsGathered = true});
		grammar.Collocations.AddSource({.Name = u"Disabled"});
		// Sources count from 0 in the order of adding, so two set bits enable Manual and Gathered
		// and leave out Disabled.
		context.Switches.EnabledCollocationSources = CDynamicBitSet::Full(2);
		grammar.Semantemes.AddCategory(u"Size", {{u"Large"}, {u"Little"}});
		book.Semantemes = grammar.Semantemes.Semantemes({u"Large"});
	}

	CClass& addWord(std::u16string lemma, std::u16string_view partOfSpeech, CClass& parent)
	{
		// The variants are handed out as const, but the tests still have to set values on the
		// classes, as the constructor does for book.
		return const_cast<CClass&>(*grammar.AddWord(std::move(lemma), partOfSpeech, parent).LexicalVariants[0]);
	}
	DictionaryWriter::CLabel add(CItem root, TKind kind = TKind::Collocation, std::u16string source = u"Manual")
	{
		return grammar.Collocations.Add(take, {.Name = u"Phrase", .Root = root, .Kind = kind, .Source = source});
	}
	const CCollocation& get(DictionaryWriter::CLabel label) { return *compiledDictionary().Get<CCollocation>(label); }
	// The checker keeps a pointer to the tree, so the tree must outlive it.
	CCollocationChecker checkerOf(const CRuleTree& tree) { return {&tree, &dictionary(), true}; }

	// "take(part part2, +book)*": the nodes of each item, a plus for an additional item and a star for free children.
	static std::string describe(const CRuleTree& tree, const CCollocationItemMatch* match)
	{
		if (match == nullptr)
			return "none";
		std::string text = match->IsAdditional ? "+" : "";
		for (const CCollocationNodeMatch& node : match->NodeMatches) {
			std::string below;
			for (const CCollocationItemMatch& child : node.ChildMatches)
				below += (below.empty() ? "(" : ", ") + describe(tree, &child);
			// The address tells the first node from the others, which get a space in front.
			text += (&node == match->NodeMatches.data() ? "" : " ") + tree.NameOf(node.Constituent) + below +
			        (below.empty() ? "" : ")") + (node.HasFreeChildren ? "*" : "");
		}
		return text;
	}

	struct CCase {
		DictionaryWriter::CLabel Collocation;
		std::string Tree;
		std::string Match;
		std::function<void(CRuleTree&, CCollocationChecker&)> Prepare = {};
	};
	void expectMatches(const std::vector<CCase>& cases)
	{
		for (const CCase& c : cases) {
			CRuleTree tree(dictionary(), c.Tree);
			CCollocationChecker checker = checkerOf(tree);
			// Runs when tree and checker both exist but nothing is matched yet, so it may change
			// either.
			if (c.Prepare)
				c.Prepare(tree, checker);
			EXPECT_EQ(describe(tree, checker.CheckCollocation(get(c.Collocation), *tree.Start).get()), c.Match)
				<< "case " << &c - cases.data() << ": " << c.Tree;
		}
	}
};

TEST_F(CollocationsInMeanings, AskForClassesSlotsAndValues)
{
	const auto plain = add({.Children = {aPart}});
	const auto agent = add({.Children = {{.SemanticSlots = {u"Agent"}}}});
	const auto large = add({.Children = {{.Semantemes = book.Semantemes}}});
	const auto plural = add({.Children = {{.Condition = u"Plural"}}});
	const auto proform = add({.Children = {{.Classes = {&anyProform}}}});
	const auto withGrammeme = [this](std::u16string_view name) {
		// The grammeme is looked up when the case is built; the node receives its value later,
		// once the tree exists. Starting from no values leaves this grammeme as the single one.
		return [this, grammeme = grammar.Grammar.Grammeme(name)](CRuleTree& tree, auto&) {
			tree["part"].GrammarValue =
				CGrammarValueSet::CreateUniversal(dictionary(), CGrammarValueSet::TValues::None);
			tree["part"].GrammarValue.AddGrammeme(grammeme);
		};
	};
	// Items look at direct children, so a part below book does not count. In "take(part*)*" the
	// outer star is for the free cat and the inner one for old.
	expectMatches({
		{plain, "take(part)", "take(part)"},
		{plain, "take(cat, part(old))", "take(part*)*"},
		{plain, "take(book)", "none"},
		{plain, "take(book(part))", "none"},
		{add({.Children = {aBeing}}), "take(old, book)", "take(book)*"},
		{add({.Children = {aPart}}, TKind::Collocation, u"Disabled"), "take(part)", "none"},
		{agent, "take(Quality:cat, Agent:book)", "take(book)*"},
		{agent, "take(cat)", "none"},
		{large, "take(part, book)", "take(book)*"},
		{large, "take(part, book)", "take(part)*",
	     [](CRuleTree& tree, auto& checker) {
			 // The value is now asked of SourceClass. Part gets book's class there and fits as
			 // Large, while book is left as a free child.
			 checker.UseSemanticValue = false;
			 tree["part"].SourceClass = tree["book"].Class;
		 }},
		{plural, "take(part)", "take(part)", withGrammeme(u"Plural")},
		{plural, "take(part)", "none", withGrammeme(u"Singular")},
		{plural, "take(part)", "none"},
		{plural, "take(part)", "take(part)", [](auto&, auto& checker) { checker.CheckGrammarValue = false; }},
		{proform, "take(cat, x) | x->cat", "take(x)*"},
	});
}

TEST_F(CollocationsInMeanings, ShareOutTheChildrenOfANode)
{
	const auto closed = add({.AllowsFreeChildren = false, .Children = {aPart}});
	// Forbidden items concern children that no obligatory item has taken: part is a Being too but
	// passes. Book is refused although it would also fit the additional item.
	const auto forbidding = add({.Children = {aPart}, .AdditionalChildren = {maybeBook}, .ForbiddenItems = {aBeing}});
	const auto article = add({.Children = {{.SurfaceSlots = {u"Determiner"}}}});
	// Gets what the other items leave over, even when it is listed before them: with part taken,
	// cat and old are its nodes. It does not lift a ban on free children.
	const CItem rest = {.StandsForFreeChildren = true};
	// The order of items decides. With part first, Being is left with book; with Being first and
	// the two joined by a conjunction, Being takes both and nothing remains for part. An
	// additional item may take several nodes without such a link.
	expectMatches({
		{add({.Children = {aPart, maybeBook}}), "take(part)", "take(part)"},
		{add({.Children = {aPart, aBeing}}), "take(book, part)", "take(part, book)"},
		{add({.Children = {aBeing, aPart}}), "take(book, part) | book+part", "none"},
		{add({.AdditionalChildren = {aBeing}}), "take(book, part)", "take(+book part)"},
		{closed, "take(part, cat)", "none"},
		{closed, "take(part, cat)", "take(part)",
	     [](CRuleTree& tree, auto&) { tree["cat"].WasEverSubstitutedAsProform = true; }},
		{add({.Children = {rest, aPart}}), "take(cat, part, old)", "take(part, cat old)"},
		{add({.AllowsFreeChildren = false, .Children = {rest, aPart}}), "take(cat, part)", "none"},
		{forbidding, "take(part, old)", "take(part)*"},
		{forbidding, "take(part, book)", "none"},
		{article, "take(/Determiner:the)", "take"},
		{article, "take", "none"},
		{article, "take", "take",
	     [](CRuleTree& tree, auto&) {
			 // The article is no child of take here. It hangs below a separate root and is
			 // registered under the ID of take, which is enough to fulfil the item. As with an
			 // article in the tree, the match does not list it.
			 CConstituent& detached = tree.NewNode("the");
			 tree.DetachedSubtreesRoot = CConstituent::ConstructWithClass(nullptr);
			 tree.DetachedSubtreesRoot->InsertChildBySlotNumber(detached, UndefinedSemanticSlot, 0, -1, nullptr);
			 tree.DetachedSubtrees.Add(tree.Root->ID, &detached);
		 }},
	});
}

TEST_F(CollocationsInMeanings, FollowLinks)
{
	const auto beings = add({.Children = {aBeing}});
	// The conjunct is optional, but a conjunction that does exist must fit: part joined to cat is
	// refused, also when book follows behind cat.
	const auto pair = add({.Children = {{.Classes = {&part}, .IsConjunctionHead = true},
	                                    {.Classes = {&book}, .IsObligatory = false, .IsConjunct = true}}});
	// Book must be linked to the very node that the item named owner has matched. A link to cat or
	// a free link does not do, unless CheckLinks is off.
	const auto own = add({.Children = {{.Classes = {&part}, .Name = u"owner"},
	                                   {.Classes = {&book}, .LinkedItem = u"owner", .IsLinkClassReplicating = true}}});
	const CItem asContent = {.SemanticSlots = {u"Content"}};
	const auto inSlot = add(asContent), idiom = add(asContent, TKind::Idiom);
	const auto substitute = [](CRuleTree& tree, auto&) { tree["take"].WasEverSubstitutedAsProform = true; };
	const auto move = [](CRuleTree& tree, auto&) {
		for (auto& link : tree.NonTreeLinks)
			link.Type = TNonTreeLinkType::Movement;
	};
	// Take itself is not in the slot Content, but y is, two links away. An idiom is accepted
	// through that chain if the links are movements; an ordinary collocation is not.
	const char* const moved = "Text(*take, x, Content:y) | x->take; y->x";
	// One item can take several nodes if conjunctions join them and all of them fit. The chain
	// book, cat, cat2, part passes as a whole, while old in the middle of a chain breaks it, and
	// two fitting nodes without a link give no match.
	expectMatches({
		{beings, "take(cat, part, book, cat2) | book+cat; cat+cat2; cat2+part", "take(book cat cat2 part)"},
		{beings, "take(cat, part)", "none"},
		{beings, "take(cat, old, part) | cat+old; old+part", "none"},
		{pair, "take(part, book) | part+book", "take(part, book)"},
		{pair, "take(part, cat) | part+cat", "none"},
		{pair, "take(part, cat, book) | part+cat; cat+book", "none"},
		{own, "take(part, book) | book->part", "take(part, book)"},
		{own, "take(part, book) | book->part free", "none"},
		{own, "take(part, book, cat) | book->cat", "none"},
		{own, "take(part, book)", "take(part, book)", [](auto&, auto& checker) { checker.CheckLinks = false; }},
		{beings, "Text(take2, Content:*take(cat)) | take->take2", "none", substitute},
		{inSlot, "Text(take2, Content:*take) | take->take2", "take", substitute},
		{inSlot, "take", "none"},
		{inSlot, moved, "none", move},
		{idiom, moved, "take", move},
		{idiom, moved, "none"},
	});

	// The movements lead from take to x and back to take. Following them has to end in an
	// exception and not in an endless loop.
	CRuleTree circle(dictionary(), "Text(*take, x) | x->take; take->x");
	CCollocationChecker checker = checkerOf(circle);
	move(circle, checker);
	EXPECT_THROW(checker.CheckCollocation(get(idiom), *circle.Start), CException);
}

TEST_F(CollocationsInMeanings, TellWhichClassAndSlotFitted)
{
	const CItem choice = {.Classes = {&part, &book},
	                      .SurfaceSlots = {u"Attribute", u"Clause", u"Subject"},
	                      .SemanticSlots = {u"Agent", u"Quality"}};
	const auto label = add({.AdditionalChildren = {choice}});
	const CRuleTree tree(dictionary(), "take(Agent/Subject:part, Agent/Subject:book)");
	const CCollocationItem& root = get(label).GetRootItem();

	// The bits mark children that are already taken. One bit takes part away and leaves book; two
	// bits below take both, so that there is no match at all.
	const auto match = checkerOf(tree).MatchAdditionalItems(root, *tree.Root, CDynamicBitSet::Full(1));
	ASSERT_EQ(describe(tree, match.get()), "take(+book)");
	// Positions count from 0 in the lists of the item: book is the second class and Subject the
	// third surface slot. The last match collected is that of the child, behind the root's.
	EXPECT_EQ(match->CollectAllMatches().back()->ClassPosition, 1);
	EXPECT_EQ(match->CollectAllMatches().back()->SlotPosition, 2);
	EXPECT_EQ(checkerOf(tree).MatchAdditionalItems(root, *tree.Root, CDynamicBitSet::Full(2)), nullptr);
}

TEST_F(CollocationsInMeanings, AreExcludedByNameOnlyWhileTheLogIsOn)
{
	const auto label = add({});
	const CRuleTree tree(dictionary(), "take");
	// Written in capitals, while the collocation is named Phrase.
	context.Switches.CollocationsToExclude.insert(CUnicodeString(u"PHRASE"));
	CCollocationChecker checker = checkerOf(tree);
	checker.UseDebugExclusions = true;
	// The log is not open yet, so the exclusion has no effect.
	EXPECT_NE(checker.CheckCollocation(get(label), *tree.Root), nullptr);
	const CUnicodeString path = TempFile::New(u"log", u".bin");
	context.DebugLog.SetFileName(path);
	EXPECT_EQ(checker.CheckCollocation(get(label), *tree.Root), nullptr);
	EXPECT_TRUE(checker.IsExcluded);
	// A new checker has UseDebugExclusions off and finds the collocation although the log is open.
	EXPECT_NE(checkerOf(tree).CheckCollocation(get(label), *tree.Root), nullptr);
	// Closed before the file is deleted, since the log still writes to it.
	context.DebugLog.Close();
	TempFile::Delete(path);
}

TEST_F(CollocationsInMeanings, HaveLinksInTheLog)
{
	const auto label = add({.Children = {{.SurfaceSlots = {u"Subject"}}}});
	const auto idOf = [](const void* object) { return GetObjectId(object, object); };
	const CLogElement written = WriteToLog([&](CXmlLog& log) {
		WriteCollocationLink(log, dictionary(), idOf(&get(label)), u"Named");
		WriteCollocationLink(log, dictionary(), idOf(&get(label)), u"Shown", u"so");
		// Without an object the link stays empty, even though a text is given.
		WriteCollocationLink(log, dictionary(), NoObjectId, u"Missing", u"so");
		WriteCollocationItemLink(log, dictionary(), idOf(&get(label).GetRootItem().GetChildren()[0]), u"Item");
	});
	EXPECT_EQ(written.Value("Named"), "Phrase");
	EXPECT_EQ(written.Value("Shown"), "so");
	EXPECT_EQ(written.Value("Missing"), "");
	EXPECT_EQ(written.Value("Item"), "Phrase($Subject:)");
}

TEST_F(CollocationsInMeanings, AreKeptThroughRulesOrElseTheRuleIsRefused)
{
	using namespace DictionaryWriter::Rules;
	// Shared by all the cases below, so a case has to finish its check before the next one is
	// prepared: prepare creates the matches and check deletes them.
	CCollocationMatchKeeper::CMatches* matches = nullptr;
	std::optional<CCollocationMatchKeeper> keeper;
	const auto keeping = [&](DictionaryWriter::CLabel label, const CRule& rule, std::string before,
	                         std::variant<std::string, TRuleFailure> after, std::string kept) {
		const auto prepare = [&, label](CRuleTree& tree, CRuleInterpreter& interpreter) {
			matches =
				new CCollocationMatchKeeper::CMatches{*checkerOf(tree).CheckCollocation(get(label), tree["take"])};
			// From here on the rule's changes are put before the keeper, which can refuse them
			// with RefusedByChecker.
			interpreter.StructureChecker = &keeper.emplace(*matches);
		};
		// Label and kept are copied because this runs after keeping has returned; matches and
		// keeper are outer variables and can be captured by reference.
		const auto check = [&, label, kept](CRuleTree& tree, CRuleInterpreter& interpreter, CQuality) {
			std::string text;
			for (const CCollocationItemMatch& match : *matches)
				text += (text.empty() ? "" : "; ") + describe(tree, &match);
			EXPECT_EQ(text, kept);
			// A refused rule names the item that no longer fits, here the root item; otherwise
			// there is none.
			EXPECT_EQ(keeper->FailedItem, interpreter.LastFailure ? &get(label).GetRootItem() : nullptr);
			delete matches;
		};
		return CRuleCase{rule, before, after, prepare, check};
	};
	const auto onChild = [](std::u16string_view name, const CAction& action) {
		return Production({CheckChild("x", CheckSemanticClass(name))}, action);
	};
	const auto dropping = [&](std::u16string_view name) { return onChild(name, DeleteVariable("x")); };
	const auto changingPart = [&](const CAction& action) { return onChild(u"part", ModifyVariable("x", action)); };
	const CRule addingBook = Production({CheckSemanticClass(u"take")}, NewChild(SetSemanticClass(u"book")));
	const auto plain = add({.Children = {aPart}});
	constexpr auto Refused = TRuleFailure::RefusedByChecker;
	// A loss is refused if the item was obligatory and the source is not a gathered one. An
	// optional book just leaves the match, and a replaced part is followed to book'. The star in
	// the first case stays although the free cat is gone, since the match is updated and not made
	// anew.
	expectRules({
		keeping(plain, dropping(u"cat"), "Text(*take(cat, part))", "Text(take(part))", "take(part)*"),
		keeping(plain, dropping(u"part"), "Text(*take(part))", Refused, "take(part)"),
		keeping(plain, changingPart(SetSemanticClass(u"book")), "Text(*take(part))", Refused, "take(part)"),
		keeping(add({.Children = {{.SemanticSlots = {u"Agent"}}}}), changingPart(SetSurfaceSlot(u"Subject")),
	            "Text(*take(Agent:part))", Refused, "take(part)"),
		keeping(add({.Children = {aPart}}, TKind::Collocation, u"Gathered"), dropping(u"part"), "Text(*take(part))",
	            "Text(take)", "take(part)"),
		keeping(add({.Children = {maybeBook, aPart}}), dropping(u"book"), "Text(*take(book, part))", "Text(take(part))",
	            "take(part)"),
		keeping(add({.AllowsFreeChildren = false, .Children = {aPart}}), addingBook, "Text(*take(part))", Refused,
	            "take(part)"),
		keeping(add({.Children = {aPart}, .ForbiddenItems = {aBook}}), addingBook, "Text(*take(part))", Refused,
	            "take(part)"),
		keeping(add({.Children = {aBeing}}), changingPart(ReplaceCurrentConstituentWithNew(SetSemanticClass(u"book"))),
	            "Text(*take(part))", "Text(take(book'))", "take(book')"),
	});
}

TEST_F(CollocationsInMeanings, FollowNodesThatWereCopied)
{
	const auto label = add({.Children = {aPart}});
	const CRuleTree tree(dictionary(), "Text(take(part, part2), take2, take3(part3)) | part+part2");
	CCollocationMatchKeeper::CMatches matches = {*checkerOf(tree).CheckCollocation(get(label), tree["take"])};
	// After this the two nodes of one item stand below different copies of take.
	tree["take2"].MoveChildHere(tree["part2"]);
	// Says that take now also exists as take3 and take2. The match is split: take keeps part and
	// take2 gets part2. Take3 has a part of its own, but no node of the old match, so it gets
	// none.
	const CPendingAttachment copies[] = {{&tree["take"], {&tree["take"], &tree["take3"], &tree["take2"]}}};
	ASSERT_TRUE(CCollocationMatchKeeper(matches).VerifyAfterRule(tree, copies));
	ASSERT_EQ(matches.size(), 2u);
	EXPECT_EQ(describe(tree, &matches[0]) + " " + describe(tree, &matches[1]), "take(part) take2(part2)");
}

TEST_F(CollocationsInMeanings, AreNotKeptByOneNodeForTwoItems)
{
	const auto label = add({.Children = {aPart, aBeing}});
	const CRuleTree tree(dictionary(), "take(part, book)");
	CCollocationMatchKeeper::CMatches matches = {*checkerOf(tree).CheckCollocation(get(label), *tree.Root)};
	// Taken over before the node is removed from the tree, since nothing else would free it
	// afterwards; the keeper still needs its address.
	const std::unique_ptr<CConstituent> replaced(&tree["book"]);
	tree.Root->RemoveChildAt(1);
	// Book is said to live on as part, which already fills the first item. One node may not fill
	// both, so the rule is refused.
	const CPendingAttachment replacement = {replaced.get(), {&tree["part"]}};
	EXPECT_FALSE(CCollocationMatchKeeper(matches).VerifyAfterRule(tree, {&replacement, 1}));
}

TEST_F(CollocationsInMeanings, LeadFromAClassToTheWordsThatExpressIt)
{
	CClass& volume = grammar.Classes.Add({.Name = u"Volume", .Parent = &grammar.Being});
	book.IsRepresentative = volume.IsTranslationViaParentAllowed = true;
	// Two terms for Volume that differ in whether they are offered as its translation. Just the
	// offered one leads to its words, so part is reached and take is not.
	for (const bool isOffered : {true, false}) {
		grammar.Collocations.Add(part, {.Name = u"Term",
		                                .Root = {.Classes = {isOffered ? &part : &take, &book}},
		                                .Kind = TKind::Term,
		                                .Class = &volume,
		                                .IsTranslationOfClass = isOffered});
	}
	const CMeaningTree tree = make("Volume(book, part)");
	CReachedClasses classes, visited;
	CollectLexicalizedClasses(*tree.Root->Class, classes, visited);
	EXPECT_EQ(std::vector(classes.begin(), classes.end()), std::vector({tree["book"].Class, tree["part"].Class}));
}

TEST_F(CollocationsInMeanings, SeeNodesThatShareAClassOverLinks)
{
	// The links form circles, such as c to a to cat to c, so the collectors must remember where
	// they have been. The improper, free and elliptic links of d, e and f are not followed.
	CRuleTree tree(dictionary(),
	               "take(cat, a, b, c, d, e, f) | c->a; a->cat; b->cat; cat->c; d->cat improper; e->b free");
	tree.Link("f", "cat", TNonTreeLinkType::Elliptic);
	// A list that is not empty at the start counts as visited: withA already has a, so c, which is
	// reached through a, is not found.
	CArray<CConstituent*> proforms, withA = {&tree["a"]}, controllers;
	CollectLinkedProforms(tree, tree["cat"], proforms);
	CollectLinkedProforms(tree, tree["cat"], withA);
	CollectLinkedControllers(tree, tree["b"], controllers);
	EXPECT_EQ(tree.NamesOf(proforms), "a b c");
	EXPECT_EQ(tree.NamesOf(withA), "a b");
	// The other direction, in the order of the steps: b leads to cat, cat to c and c to a, where
	// the circle closes.
	EXPECT_EQ(tree.NamesOf(controllers), "cat c a");
}

} // namespace
