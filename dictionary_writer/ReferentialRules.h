#pragma once

#include "dictionary_writer/DictionaryFile.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;

// The ways up from a pronoun and from its controller to the node where they meet, written as in ControlPaths.h. An end
// without a path is that node itself.
struct CReferentialPaths {
	std::u16string FromProform = {};
	std::u16string FromController = {};
	std::u16string NodeCondition = {};
};

// One way to find what a pronoun refers to.
struct CReferentialVariantDescription {
	std::u16string Name;
	std::vector<const CClassDescription*> ProformClasses; // with all below them
	std::vector<std::u16string> ProformSemanticCategories = {};

	std::u16string ProformCondition = {};
	std::u16string ControllerCondition = {};
	std::u16string MeetingNodeCondition = {}; // only inside a sentence
	CLabel AgreementRule = {};                // the controller is its head

	std::vector<CReferentialPaths> Links = {};        // one of these must join the two …
	std::vector<CReferentialPaths> Restrictions = {}; // … and none of these may

	// Where the controller may stand.
	bool MayPrecede = false;
	bool MayFollow = false;
	bool MayBeInEarlierSentence = false;
	bool MayBeFellowConjunct = false;

	bool IsCoreferential = true;
	CQuality Quality = {};
};

// The rules may be added before the slots that they speak of.
class CReferentialRules {
public:
	explicit CReferentialRules(CDictionary& dictionary) : dictionary(dictionary) {}

	void Add(std::u16string name, std::vector<CReferentialVariantDescription> variants);
	CLabel Variant(std::u16string_view name) const;

	void Write();

private:
	struct CRule {
		std::u16string Name;
		std::vector<CReferentialVariantDescription> Variants;
	};

	CDictionary& dictionary;
	std::vector<CRule> rules;
	std::map<std::u16string, CLabel, std::less<>> variantLabels;

	CLabel addConditions(const std::vector<CReferentialPaths>& conditions);
	CRecord recordOf(const CReferentialVariantDescription& variant);
};

} // namespace DictionaryWriter
