#pragma once

#include "support/InstalledDictionary.h"
#include "support/Morphology.h"
#include "support/TinyGrammar.h"

// A little language that speaks of cats and knows two topics, installed as long as the object lives.
class CLanguageWithTopics {
public:
	CTinyGrammar Grammar;
	std::uint16_t Pets, Sport;

	CLanguageWithTopics()
	{
		LoadLanguage(Grammar.Header.Language);
		const auto& pets = Grammar.Topics.Add({.Name = u"Pets"});
		Pets = pets.Number;
		Sport = Grammar.Topics.Add({.Name = u"Sport"}).Number;
		const auto& cat =
			*std::ranges::find(Grammar.Lexemes.All(), u"cat", &DictionaryWriter::CLexemeDescription::Lemma);
		Grammar.Topics.Lexemes.push_back({&cat, &pets, CQuality(2048)});
		Grammar.Topics.Markers.push_back({&cat, &pets, CQuality(2048)});
		Grammar.Topics.FrequentLexemes.emplace_back(&cat, CQuality(-1024));
		installed.emplace(Grammar);
	}
	std::uint16_t GetLanguage() const { return installed->Language; }

private:
	std::optional<CInstalledDictionary> installed;
};
