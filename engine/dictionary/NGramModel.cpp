#include "dictionary/NGramModel.h"

namespace {

// Levels of the trie lead from the last token of a sequence backwards.
struct CLastEntry {
	std::int16_t Token;
	std::int16_t Quality;
};
struct CInnerEntry {
	std::int16_t Token;
	std::int16_t Quality;
	std::int32_t NextLevel; // 0: no longer sequence is known
};
static_assert(sizeof(CLastEntry) == 4 && sizeof(CInnerEntry) == 8);

// An entry for the unknown token, which comes first, stands for all that the level lacks.
template <class TEntry>
const TEntry* findToken(const CCountedArray<TEntry>& level, std::int32_t token)
{
	const auto entry = std::ranges::lower_bound(level, static_cast<std::int16_t>(token), {}, &TEntry::Token);
	if (entry != level.end() && entry->Token == static_cast<std::int16_t>(token))
		return entry;
	const bool hasWildcard = !level.IsEmpty() && level[0].Token == CNGramModel::UnknownToken;
	return hasWildcard ? level.begin() : nullptr;
}

} // namespace

CQuality CNGramModel::AccumulateNGramQuality(std::span<const std::int32_t> tokens, int last) const
{
	CQuality sum;
	const void* level = ResolveReference<void>(this, firstLevel);
	int place = last;
	for (int depth = std::max(order - 1, 1); depth > 0; --depth, --place) {
		if (place < 0 || tokens[place] == UnknownToken)
			return sum;
		const auto* entry = findToken(*static_cast<const CCountedArray<CInnerEntry>*>(level), tokens[place]);
		if (entry == nullptr)
			return sum;
		sum += CQuality(entry->Quality);
		if (entry->NextLevel == 0)
			return sum;
		level = ResolveReference<void>(entry, entry->NextLevel);
	}
	if (place < 0 || tokens[place] == UnknownToken)
		return sum;
	const auto* entry = findToken(*static_cast<const CCountedArray<CLastEntry>*>(level), tokens[place]);
	return entry != nullptr ? sum + CQuality(entry->Quality) : sum;
}
