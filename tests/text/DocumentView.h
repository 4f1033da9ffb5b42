/*
 * Gives the tests short ways to build a document and to write one out as a line of text.
 * MakeDocument turns "|" into paragraph separators, and GetText turns them back, so that expected
 * values stay readable. The Describe functions build on GetText and walk the blocks recursively to
 * show the tree.
 */
#pragma once

#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "sembra/TextDocument.h"

// Loading happens while static objects are initialised, before a test asks for an object by its
// name. The comma yields true, and inline makes it one variable for the whole program.
inline const bool IsTextModelLoaded = (LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"text"))), true);

// A document of paragraphs; "|" ends one.
inline CPtr<Text::ITextDocument> MakeDocument(std::u16string text = {})
{
	// An empty text adds no paragraph, so MakeDocument() is described as "[]", while "|" gives one
	// empty paragraph, "[|]".
	std::replace(text.begin(), text.end(), u'|', Text::ParagraphSeparator);
	const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	return document;
}

inline std::u16string Repeat(std::u16string_view text, int count)
{
	std::u16string repeated;
	while (count-- > 0)
		repeated += text;
	return repeated;
}

inline std::string GetText(const Text::ITextDocument& document, int begin, int end)
{
	std::string text = Utf8Str(document.GetPlainText(*document.GetPosition(begin), *document.GetPosition(end)));
	// The separator takes three bytes in UTF-8, hence the length 3.
	for (std::size_t i = text.find("\u2029"); i != text.npos; i = text.find("\u2029"))
		text.replace(i, 3, "|");
	return text;
}
inline std::string GetText(const Text::ITextRange& range)
{
	return GetText(range.GetBegin()->GetDocument(), range.GetBegin()->GetOffset(), range.GetEnd()->GetOffset());
}
inline std::string GetText(const Text::ITextDocument& document) { return GetText(document, 0, document.GetLength()); }

// Paragraphs as their texts, other blocks in brackets: "one| table[0,0[a|] 1,0[b|]] two|".
inline std::string Describe(const CPtr<Text::IBlock>& block)
{
	if (QueryInterface<Text::IParagraph>(block))
		return GetText(*block->GetRange());
	std::string text;
	if (const auto cell = QueryInterface<Text::ITableCell>(block))
		text = std::to_string(cell->GetColumn()) + "," + std::to_string(cell->GetRow());
	else if (QueryInterface<Text::ITable>(block))
		text = "table";
	text += "[";
	// A space goes before each child but the first, which is recognised by the bracket just
	// opened. The root gets no name, only its brackets.
	for (CPtr<Text::IBlock> child = block->GetFirstChild(); child; child = child->GetNextSibling())
		text += (text.ends_with("[") ? "" : " ") + Describe(child);
	return text + "]";
}
inline std::string Describe(const Text::ITextDocument& document)
{
	std::string text = Describe(document.GetRootBlock());
	for (int i = 0; i < document.GetFurtherBlockTreeCount(); ++i)
		text += " " + Describe(document.GetFurtherBlockTree(i));
	return text;
}

// Where an attribute stands: "word=1 next=2".
inline std::string DescribeAttribute(const Text::ITextDocument& document, std::u16string_view name)
{
	std::string text;
	// Occurrences come out in the order given, so a 7 on "cell" reads "cell=7".
	for (const auto& occurrence : document.GetOccurrences(name, *document.GetBegin(), *document.GetEnd())) {
		text += (text.empty() ? "" : " ") + GetText(document, occurrence.Begin, occurrence.End) + "=" +
		        std::to_string(occurrence.Number);
	}
	return text;
}
