#pragma once

#include "base/ShortArray.h"
#include "lexical/graph/LexicalSegment.h"
#include "lexical/models/DictionaryContext.h"

// Some characters of a word candidate's text. The parts of a compound that are written together know their neighbours.
struct CWordPart {
	int Begin;
	int End;
	bool IsRightPart = false; // another part ends where this one begins
	bool IsLeftPart = false;  // and the other way round
};

// A stretch of the text that may be a word, and what was found out about it. One record serves for all candidates that
// begin at one position, from the shortest to the longest.
struct CWordCandidate {
	// A part that the dictionary knows only by its own parts.
	struct CCompositeSpan {
		int Begin;
		int End;
		bool IsCapitalized;
	};

	int Start = 0; // a position of the lexical structure
	CUnicodeString Text;
	CArray<std::int32_t> PositionMap; // for each character of Text its distance from Start

	int CoveredLength = 0;              // of Text: the longest word of the dictionary that begins it
	CShortArray<int, 8> SplitPositions; // where compounds of the dictionary may be split
	CShortArray<CCompositeSpan, 4> CompositeSpans;

	CArray<CLexicalSegmentPtr> AcceptedSegments;
	CArray<CLexicalSegmentPtr> PendingSegments; // needed if nothing better is found

	CWordPart Whole() const { return {0, static_cast<int>(Text.size())}; }
	int BeginOf(const CWordPart& part) const { return Start + (part.Begin == 0 ? 0 : PositionMap[part.Begin]); }
	int EndOf(const CWordPart& part) const { return Start + PositionMap[part.End - 1] + 1; }
	// Does the text have nothing between the characters?
	bool IsContinuous(const CWordPart& part) const { return EndOf(part) - BeginOf(part) == part.End - part.Begin; }
};

// Makes lexical segments of what the morphology says about a word: one for each kind of reading, with the lexemes that
// it may stand for. Words that the dictionary lacks become segments of a class of words ("#UnknownWord"); compounds
// become segments of their parts.
class CMorphoWordAnalyser {
public:
	using CContext = LexicalAnalyser::CDictionaryContext;

	explicit CMorphoWordAnalyser(CPtr<const CContext> context) : Context(std::move(context)) {}

	// Options; see the word models.
	bool MorphologyFlag = false; // a word is as it should be, however it is written
	bool DictionaryFreeMode = false;
	bool UseMorphologyLemmas = true; // without a dictionary a word may be its own lemma
	bool SpellingCorrectionsEnabled = true;
	bool KeepMorphologyGrammarValues = false;

	// One analysis of the whole candidate. Answers whether the dictionary has the word.
	bool AnalyseWithMorphology(CWordCandidate& candidate, const Morphology::IWordAnalysis& analysis) const;

	// May there be more to find if the candidate is read as a compound? Then each analysis of that kind is given to
	// AnalyseComposite, which answers whether it led to segments, and AddCompositeFallbacks ends the search.
	bool NeedsCompositeAnalysis(const CWordCandidate& candidate) const;
	bool AnalyseComposite(CWordCandidate& candidate, const Morphology::IWordAnalysis& analysis) const
	{
		bool isPlain = true;
		return AnalyseComposite(candidate, analysis, candidate.Whole(), isPlain);
	}
	// Adds readings as one unknown word where the dictionary knows nothing but the parts.
	void AddCompositeFallbacks(CWordCandidate& candidate) const;

private:
	using CSegments = CArray<CLexicalSegmentPtr>;
	enum TReadings : std::uint32_t { R_KnownWords = 0, R_UnknownWords = 1, R_Numbers = 2 };

	const CPtr<const CContext> Context;

	bool BuildSegments(const CWordCandidate& candidate, const Morphology::IWordAnalysis& analysis,
	                   const CWordPart& part, std::uint32_t readings, CSegments& segments) const;
	bool FillWordSegment(CLexicalSegment& segment, const Morphology::IWordAnalysis& analysis, std::uint32_t readings,
	                     bool& isUnknown) const;
	bool fillNumberSegment(CLexicalSegment& segment, bool isRoman) const;
	bool isRomanNumber(std::u16string_view text) const;
	void keepLexemesOfPartOfSpeech(CLexicalSegment& segment, const Morphology::IWordAnalysis& analysis) const;
	void MarkUnknownWord(CLexicalSegment& segment) const;
	bool canBeAcronym(const CLexicalSegment& segment) const;
	std::u16string_view getUnknownWordClass(std::u16string_view text) const;
	void SplitSegmentByVariants(CSegments& segments, const Morphology::IWordAnalysis& analysis) const;

	void RecordCoverage(CWordCandidate& candidate, const Morphology::IWordAnalysis& analysis,
	                    const CSegments& segments) const;

	// isPlain becomes false where a part is no ordinary word or the parts are joined by a character: then the compound
	// needs no reading as one unknown word.
	bool AnalyseComposite(CWordCandidate& candidate, const Morphology::IWordAnalysis& analysis, const CWordPart& part,
	                      bool& isPlain) const;
	bool AnalyseSplit(CWordCandidate& candidate, const Morphology::WordAnalysisVariant& split, const CWordPart& part,
	                  bool& isPlain) const;
	bool AnalysePart(CWordCandidate& candidate, const Morphology::IWordAnalysis& analysis, const CWordPart& part,
	                 bool& isPlain) const;
	bool canSplitAt(const CWordCandidate& candidate, int leftEnd, int rightBegin, bool isJoined) const;
	void addCompositeSpan(CWordCandidate& candidate, const Morphology::IWordAnalysis& analysis,
	                      const CWordPart& part) const;

	void AddCompositeFallback(CWordCandidate& candidate, const CWordCandidate::CCompositeSpan& span) const;
	enum class TCapitals { Lower, Capitalized };
	void CreateFallbackSegment(CWordCandidate& candidate, const CWordCandidate::CCompositeSpan& span,
	                           TCapitals capitals) const;
};
