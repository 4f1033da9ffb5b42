#pragma once

#include "base/Object.h"
#include "base/UnicodeString.h"
#include "sembra/LexicalGraph.h"

#include <climits>

class CXmlLog;

// A piece of the source text.
struct CSourceTextSpan {
	static constexpr int NoPosition = -1;

	int Begin = NoPosition;
	int End = NoPosition;
	CUnicodeString Text;
	// Only for a word: the text of its segment, and that of the form which it was taken for.
	CUnicodeString SegmentText;
	CUnicodeString MorphoLemma;
};

// Where a constituent stands in the source text, and how its word may be rendered when it has no translation.
struct CConstituentTextInfo : CThreadObject<CConstituentTextInfo> {
	// With all its children.
	int RangeBegin = INT_MAX;
	int RangeEnd = INT_MIN;

	CSourceTextSpan Word;
	bool IsBracketed = false;
	bool HasPlainCoreArc = false; // an ordinary or a grammatical word
	bool Transliterate = false;
	bool UseMorphology = false;
	bool UseTranslationsDictionary = true; // that of unknown words
	SembraEngine::TTextCapitalization BracketCapitalization = SembraEngine::TC_Normal;
	std::int32_t PartOfSpeech = 0; // the persistent identifier of the grammeme; -1 for a word without one
	SembraEngine::CWordCaseTypes CaseTypes;

	// Found when the structure is converted: the punctuators around it, and its segment outside the word proper.
	CSourceTextSpan LeftPunctuator;
	CSourceTextSpan RightPunctuator;
	CSourceTextSpan LeadingPart;
	CSourceTextSpan TrailingPart;

	// On the current memory manager, texts included.
	CPtr<CConstituentTextInfo> Clone() const { return MakeObject<CConstituentTextInfo>(*this); }
};

// Two attributes of the node that is open in the debug log.
void WriteSourceTextInfo(CXmlLog& log, const CConstituentTextInfo& info);
