#pragma once

#include "dictionary/Reference.h"
#include "foundation/FixedPoint.h"

// How likely tokens follow each other. A token is a small number; -1 is one that nobody has counted.
class CNGramModel : public CDictionaryRecord {
public:
	static constexpr std::int32_t UnknownToken = -1;

	int GetOrder() const { return order; }

	// What is known of a token behind the ones before it: the qualities of all sequences that end there, from the
	// token alone to as many tokens as the order says.
	CQuality AccumulateNGramQuality(std::span<const std::int32_t> tokens, int last) const;

private:
	std::int32_t order;
	std::int32_t firstLevel;
};
static_assert(sizeof(CNGramModel) == 8);
