/*
 * Drives tests with random documents whose choices all come from one seeded generator, so a seed
 * that fails can be run again. Text is made first, then blocks and notes are put into it; later
 * edits draw on the same generator and so depend on what was drawn before.
 */
#pragma once

#include "text/DocumentView.h"

#include <random>

// Makes documents with tables, notes, empty and long paragraphs, and changes them as a user might.
class CRandomEditor {
public:
	explicit CRandomEditor(unsigned seed) : random(seed) {}

	// Gives 0 to count - 1. The count must be above zero, so callers that draw from a document's
	// length check for an empty document first.
	int Choose(int count) { return static_cast<int>(random() % count); }

	CPtr<Text::ITextDocument> MakeDocument()
	{
		std::u16string text;
		for (int i = Choose(5); i >= 0; --i)
			text += makeText() + Text::ParagraphSeparator;
		const CPtr<Text::ITextDocument> document = ::MakeDocument(text);
		for (int i = Choose(3); i > 0; --i)
			insertBlock(*document);
		for (int i = Choose(3); i > 0; --i)
			addNote(*document);
		return document;
	}

	void Edit(Text::ITextDocument& document)
	{
		switch (Choose(8)) {
		case 0:
			removeBlock(document);
			break;
		case 1:
			insertBlock(document);
			break;
		default:
			editText(document);
		}
	}
	void EditSource(Text::ITextDocument& document)
	{
		if (Choose(10) == 0)
			addNote(document);
		else
			Edit(document);
	}

private:
	std::mt19937 random;

	std::u16string makeText()
	{
		static constexpr std::u16string_view pieces[] = {
			u"one two.",          u"Three four five.",  u"six:\n seven.", u"\uFFFC",
			u"eight\uFFFC nine.", u"ten; \u2028eleven", u"12.",           u"a.b."};
		std::u16string text;
		// About one paragraph in forty gets 900 pieces, the others 0 to 3; with 0 the paragraph
		// stays empty.
		for (int count = Choose(40) == 0 ? 900 : Choose(4); count > 0; --count)
			(text += pieces[Choose(std::size(pieces))]) += u" ";
		return text;
	}

	CPtr<Text::IBlock> chooseParagraph(const Text::ITextDocument& document)
	{
		return document.GetLength() > 0 ? document.GetPosition(Choose(document.GetLength()))->GetBlock() : nullptr;
	}

	void insertBlock(Text::ITextDocument& document)
	{
		const CPtr<Text::IBlock> place = chooseParagraph(document);
		// An empty document offers no place, so the new block goes under the root with a null
		// neighbour.
		const CPtr<Text::IBlock> parent = place ? place->GetParent() : document.GetRootBlock();
		if (Choose(2) == 0) {
			const auto paragraph = CreateObject<Text::IParagraph>(u"Sembra.Text.Paragraph");
			parent->InsertChild(*paragraph, place.Get());
			fill(paragraph);
			return;
		}
		const auto table = CreateObject<Text::ITable>(u"Sembra.Text.Table");
		table->SetSize(1 + Choose(3), 1 + Choose(2));
		parent->InsertChild(*table, Choose(2) == 0 ? place.Get() : nullptr);
		for (CPtr<Text::IBlock> cell = table->GetFirstChild(); cell; cell = cell->GetNextSibling())
			fill(cell);
	}
	void addNote(Text::ITextDocument& document) { fill(document.AddFurtherBlockTree()); }
	void fill(const CPtr<Text::IBlock>& block)
	{
		const CPtr<Text::ITextPosition> begin = block->GetRange()->GetBegin();
		block->GetDocument().ReplaceText(*begin, *begin, makeText());
	}

	void removeBlock(const Text::ITextDocument& document)
	{
		CPtr<Text::IBlock> block = chooseParagraph(document);
		// Climbs with one chance in three at each step, but stops at a child of the root, so the
		// root itself is never removed.
		while (block && Choose(3) == 0 && block->GetParent()->GetParent())
			block = block->GetParent();
		// An only child stays, so no parent is left without children.
		if (block && (block->GetPreviousSibling() || block->GetNextSibling()))
			block->GetParent()->RemoveChild(*block);
	}

	void editText(Text::ITextDocument& document)
	{
		static constexpr std::u16string_view texts[] = {u"",       u"",           u"x", u"New one.",
		                                                u"\u2029", u"y.\u2029Z ", u" ", u"."};
		if (document.GetLength() == 0)
			return;
		const int begin = Choose(document.GetLength());
		// Usually replaces 0 to 3 characters, one time in five up to 59. With length 10, begin 8
		// and a draw of 3, the end is min(11, 10) = 10.
		const int end = std::min(begin + Choose(Choose(5) == 0 ? 60 : 4), document.GetLength());
		document.ReplaceText(*document.GetPosition(begin), *document.GetPosition(end), texts[Choose(std::size(texts))]);
	}
};
