/*
 * Collects the rules for coordinating words and writes them as numbered records. A rule's number
 * is its place in the vector, where Add keeps homogeneous rules in front, so numbers hold only
 * once the last rule is in. Common slot rules are different: they get a reserved label at once, by
 * which conjunction rules refer to them, and Write fills these labels first. Names of types and
 * surface slots are resolved when the records are made.
 */
#include "dictionary_writer/ConjunctionRules.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

void CConjunctionRules::Add(CConjunctionRuleDescription rule)
{
	if (!rule.Type.empty())
		AddType(rule.Type);
	// A homogeneous rule goes behind the other homogeneous ones, any other to the end. With H1, N1
	// in place, adding H2 gives H1, H2, N1 and moves N1 from number 1 to 2.
	const auto firstOther = std::ranges::find(rules, false, &CConjunctionRuleDescription::IsHomogeneous);
	rules.insert(rule.IsHomogeneous ? firstOther : rules.end(), std::move(rule));
}

// Adding a known name again just returns its number: with two types in place, the second name
// gives 1 and a new name 2.
std::int32_t CConjunctionRules::AddType(const std::u16string& name)
{
	const auto number = std::ranges::find(types, name) - types.begin();
	if (number == std::ssize(types))
		types.push_back(name);
	return static_cast<std::int32_t>(number);
}

CLabel CConjunctionRules::AddCommonSlotRule(CCommonSlotRuleDescription rule)
{
	commonSlotRules.push_back({dictionary.Image.Reserve(), std::move(rule)});
	return commonSlotRules.back().Label;
}

std::uint16_t CConjunctionRules::Rule(std::u16string_view name) const
{
	const auto found = std::ranges::find(rules, name, &CConjunctionRuleDescription::Name);
	Verify(found != rules.end(), "no conjunction rule is called " + Utf8Str(name));
	return static_cast<std::uint16_t>(found - rules.begin());
}

// A rule counts if it joins fillers of the slot itself or if one of its allowed or required common
// slot rules lists the slot. Each number comes once, in ascending order; the result is empty if no
// rule matches.
std::vector<std::uint16_t> CConjunctionRules::RulesForSlot(std::u16string_view slot) const
{
	const auto sharesSlot = [&](CLabel label) {
		return std::ranges::any_of(commonSlotRules, [&](const CCommonSlotRule& common) {
			return common.Label == label && std::ranges::count(common.Description.SurfaceSlots, slot) != 0;
		});
	};
	std::vector<std::uint16_t> numbers;
	for (std::size_t i = 0; i < rules.size(); ++i) {
		if (std::ranges::count(rules[i].SurfaceSlots, slot) != 0 ||
		    std::ranges::any_of(rules[i].AllowedCommonSlotRules, sharesSlot) ||
		    std::ranges::any_of(rules[i].RequiredCommonSlotRules, sharesSlot))
			numbers.push_back(static_cast<std::uint16_t>(i));
	}
	return numbers;
}

CRecord CConjunctionRules::recordOf(std::int32_t number, const CConjunctionRuleDescription& rule) const
{
	CImage& image = dictionary.Image;
	CGrammarValueExpressions& conditions = dictionary.Conditions;
	const auto listOf = [&](const std::vector<CLabel>& objects) {
		return objects.empty() ? CLabel() : image.Add(ListOf(objects));
	};
	std::vector<CLabel> chainConditions;
	for (const std::u16string& condition : rule.ChainConditions)
		chainConditions.push_back(conditions.Add(condition));
	const auto type = std::ranges::find(types, rule.Type);
	// A count, then three 32-bit words for each punctuator, so two of them take 7 words. The flag
	// is stored inverted: 0 means required.
	CRecord punctuators;
	punctuators.Int32(static_cast<std::int32_t>(rule.Punctuators.size()));
	for (const CConjunctionRuleDescription::CPunctuator& p : rule.Punctuators)
		punctuators.Int32(p.Number).Int32(p.IsRequired ? 0 : 1).Int32(p.Quality.Units());

	CRecord record;
	record.Int32(number).Id(conditions.Add(rule.HeadCondition)).Id(conditions.Add(rule.ConjunctCondition));
	record.Id(conditions.Add(rule.FirstConjunctCondition)).Id(conditions.Add(rule.CommonCondition));
	record.Reference(listOf(chainConditions)).Id(rule.HeadAgreementRule).Id(rule.ConjunctAgreementRule);
	// Add registers no empty type; a type that isn't in the list is written as -1.
	record.Int32(rule.Quality.Units()).Int32(type != types.end() ? static_cast<int>(type - types.begin()) : -1);
	record.Int16(rule.StatisticsIndex).Int16(0);
	// Four flags and 28 zero bits make up one 32-bit word.
	record.Flag(rule.IsHomogeneous).Flag(rule.IsDouble).Flag(rule.RequiresCommonChild).Flag(rule.LooksAtBrackets);
	record.Bits(28, 0).Reference(listOf(rule.AllowedCommonSlotRules)).Reference(listOf(rule.RequiredCommonSlotRules));
	record.Reference(dictionary.List(dictionary.SurfaceSlots.Slots(rule.SurfaceSlots)));
	return record.Reference(image.Add(punctuators)).Int32(rule.OuterLeftSeparator).Int32(rule.OuterRightSeparator);
}

void CConjunctionRules::writeCommonSlotRules()
{
	CToolIds toolIds;
	for (const auto& [label, rule] : commonSlotRules) {
		CRecord record;
		record.Int32(rule.Quality.Units());
		record.Reference(dictionary.List(dictionary.SurfaceSlots.Slots(rule.SurfaceSlots)), 16);
		record.Flag(rule.MergesRepeatedDependents).Flag(rule.NeedsPartnerLink).Flag(rule.AllowsInnerDependents);
		dictionary.Image.Place(label, record.Bits(13, 0));
		toolIds.Add(dictionary.Name(TDictionaryObjectType::ConjunctionCommonSlotRule, label, rule.Name), label, label);
	}
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::ConjunctionCommonSlotRulesByTarvikId,
	                      &CMainHeader::ConjunctionCommonSlotRuleTarvikIds);
}

void CConjunctionRules::Write()
{
	writeCommonSlotRules();

	CImage& image = dictionary.Image;
	std::vector<CLabel> typeNames, records;
	for (const std::u16string& type : types) {
		typeNames.push_back(image.AddText(type));
		dictionary.Name(TDictionaryObjectType::ConjunctionType, typeNames.back(), type, typeNames.back());
	}
	CToolIds toolIds;
	for (const CConjunctionRuleDescription& rule : rules) {
		// The size before the push is the rule's place in the list, the same number that Rule and
		// RulesForSlot answer.
		const CLabel record = image.Add(recordOf(static_cast<std::int32_t>(records.size()), rule));
		toolIds.Add(dictionary.Name(TDictionaryObjectType::ConjunctionRule, record, rule.Name), record, record);
		records.push_back(record);
	}
	dictionary.Set(&CMainHeader::ConjunctionTypes, image.Add(ListOf(typeNames)));
	dictionary.Set(&CMainHeader::ConjunctionRules, image.Add(ListOf(records)));
	// As homogeneous rules stand first, this count is also the number of the first other rule, if
	// there is one.
	dictionary.Header.HomogeneousConjunctionRuleCount =
		static_cast<std::int32_t>(std::ranges::count(rules, true, &CConjunctionRuleDescription::IsHomogeneous));
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::ConjunctionRulesByTarvikId,
	                      &CMainHeader::ConjunctionRuleTarvikIds);
}

} // namespace DictionaryWriter
