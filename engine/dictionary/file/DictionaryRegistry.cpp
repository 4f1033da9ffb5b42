/*
 * Knows the languages and lets engines share one loaded dictionary for each. GetSemanticDictionary
 * looks in the store under its lock, takes a reference to what it finds, or else loads and
 * registers a dictionary. The store's entry is no reference, so a dictionary whose count has
 * fallen to 0 can still be found there. IsRegistered then settles whether the finding or the
 * deleting thread removes the entry.
 */
#include "dictionary/file/DictionaryRegistry.h"

#include "base/Path.h"

static constexpr int JapaneseCode = 62;

// Rows with a count of 0 have no file name. GetAvailableDictionaryLanguages leaves them out, and
// GetStandardDictionaryPath refuses them unless a path was set.
static constexpr CLanguageInfo languages[] = {
	{-1, u"<Universal>", 0, u"", 0},
	{0, u"English", 1033, u"English.lxq64", 2},
	{1, u"Russian", 1049, u"Russian.lxq64", 2},
	{33, u"German", 1031, u"German.lxq64", 2},
	{3, u"French", 1036, u"French.lxq64", 1},
	{64, u"ChinesePRC", 2052, u"", 0},
	{5, u"Spanish", 1034, u"", 0},
	{6, u"Italian", 1040, u"", 0},
	{13, u"Portuguese", 2070, u"", 0},
	{JapaneseCode, u"Japanese", 1041, u"Japanese.lxq64", 2},
	{7, u"Dutch", 1043, u"", 0},
};

std::span<const CLanguageInfo> GetLanguages() { return languages; }

template <class TValue>
static const CLanguageInfo& findLanguage(TValue CLanguageInfo::*column, std::type_identity_t<TValue> value)
{
	const CLanguageInfo* found = std::ranges::find(languages, value, column);
	if (found == std::end(languages))
		GenerateCheck(ERR_SEMBRA_LANGUAGE_IS_NOT_SUPPORTED);
	return *found;
}

std::u16string_view GetLanguageName(std::uint16_t language)
{
	return findLanguage(&CLanguageInfo::Language, language).Name;
}

std::uint16_t GetJapaneseLcid() { return findLanguage(&CLanguageInfo::Code, JapaneseCode).Language; }

CArray<std::uint16_t> GetAvailableDictionaryLanguages()
{
	CArray<std::uint16_t> available;
	for (const CLanguageInfo& language : languages) {
		if (language.DictionaryCount > 0)
			available.push_back(language.Language);
	}
	return available;
}

CUnicodeString GetStandardDictionaryPath(std::uint16_t language)
{
	// A path that was set wins before the table is asked, so it also serves a language without a
	// standard dictionary.
	CUnicodeString path = ISenseStore::Instance().GetDictionaryPath(language);
	if (!path.empty())
		return path;
	const CLanguageInfo& info = findLanguage(&CLanguageInfo::Language, language);
	if (info.DictionaryCount == 0)
		GenerateCheck(ERR_SEMBRA_DICTIONARY_DOES_NOT_EXIST);
	const CUnicodeString folder = GetSharedFilesFolder(u"StandardSemanticDictionaries", GetEXEDir());
	return MergePath(folder, info.DictionaryFile);
}

static CSemanticDictionaryPtr loadDictionary(std::uint16_t language)
{
	const CMemoryManagerSwitcher processHeap; // the dictionary outlives the engine that asks for it first
	ISenseStore& store = ISenseStore::Instance();
	const CUnicodeString path = GetStandardDictionaryPath(language);
	auto dictionary = std::make_unique<CSemanticDictionary>(path);
	if (dictionary->GetLanguage() != language) {
		GenerateInternalError(Utf8Str(Format(u"%0 is a dictionary of language %1, not of %2",
		                                     {path, UnicodeStr(dictionary->GetLanguage()), UnicodeStr(language)})));
	}
	const CUnicodeString userPath = store.GetUserDictionaryPath(language);
	if (!userPath.empty())
		dictionary->AttachUserDictionary(userPath);

	// Only a complete dictionary is registered: if a step above throws, the unique_ptr deletes it
	// and the store has no entry to drop.
	store.RegisterDictionary(language, dictionary.get());
	dictionary->Registration.IsRegistered = true;
	return CSemanticDictionaryPtr(dictionary.release());
}

// One more reference, or none when the last one is gone: then another thread is about to delete the dictionary.
static CSemanticDictionaryPtr shareDictionary(const CSemanticDictionary& dictionary)
{
	std::atomic<int>& count = dictionary.Registration.ReferenceCount;
	int current = count;
	// A plain increment could raise 0 to 1 and revive a dictionary that is being deleted. When the
	// exchange fails, current holds the new count and is tested again. A count of 2 becomes 3
	// here, 4 with the reference and 3 after Release.
	while (current != 0) {
		if (count.compare_exchange_weak(current, current + 1)) {
			const CSemanticDictionaryPtr reference(&dictionary);
			dictionary.Release(); // the one that kept it alive until here
			return reference;
		}
	}
	return {};
}

CSemanticDictionaryPtr GetSemanticDictionary(std::uint16_t language)
{
	ISenseStore& store = ISenseStore::Instance();
	const std::lock_guard guard(store.GetLock());
	if (const CSemanticDictionary* loaded = store.FindDictionary(language)) {
		if (const CSemanticDictionaryPtr reference = shareDictionary(*loaded))
			return reference;
		store.DropDictionary(language, loaded);
		// From here on the other thread does not wait for the lock: the dictionary may be gone at once.
		loaded->Registration.IsRegistered = false;
	}
	return loadDictionary(language);
}

static void UnregisterAndDeleteSemanticDictionary(const CSemanticDictionary* dictionary) noexcept
{
	// The flag is tested again under the lock, because GetSemanticDictionary may have dropped the
	// entry while this thread waited. Dropping then could hit the entry of the newly loaded
	// dictionary.
	if (dictionary->Registration.IsRegistered) {
		ISenseStore& store = ISenseStore::Instance();
		const std::lock_guard guard(store.GetLock());
		if (dictionary->Registration.IsRegistered)
			store.DropDictionary(dictionary->GetLanguage(), dictionary);
	}
	// The guard ended with its block, so the deletion doesn't hold up threads that want the lock.
	delete dictionary;
}

void CSemanticDictionary::Release() const noexcept
{
	// fetch_sub answers the count before the subtraction, so 1 means the last reference. The
	// memory order lets the deleting thread see what others wrote before they let go.
	if (Registration.ReferenceCount.fetch_sub(1, std::memory_order_acq_rel) == 1)
		UnregisterAndDeleteSemanticDictionary(this);
}
