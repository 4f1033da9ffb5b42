/*
 * Holds two constant tables of text: one pairs the name of each creatable class with the interface
 * that it is asked for, the other leads from an older name to a current one. The tables work in
 * sequence: an older name gives a current name, and that gives the interface. The tables contain
 * no code that creates anything, so an entry here has to agree with what the module really
 * registers.
 */
#pragma once

#include <string_view>

namespace SembraEngine {

// What a host can create from the engine module: CreateObject<interface>(name). Names are matched exactly as written.
struct CClassName {
	// Unique in the table. Prefixes follow no single pattern, so a name can't be derived from its
	// interface: ITopicsDetector goes with "SembraEngine::ITopicsDetector", but ILanguageDetector
	// with plain "LanguageDetector".
	std::u16string_view Name;
	// Not unique: ILexicalGLD stands behind two names. Inner qualifiers such as "Text::" are
	// written out, SembraEngine itself is not.
	std::string_view Interface;
};
// The views point to string literals, which live as long as the program, so entries may be copied
// freely.
inline constexpr CClassName ClassNames[] = {
	{u"Sembra.ILexicalAnalysisEngine", "ILexicalAnalysisEngine"},
	{u"Sembra.Engine.LexicalGLD", "ILexicalGLD"},
	{u"Sembra.Engine.MergedLexicalGLD", "ILexicalGLD"},
	{u"Sembra.ILexicalGLDMerger", "ILexicalGLDMerger"},
	{u"SembraEngine.TextDocumentSplitter", "ITextDocumentSplitter"},
	{u"AnalysisEngine", "IAnalysisEngine"},
	{u"IParallelAnalysisEngine", "IParallelAnalysisEngine"},
	{u"SembraEngine.AnalysisResultsChunkReader", "IAnalysisResultsChunkReader"},
	{u"SembraEngine.AnalysisResultsIteratorClass", "IAnalysisResultsIterator"},
	{u"SembraEngine.BleuScore", "IBleuScore"},
	{u"Sembra.Engine.CollocationMatchEngine", "ICollocationMatchEngine"},
	{u"SembraEngine.DebugMarkupChecker", "IDebugMarkupChecker"},
	{u"Sembra.ParallelTextBlock", "Text::ITextAttribute"},
	{u"LanguageDetector", "ILanguageDetector"},
	{u"Sembra.AnalysisResultsConverter", "Deprecated::IAnalysisResultsConverter"},
	{u"Sembra.Engine.INormalFormSynthesizer", "INormalFormSynthesizer"},
	{u"QualityCalcualatorSettings", "IQualityCalculatorSettings"},
	{u"SegmentationRules", "ISegmentationRules"},
	{u"Sembra.Engine.SemanticSentenceDistance", "ISemanticSentenceDistance"},
	{u"SembraEngine.SemanticSentence", "ISemanticSentence"},
	{u"Sembra.Engine.SemanticSentenceMapper", "ISemanticSentenceMapper"},
	{u"Sembra.Engine.ISemanticStructureForSynthesis", "ISemanticStructureForSynthesis"},
	{u"Sembra.Engine.ISemanticObjectNameSynthesizer", "ISemanticObjectNameSynthesizer"},
	{u"Sembra.Engine.IStructureForSynthesis", "IStructureForSynthesis"},
	{u"SembraEngine.TMAnalysisData", "ITMAnalysisData"},
	{u"Sembra.Engine.TextPreProcessor", "ITextPreProcessor"},
	{u"SembraEngine::ITopicsDetector", "ITopicsDetector"},
	{u"TranslationDebugAttribute", "ITranslationDebugAttribute"},
	{u"TranslationEngine", "ITranslationEngine"},
	{u"SembraSpellChecker", "ISpellChecker"},
	{u"Translation", "ITranslation"},
};

// Older names that hosts may still use, and the names that stand for them now.
struct COlderClassName {
	// None of these occurs in ClassNames, so a search there alone misses them.
	std::u16string_view OlderName;
	// Must be spelled exactly like a Name in ClassNames; renaming an entry there means changing it
	// here too.
	std::u16string_view CurrentName;
};
// One step is enough, as no current name is itself an older one:
// "Sembra.LexicalEngine.LanguageDetector" gives "LanguageDetector", which ClassNames pairs with
// ILanguageDetector.
inline constexpr COlderClassName OlderClassNames[] = {
	{u"Sembra.LexicalEngine.LexicalGLD", u"Sembra.Engine.LexicalGLD"},
	{u"Sembra.LexicalEngine.MergedLexicalGLD", u"Sembra.Engine.MergedLexicalGLD"},
	{u"Sembra.LexicalEngine.ILexicalGLDMerger", u"Sembra.ILexicalGLDMerger"},
	{u"Sembra.LexicalEngine.ILexicalAnalysisEngine", u"Sembra.ILexicalAnalysisEngine"},
	{u"Sembra.LexicalEngine.SegmentationRules", u"SegmentationRules"},
	{u"Sembra.LexicalEngine.LanguageDetector", u"LanguageDetector"},
	{u"Sembra.LexicalEngine.TextDocumentSplitter", u"SembraEngine.TextDocumentSplitter"},
};

} // namespace SembraEngine
