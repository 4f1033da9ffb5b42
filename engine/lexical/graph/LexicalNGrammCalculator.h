#pragma once

#include "base/ShortArray.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/statistics/NGramVocabulary.h"
#include "lexical/graph/LexicalSegment.h"

class CSyntParadigm;

// Tokens under which an n-gram model may know a word, ascending. One of them may be the unknown token.
class CNGrammKeys {
public:
	void Add(std::int32_t key)
	{
		const auto place = std::lower_bound(keys.begin(), keys.end(), key);
		if (place == keys.end() || *place != key)
			keys.insert(place, key);
	}
	void Clear() { keys.clear(); }

	bool IsEmpty() const { return keys.empty(); }
	int Count() const { return keys.size(); }
	const std::int32_t* begin() const { return keys.begin(); }
	const std::int32_t* end() const { return keys.end(); }
	bool Contains(std::int32_t key) const { return std::binary_search(begin(), end(), key); }

private:
	CShortArray<std::int32_t, 16> keys;
};

TNGramCapitals GetNGrammCapitalizationClass(const CLexeme& lexeme, CWordCaseTypes classifyingCaseTypes);

// Finds the tokens for words of a text. The functions that answer bool add nothing, and say so, when the grammar
// contradicts itself.
class CLexicalNGrammCalculator {
public:
	// The convertor and its dictionary must live longer.
	explicit CLexicalNGrammCalculator(const CGrammarValueConvertor& convertor);

	const CSemanticDictionary& Dictionary() const { return dictionary; }
	const CNGramVocabulary* Vocabulary() const { return vocabulary; } // none in a dictionary without n-grams

	// A lexeme in one of its readings.
	bool AddVariantKeys(CNGrammKeys& keys, CWordCaseTypes classifyingCaseTypes, const CLexeme& lexeme,
	                    const CGrammarValueSet& reading) const;
	// In all of them. A word without readings may have any grammar.
	bool AddClassKeys(CNGrammKeys& keys, std::span<const CGrammarValueSet> readings,
	                  CWordCaseTypes classifyingCaseTypes, const CLexeme& lexeme) const;

	// The word at the head of a constituent.
	struct CCore {
		const CGrammarValueSet& GrammarValues;
		const CSyntParadigm& Paradigm; // over whose category table the values are
		bool IsGrammatical;
		CWordCaseTypes ClassifyingCaseTypes = {};
	};
	bool AddParadigmKeys(CNGrammKeys& keys, const CCore& core, const CLexeme& lexeme) const;

private:
	const CGrammarValueConvertor& convertor;
	const CSemanticDictionary& dictionary;
	const CNGramVocabulary* const vocabulary;

	std::int32_t findKey(const CLexeme& lexeme, CNGramKey key) const;
	void AddTokenKeys(CNGrammKeys& keys, const CLexeme& lexeme, TGrammeme partOfSpeech, TGrammeme second,
	                  TNGramCapitals capitals) const;
	template <class TAdd>
	bool addPairs(const CGrammarValueSet& values, TGrammeme fixedPartOfSpeech, TGrammeme fixedSecond, TAdd add) const;
};
