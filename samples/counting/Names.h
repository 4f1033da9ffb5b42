#pragma once

#include "WordReadings.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"

#include <map>

// What languages/CountedText.h calls the words of a text: "have/Verb#", "he/Pronoun.Personal", and their kinds:
// "Noun.Common^".
class CNames {
public:
	explicit CNames(const CGrammarValueConvertor& convertor);

	std::string NameKind(const CWordReading& reading) const;
	std::string NameWord(const CLexeme& lexeme) const;

	// "Verb#" of both "have/Verb#" and "Verb#", "Noun" of "Noun.Common^".
	static std::string GetPartOfSpeech(std::string_view name);

private:
	const CGrammarValueConvertor& convertor;
	const CSemanticDictionary& dictionary;
	const CNGramVocabulary& vocabulary;
	std::map<std::int32_t, std::string> kinds; // by the tokens that n-grams have for them

	std::string nameOf(TGrammeme grammeme) const;
	template <class TAction>
	void forEachGrammeme(TGrammarCategory category, TAction action) const;
	TGrammeme findCase(const CWordReading& reading) const;
};
