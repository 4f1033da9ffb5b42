#pragma once

#include <cstdint>
#include <vector>

namespace Morphology {

// 64-bit keys with 32-bit values, in one block. It is filled while a lexicon loads and only read afterwards.
class CFlatTable {
public:
	static constexpr std::uint32_t None = UINT32_MAX;

	std::uint32_t Find(std::uint64_t key) const
	{
		for (std::size_t place = home(key);; place = (place + 1) & mask) {
			if (entries[place].Value == None || entries[place].Key == key)
				return entries[place].Value;
		}
	}

	// The value of the key, to be set by the caller when it is None: until then the key is not there.
	std::uint32_t& Add(std::uint64_t key)
	{
		if ((count + 1) * 2 > entries.size())
			grow();
		std::size_t place = home(key);
		while (entries[place].Value != None && entries[place].Key != key)
			place = (place + 1) & mask;
		count += entries[place].Value == None;
		entries[place].Key = key;
		return entries[place].Value;
	}

private:
	struct CEntry {
		std::uint64_t Key = 0;
		std::uint32_t Value = None;
	};
	std::vector<CEntry> entries = std::vector<CEntry>(16);
	std::size_t mask = 15;
	std::size_t count = 0;

	std::size_t home(std::uint64_t key) const { return ((key * 0x9E3779B97F4A7C15) >> 32) & mask; }
	void grow()
	{
		std::vector<CEntry> old(entries.size() * 4);
		old.swap(entries);
		mask = entries.size() - 1;
		for (const CEntry& entry : old) {
			if (entry.Value == None)
				continue;
			std::size_t place = home(entry.Key);
			while (entries[place].Value != None)
				place = (place + 1) & mask;
			entries[place] = entry;
		}
	}
};

} // namespace Morphology
