/*
 * Checks the character sets, the alphabets of languages and the conversions of letters. The sets
 * are tested from tables that pair members with near misses, and the conversions with single
 * letters whose result depends on the language or on the position in the word. One test asks for
 * the same alphabet from several threads at once.
 */
#include "modules/letters/Letters.h"

#include <thread>

namespace {

constexpr std::uint16_t English = 1033;
constexpr std::uint16_t Russian = 1049;
constexpr std::uint16_t German = 1031;
constexpr std::uint16_t French = 1036;
constexpr std::uint16_t Greek = 1032;
constexpr std::uint16_t Turkish = 1055;
constexpr std::uint16_t Japanese = 1041;
constexpr std::uint16_t Arabic = 1025;

// Constants of other libraries are built from these sets.
const CUnicodeSet builtWhileInitialising = LettersSets::Letters | LettersSets::DecimalNumerals | u"_";

TEST(LettersSets, HoldTheCharactersOfTheirKind)
{
	// Others holds characters that are easily taken for members, such as the minus sign beside the
	// dashes or the superscript two beside the digits.
	const struct {
		const CUnicodeSet& Set;
		std::u16string_view Members;
		std::u16string_view Others;
	} cases[] = {
		{builtWhileInitialising, u"aЯ0_٣", u"-ʰ"},
		{LettersSets::Letters, u"aÉßяΩ中あǅ", u"1-ʰ_\u0301"},
		{LettersSets::LowercaseLetters, u"aßя", u"AЯ中1"},
		{LettersSets::UppercaseLetters, u"AЯǅ", u"aя中1"},
		{LettersSets::ModifierLetters, u"ʰー々", u"aя"},
		{LettersSets::Vowels, u"aÉyёИЮїΩ", u"bйЙўъ中"},
		{LettersSets::DecimalNumerals, u"09٣３", u"²Ⅳ"},
		{LettersSets::LetterNumerals, u"Ⅳⅸ", u"IV4"},
		{LettersSets::Accents, u"'’ʼ´`", u"\"-\u0301"},
		{LettersSets::SpaceSeparators, u" \u00A0\u3000", u"\t\n"},
		{LettersSets::DashPunctuationMarks, u"-–—‑", u"_−"},
		{LettersSets::OpenPunctuationMarks, u"([{„", u")«<"},
		{LettersSets::ClosePunctuationMarks, u")]}", u"(»>"},
		{LettersSets::InitialQuotePunctuationMarks, u"«“‘", u"»”\""},
		{LettersSets::OtherPunctuationMarks, u".,!?\"'…。", u"-(«"},
		{LettersSets::CurrencySymbols, u"$€£", u"%"},
		{LettersSets::MathSymbols, u"+<=×−", u"-*"},
		{LettersSets::OtherSymbols, u"©°№", u"+$"},
		{LettersSets::ControlCharacters, u"\t\x7F", u" "},
		{LettersSets::FormatCharacters, u"\u00AD\u200B\uFEFF", u" "},
		{LettersSets::PrivateUseCharacters, u"\uE000\uF8FF", u"a"},
		{LettersSets::NotAssignedCharacters, u"\uFFFF\u0378", u"a\uE000"},
		{Unicode::GetLetters(), u"aяーऊि", u"1-\u0301"},
	};
	for (const auto& test : cases) {
		SCOPED_TRACE(Utf8Str(test.Members));
		// Members must all be in the set, and not one of Others may be; ContainsAny is what makes
		// a single wrong character fail the row.
		EXPECT_TRUE(test.Set.ContainsAll(test.Members));
		EXPECT_FALSE(test.Set.ContainsAny(test.Others));
	}
}

TEST(Languages, KnowWhatTheyAreWrittenWith)
{
	// The same character may change sides with the language: é is outside the English alphabet and
	// inside the French one.
	const struct {
		const CUnicodeSet& Set;
		std::u16string_view Members;
		std::u16string_view Others;
	} cases[] = {
		{Languages::GetAlphabet(English), u"azAZ", u"éя1-"},
		{Languages::GetAlphabet(Russian), u"аяёАЯЁй", u"aі1-"},
		{Languages::GetAlphabet(German), u"aßẞÄü", u"é"},
		{Languages::GetAlphabet(French), u"éÉœ", u"ß"},
		{Languages::GetAlphabet(Greek), u"άωςΣΏ", u"a"},
		{Languages::GetAlphabet(Japanese), u"あアー々龜中", u"aя。"},
		{Languages::GetInterwordPunctuators(English), u".,;:!?()'\"-”", u"aN_1 "},
		{Languages::GetInterwordPunctuators(Japanese), u"。、「」", u"あ"},
		{Languages::GetDigits(English), u"0123456789", u"٣a"},
		{Languages::GetDigits(Arabic), u"09٣", u"३"},
		{Languages::GetDigits(Japanese), u"09", u"一"},
		{Languages::GetNumberSeparators(English), u",.-:/", u" 1x"},
		{Languages::GetNumberPrefixes(English), u"+-", u"$1"},
		{Languages::GetNumberSuffixes(English), u"%", u".1"},
	};
	for (const auto& test : cases) {
		SCOPED_TRACE(Utf8Str(test.Members));
		EXPECT_TRUE(test.Set.ContainsAll(test.Members));
		EXPECT_FALSE(test.Set.ContainsAny(test.Others));
	}
	// Letters that come first by their codes only are "Ё" and "ά".
	EXPECT_EQ(Languages::GetFirstUppercaseLetter(Russian), u'А');
	EXPECT_EQ(Languages::GetFirstLowercaseLetter(Greek), u'α');
	// A script without case has no lowercase letter to give, and the answer is 0.
	EXPECT_EQ(Languages::GetFirstLowercaseLetter(Japanese), 0);
	EXPECT_EQ(Languages::GetId(u"Russian"), Russian);
	EXPECT_EQ(Languages::GetDisplayName(English), u"English");
	EXPECT_EQ(Languages::GetDisplayName(1045), u"Polish (Poland)");
	// An unknown name is an error and not a zero identifier.
	EXPECT_THROW(Languages::GetId(u"Martian"), CInternalException);
}

TEST(Languages, AreMadeOnceForAllThreads)
{
	// There is one slot for each thread, and each thread writes its own slot, so the vector itself
	// needs no lock.
	std::vector<const CUnicodeSet*> alphabets(8);
	{
		// The threads join when this vector is destroyed at the end of the block, so every slot is
		// filled before the comparison. The language 1030 is used nowhere else in these tests,
		// which lets its first request fall to the threads.
		std::vector<std::jthread> threads;
		for (const CUnicodeSet*& alphabet : alphabets)
			threads.emplace_back([&alphabet] { alphabet = &Languages::GetAlphabet(1030); });
	}
	// Equal addresses show that the threads share one set and did not each get a copy.
	EXPECT_EQ(std::count(alphabets.begin(), alphabets.end(), alphabets[0]), 8);
	EXPECT_TRUE(alphabets[0]->Contains(u'ø'));
}

TEST(Unicode, CaseFollowsLanguageAndPosition)
{
	using namespace Unicode;
	EXPECT_EQ(GetSymbolCase(u'я'), SC_Lower);
	EXPECT_EQ(GetSymbolCase(u'Я'), SC_Upper);
	// This single character shows a capital and a small letter together, so it is neither upper
	// nor lower case. The set of uppercase letters above still counts it in.
	EXPECT_EQ(GetSymbolCase(u'ǅ'), SC_Title);
	EXPECT_EQ(GetSymbolCase(u'中'), SC_None);
	EXPECT_EQ(GetSymbolCase(u'7'), SC_None);

	EXPECT_EQ(ConvertToUpperCase(u'i', English, SP_First), u'I');
	EXPECT_EQ(ConvertToUpperCase(u'i', Turkish, SP_First), u'İ');
	EXPECT_EQ(ConvertToLowerCase(u'I', Turkish, SP_Inner), u'ı');
	// Sigma has a special form at the end of a word. A letter standing alone is not treated as an
	// end and gets the usual form.
	EXPECT_EQ(ConvertToLowerCase(u'Σ', Greek, SP_Last), u'ς');
	EXPECT_EQ(ConvertToLowerCase(u'Σ', Greek, SP_Only), u'σ');
	EXPECT_TRUE(AreCaseInsensitiveEqual(u"Ёлка", u"ёЛКА", Russian, SP_Only));
	// A text that is only the beginning of the other is not equal to it.
	EXPECT_FALSE(AreCaseInsensitiveEqual(u"ёлка", u"ёлк", Russian, SP_Only));
	CUnicodeString text(u"Ещё Éric");
	// The text is changed in place, and Cyrillic letters are lowered although the language given
	// is French.
	MakeLower(text, French, SP_Only);
	EXPECT_EQ(text, u"ещё éric");
}

TEST(Unicode, FormsOfOneLetter)
{
	using namespace Unicode;
	// These letters look alike but have different codes: the argument is Cyrillic and the result
	// Latin, and the next line goes the other way.
	EXPECT_EQ(CorrectCyrillicLetters(u'С'), u'C');
	EXPECT_EQ(CorrectToCyrillicLetters(u'C'), u'С');
	EXPECT_EQ(CorrectCyrillicLetters(u'і'), u'i');
	// The correction is not symmetric. The Cyrillic і above becomes a Latin i, but a Latin i
	// stays, since the Russian alphabet has no such letter.
	EXPECT_EQ(CorrectToCyrillicLetters(u'i'), u'i');
	EXPECT_EQ(CorrectCyrillicLetters(u'ж'), u'ж');

	// An accent is dropped where the accented letter is foreign to the language, so é survives in
	// French and й in Russian.
	EXPECT_EQ(DropInternationalAccent(u'é', English), u'e');
	EXPECT_EQ(DropInternationalAccent(u'é', French), u'é');
	EXPECT_EQ(DropInternationalAccent(u'й', Russian), u'й');
	// Both the dots of ё and the separate stress mark are optional in Russian, and both go.
	EXPECT_EQ(DropOptionalAccents(u"ещё за\u0301мок", Russian), u"еще замок");
	EXPECT_EQ(DropOptionalAccents(u"cafe\u0301 naïve", English), u"cafe naive");
	// In French the separate accent is joined to its letter as é and stays, while the foreign ñ
	// loses its tilde.
	EXPECT_EQ(DropOptionalAccents(u"cafe\u0301 señor", French), u"café senor");

	EXPECT_EQ(NormalizeInLanguage(u'Ａ', English), u'A');
	EXPECT_EQ(NormalizeInLanguage(u'１', Japanese), u'1');
	EXPECT_EQ(NormalizeInLanguage(u'\u212A', English), u'K');
	// Wide forms and the Kelvin sign become plain characters, but a superscript stays, because
	// turning it into 2 would change the meaning.
	EXPECT_EQ(NormalizeInLanguage(u'²', English), u'²');
	EXPECT_EQ(NormalizeInLanguage(u'й', English), u'й');
	// The letter and its separate breve become the single character й, so the result is shorter
	// than the source.
	EXPECT_EQ(NormalizeToLanguage(u"и\u0306ｘ", Russian), u"йx");

	char16_t letters[MaxLigatureLength];
	// The result is the number of letters written. The buffer must have room for MaxLigatureLength
	// of them, and the text is read by that count.
	EXPECT_EQ(ExpandTypographicLigature(letters, u'ﬃ'), 3);
	EXPECT_EQ(std::u16string_view(letters, 3), u"ffi");
	// A letter that merely looks joined is no typographic ligature and is copied as it is, with a
	// count of 1.
	EXPECT_EQ(ExpandTypographicLigature(letters, u'æ'), 1);
	EXPECT_EQ(letters[0], u'æ');
	EXPECT_EQ(ExpandTypographicLigatures(u"oﬃce ﬁle"), u"office file");
}

} // namespace
