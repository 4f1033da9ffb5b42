#pragma once

#include "base/DynamicBitSet.h"
#include "lexical/sentences/SentenceFindingContext.h"
#include "lexical/sentences/TextInterval.h"

// Where sentences may begin and end in an interval that the constructions of the dictionary can't divide.
class CEmergencyBounds {
public:
	enum class TStops {
		Strict, // no word lies over them
		Relaxed
	};

	CEmergencyBounds(const CSentenceFindingContext& context, const CTextInterval& interval)
		: context(context), interval(interval)
	{
	}

	// Of the offsets that proper sentences lead to, the last one where a sentence surely begins. Answers a position.
	int ChooseEmergencyStart(const CDynamicBitSet& reachable) const;
	// The first one of this kind that can end the sentence; none if it would begin at the limit or later.
	const CLexicalSegment* FindRightPunctuator(std::int32_t punctuator, int sentenceStart, int from, int limit,
	                                           TStops stops);
	// Has the text no other reading here, so that no sentence can go on behind it?
	bool IsCertainStop(const CLexicalSegment& stop) const;
	// For a sentence without a right bracket: at a line's end, at a wide space, or where its words suggest it.
	int FindEmergencyEnd(int start);

private:
	const CSentenceFindingContext& context;
	const CTextInterval& interval;

	// What segments lead to from one position, as offsets from it. Those that begin before the frontier were followed.
	int reachStart = -1;
	int reachFrontier = -1;
	CDynamicBitSet reached;
	// For strict and for relaxed searches and each punctuator, the last stretch that was found to have none.
	std::array<std::array<CTextRange, 32>, 2> withoutStops = {};

	bool CanReach(int from, int to);
	bool canRateBreaks() const { return context.Convertor != nullptr && context.QualityParameters != nullptr; }
	bool markupAllows(int start, int internalEnd, int end) const;
	bool canEndClause(const CLexicalSegment& segment) const;
	bool isStop(const CLexicalSegment& segment, std::int32_t punctuator, TStops stops) const;
	template <class TIsGap>
	std::optional<int> findNearGap(int start, TIsGap isGap);
	std::optional<int> findLineEnd(int start);
	std::optional<int> findWideSpace(int start);
	int findEndByPunctuation(int start);
	int findEndByWords(int start);
	CArray<CQuality> rateBreaks() const;
};
