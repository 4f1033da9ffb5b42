/*
 * Matches marked words with the arcs of the same spans, then compares them with the paths the
 * model has rated. Marking sets flags in the arc table, counting reads them together with ratings
 * and ranks, and the counts go to the engine's counters or the log, or decide whether a sentence
 * is recorded as a contradiction. So the model must have run before, and marking must come before
 * counting. Marking doesn't take back an earlier mark of a markup arc, so it expects a fresh
 * table.
 */
#include "context/EngineContext.h"
#include "lexical/word_break/JapaneseWordBreakEvaluator.h"

// How well the model agrees with the words of a markup.

namespace {

// Some characters of a structure.
class CCharacterMarks {
public:
	// Bits count from the beginning of the structure, so spans must not begin before it.
	explicit CCharacterMarks(const CLexicalStructure& structure) : first(structure.GetBegin()) {}

	void Mark(CWordInterval span)
	{
		for (int position = span.Begin; position < span.End; ++position)
			marks.Add(position - first);
	}
	bool Overlaps(CWordInterval span) const
	{
		// Ends are exclusive: a span 2–4 doesn't overlap a marked 0–2.
		for (int position = span.Begin; position < span.End; ++position) {
			if (marks.Contains(position - first))
				return true;
		}
		return false;
	}

private:
	const int first;
	CDynamicBitSet marks;
};

} // namespace

void CJapaneseWordBreakEvaluator::MarkMarkupArcs(const CLexicalStructure& structure, CWords words)
{
	CCharacterMarks covered(structure), missing(structure);
	for (const CWordInterval word : words) {
		CWordBreakArc* const arc = findArc(word);
		(arc != nullptr ? covered : missing).Mark(word);
		if (arc != nullptr)
			arc->IsMarkupArc = true;
	}
	// Waits until all words are marked, since an arc may touch several. Take words 0–2, which is
	// an arc, and 2–5, which is none: an arc 1–3 is in a mixed region, 0–1 just in a markup
	// region, and 2–4 in neither, because it touches no word that could have been found.
	for (CWordBreakArc& arc : arcTable) {
		arc.IsInMarkupRegion = covered.Overlaps(arc);
		arc.IsInMixedRegion = arc.IsInMarkupRegion && missing.Overlaps(arc);
	}
}

// --- Statistics

void CJapaneseWordBreakEvaluator::CountMarkupStatistics(const CLexicalStructure& structure,
                                                        CWordBreakStatistics& statistics)
{
	for (const CWordBreakArc& arc : arcTable) {
		if (!arc.IsInMarkupRegion) {
			++statistics.ArcsOutsideMarkup;
			continue;
		}
		++statistics.ArcsInMarkupRegions;
		statistics.RatedArcsInMarkupRegions += arc.IsRated;
		if (arc.IsRated && arc.IsMarkupArc) {
			++statistics.TruePositives;
			// The worst rank among the marked words found: ranks 0, 0 and 3 give 3. Zero means
			// that none of them needs more than the best path, or that none was found.
			statistics.RankOfMarkupPath = std::max(statistics.RankOfMarkupPath, arc.BestRank);
		} else if (arc.IsRated) {
			++statistics.FalsePositives;
		} else if (arc.IsMarkupArc) {
			++statistics.FalseNegatives;
		}
	}
	// Marked words without an arc don't show up in this loop. They are what remains of the total:
	// 5 words with 3 true positives and 1 false negative leave 1 never offered.
	statistics.MarkupArcsOnFirstPath = countMarkupArcsOnFirstPath(structure);
}

// On the path that takes the first word each time.
int CJapaneseWordBreakEvaluator::countMarkupArcsOnFirstPath(const CLexicalStructure& structure)
{
	int count = 0;
	for (int position = structure.GetBegin(); position < structure.GetEnd();) {
		const CLexicalStructure::CArcs& segments = structure.GetOutgoing(position);
		const auto word = std::ranges::find_if(segments, &CLexicalSegment::IsWordLike);
		if (word == segments.end()) {
			// No word begins here, so the path goes on one character later.
			++position;
			continue;
		}
		const CWordBreakArc* const arc = findArc({position, (*word)->End});
		count += arc != nullptr && arc->IsMarkupArc;
		position = (*word)->End;
	}
	return count;
}

void CJapaneseWordBreakEvaluator::reportMarkupStatistics(const CLexicalStructure& structure, CWords words)
{
	CEngineStatistics& counters = GetCurrentEngineContext().Statistics;
	// Marking and counting serve nothing but the outputs below, so they are skipped when neither
	// is wanted, and the flags of the arcs stay as they were.
	if (!counters.IsOn && !writesCounters)
		return;
	MarkMarkupArcs(structure, words);
	CWordBreakStatistics counts = {.MarkupWords = static_cast<std::int32_t>(words.size())};
	CountMarkupStatistics(structure, counts);

	if (counters.IsOn) {
		const std::pair<std::u16string_view, std::int32_t> values[] = {
			{u"WordBreakTPCount", counts.TruePositives},
			{u"WordBreakFPCount", counts.FalsePositives},
			{u"WordBreakFNCount", counts.FalseNegatives},
			{u"WordBreakFNForcedByInputCount", counts.WordsNeverOffered()},
			{u"WordBreakArcCountBefore", counts.ArcsInMarkupRegions},
			{u"WordBreakArcCountAfter", counts.RatedArcsInMarkupRegions},
			{u"WordBreakUnratedCount", counts.ArcsOutsideMarkup},
			{u"WordBreakMarkupArcsCount", counts.MarkupWords},
			{u"WordBreakRankOfMarkupPath", counts.RankOfMarkupPath},
			{u"MarkupArcsInBestPathInGLD", counts.MarkupArcsOnFirstPath},
		};
		// Adds to what earlier structures have left there, ranks included.
		for (const auto& [name, value] : values)
			counters.GetOrAddNamedCounter(name).Add(value);
	}
	if (writesCounters) {
		CUnicodeString line(structure.GetText());
		// The line carries no names, so this order is the format of the log.
		for (const std::int32_t value :
		     {counts.MarkupWords, counts.ArcsInMarkupRegions, counts.RatedArcsInMarkupRegions, counts.ArcsOutsideMarkup,
		      counts.TruePositives, counts.FalsePositives, counts.FalseNegatives, counts.WordsNeverOffered(),
		      counts.RankOfMarkupPath, counts.MarkupArcsOnFirstPath})
			line += u"\t" + UnicodeStr(value);
		log->Write(line + u"\n");
	}
}

// --- Contradictions

void CJapaneseWordBreakEvaluator::ReportInconsistentMarkup(const CLexicalStructure& structure, CWords words)
{
	MarkMarkupArcs(structure, words);
	CWordBreakStatistics counts = {.MarkupWords = static_cast<std::int32_t>(words.size())};
	CountMarkupStatistics(structure, counts);
	// From the gravest to the mildest, and one record at most. A word never offered couldn't be
	// found by the model; next comes one that was offered but is on none of its rated paths; last,
	// all are rated but some only on a later path.
	if (counts.WordsNeverOffered() > 0)
		WriteInconsistentMarkupRecord(structure, words, u"markupDiffersFromInitial");
	else if (counts.FalseNegatives > 0)
		WriteInconsistentMarkupRecord(structure, words, u"markupDiffersFromNPaths");
	else if (counts.RankOfMarkupPath > 0)
		WriteInconsistentMarkupRecord(structure, words, u"markupDiffersFromBestPath");
}

// The text, the marked words, and the best path, with braces around the words in which it differs.
void CJapaneseWordBreakEvaluator::WriteInconsistentMarkupRecord(const CLexicalStructure& structure, CWords words,
                                                                std::u16string_view label)
{
	CCharacterMarks wrong(structure);
	CUnicodeString markupText;
	for (const CWordInterval word : words) {
		markupText += Format(u"{%0}", {structure.GetText(word.Begin, word.End)});
		const CWordBreakArc* const arc = findArc(word);
		if (arc == nullptr || !arc->IsOnBestPath())
			wrong.Mark(word);
	}

	CUnicodeString bestText;
	int count = 0;
	// The table is sorted by spans, so the words of the best path come in the order of the text.
	for (const CWordBreakArc& arc : arcTable) {
		const bool isWrong = wrong.Overlaps(arc);
		// Words of the best path that touch no marked word are left out. One that overlaps just a
		// word without an arc is in no markup region, but is wrong and so is kept.
		if (arc.IsOnBestPath() && (isWrong || arc.IsInMarkupRegion)) {
			bestText += Format(isWrong ? u"{%0}" : u" %0 ", {arc.Segments[0]->Text});
			++count;
		}
	}
	// The first number is how many more words the markup has than the best path shows here: 3
	// against 2 give "1 ( 2 : 3 )". It is negative if the model cuts finer.
	log->Write(Format(u"%0\t%1 ( %2 : %3 )\n%4\n\t%5\n\t%6\n-\n",
	                  {label, UnicodeStr(std::ssize(words) - count), UnicodeStr(count), UnicodeStr(std::ssize(words)),
	                   structure.GetText(), markupText, bestText}));
}
