/*
 * Rates how well a lexeme can be left out between two neighbouring tokens. The constructor finds
 * the place for the pair of tokens, or for the pair of their representatives, and CalculateQuality
 * then looks up punctuators and the lexeme in it. Each level is a sorted list searched by halves,
 * and where a level has no answer a more general one is tried before the default quality is
 * returned.
 */
#include "dictionary/statistics/EllipsisNeighboursStatistics.h"

#include <bit>

// Used for a left token with the list of its right neighbours, and for each of those with the place between them.
class CEllipsisNeighboursTable::CNeighbour : public CDictionaryRecord {
public:
	// The representative of a left token, the token itself of a right one.
	std::int32_t GetToken() const { return token; }
	std::span<const CNeighbour> GetRightNeighbours() const { return ResolveList<CNeighbour>(this, next); }
	const CPlace* GetPlace() const { return ResolveOptionalReference<CPlace>(this, next); }

private:
	std::int32_t token;
	// Leads to a list of neighbours in a left token's record and to a place in a right one's, so
	// only the getter that fits the record may be called.
	std::int32_t next;
};

// Both values share 32 bits: lexeme numbers go up to 1048575, qualities from -2048 to 2047.
struct CEllipsisNeighboursTable::CLexemeQuality {
	std::uint32_t Lexeme : 20;
	std::int32_t Quality : 12;
};

class CEllipsisNeighboursTable::CPunctuation : public CDictionaryRecord {
public:
	// Stands for a text without a counted punctuator. As the greatest 16-bit number it sorts last
	// in a place.
	static constexpr std::uint16_t Any = 0xFFFF;

	std::uint16_t GetPunctuator() const { return punctuator; }
	CQuality GetBaseQuality() const { return CQuality(baseQuality); }
	std::optional<CQuality> FindLexemeQuality(std::int32_t lexeme) const
	{
		const std::span<const CLexemeQuality> qualities = ResolveList<CLexemeQuality>(this, lexemes);
		const auto lexemeOf = [](const CLexemeQuality& entry) { return static_cast<std::int32_t>(entry.Lexeme); };
		const auto entry = std::ranges::lower_bound(qualities, lexeme, {}, lexemeOf);
		return entry != qualities.end() && lexemeOf(*entry) == lexeme ? std::optional(CQuality(entry->Quality))
		                                                              : std::nullopt;
	}

private:
	std::uint16_t punctuator;
	std::int16_t baseQuality;
	std::int32_t lexemes;
};

class CEllipsisNeighboursTable::CPlace : public CCountedArray<CPunctuation> {
public:
	const CPunctuation* Find(std::uint16_t punctuator) const
	{
		const auto entry = std::ranges::lower_bound(*this, punctuator, {}, &CPunctuation::GetPunctuator);
		return entry != end() && entry->GetPunctuator() == punctuator ? entry : nullptr;
	}
};

// The left token is an index into the list, so it must be in range; the right one is searched for
// and may be absent.
const CEllipsisNeighboursTable::CPlace* CEllipsisNeighboursTable::findPlace(int left, int right) const
{
	const std::span<const CNeighbour> neighbours =
		ResolveList<CNeighbour>(this, leftNeighbours)[left].GetRightNeighbours();
	const auto neighbour = std::ranges::lower_bound(neighbours, right, {}, &CNeighbour::GetToken);
	return neighbour != neighbours.end() && neighbour->GetToken() == right ? neighbour->GetPlace() : nullptr;
}

CEllipsisNeighboursStatistics::CEllipsisNeighboursStatistics(const CEllipsisNeighboursTable& table, int left, int right)
	: table(table)
{
	const auto tokens = ResolveList<CEllipsisNeighboursTable::CNeighbour>(&table, table.leftNeighbours);
	// The place stays null here, which makes CalculateQuality return the default quality.
	if (tokens.empty() || left == CEllipsisNeighboursTable::NoToken || right == CEllipsisNeighboursTable::NoToken)
		return;
	// The casts turn negative numbers into huge ones, so one comparison checks both ends of the
	// range.
	Verify(static_cast<std::size_t>(left) < tokens.size() && static_cast<std::size_t>(right) < tokens.size(),
	       "there is no such n-gram token");
	leftRepresentative = tokens[left].GetToken();
	rightRepresentative = tokens[right].GetToken();
	// If both tokens are their own representatives, the lookup below is the same one, so it is not
	// done twice.
	if (left != leftRepresentative || right != rightRepresentative)
		place = table.findPlace(left, right);
	isGeneralized = place == nullptr;
	if (isGeneralized)
		place = table.findPlace(leftRepresentative, rightRepresentative);
}

CQuality CEllipsisNeighboursStatistics::CalculateQuality(std::uint32_t punctuators, std::int32_t lexeme) const
{
	using CPunctuation = CEllipsisNeighboursTable::CPunctuation;
	const CQuality unknown = table.GetDefaultQuality();
	if (place == nullptr)
		return unknown;

	const CPlace* generalPlace = nullptr;
	// When the place is already the general one, there is nothing further to fall back on.
	bool isGeneralPlaceKnown = isGeneralized;
	const auto findPunctuation = [&](std::uint16_t punctuator) {
		const CPunctuation* punctuation = place->Find(punctuator);
		if (punctuation != nullptr)
			return punctuation;
		// The general place is looked up at most once per call, and only when a punctuator is
		// missing from the place itself.
		if (!std::exchange(isGeneralPlaceKnown, true))
			generalPlace = table.findPlace(leftRepresentative, rightRepresentative);
		return generalPlace != nullptr ? generalPlace->Find(punctuator) : nullptr;
	};
	const auto isLexemeKnown = [&] {
		return std::ranges::binary_search(ResolveList<std::int32_t>(&table, table.lexemes), lexeme);
	};

	const std::span<const std::uint32_t> counted = CDictionaryBitSet::Resolve(&table, table.punctuators).Words();
	// Only the first 32 punctuators can take part. Punctuators 1010 in binary with 0110 counted
	// leave 0010, which is punctuator 1.
	std::uint32_t candidates = counted.empty() ? 0 : punctuators & counted[0];
	std::optional<CQuality> best;
	// The body has to run once even without candidates, to ask for the entry of Any.
	do {
		const auto punctuator =
			candidates != 0 ? static_cast<std::uint16_t>(std::countr_zero(candidates)) : CPunctuation::Any;
		const CPunctuation* punctuation = findPunctuation(punctuator);
		if (punctuation == nullptr)
			return unknown;
		std::optional<CQuality> quality = punctuation->FindLexemeQuality(lexeme);
		if (!quality) {
			// A base quality is given only to a lexeme that was counted somewhere. Once there is a
			// best quality, this has been settled by an earlier round.
			if (!best && !isLexemeKnown())
				return unknown;
			quality = punctuation->GetBaseQuality();
		}
		best = best ? std::max(*best, *quality) : *quality;
		// Clears the lowest set bit, the one just handled; 0 stays 0 and ends the loop.
		candidates &= candidates - 1;
	} while (candidates != 0);
	return *best;
}
