#pragma once

#include "lexical/models/LexicalModel.h"

class CPunctuator;

// Finds what is no word: blanks, line ends, lines of dashes or stars, and the punctuators of the dictionary. Operators
// like "->" become expressions where the dictionary has no punctuator for them.
class CPunctuatorModel : public CLexicalModel {
public:
	explicit CPunctuatorModel(CPtr<const CContext> context);

	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	struct CForm {
		std::u16string_view Text;
		std::uint32_t Punctuator; // its bit
		bool IsEmoticon;
	};
	CHashMap<char16_t, CArray<CForm>> forms; // by their first character

	struct CPlace {
		CLexicalStructure& Structure;
		int Position;
		std::u16string_view Text; // from there, as far as a segment may reach
	};

	std::span<const CForm> findForms(char16_t first) const;
	std::uint32_t findPunctuatorsWritten(char16_t character) const;
	std::uint32_t spacePunctuator() const;

	CLexicalSegmentPtr makeSegment(const CPlace& place, TLexicalSegmentKind kind, int length, std::u16string_view text,
	                               std::uint32_t punctuators) const;
	void addSegment(const CPlace& place, TLexicalSegmentKind kind, int length, std::uint32_t punctuators) const;

	bool addLineBreak(const CPlace& place) const;
	bool addSpaces(const CPlace& place) const;
	bool addSeparatorLine(const CPlace& place) const;
	bool addDoubledApostrophe(const CPlace& place) const;
	bool addOperator(const CPlace& place, int longestPunctuator) const;
	void addAnyPunctuator(const CPlace& place) const;
	void addDictionaryPunctuators(const CPlace& place) const;
	void addDashAlternative(const CPlace& place, std::uint32_t found, CArray<CLexicalSegmentPtr>& segments) const;
};

// Is the text a way to write the punctuator, or the beginning of one? Typographic dashes and apostrophes count as plain
// ones.
bool MatchesPunctuatorSpelling(const CSemanticDictionary& dictionary, std::int32_t punctuator,
                               std::u16string_view text);
bool HasDoubleQuoteSpelling(const CSemanticDictionary& dictionary, std::int32_t punctuator);
