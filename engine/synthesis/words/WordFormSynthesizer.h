#pragma once

#include "base/OrderedMap.h"
#include "modules/morphology/Morphology.h"
#include "synthesis/words/TargetLexicalStructure.h"

class CGrammarValueConvertor;
class CSemanticDictionary;

// Ways to inflect the words of some nodes that no dictionary has.
using CLemmaVariants = COrderedMap<const CConstituent*, CArray<Morphology::CParadigmPtr>>;

// Gives the words of a target sentence their lexemes and their texts: the form that the grammar value of the node asks
// for. Words that the target language lacks are rewritten, translated or transliterated.
class CWordFormSynthesizer {
public:
	const CLemmaVariants* LemmaVariants = nullptr;

	// Without a source language there is nothing to transliterate from.
	CWordFormSynthesizer(const CGrammarValueConvertor& convertor, std::uint16_t sourceLanguage);

	// Leaves a node only the grammar value of the form that is going to be written. False when nothing was open.
	bool SettleForm(CConstituent& node) const;
	// The next word, which may be missing, has its text already: it decides between "a" and "an".
	void SynthesizeWordText(CTargetWord& word, const CTargetWord* next) const;
	void ApplyCapitalization(CTargetWord& word) const;

private:
	using CForms = CArray<Morphology::CWordAnalysisPtr>; // the best first
	using CParadigms = CArray<Morphology::CParadigmPtr>;
	using CGrammarValue = Morphology::CGrammarValue;
	using TCaseType = Morphology::TWordCaseType;
	enum class TRole : bool { Whole, InCompound };

	const CGrammarValueConvertor& convertor;
	const CSemanticDictionary& dictionary;
	const Morphology::ILanguage& morphology;
	const std::uint16_t sourceLanguage;
	const bool isTransliterationEnabled;

	// ---- Lexemes and forms: WordFormSynthesizer.cpp

	CArray<const CLexeme*> getCandidates(const CTargetWord& word, const CTargetWord* next) const;
	void copySourceText(CTargetWord& word) const;
	CForms GenerateWordForms(CTargetWord& word, TRole role) const;
	void setTextOfLexeme(CTargetWord& word, const CGrammarValue& wanted, TRole role) const;
	CForms findForms(const CTargetWord& word, const CGrammarValue& wanted, TRole role) const;
	void forceForm(CTargetWord& word, const CGrammarValue& wanted) const;
	bool chooseReadyForm(CTargetWord& word, const CGrammarValue& wanted) const;

	// ---- Words of several parts: CompoundWords.cpp

	void joinParts(CTargetWord& word, CForms& forms) const;
	int joinPartsOfSide(std::span<const std::unique_ptr<CTargetWord>> parts, bool isLeft, CForms& forms) const;
	CForms joinPart(CTargetWord& part, bool isLeft, const CForms& forms) const;
	CForms JoinCompoundForms(const CForms& first, const CForms& second, Morphology::TCompoundHead side,
	                         char16_t joiningCharacter) const;
	void appendSeparateParts(CTargetWord& word, int firstLeft, int firstRight) const;

	// ---- Words that the language lacks: UnknownWords.cpp

	bool ConvertSourceWord(CTargetWord& word) const;
	void TranslateUnknownWord(CTargetWord& word, const CGrammarValue& wanted) const;
	void dropCapitalOfSentence(CTargetWord& word) const;
	CUnicodeString translateLemma(const CUnicodeString& lemma) const;
	bool Transliterate(const CUnicodeString& text, CUnicodeString& result) const;
	CUnicodeString InflectUnknownWord(const CUnicodeString& text, const CGrammarValue& wanted,
	                                  TCaseType caseType) const;
};
