/*
 * Writes hand-made constituents to a log, reads the log back as elements and compares what they
 * hold. The nodes come from the fixture's word, phrase and fill, which need a sentence first, so
 * every test starts with read or sentence.emplace. The mode passed to logOf decides whether
 * alternatives to the best filler show up.
 */
#include "syntax/precise/PreciseConstituentLog.h"

#include "HandMadeTrees.h"
#include "support/LogText.h"

#include <gmock/gmock.h>

namespace {

class PreciseConstituentLog : public CHandMadeTreeTest {
protected:
	static CLogElement logOf(const CConstituent& constituent, TPreciseLogMode mode = TPreciseLogMode::BestTree)
	{
		const CLogElement root = WriteToLog([&](CXmlLog& log) { WritePreciseConstituent(log, constituent, {}, mode); });
		// Find points into root, which dies here, so the element is copied out.
		return *root.Find("PreciseConstituent");
	}
};

TEST_F(PreciseConstituentLog, ShowsTheBestTree)
{
	read();
	CConstituent& verb = fill(phrase("sleeps", 2, 4), u"Subject", {&word("cat"), &word("old")});
	verb.Children[0].Head().LinkQuality.Add(TLinkComponent::Agreement, -QualityUnit);
	const CLogElement whole =
		logOf(fill(word("#Sentence"), u"Clause", {&verb}), TPreciseLogMode::BestTreeWithSemanticSlots);
	EXPECT_EQ(whole.Find("BracketedConstructions")->Summary(), "BracketedConstruction=Statement");

	const CLogElement& subject = *whole.Find("Child")->Find("Child");
	EXPECT_THAT(subject.Title, testing::StartsWith("Subject: "));
	EXPECT_EQ(subject.Value("IsLeft") + " " + subject.Value("ParadigmLevel"), "yes Government");
	EXPECT_EQ(subject.Find("SemanticSlots")->Summary(), "SemanticSlot=Agent");
	EXPECT_EQ(subject.Find("LinkQuality")->Value("  Agreement"), "-1.0");
	EXPECT_EQ(subject.Find("PreciseConstituent")->Value("Lexeme"), "cat");
	// "old" is the second filler of the subject slot, so it is no part of the best tree.
	EXPECT_THAT(whole.Summary(), testing::Not(testing::HasSubstr("Lexeme=old")));

	const CLogElement proform = logOf(*CConstituent::ConstructFromModel(model("cat")));
	EXPECT_EQ(proform.Title + " " + proform.Value("IsSubstitutedProform") + " " + proform.Value("ID"),
	          "SubstitutedProform yes (none)");
}

TEST_F(PreciseConstituentLog, WritesASharedChildOnce)
{
	read();
	CConstituent& cat = word("cat");
	const CLogElement all = logOf(fill(word("sleeps"), u"Subject", {&cat, &cat}), TPreciseLogMode::AllVariants);
	EXPECT_NE(all.Find("0")->Find("PreciseConstituent"), nullptr);
	// Both fillers are the same node: the second gets only its preview, not its subtree once more.
	EXPECT_EQ(all.Find("1")->Find("PreciseConstituent"), nullptr);
	EXPECT_EQ(all.Find("1")->Value("PreviewClass"), "cat ->");
	EXPECT_EQ(all.Find("PreciseModel"), nullptr);
}

TEST_F(PreciseConstituentLog, IsTheSameWhateverRanBefore)
{
	sentence.emplace(u"The cat sleeps.");
	const std::string first = logOf(word("cat")).Summary();
	// A new sentence with the same text must give the same log, so nothing in it may depend on
	// earlier work.
	sentence.emplace(u"The cat sleeps.");
	EXPECT_EQ(logOf(word("cat")).Summary(), first);
}

} // namespace
