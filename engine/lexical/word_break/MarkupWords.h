#pragma once

#include "lexical/graph/LexicalStructure.h"

class CEngineDebugInfoIni;
class CTextMarkup;

// A markup may say what the words of a text are. Whoever works on a dictionary or trains a model wants to know which of
// them the analysis has missed.

struct CWordInterval {
	int Begin;
	int End;

	auto operator<=>(const CWordInterval&) const = default;
};

// As far as they lie in the structure: a markup is that of the whole text, a structure may be that of a fragment.
CArray<CWordInterval> GetMarkupWords(const CTextMarkup& markup, const CLexicalStructure& structure);

// These two look at the markup of the current engine context.

// Logs and counts the marked words that the structure lacks, if the engine checks debug markup. The log may be none.
void CheckMarkupWords(const CLexicalStructure& structure, CXmlLog* log);
// Writes them into a new file, a line for each, if the options say where.
void WriteInconsistentMarkupWords(const CLexicalStructure& structure, const CEngineDebugInfoIni& options);
