/*
 * Finds letters with full stops at a position and adds them to the structure as one segment.
 * AddSegments cuts out the free text and lets ParseInitials measure the initials. It then refuses
 * doubtful cases, with isForeignAmongWords for a lone capital, before it builds, corrects and
 * classifies the segment. Nothing is added when a dictionary is present and has no lexeme for it.
 */
#include "lexical/models/InitialsModel.h"

#include "dictionary/SemanticDictionary.h"
#include "foundation/Constants.h"
#include "lexical/models/TextCharacters.h"

using namespace Languages;

CInitialsModel::CInitialsModel(CPtr<const CContext> context, bool makeVariants)
	: CLexicalModel(TLexicalSegmentKind::Word, std::move(context)), MakeVariants(makeVariants)
{
}

// The length of the initials that begin the text, 0 when there are none. All of them are written like the first.
int CInitialsModel::ParseInitials(std::u16string_view text) const
{
	const CUnicodeSet& alphabet = GetAlphabet(GetLanguage());
	const auto isLike = [&alphabet](char16_t letter, char16_t first) {
		return Unicode::GetSymbolCase(letter) == Unicode::GetSymbolCase(first) &&
		       alphabet.Contains(letter) == alphabet.Contains(first);
	};
	const Unicode::TSymbolCase firstCase = text.empty() ? Unicode::SC_None : Unicode::GetSymbolCase(text[0]);
	if (firstCase != Unicode::SC_Lower && firstCase != Unicode::SC_Upper)
		return 0;
	// The third character fixes the layout for the whole chain: blanks as in "J. R.", hyphens as
	// in "J.-P.", or nothing between as in "J.R.".
	const bool isSpaced = text.size() > 2 && IsBlank(text[2]);
	const bool isHyphenated = text.size() > 2 && text[2] == u'-';

	std::size_t length = 0;
	// The length grows only behind a letter with its stop, so separators at the end don't count.
	// "J. R. Smith" gives 2, then 5, and ends at "S", which no stop follows.
	for (std::size_t i = 0; i + 1 < text.size() && text[i + 1] == u'.' && isLike(text[i], text[0]);) {
		length = i += 2;
		if (i >= text.size())
			break;
		if (isSpaced) {
			if (!IsBlank(text[i]))
				break;
			i += i + 1 < text.size() && IsBlank(text[i + 1]) ? 2 : 1;
		} else if (isHyphenated && text[i++] != u'-') {
			break;
		}
	}
	return static_cast<int>(length);
}

// A single letter of another script between words of this one is hardly a name.
bool CInitialsModel::isForeignAmongWords(std::u16string_view text, int index, int freeLength) const
{
	const CUnicodeSet& alphabet = GetAlphabet(GetLanguage());
	const char16_t letter = GetPrimaryLanguage(GetLanguage()) == PL_Russian
	                            ? Unicode::CorrectToCyrillicLetters(text[index])
	                            : Unicode::CorrectCyrillicLetters(text[index]);
	// The letter counts as native if its look-alike in the language's script does. The character
	// two places back lies beyond the blank before the initial.
	if (alphabet.Contains(letter) || (index > 1 && !alphabet.Contains(text[index - 2])))
		return false;
	return freeLength <= 3 || alphabet.Contains(text[index + 3]);
}

void CInitialsModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int index = position - structure.GetBegin();
	const int freeLength = structure.GetFreeLength(position);
	constexpr int maxLength = 100; // "A. B. C. …" is no name
	const std::u16string_view text = structure.GetText().substr(index, std::min(freeLength, maxLength));
	const int length = ParseInitials(text);
	if (length == 0)
		return;
	const bool isCapital = Unicode::GetSymbolCase(text[0]) == Unicode::SC_Upper;
	// Lower-case letters and chains of over five characters, such as "J. R. R.", give way to an
	// arc already there.
	if ((!isCapital || length > 5) && structure.HasArc(position, position + length))
		return;
	if (isCapital && length == 2 && isForeignAmongWords(structure.GetText(), index, freeLength))
		return;

	auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Initials, position, position + length);
	// The expanded text has positions of its own, so both ends are translated.
	const int expandedBegin = structure.GetExpandedBegin(position);
	segment->Text =
		structure.GetExpandedText().substr(expandedBegin, structure.GetExpandedEnd(position + length) - expandedBegin);
	if (CorrectMixedScriptLettersInPlace(GetLanguage(), segment->Text)) {
		segment->IsSpelledIncorrectly = true;
		segment->SpellingCorrectionCost = QualityUnit;
	}
	segment->Lemma = LexicalClassAcronym;
	segment->CaseTypes = segment->ClassifyingCaseTypes = CalculateCapitalizationTypes(segment->Text);
	if (GetDictionary() != nullptr) {
		GetDictionary()->FindLexemePatternMatch(segment->Lemma, segment->Text, segment->Lexemes);
		if (segment->Lexemes.empty())
			return;
	}

	// Variants are made from the segment, so this must come before the segment is moved away.
	CArray<CLexicalSegmentPtr> variants;
	if (MakeVariants)
		segment->CreateVariantsWithoutLastCharacter(GetDictionary(), variants);
	structure.AddSegment(std::move(segment));
	for (; !variants.empty(); variants.pop_back())
		structure.AddOrFindSegment(std::move(variants.back()));
}
