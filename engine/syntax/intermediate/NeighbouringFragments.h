#pragma once

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/intermediate/IntermediateSide.h"

// Two fragments of one parent in the order of the text, and what could make them conjuncts.
struct CNeighbouringFragments {
	const CConstituentFragment& Left;
	const CConstituentFragment& Right;

	CNeighbouringFragments(const CConstituentFragment& a, const CConstituentFragment& b)
		: Left(b.End == a.Begin ? b : a), Right(b.End == a.Begin ? a : b)
	{
	}

	bool Touch() const { return Left.End == Right.Begin; }
	// The punctuators that both may have between them as conjuncts.
	std::uint32_t GetCommonSeparators() const
	{
		return Left.Child->PositionFlags[Left.End] & Right.Child->PositionFlags[Left.End];
	}
	// Those of them that stand there.
	std::uint32_t FindSeparators(bool withBrackets) const
	{
		using enum CLogCoordSystem::TBrackets;
		const CLogCoordSystem& coords = *Left.GetRoughChild().Graph->LogCoords;
		return GetCommonSeparators() &
		       coords.GetPunctuatorMask(Left.End, Left.End, Right.End, withBrackets ? Ignorable : None);
	}
	bool HaveSeparatorOf(const CConjunctionRule& rule) const
	{
		return rule.HasAnyListedBit(FindSeparators(rule.LooksAtBrackets() && Right.GetSlot().LooksPastBrackets()));
	}

	bool AreRoughConjuncts() const { return Left.GetRoughChild().RightConjuncts.Contains(Right.GetRoughChild().Id); }
	bool HaveCoordinableSlots() const { return CanHoldConjuncts(*Left.Link->SlotInstance, *Right.Link->SlotInstance); }

	// Visits the rules under which the rough graph has accepted the two and that allow their slots, until the answer is
	// true.
	template <class TVisit>
	bool AnyRule(TVisit visit) const
	{
		const CGenericConstituent& left = Left.GetRoughChild();
		const CGenericConstituent& right = Right.GetRoughChild();
		const CSemanticDictionary& dictionary = left.Graph->Dictionary;
		const CDynamicBitSet& rules = left.LeftConjunctRules;
		const int first = Left.Link == Right.Link ? 0 : dictionary.Header().HomogeneousConjunctionRuleCount;
		for (int number = rules.FindNext(first); number != -1; number = rules.FindNext(number + 1)) {
			const CConjunctionRule& rule = *dictionary.ConjunctionRules()[number];
			if (AreAcceptedConjuncts(left, right, number) &&
			    rule.AllowsSlotPair(Left.Link->SlotInstance, Right.Link->SlotInstance) && visit(rule))
				return true;
		}
		return false;
	}
};
