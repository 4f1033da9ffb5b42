#pragma once

#include "dictionary/grammar_values/AgreementRule.h"

class CControlPath;
class CSemanticClass;

// "He wants to leave": nothing in the text fills the subject of "leave", but "he" controls it. These rules of a surface
// slot say which constituent may be the controller of such a position, along which path it is found, and what the
// grammar values of the controller and of the proform, which stands in the position, must be.

// One kind of controller.
class CSlotControlRuleVariant : public CDictionaryRecord {
public:
	enum class TProformType {
		Pronoun,    // a pronoun of the text
		Proform,    // an empty word, put into the position
		Constituent // any constituent of the text
	};
	TProformType GetProformType() const { return static_cast<TProformType>(proformType); }
	std::int32_t GetProformClassNumber() const { return proformClass; } // may be undefined
	const CSemanticClass* GetProformClass() const;
	// Those of its categories that matter for the meaning.
	std::span<const TGrammarCategory> GetProformSemanticGrammarCategories() const
	{
		return ResolveList<TGrammarCategory>(this, proformSemanticCategories);
	}

	const CDictionaryBitSet& GetPossibleControllerSlots() const
	{
		return CDictionaryBitSet::Resolve(this, possibleControllerSlots);
	}
	bool IsOwnerController() const { return isOwnerController; }
	bool IsFillerController() const { return isFillerController; }
	bool ControllerCanBeLeft() const { return controllerCanBeLeft; }
	bool ControllerCanBeRight() const { return controllerCanBeRight; }
	bool AllowsAdjacentController() const { return allowsAdjacentController; }
	// From the slot to the proform, and from there to the controller if it is elsewhere.
	const CControlPath& GetPath() const { return *ResolveReference<CControlPath>(this, path); }
	const CControlPath* GetPathToController() const
	{
		return ResolveOptionalReference<CControlPath>(this, pathToController);
	}

	bool IsRequired() const { return isRequired; }
	bool IsNotRequiredIfPositionFilled() const { return isNotRequiredIfPositionFilled; }
	bool IsForEllipsis() const { return isForEllipsis; }
	bool IsMovement() const { return isMovement; }
	bool CanBeSynthesizedInPlaceOfAnaphoric() const { return canBeSynthesizedInPlaceOfAnaphoric; }
	std::int32_t GetQuality() const { return quality; }
	bool ShouldUseInSynthesis() const { return shouldUseInSynthesis; }

	// Conditions; any of them may be missing. The owner is the word that opens the slot.
	const CGrammarValueExpression* GetControllerExpression() const { return expression(controllerExpression); }
	const CGrammarValueExpression* GetProformExpression() const { return expression(proformExpression); }
	const CGrammarValueExpression* GetOwnerExpression() const { return expression(ownerExpression); }
	const CGrammarValueExpression* GetOwnerExpressionForRequiredControl() const
	{
		return expression(ownerExpressionForRequiredControl);
	}
	const CGrammarValueExpression* GetFillerExpressionForRequiredControl() const
	{
		return expression(fillerExpressionForRequiredControl);
	}
	// The proform takes the controller's grammar value: there is no rule for their agreement then.
	bool HaveTheSameGrammarValue() const { return haveTheSameGrammarValue; }
	const CAgreementRule* GetAgreementRule() const
	{
		return haveTheSameGrammarValue ? nullptr : ResolveObjectId<CAgreementRule>(this, agreementRule);
	}

	bool TestControllerGrammarValue(const CGrammarValueSet& controller) const;
	bool TestProformGrammarValue(const CGrammarValueSet& proform) const;
	bool CheckGrammarValues(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const;
	// These narrow sets to the values that fit. Where the answer is false they may be narrowed in part.
	bool RestrictProformGrammarValue(CGrammarValueSet& proform) const;
	bool RestrictProformGrammarValueByController(CGrammarValueSet& proform, const CGrammarValueSet& controller) const;
	bool RestrictControllerGrammarValue(const CGrammarValueSet& proform, CGrammarValueSet& controller) const;
	bool RestrictGrammarValues(CGrammarValueSet& proform, CGrammarValueSet& controller) const;

	// Whether the position must have a controller, given its owner and its filler.
	bool IsControlRequired(const CGrammarValueSet& owner, const CGrammarValueSet& filler) const;

private:
	std::int32_t proformClass;
	TObjectId controllerExpression;
	TObjectId proformExpression;
	TObjectId ownerExpression;
	TObjectId ownerExpressionForRequiredControl;
	TObjectId fillerExpressionForRequiredControl;
	std::int32_t quality;
	TObjectId agreementRule;

	std::uint32_t haveTheSameGrammarValue : 1;
	std::uint32_t path : 25;
	std::uint32_t isMovement : 1;
	std::uint32_t isRequired : 1;
	std::uint32_t isOwnerController : 1;
	std::uint32_t isFillerController : 1;
	std::uint32_t proformType : 2;

	std::uint16_t proformSemanticCategories;
	std::uint16_t possibleControllerSlots;

	std::uint32_t shouldUseInSynthesis : 1;
	std::uint32_t controllerCanBeLeft : 1;
	std::uint32_t controllerCanBeRight : 1;
	std::uint32_t isForEllipsis : 1;
	std::uint32_t allowsAdjacentController : 1;
	std::uint32_t isNotRequiredIfPositionFilled : 1;
	std::uint32_t canBeSynthesizedInPlaceOfAnaphoric : 1;
	std::uint32_t pathToController : 25;

	const CGrammarValueExpression* expression(TObjectId id) const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, id);
	}
	bool canStandInPosition(const CGrammarValueSet& proform) const;
	bool excludeControlGrammeme(CGrammarValueSet& proform) const;
	bool takeControllerExpression(CGrammarValueSet& proform) const;
};
static_assert(sizeof(CSlotControlRuleVariant) == 44);

// The variants by priority; there is at least one. The first one speaks for the rule.
class CSlotControlRule : public CObjectList<CSlotControlRuleVariant> {
public:
	bool IsRequired() const { return first().IsRequired(); }
	bool IsForEllipsis() const { return first().IsForEllipsis(); }
	bool IsMovement() const { return first().IsMovement(); }

private:
	const CSlotControlRuleVariant& first() const { return *(*this)[0]; }
};

// What constituents below or above a filler must be.
class CSlotCheckDescendantRule : public CDictionaryRecord {
public:
	enum class TCheckType { AllChildren, ChildExistence, ParentExistence };

	TCheckType GetCheckType() const { return static_cast<TCheckType>(checkType); }
	bool ShouldTraceNonTreeLinks() const { return shouldTraceNonTreeLinks; }
	// Either may be missing.
	const CGrammarValueExpression* GetDescendantExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, descendantExpression);
	}
	const CControlPath* GetPath() const { return ResolveOptionalReference<CControlPath>(this, path); }

private:
	TObjectId descendantExpression;
	std::uint16_t path;
	std::uint8_t checkType : 2;
	std::uint8_t shouldTraceNonTreeLinks : 1;
	std::uint8_t unused : 5;
};
static_assert(sizeof(CSlotCheckDescendantRule) == 8);

// The debug log.
void WriteSlotControlRule(CXmlLog& log, const CSlotControlRule* rule, std::u16string_view title = u"ControlRule");
void WriteSlotControlRuleVariant(CXmlLog& log, const CSlotControlRuleVariant& variant);
void WritePossibleControllerSlots(CXmlLog& log, const CSlotControlRuleVariant& variant);
void WriteCheckDescendantRule(CXmlLog& log, const CSlotCheckDescendantRule* rule);
