#pragma once

#include "services/translation/EngineTextPage.h"

using CPageSet = CArray<CPtr<CEngineTextPage>>;

// Makes the target a copy of the source, ties their blocks together and cuts the source into pages. If the engine
// context wants debug markup to be read, a text that begins with "#" is one page of it.
CPageSet BuildPagesOfParallelDocument(Text::IParallelDocument& pair);

// The pages of a stretch of a document.
CPageSet BuildPagesOfRange(const CPtr<Text::ITextDocument>& document, const Text::ITextPosition& begin,
                           const Text::ITextPosition& end);
