/*
 * Rates arcs by the best path through them, in two sweeps over the coordinates. Arcs are added
 * first; FindBestPaths then indexes them, goes forward to make the contexts and the paths between
 * them, and goes backward to fill the suffix qualities and the totals of the arcs. The queries
 * further down read these tables, so they need that call before them. Contexts, their keys and the
 * paths lie in flat arrays and refer to each other by index, so the order in which they are
 * appended is part of the structure.
 */
#include "lexical/graph/NGrammGraph.h"

#include "foundation/Constants.h"

// The size of a context comes from the model, and the window and the rater take theirs from that
// size, so these members must stay declared in this order. A model of order 3 gives contexts of
// two tokens, one of order 1 gives empty ones.
CNGrammGraph::CNGrammGraph(const CNGramVocabulary* vocabulary, int joinPunctuator, const CStatisticsSwitches& switches)
	: model(vocabulary != nullptr ? vocabulary->GetModel() : nullptr),
	  contextSize(model != nullptr ? std::max(model->GetOrder() - 1, 0) : 2),
	  leftBorder(vocabulary != nullptr ? vocabulary->GetLeftBorderToken() : CNGramModel::UnknownToken),
	  rightBorder(vocabulary != nullptr ? vocabulary->GetRightBorderToken() : CNGramModel::UnknownToken),
	  joinKey(vocabulary != nullptr ? vocabulary->GetPunctuatorToken(joinPunctuator) : CNGramModel::UnknownToken),
	  switches(switches),
	  window(contextSize + 1),
	  rater(model, contextSize + 1)
{
}

int CNGrammGraph::AddArc(const CNGrammArc& arc)
{
	// The sweeps rely on this: when a coordinate has its turn, the contexts where its incoming
	// arcs begin are complete.
	Verify(arc.InitialCoord < arc.FinalCoord, "an arc must end behind its begin");
	// Lets GetOutgoing return a plain slice of the arcs, and CountExtraArcs use the arc numbers as
	// an order of work.
	Verify(arcs.empty() || arcs.back().InitialCoord <= arc.InitialCoord, "arcs come in the order of their begins");
	arcs.push_back(arc);
	return static_cast<int>(arcs.size()) - 1;
}

int CNGrammGraph::FindEqualArc(const CNGrammArc& arc) const
{
	// Looks only at the arcs added last, as long as they share the begin, so an equal one is found
	// only before arcs of a later coordinate follow.
	for (std::size_t i = arcs.size(); i-- > 0 && arcs[i].InitialCoord == arc.InitialCoord;) {
		if (arcs[i].HasSameReading(arc))
			return static_cast<int>(i);
	}
	return -1;
}

// Lists the arcs by the coordinates where they begin, and by those where they end.
void CNGrammGraph::sortArcs(int coordCount)
{
	// Counting one entry further on lets the sums below turn counts into begins. With the arcs
	// 0-1, 0-2 and 1-2 and three coordinates, firstIncoming counts 0, 0, 1, 2 and becomes 0, 0, 1,
	// 3. Arcs must end below coordCount, or the counts go past the tables.
	firstOutgoing.assign(coordCount + 1, 0);
	firstIncoming.assign(coordCount + 1, 0);
	for (const CNGrammArc& arc : arcs) {
		++firstOutgoing[arc.InitialCoord + 1];
		++firstIncoming[arc.FinalCoord + 1];
	}
	for (int coord = 0; coord < coordCount; ++coord) {
		firstOutgoing[coord + 1] += firstOutgoing[coord];
		firstIncoming[coord + 1] += firstIncoming[coord];
	}
	incoming.resize(arcs.size());
	// A copy moves along as the places are filled, because the begins themselves are still needed.
	// Arcs are placed by rising number, so each list stays in that order.
	CArray<std::int32_t> places = firstIncoming;
	for (std::size_t i = 0; i < arcs.size(); ++i)
		incoming[places[arcs[i].FinalCoord]++] = static_cast<std::int32_t>(i);
}

std::int64_t CNGrammGraph::extend(std::int64_t quality, CQuality delta)
{
	// The quality must belong to a path that exists. A sum that sank to NoPath would later pass
	// for a missing path, so the analysis stops with an error instead.
	const std::int64_t sum = quality + delta.Units();
	if (sum <= NoPath) [[unlikely]]
		GenerateCheck(ERR_SEMBRA_ANALYSED_FRAGMENT_TOO_LARGE);
	return sum;
}

bool CNGrammGraph::FindBestPaths(int coordCount)
{
	// No arc fits in here. The tables by coordinate stay unbuilt, so they must not be queried
	// after this.
	if (coordCount < 2)
		return false;
	sortArcs(coordCount);
	firstPaths.resize(arcs.size());
	// Enough for a text with few readings; growing would copy them all.
	const std::size_t expectedCount = 2 * arcs.size();
	contexts.reserve(expectedCount);
	contextKeys.reserve(expectedCount * contextSize);
	paths.reserve(expectedCount);
	firstContexts.reserve(coordCount + 1);
	addFirstContext();
	for (int coord = 1; coord < coordCount; ++coord) {
		// Has to come before the arcs are extended: it closes the list of the coordinate before,
		// whose end is read here, and opens the one where new contexts are looked up.
		firstContexts.push_back(static_cast<std::int32_t>(contexts.size()));
		for (const std::int32_t arc : GetIncoming(coord))
			extendPaths(arc);
	}
	firstContexts.push_back(static_cast<std::int32_t>(contexts.size()));

	const std::span ends = std::span(contexts).subspan(firstContexts[coordCount - 1]);
	// The totals of the arcs keep the values they were added with, since the way back is not gone.
	if (ends.empty())
		return false;
	// Any context at the last coordinate may end the text, whatever its tokens are.
	for (CContext& context : ends)
		context.SuffixQuality = 0;
	bestQuality = std::ranges::max(ends, {}, &CContext::PrefixQuality).PrefixQuality;
	// Arcs out of a coordinate end further on, so they were rated before and the suffixes read
	// here are final.
	for (int coord = coordCount - 1; coord > 0; --coord) {
		for (const std::int32_t arc : GetIncoming(coord))
			rateArc(arc);
	}
	return true;
}

// Contexts are a few tokens long, mostly two: a call of the library would take longer than the copy or the comparison.
static void copyKeys(const std::int32_t* from, std::int32_t* to, int count)
{
	if (count != 2) {
		std::copy_n(from, count, to);
		return;
	}
	// The ranges overlap when the window moves on, so the lower key must be written first: a b c
	// becomes b c c.
	to[0] = from[0];
	to[1] = from[1];
}

static bool areEqual(const std::int32_t* a, const std::int32_t* b, int count)
{
	if (count == 2)
		return (a[0] == b[0]) & (a[1] == b[1]);
	for (int i = count; i-- > 0;) {
		if (a[i] != b[i])
			return false;
	}
	// Also the answer for a count of 0: without keys a coordinate has one context at most.
	return true;
}

void CNGrammGraph::addFirstContext()
{
	firstContexts.push_back(0);
	// The text begins as if a sentence did, with nothing but left borders before it.
	contexts.push_back({0, NoPath});
	contextKeys.assign(contextSize, leftBorder);
}

bool CNGrammGraph::differOnlyInOldestKey(int context, int other) const
{
	// With contexts of one token nothing is left to compare, and any two count as alike: the next
	// token replaces the whole context.
	return contextSize > 0 && areEqual(keysOf(context) + 1, keysOf(other) + 1, contextSize - 1);
}

// An arc leads to contexts that end with its token, and mostly no arc before it has made one.
int CNGrammGraph::findFirstTarget(const CNGrammArc& arc) const
{
	int context = firstContexts.back();
	// A right border leaves a context of left borders, and an arc without a key keeps the old one,
	// so neither can be found by its last token. If no context ends with the key, the result is
	// the count, and the search that follows adds a new one.
	if (arc.HasKey && arc.Key != rightBorder && contextSize > 0) {
		while (context < std::ssize(contexts) && keysOf(context)[contextSize - 1] != arc.Key)
			++context;
	}
	return context;
}

// Writes one path for each context where the arc begins, in the order of these contexts. Later
// walks step through both lists side by side and depend on that.
void CNGrammGraph::extendPaths(int arcNumber)
{
	const CNGrammArc& arc = arcs[arcNumber];
	const int first = firstContexts[arc.InitialCoord];
	const int end = firstContexts[arc.InitialCoord + 1];
	const int firstTarget = findFirstTarget(arc);
	firstPaths[arcNumber] = static_cast<std::int32_t>(paths.size());
	for (int previous = first; previous < end; ++previous) {
		// Needed anew for each context, since pushKey changes the window.
		copyKeys(keysOf(previous), window.data(), contextSize);
		CQuality delta = arc.ProperQuality;
		// The joiner is rated as a token of its own and takes a place in the context: after a b,
		// the joiner j and the key k leave j k.
		if (arc.IsRightCompositePart && joinKey != CNGramModel::UnknownToken)
			delta += pushKey(joinKey);
		if (arc.HasKey)
			delta += pushKey(arc.Key);

		// The oldest token falls out, so neighbours often lead to the same context.
		const bool isSameTarget = arc.HasKey && previous > first && differOnlyInOldestKey(previous, previous - 1);
		// The path written last belongs to the neighbour before and the same arc: x b and y b both
		// become b k.
		const std::int32_t target = isSameTarget ? paths.back().Context : findOrAddContext(firstTarget);
		paths.push_back({target, delta});
		// Taken only after the target is found, because adding a context may move the array.
		std::int64_t& quality = contexts[target].PrefixQuality;
		quality = std::max(quality, extend(contexts[previous].PrefixQuality, delta));
	}
}

// The window then ends with the token and begins with the context that it makes.
CQuality CNGrammGraph::pushKey(std::int32_t key)
{
	window.back() = key;
	// Must be rated before the window moves on and loses its oldest token.
	const CQuality quality = switches.Weigh(rater.Rate(window));
	if (key == rightBorder)
		std::ranges::fill(window, leftBorder); // a new sentence
	else
		copyKeys(window.data() + 1, window.data(), contextSize);
	return quality;
}

std::int32_t CNGrammGraph::findOrAddContext(int firstContext)
{
	const int count = static_cast<int>(contexts.size());
	for (int context = firstContext; context < count; ++context) {
		if (areEqual(keysOf(context), window.data(), contextSize))
			return context;
	}
	// NoPath lets the caller's maximum take the first real quality. The keys must grow in step, as
	// keysOf computes their place from the number of the context.
	contexts.push_back({NoPath, NoPath});
	contextKeys.insert(contextKeys.end(), window.begin(), window.begin() + contextSize);
	return count;
}

void CNGrammGraph::rateArc(int arcNumber)
{
	CNGrammArc& arc = arcs[arcNumber];
	std::int64_t best = NoPath;
	const CPathData* path = paths.data() + firstPaths[arcNumber];
	for (int previous = firstContexts[arc.InitialCoord]; previous < firstContexts[arc.InitialCoord + 1];
	     ++previous, ++path) {
		const std::int64_t suffix = contexts[path->Context].SuffixQuality;
		// A dead end: the last coordinate can't be reached from there.
		if (suffix == NoPath)
			continue;
		CContext& context = contexts[previous];
		const std::int64_t quality = extend(suffix, path->DeltaFromPrevPath);
		context.SuffixQuality = std::max(context.SuffixQuality, quality);
		// Prefix, arc and suffix make a whole path. Both terms lie above NoPath, so the sum fits
		// into 64 bits.
		best = std::max(best, context.PrefixQuality + quality);
	}
	arc.TotalQuality = getPathQuality(best);
}

// An arc on a best path gets 0, others a negative value: with a best of -15, a prefix of -10, an
// arc of -3 and a suffix of -5 make -18, hence -3.
CQuality CNGrammGraph::getPathQuality(std::int64_t totalQuality) const
{
	return std::clamp(CQuality::FromUnits(totalQuality - bestQuality), ImpossibleQuality, -ImpossibleQuality);
}

std::optional<CQuality> CNGrammGraph::FindBestQuality(int coord) const
{
	if (coord == 0 || !IsReached(coord))
		return std::nullopt;
	CQuality best = ImpossibleQuality;
	// A path can come to a coordinate only through one of its incoming arcs, so their totals
	// suffice.
	for (const std::int32_t arc : GetIncoming(coord))
		best = std::max(best, arcs[arc].TotalQuality);
	return best;
}

CQuality CNGrammGraph::FindStretchQuality(int first, int last) const
{
	const CNGrammArc* best = nullptr;
	for (const std::int32_t number : GetIncoming(last)) {
		const CNGrammArc& arc = arcs[number];
		if (arc.InitialCoord >= first && (best == nullptr || arc.TotalQuality > best->TotalQuality))
			best = &arc;
	}
	if (best == nullptr)
		return ImpossibleQuality;
	// Each path passes coordinate 0, for which FindBestQuality has no value, and an arc that
	// begins at first passes it too.
	if (first == 0 || best->InitialCoord == first)
		return best->TotalQuality;
	// The best path through the arc may have passed over first, so the quality there counts as
	// well: -2 and -5 give -5.
	return std::min(best->TotalQuality, FindBestQuality(first).value_or(ImpossibleQuality));
}

// Calls visit(context before the arc, its path) for all ways through an arc that reach the end.
template <class TVisit>
void CNGrammGraph::forEachWholePath(int arcNumber, TVisit visit) const
{
	const int coord = arcs[arcNumber].InitialCoord;
	const CPathData* path = paths.data() + firstPaths[arcNumber];
	// The path moves on even when its context is skipped, or the two would no longer match.
	for (int previous = firstContexts[coord]; previous < firstContexts[coord + 1]; ++previous, ++path) {
		if (contexts[path->Context].SuffixQuality != NoPath)
			visit(previous, *path);
	}
}

// Needs a successful FindBestPaths. Counts the chosen arcs behind each context, then those before
// it, and compares the sum with that of the best path: 3 on the best path through an arc against 1
// on the best of all give 2.
CArray<int> CNGrammGraph::CountExtraArcs(const CDynamicBitSet& counted) const
{
	constexpr int unknown = std::numeric_limits<int>::max();
	const int arcCount = static_cast<int>(arcs.size());

	// On the best path from each context to the end.
	CArray<int> behind(contexts.size(), unknown);
	std::fill(behind.begin() + firstContexts[firstContexts.size() - 2], behind.end(), 0);
	// Falling numbers: what lies behind an arc's end is counted before the arc asks for it.
	for (int arc = arcCount; arc-- > 0;) {
		forEachWholePath(arc, [&](int previous, const CPathData& path) {
			// The suffix was the maximum of these same integer sums, so an exact comparison finds
			// the paths that reach it.
			if (extend(contexts[path.Context].SuffixQuality, path.DeltaFromPrevPath) ==
			    contexts[previous].SuffixQuality)
				behind[previous] = std::min(behind[previous], behind[path.Context] + counted.Contains(arc));
		});
	}

	CArray<int> before(contexts.size(), unknown);
	before[0] = 0;
	// Arcs without a whole path keep 0.
	CArray<int> extra(arcCount, 0);
	for (int arc = 0; arc < arcCount; ++arc) {
		std::int64_t best = NoPath;
		forEachWholePath(arc, [&](int previous, const CPathData& path) {
			const CContext& next = contexts[path.Context];
			const std::int64_t prefix = extend(contexts[previous].PrefixQuality, path.DeltaFromPrevPath);
			const int count = before[previous] + counted.Contains(arc);
			if (prefix == next.PrefixQuality)
				before[path.Context] = std::min(before[path.Context], count);

			const std::int64_t quality = prefix + next.SuffixQuality;
			const int extraCount = count + behind[path.Context] - behind[0];
			if (quality > best || (quality == best && extraCount < extra[arc])) {
				best = quality;
				extra[arc] = extraCount;
			}
		});
	}
	return extra;
}
