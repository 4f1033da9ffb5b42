/*
 * Rates how well a child in a certain slot matches the collocations known for its parent. The
 * constructor walks the parent's semantic classes once and files the child item of each fitting
 * two-word collocation under the slots it names. GetBestQuality then looks up the slot of a
 * variant in both maps and checks the child's class, values and neighbours only for the items
 * found there. The maps hold plain pointers, so the collocations have to outlive this object.
 */
#include "synthesis/hypotheses/DiathesisRelations.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClassIterator.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/SlotVariant.h"

namespace {

bool hasValuesOf(const CCollocationItem& item, const CSemanticValue& meaning, const CGrammarValueSet& value)
{
	const std::span<const TSemanteme> semantemes = item.GetSemantemes();
	// Semantemes are optional, but once an item names some, a null meaning can't satisfy it.
	return item.CheckRequiredGrammeme(value) && CGrammarValueExpression::IsSatisfied(item.GetExpression(), value) &&
	       (semantemes.empty() || (!meaning.IsNull() && meaning.MatchesSemantemes(semantemes)));
}

// The item of the child, if the collocation is about the parent and one child and fits the parent.
const CCollocationItem* findRelation(const CCollocation& collocation, const CConstituent& parent)
{
	const int source = collocation.GetSource();
	if (source == CCollocation::NoSource || collocation.IsOnRequest() ||
	    !GetCurrentEngineContext().Switches.EnabledCollocationSources.Contains(source))
		return nullptr;
	const CCollocationItem& root = collocation.GetRootItem();
	const auto children = root.GetChildren();
	// Exactly one child without children of its own, so the pair is the whole collocation.
	if (children.size() != 1 || children[0].HasChildren())
		return nullptr;
	// A parent at the top has no entry, so the root item is tested against the slots of a default
	// one.
	const CConstituentChild place = parent.Parent != nullptr ? parent.GetEntryInParent() : CConstituentChild();
	return root.AllowsSurfaceSlot(place.SurfaceSlot) && root.AllowsSemanticSlot(place.SemanticSlot) &&
	               hasValuesOf(root, parent.SemanticValue, parent.GrammarValue)
	           ? &children[0]
	           : nullptr;
}

} // namespace

CDiathesisRelations::CDiathesisRelations(const CConstituent& parent)
{
	CSemanticClassIterator classes;
	for (bool isFound = classes.FindClassWithList(parent.Class); isFound; isFound = classes.FindNext()) {
		for (const CCollocation* const collocation : classes.GetCollocations()) {
			// An item found through several classes may be filed twice; that changes nothing, as
			// only the maximum counts later.
			if (const CCollocationItem* const item = findRelation(*collocation, parent))
				add(*item);
		}
	}
}

void CDiathesisRelations::add(const CCollocationItem& item)
{
	for (const std::uint16_t slot : item.GetSurfaceSlots())
		bySurfaceSlot[slot].push_back(&item);
	// An item that names surface slots is filed under those alone, so the two maps never share
	// one. Its semantic slots are checked in GetBestQuality instead.
	if (!item.GetSurfaceSlots().IsAbsent())
		return;
	for (const std::uint16_t slot : item.GetSemanticSlots())
		bySemanticSlot[slot].push_back(&item);
}

CQuality CDiathesisRelations::GetBestQuality(const CSlotVariant& slot, const CConstituent& child,
                                             const CSemanticClass& childClass, const CGrammarValueSet& childValue,
                                             CNeighbours neighbours) const
{
	// Qualities don't add up: items worth 20 and 35 give 35. An item worth less than zero leaves
	// the result at zero.
	CQuality best;
	if (bySurfaceSlot.empty() && bySemanticSlot.empty())
		return best;
	const CQualityCalculator& calculator =
		GetCurrentEngineContext().GetQualityCalculator(child.GetDictionary().GetLanguage());
	const auto rate = [&](const CItems& items) {
		for (const CCollocationItem* const item : items) {
			if (item->AllowsSemanticSlot(slot.SemanticSlot) && item->AllowsClass(childClass) &&
			    (!item->IsConjunct() || neighbours.IsConjunctOfPrevious) &&
			    (!item->IsConjunctionHead() || neighbours.IsConjunctOfNext) &&
			    hasValuesOf(*item, child.SemanticValue, childValue))
				best = std::max(best, calculator.CalculateCollocationQuality(*item, TCollocationUse::Synthesis));
		}
	};
	if (const auto found = bySurfaceSlot.find(slot.GetSurfaceSlot()); found != bySurfaceSlot.end())
		rate(found->second);
	if (const auto found = bySemanticSlot.find(slot.SemanticSlot); found != bySemanticSlot.end())
		rate(found->second);
	return best;
}
