/*
 * Turns a language identifier into a loaded language. The engine makes a file name from the
 * identifier, prefers a text lexicon in its data folder to the compiled one among the resources,
 * and passes the path to a cache that all engines share.
 */
#include "base/Module.h"

#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "modules/morphology/Language.h"

#include <map>
#include <mutex>

namespace Morphology {

static constexpr std::u16string_view resourcePrefix = u"MorphoRes";
static constexpr std::u16string_view textExtension = u".lexicon";

// The languages of the process, by their files. They stay until the module goes: whatever they returned refers to them.
static CPtr<const ILanguage> getLoadedLanguage(const CUnicodeString& lexiconFile)
{
	static std::mutex lock;
	static std::map<CUnicodeString, CPtr<const ILanguage>> languages;
	// Held during loading too, so a second caller waits and then finds the entry instead of
	// loading the file again.
	const std::lock_guard guard(lock);
	// Must precede the allocations below: the map's entries and the language outlive this call.
	const CMemoryManagerSwitcher processHeap;
	const auto known = languages.find(lexiconFile);
	if (known != languages.end())
		return known->second;
	const CPtr<const ILanguage> language(new CLanguage(lexiconFile));
	languages.emplace(lexiconFile, language);
	return language;
}

class CEngine final : public IEngine {
public:
	void SetDataFolder(std::u16string_view folder) override { dataFolder = folder; }

	CPtr<const ILanguage> GetLanguage(int language) override
	{
		// Only the low 16 bits count: 0x10409 gives the same name as 0x0409.
		const CUnicodeString name = Languages::GetDisplayName(static_cast<std::uint16_t>(language));
		if (!dataFolder.empty()) {
			const CUnicodeString path = MergePath(dataFolder, CUnicodeString(name).append(textExtension));
			if (FileExists(path))
				return getLoadedLanguage(path);
		}
		const CUnicodeString path =
			GetResourcePath(resourcePrefix, CUnicodeString(name).append(CompiledLexiconExtension));
		// The error names the resource path, even when the data folder was searched first.
		if (!FileExists(path))
			GenerateCheck(ERR_LEXICON_NOT_FOUND, name, path);
		return getLoadedLanguage(path);
	}

private:
	CUnicodeString dataFolder;
};

static const CClassRegistration<CEngine> registration(u"MorphologyEngine.5");

} // namespace Morphology

// The engine registers itself and needs no start.
BRINDLE_MODULE([] {}, [] {});
