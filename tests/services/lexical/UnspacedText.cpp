/*
 * Tests how text without blanks falls into words, mostly in Japanese and once in Chinese. Most
 * tests go through the engine and print its graph with describeWords; others call the analyser and
 * its single steps directly and print the structure with describeSegments. In both notations a
 * question mark stands for an emergency segment, which covers text that would otherwise have no
 * word. Weights for word borders, set in the dictionary before it is installed, let the engine
 * propose longer unknown words.
 */
#include "context/TextMarkup.h"
#include "lexical/analysis/CompositeSteps.h"
#include "lexical/analysis/GraphSteps.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "support/InstalledDictionary.h"
#include "support/JapaneseDictionary.h"
#include "support/Morphology.h"
#include "support/TreeEngine.h"

namespace {

using DictionaryWriter::CPspBorderWeights;

CPtr<ILexicalGLD> analyseUnspaced(ILexicalAnalysisEngine& engine, std::u16string_view text)
{
	const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	return engine.Analyze(*document, *document->GetBegin(), *document->GetPosition(static_cast<int>(text.size())));
}

// "[猫 が 林檎? を 見る|見 。]": segments by their begins, each length once. A question mark follows an unknown word,
// and brackets enclose sentences.
std::string describeWords(const ILexicalGLD& graph)
{
	std::string text;
	int sentenceEnd = -1;
	// Goes one step beyond the last segment so that a sentence reaching the end of the graph still
	// gets its closing bracket; the inner loop then reads no segments.
	for (int position = graph.GetBegin(); position <= graph.GetEnd(); ++position) {
		text += position == sentenceEnd ? "]" : "";
		std::map<int, std::string> words;
		bool isSentenceBegin = false;
		for (int i = 0; position < graph.GetEnd() && i < graph.GetSegmentCount(position); ++i) {
			const ILexicalSegment& segment = graph.GetSegment(position, i);
			if (segment.IsMainSentence()) {
				isSentenceBegin = true;
				sentenceEnd = segment.GetEnd();
			} else if (!segment.IsBracketed() && segment.GetType() < LWT_Space) {
				// The end is the key, so words come out from short to long and several readings of
				// one span appear once. A later reading of the same span replaces the earlier one,
				// question mark included.
				words[segment.GetEnd()] =
					Utf8Str(graph.GetSubText(position, segment.GetEnd())) + (segment.IsEmergency() ? "?" : "");
			}
		}
		const char* separator = isSentenceBegin ? " [" : " ";
		// Only the first word at a position gets the blank, or the blank and bracket; exchange
		// then leaves a stroke for the alternatives.
		for (const auto& [end, word] : words)
			text += std::exchange(separator, "|") + word;
	}
	// Drops the leading blank. An empty text is returned as it is, since substr(1) would throw on
	// it.
	return text.empty() ? text : text.substr(1);
}

// An engine that checks every graph it has made: all of the text lies on paths from its begin to its end.
class CJapaneseEngine {
public:
	// The options follow the section header directly, so whatever a test passes in belongs to
	// [LexicalAnalysis] as well.
	explicit CJapaneseEngine(const CPspBorderWeights& borders = {}, std::string_view options = {})
		: settings("[LexicalAnalysis]\nValidateLexicalStructure=1\n" + std::string(options))
	{
		LoadLanguage(Japanese);
		// The weights have to be in the dictionary before it is installed. That is why installed
		// is an optional, filled here and not in the initializer list.
		Dictionary.Statistics.PspBorder = borders;
		installed.emplace(Dictionary);
		engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
		engine->Initialize(Japanese,
		                   {.ExtendedSemanticSegments = true, .SpellingCorrection = true, .UseEngineContext = true}, {},
		                   settings.Path);
	}

	CJapaneseDictionary Dictionary;

	CPtr<ILexicalGLD> Analyze(std::u16string_view text) { return analyseUnspaced(*engine, text); }
	std::string Words(std::u16string_view text) { return describeWords(*Analyze(text)); }

private:
	// The order of the members matters: they are destroyed from the last to the first, so the
	// engine goes before the installed dictionary, the options file and Dictionary.
	const COptionsFile settings;
	std::optional<CInstalledDictionary> installed;
	CPtr<ILexicalAnalysisEngine> engine;
};

TEST(UnspacedText, FallsIntoWordsAndSentencesWithoutAModel)
{
	// All readings that lie on a path are kept: 東京都 is 東 and 京都 or 東京 and 都, hence 東|東京 京都 都. A
	// question mark does not mean that the morphology lacks the word: 鳥 has one here but none in
	// NeedsNoDictionary.
	const std::pair<std::u16string_view, std::string_view> cases[] = {
		{u"白い猫が魚を食べる。大学生が本を読みました！",
	     "[白い 猫 が 魚 を 食べる 。] [大学生 が 本 を 読みました ！]"},
		{u"東京都に行く。", "[東|東京 京都 都 に 行く 。]"},
		{u"彼は「猫が寝る。」と言う。", "[彼 は 「 猫 が 寝る 。 」 と 言う 。]"},
		{u"猫\u2029犬が走る", "[猫] [犬 が 走る]"},
		{u"", ""},
		// What nothing covers, at the begin, inside and at the end; and words of the morphology alone
		{u"林檎を買った少女は蜜柑", "[林檎? を 買った 少女 は 蜜柑?]"},
		{u"鳥が歩いた。", "[鳥? が 歩いた? 。]"},
		// Katakana
		{u"ジョン・スミスはテレビを見る。", "[ジョン? ・? スミス? は テレビ を 見る 。]"},
		{u"テレビゲームとｺｰﾋｰ･ﾐﾙｸ", "[テレビゲーム? と ｺｰﾋｰ? ･? ﾐﾙｸ?]"},
		{u"コーヒーパン", "[コーヒー|コーヒーパン? パン]"},
		// Other scripts
		{u"私は2024年に1,500円でNew Yorkに行った。", "[私 は 2024 年 に 1,500 円 で New York? に 行った 。]"},
		{u"ＡＢＣは１２３円です。", "[ＡＢＣ? は １２３ 円 です 。]"},
	};
	CJapaneseEngine engine;
	for (const auto& [text, words] : cases)
		EXPECT_EQ(engine.Words(text), words) << Utf8Str(text);
}

TEST(UnspacedText, GetsTheUnknownWordsOfTheBorderModel)
{
	// InnerGap rates the gap between two characters as lying inside a word; the other lists rate
	// the word so found as a part of speech.
	CPspBorderWeights nouns, verbs, everything;
	nouns.InnerGap = {{u"Scripts:Kanji+Kanji", 1}};
	nouns.Noun = {{u"Script:Kanji", 1}};
	verbs.InnerGap = {{u"Left:泳", 1}, {u"Pair:いで", 1}};
	verbs.Verb = {{u"First:泳", 1}};
	everything.InnerGap = everything.Noun = {{u"Always", 1}};
	const std::u16string_view text = u"金魚が泳いでいる。";
	EXPECT_EQ(CJapaneseEngine().Words(text), "[金? 魚 が 泳い? で いる 。]");
	EXPECT_EQ(CJapaneseEngine(nouns).Words(text), "[金魚? が 泳? い? で いる 。]");
	// The gap behind 泳 and the pair いで both count as inner, so 泳いで becomes one word. Nothing joins
	// 金 and 魚, which stay as they are without a model.
	EXPECT_EQ(CJapaneseEngine(verbs).Words(text), "[金? 魚 が 泳いで? いる 。]");
	// With its generator switched off, the model has no effect: the result is the one of the
	// engine without weights.
	EXPECT_EQ(CJapaneseEngine(nouns, "DisableJapaneseUnknownWordNNGenarator=1").Words(text),
	          "[金? 魚 が 泳い? で いる 。]");

	// A proposed word stands beside the known ones and does not replace them. With the filter of
	// the next check only the path of known words is left.
	EXPECT_EQ(CJapaneseEngine(nouns).Words(u"大学と大学山"), "[大学 と 大学|大学山? 山]");
	EXPECT_EQ(CJapaneseEngine(nouns, "EnableJapaneseFilterByShortestPath=1").Words(u"大学山"), "[大学 山]");
	// Even weights that hold for every gap do not join words across a paragraph separator.
	EXPECT_EQ(CJapaneseEngine(everything).Words(u"猫\u2029犬"), "[猫] [犬]");
}

TEST(UnspacedText, GivesProposedWordsTheirPartOfSpeech)
{
	CJapaneseEngine engine({.InnerGap = {{u"Scripts:Latin+Latin", 1}},
	                        .Noun = {{u"Text:甲", 1}, {u"Text:ab", 1}},
	                        .Adjective = {{u"Text:乙", 1}},
	                        .Adverb = {{u"Text:丙", 1}},
	                        .Verb = {{u"Text:丁", 1}, {u"Text:cd", 1}},
	                        .None = {}});
	const std::pair<std::u16string_view, std::u16string_view> cases[] = {
		{u"甲", u"#UnknownWord/Noun"},   {u"乙", u"#UnknownWord/Adjective"},
		{u"丙", u"#UnknownWord/Adverb"}, {u"丁", u"#UnknownWord/Verb"},
		{u"ab", u"#ForeignWord/Noun"},   {u"cd", u"#ForeignWord/Noun"}, // there are no foreign verbs
	};
	for (const auto& [text, expected] : cases) {
		const CPtr<ILexicalGLD> graph = engine.Analyze(text);
		const ILexicalSegment& word = graph->GetSegment(0, 0);
		// The index 0 below needs a lexeme, and a single one makes the part of speech unambiguous.
		ASSERT_EQ(word.GetLexemeCount(), 1) << Utf8Str(text);
		// The number of a lexeme in the graph is its index in Numbered() of the dictionary that
		// was installed, which leads back to its name.
		EXPECT_EQ(Utf8Str(engine.Dictionary.Lexemes.Numbered()[word.GetLexeme(0)]->LexicalVariants[0]->Name),
		          Utf8Str(expected));
	}
}

TEST(UnspacedText, MayBeLong)
{
	CJapaneseEngine engine;
	for (const std::u16string_view piece : {u"猫が", u"檎", u"ア", u"a", u"1"}) {
		std::u16string text;
		while (text.size() < 2500)
			text += piece;
		std::string words = engine.Words(text);
		// Removes the notation but not the stroke, so the comparison also fails if there are
		// alternatives. Bytes of Japanese characters in UTF-8 are never ASCII, so none of them is
		// removed by mistake.
		std::erase_if(words, [](char sign) { return std::string_view("[]? ").find(sign) != std::string_view::npos; });
		EXPECT_TRUE(words == Utf8Str(text)) << Utf8Str(piece);
	}
}

TEST(UnspacedText, NeedsNoDictionary)
{
	LoadLanguage(Japanese);
	const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	engine->InitializeWithDefaults(Japanese, true, true);
	EXPECT_EQ(describeWords(*analyseUnspaced(*engine, u"鳥が歩いた。ジョンは林檎を見る。")),
	          "[鳥 が 歩いた 。] [ジョン? は 林檎? を 見る 。]");
}

// Writes the words of the internal structure in the order of their begins. Alternatives are not
// set apart as in describeWords: they would simply follow each other.
std::string describeSegments(const CLexicalStructure& structure)
{
	std::string text;
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->IsWord())
				text += "[" + Utf8Str(segment->Text) + (segment->Kind == TLexicalSegmentKind::Emergency ? "?]" : "]");
		}
	}
	return text;
}

CLexicalAnalyser makeSegmenter(const CPtr<const ILanguage>& morphology)
{
	// The language is the only source of words here: the two null arguments and the mode leave
	// segmentation alone.
	return {morphology, nullptr, nullptr, TLexicalAnalysisMode::SegmentationOnly, true, false};
}

TEST(UnspacedText, ReadsALongRunOnce)
{
	const CLexicalAnalyser analyser = makeSegmenter(LoadLanguage(Japanese));
	// Adds up the lengths of all segments that begin inside a run of one character, as a measure
	// of the work done on it. The 猫 behind the run must still have a segment.
	const auto countReadCharacters = [&](char16_t character, int length) {
		const auto structure =
			analyser.buildLexicalGLD(0, CEngineTextWithFormatting(std::u16string(length, character) + u"猫"));
		EXPECT_FALSE(structure->GetOutgoing(length).empty());
		int count = 0;
		for (int position = 0; position < length; ++position) {
			for (const CLexicalSegment* segment : structure->GetOutgoing(position))
				count += segment->End - segment->Begin;
		}
		return count;
	};
	// Twice the length may cost less than three times as much. Linear growth gives a factor of
	// about 2, while segments from each position to the end of the run would give about 4.
	for (const char16_t character : {u'1', u' ', u'-', u'猫'})
		EXPECT_LT(countReadCharacters(character, 1000), 3 * countReadCharacters(character, 500)) << int{character};
}

TEST(UnspacedText, KeepsTheTextOfAPartWithoutItsCompound)
{
	const CLexicalAnalyser analyser = makeSegmenter(LoadLanguage(Japanese));
	const auto structure = analyser.buildLexicalGLD(0, CEngineTextWithFormatting(u"猫が寝る"));
	// Marks が as a mere part of a compound, though none covers it. The filter then removes it, and
	// makeEndReachable has to run afterwards to close the gap with an emergency segment, printed
	// as [が?].
	structure->GetOutgoing(1)[0]->IsCompositePartOnly = true;
	filterCompositeParts(analyser, *structure);
	makeEndReachable(analyser, *structure);
	EXPECT_EQ(describeSegments(*structure), "[猫][が?][寝る]");
}

TEST(UnspacedText, HasUnknownCharactersForWordsInChinese)
{
	// 大学生 could begin with 大学, but 生 is not in the list, so 大 and 学生 are expected. Unknown Chinese
	// characters become words one by one, while the Latin run stays whole.
	const CDataFolder folder(u"ChinesePRC",
	                         "language 0x0804\nletters 一..鿿\nscript 一..鿿\n"
	                         "category PartOfSpeech Noun\ncategory Case Common\nparadigm noun Noun\n\t-\n"
	                         "words\n\t大 noun\n\t大学 noun\n\t学生 noun\n");
	const auto structure =
		makeSegmenter(folder.Load(Chinese)).Analyze(CEngineTextWithFormatting(u"大学生爱看Sembra"), CTextMarkup(), 0);
	EXPECT_EQ(describeSegments(*structure), "[大][学生][爱?][看?][Sembra?]");
}

TEST(UnspacedText, GetsTrees)
{
	CJapaneseDictionary dictionary;
	// 泳ぐ in the second sentence is covered by these weights: the gap behind 泳 is inner, and a word
	// that begins with it is a verb. The third sentence gets no tree and is analysed in pieces.
	dictionary.Statistics.PspBorder.InnerGap = {{u"Left:泳", 1}};
	dictionary.Statistics.PspBorder.Verb = {{u"First:泳", 1}};
	const CInstalledDictionary installed(dictionary);
	LoadLanguage(Japanese);
	std::string trees;
	for (const AnalysisResultItem& result :
	     CTreeEngine(Japanese).Analyze("白い猫が林檎を食べる。ジョンはよく泳ぐ。をがは、Sembra 2！")) {
		ASSERT_FALSE(result.Sentence->IsEmpty());
		trees += result.Sentence->IsEmergencyAnalysed() ? "pieces " : "tree ";
	}
	EXPECT_EQ(trees, "tree tree pieces ");
}

} // namespace
