#include "base/Module.h"

#include "base/ObjectRegistry.h"
#include "base/Path.h"

#include <atomic>
#include <dlfcn.h>
#include <link.h>
#include <list>
#include <map>
#include <mutex>

namespace Brindle {

namespace {

enum class TModuleState { Announced, Started, Stopped };

struct CModule {
	const CModuleDescription* Description;
	TModuleState State = TModuleState::Announced;
	int Uses = 0; // by LoadModule
};

// Modules announce themselves while the system's loader holds its own lock, so nothing is called under this one.
class CModuleList {
public:
	void Add(const CModuleDescription& description)
	{
		const std::lock_guard guard(lock);
		modules.push_back({&description});
		hasAnnounced = true;
	}

	void Remove(const CModuleDescription& description)
	{
		const std::lock_guard guard(lock);
		modules.remove_if([&](const CModule& module) { return module.Description == &description; });
	}

	CModule* Find(const CModuleDescription& description)
	{
		const std::lock_guard guard(lock);
		for (CModule& module : modules) {
			if (module.Description == &description)
				return &module;
		}
		return nullptr;
	}

	bool HasAnnounced() const { return hasAnnounced.load(std::memory_order_acquire); }

	CModule* FindAnnounced()
	{
		const std::lock_guard guard(lock);
		for (CModule& module : modules) {
			if (module.State == TModuleState::Announced)
				return &module;
		}
		hasAnnounced = false;
		return nullptr;
	}

private:
	std::mutex lock;
	std::list<CModule> modules;
	std::atomic<bool> hasAnnounced = false;
};

// Neither is ever destroyed: modules leave at the very end of the process.
CModuleList& moduleList()
{
	static CModuleList& instance = *new CModuleList;
	return instance;
}

// Held while modules come and go. A module loads others as it starts.
std::recursive_mutex& loadingLock()
{
	static std::recursive_mutex& instance = *new std::recursive_mutex;
	return instance;
}

void stop(CModule& module)
{
	module.State = TModuleState::Stopped;
	Internal::SetClassesAvailable(Internal::FindModuleOf(module.Description), false);
}

void start(CModule& module)
{
	// Set first: OnLoad may create objects.
	module.State = TModuleState::Started;
	Internal::SetClassesAvailable(Internal::FindModuleOf(module.Description), true);
	try {
		module.Description->OnLoad();
	} catch (...) {
		stop(module);
		throw;
	}
}

// A library of the system's loader, closed again unless it is kept.
class CLibrary {
public:
	explicit CLibrary(std::u16string_view path, int flags = 0)
		: path(path), handle(dlopen(Utf8Str(path).c_str(), RTLD_NOW | RTLD_LOCAL | flags))
	{
		if (handle != nullptr)
			return;
		const char* const reason = dlerror(); // none for a library that is there but was never loaded
		GenerateCheck(ERR_MODULE_NOT_LOADED, path,
		              UnicodeStr(std::string_view(reason != nullptr ? reason : "this library is not loaded")));
	}
	~CLibrary()
	{
		if (handle != nullptr)
			dlclose(handle);
	}
	CLibrary(const CLibrary&) = delete;
	CLibrary& operator=(const CLibrary&) = delete;

	void Keep() { handle = nullptr; }

	CModule& GetModule()
	{
		const auto getDescription = reinterpret_cast<const CModuleDescription* (*)()>(dlsym(handle, "BrindleModule"));
		// The look-up goes on in the libraries that this one needs.
		if (getDescription == nullptr ||
		    Internal::FindModuleOf(reinterpret_cast<const void*>(getDescription)) != linkMap())
			GenerateCheck(ERR_MODULE_NOT_LOADED, path, u"this library is not a module");
		const CModuleDescription* description = getDescription();
		if (description->BrindleVersion != BrindleVersion) {
			moduleList().Remove(*description);
			GenerateCheck(ERR_BAD_MODULE_VERSION, path, UnicodeStr(description->BrindleVersion),
			              UnicodeStr(BrindleVersion));
		}
		CModule* module = moduleList().Find(*description);
		Verify(module != nullptr, "a module did not announce itself");
		return *module;
	}

private:
	std::u16string_view path;
	void* handle;

	const void* linkMap() const
	{
		link_map* map = nullptr;
		dlinfo(handle, RTLD_DI_LINKMAP, &map);
		return map;
	}
};

class CResourceFolders {
public:
	void Add(std::u16string_view folder, std::u16string_view prefix)
	{
		const std::lock_guard guard(lock);
		folders.insert_or_assign(std::u16string(prefix), std::u16string(folder));
	}

	void Remove(std::u16string_view prefix)
	{
		const std::lock_guard guard(lock);
		folders.erase(std::u16string(prefix));
	}

	std::u16string Find(std::u16string_view prefix)
	{
		const std::lock_guard guard(lock);
		const auto found = folders.find(prefix);
		Verify(found != folders.end(), "no folder has this resource prefix");
		return found->second;
	}

private:
	std::mutex lock;
	std::map<std::u16string, std::u16string, std::less<>> folders;
};

CResourceFolders& resourceFolders()
{
	static CResourceFolders& instance = *new CResourceFolders;
	return instance;
}

} // namespace

int GetBrindleVersion() { return BrindleVersion; }

CModuleRegistration::CModuleRegistration(const CModuleDescription& description) : description(description)
{
	moduleList().Add(description);
}

CModuleRegistration::~CModuleRegistration() { moduleList().Remove(description); }

void LoadModule(std::u16string_view path)
{
	const std::lock_guard guard(loadingLock());
	CLibrary library(path);
	CModule& module = library.GetModule();
	// From here on its code may leave traces that outlive a failure.
	library.Keep();
	if (module.State != TModuleState::Started)
		start(module);
	++module.Uses;
}

void UnloadModule(std::u16string_view path)
{
	const std::lock_guard guard(loadingLock());
	CModule& module = CLibrary(path, RTLD_NOLOAD).GetModule();
	Verify(module.Uses > 0, "a module is unloaded more often than it was loaded");
	if (--module.Uses > 0)
		return;
	module.Description->OnUnload();
	stop(module);
}

void AddResourcePrefix(std::u16string_view folder, std::u16string_view prefix)
{
	resourceFolders().Add(folder, prefix);
}

void RemoveResourcePrefix(std::u16string_view prefix) { resourceFolders().Remove(prefix); }

CUnicodeString GetResourcePath(std::u16string_view prefix, std::u16string_view fileName)
{
	Internal::StartLinkedModules();
	return MergePath(resourceFolders().Find(prefix), fileName);
}

void Internal::StartLinkedModules()
{
	if (!moduleList().HasAnnounced()) [[likely]]
		return;
	const std::lock_guard guard(loadingLock());
	while (CModule* module = moduleList().FindAnnounced())
		start(*module);
}

const void* Internal::FindModuleOf(const void* address)
{
	// Each class asks as it is loaded, and dladdr would search all symbols for the nearest.
	dl_find_object module;
	Verify(_dl_find_object(const_cast<void*>(address), &module) == 0, "an address lies in no module");
	return module.dlfo_link_map;
}

} // namespace Brindle
