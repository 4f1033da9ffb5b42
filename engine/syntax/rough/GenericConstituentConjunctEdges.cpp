// The positions at which a conjunct meets its partners: which of them stay, and what they allow at its edges.

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/rough/ConjunctJunction.h"
#include "syntax/rough/ConjunctPossibility.h"

static void collectConjunctMeetings(const CGenericConstituent& left, const CGenericConstituent& right,
                                    CDynamicBitSet& positions)
{
	for (int position = left.ExtendedEnd; position <= right.ExtendedBegin; ++position) {
		if (left.CanEndAt(position) && right.CanBeginAt(position) &&
		    (left.PositionFlags[position] & right.PositionFlags[position]) != 0)
			positions.Add(position);
	}
}

void CGenericConstituent::RestrictPositionFlags()
{
	CDynamicBitSet meetings;
	for (const int id : LeftConjuncts)
		collectConjunctMeetings(Graph->GetConstituent(id), *this, meetings);
	for (const int id : RightConjuncts)
		collectConjunctMeetings(*this, Graph->GetConstituent(id), meetings);
	for (int position = 0; position < std::ssize(PositionFlags); ++position) {
		if (!meetings.Contains(position))
			PositionFlags[position] = 0;
	}
}

// Any plain border between words passes for the place of a conjunction word. But that word is a child of the right
// conjunct, which therefore can't begin before it reaches far enough to have it.
void CGenericConstituent::RestrictConjunctionPositions()
{
	if (RightConjunctRules.IsEmpty())
		return;
	const std::uint32_t conjunctionWord = GetPunctuatorSet(Graph->Dictionary.Header().GetConjunctionWordPunctuator());
	CShortArray<const CGrammarValueExpression*, 4> wordConditions;
	std::uint32_t separatorsAtBrackets = 0;
	for (const int number : RightConjunctRules) {
		const CConjunctionRule& rule = *Graph->Dictionary.ConjunctionRules()[number];
		if (rule.HasAnyListedBit(conjunctionWord))
			wordConditions.push_back(rule.GetConjunctExpression());
		if (rule.LooksAtBrackets())
			separatorsAtBrackets |= GetSeparatorsOfRule(rule) & ~conjunctionWord;
	}

	CGrammarValueSet value = RightGrammarValues.GetLastValue();
	value.Unite(RightConjunctGrammarValues.GetLastValue());
	value.Unite(Model->AgreementParentValue);
	OpenCoordinationCategories(value);
	const auto holds = [&](const CGrammarValueExpression* condition) {
		return CGrammarValueExpression::IsSatisfied(condition, value);
	};

	// At the place of a word that is left out, the marks may be those for its right partner.
	const int start = !LeftConjunctRules.IsEmpty() && !HasCore() ? CoreEnd - 1 : ExtendedBegin;
	for (int position = start; position >= MinBegin; --position) {
		if ((PositionFlags[position] & ~conjunctionWord) != 0)
			continue;
		value.Unite(LeftGrammarValues.GetValueAt(LeftLimit - position));
		if (std::ranges::any_of(wordConditions, holds))
			return;
		const std::uint32_t present =
			Graph->LogCoords->GetPunctuatorMask(position, position, CoreEnd, CLogCoordSystem::TBrackets::All);
		if ((present & separatorsAtBrackets) == 0)
			PositionFlags[position] &= ~conjunctionWord;
	}
}

// --- May it begin, or end, here?

template <TCoreSide Side>
static bool canTakeSeparator(const CGenericConstituent& filler, const CGenericConstituent* parent, int position,
                             const CGenericChildSlot& slot)
{
	const std::uint32_t present = SideOf<Side>(filler).GetEdgePunctuators(position, CLogCoordSystem::TBrackets::All);
	if ((present & CChildSlotSide<Side>{slot}.OuterPunctuators()) != 0)
		return true;
	return MayHaveConjunctAsFiller(slot) && CanHaveConjunctAt<Side>(parent, filler, position);
}

bool CGenericConstituent::CanTakeLeftSeparator(const CGenericConstituent* parent, int position,
                                               const CChildSlot& slot) const
{
	return canTakeSeparator<TCoreSide::Left>(*this, parent, position, slot);
}

bool CGenericConstituent::CanTakeRightSeparator(const CGenericConstituent* parent, int position,
                                                const CChildSlot& slot) const
{
	return canTakeSeparator<TCoreSide::Right>(*this, parent, position, slot);
}
