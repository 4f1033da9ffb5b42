/*
 * Checks the spelling of words in another alphabet and the measure of how far a word is from its
 * counterpart. Each transliterator works in one direction, set by Initialize before use, so the
 * tests make one for each way. Tables of word pairs drive both tests; the distances are checked
 * against ranges, which leaves room for tuning.
 */
#include "modules/transliteration/Transliterator.h"

#include "base/ObjectRegistry.h"
#include "support/Languages.h"

#include <gtest/gtest.h>

namespace {

// A failed Initialize is reported as a test failure, but the object is still returned and the test
// goes on.
CPtr<ITransliterator> makeTransliterator(std::uint16_t source, std::uint16_t target)
{
	const auto transliterator = CreateObject<ITransliterator>(u"Sembra.TransliteratorClass");
	EXPECT_TRUE(transliterator->Initialize(source, target));
	return transliterator;
}

TEST(Transliterator, WritesWordsInOtherLetters)
{
	const auto toRussian = makeTransliterator(English, Russian);
	// Digits, hyphens and spaces pass through unchanged, and an empty text stays empty.
	const std::pair<std::u16string_view, std::u16string_view> russianWords[] = {
		{u"glorp", u"глорп"},          {u"Smith", u"Смит"},  {u"Whitney", u"Уитни"},
		{u"Shakespeare", u"Шакеспир"}, {u"Blake", u"Блейк"}, {u"Christopher", u"Кристофер"},
		{u"Knight", u"Найт"},          {u"York", u"Йорк"},   {u"Lodge", u"Лодж"},
		{u"XTR-7 Pro", u"КСТР-7 Про"}, {u"", u""},
	};
	for (const auto& [english, russian] : russianWords)
		EXPECT_EQ(Utf8Str(toRussian->Transliterate(english)), Utf8Str(russian));

	const auto toEnglish = makeTransliterator(Russian, English);
	const std::pair<std::u16string_view, std::u16string_view> englishWords[] = {
		{u"Щукин", u"Shchukin"}, {u"Ельцин", u"Yeltsin"},    {u"Хрущёв", u"Khrushchev"},
		{u"Горький", u"Gorky"},  {u"Юрий", u"Yury"},         {u"Наталья", u"Natalya"},
		{u"Сергей", u"Sergey"},  {u"Алексеев", u"Alexeyev"}, {u"глорп", u"glorp"},
	};
	for (const auto& [russian, english] : englishWords)
		EXPECT_EQ(Utf8Str(toEnglish->Transliterate(russian)), Utf8Str(english));

	const auto other = CreateObject<ITransliterator>(u"Sembra.TransliteratorClass");
	// Initialize answers false for a pair it can't serve, and a language paired with itself is
	// one.
	EXPECT_FALSE(other->Initialize(English, 1031));
	EXPECT_FALSE(other->Initialize(English, English));
}

TEST(Transliterator, TellsHowFarWordsAreFromEachOther)
{
	const auto toRussian = makeTransliterator(English, Russian);
	const auto toEnglish = makeTransliterator(Russian, English);
	// Both bounds are inclusive, so 0, 0 and 1, 1 demand exact values. Letter case costs nothing
	// and an extra name costs little, but a lost or different number gives the full distance of 1.
	struct {
		std::u16string_view English, Russian;
		double Lowest, Highest;
	} const cases[] = {
		{u"Smith", u"Смит", 0, 0},
		{u"SMITH", u"смит", 0, 0},
		{u"1812", u"1812", 0, 0},
		{u"Washington", u"Вашингтон", 0.01, 0.1},
		{u"Shakespeare", u"Шекспир", 0.01, 0.2},
		{u"Moscow", u"Москва", 0.05, 0.3},
		{u"Smith", u"Джон Смит", 0.01, 0.1},
		{u"John Smith", u"Смит", 0.01, 0.1},
		{u"John Smith", u"Джон Браун", 0.2, 1},
		{u"Route 66", u"Route", 1, 1},
		{u"Smith", u"Браун", 0.5, 1},
		{u"Ivan", u"Олег", 0.5, 1},
		{u"1812", u"1813", 1, 1},
		{u"Smith", u"", 1, 1},
	};
	for (const auto& c : cases) {
		// The nearer of the two directions counts, since a pair may be easier to recognise one way
		// than the other.
		const double distance =
			std::min(toRussian->GetDistance(c.English, c.Russian, 1), toEnglish->GetDistance(c.Russian, c.English, 1));
		EXPECT_GE(distance, c.Lowest) << Utf8Str(c.English) << " " << Utf8Str(c.Russian);
		EXPECT_LE(distance, c.Highest) << Utf8Str(c.English) << " " << Utf8Str(c.Russian);
	}
	// The third argument is a ceiling: this pair is at least 0.5 apart in the table above, so a
	// limit of 0.25 comes back as exactly 0.25.
	EXPECT_EQ(toRussian->GetDistance(u"Smith", u"Браун", 0.25), 0.25);
}

} // namespace
