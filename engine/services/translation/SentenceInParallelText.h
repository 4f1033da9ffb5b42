#pragma once

#include "base/DynamicBitSet.h"
#include "context/TextMarkup.h"
#include "sembra/TextDocument.h"
#include "synthesis/words/TargetLexicalStructure.h"

class CSentenceAnalysisStatistics;

inline constexpr char16_t EmbeddedObject = u'\uFFFC'; // stands for a picture or the like
inline bool IsBlankOrObject(char16_t character) { return IsUnicodeSpace(character) || character == EmbeddedObject; }

// The text of a page that is analysed may differ from that of the document: markup is taken out of it, and signs are
// replaced. The target holds a copy of the page until it is translated; there only the markup is gone.
struct CPagePositions {
	const CTextPositionMap& Text; // from the document to the analysed text; both maps are empty where nothing differs
	const CTextPositionMap& Copy; // from the document to the copy

	int ToCopy(int documentOffset) const
	{
		return Copy.IsEmpty() ? documentOffset : Copy.GetNewPosition(documentOffset);
	}
};

// What all sentences of a page need when they are written.
struct CPageWriting {
	using CSentenceIds = CHashMap<const CSentenceAnalysisStatistics*, int>;

	Text::ITextDocument& Source;
	Text::ITextDocument& Target;
	CPagePositions Positions;
	const CSentenceIds& Ids;
	bool IsUpdate;
};

// What a user may choose for a word.
struct CWordTranslationVariants {
	CArray<CTargetWord::CVariant> Variants;
	CUnicodeString Transliteration;
	CUnicodeString SourceText;
	CUnicodeString SourceLemma;
	std::int32_t SourcePartOfSpeech = 0;
};

// A sentence of a page with its translation, which outlives the analysis and takes the place of its copy in the target
// document in the end.
class CSentenceInParallelText {
public:
	static constexpr int UnknownWordCount = -1;

	int SourceBegin = 0; // in the document
	int SourceEnd = 0;
	int ConvertedSourceBegin = 0; // in the analysed text
	int ConvertedSourceEnd = 0;
	CUnicodeString SourceText;                                      // as it was analysed
	CArray<Text::CTargetTextSegment> TextSegments;                  // spans count from the begin of the sentence
	CArray<std::unique_ptr<CWordTranslationVariants>> WordVariants; // one for each segment, or none
	TextAttributes::CSentenceFlags Flags;
	const CSentenceAnalysisStatistics* Statistics = nullptr; // lives on the page; may be missing
	int WordCount = UnknownWordCount;
	CUnicodeString TMBaseName;
	CDynamicBitSet UserTranslationSegments; // those that the dictionary itself translates

	CSentenceInParallelText() = default; // to be loaded
	// A sentence of the analysed text, which is not translated yet.
	CSentenceInParallelText(int begin, int end, std::u16string_view text, const CTextPositionMap& positionMap);

	// Both may be missing. Without a translation the copy of the source stays.
	void SetFromTargetLexicalStructure(const CTargetLexicalStructure* structure,
	                                   const CSentenceAnalysisStatistics* statistics);
	CUnicodeString GetTargetText() const;

	// Puts the translation in place of the copy that begins here, and links the two texts. Answers where it ends.
	int WriteToText(const CPageWriting& page, int targetBegin) const;

	void Serialize(CArchive& archive);
	void WriteToXmlLog(CXmlLog& log) const;
};
