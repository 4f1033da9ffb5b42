/*
 * Checks how number travels along non-tree links while a syntactic structure is built, and which
 * links bear on which subtrees. The fixture adds its rules to the grammar before the sentence is
 * read, then hangs three nouns under one verb. Tests narrow values in the tree, add links and call
 * propagate, which sets up a new builder each time and reads the refined values from it, so calls
 * can be repeated on one tree.
 */
#include "syntax/trees/SyntacticStructureBuilder.h"

#include "syntax/precise/HandMadeTrees.h"

namespace {

// Three nouns of any number hang under one verb. A link wants its two ends to have the same number.
class StructureBuilderLinks : public CHandMadeTreeTest {
protected:
	const CSlotControlRule* rule = nullptr;
	CConstituent* verb = nullptr;
	CConstituent* nouns[3] = {};
	CNonTreeLinkSetResult linkSet;
	const CRequiredFillingMap noFillers;
	// Indexes the alternatives of the control rule, so the order must be the same as in the
	// constructor.
	enum TVariant { Agreeing, SameWord };

	StructureBuilderLinks()
	{
		const auto agreement = grammar.AgreementRules.Add(u"SameNumber", {{{.Categories = {u"Number"}}}});
		const auto control =
			grammar.ControlRules.Add(u"Control", {{.Path = u"Subject", .AgreementRule = agreement},
		                                          {.Path = u"Subject", .HaveTheSameGrammarValue = true}});
		read();
		// The grammar only holds the description; links need the rule from the dictionary of the
		// sentence, which is found by its id.
		rule = ResolveObjectId<CSlotControlRule>(&sentence->Dictionary().Header(), grammar.Image.GetId(control));
		verb = &word("sleeps");
		for (CConstituent*& noun : nouns) {
			noun = &word("cat");
			// With both numbers allowed, a noun starts as "*" and a later change can only come
			// from a link.
			noun->GrammarValue.AddGrammeme(grammeme(u"Plural"));
			fill(*verb, u"Subject", {noun});
		}
	}

	TGrammeme grammeme(std::u16string_view name) { return grammar.Grammar.Grammemes({name})[0]; }
	CPreciseNonTreeLink& link(int proform, int controller, TVariant variant = Agreeing)
	{
		auto* const made = new CPreciseNonTreeLink;
		made->Proform = nouns[proform];
		made->Controller = nouns[controller];
		made->ProformParent = made->ControllerParent = verb;
		made->ProformSlot = made->ControllerSlot = &slot(*verb, u"Subject");
		made->Model = new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, verb->OriginalConstituent,
		                                    made->ProformSlot, *(*rule)[variant]);
		return *linkSet.Links.emplace_back(made);
	}
	// For each noun S, P or both (*); nothing when the links can't hold.
	std::string propagate(bool isEmergency = false)
	{
		CSyntacticStructureBuilder builder(*verb, noFillers, {}, linkSet);
		builder.IsEmergency = isEmergency;
		std::string numbers;
		if (builder.PropagateLinkGrammarValues()) {
			for (const CConstituent* const noun : nouns) {
				const CGrammarValueSet& value = builder.GetRefinedGrammarValue(*noun);
				numbers += !value.AllowsGrammeme(grammeme(u"Plural"))     ? 'S'
				           : !value.AllowsGrammeme(grammeme(u"Singular")) ? 'P'
				                                                          : '*';
			}
		}
		return numbers;
	}
};

TEST_F(StructureBuilderLinks, ValuesTravelFromProformsToControllersAlsoRoundACycle)
{
	nouns[0]->GrammarValue.SelectGrammeme(grammeme(u"Plural"));
	link(1, 2);
	EXPECT_EQ(propagate(), "P**");
	link(0, 1);
	// The link from 0 to 1 was added after the one from 1 to 2, yet plural still gets from 0
	// through 1 to 2: the order of links does not matter.
	EXPECT_EQ(propagate(), "PPP");
	link(2, 0);
	EXPECT_EQ(propagate(), "PPP");
	EXPECT_TRUE(nouns[2]->GrammarValue.AllowsGrammeme(grammeme(u"Singular"))) << "other trees share it";
}

TEST_F(StructureBuilderLinks, LinksBearOnTheSubtreesOfTheirEndsAndOfThoseThatTheyMeet)
{
	// Kept over all calls of countLinks, so at the end it shows whether clones were taken for new
	// links.
	CArray<const CBaseNonTreeLink*> knownLinks;
	const auto countLinks = [&] {
		const CLinksOfSubtrees links(*verb, noFillers, linkSet, knownLinks);
		std::string counts;
		for (const CConstituent* const constituent : {nouns[0], nouns[1], nouns[2], verb})
			counts += std::to_string(links.Get(*constituent).size());
		return counts;
	};
	EXPECT_EQ(countLinks(), "0000");
	link(0, 1);
	// Noun 2 has no part in the link, while the verb counts it because both ends lie in its
	// subtree.
	EXPECT_EQ(countLinks(), "1101");
	CConjunctionLinkModels& conjunction = verb->Children[1].ConjunctionWithNext;
	conjunction.push_back(new CConjunctionLinkModel());
	EXPECT_EQ(countLinks(), "1111") << "conjuncts are narrowed to each other";
	conjunction.clear();
	link(1, 2);
	// The two links meet in noun 1, so each also bears on the noun at the far end of the other.
	EXPECT_EQ(countLinks(), "2222");

	for (CPreciseNonTreeLink*& link : linkSet.Links)
		link = link->Clone();
	EXPECT_EQ(countLinks(), "2222");
	EXPECT_EQ(knownLinks.size(), 2) << "the copies of another set are the same links";
}

TEST_F(StructureBuilderLinks, AnEmergencyPassesOverALinkThatCannotHold)
{
	nouns[0]->GrammarValue.SelectGrammeme(grammeme(u"Plural"));
	nouns[1]->GrammarValue.SelectGrammeme(grammeme(u"Singular"));
	link(0, 1);
	link(1, 2);
	EXPECT_EQ(propagate(), "");
	// The link between plural 0 and singular 1 is skipped, but the next one still works and makes
	// noun 2 singular.
	EXPECT_EQ(propagate(true), "PSS");
}

TEST_F(StructureBuilderLinks, AWordInTwoPlacesMustFitTheSlotOfItsProform)
{
	verb->GrammarValue.SelectGrammeme(grammeme(u"Singular"));
	link(0, 1, SameWord);
	// The controller also stands in the proform's place as subject, so the singular verb narrows
	// noun 1. The proform itself stays open.
	EXPECT_EQ(propagate(), "*S*");

	verb->GrammarValue.AddGrammeme(grammeme(u"Plural"));
	nouns[1]->GrammarValue.SelectGrammeme(grammeme(u"Plural"));
	EXPECT_EQ(propagate(), "*P*");
	EXPECT_TRUE(verb->GrammarValue.AllowsGrammeme(grammeme(u"Singular"))) << "other trees share it";
}

TEST_F(StructureBuilderLinks, ALinkMustNotLeaveItsTree)
{
	// The controller becomes a new word that was never hung under the verb, and so lies outside
	// the tree being built.
	link(0, 1).Controller = &word("cat");
	EXPECT_ANY_THROW(propagate());
}

} // namespace
