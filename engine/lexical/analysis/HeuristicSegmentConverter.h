#pragma once

#include "base/WordSet.h"
#include "lexical/graph/LexicalStructure.h"
#include "lexical/models/DictionaryContext.h"

struct CMainHeader;

// Letters and abbreviations that their neighbours show to be names of things become acronyms: the "a" of "item a)" is
// no article.
class CHeuristicSegmentConverter {
public:
	// The context must have a dictionary.
	CHeuristicSegmentConverter(const LexicalAnalyser::CDictionaryContext& context, CLexicalStructure& structure);

	// Applies all rules. Each sees what the earlier ones have added.
	void Convert();

private:
	enum class TConversion { Replace, Add, AddRare };
	using CAnswers = CHashMap<int, bool>; // whether a number is found from a position

	const LexicalAnalyser::CDictionaryContext& context;
	const CMainHeader& header;
	CLexicalStructure& structure;
	// Where the rules have something to look at.
	CArray<int> abbreviations;
	CArray<int> letters;
	CAnswers numbersAfter;
	CAnswers numbersBefore;

	void findPlaces();
	void ConvertToAcronym(CLexicalSegment* word, TConversion conversion);

	void ConvertAbbreviationsWithoutNumber();
	bool lacksItsNumber(const CLexicalSegment& word);
	bool isNumberLike(const CLexicalSegment& word) const;
	bool HasNumberAfter(int position);
	bool HasNumberBefore(int position);

	const CLexicalSegment* findSign(int position, std::u16string_view signs) const;
	void AddQuotedLetterAcronyms();
	void ConvertLettersBeforeClosingQuote();

	CLexicalSegment* findGrammaticalWord(int position, const CWordSet<2>& texts) const;
	void ConvertEnglishArticleA();
	bool cannotFollowArticle(const CLexicalSegment& segment) const;
	void ConvertRussianLetterA();
};
