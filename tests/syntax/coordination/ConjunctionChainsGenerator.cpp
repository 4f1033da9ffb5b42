/*
 * Checks how the generator chooses conjunction rules for the links between coordinated words and
 * combines them into sets of chains. Most cases parse a sentence, clone its best tree, initialise
 * the generator on the clone and apply each set to a further copy, whose links are printed as text
 * and compared. Some first replace the rules on the links or add shared dependents by hand. The
 * last test builds its verb without a parse and looks at the groups into which Initialize splits
 * conjuncts when one controls another.
 */
#include "syntax/coordination/ConjunctionChainsGenerator.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "support/AnalysedSentence.h"
#include "syntax/links/HandMadeLinks.h"
#include "syntax/precise/PreciseConstituentsGraphGenerator.h"

#include <gtest/gtest.h>

namespace {

// "boy [Both … and, 0] girl" for each coordinated pair, with the place of the first part if there is one.
std::string describeConjunctions(const CPreciseConstituent& root)
{
	CArray<CAdjacentChildrenLink> pairs;
	root.CollectLinksBetweenAdjacentChildren(pairs);
	std::string text;
	for (const CAdjacentChildrenLink& pair : pairs) {
		// Negative when the conjunction has no first part, and then no place is printed.
		const int bracket = pair.Conjunction->LeftBracketPos;
		text += (text.empty() ? "" : "; ") + CTestSentence::NameOf(*pair.LeftChild->GenericConstituent) + " [" +
		        Utf8Str(GetDebugInfoOf(pair.Conjunction->Rule).Name()) +
		        (bracket >= 0 ? ", " + std::to_string(bracket) : "") + "] " +
		        CTestSentence::NameOf(*pair.RightChild->GenericConstituent);
	}
	return text;
}

// What each set of chains makes of a tree, best first.
std::vector<std::string> applyAllChainSets(const CPreciseConstituent& tree, TCheckMode mode = TCheckMode::Strict,
                                           const CPreciseNonTreeLinks& control = {},
                                           const CPreciseNonTreeLinks& sharing = {})
{
	CPreciseConstituent& base = *tree.CloneSubtree();
	CIdentityMap<CPreciseConstituent*> images;
	base.RegisterSubtreeByOriginal(images);
	// The links name constituents of the given tree, but Initialize gets the clone, so they are
	// redirected first. This changes the caller's links, which name the clone afterwards.
	for (const CPreciseNonTreeLinks* const links : {&control, &sharing}) {
		for (CPreciseNonTreeLink* const link : *links)
			link->RemapConstituents(images);
	}
	CConjunctionChainsGenerator generator(mode, -1);
	// An empty list means that there was no set at all. That differs from a single empty string, a
	// set that leaves no coordinated pair, and from "fails", a set that couldn't be applied.
	if (!generator.Initialize(base, control, sharing))
		return {};
	std::vector<std::string> results;
	for (CArray<CConjunctionChain> chains; generator.GetNextSet(chains);) {
		// Applying chains changes the tree, so each set starts from a fresh copy of base.
		CPreciseConstituent& copy = *base.CloneSubtree();
		results.push_back(generator.ApplyChains(copy, chains) ? describeConjunctions(copy) : "fails");
		copy.DeleteSubtree();
	}
	return results;
}

class ConjunctionChains : public testing::Test {
protected:
	using CResults = std::vector<std::string>;
	std::optional<CTestSentence> sentence;

	CPreciseConstituent& bestTree(std::u16string_view text)
	{
		// Replaces the sentence of the call before, so rule() searches the dictionary of the
		// latest one.
		sentence.emplace(text, English, "[RoughAnalysis]\nDisableControlChecking=1");
		CPreciseConstituentsGraphGenerator generator(sentence->IntermediateGraph()->GetResultConstituents());
		Verify(generator.Prepare(), "no tree");
		generator.Generate();
		// The maximum below is undefined for an empty output, so this has to come first.
		Verify(!generator.Output.empty(), "no tree");
		EXPECT_FALSE(generator.EmergencyMode);
		return *std::ranges::max(generator.Output, {}, &CPreciseConstituent::BestSubtreeQuality)->CloneSubtree();
	}
	// Needs a sentence, so bestTree must have been called, and the name must be that of a rule in
	// its dictionary.
	const CConjunctionRule* rule(std::u16string_view name)
	{
		return *std::ranges::find_if(sentence->Dictionary().ConjunctionRules(),
		                             [&](const CConjunctionRule* one) { return GetDebugInfoOf(one).Name() == name; });
	}
};

TEST_F(ConjunctionChains, EveryLinkGetsOneRule)
{
	const std::pair<std::u16string_view, std::string> cases[] = {
		{u"The cat sleeps.", ""},
		{u"The cat and the dog sleep.", "cat [And] dog"},
		{u"Cats, dogs and boys sleep.", "Cats [Series] dogs; dogs [And] boys"},
		{u"Both the boy and the girl sleep.", "boy [Both … and, 0] girl"},
		{u"Both the boy and the girl and the dog sleep.", "boy [Both … and, 0] girl; girl [And] dog"},
		{u"Cats and dogs see boys or girls.", "Cats [And] dogs; boys [Or] girls"},
		{u"The girl reads a book and the boy sleeps.", "reads [And of clauses] sleeps"},
	};
	for (const auto& [text, expected] : cases) {
		SCOPED_TRACE(Utf8Str(text));
		// One expected string also means exactly one set. A sentence without coordination still
		// yields a set, which is empty.
		EXPECT_EQ(applyAllChainSets(bestTree(text)), CResults{expected});
	}
}

TEST_F(ConjunctionChains, LinksOfOneDoubleRuleShareTheirFirstPart)
{
	CPreciseConstituent& root = bestTree(u"Both the boy and the girl and the dog sleep.");
	CPreciseConstituent& verb = root.GetChild(0);
	// The parse gave the second pair the rule "And"; here both pairs get the double rule, each
	// with its own model.
	for (const int pair : {0, 1})
		verb.SetSingleConjunctionWithNext(pair, new CConjunctionLinkModel(rule(u"Both … and")));
	EXPECT_EQ(applyAllChainSets(root), CResults{"boy [Both … and, 0] girl; girl [Both … and, 1] dog"});

	// This rule has no place for "both".
	verb.SetSingleConjunctionWithNext(0, new CConjunctionLinkModel(rule(u"Or")));
	// Strict mode gives up the whole tree because of the first pair. Tolerant mode still yields
	// one set, but no coordinated pair is left in it.
	EXPECT_EQ(applyAllChainSets(root), CResults{});
	EXPECT_EQ(applyAllChainSets(root, TCheckMode::Tolerant), CResults{""});
}

TEST_F(ConjunctionChains, AChainThatMayBeLeftOutCostsAPenaltyForEachLinkThen)
{
	CPreciseConstituent& root = bestTree(u"Cats, dogs and boys sleep.");
	CPreciseConstituent& verb = root.GetChild(0);
	CQuality ofRules;
	// Adds the quality of each parsed rule before giving the pair a second choice, a model without
	// a rule, which allows the link to stay without a conjunction.
	for (const int pair : {0, 1}) {
		ofRules += verb.Children[pair].ConjunctionWithNext[0]->Quality.Total();
		verb.Children[pair].ConjunctionWithNext.push_back(new CConjunctionLinkModel());
	}

	CConjunctionChainsGenerator generator(TCheckMode::Strict, -1);
	ASSERT_TRUE(generator.Initialize(root, {}, {}));
	// The two pairs form one chain over children 0 to 2, with two choices: use the rules or leave
	// them out.
	ASSERT_EQ(generator.Variants.size(), 1u);
	ASSERT_EQ(generator.Variants[0].size(), 2u);
	EXPECT_EQ(generator.Variants[0][0].LastIndex, 2);
	EXPECT_EQ(generator.Variants[0][0].Quality, ofRules);
	// Two links at -512 each.
	EXPECT_EQ(generator.Variants[0][1].Quality, CQuality(-1024));
	// A verb has only one subject.
	EXPECT_EQ(applyAllChainSets(root), (CResults{"Cats [Series] dogs; dogs [And] boys", "fails"}));
}

TEST_F(ConjunctionChains, SharedDependentsStandOutsideThoseOfOneConjunct)
{
	CPreciseConstituent& root = bestTree(u"Old small cats and dogs sleep.");
	CPreciseConstituent& cats = root.GetChild(0).GetChild(0);
	ASSERT_EQ(cats.ChildCount(), 2);
	// Shares the given dependents of "cats" with "dogs": for each one a proform built from the
	// same model is hung under "dogs" in the same slot, and a link ties it to the original.
	const auto share = [&](std::vector<int> children) {
		CPreciseNonTreeLinks links;
		for (const int child : children) {
			CPreciseNonTreeLink& link = *links.emplace_back(new CPreciseNonTreeLink);
			link.Controller = &cats.GetChild(child);
			link.ControllerParent = &cats;
			link.Proform = CPreciseConstituent::ConstructFromModel(*link.Controller->PreciseModel);
			link.ProformParent = &root.GetChild(0).GetChild(1);
			link.ProformSlot = link.ControllerSlot = cats.Children[child].SurfaceSlot;
			link.ProformParent->AppendChildSlot(*link.ProformSlot, *new CPreciseFillerLink(*link.Proform));
			link.Model = new CCommonChildModel(
				CNonTreeLinkModel::TOrigin::Analysis, *rule(u"And")->GetAllowedCommonSlotRules()[0],
				link.Controller->OriginalConstituent, cats.OriginalConstituent, link.ProformSlot->GetSlotNumber());
		}
		const CResults results = applyAllChainSets(root, TCheckMode::Strict, {}, links);
		root.GetChild(0).GetChild(1).Children.resize(1);
		return results;
	};
	// Child 0 is "Old" and child 1 is "small". "Old" may be shared alone, as it stands outside
	// "small", and so may both. If only "small" were shared, "Old" would belong to "cats" alone
	// yet stand outside a shared dependent, so no set is left.
	EXPECT_EQ(share({0}), CResults{"cats [And] dogs"});
	EXPECT_EQ(share({0, 1}), CResults{"cats [And] dogs"});
	EXPECT_EQ(share({1}), CResults{});
}

using ControlledConjuncts = CHandMadeLinkTest;

TEST_F(ControlledConjuncts, AreSeparatedAtTheFirstPlaceThatAllowsIt)
{
	grammar.Header.EmptyPunctuator = grammar.Punctuators.Add({.Name = u"Space", .IsVirtual = true}).Number;
	// Three fillers of one slot need both settings: the slot must take several, and they must be
	// coordinated with each other.
	describedSlot(u"Subject").AllowsMultipleFilling = true;
	describedSlot(u"Subject").CanCoordinateOwnFillers = true;
	grammar.ConjunctionRules.Add({.Name = u"Series",
	                              .IsHomogeneous = false,
	                              .SurfaceSlots = {u"Subject"},
	                              .Punctuators = {{grammar.Header.EmptyPunctuator}}});
	// The grammar must be complete before it is read, since the phrases below use the result.
	read();

	// The groups of the three, of which the first controls the last.
	const auto groups = [&](std::vector<int> optionalPairs, TCheckMode mode) -> std::string {
		CConstituent& verb = phrase("sleeps", 0, 4);
		for (int i = 0; i < 3; ++i)
			fill(verb, u"Subject", {&phrase("cat", i, i + 1)});
		for (const int pair : {0, 1})
			verb.SetSingleConjunctionWithNext(pair,
			                                  new CConjunctionLinkModel(verb.GetDictionary().ConjunctionRules()[0]));
		// A second model without a rule marks the pair as a place where the conjuncts may be
		// separated.
		for (const int pair : optionalPairs)
			verb.Children[pair].ConjunctionWithNext.push_back(new CConjunctionLinkModel());
		CConjunctionChainsGenerator generator(mode, -1);
		if (!generator.Initialize(verb, {&link(ForWordOfText, verb.GetChild(0), verb.GetChild(2), verb)}, {}))
			return "fails";
		// The group of child 0 is not printed. A group is numbered by its first child, so "02"
		// means that children 0 and 1 are together and child 2 is alone.
		return std::to_string(verb.Children[1].ConjunctionGroup) + std::to_string(verb.Children[2].ConjunctionGroup);
	};
	// Both places allow a break and the first is taken: child 0 is alone, and children 1 and 2
	// form group 1.
	EXPECT_EQ(groups({0, 1}, TCheckMode::Strict), "11");
	EXPECT_EQ(groups({1}, TCheckMode::Strict), "02");
	// With no place to separate the controller from the controlled word, strict mode refuses the
	// tree, while tolerant mode leaves all three in group 0.
	EXPECT_EQ(groups({}, TCheckMode::Strict), "fails");
	EXPECT_EQ(groups({}, TCheckMode::Tolerant), "00");
}

} // namespace
