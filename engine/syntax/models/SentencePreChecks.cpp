// What the sentence as a whole says about idioms, collocations and ellipsis templates, before a model takes them up.

#include "dictionary/expressions/Collocation.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Idioms

static bool sentenceHasWordFor(const CGenericConstituentsGraph& graph, const CCollocationItem& item)
{
	// An absent restriction passes, whereas one that lists classes needs at least one of them to
	// be possible.
	const CItemRestriction classes = item.GetClasses();
	return classes.IsAbsent() || std::ranges::any_of(classes, [&](std::int32_t number) {
			   // Only the absence of a certain word can be told so early.
			   const CSemanticClass& wanted = *graph.Dictionary.GetClass(number);
			   // Classes that are not lexical, and special ones, pass without a look at the
			   // sentence. Only an ordinary lexical class with a null grammar value is ruled out.
			   return !wanted.IsLexical() || wanted.IsSpecial() || !graph.GetGrammarValueByClass(number).IsNull();
		   });
}

// Descends through the obligatory items only and does not test the given item itself. An optional
// item passes together with all that hangs below it.
bool CGenericConstituentsGraph::CheckCollocationItems(const CCollocationItem& parent) const
{
	const auto isPossible = [this](const CCollocationItem& item) {
		return !item.IsObligatory() || (sentenceHasWordFor(*this, item) && CheckCollocationItems(item));
	};
	return std::ranges::all_of(parent.GetChildren(), isPossible) &&
	       std::ranges::all_of(parent.GetAdditionalChildren(), isPossible);
}

// A class without idioms passes; otherwise one idiom whose obligatory items are all possible is
// enough.
bool CGenericConstituentsGraph::CheckClassIdioms(const CSemanticClass& lexicalClass) const
{
	const CObjectList<CCollocation>& idioms = lexicalClass.GetIdioms();
	return idioms.IsEmpty() || std::ranges::any_of(idioms, [this](const CCollocation* idiom) {
			   return CheckCollocationItems(idiom->GetRootItem());
		   });
}

// --- Collocations

bool CGenericConstituentsGraph::CheckCollocationItemValue(const CCollocationItem& item) const
{
	const CItemRestriction classes = item.GetClasses();
	return classes.IsAbsent() || std::ranges::any_of(classes, [&](std::int32_t number) {
			   // Control may supply such a word although the text has none.
			   if (Dictionary.GetClass(number)->IsControlled())
				   return true;
			   // Looked up along the class chain, unlike in the idiom check. The same value must
			   // satisfy both the item's expression and its slot.
			   const CGrammarValueSet& offered = GetGrammarValueByClassChain(number);
			   return !offered.IsNull() && CGrammarValueExpression::IsSatisfied(item.GetExpression(), offered) &&
		              item.CheckSlotGrammarValue(offered);
		   });
}

// Stricter about values than the idiom check, but it looks at fewer items: each list is read only
// up to its first optional item. With A obligatory, B optional and C obligatory, C is not tested.
bool CGenericConstituentsGraph::CheckCollocationItemValues(const CCollocationItem& parent) const
{
	const auto checkUpToOptionalItem = [this](const auto& items) {
		for (const CCollocationItem& item : items) {
			// Ends this list only; the additional children are still checked on their own.
			if (!item.IsObligatory())
				break;
			if (!CheckCollocationItemValue(item) || !CheckCollocationItemValues(item))
				return false;
		}
		return true;
	};
	return checkUpToOptionalItem(parent.GetChildren()) && checkUpToOptionalItem(parent.GetAdditionalChildren());
}

// --- Ellipsis

bool CGenericConstituentsGraph::CheckEllipsisItemSlots(const CEllipsisTemplateItem& item) const
{
	// What has no core in the text is only attached once its template has matched.
	if (!item.IsObligatory() || item.HasOmittedCore())
		return true;
	// An item that names no slots is not restricted. Otherwise one active slot suffices, since the
	// slots are alternatives.
	const std::span<const std::uint16_t> slots = item.GetSurfaceSlots();
	return slots.empty() ||
	       std::ranges::any_of(slots, [this](std::uint16_t slot) { return ActiveSlots.Contains(slot); });
}

bool CGenericConstituentsGraph::CheckEllipsisItemListSlots(const CEllipsisTemplate& ellipsisTemplate) const
{
	return std::ranges::all_of(ellipsisTemplate.GetItems(),
	                           [this](const CEllipsisTemplateItem* item) { return CheckEllipsisItemSlots(*item); });
}
