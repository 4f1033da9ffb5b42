#pragma once

#include "modules/text/Document.h"

namespace Text {

// How a document looks from outside: each of these objects keeps the document and a place in it.

// An anchor of a document, and the document with it.
class CPlace {
public:
	CPlace(const CDocument& document, int offset, TAnchorKind kind)
		: document(const_cast<CDocument*>(&document)), anchor(offset, kind)
	{
		document.Anchors().Add(anchor);
	}
	~CPlace() { document->Anchors().Remove(anchor); }

	CDocument& Document() const { return *document; }
	int GetOffset() const { return document->Anchors().GetOffset(anchor); }
	void SetOffset(int offset) { document->Anchors().SetOffset(anchor, offset); }

private:
	const CPtr<CDocument> document;
	mutable CAnchor anchor; // edits move it, also that of a constant place
};

class CPosition : public ITextPosition {
public:
	CPosition(const CDocument& document, int offset) : place(document, offset, TAnchorKind::Position) {}

	ITextDocument& GetDocument() const override { return place.Document(); }
	int GetOffset() const override { return place.GetOffset(); }
	CPtr<IBlock> GetBlock() const override;
	CPtr<ITextPosition> Clone() const override { return place.Document().GetPosition(GetOffset()); }
	void Assign(const ITextPosition& other) override { place.SetOffset(place.Document().GetOffset(other)); }
	int MoveBy(int count) override;
	bool IsAtBegin() const override { return GetOffset() == 0; }
	bool IsAtEnd() const override { return GetOffset() == place.Document().GetLength(); }

private:
	CPlace place;
};

class CRange : public ITextRange {
public:
	CRange(const CDocument& document, int begin, int end)
		: begin(document, begin, TAnchorKind::RangeBegin), end(document, end, TAnchorKind::RangeEnd)
	{
	}

	CPtr<ITextPosition> GetBegin() const override { return begin.Document().GetPosition(getBegin()); }
	CPtr<ITextPosition> GetEnd() const override { return end.Document().GetPosition(end.GetOffset()); }
	bool IsEmpty() const override { return begin.GetOffset() >= end.GetOffset(); }
	bool Contains(const ITextPosition& position) const override
	{
		const int offset = begin.Document().GetOffset(position);
		return offset >= getBegin() && offset < end.GetOffset();
	}
	CPtr<ITextRange> Clone() const override
	{
		return MakeObject<CRange>(begin.Document(), getBegin(), end.GetOffset());
	}

private:
	const CPlace begin;
	const CPlace end;

	// Text that was inserted where an empty range stands has come between its ends.
	int getBegin() const { return std::min(begin.GetOffset(), end.GetOffset()); }
};

// The root of a tree, and what all blocks have in common.
class CBlockView : public virtual IBlock {
public:
	CBlockView(const CDocument& document, const CBlockStructure::CBlock& block) { attach(document, block); }

	const CPtr<CBlockNode>& Node() const { return node; }
	CBlockStructure::CBlock Find() const; // an internal error when the block is no part of its document any more

	CPtr<IObject> GetAttribute(std::u16string_view name) const override { return attributes().Get(name); }
	void SetAttribute(std::u16string_view name, const CPtr<IObject>& attribute) override;

	ITextDocument& GetDocument() const override { return document(); }
	CPtr<ITextRange> GetRange() const override;
	bool IsSameBlock(const IBlock& other) const override;
	CPtr<IBlock> GetParent() const override;
	CPtr<IBlock> GetPreviousSibling() const override;
	CPtr<IBlock> GetNextSibling() const override;
	CPtr<IBlock> GetFirstChild() const override;
	CPtr<IBlock> GetLastChild() const override;
	void InsertChild(IBlock& newBlock, const IBlock* previousChild) override;
	void RemoveChild(const IBlock& child) override;

	// The paragraph before which a new child comes.
	int FindPlaceForChild(const IBlock* previousChild) const;

protected:
	CBlockView() = default; // in no document yet

	CDocument& document() const;
	// Adds the new block to the document, before a paragraph.
	virtual CBlockStructure::CBlock create(CDocument& document, const CPtr<CBlockNode>& parent, int paragraph) const;

private:
	std::optional<CPlace> place; // in one of its paragraphs, or behind them
	CPtr<CBlockNode> node;       // none for a paragraph, which is known by its number
	int paragraphId = 0;

	void attach(const CDocument& document, const CBlockStructure::CBlock& block);
	CAttributeList& attributes() const;
	CPtr<IBlock> getSibling(const CBlockStructure::CBlock& block, int paragraph) const;
};

class CParagraphView : public CBlockView, public IParagraph {
public:
	CParagraphView() = default;
	using CBlockView::CBlockView;

protected:
	CBlockStructure::CBlock create(CDocument& document, const CPtr<CBlockNode>& parent, int paragraph) const override;
};

class CTableView : public CBlockView, public ITable {
public:
	CTableView() = default;
	using CBlockView::CBlockView;

	void SetSize(int newColumnCount, int newRowCount) override;

protected:
	CBlockStructure::CBlock create(CDocument& document, const CPtr<CBlockNode>& parent, int paragraph) const override;

private:
	int columnCount = 1;
	int rowCount = 1;
};

class CTableCellView : public CBlockView, public ITableCell {
public:
	using CBlockView::CBlockView;

	int GetColumn() const override { return Node()->Column; }
	int GetRow() const override { return Node()->Row; }
};

} // namespace Text
