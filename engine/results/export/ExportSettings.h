#pragma once

#include "base/DynamicBitSet.h"

#include <string_view>

class CExternalContext;
class CLexicalStructure;
class CTextPositionMap;

// The text that sentences are exported from. All of it must stay as long as the exporter.
struct CSentenceTextRecord {
	std::u16string_view Text; // as the document has it
	int StartOffset;          // in the document
	const CTextPositionMap& PositionMap;
	const CLexicalStructure& LexicalStructure;
};

// What goes into an exported sentence besides its trees and links.
struct CExportSettings {
	// Of every word.
	bool ExportGrammemes = false;
	bool ExportSyntForms = false;
	bool ExportSemantemes = false; // only for results of semantic analysis

	// What earlier steps thought.
	bool ExportGenericConstituents = false;
	bool ExportIntermediateConstituents = false;
	bool ExportMatchedEllipsisTemplates = false;
	bool ExportLexicalResult = false;

	CDynamicBitSet CollocationSources = {}; // whose matches are wanted
	// Without it, links into earlier sentences are left out.
	CExternalContext* ExternalContext = nullptr;
};
