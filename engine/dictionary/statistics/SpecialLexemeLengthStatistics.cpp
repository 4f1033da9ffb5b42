/*
 * Scores a text length for a special lexeme as the sum of two parts: a penalty that depends on the
 * length alone, and an attraction from the lexeme's own list of length ranges. The constructor
 * resolves both tables once, and the lookups then read them in place, so the dictionary has to
 * stay loaded while the object is used. Where either part is missing, it adds 0.
 */
#include "dictionary/statistics/SpecialLexemeLengthStatistics.h"

namespace {

struct CLengthStatisticsRoot {
	std::int32_t Lexemes;
	std::int32_t FrequencyPenalties;
};

} // namespace

CSpecialLexemeLengthStatistics::CSpecialLexemeLengthStatistics(const CSemanticDictionary& dictionary)
{
	const auto& root = GetStatisticsTable<CLengthStatisticsRoot>(dictionary, TStatisticsTable::SpecialLexemeLengths);
	lexemes = ResolveOptionalReference<CNumberMap>(&root, root.Lexemes);
	frequencyPenalties = ResolveList<std::int16_t>(&root, root.FrequencyPenalties);
}

CQuality CSpecialLexemeLengthStatistics::getFrequencyPenalty(int length) const
{
	if (frequencyPenalties.empty())
		return CQuality();
	// Lengths past the end share the last penalty: with 5 entries, length 9 reads entry 4. The
	// list is indexed by the length itself, so entry 0 belongs to length 0.
	return CQuality(frequencyPenalties[std::min<std::size_t>(length, frequencyPenalties.size() - 1)]);
}

std::span<const CSpecialLexemeLengthStatistics::CRange>
CSpecialLexemeLengthStatistics::FindAttractionTable(std::int32_t lexemeNumber) const
{
	const CNumberMapEntry* entry =
		lexemes != nullptr ? lexemes->Find(static_cast<std::uint32_t>(lexemeNumber)) : nullptr;
	// The reference is counted from the map, not from the root that the constructor used.
	return entry != nullptr ? ResolveList<CRange>(lexemes, entry->Value) : std::span<const CRange>();
}

CQuality CSpecialLexemeLengthStatistics::GetQuality(std::int32_t lexemeNumber, int length) const
{
	// This comes before the check below, so length 0 is worth 0 even for an undefined lexeme.
	if (length == 0 || (lexemes == nullptr && frequencyPenalties.empty()))
		return CQuality();
	Verify(lexemeNumber != UndefinedLexeme && length > 0, "the length of no lexeme, or a negative one");
	const CQuality penalty = getFrequencyPenalty(length);
	const std::span<const CRange> ranges = FindAttractionTable(lexemeNumber);
	if (ranges.empty())
		return penalty;
	// Ranges must ascend by first length. With ranges from 1, 4 and 10, length 5 finds the one
	// from 10 and steps back to the one from 4; length 4 ends there too.
	const auto next = std::ranges::upper_bound(ranges, length, {}, &CRange::FirstLength);
	Verify(next != ranges.begin(), "the statistics of a special lexeme begin behind the length of a text");
	return penalty + CQuality(std::prev(next)->Attraction);
}

void CSpecialLexemeLengthStatistics::WriteToXmlLog(CXmlLog& log, const CLexeme& lexeme) const
{
	if (!log.IsEnabled())
		return;
	const std::span<const CRange> ranges = FindAttractionTable(lexeme.GetNumber());
	if (ranges.empty()) {
		log.AddIntAttribute(u"<No data>", 0);
		return;
	}
	for (std::size_t i = 0; i < ranges.size(); ++i) {
		const bool isLast = i + 1 == ranges.size();
		// A range ends just before the next one: starts at 1 and 4 are logged as 1-3 and 4-...
		const CUnicodeString end = isLast ? CUnicodeString(u"...") : UnicodeStr(ranges[i + 1].FirstLength - 1);
		log.AddStringAttribute(Format(u"Attraction for %0-%1", {UnicodeStr(ranges[i].FirstLength), end}),
		                       FixedPointToString(ranges[i].Attraction));
	}
	for (int length = 1; length <= ranges.back().FirstLength; ++length) {
		log.AddStringAttribute(Format(u"Frequency penalty for %0", {UnicodeStr(length)}),
		                       FixedPointToString(getFrequencyPenalty(length)));
	}
}
