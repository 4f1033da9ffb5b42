/*
 * Takes one piece of a text through syntax, meaning, export and, if wanted, translation on a heap
 * made for that attempt. AnalyzeSentenceInHeap is the way in; analyzePiece makes the heap and
 * tries once more when it fills up, and CSentenceAnalysis runs the steps. The list of results and
 * the end of the piece go down by reference, so what a failing attempt has found is still there
 * for the caller. Where no sentence comes out, the result is built from the words alone.
 */
#include "services/analysis/SentenceAnalysis.h"

#include "context/TranslationDebugAttribute.h"
#include "results/sentence/SemanticSentenceCoordsConverter.h"
#include "results/sentence/SemanticSentenceImpl.h"
#include "services/analysis/AnalysisHeap.h"
#include "syntax/rough/LogCoordSystem.h"

using namespace SembraEngine;

// --- Results with words only

static TSentenceType getSentenceType(TAnalysisResultKind kind)
{
	switch (kind) {
	case TAnalysisResultKind::SemanticTree:
		return ST_SemanticTree;
	case TAnalysisResultKind::BestSyntacticTree:
	case TAnalysisResultKind::BestTreeAndGraph:
		return ST_BestSyntacticTree;
	case TAnalysisResultKind::SyntacticGraph:
		return ST_SemanticGraph;
	}
	GenerateInternalError("there is no such kind of results");
}

// For words that may all be read as punctuation, too, and so lie inside of one logical position.
static CArray<CLogicalPosition> findGapsAroundWords(const CGenericLexicalStructure& structure, int begin, int end)
{
	// A word that reaches beyond the end is passed over, so the walk never leaves the stretch.
	const auto isWord = [end](const CGenericLexicalArc* arc) {
		return NormalSegmentTypes.Contains(arc->Type) && arc->End <= end;
	};
	// One gap over all at first; each word closes the last gap and opens another behind itself.
	// With words at 2-5 and 5-8 in 0-10 the gaps are 0-2, 5-5 and 8-10: one more than there are
	// words, and an empty one where words touch.
	CArray<CLogicalPosition> gaps = {{begin, end, false}};
	for (int node = begin; node < end;) {
		const CGenericLexicalStructure::CArcs& arcs = structure.GetOutgoing(node);
		const auto word = std::ranges::find_if(arcs, isWord);
		if (word == arcs.end()) {
			++node;
			continue;
		}
		gaps.back().End = node;
		node = (*word)->End;
		gaps.push_back({node, end, false});
	}
	return gaps;
}

static CArray<CLogicalPosition> findLogicalPositions(const CFragmentLexicalResults& fragment,
                                                     const CSemanticDictionary& dictionary, int begin, int end)
{
	const CLogCoordSystem system(*fragment.GenericStructure, dictionary, begin, end);
	if (system.GetPositionCount() < 2)
		return findGapsAroundWords(*fragment.GenericStructure, begin, end);
	return GetLogicalPositions(system);
}

std::optional<SentenceResult> BuildLexicalOnlyResult(const CFragmentLexicalResults& fragment, int begin, int end,
                                                     const AnalysisParameters& parameters)
{
	const CLexicalStructure& structure = *fragment.LexicalStructure;
	const CSemanticDictionary& dictionary = GetCurrentEngineContext().GetDictionary(structure.Language);
	const CArray<CLogicalPosition> positions = findLogicalPositions(fragment, dictionary, begin, end);
	if (positions.size() < 2)
		return {}; // no word between them

	// The sentence goes to the caller and must outlive the heap of the piece. The positions found
	// above are working data, made under the manager of the caller.
	const CMemoryManagerSwitcher defaultManager;
	const auto sentence = MakeObject<CSemanticSentenceImpl>();
	const CTextPositionMap& positionMap = fragment.Markup.PositionMap();
	sentence->InitFromAnalysedText(structure, fragment.Text, fragment.StartOffset,
	                               CSemanticSentenceCoordsConverter(begin, end - begin, positionMap, positions),
	                               getSentenceType(parameters.ResultKind));
	sentence->GenericGraphBegin = begin;
	sentence->GenericGraphEnd = end;
	if (parameters.AttachLexicalResult) {
		sentence->LexicalResult = CLexicalGLDImpl::BuildFromLexicalStructure(
			{.Structure = structure, .Dictionary = &dictionary, .ExportGrammemes = parameters.ExportGrammaticalInfo},
			begin, end, AllSegmentTypesMask);
	}
	SentenceResult result;
	result.Sentence = sentence;
	result.BeginOffset = positionMap.GetOldBegin(begin);
	return result;
}

// --- Attributes

static constexpr std::u16string_view SentenceCountName = u"AnalyzedSentencesCount";
// AddTo writes under this name and the one above, and addWordsWithAttributes looks them up again;
// with another spelling there nothing would be replaced.
static constexpr std::u16string_view WordCountName = u"SentencesSumLength";

void CSentenceCounts::AddTo(CDebugAttributes& attributes) const
{
	const auto add = [&attributes](std::u16string_view name, int count) {
		attributes.push_back(CTranslationDebugAttribute::InitIntegerAttribute(name, count, true));
	};
	add(SentenceCountName, Sentences);
	add(u"IncorrectlyAnalyzedSentencesCount", Incorrect);
	add(WordCountName, Words);
}

static CDebugAttributes collectAttributes(const IAnalysedSentences* sentences)
{
	CSentenceCounts counts = {.Sentences = sentences != nullptr ? sentences->GetCount() : 0};
	for (int i = 0; i < counts.Sentences; ++i) {
		counts.Incorrect += !sentences->IsCorrectlyAnalysed(i);
		counts.Words += sentences->GetWordCount(i);
	}
	CDebugAttributes attributes;
	GetCurrentEngineContext().CollectDebugAttributes(attributes);
	counts.AddTo(attributes);
	return attributes;
}

static void ReplaceIntegerAttribute(CDebugAttributes& attributes, std::u16string_view name, int value)
{
	for (CPtr<ITranslationDebugAttribute>& attribute : attributes) {
		if (attribute->GetName() == name)
			attribute = CTranslationDebugAttribute::InitIntegerAttribute(name, value, attribute->IsSummable());
	}
}

// --- Stages

namespace {

// The analysis of one piece, while its heap is the current memory manager. Attributes and the list of results are
// made under the default one.
class CSentenceAnalysis {
public:
	// What has been found, and where the piece ends, counts even if a later step fails.
	CSentenceAnalysis(const CAnalysisRequest& request, const CSentencePiece& piece, CArray<SentenceResult>& results,
	                  int& end)
		: request(request), piece(piece), results(results), end(end)
	{
	}

	// Interpret has to come before the export, and the attributes between the two, since addResult
	// copies them into each result. A cancelled export ends the work here.
	void AnalyzeSentence()
	{
		if (request.AreAttributesCollected)
			context.Statistics.Reset();
		analyzeSyntax();
		const int meaningCount = sentences != nullptr ? sentences->Interpret() : 0;
		if (request.AreAttributesCollected) {
			const CMemoryManagerSwitcher defaultManager;
			attributes = collectAttributes(sentences.get());
		}
		if (exportSentences()) {
			if (request.Parameters.Translate)
				translateSentences(meaningCount);
			// The attributes need a result to hang on, so the words are built here. Without
			// attributes that is left to AnalyzeSentenceInHeap.
			if (request.AreAttributesCollected && results.empty())
				addWordsWithAttributes();
		}
	}

private:
	const CAnalysisRequest& request;
	const CSentencePiece& piece;
	CArray<SentenceResult>& results;
	int& end;
	CEngineContext& context = GetCurrentEngineContext();
	// Null where the stages look for nothing. Lies on the heap of the piece, so it must be gone
	// before that heap is.
	std::unique_ptr<IAnalysedSentences> sentences;
	CDebugAttributes attributes;

	void analyzeSyntax()
	{
		const StageTimerScope timer(context, ST_TotalAnalysis);
		std::optional<StageTimerScope> secondPassTimer;
		if (piece.IsSecondPass)
			secondPassTimer.emplace(context, ST_SecondPassAnalysis);
		sentences = request.Stages.Analyze(piece, request.Parameters);
		if (sentences != nullptr)
			end = sentences->GetEnd();
	}

	// False when the host wants no more.
	bool exportSentences()
	{
		// Cancelling is looked at before each sentence and once more behind the last, so that a
		// cancel during the last export counts, too.
		const int count = sentences != nullptr ? sentences->GetCount() : 0;
		for (int i = 0; i < count && !request.Progress.IsCancelled(); ++i)
			addResult(sentences->Export(i));
		return !request.Progress.IsCancelled();
	}

	// A record of its own, since even an empty list remembers the heap on which it was made.
	void addResult(const SentenceResult& result)
	{
		// The base part comes from the given result and the attributes from this piece, in place
		// of any that the result held.
		const CMemoryManagerSwitcher defaultManager;
		results.push_back({result, result.BeginOffset, attributes});
	}

	void translateSentences(int meaningCount)
	{
		// Interpret answers for all sentences or none, and each export adds one result. Two
		// sentences without a meaning give 2 against 0 and fail here; no sentences at all give 0
		// and 0 and pass.
		Verify(std::ssize(results) == meaningCount, "a syntactic graph can't be translated");
		if (!request.AreTranslationsKept)
			return;
		const CTextPositionMap& positionMap = piece.Fragment.Markup.PositionMap();
		request.Progress.NotifySentencePosition(positionMap.GetOldBegin(piece.Begin), positionMap.GetOldEnd(end),
		                                        TEngineStage::Translation);
		// Result i is sentence i: the list was empty at the start, and the export added them in
		// order without a break.
		for (std::size_t i = 0; i < results.size(); ++i)
			results[i].Translation = sentences->Translate(static_cast<int>(i));
	}

	void addWordsWithAttributes()
	{
		std::optional<SentenceResult> result =
			BuildLexicalOnlyResult(piece.Fragment, piece.Begin, end, request.Parameters);
		if (!result)
			return;
		const CMemoryManagerSwitcher defaultManager;
		// No results after a complete export means that no sentence was found, so the counts
		// collected before are 0. The words now stand for one sentence, and they lie between the
		// logical positions: 6 positions make 5 words.
		ReplaceIntegerAttribute(attributes, SentenceCountName, 1);
		ReplaceIntegerAttribute(attributes, WordCountName, result->Sentence->GetLogCoordsCount() - 1);
		addResult(*result);
	}
};

} // namespace

static void analyzePiece(const CAnalysisRequest& request, const CSentencePiece& piece, CArray<SentenceResult>& results,
                         int& end)
{
	const auto analyzeOnNewHeap = [&](const CSentencePiece& attempt) {
		// Set anew for each attempt, as a failed one may have moved it. The heap is declared
		// before the analysis is made, and so is released after it.
		end = piece.End;
		const CAnalysisHeapScope heap(request.Progress);
		CSentenceAnalysis(request, attempt, results, end).AnalyzeSentence();
	};
	try {
		analyzeOnNewHeap(piece);
	} catch (const CHeapLimitException&) {
		// The second pass finds what the first one did, so its pieces are what they are.
		if (piece.IsSecondPass || !results.empty() || request.Progress.IsCancelled())
			throw;
		// What the first attempt told the left context about this range could otherwise be there
		// twice.
		GetCurrentEngineContext().LeftContext().RemoveRange(piece.Begin, piece.End);
		CSentencePiece shorter = piece;
		shorter.HasFilledHeap = true;
		analyzeOnNewHeap(shorter);
		// Rethrows the first failure, since a second attempt without results has not helped.
		if (results.empty())
			throw;
	}
}

std::optional<int> AnalyzeSentenceInHeap(const CAnalysisRequest& request, const CSentencePiece& piece,
                                         CArray<SentenceResult>& results)
{
	Verify(piece.Begin < piece.End, "a sentence has text");
	const CMemoryManagerSwitcher defaultManager;
	const CTextPositionMap& positionMap = piece.Fragment.Markup.PositionMap();
	request.Progress.NotifySentencePosition(positionMap.GetOldBegin(piece.Begin), positionMap.GetOldEnd(piece.End),
	                                        TEngineStage::Analysis);

	int end = piece.End;
	// A list of its own, so that the checks for emptiness see only this piece and a cancelled one
	// adds nothing for the caller.
	CArray<SentenceResult> ownResults;
	const bool isDone =
		RunUnlessHostAcceptsFailure(request.Progress.GetHost(), [&] { analyzePiece(request, piece, ownResults, end); });
	if (isDone && request.Progress.IsCancelled())
		return {};

	if (ownResults.empty()) {
		// Also for a failure that the host accepts. If there are no words either, nothing is
		// added, but the end is still answered and the caller can go on from there.
		if (auto words = BuildLexicalOnlyResult(piece.Fragment, piece.Begin, end, request.Parameters))
			ownResults.push_back(std::move(*words));
	}
	std::ranges::move(ownResults, std::back_inserter(results));
	return end;
}
