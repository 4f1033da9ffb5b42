#include "base/Module.h"
#include "base/ObjectRegistry.h"

// Can't start: it needs a class that nobody has.

using namespace Brindle;

static void onLoad() { DoCreateObject(u"Test.NobodyHasThis"); }
static void onUnload() {}
BRINDLE_MODULE(onLoad, onUnload);

class CUnluckyObject : public virtual IObject {};
static const CClassRegistration<CUnluckyObject> registration(u"Test.Unlucky");
