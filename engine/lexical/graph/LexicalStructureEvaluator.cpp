/*
 * Lays out the coordinates that ratings are made on and runs the steps of an evaluation. Text
 * positions become coordinates first, and overlays are collected on the way; these overlays may
 * then tell which coordinates expect capitals. Arcs come next, as they take their ends from the
 * coordinates and their lexeme qualities from the capitals. After the search for best paths, a
 * text that can be read has its omitted commas looked for or is divided into sentences. Later
 * steps find the coordinates of a position in positionCoords.
 */
#include "lexical/graph/LexicalStructureEvaluator.h"

#include "context/TextMarkup.h"
#include "dictionary/expressions/BracketedConstruction.h"

using enum TLexicalSegmentKind;

CLexicalStructureEvaluator::CLexicalStructureEvaluator(const CGrammarValueConvertor& convertor,
                                                       CLexicalStructure& structure,
                                                       const CQualityCalculatorBase& qualityCalculator,
                                                       const CTextMarkup& markup, CXmlLog* log)
	: Begin(structure.GetBegin()),
	  End(structure.GetEnd()),
	  convertor(convertor),
	  calculator(convertor),
	  dictionary(calculator.Dictionary()),
	  qualityCalculator(qualityCalculator),
	  structure(structure),
	  markup(markup),
	  log(log),
	  graph(calculator.Vocabulary(), dictionary.Header().CompositeJoinPunctuator, qualityCalculator.Switches())
{
	// Keys of tokens come from one calculator and their weights from the other, so both must use
	// the same dictionary object.
	Verify(&qualityCalculator.Dictionary() == &dictionary, "words and qualities come from different dictionaries");
}

bool CLexicalStructureEvaluator::Evaluate()
{
	makeCoords();
	setCapitalizationContexts();
	makeArcs();
	hasReading = graph.FindBestPaths(coordCount());
	if (hasReading && SearchForOmittedCommas)
		findOmittedCommas();
	else if (hasReading && hasSentences)
		divideIntoSentences();
	// A failed search is logged too, with its arcs but without commas or sentences.
	writeToLog();
	return hasReading;
}

// Walks the positions upwards and numbers those where segments meet. With words at 0 to 3 and 4 to
// 7, a blank at 3 to 4 and no sentence end, three coordinates result: position 0, positions 3 to 4
// as one, and position 7.
void CLexicalStructureEvaluator::makeCoords()
{
	positionCoords.assign(End - Begin + 1, {});
	coords.reserve((End - Begin) / 3);
	for (int position = Begin; position <= End; ++position) {
		structure.PrefetchAhead(position);
		// Inside the stretch a position needs a way in and a way out. Others keep -1 on both
		// sides.
		if ((position == Begin || structure.GetIncoming(position).empty()) &&
		    (position == End || structure.GetOutgoing(position).empty()))
			continue;
		CPositionCoords& own = positionCoords[position - Begin];
		// Left is already set where a blank folded into the last coordinate ends; that coordinate
		// then grows up to here.
		if (own.Left < 0) {
			own.Left = coordCount();
			coords.push_back({position, position});
		}
		Verify(own.Left == coordCount() - 1, "a segment lies across a blank that has no other reading");
		coords.back().EndTextPos = position;
		// A border gets a second coordinate at the same position, so that Left and Right differ by
		// one.
		if (readIncoming(position))
			coords.push_back({position, position});
		own.Right = coordCount() - 1;

		// Must follow the setting of Right, because a border is recognized by its two different
		// coordinates.
		const bool isCandidate = SearchForOmittedCommas && isOmittedCommaCandidate(position);
		coords.back().IsOmittedCommaCandidate = isCandidate;
		// The blank of a candidate is not folded: the arc for a comma in its place needs two
		// different ends.
		if (const int end = findBlankEnd(position); end > position && !isCandidate)
			positionCoords[end - Begin].Left = own.Right;
	}
}

// Answers whether a sentence may end at the position.
bool CLexicalStructureEvaluator::readIncoming(int position)
{
	bool isBorder = false;
	forEachIncoming(position, [&](const CLexicalSegment& segment) {
		if (segment.IsOverlay())
			overlays.push_back(&segment);
		isBorder |= isBorderSegment(segment);
	});
	// Main sentences count only if no punctuators were given; otherwise there is nothing to divide
	// the text into.
	hasSentences |= isBorder && BorderPunctuators == 0;
	return isBorder;
}

bool CLexicalStructureEvaluator::isBorderSegment(const CLexicalSegment& segment) const
{
	// Punctuators are bit sets, one bit for each. With BorderPunctuators 0b100 a segment that may
	// be 0b110 is a border, since one shared bit is enough.
	if (BorderPunctuators == 0)
		return segment.IsMainSentence;
	return !segment.IsOverlay() &&
	       (segment.Kind == Paragraph || segment.Kind == LineBreak || (segment.Punctuators & BorderPunctuators) != 0);
}

// The end of a blank that is the only way to go on from the position; the position itself if there is none.
int CLexicalStructureEvaluator::findBlankEnd(int position) const
{
	if (position == End || structure.GetOutgoing(position).size() != 1)
		return position;
	const CLexicalSegment& blank = *structure.GetOutgoing(position)[0];
	// Punctuators need arcs of their own because n-grams may know them, so they are not folded
	// like blanks.
	if (!blank.IsSeparator() || blank.Kind == Punctuator || blank.End > End)
		return position;
	// A node inside the blank may need its own coordinate, which one folded coordinate could not
	// hold.
	for (int inner = position + 1; inner < blank.End; ++inner) {
		if (structure.GetNode(inner) != nullptr)
			return position;
	}
	return blank.End;
}

bool CLexicalStructureEvaluator::isOmittedCommaCandidate(int position)
{
	CPositionCoords& own = positionCoords[position - Begin];
	// Stored before any return, since positions further on look back at it through
	// findSignBefore().
	own.SignBefore = findSignBefore(position);
	if (own.SignBefore != TSign::Word || own.IsBorder())
		return false;
	bool hasBlank = false;
	forEachOutgoing(position, [&](const CLexicalSegment& segment) {
		hasBlank |= SpaceAndLineBreakSegmentKinds.Contains(segment.Kind);
	});
	return hasBlank;
}

// What a reader meets first who goes back from the position.
CLexicalStructureEvaluator::TSign CLexicalStructureEvaluator::findSignBefore(int position) const
{
	const int comma = dictionary.Header().CommaPunctuator;
	bool hasWord = false;
	bool hasComma = false;
	int nearestBegin = Begin;
	forEachIncoming(position, [&](const CLexicalSegment& segment) {
		hasWord |= segment.IsWord();
		hasComma |= comma != UndefinedPunctuator && (segment.Punctuators >> comma & 1) != 0;
		nearestBegin = std::max(nearestBegin, segment.Begin);
	});
	// A comma wins over a word that ends at the same position.
	if (hasComma)
		return TSign::Comma;
	// Past a blank the answer is copied from where the nearest segment begins, which was settled
	// earlier in the walk. At Begin that is still None.
	return hasWord ? TSign::Word : coordsOf(nearestBegin).SignBefore;
}

// How a stretch is written that lies under an overlay.
static SembraEngine::TTextCapitalization findCapitalization(const CLexicalSegment& overlay)
{
	using namespace SembraEngine;
	const CTextCapitalizations found = overlay.BracketedConstructionsCapitalization;
	// The capitalizations are bits numbered by enumerator, so the highest one found counts: 0b0101
	// has bit width 3 and gives the enumerator 2.
	if (overlay.BracketedConstructions.empty())
		return found.IsEmpty() ? TC_Normal : static_cast<TTextCapitalization>(std::bit_width(found.Bits()) - 1);

	TTextCapitalization highest = TC_Normal;
	for (const CBracketedConstruction* construction : overlay.BracketedConstructions)
		highest = std::max(highest, construction->GetCapitalization());
	return highest == TC_Normal && found != CTextCapitalizations{TC_Normal} ? TC_FirstCap : highest;
}

void CLexicalStructureEvaluator::setCapitalizationContexts()
{
	using enum TCapitalizationContext;
	// Without main sentences to judge by, capitals are accepted throughout the stretch.
	if (BorderPunctuators != 0)
		return raiseContext(0, coordCount(), AllCapitals);
	for (const CLexicalSegment* overlay : overlays) {
		// Right at the begin and Left at the end keep the range between the borders. The end is
		// exclusive, as a word that begins there lies outside of the overlay.
		const int begin = coordsOf(overlay->InternalBegin).Right;
		const int end = coordsOf(overlay->InternalEnd).Left;
		switch (findCapitalization(*overlay)) {
		case SembraEngine::TC_Normal:
			break;
		case SembraEngine::TC_FirstCap:
			raiseContext(begin, begin + 1, FirstCapital);
			break;
		case SembraEngine::TC_AllFirstCap:
			raiseContext(begin, end, FirstCapital);
			break;
		case SembraEngine::TC_AllCaps:
			raiseContext(begin, end, AllCapitals);
			break;
		}
	}
}

// A context is never lowered, so for nested overlays the order in which they come makes no
// difference.
void CLexicalStructureEvaluator::raiseContext(int firstCoord, int endCoord, TCapitalizationContext context)
{
	for (int coord = firstCoord; coord < endCoord; ++coord)
		coords[coord].CapitalizationContext = std::max(coords[coord].CapitalizationContext, context);
}
