/*
 * Finds the rule lists of a whole language through the dictionary header, finds the debug
 * information of a single rule, and writes rules to the debug log. The log functions follow one
 * pattern: open a node for the rule, add its link, flags and identifier, mark a missing body, and
 * close the node.
 */
#include "dictionary/rules/CompiledRules.h"

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"

const CObjectList<CAnalysisRule>& GetAnalysisRules(const CSemanticDictionary& dictionary)
{
	return dictionary.Header().Table<CObjectList<CAnalysisRule>>(dictionary.Header().AnalysisRules);
}

const CObjectList<CTranslationRule>& GetTranslationRules(const CSemanticDictionary& dictionary)
{
	return dictionary.Header().Table<CObjectList<CTranslationRule>>(dictionary.Header().TranslationRules);
}

const CObjectList<CGrammemeSynthesisRule>& GetSynthesisRules(const CSemanticDictionary& dictionary)
{
	return dictionary.Header().Table<CObjectList<CGrammemeSynthesisRule>>(dictionary.Header().SynthesisRules);
}

const CObjectDebugInfo& GetRuleDebugInfo(const void* rule)
{
	// The dictionary and the identifier are both worked out from the pointer, so a rule of any
	// type will do, but it must be the record in the dictionary and not a copy.
	return CSemanticDictionary::Of(rule).GetDebugInfo().GetDebugInfoFromTable2(GetObjectId(rule, rule));
}

// The debug log.

static void writeMissingBody(CXmlLog& log, const void* body)
{
	// The attribute appears only for a rule without a body; a compiled rule gets no mark.
	if (body == nullptr)
		log.AddStringAttribute(u"Rule", u"NotCompiled");
}

void WriteAlternativeImplementationRule(CXmlLog& log, const CAlternativeImplementationRule& rule)
{
	// When OpenObjectNode answers false the function leaves without CloseNode, so each close below
	// pairs with a node that was opened.
	if (!log.IsEnabled() || !OpenObjectNode(log, &rule, u"AlternativeImplementationRule"))
		return;
	WriteObjectTarvikLink(log, &rule);
	log.AddStringAttribute(u"Quality", FixedPointToString(rule.GetQuality()));
	AddFlagAttribute(log, u"IsUsedForProform", rule.IsUsedForProform());
	WriteTarvikId(log, &rule);
	writeMissingBody(log, rule.GetBody());
	log.CloseNode();
}

void WriteTranslationRule(CXmlLog& log, const CTranslationRule& rule)
{
	if (!log.IsEnabled() || !OpenObjectNode(log, &rule, u"TranslationRule"))
		return;
	WriteObjectTarvikLink(log, &rule);
	AddFlagAttribute(log, u"IsUsedForProform", rule.IsUsedForProform());
	WriteTarvikId(log, &rule);
	log.OpenNode(u"TargetLanguages");
	for (const std::uint16_t language : rule.GetTargetLanguages())
		log.AddIntAttribute(GetLanguageName(language), language);
	// The list of languages is closed before the body is looked at, so that a mark for a missing
	// body goes to the rule's node and not to the list.
	log.CloseNode();
	writeMissingBody(log, rule.GetBody());
	log.CloseNode();
}

void WriteGrammemeSynthesisRule(CXmlLog& log, const CGrammemeSynthesisRule& rule)
{
	if (!log.IsEnabled() || !OpenObjectNode(log, &rule, u"GrammemeSynthesisRule"))
		return;
	WriteObjectTarvikLink(log, &rule);
	AddFlagAttribute(log, u"IsCallingAfterSyntaxStructureCreation", rule.IsCalledAfterSyntaxStructureCreation());
	AddFlagAttribute(log, u"IsUsedForProform", rule.IsUsedForProform());
	WriteTarvikId(log, &rule);
	writeMissingBody(log, rule.GetBody());
	log.CloseNode();
}
