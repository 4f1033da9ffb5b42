/*
 * Makes several lexical graphs of one text answer as a single graph. The merger accepts them only
 * if neighbours agree where they overlap; Merge then keeps them as shared parts, joins their texts
 * and collects their marks. Questions about a position are passed to a part that covers it, found
 * by binary search. This needs the parts in ascending order of both begin and end, which canFollow
 * ensures on merging and loadParts on reading an archive.
 */
#include "lexical/graph/MergedLexicalGLD.h"

#include "base/ObjectRegistry.h"
#include "base/SerializeArray.h"
#include "foundation/XmlLog.h"
#include "sembra/ClassNames.h"

using SembraEngine::CLexicalGLDXmlContext;
using SembraEngine::ILexicalGLD;
using SembraEngine::ILexicalSegment;

// --- Merging

static bool haveSameSegments(const ILexicalGLD& first, const ILexicalGLD& second, int position)
{
	// Segments are compared index by index, so the same segments in another order count as
	// different.
	const int count = first.GetSegmentCount(position);
	if (second.GetSegmentCount(position) != count)
		return false;
	for (int i = 0; i < count; ++i) {
		if (!first.GetSegment(position, i).Equals(&second.GetSegment(position, i)))
			return false;
	}
	return true;
}

// Two graphs in the order of the text: do they agree where they overlap?
static bool canFollow(const ILexicalGLD& first, const ILexicalGLD& second)
{
	const int begin = second.GetBegin(), end = first.GetEnd();
	// Graphs that merely touch or leave a gap have nothing to compare: 0-10 and 10-20 fit even if
	// their grammemes or dictionaries differ.
	if (begin >= end)
		return true;
	// The second graph must begin later and end no earlier than the first. After 0-10, a graph
	// 6-15 goes on to the next checks, while 0-15 and 6-9 are refused.
	if (first.GetBegin() >= begin || second.GetEnd() < end)
		return false;
	if (first.GetSubText(begin, end) != second.GetSubText(begin, end))
		return false;
	for (int position = begin; position < end; ++position) {
		if (!haveSameSegments(first, second, position))
			return false;
	}
	return first.GetGrammemesType() == second.GetGrammemesType() &&
	       first.HasSemanticDictionary() == second.HasSemanticDictionary() &&
	       first.HasGrammemes() == second.HasGrammemes();
}

namespace {

class CLexicalGLDMerger : public SembraEngine::ILexicalGLDMerger {
public:
	bool CanMerge(const ILexicalGLD& first, const ILexicalGLD& second) const override
	{
		return canFollow(first, second);
	}
	bool CanMergeAll(std::span<const CPtr<ILexicalGLD>> graphs) const override
	{
		const auto cannotFollow = [](const CPtr<ILexicalGLD>& first, const CPtr<ILexicalGLD>& second) {
			Verify(first && second, "a missing graph");
			return !canFollow(*first, *second);
		};
		// Only neighbours are compared. A single graph has none and passes; an empty list is
		// refused, as Merge needs a first and a last part.
		return !graphs.empty() && std::ranges::adjacent_find(graphs, cannotFollow) == graphs.end();
	}
	CPtr<ILexicalGLD> Merge(std::span<const CPtr<ILexicalGLD>> graphs, std::u16string_view text,
	                        int textBegin) const override
	{
		Verify(CanMergeAll(graphs), "graphs that do not fit together");
		return CMergedLexicalGLD::Merge(graphs, text, textBegin);
	}
};

const CClassRegistration<CLexicalGLDMerger> mergerRegistration(u"Sembra.ILexicalGLDMerger");
const CClassRegistration<CMergedLexicalGLD> registration(u"Sembra.Engine.MergedLexicalGLD");

} // namespace

CPtr<CMergedLexicalGLD> CMergedLexicalGLD::Merge(std::span<const CPtr<ILexicalGLD>> graphs, std::u16string_view text,
                                                 int textBegin)
{
	const CMemoryManagerSwitcher defaultManager;
	const auto merged = MakeObject<CMergedLexicalGLD>();
	merged->parts.assign(graphs.begin(), graphs.end());
	// The range is the union of the text and the parts: a text of 30 characters from 0 with the
	// parts 5-12 and 10-25 gives 0-30.
	merged->begin = std::min(textBegin, merged->parts.front()->GetBegin());
	merged->end = std::max(textBegin + static_cast<int>(text.size()), merged->parts.back()->GetEnd());
	// Needs the parts and both borders in place, because it asks the merged graph for the segments
	// at its positions.
	merged->isTruncated = merged->reachesOverEnd();
	merged->addText(text, textBegin);
	merged->addMarks();
	return merged;
}

bool CMergedLexicalGLD::reachesOverEnd() const
{
	// A last part that is itself truncated settles the matter without a look at the segments.
	if (!parts.empty() && parts.back()->IsTruncated())
		return true;
	for (int position = begin; position < end; ++position) {
		for (int i = 0; i < GetSegmentCount(position); ++i) {
			if (GetSegment(position, i).GetEnd() > end)
				return true;
		}
	}
	return false;
}

void CMergedLexicalGLD::addText(std::u16string_view gapText, int gapTextBegin)
{
	text.reserve(GetLength());
	const auto fillUntil = [&](int position) {
		for (int next = begin + text.Length(); next < position; ++next) {
			// A position before gapTextBegin gives a negative difference, which the cast turns
			// into a huge index. The one comparison below thus catches both sides, and a space
			// fills the place.
			const auto index = static_cast<std::size_t>(next - gapTextBegin);
			text += index < gapText.size() ? gapText[index] : u' ';
		}
	};
	for (const CPtr<ILexicalGLD>& part : parts) {
		// Its stretch is left open here and gets filled from gapText or with spaces by the next
		// fillUntil.
		if (part->GetText().empty()) // read from a very old archive
			continue;
		fillUntil(part->GetBegin());
		// Everything before known is already written and must agree with this part; only the rest
		// is appended. With text up to 12, a part 10-25 is compared on 10-12 and adds 12-25.
		const int known = std::min(begin + text.Length(), part->GetEnd());
		Verify(GetSubText(part->GetBegin(), known) == part->GetSubText(part->GetBegin(), known),
		       "the graphs come from different texts");
		text += part->GetSubText(known, part->GetEnd());
	}
	fillUntil(end);
}

void CMergedLexicalGLD::addMarks()
{
	for (const CPtr<ILexicalGLD>& part : parts) {
		for (int i = 0; i < part->GetPossiblyOmittedCommaCount(); ++i)
			possiblyOmittedCommas.push_back(part->GetPossiblyOmittedComma(i));
		// Intervals count from the begin of their own graph and have to be moved, unlike the
		// omitted commas above. In a merged graph from 4, the interval 2-5 of a part from 10
		// becomes 8-11.
		const int offset = part->GetBegin() - begin;
		const auto moved = [offset](CInterval interval) {
			return CInterval{interval.Begin + offset, interval.End + offset};
		};
		for (int i = 0; i < part->GetFirstIntervalCount(); ++i)
			markedForTransliteration.push_back(moved(part->GetFirstInterval(i)));
		for (int i = 0; i < part->GetSecondIntervalCount(); ++i)
			markedToNotTranslate.push_back(moved(part->GetSecondInterval(i)));
	}
}

// --- Questions

const ILexicalGLD* CMergedLexicalGLD::findPart(int position) const
{
	const auto covers = [this, position](int index) {
		return parts[index]->GetBegin() <= position && position < parts[index]->GetEnd();
	};
	// The part found last is only a hint. It is tested against the size and the borders before
	// use, so a stale value from another thread or a longer list costs no more than a search, and
	// relaxed order is enough.
	int index = lastPart.load(std::memory_order_relaxed);
	if (index < static_cast<int>(parts.size()) && covers(index))
		return parts[index].Get();

	// The candidate is the last part that begins at or before the position. Where parts overlap
	// this is the later one, while the hint may give the earlier; both hold the same segments
	// there. A position in a gap has no part.
	const auto behind = std::ranges::upper_bound(parts, position, {}, &ILexicalGLD::GetBegin) - parts.begin();
	index = static_cast<int>(behind) - 1;
	if (index < 0 || !covers(index))
		return nullptr;
	lastPart.store(index, std::memory_order_relaxed);
	return parts[index].Get();
}

bool CMergedLexicalGLD::ContainsWords(int from, int to) const
{
	verifyStretch(from, to);
	// Leaves out the parts that end at or before from and those that begin at or after to. For
	// 10-20, the parts 0-10 and 20-30 are out and 5-12 is in, asked about 10-12 only.
	const auto first = std::ranges::upper_bound(parts, from, {}, &ILexicalGLD::GetEnd);
	const auto last = std::ranges::lower_bound(first, parts.end(), to, {}, &ILexicalGLD::GetBegin);
	return std::any_of(first, last, [from, to](const CPtr<ILexicalGLD>& part) {
		const int partFrom = std::max(from, part->GetBegin()), partTo = std::min(to, part->GetEnd());
		return partFrom < partTo && part->ContainsWords(partFrom, partTo);
	});
}

void CMergedLexicalGLD::MovePositions(int, std::u16string_view)
{
	GenerateInternalError("the parts of a merged graph may belong to others, too");
}

int CMergedLexicalGLD::SkipSpaces(int position) const
{
	getPart(position);
	return CLexicalGLDBase::SkipSpaces(position);
}

bool CMergedLexicalGLD::HasPartOfSpeechTags() const
{
	// Without parts the answer is true, as all_of holds for an empty list.
	return std::ranges::all_of(parts, [](const CPtr<ILexicalGLD>& part) { return part->HasPartOfSpeechTags(); });
}

// --- Archives

void CMergedLexicalGLD::Serialize(CArchive& archive)
{
	const CMemoryManagerSwitcher defaultManager;
	SerializeWhole(
		archive, [&] { serialize(archive); }, [this] { clear(); });
}

void CMergedLexicalGLD::clear()
{
	clearStretch();
	parts.clear();
}

void CMergedLexicalGLD::serialize(CArchive& archive)
{
	// Storing and loading share this order of fields, so a change to one direction has to be made
	// in the other as well.
	archive.SerializeVersion(3);
	archive.SerializeBool(isTruncated);
	serializeRange(archive);
	archive.SerializeString(text);
	// The range has to be read before this, since GetLength depends on it.
	archive.Check(text.Length() == GetLength());
	if (archive.IsStoring()) {
		archive.WriteValue(static_cast<std::int32_t>(parts.size()));
		for (const CPtr<ILexicalGLD>& part : parts)
			archive.WriteObject(part.Get());
	} else {
		loadParts(archive);
		// The stored flag is kept as it is. Segments that reach over the end are accepted only
		// with the flag set; the flag without such segments passes, too.
		archive.Check(isTruncated || !reachesOverEnd());
	}
	serializeMarks(archive);
}

static bool isLexicalGraph(std::u16string_view className)
{
	// The search goes on after a hit, so a name that was changed more than once is followed as
	// long as its entries stand in that order.
	for (const SembraEngine::COlderClassName& name : SembraEngine::OlderClassNames) {
		if (name.OlderName == className)
			className = name.CurrentName;
	}
	return std::ranges::any_of(SembraEngine::ClassNames, [className](const SembraEngine::CClassName& name) {
		return name.Name == className && name.Interface == "ILexicalGLD";
	});
}

void CMergedLexicalGLD::loadParts(CArchive& archive)
{
	const auto count = archive.ReadValue<std::int32_t>();
	archive.CheckCount(count);
	for (int i = 0; i < count; ++i) {
		const auto part = QueryInterface<ILexicalGLD>(ReadObject(archive, isLexicalGraph));
		// A dropped part leaves no trace, and the checks below compare with the last part that was
		// kept.
		if (!part) // nobody would ask it
			continue;
		// Neither begins nor ends may go down from one part to the next, or the searches in
		// findPart and ContainsWords would miss parts.
		archive.Check(part->GetBegin() >= (parts.empty() ? begin : parts.back()->GetBegin()) && part->GetEnd() <= end);
		archive.Check(parts.empty() || part->GetEnd() >= parts.back()->GetEnd());
		parts.push_back(part);
	}
}

// --- Debug log

void CMergedLexicalGLD::WriteSegmentToXml(const ILexicalSegment& segment, CXmlLog& log,
                                          const CLexicalGLDXmlContext& context) const
{
	// The part that covers the segment's begin writes it, even if the segment ends in a later
	// part.
	getPart(segment.GetBegin()).WriteSegmentToXml(segment, log, context);
}

void CMergedLexicalGLD::WriteToXml(CXmlLog& log, const CLexicalGLDXmlContext& context) const
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"MergedGLD");
	log.AddStringAttribute(u"Text", text);
	log.AddIntAttribute(u"Begin", begin);
	log.AddIntAttribute(u"End", end);
	for (const CPtr<ILexicalGLD>& part : parts)
		part->WriteToXml(log, context);
	writeMarksToXml(log);
	log.CloseNode();
}
