/*
 * Decides whether the effects of two translations on the tree can coexist, and finds the node
 * above a set of such effects. Two effects on one node are compared by whether it is dropped, then
 * by class and finally by slots. The anchor is found by climbing from the covered nodes to their
 * common ancestor.
 */
#include "semantics/translations/TranslationCoverage.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "semantics/translations/Translation.h"

using CSlotRestriction = CItemRestriction<std::uint16_t>;

static bool haveCommonSlot(const CSlotRestriction& a, const CSlotRestriction& b)
{
	return std::ranges::any_of(a, [&](std::uint16_t slot) { return b.Allows(slot); });
}

// Whether a surface slot of the one can express a semantic slot of the other.
static bool canExpressRoleOf(const CCollocationItem& item, const CCollocationItem& other)
{
	const auto isWanted = [&](std::uint16_t role) { return other.AllowsSemanticSlot(role); };
	return std::ranges::any_of(item.GetSurfaceSlots(), [&](std::uint16_t slot) {
		return slot != UndefinedSurfaceSlot &&
		       std::ranges::any_of(CSurfaceSlot::Get(&item, slot).GetSemanticSlots(), isWanted);
	});
}

static bool canShareSlots(const CCollocationItem& a, const CCollocationItem& b)
{
	if (!a.HasSlotRestriction() || !b.HasSlotRestriction())
		return true;
	const CSlotRestriction surfaceA = a.GetSurfaceSlots(), semanticA = a.GetSemanticSlots();
	const CSlotRestriction surfaceB = b.GetSurfaceSlots(), semanticB = b.GetSemanticSlots();
	// Both restrict the same kinds of slots, so each restricted kind needs a slot in common.
	if (surfaceA.IsAbsent() == surfaceB.IsAbsent() && semanticA.IsAbsent() == semanticB.IsAbsent())
		return (surfaceA.IsAbsent() || haveCommonSlot(surfaceA, surfaceB)) &&
		       (semanticA.IsAbsent() || haveCommonSlot(semanticA, semanticB));
	// One restricts only surface slots and the other only semantic ones, so the former must be
	// able to express the latter.
	if (semanticA.IsAbsent() && surfaceB.IsAbsent())
		return canExpressRoleOf(a, b);
	// One that restricts both kinds of slots only goes with its like.
	return surfaceA.IsAbsent() && semanticB.IsAbsent() && canExpressRoleOf(b, a);
}

bool CTranslationCoverage::IsCompatibleWith(const CTranslationCoverage& other) const
{
	if (Constituent != other.Constituent || (IsDropped && other.IsDropped))
		return true;
	if (IsDropped || other.IsDropped) {
		// One drops the node and the other keeps it, which works only if the keeper merely links
		// to it.
		const CTranslationCoverage& kept = IsDropped ? other : *this;
		return kept.IsLinked || kept.IsLinkedToRoot;
	}
	if (Class != nullptr && other.Class != nullptr && !AreClassesRelated(*Class, *other.Class))
		return false;
	return IsLinked || other.IsLinked || Item == nullptr || other.Item == nullptr || canShareSlots(*Item, *other.Item);
}

CConstituent* GetGroupAnchor(std::span<const CTranslationCoverage> coverages)
{
	CConstituent* top = coverages.empty() ? nullptr : coverages.front().Constituent;
	for (const CTranslationCoverage& coverage : coverages)
		top = top != nullptr ? top->FindCommonAncestor(*coverage.Constituent) : nullptr;
	// If nodes 5 and 7 are covered and 7 lies below 5, the common ancestor is 5 itself, so the
	// anchor moves up to its parent.
	return std::ranges::count(coverages, top, &CTranslationCoverage::Constituent) > 0 ? top->Parent : top;
}
