#pragma once

#include "base/ObjectRegistry.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "sembra/NormalFormSynthesizer.h"

// Writes noun phrases of analysed sentences as a dictionary would list them: «маленькая кошка» for «маленьких кошек».
// The sentences must have been exported as best syntactic trees with their grammatical info.
class CNounPhrases {
public:
	explicit CNounPhrases(std::uint16_t language, std::u16string_view settingsFile = {});

	bool IsNoun(const SembraEngine::ISemanticConstituent& word) const { return hasGrammeme(word, u"Noun"); }
	// The noun with what depends on it, to be written in its normal form.
	CPtr<SembraEngine::IStructureForSynthesis> Describe(const SembraEngine::ISemanticConstituent& noun) const;
	CUnicodeString GetNormalForm(const SembraEngine::ISemanticConstituent& noun) const
	{
		return Synthesizer->Synthesize(*Describe(noun))->GetText();
	}

	const CPtr<SembraEngine::INormalFormSynthesizer> Synthesizer =
		CreateObject<SembraEngine::INormalFormSynthesizer>(u"Sembra.Engine.INormalFormSynthesizer");

private:
	const CSemanticDictionaryPtr dictionary;
	CArray<TGrammeme> normalGrammemes;
	CArray<TGrammarCategory> categoriesToCopy;

	bool hasGrammeme(const SembraEngine::ISemanticConstituent& word, std::u16string_view name) const;
	bool belongsToSentence(const SembraEngine::ISemanticTreeLink& link) const;
};
