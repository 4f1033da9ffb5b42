#pragma once

#include "foundation/PositionGraph.h"
#include "lexical/graph/EngineTextWithFormatting.h"
#include "syntax/rough/GenericLexicalArc.h"

// The lexical graph that syntactic analysis starts from. It is made once and only read afterwards. Wherever a path goes
// on, the most likely arc comes first, of equal ones the shortest.
class CGenericLexicalStructure : public CGLD<CGenericLexicalArc> {
public:
	// The graph must name objects by the numbers of this dictionary.
	CGenericLexicalStructure(const SembraEngine::ILexicalGLD& graph, const CSemanticDictionary& dictionary);

	const std::uint16_t Language;
	const CUnicodeString Text;                        // its first character is at GetBegin()
	CSortedMap<std::int32_t, CQuality> OmittedCommas; // by position: how likely a comma was forgotten
	// Counted from GetBegin(); see FindRange.
	CEngineTextWithFormatting::CRanges MarkedForTransliteration;
	CEngineTextWithFormatting::CRanges MarkedToNotTranslate;

	// Is there a word with a lexeme between the positions?
	bool HasDictionaryWord(int begin, int end) const;
	int SkipSpaces(int position) const;

	// The name may be empty.
	void WriteToXmlLog(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view name = {}) const;

private:
	void addArcs(const SembraEngine::ILexicalGLD& graph, const CSemanticDictionary& dictionary);
	void addMarks(const SembraEngine::ILexicalGLD& graph);
};
