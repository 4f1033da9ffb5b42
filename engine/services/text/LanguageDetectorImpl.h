#pragma once

#include "foundation/XmlLog.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "sembra/LanguageDetector.h"

// How many words of a text a language has.
struct CWordCounts {
	int Total = 0;
	int InLanguage = 0;
	int Misspelled = 0; // of those in the language

	double GetCoverage() const { return Total != 0 ? static_cast<double>(InLanguage) / Total : 0; }
	double GetWeightedCoverage() const { return Total != 0 ? (InLanguage - 0.5 * Misspelled) / Total : 0; }
	int GetMissing() const { return Total - InLanguage; }
	void Add(const CWordCounts& other)
	{
		Total += other.Total;
		InLanguage += other.InLanguage;
		Misspelled += other.Misspelled;
	}
};

struct CLanguageMatchInfo {
	std::uint16_t Language;
	CWordCounts Counts = {};
	CArray<CUnicodeString> NotAlphabetWords = {}; // that the language lacks; only for a log
};

// Filters narrow the candidates down: first by letters, then by sequences of three letters, and at last by the words
// that the lexical analysis knows, which costs most. Each compares the languages with the one that fits best.
class CLanguageDetector final : public SembraEngine::ILanguageDetector {
public:
	using CLanguages = CArray<std::uint16_t>;
	using CLanguageShares = CSortedMap<std::uint16_t, double>;

	CLanguageDetector();

	void SetLanguages(std::span<const std::uint16_t> newLanguages) override
	{
		loadLanguages(newLanguages, isSymbolsOnly);
	}
	void SetStrictMatch(bool isOn) override { isStrictMatch = isOn; }
	void SetSymbolsOnly(bool isOn) override;
	CLanguages DetectLanguages(const Text::ITextDocument& document) override;
	CLanguageShares DetectLanguageShares(const Text::ITextDocument& document) override;
	void SetOpenLogInViewer(bool isOn) override { isLogOpenedInViewer = isOn; }

private:
	using CTexts = CArray<CUnicodeString>;
	using CWordList = CSortedMap<CUnicodeString, int>; // how often each one occurs
	using CMatches = CArray<CLanguageMatchInfo>;
	using CStructures = CArray<CLexicalStructure*>;

	struct CLanguageInfo {
		CUnicodeSet Symbols; // that words may consist of
		// None when letters alone decide.
		CPtr<const Morphology::ILanguage> Morphology;
		std::unique_ptr<CLexicalAnalyser> Analyser;
	};

	CSortedMap<std::uint16_t, CLanguageInfo> languages;
	CUnicodeSet separators; // between words, and some letters: see isSeparator
	const CUnicodeSet cjkLetters;
	bool isStrictMatch = false;
	bool isSymbolsOnly = false;
	bool isLogOpenedInViewer = false;

	void loadLanguages(std::span<const std::uint16_t> newLanguages, bool areSymbolsEnough);
	CLanguages getLanguages() const;

	// Texts and their words
	bool isSeparator(char16_t character) const;
	CWordList collectWords(const CTexts& texts) const;

	// Filters leave those candidates that may be right, best first.
	void detectLanguages(const CTexts& texts, CLanguages& candidates, CXmlLog& log) const;
	void filterLanguagesByWords(const CTexts& texts, CLanguages& candidates, CXmlLog& log) const;
	void filterLanguagesBySymbols(const CWordList& words, CLanguages& candidates, CXmlLog& log) const;
	void filterLanguagesByTrigrams(const CWordList& words, CLanguages& candidates, CXmlLog& log) const;
	void filterLanguagesByDictionaryWords(const CTexts& texts, CLanguages& candidates, CXmlLog& log) const;
	void pruneByDictionaryWords(CMatches& matches, CXmlLog& log) const;
	bool isRejectedMatch(const CWordCounts& candidate, const CWordCounts& best, double margin) const;
	bool isRejectedDictionaryMatch(const CWordCounts& candidate, const CWordCounts& best) const;
	bool lacksTooMuch(const CWordCounts& candidate, const CWordCounts& best,
	                  double (CWordCounts::*getCoverage)() const) const;

	// Shares
	void detectBlockLanguages(const CTexts& texts, CLanguageShares& shares) const;
	CLanguages rankByDictionaryCoverage(const CStructures& structures) const;
	void chooseWordLanguages(CStructures& structures, int position, const CLanguages& candidates) const;
	double rateWord(const CLexicalStructure& structure, int position) const;
};

// Of the ways to read a text, the one that takes what is known best and longest each time.
CWordCounts countLexicalWords(const CLexicalStructure& structure);
