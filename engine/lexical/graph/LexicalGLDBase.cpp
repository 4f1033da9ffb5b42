/*
 * Implements the walks, the archiving and the debug output that lexical graphs share. The walks
 * reach segments only through GetSegmentCount and GetSegment, so they work however a graph stores
 * them. When a graph is loaded, its text must be in place before the marks, which are checked
 * against its length.
 */
#include "lexical/graph/LexicalGLDBase.h"

#include "base/SerializeArray.h"
#include "foundation/FixedPoint.h"
#include "foundation/PositionGraph.h"
#include "foundation/XmlLog.h"
#include "lexical/graph/SegmentKinds.h"

using SembraEngine::ILexicalSegment;

int CLexicalGLDBase::FindConvergencePosition(int position) const
{
	Verify(covers(position), "a position outside of the graph");
	// The search learns the graph from this callback, which reports the end of each segment that
	// starts at a given position.
	return FindWherePathsMeet(position, [this](int from, auto addEnd) {
		for (int i = 0; i < GetSegmentCount(from); ++i)
			addEnd(GetSegment(from, i).GetEnd());
	});
}

bool CLexicalGLDBase::FindNextMainSentence(int from, int& sentenceBegin, int& sentenceEnd) const
{
	// A start before the graph is moved to its begin. When nothing is found, both results keep
	// their old values.
	for (int position = std::max(from, begin); position < end; ++position) {
		for (int i = 0; i < GetSegmentCount(position); ++i) {
			if (!GetSegment(position, i).IsMainSentence())
				continue;
			sentenceBegin = position;
			// The sentence ends where all paths from its begin meet again, which need not be the
			// end of the segment that was found.
			sentenceEnd = FindConvergencePosition(position);
			return true;
		}
	}
	return false;
}

int CLexicalGLDBase::SkipSpaces(int position) const
{
	const auto findSpaceEnd = [this](int from) {
		for (int i = 0; i < GetSegmentCount(from); ++i) {
			const ILexicalSegment& segment = GetSegment(from, i);
			if (SpacingSegmentTypes.Contains(segment.GetType()))
				return segment.GetEnd();
		}
		return from;
	};
	// Follows one spacing segment after another: with spaces from 4 to 5 and from 5 to 7, position
	// 4 leads to 7. The result may be the end of the graph, and a position outside comes back
	// unchanged.
	while (covers(position)) {
		const int next = findSpaceEnd(position);
		if (next == position)
			break;
		position = next;
	}
	return position;
}

// --- Archives

void CLexicalGLDBase::clearStretch()
{
	begin = end = -1;
	text.clear();
	isTruncated = false;
	possiblyOmittedCommas.clear();
	markedForTransliteration.clear();
	markedToNotTranslate.clear();
}

void CLexicalGLDBase::serializeRange(CArchive& archive)
{
	archive.SerializeInt32(begin);
	archive.SerializeInt32(end);
	// The lower limit is -1 because a cleared graph has -1 for both ends.
	archive.Check(begin >= -1 && begin <= end);
}

void CLexicalGLDBase::serializeMarks(CArchive& archive)
{
	// The same code serves loading and saving. Pointers to members let it handle both kinds of
	// pairs, each of two 32-bit numbers and so 8 bytes long.
	const auto serializePairs = [&archive]<class T>(CArray<T>& pairs, std::int32_t T::*first, std::int32_t T::*second) {
		SerializeArray(archive, pairs, 8, [&](T& pair) {
			archive.SerializeInt32(pair.*first);
			archive.SerializeInt32(pair.*second);
		});
	};
	serializePairs(possiblyOmittedCommas, &CPossiblyOmittedComma::Position, &CPossiblyOmittedComma::Quality);
	for (CArray<CInterval>* const intervals : {&markedForTransliteration, &markedToNotTranslate}) {
		serializePairs(*intervals, &CInterval::Begin, &CInterval::End);
		for (const CInterval& interval : *intervals)
			archive.Check(0 <= interval.Begin && interval.Begin <= interval.End && interval.End <= text.Length());
	}
}

// --- Debug log

void CLexicalGLDBase::writeMarksToXml(CXmlLog& log) const
{
	if (!possiblyOmittedCommas.empty()) {
		log.OpenNode(u"PossiblyOmittedCommas");
		for (const auto& [position, quality] : possiblyOmittedCommas)
			log.AddStringAttribute(u"Pos=" + UnicodeStr(position), FixedPointToString(quality));
		log.CloseNode();
	}
	const auto writeIntervals = [&](std::u16string_view name, const CArray<CInterval>& intervals) {
		if (intervals.empty())
			return;
		log.OpenNode(name);
		// An interval from 3 to 7 is logged under the name [3,7] with the four characters from
		// index 3 as its value.
		for (const auto& [from, to] : intervals) {
			log.AddStringAttribute(u"[" + UnicodeStr(from) + u"," + UnicodeStr(to) + u"]",
			                       std::u16string_view(text).substr(from, to - from));
		}
		log.CloseNode();
	};
	writeIntervals(u"MarkedForTransliteration", markedForTransliteration);
	writeIntervals(u"MarkedToNotTranslate", markedToNotTranslate);
}
