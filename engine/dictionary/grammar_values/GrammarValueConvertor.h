#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"
#include "modules/morphology/Morphology.h"

// Translates between the grammar of word forms, as the morphology describes them, and that of a dictionary. Both name
// their categories and values, and what bears the same name is the same. What only one of them has is passed over.
class CGrammarValueConvertor {
public:
	// Both must outlive the convertor; the morphology does, for it is counted.
	void Build(const CSemanticDictionary* newDictionary, CPtr<const Morphology::ILanguage> newMorphology);

	int GetLanguage() const { return morphology->GetLanguage(); }
	const Morphology::ILanguage& GetMorphology() const { return *morphology; }
	const CSemanticDictionary* GetDictionary() const { return dictionary; }

	// A category in which the form has no value gets its default one, unless any value would do.
	CGrammarValueSet ConvertMorphologyValue(const Morphology::CGrammarValue& value) const;
	// The categories that the set's table has, with every value that it allows.
	Morphology::CGrammarValue ConvertToMorphology(const CGrammarValueSet& set) const;

	std::optional<Morphology::CCategoryValue> GetMorphologyPosition(TGrammeme grammeme) const;
	// The value of the first category of the morphology, as the dictionary has it.
	TGrammeme GetPartOfSpeech(int morphologyValue) const { return categories[0].Grammemes[morphologyValue]; }
	// Enters the grammeme among values, one for each category of the morphology, if it is a morphological one.
	void AddMorphologyValue(TGrammeme grammeme, std::span<std::int32_t> values) const;
	// The single value of a category of the morphology that the set allows: 0 when there is none or several, -1 when
	// the morphology lacks it.
	int GetSingleMorphologyValue(const CGrammarValueSet& set, int morphologyCategory) const;

	// Do words of the part of speech ever stand in the case? Never in UndefinedGrammeme.
	bool IsCompatible(TGrammeme partOfSpeech, TGrammeme grammaticalCase) const;
	// The only case in which words of the part of speech stand; UndefinedGrammeme when there are several.
	TGrammeme GetOnlyCompatible(TGrammeme partOfSpeech) const;

private:
	// The numbers that a dictionary gives to the values of a category, one after another.
	struct CGrammemeRange {
		int First = 0;
		int Count = 0;

		bool Contains(TGrammeme grammeme) const { return grammeme >= First && grammeme < First + Count; }
	};
	// How the dictionary calls a category of the morphology and its values. Value 0 says "none".
	struct CMappedCategory {
		TGrammarCategory Category;
		CArray<TGrammeme> Grammemes;

		// 0 for a grammeme that the morphology lacks.
		int FindValue(TGrammeme grammeme) const;
	};

	const CSemanticDictionary* dictionary = nullptr;
	CPtr<const Morphology::ILanguage> morphology;
	CArray<CMappedCategory> categories; // of the morphology
	CGrammemeRange partsOfSpeech;
	CGrammemeRange cases;
	CArray<char> compatibility;             // for each part of speech, one after another, a flag for each case
	CArray<CGrammarValueSet> lexiconValues; // those that the morphology has numbered, converted

	CGrammarValueSet convert(const Morphology::CGrammarValue& value) const;
	void BuildMaps();
	void BuildCompatibility();
	CGrammemeRange getGrammemes(TGrammarCategory category) const;
	std::span<const char> compatibleCases(TGrammeme partOfSpeech) const;
};
