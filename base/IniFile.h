#pragma once

#include "base/UnicodeString.h"

namespace Brindle {

// A settings file of sections, keys and values, written back with its sections and keys in their order.
class CIniFile {
public:
	explicit CIniFile(std::u16string_view fileName); // a file that does not exist yet is empty

	bool HasValue(std::u16string_view section, std::u16string_view key) const;
	CUnicodeString GetValue(std::u16string_view section, std::u16string_view key,
	                        std::u16string_view defaultValue = {}) const;
	void SetValue(std::u16string_view section, std::u16string_view key, std::u16string_view value);
	void DeleteValue(std::u16string_view section, std::u16string_view key);

	void Save() const;

private:
	struct CEntry {
		CUnicodeString Key;
		CUnicodeString Value;
	};
	struct CSection {
		CUnicodeString Name;
		CArray<CEntry> Entries;
	};
	CUnicodeString fileName;
	CArray<CSection> sections;

	const CEntry* find(std::u16string_view section, std::u16string_view key) const;
};

} // namespace Brindle
