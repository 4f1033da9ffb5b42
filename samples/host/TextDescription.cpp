/*
 * Describes a text as a whole: its languages, topics, lists and unknown words.
 * PrintTextDescription makes one document and passes it to the four steps in turn. The language
 * that the first step settles on steers the other three, so it must run first. The last two steps
 * have the engine mark places in the document and then read the marks back, while the first two
 * leave it as it is.
 */
#include "TextDescription.h"

#include "Dictionaries.h"
#include "Documents.h"
#include "Trees.h"
#include "base/ObjectRegistry.h"
#include "modules/letters/Letters.h"
#include "sembra/LanguageDetector.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "sembra/SpellChecker.h"
#include "sembra/TextPreProcessor.h"
#include "sembra/TopicsDetector.h"

#include <cmath>
#include <iostream>

using namespace SembraEngine;
using namespace Text;

// Answers the language of the text, or a guess where none is likely.
static std::uint16_t printLanguages(const ITextDocument& document, std::uint16_t guess)
{
	const auto detector = CreateObject<ILanguageDetector>(u"LanguageDetector");
	const std::uint16_t sampleLanguages[] = {0x0409, 0x0419};
	// Detection is limited to these languages.
	detector->SetLanguages(sampleLanguages);
	const CArray<std::uint16_t> found = detector->DetectLanguages(document);
	std::cout << "language\n\t" << (found.empty() ? "?" : Utf8Str(Languages::GetDisplayName(found[0]))) << "\n";
	std::cout << "words\n";
	for (const auto& [language, share] : detector->DetectLanguageShares(document))
		std::cout << "\t" << Column(Languages::GetDisplayName(language), 12) << std::lround(share) << " %\n";
	// The guess lets the later steps go on even when the detector finds nothing, though "?" has
	// been printed.
	return found.empty() ? guess : found[0];
}

static void printTopics(const ITextDocument& document, std::uint16_t language)
{
	const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	engine->Initialize(language, {.UseEngineContext = true});
	const auto detector = CreateObject<ITopicsDetector>(u"SembraEngine::ITopicsDetector");
	detector->SetLanguage(language);
	// The detector does not read the document itself but works on the result of a lexical
	// analysis, which has to be in the same language.
	detector->AddLexicalResult(*engine->Analyze(document, *document.GetBegin(), *document.GetEnd()));
	std::cout << "topics\n";
	for (const CPtr<ITopic>& topic : detector->GetDetectedTopics())
		std::cout << "\t" << Utf8Str(topic->GetName()) << "\n";
}

// Each with the line that it begins.
static void printLists(ITextDocument& document, std::uint16_t language)
{
	// Process leaves its findings in the document as attributes, so it must come before they are
	// read below.
	CreateObject<ITextPreProcessor>(u"Sembra.Engine.TextPreProcessor")->Process(language, document);
	std::cout << "lists\n";
	for (const CAttributeOccurrence& mark :
	     document.GetOccurrences(TextAttributes::PossibleEnumeration, *document.GetBegin(), *document.GetEnd())) {
		const CPtr<ITextPosition> end = document.GetPosition(mark.End);
		// The search starts after the mark, so the rest of the line is printed without it. It
		// depends on line feeds having been replaced by U+2028 in PrintTextDescription.
		const CPtr<ITextPosition> lineEnd = document.FindCharacter(u"\u2028\u2029", *end, document.GetLength());
		std::cout << "\t" << Column(document.GetPlainText(*document.GetPosition(mark.Begin), *end), 8)
				  << Utf8Str(TrimmedView(document.GetPlainText(*end, *lineEnd))) << "\n";
	}
}

static void printUnknownWords(ITextDocument& document, std::uint16_t language)
{
	const auto checker = CreateObject<ISpellChecker>(u"SembraSpellChecker");
	checker->Initialize(language, false);
	// Marks the unknown words in the document; suggestions are asked for one by one below, by the
	// range of a mark.
	checker->Check(document, *document.GetBegin(), *document.GetEnd());
	std::cout << "unknown words\n";
	std::set<CUnicodeString> known;
	for (const CAttributeOccurrence& mark :
	     document.GetOccurrences(TextAttributes::UnknownWordInText, *document.GetBegin(), *document.GetEnd())) {
		const CPtr<ITextRange> range =
			document.GetRange(*document.GetPosition(mark.Begin), *document.GetPosition(mark.End));
		const CUnicodeString word = document.GetPlainText(*range->GetBegin(), *range->GetEnd());
		// A word that occurs several times is listed once, and skipped before the suggestions are
		// looked up again.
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
	CUnicodeString lines(text);
	// One character replaces one character, so lengths and offsets stay the same. The copy is
	// needed as the text is a view that cannot be changed.
	std::ranges::replace(lines, u'\n', u'\u2028'); // each may be an item of a list
	const CPtr<ITextDocument> document = MakeDocument(lines);
	const std::uint16_t language = printLanguages(*document, GuessLanguage(text));
	printTopics(*document, language);
	printLists(*document, language);
	printUnknownWords(*document, language);
}
