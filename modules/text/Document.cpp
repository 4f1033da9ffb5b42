/*
 * Answers questions about a text document and changes it, using character offsets that the text,
 * blocks, style runs, attribute layers and marks have in common. Calls that take positions first
 * turn them into offsets, which also checks that they belong to this document. An edit makes room,
 * changes the blocks and then goes through replaceCharacters, where exchangeText swaps the
 * characters and fitToText lets styles, attributes and marks follow. These arrays must agree on
 * the length of the text after an edit, since an offset taken from one is used in the others.
 */
#include "modules/text/Document.h"

#include "base/ObjectRegistry.h"
#include "modules/text/Views.h"

using namespace Text;

static const CClassRegistration<CDocument> registration(u"Sembra.Text.TextDocument");

static constexpr std::u16string_view separator(&ParagraphSeparator, 1);

// Places

int CDocument::GetOffset(const ITextPosition& position) const
{
	Verify(&position.GetDocument() == this, "a position of another document");
	return position.GetOffset();
}

CPtr<ITextPosition> CDocument::GetPosition(int offset) const
{
	// The offset may equal the length: the place behind the last character is a position too.
	Verify(offset >= 0 && offset <= GetLength(), "a place outside of the document");
	return MakeObject<CPosition>(*this, offset);
}

CPtr<ITextRange> CDocument::makeRange(int begin, int end) const { return MakeObject<CRange>(*this, begin, end); }

std::pair<int, int> CDocument::getOffsets(const ITextPosition& begin, const ITextPosition& end) const
{
	const std::pair offsets(GetOffset(begin), GetOffset(end));
	Verify(offsets.first <= offsets.second, "a range that ends before it begins");
	return offsets;
}

CPtr<ITextRange> CDocument::GetRange(const ITextPosition& begin, const ITextPosition& end) const
{
	const auto [beginOffset, endOffset] = getOffsets(begin, end);
	return makeRange(beginOffset, endOffset);
}

// Text

std::u16string_view CDocument::GetPiece(int begin, int end) const
{
	// The answer may be shorter than asked, because a view can't cross the gap in the array.
	// Whoever needs the whole stretch goes on where the piece ended, as the function below does.
	// The view points into the text, so it doesn't outlast an edit.
	Verify(begin >= 0 && begin <= end && end <= GetLength(), "a text outside of the document");
	const std::span<const char16_t> piece = text.GetPiece(begin, end);
	return {piece.data(), piece.size()};
}

// Adds the text between two offsets to a string.
template <class TString>
static void appendText(const CDocument& document, int begin, int end, TString& target)
{
	target.reserve(target.size() + (end - begin));
	while (begin < end) {
		const std::u16string_view piece = document.GetPiece(begin, end);
		target.append(piece);
		begin += static_cast<int>(piece.size());
	}
}

std::u16string CDocument::GetText(int begin, int end) const
{
	// The call below needs its :: because the member appendText, which adds to the document, would
	// hide the function here.
	std::u16string result;
	::appendText(*this, begin, end, result);
	return result;
}

CUnicodeString CDocument::GetPlainText(const ITextPosition& begin, const ITextPosition& end) const
{
	const auto [beginOffset, endOffset] = getOffsets(begin, end);
	CUnicodeString result;
	::appendText(*this, beginOffset, endOffset, result);
	return result;
}

char16_t CDocument::GetCharacter(const ITextPosition& position) const
{
	const int offset = GetOffset(position);
	Verify(offset < GetLength(), "no character stands at the end of a document");
	return text[offset];
}

CPtr<ITextPosition> CDocument::FindCharacter(const CUnicodeSet& characters, const ITextPosition& from,
                                             int maximumDistance) const
{
	int offset = GetOffset(from);
	// Limiting the distance and not the sum avoids an overflow: at offset 10 of 100 characters, a
	// maximumDistance of 2147483647 becomes 90 and the search ends at 100. If nothing is found,
	// this end is the answer, so the position alone doesn't tell a hit from a miss.
	const int end = offset + std::min(maximumDistance, GetLength() - offset);
	while (offset < end && !characters.Contains(text[offset]))
		++offset;
	return GetPosition(offset);
}

CPtr<ITextRange> CDocument::FindText(std::u16string_view wanted, const ITextPosition& from) const
{
	// An empty text is found at once, as an empty range at from.
	const int length = static_cast<int>(wanted.size());
	for (int begin = GetOffset(from); begin <= GetLength() - length;) {
		const std::u16string_view piece = GetPiece(begin, GetLength());
		if (const std::size_t place = piece.find(wanted); place != piece.npos)
			return makeRange(begin + static_cast<int>(place), begin + static_cast<int>(place) + length);
		// The text may begin in this piece and end in the next one.
		const int pieceEnd = begin + static_cast<int>(piece.size());
		// The seam has at most length - 1 characters on either side, too few for a match on one
		// side alone. With three characters wanted and a piece that ends at 10, it spans 8 to 12
		// and finds what begins at 8 or 9.
		const int seamBegin = std::max(begin, pieceEnd - length + 1);
		const std::u16string seam = GetText(seamBegin, std::min(pieceEnd + length - 1, GetLength()));
		if (const std::size_t place = seam.find(wanted); place != seam.npos)
			return makeRange(seamBegin + static_cast<int>(place), seamBegin + static_cast<int>(place) + length);
		begin = pieceEnd;
		if (piece.empty())
			break;
	}
	return nullptr;
}

// Edits

CPtr<ITextPosition> CDocument::ReplaceText(const ITextPosition& begin, const ITextPosition& end,
                                           std::u16string_view newText)
{
	const CPtr<ITextPosition> behind = begin.Clone(); // once the text has changed, nothing may fail any more
	const int newEnd = ReplaceText(GetOffset(begin), GetOffset(end), newText);
	// The clone may have moved with the edit, so the distance is measured from where it stands
	// now.
	behind->MoveBy(newEnd - behind->GetOffset());
	return behind;
}

// For so many more characters and paragraphs. Then a change of the text doesn't fail.
void CDocument::makeRoom(int growth, std::size_t newParagraphCount)
{
	text.MakeRoom(growth);
	blocks.MakeRoom(static_cast<int>(newParagraphCount));
	styleRuns.MakeRoom();
	for (CAttributeLayer& layer : layers)
		layer.Values.MakeRoom();
}

int CDocument::ReplaceText(int begin, int end, std::u16string_view newText)
{
	Verify(begin <= end, "a range that ends before it begins");
	// A view into this document's own text would change under the edit as the gap moves, so the
	// characters are copied first.
	if (text.Holds(newText.data()))
		return ReplaceText(begin, end, std::u16string(newText));
	if (begin == GetLength())
		return appendText(newText);
	// Taken before the separator is cut off below, so the answer still lies behind it. If "ab" and
	// a separator at 0 become "xyz" and a separator, just "ab" is exchanged, yet the answer is 4.
	const int newEnd = begin + static_cast<int>(newText.size());
	// A separator that comes again stays where it is, and with it the paragraph behind it.
	if (begin < end && newText.ends_with(ParagraphSeparator) && text[end - 1] == ParagraphSeparator) {
		newText.remove_suffix(1);
		--end;
	}

	// The last separators of cells and trees hold the blocks together: text is replaced around them.
	std::vector<int> borders;
	// A separator is a border if the next paragraph has another parent or if there is no next one.
	// The paragraphs are visited in order, so the borders ascend.
	const int first = blocks.FindParagraph(begin) + 1;
	for (int paragraph = first; paragraph <= blocks.GetCount() && blocks.GetBegin(paragraph) <= end; ++paragraph) {
		if (paragraph == blocks.GetCount() || blocks[paragraph].Parent != blocks[paragraph - 1].Parent)
			borders.push_back(blocks.GetBegin(paragraph) - 1);
	}
	using CParagraphs = std::vector<CBlockStructure::CParagraph>;
	const auto replace = [this](int from, int to, std::u16string_view replacement, CParagraphs paragraphs) {
		if (from == to && replacement.empty())
			return;
		blocks.ReplaceText(from, to, paragraphs, static_cast<int>(replacement.size()));
		replaceCharacters(from, to, replacement, false);
	};
	CParagraphs paragraphs = blocks.Cut(begin, newText);
	// Borders stay and therefore count as growth. If 10 characters with two borders among them
	// give way to 4, the growth is 4 + 2 - 10 = -4.
	makeRoom(static_cast<int>(newText.size() + borders.size()) - (end - begin), paragraphs.size());
	for (; !borders.empty(); borders.pop_back()) {
		// Going from back to front keeps the remaining offsets right. With 3 to 12 replaced and
		// borders at 5 and 9, first 10 to 12 goes, then 6 to 9. The new text at last replaces 3 to
		// 5, in front of both borders.
		replace(borders.back() + 1, end, {}, {});
		end = borders.back();
	}
	replace(begin, end, newText, std::move(paragraphs));
	return newEnd;
}

// Text at the end of the document makes paragraphs of its own there.
int CDocument::appendText(std::u16string_view newText)
{
	const int begin = GetLength();
	if (newText.empty())
		return begin;
	// The answer leaves out the separator that is added to open text. What is inserted there next
	// comes before that separator and continues the paragraph.
	const int newEnd = begin + static_cast<int>(newText.size());
	const bool isOpen = !newText.ends_with(ParagraphSeparator);

	std::vector<CBlockStructure::CParagraph> paragraphs;
	paragraphs.reserve(std::count(newText.begin(), newText.end(), ParagraphSeparator) + isOpen);
	for (std::size_t i = 0; i < newText.size();) {
		paragraphs.push_back({begin + static_cast<int>(i), 0, blocks.GetTrees().back(), {}});
		// Without a further separator find answers npos, which the minimum turns into the last
		// character, and the loop ends. For "a", a separator and "b", i is 0, 2 and then 3, which
		// makes two paragraphs.
		i = std::min(newText.find(ParagraphSeparator, i), newText.size() - 1) + 1;
	}
	makeRoom(newEnd - begin + isOpen, paragraphs.size());
	blocks.Insert(blocks.GetCount(), paragraphs, newEnd - begin + isOpen);
	// The text goes in before the added separator, which then takes its style from the last new
	// character.
	replaceCharacters(begin, begin, newText, false);
	if (isOpen)
		replaceCharacters(newEnd, newEnd, separator, false);
	return newEnd;
}

void CDocument::InsertParagraphs(int paragraph, std::span<CBlockStructure::CParagraph> newParagraphs,
                                 std::u16string_view newText)
{
	// The place is read before the blocks change, because afterwards this index belongs to the
	// first new paragraph.
	const int begin = blocks.GetBegin(paragraph), length = static_cast<int>(newText.size());
	makeRoom(length, newParagraphs.size());
	blocks.Insert(paragraph, newParagraphs, length);
	replaceCharacters(begin, begin, newText, true);
}

void CDocument::RemoveParagraphs(int first, int end)
{
	// Both places are read while the paragraphs still exist. Borders are not spared here as in
	// ReplaceText, so the caller answers for the structure that remains.
	const int begin = blocks.GetBegin(first), endOffset = blocks.GetBegin(end);
	blocks.Remove(first, end);
	replaceCharacters(begin, endOffset, {}, true);
}

static void replaceMarks(CPlacedArray<CMark>& marks, int begin, int end, int growth, bool areBlocks)
{
	// In running text a mark at begin keeps its place, while with whole paragraphs it belongs to
	// the paragraph there. Four characters inserted at 10 leave a mark at 10, but as a paragraph
	// they push it to 14.
	const int first = areBlocks ? marks.FindFrom(begin) : marks.FindBehind(begin);
	// For a mere insertion FindFrom(end) can lie before FindBehind(begin); the maximum keeps the
	// range from running backwards.
	marks.Replace(first, std::max(first, marks.FindFrom(end)), {}, growth);
}

void CDocument::AddMark(CPlacedArray<CMark>& marks, CMark mark)
{
	// Marks at the same place keep the order in which they were added.
	const int place = marks.FindBehind(mark.Place);
	marks.Replace(place, place, std::span(&mark, 1), 0);
}

// Everything but the blocks.
void CDocument::replaceCharacters(int begin, int end, std::u16string_view newText, bool areBlocks)
{
	const int newLength = static_cast<int>(newText.size());
	// Inserted text takes the style of the character before it. At the beginning of a paragraph it
	// takes that of the character behind it, unless the document ends there. Replaced text passes
	// on the style of its first character, so this must be read before the exchange.
	const bool continuesParagraph = begin > 0 && (text[begin - 1] != ParagraphSeparator || begin == GetLength());
	const CTextStyle* const style =
		areBlocks ? nullptr : styleRuns.Get(begin == end && continuesParagraph ? begin - 1 : begin);

	text.MakeRoom(newLength - (end - begin));
	if (CEdit::IsRunning()) {
		// The step is remembered before the text changes. To take it back, the old characters
		// replace the new stretch: if 3 to 5 became four characters, 3 to 7 gets the two old ones
		// again.
		CEdit::RememberBy([this, begin, newEnd = begin + newLength, old = GetText(begin, end), areBlocks] {
			exchangeText(begin, newEnd, old, areBlocks);
		});
	}
	exchangeText(begin, end, newText, areBlocks);
	fitToText(begin, end, newLength, style, areBlocks);
}

// There must be room.
void CDocument::exchangeText(int begin, int end, std::u16string_view newText, bool areBlocks)
{
	const int newLength = static_cast<int>(newText.size());
	// The gap goes to begin, takes in the old characters and yields room for the new ones at its
	// front. It ends up behind them, where further typing needs no move. As characters shift here,
	// newText must not point into this text.
	text.MoveGap(begin);
	text.RemoveBehindGap(end - begin);
	if (newLength > 0)
		std::copy(newText.begin(), newText.end(), text.InsertBeforeGap(newLength));
	anchors.Replace(begin, end, newLength, areBlocks);
}

// New text belongs to an attribute that covers all of what it replaces, or both its neighbours.
static CAttributeValue getValueForNewText(const CTextRuns<CAttributeValue>& values, int begin, int end)
{
	if (begin < end)
		return values.GetCommon(begin, end);
	// An insertion at 5 asks for the value common to 4 to 6. At either end of the text one
	// neighbour is missing, so there is no value.
	return begin > 0 && end < values.GetTextLength() ? values.GetCommon(begin - 1, end + 1) : CAttributeValue();
}

// Styles, attributes and marks follow a change of the text.
void CDocument::fitToText(int begin, int end, int newLength, const CTextStyle* style, bool areBlocks)
{
	const int growth = newLength - (end - begin);
	// The characters have changed already, but the runs have not, so begin and end still count in
	// the old text.
	styleRuns.Replace(begin, end, newLength, style);
	for (CAttributeLayer& layer : layers) {
		const bool takesValue = newLength > 0 && !areBlocks;
		layer.Values.Replace(begin, end, newLength,
		                     takesValue ? getValueForNewText(layer.Values, begin, end) : CAttributeValue());
	}
	replaceMarks(sections, begin, end, growth, areBlocks);
	replaceMarks(alignmentPoints, begin, end, growth, areBlocks);
}

CPtr<ITextPosition> CDocument::ReplaceText(const ITextPosition& begin, const ITextPosition& end,
                                           std::span<const CTargetTextSegment> segments)
{
	const int beginOffset = GetOffset(begin), sourceLength = GetOffset(end) - beginOffset;
	// Counted from begin, like the segments. With begin at 10 in a text of 20 characters it is 9,
	// and a source that starts at 10 has no character to take the look from.
	const int lastSourceCharacter = GetLength() - 1 - beginOffset;

	// What the new text looks like must be gathered before the old one goes.
	struct CPart {
		int Begin;
		int End;
		const CTextStyle* Style;
		// The pointers stay good because a deque doesn't move its elements when others are added
		// at its end.
		std::vector<std::pair<CAttributeLayer*, CAttributeValue>> Values;
	};
	std::u16string newText;
	std::vector<CPart> parts;
	const auto addPart = [&](int source, std::u16string_view partText) {
		CPart part = {static_cast<int>(newText.size()),
		              static_cast<int>(newText.size() + partText.size()),
		              styleRuns.Get(beginOffset + source),
		              {}};
		for (CAttributeLayer& layer : layers) {
			if (const CAttributeValue& value = layer.Values.Get(beginOffset + source))
				part.Values.emplace_back(&layer, value);
		}
		newText += partText;
		parts.push_back(std::move(part));
	};
	int behindSource = 0; // of the last segment that has one
	for (const CTargetTextSegment& segment : segments) {
		const bool hasSource = segment.SourceFrom >= 0;
		Verify(!hasSource || (segment.SourceFrom <= segment.SourceTo && segment.SourceTo <= sourceLength),
		       "a segment from outside of the replaced text");
		if (!hasSource || segment.SourceFrom > lastSourceCharacter) {
			// Looks like what stood behind the source of the segment before it, as the blank behind a bold word.
			newText += segment.Text;
			// Before the first part there is no look to continue, so the text keeps the one that
			// the replacement gives it.
			if (!parts.empty())
				parts.push_back(
					{parts.back().End,
				     static_cast<int>(newText.size()),
				     behindSource < sourceLength ? styleRuns.Get(beginOffset + behindSource) : parts.back().Style,
				     {}});
			continue;
		}
		behindSource = segment.SourceTo;
		if (!segment.ShouldCopyText) {
			addPart(segment.SourceFrom, segment.Text);
		} else {
			for (int from = segment.SourceFrom; from < segment.SourceTo;) {
				// Copied text is split wherever the style or an attribute changes. If the style
				// run ends at 4 and an attribute's run at 7, a source of 0 to 10 makes the parts 0
				// to 4, 4 to 7 and 7 to 10.
				int to = styleRuns.GetRun(beginOffset + from).End;
				for (const CAttributeLayer& layer : layers)
					to = std::min(to, layer.Values.GetRun(beginOffset + from).End);
				to = std::min(to - beginOffset, segment.SourceTo);
				addPart(from, GetText(beginOffset + from, beginOffset + to));
				from = to;
			}
		}
	}

	// Replacement and formatting form one edit, so a failure before Finish takes back both. That
	// is why the position is made before Finish, too.
	CEdit edit;
	const int newEnd = ReplaceText(beginOffset, beginOffset + sourceLength, newText);
	for (CPart& part : parts) {
		styleRuns.Set(beginOffset + part.Begin, beginOffset + part.End, part.Style);
		for (auto& [layer, value] : part.Values)
			layer->Values.Set(beginOffset + part.Begin, beginOffset + part.End, std::move(value));
	}
	CPtr<ITextPosition> behind = GetPosition(newEnd);
	edit.Finish();
	return behind;
}

// Blocks

CPtr<IBlock> CDocument::MakeBlock(const CBlockStructure::CBlock& block) const
{
	switch (block.Node ? block.Node->Kind : TBlockKind::Paragraph) {
	case TBlockKind::Tree:
		return MakeObject<CBlockView>(*this, block);
	case TBlockKind::Table:
		return MakeObject<CTableView>(*this, block);
	case TBlockKind::Cell:
		return MakeObject<CTableCellView>(*this, block);
	case TBlockKind::Paragraph:
		break;
	}
	return MakeObject<CParagraphView>(*this, block);
}

CPtr<IBlock> CDocument::getTree(int index) const
{
	return MakeBlock({blocks.GetTrees().at(index), blocks.FindTree(index)});
}

CPtr<IBlock> CDocument::AddFurtherBlockTree()
{
	CEdit edit;
	const auto tree = MakeObject<CBlockNode>(nullptr, TBlockKind::Tree);
	const int paragraph = blocks.GetCount();
	// The tree begins with a paragraph that is just a separator and so has a place in the text. As
	// the last tree, it also receives what is appended to the document from now on.
	CBlockStructure::CParagraph first = {GetLength(), 0, tree, {}};
	blocks.AddTree(tree);
	InsertParagraphs(paragraph, std::span(&first, 1), separator);
	CPtr<IBlock> block = MakeBlock({tree, paragraph});
	edit.Finish();
	return block;
}

// Styles

static const CTextStyle plainStyle = {};

const CTextStyle* CDocument::internStyle(const CTextStyle& style)
{
	// The set keeps equal styles once and doesn't move its elements, so runs can hold plain
	// pointers to them.
	return style == plainStyle ? nullptr : &*styles.insert(style).first;
}

const CTextStyle& CDocument::GetStyle(const ITextPosition& position) const
{
	const CTextStyle* const style = styleRuns.Get(GetOffset(position));
	return style != nullptr ? *style : plainStyle;
}

void CDocument::SetStyle(const CTextStyle& style, const ITextPosition& begin, const ITextPosition& end)
{
	const auto [beginOffset, endOffset] = getOffsets(begin, end);
	styleRuns.Set(beginOffset, endOffset, internStyle(style));
}

CPtr<ITextPosition> CDocument::FindStyleBoundary(const ITextPosition& from) const
{
	return GetPosition(styleRuns.GetRun(GetOffset(from)).End);
}

// Attributes

const std::u16string& CDocument::InternName(std::u16string_view name)
{
	// The reference stays good when more names are added; each layer keeps one.
	const auto known = names.find(name);
	return known != names.end() ? *known : *names.emplace(name).first;
}

void CDocument::SetAttribute(std::u16string_view name, const CPtr<IObject>& attribute)
{
	attributes.Change(InternName(name), attribute);
}

const CAttributeLayer* CDocument::findLayer(std::u16string_view name) const
{
	const auto layer =
		std::find_if(layers.begin(), layers.end(), [name](const CAttributeLayer& known) { return known.Name == name; });
	return layer != layers.end() ? &*layer : nullptr;
}

CTextRuns<CAttributeValue>& CDocument::getLayer(std::u16string_view name)
{
	if (const CAttributeLayer* known = findLayer(name))
		return const_cast<CAttributeLayer*>(known)->Values;
	// Remembered before the layer exists: if creating it fails, the count is still the old one and
	// the loop removes nothing.
	CEdit::RememberBy([this, count = layers.size()] {
		while (layers.size() > count)
			layers.pop_back();
	});
	CTextRuns<CAttributeValue>& values = layers.emplace_back(CAttributeLayer{InternName(name), {}}).Values;
	// The layer must cover the whole text from the start, because offsets of the document are used
	// in it directly.
	values.Replace(0, 0, GetLength(), {});
	return values;
}

const CAttributeValue& CDocument::getValue(std::u16string_view name, const ITextPosition& position) const
{
	static const CAttributeValue none;
	const int offset = GetOffset(position);
	const CAttributeLayer* const layer = findLayer(name);
	return layer != nullptr && offset < GetLength() ? layer->Values.Get(offset) : none;
}

void CDocument::setValue(std::u16string_view name, CAttributeValue value, const ITextPosition& begin,
                         const ITextPosition& end)
{
	const auto [beginOffset, endOffset] = getOffsets(begin, end);
	// An empty value erases. For a name without a layer there is nothing to erase, so no layer is
	// made.
	if (beginOffset < endOffset && (value || findLayer(name) != nullptr))
		getLayer(name).Set(beginOffset, endOffset, std::move(value));
}

void CDocument::SetRangeAttribute(std::u16string_view name, const CPtr<IObject>& attribute, const ITextPosition& begin,
                                  const ITextPosition& end)
{
	// Object and number form one value, so setting one clears the other. A null object here erases
	// the attribute, as does 0 in SetIntegerAttribute.
	setValue(name, {attribute, 0}, begin, end);
}

void CDocument::SetIntegerAttribute(std::u16string_view name, int value, const ITextPosition& begin,
                                    const ITextPosition& end)
{
	setValue(name, {nullptr, value}, begin, end);
}

CPtr<IObject> CDocument::GetRangeAttribute(std::u16string_view name, const ITextPosition& position) const
{
	return getValue(name, position).Object;
}

int CDocument::GetIntegerAttribute(std::u16string_view name, const ITextPosition& position) const
{
	return getValue(name, position).Number;
}

CPtr<ITextRange> CDocument::FindAttribute(std::u16string_view name, const ITextPosition& from,
                                          const IObject* attribute) const
{
	const CAttributeLayer* const layer = findLayer(name);
	for (int offset = GetOffset(from); layer != nullptr && offset < GetLength();) {
		const auto run = layer->Values.GetRun(offset);
		// Without a given object, a run with any value will do. The answer is the whole run, even
		// if it begins before from: a search from 7 finds the run 5 to 9 as 5 to 9.
		if (attribute != nullptr ? run.Value.Object == attribute : static_cast<bool>(run.Value))
			return makeRange(run.Begin, run.End);
		offset = run.End;
	}
	return nullptr;
}

CArray<CAttributeOccurrence> CDocument::GetOccurrences(std::u16string_view name, const ITextPosition& begin,
                                                       const ITextPosition& end) const
{
	CArray<CAttributeOccurrence> occurrences;
	const CAttributeLayer* const layer = findLayer(name);
	const int endOffset = GetOffset(end);
	for (int offset = GetOffset(begin); layer != nullptr && offset < endOffset;) {
		const auto run = layer->Values.GetRun(offset);
		// Here runs are cut to the range, unlike in FindAttribute: the run 5 to 9, asked for from
		// 7 to 20, gives 7 to 9.
		const int runEnd = std::min(run.End, endOffset);
		if (run.Value)
			occurrences.push_back({offset, runEnd, run.Value.Object, run.Value.Number});
		offset = runEnd;
	}
	return occurrences;
}
