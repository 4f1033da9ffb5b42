#pragma once

#include "dictionary/grammar_values/AgreementRule.h"

class CSurfaceSlotInstance;

// Which dependents conjuncts may share: "the boy sings and dances".
class CConjunctionCommonSlotRule : public CDictionaryRecord {
public:
	std::int32_t GetQuality() const { return quality; }

	std::span<const std::uint16_t> GetSurfaceSlots() const { return ResolveList<std::uint16_t>(this, surfaceSlots); }
	bool HasKey(std::uint16_t surfaceSlot) const
	{
		return std::ranges::find(GetSurfaceSlots(), surfaceSlot) != GetSurfaceSlots().end();
	}

	bool MergesRepeatedDependents() const { return mergesRepeatedDependents; }
	// A shared dependent needs another one that the same two conjuncts share.
	bool NeedsPartnerLink() const { return needsPartnerLink; }
	// A dependent may stand between the conjuncts.
	bool AllowsInnerDependents() const { return allowsInnerDependents; }

	// Whether a conjunct may have a common child, and whether the common child may be left out in it. These leave the
	// set only such values, or answer false and leave it as it was.
	bool CheckFirstCategory(const CGrammarValueSet& set) const
	{
		return hasOther(set, &CMainHeader::CommonChildCategory);
	}
	bool CheckSecondCategory(const CGrammarValueSet& set) const
	{
		return hasOther(set, &CMainHeader::PresenceCategory);
	}
	bool ExcludeFirstCategoryDefault(CGrammarValueSet& set) const
	{
		return set.ExcludeGrammeme(defaultOf(&CMainHeader::CommonChildCategory));
	}
	bool ExcludeSecondCategoryDefault(CGrammarValueSet& set) const
	{
		return set.ExcludeGrammeme(defaultOf(&CMainHeader::PresenceCategory));
	}

private:
	std::int32_t quality;
	std::uint16_t surfaceSlots;
	std::uint16_t mergesRepeatedDependents : 1;
	std::uint16_t needsPartnerLink : 1;
	std::uint16_t allowsInnerDependents : 1;
	std::uint16_t unused : 13;

	TGrammeme defaultOf(TGrammarCategory CMainHeader::*category) const
	{
		return CGrammarCategory::GetDefaultGrammemeOf(this, category);
	}
	bool hasOther(const CGrammarValueSet& set, TGrammarCategory CMainHeader::*category) const
	{
		return set.HasOtherValuesInCategory(defaultOf(category));
	}
};
static_assert(sizeof(CConjunctionCommonSlotRule) == 8);

// What separates two conjuncts. A conjunction word is no punctuator but a child of the conjunct behind it: its rule has
// CMainHeader::GetConjunctionWordPunctuator here, and a condition on that conjunct.
class CConjunctionPunctuator : public CDictionaryRecord {
public:
	std::int32_t GetPunctuator() const { return punctuator; } // less than 32
	bool IsRequired() const { return status == 0; }
	std::int32_t GetQuality() const { return quality; }

private:
	std::int32_t punctuator;
	std::int32_t status;
	std::int32_t quality;
};
static_assert(sizeof(CConjunctionPunctuator) == 12);

// How words are coordinated. A chain of conjuncts hangs on its first one, the head; a link joins the head with a
// conjunct, and a conjunct with the next one.
class CConjunctionRule : public CDictionaryRecord {
public:
	std::int32_t GetNumber() const { return number; }
	std::int32_t GetQuality() const { return quality; }
	std::int32_t GetConjunctionType() const { return conjunctionType; } // what the conjunction means, may be undefined
	int GetStatisticsIndex() const { return statisticsIndex; }

	// The conjuncts fill one slot.
	bool IsHomogeneous() const { return isHomogeneous; }
	// "Either … or": a first part stands before an earlier conjunct.
	bool IsDouble() const { return isDouble; }
	bool RequiresCommonChild() const { return requiresCommonChild; }
	// Punctuators that belong to brackets count too.
	bool LooksAtBrackets() const { return looksAtBrackets; }

	const CObjectList<CConjunctionCommonSlotRule>& GetAllowedCommonSlotRules() const
	{
		return CObjectList<CConjunctionCommonSlotRule>::Resolve(this, allowedCommonSlotRules);
	}
	const CObjectList<CConjunctionCommonSlotRule>& GetRequiredCommonSlotRules() const
	{
		return CObjectList<CConjunctionCommonSlotRule>::Resolve(this, requiredCommonSlotRules);
	}
	// What different slots their fillers may come from.
	std::span<const std::uint16_t> GetSurfaceSlots() const { return ResolveList<std::uint16_t>(this, surfaceSlots); }
	std::span<const CConjunctionPunctuator> GetPunctuators() const
	{
		return ResolveList<CConjunctionPunctuator>(this, punctuators);
	}
	// Separators that may also stand left of the first conjunct and right of the last one, once the chain has one of
	// the rule's own between its conjuncts: "slowly, sadly, he left". A left and a right conjunct earn them as their
	// flags. Either may be undefined.
	std::int32_t GetOuterLeftSeparator() const { return outerLeftSeparator; }
	std::int32_t GetOuterRightSeparator() const { return outerRightSeparator; }

	// Between the head and a conjunct; may be missing.
	const CAgreementRule* GetHeadAgreementRule() const { return agreementRule(headAgreementRule); }
	// Conditions on the head, on a conjunct behind another one, on the first of two, and on them all; any may be
	// missing.
	const CGrammarValueExpression* GetHeadExpression() const { return expressionOf(headExpression); }
	const CGrammarValueExpression* GetConjunctExpression() const { return expressionOf(conjunctExpression); }
	const CGrammarValueExpression* GetFirstConjunctExpression() const { return expressionOf(firstConjunctExpression); }
	const CGrammarValueExpression* GetCommonExpression() const { return expressionOf(commonExpression); }

	// Whether grammar values can go together …
	bool CheckHeadConjunctAgreement(const CGrammarValueSet& head, const CGrammarValueSet& conjunct) const;
	bool CheckConjunctsAgreement(const CGrammarValueSet& first, const CGrammarValueSet& second) const;
	// … and what is left of them then. Where the answer is false a set may be narrowed in part.
	bool FilterHeadAndConjunct(CGrammarValueSet& head, CGrammarValueSet& conjunct) const;
	bool FilterHeadByConjunct(CGrammarValueSet& head, const CGrammarValueSet& conjunct) const;
	bool FilterConjunctByHead(const CGrammarValueSet& head, CGrammarValueSet& conjunct) const;
	bool FilterHead(CGrammarValueSet& head) const;
	bool FilterConjunct(CGrammarValueSet& conjunct) const;
	bool FilterConjuncts(CGrammarValueSet& first, CGrammarValueSet& second) const;

	// Conditions that some member of a chain must satisfy each: whether a set satisfies one of them, and whether every
	// one is satisfied by one of the sets.
	bool IsSatisfiedByAnyExpression(const CGrammarValueSet& set) const;
	bool SatisfiesEachExpressionByAnyGrammarValue(std::span<const CGrammarValueSet> sets) const;

	// Whether one of the rule's punctuators is in a set.
	bool HasAnyListedBit(std::uint32_t punctuatorSet) const;
	// Whether fillers of two slots may be coordinated; none for a word without a slot.
	bool AllowsSlotPair(const CSurfaceSlotInstance* a, const CSurfaceSlotInstance* b) const;

private:
	std::int32_t number;
	TObjectId headExpression;
	TObjectId conjunctExpression;
	TObjectId firstConjunctExpression; // of two conjuncts
	TObjectId commonExpression;
	std::int32_t chainExpressions;
	TObjectId headAgreementRule;
	TObjectId conjunctAgreementRule;
	std::int32_t quality;
	std::int32_t conjunctionType;
	std::uint16_t statisticsIndex;
	std::uint16_t unused42;
	std::uint32_t isHomogeneous : 1;
	std::uint32_t isDouble : 1;
	std::uint32_t requiresCommonChild : 1;
	std::uint32_t looksAtBrackets : 1;
	std::uint32_t unused44 : 28;
	std::int32_t allowedCommonSlotRules;
	std::int32_t requiredCommonSlotRules;
	std::int32_t surfaceSlots;
	std::int32_t punctuators;
	std::int32_t outerLeftSeparator;
	std::int32_t outerRightSeparator;

	const CGrammarValueExpression* expressionOf(TObjectId id) const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, id);
	}
	bool test(TObjectId expression, const CGrammarValueSet& set) const
	{
		return CGrammarValueExpression::IsSatisfied(expressionOf(expression), set);
	}
	bool filter(TObjectId expression, CGrammarValueSet& set) const
	{
		return CGrammarValueExpression::Filter(expressionOf(expression), set);
	}
	const CAgreementRule* agreementRule(TObjectId rule) const { return ResolveObjectId<CAgreementRule>(this, rule); }
	const CObjectList<CGrammarValueExpression>& getChainExpressions() const
	{
		return CObjectList<CGrammarValueExpression>::Resolve(this, chainExpressions);
	}
	bool hasSurfaceSlot(std::uint16_t slot) const;

	static void checkLayout()
	{
		static_assert(offsetof(CConjunctionRule, headAgreementRule) == 24);
		static_assert(offsetof(CConjunctionRule, allowedCommonSlotRules) == 48);
		static_assert(offsetof(CConjunctionRule, punctuators) == 60);
	}
};
static_assert(sizeof(CConjunctionRule) == 72);
