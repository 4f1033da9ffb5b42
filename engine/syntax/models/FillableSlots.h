#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"
#include "foundation/LRUHashCache.h"

// Which surface slots a word may fill as far as its grammar value goes, whatever its class. Each model asks for it
// again and again, all slots have their conditions, and texts repeat the same values: so answers are kept, as long as
// the dictionaries are.
class CFillableSlots {
public:
	// Valid until the next question.
	const CDynamicBitSet& Find(const CGrammarValueSet& value);

private:
	struct CQuestion {
		const CGrammarValueSet& Value;

		std::uint32_t Hash() const { return Value.GetHashCode(); }
	};
	// Shares nothing with the sentence that asked first.
	struct CKey {
		CGrammarValueSet Value;

		CKey() = default;
		CKey(const CQuestion& question);
		bool operator==(const CQuestion& question) const { return Value == question.Value; }
	};

	CLRUHashCache<CKey, CDynamicBitSet> answers{1000};
};
