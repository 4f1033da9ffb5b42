/*
 * Gathers numbers of source dictionary classes in one sorted set and finally merges them into the
 * list of preferred classes that the source document carries. An edited pair is analysed and its
 * source tree handed to the collector, which compares plain words with the links that an earlier
 * translation left at their places. Rules for exact classes feed the same set directly. The
 * learning steps don't write to the document; the update does, and then empties the set, so it
 * must come after them.
 */
#include "services/translation/PreferredClassLearner.h"

#include "base/ObjectRegistry.h"
#include "context/EngineContext.h"
#include "dictionary/words/SemanticClass.h"
#include "lexical/graph/TextDocumentMarkupImporter.h"
#include "services/analysis/AnalysisHeap.h"
#include "services/analysis/FragmentLexicalAnalysis.h"
#include "services/parallel/ParallelSyntacticAnalyser.h"
#include "syntax/precise/PreciseConstituent.h"

using namespace Text;
using namespace TextAttributes;

static const CSemanticDictionary& getSourceDictionary() { return GetCurrentEngineContext().Source().Dictionary.Get(); }

CPreferredClassLearner::CPreferredClassLearner(const CPtr<IParallelDocument>& pair)
	: source(pair->GetDocument(DS_Source))
{
}

namespace {

// One of the two texts, on the heap of the pair.
class CEditedText {
public:
	// The start offset makes word positions count from the begin of the document, which the
	// collector relies on when it looks up links. The builder and the callback end with the
	// constructor; the words stay.
	CEditedText(const ITextPosition& begin, const ITextPosition& end, const CEngineLanguageSlot& language)
		: dictionary(language.Dictionary.Get()), words(GetCurrentEngineContext())
	{
		// Without the document's markup: what the user has set before must not outweigh what he writes now.
		words.StartOffset = begin.GetOffset();
		const CAnalysisProgressCallbackWrapper nobody;
		CFragmentLexicalStructureBuilder builder(language.Language, nobody, {});
		builder.Analyser().SetUserFrequencyStatistics(
			GetCurrentEngineContext().GetUserFrequencyStatistics(language.Language));
		builder.Analyser().SetFindProperNames(false);
		builder.BuildFromText(words, CEngineTextWithFormatting(begin, end));
	}

	CParallelAnalysisInput GetInput() { return MakeParallelAnalysisInput(dictionary, words); }

private:
	const CSemanticDictionary& dictionary;
	CFragmentLexicalResults words;
};

} // namespace

// The two texts are analysed side by side, so that each word of the source gets the sense that its new translation has.
void CPreferredClassLearner::LearnClassesFromEditedPair(const CParallelPosition& begin, const CParallelPosition& end)
{
	const CEngineContext& context = GetCurrentEngineContext();
	CAnalysisProgressCallbackWrapper nobody;
	// Declared before the two texts and the analyser, so that it is destroyed after them.
	const CAnalysisHeapScope heap(nobody);
	CEditedText sourceText(*begin.Source, *end.Source, context.Source());
	CEditedText targetText(*begin.Target, *end.Target, context.Target());
	CParallelSyntacticAnalyser analyser(sourceText.GetInput(), targetText.GetInput());
	try {
		analyser.Analyze();
	} catch (const CMemoryException&) {
		return; // an edit of too many words to be compared teaches nothing, and is kept all the same
	}
	if (!analyser.Source.Results.empty())
		CollectChangedWordClasses(analyser.Source.Results.front()->GetRoot());
}

// Whether a word of the text is what it says there: no phrase, nothing that was left out, no stand-in.
static bool isPlainWord(const CPreciseConstituent& constituent)
{
	const CGenericModel& model = constituent.GetGenericModel();
	const CGenericLexicalArc* const arc = constituent.GetCoreArc();
	return !constituent.IsBracketed && arc != nullptr && !arc->Lexemes.empty() && !model.HasEllipsisItems() &&
	       model.DerivedKey == 0 && !model.UseClassGrammemes && !constituent.LexicalClasses.IsEmpty();
}

void CPreferredClassLearner::CollectChangedWordClasses(CPreciseConstituent& root)
{
	const CSemanticDictionary& dictionary = getSourceDictionary();
	CPreciseConstituentSet tree;
	CollectHeadTree(root, tree);
	for (const CPreciseConstituent* const constituent : tree) {
		if (!isPlainWord(*constituent))
			continue;
		const CPtr<ITextPosition> begin = source->GetPosition(constituent->GetCoreArc()->Begin);
		const CPtr<IObject> attribute = source->GetRangeAttribute(WordInParallelText, *begin);
		// The link holds class ids in another numbering than the tree, hence the conversion before
		// the two are compared. A word without a link gives -1 and is passed over, as there is no
		// earlier sense from which it could differ.
		const int earlierClass = attribute ? As<IWordInParallelText>(attribute).GetFirstClassId() : -1;
		const std::int32_t wordClass = constituent->GetFirstLexicalClass().GetNumber();
		if (earlierClass != -1 && earlierClass != dictionary.GetClassTarvikId(wordClass))
			classes.insert(wordClass);
	}
}

void CPreferredClassLearner::LearnExactClasses(const ITextPosition& begin, const ITextPosition& end)
{
	const CSemanticDictionary& dictionary = getSourceDictionary();
	for (const CAttributeOccurrence& occurrence : source->GetOccurrences(ExactClassRule, begin, end)) {
		const auto& rule = As<ITextRuleWithClassId>(occurrence.Object);
		if (rule.GetLanguage() == dictionary.GetLanguage())
			for (const std::int32_t exactClass : FindClasses(rule, dictionary))
				classes.insert(exactClass);
	}
}

CArray<std::int32_t> CPreferredClassLearner::UpdatePreferredClasses()
{
	const CSemanticDictionary& dictionary = getSourceDictionary();
	CArray<std::int32_t> preferred = FindPreferredClasses(*source, dictionary);
	// The difference needs both sides in ascending order, and the set has it already. With 7 and 3
	// preferred and 3, 5 and 9 learned, the new ones are 5 and 9; the list becomes 3, 7, 9, 5,
	// while the answer is 5, 9.
	std::ranges::sort(preferred);
	CArray<std::int32_t> newClasses;
	std::ranges::set_difference(classes, preferred, std::back_inserter(newClasses));
	classes.clear();

	preferred.insert(preferred.end(), newClasses.rbegin(), newClasses.rend());
	CArray<int> ids;
	for (const std::int32_t preferredClass : preferred)
		ids.push_back(dictionary.GetClassTarvikId(preferredClass));
	// The list is replaced as a whole, even when nothing new was learned.
	const auto list = CreateObject<IPreferredClassesList>(PreferredClassList);
	list->SetClassIds(dictionary.GetLanguage(), ids);
	source->SetAttribute(PreferredClassList, list);
	return newClasses;
}
