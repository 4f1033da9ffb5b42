#pragma once

#include "lexical/graph/LexicalStructure.h"
#include "lexical/models/DictionaryContext.h"

// Not in the structure yet. None when there is a dictionary and it has no lexeme for the expanded text.
CLexicalSegmentPtr MakeAcronym(const LexicalAnalyser::CDictionaryContext& context, int begin, int end,
                               std::u16string_view text, std::u16string_view expandedText);

// Finds acronyms by the way they are written ("B2B", "McD", "XL"), and the grammar of their endings ("PCs").
class CAcronymProcessor {
public:
	CAcronymProcessor(const LexicalAnalyser::CDictionaryContext& context, CLexicalStructure& structure,
	                  bool hasModelDetails)
		: context(context), structure(structure), hasModelDetails(hasModelDetails)
	{
	}

	void LemmatizeAcronyms();
	void LemmatizeAcronym(CLexicalSegment& acronym) const;
	void MarkNewAcronyms();
	// Acronyms with nothing but spaces between them may be one.
	void JoinAcronymChains();

private:
	struct CAcronymCandidate {
		int End;
		CWordCaseTypes CaseTypes = {};
		std::u16string_view Text = {};
	};

	const LexicalAnalyser::CDictionaryContext& context;
	CLexicalStructure& structure;
	const bool hasModelDetails;
	CArray<CTextCapitalizations> bracketCapitalizations; // by position; made on first use

	// Each replaces the candidate by a longer one, if it finds one.
	void FindUpperCaseRun(int position, CAcronymCandidate& candidate) const;
	void FindMixedCaseWord(int position, CAcronymCandidate& candidate) const;
	void FindRomanNumberWord(int position, CAcronymCandidate& candidate) const;
	void FindSingleLetter(int position, CAcronymCandidate& candidate) const;

	bool IsOrdinaryOneLetterWord(std::u16string_view text) const;
	bool isDashAndWordAt(int position) const;
	bool hasBetterReading(int begin, int end) const;
	bool areCapitalsExpected(int begin, int end);
	void BuildBracketCapitalizationMap();
	void addAcronym(int position, const CAcronymCandidate& candidate);
	void ConvertToUnknownName(CLexicalSegment& word) const;

	const CLexicalSegment* FindLongestAcronym(int position) const;
	int joinChain(const CLexicalSegment& first);
};
