/*
 * Has a model choose among the candidate words of Japanese sentences and takes the rejected ones
 * out of the graph; options can make it write training data or reports instead. Evaluate gathers
 * the main sentences as regions and their segments as arcs, one for each span. RunModel offers the
 * arcs of each region to the processor and notes ranks and scores in them, from which ApplyResults
 * sets qualities and removes words. Regions and arcs point into one structure, so they are dropped
 * before and after each run.
 */
#include "lexical/word_break/JapaneseWordBreakEvaluator.h"

#include "context/TextMarkup.h"
#include "lexical/graph/SegmentQualities.h"
#include "lexical/sentences/WordBreakModules.h"
#include "lexical/word_break/GraphCleanUp.h"

static CPtr<WordBreakNN::IWordBreakProcessor> createWordBreakProcessor(const CWordBreakNNHolder& holder)
{
	Verify(holder.IsInitialized(), "there is no word-break module");
	return holder.Module()->CreateProcessor(*holder.Model());
}

CJapaneseWordBreakEvaluator::CJapaneseWordBreakEvaluator(const CQualityCalculatorBase& qualityParameters,
                                                         const CWordBreakNNHolder& holder,
                                                         const CEngineDebugInfoIni& options)
	: qualityParameters(qualityParameters),
	  holder(holder),
	  mode(readMode(options)),
	  writesCounters(IsWordBreakOptionOn(options, u"WordBreakNNGetDebugCounters")),
	  processor(createWordBreakProcessor(holder)),
	  features(qualityParameters.Dictionary())
{
	// The log is needed by the modes that write something, and by the filter only for its
	// counters.
	if (mode != TMode::Filter || writesCounters)
		log.emplace(holder.LogFilePath());
}

auto CJapaneseWordBreakEvaluator::readMode(const CEngineDebugInfoIni& options) -> TMode
{
	static constexpr std::pair<std::u16string_view, TMode> modes[] = {
		{u"WordBreakNNGetTrainingData", TMode::TrainingData},
		{u"WordBreakNNGetTrainingDataForPspBorder", TMode::PspBorderTrainingData},
		{u"WordBreakNNGetInconsistenMarkup", TMode::InconsistentMarkup},
		{u"WordBreakNNGetEstimates", TMode::Estimates},
	};
	// The order of the table is the precedence: when several options are on, the first one wins.
	for (const auto& [option, chosen] : modes) {
		if (IsWordBreakOptionOn(options, option))
			return chosen;
	}
	return TMode::Filter;
}

void CJapaneseWordBreakEvaluator::Evaluate(CLexicalStructure& structure, const CTextMarkup& markup)
{
	// Without a loaded model the filter leaves the graph as it is. The other modes go on
	// regardless.
	if (mode == TMode::Filter && !holder.HasLoadedModel())
		return;
	BuildArcTable(structure);
	switch (mode) {
	case TMode::Filter:
		FilterByModel(structure, markup);
		break;
	case TMode::TrainingData:
		// This is the one mode that does not run the model, since the data for it is what is being
		// gathered.
		MarkMarkupArcs(structure, GetMarkupWords(markup, structure));
		WriteTrainingData(structure);
		break;
	case TMode::PspBorderTrainingData:
		RunModel(structure, TFeatureForm::Names);
		WritePspBorderTrainingData(structure);
		break;
	case TMode::InconsistentMarkup:
		RunModel(structure, TFeatureForm::Names);
		ReportInconsistentMarkup(structure, GetMarkupWords(markup, structure));
		break;
	case TMode::Estimates:
		RunModel(structure, TFeatureForm::Names);
		WriteEstimates(structure);
		break;
	}
	Reset();
}

// --- Candidates

void CJapaneseWordBreakEvaluator::Reset()
{
	regions.clear();
	arcTable.clear();
	readRegions.clear();
}

void CJapaneseWordBreakEvaluator::BuildArcTable(const CLexicalStructure& structure)
{
	Reset();
	// The furthest end of the sentences begun so far. The sentences at a position are noted before
	// its arcs are added, so their own words pass, while a segment that reaches beyond them or
	// lies between two sentences is left out.
	int maxEnd = structure.GetBegin();
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->IsMainSentence) {
				regions.push_back(segment);
				maxEnd = std::max(maxEnd, segment->End);
			}
		}
		addArcs(structure.GetOutgoing(position), maxEnd);
	}
}

// The segments begin at one position, behind all arcs so far.
void CJapaneseWordBreakEvaluator::addArcs(const CLexicalStructure::CArcs& segments, int maxEnd)
{
	// Arcs are sorted by beginning and then by end, which the binary search in findArc relies on.
	// Segments 3..5, 3..4 and 3..5 give two arcs, 3..4 and 3..5, the second with two segments.
	const std::size_t first = arcTable.size();
	for (CLexicalSegment* segment : segments) {
		if (segment->IsOverlay() || segment->End > maxEnd)
			continue;
		auto arc =
			std::ranges::lower_bound(arcTable.begin() + first, arcTable.end(), segment->End, {}, &CWordInterval::End);
		if (arc == arcTable.end() || arc->End != segment->End)
			arc = arcTable.emplace(arc, CWordInterval{segment->Begin, segment->End});
		arc->Add(*segment);
	}
}

CWordBreakArc* CJapaneseWordBreakEvaluator::findArc(CWordInterval span)
{
	// The search gives the first arc not before the span, so equality must still be checked.
	const auto arc = std::lower_bound(arcTable.begin(), arcTable.end(), span, std::less<CWordInterval>());
	return arc != arcTable.end() && span == *arc ? &*arc : nullptr;
}

// --- The model

void CJapaneseWordBreakEvaluator::RunModel(const CLexicalStructure& structure, TFeatureForm form)
{
	for (const CLexicalSegment* region : regions)
		takeResults(*region, *processor->Process(*makeSample(structure, *region, form)));
}

CPtr<WordBreakNN::IWordBreakSample> CJapaneseWordBreakEvaluator::makeSample(const CLexicalStructure& structure,
                                                                            const CLexicalSegment& region,
                                                                            TFeatureForm form)
{
	const CPtr<WordBreakNN::IWordBreakSample> sample = holder.Module()->CreateSample(*holder.Model());
	sample->SetText(structure.GetText(region.Begin, region.End));
	forEachArcOf(region, [&](const CWordBreakArc& arc) {
		// The model counts from the beginning of the region: in one that begins at 100, the word
		// 103..105 is offered as 3..5, and takeResults adds the 100 again.
		sample->AddArc(arc.Begin - region.Begin, arc.End - region.Begin);
		features.CollectArcFeatures(arc, form);
		sample->SetArcFeatureNames(features.Names);
		sample->SetArcFeatureIds(features.Ids);
		sample->EndArc();
	});
	sample->Finish();
	return sample;
}

void CJapaneseWordBreakEvaluator::takeResults(const CLexicalSegment& region, WordBreakNN::IWordBreakResults& results)
{
	// A path on which a word swallows the sentence's own punctuation is no way through that sentence.
	bool crossesInnerBorder = false;
	// Words come path after path, and a path is over with the word that ends where the region
	// ends.
	for (WordBreakNN::CWordBreakResult word; !results.IsEnd();) {
		results.GetNext(word);
		CWordBreakArc* const arc = findArc({region.Begin + word.Begin, region.Begin + word.End});
		Verify(arc != nullptr, "the word-break model has found a word that it was not offered");
		arc->IsRated = true;
		// A word may lie on several paths; it keeps the scores of the one with the lowest rank.
		if (word.Rank < arc->BestRank) {
			arc->BestRank = word.Rank;
			arc->Score = word.Score;
			arc->LogScore = word.LogScore;
		}

		// With an inner end at 18 and the region's end at 20, a word 17..20 crosses the border,
		// while 18..20 only touches it.
		for (const int border : {region.InternalBegin, region.InternalEnd})
			crossesInnerBorder |= arc->Begin < border && border < arc->End;
		// The flag is cleared only when a path is over, ready for the next. One path without a
		// crossing is enough for the region to count as read.
		if (arc->End == region.End && !std::exchange(crossesInnerBorder, false))
			readRegions.insert({region.Begin, region.End});
	}
}

// --- The filter

void CJapaneseWordBreakEvaluator::FilterByModel(CLexicalStructure& structure, const CTextMarkup& markup)
{
	RunModel(structure, TFeatureForm::Ids);
	ApplyResults(structure, markup);
	// By now the arcs have lost their segments, so the statistics can draw only on their spans and
	// scores.
	if (!markup.MarkedWords().empty() || !markup.Brackets().empty() || !markup.WholeTextPreferredClasses().empty())
		reportMarkupStatistics(structure, GetMarkupWords(markup, structure));
}

void CJapaneseWordBreakEvaluator::ApplyResults(CLexicalStructure& structure, const CTextMarkup& markup)
{
	// A region without a usable path keeps all its words, or the removal below could leave no way
	// through the sentence.
	for (const CLexicalSegment* region : regions) {
		if (!readRegions.contains({region->Begin, region->End}))
			forEachArcOf(*region, [](CWordBreakArc& arc) { arc.IsIndispensable = true; });
	}
	// Any segment may go from here on.
	regions.clear();
	for (CWordBreakArc& arc : arcTable) {
		if (arc.IsRated) {
			SetArcQualities(arc, markup);
		} else if (!arc.IsIndispensable) {
			for (CLexicalSegment* segment : arc.Segments) {
				// Only words are subject to the model's choice; punctuation and blanks stay even
				// when unrated.
				if (segment->IsWordLike())
					structure.DetachSegment(segment);
			}
		}
		// The clean-up below may delete these segments too, so no arc may keep a pointer to them.
		arc.Segments.clear();
	}
	// Unreachable segments go first, so that overlays are judged by the paths that finally remain.
	RemoveUnreachableSegments(structure);
	RemoveBrokenOverlaySegments(structure);
}

// The best segment gets the quality of the arc, and the others keep their distance from it.
void CJapaneseWordBreakEvaluator::SetArcQualities(const CWordBreakArc& arc, const CTextMarkup& markup) const
{
	const CQuality quality = CQuality::FromReal(arc.LogScore);
	if (arc.Segments.size() == 1) {
		arc.Segments[0]->NGrammQuality = quality;
		return;
	}
	CQuality best = ImpossibleQuality;
	for (CLexicalSegment* segment : arc.Segments) {
		// With prior qualities of -3 and -5 and an arc quality of -2, the best is -3 and the shift
		// 1, which gives -2 and -4. The second loop is needed because the best is known only after
		// the first.
		segment->NGrammQuality = CalculatePriorQuality(*segment, markup);
		best = std::max(best, segment->NGrammQuality);
	}
	for (CLexicalSegment* segment : arc.Segments)
		segment->NGrammQuality += quality - best;
}

CQuality CJapaneseWordBreakEvaluator::CalculatePriorQuality(const CLexicalSegment& segment,
                                                            const CTextMarkup& markup) const
{
	CQuality best = ImpossibleQuality;
	// The most favourable lexeme speaks for the segment. Without lexemes, the impossible quality
	// goes into the sum.
	for (const CLexeme* lexeme : segment.Lexemes)
		best = std::max(best, CalculateLexemeQuality(segment, *lexeme, qualityParameters));
	return CalculateWordQuality(segment, markup, qualityParameters) + best;
}
