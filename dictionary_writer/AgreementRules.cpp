/*
 * Writes agreement rules into the image of the dictionary from the inside out: the variants of a
 * group, the list of them, and then the rule that refers to the lists, since each level needs the
 * labels of the one below. Add also notes the id that each variant receives, and Write puts these
 * ids into the header, so it has to follow the last Add.
 */
#include "dictionary_writer/AgreementRules.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CLabel CAgreementRules::Add(std::u16string_view name, const std::vector<TGroup>& groups)
{
	// The references to the groups count from the rule as well, so their list is a part of it.
	CRecord rule;
	// The first number is 0 for a rule without groups; otherwise it is 2, which matches the two
	// 32-bit words written before the first reference.
	rule.Int16(groups.empty() ? 0 : 2).Int16(0).Int32(static_cast<std::int32_t>(groups.size()));
	for (const TGroup& group : groups) {
		std::vector<CLabel> variants;
		for (const CAgreementVariantDescription& variant : group)
			variants.push_back(addVariant(name, variant));
		const CLabel record = dictionary.Image.Add(ListOf(variants));
		dictionary.Name(TDictionaryObjectType::AgreementRuleVariantGroup, record, name);
		rule.Reference(record);
	}
	const CLabel record = dictionary.Image.Add(rule);
	dictionary.Name(TDictionaryObjectType::AgreementRule, record, name);
	return record;
}

CLabel CAgreementRules::addVariant(std::u16string_view name, const CAgreementVariantDescription& variant)
{
	std::vector<std::uint16_t> categories;
	for (const std::u16string_view category : variant.Categories)
		categories.push_back(dictionary.Grammar.Category(category));

	CRecord record;
	// The reference takes 31 bits so that the flag completes the 32-bit word.
	record.Reference(dictionary.List(categories), 31).Flag(variant.IsRare);
	record.Id(dictionary.Conditions.Add(variant.HeadCondition));
	record.Id(dictionary.Conditions.Add(variant.DependentCondition));
	const CLabel label = dictionary.Image.Add(record);
	variantIds.emplace_back(dictionary.Name(TDictionaryObjectType::AgreementRuleVariant, label, name), label);
	return label;
}

void CAgreementRules::Write()
{
	CToolIds toolIds;
	for (const auto& [toolId, variant] : variantIds)
		toolIds.Add(toolId, variant, variant);
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::AgreementRuleVariantsByTarvikId,
	                      &CMainHeader::AgreementRuleVariantTarvikIds);
}

} // namespace DictionaryWriter
