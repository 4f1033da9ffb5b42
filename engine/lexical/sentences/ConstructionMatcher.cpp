/*
 * Searches an interval for constructions by running their automata forward, and puts what may be
 * closed into the sentence graph. A search for a main sentence opens its left bracket, limits how
 * far it may run, then carries automaton states from position to position; a child that could
 * begin on the way is searched for in the same manner, recursively. A cache for each position
 * keeps a search from being repeated and stops a construction from calling itself at the same
 * place. The cached answers hold for one horizon and one pass, so changing either clears them. The
 * horizon starts before the text and must be extended before a search can match anything.
 */
#include "lexical/sentences/ConstructionMatcher.h"

#include "dictionary/forms/Punctuator.h"

// Depth starts at -1, so an outermost search runs at 0; a search at depth 100 still reads words
// but looks for no children.
static constexpr int MaxDepth = 100;
static constexpr int MaxSegmentCount = 10000;
static constexpr int MaxEmergencyWords = 75;

// The context, interval and graph are kept by reference and must outlive the matcher.
CConstructionMatcher::CConstructionMatcher(const CSentenceFindingContext& context, const CTextInterval& interval,
                                           const CConstructionSet& constructions, CSentenceGraph& graph)
	: context(context),
	  log(context.Log),
	  dictionary(*context.Dictionary),
	  structure(context.Structure),
	  interval(interval),
	  graph(graph),
	  emptyPunctuator(dictionary.Header().EmptyPunctuator),
	  sentenceEndPunctuator(dictionary.Header().SentenceEndPunctuator),
	  searchCache(interval.Begin, interval.End)
{
	collectBrackets(constructions);
	findFirstWordEnds();
}

void CConstructionMatcher::findFirstWordEnds()
{
	// There is one entry more than the interval has positions, so that its end can be looked up
	// too. Going backward carries the smallest end along: with words 0-5 and 6-11 in an interval
	// 0-11, position 0 gives 5 and positions 1 to 11 give 11. Where no word follows, the value is
	// the interval's end.
	firstWordEnds.resize(interval.End - interval.Begin + 1, interval.End);
	for (int position = interval.End - 1, end = interval.End; position >= interval.Begin; --position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->IsWordLike())
				end = std::min(end, segment->End);
		}
		firstWordEnds[position - interval.Begin] = end;
	}
}

// Picks the constructions that the interval can have, and notes where each may end.
void CConstructionMatcher::collectBrackets(const CConstructionSet& available)
{
	std::uint32_t leftBrackets = 0, rightBrackets = 0;
	available.ForEach([&](int number) {
		leftBrackets |= GetPunctuatorSet(GetConstruction(number).GetLeftBracket());
		rightBrackets |= GetPunctuatorSet(GetConstruction(number).GetRightBracket());
	});
	for (const CPunctuator* punctuator : dictionary.Punctuators()) {
		if (punctuator->IsVirtual())
			virtualPunctuators |= punctuator->GetBit();
	}

	// Virtual punctuators that some construction wants, the empty one and the sentence end count
	// as present without standing in the text. Otherwise the constructions that use them would be
	// dropped below.
	std::uint32_t present = (virtualPunctuators & (leftBrackets | rightBrackets)) | GetPunctuatorSet(emptyPunctuator) |
	                        GetPunctuatorSet(sentenceEndPunctuator);
	for (int position = interval.Begin; position < interval.End; ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (!segment->IsSeparator())
				continue;
			present |= segment->Punctuators;
			// Each round takes the lowest set bit and clears it: binary 1010 files the end under
			// 1, then under 3. Virtual punctuators get no list, which findSearchEnd takes to mean
			// that the horizon is the limit.
			for (std::uint32_t ending = segment->Punctuators & rightBrackets & ~virtualPunctuators; ending != 0;
			     ending &= ending - 1)
				rightBracketEnds[std::countr_zero(ending)].push_back(segment->End);
		}
	}
	// The ends were gathered by where segments begin, which need not order them by end, and
	// findSearchEnd does a binary search.
	for (CArray<int>& ends : rightBracketEnds)
		std::ranges::sort(ends);

	available.ForEach([&](int number) {
		const CBracketedConstruction& construction = GetConstruction(number);
		const std::uint32_t brackets =
			GetPunctuatorSet(construction.GetLeftBracket()) | GetPunctuatorSet(construction.GetRightBracket());
		if ((brackets & ~present) != 0)
			return;
		constructions |= CConstructionSet::Of(number);
		const std::int32_t bracket = construction.GetLeftBracket();
		// Filing by bracket works only if the bracket must stand at the position as a segment. A
		// sentence can also open at the interval's begin or at a line break, and other brackets
		// may be virtual or missing, so those constructions are tried at each position.
		if (isRealBracket(bracket) && hasBracket(bracket) && bracket != sentenceEndPunctuator)
			constructionsOfLeftBracket[bracket] |= CConstructionSet::Of(number);
		else
			openConstructions |= CConstructionSet::Of(number);
	});
}

void CConstructionMatcher::forgetSearches(int newHorizon)
{
	// An old failure may be due to the old horizon or to strict capitals, so it must not answer
	// for the new search. Segments already in the graph are not touched here. Don't call this
	// inside a running search, because the InProgress marks that stop recursion are in the same
	// cache.
	searchCache.Clear();
	horizon = newHorizon;
	++generation;
}

void CConstructionMatcher::ExtendHorizon(int position)
{
	if (position > horizon)
		forgetSearches(position);
}

void CConstructionMatcher::StartSecondPass()
{
	isSecondPass = true;
	// The horizon falls back to the interval's begin, so it has to be extended again before the
	// second pass can match anything.
	forgetSearches(interval.Begin);
}

void CConstructionMatcher::ReturnToFirstPass()
{
	isSecondPass = false;
	forgetSearches(interval.Begin);
}

// --- Searching

void CConstructionMatcher::FindMainSentencesAt(int position, CDynamicBitSet& ends)
{
	const CXmlLogNodeScope node = log.OpenNode(u"Position", position);
	CModelSearchCache& cache = searchCache[position];
	constructions.ForEach([&](int number) {
		const CBracketedConstruction& construction = GetConstruction(number);
		if (!construction.IsMainSentence())
			return;
		// The result is not needed: the loop below goes through the arcs in the graph, including
		// those that earlier searches left there.
		findConstructionAt(cache, construction, position);
		for (CBracketedSegment* segment : graph.GetOutgoing(position)) {
			if (segment->Construction != &construction)
				continue;
			if (!interval.Markup.IsRangeConsistent(segment->Begin, segment->InternalBegin, segment->InternalEnd,
			                                       segment->End, CTextMarkup::TBrackets::Strict)) {
				log.LogSegmentMessage(*segment, u"Main sentence prohibited by markup");
				continue;
			}
			segment->IsMainSentence = true;
			// With an interval that begins at 100, a sentence ending at 130 is entered as 30. Its
			// contents have not been verified at this point, since CheckSegment is not called
			// here.
			ends.Add(segment->End - interval.Begin);
		}
	});
}

// Searches once; later answers come from the cache.
bool CConstructionMatcher::findConstructionAt(CModelSearchCache& cache, const CBracketedConstruction& construction,
                                              int position)
{
	const int number = construction.GetNumber();
	if (cache.Tried.Contains(number)) {
		const bool isFound = cache.Found.Contains(number);
		log.Message(construction, isFound ? u"Found in cache" : u"Found failed in cache");
		return isFound;
	}
	// Marked before the search, so that until it succeeds a repeated question at this position
	// gets a plain no instead of a second search.
	cache.Tried |= CConstructionSet::Of(number);
	++depth;
	// A match that adds nothing still counts as found if the graph holds such a construction here,
	// for example from an earlier horizon.
	const bool isFound =
		MatchConstructionAt(cache, construction, position) || HasArcOfConstructionAt(construction, position);
	--depth;
	if (isFound)
		cache.Found |= CConstructionSet::Of(number);
	return isFound;
}

bool CConstructionMatcher::HasArcOfConstructionAt(const CBracketedConstruction& construction, int position) const
{
	const CSentenceGraph::CArcs& arcs = graph.GetOutgoing(position);
	return std::any_of(arcs.begin(), arcs.end(), [&construction](const CBracketedSegment* segment) {
		return segment->Construction == &construction;
	});
}

CConstructionMatcher::CStatesMapLease::CStatesMapLease(CConstructionMatcher& matcher) : matcher(matcher)
{
	// The maps are used as a stack: matches inside each other take maps 0, 1 and 2, and the
	// innermost gives back 2 first. A new map is made only when the nesting is deeper than before,
	// and holding maps by pointer keeps their addresses when the array grows.
	if (matcher.leasedStatesMaps == matcher.statesMaps.size())
		matcher.statesMaps.push_back(
			std::make_unique<CPositionStatesMap>(matcher.interval.Begin, matcher.interval.End));
	map = matcher.statesMaps[matcher.leasedStatesMaps++].get();
}

CConstructionMatcher::CStatesMapLease::~CStatesMapLease()
{
	// The map is emptied on return, since the next lease takes it as it is.
	map->Clear();
	--matcher.leasedStatesMaps;
}

bool CConstructionMatcher::MatchConstructionAt(CModelSearchCache& cache, const CBracketedConstruction& construction,
                                               int position)
{
	if (construction.IsStartParagraph() && position > interval.Begin) {
		log.Message(construction, u"Must be at paragraph begin");
		return false;
	}
	const CLexicalSegment* leftPunctuator = nullptr;
	const int internalBegin = FindLeftBracketEnd(construction, position, leftPunctuator);
	if (internalBegin == -1) {
		logFailure(construction, position);
		return false;
	}
	const int end = findSearchEnd(construction, internalBegin);
	// This covers a missing right bracket and an inside that begins at or behind the horizon; both
	// leave nothing to read.
	if (internalBegin >= end) {
		log.Message(construction, u"Right punctuator not found");
		return false;
	}

	CXmlLogNodeScope node = log.OpenNode(construction);
	log.Link(construction);
	if (leftPunctuator != nullptr)
		log.Attribute(u"LeftPunctuator", leftPunctuator->Text);

	const CConstructionSet self = CConstructionSet::Of(construction.GetNumber());
	// Set only after the early returns, so each mark made here is removed again below once the
	// automaton has run.
	cache.InProgress |= self;
	const CStatesMapLease states(*this);
	// Capped by the search end: if the first word ends at 9 and the search at 7, the value is 7,
	// and no position before 7 can then be accepted as an end.
	const int firstWordEnd = std::min(firstWordEnds[internalBegin - interval.Begin], end);
	CModelMatch match = {.Construction = construction,
	                     .Begin = position,
	                     .InternalBegin = internalBegin,
	                     .MaxEnd = end,
	                     .MaxInternalEnd = end,
	                     .FirstWordEnd = firstWordEnd,
	                     .IsAtSentenceStart = isAtSentenceStart(construction, firstWordEnd),
	                     .States = states.Get(),
	                     .LeftPunctuator = leftPunctuator};
	const bool isFound = RunForward(match);
	cache.InProgress = cache.InProgress - self;
	if (!isFound && cache.Blocked.IsEmpty())
		logFailure(construction, position);
	log.Message(isFound ? u"Found" : u"Not found");
	return isFound;
}

void CConstructionMatcher::logFailure(const CBracketedConstruction& construction, int position) const
{
	if (log.IsOn() && depth > 0)
		log.Message(construction, u" failed at " + UnicodeStr(position));
}

// The last place where its right bracket stands, with the punctuation behind it.
int CConstructionMatcher::findSearchEnd(const CBracketedConstruction& construction, int internalBegin) const
{
	const std::int32_t bracket = construction.GetRightBracket();
	// Without a right bracket, or with one whose places were not listed, only the horizon limits
	// the search.
	if (bracket == UndefinedPunctuator || rightBracketEnds[bracket].empty())
		return horizon;
	const CArray<int>& ends = rightBracketEnds[bracket];
	// This finds the first end beyond the horizon, so the one before it is the last usable one:
	// with ends 5, 12 and 20 and horizon 15, it is 12. If there is none, the internal begin is
	// returned and the caller gives up.
	const auto behind = std::ranges::upper_bound(ends, horizon);
	return behind != ends.begin() ? std::max(internalBegin, interval.EndOfPunctuationRun(behind[-1])) : internalBegin;
}

// In the second pass, a sentence that follows some punctuation may begin with a small letter.
bool CConstructionMatcher::isAtSentenceStart(const CBracketedConstruction& construction, int firstWordEnd) const
{
	if (!isSecondPass || construction.GetCapitalization() != SembraEngine::TC_FirstCap)
		return false;
	// Walks back from inside the first word to whatever precedes it. In "a. b" the full stop is
	// met first and the answer is yes; in "a b" the word is met first and the answer is no.
	// Reaching the interval's begin means yes. Where a separator and a word end at the same
	// position, the separator wins, because words are judged only after the loop.
	for (int position = firstWordEnd - 1; position >= interval.Begin; --position) {
		bool hasWord = false;
		for (const CLexicalSegment* segment : structure.GetIncoming(position)) {
			if (segment->Begin < interval.Begin)
				continue;
			if (segment->IsSeparator() && segment->Kind != TLexicalSegmentKind::Space)
				return true;
			hasWord |= segment->IsWordLike();
		}
		if (hasWord)
			return false;
	}
	return true;
}

bool CConstructionMatcher::RunForward(CModelMatch& match)
{
	constexpr int enoughFound = 10;
	const CBracketedConstruction& construction = match.Construction;
	log.Attribute(u"MaxEndPosition", match.MaxEnd);
	if (!AddStates(match, match.InternalBegin, CStateQualityList(construction.GetInitialStates())))
		return false;
	Verify(match.MaxEnd <= interval.End, "a construction ends inside its interval");

	int maxWords = std::min(context.MaxSentenceLength, construction.GetMaxWordCount());
	if (isEmergency)
		maxWords = std::min(maxWords, MaxEmergencyWords);
	const auto stepOverChildren = [&](int position, int sharedLeftBracketEnd, const CStateQualityList& states) {
		return StepOverEmbeddedConstructions(match, position, sharedLeftBracketEnd, states);
	};
	int reached = match.InternalBegin;
	// Both limits are read anew in each round: reached grows as steps are taken, and
	// MaxInternalEnd may shrink when an end is found. Positions go upward because a step leaves
	// its states further on, and those without states were not reached by any reading.
	for (int position = reached; !match.IsStopped && position <= std::min(reached, match.MaxInternalEnd); ++position) {
		const CStateQualityList* const states = match.States->Find(position);
		if (states == nullptr)
			continue;
		if (isTooLong(match, position, maxWords))
			break;
		const CXmlLogNodeScope node = log.OpenNode(u"FSMPosition", position);
		reached = std::max(reached, stepFrom(match, position, *states, stepOverChildren));
		log.States(*states);
		if (!states->Intersects(construction.GetFinalStates())) {
			log.Message(u"Grammar checking failed");
		} else if (position < match.FirstWordEnd) {
			log.Message(u"No words found");
		} else if (FinishAt(match, position, *states)) {
			log.Message(u"Final");
			// Ten ends are enough only when a real right bracket marks them; otherwise the search
			// goes on. The limit on segments counts the whole matcher, not this match, and is
			// looked at only after a successful end.
			if ((match.FoundCount >= enoughFound && isRealBracket(construction.GetRightBracket())) ||
			    segmentCount > MaxSegmentCount)
				break;
		}
	}
	return match.FoundCount > 0;
}

bool CConstructionMatcher::isTooLong(const CModelMatch& match, int position, int maxWords) const
{
	constexpr int enoughForBrackets = 100;
	const int words = interval.CountWords(match.InternalBegin, position);
	// With a limit of 300 words, a bracketed construction that has already been found stops at 101
	// words, while one not yet found may go on to 300.
	const bool isFoundAndLong = match.FoundCount > 0 && words > enoughForBrackets &&
	                            isRealBracket(match.Construction.GetLeftBracket()) &&
	                            isRealBracket(match.Construction.GetRightBracket());
	if (words <= maxWords && !isFoundAndLong)
		return false;
	const CXmlLogNodeScope node = log.OpenNode(u"FSMPosition", position);
	log.Message(words > maxWords ? u"Too many words" : u"Too long sentence and closing bracket is already found");
	return true;
}

// --- Constructions inside

// Most positions have no bracket at which something could begin.
CConstructionSet CConstructionMatcher::findCandidatesAt(int position) const
{
	CConstructionSet candidates = openConstructions;
	for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
		// Clearing the lowest bit in each round visits every punctuator that the segment may stand
		// for.
		for (std::uint32_t rest = segment->Punctuators; rest != 0; rest &= rest - 1)
			candidates |= constructionsOfLeftBracket[std::countr_zero(rest)];
	}
	return candidates;
}

int CConstructionMatcher::StepOverEmbeddedConstructions(CModelMatch& match, int position, int sharedLeftBracketEnd,
                                                        const CStateQualityList& states)
{
	const CBracketedConstruction& parent = match.Construction;
	// With a shared bracket, position is where that bracket begins, and sharedLeftBracketEnd is
	// where the states stand.
	if (sharedLeftBracketEnd != NoSharedBracket && !parent.LeftBracketCanBeShared())
		return position;
	const CConstructionSet candidates = parent.GetEmbeddedModels() & findCandidatesAt(position);
	if (candidates.IsEmpty())
		return position;
	const CXmlLogNodeScope node = log.OpenNode(u"Models");
	if (depth >= MaxDepth) {
		log.Message(u"Model max recursion level is reached");
		return position;
	}

	CModelSearchCache& cache = searchCache[position];
	int reached = position;
	candidates.ForEach([&](int number) {
		const CBracketedConstruction& child = GetConstruction(number);
		const CConstructionTransitions symbol = parent.GetEmbeddedConstructionStates(number);
		// Tested before the search, because a child that the automaton can't take here need not be
		// looked for.
		if (!states.Intersects(symbol.PrevStates)) {
			log.Message(child, u"Can not begin here");
			return;
		}
		if (sharedLeftBracketEnd != NoSharedBracket && !sharesLeftBracket(parent, child)) {
			log.Message(child, u"Left bracket can not be shared");
			return;
		}
		// Without this, two constructions that may begin with each other at one position would
		// recurse without reading any text.
		if (cache.InProgress.Contains(number)) {
			cache.Blocked |= CConstructionSet::Of(number);
			log.Message(child, u"Recursive call blocked");
			return;
		}
		if (!findConstructionAt(cache, child, position))
			return;
		const CStateQualityList next = StepForward(parent, symbol, states);
		if (next.IsEmpty()) {
			log.Message(child, u"Can not begin here");
			return;
		}
		for (const CBracketedSegment* segment : graph.GetOutgoing(position)) {
			// A child that shares the bracket must have its inside begin exactly where the
			// parent's does, or the two would have read different brackets.
			if (segment->Construction == &child &&
			    (sharedLeftBracketEnd == NoSharedBracket || segment->InternalBegin == sharedLeftBracketEnd) &&
			    stepOverChild(match, *segment, next))
				reached = std::max(reached, segment->End);
		}
	});
	cache.Blocked = cache.Blocked - CConstructionSet::Of(parent.GetNumber());
	return reached;
}

void CConstructionMatcher::AttachInnerConstructions(CBracketedSegment& sentence)
{
	CConstructionSet bracketed;
	sentence.Construction->GetEmbeddedModels().ForEach([&](int number) {
		const CBracketedConstruction& inner = GetConstruction(number);
		// Only real brackets on both sides qualify, since nothing reads the words of such a
		// sentence and the brackets are the only evidence.
		if (isRealBracket(inner.GetLeftBracket()) && isRealBracket(inner.GetRightBracket()))
			bracketed |= CConstructionSet::Of(number);
	});
	if (bracketed.IsEmpty())
		return;
	// Done before the loop, as extending the horizon clears the cache, and a closing bracket
	// beyond the old horizon would be missed.
	ExtendHorizon(sentence.End);
	++depth;
	for (int position = sentence.InternalBegin; position < sentence.InternalEnd; ++position) {
		(bracketed & findCandidatesAt(position)).ForEach([&](int number) {
			const CBracketedConstruction& inner = GetConstruction(number);
			if (!findConstructionAt(searchCache[position], inner, position))
				return;
			for (CBracketedSegment* child : graph.GetOutgoing(position)) {
				// The forward search may have recorded a wrong match, so each child is checked
				// before it is attached. Positions inside an attached child are still tried, so
				// children may lie within each other.
				if (child->Construction != &inner || child->End > sentence.InternalEnd || !CheckSegment(*child))
					continue;
				const CQuality quality = child->GetCostInside(sentence.CapitalizationPenalty, sentence.FirstWordEnd);
				sentence.Children.push_back({child, quality.Units()});
			}
		});
	}
	--depth;
}

bool CConstructionMatcher::sharesLeftBracket(const CBracketedConstruction& parent, const CBracketedConstruction& child)
{
	// Both sides must allow sharing, and the bracket must be the same punctuator.
	return parent.LeftBracketCanBeShared() && child.LeftBracketCanBeShared() &&
	       parent.GetLeftBracket() == child.GetLeftBracket();
}

bool CConstructionMatcher::sharesRightBracket(const CBracketedConstruction& parent, const CBracketedConstruction& child)
{
	// The same rule at the right end, with its own permissions.
	return parent.RightBracketCanBeShared() && child.RightBracketCanBeShared() &&
	       parent.GetRightBracket() == child.GetRightBracket();
}

// The states are those behind the child.
bool CConstructionMatcher::stepOverChild(CModelMatch& match, const CBracketedSegment& child,
                                         CStateQualityList states) const
{
	// The punctuator step comes last because it may change the states, and it is worthwhile only
	// for a child that fits by length and capitals.
	if (child.End > match.MaxEnd || !canHave(match, child) ||
	    !StepOverMovedPunctuators(match.Construction, child.Construction->GetPunctuatorsMovedUnderRightBracket(),
	                              child.InternalEnd, states, TReading::Forward))
		return false;
	// The cost goes onto this call's own copy of the states, so the caller can offer the same list
	// to the next child.
	states.AddToQualities(child.GetCostInside(match.IsAtSentenceStart, match.FirstWordEnd));
	if (!AddStates(match, child.End, states))
		return false;
	// Noted only after the states were accepted, so a child that leads nowhere doesn't count as
	// stepped over.
	match.FirstChildEnd = std::min(match.FirstChildEnd, child.End);
	log.LogSegmentConstruction(child);
	return true;
}
