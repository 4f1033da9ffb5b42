#pragma once

#include "lexical/models/LexicalModel.h"

// Numbers in digits, with everything that may stand in them: separators of groups and decimals, ranges, units.
class CNumberModel : public CLexicalModel {
public:
	explicit CNumberModel(CPtr<const CContext> context);

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	const bool IsCJK; // numbers end without a separator
	const bool IsGerman;

	bool canBeginAt(std::u16string_view text, int index) const;
	bool mergeIntoExistingNumber(CLexicalSegment& segment) const;
};

// Ends of numbers, counted from their beginning.
using CNumberEnds = CShortArray<int, 8>;
enum TNumberSyntax : unsigned { NS_Plain = 0, NS_GermanOrdinals = 1, NS_CJK = 2 };

// Answers the length of the longest number that begins the text, 0 when there is none, and adds where shorter ones end:
// "1" in "1,000".
int RecognizeNumber(const LexicalAnalyser::CDictionaryContext& context, std::u16string_view text, CNumberEnds& ends,
                    unsigned syntax);
bool IsNumber(const LexicalAnalyser::CDictionaryContext& context, std::u16string_view text);

// The grammar that a lexeme gives to a word that has no forms; none when its grammemes contradict each other.
CGrammarValueSet BuildLexemeGrammarValueSet(const CSemanticDictionary& dictionary, const CLexeme& lexeme);

// Once a stretch is a number, the signs in it are no punctuators. A comma may remain one: "3,14" may be two numbers.
void DeletePunctuatorsInsideNumbers(const LexicalAnalyser::CDictionaryContext& context, CLexicalStructure& structure,
                                    int begin, int length);
