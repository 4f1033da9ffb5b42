/*
 * Builds the arcs of an intermediate constituent and rates them in stages. Construction takes the
 * quality of the child's own children for the span, the link is then rated by the rough
 * constituents, and refinement narrows the inner quality once the child's value in the slot is
 * known. Refinement searches the child's path lists at the fragment's two outer edges, so it can
 * only find paths that were built before it runs.
 */
#include "syntax/intermediate/ConstituentFragment.h"

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/intermediate/IntermediateSide.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/models/SlotDemands.h"
#include "syntax/word_order/OrderRankCalculator.h"

// JoinPosition may depend on the other members here because Child, Link, Parent, Begin and End are
// declared, and so initialized, before it.
CConstituentFragment::CConstituentFragment(CIntermediateConstituent& parent, CIntermediateConstituent& child,
                                           const CGenericChildSlot& link, int begin, int end)
	: Child(&child),
	  Link(&link),
	  Parent(&parent),
	  Begin(static_cast<std::int16_t>(begin)),
	  End(static_cast<std::int16_t>(end)),
	  JoinPosition(IsLeftOfCore() ? End : Begin)
{
	Verify(begin < end, "a fragment must end behind its begin");
	InnerQuality = child.GetSpanQuality(begin, end);
}

// Starts as a full copy, so link quality, components and flags carry over. BestPartner has to go
// because it points to a fragment of the source's parent, and ExtraPair rated the path through it.
CConstituentFragment::CConstituentFragment(const CConstituentFragment& source, CIntermediateConstituent& parent)
	: CConstituentFragment(source)
{
	Parent = &parent;
	BeginPunctuationQualities.clear();
	EndPunctuationQualities.clear();
	BestPartner = nullptr;
	ExtraPair = {};
}

// --- The quality of the link

void CConstituentFragment::ComputeQuality()
{
	// Total replaces Quality outright, while the punctuation, coordination and continuation
	// components keep their values. Call this before those are set, or Quality loses their share
	// and later replacements subtract too much.
	const CFragmentLinkQuality link = GetRoughChild().CalculateFragmentLinkQuality(Begin, End, *Link, GetRoughParent());
	Quality = link.Total;
	VariantComponent = link.VariantComponent;
	SyntFormComponent = link.SyntFormComponent;
	SlotFillingComponent = link.SlotFillingComponent;
	TemplateComponent = link.TemplateComponent;
	ProperComponent = link.ProperComponent;
	OrderComponent = link.OrderComponent;
	LinkDistanceComponent = link.LinkDistanceComponent;
}

// The position replaces only the inner edge in the gap to the parent; the gap inside the child
// still uses its real edges. If ordinals equal positions, a right child over 5 to 8 with its core
// at 6, a parent core that ends at 3 and position 5 give 2 + 1 = 3 words.
CQuality CConstituentFragment::GetLinkDistanceQuality(int position) const
{
	if (GetSlot().IsOfInternalClass())
		return {};
	const CGenericConstituent& parent = GetRoughParent();
	const CGenericConstituent& child = GetRoughChild();
	const CLogCoordSystem& coords = *parent.Graph->LogCoords;
	const auto words = [&](int from, int to) {
		// Inside brackets a right child can lie before CoreEnd, which would give a negative count;
		// it becomes 0.
		return std::max(coords.GetPosition(to).Ordinal - coords.GetPosition(from).Ordinal, 0);
	};

	const bool isRight = End > parent.CoreBegin;
	const CLinkPlace place = {.SurfaceSlot = Link->GetSlotNumber(),
	                          .IsParentElliptic = !parent.HasCore(),
	                          .IsRight = isRight,
	                          .IsChildElliptic = !child.HasCore(),
	                          .ChildLength = words(Begin, End) + coords.GetPosition(End).IsCompositeJoin,
	                          .Distance = isRight ? words(parent.CoreEnd, position) + words(Begin, child.CoreBegin)
	                                              : words(position, parent.CoreBegin) + words(child.CoreEnd, End)};
	// Leaves the order rules that both the parent's grammar value and the slot's rank on this side
	// permit.
	const std::uint32_t orders = Parent->OrderRankMask & (isRight ? Link->RightRankVariants : Link->LeftRankVariants);
	return parent.Graph->QualityCalculator.CalculateLinkDistanceQuality(place, {*parent.Model->Paradigm, orders});
}

// --- The quality of the child's own children

namespace {

// Finds the best path on one side of a fragment's child whose outermost grandchild suits the child in its slot.
template <TCoreSide Side>
class CInnerPathSearch {
public:
	CInnerPathSearch(const CConstituentFragment& fragment, const CGrammarValueSet& childValue, TOrderRuleMask orders)
		: fragment(fragment), childValue(childValue), orders(orders)
	{
	}

	CQualityPair FindBest() const
	{
		CQualityPair best = ImpossibleQualityPair;
		// The list is sorted by value without SideQuality, so the break relies on SideQuality
		// never raising a value. With a best of -3, a path of -2 with a side quality of -2 is
		// passed over at -4, and one of -5 ends the search. The costly suits() runs only for paths
		// that could win.
		for (const CConstituentFragment* const outermost :
		     PathsOf<Side>(*fragment.Child).FragmentsAt(EdgeOf<Side>(fragment).Position())) {
			if (!EdgeOf<Side>(*outermost).CanBeOutermost())
				continue;
			CQualityPair path = outermost->GetValue();
			if (path.GetValue() < best.GetValue())
				break;
			path.Sum += outermost->SideQuality;
			if (path.GetValue() >= best.GetValue() && suits(*outermost))
				best = path;
		}
		return best;
	}

private:
	const CConstituentFragment& fragment;
	const CGrammarValueSet& childValue;
	const TOrderRuleMask orders;

	bool suits(const CConstituentFragment& outermost) const
	{
		// The opposite edge of the fragment must still be reachable with this grandchild's slot
		// filled, since both sides are searched separately.
		constexpr TCoreSide OtherSide = OppositeSide(Side);
		return fitsOrder(outermost) && outermost.Child->Constituent != fragment.Parent->Constituent &&
		       fitsChildValue(outermost) && passesControl(outermost) && mayFillItsSlot(outermost) &&
		       staysInsideBrackets(outermost.GetRoughChild()) &&
		       PathsOf<OtherSide>(*fragment.Child)
		           .HasContinuation(EdgeOf<OtherSide>(fragment).Position(), *outermost.Link);
	}

	bool fitsOrder(const CConstituentFragment& outermost) const
	{
		return outermost.GetSlot().IsOfInternalClass() ||
		       (orders & CChildSlotSide<Side>{*outermost.Link}.RankVariants()) != 0;
	}

	bool fitsChildValue(const CConstituentFragment& outermost) const
	{
		if (!HasFormCompatibleWithGrammarValue(*fragment.GetRoughChild().Model, *outermost.Link, childValue))
			return false;
		const CAgreementRule* const rule = FindSlotAgreement(outermost.GetSlot());
		return rule == nullptr ||
		       rule->IsSatisfied(childValue,
		                         PathsOf<Side>(*outermost.Child).GrammarValues()[EdgeOf<Side>(outermost).Position()]);
	}

	bool passesControl(const CConstituentFragment& outermost) const
	{
		const CGenericConstituent& child = fragment.GetRoughChild();
		return child.Graph->ControlCheckState.CheckGrandchildRules(
			fragment.GetRoughParent(), *fragment.Link->SlotInstance, child, outermost.GetRoughChild(),
			*outermost.Link->SlotInstance);
	}

	// A grandchild without core has no word of its own to justify the slot, so one of its template
	// items must accept the slot and its value.
	static bool mayFillItsSlot(const CConstituentFragment& outermost)
	{
		const CGenericConstituent& grandchild = outermost.GetRoughChild();
		return grandchild.HasCore() || grandchild.AnyEllipsisMatch([&](const CEllipsisTemplateItem& item) {
			return item.AcceptsGrammarValueInSlot(outermost.Link->GetSlotNumber(), grandchild.GrammarValue);
		});
	}

	// Brackets that share a logical position with those of the parent may still lie around them in the text.
	bool staysInsideBrackets(const CGenericConstituent& grandchild) const
	{
		const CGenericConstituent& parent = fragment.GetRoughParent();
		if (!parent.IsBracketed() || !grandchild.HasCore())
			return true;
		const CGenericLexicalArc& brackets = parent.GetFirstArc();
		const CGenericLexicalArc& word = grandchild.GetFirstArc();
		return Side == TCoreSide::Left ? fragment.Begin >= parent.CoreEnd || word.End <= brackets.InternalEnd
		                               : fragment.End <= parent.CoreBegin || word.Begin >= brackets.InternalBegin;
	}
};

} // namespace

// On false the fragment must not be used: after a failed rank selection InnerQuality still holds
// its old figure. The not-final flags are only ever added to, so a mark from an earlier step
// survives.
bool CConstituentFragment::RefineInnerQuality(const CGrammarValueSet& childValue)
{
	const CGenericConstituent& child = GetRoughChild();
	const CMainHeader& header = child.Graph->Dictionary.Header();
	LeftNotFinal |= !childValue.AllowsGrammeme(header.LeftEdgeGrammeme);
	RightNotFinal |= !childValue.AllowsGrammeme(header.RightEdgeGrammeme);
	// A bare core has no children to choose between. Brackets are excluded because their children
	// lie between the core's edges.
	if (Begin == child.CoreBegin && End == child.CoreEnd && !child.IsBracketed())
		return true;

	TOrderRuleMask orders = 0;
	const COrderRankCalculator* const ranks = child.Model->OrderRanks;
	if (ranks != nullptr && !ranks->SelectRanksByGrammarValue(childValue, orders))
		return false;

	// A side without children keeps this neutral pair. Once the left search fails, the right one
	// is skipped, as one impossible side already decides the result.
	CQualityPair left, right;
	if (Begin < child.CoreBegin)
		left = CInnerPathSearch<TCoreSide::Left>(*this, childValue, orders).FindBest();
	if (left.Sum.IsPossible() && End > child.RightLimit)
		right = CInnerPathSearch<TCoreSide::Right>(*this, childValue, orders).FindBest();
	const bool hasPaths = left.Sum.IsPossible() && right.Sum.IsPossible();
	InnerQuality = hasPaths ? Combine(left, right).GetValue() : ImpossibleQuality;
	return hasPaths;
}
