// How two fragments of one parent go together: in their slots, and as conjuncts.

#include "dictionary/ConjunctionRule.h"
#include "dictionary/Punctuator.h"
#include "syntax/intermediate/IntermediateSide.h"
#include "syntax/models/QualityCalculator.h"

// --- Slots

// Whether the test holds for a semantic slot that the child may fill for a meaning that the parent still has.
template <class TTest>
static bool anyOpenSemanticSlot(const CConstituentFragment& fragment, TTest test)
{
	const CGenericConstituent& parent = fragment.GetRoughParent();
	const auto& entries = parent.Model->Family->ClassSlotEntries;
	const int firstOfChild = fragment.GetRoughChild().Id * static_cast<int>(entries.size());
	return std::ranges::any_of(fragment.Link->SemanticEntries, [&](int index) {
		return !parent.FailedSemanticVariants.Contains(firstOfChild + index) &&
		       entries[index].Classes.Intersects(parent.LexicalClasses) && test(entries[index]);
	});
}

bool CConstituentFragment::CanShareSlotWith(const CConstituentFragment& other) const
{
	if (GetSlot().GetType() != TSurfaceSlotType::Lexical || other.GetSlot().GetType() != TSurfaceSlotType::Lexical)
		return true;
	using CEntry = CGenericModelFamily::CClassSlotEntry;
	return anyOpenSemanticSlot(*this, [&](const CEntry& own) {
		return anyOpenSemanticSlot(other, [&](const CEntry& ofOther) {
			return own.Slot->CanCoexistWith(*ofOther.Slot) && own.Classes.Intersects(ofOther.Classes);
		});
	});
}

// --- Conjuncts

namespace {

// Two fragments in the order of the text.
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

	bool HaveCoordinableSlots() const
	{
		if (Left.Link->SlotInstance == Right.Link->SlotInstance && MayHaveConjunctAsFiller(*Left.Link))
			return true;
		const CSurfaceSlot& left = Left.GetSlot();
		const CSurfaceSlot& right = Right.GetSlot();
		const bool haveCommonSide =
			(left.CanBeLeft() && right.CanBeLeft()) || (left.CanBeRight() && right.CanBeRight());
		return left.GetConjunctableSlots().Contains(right.GetNumber()) &&
		       left.IsOfInternalClass() == right.IsOfInternalClass() && (left.IsOfInternalClass() || haveCommonSide);
	}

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

} // namespace

bool CConstituentFragment::CanCoordinateWith(const CConstituentFragment& other) const
{
	const CNeighbouringFragments pair(*this, other);
	if (!pair.Touch() || pair.Left.NoRightConjunction || pair.Right.NoLeftConjunction ||
	    !pair.Left.GetRoughChild().RightConjuncts.Contains(pair.Right.GetRoughChild().Id) ||
	    pair.GetCommonSeparators() == 0 || !pair.HaveCoordinableSlots() || !HasSlotCompatibleWith(other))
		return false;
	return pair.AnyRule([&](const CConjunctionRule& rule) {
		return rule.HasAnyListedBit(
			pair.FindSeparators(rule.LooksAtBrackets() && pair.Right.GetSlot().LooksPastBrackets()));
	});
}

// Whether the partner is a conjunct on that side, and the two have a rule for conjuncts in one slot.
template <TCoreSide Side>
static bool isHomogeneousPartner(const CGenericConstituent& conjunct, const CGenericConstituent& partner)
{
	if (!SideOf<Side>(conjunct).Conjuncts().Contains(partner.Id))
		return false;
	const int homogeneousCount = conjunct.Graph->Dictionary.Header().HomogeneousConjunctionRuleCount;
	return std::ranges::any_of(SideOf<Side>(conjunct).RulesWithConjuncts(), [&](int rule) {
		return rule < homogeneousCount && SideOf<OppositeSide(Side)>(partner).RulesWithConjuncts().Contains(rule);
	});
}

bool CConstituentFragment::IsConjoinedWith(const CConstituentFragment& other) const
{
	const CNeighbouringFragments pair(*this, other);
	if (Link != other.Link || !pair.Touch() || pair.GetCommonSeparators() == 0)
		return false;
	// The separators are among those of the rough constituents, so these have common ones too.
	return isHomogeneousPartner<TCoreSide::Left>(GetRoughChild(), other.GetRoughChild()) ||
	       isHomogeneousPartner<TCoreSide::Right>(GetRoughChild(), other.GetRoughChild());
}

CQuality CConstituentFragment::GetCoordinationQuality(const CConstituentFragment& other, TDistance distance) const
{
	const CNeighbouringFragments pair(*this, other);
	const CGenericConstituent& left = pair.Left.GetRoughChild();
	const CGenericConstituent& right = pair.Right.GetRoughChild();
	const CQualityCalculator& calculator = left.Graph->QualityCalculator;

	CQuality best = FailureQuality;
	// The rule's own quality only decides whether its separators are worth a look.
	const auto canBeatBest = [&](const CConjunctionRule& rule) {
		if (distance == TDistance::Without)
			return calculator.GetConjunctionRuleOwnQuality(rule) > best;
		const CQuality ofRule = calculator.CalculateConjunctionRuleQuality(rule);
		return ofRule > best && ofRule + right.CalculateCoordinationQuality(left, rule).LinkDistanceQuality > best;
	};
	pair.AnyRule([&](const CConjunctionRule& rule) {
		const std::uint32_t separators = canBeatBest(rule) ? pair.FindSeparators(rule.LooksAtBrackets()) : 0;
		for (const CConjunctionPunctuator& separator : rule.GetPunctuators()) {
			if ((separators & GetPunctuatorSet(separator.GetPunctuator())) != 0)
				best = std::max(best, CQuality(separator.GetQuality()));
		}
		return false;
	});
	return best;
}
