/*
 * Settles what signs are in two separate passes over the positions of signs. One removes
 * separators wherever a word reading covers the same signs. The other weighs a sign that may be
 * several punctuators against the spaces and compound parts around it: the readings that fit stay
 * in the sign's bit mask, and those that do not usually move to a rare copy laid beside it. Both
 * change the structure while they walk it, so their loops read the lists anew.
 */
#include "lexical/analysis/PunctuatorFilters.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "lexical/analysis/StepTools.h"

using namespace ExpressionMerging;

// --- Signs that are words

// How far separators cover the text from a position on.
static int findEndOfSeparators(const CLexicalStructure& structure, int begin)
{
	// The limit of the loop grows with the separators found, so chains and overlaps are followed:
	// 4–5 and 5–7 give 7. Without any separator the answer is the position itself.
	int end = begin;
	for (int position = begin; position <= end; ++position) {
		for (const CSegment* segment : structure.GetOutgoing(position)) {
			if (segment->IsSeparator())
				end = std::max(end, segment->End);
		}
	}
	return end;
}

// Looks from both sides, so that a separator goes even if only its beginning or only its end lies
// within the range. Answers whether anything went.
static bool deleteSeparatorsUnder(CLexicalStructure& structure, int begin, int end)
{
	const auto isSeparator = std::mem_fn(&CSegment::IsSeparator);
	bool isDeleted = false;
	for (int position = begin; position < end; ++position) {
		isDeleted |= DeleteSegmentsAt(structure, &CLexicalStructure::GetOutgoing, position, isSeparator);
		isDeleted |= DeleteSegmentsAt(structure, &CLexicalStructure::GetIncoming, position + 1, isSeparator);
	}
	return isDeleted;
}

void filterPunctuatorsByNormalAlternatives(CLexicalStructure& structure)
{
	ForEachPositionOfSign(structure, [&](int& position) {
		// The position is the caller's own, so this loop moves the outer walk along the stretch of
		// separators.
		for (const int end = findEndOfSeparators(structure, position); position < end; ++position) {
			for (int i = 0; i < structure.GetOutgoing(position).size();) {
				const CSegment& word = *structure.GetOutgoing(position)[i];
				const bool isWordOfSigns = word.IsWordLike() && !word.IsCompositePartChecked && word.End <= end;
				// Deleting may shift the list, so the search starts over. It comes to an end
				// because a second try under the same word finds nothing left to delete.
				i = isWordOfSigns && deleteSeparatorsUnder(structure, word.Begin, word.End) ? 0 : i + 1;
			}
		}
	});
}

// --- Spaces around signs

static bool HasSeparatorBefore(const CLexicalStructure& structure, int position)
{
	return position == structure.GetBegin() ||
	       structure.HasIncomingSegmentOfKinds(SpacingAndPunctuatorSegmentKinds, position);
}

// Stricter than the check in front of a sign: another punctuator does not count here, only spacing
// or the end of the text.
static bool hasSpaceBehind(const CLexicalStructure& structure, int position)
{
	return position == structure.GetEnd() || structure.HasOutgoingSegmentOfKinds(SpacingSegmentKinds, position);
}

static bool FollowsLeftCompositeParts(const CLexicalStructure& structure, int position)
{
	const CSegments& segments = structure.GetIncoming(position);
	// all_of holds for an empty list, so it must be asked first whether anything ends here.
	return !segments.empty() && std::ranges::all_of(segments, &CSegment::LeftCompositePart);
}

static bool precedesRightCompositeParts(const CLexicalStructure& structure, int position)
{
	const CSegments& segments = structure.GetOutgoing(position);
	return !segments.empty() && std::ranges::all_of(segments, &CSegment::RightCompositePart);
}

static void sortOutPunctuators(const CSemanticDictionary& dictionary, CLexicalStructure& structure, CSegment& sign)
{
	const bool isAfterSeparator = HasSeparatorBefore(structure, sign.Begin);
	const bool isBeforeSpace = hasSpaceBehind(structure, sign.End);
	const bool isAfterPart = FollowsLeftCompositeParts(structure, sign.Begin);
	const bool isBeforePart = precedesRightCompositeParts(structure, sign.End);
	std::uint32_t fitting = 0, suspicious = 0;
	// Takes the set bits from the lowest up, as rest & (rest - 1) clears the one just handled:
	// 0110 gives bit 1, then bit 2.
	for (std::uint32_t rest = sign.Punctuators; rest != 0; rest &= rest - 1) {
		const CPunctuator& punctuator = *dictionary.Punctuators()[std::countr_zero(rest)];
		// Beside a part of a compound such a reading is ruled out, not just rare, so it enters
		// neither mask.
		if ((isAfterPart && punctuator.IsAfterSeparator()) || (isBeforePart && punctuator.IsBeforeSpace()))
			continue;
		const bool fits =
			isAfterSeparator == punctuator.IsAfterSeparator() && isBeforeSpace == punctuator.IsBeforeSpace();
		(fits ? fitting : suspicious) |= punctuator.GetBit();
	}
	// If one mask is empty there is no contrast to draw, and what remains keeps its rank. A sign
	// that is rare already is not split again, which also stops at the copies made below.
	if (fitting == 0 || suspicious == 0 || sign.IsRare) {
		sign.Punctuators = fitting | suspicious;
		return;
	}
	// No quotation opens or closes inside a word.
	if (!isAfterSeparator && !isBeforeSpace && structure.IsCrossed(sign.Begin) && structure.IsCrossed(sign.End)) {
		sign.Punctuators = fitting;
		return;
	}
	// The copy keeps all else that the sign has; between them, the two masks hold each remaining
	// punctuator once.
	auto rare = std::make_unique<CSegment>(sign);
	rare->Punctuators = suspicious;
	rare->IsRare = true;
	sign.Punctuators = fitting;
	structure.AddOrFindSegment(std::move(rare));
}

void detectSuspiciousPunctuators(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	ForEachPositionOfSign(structure, [&](int& position) {
		// The size is read each turn, since sorting out may add a rare copy at this very position.
		for (int i = 0; i < structure.GetOutgoing(position).size(); ++i) {
			CSegment& sign = *structure.GetOutgoing(position)[i];
			if (sign.Kind == TKind::Punctuator && std::popcount(sign.Punctuators) > 1)
				sortOutPunctuators(*analyser.GetSemanticDictionary(), structure, sign);
		}
	});
}
