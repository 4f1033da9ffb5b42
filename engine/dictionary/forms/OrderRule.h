#pragma once

#include "dictionary/forms/SurfaceSlot.h"

// The order in which the children of a word may stand. A paradigm has some order rules. A rule has a list of items for
// each side of the core, in the order of the text, and an item has an element: a tree whose leaves are slots.

class COrderElement;

// Bit i stands for rule i of a paradigm.
using TOrderRuleMask = std::uint32_t;

// A slot, a variable or a nested element inside an order element.
class COrderElementMember : public CDictionaryRecord {
public:
	enum class TKind { Slot, Variable, NestedElement, Invalid };

	TKind GetKind() const { return static_cast<TKind>(kind); }
	// One of these, by the kind.
	std::uint16_t GetSlotNumber() const { return number; }
	std::uint16_t GetVariableNumber() const { return number; }
	int GetNestedIndex() const { return number; }

	// On the parent, and on the children that the member takes; either may be missing.
	const CGrammarValueExpression* GetCondition() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, condition);
	}
	const CGrammarValueExpression* GetRestriction() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, restriction);
	}
	// Counts for each child that the member takes.
	CQuality GetWeight() const { return CQuality(weight); }

private:
	std::uint32_t kind : 2;
	std::uint32_t number : 16;
	std::uint32_t unused : 14;
	TObjectId condition;
	TObjectId restriction;
	std::int32_t weight;
};
static_assert(sizeof(COrderElementMember) == 16);

// Members, and how they may follow each other.
class COrderElement : public CDictionaryRecord {
public:
	// A damaged dictionary may have other kinds.
	enum class TKind {
		OrderedSelection, // any of the members, in their order
		Sequence,         // all of them, in their order
		FreeGroup,        // any of them, in any order
		RepeatableChoice  // one of them, and one more for each conjunct
	};

	TKind GetKind() const { return static_cast<TKind>(kind); }
	const CObjectList<COrderElementMember>& GetMembers() const
	{
		return CObjectList<COrderElementMember>::Resolve(this, members);
	}
	// What one of its members of that kind stands for.
	const COrderElement& GetNestedElement(const COrderElementMember& member) const
	{
		return *CObjectList<COrderElement>::Resolve(this, nestedElements)[member.GetNestedIndex()];
	}

private:
	std::uint32_t kind : 3;
	std::uint32_t unused : 11;
	std::uint32_t members : 8;
	std::uint32_t nestedElements : 10;
};
static_assert(sizeof(COrderElement) == 4);

// An element with a number, which many rules may use. A slot lists the variables that can hold it.
class CLinearOrderVariable : public CDictionaryRecord {
public:
	// Of the dictionary that any record belongs to.
	static const CLinearOrderVariable& Get(const void* owner, std::uint16_t variable)
	{
		return *CMainHeader::FindObject<CLinearOrderVariable>(owner, &CMainHeader::LinearOrderVariables, variable);
	}

	const COrderElement& GetElement() const { return *ResolveObjectId<COrderElement>(this, element); }

private:
	TObjectId element;
};

// One place on a side of the core.
class COrderItem : public CDictionaryRecord {
public:
	bool IsObligatory() const { return isObligatory; }
	// The children in this place get it; may be undefined.
	TGrammeme GetPositionGrammeme() const { return positionGrammeme; }
	const COrderElement& GetElement() const { return *ResolveObjectId<COrderElement>(this, element); }
	// On the parent; may be missing.
	const CGrammarValueExpression* GetCondition() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, condition);
	}
	// All that the element can hold: without one of them there is no need to try it.
	const CDictionaryBitSet& GetGateSlots() const { return CDictionaryBitSet::Resolve(this, gateSlots); }

private:
	std::uint16_t isObligatory : 1;
	std::uint16_t unused : 15;
	TGrammeme positionGrammeme;
	TObjectId element;
	TObjectId condition;
	std::uint16_t gateSlots;
	std::uint16_t unused14;
};
static_assert(sizeof(COrderItem) == 16);

// The places on one side of the core, in the order of the text.
using CSideExpression = CObjectList<COrderItem>;

// An order rule: one order in which the children of a word may stand, and the condition on the word.
class CCommunicativeForm : public CDictionaryRecord {
public:
	using TSide = CSurfaceSlot::TSide;

	// May be missing.
	const CGrammarValueExpression* GetExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, expression);
	}
	// Before statistics have their say.
	CQuality GetQuality() const { return CQuality(quality); }
	const CSideExpression& GetSideExpression(TSide side) const
	{
		return CSideExpression::Resolve(this, side == TSide::Left ? leftExpression : rightExpression);
	}
	// The slots that have a place there. A word that stands next to the constituent on that side could fill them where
	// it is, so it hasn't moved out of them.
	const CDictionaryBitSet& GetSlots(TSide side) const
	{
		return CDictionaryBitSet::Resolve(this, side == TSide::Left ? leftSlots : rightSlots);
	}

private:
	TObjectId expression;
	std::int32_t unused4;
	std::int32_t quality;
	std::uint16_t leftExpression;
	std::uint16_t unused14;
	std::uint16_t rightExpression;
	std::uint16_t leftSlots;
	std::uint16_t unused20;
	std::uint16_t rightSlots;
};
static_assert(sizeof(CCommunicativeForm) == 24);

// The order rules of a syntactic paradigm.
class CCommunicativeParadigm : public CDictionaryRecord {
public:
	static constexpr int MaxFormCount = std::numeric_limits<TOrderRuleMask>::digits;

	const CObjectList<CCommunicativeForm>& GetForms() const
	{
		const auto& list = CObjectList<CCommunicativeForm>::Resolve(this, forms);
		Verify(list.Count() <= MaxFormCount, "a paradigm has more than 32 order rules");
		return list;
	}

private:
	std::int32_t unused;
	std::int32_t forms;
};
static_assert(sizeof(CCommunicativeParadigm) == 8);
