#pragma once

#include "dictionary/statistics/CapitalizationStatistics.h"
#include "dictionary_writer/Lexemes.h"

namespace DictionaryWriter {

class CStatistics;

// How words are written, for CCapitalizationStatistics.
class CCapitalization {
public:
	struct CPenalties {
		CQuality Lowercase = {};
		CQuality Uppercase = {};
		CQuality Propercase = {};
		CQuality Mixedcase = {};
	};

	// What is listed for a lexeme only counts if its part of speech is listed, too.
	struct CPartOfSpeech {
		TGrammeme PartOfSpeech;
		TLemmaCapitalization Lemma;
		CPenalties Penalties;
	};
	std::vector<CPartOfSpeech> PartsOfSpeech;

	struct CMeaning {
		const CClassDescription* Class;
		CPenalties Penalties;
	};
	struct CLexeme {
		const CLexemeDescription* Lexeme;
		CPenalties Penalties;
		std::vector<CMeaning> Meanings = {};
	};
	std::vector<CLexeme> Lexemes;

	void Write(CImage& image, CStatistics& statistics) const;

private:
	CLabel addLexemes(CImage& image) const;
	CLabel addPartsOfSpeech(CImage& image) const;
};

// How long the texts are that special lexemes stand for.
class CSpecialLexemeLengths {
public:
	std::vector<CQuality> Penalties; // by length, from 0; the last one holds for all longer texts

	struct CRange {
		int FirstLength;
		CQuality Attraction;
	};
	struct CLexeme {
		const CLexemeDescription* Lexeme;
		std::vector<CRange> Ranges; // ascending, from 1
	};
	std::vector<CLexeme> Lexemes;

	void Write(CImage& image, CStatistics& statistics) const;
};

} // namespace DictionaryWriter
