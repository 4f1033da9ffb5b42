/*
 * Decides whether a construction may open at a place, whether words, children and right brackets
 * suit it, and whether a segment already found fits worse than its neighbours. The tests on
 * capitals and bracket texts need only the match and the segment offered to them. The tests on
 * neighbours and on spaces read the sentence graph, so their answers depend on what has been
 * recorded there before they are asked. Punctuator qualities are computed on the first request and
 * then kept in the matcher.
 */
#include "lexical/sentences/ConstructionMatcher.h"
#include "lexical/sentences/SentenceSigns.h"

using namespace SembraEngine;

static constexpr CLexicalSegmentKindSet SpacesAndPunctuators = {TLexicalSegmentKind::Space,
                                                                TLexicalSegmentKind::Punctuator};

// --- Brackets

int CConstructionMatcher::FindLeftBracketEnd(const CBracketedConstruction& construction, int position,
                                             const CLexicalSegment*& leftPunctuator) const
{
	if (IsCompositeSplitPoint(structure, position))
		return -1;
	const std::int32_t bracket = construction.GetLeftBracket();
	// A main sentence opened by the sentence end punctuator needs no such punctuator at the very
	// beginning of the interval. There, as for a construction without a left bracket, the inside
	// begins at the position itself.
	const bool beginsSentence = construction.IsMainSentence() && bracket == sentenceEndPunctuator;
	if (!hasBracket(bracket) || (beginsSentence && position == interval.Begin))
		return position;
	for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
		// A line break opens the sentence too, but it is not consumed: the result is the position,
		// not the end of the break.
		if (beginsSentence && segment->Kind == TLexicalSegmentKind::LineBreak)
			return position;
		// Punctuators is a bit set, so with bracket 3 a segment holding binary 1000 passes. The
		// first segment that fits decides, and a virtual bracket leaves leftPunctuator null
		// although its segment is consumed.
		if ((segment->Punctuators >> bracket & 1) != 0 && !StartsCompositeTail(structure, segment->End)) {
			leftPunctuator = isRealBracket(bracket) ? segment : nullptr;
			return segment->End;
		}
	}
	return -1;
}

bool CConstructionMatcher::MatchesBracketVariants(const CModelMatch& match, const CLexicalSegment& rightPunctuator)
{
	const CObjectList<CBracketPair>& variants = match.Construction.GetBracketVariants();
	// Variants restrict only pairs whose two texts are known; without variants or without a text
	// on either side, the right bracket is accepted.
	if (match.LeftPunctuator == nullptr || variants.IsEmpty() || match.LeftPunctuator->Text.empty() ||
	    rightPunctuator.Text.empty())
		return true;
	return std::any_of(variants.begin(), variants.end(), [&](const CBracketPair* pair) {
		return pair->GetLeftBracket() == match.LeftPunctuator->Text && pair->GetRightBracket() == rightPunctuator.Text;
	});
}

// --- Capitals

bool CConstructionMatcher::CheckWordCapitalization(const CModelMatch& match, const CLexicalSegment& word)
{
	switch (match.Construction.GetCapitalization()) {
	case TC_Normal:
		return true;
	case TC_FirstCap:
		// Only words that begin before the end of the first word are tested. With FirstWordEnd 5,
		// a word at 0 needs its capital and a word at 6 does not. The right part of a compound is
		// exempt.
		return word.Begin >= match.FirstWordEnd || word.RightCompositePart || IsCapitalized(word);
	case TC_AllFirstCap:
		return word.RightCompositePart || IsCapitalized(word) || word.IsSureGrammatical;
	case TC_AllCaps:
		break;
	}
	// A construction wanting capitals throughout must not get here, because one word can't settle
	// that question.
	GenerateInternalError("words are not checked for capitals alone");
}

static bool fulfils(CTextCapitalizations fulfilled, TTextCapitalization wanted)
{
	// The shift keeps the wanted bit and those above it, so a higher capitalization also satisfies
	// a lower wish. With only bit 2 set, a wish of 1 is fulfilled and a wish of 3 is not.
	return fulfilled.Bits() >> wanted != 0;
}

bool CConstructionMatcher::CheckChildCapitalization(const CModelMatch& match, const CBracketedSegment& child)
{
	const TTextCapitalization wanted = match.Construction.GetCapitalization();
	switch (wanted) {
	case TC_Normal:
		return true;
	case TC_FirstCap:
		// The child matters only if it contains the first word of the match, which shows in both
		// having the same first word end.
		return child.FirstWordEnd != match.FirstWordEnd || fulfils(child.Capitalization, wanted);
	case TC_AllFirstCap:
		return fulfils(child.Capitalization, wanted);
	case TC_AllCaps:
		break;
	}
	GenerateInternalError("constructions are not checked for capitals alone");
}

// Words and constructions inside must have the capitals that the construction wants, unless it is forgiven all.
bool CConstructionMatcher::canRead(const CModelMatch& match, const CLexicalSegment& segment)
{
	return !segment.IsWordLike() || match.IsAtSentenceStart || CheckWordCapitalization(match, segment);
}

bool CConstructionMatcher::canHave(const CModelMatch& match, const CBracketedSegment& child)
{
	return match.IsAtSentenceStart || CheckChildCapitalization(match, child);
}

// --- Words and spaces around

// Do the brackets enclose one word or one compound?
bool CConstructionMatcher::IsSingleWordInBrackets(const CBracketedSegment& segment) const
{
	// Outside the brackets there must be a space or punctuator on both sides, so brackets inside a
	// longer word don't count.
	if (!segment.HasBothBrackets() || !structure.HasIncomingSegmentOfKinds(SpacesAndPunctuators, segment.Begin) ||
	    !structure.HasOutgoingSegmentOfKinds(SpacesAndPunctuators, segment.End))
		return false;
	const int begin = segment.InternalBegin, end = segment.InternalEnd;
	for (int position = begin; position <= end; ++position) {
		if (position > begin) {
			for (const CLexicalSegment* word : structure.GetIncoming(position)) {
				// Seen from its end, a segment may not cross the left bracket, and may begin
				// further inside only as the right part of a compound. The test below mirrors this
				// from the segment's begin. Inside 3 to 10, one word 3-10 passes, while 3-6 and
				// 6-10 pass only as left and right compound parts.
				if (!word->IsOverlay() && (word->Begin < begin || (word->Begin > begin && !word->RightCompositePart)))
					return false;
			}
		}
		if (position < end) {
			for (const CLexicalSegment* word : structure.GetOutgoing(position)) {
				if (!word->IsOverlay() && (word->End > end || (word->End < end && !word->LeftCompositePart)))
					return false;
			}
		}
	}
	return true;
}

// A construction without a right bracket is not found again with the spaces behind it.
bool CConstructionMatcher::HasMatchEndingBeforeSpaces(const CModelMatch& match, int position) const
{
	for (const CLexicalSegment* space : structure.GetIncoming(position)) {
		// The space must begin behind the internal begin, so that something is left inside the
		// match. The recursion below walks back over a run of spaces: from 7 over 6-7 and 5-6, it
		// asks for matches ending at 6 and then at 5.
		if (space->Kind != TLexicalSegmentKind::Space || space->Begin <= match.InternalBegin)
			continue;
		const CSentenceGraph::CArcs& found = graph.GetIncoming(space->Begin);
		if (std::any_of(found.begin(), found.end(),
		                [&match](const CBracketedSegment* segment) {
							return segment->Construction == &match.Construction && segment->Begin == match.Begin &&
			                       segment->InternalBegin == match.InternalBegin;
						}) ||
		    HasMatchEndingBeforeSpaces(match, space->Begin))
			return true;
	}
	return false;
}

// --- How likely a punctuator is

bool CConstructionMatcher::IsPunctuatorQualityAcceptable(const CLexicalSegment& punctuator)
{
	constexpr CQuality lowest(-306);
	if (!punctuatorQualities)
		EvaluatePunctuatorQualities();
	const auto found = punctuatorQualities->find(&punctuator);
	// A punctuator that the evaluator gave no quality is acceptable; only a known quality below
	// the limit refuses it.
	return found == punctuatorQualities->end() || found->second >= lowest;
}

void CConstructionMatcher::EvaluatePunctuatorQualities()
{
	// The map is made before the evaluator is tested, so without an evaluator it stays empty,
	// every punctuator is accepted and no second evaluation is tried.
	punctuatorQualities.emplace();
	if (context.PunctuatorEvaluator == nullptr)
		return;
	std::uint32_t sentenceEnds = GetPunctuatorSet(sentenceEndPunctuator);
	constructions.ForEach([&](int number) {
		const CBracketedConstruction& construction = GetConstruction(number);
		if (construction.IsMainSentence() && !construction.IsEndParagraph())
			sentenceEnds |= GetPunctuatorSet(construction.GetRightBracket());
	});
	context.PunctuatorEvaluator->EvaluatePunctuators(interval.Begin, interval.End, sentenceEnds, *punctuatorQualities);
}

// --- Brackets that look alike on both sides: what seems to close may open

bool CConstructionMatcher::CheckNeighbourConstructions(const CBracketedSegment& segment) const
{
	const CBracketedConstruction& construction = *segment.Construction;
	const std::int32_t bracket = construction.GetLeftBracket();
	const bool isSymmetric = bracket == construction.GetRightBracket();
	const auto isSame = [&construction](const CBracketedSegment* other) {
		return other->Construction == &construction;
	};
	if (isSymmetric) {
		// In a row of quotes such as "a" "b", with a mark at 0, 2, 4 and 6, the segment 0-5 is
		// refused: 0-3 is shorter, a space ends at 4, and another quote starts at 4. The supposed
		// closing mark is really an opening one.
		const CSentenceGraph::CArcs& starting = graph.GetOutgoing(segment.Begin);
		const bool hasShorter = std::any_of(starting.begin(), starting.end(), [&](const CBracketedSegment* other) {
			return isSame(other) && other->End < segment.End && other->HasBothBrackets();
		});
		if (hasShorter && IsFollowedBySameConstruction(segment))
			return false;

		// The first bracket has no space before it, the last one has one behind it: another pair may fit better.
		if (isRealBracket(bracket) && segment.Begin > structure.GetBegin() &&
		    !structure.HasIncomingSpace(segment.Begin) && segment.End < structure.GetEnd() &&
		    structure.HasOutgoingSegmentOfKinds(SpaceSegmentKinds, segment.End)) {
			const CSentenceGraph::CArcs& ending = graph.GetIncoming(segment.End);
			if (std::any_of(ending.begin(), ending.end(), [&](const CBracketedSegment* other) {
					return isSame(other) && other->Begin > segment.Begin && other->HasBothBrackets();
				}))
				return false;
		}
	}
	if (IsSplitIntoTwo(segment))
		return false;
	// The mirror case: the opening mark may itself close an earlier construction. In "a" b "c",
	// the segment from the second mark to the third has a space just inside each mark, a quote
	// ending at its internal begin and another starting at its internal end, so it is refused.
	if (isSymmetric && segment.HasBothBrackets() &&
	    structure.HasOutgoingSegmentOfKinds(SpaceSegmentKinds, segment.InternalBegin)) {
		const CSentenceGraph::CArcs& before = graph.GetIncoming(segment.InternalBegin);
		if (std::any_of(before.begin(), before.end(), isSame) && IsFollowedBySameConstruction(segment))
			return false;
	}
	return true;
}

bool CConstructionMatcher::IsFollowedBySameConstruction(const CBracketedSegment& segment) const
{
	return structure.HasIncomingSpace(segment.InternalEnd) &&
	       HasArcOfConstructionAt(*segment.Construction, segment.InternalEnd);
}

// Are there two of the kind, side by side, in place of this one?
bool CConstructionMatcher::IsSplitIntoTwo(const CBracketedSegment& segment) const
{
	if (!segment.HasBothBrackets())
		return false;
	// Taking the shortest on each side is enough: candidates share one end, so if the shortest two
	// overlap, longer ones overlap as well.
	const auto findShortest = [&segment](const CSentenceGraph::CArcs& candidates, auto isInside) {
		const CBracketedSegment* shortest = nullptr;
		for (const CBracketedSegment* other : candidates) {
			if (other->Construction == segment.Construction && isInside(other) &&
			    (shortest == nullptr || other->End - other->Begin < shortest->End - shortest->Begin))
				shortest = other;
		}
		return shortest;
	};
	const CBracketedSegment* last =
		findShortest(graph.GetIncoming(segment.End),
	                 [&segment](const CBracketedSegment* other) { return other->Begin > segment.Begin; });
	if (last == nullptr)
		return false;
	const CBracketedSegment* first =
		findShortest(graph.GetOutgoing(segment.Begin),
	                 [&segment](const CBracketedSegment* other) { return other->End < segment.End; });
	// The two may touch or leave a gap, but not overlap. For a segment 0-9, parts 0-3 and 6-9
	// count as a split; parts 0-6 and 4-9 do not.
	return first != nullptr && last->Begin >= first->End;
}
