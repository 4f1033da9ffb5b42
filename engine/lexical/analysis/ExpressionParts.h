#pragma once

#include "foundation/Constants.h"
#include "lexical/graph/LexicalStructure.h"
#include "modules/letters/Letters.h"

// What expressions are made of: their signs, and tests and searches for the segments of one position.
namespace ExpressionMerging {

using CSegment = CLexicalSegment;
using CSegments = CLexicalStructure::CArcs;
using TKind = TLexicalSegmentKind;

// --- Signs

inline constexpr std::u16string_view MailSign = u"@";
inline constexpr std::u16string_view MailWord = u"at";

// The brackets, then the quotation marks. A closing sign stands at the place of its opening one.
inline constexpr std::u16string_view OpeningSigns = u"([{<'\"«‘“‹";
inline constexpr std::u16string_view ClosingSigns = u")]}>'\"»’”›";
static_assert(OpeningSigns.starts_with(OpeningBrackets) && OpeningSigns.ends_with(OpeningQuoteChars));
static_assert(ClosingSigns.starts_with(ClosingBrackets) && ClosingSigns.ends_with(ClosingQuoteChars));

// How far apart two brackets, or two quotation marks, may stand to be a pair.
inline constexpr int MaxPairDistance = 100;

// --- Tests. They are objects, so that searches can take them.

inline constexpr auto lengthOf = [](const CSegment& segment) { return segment.End - segment.Begin; };
inline constexpr auto isDictionaryWord = [](const CSegment& segment) {
	return DictionaryWordSegmentKinds.Contains(segment.Kind);
};
inline constexpr auto isMisspelled = [](const CSegment& segment) {
	return segment.IsSpelledIncorrectly && segment.SpellingCorrectionCost != CQuality();
};
inline constexpr auto isUnknown = [](const CSegment& segment) {
	return segment.Lemma == LexicalClassUnknownWord || segment.Lemma == LexicalClassUnknownName;
};
inline constexpr auto isNumberInDigits = [](const CSegment& segment) {
	return segment.Kind == TKind::Number && segment.Lemma == LexicalClassNumber;
};
inline constexpr auto isOperatorSign = [](const CSegment& segment) { return OperatorWords.Contains(segment.Text); };

inline constexpr auto withText = [](std::u16string_view text) {
	return [text](const CSegment& segment) { return segment.Text == text; };
};
inline constexpr auto withLemma = [](std::u16string_view lemma) {
	return [lemma](const CSegment& segment) { return segment.Lemma == lemma; };
};
inline constexpr auto madeOf = [](const CUnicodeSet& characters) {
	return [&characters](const CSegment& segment) {
		return !segment.Text.empty() && characters.ContainsAll(segment.Text);
	};
};
// The place of a segment's only character among the signs; npos when it is none of them.
inline constexpr auto indexAmong = [](std::u16string_view signs, const CSegment& segment) {
	return segment.Text.size() == 1 ? signs.find(segment.Text[0]) : signs.npos;
};
inline constexpr auto oneOf = [](std::u16string_view signs) {
	return [signs](const CSegment& segment) { return indexAmong(signs, segment) != signs.npos; };
};

// May the segment stand beside an operator? Numbers, symbols and single letters may; ordinary words may not.
bool IsExpressionOperand(const CSegment& segment);

// --- Searches. Overlays are no text, and are never found.

template <class TTest>
CSegment* FirstOf(const CSegments& segments, TTest test)
{
	for (CSegment* segment : segments) {
		if (!segment->IsOverlay() && test(*segment))
			return segment;
	}
	return nullptr;
}

template <class TTest>
CSegment* LastOf(const CSegments& segments, TTest test)
{
	for (int i = segments.size(); i-- > 0;) {
		if (!segments[i]->IsOverlay() && test(*segments[i]))
			return segments[i];
	}
	return nullptr;
}

// Of equally good ones, the first.
template <class TTest, class TRank>
CSegment* BestOf(const CSegments& segments, TTest test, TRank rank)
{
	CSegment* best = nullptr;
	for (CSegment* segment : segments) {
		if (!segment->IsOverlay() && test(*segment) && (best == nullptr || rank(*segment) > rank(*best)))
			best = segment;
	}
	return best;
}

template <class TTest>
CSegment* LongestOf(const CSegments& segments, TTest test)
{
	return BestOf(segments, test, lengthOf);
}

// The farthest position to which segments that pass the test lead.
template <class TTest>
int FollowSegments(const CLexicalStructure& structure, int from, TTest test)
{
	CShortArray<int, 16> reached; // ascending
	reached.push_back(from);
	for (int i = 0; i < reached.size(); ++i) {
		for (const CSegment* segment : structure.GetOutgoing(reached[i])) {
			if (segment->IsOverlay() || !test(*segment))
				continue;
			const int* const place = std::lower_bound(reached.begin(), reached.end(), segment->End);
			if (place == reached.end() || *place != segment->End)
				reached.insert(place, segment->End);
		}
	}
	return reached.back();
}

} // namespace ExpressionMerging
