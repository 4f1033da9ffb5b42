/*
 * Checks a found segment by reading its construction from the end back to the beginning, over text
 * and over the constructions inside, which are checked in turn by the same CheckSegment. If the
 * backward pass met children, a forward pass follows over the states that the backward one has
 * left and attaches the children of best readings. The passes can't be exchanged: the forward one
 * needs the backward map and the children's finished checks. The outcome is kept in the segment,
 * so that another parent only reads it.
 */
#include "lexical/sentences/ConstructionMatcher.h"

bool CConstructionMatcher::CheckSegment(CBracketedSegment& segment)
{
	const CXmlLogNodeScope node = log.OpenNode(*segment.Construction);
	log.Link(*segment.Construction);
	log.LogSegmentMessage(segment, u"bcSegment");
	if (segment.IsBackwardChecked) {
		log.Message(segment.IsPossible() ? u"already checked" : u"already failed");
		return segment.IsPossible();
	}
	// Set before the work begins: children are checked recursively, and a call that comes back to
	// this segment must get an answer instead of starting the check again.
	segment.IsBackwardChecked = true;
	if (!segment.IsEmergency) {
		if (!CheckNeighbourConstructions(segment)) {
			log.Message(u"neighbour construction check failed");
			segment.ChildrenQuality = ImpossibleQuality;
			return false;
		}
		// Without children there is nothing to read again, and the quality that the segment has
		// stands.
		if (segment.NeedsChildren)
			segment.ChildrenQuality = findChildren(segment);
		if (!segment.IsPossible()) {
			log.Message(u"grammar failed");
			segment.ChildrenQuality = ImpossibleQuality;
			return false;
		}
	}
	log.Message(u"successfully checked");
	return true;
}

// Attaches the constructions that the best readings of the segment have inside, and answers the quality of these.
CQuality CConstructionMatcher::findChildren(CBracketedSegment& segment)
{
	const CStatesMapLease backwardStates(*this);
	// The end is known now, so the limits of the match are the segment's own.
	// CapitalizationPenalty can stand for IsAtSentenceStart, because checkCapitals gives the
	// penalty only at a sentence start; with it, a capital that is missing from a first word
	// shared with a child is charged once.
	CModelMatch match = {.Construction = *segment.Construction,
	                     .Begin = segment.Begin,
	                     .InternalBegin = segment.InternalBegin,
	                     .MaxEnd = segment.End,
	                     .MaxInternalEnd = segment.InternalEnd,
	                     .FirstWordEnd = segment.FirstWordEnd,
	                     .IsAtSentenceStart = segment.CapitalizationPenalty,
	                     .States = backwardStates.Get(),
	                     .LastChildEnd = segment.Begin};
	const CQuality quality = RunBackward(match, segment.FinalStates);
	// LastChildEnd begins at segment.Begin and moves only when a child is stepped over. If it
	// hasn't moved, no child can be attached and the forward pass is saved.
	if (!quality.IsPossible() || match.LastChildEnd <= segment.Begin)
		return quality;
	const CStatesMapLease forwardStates(*this);
	match.AllowedStates = backwardStates.Get();
	match.States = forwardStates.Get();
	return AttachChildren(match, segment, quality);
}

// --- Backward: which states lead to the end, and how well

CQuality CConstructionMatcher::RunBackward(CModelMatch& match, TConstructionStates finalStates)
{
	const CXmlLogNodeScope node = log.OpenNode(u"BackwardPass");
	const CStateQualityList finished(finalStates);
	int position = match.MaxInternalEnd;
	AddStates(match, position, finished);
	// A child that has the right bracket inside its own takes everything that ends here.
	if (StepBackOverMovedRightBracket(match, finished))
		--position;
	else
		StepBackOverSharedRightBracket(match, finished);
	// Steps lead only to smaller positions, so the list of a position is complete when the loop
	// gets there. InternalBegin itself is a goal and nothing is read back from it.
	for (; position > match.InternalBegin; --position) {
		const CStateQualityList* const states = match.States->Find(position);
		if (states == nullptr)
			continue;
		const CXmlLogNodeScope positionNode = log.OpenNode(u"BSMPosition", position);
		log.States(*states);
		StepBackOverSegments(match, position, *states);
		stepBackOverChildren(match, position, *states);
	}
	const CStateQualityList* const states = match.States->Find(match.InternalBegin);
	CStateQualityList initial;
	// A reading counts only if it arrives in a state in which the construction may begin.
	if (states != nullptr)
		initial.CopyIntersection(*states, match.Construction.GetInitialStates());
	return initial.BestQuality();
}

void CConstructionMatcher::stepBackOverChildren(CModelMatch& match, int position, const CStateQualityList& states)
{
	const CXmlLogNodeScope node = log.OpenNode(u"Models");
	for (CBracketedSegment* child : graph.GetIncoming(position)) {
		// Such a child begins before the parent's inner text and would fail the plain test below.
		// With a parent at Begin 10 and InternalBegin 11, a child at 10 and 11 shares the bracket,
		// though 10 >= 11 is false.
		const bool hasSharedLeftBracket = child->InternalBegin == match.InternalBegin && child->Begin == match.Begin &&
		                                  child->End < match.MaxInternalEnd &&
		                                  sharesLeftBracket(match.Construction, *child->Construction);
		if (!child->IsEmergency && (child->Begin >= match.InternalBegin || hasSharedLeftBracket))
			StepBackOverChild(match, *child, TMovedPunctuators::Read, states);
	}
}

// A child that has all of its parent inside, brackets included, would be the parent under another name.
static bool hasAsContent(const CBracketedSegment& child, int begin, int end)
{
	return child.InternalBegin == begin && child.InternalEnd == end;
}

bool CConstructionMatcher::StepBackOverChild(CModelMatch& match, CBracketedSegment& child,
                                             TMovedPunctuators movedPunctuators, CStateQualityList states)
{
	const CBracketedConstruction& parent = match.Construction;
	if (hasAsContent(child, match.Begin, match.MaxEnd) || !canHave(match, child))
		return false;
	// The states are a copy, since this step changes them for this child only. Skip is for a moved
	// punctuator that is the parent's own right bracket and hence no part of what the parent
	// reads.
	if (movedPunctuators == TMovedPunctuators::Read &&
	    !StepOverMovedPunctuators(parent, child.Construction->GetPunctuatorsMovedUnderRightBracket(), child.InternalEnd,
	                              states, TReading::Backward))
		return false;
	const CConstructionTransitions symbol = parent.GetEmbeddedConstructionStates(child.Construction->GetNumber());
	// The cheap test of the states comes first, because CheckSegment may read the whole child and
	// all that lies in it.
	if (!states.Intersects(symbol.NextStates) || !CheckSegment(child))
		return false;
	CStateQualityList previous = StepBackward(parent, symbol, states);
	// If parent and child both lack the capital and FirstWordEnd is 3 for both, the child costs no
	// more than its ChildrenQuality; if it is 3 and 7, one QualityUnit is added to the cost.
	previous.AddToQualities(child.GetCostInside(match.IsAtSentenceStart, match.FirstWordEnd));
	// A shared left bracket lies before the place where the parent's reading begins.
	if (!AddStates(match, std::max(child.Begin, match.InternalBegin), previous))
		return false;
	match.LastChildEnd = std::max(match.LastChildEnd, child.End);
	log.LogSegmentConstruction(child);
	return true;
}

void CConstructionMatcher::StepBackOverSharedRightBracket(CModelMatch& match, const CStateQualityList& states)
{
	if (!match.HasRightBracket() || !match.Construction.RightBracketCanBeShared())
		return;
	// These children end behind the bracket, at MaxEnd, so the loop of RunBackward, which looks at
	// what ends at inner positions, would miss them.
	for (CBracketedSegment* child : graph.GetIncoming(match.MaxEnd)) {
		if (child->InternalEnd == match.MaxInternalEnd && child->Begin > match.InternalBegin &&
		    sharesRightBracket(match.Construction, *child->Construction))
			StepBackOverChild(match, *child, TMovedPunctuators::Read, states);
	}
}

bool CConstructionMatcher::StepBackOverMovedRightBracket(CModelMatch& match, const CStateQualityList& states)
{
	const std::int32_t bracket = match.Construction.GetRightBracket();
	// FinishAt lets a construction with a right bracket end without one of its own only at a
	// sentence end or through a bracket moved into a child. With the sentence end excluded here,
	// the moved bracket remains.
	if (match.HasRightBracket() || !isRealBracket(bracket) || bracket == sentenceEndPunctuator)
		return false;
	for (CBracketedSegment* child : graph.GetIncoming(match.MaxInternalEnd)) {
		if (child->Begin < match.InternalBegin ||
		    (child->Construction->GetPunctuatorsMovedUnderRightBracket() >> bracket & 1) == 0)
			continue;
		// The bracket must be the last thing in the child's inner text: a segment that ends at
		// InternalEnd and doesn't begin before InternalBegin.
		for (const CLexicalSegment* segment : structure.GetIncoming(child->InternalEnd)) {
			if (segment->Begin >= child->InternalBegin && (segment->Punctuators >> bracket & 1) != 0)
				StepBackOverChild(match, *child, TMovedPunctuators::Skip, states);
		}
	}
	// True even if no child fitted: the segment needs such a child, and RunBackward must not try
	// other ways back from its end.
	return true;
}

// --- Forward again, over states that lead to the end: which children does a best reading have?

CQuality CConstructionMatcher::AttachChildren(CModelMatch& match, CBracketedSegment& segment, CQuality bestQuality)
{
	const CXmlLogNodeScope node = log.OpenNode(u"AttachChildren");
	// The call also does work: it puts the initial states into the forward map. It can't fail
	// after a possible backward pass, which ended in one of them.
	Verify(AddStates(match, match.InternalBegin, CStateQualityList(match.Construction.GetInitialStates())),
	       "a construction was read backward, but can't begin");
	const auto attach = [&](int position, int sharedLeftBracketEnd, const CStateQualityList& states) {
		return AttachChildrenAt(match, position, sharedLeftBracketEnd, states, segment, bestQuality);
	};
	int reached = match.InternalBegin;
	// The bound grows while the loop runs. From 10 with a step to 14, positions 11 to 13 are
	// passed over for want of states; if nothing leads on from 14, the loop ends there.
	for (int position = reached; position <= std::min(reached, match.MaxInternalEnd - 1); ++position) {
		const CStateQualityList* const states = match.States->Find(position);
		if (states == nullptr)
			continue;
		const CXmlLogNodeScope positionNode = log.OpenNode(u"FSMPosition", position);
		reached = std::max(reached, stepFrom(match, position, *states, attach));
		log.States(*states);
	}
	const CStateQualityList* const states = match.States->Find(match.MaxInternalEnd);
	return states != nullptr ? states->BestQuality() : ImpossibleQuality;
}

// Of a reading that goes through a state of both lists.
static CQuality getBestTotal(const CStateQualityList& forward, const CStateQualityList& backward)
{
	CQuality best = ImpossibleQuality;
	// Only pairs with a common state are added up. If state A has -2 before and -3 behind, and
	// state B has 0 but only behind, the best total is -5.
	for (const CStateQualityList::CEntry& before : forward) {
		for (const CStateQualityList::CEntry& behind : backward) {
			if ((before.States & behind.States) != 0)
				best = std::max(best, before.Quality() + behind.Quality());
		}
	}
	return best;
}

int CConstructionMatcher::AttachChildrenAt(CModelMatch& match, int position, int sharedLeftBracketEnd,
                                           const CStateQualityList& states, CBracketedSegment& segment,
                                           CQuality bestQuality)
{
	const CBracketedConstruction& parent = match.Construction;
	if (sharedLeftBracketEnd != NoSharedBracket && !parent.LeftBracketCanBeShared())
		return position;
	const CXmlLogNodeScope node = log.OpenNode(u"Models");
	int reached = position;
	for (CBracketedSegment* child : graph.GetOutgoing(position)) {
		// Nothing is checked for the first time here: a child that the backward pass never
		// accepted lies on no reading that reaches the end.
		if (!child->IsBackwardChecked || child->IsEmergency || !child->IsPossible() ||
		    (sharedLeftBracketEnd != NoSharedBracket &&
		     (child->InternalBegin != sharedLeftBracketEnd || !sharesLeftBracket(parent, *child->Construction))))
			continue;
		const bool hasSharedRightBracket = match.HasRightBracket() && child->InternalEnd == match.MaxInternalEnd &&
		                                   child->End == match.MaxEnd && child->Begin > match.InternalBegin &&
		                                   sharesRightBracket(parent, *child->Construction);
		if ((child->End > match.MaxInternalEnd && !hasSharedRightBracket) ||
		    hasAsContent(*child, match.Begin, match.MaxEnd) || !canHave(match, *child))
			continue;
		// A shared right bracket lies outside the inner text. With MaxInternalEnd 11, a child that
		// ends at 12 leads to 11, where the backward pass has put the final states.
		const int end = std::min(child->End, match.MaxInternalEnd);
		const CStateQualityList* const allowed = match.AllowedStates->Find(end);
		if (allowed == nullptr)
			continue;
		CStateQualityList next =
			StepForward(parent, parent.GetEmbeddedConstructionStates(child->Construction->GetNumber()), states);
		if (!StepOverMovedPunctuators(parent, child->Construction->GetPunctuatorsMovedUnderRightBracket(),
		                              child->InternalEnd, next, TReading::Forward))
			continue;
		// States from which the end can't be reached are dropped before the costs are compared.
		next.IntersectWith(allowed->StatesUnion());
		if (next.IsEmpty())
			continue;
		next.AddToQualities(child->GetCostInside(match.IsAtSentenceStart, match.FirstWordEnd));
		// The way here with the child, plus the best way from here to the end, is the best whole
		// reading that has the child. Against a best quality of -4 a child with -6 is dropped and
		// one with -4 kept, so equally good alternatives are all attached and may overlap.
		const CQuality total = getBestTotal(next, *allowed);
		if (total < bestQuality)
			continue;
		AddStates(match, end, next);
		reached = std::max(reached, end);
		segment.Children.push_back({child, total.Units()});
		log.LogSegmentConstruction(*child);
	}
	return reached;
}
