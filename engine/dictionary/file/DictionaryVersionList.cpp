/*
 * Gathers what identifies a dictionary and its user dictionary, and writes such records one behind
 * the other as text.
 */
#include "dictionary/file/DictionaryVersionList.h"

#include "dictionary/SemanticDictionary.h"

CUnicodeString CDictionaryVersionList::ToString() const
{
	CUnicodeString text;
	for (const CDictionaryVersion& version : versions) {
		// Each field is closed by a semicolon even when empty, so a dictionary always takes six
		// fields; without a user dictionary the fourth and fifth are empty.
		text += Format(u"%0;%1;%2;%3;%4;%5;",
		               {UnicodeStr(version.Language), version.FileName, version.Identity,
		                version.UserDictionaryFileName, version.UserDictionaryVersion, version.Version});
	}
	return text;
}

CDictionaryVersion GetDictionaryVersion(const CSemanticDictionary& dictionary)
{
	CDictionaryVersion version;
	version.Language = dictionary.GetLanguage();
	// Mapping 0 is the file that the manager opened first.
	version.FileName = dictionary.MemoryManager().GetMappedFileName(0);
	version.Identity = dictionary.GetIdentityString();
	version.Version = GetHeaderText(dictionary.Header().VersionText);
	const CUserDictionary& userDictionary = dictionary.UserDictionary();
	if (userDictionary.IsAttached()) {
		version.UserDictionaryFileName = userDictionary.GetFileName();
		version.UserDictionaryVersion = GetHeaderText(userDictionary.Header().VersionText);
	}
	return version;
}
