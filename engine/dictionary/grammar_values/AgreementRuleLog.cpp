/*
 * Writes agreement rules to the debug log. A rule is written as nested nodes, with its groups
 * inside it and their variants inside those; a separate function lists just the variants that fit
 * a given pair of sets.
 */
#include "dictionary/file/DictionaryObjectLink.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/grammar_values/AgreementRule.h"

void WriteAgreementRule(CXmlLog& log, const CAgreementRule* rule)
{
	// Where the node isn't opened, nothing inside it is written and it must not be closed, hence
	// the early return.
	if (rule == nullptr || !OpenObjectNode(log, rule, u"AgreementRule", u"AgreementRule"))
		return;
	WriteObjectTarvikLink(log, rule);
	for (const CAgreementRuleVariantGroup& group : rule->GetGroups())
		WriteAgreementVariantGroup(log, group);
	WriteObjectList(log, CSemanticDictionary::Of(rule), u"ParentCategories", TDictionaryObjectType::GrammarCategoryInfo,
	                rule->GetParentCategories());
	CloseObjectNode(log, rule);
}

void WriteAgreementVariantGroup(CXmlLog& log, const CAgreementRuleVariantGroup& group)
{
	if (!OpenObjectNode(log, &group, u"AgreementVariantGroup"))
		return;
	WriteObjectTarvikLink(log, &group);
	log.AddIntAttribute(u"Size", group.Count());
	// A null variant is passed over by the writer, whereas the tests of CAgreementRule reject it
	// through Verify.
	for (const CAgreementRuleVariant* const variant : group)
		WriteAgreementVariant(log, variant);
	CloseObjectNode(log, &group);
}

void WriteAgreementVariant(CXmlLog& log, const CAgreementRuleVariant* variant)
{
	if (variant == nullptr || !OpenObjectNode(log, variant, u"AgreementVariant"))
		return;
	WriteObjectTarvikLink(log, variant);
	WriteObjectList(log, CSemanticDictionary::Of(variant), u"AgreementCategories",
	                TDictionaryObjectType::GrammarCategoryInfo, variant->GetCategories());
	WriteGrammarValueExpression(log, variant->GetHeadExpression(), u"Parent_Controller_Head");
	WriteGrammarValueExpression(log, variant->GetDependentExpression(), u"Child_Proform_Conjunct");
	AddFlagAttribute(log, u"IsRare", variant->IsRare());
	CloseObjectNode(log, variant);
}

void WriteAgreementRuleMatch(CXmlLog& log, const CAgreementRule* rule, const CGrammarValueSet& head,
                             const CGrammarValueSet& dependent)
{
	// The state of the log is asked first, so a disabled log costs no search through the variants.
	if (!log.IsEnabled() || rule == nullptr || rule->IsEmpty() || head.IsNull() || dependent.IsNull())
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(rule);

	WriteObjectTarvikLink(log, rule, u"AgreementRule");
	log.OpenNode(u"Agreement");
	for (const CAgreementRuleVariantGroup& group : rule->GetGroups()) {
		std::u16string_view groupName = GetDebugInfoOf(&group).Name();
		// Names fall back in two steps: a group without a name takes that of the variant type, and
		// a variant without debug information takes that of its group.
		if (groupName.empty())
			groupName = GetDictionaryObjectTypeName(TDictionaryObjectType::AgreementRuleVariant);
		for (const CAgreementRuleVariant* const variant : group) {
			// Unlike CollectAgreeingVariants, this goes on after a group without a fit, so
			// variants may be listed for a rule that is not satisfied as a whole.
			if (variant == nullptr || !variant->IsSatisfied(head, dependent))
				continue;
			const TObjectId id = GetObjectId(rule, variant);
			const CObjectDebugInfo* const info = dictionary.GetDebugInfo().FindObjectDebugInfo(id);
			const CDictionaryObjectLink link = {dictionary.GetLanguage(), id,
			                                    static_cast<int>(TDictionaryObjectType::AgreementRuleVariant)};
			log.AddXmlInDllLink(groupName, info != nullptr ? info->Name() : groupName, link.ToString());
		}
	}
	log.CloseNode();
}
