#pragma once

#include "lexical/analysis/CapitalizedTextFragment.h"

// Adds names to a lexical structure, beside the words that are there: later stages choose. A name for which the
// dictionary has no lexeme is left out.
class CProperNameSegmentBuilder {
public:
	CProperNameSegmentBuilder(CLexicalStructure& structure, const CSemanticDictionary& dictionary);

	// The fragment as a whole, and those of its words that need a name's reading. Answers the name that spans the
	// fragment afterwards, or none.
	CLexicalSegment* AddUnbracketedNameSegment(const CCapitalizedTextFragment& fragment);
	// Unless the readings that the word has will do.
	void AddUnknownNameForWord(const CCapitalizedTextFragment& fragment, int index);
	void CreateUnknownNameSegment(const CWordLemmatisationInfo& word, SembraEngine::TTextCapitalization capitals);
	void AddFormattedNameSegment(const CCapitalizedTextFragment& fragment);

private:
	using CConstructions = CArray<const CBracketedConstruction*>;

	CLexicalStructure& structure;
	const CSemanticDictionary& dictionary;
	const bool isGerman; // all its nouns are capitalised
	CConstructions unbracketedNameConstructions;
	CConstructions formattedNameConstructions;
	CArray<CGrammarValueSet> unknownNameGrammarValues; // for each lexeme

	void findConstructions();
	void findUnknownNameGrammarValues();
	// Could the word, as it is read already, stand where a name does?
	bool AgreesWithUnknownName(const CWordLemmatisationInfo& word) const;
	bool needsUnknownName(const CCapitalizedTextFragment& fragment, int index) const;
	CLexicalSegmentPtr createSegment(TLexicalSegmentKind kind, std::u16string_view lemma, int begin, int end,
	                                 std::u16string_view text, SembraEngine::TTextCapitalization capitals) const;
	void addOverlay(TLexicalSegmentKind kind, std::u16string_view lemma, const CConstructions& constructions,
	                const CCapitalizedTextFragment& fragment);
};

// The first name, of one word or several, with exactly these ends; or none.
CLexicalSegment* FindNameSegment(const CLexicalStructure& structure, int begin, int end);
