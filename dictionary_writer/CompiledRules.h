#pragma once

#include "dictionary_writer/DictionaryFile.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

// The transformation rules of a class. Bodies are described elsewhere; a rule without one isn't compiled.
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

} // namespace DictionaryWriter
