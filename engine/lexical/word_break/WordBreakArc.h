#pragma once

#include "lexical/word_break/MarkupWords.h"
#include "modules/word_break/WordBreak.h"

// A candidate word: all segments that cover the same text.
struct CWordBreakArc : CWordInterval {
	CShortArray<CLexicalSegment*, 8> Segments;
	CGrammarValueSet GrammarValues;
	std::uint32_t CharacterClasses = 0; // the numbers of features, as bits

	// What the model says: of the best path that has the arc.
	bool IsRated = false;
	std::int32_t BestRank = INT32_MAX;
	double Score = -10;
	double LogScore = std::numeric_limits<double>::min();
	bool IsIndispensable = false; // the model has found no way through a sentence around it

	// What a markup says.
	bool IsMarkupArc = false;
	bool IsInMarkupRegion = false; // overlaps a marked word that is an arc
	bool IsInMixedRegion = false;  // and one that is none

	explicit CWordBreakArc(CWordInterval span) : CWordInterval(span) {}

	void Add(CLexicalSegment& segment);
	bool IsOnBestPath() const { return BestRank <= 0; }
};

// What the model is told of an arc. The lists keep their room from arc to arc.
class CWordBreakFeatures {
public:
	// Names are for people and for training; they leave out the grammemes that nearly every word has.
	enum class TForm { Ids, Names };

	CArray<std::int32_t> Ids;
	CArray<CUnicodeString> Names;

	explicit CWordBreakFeatures(const CSemanticDictionary& dictionary);

	// Fills one of the lists, and empties the other.
	void CollectArcFeatures(const CWordBreakArc& arc, TForm form);

private:
	const CSemanticDictionary& dictionary;
	const TGrammarCategory typeOfSymbolCategory;

	void AddGrammemeFeatures(const CGrammarValueSet& values, TForm form);
	void addGrammeme(TGrammeme grammeme, TForm form);
};
