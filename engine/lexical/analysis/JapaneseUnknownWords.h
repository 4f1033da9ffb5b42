#pragma once

#include "lexical/analysis/LexicalAnalyser.h"
#include "modules/word_break/WordBreak.h"

// No model reads the unknown words of Japanese: only the whole text tells where they begin and end.

// Adds the words that the border model of the engine proposes, each as an unknown word of its part of speech.
class CJapaneseUnknownWordGenerator : public CManaged {
public:
	// Takes the model that the current engine has loaded by now, and keeps it. Without one it adds nothing.
	void Initialize(std::uint16_t language);
	void AddUnknownWords(CLexicalStructure& structure, const CSemanticDictionary& dictionary) const;

private:
	CPtr<WordBreakNN::IModule> module;
	CPtr<WordBreakNN::IWordBreakModel> model;
	CPtr<WordBreakNN::IWordBreakProcessor> processor;
	std::array<TGrammeme, WordBreakNN::POS_Count> partsOfSpeech = {};

	void AddUnknownWordSegment(const WordBreakNN::CWordBreakResult& word, CLexicalStructure& structure,
	                           const CSemanticDictionary& dictionary) const;
};

// Katakana spell names and borrowed words, so each run of them may be one. A middle dot stands between two.
void AddKatakanaWords(const CLexicalAnalyser& analyser, CLexicalStructure& structure);
// What no segment covers becomes one word.
void AddUncoveredWords(const CLexicalAnalyser& analyser, CLexicalStructure& structure);
