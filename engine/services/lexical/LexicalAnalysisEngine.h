/*
 * Declares an engine that holds one language's dictionary, morphology and analyser beside a set of
 * switches, and turns the stretch between two positions of a document into lexical graphs. Most
 * switches go through one private function that takes the setting as a pointer to member, while a
 * few are written straight into their field. The analysis is split into steps: one yields a
 * structure for the range, one builds a graph from a part of that structure, and one shows
 * structure and graphs together.
 */
#pragma once

#include "context/EngineContext.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "services/analysis/EngineBusyScope.h"

class CLexicalGLDImpl;

// The lexical analysis alone, for a host: what it needs of a language, an analyser, and the way from a document to
// lexical graphs.
class CLexicalAnalysisEngine : public SembraEngine::ILexicalAnalysisEngine {
public:
	using CLexicalAnalysisSettings = SembraEngine::CLexicalAnalysisSettings;
	using CResult = CPtr<SembraEngine::ILexicalGLD>;
	using IProgress = SembraEngine::IEngineProgressCallback;

	CUnicodeString GetVersion() const override { return u"1.29.657.0"; }
	void Initialize(std::uint16_t newLanguage, const CLexicalAnalysisSettings& newSettings,
	                const CPtr<IObject>& newHostObject, std::u16string_view settingsFile,
	                std::u16string_view userDictionary) override;
	std::uint16_t GetLanguage() const override { return language; }
	CArray<CPtr<SembraEngine::ITopic>> GetAvailableTopics() const override;
	void SetSelectedTopics(std::span<const CPtr<SembraEngine::ITopic>> topics) override;

	void SetFindSentences(bool isOn) override { change(&CLexicalAnalysisSettings::FindSentences, isOn); }
	void SetFindProperNames(bool isOn) override { change(&CLexicalAnalysisSettings::FindProperNames, isOn); }
	// Written straight into the settings, unlike the neighbouring switches that go through
	// change().
	void SetDebugMarkupEnabled(bool isOn) override { settings.AllowDebugMarkup = isOn; }
	void SetKeepSingleSentenceChain(bool isOn) override
	{
		change(&CLexicalAnalysisSettings::KeepSingleSentenceChain, isOn);
	}
	void SetUseDictionaryInModels(bool isOn) override { change(&CLexicalAnalysisSettings::ModelsUseDictionary, isOn); }
	void SetMorphologyFlag(bool isOn) override { change(&CLexicalAnalysisSettings::MorphologyFlag, isOn); }
	void SetSpellingCorrectionEnabled(bool isOn) override
	{
		change(&CLexicalAnalysisSettings::SpellingCorrection, isOn);
	}
	void SetUseEngineContext(bool isOn) override;
	void SetDetailedSegments(bool isOn) override { change(&CLexicalAnalysisSettings::DetailedSegments, isOn); }
	// Kept beside the settings, not in them, so code that copies or compares the settings does not
	// see this mask.
	void SetSegmentTypes(CLexicalWordTypeSet types) override { segmentTypes = types; }
	void SetOpenLogInViewer(bool isOn) override { isLogOpenedInViewer = isOn; }

	CResult Analyze(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                const Text::ITextPosition& end, IProgress* progress) override;
	CArray<CResult> AnalyzeToResults(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                                 const Text::ITextPosition& end, IProgress* progress) override;

private:
	// Whatever uses another member stands behind it.
	CPtr<IObject> hostObject;
	// Members are destroyed from the last to the first, so the analyser goes before the context,
	// the convertor, the morphology and the dictionary. Moving a declaration changes that order as
	// well as the order of construction.
	CEngineDebugInfoIni options;
	CSemanticDictionaryPtr dictionary; // none when the analysis does without
	CPtr<const Morphology::ILanguage> morphology;
	std::unique_ptr<CGrammarValueConvertor> convertor;
	std::unique_ptr<CEngineContext> context; // only if the settings say so
	std::unique_ptr<CLexicalAnalyser> analyser;

	std::uint16_t language = 0;
	CLexicalAnalysisSettings settings;
	CLexicalWordTypeSet segmentTypes = AllSegmentTypesMask;
	bool isLogOpenedInViewer = false;
	bool isBusy = false;

	void loadLanguage(std::u16string_view userDictionary);
	void CreateAnalyser(bool useContext);
	void applySettings(const CLexicalAnalysisSettings& newSettings);
	// The pointer to member lets one function serve all these boolean switches:
	// SetFindSentences(true) arrives here as &CLexicalAnalysisSettings::FindSentences and true. A
	// new switch needs a field in the settings and a one-line setter.
	void change(bool CLexicalAnalysisSettings::*setting, bool isOn);

	// The caller owns the structure. Being const, this step leaves the settings and the choice of
	// analyser as they are.
	std::unique_ptr<CLexicalStructure> analyzeRange(const Text::ITextDocument& document,
	                                                const Text::ITextPosition& begin, const Text::ITextPosition& end,
	                                                IProgress* progress) const;
	CPtr<CLexicalGLDImpl> buildGraph(const CLexicalStructure& structure, int begin, int end) const;
	void showResults(const CLexicalStructure& structure, std::span<const CPtr<CLexicalGLDImpl>> graphs,
	                 std::u16string_view nameFormat) const;
};
