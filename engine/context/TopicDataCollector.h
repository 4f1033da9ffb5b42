#pragma once

#include "dictionary/statistics/TopicStatistics.h"
#include "dictionary/words/Lexeme.h"

class CLexicalStructure;

// Gathers the words of a text to find out what it is about. Where it is open what a word is, each lexeme counts as much
// as it is likely.
class CTopicDataCollector {
public:
	struct CLexemeScore {
		const CLexeme* Lexeme;
		double Score;
	};

	explicit CTopicDataCollector(const CSemanticDictionary& dictionary) { Initialize(dictionary); }
	// Forgets all words.
	void Initialize(const CSemanticDictionary& newDictionary);

	// How likely a quality is. Those of n-grams are steeper than others.
	static double LikelihoodOf(CQuality quality);

	const CSemanticDictionary& Dictionary() const { return *dictionary; }
	double GetTotal() const; // of all words
	// What was collected, by the numbers of lexemes.
	static constexpr std::int32_t OtherWords = -1; // that say nothing about topics
	const CSortedMap<std::int32_t, double>& GetLexemeWeights() const { return lexemeWeights; }

	void CollectFromLexicalStructure(const CLexicalStructure& structure);
	// Lexemes that say nothing about topics count among the other words, and so does none.
	void AddLexemeWeight(const CLexeme* lexeme, double weight);
	// For a word that may be any of the lexemes. It says nothing about topics if one of them doesn't.
	void AddLexemesWeight(std::span<const CLexeme* const> lexemes, double weight);
	void AddLexemeNumbers(std::span<const std::int32_t> numbers); // of one word
	// Adds what another part of the text says of each topic, but not its words. It counts while there are no own words.
	void MergeTopicSums(const CTopicDataCollector& other);
	// The same for a part that was read elsewhere: an archive has what would be added, and nothing else.
	void SerializeTopicSums(CArchive& archive);

	// How much more the text speaks of each topic than any text does; 0 where it doesn't.
	void GetTopicScores(CPragmaticClassWeights& scores) const;
	// Those that stand out, if any does. A short text needs higher scores.
	void GetDetectedTopics(CPragmaticClassSet& topics) const;
	// Lexemes that are more frequent here than in other texts about the page's topics, the most striking ones first.
	void GetCharacteristicLexemes(const CPragmaticClassWeights& pageWeights, CArray<CLexemeScore>& lexemes) const;

private:
	const CSemanticDictionary* dictionary = nullptr;
	const CTopicStatistics* statistics = nullptr;
	CSortedMap<std::int32_t, double> lexemeWeights;
	CArray<double> mergedSums;                      // by topic
	double mergedTotal = 0;

	bool isTopical(const CLexeme& lexeme) const;
	CArray<double> sumByTopics(double total) const;
};

// One collector for each language of an engine.
class CTopicDataCollectorList {
public:
	void Initialize(std::span<const CSemanticDictionary* const> dictionaries);
	void Clear() { collectors.clear(); }

	void GetLanguages(CArray<std::uint16_t>& languages) const;
	CTopicDataCollector& GetForLanguage(std::uint16_t language) const;
	void AddWeight(std::uint16_t language, std::int32_t lexeme, double weight);
	// Each language counts as much as it has words.
	void GetTopicScores(CPragmaticClassWeights& scores) const;
	void GetDetectedTopics(CPragmaticClassSet& topics) const;

private:
	CArray<std::unique_ptr<CTopicDataCollector>> collectors;
};
