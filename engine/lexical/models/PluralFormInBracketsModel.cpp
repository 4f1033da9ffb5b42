/*
 * Reads an ending that stands in brackets or behind a slash as the whole word with that ending. It
 * looks back from the ending to find where the word stops, takes the word segments that end there,
 * and joins their text with the ending in a small structure of its own, which the word model
 * analyses. Readings related to the word are copied into the real structure, over the ending
 * alone. The segments of the word must therefore exist before the position of the ending is
 * handled.
 */
#include "lexical/models/PluralFormInBracketsModel.h"

#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "foundation/Constants.h"
#include "lexical/models/TextCharacters.h"

using namespace Languages;

// The word model is held by reference and has to outlive this one.
CPluralFormInBracketsModel::CPluralFormInBracketsModel(CPtr<const CContext> context, CLexicalModel& wordModel)
	: CLexicalModel(wordModel.SegmentKind, std::move(context)),
	  WordModel(wordModel),
	  SlashFormsEnabled(Context->IsLanguage({PL_German}))
{
	// The index of a closing bracket selects its opening one, so both lists must have the same
	// order and length.
	static_assert(PluralOpeningBrackets.size() == PluralClosingBrackets.size());
}

void CPluralFormInBracketsModel::AddSegments(int position, CLexicalStructure& structure)
{
	if (!SlashFormsEnabled || !AddSlashForms(position, structure))
		addBracketedForms(position, structure);
}

static std::size_t countLetters(std::u16string_view text, const CUnicodeSet& alphabet)
{
	const auto isOther = [&alphabet](char16_t character) { return !alphabet.Contains(character); };
	return std::ranges::find_if(text, isOther) - text.begin();
}

bool CPluralFormInBracketsModel::AddSlashForms(int position, CLexicalStructure& structure) const
{
	constexpr std::size_t maxLength = 4;
	if (structure.GetCharacterBefore(position) != u'/')
		return false;
	const std::u16string_view text = structure.GetText(position, structure.GetEnd());
	const std::size_t length = countLetters(text, GetAlphabet(GetLanguage()));
	// The letters must reach a separator or the end of the text. "Lehrer/in" gives the ending "in"
	// with length 2, while the five letters of "innen" are too many.
	if (length == 0 || length > maxLength || (length < text.size() && !IsWordSeparator(text[length])))
		return false;
	return addForms(position - 1, text.substr(0, length), position, position + static_cast<int>(length), structure);
}

void CPluralFormInBracketsModel::addBracketedForms(int position, CLexicalStructure& structure) const
{
	constexpr std::size_t maxLength = 3; // with a dash before it
	// The steps back below may go three characters before the position, and this keeps them inside
	// the structure.
	if (position - structure.GetBegin() < 3)
		return;
	// One character more than the longest ending is read, to hold the closing bracket. Blanks
	// before that bracket use up the same room.
	const std::u16string_view text =
		structure.GetText(position, position + structure.GetFreeLength(position)).substr(0, maxLength + 1);
	const std::size_t dash = !text.empty() && LettersSets::DashPunctuationMarks.Contains(text[0]);
	const std::size_t length = dash + countLetters(text.substr(dash), GetAlphabet(GetLanguage()));
	std::size_t bracketIndex = length;
	while (bracketIndex < text.size() && IsBlank(text[bracketIndex]))
		++bracketIndex;
	if (length == 0 || bracketIndex >= text.size())
		return;
	const std::size_t bracket = PluralClosingBrackets.find(text[bracketIndex]);
	if (bracket == PluralClosingBrackets.npos)
		return;

	// One space is allowed on either side of the opening bracket. In "book (s)" the ending is at
	// 6: the bracket gives 5, the space before it 4, which is where "book" ends.
	int wordEnd = position - 1;
	if (IsUnicodeSpace(structure.GetCharacterBefore(position)))
		--wordEnd;
	if (structure.GetCharacterBefore(wordEnd + 1) != PluralOpeningBrackets[bracket])
		return;
	if (IsUnicodeSpace(structure.GetCharacterBefore(wordEnd)))
		--wordEnd;
	addForms(wordEnd, text.substr(dash, length - dash), position, position + static_cast<int>(length), structure);
}

bool CPluralFormInBracketsModel::addForms(int wordEnd, std::u16string_view ending, int begin, int end,
                                          CLexicalStructure& structure) const
{
	bool isFound = false;
	const CLexicalStructure::CArcs words = structure.GetIncoming(wordEnd);
	for (const CLexicalSegment* word : words) {
		if (DictionaryWordSegmentKinds.Contains(word->Kind))
			isFound |= AddCombinedWordForms(*word, ending, begin, end, structure);
	}
	return isFound;
}

// A derivate counts as its parent, so a derived meaning and the one it comes from compare as
// equal.
static std::int32_t getLexicalClass(const CLexeme& lexeme, std::int32_t variant)
{
	const CSemanticClass& meaning = *CSemanticDictionary::Of(&lexeme).GetClass(variant);
	return meaning.GetType() == CSemanticClass::TType::Derivate ? meaning.GetParentNumber() : variant;
}

// The same word, or another one with a meaning of it.
static bool isRelated(const CLexeme& lexeme, std::span<const CLexeme* const> lexemes)
{
	return std::ranges::any_of(lexemes, [&lexeme](const CLexeme* other) {
		const auto isSharedMeaning = [&](std::int32_t variant) {
			return std::ranges::any_of(other->GetLexicalVariants(), [&](std::int32_t otherVariant) {
				return getLexicalClass(lexeme, variant) == getLexicalClass(*other, otherVariant);
			});
		};
		return other == &lexeme || std::ranges::any_of(lexeme.GetLexicalVariants(), isSharedMeaning);
	});
}

// The ending may take the place of some of the word's last letters.
bool CPluralFormInBracketsModel::AddCombinedWordForms(const CLexicalSegment& word, std::u16string_view ending,
                                                      int begin, int end, CLexicalStructure& structure) const
{
	constexpr CWordCaseTypes lower = {Morphology::WCT_Lower};
	// A word in lower case takes no ending in capitals: "book(S)" is refused.
	if (word.CaseTypes.ContainsAll(lower) && !CalculateCapitalizationTypes(ending).ContainsAll(lower))
		return false;
	// The first round appends the ending to the whole word, and each further one replaces one more
	// letter, at most as many as the ending has. "lady(ies)" is tried as "ladyies", then as
	// "ladies". At least one letter of the word remains.
	for (std::size_t cut = 0; cut <= ending.size() && cut < word.Text.size(); ++cut) {
		const CUnicodeString text = word.Text.Mid(0, static_cast<int>(word.Text.size() - cut)) + ending;
		CLexicalStructure combined(0, CEngineTextWithFormatting(text), GetLanguage());
		WordModel.AddSegments(0, combined);

		bool isFound = false;
		for (const CLexicalSegment* reading : combined.GetOutgoing(0)) {
			if (reading->End != combined.GetEnd())
				continue;
			CArray<const CLexeme*> lexemes = reading->Lexemes;
			// The joined letters may happen to form a quite different word; only lexemes that
			// share a meaning with the original are kept.
			std::erase_if(lexemes, [&word](const CLexeme* lexeme) { return !isRelated(*lexeme, word.Lexemes); });
			if (lexemes.empty())
				continue;
			auto segment = std::make_unique<CLexicalSegment>(*reading);
			// The reading has positions of the small structure, so they are replaced by those of
			// the ending, while the text is the whole combined word.
			segment->Text = text;
			segment->Begin = segment->InternalBegin = begin;
			segment->End = segment->InternalEnd = end;
			// In "book(s)" the word ends at 4 and the ending begins at 5, which is plain. In "book
			// (s)" it begins at 6, and the reading is rare.
			segment->IsRare |= begin > word.End + 1;
			segment->CaseTypes = word.CaseTypes;
			segment->ClassifyingCaseTypes = word.ClassifyingCaseTypes;
			segment->Lexemes = std::move(lexemes);
			structure.AddOrFindSegment(std::move(segment));
			isFound = true;
		}
		// The first cut with a reading wins, so as much of the word as possible is kept.
		if (isFound)
			return true;
	}
	return false;
}
