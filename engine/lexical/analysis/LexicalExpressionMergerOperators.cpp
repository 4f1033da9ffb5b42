/*
 * Merges what stands on both sides of an operator sign into one segment, as in "5/day". Three
 * passes find the signs; around each one the left and then the right side is chosen, and both must
 * be usable, also in view of each other, before the merged segment is added. A side is an operand
 * or, for joining signs, a mere word whose partner is beyond doubt. The original operands are
 * dropped only where the merged reading is certain and no segment crosses its span.
 */
#include "lexical/analysis/LexicalExpressionMerger.h"

namespace ExpressionMerging {

// What stands on one side of an operator.
struct CLexicalExpressionMerger::COperatorSide {
	// Must be set before Choose, which refuses segments with blanks inside when the sign touches
	// its neighbour.
	bool IsSpaced = false;
	CSegment* Operand = nullptr;
	const CSegment* Word = nullptr; // that is no operand

	template <class TIsOperand>
	void Choose(const CSegments& neighbours, TIsOperand isOperand)
	{
		const auto fits = [this](const CSegment& segment) {
			return !isMisspelled(segment) && (IsSpaced || !LettersSets::SpaceSeparators.ContainsAny(segment.Text));
		};
		// The longest operand wins. At equal length one that is no dictionary word is preferred.
		Operand = BestOf(
			neighbours, [&](const CSegment& segment) { return isOperand(segment) && fits(segment); },
			[](const CSegment& segment) { return std::pair(lengthOf(segment), !isDictionaryWord(segment)); });
		Word = LongestOf(neighbours, [&](const CSegment& segment) {
			return isDictionaryWord(segment) && !isOperand(segment) && fits(segment);
		});
	}

	// A dictionary word at least as long as the operand casts doubt on it: an operand of 2
	// characters loses to a word of 3. Joining signs ignore this, and accept a word of up to four
	// characters in place of an operand if it touches the sign.
	bool IsUsable(bool joinsWords) const
	{
		constexpr int maxWordLength = 4;
		if (Operand == nullptr)
			return joinsWords && !IsSpaced && Word != nullptr && lengthOf(*Word) <= maxWordLength;
		return joinsWords || Word == nullptr || lengthOf(*Word) < lengthOf(*Operand);
	}

	// Is it an operand beyond doubt, so that a mere word will do on the other side?
	bool MayJoinWord() const
	{
		constexpr CLexicalSegmentKindSet kinds = {TKind::Number, TKind::Emergency, TKind::Expression};
		return Operand != nullptr && !IsSpaced && !Operand->IsCompositeFallback && kinds.Contains(Operand->Kind);
	}

	bool IsMereOperand() const
	{
		return Operand != nullptr && !Operand->IsCompositePartOnly && !isDictionaryWord(*Operand);
	}

	// Valid only after IsUsable has answered true, which ensures that one of the two pointers is
	// set.
	const CSegment& Get() const { return Operand != nullptr ? *Operand : *Word; }
};

// The order matters: what the colon pass merges is already in the structure when the later passes
// look for operands. The last pass leaves out the operator signs, which the second has handled.
void CLexicalExpressionMerger::mergeByOperators()
{
	const auto mergeAround = [this](auto isSign) {
		scan({TClue::Operator}, [&](int position) {
			if (const CSegment* sign = FirstOf(outgoing(position), isSign))
				MergeAroundOperator(*sign);
		});
	};
	mergeAround(withText(u":"));
	mergeAround(isOperatorSign);
	mergeAround(
		[](const CSegment& segment) { return madeOf(LettersSets::MathSymbols)(segment) && !isOperatorSign(segment); });
}

// Crosses at most one blank segment, unlike the loops in mergeNumberByOperators.
auto CLexicalExpressionMerger::findLeftSide(const CSegment& sign) const -> COperatorSide
{
	const CSegment* const space = findOnlySpace(incoming(sign.Begin));
	COperatorSide side = {space != nullptr};
	side.Choose(incoming(side.IsSpaced ? space->Begin : sign.Begin), IsExpressionOperand);
	return side;
}

auto CLexicalExpressionMerger::findRightSide(const CSegment& sign) const -> COperatorSide
{
	const CSegment* const space = findOnlySpace(outgoing(sign.End));
	COperatorSide side = {space != nullptr};
	// A final full stop is refused on this side only, as it may end the sentence.
	side.Choose(outgoing(side.IsSpaced ? space->End : sign.End),
	            [](const CSegment& segment) { return IsExpressionOperand(segment) && !segment.Text.ends_with(u'.'); });
	return side;
}

// A given operand skips the search and has no rival word, so its side counts as usable.
CSegment* CLexicalExpressionMerger::MergeAroundOperator(const CSegment& sign, CSegment* givenLeft, CSegment* givenRight)
{
	const bool allowsSpaces = settings.AllowsSpacedExpressions && sign.Text != u":";
	const bool joinsWords = settings.AllowsSpacedExpressions && JoiningOperators.Contains(sign.Text); // "5/day"
	const COperatorSide left =
		givenLeft != nullptr ? COperatorSide{givenLeft->End < sign.Begin, givenLeft} : findLeftSide(sign);
	if (!left.IsUsable(joinsWords))
		return nullptr;
	const COperatorSide right =
		givenRight != nullptr ? COperatorSide{givenRight->Begin > sign.End, givenRight} : findRightSide(sign);
	// A mere word needs a firm operand opposite. In "5/day" the right side has only a word of 3
	// letters, and the 5 may join it; two mere words fail, since neither side has an operand.
	if (!right.IsUsable(joinsWords) || (left.Operand == nullptr && !right.MayJoinWord()) ||
	    (right.Operand == nullptr && !left.MayJoinWord()))
		return nullptr;

	const std::u16string_view lemma = ChooseMergedClass(left.Get(), right.Get());
	const bool isSpaced = left.IsSpaced || right.IsSpaced;
	// Blanks are accepted where the settings and the sign allow them, or where the result is a
	// number. For a colon only the second way is open.
	if (isSpaced && !allowsSpaces && lemma != LexicalClassNumber)
		return nullptr;
	const bool isSignOfProse =
		structure.HasSegmentOfKinds({TKind::Word, TKind::RigidForm, TKind::Punctuator}, sign.Begin, sign.End);
	if (isSignOfProse && isDictionaryWord(left.Get()) && isDictionaryWord(right.Get()))
		return nullptr;

	CSegment* const merged = MergeSegments(left.Get(), right.Get(), lemma);
	// IsMereOperand also ensures that both Operand pointers are set for the deletion below.
	const bool isCertain = (!isSignOfProse || (allowsSpaces && !isSpaced)) && !LongDashes.Contains(sign.Text) &&
	                       left.IsMereOperand() && right.IsMereOperand();
	if (merged != nullptr && isCertain && !structure.IsSpanCrossed(merged->Begin, merged->End))
		deleteOperands(*left.Operand, *right.Operand);
	return merged;
}

void CLexicalExpressionMerger::deleteOperands(CSegment& left, const CSegment& right)
{
	// The right one may go with the left one.
	const int begin = right.Begin, id = right.Id;
	// From here on the right reference may be dangling, so that segment is looked up again by its
	// saved position and id.
	structure.DeleteSegmentWithDeadEnds(&left);
	if (CSegment* survivor = FirstOf(outgoing(begin), [id](const CSegment& segment) { return segment.Id == id; }))
		structure.DeleteSegmentWithDeadEnds(survivor);
}

} // namespace ExpressionMerging
