// How well a constituent plays a role of its parent. Some words are only shells, and pass on the class of a child: that
// one is rated then.

#include "syntax/precise/PreciseConstituent.h"

#include "syntax/models/QualityCalculator.h"
#include "syntax/models/RestrictedMeaning.h"

namespace {

// A link without a semantic slot passes nothing on, and neither does a slot that isn't inner. Null
// tells the callers to leave the link out, which is not the same as a bad rating.
const CSemanticClass* findTransferredClass(const CPreciseChildSlot& slot, const CPreciseFillerLink& link)
{
	return slot.GetSlot().IsInner() && link.SemanticSlot != nullptr && link.SemanticSlot->IsTransit()
	           ? &link.Child->GetFirstLexicalClass()
	           : nullptr;
}

bool isShellOfLexicalCore(const CPreciseConstituent& constituent)
{
	return constituent.CanTransferClass() && constituent.GetFirstLexicalClass().GetLexicalCoreSlot() != nullptr;
}

// Every slot that passes a class on must suit the role, but may do so by any of its fillers. None if no slot does.
template <class TRate>
std::optional<CQuality> rateTransferredClasses(const CPreciseConstituent& shell, const CSemanticSlot& role, TRate rate)
{
	// Stays empty until some slot passes a class on. With fillers rated -3 and -1 in one slot and
	// -2 in another, the slots give -1 and -2, and the result is -2.
	std::optional<CQuality> worst;
	// An empty result, not a failure: the callers then fall back on the rating of the shell's own
	// class.
	if (!isShellOfLexicalCore(shell) || !role.GetInfo().IsRestrictedByLexicalCore())
		return worst;
	for (const CPreciseChildSlot& slot : shell.Children) {
		std::optional<CQuality> best;
		for (const CPreciseFillerLink& link : slot.Fillers()) {
			if (const CSemanticClass* transferred = findTransferredClass(slot, link))
				best = std::max(best.value_or(FailureQuality), rate(*transferred));
		}
		// A slot in which no link passes a class on has no say in the minimum.
		if (best)
			worst = std::min(worst.value_or(UnsetQuality), *best);
	}
	return worst;
}

} // namespace

CQuality CPreciseConstituent::CalculateSemanticSlotQuality(const CSemanticClass& parent,
                                                           const CSemanticSlot* semanticSlot) const
{
	if (semanticSlot == nullptr)
		return FailureQuality;
	const TWeakFillers weakFillers = CanTransferClass() ? TWeakFillers::Accepted : TWeakFillers::Refused;
	const auto rate = [&](const CSemanticClass& filler) {
		return GetQualityCalculator().CalculateSemanticSlotFillingQuality(parent, semanticSlot, filler, weakFillers);
	};
	const CQuality own = rate(GetFirstLexicalClass());
	// A child can't rescue a shell whose own class fails in the role.
	if (own.IsFailed())
		return own;
	const std::optional<CQuality> transferred = rateTransferredClasses(*this, *semanticSlot, rate);
	if (!transferred)
		return own;
	// Where the role accepts the shell itself, the better rating counts; otherwise the child's
	// counts alone, even if it is worse. With -1 for the shell and -4 for the child, the result is
	// -1 or -4.
	return semanticSlot->AcceptsFiller(GetFirstLexicalClass()) ? std::max(own, *transferred) : *transferred;
}

CQuality CPreciseConstituent::CalculateSemanticStatisticsQuality(const CSemanticClass& parent,
                                                                 const CSemanticSlot& semanticSlot) const
{
	const auto rate = [&](const CSemanticClass& filler) {
		return GetQualityCalculator().CalculatePairFrequencyQuality(semanticSlot.GetNumber(), parent, filler);
	};
	const CQuality own = rate(GetFirstLexicalClass());
	// Here the children can only raise the rating. Without a transferred class the shell's own one
	// stands.
	return std::max(own, rateTransferredClasses(*this, semanticSlot, rate).value_or(own));
}

// False means that this is no shell. True with an empty list means a shell to which no child
// passes a class, and the caller treats the two differently.
bool CPreciseConstituent::CollectRestrictionClasses(CTransferredClasses& classes) const
{
	classes.clear();
	if (!isShellOfLexicalCore(*this))
		return false;
	for (const CPreciseChildSlot& slot : Children) {
		for (const CPreciseFillerLink& link : slot.Fillers()) {
			const CSemanticClass* const transferred = findTransferredClass(slot, link);
			if (transferred == nullptr)
				continue;
			// Each class is listed once, however many links pass it on. One link with a possibly
			// unfilled core is enough to mark the entry, and later links don't take the mark back.
			auto entry = std::ranges::find(classes, transferred, &CTransferredClass::Class);
			if (entry == classes.end()) {
				classes.push_back({transferred, TUnfilledCore::Excluded});
				entry = classes.end() - 1;
			}
			if (link.SemanticSlot->GetInfo().IsRestrictedByLexicalCore() && isShellOfLexicalCore(*link.Child))
				entry->Core = TUnfilledCore::Possible;
		}
	}
	return true;
}

CQuality CPreciseConstituent::CalculateSemanticRestrictionQuality(std::span<const CFillerCondition> restrictions,
                                                                  TUnfilledCore core) const
{
	const auto rate = [&](const CSemanticClass& filler, const CGrammarValueSet& value, TUnfilledCore unfilled) {
		return GetQualityCalculator().CalculateBestDiathesisRestrictionQuality(restrictions, filler, &value, unfilled);
	};
	CTransferredClasses transferred;
	// If the caller excludes an unfilled core, the children aren't even collected, and only the
	// constituent's own class is rated.
	const bool isShell = core == TUnfilledCore::Possible && CollectRestrictionClasses(transferred);
	// The own class may count as a shell with an unfilled core only while no child passes a class
	// on.
	CQuality best = rate(GetFirstLexicalClass(), GrammarValue,
	                     isShell && transferred.empty() ? TUnfilledCore::Possible : TUnfilledCore::Excluded);
	for (const CTransferredClass& inner : transferred) {
		if (best >= CQuality())
			break;
		// The grammar value is adapted to the same inner class that is rated, so the two always go
		// together.
		best = std::max(best, rate(*inner.Class, GetValueWithCoreClass(GrammarValue, *inner.Class), inner.Core));
	}
	return best;
}
