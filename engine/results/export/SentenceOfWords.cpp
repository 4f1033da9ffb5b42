/*
 * Prepares the sentence object to which the exporters add their structures, with its text, break
 * qualities and cut marks filled in. The members are built in the order of their declaration, each
 * from those before it: the logical positions, the converter that views them, then the sentence.
 * Reordering them would hand over something not yet built.
 */
#include "results/export/SentenceOfWords.h"

#include "lexical/graph/LexicalGLDImpl.h"
#include "lexical/graph/LexicalStructure.h"
#include "syntax/rough/GenericConstituentsGraph.h"

static CSemanticSentenceCoordsConverter makeSentenceConverter(const CGenericConstituent& root,
                                                              const CTextPositionMap& positionMap,
                                                              std::span<const CLogicalPosition> positions)
{
	Verify(root.HasCore(), "a sentence without a place in the text");
	// The converter takes a begin and a length, not an end: an arc from 10 to 50 gives 10 and 40.
	const CGenericLexicalArc& arc = root.GetFirstArc();
	return {arc.Begin, arc.End - arc.Begin, positionMap, positions};
}

static CPtr<CSemanticSentenceImpl> makeSentenceOfWords(const CSentenceTextRecord& record,
                                                       const CSemanticSentenceCoordsConverter& converter,
                                                       SembraEngine::TSentenceType type)
{
	// Must be in scope while the sentence is both created and filled, so that neither step
	// allocates on the heap of the analysis.
	const CMemoryManagerSwitcher defaultManager;
	const CPtr<CSemanticSentenceImpl> sentence = MakeObject<CSemanticSentenceImpl>();
	sentence->InitFromAnalysedText(record.LexicalStructure, record.Text, record.StartOffset, converter, type);
	return sentence;
}

CSentenceOfWords::CSentenceOfWords(const CSentenceTextRecord& record, const CGenericConstituent& root,
                                   SembraEngine::TSentenceType type)
	: lexicalStructure(record.LexicalStructure),
	  logicalPositions(GetLogicalPositions(*root.Graph->LogCoords)),
	  Converter(makeSentenceConverter(root, record.PositionMap, logicalPositions)),
	  Sentence(makeSentenceOfWords(record, Converter, type))
{
	const CGenericConstituentsGraph& graph = *root.Graph;
	if (!graph.SentenceBreakQualities.empty()) {
		// The qualities are indexed by the words of the graph: if the sentence begins at word 5,
		// its gap 0 takes entry 5.
		for (int i = 0; i < Sentence->GetLogCoordsCount(); ++i)
			Sentence->SetBreakQuality(i, graph.SentenceBreakQualities[Converter.GetFirstWord() + i].ToReal());
	}
	Sentence->GenericGraphBegin = graph.BeginPosition;
	Sentence->GenericGraphEnd = graph.EndPosition;
	Sentence->IsBeginCut = graph.BeginsInCutWord(root);
	Sentence->IsEndCut = graph.EndsInCutWord(root);
}

void CSentenceOfWords::ExportLexicalResultView(const CSemanticDictionary& dictionary, const CExportSettings& settings,
                                               int rangeEnd) const
{
	const CMemoryManagerSwitcher defaultManager;
	// A range end of -1, or one inside the sentence, gives way to the end of the sentence, so the
	// view covers at least all of it.
	Sentence->LexicalResult = CLexicalGLDImpl::BuildFromLexicalStructure(
		{.Structure = lexicalStructure, .Dictionary = &dictionary, .ExportGrammemes = settings.ExportGrammemes},
		Converter.GetBegin(), std::max(rangeEnd, Converter.GetEnd()), AllSegmentTypesMask);
}
