/*
 * Converts, compares and normalises characters by the rules of a language: case, look-alikes of
 * Latin and Cyrillic, accents, width forms and ligatures. The functions on single characters
 * decide, and those on texts apply them one code unit at a time, in part after ICU has composed
 * the text. Two tables made from ICU data on first use give the plain letter and the plain form of
 * a character; the language's alphabet then says whether the character keeps its own shape. The
 * steps on single characters see the halves of a surrogate pair separately.
 */
#include "modules/letters/Letters.h"

#include <unicode/uchar.h>
#include <unicode/unorm2.h>

namespace Unicode {

// ---------------------------------------------------------------------------------------------------------------------
// Case

static bool hasDotlessI(std::uint16_t language)
{
	const auto primary = Languages::GetPrimaryLanguage(language);
	return primary == Languages::PL_Turkish || primary == Languages::PL_Azerbaijani;
}

bool IsKanji(char16_t character)
{
	// The iteration mark "々" (U+3005) repeats an ideograph but lies outside the three ranges.
	return (character >= 0x4E00 && character <= 0x9FFF) || (character >= 0x3400 && character <= 0x4DBF) ||
	       (character >= 0xF900 && character <= 0xFAFF) || character == u'々';
}

bool IsKana(char16_t character)
{
	// The first range runs through hiragana and katakana together and so includes marks such as
	// the long vowel sign "ー"; the last one is half-width katakana.
	return (character >= 0x3041 && character <= 0x30FF) || (character >= 0x31F0 && character <= 0x31FF) ||
	       (character >= 0xFF66 && character <= 0xFF9F);
}

// The position has no effect in this direction: "σ" and "ς" share the capital "Σ".
char16_t ConvertToUpperCase(char16_t character, std::uint16_t language, TSymbolPosition)
{
	if (character == u'i' && hasDotlessI(language))
		return u'İ';
	return ToUpperCase(character);
}

char16_t ConvertToLowerCase(char16_t character, std::uint16_t language, TSymbolPosition position)
{
	// Where the dotless letter exists, "I" pairs with "ı" and "İ" with "i", so the general mapping
	// of "I" to "i" would yield a different letter.
	if (character == u'I' && hasDotlessI(language))
		return u'ı';
	// A word of one letter has the position SP_Only, so a lone "Σ" becomes "σ".
	if (character == u'Σ' && position == SP_Last)
		return u'ς';
	return ToLowerCase(character);
}

void MakeLower(CUnicodeString& text, std::uint16_t language, TSymbolPosition position)
{
	for (char16_t& character : text)
		character = ConvertToLowerCase(character, language, position);
}

bool AreCaseInsensitiveEqual(char16_t first, char16_t second, std::uint16_t language, TSymbolPosition position)
{
	return first == second ||
	       ConvertToLowerCase(first, language, position) == ConvertToLowerCase(second, language, position);
}

bool AreCaseInsensitiveEqual(std::u16string_view first, std::u16string_view second, std::uint16_t language,
                             TSymbolPosition position)
{
	// With both ends given, equal also compares the lengths, so a text doesn't equal its own
	// beginning.
	return std::equal(first.begin(), first.end(), second.begin(), second.end(), [=](char16_t one, char16_t other) {
		return AreCaseInsensitiveEqual(one, other, language, position);
	});
}

// ---------------------------------------------------------------------------------------------------------------------
// Letters that look alike

static constexpr std::u16string_view cyrillicLetters = u"аеёорсухАВЕЁКМНОРСТУХ";
static constexpr std::u16string_view latinLookAlikes = u"aeëopcyxABEËKMHOPCTYX";
// Cyrillic letters that Russian does not have: a Latin text may hold them, a Cyrillic one is not corrected to them.
static constexpr std::u16string_view rareCyrillicLetters = u"іїѕјІЇЅЈ";
static constexpr std::u16string_view rareLatinLookAlikes = u"iïsjIÏSJ";

static char16_t replace(char16_t character, std::u16string_view letters, std::u16string_view replacements)
{
	const std::size_t index = letters.find(character);
	return index != letters.npos ? replacements[index] : character;
}

char16_t CorrectCyrillicLetters(char16_t character)
{
	if (character < 0x400 || character > 0x4FF)
		return character;
	const char16_t corrected = replace(character, cyrillicLetters, latinLookAlikes);
	// An unchanged character was not in the first list, because a letter and its look-alike there
	// have different codes.
	return corrected != character ? corrected : replace(character, rareCyrillicLetters, rareLatinLookAlikes);
}

char16_t CorrectToCyrillicLetters(char16_t character)
{
	// Latin-1 ends before 0x100 and holds all the look-alikes, "ë" included, so the quick test
	// misses none.
	return character < 0x100 ? replace(character, latinLookAlikes, cyrillicLetters) : character;
}

// ---------------------------------------------------------------------------------------------------------------------
// Accents

namespace {

// Precomposed letters of Latin, Greek and Cyrillic with the letter that each is built on.
class CPlainLetters {
public:
	// No character below U+00C0 has a canonical decomposition, and the accented Greek letters end
	// before U+2000.
	static constexpr char16_t Begin = 0xC0;
	static constexpr char16_t End = 0x2000;

	CPlainLetters()
	{
		UErrorCode error = U_ZERO_ERROR;
		const UNormalizer2* decomposition = unorm2_getNFDInstance(&error);
		Verify(U_SUCCESS(error), u_errorName(error));
		for (char16_t letter = Begin; letter < End; ++letter) {
			UChar parts[8];
			// The length is negative when nothing decomposes. Otherwise the decomposition is
			// complete and begins with the base: "ế" gives "e", circumflex and acute, and is
			// stored as "e". A single part is only another code for the same character, and a
			// first part that is no letter, as in U+0385, belongs to a free-standing sign; both
			// leave the character as it is.
			const int length = unorm2_getDecomposition(decomposition, letter, parts, std::size(parts), &error);
			letters[letter - Begin] = length > 1 && u_isalpha(parts[0]) ? parts[0] : letter;
		}
	}

	// There is no range check, so the caller must keep the letter within Begin and End.
	char16_t operator[](char16_t letter) const { return letters[letter - Begin]; }

private:
	char16_t letters[End - Begin];
};

} // namespace

char16_t DropAccents(char16_t character)
{
	static const CPlainLetters plainLetters;
	return character >= CPlainLetters::Begin && character < CPlainLetters::End ? plainLetters[character] : character;
}

char16_t DropInternationalAccent(char16_t character, std::uint16_t language)
{
	const char16_t plain = DropAccents(character);
	// The alphabet is consulted only for a character that has an accent to lose.
	return plain == character || Languages::GetAlphabet(language).Contains(character) ? character : plain;
}

static CUnicodeString compose(std::u16string_view text)
{
	UErrorCode error = U_ZERO_ERROR;
	const UNormalizer2* composition = unorm2_getNFCInstance(&error);
	CUnicodeString result;
	result.resize(3 * text.size()); // no character grows beyond three code units
	// The buffer holds the longest possible result, so one call is enough. ICU doesn't allow
	// source and destination to overlap, hence the separate string.
	const int length = unorm2_normalize(composition, text.data(), static_cast<int>(text.size()), result.data(),
	                                    result.Length(), &error);
	Verify(U_SUCCESS(error), u_errorName(error));
	result.resize(length);
	return result;
}

CUnicodeString DropOptionalAccents(std::u16string_view text, std::uint16_t language)
{
	constexpr char16_t grave = 0x300;
	constexpr char16_t acute = 0x301;
	// Composing first joins accents to their letters wherever Unicode has a joined character, as
	// for "é" or "й". A grave or acute that still stands alone, as on a stressed Russian "а", can
	// then be erased as a stress mark.
	CUnicodeString result = compose(text);
	std::erase_if(result, [](char16_t character) { return character == grave || character == acute; });
	const bool isRussian = Languages::GetPrimaryLanguage(language) == Languages::PL_Russian;
	for (char16_t& character : result) {
		character = DropInternationalAccent(character, language);
		// "ё" belongs to the Russian alphabet, so the line above keeps it and it needs this step
		// of its own.
		if (isRussian && (character == u'ё' || character == u'Ё'))
			character = DropAccents(character);
	}
	return result;
}

// ---------------------------------------------------------------------------------------------------------------------
// Forms of one character

namespace {

class CPlainForms {
public:
	// U+0340 is the first character that merely duplicates another; those below are their own
	// plain forms.
	static constexpr char16_t Begin = 0x340;

	CPlainForms()
	{
		UErrorCode error = U_ZERO_ERROR;
		const UNormalizer2* decomposition = unorm2_getNFKDInstance(&error);
		Verify(U_SUCCESS(error), u_errorName(error));
		for (char32_t character = Begin; character < 0x10000; ++character) {
			UChar parts[32];
			// NFKD data is needed because width forms have compatibility mappings only. The raw
			// decomposition goes a single step: "Ａ" gives "A", and the angstrom sign U+212B gives
			// "Å" as one part, where a full decomposition would give two. A precomposed letter
			// gives two parts and stays.
			const int length = isOtherForm(character) ? unorm2_getRawDecomposition(decomposition, character, parts,
			                                                                       std::size(parts), &error)
			                                          : 0;
			forms[character - Begin] = length == 1 ? parts[0] : static_cast<char16_t>(character);
		}
	}

	char16_t operator[](char16_t character) const { return forms[character - Begin]; }

private:
	char16_t forms[0x10000 - Begin];

	static bool isOtherForm(char32_t character)
	{
		// No ideograph, syllable or private character is a form of another one, and they are most of all.
		if (character > 0x3000 && character < 0xF900)
			return false;
		const int type = u_getIntPropertyValue(character, UCHAR_DECOMPOSITION_TYPE);
		return type == U_DT_CANONICAL || type == U_DT_WIDE || type == U_DT_NARROW;
	}
};

} // namespace

char16_t NormalizeInLanguage(char16_t character, std::uint16_t language)
{
	// The table starts at Begin, so this test also keeps the index from running below it.
	if (character < CPlainForms::Begin)
		return character;
	static const CPlainForms plainForms;
	const char16_t plain = plainForms[character];
	return plain == character || Languages::GetAlphabet(language).Contains(character) ? character : plain;
}

CUnicodeString NormalizeToLanguage(std::u16string_view text, std::uint16_t language)
{
	// The table maps single code units and could not join a letter to the accent behind it, so
	// composing has to come first.
	CUnicodeString result = compose(text);
	for (char16_t& character : result)
		character = NormalizeInLanguage(character, language);
	return result;
}

// An empty result means that the character is no ligature. Letters such as "æ" count as characters
// of their own and are not taken apart.
static std::u16string_view lettersOfLigature(char16_t character)
{
	switch (character) {
	case u'Ĳ':
		return u"IJ";
	case u'ĳ':
		return u"ij";
	case u'ﬀ':
		return u"ff";
	case u'ﬁ':
		return u"fi";
	case u'ﬂ':
		return u"fl";
	case u'ﬃ':
		return u"ffi";
	case u'ﬄ':
		return u"ffl";
	case u'ﬅ':
	case u'ﬆ':
		return u"st";
	default:
		return {};
	}
}

int ExpandTypographicLigature(char16_t (&letters)[MaxLigatureLength], char16_t character)
{
	const std::u16string_view expansion = lettersOfLigature(character);
	if (expansion.empty()) {
		letters[0] = character;
		return 1;
	}
	// No terminating zero is written; the caller goes by the returned number.
	return static_cast<int>(expansion.copy(letters, MaxLigatureLength));
}

CUnicodeString ExpandTypographicLigatures(std::u16string_view text)
{
	CUnicodeString result;
	result.reserve(text.size());
	for (char16_t character : text) {
		char16_t letters[MaxLigatureLength];
		// Arguments are evaluated before append runs, so the letters are written by the time it
		// reads them.
		result.append(letters, ExpandTypographicLigature(letters, character));
	}
	return result;
}

} // namespace Unicode
