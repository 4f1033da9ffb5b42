/*
 * The tests check how CLexicalStructureMatcher rates two analysed sentences against each other. A
 * short notation string is turned into a lexical structure, a stretch of it goes to the matcher,
 * and the result is compared in quality units. The first test runs a table of sentence pairs in
 * both directions; the second passes stretches that cover only part of a text.
 */
#include "lexical/graph/LexicalStructureMatcher.h"

#include <gtest/gtest.h>

#include <regex>

namespace {

// Words by their looks: "Cats/cat" has a lemma, "12" is a number, "NATO" an acronym, "the!" is grammatical. A phrase
// lies over all.
class CPlainStructure {
public:
	// The notation may hold only word characters, spaces, commas, full stops and the two marks.
	// Another character would stay in the text but yield no token, and the segments after it would
	// lie too far left. "sleeps/sleep here." becomes the text "sleeps here." with segments 0-6,
	// 6-7, 7-11 and 11-12.
	CPlainStructure(std::string notation)
	{
		static const std::regex marks(R"(/\w+|!)"), token(R"(([\w]+)(/\w+)?(!?)|[ ,.])");
		const CUnicodeString text = UnicodeStr(std::regex_replace(notation, marks, ""));
		// The text must be in place before the loop, because add() reads each segment's text from
		// it.
		structure.emplace(0, CEngineTextWithFormatting(text), 1033);
		for (std::sregex_iterator i(notation.begin(), notation.end(), token), end; i != end; ++i) {
			const std::smatch& match = *i;
			const std::string word = match[1];
			using enum TLexicalSegmentKind;
			// The last letter decides on Acronym, so "Cat" with its capital at the front remains a
			// Word.
			const TLexicalSegmentKind kind = word.empty()                ? match.str() == " " ? Space : Punctuator
			                                 : std::isdigit(word[0])     ? Number
			                                 : std::isupper(word.back()) ? Acronym
			                                                             : Word;
			CLexicalSegment& segment = add(kind, length, length + (word.empty() ? 1 : static_cast<int>(word.size())));
			segment.Lemma = match[2].matched ? CUnicodeString(UnicodeStr(match.str(2).substr(1))) : segment.Text;
			segment.IsSureGrammatical = match.length(3) > 0;
			segment.Punctuators = kind == Punctuator ? match.str()[0] : 0;
			length = segment.End;
		}
		// Added last, when length has reached the end of the text.
		add(TLexicalSegmentKind::BracketedPhrase, 0, length).IsMainSentence = true;
	}

	operator CLexicalStretch() const { return {*structure, 0, length}; }
	CLexicalStretch Part(int begin, int end) const { return {*structure, begin, end}; }

private:
	std::optional<CLexicalStructure> structure;
	int length = 0;

	CLexicalSegment& add(TLexicalSegmentKind kind, int begin, int end)
	{
		auto segment = std::make_unique<CLexicalSegment>(kind, begin, end);
		segment->Text = structure->GetText(begin, end);
		CLexicalSegment& added = *segment;
		structure->AddSegment(std::move(segment));
		return added;
	}
};

TEST(LexicalStructureMatcher, RatesTheDifferencesOfAWordOnTheAverage)
{
	constexpr int TooDifferent = ImpossibleQuality.Units();
	const char* const sentence = "the! old cat sleeps/sleep here.";
	// The sentence has five words and the sum of the differences is divided by five, also against
	// the six words of "the! very old cat": -2048 / 5 gives -409, cut towards zero. A changed form
	// with the same lemma costs only 51.
	struct {
		const char *Source, *Target;
		int Quality;
	} const cases[] = {
		{sentence, sentence, 0},
		{sentence, "the!  old cat sleeps/sleep here .", 0}, // blanks
		{sentence, "the! old cat sleeps/sleep here", -1024 / 5},
		{sentence, "the! old, cat sleeps/sleep here.", -1024 / 5},
		{sentence, "the! very old cat sleeps/sleep here.", -2048 / 5},
		{sentence, "the! young cat sleeps/sleep here.", -2048 / 5},
		{sentence, "the! old cat slept/sleep here.", -51 / 5},
		{sentence, "the! old Cat/cat sleeps/sleep here.", -51 / 5},
		// No other word stands for a grammatical one: both are missed, but their lemmas differ only once.
		{sentence, "a! old cat sleeps/sleep here.", TooDifferent},
		{sentence, "the! young dog sleeps/sleep here.", TooDifferent},
		{"NATO", "NATO", 0},
		{"12 NATO", "12 NATO", 0},
		{"12", "13", TooDifferent},
		{".", ".", TooDifferent}, // there is no word that could agree
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(std::string(c.Source) + " - " + c.Target);
		const CPlainStructure source(c.Source), target(c.Target);
		EXPECT_EQ(CLexicalStructureMatcher(source, target).Calculate().Units(), c.Quality);
		// Swapping source and target must not change the rating.
		EXPECT_EQ(CLexicalStructureMatcher(target, source).Calculate().Units(), c.Quality);
	}
}

TEST(LexicalStructureMatcher, ComparesPartsOfLongerTexts)
{
	// The text is "the old cat sleeps", so "old" lies at 4-7 and "cat" at 8-11. The stretch 4-11
	// therefore equals the whole target, and 4-4 is empty.
	const CPlainStructure source("the! old cat sleeps/sleep"), target("old cat");
	EXPECT_EQ(CLexicalStructureMatcher(source.Part(4, 11), target).Calculate(), CQuality());
	EXPECT_EQ(CLexicalStructureMatcher(source.Part(5, 11), target).Calculate(), ImpossibleQuality); // inside a word
	EXPECT_EQ(CLexicalStructureMatcher(source.Part(4, 4), target.Part(0, 0)).Calculate(), ImpossibleQuality);
}

} // namespace
