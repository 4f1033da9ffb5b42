#include "Sentences.h"

#include "base/ObjectRegistry.h"
#include "sembra/AnalysisEngine.h"

#include <iostream>

using namespace SembraEngine;

namespace {

// What a segment without a part of speech is called; phrases over other segments and blanks are not shown.
constexpr std::u16string_view typeNames[] = {u"word", u"number",       u"special", u"unknown", u"word", u"sign",
                                             u"",     u"without core", u"",        u"",        u""};
static_assert(std::size(typeNames) == LWT_Count);

// Fills up with blanks; the standard library would count bytes.
std::string column(std::u16string_view text, std::size_t width)
{
	return Utf8Str(text) + std::string(std::max(width, text.size() + 2) - text.size(), ' ');
}

// "saw (Noun)"
CUnicodeString describe(const ILexicalSegment& segment)
{
	const std::u16string_view partOfSpeech = segment.GetPartOfSpeechTag();
	CUnicodeString reading(segment.GetMorphoLemma());
	reading += reading.empty() ? u"(" : u" (";
	reading += partOfSpeech.empty() ? typeNames[segment.GetType()] : partOfSpeech;
	return reading + (segment.IsRareForm() ? u", rare)" : u")");
}

// One line for each word, with its readings from the most likely one down.
void printWords(const ILexicalGLD& words)
{
	for (int position = words.GetBegin(); position < words.GetEnd(); ++position) {
		std::map<int, std::multimap<int, const ILexicalSegment*, std::greater<>>> readingsByEnd;
		for (int i = 0; i < words.GetSegmentCount(position); ++i) {
			const ILexicalSegment& segment = words.GetSegment(position, i);
			if (!typeNames[segment.GetType()].empty())
				readingsByEnd[segment.GetEnd()].emplace(segment.GetNGrammQuality(), &segment);
		}
		for (const auto& [end, readings] : readingsByEnd) {
			std::cout << "\t" << column(words.GetSubText(position, end), 16);
			std::string_view separator;
			for (const auto& [quality, segment] : readings)
				std::cout << std::exchange(separator, ", ") << Utf8Str(describe(*segment));
			std::cout << "\n";
		}
	}
}

} // namespace

void PrintSentences(std::u16string_view text, TDebugLog debugLog)
{
	const bool isRussian = std::ranges::any_of(text, [](char16_t letter) { return letter >= u'А' && letter <= u'я'; });
	const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(isRussian ? 0x0419 : 0x0409);
	engine->SetOpenLogInViewer(debugLog == TDebugLog::Shown);

	const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	const CAnalysisResults results = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(),
	                                                 {.ExportGrammaticalInfo = true, .AttachLexicalResult = true});
	for (const AnalysisResultItem& result : results) {
		std::cout << "\n" << Utf8Str(result.Sentence->GetText()) << "\n";
		printWords(*result.Sentence->GetLexicalResult());
	}
}
