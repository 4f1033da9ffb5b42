/*
 * Matches the punctuators written in a sentence with the variants that the slots of a tree permit.
 * Detect collects a record for each overt constituent and notes what words, conjunctions and
 * brackets explain by themselves; then it gives the remaining written punctuators to edges, shares
 * choices among conjuncts and narrows the variants to them. The steps communicate through
 * accountedPunctuators: a bit set there is no longer offered to an edge, so the accounting has to
 * come before the resolving. Unmatched brackets and uncovered text come last, because they are
 * what the earlier steps left over.
 */
#include "syntax/punctuation/PunctuationDetector.h"

#include "syntax/punctuation/PreciseChildEdge.h"
#include "syntax/punctuation/PrecisePunctuation.h"

namespace {

using CPunctuationVariants = CArray<CSlotPunctuationVariant>;
using CChosenEdge = CConstituentPunctuationRecord::CEdge;

template <TCoreSide Side>
std::int32_t getVariantPunctuator(const CSlotPunctuationVariant& variant)
{
	return OnSide<Side>(variant.LeftPunctuator, variant.RightPunctuator);
}

// Its punctuator on that side may as well be left out.
template <TCoreSide Side>
bool isMerelyAllowed(const CSlotPunctuationVariant& variant)
{
	// A variant must carry a Description; it is dereferenced here and again in FilterVariants.
	const CSlotPunctuators& description = *variant.Description;
	const auto status = Side == TCoreSide::Left ? description.GetLeftStatus() : description.GetRightStatus();
	return status == CSlotPunctuators::TStatus::Allowed;
}

// --- The variants of a child

void removeRepeatedVariants(CPunctuationVariants& variants)
{
	// The first of equal pairs stays, with its description and quality. Erasing touches only what
	// is behind first, and end() is read anew in each round. Of (comma, blank), (comma, comma),
	// (comma, blank) the third goes.
	for (auto first = variants.begin(); first != variants.end(); ++first) {
		const auto repeatsFirst = [&](const CSlotPunctuationVariant& other) {
			return other.LeftPunctuator == first->LeftPunctuator && other.RightPunctuator == first->RightPunctuator;
		};
		variants.erase(std::remove_if(first + 1, variants.end(), repeatsFirst), variants.end());
	}
}

// A punctuator that a conjunction needs is not there for the slot to take, unless the slot wants it too.
template <TCoreSide Side>
void leavePunctuatorsToConjunction(CPreciseChildEdge<Side> edge, CPunctuationVariants& variants)
{
	// The blank is taken out of the needed set, so a variant is not dropped for a blank that the
	// conjunction requires as well.
	const std::uint32_t needed =
		GetConjunctionRequiredPunctuators(edge.Parent, edge.Pair()) & ~GetEmptyPunctuatorSet(edge.Parent);
	std::erase_if(variants, [needed](const CSlotPunctuationVariant& variant) {
		return isMerelyAllowed<Side>(variant) && (GetPunctuatorSet(getVariantPunctuator<Side>(variant)) & needed) != 0;
	});
}

// The variants (comma, blank) and (comma, comma) give a comma on the left and UndefinedPunctuator
// on the right. An empty list gives UndefinedPunctuator too.
template <TCoreSide Side>
std::int32_t findPunctuatorOfAllVariants(const CPunctuationVariants& variants)
{
	std::int32_t common = UndefinedPunctuator;
	for (const CSlotPunctuationVariant& variant : variants) {
		if (common == UndefinedPunctuator)
			common = getVariantPunctuator<Side>(variant);
		else if (common != getVariantPunctuator<Side>(variant))
			return UndefinedPunctuator;
	}
	return common;
}

void fillRecordOfChild(const CPreciseConstituent& parent, int slot, CConstituentPunctuationRecord& record)
{
	CPunctuationVariants& variants = record.Variants;
	variants = RateSlotPunctuation(parent, slot).Variants;
	removeRepeatedVariants(variants);
	// Repeated variants must be gone by now, or two equal ones would pass for a real choice. A
	// lone variant stays whatever the conjunctions need.
	if (variants.size() > 1) {
		leavePunctuatorsToConjunction<TCoreSide::Left>({parent, slot}, variants);
		leavePunctuatorsToConjunction<TCoreSide::Right>({parent, slot}, variants);
	}
	// This is a default taken before the text is looked at. ResolvePunctuator may overwrite it,
	// and it is not binding, so by itself it doesn't exclude other variants.
	record.Left.Choice = findPunctuatorOfAllVariants<TCoreSide::Left>(variants);
	record.Right.Choice = findPunctuatorOfAllVariants<TCoreSide::Right>(variants);
}

// --- Choices

// Such conjuncts are set off as a whole.
bool areOvertConjunctsOfOneSlot(const CPreciseConstituent& parent, int pair)
{
	const CPreciseChildSlot& left = parent.Children[pair];
	const CPreciseChildSlot& right = parent.Children[pair + 1];
	// Both must be overt because PropagateChoices then asks for their records, and others have
	// none.
	return left.IsSurelyCoordinatedWithNext() && left.SurfaceSlot == right.SurfaceSlot && left.Child().IsOvert() &&
	       right.Child().IsOvert();
}

// The whole edge is copied, so a binding choice binds the neighbour as well. An edge that already
// has a choice keeps its own.
void handOnChoice(const CChosenEdge& from, CChosenEdge& to)
{
	if (from.Choice != UndefinedPunctuator && to.Choice == UndefinedPunctuator)
		to = from;
}

// Keeps the variants that go best with the choices; all, if none does.
void FilterVariants(CConstituentPunctuationRecord& record)
{
	using enum TCoreSide;
	if (record.Variants.size() < 2)
		return;

	CPunctuationVariants kept;
	bool isAnyInsistent = false;
	// A side that differs from its choice is tolerated as long as that choice isn't binding. With
	// a binding comma on the left and a blank that isn't binding on the right, (comma, comma) may
	// stay, but (blank, blank) is dropped.
	for (const CSlotPunctuationVariant& variant : record.Variants) {
		const bool fitsLeft = variant.LeftPunctuator == record.Left.Choice;
		const bool fitsRight = variant.RightPunctuator == record.Right.Choice;
		if (fitsLeft && fitsRight) {
			kept.assign(1, variant);
		} else if ((fitsLeft || !record.Left.IsBinding) && (fitsRight || !record.Right.IsBinding)) {
			kept.push_back(variant);
			isAnyInsistent |= !isMerelyAllowed<Left>(variant) && !isMerelyAllowed<Right>(variant);
		}
	}
	if (isAnyInsistent) {
		// Beside a variant that insists on both its punctuators, one with an optional punctuator
		// that was not chosen has no case. The insistent variant has no optional side and an exact
		// fit matches both choices, so this can't empty the list.
		std::erase_if(kept, [&](const CSlotPunctuationVariant& variant) {
			return (isMerelyAllowed<Left>(variant) && variant.LeftPunctuator != record.Left.Choice) ||
			       (isMerelyAllowed<Right>(variant) && variant.RightPunctuator != record.Right.Choice);
		});
	}
	if (kept.empty())
		return;
	// The first variant decides: if it is meant for synthesis, the others that are not go. It
	// survives its own test, so the list doesn't become empty; if it isn't meant for synthesis,
	// nothing is removed.
	if (kept.front().Description->ShouldUseInSynthesis())
		std::erase_if(kept, [](const auto& variant) { return !variant.Description->ShouldUseInSynthesis(); });
	record.Variants = std::move(kept);
}

} // namespace

// The arrays get an entry for each logical position at once, so that Begin and End of a
// constituent can index them directly. Dictionary, words and coordinates are held by reference and
// must outlive the detector.
CPunctuationDetector::CPunctuationDetector(const CSemanticDictionary& dictionary, const CGenericLexicalStructure& words,
                                           const CLogCoordSystem& coords)
	: dictionary(dictionary),
	  words(words),
	  coords(coords),
	  positionConstituents(coords.GetPositionCount()),
	  accountedPunctuators(coords.GetPositionCount()),
	  claimedPunctuators(coords.GetPositionCount())
{
}

CPunctuationDetector::CPunctuationDetector(const CPreciseConstituent& constituent)
	: CPunctuationDetector(constituent.GetDictionary(), constituent.GetGenericGraph().GenericLexicalStructure,
                           *constituent.GetGenericGraph().LogCoords)
{
}

void CPunctuationDetector::Detect(const CPreciseConstituent& root)
{
	// The span must be known before CollectVariants, which checks words against it. Later it
	// limits the search for segments and is the origin of the uncovered text.
	if (const CGenericLexicalArc* const arc = root.GetCoreArc()) {
		spanBegin = arc->Begin;
		spanEnd = arc->End;
	}
	// All edges that meet at a position have to be registered before the first punctuator is
	// resolved, since they compete for it.
	CollectVariants(root);

	// An edge keeps the last punctuator that it is given, so the blank beside a comma must come first.
	const std::uint32_t blank = GetEmptyPunctuatorSet(root);
	for (int position = 0; position < coords.GetPositionCount(); ++position) {
		const std::uint32_t written = coords.GetPosition(position).Punctuators;
		for (std::uint32_t rest : {written & blank, written & ~blank}) {
			// Clearing the lowest bit in each round visits the punctuators in ascending order. If
			// 10110 is written and the blank is 00010, punctuator 1 is resolved first, then 2 and
			// 4.
			for (; rest != 0; rest &= rest - 1)
				ResolvePunctuator(std::countr_zero(rest), position);
		}
	}
	// The copy is taken before accountForChoices adds choices that may not be written at all.
	claimedPunctuators = accountedPunctuators;

	// Choices have to be handed on before the filtering, which reads both the choice and whether
	// it binds.
	PropagateChoices(root);
	for (auto& [constituent, record] : constituentRecords)
		FilterVariants(record);
	accountForChoices();

	DetectUnmatchedBrackets();
	CollectUncoveredText(root);
}

const CConstituentPunctuationRecord& CPunctuationDetector::GetRecord(const CPreciseConstituent& constituent) const
{
	// Records are found by address, so a copy of a constituent has none.
	const auto found = constituentRecords.find(&constituent);
	Verify(found != constituentRecords.end(), "the punctuation detector hasn't met this constituent");
	return found->second;
}

CConstituentPunctuationRecord& CPunctuationDetector::recordOf(const CPreciseConstituent& constituent)
{
	// The cast is sound because this method isn't const, and so the map that holds the record
	// isn't either.
	return const_cast<CConstituentPunctuationRecord&>(GetRecord(constituent));
}

CConstituentPunctuationRecord& CPunctuationDetector::CollectVariants(const CPreciseConstituent& constituent)
{
	Verify(constituent.IsOvert(), "a constituent without a place in the text has no punctuation");
	const CGenericLexicalArc* const arc = constituent.GetCoreArc();
	Verify(constituent.HasEllipsisItems() || (arc != nullptr && spanBegin <= arc->Begin && arc->End <= spanEnd),
	       "a word lies outside the root of its tree");

	// Entering a constituent before its children gives the order, parents first, on which ties in
	// ResolvePunctuator depend.
	positionConstituents[constituent.Begin].push_back(&constituent);
	// One that begins and ends at the same position is entered once, and competes there with its
	// left edge alone.
	if (constituent.End != constituent.Begin)
		positionConstituents[constituent.End].push_back(&constituent);
	// The reference is held while the recursion inserts more records, so the map must keep its
	// elements in place as it grows. The record is still without variants when returned; the
	// parent fills them in, as they belong to its slot.
	CConstituentPunctuationRecord& record = constituentRecords[&constituent] = {};

	for (int slot = 0; slot < constituent.ChildCount(); ++slot) {
		if (constituent.GetChild(slot).IsOvert()) {
			fillRecordOfChild(constituent, slot, CollectVariants(constituent.GetChild(slot)));
			accountAroundChild(constituent, slot);
		}
	}
	accountForCore(constituent);
	return record;
}

// The punctuators of its conjunction with the next one, and an accent that joins it to the parent's word.
void CPunctuationDetector::accountAroundChild(const CPreciseConstituent& parent, int slot)
{
	const CPreciseConstituent& child = parent.GetChild(slot);
	if (parent.Children[slot].HasConjunctionWithNext()) {
		accountedPunctuators[child.Begin] |= CPreciseChildEdge<TCoreSide::Left>{parent, slot}.CoordinationPunctuators();
		accountedPunctuators[child.End] |= GetConjunctionPunctuators(parent, slot);
		if (const CPreciseChildEdge<TCoreSide::Right> next{parent, slot + 1}; parent.GetChild(slot + 1).IsOvert())
			accountedPunctuators[next.Position()] |= next.CoordinationPunctuators();
	}

	const bool isBeforeCore = child.End <= parent.CoreBegin;
	if (!parent.IsBracketed && !child.IsBracketed && (isBeforeCore || child.Begin >= parent.CoreEnd)) {
		// The position is the child's edge that faces the core. With a core from 5 to 6, a child
		// from 2 to 4 gives 4, and one from 7 to 9 gives 7.
		const int position = isBeforeCore ? child.End : child.Begin;
		accountedPunctuators[position] |= coords.GetPosition(position).InWordPunctuators;
	}
}

// What stands for an omitted word, a pair of brackets, or all that is a part of the word itself.
void CPunctuationDetector::accountForCore(const CPreciseConstituent& constituent)
{
	const CGenericConstituent& rough = *constituent.GenericConstituent;
	std::uint32_t& atBegin = accountedPunctuators[constituent.CoreBegin];
	std::uint32_t& atEnd = accountedPunctuators[constituent.CoreEnd];
	if (constituent.HasEllipsisItems()) {
		atBegin |= GetCoreItemPunctuators(constituent);
	} else if (!constituent.IsBracketed) {
		atBegin |= rough.BeginPunctuation;
		atEnd |= rough.EndPunctuation;
		// Only the positions strictly inside are taken whole. For a core from 3 to 6 these are 4
		// and 5, while 3 and 6 get just what the rough constituent names.
		for (int position = constituent.CoreBegin + 1; position < constituent.CoreEnd; ++position)
			accountedPunctuators[position] |= coords.GetPosition(position).Punctuators;
	} else if (const auto constructions = constituent.GetBracketedConstructions();
	           !constructions.empty() && !constituent.PossibleItems.IsEmpty()) {
		// Of several possible constructions the first one decides which brackets count as
		// explained.
		const CBracketedConstruction& first = *constructions[*constituent.PossibleItems.begin()];
		atBegin |= GetPunctuatorSet(first.GetLeftBracket());
		atEnd |= GetPunctuatorSet(first.GetRightBracket());
		bracketedConstituents.push_back(&constituent);
	}
	// This loop includes both ends and runs whichever branch was taken above.
	for (int position = constituent.CoreBegin; position <= constituent.CoreEnd; ++position)
		accountedPunctuators[position] |= rough.HyphenoidGrammemes;
}

// Gives a punctuator of the text to the edge that has the best variant for it; of equal ones, to the last.
void CPunctuationDetector::ResolvePunctuator(std::int32_t punctuator, int position)
{
	const std::uint32_t bit = GetPunctuatorSet(punctuator);
	if ((accountedPunctuators[position] & bit) != 0)
		return;

	CChosenEdge* bestEdge = nullptr;
	CQuality bestQuality = ImpossibleQuality;
	int candidateCount = 0;
	for (const CPreciseConstituent* const constituent : positionConstituents[position]) {
		CConstituentPunctuationRecord& record = recordOf(*constituent);
		const bool beginsHere = constituent->Begin == position;
		bool isCandidate = false;
		for (const CSlotPunctuationVariant& variant : record.Variants) {
			if ((beginsHere ? variant.LeftPunctuator : variant.RightPunctuator) != punctuator)
				continue;
			isCandidate = true;
			// With parents entered first, accepting equal quality prefers the inner constituent:
			// where a phrase and its last child end together and rate a comma alike, the child
			// gets it. It also lets a variant of ImpossibleQuality win when there is nothing
			// better.
			if (variant.Quality >= bestQuality) {
				bestQuality = variant.Quality;
				bestEdge = beginsHere ? &record.Left : &record.Right;
			}
		}
		// Constituents are counted, not variants, so two variants of one constituent with the same
		// comma are still a single candidate.
		candidateCount += isCandidate;
	}
	// The bit stays unaccounted, which leaves the punctuator to the search for unmatched brackets
	// and to the uncovered text.
	if (bestEdge == nullptr)
		return;

	bestEdge->Choice = punctuator;
	if (candidateCount == 1 && (coords.GetBracketPunctuatorKinds(position, position, position) & bit) == 0)
		bestEdge->IsBinding = true;
	accountedPunctuators[position] |= bit;
}

void CPunctuationDetector::PropagateChoices(const CPreciseConstituent& constituent)
{
	const auto recordAt = [&](int slot) -> auto& { return recordOf(constituent.GetChild(slot)); };
	for (const CPreciseChildSlot& slot : constituent.Children) {
		if (slot.Child().IsOvert())
			PropagateChoices(slot.Child());
	}
	const int pairCount = constituent.ChildCount() - 1;
	// Going forwards carries a choice through a whole chain. If only the first of three conjuncts
	// has a left comma, pair 0 gives it to the second and pair 1 from there to the third. Right
	// edges go backwards for the same reason.
	for (int pair = 0; pair < pairCount; ++pair) {
		if (areOvertConjunctsOfOneSlot(constituent, pair))
			handOnChoice(recordAt(pair).Left, recordAt(pair + 1).Left);
	}
	for (int pair = pairCount - 1; pair >= 0; --pair) {
		if (areOvertConjunctsOfOneSlot(constituent, pair))
			handOnChoice(recordAt(pair + 1).Right, recordAt(pair).Right);
	}
}

void CPunctuationDetector::accountForChoices()
{
	// What is written together with the explained punctuators is added before the choices, so that
	// a choice not found in the text doesn't draw in others here.
	for (int position = 0; position < coords.GetPositionCount(); ++position) {
		std::uint32_t& accounted = accountedPunctuators[position];
		accounted |= GetWrittenPunctuators(coords.GetPosition(position), accounted);
	}
	for (const auto& [constituent, record] : constituentRecords) {
		accountedPunctuators[constituent->Begin] |= GetPunctuatorSet(record.Left.Choice);
		accountedPunctuators[constituent->End] |= GetPunctuatorSet(record.Right.Choice);
	}
}
