/*
 * Compiles two small bracketed constructions, checks the state automata made from content
 * patterns, and then the text they leave in the log. The fixture fills a description and compiles
 * it in its constructor, and the tests reach the compiled objects by number through Get. A set of
 * states is a 64-bit mask with bit n for state n, and a step turns one mask into the next by the
 * transitions of a symbol. Numbers follow the order of the Add calls, so reordering the fixture
 * breaks the expectations.
 */
#include "dictionary/expressions/BracketedConstruction.h"

#include "dictionary/file/ObjectLog.h"
#include "support/CompiledDictionary.h"
#include "support/LogText.h"

namespace {

// A sentence, and a quotation that may stand in it or in another one.
class BracketedConstruction : public testing::Test {
protected:
	DictionaryWriter::CDictionary description{1033};
	// Optional because the dictionary can't be built until the constructor has filled the
	// description.
	std::optional<CCompiledDictionary> dictionary;

	BracketedConstruction()
	{
		// The order decides the bits the tests pass to GetPunctuatorStates: Comma is 1 << 0 and
		// Stop is 1 << 1.
		for (const char16_t* const name : {u"Comma", u"Stop", u"Quote"})
			description.Punctuators.Add({.Name = name});
		const DictionaryWriter::CLexemeDescription& lexeme = description.Lexemes.Add({.Lemma = u"#Sentence"});
		description.BracketedConstructions.Add({.Name = u"Sentence",
		                                        .Content = u"Word (Comma? Word)* Quotation?",
		                                        .RightBracket = u"Stop",
		                                        .Lexeme = &lexeme,
		                                        .Capitalization = SembraEngine::TC_FirstCap,
		                                        .IsMainSentence = true});
		// Added second, so its number is 1. It names itself in its content, which makes it a
		// parent of itself as well as a child of Sentence.
		description.BracketedConstructions.Add({.Name = u"Quotation",
		                                        .Content = u"[Word Comma Quotation]+",
		                                        .LeftBracket = u"Quote",
		                                        .RightBracket = u"Quote",
		                                        .BracketVariants = {{u"«", u"»"}, {u"“", u"”"}},
		                                        .RightBracketCanBeShared = true,
		                                        .PunctuatorsMovedUnderRightBracket = {u"Stop"},
		                                        .MaxWordCount = 50,
		                                        .Quality = CQuality(-512)});
		dictionary.emplace(description);
	}

	const CBracketedConstruction& Get(int number) const { return *(*dictionary)->BracketedConstructions()[number]; }
};

// The automaton accepts what the pattern describes, read in either direction.
TEST_F(BracketedConstruction, ReadsItsContent)
{
	const CBracketedConstruction& sentence = Get(0);
	// The start is state 0 and each place in the pattern has its own state: 1 for the first Word,
	// 2 for Comma, 3 for the repeated Word, 4 for Quotation. Stop has no place there, being the
	// right bracket and not content.
	const std::map<char, CConstructionTransitions> symbols = {
		{'w', sentence.GetNormalLexemesTransitions()},
		{',', sentence.GetPunctuatorStates(1 << 0)},
		{'.', sentence.GetPunctuatorStates(1 << 1)},
		{'?', sentence.GetPunctuatorStates(1 << 0 | 1 << 1)}, // a comma or a stop
		{'q', sentence.GetEmbeddedConstructionStates(1)},
	};
	// "w," goes from state 0 to 1 to 2 and is refused, as the final states are 1, 3 and 4. "w?w"
	// passes because one member of the punctuator set, the comma, fits.
	const struct {
		std::string_view Text;
		bool IsAccepted;
	} cases[] = {{"w", true},   {"ww,wq", true}, {"w?w", true},  {"", false},
	             {",w", false}, {"w,", false},   {"wqw", false}, {"w.", false}};
	for (const auto& [text, isAccepted] : cases) {
		TConstructionStates states = sentence.GetInitialStates();
		for (const char symbol : text)
			states = sentence.StepForward(states, symbols.at(symbol));
		EXPECT_EQ((states & sentence.GetFinalStates()) != 0, isAccepted) << text;
		// The same text read from its end must lead from the final states back to the initial one.
		// For the empty text no step is made, and state 0 isn't final.
		states = sentence.GetFinalStates();
		// The index is unsigned, so it is decremented inside the condition; a test for i >= 0
		// would never fail.
		for (std::size_t i = text.size(); i-- > 0;)
			states = sentence.StepBackward(states, symbols.at(text[i]));
		EXPECT_EQ((states & sentence.GetInitialStates()) != 0, isAccepted) << text << ", backwards";
	}
	EXPECT_EQ(sentence.GetPunctuatorStates(0), CConstructionTransitions());
	EXPECT_EQ(sentence.UniteNextStates(0), 0u);
}

// States 0 and 63 are the ends of their word.
TEST(BracketedConstructionStates, UniteTheRowsOfTheirMembers)
{
	DictionaryWriter::CDictionary description(1033);
	std::u16string content;
	// 63 words and the start state give 64 states, which fill the mask to its last bit.
	for (int i = 0; i < 63; ++i)
		content += u"Word ";
	description.BracketedConstructions.Add({.Name = u"Long", .Content = content});
	const CCompiledDictionary dictionary(description);
	const CBracketedConstruction& construction = *dictionary->BracketedConstructions()[0];
	// The one must be 64 bits wide before the shift, as an int can't be shifted by 63.
	constexpr TConstructionStates ends = 1 | std::uint64_t{1} << 63;
	// State 63 has no successor and state 0 no predecessor, so one row is left in each union:
	// state 1 forwards, state 62 backwards.
	EXPECT_EQ(construction.UniteNextStates(ends), 1u << 1);
	EXPECT_EQ(construction.UnitePrevStates(ends), std::uint64_t{1} << 62);
}

TEST_F(BracketedConstruction, IsWrittenToTheLog)
{
	const auto write = [this](int number) {
		return WriteToLog([&](CXmlLog& log) { WriteBracketedConstruction(log, &Get(number)); }).Summary();
	};
	// Sentence has no left bracket and no variants, and the log leaves both out, while empty lists
	// are still written with an empty value. TarvikID is read from the debug information instead
	// of being spelled out here.
	EXPECT_EQ(
		write(0),
		"BracketedConstruction[Sentence] { Look in Tarvik=Sentence; Sentence=#Sentence; IsMainSentence=yes; "
		"IsAllowedWithNormalLexeme=no; IsStartParagraph=no; IsEndParagraph=no; ShouldUseInSynthesis=no; "
		"Quality=0.0; Capitalization=FirstCap; LeftBracketCanBeShared=false; RightBracket=Stop; "
		"RightBracketCanBeShared=false; PunctuatorsMovedUnderRightBracket=; LeftAbsorbedPunctuators=; "
		"RightAbsorbedPunctuators=; InitialStates=0; FinalStates=1, 3, 4; "
		"NormalLexemesTransitions.PrevStates=0, 1, 2, 3; NormalLexemesTransitions.NextStates=1, 3; "
		"EmbeddedBCInputStates=1, 3; ParentModels=; Children[EmbeddedModels] { BracketedConstruction=Quotation }; "
		"LeftAbsorbingPunctuators=; RightAbsorbingPunctuators=; TarvikID=" +
			std::to_string(GetDebugInfoOf(&Get(0)).TarvikId()) + "; ThisID=0 }");
	const std::string quotation = write(1);
	EXPECT_THAT(quotation,
	            testing::HasSubstr("LeftBracket=Quote; LeftBracketCanBeShared=false; RightBracket=Quote; "
	                               "RightBracketCanBeShared=true; PunctuatorsMovedUnderRightBracket=Stop; "
	                               "BracketVariants { Size=2; BracketPair { LeftBracket=«; RightBracket=» }; "
	                               "BracketPair { LeftBracket=“; RightBracket=” } }"));
	EXPECT_THAT(quotation, testing::HasSubstr("ParentModels=0, 1;"));
}

TEST_F(BracketedConstruction, LogsOfSetsAndReferences)
{
	const CLogElement root = WriteToLog([this](CXmlLog& log) {
		log.OpenNode(u"Root");
		WriteNumberSetAttribute(log, 1 | std::uint64_t{1} << 63);
		WriteNumberSetAttribute(log, 0, u"None");
		WriteCapitalizationSetAttribute(log, {SembraEngine::TC_Normal, SembraEngine::TC_AllCaps}, u"Capitals");
		WriteBracketedConstructionByIndex(log, 1, **dictionary, u"Construction");
		// An index of -1 means no construction and leaves the attribute empty.
		WriteBracketedConstructionByIndex(log, -1, **dictionary, u"Missing");
		log.CloseNode();
	});
	EXPECT_EQ(root.Summary(),
	          "Root { Elements=0, 63; None=; Capitals=Normal, AllCaps; Construction=Quotation; Missing= }");
}

} // namespace
