/*
 * Checks how coordinated nodes of a target tree get their conjunction rules, share or drop
 * repeated dependents, and merge into a single node. A test writes the tree and its links as text:
 * a+b coordinates two nodes, and b=>a makes b stand for a. Then finish gives the nodes their
 * models, setTypes and setSides add what the text leaves open, and the class under test changes
 * that same tree, except for DescendOneChain, which hands back another one. Sides and types have
 * to be set again after each finish, since they belong to the tree it has just made. The result is
 * read back as text, where node names show which node went where.
 */
#include "dictionary/rules/ConjunctionRule.h"
#include "synthesis/coordination/CommonChildHandler.h"
#include "synthesis/coordination/ConjunctionDescent.h"
#include "synthesis/coordination/ConjunctionSynthesizer.h"
#include "synthesis/coordination/TargetTreeTest.h"

// Cats share what is before them, and verbs their subjects.
class TargetCoordination : public CTargetTreeTest {
protected:
	TargetCoordination()
	{
		grammar.AddWord(u"young", u"Adjective", grammar.Property);
		grammar.AddWord(u"both", u"Article", grammar.Reference);
		// The flag keeps this slot out of what conjuncts share. That is why "both" has to make way
		// for "the" in WordOfOneConjunctStandsBehindSharedOnes.
		grammar.SurfaceSlots.Add({.Name = u"Conjunction", .IsNeverCommonInConjunction = true});
		grammar.SurfaceSlots.Add({.Name = u"Remark", .SemanticSlots = {u"Quality"}, .FillerCondition = u"Adjective"});
		// Both levels are optional, so that a noun with neither a conjunction nor a remark still
		// fits the paradigm.
		grammar.SyntParadigms.Add({.Name = u"Conjuncts",
		                           .Categories = {u"PartOfSpeech", u"Number"},
		                           .Condition = u"Noun",
		                           .UniversalLevels = {grammar.SyntParadigms.AddOptional({{u"Conjunction"}}),
		                                               grammar.SyntParadigms.AddOptional({{u"Remark"}})}});
		const std::int32_t comma = grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
		// Merging works without a link: "the2" can be dropped because it repeats "the", though no
		// the2=>the is written in the first case of RepeatedFunctionWordsAreSaidOnce.
		const DictionaryWriter::CLabel shared =
			grammar.ConjunctionRules.AddCommonSlotRule({.Name = u"Shared",
		                                                .SurfaceSlots = {u"Determiner", u"Attribute", u"Subject"},
		                                                .MergesRepeatedDependents = true});
		// Remarks are kept out of the rule above, so they are not merged as mere repetitions. A
		// link between them counts only beside another shared one.
		const DictionaryWriter::CLabel together = grammar.ConjunctionRules.AddCommonSlotRule(
			{.Name = u"Shared with another", .SurfaceSlots = {u"Remark"}, .NeedsPartnerLink = true});
		// The rules differ just in name, quality and common condition, so a test that sees one of
		// them chosen knows that one of these decided.
		const auto add = [&](std::u16string name, CQuality quality, std::u16string condition) {
			grammar.ConjunctionRules.Add({.Name = std::move(name),
			                              .Type = u"Addition",
			                              .Quality = quality,
			                              .CommonCondition = std::move(condition),
			                              .AllowedCommonSlotRules = {shared, together},
			                              .Punctuators = {{comma}}});
		};
		// The better rule (-1 against -10) is the one with a condition; the other takes whatever
		// conjuncts remain.
		add(u"Few", CQuality(-1), u"Singular");
		add(u"And", CQuality(-10), {});
	}

	// The rules of the conjunction links, and those links of shared dependents that have one.
	std::string rulesOf(const CSemanticStructure& structure) const
	{
		std::string text;
		for (const CSemanticStructureConjunctionLink& link : structure.ConjunctionLinks)
			text += (link.Model != nullptr ? nameOf(link.Model->Rule) : "none") + " ";
		// A link without a model adds nothing here, while a conjunction link without one adds
		// "none". A dependent that failed to be shared thus shows only by its absence.
		for (const CSemanticStructureNonTreeLink& link : structure.CommonChildLinks)
			text +=
				link.Model != nullptr ? tree->NameOf(link.Proform) + "=>" + tree->NameOf(link.Controller) + " " : "";
		return text;
	}
	// Works on the links of the current tree, so it has to come after finish and before
	// SynthesizeChildChains.
	void setTypes()
	{
		for (CSemanticStructureConjunctionLink& link : tree->ConjunctionLinks)
			link.Type = dictionary().Header().AnyConjunctionType;
	}
};

TEST_F(TargetCoordination, ConjunctsGetTheBestRuleThatTheirModelsBear)
{
	CConstituentHypothesis& hypothesis =
		finish("sleep(Agent/Subject:cat(Quality/Attribute:old), Agent/Subject:cat2(Quality/Attribute:old2)) | "
	           "old2=>old; cat+cat2");
	setTypes();
	EXPECT_TRUE(CConjunctionSynthesizer(hypothesis).SynthesizeChildChains());
	// Both cats are singular, so both rules would do and -1 beats -10. The link old2=>old gets its
	// model because Attribute is among the slots of the rule "Shared".
	EXPECT_EQ(rulesOf(*tree), "Few old2=>old ");
	EXPECT_EQ(hypothesis.Parts.Conjunction, CQuality(-1));

	CConstituentHypothesis& many = finish("sleep(Agent/Subject:cat, Agent/Subject:cat2) | cat+cat2");
	setTypes();
	// One plural conjunct is enough to break the condition Singular, which leaves only the rule at
	// -10.
	selectNumber("cat2", u"Plural");
	EXPECT_TRUE(CConjunctionSynthesizer(many).SynthesizeChildChains());
	EXPECT_EQ(rulesOf(*tree), "And ");

	// One head can't have two next conjuncts.
	CConstituentHypothesis& branching =
		finish("sleep(Agent/Subject:cat, Agent/Subject:cat2, Agent/Subject:cat3) | cat+cat2; cat+cat3");
	// The first cat would be followed by both cat2 and cat3, which makes no chain, so the
	// synthesis reports failure.
	EXPECT_FALSE(CConjunctionSynthesizer(branching).SynthesizeChildChains());
}

TEST_F(TargetCoordination, SharedDependentsStandAtTheOuterEdge)
{
	const std::string before =
		"sleep(Agent/Subject:cat(Quality/Attribute:old), Agent/Subject:cat2(Quality/Attribute:young, "
		"Quality/Attribute:old2)) | old2=>old; cat+cat2";
	CConstituentHypothesis& left = finish(before);
	// From here "old2" is the place without a word and "old" carries the word, so the texts below
	// tell whether a word or an empty place has moved.
	makeEmpty("old2");
	setSides({"old", "old2", "young"}, {});
	CCommonChildHandler(left).ArrangeSourceCommonChildren();
	// Before the heads the word belongs to the first conjunct, where "old" already is. Only the
	// empty "old2" moves, from behind "young" to the front of its own conjunct.
	EXPECT_EQ(tree->Text(), "sleep(Agent/Subject:cat(<Quality/Attribute:old), "
	                        "Agent/Subject:cat2(<Quality/Attribute:old2, <Quality/Attribute:young))");

	// Behind its heads the word goes to the last one.
	CConstituentHypothesis& right = finish(before);
	makeEmpty("old2");
	setSides({}, {"old", "old2", "young"});
	CCommonChildHandler(right).ArrangeSourceCommonChildren();
	// Here the word and its empty place change parents: "old" goes behind "young" as the last
	// child of cat2, and "old2" takes its place under the first cat.
	EXPECT_EQ(tree->Text(), "sleep(Agent/Subject:cat(>Quality/Attribute:old2), "
	                        "Agent/Subject:cat2(>Quality/Attribute:young, >Quality/Attribute:old))");
	// The exchange leaves the link alone: it still runs from the empty place to the word, though
	// both now have other parents.
	EXPECT_EQ(tree->LinksText(), "old2=>old; cat+cat2");
}

TEST_F(TargetCoordination, RepeatedFunctionWordsAreSaidOnce)
{
	// Returns the names of the nodes that need not be said. The order matters: sides and the
	// changes of prepare must be in place before the chains are synthesized, and the reduction
	// comes last, when the conjunction links have their rules.
	const auto unrealizedOf = [&](const std::string& notation, const std::vector<std::string_view>& left,
	                              const std::function<void()>& prepare = {}) {
		CConstituentHypothesis& hypothesis = finish(notation);
		setTypes();
		setSides(left, {});
		if (prepare)
			prepare();
		EXPECT_TRUE(CConjunctionSynthesizer(hypothesis).SynthesizeChildChains());
		CArray<CConstituent*> unrealized;
		CCommonChildHandler(hypothesis).ReduceSharedDependents(unrealized);
		return tree->NamesOf(unrealized);
	};
	// Same word, same slot, same side and nothing in front of it: the second article goes, and the
	// first is said for both cats.
	EXPECT_EQ(unrealizedOf("sleep(Agent/Subject:cat(/Determiner:the), Agent/Subject:cat2(/Determiner:the2)) | cat+cat2",
	                       {"the", "the2"}),
	          "the2");
	// Both fill Determiner on the left, but "a" is no repetition of "the", so nothing is dropped.
	EXPECT_EQ(unrealizedOf("sleep(Agent/Subject:cat(/Determiner:the), Agent/Subject:cat2(/Determiner:a)) | cat+cat2",
	                       {"the", "a"}),
	          "");
	// A word that somebody has said stays, and shields what is behind it.
	EXPECT_EQ(unrealizedOf("sleep(Agent/Subject:cat(/Determiner:the), "
	                       "Agent/Subject:cat2(Quality/Attribute:old, /Determiner:the2)) | cat+cat2",
	                       {"the", "old", "the2"}),
	          "");

	// So does one on another side, one for something else, one behind a word of its own, and what stands for another
	// word itself.
	const std::string first = "sleep(Agent/Subject:cat(/Determiner:the), Agent/Subject:cat2(";
	// Only "the2" is put on the left; "the" stays among the words of its parent, so the two don't
	// match in side.
	EXPECT_EQ(unrealizedOf(first + "/Determiner:the2)) | cat+cat2", {"the2"}), "");
	EXPECT_EQ(unrealizedOf(first + "/Determiner:a)) | a=>the; cat+cat2", {"the", "a"}), "");
	// Not even a link helps here: "old" has no counterpart under the first cat and stands between
	// "the2" and the outer edge.
	EXPECT_EQ(
		unrealizedOf(first + "Quality/Attribute:old, /Determiner:the2)) | the2=>the; cat+cat2", {"the", "old", "the2"}),
		"");
	EXPECT_EQ(unrealizedOf(first + "/Determiner:the2)) | the->cat free; the2=>the; cat+cat2", {"the", "the2"}), "");

	// Some are only shared together with another one on their side.
	const std::string remarks = "sleep(Agent/Subject:cat(/Determiner:the, Quality/Remark:old), "
								"Agent/Subject:cat2(/Determiner:the2, Quality/Remark:old2)) | cat+cat2; old2=>old";
	// The remarks are linked and on one side, but the articles are neither linked nor placed on
	// the left, so the link old2=>old lacks the partner that its rule needs.
	EXPECT_EQ(unrealizedOf(remarks, {"old", "old2"}), "");
	// With the2=>the on the same side each link has a partner, and both words of the second cat
	// go.
	EXPECT_EQ(unrealizedOf(remarks + "; the2=>the", {"the", "old", "the2", "old2"}), "old2 the2");

	// What hangs on a word goes with it, if it is the same and nobody has said it.
	const auto unrealizedWithDependents = [&](const std::string& dependent, bool isSaid) {
		// Each article has an adjective of its own, and both articles get the same flag, so that
		// within the pair only the adjectives can make a difference.
		return unrealizedOf("sleep(Agent/Subject:cat(/Determiner:the(Quality/Attribute:old)), "
		                    "Agent/Subject:cat2(/Determiner:the2(Quality/Attribute:" +
		                        dependent + "))) | cat+cat2",
		                    {"the", "the2"}, [&] {
								(*tree)["the"].IsSubstitutedConstituent = (*tree)["the2"].IsSubstitutedConstituent =
									true;
								if (isSaid)
									tree->PlaceInText({dependent});
							});
	};
	// Only the article is listed; its adjective goes with it and gets no entry of its own.
	EXPECT_EQ(unrealizedWithDependents("old2", false), "the2");
	// The same tree as before, but "old2" now has a place in the text, and dropping its article
	// would take it along.
	EXPECT_EQ(unrealizedWithDependents("old2", true), "");
	EXPECT_EQ(unrealizedWithDependents("young", false), "");
}

// "The both cats and dogs" would be wrong: what belongs to one conjunct stands behind what they share.
TEST_F(TargetCoordination, WordOfOneConjunctStandsBehindSharedOnes)
{
	CConstituentHypothesis& hypothesis =
		finish("sleep(Agent/Subject:cat(/Conjunction:both, /Determiner:the, Quality/Attribute:old), "
	           "Agent/Subject:cat2(/Determiner:the2)) | the2=>the; cat+cat2");
	setSides({"both", "the", "old", "the2"}, {});
	CArray<CConstituent*> unrealized;
	CCommonChildHandler(hypothesis).ReduceSharedDependents(unrealized);
	// "the" is shared through its link, so it moves to the outer edge, and "both" comes next.
	// "old" is not shared either, but it already stood behind the article and keeps its place.
	EXPECT_EQ(tree->Text(), "sleep(Agent/Subject:cat(</Determiner:the, </Conjunction:both, <Quality/Attribute:old), "
	                        "Agent/Subject:cat2(</Determiner:the2))");
}

TEST_F(TargetCoordination, SharedWordsBehindTheirHeadsComeLast)
{
	CConstituentHypothesis& hypothesis =
		finish("sleep(Agent/Subject:cat(Quality/Attribute:old, Quality/Attribute:young), "
	           "Agent/Subject:cat2(Quality/Attribute:old2)) | old2=>old; cat+cat2");
	setSides({}, {"old", "young", "old2"});
	CArray<CConstituent*> unrealized;
	CCommonChildHandler(hypothesis).ReduceSharedDependents(unrealized);
	// The mirror image of the case before the heads: the outer edge is now at the end, so the
	// shared "old" moves behind "young", which belongs to the first cat alone.
	EXPECT_EQ(tree->Text(), "sleep(Agent/Subject:cat(>Quality/Attribute:young, >Quality/Attribute:old), "
	                        "Agent/Subject:cat2(>Quality/Attribute:old2))");
}

// "The old cat sleeps and the young cat sleeps."
TEST_F(TargetCoordination, ConjunctsThatDifferInOneChildBecomeOneWord)
{
	const std::string alike =
		"sleep(Agent/Subject:cat(Quality/Attribute:old), Agent/Subject:cat2(Quality/Attribute:young))";
	CConstituentHypothesis& hypothesis = finish(alike + " | cat+cat2");
	setTypes();
	bool isFound = false;
	const CConstituentHypothesis* const descended = DescendOneChain(hypothesis, isFound);
	EXPECT_TRUE(isFound);
	ASSERT_NE(descended, nullptr);
	// The cats are alike but for one adjective each, so one cat remains with both adjectives, and
	// the coordination moves down from cat+cat2 to old+young.
	EXPECT_EQ(tree->Text(*descended->Constituent),
	          "sleep(Agent/Subject:cat(Quality/Attribute:old, Quality/Attribute:young))");
	EXPECT_EQ(tree->LinksText(*descended->Structure), "old+young");
	// The result has a constituent and a structure of its own, so a caller can go on with either
	// hypothesis.
	EXPECT_EQ(tree->Text(), alike); // the original is as it was

	// Neither pair differs in exactly one child against one other: in the first "old" has no
	// counterpart, in the second two adjectives face one.
	for (const std::string other : {
			 "sleep(Agent/Subject:cat(Quality/Attribute:old), Agent/Subject:cat2) | cat+cat2",
			 "sleep(Agent/Subject:cat(Quality/Attribute:old, Quality/Attribute:old2), "
			 "Agent/Subject:cat2(Quality/Attribute:young)) | cat+cat2",
		 }) {
		EXPECT_EQ(DescendOneChain(finish(other), isFound), nullptr) << other;
		// The flag is still true from the call above when the loop begins, so the call itself has
		// to clear it.
		EXPECT_FALSE(isFound) << other;
	}
}
