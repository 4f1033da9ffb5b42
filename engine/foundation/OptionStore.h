#pragma once

#include "base/Containers.h"
#include "base/UnicodeString.h"
#include "foundation/FixedPoint.h"

// A section name or key: found by its normalised form, which has no blanks around it and no lower case.
struct OptionKeyPair {
	explicit OptionKeyPair(std::u16string_view text);

	CUnicodeString Text;
	CUnicodeString Normalised;
};

class COptionSection {
public:
	struct CEntry {
		CUnicodeString Key; // as written
		CUnicodeString Value;
	};

	explicit COptionSection(std::u16string_view name) : name(name) {}

	const CUnicodeString& GetName() const { return name; }
	const CArray<CEntry>& Entries() const { return entries; }

	void SetValue(std::u16string_view key, std::u16string_view value);
	const CUnicodeString* FindValue(std::u16string_view key) const;

	// Replaces the value if the option is there and is written as one of its kind.
	void ReadValue(std::u16string_view key, std::int32_t& value) const;
	void ReadValue(std::u16string_view key, double& value) const;
	void ReadValue(std::u16string_view key, CQuality& value) const;
	void ReadValue(std::u16string_view key, bool& value) const;

private:
	CUnicodeString name;
	CArray<CEntry> entries;
	CStringMap<int> indexes; // by normalised key
};

// The tuning and debug options of one engine, as texts by section and key. Whoever reads one names what holds without
// it: nothing that is missing is an error.
class CEngineDebugInfoIni {
public:
	// Replaces everything by the options of a file; no name leaves none.
	void Load(std::u16string_view fileName);
	const CUnicodeString& GetPath() const { return fileName; }
	void ParseLines(const CArray<CUnicodeString>& lines);
	void SetValue(std::u16string_view section, std::u16string_view key, std::u16string_view value);

	CUnicodeString GetValue(std::u16string_view section, std::u16string_view key,
	                        std::u16string_view defaultValue = {}) const;
	bool HasValue(std::u16string_view section, std::u16string_view key) const;
	const COptionSection* FindSection(std::u16string_view name) const;
	// Keys as written and their values, in the order of the file.
	void GetSectionPairs(std::u16string_view section, CArray<std::pair<CUnicodeString, CUnicodeString>>& pairs) const;

	// The value if it is written as one of its kind, else the default.
	template <class T>
	T GetNumber(std::u16string_view section, std::u16string_view key, T defaultValue) const
	{
		if (const COptionSection* found = FindSection(section))
			found->ReadValue(key, defaultValue);
		return defaultValue;
	}
	// Most switches are on at exactly 1; those that are read with GetNumber and a bool may also be true.
	bool IsOn(std::u16string_view section, std::u16string_view key) const { return GetNumber(section, key, 0) == 1; }
	// One item that is no number empties the whole list.
	CArray<std::int32_t> GetNumberList(std::u16string_view section, std::u16string_view key) const;
	// An internal error that says where the value stands.
	[[noreturn]] void FailBadValue(std::u16string_view section, std::u16string_view key) const;

private:
	CUnicodeString fileName;
	CArray<COptionSection> sections;
	CStringMap<int> indexes; // by normalised name

	const CUnicodeString* findValue(std::u16string_view section, std::u16string_view key) const;
	COptionSection& getOrAddSection(std::u16string_view name);
};

// The texts 0 and 1, or false and true; anything else leaves the value as it is.
void ParseSwitch(std::u16string_view text, bool& value);

// Items of a list are separated by blanks and commas; an item in quotes may contain both.
void SplitOptionList(std::u16string_view value, CArray<CUnicodeString>& items);
