#pragma once

#include "lexical/analysis/CapitalizedTextFragment.h"

// Cuts a lexical structure into the runs of words that may be names. It keeps the words of the fragments that it hands
// out.
class CTextFragmentCollector {
public:
	using CFragments = CArray<CCapitalizedTextFragment>; // in the order of the text

	CTextFragmentCollector(const CSemanticDictionary& dictionary, const CLexicalStructure& structure);

	CFragments CollectCapitalizedFragments();
	CFragments CollectFormattedFragments();

private:
	using TCapitalization = SembraEngine::TTextCapitalization;
	using CWordRun = CShortArray<const CLexicalSegment*, 8>;

	const CSemanticDictionary& dictionary;
	const CLexicalStructure& structure;
	const TGrammeme prefixGrammeme; // may be undefined
	CArray<CArray<CWordLemmatisationInfo>> wordsOfFragments;

	// The current stretch. Every path passes both its ends, so a sentence lies in one.
	int stretchBegin = 0;
	int stretchEnd = 0;
	CArray<TCapitalization> surrounding; // what sentences and brackets ask for at each of its positions
	int firstUnmarked = 0;               // segments from here on have not said it yet

	template <class TAction>
	void forEachStretch(TAction action);

	// Words
	const CLexicalSegment* FindBestWordSegment(int position) const;
	CWordLemmatisationInfo CreateWordLemmatisationInfo(const CLexicalSegment& segment) const;
	void addReading(CWordLemmatisationInfo& word, const CLexicalSegment& reading) const;
	bool isCoveredByShorter(const CLexicalSegment& segment) const;
	CCapitalizedTextFragment createFragment(const CWordRun& run);

	// Titles
	bool isPrefix(const CLexicalSegment& segment) const;
	const CLexicalSegment* findPrefixOrSpace(const CLexicalStructure::CArcs& segments) const;
	bool HasProperNamePrefixBefore(int position) const;
	bool HasProperNamePrefixAfter(int position) const;
	void SetProperNamePrefixFlags(const CCapitalizedTextFragment& fragment) const;
	void PropagateProperNamePrefixes();

	// Capitals
	TCapitalization getSurroundingCapitalization(int position);
	bool hasSingleSegmentAsCore(const CLexicalSegment& segment) const;
	bool isBoundInsideOfWord(const CLexicalSegment& segment) const;
	void MarkSurroundingCapitalization(const CLexicalSegment& segment, TCapitalization capitals);
	void CollectFragmentsInStretch(CFragments& fragments);
	const CLexicalSegment* findFirstWord(int position) const;
	const CLexicalSegment* findContinuation(int position) const;
	void extendRun(CWordRun& run, CTextCapitalizations candidates) const;
	CCapitalizedTextFragment createCapitalizedFragment(const CWordRun& run);

	// Formatting
	int getStyle(int begin, int end) const;
	void collectFormattedFragmentsInStretch(CFragments& fragments);
	const CLexicalSegment* findNextWord(int position) const;
};
