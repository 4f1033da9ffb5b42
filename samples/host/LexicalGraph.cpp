/*
 * Prints the segments that lexical analysis finds in a text, under the sentences they belong to.
 * PrintLexicalGraph sets up an engine, analyses the text as a document and walks through the
 * positions of the graph; printSegment writes a line for each segment that has a name for its
 * type.
 */
#include "LexicalGraph.h"

#include "base/ObjectRegistry.h"
#include "sembra/LexicalAnalysisEngine.h"

#include <iomanip>
#include <iostream>

using namespace SembraEngine;

namespace {

// What a segment is called; phrases over other segments and blanks are not shown.
constexpr std::u16string_view typeNames[] = {u"word", u"number",       u"special", u"unknown", u"word", u"sign",
                                             u"",     u"without core", u"",        u"",        u""};
// The types serve as indexes, so the names must stand in the order of the enumeration. This checks
// only their number.
static_assert(std::size(typeNames) == LWT_Count);

// Fills up with blanks; the standard library would count bytes.
std::string column(std::u16string_view text, std::size_t width)
{
	// At least two blanks follow, however long the text: 4 characters in a width of 10 get 6
	// blanks, and 12 get 2. The larger width also keeps the subtraction from going below zero.
	return Utf8Str(text) + std::string(std::max(width, text.size() + 2) - text.size(), ' ');
}

CUnicodeString lemmasOf(const ILexicalSegment& segment)
{
	if (segment.GetMorphologyLemmaCount() == 0)
		return segment.GetMorphoLemma();
	CUnicodeString lemmas;
	// The inner sum returns the string itself, so the comma goes in before each lemma but the
	// first.
	for (int i = 0; i < segment.GetMorphologyLemmaCount(); ++i)
		(lemmas += i > 0 ? u", " : u"") += segment.GetMorphologyLemma(i);
	return lemmas;
}

void printSegment(const ILexicalGLD& graph, const ILexicalSegment& segment)
{
	const std::u16string_view text =
		segment.GetText().empty() ? graph.GetSubText(segment.GetBegin(), segment.GetEnd()) : segment.GetText();
	// The width holds for one output only and is set again for the quality, while fixed and the
	// precision stay set on std::cout. Dividing by 1024.0 keeps the fraction: 1536 prints as 1.50.
	std::cout << std::setw(5) << segment.GetBegin() << "  " << column(text, 20)
			  << column(typeNames[segment.GetType()], 10) << column(lemmasOf(segment), 16)
			  << column(segment.GetPartOfSpeechTag(), 16) << std::setw(8) << std::fixed << std::setprecision(2)
			  << segment.GetNGrammQuality() / 1024.0 << (segment.IsRareForm() ? " (rare)" : "") << "\n";
}

} // namespace

void PrintLexicalGraph(std::u16string_view text, TDebugLog debugLog)
{
	const bool isRussian = std::ranges::any_of(text, [](char16_t letter) { return letter >= u'А' && letter <= u'я'; });
	const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	engine->Initialize(isRussian ? 0x0419 : 0x0409, {.UseEngineContext = true, .DetailedSegments = true});
	engine->SetOpenLogInViewer(debugLog == TDebugLog::Shown);

	const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	const CPtr<ILexicalGLD> graph = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd());
	// An end at the first position makes the loop look for a sentence at once.
	int sentenceBegin = 0, sentenceEnd = graph->GetBegin();
	for (int position = graph->GetBegin(); position < graph->GetEnd(); ++position) {
		// Within a sentence nothing is looked for, so its text is printed once, above its
		// segments.
		if (position >= sentenceEnd && graph->FindNextMainSentence(position, sentenceBegin, sentenceEnd))
			std::cout << "\n" << Utf8Str(graph->GetSubText(sentenceBegin, sentenceEnd)) << "\n";
		for (int i = 0; i < graph->GetSegmentCount(position); ++i) {
			const ILexicalSegment& segment = graph->GetSegment(position, i);
			if (!typeNames[segment.GetType()].empty())
				printSegment(*graph, segment);
		}
	}
}
