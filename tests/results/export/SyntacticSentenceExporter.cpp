/*
 * Checks the export of syntactic trees in two ways. The first tests analyse sentences of the
 * sample language and export the best tree, or several alternatives, through
 * CSyntacticSentenceExporter. The later ones build trees by hand, where exportTree gives the best
 * tree and exportGraph writes several structures with alternative fillers into one sentence
 * through CSentenceWriter. For comparison childrenOf turns constituents back into text, and wordOf
 * finds one by its word. Restored words have no place in the text, so their ids and their links to
 * controllers are tested separately.
 */
#include "results/export/SyntacticSentenceExporter.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticSlot.h"
#include "results/export/ExternalContext.h"
#include "results/export/SentenceWriter.h"
#include "semantics/analysis/SemanticPreciseConstituentsGraph.h"
#include "semantics/structure/SemanticStructure.h"
#include "syntax/links/HandMadeLinks.h"
#include "syntax/precise/PreciseConstituentsGraphGenerator.h"
#include "syntax/trees/PreciseAnalysisResult.h"

#include <gmock/gmock.h>

namespace {

using SembraEngine::ISemanticConstituent;
using TNormalization = CSyntacticSentenceExporter::TNormalization;

CSentenceTextRecord recordOf(const CTestSentence& sentence)
{
	const CFragmentLexicalResults& fragment = sentence.Fragment();
	return {fragment.Text, fragment.StartOffset, fragment.Markup.PositionMap(), *fragment.LexicalStructure};
}

// For constituents that have a place in the text. A restored word begins at -1, for which substr
// would throw.
std::string textOf(const ISemanticConstituent& constituent)
{
	return Utf8Str(constituent.GetSentence().GetText().substr(
		constituent.GetBeginPosition(), constituent.GetEndPosition() - constituent.GetBeginPosition()));
}

// "sleeps(cat(the) _)": alternatives are joined by "|", conjuncts by "&", and "_" is a restored word.
std::string childrenOf(const ISemanticConstituent& parent)
{
	std::string text;
	// Here i is a place among the children and j an alternative for that place. The conjunction
	// before place i is asked for at i - 1, so the first place has no separator. The parent itself
	// isn't written.
	for (int i = 0; i < parent.GetChildAlternativeCount(); ++i) {
		for (int j = 0; j < parent.GetChildLinkCount(i); ++j) {
			const ISemanticConstituent& child = parent.GetChildLink(i, j).GetChild();
			text += j > 0 ? "|" : i == 0 ? "" : parent.HasConjunction(i - 1) ? "&" : " ";
			text += child.GetCore()->IsSubstitutedProform() ? "_" : Utf8Str(child.GetCore()->GetText());
			if (child.GetChildAlternativeCount() > 0)
				text += "(" + childrenOf(child) + ")";
		}
	}
	return text;
}

// Takes the first constituent whose core has exactly this text, capitals included. Where a word
// occurs in several constituents, the order in the sentence decides.
const ISemanticConstituent& wordOf(const CSemanticSentenceImpl& sentence, std::u16string_view text)
{
	for (const auto& constituent : sentence.GetOwnConstituents()) {
		if (constituent->Core->GetText() == text)
			return *constituent;
	}
	GenerateInternalError("no such word");
}

std::vector<int> structuresOf(const auto& object)
{
	std::vector<int> numbers;
	std::ranges::copy(object.GetStructureNumbers(), std::back_inserter(numbers));
	return numbers;
}

// Both structures are the same object at first. Analyse later gives Structure a tree with meanings
// and leaves SourceStructure as it is.
PreciseAnalysisResult& resultOf(CPreciseConstituent& root)
{
	PreciseAnalysisResult& result = *new PreciseAnalysisResult;
	result.SourceStructure = result.Structure = new CSyntacticStructure(root);
	return result;
}

// --- Trees of the sample language

class CExportedSample : public CTestSentence {
public:
	// The base class is complete before this member is initialised, so the dictionary and the
	// lexical results can be used here.
	CSyntacticSentenceExporter Exporter{Dictionary(), recordOf(*this)};

	explicit CExportedSample(std::u16string_view text)
		: CTestSentence(text, English, "[RoughAnalysis]\nDisableControlChecking=1")
	{
	}

	// The best tree of the generator in its best meaning; it has no links.
	PreciseAnalysisResult& Analyse()
	{
		CPreciseConstituentsGraphGenerator generator(IntermediateGraph()->GetResultConstituents());
		// Allows a result for words that don't form a proper tree. Whether that was needed is
		// known from EmergencyMode after Generate.
		generator.EmergencyAllowed = true;
		Verify(generator.Prepare());
		generator.Generate();
		// The best tree is copied, so the result doesn't depend on the generator, which ends with
		// this method. There must be at least one tree in Output, as max needs an element.
		PreciseAnalysisResult& result =
			resultOf(*std::ranges::max(generator.Output, {}, &CPreciseConstituent::BestSubtreeQuality)->CloneSubtree());
		result.IsIncomplete = generator.EmergencyMode;
		// The second analysis starts from the tree of the first. A tree made in an emergency may
		// break rules, so it is checked tolerantly.
		CSemanticPreciseConstituentsGraph meanings(*result.SourceStructure,
		                                           result.IsIncomplete ? TCheckMode::Tolerant : TCheckMode::Strict);
		meanings.Start();
		result.Structure = new CSyntacticStructure(*meanings.GetNextRoot()->CloneSubtree());
		return result;
	}
	CPtr<CSemanticSentenceImpl> Export() { return Exporter.Export(Analyse(), TNormalization::On, -1); }
};

TEST(SyntacticSentenceExporter, ExportsTreesThatOutliveTheirAnalysis)
{
	// Alternatives, conjuncts and nesting are seen from the text of the tree. In the last case the
	// order of the words allows no proper tree, and they stand side by side below the root.
	const struct {
		std::u16string_view Text;
		std::string_view Tree;
		bool IsEmergency = false;
	} cases[] = {
		{u"The girl reads a book in the garden.", "reads(girl(The) book(a) garden(in the))"},
		{u"The cat and the dog sleep.", "sleep(cat(The)&dog(and the))"},
		{u"The cat (the dog) sleeps.", "sleeps(cat(The the dog(dog(the))))"},
		{u"Sleeps cat the.", "Sleeps cat the", true},
	};
	for (const auto& [text, tree, isEmergency] : cases) {
		// The sample with its dictionary ends with this statement, so the checks below prove that
		// the exported sentence can be read without it.
		const CPtr<CSemanticSentenceImpl> sentence = CExportedSample(text).Export();
		EXPECT_EQ(sentence->GetText(), text);
		ASSERT_EQ(sentence->GetStructureRootsCount(), 1);
		EXPECT_EQ(childrenOf(sentence->GetStructureRoot(0)), tree);
		EXPECT_EQ(sentence->IsEmergencyAnalysed(), isEmergency) << tree;
		EXPECT_EQ(sentence->IsStructureCorrectlyAnalysed(0), !isEmergency) << tree;
		EXPECT_FALSE(sentence->GetGuid().empty());
	}
}

TEST(SyntacticSentenceExporter, CountsFromTheBeginOfTheSentence)
{
	CExportedSample sample(u"The cat sleeps. The girl reads a book.");
	// The first sentence has 15 characters and a blank follows, so the second begins at 16. The
	// bounds have to be set before Export starts the analysis.
	sample.Begin = 16;
	sample.End = sample.Words().GetEnd();
	const CPtr<CSemanticSentenceImpl> sentence = sample.Export();
	EXPECT_EQ(sample.Exporter.GetSentenceTextBegin(), 16);
	EXPECT_EQ(textOf(sentence->GetStructureRoot(0)), "The girl reads a book.");
	// The full stop belongs to the root and not to the verb.
	EXPECT_EQ(textOf(wordOf(*sentence, u"reads")), "The girl reads a book");

	const ISemanticConstituent& book = wordOf(*sentence, u"book");
	EXPECT_EQ(textOf(book), "a book");
	// Words are counted from the begin of this sentence as well: The is 0, girl 1, reads 2, a 3
	// and book 4. The constituent takes in the article, 3 to 5, and its core is the noun alone, 4
	// to 5.
	EXPECT_EQ(std::pair(book.GetLogBegin(), book.GetLogEnd()), std::pair(3, 5));
	EXPECT_EQ(std::pair(book.GetCore()->GetLogBegin(), book.GetCore()->GetLogEnd()), std::pair(4, 5));
	EXPECT_EQ(sample.Dictionary().GetLexeme(book.GetCore()->GetLexemes()[0])->GetLemma(), u"book");

	const SembraEngine::ISemanticTreeLink& subject = wordOf(*sentence, u"reads").GetChildLink(0, 0);
	// A surface slot is exported as an index into the list of the dictionary.
	EXPECT_EQ(GetDebugInfoOf(sample.Dictionary().SurfaceSlots()[subject.GetSurfaceSlot()]).Name(), u"Subject");
	EXPECT_NE(subject.GetSemanticSlot(), UndefinedSemanticSlot);
	EXPECT_FALSE(subject.GetAgreementRuleVariants().empty());
}

TEST(SyntacticSentenceExporter, AddsDetailsOnRequest)
{
	CExportedSample sample(u"The cats sleep.");
	const PreciseAnalysisResult& result = sample.Analyse();
	for (const bool isWanted : {false, true}) {
		// Taken by reference, so the exporter sees the change. One analysis serves both rounds,
		// and the settings alone make the difference.
		CExportSettings& settings = sample.Exporter.Settings;
		settings.ExportGrammemes = settings.ExportSyntForms = settings.ExportLexicalResult = isWanted;
		const CPtr<CSemanticSentenceImpl> sentence = sample.Exporter.Export(result, TNormalization::Off, -1);
		const SembraEngine::ISemanticCore& cats = *wordOf(*sentence, u"cats").GetCore();
		// Plural is counted 0 or 1 times, which is compared with the flag as a number.
		EXPECT_EQ(std::ranges::count(cats.GetGrammemes(), sample.Dictionary().FindGrammemeByName(u"Plural")), isWanted);
		EXPECT_EQ(sentence->GetCoreSyntFormIds(cats).empty(), !isWanted);
		EXPECT_EQ(sentence->GetLexicalResult() != nullptr, isWanted);
	}
}

TEST(SyntacticSentenceExporter, LexicalResultReachesToTheNextSentence)
{
	CExportedSample sample(u"The cats sleep.   ");
	const PreciseAnalysisResult& result = sample.Analyse();
	sample.Exporter.Settings.ExportLexicalResult = true;
	const auto lexicalEnd = [&](int rangeEnd) {
		return sample.Exporter.Export(result, TNormalization::Off, rangeEnd)->GetLexicalResult()->GetEnd();
	};
	// An end of 3 lies inside the sentence and must not cut it short, so the result reaches as far
	// as the text of the sentence. An end of 1000 takes in the blanks behind it and is cut at the
	// end of the lexical structure.
	EXPECT_EQ(lexicalEnd(3), std::ssize(sample.Exporter.Export(result, TNormalization::Off, -1)->GetText()));
	EXPECT_LT(lexicalEnd(3), lexicalEnd(1000));
	EXPECT_EQ(lexicalEnd(1000), sample.Fragment().LexicalStructure->GetEnd());
}

TEST(SyntacticSentenceExporter, TellsWhichPunctuatorsMeanNothing)
{
	// Gap 2 lies behind the second word, cat. The colon there has no part in the tree, whereas the
	// comma of an enumeration joins conjuncts.
	const auto ignoresIn = [](std::u16string_view text, int gap) {
		return !CExportedSample(text).Export()->GetLogCoord(gap).IgnoredInStructure.empty();
	};
	EXPECT_TRUE(ignoresIn(u"The cat: sleeps.", 2));
	EXPECT_FALSE(ignoresIn(u"The cat sleeps.", 2));
	EXPECT_FALSE(ignoresIn(u"The cat, the dog and the girl sleep.", 2));
}

TEST(SyntacticSentenceExporter, TakesAlternativesUpToTheirNumberAndTheThreshold)
{
	CExportedSample sample(u"The cat sleeps.");
	const PreciseAnalysisResult& best = sample.Analyse();
	// The source tells alternatives apart: results with the same source are one alternative, and a
	// clone of it counts as another. Structure is cloned so that setting the quality leaves the
	// best result unchanged.
	const auto variant = [&](CSyntacticStructure* source, int quality) {
		auto* const result = new PreciseAnalysisResult(best);
		result->SourceStructure = source;
		result->Structure = best.Structure->Clone();
		result->Structure->Quality.Set(TStructureComponent::ConstituentTreeQuality, CQuality(quality));
		return result;
	};
	// The second is the same alternative as the first, and so its quality doesn't matter.
	PreciseAnalysisResult* const results[] = {variant(best.SourceStructure, 0), variant(best.SourceStructure, -9000),
	                                          variant(best.SourceStructure->Clone(), -1024),
	                                          variant(best.SourceStructure->Clone(), -2048)};
	// The distinct qualities are 0, -1024 and -2048, and the threshold itself is still allowed:
	// -2048 gives three structures and -2047 two. With a maximum of 2 the repeated result doesn't
	// use up a place, nor does its -9000 end the search.
	const struct {
		int MaxCount, Threshold, Count;
	} cases[] = {{1, -5000, 1}, {2, -5000, 2}, {9, -2048, 3}, {9, -2047, 2}, {9, 0, 1}};
	for (const auto& [maxCount, threshold, count] : cases) {
		const auto sentence = sample.Exporter.ExportAlternatives(results, maxCount, CQuality(threshold), -1);
		ASSERT_EQ(sentence->GetStructuresCount(), count);
		// Qualities are exported in units of 1024. The third structure has -2048, which becomes
		// -2, the same as 1 - 3.
		EXPECT_EQ(sentence->GetStructureQuality(count - 1), 1 - count);
		EXPECT_TRUE(sentence->GetGuid().empty());
		// All say the same.
		ASSERT_EQ(sentence->GetStructureRootsCount(), 1);
		// The alternatives have equal trees, so a constituent is stored once and bears the numbers
		// of the first and the last structure.
		for (const auto& constituent : sentence->GetOwnConstituents())
			EXPECT_TRUE(constituent->HasStructureNumber(0) && constituent->HasStructureNumber(count - 1));
	}
}

// --- Hand-made trees over "the old cat sleeps."

class SentenceWriter : public CHandMadeLinkTest {
protected:
	CExternalContext context;
	CExportSettings settings;

	CConstituent& root(CConstituent& clause)
	{
		// The bounds 0 and 4 take in the four words the, old, cat and sleeps.
		CConstituent& made = fill(phrase("#Sentence", 0, 4), u"Clause", {&clause});
		made.BestSubtreeQuality = CQuality();
		return made;
	}
	// The subjects passed together are alternatives for one place. Another call of fill with the
	// same slot, as in withControl, adds a further place.
	CConstituent& verb(std::vector<CConstituent*> subjects) { return fill(word("sleeps"), u"Subject", subjects); }
	CConstituent& oldCat(int quality = 0) { return fill(word("cat", quality), u"Attribute", {&word("old")}); }
	CConstituent& restored()
	{
		CConstituent& made = emptyNoun();
		made.BestSubtreeQuality = CQuality();
		return made;
	}
	// The verb has the cat, and an empty subject that the cat controls.
	PreciseAnalysisResult& withControl(CConstituent& cat, CConstituent& empty)
	{
		CConstituent& clause = fill(verb({&cat}), u"Subject", {&empty});
		PreciseAnalysisResult& result = resultOf(root(clause));
		// The controller comes before the proform among the arguments of link.
		result.Structure->NonTreeLinks.push_back(&link(ForSingular, cat, empty, clause));
		return result;
	}

	// Goes through the whole exporter, which keeps the best filler of each place and enters the
	// nodes in the external context, if there is one.
	CPtr<CSemanticSentenceImpl> exportTree(const PreciseAnalysisResult& result)
	{
		CSyntacticSentenceExporter exporter(sentence->Dictionary(), recordOf(*sentence));
		exporter.Settings = settings;
		return exporter.Export(result, TNormalization::Off, -1);
	}
	CPtr<CSemanticSentenceImpl> exportGraph(std::vector<const PreciseAnalysisResult*> results, int threshold = 0)
	{
		// The table is new for each graph, so the ids of restored words start afresh.
		CRestoredIdTable ids;
		CSentenceWriter writer(recordOf(*sentence), rough("#Sentence"), SembraEngine::ST_SemanticGraph, settings, ids);
		writer.QualityThreshold = CQuality(threshold);
		// Structures are numbered from 0 in the order of the results.
		for (const PreciseAnalysisResult* const result : results)
			writer.ExportStructure({&result->Structure->Root, 1}, *result, CQuality(), CQuality());
		return writer.GetSentence();
	}
};

TEST_F(SentenceWriter, KeepsDifferentFillersWithinTheThreshold)
{
	read();
	// The clone has a quality of its own but is the same subtree as cat, so it must not appear as
	// another alternative. The old cat differs by its attribute.
	CConstituent &cat = word("cat"), &same = *cat.CloneSubtree();
	same.BestSubtreeQuality = CQuality(-100);
	const PreciseAnalysisResult& result = resultOf(root(verb({&cat, &same, &oldCat(-512)})));
	EXPECT_EQ(childrenOf(exportTree(result)->GetStructureRoot(0)), "sleeps(cat)");
	EXPECT_EQ(childrenOf(exportGraph({&result}, -512)->GetStructureRoot(0)), "sleeps(cat)");
	// The alternative at -512 is kept with a threshold of -513 and also with 0, but dropped at
	// exactly -512, as checked above. Here the threshold itself is excluded, unlike in
	// ExportAlternatives.
	for (const int threshold : {0, -513}) {
		const CPtr<CSemanticSentenceImpl> graph = exportGraph({&result}, threshold);
		EXPECT_EQ(childrenOf(graph->GetStructureRoot(0)), "sleeps(cat|cat(old))");
		EXPECT_EQ(graph->GetCoresCount(), 4);
		EXPECT_EQ(wordOf(*graph, u"sleeps").GetChildLink(0, 1).GetBsqDiff(), -512);
		// A word gets the quality of the best tree it occurs in. The attribute occurs only with
		// the filler at -512, and -512 / 1024 is -0.5.
		EXPECT_EQ(wordOf(*graph, u"old").GetBestTreeQuality(), -0.5);
		EXPECT_EQ(wordOf(*graph, u"cat").GetBestTreeQuality(), 0);
	}
}

TEST_F(SentenceWriter, StoresCollocationsOfExportedFillers)
{
	// The collocation has to be in the grammar before read makes the sentence.
	auto& owner = grammar.Classes.Add({.Name = u"Unused", .Parent = &grammar.Anything});
	const DictionaryWriter::CLabel label =
		grammar.Collocations.Add(owner, {.Name = u"pair", .Root = {.Children = {{.Classes = {&grammar.Being}}}}});
	read();
	const CCollocationItem& item =
		ResolveObjectId<CCollocation>(&sentence->Dictionary().Header(), grammar.Image.GetId(label))->GetRootItem();
	CConstituent& clause = verb({&word("cat"), &oldCat(-512)});
	const PreciseAnalysisResult& result = resultOf(root(clause));
	CRestoredIdTable ids;
	CSentenceWriter writer(recordOf(*sentence), rough("#Sentence"), SembraEngine::ST_BestSyntacticTree, settings, ids);
	// This type of sentence takes the best filler only, so the plain cat is exported and the old
	// cat is not. It is written before the sink gets its matches, which refer to exported fillers.
	writer.ExportStructure({&result.Structure->Root, 1}, result, CQuality(), CQuality());

	CPreciseFillerLink& best = clause.Children[0].Head();
	// One child of the item is matched twice, with the exported filler and with the next one,
	// which has no counterpart in the sentence.
	const CPreciseCollocationMatcher::CItemMatch below[] = {{&clause, 0, &item.GetChildren()[0], &best},
	                                                        {&clause, 0, &item.GetChildren()[0], best.Next}};
	CSentenceWriter::CCollocationSink sink(writer);
	// The same root is reported first by its node alone and then by the link from its parent. Both
	// must end in one match that knows the constituent and the link.
	sink.OnMatch({&clause, -1, &item, nullptr, below});
	sink.OnMatch({&result.GetRoot(), 0, &item, &result.GetRoot().Children[0].Head(), below});

	ASSERT_EQ(writer.GetSentence()->GetCollocationMatchesCount(), 1);
	const SembraEngine::ISemanticCollocationItemMatch& found =
		writer.GetSentence()->GetCollocationMatch(0).GetRootItem();
	EXPECT_EQ(&found.GetConstituent(0), &wordOf(*writer.GetSentence(), u"sleeps"));
	EXPECT_EQ(&found.GetTreeLink(0).GetChild(), &found.GetConstituent(0));
	// The match with the old cat has left no trace.
	ASSERT_EQ(found.GetChildItem(0).GetTreeLinkCount(), 1);
	EXPECT_EQ(&found.GetChildItem(0).GetTreeLink(0).GetChild(), &wordOf(*writer.GetSentence(), u"cat"));
}

TEST_F(SentenceWriter, StoresOnceWhatStructuresShare)
{
	read();
	CConstituent& cat = oldCat();
	CConstituent& empty = restored();
	// The first and the third result have different verb nodes with equal content, so they share
	// one root. The second lacks the restored subject and gets a root of its own, but its old cat
	// is the same and bears all three numbers.
	const auto graph = exportGraph({&withControl(cat, empty), &resultOf(root(verb({&cat}))), &withControl(cat, empty)});
	ASSERT_EQ(graph->GetStructureRootsCount(), 2);
	EXPECT_EQ(childrenOf(graph->GetStructureRoot(0)), "sleeps(cat(old) _)");
	EXPECT_THAT(structuresOf(graph->GetStructureRoot(0)), testing::ElementsAre(0, 2));
	EXPECT_THAT(structuresOf(wordOf(*graph, u"old")), testing::ElementsAre(0, 1, 2));
	ASSERT_EQ(graph->GetNonTreeLinksCount(), 1);
	EXPECT_THAT(structuresOf(graph->GetNonTreeLink(0)), testing::ElementsAre(0, 2));
}

TEST_F(SentenceWriter, TiesARestoredWordToItsController)
{
	read();
	const CPtr<CSemanticSentenceImpl> tree = exportTree(withControl(word("cat"), restored()));
	ASSERT_EQ(tree->GetNonTreeLinksCount(), 1);
	const SembraEngine::ISemanticNonTreeLink& control = tree->GetNonTreeLink(0);
	EXPECT_EQ(control.GetType(), SembraEngine::TNonTreeLinkType::StructControl);
	// The model of the control must be traceable to a rule in the dictionary, and -1 would mean
	// none.
	EXPECT_NE(control.GetModelRuleTarvikId(), -1);
	EXPECT_EQ(&control.GetControllerVariant(0), &wordOf(*tree, u"cat"));

	const ISemanticConstituent& proform = control.GetProformVariant(0);
	// A restored word stands nowhere in the text. Its id follows those of the initial graph, and
	// being the first one it gets the count plus 1.
	EXPECT_EQ(std::tuple(proform.GetBeginPosition(), proform.GetEndPosition(), proform.GetLogBegin()),
	          std::tuple(-1, -1, -1));
	EXPECT_EQ(proform.GetGenericId(), sentence->InitialGraph().ConstituentCount() + 1);
	// The segment is normal because the controller is a word that is present.
	EXPECT_EQ(proform.GetCore()->GetLexicalSegmentType(), SembraEngine::LWT_Normal);
}

TEST_F(SentenceWriter, GivesRestoredWordsIdsByTheirPlacesAndTargets)
{
	read();
	CRestoredIdTable table;
	table.BeginSentence(sentence->InitialGraph());
	CConstituent &cat = word("cat"), &first = restored(), &second = restored();
	CConstituent& clause = fill(fill(verb({&cat}), u"Subject", {&first}), u"Subject", {&second});
	// The cat controls the first empty word and that one controls the second, so the target of
	// both is the cat.
	CPreciseNonTreeLink* const chain[] = {&link(ForSingular, first, second, clause),
	                                      &link(ForSingular, cat, first, clause)};

	// The chain gives both the same target.
	EXPECT_ANY_THROW(CRestoredConstituents(chain, clause, table, TCheckMode::Strict));
	// The tolerant mode accepts the shared target, and the ids still differ because the places do.
	const CRestoredConstituents alike(chain, clause, table, TCheckMode::Tolerant);
	EXPECT_EQ(alike.FindTarget(second), &cat);
	EXPECT_NE(alike.GetGenericId(first), alike.GetGenericId(second));

	// Without the first link of the chain the second word has no target. The table is the same as
	// before: the first word keeps its id, having the same place and target, and the second gets a
	// new, higher one.
	const CRestoredConstituents different({chain + 1, 1}, clause, table, TCheckMode::Strict);
	EXPECT_EQ(different.FindTarget(second), nullptr);
	EXPECT_EQ(different.GetGenericId(first), alike.GetGenericId(first));
	EXPECT_GT(different.GetGenericId(second), alike.GetGenericId(second));

	// Each of the two words controls the other. A circle has no target at its end, and even the
	// tolerant mode refuses it.
	CPreciseNonTreeLink* const circle[] = {chain[0], &link(ForSingular, second, first, clause)};
	EXPECT_ANY_THROW(CRestoredConstituents(circle, clause, table, TCheckMode::Tolerant));
}

TEST_F(SentenceWriter, NumbersRestoredWordsFromLeftToRight)
{
	read();
	CRestoredIdTable table;
	CConstituent &left = restored(), &right = restored();
	// The left word lies deeper, below the cat, and the right one directly below the verb. The
	// order of the words decides and not the depth, so left gets the lower id.
	CConstituent& clause = fill(verb({&fill(word("cat"), u"Attribute", {&left})}), u"Subject", {&right});
	const CRestoredConstituents ids({}, clause, table, TCheckMode::Strict);
	EXPECT_EQ(ids.GetGenericId(left) + 1, ids.GetGenericId(right));
}

TEST_F(SentenceWriter, LinksToNodesOfExportedSentencesOnly)
{
	read();
	settings.ExternalContext = &context;
	CConstituent& cat = word("cat");
	PreciseAnalysisResult& earlier = resultOf(root(verb({&cat})));
	earlier.SemanticStructure = new CSemanticStructure;
	// The antecedent is the node of meaning made from the cat, since external links point to such
	// nodes and not to syntactic ones.
	const ::CConstituent* const antecedent = earlier.SemanticStructure->Root =
		::CConstituent::ConstructFromPreciseConstituent(cat);

	PreciseAnalysisResult& later = resultOf(root(verb({&word("cat")})));
	auto* const reference = new CPreciseExternalNonTreeLink;
	// The path leads from the root to the verb and on to its subject, the cat of the later tree.
	reference->Proform = &later.GetRoot().GetChild(0).GetChild(0);
	reference->Controller = antecedent;
	reference->Model = new CAnaphoricEntityModel(sentence->Dictionary(), reference->Proform->OriginalConstituent);
	later.Structure->ExternalNonTreeLinks.push_back(reference);

	// A graph alone doesn't enter its nodes in the context, so the link of the later sentence
	// finds nothing and is left out.
	exportGraph({&earlier});
	EXPECT_EQ(exportGraph({&later})->GetExternalNonTreeLinksCount(), 0);
	// The earlier tree now goes through the exporter, and it does so before the later one is
	// written, as declarators are evaluated in order. The later result is passed twice, but its
	// link is stored once with the numbers of both structures.
	const CPtr<CSemanticSentenceImpl> first = exportTree(earlier), second = exportGraph({&later, &later});
	ASSERT_EQ(second->GetExternalNonTreeLinksCount(), 1);
	const SembraEngine::ISemanticExternalNonTreeLink& external = second->GetExternalNonTreeLink(0);
	EXPECT_EQ(external.GetControllerSentenceGuid(), first->GetGuid());
	EXPECT_EQ(external.GetControllerConstituentId(), wordOf(*first, u"cat").GetId());
	EXPECT_TRUE(external.HasStructureNumber(1));
	// The nodes are in the context already, and entering them again is refused.
	EXPECT_ANY_THROW(exportTree(earlier));
}

} // namespace
