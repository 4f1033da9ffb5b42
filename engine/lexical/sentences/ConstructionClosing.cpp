/*
 * Decides where a construction that is being read may end, and records these places in the
 * sentence graph. FinishAt receives the states at a position and tries a bracket that follows, one
 * that a child has already read, and one that lies inside a child; each success goes through
 * AddFoundSegment, which can still refuse it for its surroundings or its capitals. The match
 * counts what was found: from the fourth segment on, right brackets must be of acceptable quality
 * and the reach of the match is cut. CheckSegment later reads the recorded segments backward from
 * their final states.
 */
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/sentences/ConstructionMatcher.h"
#include "lexical/sentences/SentenceSigns.h"

// The first matches are taken as they come; later ones must end with a punctuator that is likely there.
static constexpr int FreelyFound = 4;

// As most positions are.
bool CConstructionMatcher::isFarFromRightBracket(const CModelMatch& match, int position) const
{
	const std::int32_t bracket = match.Construction.GetRightBracket();
	const auto mayClose = [bracket](const CLexicalSegment* segment) {
		return (segment->Punctuators >> bracket & 1) != 0 || segment->Kind == TLexicalSegmentKind::LineBreak;
	};
	// With no child ending here and neither bracket nor line break on either side, none of the
	// ways in FinishAt can succeed. The interval's end is left out because a sentence may end
	// there without a punctuator.
	return hasBracket(bracket) && position < interval.End && graph.GetIncoming(position).empty() &&
	       std::ranges::none_of(structure.GetOutgoing(position), mayClose) &&
	       std::ranges::none_of(structure.GetIncoming(position), mayClose);
}

// The automaton accepts what was read up to the position: a right bracket may follow. Constructions that end at the
// same place may share it, or have it inside their own.
bool CConstructionMatcher::FinishAt(CModelMatch& match, int position, const CStateQualityList& states)
{
	// With the log on, the long way is taken all the same, so that the reasons for a failure are
	// written.
	if (!log.IsOn() && isFarFromRightBracket(match, position))
		return false;
	if (IsCompositeSplitPoint(structure, position)) {
		log.Message(u"Composite split point");
		return false;
	}
	const CBracketedConstruction& construction = match.Construction;
	const std::int32_t bracket = construction.GetRightBracket();
	const bool endsWithSentence = construction.IsMainSentence() && bracket == sentenceEndPunctuator;
	CStateQualityList finished;
	finished.CopyIntersection(states, construction.GetFinalStates());
	// Without a bracket to wait for, the inner and the outer end are the same.
	if (!hasBracket(bracket) || (endsWithSentence && position == interval.End))
		return AddFoundSegment(match, position, position, false, finished);

	bool isFound = false, hasCandidate = false;
	if (position < match.MaxEnd) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			// MaxEnd may have been lowered by shrinkEnd, so this also holds back brackets beyond
			// the new limit.
			if (segment->End > match.MaxEnd)
				continue;
			if (endsWithSentence && segment->Kind == TLexicalSegmentKind::LineBreak) {
				hasCandidate = true;
				// The line break takes the place of the sentence's punctuator but stays outside
				// the segment.
				isFound |= AddFoundSegment(match, position, position, false, finished);
			} else if (isRightBracket(match, *segment) && !StartsCompositeTail(structure, segment->End)) {
				// Noted before the quality is judged, so that a poor bracket isn't logged as a
				// missing one too.
				hasCandidate = true;
				if (!isGoodRightBracket(match, *segment))
					continue;
				// Readings that end before the bracket and those whose last child ends with it are
				// put together in one segment. If there are any of the latter, it is marked as
				// shared and so has to find its children in the check.
				CStateQualityList reached = StepOverSharedRightBracket(match, *segment);
				const bool isShared = !reached.IsEmpty();
				reached.AddAll(finished);
				isFound |= AddFoundSegment(match, position, segment->End, isShared, reached);
			}
		}
	}

	// A construction inside may have read the bracket already …
	for (const CLexicalSegment* segment : structure.GetIncoming(position)) {
		// The bracket lies before the position here. For one from 11 to 12, read by a child that
		// ends at 12, the parent gets InternalEnd 11 and End 12; a bracket right at InternalBegin
		// would leave it empty.
		if (segment->Begin <= match.InternalBegin || !isRightBracket(match, *segment))
			continue;
		const CStateQualityList shared = StepOverSharedRightBracket(match, *segment);
		if (shared.IsEmpty())
			continue;
		hasCandidate = true;
		if (isGoodRightBracket(match, *segment))
			isFound |= AddFoundSegment(match, segment->Begin, segment->End, true, shared);
	}
	// … or have it inside its own.
	const CStateQualityList moved = StepOverMovedRightBracket(match, position);
	// Both ends are the position, so the segment has no right bracket of its own; that is how
	// StepBackOverMovedRightBracket recognises it in the check.
	if (!moved.IsEmpty())
		isFound |= AddFoundSegment(match, position, position, true, moved);
	else if (!hasCandidate)
		log.Message(u"Right punctuator checking failed");
	return isFound;
}

bool CConstructionMatcher::isRightBracket(const CModelMatch& match, const CLexicalSegment& segment)
{
	const std::int32_t bracket = match.Construction.GetRightBracket();
	// The comparison must stay in front, since the number is used as a shift count.
	return bracket != UndefinedPunctuator && (segment.Punctuators >> bracket & 1) != 0 &&
	       MatchesBracketVariants(match, segment);
}

bool CConstructionMatcher::isGoodRightBracket(const CModelMatch& match, const CLexicalSegment& segment)
{
	if (match.FoundCount < FreelyFound || IsPunctuatorQualityAcceptable(segment))
		return true;
	log.Message(u"Punctuator quality too low");
	return false;
}

// Adds where the child leads when the construction ends with it.
bool CConstructionMatcher::finishWithChild(const CModelMatch& match, const CBracketedSegment& child,
                                           CStateQualityList& reached) const
{
	// The child is stepped over again from the states at its beginning, because the construction
	// must be finished right behind it: only final states are collected, and the match's own map
	// stays as it is.
	const CBracketedConstruction& parent = match.Construction;
	const CStateQualityList* const states = match.States->Find(child.Begin);
	if (states == nullptr)
		return false;
	CStateQualityList finished =
		StepForward(parent, parent.GetEmbeddedConstructionStates(child.Construction->GetNumber()), *states);
	finished.IntersectWith(parent.GetFinalStates());
	if (finished.IsEmpty())
		return false;
	finished.AddToQualities(child.GetCostInside(match.IsAtSentenceStart, match.FirstWordEnd));
	reached.AddAll(finished);
	return true;
}

// The states behind constructions inside that end with the same bracket.
CStateQualityList CConstructionMatcher::StepOverSharedRightBracket(const CModelMatch& match,
                                                                   const CLexicalSegment& bracket) const
{
	const CBracketedConstruction& parent = match.Construction;
	CStateQualityList reached;
	if (!parent.RightBracketCanBeShared())
		return reached;
	for (const CBracketedSegment* child : graph.GetIncoming(bracket.End)) {
		// StepBackOverSharedRightBracket asks for the same positions and the same sharing; if one
		// of them is changed alone, segments are found here that the check can't read back.
		if (child->InternalEnd == bracket.Begin && child->Begin > match.InternalBegin &&
		    sharesRightBracket(parent, *child->Construction) &&
		    parent.GetEmbeddedModels().Contains(child->Construction->GetNumber()))
			finishWithChild(match, *child, reached);
	}
	return reached;
}

// The states behind constructions inside that end here and have the right bracket before their own: "I sleep."
CStateQualityList CConstructionMatcher::StepOverMovedRightBracket(const CModelMatch& match, int position)
{
	const CBracketedConstruction& parent = match.Construction;
	const std::int32_t bracket = parent.GetRightBracket();
	CStateQualityList reached;
	for (const CBracketedSegment* child : graph.GetIncoming(position)) {
		if (child->Begin < match.InternalBegin ||
		    (child->Construction->GetPunctuatorsMovedUnderRightBracket() >> bracket & 1) == 0 ||
		    !parent.GetEmbeddedModels().Contains(child->Construction->GetNumber()))
			continue;
		for (const CLexicalSegment* segment : structure.GetIncoming(child->InternalEnd)) {
			if (segment->Begin > match.InternalBegin && isRightBracket(match, *segment) &&
			    isGoodRightBracket(match, *segment))
				finishWithChild(match, *child, reached);
		}
	}
	return reached;
}

// --- What was found

std::u16string_view CConstructionMatcher::findObstacle(const CModelMatch& match, int internalEnd, int end) const
{
	const CBracketedConstruction& construction = match.Construction;
	// Once the match is stopped, nothing more is added to it, whatever the other tests would say.
	if (match.IsStopped)
		return u"Generation cutoff";
	// The interval's end counts as a paragraph end even without a line break.
	if (construction.IsEndParagraph() && end < interval.End &&
	    !structure.HasOutgoingSegmentOfKind(TLexicalSegmentKind::LineBreak, end))
		return u"Not at paragraph end";
	if (construction.IsMainSentence() && interval.EndsWithForbiddenAbbreviation(end, context.SegmentationRules))
		return u"Forbidden Abbreviation found";
	if (!hasBracket(construction.GetRightBracket()) && HasMatchEndingBeforeSpaces(match, end))
		return u"Using previous ignoring space";
	if (!interval.Markup.IsRangeConsistent(match.Begin, match.InternalBegin, internalEnd, end,
	                                       CTextMarkup::TBrackets::Loose)) {
		// Only a lexeme with this lemma excuses inconsistent markup; a construction without a
		// lexeme is refused.
		const CLexeme* lexeme = dictionary.GetLexeme(construction.GetLexeme());
		if (lexeme == nullptr || !lexeme->HasLemma(LexicalClassIgnorableBrackets))
			return u"Markup check failed";
	}
	return {};
}

// Does the stretch have the capitals that the construction wants? At a sentence start a small letter is forgiven, at a
// price.
std::optional<CConstructionMatcher::CCapitals> CConstructionMatcher::checkCapitals(const CModelMatch& match,
                                                                                   int internalEnd) const
{
	CCapitals capitals = {ComputeCapitalizationSet(structure, match.InternalBegin, internalEnd), false};
	if (RestrictCapitalization(capitals.Fulfilled, match.Construction.GetCapitalization()))
		return capitals;
	// Only a missing first capital can be forgiven; other demands are refused even at a sentence
	// start. The price is CapitalizationCost, one QualityUnit, which GetCost adds later.
	if (match.Construction.GetCapitalization() != SembraEngine::TC_FirstCap || !match.IsAtSentenceStart) {
		log.Message(u"Capitalization failed");
		return {};
	}
	log.Message(u"Capitalization violation");
	capitals.HasPenalty = true;
	return capitals;
}

CBracketedSegment* CConstructionMatcher::findFoundSegment(const CModelMatch& match, int internalEnd, int end) const
{
	// The same construction with the same outer and inner ends is one segment, however many
	// readings lead to it. Emergency segments are kept apart.
	for (CBracketedSegment* segment : graph.GetIncoming(end)) {
		if (!segment->IsEmergency && segment->Construction == &match.Construction && segment->Begin == match.Begin &&
		    segment->InternalBegin == match.InternalBegin && segment->InternalEnd == internalEnd)
			return segment;
	}
	return nullptr;
}

bool CConstructionMatcher::AddFoundSegment(CModelMatch& match, int internalEnd, int end, bool isShared,
                                           const CStateQualityList& states)
{
	if (const std::u16string_view obstacle = findObstacle(match, internalEnd, end); !obstacle.empty()) {
		log.Message(obstacle);
		return false;
	}
	const std::optional<CCapitals> capitals = checkCapitals(match, internalEnd);
	if (!capitals)
		return false;

	// An inner end before the end of the first child leaves no room for one. With FirstChildEnd
	// 14, a match that ends at 9 needs no children, one that ends at 14 or 20 does.
	const bool needsChildren = isShared || internalEnd >= match.FirstChildEnd;
	CBracketedSegment* segment = findFoundSegment(match, internalEnd, end);
	if (segment == nullptr) {
		segment = new CBracketedSegment();
		segment->Begin = match.Begin;
		segment->End = end;
		segment->InternalBegin = match.InternalBegin;
		segment->InternalEnd = internalEnd;
		segment->Construction = &match.Construction;
		segment->Capitalization = capitals->Fulfilled;
		segment->CapitalizationPenalty = capitals->HasPenalty;
		segment->FinalStates = states.StatesUnion();
		segment->FirstWordEnd = match.FirstWordEnd;
		segment->NeedsChildren = needsChildren;
		graph.AddArc(segment);
		CountSegment(*segment);
	} else if (!segment->IsBackwardChecked) {
		// Found by another reading before the check: the better quality and the final states of
		// both are kept, and one reading that needs children is enough to demand them.
		segment->ChildrenQuality = std::max(segment->ChildrenQuality, states.BestQuality());
		segment->FinalStates |= states.StatesUnion();
		segment->NeedsChildren |= needsChildren;
	} else if (!isEmergency) {
		// To be checked again.
		segment->Children.clear();
		// The old values belong to an earlier check, so they are replaced and not merged as above.
		// The children had to be cleared because AttachChildren only appends.
		segment->IsMainSentence = false;
		segment->IsBackwardChecked = false;
		segment->NeedsChildren = needsChildren;
		segment->ChildrenQuality = states.BestQuality();
		segment->FinalStates = states.StatesUnion();
	} else if (!segment->IsPossible()) {
		// The emergency search doesn't revive what has failed. A segment that passed is left as it
		// is and still counts as found.
		log.LogSegmentMessage(*segment, u"Already failed segment");
		return false;
	}

	// Counted once per search: three readings that lead to the same segment in one generation
	// raise FoundCount by one.
	if (segment->Generation < generation) {
		++match.FoundCount;
		segment->Generation = generation;
	}
	log.DumpSegment(*segment, CSentenceFindingLog::TPassMode::Forward, u"Found Bracket");
	// From here on findObstacle refuses all further ends of this match.
	match.IsStopped |= IsSingleWordInBrackets(*segment);
	if (match.FoundCount >= FreelyFound && !match.IsEndShrunk)
		shrinkEnd(match, end);
	return true;
}

// Enough was found: a longer match must reach a right bracket that is likely there.
void CConstructionMatcher::shrinkEnd(CModelMatch& match, int foundEnd)
{
	// Set first, so that the early returns below also count and the search for an end is made only
	// once.
	match.IsEndShrunk = true;
	const std::int32_t bracket = match.Construction.GetRightBracket();
	if (bracket == UndefinedPunctuator || rightBracketEnds[bracket].empty())
		return;
	const auto isGoodEnd = [this, bracket](int position) {
		const CLexicalStructure::CArcs& segments = structure.GetIncoming(position);
		return std::any_of(segments.begin(), segments.end(), [this, bracket](const CLexicalSegment* segment) {
			return segment->IsSeparator() && segment->Begin >= interval.Begin &&
			       (segment->Punctuators >> bracket & 1) != 0 && IsPunctuatorQualityAcceptable(*segment);
		});
	};
	const CArray<int>& ends = rightBracketEnds[bracket];
	int lastGood = foundEnd;
	// The ends must be sorted upward. With ends at 12, 20, 31 and 45, MaxEnd 40 and foundEnd 12,
	// first 31 is tried and then 20; if neither is good, the limit becomes 12.
	for (auto behind = std::ranges::upper_bound(ends, match.MaxEnd); behind != ends.begin() && behind[-1] > foundEnd;
	     --behind) {
		if (isGoodEnd(behind[-1])) {
			// Punctuation that follows directly stays within reach, so that a bracket behind the
			// good one isn't cut off.
			lastGood = interval.EndOfPunctuationRun(behind[-1]);
			break;
		}
	}
	// The limit may only shrink; the run of punctuation can have carried it to the old one or past
	// it.
	if (lastGood >= match.MaxEnd)
		return;
	match.MaxEnd = lastGood;
	match.MaxInternalEnd = std::min(match.MaxInternalEnd, lastGood);
	log.Attribute(u"Last good right punctuator is at ", lastGood);
}
