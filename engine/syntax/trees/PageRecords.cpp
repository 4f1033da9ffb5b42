/*
 * Turns analysis results into what the page context keeps. AddPageRecord gathers the possible
 * meanings of words from the chosen tree and from the other roots of its graph, each with a
 * quality, and writes them to a sentence record. RegisterResultsOnPage later describes the results
 * that have such a record, with the classes they chose and the sentences they refer to. Words that
 * borrow their class are skipped by the first and marked as not recorded by the second.
 */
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

// Words that have their class from another one. A name that somebody has once more keeps its own.
CHashSet<TConstituentIdentity> findWordsWithBorrowedClass(const CSyntacticStructure& structure)
{
	CHashSet<TConstituentIdentity> found;
	const auto isEntity = [](const CBaseNonTreeLink& link) {
		return link.Model->GetModelType() == TNonTreeLinkType::AnaphoricEntity;
	};
	for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks) {
		// The identity of the original constituent is kept, not the node, so that the same set can
		// be asked about nodes of the alternative trees.
		if (link->Model->IsClassReplicating() && !isEntity(*link))
			found.insert(link->Proform->OriginalConstituent);
	}
	for (const CPreciseExternalNonTreeLink* const link : structure.ExternalNonTreeLinks) {
		if (!isEntity(*link))
			found.insert(link->Proform->OriginalConstituent);
	}
	return found;
}

CUnicodeString getLemmaForPage(const CPreciseConstituent& word)
{
	// A form without text of its own falls back on the text of the arc, so the word must have a
	// core arc, as isWordOfPage ensures.
	const CUnicodeString text = word.GetGenericModel().GetWordFormText(word.GrammarValue);
	return text.empty() ? word.GetCoreArc()->Text : text;
}

CSentenceRange getRangeOfSentence(const CPreciseConstituent& root)
{
	const CGenericConstituent& rough = *root.GenericConstituent;
	const CGenericConstituentsGraph& graph = *rough.Graph;
	const CGenericLexicalArc* const arc = root.GetCoreArc();
	// The range is clipped to the stretch of the graph: an arc from 10 to 40 in a graph from 15 to
	// 35 gives 15 to 35. A root without a core arc is measured by its text.
	const int begin = std::max(graph.BeginPosition, arc != nullptr ? arc->Begin : root.GetTextBegin());
	return {.Begin = begin,
	        .End = std::min(graph.EndPosition, arc != nullptr ? arc->End : root.GetTextEnd()),
	        .FragmentBegin = graph.BeginsInCutWord(rough) ? graph.OuterBegin : begin,
	        .IsEndTruncated = graph.EndsInCutWord(rough)};
}

// Gathers what the words of a sentence may mean, on its heap: models fill their caches while they are asked.
class CWordChoiceCollector {
public:
	explicit CWordChoiceCollector(const CSyntacticStructure& structure)
		: wordsWithBorrowedClass(findWordsWithBorrowedClass(structure))
	{
	}

	// The alternatives come best first.
	void Collect(const CPreciseConstituent& bestTree, std::span<const CPreciseConstituent* const> alternatives)
	{
		CPreciseConstituentMap<CQuality> qualities;
		addTree(bestTree, bestTree.BestSubtreeQuality, qualities);
		addWords(qualities);
		if (alternatives.empty())
			return;

		constexpr CQuality LossOfOtherTrees(205);
		// The front alternative must be the best one. If it beats the chosen tree, the negative
		// lead cancels its advantage: with 10 for the chosen tree and 14 for the alternative, the
		// base is -4 - 205 = -209, and the alternative counts as -195, just 205 behind. An
		// alternative of 7 gets -198. So none comes nearer than 205.
		const CQuality lead = bestTree.BestSubtreeQuality - alternatives.front()->BestSubtreeQuality;
		const CQuality base = std::min(lead, CQuality()) - LossOfOtherTrees;
		// Emptied first, or the words of the chosen tree would become choices a second time.
		qualities.clear();
		for (const CPreciseConstituent* const tree : alternatives)
			addTree(*tree, base + tree->BestSubtreeQuality, qualities);
		addWords(qualities);
	}

	void FillRecord(CSentenceAnalysisStatistics& record) const
	{
		record.Quality = maximumQuality;
		for (const CChoice& choice : choices)
			AddWord(choice, record);
	}

private:
	struct CChoice {
		const CGenericLexicalArc* Arc;
		CWordStatisticsVariant Variant;
	};

	const CHashSet<TConstituentIdentity> wordsWithBorrowedClass;
	CQuality maximumQuality = ImpossibleQuality;
	CArray<CChoice> choices;

	void addTree(const CPreciseConstituent& root, CQuality quality, CPreciseConstituentMap<CQuality>& qualities)
	{
		MapConstituentsToQualityLoss(root, quality, qualities);
		maximumQuality = std::max(maximumQuality, quality);
	}

	void addWords(const CPreciseConstituentMap<CQuality>& qualities)
	{
		for (const auto& [constituent, quality] : qualities) {
			if (isWordOfPage(*constituent) && !wordsWithBorrowedClass.contains(constituent->OriginalConstituent))
				addChoices(*constituent, quality);
		}
	}

	void addChoices(const CPreciseConstituent& word, CQuality quality)
	{
		CArray<const CLexeme*> lexemes;
		// A word may still have several lexemes and classes. Only pairs in which the lexeme has
		// the class among its variants are kept, so two lexemes and three classes give six choices
		// at most. The binary search needs those variants in ascending order.
		word.PreciseModel->GetLexemes(lexemes);
		CArray<const CSemanticClass*> classes;
		word.PreciseModel->GetLexicalClassesInSet(word.LexicalClasses, classes);
		const CUnicodeString text = getLemmaForPage(word);
		for (const CSemanticClass* const meaning : classes) {
			for (const CLexeme* const lexeme : lexemes) {
				if (std::ranges::binary_search(lexeme->GetLexicalVariants(), meaning->GetNumber()))
					choices.push_back(
						{word.GetCoreArc(), {{lexeme, meaning, text}, quality, word.IsRootOfCollocation}});
			}
		}
	}

	static void AddWord(const CChoice& choice, CSentenceAnalysisStatistics& record)
	{
		const CGenericLexicalArc& arc = *choice.Arc;
		// Words are matched by their exact range: arcs from 5 to 9 and from 5 to 12 make two
		// entries, while choices from different trees for the same stretch meet in one.
		auto word = std::ranges::find_if(record.Words, [&](const std::unique_ptr<CWordInStatistics>& known) {
			return known->Begin == arc.Begin && known->End == arc.End;
		});
		if (word == record.Words.end())
			word = record.Words.insert(word, std::make_unique<CWordInStatistics>(arc.Begin, arc.End));
		(*word)->AddVariant(choice.Variant.Key, choice.Variant.Quality, choice.Variant.IsRootOfCollocation);
	}
};

// Describes results to the page, and keeps what the descriptions point to.
class CResultDescriber {
public:
	CAnalysedSentence Describe(const PreciseAnalysisResult& result)
	{
		CAnalysedSentence sentence = {.Record = result.PageRecord, .Words = {}};
		// Replaced for each result, so it must be set before addWords asks it.
		wordsWithBorrowedClass = findWordsWithBorrowedClass(*result.Structure);
		addWords(result.GetRoot(), result, sentence);
		for (const CSemanticStructureExternalNonTreeLink& link : result.ConvertedStructure->ExternalNonTreeLinks) {
			// The controller may stand deep in its own structure, so the way leads up to the top,
			// which knows where its text begins. Two links into one sentence add its beginning
			// twice, and a top without text information adds nothing.
			const CConstituent* top = link.Controller;
			while (top->Parent != nullptr)
				top = top->Parent;
			if (top->TextInfo)
				sentence.ReferredSentences.push_back(top->TextInfo->RangeBegin);
		}
		return sentence;
	}

private:
	// Both are deques because growth at the end leaves earlier elements where they are, and the
	// descriptions of former words point to them.
	CDeque<CArray<const CLexeme*>> lexemeLists;
	CDeque<CUnicodeString> lemmas;
	CHashSet<TConstituentIdentity> wordsWithBorrowedClass; // in the sentence at hand

	void addWords(const CPreciseConstituent& tree, const PreciseAnalysisResult& result, CAnalysedSentence& sentence)
	{
		// Children are visited even if the node itself is no word of the page, so words below a
		// coreless or bracketed node aren't lost. They come before their parent, hence not in the
		// order of the text.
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
		                          .IsRecorded = !wordsWithBorrowedClass.contains(tree.OriginalConstituent)});
	}
};

} // namespace

CSentenceAnalysisStatistics* AddPageRecord(const PreciseAnalysisResult& result, const CPreciseConstituentsGraph& graph)
{
	CPageContext& page = GetCurrentEngineContext().PageContext();
	if (!page.IsCollecting)
		return nullptr;

	CPreciseConstituents alternatives;
	for (const CPreciseConstituents* const roots : {&graph.ExhaustedRoots, &graph.HandedOutRoots, &graph.OpenRoots})
		alternatives.insert(alternatives.end(), roots->begin(), roots->end());
	// Collect takes the first alternative for the best, so the three lists have to be sorted as
	// one.
	std::ranges::stable_sort(alternatives, std::greater(), &CPreciseConstituent::BestSubtreeQuality);

	const CPreciseConstituent& tree = result.GetRoot();
	CWordChoiceCollector words(*result.Structure);
	words.Collect(tree, alternatives);
	return page.AddSentenceRecord(tree.GetDictionary(), getRangeOfSentence(tree),
	                              [&](CSentenceAnalysisStatistics& record) { words.FillRecord(record); });
}

void RegisterResultsOnPage(std::span<PreciseAnalysisResult* const> results)
{
	// It owns the lemmas and lists of lexemes that the sentences point to, so it has to live until
	// they are registered.
	CResultDescriber describer;
	CArray<CAnalysedSentence> sentences;
	for (const PreciseAnalysisResult* const result : results) {
		if (result->PageRecord != nullptr)
			sentences.push_back(describer.Describe(*result));
	}
	GetCurrentEngineContext().PageContext().RegisterAnalysedSentences(sentences);
}
