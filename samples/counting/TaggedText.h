#pragma once

#include "base/Base.h"

#include <istream>
#include <vector>

// A sentence whose words tell what they are, as treebanks have them: a word a line, with its lemma, its part of speech,
// its other tags, the number of its head, its relation to it, and a "-" where no blank follows.
struct CTaggedWord {
	int Begin; // in the text of the sentence
	int End;
	CUnicodeString Lemma;
	std::string PartOfSpeech;
	std::vector<std::string> Tags; // "Case=Nom"
	int Head;                      // from 1 on; 0 for the root
	std::string Relation;
};

struct CTaggedSentence {
	CUnicodeString Text;
	std::vector<CTaggedWord> Words;
};

// False at the end of the text. An empty line ends a sentence.
bool ReadSentence(std::istream& input, CTaggedSentence& sentence);
