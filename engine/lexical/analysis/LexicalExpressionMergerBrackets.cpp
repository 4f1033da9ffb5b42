/*
 * Turns lists in brackets, operands that touch brackets and nested brackets into expressions. The
 * list step adds a segment for the content only, the next one joins a bracketed operand with its
 * neighbours outside, and the last one grows outwards from an inner operand, by turns adding
 * brackets and taking in operators. Bracketed segments on the way are provisional: only longer
 * expressions built on them are confirmed, and a final scan deletes the rest. Opening and closing
 * signs are matched by their index in parallel strings.
 */
#include "lexical/analysis/LexicalExpressionMerger.h"

namespace ExpressionMerging {

// Wider than what may be an operand elsewhere: initials, enumerations and acronyms count too. A
// misspelled segment is refused whatever its kind.
static bool mayStandInBrackets(const CSegment& segment)
{
	constexpr CLexicalSegmentKindSet symbols = {TKind::Initials, TKind::Enumeration, TKind::Acronym};
	return !isMisspelled(segment) && (symbols.Contains(segment.Kind) || IsExpressionOperand(segment));
}

// The nearest one, if it is in the same paragraph.
const CSegment* CLexicalExpressionMerger::findClosingSign(const CSegment& opening, std::size_t pair) const
{
	// Nested pairs aren't counted, so in "(a (b))" the outer opening gets the inner closing sign.
	// Callers must cope with that, as MergeListsBetween does by its test for the innermost pair.
	const CSegment* const closing =
		structure.FindSegmentWithText(ClosingSigns.substr(pair, 1), opening.End, opening.End + MaxPairDistance);
	if (closing == nullptr || structure.FindSegmentOfKind(TKind::Paragraph, opening.End, closing->Begin) != nullptr)
		return nullptr;
	return closing;
}

// --- Lists: "(1, 2, 3)"

namespace {

// What a list consists of.
class CListContent {
public:
	// Counts positions and not segments: several readings of the same stretch raise one of the two
	// counters by one at most.
	int OperandCount = 0;
	int WordCount = 0;
	bool HasSpace = false;

	// Takes the readings that end at a position. False when none of them belongs in a list.
	bool Add(const CSegments& readings, int end)
	{
		bool isOperand = false, isWord = false, isAlien = false;
		for (const CSegment* segment : readings) {
			// Testing for a separator also records it, so it must come after the checks that leave
			// out shorter readings and overlays.
			if (segment->End != end || segment->IsOverlay() || addSeparator(*segment))
				continue;
			if (!mayStandInBrackets(*segment))
				isAlien = true;
			else
				(countsAsWord(*segment) ? isWord : isOperand) = true;
		}
		// A stretch that can be read as both counts as an operand. This keeps a letter that is
		// also a word from spoiling a list.
		if (isOperand)
			++OperandCount;
		else if (isWord)
			++WordCount;
		// One fitting reading outweighs alien ones. A position with separators only, or with no
		// reading at all, passes as well.
		return isOperand || isWord || !isAlien;
	}

	bool IsList() const
	{
		// Commas don't add to the sum: "5" and "5," give 1 and are no lists, while "1, 2" gives 2
		// and "x = y" gives 3. If words occur, there must be a comma or counted separator and no
		// other punctuation, or else it is taken for a sentence.
		const bool areWordsSeparated = (hasComma || separatorCount > 0) && !hasOtherPunctuator;
		return OperandCount > 0 && OperandCount + separatorCount >= 2 && (WordCount == 0 || areWordsSeparated);
	}

private:
	int separatorCount = 0; // without commas
	bool hasComma = false;
	bool hasOtherPunctuator = false;

	bool addSeparator(const CSegment& segment)
	{
		// The general test for separators comes last, so that spaces, commas and the listed signs
		// don't count as other punctuation.
		if (segment.Kind == TKind::Space)
			HasSpace = true;
		else if (segment.Text == u",")
			hasComma = true;
		else if (oneOf(u";…<>:/=.")(segment) || segment.Text == u"...")
			++separatorCount;
		else if (segment.IsSeparator())
			hasOtherPunctuator = true;
		else
			return false;
		return true;
	}

	// Mathematical function words and words with idiomatic lexemes only count as operands, unless
	// they are surely grammatical.
	static bool countsAsWord(const CSegment& segment)
	{
		return segment.IsSureGrammatical || (isDictionaryWord(segment) && !MathFunctionWords.Contains(segment.Text) &&
		                                     !segment.HasOnlyIdiomaticLexemes());
	}
};

} // namespace

void CLexicalExpressionMerger::mergeListsInBrackets()
{
	for (std::size_t pair = 0; pair < OpeningSigns.size(); ++pair)
		MergeListsBetween(pair);
}

void CLexicalExpressionMerger::MergeListsBetween(std::size_t pair)
{
	const std::u16string_view sign = OpeningSigns.substr(pair, 1);
	scan({openingClue(pair)}, [&](int position) {
		const CSegment* const opening = FirstOf(outgoing(position), withText(sign));
		const CSegment* const closing = opening != nullptr ? findClosingSign(*opening, pair) : nullptr;
		if (closing == nullptr)
			return position;
		// Taken as numbers before the merge, which may delete segments.
		const int begin = opening->End, end = closing->Begin, next = closing->End + 1;
		// With another opening sign of this kind inside, the closing sign found may belong to that
		// one. The inner pair gets its own visit.
		const bool isInnermost = structure.FindSegmentWithText(sign, begin, end) == nullptr;
		return isInnermost && !isProse(begin, end, pair) && MergeListContent(begin, end) ? next : position;
	});
}

// Words with spaces between them. Where both signs look alike, spaces may even mean that this is between two pairs.
bool CLexicalExpressionMerger::isProse(int begin, int end, std::size_t pair) const
{
	// Without a space it is no prose, even if it holds words. "(1, 2, 3)" has spaces but no
	// letters, so it isn't prose either.
	if (structure.FindSegmentOfKind(TKind::Space, begin, end) == nullptr)
		return false;
	return OpeningSigns[pair] == ClosingSigns[pair] ||
	       (LettersSets::Letters.ContainsAny(structure.GetText(begin, end)) &&
	        structure.FindSegmentOfKinds(DictionaryWordSegmentKinds, begin, end) != nullptr);
}

bool CLexicalExpressionMerger::MergeListContent(int from, int to)
{
	// Outer spaces are cut off first, so "( 1,2 )" passes even when spaced expressions aren't
	// allowed.
	const int begin = skipSpaces(from), end = skipSpacesBack(to);
	CListContent content;
	for (int position = begin; position < end;) {
		const CSegment* const longest =
			LongestOf(outgoing(position), [end](const CSegment& segment) { return segment.End <= end; });
		// Goes along the longest segment that fits in, and a single character further where there
		// is none, so the loop always advances.
		const int next = longest != nullptr ? longest->End : position + 1;
		if (!content.Add(outgoing(position), next) || (content.HasSpace && !settings.AllowsSpacedExpressions))
			return false;
		position = next;
	}
	if (!content.IsList())
		return false;
	// Only more than two operands without words are certain: "1, 2, 3" loses its parts, "1, 2"
	// keeps them.
	AddExpressionSegment(LexicalClassExpression, beginAt(begin), endAt(end),
	                     deletePartsIf(content.WordCount == 0 && content.OperandCount > 2));
	// True even when the dictionary refused the expression, since the content was a list and the
	// scan needn't look into it again.
	return true;
}

// --- An operand that touches brackets: "f(x)", "(a)2"

void CLexicalExpressionMerger::mergeExpressionAndBrackets()
{
	// The index also serves openingClue and findClosingSign, which count in OpeningSigns and
	// ClosingSigns. So the brackets must come first there, in the same order.
	for (std::size_t pair = 0; pair < OpeningBrackets.size(); ++pair) {
		scan({openingClue(pair)}, [&](int position) {
			const CSegment* const opening = FirstOf(outgoing(position), withText(OpeningBrackets.substr(pair, 1)));
			if (const CSegment* closing = opening != nullptr ? findClosingSign(*opening, pair) : nullptr)
				MergeBracketedWithOperands(opening->End, closing->Begin);
		});
	}
}

bool CLexicalExpressionMerger::MergeBracketedWithOperands(int from, int to)
{
	// A single segment must fill the brackets apart from spaces at the edges. Longer content needs
	// a segment that spans it whole.
	const auto isContent = [end = skipSpacesBack(to)](const CSegment& segment) {
		return segment.End == end && mayStandInBrackets(segment);
	};
	if (FirstOf(outgoing(skipSpaces(from)), isContent) == nullptr)
		return false;
	// Signs are one character long, so from - 1 is where the opening one begins and to + 1 is
	// where the closing one ends. For "f(x)" these are 1 and 4. A dictionary word may stand on the
	// left but not on the right.
	const CSegment* const left = LongestOf(incoming(from - 1), IsExpressionOperand);
	const CSegment* const right = LongestOf(outgoing(to + 1), [](const CSegment& segment) {
		return !isDictionaryWord(segment) && IsExpressionOperand(segment);
	});
	if (left == nullptr && right == nullptr)
		return false;
	// If there is no right operand, the left one exists, as the case of neither has returned
	// above. That makes it valid to look at left in the last condition.
	AddExpressionSegment(LexicalClassExpression, left != nullptr ? beginOf(*left) : beginAt(from - 1),
	                     right != nullptr ? endOf(*right) : endAt(to + 1),
	                     deletePartsIf(right == nullptr && !isDictionaryWord(*left)));
	return true;
}

// --- Growing outwards: "((a + b) * c) / 2"
//
// An operand in brackets is an expression only if it becomes a part of a longer one. Until then it is provisional,
// which is marked as a misspelling that costs nothing.

static CSegment* confirmExpression(CSegment* expression)
{
	// Accepts none, so that the result of a refused merge can be passed on directly.
	if (expression != nullptr)
		expression->IsSpelledIncorrectly = false;
	return expression;
}

void CLexicalExpressionMerger::expandByBrackets()
{
	CClues openings;
	for (std::size_t pair = 0; pair < OpeningBrackets.size(); ++pair)
		openings.Add(openingClue(pair));
	scan(openings, [this](int position) {
		const CSegment* const opening = FirstOf(outgoing(position), oneOf(OpeningBrackets));
		if (opening == nullptr)
			return;
		// Outer brackets may find no operand directly behind them. They are reached later, when
		// the operand of an inner pair grows outwards.
		if (const CSegment* operand = LongestOf(outgoing(skipSpaces(opening->End)), IsExpressionOperand))
			ExpandOperandByBrackets(*operand);
	});
	// Must come last, because until then a provisional segment may still be needed to build a
	// longer one. The lemma is checked so that genuine misspellings of other classes stay.
	scan({TClue::Provisional}, [this](int position) {
		const auto isProvisional = [](const CSegment& segment) {
			return segment.IsSpelledIncorrectly && segment.Lemma == LexicalClassExpression;
		};
		// Several may begin at one position. Each deletion changes the list, so it is searched
		// anew.
		while (CSegment* provisional = LastOf(outgoing(position), isProvisional))
			structure.DeleteSegmentWithDeadEnds(provisional);
	});
}

void CLexicalExpressionMerger::ExpandOperandByBrackets(const CSegment& operand)
{
	// For "((a + b) * c) / 2" the first turn makes "(a + b)" and then "(a + b) * c", the second
	// puts brackets around that and takes in "/ 2". The third finds no brackets and ends the loop.
	for (const CSegment* inner = &operand; inner != nullptr;) {
		CSegment* const bracketed = addProvisionalBrackets(*inner);
		inner = bracketed != nullptr ? ExtendBracketedByOperators(*bracketed) : nullptr;
	}
}

CSegment* CLexicalExpressionMerger::addProvisionalBrackets(const CSegment& operand)
{
	const CSegment* const opening = LastOf(incoming(skipSpacesBack(operand.Begin)), oneOf(OpeningBrackets));
	if (opening == nullptr)
		return nullptr;
	// The closing sign must be of the same kind as the opening one. The length limit includes both
	// brackets.
	const std::u16string_view sign = ClosingBrackets.substr(indexAmong(OpeningBrackets, *opening), 1);
	const CSegment* const closing = FirstOf(outgoing(skipSpaces(operand.End)), withText(sign));
	if (closing == nullptr || closing->End - opening->Begin > MaxExpressionLength)
		return nullptr;
	CSegment* const bracketed = addSegment(LexicalClassExpression, beginAt(opening->Begin), endAt(closing->End));
	if (bracketed != nullptr) {
		bracketed->IsSpelledIncorrectly = true;
		// Without this note the final scan wouldn't visit the position for it, and the provisional
		// segment could remain.
		note(bracketed->Begin, {TClue::Provisional});
	}
	return bracketed;
}

// Answers what it has grown to, or none when the growth ends.
const CSegment* CLexicalExpressionMerger::ExtendBracketedByOperators(CSegment& bracketed)
{
	const auto findOperator = [](const CSegments& neighbours, bool isSpaced) {
		return FirstOf(neighbours, [isSpaced](const CSegment& segment) {
			// A colon is an operator only when it touches the bracketed operand; after a space it
			// is more likely punctuation.
			return (segment.Text == u":" && !isSpaced) || isOperatorSign(segment) ||
			       madeOf(LettersSets::MathSymbols)(segment);
		});
	};
	CSegment* grown = &bracketed;
	// Takes in an operator with its other operand, or else answers the expression that stands there.
	const auto grow = [&](const CSegments& neighbours, bool isSpaced, CSegment* left, CSegment* right) -> CSegment* {
		const CSegment* const sign = findOperator(neighbours, isSpaced);
		CSegment* const merged = sign != nullptr ? MergeAroundOperator(*sign, left, right) : nullptr;
		// An answer means a neighbour to be joined without an operator. After a merge the answer
		// is none, because grown already includes that side.
		if (merged == nullptr)
			return LongestOf(neighbours, withLemma(LexicalClassExpression));
		grown = confirmExpression(merged);
		return nullptr;
	};
	const int before = skipSpacesBack(grown->Begin);
	const CSegment* const left = grow(incoming(before), before < grown->Begin, nullptr, grown);
	// Measured only after the left side is done, since grown may be another segment by now. In "2
	// * (a) + b" the right side continues from "2 * (a)".
	const int behind = skipSpaces(grown->End);
	const CSegment* const right = grow(outgoing(behind), behind > grown->End, grown, nullptr);
	// Nothing is left to join. If no operator was found either, this is still the provisional
	// segment, and further brackets may enclose it.
	if (left == nullptr && right == nullptr)
		return grown;

	// Expressions side by side belong together surely only if no space parts them on at least one
	// side, so only then are the parts deleted.
	const bool touches =
		(right != nullptr && right->Begin == grown->End) || (left != nullptr && left->End == grown->Begin);
	return confirmExpression(AddExpressionSegment(LexicalClassExpression, beginOf(left != nullptr ? *left : *grown),
	                                              endOf(right != nullptr ? *right : *grown), deletePartsIf(touches)));
}

} // namespace ExpressionMerging
