/*
 * Answers what the link models are asked, mostly by handing the question to the part of a
 * dictionary rule that the model refers to. The base class builds its agreement check and its
 * collection of classes on virtual getters, so a model overrides only those it has something to
 * say about. Comparisons first test the type of the other model, so models of different classes
 * are neither equal nor compatible. Parts of rules are compared by address, constituents by
 * identity number. The models hold references, so the dictionary must outlive them.
 */
#include "syntax/links/NonTreeLinkModel.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/CommonChild.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/words/SemanticClass.h"

std::u16string_view GetNonTreeLinkTypeName(TNonTreeLinkType type)
{
	using enum TNonTreeLinkType;
	static constexpr std::pair<TNonTreeLinkType, std::u16string_view> names[] = {
		{StructControl, u"Struct control"},
		{StructControlForEllipsis, u"Struct control for ellipsis"},
		{Movement, u"Movement"},
		{Anaphoric, u"Anaphoric"},
		{Elliptic, u"Elliptic"},
		{CommonChild, u"Common child"},
		{AnaphoricEntity, u"Anaphoric entity"},
		{Unknown, u"Unknown"},
	};
	return GetEnumeratorName(names, type);
}

static CUnicodeString displayNameOfLink(std::u16string_view kind, const CDictionaryRecord& rule)
{
	// A movement variant whose debug name is Subject gives "Movement - Subject".
	CUnicodeString name(kind);
	(name += u" - ") += GetDebugInfoOf(&rule).Name();
	return name;
}

bool CNonTreeLinkModel::HasExtraCondition() const
{
	const CAgreementRule* const rule = GetAgreementRule();
	// Without an agreement rule this is false and CheckExtraCondition true: nothing rare is
	// possible, and nothing is violated.
	return rule != nullptr && rule->HasRareVariants();
}

bool CNonTreeLinkModel::CheckExtraCondition(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	// The agreement rule takes the controller first, the reverse of this method's own order. Both
	// sets have the same type, so a swap would compile unnoticed.
	return rule == nullptr || rule->IsSatisfiedByRegularVariants(controller, proform);
}

void CNonTreeLinkModel::CollectRuleObjects(CArray<const CSemanticClass*>& classes) const
{
	const auto add = [&](const CSemanticClass& named) {
		classes.push_back(&named);
		if (origin == TOrigin::Synthesis)
			named.CollectLinkedObjectsRecursively(classes);
	};
	classes.clear();
	// Each number must name a class of the model's dictionary, since the result is dereferenced at
	// once. Of the models here only anaphora gives such a list and only slot control an owner; for
	// the others the result is empty.
	for (const std::int32_t number : GetRuleObjectList())
		add(*GetDictionary().GetClass(number));
	if (const CSemanticClass* const owner = GetRuleOwner())
		add(*owner);
	// This has to come last, when the linked classes are in the array as well. A named class
	// without lexemes goes, but those found through it stay if they have some. Nothing at all may
	// be left.
	if (origin == TOrigin::Synthesis)
		std::erase_if(classes, [](const CSemanticClass* found) { return found->GetLexemes().empty(); });
}

// Slot control.

CSlotControlModel::CSlotControlModel(TOrigin origin, TConstituentIdentity ruleOwner,
                                     const CSurfaceSlotInstance* ruleSlot, const CSlotControlRuleVariant& ruleVariant,
                                     TConstituentIdentity ruleSlotFiller)
	: CNonTreeLinkModel(origin),
	  RuleOwnerIdentity(ruleOwner),
	  RuleSlot(ruleSlot),
	  RuleVariant(ruleVariant),
	  RuleSlotFillerIdentity(ruleSlotFiller),
	  StartStates(ruleVariant.GetPath().GetInitialStates())
{
}

TNonTreeLinkType CSlotControlModel::GetModelType() const
{
	// Movement is tested first, so a variant that is also for ellipsis counts as movement. Serves
	// accepts every type up to Movement, so the three types returned here must stay at the head of
	// the enumeration, with Movement last.
	if (RuleVariant.IsMovement())
		return TNonTreeLinkType::Movement;
	return RuleVariant.IsForEllipsis() ? TNonTreeLinkType::StructControlForEllipsis : TNonTreeLinkType::StructControl;
}

// The path leads down to the proform.
bool CSlotControlModel::HasRuleForKey(std::uint16_t surfaceSlot) const
{
	// The slot in which the path ends is the proform's own; the slots passed on the way are not
	// asked about.
	return RuleVariant.GetPath().CanEndWithSlot(surfaceSlot);
}

bool CSlotControlModel::CheckControllerGrammarValue(const CGrammarValueSet& controller) const
{
	return RuleVariant.TestControllerGrammarValue(controller);
}

bool CSlotControlModel::CheckProformGrammarValue(const CGrammarValueSet& proform) const
{
	return RuleVariant.TestProformGrammarValue(proform);
}

bool CSlotControlModel::CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const
{
	return RuleVariant.CheckGrammarValues(proform, controller);
}

bool CSlotControlModel::RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const
{
	return RuleVariant.RestrictProformGrammarValueByController(proform, controller);
}

bool CSlotControlModel::RestrictControllerGrammarValue(const CGrammarValueSet& proform,
                                                       CGrammarValueSet& controller) const
{
	return RuleVariant.RestrictControllerGrammarValue(proform, controller);
}

bool CSlotControlModel::RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const
{
	return RuleVariant.RestrictGrammarValues(proform, controller);
}

std::span<const TGrammarCategory> CSlotControlModel::GetRuleCategoryList() const
{
	return RuleVariant.GetProformSemanticGrammarCategories();
}

// The variants of a rule compete for one position.
bool CSlotControlModel::IsEqual(const CNonTreeLinkModel& other) const
{
	// Two different variants are thus equal if owner, slot and filler agree; only the ellipsis
	// flag keeps them apart. Models made without a filler both hold NoConstituentIdentity and
	// match on it. StartStates do not count.
	const auto* const model = other.As<CSlotControlModel>();
	return model != nullptr && RuleOwnerIdentity == model->RuleOwnerIdentity && RuleSlot == model->RuleSlot &&
	       RuleVariant.IsForEllipsis() == model->RuleVariant.IsForEllipsis() &&
	       RuleSlotFillerIdentity == model->RuleSlotFillerIdentity;
}

bool CSlotControlModel::IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility compatibility) const
{
	const auto* const model = other.As<CSlotControlModel>();
	if (model == nullptr || RuleSlot != model->RuleSlot)
		return false;
	// By rule, both must use the very same variant. By class replication, different variants of
	// one slot will do if both replicate the class or neither does: a Proform and a Pronoun go
	// together, but neither goes with a Constituent. The other models ignore this choice.
	return compatibility == TCompatibility::ByClassReplication ? IsClassReplicating() == model->IsClassReplicating()
	                                                           : &RuleVariant == &model->RuleVariant;
}

bool CSlotControlModel::HasShortControllerPath() const
{
	// Only an empty word qualifies. A controller that is the owner itself is neither the filler
	// nor a child of the owner.
	if (GetControllerKind() != TControllerKind::Proform || RuleVariant.IsOwnerController())
		return false;
	const CControlPath* const path = RuleVariant.GetPathToController();
	// Here the walk starts at the filler and must not take a step. A missing path and one without
	// initial states both mean that the filler itself is the controller.
	if (RuleVariant.IsFillerController())
		return path == nullptr || path->GetInitialStates().IsEmpty();
	// Otherwise one step is allowed, to a child of the owner: a remaining length of 1 passes, 2
	// does not. A missing path now means no, unlike in the case above.
	return path != nullptr && path->GetRemainingLength(path->GetInitialStates()) <= 1;
}

const CSemanticDictionary& CSlotControlModel::GetDictionary() const { return CSemanticDictionary::Of(&RuleVariant); }

CUnicodeString CSlotControlModel::GetDisplayName() const
{
	return displayNameOfLink(GetNonTreeLinkTypeName(GetModelType()), RuleVariant);
}

// Common children.

bool CCommonChildModel::HasRuleForKey(std::uint16_t surfaceSlot) const { return Rule.HasKey(surfaceSlot); }

bool CCommonChildModel::CheckControllerGrammarValue(const CGrammarValueSet& controller) const
{
	return Rule.CheckFirstCategory(controller);
}

bool CCommonChildModel::CheckProformGrammarValue(const CGrammarValueSet& proform) const
{
	// The proform must pass both categories of the rule, the controller only the first, so a set
	// that fails just the second can be a controller but not a proform.
	return Rule.CheckFirstCategory(proform) && Rule.CheckSecondCategory(proform);
}

bool CCommonChildModel::CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const
{
	// The rule is not handed on, here or in the three restrictions below, so these treat all
	// common slot rules alike. The categories of the rule are tested only by the two single checks
	// above.
	return CheckCommonChildGrammarValuePair(proform, controller);
}

bool CCommonChildModel::RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const
{
	return RestrictCommonChildProformGrammarValue(proform, controller);
}

bool CCommonChildModel::RestrictControllerGrammarValue(const CGrammarValueSet& proform,
                                                       CGrammarValueSet& controller) const
{
	return RestrictCommonChildControllerGrammarValue(proform, controller);
}

bool CCommonChildModel::RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const
{
	return RestrictCommonChildGrammarValuePair(proform, controller);
}

bool CCommonChildModel::IsEqual(const CNonTreeLinkModel& other) const
{
	const auto* const model = other.As<CCommonChildModel>();
	// The rule is not compared: two rules that give the same child to the same conjunct compete
	// for one position. Where empty children have no identity, the conjunct and the slot tell them
	// apart.
	return model != nullptr && ConjunctIdentity == model->ConjunctIdentity && ChildIdentity == model->ChildIdentity &&
	       SurfaceSlot == model->SurfaceSlot;
}

bool CCommonChildModel::IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility) const
{
	const auto* const model = other.As<CCommonChildModel>();
	return model != nullptr && &Rule == &model->Rule;
}

const CSemanticDictionary& CCommonChildModel::GetDictionary() const { return CSemanticDictionary::Of(&Rule); }

CUnicodeString CCommonChildModel::GetDisplayName() const
{
	return displayNameOfLink(GetNonTreeLinkTypeName(GetModelType()), Rule);
}

// Anaphora.

// The paths of the conditions lead up from the proform.
bool CAnaphoricModel::HasRuleForKey(std::uint16_t surfaceSlot) const
{
	const auto admitsSlot = [surfaceSlot](const CReferentialControlCondition& condition) {
		const CControlPath* const path = condition.GetProformPath();
		// The first step up from the proform passes the proform's own slot, so it is tested from
		// the initial states. A condition without a path, or with no states to start from, asks
		// nothing of the slot.
		return path == nullptr || path->GetInitialStates().IsEmpty() ||
		       path->CanPassSlot(path->GetInitialStates(), surfaceSlot);
	};
	const auto conditions = RuleVariant.GetLinkConditions();
	// One fitting condition is enough. The test for an empty list is needed because any_of is
	// false for it, while a variant without conditions admits every slot.
	return conditions.empty() || std::ranges::any_of(conditions, admitsSlot);
}

bool CAnaphoricModel::CheckControllerGrammarValue(const CGrammarValueSet& controller) const
{
	return RuleVariant.CheckControllerGrammarValue(controller);
}

bool CAnaphoricModel::CheckProformGrammarValue(const CGrammarValueSet& proform) const
{
	return RuleVariant.CheckProformGrammarValue(proform);
}

bool CAnaphoricModel::CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const
{
	return RuleVariant.CheckGrammarValuePair(proform, controller);
}

bool CAnaphoricModel::RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const
{
	return RuleVariant.RestrictProformGrammarValue(proform, controller);
}

bool CAnaphoricModel::RestrictControllerGrammarValue(const CGrammarValueSet& proform,
                                                     CGrammarValueSet& controller) const
{
	return RuleVariant.RestrictControllerGrammarValue(proform, controller);
}

bool CAnaphoricModel::RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const
{
	return RuleVariant.RestrictGrammarValuePair(proform, controller);
}

const CAgreementRule* CAnaphoricModel::GetAgreementRule() const { return RuleVariant.GetAgreementRule(); }

std::span<const std::int32_t> CAnaphoricModel::GetRuleObjectList() const { return RuleVariant.GetProformClasses(); }

std::span<const TGrammarCategory> CAnaphoricModel::GetRuleCategoryList() const
{
	return RuleVariant.GetProformSemanticGrammarCategories();
}

// Empty proforms are made anew for each link: only their place tells that two of them are one.
bool CAnaphoricModel::IsEqual(const CNonTreeLinkModel& other) const
{
	// The variant is not compared, so readings of one pronoun under different rules are equal. The
	// place counts only if both proforms are empty; a pronoun in the text is never matched by its
	// place.
	const auto* const model = other.As<CAnaphoricModel>();
	return model != nullptr &&
	       (Proform.Identity == model->Proform.Identity ||
	        (IsEmptyProform && model->IsEmptyProform && Proform.HasSameParentAndSlot(model->Proform)));
}

bool CAnaphoricModel::IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility) const
{
	const auto* const model = other.As<CAnaphoricModel>();
	return model != nullptr && &RuleVariant == &model->RuleVariant;
}

// Class replication keeps its default of true for anaphora, so the inherited answer would be true
// for every link. The variant decides instead.
bool CAnaphoricModel::IsCoreferentialLink() const { return RuleVariant.IsCoreferential(); }

const CSemanticDictionary& CAnaphoricModel::GetDictionary() const { return CSemanticDictionary::Of(&RuleVariant); }

CUnicodeString CAnaphoricModel::GetDisplayName() const
{
	return displayNameOfLink(GetNonTreeLinkTypeName(GetModelType()), RuleVariant);
}

// Entities.

bool CAnaphoricEntityModel::IsEqual(const CNonTreeLinkModel& other) const
{
	const auto* const model = other.As<CAnaphoricEntityModel>();
	return model != nullptr && ProformIdentity == model->ProformIdentity;
}

bool CAnaphoricEntityModel::IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility) const
{
	// There is no rule to compare, so any two links to entities are of one sort.
	return Serves(other.GetModelType());
}

CUnicodeString CAnaphoricEntityModel::GetDisplayName() const { return CUnicodeString(u"AnaphoricEntityModel"); }

// Ellipsis.

bool CEllipsisControlModel::HasRuleForKey(std::uint16_t surfaceSlot) const
{
	const std::span<const std::uint16_t> slots = ProformItem.GetSurfaceSlots();
	// An item that lists no slots may stand in any.
	return slots.empty() || std::ranges::find(slots, surfaceSlot) != slots.end();
}

bool CEllipsisControlModel::CheckControllerGrammarValue(const CGrammarValueSet& controller) const
{
	// The item describes the proform; what it calls its partner is the controller.
	return ProformItem.CheckPartnerGrammarValue(controller);
}

bool CEllipsisControlModel::CheckProformGrammarValue(const CGrammarValueSet& proform) const
{
	return ProformItem.CheckGrammarValue(proform);
}

bool CEllipsisControlModel::CheckGrammarValuePair(const CGrammarValueSet& proform,
                                                  const CGrammarValueSet& controller) const
{
	return ProformItem.CheckGrammarValuePair(proform, controller);
}

bool CEllipsisControlModel::RestrictProformGrammarValue(CGrammarValueSet& proform,
                                                        const CGrammarValueSet& controller) const
{
	return ProformItem.FilterGrammarValueByPartner(proform, controller);
}

bool CEllipsisControlModel::RestrictControllerGrammarValue(const CGrammarValueSet& proform,
                                                           CGrammarValueSet& controller) const
{
	return ProformItem.RestrictPartnerGrammarValue(proform, controller);
}

bool CEllipsisControlModel::RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const
{
	return ProformItem.RestrictGrammarValuePair(proform, controller);
}

const CAgreementRule* CEllipsisControlModel::GetAgreementRule() const { return ProformItem.GetAgreementRule(); }

bool CEllipsisControlModel::IsEqual(const CNonTreeLinkModel& other) const
{
	const auto* const model = other.As<CEllipsisControlModel>();
	if (model == nullptr)
		return false;
	// A word left out is known only by its place, as in CAnaphoricModel::IsEqual. Neither the item
	// nor the controller counts, so links from one gap to different controllers are equal.
	if (ProformItem.IsEllipted())
		return model->ProformItem.IsEllipted() && Proform.HasSameParentAndSlot(model->Proform);
	// For a group the proform has an identity to compare, but the item and the controller are
	// still left open.
	if (ProformItem.IsGroup())
		return model->ProformItem.IsGroup() && Proform.Identity == model->Proform.Identity;
	// Any other item must match in full: the same proform with two different controllers gives two
	// different links.
	return &ProformItem == &model->ProformItem && Proform.Identity == model->Proform.Identity &&
	       ControllerIdentity == model->ControllerIdentity;
}

bool CEllipsisControlModel::IsCompatibleWith(const CNonTreeLinkModel& other, TCompatibility) const
{
	const auto* const model = other.As<CEllipsisControlModel>();
	// The slot is compared without the parent, so the same item fits wherever it stands in that
	// slot.
	return model != nullptr && Proform.Slot == model->Proform.Slot && &ProformItem == &model->ProformItem;
}

CNonTreeLinkModel::TControllerKind CEllipsisControlModel::GetControllerKind() const
{
	// This goes first, so an item that is left out gives Proform even if it also replicates the
	// class.
	if (ProformItem.IsEllipted())
		return TControllerKind::Proform;
	return ProformItem.IsClassReplicating() ? TControllerKind::Pronoun : TControllerKind::Constituent;
}

bool CEllipsisControlModel::IsClassReplicating() const { return ProformItem.IsClassReplicating(); }

bool CEllipsisControlModel::HasRuleFlagB() const
{
	// Either reason is enough, but an item that is left out never has the flag, even if it
	// replicates the class.
	return !ProformItem.IsEllipted() && (ProformItem.IsClassReplicating() || ProformItem.NeedsSameLexeme());
}

const CSemanticDictionary& CEllipsisControlModel::GetDictionary() const
{
	return CSemanticDictionary::Of(&ProformItem);
}

CUnicodeString CEllipsisControlModel::GetDisplayName() const
{
	// The template is named, not the item, so all items of one template show the same name. The
	// kind is written out here and differs from the type name, Elliptic.
	return displayNameOfLink(u"Ellipsis", ProformItem.GetTemplate());
}
