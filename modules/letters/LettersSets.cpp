/*
 * Sorts the 65536 UTF-16 code units into sets by their ICU category while static objects are
 * initialised. A single object, sets, owns the sets. Its constructor walks the code units once,
 * and for each one add picks the set of its category, records its case and decides whether it also
 * counts as a vowel or a letter of the widest set. The references in LettersSets and the two
 * functions at the end only give access to that object, which is constant once constructed.
 */
#include "modules/letters/Letters.h"

#include <unicode/uchar.h>

namespace Unicode {
// Zero-initialised, so each entry reads SC_None until the constructor of sets fills it.
TSymbolCase symbolCases[0x10000];
}

namespace {

constexpr std::u16string_view apostropheSigns =
	u"'`´ʹʻʼʽˈˊˋ\u0374\u0384\u055A\u05F3\u1FBD\u1FBF\u1FFD\u1FFE\u2018\u2019\u201B\u2032\u2035\uFF07";

// "й" is written like an accented vowel and is none.
constexpr std::u16string_view vowels = u"aeiouyæœøıαεηιουωаеиоуыэюяієѵ";
// Without their breve these would pass for "и" and "у", so addVowel looks them up before the
// accents are dropped.
constexpr std::u16string_view semivowels = u"йў";

// The sets are parts of one object, so that they are made in one pass and in one order.
class CSets {
public:
	CUnicodeSet Letters;
	CUnicodeSet LowercaseLetters;
	CUnicodeSet UppercaseLetters;
	CUnicodeSet ModifierLetters;
	CUnicodeSet Vowels;
	CUnicodeSet DecimalNumerals;
	CUnicodeSet LetterNumerals;
	// Filled from the list and not by category, so a sign may be in two sets: the ASCII apostrophe
	// is also among OtherPunctuationMarks, U+02BC among ModifierLetters.
	CUnicodeSet Accents = apostropheSigns;
	CUnicodeSet SpaceSeparators;
	CUnicodeSet DashPunctuationMarks;
	CUnicodeSet OpenPunctuationMarks;
	CUnicodeSet ClosePunctuationMarks;
	CUnicodeSet InitialQuotePunctuationMarks;
	CUnicodeSet OtherPunctuationMarks;
	CUnicodeSet CurrencySymbols;
	CUnicodeSet MathSymbols;
	CUnicodeSet OtherSymbols;
	CUnicodeSet ControlCharacters;
	CUnicodeSet FormatCharacters;
	CUnicodeSet PrivateUseCharacters;
	CUnicodeSet NotAssignedCharacters;
	CUnicodeSet AllLetters;

	CSets()
	{
		// The counter is wider than a character because a char16_t would wrap from 0xFFFF to 0 and
		// the loop would never end.
		for (char32_t character = 0; character < 0x10000; ++character)
			add(static_cast<char16_t>(character));
	}

private:
	void add(char16_t character)
	{
		const int category = u_charType(character);
		if (CUnicodeSet* set = setOf(category))
			set->Add(character);
		Unicode::symbolCases[character] = caseOf(category);
		// A letter with case gets into two sets: "a" into LowercaseLetters by its category and
		// into Letters here. Letters without case have reached Letters through setOf and are not
		// tried as vowels.
		if (Unicode::symbolCases[character] != Unicode::SC_None) {
			Letters.Add(character);
			addVowel(character);
		}
		// This has to come last, since Letters is complete for this character only after both
		// steps above.
		if (Letters.Contains(character) || category == U_MODIFIER_LETTER || isVowelSign(character, category))
			AllLetters.Add(character);
	}

	void addVowel(char16_t letter)
	{
		// "É" becomes "é" and then "e", which is listed. "Й" ends as "и", which is listed too, but
		// its lower case "й" is a semivowel and keeps it out.
		const char16_t lower = ToLowerCase(letter);
		// DropAccents builds its table when first called, so it works here although static objects
		// are still being initialised.
		const char16_t plain = Unicode::DropAccents(lower);
		if (vowels.find(plain) != vowels.npos && semivowels.find(lower) == semivowels.npos)
			Vowels.Add(letter);
	}

	// The alphabetic property separates dependent vowels, as Indic scripts write them, from marks
	// like the acute accent, which share the category but lack the property.
	static bool isVowelSign(char16_t character, int category)
	{
		return (category == U_NON_SPACING_MARK || category == U_COMBINING_SPACING_MARK) && u_isUAlphabetic(character);
	}

	static Unicode::TSymbolCase caseOf(int category)
	{
		switch (category) {
		case U_LOWERCASE_LETTER:
			return Unicode::SC_Lower;
		case U_UPPERCASE_LETTER:
			return Unicode::SC_Upper;
		case U_TITLECASE_LETTER:
			return Unicode::SC_Title;
		default:
			return Unicode::SC_None;
		}
	}

	CUnicodeSet* setOf(int category)
	{
		switch (category) {
		case U_LOWERCASE_LETTER:
			return &LowercaseLetters;
		case U_UPPERCASE_LETTER:
		// Titlecase letters such as "ǅ" share the set of the capitals; only symbolCases tells them
		// apart.
		case U_TITLECASE_LETTER:
			return &UppercaseLetters;
		case U_OTHER_LETTER:
			return &Letters;
		case U_MODIFIER_LETTER:
			return &ModifierLetters;
		case U_DECIMAL_DIGIT_NUMBER:
			return &DecimalNumerals;
		case U_LETTER_NUMBER:
			return &LetterNumerals;
		case U_SPACE_SEPARATOR:
			return &SpaceSeparators;
		case U_DASH_PUNCTUATION:
			return &DashPunctuationMarks;
		case U_START_PUNCTUATION:
			return &OpenPunctuationMarks;
		case U_END_PUNCTUATION:
			return &ClosePunctuationMarks;
		case U_INITIAL_PUNCTUATION:
			return &InitialQuotePunctuationMarks;
		case U_OTHER_PUNCTUATION:
			return &OtherPunctuationMarks;
		case U_CURRENCY_SYMBOL:
			return &CurrencySymbols;
		case U_MATH_SYMBOL:
			return &MathSymbols;
		case U_OTHER_SYMBOL:
			return &OtherSymbols;
		case U_CONTROL_CHAR:
			return &ControlCharacters;
		case U_FORMAT_CHAR:
			return &FormatCharacters;
		case U_PRIVATE_USE_CHAR:
			return &PrivateUseCharacters;
		case U_UNASSIGNED:
			return &NotAssignedCharacters;
		// Closing quotes, combining marks, surrogates and numbers such as "½" have no set of their
		// own.
		default:
			return nullptr;
		}
	}
};

const CSets sets;

} // namespace

namespace LettersSets {

// constinit has the references bound before any dynamic initialisation runs, so code in other
// static initialisers never meets an unbound one. The contents arrive with the constructor of
// sets.
constinit const CUnicodeSet& Letters = sets.Letters;
constinit const CUnicodeSet& LowercaseLetters = sets.LowercaseLetters;
constinit const CUnicodeSet& UppercaseLetters = sets.UppercaseLetters;
constinit const CUnicodeSet& ModifierLetters = sets.ModifierLetters;
constinit const CUnicodeSet& Vowels = sets.Vowels;
constinit const CUnicodeSet& DecimalNumerals = sets.DecimalNumerals;
constinit const CUnicodeSet& LetterNumerals = sets.LetterNumerals;
constinit const CUnicodeSet& Accents = sets.Accents;
constinit const CUnicodeSet& SpaceSeparators = sets.SpaceSeparators;
constinit const CUnicodeSet& DashPunctuationMarks = sets.DashPunctuationMarks;
constinit const CUnicodeSet& OpenPunctuationMarks = sets.OpenPunctuationMarks;
constinit const CUnicodeSet& ClosePunctuationMarks = sets.ClosePunctuationMarks;
constinit const CUnicodeSet& InitialQuotePunctuationMarks = sets.InitialQuotePunctuationMarks;
constinit const CUnicodeSet& OtherPunctuationMarks = sets.OtherPunctuationMarks;
constinit const CUnicodeSet& CurrencySymbols = sets.CurrencySymbols;
constinit const CUnicodeSet& MathSymbols = sets.MathSymbols;
constinit const CUnicodeSet& OtherSymbols = sets.OtherSymbols;
constinit const CUnicodeSet& ControlCharacters = sets.ControlCharacters;
constinit const CUnicodeSet& FormatCharacters = sets.FormatCharacters;
constinit const CUnicodeSet& PrivateUseCharacters = sets.PrivateUseCharacters;
constinit const CUnicodeSet& NotAssignedCharacters = sets.NotAssignedCharacters;

} // namespace LettersSets

const CUnicodeSet& Unicode::GetLetters() { return sets.AllLetters; }
const CUnicodeSet& Unicode::GetDigits() { return sets.DecimalNumerals; }
