#pragma once

#include "lexical/sentences/SentenceFindingContext.h"
#include "lexical/sentences/TextIntervals.h"

class CTextInterval;

// Divides a text into sentences. They become bracketed phrases of its lexical structure: segments that are marked as
// main sentences, one behind the other with only blanks between them. Where several divisions are equally good, there
// are several such chains.
class CBracketedConstructionsFinder {
public:
	explicit CBracketedConstructionsFinder(const CSentenceFindingContext& context);

	void FindBrackets();

private:
	const CSentenceFindingContext& context;
	CConstructionSet constructions; // those that the lexical structure is not searched for otherwise

	void divide(CTextRange range) const;
	void penalizeLineBreaksInSentences(const CTextInterval& interval) const;
};
