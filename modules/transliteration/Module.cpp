#include "base/Module.h"

#include "base/ObjectRegistry.h"

// Leave this list when the class comes and registers itself.
static constexpr std::u16string_view futureClassNames[] = {u"Sembra.TransliteratorClass"};

static void onLoad()
{
	for (const std::u16string_view name : futureClassNames)
		RegisterFutureClassName(name);
}

static void onUnload()
{
	for (const std::u16string_view name : futureClassNames)
		UnregisterFutureClassName(name);
}

BRINDLE_MODULE(onLoad, onUnload);
