/*
 * Exports trees of meaning written as text and checks the resulting sentence: words and places,
 * conjunctions, links of proforms, links to earlier sentences and collocations. A test makes a
 * tree, changes it through the names of its nodes and passes it to exportTree, which puts it into
 * the shared analysis result and runs a new exporter. From a node of the tree, find leads to the
 * constituent with the same id. The context outlives the exporters, and so a later export can
 * refer to an earlier one.
 */
#include "results/export/SemanticSentenceExporter.h"

#include "dictionary/expressions/Collocation.h"
#include "results/export/ExternalContext.h"
#include "support/MeaningTree.h"
#include "syntax/precise/GeneratedTree.h"
#include "syntax/trees/PreciseAnalysisResult.h"

#include <deque>
#include <gmock/gmock.h>

namespace {

// Meanings made by hand, as if they were those of "the cat sleeps.". Those of real sentences are tested with the stages
// of the engine.
class ExportOfMeaning : public testing::Test {
protected:
	CTinyGrammar grammar;
	CExternalContext context;
	CExportSettings settings = {.ExternalContext = &context};
	std::optional<CTestSentence> text;
	// A deque keeps references to its elements good when more are added at the end, so a test can
	// hold several trees at once.
	std::deque<CMeaningTree> trees;
	DictionaryWriter::CLabel plain, inSlot;
	PreciseAnalysisResult* result;

	ExportOfMeaning()
	{
		grammar.Semantemes.AddCategory(u"Size", {{u"Big"}, {u"Small"}});
		auto& owner = grammar.Classes.Add({.Name = u"Unused", .Parent = &grammar.Anything});
		const DictionaryWriter::CCollocationItemDescription word = {.Classes = {&grammar.Being}};
		plain = grammar.Collocations.Add(owner, {.Name = u"plain", .Root = {.Children = {word, word}}});
		inSlot = grammar.Collocations.Add(owner, {.Name = u"in a slot", .Root = {.SemanticSlots = {u"Agent"}}});
		// The sentence is made from the grammar, so this comes after the semantemes and
		// collocations have been added.
		text.emplace(u"the cat sleeps.", grammar, WithoutControl);
		result = new PreciseAnalysisResult;
		result->Structure = new CSyntacticStructure(GenerateBestTree(*text));
	}

	CMeaningTree& make(std::string_view notation) { return trees.emplace_back(text->Dictionary(), notation); }
	CPtr<CSemanticSentenceImpl> exportTree(CMeaningTree& tree)
	{
		// The syntactic structure stays that of the sample sentence. The tree of meaning alone
		// changes from one export to the next.
		result->SemanticStructure = &tree;
		const CFragmentLexicalResults& fragment = text->Fragment();
		const CSentenceTextRecord record = {fragment.Text, fragment.StartOffset, fragment.Markup.PositionMap(),
		                                    *fragment.LexicalStructure};
		return CSemanticSentenceExporter(text->Dictionary(), record, *result, settings).Export(-1);
	}
	// The node must be among the exported ones, as the search is taken to succeed.
	static const CSemanticConstituentImpl& find(const CSemanticSentenceImpl& sentence, const CConstituent& node)
	{
		return **std::ranges::find(sentence.GetOwnConstituents(), node.ID,
		                           [](const auto& one) { return one->GetGenericId(); });
	}
	const CCollocationItem& rootOf(DictionaryWriter::CLabel label)
	{
		return ResolveObjectId<CCollocation>(&text->Dictionary().Header(), grammar.Image.GetId(label))->GetRootItem();
	}
};

TEST_F(ExportOfMeaning, TakesNodesThatNoWordStandsFor)
{
	CMeaningTree& tree = make("sleep(Agent:cat, Agent:cat2, Agent:cat3)");
	tree.Conjoin({"cat", "cat2", "cat3"});
	const TSemanteme big = grammar.Semantemes.Semanteme(u"Big");
	tree["cat"].SemanticValue.SetSemanteme(big);
	settings.ExportSemantemes = settings.ExportGrammemes = true;
	const auto sentence = exportTree(tree);

	EXPECT_EQ(sentence->GetStructuresCount(), 1);
	EXPECT_EQ(sentence->GetCoresCount(), 4) << "equal words keep cores of their own";
	const SembraEngine::ISemanticConstituent& root = sentence->GetStructureRoot(0);
	// Three conjuncts have two joints, 0 and 1, so the answer for 2 is false.
	EXPECT_EQ(std::tuple(root.HasConjunction(0), root.HasConjunction(1), root.HasConjunction(2)),
	          std::tuple(true, true, false));
	EXPECT_EQ(root.GetChildLink(0, 0).GetSemanticSlot(), tree["cat"].GetEntryInParent().SemanticSlot);
	const CSemanticCoreImpl& cat = *find(*sentence, tree["cat"]).Core;
	// The node has no source constituent in the text. Its places are therefore -1 and it has no
	// lexeme, but its class and the semanteme set above are exported all the same.
	EXPECT_EQ(std::tuple(root.GetBeginPosition(), cat.Begin, cat.LogEnd), std::tuple(-1, -1, -1));
	EXPECT_EQ(cat.LexicalSegmentType, SembraEngine::LWT_NoCore);
	EXPECT_TRUE(cat.Lexemes.IsEmpty());
	EXPECT_TRUE(std::ranges::equal(cat.GetSemanticVariants(), std::array{tree["cat"].Class->GetNumber()}));
	EXPECT_TRUE(std::ranges::equal(cat.GetNonDefaultSemantemes(), std::array{big}));
}

TEST_F(ExportOfMeaning, LinksProformsToTheirWords)
{
	CMeaningTree& tree = make("sleep(cat, a1, a2, a3, a4)");
	// Gives cat a real word of the text. The proform a1 leads to it directly and a2 by way of a1,
	// so a2 counts as a normal segment, while a3 and a4 control each other and reach no word.
	tree["cat"].SourceConstituent = &FindInTree(result->GetRoot(), "cat");
	for (const char* const proform : {"a1", "a2", "a3", "a4"})
		tree[proform].IsSubstitutedProform = true;
	tree.Share("a2", "a1");
	tree.Link("a1", "cat", TNonTreeLinkType::Anaphoric).IsImproperLink = true;
	tree.Link("a3", "a4", TNonTreeLinkType::Unknown).IsClassReplicating = false;
	tree.Link("a4", "a3");
	const auto sentence = exportTree(tree);

	using enum SembraEngine::TNonTreeLinkType;
	std::vector<std::tuple<SembraEngine::TNonTreeLinkType, bool, bool>> links;
	for (const auto& link : sentence->NonTreeLinks)
		links.emplace_back(link->Type, link->IsCoreferential, link->IsImproper);
	// The links come out in the order in which they were made, with that of the shared child last
	// although Share was called first. Without a type given, Link makes a structural control. A
	// link that doesn't replicate the class isn't coreferential.
	EXPECT_THAT(links,
	            testing::ElementsAre(std::tuple(Anaphoric, true, true), std::tuple(Unknown, false, false),
	                                 std::tuple(StructControl, true, false), std::tuple(CommonChild, true, false)));
	EXPECT_EQ(&sentence->GetNonTreeLink(0).GetControllerVariant(0), &find(*sentence, tree["cat"]));
	EXPECT_EQ(find(*sentence, tree["a2"]).Core->LexicalSegmentType, SembraEngine::LWT_Normal);
	EXPECT_EQ(find(*sentence, tree["a3"]).Core->LexicalSegmentType, SembraEngine::LWT_NoCore) << "a circle";
}

TEST_F(ExportOfMeaning, LinksToExportedSentencesOnly)
{
	// The tree called unknown is never exported, so the link from a1 to it is left out and one of
	// two remains.
	CMeaningTree &earlier = make("sleep(cat, cat2)"), &unknown = make("cat"), &later = make("sleep(a1, a2)");
	earlier.Conjoin({"cat", "cat2"});
	later.LinkOut("a1", unknown["cat"]);
	later.LinkOut("a2", earlier["cat2"]);
	// The declarators are evaluated from left to right, so the context knows the earlier tree when
	// the later one is exported.
	const auto first = exportTree(earlier), second = exportTree(later);

	ASSERT_EQ(second->GetExternalNonTreeLinksCount(), 1);
	const SembraEngine::ISemanticExternalNonTreeLink& link = second->GetExternalNonTreeLink(0);
	EXPECT_EQ(&link.GetProformVariant(0), &find(*second, later["a2"]));
	EXPECT_EQ(link.GetControllerSentenceGuid(), first->GetGuid());
	EXPECT_EQ(link.GetControllerConstituentId(), find(*first, earlier["cat2"]).Id);
	// The relation runs from the first conjunct to the second and not back.
	EXPECT_TRUE(std::ranges::equal(context.GetRelatedNodes(earlier["cat"].ID), std::array{earlier["cat2"].ID}));
	EXPECT_TRUE(context.GetRelatedNodes(earlier["cat2"].ID).empty());
	// The context has the nodes of this tree already, and a second export of them is refused.
	EXPECT_THROW(exportTree(earlier), CInternalException);
}

TEST_F(ExportOfMeaning, KeepsCollocationsAtLinksWhileTheyHold)
{
	CMeaningTree& tree = make("sleep(cat(cat2), old)");
	const CCollocationItem& root = rootOf(plain);
	// Two of the six give a match: the plain root at sleep and the root in a slot at old. A root
	// in a slot needs a link from a parent, which sleep lacks as the top of the tree. The last
	// node belongs to another tree.
	const std::pair<const CConstituent*, const CCollocationItem*> found[] = {{&tree["sleep"], &root},
	                                                                         {&tree["cat"], &root.GetChildren()[0]},
	                                                                         {&tree["cat2"], &root.GetChildren()[1]},
	                                                                         {&tree["old"], &rootOf(inSlot)},
	                                                                         {&tree["sleep"], &rootOf(inSlot)},
	                                                                         {make("the").Root, &root}};
	for (const auto& [node, item] : found)
		tree.NodeCollocationMatches.Add(node, item);
	const auto sentence = exportTree(tree);

	ASSERT_EQ(sentence->GetCollocationMatchesCount(), 2);
	const CSemanticConstituentImpl &sleep = find(*sentence, tree["sleep"]), &cat = find(*sentence, tree["cat"]);
	EXPECT_TRUE(sleep.IsCollocationRoot());
	EXPECT_TRUE(sleep.GetChildLink(0, 0).IsCollocationPart());
	EXPECT_TRUE(sleep.GetChildLink(1, 0).IsCollocationRoot());
	// The item wants both children directly below its root, but cat2 hangs below cat. It is
	// therefore kept by its node, as the next check shows, and not by its link.
	EXPECT_FALSE(cat.GetChildLink(0, 0).IsCollocationPart()) << "it has been moved away from its root";
	EXPECT_TRUE(find(*sentence, tree["cat2"]).IsCollocationPart());
}

} // namespace
