/*
 * Checks how the evaluator rates the segments of a text by n-gram statistics. The fixture counts a
 * handful of sentence patterns, Read() cuts a text into segments with known readings, and a test
 * may add rival segments. Evaluate() then looks for the paths through the structure, and
 * ApplyToStructure() writes the qualities back and sorts the segments of each position. A quality
 * of zero is the best, and anything below it falls behind. Other tests use the evaluator directly,
 * to search for omitted commas or to rate a stretch of the text.
 */
#include "lexical/graph/LexicalStructureEvaluator.h"

#include "context/TextMarkup.h"
#include "support/LogText.h"
#include "support/WordDictionary.h"

using enum TLexicalSegmentKind;

namespace {

// Pronouns, nouns and verbs in texts like "dogs sleep, they play", and what they are usually followed by.
class LexicalStructureEvaluator : public testing::Test {
protected:
	static constexpr int Begin = 100; // of texts

	// Has to stay the first of the dictionary members: those below add their entries to it while
	// they are initialized, in the order of declaration.
	CWordDictionary words;
	const int comma = words.Description.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
	const int fullStop = words.Description.Punctuators.Add({.Name = u"FullStop", .Forms = {u"."}}).Number;
	const DictionaryWriter::CLexemeDescription& noun = words.Word(u"noun", {u"Noun"});
	const DictionaryWriter::CLexemeDescription& verb = words.Word(u"verb", {u"Verb"});
	const DictionaryWriter::CLexemeDescription& pronoun = words.Word(u"pronoun", {u"Pronoun"});
	DictionaryWriter::CClassDescription& tools = words.Description.Classes.Add({.Name = u"Tools"});
	DictionaryWriter::CLexemeDescription& tool = words.Word(u"tool", {u"Noun"});
	CTextMarkup markup;
	std::optional<CLexicalStructure> structure;

	LexicalStructureEvaluator()
	{
		words.Description.Header.CommaPunctuator = comma;
		// "tool" belongs to "Hammer", a class below "Tools". The markup test prefers the parent
		// and expects that to reach the word.
		tool.LexicalVariants = {&words.Description.Classes.Add(
			{.Name = u"Hammer", .Parent = &tools, .Type = DictionaryWriter::CClassDescription::TType::Lexical})};
		// Makes a noun in capitals expensive, which the test about capitals relies on.
		words.Description.Statistics.Capitalization.PartsOfSpeech = {{words.Description.Grammar.Grammeme(u"Noun"),
		                                                              TLemmaCapitalization::Lowercase,
		                                                              {.Uppercase = CQuality(-3000)}}};
		auto& ngrams = words.Description.Statistics.NGrams;
		const std::int32_t dogs = ngrams.KeyToken(words.Key(u"Noun", u"Common"));
		const std::int32_t dogs_ = ngrams.KeyToken(words.Key(u"Noun", u"Possessive"));
		const std::int32_t sleep = ngrams.KeyToken(words.Key(u"Verb", u"NoCase"));
		const std::int32_t they = ngrams.KeyToken(words.Key(u"Pronoun", u"Nominative"));
		const std::int32_t pause = ngrams.PunctuatorToken(comma);
		const std::int32_t stop = ngrams.PunctuatorToken(fullStop);
		// After the verb comes a full stop or a comma, never directly a new subject. Each round
		// counts four full stops and two commas there, 80 and 40 in all. The sentences with a
		// comma teach the evaluator where one is missing.
		for (int i = 0; i < 20; ++i) {
			ngrams.Count(std::vector{dogs, sleep, stop});
			ngrams.Count(std::vector{they, sleep, stop});
			for (const std::int32_t subject : {dogs, they})
				ngrams.Count(std::vector{subject, sleep, pause, they, sleep, stop});
		}
		// Counted once against the many others: a possessive is possible before another noun but
		// unlikely elsewhere.
		ngrams.Count(std::vector{dogs_, dogs, sleep, stop});
		// Tokens and counts have to be complete by now, as the evaluator works on the compiled
		// dictionary.
		words.Compile();
	}

	void Read(std::u16string_view text)
	{
		// Replaces the structure of an earlier call, so references to its segments must not be
		// used any longer.
		structure.emplace(Begin, CEngineTextWithFormatting(text), 1033);
		const CUnicodeString separators = u" ,.";
		for (std::size_t begin = 0; begin < text.size();) {
			// "they sleep." becomes 0-4, 4-5, 5-10 and 10-11. When the separator is found right at
			// the begin, it forms a segment of one character; when none is found, min() limits the
			// end to the size of the text.
			const std::size_t next = text.find_first_of(separators, begin);
			const std::size_t end = next == begin ? begin + 1 : std::min(next, text.size());
			const std::u16string_view word = text.substr(begin, end - begin);
			CLexicalSegment& segment = Add(word == u" "    ? Space
			                               : next == begin ? Punctuator
			                                               : Word,
			                               static_cast<int>(begin), static_cast<int>(end));
			// Punctuators is a set of bits, one for each punctuator number.
			if (segment.Kind == Punctuator)
				segment.Punctuators = 1u << (word == u"," ? comma : fullStop);
			else if (segment.Kind == Word)
				addReadings(segment, word);
			begin = end;
		}
	}

	// Takes offsets in the text and adds Begin to them. The structure owns the segment, and the
	// reference is good until the next Read().
	CLexicalSegment& Add(TLexicalSegmentKind kind, int begin, int end)
	{
		auto segment = std::make_unique<CLexicalSegment>(kind, Begin + begin, Begin + end);
		segment->Text = structure->GetText(segment->Begin, segment->End);
		CLexicalSegment& added = *segment;
		structure->AddSegment(std::move(segment));
		return added;
	}
	CLexicalSegment& AddSentence(int begin, int end)
	{
		CLexicalSegment& sentence = Add(BracketedPhrase, begin, end);
		sentence.IsMainSentence = true;
		return sentence;
	}

	CLexicalStructureEvaluator MakeEvaluator(CXmlLog* log = nullptr)
	{
		return CLexicalStructureEvaluator(words.Convertor, *structure, words.Qualities(), markup, log);
	}
	// Evaluate() has to come first, since ApplyToStructure() uses what it found. A failed ASSERT
	// only leaves this method, and the test that called it goes on.
	void Rate()
	{
		CLexicalStructureEvaluator evaluator = MakeEvaluator();
		ASSERT_TRUE(evaluator.Evaluate());
		ASSERT_TRUE(evaluator.ApplyToStructure());
	}

	// The segments of each position but blanks, the best ones first, with a minus before those that fall behind. The
	// readings of a word follow in braces when they differ in quality.
	std::string Ranking() const
	{
		std::string text;
		for (int position = structure->GetBegin(); position < structure->GetEnd(); ++position) {
			for (const CLexicalSegment* segment : structure->GetOutgoing(position)) {
				if (segment->Kind == Space)
					continue;
				text += (text.empty() ? "" : "; ") + sign(segment->NGrammQuality) + Utf8Str(segment->Text);
				for (const auto& group : segment->GrammarValueNGrammQualities) {
					text += " {" + sign(group.Quality);
					for (int i = 0; i < std::ssize(segment->GrammarValueSets); ++i) {
						// A group names its readings by their index in GrammarValueSets, so the
						// text depends on both lists fitting together after rating.
						if (group.GrammarValueSets.Contains(i))
							text += readingText(segment->GrammarValueSets[i]);
					}
					text += "}";
				}
			}
		}
		return text;
	}

private:
	std::string readingText(const CGrammarValueSet& reading) const
	{
		const CMainHeader& header = (*words).Header();
		return Utf8Str(reading.GetCategoryText(header.PartOfSpeechCategory)) + " " +
		       Utf8Str(reading.GetCategoryText(header.SecondNGramCategory));
	}
	static std::string sign(CQuality quality) { return quality < CQuality() ? "-" : ""; }

	// The spelling decides on the readings. A word that isn't listed here gets no lexeme at all.
	void addReadings(CLexicalSegment& segment, std::u16string_view word)
	{
		const auto add = [&](const DictionaryWriter::CLexemeDescription& lexeme, CGrammarValueSet reading) {
			segment.Lexemes.push_back(&words[lexeme]);
			segment.GrammarValueSets.push_back(std::move(reading));
		};
		if (word == u"they")
			add(pronoun, words.Reading({u"Pronoun", u"Nominative"}));
		if (word == u"dogs" || word == u"play")
			add(noun, words.Reading({u"Noun", u"Common"}));
		if (word == u"sheep")
			add(noun, words.Reading({u"Noun", u"Common", u"Possessive"}));
		// A single reading that is noun and verb at once. The second lexeme comes without a set of
		// its own, so there are two lexemes but one reading, which the evaluator has to divide.
		if (word == u"hunt") {
			add(noun, words.Reading({u"Noun", u"Verb", u"Common", u"NoCase"}));
			segment.Lexemes.push_back(&words[verb]);
		}
		if (word == u"sleep" || word == u"play")
			add(verb, words.Reading({u"Verb", u"NoCase"}));
	}
};

TEST_F(LexicalStructureEvaluator, RatesSegmentsAndReadings)
{
	// After "they" only a verb was counted, so the noun in "play" gets the minus; before "sleep"
	// it is the other way round. "hunt" is divided by part of speech alone, and both halves keep
	// the two cases.
	const struct {
		const char16_t* Text;
		const char* Ranking;
	} cases[] = {
		{u"they sleep.", "they; sleep; ."},
		{u"they play.", "they; play {Verb NoCase} {-Noun Common}; ."},
		{u"play sleep.", "play {Noun Common} {-Verb NoCase}; sleep; ."},
		// One reading may become several.
		{u"sheep sleep.", "sheep {Noun Common} {-Noun Possessive}; sleep; ."},
		{u"sheep dogs sleep.", "sheep {Noun Possessive} {-Noun Common}; dogs; sleep; ."},
		{u"they hunt.", "they; hunt {Verb NoCase | Common} {-Noun NoCase | Common}; ."},
	};
	for (const auto& test : cases) {
		Read(test.Text);
		Rate();
		EXPECT_EQ(Ranking(), test.Ranking);
	}
}

TEST_F(LexicalStructureEvaluator, PutsTheBestSegmentsFirst)
{
	Read(u"dogs play.");
	// One segment over both words, read as a verb. No counted sentence begins with a verb, so it
	// ends up last.
	Add(RigidForm, 0, 9).Lexemes = {&words[verb]};
	CLexicalSegment& unread = Add(Emergency, 0, 4); // has no lexeme
	unread.NGrammQuality = CQuality(-1);
	CLexicalSegment& rare = Add(Acronym, 0, 4);
	rare.Lexemes = {&words[noun]};
	rare.IsRare = true;
	// As good as the plain word. Equal segments keep their order, so it comes second, before the
	// -1 of the unread one.
	CLexicalSegment& equal = Add(Initials, 0, 4);
	equal.Lexemes = {&words[noun]};
	equal.GrammarValueSets = {words.Reading({u"Common"})};
	Rate();
	EXPECT_EQ(Ranking(), "dogs; dogs; -dogs; -dogs; -dogs play; play {Verb NoCase} {-Noun Common}; .");
	const CLexicalStructure::CArcs& segments = structure->GetOutgoing(Begin);
	EXPECT_EQ(segments[0]->Kind, Word);
	EXPECT_EQ(segments[1], &equal);
	EXPECT_EQ(segments[2], &unread) << "it keeps what it had";
	// The noun fits as well as in the other segments, so the penalty for a rare form is all that
	// remains.
	EXPECT_EQ(rare.NGrammQuality, words.Qualities().Parameters().RareMorphologicalFormPenalty);
}

TEST_F(LexicalStructureEvaluator, FollowsWhatTheMarkupPrefers)
{
	Read(u"dogs sleep.");
	CLexicalSegment& marked = Add(Acronym, 0, 4);
	marked.Lexemes = {&words[tool]};
	marked.GrammarValueSets = {words.Reading({u"Common"})};
	Rate();
	// Without a preference the rival is as good as the plain word. This first rating shows that
	// the change below is due to the markup.
	EXPECT_EQ(marked.NGrammQuality, CQuality());
	auto item = std::make_unique<CTextMarkupItem>(Begin, Begin + 4);
	// Covers just "dogs", 100 to 104, and names the parent class.
	item->PreferredLexicalClass = {tools.Number};
	markup.AddItem(std::move(item));
	Rate();
	EXPECT_EQ(structure->GetOutgoing(Begin)[0], &marked);
	// The preferred segment gets no bonus, since zero is the best there is. The other one is
	// lowered by the same amount instead.
	EXPECT_EQ(structure->GetOutgoing(Begin)[1]->NGrammQuality,
	          -words.Qualities().Parameters().PreferredLexicalVariantQuality);
}

TEST_F(LexicalStructureEvaluator, DividesATextIntoSentences)
{
	// Returns the numbers and not the segments, because each call reads a new text and thereby
	// drops the old structure.
	const auto qualities = [&](std::initializer_list<std::pair<int, int>> spans, const char16_t* text) {
		Read(text);
		std::vector<const CLexicalSegment*> sentences;
		for (const auto& [begin, end] : spans)
			sentences.push_back(&AddSentence(begin, end));
		Rate();
		std::vector<int> found;
		for (const CLexicalSegment* sentence : sentences)
			found.push_back(sentence->NGrammQuality.Units());
		return found;
	};
	EXPECT_EQ(qualities({{0, 11}}, u"they sleep."), std::vector{0});
	EXPECT_EQ(qualities({{0, 11}, {12, 22}}, u"dogs sleep. they play."), (std::vector{0, 0}));
	// A sentence does not end with a comma, so one long sentence is better than two.
	EXPECT_THAT(qualities({{0, 11}, {12, 22}, {0, 22}}, u"dogs sleep, they play."),
	            testing::ElementsAre(testing::Lt(0), testing::Lt(0), 0));

	Read(u"dogs sleep. they play.");
	AddSentence(0, 11);
	AddSentence(12, 22);
	CLexicalSegment& emergency = AddSentence(0, 22);
	// A rare main sentence gets the penalty for emergencies. The rare phrase below is no sentence
	// and gets the one for rare forms.
	emergency.IsRare = true;
	CLexicalSegment& phrase = Add(BracketedPhrase, 0, 4);
	phrase.IsRare = true;
	Rate();
	EXPECT_EQ(emergency.NGrammQuality, words.Qualities().Parameters().EmergencySentencePenalty);
	EXPECT_EQ(phrase.NGrammQuality, words.Qualities().Parameters().RareMorphologicalFormPenalty);
}

TEST_F(LexicalStructureEvaluator, TakesCapitalsForGrantedWhereAllWordsHaveThem)
{
	// A common noun in capitals is unlikely, and so is an acronym.
	Read(u"dogs sleep.");
	for (CLexicalSegment* segment : structure->GetOutgoing(Begin))
		segment->CaseTypes = {Morphology::WCT_Upper};
	CLexicalSegment& acronym = Add(Acronym, 0, 4);
	acronym.Lexemes = {&words[tool]};
	acronym.GrammarValueSets = {words.Reading({u"Common"})};
	// The rare acronym would lose against an ordinary noun, but the capitals cost the noun more.
	acronym.IsRare = true;
	Rate();
	EXPECT_EQ(structure->GetOutgoing(Begin)[0], &acronym);
	// Now the whole text is marked as set in capitals, so they say nothing about a single word and
	// the penalty for rarity decides.
	Add(FormatedText, 0, 11).BracketedConstructionsCapitalization = {SembraEngine::TC_AllCaps};
	Rate();
	EXPECT_NE(structure->GetOutgoing(Begin)[0], &acronym);
}

TEST_F(LexicalStructureEvaluator, FindsOmittedCommas)
{
	// Places are offsets behind the verb that lacks its comma: "sleep" ends at 10, the second one
	// at 21. A comma that is already there is not reported.
	const struct {
		const char16_t* Text;
		std::vector<int> Places;
	} cases[] = {
		{u"dogs sleep they play.", {10}},
		{u"dogs sleep they sleep they play.", {10, 21}},
		{u"dogs sleep, they play.", {}},
		{u"they sleep.", {}},
	};
	for (const auto& test : cases) {
		Read(test.Text);
		CLexicalStructureEvaluator evaluator = MakeEvaluator();
		// Has to be set before Evaluate().
		evaluator.SearchForOmittedCommas = true;
		ASSERT_TRUE(evaluator.Evaluate());
		std::vector<int> places;
		for (const auto& [position, quality] : evaluator.OmittedCommas()) {
			places.push_back(position - Begin);
			EXPECT_EQ(quality, CQuality::FromReal(-0.1)) << "it is as sure as it can be";
		}
		EXPECT_EQ(places, test.Places);
		// A search for commas gives no ratings to write back, so this is an error even for the
		// texts where no place was found.
		EXPECT_THROW(evaluator.ApplyToStructure(), CInternalException);
	}
}

TEST_F(LexicalStructureEvaluator, RatesPunctuatorsOfAStretch)
{
	Read(u"they sleep. dogs play, they sleep.");
	// Reads the comma after "play" as a full stop. No counted sentence goes on after a full stop,
	// so this must be worse than the comma.
	CLexicalSegment& otherReading = Add(Punctuator, 21, 22);
	otherReading.Punctuators = 1u << fullStop;
	CLexicalStructureEvaluator evaluator = MakeEvaluator();
	// Positions are absolute, so the second sentence starts at 112. The border stands for the full
	// stop before it.
	evaluator.Begin = Begin + 12;
	evaluator.BorderPunctuators = 1u << fullStop;
	ASSERT_TRUE(evaluator.Evaluate());
	CHashMap<const CLexicalSegment*, CQuality> qualities;
	EXPECT_TRUE(evaluator.CollectSegmentQualities({Punctuator}, qualities));
	// These are the two readings at 121 and the final full stop at 133.
	EXPECT_EQ(qualities.size(), 3u) << "without what lies before the stretch";
	EXPECT_EQ(qualities[structure->GetOutgoing(Begin + 21)[0]], CQuality());
	EXPECT_LT(qualities[&otherReading], CQuality());
}

TEST_F(LexicalStructureEvaluator, SaysWhenATextCannotBeRead)
{
	structure.emplace(Begin, CEngineTextWithFormatting(u"dogs sleep"), 1033);
	// Without segments there is no path at all.
	EXPECT_FALSE(MakeEvaluator().Evaluate());
	Add(Word, 0, 4).Lexemes = {&words[noun]};
	// The blank at 104 has no segment, so the two words are not connected. ApplyToStructure()
	// reports that with false as well and doesn't throw.
	Add(Word, 5, 10).Lexemes = {&words[verb]};
	CLexicalStructureEvaluator evaluator = MakeEvaluator();
	EXPECT_FALSE(evaluator.Evaluate());
	EXPECT_FALSE(evaluator.ApplyToStructure());
}

TEST_F(LexicalStructureEvaluator, TellsTheDebugLogWhatItSaw)
{
	Read(u"dogs play.");
	AddSentence(0, 10);
	// The evaluator gets the log when it is made and writes to it during Evaluate(), so there is
	// nothing to apply here.
	const std::string log = WriteToLog([&](CXmlLog& file) { MakeEvaluator(&file).Evaluate(); }).Summary();
	// Only fragments are compared, which leaves the rest of the log free to change. They show
	// "play" at 105-109 read as a verb, the two left borders before the first noun, and the
	// sentence from 100 to 110.
	for (const char* part :
	     {"Node[LexicalStructureEvaluator] { Segments { LogCoord[0] { BeginTextPos=100; ",
	      "LexicalSegmentData[##Verb,NoCase@Lo] { Cores { Core=105 - 109 }; ",
	      "PathElements { Element0_0=##LeftBorder##; Element1_0=##LeftBorder##; Element2_2=##Noun,Common@Lo }",
	      "Sentences { LogCoord[0] { OutgoingArcs { SentenceData[(100-110)  (BracketedPhrase)]"})
		EXPECT_THAT(log, testing::HasSubstr(part));
}

} // namespace
