#include "modules/transliteration/MorphoTransliterator.h"

#include "base/ObjectRegistry.h"
#include "modules/letters/Letters.h"

namespace Transliteration {

namespace {

// What Latin letters stand for in Russian, longer groups first, likelier letters first.
struct CRule {
	std::u16string_view Latin;
	std::u16string_view Russian[3];
};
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
		addVariants(lower, {}, static_cast<std::size_t>(maximumCount), variants);
		if (!word.empty() && Unicode::IsUpperCase(word.front())) {
			for (CUnicodeString& variant : variants)
				variant.front() = ToUpperCase(variant.front());
		}
		return !variants.empty();
	}

private:
	// Goes on from what the letters so far became.
	static void addVariants(std::u16string_view rest, const CUnicodeString& written, std::size_t maximumCount,
	                        CArray<CUnicodeString>& variants)
	{
		if (variants.size() >= maximumCount)
			return;
		if (rest.empty()) {
			variants.push_back(written);
			return;
		}
		const auto rule = std::ranges::find_if(
			RussianRules, [rest](const CRule& candidate) { return rest.starts_with(candidate.Latin); });
		if (rule == std::end(RussianRules))
			return;
		for (const std::u16string_view letters : rule->Russian) {
			if (!letters.empty())
				addVariants(rest.substr(rule->Latin.size()), written + letters, maximumCount, variants);
		}
	}
};

const CClassRegistration<CMorphoTransliterator> registration(u"Sembra.MorphoTransliterator");

} // namespace

} // namespace Transliteration
