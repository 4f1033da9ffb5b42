/*
 * Builds one small structure with known penalties, writes it to the log, and reads totals,
 * breakdowns by constituent and markup violations back from it.
 */
#include "syntax/trees/SyntacticStructureLog.h"

#include "support/LogText.h"
#include "syntax/precise/HandMadeTrees.h"

namespace {

using SyntacticStructureLog = CHandMadeTreeTest;

TEST_F(SyntacticStructureLog, TellsWhereQualitiesComeFromAndWhatGoesAgainstTheMarkup)
{
	read();
	CConstituent& cat = fill(word("cat"), u"Attribute", {&word("old")});
	CConstituent& verb = fill(word("sleeps"), u"Subject", {&cat});
	verb.ProperQuality.Add(TProperComponent::Punctuation, CQuality::FromReal(-1));
	cat.ProperQuality.Add(TProperComponent::Punctuation, CQuality::FromReal(-0.5));
	// The markup penalties on two links, -2 and -3, make up the links' total of -5 and lead to one
	// LinkViolatesMarkup entry each, numbered from 0.
	verb.Children[0].Head().LinkQuality.Add(TLinkComponent::Markup, CQuality::FromReal(-2));
	cat.Children[0].Head().LinkQuality.Add(TLinkComponent::Markup, CQuality::FromReal(-3));
	CSyntacticStructure structure(verb);
	structure.OriginalTree = &verb;
	structure.Quality.Add(TStructureComponent::ConstituentTreeQuality, CQuality::FromReal(-6.5));
	// Taken off the structure's own quality: -6.5 less -1 gives the -5.5 expected as FinalQuality.
	structure.DependentQuality.Add(TStructureComponent::ConstituentTreeQuality, CQuality::FromReal(-1));

	const CLogElement log = WriteToLog([&](CXmlLog& log) { WriteSyntacticStructure(log, structure, u"Final"); });
	const CLogElement& node = *log.Find("Final");
	const auto nameOf = [](const CConstituent& constituent) { return Utf8Str(constituent.GetDebugName()); };
	EXPECT_EQ(node.Value("FinalQuality"), "-5.5");
	EXPECT_EQ(node.Value("OriginalTree"), nameOf(verb));
	EXPECT_EQ(node.Find("NonTreeLinks"), nullptr);
	EXPECT_EQ(node.Find("ConjunctionLinks"), nullptr);
	// The leading spaces are part of the name. The total adds up both constituents: -1 and -0.5.
	EXPECT_EQ(node.Find("TotalProperQuality")->Value("  Punctuation"), "-1.5");
	EXPECT_EQ(node.Find("TotalLinksQuality")->Value("TotalQuality"), "-5.0");
	EXPECT_EQ(node.Find("ProperQualityByConstituent")->Find("Punctuation")->Summary(),
	          "-1.0=" + nameOf(verb) + "; -0.5=" + nameOf(cat) + "; TotalQuality=-1.5");
	// A component that no link has been given is still listed, with nothing but its total.
	EXPECT_EQ(node.Find("LinkQualityByConstituent")->Find("Agreement")->Summary(), "TotalQuality=0.0");
	EXPECT_EQ(node.Find("LinkViolatesMarkup0")->Value("Child"), nameOf(cat));
	EXPECT_EQ(node.Find("LinkViolatesMarkup1")->Value("Parent"), nameOf(cat));
}

} // namespace
