#include "synthesis/ellipsis/EllipsisSynthesizer.h"

#include "synthesis/coordination/TargetTreeTest.h"

// "The cat sleeps, and the old cat": what the second verb repeats stays unsaid.
class EllipsisSynthesizer : public CTargetTreeTest {
protected:
	using CItem = DictionaryWriter::CEllipsisItemDescription;

	const CItem full = {.Name = u"Full", .Condition = u"Verb", .NextConjunct = CItem::TConjunct::Needed};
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

	// The nodes that stand for an item now, and the links that have a model.
	std::string synthesize(const std::string& notation, const std::function<void()>& prepare = {})
	{
		const CConstituentHypothesis& hypothesis = finish(notation);
		(*tree)["cat"].GetEntryInParent().IsLeft = true;
		(*tree)["cat2"].GetEntryInParent().IsLeft = true;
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
	void say(std::string_view node, std::u16string_view text) const
	{
		CPtr<CConstituentTextInfo>& info = (*tree)[node].TextInfo;
		info = MakeObject<CConstituentTextInfo>();
		info->Word.Text = text;
	}
};

TEST_F(EllipsisSynthesizer, RepeatedVerbIsLeftOut)
{
	grammar.EllipsisTemplates.Add({.Name = u"Gapping", .Items = {full, gapped}});
	const std::string linked = clauses + "sleep2->sleep; sleep+sleep2";
	EXPECT_EQ(synthesize(linked), "sleep2 sleep2->sleep ");
	EXPECT_EQ(tree->NonTreeLinks[0].Model->GetModelType(), TNonTreeLinkType::Elliptic);

	EXPECT_EQ(synthesize(clauses + "sleep+sleep2"), ""); // it is another sleep
	EXPECT_EQ(synthesize(clauses + "sleep2->sleep"), "");
	EXPECT_EQ(synthesize(clauses + "sleep->sleep2; sleep+sleep2"), "");
	EXPECT_EQ(synthesize(linked, [&] { excluded.insert(&(*tree)["sleep2"]); }), "");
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
}

TEST_F(EllipsisSynthesizer, ItemWithoutLinkGetsOne)
{
	CItem similar = gapped;
	similar.IsClassReplicating = false;
	similar.Lexeme = &*std::ranges::find(grammar.Lexemes.All(), u"sleep", &DictionaryWriter::CLexemeDescription::Lemma);
	grammar.EllipsisTemplates.Add({.Name = u"Similar", .Items = {full, similar}});
	EXPECT_EQ(synthesize(clauses + "sleep+sleep2"), "sleep2 sleep2->sleep ");
	EXPECT_EQ(tree->LinksText(), "sleep2->sleep free; sleep+sleep2");
}

TEST_F(EllipsisSynthesizer, NodeStandsForOneItem)
{
	CItem optional = gapped;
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
	add(u"Low", 0, CQuality(100));
	add(u"Poor", 1, CQuality(-100));
	add(u"Good", 1, CQuality(10));
	synthesize(clauses + "sleep2->sleep; sleep+sleep2");
	const CEllipsisTemplateItem* const item = (*tree)["sleep2"].Model->EllipsisTemplateItem;
	ASSERT_NE(item, nullptr);
	EXPECT_EQ(item->GetTemplate().GetName(), u"Good");
}
