/*
 * Joins neighbouring segments around numbers into longer ones: prefixed numbers, spaced digit
 * groups, decimals, sums, a trailing minus, compounds such as "4x4" and operands with primes. A
 * pass scans the positions that carry its clue, picks readings among the segments that leave or
 * reach a position, and adds a segment across the whole span to the shared structure. The parts
 * stay as rival readings unless the evidence is strong, such as a long row or a sum without
 * blanks. Compounds need a search over chains of parts, and primes are collected first and judged
 * as rows after the scan.
 */
#include "lexical/analysis/LexicalExpressionMerger.h"
#include "lexical/models/NumberModel.h"
#include "lexical/models/TextCharacters.h"

namespace ExpressionMerging {

// "± 5"
void CLexicalExpressionMerger::mergePrefixWithNumber()
{
	scan({TClue::NumberPrefix}, [this](int position) {
		const CSegment* const prefix = FirstOf(outgoing(position), [this](const CSegment& segment) {
			return segment.Kind == TKind::Emergency && lengthOf(segment) == 1 && madeOf(numberPrefixes)(segment);
		});
		if (prefix == nullptr)
			return;
		const int numberBegin = skipSpaces(prefix->End);
		const CSegment* const number = LongestOf(outgoing(numberBegin), isNumberInDigits);
		// A gap is required, so a sign that touches its number is not handled here. A number that
		// itself begins with a prefix sign is refused, or two signs in a row would end up in one
		// number.
		if (numberBegin > prefix->End && number != nullptr && !number->Text.empty() &&
		    !numberPrefixes.Contains(number->Text[0]))
			MergeSegments(*prefix, *number, LexicalClassNumber);
	});
}

// --- "1 000 000"

void CLexicalExpressionMerger::mergeAjucentNumbers()
{
	scan({TClue::Number}, [this](int position) {
		const CSegment* const first = LongestOf(outgoing(position), isNumberInDigits);
		return first != nullptr ? mergeDigitGroups(*first) : position;
	});
}

// Answers where the scan goes on.
int CLexicalExpressionMerger::mergeDigitGroups(const CSegment& first)
{
	// Four digits or more: both groups of "1234 5678" are long, while neither group of "1 000" is.
	const auto isLongGroup = [this](const CSegment& group) {
		return lengthOf(group) >= 4 && Languages::GetDigits(context.Language).ContainsAll(group.Text);
	};
	const CSegment* last = findNextDigitGroup(first.Begin, first.End, first.Text);
	if (last == nullptr)
		return first.Begin;
	// The digits are collected without the gaps, because findNextDigitGroup tests the text so far
	// plus one more group as a single number: first "1000", then "1000000".
	CUnicodeString digits = first.Text + last->Text;
	bool areGroupsLong = isLongGroup(first) && isLongGroup(*last);
	int groupCount = 2;
	while (const CSegment* group = findNextDigitGroup(first.Begin, last->End, digits)) {
		digits += group->Text;
		areGroupsLong &= isLongGroup(*group);
		++groupCount;
		last = group;
	}
	const bool endsInZeros = !last->Text.empty() && last->Text.find_first_not_of(u'0') == last->Text.npos;
	// Read before the merge, which may delete the segment that holds it.
	const int end = last->End;
	// Two groups alone are weak evidence. "12 345" keeps its parts, "1 000" loses them because its
	// last group is all zeros, and "1 000 000" because it has three groups.
	MergeSegments(first, *last, ChooseMergedClass(first, *last),
	              deletePartsIf(areGroupsLong || groupCount > 2 || endsInZeros));
	return end + 1;
}

// The number that continues the digits of a span.
const CSegment* CLexicalExpressionMerger::findNextDigitGroup(int begin, int end, const CUnicodeString& digits) const
{
	// Up to three blanks may part two groups, and no blank at all is accepted too. A tab among
	// them ends the row however narrow the gap is.
	constexpr int maxGap = 3;
	const int next = skipSpaces(end);
	if (next - end > maxGap || structure.FindSegmentWithText(u"\t", end, next) != nullptr)
		return nullptr;
	// The length is measured from the first group to the end of the new one, gaps included, so a
	// row cannot grow beyond MaxExpressionLength.
	return LongestOf(outgoing(next), [&](const CSegment& group) {
		return isNumberInDigits(group) && group.End - begin <= MaxExpressionLength &&
		       IsNumber(context, digits + group.Text);
	});
}

// "3 , 14"
void CLexicalExpressionMerger::mergeNumbersByPunctuators()
{
	// Without a number in the text no sign can have one on both sides, so the scan is spared.
	if (!allClues.Contains(TClue::Number))
		return;
	scan({TClue::NumberSeparator}, [this](int position) {
		const CSegment* const sign = FirstOf(outgoing(position), [this](const CSegment& segment) {
			return segment.Kind == TKind::Punctuator && lengthOf(segment) == 1 && madeOf(numberSeparators)(segment);
		});
		// Signs that also count as operators are left to mergeNumberByOperators.
		if (sign == nullptr || isOperatorSign(*sign))
			return position;
		const CSegment* const left = LongestOf(incoming(skipSpacesBack(sign->Begin)), isNumberInDigits);
		const CSegment* const right = LongestOf(outgoing(skipSpaces(sign->End)), isNumberInDigits);
		// The blanks are left out of the tested text, so "3 , 14" is tested as "3,14".
		if (left == nullptr || right == nullptr || !isNumberWithoutBlanks(left->Text + sign->Text + right->Text))
			return position;
		CSegment* const number = MergeSegments(*left, *right, LexicalClassNumber);
		// A blank on either side makes the reading doubtful: in "3 , 14" the left number ends at 1
		// and the sign begins at 2. The merge may answer null, and then there is nothing to mark.
		if (number != nullptr && (left->End < sign->Begin || right->Begin > sign->End))
			number->IsRare = true;
		return right->End + 1;
	});
}

// "2+2", "10 - 20"
void CLexicalExpressionMerger::mergeNumberByOperators()
{
	if (!allClues.Contains(TClue::Number))
		return;
	scan({TClue::Operator}, [this](int position) {
		const CSegment* const sign = FirstOf(outgoing(position), isOperatorSign);
		if (sign == nullptr)
			return;
		int leftEnd = sign->Begin, rightBegin = sign->End;
		// Steps over one blank segment at a time, so several in a row are crossed. Without the
		// setting the numbers must touch the sign.
		if (settings.AllowsSpacedExpressions) {
			while (const CSegment* space = findOnlySpace(incoming(leftEnd)))
				leftEnd = space->Begin;
			while (const CSegment* space = findOnlySpace(outgoing(rightBegin)))
				rightBegin = space->End;
		}
		const CSegment* const left = LongestOf(incoming(leftEnd), isNumberInDigits);
		const CSegment* const right = LongestOf(outgoing(rightBegin), isNumberInDigits);
		if (left == nullptr || right == nullptr)
			return;
		// A blank that reaches beyond the right number lies partly outside the merged span and
		// does not count.
		const auto isInnerBlank = [right](const CSegment& segment) {
			return SpacingSegmentKinds.Contains(segment.Kind) && segment.End <= right->End;
		};
		// Blanks inside the numbers matter as well as those beside the sign: "1 000+2" has none
		// beside the sign, but the loop finds the one behind the "1".
		bool hasBlank = leftEnd < sign->Begin || rightBegin > sign->End;
		for (int inner = left->Begin + 1; inner < right->End && !hasBlank; ++inner)
			hasBlank = FirstOf(outgoing(inner), isInnerBlank) != nullptr;
		// "2+2" has no blank and replaces its parts, while "10 - 20" keeps them as another
		// reading.
		MergeSegments(*left, *right, ChooseMergedClass(*left, *right), deletePartsIf(!hasBlank));
	});
}

// "A-" at the end of a word
void CLexicalExpressionMerger::mergeAdjucentMinus()
{
	scan({TClue::Operator}, [this](int position) {
		const CSegment* const minus = FirstOf(outgoing(position), withText(u"-"));
		if (minus == nullptr)
			return;
		const CSegments& following = outgoing(minus->End);
		// The minus must end the text or have one separator and nothing else behind it. With
		// another reading there it may join two operands.
		if (!following.empty() && (following.size() > 1 || !following[0]->IsSeparator()))
			return;
		// Several readings may end at the minus, and each operand among them gets its own segment.
		for (const CSegment* operand : incoming(position)) {
			if (IsExpressionOperand(*operand))
				AddExpressionSegment(LexicalClassExpression, beginOf(*operand), endOf(*minus));
		}
	});
}

// --- Compounds of numbers and short words: "4x4", "2in1"

// The search for the compounds that begin at one position.
struct CLexicalExpressionMerger::CCompositeSearch {
	// The lengths in the tables are measured from here, so a search cannot be reused for another
	// position.
	int Begin;
	// Where no compound goes on, behind a word and behind a number.
	std::bitset<MaxExpressionLength + 1> IsDeadEnd[2] = {};
};

// The flags tell where a part may stand: the first joins only to what follows, an inner one on
// both sides, the last only to what precedes. In "4x4" the chain runs from the first "4" over "x"
// to the second "4".
void CLexicalExpressionMerger::mergeWordNumberComposites()
{
	scan({TClue::CompositeStart}, [this](int position) {
		CCompositeSearch search = {position};
		int end = position;
		for (const CSegment* part : outgoing(position)) {
			// The starts share one search, since a dead end depends on where a part ends and on
			// its kind, not on the way that led there. A failed start answers the position itself
			// and leaves the end as it was.
			if (part->LeftCompositePart && !part->RightCompositePart && IsCompositeChainPart(*part, std::nullopt))
				end = std::max(end, FindCompositeChainEnd(*part, search).value_or(position));
		}
		// Where a segment already spans the range, the compound would add no new way across and is
		// left out.
		if (end > position && !structure.HasArc(position, end))
			addComposite(position, end);
	});
}

// Numbers and words take turns.
bool CLexicalExpressionMerger::IsCompositeChainPart(const CSegment& segment, std::optional<TKind> previous) const
{
	constexpr int maxWordLength = 3;
	const std::u16string_view text = getExpandedText(segment.Begin, segment.End);
	const bool isPart =
		segment.Kind == TKind::Number ||
		(segment.Kind == TKind::Word && lengthOf(segment) <= maxWordLength && LettersSets::Letters.ContainsAny(text));
	// Without a previous kind the comparison holds for both kinds, so a chain may begin with a
	// number or a word. After that, two parts of one kind may not meet.
	return isPart && segment.Kind != previous && std::ranges::none_of(text, IsGap);
}

// Goes depth first and answers the end of the first complete chain, not of the longest. Failures
// are remembered by kind and length, so an end that several paths reach is not explored again.
std::optional<int> CLexicalExpressionMerger::FindCompositeChainEnd(const CSegment& part, CCompositeSearch& search) const
{
	const int length = part.End - search.Begin;
	auto& isDeadEnd = search.IsDeadEnd[part.Kind == TKind::Number];
	// The length is tested first, as the table has no entry beyond MaxExpressionLength.
	if (length > MaxExpressionLength || isDeadEnd[length])
		return std::nullopt;
	for (const CSegment* next : outgoing(part.End)) {
		if (!next->RightCompositePart || !IsCompositeChainPart(*next, part.Kind))
			continue;
		if (!next->LeftCompositePart)
			return next->End;
		if (const std::optional<int> end = FindCompositeChainEnd(*next, search))
			return end;
	}
	isDeadEnd.set(length);
	return std::nullopt;
}

void CLexicalExpressionMerger::addComposite(int begin, int end)
{
	using LettersSets::DecimalNumerals, LettersSets::Letters;
	const std::u16string_view text = getExpandedText(begin, end);
	// Letters and digits must both occur and nothing else may: "2in1" is an acronym, while a sign
	// inside would make it a plain expression.
	const bool isAcronym = Letters.ContainsAny(text) && DecimalNumerals.ContainsAny(text) &&
	                       std::ranges::all_of(text, [](char16_t character) {
							   return Letters.Contains(character) || DecimalNumerals.Contains(character);
						   });
	CLexicalSegmentPtr composite =
		CreateSegment(isAcronym ? LexicalClassAcronym : LexicalClassExpression, {begin, false}, {end, false});
	if (composite == nullptr)
		return;
	composite->Text = text;
	composite->CaseTypes = composite->ClassifyingCaseTypes = CalculateCapitalizationTypes(text);
	// Only an acronym in capitals escapes this mark. COperatorSide::MayJoinWord refuses a marked
	// operand as the partner of a mere word.
	composite->IsCompositeFallback = !isAcronym || !composite->CaseTypes.Contains(Morphology::WCT_Upper);
	// The clues are taken while the pointer still owns the segment; the next line moves it away.
	note(begin, findClues(*composite));
	structure.AddOrFindSegment(std::move(composite));
}

// --- Primes

void CLexicalExpressionMerger::mergeAdjucentPrime()
{
	// Spans are kept instead of segments, because CommitPrimeRuns deletes ranges and a segment may
	// be gone by then. Measures and years form separate rows.
	CArray<CSpan> measures, years;
	scan({TClue::Prime}, [&](int position) {
		const CSegment* const prime = FirstOf(outgoing(position), madeOf(QuoteLikeAccents));
		if (prime == nullptr)
			return;
		if (const CSegment* measure = MergePrimeWithPrecedingOperand(*prime))
			measures.push_back({measure->Begin, measure->End});
		if (const CSegment* year = MergePrimeWithFollowingNumber(*prime))
			years.push_back({year->Begin, year->End});
	});
	CommitPrimeRuns(measures);
	CommitPrimeRuns(years);
}

// "5'", unless the sign closes a quotation
const CSegment* CLexicalExpressionMerger::MergePrimeWithPrecedingOperand(const CSegment& prime)
{
	// Operands of more than three characters must end in a digit: "12.5" passes, a word of four
	// letters does not.
	const CSegment* const operand = FirstOf(incoming(prime.Begin), [this](const CSegment& segment) {
		return IsExpressionOperand(segment) && !segment.Text.empty() && segment.Text.back() != u'.' &&
		       (lengthOf(segment) <= 3 || Languages::GetDigits(context.Language).Contains(segment.Text.back())) &&
		       !Languages::GetInterwordPunctuators(context.Language).ContainsAll(segment.Text);
	});
	// Behind the sign the text must end, or a blank or punctuation must follow. A letter there
	// would make the sign an apostrophe.
	if (operand == nullptr || (!outgoing(prime.End).empty() &&
	                           !structure.HasOutgoingSegmentOfKinds(SpacingAndPunctuatorSegmentKinds, prime.End)))
		return nullptr;
	if (const CSegment* other =
	        structure.FindSegmentWithTextBackward(prime.Text, prime.Begin, prime.Begin - MaxPairDistance)) {
		// An earlier sign of the same text opens a quotation if a blank stands before it and none
		// behind it.
		const bool opens = structure.HasIncomingSegmentOfKinds(SpacingSegmentKinds, other->Begin) &&
		                   !structure.HasOutgoingSegmentOfKinds(SpacingSegmentKinds, other->End);
		// In "'5'" the earlier sign touches the operand, which settles the matter whatever the
		// blanks are.
		if (opens || other->End == operand->Begin)
			return nullptr;
	}
	return AddExpressionSegment(LexicalClassExpression, beginOf(*operand), endOf(prime));
}

// "'98", unless the sign opens a quotation
const CSegment* CLexicalExpressionMerger::MergePrimeWithFollowingNumber(const CSegment& prime)
{
	if (!LettersSets::Accents.ContainsAll(prime.Text))
		return nullptr;
	// The number must be exactly two characters long, as "98" is.
	const CSegment* const number = FirstOf(outgoing(prime.End), [this](const CSegment& segment) {
		return isNumberInDigits(segment) && lengthOf(segment) == 2 &&
		       !Languages::GetInterwordPunctuators(context.Language).ContainsAll(segment.Text);
	});
	if (number == nullptr ||
	    (!incoming(prime.Begin).empty() && !structure.HasIncomingSegmentOfKinds(SpacingSegmentKinds, prime.Begin)))
		return nullptr;
	if (const CSegment* other = structure.FindSegmentWithText(prime.Text, prime.End, prime.End + MaxPairDistance)) {
		// Mirrors the test for measures: a later sign closes a quotation if no blank stands before
		// it and one follows, or if it touches the number.
		const bool closes = !structure.HasIncomingSegmentOfKinds(SpacingSegmentKinds, other->Begin) &&
		                    structure.HasOutgoingSegmentOfKinds(SpacingSegmentKinds, other->End);
		if (closes || other->Begin == number->End)
			return nullptr;
	}
	return AddExpressionSegment(LexicalClassExpression, beginOf(prime), endOf(*number));
}

// Where many follow each other closely, the signs are no quotation marks.
void CLexicalExpressionMerger::CommitPrimeRuns(std::span<const CSpan> spans)
{
	constexpr std::size_t minRunLength = 4;
	constexpr int maxGap = 3;
	const auto exists = [this](CSpan span) { return structure.HasArc(span.Begin, span.End); };
	while (!spans.empty()) {
		std::size_t length = 1;
		// The spans come in the order of the scan, so a row grows while the next begins at most
		// three positions behind the last. Overlapping spans give a negative gap and count as
		// well.
		while (length < spans.size() && spans[length].Begin - spans[length - 1].End <= maxGap)
			++length;
		const std::span<const CSpan> run = spans.first(length);
		spans = spans.subspan(length);
		// "5' 6' 7' 8'" has gaps of 1 and makes a row of four, which is committed. A row of three
		// keeps its rival readings.
		if (length < minRunLength || !std::ranges::all_of(run, exists))
			continue;
		for (const CSpan span : run) {
			// One that overlaps it may have taken it along, and is the only way across now.
			if (exists(span))
				structure.DeleteRange(span.Begin, span.End);
		}
	}
}

} // namespace ExpressionMerging
