/*
 * Keeps the process-wide dictionaries folder and passes dictionary paths to the shared store. A
 * change of folder rewrites the path of each listed language. A path for one language is taken
 * over as long as no dictionary is loaded for it; after that a call merely checks that the files
 * agree, so paths have to be set before the dictionary is first asked for. The store's lock is
 * held from the check to the change.
 */
#include "context/DictionaryFiles.h"

#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "dictionary/file/DictionaryIntegrity.h"

static std::mutex folderLock; // taken before the lock of the dictionaries holder
static std::u16string dictionariesFolder;

CUnicodeString GetDictionariesFolder()
{
	const std::lock_guard guard(folderLock);
	return CUnicodeString(dictionariesFolder);
}

void SetDictionariesFolder(std::u16string_view folder)
{
	const std::lock_guard guard(folderLock);
	// The same folder again changes nothing, so paths given by UseDictionaryFile in the meantime
	// stay.
	if (folder == dictionariesFolder)
		return;
	dictionariesFolder = folder;

	ISenseStore& store = ISenseStore::Instance();
	const std::lock_guard storeGuard(store.GetLock());
	for (const CLanguageInfo& language : GetLanguages()) {
		const bool isInFolder = !folder.empty() && !language.DictionaryFile.empty();
		store.SetDictionaryPath(language.Language, isInFolder ? MergePath(folder, language.DictionaryFile) : u"");
	}
}

void UseDictionaryFile(std::uint16_t language, std::u16string_view path)
{
	ISenseStore& store = ISenseStore::Instance();
	const std::lock_guard guard(store.GetLock());
	if (const CSemanticDictionary* loaded = store.FindDictionary(language)) {
		Verify(AreSameDictionaryFiles(loaded->MemoryManager().GetMappedFileName(0), path),
		       "the language is in use with another dictionary");
	} else {
		store.SetDictionaryPath(language, path);
	}
}

void SetUserDictionaryPath(std::uint16_t language, std::u16string_view path)
{
	ISenseStore& store = ISenseStore::Instance();
	const std::lock_guard guard(store.GetLock());
	if (store.FindDictionary(language) != nullptr) {
		Verify(path.empty() || AreSameDictionaryFiles(store.GetUserDictionaryPath(language), path),
		       "the language is in use with another user dictionary");
	} else {
		store.SetUserDictionaryPath(language, path);
	}
}

CSemanticDictionaryPtr GetDictionaryWithUserDictionary(std::uint16_t language, std::u16string_view userPath)
{
	// Held over both steps, so that the path can't change between them. SetUserDictionaryPath
	// takes the lock again, so it must be recursive.
	const std::lock_guard guard(ISenseStore::Instance().GetLock());
	SetUserDictionaryPath(language, userPath);
	try {
		return GetSemanticDictionary(language);
	} catch (...) {
		// If the language is loaded after all, an empty path passes the check and changes nothing.
		SetUserDictionaryPath(language, {});
		throw;
	}
}

CPtr<const Morphology::ILanguage> GetMorphologyLanguage(std::uint16_t language)
{
	const auto morphology = CreateObject<Morphology::IEngine>(u"MorphologyEngine.5");
	const CUnicodeString dataFolder = GetDictionariesFolder();
	if (!dataFolder.empty())
		morphology->SetDataFolder(dataFolder);
	return morphology->GetLanguage(language);
}
