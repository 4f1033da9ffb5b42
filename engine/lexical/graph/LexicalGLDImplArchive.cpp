/*
 * Stores and loads the graph through one sequence of calls for both directions, so the order of
 * the calls is the format. Settings come before segments because createSegment chooses a class by
 * them. The index of first segments is not stored but rebuilt after loading, once the length of
 * the stretch has been checked.
 */
#include "base/SerializeArray.h"
#include "lexical/graph/LexicalGLDImpl.h"

using SembraEngine::GrammemesType;

void CLexicalGLDImpl::Serialize(CArchive& archive)
{
	Verify(archive.IsLoading() || !usesDictionaryIds, "numbers of this very dictionary mean nothing to another one");
	const CMemoryManagerSwitcher defaultManager;
	SerializeWhole(
		archive, [&] { serialize(archive); }, [this] { clear(); });
}

void CLexicalGLDImpl::clear()
{
	clearStretch();
	// serializeSettings compares a stored type with GetGrammemesType, and Serialize never stores
	// dictionary ids, so a graph to be loaded must not keep this flag from before.
	usesDictionaryIds = false;
	segments.clear();
	firstSegments.clear();
}

// The current version is written. Versions since 2 are read, but for 6 to 8. What a version lacks has the value that
// was the only one then.
void CLexicalGLDImpl::serialize(CArchive& archive)
{
	constexpr int current = CLexicalGLDArchiveContext::CurrentVersion;
	const int version = archive.SerializeVersion(current, 2);
	if (version >= 6 && version <= 8)
		GenerateCheck(ERR_BAD_ARCHIVE_VERSION, archive.GetName(), UnicodeStr(version), UnicodeStr(current));
	serializeSettings(archive, version);
	serializeRange(archive);
	serializeSegments(archive, version);
	// These versions hold two arrays of numbers that nothing here uses; they are read to reach
	// what follows.
	if (version == 4 || version == 5) {
		CArray<std::int32_t> unused;
		SerializeNumbers(archive, unused);
		SerializeNumbers(archive, unused);
	}
	if (version >= 5) {
		archive.SerializeValue(language);
		archive.SerializeString(text);
	}
	if (archive.IsLoading()) {
		// A graph that was once read from a version without a text still has none. Then nothing but good sense limits
		// its length.
		constexpr int longestWithoutText = 1 << 24;
		// Counted in 64 bits because a damaged range could overflow an int: from -2000000000 to
		// 2000000000 is 4000000000. The check comes before indexSegments, which reserves an entry
		// for each position.
		const std::int64_t length = std::int64_t{end} - begin;
		archive.Check(text.empty() ? length <= longestWithoutText : length == text.Length());
		indexSegments(archive);
	}
	if (version >= 12 && version <= 14)
		archive.ReadSmallValue();
	if (version >= 18)
		serializeMarks(archive);
}

void CLexicalGLDImpl::serializeSettings(CArchive& archive, int version)
{
	if (version >= 4 && version <= 14)
		archive.SerializeBool(isTruncated);
	if (version >= 8)
		archive.SerializeBool(hasDictionary);
	else
		hasDictionary = true;

	if (version >= 15) {
		auto type = static_cast<std::int32_t>(hasGrammemes ? GetGrammemesType() : GrammemesType::None);
		archive.SerializeSmallValue(type);
		hasGrammemes = type != static_cast<std::int32_t>(GrammemesType::None);
		// hasDictionary is already read here, so it fixes which type can stand in the archive.
		// Morphology together with a dictionary, for example, is refused.
		archive.Check(!hasGrammemes || type == static_cast<std::int32_t>(GetGrammemesType()));
	} else {
		hasGrammemes = true;
	}
	if (version >= 13)
		archive.SerializeBool(hasPartOfSpeechTags);
	else
		hasPartOfSpeechTags = version >= 11;
	if (version >= 15)
		archive.SerializeBool(isGrammarInfoStored);
	else
		isGrammarInfoStored = false;
}

void CLexicalGLDImpl::serializeSegments(CArchive& archive, int version)
{
	auto count = static_cast<std::int32_t>(segments.size());
	archive.SerializeInt32(count);
	CLexicalGLDArchiveContext context = {*this, version, {}};
	if (archive.IsStoring()) {
		for (const CSegmentPtr& segment : segments) {
			// The type goes ahead of the segment because loadSegment must create the right class
			// before that class can read its data.
			archive.WriteSmallValue(segment->GetType());
			segment->Serialize(archive, context);
		}
		return;
	}
	constexpr int smallestSegment = 7;
	// A damaged count has to fail here, before memory is reserved for it.
	archive.CheckCount(count, smallestSegment);
	segments.reserve(count);
	for (int i = 0; i < count; ++i)
		segments.push_back(version >= 6 ? loadSegment(archive, context) : loadOldSegment(archive, context));
	// Versions outside 4 to 14 store no such flag, so it is found again from the ends of the
	// segments.
	isTruncated |= reachesOverEnd();
}

CLexicalGLDImpl::CSegmentPtr CLexicalGLDImpl::createStoredSegment(CArchive& archive, std::int32_t type) const
{
	archive.Check(type >= 0 && type < SembraEngine::LWT_Count);
	return createSegment(static_cast<TLexicalWordType>(type));
}

CLexicalGLDImpl::CSegmentPtr CLexicalGLDImpl::loadSegment(CArchive& archive, CLexicalGLDArchiveContext& context) const
{
	CSegmentPtr segment = createStoredSegment(archive, archive.ReadSmallValue());
	segment->Serialize(archive, context);
	return segment;
}

CLexicalGLDImpl::CSegmentPtr CLexicalGLDImpl::loadOldSegment(CArchive& archive,
                                                             const CLexicalGLDArchiveContext& context) const
{
	COldLayoutSegmentRecord record;
	// In the old layout the type is part of the record, so the whole record is read before a
	// segment can be created from it.
	record.Serialize(archive, context);
	CSegmentPtr segment = createStoredSegment(archive, record.Type);
	archive.Check(segment->CopyFrom(record));
	return segment;
}

void CLexicalGLDImpl::indexSegments(CArchive& archive)
{
	// The loop below only moves forward through the segments, which gives right entries only if
	// their begins ascend.
	archive.Check(std::ranges::is_sorted(segments, {}, [](const CSegmentPtr& segment) { return segment->GetBegin(); }));
	firstSegments.reserve(GetLength() + 1);
	std::size_t next = 0;
	for (int position = begin; position <= end; ++position) {
		// The entry of a position is the number of segments that begin before it. With begin 5,
		// end 8 and segments at 5 and 7, the entries are 0, 1, 1, 2.
		while (next < segments.size() && segments[next]->GetBegin() < position)
			++next;
		firstSegments.push_back(static_cast<std::int32_t>(next));
	}
}
