#include "TextDescription.h"

#include "Dictionaries.h"
#include "Trees.h"
#include "base/ObjectRegistry.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "sembra/SpellChecker.h"
#include "sembra/TextPreProcessor.h"
#include "sembra/TopicsDetector.h"

#include <iostream>

using namespace SembraEngine;
using namespace Text;

static void printTopics(const ITextDocument& document, std::uint16_t language)
{
	const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	engine->Initialize(language, {.UseEngineContext = true});
	const auto detector = CreateObject<ITopicsDetector>(u"SembraEngine::ITopicsDetector");
	detector->SetLanguage(language);
	detector->AddLexicalResult(*engine->Analyze(document, *document.GetBegin(), *document.GetEnd()));
	std::cout << "topics\n";
	for (const CPtr<ITopic>& topic : detector->GetDetectedTopics())
		std::cout << "\t" << Utf8Str(topic->GetName()) << "\n";
}

// Each with the line that it begins.
static void printLists(ITextDocument& document, std::uint16_t language)
{
	CreateObject<ITextPreProcessor>(u"Sembra.Engine.TextPreProcessor")->Process(language, document);
	std::cout << "lists\n";
	for (const CAttributeOccurrence& mark :
	     document.GetOccurrences(TextAttributes::PossibleEnumeration, *document.GetBegin(), *document.GetEnd())) {
		const CPtr<ITextPosition> end = document.GetPosition(mark.End);
		const CPtr<ITextPosition> lineEnd = document.FindCharacter(u"\n\u2028\u2029", *end, document.GetLength());
		std::cout << "\t" << Column(document.GetPlainText(*document.GetPosition(mark.Begin), *end), 8)
				  << Utf8Str(TrimmedView(document.GetPlainText(*end, *lineEnd))) << "\n";
	}
}

static void printUnknownWords(ITextDocument& document, std::uint16_t language)
{
	const auto checker = CreateObject<ISpellChecker>(u"SembraSpellChecker");
	checker->Initialize(language, false);
	checker->Check(document, *document.GetBegin(), *document.GetEnd());
	std::cout << "unknown words\n";
	std::set<CUnicodeString> known;
	for (const CAttributeOccurrence& mark :
	     document.GetOccurrences(TextAttributes::UnknownWordInText, *document.GetBegin(), *document.GetEnd())) {
		const CPtr<ITextRange> range =
			document.GetRange(*document.GetPosition(mark.Begin), *document.GetPosition(mark.End));
		const CUnicodeString word = document.GetPlainText(*range->GetBegin(), *range->GetEnd());
		if (!known.insert(word).second)
			continue;
		CArray<CUnicodeString> suggestions;
		checker->GetSuggestions(document, *range, suggestions);
		std::cout << "\t" << Column(word, 16);
		for (const CUnicodeString& suggestion : suggestions)
			std::cout << Utf8Str(suggestion) << " ";
		std::cout << "\n";
	}
}

void PrintTextDescription(std::u16string_view text)
{
	const std::uint16_t language = GuessLanguage(text);
	const auto document = CreateObject<ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	printTopics(*document, language);
	printLists(*document, language);
	printUnknownWords(*document, language);
}
