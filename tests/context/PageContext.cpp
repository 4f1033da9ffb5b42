/*
 * Follows the weights that a page gives to topics, from the selection of the user and from the
 * words it reads. The fixture compiles a dictionary with the topics 0 Science, 1 Physics below it
 * and 2 Sport, which is also the order of the weights in the expected lists. Initialize starts a
 * page afresh and has to come before Read, which cuts a text into word segments and hands them to
 * the page. The collectors that add up topics and decide which ones stand out are also tested
 * without a page.
 */
#include "context/PageContext.h"

#include "context/TopicDataCollector.h"
#include "lexical/graph/LexicalStructure.h"
#include "support/CompiledDictionary.h"

namespace {

using namespace DictionaryWriter;

// Texts about physics and about sport; "light" belongs to both, "the" to no topic.
class CPageTest : public testing::Test {
protected:
	CDictionary description{1033};
	std::optional<CCompiledDictionary> dictionary;
	std::uint16_t science, physics, sport;
	CEngineDebugInfoIni options;
	CPageContext page;

	CPageTest()
	{
		const CTopicDescription& scienceTopic = description.Topics.Add({.Name = u"Science"});
		// The parent is linked by its address, so what Add returns has to stay valid while further
		// topics are added.
		const CTopicDescription& physicsTopic = description.Topics.Add({.Name = u"Physics", .Parent = &scienceTopic});
		const CTopicDescription& sportTopic = description.Topics.Add({.Name = u"Sport"});
		science = scienceTopic.Number;
		physics = physicsTopic.Number;
		sport = sportTopic.Number;
		for (const std::u16string_view lemma : {u"lens", u"photon", u"prism", u"light"})
			addWord(lemma, physicsTopic);
		for (const std::u16string_view lemma : {u"ball", u"goal", u"team"})
			addWord(lemma, sportTopic);
		// Belongs to no topic, so the tests use it as a word that must not move the weights.
		description.Lexemes.Add({.Lemma = u"#Number"});
		// Stays at the end, because the dictionary is compiled from the description as it is at
		// this point.
		dictionary.emplace(description);
	}

	void Initialize(std::initializer_list<std::uint16_t> selection = {})
	{
		page.Initialize(options, **dictionary, nullptr, selection);
	}

	// Words that are separated by blanks.
	void Read(std::u16string_view text)
	{
		CLexicalStructure structure(0, CEngineTextWithFormatting(text), 1033);
		for (std::size_t begin = 0; begin < text.size();) {
			// For the last word find returns npos, which min turns into the end of the text. "lens
			// photon" gives the segments 0 to 4 and 5 to 11; begin is then 12, beyond the size of
			// 11, and the loop ends.
			const std::size_t end = std::min(text.find(u' ', begin), text.size());
			auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Word, static_cast<int>(begin),
			                                                 static_cast<int>(end));
			(*dictionary)->FindLexemesByText(text.substr(begin, end - begin), segment->Lexemes);
			structure.AddSegment(std::move(segment));
			begin = end + 1;
		}
		page.ProcessLexicalStructure(structure);
	}

	std::vector<double> Active() const { return {page.ActiveWeights().begin(), page.ActiveWeights().end()}; }
	std::vector<double> Detected() const { return {page.DetectedWeights().begin(), page.DetectedWeights().end()}; }
	const CLexeme* Lexeme(std::u16string_view text) const
	{
		CArray<const CLexeme*> found;
		(*dictionary)->FindLexemesByText(text, found);
		return found.at(0);
	}

private:
	// Every word gets the same qualities in all three tables, so that equal numbers of words from
	// two topics weigh the same. The tests that compare pages rely on it.
	void addWord(std::u16string_view lemma, const CTopicDescription& topic)
	{
		const CLexemeDescription& lexeme = description.Lexemes.Add({.Lemma = std::u16string(lemma)});
		description.Topics.Lexemes.push_back({&lexeme, &topic, CQuality(2048)});
		description.Topics.Markers.push_back({&lexeme, &topic, CQuality(2048)});
		description.Topics.FrequentLexemes.emplace_back(&lexeme, CQuality(-1024));
	}
};

TEST_F(CPageTest, FollowsTheSelectionOfTheUser)
{
	const std::vector<double> none = {0, 0, 0};
	Initialize();
	EXPECT_EQ(Active(), none);
	Read(u"#Number #Number");
	EXPECT_EQ(Active(), none);

	// A topic that is selected beside one below it adds nothing.
	Initialize({science, physics, sport});
	// Science gives way to Physics below it, so two topics share the weight and each has 1/2, not
	// 1/3.
	EXPECT_EQ(Active(), (std::vector<double>{0, 0.5, 0.5}));
	Read(u"#Number");
	EXPECT_EQ(Active(), (std::vector<double>{0, 0.5, 0.5}));

	options.SetValue(u"PragmaticClassesAndGenres", u"PragmaticClasses", u"Chess, Sport, physics");
	Initialize();
	// Sport takes the whole weight: neither Chess, which the dictionary lacks, nor "physics" in
	// small letters gets a part.
	EXPECT_EQ(Active(), (std::vector<double>{0, 0, 1}));
	// With a weight of 0 the selection no longer counts once the page has been read.
	options.SetValue(u"PragmaticClass", u"UserSelectionWeight", u"0");
	Initialize();
	Read(u"#Number");
	EXPECT_EQ(Active(), none);
	// The topics have the numbers 0 to 2; an unknown number throws and is not skipped.
	EXPECT_THROW(Initialize({7}), CInternalException);
}

TEST_F(CPageTest, FindsTopicsInItsWords)
{
	Initialize();
	Read(u"lens photon #Number prism");
	const std::vector<double> first = Detected();
	EXPECT_GT(first[physics], 0);
	EXPECT_EQ(first[sport], 0);
	// The active weights are shares that add up to 1, so the one topic found has all of it,
	// whatever its detected weight.
	EXPECT_EQ(Active(), (std::vector<double>{0, 1, 0}));

	// The next page goes on from there, but its own words count more.
	page.CopyWeightsFrom(page);
	EXPECT_EQ(Detected(), first);
	Read(u"ball goal #Number team");
	// The page before keeps 0.3 of its weight and the new words bring 0.7 of theirs. Three words
	// of a topic stand on either page, so both start from the same value, and the share of Sport
	// is 0.7 / (0.3 + 0.7) = 0.7.
	EXPECT_DOUBLE_EQ(Detected()[physics], 0.3 * first[physics]);
	EXPECT_DOUBLE_EQ(Detected()[sport], 0.7 * first[physics]); // as many words as the page before
	EXPECT_DOUBLE_EQ(Active()[sport], 0.7);

	page.IsCollecting = false;
	Read(u"lens");
	EXPECT_EQ(Active(), (std::vector<double>{0, 0, 0}));
}

TEST_F(CPageTest, DetectsTopicsThatStandOut)
{
	// Generic, because a single collector and the list of collectors are asked in the same way.
	const auto detect = [](const auto& collector) {
		CPragmaticClassSet topics;
		collector.GetDetectedTopics(topics);
		CArray<std::uint16_t> members;
		topics.GetMembers(members);
		return std::vector(members.begin(), members.end());
	};
	const auto number = [this](std::u16string_view lemma) { return Lexeme(lemma)->GetNumber(); };
	CTopicDataCollector first(**dictionary), second(**dictionary), whole(**dictionary);
	first.AddLexemeNumbers(std::array{number(u"ball"), number(u"#Number")});
	// One word of a topic is not enough to detect it; two are, as Physics shows next.
	EXPECT_EQ(detect(first), std::vector<std::uint16_t>());
	first.AddLexemeNumbers(std::array{number(u"lens"), number(u"prism")});
	// Two calls with four numbers between them make a total of 2, and merging adds the totals: 2 +
	// 1 = 3.
	EXPECT_EQ(first.GetTotal(), 2);
	EXPECT_EQ(detect(first), std::vector{physics});

	second.AddLexemeNumbers(std::array{number(u"ball")});
	// Sport had one word in the first part and was not detected there. With the one from the
	// second part it has two, as many as Physics, so both are found.
	whole.MergeTopicSums(first);
	whole.MergeTopicSums(second);
	EXPECT_EQ(whole.GetTotal(), 3);
	EXPECT_EQ(detect(whole), (std::vector{physics, sport}));
	whole.Initialize(**dictionary);
	EXPECT_EQ(detect(whole), std::vector<std::uint16_t>());

	// Less than half the best score is not enough.
	CTopicDataCollectorList list;
	// The same dictionary given twice still makes one language in the list.
	list.Initialize(std::array<const CSemanticDictionary*, 2>{&**dictionary, &**dictionary});
	CArray<std::uint16_t> languages;
	list.GetLanguages(languages);
	EXPECT_EQ(languages, CArray<std::uint16_t>{1033});
	for (const std::u16string_view lemma : {u"ball", u"goal", u"team", u"lens"})
		list.AddWeight(1033, number(lemma), 1);
	EXPECT_EQ(detect(list), std::vector{sport});
	// Weights for a language without a collector are refused.
	EXPECT_THROW(list.AddWeight(1049, number(u"ball"), 1), CInternalException);
}

TEST_F(CPageTest, TravelsWithTheTextToOtherEngines)
{
	Initialize({sport});
	std::u16string text = u"lens photon";
	// Repetition is what gives a lexeme its score: a single "lens" has 0. The many repeats provide
	// a value worth comparing after the archive.
	for (int i = 0; i < 60; ++i)
		text += u" prism";
	Read(text);
	const double score = page.GetLexemeScore(Lexeme(u"prism"));
	EXPECT_GT(score, 20);
	EXPECT_EQ(page.GetLexemeScore(Lexeme(u"lens")), 0);

	CMemoryFile file;
	CArchive storing(file, TArchiveDirection::Storing);
	page.Serialize(storing);
	storing.Close();
	const std::vector<double> active = Active(), detected = Detected();

	// Without a selection this clears the weights, so whatever is equal below has come from the
	// archive.
	Initialize();
	file.Seek(0, TSeekFrom::Begin);
	CArchive loading(file, TArchiveDirection::Loading);
	page.Serialize(loading);
	EXPECT_EQ(Active(), active);
	EXPECT_EQ(Detected(), detected);
	EXPECT_EQ(page.GetLexemeScore(Lexeme(u"prism")), score);
}

} // namespace
