/*
 * Turns line breaks, spaces, rows of signs, punctuators and operators into segments. At each
 * position the special cases are tried in a fixed order, and the first that fits ends the search;
 * only then are the dictionary's punctuators looked up, or any separator taken if there is no
 * dictionary. The constructor sorts the dictionary's forms by their first character, and text is
 * normalised before it is compared with them. Punctuators are kept as bits, so one segment can
 * stand for several with the same spelling. The last two functions compare spellings without
 * needing a model.
 */
#include "lexical/models/PunctuatorModel.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "foundation/Constants.h"
#include "lexical/models/TextCharacters.h"

static constexpr CWordSet BuiltInEmoticons({u":)", u";)", u"-)", u"=)", u"*)", u"%)", u"))", u")))", u":(", u";(",
                                            u"-(", u"=(", u"*(", u"%(", u"((", u"((("});

// Dictionaries write plain apostrophes and hyphens. A dash that a dictionary has of its own stays as it is.
static char16_t normalize(char16_t character, const CSemanticDictionary* dictionary)
{
	if (LettersSets::Accents.Contains(character))
		return u'\'';
	const bool isKnown = dictionary != nullptr && dictionary->SeparatorCharacters().Contains(character);
	return !isKnown && LongLineChars.Contains(character) ? u'-' : character;
}

CPunctuatorModel::CPunctuatorModel(CPtr<const CContext> context)
	: CLexicalModel(TLexicalSegmentKind::Punctuator, std::move(context))
{
	if (GetDictionary() == nullptr)
		return;
	for (const CPunctuator* punctuator : GetDictionary()->Punctuators()) {
		// The empty punctuator is not searched for by its forms; spaces and line breaks carry it,
		// through spacePunctuator.
		if (punctuator->IsVirtual() || punctuator->GetNumber() == GetDictionary()->Header().EmptyPunctuator)
			continue;
		const bool isEmoticon = punctuator->GetName() == EmoticonClassName;
		for (const char16_t* stored : punctuator->GetForms()) {
			const std::u16string_view form(stored);
			if (form.empty())
				continue;
			// The mark only matters for brackets that may belong to a phrase, so a dictionary
			// emoticon without one goes unmarked. The built-in forms are marked whichever
			// punctuator they belong to.
			const bool hasBracket = form.find_first_of(u"()") != std::u16string_view::npos;
			forms[form.front()].push_back(
				{form, punctuator->GetBit(), (isEmoticon && hasBracket) || BuiltInEmoticons.Contains(form)});
		}
	}
}

std::span<const CPunctuatorModel::CForm> CPunctuatorModel::findForms(char16_t first) const
{
	const auto place = forms.find(first);
	return place != forms.end() ? std::span<const CForm>(place->second) : std::span<const CForm>();
}

// Longer forms that merely begin with the character don't count. The answer is 0 if there are
// none.
std::uint32_t CPunctuatorModel::findPunctuatorsWritten(char16_t character) const
{
	std::uint32_t found = 0;
	for (const CForm& form : findForms(character)) {
		if (form.Text.size() == 1)
			found |= form.Punctuator;
	}
	return found;
}

std::uint32_t CPunctuatorModel::spacePunctuator() const
{
	return GetDictionary() != nullptr ? GetPunctuatorSet(GetDictionary()->Header().EmptyPunctuator) : 0;
}

CLexicalSegmentPtr CPunctuatorModel::makeSegment(const CPlace& place, TLexicalSegmentKind kind, int length,
                                                 std::u16string_view text, std::uint32_t punctuators) const
{
	auto segment = std::make_unique<CLexicalSegment>(kind, place.Position, place.Position + length);
	segment->Text = text;
	segment->Punctuators = punctuators;
	return segment;
}

void CPunctuatorModel::addSegment(const CPlace& place, TLexicalSegmentKind kind, int length,
                                  std::uint32_t punctuators) const
{
	place.Structure.AddSegment(makeSegment(place, kind, length, place.Text.substr(0, length), punctuators));
}

void CPunctuatorModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int length = structure.GetFreeLength(position);
	// The steps below read the first character, so there has to be one.
	if (length == 0)
		return;
	const CPlace place = {structure, position, structure.GetText(position, position + length)};
	// Each step answers whether it has dealt with the position. Rows of signs come before single
	// punctuators, or a line of dashes would be read dash by dash.
	if (addLineBreak(place) || addSpaces(place) || addSeparatorLine(place) || addDoubledApostrophe(place))
		return;
	if (GetDictionary() != nullptr)
		addDictionaryPunctuators(place);
	else
		addAnyPunctuator(place);
}

bool CPunctuatorModel::addLineBreak(const CPlace& place) const
{
	const char16_t character = place.Text.front();
	if (!IsLineBreak(character))
		return false;
	const bool endsParagraph = character == ParagraphSeparatorText.front();
	addSegment(place, endsParagraph ? TLexicalSegmentKind::Paragraph : TLexicalSegmentKind::LineBreak, 1,
	           spacePunctuator());
	return true;
}

bool CPunctuatorModel::addSpaces(const CPlace& place) const
{
	const char16_t character = place.Text.front();
	if (!IsBlank(character) && !InvisibleWordChars.Contains(character))
		return false;
	// Only repetitions of the same character are joined; a different blank begins a segment of its
	// own. When the run fills the text, the search finds nothing and the minimum gives the full
	// size.
	const std::size_t length = std::min(place.Text.find_first_not_of(character), place.Text.size());
	addSegment(place, TLexicalSegmentKind::Space, static_cast<int>(length), spacePunctuator());
	return true;
}

// A row of dashes, stars or the like, perhaps with blanks in it. Rows of different characters must be longer: they
// could be anything.
bool CPunctuatorModel::addSeparatorLine(const CPlace& place) const
{
	constexpr int minCount = 5, minMixedCount = 17;
	CLexicalStructure& structure = place.Structure;
	if (!PunctuatorRunChars.Contains(structure.GetExpandedCharacter(place.Position)))
		return false;

	const char16_t first = place.Text.front();
	int count = 1, length = 1;
	bool isUniform = true;
	for (std::size_t i = 1; i < place.Text.size(); ++i) {
		const char16_t character = place.Text[i];
		// Blanks neither count nor lengthen the line; the next sign takes them in. "- - - - -" has
		// count 5 and length 9, and blanks at its end stay outside.
		if (IsBlank(character))
			continue;
		if (!PunctuatorRunChars.Contains(character))
			break;
		if (first == u'.' && character != first) {
			// No line. But so many full stops are one by themselves: else each of them would look for the end.
			constexpr int certainCount = 500;
			if (count < certainCount)
				return false;
			break;
		}
		++count;
		length = static_cast<int>(i) + 1;
		isUniform &= character == first;
	}
	// Five equal signs are enough, so "*****" is a line, whereas a mixture needs seventeen.
	if (count < (isUniform ? minCount : minMixedCount))
		return false;

	const int end = place.Position + length;
	// Everything that begins in the line or directly behind it is removed, the end included. This
	// has to happen before the line is added, since it would be deleted as well.
	for (int position = place.Position; position <= end; ++position)
		structure.DeleteSegmentsStartingAt(position);
	const int expandedBegin = structure.GetExpandedBegin(place.Position);
	const std::u16string_view text =
		structure.GetExpandedText().substr(expandedBegin, structure.GetExpandedEnd(end) - expandedBegin);
	// With a dictionary the line also counts as the end of a sentence.
	const std::uint32_t punctuators =
		GetDictionary() != nullptr ? GetPunctuatorSet(GetDictionary()->Header().SentenceEndPunctuator) : 0;
	structure.AddSegment(makeSegment(place, TLexicalSegmentKind::Paragraph, length, text, punctuators));
	return true;
}

bool CPunctuatorModel::addDoubledApostrophe(const CPlace& place) const
{
	if (place.Text.size() < 2 || place.Text[0] != place.Text[1] ||
	    place.Structure.GetExpandedCharacter(place.Position) != u'\'')
		return false;
	// A dictionary without a double quote leaves the two apostrophes to the ordinary search.
	// Without a dictionary the segment is made all the same, with no punctuator bits. Its text is
	// one quote although it covers two characters.
	const std::uint32_t quotes = findPunctuatorsWritten(u'"');
	if (GetDictionary() != nullptr && quotes == 0)
		return false;
	place.Structure.AddSegment(makeSegment(place, SegmentKind, 2, u"\"", quotes));
	return true;
}

bool CPunctuatorModel::addOperator(const CPlace& place, int longestPunctuator) const
{
	const int longest = static_cast<int>(std::min<std::size_t>(place.Text.size(), 3));
	// An operator has two or three characters and must be longer than the punctuator found here.
	// After a punctuator of length 2 only length 3 is tried, after one of length 3 nothing.
	for (int length = std::max(longestPunctuator + 1, 2); length <= longest; ++length) {
		const std::u16string_view text = place.Text.substr(0, length);
		if (!PunctuatorOperators.Contains(text))
			continue;
		CLexicalSegmentPtr segment = makeSegment(place, TLexicalSegmentKind::Expression, length, text, 0);
		segment->Lemma = LexicalClassExpression;
		segment->CaseTypes = CalculateCapitalizationTypes(text);
		if (GetDictionary() != nullptr) {
			GetDictionary()->FindLexemePatternMatch(segment->Lemma, text, segment->Lexemes);
			// An operator that the dictionary has no lexeme for is dropped, and the next length
			// gets its chance.
			if (segment->Lexemes.empty())
				continue;
		}
		place.Structure.AddSegment(std::move(segment));
		place.Structure.DeleteSegmentsInside(place.Position, place.Position + length);
		return true;
	}
	return false;
}

void CPunctuatorModel::addAnyPunctuator(const CPlace& place) const
{
	// The 1 is the length of the punctuator that is added if no operator is found.
	if (IsWordSeparator(place.Text.front()) && !addOperator(place, 1))
		addSegment(place, SegmentKind, 1, 0);
}

// Brackets that an emoticon would take may belong to a phrase. They are looked for in the same paragraph, not far away.
static constexpr int BracketDistance = 100;

// Looks backwards for an opening bracket without a partner. Before the emoticon in "(a (b) c :)"
// the depth goes to -1 at the closing bracket, to 0 at the inner opening one and to 1 at the
// first: that one is still open.
static bool closesBracket(const CLexicalStructure& structure, int position)
{
	int depth = 0;
	for (int i = position - 1; i >= std::max(position - BracketDistance, structure.GetBegin()); --i) {
		const char16_t character = structure.GetText()[i - structure.GetBegin()];
		if (character == ParagraphSeparatorText.front())
			return false;
		// A bracket where no segment begins is left out, as when it is the second character of an
		// emoticon.
		if ((character != u'(' && character != u')') || structure.GetOutgoing(i).empty())
			continue;
		depth += character == u'(' ? 1 : -1;
		if (depth > 0)
			return true;
	}
	return false;
}

// The counterpart of closesBracket: it looks ahead for a closing bracket without a partner. In "a
// (b) c) d" the depth goes to 1, 0 and -1, and the second closing bracket is the one.
static bool opensBracket(const CLexicalStructure& structure, int behind)
{
	int depth = 0;
	for (int i = behind; i < std::min(behind + BracketDistance, structure.GetEnd() - 1); ++i) {
		const char16_t character = structure.GetText()[i - structure.GetBegin()];
		if (character == ParagraphSeparatorText.front())
			return false;
		depth += (character == u'(') - (character == u')');
		if (depth < 0)
			return true;
	}
	return false;
}

// In "(see below :)" the emoticon would take the bracket that closes the phrase, so it is refused
// and the signs are read singly. A punctuator that ends directly before the emoticon lifts this
// for ")", but not for "(".
static bool takesBracketOfPhrase(const CLexicalStructure& structure, int position, std::u16string_view emoticon)
{
	constexpr CLexicalSegmentKindSet punctuators = {TLexicalSegmentKind::Punctuator};
	const auto has = [emoticon](char16_t bracket) { return emoticon.find(bracket) != emoticon.npos; };
	return (has(u')') && position > structure.GetBegin() &&
	        !structure.HasIncomingSegmentOfKinds(punctuators, position) && closesBracket(structure, position)) ||
	       (has(u'(') && opensBracket(structure, position + static_cast<int>(emoticon.size())));
}

void CPunctuatorModel::addDictionaryPunctuators(const CPlace& place) const
{
	const auto isWritten = [this, &place](std::u16string_view form) {
		return form.size() <= place.Text.size() &&
		       std::equal(form.begin(), form.end(), place.Text.begin(), [this](char16_t expected, char16_t character) {
				   return expected == normalize(character, GetDictionary());
			   });
	};
	const char16_t first = normalize(place.Text.front(), GetDictionary());
	const std::span<const CForm> candidates = findForms(first);
	if (candidates.empty() && Unicode::GetSymbolCase(first) != Unicode::SC_None)
		return; // a letter is neither a dash nor an operator
	CShortArray<std::uint32_t, 8> foundByLength;
	// Index 1 is read below even if no form fits, so it must exist from the start.
	foundByLength.resize(2);
	for (const CForm& form : candidates) {
		if (!isWritten(form.Text) ||
		    (form.IsEmoticon && takesBracketOfPhrase(place.Structure, place.Position, form.Text)))
			continue;
		const int length = static_cast<int>(form.Text.size());
		if (length >= foundByLength.size())
			foundByLength.resize(length + 1);
		// Forms of the same length cover the same text, so they share one segment and their bits
		// are united.
		foundByLength[length] |= form.Punctuator;
	}

	CArray<CLexicalSegmentPtr> segments;
	for (int length = 1; length < foundByLength.size(); ++length) {
		if (foundByLength[length] != 0)
			segments.push_back(
				makeSegment(place, SegmentKind, length, place.Text.substr(0, length), foundByLength[length]));
	}
	addDashAlternative(place, foundByLength[1], segments);

	int longest = 0;
	for (const CLexicalSegmentPtr& segment : segments)
		longest = std::max(longest, segment->End - segment->Begin);
	// The segments have only been collected so far, because a longer operator takes their place
	// and they are then dropped.
	if (addOperator(place, longest))
		return;
	for (CLexicalSegmentPtr& segment : segments)
		place.Structure.AddSegment(std::move(segment));
}

// A dash that the dictionary knows may still stand for a hyphen.
void CPunctuatorModel::addDashAlternative(const CPlace& place, std::uint32_t found,
                                          CArray<CLexicalSegmentPtr>& segments) const
{
	const char16_t character = normalize(place.Text.front(), GetDictionary());
	if (character == u'-' || !LettersSets::DashPunctuationMarks.Contains(character))
		return;
	// Bits that the dash itself has brought are taken out, so the rare reading adds only
	// punctuators that are new. Its text is a plain hyphen, not the character that was written.
	if (const std::uint32_t hyphens = findPunctuatorsWritten(u'-') & ~found) {
		segments.push_back(makeSegment(place, SegmentKind, 1, u"-", hyphens));
		segments.back()->IsRare = true;
	}
}

// The punctuator's number serves as an index into the dictionary's list and must be a valid one.
bool HasDoubleQuoteSpelling(const CSemanticDictionary& dictionary, std::int32_t punctuator)
{
	const auto& forms = dictionary.Punctuators()[punctuator]->GetForms();
	return std::any_of(forms.begin(), forms.end(), [](const char16_t* form) { return IsSameText(form, u"\""); });
}

bool MatchesPunctuatorSpelling(const CSemanticDictionary& dictionary, std::int32_t punctuator, std::u16string_view text)
{
	if (text.empty() || text.front() == 0)
		return false;
	// Two equal apostrophes stand for a double quote here too, as in addDoubledApostrophe.
	if (text.size() == 2 && text[0] == text[1] && normalize(text[0], &dictionary) == u'\'')
		return HasDoubleQuoteSpelling(dictionary, punctuator);
	// The text need only be the beginning of a form: "." fits a form "...". A form that ends
	// before the text does is refused at its closing zero, before anything behind it is read.
	const auto begins = [&dictionary, text](const char16_t* form) {
		for (const char16_t character : text) {
			if (*form == 0 || *form++ != normalize(character, &dictionary))
				return false;
		}
		return true;
	};
	const auto& forms = dictionary.Punctuators()[punctuator]->GetForms();
	return std::any_of(forms.begin(), forms.end(), begins);
}
