#pragma once

#include "base/ThinArray.h"
#include "dictionary/grammar_values/GrammarValueSet.h"
#include "foundation/FixedPoint.h"
#include "lexical/graph/SegmentKinds.h"
#include "sembra/LexicalGraph.h"

class CBracketedConstruction;
class CLexeme;
class CSemanticClass;

using SembraEngine::CTextCapitalizations;
using SembraEngine::CWordCaseTypes;

// What is known about one reading of a stretch of text, wherever such readings are kept.
class CLexicalReading : public CManaged {
public:
	struct CGrammarValueNGrammQuality {
		CDynamicBitSet GrammarValueSets; // which of them the quality is for
		CQuality Quality;
	};

	CThinArray<CGrammarValueSet> GrammarValueSets; // one for each variant
	CThinArray<CUnicodeString> MorphologyLemmas;
	CThinArray<std::int32_t> MorphoLemmaIndices; // for each grammar value set its place in MorphologyLemmas

	CThinArray<const CBracketedConstruction*> BracketedConstructions;
	CTextCapitalizations BracketedConstructionsCapitalization;

	CQuality SpellingCorrectionCost;
	CQuality ContextProperNameQuality;

	// Found by the evaluation.
	CQuality NGrammQuality;
	CThinArray<CGrammarValueNGrammQuality> GrammarValueNGrammQualities;

	// What every step looks at comes last: so it shares a cache line or two with the kind, which a segment has first.
	CUnicodeString MorphoLemma; // as the morphology gives it
	CArray<const CLexeme*> Lexemes;
	CUnicodeString Lemma; // as the dictionary has it, or a class of words: "#Number"
	CUnicodeString Text;

	CWordCaseTypes CaseTypes;
	CWordCaseTypes ClassifyingCaseTypes; // say what kind of word the lemma is
	std::uint32_t Punctuators = 0;       // numbers of dictionary punctuators, as bits

	// Positions in the document. The internal ones leave out separators that an overlay wraps.
	int Begin = 0;
	int End = 0;
	int InternalBegin = 0;
	int InternalEnd = 0;

	bool IsRare = false;
	bool IsCompositeFallback = false;
	bool IsSureGrammatical = false;
	bool IsCompositePartOnly = false;
	bool IsCompositePartChecked = false; // as a part of a longer word
	bool LeftCompositePart = false;
	bool RightCompositePart = false;
	bool IsSpelledIncorrectly = false;
	bool IsMainSentence = false;     // a bracketed phrase that is a sentence of its own
	bool IsPseudolemmatized = false; // the lemma is a guess
	bool IsWaitingForMorphology = false;

	CGrammarValueSet GetGrammarValuesUnion() const { return CGrammarValueSet::UnionOfArray(GrammarValueSets); }

protected:
	CLexicalReading() = default;
	CLexicalReading(int begin, int end) : Begin(begin), End(end), InternalBegin(begin), InternalEnd(end) {}
	CLexicalReading(const CLexicalReading&) = default;
	CLexicalReading& operator=(const CLexicalReading&) = delete;
	~CLexicalReading() = default;

	// Takes over lexemes, grammar and marks of a reading that is the same word, and answers true; false, and no change,
	// when it is not. Of two that are not equally rare, both must say the same; the result is not rare then.
	bool tryMerge(const CLexicalReading& other);

private:
	bool isSameWord(const CLexicalReading& other) const;
	void addVariants(const CLexicalReading& other);
};

// One reading of one stretch of a text: a word with its lemma and grammar, a number, a punctuator, a blank, or a phrase
// that lies over such segments. Models fill a segment and hand it to a lexical structure.
class CLexicalSegment : public CLexicalReading {
public:
	struct CLexicalClass {
		const CSemanticClass* Class;
		CQuality Quality;
	};

	TLexicalSegmentKind Kind = {}; // stays as it is once a lexical structure has the segment
	int Id = -1;                   // given by the lexical structure, ascending; not to copies
	// Kept where no dictionary tells what they mean.
	CThinArray<Morphology::CGrammarValue> MorphologyGrammarValues;

	// Found by the evaluation. Copies have nothing of what it finds.
	CThinArray<CLexicalClass> LexicalClasses;
	CThinArray<CQuality> LexemeQualities;

	CLexicalSegment() = default;
	CLexicalSegment(TLexicalSegmentKind kind, int begin, int end) : CLexicalReading(begin, end), Kind(kind) {}
	CLexicalSegment(const CLexicalSegment& other);
	CLexicalSegment& operator=(const CLexicalSegment&) = delete;

	bool IsWordLike() const { return IsWordLikeKind(Kind); }
	bool IsOverlay() const { return IsOverlayKind(Kind); }
	bool IsSeparator() const { return IsSeparatorKind(Kind); }
	bool IsWord() const { return !IsOverlay() && !IsSeparator(); } // or a number, a name, whatever stands for a word

	// Takes over the readings of an equivalent segment and answers true; the other one may be deleted then.
	bool TryMerge(const CLexicalSegment& other);

	bool IsUnknownOrMisspelled() const;
	bool HasOnlyIdiomaticLexemes() const;
	// Whether a lexeme means something by itself, not only as a part of longer idioms.
	bool HasLexemeWithOpenLexicalClass() const;
	SembraEngine::TLexicalWordType GetPublicType() const;
	// Appends readings of the same text without its last character: those of the segment itself, and before them one
	// with further lexemes if the shorter text has them.
	void CreateVariantsWithoutLastCharacter(const CSemanticDictionary* dictionary,
	                                        CArray<std::unique_ptr<CLexicalSegment>>& variants) const;
	// What debug output calls the segment.
	CUnicodeString GetDisplayName(const CGrammarValueSet& grammarValuesUnion = {}) const;

	// Stores or loads the segment.
	void Serialize(CArchive& archive, const CSemanticDictionary& dictionary);
	// Without a title it is the display name.
	void WriteToXmlLog(CXmlLog& log, const CSemanticDictionary* dictionary,
	                   std::optional<std::u16string_view> title = {}) const;
};

using CLexicalSegmentPtr = std::unique_ptr<CLexicalSegment>;

// Merges equivalent segments into earlier ones; the first also lets plain readings take in rare ones.
void MergeEquivalentSegments(CArray<CLexicalSegmentPtr>& segments);
void MergeIntoEarlierSegments(CArray<CLexicalSegmentPtr>& segments);

// Merges the grammar value sets of each lemma. The sets of a lemma are expected to stand together.
void CompactGrammarValueSetsByLemma(CThinArray<CGrammarValueSet>& sets, CThinArray<std::int32_t>& lemmaIndices);

// Does the set leave a value in every category that the lexeme's grammemes restrict?
bool LexemeFitsGrammarValueSet(const CLexeme& lexeme, const CGrammarValueSet& set);

// "WCT_Proper, WCT_Lower"
CUnicodeString CapitalizationSetToString(CWordCaseTypes caseTypes);

// A node with all that the dictionary says about each; nothing for none.
void WriteBracketedConstructions(CXmlLog& log, std::span<const CBracketedConstruction* const> constructions);
