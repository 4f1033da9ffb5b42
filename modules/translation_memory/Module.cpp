#include "base/Module.h"

// The classes of the module register themselves beside their sources.
BRINDLE_MODULE([] {}, [] {});
