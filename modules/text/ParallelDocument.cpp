/*
 * Keeps a source and a target document and ties places in them together by marks that bear the
 * same number. Sections and alignment points draw their numbers from one counter, lastNumber,
 * which SetDocument raises above whatever a document brings along. Queries find a mark by its
 * place on one side and its partner by number on the other. Content is copied from source to
 * target only, and changes that belong together run inside a CEdit, so a failure takes them back
 * on both sides.
 */
#include "base/ObjectRegistry.h"
#include "modules/text/StoredObjects.h"
#include "modules/text/Views.h"

using namespace Text;

namespace {

// Sections and alignment points are marks with the same numbers in both documents. The first section needs none.
class CParallelDocument : public IParallelDocument {
public:
	void Serialize(CArchive& archive) override;

	CPtr<ITextDocument> GetDocument(TDocumentSide side) const override { return documents[side]; }
	void SetDocument(TDocumentSide side, const CPtr<ITextDocument>& document) override;
	// The marks are copied with their numbers, so afterwards both sides have the same sections and
	// alignment points.
	void RenewTarget() override { target().CopyAll(source()); }

	int GetSection(TDocumentSide side, const ITextPosition& position) const override;
	int GetFirstSection() const override { return 0; }
	int GetLastSection() const override;
	int BeginSection(const ITextPosition& sourcePosition, const ITextPosition& targetPosition) override;
	void JoinSections(int first, int last) override;
	CArray<CAlignmentPoint> GetAlignmentPoints(int section) const override;
	bool HasAlignmentPoint(const ITextPosition& position) const override;
	void AddAlignmentPoint(const ITextPosition& sourcePosition, const ITextPosition& targetPosition) override;

	void CopyText(const ITextRange& sourceRange, const ITextRange& targetRange) override;
	CPtr<IBlock> CopyBlock(const IBlock& block, IBlock& targetParent, const IBlock* previousChild) override;
	void EditAsWhole(const std::function<void()>& edits) override;

private:
	CPtr<CDocument> documents[2] = {MakeObject<CDocument>(), MakeObject<CDocument>()};
	// The highest number given so far. 0 stands for the first section, so the first mark gets 1.
	int lastNumber = 0;

	CDocument& source() const { return *documents[DS_Source]; }
	CDocument& target() const { return *documents[DS_Target]; }

	using CMarksOfDocument = CPlacedArray<CMark>& (CDocument::*)();
	void addMark(CMarksOfDocument marks, const ITextPosition& sourcePosition, const ITextPosition& targetPosition);
};

const CClassRegistration<CParallelDocument> registration(u"Sembra.Text.ParallelDocument");

// What belongs together is known by its objects, so both documents have them from one table.
void CParallelDocument::Serialize(CArchive& archive)
{
	constexpr int currentVersion = 1;
	archive.SerializeVersion(currentVersion, currentVersion);
	if (archive.IsStoring()) {
		CStoredObjects objects(archive);
		for (const CPtr<CDocument>& document : documents)
			document->Store(archive, objects);
		return;
	}
	// Both are read into fresh documents before either is set, so an archive that fails halfway
	// leaves the present ones in place. The order must be that of storing, because an object is
	// written in full only where it first occurs.
	const CPtr<CDocument> loaded[] = {MakeObject<CDocument>(), MakeObject<CDocument>()};
	CLoadedObjects objects(archive);
	for (const CPtr<CDocument>& document : loaded)
		document->Load(archive, objects);
	for (const TDocumentSide side : {DS_Source, DS_Target})
		SetDocument(side, loaded[side]);
}

void CParallelDocument::SetDocument(TDocumentSide side, const CPtr<ITextDocument>& document)
{
	documents[side] = QueryInterface<CDocument>(document);
	Verify(static_cast<bool>(documents[side]), "a document of another text model, or none");
	// A new mark must not get a number that is already in use. If lastNumber is 4 and the document
	// has marks 2 and 9, it becomes 9 and the next mark gets 10. It is not lowered here.
	for (const CPlacedArray<CMark>* marks : {&documents[side]->Sections(), &documents[side]->AlignmentPoints()}) {
		for (int i = 0; i < marks->Count(); ++i)
			lastNumber = std::max(lastNumber, (*marks)[i].Number);
	}
}

int CParallelDocument::GetSection(TDocumentSide side, const ITextPosition& position) const
{
	const CPlacedArray<CMark>& sections = documents[side]->Sections();
	// A mark right at the position counts as before it. With marks at 10 and 25, offset 10 gives
	// next = 1 and so the section that begins at 10; offset 9 gives 0, the first section.
	const int next = sections.FindBehind(documents[side]->GetOffset(position));
	return next > 0 ? sections[next - 1].Number : GetFirstSection();
}

int CParallelDocument::GetLastSection() const
{
	const CPlacedArray<CMark>& sections = source().Sections();
	// Last by place, not by number: if a section is begun at 50 and then one at 20, they get 1 and
	// 2, and the last section is 1.
	return sections.Count() > 0 ? sections[sections.Count() - 1].Number : GetFirstSection();
}

int CParallelDocument::BeginSection(const ITextPosition& sourcePosition, const ITextPosition& targetPosition)
{
	addMark(&CDocument::Sections, sourcePosition, targetPosition);
	return lastNumber;
}

void CParallelDocument::addMark(CMarksOfDocument marks, const ITextPosition& sourcePosition,
                                const ITextPosition& targetPosition)
{
	// Sections and alignment points both come here, and the member pointer says which array is
	// meant.
	const int number = lastNumber + 1;
	const CMark sourceMark = {source().GetOffset(sourcePosition), number};
	const CMark targetMark = {target().GetOffset(targetPosition), number};
	CEdit edit;
	CDocument::AddMark((source().*marks)(), sourceMark);
	CDocument::AddMark((target().*marks)(), targetMark);
	// Remembered before the counter changes, since remembering may itself run out of memory. If an
	// outer edit fails later, the number goes back together with the marks.
	CEdit::RememberBy([this, last = lastNumber] { lastNumber = last; });
	lastNumber = number;
	edit.Finish();
}

// The index of a section's mark; -1 for the first section, which has none.
int findMark(const CPlacedArray<CMark>& marks, int number)
{
	// Marks are sorted by place and not by number, so each has to be looked at. -1 also comes back
	// for a number that has no mark on this side.
	int index = marks.Count() - 1;
	while (index >= 0 && marks[index].Number != number)
		--index;
	return index;
}

// An edit may have taken the marks of some sections away from one side.
void CParallelDocument::JoinSections(int first, int last)
{
	std::unordered_set<int> joined;
	for (const CPtr<CDocument>& document : documents) {
		const CPlacedArray<CMark>& sections = document->Sections();
		const int begin = findMark(sections, first), end = findMark(sections, last);
		// Joining 3 to 9 among marks 3, 7, 9 collects 7 and 9. A side that has lost the mark of
		// first adds nothing; without that condition, it would give up all its marks from the
		// start up to last.
		for (int i = begin + 1; i <= end && (begin >= 0 || first == GetFirstSection()); ++i)
			joined.insert(sections[i].Number);
	}
	// Removal waits until both sides are searched, as either may know numbers that the other has
	// lost. It goes backwards so that the indexes still to come stay valid.
	for (const CPtr<CDocument>& document : documents) {
		CPlacedArray<CMark>& sections = document->Sections();
		for (int i = sections.Count(); i-- > 0;) {
			if (joined.contains(sections[i].Number))
				sections.Replace(i, i + 1, {}, 0);
		}
	}
}

CArray<CAlignmentPoint> CParallelDocument::GetAlignmentPoints(int section) const
{
	const CPlacedArray<CMark>& sections = source().Sections();
	const CPlacedArray<CMark>& sourcePoints = source().AlignmentPoints();
	const CPlacedArray<CMark>& targetPoints = target().AlignmentPoints();
	const int mark = findMark(sections, section);
	// A section reaches from its own mark up to the next one, which is excluded. With marks at 20
	// and 40, points at 20 and 35 belong to it and a point at 40 to the next. For the first
	// section mark is -1, so the end is the mark at index 0.
	const int first = mark >= 0 ? sourcePoints.FindFrom(sections.GetPlace(mark)) : 0;
	const int end =
		mark + 1 < sections.Count() ? sourcePoints.FindFrom(sections.GetPlace(mark + 1)) : sourcePoints.Count();

	std::unordered_map<int, int> targetPlaces;
	for (int i = 0; i < targetPoints.Count(); ++i)
		targetPlaces.emplace(targetPoints[i].Number, targetPoints.GetPlace(i));
	CArray<CAlignmentPoint> points;
	for (int i = first; i < end; ++i) {
		// A point whose partner is gone from the target is left out. The result follows the order
		// of the source.
		if (const auto place = targetPlaces.find(sourcePoints[i].Number); place != targetPlaces.end())
			points.push_back({source().GetPosition(sourcePoints.GetPlace(i)), target().GetPosition(place->second)});
	}
	return points;
}

bool CParallelDocument::HasAlignmentPoint(const ITextPosition& position) const
{
	const CPlacedArray<CMark>& points = source().AlignmentPoints();
	// FindFrom gives the first point at or behind the offset, so comparing its place is enough.
	// Only the source is asked.
	const int offset = source().GetOffset(position), index = points.FindFrom(offset);
	return index < points.Count() && points.GetPlace(index) == offset;
}

void CParallelDocument::AddAlignmentPoint(const ITextPosition& sourcePosition, const ITextPosition& targetPosition)
{
	addMark(&CDocument::AlignmentPoints, sourcePosition, targetPosition);
}

void CParallelDocument::CopyText(const ITextRange& sourceRange, const ITextRange& targetRange)
{
	// Each range is turned into offsets by its own document, so they must not be swapped. The
	// target opens the edit.
	target().CopyText(source(), source().GetOffset(*sourceRange.GetBegin()), source().GetOffset(*sourceRange.GetEnd()),
	                  target().GetOffset(*targetRange.GetBegin()), target().GetOffset(*targetRange.GetEnd()));
}

CPtr<IBlock> CParallelDocument::CopyBlock(const IBlock& block, IBlock& targetParent, const IBlock* previousChild)
{
	Verify(&block.GetDocument() == &source() && &targetParent.GetDocument() == &target(),
	       "a block of another document");
	const CBlockStructure::CBlock original = dynamic_cast<const CBlockView&>(block).Find();
	const CBlockView& parent = dynamic_cast<const CBlockView&>(targetParent);
	const int place = parent.FindPlaceForChild(previousChild);
	// A block without a node is no cell, so it is refused when the parent is a table.
	const bool isCell = original.Node && original.Node->Kind == TBlockKind::Cell;
	Verify(isCell == (parent.Node()->Kind == TBlockKind::Table), "cells stand in tables, and nothing else does");
	// The edit covers MakeBlock, too: if the view can't be made, the copied block goes away again.
	CEdit edit;
	CPtr<IBlock> copy = target().MakeBlock(target().CopyBlock(source(), original, parent.Node(), place));
	edit.Finish();
	return copy;
}

void CParallelDocument::EditAsWhole(const std::function<void()>& edits)
{
	// If edits throws, the destructor takes back whatever was remembered on this thread, including
	// inner edits that had finished, since those hand their changes to this one.
	CEdit edit;
	edits();
	edit.Finish();
}

} // namespace
