#pragma once

#include "base/Containers.h"
#include "base/DynamicBitSet.h"
#include "foundation/FixedPoint.h"

class CGenericConstituent;
class CGenericModel;
class CGrammarValueExpression;
class CGrammarValueSet;
class CQualityCalculator;
class CSlotCheckDescendantRule;
class CSlotControlRuleVariant;
class CSurfaceSlotInstance;

// Where the constituents that a rule speaks of may lie, in logical positions, and whether that may still grow.
struct CRoughControlRange {
	int Begin;
	int End;
	bool IsLeftOpen = true;
	bool IsRightOpen = true;
};

// Some slots need more than their filler: a controller for its omitted subject, a question word somewhere below it.
// This asks, while nothing is settled yet, whether the rough graph has anything that could serve. Every graph has one.
class CRoughControlChecker {
public:
	using CDescendantRules = std::span<const CSlotCheckDescendantRule* const>;
	enum class TRuleKind { AllChildren, Existence };
	struct CDescendantRuleKey {
		const CGenericModel* Model;
		const CGrammarValueExpression* Condition;
		TRuleKind Kind;

		bool operator==(const CDescendantRuleKey&) const = default;
		struct CHash {
			std::size_t operator()(const CDescendantRuleKey& key) const
			{
				const std::size_t model = reinterpret_cast<std::size_t>(key.Model);
				return (model * 32 + reinterpret_cast<std::size_t>(key.Condition)) * 32 + static_cast<int>(key.Kind);
			}
		};
	};

	bool IsDisabled = false; // then it accepts everything, at no cost
	// By descendant rule or variant of a control rule: the constituents that are known to fail it.
	CHashMap<const void*, CDynamicBitSet> FailedCandidates;
	CHashMap<CDescendantRuleKey, CArray<const CSlotCheckDescendantRule*>, CDescendantRuleKey::CHash>
		DescendantRuleCache;

	// When models or constituents have narrowed.
	void ClearCaches()
	{
		FailedCandidates.clear();
		DescendantRuleCache.clear();
	}

	// May the child fill the slot, as far as the slot's rules go, and those of the parent's forms if they are asked
	// for?
	enum class TParentRules { Skip, Check };
	bool CheckControl(const CGenericConstituent& parent, const CGrammarValueSet& parentValue,
	                  const CSurfaceSlotInstance& slot, const CGenericConstituent& child,
	                  const CGrammarValueSet& childValue, CRoughControlRange range, TParentRules parentRules);
	// The same before there are constituents.
	bool CheckModelControl(const CGenericModel& model, const CSurfaceSlotInstance& slot) const;
	// The rules about all children of a filler, for one of them.
	bool CheckGrandchildRules(const CGenericConstituent& parent, const CSurfaceSlotInstance& slot,
	                          const CGenericConstituent& child, const CGenericConstituent& grandchild,
	                          const CSurfaceSlotInstance& grandchildSlot);
	// Of the best variant of the slot's control rule.
	enum class TEmergencyPenalty { Without, With };
	CQuality CalculateControlQuality(const CGenericConstituent& parent, const CGrammarValueSet& parentValue,
	                                 const CSurfaceSlotInstance& slot, const CGenericConstituent& child,
	                                 TEmergencyPenalty penalty) const;
	// What the dictionary says, unless the options replace it.
	static CQuality GetVariantQuality(const CQualityCalculator& calculator, const CSlotControlRuleVariant& variant);

	// The rules that a model can't escape as the filler of a slot: all its forms that are left in a level have them.
	CDescendantRules GetDescendantRules(const CGenericModel& model, const CSurfaceSlotInstance& slot, TRuleKind kind);
};
