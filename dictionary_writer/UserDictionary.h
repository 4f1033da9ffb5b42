#pragma once

#include "dictionary/file/UserDictionaryHeader.h"
#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

// What a user adds to a main dictionary: classes below those of the main one, and words that mean either.
class CUserDictionary : public CDictionaryFile {
public:
	// The main dictionary has been written, and lives on.
	explicit CUserDictionary(const CDictionary& mainDictionary);

	CUserDictionaryHeader Header;
	CClasses Classes;
	CLexemes Lexemes;

	void SetVersion(std::u16string_view text) { CopyToHeader(Header.VersionText, text); }
	// A class of either dictionary may have several marks.
	void Mark(const CClassDescription& marked, std::u16string_view text)
	{
		markers.Add(marked.Number, Image.AddText(text));
	}
	// An object of the main dictionary, to refer to it.
	CLabel MainObject(CLabel label) { return Image.AddForeign(mainDictionary.Image.GetId(label)); }

	void Set(std::int32_t CUserDictionaryHeader::*place, CLabel table) { tables.emplace_back(place, table); }

	// Ends the description.
	void Write(std::u16string_view path);

private:
	const CDictionary& mainDictionary;
	CKeyedTable markers;
	std::vector<std::pair<std::int32_t CUserDictionaryHeader::*, CLabel>> tables;

	void setToolIds(CToolIds&& ids, std::int32_t CUserDictionaryHeader::*numbers,
	                std::int32_t CUserDictionaryHeader::*toolIds);
	void writeClasses();
	void writeLexemes();
};

} // namespace DictionaryWriter
