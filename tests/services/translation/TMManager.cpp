/*
 * Checks how a translation memory manager asks its bases for a stored translation and chooses
 * among their answers. A fake base gives back a fixed list of matches and writes down the
 * question, so the tests see both what was asked and what was picked. The fixture's helper
 * analyses a text into words first, since the manager searches by words and not by characters. The
 * last test leaves the fake aside and searches a base that the manager made itself.
 */
#include "services/translation/TMManager.h"

#include "context/EngineContext.h"
#include "support/Languages.h"
#include "support/Morphology.h"

using namespace TMEngine;

namespace {

// The views own no characters. The tests fill them from string literals, which outlive the bases
// and the matches.
struct CStoredText {
	int Score;
	std::u16string_view Source;
	std::u16string_view Target;
};

class CStoredMatch : public ITMMatch {
public:
	explicit CStoredMatch(const CStoredText& text) : text(text) {}

	int GetScore() const override { return text.Score; }
	std::u16string_view GetSourceText() const override { return text.Source; }
	std::u16string_view GetTargetText() const override { return text.Target; }

private:
	// A copy of the entry, so a match doesn't depend on the vector of the base that made it.
	const CStoredText text;
};

// Has the same answer to every question, and remembers the last one.
class CAnsweringBase : public ITMBase {
public:
	explicit CAnsweringBase(std::vector<CStoredText> texts = {}) : texts(std::move(texts)) {}

	// Mutable because the search that writes it is const. Empty means that the base wasn't asked
	// since the last clearing.
	mutable std::string LastQuestion;

	int GetUnitCount() const override { return static_cast<int>(texts.size()); }
	CPtr<ITMUnit> CreateUnit() const override { return nullptr; }
	void AddUnits(std::span<const CPtr<ITMUnit>>) override {}
	CArray<CPtr<ITMMatch>> FindMatches(const CSegment& query, std::uint16_t targetLanguage,
	                                   int tolerance) const override
	{
		EXPECT_EQ(query.Language, English);
		EXPECT_EQ(targetLanguage, Russian);
		// The text and the tolerance in one string: a search for "Girl." with tolerance 0 leaves
		// "Girl. 0".
		LastQuestion = Utf8Str(query.Text) + " " + std::to_string(tolerance);
		CArray<CPtr<ITMMatch>> matches;
		for (const CStoredText& text : texts)
			matches.push_back(MakeObject<CStoredMatch>(text));
		return matches;
	}
	void Export(std::u16string_view) const override {}
	void Import(std::u16string_view) override {}

private:
	const std::vector<CStoredText> texts;
};

class TMManager : public testing::Test {
protected:
	TMManager()
	{
		LoadLanguage(English);
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
	}

	static CTMManager::CFoundTranslation find(CTMManager& manager, std::u16string_view text)
	{
		// The words are kept in a local because the iterators handed over below point into them.
		const auto words = CPlainTextAnalyser(English).Analyze(CEngineTextWithFormatting(text));
		return manager.FindTranslation(*words, words->GetBegin(), words->GetEnd(), Russian);
	}
	// The translation that is chosen among those of a single base.
	static std::string choose(std::u16string_view text, std::vector<CStoredText> texts)
	{
		CTMManager manager({{MakeObject<CAnsweringBase>(std::move(texts))}}, true);
		const CPtr<ITMMatch> match = find(manager, text).Match;
		return match ? Utf8Str(match->GetTargetText()) : "none";
	}

private:
	CEngineContext context;
	// Declared after the context and thus destroyed before it, so the scope never refers to a dead
	// context.
	const CEngineContextScope scope{context};
};

TEST_F(TMManager, AsksForTextsThatDifferInFewWords)
{
	const auto base = MakeObject<CAnsweringBase>();
	CTMManager exact({{base}}, false), inexact({{base}}, true);
	// The second value is the tolerance that the inexact manager should ask with; empty means that
	// the base shouldn't be asked at all. Twenty words, five sentences of four, allow 5
	// differences, and forty allow 10. Articles and unknown words add nothing, as the last two
	// cases show.
	const std::pair<std::u16string, std::string_view> cases[] = {
		{u"", ""},
		{u"12", ""},
		{u"...", ""},
		{u"Girl.", "0"},
		{u"The girl reads a book.", "1"},
		{u"The old girl reads a book, and the old dog sees the cat.", "4"},
		{u"Old dogs see cats. Old dogs see cats. Old dogs see cats. Old dogs see cats. Old dogs see cats.", "5"},
		{u"Old dogs see cats. Old dogs see cats. Old dogs see cats. Old dogs see cats. Old dogs see cats. "
	     u"Old dogs see cats. Old dogs see cats. Old dogs see cats. Old dogs see cats. Old dogs see cats.",
	     "10"},
		{u"The a the a the a the.", "0"}, // no word has a meaning
		{u"Glorp zfnard brxq vlumpt.", "0"},
	};
	for (const auto& [text, tolerance] : cases) {
		const std::string asked = tolerance.empty() ? "" : Utf8Str(text) + " ";
		// Both managers share the base. Without the clearing, the question of the case before
		// could pass for one of this case.
		base->LastQuestion.clear();
		EXPECT_FALSE(find(inexact, text).Match);
		EXPECT_EQ(base->LastQuestion, tolerance.empty() ? "" : asked + std::string(tolerance));
		EXPECT_FALSE(find(exact, text).Match);
		EXPECT_EQ(base->LastQuestion, tolerance.empty() ? "" : asked + "0");
	}
}

TEST_F(TMManager, ChoosesAmongEqualMatchesByTheirWords)
{
	constexpr std::u16string_view text = u"The girl reads a book.", russian = u"Девочка читает книгу.";
	// Both entries score 80, so the score can't decide. The second differs from the text in "read"
	// for "reads" alone, while the first has another noun.
	EXPECT_EQ(choose(text, {{80, u"The girl reads a letter.", u"1"}, {80, u"The girl read a book.", russian}}),
	          Utf8Str(russian)); // the lemmas are the same
	EXPECT_EQ(
		choose(text, {{80, u"The girl reads a letter.", u"Девочка."}, {80, u"The girl reads a letter.", russian}}),
		Utf8Str(russian)); // as many words
	// The better score goes first: 90 wins over 80, though the source of the second entry is the
	// text itself.
	EXPECT_EQ(choose(text, {{90, u"The girl reads a letter.", russian}, {80, text, u"1"}}), Utf8Str(russian));
	// A score of 80 isn't enough when the words have so little in common with the text.
	EXPECT_EQ(choose(text, {{80, u"The bank lies at the river.", russian}}), "none");
	// No translation at all.
	EXPECT_EQ(choose(text, {{100, text, u"!"}}), "none");
	EXPECT_EQ(choose(u"Old dogs see cats. Old dogs see cats.",
	                 {{100, u"Old dogs see cats. Old dogs see cats.", u"!!!!!!!!!!!!"}}),
	          "none");
}

TEST_F(TMManager, NamesTheBaseThatHasTheMatch)
{
	constexpr std::u16string_view text = u"The girl reads a book.", other = u"The girl reads a letter.";
	constexpr std::u16string_view russian = u"Девочка читает книгу.";
	const auto similar = MakeObject<CAnsweringBase>(std::vector<CStoredText>{{80, other, russian}});
	const auto equal = MakeObject<CAnsweringBase>(std::vector<CStoredText>{{100, text, russian}});
	const auto empty = MakeObject<CAnsweringBase>(), last = MakeObject<CAnsweringBase>();
	// The order matters: the search must go on past the match of 80 and past the base without an
	// answer, take the 100, and stop before the last base.
	CTMManager manager({{similar, empty, equal, last}}, true);
	const CTMManager::CFoundTranslation found = find(manager, text);
	ASSERT_TRUE(found.Match);
	EXPECT_EQ(found.Match->GetScore(), 100);
	EXPECT_EQ(found.Base.Get(), equal.Get());
	EXPECT_EQ(last->LastQuestion, ""); // nothing is better

	CTMManager unequal({{similar, empty}}, true);
	EXPECT_EQ(find(unequal, text).Base.Get(), similar.Get());
}

TEST_F(TMManager, SearchesTheBasesThatItMakes)
{
	CPtr<ITMBase> base;
	{
		CTMManager manager;
		EXPECT_FALSE(find(manager, u"The girl reads.").Match);
		// Held outside the block so that the base outlives its manager; the count at the end shows
		// that the unit is still there.
		base = manager.CreateBase();
		EXPECT_FALSE(manager.HasUnits());
		const CPtr<ITMUnit> unit = base->CreateUnit();
		unit->AddSegment({u"The girl reads.", English});
		unit->AddSegment({u"Девочка читает.", Russian});
		base->AddUnits({{unit}});
		EXPECT_TRUE(manager.HasUnits());
		// A second base without units mustn't hide what the first one holds.
		manager.CreateBase();
		const CTMManager::CFoundTranslation found = find(manager, u"The girl reads.");
		ASSERT_TRUE(found.Match);
		EXPECT_EQ(found.Match->GetTargetText(), u"Девочка читает.");
		EXPECT_EQ(found.Base.Get(), base.Get());
	}
	EXPECT_EQ(base->GetUnitCount(), 1);
}

} // namespace
