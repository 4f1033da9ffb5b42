// What whole texts mean. Meanings.txt says how its cases are written.

#include "support/MeaningCases.h"
#include "support/MeaningOutline.h"
#include "support/TranslatedText.h"

#include <gmock/gmock.h>
#include <regex>

namespace {

// Gives one line for each sentence, led by a tab, in the form in which the cases keep their
// outlines.
std::string outlineText(std::string_view text)
{
	CTreeEngine engine(GetLanguageOf(text));
	engine.Parameters = {.ExportSemantemes = true};
	std::string outline;
	for (const AnalysisResultItem& result : engine.Analyze(text)) {
		const ISemanticSentence& sentence = *result.Sentence;
		// One sentence without a proper analysis discards the lines of all others, so a text can't
		// match by the part that was understood.
		if (sentence.IsEmpty() || sentence.IsEmergencyAnalysed())
			return "\t(no meaning)\n";
		outline += "\t" + OutlineMeaning(sentence) + "\n";
	}
	return outline;
}

TEST(Meanings, AreTheSameInOtherWordsAndInTheOtherLanguage)
{
	for (const CMeaningCase& meaning : ReadMeaningCases()) {
		// The engine is chosen by the language of each wording, so English and Russian ones are
		// held against the same outline.
		for (const std::string& text : meaning.Wordings)
			EXPECT_EQ(outlineText(text), meaning.Outline) << text;
	}
}

// As a document, since pronouns agree with nouns of earlier sentences.
TEST(Meanings, AreTheSameInTheTranslation)
{
	for (const CMeaningCase& meaning : ReadMeaningCases()) {
		for (const std::string& text : meaning.Wordings) {
			const std::uint16_t language = GetLanguageOf(text);
			const std::string translation =
				CTranslatedText(UnicodeStr(text), language, language == English ? Russian : English).Translate();
			// Texts that are listed as changed must really come out different. The test therefore
			// fails as well when one of them starts to keep its meaning, and the list has to be
			// shortened then.
			const bool isExpected = std::ranges::count(meaning.ChangedByTranslation, text) == 0;
			EXPECT_EQ(outlineText(translation) == meaning.Outline, isExpected) << text << "\n" << translation;
		}
	}
}

TEST(Meanings, KeepWhatArticlesSay)
{
	CTreeEngine engine;
	engine.Parameters = {.ExportSemantemes = true};
	const std::string meaning =
		DescribeMeaning(*engine.Analyze("The girl buys and reads a book in gardens.").at(0).Sentence);
	// These are regular expressions: " +" stands for one or more blanks, not for a plus sign, and
	// "\\[" for a real bracket. The girl and the book belong to both verbs, so each is expected
	// twice, once with its name in brackets, and both places must keep the article's meaning.
	for (const char* const line :
	     {" girl +Animate, Definite, Singular\n", " \\[girl] +Animate, Definite, Singular\n",
	      " book +Indefinite, Singular\n", " \\[book] +Indefinite, Singular\n", " gardens +Plural\n"})
		EXPECT_THAT(meaning, testing::ContainsRegex(line));
}

TEST(Meanings, ShowFixedExpressions)
{
	// Roles and classes, each with the kind of expression that begins at its word.
	const auto outlineOf = [](std::uint16_t language, std::string_view text) {
		CTreeEngine engine(language);
		engine.Parameters = {};
		const std::string meaning = DescribeMeaning(*engine.Analyze(text).at(0).Sentence);
		// The kind of an expression counts just where a blank and a quotation mark follow, which
		// are looked at but not taken. The same word elsewhere in the description is passed over.
		const std::regex part(R"(\w+: \w+|(collocation|term|idiom)(?= "))");
		std::string outline;
		for (std::sregex_iterator i(meaning.begin(), meaning.end(), part), end; i != end; ++i)
			outline += (outline.empty() ? "" : ", ") + i->str();
		return outline;
	};
	// The two texts of a row must give the same outline. "Takes part" keeps the classes of both
	// its words and is marked as a collocation, while the idiom "took the floor" becomes the
	// single class Speaking.
	const std::string_view cases[][3] = {
		{"The teacher takes part in the meeting.", "Учитель принимает участие в собрании.",
	     "Content: Taking, collocation, Agent: Teacher, Object: Participation, Inside: Meeting"},
		{"The teacher takes the book.", "Учитель берёт книгу.", "Content: Taking, Agent: Teacher, Object: Book"},
		{"The teacher took the floor.", "Учитель взял слово.", "Content: Speaking, idiom, Agent: Teacher"},
		{"The teacher sees the central bank.", "Учитель видит центральный банк.",
	     "Content: Seeing, Agent: Teacher, Object: MoneyHouse, term, Quality: Central"},
	};
	for (const auto& [english, russian, outline] : cases) {
		EXPECT_EQ(outlineOf(English, english), outline);
		EXPECT_EQ(outlineOf(Russian, russian), outline);
	}
	// A different article is enough to break the idiom, and so is an adjective inside the Russian
	// one. Both then mean what their words say.
	EXPECT_EQ(outlineOf(English, "The teacher took a floor."), "Content: Taking, Agent: Teacher, Object: Floor");
	EXPECT_EQ(outlineOf(Russian, "Учитель взял старое слово."),
	          "Content: Taking, Agent: Teacher, Object: Word, Quality: Old");
}

} // namespace
