/*
 * Keeps one set of text services through many requests and checks that an answer depends on
 * nothing but the text. Describe sends a text through the services in a fixed order and joins what
 * they say into one string, while Fail makes requests that must throw and leave no trace. The
 * first test compares the answer of a new set with those of sets that have worked through a
 * hundred other texts and some failures, in three threads at once. The second gives one set empty,
 * odd and very long texts.
 */
#include "sembra/AnalysisResultsConverter.h"
#include "sembra/BleuScore.h"
#include "sembra/LanguageDetector.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "sembra/SpellChecker.h"
#include "sembra/TextPreProcessor.h"
#include "sembra/TopicsDetector.h"
#include "support/Languages.h"
#include "support/Morphology.h"
#include "text/DocumentView.h"

#include <thread>

using namespace SembraEngine;

namespace {

// All services that answer questions about a text, as a host keeps them.
class CTextServices {
public:
	// Languages are set here once and not again for each text, so a setting that a request or a
	// failure changed would show in later answers. Only the preprocessor gets its language with
	// each call.
	CTextServices()
	{
		const std::uint16_t languages[] = {English, Russian};
		detector->SetLanguages(languages);
		checker->Initialize(English, false);
		engine->Initialize(English, {.ExtendedSemanticSegments = true, .UseEngineContext = true});
		topics->SetLanguage(English);
		converter->Initialize(English);
		score->Initialize(English);
	}

	// "languages, their shares, list marks, unknown words, topics, words, score"
	std::string Describe(const std::u16string& text) const
	{
		const auto document = MakeDocument(text);
		std::string answers;
		for (const std::uint16_t language : detector->DetectLanguages(*document))
			answers += std::to_string(language) + " ";
		answers += ", ";
		// Shares are percentages, rounded to whole numbers: 79 and 21 in the first test.
		for (const auto& [language, share] : detector->DetectLanguageShares(*document))
			answers += std::to_string(language) + "=" + std::to_string(std::lround(share)) + " ";
		// Both leave their findings in the document as attributes, so they have to run before the
		// loop that describes these.
		preProcessor->Process(English, *document);
		checker->Check(*document, *document->GetBegin(), *document->GetEnd());
		for (const std::u16string_view attribute :
		     {TextAttributes::PossibleEnumeration, TextAttributes::UnknownWordInText})
			answers += ", " + DescribeAttribute(*document, attribute);

		const CPtr<ILexicalGLD> words = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd());
		// The detector adds up words from call to call. Without the reset, topics of earlier texts
		// would turn up in this answer.
		topics->Reset();
		topics->AddLexicalResult(*words);
		answers += ", ";
		for (const CPtr<ITopic>& topic : topics->GetDetectedTopics())
			answers += Utf8Str(topic->GetName());
		int wordCount = 0;
		for (const AnalysisResultItem& result : converter->Convert(*document, {&words, 1}))
			wordCount += result.Sentence->GetConstituentsCount();
		// The first half of the text is the reference for the whole, which gives a score without a
		// second text. Of the 12 characters of "12 + 3 = 15!" the reference is "12 + 3".
		const CUnicodeString reference[] = {CUnicodeString(text.substr(0, text.size() / 2))};
		return answers + ", " + std::to_string(wordCount) + ", " +
		       std::to_string(score->CalculateScore(reference, text));
	}

	// Each request must be refused without a change to the service, as Describe goes on with the
	// same objects.
	void Fail() const
	{
		const std::uint16_t unknown[] = {Polish};
		EXPECT_THROW(detector->SetLanguages(unknown), CCheckException);
		EXPECT_THROW(checker->Initialize(Polish, false), CCheckException);
		EXPECT_THROW(score->Initialize(Polish), CCheckException);
		EXPECT_THROW(converter->Initialize(Polish), CCheckException);
		EXPECT_THROW(topics->AddLexeme(-1, 1), CInternalException);
		const auto document = MakeDocument(u"The cat");
		const CPtr<ILexicalGLD> words = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd());
		// The analysis was made of "The cat" and does not fit the shorter document.
		EXPECT_THROW(converter->Convert(*MakeDocument(u"The"), {&words, 1}), CException);
	}

private:
	// Declared first because members are initialized in this order: the language and the engine
	// have to be there before the objects below are created. It is also released last.
	const CPtr<const ILanguage> english = LoadLanguage(English); // and with it the engine
	const CPtr<ILanguageDetector> detector = CreateObject<ILanguageDetector>(u"LanguageDetector");
	const CPtr<ITextPreProcessor> preProcessor = CreateObject<ITextPreProcessor>(u"Sembra.Engine.TextPreProcessor");
	const CPtr<ISpellChecker> checker = CreateObject<ISpellChecker>(u"SembraSpellChecker");
	const CPtr<ILexicalAnalysisEngine> engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	const CPtr<ITopicsDetector> topics = CreateObject<ITopicsDetector>(u"SembraEngine::ITopicsDetector");
	const CPtr<Deprecated::IAnalysisResultsConverter> converter =
		CreateObject<Deprecated::IAnalysisResultsConverter>(u"Sembra.AnalysisResultsConverter");
	const CPtr<IBleuScore> score = CreateObject<IBleuScore>(u"SembraEngine.BleuScore");
};

} // namespace

TEST(TextServices, AnswerAsEverAfterOtherRequestsAndFailures)
{
	const std::u16string text = u"1. The old techer gave money to the girl.|2. He bought a book.|Девочка читает книгу.";
	const std::string expected = CTextServices().Describe(text);
	// In the order given at Describe: 1049 has a share of 21 percent but is not among the detected
	// languages, "techer" is the unknown word, and 15 is the number of words.
	EXPECT_EQ(expected, "1033 , 1033=79 1049=21 , 1.=1 2.=1, techer=0, Finance, 15, 46.086625");
	const auto askAgainAndAgain = [&] {
		const CTextServices services;
		// The number put in front makes each text a new one, while the rest repeats. Failures come
		// at 0 and 50, so that requests follow both of them.
		for (int i = 0; i < 100; ++i) {
			services.Describe(std::u16string(UnicodeStr(std::to_string(i))) + u") The glorp saw a boat in the river.|" +
			                  text);
			if (i % 50 == 0)
				services.Fail();
		}
		EXPECT_EQ(services.Describe(text), expected);
	};
	// A jthread joins when it is destroyed. The vector is declared after the text and the expected
	// answer, which the threads use by reference, and so is destroyed before them.
	std::vector<std::jthread> threads;
	for (int i = 0; i < 3; ++i)
		threads.emplace_back(askAgainAndAgain);
}

TEST(TextServices, TakeAnyText)
{
	const CTextServices services;
	// An empty answer keeps its comma, so the parts stay countable. The million letters are one
	// word and one unknown word, with a language but no shares.
	const std::pair<std::u16string, std::string> cases[] = {
		{u"", ", , , , , 0, 0.000000"},
		{u" \t ", ", , , , , 0, 0.000000"},
		{u"12 + 3 = 15!", ", , , , , 3, 47.287080"},
		{u"1234567890123456789012345678901234567890. A|1234567890123456789012345678901234567891. B",
	     "1033 , 1033=100 , , , , 6, 35.930411"},
		{std::u16string(1'000'000, u'x'), "1033 , , , " + std::string(1'000'000, 'x') + "=0, , 1, 0.000000"},
	};
	for (const auto& [text, expected] : cases) {
		const std::string description = services.Describe(text);
		// Compared outside the macro and cut to 100 characters, so that a failure doesn't print a
		// million letters.
		EXPECT_TRUE(description == expected) << Utf8Str(text.substr(0, 100)) << ": " << description.substr(0, 100);
	}
}
