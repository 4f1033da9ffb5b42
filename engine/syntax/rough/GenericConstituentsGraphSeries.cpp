// In a long series such as "cats, dogs, mice, birds, fish" nearly every word could be joined with every other. The
// members of such a series are marked, so that each is tried with its neighbours alone.

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/SyntParadigm.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// Scans the text for commas from left to right. At each one it takes the word before as a possible
// first member, collects further members of the same case and with a common paradigm, drops the
// uncertain outer ones and marks the rest. The constituents themselves are changed; the marker
// keeps only an index of their readings.
class CCommaSeriesMarker {
public:
	explicit CCommaSeriesMarker(CGenericConstituentsGraph& graph) : graph(graph), words(graph.GenericLexicalStructure)
	{
	}

	void MarkAll();

private:
	// Counted before trimming. Trimming takes at most one member from each end, so at least two
	// are left to be marked.
	static constexpr int MinLength = 4;
	// Needed for a series that repeats one word to be kept whole.
	static constexpr int MinRepetitionLength = 6;
	static constexpr CQuality MinReadingQuality{-1536};

	// The readings of one member; all lie over the same words.
	using CElement = CShortArray<CGenericConstituent*, 4>;
	// What the members have in common.
	struct CLikeness {
		bool IsCapitalized;
		// Shrinks while the series is collected, so it is final only when collectSeries returns.
		CDynamicBitSet Paradigms;
	};

	CGenericConstituentsGraph& graph;
	const CGenericLexicalStructure& words;
	// Filled when the first comma with a word before it is met, so a text without one never pays
	// for it.
	CHashMap<const CGenericLexicalArc*, CElement> readings;

	void indexReadings();
	const CElement* findUsualReadings(const CGenericLexicalArc& arc) const;
	int markSeriesAt(int comma);
	const CGenericLexicalArc* findWordBefore(int comma) const;
	CElement CollectSeriesStart(int begin) const;
	CElement CollectSeriesElement(int begin, const CLikeness& likeness) const;
	CArray<CElement> collectSeries(int begin, int comma, CLikeness& likeness) const;
	std::optional<int> findNextElement(const CElement& element, int begin, int firstComma) const;
	std::span<const CElement> trim(std::span<const CElement> series, int begin) const;
	void mark(std::span<const CElement> series, const CLikeness& likeness) const;
	int skipSpacesBackward(int node) const;

	static bool isComma(const CGenericLexicalArc* arc) { return arc->Text == u","; }
	static bool isCapitalized(const CGenericLexicalArc& arc)
	{
		using namespace Morphology;
		return std::ranges::any_of(
			std::array{WCT_Proper, WCT_Upper, WCT_OccasionalProper, WCT_ProperAndOccasionalProper},
			[&](auto caseType) { return arc.CaseTypes.Contains(caseType); });
	}
	// The element must not be empty. Its first reading can speak for all, as tryAddReading lets in
	// only readings with the same end.
	static const CGenericLexicalArc& arcOf(const CElement& element) { return element[0]->GetFirstArc(); }
	static int paradigmOf(const CGenericConstituent* reading) { return reading->Model->Paradigm->GetNumber(); }
	static CDynamicBitSet paradigmsOf(const CElement& element);
	static void tryAddReading(CElement& element, CGenericConstituent* reading);
};

void CCommaSeriesMarker::MarkAll()
{
	const int end = std::min(graph.EndPosition, words.GetEnd());
	for (int node = graph.BeginPosition; node < end;)
		node = (std::ranges::any_of(words.GetOutgoing(node), isComma) ? markSeriesAt(node) : node) + 1;
}

void CCommaSeriesMarker::indexReadings()
{
	for (CGenericConstituent* const constituent : graph.Constituents) {
		if (!constituent->IsAlive() || constituent->IsSentence || !constituent->HasCore())
			continue;
		const CGenericLexicalArc& first = constituent->GetFirstArc();
		// A bracketed constituent is indexed only if its first arc has text of its own on both
		// sides of the inner part.
		if (constituent->IsBracketed() && !(first.Begin < first.InternalBegin && first.InternalEnd < first.End))
			continue;
		const CGenericModel& model = *constituent->Model;
		for (int index = 0; index < model.Arcs.size(); ++index) {
			// Bit number index tells whether the arc with that index is active: a mask of 5,
			// binary 101, stands for the arcs 0 and 2.
			if ((model.ActiveArcs >> index & 1) != 0)
				readings[model.Arcs[index]].push_back(constituent);
		}
	}
}

const CCommaSeriesMarker::CElement* CCommaSeriesMarker::findUsualReadings(const CGenericLexicalArc& arc) const
{
	// Words that are too unlikely, or that reach beyond the end of the graph, are treated as if
	// they had no readings.
	if (arc.NGrammQuality < MinReadingQuality || arc.End > graph.EndPosition)
		return nullptr;
	const auto found = readings.find(&arc);
	return found != readings.end() ? &found->second : nullptr;
}

// Answers the last node that has been dealt with.
int CCommaSeriesMarker::markSeriesAt(int comma)
{
	const CGenericLexicalArc* const word = findWordBefore(comma);
	if (word == nullptr)
		return comma;
	if (readings.empty())
		indexReadings();
	const CElement start = CollectSeriesStart(word->Begin);
	if (start.empty())
		return comma;

	// The first word sets the case for good, but its paradigms only as a start. collectSeries
	// reads this word again, now against the likeness.
	CLikeness likeness{isCapitalized(arcOf(start)), paradigmsOf(start)};
	const CArray<CElement> series = collectSeries(word->Begin, comma, likeness);
	if (std::ssize(series) < MinLength)
		return comma;
	const std::span<const CElement> members = trim(series, word->Begin);
	mark(members, likeness);
	return arcOf(members.back()).End;
}

const CGenericLexicalArc* CCommaSeriesMarker::findWordBefore(int comma) const
{
	// The first word or unknown arc that ends here decides. If it begins before the graph does, no
	// other arc is tried.
	for (const CGenericLexicalArc* const arc : words.GetIncoming(skipSpacesBackward(comma))) {
		if (NormalSegmentTypes.Contains(arc->Type) || arc->Type == SembraEngine::LWT_BracketedOrUnknown)
			return arc->Begin >= graph.BeginPosition ? arc : nullptr;
	}
	return nullptr;
}

void CCommaSeriesMarker::tryAddReading(CElement& element, CGenericConstituent* reading)
{
	const bool isFunctionWord = reading->Model->Family->HasClassFlag100;
	// The first reading let in fixes the end; later ones that end elsewhere are left out. This
	// keeps the rule that all readings of an element lie over the same words.
	if (!isFunctionWord && (element.empty() || element[0]->CoreEnd == reading->CoreEnd))
		element.push_back(reading);
}

CCommaSeriesMarker::CElement CCommaSeriesMarker::CollectSeriesStart(int begin) const
{
	CElement element;
	for (const CGenericLexicalArc* const arc : words.GetOutgoing(begin)) {
		const CElement* const found = findUsualReadings(*arc);
		// The first arc that gives a reading sets the case; arcs written otherwise are passed
		// over.
		if (found == nullptr || (!element.empty() && isCapitalized(*arc) != isCapitalized(arcOf(element))))
			continue;
		for (CGenericConstituent* const reading : *found)
			tryAddReading(element, reading);
	}
	return element;
}

CCommaSeriesMarker::CElement CCommaSeriesMarker::CollectSeriesElement(int begin, const CLikeness& likeness) const
{
	CElement element;
	for (const CGenericLexicalArc* const arc : words.GetOutgoing(begin)) {
		const CElement* const found = findUsualReadings(*arc);
		if (found == nullptr || isCapitalized(*arc) != likeness.IsCapitalized)
			continue;
		for (CGenericConstituent* const reading : *found) {
			if (likeness.Paradigms.Contains(paradigmOf(reading)))
				tryAddReading(element, reading);
		}
	}
	return element;
}

CDynamicBitSet CCommaSeriesMarker::paradigmsOf(const CElement& element)
{
	CDynamicBitSet paradigms;
	for (const CGenericConstituent* const reading : element)
		paradigms.Add(paradigmOf(reading));
	return paradigms;
}

// Leaves the paradigms that all elements have.
CArray<CCommaSeriesMarker::CElement> CCommaSeriesMarker::collectSeries(int begin, int comma, CLikeness& likeness) const
{
	CArray<CElement> series;
	for (std::optional<int> next = begin; next; next = findNextElement(series.back(), *next, comma)) {
		CElement element = CollectSeriesElement(*next, likeness);
		if (element.empty())
			break;
		// The readings were already chosen by the earlier paradigms, so the set can only shrink:
		// from 3 and 7, a word that has 7 and 9 leaves 7. Earlier elements may still hold readings
		// with paradigm 3, which mark passes over.
		likeness.Paradigms = paradigmsOf(element);
		series.push_back(std::move(element));
	}
	return series;
}

// The series goes on only where nothing but a comma can be read behind the element.
std::optional<int> CCommaSeriesMarker::findNextElement(const CElement& element, int begin, int firstComma) const
{
	const int end = arcOf(element).End;
	// More than one arc here would mean that the text behind the element can be read in several
	// ways.
	if (words.GetOutgoing(end).size() != 1)
		return {};
	const int comma = words.SkipSpaces(end);
	// The comma must lie behind the element's start, and not before the comma where the scan
	// stands, so a shorter reading of the first word cannot start a series of its own.
	if (comma <= begin || comma < firstComma || comma > graph.EndPosition)
		return {};
	const CGenericLexicalStructure::CArcs& arcs = words.GetOutgoing(comma);
	if (arcs.size() != 1 || !isComma(arcs[0]) || arcs[0]->End != comma + 1)
		return {};
	// For "cats, dogs" from node 0: the element ends at 4, the comma takes 4 to 5, and the next
	// element begins at 6. A comma with nothing behind it ends the series.
	const int next = words.SkipSpaces(comma + 1);
	return next < graph.EndPosition ? std::optional(next) : std::nullopt;
}

// The outer words may belong to phrases that go on beyond the series, unless a colon or the end of the sentence closes
// it, or it only repeats one word.
std::span<const CCommaSeriesMarker::CElement> CCommaSeriesMarker::trim(std::span<const CElement> series,
                                                                       int begin) const
{
	const auto repeatsFirst = [&](const CElement& element) { return arcOf(element).Text == arcOf(series[0]).Text; };
	if (std::ssize(series) >= MinRepetitionLength && std::ranges::all_of(series, repeatsFirst))
		return series;
	const auto isColon = [](const CGenericLexicalArc* arc) { return arc->Text == u":"; };
	// A colon directly before the series, spaces aside, shows that the first member begins it, so
	// that one stays.
	if (std::ranges::none_of(words.GetIncoming(skipSpacesBackward(begin)), isColon))
		series = series.subspan(1);
	// CoreEnd is a position and not a node; the last position of the graph is the end of the text.
	// A last member that reaches it is kept.
	if (series.back()[0]->CoreEnd < graph.GetPositionCount() - 1)
		series = series.first(series.size() - 1);
	return series;
}

void CCommaSeriesMarker::mark(std::span<const CElement> series, const CLikeness& likeness) const
{
	const CCoordinationGrammemes grammemes(graph.Dictionary.Header());
	for (const CElement& element : series) {
		for (CGenericConstituent* const reading : element) {
			// Readings whose paradigm is not common to the whole series stay unmarked and can
			// still be joined freely.
			if (!likeness.Paradigms.Contains(paradigmOf(reading)))
				continue;
			// Members are told apart by address within the span. The first is left open to the
			// left and the last to the right: of four members, the first gets only
			// IsAdjacentOnly2, the two in the middle both flags, the last only IsAdjacentOnly.
			if (&element != &series.front()) {
				reading->IsAdjacentOnly = true;
				reading->GrammarValue.ExcludeGrammeme(grammemes.NotPreceded);
			}
			if (&element != &series.back()) {
				reading->IsAdjacentOnly2 = true;
				reading->GrammarValue.ExcludeGrammeme(grammemes.NotFollowed);
			}
			// Holds for the outer members too, since each has a neighbour in the series on at
			// least one side.
			reading->GrammarValue.ExcludeGrammeme(grammemes.Uncoordinated);
		}
	}
}

int CCommaSeriesMarker::skipSpacesBackward(int node) const
{
	// Several space arcs may follow each other, so it steps back until no space ends at the node.
	// Without any space the node itself is the answer.
	for (;;) {
		const CGenericLexicalStructure::CArcs& arcs = words.GetIncoming(node);
		const auto space = std::ranges::find(arcs, SembraEngine::LWT_Space, &CGenericLexicalArc::Type);
		if (space == arcs.end())
			return node;
		node = (*space)->Begin;
	}
}

} // namespace

void CGenericConstituentsGraph::MarkEnumerations() { CCommaSeriesMarker(*this).MarkAll(); }
