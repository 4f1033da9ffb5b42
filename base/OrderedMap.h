#pragma once

#include "base/Containers.h"

#include <bit>
#include <ranges>

namespace Brindle {

// A hash map that is walked in the order in which its entries came, so that keys may be addresses and the result still
// is the same in every run. A key may have several values; they keep their order too.
//
// Entries never move: references and iterators stay valid until their own entry is erased, and a walk reaches the
// entries that are added on its way. Memory is taken as by the containers of Containers.h; an empty map has none.
template <class K, class V, class THash = std::hash<K>, class TEqual = std::equal_to<K>>
class COrderedMap {
public:
	using value_type = std::pair<const K, V>;

private:
	struct CNode {
		value_type Entry;
		CNode* Previous = nullptr;
		CNode* Next = nullptr;
		CNode* NextOfKey = nullptr;
		// Only the first node of a key has these.
		CNode* LastOfKey = nullptr;
		CNode* NextInBucket = nullptr;
	};

	template <class TEntry, CNode* CNode::*Link>
	class CIterator {
	public:
		using value_type = std::remove_const_t<TEntry>;
		using difference_type = std::ptrdiff_t;

		CIterator() = default;
		explicit CIterator(CNode* node) : node(node) {}

		TEntry& operator*() const { return node->Entry; }
		TEntry* operator->() const { return &node->Entry; }
		CIterator& operator++()
		{
			node = node->*Link;
			return *this;
		}
		CIterator operator++(int) { return CIterator(std::exchange(node, node->*Link)); }
		bool operator==(const CIterator&) const = default;

	private:
		friend COrderedMap;
		CNode* node = nullptr;
	};

public:
	using iterator = CIterator<value_type, &CNode::Next>;
	using const_iterator = CIterator<const value_type, &CNode::Next>;

	COrderedMap() = default;
	COrderedMap(const COrderedMap& other) : COrderedMap() { *this = other; }
	COrderedMap(COrderedMap&& other) noexcept : buckets(other.buckets.get_allocator()) { swapEntries(other); }
	~COrderedMap() { destroyNodes(); }
	COrderedMap& operator=(const COrderedMap& other)
	{
		if (this != &other) {
			clear();
			for (const auto& [key, value] : other)
				Add(key, value);
		}
		return *this;
	}
	COrderedMap& operator=(COrderedMap&& other)
	{
		if (this == &other)
			return *this;
		clear();
		if (buckets.get_allocator() == other.buckets.get_allocator()) {
			swapEntries(other);
		} else {
			for (auto& [key, value] : other)
				Add(key, std::move(value));
			other.clear();
		}
		return *this;
	}

	// Entries, not keys.
	int size() const { return count; }
	bool empty() const { return count == 0; }
	iterator begin() { return iterator(first); }
	iterator end() { return {}; }
	const_iterator begin() const { return const_iterator(first); }
	const_iterator end() const { return {}; }

	bool contains(const K& key) const { return findNode(key) != nullptr; }
	// The first value of a key; none if it has none.
	V* Find(const K& key) { return valueOf(findNode(key)); }
	const V* Find(const K& key) const { return valueOf(findNode(key)); }
	// All values of a key, as a range.
	auto ValuesOf(const K& key) { return valuesOf<value_type>(key); }
	auto ValuesOf(const K& key) const { return valuesOf<const value_type>(key); }

	// The first value of a key, which is made if there is none.
	V& operator[](const K& key)
	{
		V* const found = Find(key);
		return found != nullptr ? *found : append(key, V(), nullptr);
	}
	// One more value, behind those that the key has.
	V& Add(const K& key, V value) { return append(key, std::move(value), findNode(key)); }

	// One entry; answers the next.
	iterator erase(iterator place)
	{
		const iterator next(place.node->Next);
		unlinkFromKey(place.node);
		remove(place.node);
		return next;
	}
	// All values of a key; answers how many they were.
	int erase(const K& key)
	{
		CNode* node = findNode(key);
		if (node == nullptr)
			return 0;
		placeInBucket(node) = node->NextInBucket;
		const int countBefore = count;
		while (node != nullptr)
			remove(std::exchange(node, node->NextOfKey));
		return countBefore - count;
	}
	// The first entry with this key and value; false if there is none.
	bool EraseValue(const K& key, const V& value)
	{
		for (CNode* node = findNode(key); node != nullptr; node = node->NextOfKey) {
			if (node->Entry.second == value) {
				erase(iterator(node));
				return true;
			}
		}
		return false;
	}
	void clear()
	{
		destroyNodes();
		std::ranges::fill(buckets, nullptr);
		first = last = nullptr;
		count = 0;
	}

private:
	static constexpr std::size_t FirstBucketCount = 8;

	CArray<CNode*> buckets; // a power of two; each is a chain of the first nodes of keys
	CNode* first = nullptr;
	CNode* last = nullptr;
	int count = 0;

	static V* valueOf(CNode* node) { return node != nullptr ? &node->Entry.second : nullptr; }
	template <class TEntry>
	auto valuesOf(const K& key) const
	{
		using TIterator = CIterator<TEntry, &CNode::NextOfKey>;
		return std::views::values(std::ranges::subrange(TIterator(findNode(key)), TIterator()));
	}

	// The multiplication spreads addresses, whose low bits are all alike.
	std::size_t bucketOf(const K& key) const
	{
		return THash()(key) * 0x9E37'79B9'7F4A'7C15 >> (std::countl_zero(buckets.size()) + 1);
	}
	CNode* findNode(const K& key) const
	{
		CNode* node = empty() ? nullptr : buckets[bucketOf(key)];
		while (node != nullptr && !TEqual()(node->Entry.first, key))
			node = node->NextInBucket;
		return node;
	}
	CNode*& placeInBucket(const CNode* firstOfKey)
	{
		CNode** place = &buckets[bucketOf(firstOfKey->Entry.first)];
		while (*place != firstOfKey)
			place = &(*place)->NextInBucket;
		return *place;
	}
	void putIntoBucket(CNode* node) { node->NextInBucket = std::exchange(buckets[bucketOf(node->Entry.first)], node); }

	void growBuckets()
	{
		buckets.assign(std::max(FirstBucketCount, 2 * std::bit_floor<std::size_t>(count)), nullptr);
		for (CNode* node = first; node != nullptr; node = node->Next) {
			if (node->LastOfKey != nullptr)
				putIntoBucket(node);
		}
	}
	V& append(const K& key, V&& value, CNode* firstOfKey)
	{
		if (firstOfKey == nullptr && count >= std::ssize(buckets))
			growBuckets();
		CNode* const node = createNode(key, std::move(value));
		node->Previous = last;
		(last != nullptr ? last->Next : first) = node;
		last = node;
		++count;
		if (firstOfKey != nullptr) {
			std::exchange(firstOfKey->LastOfKey, node)->NextOfKey = node;
		} else {
			node->LastOfKey = node;
			putIntoBucket(node);
		}
		return node->Entry.second;
	}
	CNode* createNode(const K& key, V&& value) const
	{
		void* const place = AllocFrom(buckets.get_allocator().Manager(), sizeof(CNode));
		try {
			return new (place) CNode{value_type(key, std::move(value))};
		} catch (...) {
			doFree(place);
			throw;
		}
	}

	void unlinkFromKey(CNode* node)
	{
		CNode* const firstOfKey = findNode(node->Entry.first);
		if (node == firstOfKey) {
			placeInBucket(node) = node->NextInBucket;
			if (CNode* const heir = node->NextOfKey) {
				heir->LastOfKey = node->LastOfKey;
				putIntoBucket(heir);
			}
			return;
		}
		CNode* before = firstOfKey;
		while (before->NextOfKey != node)
			before = before->NextOfKey;
		before->NextOfKey = node->NextOfKey;
		if (firstOfKey->LastOfKey == node)
			firstOfKey->LastOfKey = before;
	}
	void remove(CNode* node)
	{
		(node->Previous != nullptr ? node->Previous->Next : first) = node->Next;
		(node->Next != nullptr ? node->Next->Previous : last) = node->Previous;
		--count;
		destroy(node);
	}
	static void destroy(CNode* node)
	{
		node->~CNode();
		doFree(node);
	}
	void destroyNodes()
	{
		for (CNode* node = first; node != nullptr;)
			destroy(std::exchange(node, node->Next));
	}
	void swapEntries(COrderedMap& other) noexcept
	{
		buckets.swap(other.buckets);
		std::swap(first, other.first);
		std::swap(last, other.last);
		std::swap(count, other.count);
	}
};

} // namespace Brindle
