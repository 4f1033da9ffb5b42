/*
 * Creates a document through the object registry and replaces its whole content with the given
 * text.
 */
#pragma once

#include "base/ObjectRegistry.h"
#include "sembra/TextDocument.h"

inline CPtr<Text::ITextDocument> MakeDocument(std::u16string_view text)
{
	auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	return document;
}
