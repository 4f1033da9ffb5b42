#include "syntax/trees/PageRecords.h"

#include "context/AnalysisStatistics.h"
#include "context/PageContext.h"
#include "semantics/structure/SemanticStructure.h"
#include "syntax/precise/PreciseConstituentsGraph.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

bool isWordOfPage(const CPreciseConstituent& constituent)
{
	return !constituent.IsCoreless() && !constituent.IsBracketed && constituent.GetCoreArc() != nullptr;
}

// The classes of a pronoun are those of another word.
bool hasMeaningOfItsOwn(const CPreciseConstituent& word)
{
	return !word.PreciseModel->IsProform() && !word.PreciseModel->IsSubstitutedPronoun();
}

CUnicodeString getLemmaForPage(const CPreciseConstituent& word)
{
	const CUnicodeString text = word.GetGenericModel().GetWordFormText(word.GrammarValue);
	return text.empty() ? word.GetCoreArc()->Text : text;
}

CSentenceRange getRangeOfSentence(const CPreciseConstituent& root)
{
	const CGenericConstituent& rough = *root.GenericConstituent;
	const CGenericConstituentsGraph& graph = *rough.Graph;
	const CGenericLexicalArc* const arc = root.GetCoreArc();
	const int begin = std::max(graph.BeginPosition, arc != nullptr ? arc->Begin : root.GetTextBegin());
	return {.Begin = begin,
	        .End = std::min(graph.EndPosition, arc != nullptr ? arc->End : root.GetTextEnd()),
	        .FragmentBegin = graph.BeginsInCutWord(rough) ? graph.OuterBegin : begin,
	        .IsEndTruncated = graph.EndsInCutWord(rough)};
}

// One thing that a word may mean, on its way from the heap of the sentence to the page.
struct CMeaningForPage {
	const CGenericLexicalArc* Arc;
	CWordStatisticsVariant Variant;
};

// The quality is that of the best tree through the word, in which it has the best of its classes.
void collectMeaningsForPage(const CPreciseConstituent& word, CQuality quality, CArray<CMeaningForPage>& meanings)
{
	const CGenericModel& model = word.GetGenericModel();
	const auto rate = [&](int index) { return model.GetLexicalVariantQuality(index, word.CapitalizationClass).Total; };
	CQuality ofBestClass = ImpossibleQuality;
	for (const int index : word.LexicalClasses)
		ofBestClass = std::max(ofBestClass, rate(index));

	CArray<const CLexeme*> lexemes;
	word.PreciseModel->GetLexemes(lexemes);
	const CUnicodeString lemma = getLemmaForPage(word);
	for (const int index : word.LexicalClasses) {
		const CSemanticClass& meaning = model.GetClass(index);
		const auto lexeme = std::ranges::find_if(lexemes, [&](const CLexeme* candidate) {
			return std::ranges::binary_search(candidate->GetLexicalVariants(), meaning.GetNumber());
		});
		if (lexeme != lexemes.end()) {
			meanings.push_back(
				{word.GetCoreArc(),
			     {{*lexeme, &meaning, lemma}, quality + (rate(index) - ofBestClass), word.IsRootOfCollocation}});
		}
	}
}

void addMeaningToRecord(const CMeaningForPage& meaning, CSentenceAnalysisStatistics& record)
{
	const CGenericLexicalArc& arc = *meaning.Arc;
	auto word = std::ranges::find_if(record.Words, [&](const std::unique_ptr<CWordInStatistics>& known) {
		return known->Begin == arc.Begin && known->End == arc.End;
	});
	if (word == record.Words.end())
		word = record.Words.insert(word, std::make_unique<CWordInStatistics>(arc.Begin, arc.End));
	(*word)->AddVariant(meaning.Variant.Key, meaning.Variant.Quality, meaning.Variant.IsRootOfCollocation);
}

// Describes results to the page, and keeps what the descriptions point to.
class CResultDescriber {
public:
	CAnalysedSentence Describe(const PreciseAnalysisResult& result)
	{
		CAnalysedSentence sentence = {.Record = result.PageRecord, .Words = {}};
		addWords(result.GetRoot(), result, sentence);
		for (const CSemanticStructureExternalNonTreeLink& link : result.ConvertedStructure->ExternalNonTreeLinks) {
			const CConstituent* top = link.Controller;
			while (top->Parent != nullptr)
				top = top->Parent;
			if (top->TextInfo)
				sentence.ReferredSentences.push_back(top->TextInfo->RangeBegin);
		}
		return sentence;
	}

private:
	CDeque<CArray<const CLexeme*>> lexemeLists;
	CDeque<CUnicodeString> lemmas;

	void addWords(const CPreciseConstituent& tree, const PreciseAnalysisResult& result, CAnalysedSentence& sentence)
	{
		for (const CPreciseChildSlot& slot : tree.Children)
			addWords(slot.Child(), result, sentence);
		if (!isWordOfPage(tree))
			return;
		tree.PreciseModel->GetLexemes(lexemeLists.emplace_back());
		const CGenericLexicalArc& arc = *tree.GetCoreArc();
		sentence.Words.push_back({.Begin = arc.Begin,
		                          .End = arc.End,
		                          .ChosenClass = tree.GetFirstLexicalClass().GetNumber(),
		                          .Lexemes = lexemeLists.back(),
		                          .FormText = lemmas.emplace_back(getLemmaForPage(tree)),
		                          .Text = arc.Text,
		                          .IsEmergency = result.IsIncomplete,
		                          .IsRecorded = hasMeaningOfItsOwn(tree)});
	}
};

} // namespace

CSentenceAnalysisStatistics* AddPageRecord(const PreciseAnalysisResult& result, const CPreciseConstituentsGraph& graph)
{
	CPageContext& page = GetCurrentEngineContext().PageContext();
	if (!page.IsCollecting)
		return nullptr;

	// Other trees are taken to earn outside themselves what that of the result did.
	const CPreciseConstituent& tree = result.GetRoot();
	const CQuality outsideTree = result.GetFinalQuality() - tree.BestSubtreeQuality;
	CPreciseConstituentMap<CQuality> qualities;
	MapConstituentsToQualityLoss(tree, result.GetFinalQuality(), qualities);
	for (const CPreciseConstituents* const roots : {&graph.ExhaustedRoots, &graph.HandedOutRoots, &graph.OpenRoots}) {
		for (const CPreciseConstituent* const root : *roots)
			MapConstituentsToQualityLoss(*root, root->BestSubtreeQuality + outsideTree, qualities);
	}

	// Models fill their caches while they are asked, so that is done here, on the heap of the sentence.
	CArray<CMeaningForPage> meanings;
	for (const auto& [constituent, quality] : qualities) {
		if (isWordOfPage(*constituent) && hasMeaningOfItsOwn(*constituent))
			collectMeaningsForPage(*constituent, quality, meanings);
	}
	return page.AddSentenceRecord(tree.GetDictionary(), getRangeOfSentence(tree),
	                              [&](CSentenceAnalysisStatistics& record) {
									  record.Quality = result.GetFinalQuality();
									  for (const CMeaningForPage& meaning : meanings)
										  addMeaningToRecord(meaning, record);
								  });
}

void RegisterResultsOnPage(std::span<PreciseAnalysisResult* const> results)
{
	CResultDescriber describer;
	CArray<CAnalysedSentence> sentences;
	for (const PreciseAnalysisResult* const result : results) {
		if (result->PageRecord != nullptr)
			sentences.push_back(describer.Describe(*result));
	}
	GetCurrentEngineContext().PageContext().RegisterAnalysedSentences(sentences);
}
