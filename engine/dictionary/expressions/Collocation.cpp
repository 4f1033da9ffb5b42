/*
 * Walks the tree of a collocation's items and decides whether a word may stand at an item. Links
 * are distances in 32-bit words from the item's own address, so an item works only inside its
 * collocation's record. The checks read the item's lists of classes and slots, where an absent
 * restriction admits everything. GetText names an item for debug output.
 */
#include "dictionary/expressions/Collocation.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"

// Short and medium items lack one or both extensions. These shared defaults are read instead, so
// getters needn't ask for the size.
const CCollocationItem::CExtension CCollocationItem::noExtension;
const CCollocationItem::CLongExtension CCollocationItem::noLongExtension;

const CCollocation& CCollocationItem::GetCollocation() const
{
	// The collocation lies in front of its items, hence the minus. The default distance of 2 words
	// is the 8 bytes of CCollocation, so a short item must directly follow that header.
	return *at<CCollocation>(-static_cast<int>(extension().ToCollocation));
}

const CCollocationItem* CCollocationItem::GetParent() const
{
	const int distance = extension().ToParent;
	return distance == 0 ? nullptr : at<CCollocationItem>(-distance);
}

const CCollocationItem* CCollocationItem::GetLinkedItem() const
{
	const int distance = extension().ToLinkedItem;
	// A linked item may lie on either side: distance 12 with the bit set means 48 bytes before
	// this item.
	return distance == 0 ? nullptr : at<CCollocationItem>(extension().IsLinkedItemBefore ? -distance : distance);
}

void CCollocationItem::GetClasses(CClasses& records) const
{
	// Stays empty if the item has no class restriction, which means any class, not none.
	records.clear();
	for (const std::int32_t number : GetClasses())
		records.push_back(CSemanticDictionary::Of(this).GetClass(number));
}

int CCollocationItem::CountDescendants() const
{
	// The item itself isn't counted, nor are additional or forbidden items. With two children, one
	// of which has a child, the sum is 2 + 1 = 3.
	int count = 0;
	for (const CCollocationItem& child : GetChildren())
		count += 1 + child.CountDescendants();
	return count;
}

bool CCollocationItem::AllowsClass(const CSemanticClass& semanticClass) const
{
	const CItemRestriction allowed = GetClasses();
	if (allowed.IsAbsent())
		return true;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(this);
	return std::ranges::any_of(allowed, [&](std::int32_t number) {
		// The meaning of a word stands for itself alone, a semantic class for all that is below it.
		return number == semanticClass.GetNumber() ||
		       (semanticClass.HasAncestor(number) && !dictionary.GetClass(number)->IsLexical());
	});
}

bool CCollocationItem::AllowsAnySurfaceSlot(const CDynamicBitSet& slots) const
{
	// Without a restriction even an empty set passes; otherwise one common slot is enough.
	const CItemRestriction allowed = GetSurfaceSlots();
	return allowed.IsAbsent() || std::ranges::any_of(allowed, [&](std::uint16_t slot) { return slots.Contains(slot); });
}

std::optional<int> CCollocationItem::AllowsChildSlots(std::uint16_t surfaceSlot, std::uint16_t semanticSlot) const
{
	const std::optional<int> surface = GetSurfaceSlots().FindPosition(surfaceSlot);
	const std::optional<int> semantic = GetSemanticSlots().FindPosition(semanticSlot);
	// An absent restriction yields place 0 and so never raises the maximum: places 2 and 0 give 2.
	// As 0 is a valid result, callers must test for a value, not for nonzero.
	return surface && semantic ? std::max(surface, semantic) : std::nullopt;
}

bool CCollocationItem::CheckSlotGrammarValue(const CGrammarValueSet& set) const
{
	const CItemRestriction allowed = GetSurfaceSlots();
	return allowed.IsAbsent() || std::ranges::any_of(allowed, [&](std::uint16_t slot) {
			   return slot != UndefinedSurfaceSlot &&
		              CGrammarValueExpression::IsSatisfied(CSurfaceSlot::Get(this, slot).GetFillerExpression(), set);
		   });
}

bool CCollocationItem::CheckRequiredGrammeme(const CGrammarValueSet& set) const
{
	return !requiresCapitalization || set.HasOtherValuesInCategory(CGrammarCategory::GetDefaultGrammemeOf(
										  this, &CMainHeader::CapitalizationCategory));
}

bool CCollocationItem::IsLexicalOnly() const
{
	const CItemRestriction allowed = GetClasses();
	// The test for absence matters: all_of over an empty range is true, and an item open to any
	// class would count as lexical.
	if (!GetOwnWord().empty() || GetLinkedItem() != nullptr || !allowsFreeChildren || allowed.IsAbsent())
		return false;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(this);
	return std::ranges::all_of(allowed, [&](std::int32_t number) { return dictionary.GetClass(number)->IsLexical(); });
}

// The name of the first slot, and a sign that there are more.
template <class TSlot>
static void appendSlots(CUnicodeString& text, const CCollocationItem& item,
                        const CItemRestriction<std::uint16_t>& slots, std::u16string_view begin)
{
	(text += begin) += GetDebugInfoOf(&TSlot::Get(&item, *slots.begin())).Name();
	if (slots.Count() > 1)
		text += u",...";
}

CUnicodeString CCollocationItem::GetText(const CCollocationItem* item)
{
	if (item == nullptr)
		return {};
	CUnicodeString text(GetDebugInfoOf(&item->GetCollocation()).Name());
	// The root is named by its collocation alone, and so is any item if there are no debug names
	// for slots.
	if (item->GetParent() == nullptr || !CSemanticDictionary::Of(item).HasDebugInformation())
		return text;

	const CItemRestriction surfaceSlots = item->GetSurfaceSlots(), semanticSlots = item->GetSemanticSlots();
	text += u'(';
	// appendSlots reads the first slot unconditionally, so the count must be checked before. Two
	// surface slots starting with Object and one semantic slot Agent give
	// "Name($Object,...,Agent:)"; an item without slots gives "Name()".
	if (surfaceSlots.Count() != 0)
		appendSlots<CSurfaceSlot>(text, *item, surfaceSlots, u"$");
	if (semanticSlots.Count() != 0)
		appendSlots<CSemanticSlotInfo>(text, *item, semanticSlots, surfaceSlots.Count() != 0 ? u"," : u"");
	if (surfaceSlots.Count() + semanticSlots.Count() != 0)
		text += u':';
	return text += u')';
}
