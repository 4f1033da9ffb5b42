/*
 * Tests the links that join a controller to a proform outside the tree: which are made, how they
 * merge, what falls when they are dropped and who pays for them. The first test analyses real
 * sentences and compares the links found in the debug log, the first tree and whether that tree
 * pays. The GraphLinks tests register links by hand with a CGraphControlChecker, then drop them,
 * restrict positions or apply penalties, and look at which constituents stay alive and at their
 * estimates.
 */
#include "syntax/control/GraphControlChecker.h"

#include "../precise/HandMadeTrees.h"
#include "support/XmlLogReader.h"
#include "syntax/precise/PreciseConstituentsGraphBuilder.h"

#include <gmock/gmock.h>

namespace {

// Lists what is below the parent but not the parent itself, so that a call on the root shows
// conjuncts side by side, as in "buys(girl(The)) reads(and book(the))".
std::string wordsBelow(const CPreciseConstituent& parent)
{
	std::string text;
	for (const CPreciseChildSlot& slot : parent.Children) {
		text += (text.empty() ? "" : " ") + CTestSentence::NameOf(*slot.Child().GenericConstituent);
		if (slot.Child().ChildCount() > 0)
			text += "(" + wordsBelow(slot.Child()) + ")";
	}
	return text;
}

// "read Subject girl" for each link that the log shows; "_" is a proform as the controller.
void collectLoggedCommonChildren(const CLogElement& element, std::multiset<std::string>& links)
{
	// For a name that starts with "read" in quotes, the closing quote is at 5, so the 4 characters
	// from 1 are taken.
	const auto quoted = [](const std::string& name) {
		return name.starts_with('"') ? name.substr(1, name.find('"', 1) - 1) : "_";
	};
	if (const std::string link = element.Attribute("Name"); link.find("Common child") != std::string::npos) {
		const std::string place = element.Attribute("Value");
		// The slot is whatever follows the last space of the value, and that space serves as the
		// separator; substr would throw if there were none. The multiset keeps repeats, so a link
		// logged twice does not pass for one.
		links.insert(quoted(place) + place.substr(place.rfind(' ')) + " " + quoted(link));
	}
	for (const CLogElement& child : element.Children)
		collectLoggedCommonChildren(child, links);
}

TEST(CommonChildrenInGraph, ConjunctsGetLinksAndPayForThoseThatTheyNeed)
{
	// NeedsLinks tells whether the tree has to pay. An attribute is shared for free, since a
	// conjunct can do without it, but a verb pays for a subject or object that it lacks. With
	// three verbs the links form chains: "opens" gets its subject from "girl" and passes its own
	// proform on to "reads", while the object goes the other way, from "reads" through "opens" to
	// "buys".
	const struct {
		std::uint16_t Language;
		std::u16string_view Text;
		std::string_view Tree;
		std::multiset<std::string> Links;
		bool NeedsLinks = false;
	} cases[] = {
		{English,
	     u"Old cats and dogs sleep in the garden.",
	     "sleep(cats(Old) dogs(and) garden(in the))",
	     {"dog Attribute old"}},
		{English, u"Cats and old dogs sleep.", "sleep(Cats dogs(and old))", {}},
		{English,
	     u"The girl buys and reads the book.",
	     "buys(girl(The)) reads(and book(the))",
	     {"read Subject girl", "buy Object book"},
	     true},
		{English,
	     u"The girl sleeps and reads the book.",
	     "sleeps(girl(The)) reads(and book(the))",
	     {"read Subject girl"},
	     true},
		{English,
	     u"The girl reads the book and writes.",
	     "reads(girl(The) book(the)) writes(and)",
	     {"write Subject girl"},
	     true},
		{English,
	     u"The girl buys, opens and reads the book.",
	     "buys(girl(The)) opens reads(and book(the))",
	     {"open Subject girl", "read Subject _", "open Object book", "buy Object _"},
	     true},
		{English,
	     u"She reads the letter, and he writes the answer.",
	     "reads(She letter(the)) writes(and he answer(the))",
	     {}},
		{Russian,
	     u"Старые кошки и собаки спят в саду.",
	     "спят(кошки(Старые) собаки(и) саду(в))",
	     {"собака Attribute старый"}},
		{Russian, u"Старая кошка и собаки спят.", "спят(кошка(Старая) собаки(и))", {}},
		{Russian,
	     u"Девочка покупает и читает книгу.",
	     "покупает(Девочка) читает(и книгу)",
	     {"читать Subject девочка", "покупать Object книга"},
	     true},
		{Russian,
	     u"Девочка покупает, открывает и читает книгу.",
	     "покупает(Девочка) открывает читает(и книгу)",
	     {"открывать Subject девочка", "читать Subject _", "открывать Object книга", "покупать Object _"},
	     true},
		{Russian, u"Она читает письмо, а он пишет ответ.", "читает(Она письмо) пишет(а он ответ)", {}},
	};
	for (const auto& one : cases) {
		SCOPED_TRACE(one.Tree);
		// The samples reward sharing: a proform must cost more than that for anything to be paid.
		CTestSentence sentence(one.Text, one.Language,
		                       "[PreciseAnalysis]\nOutputSyntacticPreciseConstituentsGraph=1\n"
		                       "[Quality]\nCorelessConstituentQuality=-2.5");
		CPreciseConstituentsGraphBuilder builder(*sentence.IntermediateGraph());
		const CUnicodeString path = TempFile::New(u"log", u".bin");
		// The log gets its file just before Build() and is closed right after it, so that the
		// reader finds a complete file with what Build() wrote.
		sentence.Context.DebugLog.SetFileName(path);
		const bool isBuilt = builder.Build();
		sentence.Context.DebugLog.Close();
		std::multiset<std::string> links;
		collectLoggedCommonChildren(CXmlLogReader(path).Root(), links);
		TempFile::Delete(path);
		// Compared before the fatal checks below, so that a failed build still shows which links
		// it made.
		EXPECT_EQ(links, one.Links);

		CPreciseConstituentsGraphBuilder::CGraphs graphs;
		// A failure here leaves the whole test, so the cases after this one are not run.
		ASSERT_TRUE(isBuilt && !builder.IsEmergencyUsed() && builder.GetNextGraphs(graphs));
		const CPreciseConstituent* const tree = graphs.at(0)->GetNextTree();
		ASSERT_NE(tree, nullptr);
		EXPECT_EQ(wordsBelow(*tree), one.Tree);
		// Only the sign is compared: the case fixes whether sharing costs anything, not how much.
		EXPECT_EQ(tree->SumProperQualityComponent(TProperComponent::NonTreeEstimate) < CQuality(), one.NeedsLinks);
	}
}

// Links of slot control are listed by hand. The first slot of their owner requires them.
class GraphLinks : public CHandMadeTreeTest {
protected:
	// The values are indexes into the variants of the control rule added in SetUp(), so the two
	// must keep the same order.
	enum TRule { Control, Movement };

	void SetUp() override
	{
		grammar.IsDraft = true; // no word opens the slot: it only carries the rule
		// link() takes the first slot that has control rules, so another such slot in the grammar
		// could be picked instead of this one.
		grammar.SurfaceSlots.Add(
			{.Name = u"Controlled",
		     .SemanticSlots = {u"Agent"},
		     .ControlRule = grammar.ControlRules.Add(
				 u"Control", {{.Path = u"Subject", .IsOwnerController = true},
		                      {.Path = u"Subject", .IsOwnerController = true, .IsMovement = true}})});
		read();
		checker.emplace();
	}
	void TearDown() override { checker.reset(); }

	// Optional, so that it can be made after read() and a test can start again with an empty one.
	std::optional<CGraphControlChecker> checker;

	// Each call makes another constituent. Links that are to share a proform must be given the
	// same one.
	CConstituent& proform() { return *CConstituent::ConstructFromModel(model("cat")); }
	CConstituent& ownerOf(std::vector<CConstituent*> fillers) { return fill(word("sleeps"), u"Subject", fillers); }

	// The proform is the subject of the parent.
	CGraphNonTreeLink& link(CConstituent& owner, CConstituent& parent, CConstituent& proform, CConstituent& controller,
	                        int quality = 0, TRule rule = Control)
	{
		const auto& slots = sentence->Dictionary().SurfaceSlots();
		const CSurfaceSlot& controlled =
			**std::ranges::find_if(slots, [](const CSurfaceSlot* one) { return HasControlRules(*one); });
		// The checker may merge the new link into an earlier one, so callers must use the
		// reference that link() returns and not count on a link of their own.
		auto& made = *new CGraphNonTreeLink;
		made.Model = new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, owner.OriginalConstituent, nullptr,
		                                   *(*controlled.GetControlRule())[rule]);
		made.IsRequired = true;
		made.Proform = &proform;
		// The proform is recorded only in the link; the children of the parent stay as they are.
		made.ProformParent = &parent;
		made.ProformSlot = &slot(parent, u"Subject");
		made.Controller = &controller;
		made.Controllers.push_back(&controller);
		made.Quality.Add(ENonTreeLinkQualityComponent::Path, CQuality(quality));
		CGraphControlHypothesis hypothesis;
		hypothesis.SlotOwner = &owner;
		// Index 0 is the Subject slot that ownerOf() fills, so the owner must have at least that
		// slot.
		hypothesis.ChildIndex = 0;
		return checker->RegisterLink(made, hypothesis);
	}
	// DropLink() puts the link into the set, and propagation follows the consequences. The first
	// call must go all the way, however long the chain, because the second one has to find nothing
	// more to do.
	void drop(const CGraphNonTreeLink& link)
	{
		CGraphControlChecker::CLinkSet dropped;
		checker->DropLink(dropped, link);
		EXPECT_TRUE(checker->PropagateDroppedLinks(dropped));
		EXPECT_FALSE(checker->PropagateDroppedLinks(dropped));
	}
	static int estimateOf(const CConstituent& constituent)
	{
		return constituent.ProperQuality[TProperComponent::NonTreeEstimate].Units();
	}
};

TEST_F(GraphLinks, LinksBetweenTheSameWordsMerge)
{
	CConstituent &verb = word("sleeps"), &empty = proform();
	const CGraphNonTreeLink& first = link(ownerOf({&verb}), verb, empty, word("cat"), -300);
	// Another owner and another constituent for "cat", yet the same link: controllers are compared
	// by word, not by identity.
	EXPECT_EQ(&link(ownerOf({&verb}), verb, empty, word("cat"), -100), &first);
	EXPECT_EQ(&link(ownerOf({&verb}), verb, empty, *first.Controller, -200), &first);
	// The best of -300, -100 and -200 counts. The third call repeats a known controller, so there
	// are two controllers but three positions, one for each owner.
	EXPECT_EQ(first.Quality.Total(), CQuality(-100));
	EXPECT_EQ(first.Controllers.size(), 2);
	EXPECT_EQ(first.ControlledPositions.size(), 3);

	// Another controller word, or another rule for the same words, makes a separate link.
	EXPECT_NE(&link(ownerOf({&verb}), verb, empty, word("old")), &first);
	EXPECT_NE(&link(ownerOf({&verb}), verb, empty, word("cat"), 0, Movement), &first);
}

TEST_F(GraphLinks, TheLastLinkTakesAlongWhatDependsOnIt)
{
	CConstituent &verb = word("sleeps"), &owner = ownerOf({&verb}), &empty = proform();
	const CGraphNonTreeLink& first = link(owner, verb, empty, word("cat"));
	const CGraphNonTreeLink& second = link(owner, verb, empty, word("old"));
	const CGraphNonTreeLink& ofOtherType = link(owner, verb, proform(), word("cat"), 0, Movement);
	// Its only controller is that owner.
	CConstituent &farVerb = word("sleeps"), &farOwner = ownerOf({&farVerb});
	link(farOwner, farVerb, proform(), owner);

	// empty and the slot of owner are still served by the second link, so nothing dies yet.
	drop(first);
	EXPECT_TRUE(empty.IsAlive && owner.IsAlive && farOwner.IsAlive);
	// Now empty has no link and dies, and so does owner, whose slot requires one. With owner goes
	// the only controller of the far link, and then farOwner for the same reason.
	drop(second);
	EXPECT_FALSE(empty.IsAlive || owner.IsAlive || farOwner.IsAlive);
	// The movement link served the same slot of owner but did not save it: a link of another rule
	// does not count. It also stays listed after the death of its owner.
	EXPECT_THAT(checker->GetLinksOfParent(verb), testing::ElementsAre(&ofOtherType));
	EXPECT_THAT(checker->GetLinksOfParent(farVerb), testing::IsEmpty());
}

TEST_F(GraphLinks, AFillerNeedsItsOwnLinkUnlessTheSlotCanBeServedOtherwise)
{
	for (const bool isServedFromBelow : {false, true}) {
		checker.emplace();
		CConstituent &served = word("sleeps"), &unserved = word("sleeps"), &alsoElsewhere = word("sleeps");
		// alsoElsewhere has a second parent, whose slot has no link at all. The marks below make
		// this other place known to the checker, so it survives even where the first slot has no
		// use for it.
		CConstituent* const roots[] = {&ownerOf({&served, &unserved, &alsoElsewhere}), &ownerOf({&alsoElsewhere})};
		checker->Marks.MarkConstituents(roots, CConstituentMarks::TParentOccurrences::Collected);
		// The parent of this proform is not a filler of the slot, so the link could serve the slot
		// with any filler, and unserved can no longer be ruled out.
		if (isServedFromBelow)
			link(*roots[0], word("sleeps"), proform(), word("cat"));
		link(*roots[0], served, proform(), word("cat"));

		checker->RestrictControllerPositions({});
		EXPECT_TRUE(served.IsAlive && alsoElsewhere.IsAlive);
		EXPECT_EQ(unserved.IsAlive, isServedFromBelow);
	}
}

TEST_F(GraphLinks, CostsAreSharedBetweenTheProformsParentAndTheOwner)
{
	const auto fillAt = [&](CConstituent& parent, std::map<std::u16string_view, int> qualities) -> CConstituent& {
		CFilledSlots filled;
		for (const auto& [name, quality] : qualities)
			filled.Add(slot(parent, name).GetSlotNumber(), CQuality(quality));
		checker->RecordFilledSlotQualities(parent, filled);
		return parent;
	};
	// The expected estimates: verb pays 2000 for the subject it lacks, optional pays nothing
	// because an attribute is not needed, and ofOneClass pays only for the cheaper of its two
	// slots, 700 and not 900 or 1600.
	CConstituent& verb = fillAt(word("sleeps"), {{u"Subject", -2000}});
	CConstituent& optional = fillAt(word("cat"), {{u"Attribute", -2000}});
	CConstituent& ofOneClass = fillAt(word("#Sentence"), {{u"Clause", -700}, {u"Fragment", -900}});
	CConstituent &owner = ownerOf({&verb}), &chargedBefore = ownerOf({&verb});
	chargedBefore.ProperQuality.Set(TProperComponent::NonTreeEstimate, CQuality(-5000));
	// owner is charged by its best link, -5000 and not -6000. As verb already bears -2000 of that,
	// -3000 is left for owner.
	link(owner, verb, proform(), word("cat"), -6000);
	link(owner, verb, proform(), word("cat"), -5000);
	// The share left here is also -3000, but chargedBefore already has -5000. The charges are not
	// added up: the heavier one stays.
	link(chargedBefore, verb, proform(), word("cat"), -5000);

	checker->ApplyControlPenalties();
	EXPECT_EQ(estimateOf(verb), -2000);
	EXPECT_EQ(estimateOf(optional), 0);
	EXPECT_EQ(estimateOf(ofOneClass), -700);
	EXPECT_EQ(estimateOf(owner), -3000);
	EXPECT_EQ(estimateOf(chargedBefore), -5000);
}

} // namespace
