#pragma once

#include "foundation/LRUHashCache.h"
#include "lexical/models/DictionaryContext.h"

#include <mutex>

// Remembers what the morphology said of the words that texts repeat. It lives as long as its word model, from text to
// text, and several threads may ask it.
class CWordAnalysisCache {
public:
	explicit CWordAnalysisCache(int bucketCount) : cache(bucketCount) {}

	// The analyses of the word under the flags of Morphology::TAnalysisFlags, best first.
	void LookupWordAnalyses(const LexicalAnalyser::CDictionaryContext& context, std::u16string_view word,
	                        std::uint32_t flags, CArray<Morphology::CWordAnalysisPtr>& analyses);

private:
	template <class TText>
	struct CKey {
		TText Word;
		std::uint32_t Flags = 0;

		std::uint32_t Hash() const { return GetUnicodeStringHash(Word) * 32 + Flags; }
		template <class TOtherText>
		bool operator==(const CKey<TOtherText>& other) const
		{
			return Flags == other.Flags && std::u16string_view(Word) == std::u16string_view(other.Word);
		}
		operator CKey<CUnicodeString>() const { return {Word, Flags}; }
	};

	std::mutex lock; // not held while the morphology works
	CLRUHashCache<CKey<CUnicodeString>, CArray<Morphology::CWordAnalysisPtr>> cache;
};
