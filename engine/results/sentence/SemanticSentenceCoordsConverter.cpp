/*
 * Maps positions of the analysed text, which lacks the markup, to positions in a sentence that
 * includes it. The constructor computes the bounds of the sentence in both texts and the gaps it
 * begins and ends in; the conversions then subtract these bounds.
 */
#include "results/sentence/SemanticSentenceCoordsConverter.h"

#include "context/TextMarkup.h"
#include "syntax/rough/LogCoordSystem.h"

CArray<CLogicalPosition> GetLogicalPositions(const CLogCoordSystem& system)
{
	// Order and count are kept, so an index here is also the number of the position in the system.
	CArray<CLogicalPosition> positions;
	positions.reserve(system.GetPositionCount());
	for (int i = 0; i < system.GetPositionCount(); ++i) {
		const CLogCoordPosition& position = system.GetPosition(i);
		positions.push_back({position.Begin, position.End, position.IsCompositeJoin});
	}
	return positions;
}

CSemanticSentenceCoordsConverter::CSemanticSentenceCoordsConverter(int begin, int length,
                                                                   const CTextPositionMap& positionMap,
                                                                   std::span<const CLogicalPosition> logicalPositions)
	: positionMap(positionMap),
	  logicalPositions(logicalPositions),
	  begin(begin),
	  end(begin + length),
	  textBegin(mapBegin(begin)),
	  textEnd(mapEnd(end)),
	  firstWord(findWord(begin)),
	  lastWord(findWord(end))
{
}

// If markup before a sentence takes up 10 to 13, textBegin is 13 but the end maps to 10, which
// inSentence would refuse; hence the 0.
int CSemanticSentenceCoordsConverter::ConvertEnd(int position) const
{
	if (position == -1)
		return -1;
	// What is empty may end where the sentence begins; signs of markup there are outside of it.
	return position == begin ? 0 : inSentence(mapEnd(position));
}

int CSemanticSentenceCoordsConverter::ToSentenceWord(int word) const
{
	// Both end gaps belong to the sentence: with firstWord 4 and lastWord 7, 4 gives 0 and 7 gives
	// 3.
	Verify(word >= firstWord && word <= lastWord, "a word outside of its sentence");
	return word - firstWord;
}

// Where markup was taken out, a begin stands behind it and an end before it.
int CSemanticSentenceCoordsConverter::mapBegin(int position) const { return positionMap.GetOldBegin(position); }

int CSemanticSentenceCoordsConverter::mapEnd(int position) const { return positionMap.GetOldEnd(position); }

int CSemanticSentenceCoordsConverter::inSentence(int textPosition) const
{
	Verify(textPosition >= textBegin, "a position before the sentence");
	return textPosition - textBegin;
}

int CSemanticSentenceCoordsConverter::findWord(int position) const
{
	// Both ends of a gap count, so an empty one is found too. If two gaps touch, the earlier is
	// taken.
	const auto found = std::ranges::find_if(logicalPositions, [position](const CLogicalPosition& gap) {
		return gap.Begin <= position && position <= gap.End;
	});
	Verify(found != logicalPositions.end(), "a sentence begins and ends between words");
	return static_cast<int>(found - logicalPositions.begin());
}
