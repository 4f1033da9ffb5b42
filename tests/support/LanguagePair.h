#pragma once

#include "base/Path.h"
#include "dictionary_writer/Dictionary.h"
#include "modules/dictionaries_holder/SenseStore.h"
#include "support/Languages.h"

// Dictionaries of English and Russian where engines look for them, as long as the object lives. They may be described
// further before they are written.
class CLanguagePair {
public:
	DictionaryWriter::CDictionary English{::English};
	DictionaryWriter::CDictionary Russian{::Russian};

	CLanguagePair()
	{
		for (DictionaryWriter::CDictionary* dictionary : {&English, &Russian})
			dictionary->SetIdentity(u"pair");
	}
	~CLanguagePair()
	{
		for (const auto& [language, path] : files) {
			ISenseStore::Instance().SetDictionaryPath(language, u"");
			TempFile::Delete(path);
		}
	}
	CLanguagePair(const CLanguagePair&) = delete;
	CLanguagePair& operator=(const CLanguagePair&) = delete;

	void Write()
	{
		write(English);
		write(Russian);
	}

private:
	std::vector<std::pair<std::uint16_t, CUnicodeString>> files;

	void write(DictionaryWriter::CDictionary& dictionary)
	{
		const CUnicodeString path = TempFile::New(u"dictionary", u"lxq64");
		dictionary.Write(path);
		files.emplace_back(dictionary.Header.Language, path);
		ISenseStore::Instance().SetDictionaryPath(dictionary.Header.Language, path);
	}
};
