#pragma once

#include "dictionary_writer/DictionaryFile.h"

namespace DictionaryWriter {

class CDictionary;

// One way for a head and its dependent to agree: they share a value in each of some categories, and each side fulfils
// its condition.
struct CAgreementVariantDescription {
	std::vector<std::u16string_view> Categories;
	std::u16string_view HeadCondition = {};
	std::u16string_view DependentCondition = {};
	bool IsRare = false;
};

class CAgreementRules {
public:
	explicit CAgreementRules(CDictionary& dictionary) : dictionary(dictionary) {}

	// Every group must find a variant that fits.
	using TGroup = std::vector<CAgreementVariantDescription>;
	CLabel Add(std::u16string_view name, const std::vector<TGroup>& groups);

	void Write();

private:
	CDictionary& dictionary;
	std::vector<std::pair<std::int32_t, CLabel>> variantIds;

	CLabel addVariant(std::u16string_view name, const CAgreementVariantDescription& variant);
};

} // namespace DictionaryWriter
