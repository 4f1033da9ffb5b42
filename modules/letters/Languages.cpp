/*
 * Tells which characters a language is written with, from the locale data of ICU and some fixed
 * additions. The functions at the end go through getLanguage, which returns the finished record
 * from a table indexed by language number, or has makeLanguage build it under a lock on the first
 * request. A record is published only when complete and is not changed afterwards, so threads read
 * it without locking. Names and language numbers are matched by a short table, which needs no
 * record.
 */
#include "modules/letters/Letters.h"

#include <atomic>
#include <mutex>
#include <unicode/coll.h>
#include <unicode/dcfmtsym.h>
#include <unicode/locid.h>
#include <unicode/numsys.h>
#include <unicode/uloc.h>
#include <unicode/ulocdata.h>
#include <unicode/uniset.h>

namespace {

struct CLanguageName {
	std::u16string_view Name;
	std::uint16_t Language;
};

constexpr CLanguageName languageNames[] = {
	{u"English", 1033}, {u"Russian", 1049},    {u"German", 1031},        {u"French", 1036}, {u"Spanish", 1034},
	{u"Italian", 1040}, {u"Portuguese", 2070}, {u"Dutch", 1043},         {u"Greek", 1032},  {u"Japanese", 1041},
	{u"Korean", 1042},  {u"ChinesePRC", 2052}, {u"ChineseTaiwan", 1028},
};

// Warnings of ICU count as success, so data that falls back to a more general locale is accepted.
void check(UErrorCode error) { Verify(U_SUCCESS(error), u_errorName(error)); }

// A number that ICU can't match gives the root locale, so every number gets some record instead of
// an error.
icu::Locale localeOf(std::uint16_t language)
{
	char name[ULOC_FULLNAME_CAPACITY];
	UErrorCode error = U_ZERO_ERROR;
	uloc_getLocaleForLCID(language, name, std::size(name), &error);
	return U_SUCCESS(error) ? icu::Locale(name) : icu::Locale::getRoot();
}

void add(CUnicodeSet& set, const icu::UnicodeSet& members)
{
	// Both ends of a range belong to it. Characters above U+FFFF are left out, since the set holds
	// single 16-bit units.
	for (int range = 0; range < members.getRangeCount(); ++range) {
		for (UChar32 member = members.getRangeStart(range); member <= members.getRangeEnd(range); ++member) {
			if (member < 0x10000)
				set.Add(static_cast<char16_t>(member));
		}
	}
}

// Points into the ICU string, which must live and stay unchanged as long as the view is used.
std::u16string_view view(const icu::UnicodeString& text) { return {text.getBuffer(), std::size_t(text.length())}; }

// Which characters a language is written with.
class CLanguage {
public:
	CUnicodeSet Alphabet;
	char16_t FirstLowercaseLetter = 0;
	char16_t FirstUppercaseLetter = 0;
	CUnicodeSet InterwordPunctuators;
	CUnicodeSet Digits = u"0123456789";
	CUnicodeSet NumberPrefixes = u"+-−±";
	CUnicodeSet NumberSuffixes = u"%‰"; // not "°": minutes may follow it without a space
	CUnicodeSet NumberSeparators = u".,-/:‐‑–";

	// The order matters: findFirstLetters searches the alphabet that addAlphabet fills. This runs
	// while makeLanguage holds its lock, which is not recursive, so nothing here may ask for a
	// language that is not made yet.
	explicit CLanguage(std::uint16_t language)
	{
		const icu::Locale locale = localeOf(language);
		addAlphabet(locale);
		findFirstLetters(locale);
		addPunctuators(locale);
		addNumbers(locale);
	}

private:
	void addAlphabet(const icu::Locale& locale)
	{
		CUnicodeSet letters;
		add(letters, customarySet(locale, ULOCDATA_ES_STANDARD));
		// The intersection applies to all three scripts together. It keeps letters and letter
		// numbers such as 〇, and drops signs that are neither, such as the radical ⺀.
		if (letters.Contains(u'一')) // the customary set has a few thousand ideographs, texts have them all
			add(letters, scriptLetters(u"[[:Han:][:Hiragana:][:Katakana:]&[[:L:][:Nl:]]]"));
		// The counter is wider than a character: a 16-bit one would wrap from 0xFFFF to 0 and
		// never end the loop.
		for (char32_t letter = 0; letter < 0x10000; ++letter) {
			if (letters.Contains(static_cast<char16_t>(letter)))
				Alphabet.Add(ToUpperCase(static_cast<char16_t>(letter)));
		}
		// The usual capital form of ß is the two letters SS, which no single character can hold,
		// so the capital ẞ is added by name.
		if (letters.Contains(u'ß'))
			Alphabet.Add(u'ẞ');
		Alphabet.Add(letters);
	}

	void findFirstLetters(const icu::Locale& locale)
	{
		UErrorCode error = U_ZERO_ERROR;
		const std::unique_ptr<icu::Collator> order(icu::Collator::createInstance(locale, error));
		check(error);
		// Finds the first letter by the sorting rules of the language, not by code. In Greek, ά
		// (U+03AC) is met before α (U+03B1), but α sorts before it and takes its place. Among
		// letters that compare equal the lowest code stays; without any letter of the case the
		// result is 0.
		const auto findFirst = [&](const CUnicodeSet& sameCase) {
			char16_t first = 0;
			for (char32_t character = 0; character < 0x10000; ++character) {
				const auto letter = static_cast<char16_t>(character);
				if (Alphabet.Contains(letter) && sameCase.Contains(letter) &&
				    (first == 0 || order->compare(&letter, 1, &first, 1, error) == UCOL_LESS))
					first = letter;
			}
			return first;
		};
		FirstLowercaseLetter = findFirst(LettersSets::LowercaseLetters);
		FirstUppercaseLetter = findFirst(LettersSets::UppercaseLetters);
		// One check serves both searches, because ICU calls leave an error that has occurred in
		// place.
		check(error);
	}

	void addPunctuators(const icu::Locale& locale)
	{
		add(InterwordPunctuators, customarySet(locale, ULOCDATA_ES_PUNCTUATION));
		InterwordPunctuators.Add(u".,;:!?'\"()-–—…«»‹›“”„‘’‚");
	}

	void addNumbers(const icu::Locale& locale)
	{
		UErrorCode error = U_ZERO_ERROR;
		icu::Locale nativeLocale = locale;
		// Asks for the language's own digits; the locale by itself may prefer the European ones.
		nativeLocale.setKeywordValue("numbers", "native", error);
		const std::unique_ptr<icu::NumberingSystem> native(icu::NumberingSystem::createInstance(nativeLocale, error));
		check(error);
		const icu::UnicodeString digits = native->getDescription();
		// The description of an algorithmic system names rules instead of listing digits, so it
		// must not get into the set.
		if (!native->isAlgorithmic() && LettersSets::DecimalNumerals.ContainsAll(view(digits)))
			Digits.Add(view(digits));
		const icu::DecimalFormatSymbols symbols(locale, error);
		check(error);
		// These may lie outside the fixed list: French, for one, groups digits with a no-break
		// space.
		NumberSeparators.Add(view(symbols.getConstSymbol(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol)));
		NumberSeparators.Add(view(symbols.getConstSymbol(icu::DecimalFormatSymbols::kGroupingSeparatorSymbol)));
	}

	static icu::UnicodeSet scriptLetters(std::u16string_view pattern)
	{
		UErrorCode error = U_ZERO_ERROR;
		icu::UnicodeSet letters(icu::UnicodeString(pattern.data(), static_cast<int>(pattern.size())), error);
		check(error);
		return letters;
	}

	static icu::UnicodeSet customarySet(const icu::Locale& locale, ULocaleDataExemplarSetType type)
	{
		UErrorCode error = U_ZERO_ERROR;
		const icu::LocalULocaleDataPointer data(ulocdata_open(locale.getName(), &error));
		icu::UnicodeSet result;
		// Option 0 takes the set as the locale data has it, without adding case variants, which is
		// why addAlphabet adds the capitals. If opening failed, this call does nothing and the
		// check reports the first error.
		ulocdata_getExemplarSet(data.getAlias(), result.toUSet(), 0, type, &error);
		check(error);
		return result;
	}
};

// Made when they are asked for first, and never changed or freed.
std::atomic<const CLanguage*> languages[0x10000];

const CLanguage& makeLanguage(std::uint16_t number)
{
	static std::mutex lock;
	const std::lock_guard guard(lock);
	// Another thread may have made the record while this one waited. The lock already orders the
	// two, so a relaxed load is enough.
	const CLanguage* language = languages[number].load(std::memory_order_relaxed);
	if (language == nullptr) {
		language = new CLanguage(number);
		// Stored after the constructor is done: if that throws, the entry stays null and the next
		// request tries again.
		languages[number].store(language, std::memory_order_release);
	}
	return *language;
}

const CLanguage& getLanguage(std::uint16_t number)
{
	const CLanguage* language = languages[number].load(std::memory_order_acquire);
	return language != nullptr ? *language : makeLanguage(number);
}

const CUnicodeSet& apostrophes()
{
	static const CUnicodeSet set(u"'’");
	return set;
}

} // namespace

namespace Languages {

// The comparison is exact, including case: "ChinesePRC" gives 2052, "chinesePRC" an error.
std::uint16_t GetId(std::u16string_view name)
{
	for (const CLanguageName& language : languageNames) {
		if (language.Name == name)
			return language.Language;
	}
	GenerateInternalError("no language has this name: " + Utf8Str(name));
}

CUnicodeString GetDisplayName(std::uint16_t language)
{
	// The table goes first, so that for its languages GetId takes the name back. Others get the
	// English name from ICU.
	for (const CLanguageName& known : languageNames) {
		if (known.Language == language)
			return CUnicodeString(known.Name);
	}
	icu::UnicodeString name;
	localeOf(language).getDisplayName(icu::Locale::getEnglish(), name);
	return CUnicodeString(view(name));
}

// The references returned here and below stay valid to the end of the process, as records are not
// freed.
const CUnicodeSet& GetAlphabet(std::uint16_t language) { return getLanguage(language).Alphabet; }
char16_t GetFirstLowercaseLetter(std::uint16_t language) { return getLanguage(language).FirstLowercaseLetter; }
char16_t GetFirstUppercaseLetter(std::uint16_t language) { return getLanguage(language).FirstUppercaseLetter; }
// The same two apostrophes, straight and curly, serve as prefixes and suffixes whatever the
// language.
const CUnicodeSet& GetPrefixes(std::uint16_t) { return apostrophes(); }
const CUnicodeSet& GetSuffixes(std::uint16_t) { return apostrophes(); }
const CUnicodeSet& GetInterwordPunctuators(std::uint16_t language)
{
	return getLanguage(language).InterwordPunctuators;
}
const CUnicodeSet& GetIgnorableSymbols(std::uint16_t)
{
	static const CUnicodeSet set(u"\u00AD\u200B\u2060\uFEFF"); // soft hyphen, invisible spaces
	return set;
}
const CUnicodeSet& GetDigits(std::uint16_t language) { return getLanguage(language).Digits; }
const CUnicodeSet& GetNumberPrefixes(std::uint16_t language) { return getLanguage(language).NumberPrefixes; }
const CUnicodeSet& GetNumberSuffixes(std::uint16_t language) { return getLanguage(language).NumberSuffixes; }
const CUnicodeSet& GetNumberSeparators(std::uint16_t language) { return getLanguage(language).NumberSeparators; }

} // namespace Languages
