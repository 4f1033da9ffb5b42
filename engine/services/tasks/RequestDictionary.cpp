/*
 * Holds a request's dictionary loaded and the file of its user dictionary in place; constructor
 * and destructor work under the store's lock on one map of files, which outlives the single
 * request.
 */
#include "services/tasks/RequestDictionary.h"

#include "context/DictionaryFiles.h"

#include <map>

// By language, under the lock of the dictionaries holder.
static std::map<std::uint16_t, std::unique_ptr<CTemporaryFile>> receivedUserDictionaries;

CRequestDictionary::CRequestDictionary(std::uint16_t language, std::unique_ptr<CTemporaryFile> userDictionary)
	: language(language)
{
	ISenseStore& store = ISenseStore::Instance();
	const std::lock_guard guard(store.GetLock());
	// Makes the entry that at() in the destructor relies on, even if no file came.
	std::unique_ptr<CTemporaryFile>& received = receivedUserDictionaries[language];
	dictionary = GetDictionaryWithUserDictionary(language, userDictionary ? userDictionary->Name() : CUnicodeString());
	userDictionaryPath = store.GetUserDictionaryPath(language);
	// The file is kept only if the store uses this very path; otherwise it goes with the
	// parameter.
	if (userDictionary && userDictionary->Name() == userDictionaryPath)
		received = std::move(userDictionary);
}

CRequestDictionary::~CRequestDictionary()
{
	ISenseStore& store = ISenseStore::Instance();
	const std::lock_guard guard(store.GetLock());
	// Released before the lookup, so that this request's own hold doesn't make the dictionary look
	// used.
	dictionary.Release();
	if (store.FindDictionary(language) != nullptr)
		return;
	std::unique_ptr<CTemporaryFile>& received = receivedUserDictionaries.at(language);
	if (received && received->Name() == userDictionaryPath)
		store.SetUserDictionaryPath(language, {});
	received.reset();
}
