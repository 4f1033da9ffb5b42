/*
 * Answers questions about positions and blocks by looking them up afresh in the document each
 * time, so these objects keep working while the text is edited. A block object holds an anchored
 * place and either a tree node or the number of a paragraph; Find turns these into the node and
 * paragraph index of the moment. The other methods pass that pair to the block structure and wrap
 * what comes back with MakeBlock. A new paragraph or table has no place until InsertChild has let
 * it create its part of the document and then attached it.
 */
#include "modules/text/Views.h"

#include "base/ObjectRegistry.h"

using namespace Text;

// Objects made by these names start without a place. Cells have no such name, since they come into
// being with their table.
static const CClassRegistration<CParagraphView> paragraphRegistration(u"Sembra.Text.Paragraph");
static const CClassRegistration<CTableView> tableRegistration(u"Sembra.Text.Table");

CPtr<IBlock> CPosition::GetBlock() const
{
	const CDocument& document = place.Document();
	const int paragraph = document.Blocks().FindParagraph(GetOffset());
	return paragraph >= 0 ? document.MakeBlock({nullptr, paragraph}) : document.GetRootBlock();
}

int CPosition::MoveBy(int count)
{
	const int offset = GetOffset();
	// At offset 7 of 10 characters, a count of 5 moves by 3 and a count of -9 by -7.
	const int distance = std::clamp(count, -offset, place.Document().GetLength() - offset);
	place.SetOffset(offset + distance);
	return distance;
}

// Blocks

static const CBlockView& view(const IBlock& block)
{
	// IBlock is a virtual base, from which static_cast can't go down.
	const auto* const view = dynamic_cast<const CBlockView*>(&block);
	Verify(view != nullptr, "a block of another text model");
	return *view;
}

CDocument& CBlockView::document() const
{
	Verify(place.has_value(), "this block is in no document yet");
	return place->Document();
}

void CBlockView::attach(const CDocument& newDocument, const CBlockStructure::CBlock& block)
{
	const CBlockStructure& blocks = newDocument.Blocks();
	// The anchor needs text to stand in, so a new block must be in the document before this is
	// called.
	place.emplace(newDocument, blocks.GetBegin(block.Paragraph), TAnchorKind::Position);
	// For a node the paragraph number stays 0, so IsSameBlock can compare both fields for either
	// kind of block.
	node = block.Node;
	if (!node)
		paragraphId = blocks[block.Paragraph].Id;
}

CBlockStructure::CBlock CBlockView::Find() const
{
	const CBlockStructure& blocks = document().Blocks();
	// The main root needs no search, and so is found even when it has no paragraphs left.
	if (node && node == blocks.GetTrees().front())
		return {node, 0};
	int paragraph = blocks.FindParagraph(place->GetOffset());
	// The place has slipped out behind the block if it was in a last child that has been removed.
	while (node && paragraph >= 0 && !blocks.IsInside(paragraph, *node))
		--paragraph;
	// A node has lost all its paragraphs when the loop ran down to -1. A paragraph is gone when
	// another number stands at its place.
	Verify(paragraph >= 0 && (node || blocks[paragraph].Id == paragraphId), "this block was removed from its document");
	return {node, paragraph};
}

CAttributeList& CBlockView::attributes() const
{
	// A paragraph has no node, so its list is in its entry of the block structure, whose index
	// must be looked up anew.
	return node ? node->Attributes : document().Blocks()[Find().Paragraph].Attributes;
}

void CBlockView::SetAttribute(std::u16string_view name, const CPtr<IObject>& attribute)
{
	attributes().Change(document().InternName(name), attribute);
}

CPtr<ITextRange> CBlockView::GetRange() const
{
	const CBlockStructure& blocks = document().Blocks();
	const CBlockStructure::CBlock block = Find();
	// GetEnd gives the index behind the block's last paragraph, so the range reaches to where the
	// next block begins.
	return MakeObject<CRange>(document(), blocks.GetBegin(blocks.GetFirst(block)),
	                          blocks.GetBegin(blocks.GetEnd(block)));
}

bool CBlockView::IsSameBlock(const IBlock& other) const
{
	const CBlockView& otherView = view(other);
	return &document() == &otherView.document() && node == otherView.node && paragraphId == otherView.paragraphId;
}

CPtr<IBlock> CBlockView::GetParent() const
{
	const CBlockStructure::CBlock block = Find();
	const CPtr<CBlockNode> parent = document().Blocks().GetParent(block);
	// A paragraph inside the child is inside the parent too, so the index serves for both.
	return parent ? document().MakeBlock({parent, block.Paragraph}) : nullptr;
}

// The sibling that holds the paragraph.
CPtr<IBlock> CBlockView::getSibling(const CBlockStructure::CBlock& block, int paragraph) const
{
	const CBlockStructure& blocks = document().Blocks();
	const CPtr<CBlockNode> parent = blocks.GetParent(block);
	// Callers pass the index just outside the block. If the parent holds paragraphs 2 to 7, a
	// block of 4 and 5 asks for 3 or 6; a block of 6 and 7 asks for 8, which is outside, and has
	// no next sibling.
	if (!parent || paragraph < 0 || paragraph >= blocks.GetCount() || !blocks.IsInside(paragraph, *parent))
		return nullptr;
	return document().MakeBlock(blocks.GetChild(*parent, paragraph));
}

CPtr<IBlock> CBlockView::GetPreviousSibling() const
{
	const CBlockStructure::CBlock block = Find();
	return getSibling(block, document().Blocks().GetFirst(block) - 1);
}

CPtr<IBlock> CBlockView::GetNextSibling() const
{
	const CBlockStructure::CBlock block = Find();
	return getSibling(block, document().Blocks().GetEnd(block));
}

CPtr<IBlock> CBlockView::GetFirstChild() const
{
	const CBlockStructure& blocks = document().Blocks();
	const CBlockStructure::CBlock block = Find();
	const int first = blocks.GetFirst(block);
	// The comparison matters for a root without paragraphs, where there is no child to look up.
	return node && first < blocks.GetEnd(block) ? document().MakeBlock(blocks.GetChild(*node, first)) : nullptr;
}

CPtr<IBlock> CBlockView::GetLastChild() const
{
	const CBlockStructure& blocks = document().Blocks();
	const CBlockStructure::CBlock block = Find();
	const int end = blocks.GetEnd(block);
	return node && blocks.GetFirst(block) < end ? document().MakeBlock(blocks.GetChild(*node, end - 1)) : nullptr;
}

int CBlockView::FindPlaceForChild(const IBlock* previousChild) const
{
	Verify(static_cast<bool>(node), "paragraphs hold no blocks");
	const CBlockStructure& blocks = document().Blocks();
	if (previousChild == nullptr)
		return blocks.GetFirst(Find());
	const CBlockStructure::CBlock previous = view(*previousChild).Find();
	// Only a direct child will do: a paragraph in a cell is refused when the table's parent is
	// asked.
	Verify(blocks.GetParent(previous) == node, "this block is no child of the other one");
	return blocks.GetEnd(previous);
}

void CBlockView::InsertChild(IBlock& newBlock, const IBlock* previousChild)
{
	CBlockView& newView = const_cast<CBlockView&>(view(newBlock));
	Verify(!newView.place.has_value(), "the new block is in a document already");
	Verify(node && node->Kind != TBlockKind::Table, "only cells and roots take new blocks");
	// The index is worked out before create changes the block structure, and attach comes last
	// because it reads the new entry.
	newView.attach(document(), newView.create(document(), node, FindPlaceForChild(previousChild)));
}

CBlockStructure::CBlock CBlockView::create(CDocument&, const CPtr<CBlockNode>&, int) const
{
	GenerateInternalError("only paragraphs and tables are made by themselves");
}

void CBlockView::RemoveChild(const IBlock& child)
{
	const CBlockStructure& blocks = document().Blocks();
	const CBlockStructure::CBlock block = Find(), removed = view(child).Find();
	Verify(node && blocks.GetParent(removed) == node, "this block is no child of the other one");
	const int first = blocks.GetFirst(removed), end = blocks.GetEnd(removed);
	// Something must remain before or behind the removed child. In a cell with paragraphs 4 and 5
	// either may go, but then not the other; only the main root is exempt.
	Verify(first > blocks.GetFirst(block) || end < blocks.GetEnd(block) || node == blocks.GetTrees().front(),
	       "a block can't lose its last child");
	document().RemoveParagraphs(first, end);
}

CBlockStructure::CBlock CParagraphView::create(CDocument& document, const CPtr<CBlockNode>& parent, int paragraph) const
{
	// The new paragraph begins where the one now at this index begins, and takes over its index.
	CBlockStructure::CParagraph newParagraph = {document.Blocks().GetBegin(paragraph), 0, parent, {}};
	document.InsertParagraphs(paragraph, std::span(&newParagraph, 1), std::u16string_view(&ParagraphSeparator, 1));
	return {nullptr, paragraph};
}

void CTableView::SetSize(int newColumnCount, int newRowCount)
{
	Verify(newColumnCount > 0 && newRowCount > 0, "a table without cells");
	columnCount = newColumnCount;
	rowCount = newRowCount;
}

CBlockStructure::CBlock CTableView::create(CDocument& document, const CPtr<CBlockNode>& parent, int paragraph) const
{
	const auto table = MakeObject<CBlockNode>(parent, TBlockKind::Table);
	std::vector<CBlockStructure::CParagraph> cells;
	// Each cell gets one paragraph that is just a separator, so the begins are consecutive, row by
	// row: 2 columns and 3 rows at offset 40 give begins 40 to 45 and a text of six separators.
	int begin = document.Blocks().GetBegin(paragraph);
	for (int row = 0; row < rowCount; ++row) {
		for (int column = 0; column < columnCount; ++column)
			cells.push_back({begin++, 0, MakeObject<CBlockNode>(table, TBlockKind::Cell, column, row), {}});
	}
	document.InsertParagraphs(paragraph, cells, std::u16string(cells.size(), ParagraphSeparator));
	// The table has no paragraph of its own; that of its first cell stands for it.
	return {table, paragraph};
}
