#pragma once

#include "base/Base.h"

class CLogCoordSystem;
class CTextPositionMap;

// A gap between words of the analysed text, or the join of a composite word. The rough graph counts them.
struct CLogicalPosition {
	int Begin;
	int End;
	bool IsComposite;
};

CArray<CLogicalPosition> GetLogicalPositions(const CLogCoordSystem& system);

// Leads from positions of the analysed text to those of a sentence, which count from its first character and include
// the signs of markup that the analysis didn't see.
class CSemanticSentenceCoordsConverter {
public:
	// Both ends of the sentence lie in gaps. What is given must stay as long as this.
	CSemanticSentenceCoordsConverter(int begin, int length, const CTextPositionMap& positionMap,
	                                 std::span<const CLogicalPosition> logicalPositions);

	int GetBegin() const { return begin; }
	int GetEnd() const { return end; }
	int GetTextBegin() const { return textBegin; } // in the text with its markup
	int GetTextEnd() const { return textEnd; }
	int GetFirstWord() const { return firstWord; }
	int GetLastWord() const { return lastWord; }
	std::span<const CLogicalPosition> GetLogicalPositions() const { return logicalPositions; }

	// -1 stays what it is.
	int ConvertBegin(int position) const { return position == -1 ? -1 : inSentence(mapBegin(position)); }
	int ConvertEnd(int position) const;
	// From a logical position of the text, which must belong to the sentence.
	int ToSentenceWord(int word) const;

private:
	const CTextPositionMap& positionMap;
	const std::span<const CLogicalPosition> logicalPositions;
	const int begin;
	const int end;
	const int textBegin;
	const int textEnd;
	const int firstWord;
	const int lastWord;

	int mapBegin(int position) const;
	int mapEnd(int position) const;
	int inSentence(int textPosition) const;
	int findWord(int position) const;
};
