#pragma once

#include <cstdint>

namespace SembraEngine {

// How a host wants its text analysed.
enum TAnalysisMode : std::int32_t {
	AM_Normal,
	AM_Parallel,
	AM_Fast,
	AM_Statistics,
	AM_NoCutoffs,
	AM_Custom,
	AM_Count,
	AM_None = AM_Count,
};

enum class TAnalysisResultKind : std::int32_t {
	SemanticTree,      // what the sentence means
	BestSyntacticTree, // how it is built, without meanings
	SyntacticGraph,    // every way in which it may be built
	BestTreeAndGraph   // the best tree, with the graph as its alternatives
};

// What a host wants to know of a text. An engine reads it while a request lasts.
struct AnalysisParameters {
	bool IsDebugMarkupText = false;  // a text that begins with "#" says how it is to be analysed
	bool ClearMorphologyFlag = true; // accents and capitals must be as the morphology has them
	TAnalysisResultKind ResultKind = TAnalysisResultKind::SemanticTree;

	bool Translate = false;
	std::uint16_t TargetLanguage = 0; // 0: the engine's own

	// What results contain.
	bool ExportSemantemes = false;
	bool ExportGrammaticalInfo = false;
	bool KeepAllLexicalVariants = false;
	bool MatchCollocations = false;
	// Of a syntactic graph: how many structures, and how much worse than the best one, in decimal orders.
	std::int32_t MaxStructuresCount = 1;
	double StructureQualityThreshold = -100;

	bool TwoPass = false; // look again at sentences whose words mean something else in this text
	bool NormalizeExportedSentence = false;

	// For people who write grammars: what the steps before the result thought.
	bool ExportGenericConstituents = false;
	bool ExportIntermediateConstituents = false;
	bool ExportMatchedEllipsisTemplates = false;

	bool AttachLexicalResult = false; // the words of a sentence, with every way to read them
	bool ReservedFlag = false;        // only kept in archives
	TAnalysisMode AnalysisMode = AM_Normal;
};

} // namespace SembraEngine
