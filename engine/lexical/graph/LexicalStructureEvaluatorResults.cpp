/*
 * Carries the qualities of the graph back to the segments, either into a map or into the structure
 * itself. Both ways walk the coordinates with forEachRatedSegment(), which separates segments
 * folded into a coordinate from those that start at its end. Folded ones take the quality of their
 * coordinate, the others that of their arcs, their sentence or the stretch they cover. A word
 * whose readings have different tokens may also have its readings split and grouped by quality.
 * Evaluate() must have found a reading before, or nothing is written.
 */
#include "dictionary/words/Lexeme.h"
#include "lexical/graph/LexicalStructureEvaluator.h"

// Calls folded(segment, coordinate) for segments that begin inside of what one coordinate stands for, and
// starting(segment, cores) for all others, with the arcs that begin where they do.
template <class TFolded, class TStarting>
void CLexicalStructureEvaluator::forEachRatedSegment(TFolded folded, TStarting starting) const
{
	for (int coord = 0, prefetched = Begin; coord < coordCount(); ++coord) {
		const int end = coords[coord].EndTextPos;
		// The counter runs on across coordinates, so no position is prefetched twice.
		while (prefetched < end)
			structure.PrefetchAhead(prefetched++);
		for (int position = coords[coord].BeginTextPos; position < end; ++position) {
			forEachOutgoing(position, [&](CLexicalSegment& segment) {
				// A blank is folded only if nothing else can be read there, so whatever begins
				// inside must also end inside.
				Verify(segment.End <= end, "a segment reaches out of its coordinate");
				folded(segment, coord);
			});
		}
		// At a border two coordinates share one position. Without this test its segments would be
		// visited twice; they belong to the right one, where their arcs begin.
		if (coordsOf(end).Right == coord)
			forEachOutgoing(end, [&](CLexicalSegment& segment) { starting(segment, getCores(coord)); });
	}
}

CQuality CLexicalStructureEvaluator::getBestArcQuality(const CLexicalSegment& segment, CCores outgoing) const
{
	// A segment has several arcs if it may be several tokens; one without any arc stays
	// impossible.
	CQuality best = ImpossibleQuality;
	for (const CCore& core : outgoing) {
		if (core.Segment == &segment)
			best = std::max(best, graph.Arcs()[core.Arc].TotalQuality);
	}
	return best;
}

CQuality CLexicalStructureEvaluator::getSentenceQuality(const CLexicalSegment& segment) const
{
	// The sentences are sorted by falling FinalCoord, hence std::greater(). That coordinate lies
	// behind the border, so it is compared with Right.
	const auto sameEnd =
		std::ranges::equal_range(sentences, coordsOf(segment.End).Right, std::greater(), &CSentenceData::FinalCoord);
	const auto sentence = std::ranges::find(sameEnd, &segment, &CSentenceData::Core);
	return sentence != sameEnd.end() ? sentence->TotalQuality : ImpossibleQuality;
}

bool CLexicalStructureEvaluator::CollectSegmentQualities(CLexicalSegmentKindSet kinds,
                                                         CHashMap<const CLexicalSegment*, CQuality>& qualities) const
{
	// The search adds arcs for commas that are not in the text, so its qualities would not be
	// those of the segments.
	Verify(!SearchForOmittedCommas, "a search for commas rates no segments");
	if (!hasReading)
		return false;
	forEachRatedSegment(
		[&](const CLexicalSegment& segment, int coord) {
			// A folded blank has no arc; it is as good as the best path through its coordinate.
			if (kinds.Contains(segment.Kind))
				qualities[&segment] = graph.FindBestQuality(coord).value_or(CQuality());
		},
		[&](const CLexicalSegment& segment, CCores outgoing) {
			// Overlays have no arc to be rated by. Other entries that the caller's map already
			// holds are left as they are.
			if (kinds.Contains(segment.Kind) && !segment.IsOverlay())
				qualities[&segment] = getBestArcQuality(segment, outgoing);
		});
	return true;
}

bool CLexicalStructureEvaluator::ApplyToStructure()
{
	Verify(!SearchForOmittedCommas, "a search for commas rates no segments");
	if (!hasReading)
		return false;
	forEachRatedSegment(
		[&](CLexicalSegment& segment, int coord) {
			segment.NGrammQuality = graph.FindBestQuality(coord).value_or(CQuality());
			segment.GrammarValueNGrammQualities.clear();
		},
		[&](CLexicalSegment& segment, CCores outgoing) { applyToSegment(segment, outgoing); });

	// Sorting waits until the walk is over: it compares the new qualities, and it reorders the
	// lists that the walk goes through.
	for (int position = Begin; position < End; ++position) {
		if (structure.GetOutgoing(position).size() < 2)
			continue;
		structure.SortOutgoing(position, [](const CLexicalSegment* a, const CLexicalSegment* b) {
			// The Id settles ties, so that equal qualities give the same order on each run.
			return a->NGrammQuality != b->NGrammQuality ? a->NGrammQuality > b->NGrammQuality : a->Id < b->Id;
		});
	}
	return true;
}

void CLexicalStructureEvaluator::applyToSegment(CLexicalSegment& segment, CCores outgoing) const
{
	if (segment.IsWord()) {
		// Such a word got no arc and keeps the quality it had.
		if (segment.Lexemes.empty())
			return;
		if (!segment.GrammarValueSets.empty())
			return applyToReadings(segment, outgoing);
	}
	// Asked before IsOverlay(), because a main sentence is rated as part of the whole text, while
	// other overlays add their own quality to that of the stretch inside.
	if (segment.IsMainSentence)
		segment.NGrammQuality = getSentenceQuality(segment);
	else if (segment.IsOverlay())
		segment.NGrammQuality = getOverlayQuality(segment) + getSegmentStretchQuality(segment);
	else
		segment.NGrammQuality = getBestArcQuality(segment, outgoing);
	segment.GrammarValueNGrammQualities.clear();
}

namespace {

// The readings of a word, split until each has tokens of its own as far as its grammar allows: a noun that may be
// nominative or accusative becomes two readings.
class CSplitReadings {
public:
	CSplitReadings(const CLexicalSegment& segment, const CGrammarValueConvertor& convertor)
		: segment(segment), convertor(convertor), header(convertor.GetDictionary()->Header())
	{
		for (std::size_t i = 0; i < segment.GrammarValueSets.size(); ++i) {
			const std::size_t before = Sets.size();
			if (split(segment.GrammarValueSets[i]))
				IsChanged = true;
			else
				Sets.push_back(segment.GrammarValueSets[i]);
			// Lemma indices run parallel to the readings. If a reading with lemma 5 was split into
			// three pieces, 5 is added three times; if no piece fitted, nothing is added.
			if (!segment.MorphoLemmaIndices.empty())
				LemmaIndices.resize(LemmaIndices.size() + Sets.size() - before, segment.MorphoLemmaIndices[i]);
		}
	}

	bool IsChanged = false;
	CThinArray<CGrammarValueSet> Sets;
	CThinArray<std::int32_t> LemmaIndices; // none if the word has none

private:
	using CGrammemes = CShortArray<TGrammeme, 16>;

	const CLexicalSegment& segment;
	const CGrammarValueConvertor& convertor;
	const CMainHeader& header;

	static CGrammemes getGrammemes(const CGrammarValueSet& reading, TGrammarCategory category)
	{
		CGrammemes grammemes;
		for (TGrammeme grammeme = reading.GetFirstGrammemeInCategory(category); grammeme != UndefinedGrammeme;
		     grammeme = reading.GetNextGrammemeInCategory(grammeme))
			grammemes.push_back(grammeme);
		return grammemes;
	}

	// False means that the reading is to be kept whole, and nothing has been added then. Otherwise
	// its pieces are already in Sets, and the caller must not add it again.
	bool split(const CGrammarValueSet& reading)
	{
		const CGrammemes partsOfSpeech = getGrammemes(reading, header.PartOfSpeechCategory);
		const CGrammemes seconds = getGrammemes(reading, header.SecondNGramCategory);
		const bool isOnePartOfSpeech = partsOfSpeech.size() == 1;
		if (partsOfSpeech.empty() || (isOnePartOfSpeech && seconds.size() < 2))
			return false;
		for (const TGrammeme partOfSpeech : partsOfSpeech) {
			// Grammemes of the second category are told apart only where the part of speech goes
			// with all of them. For a reading that is noun or verb with two cases, of which only
			// the noun has cases, the pieces are noun with the first case, noun with the second,
			// and verb.
			const bool areAllCompatible = std::ranges::all_of(
				seconds, [&](TGrammeme second) { return convertor.IsCompatible(partOfSpeech, second); });
			CGrammarValueSet piece = reading;
			piece.SelectGrammeme(partOfSpeech);
			if (seconds.size() < 2 || !areAllCompatible) {
				// With one part of speech the piece would equal the whole reading. This is the
				// first round of the loop, so no piece has been added yet.
				if (isOnePartOfSpeech)
					return false;
				addPiece(std::move(piece));
				continue;
			}
			for (const TGrammeme second : seconds) {
				CGrammarValueSet smaller = piece;
				smaller.SelectGrammeme(second);
				addPiece(std::move(smaller));
			}
		}
		return true;
	}

	// What fits none of the lexemes is no reading of the word.
	void addPiece(CGrammarValueSet piece)
	{
		const auto fits = [&](const CLexeme* lexeme) { return LexemeFitsGrammarValueSet(*lexeme, piece); };
		if (std::ranges::any_of(segment.Lexemes, fits))
			Sets.push_back(std::move(piece));
	}
};

} // namespace

// Readings that n-grams take for different tokens have different qualities.
void CLexicalStructureEvaluator::applyToReadings(CLexicalSegment& segment, CCores outgoing) const
{
	CShortArray<const CNGrammArc*, 16> arcs;
	for (const CCore& core : outgoing) {
		if (core.Segment == &segment)
			arcs.push_back(&graph.Arcs()[core.Arc]);
	}
	// Words without lexemes have been turned away before, and any lexeme gives a word at least one
	// key and so an arc.
	Verify(!arcs.empty(), "a word has no arc");
	std::sort(arcs.begin(), arcs.end(), [](const CNGrammArc* a, const CNGrammArc* b) {
		return a->TotalQuality != b->TotalQuality ? a->TotalQuality > b->TotalQuality : a < b;
	});
	segment.NGrammQuality = arcs[0]->TotalQuality;
	segment.GrammarValueNGrammQualities.clear();
	// With one arc the readings cannot differ, and the quality of the word says enough.
	if (arcs.size() == 1)
		return;

	CSplitReadings readings(segment, convertor);
	const int readingCount = static_cast<int>(readings.Sets.size());
	if (readingCount < 2)
		return;

	// Each reading belongs to the best arc that may stand for it.
	CShortArray<int, 32> arcOfReading;
	for (const CGrammarValueSet& reading : readings.Sets) {
		CNGrammKeys keys;
		for (const CLexeme* lexeme : segment.Lexemes)
			calculator.AddVariantKeys(keys, segment.ClassifyingCaseTypes, *lexeme, reading);
		// The arcs are sorted best first, so the first match is the best arc among those that
		// share a key with the reading.
		const auto place =
			std::find_if(arcs.begin(), arcs.end(), [&](const CNGrammArc* arc) { return keys.Contains(arc->Key); });
		Verify(keys.IsEmpty() || place != arcs.end(), "a reading of a word has no arc");
		// A reading without keys gets -1 and ends up in no group.
		arcOfReading.push_back(keys.IsEmpty() ? -1 : static_cast<int>(place - arcs.begin()));
	}

	// Groups come out in falling quality, and arcs that no reading belongs to are passed over.
	for (int arc = 0; arc < arcs.size(); ++arc) {
		CLexicalSegment::CGrammarValueNGrammQuality group;
		for (int reading = 0; reading < readingCount; ++reading) {
			if (arcOfReading[reading] == arc)
				group.GrammarValueSets.Add(reading);
		}
		if (group.GrammarValueSets.IsEmpty())
			continue;
		// The first group sets the base for the others. With arcs of 0, -12 and -40, where
		// readings belong to the last two, the word gets -12 and the groups get 0 and -28.
		if (segment.GrammarValueNGrammQualities.empty())
			segment.NGrammQuality = arcs[arc]->TotalQuality;
		group.Quality = arcs[arc]->TotalQuality - segment.NGrammQuality;
		segment.GrammarValueNGrammQualities.push_back(std::move(group));
	}
	// The groups hold indices into the split readings, so those must replace the old ones,
	// together with their lemma indices. Without groups nothing refers to them, and the word keeps
	// the readings it had.
	if (readings.IsChanged && !segment.GrammarValueNGrammQualities.empty()) {
		segment.GrammarValueSets = std::move(readings.Sets);
		segment.MorphoLemmaIndices = std::move(readings.LemmaIndices);
	}
}
