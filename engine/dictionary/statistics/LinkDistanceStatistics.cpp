/*
 * Rates how well a child's length and its distance from the parent agree with counted data, and
 * tells how far away a child may stand. Both public methods hand over to the stored table; without
 * one they give neutral qualities and no limit. The table turns words into buckets, then goes from
 * the kind of link to a side of the parent, from there to a length and on to its distances. Where
 * a step finds nothing, defaults of the table take over.
 */
#include "dictionary/statistics/LinkDistanceStatistics.h"

namespace {

// Lengths and distances are counted in buckets that grow wider. This is the last number of words in each.
constexpr int lastOfBucket[] = {0, 1, 2, 3, 5, 7, 11, 15, 21, 31, 44, 63, CLinkDistanceStatistics::Unlimited};

// One step per word is enough, as the borders rise strictly. For example, 4 words exceed 3 and
// open bucket 4, which also takes 5; 64 words exceed 63 and open the last bucket, 12.
constexpr auto buckets = [] {
	std::array<std::uint8_t, CLinkDistanceStatistics::Unlimited + 1> table = {};
	for (int words = 0, bucket = 0; words < static_cast<int>(table.size()); ++words) {
		if (words > lastOfBucket[bucket])
			++bucket;
		table[words] = static_cast<std::uint8_t>(bucket);
	}
	return table;
}();

// Everything beyond 64 words shares bucket 12 with 64, and negative numbers count as 0.
int bucketOf(int words) { return buckets[std::clamp(words, 0, CLinkDistanceStatistics::Unlimited)]; }

// The way back gives the upper border: 6 words are in bucket 5, whose last number is 7. Clamping
// keeps a stored bucket number inside the array.
int getLastOfBucket(int bucket) { return lastOfBucket[std::clamp<int>(bucket, 0, std::size(lastOfBucket) - 1)]; }

// What is known of children by their length, and for each length of the distances, both by bucket.
class CLengths : public CDictionaryRecord {
public:
	int Count() const { return count; }
	// Lengths are not checked here: callers must keep them from 0 to Count() - 1.
	CQuality GetQuality(int length) const { return CQuality(lengths()[length].Quality); }
	bool HasDistances(int length) const { return lengths()[length].Distances != 0; }
	std::span<const std::int32_t> GetDistances(int length) const
	{
		return ResolveList<std::int32_t>(this, lengths()[length].Distances);
	}

private:
	struct CLength {
		std::int32_t Quality;
		std::int32_t Distances;
	};
	std::int32_t count;

	// The entries lie directly behind this object, so it has to be read in place; a copy would not
	// bring them along.
	const CLength* lengths() const { return reinterpret_cast<const CLength*>(this + 1); }
};

} // namespace

class CLinkDistanceStatistics::CTable : public CDictionaryRecord {
public:
	CLinkDistanceQuality CalculateQuality(const CLinkPlace& place) const;
	int GetMaxDistance(const CLinkPlace& place) const;

private:
	using CSide = CLinkEntry::CSide;
	// What holds where nothing was counted. The quality of a distance falls evenly up to the last bucket.
	struct CDefaults {
		CQuality Length;
		int LastBucket;
	};

	std::int32_t links;
	// Reached at the last bucket; nearer ones get a share of it.
	std::int32_t farthestQuality;
	std::int32_t lastBucket;
	// Stands in for the link's own quality when the link is not in the map.
	std::int32_t linkQuality;
	std::int32_t lengthQuality;
	std::int32_t lastBucketOfKnown; // of links that are known on one side at least
	std::int32_t lengthQualityOfKnown;

	const CSide* FindLinkQuarter(const CLinkPlace& place) const;
	const CLengths* findLengths(const CSide& side) const;
	bool hasData(const CSide& side) const;
	CDefaults getDefaults(const CSide* sides) const;
	CLinkDistanceQuality withDefaultDistance(CLinkDistanceQuality quality, int distance, int last) const;
	CLinkDistanceQuality withDistance(CLinkDistanceQuality quality, const CLengths& lengths, int length, int distance,
	                                  int last) const;
	CLinkDistanceQuality forAnyLength(CLinkDistanceQuality quality, const CLengths& lengths, int distance,
	                                  int last) const;
};

// Both sides of a parent for the link's kind; none if the link is unknown.
const CLinkEntry::CSide* CLinkDistanceStatistics::CTable::FindLinkQuarter(const CLinkPlace& place) const
{
	const auto* map = ResolveOptionalReference<CCompiledHashMap<CLinkEntry>>(this, links);
	if (map == nullptr)
		return nullptr;
	const CLinkEntry* entry = map->Find({place.SurfaceSlot, 0, static_cast<std::uint32_t>(place.OrderTemplate)});
	// Four quarters, by ellipsis: an elliptic parent with a complete child gives index 2. Each
	// quarter is a pair of sides that callers index with IsRight.
	return entry != nullptr ? entry->Sides[2 * place.IsParentElliptic + place.IsChildElliptic] : nullptr;
}

// None when the list is missing or empty.
const CLengths* CLinkDistanceStatistics::CTable::findLengths(const CSide& side) const
{
	const auto* lengths = ResolveOptionalReference<CLengths>(this, side.Lengths);
	return lengths != nullptr && lengths->Count() > 0 ? lengths : nullptr;
}

// Bucket 0 decides for the whole side. Reading it is possible because findLengths rejects empty
// lists.
bool CLinkDistanceStatistics::CTable::hasData(const CSide& side) const
{
	const CLengths* lengths = findLengths(side);
	return lengths != nullptr && lengths->HasDistances(0);
}

CLinkDistanceStatistics::CTable::CDefaults CLinkDistanceStatistics::CTable::getDefaults(const CSide* sides) const
{
	// One side with data is enough, even if the caller asks about the other one.
	if (sides != nullptr && (hasData(sides[0]) || hasData(sides[1])))
		return {CQuality(lengthQualityOfKnown), lastBucketOfKnown};
	return {CQuality(lengthQuality), lastBucket};
}

static CLinkDistanceQuality withUncoveredDistance(CLinkDistanceQuality quality)
{
	// Only the distance is replaced; the qualities of link and length stay comparable.
	quality.Distance = -10 * QualityUnit;
	quality.IsCovered = false;
	return quality;
}

CLinkDistanceQuality CLinkDistanceStatistics::CTable::withDefaultDistance(CLinkDistanceQuality quality, int distance,
                                                                          int last) const
{
	if (distance > last)
		return withUncoveredDistance(quality);
	// Both numbers are buckets: with a farthest quality of -600 units and last = 6, distance 3
	// gets -300. The product is formed in 64 bits so that it can't overflow. If last is 0, only
	// distance 0 gets here, and the division has to be avoided.
	quality.Distance = last == 0 ? CQuality() : CQuality::FromUnits(std::int64_t{distance} * farthestQuality / last);
	return quality;
}

// The length is a bucket of the list.
CLinkDistanceQuality CLinkDistanceStatistics::CTable::withDistance(CLinkDistanceQuality quality,
                                                                   const CLengths& lengths, int length, int distance,
                                                                   int last) const
{
	if (!lengths.HasDistances(length))
		return withDefaultDistance(quality, distance, last);
	const std::span<const std::int32_t> distances = lengths.GetDistances(length);
	// The size of the list is the limit: 5 entries cover buckets 0 to 4, that is up to 5 words.
	if (distance >= std::ssize(distances))
		return withUncoveredDistance(quality);
	quality.Distance = CQuality(distances[distance]);
	return quality;
}

// The length that suits the distance best.
CLinkDistanceQuality CLinkDistanceStatistics::CTable::forAnyLength(CLinkDistanceQuality quality,
                                                                   const CLengths& lengths, int distance,
                                                                   int last) const
{
	CLinkDistanceQuality best = quality;
	best.Length = best.Distance = ImpossibleQuality;
	best.IsCovered = false;
	for (int length = 0; length < lengths.Count(); ++length) {
		quality.Length = lengths.GetQuality(length);
		const CLinkDistanceQuality candidate = withDistance(quality, lengths, length, distance, last);
		const bool isBetter = candidate.Length + candidate.Distance > best.Length + best.Distance;
		// A covered candidate beats an uncovered one whatever their sums. Otherwise the sum must
		// be strictly greater, so the shorter length wins a tie. The link's quality is the same
		// for all and is left out.
		if (candidate.IsCovered != best.IsCovered ? candidate.IsCovered : isBetter)
			best = candidate;
	}
	return best;
}

CLinkDistanceQuality CLinkDistanceStatistics::CTable::CalculateQuality(const CLinkPlace& place) const
{
	const int distance = bucketOf(place.Distance);
	const CSide* sides = FindLinkQuarter(place);
	const CDefaults defaults = getDefaults(sides);
	if (sides == nullptr)
		return withDefaultDistance({CQuality(linkQuality), defaults.Length, {}}, distance, defaults.LastBucket);

	const CSide& side = sides[place.IsRight];
	CLinkDistanceQuality quality = {CQuality(side.Quality), defaults.Length, {}};
	const CLengths* lengths = findLengths(side);
	if (lengths == nullptr)
		return withDefaultDistance(quality, distance, defaults.LastBucket);
	// This has to come before the bucket is taken, since bucketOf would turn the unknown length -1
	// into 0.
	if (place.ChildLength == CLinkPlace::UnknownLength)
		return forAnyLength(quality, *lengths, distance, defaults.LastBucket);

	Verify(place.ChildLength >= 0, "a child has a negative length");
	const int length = bucketOf(place.ChildLength), longest = lengths->Count() - 1;
	quality.Length = lengths->GetQuality(std::min(length, longest));
	// Beyond the longest child that was counted things get worse.
	if (length > longest && quality.Length < CQuality())
		quality.Length = quality.Length * std::min(length / std::max(longest, 1), 2);
	// A child that is too long borrows the distances of the longest one counted.
	return withDistance(quality, *lengths, std::min(length, longest), distance, defaults.LastBucket);
}

// Works in buckets and answers in words: a list of 7 distances ends with bucket 6, so the answer
// is 11.
int CLinkDistanceStatistics::CTable::GetMaxDistance(const CLinkPlace& place) const
{
	const CSide* sides = FindLinkQuarter(place);
	if (sides == nullptr || !hasData(sides[place.IsRight]))
		return getLastOfBucket(getDefaults(sides).LastBucket);

	// Can't be null here, as hasData has already found the list.
	const CLengths& lengths = *findLengths(sides[place.IsRight]);
	if (place.ChildLength != CLinkPlace::UnknownLength) {
		Verify(place.ChildLength >= 0, "a child has a negative length");
		const int length = std::min(bucketOf(place.ChildLength), lengths.Count() - 1);
		const auto distanceCount = static_cast<int>(lengths.GetDistances(length).size());
		return distanceCount != 0 ? getLastOfBucket(distanceCount - 1) : Unlimited;
	}
	// With an unknown length the most generous list counts, just as forAnyLength prefers a length
	// that covers the distance. Starting from 1 keeps the bucket below from becoming -1.
	std::size_t distanceCount = 1;
	for (int length = 0; length < lengths.Count(); ++length)
		distanceCount = std::max(distanceCount, lengths.GetDistances(length).size());
	return getLastOfBucket(static_cast<int>(distanceCount) - 1);
}

CLinkDistanceStatistics::CLinkDistanceStatistics(const CSemanticDictionary& dictionary)
	: table(CStatisticsHeader::FindTable<CTable>(dictionary.Header(), TStatisticsTable::LinkDistances))
{
}

CLinkDistanceQuality CLinkDistanceStatistics::CalculateQuality(const CLinkPlace& place) const
{
	return table != nullptr ? table->CalculateQuality(place) : CLinkDistanceQuality();
}

int CLinkDistanceStatistics::GetMaxDistance(const CLinkPlace& place) const
{
	return table != nullptr ? table->GetMaxDistance(place) : Unlimited;
}
