#pragma once

#include "base/TemporaryFile.h"
#include "dictionary_writer/Dictionary.h"
#include "modules/dictionaries_holder/SenseStore.h"

// A described dictionary, written to where engines look for that of its language, as long as the object lives.
class CInstalledDictionary {
public:
	const std::uint16_t Language;

	explicit CInstalledDictionary(DictionaryWriter::CDictionary& description)
		: Language(description.Header.Language)
	{
		description.Write(file.Name());
		ISenseStore::Instance().SetDictionaryPath(Language, file.Name());
	}
	~CInstalledDictionary() { ISenseStore::Instance().SetDictionaryPath(Language, u""); }
	CInstalledDictionary(const CInstalledDictionary&) = delete;
	CInstalledDictionary& operator=(const CInstalledDictionary&) = delete;

private:
	const CTemporaryFile file;
};
