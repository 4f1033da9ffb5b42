/*
 * Finds the marks that begin list items and adds them as enumeration segments. AddSegments tries
 * stretches marked by the document first, then marks that are clear at the begin of a line, then
 * the general patterns for bullets, letters, numbers and Roman numbers; the first success decides.
 * A place at the begin of a line or behind another mark loosens the patterns and lets the mark
 * displace other readings. These tests look at segments that end at the position, so the text
 * before it has to be read already.
 */
#include "lexical/models/EnumerationModel.h"

#include "foundation/Constants.h"
#include "lexical/models/RomanNumberModel.h"
#include "lexical/models/TextCharacters.h"

using namespace Languages;

// No marker is longer, and none stands farther from the begin of its line.
static constexpr int MaxLength = 100;

// The set bounds the scan in findNumber: the first character outside it ends a possible number.
CEnumerationModel::CEnumerationModel(CPtr<const CContext> context)
	: CLexicalModel(TLexicalSegmentKind::Enumeration, std::move(context)),
	  MarkerCharacters(GetDigits(GetLanguage()) | GetNumberSeparators(GetLanguage()) | ClosingBrackets | u",:'")
{
}

void CEnumerationModel::addEnumeration(int begin, int length, CLexicalStructure& structure) const
{
	AddSimpleSegment(begin, length, structure.GetText(begin, begin + length), LexicalClassEnumeration, structure,
	                 TRarity::Plain);
}

// Nothing but spaces may stand between the begin of a line and a marker. A tab begins a column, which is as good.
static bool isAtLineStart(const CLexicalStructure& structure, int position)
{
	// The walk goes back over space segments one by one and gives up once it is more than
	// MaxLength characters away. Reaching the begin of the structure counts as the begin of a
	// line.
	const int farthest = position - MaxLength;
	while (position > structure.GetBegin()) {
		if (position < farthest)
			return false;
		const CLexicalStructure::CArcs& before = structure.GetIncoming(position);
		if (before.empty())
			return false;
		// Where several segments end here, the first one decides.
		const CLexicalSegment& segment = *before[0];
		if (segment.Kind != TLexicalSegmentKind::Space)
			return segment.Kind == TLexicalSegmentKind::Paragraph || segment.Kind == TLexicalSegmentKind::LineBreak;
		if (segment.Text.find(u'\t') != segment.Text.npos)
			return true;
		position = segment.Begin;
	}
	return true;
}

static bool isBracketPair(std::u16string_view text)
{
	// The two bracket strings are parallel: the opening bracket at an index belongs to the closing
	// one at the same index. Three characters are the least, so an empty pair does not count.
	const std::size_t bracket = text.size() >= 3 ? OpeningBrackets.find(text.front()) : OpeningBrackets.npos;
	return bracket != OpeningBrackets.npos && text.back() == ClosingBrackets[bracket];
}

// "(see a)": the bracket belongs to one that was opened not far before.
static bool closesBracketBefore(std::u16string_view text, std::size_t index)
{
	constexpr std::size_t maxDistance = 50;
	const std::size_t first = index > maxDistance ? index - maxDistance : 0;
	// The stretch includes the first character of the marker but not its closing bracket. In "(see
	// a)" the marker "a)" starts at index 5, the stretch is "(see a", and its last bracket is an
	// opening one, so the marker is refused.
	const std::u16string_view near = text.substr(first, index - first + 1);
	const std::size_t bracket = near.find_last_of(u"()");
	return bracket != near.npos && near[bracket] == u'(';
}

void CEnumerationModel::AddSegments(int position, CLexicalStructure& structure)
{
	if (addMarkedStretch(position, structure))
		return;
	const std::u16string_view text = structure.GetText(position, position + structure.GetFreeLength(position));
	// A mark cannot begin in the middle of a word.
	if (text.empty() || (position > structure.GetBegin() && !IsWordSeparator(structure.GetCharacterBefore(position))))
		return;
	const bool isLineStart = isAtLineStart(structure, position);
	if (isLineStart && addLineMarker(position, text, structure))
		return;

	bool isListPlace = isLineStart, followsColon = false;
	// Spaces are skipped to find what precedes the mark. The result counts only if exactly one
	// segment ends there, as several would be competing readings. Behind a first mark, as in "1.
	// a)", the second one is at a list place, too.
	const auto& before = structure.GetIncoming(
		structure.SkipBackwardOverKinds({TLexicalSegmentKind::Space}, position, position - MaxLength));
	if (before.size() == 1) {
		isListPlace |= before[0]->Kind == TLexicalSegmentKind::Enumeration;
		followsColon = before[0]->Text == u";" || before[0]->Text == u":";
	}

	const int length = findMarker(text.substr(0, MaxLength), isListPlace);
	const std::u16string_view marker = text.substr(0, length);
	// A lone closing bracket may belong to the running text, so it is checked against the text
	// before; a mark with both of its brackets needs no such check.
	if (length == 0 || (marker.back() == u')' && !isBracketPair(marker) &&
	                    closesBracketBefore(structure.GetText(), position - structure.GetBegin())))
		return;
	// Other readings go only where a list is likely; elsewhere the mark is added beside them. The
	// removal has to come first, or it could take the new segment as well.
	if (isListPlace || (followsColon && isBracketPair(marker)))
		structure.DeleteSegmentsInside(position, position + length);
	addEnumeration(position, length, structure);
}

// What the document itself marks.
bool CEnumerationModel::addMarkedStretch(int position, CLexicalStructure& structure) const
{
	const CEngineTextWithFormatting::CRanges& ranges = structure.AnalysedText.EnumerationRanges;
	const int index = position - structure.GetBegin();
	const int range = FindRange(ranges, index);
	// A marked range is used once, at its first character; positions further inside it take the
	// ordinary way.
	if (range < 0 || ranges[range].Begin != index)
		return false;
	const std::u16string_view text = structure.GetText().substr(index, ranges[range].End - index);
	// The mark ends before a paragraph separator even if the range goes on. A range that starts
	// with one has length 0 and is left to the other rules.
	const int length = static_cast<int>(std::min(text.find(ParagraphSeparatorText), text.size()));
	if (length == 0)
		return false;
	structure.DeleteSegmentsInside(position, position + length);
	addEnumeration(position, length, structure);
	return true;
}

// Markers that are clear at the begin of a line only.
bool CEnumerationModel::addLineMarker(int position, std::u16string_view text, CLexicalStructure& structure) const
{
	if (text.front() == u'*') {
		const int length = static_cast<int>(std::min(text.find_first_not_of(u'*'), text.size()));
		// A copy again, since detaching changes the list. Readings that end exactly where the
		// asterisks end are replaced, while shorter and longer ones stay.
		const CLexicalStructure::CArcs others = structure.GetOutgoing(position);
		for (CLexicalSegment* other : others) {
			if (other->End == position + length)
				structure.DetachSegment(other);
		}
		addEnumeration(position, length, structure);
		return true;
	}
	// How symbol fonts draw bullets.
	if (text.size() > 3 && text[1] == u'\t' && (text[0] == u'o' || text[0] == u'î')) {
		addEnumeration(position, 1, structure);
		return true;
	}
	if (text.size() < 2 || text[1] != u'.' || !isLetter(text[0]))
		return false;
	// A letter that is also a Roman number loses its other readings here, except in German. For
	// other letters the mark is added beside what is there.
	if (IsRomanNumber(text.substr(0, 1)) && !Context->IsLanguage({PL_German}))
		structure.DeleteSegmentsInside(position, position + 2);
	addEnumeration(position, 2, structure);
	return true;
}

// The first kind that matches wins, not the longest. "i)" is therefore taken by findLetter and
// never reaches the Roman numbers. The text must not be empty, because the first character is read
// without a check.
int CEnumerationModel::findMarker(std::u16string_view text, bool isListPlace) const
{
	if (const int length = findBullet(text, isListPlace))
		return length;
	if (const int length = findLetter(text))
		return length;
	if (const int length = findNumber(text, isListPlace))
		return length;
	return findRomanNumber(text, isListPlace);
}

// The same bullet may be repeated, with spaces between.
int CEnumerationModel::findBullet(std::u16string_view text, bool isListPlace) const
{
	const char16_t bullet = text.front();
	// A sign that is no bullet may still open a bracket around one, which makes a mark of three
	// characters.
	if (!Context->IsListMarkerSymbol(bullet))
		return text.size() >= 3 && Context->IsListMarkerSymbol(text[1]) && isBracketPair(text.substr(0, 3)) ? 3 : 0;
	// Signs in MarkerChars are too common in running text to count outside a list place.
	if (!isListPlace && MarkerChars.Contains(bullet))
		return 0;
	int length = 0;
	// The length moves on only at a bullet, so blanks behind the last one stay outside: "• • x"
	// gives 3. A tab ends the mark, as does another character.
	for (std::size_t i = 0; i < text.size() && (text[i] == bullet || (IsBlank(text[i]) && text[i] != u'\t')); ++i) {
		if (text[i] == bullet)
			length = static_cast<int>(i) + 1;
	}
	return length;
}

bool CEnumerationModel::isLetter(char16_t character) const
{
	return LatinLetters.Contains(character) || GetAlphabet(GetLanguage()).Contains(character);
}

int CEnumerationModel::findLetter(std::u16string_view text) const
{
	if (text.size() >= 2 && isLetter(text[0]) && (text[1] == u')' || text[1] == u':'))
		return 2;
	return text.size() >= 3 && text[0] == u'(' && isLetter(text[1]) && text[2] == u')' ? 3 : 0;
}

static bool endsWord(std::u16string_view text, std::size_t index) { return index >= text.size() || IsGap(text[index]); }

// In running text a number with a full stop is an item only if a small letter goes on behind it.
static bool continuesWithSmallLetter(std::u16string_view text)
{
	// A tab is not skipped, so a number followed by a tab does not continue with a small letter.
	const auto next = std::ranges::find_if_not(text, [](char16_t c) { return IsBlank(c) && c != u'\t'; });
	return next != text.end() && LettersSets::LowercaseLetters.Contains(*next);
}

CEnumerationModel::TCore CEnumerationModel::classifyCore(std::u16string_view core, bool isClosed) const
{
	// Wrong ends the scan in findNumber, while NoNumber lets it look for a later end. "2.1" is a
	// number because of its full stop and "12" because it is short; "123" is one only in brackets,
	// and "1995" is none at all. An apostrophe is accepted just in last place and inside brackets.
	if (core.empty())
		return TCore::NoNumber;
	const bool hasApostrophe = core.back() == u'\'';
	bool hasDigit = false, hasFullStop = false;
	for (const char16_t character : core.substr(0, core.size() - hasApostrophe)) {
		const bool isDigit = GetDigits(GetLanguage()).Contains(character);
		if (!isDigit && character != u'.')
			return TCore::Wrong;
		hasDigit |= isDigit;
		hasFullStop |= character == u'.';
	}
	const bool isShort = core.size() <= 2 || (core.size() == 3 && isClosed);
	return hasDigit && (isClosed || !hasApostrophe) && (hasFullStop || isShort) ? TCore::Number : TCore::NoNumber;
}

int CEnumerationModel::findNumber(std::u16string_view text, bool isListPlace) const
{
	const std::size_t bracket = OpeningBrackets.find(text.front());
	const bool isOpen = bracket != OpeningBrackets.npos;
	int length = 0;
	for (std::size_t i = isOpen; i < text.size(); ++i) {
		const char16_t character = text[i];
		if (endsWord(text, i) || !MarkerCharacters.Contains(character))
			break;
		// In brackets only the matching closing one ends the mark. Without them, an end mark has
		// to be followed by a gap or the end of the text, so the first full stop of "2.1." is
		// passed over and the second gives length 4.
		const bool isEnd = isOpen
		                       ? character == ClosingBrackets[bracket]
		                       : endsWord(text, i + 1) && EnumerationEndMarks.Contains(character) &&
		                             (character != u'.' || isListPlace || continuesWithSmallLetter(text.substr(i + 1)));
		if (!isEnd)
			continue;
		const TCore core = classifyCore(text.substr(isOpen, i - isOpen), isOpen);
		if (core == TCore::Wrong)
			break;
		// The scan goes on after a success, so the last fitting end counts.
		if (core == TCore::Number)
			length = static_cast<int>(i) + 1;
	}
	return length;
}

int CEnumerationModel::findRomanNumber(std::u16string_view text, bool isListPlace) const
{
	const bool isOpen = text.front() == u'(';
	int length = 0;
	for (std::size_t i = isOpen; i < text.size() && !endsWord(text, i); ++i) {
		const char16_t character = text[i];
		const bool isEnd = character == u':' || character == u')' || (character == u'.' && isListPlace);
		// Used as a number: 1 leaves out the opening bracket, so the core of "(iv)" is "iv" and
		// the length 4. In the other cases the core starts at 0, as in "iv)".
		const std::size_t coreBegin = isOpen && character == u')' && i > 1;
		if (isEnd && IsRomanNumber(text.substr(coreBegin, i - coreBegin)))
			length = static_cast<int>(i) + 1;
		else if (!RomanNumberChars.Contains(character))
			break;
	}
	return length;
}
