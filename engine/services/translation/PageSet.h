#pragma once

#include "services/translation/EngineTextPage.h"

using CPageSet = CArray<CPtr<CEngineTextPage>>;

// Makes the target a copy of the source, ties their blocks together and cuts the source into pages. While the engine
// context says that it is translating with debug attributes (IsTranslating), a text that begins with "#" is one page of
// debug markup.
CPageSet BuildPagesOfParallelDocument(Text::IParallelDocument& pair);

// The pages of a stretch of a document.
CPageSet BuildPagesOfRange(const CPtr<Text::ITextDocument>& document, const Text::ITextPosition& begin,
                           const Text::ITextPosition& end);
