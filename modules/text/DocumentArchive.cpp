/*
 * Writes a document to an archive and builds it again from there, checking the structure as it is
 * read. Store and load go through the same parts in the same order, so a change to one needs the
 * same change in the other. CStoredNodes numbers the blocks and CLoadedNodes turns the numbers
 * back into blocks, while the templates for runs serve both styles and attributes. Text comes
 * first, because the number of paragraphs and the limits of runs and marks follow from it.
 */
#include "modules/text/Document.h"
#include "modules/text/StoredObjects.h"

using namespace Text;

// The archive form: the text, which holds every paragraph's end; the larger blocks; what the paragraphs stand in, as
// runs; then everything else as runs over the text. Objects are stored once and numbered, so that after reading, too,
// the same object stands wherever it stood.

static constexpr int CurrentVersion = 1;
// The archive takes the sizes of its blocks in 32 bits.
static constexpr int LargestPiece = 1 << 28;

namespace {

void storeAttributes(CArchive& archive, const CAttributeList& attributes, CStoredObjects& objects)
{
	int count = 0;
	// The count stands before the entries in the archive, so the list is walked once just to count
	// them.
	attributes.ForEach([&](const auto&, const auto&) { ++count; });
	archive.WriteSmallValue(count);
	attributes.ForEach([&](const std::u16string& name, const CPtr<IObject>& value) {
		archive.WriteUniqueString(name);
		objects.Write(value);
	});
}

void loadAttributes(CArchive& archive, CDocument& document, CAttributeList& attributes, CLoadedObjects& objects)
{
	for (int count = archive.ReadCount(2); count > 0; --count) {
		const std::u16string& name = document.InternName(archive.ReadUniqueString());
		attributes.Set(name, objects.Read());
	}
}

void storeStyle(CArchive& archive, const CTextStyle& style)
{
	// The order and the width of these fields are the format; loadStyle must read them in the same
	// way.
	archive.WriteValue(style.Flags);
	archive.WriteValue(style.Colors.Text);
	archive.WriteValue(style.Colors.Background);
	archive.WriteUniqueString(style.Font.Name);
	archive.WriteSmallValue(style.Font.Size);
	archive.WriteSmallValue(style.Font.Scale);
}

CTextStyle loadStyle(CArchive& archive)
{
	CTextStyle style;
	style.Flags = archive.ReadValue<std::uint32_t>();
	style.Colors.Text = archive.ReadValue<int>();
	style.Colors.Background = archive.ReadValue<int>();
	style.Font.Name = archive.ReadUniqueString();
	style.Font.Size = archive.ReadSmallValue();
	style.Font.Scale = archive.ReadSmallValue();
	return style;
}

// Runs that have a value, as their distance from the run before, their length and the value.
template <class TValue, class TStore>
void storeRuns(CArchive& archive, const CTextRuns<TValue>& runs, TStore storeValue)
{
	// Runs at 3 to 5 and 9 to 12 are written as 3, 2, value, then 4, 3, value, then -1. A distance
	// is not negative, so -1 can't be mistaken for one.
	int last = 0;
	for (int offset = 0; offset < runs.GetTextLength();) {
		const auto run = runs.GetRun(offset);
		if (run.Value) {
			archive.WriteSmallValue(run.Begin - last);
			archive.WriteSmallValue(run.End - run.Begin);
			storeValue(run.Value);
			last = run.End;
		}
		offset = run.End;
	}
	archive.WriteSmallValue(-1);
}

template <class TValue, class TLoad>
void loadRuns(CArchive& archive, CTextRuns<TValue>& runs, TLoad loadValue)
{
	int last = 0;
	for (int distance = archive.ReadSmallValue(); distance != -1; distance = archive.ReadSmallValue()) {
		const int length = archive.ReadSmallValue();
		// Comparing with what is left of the text, instead of adding first, keeps a huge distance
		// from overflowing. The runs must have their full length before they are loaded, or
		// nothing would fit.
		archive.Check(distance >= 0 && distance <= runs.GetTextLength() - last);
		const int begin = last + distance;
		archive.Check(length > 0 && length <= runs.GetTextLength() - begin);
		last = begin + length;
		runs.Set(begin, last, loadValue());
	}
}

void storeMarks(CArchive& archive, const CPlacedArray<CMark>& marks)
{
	archive.WriteSmallValue(marks.Count());
	for (int i = 0; i < marks.Count(); ++i) {
		archive.WriteSmallValue(marks.GetPlace(i));
		archive.WriteSmallValue(marks[i].Number);
	}
}

void loadMarks(CArchive& archive, CPlacedArray<CMark>& marks)
{
	int last = 0;
	for (int count = archive.ReadCount(2); count > 0; --count) {
		const int place = archive.ReadSmallValue();
		// Places must not descend, but several marks may share one. As AddMark puts a mark behind
		// its equals, they come back in the stored order.
		archive.Check(place >= last && place <= marks.GetTextLength());
		CDocument::AddMark(marks, {place, archive.ReadSmallValue()});
		last = place;
	}
}

// The blocks that hold others, numbered so that a parent comes before its children.
class CStoredNodes {
public:
	explicit CStoredNodes(const CBlockStructure& blocks)
	{
		// The main text gets number 0 even if no paragraph stands in it. With a paragraph there
		// and then a table of two cells, the tree is 0, the table 1 and the cells 2 and 3. With
		// one paragraph in each cell, the runs are 0, 2 and 3, each with a count of 1.
		getNumber(blocks.GetTrees().front().Get());
		for (int i = 0; i < blocks.GetCount(); ++i) {
			const int number = getNumber(blocks[i].Parent.Get());
			if (runs.empty() || runs.back().Node != number)
				runs.push_back({number, 0});
			++runs.back().Count;
		}
	}

	void Store(CArchive& archive, CStoredObjects& objects) const
	{
		archive.WriteSmallValue(static_cast<int>(nodes.size()));
		for (const CBlockNode* node : nodes) {
			archive.WriteSmallValue(node->Parent ? numbers.at(node->Parent.Get()) : -1);
			archive.WriteValue(static_cast<std::uint8_t>(node->Kind));
			archive.WriteSmallValue(node->Column);
			archive.WriteSmallValue(node->Row);
			storeAttributes(archive, node->Attributes, objects);
		}
		archive.WriteSmallValue(static_cast<int>(runs.size()));
		for (const CRun& run : runs) {
			archive.WriteSmallValue(run.Node);
			archive.WriteSmallValue(run.Count);
		}
	}

private:
	struct CRun { // paragraphs in the same block
		int Node;
		int Count;
	};
	std::vector<const CBlockNode*> nodes;
	std::unordered_map<const CBlockNode*, int> numbers;
	std::vector<CRun> runs;

	int getNumber(const CBlockNode* node)
	{
		if (const auto known = numbers.find(node); known != numbers.end())
			return known->second;
		// The parent gets its number first, so a reader has already built it when the child comes.
		if (node->Parent)
			getNumber(node->Parent.Get());
		const int number = static_cast<int>(nodes.size());
		nodes.push_back(node);
		numbers.emplace(node, number);
		return number;
	}
};

class CLoadedNodes {
public:
	CLoadedNodes(CArchive& archive, CDocument& document, CLoadedObjects& objects)
	{
		const int count = archive.ReadCount(5);
		archive.Check(count > 0);
		nodes.reserve(count);
		for (int i = 0; i < count; ++i) {
			const int parent = archive.ReadSmallValue();
			const auto kind = static_cast<TBlockKind>(archive.ReadValue<std::uint8_t>());
			// A parent must have been read before its child, which also rules out cycles. The
			// first block can have no parent and is therefore a tree.
			archive.Check(parent >= -1 && parent < i && fits(kind, parent));
			// Checked before the block is made, so that nesting in an archive stays within the
			// limit.
			archive.Check(parent < 0 || nodes[parent].Node->Depth + 1 < CBlockNode::MaximumDepth);
			const int column = archive.ReadSmallValue(), row = archive.ReadSmallValue();
			nodes.push_back(
				{i == 0 ? document.Blocks().GetTrees().front()
			            : MakeObject<CBlockNode>(parent >= 0 ? nodes[parent].Node : nullptr, kind, column, row),
			     parent});
			loadAttributes(archive, document, nodes.back().Node->Attributes, objects);
			if (kind == TBlockKind::Tree && i > 0)
				document.Blocks().AddTree(nodes.back().Node);
		}
	}

	// The block that each paragraph stands in.
	std::vector<CPtr<CBlockNode>> LoadParents(CArchive& archive, int paragraphCount)
	{
		std::vector<CPtr<CBlockNode>> parents;
		parents.reserve(paragraphCount);
		const int runCount = archive.ReadCount(2);
		for (int run = 0; run < runCount; ++run) {
			const int number = archive.ReadSmallValue(), count = archive.ReadSmallValue();
			archive.Check(number >= 0 && number < static_cast<int>(nodes.size()) && count > 0 &&
			              count <= paragraphCount - static_cast<int>(parents.size()));
			// A table holds cells; paragraphs stand in a cell or directly in a tree.
			archive.Check(nodes[number].Node->Kind != TBlockKind::Table);
			enter(archive, number, run);
			parents.insert(parents.end(), count, nodes[number].Node);
		}
		archive.Check(static_cast<int>(parents.size()) == paragraphCount);
		// Apart from the main text, a block without paragraphs would have no place in the
		// document, so each must have been entered.
		archive.Check(enteredCount == static_cast<int>(nodes.size()));
		return parents;
	}

private:
	struct CNode {
		CPtr<CBlockNode> Node;
		int Parent;
		int LastRun = -1; // the last run of paragraphs inside the block
	};
	std::vector<CNode> nodes;
	int enteredCount = 1; // the main text may be empty

	bool fits(TBlockKind kind, int parent) const
	{
		if (parent < 0)
			return kind == TBlockKind::Tree;
		// Below a table there are cells, below a tree or a cell there are tables. A kind with any
		// other number is turned away by the same comparisons.
		const bool isInTable = nodes[parent].Node->Kind == TBlockKind::Table;
		return isInTable ? kind == TBlockKind::Cell : kind == TBlockKind::Table;
	}

	// The paragraphs of a block stand in a row, and blocks are numbered in the order in which they begin.
	void enter(CArchive& archive, int number, int run)
	{
		int newCount = 0;
		for (int i = number; i >= 0; i = nodes[i].Parent) {
			// A block on the way up is either entered for the first time or was part of the run
			// just before. Cells 2, 3 and then 2 again fail, because the last run of 2 lies two
			// runs back. The main text is not counted as new and can begin with run 0 only.
			const bool isNew = i > 0 && nodes[i].LastRun == -1;
			archive.Check(isNew ? i >= enteredCount : nodes[i].LastRun == run - 1);
			newCount += isNew;
			nodes[i].LastRun = run;
		}
		enteredCount += newCount;
		// The new blocks have different numbers from the old enteredCount upwards, and the
		// innermost has the highest. If that one is the last number entered, none was skipped.
		archive.Check(newCount == 0 || number == enteredCount - 1);
	}
};

} // namespace

void CDocument::Serialize(CArchive& archive)
{
	if (archive.IsStoring()) {
		CStoredObjects objects(archive);
		Store(archive, objects);
	} else {
		CLoadedObjects objects(archive);
		Load(archive, objects);
	}
}

void CDocument::Load(CArchive& archive, CLoadedObjects& objects)
{
	archive.SerializeVersion(CurrentVersion, CurrentVersion);
	// The version is read before the old content goes. A failure after that leaves an empty
	// document and not one that is half read.
	clear();
	try {
		load(archive, objects);
	} catch (...) {
		clear();
		throw;
	}
}

void CDocument::Store(CArchive& archive, CStoredObjects& objects) const
{
	archive.SerializeVersion(CurrentVersion);
	archive.WriteSmallValue(GetLength());
	for (int offset = 0; offset < GetLength();) {
		// GetPiece may stop early at the gap, so the loop advances by what it got. The limit is
		// applied to the distance, as offset + LargestPiece could overflow. At two bytes a
		// character, the largest piece has 536870912 bytes, which fits an int.
		const std::u16string_view piece = GetPiece(offset, std::min(GetLength() - offset, LargestPiece) + offset);
		archive.Write(piece.data(), static_cast<int>(piece.size() * sizeof(char16_t)));
		offset += static_cast<int>(piece.size());
	}

	storeAttributes(archive, attributes, objects);
	CStoredNodes(blocks).Store(archive, objects);
	for (int i = 0; i < blocks.GetCount(); ++i)
		storeAttributes(archive, blocks[i].Attributes, objects);

	std::unordered_map<const CTextStyle*, int> styleNumbers;
	storeRuns(archive, styleRuns, [&](const CTextStyle* style) {
		// A style is written out where it first occurs and is just a number after that: the styles
		// A, B, A become 0 with A, 1 with B, and 0.
		const auto [place, isNew] = styleNumbers.try_emplace(style, static_cast<int>(styleNumbers.size()));
		archive.WriteSmallValue(place->second);
		if (isNew)
			storeStyle(archive, *style);
	});
	// The count and the loop must use the same test, or the reader would expect more layers than
	// follow. Layers that have lost their values are left out.
	const auto hasValues = [](const CAttributeLayer& layer) { return layer.Values.HasValues(); };
	archive.WriteSmallValue(static_cast<int>(std::ranges::count_if(layers, hasValues)));
	for (const CAttributeLayer& layer : layers) {
		if (!hasValues(layer))
			continue;
		archive.WriteUniqueString(layer.Name);
		storeRuns(archive, layer.Values, [&](const CAttributeValue& value) {
			archive.WriteSmallValue(value.Number);
			objects.Write(value.Object);
		});
	}
	storeMarks(archive, sections);
	storeMarks(archive, alignmentPoints);
}

void CDocument::load(CArchive& archive, CLoadedObjects& objects)
{
	const int length = archive.ReadCount(sizeof(char16_t));
	char16_t* const characters = text.InsertBeforeGap(length);
	fitToText(0, 0, length, nullptr, false); // before anything can fail: what is cleared then must fit together
	for (int offset = 0; offset < length; offset += LargestPiece)
		archive.Read(characters + offset, std::min(length - offset, LargestPiece) * static_cast<int>(sizeof(char16_t)));
	// A text that isn't empty must end with a separator. The search for paragraph ends below
	// relies on it, and so does the count of paragraphs.
	archive.Check(length == 0 || characters[length - 1] == ParagraphSeparator);

	loadAttributes(archive, *this, attributes, objects);
	CLoadedNodes nodes(archive, *this, objects);
	const auto paragraphCount = std::count(characters, characters + length, ParagraphSeparator);
	std::vector<CPtr<CBlockNode>> parents = nodes.LoadParents(archive, static_cast<int>(paragraphCount));
	std::vector<CBlockStructure::CParagraph> paragraphs(paragraphCount);
	int begin = 0;
	for (std::size_t i = 0; i < paragraphs.size(); ++i) {
		paragraphs[i].Place = begin;
		paragraphs[i].Parent = std::move(parents[i]);
		loadAttributes(archive, *this, paragraphs[i].Attributes, objects);
		// The next paragraph begins behind the separator. In "ab", separator, "c", separator, the
		// places are 0 and 3.
		begin =
			static_cast<int>(std::find(characters + begin, characters + length, ParagraphSeparator) - characters) + 1;
	}
	blocks.Insert(0, paragraphs, length);

	std::vector<const CTextStyle*> stylesByNumber;
	loadRuns(archive, styleRuns, [&] {
		const int number = archive.ReadSmallValue();
		// A number may be known or the very next one, which announces a style that follows in the
		// archive.
		archive.Check(number >= 0 && number <= static_cast<int>(stylesByNumber.size()));
		if (number == static_cast<int>(stylesByNumber.size()))
			stylesByNumber.push_back(internStyle(loadStyle(archive)));
		return stylesByNumber[number];
	});
	for (int count = archive.ReadCount(2); count > 0; --count) {
		const CUnicodeString name = archive.ReadUniqueString();
		// A repeated name would write into the layer that was already loaded, so it is refused.
		archive.Check(findLayer(name) == nullptr);
		loadRuns(archive, getLayer(name), [&] {
			// The number is stored before the object but comes second in the value, so it must be
			// read on its own first.
			const int number = archive.ReadSmallValue();
			return CAttributeValue{objects.Read(), number};
		});
	}
	loadMarks(archive, sections);
	loadMarks(archive, alignmentPoints);
}
