/*
 * Declares a lexical model that is asked for one position at a time through AddSegments.
 * Dictionary words need no further setting, while recorded words take part once
 * SetUserFrequencyStatistics has been given a pointer that isn't null.
 */
#pragma once

#include "dictionary/file/WordTries.h"
#include "lexical/models/LexicalModel.h"

// The user's own words: those that the user dictionary has, and those that the user's texts have often enough to be
// recorded.
class CUserDictionaryWordModel : public CLexicalModel {
public:
	CUserDictionaryWordModel(CPtr<const CContext> context, int morphologyFlag);

	void SetSpellingCorrectionsDisabled(bool isDisabled) override { SpellingCorrectionsDisabled = isDisabled; }
	// The model keeps a bare pointer and doesn't own the statistics, so they must live as long as
	// it uses them; null turns recorded words off.
	void SetUserFrequencyStatistics(const CUserFrequencyStatistics* statistics) override
	{
		UserFrequencyStatistics = statistics;
	}

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	const CUserFrequencyStatistics* UserFrequencyStatistics = nullptr;
	const bool MorphologyFlag;
	// Matters for recorded words alone, and there only while MorphologyFlag is off.
	bool SpellingCorrectionsDisabled = false;

	using TNode = CTrieNode<CUserWordEntry>;
	void AddUserDictionaryWords(int position, CLexicalStructure& structure) const;
	void EmitUserWords(const TNode& node, int begin, int end, std::u16string_view text,
	                   CLexicalStructure& structure) const;
	bool fitsSpelling(std::u16string_view text, std::u16string_view spelling) const;
	// Answers false if no grammar value is left for the segment, which is then dropped.
	bool AddPredictedGrammarValues(CLexicalSegment& segment, std::span<const CUserWordEntry> entries) const;

	void AddStatisticsWords(int position, CLexicalStructure& structure) const;
	int findCandidateEnd(int position, int length, int limit, const CLexicalStructure& structure) const;
	bool CanWordEndAt(int position, const CLexicalStructure& structure) const;
	// Answers whether a longer form is recorded.
	bool LookUpStatisticsForms(std::u16string_view text, int begin, int length, CLexicalStructure& structure) const;
	void AddStatisticsWordSegment(int begin, int length, CLexicalStructure& structure, bool isCaseMismatch,
	                              std::u16string_view form) const;
};
