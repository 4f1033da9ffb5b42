/*
 * Writes a record for each description and then a rule that lists these records in the order
 * given, with the variants and the rule all registered under the same name.
 */
#include "dictionary_writer/RequiredFillingRules.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CLabel AddRequiredFillingRule(CDictionary& dictionary, std::u16string_view name,
                              std::span<const CRequiredFillingDescription> descriptions)
{
	std::vector<CLabel> variants;
	for (const CRequiredFillingDescription& d : descriptions) {
		CRecord record;
		record.Id(dictionary.Conditions.Add(d.ParentCondition)).Id(dictionary.Conditions.Add(d.FillerCondition));
		// Without a filler class the record holds UndefinedClass, so the field is there in either
		// case.
		record.Int32(d.FillerClass != nullptr ? d.FillerClass->Number : UndefinedClass).Int32(d.Quality.Units());
		variants.push_back(dictionary.Image.Add(record.Bits(32, d.ShouldUseInSynthesis)));
		dictionary.Name(TDictionaryObjectType::RequiredFillingRuleVariant, variants.back(), name);
	}
	const CLabel rule = dictionary.Image.Add(ListOf(variants));
	dictionary.Name(TDictionaryObjectType::RequiredFillingRule, rule, name);
	return rule;
}

} // namespace DictionaryWriter
