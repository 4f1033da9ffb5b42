// How two fragments of one parent go together: in their slots, and as conjuncts.

#include "dictionary/forms/Punctuator.h"
#include "syntax/intermediate/NeighbouringFragments.h"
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
	// Of lexical slots only the emergency slot lives without semantic ones.
	const auto expressesNothing = [](const CConstituentFragment& fragment) {
		return fragment.GetSlot().GetType() != TSurfaceSlotType::Lexical || fragment.Link->SemanticEntries.empty();
	};
	if (expressesNothing(*this) || expressesNothing(other))
		return true;
	using CEntry = CGenericModelFamily::CClassSlotEntry;
	return anyOpenSemanticSlot(*this, [&](const CEntry& own) {
		return anyOpenSemanticSlot(other, [&](const CEntry& ofOther) {
			return own.Slot->CanCoexistWith(*ofOther.Slot) && own.Classes.Intersects(ofOther.Classes);
		});
	});
}

// --- Conjuncts

bool CConstituentFragment::CanCoordinateWith(const CConstituentFragment& other) const
{
	const CNeighbouringFragments pair(*this, other);
	if (!pair.Touch() || pair.Left.NoRightConjunction || pair.Right.NoLeftConjunction || !pair.AreRoughConjuncts() ||
	    pair.GetCommonSeparators() == 0 || !pair.HaveCoordinableSlots() || !HasSlotCompatibleWith(other))
		return false;
	return pair.AnyRule([&](const CConjunctionRule& rule) { return pair.HaveSeparatorOf(rule); });
}

CChildJoint GetJointOfChildren(const CConstituentFragment& left, const CConstituentFragment& right)
{
	const bool isForced =
		left.Link == right.Link &&
		(left.RightOpen || right.LeftOpen ||
	     (!left.NoRightConjunction && !right.NoLeftConjunction && !left.GetSlot().AllowsMultipleFilling()));
	return {isForced || left.CanCoordinateWith(right), isForced};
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
