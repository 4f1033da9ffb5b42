/*
 * Goes through the segments of a phrase and changes the case of its words in place, after the
 * pattern of their source text. The source of a word is put together from its composite parts and
 * its own constituent. Segments that aren't words, or have no source text, keep their spelling.
 */
#include "services/phrases/SourceCapitalization.h"

#include "modules/letters/Letters.h"
#include "synthesis/SourceText.h"
#include "synthesis/words/TargetLexicalStructure.h"

// With the parts that are written together with the word.
static CUnicodeString GetTargetWordSourceText(const CTargetWord& word)
{
	// In reading order, so that the first character is that of the leftmost part.
	CUnicodeString text;
	for (const std::unique_ptr<CTargetWord>& part : word.LeftCompositeParts)
		text += GetTargetWordSourceText(*part);
	if (word.Constituent != nullptr && word.Constituent->TextInfo)
		text += GetSourceText(*word.Constituent->TextInfo);
	for (const std::unique_ptr<CTargetWord>& part : word.RightCompositeParts)
		text += GetTargetWordSourceText(*part);
	return text;
}

// Both strings must have a character, which the caller checks.
static void capitalizeLike(std::u16string_view source, CUnicodeString& text, std::uint16_t language)
{
	const auto convert = [&](char16_t& character, bool isUpper, Unicode::TSymbolPosition position) {
		character = isUpper ? Unicode::ConvertToUpperCase(character, language, position)
		                    : Unicode::ConvertToLowerCase(character, language, position);
	};
	convert(text.front(), Unicode::IsUpperCase(source.front()),
	        text.size() == 1 ? Unicode::SP_Only : Unicode::SP_First);

	const std::u16string_view rest = source.substr(1);
	const bool hasUpper = std::ranges::any_of(rest, Unicode::IsUpperCase);
	// "DNA" makes the rest of the text upper case and "Word" makes it lower. "kHz" has both cases
	// after its first letter and "A" has neither, so then only the first letter is changed.
	const bool hasLower = std::ranges::any_of(
		rest, [](char16_t character) { return Unicode::GetSymbolCase(character) == Unicode::SC_Lower; });
	if (hasUpper == hasLower)
		return; // a spelling of its own, or a single letter
	for (std::size_t i = 1; i < text.size(); ++i)
		convert(text[i], hasUpper, i + 1 == text.size() ? Unicode::SP_Last : Unicode::SP_Inner);
}

void CopySourceCapitalization(CTargetLexicalStructure& phrase, std::uint16_t language)
{
	for (const std::unique_ptr<CTargetLexicalSegment>& segment : phrase.Segments) {
		const auto* const word = dynamic_cast<const CTargetWord*>(segment.get());
		const CUnicodeString source = word != nullptr ? GetTargetWordSourceText(*word) : CUnicodeString();
		if (!source.empty() && !segment->Text.empty())
			capitalizeLike(source, segment->Text, language);
	}
}
