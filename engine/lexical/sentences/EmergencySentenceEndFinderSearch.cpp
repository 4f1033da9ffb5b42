/*
 * Looks for the place to end a sentence that is too long, by turning text segments into elements
 * of a graph and rating the positions between them. FillBreakQualities reads the whole stretch and
 * then rates it in one go. FindEmergencySentenceEnd reads and rates from left to right and stops
 * at the first convincing peak. Both work on the shared nodes, which are indexed by the offset
 * from begin, while segments, log entries and the returned end use text positions.
 */
#include "context/TextMarkup.h"
#include "foundation/XmlLog.h"
#include "lexical/graph/LexicalStructure.h"
#include "lexical/sentences/EmergencySentenceEndFinder.h"

// The callers hold the returned scope until they end, so what they log meanwhile lands inside this
// node.
static CXmlLogNodeScope openFinderNode(CXmlLog* log)
{
	return {log, log != nullptr, u"Node", u"FindingEmergencySentenceEnd", nullptr, XNF_KeepOrder};
}

void CEmergencySentenceEndFinder::addSegmentsAt(const CLexicalStructure& structure, int position)
{
	// Both callers go through the positions in rising order, so segments that lead here have been
	// offered before this is asked.
	if (!IsReached(position))
		return;
	for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
		if (segment->IsWordLike())
			AddWord(*segment);
		else if (segment->Kind == TLexicalSegmentKind::Punctuator)
			AddPunctuator(*segment);
		else if (segment->IsSeparator())
			AddSpacing(*segment);
		else
			Verify(segment->IsOverlay(), "a segment of this kind has no text to be cut");
	}
}

CArray<CQuality> CEmergencySentenceEndFinder::FillBreakQualities(const CLexicalStructure& structure)
{
	Verify(structure.Language == calculator.Dictionary().GetLanguage(), "the text is in another language");
	const CXmlLogNodeScope node = openFinderNode(log);
	for (int position = begin; position < end; ++position)
		addSegmentsAt(structure, position);
	if (log != nullptr)
		writeElements();
	return EvaluatePositions();
}

int CEmergencySentenceEndFinder::FindEmergencySentenceEnd(const CLexicalStructure& structure, const CTextMarkup& markup,
                                                          bool isParagraphEnd)
{
	Verify(structure.Language == calculator.Dictionary().GetLanguage(), "the text is in another language");
	const CXmlLogNodeScope node = openFinderNode(log);
	const COutcome outcome = search(structure, markup, isParagraphEnd);
	if (log != nullptr) {
		writeElements();
		WriteEvaluations();
		log->AddIntAttribute(outcome.Name, outcome.Position);
	}
	return outcome.Position;
}

// The answer mostly lies near the begin of a long stretch, so segments are read only when the search comes to them.
auto CEmergencySentenceEndFinder::search(const CLexicalStructure& structure, const CTextMarkup& markup,
                                         bool isParagraphEnd) -> COutcome
{
	int candidate = 0;
	// Positions are offsets here. Segments that begin at a position are added before the
	// look-ahead is checked, because it counts the elements that leave this position too.
	for (int position = 0; position < end - begin; ++position) {
		addSegmentsAt(structure, begin + position);
		evaluatePathsTo(position);
		if (nodes[position].Incoming.empty() || !IsLookAheadComplete(candidate, position))
			continue;
		// A peak whose range fails the bracket check does not end the search: the candidate moves
		// on and a later peak may pass.
		const std::optional<int> found = FindLocalBreakMaximum(candidate);
		if (found &&
		    markup.IsRangeConsistent(begin, begin, begin + *found, begin + *found, CTextMarkup::TBrackets::Strict))
			return {begin + *found, u"Sentence end found"};
	}
	if (isParagraphEnd)
		return {end, u"ParagraphEndPosition"};
	if (const std::optional<int> best = findBestOfSecondHalf())
		return {begin + *best, u"Best evaluation position"};
	return {end, u"Best evaluation  not found"};
}

// Moves on to the next candidate if enough has been seen behind it.
bool CEmergencySentenceEndFinder::IsLookAheadComplete(int& candidate, int current) const
{
	// When too little has been read, the candidate stays as it is and the same step is tried again
	// at a later position.
	int next = candidate + 1;
	while (next < current && nodes[next].OutgoingEnds.empty())
		++next;
	if (next >= current || !endAllPathsBy(next, Order - 1, current))
		return false;
	candidate = next;
	return true;
}

// Has every path of so many elements from the position begun its last one by the limit?
bool CEmergencySentenceEndFinder::endAllPathsBy(int position, int length, int limit) const
{
	if (length == 0)
		return true;
	// Positions that no element leaves are passed over. The loop also makes sure that all_of never
	// sees an empty list, for which it would be true. With length 2 and limit 10, an element from
	// 4 to 7 is enough if the next one begins at 7 to 10.
	while (position <= limit && nodes[position].OutgoingEnds.empty())
		++position;
	return position <= limit && std::ranges::all_of(nodes[position].OutgoingEnds,
	                                                [&](int next) { return endAllPathsBy(next, length - 1, limit); });
}

// Among the last evaluations up to the position, with worse ones on both sides.
std::optional<int> CEmergencySentenceEndFinder::FindLocalBreakMaximum(int position) const
{
	constexpr int windowSize = 5;
	constexpr CQuality tooWeak(102);
	CShortArray<int, windowSize> window; // the latest first
	for (; position >= 0 && window.size() < windowSize; --position) {
		if (nodes[position].Evaluation.IsKnown())
			window.push_back(position);
	}
	// With fewer than three evaluations there can be no place with a neighbour on both sides.
	if (window.size() < 3)
		return {};
	const auto qualityAt = [this](int place) { return nodes[place].Evaluation.BreakQuality(); };
	// Of equal qualities the latest position wins, as it comes first in the window. Qualities of
	// 101, 104, 103, 100 from the latest back give the place of 104; with 105 as the latest there
	// is no peak yet.
	const int best = *std::ranges::max_element(window, {}, qualityAt);
	if (best == window[0] || best == window.back() || qualityAt(best) <= tooWeak)
		return {};
	return best;
}

std::optional<int> CEmergencySentenceEndFinder::findBestOfSecondHalf() const
{
	std::optional<int> best;
	// Offset 0 is left out even for a stretch of one position, so the sentence cannot be empty. Of
	// equal qualities the earliest stays.
	for (int position = std::max((end - begin) / 2, 1); position < end - begin; ++position) {
		const CPositionEvaluation& evaluation = nodes[position].Evaluation;
		if (evaluation.IsKnown() && (!best || evaluation.BreakQuality() > nodes[*best].Evaluation.BreakQuality()))
			best = position;
	}
	return best;
}

// --- Debug log

void CEmergencySentenceEndFinder::writeElements() const
{
	log->AddIntAttribute(u"BeginPos", begin);
	log->AddIntAttribute(u"MaxSentenceEnd", end);
	CArray<CElementInGLD> elements;
	for (const CNode& node : nodes)
		elements.insert(elements.end(), node.Incoming.begin(), node.Incoming.end());
	// Elements were gathered by the node they come into; the stable sort keeps that order among
	// those with the same begin.
	std::ranges::stable_sort(elements, {}, &CElementInGLD::Begin);

	// Indexed by the value of the element's type, so the names must stay in the order of the
	// enumeration.
	constexpr std::u16string_view typeNames[] = {u"Ignored", u"Normal", u"RightCompositePart"};
	const CXmlLogNodeScope graph(log, true, u"Segments", u"GLD", nullptr, XNF_KeepOrder);
	for (const CElementInGLD& element : elements) {
		const CUnicodeString title =
			Format(u"(%0, %1)", {UnicodeStr(begin + element.Begin), UnicodeStr(begin + element.End)});
		const CXmlLogNodeScope arc(log, true, u"arc", title, nullptr, XNF_KeepOrder);
		log->AddStringAttribute(u"Type", typeNames[static_cast<int>(element.Type)]);
		log->AddIntAttribute(u"ElementId", element.Key);
		log->AddStringAttribute(u"Quality", FixedPointToString(element.Quality));
	}
}

void CEmergencySentenceEndFinder::WriteEvaluations() const
{
	for (int position = begin; position < end; ++position) {
		const CPositionEvaluation& evaluation = nodes[position - begin].Evaluation;
		if (!evaluation.IsKnown())
			continue;
		const CUnicodeString name = UnicodeStr(position) + u"_" + FixedPointToString(evaluation.BreakQuality());
		const CXmlLogNodeScope node(log, true, name, name, nullptr, XNF_KeepOrder);
		log->AddStringAttribute(u"ContinuousPath", FixedPointToString(evaluation.ContinuousPath));
		log->AddStringAttribute(u"BrokenPath", FixedPointToString(evaluation.BrokenPath));
		log->AddStringAttribute(u"BreakQuality", FixedPointToString(evaluation.BreakQuality()));
		log->AddIntAttribute(u"Precision", evaluation.Precision);
	}
}
