#pragma once

#include "modules/text/PlacedArray.h"

namespace Text {

// Attributes of one block or of a document: few or none.
class CAttributeList {
public:
	CPtr<IObject> Get(std::u16string_view name) const
	{
		for (const CNode* node = first.get(); node != nullptr; node = node->Next.get()) {
			if (*node->Name == name)
				return node->Value;
		}
		return nullptr;
	}
	// The name must outlive the list; none removes the attribute.
	void Set(const std::u16string& name, const CPtr<IObject>& value)
	{
		if (CNode* const node = findOrAdd(name, value))
			node->Value = value;
	}
	// The same for a list in a document.
	void Change(const std::u16string& name, const CPtr<IObject>& value)
	{
		if (CNode* const node = findOrAdd(name, value)) {
			CEdit::RememberBy([node, old = node->Value] { node->Value = old; });
			node->Value = value;
		}
	}
	// Calls action(name, value) for each attribute.
	template <class TAction>
	void ForEach(TAction action) const
	{
		for (const CNode* node = first.get(); node != nullptr; node = node->Next.get()) {
			if (node->Value)
				action(*node->Name, node->Value);
		}
	}

private:
	struct CNode {
		const std::u16string* Name; // each name stands once in a document
		CPtr<IObject> Value;        // none when it was removed
		std::unique_ptr<CNode> Next;
	};
	std::unique_ptr<CNode> first;

	CNode* findOrAdd(const std::u16string& name, const CPtr<IObject>& value)
	{
		std::unique_ptr<CNode>* place = &first;
		while (*place != nullptr && (*place)->Name != &name)
			place = &(*place)->Next;
		if (*place == nullptr && value)
			*place = std::make_unique<CNode>(CNode{&name, nullptr, nullptr});
		return place->get();
	}
};

enum class TBlockKind : std::uint8_t { Tree, Table, Cell, Paragraph };

// A block that holds others. It lives as long as a block in it or somebody who looks at it.
class CBlockNode : public IObject {
public:
	// Nobody nests tables deeper; the stack would be exhausted when the document goes.
	static constexpr int MaximumDepth = 1000;

	const CPtr<CBlockNode> Parent; // none for the root of a tree
	const TBlockKind Kind;
	const int Column; // of a cell
	const int Row;
	const int Depth;    // how many blocks are around it
	int TreeNumber = 0; // of the root of a tree
	CAttributeList Attributes;

	CBlockNode(CPtr<CBlockNode> parent, TBlockKind kind, int column = 0, int row = 0)
		: Parent(std::move(parent)), Kind(kind), Column(column), Row(row), Depth(Parent ? Parent->Depth + 1 : 0)
	{
		Verify(Depth < MaximumDepth, "tables are nested too deep");
	}
};

// The blocks of a document. Only the paragraphs are listed, each with the block that holds it; what a larger block
// covers follows from the paragraphs that are inside it, since these stand in a row.
class CBlockStructure {
public:
	struct CParagraph {
		int Place = 0; // of its first character
		int Id = 0;
		CPtr<CBlockNode> Parent;
		CAttributeList Attributes;
	};
	// A block: a paragraph, or the node that the paragraph is inside.
	struct CBlock {
		CPtr<CBlockNode> Node;
		int Paragraph;
	};

	CBlockStructure();

	int GetCount() const { return paragraphs.Count(); }
	const CParagraph& operator[](int paragraph) const { return paragraphs[paragraph]; }
	CParagraph& operator[](int paragraph) { return paragraphs[paragraph]; }
	// Where a paragraph begins; the end of the text behind the last one.
	int GetBegin(int paragraph) const
	{
		return paragraph < GetCount() ? paragraphs.GetPlace(paragraph) : paragraphs.GetTextLength();
	}
	// The paragraph that holds the character; the last one at the end of the text; -1 in an empty document.
	int FindParagraph(int offset) const
	{
		return offset < paragraphs.GetTextLength() ? paragraphs.FindBehind(offset) - 1 : GetCount() - 1;
	}
	const std::vector<CPtr<CBlockNode>>& GetTrees() const { return trees; }
	int FindTree(int number) const; // its first paragraph
	void AddTree(CPtr<CBlockNode> tree);

	bool IsInside(int paragraph, const CBlockNode& node) const;
	// The paragraphs of a block: from the first one to the one behind its last.
	int GetFirst(const CBlock& block) const;
	int GetEnd(const CBlock& block) const;
	CPtr<CBlockNode> GetParent(const CBlock& block) const
	{
		return block.Node ? block.Node->Parent : paragraphs[block.Paragraph].Parent;
	}
	// The child of the node that holds the paragraph.
	CBlock GetChild(const CBlockNode& node, int paragraph) const;

	// So many more paragraphs can come without another allocation.
	void MakeRoom(int count) { paragraphs.MakeRoom(count); }
	// What the separators of a text make of the paragraph that it comes into: those behind the first one.
	std::vector<CParagraph> Cut(int begin, std::u16string_view text);
	void ReplaceText(int begin, int end, std::span<CParagraph> newParagraphs, int length);
	// Whole paragraphs come before another one, or go.
	void Insert(int paragraph, std::span<CParagraph> newParagraphs, int length);
	void Remove(int first, int end);
	void RemoveFurtherTrees(); // which have no paragraphs any more
	void Clear();              // leaves an empty main tree

private:
	CPlacedArray<CParagraph> paragraphs;
	std::vector<CPtr<CBlockNode>> trees; // the first one is the main text
	int lastId = 0;
};

} // namespace Text
