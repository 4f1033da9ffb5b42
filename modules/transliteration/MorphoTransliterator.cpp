/*
 * Turns a word in Latin letters into the Russian words it may stand for. GetVariants puts it in
 * lower case, findRules cuts it from left to right into entries of RussianRules, and combine
 * writes out their choices until there are enough. Nothing is kept between calls.
 */
#include "modules/transliteration/MorphoTransliterator.h"

#include "base/ObjectRegistry.h"
#include "modules/letters/Letters.h"

namespace Transliteration {

namespace {

// What Latin letters stand for in Russian, longer groups first, likelier letters first.
struct CRule {
	std::u16string_view Latin;
	// Places that aren't filled are empty and end the list, so the choices must stand without
	// gaps.
	std::u16string_view Russian[3];
};
// The first entry that fits is taken, so a group must come before any shorter one it begins with:
// with "s" ahead of "sh", ш would never be found.
constexpr CRule RussianRules[] = {
	{u"shch", {u"щ"}}, {u"sch", {u"щ", u"ш"}}, {u"zh", {u"ж"}},      {u"kh", {u"х"}},       {u"ts", {u"ц", u"тс"}},
	{u"ch", {u"ч"}},   {u"sh", {u"ш"}},        {u"yu", {u"ю"}},      {u"ju", {u"ю"}},       {u"ya", {u"я"}},
	{u"ja", {u"я"}},   {u"yo", {u"ё"}},        {u"jo", {u"ё"}},      {u"ye", {u"е"}},       {u"je", {u"е"}},
	{u"a", {u"а"}},    {u"b", {u"б"}},         {u"c", {u"ц", u"к"}}, {u"d", {u"д"}},        {u"e", {u"е", u"э", u"ё"}},
	{u"f", {u"ф"}},    {u"g", {u"г"}},         {u"h", {u"х", u"г"}}, {u"i", {u"и", u"й"}},  {u"j", {u"й", u"ж"}},
	{u"k", {u"к"}},    {u"l", {u"л", u"ль"}},  {u"m", {u"м"}},       {u"n", {u"н", u"нь"}}, {u"o", {u"о"}},
	{u"p", {u"п"}},    {u"q", {u"к"}},         {u"r", {u"р"}},       {u"s", {u"с"}},        {u"t", {u"т", u"ть"}},
	{u"u", {u"у"}},    {u"v", {u"в"}},         {u"w", {u"в"}},       {u"x", {u"кс", u"х"}}, {u"y", {u"ы", u"й", u"у"}},
	{u"z", {u"з"}},    {u"'", {u"ь", u"ъ"}},
};

class CMorphoTransliterator : public IMorphoTransliterator {
public:
	void Initialize(std::uint16_t language) override
	{
		// Only a check: GetVariants works the same without this call.
		Verify(IsLanguageSupported(language), "nobody writes this language in foreign letters");
	}
	bool IsLanguageSupported(std::uint16_t language) const override
	{
		return Languages::GetPrimaryLanguage(language) == Languages::PL_Russian;
	}

	bool GetVariants(std::u16string_view word, int maximumCount, CArray<CUnicodeString>& variants) const override
	{
		variants.clear();
		CUnicodeString lower = word;
		lower.MakeLower();
		CArray<const CRule*> rules;
		if (findRules(lower, rules))
			combine(rules, static_cast<std::size_t>(maximumCount), variants);
		// Only a capital at the front is restored: "Shum" gives "Шум". Each rule adds at least one
		// letter, so a variant of a word that isn't empty has a front.
		if (!word.empty() && Unicode::IsUpperCase(word.front())) {
			for (CUnicodeString& variant : variants)
				variant.front() = ToUpperCase(variant.front());
		}
		return !variants.empty();
	}

private:
	// Cuts a word into what the rules know; false when it has anything else.
	static bool findRules(std::u16string_view word, CArray<const CRule*>& rules)
	{
		// A cut is never taken back: "yo" is read as ё, not as y and o. The pointers lead into the
		// constant table and so stay valid.
		while (!word.empty()) {
			const auto rule = std::ranges::find_if(
				RussianRules, [word](const CRule& candidate) { return word.starts_with(candidate.Latin); });
			if (rule == std::end(RussianRules))
				return false;
			rules.push_back(rule);
			word.remove_prefix(rule->Latin.size());
		}
		return true;
	}

	// Writes the word with every combination of letters; the last ones change first.
	static void combine(std::span<const CRule* const> rules, std::size_t maximumCount, CArray<CUnicodeString>& variants)
	{
		CArray<std::size_t> choices(rules.size());
		const auto takeNextChoice = [&](std::size_t place) {
			const auto& letters = rules[place]->Russian;
			// The size is checked first, because "e" fills all three places and has no empty one
			// to stop at.
			const bool hasNext = choices[place] + 1 < std::size(letters) && !letters[choices[place] + 1].empty();
			choices[place] = hasNext ? choices[place] + 1 : 0;
			return hasNext;
		};
		// Counts like an odometer: a place that runs out returns to its first choice and passes
		// the step to the left, and when all have run out the loop ends. "privet" has 2 choices
		// for i, 3 for e and 2 for t, so 12 variants, beginning with привет, приветь, привэт.
		for (bool isOther = true; isOther && variants.size() < maximumCount;) {
			CUnicodeString& variant = variants.emplace_back();
			for (std::size_t place = 0; place < rules.size(); ++place)
				variant += rules[place]->Russian[choices[place]];
			isOther = false;
			for (std::size_t place = rules.size(); place > 0 && !isOther; --place)
				isOther = takeNextChoice(place - 1);
		}
	}
};

const CClassRegistration<CMorphoTransliterator> registration(u"Sembra.MorphoTransliterator");

} // namespace

} // namespace Transliteration
