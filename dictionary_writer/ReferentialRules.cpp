/*
 * Collects referential rules with their variants and writes them as lists of records. Adding a
 * rule already reserves a label for each variant, so that others can refer to a variant by name
 * before it is written. Write later places the records at those labels, and checks them first
 * unless the dictionary is a draft.
 */
#include "dictionary_writer/ReferentialRules.h"

#include "dictionary_writer/ControlPaths.h"
#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

// Looks through the class itself and everything below it, so a variant may name a general class of
// which only some descendant can be controlled.
static bool hasReferringClass(const CClassDescription* top)
{
	return top->CanBeReferentiallyControlled || std::ranges::any_of(top->Children, hasReferringClass);
}

static void checkReferentialVariant(const CReferentialVariantDescription& v)
{
	const auto check = [&](bool isRight, std::string_view fault) {
		Verify(isRight, "the referential variant " + Utf8Str(v.Name) + " " + std::string(fault));
	};
	// This also fails for a variant that names no classes at all, as there is nothing to find in
	// an empty list.
	check(std::ranges::any_of(v.ProformClasses, hasReferringClass),
	      "serves no class that CanBeReferentiallyControlled");
	check(!v.Links.empty(), "has no way to a controller");
	if (v.MayBeInEarlierSentence) {
		check(v.MeetingNodeCondition.empty(), "leaves the sentence, so it can't ask anything of a meeting node");
		// One link with a path from the proform is enough; the others may do without.
		check(std::ranges::any_of(v.Links, [](const CReferentialPaths& paths) { return !paths.FromProform.empty(); }),
		      "can't leave the sentence without a path from the proform");
	}
}

void CReferentialRules::Add(std::u16string name, std::vector<CReferentialVariantDescription> variants)
{
	for (const CReferentialVariantDescription& variant : variants) {
		// Names must be unique among the variants of all rules, not just within one, because
		// Variant looks them up without the name of a rule. A second one would also take over the
		// label of the first.
		Verify(!variantLabels.contains(variant.Name), "two referential variants are called " + Utf8Str(variant.Name));
		variantLabels[variant.Name] = dictionary.Image.Reserve();
	}
	rules.push_back({std::move(name), std::move(variants)});
}

// The rule must have been added before, but it needn't have been written: the label is the
// reserved one.
CLabel CReferentialRules::Variant(std::u16string_view name) const
{
	const auto found = variantLabels.find(name);
	Verify(found != variantLabels.end(), "no such referential variant: " + Utf8Str(name));
	return found->second;
}

CLabel CReferentialRules::addConditions(const std::vector<CReferentialPaths>& conditions)
{
	// No conditions give an empty reference rather than a list of length 0.
	if (conditions.empty())
		return {};
	CRecord list;
	list.Int32(static_cast<std::int32_t>(conditions.size()));
	for (const CReferentialPaths& paths : conditions) {
		list.Int32(0).Id(dictionary.Conditions.Add(paths.NodeCondition));
		list.Id(AddControlPath(dictionary, paths.FromController)).Id(AddControlPath(dictionary, paths.FromProform));
	}
	return dictionary.Image.Add(list);
}

CRecord CReferentialRules::recordOf(const CReferentialVariantDescription& v)
{
	std::vector<std::uint16_t> categories;
	for (const std::u16string& category : v.ProformSemanticCategories)
		categories.push_back(dictionary.Grammar.Category(category));
	std::vector<std::int32_t> classes;
	for (const CClassDescription* const proformClass : v.ProformClasses)
		classes.push_back(proformClass->Number);

	CGrammarValueExpressions& conditions = dictionary.Conditions;
	CRecord record;
	record.Id(conditions.Add(v.ControllerCondition)).Id(conditions.Add(v.ProformCondition));
	record.Id(conditions.Add(v.MeetingNodeCondition));
	record.Reference(dictionary.List(categories), 16).Reference(dictionary.Image.Add(ListOf(classes)), 16);
	record.Id(v.AgreementRule).Int32(v.Quality.Units());
	record.Reference(addConditions(v.Links)).Reference(addConditions(v.Restrictions));
	record.Flag(v.MayBeInEarlierSentence).Flag(v.MayPrecede).Flag(v.MayFollow).Flag(v.MayBeFellowConjunct);
	// Six flags and 26 zeros make up one word, so a new flag must take its bit from the filling.
	return record.Flag(false).Flag(v.IsCoreferential).Bits(26, 0);
}

void CReferentialRules::Write()
{
	if (rules.empty())
		return;
	CToolIds variantIds;
	std::vector<CLabel> records;
	for (const CRule& rule : rules) {
		std::vector<CLabel> variants;
		for (const CReferentialVariantDescription& description : rule.Variants) {
			if (!dictionary.IsDraft)
				checkReferentialVariant(description);
			const CLabel variant = variants.emplace_back(Variant(description.Name));
			// The record goes to the label that Add has reserved. Adding it as a new one would
			// leave references made through Variant without their target.
			dictionary.Image.Place(variant, recordOf(description));
			variantIds.Add(
				dictionary.Name(TDictionaryObjectType::ReferentialControlRuleVariant, variant, description.Name),
				variant, variant);
		}
		// A rule has no data of its own but the list of its variants, in the order in which they
		// were described; its name is attached to that list.
		records.push_back(dictionary.Image.Add(ListOf(variants)));
		dictionary.Name(TDictionaryObjectType::ReferentialControlRule, records.back(), rule.Name);
	}
	dictionary.Set(&CMainHeader::ReferentialControlRules, dictionary.Image.Add(ListOf(records)));
	dictionary.SetToolIds(std::move(variantIds), &CMainHeader::ReferentialControlRuleVariantsByTarvikId,
	                      &CMainHeader::ReferentialControlRuleVariantTarvikIds);
}

} // namespace DictionaryWriter
