#pragma once

#include "dictionary/statistics/StatisticsTables.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/XmlLog.h"

// How a lemma is written: "dog", "NATO", "McDonald". Special lexemes, such as "#Number", stand for many texts.
enum class TLemmaCapitalization { Lowercase, Uppercase, Mixedcase, SpecialLexeme };

// How a word is written in a text: "dog", "DOG", "Dog", "dOg".
enum class TWordCapitalization { Lowercase, Uppercase, Propercase, Mixedcase };

class CCapitalizationPenalties {
public:
	CQuality GetPenaltyOfType(TWordCapitalization type) const;

private:
	std::int16_t lower;
	std::int16_t proper;
	std::int16_t mixed;
	std::int16_t upper;
};
static_assert(sizeof(CCapitalizationPenalties) == 8);

struct CLexemeCapitalization {
	std::uint32_t Key;     // the lexeme's number
	std::int32_t Variants; // from the start of the map to the penalties of each lexical variant
	CCapitalizationPenalties Penalties;
};

// How likely a word of the dictionary is written in a certain way. The penalties of its part of speech, of the lexeme
// and of what it means are added up.
class CCapitalizationStatistics {
public:
	explicit CCapitalizationStatistics(const CSemanticDictionary& dictionary);

	static TLemmaCapitalization GetLexemeCapitalizationType(const CLexeme& lexeme);

	// None when nothing is known. Then the lexeme's own penalties don't count either.
	const CCapitalizationPenalties* FindPartOfSpeechEntry(TGrammeme partOfSpeech, TLemmaCapitalization type) const;

	// None for a lexeme without a part of speech, too.
	std::optional<CQuality> GetLexemePenalty(const CLexeme& lexeme, TWordCapitalization type) const;
	// For one of its lexical variants, by its place in their list.
	std::optional<CQuality> GetLexicalVariantPenalty(const CLexeme& lexeme, int variant,
	                                                 TWordCapitalization type) const;

	void WriteToXmlLog(CXmlLog& log, const CLexeme& lexeme) const;

private:
	struct CPartOfSpeechEntry {
		std::int16_t Key; // the part of speech and the type of the lemma
		CCapitalizationPenalties Penalties;
	};
	static_assert(sizeof(CPartOfSpeechEntry) == 10);

	const CCompiledHashMap<CLexemeCapitalization>* lexemes; // may be missing
	std::span<const CPartOfSpeechEntry> partsOfSpeech;

	const CLexemeCapitalization* findLexeme(const CLexeme& lexeme) const;
};
