/*
 * Checks what a language says about the spelling of single words: whether a word is right, which
 * known mistake it is, which words are near it and whether its letter sequences are plausible.
 * Most tests run a table of cases through one call on the English or Russian sample language. Two
 * of them hand the same result array to call after call, so they rely on a call replacing what the
 * last one left.
 */
#include "support/Morphology.h"

namespace {

// Writes text and cost as in "forest/25", parted by spaces; no corrections give an empty string.
std::string describe(const CArray<CSpellingCorrection>& corrections)
{
	std::string text;
	for (const CSpellingCorrection& correction : corrections) {
		text += text.empty() ? "" : " ";
		text += Utf8Str(correction.Text) + "/" + std::to_string(correction.Cost);
	}
	return text;
}

TEST(Spelling, WordsAreChecked)
{
	// "resleeps" is right only as a compound, so AF_NoCompounds makes it unknown. Capitals
	// throughout are accepted for "table", but "london" lacks the capital that the name needs and
	// gets OtherCase.
	const std::tuple<CSampleLanguage, std::u16string_view, std::uint32_t, TWordStatus> cases[] = {
		{en, u"teachers'", 0, TWordStatus::Correct},
		{en, u"TABLE", 0, TWordStatus::Correct},
		{en, u"london", 0, TWordStatus::OtherCase},
		{en, u"resleeps", 0x40, TWordStatus::Correct},
		{en, u"resleeps", AF_NoCompounds, TWordStatus::Unknown},
		{en, u"glorp", 0x40, TWordStatus::Unknown},
		{en, u"", 0, TWordStatus::Unknown},
		{ru, u"дает", 0, TWordStatus::Correct},
		{ru, u"дёти", 0, TWordStatus::Correct},
		{ru, u"книги", 0, TWordStatus::Correct},
	};
	for (const auto& [language, word, flags, expected] : cases)
		EXPECT_EQ(language->CheckWord(word, flags), expected) << Utf8Str(word) << " " << flags;
}

TEST(Spelling, CommonMistakesAreKnownInAllForms)
{
	const std::tuple<CSampleLanguage, std::u16string_view, std::string_view, std::string_view> cases[] = {
		{en, u"Recieved", "Received", ""},
		{en, u"freinds", "friends", "Noun Common Plural ThirdPerson CommonNoun"},
		{en, u"alot", "a lot", ""},
		{en, u"friends", "", ""},
		{ru, u"девченкой", "девочкой", "Noun Instrumental Singular ThirdPerson Feminine Animate CommonNoun"},
	};
	CArray<CSpellingSuggestion> suggestions;
	for (const auto& [language, word, expected, grammar] : cases) {
		language->GetSuggestions(word, suggestions);
		// Ends the test before suggestions[0] could be read from an empty array.
		ASSERT_EQ(suggestions.size(), expected.empty() ? 0 : 1) << Utf8Str(word);
		if (expected.empty())
			continue;
		EXPECT_EQ(Utf8Str(suggestions[0].Text), expected);
		const auto& value = suggestions[0].GrammarValue;
		EXPECT_EQ(value ? Utf8Str(language->Describe(*value)) : "", grammar);
	}
}

TEST(Spelling, WhatIsSaidOfAnyWordFollowsTheApostrophe)
{
	const auto suggest = [](std::u16string_view word) {
		CArray<CSpellingSuggestion> suggestions;
		en->GetSuggestions(word, suggestions);
		std::string texts;
		for (const CSpellingSuggestion& suggestion : suggestions)
			texts += Utf8Str(suggestion.Text) + ";";
		return texts;
	};
	EXPECT_EQ(suggest(u"Dinner's"), "Dinner hath;Dinner is;");
	// The typographic apostrophe counts like the plain one.
	EXPECT_EQ(suggest(u"glorp\u2019s"), "glorp hath;glorp is;");
	EXPECT_EQ(suggest(u"where's"), "where is;"); // named by itself
	EXPECT_EQ(suggest(u"teachers'"), "");
	EXPECT_EQ(suggest(u"'s"), "");
}

TEST(Spelling, LikelyCorrectionsComeFirst)
{
	// The flags decide which words may be offered: without CF_InflectedForms "pictrues" gets the
	// lemma "picture" at 52 instead of "pictures" at 22, and "Lonndon" gets nothing without
	// CF_Names.
	const std::tuple<CSampleLanguage, std::u16string_view, std::uint32_t, std::string_view> cases[] = {
		{en, u"langwage", CF_InflectedForms, "language/30"},
		{en, u"forrest", CF_InflectedForms, "forest/25"},
		{en, u"goverment", CF_InflectedForms, "government/26"},
		{en, u"Lonndon", CF_Names, "London/25"},
		{en, u"Lonndon", 0, ""},
		{en, u"pictrues", CF_InflectedForms, "pictures/22"},
		{en, u"pictrues", 0, "picture/52"},
		{en, u"xqzvbn", CF_InflectedForms, ""},
		{ru, u"кортина", CF_InflectedForms, "картина/17"},
	};
	CArray<CSpellingCorrection> corrections;
	for (const auto& [language, word, flags, expected] : cases) {
		language->GetCorrections(word, flags, 1, corrections);
		EXPECT_EQ(describe(corrections), expected) << Utf8Str(word) << " " << flags;
	}
	// Five is an upper limit, so fewer are fine; what counts is that the costs never fall along
	// the list.
	en->GetCorrections(u"bok", CF_InflectedForms, 5, corrections);
	EXPECT_LE(corrections.size(), 5);
	EXPECT_TRUE(std::ranges::is_sorted(corrections, {}, &CSpellingCorrection::Cost));
}

TEST(Spelling, TrigramsTellWordsFromRubbish)
{
	// A word in the other language's alphabet fails, and so does an empty one.
	const std::tuple<CSampleLanguage, std::u16string_view, bool> cases[] = {
		{en, u"interesting", true}, {en, u"Kitchener", true}, {en, u"xqzvbn", false}, {en, u"книга", false},
		{ru, u"учительская", true}, {ru, u"table", false},    {ru, u"", false},
	};
	for (const auto& [language, word, expected] : cases)
		EXPECT_EQ(language->TestTrigrams(word), expected) << Utf8Str(word);
}

} // namespace
