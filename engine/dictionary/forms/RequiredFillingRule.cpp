/*
 * Decides whether a parent's grammar values make a slot's filling obligatory, and writes such
 * rules to the debug log. A rule is a list of alternatives: the test needs just one whose
 * condition on the parent holds, and doesn't look at the conditions on the filler, which the log
 * shows too. Both ways through the list turn its entries into references with the same check.
 */
#include "dictionary/forms/RequiredFillingRule.h"

#include "dictionary/file/ObjectLog.h"

const CSemanticClass* CRequiredFillingRuleVariant::GetFillerClass() const
{
	return CSemanticDictionary::Of(this).GetClass(fillerClass);
}

static const CRequiredFillingRuleVariant& existing(const CRequiredFillingRuleVariant* variant)
{
	Verify(variant != nullptr, "a required filling rule lacks a variant");
	return *variant;
}

bool CRequiredFillingRule::HasMatchingVariant(const CGrammarValueSet& parent) const
{
	// Ends at the first variant that holds, so a missing entry behind it goes unnoticed here. An
	// empty rule demands nothing.
	return std::ranges::any_of(*this, [&](const CRequiredFillingRuleVariant* variant) {
		return CGrammarValueExpression::IsSatisfied(existing(variant).GetParentExpression(), parent);
	});
}

void WriteRequiredFillingRule(CXmlLog& log, const CRequiredFillingRule* rule)
{
	// Without a rule, or when the node isn't opened, nothing is written, the closing call
	// included.
	if (rule == nullptr || !OpenObjectNode(log, rule, u"RequiredFillingRule", u"RequiredFillingRule"))
		return;
	WriteObjectTarvikLink(log, rule);
	WriteObjectNodes(log, u"Variants", *rule, [&](const CRequiredFillingRuleVariant* variant) {
		WriteRequiredFillingRuleVariant(log, existing(variant));
	});
	CloseObjectNode(log, rule);
}

void WriteRequiredFillingRuleVariant(CXmlLog& log, const CRequiredFillingRuleVariant& variant)
{
	if (!OpenObjectNode(log, &variant, u"RequiredFillingRuleVariant", u"RequiredFillingRuleVariant"))
		return;
	log.AddStringAttribute(u"Name", GetDebugInfoOf(&variant).Name(), XPF_IsPreview);
	WriteObjectTarvikLink(log, &variant);
	WriteGrammarValueExpression(log, variant.GetParentExpression(), u"ParentGrammarValue");
	if (variant.GetFillerClassNumber() != UndefinedClass)
		WriteLexicalClassAttribute(log, CSemanticDictionary::Of(&variant), variant.GetFillerClassNumber(),
		                           u"FillerClass");
	WriteGrammarValueExpression(log, variant.GetFillerExpression(), u"FillerGrammarValue");
	AddFlagAttribute(log, u"ShouldUseInSynthesis", variant.ShouldUseInSynthesis());
	log.AddStringAttribute(u"Quality", FixedPointToString(variant.GetQuality()));
	CloseObjectNode(log, &variant);
}
