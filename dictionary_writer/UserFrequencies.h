#pragma once

#include "dictionary_writer/Tables.h"

namespace DictionaryWriter {

// A file of user frequency statistics: how often a user's texts have classes together with other numbered objects.
class CUserFrequencies {
public:
	void AddPair(std::uint16_t language, std::int32_t classToolId, std::int32_t other, std::int32_t count)
	{
		languages[language][classToolId][other] = count;
	}
	// A word as tries have it, and how it is written.
	void AddWord(std::u16string_view word, std::u16string_view form) { words.emplace_back(word, form); }
	void AddKey(std::int32_t key, std::int32_t count) { keyCounts.Add(key, count); }

	// Ends the description.
	void Write(std::u16string_view path);

private:
	using TCounts = std::map<std::int32_t, std::int32_t>;
	std::map<std::uint16_t, std::map<std::int32_t, TCounts>> languages;
	CKeyedTable keyCounts;
	std::vector<std::pair<std::u16string, std::u16string>> words;
};

} // namespace DictionaryWriter
