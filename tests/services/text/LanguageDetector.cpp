/*
 * Checks how the languages of a text are found, either by words and lexicons or, with
 * SetSymbolsOnly, by letters alone. DetectLanguages names the languages that fit, the best one
 * first, and DetectLanguageShares tells how much of the text each one has. Strict matching admits
 * a language only if it covers every word. Most tests use the fixture's detector for English,
 * Russian and Japanese and change its settings, which hold for all later calls in that test. The
 * last test reads the log that the detector opens in a viewer.
 */
#include "sembra/LanguageDetector.h"
#include "support/Languages.h"

#include "modules/letters/Letters.h"
#include "support/HiddenViewer.h"
#include "support/Morphology.h"
#include "support/XmlLogReader.h"
#include "text/DocumentView.h"

using SembraEngine::ILanguageDetector;

namespace {

class CLanguageDetectorTest : public testing::Test {
protected:
	const CPtr<ILanguageDetector> detector = make({English, Russian, Japanese});

	static CPtr<ILanguageDetector> make(std::initializer_list<std::uint16_t> languages)
	{
		LoadLanguage(English); // and with it the engine
		auto created = CreateObject<ILanguageDetector>(u"LanguageDetector");
		created->SetLanguages(languages);
		return created;
	}
	static std::string nameOf(std::uint16_t language) { return Utf8Str(Languages::GetDisplayName(language)); }

	std::string detect(const Text::ITextDocument& document) const
	{
		std::string names;
		// The order of the detector is kept, so the expected strings also check which language
		// comes first.
		for (const std::uint16_t language : detector->DetectLanguages(document))
			names += (names.empty() ? "" : " ") + nameOf(language);
		return names;
	}
	std::string detect(std::u16string text) const { return detect(*MakeDocument(std::move(text))); }

	// "English 75 Russian 25"
	std::string detectShares(std::u16string text) const
	{
		std::string description;
		// Shares are percentages, rounded here to whole numbers.
		for (const auto& [language, share] : detector->DetectLanguageShares(*MakeDocument(std::move(text))))
			description +=
				(description.empty() ? "" : " ") + nameOf(language) + " " + std::to_string(std::lround(share));
		return description;
	}
};

constexpr std::u16string_view EnglishSentence = u"The girl reads a book in the garden. ";
constexpr std::u16string_view RussianSentence = u"Девочка читает книгу в саду. ";

} // namespace

TEST_F(CLanguageDetectorTest, NamesTheLanguageOfADocument)
{
	// Numbers and marks alone have no language, and Greek is not among the languages of the
	// detector. A few foreign words, such as a quoted title, don't change the answer.
	const std::pair<std::u16string, std::string> cases[] = {
		{u"", ""},
		{u"12 + 3 = 15!|2026", ""},
		{u"The girl reads a book in the garden.", "English"},
		{u"Девочка читает книгу в саду.", "Russian"},
		{u"私は本を読む。", "Japanese"},
		{u"Η γυναίκα διαβάζει ένα βιβλίο.", ""},
		{u"Девочка читает книгу «The Garden» в саду.", "Russian"},
		{u"BBC|The BBC has a new programme", "English"},
	};
	for (int round = 0; round < 2; ++round) { // earlier texts leave nothing behind
		for (const auto& [text, expected] : cases)
			EXPECT_EQ(detect(text), expected) << Utf8Str(text);
	}
}

TEST_F(CLanguageDetectorTest, ReadsNoMoreThanItNeeds)
{
	// A long paragraph counts with its begin, and whatever follows enough text not at all.
	const std::u16string longEnglish = Repeat(EnglishSentence, 200), longRussian = Repeat(RussianSentence, 1000);
	EXPECT_EQ(detect(longEnglish + longRussian), "English");
	EXPECT_EQ(detect(longEnglish + u"|" + longEnglish + u"|" + longRussian + u"|" + longRussian), "English");
	EXPECT_EQ(detect(longRussian + u"|" + longRussian + u"|" + longEnglish + u"|" + longEnglish), "Russian");

	// Notes count when there is little else.
	const auto detectWithNote = [this](std::u16string text) {
		const auto document = MakeDocument(std::move(text));
		// The further block tree lies outside the main text. Replacing an empty range at its begin
		// inserts the Russian text there.
		const int begin = document->AddFurtherBlockTree()->GetRange()->GetBegin()->GetOffset();
		document->ReplaceText(*document->GetPosition(begin), *document->GetPosition(begin),
		                      Repeat(RussianSentence, 20));
		return detect(*document);
	};
	EXPECT_EQ(detectWithNote(u"The garden"), "Russian");
	EXPECT_EQ(detectWithNote(Repeat(EnglishSentence, 10)), "English");
}

// Words of Latin letters, of Cyrillic ones, of both (numbers), and of neither.
TEST_F(CLanguageDetectorTest, ComparesLanguagesByTheirLetters)
{
	detector->SetSymbolsOnly(true);
	// Each row adds up to 100 words, so the numbers are percentages. In the last row Russian
	// covers all 100, English and Japanese the 90 numbers; strictly, only Russian remains. In the
	// third row 4 Cyrillic words are too few for Russian to be named.
	const struct {
		int Latin, Cyrillic, Numbers, Greek;
		std::string Expected;
		std::string Strictly;
	} cases[] = {
		{100, 0, 0, 0, "English", "English"},
		{60, 20, 0, 20, "English Russian", ""},
		{60, 4, 0, 36, "English", ""},
		{20, 60, 0, 20, "Russian English", ""},
		{60, 20, 20, 0, "English", ""}, // Russian lacks most of them, and English few
		{50, 50, 0, 0, "English Russian", ""},
		{0, 0, 0, 100, "", ""},
		{0, 10, 90, 0, "Russian English Japanese", "Russian"},
	};
	for (const auto& [latin, cyrillic, numbers, greek, expected, strictly] : cases) {
		const std::u16string text =
			Repeat(u"cat ", latin) + Repeat(u"кот ", cyrillic) + Repeat(u"15 ", numbers) + Repeat(u"γάτα ", greek);
		SCOPED_TRACE(Utf8Str(text.substr(0, 4)) + std::to_string(latin) + " " + std::to_string(cyrillic));
		// Set anew for each row, since the row before has left strict matching on.
		detector->SetStrictMatch(false);
		EXPECT_EQ(detect(text), expected);
		detector->SetStrictMatch(true);
		EXPECT_EQ(detect(text), strictly);
	}
}

TEST_F(CLanguageDetectorTest, KeepsItsLanguagesWhenOthersCannotBeLoaded)
{
	// Russian could be loaded and Polish could not: the list is taken as a whole or not at all.
	const std::uint16_t unknown[] = {Russian, Polish};
	EXPECT_THROW(detector->SetLanguages(unknown), CCheckException);
	EXPECT_EQ(detect(std::u16string(EnglishSentence)), "English");

	detector->SetSymbolsOnly(true);
	detector->SetLanguages(unknown); // letters need no lexicon
	EXPECT_EQ(detect(u"Zażółć gęślą jaźń"), "Polish (Poland)");
	// Going back to words would need the Polish lexicon. The call fails and the detector goes on
	// comparing letters, as the next line shows.
	EXPECT_THROW(detector->SetSymbolsOnly(false), CCheckException);
	EXPECT_EQ(detect(u"Zażółć gęślą jaźń"), "Polish (Poland)");
	// Shares are counted by words, so they can't be had while only letters are compared.
	EXPECT_THROW(detectShares(u"cat"), CInternalException);

	const auto empty = make({});
	EXPECT_TRUE(empty->DetectLanguages(*MakeDocument(u"12")).empty());
	// Without languages a text that has words is refused, whereas one of numbers simply has no
	// language. Shares are empty in both cases.
	EXPECT_THROW(empty->DetectLanguages(*MakeDocument(u"cat")), CInternalException);
	for (const std::u16string_view text : {std::u16string_view(), EnglishSentence})
		EXPECT_TRUE(empty->DetectLanguageShares(*MakeDocument(std::u16string(text))).empty());
}

TEST_F(CLanguageDetectorTest, ASingleStrangeWordRulesALanguageOut)
{
	// The texts differ in one sentence with one unknown word, which a normal match tolerates.
	const std::u16string known = Repeat(EnglishSentence, 4), strange = known + u"A glorpik sleeps.";
	EXPECT_EQ(detect(strange), "English");
	detector->SetStrictMatch(true);
	EXPECT_EQ(detect(known), "English");
	EXPECT_EQ(detect(strange), "");
	// Either language lacks a word of the other, so strictly none is left.
	EXPECT_EQ(detect(u"The girl reads книгу"), "");
	EXPECT_EQ(detect(u"The cat sees the dog."), "English");
	EXPECT_EQ(detect(u"The cat sees the glorpish dog."), "");
	// The strange word must be noticed in the first paragraph as well as in the last.
	for (const std::u16string_view text : {u"A glorpish dog.|The cat.|The dog.", u"The cat.|The dog.|A glorpish dog."})
		EXPECT_EQ(detect(std::u16string(text)), "") << Utf8Str(text);
}

TEST_F(CLanguageDetectorTest, TellsTheSharesOfLanguages)
{
	// Shares go by the number of words: 12 English and 3 Russian ones give 80 and 20, and 9 and 4
	// within one sentence give 9 / 13 = 69 and 31.
	const std::pair<std::u16string, std::string> cases[] = {
		{u"", ""},
		{u"12, 15!|", ""},
		{u"The girl reads a book in the garden.", "English 100"},
		{u"The girl reads a book in the garden of the old teacher.|Девочка читает книгу.", "English 80 Russian 20"},
		{u"The girl reads a book in the garden, and девочка спит в саду.", "English 69 Russian 31"},
		{u"cat|кошка|dog|собака", "English 50 Russian 50"}, // each is judged beside its neighbours
	};
	for (const auto& [text, expected] : cases)
		EXPECT_EQ(detectShares(text), expected) << Utf8Str(text);
}

TEST_F(CLanguageDetectorTest, ShowsHowItCameToItsAnswer)
{
	const CHiddenViewer hiddenViewer;
	// The process id keeps test runs that share the directory from taking each other's file.
	const std::string copy = testing::TempDir() + "detector" + std::to_string(getpid()) + ".xml";
	// This script takes the place of the viewer and keeps a copy of the log it is given. Renaming
	// the finished copy makes it appear in one step, so the loop below can't find half a file. The
	// stream is closed at the end of the statement, before the script is run.
	std::ofstream(hiddenViewer.Path) << "#!/bin/sh\ncp \"$1\" " << copy << ".part && mv " << copy << ".part " << copy;
	std::filesystem::permissions(hiddenViewer.Path, std::filesystem::perms::owner_all);

	detector->SetOpenLogInViewer(true);
	EXPECT_EQ(detect(u"The girl reads a xyzzq.|12"), "English");
	// The viewer runs beside the test, so wait for the copy, up to 1000 * 10 ms = 10 seconds.
	for (int i = 0; i < 1000 && !std::filesystem::exists(copy); ++i)
		usleep(10'000);
	const CXmlLogReader log(UnicodeStr(copy));
	std::filesystem::remove(copy);

	const CLogElement* const before = log.Root().Find("filterLanguagesByTrigrams_Before");
	ASSERT_NE(before, nullptr);
	EXPECT_EQ(before->Value("Size"), "1");
	// Four of the five words are known, 4 / 5 = 0.8. The "12" of the second paragraph isn't
	// counted.
	EXPECT_EQ(before->Children.back().Value("Coverage"), "0.8");
	EXPECT_EQ(before->Children.back().Value("Not alphabet words"), "xyzzq ");
	ASSERT_NE(log.Root().Find("finally"), nullptr);
	EXPECT_EQ(log.Root().Find("finally")->Children.back().Title, "English");
}
