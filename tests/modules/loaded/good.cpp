/*
 * Counts its starts and stops in two statics of the library, so that all counter objects, older
 * and newer, report the same current numbers.
 */
#include "LoadCounter.h"
#include "base/Module.h"
#include "base/ObjectRegistry.h"

using namespace Brindle;

static int loads = 0;
static int unloads = 0;

static void onLoad() { ++loads; }
static void onUnload() { ++unloads; }
BRINDLE_MODULE(onLoad, onUnload);

class CLoadCounter : public ILoadCounter {
public:
	int GetLoads() const override { return loads; }
	int GetUnloads() const override { return unloads; }
};
static const CClassRegistration<CLoadCounter> registration(u"Test.LoadCounter");
