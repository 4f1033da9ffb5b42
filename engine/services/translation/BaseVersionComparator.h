#pragma once

#include "sembra/LexicalGraph.h"
#include "synthesis/words/TargetLexicalStructure.h"

class CSemanticClass;

// Dictionaries may tell what has changed in them since an earlier version. A text that none of it concerns has the same
// translation as then, and need not be translated to compare the two versions.
class CBaseVersionComparator {
public:
	CBaseVersionComparator(); // for the languages of the current engine context

	// Answers whether the text is the same; then it has placeholders for its translation.
	bool CompareSentence(const SembraEngine::ILexicalGLD& words);
	std::span<const std::unique_ptr<CTargetLexicalStructure>> GetSentences() const { return sentences; }

private:
	const CSemanticDictionary& source;
	const CSemanticDictionary& target;
	CXmlLog& log;

	// By their numbers.
	CSortedSet<std::int32_t> lexemes;
	CSortedSet<std::int32_t> sourceClasses;
	CSortedSet<std::int32_t> targetClasses;
	CArray<std::unique_ptr<CTargetLexicalStructure>> sentences;

	bool CollectSourceObjects(const SembraEngine::ILexicalGLD& words);
	void dropImpossibleIdioms();
	bool CheckTargetClasses();
	void addTargetClass(const CSemanticClass& targetClass);
	void addPlaceholders(const SembraEngine::ILexicalGLD& words);
	void writeSourceObjects() const;
	void writeTargetClasses() const;
};
