#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"
#include "modules/morphology/Morphology.h"

class CConstituent;
class CLexeme;
class CPunctuator;
class CXmlLog;

// A piece of the target text. It translates a span of the analysed text, if it has one.
struct CTargetLexicalSegment : CManaged {
	static constexpr int NoPosition = -1;

	int SourceBeginTextPos = NoPosition;
	int SourceEndTextPos = NoPosition;
	CUnicodeString Text;
	bool ShouldCopySourceText = false; // the characters of the source span go into the target, not the text
	bool IsEmergency = false;
	bool GeneratedFromTemplate = false;
	bool SaveTemplateCase = false;
	int TemplateBegin = NoPosition;
	int TemplateEnd = NoPosition;

	CTargetLexicalSegment() = default;
	CTargetLexicalSegment(const CTargetLexicalSegment&) = delete;
	CTargetLexicalSegment& operator=(const CTargetLexicalSegment&) = delete;
	virtual ~CTargetLexicalSegment() = default;

	bool HasSource() const { return SourceEndTextPos != NoPosition; }
	// What the debug log calls it; the target text is always Text.
	virtual CUnicodeString GetDisplayText() const;
};

struct CTargetWord : CTargetLexicalSegment {
	// Another translation of the source word, which a user may choose.
	struct CVariant {
		CUnicodeString Text;
		CUnicodeString SourceClassName;
		std::int32_t SourceClassTarvikId = -1;
	};

	const CConstituent* Constituent = nullptr;
	const CConstituent* TemplateConstituent = nullptr;
	const CLexeme* Lexeme = nullptr; // missing where none could be selected
	Morphology::TWordCaseType CaseType = Morphology::WCT_Native;
	CGrammarValueSet GrammarValueSet;
	// Written together with the word, before and behind it.
	CArray<std::unique_ptr<CTargetWord>> LeftCompositeParts;
	CArray<std::unique_ptr<CTargetWord>> RightCompositeParts;
	CArray<CVariant> TranslationVariants;
	CUnicodeString Transliteration;
	CUnicodeString SourceText;

	void MakeFirstLetterSmall(std::uint16_t language);
};

// A punctuation mark or a space.
struct CTargetPunctuator : CTargetLexicalSegment {
	const CPunctuator* Punctuator = nullptr; // missing where only the text is known
	bool IsProtected = false;                // no neighbour suppresses it
	bool IsProtectedExceptByPairs = false;   // only an opening or closing one does
	bool IsSuppressed = false;
	bool IsOpening = false;
	bool IsClosing = false;
	bool SpaceBefore = false;
	bool SpaceAfter = false;
	// The punctuators that vanish beside it, by their numbers.
	std::uint32_t SuppressesLeft = 0;
	std::uint32_t SuppressesRight = 0;

	CUnicodeString GetDisplayText() const override;
};

// A translated sentence: its text, piece by piece, with spaces as pieces of their own.
struct CTargetLexicalStructure : CManaged {
	CArray<std::unique_ptr<CTargetLexicalSegment>> Segments;
	// Of the sentence in the analysed text.
	int SourceBegin = CTargetLexicalSegment::NoPosition;
	int SourceEnd = CTargetLexicalSegment::NoPosition;
	bool IsCorrectlyAnalyzed = false;
	bool IsCorrectlySynthesized = false;
	bool IsExactTMTranslation = false;
	bool IsDifferentialTMTranslation = false;
	bool IsAlternativeTranslation = false;
	CUnicodeString TMBaseName;

	CTargetLexicalStructure() = default;
	CTargetLexicalStructure(CTargetLexicalStructure&&) = default;
	CTargetLexicalStructure& operator=(CTargetLexicalStructure&&) = default;

	CUnicodeString GetText() const;
};

// The debug log. An empty name stands for the usual one.
void WriteTargetLexicalStructureToXml(CXmlLog& log, const CTargetLexicalStructure& structure,
                                      std::u16string_view name = {});
void WriteTargetLexicalSegmentToXml(CXmlLog& log, const CTargetLexicalSegment& segment, std::u16string_view name = {});
void WriteTargetWordToXml(CXmlLog& log, const CTargetWord& word);
