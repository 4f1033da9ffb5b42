#pragma once

#include "dictionary/Lexeme.h"
#include "dictionary/statistics/TopicStatistics.h"

class CLexicalStructure;

// Gathers the words of a text to find out what it is about. Where it is open what a word is, each lexeme counts as much
// as it is likely.
class CTopicDataCollector {
public:
	struct CLexemeScore {
		const CLexeme* Lexeme;
		double Score;
	};

	explicit CTopicDataCollector(const CSemanticDictionary& dictionary)
		: dictionary(dictionary), statistics(CTopicStatistics::Of(dictionary))
	{
	}

	// How likely a quality is. Those of n-grams are steeper than others.
	static double LikelihoodOf(CQuality quality);

	const CSemanticDictionary& Dictionary() const { return dictionary; }
	double GetTotal() const; // of all words

	void CollectFromLexicalStructure(const CLexicalStructure& structure);
	// Lexemes that say nothing about topics count among the other words, and so does none.
	void AddLexemeWeight(const CLexeme* lexeme, double weight);

	// How much more the text speaks of each topic than any text does; 0 where it doesn't.
	void GetTopicScores(CPragmaticClassWeights& scores) const;
	// Lexemes that are more frequent here than in other texts about the page's topics, the most striking ones first.
	void GetCharacteristicLexemes(const CPragmaticClassWeights& pageWeights, CArray<CLexemeScore>& lexemes) const;

private:
	static constexpr std::int32_t OtherWords = -1;

	const CSemanticDictionary& dictionary;
	const CTopicStatistics& statistics;
	CSortedMap<std::int32_t, double> lexemeWeights; // by number

	bool isTopical(const CLexeme& lexeme) const;
	CArray<double> sumByTopics(double total) const;
};

// One collector for each language of an engine.
class CTopicDataCollectorList {
public:
	void Initialize(std::span<const CSemanticDictionary* const> dictionaries);
	void Clear() { collectors.clear(); }

	CTopicDataCollector& GetForLanguage(std::uint16_t language) const;
	// Each language counts as much as it has words.
	void GetTopicScores(CPragmaticClassWeights& scores) const;

private:
	CArray<std::unique_ptr<CTopicDataCollector>> collectors;
};
