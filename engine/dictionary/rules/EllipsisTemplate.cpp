/*
 * Tests and narrows grammar values for the items of an ellipsis template, and counts the required
 * items around a given one. Items are stored as lists of ids, which itemsOf turns into objects; an
 * item may be a group with members of its own. Methods named Check or Accepts leave a value set as
 * it is, while Filter and Restrict narrow it. Where a partner is involved, its expression is
 * applied before the agreement rule that ties the two values together.
 */
#include "dictionary/rules/EllipsisTemplate.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"

const CLexeme* CEllipsisTemplateItem::GetLexeme() const { return CSemanticDictionary::Of(this).GetLexeme(lexeme); }

// Groups and rows of items.

static auto itemsOf(std::span<const TObjectId> ids)
{
	// The address of the id goes in where other calls pass their record, so it must be the stored
	// id and not a copy; hence the reference. Each id must lead to an item, as the result is
	// dereferenced.
	return std::views::transform(
		ids, [](const TObjectId& id) -> auto& { return *ResolveObjectId<CEllipsisTemplateItem>(&id, id); });
}

bool CEllipsisTemplateItem::HasEllipsedItemBefore() const
{
	// Only the items directly in the part are asked; a required member inside a group that isn't
	// required itself doesn't count.
	return std::ranges::any_of(itemsOf(leftPart()), &CEllipsisTemplateItem::IsRequiredInText);
}

bool CEllipsisTemplateItem::HasEllipsedItemAfter() const
{
	return std::ranges::any_of(itemsOf(rightPart()), &CEllipsisTemplateItem::IsRequiredInText);
}

// Groups count by their contents: a required item goes through CountEllipsedPositions, which comes
// back here for its members. A required single item, a required group with two required single
// members and an item that isn't required make 1 + 2 + 0 = 3.
int CEllipsisTemplateItem::countRequiredInText(CItemIds ids)
{
	int count = 0;
	for (const CEllipsisTemplateItem& item : itemsOf(ids)) {
		if (item.IsRequiredInText())
			count += item.CountEllipsedPositions();
	}
	return count;
}

int CEllipsisTemplateItem::CountEllipsedBefore() const { return countRequiredInText(leftPart()); }
int CEllipsisTemplateItem::CountEllipsedAfter() const { return countRequiredInText(rightPart()); }
int CEllipsisTemplateItem::CountEllipsedPositions() const
{
	// An item without members, or with none that is required, still takes one position.
	return std::max(countRequiredInText(GetMembers().Ids()), 1);
}

bool CEllipsisTemplateItem::HasFlaggedMemberBefore() const
{
	return std::ranges::any_of(itemsOf(leftPart()), &CEllipsisTemplateItem::IsPreferred);
}

bool CEllipsisTemplateItem::HasFlaggedMemberAfter() const
{
	return std::ranges::any_of(itemsOf(rightPart()), &CEllipsisTemplateItem::IsPreferred);
}

const CEllipsisTemplateItem* CEllipsisTemplateItem::FindFirstEllipsedMemberBeforeCentre() const
{
	for (const CEllipsisTemplateItem& member : itemsOf(leftPart())) {
		if (member.IsRequiredInText())
			return &member;
	}
	return nullptr;
}

const CEllipsisTemplateItem* CEllipsisTemplateItem::FindLastEllipsedMemberAfterCentre() const
{
	// Runs backwards, so the first hit is the last required item of the part.
	for (const CEllipsisTemplateItem& member : itemsOf(rightPart()) | std::views::reverse) {
		if (member.IsRequiredInText())
			return &member;
	}
	return nullptr;
}

CEllipsisTemplateItem::CItemIds CEllipsisTemplateItem::siblings() const
{
	const CEllipsisTemplateItem* const group = GetParentGroup();
	return group != nullptr ? group->GetMembers().Ids() : GetTemplate().GetItems().Ids();
}

// Where the item stands in the row; behind its end if it isn't there.
static std::size_t findItem(std::span<const TObjectId> row, const CEllipsisTemplateItem& item)
{
	// Items are compared by address, so two with equal contents stay distinct. The result may
	// equal the row's size and must be tested before it serves as an index.
	const auto items = itemsOf(row);
	return std::ranges::find(items, &item, [](const CEllipsisTemplateItem& other) { return &other; }) - items.begin();
}

int CEllipsisTemplateItem::CountEllipsedUntilRightBoundary() const
{
	// -1 says that the question doesn't apply to this item, while 0 says that nothing required
	// stands in between.
	if (!canBeLeft)
		return -1;
	const CItemIds row = siblings();
	const std::size_t place = findItem(row, *this);
	const CItemIds following = row.subspan(place < row.size() ? place + 1 : 0);
	const auto items = itemsOf(following);
	// The boundary itself isn't counted, and without one the count runs to the end of the row. If
	// a required single item, one that isn't required and then a boundary follow, the answer is 1.
	const auto end = std::ranges::find_if(
		items, [](const CEllipsisTemplateItem& item) { return item.canBeRight && !item.needsPreviousConjunct; });
	return countRequiredInText(following.first(end - items.begin()));
}

int CEllipsisTemplateItem::CountEllipsedUntilLeftBoundary() const
{
	if (!canBeRight)
		return -1;
	const CItemIds row = siblings();
	std::size_t begin = findItem(row, *this);
	if (begin == row.size())
		return 0;
	const CItemIds preceding = row.first(begin);
	const auto isBoundary = [](const CEllipsisTemplateItem& item) { return item.canBeLeft && !item.needsNextConjunct; };
	// begin > 0 must be tested first, as the item before begin is looked at next. With a boundary
	// at 0, required single items at 1 and 2 and this item at 3, begin stops at 1 and the answer
	// is 2.
	while (begin > 0 && !isBoundary(itemsOf(preceding)[begin - 1]))
		--begin;
	return countRequiredInText(preceding.subspan(begin));
}

bool CEllipsisTemplateItem::standsBehind(const CEllipsisTemplateItem& other) const
{
	const CItemIds row = siblings();
	const std::size_t place = findItem(row, *this);
	// The other item must be the direct neighbour. findItem gives the row's size for an item that
	// isn't there; without the test against it, the row's last item would pass for the neighbour.
	return parentGroup == other.parentGroup && place > 0 && place < row.size() && &itemsOf(row)[place - 1] == &other;
}

bool CEllipsisTemplateItem::FollowsPartner() const
{
	const CEllipsisTemplateItem* const other = GetPartner();
	// Both sides must ask for the link, this item for a previous conjunct and the partner for a
	// next one. PrecedesPartner tests the same bond from the other end.
	return needsPreviousConjunct && other != nullptr && other->needsNextConjunct && standsBehind(*other);
}

bool CEllipsisTemplateItem::PrecedesPartner() const
{
	const CEllipsisTemplateItem* const other = GetPartner();
	return needsNextConjunct && other != nullptr && other->needsPreviousConjunct && other->standsBehind(*this);
}

// Surface slots.

bool CEllipsisTemplateItem::AcceptsGrammarValueInSlot(std::uint16_t surfaceSlot, const CGrammarValueSet& value) const
{
	const std::span<const std::uint16_t> slots = GetSurfaceSlots();
	// The binary search needs the slots in ascending order. A slot that isn't listed is accepted
	// only if the item lists none at all and so sets no limit.
	const auto found = std::ranges::lower_bound(slots, surfaceSlot);
	if (found == slots.end() || *found != surfaceSlot)
		return slots.empty();
	// Conditions run parallel to the slots, so a list that isn't empty needs one for each. With
	// slots {4, 9}, slot 9 is found at place 1 and takes conditions[1]; slot 7 also lands on 9 but
	// was turned down above.
	const CObjectList<CGrammarValueExpression>& conditions = GetSlotExpressions();
	return conditions.IsEmpty() ||
	       CGrammarValueExpression::IsSatisfied(conditions[static_cast<int>(found - slots.begin())], value);
}

bool CEllipsisTemplateItem::AcceptsGrammarValueInSomeSlot(const CGrammarValueSet& value) const
{
	const auto accepts = [&](std::uint16_t number) {
		// A list that holds only undefined slots accepts no value, unlike an empty list, which
		// accepts any.
		if (number == UndefinedSurfaceSlot)
			return false;
		const CSurfaceSlot& slot = CSurfaceSlot::Get(this, number);
		const CAgreementRule* const rule = slot.GetAgreementRule();
		// The slot's own filler condition and agreement rule decide here, not the conditions that
		// the item keeps for its slots. Both must hold for the same slot.
		return CGrammarValueExpression::IsSatisfied(slot.GetFillerExpression(), value) &&
		       (rule == nullptr || rule->CheckDependentGrammarValue(value));
	};
	return GetSurfaceSlots().empty() || std::ranges::any_of(GetSurfaceSlots(), accepts);
}

bool CEllipsisTemplateItem::HasSlotWithKindBits() const
{
	return GetSurfaceSlots().empty() || std::ranges::any_of(GetSurfaceSlots(), [this](std::uint16_t slot) {
			   return slot != UndefinedSurfaceSlot &&
		              CSurfaceSlot::Get(this, slot).GetType() != TSurfaceSlotType::Grammar;
		   });
}

// Grammar values of the item itself.

// Whether the value is free of what a category with a part of its own stands for.
bool CEllipsisTemplateItem::allowsOther(const CGrammarValueSet& value, TGrammarCategory CMainHeader::*category) const
{
	return value.HasOtherValuesInCategory(CGrammarCategory::GetDefaultGrammemeOf(this, category));
}

bool CEllipsisTemplateItem::excludeDefault(CGrammarValueSet& value, TGrammarCategory CMainHeader::*category) const
{
	return value.ExcludeGrammeme(CGrammarCategory::GetDefaultGrammemeOf(this, category));
}

bool CEllipsisTemplateItem::allowsLexeme(const CGrammarValueSet& value) const
{
	const CLexeme* const word = GetLexeme();
	if (word == nullptr)
		return true;
	const CGrammarCategoryTable& table = value.GetCategoryTable();
	const std::span<const TGrammeme> grammemes = word->GetClassifyingGrammemes();
	// selectLexeme chooses by category table in the same way; the two have to change together, or
	// the check and the filter would follow different rules.
	if (&table != CGrammarCategoryTable::GetUniversal(this))
		return value.AllowsGrammemesWithDefaults(table, grammemes);
	return std::ranges::all_of(grammemes, [&](TGrammeme grammeme) { return value.AllowsGrammeme(grammeme); });
}

bool CEllipsisTemplateItem::selectLexeme(CGrammarValueSet& value) const
{
	const CLexeme* const word = GetLexeme();
	if (word == nullptr)
		return true;
	const std::span<const TGrammeme> grammemes = word->GetClassifyingGrammemes();
	return &value.GetCategoryTable() == CGrammarCategoryTable::GetUniversal(this)
	           ? value.SelectGrammemes(grammemes)
	           : value.SelectGrammemesWithDefaults(grammemes);
}

bool CEllipsisTemplateItem::CheckGrammarValue(const CGrammarValueSet& value) const
{
	const CMainHeader& header = CMainHeader::Of(this);
	// Each condition is tested on the whole set by itself, so different values in it may meet
	// different conditions. FilterGrammarValue narrows step by step and may therefore still fail
	// after a yes from here.
	return CGrammarValueExpression::IsSatisfied(GetExpression(), value) && allowsLexeme(value) &&
	       (!needsPreviousConjunct || allowsOther(value, &CMainHeader::NoConjunctionCategory)) &&
	       (!needsNextConjunct || allowsOther(value, &CMainHeader::ConjunctionHeadCategory) ||
	        allowsOther(value, &CMainHeader::DoubleConjunctionCategory)) &&
	       (canBeLeft || value.HasOtherValuesInCategory(header.LeftChildGrammeme)) &&
	       (canBeRight || value.HasOtherValuesInCategory(header.RightChildGrammeme)) &&
	       (!isClassReplicating || allowsOther(value, &CMainHeader::ControlCategory));
}

bool CEllipsisTemplateItem::FilterGrammarValue(CGrammarValueSet& value) const
{
	const CMainHeader& header = CMainHeader::Of(this);
	// One of the two categories may hold only what it stands for, but not both.
	const auto uncouple = [&](TGrammarCategory CMainHeader::*one, TGrammarCategory CMainHeader::*other) {
		// If one category has nothing but its default, the other must lose its own. With only the
		// default in ConjunctionHeadCategory and more in DoubleConjunctionCategory, the first call
		// below removes the default from the latter and the second finds nothing to do. If both
		// hold more, neither is narrowed.
		return allowsOther(value, one) || excludeDefault(value, other);
	};
	// Each step works on what the one before it left, and the chain stops at the first failure, so
	// after a false answer the value may be narrowed in part.
	return CGrammarValueExpression::Filter(GetExpression(), value) && selectLexeme(value) &&
	       (!needsPreviousConjunct || excludeDefault(value, &CMainHeader::NoConjunctionCategory)) &&
	       (!needsNextConjunct ||
	        (uncouple(&CMainHeader::ConjunctionHeadCategory, &CMainHeader::DoubleConjunctionCategory) &&
	         uncouple(&CMainHeader::DoubleConjunctionCategory, &CMainHeader::ConjunctionHeadCategory))) &&
	       (canBeLeft || value.ExcludeGrammeme(header.LeftChildGrammeme)) &&
	       (canBeRight || value.ExcludeGrammeme(header.RightChildGrammeme)) &&
	       (!isClassReplicating || excludeDefault(value, &CMainHeader::ControlCategory));
}

// Grammar values of the item and its partner, which is the head of their agreement.

bool CEllipsisTemplateItem::CheckGrammarValuePair(const CGrammarValueSet& value,
                                                  const CGrammarValueSet& partnerValue) const
{
	if (!CheckGrammarValue(value))
		return false;
	const CEllipsisTemplateItem* const other = GetPartner();
	const CAgreementRule* const rule = GetAgreementRule();
	// The partner's value goes first because the rule takes the head before the dependent. Of the
	// partner's own conditions only its expression is asked, not its lexeme or links. Without a
	// partner the rule isn't looked at.
	return other == nullptr || (CGrammarValueExpression::IsSatisfied(other->GetExpression(), partnerValue) &&
	                            (rule == nullptr || rule->IsSatisfied(partnerValue, value)));
}

bool CEllipsisTemplateItem::FilterGrammarValueByPartner(CGrammarValueSet& value,
                                                        const CGrammarValueSet& partnerValue) const
{
	if (!FilterGrammarValue(value))
		return false;
	const CEllipsisTemplateItem* const other = GetPartner();
	const CAgreementRule* const rule = GetAgreementRule();
	// The partner's value is a fixed condition here; only the item's own value is narrowed.
	return other == nullptr || (CGrammarValueExpression::IsSatisfied(other->GetExpression(), partnerValue) &&
	                            (rule == nullptr || rule->FilterDependentGrammarValue(partnerValue, value)));
}

bool CEllipsisTemplateItem::RestrictGrammarValuePair(CGrammarValueSet& value, CGrammarValueSet& partnerValue) const
{
	if (!FilterGrammarValueByPartner(value, partnerValue))
		return false;
	const CEllipsisTemplateItem* const other = GetPartner();
	const CAgreementRule* const rule = GetAgreementRule();
	// The value was filtered against the partner's set before the partner's expression narrowed
	// that set. The rule is therefore applied once more, now to both sides.
	return other == nullptr || (CGrammarValueExpression::Filter(other->GetExpression(), partnerValue) &&
	                            (rule == nullptr || rule->RestrictGrammarValuePair(partnerValue, value)));
}

bool CEllipsisTemplateItem::CheckPartnerGrammarValue(const CGrammarValueSet& partnerValue) const
{
	const CEllipsisTemplateItem* const other = GetPartner();
	const CAgreementRule* const rule = GetAgreementRule();
	// The item's own value plays no part here, so the rule is asked about the head alone.
	return other == nullptr || (CGrammarValueExpression::IsSatisfied(other->GetExpression(), partnerValue) &&
	                            (rule == nullptr || rule->CheckHeadGrammarValue(partnerValue)));
}

bool CEllipsisTemplateItem::RestrictPartnerGrammarValue(const CGrammarValueSet& value,
                                                        CGrammarValueSet& partnerValue) const
{
	const CEllipsisTemplateItem* const other = GetPartner();
	const CAgreementRule* const rule = GetAgreementRule();
	// The item's value is taken as it comes, without a test of the item's own conditions.
	return other == nullptr || (CGrammarValueExpression::Filter(other->GetExpression(), partnerValue) &&
	                            (rule == nullptr || rule->FilterGrammarValue(partnerValue, value)));
}

// Text for debug logs.

CUnicodeString CEllipsisTemplateItem::ToString() const
{
	// The parts follow each other without separators, told apart by their quotes or brackets. An
	// optional, repeatable item with the lemma go and two classes begins with ...'go' and then
	// names only the first class.
	CUnicodeString text;
	const auto add = [&text](std::u16string_view before, std::u16string_view middle, std::u16string_view behind) {
		((text += before) += middle) += behind;
	};
	if (!isObligatory && isRepeatable)
		text += u"...";
	if (hasOmittedCore)
		text += u"new ";
	if (const CLexeme* const word = GetLexeme())
		add(u"'", word->GetLemma(), u"'");
	if (!GetClasses().empty())
		add(u"\"", GetDebugInfoOf(CSemanticDictionary::Of(this).GetClass(GetClasses().front())).Name(), u"\"");
	if (const CGrammarValueExpression* const condition = GetExpression())
		add(u"<", condition->ToText(), u">");
	if (!GetMembers().IsEmpty())
		text += u"[...]";
	return text;
}

std::u16string_view CEllipsisTemplate::GetName() const
{
	return CSemanticDictionary::Of(this).FindEllipsisTemplateName(number);
}

CUnicodeString CEllipsisTemplate::ToString() const
{
	CUnicodeString text = u"{";
	(text += GetName()) += u"} ";
	// The first item gets no separator even if it needs a previous conjunct. Items 'a', 'b' and
	// 'c', of which only the last needs one, come out as 'a', 'b' & 'c' behind the name in braces.
	bool isFirst = true;
	for (const CEllipsisTemplateItem* const item : GetItems()) {
		if (!isFirst)
			text += item->NeedsPreviousConjunct() ? u" & " : u", ";
		isFirst = false;
		text += item->ToString();
	}
	return text;
}
