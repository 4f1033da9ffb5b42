/*
 * Moves sets of model states across the text, one segment at a time, forwards or backwards.
 * StepOverSegments and StepBackOverSegments take the states at a position, let readSegment work
 * out where a neighbouring segment leads, and hand the result to AddStates, which stores it in
 * match.States at the other end of that segment. Blanks pass states on without reading a symbol. A
 * position should be stepped from after the segments leading to it have brought their states,
 * since states that arrive later are not carried on.
 */
#include "lexical/sentences/ConstructionMatcher.h"

// Only states that lead to the end count, once these are known.
bool CConstructionMatcher::AddStates(CModelMatch& match, int position, const CStateQualityList& states) const
{
	// The answer tells whether a state got through, not whether it was new at the position.
	if (states.IsEmpty())
		return false;
	if (match.AllowedStates == nullptr) {
		(*match.States)[position].AddAll(states);
		return true;
	}
	const CStateQualityList* const allowed = match.AllowedStates->Find(position);
	// With states {2, 5} and a union of {5, 7} allowed here, 5 alone is stored. A position without
	// an entry in AllowedStates lets nothing through.
	CStateQualityList useful;
	if (allowed == nullptr || !useful.CopyIntersection(states, allowed->StatesUnion()))
		return false;
	(*match.States)[position].AddAll(useful);
	return true;
}

CConstructionTransitions CConstructionMatcher::GetSegmentSymbolStates(const CBracketedConstruction& construction,
                                                                      const CLexicalSegment& segment)
{
	if (segment.IsSeparator())
		return construction.GetPunctuatorStates(segment.Punctuators);
	if (segment.BracketedConstructions.empty())
		return construction.GetNormalLexemesTransitions();
	// A segment can stand for several constructions at once, so their transitions are united and
	// reading it may follow any of them.
	CConstructionTransitions transitions;
	for (const CBracketedConstruction* embedded : segment.BracketedConstructions)
		transitions |= construction.GetEmbeddedConstructionStates(embedded->GetNumber());
	return transitions;
}

static std::uint32_t getMovedPunctuators(const CLexicalSegment& segment)
{
	std::uint32_t punctuators = 0;
	for (const CBracketedConstruction* construction : segment.BracketedConstructions)
		punctuators |= construction->GetPunctuatorsMovedUnderRightBracket();
	return punctuators;
}

static bool isBlank(const CLexicalSegment& segment) { return SpaceAndLineBreakSegmentKinds.Contains(segment.Kind); }

// Where the segment leads; nowhere if it can't be read.
CStateQualityList CConstructionMatcher::readSegment(const CModelMatch& match, const CLexicalSegment& segment,
                                                    const CStateQualityList& states, TReading reading) const
{
	const CBracketedConstruction& construction = match.Construction;
	const bool isForward = reading == TReading::Forward;
	const std::uint32_t movedPunctuators = getMovedPunctuators(segment);
	CStateQualityList stepped;
	if (movedPunctuators != 0 && !isForward) {
		// Moved punctuators stand at the end of the segment, so they are read first going
		// backwards and last going forwards. The copy is needed because the step changes its
		// argument, and states belongs to the caller.
		stepped = states;
		StepOverMovedPunctuators(construction, movedPunctuators, segment.InternalEnd, stepped, reading);
	}
	const CStateQualityList& from = movedPunctuators != 0 && !isForward ? stepped : states;

	const CConstructionTransitions symbol = GetSegmentSymbolStates(construction, segment);
	CStateQualityList next = Step(construction, symbol, from, reading);
	if (next.IsEmpty())
		return next;
	// The parts of a compound may count as one word.
	if (segment.IsWordLike() && (isForward ? segment.LeftCompositePart : segment.RightCompositePart)) {
		// Such a part both steps and stays: if its symbol leads from 3 to 4, reading {3} forwards
		// gives {3, 4}. States from which the symbol can't be read don't stay.
		CStateQualityList stay;
		stay.CopyIntersection(from, isForward ? symbol.PrevStates : symbol.NextStates);
		next.AddAll(stay);
	}
	if (isForward)
		StepOverMovedPunctuators(construction, movedPunctuators, segment.InternalEnd, next, reading);
	return next;
}

CConstructionMatcher::CSteps CConstructionMatcher::StepOverSegments(CModelMatch& match, int position,
                                                                    const CStateQualityList& states) const
{
	const CBracketedConstruction& construction = match.Construction;
	// A finished sentence without a bracket doesn't go on behind a space.
	const bool endsAtBlank =
		construction.IsMainSentence() && !construction.IsEndParagraph() && !hasBracket(construction.GetRightBracket());
	const auto stepOver = [&](const CLexicalSegment& segment) {
		if (!isBlank(segment))
			return canRead(match, segment) &&
			       AddStates(match, segment.End, readSegment(match, segment, states, TReading::Forward));
		if (!endsAtBlank)
			return AddStates(match, segment.End, states);
		// A path that is already finished stops before the blank. If all the states are final,
		// nothing is carried over and the segment counts as not stepped over.
		CStateQualityList unfinished;
		return unfinished.CopyIntersection(states, ~construction.GetFinalStates()) &&
		       AddStates(match, segment.End, unfinished);
	};
	const CXmlLogNodeScope node = log.OpenNode(u"Segments");
	CSteps steps = {position, false};
	for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
		if (segment->End > match.MaxInternalEnd)
			continue;
		// Set before the segment is tried, so a word that can't be read counts too, and so does a
		// line break.
		steps.HasNonSpace |= segment->Kind != TLexicalSegmentKind::Space;
		if (!stepOver(*segment))
			continue;
		steps.Reached = std::max(steps.Reached, segment->End);
		log.DumpLexicalSegment(*segment);
	}
	return steps;
}

void CConstructionMatcher::StepBackOverSegments(CModelMatch& match, int position, const CStateQualityList& states) const
{
	const CXmlLogNodeScope node = log.OpenNode(u"Segments");
	for (const CLexicalSegment* segment : structure.GetIncoming(position)) {
		if (segment->Begin < match.InternalBegin)
			continue;
		if (isBlank(*segment)) {
			// Blanks carry all the states back unchanged, final ones included, and are not logged.
			AddStates(match, segment->Begin, states);
		} else if (canRead(match, *segment) &&
		           AddStates(match, segment->Begin, readSegment(match, *segment, states, TReading::Backward))) {
			log.DumpLexicalSegment(*segment);
		}
	}
}

// Punctuators that end a construction inside may belong to the construction around it. What reading them leads to is
// added, or takes the place of the states when nothing else stands there.
bool CConstructionMatcher::StepOverMovedPunctuators(const CBracketedConstruction& construction,
                                                    std::uint32_t punctuators, int position, CStateQualityList& states,
                                                    TReading reading) const
{
	if (punctuators == 0)
		return true;
	const std::int32_t rightBracket = construction.GetRightBracket();
	CStateQualityList moved;
	bool keepsOld = false;
	for (const CLexicalSegment* segment : structure.GetIncoming(position)) {
		// The old states stay if the position can also be reached by a word or by a separator with
		// some other punctuator. With A and B moved, a separator that may be A or C has A in
		// common, which differs from its own set, so the old states are kept.
		keepsOld |= segment->IsWordLike();
		if (!segment->IsSeparator())
			continue;
		const std::uint32_t common = segment->Punctuators & punctuators;
		keepsOld |= common != segment->Punctuators;
		if (common == 0)
			continue;
		moved.AddAll(Step(construction, construction.GetPunctuatorStates(common), states, reading));
		// Going forwards, the moved punctuator may be the right bracket of this very construction.
		// Final states then pass unchanged, even if no step leads on from them.
		if (reading == TReading::Forward && (common & GetPunctuatorSet(rightBracket)) != 0) {
			CStateQualityList finished;
			finished.CopyIntersection(states, construction.GetFinalStates());
			moved.AddAll(finished);
		}
	}
	// The states are changed after the loop because each separator must be read from the same
	// starting set. If neither a word nor a fitting separator ends here, moved is empty and so is
	// the result.
	if (keepsOld)
		states.AddAll(moved);
	else
		states = moved;
	return !states.IsEmpty();
}
