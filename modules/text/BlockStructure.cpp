/*
 * Finds what a block covers from the parents of its paragraphs, and edits the paragraphs and
 * trees. The searches start at a known paragraph and rely on the paragraphs of a block standing in
 * a row. AddTree and RemoveFurtherTrees leave with CEdit how to restore the trees before they
 * change them.
 */
#include "modules/text/BlockStructure.h"

#include "modules/text/TextDocument.h"

using namespace Text;

CBlockStructure::CBlockStructure() : trees{MakeObject<CBlockNode>(nullptr, TBlockKind::Tree)} {}

bool CBlockStructure::IsInside(int paragraph, const CBlockNode& node) const
{
	const CBlockNode* parent = paragraphs[paragraph].Parent.Get();
	while (parent != nullptr && parent != &node)
		parent = parent->Parent.Get();
	return parent != nullptr;
}

// How many of the first numbers fulfil a condition that holds for some of them in a row and for none behind these.
// Looks near the begin first.
template <class TCondition>
static int countWhile(int limit, TCondition holds)
{
	// If the first 5 of 10 hold, this asks for 0, 1, 3 and 7. The last fails, so the count is
	// between 4 and 7, and halving finds 5.
	int step = 1;
	while (step <= limit && holds(step - 1))
		step *= 2;
	int count = step / 2, behind = std::min(step - 1, limit);
	while (count < behind) {
		const int middle = count + (behind - count) / 2;
		if (holds(middle))
			count = middle + 1;
		else
			behind = middle;
	}
	return count;
}

int CBlockStructure::GetFirst(const CBlock& block) const
{
	if (!block.Node)
		return block.Paragraph;
	return block.Paragraph -
	       countWhile(block.Paragraph, [&](int i) { return IsInside(block.Paragraph - 1 - i, *block.Node); });
}

int CBlockStructure::GetEnd(const CBlock& block) const
{
	if (!block.Node)
		return block.Paragraph + 1;
	return block.Paragraph +
	       countWhile(GetCount() - block.Paragraph, [&](int i) { return IsInside(block.Paragraph + i, *block.Node); });
}

CBlockStructure::CBlock CBlockStructure::GetChild(const CBlockNode& node, int paragraph) const
{
	// Stays null if the paragraph stands directly in the node; the paragraph is then the child. It
	// must be inside the node, or the walk would run past the root.
	CPtr<CBlockNode> child;
	CPtr<CBlockNode> parent = paragraphs[paragraph].Parent;
	while (parent != &node) {
		child = parent;
		parent = parent->Parent;
	}
	return {child, paragraph};
}

void CBlockStructure::AddTree(CPtr<CBlockNode> tree)
{
	CEdit::RememberBy([this, count = trees.size()] { trees.resize(count); });
	tree->TreeNumber = static_cast<int>(trees.size());
	trees.push_back(std::move(tree));
}

int CBlockStructure::FindTree(int number) const
{
	// Needs paragraphs in ascending order of their trees. For a tree without paragraphs it gives
	// the place where they would be.
	return countWhile(GetCount(), [&](int paragraph) {
		const CBlockNode* node = paragraphs[paragraph].Parent.Get();
		while (node->Parent)
			node = node->Parent.Get();
		return node->TreeNumber < number;
	});
}

std::vector<CBlockStructure::CParagraph> CBlockStructure::Cut(int begin, std::u16string_view text)
{
	const CPtr<CBlockNode>& parent = paragraphs[FindParagraph(begin)].Parent;
	std::vector<CParagraph> cut;
	// With begin 10, a separator at index 2 starts a paragraph at 13. It shares the parent of the
	// paragraph that is cut, but has no attributes.
	for (std::size_t i = text.find(ParagraphSeparator); i != text.npos; i = text.find(ParagraphSeparator, i + 1))
		cut.push_back({begin + static_cast<int>(i) + 1, ++lastId, parent, {}});
	return cut;
}

void CBlockStructure::ReplaceText(int begin, int end, std::span<CParagraph> newParagraphs, int length)
{
	// A paragraph goes if the separator before it does: replacing 5 to 8 drops one that begins at
	// 8 and keeps one at 5.
	paragraphs.Replace(paragraphs.FindBehind(begin), paragraphs.FindBehind(end), newParagraphs, length - (end - begin));
}

void CBlockStructure::Insert(int paragraph, std::span<CParagraph> newParagraphs, int length)
{
	for (CParagraph& newParagraph : newParagraphs)
		newParagraph.Id = ++lastId;
	paragraphs.Replace(paragraph, paragraph, newParagraphs, length);
}

void CBlockStructure::Remove(int first, int end)
{
	paragraphs.Replace(first, end, {}, GetBegin(first) - GetBegin(end));
}

void CBlockStructure::RemoveFurtherTrees()
{
	CEdit::RememberBy([this, removed = std::vector(trees.begin() + 1, trees.end())] {
		trees.insert(trees.end(), removed.begin(), removed.end());
	});
	trees.resize(1);
}

void CBlockStructure::Clear()
{
	// The last id is not reset, so later paragraphs get no id a second time.
	paragraphs.Clear();
	trees.resize(1);
}
