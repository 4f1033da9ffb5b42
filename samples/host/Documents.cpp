/*
 * Translates a whole text as a document of paragraphs. TranslateDocument turns lines into
 * paragraphs, puts them as the source into a parallel document and lets the engine fill in the
 * target. PrintTranslatedDocument takes the target out of that pair and turns the paragraphs back
 * into lines.
 */
#include "Documents.h"

#include "Dictionaries.h"
#include "ErrorPrinter.h"
#include "ViewerWait.h"
#include "base/ObjectRegistry.h"
#include "sembra/TranslationEngine.h"

#include <iostream>

using namespace SembraEngine;

CPtr<Text::ITextDocument> MakeDocument(std::u16string_view text)
{
	const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	return document;
}

CPtr<Text::IParallelDocument> TranslateDocument(std::u16string_view text, const CSentenceDisplay& display)
{
	const auto engine = CreateObject<ITranslationEngine>(u"TranslationEngine");
	engine->Initialize(GuessLanguage(text), display.TargetLanguage);

	CUnicodeString paragraphs(text);
	// One character replaces another, so positions in the text stay the same.
	std::ranges::replace(paragraphs, u'\n', Text::ParagraphSeparator);
	const auto pair = CreateObject<Text::IParallelDocument>(u"Sembra.Text.ParallelDocument");
	pair->SetDocument(Text::DS_Source, MakeDocument(paragraphs));
	const auto translation = CreateObject<ITranslation>(u"Translation");
	translation->SetDocument(pair);
	translation->SetOptions(display.SettingsFile);
	translation->SetOptionsMode(display.ShowsDebugLog);
	// Both ways to translate report to it, so it must live until they return.
	CErrorPrinter errors;
	// Made before the translation starts and let go after it ends, but only if the debug log is
	// shown.
	std::optional<CViewerWait> viewer;
	if (display.ShowsDebugLog)
		viewer.emplace();
	if (display.FollowsMarkup)
		engine->TranslateWithDebugAttributes(*translation, &errors);
	else
		engine->TranslateWithProgress(*translation, &errors);
	viewer.reset();
	return pair;
}

void PrintTranslatedDocument(std::u16string_view text, const CSentenceDisplay& display)
{
	const CPtr<Text::ITextDocument> target = TranslateDocument(text, display)->GetDocument(Text::DS_Target);
	CUnicodeString result = target->GetPlainText(*target->GetBegin(), *target->GetEnd());
	std::ranges::replace(result, Text::ParagraphSeparator, u'\n');
	// No line end is added after the text.
	std::cout << Utf8Str(result);
}
