#pragma once

#include "Sentences.h"
#include "sembra/TextDocument.h"

// The text is taken as it is: only separators of paragraphs divide it.
CPtr<Text::ITextDocument> MakeDocument(std::u16string_view text);

// A document, whose paragraphs are the lines of the text, with its translation.
CPtr<Text::IParallelDocument> TranslateDocument(std::u16string_view text, const CSentenceDisplay& display);
// Prints nothing but the translation.
void PrintTranslatedDocument(std::u16string_view text, const CSentenceDisplay& display);
