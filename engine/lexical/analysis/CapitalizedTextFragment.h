#pragma once

#include "lexical/graph/LexicalStructure.h"

// All readings of one stretch of the text, taken together. It points into the segments, and must not outlive them.
struct CWordLemmatisationInfo {
	int Begin = 0;
	int End = 0;
	std::u16string_view Text;
	CShortArray<const CLexicalSegment*, 4> Readings; // they have the lexemes and grammar values
	CShortArray<std::u16string_view, 4> Lemmas;      // at least one; the first stands for the word

	CWordCaseTypes CaseTypes;            // as it is written
	CWordCaseTypes ClassifyingCaseTypes; // as the dictionary allows

	bool HasNextCompositePunctuator = false;
	bool HasPrevCompositePunctuator = false;
	bool IsEmergency = false;
	bool IsMorphological = false;
	bool IsNumber = false;
	bool CanBeGrammatical = false;
	bool IsRareForm = false;
	bool IsPluralFormInBrackets = false;
	bool CanBeComposite = false; // shorter segments cover it as well

	// Prefixes are titles and the like, on either side of a name: "Dr.".
	bool IsProperNamePrefix = false;
	bool HasProperNamePrefixLeft = false;
	bool HasProperNamePrefixRight = false;

	// Is it written with more capitals than any of its readings has? That is the first sign of a name.
	bool IsLemmaLowerThanForm() const;
	bool IsNextToPrefix() const { return HasProperNamePrefixLeft || HasProperNamePrefixRight; }
};

// A run of words that are capitalised, or formatted unlike their surroundings.
struct CCapitalizedTextFragment {
	using TCapitalization = SembraEngine::TTextCapitalization;

	int Begin = 0;
	int End = 0;
	TCapitalization Capitalization = SembraEngine::TC_AllFirstCap; // or TC_AllCaps
	bool IsBeginingOfTheSentence = false;
	bool IsFullSentence = false; // or all that stands in brackets
	// What the sentence or the brackets around it ask for at its begin.
	TCapitalization SurroundingSentenceCapitalisation = SembraEngine::TC_Normal;
	std::span<CWordLemmatisationInfo> Words; // the collector of the fragment owns them

	explicit CCapitalizedTextFragment(std::span<CWordLemmatisationInfo> words);

	int GetWordCount() const { return static_cast<int>(Words.size()); }
	// Words that are written together count as one.
	int CountWordGroups() const;
	bool CanBreakBefore(int index) const { return !Words[index].HasPrevCompositePunctuator && !Words[index].IsNumber; }
	std::pair<CCapitalizedTextFragment, CCapitalizedTextFragment> SplitAt(int index) const;
	// The lemmas, with what the text has between the words.
	CUnicodeString GetNormalizedText(const CLexicalStructure& structure) const;

	// Does it have capitals that only a name accounts for?
	bool IsStandOut() const;
	// Do the dictionary and the surroundings account for every capital?
	bool IsCapitalizationExplained() const;
	bool HasWordWithLemmaLowerThanForm() const;
	bool HasMarkedPrefixBefore() const { return Words.front().HasProperNamePrefixLeft; }
	bool HasMarkedPrefixAfter() const { return Words.back().HasProperNamePrefixRight; }

private:
	void CalculateCapitalization();
	CWordCaseTypes getImposedCapitals(const CWordLemmatisationInfo& word) const;
};

void WriteWordLemmatisationInfo(CXmlLog& log, const CWordLemmatisationInfo& word);
void WriteCapitalizedTextFragment(CXmlLog& log, const CCapitalizedTextFragment& fragment,
                                  const CLexicalStructure& structure);
