#pragma once

#include "lexical/graph/LexicalSegment.h"

// A segment as syntactic analysis reads it: objects of the dictionary and grammar value sets instead of the numbers
// that a lexical graph gives out. It refers to nothing but the dictionary.
class CGenericLexicalArc : public CLexicalReading {
public:
	SembraEngine::TLexicalWordType Type;
	bool IsEmergency;
	int ArcIndex = -1; // in its structure, by begin; copies have none

	// The graph is the one that has the segment.
	CGenericLexicalArc(const SembraEngine::ILexicalSegment& segment, const CSemanticDictionary& dictionary,
	                   const SembraEngine::ILexicalGLD& graph);
	// Without text, for a stretch that no segment covers.
	CGenericLexicalArc(SembraEngine::TLexicalWordType type, int begin, int end)
		: CLexicalReading(begin, end), Type(type), IsEmergency(false)
	{
	}
	CGenericLexicalArc(const CGenericLexicalArc& other)
		: CLexicalReading(other), Type(other.Type), IsEmergency(other.IsEmergency)
	{
	}

	// Takes over the other arc's lexemes, grammar and marks if it is the same word, else answers false.
	bool Merge(const CGenericLexicalArc& other) { return Type == other.Type && tryMerge(other); }

	// 0 when it has none.
	CQuality GetBestConstructionQuality() const;

	// What debug output calls the arc.
	CUnicodeString GetDisplayName() const;
	void WriteToXmlLog(CXmlLog& log, const CSemanticDictionary& dictionary) const;

private:
	void copyMarks(const SembraEngine::ILexicalSegment& segment);
	void copyGrammar(const SembraEngine::ILexicalSegment& segment, const CSemanticDictionary& dictionary);
	void copyPunctuators(const SembraEngine::ILexicalSegment& segment, const CSemanticDictionary& dictionary);
};

// Whether the way the word is written lets it be one with a small first letter, and one with a capital.
bool AllowsLowerCaseCapitalization(const CGenericLexicalArc& arc);
bool AllowsUpperCaseCapitalization(const CGenericLexicalArc& arc);
