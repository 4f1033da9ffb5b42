/*
 * Turns words between English and Russian letters with ICU rules, picked by the primary languages
 * of the pair, and measures how far a transliterated word is from another one. Transliterate cuts
 * its text into runs of letters, sends each run through the rules in lower case and gives the
 * capitals back afterwards. GetDistance is built on Transliterate, so both need a successful
 * Initialize before they get a text that isn't empty.
 */
#include "modules/transliteration/Transliterator.h"

#include "base/ObjectRegistry.h"
#include "modules/letters/Letters.h"
#include "modules/transliteration/LetterDistance.h"
#include "modules/transliteration/LetterRules.h"

#include <unicode/translit.h>

namespace Transliteration {

namespace {

const char16_t* findRules(std::uint16_t sourceLanguage, std::uint16_t targetLanguage)
{
	using namespace Languages;
	const std::pair languages(GetPrimaryLanguage(sourceLanguage), GetPrimaryLanguage(targetLanguage));
	return languages == std::pair(PL_English, PL_Russian)   ? EnglishToRussian
	       : languages == std::pair(PL_Russian, PL_English) ? RussianToEnglish
	                                                        : nullptr;
}

class CTransliterator : public ITransliterator {
public:
	void SetDataFolder(std::u16string_view) override {} // all rules are in the module

	bool Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage) override
	{
		const char16_t* const found = findRules(sourceLanguage, targetLanguage);
		if (found == nullptr)
			return false;
		UErrorCode error = U_ZERO_ERROR;
		UParseError place;
		rules.reset(icu::Transliterator::createFromRules(u"Words", found, UTRANS_FORWARD, place, error));
		// False is kept for a pair without rules; rules that ICU can't parse fail this check
		// instead.
		Verify(U_SUCCESS(error), "the rules of a language can't be read");
		return true;
	}

	// Signs and digits stay as they are.
	CUnicodeString Transliterate(std::u16string_view text) const override
	{
		CUnicodeString result;
		const auto isLetter = [](char16_t character) { return Unicode::GetLetters().Contains(character); };
		for (auto begin = text.begin(); begin != text.end();) {
			const auto letters = std::find_if(begin, text.end(), isLetter);
			result.append(begin, letters);
			begin = std::find_if_not(letters, text.end(), isLetter);
			// A text that ends in signs or digits gives an empty run here, and nothing is added.
			result += transliterateLetters({letters, begin});
		}
		return result;
	}

	double GetDistance(std::u16string_view word, std::u16string_view other, double maximum) const override
	{
		// Only the first word is transliterated; the other must be in the target letters already.
		return std::min(GetLetterDistance(Transliterate(word), other), maximum);
	}

private:
	std::unique_ptr<icu::Transliterator> rules;

	CUnicodeString transliterateLetters(std::u16string_view letters) const
	{
		Verify(rules != nullptr, "the transliterator doesn't know its languages");
		CUnicodeString lower = letters;
		lower.MakeLower();
		icu::UnicodeString text(lower.data(), lower.Length());
		rules->transliterate(text);
		CUnicodeString result = std::u16string_view(text.getBuffer(), text.length());
		// A single capital raises just the first letter of its result: if it becomes "yu", the
		// outcome is "Yu", not "YU". Capitals inside a mixed run are lost. An empty run must not
		// reach letters[0], which the test of the result prevents.
		if (letters.size() > 1 && std::ranges::all_of(letters, Unicode::IsUpperCase))
			result.MakeUpper();
		else if (!result.empty() && Unicode::IsUpperCase(letters[0]))
			result[0] = ToUpperCase(result[0]);
		return result;
	}
};

const CClassRegistration<CTransliterator> transliteratorRegistration(u"Sembra.TransliteratorClass");

} // namespace

} // namespace Transliteration
