/*
 * Checks which repeated words an ellipsis template leaves unsaid and how the node that falls
 * silent is linked to the one it repeats. A template is a list of items, each with conditions on
 * its node, and an item may name a partner that it repeats. Each test first adds its templates to
 * the grammar, and then synthesize builds a tree, lets the test adjust it, runs
 * CEllipsisSynthesizer and returns the outcome as text. There "sleep2 sleep2->sleep " means that
 * sleep2 now stands for an item and that its link to sleep has a model; an empty text means that
 * no template held.
 */
#include "synthesis/ellipsis/EllipsisSynthesizer.h"

#include "synthesis/coordination/TargetTreeTest.h"

// "The cat sleeps, and the old cat": what the second verb repeats stays unsaid.
class EllipsisSynthesizer : public CTargetTreeTest {
protected:
	using CItem = DictionaryWriter::CEllipsisItemDescription;

	// The spoken verb: it needs a conjunct after it, as the silent one below needs one before it.
	// Without a coordination the pair can't form.
	const CItem full = {.Name = u"Full", .Condition = u"Verb", .NextConjunct = CItem::TConjunct::Needed};
	// Being class replicating, this item needs a link to the node it repeats. The subject must not
	// stand on the right, which is why synthesize puts both cats on the left.
	const CItem gapped = {.Partner = u"Full",
	                      .IsClassReplicating = true,
	                      .Lexeme = &grammar.AddWord(u"#OmittedVerb", u"Verb", grammar.Process),
	                      .Condition = u"Verb",
	                      .PreviousConjunct = CItem::TConjunct::Needed,
	                      .Members = {{.SurfaceSlots = {u"Subject"}, .CanBeRight = false}},
	                      .Centre = 1};
	const std::string clauses = "#Sentence(Content/Clause:sleep(Agent/Subject:cat), "
								"Content/Clause:sleep2(Agent/Subject:cat2(Quality/Attribute:old))) | ";
	CConstituentSet excluded;

	EllipsisSynthesizer() { grammar.AddWord(u"read", u"Verb", grammar.Process); }

	// The nodes that stand for an item now, and the links that have a model.
	std::string synthesize(const std::string& notation, const std::function<void()>& prepare = {})
	{
		// The order matters: finish makes new nodes, so the set is emptied of those from an
		// earlier call, and prepare comes after that because it may fill the set or change the
		// nodes.
		const CConstituentHypothesis& hypothesis = finish(notation);
		setSides({"cat", "cat2"}, {});
		excluded.clear();
		if (prepare)
			prepare();
		CEllipsisSynthesizer(*tree, excluded, hypothesis.QualityCalculator).Synthesize();
		std::string text;
		tree->Root->ForEachInSubtree([&](const CConstituent& node) {
			text += node.Model->EllipsisTemplateItem != nullptr ? tree->NameOf(&node) + " " : "";
		});
		for (const CSemanticStructureNonTreeLink& link : tree->NonTreeLinks)
			text +=
				link.Model != nullptr ? tree->NameOf(link.Proform) + "->" + tree->NameOf(link.Controller) + " " : "";
		return text;
	}
	const DictionaryWriter::CLexemeDescription& lexeme(std::u16string_view lemma) const
	{
		// The lemma must be one the grammar already has, since the result of the search is used
		// without a check for the end.
		return *std::ranges::find(grammar.Lexemes.All(), lemma, &DictionaryWriter::CLexemeDescription::Lemma);
	}
	void say(std::string_view node, std::u16string_view text) const
	{
		// The reference is to the pointer in the node itself, so the assignment below gives the
		// node its text.
		CPtr<CConstituentTextInfo>& info = (*tree)[node].TextInfo;
		info = MakeObject<CConstituentTextInfo>();
		info->Word.Text = text;
	}
};

TEST_F(EllipsisSynthesizer, RepeatedVerbIsLeftOut)
{
	grammar.EllipsisTemplates.Add({.Name = u"Gapping", .Items = {full, gapped}});
	const std::string linked = clauses + "sleep2->sleep; sleep+sleep2";
	// All conditions hold: sleep2 is linked to sleep, is coordinated with it and has its subject
	// on the left.
	EXPECT_EQ(synthesize(linked), "sleep2 sleep2->sleep ");
	EXPECT_EQ(tree->NonTreeLinks[0].Model->GetModelType(), TNonTreeLinkType::Elliptic);

	EXPECT_EQ(synthesize(clauses + "sleep+sleep2"), ""); // it is another sleep
	// The link is there but no coordination, so neither item finds the conjunct it needs.
	EXPECT_EQ(synthesize(clauses + "sleep2->sleep"), "");
	// The link runs the wrong way: the first verb would repeat the second, while the silent item
	// has to come later.
	EXPECT_EQ(synthesize(clauses + "sleep->sleep2; sleep+sleep2"), "");
	// A node in the excluded set can't become silent, though everything else is as in the case
	// that worked.
	EXPECT_EQ(synthesize(linked, [&] { excluded.insert(&(*tree)["sleep2"]); }), "");
	// The second verb already has its word in the text and can't be left out any more. A word on
	// the first verb alone, as in the next case, does no harm.
	EXPECT_EQ(synthesize(linked,
	                     [&] {
							 say("sleep", u"sleeps");
							 say("sleep2", u"sleeps");
						 }),
	          "");
	EXPECT_EQ(synthesize(linked, [&] { say("sleep", u"sleeps"); }), "sleep2 sleep2->sleep ");
	// What needs no word takes no place between the two.
	EXPECT_EQ(synthesize("#Sentence(Content/Clause:sleep(Agent/Subject:cat), Content/Clause:sleep3, "
	                     "Content/Clause:sleep2(Agent/Subject:cat2)) | sleep2->sleep; sleep+sleep2",
	                     [&] { makeEmpty("sleep3"); }),
	          "sleep2 sleep2->sleep ");
	// It repeats what it is coordinated with, and that by the same word.
	EXPECT_EQ(synthesize("#Sentence(Content/Clause:sleep(Agent/Subject:cat), Content/Clause:sleep3, "
	                     "Content/Clause:sleep4, Content/Clause:sleep2(Agent/Subject:cat2)) | "
	                     "sleep2->sleep; sleep+sleep3; sleep4+sleep2"),
	          "");
	// Link and coordination both fit, but the verbs are of different classes.
	EXPECT_EQ(synthesize("#Sentence(Content/Clause:read(Agent/Subject:cat), Content/Clause:sleep2(Agent/Subject:cat2)) "
	                     "| sleep2->read; read+sleep2"),
	          "");
}

TEST_F(EllipsisSynthesizer, ItemWithoutLinkGetsOne)
{
	CItem similar = gapped;
	// The item no longer needs a link to start with. The notation below gave an empty result in
	// RepeatedVerbIsLeftOut; here the synthesizer adds the link itself, and LinksText shows it as
	// free.
	similar.IsClassReplicating = false;
	similar.Lexeme = &lexeme(u"sleep");
	grammar.EllipsisTemplates.Add({.Name = u"Similar", .Items = {full, similar}});
	EXPECT_EQ(synthesize(clauses + "sleep+sleep2"), "sleep2 sleep2->sleep ");
	EXPECT_EQ(tree->LinksText(), "sleep2->sleep free; sleep+sleep2");
}

TEST_F(EllipsisSynthesizer, ItemMayAskForTheSameWordAndForm)
{
	CItem same = gapped;
	same.Lexeme = &lexeme(u"sleep");
	same.IsClassReplicating = false;
	// Two demands on the pair: one lexeme for both, and through the rule below the same number.
	same.NeedsSameLexeme = true;
	same.AgreementRule = grammar.AgreementRules.Add(u"Repeated", {{{.Categories = {u"Number"}}}});
	grammar.EllipsisTemplates.Add({.Name = u"Same word", .Items = {full, same}});
	// The first verb is always singular, and the second one gets the number under test. The two
	// failures below thus each break one demand: the plural breaks the agreement, "read" the
	// lexeme.
	const auto repeats = [&](const std::string& verb, std::u16string_view number) {
		return synthesize("#Sentence(Content/Clause:" + verb +
		                      "(Agent/Subject:cat), "
		                      "Content/Clause:sleep2(Agent/Subject:cat2)) | " +
		                      verb + "+sleep2",
		                  [&] {
							  selectNumber(verb, u"Singular");
							  selectNumber("sleep2", number);
						  });
	};
	EXPECT_EQ(repeats("sleep", u"Singular"), "sleep2 sleep2->sleep ");
	EXPECT_EQ(repeats("sleep", u"Plural"), "");
	EXPECT_EQ(repeats("read", u"Singular"), "");
}

// What a clause without the right members contains is no member either.
TEST_F(EllipsisSynthesizer, OnlyMembersOfAGroupAreRepeated)
{
	// A clause with a subject on the left and nothing else. The first clause also has "old" on its
	// right, which is no member, so it doesn't fit and its cat can't serve as "Who".
	CItem clause = {.Condition = u"Verb",
	                .Members = {{.Name = u"Who", .SurfaceSlots = {u"Subject"}, .CanBeRight = false}},
	                .Centre = 1,
	                .IsCoreInText = true};
	CItem noun = {.Partner = u"Who",
	              .NeedsSameLexeme = true,
	              .Lexeme = &lexeme(u"cat"),
	              .Condition = u"Noun",
	              .Members = {{.SurfaceSlots = {u"Attribute"}}}};
	grammar.EllipsisTemplates.Add({.Name = u"Repeated subject", .Items = {clause, noun}});
	// Both earlier cats share a lexeme with cat3, but only cat2 stands in a clause that fits, so
	// the link goes there.
	EXPECT_EQ(synthesize("#Sentence(Content/Clause:sleep(Agent/Subject:cat, Quality/Attribute:old), "
	                     "Content/Clause:sleep2(Agent/Subject:cat2), Content/Fragment:cat3(Quality/Attribute:old3))",
	                     [&] { setSides({}, {"old"}); }),
	          "cat3 cat3->cat2 ");
}

TEST_F(EllipsisSynthesizer, NodeStandsForOneItem)
{
	CItem optional = gapped;
	// Optional items let the template hold when one of them stays empty. The verb sleep2 would
	// suit both, yet it appears just once in the result.
	optional.IsObligatory = false;
	grammar.EllipsisTemplates.Add({.Name = u"Two at once", .Items = {full, optional, optional}});
	EXPECT_EQ(synthesize(clauses + "sleep2->sleep; sleep+sleep2"), "sleep2 sleep2->sleep ");
}

// Levels decide which template comes first, and then qualities.
TEST_F(EllipsisSynthesizer, BetterTemplateComesFirst)
{
	const auto add = [&](std::u16string name, int level, CQuality quality) {
		grammar.EllipsisTemplates.Add(
			{.Name = std::move(name), .Items = {full, gapped}, .Quality = quality, .Level = level});
	};
	// The lowest level has the highest quality on purpose. Good wins over Low by level, 1 against
	// 0 in spite of 10 against 100, and over Poor by quality, 10 against -100 on the same level.
	add(u"Low", 0, CQuality(100));
	add(u"Poor", 1, CQuality(-100));
	add(u"Good", 1, CQuality(10));
	synthesize(clauses + "sleep2->sleep; sleep+sleep2");
	const CEllipsisTemplateItem* const item = (*tree)["sleep2"].Model->EllipsisTemplateItem;
	ASSERT_NE(item, nullptr);
	EXPECT_EQ(item->GetTemplate().GetName(), u"Good");
}
