/*
 * Joins text across full stops, mail separators, telephone codes and degree signs into longer
 * segments. Each step scans the positions noted for its clues, looks at the segments that end or
 * begin beside them and, if the surroundings fit, has one segment added over the whole span. The
 * structure is the only state that the steps pass on: a mail address needs a domain that already
 * carries the URL lemma, such as the dotted merge gives. Whether the parts go depends on how
 * certain the pattern is. Ends are kept as plain positions, because segments may be gone after a
 * merge.
 */
#include "lexical/analysis/LexicalExpressionMerger.h"

namespace ExpressionMerging {

// --- Full stops: "a.b", "II.3", "cats.example"

static bool mayStandAtDot(const CSegment& segment)
{
	return segment.Kind == TKind::Emergency || IsExpressionOperand(segment);
}

// Goes by the lemma and not by the kind, so a Roman number counts whatever kind of segment holds
// it.
static bool mayNumberItems(const CSegment& segment)
{
	return segment.Lemma == LexicalClassNumber || segment.Lemma == LexicalClassRomanNumber;
}

static bool mayBeInDomain(const CSegment& segment)
{
	return segment.Kind == TKind::Acronym || isUnknown(segment) || segment.Lemma == LexicalClassURL;
}

static std::u16string_view chooseDottedClass(const CSegment& left, const CSegment& right)
{
	// This test comes first, so two sides that would pass both tests become an address. Otherwise
	// "II.3" is an enumeration, and a mixed pair such as a name and a number is a plain
	// expression.
	if (mayBeInDomain(left) && mayBeInDomain(right))
		return LexicalClassURL;
	return mayNumberItems(left) && mayNumberItems(right) ? LexicalClassEnumeration : LexicalClassExpression;
}

void CLexicalExpressionMerger::mergeByDot()
{
	scan({TClue::FullStop}, [this](int position) {
		// The clue tells what once began here, so the dot is looked up again and may be gone.
		if (const CSegment* dot = FirstOf(outgoing(position), withText(u".")))
			MergeByDot(*dot);
	});
}

void CLexicalExpressionMerger::MergeByDot(const CSegment& dot)
{
	// Not const, because an address on the left may be deleted at the end.
	CSegment* const left = LongestOf(incoming(dot.Begin), mayStandAtDot);
	if (left == nullptr)
		return;
	// A dictionary word that includes the dot, such as "etc.", keeps it. The span must exceed two
	// characters, so a single letter with its dot isn't checked: "a." has length 2 and goes on.
	const bool isAbbreviation =
		dot.End - left->Begin > 2 && structure.HasSegmentOfKinds(DictionaryWordSegmentKinds, left->Begin, dot.End);
	if (isAbbreviation)
		return;
	// A reading that isn't rare wins over a rare one, even a longer one. The length decides only
	// between equals.
	const CSegment* const right = BestOf(outgoing(dot.End), mayStandAtDot, [](const CSegment& segment) {
		return std::pair(!segment.IsRare, segment.End);
	});
	if (right == nullptr) {
		// With nothing to the right, the dot is taken in only by a number that has a dot already:
		// "1.2" grows to "1.2.", while "2" before a dot stays as it is, since that may just end a
		// sentence.
		if (mayNumberItems(*left) && left->Text.find(dot.Text) != left->Text.npos)
			AddExpressionSegment(LexicalClassEnumeration, beginOf(*left), endOf(dot));
		return;
	}
	// Where a segment of such a kind already covers both sides, as a number may cover "3.14",
	// another reading would add nothing.
	constexpr CLexicalSegmentKindSet wholes = {TKind::Number, TKind::Acronym, TKind::Initials, TKind::Expression};
	if (structure.HasSegmentOfKinds(wholes, left->Begin, right->End) || isInitialBeforeName(*left, *right))
		return;

	const bool isMerged = AddExpressionSegment(chooseDottedClass(*left, *right), beginOf(*left), endOf(*right));
	// What follows concerns only a shorter address on the left, such as "cats.example" when
	// another dot and name come after it.
	if (left->Lemma != LexicalClassURL)
		return;
	// An address doesn't end before a dot that something follows. But its text must keep a reading.
	const auto isBeside = [left](const CSegment& segment) { return &segment != left && segment.End <= left->End; };
	// After a merge the longer segment covers the text. If the dictionary refused it, the left
	// address goes only when other segments lead from its begin to its end, or else its text would
	// be left without a path.
	if (isMerged || FollowSegments(structure, left->Begin, isBeside) == left->End)
		structure.DeleteSegmentWithDeadEnds(left);
}

bool CLexicalExpressionMerger::isInitialBeforeName(const CSegment& left, const CSegment& right) const
{
	using Morphology::WCT_Proper;
	// Looks at the other readings over the same stretch as the right side too, since the chosen
	// one needn't be the one that is a name.
	const auto isName = [&right](const CSegment& segment) {
		const bool mayBeName = segment.Kind == TKind::Emergency ||
		                       (isDictionaryWord(segment) && segment.ClassifyingCaseTypes.Contains(WCT_Proper));
		return segment.End == right.End &&
		       (segment.Kind == TKind::PersonalName || (mayBeName && segment.CaseTypes.Contains(WCT_Proper)));
	};
	// Initials must reach from the left side up to the name, with the dot included. Then "J." and
	// the name behind it stay apart instead of becoming a dotted expression.
	return structure.HasSegmentOfKind(TKind::Initials, left.Begin, right.Begin) &&
	       FirstOf(outgoing(right.Begin), isName) != nullptr;
}

// --- Mail addresses: "me@cats.example", "me (at) cats.example"

void CLexicalExpressionMerger::mergeEmails()
{
	if (!allClues.Contains(TClue::Address))
		return;
	// The sign is certain enough to delete the parts. The word may also be ordinary text, so its
	// parts stay as an alternative.
	MergeEmails(MailSign, TParts::Delete);
	MergeEmails(MailWord, TParts::Keep);
}

void CLexicalExpressionMerger::MergeEmails(std::u16string_view separator, TParts parts)
{
	// The answers steer the scan: the position itself means to go on with the next one, and an end
	// skips what has been handled.
	scan({TClue::MailSeparator}, [&](int position) {
		const CSegment* const sign = FirstOf(outgoing(position), withText(separator));
		if (sign == nullptr)
			return position;
		const CSpan middle = includeBrackets(*sign);
		// Spaces around the separator are allowed, but what follows must already be one segment
		// with the URL lemma.
		const CSegment* const domain = LongestOf(outgoing(skipSpaces(middle.End)), withLemma(LexicalClassURL));
		if (domain == nullptr)
			return sign->End;
		// Read before the merge, which may delete the domain.
		const int end = domain->End;
		if (const CSegment* first = findLocalPart(skipSpacesBack(middle.Begin)))
			MergeSegments(*first, *domain, LexicalClassURL, parts);
		return end;
	});
}

// Widens the span only if the brackets touch the separator and belong together: "(at)" is taken
// whole, while "(at]" and "( at )" leave the separator alone.
auto CLexicalExpressionMerger::includeBrackets(const CSegment& separator) const -> CSpan
{
	CSpan span = {separator.Begin, separator.End};
	for (const CSegment* opening : incoming(separator.Begin)) {
		const std::size_t pair = indexAmong(OpeningBrackets, *opening);
		if (pair == OpeningBrackets.npos || opening->IsOverlay())
			continue;
		if (const CSegment* closing = FirstOf(outgoing(span.End), withText(ClosingBrackets.substr(pair, 1))))
			span = {opening->Begin, closing->End};
	}
	return span;
}

// The first segment of the name that ends at a position.
const CSegment* CLexicalExpressionMerger::findLocalPart(int end) const
{
	int begin = end;
	// Walks back segment by segment while the text consists of mail characters. For "a.b" before
	// the sign, begin goes from 3 to 2, 1 and 0, or straight to 0 if one segment covers it. Beyond
	// MaxExpressionLength there is no address.
	while (const CSegment* part = FirstOf(incoming(begin), madeOf(EmailChars))) {
		begin = part->Begin;
		if (end - begin > MaxExpressionLength)
			return nullptr;
	}
	// If the walk found nothing, begin equals end and no segment fits between them, so the answer
	// is none.
	return FirstOf(outgoing(begin), [end](const CSegment& segment) {
		return segment.End <= end &&
		       (isDictionaryWord(segment) || segment.Kind == TKind::Emergency || segment.Lemma == LexicalClassURL);
	});
}

// --- Telephone numbers: "+1 (555) 123-4567 x89"

static const CUnicodeSet PhoneCharacters =
	LettersSets::DecimalNumerals | LettersSets::SpaceSeparators | LettersSets::DashPunctuationMarks | u"/\\";

// A times letter with one to four digits: "x89" has size 3 and fits, "x12345" has size 6 and
// doesn't.
static bool isPhoneExtension(const CSegment& segment)
{
	const std::u16string_view text = segment.Text;
	return text.size() >= 2 && text.size() <= 5 && TimesLetters.find(text[0]) != TimesLetters.npos &&
	       LettersSets::DecimalNumerals.ContainsAll(text.substr(1));
}

// A number of such characters, perhaps behind a plus.
static auto isPhoneCodeOf(const CUnicodeSet& characters)
{
	// The matcher keeps a reference to the set, so the set must outlive it. The comparison with
	// the plus gives 0 or 1 and so skips just a leading plus: of "+1" only "1" is checked.
	return [&characters](const CSegment& segment) {
		const std::u16string_view text = segment.Text;
		return isNumberInDigits(segment) && !text.empty() && characters.ContainsAll(text.substr(text[0] == u'+'));
	};
}

void CLexicalExpressionMerger::mergePhoneNumbers()
{
	scan({TClue::Number}, [this](int position) {
		constexpr int minBodyLength = 5;
		// The length counts separators as well: "123-4567" has 8 characters. Shorter numbers are
		// left to be codes of a body that follows.
		const CSegment* const body = LongestOf(outgoing(position), isNumberInDigits);
		const bool isBody = body != nullptr && lengthOf(*body) >= minBodyLength && madeOf(PhoneCharacters)(*body);
		return isBody ? mergePhoneNumber(*body) : position;
	});
}

// Only a code or an extension tells it from other numbers. Answers where the scan goes on.
int CLexicalExpressionMerger::mergePhoneNumber(const CSegment& body)
{
	// In "+1 (555) 123-4567 x89" the body spans 9 to 17. The bracketed code moves the begin to 3,
	// the country code moves it to 0, and the extension moves the end to 21.
	std::optional<CPhoneCode> code = ExtendPhoneNumberBackward(body.Begin);
	if (!code)
		code = ExtendPhoneNumberByBracketedCode(body.Begin);
	// A code with a plus is complete. Otherwise a country code is sought in front of what has been
	// found, and replaces it, as it begins further left.
	if (!code || !code->HasPlus) {
		if (const std::optional<CPhoneCode> country = findCountryCode(code ? code->Begin : body.Begin))
			code = country;
	}
	const CSegment* const extension = FirstOf(outgoing(skipSpaces(body.End)), isPhoneExtension);
	if (!code && extension == nullptr)
		return body.Begin;
	// Kept as a number, because the merge deletes parts and the scan still needs the position.
	const int end = extension != nullptr ? extension->End : body.End;
	AddExpressionSegment(LexicalClassPhoneNumber, beginAt(code ? code->Begin : body.Begin), endAt(end), TParts::Delete);
	return end;
}

// Takes a code in front of the body, bare or in brackets, with spaces allowed between. A closing
// bracket without its opening one before the digits means that there is no code.
auto CLexicalExpressionMerger::ExtendPhoneNumberBackward(int begin) const -> std::optional<CPhoneCode>
{
	const int before = skipSpacesBack(begin);
	const CSegment* const closing = FirstOf(incoming(before), withText(u")"));
	const int codeEnd = closing != nullptr ? skipSpacesBack(closing->Begin) : before;
	const CSegment* const code = LongestOf(incoming(codeEnd), isPhoneCodeOf(DigitsAndSpaces));
	if (code == nullptr)
		return std::nullopt;
	const CSegment* const first =
		closing != nullptr ? FirstOf(incoming(skipSpacesBack(code->Begin)), withText(u"(")) : code;
	if (first == nullptr)
		return std::nullopt;
	return CPhoneCode{first->Begin, code->Text[0] == u'+'};
}

// At the begin of a line "(555)" is read as the mark of an item.
auto CLexicalExpressionMerger::ExtendPhoneNumberByBracketedCode(int begin) const -> std::optional<CPhoneCode>
{
	const CSegment* const code = LongestOf(incoming(begin), [](const CSegment& segment) {
		const std::u16string_view text = segment.Text;
		// The size is checked before the brackets are cut off: "(555)" leaves "555", and "()" is
		// refused. HasPlus stays false, so the caller still looks for a country code.
		return segment.Lemma == LexicalClassEnumeration && text.size() > 2 && text.front() == u'(' &&
		       text.back() == u')' && LettersSets::DecimalNumerals.ContainsAll(text.substr(1, text.size() - 2));
	});
	return code != nullptr ? std::optional(CPhoneCode{code->Begin}) : std::nullopt;
}

// Digits, a plus, or both.
auto CLexicalExpressionMerger::findCountryCode(int begin) const -> std::optional<CPhoneCode>
{
	const CSegment* const digits =
		LongestOf(incoming(skipSpacesBack(begin)), isPhoneCodeOf(LettersSets::DecimalNumerals));
	if (digits != nullptr && digits->Text[0] == u'+')
		return CPhoneCode{digits->Begin, true};
	// The plus may be a segment of its own, before the digits or directly before the code, as in
	// "+(555)". Digits without a plus are the last choice.
	const int plusEnd = skipSpacesBack(digits != nullptr ? digits->Begin : begin);
	if (const CSegment* plus = FirstOf(incoming(plusEnd), withText(u"+")))
		return CPhoneCode{plus->Begin, true};
	return digits != nullptr ? std::optional(CPhoneCode{digits->Begin}) : std::nullopt;
}

// --- Coordinates: 55° 45' 21"N

bool CLexicalExpressionMerger::hasSignsAt(int position, const CUnicodeSet& signs, int length) const
{
	return FirstOf(outgoing(position), [&](const CSegment& segment) {
			   return lengthOf(segment) == length && madeOf(signs)(segment);
		   }) != nullptr;
}

bool CLexicalExpressionMerger::FollowNumberChain(int& position) const
{
	// Moves the caller's position to the end of the chain and answers whether there was any. The
	// old position is kept for this comparison.
	const int begin = std::exchange(position, FollowSegments(structure, position, madeOf(DecimalMarks)));
	return position > begin;
}

void CLexicalExpressionMerger::mergeGeoCoords()
{
	if (!allClues.Contains(TClue::Degree))
		return;
	scan({TClue::Number, TClue::Acronym}, [this](int position) {
		for (const CSegment* degrees : outgoing(position)) {
			const std::optional<int> degreesEnd = findDegreesEnd(*degrees);
			if (!degreesEnd)
				continue;
			const CCoordinateEnd end = findCoordinateEnd(*degreesEnd);
			if (end.Position <= position)
				break;
			// The degree sign may have been found inside of a segment. Where no segment ends, an
			// expression can't end either, so another reading is tried.
			if (end.Position == structure.GetEnd() || incoming(end.Position).empty())
				continue;
			// Minutes make it certain, so only then do the parts go. The visit returns right
			// afterwards, as the merge may change the list that this loop walks through.
			AddExpressionSegment(LexicalClassExpression, beginAt(findCoordinateBegin(position, end.HasDirection)),
			                     endAt(end.Position), deletePartsIf(end.HasMinutes));
			return end.Position;
		}
		return position;
	});
}

// Behind the sign, which stands in the segment or follows it.
std::optional<int> CLexicalExpressionMerger::findDegreesEnd(const CSegment& degrees) const
{
	if (degrees.Kind != TKind::Number && degrees.Kind != TKind::Acronym)
		return std::nullopt;
	// Tries each character of the segment: for "55°" at 0 the sign is found before position 3.
	// Only if there is none inside may a segment of one sign follow.
	for (int end = degrees.Begin + 1; end <= degrees.End; ++end) {
		if (DegreeSigns.Contains(structure.GetCharacterBefore(end)))
			return end;
	}
	return hasSignsAt(degrees.End, DegreeSigns) ? std::optional(degrees.End + 1) : std::nullopt;
}

auto CLexicalExpressionMerger::findCoordinateEnd(int degreesEnd) const -> CCoordinateEnd
{
	// In 55° 45' 21"N the degrees end at 3, the number of the minutes at 6, the seconds at 11 and
	// the direction at 12. Without a number and its minute sign, the coordinate ends behind the
	// degrees.
	int minutesEnd = skipSpaces(degreesEnd);
	if (!FollowNumberChain(minutesEnd) || !hasSignsAt(minutesEnd, MinuteSigns))
		return {degreesEnd};
	const int end = skipSeconds(skipSpaces(minutesEnd + 1));
	const bool hasDirection = hasSignsAt(end, CompassLetters);
	// Without a direction the end goes back over spaces that were skipped in search of seconds, so
	// the expression doesn't end in a blank.
	return {hasDirection ? end + 1 : skipSpacesBack(end), true, hasDirection};
}

// A number without its sign is no seconds.
int CLexicalExpressionMerger::skipSeconds(int position) const
{
	int end = position;
	if (!FollowNumberChain(end))
		return position;
	if (const CSegment* sign = FirstOf(outgoing(end), madeOf(SecondSigns)))
		return sign->End;
	// Two minute signs stand for the sign of seconds, whether they are one segment of length 2 or
	// two segments in a row.
	const bool hasTwoPrimes =
		hasSignsAt(end, MinuteSigns, 2) || (hasSignsAt(end, MinuteSigns) && hasSignsAt(end + 1, MinuteSigns));
	return hasTwoPrimes ? end + 2 : position;
}

int CLexicalExpressionMerger::findCoordinateBegin(int degreesBegin, bool hasDirection) const
{
	// A sign belongs to the degrees only at the begin of the structure or behind spacing or
	// punctuation; after an operand it is an operator. A compass letter in front counts only if
	// none stands behind, so a coordinate never takes two.
	const CSegment* const prefix = FirstOf(incoming(degreesBegin), [&](const CSegment& segment) {
		if (oneOf(u"-+")(segment))
			return segment.Begin == structure.GetBegin() ||
			       structure.HasIncomingSegmentOfKinds(SpacingAndPunctuatorSegmentKinds, segment.Begin);
		return !hasDirection && lengthOf(segment) == 1 && madeOf(CompassLetters)(segment);
	});
	return prefix != nullptr ? prefix->Begin : degreesBegin;
}

} // namespace ExpressionMerging
