/*
 * Adds up the qualities of the sequences that end at a token by walking a trie backwards from it.
 * A match holds the sum so far, the next level and the number of inner levels left. Extending it
 * looks up one token; once the level is null, the sum is final.
 */
#include "dictionary/statistics/NGramModel.h"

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
	// The binary search needs levels sorted by token, which also puts the unknown token, -1,
	// first.
	const auto entry = std::ranges::lower_bound(level, static_cast<std::int16_t>(token), {}, &TEntry::Token);
	if (entry != level.end() && entry->Token == static_cast<std::int16_t>(token))
		return entry;
	const bool hasWildcard = !level.IsEmpty() && level[0].Token == CNGramModel::UnknownToken;
	return hasWildcard ? level.begin() : nullptr;
}

} // namespace

CNGramModel::CMatch CNGramModel::GetEmptyMatch() const
{
	// Order 3 gives two inner levels and then one of last entries.
	return {.Level = ResolveReference<void>(this, firstLevel), .InnerLevelCount = std::max(order - 1, 1)};
}

CNGramModel::CMatch CNGramModel::ExtendMatch(const CMatch& match, std::int32_t token)
{
	// Without this check an unknown token would find the wildcard entry and go on.
	if (match.Level == nullptr || token == UnknownToken)
		return {.Quality = match.Quality};
	// The count alone tells which entry type the untyped level holds.
	if (match.InnerLevelCount == 0) {
		const auto* entry = findToken(*static_cast<const CCountedArray<CLastEntry>*>(match.Level), token);
		return {.Quality = entry != nullptr ? match.Quality + CQuality(entry->Quality) : match.Quality};
	}
	const auto* entry = findToken(*static_cast<const CCountedArray<CInnerEntry>*>(match.Level), token);
	if (entry == nullptr)
		return {.Quality = match.Quality};
	return {.Quality = match.Quality + CQuality(entry->Quality),
	        .Level = ResolveOptionalReference<void>(entry, entry->NextLevel),
	        .InnerLevelCount = match.InnerLevelCount - 1};
}

CQuality CNGramModel::AccumulateNGramQuality(std::span<const std::int32_t> tokens, int last) const
{
	CMatch match = GetEmptyMatch();
	for (int place = last; place >= 0 && match.Level != nullptr; --place)
		match = ExtendMatch(match, tokens[place]);
	return match.Quality;
}
