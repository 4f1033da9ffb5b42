/*
 * Finds the longest stretch from a position that reads as a Roman number or as several with
 * joiners between them, ending at a word separator or a change of style. The numbers are looked up
 * in sets and lists, and their value is not calculated. In German a full stop behind the number
 * gives a second, longer segment for the ordinal.
 */
#include "lexical/models/RomanNumberModel.h"

#include "dictionary/SemanticDictionary.h"
#include "foundation/Constants.h"

using namespace Languages;

bool IsRomanNumber(std::u16string_view text)
{
	if (!RomanNumberChars.ContainsAll(text))
		return false;
	for (std::size_t i = 0; i < text.size(); ++i) {
		// Splitting at the first joiner and calling itself for the rest checks the parts one by
		// one. A joiner at either end leaves an empty part, which is refused below.
		if (RomanJoiners.Contains(text[i]))
			return IsRomanNumber(text.substr(0, i)) && IsRomanNumber(text.substr(i + 1));
	}
	if (text.empty())
		return false;
	if (LettersSets::LetterNumerals.ContainsAll(text) || CyrillicRomanNumerals.Contains(text))
		return true;
	// The list is searched without regard to case, so the digit sets are needed to refuse mixed
	// writing such as "iV".
	return (UpperRomanDigits.ContainsAll(text) || LowerRomanDigits.ContainsAll(text)) &&
	       LowerRomanNumerals.ContainsNoCase(text);
}

CRomanNumberModel::CRomanNumberModel(CPtr<const CContext> context)
	: CLexicalModel(TLexicalSegmentKind::Number, std::move(context))
{
}

void CRomanNumberModel::AddSegments(int position, CLexicalStructure& structure)
{
	const bool isGerman = Context->IsLanguage({PL_German});
	const std::u16string_view text = structure.GetText(position, structure.GetEnd());
	const int freeLength = structure.GetFreeLength(position);

	constexpr int maxLength = 40; // of a range of them
	int longest = 0;
	for (int length = 0; length < std::min(freeLength, maxLength); ++length) {
		const bool isStyleChange = length > 0 && structure.IsStyleChangeAt(position + length);
		if (!isStyleChange && !IsWordSeparator(text[length]))
			continue;
		// The position itself holds a separator, so no number begins here.
		if (length == 0)
			return;
		const bool isOrdinal = isGerman && text[length - 1] == u'.';
		if (IsRomanNumber(text.substr(0, length - isOrdinal)))
			longest = length;
		// A joiner lets the search go on: if "-" is one, "II-IV" is tried as "II" first and then
		// whole, and the longer match wins.
		if (isStyleChange || !RomanJoiners.Contains(text[length]))
			break;
	}
	if (longest == 0)
		return;

	AddRomanNumberSegment(position, longest, structure, TVariants::None);
	if (isGerman && longest < freeLength && text[longest] == u'.') {
		const int behind = longest + 1;
		// The comparison with the size comes first, so that text[behind] is not read past the end.
		// A full stop with more of a word behind it makes no ordinal.
		if (behind == static_cast<int>(text.size()) || IsWordSeparator(text[behind]) ||
		    structure.IsStyleChangeAt(position + behind))
			AddRomanNumberSegment(position, behind, structure, TVariants::WithoutFullStop);
	}
}

void CRomanNumberModel::AddRomanNumberSegment(int begin, int length, CLexicalStructure& structure,
                                              TVariants variants) const
{
	const CSemanticDictionary* dictionary = GetDictionary();
	// A dictionary without a lexeme for Roman numbers gets the general number class instead.
	const bool hasOwnLexeme = dictionary == nullptr || dictionary->ContainsLexemeText(LexicalClassRomanNumber);
	const std::u16string_view text = structure.GetText(begin, begin + length);
	// Small letters make the segment rare, as "i" or "x" is often something else.
	const bool isLower = LettersSets::LowercaseLetters.Contains(text.front());
	const CLexicalSegment* segment =
		AddSimpleSegment(begin, length, text, hasOwnLexeme ? LexicalClassRomanNumber : LexicalClassNumber, structure,
	                     isLower ? TRarity::Rare : TRarity::Plain);
	if (variants == TVariants::None || segment == nullptr)
		return;
	CArray<CLexicalSegmentPtr> shorter;
	segment->CreateVariantsWithoutLastCharacter(dictionary, shorter);
	for (CLexicalSegmentPtr& variant : shorter)
		structure.AddOrFindSegment(std::move(variant));
}
