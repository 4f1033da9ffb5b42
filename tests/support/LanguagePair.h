#pragma once

#include "support/InstalledDictionary.h"
#include "support/Languages.h"

#include <deque>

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

	void Write()
	{
		installed.emplace_back(English);
		installed.emplace_back(Russian);
	}

private:
	std::deque<CInstalledDictionary> installed;
};
