#pragma once

#include "results/export/NodeConstituents.h"
#include "results/export/SentenceOfWords.h"

class CCollocationItem;
class CConstituent;
class CLogCoordSystem;
class CSemanticStructure;
struct CSemanticStructureExternalNonTreeLink;
struct CSemanticStructureNonTreeLink;
struct PreciseAnalysisResult;

// Turns the tree of meanings of one sentence into a sentence that a host can keep: a constituent with a core of its own
// for each node. It works on the heap of the analysis; what it returns refers to nothing there.
class CSemanticSentenceExporter {
public:
	// The result has been through semantic analysis. Of the settings count grammemes, semantemes, the lexical result
	// and the external context.
	CSemanticSentenceExporter(const CSemanticDictionary& dictionary, const CSentenceTextRecord& sentenceRecord,
	                          const PreciseAnalysisResult& result, const CExportSettings& settings);

	// Once only: the external context learns its nodes. The end of the range is where the next sentence begins in the
	// lexical structure, and may be -1.
	CPtr<CSemanticSentenceImpl> Export(int rangeEnd);
	// Where the sentence begins in the document.
	int GetSentenceTextBegin() const { return words.Converter.GetTextBegin(); }

private:
	const CSemanticDictionary& dictionary;
	const CExportSettings& settings;
	const CSemanticStructure& structure;
	const CLogCoordSystem& logCoords;
	const CSentenceOfWords words;
	CSemanticSentenceImpl& sentence = *words.Sentence;
	CNodeConstituents constituents;

	CSemanticConstituentImpl& ExportConstituent(const CConstituent& node);
	void exportConjunctions(const CConstituent& node, CSemanticConstituentImpl& constituent) const;
	CSemanticCoreImpl& CreateCore(const CConstituent& node);
	template <class TPlaced>
	void setPlace(TPlaced& placed, int begin, int end) const;
	const CConstituent& findRepeatedNode(const CConstituent& proform) const;

	void ExportNonTreeLink(const CSemanticStructureNonTreeLink& source);
	void ExportExternalNonTreeLink(const CSemanticStructureExternalNonTreeLink& source);
	bool isMatchedThroughLink(const CConstituent& node, const CCollocationItem& item) const;
	void exportCollocations();
	void RegisterAntecedents() const;
};
