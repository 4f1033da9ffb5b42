/*
 * Sets an engine context up from an options file and takes it back to an unconfigured state. A
 * load needs the source language in place, because the dictionary is looked up by it. The options
 * are read first, as the page context, quality calculators, word-break modules and switches are
 * all built from them. Caches, left context and statistics are then dropped, so that nothing
 * gathered under earlier options mixes with the new ones.
 */
#include "base/Path.h"
#include "foundation/EngineContext.h"
#include "foundation/PageContext.h"
#include "modules/transliteration/Transliterator.h"
#include "modules/unknown_words/LexicalTranslationDictionary.h"
#include "sentence_finding/WordBreakModules.h"
#include "syntactic_models/QualityCaches.h"
#include "syntactic_models/QualityCalculator.h"
#include "translation/LeftContext.h"

void CEngineContext::LoadSettings(std::u16string_view path, bool showLogInViewer)
{
	const CMemoryManagerSwitcher defaultManager;
	const CSemanticDictionary& dictionary = GetDictionary(source.Language);
	isLogShownInViewer = showLogInViewer;
	// An empty path goes on as an empty name and is not merged with the binaries directory.
	Options.Load(path.empty() ? CUnicodeString() : MergePath(GetBinariesDir(), path));
	logFileName = Options.GetValue(u"DocumentTranslation", u"LogFileName");

	SetCurrentTextMarkup(nullptr);
	SetCurrentPageContext(nullptr);
	ownPageContext->Initialize(Options, dictionary, hasSeparateTarget() ? &target.Dictionary.Get() : nullptr, {});
	existing(source.QualityCalculator).ApplySettings(Options);
	if (hasSeparateTarget())
		existing(target.QualityCalculator).ApplySettings(Options);
	WordBreakModule().Initialize(source.Language, dictionary, Options);
	BoundaryModule().Initialize(source.Language, dictionary, Options);
	Verify(target.Language != 0, "an engine for one language has it as its target too");

	ClearCaches();
	caches->ResetLRUCaches(false);
	leftContext->Clear();
	Statistics.Reset();
	Statistics.ForgetUsedObjects();
	// The switches hold values, not a link to the options, so they must be rebuilt after each
	// load.
	Switches = CEngineSwitches(Options, dictionary);
	constituentCount = 0;
	linkCount = 0;
	if (Options.IsOn(u"Analysis", u"SaveAllProfilesToIni"))
		SaveAllProfilesToIni(Options, GetEXEDir());
}

void CEngineContext::ResetSettings()
{
	const CMemoryManagerSwitcher defaultManager;
	ResetLanguages();
	Options.Load({});
	Switches = {};
	Profile.Reset();
	transliterators.clear();
	translationDictionaries.clear();
	caches->ResetLRUCaches(true);
	deleteTemporaryLog();
}
