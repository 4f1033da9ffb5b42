#include "base/ObjectRegistry.h"

#include "base/Module.h"

#include <mutex>
#include <shared_mutex>
#include <typeindex>
#include <unordered_map>
#include <unordered_set>

namespace Brindle {

namespace {

// The registry outlives every scoped memory manager, so its containers are the standard ones.
template <class V>
using CNameMap = std::unordered_map<std::u16string, V, CStringHash, std::equal_to<>>;
using CNameSet = std::unordered_set<std::u16string, CStringHash, std::equal_to<>>;

struct CRegisteredClass {
	TCreateObjectFunction Creator;
	const void* Module;
};

struct CDelayLoadedClass {
	std::u16string ModulePath;
	bool IsLoaded = false;
};

// Modules are never loaded, and no object is made, while the lock is held.
class CRegistry {
public:
	void AddClass(const CRegisteredClass& registeredClass, std::type_index type, std::u16string_view name)
	{
		const std::unique_lock guard(lock);
		Verify(classes.try_emplace(std::u16string(name), registeredClass).second, "a class name is registered twice");
		names.insert_or_assign(type, std::u16string(name));
	}

	void RemoveClass(std::type_index type)
	{
		const std::unique_lock guard(lock);
		const auto name = names.find(type);
		if (name == names.end())
			return;
		classes.erase(name->second);
		names.erase(name);
	}

	void AddOlderName(std::u16string_view currentName, std::u16string_view olderName)
	{
		const std::unique_lock guard(lock);
		olderNames.insert_or_assign(std::u16string(olderName), std::u16string(currentName));
	}

	void RemoveOlderName(std::u16string_view olderName)
	{
		const std::unique_lock guard(lock);
		olderNames.erase(std::u16string(olderName));
	}

	void AddDelayLoadedClass(std::u16string_view name, std::u16string_view modulePath)
	{
		const std::unique_lock guard(lock);
		delayLoadedClasses.insert_or_assign(std::u16string(name), CDelayLoadedClass{std::u16string(modulePath)});
	}

	// The module that was loaded for the class, if it was.
	std::optional<std::u16string> RemoveDelayLoadedClass(std::u16string_view name)
	{
		const std::unique_lock guard(lock);
		const auto found = delayLoadedClasses.find(name);
		if (found == delayLoadedClasses.end())
			return std::nullopt;
		const CDelayLoadedClass removed = std::move(found->second);
		delayLoadedClasses.erase(found);
		return removed.IsLoaded ? std::optional(removed.ModulePath) : std::nullopt;
	}

	void AddFutureName(std::u16string_view name)
	{
		const std::unique_lock guard(lock);
		futureNames.emplace(name);
	}

	void RemoveFutureName(std::u16string_view name)
	{
		const std::unique_lock guard(lock);
		futureNames.erase(std::u16string(name));
	}

	bool IsFutureName(std::u16string_view name) const
	{
		const std::shared_lock guard(lock);
		return futureNames.contains(currentName(name));
	}

	void SetAvailable(const void* module, bool available)
	{
		const std::unique_lock guard(lock);
		if (available)
			unloadedModules.erase(module);
		else
			unloadedModules.insert(module);
	}

	TCreateObjectFunction FindCreator(std::u16string_view name) const
	{
		const std::shared_lock guard(lock);
		const auto found = classes.find(currentName(name));
		return found != classes.end() && !unloadedModules.contains(found->second.Module) ? found->second.Creator
		                                                                                 : nullptr;
	}

	std::optional<std::u16string> FindDelayLoadedModule(std::u16string_view name) const
	{
		const std::shared_lock guard(lock);
		const auto found = delayLoadedClasses.find(currentName(name));
		return found != delayLoadedClasses.end() ? std::optional(found->second.ModulePath) : std::nullopt;
	}

	// False when the module counts as loaded for this class already, or the class is no longer registered.
	bool MarkLoaded(std::u16string_view name)
	{
		const std::unique_lock guard(lock);
		const auto found = delayLoadedClasses.find(currentName(name));
		return found != delayLoadedClasses.end() && !std::exchange(found->second.IsLoaded, true);
	}

	CUnicodeString FindName(std::type_index type) const
	{
		const std::shared_lock guard(lock);
		const auto found = names.find(type);
		return found != names.end() ? CUnicodeString(found->second) : CUnicodeString();
	}

private:
	mutable std::shared_mutex lock;
	CNameMap<CRegisteredClass> classes;
	std::unordered_map<std::type_index, std::u16string> names;
	CNameMap<std::u16string> olderNames;
	CNameMap<CDelayLoadedClass> delayLoadedClasses;
	CNameSet futureNames;
	std::unordered_set<const void*> unloadedModules;

	std::u16string_view currentName(std::u16string_view name) const
	{
		const auto found = olderNames.find(name);
		return found != olderNames.end() ? std::u16string_view(found->second) : name;
	}
};

// Never destroyed: modules unregister their classes at the very end of the process.
CRegistry& registry()
{
	static CRegistry& instance = *new CRegistry;
	return instance;
}

TCreateObjectFunction loadCreator(std::u16string_view name)
{
	const std::optional<std::u16string> modulePath = registry().FindDelayLoadedModule(name);
	if (!modulePath)
		return nullptr;
	LoadModule(*modulePath);
	if (!registry().MarkLoaded(name))
		UnloadModule(*modulePath);
	return registry().FindCreator(name);
}

} // namespace

void RegisterCreateObjectFunction(TCreateObjectFunction creator, const std::type_info& type, std::u16string_view name)
{
	const void* module = Internal::FindModuleOf(reinterpret_cast<const void*>(creator));
	registry().AddClass({creator, module}, type, name);
}

void UnregisterCreateObjectFunction(const std::type_info& type) { registry().RemoveClass(type); }

void RegisterAdditionalClassName(std::u16string_view currentName, std::u16string_view olderName)
{
	registry().AddOlderName(currentName, olderName);
}

void UnregisterAdditionalClassName(std::u16string_view olderName) { registry().RemoveOlderName(olderName); }

void RegisterDelayLoadedObjectModule(std::u16string_view name, std::u16string_view modulePath)
{
	registry().AddDelayLoadedClass(name, modulePath);
}

void UnregisterDelayLoadedObjectModule(std::u16string_view name)
{
	if (const std::optional<std::u16string> loadedModule = registry().RemoveDelayLoadedClass(name))
		UnloadModule(*loadedModule);
}

void RegisterFutureClassName(std::u16string_view name) { registry().AddFutureName(name); }

void UnregisterFutureClassName(std::u16string_view name) { registry().RemoveFutureName(name); }

CPtr<IObject> DoCreateObject(std::u16string_view name)
{
	Internal::StartLinkedModules();
	TCreateObjectFunction creator = registry().FindCreator(name);
	if (creator == nullptr)
		creator = loadCreator(name);
	if (creator == nullptr)
		GenerateCheck(registry().IsFutureName(name) ? ERR_CLASS_NOT_READY : ERR_UNKNOWN_CLASS_NAME, name);
	const CMemoryManagerSwitcher defaultManager; // nobody knows how long the object will live
	return creator();
}

CUnicodeString GetRegisteredName(const IObject& object) { return registry().FindName(typeid(object)); }

void Internal::SetClassesAvailable(const void* module, bool available) { registry().SetAvailable(module, available); }

} // namespace Brindle
