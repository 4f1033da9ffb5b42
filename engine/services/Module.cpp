#include "base/Module.h"

#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "sembra/ClassNames.h"

// What the engine prepares when a host loads it, and takes back when the host unloads it. Its classes are not listed
// here: each one registers itself beside its source.

using namespace SembraEngine;

static constexpr std::u16string_view morphologyResources = u"MorphoRes";

static constexpr std::u16string_view startUpModules[] = {u"morphology", u"text"};

struct CDelayLoadedClass {
	std::u16string_view Name;
	std::u16string_view Module;
};
static constexpr CDelayLoadedClass delayLoadedClasses[] = {
	{u"Sembra.LexicalTranslationDictionary", u"unknown_words"},
	{u"Sembra.TransliteratorClass", u"transliteration"},
	{u"Sembra.MorphoTransliterator", u"transliteration"},
	{u"PspBorder.Module", u"word_break"},
	{u"WordBreakNN.Module", u"word_break"},
	{u"TMEngine", u"translation_memory"},
};

static CUnicodeString getModulePath(std::u16string_view baseName)
{
	return MergePath(GetBinariesDir(), BuildModuleFileName(baseName));
}

static void onLoad()
{
	AddResourcePrefix(GetBinariesDir(), morphologyResources);
	for (const std::u16string_view module : startUpModules)
		LoadModule(getModulePath(module));
	for (const CDelayLoadedClass& delayLoadedClass : delayLoadedClasses)
		RegisterDelayLoadedObjectModule(delayLoadedClass.Name, getModulePath(delayLoadedClass.Module));
	for (const COlderClassName& name : OlderClassNames)
		RegisterAdditionalClassName(name.CurrentName, name.OlderName);
	// Only says something about classes that have not registered themselves.
	for (const CClassName& className : ClassNames)
		RegisterFutureClassName(className.Name);
}

static void onUnload()
{
	for (const CClassName& className : ClassNames)
		UnregisterFutureClassName(className.Name);
	for (const COlderClassName& name : OlderClassNames)
		UnregisterAdditionalClassName(name.OlderName);
	for (const CDelayLoadedClass& delayLoadedClass : delayLoadedClasses)
		UnregisterDelayLoadedObjectModule(delayLoadedClass.Name);
	for (const std::u16string_view module : startUpModules)
		UnloadModule(getModulePath(module));
	RemoveResourcePrefix(morphologyResources);
}

BRINDLE_MODULE(onLoad, onUnload);
