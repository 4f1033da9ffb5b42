#pragma once

#include "dictionary_writer/Classes.h"

namespace DictionaryWriter {

class CDictionary;

// Where synthesis may choose among several words, it takes one before certain others: before those that match a
// pattern and before the listed ones, as far as they satisfy the condition.
struct CNextWordRuleDescription {
	std::vector<CLabel> Patterns = {};
	std::vector<const CLexemeDescription*> Lexemes = {};
	std::u16string Condition = {};
};

// How a translation rewrites a text that the lexeme stands for. The pattern reads it in the source language; the
// notation of this language has parts of the same names. See RegularExpressions.h.
struct CConversionRuleDescription {
	CLabel Pattern;
	CLabel Notation;
};

// A word.
struct CLexemeDescription {
	std::u16string Lemma;
	std::vector<std::uint16_t> Grammemes = {};            // of all its forms, ascending
	std::vector<CClassDescription*> LexicalVariants = {}; // what it can mean: lexical classes and derivates

	// Of these: what a user prefers it to mean, and what synthesis should find another word for.
	std::vector<const CClassDescription*> PreferredVariants = {};
	std::vector<const CClassDescription*> BadVariantsForSynthesis = {};

	bool IsFlective = false;
	bool IsForTranslations = false; // of a word that isn't inflected: no text is read as it
	// How else a word of a user dictionary may be written.
	std::vector<std::u16string> UserForms = {};
	bool IsWaitingForMorphology = false;
	bool IsAutomatic = false;
	bool IsTransliterated = false; // rather than translated

	std::vector<std::int32_t> SplitPoints = {}; // where the parts of a compound begin, ascending

	// Texts that the lexeme stands for, as regular expressions; then how they are used.
	std::vector<CLabel> Patterns = {};
	bool IsCaseSensitivePattern = false;
	bool IsExclusivePattern = false;

	std::optional<CNextWordRuleDescription> NextWordRule = {};
	std::vector<CConversionRuleDescription> ConversionRules = {}; // the first that matches holds

	// Those of its lexical variants for which another word is the usual one.
	std::vector<CClassDescription*> NonRepresentativeVariants = {};

	// Found by the writer.
	std::int32_t Number = -1;
	CLabel Record = {};
	CLabel Text = {};
	std::int32_t ToolId = -1;
};

class CLexemes {
public:
	explicit CLexemes(int firstNumber = 0) : firstNumber(firstNumber) {}

	CLexemeDescription& Add(CLexemeDescription description);
	static void AddVariant(CLexemeDescription& lexeme, CClassDescription& variant)
	{
		lexeme.LexicalVariants.push_back(&variant);
		variant.Lexemes.push_back(&lexeme);
	}

	const std::deque<CLexemeDescription>& All() const { return lexemes; }
	std::deque<CLexemeDescription>& All() { return lexemes; }
	// In the order of their numbers.
	const std::vector<CLexemeDescription*>& Numbered() const { return numbered; }

	// Lexemes with one bucket in the table of spellings must have numbers that follow each other. Nothing may ask for a
	// number before.
	void NumberBySpelling();
	void NumberInOrder();

	void WriteRecords(CDictionaryFile& file);
	// The table that finds lexemes by their spelling, and the one that finds their patterns.
	CLabel AddSpellingTable(CImage& image) const;
	CLabel AddPatternTable(CImage& image) const;
	// The table that finds some of a lexeme's meanings. No label if no lexeme has such.
	CLabel AddVariantTable(CImage& image, std::vector<const CClassDescription*> CLexemeDescription::*variants) const;
	// Maps from the number of a lexeme to its rules. No label if no lexeme has any.
	CLabel AddNextWordRules(CDictionary& dictionary) const;
	CLabel AddConversionRules(CImage& image) const;
	// Words that have a single form, which may be any text.
	CLabel AddRigidForms(CImage& image, std::uint16_t language) const;
	CLabel AddUserWords(CImage& image, std::uint16_t language) const;

private:
	const int firstNumber;
	std::deque<CLexemeDescription> lexemes;
	std::vector<CLexemeDescription*> numbered;
	std::uint32_t bucketCount = 0;
	std::vector<std::uint32_t> buckets; // of the numbered lexemes

	bool isLastOfBucket(std::size_t index) const;
};

} // namespace DictionaryWriter
