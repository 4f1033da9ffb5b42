#pragma once

#include "dictionary/grammar_values/AgreementRule.h"
#include "dictionary/words/Lexeme.h"

class CEllipsisTemplate;

// "She drinks tea and he coffee": the second clause lacks its verb, which is restored from the first. A template
// describes such a construction as a row of items: conditions on single constituents. A group stands for a constituent
// whose core is left out, and its members for the children around that centre. An ellipted item is a child that is left
// out altogether. A word of the text may have members too, of any of these kinds.
//
// An item may have a partner, the constituent that it repeats; their grammar values must agree.
class CEllipsisTemplateItem : public CDictionaryRecord {
public:
	// Any of these may be missing.
	const CLexeme* GetLexeme() const;
	std::span<const std::int32_t> GetClasses() const { return ResolveList<std::int32_t>(this, classes); } // ascending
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
	// The item must find a constituent; others may be skipped.
	bool IsObligatory() const { return isObligatory; }
	bool IsRepeatable() const { return isRepeatable; }
	// A match is better if it has this member.
	bool IsPreferred() const { return isPreferred; }
	// The constituent hangs on that of its parent item by an ordinary link, which is there without the template.
	bool IsSlotChild() const { return isSlotChild; }
	// The constituent is all that stands inside a construction in brackets.
	bool NeedsBracketedParent() const { return needsBracketedParent; }
	// What may stand where the core is left out: a set of punctuators.
	std::uint32_t GetPunctuators() const { return punctuators; }

	// The core of the constituent is not in the text: the item is a group or is ellipted.
	bool HasOmittedCore() const { return hasOmittedCore; }
	bool IsGroup() const { return hasOmittedCore && !GetMembers().IsEmpty(); }
	bool IsEllipted() const { return hasOmittedCore && GetMembers().IsEmpty(); }
	bool IsRequiredInText() const { return isObligatory && !IsEllipted(); }

	// The constituent is a conjunct: behind another one, before another one, and in one surface slot with that.
	bool NeedsPreviousConjunct() const { return needsPreviousConjunct; }
	bool NeedsNextConjunct() const { return needsNextConjunct; }
	bool NeedsPreviousConjunctInSameSlot() const { return needsPreviousConjunctInSameSlot; }
	bool NeedsNextConjunctInSameSlot() const { return needsNextConjunctInSameSlot; }

	// What the constituent has in common with its partner. It means the same thing, not only one of the same class; …
	bool IsClassReplicating() const { return isClassReplicating; }
	// … it is the same word; it fills the same surface slot.
	bool NeedsSameLexeme() const { return needsSameLexeme; }
	bool NeedsSameSlot() const { return needsSameSlot; }

	// The surface slots that the constituent may fill, ascending; none: any slot. Each may have an expression of its
	// own.
	std::span<const std::uint16_t> GetSurfaceSlots() const { return ResolveList<std::uint16_t>(this, surfaceSlots); }
	const CObjectList<CGrammarValueExpression>& GetSlotExpressions() const
	{
		return CObjectList<CGrammarValueExpression>::Resolve(this, slotExpressions);
	}
	// Whether a constituent with this value may fill that one.
	bool AcceptsGrammarValueInSlot(std::uint16_t surfaceSlot, const CGrammarValueSet& value) const;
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
	// "Ellipsed" items, here and below, are those that an ellipsis leaves behind: obligatory ones that stand in the
	// text.
	bool HasEllipsedItemBefore() const;
	bool HasEllipsedItemAfter() const;
	int CountEllipsedBefore() const;
	int CountEllipsedAfter() const;
	// How many words of the text the item needs at least.
	int CountEllipsedPositions() const;
	// Whether a preferred member is there.
	bool HasFlaggedMemberBefore() const;
	bool HasFlaggedMemberAfter() const;
	const CEllipsisTemplateItem* FindFirstEllipsedMemberBeforeCentre() const;
	const CEllipsisTemplateItem* FindLastEllipsedMemberAfterCentre() const;

	// The words needed between the item and the end of its side; -1 where it can't stand on that side.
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
	bool FilterGrammarValueByPartner(CGrammarValueSet& value, const CGrammarValueSet& partnerValue) const;
	bool RestrictGrammarValuePair(CGrammarValueSet& value, CGrammarValueSet& partnerValue) const; // both
	bool RestrictPartnerGrammarValue(const CGrammarValueSet& value, CGrammarValueSet& partnerValue) const;

	CUnicodeString ToString() const;

private:
	std::int32_t lexeme;
	std::int32_t classes;
	TObjectId expression;
	TObjectId agreementRule;
	TObjectId partner;
	TObjectId ownerTemplate;
	TObjectId parentGroup;
	std::uint32_t punctuators;

	std::uint32_t canBeLeft : 1;
	std::uint32_t canBeRight : 1;
	std::uint32_t needsPreviousConjunct : 1;
	std::uint32_t needsNextConjunct : 1;
	std::uint32_t needsPreviousConjunctInSameSlot : 1;
	std::uint32_t needsNextConjunctInSameSlot : 1;
	std::uint32_t isObligatory : 1;
	std::uint32_t isRepeatable : 1;
	std::uint32_t isPreferred : 1;
	std::uint32_t isSlotChild : 1;
	std::uint32_t hasOmittedCore : 1;
	std::uint32_t isClassReplicating : 1;
	std::uint32_t needsSameLexeme : 1;
	std::uint32_t needsSameSlot : 1;
	std::uint32_t surfaceSlots : 7;
	std::uint32_t slotExpressions : 11;

	std::uint32_t members : 11;
	std::uint32_t needsBracketedParent : 1;
	std::uint32_t unused12 : 4;
	std::int32_t centre : 10;
	std::uint32_t unused26 : 6;

	using CItemIds = std::span<const TObjectId>;

	bool isAnyGroup() const { return centre < 0 && GetMembers().IsEmpty(); }
	// Nothing without a centre.
	CItemIds leftPart() const { return centre < 0 ? CItemIds() : CItemIds(GetMembers().Ids()).first(centre); }
	CItemIds rightPart() const { return centre < 0 ? CItemIds() : CItemIds(GetMembers().Ids()).subspan(centre); }
	static int countRequiredInText(CItemIds ids);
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
	// Templates are tried level by level; the dictionary lists them in this order.
	int GetLevel() const { return level; }
	bool ShouldUseInSynthesis() const { return shouldUseInSynthesis; }
	std::int32_t GetNumber() const { return number; }
	std::u16string_view GetName() const;

	CUnicodeString ToString() const;

private:
	std::uint32_t items : 31;
	std::uint32_t unused0 : 1;
	std::uint32_t shouldUseInSynthesis : 1;
	std::uint32_t unused4 : 31;
	std::int32_t quality;
	std::uint16_t level;
	std::uint16_t unused14;
	std::int32_t number;
};
static_assert(sizeof(CEllipsisTemplate) == 20);
