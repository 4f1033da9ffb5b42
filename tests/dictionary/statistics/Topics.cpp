/*
 * Checks topic statistics: selecting topics, shifting word qualities by topic, and weighing,
 * archiving and logging the topics of a text. The fixture builds five topics, and each test adds
 * its own statistics before it compiles the dictionary. Topics are numbered in the order they are
 * added, and weights are addressed by that number: Science 0, Sport 1, Physics 2, Law 3, Optics 4.
 * A word takes the value of the nearest topic above, so the order and the parents of the topics
 * decide the expected numbers.
 */
#include "dictionary/statistics/TopicStatistics.h"
#include "foundation/XmlLog.h"
#include "support/CompiledDictionary.h"
#include "support/XmlLogReader.h"

#include <gtest/gtest.h>

namespace {

using namespace DictionaryWriter;

// Science > Physics > Optics; Science > Law (a joke); Sport.
class CTopicTest : public testing::Test {
protected:
	CDictionary description{1033};
	CTopicDescription* const science = add(u"Science", nullptr);
	CTopicDescription* const sport = add(u"Sport", nullptr);
	CTopicDescription* const physics = add(u"Physics", science);
	CTopicDescription* const law = add(u"Law", science);
	CTopicDescription* const optics = add(u"Optics", physics);
	// Empty until a test has filled the description. Weights dereferences it, so it has to be set
	// first.
	std::optional<CCompiledDictionary> dictionary;

	CPragmaticClassWeights Weights(std::initializer_list<double> values) const
	{
		CPragmaticClassWeights weights;
		// Gives each topic a weight of zero, so topics beyond the given values stay at zero. The
		// copy does not check the size: there must be no more values than topics.
		ResetPragmaticClassWeights(weights, **dictionary);
		std::ranges::copy(values, weights.begin());
		return weights;
	}

private:
	CTopicDescription* add(std::u16string_view name, const CTopicDescription* parent)
	{
		return &description.Topics.Add({.Name = std::u16string(name), .Parent = parent});
	}
};

TEST_F(CTopicTest, AreSelectedWithAllAboveThem)
{
	dictionary.emplace(description);
	CPragmaticClassSet set(**dictionary);
	const auto members = [&] {
		CArray<std::uint16_t> found;
		set.GetMembers(found);
		return found;
	};
	set.AddAll(std::array{science->Number, sport->Number, optics->Number});
	// Only the lowest selected topics are members. Science was added by name but is implied by
	// Optics, so it is contained without being listed.
	EXPECT_EQ(members(), (CArray<std::uint16_t>{sport->Number, optics->Number}));
	set.Add(physics->Number); // selected already
	EXPECT_EQ(members().size(), 2);
	EXPECT_TRUE(set.Contains(science->Number));
	EXPECT_FALSE(set.Contains(law->Number));
	// Five topics end at number 4.
	EXPECT_THROW(set.Add(5), CInternalException);
	EXPECT_THROW(set.Add(UndefinedPragmaticClass), CInternalException);
}

TEST_F(CTopicTest, ShiftTheFrequencyOfWords)
{
	CClassDescription* const light = &description.Classes.Add({.Name = u"light"});
	const CLexemeDescription* const lens = &description.Lexemes.Add({.Lemma = u"lens"});
	const CLexemeDescription* const other = &description.Lexemes.Add({.Lemma = u"other"});
	// Light has two values on one path. The nearer replaces the farther: Optics gets -200 from
	// Physics, not 1000 - 200, while Law has only Science above it and gets 1000.
	description.Topics.Classes = {{light, science, CQuality(1000)}, {light, physics, CQuality(-200)}};
	description.Topics.Lexemes = {{lens, physics, CQuality(70)}};
	description.Topics.Markers = {{lens, optics, CQuality(30)}};
	dictionary.emplace(description);
	const CTopicStatistics& statistics = CTopicStatistics::Of(**dictionary);

	// What is known of a topic holds for those below, not for those above.
	const std::pair<const CTopicDescription*, int> cases[] = {
		{science, 1000}, {sport, 0}, {physics, -200}, {law, 1000}, {optics, -200}};
	for (const auto& [topic, quality] : cases)
		EXPECT_EQ(statistics.GetClassTopicQuality(light->Number, topic->Number).Units(), quality) << topic->Number;
	EXPECT_EQ(statistics.GetRowTopicQuality(lens->Number, optics->Number), CQuality(70));
	EXPECT_EQ(statistics.GetRowTopicQuality(lens->Number, science->Number), CQuality());
	EXPECT_EQ(statistics.GetRowTopicQuality(other->Number, optics->Number), CQuality());
	// Markers are kept apart from the shifts: lens has 30 for Optics here and 70 through Physics
	// above.
	EXPECT_EQ(statistics.GetTopicMarkerQuality(lens->Number, optics->Number), CQuality(30));
	EXPECT_EQ(statistics.GetTopicMarkerQuality(lens->Number, physics->Number), CQuality());
	EXPECT_EQ(statistics.GetClassTopicQuality(1000, science->Number), CQuality()); // beyond the table
	// A number beyond the table just has no statistics, but the undefined one is an error.
	EXPECT_THROW(statistics.GetClassTopicQuality(UndefinedClass, science->Number), CInternalException);
	EXPECT_THROW(statistics.GetRowTopicQuality(lens->Number, UndefinedPragmaticClass), CInternalException);

	// Each weight multiplies the value that holds for its topic, inherited ones included. Light
	// gets 0.5 * 1000 + 1 * 0 + 0.25 * -200 = 450. Lens gets 0.5 * 70 for Physics and 1 * 70 for
	// Optics, which is 105.
	EXPECT_EQ(statistics.GetWeightedClassQuality(light->Number, Weights({0.5, 1, 0.25})), CQuality(500 - 50));
	EXPECT_EQ(statistics.GetWeightedRowQuality(lens->Number, Weights({1, 1, 0.5, 0, 1})), CQuality(35 + 70));
}

TEST_F(CTopicTest, InLongListsAreFoundTheSameWay)
{
	// More topics than are searched one by one; the even ones are in the list, each stands below the one before it.
	std::vector<CTopicDescription*> chain = {optics};
	CClassDescription* const thing = &description.Classes.Add({.Name = u"thing"});
	for (int i = 1; i <= 100; ++i) {
		// Each topic hangs below the last one of the chain, so a search may have to climb to find
		// an entry.
		chain.push_back(&description.Topics.Add({.Name = std::u16string(UnicodeStr(i)), .Parent = chain.back()}));
		if (i % 2 == 0)
			description.Topics.Classes.push_back({thing, chain.back(), CQuality(i)});
	}
	dictionary.emplace(description);
	const CTopicStatistics& statistics = CTopicStatistics::Of(**dictionary);
	// An odd topic takes the value of the even one above it: 7 / 2 * 2 = 6. Topic 1 has only
	// topics without entries above it and gets 0.
	for (int i = 1; i <= 100; ++i)
		EXPECT_EQ(statistics.GetClassTopicQuality(thing->Number, chain[i]->Number).Units(), i / 2 * 2);
	EXPECT_EQ(statistics.GetClassTopicQuality(thing->Number, sport->Number), CQuality());
}

TEST_F(CTopicTest, WeighTexts)
{
	dictionary.emplace(description);
	CPragmaticClassWeights weights = Weights({0.5, 0.3});
	// The weights sum up to 0.8, which is less than the required 1, so they are left as they are.
	EXPECT_FALSE(weights.Normalize(1));
	EXPECT_EQ(weights[0], 0.5);
	// Adds 1.2, 0.24 and 1.2, which lifts the sum to 3.44. That is enough to normalize.
	weights.AddScaled(Weights({1, 0.2, 1}), 1.2);
	weights[4] = 0;
	EXPECT_TRUE(weights.Normalize(1));
	EXPECT_NEAR(weights[0] + weights[1] + weights[2], 1, 1e-12);
	// A sum of zero is refused even with a minimum of 0, because it cannot be scaled to 1.
	EXPECT_FALSE(Weights({}).Normalize(0)); // nothing to share out

	// Empty weights do not fit a dictionary with five topics, so their size is checked before they
	// are used.
	EXPECT_THROW(weights.Assign({}), CInternalException);
	EXPECT_THROW(weights.AddScaled({}, 1), CInternalException);
}

TEST_F(CTopicTest, AreArchivedByTheirPersistentIdentifiers)
{
	dictionary.emplace(description);
	CMemoryFile file;
	{
		CArchive archive(file, TArchiveDirection::Storing);
		Weights({0.1, 0.2, 0.3, 0.4, 0.5}).Serialize(archive, **dictionary);
		// Closing comes before the first load, so all that was stored is in the file by then.
		archive.Close();
	}
	// A later edition has the topics in another order, lacks one and has a new one.
	CDictionary edition(1033);
	// Only names are given, so they alone tie these topics to the stored ones. Their numbers
	// differ on purpose.
	for (const std::u16string_view name : {u"Optics", u"Sport", u"Chess", u"Science", u"Physics"})
		edition.Topics.Add({.Name = std::u16string(name)});
	const CCompiledDictionary later(edition);
	const auto load = [&] {
		// The file is read more than once, so each load has to start from the beginning.
		file.Seek(0, TSeekFrom::Begin);
		CArchive archive(file, TArchiveDirection::Loading);
		CPragmaticClassWeights loaded;
		loaded.Serialize(archive, *later);
		return std::vector<double>(loaded.begin(), loaded.end());
	};
	// Each weight follows its topic to the new place. The 0.4 of Law is dropped, Chess gets 0, and
	// the rest is not scaled up to make good the loss.
	EXPECT_EQ(load(), (std::vector<double>{0.5, 0.2, 0, 0.1, 0.3}));

	const std::int32_t impossibleCount = 1'000'000'000;
	// The archive starts with the number of weights. An absurd one has to end in an exception for
	// bad data.
	std::memcpy(file.Blob()->Bytes.data(), &impossibleCount, sizeof(impossibleCount));
	EXPECT_THROW(load(), CCheckException);
}

TEST_F(CTopicTest, StandInTheDebugLog)
{
	dictionary.emplace(description);
	const CUnicodeString path = TempFile::New(u"topics", u"log");
	CXmlLog log(path);
	CPragmaticClassSet set(**dictionary);
	set.Add(optics->Number);
	set.WriteToXmlLog(log, u"Selected");
	Weights({0.12345, 0, 1}).WriteToXmlLog(log, **dictionary, u"Weights");
	// The log has to be closed before it is read. The file is deleted before the checks, so a
	// failed one leaves nothing behind.
	log.Close();
	const CLogElement root = CXmlLogReader(path).Root();
	TempFile::Delete(path);
	EXPECT_EQ(root.Find("Selected")->Value("Optics"), "yes");
	// Weights are written with three decimals at most and without trailing zeros: 0.12345 becomes
	// 0.123 and 1 stays 1.
	EXPECT_EQ(root.Find("Weights")->Value("Science"), "0.123");
	EXPECT_EQ(root.Find("Weights")->Value("Physics"), "1");
}

} // namespace
