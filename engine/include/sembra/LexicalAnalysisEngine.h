#pragma once

#include "sembra/EngineProgressCallback.h"
#include "sembra/LexicalGraph.h"
#include "sembra/Topic.h"

namespace SembraEngine {

struct CLexicalAnalysisSettings {
	bool SegmentationOnly = false; // words without their grammar
	bool FindSentences = true;
	bool FindProperNames = true;
	bool AllowDebugMarkup = false; // a text that begins with "#" may say how it is to be analysed
	bool DictionaryFree = false;   // words are what the morphology knows
	bool ExtendedSemanticSegments =
		false; // name objects of the dictionary by its own numbers: faster, not to be stored
	bool KeepSingleSentenceChain = false;
	bool ModelsUseDictionary = true;
	bool MorphologyFlag = true; // accents and capitals must be as the morphology has them
	bool SpellingCorrection = false;
	bool FullAnalysis = true;
	bool NoDictionaryConstructions = false; // sentences end where they do in any language
	bool ModelDetails = false;
	bool UseEngineContext = false;     // rates the readings; a dictionary needs it
	bool DetailedSegments = false;     // with grammar values
	bool SecondEvaluationPass = false; // looks for commas that were left out
};

// Cuts documents of one language into words and sentences. Created as "Sembra.ILexicalAnalysisEngine"; it must be
// initialised before it is asked for anything else, and serves one thread at a time.
class ILexicalAnalysisEngine : public virtual IObject {
public:
	virtual CUnicodeString GetVersion() const = 0;

	// The host object is for the components that find sentences: if it is an ISegmentationRules, no sentence ends
	// behind its abbreviations. It may be none, like the files. A relative path of the settings counts from the folder
	// of the engine's modules.
	void InitializeWithDefaults(std::uint16_t language, bool segmentationOnly, bool dictionaryFree,
	                            const CPtr<IObject>& hostObject = {}, std::u16string_view settingsFile = {},
	                            std::u16string_view userDictionary = {})
	{
		Initialize(language, {.SegmentationOnly = segmentationOnly, .DictionaryFree = dictionaryFree}, hostObject,
		           settingsFile, userDictionary);
	}
	virtual void Initialize(std::uint16_t language, const CLexicalAnalysisSettings& settings,
	                        const CPtr<IObject>& hostObject = {}, std::u16string_view settingsFile = {},
	                        std::u16string_view userDictionary = {}) = 0;
	virtual std::uint16_t GetLanguage() const = 0;

	virtual CArray<CPtr<ITopic>> GetAvailableTopics() const = 0;
	// Without any, an engine that rates readings finds out itself what a text is about.
	virtual void SetSelectedTopics(std::span<const CPtr<ITopic>> topics) = 0;

	// Each changes one of the settings. Those that are said to need a dictionary still do.
	virtual void SetFindSentences(bool isOn) = 0;
	virtual void SetFindProperNames(bool isOn) = 0;
	virtual void SetDebugMarkupEnabled(bool isOn) = 0;
	virtual void SetKeepSingleSentenceChain(bool isOn) = 0;
	virtual void SetUseDictionaryInModels(bool isOn) = 0;
	virtual void SetMorphologyFlag(bool isOn) = 0;
	virtual void SetSpellingCorrectionEnabled(bool isOn) = 0;
	virtual void SetUseEngineContext(bool isOn) = 0; // forgets the selected topics
	virtual void SetDetailedSegments(bool isOn) = 0;
	// What results contain; everything by default.
	virtual void SetSegmentTypes(CEnumSet<TLexicalWordType> types) = 0;
	// Shows each result in the viewer of debug logs.
	virtual void SetOpenLogInViewer(bool isOn) = 0;

	// The lexical graph of a stretch of a document.
	virtual CPtr<ILexicalGLD> Analyze(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                                  const Text::ITextPosition& end, IEngineProgressCallback* progress = nullptr) = 0;
	// The same in pieces: each is as short as the readings of the text allow, and begins with something to read.
	virtual CArray<CPtr<ILexicalGLD>> AnalyzeToResults(const Text::ITextDocument& document,
	                                                   const Text::ITextPosition& begin, const Text::ITextPosition& end,
	                                                   IEngineProgressCallback* progress = nullptr) = 0;
};

} // namespace SembraEngine
