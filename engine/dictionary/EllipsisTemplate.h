#pragma once

#include "dictionary/Lexeme.h"
#include "dictionary/grammar_values/AgreementRule.h"

class CEllipsisTemplate;

// "She drinks tea and he coffee": the second clause lacks its verb, which is restored from the first. A template
// describes such a construction as a row of items: conditions on single constituents, some of which are omitted in the
// text, and groups of further items around a centre.
//
// An item may have a partner, the constituent that it repeats; their grammar values must agree.
class CEllipsisTemplateItem : public CDictionaryRecord {
public:
	// Any of these may be missing.
	const CLexeme* GetLexeme() const;
	std::span<const std::int32_t> GetClasses() const { return ResolveList<std::int32_t>(this, classes); }
	const CGrammarValueExpression* GetExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, expression);
	}
	const CAgreementRule* GetAgreementRule() const { return ResolveObjectId<CAgreementRule>(this, agreementRule); }
	const CEllipsisTemplateItem* GetPartner() const { return ResolveObjectId<CEllipsisTemplateItem>(this, partner); }
	const CEllipsisTemplateItem* GetParentGroup() const
	{
		return ResolveObjectId<CEllipsisTemplateItem>(this, parentGroup);
	}
	const CEllipsisTemplate& GetTemplate() const { return *ResolveObjectId<CEllipsisTemplate>(this, ownerTemplate); }

	// On which side of its parent the constituent may stand.
	bool CanBeLeft() const { return canBeLeft; }
	bool CanBeRight() const { return canBeRight; }
	bool IsOmitted() const { return isOmitted; }
	bool IsGroup() const { return isGroup; }
	bool IsMarked() const { return isMarked; }
	// The constituent means the same thing as its controller, not only one of the same class.
	bool IsClassReplicating() const { return isClassReplicating; }

	// The surface slots that the constituent may fill, ascending; none: any slot. Each may have an expression of its
	// own.
	std::span<const std::uint16_t> GetSurfaceSlots() const { return ResolveList<std::uint16_t>(this, surfaceSlots); }
	const CObjectList<CGrammarValueExpression>& GetSlotExpressions() const
	{
		return CObjectList<CGrammarValueExpression>::Resolve(this, slotExpressions);
	}
	bool AcceptsGrammarValueInSomeSlot(const CGrammarValueSet& value) const;
	// Whether some slot is more than a grammatical one.
	bool HasSlotWithKindBits() const;

	// The members of a group and the first of them that belongs to its right part; -1 for a group without centre.
	const CObjectList<CEllipsisTemplateItem>& GetMembers() const
	{
		return CObjectList<CEllipsisTemplateItem>::Resolve(this, members);
	}
	int GetCentre() const { return centre; }
	// A group that may have any members has both parts.
	bool HasLeftPart() const { return isAnyGroup() || centre > 0; }
	bool HasRightPart() const { return isAnyGroup() || centre < GetMembers().Count(); }
	bool HasEllipsedItemBefore() const;
	bool HasEllipsedItemAfter() const;
	int CountEllipsedBefore() const;
	int CountEllipsedAfter() const;
	// How many constituents an omitted item stands for.
	int CountEllipsedPositions() const;
	bool HasFlaggedMemberBefore() const;
	bool HasFlaggedMemberAfter() const;
	const CEllipsisTemplateItem* FindLastEllipsedMemberAfterCentre() const;

	// Omitted constituents between the item and the end of its side; -1 where it can't stand on that side.
	int CountEllipsedUntilRightBoundary() const;
	int CountEllipsedUntilLeftBoundary() const;
	// Whether the item and its partner stand side by side and belong together.
	bool FollowsPartner() const;
	bool PrecedesPartner() const;

	// Grammar values of the constituent, and of its partner where there is one. These test them …
	bool CheckGrammarValue(const CGrammarValueSet& value) const;
	bool CheckGrammarValuePair(const CGrammarValueSet& value, const CGrammarValueSet& partnerValue) const;
	bool CheckPartnerGrammarValue(const CGrammarValueSet& partnerValue) const;
	// … and these narrow them. Where the answer is false a set may be narrowed in part.
	bool FilterGrammarValue(CGrammarValueSet& value) const;
	bool FilterGrammarValuePair(CGrammarValueSet& value, const CGrammarValueSet& partnerValue) const;
	bool RestrictGrammarValuePair(CGrammarValueSet& value, CGrammarValueSet& partnerValue) const;
	bool RestrictPartnerGrammarValue(const CGrammarValueSet& value, CGrammarValueSet& partnerValue) const;

	// Whether the item belongs to the one before it in its text form.
	bool IsAttachedToPartner() const { return standsAfterPartner; }
	CUnicodeString ToString() const;

private:
	std::int32_t lexeme;
	std::int32_t classes;
	TObjectId expression;
	TObjectId agreementRule;
	TObjectId partner;
	TObjectId ownerTemplate;
	TObjectId parentGroup;
	std::int32_t unused28;

	std::uint32_t canBeLeft : 1;
	std::uint32_t canBeRight : 1;
	std::uint32_t standsAfterPartner : 1;
	std::uint32_t standsBeforePartner : 1;
	std::uint32_t unused4 : 2;
	std::uint32_t isOmitted : 1;
	std::uint32_t isUnspecified : 1;
	std::uint32_t isMarked : 1;
	std::uint32_t unused9 : 1;
	std::uint32_t isGroup : 1;
	std::uint32_t isClassReplicating : 1;
	std::uint32_t unused12 : 2;
	std::uint32_t surfaceSlots : 7;
	std::uint32_t slotExpressions : 11;

	std::uint32_t members : 11;
	std::uint32_t unused11 : 5;
	std::int32_t centre : 10;
	std::uint32_t unused26 : 6;

	using CItemIds = std::span<const TObjectId>;

	bool isAnyGroup() const { return centre < 0 && GetMembers().IsEmpty(); }
	bool isEllipsed() const { return isOmitted && !(isGroup && GetMembers().IsEmpty()); }
	// Nothing without a centre.
	CItemIds leftPart() const { return centre < 0 ? CItemIds() : CItemIds(GetMembers().Ids()).first(centre); }
	CItemIds rightPart() const { return centre < 0 ? CItemIds() : CItemIds(GetMembers().Ids()).subspan(centre); }
	static int countEllipsed(CItemIds ids);
	// The members of the group that the item belongs to, else all items of the template.
	CItemIds siblings() const;
	bool standsBehind(const CEllipsisTemplateItem& other) const;

	bool allowsOther(const CGrammarValueSet& value, TGrammarCategory CMainHeader::*category) const;
	bool excludeDefault(CGrammarValueSet& value, TGrammarCategory CMainHeader::*category) const;
	bool allowsLexeme(const CGrammarValueSet& value) const;
	bool selectLexeme(CGrammarValueSet& value) const;
};
static_assert(sizeof(CEllipsisTemplateItem) == 40);

class CEllipsisTemplate : public CDictionaryRecord {
public:
	const CObjectList<CEllipsisTemplateItem>& GetItems() const
	{
		return CObjectList<CEllipsisTemplateItem>::Resolve(this, items);
	}
	std::int32_t GetQuality() const { return quality; }
	int GetLevel() const { return level; }
	std::int32_t GetNumber() const { return number; }
	std::u16string_view GetName() const;

	CUnicodeString ToString() const;

private:
	std::uint32_t items : 31;
	std::uint32_t unused0 : 1;
	std::int32_t unused4;
	std::int32_t quality;
	std::uint16_t level;
	std::uint16_t unused14;
	std::int32_t number;
};
static_assert(sizeof(CEllipsisTemplate) == 20);
