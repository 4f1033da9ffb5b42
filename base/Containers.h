#pragma once

#include "base/Memory.h"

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

} // namespace Brindle
