#pragma once

#include "base/Base.h"

// What the engine knows about characters and about the writing of languages. Everything here may be used while other
// libraries initialise their constants. Languages are named by 16-bit Windows language numbers.

// Characters by kind.
namespace LettersSets {

extern const CUnicodeSet& Letters; // without modifier letters
extern const CUnicodeSet& LowercaseLetters;
extern const CUnicodeSet& UppercaseLetters;
extern const CUnicodeSet& ModifierLetters;
extern const CUnicodeSet& Vowels; // Latin, Greek and Cyrillic
extern const CUnicodeSet& DecimalNumerals;
extern const CUnicodeSet& LetterNumerals; // Ⅳ, ⅸ
extern const CUnicodeSet& Accents;        // apostrophes and what is written for them
extern const CUnicodeSet& SpaceSeparators;
extern const CUnicodeSet& DashPunctuationMarks;
extern const CUnicodeSet& OpenPunctuationMarks;
extern const CUnicodeSet& ClosePunctuationMarks;
extern const CUnicodeSet& InitialQuotePunctuationMarks;
extern const CUnicodeSet& OtherPunctuationMarks;
extern const CUnicodeSet& CurrencySymbols;
extern const CUnicodeSet& MathSymbols;
extern const CUnicodeSet& OtherSymbols;
extern const CUnicodeSet& ControlCharacters;
extern const CUnicodeSet& FormatCharacters;
extern const CUnicodeSet& PrivateUseCharacters;
extern const CUnicodeSet& NotAssignedCharacters;

} // namespace LettersSets

namespace Languages {

// Languages that share their low ten bits differ by country only.
enum TPrimaryLanguage {
	PL_Chinese = 0x04,
	PL_German = 0x07,
	PL_Greek = 0x08,
	PL_English = 0x09,
	PL_French = 0x0C,
	PL_Japanese = 0x11,
	PL_Korean = 0x12,
	PL_Russian = 0x19,
	PL_Turkish = 0x1F,
	PL_Azerbaijani = 0x2C
};
constexpr TPrimaryLanguage GetPrimaryLanguage(std::uint16_t language)
{
	return static_cast<TPrimaryLanguage>(language & 0x3FF);
}

std::uint16_t GetId(std::u16string_view name); // "English", "ChineseTaiwan"; an internal error for unknown names
CUnicodeString GetDisplayName(std::uint16_t language);

const CUnicodeSet& GetAlphabet(std::uint16_t language);
// The letter that the alphabet begins with, in the order of the language's dictionaries: "А" in Russian, though "Ё" has
// a smaller code. 0 if the alphabet has no such letters.
char16_t GetFirstLowercaseLetter(std::uint16_t language);
char16_t GetFirstUppercaseLetter(std::uint16_t language);
const CUnicodeSet& GetPrefixes(std::uint16_t language); // what else may begin a word
const CUnicodeSet& GetSuffixes(std::uint16_t language); // what else may end a word
const CUnicodeSet& GetInterwordPunctuators(std::uint16_t language);
const CUnicodeSet& GetIgnorableSymbols(std::uint16_t language);
const CUnicodeSet& GetDigits(std::uint16_t language);
const CUnicodeSet& GetNumberPrefixes(std::uint16_t language);
const CUnicodeSet& GetNumberSuffixes(std::uint16_t language);
const CUnicodeSet& GetNumberSeparators(std::uint16_t language);

} // namespace Languages

namespace Unicode {

enum TSymbolCase : std::uint8_t { SC_None = 0, SC_Lower = 1, SC_Upper = 2, SC_Title = 3 };
enum TSymbolPosition { SP_Inner = 0, SP_First = 1, SP_Last = 2, SP_Only = 3 }; // of a letter in its word

extern TSymbolCase symbolCases[0x10000];
inline TSymbolCase GetSymbolCase(char16_t character) { return symbolCases[character]; }
inline bool IsUpperCase(char16_t character) { return symbolCases[character] >= SC_Upper; }

const CUnicodeSet& GetLetters(); // of every script, with modifier letters and vowel signs
const CUnicodeSet& GetDigits();
bool IsKanji(char16_t character);
bool IsKana(char16_t character);

char16_t ConvertToUpperCase(char16_t character, std::uint16_t language, TSymbolPosition position);
char16_t ConvertToLowerCase(char16_t character, std::uint16_t language, TSymbolPosition position);
// Every character is converted for the same position.
void MakeLower(CUnicodeString& text, std::uint16_t language, TSymbolPosition position);
bool AreCaseInsensitiveEqual(char16_t first, char16_t second, std::uint16_t language, TSymbolPosition position);
bool AreCaseInsensitiveEqual(std::u16string_view first, std::u16string_view second, std::uint16_t language,
                             TSymbolPosition position);

// A Cyrillic letter that looks like a Latin one becomes the Latin letter, and the other way round.
char16_t CorrectCyrillicLetters(char16_t character);
char16_t CorrectToCyrillicLetters(char16_t character);

// The letter without its accents, whatever the language.
char16_t DropAccents(char16_t character);
// Letters that the language's alphabet has stay as they are; others lose their accent: "é" is "e" in English.
char16_t DropInternationalAccent(char16_t character, std::uint16_t language);
// Leaves out what writers of the language may leave out: stress marks, foreign accents, the dots of the Russian "ё".
CUnicodeString DropOptionalAccents(std::u16string_view text, std::uint16_t language);

// One character for all forms that differ by their width or their code only: "Ａ" is "A".
char16_t NormalizeInLanguage(char16_t character, std::uint16_t language);
// Accents that stand behind their letters are joined to them, too.
CUnicodeString NormalizeToLanguage(std::u16string_view text, std::uint16_t language);

// Writes the letters of a ligature, or the character itself, and returns their number.
inline constexpr int MaxLigatureLength = 3;
int ExpandTypographicLigature(char16_t (&letters)[MaxLigatureLength], char16_t character);
CUnicodeString ExpandTypographicLigatures(std::u16string_view text);

} // namespace Unicode
