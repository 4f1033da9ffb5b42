/*
 * Turns the text of the options into sets and flags once, so that frequent questions need no
 * parsing. Lists are split, and their items either become names in upper case or are matched
 * against known names. Collocation sources are kept as indexes into the source dictionary's list,
 * so the switches hold for that dictionary and have to be built again for another.
 */
#include "context/EngineSwitches.h"

#include "dictionary/expressions/CollocationSource.h"

static constexpr std::pair<TUsedObjectKind, std::u16string_view> usedObjectKindNames[] = {
	{TUsedObjectKind::Collocation, u"Collocation"},
	{TUsedObjectKind::Term, u"Term"},
	{TUsedObjectKind::Idiom, u"Idiom"},
};

static CArray<CUnicodeString> readList(const CEngineDebugInfoIni& options, std::u16string_view section,
                                       std::u16string_view key)
{
	CArray<CUnicodeString> items;
	SplitOptionList(options.GetValue(section, key), items);
	return items;
}

static CStringSet readNames(const CEngineDebugInfoIni& options, std::u16string_view section, std::u16string_view key)
{
	CStringSet names;
	for (CUnicodeString& name : readList(options, section, key)) {
		// The set holds the upper-case form, so names that differ in case alone fall together, and
		// a lookup should use that form.
		name.MakeUpper();
		names.insert(std::move(name));
	}
	return names;
}

static bool containsNoCase(const CArray<CUnicodeString>& items, std::u16string_view name)
{
	return std::ranges::any_of(items, [name](const CUnicodeString& item) { return item.CompareNoCase(name) == 0; });
}

static bool contains(const CArray<CUnicodeString>& items, std::u16string_view name)
{
	return std::find(items.begin(), items.end(), name) != items.end();
}

// The members whose names are among the items.
template <class TEnum, std::size_t Count>
static CEnumSet<TEnum> findMembers(const std::pair<TEnum, std::u16string_view> (&names)[Count],
                                   const CArray<CUnicodeString>& items,
                                   bool (*isAmong)(const CArray<CUnicodeString>&, std::u16string_view))
{
	CEnumSet<TEnum> members;
	// Goes through the table and not the items, so an item that matches no name is ignored without
	// an error, and an empty list gives an empty set.
	for (const auto& [member, name] : names) {
		if (isAmong(items, name))
			members.Add(member);
	}
	return members;
}

CEngineSwitches::CEngineSwitches(const CEngineDebugInfoIni& options, const CSemanticDictionary& sourceDictionary)
	: AreSpellingCorrectionsDisabled(options.IsOn(u"LexicalAnalysis", u"DisableSpellingCorrections")),
	  IsAnalysisTransliterationEnabled(options.IsOn(u"LexicalAnalysis", u"EnableAnalysisTransliteration")),
	  IsGarbageDetectionEnabled(options.IsOn(u"LexicalAnalysis", u"EnableGarbageDetection")),
	  RulesToDebug(readNames(options, u"TransformationRules", u"RulesToDebug")),
	  RulesToExclude(readNames(options, u"TransformationRules", u"RulesToExclude")),
	  RulesThatGenerateEvent(readNames(options, u"TransformationRules", u"RulesThatGenerateEvent")),
	  CollocationsToDebug(readNames(options, u"Collocations", u"CollocationsToDebug")),
	  CollocationsToExclude(readNames(options, u"Collocations", u"CollocationsToExclude"))
{
	// Genre names have to match in case, unlike the kinds of used objects below.
	AllowedGenres =
		findMembers(GenreNames, readList(options, u"PragmaticClassesAndGenres", u"AllowedGenres"), contains);
	// Neutral is allowed whatever the list says; with an empty list it is the one allowed genre.
	AllowedGenres.Add(TGenre::Neutral);
	UsedObjectsToReport = findMembers(usedObjectKindNames,
	                                  readList(options, u"General", u"UsedTarvikObjectTypesToDebug"), containsNoCase);
	readCollocationSources(options, sourceDictionary);
}

void CEngineSwitches::readCollocationSources(const CEngineDebugInfoIni& options, const CSemanticDictionary& dictionary)
{
	const auto disabledNames = readList(options, u"Collocations", u"DisabledCollocationSources");
	const bool areAutomaticDisabled = options.GetNumber(u"Collocations", u"DisableAutomaticCollocations", false);
	const CObjectList<CCollocationSource>& sources = dictionary.CollocationSources();

	for (int i = 0; i < sources.Count(); ++i) {
		const CCollocationSource* source = sources[i];
		// One option disables the automatic sources together, the list disables a source by its
		// name in any case. A null entry counts as not disabled, and the test for it comes first
		// because the rest reads the source.
		const bool isDisabled = source != nullptr && ((areAutomaticDisabled && source->IsAutomatic()) ||
		                                              containsNoCase(disabledNames, source->GetName()));
		// Adds the place in the dictionary's list: of three sources with the middle one disabled,
		// 0 and 2 are added.
		if (!isDisabled)
			EnabledCollocationSources.Add(i);
	}
}
