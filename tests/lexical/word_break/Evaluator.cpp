/*
 * Runs the Japanese word break filter on whole texts through the analysis engine and on graphs put
 * together by hand, and compares the segments that stay. CJapaneseSetUp installs a dictionary
 * whose weights form the model; CHandMadeGraph adds an engine context and a structure, which a
 * test fills with segments, readings and marked words before it calls Evaluate. The model rates
 * word intervals, and the best paths decide which segments remain. Some options make the evaluator
 * write reports and leave the graph whole.
 */
#include "support/TemporaryFolder.h"
#include "context/EngineContext.h"
#include "context/TextMarkup.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "lexical/sentences/WordBreakModules.h"
#include "lexical/word_break/JapaneseWordBreakEvaluator.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "support/InstalledDictionary.h"
#include "support/JapaneseDictionary.h"
#include "support/LogText.h"
#include "support/Morphology.h"
#include "support/OptionsFile.h"
#include "syntax/models/QualityCalculator.h"

using DictionaryWriter::CNamedWeights;
using enum TLexicalSegmentKind;

namespace {

// Each word gets 2 and the named one 3, so 東京|都 has 3 and 2 against 2 and 2 for 東|京都; ForKyoto
// turns this round.
const CNamedWeights ForTokyo = {{u"Always", 2}, {u"Text:東京", 1}};
const CNamedWeights ForKyoto = {{u"Always", 2}, {u"Text:京都", 1}};

std::string readTextFile(std::u16string_view path)
{
	std::string text;
	for (const CUnicodeString& line : ReadText(path))
		text += Utf8Str(line) + "\n";
	return text;
}

// The Japanese dictionary with a model, and options that leave only its best path unless they say otherwise.
class CJapaneseSetUp {
public:
	const CTemporaryFolder Folder;
	const COptionsFile Options;

	// Options are appended behind the section header, so callers pass bare key lines. Any text
	// that contains MaxPaths switches the default of 1 off.
	CJapaneseSetUp(CNamedWeights weights, const std::string& options)
		: Options("[LexicalAnalysis]\nValidateLexicalStructure=1\nWordBreakNNBaseFolder=" + Folder.Path.native() +
	              (options.find("MaxPaths") == options.npos ? "\nWordBreakNNMaxPaths=1\n" : "\n") + options)
	{
		using enum TGrammarCategoryKind;
		LoadLanguage(Japanese);
		description.Grammar.AddCategory({u"GrammaticalType", Morphological, {u"GTNoun", u"GTVerb", u"GTOther"}});
		description.Grammar.AddCategory({u"Voice", Morphological, {u"Active", u"Passive"}});
		description.Grammar.AddCategory({u"TypeOfSymbol", Morphological, {u"Ideogram", u"Syllable"}});
		description.Statistics.WordBreak.Word = std::move(weights);
		installed.emplace(description);
	}

private:
	CJapaneseDictionary description;
	// Optional so that the dictionary is built at the end of the constructor, when the description
	// has its categories and weights.
	std::optional<CInstalledDictionary> installed;
};

// At equal weights fewer words win, as each word multiplies the path by a probability below 1:
// with 2 for every word 大学生 stays whole. With 5 - 9 = -4, 日本語 loses to 日本 and 語, which have 5
// each.
TEST(WordBreakEvaluator, CutsUnspacedTextAsTheWeightsSay)
{
	const struct {
		CNamedWeights Weights;
		std::string Options;
		std::u16string_view Text;
		std::string Words;
	} cases[] = {
		{ForTokyo, "", u"東京都に住む。", "*東京 都 に 住む 。"},
		{ForKyoto, "", u"東京都に住む。", "*東 京都 に 住む 。"},
		{ForTokyo, "WordBreakNNMaxPaths=2", u"東京都に住む。", "*東 東京 京都 都 に 住む 。"},
		{ForTokyo, "DisableJapaneseWordNNFilter=1", u"東京都に住む。", "*東 東京 京都 都 に 住む 。"},
		{{}, "", u"東京都に住む。", "*東 東京 京都 都 に 住む 。"}, // no model
		{ForTokyo, "", u"大学生が「日本語」を読む。林檎を食べた。",
	     "*大学生 が 「 日本語 」 を 読む 。 *林檎 を 食べた 。"},
		{{{u"Always", 5}, {u"Has3symbols:Yes", -9}, {u"Text:日", -9}}, "", u"日本語を読む。", "*日本 語 を 読む 。"},
		{{{u"Always", 5}, {u"Tense:Past", -9}},
	     "",
	     u"猫だった。",
	     "*猫 だった 。"}, // unlikely, but there is no other way
		{ForTokyo, "", u"", ""},
	};
	for (const auto& [weights, options, text, expected] : cases) {
		const CJapaneseSetUp setUp(weights, options);
		const auto engine = CreateObject<SembraEngine::ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
		engine->Initialize(Japanese, {.KeepSingleSentenceChain = true, .UseEngineContext = true}, {},
		                   setUp.Options.Path);
		const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
		document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
		const auto graph = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd());

		std::string words;
		for (int position = graph->GetBegin(); position < graph->GetEnd(); ++position) {
			// A set lists the ends in ascending order and merges segments of one interval, so 東
			// comes before 東京 and homonyms count once.
			std::set<int> ends;
			std::string mark;
			for (int i = 0; i < graph->GetSegmentCount(position); ++i) {
				const SembraEngine::ILexicalSegment& segment = graph->GetSegment(position, i);
				if (segment.IsMainSentence())
					mark = "*";
				else if (segment.GetType() < SembraEngine::LWT_Space && !segment.IsBracketed())
					ends.insert(segment.GetEnd());
			}
			for (const int end : ends)
				words +=
					(words.empty() ? "" : " ") + std::exchange(mark, "") + Utf8Str(graph->GetSubText(position, end));
		}
		EXPECT_EQ(words, expected) << options;
	}
}

// An engine context, and a graph that is made by hand. Places count from the begin of the text.
class CHandMadeGraph : public CJapaneseSetUp {
public:
	// Since the graph doesn't begin at 0, a text offset that is used as a position, or the
	// reverse, shows up as a wrong result.
	static constexpr int Begin = 100;

	CEngineContext Context;
	const CEngineContextScope Scope{Context};
	CLexicalStructure Structure;

	CHandMadeGraph(std::u16string_view text, CNamedWeights weights, const std::string& options = "")
		: CJapaneseSetUp(std::move(weights), options), Structure(Begin, CEngineTextWithFormatting(text), Japanese)
	{
		Context.SetLanguages(Japanese, Japanese);
		Context.LoadSettings(Options.Path);
	}

	// Takes offsets from the text's begin. Structure owns the segment, so the reference may be
	// used after Evaluate only if the filter keeps it.
	CLexicalSegment& Add(TLexicalSegmentKind kind, int begin, int end)
	{
		auto segment = std::make_unique<CLexicalSegment>(kind, Begin + begin, Begin + end);
		CLexicalSegment& added = *segment;
		added.Text = Structure.GetText(added.Begin, added.End);
		Context.GetDictionary(Japanese).FindLexemesByText(added.Text, added.Lexemes);
		Structure.AddSegment(std::move(segment));
		return added;
	}
	void AddWords(std::initializer_list<CWordInterval> words)
	{
		for (const auto [begin, end] : words)
			Add(Word, begin, end);
	}
	// Its last character is its stop.
	void AddSentence(int begin, int end)
	{
		Add(Punctuator, end - 1, end);
		CLexicalSegment& sentence = Add(BracketedPhrase, begin, end);
		sentence.IsMainSentence = true;
		// Words have to lead from the begin to the place before the stop: for 0 to 6 the inner
		// part ends at 5, and the Punctuator fills 5 to 6.
		--sentence.InternalEnd;
	}
	// Categories that aren't mentioned are full.
	void AddReading(CLexicalSegment& word, std::initializer_list<std::u16string_view> grammemes) const
	{
		// One call makes one reading; a second call makes the word ambiguous. Every category is
		// filled first, and each grammeme then narrows its own.
		const CSemanticDictionary& dictionary = Context.GetDictionary(Japanese);
		const CGrammarCategoryTable& table = CGrammarCategoryTable::GetLexical(&dictionary.Header());
		CGrammarValueSet values = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None);
		for (const TGrammarCategory category : table.GetCategories())
			values.SetCategoryFull(category);
		for (const std::u16string_view name : grammemes)
			EXPECT_TRUE(values.SelectGrammeme(dictionary.FindGrammemeByName(name)));
		word.GrammarValueSets.push_back(values);
	}
	void Mark(const std::vector<CWordInterval>& words)
	{
		for (const auto [begin, end] : words)
			Context.TextMarkup().AddItem(std::make_unique<CTextMarkupItem>(Begin + begin, Begin + end));
	}

	const CQualityCalculatorBase& Qualities() const { return Context.GetQualityCalculator(Japanese).LexicalBase(); }
	// Each call makes a new evaluator, but the log belongs to the module in Context, so the
	// reports of repeated calls follow each other in one file.
	void Evaluate()
	{
		CJapaneseWordBreakEvaluator(Qualities(), Context.WordBreakModule(), Context.Options)
			.Evaluate(Structure, Context.TextMarkup());
	}

	// Overlays stand in brackets.
	std::string Segments() const
	{
		std::string text;
		for (int position = Begin; position < Structure.GetEnd(); ++position) {
			for (const CLexicalSegment* segment : Structure.GetOutgoing(position))
				text += Utf8Str(Format(segment->IsOverlay() ? u" [%0]" : u" %0", {segment->Text}));
		}
		// Each piece starts with a blank, and substr(1) would throw on an empty string.
		return text.empty() ? text : text.substr(1);
	}
	std::string Log() { return readTextFile(Context.WordBreakModule().LogFilePath()); }
};

// Reads as 東京|都 or 東|京都.
class CTokyoGraph : public CHandMadeGraph {
public:
	static constexpr std::string_view Whole = "東 東京 [東京都の猫。] 京都 都 の 猫 。";

	explicit CTokyoGraph(const std::string& options, CNamedWeights weights = ForTokyo)
		: CHandMadeGraph(u"東京都の猫。", std::move(weights), options)
	{
		AddWords({{0, 1}, {0, 2}, {1, 3}, {2, 3}, {3, 4}, {4, 5}});
		AddSentence(0, 6);
	}
	// The filter can change what stands first: at 0 it is 東 before Evaluate and 東京 after it.
	CLexicalSegment& First(int position) const { return *Structure.GetOutgoing(Begin + position)[0]; }
};

TEST(WordBreakEvaluator, RatesWhatStays)
{
	// Voice:Active brings 京都 and 猫 down to 2 - 2 = 0. The 9 for TypeOfSymbol must not count, or
	// else 京都 would score 9 and 東|京都 would win.
	CTokyoGraph graph("", {{u"Always", 2}, {u"Voice:Active", -2}, {u"TypeOfSymbol:Ideogram", 9}});
	graph.AddReading(graph.First(1), {u"Active", u"Ideogram"});
	graph.AddReading(graph.First(4), {u"Active", u"Ideogram"});
	CLexicalSegment& rare = graph.Add(Word, 4, 5);
	rare.IsRare = true;
	CLexicalSegment& meaningless = graph.Add(Emergency, 4, 5);
	meaningless.Lexemes.clear();
	graph.Evaluate();

	// All three segments of 猫 stay, because the path decides about intervals and not about single
	// segments.
	EXPECT_EQ(graph.Segments(), "東京 [東京都の猫。] 都 の 猫 猫 猫 。");
	// A score s becomes ln(1 / (1 + exp(-s))), at about 444 units for 1: ln(1/2) = -0.693 gives
	// -308, and ln(0.881) = -0.127 gives -56.
	EXPECT_EQ(graph.First(0).NGrammQuality.Units(), -56);  // log(1 / (1 + exp(-2)))
	EXPECT_EQ(graph.First(4).NGrammQuality.Units(), -308); // log(1 / 2)
	// rare has no reading of its own, yet it takes the rating of its interval before the penalty
	// is added.
	EXPECT_EQ(rare.NGrammQuality, CQuality(-308) + graph.Qualities().Parameters().RareMorphologicalFormPenalty);
	EXPECT_LT(meaningless.NGrammQuality, FailureQuality);
}

TEST(WordBreakEvaluator, RemovesWhatIsLeftHanging)
{
	CHandMadeGraph graph(u"a(b)c-d.", {{u"Text:a(b", 5}, {u"Text:c-d", 5}});
	// a(b and c-d win, so the shorter words inside of them lose their place. What is built on
	// those has to go too: the brackets begin at 1, in the middle of a(b.
	graph.AddWords({{0, 1}, {0, 3}, {2, 3}, {4, 5}, {4, 7}, {6, 7}});
	for (const int sign : {1, 3, 5})
		graph.Add(Punctuator, sign, sign + 1);
	CLexicalSegment& brackets = graph.Add(BracketedPhrase, 1, 4);
	++brackets.InternalBegin;
	--brackets.InternalEnd;
	graph.Add(FormatedText, 4, 7);
	graph.Add(UnbracketedProperName, 3, 7).InternalEnd = graph.Begin + 4; // no separators lead from there to its end
	graph.AddSentence(0, 8);
	graph.Evaluate();
	EXPECT_EQ(graph.Segments(), "a(b [a(b)c-d.] ) c-d [c-d] .");
}

TEST(WordBreakEvaluator, LosesNoSentence)
{
	// A word of one character scores -5, a longer one 0.
	const CNamedWeights longWords = {{u"Has1symbols:Yes", -5}};
	{ // the model finds no way through the second sentence, and is not asked about the rest
		CHandMadeGraph graph(u"ab.cd.ef", longWords);
		// c ends at 4, and the only word from there runs to 7, past the sentence's end at 5. Both
		// stay all the same, while e goes because nothing leads to 6.
		graph.AddWords({{0, 1}, {0, 2}, {1, 2}, {3, 4}, {4, 7}, {6, 7}, {7, 8}});
		graph.AddSentence(0, 3);
		graph.Add(BracketedPhrase, 3, 5).IsMainSentence = true;
		graph.Evaluate();
		EXPECT_EQ(graph.Segments(), "ab [ab.] . c d.e f");
	}
	for (const bool hasOtherEnd : {false, true}) { // its best word takes the stop along
		CHandMadeGraph graph(u"ab.", longWords);
		// The word from 0 to 3 scores 0 and beats ab with its stop, which have 0 and -5, but it
		// jumps over the sentence's inner end at 2. Without another sentence the graph stays as it
		// was.
		graph.AddWords({{0, 2}, {0, 3}});
		graph.AddSentence(0, 3);
		// The inner part of this one reaches to 3, so the long word leads through it and the
		// filter can do its work.
		if (hasOtherEnd)
			graph.Add(BracketedPhrase, 0, 3).IsMainSentence = true;
		graph.Evaluate();
		EXPECT_EQ(graph.Segments(), hasOtherEnd ? "ab. [ab.]" : "ab ab. [ab.] .");
	}
}

TEST(WordBreakEvaluator, CountsWhereItAgreesWithAMarkup)
{
	const std::u16string_view names[] = {u"WordBreakMarkupArcsCount",  u"WordBreakArcCountBefore",
	                                     u"WordBreakArcCountAfter",    u"WordBreakUnratedCount",
	                                     u"WordBreakTPCount",          u"WordBreakFPCount",
	                                     u"WordBreakFNCount",          u"WordBreakFNForcedByInputCount",
	                                     u"WordBreakRankOfMarkupPath", u"MarkupArcsInBestPathInGLD"};
	// In the first case の and 。 touch no marked word and are unrated, which leaves 5 of the 7
	// words and signs before and 3 after. In the second, the graph has no word from 3 to 5, a miss
	// forced by the input; 東 and 京都 are the other two. In the third, 東|京都 is the second path,
	// hence rank 1. In the last, -1 to 2 is cut to 0 to 2.
	const struct {
		int MaxPaths;
		std::vector<CWordInterval> Words;
		std::vector<int> Counts;
	} cases[] = {
		{1, {{0, 2}, {2, 3}, {4, 5}}, {3, 5, 3, 2, 3, 0, 0, 0, 0, 3}},
		{1, {{0, 1}, {1, 3}, {3, 5}}, {3, 4, 2, 3, 0, 2, 2, 1, 0, 0}},
		{2, {{0, 1}, {1, 3}}, {2, 4, 4, 3, 2, 2, 0, 0, 1, 2}},
		{1, {{-9, -5}, {-1, 2}, {6, 20}}, {1, 3, 1, 4, 1, 0, 0, 0, 0, 1}}, // beyond the fragment
	};
	for (const auto& [maxPaths, words, counts] : cases) {
		CTokyoGraph graph("WordBreakNNGetDebugCounters=1\nWordBreakNNMaxPaths=" + std::to_string(maxPaths));
		graph.Mark(words);
		graph.Context.Statistics.IsOn = true;
		graph.Evaluate();
		std::string line = "東京都の猫。";
		for (std::size_t i = 0; i < counts.size(); ++i) {
			EXPECT_EQ(graph.Context.Statistics.GetOrAddNamedCounter(names[i]).Get(), counts[i]) << Utf8Str(names[i]);
			line += "\t" + std::to_string(counts[i]);
		}
		EXPECT_EQ(graph.Log(), line + "\n");
	}
}

TEST(WordBreakEvaluator, WritesReportsInsteadOfFiltering)
{
	const std::string inconsistent = "WordBreakNNGetInconsistenMarkup=1";
	// The graph lacks 東京都, so that markup differs from the initial graph. 東|京都 is in the graph but
	// not in the one path asked for; with two paths 東 is found, but not in the best. The
	// parentheses hold the number of words in the best path at the marked places and that of the
	// marked words: 東京, 都, 猫 against 東京都, 猫 is 3 : 2.
	const struct {
		std::string Options;
		std::vector<CWordInterval> Words;
		std::string Log;
	} cases[] = {
		{inconsistent, {{0, 2}, {2, 3}, {3, 4}}, ""},
		{inconsistent,
	     {{0, 3}, {4, 5}},
	     "markupDiffersFromInitial\t-1 ( 3 : 2 )\n東京都の猫。\n\t{東京都}{猫}\n\t{東京}{都} 猫 \n-\n"},
		{inconsistent,
	     {{0, 1}, {1, 3}, {3, 4}},
	     "markupDiffersFromNPaths\t0 ( 3 : 3 )\n東京都の猫。\n\t{東}{京都}{の}\n\t{東京}{都} の \n-\n"},
		{inconsistent + "\nWordBreakNNMaxPaths=2",
	     {{0, 1}},
	     "markupDiffersFromBestPath\t0 ( 1 : 1 )\n東京都の猫。\n\t{東}\n\t{東京}\n-\n"},
		{"WordBreakNNGetEstimates=1",
	     {},
	     "東京都の猫。\n"
	     "\t0\t1\t東\tIsSelected=0\tScore=-10.0000\n\t0\t2\t東京\tIsSelected=1\tScore=3.0000\n"
	     "\t1\t3\t京都\tIsSelected=0\tScore=-10.0000\n\t2\t3\t都\tIsSelected=1\tScore=2.0000\n"
	     "\t3\t4\tの\tIsSelected=1\tScore=2.0000\n\t4\t5\t猫\tIsSelected=1\tScore=2.0000\n"
	     "\t5\t6\t。\tIsSelected=1\tScore=2.0000\n\n"},
		{"WordBreakNNGetTrainingData=1\nWordBreakNNGetEstimates=1",
	     {{0, 2}, {2, 4}},
	     "東京都の猫。\n"
	     R"([[[0, 1, 0], ["HasKanji:Yes", "Has1symbols:Yes"]], [[0, 2, 1], ["HasKanji:Yes", "Has2symbols:Yes"]], )"
	     R"([[1, 3, 2], ["HasKanji:Yes", "Has2symbols:Yes"]], [[2, 3, 3], ["HasKanji:Yes", "Has1symbols:Yes"]], )"
	     R"([[3, 4, 3], ["HasHiragana:Yes", "Has1symbols:Yes"]], )"
	     R"([[4, 5, 3], ["HasKanji:Yes", "Has1symbols:Yes", "GrammaticalType:GTNoun"]], )"
	     R"([[5, 6, 3], ["Has1symbols:Yes"]]])"
	     "\n-\n"},
	};
	// Estimates show 2 + 1 = 3 for 東京 and -10 for both words outside of the path. When training
	// data is asked for too, only that is written. There 東京 is marked and gets 1, and 東
	// contradicts it and gets 0; 都 gets 3 like the unmarked 猫, since the graph has no word from 2
	// to 4.
	for (const auto& [options, words, log] : cases) {
		CTokyoGraph graph(options);
		graph.AddReading(graph.First(4), {u"Noun", u"GTNoun", u"Active", u"Ideogram"});
		graph.Mark(words);
		graph.Evaluate();
		graph.Evaluate();
		EXPECT_EQ(graph.Log(), log + log);
		EXPECT_EQ(graph.Segments(), graph.Whole);
	}
}

TEST(WordBreakEvaluator, WritesSamplesForTheBorderModel)
{
	// Contexts take up to ten characters, and the tab in the text is written as a blank, because
	// tabs separate the columns.
	CHandMadeGraph graph(u"東京\tabcdefghij猫見。", ForTokyo, "WordBreakNNGetTrainingDataForPspBorder=1");
	graph.AddReading(graph.Add(Word, 0, 2), {u"GTNoun"});
	graph.Add(Space, 2, 3);
	graph.Add(Emergency, 3, 13);
	CLexicalSegment& ambiguous = graph.Add(Word, 13, 14);
	graph.AddReading(ambiguous, {u"GTNoun"});
	graph.AddReading(ambiguous, {u"GTVerb"});
	graph.AddReading(graph.Add(Word, 14, 15), {u"GTVerb"});
	graph.AddSentence(0, 16);
	graph.Evaluate();

	const std::string words = "noun\t東京\t\t abcdefghi\nnone\t \t東京\tabcdefghij\n"
							  "verb\t見\tbcdefghij猫\t。\nnone\t。\tcdefghij猫見\t\n";
	EXPECT_THAT(graph.Log(), testing::AnyOf(words, words + "inner\t京東\t東\t京 abcdefgh\n")); // as chance has it
}

TEST(MarkupWords, ThatTheAnalysisLacksAreReported)
{
	const CTemporaryFolder lists;
	CHandMadeGraph setUp(u"", ForTokyo, "WordBreakNNSentLogsPath=" + lists.Path.native() + "/");
	CEngineContext& context = setUp.Context;
	CLexicalAnalyser analyser(context.GetGrammarValueConvertor(Japanese), false);
	analyser.SetDebugInfoIni(&context.Options);
	analyser.Evaluate = true;
	analyser.QualityParameters = &setUp.Qualities();
	const auto analyse = [&] {
		return WriteToLog([&](CXmlLog& log) {
			analyser.Analyze(CEngineTextWithFormatting(u"東京都の猫。"), context.TextMarkup(), setUp.Begin, nullptr,
			                 &log);
		});
	};
	// 東京|都 wins, so 京都 is gone, while 猫 is there. の猫 was never a word, 5 to 9 is cut at the text's
	// end, and 20 to 22 lies beyond it.
	setUp.Mark({{1, 3}, {3, 5}, {4, 5}, {5, 9}, {20, 22}});
	context.Statistics.IsOn = true;

	EXPECT_FALSE(analyse().Find("WordsFromMarkupNotInLexicalStructure"));
	context.IsDebugMarkupChecked = true;
	const CLogElement log = analyse();
	EXPECT_TRUE(log.Find("LexicalStructure_After_japaneseWordBreakEvaluator"));
	ASSERT_TRUE(log.Find("WordsFromMarkupNotInLexicalStructure"));
	EXPECT_EQ(log.Find("WordsFromMarkupNotInLexicalStructure")->Summary(),
	          "(101-103)=京都; (103-105)=の猫; (105-106)=。");
	EXPECT_EQ(context.Statistics.GetOrAddNamedCounter(u"WordsFromMarkupNotInLexicalStructureCount").Get(), 3);
	EXPECT_TRUE(std::filesystem::is_empty(lists.Path));

	// These are the words that no model has proposed.
	context.Options.SetValue(u"LexicalAnalysis", u"WordBreakNNGetInconsistenMarkup", u"1");
	// With this option the filter removes nothing, so 京都 is back in the graph and missing from the
	// list.
	analyse();
	ASSERT_FALSE(std::filesystem::is_empty(lists.Path));
	const std::filesystem::path list = *std::filesystem::directory_iterator(lists.Path);
	EXPECT_TRUE(list.filename().native().starts_with("unk_"));
	EXPECT_EQ(readTextFile(UnicodeStr(list.native())), "の猫\n。\n");
}

} // namespace
