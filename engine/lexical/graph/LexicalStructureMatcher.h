#pragma once

#include "lexical/graph/LexicalStructure.h"

// A stretch of an analysed text, from one position to another.
struct CLexicalStretch {
	const CLexicalStructure& Structure;
	int Begin;
	int End;

	int GetLength() const { return End - Begin; }
};

// Tells how closely two stretches of text agree, word by word. They are aligned twice: by what stands in the text,
// signs included, and by the lemmas of the words.
class CLexicalStructureMatcher {
public:
	CLexicalStructureMatcher(const CLexicalStretch& source, const CLexicalStretch& target)
		: source(source), target(target)
	{
	}

	// The quality of a word on the average: 0 when all are the same, ImpossibleQuality when too much differs.
	CQuality Calculate() const;

private:
	const CLexicalStretch source;
	const CLexicalStretch target;

	template <class TSkip, class TMatch>
	std::int64_t align(TSkip skip, TMatch match) const;
	std::int64_t alignSegments() const;
	std::int64_t alignLemmas() const;
};
