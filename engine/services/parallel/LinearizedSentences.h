#pragma once

#include "semantics/alignment/LinearizedSemanticStructure.h"
#include "sembra/SemanticSentence.h"

#include <optional>

enum class TSurfaceSlotType;

// Analysed sentences as one fragment, in which they follow each other, and what each of its words stands for.
struct CLinearizedSentences {
	using CWord = LinearizedSemanticStructure::CWord;
	using ISemanticConstituent = SembraEngine::ISemanticConstituent;
	using ISemanticCore = SembraEngine::ISemanticCore;
	using ISemanticSentence = SembraEngine::ISemanticSentence;
	using CConstituents = CArray<const ISemanticConstituent*>;

	explicit CLinearizedSentences(const CSemanticDictionary& dictionary)
		: Fragment(MakeObject<LinearizedSemanticStructure::CFragment>(dictionary))
	{
	}

	const CPtr<LinearizedSemanticStructure::CFragment> Fragment;
	CArray<CConstituents> WordConstituents; // by the word

	// The sentence must be of the fragment's language.
	void AddSentence(const ISemanticSentence& sentence);

	// For those who add words. A core without a place in the text has none here.
	CWord& AddWord(const ISemanticCore& core);
	void AddWordConstituent(const CWord& word, const ISemanticConstituent& constituent);

private:
	CHashMap<const ISemanticSentence*, int> beginsOfSentences;
	int textLength = 0;
};

// What the word itself covers; empty if it isn't written.
std::u16string_view GetCoreText(const SembraEngine::ISemanticCore& core);

// Of the slot that a child fills; none if it is unknown.
std::optional<TSurfaceSlotType> GetSurfaceSlotType(const SembraEngine::ISemanticTreeLink& link,
                                                   const CSemanticDictionary& dictionary);
