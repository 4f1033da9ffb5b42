/*
 * Exports a hand-made synthesized sentence and checks that links and collocation matches arrive in
 * the semantic sentence. The nodes of the tree get their models first, then links, then
 * translations into the items of one collocation. The exporter is handed all of it through
 * CSynthesizedSentence, which points to the tree.
 */
#include "results/export/TranslationExporter.h"

#include "dictionary/expressions/Collocation.h"
#include "semantics/translations/Translation.h"
#include "support/MeaningTree.h"
#include "support/SynthesisGrammar.h"
#include "synthesis/SentenceSynthesis.h"

namespace {

struct CGrammarWithExpression : CTinyGrammar {
	DictionaryWriter::CLabel Expression;

	CGrammarWithExpression()
	{
		auto& owner = Classes.Add({.Name = u"Unused", .Parent = &Anything});
		Expression = Collocations.Add(owner, {.Name = u"expression", .Root = {.Children = {{.Classes = {&Being}}}}});
	}
};

} // namespace

// Real translations are tested with the stages of the engine.
using ExportOfTranslation = CSynthesisGrammarTest<CGrammarWithExpression>;

TEST_F(ExportOfTranslation, HasLinksAndExpressions)
{
	CMeaningTree tree(dictionary(), "sleep(Agent:cat, cat2)");
	for (const std::string_view name : {"sleep", "cat", "cat2"}) {
		for (const CSyntParadigm* const paradigm : dictionary().SyntParadigms()) {
			// More than one paradigm may fit; the first model stays and later ones are dropped.
			if (auto model = makeModel(*tree[name].Class, *paradigm); model != nullptr && tree[name].Model == nullptr)
				tree[name].SetModel(model.release());
		}
	}
	const CAnaphoricEntityModel model(dictionary(), 1);
	tree.Link("cat2", "cat", TNonTreeLinkType::AnaphoricEntity).Model = &model;
	// This link gets no model and is left out, so that one of the two is exported.
	tree.Link("cat", "sleep");

	const CCollocationItem& root =
		ResolveObjectId<CCollocation>(&dictionary().Header(), grammar.Image.GetId(grammar.Expression))->GetRootItem();
	// The verb takes the root item and "cat" the item below it, so both belong to one match; cat2
	// has no translation and stays outside.
	CTranslation whole(tree["sleep"].ID, *tree["sleep"].Class), part(tree["cat"].ID, *tree["cat"].Class);
	whole.SetTargetItem(root);
	part.SetTargetItem(root.GetChildren()[0]);
	tree["sleep"].Translations = {&whole};
	tree["cat"].Translations = {&part};

	CSynthesizedSentence translation;
	translation.Structure = &tree;
	// There are no segments and hence no words for the nodes: the verb's core is exported as
	// LWT_NoCore.
	translation.Text = std::make_unique<CTargetLexicalStructure>();
	const auto sentence = ExportSynthesizedSentence(translation);
	ASSERT_EQ(sentence->GetNonTreeLinksCount(), 1) << "one has no model";
	const SembraEngine::ISemanticNonTreeLink& link = sentence->GetNonTreeLink(0);
	const SembraEngine::ISemanticConstituent& sleep = sentence->GetStructureRoot(0);
	// The first name given to Link is the proform: cat2 is child 1 and "cat" is child 0.
	EXPECT_EQ(&link.GetProformVariant(0), &sleep.GetChildLink(1, 0).GetChild());
	EXPECT_EQ(&link.GetControllerVariant(0), &sleep.GetChildLink(0, 0).GetChild());

	ASSERT_EQ(sentence->GetCollocationMatchesCount(), 1);
	EXPECT_TRUE(sleep.IsCollocationRoot());
	EXPECT_TRUE(sleep.GetChildLink(0, 0).IsCollocationPart());
	EXPECT_FALSE(sleep.GetChildLink(1, 0).IsCollocationPart());
	EXPECT_TRUE(sentence->IsEmergencyAnalysed());
	EXPECT_EQ(sleep.GetCore()->GetLexicalSegmentType(), SembraEngine::LWT_NoCore);
}
