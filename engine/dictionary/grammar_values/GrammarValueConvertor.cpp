/*
 * Translates grammar values between the morphology and the dictionary, whose categories and
 * grammemes are matched by name. Build must come first: it fills the map of categories, the table
 * of cases that each part of speech allows, and the converted values of the morphology's own list.
 * Conversions in both directions go through the map, where a value's position is its number in the
 * morphology and 0 stands for no value. The questions about compatibility are answered from the
 * table alone.
 */
#include "dictionary/grammar_values/GrammarValueConvertor.h"

#include "dictionary/SemanticDictionary.h"

void CGrammarValueConvertor::Build(const CSemanticDictionary* newDictionary,
                                   CPtr<const Morphology::ILanguage> newMorphology)
{
	Verify(newDictionary != nullptr, "grammar values need a dictionary");
	Verify(newMorphology != nullptr, "grammar values need a morphology");
	dictionary = newDictionary;
	morphology = std::move(newMorphology);
	// The maps come first, since both the compatibility table and convert read them.
	BuildMaps();
	BuildCompatibility();
	lexiconValues.clear();
	// The position in the list is the morphology's index, which ConvertMorphologyValue uses for
	// lookup.
	for (int index = 0; index < morphology->GetGrammarValueCount(); ++index)
		lexiconValues.push_back(convert(morphology->GetGrammarValue(index)));
}

int CGrammarValueConvertor::CMappedCategory::FindValue(TGrammeme grammeme) const
{
	if (grammeme == UndefinedGrammeme)
		return 0;
	// With Grammemes {undefined, 7, 8}, grammeme 8 gives 2, and grammeme 9, which the morphology
	// lacks, gives 0.
	const auto found = std::ranges::find(Grammemes, grammeme);
	return found != Grammemes.end() ? static_cast<int>(found - Grammemes.begin()) : 0;
}

void CGrammarValueConvertor::BuildMaps()
{
	categories.clear();
	for (const CUnicodeString& name : morphology->GetCategoryNames()) {
		// The undefined grammeme takes position 0, and the loop below skips the name of value 0 in
		// return. Something is added for each further name, so positions keep matching value
		// numbers.
		CMappedCategory category = {dictionary->FindCategoryByName(name), {UndefinedGrammeme}};
		const int number = static_cast<int>(categories.size());
		for (const CUnicodeString& value : morphology->GetValueNames(number).subspan(1))
			category.Grammemes.push_back(dictionary->FindGrammemeByName(value));
		categories.push_back(std::move(category));
	}
}

CGrammarValueConvertor::CGrammemeRange CGrammarValueConvertor::getGrammemes(TGrammarCategory category) const
{
	if (category == UndefinedGrammarCategory)
		return {};
	const CGrammarCategory* const record = dictionary->GrammarCategories()[category];
	return record != nullptr ? CGrammemeRange{record->GetFirstGrammeme(), record->GetGrammemeCount()}
	                         : CGrammemeRange();
}

// The morphology has the part of speech as its first category and the case as its second.
void CGrammarValueConvertor::BuildCompatibility()
{
	const CMainHeader& header = dictionary->Header();
	partsOfSpeech = getGrammemes(header.PartOfSpeechCategory);
	cases = getGrammemes(header.SecondNGramCategory);
	// One row for each part of speech, one column for each case: with 5 cases, row 2 and column 3
	// meet at 2 * 5 + 3 = 13.
	compatibility.assign(partsOfSpeech.Count * cases.Count, false);
	if (categories.size() < 2)
		return;

	for (int i = 0; i < partsOfSpeech.Count; ++i) {
		const int partOfSpeech = categories[0].FindValue(partsOfSpeech.First + i);
		// A part of speech that the morphology doesn't know keeps a row of false, without even the
		// fallback.
		if (partOfSpeech == 0)
			continue;
		const std::span compatible = std::span(compatibility).subspan(i * cases.Count, cases.Count);
		for (int k = 0; k < cases.Count; ++k) {
			const int grammaticalCase = categories[1].FindValue(cases.First + k);
			compatible[k] = grammaticalCase != 0 && morphology->CanOccurTogether(partOfSpeech, grammaticalCase);
		}
		const TGrammeme fallback = header.SecondNGramFallbackGrammeme;
		// The fallback counts only where no case was found compatible. It is then the single one
		// in the row, so GetOnlyCompatible returns it.
		if (std::ranges::count(compatible, true) == 0 && cases.Contains(fallback))
			compatible[fallback - cases.First] = true;
	}
}

CGrammarValueSet CGrammarValueConvertor::ConvertMorphologyValue(const Morphology::CGrammarValue& value) const
{
	const int index = value.GetIndex();
	// The index alone is not enough: the address shows that this is the morphology's own value and
	// not another object with the same index.
	if (index < 0 || index >= std::ssize(lexiconValues) || &value != &morphology->GetGrammarValue(index))
		return convert(value);
	// No plain copy: a long set would share its words with whatever heap the answer goes to.
	const CGrammarValueSet& known = lexiconValues[index];
	// Starts without values, so that uniting yields just the known ones; defaults would mix in.
	CGrammarValueSet set = CGrammarValueSet::Create(known.GetCategoryTable(), CGrammarValueSet::TValues::None);
	set.Unite(known);
	return set;
}

CGrammarValueSet CGrammarValueConvertor::convert(const Morphology::CGrammarValue& value) const
{
	const CGrammarCategoryTable& table = CGrammarCategoryTable::GetLexical(&dictionary->Header());
	// Categories that the loop doesn't touch keep their defaults.
	CGrammarValueSet set = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::Defaults);
	for (int i = 0; i < value.GetCategoryCount(); ++i) {
		const CMappedCategory& category = categories[i];
		if (category.Category == UndefinedGrammarCategory)
			continue;
		const int index = value.GetValue(i);
		if (index != 0)
			set.SelectGrammeme(category.Grammemes[index]);
		else if (!value.MayStayEmpty(i))
			set.SelectGrammeme(dictionary->GrammarCategories()[category.Category]->GetDefaultGrammeme());
	}
	return set;
}

Morphology::CGrammarValue CGrammarValueConvertor::ConvertToMorphology(const CGrammarValueSet& set) const
{
	const CGrammarCategoryTable& table = set.GetCategoryTable();
	Morphology::CGrammarValue value = morphology->CreateGrammarValue();
	for (int i = 0; i < static_cast<int>(categories.size()); ++i) {
		const CMappedCategory& category = categories[i];
		// A category outside the set's table keeps what the new value began with; the others are
		// cleared and filled from the set.
		if (!table.HasCategory(category.Category))
			continue;
		value.ClearCategory(i);
		for (TGrammeme grammeme = set.GetFirstGrammemeInCategory(category.Category); grammeme != UndefinedGrammeme;
		     grammeme = set.GetNextGrammemeInCategory(grammeme)) {
			// A grammeme without a counterpart is dropped, so a category may stay cleared.
			if (const int index = category.FindValue(grammeme); index != 0)
				value.AddValue({i, index});
		}
	}
	return value;
}

std::optional<Morphology::CCategoryValue> CGrammarValueConvertor::GetMorphologyPosition(TGrammeme grammeme) const
{
	return morphology->FindValue(dictionary->Grammemes()[grammeme]->GetName());
}

void CGrammarValueConvertor::AddMorphologyValue(TGrammeme grammeme, std::span<std::int32_t> values) const
{
	const TGrammarCategory category = dictionary->Grammemes()[grammeme]->GetCategory();
	// For a grammeme of any other kind the caller's values stay as they are.
	if (dictionary->GrammarCategories()[category]->GetKind() != TGrammarCategoryKind::Morphological)
		return;
	const std::optional<Morphology::CCategoryValue> position = GetMorphologyPosition(grammeme);
	// The span is indexed by morphology category, so it needs an element for each category that
	// can be found.
	if (position && position->Value != 0)
		values[position->Category] = position->Value;
}

int CGrammarValueConvertor::GetSingleMorphologyValue(const CGrammarValueSet& set, int morphologyCategory) const
{
	const CMappedCategory& category = categories[morphologyCategory];
	if (!set.GetCategoryTable().HasCategory(category.Category) || !set.HasSingleValueInCategory(category.Category))
		return 0;
	const int value = category.FindValue(set.GetFirstGrammemeInCategory(category.Category));
	// Tells two failures apart: 0 means that the set has no single value here, -1 that it has one
	// which the morphology doesn't know.
	return value != 0 ? value : -1;
}

std::span<const char> CGrammarValueConvertor::compatibleCases(TGrammeme partOfSpeech) const
{
	Verify(partsOfSpeech.Contains(partOfSpeech), "not a part of speech");
	// With parts of speech from 10 and 6 cases, part of speech 12 has the 6 entries from (12 - 10)
	// * 6 = 12.
	return std::span(compatibility).subspan((partOfSpeech - partsOfSpeech.First) * cases.Count, cases.Count);
}

bool CGrammarValueConvertor::IsCompatible(TGrammeme partOfSpeech, TGrammeme grammaticalCase) const
{
	// Taken before the case is looked at, so a wrong part of speech fails even with an undefined
	// case.
	const std::span<const char> compatible = compatibleCases(partOfSpeech);
	if (grammaticalCase == UndefinedGrammeme)
		return false;
	Verify(cases.Contains(grammaticalCase), "not a case");
	return compatible[grammaticalCase - cases.First];
}

TGrammeme CGrammarValueConvertor::GetOnlyCompatible(TGrammeme partOfSpeech) const
{
	const std::span<const char> compatible = compatibleCases(partOfSpeech);
	// No compatible case and several of them give the same answer.
	if (std::ranges::count(compatible, true) != 1)
		return UndefinedGrammeme;
	// The column is turned back into a grammeme: if cases start at 20 and column 3 is set, the
	// result is 23.
	return static_cast<TGrammeme>(cases.First + (std::ranges::find(compatible, true) - compatible.begin()));
}
