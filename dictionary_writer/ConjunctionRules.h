#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "dictionary_writer/DictionaryFile.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

class CDictionary;

// Which dependents conjuncts may share.
struct CCommonSlotRuleDescription {
	std::u16string Name;
	std::vector<std::u16string> SurfaceSlots;
	CQuality Quality = {};
	bool MergesRepeatedDependents = false;
	bool NeedsPartnerLink = false;
	bool AllowsInnerDependents = false;
};

// A way to coordinate words. Slots and types go by name, common slot rules by their labels. A conjunction word is a
// child of the conjunct behind it: ConjunctCondition names the form that has it, and the punctuator is the empty one.
struct CConjunctionRuleDescription {
	struct CPunctuator {
		std::int32_t Number;
		bool IsRequired = true;
		CQuality Quality = {};
	};

	std::u16string Name;
	std::u16string Type = {}; // what the conjunction means
	bool IsHomogeneous = true;
	bool IsDouble = false;
	bool RequiresCommonChild = false;
	bool LooksAtBrackets = false;
	CQuality Quality = {};
	std::uint16_t StatisticsIndex = 0;

	std::u16string HeadCondition = {};
	std::u16string ConjunctCondition = {};
	std::u16string FirstConjunctCondition = {};
	std::u16string CommonCondition = {};
	std::vector<std::u16string> ChainConditions = {};
	CLabel HeadAgreementRule = {};
	CLabel ConjunctAgreementRule = {};

	std::vector<CLabel> AllowedCommonSlotRules = {};
	std::vector<CLabel> RequiredCommonSlotRules = {};
	std::vector<std::u16string> SurfaceSlots = {}; // whose fillers it joins
	std::vector<CPunctuator> Punctuators = {};     // between conjuncts
	// Allowed before the first conjunct and behind the last one, if they stand between conjuncts too.
	std::int32_t OuterLeftSeparator = UndefinedPunctuator;
	std::int32_t OuterRightSeparator = UndefinedPunctuator;
};

class CConjunctionRules {
public:
	explicit CConjunctionRules(CDictionary& dictionary) : dictionary(dictionary) {}

	// Types are numbered in the order in which rules name them.
	void Add(CConjunctionRuleDescription rule);
	std::int32_t AddType(const std::u16string& name);
	CLabel AddCommonSlotRule(CCommonSlotRuleDescription rule);

	// Once all rules are there: the number of one, and those that join fillers of a slot or let conjuncts share one.
	std::uint16_t Rule(std::u16string_view name) const;
	std::vector<std::uint16_t> RulesForSlot(std::u16string_view slot) const;

	void Write();

private:
	struct CCommonSlotRule {
		CLabel Label;
		CCommonSlotRuleDescription Description;
	};

	CDictionary& dictionary;
	std::vector<CConjunctionRuleDescription> rules; // homogeneous ones first
	std::vector<CCommonSlotRule> commonSlotRules;
	std::vector<std::u16string> types;

	CRecord recordOf(std::int32_t number, const CConjunctionRuleDescription& rule) const;
	void writeCommonSlotRules();
};

} // namespace DictionaryWriter
