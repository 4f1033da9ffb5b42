#pragma once

#include "base/Memory.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace Brindle {

// The standard containers, on the memory manager that is current when they are made.
template <class T>
using CArray = std::vector<T, CManagedAllocator<T>>;
template <class T>
using CDeque = std::deque<T, CManagedAllocator<T>>;
template <class K, class V, class TLess = std::less<K>>
using CSortedMap = std::map<K, V, TLess, CManagedAllocator<std::pair<const K, V>>>;
template <class K, class TLess = std::less<K>>
using CSortedSet = std::set<K, TLess, CManagedAllocator<K>>;
template <class K, class V, class THash = std::hash<K>, class TEqual = std::equal_to<K>>
using CHashMap = std::unordered_map<K, V, THash, TEqual, CManagedAllocator<std::pair<const K, V>>>;
template <class K, class THash = std::hash<K>, class TEqual = std::equal_to<K>>
using CHashSet = std::unordered_set<K, THash, TEqual, CManagedAllocator<K>>;

// Adds the element unless the array has an equal one; answers whether it was new.
template <class TArray, class T>
bool AddOnce(TArray& array, T&& element)
{
	if (std::ranges::find(array, element) != array.end())
		return false;
	array.push_back(std::forward<T>(element));
	return true;
}

} // namespace Brindle
