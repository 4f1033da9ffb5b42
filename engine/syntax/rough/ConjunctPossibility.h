#pragma once

#include "syntax/rough/ConstituentSide.h"

// What the rough graph says about a conjunct beside a child, before any particular one has been chosen.

// Whether the parent has a child that is a partner of the conjunct on that side. One that lies between the two must be
// a neighbour of the parent.
template <TCoreSide Side>
bool HasPartnerUnderParent(const CGenericConstituent& conjunct, const CGenericConstituent& parent)
{
	const CDynamicBitSet& partners = SideOf<Side>(conjunct).Conjuncts();
	if (SideOf<Side>(parent).CanHave(conjunct))
		return partners.Intersects(parent.Children);
	const auto otherSide = SideOf<OppositeSide(Side)>(parent);
	return otherSide.CanHave(conjunct) && HaveCommonMember(partners, parent.Children, otherSide.Neighbours());
}

// Whether a conjunct may stand on that side of the child when its edge is at the position. The parent may be none.
template <TCoreSide Side>
bool CanHaveConjunctAt(const CGenericConstituent* parent, const CGenericConstituent& child, int position)
{
	if (child.PositionFlags[position] == 0)
		return false;
	if (parent != nullptr) {
		const bool isEdgeOfParent = position == parent->CoreBegin || position == parent->CoreEnd ||
		                            position == SideOf<Side>(*parent).FarthestEdge();
		if (isEdgeOfParent || !HasPartnerUnderParent<Side>(child, *parent))
			return false;
	}
	return Side == TCoreSide::Left ? child.Graph->HasConstituentEndingAtOrBefore(child.LeftConjuncts, position)
	                               : child.Graph->HasConstituentBeginningAtOrAfter(child.RightConjuncts, position);
}

// Whether some rule that joins it to a conjunct on that side has both in one slot.
template <TCoreSide Side>
bool HasHomogeneousConjunctionRule(const CGenericConstituent& conjunct)
{
	const int first = SideOf<Side>(conjunct).RulesWithConjuncts().FindNext(0);
	return first != -1 && first < conjunct.Graph->Dictionary.Header().HomogeneousConjunctionRuleCount;
}

// In either order.
inline bool AreAcceptedConjuncts(const CGenericConstituent& a, const CGenericConstituent& b, int rule)
{
	const auto hasAccepted = [rule](const CGenericConstituent& right, const CGenericConstituent& left) {
		return right.ConjunctionTable && right.ConjunctionTable->GetCode(left.Id, rule) == TConjunctionCode::Accepted;
	};
	return hasAccepted(a, b) || hasAccepted(b, a);
}

// Widens a value by what conjuncts on that side make possible: the children that they share as far as they reach, and
// a place in a chain where they meet the constituent.
template <TCoreSide Side>
void AddValuesOfConjunct(const CGenericConstituent& constituent, int edge, int conjunctEdge, CGrammarValueSet& value)
{
	const auto side = SideOf<Side>(constituent);
	const CMainHeader& header = constituent.Graph->Dictionary.Header();
	value.Unite(side.ConjunctGrammarValues().GetValueAt(side.ExtentAt(conjunctEdge)));
	const CGrammarValueSet& atEdge = side.ConjunctGrammarValues().GetValueAt(side.ExtentAt(edge));
	if (Side == TCoreSide::Left)
		value.UniteCategories(std::array{header.NoConjunctionCategory, header.CoordinationCategory}, atEdge);
	else
		value.UniteCategories(
			std::array{header.ConjunctionHeadCategory, header.CoordinationCategory, header.DoubleConjunctionCategory},
			atEdge);
}
