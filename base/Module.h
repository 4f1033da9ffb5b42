#pragma once

#include "base/Object.h"
#include "base/UnicodeString.h"

namespace Brindle {

// The version of the base library's interface that modules are built against.
inline constexpr int BrindleVersion = 12014;
int GetBrindleVersion();

// What a module tells the base library: it exports a function "BrindleModule" that returns one (BRINDLE_MODULE).
struct CModuleDescription {
	int BrindleVersion;
	void (*OnLoad)();
	void (*OnUnload)();
};

// Announces a module when its library comes into the process. A program may link a module in place of loading it: then
// OnLoad runs before the first object is created.
class CModuleRegistration {
public:
	explicit CModuleRegistration(const CModuleDescription& description);
	~CModuleRegistration();
	CModuleRegistration(const CModuleRegistration&) = delete;
	CModuleRegistration& operator=(const CModuleRegistration&) = delete;

private:
	const CModuleDescription& description;
};

// Stands once in a module, outside of namespaces.
#define BRINDLE_MODULE(onLoad, onUnload)                                                                          \
	static const ::Brindle::CModuleDescription moduleDescription = {::Brindle::BrindleVersion, onLoad, onUnload}; \
	extern "C" const ::Brindle::CModuleDescription* BrindleModule() { return &moduleDescription; }                \
	static const ::Brindle::CModuleRegistration moduleRegistration(moduleDescription)

// Loads a module, or counts one more use of it, and runs its OnLoad the first time. ERR_MODULE_NOT_LOADED with the
// path and the reason, or ERR_BAD_MODULE_VERSION with the path and both versions.
void LoadModule(std::u16string_view path);
// Runs OnUnload when the last use ends; afterwards no class of the module can be created. Its code stays where it is:
// objects and exceptions that came from it may still be alive.
void UnloadModule(std::u16string_view path);

// Resources are files that modules find under a prefix.
void AddResourcePrefix(std::u16string_view folder, std::u16string_view prefix);
void RemoveResourcePrefix(std::u16string_view prefix);
CUnicodeString GetResourcePath(std::u16string_view prefix, std::u16string_view fileName);

namespace Internal {
void StartLinkedModules();
// Tells modules apart by anything that lies in them.
const void* FindModuleOf(const void* address);
} // namespace Internal

} // namespace Brindle
