/*
 * Runs the registered analysis engine over short texts and checks the sentences, trees and graphs
 * that come back. The tests go through analyse, which loads English, writes an options file,
 * initializes a new engine from it and analyses a whole document. describeTrees and
 * describeTranslatedNode turn results into strings, so one comparison covers order, place and
 * shape. Result offsets count from the start of the document, while the positions of a node count
 * from the start of its sentence. The calls of one test share only the path of the options file,
 * which is written anew each time.
 */
#include "base/ObjectRegistry.h"
#include "sembra/AnalysisEngine.h"
#include "support/Languages.h"
#include "support/Morphology.h"
#include "text/DocumentView.h"

#include <fstream>
#include <set>

using namespace SembraEngine;
using enum TAnalysisResultKind;

namespace {

// The registered engine, with the stages that hosts get.
class CRealStages : public testing::Test {
protected:
	CAnalysisResults analyse(std::u16string_view text, const AnalysisParameters& parameters,
	                         std::string_view options = {})
	{
		LoadLanguage(English);
		// The options must be on disk before Initialize gets the path. The stream is a temporary,
		// so it is closed and flushed at the end of this statement. Opening it also drops what an
		// earlier call in the same test wrote.
		std::ofstream(Utf8Str(settings)) << options << '\n';
		const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
		engine->Initialize(English, {}, settings);
		const auto document = MakeDocument(std::u16string(text));
		// The tests read positions and sentences after the engine and document pointers of this
		// call are gone, so the results have to keep alive what they refer to.
		return engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), parameters);
	}
	~CRealStages() override { TempFile::Delete(settings); }

private:
	const CUnicodeString settings = TempFile::New(u"options", u"ini");
};

// Each at its place in the document; with a star unless it has a proper tree.
std::string describeTrees(const CAnalysisResults& results)
{
	std::string text;
	for (const AnalysisResultItem& result : results) {
		const ISemanticSentence& sentence = *result.Sentence;
		text += (text.empty() ? "" : " | ") + std::to_string(result.BeginPosition->GetOffset());
		// Emptiness is tested first, so structure 0 is asked for only if the sentence is not
		// empty. A proper tree at 16 begins "16 The girl", a poor one at 39 begins "39 *Sleeps".
		text += sentence.IsEmpty() ? " words " : sentence.IsStructureCorrectlyAnalysed(0) ? " " : " *";
		text += Utf8Str(sentence.GetText());
	}
	return text;
}

} // namespace

TEST_F(CRealStages, GiveEachKindOfResult)
{
	// The first sentence has 15 characters and a space follows, so the second begins at 16. The
	// second has two readings, because the garden can belong to the reading or to the book.
	const std::u16string_view text = u"The cat sleeps. The girl reads a book in the garden.";
	const std::string trees = "0 The cat sleeps. | 16 The girl reads a book in the garden.";
	EXPECT_EQ(describeTrees(analyse(text, {})), trees);

	for (const TAnalysisResultKind kind : {BestSyntacticTree, SyntacticGraph, BestTreeAndGraph}) {
		const CAnalysisResults results = analyse(text, {.ResultKind = kind, .MaxStructuresCount = 2});
		// This must be an ASSERT, since results[1] is used right below.
		ASSERT_EQ(describeTrees(results), trees);
		const ISemanticSentence& sentence = *results[1].Sentence;
		EXPECT_EQ(sentence.GetSentenceType(), kind == SyntacticGraph ? ST_SemanticGraph : ST_BestSyntacticTree);
		// Up to two structures are allowed each time, but only the graph holds both readings; a
		// best tree holds one.
		EXPECT_EQ(sentence.GetStructuresCount(), kind == SyntacticGraph ? 2 : 1);
		// When both are asked for, the sentence itself is the best tree and the graph is reached
		// through it. For the other two kinds this pointer is null.
		const ISemanticSentence* const alternatives = sentence.GetSentenceWithAlternatives();
		ASSERT_EQ(alternatives != nullptr, kind == BestTreeAndGraph);
		if (alternatives != nullptr) {
			EXPECT_EQ(alternatives->GetSentenceType(), ST_SemanticGraph);
			EXPECT_EQ(alternatives->GetStructuresCount(), 2);
		}
	}
}

TEST_F(CRealStages, PlaceTheNodesOfAMeaningInTheText)
{
	const CAnalysisResults results = analyse(u"The cat sleeps. The girl reads a book. Sleeps cat the.",
	                                         {.ExportGrammaticalInfo = true, .AttachLexicalResult = true});
	// The second sentence takes 22 characters from 16, so with the space the third starts at 39.
	// Its words are in an impossible order, which gives it the star here and the emergency mark
	// below.
	ASSERT_EQ(describeTrees(results), "0 The cat sleeps. | 16 The girl reads a book. | 39 *Sleeps cat the.");
	const ISemanticSentence& sentence = *results[1].Sentence;
	EXPECT_EQ(sentence.GetSentenceType(), ST_SemanticTree);
	// This is an offset in the document, unlike the node positions further down, which would be 16
	// greater if they counted the same way.
	EXPECT_EQ(sentence.GetLexicalResult()->GetBegin(), 16);
	EXPECT_FALSE(sentence.IsEmergencyAnalysed());
	EXPECT_TRUE(results[2].Sentence->IsEmergencyAnalysed());

	// The first index picks a child and the second one of its alternatives. The root's only step
	// down leads to the verb, whose child 0 is the girl and child 1 the book.
	const ISemanticConstituent& reads = sentence.GetStructureRoot(0).GetChildLink(0, 0).GetChild();
	const ISemanticConstituent& book = reads.GetChildLink(1, 0).GetChild();
	EXPECT_EQ(book.GetChildAlternativeCount(), 0) << "an article plays no role";
	// The node covers its article although the article is no child: "a book" is characters 15 to
	// 21 of the sentence and words 3 to 5, ends excluded.
	EXPECT_EQ(std::tuple(book.GetBeginPosition(), book.GetEndPosition(), book.GetLogBegin(), book.GetLogEnd()),
	          std::tuple(15, 21, 3, 5));
	const ISemanticCore& core = *book.GetCore();
	EXPECT_EQ(core.GetText(), u"book");
	// The core is the bare word, so it starts at word 4, one after its node.
	EXPECT_EQ(std::tuple(core.GetLogBegin(), core.GetLexemes().size()), std::tuple(4, 1));
	EXPECT_NE(core.GetLexicalVariants()[0], core.GetSemanticVariants()[0]);
	EXPECT_FALSE(core.GetGrammemes().empty());
}

TEST_F(CRealStages, StoreOnceWhatAlternativesShare)
{
	// They differ in what is in the garden. Both verbs share the girl and the book.
	const CAnalysisResults results = analyse(u"The girl reads and writes a book in the garden.",
	                                         {.ResultKind = SyntacticGraph, .MaxStructuresCount = 2});
	const ISemanticSentence& graph = *results.at(0).Sentence;
	ASSERT_EQ(graph.GetStructuresCount(), 2);
	// A multiset keeps equal entries apart, so a link to the girl stored twice would show up as
	// "girl01" twice and fail.
	std::multiset<std::string> links;
	for (int i = 0; i < graph.GetNonTreeLinksCount(); ++i) {
		const ISemanticNonTreeLink& link = graph.GetNonTreeLink(i);
		std::string text = Utf8Str(link.GetControllerVariant(0).GetCore()->GetText());
		// The digits tell which structures use the link: one shared by both ends in "01", one used
		// by the second alone ends in "1".
		for (const int structure : {0, 1}) {
			if (link.HasStructureNumber(structure))
				text += std::to_string(structure);
		}
		links.insert(text);
	}
	// The girl is the same in both structures and needs one link. The book has the garden below it
	// in only one of them, so each structure has its own link.
	EXPECT_EQ(links, (std::multiset<std::string>{"book0", "book1", "girl01"}));
}

TEST_F(CRealStages, BeginAGraphWithTheStructureThatAnOptionChooses)
{
	const std::u16string_view text = u"The girl reads a book in the garden.";
	const AnalysisParameters parameters = {.ResultKind = SyntacticGraph, .MaxStructuresCount = 2};
	const CAnalysisResults usual = analyse(text, parameters);
	// The option counts from 0, so 1 means the second structure. The graph starts there, and of
	// the two structures one is left, whose quality must be that of number 1 in the usual graph.
	const CAnalysisResults chosen = analyse(text, parameters, "[PreciseAnalysis]\nBestSyntacticStructure=1");
	ASSERT_EQ(chosen.at(0).Sentence->GetStructuresCount(), 1);
	EXPECT_EQ(chosen[0].Sentence->GetStructureQuality(0), usual.at(0).Sentence->GetStructureQuality(1));
}

TEST_F(CRealStages, RefuseWhatAGraphCannotHave)
{
	const std::u16string_view text = u"The cat sleeps.";
	// Translation and semantemes are each refused for a graph alone. The last check shows that it
	// is the combination that matters: semantemes are accepted when a best tree comes with the
	// graph.
	EXPECT_THROW(analyse(text, {.ResultKind = SyntacticGraph, .Translate = true}), CInternalException);
	EXPECT_THROW(analyse(text, {.ResultKind = SyntacticGraph, .ExportSemantemes = true}), CInternalException);
	EXPECT_EQ(describeTrees(analyse(text, {.ResultKind = BestTreeAndGraph, .ExportSemantemes = true})),
	          "0 The cat sleeps.");
}

// A long text is analysed in fragments. Nobody must notice where they end.
TEST_F(CRealStages, LinkSentencesOfDifferentFragments)
{
	std::u16string text;
	// A round adds 40 characters. After 100 rounds the size is exactly 4000, which still passes
	// the test, so the text ends up with 101 sentences and 4040 characters.
	while (text.size() <= 4000)
		text += u"Smith reads the old book in the garden.|";
	for (const TAnalysisResultKind kind : {BestSyntacticTree, SemanticTree}) {
		const CAnalysisResults results = analyse(text, {.ResultKind = kind});
		// The first sentence has nothing before it, so the check starts at 1. The links form a
		// chain: each leads to the sentence just before, not to the first one that names Smith.
		for (std::size_t i = 1; i < results.size(); ++i) {
			const ISemanticSentence& sentence = *results[i].Sentence;
			ASSERT_EQ(sentence.GetExternalNonTreeLinksCount(), 1) << i;
			EXPECT_EQ(sentence.GetExternalNonTreeLink(0).GetControllerSentenceGuid(),
			          results[i - 1].Sentence->GetGuid());
		}
	}
}

TEST_F(CRealStages, TakeALongSentenceInPieces)
{
	// The first sentence has seven words and is over the limit of four. Its pieces leave no gap:
	// 11 characters, then 13 with the leading space, then " dog." from 24. The second sentence has
	// three words, stays whole and gets a proper tree.
	EXPECT_EQ(describeTrees(analyse(u"The old cat sees the old dog. The dog sleeps.",
	                                {.ResultKind = BestSyntacticTree, .TwoPass = true},
	                                "[Analysis]\nMaxSentenceWordsCount=4")),
	          "0 *The old cat | 11 * sees the old | 24 * dog. | 30 The dog sleeps.");
}

TEST_F(CRealStages, LetThePageChangeAMeaning)
{
	// Gives the first lexical variant of the word, or -1 if the sentence has no such core.
	const auto meaningOfBank = [](const AnalysisResultItem& result) {
		for (int i = 0; i < result.Sentence->GetCoresCount(); ++i) {
			if (const ISemanticCore& core = result.Sentence->GetCore(i); core.GetText() == u"bank")
				return core.GetLexicalVariants().front();
		}
		return -1;
	};
	const std::u16string river = u"The boat lay at the bank of the river. ";
	// Only the sentence at index 2 says nothing about a river; those at 0, 1 and 3 do.
	const std::u16string text = river + river + u"The girl sees the bank. " + river;
	for (const bool isTwoPass : {false, true}) {
		const CAnalysisResults results = analyse(text, {.ResultKind = BestSyntacticTree, .TwoPass = isTwoPass});
		ASSERT_EQ(results.size(), 4);
		EXPECT_TRUE(results[2].Sentence->IsStructureCorrectlyAnalysed(0));
		// In one pass the plain sentence gets another meaning of the word than its neighbours.
		// With two passes it takes over theirs, so equality must go along with the flag.
		EXPECT_EQ(meaningOfBank(results[2]) == meaningOfBank(results[0]), isTwoPass);
	}
}

// A word, where it comes from, what hangs on it, and the gaps around all that.
static std::string describeTranslatedNode(const ISemanticConstituent& node)
{
	// In "саду29(в-1@3-4)@3-5" the noun comes from "garden" at 29 in the source, the preposition
	// has no source word and so shows -1, and together they cover words 3 to 5.
	std::string text = Utf8Str(node.GetCore()->GetText()) + std::to_string(node.GetCore()->GetBeginInSourceText());
	// Only the first alternative of each child is followed.
	for (int i = 0; i < node.GetChildAlternativeCount(); ++i)
		text += (i == 0 ? "(" : " ") + describeTranslatedNode(node.GetChildLink(i, 0).GetChild());
	text += node.GetChildAlternativeCount() > 0 ? ")" : "";
	return text + "@" + std::to_string(node.GetLogBegin()) + "-" + std::to_string(node.GetLogEnd());
}

TEST_F(CRealStages, TranslateASentenceWithItsWordsAndItsTree)
{
	const CAnalysisResults results =
		analyse(u"The girl reads a book in the garden.", {.Translate = true, .TargetLanguage = Russian});
	const ISemanticSentence& sentence = *results.at(0).Translation;
	EXPECT_EQ(Utf8Str(sentence.GetText()), "Девочка читает книгу в саду.");
	EXPECT_EQ(sentence.GetLanguage(), Russian);
	EXPECT_TRUE(sentence.IsStructureCorrectlyAnalysed(0));
	EXPECT_FALSE(sentence.IsEmergencyAnalysed());

	const ISemanticConstituent& root = sentence.GetStructureRoot(0);
	EXPECT_EQ(describeTranslatedNode(root.GetChildLink(0, 0).GetChild()),
	          "читает9(Девочка4@0-1 книгу17@2-3 саду29(в-1@3-4)@3-5)@0-5");
	EXPECT_EQ(root.GetCore()->GetLexicalSegmentType(), LWT_BracketedOrUnknown);
	// The five words have coordinates 0 to 4, so 5 is the gap after the last one. It runs from 27,
	// where that word ends, to 28, behind the full stop, which is its one punctuator.
	const CSemanticLogCoord& end = sentence.GetLogCoord(5);
	EXPECT_EQ(std::tuple(end.Begin, end.End, end.Punctuators.size()), std::tuple(27, 28, 1));

	const ISemanticTreeLink& subject = root.GetChildLink(0, 0).GetChild().GetChildLink(0, 0);
	EXPECT_FALSE(subject.GetAgreementRuleVariants().empty());
	const ISemanticCore& girl = *subject.GetChild().GetCore();
	// These positions lie in the translated text, where the subject is the first seven letters,
	// and not in the source.
	EXPECT_EQ(std::tuple(girl.GetBeginPosition(), girl.GetEndPosition(), girl.GetLexicalSegmentType()),
	          std::tuple(0, 7, LWT_Normal));
	EXPECT_EQ(std::tuple(girl.GetLexemes().size(), girl.GetLexicalVariants().size()), std::tuple(1, 1));
}
