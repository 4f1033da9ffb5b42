// Links that exist only because a template of ellipsis has been matched: to or from a word that is left out.

#include "context/EngineContext.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/ellipsis/EllipsisNeighboursCalculator.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/TextMarkupChecker.h"

// --- Partners

void CGenericConstituent::RegisterEllipsisPartner(const CEllipsisTemplateItem& item, const CGenericConstituent& other)
{
	// Only a member of a group can stand for a partner.
	const CEllipsisTemplateItem* const group = item.GetParentGroup();
	if (group == nullptr)
		return;
	// It covers its partner in any case only if none of its templates can do without one on that side.
	const auto allGroups = [this](bool (CEllipsisTemplateItem::*needsWord)() const) {
		return std::ranges::all_of(Model->EllipsisItems, [&](const CEllipsisTemplateItem* own) {
			// Ellipted items have no say here; if the model has no others, the condition holds.
			return own->IsEllipted() || (own->*needsWord)();
		});
	};

	// Just one member of the group counts on each side, so a partner that matches another member
	// registers nothing.
	if (CanHaveOnLeft(other) && group->FindFirstEllipsedMemberBeforeCentre() == &item) {
		LeftEllipsisPartners.Add(other.Id);
		// The nearest partner wins: extended begins of 3 and 5 give 5. The refresh of a word
		// without core reads this edge again when its remaining templates all need a word here.
		LeftPartnerBegin = std::max(LeftPartnerBegin, other.ExtendedBegin);
		if (allGroups(&CEllipsisTemplateItem::HasEllipsedItemBefore))
			ExtendedBegin = LeftPartnerBegin;
	}
	if (CanHaveOnRight(other) && group->FindLastEllipsedMemberAfterCentre() == &item) {
		RightEllipsisPartners.Add(other.Id);
		// The mirror image: of the ends 8 and 10, the nearer 8 is kept.
		RightPartnerEnd = std::min(RightPartnerEnd, other.ExtendedEnd);
		if (allGroups(&CEllipsisTemplateItem::HasEllipsedItemAfter))
			ExtendedEnd = RightPartnerEnd;
	}
}

// --- What the templates of a word without core allow

// Side and slot.
static bool doesItemAllowLink(const CEllipsisTemplateItem& item, const CGenericConstituent& parent,
                              const CGenericConstituent& child, const CGenericConstituent::CChildSlot& slot)
{
	// Item, position and slot must agree on the same side: an item that can only be left fails in
	// a slot with right ranks only, even if the child stands on the left.
	const bool hasSide = (item.CanBeLeft() && parent.CanHaveOnLeft(child) && slot.HasLeftRanks()) ||
	                     (item.CanBeRight() && parent.CanHaveOnRight(child) && slot.HasRightRanks());
	return hasSide && item.AcceptsGrammarValueInSlot(slot.GetSlotNumber(), child.GrammarValue);
}

bool CGenericConstituent::CheckOwnTemplateItems(const CGenericConstituent& child, int slotIndex) const
{
	const auto standsForChild = [&](const CEllipsisTemplateItem* member) {
		return doesItemAllowLink(*member, *this, child, Model->ChildSlots[slotIndex]) &&
		       member->CheckGrammarValue(child.GrammarValue);
	};
	// A word with a core needs no template. For one without, a single member of a single matched
	// group is enough.
	return HasCore() || AnyEllipsisMatch([&](const CEllipsisTemplateItem& group) {
			   return std::ranges::any_of(group.GetMembers(), standsForChild);
		   });
}

// A proper name without quotes only passes for brackets.
static bool canFillBrackets(const CGenericConstituent& child, const CGenericConstituent& parent)
{
	// The child must be able to span the core of the parent exactly, from its first position to
	// its last.
	return parent.IsBracketed() && parent.GetFirstArc().Lemma != u"#UnbracketedProperName" &&
	       child.CanBeginAt(parent.CoreBegin) && child.CanEndAt(parent.CoreEnd);
}

bool CGenericConstituent::CheckChildTemplateItems(const CGenericConstituent& child, int slotIndex) const
{
	// Roles are reversed against CheckOwnTemplateItems: here the matched item stands for the child
	// itself and its group for the parent. An item without a group puts no condition on the
	// grammar value of the parent.
	return child.HasCore() || child.AnyEllipsisMatch([&](const CEllipsisTemplateItem& item) {
		const CEllipsisTemplateItem* const parentItem = item.GetParentGroup();
		return doesItemAllowLink(item, *this, child, Model->ChildSlots[slotIndex]) &&
		       (parentItem == nullptr || parentItem->CheckGrammarValue(GrammarValue)) &&
		       (!item.NeedsBracketedParent() || canFillBrackets(child, *this));
	});
}

// --- Attachment

namespace {

// A child that stands for an item, and a parent that stands for the item's group. Where the template leaves the core of
// one of them out, it vouches for that one; else a word without core needs templates of its own.
class CEllipsisAttachment {
public:
	CEllipsisAttachment(CGenericConstituent& parent, CGenericConstituent& child, const CEllipsisTemplateItem& item)
		: parent(parent),
		  child(child),
		  item(item),
		  group(item.GetParentGroup()),
		  restoresParent(group != nullptr && group->HasOmittedCore()),
		  restoresChild(item.HasOmittedCore())
	{
	}

	bool IsWorthTrying() const;
	// True when the child is attached there, now or already.
	bool TrySlot(int slotIndex);

private:
	using CChildSlot = CGenericConstituent::CChildSlot;
	struct CRestorationQualities {
		CQuality Parent;
		CQuality Child;
	};

	CGenericConstituent& parent;
	CGenericConstituent& child;
	const CEllipsisTemplateItem& item;
	// Must be declared before restoresParent, which is initialized from it.
	const CEllipsisTemplateItem* const group; // may be none
	// False without a group, so wherever this is true, group may be dereferenced.
	const bool restoresParent;
	const bool restoresChild;
	// Empty until a slot gets as far as the quality check; then shared by the remaining slots, as
	// it does not depend on the slot.
	std::optional<CRestorationQualities> qualities;

	bool isSlotOfTemplate(const CChildSlot& slot) const;
	bool doTemplatesAllow(const CChildSlot& slot) const;
	bool isGoodEnough(const CChildSlot& slot);
	CQuality calculateRestorationQuality(const CGenericConstituent& restored, const CEllipsisTemplateItem& as) const;
};

bool CEllipsisAttachment::IsWorthTrying() const
{
	// A word has to be there in some form: by its own core or by templates already matched. The
	// side that this template restores is exempt.
	const auto exists = [](const CGenericConstituent& word) {
		return word.HasCore() || !word.EllipsisTemplates.empty();
	};
	return (parent.LeftNeighbours.Contains(child.Id) || parent.RightNeighbours.Contains(child.Id)) &&
	       (restoresChild || exists(child)) && (restoresParent || exists(parent)) &&
	       CTextMarkupChecker::Current().IsLinkAllowed(parent, child);
}

bool CEllipsisAttachment::TrySlot(int slotIndex)
{
	using enum TFillerCode;
	const CChildSlot& slot = parent.Model->ChildSlots[slotIndex];
	const TFillerCode oldCode = parent.SlotFillerTable.GetCode(child.Id, slotIndex);
	// Returns without touching the table if the slot does not belong to this template, so the code
	// stays as it was for other items.
	if (oldCode == Impossible || !isSlotOfTemplate(slot))
		return false;

	// An attached child skips the stages but not the template and quality checks below, since it
	// may have been attached on the strength of another item.
	TFillerCode code = oldCode == Attached ? Attached : parent.CheckSlotStage(oldCode, child, slotIndex);
	if (code == Attached && !(doTemplatesAllow(slot) && isGoodEnough(slot)))
		code = EllipsisFailed;
	// The code of an attached child is never overwritten. If this item fails, the result is false,
	// yet the child remains in the slot.
	if (oldCode != Attached)
		parent.SlotFillerTable.SetCode(child.Id, slotIndex, code);
	if (code != Attached)
		return false;

	if (oldCode != Attached) {
		parent.AttachChild(child, slot);
		parent.UpdateAfterAttachment(child);
	}
	// Recorded for a child attached earlier too, so the entry for child and slot gathers every
	// item that vouched for the link, each once.
	if (parent.Graph->KeepEllipsisTemplateUse) {
		auto& used = parent.EllipsisTemplateUse[PairKey(child.Id, slotIndex)];
		AddOnce(used, &item);
	}
	return true;
}

bool CEllipsisAttachment::isSlotOfTemplate(const CChildSlot& slot) const
{
	// Without a group, or with a group that has no expression, the parent is free.
	const CGrammarValueExpression* const parentCondition = group != nullptr ? group->GetExpression() : nullptr;
	return item.AcceptsGrammarValueInSlot(slot.GetSlotNumber(), child.GrammarValue) &&
	       (parentCondition == nullptr || parent.Model->CanSlotFormsMeetCondition(slot, parentCondition));
}

bool CEllipsisAttachment::doTemplatesAllow(const CChildSlot& slot) const
{
	// Whichever side the template does not restore must answer for itself; both checks let a word
	// with a core through.
	if (!restoresParent && !parent.CheckOwnTemplateItems(child, slot.Index))
		return false;
	if (!restoresChild)
		return parent.CheckChildTemplateItems(child, slot.Index);
	// The template vouches for the child, so its own templates are not asked. The filter narrows a
	// copy, which must then still suit the slot; the value of the child stays untouched.
	CGrammarValueSet filler = child.GrammarValue;
	return CGrammarValueExpression::Filter(item.GetExpression(), filler) &&
	       slot.SlotInstance->CheckFillerGrammarValue(filler, parent.GrammarValue);
}

bool CEllipsisAttachment::isGoodEnough(const CChildSlot& slot)
{
	if (!qualities) {
		// The parent is rated as the group, the child as the item. A side that is not restored
		// contributes a zero quality, hence no penalty.
		qualities = {.Parent = restoresParent ? calculateRestorationQuality(parent, *group) : CQuality(),
		             .Child = restoresChild ? calculateRestorationQuality(child, item) : CQuality()};
	}
	return !parent.IsBelowAttachmentThreshold(child, slot, qualities->Parent, qualities->Child);
}

CQuality CEllipsisAttachment::calculateRestorationQuality(const CGenericConstituent& restored,
                                                          const CEllipsisTemplateItem& as) const
{
	const CQualityCalculator& calculator = restored.Graph->QualityCalculator;
	const CEllipsisNeighboursCalculator neighbours(*restored.Graph);
	// The penalty is charged for each restored side, so a template that restores both parent and
	// child pays it twice.
	return calculator.Parameters().AdditionalEllipsisPenalty +
	       calculator.ObjectQualities().GetEllipsisTemplateQuality(as.GetTemplate()) +
	       neighbours.CalculateQuality(restored.CoreBegin, as) +
	       neighbours.GetPunctuationQuality(restored.CoreBegin, as);
}

} // namespace

bool CGenericConstituent::CheckEllipsisAttachment(CGenericConstituent& child, const CEllipsisTemplateItem& item)
{
	CEllipsisAttachment attachment(*this, child, item);
	// Leaves before the check stamp is set, so the pair does not count as checked in this pass.
	if (!attachment.IsWorthTrying())
		return false;
	bool isAttached = false;
	for (int slotIndex = 0; slotIndex < Model->ChildSlotCount(); ++slotIndex)
		isAttached |= attachment.TrySlot(slotIndex);
	// Set after failure as well, since all slots have been tried by now.
	SlotFillerTable.SetCheckStamp(child.Id, Graph->PassNumber);
	return isAttached;
}
