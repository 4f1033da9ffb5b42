/*
 * Reads a settings file into memory, looks up and changes entries there, and writes them all back
 * on Save; until then the file stays as it was. Names of sections and keys are compared without
 * regard to case. Doubles in the file are kept as they are, and the first match answers a lookup.
 */
#include "base/IniFile.h"

#include "base/Error.h"
#include "base/FileReplacement.h"
#include "base/Path.h"

#include <algorithm>

namespace Brindle {

CIniFile::CIniFile(std::u16string_view fileName) : fileName(fileName)
{
	if (!FileExists(fileName))
		return;
	int lineNumber = 0;
	for (const CUnicodeString& text : ReadText(fileName)) {
		++lineNumber;
		const std::u16string_view line = TrimmedView(text);
		// These lines are not stored, so Save writes the file without them.
		if (line.empty() || line.starts_with(u';'))
			continue;
		if (line.starts_with(u'[') && line.ends_with(u']')) {
			sections.push_back({CUnicodeString(TrimmedView(line.substr(1, line.size() - 2))), {}});
			continue;
		}
		// The first sign divides the line: "Path = a=b" gives the key "Path" and the value "a=b".
		// A line without one, or an entry before the first section, is an error.
		const std::size_t equals = line.find(u'=');
		if (equals == std::u16string_view::npos || sections.empty())
			GenerateCheck(ERR_BAD_INI_FILE, fileName, UnicodeStr(lineNumber));
		sections.back().Entries.push_back({CUnicodeString(TrimmedView(line.substr(0, equals))),
		                                   CUnicodeString(TrimmedView(line.substr(equals + 1)))});
	}
}

const CIniFile::CEntry* CIniFile::find(std::u16string_view section, std::u16string_view key) const
{
	// A section may occur twice, so the search goes on after one that lacks the key.
	for (const CSection& candidate : sections) {
		if (candidate.Name.CompareNoCase(section) != 0)
			continue;
		for (const CEntry& entry : candidate.Entries) {
			if (entry.Key.CompareNoCase(key) == 0)
				return &entry;
		}
	}
	return nullptr;
}

bool CIniFile::HasValue(std::u16string_view section, std::u16string_view key) const
{
	return find(section, key) != nullptr;
}

CUnicodeString CIniFile::GetValue(std::u16string_view section, std::u16string_view key,
                                  std::u16string_view defaultValue) const
{
	const CEntry* entry = find(section, key);
	return entry != nullptr ? entry->Value : CUnicodeString(defaultValue);
}

void CIniFile::SetValue(std::u16string_view section, std::u16string_view key, std::u16string_view value)
{
	// Save would write a line break as it is, and the next reading would take the rest of the
	// value for a line of its own.
	Verify(value.find_first_of(u"\r\n") == std::u16string_view::npos, "a value of a settings file is one line");
	if (const CEntry* entry = find(section, key)) {
		// The sections are not const in this method, so the cast is allowed.
		const_cast<CEntry*>(entry)->Value = value;
		return;
	}
	// A new key goes to the end of the first section with that name, a new section to the end of
	// the file.
	auto place = std::find_if(sections.begin(), sections.end(), [section](const CSection& candidate) {
		return candidate.Name.CompareNoCase(section) == 0;
	});
	if (place == sections.end())
		place = sections.insert(place, {CUnicodeString(section), {}});
	place->Entries.push_back({CUnicodeString(key), CUnicodeString(value)});
}

void CIniFile::DeleteValue(std::u16string_view section, std::u16string_view key)
{
	for (CSection& candidate : sections) {
		// All doubles must go: if one were left, find would return it from now on.
		if (candidate.Name.CompareNoCase(section) == 0)
			std::erase_if(candidate.Entries, [key](const CEntry& entry) { return entry.Key.CompareNoCase(key) == 0; });
	}
}

void CIniFile::Save() const
{
	CUnicodeString text;
	for (const CSection& section : sections) {
		text.append(u"[").append(section.Name).append(u"]\n");
		for (const CEntry& entry : section.Entries)
			text.append(entry.Key).append(u"=").append(entry.Value).append(u"\n");
	}
	// The result is UTF-8 even if the file was read as UTF-16.
	const std::string bytes = Utf8Str(text);
	CFileReplacement file(fileName);
	file.Write(bytes.data(), static_cast<int>(bytes.size()));
	// Without this call the destructor would delete the new file, and the changes would be lost.
	file.Close();
}

} // namespace Brindle
