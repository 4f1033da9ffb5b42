#pragma once

#include "dictionary/rules/SlotControlRule.h"
#include "dictionary_writer/DictionaryFile.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;

// One kind of constituent that may control a position. Slots go by name; paths are written as in ControlPaths.h.
struct CControlVariantDescription {
	using TProformType = CSlotControlRuleVariant::TProformType;

	std::u16string Path;
	std::u16string PathToController = {}; // where the controller isn't at the end of the path
	TProformType ProformType = TProformType::Proform;
	const CClassDescription* ProformClass = nullptr;
	std::vector<std::u16string> ProformSemanticCategories = {};
	std::vector<std::u16string> PossibleControllerSlots = {};

	std::u16string ControllerCondition = {};
	std::u16string ProformCondition = {};
	std::u16string OwnerCondition = {};
	CLabel AgreementRule = {};
	bool HaveTheSameGrammarValue = false; // then there is no agreement rule

	bool IsRequired = false;
	std::u16string OwnerConditionForRequiredControl = {};
	std::u16string FillerConditionForRequiredControl = {};
	bool IsNotRequiredIfPositionFilled = false;

	bool IsOwnerController = false;
	bool IsFillerController = false;
	bool ControllerCanBeLeft = true;
	bool ControllerCanBeRight = true;
	bool AllowsAdjacentController = true;
	bool IsForEllipsis = false;
	bool IsMovement = false;
	bool CanBeSynthesizedInPlaceOfAnaphoric = false;
	bool ShouldUseInSynthesis = true;
	CQuality Quality = {};
};

struct CCheckDescendantDescription {
	using TCheckType = CSlotCheckDescendantRule::TCheckType;

	std::u16string Condition;
	std::u16string Path = {};
	TCheckType CheckType = TCheckType::AllChildren;
	bool ShouldTraceNonTreeLinks = false;
};

// The rules may be added before the slots that they speak of.
class CSlotControlRules {
public:
	explicit CSlotControlRules(CDictionary& dictionary) : dictionary(dictionary) {}

	CLabel Add(std::u16string name, std::vector<CControlVariantDescription> variants);
	CLabel AddCheckDescendantRule(std::u16string name, CCheckDescendantDescription description);

	void Write();

private:
	struct CRule {
		std::u16string Name;
		CLabel Label;
		std::vector<CControlVariantDescription> Variants;
	};
	struct CCheckDescendantRule {
		std::u16string Name;
		CLabel Label;
		CCheckDescendantDescription Description;
	};

	CDictionary& dictionary;
	std::vector<CRule> rules;
	std::vector<CCheckDescendantRule> checkDescendantRules;

	CLabel addVariant(const CControlVariantDescription& variant);
};

} // namespace DictionaryWriter
