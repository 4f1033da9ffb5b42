#pragma once

#include "dictionary/file/ObjectList.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"

#include <ranges>

// How the grammar values of two related words or constituents must match: a head (a parent, a controller) and its
// dependent (a child, a proform, a conjunct). Every group of a rule must find a variant that fits.

// The categories in which both sides share a value, and a condition on each side.
class CAgreementRuleVariant : public CDictionaryRecord {
public:
	// A rare variant counts only where no regular one fits, for those who ask.
	bool IsRare() const { return isRare; }
	std::span<const TGrammarCategory> GetCategories() const
	{
		return ElementsOf(ResolveOptionalReference<CCountedArray<TGrammarCategory>>(this, categories));
	}
	// Either may be missing.
	const CGrammarValueExpression* GetHeadExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, headExpression);
	}
	const CGrammarValueExpression* GetDependentExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, dependentExpression);
	}

	bool IsSatisfied(const CGrammarValueSet& head, const CGrammarValueSet& dependent) const;
	// These narrow sets to what the variant allows. Where the answer is false they may be narrowed in part.
	bool RestrictBoth(CGrammarValueSet& head, CGrammarValueSet& dependent) const;
	bool RestrictHead(CGrammarValueSet& head, const CGrammarValueSet& dependent) const;
	bool RestrictDependent(const CGrammarValueSet& head, CGrammarValueSet& dependent) const;

private:
	std::int32_t categories : 31; // a reference
	bool isRare : 1;
	TObjectId headExpression;
	TObjectId dependentExpression;

	bool expressionsHold(const CGrammarValueSet& head, const CGrammarValueSet& dependent) const;
};
static_assert(sizeof(CAgreementRuleVariant) == 12);

// Variants by priority.
using CAgreementRuleVariantGroup = CObjectList<CAgreementRuleVariant>;

class CAgreementRule : public CDictionaryRecord {
public:
	// A rule without groups is satisfied by everything and narrows nothing.
	bool IsEmpty() const { return groupReferences().empty(); }
	auto GetGroups() const
	{
		return std::views::transform(
			groupReferences(), [this](std::int32_t reference) -> auto& {
				return *ResolveReference<CAgreementRuleVariantGroup>(this, reference);
			});
	}
	std::span<const TGrammarCategory> GetParentCategories() const
	{
		return ElementsOf(ResolveOptionalReference<CCountedArray<TGrammarCategory>>(this, parentCategories));
	}

	bool HasRareVariants() const;
	bool IsSatisfied(const CGrammarValueSet& head, const CGrammarValueSet& dependent) const;
	bool IsSatisfiedByRegularVariants(const CGrammarValueSet& head, const CGrammarValueSet& dependent) const;
	bool IsSatisfiedAllowingRare(const CGrammarValueSet& head, const CGrammarValueSet& dependent, bool& usesRare) const;
	// Every variant that fits, up to the first group that has none.
	bool CollectAgreeingVariants(CArray<const CAgreementRuleVariant*>& variants, const CGrammarValueSet& head,
	                             const CGrammarValueSet& dependent) const;
	// Whether one side could agree with something.
	bool CheckHeadGrammarValue(const CGrammarValueSet& head) const;
	bool CheckDependentGrammarValue(const CGrammarValueSet& dependent) const;

	// These narrow sets to the values that some variant of every group allows. Where the answer is false a set may be
	// narrowed in part if the rule has a single group; otherwise it is left as it was.
	bool RestrictGrammarValuePair(CGrammarValueSet& head, CGrammarValueSet& dependent) const;
	bool FilterGrammarValue(CGrammarValueSet& head, const CGrammarValueSet& dependent) const;
	bool FilterDependentGrammarValue(const CGrammarValueSet& head, CGrammarValueSet& dependent) const;
	bool FilterDependentByExpressions(CGrammarValueSet& dependent) const;

private:
	std::uint16_t groups;           // a reference to references, which count from the rule too
	std::uint16_t parentCategories; // a reference

	std::span<const std::int32_t> groupReferences() const
	{
		return ElementsOf(ResolveOptionalReference<CCountedArray<std::int32_t>>(this, groups));
	}
	template <class TFits>
	bool everyGroupHas(TFits fits) const;
	template <class TTarget, class TNarrow>
	bool narrow(TTarget& target, TNarrow narrowByVariant) const;
};
static_assert(sizeof(CAgreementRule) == 4);

// The debug log.
void WriteAgreementRule(CXmlLog& log, const CAgreementRule* rule);
void WriteAgreementVariantGroup(CXmlLog& log, const CAgreementRuleVariantGroup& group);
void WriteAgreementVariant(CXmlLog& log, const CAgreementRuleVariant* variant);
// The variants that agree for a pair; nothing for a rule without groups or where a set is null.
void WriteAgreementRuleMatch(CXmlLog& log, const CAgreementRule* rule, const CGrammarValueSet& head,
                             const CGrammarValueSet& dependent);
