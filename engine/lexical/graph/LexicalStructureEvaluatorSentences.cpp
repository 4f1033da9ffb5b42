/*
 * Finds the best division of a text into sentences and the places where a comma seems to be
 * missing, both from the scored arcs of the n-gram graph. divideIntoSentences prepares one border
 * per coordinate, has the shared list of sentences filled from the end of the text to its
 * beginning, and then rates it in a forward and a backward pass. The backward pass walks the list
 * unsorted, so it depends on that filling order and on the prefix qualities of the forward pass.
 * The search for commas stands apart and compares arcs that end at one coordinate.
 */
#include "lexical/graph/LexicalStructureEvaluator.h"

// What the best readings say of larger stretches: where sentences end, and where a comma is missing.

// Of the best reading that has segment borders at both positions.
CQuality CLexicalStructureEvaluator::getStretchQuality(int begin, int end) const
{
	// Arcs between the Left and the Right coordinate of a border position stay out of the stretch:
	// it starts at the Right of begin and stops at the Left of end.
	return graph.FindStretchQuality(coordsOf(begin).Right, coordsOf(end).Left);
}

// An overlay is as good as the worst of its parts.
CQuality CLexicalStructureEvaluator::getSegmentStretchQuality(const CLexicalSegment& segment) const
{
	std::optional<CQuality> worst;
	// Empty parts are passed over. A segment 3-8 with the same internal borders is rated by the
	// stretch 3-8 alone; with an internal begin of 4 it is the worse of 4-8 and 3-4.
	const auto add = [&](int begin, int end) {
		if (begin < end)
			worst = std::min(worst.value_or(UnsetQuality), getStretchQuality(begin, end));
	};
	add(segment.InternalBegin, segment.InternalEnd);
	add(segment.Begin, segment.InternalBegin);
	add(segment.InternalEnd, segment.End);
	return worst.value_or(CQuality());
}

// A sentence is as good as the worst stretch in it, and a division of the text as good as its worst sentence. Each
// sentence gets the quality of the best division that has it.
void CLexicalStructureEvaluator::divideIntoSentences()
{
	const int last = coordCount() - 1;
	CArray<CBorder> borders(coordCount());
	borders[0] = borders[last] = {.Quality = CQuality(), .IsStart = true};
	collectSentences(borders);
	rateSentencesForward(borders);
	// Only starts of sentences keep what the forward pass gave them. The other coordinates begin
	// anew, so that the backward pass raises them from what lies behind them alone.
	for (int coord = 0; coord < last; ++coord) {
		if (!borders[coord].IsStart)
			borders[coord].Quality = ImpossibleQuality;
	}
	rateSentencesBackward(borders);
}

void CLexicalStructureEvaluator::collectSentences(CArray<CBorder>& borders)
{
	int nextBegin = coordCount(); // of the sentences behind the position and of those around it
	for (int position = End; position > Begin; --position) {
		const CPositionCoords& own = coordsOf(position);
		if (!own.IsBorder())
			continue;
		// The position is a start unless it lies inside a sentence that ends further on. With
		// nextBegin at 12, a Right of 12 is taken and a Right of 15 is not. The sentences that end
		// here are added only afterwards.
		if (own.Right <= nextBegin)
			borders[own.Right] = {.Quality = CQuality(), .IsStart = true};

		// Without a keyed arc across this border the end stays impossible, and through the minimum
		// below so does each sentence that ends here.
		CQuality endQuality = ImpossibleQuality;
		for (const CNGrammArc& arc : graph.GetOutgoing(own.Left)) {
			if (arc.HasKey && arc.FinalCoord == own.Right)
				endQuality = std::max(endQuality, arc.TotalQuality);
		}
		forEachIncoming(position, [&](const CLexicalSegment& segment) {
			if (!segment.IsMainSentence)
				return;
			const int begin = coordsOf(segment.Begin).Right;
			sentences.push_back({.Core = &segment,
			                     .InitialCoord = begin,
			                     .FinalCoord = own.Right,
			                     .ProperQuality = std::min(endQuality, getSegmentStretchQuality(segment))});
			nextBegin = std::min(nextBegin, begin);
		});
	}
}

void CLexicalStructureEvaluator::rateSentencesForward(CArray<CBorder>& borders)
{
	// These are pointers into the list of sentences, which must not grow during this pass. The
	// list itself keeps its order by end for the way back.
	CArray<CSentenceData*> byBegin;
	for (CSentenceData& sentence : sentences)
		byBegin.push_back(&sentence);
	std::ranges::stable_sort(byBegin, {}, &CSentenceData::InitialCoord);

	auto next = byBegin.begin();
	for (int coord = 0; coord < coordCount() - 1; ++coord) {
		const CQuality quality = borders[coord].Quality;
		for (; next != byBegin.end() && (*next)->InitialCoord == coord; ++next) {
			CSentenceData& sentence = **next;
			// A sentence behind an unreachable border is still consumed, so that next keeps in
			// step with coord.
			if (!quality.IsPossible())
				continue;
			sentence.PrefixQuality = std::min(quality, sentence.ProperQuality);
			borders[sentence.FinalCoord].Raise(sentence.PrefixQuality);
		}
		// Arcs without a key carry the quality on outside the collected sentences.
		for (const CNGrammArc& arc : graph.GetOutgoing(coord)) {
			if (!arc.HasKey)
				borders[arc.FinalCoord].Raise(std::min(quality, arc.TotalQuality));
		}
	}
}

void CLexicalStructureEvaluator::rateSentencesBackward(CArray<CBorder>& borders)
{
	auto next = sentences.begin();
	for (int coord = coordCount() - 1; coord > 0; --coord) {
		const CQuality quality = borders[coord].Quality;
		for (; next != sentences.end() && next->FinalCoord == coord; ++next) {
			if (!quality.IsPossible())
				continue;
			const CLexicalSegment& segment = *next->Core;
			// PrefixQuality covers the way up to the end of the sentence, quality the way from
			// there to the end of the text. With -200 and -700 the best division through this
			// sentence is worth -700.
			const CQuality bottleneck = std::min(quality, next->PrefixQuality);
			next->TotalQuality = bottleneck;
			// The penalties lower only the sentence's own total. The bottleneck handed on to its
			// start stays free of them, so a rare sentence does not spoil the ones before it.
			if (segment.IsRare)
				next->TotalQuality += qualityCalculator.Parameters().EmergencySentencePenalty;
			else if (segment.IsSpelledIncorrectly)
				next->TotalQuality +=
					qualityCalculator.CalculateSpellingCorrectionQuality(segment.SpellingCorrectionCost);
			borders[next->InitialCoord].Raise(bottleneck);
		}
		for (const std::int32_t number : graph.GetIncoming(coord)) {
			const CNGrammArc& arc = graph.Arcs()[number];
			if (!arc.HasKey)
				borders[arc.InitialCoord].Raise(std::min(quality, arc.TotalQuality));
		}
	}
}

// How sure an omitted comma is, from the lead of the reading with it.
static CQuality rateOmittedComma(CQuality lead)
{
	// Rises in a straight line with the lead and is capped at -0.1: a lead of 1000 units gives
	// about -1.90, and from 1536 units on the result stays at the cap.
	return CQuality::FromReal(std::min(-0.1, -0.1 - (lead.Units() * -0.003363715277777778 + 5.166666666666667)));
}

void CLexicalStructureEvaluator::findOmittedCommas()
{
	constexpr CQuality neededLead(614);
	const std::int32_t commaKey = getCommaKey();
	for (int coord = 0; coord < coordCount(); ++coord) {
		if (!coords[coord].IsOmittedCommaEnd)
			continue;
		// Both rivals end at this coordinate: the best arc with the unknown token is the reading
		// without a comma, the best arc with the comma's key the reading with one.
		CQuality without = ImpossibleQuality;
		const CNGrammArc* comma = nullptr;
		for (const std::int32_t number : graph.GetIncoming(coord)) {
			const CNGrammArc& arc = graph.Arcs()[number];
			if (arc.Key == CNGramModel::UnknownToken)
				without = std::max(without, arc.TotalQuality);
			if (arc.Key == commaKey && (comma == nullptr || arc.TotalQuality > comma->TotalQuality))
				comma = &arc;
		}
		// The lead has to exceed 614 units; exactly 614 is not enough.
		if (comma == nullptr || comma->TotalQuality - without <= neededLead)
			continue;
		omittedCommaCoords.push_back(comma->InitialCoord);
		omittedCommas[coords[comma->InitialCoord].BeginTextPos] = rateOmittedComma(comma->TotalQuality - without);
	}
	// The loop goes by where the commas end, but the list holds where they begin, so its order has
	// to be made here.
	std::ranges::sort(omittedCommaCoords);
}
