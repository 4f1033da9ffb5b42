#pragma once

#include "dictionary_writer/Tables.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;

// For which parents a surface slot must be filled, and by what.
struct CRequiredFillingDescription {
	std::u16string ParentCondition = {};
	std::u16string FillerCondition = {};
	const CClassDescription* FillerClass = nullptr;
	CQuality Quality = {};
	bool ShouldUseInSynthesis = true;
};

CLabel AddRequiredFillingRule(CDictionary& dictionary, std::u16string_view name,
                              std::span<const CRequiredFillingDescription> variants);

} // namespace DictionaryWriter
