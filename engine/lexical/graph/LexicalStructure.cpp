/*
 * Keeps the segments of one text as arcs between its character positions, finds them, and deletes
 * them along with what depends on them. The graph owns a segment from AddSegment until
 * DetachSegment. Adding also records the longest length and the kinds seen, overall and at each
 * position; the deletions do not take these back, so they can rule a segment out but not prove
 * that it is there, and searches that use them still look at the arcs. A normalized form of the
 * text, with maps to and from the original indices, is built separately.
 */
#include "lexical/graph/LexicalStructure.h"

#include "foundation/Constants.h"
#include "lexical/graph/LongestArcs.h"
#include "modules/letters/Letters.h"

#include <numeric>
#include <ranges>

// The sets are asked about the character as the language normalizes it, not as it stands in the
// text. Accents are tested first, so a character in several of the sets becomes an apostrophe.
static char16_t normalizeCharacter(char16_t character, std::uint16_t language)
{
	const char16_t normal = Unicode::NormalizeInLanguage(character, language);
	if (LettersSets::Accents.Contains(normal))
		return u'\'';
	if (normal == u'\u2011' || LettersSets::DashPunctuationMarks.Contains(normal))
		return u'-';
	return DoubleQuoteLikeChars.Contains(normal) ? u'"' : normal;
}

// These characters are copied as they are, without a look at the sets or the rules of the
// language. Capital letters are not among them and take the longer way.
static bool isPlainCharacter(char16_t character)
{
	return character == u' ' || (character >= u'a' && character <= u'z');
}

// Returns false and leaves both outputs alone if nothing changes, so a caller has to go on with
// the original text then. Otherwise map holds for each character of normalized the index it came
// from. For "a", an invisible character and "b" the result is "ab" with the map 0, 2; a ligature
// of two letters gives the same index twice.
bool NormalizeLexicalText(std::uint16_t language, std::u16string_view text, CUnicodeString& normalized,
                          CArray<std::int32_t>& map)
{
	bool isChanged = false;
	for (std::size_t i = 0; i < text.size(); ++i) {
		char16_t letters[Unicode::MaxLigatureLength];
		int count = 0;
		if (isPlainCharacter(text[i])) {
			letters[count++] = text[i];
		} else if (!InvisibleWordChars.Contains(text[i])) {
			count = Unicode::ExpandTypographicLigature(letters, text[i]);
			for (char16_t& letter : std::span(letters, count))
				letter = normalizeCharacter(letter, language);
		}
		// Nothing is copied before the first difference. There the unchanged beginning is taken
		// over in one go, and its map is simply 0, 1, 2 and so on. A dropped character has a count
		// of 0 and is a difference too.
		if (!isChanged) {
			if (count == 1 && letters[0] == text[i])
				continue;
			isChanged = true;
			normalized = text.substr(0, i);
			map.resize(i);
			std::iota(map.begin(), map.end(), 0);
		}
		for (const char16_t letter : std::span(letters, count)) {
			normalized.push_back(letter);
			map.push_back(static_cast<std::int32_t>(i));
		}
	}
	return isChanged;
}

static constexpr int LongestCachedText = 8000; // its graph takes a megabyte or two

// The array holds pointers into the argument, which therefore has to outlive it.
static auto getMarkedRanges(const CEngineTextWithFormatting& text)
{
	return std::array{&text.EnumerationRanges, &text.LinkRanges, &text.MarkedForTransliteration,
	                  &text.MarkedToNotTranslate};
}

// Comparing with the first character is enough: if all are equal to it there is no change
// anywhere, and one that differs means that there is one. Texts of no or one character give false.
static bool changesStyle(const CEngineTextWithFormatting& text)
{
	for (int index = 1; index < text.Text.Length(); ++index) {
		if (text.GetCharacterStyle(index) != text.GetCharacterStyle(0))
			return true;
	}
	return false;
}

// The parameter is moved from in the first steps, so the members after it are computed from
// AnalysedText, which has to be declared before them. Up to 8000 characters prefetchEnd is just
// begin; from 8001 on it lies PrefetchDistance before the end of the text. begunKinds has one
// entry more than there are characters, as the end of the text is a position too.
CLexicalStructure::CLexicalStructure(int begin, CEngineTextWithFormatting text, std::uint16_t language)
	: CGLD(begin),
	  Language(language),
	  AnalysedText(std::move(text)),
	  prefetchEnd(AnalysedText.Text.Length() > LongestCachedText ? begin + AnalysedText.Text.Length() - PrefetchDistance
                                                                 : begin),
	  hasMarkedRanges(!std::ranges::all_of(getMarkedRanges(AnalysedText), &CEngineTextWithFormatting::CRanges::empty)),
	  hasStyleChanges(changesStyle(AnalysedText)),
	  begunKinds(AnalysedText.Text.size() + 1)
{
	SetEnd(begin + AnalysedText.Text.Length());
}

// The distance to the nearest boundary of any marked range, or to the end of the text if that
// comes first. At index 5 of a text of 20 characters with the next boundary at 12 it is 7.
int CLexicalStructure::findFreeLength(int position) const
{
	const int index = position - GetBegin();
	int boundary = AnalysedText.Text.Length();
	for (const CEngineTextWithFormatting::CRanges* ranges : getMarkedRanges(AnalysedText))
		boundary = std::min(boundary, GetNextRangeBoundary(AnalysedText, *ranges, index));
	return boundary - index;
}

void CLexicalStructure::buildExpandedText() const
{
	// The value is created before the text is looked at, so expandedText is filled after this call
	// even if normalizing changes nothing.
	CExpandedText& expanded = expandedText.emplace();
	if (!NormalizeLexicalText(Language, GetText(), expanded.Text, expanded.ToOriginalMap))
		return;
	// Characters were replaced, but each still stands at its old index. The maps would say nothing
	// then and stay empty, and an empty BeginMap is the sign for this, as in IsFormattingChangeAt.
	if (std::ranges::equal(expanded.ToOriginalMap, std::views::iota(0, AnalysedText.Text.Length()))) {
		expanded.ToOriginalMap.clear();
		return;
	}

	constexpr std::int32_t Dropped = -1;
	expanded.BeginMap.assign(GetText().size(), Dropped);
	// Going backwards lets the first letter of an expanded ligature win, because it is written
	// last. Original characters that left no letter keep the mark.
	for (int i = expanded.Text.Length() - 1; i >= 0; --i)
		expanded.BeginMap[expanded.ToOriginalMap[i]] = i;
	// The copy is taken while the marks are still there, since the two maps fill them from
	// opposite sides. For "a", a dropped character and "b" both start as 0, -1, 1; BeginMap
	// becomes 0, 0, 1 and EndMap 0, 1, 1.
	expanded.EndMap = expanded.BeginMap;

	// What begins at a dropped character begins with the one before it; what ends there ends before the next one.
	std::int32_t neighbour = 0;
	for (std::int32_t& index : expanded.BeginMap)
		neighbour = index = index == Dropped ? neighbour : index;
	// Characters dropped at the very end have nothing after them and get the length of the
	// expanded text.
	neighbour = expanded.Text.Length();
	for (auto index = expanded.EndMap.rbegin(); index != expanded.EndMap.rend(); ++index)
		neighbour = *index = *index == Dropped ? neighbour : *index;
}

bool CLexicalStructure::IsFormattingChangeAt(int expandedIndex) const
{
	const CExpandedText& expanded = getExpandedText();
	if (!hasStyleChanges || expandedIndex <= 0 || expandedIndex >= static_cast<int>(GetExpandedText().size()))
		return false;
	// The index belongs to the expanded text, the styles to the original one. Without maps both
	// indices are the same.
	int index = expandedIndex, previous = expandedIndex - 1;
	if (!expanded.BeginMap.empty()) {
		index = expanded.ToOriginalMap[expandedIndex];
		previous = expanded.ToOriginalMap[expandedIndex - 1];
		// Both letters come from one original character, so no style can change between them.
		if (index == previous)
			return false;
	}
	return AnalysedText.GetCharacterStyle(index) != AnalysedText.GetCharacterStyle(previous);
}

char16_t CLexicalStructure::GetExpandedCharacter(int position) const
{
	const std::size_t index = GetExpandedBegin(position);
	return index < GetExpandedText().size() ? GetExpandedText()[index] : u'\0';
}

bool CLexicalStructure::IsIndexChangeAt(int position) const
{
	const int index = position - GetBegin();
	return IsStyleChangeAt(position) && (CompareStyles(AnalysedText, AnalysedText.GetCharacterStyle(index - 1),
	                                                   AnalysedText.GetCharacterStyle(index)) &
	                                     SD_Index) != 0;
}

bool CLexicalStructure::HasIndexChange(int from, int to) const
{
	// Without any change of style in the text the loop ends before its first step.
	for (int position = from; hasStyleChanges && position < to; ++position) {
		if (IsIndexChangeAt(position))
			return true;
	}
	return false;
}

// --- Adding and deleting

void CLexicalStructure::AddSegment(CLexicalSegmentPtr segment)
{
	// The graph takes over the raw pointer, and release() at the end gives up the ownership here.
	// The values updated between them have to cover each segment that is added: IsCrossed would
	// miss segments longer than longestSegment, and FindSegmentOfKinds gives up on kinds that are
	// not in allKinds.
	AddArc(segment.get());
	longestSegment = std::max(longestSegment, segment->End - segment->Begin);
	allKinds.Add(segment->Kind);
	begunKinds[segment->Begin - GetBegin()].Add(segment->Kind);
	segment->Id = NextSegmentId++;
	segment.release();
}

// The first segment at the same begin that agrees to merge takes in the new one, which is then
// destroyed with the parameter. Callers have to go on with the returned pointer, not with one they
// kept.
CLexicalSegment* CLexicalStructure::AddOrFindSegment(CLexicalSegmentPtr segment)
{
	for (CLexicalSegment* existing : GetOutgoing(segment->Begin)) {
		if (existing->TryMerge(*segment))
			return existing;
	}
	CLexicalSegment* added = segment.get();
	AddSegment(std::move(segment));
	return added;
}

// The ownership goes back to the caller, and a result that is not kept deletes the segment at
// once, as the methods below make use of. The recorded kinds and the longest length stay as they
// are.
CLexicalSegmentPtr CLexicalStructure::DetachSegment(CLexicalSegment* segment)
{
	DetachArc(segment);
	return CLexicalSegmentPtr(segment);
}

void CLexicalStructure::DeleteSegmentsStartingAt(int position)
{
	// The list is fetched anew for each step because detaching takes the segment out of it.
	while (!GetOutgoing(position).empty())
		DetachSegment(GetOutgoing(position)[0]);
}

// Deletes what begins or ends strictly between the two positions: for 3 and 6 these are 4 and 5. A
// segment from 3 to 6 or beyond stays. Dead ends outside are left standing, unlike in DeleteRange.
void CLexicalStructure::DeleteSegmentsInside(int begin, int end)
{
	for (int position = begin + 1; position < end; ++position) {
		DeleteSegmentsStartingAt(position);
		while (!GetIncoming(position).empty())
			DetachSegment(GetIncoming(position)[0]);
	}
}

// The direction is the one in which a deletion spreads: backward it takes the segments that arrive
// at a position, forward those that leave it.
const CLexicalStructure::CArcs& CLexicalStructure::getArcs(TDirection direction, int position) const
{
	return direction == TDirection::Backward ? GetIncoming(position) : GetOutgoing(position);
}

static bool isNoOverlay(const CLexicalSegment* segment) { return !segment->IsOverlay(); }

// What arrives here in the direction of the deletion could go no further.
bool CLexicalStructure::isDeadEnd(TDirection direction, int position) const
{
	// Overlays do not count as a way on. Going backward, a position from which nothing but
	// overlays leaves is a dead end, even if segments still arrive there.
	const CArcs& onward = direction == TDirection::Backward ? GetOutgoing(position) : GetIncoming(position);
	return std::none_of(onward.begin(), onward.end(), isNoOverlay);
}

// The separator is detached already. An equal one keeps the overlays.
void CLexicalStructure::deleteOverlaysOfSeparator(int begin, int end)
{
	if (HasSegmentOfKinds(SpacingAndPunctuatorSegmentKinds, begin, end))
		return;
	const auto deleteOverlays = [this](const CArcs& arcs, auto wrapsSeparator) {
		// A copy is needed, as detaching changes the list that would otherwise be walked.
		const CArcs candidates = arcs;
		for (CLexicalSegment* segment : candidates) {
			if (segment->IsOverlay() && wrapsSeparator(segment))
				DetachSegment(segment);
		}
	};
	// An overlay depends on the separator if that is its closing or its opening part. For a
	// separator from 7 to 8 these are an overlay from 2 to 8 whose inside ends at 7, and one from
	// 7 to 12 whose inside begins at 8.
	deleteOverlays(GetIncoming(end), [begin](const CLexicalSegment* overlay) { return overlay->InternalEnd == begin; });
	deleteOverlays(GetOutgoing(begin), [end](const CLexicalSegment* overlay) { return overlay->InternalBegin == end; });
}

// Deletes all segments on one side of a position. Their other ends are added where they are dead ends now and the test
// agrees. Deleting a separator may delete others of these segments.
template <class TCanStrand>
void CLexicalStructure::deleteArcs(TDirection direction, int position, CPositions& deadEnds, TCanStrand canStrand)
{
	// The list is asked for again in each step, since deleting the overlays of a separator can
	// take segments out of this very list.
	while (!getArcs(direction, position).empty()) {
		const CLexicalSegmentPtr segment = DetachSegment(getArcs(direction, position).back());
		// Losing an overlay strands nobody, because isDeadEnd does not count them.
		if (segment->IsOverlay())
			continue;
		if (segment->IsSeparator())
			deleteOverlaysOfSeparator(segment->Begin, segment->End);
		const int otherEnd = direction == TDirection::Backward ? segment->Begin : segment->End;
		// The segment is detached already, so the position counts as dead once its last real way
		// on is gone. The local pointer keeps the segment alive for reading its ends.
		if (canStrand(otherEnd) && isDeadEnd(direction, otherEnd))
			deadEnds.push_back(otherEnd);
	}
}

// Works through the positions like a stack and empties it; each deletion can add further ones.
// With segments 0-3, 3-5, 5-9 and 3-9, deleting 5-9 strands position 5, so 3-5 goes too. It ends
// at 3, from where 3-9 still leads on.
void CLexicalStructure::deleteDeadEnds(TDirection direction, CPositions& positions)
{
	const TDirection opposite = direction == TDirection::Backward ? TDirection::Forward : TDirection::Backward;
	while (!positions.empty()) {
		const int position = positions.back();
		positions.pop_back();
		// Only overlays are left there.
		CPositions none;
		deleteArcs(opposite, position, none, [](int) { return false; });
		deleteArcs(direction, position, positions, [](int) { return true; });
	}
}

void CLexicalStructure::DeleteSegmentWithDeadEnds(CLexicalSegment* segment)
{
	// Holding the detached segment keeps its begin and end readable for the steps below.
	const CLexicalSegmentPtr deleted = DetachSegment(segment);
	if (deleted->IsOverlay())
		return;
	if (deleted->IsSeparator())
		deleteOverlaysOfSeparator(deleted->Begin, deleted->End);

	// Positions that nothing leaves any more, and positions that nothing reaches any more. The
	// first kind spreads towards the beginning of the text, the second towards its end.
	CPositions unleft, unreached;
	if (isDeadEnd(TDirection::Backward, deleted->Begin))
		unleft.push_back(deleted->Begin);
	if (isDeadEnd(TDirection::Forward, deleted->End))
		unreached.push_back(deleted->End);
	deleteDeadEnds(TDirection::Backward, unleft);
	deleteDeadEnds(TDirection::Forward, unreached);
}

// Deletes what begins or ends strictly inside, and then what this strands outside; a segment that
// covers the whole range stays. Inner positions need not be collected, because the loop visits
// each of them anyway, so the tests let only outer ends through. For the range 4 to 8 a segment
// 2-5 goes, and 2 is followed up if nothing else leaves it.
void CLexicalStructure::DeleteRange(int begin, int end)
{
	CPositions unleft, unreached;
	for (int position = begin + 1; position < end; ++position) {
		deleteArcs(TDirection::Backward, position, unleft, [begin](int otherEnd) { return otherEnd <= begin; });
		deleteArcs(TDirection::Forward, position, unreached, [end](int otherEnd) { return otherEnd >= end; });
	}
	deleteDeadEnds(TDirection::Backward, unleft);
	deleteDeadEnds(TDirection::Forward, unreached);
}

// Follows one path from the beginning, taking at each link the longest sentence or blank, and
// clears IsMainSentence on all segments off that path. Of two sentences 0-10 and 0-6 the first
// stays marked; 0-6 loses its mark, and so does a sentence that begins at 6.
void CLexicalStructure::KeepSingleSentenceChain(bool arePunctuatorsAllowed)
{
	const auto findLongest = [this](int position, auto isLink) {
		const CLexicalSegment* longest = nullptr;
		for (const CLexicalSegment* segment : GetOutgoing(position)) {
			// Of equally long ones the first in the list stays, as the comparison is strict.
			if (isLink(segment) && (longest == nullptr || segment->End > longest->End))
				longest = segment;
		}
		return longest;
	};
	const auto isSentenceOrBlank = [](const CLexicalSegment* segment) {
		return segment->IsMainSentence || SpacingSegmentKinds.Contains(segment->Kind);
	};
	const auto isSeparator = [](const CLexicalSegment* segment) { return segment->IsSeparator(); };

	int next = SkipForwardOverKinds({TLexicalSegmentKind::Paragraph}, GetBegin());
	for (int position = GetBegin(); position < GetEnd(); ++position) {
		const CLexicalSegment* link = nullptr;
		if (position == next) {
			link = findLongest(position, isSentenceOrBlank);
			// Separators are a second choice: they are looked at only when no sentence or blank
			// begins here, even if one would reach further.
			if (link == nullptr && arePunctuatorsAllowed)
				link = findLongest(position, isSeparator);
			Verify(link != nullptr, "the chain of sentences breaks off");
			next = link->End;
		}
		// This runs at every position, also between the links, where link is null and all marks
		// go. The operator can only clear a mark, so a blank or separator that serves as a link
		// does not become a sentence.
		for (CLexicalSegment* segment : GetOutgoing(position))
			segment->IsMainSentence &= segment == link;
	}
}

// --- Searches

template <class TTest>
static CLexicalSegment* findArc(const CLexicalStructure::CArcs& arcs, TTest test)
{
	const auto place = std::find_if(arcs.begin(), arcs.end(), test);
	return place != arcs.end() ? *place : nullptr;
}

template <class TTest>
CLexicalSegment* CLexicalStructure::findForward(int from, int to, TTest test) const
{
	// The limit applies to the begin of a segment; one that is found may end behind it.
	for (int position = from; position < std::min(to, GetEnd()); ++position) {
		if (CLexicalSegment* segment = findArc(GetOutgoing(position), test))
			return segment;
	}
	return nullptr;
}

// By the text, unless the document says that some of it may be read as something else. A correction of the spelling
// may have put a punctuator in the place of a blank or a letter.
int CLexicalStructure::FindPositionOfSign(int position, int limit) const
{
	// With alternative texts the characters do not tell what the segments say, so each position is
	// a candidate.
	if (!AnalysedText.AlternativeTexts.empty())
		return position;
	const auto isSign = [](char16_t character) {
		return (Unicode::GetSymbolCase(character) == Unicode::SC_None) & (character != u' ');
	};
	const char16_t* const text = GetText().data();
	const int begin = GetBegin();
	// The limit is tested first because the character at it may not be there to read; callers have
	// to keep it within the text. The result is a mere candidate, and equal to the limit if there
	// is none.
	while (position < limit && !isSign(text[position - begin]) &&
	       !mayBegin({TLexicalSegmentKind::Punctuator}, position))
		++position;
	return position;
}

template <class TTest>
CLexicalSegment* CLexicalStructure::findSign(int from, int to, TTest test) const
{
	// FindPositionOfSign reads the text up to this limit, so it has to be cut to the end of the
	// graph first.
	to = std::min(to, GetEnd());
	for (int position = from; (position = FindPositionOfSign(position, to)) < to; ++position) {
		if (CLexicalSegment* segment = findArc(GetOutgoing(position), test))
			return segment;
	}
	return nullptr;
}

template <class TTest>
CLexicalSegment* CLexicalStructure::findBackward(int from, int limit, TTest test) const
{
	// Looks at what ends at each position, from the given one downwards. The limit itself is not
	// looked at, but a segment that is found may begin before it.
	for (int position = from; position > std::max(limit, GetBegin()); --position) {
		if (CLexicalSegment* segment = findArc(GetIncoming(position), test))
			return segment;
	}
	return nullptr;
}

template <class TTest>
bool CLexicalStructure::hasSegment(int begin, int end, TTest test) const
{
	// Both ends have to fit: a segment that begins here and ends elsewhere does not count, however
	// well it passes the test.
	return findArc(GetOutgoing(begin), [end, test](const CLexicalSegment* segment) {
			   return segment->End == end && test(segment);
		   }) != nullptr;
}

static auto isOfKinds(CLexicalSegmentKindSet kinds)
{
	return [kinds](const CLexicalSegment* segment) { return kinds.Contains(segment->Kind); };
}
// The view is kept, not the characters, so the text has to live as long as the test is in use. The
// same holds for lemmas and for the sets below, which are kept by reference.
static auto hasText(std::u16string_view text)
{
	return [text](const CLexicalSegment* segment) { return segment->Text == text; };
}
static auto hasLemma(std::u16string_view lemma)
{
	return [lemma](const CLexicalSegment* segment) { return segment->Lemma == lemma; };
}
static auto consistsOf(const CUnicodeSet& characters)
{
	return [&characters](const CLexicalSegment* segment) { return characters.ContainsAll(segment->Text); };
}
// Unlike the test above, this one refuses a segment without text before it asks the set.
static auto hasTextOf(const CUnicodeSet& characters)
{
	return [&characters](const CLexicalSegment* segment) {
		return !segment->Text.empty() && characters.ContainsAll(segment->Text);
	};
}

CLexicalSegment* CLexicalStructure::FindSegmentOfKind(TLexicalSegmentKind kind, int from, int to) const
{
	return FindSegmentOfKinds({kind}, from, to);
}
CLexicalSegment* CLexicalStructure::FindSegmentOfKinds(CLexicalSegmentKindSet kinds, int from, int to) const
{
	// If no segment of these kinds was ever added, the range is made empty and nothing is
	// searched. The kinds of deleted segments are still recorded, so a position that looks
	// promising can turn out to have none, and the loop goes on behind it.
	to = allKinds.ContainsAny(kinds) ? std::min(to, GetEnd()) : from;
	for (int position = from; (position = FindPositionOfKinds(kinds, position, to)) < to; ++position) {
		if (CLexicalSegment* segment = findArc(GetOutgoing(position), isOfKinds(kinds)))
			return segment;
	}
	return nullptr;
}
CLexicalSegment* CLexicalStructure::FindSegmentWithText(std::u16string_view text, int from, int to) const
{
	// The search stops only where a sign stands in the text or a punctuator may begin, unless
	// there are alternative texts. It is meant for signs: a segment "and" is normally passed over,
	// because its first letter is no sign.
	return findSign(from, to, hasText(text));
}
CLexicalSegment* CLexicalStructure::FindSegmentOfCharacters(const CUnicodeSet& characters, int from, int to) const
{
	return findSign(from, to, hasTextOf(characters));
}
CLexicalSegment* CLexicalStructure::FindSegmentWithTextBackward(std::u16string_view text, int from, int limit) const
{
	return findBackward(from, limit, hasText(text));
}

bool CLexicalStructure::HasSegmentOfKind(TLexicalSegmentKind kind, int begin, int end) const
{
	return HasSegmentOfKinds({kind}, begin, end);
}
bool CLexicalStructure::HasSegmentOfKinds(CLexicalSegmentKindSet kinds, int begin, int end) const
{
	// The recorded kinds rule out most positions without a look at the arcs. The second test is
	// still needed, since the record outlasts a deletion and says nothing about where a segment
	// ends.
	return mayBegin(kinds, begin) && hasSegment(begin, end, isOfKinds(kinds));
}
bool CLexicalStructure::HasOutgoingSegmentOfKind(TLexicalSegmentKind kind, int position) const
{
	return HasOutgoingSegmentOfKinds({kind}, position);
}
bool CLexicalStructure::HasOutgoingSegmentOfKinds(CLexicalSegmentKindSet kinds, int position) const
{
	return mayBegin(kinds, position) && findArc(GetOutgoing(position), isOfKinds(kinds)) != nullptr;
}
bool CLexicalStructure::HasIncomingSegmentOfKinds(CLexicalSegmentKindSet kinds, int position) const
{
	// Kinds are recorded by the begin of a segment, so there is no shortcut for those that end
	// here.
	return findArc(GetIncoming(position), isOfKinds(kinds)) != nullptr;
}
bool CLexicalStructure::HasIncomingSpace(int position) const
{
	return HasIncomingSegmentOfKinds(SpaceSegmentKinds, position);
}
bool CLexicalStructure::HasParallelSegmentOfKinds(CLexicalSegmentKindSet kinds, const CLexicalSegment& segment) const
{
	return hasSegment(segment.Begin, segment.End, [kinds, &segment](const CLexicalSegment* other) {
		// The segment itself is told apart by its address, so another one of the same kind and
		// span counts as parallel.
		return other != &segment && kinds.Contains(other->Kind);
	});
}
bool CLexicalStructure::HasFullStopSegment(int begin, int end) const { return hasSegment(begin, end, hasText(u".")); }
bool CLexicalStructure::HasSegmentOfCharacters(const CUnicodeSet& characters, int begin, int end) const
{
	return hasSegment(begin, end, consistsOf(characters));
}
bool CLexicalStructure::HasSegmentWithLemma(std::u16string_view lemma, int begin, int end) const
{
	return hasSegment(begin, end, hasLemma(lemma));
}
bool CLexicalStructure::HasOutgoingSegmentWithText(std::u16string_view text, int position) const
{
	return findArc(GetOutgoing(position), hasText(text)) != nullptr;
}

bool CLexicalStructure::HasWordInRange(int begin, int end, TWords words) const
{
	const CUnicodeSet& alphabet = Languages::GetAlphabet(Language);
	const auto isWritten = [&alphabet](char16_t character) {
		return alphabet.Contains(character) || IsUnicodeSpace(character);
	};
	// A word counts if it ends within the range and has lexemes. If words asks for letters as
	// well, one without lexemes is enough too, provided its text has nothing but letters of the
	// alphabet and blanks; an empty text passes that test.
	return findForward(begin, end, [&](const CLexicalSegment* segment) {
			   return DictionaryWordSegmentKinds.Contains(segment->Kind) && segment->End <= end &&
		              (!segment->Lexemes.empty() ||
		               (words == TWords::WithLexemesOrLetters &&
		                std::all_of(segment->Text.begin(), segment->Text.end(), isWritten)));
		   }) != nullptr;
}

bool CLexicalStructure::IsCrossed(int position) const
{
	// Nothing begins inside of what is longer.
	constexpr int maxLength = 2000;
	const auto endsBehind = [position](const CLexicalSegment* segment) { return segment->End > position; };
	// The search starts at the first position from where the longest segment could still reach
	// across. For position 50 and a longest length of 10 that is 41, because a segment that begins
	// at 40 ends at 50 and does not cross it. A length recorded for a deleted segment merely makes
	// the search wider.
	for (int begin = std::max(position - std::min(longestSegment, maxLength) + 1, GetBegin()); begin < position;
	     ++begin) {
		if (findArc(GetOutgoing(begin), endsBehind) != nullptr)
			return true;
	}
	return false;
}

// A segment crosses if one of its ends lies strictly inside and the other outside. For the span 4
// to 8 these are 2-6 and 6-10, but not 5-7, which lies within, nor 2-10, which covers it all.
bool CLexicalStructure::IsSpanCrossed(int begin, int end) const
{
	for (int position = begin + 1; position < end; ++position) {
		if (findArc(GetIncoming(position),
		            [begin](const CLexicalSegment* segment) { return segment->Begin < begin; }) ||
		    findArc(GetOutgoing(position), [end](const CLexicalSegment* segment) { return segment->End > end; }))
			return true;
	}
	return false;
}

int CLexicalStructure::SkipForwardOverKinds(CLexicalSegmentKindSet kinds, int position, int limit) const
{
	// The limit only keeps further steps from starting, so the last segment may lead behind it and
	// the result can be greater than the limit. If nothing fits at the first position, that
	// position is returned.
	while (position < std::min(GetEnd(), limit) && mayBegin(kinds, position)) {
		const CLexicalSegment* segment = findArc(GetOutgoing(position), isOfKinds(kinds));
		if (segment == nullptr)
			break;
		position = segment->End;
	}
	return position;
}

int CLexicalStructure::SkipBackwardOverKinds(CLexicalSegmentKindSet kinds, int position, int limit) const
{
	// The mirror image: the result can be smaller than the limit. Each step follows the first
	// fitting segment in the list, not the longest.
	while (position > std::max(GetBegin(), limit)) {
		const CLexicalSegment* segment = findArc(GetIncoming(position), isOfKinds(kinds));
		if (segment == nullptr)
			break;
		position = segment->Begin;
	}
	return position;
}

int CLexicalStructure::CountSegmentsOfKinds(CLexicalSegmentKindSet kinds, int from, int to) const
{
	return CountLongestArcs(*this, from, to, [kinds](const CLexicalSegment& arc) { return kinds.Contains(arc.Kind); });
}
