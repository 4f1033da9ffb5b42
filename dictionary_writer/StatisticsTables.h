#pragma once

#include "dictionary_writer/Classes.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

// Qualities of classes, at most one for each: between -2 and 2.
struct CClassQuality {
	const CClassDescription* Class;
	CQuality Quality;
};
using CClassQualities = std::vector<CClassQuality>;

CRecord SortedClassTable(CClassQualities qualities);
// No label for an empty table.
CLabel AddClassTable(CImage& image, const CClassQualities& qualities);

CRecord QualityList(std::span<const CQuality> qualities);
// A quality for every number up to the last one.
CRecord QualityArray(const std::map<std::int32_t, CQuality>& qualities);

// A reference for every number up to the last one, counted from another object or from the array itself.
CRecord ReferenceArray(const std::map<std::int32_t, CLabel>& objects, CLabel base = {});

// Qualities of classes that stand together.
struct CClassPairQualities {
	CClassQualities First = {};
	CClassQualities Second = {};
	struct CPair {
		const CClassDescription* First;
		const CClassDescription* Second;
		CQuality Quality;
	};
	std::vector<CPair> Pairs = {};

	bool IsEmpty() const { return First.empty() && Second.empty() && Pairs.empty(); }
};

// The three fields of a CClassPairTable, which may lie inside another record or a table.
std::array<CField, 3> AddClassPairTable(CImage& image, const CClassPairQualities& qualities);

} // namespace DictionaryWriter
