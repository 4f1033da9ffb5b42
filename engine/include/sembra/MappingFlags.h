#pragma once

#include <cstdint>

namespace SembraEngine {

// What is known about two words of a text and its translation that are compared, and about a word without a partner.
// Mostly it tells why the pair costs something.
enum TMappingFlag : std::uint32_t {
	MF_MissedConstituent = 0x1, // the other text has no such word
	MF_Forbidden = 0x2,
	MF_ClassChange = 0x4, // the words mean different things
	MF_TranslationViaParent = 0x8,
	MF_ClassNotRepresentative = 0x10,
	MF_SpecialClasses = 0x20, // only one is a name, a number or the like
	MF_SpecialPunctuatorsIgnored = 0x40,
	MF_SlotChanged = 0x80,
	MF_TreeParentNotMapped = 0x100,
	MF_TooDifferent = 0x200, // never a pair
	MF_SpecialDifferentText = 0x400,
	MF_TranslationViaLexemeClasses = 0x800,
	MF_LinerDisorder = 0x1000,
	MF_Splitted = 0x2000,
	MF_ContradictingSemantemes = 0x4000,
	MF_Transliteration = 0x10000,
	MF_ParentModelChange = 0x20000,
	MF_CollocationCompensation = 0x40000,
	MF_Hyperonym = 0x80000,
};

struct CMappingFlagName {
	std::int32_t Value;
	const char16_t* Name; // none ends the table
};
inline constexpr CMappingFlagName MappingFlagNames[] = {
	{MF_MissedConstituent, u"MissedConstituent"},
	{MF_Forbidden, u"Forbidden"},
	{MF_ClassChange, u"ClassChange"},
	{MF_TranslationViaParent, u"TranslationViaParent"},
	{MF_ClassNotRepresentative, u"ClassNotRepresentative"},
	{MF_SpecialClasses, u"SpecialClasses"},
	{MF_SpecialPunctuatorsIgnored, u"SpecialPunctuatorsIgnored"},
	{MF_SlotChanged, u"SlotChanged"},
	{MF_TreeParentNotMapped, u"TreeParentNotMapped"},
	{MF_TooDifferent, u"TooDifferent"},
	{MF_SpecialDifferentText, u"SpecialDifferentText"},
	{MF_TranslationViaLexemeClasses, u"TranslationViaLexemeClasses"},
	{MF_LinerDisorder, u"LinerDisorder"},
	{MF_Splitted, u"Splitted"},
	{MF_ContradictingSemantemes, u"ContradictingSemantemes"},
	{MF_Transliteration, u"Transliteration"},
	{MF_ParentModelChange, u"ParentModelChange"},
	{MF_CollocationCompensation, u"CollocationCompensation"},
	{MF_Hyperonym, u"Hyperonym"},
	{0, nullptr},
};

} // namespace SembraEngine
