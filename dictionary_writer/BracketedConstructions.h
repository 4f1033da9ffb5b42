#pragma once

#include "dictionary_writer/Lexemes.h"
#include "foundation/FixedPoint.h"
#include "sembra/TextCapitalization.h"

namespace DictionaryWriter {

class CDictionary;

// A stretch of text between punctuators. Punctuators and other constructions are called by their names.
struct CBracketedConstructionDescription {
	std::u16string Name;
	// What may stand in it: a pattern of punctuators, constructions, and "Word" for any word, written like a regular
	// expression of names: "[Word Comma Quotation]+".
	std::u16string Content;
	std::u16string LeftBracket = {};
	std::u16string RightBracket = {};
	// Texts of the two that belong together; without any, all do.
	std::vector<std::pair<std::u16string, std::u16string>> BracketVariants = {};

	const CLexemeDescription* Lexeme = nullptr;
	SembraEngine::TTextCapitalization Capitalization = SembraEngine::TC_Normal;
	bool IsMainSentence = false;
	bool IsStartParagraph = false;
	bool IsEndParagraph = false;
	bool IsAllowedWithNormalLexeme = false;
	bool ShouldUseInSynthesis = false;
	bool LeftBracketCanBeShared = false;
	bool RightBracketCanBeShared = false;
	std::vector<std::u16string> PunctuatorsMovedUnderRightBracket = {};
	int MaxWordCount = 1000;
	CQuality Quality = {};

	// Sets of punctuators.
	std::uint32_t LeftAbsorbedPunctuators = 0;
	std::uint32_t RightAbsorbedPunctuators = 0;
	std::uint32_t LeftAbsorbingPunctuators = 0;
	std::uint32_t RightAbsorbingPunctuators = 0;
};

class CBracketedConstructions {
public:
	CBracketedConstructionDescription& Add(CBracketedConstructionDescription description);

	void Write(CDictionary& dictionary) const;

private:
	std::deque<CBracketedConstructionDescription> constructions;
};

} // namespace DictionaryWriter
