/*
 * Reads what the dictionary's tables know about classes, lexemes and topics. For a topic quality,
 * listOf turns a row number and a field of the row into a list sorted by topic, and
 * GetTopicListValue or weigh reads that list. A topic with no entry of its own takes the entry of
 * its nearest listed ancestor, and the result is 0 when there is none either.
 */
#include "dictionary/statistics/TopicStatistics.h"

#include "dictionary/words/PragmaticClass.h"

// A negative number fails the check, while a number past the last row just gives an empty list, so
// a table may cover fewer objects than the dictionary has.
template <class TRow>
CTopicStatistics::CTopicList CTopicStatistics::listOf(std::int32_t table, std::int32_t number,
                                                      std::int32_t TRow::*reference) const
{
	Verify(number >= 0, "there is no such object");
	const std::span<const TRow> rows = ResolveList<TRow>(this, table);
	if (static_cast<std::size_t>(number) >= rows.size())
		return {};
	// This must stay a reference to the field inside the row: the list is found relative to the
	// field's own address, and a copy on the stack would lead elsewhere.
	const std::int32_t& field = rows[number].*reference;
	return ResolveList<CTopicEntry>(&field, field);
}

// Cuts the list ever shorter instead of searching it anew. This works because ancestors come
// nearest first and so have falling numbers. With entries for 2, 5 and 9, topic 7 and ancestors 4
// and 2, the cut at 7 leaves 2 and 5, the cut at 4 leaves 2, and the cut at 2 finds its entry.
const CTopicStatistics::CTopicEntry* CTopicStatistics::FindTopicEntry(CTopicList list, std::uint16_t topic)
{
	// An empty list has no address from which the dictionary could be found below.
	if (list.empty())
		return nullptr;
	const auto cutAt = [&list](std::uint16_t wanted) {
		list = list.first(CountUpTo(list, wanted, &CTopicEntry::Topic));
		return !list.empty() && list.back().Topic == wanted;
	};
	// The hierarchy is that of the dictionary that has the list.
	const CObjectList<CPragmaticClass>& topics = CSemanticDictionary::Of(list.data()).PragmaticClasses();
	if (cutAt(topic))
		return &list.back();
	const CPragmaticClass* record = topic < topics.Count() ? topics[topic] : nullptr;
	if (record == nullptr)
		return nullptr;
	for (const std::uint16_t ancestor : record->GetAncestors()) {
		if (cutAt(ancestor))
			return &list.back();
		// The other ancestors have smaller numbers still, so none of them can be in the list.
		if (list.empty())
			return nullptr;
	}
	return nullptr;
}

CQuality CTopicStatistics::GetTopicListValue(CTopicList list, std::uint16_t topic)
{
	Verify(topic != UndefinedPragmaticClass, "there is no such topic");
	const CTopicEntry* entry = FindTopicEntry(list, topic);
	return entry != nullptr ? CQuality(entry->Quality) : CQuality();
}

std::optional<CQuality> CTopicStatistics::FindRowFrequency(std::int32_t lexemeNumber) const
{
	const std::span<const CLexemeRow> rows = ResolveList<CLexemeRow>(this, lexemes);
	// A negative number becomes a huge one in the cast and gives no value, unlike in listOf, where
	// it fails a check.
	if (static_cast<std::size_t>(lexemeNumber) >= rows.size())
		return std::nullopt;
	return CQuality(rows[lexemeNumber].Median);
}

CQuality CTopicStatistics::GetTopicFrequency(std::uint16_t topic) const
{
	const std::span<const std::int32_t> frequencies = ResolveList<std::int32_t>(this, topicFrequencies);
	return topic < frequencies.size() ? CQuality(frequencies[topic]) : CQuality();
}

bool CTopicStatistics::HasTopicMarkers(std::int32_t lexemeNumber) const
{
	return !listOf(lexemes, lexemeNumber, &CLexemeRow::Markers).empty();
}

CQuality CTopicStatistics::GetClassTopicQuality(std::int32_t classNumber, std::uint16_t topic) const
{
	return GetTopicListValue(listOf(classes, classNumber, &CClassRow::Topics), topic);
}

CQuality CTopicStatistics::GetRowTopicQuality(std::int32_t lexemeNumber, std::uint16_t topic) const
{
	return GetTopicListValue(listOf(lexemes, lexemeNumber, &CLexemeRow::Topics), topic);
}

CQuality CTopicStatistics::GetTopicMarkerQuality(std::int32_t lexemeNumber, std::uint16_t topic) const
{
	// Without its bit a topic gets an empty list, so it does not inherit a marker quality from its
	// ancestors.
	const bool hasMarkers = CDictionaryBitSet::Resolve(this, markedTopics).Contains(topic);
	const CTopicList list = listOf(lexemes, lexemeNumber, &CLexemeRow::Markers);
	return GetTopicListValue(hasMarkers ? list : CTopicList(), topic);
}

// Sums weight times quality over topics with a positive weight: weights 0.5 and 0.25 with
// qualities 4 and 8 give 4. The sum is not divided by the total weight, so the scale of the
// weights shows in the result.
CQuality CTopicStatistics::weigh(CTopicList list, const CPragmaticClassWeights& weights)
{
	CQuality sum;
	if (list.empty())
		return sum;
	for (int topic = 0; topic < weights.Count(); ++topic) {
		if (weights[topic] > 0)
			sum += CQuality::FromReal(weights[topic]) * GetTopicListValue(list, static_cast<std::uint16_t>(topic));
	}
	return sum;
}

CQuality CTopicStatistics::GetWeightedClassQuality(std::int32_t classNumber,
                                                   const CPragmaticClassWeights& weights) const
{
	return weigh(listOf(classes, classNumber, &CClassRow::Topics), weights);
}

CQuality CTopicStatistics::GetWeightedRowQuality(std::int32_t lexemeNumber, const CPragmaticClassWeights& weights) const
{
	return weigh(listOf(lexemes, lexemeNumber, &CLexemeRow::Topics), weights);
}
