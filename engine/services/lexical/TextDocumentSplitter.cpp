/*
 * Finds the offsets at which a long document can be cut into fragments, preferring the ends of
 * tables, rows, cells and blocks to places inside a text. The registered splitter checks its
 * positions and hands them to a cutter, which steps from one possible cut to the next and keeps a
 * cut once the fragment has reached its minimum length. A block that is too long for one step is
 * cut at a separator instead. Each step must move forward, or the search would not end.
 */
#include "services/lexical/TextDocumentSplitter.h"

#include "base/ObjectRegistry.h"
#include "foundation/Constants.h"
#include "sembra/TextDocumentSplitter.h"

using namespace Text;

namespace {

class CTextDocumentSplitterImpl : public SembraEngine::ITextDocumentSplitter {
public:
	void SetDocument(const CPtr<ITextDocument>& newDocument) override
	{
		Verify(newDocument && !document, "a splitter gets one document, once");
		document = newDocument;
	}
	CArray<CPtr<ITextPosition>> Split(const ITextPosition& begin, const ITextPosition& end,
	                                  int fragmentSize) const override
	{
		// Before SetDocument the member is null and equals no address, so this check also enforces
		// the order of the two calls.
		Verify(document == &begin.GetDocument() && document == &end.GetDocument(), "a position of another document");
		// DefaultSize picks the cutter's own lengths, 2000 and 4000. Another size becomes the
		// minimum, and the longest step is derived from it.
		return (fragmentSize == DefaultSize ? CTextDocumentCutter() : CTextDocumentCutter(fragmentSize))
		    .FindCuts(begin, end);
	}

private:
	CPtr<ITextDocument> document;
};

const CClassRegistration<CTextDocumentSplitterImpl> registration(u"SembraEngine.TextDocumentSplitter");

constexpr int None = -1;

int getEnd(const IBlock& block) { return block.GetRange()->GetEnd()->GetOffset(); }

// The block itself or the innermost one around it that answers the interface.
template <class TInterface>
CPtr<TInterface> findEnclosing(CPtr<IBlock> block)
{
	for (; block; block = block->GetParent()) {
		if (const CPtr<TInterface> found = QueryInterface<TInterface>(block))
			return found;
	}
	return nullptr;
}

// Does the row of the cell go on at this place of its table? Rows may be too long to walk along them for each cell.
bool isInRow(const ITextPosition& position, const ITableCell& cell, const ITable& table)
{
	// A position in a nested table first finds the inner cell, so the loop climbs until it meets a
	// cell that lies directly in this table. Outside the table it runs out of parents and the
	// answer is false.
	CPtr<ITableCell> other = findEnclosing<ITableCell>(position.GetBlock());
	while (other && !other->GetParent()->IsSameBlock(table))
		other = findEnclosing<ITableCell>(other->GetParent());
	return other && other->GetRow() == cell.GetRow();
}

int getRowEnd(const CPtr<ITableCell>& cell)
{
	// Walks the siblings until one is missing, is no cell or has another row number. The cost
	// grows with the length of the row, which is why the caller tries to avoid this walk.
	CPtr<ITableCell> last = cell;
	for (CPtr<ITableCell> next = last; next && next->GetRow() == cell->GetRow();
	     next = QueryInterface<ITableCell>(last->GetNextSibling()))
		last = next;
	return getEnd(*last);
}

} // namespace

// The longest step is twice the minimum, so 1200 gives 2400. Above INT32_MAX / 2 doubling would
// overflow, and the largest int is used instead.
CTextDocumentCutter::CTextDocumentCutter(int minLength)
	: minLength(minLength), maxLength(minLength <= INT32_MAX / 2 ? 2 * minLength : INT32_MAX)
{
	Verify(minLength >= 1, "a fragment without text");
}

CArray<CPtr<ITextPosition>> CTextDocumentCutter::FindCuts(const ITextPosition& begin, const ITextPosition& end) const
{
	CArray<CPtr<ITextPosition>> cuts;
	const int endOffset = end.GetOffset();
	int fragment = begin.GetOffset();
	// A stretch of at most maxLength stays whole, and an empty one ends here too.
	if (endOffset - fragment <= maxLength)
		return cuts;

	const CPtr<ITextPosition> current = begin.Clone();
	while (true) {
		// Small steps add up until the fragment is long enough. With a minimum of 2000 and block
		// ends at 900, 1700 and 2600, a fragment from 0 is cut at 2600.
		while (current->GetOffset() < endOffset && current->GetOffset() - fragment < minLength)
			current->MoveBy(findNextCut(*current) - current->GetOffset());
		// The end of the stretch is no cut, and a step may even lead past it.
		if (current->GetOffset() >= endOffset)
			break;
		cuts.push_back(current->Clone());
		fragment = current->GetOffset();
	}
	// A short rest joins the fragment before it.
	if (!cuts.empty() && endOffset - fragment < minLength)
		cuts.pop_back();
	// With cuts at 2600 and 5200 and an end at 6000, the rest of 800 is below 2000, so 5200 is
	// dropped and the last fragment has 3400 characters.
	return cuts;
}

// Always behind the position.
int CTextDocumentCutter::findNextCut(const ITextPosition& position) const
{
	if (const int cut = findCutInTable(position); cut != None)
		return cut;
	const int blockEnd = getEnd(*position.GetBlock());
	return blockEnd - position.GetOffset() <= maxLength ? blockEnd : findCutInsideBlock(position, blockEnd);
}

int CTextDocumentCutter::findCutInTable(const ITextPosition& position) const
{
	const CPtr<ITableCell> cell = findEnclosing<ITableCell>(position.GetBlock());
	// The search starts above the cell, so that a table is found that contains it.
	const CPtr<ITable> table = cell ? findEnclosing<ITable>(cell->GetParent()) : nullptr;
	if (!table)
		return None;
	const auto isNear = [&](int offset) { return offset - position.GetOffset() <= maxLength; };
	// The largest unit that fits into a step wins: the table, then the row, then the cell.
	if (const int tableEnd = getEnd(*table); isNear(tableEnd))
		return tableEnd;
	// If the row still goes on maxLength further, its end can't be near and the walk along it is
	// spared. That offset lies inside the table, because the table's end has just proved to be
	// farther away.
	if (!isInRow(*position.GetDocument().GetPosition(position.GetOffset() + maxLength), *cell, *table)) {
		if (const int rowEnd = getRowEnd(cell); isNear(rowEnd))
			return rowEnd;
	}
	const int cellEnd = getEnd(*cell);
	return isNear(cellEnd) ? cellEnd : None;
}

int CTextDocumentCutter::findCutInsideBlock(const ITextPosition& position, int paragraphEnd) const
{
	const ITextDocument& document = position.GetDocument();
	const int begin = position.GetOffset(), limit = begin + maxLength;
	const auto getCharacter = [&](int offset) { return document.GetPiece(offset, offset + 1).front(); };

	// A run of separators stays whole, but not at any price: a fragment must fit into memory.
	constexpr int longestOverrun = 100;
	// The caller comes here only if the paragraph goes on behind limit, so the difference is not
	// negative. With limit 4000 and a paragraph end of 4050, the run may reach 4049.
	const int runLimit = limit + std::min(longestOverrun, paragraphEnd - 1 - limit);

	int cut = limit;
	// The sets are tried by rank, not by distance: a character of the first set far back wins over
	// a space right before the limit.
	for (const CUnicodeSet* characters : {&TextBreakChars, &SplitterPunctuation, &SpaceAndComma}) {
		int offset = limit;
		while (offset > begin && !characters->Contains(getCharacter(offset - 1)))
			--offset;
		if (offset == begin)
			continue;
		// This moves on only if the run crosses the limit. After a walk back, the character at
		// offset is one that the walk has just rejected.
		while (offset < runLimit && characters->Contains(getCharacter(offset)))
			++offset;
		cut = offset;
		break;
	}

	// What stays untranslated is not taken apart.
	const CPtr<ITextPosition> cutPosition = document.GetPosition(cut);
	// The cut moves to the end of such a range, even beyond runLimit, but not beyond the
	// paragraph.
	const CPtr<ITextRange> untranslatable = document.FindAttribute(TextAttributes::UntranslatableText, *cutPosition);
	if (untranslatable && untranslatable->Contains(*cutPosition))
		cut = std::min(untranslatable->GetEnd()->GetOffset(), paragraphEnd);
	return cut;
}
