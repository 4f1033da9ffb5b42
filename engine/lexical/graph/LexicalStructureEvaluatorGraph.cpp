/*
 * Turns segments into arcs between the coordinates and notes in cores which segment each arc
 * stands for. Positions are walked upwards, and at each one the border comes before the segments
 * that begin there. Words give one arc for each of their keys, punctuators one for each that
 * n-grams know, and blanks an arc without a key. Overlays get no arcs here except main sentences,
 * which stand at their end as a border. The walk's order keeps the cores of one coordinate
 * together, which getCores() needs.
 */
#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/words/Lexeme.h"
#include "lexical/graph/LexicalStructureEvaluator.h"
#include "lexical/graph/SegmentQualities.h"

// The graph that n-grams are looked up in: what stands between the coordinates.

void CLexicalStructureEvaluator::makeArcs()
{
	const int expectedCount = 2 * coordCount();
	graph.ReserveArcs(expectedCount);
	cores.reserve(expectedCount);
	int sentenceEnd = Begin; // of those that begin earlier
	for (int position = Begin; position <= End; ++position) {
		structure.PrefetchAhead(position);
		// The border is handled before sentenceEnd takes in the sentences that begin here. With
		// sentences at 0 to 10 and 0 to 5, position 5 lies inside the first; with 0 to 5 and 5 to
		// 10 it lies inside none.
		if (coordsOf(position).IsBorder())
			addBorder(position, position < sentenceEnd);
		forEachOutgoing(position, [&](const CLexicalSegment& segment) {
			if (segment.IsMainSentence)
				sentenceEnd = std::max(sentenceEnd, segment.End);
			if (!segment.IsOverlay())
				addSegment(segment);
		});
	}
}

// The end of a sentence, and the way past it where the text may go on instead.
void CLexicalStructureEvaluator::addBorder(int position, bool isInsideSentence)
{
	const CPositionCoords& own = coordsOf(position);
	CNGrammArc border = {.InitialCoord = own.Left, .FinalCoord = own.Right};
	// Copied before the key is set: the way past a border carries no token and no quality.
	const CNGrammArc passage = border;
	border.HasKey = true;
	if (const CNGramVocabulary* vocabulary = calculator.Vocabulary()) {
		border.Key = vocabulary->GetRightBorderToken();
		border.ProperQuality = qualityCalculator.Switches().Weigh(vocabulary->GetBorderQuality());
	}

	if (BorderPunctuators != 0) {
		graph.AddArc(border);
	} else {
		// Each main sentence that ends here brings its own quality. Those with equal arcs share
		// one arc but keep separate cores.
		forEachIncoming(position, [&](const CLexicalSegment& segment) {
			if (!segment.IsMainSentence)
				return;
			CNGrammArc sentenceEnd = border;
			sentenceEnd.ProperQuality += getOverlayQuality(segment);
			addOrMergeArc(sentenceEnd, segment);
		});
	}
	// With given punctuators the text may go on past any border but the one at End. Otherwise it
	// may do so only if a sentence that began earlier reaches further.
	if (BorderPunctuators != 0 ? position < End : isInsideSentence)
		graph.AddArc(passage);
}

void CLexicalStructureEvaluator::addSegment(const CLexicalSegment& segment)
{
	// A punctuator that n-grams do not know is treated like a blank, so that the graph still has a
	// way across it.
	if (segment.IsWord())
		addWord(segment);
	else if (segment.Kind != TLexicalSegmentKind::Punctuator || !addPunctuator(segment))
		addSeparator(segment);
}

CNGrammArc CLexicalStructureEvaluator::arcOf(const CLexicalSegment& segment) const
{
	// From behind the border at the begin to before the border at the end, so that a path has to
	// cross borders by their own arcs.
	return {.InitialCoord = coordsOf(segment.Begin).Right, .FinalCoord = coordsOf(segment.End).Left};
}

void CLexicalStructureEvaluator::addOrMergeArc(const CNGrammArc& arc, const CLexicalSegment& segment)
{
	const int equalArc = graph.FindEqualArc(arc);
	CLogCoordData& coord = coords[arc.InitialCoord];
	// FirstCore and CoreCount describe one unbroken run in cores. Arcs must therefore be added
	// coordinate by coordinate; returning to an earlier one would spoil its run.
	if (coord.CoreCount++ == 0)
		coord.FirstCore = static_cast<int>(cores.size());
	cores.push_back({&segment, equalArc >= 0 ? equalArc : graph.AddArc(arc)});
}

void CLexicalStructureEvaluator::addWord(const CLexicalSegment& segment)
{
	keyQualities.clear();
	for (const CLexeme* lexeme : segment.Lexemes)
		addLexeme(segment, *lexeme);
	// A word without lexemes has no keys and gets no arc.
	if (keyQualities.empty())
		return;

	CQuality quality = CalculateWordQuality(segment, markup, qualityCalculator);
	// Added once for the word, even if several of its lexemes come from the user.
	if (std::ranges::any_of(segment.Lexemes, &CLexeme::IsUserLexeme))
		quality += qualityCalculator.Parameters().UserClassBonus;

	CNGrammArc arc = arcOf(segment);
	arc.HasKey = true;
	arc.IsRightCompositePart = segment.RightCompositePart;
	// If the lexemes give key 7 with -20 and -5 and key 9 with -12, and the word itself has -3,
	// there are two arcs: key 7 with -8 and key 9 with -15.
	for (const CKeyQuality& reading : keyQualities) {
		arc.Key = reading.Key;
		arc.ProperQuality = reading.Quality + quality;
		addOrMergeArc(arc, segment);
	}
}

void CLexicalStructureEvaluator::addLexeme(const CLexicalSegment& segment, const CLexeme& lexeme)
{
	keys.Clear();
	// A lexeme without class keys still counts, as an unknown token; otherwise the word might have
	// no arc.
	if (!calculator.AddClassKeys(keys, segment.GrammarValueSets, segment.ClassifyingCaseTypes, lexeme))
		keys.Add(CNGramModel::UnknownToken);

	CQuality quality = CalculateLexemeQuality(segment, lexeme, qualityCalculator);
	const TCapitalizationContext context = coords[coordsOf(segment.Begin).Right].CapitalizationContext;
	quality += qualityCalculator.CalculateCapitalizationQuality(lexeme, nullptr, segment.CaseTypes,
	                                                            segment.ClassifyingCaseTypes, context);
	for (const std::int32_t key : keys)
		raiseKeyQuality(key, quality);
}

void CLexicalStructureEvaluator::raiseKeyQuality(std::int32_t key, CQuality quality)
{
	// The binary search keeps the keys ascending and unique; for a repeated key the better quality
	// stays.
	CKeyQuality* const place = std::ranges::lower_bound(keyQualities, key, {}, &CKeyQuality::Key);
	if (place == keyQualities.end() || place->Key != key)
		keyQualities.insert(place, {key, quality});
	else
		place->Quality = std::max(place->Quality, quality);
}

// False when n-grams know none of the punctuators that the segment may be.
bool CLexicalStructureEvaluator::addPunctuator(const CLexicalSegment& segment)
{
	const CNGramVocabulary* const vocabulary = calculator.Vocabulary();
	if (vocabulary == nullptr)
		return false;
	const CQuality penalty = segment.IsRare ? qualityCalculator.Parameters().SuspiciousPunctuatorPenalty : CQuality();
	CNGrammArc arc = arcOf(segment);
	arc.HasKey = true;
	bool isKnown = false;
	// Each round takes the lowest bit and clears it: 0b10100 gives punctuator 2, then 0b10000
	// gives punctuator 4.
	for (std::uint32_t rest = segment.Punctuators; rest != 0; rest &= rest - 1) {
		const int punctuator = std::countr_zero(rest);
		arc.Key = vocabulary->GetPunctuatorToken(punctuator);
		if (arc.Key == CNGramModel::UnknownToken)
			continue;
		arc.ProperQuality = qualityCalculator.Switches().Weigh(vocabulary->GetPunctuatorQuality(punctuator)) + penalty;
		addOrMergeArc(arc, segment);
		isKnown = true;
	}
	return isKnown;
}

void CLexicalStructureEvaluator::addSeparator(const CLexicalSegment& segment)
{
	CNGrammArc arc = arcOf(segment);
	// A folded blank begins and ends at the same coordinate, and an arc there would be a loop.
	if (arc.InitialCoord == arc.FinalCoord)
		return;
	addOrMergeArc(arc, segment);
	// A second arc beside the blank stands for a comma that is not in the text. It goes straight
	// into the graph without a core, since no segment belongs to it.
	if (coords[arc.InitialCoord].IsOmittedCommaCandidate) {
		arc.HasKey = true;
		arc.Key = getCommaKey();
		arc.ProperQuality = CQuality(-154);
		graph.AddArc(arc);
		coords[arc.FinalCoord].IsOmittedCommaEnd = true;
	}
}

std::int32_t CLexicalStructureEvaluator::getCommaKey() const
{
	const CNGramVocabulary* const vocabulary = calculator.Vocabulary();
	return vocabulary != nullptr ? vocabulary->GetPunctuatorToken(dictionary.Header().CommaPunctuator)
	                             : CNGramModel::UnknownToken;
}

CQuality CLexicalStructureEvaluator::getOverlayQuality(const CLexicalSegment& segment) const
{
	const CQuality quality = CalculateErrorQuality(segment, qualityCalculator);
	// Without constructions there is nothing to choose from, and adding ImpossibleQuality would
	// rule the overlay out.
	if (segment.BracketedConstructions.empty())
		return quality;
	CQuality best = ImpossibleQuality;
	// Constructions are alternatives, so the best one counts: an error quality of -10 with
	// constructions of -30 and -4 gives -14.
	for (const CBracketedConstruction* construction : segment.BracketedConstructions)
		best = std::max(best, construction->GetQuality());
	return quality + best;
}
