/*
 * Tests how a small network picks places to cut sentences that are too long, from letter case and
 * single features up to whole documents. CBreakLanguage builds a tiny dictionary whose weights a
 * test sets by hand; Read then compiles it and prepares a text, and FindEnd or RateBreaks asks the
 * finder. Weights must therefore be set before the first Read. The later tests install such a
 * dictionary and go through the analysis engine, with CEndlessText supplying a text that no single
 * sentence can hold.
 */
#include "lexical/sentences/CapitalizationDetector.h"
#include "lexical/sentences/EmergencySentenceEndFinderCnn.h"
#include "lexical/sentences/SegmentGrammemes.h"
#include "lexical/sentences/SentenceBreakModel.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "support/AnalysedSentence.h"
#include "support/LogText.h"
#include "support/Morphology.h"
#include "support/OptionsFile.h"
#include "support/PlainText.h"
#include "support/WordDictionary.h"

namespace {

using CBreakWeights = DictionaryWriter::CSentenceBreakNetwork;
using CDescribeBreaks = std::function<void(CBreakWeights&)>;

TEST(LetterCase, IsToldFromTheFirstLetterOn)
{
	using enum TLetterCase;
	const std::pair<std::u16string_view, TLetterCase> cases[] = {
		{u"word", Lower},
		{u"2nd", Lower},
		{u"語", Lower},
		{u"Слово", FirstCapital},
		{u"I", FirstCapital},
		{u"3D", FirstCapital},
		{u"WoRd", MixedFromCapital},
		{u"woRD", MixedFromLower},
		{u"U.S.-2", AllCapitals},
		{u"19:99", NoLetters},
	};
	for (const auto& [text, expected] : cases)
		EXPECT_EQ(DetectCapitalization(text), expected) << Utf8Str(text);
	// An empty text is an error of the caller, unlike one without letters, which has a value of
	// its own.
	EXPECT_THROW(DetectCapitalization(u""), CInternalException);
}

// A few words and punctuators. Positions count from the begin of the text.
class CBreakLanguage : public CWordDictionary {
public:
	const DictionaryWriter::CLexemeDescription& Noun = Word(u"cat", {u"Noun"});
	const DictionaryWriter::CLexemeDescription& Verb = Word(u"sleep", {u"Verb"});
	const DictionaryWriter::CLexemeDescription& Number = Word(u"#Number", {u"Noun"});
	// Refers into the description of the base class, so what a test sets here is compiled with the
	// dictionary.
	CBreakWeights& Weights = Description.Statistics.SentenceBreaks;

	CBreakLanguage()
	{
		DictionaryWriter::CPunctuators& punctuators = Description.Punctuators;
		Description.Header.EmptyPunctuator = punctuators.Add({.Name = u"Blank", .IsVirtual = true}).Number;
		Description.Header.SentenceEndPunctuator = punctuators.Add({.Name = u"End", .IsVirtual = true}).Number;
		punctuators.Add({.Name = u"Comma", .Forms = {u","}});
		// Optional punctuators are left out of Gaps but not of FullGaps, which the feature test
		// relies on.
		Description.Header.OptionalPunctuators =
			GetPunctuatorSet(punctuators.Add({.Name = u"Hyphen", .Forms = {u"-"}}).Number);
		// A cut needs a sum above 0. With this start a feature of weight 2 gives -1 + 2 = 1 and
		// cuts, while a weight of 1 gives 0 and does not.
		Weights.Always.End = -1;
	}

	// Every word is a noun, but "sleeps" and numbers.
	CLexicalStructure& Read(std::u16string_view text)
	{
		// An empty plainText marks the first call. The dictionary is compiled once, so weights
		// changed after that have no effect.
		if (!plainText)
			Compile();
		// Replaces the earlier text, so a structure returned by an earlier call must no longer be
		// used.
		CLexicalStructure& structure = plainText.emplace(text, &**this).Structure;
		for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
			for (CLexicalSegment* segment : structure.GetOutgoing(position)) {
				if (!segment->IsWord())
					continue;
				// The first character decides. Words get the same lemma throughout, so a feature
				// that finds a particular word must have gone by its text.
				const bool isNumber = Unicode::GetDigits().Contains(segment->Text[0]);
				segment->Lemma = isNumber ? u"#Number" : u"lemma";
				segment->Lexemes = {&(*this)[isNumber ? Number : segment->Text == u"sleeps" ? Verb : Noun]};
			}
		}
		return structure;
	}
	// Another reading of the text.
	CLexicalSegment& AddWord(int begin, int end, int quality = 0)
	{
		auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Word, at(begin), at(end));
		// Taken before the move, which hands over the pointer and leaves the object in place, so
		// callers can go on changing the segment.
		CLexicalSegment& word = *segment;
		word.Text = plainText->Structure.GetText(at(begin), at(end));
		word.Lexemes = {&(*this)[Noun]};
		word.NGrammQuality = CQuality(quality);
		plainText->Structure.AddSegment(std::move(segment));
		return word;
	}

	// Takes and returns offsets in the text, while the finder works with positions of the
	// structure. A null log means the debug log of the context.
	int FindEnd(int begin, int maxEnd, CXmlLog* log = nullptr)
	{
		return makeFinder(log).FindEmergencySentenceEnd(plainText->Structure, at(begin), at(maxEnd)) - at(0);
	}
	// "position:quality" where a cut may be.
	std::string RateBreaks()
	{
		CArray<CQuality> qualities;
		makeFinder().FillBreakQualities(plainText->Structure, at(0), plainText->Structure.GetEnd(), qualities);
		// There is one quality for each border between characters, both ends of the text included,
		// hence the one more.
		EXPECT_EQ(qualities.size(), plainText->Structure.GetText().size() + 1);
		std::string text;
		for (std::size_t i = 0; i < qualities.size(); ++i) {
			if (qualities[i] != FailureQuality)
				text += std::to_string(i) + ":" + std::to_string(qualities[i].Units()) + " ";
		}
		return text;
	}

private:
	// Empty until the first Read, so AddWord, FindEnd and RateBreaks may not be called before it.
	std::optional<CPlainText> plainText;

	int at(int index) const { return plainText->Structure.GetBegin() + index; }
	CEmergencySentenceEndFinderCnn makeFinder(CXmlLog* log = nullptr)
	{
		return {**this, Convertor, Qualities(), log != nullptr ? *log : Context.DebugLog};
	}
};

TEST(BreakNetwork, SeesEveryFeatureInItsPlace)
{
	constexpr CBreakWeights::CWeight yes = {.End = 2};
	// A language made for the moment is enough, since each one is built in the same way and
	// numbers its grammemes alike.
	const TGrammeme verb = CBreakLanguage().Description.Grammar.Grammeme(u"Verb");
	const std::u16string_view text = u"a b, c-d sleeps 12 Cat e f g";
	// The second value is what remains behind the first cut, and an empty one means no cut. Before
	// and After count words from the cut: c as the fourth word before it leaves c d sleeps 12 in
	// front, so the rest begins with Cat.
	const std::pair<CDescribeBreaks, std::u16string_view> cases[] = {
		{[](CBreakWeights&) {}, u""},
		{[](CBreakWeights& weights) { weights.Always.End = 0.1f; }, u"b, c-d sleeps 12 Cat e f g"},
		{[](CBreakWeights& weights) { weights.Before(1).Words[u"e"].End = 1; }, u""}, // even odds
		{[&](CBreakWeights& weights) { weights.Before(1).Words[u"e"] = yes; }, u"f g"},
		{[&](CBreakWeights& weights) { weights.Before(4).Words[u"c"] = yes; }, u"Cat e f g"},
		{[&](CBreakWeights& weights) { weights.After(4).Words[u"g"] = yes; }, u"Cat e f g"},
		{[&](CBreakWeights& weights) { weights.After(1).Words[u"#Number"] = yes; }, u"12 Cat e f g"},
		{[&](CBreakWeights& weights) {
			 // Neither matches: a number is known by its lemma #Number and not by its digits, an
			 // ordinary word by its text and not by its lemma.
			 weights.After(1).Words = {{u"12", yes}, {u"lemma", yes}};
		 },
	     u""},
		{[&](CBreakWeights& weights) { weights.Before(2).Grammemes[verb] = yes; }, u"Cat e f g"},
		{[&](CBreakWeights& weights) { weights.Before(1).Capitals[TLetterCase::FirstCapital] = yes; }, u"e f g"},
		{[&](CBreakWeights& weights) { weights.Before(1).Gaps[u", "] = yes; }, u"c-d sleeps 12 Cat e f g"},
		{[&](CBreakWeights& weights) { weights.Before(1).Gaps[u"-"] = weights.Before(1).FullGaps[u" "] = yes; }, u""},
		{[&](CBreakWeights& weights) { weights.Before(1).FullGaps[u"-"] = yes; }, u"d sleeps 12 Cat e f g"},
	};
	for (const auto& test : cases) {
		// A new language for each case, as the weights are compiled with the first text and would
		// otherwise add up.
		CBreakLanguage language;
		test.first(language.Weights);
		language.Read(text);
		EXPECT_EQ(Utf8Str(text.substr(language.FindEnd(0, text.size()))), Utf8Str(test.second)) << &test - cases;
	}
}

TEST(BreakNetwork, WeighsCutsWithTheReadingsThatAllowThem)
{
	CBreakLanguage language;
	// Before b, c, d and e the link lengths sum to -0.5, 1, 1.5 and 0.5. The qualities -512, 0, 0
	// and -256 follow when the sum is held between 0 and 1 and a missing 1 costs 512.
	language.Weights.Always = {.End = 1, .LinkLength = 0.5};
	language.Weights.After(1).Words = {
		{u"b", {.LinkLength = -1}}, {u"c", {.LinkLength = 0.5}}, {u"d", {.LinkLength = 1}}};
	language.Read(u"a b c d e");
	EXPECT_EQ(language.RateBreaks(), "2:-512 4:0 6:0 8:-256 ");

	language.Read(u"x y z last");
	// This reading joins x and y and is better by 300. A cut at 2 would give it up, so it costs
	// 256 + 300 = 556, while the cuts at 4 and 6 keep it.
	language.AddWord(0, 3, 300);
	EXPECT_EQ(language.RateBreaks(), "2:-556 4:-256 6:-256 ");
	// The cuts at 4 and 6 are rated alike, and the earlier one is taken.
	EXPECT_EQ(language.FindEnd(0, 10), 4);
	EXPECT_EQ(language.FindEnd(4, 8), 6); // the limit lies inside a word
	// An empty stretch gives back its begin.
	EXPECT_EQ(language.FindEnd(4, 4), 4);

	// A reading that leads nowhere allows no cut.
	CLexicalStructure& structure = language.Read(u"x y z last");
	language.AddWord(0, 5, -100);
	// Without z the reading x y ends at 4 and cannot be finished. Only the long word is left, so 2
	// and 4 are no cuts, and its -100 costs nothing as there is no better reading to compare it
	// with.
	structure.DeleteSegmentsStartingAt(structure.GetBegin() + 4);
	EXPECT_EQ(language.RateBreaks(), "6:-256 ");

	for (const std::u16string_view withoutCuts : {u"word", u"word, ", u", word"}) {
		language.Read(withoutCuts);
		EXPECT_EQ(language.RateBreaks(), "");
		// With no place to cut, the end is the limit itself.
		EXPECT_EQ(language.FindEnd(0, withoutCuts.size()), withoutCuts.size());
	}
}

TEST(BreakNetwork, UnitesReadingsOfTheSameKindOfWord)
{
	CBreakLanguage language;
	const CLexicalStructure& structure = language.Read(u"cats");
	// AddWord gives these words the same lexeme, so beside their ends only the grammar values tell
	// them apart.
	const auto add = [&](int end, std::vector<std::u16string_view> grammemes) -> CLexicalSegment& {
		CLexicalSegment& word = language.AddWord(0, end);
		word.GrammarValueSets = {language.Reading(grammemes)};
		return word;
	};
	const auto grammemesOf = [&](const CLexicalSegment& word) {
		std::string names;
		for (const TGrammeme grammeme : CollectGrammemes(*language, structure, word))
			names += Utf8Str(CGrammeme::Get(&(*language).Header(), grammeme).GetName()) + " ";
		return names;
	};
	const CLexicalSegment& word = add(3, {u"Noun", u"Common", u"Singular"});
	add(3, {u"Noun", u"Common", u"Possessive", u"Singular"});
	add(3, {u"Verb", u"Common", u"Plural"});
	add(3, {u"Noun", u"NoCase", u"Plural"});
	add(2, {u"Noun", u"Common", u"Plural"});
	// Possessive comes from the second reading, which has the same stretch and is a common noun
	// too. The verb, the noun with NoCase and the shorter word add nothing, so Plural is missing.
	EXPECT_EQ(grammemesOf(word), "Noun Common Possessive Singular ");

	CLexicalSegment& bare = language.AddWord(0, 1);
	bare.Lexemes.clear();
	EXPECT_EQ(grammemesOf(bare), "");
}

TEST(BreakNetwork, ShowsItsWorkInTheLog)
{
	CBreakLanguage language;
	// Both are needed: -1 + 1 + 1 = 1 allows the cut behind the comma and space, at 5, while one
	// alone would give 0.
	language.Weights.Before(1).Words[u"Cat"] = language.Weights.Before(1).Gaps[u", "] = {.End = 1};
	language.Weights.Before(1).Grammemes[language.Description.Grammar.Grammeme(u"Noun")] = {};
	language.Read(u"Cat, sleeps");
	// The log shows positions of the structure, which begins at 100 here, and FindEnd gives
	// offsets: the limit 11 appears as 111.
	const CLogElement log = WriteToLog([&](CXmlLog& xmlLog) { EXPECT_EQ(language.FindEnd(0, 11, &xmlLog), 5); });
	EXPECT_THAT(
		log.Summary(),
		testing::AllOf(testing::StartsWith("Node[FindingEmergencySentenceEnd] { BeginPos=100; MaxSentenceEnd=111; "
	                                       "Segments[GLD] { arc[(100, 103) 'Cat'] { Quality=0.0 }; "),
	                   testing::HasSubstr("Node[Selected best path] { ElementNode[Cat, ] { Word embedding=0; "
	                                      "Grammeme embeddings=0; Capitalization=1; Punctuator embedding=0; ")));
}

// --- Through the engine

// A part, over and over.
class CEndlessText {
public:
	explicit CEndlessText(std::u16string_view part, int count)
	{
		for (int i = 0; i < count; ++i)
			text += part;
		// Drops the space that ends the last part, so a part has to end with one and the count
		// must be at least 1.
		text.pop_back();
		LoadLanguage(English);
	}

	// The first two words of each sentence. Together the sentences must be the whole text.
	std::vector<std::string> Cut(std::string_view options = "[LexicalAnalysis]\nUseLongSentenceBreakCNN=1") const
	{
		const COptionsFile settings(options);
		const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
		document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
		const auto engine = CreateObject<SembraEngine::ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
		engine->Initialize(English, {.UseEngineContext = true}, {}, settings.Path);
		const auto graph = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd());

		std::vector<std::string> begins;
		std::u16string whole;
		// The search goes on from the end of the sentence before, and the call sets both borders
		// anew.
		for (int begin = 0, end = 0; graph->FindNextMainSentence(end, begin, end);) {
			begins.push_back(Utf8Str(text.substr(begin, text.find(u' ', text.find(u' ', begin) + 1) - begin)));
			whole += text.substr(begin, end - begin);
		}
		// Fails if the sentences leave out a stretch or overlap.
		EXPECT_EQ(Utf8Str(whole), Utf8Str(text));
		return begins;
	}

private:
	std::u16string text;
};

// Sentences of at most 20 words.
class CShortSentences : public CBreakLanguage {
public:
	CShortSentences()
	{
		// The right bracket is the virtual punctuator End, which has no form in the text. A text
		// of more than 20 words therefore does not fit into one sentence, and places to cut must
		// be found.
		Description.BracketedConstructions.Add({.Name = u"Sentence",
		                                        .Content = u"[Word Comma]+",
		                                        .RightBracket = u"End",
		                                        .Lexeme = &Word(u"#Sentence", {u"Noun"}),
		                                        .IsMainSentence = true,
		                                        .MaxWordCount = 20});
		for (const std::u16string_view word : {u"dogs", u"bark"})
			Word(word, {u"Noun"}).IsFlective = false;
	}
};

TEST(BreakNetwork, CutsAnEndlessSentenceWhereItsWeightsSay)
{
	// Makes 120 words, far more than one sentence may hold.
	const CEndlessText text(u"dogs bark ", 60);
	for (const std::u16string word : {u"dogs", u"bark"}) {
		CShortSentences language;
		// Together with the -1 for all places this gives 1 before the chosen word and leaves -1
		// before the other.
		language.Weights.After(1).Words[word] = {.End = 2};
		const CInstalledDictionary installed(language.Description);
		const std::vector<std::string> begins = text.Cut();
		ASSERT_GT(begins.size(), 1u);
		// The first sentence begins where the text does, whatever the weights, so it is skipped.
		EXPECT_THAT(std::span(begins).subspan(1), testing::Each(testing::StartsWith(Utf8Str(word))));
	}
}

TEST(BreakNetwork, OfTheSamplesCutsBeforeConjunctions)
{
	const std::vector<std::string> begins =
		CEndlessText(u"the cat sees the dog and the girl in the garden, and he came to the old teacher ", 12).Cut();
	ASSERT_GT(begins.size(), 2u);
	EXPECT_THAT(std::span(begins).subspan(1), testing::Each("and he"));

	CTestSentence sentence(u"He came, and she sleeps in Moscow.", English,
	                       "[RoughAnalysis]\nUseLongSentenceBreakCNN=1");
	CGenericConstituentsGraph& graph = sentence.RoughGraph();
	graph.FindEmergencySentenceEnds();
	std::vector<int> qualities;
	std::ranges::transform(graph.SentenceBreakQualities, std::back_inserter(qualities), &CQuality::Units);
	// Seven words have eight borders. The first and last are the ends of the sentence; of those
	// inside, the one before and is the best with 0.
	EXPECT_THAT(qualities, testing::ElementsAre(0, -384, 0, -512, -384, -384, -512, 0));
}

TEST(BreakNetwork, ThatIsMissingOrDamagedIsAnErrorOnlyWhenItIsUsed)
{
	CBreakWeights weights;
	weights.Always.End = 1;
	const std::vector<std::byte> whole = weights.StoreModel();
	// Works on a copy, so that a case changes one byte of the good model and leaves the others
	// alone.
	const auto changed = [&](int place, int value) {
		std::vector<std::byte> bytes = whole;
		bytes[place] = static_cast<std::byte>(value);
		return bytes;
	};
	// Builds a network by hand with the output for breaks and one more of the given name. Named as
	// the link length it is refused because it carries the integers of the word input; under
	// another name the link length is missing.
	const auto withOutput = [](std::u16string_view name) {
		CSentenceBreakModel model(Zentha::GetSingleThreadCpuMathEngine());
		Zentha::CDnn& network = model.StartNetwork();
		network.Append(name, MakeObject<Zentha::CSinkLayer>(), {CSentenceBreakModel::WordInput});
		network.Append(CSentenceBreakModel::SentenceBreakOutput, MakeObject<Zentha::CSinkLayer>(), {name});
		CMemoryFile file;
		CArchive archive(file, TArchiveDirection::Storing);
		model.Serialize(archive);
		archive.Close();
		return file.Blob()->Bytes;
	};
	// An offset into the stored bytes, which has to follow when the layout before it changes.
	constexpr int grammemeCountPlace = 33;
	// No model and an empty one are different cases: the first leaves the dictionary without a
	// network, the second stores one that cannot be read.
	const std::pair<std::optional<std::vector<std::byte>>, std::string> cases[] = {
		{std::nullopt, "has no network for sentence breaks"},
		{std::vector<std::byte>(), "ERR_BAD_ARCHIVE"},
		{std::vector(whole.begin(), whole.end() - 1), "ERR_BAD_ARCHIVE"},
		{changed(0, 2), "ERR_BAD_ARCHIVE"},
		{changed(grammemeCountPlace, 1), "ERR_BAD_ARCHIVE"},
		{withOutput(CSentenceBreakModel::LinkLengthOutput), "ERR_BAD_ARCHIVE"}, // of integers
		{withOutput(u"other"), "has no outputs"},
		{changed(0, 0), "has no outputs"},
	};
	const CEndlessText text(u"dogs bark ", 60);
	for (const auto& [model, error] : cases) {
		CShortSentences language;
		// Clears the weight set by the constructor, so that the description has no network but the
		// bytes written below.
		language.Weights = {};
		if (model)
			weights.Write(language.Description.Image, language.Description.Statistics, *model);
		const CInstalledDictionary installed(language.Description);
		EXPECT_THAT([&] { text.Cut(); }, testing::ThrowsMessage<CException>(testing::HasSubstr(error)));
		// The same broken model does no harm here: four words fit into one sentence, so the
		// network is not asked, even with the option on.
		EXPECT_THAT(CEndlessText(u"dogs bark ", 2).Cut(), testing::SizeIs(1));
		// Without the option the long text is analysed too, and again the network is not needed.
		EXPECT_THAT(text.Cut(""), testing::Not(testing::IsEmpty()));
	}
}

} // namespace
