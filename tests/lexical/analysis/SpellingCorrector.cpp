/*
 * Checks which corrections the spelling corrector adds to a graph and what they cost. The helper
 * correctSpellingOf builds a graph, runs the corrector on it directly and writes the result as a
 * string, in which a corrected segment carries its cost. A correction may stand beside the old
 * reading or take its place, so the expected strings list both kinds of segment. The other tests
 * deal with the option for scanned texts and with the switch that turns the corrector off.
 */
#include "lexical/analysis/SpellingCorrector.h"

#include "support/LogText.h"
#include "support/SampleAnalyser.h"

// The graph that the models and the corrector leave, without blanks. A correction has its cost: "0-6 Word garden !24".
static std::string correctSpellingOf(const CLexicalAnalyser& analyser, const CEngineTextWithFormatting& text)
{
	// The same text also goes through the complete analysis, but only to see that its graph is
	// sound. The string comes from the second graph, which later steps have not thinned out.
	EXPECT_TRUE(analyser.ValidateLexicalStructure(*analyser.Analyze(text, CTextMarkup(), CLexicalText::Begin)));
	const auto structure = analyser.buildLexicalGLD(CLexicalText::Begin, text);
	CSpellingCorrector(analyser, nullptr).Correct(*structure);
	EXPECT_TRUE(analyser.ValidateLexicalStructure(*structure)) << Utf8Str(text.Text);
	std::string segments;
	for (int position = structure->GetBegin(); position < structure->GetEnd(); ++position) {
		for (const CLexicalSegment* segment : structure->GetOutgoing(position)) {
			// Without the blanks the positions in the string may jump, as from 0-3 to 4-7.
			if (SpacingSegmentKinds.Contains(segment->Kind))
				continue;
			segments += (segments.empty() ? "" : ", ") + CLexicalText::Text(*segment);
			// The mark depends on the flag and not on the cost, so "!0" is a correction that costs
			// nothing, while a segment without a mark was read as it stands. The cost is counted
			// in multiples of QualityUnit.
			if (segment->IsSpelledIncorrectly)
				segments += " !" + std::to_string(segment->SpellingCorrectionCost.Units() / QualityUnit.Units());
		}
	}
	return segments;
}

// A corrected word covers all it was made from: "g a r d e n" gives one word over 4-15, blanks
// included, and "gard-" with "en" on the next line gives 0-8, hyphen and line break included.
// Three spaced letters, as in "c a t", are not joined, and no word is put together across a
// paragraph mark.
TEST(SpellingCorrector, AddsWhatMayBeMeant)
{
	// The table refers to both analysers, so they are declared before it.
	const CSampleAnalyser english(English), russian(Russian);
	// Costs show how context weighs. The mistake in "techers" costs 6, but 12 with a capital,
	// which could mean a name, or with a full stop behind it, which could mean an abbreviation. In
	// "inthe" one correction makes two words, and each carries the cost of 4.
	struct {
		const CLexicalAnalyser& Analyser;
		std::u16string_view Text;
		std::string Segments;
	} const cases[] = {
		{english, u"The cat sleeps", "0-3 Word the, 4-7 Word cat, 8-14 Word sleep"},
		// Spaced letters
		{english, u"the g a r d e n.", "0-3 Word the, 4-15 Word garden !0, 15-16 Punctuator"},
		{english, u"l e tt e r.", "0-10 Word letter !0, 10-11 Punctuator"},
		{english, u"c a t.", "0-1 Acronym #Acronym, 2-3 Word a, 4-5 Acronym #Acronym, 5-6 Punctuator"},
		{russian, u"К О Ш К А спит", "0-9 Word кошка !0, 10-14 Word спать"},
		// Splits
		{english, u"gard en", "0-4 Emergency #UnknownWord, 0-7 Word garden !60, 5-7 Emergency #UnknownWord"},
		{english, u"gard\u2029en", "0-4 Emergency #UnknownWord, 5-7 Emergency #UnknownWord"},
		{english, u"a animal", "0-1 Word a, 0-1 Word an !10, 2-8 Word animal"},
		// Merges
		{english, u"garden1234", "0-10 Emergency #Expression, 0-6 Word garden, 6-10 Number #Number !1"},
		// Hyphenation
		{english, u"gard-\u2028en",
	     "0-4 Emergency #UnknownWord, 0-8 Word garden !30, 4-5 Punctuator, 6-8 Emergency #UnknownWord"},
		{english, u"teac-her",
	     "0-4 Emergency #UnknownWord, 0-8 Word teacher !30, 4-5 Punctuator, 5-8 Word her, 5-8 Word she"},
		{russian, u"соба- ка",
	     "0-4 Emergency #UnknownWord, 0-8 Word собака !30, 4-5 Punctuator, 6-8 Emergency #UnknownWord"},
		// Common mistakes: cheaper where the text has the word, dearer for a name or an abbreviation
		{english, u"wht", "0-3 Acronym #Acronym, 0-3 RigidForm what !10, 0-3 Word what !10"},
		{english, u"techers", "0-7 Emergency #UnknownWord, 0-7 Word teacher !6"},
		{english, u"Techers", "0-7 Emergency #UnknownWord, 0-7 Word teacher !12"},
		{english, u"techers.", "0-7 Emergency #UnknownWord, 0-7 Word teacher !12, 7-8 Punctuator"},
		{english, u"techer, teacher", "0-6 Word teacher !4, 6-7 Punctuator, 8-15 Word teacher"},
		{english, u"inthe garden",
	     "0-5 Emergency #UnknownWord, 0-2 RigidForm in !4, 0-2 Word in !4, 2-5 Word the !4, 6-12 Word garden"},
		{russian, u"сабакой", "0-7 Emergency #UnknownWord, 0-7 Word собака !6"},
		// Slips: not in short words, nor twice, nor in words that only the dictionary lacks
		{english, u"gadren", "0-6 Emergency #UnknownWord, 0-6 Word garden !32"},
		{english, u"gadren, gadren", "0-6 Emergency #UnknownWord, 6-7 Punctuator, 8-14 Emergency #UnknownWord"},
		{english, u"boook, bok",
	     "0-5 Emergency #UnknownWord, 0-5 Word book !39, 5-6 Punctuator, 7-10 Emergency #UnknownWord"},
		{english, u"litter", "0-6 Emergency #UnknownWord"},
		{english, u"fortieth", "0-8 Emergency #UnknownWord"},
		{russian, u"зюк-зюк", "0-3 Emergency #UnknownWord, 3-4 Punctuator, 4-7 Emergency #UnknownWord"},
		{russian, u"учитиль", "0-7 Emergency #UnknownWord, 0-7 Word учитель !18"},
		// Duplicates
		{english, u"the the", "0-3 Word the, 0-7 Word the !50, 4-7 Word the"},
		{english, u"The the", "0-3 Word the, 0-7 Word the !70, 4-7 Word the"},
		{english, u"the  the", "0-3 Word the, 5-8 Word the"},
		{english, u"book book", "0-4 Word book, 5-9 Word book"},
	};
	// Cases that expect no correction matter as much as the others. A misspelling that occurs
	// twice, as gadren does, is left alone, and "the  the" with two blanks is not taken for a
	// duplicate, while "the the" gets a further reading over 0-7.
	for (const auto& [analyser, text, segments] : cases)
		EXPECT_EQ(correctSpellingOf(analyser, CEngineTextWithFormatting(text)), segments) << Utf8Str(text);
}

// Scanners may take an m for the letters r and n, so "rnoney" is corrected to money only if such
// mistakes are expected.
TEST(SpellingCorrector, KnowsWhatScannersConfuse)
{
	CSampleAnalyser analyser(English);
	CEngineDebugInfoIni options;
	// The options are handed over once. Values set afterwards still count in the next run.
	analyser.SetDebugInfoIni(&options);
	const auto isCorrected = [&](bool isScanned) {
		CEngineTextWithFormatting text(u"rnoney");
		text.IsImportedFromOCR = isScanned;
		return correctSpellingOf(analyser, text).find("money") != std::string::npos;
	};
	EXPECT_FALSE(isCorrected(false));
	EXPECT_TRUE(isCorrected(true));
	// An explicit value outweighs the flag of the text: 0 turns these corrections off for a
	// scanned text, and 1 turns them on for any other. While the option is not set, the flag
	// decides.
	options.SetValue(u"LexicalAnalysis", u"OCRCorrections", u"0");
	EXPECT_FALSE(isCorrected(true));
	options.SetValue(u"LexicalAnalysis", u"OCRCorrections", u"1");
	EXPECT_TRUE(isCorrected(false));
}

// One analyser serves both rounds, so the switch has to work after an analysis as well as before
// the first.
TEST(SpellingCorrector, RunsUnlessItIsDisabled)
{
	CSampleAnalyser analyser(English);
	for (const bool isDisabled : {false, true}) {
		analyser.SetSpellingCorrectionsDisabled(isDisabled);
		const CLogElement log = WriteToLog([&](CXmlLog& opened) {
			const auto graph =
				analyser.Analyze(CEngineTextWithFormatting(u"gadren"), CTextMarkup(), 0, nullptr, &opened);
			// The corrected word must lie over the whole text, 0-6, exactly when the corrector may
			// run.
			EXPECT_EQ(graph->HasSegmentWithLemma(u"garden", 0, 6), !isDisabled);
		});
		// The log tells a corrector that did not run from one that ran and found nothing. The
		// names must match those in the log letter by letter, odd spelling included.
		for (const char* const node :
		     {"SpellingCorrector", "After haphasard text coorection", "After duplicates merge"})
			EXPECT_EQ(log.Find(node) != nullptr, !isDisabled) << node;
	}
}
