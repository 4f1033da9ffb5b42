#pragma once

#include "foundation/PositionGraph.h"
#include "lexical/graph/EngineTextWithFormatting.h"
#include "lexical/graph/LexicalSegment.h"

// Writes the text as dictionaries write it: ligatures in letters, one kind of hyphen, apostrophe and double quote,
// without characters that can't be seen. The map gives the index in the text for every character of the result. Answers
// false, and changes neither, when the text is written so already.
bool NormalizeLexicalText(std::uint16_t language, std::u16string_view text, CUnicodeString& normalized,
                          CArray<std::int32_t>& map);

// The lexical graph of a stretch of text. Every path from its first position to its last is one way to read the text as
// words, numbers, punctuators and blanks. Overlays (bracketed phrases, names) lie over such paths: they keep no
// position within reach, and go with the separators that they wrap.
class CLexicalStructure : public CGLD<CLexicalSegment> {
public:
	const std::uint16_t Language;
	const CEngineTextWithFormatting AnalysedText;     // its first character is at GetBegin()
	CSortedMap<std::int32_t, CQuality> OmittedCommas; // by position
	int NextSegmentId = 0;

	CLexicalStructure(int begin, CEngineTextWithFormatting text, std::uint16_t language);

	std::u16string_view GetText() const { return AnalysedText.Text; }
	std::u16string_view GetText(int begin, int end) const { return GetText().substr(begin - GetBegin(), end - begin); }

	// The character before a position; 0 at the begin.
	char16_t GetCharacterBefore(int position) const
	{
		return position > GetBegin() ? GetText()[position - GetBegin() - 1] : u'\0';
	}

	// How far a segment that begins here may reach: to the next boundary of a stretch that the document marks.
	int GetFreeLength(int position) const { return hasMarkedRanges ? findFreeLength(position) : GetEnd() - position; }

	// The normalised text, made on its first use, and the way between its indexes and positions.
	std::u16string_view GetExpandedText() const
	{
		const CExpandedText& expanded = getExpandedText();
		return expanded.Text.empty() && expanded.BeginMap.empty() ? GetText() : std::u16string_view(expanded.Text);
	}
	int GetExpandedBegin(int position) const { return mapToExpanded(getExpandedText().BeginMap, position); }
	int GetExpandedEnd(int position) const { return mapToExpanded(getExpandedText().EndMap, position); }
	int GetOriginalPosition(int expandedIndex) const
	{
		const CExpandedText& expanded = getExpandedText();
		if (expanded.BeginMap.empty())
			return GetBegin() + expandedIndex;
		return expandedIndex < expanded.Text.Length() ? GetBegin() + expanded.ToOriginalMap[expandedIndex] : GetEnd();
	}
	bool IsFormattingChangeAt(int expandedIndex) const;
	char16_t GetExpandedCharacter(int position) const; // 0 where none follows

	// Nothing can be read there but a blank.
	bool IsPlainSpaceAt(int position) const
	{
		return GetText()[position - GetBegin()] == u' ' && !hasMarkedRanges && !hasStyleChanges;
	}

	// Does the text look different from a position on?
	bool IsStyleChangeAt(int position) const
	{
		const int index = position - GetBegin();
		return hasStyleChanges && index > 0 && position < GetEnd() &&
		       AnalysedText.GetCharacterStyle(index - 1) != AnalysedText.GetCharacterStyle(index);
	}
	// Does an exponent or the like begin or end there? No word goes on over that.
	bool IsIndexChangeAt(int position) const;
	bool HasIndexChange(int from, int to) const; // before the second position

	// The structure owns what is added.
	void AddSegment(CLexicalSegmentPtr segment);
	// Answers the segment that has the new one's readings now: an equivalent one, or itself.
	CLexicalSegment* AddOrFindSegment(CLexicalSegmentPtr segment);
	CLexicalSegmentPtr DetachSegment(CLexicalSegment* segment);
	// Also deletes what is on no path any more. Other segments at these positions may go as well.
	void DeleteSegmentWithDeadEnds(CLexicalSegment* segment);
	// Delete segments and nothing else: for models that know what takes their place.
	void DeleteSegmentsStartingAt(int position);
	void DeleteSegmentsInside(int begin, int end); // those that touch a position between the two
	// Deletes what touches a position between the two, and what is on no path then.
	void DeleteRange(int begin, int end);

	// Of several divisions into sentences, leaves one: from its begin to its end, the longest sentence each time. Fails
	// where none follows; punctuators may bridge a gap if they are allowed to.
	void KeepSingleSentenceChain(bool arePunctuatorsAllowed);

	// Most steps have nothing to do at most positions. These two hurry over them without touching a segment: they
	// answer the first position at which what is wanted may begin, or the limit.
	int FindPositionOfKinds(CLexicalSegmentKindSet kinds, int position, int limit) const
	{
		const CLexicalSegmentKindSet* const begun = begunKinds.data();
		for (const int begin = GetBegin(); position < limit && !begun[position - begin].ContainsAny(kinds);)
			++position;
		return position;
	}
	int FindPositionOfSign(int position, int limit) const; // a sign is neither a letter nor a plain space
	// Calls the function at each of these positions. It may move the position on, to the last one that it has dealt
	// with.
	template <class TFunction>
	void ForEachPositionOfKinds(CLexicalSegmentKindSet kinds, TFunction function) const
	{
		if (!allKinds.ContainsAny(kinds))
			return;
		for (int position = GetBegin(), end = GetEnd(); position < end; ++position) {
			PrefetchAhead(position, kinds);
			if (mayBegin(kinds, position))
				function(position);
		}
	}
	// The graph of a long text is too big for the processor's cache, and a walk over it would mostly wait for memory.
	// So at each position it asks for what comes soon: for a node first and, once that has come, for its segments.
	// Always inline: the compiler drops the call of a function that only prefetches.
	[[gnu::always_inline]] void PrefetchAhead(int position, CLexicalSegmentKindSet kinds = AllSegmentKinds) const
	{
		if (position >= prefetchEnd)
			return;
		if (mayBegin(kinds, position + PrefetchDistance))
			prefetchNode(GetNode(position + PrefetchDistance));
		if (mayBegin(kinds, position + PrefetchDistance / 2))
			prefetchSegments(GetOutgoing(position + PrefetchDistance / 2));
	}
	// The same for a walk from the end.
	[[gnu::always_inline]] void PrefetchBehind(int position) const
	{
		if (position >= prefetchEnd || position < GetBegin() + PrefetchDistance)
			return;
		prefetchNode(GetNode(position - PrefetchDistance));
		prefetchSegments(GetOutgoing(position - PrefetchDistance / 2));
	}

	// Searches answer the first segment by position, then by the order of adding, or none. Those with a range look at
	// segments that begin in it.
	CLexicalSegment* FindSegmentOfKind(TLexicalSegmentKind kind, int from, int to) const;
	CLexicalSegment* FindSegmentOfKinds(CLexicalSegmentKindSet kinds, int from, int to) const;
	// These two look for signs.
	CLexicalSegment* FindSegmentWithText(std::u16string_view text, int from, int to) const;
	CLexicalSegment* FindSegmentOfCharacters(const CUnicodeSet& characters, int from, int to) const;
	// Goes backwards, over the ends of segments behind the limit.
	CLexicalSegment* FindSegmentWithTextBackward(std::u16string_view text, int from, int limit) const;

	bool HasSegmentOfKind(TLexicalSegmentKind kind, int begin, int end) const;
	bool HasSegmentOfKinds(CLexicalSegmentKindSet kinds, int begin, int end) const;
	bool HasOutgoingSegmentOfKind(TLexicalSegmentKind kind, int position) const;
	bool HasOutgoingSegmentOfKinds(CLexicalSegmentKindSet kinds, int position) const;
	bool HasIncomingSegmentOfKinds(CLexicalSegmentKindSet kinds, int position) const;
	bool HasIncomingSpace(int position) const;
	bool HasParallelSegmentOfKinds(CLexicalSegmentKindSet kinds, const CLexicalSegment& segment) const;
	bool HasFullStopSegment(int begin, int end) const;
	bool HasSegmentOfCharacters(const CUnicodeSet& characters, int begin, int end) const;
	bool HasSegmentWithLemma(std::u16string_view lemma, int begin, int end) const;
	bool HasOutgoingSegmentWithText(std::u16string_view text, int position) const;
	enum class TWords { WithLexemes, WithLexemesOrLetters };
	bool HasWordInRange(int begin, int end, TWords words) const;
	// Does a segment begin before the position and end behind it?
	bool IsCrossed(int position) const;
	// Does a segment reach over one of the ends from inside?
	bool IsSpanCrossed(int begin, int end) const;

	// Nothing is skipped that begins, or ends, at the limit or beyond.
	int SkipForwardOverKinds(CLexicalSegmentKindSet kinds, int position, int limit = INT32_MAX) const;
	int SkipBackwardOverKinds(CLexicalSegmentKindSet kinds, int position, int limit = INT32_MIN) const;
	// On the path that takes the longest segment each time.
	int CountSegmentsOfKinds(CLexicalSegmentKindSet kinds, int from, int to) const;

	// A part of the structure has the segments and the commas that lie inside, and its text.
	void Write(CArchive& archive, const CSemanticDictionary& dictionary) const
	{
		Write(archive, dictionary, GetBegin(), GetEnd());
	}
	void Write(CArchive& archive, const CSemanticDictionary& dictionary, int from, int to) const;
	static std::unique_ptr<CLexicalStructure> Read(CArchive& archive, const CSemanticDictionary& dictionary);

	void WriteToXmlLog(CXmlLog& log, const CSemanticDictionary* dictionary, std::u16string_view name = {}) const;

private:
	static constexpr int PrefetchDistance = 64;

	const int prefetchEnd;
	const bool hasMarkedRanges;
	const bool hasStyleChanges;
	// Of all segments that ever came.
	int longestSegment = 0;
	CLexicalSegmentKindSet allKinds;
	CArray<CLexicalSegmentKindSet> begunKinds; // by position

	[[gnu::always_inline]] static void prefetchSegments(const CArcs& segments)
	{
		for (const CLexicalSegment* segment : segments) {
			__builtin_prefetch(&segment->Kind);
			__builtin_prefetch(&segment->Text);
			__builtin_prefetch(&segment->Lexemes);
		}
	}
	[[gnu::always_inline]] static void prefetchNode(const CNode* node)
	{
		if (node != nullptr) {
			__builtin_prefetch(&node->Incoming);
			__builtin_prefetch(&node->Outgoing + 1);
		}
	}
	int findFreeLength(int position) const;
	bool mayBegin(CLexicalSegmentKindSet kinds, int position) const
	{
		return begunKinds[position - GetBegin()].ContainsAny(kinds);
	}

	struct CExpandedText {
		CUnicodeString Text; // empty when it is the plain text
		// Empty when every character has kept its place.
		CArray<std::int32_t> BeginMap;
		CArray<std::int32_t> EndMap;
		CArray<std::int32_t> ToOriginalMap;
	};
	mutable std::optional<CExpandedText> expandedText;

	const CExpandedText& getExpandedText() const
	{
		if (!expandedText)
			buildExpandedText();
		return *expandedText;
	}
	void buildExpandedText() const;
	int mapToExpanded(const CArray<std::int32_t>& map, int position) const
	{
		if (map.empty())
			return position - GetBegin();
		return position == GetEnd() ? expandedText->Text.Length() : map[position - GetBegin()];
	}

	// Deletions go on backwards, from positions that nothing leaves any more, and forwards, from those that nothing
	// reaches.
	enum class TDirection { Backward, Forward };
	using CPositions = CShortArray<int, 16>;
	const CArcs& getArcs(TDirection direction, int position) const;
	bool isDeadEnd(TDirection direction, int position) const;
	void deleteOverlaysOfSeparator(int begin, int end);
	template <class TCanStrand>
	void deleteArcs(TDirection direction, int position, CPositions& deadEnds, TCanStrand canStrand);
	void deleteDeadEnds(TDirection direction, CPositions& positions);
	template <class TTest>
	CLexicalSegment* findForward(int from, int to, TTest test) const;
	template <class TTest>
	CLexicalSegment* findSign(int from, int to, TTest test) const;
	template <class TTest>
	CLexicalSegment* findBackward(int from, int limit, TTest test) const;
	template <class TTest>
	bool hasSegment(int begin, int end, TTest test) const;
};
