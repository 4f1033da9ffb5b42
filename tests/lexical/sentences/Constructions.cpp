/*
 * Runs CBracketedConstructionsFinder over short texts with a toy dictionary and checks which
 * sentences and phrases it builds. A test may edit the fixture's description until the first Find
 * compiles it; each Find then makes a new lexical structure from its text and lets the finder work
 * on that. Expected texts carry marks, curly for main sentences and angled for other phrases,
 * which are removed for the input and must come back in the same places. Markup, statistics and
 * the filtering flag go into the context anew with each Find, so they may change between texts.
 */
#include "context/EngineStatistics.h"
#include "context/TextMarkup.h"
#include "lexical/sentences/BracketedConstructionsFinder.h"
#include "support/CompiledDictionary.h"
#include "support/MarkedText.h"
#include "support/PlainText.h"

namespace {

using DictionaryWriter::CBracketedConstructionDescription;

// A small language whose constructions a test may change. Quotation marks are one punctuator, whatever they look like.
class Constructions : public testing::Test {
protected:
	DictionaryWriter::CDictionary description{1033};
	// Add stores the address of this lexeme and the initializers below call Add, so it has to be
	// declared ahead of them.
	const DictionaryWriter::CLexemeDescription& lexeme = description.Lexemes.Add({.Lemma = u"#Phrase"});
	// Tests edit this through the reference after further Adds, which relies on the container
	// keeping its elements in place.
	CBracketedConstructionDescription& sentence = Add({.Name = u"Sentence",
	                                                   .Content = u"[Word Comma Quotation]+",
	                                                   .RightBracket = u"Stop",
	                                                   .Capitalization = SembraEngine::TC_FirstCap,
	                                                   .IsMainSentence = true});
	// The twin of Sentence for text that runs out without a full stop: its right bracket is the
	// virtual End.
	CBracketedConstructionDescription& openSentence = Add({.Name = u"OpenSentence",
	                                                       .Content = u"[Word Comma Quotation]+",
	                                                       .RightBracket = u"End",
	                                                       .Capitalization = SembraEngine::TC_FirstCap,
	                                                       .IsMainSentence = true});
	// Both brackets are the same punctuator, so the variants decide what pairs: « with », and a
	// straight mark with another straight one.
	CBracketedConstructionDescription& quotation = Add({.Name = u"Quotation",
	                                                    .Content = u"[Word Comma Quotation]+",
	                                                    .LeftBracket = u"Quote",
	                                                    .RightBracket = u"Quote",
	                                                    .BracketVariants = {{u"«", u"»"}, {u"\"", u"\""}}});
	CTextMarkup markup;
	CEngineStatistics statistics;
	bool isChainFilteringOn = false;

	Constructions()
	{
		// The member initializers have already added constructions that refer to Stop, Comma,
		// Quote and End by name, so these must be here before Find compiles the description.
		DictionaryWriter::CPunctuators& punctuators = description.Punctuators;
		description.Header.EmptyPunctuator = punctuators.Add({.Name = u"Blank", .IsVirtual = true}).Number;
		description.Header.SentenceEndPunctuator = punctuators.Add({.Name = u"End", .IsVirtual = true}).Number;
		punctuators.Add({.Name = u"Stop", .Forms = {u"."}});
		punctuators.Add({.Name = u"Comma", .Forms = {u","}});
		punctuators.Add({.Name = u"Quote", .Forms = {u"«", u"»", u"\""}});
	}

	CBracketedConstructionDescription& Add(CBracketedConstructionDescription construction)
	{
		construction.Lexeme = &lexeme;
		return description.BracketedConstructions.Add(std::move(construction));
	}

	// The first text ends the description.
	CLexicalStructure& Find(std::u16string_view text)
	{
		if (!dictionary)
			dictionary.emplace(description);
		// This destroys the previous text with its structure: references from an earlier Find or
		// getSentence dangle from here on.
		plainText.emplace(text, &**dictionary);
		const CSentenceFindingContext context = {.Structure = plainText->Structure,
		                                         .Markup = markup,
		                                         .Dictionary = &**dictionary,
		                                         .IsChainFilteringOn = isChainFilteringOn,
		                                         .Statistics = &statistics};
		CBracketedConstructionsFinder(context).FindBrackets();
		return plainText->Structure;
	}
	void ExpectPhrases(std::initializer_list<std::u16string_view> texts)
	{
		for (const std::u16string_view marked : texts)
			EXPECT_EQ(MarkPhrases(Find(RemoveMarks(marked))), Utf8Str(marked));
	}

private:
	// Declared before plainText, which is given a pointer into it and so has to be destroyed
	// first.
	std::optional<CCompiledDictionary> dictionary;
	std::optional<CPlainText> plainText;
};

// Counts main sentences from 0 by where they begin, nested ones included. The decrement runs only
// for main sentences, since && stops at the flag: with number 1, the first compares 1 with 0 and
// leaves 0, and the second matches. Asking for more than there are throws.
const CLexicalSegment& getSentence(const CLexicalStructure& structure, int number)
{
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->IsMainSentence && number-- == 0)
				return *segment;
		}
	}
	throw std::out_of_range("no such sentence");
}

TEST_F(Constructions, PairTheirBrackets)
{
	// In the last text « meets only a straight mark, which is no variant, so no phrase is marked
	// inside.
	ExpectPhrases({
		u"{The <\"a\"> b <\"c\"> d.}",
		u"{The <«a <«b»> c»> d.}",
		u"{The «a\" b.}",
	});
}

TEST_F(Constructions, ShareBrackets)
{
	// In the first text one » closes both quotations. In the second, one « opens the Name `«a,` as
	// well as the quotation, whose content may begin with a Name.
	quotation.RightBracketCanBeShared = true;
	quotation.LeftBracketCanBeShared = true;
	quotation.Content = u"Name? [Word Quotation]+";
	Add({.Name = u"Name", .Content = u"Word", .LeftBracket = u"Quote", .RightBracket = u"Comma"})
		.LeftBracketCanBeShared = true;
	ExpectPhrases({u"{The <«a <«b»>>.}", u"{The <<«a,> b»>.}"});
}

TEST_F(Constructions, MayFillAllButTheBracketOfAnother)
{
	// Clause has no brackets, so its content alone bounds it: in `The a.` it covers the words and
	// leaves the stop to Sentence.
	Add({.Name = u"Clause", .Content = u"Word+"});
	sentence.Content = u"Clause (Comma Clause)*";
	ExpectPhrases({u"{<The a>.} {<The b>.}", u"{<The a>, <b>.} {<The c>.}"});
}

// The full stop of the sentence stands inside the quotation.
TEST_F(Constructions, TakePunctuatorsFromInside)
{
	// The stop is optional content of the quotation, and the moved punctuators let it end the
	// sentence as well, though » still follows.
	quotation.Content = u"[Word Quotation]+ Stop?";
	quotation.PunctuatorsMovedUnderRightBracket = {u"Stop"};
	sentence.Content = u"Word* Quotation?";
	ExpectPhrases({u"{The <«a.»>} {The b.}", u"{<«A.»>} {The b.}"});
}

// First everything must be as it should be; then small letters are forgiven, and in the end everything.
TEST_F(Constructions, ForgiveWhatADivisionNeeds)
{
	ExpectPhrases({u"{The a.} {The b}", u"{the a.} {the b.}", u"{The «a.} {The b.}"});

	// Belongs to the text of this Find, so it must be checked before the next Find below. A small
	// letter costs one QualityUnit but isn't rare; the quotation left open makes its sentence
	// rare.
	const CLexicalSegment& small = getSentence(Find(u"the a. The b."), 0);
	EXPECT_TRUE(small.IsSpelledIncorrectly);
	EXPECT_EQ(small.SpellingCorrectionCost, QualityUnit);
	EXPECT_FALSE(small.IsRare);
	EXPECT_TRUE(getSentence(Find(u"The «a."), 0).IsRare);

	// A line that ends inside is suspicious.
	EXPECT_EQ(getSentence(Find(u"The a\nb."), 0).SpellingCorrectionCost, QualityUnit);
}

// Only what can't be read is an emergency sentence, and it keeps the phrases that it has.
TEST_F(Constructions, GoOnBehindWhatTheyCannotRead)
{
	const std::u16string_view text = u"{The a.} {The » b <«c»> d.} {The <«e»>.} {The « f.} {The g}";
	ExpectPhrases({text, u"{The « a., b.} {The c.}"});
	const CLexicalStructure& structure = Find(RemoveMarks(text));
	// Counted from 0, sentences 1 and 3 hold the unpaired marks.
	for (int number = 0; number < 5; ++number)
		EXPECT_EQ(getSentence(structure, number).IsRare, number % 2 == 1) << number;

	CTextMarkup::CBrackets brackets;
	// These are positions in the structure, not offsets into the short text: counted from 100,
	// they span `a. The`, so the stop in between can't end the emergency sentence.
	brackets.push_back(std::make_unique<CTextMarkupBracket>(CTextMarkupBracket{.Begin = 106, .End = 112}));
	markup.Set({}, std::move(brackets), {});
	ExpectPhrases({u"{The » a. The b.} {The c.}"});
}

TEST_F(Constructions, EndAtALineUnlessItIsLong)
{
	// The unpaired » makes this an emergency sentence. With it, 74 words make 75 tokens and the
	// line break ends the sentence; 75 words make 76 and it runs on.
	const auto makeLine = [](int wordCount) {
		std::u16string text = u"»";
		for (int i = 0; i < wordCount; ++i)
			text += u" a";
		return text;
	};
	ExpectPhrases({u"{" + makeLine(74) + u"}\n{» b}", u"{" + makeLine(75) + u"\n» b}"});
}

TEST_F(Constructions, KeepWhatTheMarkupJoins)
{
	const std::u16string_view text = u"The a. The b.";
	CTextMarkup::CBrackets brackets;
	// Counted from 100, this reaches from `a` to `b` and covers the stop that would otherwise
	// divide the text.
	brackets.push_back(std::make_unique<CTextMarkupBracket>(CTextMarkupBracket{.Begin = 104, .End = 112}));
	markup.Set({}, std::move(brackets), {});
	EXPECT_EQ(MarkPhrases(Find(text)), "{The a. The b.}");
}

TEST_F(Constructions, GiveWayToSentencesInsideWhenVeryLong)
{
	Add({.Name = u"Speech",
	     .Content = u"Sentence+",
	     .IsMainSentence = true,
	     .IsStartParagraph = true,
	     .IsEndParagraph = true});
	const auto makeSentence = [](int wordCount) {
		std::u16string text = u"{The";
		for (int i = 1; i < wordCount; ++i)
			text += u" a";
		return text + u".}";
	};
	const std::u16string sentences = makeSentence(37) + u" " + makeSentence(38);
	ExpectPhrases({u"{" + sentences + u"}"});
	// With their two stops, 37 and 38 words make 77 tokens, and Speech gives way to its sentences;
	// 37 and 37 make 76, and it stays. Without filtering it stayed at 77 too.
	isChainFilteringOn = true;
	ExpectPhrases({sentences, u"{" + makeSentence(37) + u" " + makeSentence(37) + u"}"});
}

TEST_F(Constructions, AreCounted)
{
	statistics.IsOn = true;
	Find(u"the «a». The b.");
	EXPECT_EQ(statistics.GetOrAddNamedCounter(u"BracketsGLDFinalMainSentencesCount").Get(), 2);
	// The two sentences and the quotation; the small `the` accounts for the one bad capitalization
	// below.
	EXPECT_EQ(statistics.GetOrAddNamedCounter(u"BracketsGLDFinalArcsCount").Get(), 3);
	EXPECT_EQ(statistics.GetOrAddNamedCounter(u"BracketsGLDFinalBadCapitalizationArcsCount").Get(), 1);
}

} // namespace
