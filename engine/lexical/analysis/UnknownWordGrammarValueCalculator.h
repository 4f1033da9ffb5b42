#pragma once

#include "base/OrderedMap.h"
#include "lexical/graph/LexicalStructure.h"
#include "lexical/models/DictionaryContext.h"

// What the morphology says about one text.
struct CUnknownWordAnalyses {
	bool IsPredicted = false; // from the ending
	CArray<Morphology::CWordAnalysisPtr> Analyses;
	CArray<CUnicodeString> NormalisedLemmas; // of each analysis; empty until it is needed
};

// All occurrences of one text in one class of unknown words. The first decides for them all.
struct CUnknownWordGroup {
	CShortArray<CLexicalSegment*, 8> Segments;
	CUnknownWordAnalyses* Analyses = nullptr;
	CDynamicBitSet Marked; // the analyses that are chosen
};

// Gives lemmas and grammar values to words that the dictionary lacks, and to those of its words that the morphology
// lacks. Where only the ending tells, the forms of a word in the text decide together what its lemma is.
class CUnknownWordGrammarValueCalculator {
public:
	using CGroups = COrderedMap<CUnicodeString, CUnknownWordGroup>; // by text

	// The context must have a convertor.
	CUnknownWordGrammarValueCalculator(CLexicalStructure& structure, const LexicalAnalyser::CDictionaryContext& context,
	                                   bool morphologyFlag, bool keepMorphologyGrammarValues);

	void Calculate();

private:
	using CAnalysis = Morphology::IWordAnalysis;
	using CIndexes = CShortArray<int, 16>;
	using CHypothesis = std::pair<std::u16string_view, std::u16string_view>; // a lemma and a way to inflect it
	enum class TRareForms { Skip, Include };

	CLexicalStructure& Structure;
	const LexicalAnalyser::CDictionaryContext& Context;
	const bool MorphologyFlag;
	const bool KeepMorphologyGrammarValues;
	CStringMap<CUnknownWordAnalyses> AnalysesCache[2]; // the second has the predicted ones
	COrderedMap<CUnicodeString, CGroups> UnknownWords; // by class

	CUnknownWordAnalyses& GetAnalyses(const CUnicodeString& text, bool isPredicted);
	void PredictAnalyses(std::u16string_view text, std::uint32_t flags,
	                     CArray<Morphology::CWordAnalysisPtr>& analyses) const;
	TGrammeme getPartOfSpeech(const CAnalysis& analysis) const;
	bool suitsSomeLexeme(const CAnalysis& analysis, std::span<const CLexeme* const> lexemes) const;
	int AddAnalysisGrammarValues(const CAnalysis& analysis, CLexicalSegment& segment, TRareForms rareForms) const;

	void CollectUnknownWords();
	bool markDictionaryAnalyses(const CLexicalSegment& word, CUnknownWordGroup& group);
	void MarkPredictedAnalyses(const CLexicalSegment& word, CUnknownWordGroup& group);
	CLexicalStructure::CArcs CollectCompetitors(const CLexicalSegment& word) const;

	void VoteOnLemmas(CGroups& groups);
	CHypothesis getHypothesis(CUnknownWordAnalyses& analyses, int index) const;

	// Lexemes that wait for the morphology
	enum class TSpelling { Other, Exact, Corrected };
	TSpelling compareSpelling(const CAnalysis& analysis, std::u16string_view spelling) const;
	void ProcessWaitingSegment(CLexicalSegment& word);
	bool ResolveByWaitingLexemes(CUnknownWordGroup& group, std::span<const int> sorted);
	void CreateWaitingLexemeSegment(const CUnknownWordGroup& group, std::span<const CLexeme* const> lexemes,
	                                std::span<const int> analyses, CArray<CLexicalSegmentPtr>& words) const;
	void replaceSegments(CUnknownWordGroup& group, CArray<CLexicalSegmentPtr>& words);

	void AssignGrammarValues();
	void AssignGroupGrammarValues(const CUnknownWordGroup& group);
	bool FillSegmentFromAnalyses(CLexicalSegment& segment, const CUnknownWordAnalyses& analyses,
	                             const CDynamicBitSet& marked) const;
	bool hasPathBeside(const CLexicalSegment& segment) const;

	// Endings behind a hyphen or an apostrophe
	void AddExtendedSegments(const CLexicalSegment& word, bool isPredicted);
	void addExtendedSegment(const CLexicalSegment& word, int end, bool isPredicted);
	std::optional<int> FindNextExtensionEnd(int origin, int start) const;
};
