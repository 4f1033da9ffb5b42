/*
 * Describes itself by hand with version 12013, where the loader wants 12014, so loading it has to
 * fail and leave "Test.Old" unknown.
 */
#include "base/Module.h"
#include "base/ObjectRegistry.h"

// Built against an older base library.

using namespace Brindle;

static void doNothing() {}

static const CModuleDescription description = {12013, doNothing, doNothing};
extern "C" const CModuleDescription* BrindleModule() { return &description; }
static const CModuleRegistration moduleRegistration(description);

class COldObject : public virtual IObject {};
static const CClassRegistration<COldObject> registration(u"Test.Old");
