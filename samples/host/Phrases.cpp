/*
 * Looks a phrase up among the expressions of the dictionary and prints its matches and its
 * structure. PrintPhrase makes one request, for the phrase alone or for a pair with its
 * translation, and hands each result to printResult. That prints the expressions found, then walks
 * the tree of places with printPlace, which asks the other helpers for the name and the grammar.
 */
#include "Phrases.h"

#include "Dictionaries.h"
#include "Trees.h"
#include "base/ObjectRegistry.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "sembra/CollocationMatchEngine.h"

#include <iostream>

using namespace SembraEngine;

namespace {

std::string_view getKindName(TExpressionKind kind)
{
	switch (kind) {
	case TExpressionKind::Collocation:
		return "collocation";
	case TExpressionKind::Idiom:
		return "idiom";
	case TExpressionKind::Term:
		return "term";
	}
	// Reached by a value that is none of the three kinds.
	return "expression";
}

// By its template or, without one, by the slot that it fills.
CUnicodeString getPlaceName(const ICollocationTemplateItemMatch& place)
{
	const CUnicodeString name = place.GetTemplateName();
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(place.GetLanguage());
	std::uint16_t slot;
	// With a template name the lookup is skipped. Without one, slot gets its value from the
	// lookup, so it may be read only after that has succeeded; if it fails, the empty name is
	// returned.
	if (!name.empty() || !dictionary->FindSurfaceSlotByTarvikId(place.GetSurfaceSlotTarvikId(), slot))
		return name;
	return CUnicodeString(GetDebugInfoOf(dictionary->SurfaceSlots()[slot]).Name());
}

std::string describeGrammar(const ICollocationTemplateItemMatch& place)
{
	std::string text;
	// A place may have several descriptions; their grammemes run together into one list parted by
	// commas.
	for (int i = 0; i < place.GetGrammarDescriptionCount(); ++i) {
		for (const std::int32_t grammeme : place.GetGrammarDescription(i).GrammemeTarvikIds)
			text += (text.empty() ? "" : ", ") + Utf8Str(GetGrammemeName(place.GetLanguage(), grammeme));
	}
	return text;
}

void printPlace(const ICollocationTemplateItemMatch& place, int depth = 0)
{
	// The indent is part of the text column, two blanks for each level, so the columns after it
	// stay in line. The variable name in front is what links a word to its counterpart in the
	// translation.
	std::cout << "\t" << Column(place.GetVariableName(), 4)
			  << Column(CUnicodeString(2 * depth, u' ') + place.GetText(), 20) << Column(getPlaceName(place), 20)
			  << describeGrammar(place) << "\n";
	for (int i = 0; i < place.GetChildCount(); ++i)
		printPlace(place.GetChild(i), depth + 1);
}

void printResult(const ISingleCollocationAnalysisResult& phrase)
{
	std::cout << Utf8Str(phrase.GetText()) << "\n";
	if (!phrase.IsCorrectlyAnalysed())
		std::cout << "\t(the grammar knows no such phrase)\n";
	for (const CFoundCollocation& found : phrase.GetCollocations())
		std::cout << "\t" << getKindName(found.Kind) << " \"" << Utf8Str(found.Name) << "\"\n";
	for (int i = 0; i < phrase.GetTemplateItemMatchCount(); ++i)
		printPlace(phrase.GetTemplateItemMatch(i));
}

} // namespace

void PrintPhrase(std::u16string_view phrase, std::u16string_view translation, std::u16string_view settingsFile)
{
	const auto engine = CreateObject<ICollocationMatchEngine>(u"Sembra.Engine.CollocationMatchEngine");
	// The engine takes two languages; without a translation the phrase's own serves as both.
	engine->Initialize(GuessLanguage(phrase), GuessLanguage(translation.empty() ? phrase : translation), settingsFile);
	if (translation.empty()) {
		printResult(engine->Analyze(phrase)->GetSourceResult());
		return;
	}
	// An array of one, hence the index 0 for the parallel result below.
	const CUnicodeString translations[] = {CUnicodeString(translation)};
	const auto result = engine->Analyze(phrase, translations, {.AnalyzeAsPair = true, .AlignVariables = true});
	printResult(result->GetSourceResult());
	printResult(result->GetParallelResult(0));
}
