/*
 * Feeds short English and Russian texts to the parallel analysis engine and compares what comes
 * back as plain text. For an analysis, two strings become two documents whose begin and end
 * positions bound the request. The results of each side are then printed as trees, to be compared
 * whole or searched for the meaning of one word. The tests share a fixture that starts with an
 * initialised engine, and they call Initialize again to change languages or parameters. Failed and
 * stopped requests are followed by a normal one, whose trees must be the same as before.
 */
#include "sembra/ParallelAnalysisEngine.h"

#include "MappedTexts.h"
#include "foundation/EngineHeap.h"
#include "sembra/TMAnalysisData.h"
#include "support/MeaningCases.h"

namespace {

using CPairResults = IParallelAnalysisEngine::CPairResults;

CPtr<Text::ITextDocument> makeDocumentOf(std::string_view text)
{
	auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), UnicodeStr(text));
	return document;
}

// The trees of a text, each word with its role and meaning.
std::string describeText(const CAnalysisResults& results)
{
	std::string trees;
	for (const AnalysisResultItem& result : results) {
		// The offset stands first, so a heading such as "0 The boy sees the bank." begins with "0"
		// and is not taken by findMeaning for the line of a word.
		trees += std::to_string(result.BeginPosition->GetOffset()) + " " + Utf8Str(result.Sentence->GetText()) + "\n";
		trees += result.Sentence->IsEmpty() ? "\t(no tree)\n" : DescribeTree(*result.Sentence, 0, results);
	}
	return trees;
}

std::string describePair(const CPairResults& results)
{
	return describeText(results.Source) + describeText(results.Target);
}

// What the only line of the trees that begins with the word says last.
std::string findMeaning(const CAnalysisResults& results, std::string_view word)
{
	std::istringstream trees(describeText(results));
	for (std::string line; std::getline(trees, line);) {
		std::istringstream columns(line);
		// Splitting at white space drops the tabs of the indentation, so a word is found at any
		// depth of the tree.
		std::vector<std::string> texts(std::istream_iterator<std::string>(columns), {});
		if (!texts.empty() && texts.front() == word)
			return texts.back();
	}
	// A word that is missing from the trees gives an empty text, which fails the comparison with
	// the expected meaning and not the search itself.
	return "";
}

// The constructor passes the parameters to the engine, so a test that changes them later must call
// Initialize again before they count.
class ParallelAnalysisEngine : public testing::Test {
protected:
	const CPtr<IParallelAnalysisEngine> engine = CreateObject<IParallelAnalysisEngine>(u"IParallelAnalysisEngine");
	AnalysisParameters parameters = {.ResultKind = TAnalysisResultKind::BestSyntacticTree};

	ParallelAnalysisEngine() { engine->Initialize(English, Russian, parameters); }

	CPairResults analyse(std::string_view source, std::string_view target,
	                     IEngineProgressCallback* host = nullptr) const
	{
		// Both documents stay alive until AnalyzePair returns, as the request refers to them and
		// to their positions by reference.
		const auto text = makeDocumentOf(source), translation = makeDocumentOf(target);
		return engine->AnalyzePair({*text, *text->GetBegin(), *text->GetEnd()},
		                           {*translation, *translation->GetBegin(), *translation->GetEnd()}, host);
	}
};

// One engine gets all pairs, in this order and in the other: none may leave its hints to the next.
TEST_F(ParallelAnalysisEngine, SettlesWhatOneSideLeavesOpen)
{
	// The language of Word tells on which side to look: "bank" is sought in the English trees,
	// "ключ" in the Russian ones.
	struct {
		std::string_view English, Russian, Word, Meaning;
	} cases[] = {
		{"The boy sees the bank.", "Мальчик видит берег.", "bank", "Riverside"},
		{"The boy sees the bank.", "Мальчик видит банк.", "bank", "MoneyHouse"},
		// None of the words says so alone, only the expression.
		{"The boy sees the bank.", "Мальчик видит большую землю.", "bank", "Riverside"},
		{"The boy sees the bank.", "Мальчик видит старую землю.", "bank", "MoneyHouse"},
		{"The boy sees the key.", "Мальчик видит ключ.", "ключ", "Key"},
		{"The boy sees the spring.", "Мальчик видит ключ.", "ключ", "Spring"},
	};
	for (const bool isEnglishFirst : {true, false}) {
		engine->Initialize(isEnglishFirst ? English : Russian, isEnglishFirst ? Russian : English, parameters);
		for (int round = 0; round < 2; ++round) {
			for (const auto& [english, russian, word, meaning] : cases) {
				const CPairResults results = isEnglishFirst ? analyse(english, russian) : analyse(russian, english);
				// With English first, "bank" gives true == true and is sought in the source,
				// "ключ" gives true == false and is sought in the target. With Russian first both
				// answers turn round.
				const bool isInSource = isEnglishFirst == (GetLanguageOf(word) == English);
				EXPECT_EQ(findMeaning(isInSource ? results.Source : results.Target, word), meaning)
					<< english << " - " << russian << ", English first: " << isEnglishFirst;
			}
			// The first round runs the cases as written, the second backwards. The second reversal
			// restores the written order for the next pair of languages.
			std::ranges::reverse(cases);
		}
	}
}

// A text that leaves nothing open is analysed as if it were alone, but for its links into earlier sentences.
TEST_F(ParallelAnalysisEngine, AgreesWithTheAnalysisOfOneText)
{
	// Each language has an engine of its own here, so the expected trees come from an analysis
	// that knows nothing of the other text.
	CTreeEngine english(English), russian(Russian);
	for (const CMeaningCase& meaning : ReadMeaningCases()) {
		const std::string &source = meaning.Wordings.front(), &target = meaning.Wordings.back();
		// A case is used if its first wording is English and its last one Russian. With a single
		// wording both are the same text, so the case drops out here.
		if (GetLanguageOf(source) != English || GetLanguageOf(target) != Russian)
			continue;
		const std::string ofSource = describeText(english.Analyze(source));
		const std::string ofTarget = describeText(russian.Analyze(target));
		if ((ofSource + ofTarget).find("in an earlier sentence") != std::string::npos)
			continue;
		const CPairResults results = analyse(source, target);
		EXPECT_EQ(describeText(results.Source), ofSource) << target;
		EXPECT_EQ(describeText(results.Target), ofTarget) << source;
	}
}

TEST_F(ParallelAnalysisEngine, GivesWhatTheParametersAskFor)
{
	using enum TAnalysisResultKind;
	for (const TAnalysisResultKind kind : {SemanticTree, BestSyntacticTree, SyntacticGraph, BestTreeAndGraph}) {
		parameters = {.ResultKind = kind, .MaxStructuresCount = 3, .AttachLexicalResult = true};
		engine->Initialize(English, Russian, parameters);
		const CPairResults results = analyse("The boy sees the bank. He sleeps.", "Мальчик видит берег. Он спит.");
		// The loop takes pointers so that the results are not copied, and so that the check of the
		// offsets below can tell by address which side it has.
		for (const CAnalysisResults* const items : {&results.Source, &results.Target}) {
			const CAnalysisResults& side = *items;
			ASSERT_EQ(side.size(), 2u);
			for (const AnalysisResultItem& item : side) {
				// BestTreeAndGraph falls into the last branch: its main sentence is a syntactic
				// tree, and the graph is reached through GetSentenceWithAlternatives, which is
				// null for the other three kinds.
				EXPECT_EQ(item.Sentence->GetSentenceType(), kind == SemanticTree     ? ST_SemanticTree
				                                            : kind == SyntacticGraph ? ST_SemanticGraph
				                                                                     : ST_BestSyntacticTree);
				EXPECT_EQ(item.Sentence->GetSentenceWithAlternatives() != nullptr, kind == BestTreeAndGraph);
				EXPECT_NE(item.Sentence->GetLexicalResult(), nullptr);
				EXPECT_EQ(item.Translation, nullptr);
			}
			// The first sentences have 22 and 20 characters, and a space follows, so the second
			// ones begin at 23 and 21. The offsets count characters, not the bytes of UTF-8, where
			// a Russian letter takes two.
			EXPECT_EQ(side[1].BeginPosition->GetOffset(), &side == &results.Source ? 23 : 21);
		}
	}
}

// Counts the steps, notes what the engine reports, and can ask it to stop.
class CStoppingHost : public IEngineProgressCallback {
public:
	int StepCount = 0;
	int LastStep = INT32_MAX;
	std::string Heard;

	// Returning false asks for the stop. With LastStep 1 the first call already does so, since 1 <
	// 1 is false; the default limit is too high for a test to reach.
	bool OnMemoryStep() override { return ++StepCount < LastStep; }
	void OnSentence(CPosition, CPosition, TEngineStage) override { Heard += "sentence "; }
	void OnNotice(CPosition sourceBegin, CPosition sourceEnd, CPosition targetBegin, CPosition targetEnd,
	              TEngineStage) override
	{
		Heard += std::to_string(sourceBegin->GetOffset()) + "-" + std::to_string(sourceEnd->GetOffset()) + " " +
		         std::to_string(targetBegin->GetOffset()) + "-" + std::to_string(targetEnd->GetOffset());
	}
};

TEST_F(ParallelAnalysisEngine, OutlivesBadRequests)
{
	constexpr std::string_view source = "The boy sees the bank.", target = "Мальчик видит берег.";
	const std::string expected = describePair(analyse(source, target));
	// Analyses the good pair again and compares it with the trees made before anything went wrong,
	// so whatever a bad request left behind in the engine would show.
	const auto expectSound = [&] { EXPECT_EQ(describePair(analyse(source, target)), expected); };

	const auto fresh = CreateObject<IParallelAnalysisEngine>(u"IParallelAnalysisEngine");
	const auto text = makeDocumentOf(source), translation = makeDocumentOf(target);
	EXPECT_THROW(fresh->AnalyzePair({*text, *text->GetBegin(), *text->GetEnd()},
	                                {*translation, *translation->GetBegin(), *translation->GetEnd()}),
	             CInternalException)
		<< "it has no languages";
	// Both ends of a range must belong to the document that is passed with them. Here the source
	// ends in the other document, and in the next call the target begins in the other one.
	EXPECT_THROW(engine->AnalyzePair({*text, *text->GetBegin(), *translation->GetEnd()},
	                                 {*translation, *translation->GetBegin(), *translation->GetEnd()}),
	             CInternalException);
	EXPECT_THROW(engine->AnalyzePair({*text, *text->GetBegin(), *text->GetEnd()},
	                                 {*translation, *text->GetBegin(), *translation->GetEnd()}),
	             CInternalException);
	expectSound();

	// An empty side has no results, and leaves the other one alone.
	for (const std::string_view nothing : {"", " \n"}) {
		const CPairResults half = analyse(source, nothing);
		EXPECT_EQ(half.Source.size(), 1u);
		EXPECT_TRUE(half.Target.empty());
		EXPECT_TRUE(analyse(nothing, target).Source.empty());
		expectSound();
	}
	// In the wrong language all words are unknown.
	EXPECT_EQ(analyse(target, source).Source.size(), 1u);
	expectSound();

	CStoppingHost host;
	analyse(source, target, &host);
	// A call of OnSentence would add "sentence ", so the host heard a single notice and nothing
	// else. The ranges end one past the 22 and 20 characters of the texts.
	EXPECT_EQ(host.Heard, "0-23 0-21");
	for (const int part : {1, 4, 7}) {
		CStoppingHost stopping;
		// The full run above gives the number of steps, and the stops fall early, halfway and
		// late: with 16 steps at 2, 8 and 14. With fewer than 8 steps the first division gives 0,
		// which max raises to 1.
		stopping.LastStep = std::max(1, host.StepCount * part / 8);
		const CPairResults none = analyse(source, target, &stopping);
		// A stopped analysis returns normally, but gives nothing for either side, not even what
		// was ready.
		EXPECT_TRUE(none.Source.empty() && none.Target.empty());
		expectSound();
	}

	// The two languages may be the same.
	engine->Initialize(English, English, parameters);
	const CPairResults same = analyse("The boy sees the bank.", "The boy sees the river.");
	EXPECT_EQ(same.Source.size() + same.Target.size(), 2u);
	EXPECT_ANY_THROW(engine->Initialize(English, 0x7777, parameters));
	// The failed Initialize does not keep the earlier languages: the engine refuses even a good
	// pair until a later Initialize succeeds.
	EXPECT_THROW(analyse(source, target), CInternalException);
	engine->Initialize(English, Russian, parameters);
	expectSound();
}

TEST_F(ParallelAnalysisEngine, DescribesAPairForATranslationMemory)
{
	const auto data = engine->CreateTMAnalysisData(u"The boy sees the bank.", u"Мальчик видит берег.");
	const CTMLanguageData* const english = data->GetLanguageData(English);
	const CTMLanguageData* const russian = data->GetLanguageData(Russian);
	ASSERT_TRUE(english != nullptr && russian != nullptr);
	// The first Russian sentence has three words, "Мальчик", "видит" and "берег", and the full
	// stop is not counted.
	EXPECT_EQ(russian->Sentences.at(0).size(), 3u);
	EXPECT_GE(data->GetAlignment(English, Russian)->Pairs.size(), 3u);
	// With one text empty the data still comes back, but there is no alignment to ask for.
	EXPECT_EQ(engine->CreateTMAnalysisData(u"", u"Мальчик видит берег.")->GetAlignment(English, Russian), nullptr);
}

TEST_F(ParallelAnalysisEngine, Reports)
{
	// Runs a pair with statistics and counts the attributes of the given name, so 0 means that it
	// was not reported at all.
	const auto countAttributes = [this](std::string_view source, std::string_view target, std::string_view name) {
		const auto text = makeDocumentOf(source), translation = makeDocumentOf(target);
		CDebugAttributes attributes(3);
		engine->AnalyzePairWithStatistics({*text, *text->GetBegin(), *text->GetEnd()},
		                                  {*translation, *translation->GetBegin(), *translation->GetEnd()}, attributes);
		return std::ranges::count(attributes, name,
		                          [](const auto& attribute) { return Utf8Str(attribute->GetName()); });
	};
	EXPECT_EQ(countAttributes("The boy sees the bank.", "Мальчик видит берег.", "AnalysisError"), 0);
	EXPECT_EQ(countAttributes("The boy sees the bank.", "Мальчик видит берег.", "SourceSemanticStructure"), 1);
	// Neither text makes a sentence, yet the pair as a whole reports one error.
	EXPECT_EQ(countAttributes("Boy the the of.", "Мальчик из из.", "AnalysisError"), 1);
}

} // namespace
