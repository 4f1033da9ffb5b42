/*
 * Loads and unloads small modules and checks what the object registry then answers. The good
 * module counts its own starts and stops, and a test reads these counts through an ILoadCounter
 * that it created. The counts survive an unload, so the tests compare them with each other or with
 * an earlier reading and not with fixed numbers. A test has to give back the loads it made,
 * because StartOnceAndStopWithTheirLastUse begins with the class unknown.
 */
#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "loaded/LoadCounter.h"

#include <thread>

namespace {

CUnicodeString getPath(std::u16string_view baseName)
{
	return MergePath(GetBinariesDir(), BuildModuleFileName(baseName));
}

const CUnicodeString goodModule = getPath(u"test_module_good");

CPtr<ILoadCounter> createCounter() { return CreateObject<ILoadCounter>(u"Test.LoadCounter"); }

// The check error that an action raises, as its identifier and parameters; empty when it raises none.
template <class TAction>
std::string getError(TAction action)
{
	try {
		action();
		return {};
	} catch (const CCheckException& exception) {
		std::string text(exception.Error().MessageId());
		// Stops at the first empty parameter, so an error with one parameter reads
		// "ERR_UNKNOWN_CLASS_NAME | Test.LoadCounter" without trailing bars.
		for (int i = 0; i < 3 && !exception.Parameter(i).empty(); ++i)
			text += " | " + Utf8Str(exception.Parameter(i));
		return text;
	}
}
const std::string unknownCounter = "ERR_UNKNOWN_CLASS_NAME | Test.LoadCounter";

} // namespace

TEST(Modules, StartOnceAndStopWithTheirLastUse)
{
	EXPECT_EQ(getError(createCounter), unknownCounter);
	EXPECT_EQ(getError([] { UnloadModule(goodModule); }),
	          "ERR_MODULE_NOT_LOADED | " + Utf8Str(goodModule) + " | this library is not loaded");

	LoadModule(goodModule);
	const CPtr<ILoadCounter> counter = createCounter();
	const int loads = counter->GetLoads();
	// The same library by another spelling of its path, with "./" inside: it must count as a
	// second use and not as a second start. The unload below therefore only takes the uses from 2
	// to 1, and the class still answers.
	LoadModule(MergePath(GetBinariesDir(), Format(u"./%0", {BuildModuleFileName(u"test_module_good")})));
	UnloadModule(goodModule);
	EXPECT_EQ(createCounter()->GetUnloads(), counter->GetUnloads());
	EXPECT_EQ(counter->GetLoads(), loads);

	const int unloads = counter->GetUnloads();
	UnloadModule(goodModule);
	EXPECT_EQ(getError(createCounter), unknownCounter);
	EXPECT_EQ(counter->GetUnloads(), unloads + 1) << "objects outlive their module";
	EXPECT_THROW(UnloadModule(goodModule), CInternalException);

	LoadModule(goodModule);
	EXPECT_EQ(createCounter()->GetLoads(), loads + 1);
	UnloadModule(goodModule);
}

TEST(Modules, AreLoadedByTheFirstCreationOfTheirClass)
{
	RegisterDelayLoadedObjectModule(u"Test.LoadCounter", goodModule);
	RegisterAdditionalClassName(u"Test.LoadCounter", u"Test.OlderLoadCounter");
	std::vector<std::thread> threads;
	for (int i = 0; i < 8; ++i)
		threads.emplace_back([] { CreateObject<ILoadCounter>(u"Test.OlderLoadCounter"); });
	for (std::thread& thread : threads)
		thread.join();

	const CPtr<ILoadCounter> counter = createCounter();
	// However the eight threads race, the module has been started just once more than it was
	// stopped.
	EXPECT_EQ(counter->GetLoads(), counter->GetUnloads() + 1);
	EXPECT_EQ(GetRegisteredName(*counter), u"Test.LoadCounter");

	UnregisterAdditionalClassName(u"Test.OlderLoadCounter");
	EXPECT_NE(getError([] { DoCreateObject(u"Test.OlderLoadCounter"); }), "");
	// Taking back the delayed registration also stops the module, which brings the two counts
	// level again.
	UnregisterDelayLoadedObjectModule(u"Test.LoadCounter");
	EXPECT_EQ(getError(createCounter), unknownCounter);
	EXPECT_EQ(counter->GetLoads(), counter->GetUnloads());
}

TEST(Modules, SayWhyTheyCannotBeLoaded)
{
	const auto getLoadError = [](std::u16string_view baseName) {
		return getError([&] { LoadModule(getPath(baseName)); });
	};
	const std::string folder = Utf8Str(GetBinariesDir()) + "/";
	EXPECT_THAT(getLoadError(u"missing"), testing::StartsWith("ERR_MODULE_NOT_LOADED | " + folder + "libmissing.so | " +
	                                                          folder + "libmissing.so: "));
	EXPECT_EQ(getLoadError(u"Brindle"),
	          "ERR_MODULE_NOT_LOADED | " + folder + "libBrindle.so | this library is not a module");
	EXPECT_EQ(getLoadError(u"test_module_old"),
	          "ERR_BAD_MODULE_VERSION | " + folder + "libtest_module_old.so | 12013 | 12014");
	// This error comes from the module's own onLoad and passes through LoadModule unchanged.
	EXPECT_EQ(getLoadError(u"test_module_unlucky"), "ERR_UNKNOWN_CLASS_NAME | Test.NobodyHasThis");

	// None of them leaves anything behind.
	for (const std::u16string_view name : {u"Test.Old", u"Test.Unlucky"})
		EXPECT_EQ(getError([&] { DoCreateObject(name); }), "ERR_UNKNOWN_CLASS_NAME | " + Utf8Str(name));
}
