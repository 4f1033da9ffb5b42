#pragma once

#include "base/Containers.h"
#include "base/UnicodeString.h"

class CSemanticDictionary;

struct CDictionaryVersion {
	std::uint16_t Language = 0;
	CUnicodeString FileName;
	CUnicodeString Identity;
	CUnicodeString UserDictionaryFileName; // empty without a user dictionary, like the next
	CUnicodeString UserDictionaryVersion;
	CUnicodeString Version;
};

CDictionaryVersion GetDictionaryVersion(const CSemanticDictionary& dictionary);

// Tells in a debug log which dictionaries it was made with.
class CDictionaryVersionList {
public:
	CDictionaryVersion& Add(const CDictionaryVersion& version) { return versions.emplace_back(version); }
	CUnicodeString ToString() const;

private:
	CArray<CDictionaryVersion> versions;
};
