#pragma once

#include "dictionary/grammar_values/GrammarCategories.h"
#include "modules/word_break/WordBreak.h"

class CEngineDebugInfoIni;
class CSemanticDictionary;

// Models that find the words of Japanese, which writes no spaces. They are loaded when an engine is first set up for
// that language, and dropped when it gets another one; options that change in between change nothing. An error in
// loading leaves the holder empty.
class CWordBreakModelHolder {
public:
	// None unless the language is Japanese.
	WordBreakNN::IModule* Module() const { return module.Get(); }
	// There is one with every module. It is not loaded, and finds no words, if the dictionary has none.
	WordBreakNN::IWordBreakModel* Model() const { return model.Get(); }
	bool IsInitialized() const { return static_cast<bool>(module); }
	bool HasLoadedModel() const { return model && model->IsLoaded(); }

protected:
	CPtr<WordBreakNN::IModule> module;
	CPtr<WordBreakNN::IWordBreakModel> model;

	void release();
};

// Chooses among the candidate words of a sentence.
class CWordBreakNNHolder : public CWordBreakModelHolder {
public:
	void Initialize(std::uint16_t language, const CSemanticDictionary& dictionary, const CEngineDebugInfoIni& options);

	// Where reports and training data go.
	const CUnicodeString& LogFilePath() const { return logFilePath; }

private:
	CUnicodeString logFilePath;
};

// Proposes words that the dictionary lacks, each with its part of speech.
class CPspBorderHolder : public CWordBreakModelHolder {
public:
	void Initialize(std::uint16_t language, const CSemanticDictionary& dictionary, const CEngineDebugInfoIni& options);
};

// The switches of both models stand in the section of the lexical analysis.
bool IsWordBreakOptionOn(const CEngineDebugInfoIni& options, std::u16string_view key);

// How the word-break model knows a grammeme.
CUnicodeString GetGrammemeFeatureName(const CSemanticDictionary& dictionary, TGrammeme grammeme);
inline std::int32_t GetGrammemeFeatureId(TGrammeme grammeme) { return grammeme + WordBreakNN::FirstGrammemeFeature; }
