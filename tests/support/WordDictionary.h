#pragma once

#include "base/ObjectRegistry.h"
#include "context/EngineContext.h"
#include "lexical/graph/LexicalNGrammCalculator.h"
#include "lexical/graph/QualityCalculatorBase.h"
#include "support/CompiledDictionary.h"

// A few English words with what an engine needs to rate them. The dictionary is described first, then compiled.
class CWordDictionary {
public:
	DictionaryWriter::CDictionary Description{1033};

	CWordDictionary()
	{
		using enum TGrammarCategoryKind;
		DictionaryWriter::CGrammar& grammar = Description.Grammar;
		CMainHeader& header = Description.Header;
		header.PartOfSpeechCategory =
			grammar.AddCategory({u"PartOfSpeech", ClassifyingForLexeme, {u"Noun", u"Verb", u"Pronoun"}});
		header.SecondNGramCategory =
			grammar.AddCategory({u"Case", Morphological, {u"NoCase", u"Common", u"Possessive", u"Nominative"}});
		header.SecondNGramFallbackGrammeme = grammar.Grammeme(u"NoCase");
		grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}});
	}

	DictionaryWriter::CLexemeDescription& Word(std::u16string_view lemma,
	                                           std::initializer_list<std::u16string_view> grammemes)
	{
		return Description.Lexemes.Add(
			{.Lemma = std::u16string(lemma), .Grammemes = Description.Grammar.Grammemes(grammemes)});
	}
	// How n-grams know a word.
	CNGramKey Key(std::u16string_view partOfSpeech, std::u16string_view grammaticalCase,
	              TNGramCapitals capitals = TNGramCapitals::Lower, bool isGrammatical = false) const
	{
		return CNGramKey(Description.Grammar.Grammeme(partOfSpeech), Description.Grammar.Grammeme(grammaticalCase),
		                 capitals, isGrammatical);
	}

	// Ends the description; the rest is for afterwards.
	void Compile()
	{
		compiled.emplace(Description);
		Convertor.Build(&**compiled, CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(1033));
		qualities.emplace(**compiled);
	}
	const CSemanticDictionary& operator*() const { return **compiled; }
	const CLexeme& operator[](const DictionaryWriter::CLexemeDescription& lexeme) const
	{
		return *(*compiled)->GetLexeme(lexeme.Number);
	}
	CQualityCalculatorBase& Qualities() { return *qualities; }

	// Categories that aren't mentioned are full.
	CGrammarValueSet Reading(const std::vector<std::u16string_view>& grammemes) const
	{
		const CMainHeader& header = (*compiled)->Header();
		CGrammarValueSet reading =
			CGrammarValueSet::Create(*ResolveObjectId<CGrammarCategoryTable>(&header, header.LexicalCategoryTable),
		                             CGrammarValueSet::TValues::Defaults);
		std::map<TGrammarCategory, std::vector<TGrammeme>> values;
		for (const std::u16string_view name : grammemes) {
			const TGrammeme grammeme = Description.Grammar.Grammeme(name);
			values[Description.Grammar.CategoryOf(grammeme)].push_back(grammeme);
		}
		for (const auto& [category, allowed] : values)
			reading.RestrictCategoryToGrammemes(category, allowed);
		return reading;
	}

	CEngineContext Context;
	CGrammarValueConvertor Convertor;

private:
	const CEngineContextScope contextScope{Context};
	std::optional<CCompiledDictionary> compiled;
	std::optional<CQualityCalculatorBase> qualities;
};
