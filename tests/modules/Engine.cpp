/*
 * Loads the SembraEngine module, asks the object registry for objects by name and unloads the
 * module again, to check that its names exist just between the two calls. Creating an object
 * yields either its registered name or the identifier of the check error, so one string comparison
 * covers success and failure.
 */
#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "sembra/ClassNames.h"

using namespace SembraEngine;

namespace {

// The registered name of the class that answers a name, or why there is none.
std::string create(std::u16string_view name)
{
	try {
		return Utf8Str(GetRegisteredName(*DoCreateObject(name)));
	} catch (const CCheckException& exception) {
		return std::string(exception.Error().MessageId());
	}
}

} // namespace

TEST(Engine, AnswersEveryNameWhileItIsLoaded)
{
	const CUnicodeString engine = MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"));
	// The second round shows that an unload leaves the names free to be registered again by the
	// next load.
	for (int round = 0; round < 2; ++round) {
		LoadModule(engine);
		for (const CClassName& className : ClassNames)
			EXPECT_THAT(create(className.Name), testing::AnyOf(Utf8Str(className.Name), "ERR_CLASS_NOT_READY"));
		for (const COlderClassName& name : OlderClassNames)
			EXPECT_EQ(create(name.OlderName), create(name.CurrentName));
		EXPECT_EQ(create(u"QualityCalculatorSettings"), "ERR_UNKNOWN_CLASS_NAME");
		EXPECT_NE(create(u"Sembra.TransliteratorClass"), "ERR_UNKNOWN_CLASS_NAME");
		EXPECT_NE(create(u"WordBreakNN.Module"), "ERR_UNKNOWN_CLASS_NAME");

		UnloadModule(engine);
		for (const CClassName& className : ClassNames)
			EXPECT_EQ(create(className.Name), "ERR_UNKNOWN_CLASS_NAME");
		for (const COlderClassName& name : OlderClassNames)
			EXPECT_EQ(create(name.OlderName), "ERR_UNKNOWN_CLASS_NAME");
		EXPECT_EQ(create(u"Sembra.TransliteratorClass"), "ERR_UNKNOWN_CLASS_NAME");
	}
}
