#pragma once

#include "dictionary_writer/DictionaryFile.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

class CDictionary;
namespace Rules {
class CRule;
}

// Transformation rules. CTransformationRules::Body makes their bodies; a rule without one isn't compiled.
struct CAnalysisRuleDescription {
	std::u16string Name;
	CLabel Body = {};
	bool VisitsParentsFirst = true;
	bool IsUsedForProform = false;
	bool IsUsedWithoutTranslation = true;
};
struct CAlternativeImplementationDescription {
	std::u16string Name;
	CLabel Body = {};
	bool IsUsedForProform = false;
	CQuality Quality = {};
};
struct CGrammemeSynthesisDescription {
	std::u16string Name;
	CLabel Body = {};
	bool IsUsedForProform = false;
	bool IsCalledAfterSyntaxStructureCreation = false;
	bool VisitsParentsFirst = false;
};
struct CTranslationRuleDescription {
	std::u16string Name;
	std::vector<std::uint16_t> TargetLanguages;
	CLabel Body = {};
	bool IsUsedForProform = false;
};
struct CClassRulesDescription {
	std::vector<CAlternativeImplementationDescription> AlternativeImplementations = {};
	std::vector<CGrammemeSynthesisDescription> GrammemeSyntheses = {};
	std::vector<CTranslationRuleDescription> Translations = {};
};

CLabel AddClassRules(CDictionaryFile& file, const CClassRulesDescription& rules);

// The bodies of all rules, and the rules that belong to no class. These run in the order in which they were added.
class CTransformationRules {
public:
	explicit CTransformationRules(CDictionary& dictionary) : dictionary(dictionary) {}

	// See RuleAssembler.h. What the rule names may be described later.
	CLabel Body(const Rules::CRule& rule);

	void AddAnalysisRule(CAnalysisRuleDescription rule) { analysisRules.push_back(std::move(rule)); }
	void AddTranslationRule(CTranslationRuleDescription rule) { translationRules.push_back(std::move(rule)); }
	void AddSynthesisRule(CGrammemeSynthesisDescription rule) { synthesisRules.push_back(std::move(rule)); }

	void Write();

private:
	CDictionary& dictionary;
	std::vector<std::pair<CLabel, std::shared_ptr<const Rules::CRule>>> bodies;
	std::vector<CAnalysisRuleDescription> analysisRules;
	std::vector<CTranslationRuleDescription> translationRules;
	std::vector<CGrammemeSynthesisDescription> synthesisRules;

	std::vector<std::int32_t> assemble(CLabel body, const Rules::CRule& rule) const;
};

} // namespace DictionaryWriter
