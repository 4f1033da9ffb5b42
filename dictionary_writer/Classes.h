#pragma once

#include "dictionary_writer/SyntParadigms.h"

#include <deque>

namespace DictionaryWriter {

class CSemantemes;
struct CLexemeDescription;

struct CClassDescription;

// The words that a value of a lexical function goes with: "gross" with "error".
struct CLexicalFunctionArgumentDescription {
	std::uint16_t ArgumentSlot; // the semantic slot in which the value has them as children …
	std::uint16_t ValueSlot;    // … and that in which it is their child; either may be undefined
	std::vector<const CClassDescription*> Classes;
};

// What words can mean. Semantic classes form a tree. Below them stand lexical classes, the meanings of single words,
// and below those their derivates.
struct CClassDescription {
	enum class TType { Semantic, Lexical, Derivate };
	enum class THyperonym { None, Hyperonym, Pronoun, UnknownWord };

	std::u16string Name;
	std::u16string ExternalName = {}; // for people who don't know the hierarchy
	CClassDescription* Parent = nullptr;
	TType Type = TType::Semantic;
	std::vector<std::uint16_t> Grammemes = {};  // of every word with this meaning, ascending
	std::vector<std::uint16_t> Semantemes = {}; // of other categories it has those of its parent

	THyperonym Hyperonym = THyperonym::None;
	const CClassDescription* HyperonymScope = nullptr;
	std::vector<const CClassDescription*> PossibleHyperonyms = {};
	std::vector<const CClassDescription*> PolysemicObjects = {};
	std::vector<const CClassDescription*> MainPolysemicObjects = {};

	bool IsUnderConstruction = false;
	bool IsRepresentative = false; // stands for its parent
	bool IsTranslationViaParentAllowed = false;
	bool IsNormal = true;
	bool IsGrammatical = false;
	bool IsPronoun = false;
	bool IsControlled = false;
	bool IsSpecial = false;
	bool IsLexicalFunction = false; // a lexical class: the value of one
	bool IsIdiomatic = false;
	bool IsAutomatic = false;
	bool CanBeReferentiallyControlled = false;
	bool InheritsCollocations = false;

	// What is described elsewhere and belongs to the class.
	std::vector<CLabel> SemanticSlots = {};
	int LexicalCoreSlot = 0x7FFF; // its index among them
	std::vector<CParadigmLevel> PrivateParadigmLevels = {};
	std::vector<CLabel> Collocations = {};
	std::vector<CLabel> Idioms = {}; // the terms of a semantic class
	std::vector<std::uint16_t> PragmaticClasses = {};
	std::vector<CLexicalFunctionArgumentDescription> LexicalFunctionArguments = {};
	CLabel Rules = {}; // a record of three lists

	// Found by the writer.
	std::int32_t Number = -1;
	CLabel Record = {};
	mutable bool IsNamedByRule = false; // or a word with this meaning is
	std::int32_t ToolId = -1;
	std::vector<const CClassDescription*> Children = {};
	std::vector<const CLexemeDescription*> Lexemes = {}; // by number, once the class is written

	// A class counts as below itself.
	bool IsBelow(const CClassDescription& top) const
	{
		return this == &top || (Parent != nullptr && Parent->IsBelow(top));
	}
};

class CClasses {
public:
	// A user dictionary goes on with the numbers of its main dictionary.
	explicit CClasses(int firstNumber = 0) : firstNumber(firstNumber) {}

	// Parents are described before their children, so that they have lower numbers.
	CClassDescription& Add(CClassDescription description);

	const std::deque<CClassDescription>& All() const { return classes; }
	std::deque<CClassDescription>& All() { return classes; }

	// A translation finds a meaning in the other language by its number. Refuses a language that gives one to another
	// meaning.
	void CheckMeanings(const CClasses& otherLanguage) const;

	void InheritSemantemes(const CSemantemes& semantemes);
	void WriteRecords(CDictionaryFile& file);

private:
	const int firstNumber;
	std::deque<CClassDescription> classes;
};

} // namespace DictionaryWriter
