#pragma once

#include "base/Object.h"
#include "base/UnicodeString.h"

#include <typeinfo>

namespace Brindle {

// Objects are created by registered name. Names are matched exactly as written; an older name may stand for a current
// one, and a name may belong to a module that is loaded on the first creation.

using TCreateObjectFunction = CPtr<IObject> (*)();

void RegisterCreateObjectFunction(TCreateObjectFunction creator, const std::type_info& type, std::u16string_view name);
void UnregisterCreateObjectFunction(const std::type_info& type);
void RegisterAdditionalClassName(std::u16string_view currentName, std::u16string_view olderName);
void UnregisterAdditionalClassName(std::u16string_view olderName);
void RegisterDelayLoadedObjectModule(std::u16string_view name, std::u16string_view modulePath);
void UnregisterDelayLoadedObjectModule(std::u16string_view name);

// The name belongs to a class that this version does not have yet.
void RegisterFutureClassName(std::u16string_view name);
void UnregisterFutureClassName(std::u16string_view name);

// An object of the class registered under the name. When there is none, ERR_CLASS_NOT_READY with the name if the class
// is still to come, else ERR_UNKNOWN_CLASS_NAME.
CPtr<IObject> DoCreateObject(std::u16string_view name);

// The name under which an object's class is registered; empty when it is not. Archives store objects by it.
CUnicodeString GetRegisteredName(const IObject& object);

// Reads what CArchive::WriteObject stored. Any class that is not allowed by its name is a bad archive: nobody outside
// can have other objects created.
CPtr<IObject> ReadObject(CArchive& archive, bool (*isAllowed)(std::u16string_view className));

template <class TInterface>
CPtr<TInterface> CreateObject(std::u16string_view name)
{
	CPtr<TInterface> object = QueryInterface<TInterface>(DoCreateObject(name));
	Verify(static_cast<bool>(object), "the class of this name does not answer the interface asked for");
	return object;
}

// Keeps a class registered while it lives. Stands as a constant in the source file of the class:
//     const CClassRegistration<CBleuScore> registration(u"SembraEngine.BleuScore");
template <class T>
class CClassRegistration {
public:
	explicit CClassRegistration(std::u16string_view name)
	{
		RegisterCreateObjectFunction([]() -> CPtr<IObject> { return MakeObject<T>(); }, typeid(T), name);
	}
	~CClassRegistration() { UnregisterCreateObjectFunction(typeid(T)); }
	CClassRegistration(const CClassRegistration&) = delete;
	CClassRegistration& operator=(const CClassRegistration&) = delete;
};

namespace Internal {
// Classes of an unloaded module can't be created until it is loaded again.
void SetClassesAvailable(const void* module, bool available);
} // namespace Internal

} // namespace Brindle
