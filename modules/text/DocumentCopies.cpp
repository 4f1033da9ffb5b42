/*
 * Copies text, blocks or everything from one document into another, so that the target shares no
 * node with the source, nor an attribute object that can be duplicated. Blocks and whole documents
 * go through copyParagraphs, which builds nodes and paragraphs first, then inserts them, their
 * characters and at last their formatting. Two tables go along: one leads from source nodes to
 * target nodes and starts with the pair where the copy is attached, the other leads from attribute
 * objects to their copies. CopyText and CopyAll open an edit of their own; CopyBlock leaves that
 * to its caller.
 */
#include "modules/text/Document.h"

using namespace Text;

// The copies of attributes: what stood at several places in the source is one object in the copy, too.
class CDocument::CAttributeCopies {
public:
	// An object that is no ITextAttribute is not duplicated and stays shared by both documents.
	// The key is a bare pointer, so the source must keep its objects alive as long as the table is
	// used.
	const CPtr<IObject>& Get(const CPtr<IObject>& object)
	{
		const auto [place, isNew] = copies.try_emplace(object.Get());
		if (isNew) {
			const CPtr<ITextAttribute> attribute = QueryInterface<ITextAttribute>(object);
			place->second = attribute ? CPtr<IObject>(attribute->Duplicate()) : object;
		}
		return place->second;
	}

private:
	std::unordered_map<const IObject*, CPtr<IObject>> copies;
};

// For lists outside the document: copyNode and copyParagraphs fill them before AddTree or Insert.
void CDocument::copyAttributes(const CAttributeList& source, CAttributeList& target, CAttributeCopies& copies)
{
	source.ForEach([&](const std::u16string& name, const CPtr<IObject>& value) {
		target.Set(InternName(name), copies.Get(value));
	});
}

// Of a list in the document.
void CDocument::renewAttributes(const CAttributeList& source, CAttributeList& target, CAttributeCopies& copies)
{
	// Names that only the target has must lose their values, too. With a and b in the target and b
	// and c in the source, a and b become null, then b and c get their copies.
	target.ForEach([&](const std::u16string& name, const CPtr<IObject>&) { target.Change(name, nullptr); });
	source.ForEach([&](const std::u16string& name, const CPtr<IObject>& value) {
		target.Change(InternName(name), copies.Get(value));
	});
}

void CDocument::copyFormatting(const CDocument& source, int sourceBegin, int sourceEnd, int begin,
                               CAttributeCopies& copies)
{
	// From sourceBegin 10 to begin 4 the shift is -6, so a run from 10 to 15 lands on 4 to 9. Runs
	// that reach beyond sourceEnd are cut there.
	const int shift = begin - sourceBegin;
	for (int offset = sourceBegin; offset < sourceEnd;) {
		const auto run = source.styleRuns.GetRun(offset);
		const int runEnd = std::min(run.End, sourceEnd);
		// A run without a style is set as well, so that no earlier style stays on the new text.
		styleRuns.Set(offset + shift, runEnd + shift, run.Value != nullptr ? internStyle(*run.Value) : nullptr);
		offset = runEnd;
	}
	for (const CAttributeLayer& layer : source.layers) {
		for (int offset = sourceBegin; offset < sourceEnd;) {
			const auto run = layer.Values.GetRun(offset);
			const int runEnd = std::min(run.End, sourceEnd);
			if (run.Value) {
				CAttributeValue value = {run.Value.Object ? copies.Get(run.Value.Object) : nullptr, run.Value.Number};
				if (value)
					getLayer(layer.Name).Set(offset + shift, runEnd + shift, std::move(value));
			}
			offset = runEnd;
		}
	}
}

void CDocument::CopyText(const CDocument& source, int sourceBegin, int sourceEnd, int begin, int end)
{
	Verify(&source != this, "a text is copied from one document into another");
	CEdit edit;
	// Formatting is set by offsets in the new text, so the characters come first; after this call,
	// end no longer counts. If copyFormatting fails, the edit takes the text back as well.
	ReplaceText(begin, end, source.GetText(sourceBegin, sourceEnd));
	CAttributeCopies copies;
	copyFormatting(source, sourceBegin, sourceEnd, begin, copies);
	edit.Finish();
}

CPtr<CBlockNode> CDocument::copyNode(const CPtr<CBlockNode>& source, CNodeCopies& nodes, CAttributeCopies& copies)
{
	if (const auto known = nodes.find(source.Get()); known != nodes.end())
		return known->second;
	// Climbs to a known node or a root and copies on the way back, so a parent exists before its
	// child. Of two paragraphs in one cell, the first brings the cell and its ancestors, the
	// second finds the cell at once.
	const CPtr<CBlockNode> parent = source->Parent ? copyNode(source->Parent, nodes, copies) : nullptr;
	const auto copy = MakeObject<CBlockNode>(parent, source->Kind, source->Column, source->Row);
	copyAttributes(source->Attributes, copy->Attributes, copies);
	if (!parent)
		blocks.AddTree(copy);
	nodes.emplace(source.Get(), copy);
	return copy;
}

// Nodes that stand in the table already take the place of their sources.
void CDocument::copyParagraphs(const CDocument& source, int first, int end, int paragraph, CNodeCopies& nodes,
                               bool areBlocks)
{
	const int sourceBegin = source.blocks.GetBegin(first), sourceEnd = source.blocks.GetBegin(end);
	const int begin = blocks.GetBegin(paragraph);
	CAttributeCopies copies;
	std::vector<CBlockStructure::CParagraph> paragraphs;
	paragraphs.reserve(end - first);
	for (int i = first; i < end; ++i) {
		const CBlockStructure::CParagraph& original = source.blocks[i];
		// With sourceBegin 100 and begin 40, a paragraph that began at 130 gets the place 70.
		const int place = source.blocks.GetBegin(i) - sourceBegin + begin;
		paragraphs.push_back({place, 0, copyNode(original.Parent, nodes, copies), {}});
		copyAttributes(original.Attributes, paragraphs.back().Attributes, copies);
	}
	blocks.Insert(paragraph, paragraphs, sourceEnd - sourceBegin);
	replaceCharacters(begin, begin, source.GetText(sourceBegin, sourceEnd), areBlocks);
	copyFormatting(source, sourceBegin, sourceEnd, begin, copies);
}

CBlockStructure::CBlock CDocument::CopyBlock(const CDocument& source, const CBlockStructure::CBlock& block,
                                             const CPtr<CBlockNode>& parent, int paragraph)
{
	Verify(&source != this, "a block is copied from one document into another");
	const CPtr<CBlockNode> sourceParent = source.blocks.GetParent(block);
	Verify(static_cast<bool>(sourceParent), "the root of a tree can't be copied into a block");
	// This pair ends the climb of copyNode, so nothing above the block is copied and the copy
	// hangs below the given parent.
	CNodeCopies nodes = {{sourceParent.Get(), parent}};
	copyParagraphs(source, source.blocks.GetFirst(block), source.blocks.GetEnd(block), paragraph, nodes, true);
	return {block.Node ? nodes.at(block.Node.Get()) : nullptr, paragraph};
}

void CDocument::CopyAll(const CDocument& source)
{
	Verify(&source != this, "a document is no copy of itself");
	CEdit edit;
	RemoveParagraphs(0, blocks.GetCount());
	blocks.RemoveFurtherTrees();
	const CPtr<CBlockNode>& sourceRoot = source.blocks.GetTrees().front();
	const CPtr<CBlockNode>& root = blocks.GetTrees().front();
	// The first root stays and stands for the first root of the source. Any other root is unknown
	// to copyNode, which adds it as a further tree.
	CNodeCopies nodes = {{sourceRoot.Get(), root}};
	CAttributeCopies copies;
	renewAttributes(source.attributes, attributes, copies);
	renewAttributes(sourceRoot->Attributes, root->Attributes, copies);
	copyParagraphs(source, 0, source.blocks.GetCount(), 0, nodes, false);

	const auto copyMarks = [](const CPlacedArray<CMark>& from, CPlacedArray<CMark>& to) {
		to.Replace(0, to.Count(), {}, 0); // those at the very begin and end outlast any edit
		for (int i = 0; i < from.Count(); ++i)
			AddMark(to, {from.GetPlace(i), from[i].Number});
	};
	// The marks come after the text because their places are offsets in it. They keep their
	// numbers.
	copyMarks(source.sections, sections);
	copyMarks(source.alignmentPoints, alignmentPoints);
	edit.Finish();
}

void CDocument::clear()
{
	const int length = GetLength();
	blocks.Clear();
	replaceCharacters(0, length, {}, false);
	layers.clear();
	sections.Clear(); // marks at the very begin and end outlast any edit
	alignmentPoints.Clear();
	attributes = {};
	blocks.GetTrees().front()->Attributes = {};
}
