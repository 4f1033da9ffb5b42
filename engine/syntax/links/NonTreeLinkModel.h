#pragma once

#include "dictionary/rules/SlotControlRule.h"
#include "dictionary/rules/StateSet.h"

class CConjunctionCommonSlotRule;
class CEllipsisTemplateItem;
class CReferentialControlRuleVariant;
class CSurfaceSlotInstance;

// A link outside the tree joins a proform, a position whose content comes from elsewhere, with its controller: an empty
// subject, a pronoun, a word left out, a dependent that conjuncts share. Its model names the rule of the dictionary
// that allows the link, and answers all that depends on this rule. Analysis and synthesis use the same models.

enum class TNonTreeLinkType {
	StructControl,
	StructControlForEllipsis,
	Movement,
	Anaphoric,
	Elliptic,
	CommonChild,
	AnaphoricEntity,
	Unknown // a link without a model
};

std::u16string_view GetNonTreeLinkTypeName(::TNonTreeLinkType type);

// A running number that a constituent shares with its copies.
using TConstituentIdentity = std::uint64_t;
inline constexpr TConstituentIdentity NoConstituentIdentity = 0;

class CNonTreeLinkModel : public CManaged {
public:
	enum class TOrigin { Analysis, Synthesis };
	enum class TCompatibility { ByRule, ByClassReplication };
	using TControllerKind = CSlotControlRuleVariant::TProformType;

	virtual ~CNonTreeLinkModel() = default;
	// On the current memory manager.
	virtual CNonTreeLinkModel* Clone() const = 0;

	virtual ::TNonTreeLinkType GetModelType() const = 0;
	// The model as one of the classes below; none if it is of another.
	template <class TModel>
	const TModel* As() const
	{
		return TModel::Serves(GetModelType()) ? static_cast<const TModel*>(this) : nullptr;
	}

	// Whether the proform may stand in a surface slot.
	virtual bool HasRuleForKey(std::uint16_t surfaceSlot) const = 0;

	// Whether grammar values fit the rule …
	virtual bool CheckControllerGrammarValue(const CGrammarValueSet& controller) const = 0;
	virtual bool CheckProformGrammarValue(const CGrammarValueSet& proform) const = 0;
	virtual bool CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const = 0;
	// … and what is left of them then. Where the answer is false a set may be narrowed in part.
	virtual bool RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const = 0;
	virtual bool RestrictControllerGrammarValue(const CGrammarValueSet& proform,
	                                            CGrammarValueSet& controller) const = 0;
	virtual bool RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const = 0;

	// Between controller and proform; may be missing.
	virtual const CAgreementRule* GetAgreementRule() const { return nullptr; }
	// Whether the two ends may agree in a rare way, and whether they do so in a regular one.
	bool HasExtraCondition() const;
	bool CheckExtraCondition(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const;

	// The classes that the rule names for the proform: one, or the numbers of several.
	virtual const CSemanticClass* GetRuleOwner() const { return nullptr; }
	virtual std::span<const std::int32_t> GetRuleObjectList() const { return {}; }
	// Whichever of them there is. Synthesis needs words: for it each class is followed by those that may stand for it,
	// and classes without lexemes are left out.
	void CollectRuleObjects(CArray<const CSemanticClass*>& classes) const;
	// The grammatical categories of the proform that matter for the meaning.
	virtual std::span<const TGrammarCategory> GetRuleCategoryList() const { return {}; }

	// Whether two links are made for the same position.
	virtual bool IsEqual(const CNonTreeLinkModel& other) const = 0;
	// Whether they are of one sort, wherever they stand.
	virtual bool IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility compatibility) const = 0;

	// What stands in the position of the proform.
	virtual TControllerKind GetControllerKind() const = 0;
	// The proform has the class of its controller.
	virtual bool IsClassReplicating() const { return true; }
	// Both mean the same thing in the world.
	virtual bool IsCoreferentialLink() const { return IsClassReplicating(); }
	virtual bool ControllerAndProformHaveTheSameGrammarValue() const { return false; }
	// The controller is some dependent, and not the word that opens the slot of the rule.
	virtual bool IsRuleFlag28Clear() const { return false; }
	// The slots that are filled at the controller count as filled at the proform.
	virtual bool HasRuleFlagB() const { return false; }
	// The controller itself belongs in the position, but stands elsewhere.
	virtual bool IsMovementLike() const { return false; }
	// The controller of an empty word is the filler of the rule's slot, or another child of the slot's owner.
	virtual bool HasShortControllerPath() const { return false; }

	virtual const CSemanticDictionary& GetDictionary() const = 0;
	virtual CUnicodeString GetDisplayName() const = 0;

protected:
	explicit CNonTreeLinkModel(TOrigin origin) : origin(origin) {}
	CNonTreeLinkModel(const CNonTreeLinkModel&) = default;

private:
	const TOrigin origin;
};

// "He wants to leave", "what did he say": control and movement by the rule of a surface slot.
class CSlotControlModel final : public CNonTreeLinkModel {
public:
	const TConstituentIdentity RuleOwnerIdentity; // has the slot
	const CSurfaceSlotInstance* const RuleSlot;
	const CSlotControlRuleVariant& RuleVariant;
	const TConstituentIdentity RuleSlotFillerIdentity;
	// Where a walk along the variant's path begins. Synthesis lets copies begin further on.
	CStateSet StartStates;

	CSlotControlModel(TOrigin origin, TConstituentIdentity ruleOwner, const CSurfaceSlotInstance* ruleSlot,
	                  const CSlotControlRuleVariant& ruleVariant,
	                  TConstituentIdentity ruleSlotFiller = NoConstituentIdentity);

	static bool Serves(::TNonTreeLinkType type) { return type <= ::TNonTreeLinkType::Movement; }
	CSlotControlModel* Clone() const override { return new CSlotControlModel(*this); }
	::TNonTreeLinkType GetModelType() const override;

	bool HasRuleForKey(std::uint16_t surfaceSlot) const override;
	bool CheckControllerGrammarValue(const CGrammarValueSet& controller) const override;
	bool CheckProformGrammarValue(const CGrammarValueSet& proform) const override;
	bool CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const override;
	bool RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const override;
	bool RestrictControllerGrammarValue(const CGrammarValueSet& proform, CGrammarValueSet& controller) const override;
	bool RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const override;
	const CAgreementRule* GetAgreementRule() const override { return RuleVariant.GetAgreementRule(); }

	const CSemanticClass* GetRuleOwner() const override { return RuleVariant.GetProformClass(); }
	std::span<const TGrammarCategory> GetRuleCategoryList() const override;
	bool IsEqual(const CNonTreeLinkModel& other) const override;
	bool IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility compatibility) const override;

	TControllerKind GetControllerKind() const override { return RuleVariant.GetProformType(); }
	bool IsClassReplicating() const override { return GetControllerKind() != TControllerKind::Constituent; }
	bool ControllerAndProformHaveTheSameGrammarValue() const override { return RuleVariant.HaveTheSameGrammarValue(); }
	bool IsRuleFlag28Clear() const override { return !RuleVariant.IsOwnerController(); }
	bool HasRuleFlagB() const override { return RuleVariant.HaveTheSameGrammarValue(); }
	bool IsMovementLike() const override { return RuleVariant.IsMovement(); }
	bool HasShortControllerPath() const override;

	const CSemanticDictionary& GetDictionary() const override;
	CUnicodeString GetDisplayName() const override;
};

// "He sings and dances": a dependent that conjuncts share.
class CCommonChildModel final : public CNonTreeLinkModel {
public:
	const CConjunctionCommonSlotRule& Rule;
	const TConstituentIdentity ChildIdentity; // none in analysis for a child that is empty itself
	const TConstituentIdentity ConjunctIdentity;
	const std::uint16_t SurfaceSlot; // of the child; may be undefined
	bool IsInner = false;            // the child stands between the conjuncts

	CCommonChildModel(TOrigin origin, const CConjunctionCommonSlotRule& rule, TConstituentIdentity child,
	                  TConstituentIdentity conjunct, std::uint16_t surfaceSlot)
		: CNonTreeLinkModel(origin),
		  Rule(rule),
		  ChildIdentity(child),
		  ConjunctIdentity(conjunct),
		  SurfaceSlot(surfaceSlot)
	{
	}

	static bool Serves(::TNonTreeLinkType type) { return type == ::TNonTreeLinkType::CommonChild; }
	CCommonChildModel* Clone() const override { return new CCommonChildModel(*this); }
	::TNonTreeLinkType GetModelType() const override { return ::TNonTreeLinkType::CommonChild; }

	bool HasRuleForKey(std::uint16_t surfaceSlot) const override;
	bool CheckControllerGrammarValue(const CGrammarValueSet& controller) const override;
	bool CheckProformGrammarValue(const CGrammarValueSet& proform) const override;
	bool CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const override;
	bool RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const override;
	bool RestrictControllerGrammarValue(const CGrammarValueSet& proform, CGrammarValueSet& controller) const override;
	bool RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const override;

	bool IsEqual(const CNonTreeLinkModel& other) const override;
	bool IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility compatibility) const override;

	TControllerKind GetControllerKind() const override { return TControllerKind::Proform; }
	bool ControllerAndProformHaveTheSameGrammarValue() const override { return true; }
	bool IsRuleFlag28Clear() const override { return true; }
	bool HasRuleFlagB() const override { return true; }
	bool IsMovementLike() const override { return true; }

	const CSemanticDictionary& GetDictionary() const override;
	CUnicodeString GetDisplayName() const override;
};

// A proform and where it hangs.
struct CProformPlace {
	TConstituentIdentity Identity;
	TConstituentIdentity ParentIdentity;
	const CSurfaceSlotInstance* Slot; // may be missing

	bool HasSameParentAndSlot(const CProformPlace& other) const
	{
		return ParentIdentity == other.ParentIdentity && Slot == other.Slot;
	}
};

// "The cat woke up. It was hungry": a pronoun and what it refers to.
class CAnaphoricModel final : public CNonTreeLinkModel {
public:
	enum class TProform { InText, Empty };

	const CProformPlace Proform;
	const bool IsEmptyProform;
	const CReferentialControlRuleVariant& RuleVariant;

	CAnaphoricModel(TOrigin origin, CProformPlace proform, TProform presence,
	                const CReferentialControlRuleVariant& ruleVariant)
		: CNonTreeLinkModel(origin),
		  Proform(proform),
		  IsEmptyProform(presence == TProform::Empty),
		  RuleVariant(ruleVariant)
	{
	}

	static bool Serves(::TNonTreeLinkType type) { return type == ::TNonTreeLinkType::Anaphoric; }
	CAnaphoricModel* Clone() const override { return new CAnaphoricModel(*this); }
	::TNonTreeLinkType GetModelType() const override { return ::TNonTreeLinkType::Anaphoric; }

	bool HasRuleForKey(std::uint16_t surfaceSlot) const override;
	bool CheckControllerGrammarValue(const CGrammarValueSet& controller) const override;
	bool CheckProformGrammarValue(const CGrammarValueSet& proform) const override;
	bool CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const override;
	bool RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const override;
	bool RestrictControllerGrammarValue(const CGrammarValueSet& proform, CGrammarValueSet& controller) const override;
	bool RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const override;
	const CAgreementRule* GetAgreementRule() const override;

	std::span<const std::int32_t> GetRuleObjectList() const override;
	std::span<const TGrammarCategory> GetRuleCategoryList() const override;
	bool IsEqual(const CNonTreeLinkModel& other) const override;
	bool IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility compatibility) const override;

	TControllerKind GetControllerKind() const override { return TControllerKind::Pronoun; }
	bool IsCoreferentialLink() const override;

	const CSemanticDictionary& GetDictionary() const override;
	CUnicodeString GetDisplayName() const override;
};

// A noun that names again what was named before. No rule speaks of it, so everything fits.
class CAnaphoricEntityModel final : public CNonTreeLinkModel {
public:
	const TConstituentIdentity ProformIdentity;

	CAnaphoricEntityModel(const CSemanticDictionary& dictionary, TConstituentIdentity proform)
		: CNonTreeLinkModel(TOrigin::Analysis), ProformIdentity(proform), dictionary(dictionary)
	{
	}

	static bool Serves(::TNonTreeLinkType type) { return type == ::TNonTreeLinkType::AnaphoricEntity; }
	CAnaphoricEntityModel* Clone() const override { return new CAnaphoricEntityModel(*this); }
	::TNonTreeLinkType GetModelType() const override { return ::TNonTreeLinkType::AnaphoricEntity; }

	bool HasRuleForKey(std::uint16_t) const override { return true; }
	bool CheckControllerGrammarValue(const CGrammarValueSet&) const override { return true; }
	bool CheckProformGrammarValue(const CGrammarValueSet&) const override { return true; }
	bool CheckGrammarValuePair(const CGrammarValueSet&, const CGrammarValueSet&) const override { return true; }
	bool RestrictProformGrammarValue(CGrammarValueSet&, const CGrammarValueSet&) const override { return true; }
	bool RestrictControllerGrammarValue(const CGrammarValueSet&, CGrammarValueSet&) const override { return true; }
	bool RestrictGrammarValuePair(CGrammarValueSet&, CGrammarValueSet&) const override { return true; }

	bool IsEqual(const CNonTreeLinkModel& other) const override;
	bool IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility compatibility) const override;

	TControllerKind GetControllerKind() const override { return TControllerKind::Constituent; }

	const CSemanticDictionary& GetDictionary() const override { return dictionary; }
	CUnicodeString GetDisplayName() const override;

private:
	const CSemanticDictionary& dictionary;
};

// "She drinks tea and he coffee": an item of an ellipsis template and the partner that it repeats.
class CEllipsisControlModel final : public CNonTreeLinkModel {
public:
	const CProformPlace Proform;
	const CEllipsisTemplateItem& ProformItem;
	const TConstituentIdentity ControllerIdentity;

	CEllipsisControlModel(TOrigin origin, CProformPlace proform, const CEllipsisTemplateItem& proformItem,
	                      TConstituentIdentity controller)
		: CNonTreeLinkModel(origin), Proform(proform), ProformItem(proformItem), ControllerIdentity(controller)
	{
	}

	static bool Serves(::TNonTreeLinkType type) { return type == ::TNonTreeLinkType::Elliptic; }
	CEllipsisControlModel* Clone() const override { return new CEllipsisControlModel(*this); }
	::TNonTreeLinkType GetModelType() const override { return ::TNonTreeLinkType::Elliptic; }

	bool HasRuleForKey(std::uint16_t surfaceSlot) const override;
	bool CheckControllerGrammarValue(const CGrammarValueSet& controller) const override;
	bool CheckProformGrammarValue(const CGrammarValueSet& proform) const override;
	bool CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const override;
	bool RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const override;
	bool RestrictControllerGrammarValue(const CGrammarValueSet& proform, CGrammarValueSet& controller) const override;
	bool RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const override;
	const CAgreementRule* GetAgreementRule() const override;

	bool IsEqual(const CNonTreeLinkModel& other) const override;
	bool IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility compatibility) const override;

	TControllerKind GetControllerKind() const override;
	bool IsClassReplicating() const override;
	bool HasRuleFlagB() const override;

	const CSemanticDictionary& GetDictionary() const override;
	CUnicodeString GetDisplayName() const override;
};

// The debug log: the rule, and the variants of its agreement that fit the two ends. Nothing for a link to an entity.
void WriteNonTreeLinkModel(CXmlLog& log, const CNonTreeLinkModel& model, const CGrammarValueSet& controller,
                           const CGrammarValueSet& proform);
