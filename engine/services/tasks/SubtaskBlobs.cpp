/*
 * Writes the subtasks of a split fragment behind a table of distances, and reads them back. Each
 * subtask is complete, with descriptor, text, words, markup and topics, so its bytes can be cut
 * out as a blob of their own. The table's reader parses each of them once and refuses the table if
 * one is inconsistent or doesn't belong to the task. The same payload reader serves when a subtask
 * is run, followed there by the steps that prepare the analysis.
 */
#include "services/tasks/SubtaskBlobs.h"

#include "base/SerializeArray.h"
#include "context/PageContext.h"
#include "services/analysis/FragmentLexicalAnalysis.h"

static const CSemanticDictionary& getDictionaryOfSubtasks()
{
	return GetCurrentEngineContext().Source().Dictionary.Get();
}

// --- Writing

static void writeWordsOfSubtask(CAnalysisTaskInfo subtask, const CFragmentLexicalResults& fragment, CSubtaskRange range,
                                CArchive& archive)
{
	// Ranges count positions in the lexical structure; the map leads from these to offsets in the
	// document, which the descriptor holds.
	const CTextPositionMap& positionMap = fragment.Markup.PositionMap();
	subtask.Start = positionMap.GetOldBegin(range.Begin);
	subtask.Length = positionMap.GetOldEnd(range.End) - subtask.Start;
	subtask.SplitCount = 1;
	subtask.WriteAs(ATK_Subtask, archive);
	// The fragment's text begins at StartOffset: a subtask from 1200 in a fragment from 1000
	// starts at character 200.
	archive.WriteString(
		std::u16string_view(fragment.Text).substr(subtask.Start - fragment.StartOffset, subtask.Length));
	fragment.LexicalStructure->Write(archive, getDictionaryOfSubtasks(), range.Begin, range.End);
	CTextMarkup markup;
	markup.CopyPartFrom(fragment.Markup, range.Begin, range.End);
	markup.Serialize(archive, getDictionaryOfSubtasks());
}

void WriteSubtaskTable(const CAnalysisTaskInfo& task, const CFragmentLexicalResults& fragment, CPageContext& page,
                       std::span<const CSubtaskRange> ranges, CArchive& archive)
{
	// Serialized once and copied behind each subtask, as the topics are the same for all.
	const CPtr<CMemoryBlob> topics = WriteBlob([&](CArchive& shared) { page.Serialize(shared); });

	const std::int64_t tableBegin = archive.GetPosition();
	const auto getDistance = [&] {
		Verify(archive.GetPosition() - tableBegin <= INT32_MAX, "the subtasks of a fragment don't fit into one blob");
		return static_cast<std::int32_t>(archive.GetPosition() - tableBegin);
	};
	// One number more than there are subtasks, for the end. The zeros written first hold the place
	// of the real distances, so the table must take the same space whatever its values. If it
	// takes 16 bytes and two subtasks take 100 and 80, the distances are 16, 116 and 196.
	CArray<std::int32_t> distances(ranges.size() + 1);
	SerializeNumbers(archive, distances);
	for (std::size_t i = 0; i < ranges.size(); ++i) {
		distances[i] = getDistance();
		writeWordsOfSubtask(task, fragment, ranges[i], archive);
		WriteBytesOfBlob(archive, *topics);
	}
	distances.back() = getDistance();
	archive.Seek(tableBegin);
	SerializeNumbers(archive, distances);
	// Back behind the last subtask, so that whatever is written next doesn't overwrite the first
	// one.
	archive.Seek(tableBegin + distances.back());
}

// --- Reading the table

static void readPayload(CArchive& archive, const CSemanticDictionary& dictionary, int textOffset,
                        CFragmentLexicalResults& fragment, CPageContext& page);

// Reads all of it once: what no worker could run would be lost for the job.
static CSubtask readSubtaskOfTable(CArchive& archive, int size, const CSemanticDictionary& dictionary)
{
	CSubtask subtask = {.Info = {}, .Blob = MakeObject<CMemoryBlob>(std::vector<std::byte>(size))};
	archive.Read(subtask.Blob->Bytes.data(), size);
	CBlobReader reader(subtask.Blob);
	subtask.Info = CAnalysisTaskInfo::Read(reader.Archive());

	// This context only takes what is parsed for the check and is dropped afterwards; the caller
	// gets the descriptor and the raw bytes.
	CEngineContext context;
	CFragmentLexicalResults fragment(context);
	context.PageContext().Initialize(context.Options, dictionary, nullptr, {});
	readPayload(reader.Archive(), dictionary, subtask.Info.Start, fragment, context.PageContext());
	return subtask;
}

static bool isSubtaskOf(const CAnalysisTaskInfo& subtask, const CAnalysisTaskInfo& task)
{
	return subtask.Kind == ATK_Subtask && subtask.JobId == task.JobId && subtask.TaskIndex == task.TaskIndex &&
	       subtask.Start >= task.Start && subtask.Length > 0 && subtask.GetEnd() <= task.GetEnd();
}

CArray<CSubtask> ReadSubtaskTable(const CAnalysisTaskInfo& task, CArchive& archive,
                                  const CSemanticDictionary& dictionary)
{
	const std::int64_t tableBegin = archive.GetPosition(), sizeOfAll = archive.GetBytesLeft();
	CArray<std::int32_t> distances;
	SerializeNumbers(archive, distances);
	// The first distance must be the size of the table itself and the last that of all bytes left,
	// with strict growth between them. So each size taken below is positive, and together they use
	// up the input. A single distance means no subtasks.
	archive.Check(!distances.empty() && distances.front() == archive.GetPosition() - tableBegin &&
	              distances.back() == sizeOfAll &&
	              std::ranges::adjacent_find(distances, std::greater_equal()) == distances.end());

	CArray<CSubtask> subtasks;
	for (std::size_t i = 1; i < distances.size(); ++i) {
		CSubtask subtask = readSubtaskOfTable(archive, distances[i] - distances[i - 1], dictionary);
		// The job would wait for ever for one whose result it can't accept.
		archive.Check(isSubtaskOf(subtask.Info, task) &&
		              (subtasks.empty() || subtask.Info.Start > subtasks.back().Info.Start));
		subtasks.push_back(std::move(subtask));
	}
	return subtasks;
}

// --- Reading a subtask. Each of its parts is sound by itself; the analysis also relies on that they fit together.

static bool doWordsCoverText(const CFragmentLexicalResults& fragment)
{
	const int begin = fragment.LexicalStructure->GetBegin(), end = fragment.LexicalStructure->GetEnd();
	const CTextPositionMap& map = fragment.Markup.PositionMap();
	// The map is asked for old positions only after both ends are known to lie inside it, or it is
	// empty.
	const bool isMapped = map.IsEmpty() || (begin >= map.GetNewBegin() && end <= map.GetNewEnd());
	return isMapped && map.GetOldBegin(begin) == fragment.StartOffset &&
	       map.GetOldEnd(end) - fragment.StartOffset == fragment.Text.Length();
}

static bool doAllPathsGoThrough(const CLexicalStructure& structure)
{
	// Looks at each position instead of following paths. The start needs an outgoing segment, and
	// an inner position needs incoming and outgoing ones or neither: the first alone would be a
	// dead end, the second alone a path that begins in the middle.
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		const bool isReached = position == structure.GetBegin() || !structure.GetIncoming(position).empty();
		if (isReached == structure.GetOutgoing(position).empty())
			return false;
	}
	return true;
}

static bool isGap(const CLexicalStructure& structure, int begin, int end)
{
	// Tries each separator that stays within the end, and succeeds if some chain lands exactly on
	// it: from 3 to 5, either 3-4 with 4-5 or a single 3-5. An empty stretch is a gap too.
	return begin == end || std::ranges::any_of(structure.GetOutgoing(begin), [&](const CLexicalSegment* segment) {
			   return segment->IsSeparator() && segment->End <= end && isGap(structure, segment->End, end);
		   });
}

// Between brackets and what they hold stand only signs and blanks.
static bool areBracketsClosed(const CLexicalStructure& structure)
{
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		for (const CLexicalSegment* const segment : structure.GetOutgoing(position)) {
			// For an overlay from 10 to 20 that holds 11 to 19, both 10-11 and 19-20 must be gaps.
			if (segment->IsOverlay() && !(isGap(structure, segment->Begin, segment->InternalBegin) &&
			                              isGap(structure, segment->InternalEnd, segment->End)))
				return false;
		}
	}
	return true;
}

static void readPayload(CArchive& archive, const CSemanticDictionary& dictionary, int textOffset,
                        CFragmentLexicalResults& fragment, CPageContext& page)
{
	// Comes from the descriptor, not from the payload; doWordsCoverText compares the words with
	// it.
	fragment.StartOffset = textOffset;
	fragment.Text = archive.ReadString();
	fragment.LexicalStructure = CLexicalStructure::Read(archive, dictionary);
	fragment.Markup.Serialize(archive, dictionary);
	page.Serialize(archive);
	archive.Check(fragment.LexicalStructure->Language == dictionary.GetLanguage() && doWordsCoverText(fragment) &&
	              doAllPathsGoThrough(*fragment.LexicalStructure) && areBracketsClosed(*fragment.LexicalStructure));
}

void ReadSubtaskPayload(CArchive& archive, int textOffset, CFragmentLexicalResults& fragment, CPageContext& page)
{
	const CSemanticDictionary& dictionary = getDictionaryOfSubtasks();
	readPayload(archive, dictionary, textOffset, fragment, page);
	// Left out of readPayload because the table's reader only checks; here the graphs are built
	// from words that have passed.
	fragment.MakeMarkupCurrent();
	fragment.BuildGraphs(dictionary);
}
