/*
 * Looks a word up in one sample language after the other and prints its lemmas with their grammar,
 * then what the dictionary has for these lemmas. Where morphology doesn't know the word, its
 * analyses are predicted instead, and the heading says so.
 */
#include "WordForms.h"

#include "Dictionaries.h"
#include "base/ObjectRegistry.h"
#include "modules/morphology/Morphology.h"

#include <algorithm>
#include <iostream>

using namespace Morphology;

namespace {

struct CSampleLanguage {
	int Number;
	std::string_view Name;
};
constexpr CSampleLanguage languages[] = {{0x0409, "English"}, {0x0419, "Russian"}};

void printAnalyses(const ILanguage& language, const CArray<CWordAnalysisPtr>& analyses)
{
	for (const CWordAnalysisPtr& analysis : analyses) {
		for (int variant = 0; variant < analysis->GetVariantCount(); ++variant) {
			std::cout << "\t" << Utf8Str(analysis->GetLemma()) << "\t"
					  << Utf8Str(language.Describe(analysis->GetVariantGrammarValue(variant))) << "\n";
		}
	}
}

void printMeanings(std::uint16_t language, const CArray<CWordAnalysisPtr>& analyses)
{
	// Several analyses may share a lemma, whose lexemes are to be printed once. The set holds
	// views, so the analyses must keep their lemmas until the loop ends.
	std::set<std::u16string_view> lemmas;
	for (const CWordAnalysisPtr& analysis : analyses) {
		if (lemmas.insert(analysis->GetLemma()).second)
			PrintLexemes(language, analysis->GetLemma());
	}
}

bool canBeWord(const ILanguage& language, std::u16string_view word)
{
	// An empty word passes, since no letter fails the test.
	return std::all_of(word.begin(), word.end(),
	                   [&](char16_t letter) { return language.GetProperties().Alphabet.Contains(letter); });
}

} // namespace

void PrintWordForms(std::u16string_view word)
{
	const CPtr<IEngine> morphology = CreateObject<IEngine>(u"MorphologyEngine.5");
	CArray<CWordAnalysisPtr> analyses;
	for (const auto& [number, name] : languages) {
		const CPtr<const ILanguage> language = morphology->GetLanguage(number);
		language->AnalyseWord(word, AF_RareForms, analyses);
		// A guess is made only for a word spelled wholly in the alphabet of this language, so
		// "cat" gets none for Russian.
		if (!analyses.empty()) {
			std::cout << name << "\n";
		} else if (canBeWord(*language, word)) {
			language->PredictWordAnalyses(word, 0, analyses, 3);
			std::cout << name << ", by the ending of the word\n";
		}
		printAnalyses(*language, analyses);
		printMeanings(static_cast<std::uint16_t>(number), analyses);
	}
}
