#pragma once

#include "sembra/CollocationResults.h"
#include "services/collocations/StructureTreeNode.h"
#include "services/collocations/TextAnalysis.h"
#include "syntax/collocations/PreciseCollocationTemplateMatcher.h"

// What the dictionary has to say about a text, in all its readings. It belongs to the heap of the call.
struct CTextExpressions {
	CArray<SembraEngine::CFoundCollocation> Collocations; // each once
	CArray<SembraEngine::CSpecialWord> SpecialWords;      // each text once
	CUnicodeString HeadLexeme;                            // of the best reading; may be empty
	CPreciseCollocationTemplateMatcher::CTemplateMatches Templates;
	// Where there are no templates, the shapes of the first readings.
	CArray<std::unique_ptr<CStructureTreeNode>> Trees;
	CStructureTreeNode::CTreeMap TreeConstituents;
};

// The context is that of the text's language. An expression counts if the text consists of it; only the words below its
// main one may have others of their own.
CTextExpressions FindExpressions(const CTextAnalysis& analysis, CEngineContext& context);
