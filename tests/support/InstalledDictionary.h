#pragma once

#include "base/Path.h"
#include "dictionary_writer/Dictionary.h"
#include "modules/dictionaries_holder/SenseStore.h"

// A described dictionary, written to where engines look for that of its language, as long as the object lives.
class CInstalledDictionary {
public:
	const std::uint16_t Language;

	explicit CInstalledDictionary(DictionaryWriter::CDictionary& description)
		: Language(description.Header.Language), path(TempFile::New(u"dictionary", u"lxq64"))
	{
		description.Write(path);
		ISenseStore::Instance().SetDictionaryPath(Language, path);
	}
	~CInstalledDictionary()
	{
		ISenseStore::Instance().SetDictionaryPath(Language, u"");
		TempFile::Delete(path);
	}
	CInstalledDictionary(const CInstalledDictionary&) = delete;
	CInstalledDictionary& operator=(const CInstalledDictionary&) = delete;

private:
	const CUnicodeString path;
};
