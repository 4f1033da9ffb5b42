#include "base/Module.h"
#include "base/ObjectRegistry.h"

// Built against an older base library.

using namespace Brindle;

static void doNothing() {}

extern "C" {
extern const CModuleDescription BrindleModule;
const CModuleDescription BrindleModule = {12013, doNothing, doNothing};
}
static const CModuleRegistration moduleRegistration(BrindleModule);

class COldObject : public virtual IObject {};
static const CClassRegistration<COldObject> registration(u"Test.Old");
