// The bonus of a link that is a part of a collocation. A word earns it only with the classes that the collocation
// names, so what it loses by giving up its others is taken off.

#include "dictionary/expressions/Collocation.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/ConjunctPossibility.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

constexpr CQuality MissingCapitalWeight(512);

// In full with up to one word between the cores.
CQuality weighCollocationDistance(int words) { return words < 2 ? QualityUnit : CQuality::FromReal(2.0 / (words + 1)); }

bool hasClassWithItemSemantemes(const CGenericConstituent& word, const CCollocationItem& item)
{
	const std::span<const TSemanteme> wanted = item.GetSemantemes();
	return wanted.empty() || std::ranges::any_of(word.LexicalClasses, [&](int index) {
			   return word.Graph->Dictionary.CoversSemantemeList(word.Model->GetClass(index).GetSemantemes(), wanted);
		   });
}

bool isNamedByCollocationItem(const CGenericConstituent& word, const CCollocationItem& item)
{
	return !item.GetClasses().IsAbsent() && std::ranges::any_of(word.LexicalClasses, [&](int index) {
		return item.AllowsClass(word.Model->GetClass(index));
	});
}

CDynamicBitSet SelectClassesByCollocationItem(const CCollocationItem& item, const CGenericConstituent& word)
{
	const CItemRestriction named = item.GetClasses();
	if (named.IsAbsent())
		return word.LexicalClasses;
	CDynamicBitSet selected;
	for (const int index : word.LexicalClasses) {
		if (IsLexicalClassInClassList(word.Model->GetClass(index), {named.begin(), named.end()}))
			selected.Add(index);
	}
	return selected;
}

// A child in a slot of its parent, as collocations see it.
class CCollocationLink {
public:
	CCollocationLink(const CGenericConstituent& parent, const CGenericChildSlot& slot, const CGenericConstituent& child)
		: parent(parent), slot(slot), child(child)
	{
	}

	// The parent stands for an item, and the child for one below it.
	CQuality GetRootCollocationQuality(const CGenericCollocationEntry& entry, const CDynamicBitSet& servedClasses) const
	{
		const CCollocationItem& root = *entry.Item;
		std::optional<CParentShare> share;
		CQuality best;
		for (const CCollocationItem& item : root.GetChildren()) {
			if (!fitsPlaceOf(item) || !isNamedByCollocationItem(child, item) ||
			    !hasClassWithItemSemantemes(child, item))
				continue;
			if (!share && !(share = rateParent(entry, servedClasses)))
				break;
			CQuality quality = share->Weight * qualityOf(item) - share->Loss;
			if (quality > best && !root.CheckRequiredGrammeme(child.GrammarValue))
				quality *= MissingCapitalWeight;
			if (quality > best)
				best = std::max(best, quality - getChildLoss(SelectClassesByCollocationItem(item, child)));
		}
		return best;
	}

	// The child stands for an item that asks for its slot and for no particular parent.
	CQuality GetChildRootCollocationQuality(const CGenericCollocationEntry& entry) const
	{
		const CCollocationItem& root = *entry.Item;
		if (!fitsPlaceOf(root))
			return {};
		CQuality quality = qualityOf(root);
		if (quality <= CQuality())
			return {};
		if (!root.CheckRequiredGrammeme(child.GrammarValue))
			quality *= MissingCapitalWeight;
		return std::max(CQuality(), quality - getChildLoss(entry.Classes));
	}

private:
	const CGenericConstituent& parent;
	const CGenericChildSlot& slot;
	const CGenericConstituent& child;

	struct CParentShare {
		CQuality Weight;
		CQuality Loss;
	};

	// None when the parent can't be what the item asks for.
	std::optional<CParentShare> rateParent(const CGenericCollocationEntry& entry,
	                                       const CDynamicBitSet& servedClasses) const
	{
		const CCollocationItem& root = *entry.Item;
		if (!CGrammarValueExpression::IsSatisfied(root.GetExpression(), parent.GrammarValue) ||
		    !hasClassWithItemSemantemes(parent, root))
			return std::nullopt;
		CQuality weight = weighCollocationDistance(parent.GetWordDistance(child));
		if (!root.CheckRequiredGrammeme(parent.GrammarValue))
			weight *= MissingCapitalWeight;
		return CParentShare{
			weight, CalculateFilteringQualityLoss(*parent.Model, servedClasses, entry.Classes, parent.ParadigmRow)};
	}

	// An item that names no slot at all describes no link.
	bool fitsSlotsOf(const CCollocationItem& item) const
	{
		const CItemRestriction semanticSlots = item.GetSemanticSlots();
		if (!item.AllowsSurfaceSlot(slot.GetSlotNumber()))
			return false;
		if (semanticSlots.IsAbsent())
			return !item.GetSurfaceSlots().IsAbsent();
		return std::ranges::any_of(semanticSlots, [&](std::uint16_t number) {
			return parent.Model->ChildSlotServesSemanticSlot(slot, number);
		});
	}

	bool fitsPlaceOf(const CCollocationItem& item) const
	{
		return fitsSlotsOf(item) && (!item.IsConjunct() || HasPartnerUnderParent<TCoreSide::Left>(child, parent)) &&
		       (!item.IsConjunctionHead() || HasPartnerUnderParent<TCoreSide::Right>(child, parent)) &&
		       CGrammarValueExpression::IsSatisfied(item.GetExpression(), child.GrammarValue);
	}

	CQuality qualityOf(const CCollocationItem& item) const
	{
		return parent.Graph->QualityCalculator.CalculateCollocationQuality(item, TCollocationUse::Analysis);
	}

	CQuality getChildLoss(const CDynamicBitSet& keptClasses) const
	{
		return CalculateFilteringQualityLoss(*child.Model, child.LexicalClasses, keptClasses, child.ParadigmRow);
	}
};

// Such an item is rated from above, by the parent that stands for that word.
bool hangsOnNamedWord(const CCollocationItem& item)
{
	return item.GetParent() != nullptr && !item.GetParent()->GetClasses().IsAbsent();
}

} // namespace

CQuality CGenericConstituent::CalculateLinkCollocationQuality(const CGenericConstituent& child, int slotIndex) const
{
	const CChildSlot& slot = Model->ChildSlots[slotIndex];
	if ((Model->Collocations.empty() && child.Model->Collocations.empty()) ||
	    slot.GetSlot().GetType() == TSurfaceSlotType::Grammar)
		return {};
	CDynamicBitSet servedClasses = LexicalClasses;
	servedClasses.Intersect(slot.Classes);

	const CCollocationLink link(*this, slot, child);
	CQuality best;
	for (const CGenericCollocationEntry& entry : Model->Collocations) {
		if (entry.Classes.Intersects(servedClasses))
			best = std::max(best, link.GetRootCollocationQuality(entry, servedClasses));
	}
	for (const CGenericCollocationEntry& entry : child.Model->Collocations) {
		if (entry.Classes.Intersects(child.LexicalClasses) && !hangsOnNamedWord(*entry.Item))
			best = std::max(best, link.GetChildRootCollocationQuality(entry));
	}
	return best;
}
