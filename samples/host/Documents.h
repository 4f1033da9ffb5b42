#pragma once

#include "Sentences.h"
#include "sembra/TextDocument.h"

// A document, whose paragraphs are the lines of the text, with its translation.
CPtr<Text::IParallelDocument> TranslateDocument(std::u16string_view text, const CSentenceDisplay& display);
// Prints nothing but the translation.
void PrintTranslatedDocument(std::u16string_view text, const CSentenceDisplay& display);
