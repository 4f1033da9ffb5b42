// Debug markup through the engine, as a host sees it.

#include "lexical/markup/DebugMarkupParser.h"
#include "support/TreeEngine.h"

#include <set>

namespace {

class Markup : public testing::Test {
protected:
	CTreeEngine engine;

	// Covers the engine of the fixture. Engines that a test makes for itself get the same setting
	// in describe().
	Markup() { engine.Parameters.IsDebugMarkupText = true; }

	// Without the blanks between columns; those before a word tell its depth.
	static std::string describe(CTreeEngine& analyser, std::string_view text)
	{
		analyser.Parameters.IsDebugMarkupText = true;
		std::string trees;
		for (const char character : analyser.Describe(text)) {
			const std::size_t last = trees.find_last_not_of(' ');
			// A blank is kept if it is the first after another character, or if nothing but blanks
			// has followed the last tab. So "\t    garden   Inside" becomes "\t    garden Inside",
			// with the four blanks of its depth intact.
			if (character != ' ' || trees.back() != ' ' || trees[last] == '\t')
				trees += character;
		}
		return trees;
	}
	std::string describe(std::string_view text) { return describe(engine, text); }
};

} // namespace

TEST_F(Markup, ForcesWhatTheEngineWouldNotChoose)
{
	constexpr std::string_view garden = "The girl reads a book in the garden.";
	// The four blanks are part of the check: they place the garden below the book and not directly
	// below the verb.
	constexpr std::string_view gardenOfBook = "\t    garden Inside Inside Garden\n";
	constexpr std::string_view mother = "Мать видит дочь.";
	// Line must be missing from the tree of the plain text and present in that of the marked one,
	// which shows that the markup made the difference. Marked texts begin with "#". A word gets a
	// number by "|1|", and "1:" before another word makes the numbered one its parent, while "@1"
	// makes it what a pronoun refers to.
	const struct {
		std::string_view Plain, Marked, Line;
		std::uint16_t Language = English;
	} cases[] = {
		// Parents and brackets
		{garden, "#The girl reads a book|1| in the 1: garden.", gardenOfBook},
		{garden, "#The girl reads [a book [in the garden]].", gardenOfBook},
		// A class
		{"The girl sees the bank.", "#The girl sees the bank\"bank/Riverside\".", "bank Object Object Riverside\n"},
		// Slots and grammemes, where the forms of the words leave it open who sees whom
		{mother, "#$Object: Мать видит дочь.", "дочь Subject Agent", Russian},
		{mother, "#Мать видит Agent: дочь.", "дочь Subject Agent", Russian},
		{mother, "#Мать<Accusative> видит дочь.", "дочь Subject Agent", Russian},
		// References
		{"The woman sees the girl. She sleeps.", "#The woman sees the girl|1|. She@1 sleeps.",
	     "She of sleeps -> girl in an earlier sentence"},
		{"The woman sees the girl, and she sleeps.", "#The woman sees the girl|1|, and she@1 sleeps.",
	     "she of sleeps -> girl of sees"},
		{"The book in the garden which is old lies on the table.",
	     "#The book|1| in the garden which@1 is old lies on the table.", "which of old -> book of lies (controlled)"},
	};
	for (const auto& one : cases) {
		using namespace testing;
		// The language is fixed when an engine is made, so each case has its own.
		CTreeEngine ofLanguage(one.Language);
		EXPECT_THAT(describe(ofLanguage, one.Plain), Not(HasSubstr(one.Line))) << one.Plain;
		// An emergency tree might contain the line by chance, so it does not count as obeying the
		// markup.
		EXPECT_THAT(describe(ofLanguage, one.Marked), AllOf(HasSubstr(one.Line), Not(HasSubstr("emergency"))))
			<< one.Marked;
	}

	// Several children of one word may share a bracket, unless the options say otherwise.
	constexpr std::string_view oneBracket = "#The girl reads [a book in the garden].";
	// The book and the garden are both children of "reads" here, so one bracket around them leaves
	// the plain tree as it is.
	EXPECT_EQ(describe(oneBracket), describe(garden));
	// Under this option the bracket has to hold a single phrase, and the garden must go below the
	// book.
	CTreeEngine strict(English, "[PreciseAnalysis]\nDoRegardBracketsStrictly=1");
	EXPECT_THAT(describe(strict, oneBracket), testing::HasSubstr(gardenOfBook));
}

TEST_F(Markup, ThatNoTreeFitsLeavesAnEmergencyTree)
{
	// Each text asks for something that its words can't give, such as a plural "girl" or a cat of
	// the class Dog. The request still succeeds, with a tree that says what it is.
	for (const std::string_view text : {"#The $Object: girl reads a book.", "#The Object: girl reads a book.",
	                                    "#The girl<Plural> reads a book.", "#The girl|1| reads her#1 book.",
	                                    "#The cat<Plural> sleep.", "#The cat\"dog/Dog\" sleeps."})
		EXPECT_THAT(describe(text), testing::HasSubstr("an emergency tree")) << text;
}

TEST_F(Markup, ChangesNothingWhereItAgrees)
{
	// The markup spells out what the engine would choose anyway, so both trees must be equal to
	// the last character. A quotation mark of the text itself is written as "#\"", since a bare
	// one begins the name of a class.
	const std::pair<std::string_view, std::string_view> cases[] = {
		{"The girl reads a book.",
	     "#[[1: The ($Subject, Agent, 2): girl\"girl/Girl\"<Singular>|1|] reads|2| [a $Object: {book}]]."},
		{"The boy wants to read the book.", "#The boy wants [to $Infinitive: read [the Object: book]]."},
		{"The cat (an animal) sleeps.", "#The cat|1| ($Remark, 1): {{(an animal)}} sleeps."},
		{"The girl reads \"the book\".", "#The girl reads #\"the $Object: book#\"."},
		{"Dr. Brown came at 9:30. He saw the teacher.", "#{Dr.} Brown|1| came at Time: {9:30}. He@1 saw the teacher."},
	};
	for (const auto& [plain, marked] : cases)
		EXPECT_EQ(describe(marked), describe(plain)) << marked;
}

TEST_F(Markup, LeavesResultsWhereTheyStandInTheDocument)
{
	const std::string text = "#The $Subject: cat|1| sleeps. [The girl\"girl/Girl\"] sees it@1.";
	// Positions have to be right both with the default kind of result and with a purely syntactic
	// one.
	for (const TAnalysisResultKind kind : {AnalysisParameters().ResultKind, TAnalysisResultKind::BestSyntacticTree}) {
		engine.Parameters.ResultKind = kind;
		const CAnalysisResults results = engine.Analyze(text);
		ASSERT_EQ(results.size(), 2);
		// Offsets count the markup too: the first sentence begins after the "#", the second after
		// its opening bracket.
		EXPECT_EQ(results[0].BeginPosition->GetOffset(), 1);
		EXPECT_EQ(results[1].BeginPosition->GetOffset(), text.find("The girl"));
		EXPECT_EQ(Utf8Str(results[1].Sentence->GetText()), "The girl\"girl/Girl\"] sees it@1.");
		std::set<std::string> inDocument, inSentence;
		for (const AnalysisResultItem& result : results) {
			const ISemanticSentence& sentence = *result.Sentence;
			for (int i = 0; i < sentence.GetCoresCount(); ++i) {
				const ISemanticCore& core = sentence.GetCore(i);
				// Positions of a core count from the beginning of its sentence. Adding the offset
				// of the sentence gives the place in the document, and cutting both texts there
				// must yield the same words. The text is plain ASCII, so offsets into the string
				// and into its UTF-16 form are the same.
				const int begin = core.GetBeginPosition(), length = core.GetEndPosition() - begin;
				if (begin < 0)
					continue; // no word
				inDocument.insert(text.substr(result.BeginPosition->GetOffset() + begin, length));
				inSentence.insert(Utf8Str(sentence.GetText().substr(begin, length)));
			}
		}
		EXPECT_THAT(inDocument, testing::IsSupersetOf({"cat", "sleeps", "girl", "sees", "it"}));
		EXPECT_EQ(inSentence, inDocument);
	}
}

TEST_F(Markup, WithAMistakeFailsTheRequestAndNotTheEngine)
{
	// The length is twice the depth plus 16: a depth of 10,000 gives 20,016 characters, and one of
	// 1,900 gives 3,816.
	const auto nested = [](int depth) {
		return "#" + std::string(depth, '[') + "The cat" + std::string(depth, ']') + " sleeps.";
	};
	EXPECT_THAT(
		[&] { engine.Analyze("#The [cat sleeps."); },
		testing::ThrowsMessage<CException>("There are unclosed brackets in position 18")); // the paragraph's end
	// So long a text is cut into fragments, and the markup of each must be complete.
	EXPECT_THROW(engine.Analyze(nested(10'000)), CParserException);
	// This one is still short enough to stay whole, so its brackets find their partners.
	EXPECT_NO_THROW(engine.Analyze(nested(1'900)));
	// The same engine has thrown twice by now and must still work as before.
	EXPECT_EQ(describe("#[The cat] sleeps."), describe("The cat sleeps."));
}
