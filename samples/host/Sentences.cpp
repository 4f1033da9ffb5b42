#include "Sentences.h"

#include "Dictionaries.h"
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

// Grammemes like "NoTense" say that a category is not for this word.
bool isOfInterest(std::u16string_view grammeme)
{
	const auto startsWith = [&](std::u16string_view prefix) {
		return grammeme.starts_with(prefix) && grammeme.size() > prefix.size() && grammeme[prefix.size()] <= u'Z';
	};
	return !startsWith(u"No") && !startsWith(u"Zero") && !startsWith(u"Neutral");
}

// "saw: Noun, Singular"; where the word may be several forms, they follow a stroke.
CUnicodeString describe(const ILexicalSegment& segment, std::uint16_t language)
{
	CUnicodeString reading(segment.GetMorphoLemma());
	reading += reading.empty() ? u"" : u": ";
	if (segment.GetGrammarValueCount() == 0)
		reading += typeNames[segment.GetType()];
	for (int i = 0; i < segment.GetGrammarValueCount(); ++i) {
		std::u16string_view separator = i == 0 ? u"" : u" | ";
		for (const std::int32_t grammeme : segment.GetGrammarValues(i)) {
			const std::u16string_view name = GetGrammemeName(language, grammeme);
			if (isOfInterest(name))
				(reading += std::exchange(separator, u", ")) += name;
		}
	}
	return reading + (segment.IsRareForm() ? u" (rare)" : u"");
}

// A line for each reading of a word, the most likely one first.
void printWords(const ILexicalGLD& words)
{
	for (int position = words.GetBegin(); position < words.GetEnd(); ++position) {
		std::vector<const ILexicalSegment*> readings;
		for (int i = 0; i < words.GetSegmentCount(position); ++i) {
			const ILexicalSegment& segment = words.GetSegment(position, i);
			if (!typeNames[segment.GetType()].empty())
				readings.push_back(&segment);
		}
		std::ranges::stable_sort(readings, {}, [](const ILexicalSegment* segment) {
			return std::pair(segment->GetEnd(), -segment->GetNGrammQuality());
		});
		int lastEnd = position;
		for (const ILexicalSegment* segment : readings) {
			const int end = segment->GetEnd();
			const bool isNewWord = std::exchange(lastEnd, end) != end;
			std::cout << "\t" << column(isNewWord ? words.GetSubText(position, end) : u"", 16)
					  << Utf8Str(describe(*segment, words.GetLanguage())) << "\n";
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
