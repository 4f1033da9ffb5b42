#pragma once

#include "TaggedText.h"
#include "lexical/graph/LexicalNGrammCalculator.h"
#include "lexical/graph/LexicalStructure.h"

// One of the things that a word of the text may be, to the engine.
struct CWordReading {
	const CLexicalSegment* Segment;
	const CLexeme* Lexeme;
	CGrammarValueSet Grammar;
	bool IsName;      // say the tags
	int Agreement;    // with the tags
	CQuality Quality; // as the engine rates it so far
};

// All readings of a tagged word, the one first that its tags name. None if the engine cuts the text elsewhere.
std::vector<CWordReading> FindReadings(const CLexicalStructure& text, const CTaggedSentence& sentence,
                                       const CTaggedWord& word, const CSemanticDictionary& dictionary);
