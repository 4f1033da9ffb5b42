#pragma once

#include "sembra/CollocationResults.h"

namespace SembraEngine {

struct CCollocationMatchOptions {
	bool TextsHaveMarkup = false; // debug markup; here the "#" at the beginning may be left out
	// Readings stay only if they may mean the same as something on the other side; translations without any go.
	bool FilterByRelatedClasses = false;
	// The following need exactly one translation. It is an exception if the filter removes that before the alignment.
	bool AnalyzeAsPair = false;    // each text helps to understand the other one; the filter is not needed then
	bool PairAnalyserFlag = false; // has no effect
	bool AlignVariables = false;   // what belongs together gets variable names: GetVariableName
};

// Looks phrases up: which collocations, terms and idioms of the dictionary they are, and how they are built. Created as
// "Sembra.Engine.CollocationMatchEngine". It serves one thread at a time.
class ICollocationMatchEngine : public virtual IObject {
public:
	// Must come first; may come again. If that fails, all stays as it was. Phrases are in the first language, their
	// translations in the second one. Without settings every option has its default.
	virtual void Initialize(std::uint16_t language, std::uint16_t translationLanguage,
	                        std::u16string_view settingsFile = {}) = 0;

	// The result outlives the engine. A phrase with several heads, such as "cats and dogs", has no description. Texts
	// are meant to be short: of a sentence with more than a hundred words only the pieces are analysed.
	virtual CPtr<ICollocationAnalysisResult> Analyze(std::u16string_view text,
	                                                 std::span<const CUnicodeString> translations = {},
	                                                 const CCollocationMatchOptions& options = {}) = 0;

	// What the dictionary of one of the two languages says about a whole template, by its identifier.
	virtual CPtr<ICollocationTemplateItemMatch> DescribeTemplate(std::uint16_t language, std::int32_t tarvikId) = 0;

	// For those who maintain the dictionary of the first language. They replace the list by the identifiers of the
	// expressions that are not found in their own names; and of the collocations that have equivalents in the second
	// language of which none is offered.
	virtual void FindCollocationsUnmatchedByName(CArray<std::int32_t>& tarvikIds) = 0;
	virtual void FindIdiomsUnmatchedByName(CArray<std::int32_t>& tarvikIds) = 0;
	virtual void FindUnconfirmedTranslations(CArray<std::int32_t>& tarvikIds) = 0;

	// Replaces the list by the identifiers of all that a word may mean, in any language that has a dictionary. The word
	// must be written as that lists it.
	virtual void GetWordClasses(std::u16string_view word, CArray<std::int32_t>& tarvikIds, std::uint16_t language) = 0;
};

} // namespace SembraEngine
