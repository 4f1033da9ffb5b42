#pragma once

#include "dictionary/file/DictionaryRegistry.h"
#include "base/TemporaryFile.h"

// Keeps the dictionary of a request's language loaded, with the user dictionary that came in the request, if any.
// Engines share a loaded dictionary, and each newcomer compares its user dictionary with the file of that one. So this
// file is not deleted with the request that brought it, but by the first one that ends while nobody holds the
// dictionary, or with the process.
class CRequestDictionary {
public:
	CRequestDictionary(std::uint16_t language, std::unique_ptr<CTemporaryFile> userDictionary);
	~CRequestDictionary();
	CRequestDictionary(const CRequestDictionary&) = delete;
	CRequestDictionary& operator=(const CRequestDictionary&) = delete;

	const CUnicodeString& UserDictionaryPath() const { return userDictionaryPath; }

private:
	const std::uint16_t language;
	CSemanticDictionaryPtr dictionary;
	CUnicodeString userDictionaryPath;
};
