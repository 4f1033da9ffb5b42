/*
 * Checks which topics a detector names for the words it is given. Words reach it in three ways
 * that must agree: as sentences of the full analysis, as results of the lexical analysis, and as
 * single lexeme numbers with a count. They add up in the detector until it is reset or its
 * language is set again, and detect then returns the names of the topics, separated by spaces. The
 * languages have to be chosen first; the last test shows what is refused without them, and that a
 * failed choice leaves the former one in force.
 */
#include "sembra/TopicsDetector.h"
#include "support/Languages.h"

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/words/Lexeme.h"
#include "sembra/AnalysisEngine.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "support/Morphology.h"
#include "text/DocumentView.h"

using namespace SembraEngine;

namespace {

class CTopicsDetectorTest : public testing::Test {
protected:
	// The comma operator loads the language first and then yields the new detector, so both steps
	// fit into the initializer of a const member.
	const CPtr<ITopicsDetector> detector = (LoadLanguage(English), // and with it the engine
	                                        CreateObject<ITopicsDetector>(u"SembraEngine::ITopicsDetector"));

	void initialize(std::initializer_list<std::uint16_t> languages) { detector->Initialize(std::span(languages)); }

	void addSentences(std::uint16_t language, std::u16string text)
	{
		const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
		engine->Initialize(language);
		const auto document = MakeDocument(std::move(text));
		for (const AnalysisResultItem& result :
		     engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), {}))
			detector->AddSemanticSentence(*result.Sentence);
	}
	void addWords(std::uint16_t language, std::u16string text, bool hasDictionaryNumbers)
	{
		const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
		engine->Initialize(language, {.ExtendedSemanticSegments = hasDictionaryNumbers, .UseEngineContext = true});
		const auto document = MakeDocument(std::move(text));
		detector->AddLexicalResult(*engine->Analyze(*document, *document->GetBegin(), *document->GetEnd()));
	}
	static std::int32_t numberOf(std::uint16_t language, std::u16string_view lemma)
	{
		CArray<const CLexeme*> lexemes;
		GetSemanticDictionary(language)->FindLexemesByText(lemma, lexemes);
		// Several lexemes may be written alike; the first one found is taken.
		return lexemes.at(0)->GetNumber();
	}

	static std::string describe(const CArray<CPtr<ITopic>>& topics)
	{
		std::string names;
		for (const CPtr<ITopic>& topic : topics)
			names += (names.empty() ? "" : " ") + Utf8Str(topic->GetName());
		return names;
	}
	std::string detect() const { return describe(detector->GetDetectedTopics()); }
};

} // namespace

TEST_F(CTopicsDetectorTest, TellsTopicsFromWhateverIsKnownOfATextsWords)
{
	const struct {
		std::uint16_t Language;
		std::u16string Text;
		// Lemmas and not the forms of the text, as no analysis comes between: "buy" is looked up
		// where the text has "bought".
		std::vector<std::u16string_view> Words;
		std::string_view Topic;
	} cases[] = {
		{English, u"The man bought a book. He gave money to the teacher.", {u"buy", u"money"}, "Finance"},
		{English, u"The boat was in the river. The girl saw the river.", {u"boat", u"river"}, "Nature"},
		{Russian, u"Мужчина купил книгу. Учитель взял деньги.", {u"купить", u"деньги"}, "Finance"},
		{Russian, u"Лодка была в реке. Девочка увидела реку.", {u"лодка", u"река"}, "Nature"},
		{English, u"The teacher reads a letter.", {u"read"}, ""},
	};
	for (const auto& [language, text, words, topic] : cases) {
		SCOPED_TRACE(Utf8Str(text));
		detector->SetLanguage(language);
		// SetLanguage drops the words added before, even if the language stays the same: the
		// second case is English like the first and does not start with its "Finance".
		EXPECT_EQ(detect(), "");
		addSentences(language, text);
		EXPECT_EQ(detect(), topic);
		// The lexical analysis is run without and with extended segments, and the topic must not
		// depend on it.
		for (const bool hasDictionaryNumbers : {false, true}) {
			detector->Reset();
			EXPECT_EQ(detect(), "");
			addWords(language, text, hasDictionaryNumbers);
			EXPECT_EQ(detect(), topic);
		}
		detector->Reset();
		for (const std::u16string_view word : words)
			detector->AddLexeme(numberOf(language, word), 1);
		EXPECT_EQ(detect(), topic);
	}
}

TEST_F(CTopicsDetectorTest, KeepsLanguagesApart)
{
	initialize({English, Russian});
	EXPECT_EQ(detector->GetLanguages(), (CArray<std::uint16_t>{English, Russian}));
	detector->AddLexemeOfLanguage(numberOf(English, u"river"), English, 20);
	EXPECT_EQ(detect(), "Nature");
	EXPECT_EQ(describe(detector->GetDetectedTopicsOfLanguage(English)), "Nature");
	// The English word counts in the total but not for Russian, although both languages share one
	// detector.
	EXPECT_EQ(describe(detector->GetDetectedTopicsOfLanguage(Russian)), "");
	const CPtr<ITopic> topic = detector->GetDetectedTopics().at(0);
	EXPECT_TRUE(topic->GetFlag());
	EXPECT_FALSE(topic->HasNameForLanguage(English));

	detector->AddLexemeOfLanguage(numberOf(Russian, u"деньги"), Russian, 20);
	EXPECT_EQ(detector->GetDetectedTopicIds(), (CArray<std::uint16_t>{0, 1}));
	// Filled beforehand to show what the call does with old entries: the one at 0 is overwritten,
	// the one at 7 stays, and 1 is added, which makes three.
	CSortedMap<std::uint16_t, double> weights = {{0, -1}, {7, 5}};
	detector->GetTopicWeights(weights);
	EXPECT_EQ(weights.size(), 3);
	EXPECT_EQ(weights[7], 5);
	// Each topic got one word with a count of 20, in its own language, so they weigh the same. Had
	// the weight been added to the old -1, they would differ by one.
	EXPECT_DOUBLE_EQ(weights[0], weights[1]);
}

TEST_F(CTopicsDetectorTest, TellsWhatEachWordContributes)
{
	detector->SetLanguage(English);
	detector->AddLexeme(numberOf(English, u"river"), 2);
	detector->AddLexeme(numberOf(English, u"boat"), 0.5);
	detector->AddLexeme(numberOf(English, u"the"), 9);
	const std::uint16_t nature = detector->GetDetectedTopicIds().at(0);
	std::string text;
	for (const LexemeContribution& lexeme : detector->GetLexemeContributions(English, nature)) {
		EXPECT_EQ(lexeme.LexemeNumber, numberOf(English, lexeme.Name));
		text += Utf8Str(Format(u"%0 %1 %2, ", {lexeme.Name, UnicodeStr(lexeme.Count), UnicodeStr(lexeme.TopicWeight)}));
	}
	// "boat" comes first though it was added second. Its count of 0.5 gives a weight of 0, while
	// the 2 of "river" gives 2. "the" is missing in spite of its 9, as it adds nothing to this
	// topic.
	EXPECT_EQ(text, "boat 0.5 0, river 2 2, ");
}

TEST_F(CTopicsDetectorTest, RefusesWhatItHasNoLanguageFor)
{
	EXPECT_FALSE(detector->IsInitialized());
	// Allowed even without a language, unlike the question for topics that follows.
	detector->Reset();
	EXPECT_THROW(detect(), CInternalException);
	EXPECT_THROW(initialize({}), CInternalException);
	initialize({Russian});
	EXPECT_THROW(initialize({English, English}), CInternalException);
	// English alone would be accepted, so the detector may not take over any language of the list
	// before all of them have proved good.
	EXPECT_THROW(initialize({English, Polish}), CCheckException);
	detector->AddLexeme(numberOf(Russian, u"река"), 1); // it has kept its language
	EXPECT_EQ(detect(), "Nature");

	EXPECT_THROW(detector->AddLexemeOfLanguage(0, English, 1), CInternalException);
	// Numbers below and above those of the dictionary are refused, not ignored.
	EXPECT_THROW(detector->AddLexeme(-1, 1), CInternalException);
	EXPECT_THROW(detector->AddLexeme(INT32_MAX, 1), CInternalException);
	EXPECT_THROW(detector->GetDetectedTopicIdsOfLanguage(English), CInternalException);
	EXPECT_THROW(detector->GetLexemeContributions(Russian, 99), CInternalException);
	// The sentence is English and the detector has only Russian, so the language is checked for
	// whole sentences too.
	EXPECT_THROW(addSentences(English, u"The cat sleeps."), CInternalException);
	initialize({Russian, English});
	// With two languages a number alone doesn't say whose lexeme it is, so AddLexemeOfLanguage is
	// needed, even for a number that exists.
	EXPECT_THROW(detector->AddLexeme(0, 1), CInternalException);
}
