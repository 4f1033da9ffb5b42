/*
 * Makes the English input and the engine that benchmarks of whole documents start from. The text
 * repeats a fixed list of sentences until it has the words asked for, so equal counts give equal
 * documents.
 */
#pragma once

#include "base/ObjectRegistry.h"
#include "sembra/AnalysisEngine.h"
#include "support/Languages.h"

// Paragraphs of eight sentences.
inline void FillWithSentences(Text::ITextDocument& document, int wordCount)
{
	constexpr std::u16string_view sentences[] = {
		u"The old teacher gives the girl a flower, and she reads a letter in the garden. ",
		u"\"The dog sleeps,\" said the girl. ",
		u"The man (a doctor from the river) wants to buy five books, two letters and a table. ",
		u"Which book does the boy read? ",
		u"He came to the meeting at 9:30 and took money from the bank. ",
		u"The letter that the teacher writes is short; the answer of the woman is old. ",
	};
	std::u16string text;
	// The count is tested before a sentence is added, so the text ends with a whole sentence and
	// may run over: 100 words asked for become 112 in nine sentences.
	for (int i = 0, words = 0; words < wordCount; ++i) {
		const std::u16string_view sentence = sentences[i % std::size(sentences)];
		text += sentence;
		words += static_cast<int>(std::ranges::count(sentence, u' '));
		if (i % 8 == 7)
			text += Text::ParagraphSeparator;
	}
	// Whatever the document held before is replaced, not added to.
	document.ReplaceText(*document.GetBegin(), *document.GetEnd(), text);
}

inline CPtr<Text::ITextDocument> MakeLongDocument(int wordCount)
{
	auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	FillWithSentences(*document, wordCount);
	return document;
}

inline CPtr<SembraEngine::IAnalysisEngine> CreateEnglishEngine()
{
	auto engine = CreateObject<SembraEngine::IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(English);
	return engine;
}
