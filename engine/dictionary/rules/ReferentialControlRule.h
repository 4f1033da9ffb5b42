#pragma once

#include "dictionary/rules/AnaphoraRule.h"

class CControlPath;

// How a proform and its controller stand in the tree: the paths from both up to the node where they meet.
class CReferentialControlCondition : public CDictionaryRecord {
public:
	// Any of these may be missing.
	const CGrammarValueExpression* GetNodeCondition() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, nodeCondition);
	}
	const CControlPath* GetControllerPath() const { return ResolveObjectId<CControlPath>(this, controllerPath); }
	const CControlPath* GetProformPath() const { return ResolveObjectId<CControlPath>(this, proformPath); }

private:
	std::int32_t unused;
	TObjectId nodeCondition;
	TObjectId controllerPath;
	TObjectId proformPath;
};
static_assert(sizeof(CReferentialControlCondition) == 16);

// One way to find what a pronoun refers to.
class CReferentialControlRuleVariant : public CAnaphoraRule {
public:
	std::int32_t GetQuality() const { return quality; }

	// A link must meet one of these …
	std::span<const CReferentialControlCondition> GetLinkConditions() const
	{
		return ResolveList<CReferentialControlCondition>(this, linkConditions);
	}
	// … and none of these.
	std::span<const CReferentialControlCondition> GetAnalysisRestrictions() const
	{
		return ResolveList<CReferentialControlCondition>(this, analysisRestrictions);
	}

	// The controller may stand in an earlier sentence.
	bool AllowsExternalControllers() const { return allowsExternalControllers; }
	bool ControllerMayPrecede() const { return controllerMayPrecede; }
	bool ControllerMayFollow() const { return controllerMayFollow; }
	// It may be coordinated with the proform.
	bool IgnoresSeries() const { return ignoresSeries; }
	// Both mean the same thing ("it"), not only things of one kind ("one").
	bool IsCoreferential() const { return isCoreferential; }

private:
	std::int32_t quality;
	std::int32_t linkConditions;
	std::int32_t analysisRestrictions;
	std::uint32_t allowsExternalControllers : 1;
	std::uint32_t controllerMayPrecede : 1;
	std::uint32_t controllerMayFollow : 1;
	std::uint32_t ignoresSeries : 1;
	std::uint32_t unused4 : 1;
	std::uint32_t isCoreferential : 1;
	std::uint32_t unused6 : 26;
};
static_assert(sizeof(CReferentialControlRuleVariant) == 36);

class CReferentialControlRule : public CObjectList<CReferentialControlRuleVariant> {};
