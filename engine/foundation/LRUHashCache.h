#pragma once

#include "base/Base.h"
#include "base/Numbers.h"

#include <deque>

// Remembers answers to repeated questions in a fixed amount of memory. The hash of a key picks a bucket; a bucket that
// is full forgets the entry that was not asked for longest. A key has a member Hash(), and keys are compared by ==.
// One may ask with another type that becomes a key of the cache: with a view in place of a string.
template <class TKey, class TValue, int EntriesOfBucket = 4>
class CLRUHashCache {
public:
	explicit CLRUHashCache(int bucketCount) : bucketCount(bucketCount) {}

	// None when the answer is not known.
	template <class TQuestion = TKey>
	const TValue* Find(const TQuestion& key)
	{
		const std::uint32_t number = places.empty() ? 0 : placeOf(key);
		if (number == 0)
			return nullptr;
		CBucket& bucket = buckets[number - 1];
		for (int place = 0; place < bucket.Count; ++place) {
			const int entry = bucket.Order[place];
			if (bucket.Keys[entry] == key) {
				bucket.MoveToFront(place);
				return &bucket.Values[entry];
			}
		}
		return nullptr;
	}

	// For a key that was not found. Keys and values are copied where the cache lives, outside of sentence heaps.
	template <class TQuestion = TKey>
	const TValue& Insert(const TQuestion& key, const TValue& value)
	{
		const CMemoryManagerSwitcher defaultManager;
		if (places.empty())
			allocate();
		TKey newKey = key;
		TValue newValue = value;
		std::uint32_t& number = placeOf(key);
		if (number == 0) {
			buckets.emplace_back().Place = static_cast<std::uint32_t>(&number - places.data());
			number = static_cast<std::uint32_t>(buckets.size());
		} // beyond here nothing fails
		CBucket& bucket = buckets[number - 1];
		if (bucket.Count < EntriesOfBucket) {
			bucket.Order[bucket.Count] = static_cast<std::uint8_t>(bucket.Count);
			++bucket.Count;
		}
		const int entry = bucket.Order[bucket.Count - 1];
		bucket.Keys[entry] = std::move(newKey);
		bucket.Values[entry] = std::move(newValue);
		bucket.MoveToFront(bucket.Count - 1);
		return bucket.Values[entry];
	}

	int BucketCount() const { return bucketCount; }
	std::size_t AllocatedSize() const { return places.capacity() * sizeof(places[0]); } // of the table itself

	// In entries. A change drops what is there.
	void SetCacheCapacity(int entries)
	{
		Verify(entries > 0, "a cache has room for one entry at least");
		const int wanted = (entries - 1) / EntriesOfBucket + 1;
		const int newCount = places.empty() ? wanted : UpperPrimeNumber(wanted);
		if (newCount != std::exchange(bucketCount, newCount))
			Free();
	}

	// Forgets everything and keeps the memory …
	void Clear()
	{
		const CMemoryManagerSwitcher defaultManager;
		for (const CBucket& bucket : buckets)
			places[bucket.Place] = 0;
		buckets.clear();
	}
	// … or gives it back.
	void Free()
	{
		places = std::vector<std::uint32_t>();
		buckets.clear();
	}

private:
	struct CBucket {
		std::uint32_t Place = 0;
		std::uint8_t Count = 0;
		std::uint8_t Order[EntriesOfBucket] = {}; // entries, from the most recently used one
		TKey Keys[EntriesOfBucket] = {};
		TValue Values[EntriesOfBucket] = {};

		void MoveToFront(int place) { std::rotate(Order, Order + place, Order + place + 1); }
	};

	int bucketCount;
	// Most buckets of a short text stay empty: only those that are used exist, and the table has their numbers, from 1.
	std::vector<std::uint32_t> places; // made when the first answer comes
	std::deque<CBucket> buckets;

	void allocate()
	{
		Verify(bucketCount > 0, "a cache has one bucket at least");
		bucketCount = UpperPrimeNumber(bucketCount - 1);
		places.resize(bucketCount);
	}
	template <class TQuestion = TKey>
	std::uint32_t& placeOf(const TQuestion& key)
	{
		return places[key.Hash() % static_cast<std::uint32_t>(bucketCount)];
	}
};
