/*
 * Turns a lexeme, its letter case and its possible grammar into tokens of an n-gram vocabulary.
 * The public functions for a variant, a class and a paradigm narrow the grammar in their own ways,
 * then addPairs lists the fitting pairs of part of speech and second grammeme, and findKey gives a
 * token for each. The keys gather in a set that drops repeats, so several readings can be added to
 * the same one.
 */
#include "lexical/graph/LexicalNGrammCalculator.h"

#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/words/Lexeme.h"

using enum Morphology::TWordCaseType;

// Lets the initialiser list of the constructor check the pointer before a reference is bound to
// it.
static const CSemanticDictionary& existing(const CSemanticDictionary* dictionary)
{
	Verify(dictionary != nullptr, "n-grams need a dictionary");
	return *dictionary;
}

// The vocabulary is found through the dictionary member, which must therefore stay declared ahead
// of it: members are initialised in the order of their declarations.
CLexicalNGrammCalculator::CLexicalNGrammCalculator(const CGrammarValueConvertor& convertor)
	: convertor(convertor),
	  dictionary(existing(convertor.GetDictionary())),
	  vocabulary(CNGramVocabulary::Find(dictionary))
{
}

TNGramCapitals GetNGrammCapitalizationClass(const CLexeme& lexeme, CWordCaseTypes classifyingCaseTypes)
{
	if (lexeme.IsSpecial())
		return TNGramCapitals::Special;
	// The order of the tests is the order of precedence. A word seen both in small letters and as
	// Proper counts as Lower.
	if (classifyingCaseTypes.Contains(WCT_Lower))
		return TNGramCapitals::Lower;
	if (classifyingCaseTypes.Contains(WCT_Proper))
		return TNGramCapitals::Proper;
	if (classifyingCaseTypes.Contains(WCT_Upper))
		return TNGramCapitals::Upper;
	// Occasional capitals come after Upper, so WCT_Upper together with WCT_OccasionalProper gives
	// Upper.
	if (classifyingCaseTypes.ContainsAny({WCT_OccasionalProper, WCT_ProperAndOccasionalProper}))
		return TNGramCapitals::Proper;
	// A word with no case types at all ends here too, as does a CCore that leaves them at their
	// default.
	return TNGramCapitals::Lower;
}

// What the model knows of the very word is worth more than what it knows of its grammar.
std::int32_t CLexicalNGrammCalculator::findKey(const CLexeme& lexeme, CNGramKey key) const
{
	// Without a vocabulary the unknown token is still added as a key, so callers get a key for a
	// pair either way.
	if (vocabulary == nullptr)
		return CNGramModel::UnknownToken;
	const std::int32_t word = vocabulary->FindWordToken(lexeme.GetNumber(), key);
	return word != CNGramModel::UnknownToken ? word : vocabulary->FindKeyToken(key);
}

void CLexicalNGrammCalculator::AddTokenKeys(CNGrammKeys& keys, const CLexeme& lexeme, TGrammeme partOfSpeech,
                                            TGrammeme second, TNGramCapitals capitals) const
{
	// A lexeme with both meanings adds two keys, one marked grammatical and one not. A lexeme with
	// neither adds the unmarked one, so at least one key is always added.
	if (lexeme.HasGrammaticalMeaning())
		keys.Add(findKey(lexeme, CNGramKey(partOfSpeech, second, capitals, true)));
	if (!lexeme.HasGrammaticalMeaning() || lexeme.HasNormalMeaning())
		keys.Add(findKey(lexeme, CNGramKey(partOfSpeech, second, capitals)));
}

// The value that a word fixes, or else all that its reading allows.
template <class TAction>
static void forEachValue(TGrammeme fixed, const CGrammarValueSet& values, TGrammarCategory category, TAction action)
{
	// A fixed value is passed on without a look at the values, so a caller that fixes one must
	// have checked it against the reading.
	if (fixed != UndefinedGrammeme) {
		action(fixed);
		return;
	}
	for (TGrammeme value = values.GetFirstGrammemeInCategory(category); value != UndefinedGrammeme;
	     value = values.GetNextGrammemeInCategory(value))
		action(value);
}

// Calls add(part of speech, second grammeme) for what goes together. A part of speech that none of the second grammemes
// fits takes the only one that it can have.
template <class TAdd>
bool CLexicalNGrammCalculator::addPairs(const CGrammarValueSet& values, TGrammeme fixedPartOfSpeech,
                                        TGrammeme fixedSecond, TAdd add) const
{
	const CMainHeader& header = dictionary.Header();
	bool isAnyAdded = false;
	forEachValue(fixedPartOfSpeech, values, header.PartOfSpeechCategory, [&](TGrammeme partOfSpeech) {
		bool isAdded = false;
		const auto addSecond = [&](TGrammeme second) {
			add(partOfSpeech, second);
			isAdded = true;
		};
		forEachValue(fixedSecond, values, header.SecondNGramCategory, [&](TGrammeme second) {
			// Say a reading allows two parts of speech and one second grammeme that suits only the
			// first. The first is paired with it here, and the other gets its only compatible one
			// below, or no pair if it has none.
			if (convertor.IsCompatible(partOfSpeech, second))
				addSecond(second);
		});
		if (!isAdded) {
			const TGrammeme only = convertor.GetOnlyCompatible(partOfSpeech);
			if (only != UndefinedGrammeme)
				addSecond(only);
		}
		isAnyAdded |= isAdded;
	});
	return isAnyAdded;
}

bool CLexicalNGrammCalculator::AddVariantKeys(CNGrammKeys& keys, CWordCaseTypes classifyingCaseTypes,
                                              const CLexeme& lexeme, const CGrammarValueSet& reading) const
{
	const CMainHeader& header = dictionary.Header();
	TGrammeme partOfSpeech = UndefinedGrammeme;
	TGrammeme second = UndefinedGrammeme;
	// The first grammeme of each of the two categories is the one that counts. All contradictions
	// are found in this loop, before a key is added, so a refusal leaves the keys as they were.
	for (const TGrammeme grammeme : lexeme.GetClassifyingGrammemes()) {
		const TGrammarCategory category = dictionary.Grammemes()[grammeme]->GetCategory();
		if (partOfSpeech == UndefinedGrammeme && category == header.PartOfSpeechCategory)
			partOfSpeech = grammeme;
		if (second == UndefinedGrammeme && category == header.SecondNGramCategory)
			second = grammeme;
		// Whatever else classifies a lexeme says nothing about its forms.
		const CGrammarCategoryTable::CRun& run = reading.GetCategoryTable().GetRun(category);
		const bool isOfForms =
			run.GetKind() == TGrammarCategoryKind::Morphological || category == header.PartOfSpeechCategory;
		// A category that the reading does not have cannot contradict the lexeme.
		if (isOfForms && run.IsPresent() && !reading.AllowsGrammeme(grammeme))
			return false;
	}
	const TNGramCapitals capitals = GetNGrammCapitalizationClass(lexeme, classifyingCaseTypes);
	return addPairs(reading, partOfSpeech, second,
	                [&](TGrammeme first, TGrammeme other) { AddTokenKeys(keys, lexeme, first, other, capitals); });
}

bool CLexicalNGrammCalculator::AddClassKeys(CNGrammKeys& keys, std::span<const CGrammarValueSet> readings,
                                            CWordCaseTypes classifyingCaseTypes, const CLexeme& lexeme) const
{
	// The default values of the table for words stand in for the missing reading, and the
	// classifying grammemes of the lexeme still narrow them.
	if (readings.empty()) {
		const CMainHeader& header = dictionary.Header();
		const auto* const table = ResolveObjectId<CGrammarCategoryTable>(&header, header.LexicalCategoryTable);
		Verify(table != nullptr, "the dictionary has no category table for words");
		const auto anyReading = CGrammarValueSet::Create(*table, CGrammarValueSet::TValues::Defaults);
		return AddVariantKeys(keys, classifyingCaseTypes, lexeme, anyReading);
	}
	bool isAdded = false;
	// The call stands on the right of |=, so it runs for each reading; with || the first success
	// would keep the later readings from adding their keys.
	for (const CGrammarValueSet& reading : readings)
		isAdded |= AddVariantKeys(keys, classifyingCaseTypes, lexeme, reading);
	return isAdded;
}

bool CLexicalNGrammCalculator::AddParadigmKeys(CNGrammKeys& keys, const CCore& core, const CLexeme& lexeme) const
{
	// A copy, because the selection and the filter below work on the set itself, while the core
	// only refers to that of its owner.
	CGrammarValueSet values = core.GrammarValues;
	Verify(&values.GetCategoryTable() == &core.Paradigm.GetCategoryTable(),
	       "the grammar values are over another category table than the paradigm");
	if (!values.SelectGrammemesWithDefaults(lexeme.GetClassifyingGrammemes()) ||
	    !CGrammarValueExpression::Filter(core.Paradigm.GetExpression(), values))
		return false;
	const TNGramCapitals capitals = GetNGrammCapitalizationClass(lexeme, core.ClassifyingCaseTypes);
	// The grammemes of the lexeme have already been selected in the values, so nothing is passed
	// as fixed. The core says whether the word is grammatical, so a pair gives one key here, not
	// up to two as in AddTokenKeys.
	return addPairs(values, UndefinedGrammeme, UndefinedGrammeme, [&](TGrammeme partOfSpeech, TGrammeme second) {
		keys.Add(findKey(lexeme, CNGramKey(partOfSpeech, second, capitals, core.IsGrammatical)));
	});
}
