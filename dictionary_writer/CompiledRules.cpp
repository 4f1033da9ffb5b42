#include "dictionary_writer/CompiledRules.h"

namespace DictionaryWriter {

namespace {

CRecord recordOf(CDictionaryFile&, const CAlternativeImplementationDescription& rule)
{
	CRecord record;
	record.Reference(rule.Body, 15).Flag(rule.IsUsedForProform).Bits(16, 0);
	return record.Int32(rule.Quality.Units());
}

CRecord recordOf(CDictionaryFile&, const CGrammemeSynthesisDescription& rule)
{
	CRecord record;
	record.Flag(rule.IsCalledAfterSyntaxStructureCreation).Reference(rule.Body, 15).Flag(false);
	return record.Flag(rule.IsUsedForProform).Bits(14, 0);
}

CRecord recordOf(CDictionaryFile& file, const CTranslationRuleDescription& rule)
{
	CRecord record;
	return record.Reference(rule.Body, 15).Flag(rule.IsUsedForProform).Reference(file.List(rule.TargetLanguages), 16);
}

template <class TRule>
CLabel addRules(CDictionaryFile& file, TDictionaryObjectType type, const std::vector<TRule>& rules)
{
	std::vector<CLabel> records;
	for (const TRule& rule : rules) {
		records.push_back(file.Image.Add(recordOf(file, rule)));
		file.Name(type, records.back(), rule.Name);
	}
	return records.empty() ? CLabel() : file.Image.Add(ListOf(records));
}

} // namespace

CLabel AddClassRules(CDictionaryFile& file, const CClassRulesDescription& rules)
{
	using enum TDictionaryObjectType;
	CRecord record;
	record.Reference(addRules(file, AlternativeImplementationRule, rules.AlternativeImplementations));
	record.Reference(addRules(file, SemantemeRealizationRule, rules.GrammemeSyntheses));
	record.Reference(addRules(file, TranslationRule, rules.Translations));
	return file.Image.Add(record);
}

} // namespace DictionaryWriter
