#pragma once

#include "results/export/ExportSettings.h"
#include "results/sentence/SemanticSentenceCoordsConverter.h"
#include "results/sentence/SemanticSentenceImpl.h"

class CGenericConstituent;

// How every exported sentence begins: with its text and the gaps between its words, and a way from the positions of
// analysis to its own. The exporters add the trees.
class CSentenceOfWords {
	const CLexicalStructure& lexicalStructure;
	const CArray<CLogicalPosition> logicalPositions;

public:
	const CSemanticSentenceCoordsConverter Converter;
	const CPtr<CSemanticSentenceImpl> Sentence;

	// The rough constituent is that of the whole sentence.
	CSentenceOfWords(const CSentenceTextRecord& record, const CGenericConstituent& root,
	                 SembraEngine::TSentenceType type);
	CSentenceOfWords(const CSentenceOfWords&) = delete;
	CSentenceOfWords& operator=(const CSentenceOfWords&) = delete;

	// Every way to read its words, up to where the next sentence begins; that may be -1.
	void ExportLexicalResultView(const CSemanticDictionary& dictionary, const CExportSettings& settings,
	                             int rangeEnd) const;
};
