/*
 * Writes control rules, their variants and the checks of descendants to the debug log as nested
 * nodes. A rule writes the flags of its first variant as its own and then hands each variant to
 * WriteSlotControlRuleVariant, which in turn calls WritePossibleControllerSlots for a node inside
 * its own. Each writer returns early if its node can't be opened, so a node is closed just where
 * it was opened.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/SlotControlRule.h"

void WriteSlotControlRule(CXmlLog& log, const CSlotControlRule* rule, std::u16string_view title)
{
	// The null test must come first, as the object is handed on to open the node. A missing rule
	// leaves no trace in the log.
	if (rule == nullptr || !OpenObjectNode(log, rule, u"SlotControlRule", title))
		return;
	WriteObjectTarvikLink(log, rule);
	AddFlagAttribute(log, u"IsRequired", rule->IsRequired());
	AddFlagAttribute(log, u"IsForEllipsis", rule->IsForEllipsis());
	AddFlagAttribute(log, u"IsMovement", rule->IsMovement());
	// The variants go inside the node of the rule, so this has to precede CloseObjectNode. Their
	// order is that of the list, which is the priority.
	WriteObjectNodes(log, u"Variants", *rule,
	                 [&](const CSlotControlRuleVariant* variant) { WriteSlotControlRuleVariant(log, *variant); });
	CloseObjectNode(log, rule);
}

static std::u16string_view getProformTypeName(CSlotControlRuleVariant::TProformType type)
{
	using enum CSlotControlRuleVariant::TProformType;
	switch (type) {
	case Pronoun:
		return u"Pronoun";
	case Proform:
		return u"Proform";
	case Constituent:
		return u"Constituent";
	}
	// The type is stored in two bits, so a record can hold 3, which has no name and ends here.
	GenerateInternalError("no such type of proform");
}

void WriteSlotControlRuleVariant(CXmlLog& log, const CSlotControlRuleVariant& variant)
{
	// Nothing below is resolved or formatted unless the node was opened.
	if (!OpenObjectNode(log, &variant, u"SlotControlRuleVariant", u"ControlRuleVariant"))
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&variant);
	log.AddStringAttribute(u"Name", GetDebugInfoOf(&variant).Name(), XPF_IsPreview);
	WriteObjectTarvikLink(log, &variant);
	WritePossibleControllerSlots(log, variant);
	WriteObjectList(log, dictionary, u"ProformSemanticGrammarCategories", TDictionaryObjectType::GrammarCategoryInfo,
	                variant.GetProformSemanticGrammarCategories());
	WriteGrammarValueExpression(log, variant.GetOwnerExpression(), u"OwnerGrammarValue");
	AddFlagAttribute(log, u"IsRequired", variant.IsRequired());
	// IsControlRequired answers true for a required variant before it looks at these two
	// conditions, so they would only mislead a reader of the log.
	if (!variant.IsRequired()) {
		WriteGrammarValueExpression(log, variant.GetOwnerExpressionForRequiredControl(),
		                            u"OwnerGrammarValueForReqControl");
		WriteGrammarValueExpression(log, variant.GetFillerExpressionForRequiredControl(),
		                            u"FillerGrammarValueForReqControl");
	}
	AddFlagAttribute(log, u"IsForEllipsis", variant.IsForEllipsis());
	AddFlagAttribute(log, u"IsMovement", variant.IsMovement());
	AddFlagAttribute(log, u"IsOwnerController", variant.IsOwnerController());
	AddFlagAttribute(log, u"IsFillerController", variant.IsFillerController());
	// This path may be null, when the controller is not elsewhere, whereas GetPath below is a
	// plain reference and must exist.
	WriteControlPath(log, variant.GetPathToController(), u"Path to controller");
	AddFlagAttribute(log, u"ControllerCanBeLeft", variant.ControllerCanBeLeft());
	AddFlagAttribute(log, u"ControllerCanBeRight", variant.ControllerCanBeRight());
	AddFlagAttribute(log, u"AllowsAdjacentController", variant.AllowsAdjacentController());
	AddFlagAttribute(log, u"IsNotRequiredIfPosFilled", variant.IsNotRequiredIfPositionFilled());
	AddFlagAttribute(log, u"CanBeSynthesizedInPlaceOfAnaphoric", variant.CanBeSynthesizedInPlaceOfAnaphoric());
	WriteGrammarValueExpression(log, variant.GetControllerExpression(), u"ControllerGrammarValue");
	log.AddStringAttribute(u"ProformType", getProformTypeName(variant.GetProformType()));
	// The number may be undefined, so the attribute is written only if the dictionary yields a
	// class for it.
	if (variant.GetProformClass() != nullptr)
		WriteLexicalClassAttribute(log, dictionary, variant.GetProformClassNumber(), u"ProformClass");
	WriteGrammarValueExpression(log, variant.GetProformExpression(), u"ProformGrammarValue");
	AddFlagAttribute(log, u"ControllerAndProformHaveTheSameGrammarValue", variant.HaveTheSameGrammarValue());
	// Null whenever the flag written just before is set, even if the record holds an id of a rule.
	WriteAgreementRule(log, variant.GetAgreementRule());
	log.AddStringAttribute(u"Quality", FixedPointToString(variant.GetQuality()));
	WriteControlPath(log, &variant.GetPath(), u"Path");
	CloseObjectNode(log, &variant);
}

void WritePossibleControllerSlots(CXmlLog& log, const CSlotControlRuleVariant& variant)
{
	// Unlike the other writers, this one opens a plain node whose result isn't tested, and it can
	// be called on its own, so it has to ask the log itself.
	if (!log.IsEnabled())
		return;
	const CDictionaryBitSet& slots = variant.GetPossibleControllerSlots();
	log.OpenNode(u"SlotControlRuleVariant", u"PossibleControllerSlots");
	// Runs over every bit that the set has room for, 32 to a word: a set of 4 words is tried from
	// 0 to 127. The bit's position is the index of the surface slot.
	for (int slot = 0; slot < 32 * std::ssize(slots.Words()); ++slot) {
		if (slots.Contains(slot))
			WriteSurfaceSlotAttributeByIndex(log, CSemanticDictionary::Of(&variant), slot);
	}
	log.CloseNode();
}

static std::u16string_view getCheckTypeName(CSlotCheckDescendantRule::TCheckType type)
{
	using enum CSlotCheckDescendantRule::TCheckType;
	switch (type) {
	case AllChildren:
		return u"Check all childs";
	case ChildExistence:
		return u"Check child existence";
	case ParentExistence:
		return u"Check parent existence";
	}
	// As with the type of a proform, the two stored bits leave room for a fourth value, 3, which
	// is refused.
	GenerateInternalError("no such check of descendants");
}

void WriteCheckDescendantRule(CXmlLog& log, const CSlotCheckDescendantRule* rule)
{
	if (rule == nullptr || !OpenObjectNode(log, rule, u"SlotCheckDescendantRule", u"CheckDescendantRule"))
		return;
	WriteObjectTarvikLink(log, rule);
	// The expression and the path may both be missing; they are passed on as null pointers.
	WriteGrammarValueExpression(log, rule->GetDescendantExpression(), u"DescendantGrammarValue");
	WriteControlPath(log, rule->GetPath(), u"Path");
	log.AddStringAttribute(u"CheckType", getCheckTypeName(rule->GetCheckType()));
	AddFlagAttribute(log, u"ShouldTraceNonTreeLinks", rule->ShouldTraceNonTreeLinks());
	CloseObjectNode(log, rule);
}
