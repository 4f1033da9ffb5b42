/*
 * Finds numbers written in digits and adds a segment for each place where one may end. A scan
 * walks over digits and separators and notes the inner ends; RecognizeNumber decides which of them
 * count and what may follow the last digit. AddSegments maps these ends from the expanded text
 * back to positions of the structure and adds segments, or lets a number that already stands there
 * take the new one in. Removing punctuators from inside a number is a separate step that works on
 * a structure whose segments exist already.
 */
#include "lexical/models/NumberModel.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/models/TextCharacters.h"

using namespace Languages;
using LexicalAnalyser::CDictionaryContext;

static bool isDigit(std::uint16_t language, char16_t character)
{
	const bool isNumberForm = character >= 0x2150 && character <= 0x218E; // fractions, Roman numerals
	return (character >= u'0' && character <= u'9') || isNumberForm || GetDigits(language).Contains(character);
}

static bool isPrefix(std::uint16_t language, char16_t character)
{
	return character == u'~' || GetNumberPrefixes(language).Contains(character);
}

static bool isSeparator(std::uint16_t language, char16_t character)
{
	return TimesSigns.Contains(character) || GetNumberSeparators(language).Contains(character);
}

// Of several separators in a row only "--" and "..." may stand in a number.
static bool continuesSeparator(std::u16string_view text, std::size_t i)
{
	if (text[i] != text[i - 1])
		return false;
	// In "1...2" the second stop sees the third one ahead and the third sees the first two places
	// back, so both pass. In "1..2" the second stop finds neither and ends the number.
	const bool isInEllipsis = (i + 1 < text.size() && text[i + 1] == u'.') || (i >= 2 && text[i - 2] == u'.');
	return text[i] == u'-' || (text[i] == u'.' && isInEllipsis);
}

namespace {

// The digits of a number and what joins them.
struct CNumberScan {
	std::size_t End = 0;  // behind the last digit; 0 without one
	std::size_t Stop = 0; // what can't stand in a number
};

} // namespace

// "1,2,3,4,…" is a list: where there are more groups than this, the rest belongs to another number.
static constexpr int MaxInnerEndCount = 8;

static CNumberScan scanNumber(const CDictionaryContext& context, std::u16string_view text, CNumberEnds& ends,
                              bool isCJK)
{
	const std::uint16_t language = context.Language;
	CNumberScan scan;
	// A prefix is stepped over but is no digit, so a lone "~" leaves End at 0. The text must not
	// be empty, because its first character is read here.
	for (scan.Stop = isPrefix(language, text.front()); scan.Stop < text.size(); ++scan.Stop) {
		const std::size_t i = scan.Stop;
		const char16_t character = text[i];
		if (isDigit(language, character)) {
			// A digit that doesn't directly follow the last one begins a new group, so the old
			// group's end is noted: 1 in "1,000". Outside CJK this needs a separator that also
			// separates words.
			if (scan.End > 0 && i != scan.End && (isCJK || context.IsWordSeparator(text[scan.End]))) {
				// In "1,2,3,…" the ninth group brings the eighth inner end. The tenth stops the
				// scan before End moves, so the number ends behind the ninth.
				if (ends.size() == MaxInnerEndCount)
					break;
				ends.push_back(static_cast<int>(scan.End));
			}
			scan.End = i + 1;
		} else if (scan.End == 0 || IsGap(character) || !isSeparator(language, character) ||
		           (i > scan.End && !continuesSeparator(text, i))) {
			// Separators need a digit before them, and a second one in a row must pass
			// continuesSeparator: where the comma is a separator, "1,,2" stops at the second comma
			// while End stays at 1.
			break;
		}
	}
	return scan;
}

int RecognizeNumber(const CDictionaryContext& context, std::u16string_view text, CNumberEnds& ends, unsigned syntax)
{
	if (text.empty())
		return 0;
	const bool isCJK = (syntax & NS_CJK) != 0;
	CNumberEnds inner;
	const auto [end, stop] = scanNumber(context, text, inner, isCJK);
	if (end == 0)
		return 0;
	// The last inner end is kept whatever follows it, the earlier ones only before a comma. With
	// both signs as separators, "1,000,000" yields 1 and 5, but "1.000.000" only 5. The address is
	// compared because it tells which element is the last.
	for (const int& shorter : inner) {
		if (&shorter == &inner.back() || text[shorter] == u',')
			ends.push_back(shorter);
	}

	const int length = static_cast<int>(end);
	// Stop lies behind End when separators were passed without another digit being accepted; then
	// no suffix is looked for. With "5." End is 1 and Stop is 2: as a German ordinal it yields
	// both ends, 1 and 2, so the stop can still be read as a sign of its own.
	if (end < stop) {
		const bool isOrdinal = (syntax & NS_GermanOrdinals) != 0 && stop == end + 1 && text[end] == u'.';
		if (!isOrdinal)
			return length;
		ends.push_back(length);
		ends.push_back(length + 1);
		return length + 1;
	}
	if (end == text.size() || !GetNumberSuffixes(context.Language).Contains(text[end]))
		return length;
	// A unit sign stays outside the number, and the end before it is noted here, so the caller
	// needs no separator there. Any other suffix is taken in; only CJK also keeps the end before
	// it.
	const bool isUnit = UnitSigns.Contains(text[end]);
	if (isUnit || isCJK)
		ends.push_back(length);
	return isUnit ? length : length + 1;
}

bool IsNumber(const CDictionaryContext& context, std::u16string_view text)
{
	// The shorter ends are thrown away, as only the longest number can fill the whole text. A unit
	// sign behind the digits makes the answer false, because the length leaves it out.
	CNumberEnds ends;
	const unsigned syntax = context.IsLanguage({PL_German}) ? NS_GermanOrdinals : NS_Plain;
	return !text.empty() && RecognizeNumber(context, text, ends, syntax) == static_cast<int>(text.size());
}

// The language is asked through Context of the base class, because the parameter has been moved
// from by then.
CNumberModel::CNumberModel(CPtr<const CContext> context)
	: CLexicalModel(TLexicalSegmentKind::Number, std::move(context)),
	  IsCJK(Context->IsLanguage({PL_Chinese, PL_Japanese})),
	  IsGerman(Context->IsLanguage({PL_German}))
{
}

// A sign directly behind a word doesn't begin a number: "abc-5".
bool CNumberModel::canBeginAt(std::u16string_view text, int index) const
{
	const char16_t character = text[index];
	if (IsGap(character) || UnitSigns.Contains(character))
		return false;
	// A digit may begin a number even behind letters; the character before matters only for signs.
	// Index 0 has to be tested before text[index - 1] is read.
	return IsCJK || index == 0 || !IsWordSeparator(character) || IsWordSeparator(text[index - 1]) ||
	       UnitSigns.Contains(text[index - 1]);
}

void CNumberModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int begin = structure.GetExpandedBegin(position);
	const std::u16string_view text = structure.GetExpandedText();
	if (structure.GetOriginalPosition(begin) != position || begin >= static_cast<int>(text.size()) ||
	    !canBeginAt(text, begin))
		return;

	const int freeEnd = structure.GetExpandedEnd(position + structure.GetFreeLength(position));
	CNumberEnds ends;
	const unsigned syntax = (IsGerman ? NS_GermanOrdinals : 0u) | (IsCJK ? NS_CJK : 0u);
	const int length = RecognizeNumber(*Context, text.substr(begin, freeEnd - begin), ends, syntax);
	// The longest end still has to be confirmed unless RecognizeNumber has put it into the list.
	// "5kg" has length 1 but a letter behind it, so outside CJK no number is added, unless the
	// formatting changes there.
	if (length > 0 && (ends.empty() || ends.back() < length)) {
		const std::size_t next = begin + length;
		if (IsCJK || next == text.size() || IsWordSeparator(text[next]) || structure.IsFormattingChangeAt(next))
			ends.push_back(length);
	}

	// The ends grow, so each round looks only at the stretch that the last one left open. An index
	// change also spoils every longer end, hence the return.
	int checked = position;
	for (const int numberLength : ends) {
		const int end = structure.GetOriginalPosition(begin + numberLength);
		if (structure.GetExpandedBegin(end) < begin + numberLength)
			continue; // inside of a ligature
		if (structure.HasIndexChange(checked + 1, end))
			return; // an exponent is no part of a number
		checked = std::max(checked, end - 1);

		// This test changes the segment: an existing number of the same extent takes ours in. The
		// search stops at the first that does, and only if none does is a new segment added.
		const auto hasTakenIn = [this, end](CLexicalSegment* segment) {
			return segment->End == end && segment->Kind == TLexicalSegmentKind::Number &&
			       segment->Lemma == LexicalClassNumber && mergeIntoExistingNumber(*segment);
		};
		if (std::ranges::none_of(structure.GetOutgoing(position), hasTakenIn))
			AddSimpleSegment(position, end - position, text.substr(begin, numberLength), LexicalClassNumber, structure,
			                 TRarity::Plain);
	}
}

// The morphology knows numbers, too. What its reading lacks against ours is added to it.
bool CNumberModel::mergeIntoExistingNumber(CLexicalSegment& segment) const
{
	const CSemanticDictionary* dictionary = GetDictionary();
	if (dictionary == nullptr)
		return true;

	CUnicodeString normalized = segment.Text;
	CArray<std::int32_t> map;
	NormalizeLexicalText(GetLanguage(), segment.Text, normalized, map);
	CArray<const CLexeme*> lexemes;
	dictionary->FindLexemePatternMatch(LexicalClassNumber, normalized, lexemes);
	// A lexeme that the number pattern doesn't yield means the segment stands for something else
	// too. It is refused before anything in it has changed, and the caller adds a segment of its
	// own.
	if (std::ranges::any_of(segment.Lexemes, [&lexemes](const CLexeme* lexeme) {
			return std::ranges::find(lexemes, lexeme) == lexemes.end();
		}))
		return false;

	// All lexemes of the segment were found by the pattern, so a longer list only adds to them.
	if (lexemes.size() > segment.Lexemes.size())
		segment.Lexemes = std::move(lexemes);
	segment.MorphologyGrammarValues.clear();
	segment.MorphoLemma.clear();
	segment.MorphologyLemmas.clear();
	segment.IsSpelledIncorrectly = false;
	segment.IsRare = false;
	if (!segment.GrammarValueSets.empty()) {
		for (const CLexeme* lexeme : segment.Lexemes) {
			CGrammarValueSet values = BuildLexemeGrammarValueSet(*dictionary, *lexeme);
			if (!values.IsNull())
				segment.GrammarValueSets.push_back(std::move(values));
		}
		CompactGrammarValueSets(segment.GrammarValueSets);
	}
	return true;
}

CGrammarValueSet BuildLexemeGrammarValueSet(const CSemanticDictionary& dictionary, const CLexeme& lexeme)
{
	const CGrammarCategoryTable& table =
		*ResolveObjectId<CGrammarCategoryTable>(&dictionary.Header(), dictionary.Header().LexicalCategoryTable);
	CGrammarValueSet values = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::Defaults);
	const std::span<const TGrammeme> grammemes = lexeme.GetClassifyingGrammemes();
	const auto isTouched = [&](TGrammarCategory category) {
		return std::ranges::any_of(
			grammemes, [&](TGrammeme grammeme) { return CGrammeme::Get(&table, grammeme).GetCategory() == category; });
	};
	for (const TGrammeme grammeme : grammemes) {
		// Categories that the table lacks are passed over; a grammeme that can't be selected makes
		// the whole set null.
		if (table.HasCategory(CGrammeme::Get(&table, grammeme).GetCategory()) && !values.SelectGrammeme(grammeme))
			return {};
	}
	// Defaults come after the lexeme's own grammemes and only for categories that none of them
	// touches, so a default can't compete with them.
	for (const TGrammarCategory category : table.GetCategories()) {
		const TGrammeme common = CGrammarCategory::Get(&table, category).GetDefaultGrammeme();
		if (common != UndefinedGrammeme && !isTouched(category) && !values.SelectGrammeme(common))
			return {};
	}
	return values;
}

static void deleteSigns(CLexicalStructure& structure, int position, bool keepsComma)
{
	// Deleting a segment may take others of this list with it, so the loop runs backwards, tests
	// the index again and fetches the list anew each time.
	for (int i = structure.GetOutgoing(position).size(); i-- > 0;) {
		if (i >= structure.GetOutgoing(position).size())
			continue; // went with another one
		CLexicalSegment* const segment = structure.GetOutgoing(position)[i];
		if (!segment->IsSeparator() || segment->End != position + 1)
			continue;
		if (!keepsComma || segment->Text != u",") {
			structure.DeleteSegmentWithDeadEnds(segment);
			continue;
		}
		// The comma remains beside the whole number, and the numbers that end before it or begin
		// behind it become rare readings.
		const auto makeRare = [](const CLexicalStructure::CArcs& neighbours) {
			for (CLexicalSegment* neighbour : neighbours) {
				if (neighbour->Kind == TLexicalSegmentKind::Number)
					neighbour->IsRare = true;
			}
		};
		makeRare(structure.GetIncoming(position));
		makeRare(structure.GetOutgoing(position + 1));
	}
}

void DeletePunctuatorsInsideNumbers(const CDictionaryContext& context, CLexicalStructure& structure, int begin,
                                    int length)
{
	const std::uint16_t language = context.Language;
	const std::u16string_view text = structure.GetText();
	const std::size_t index = begin - structure.GetBegin();
	const std::u16string_view number = text.substr(index, length);

	// A leading sign belongs to the number only behind a blank or a unit sign, and only if a
	// single segment ends behind it.
	if (index > 0 && length > 1 && (IsBlank(text[index - 1]) || UnitSigns.Contains(text[index - 1])) &&
	    context.IsWordSeparator(number[0]) && GetNumberPrefixes(language).Contains(number[0]) &&
	    structure.GetIncoming(begin + 1).size() == 1)
		deleteSigns(structure, begin, false);

	for (int i = 1; i < length - 1; ++i) {
		if (!GetNumberSeparators(language).Contains(number[i]) || IsUnicodeSpace(number[i - 1]) ||
		    IsUnicodeSpace(number[i + 1]) ||
		    !structure.HasSegmentOfKind(TLexicalSegmentKind::Punctuator, begin + i, begin + i + 1))
			continue;
		const auto isDecimal = [](char16_t character) { return LettersSets::DecimalNumerals.Contains(character); };
		// In "1,000" three digits follow the comma, so it groups and goes like any other sign. In
		// "3,14" two follow, and the comma may stay, except in Russian.
		const bool isGrouping = std::ranges::count_if(number.substr(i + 1), isDecimal) % 3 == 0;
		deleteSigns(structure, begin + i, GetPrimaryLanguage(language) != PL_Russian && !isGrouping);
	}
}
