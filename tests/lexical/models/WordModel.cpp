/*
 * Checks the word model and the models that build on it or stand in for it: emergency readings,
 * initials, plural endings in brackets and footnote marks, and also the transliterator.
 * CWordModels ties the punctuator, word and emergency models to one set of tools, and First lists
 * what they find at the begin of a text. The tests of endings and footnotes read punctuators and
 * words first, as those models look at what stands before them.
 */
#include "lexical/models/WordModel.h"
#include "support/Languages.h"

#include "base/ObjectRegistry.h"
#include "lexical/models/EmergencyModel.h"
#include "lexical/models/FootnoteModel.h"
#include "lexical/models/InitialsModel.h"
#include "lexical/models/PluralFormInBracketsModel.h"
#include "lexical/models/PunctuatorModel.h"
#include "modules/transliteration/MorphoTransliterator.h"
#include "support/LexicalText.h"

// The segments that begin at the begin of a text.
static std::string first(const CLexicalText& text)
{
	std::string segments;
	for (const CLexicalSegment* segment : text.Structure.GetOutgoing(CLexicalText::Begin))
		segments += (segments.empty() ? "" : ", ") + CLexicalText::Text(*segment);
	return segments;
}

class CWordModels {
public:
	explicit CWordModels(std::uint16_t language,
	                     CLexicalTools::TDictionary dictionary = CLexicalTools::TDictionary::Sample)
		: Tools(language, dictionary),
		  Punctuators(Tools.Context()),
		  Words(Tools.Context(), true, dictionary == CLexicalTools::TDictionary::None, 0),
		  Emergency(Tools.Context(), Words, nullptr)
	{
	}

	// The order of these members matters, since they are initialized in it: the models take their
	// context from Tools, and Emergency is given Words.
	const CLexicalTools Tools;
	CPunctuatorModel Punctuators;
	CWordModel Words;
	CEmergencyModel Emergency;

	std::string First(std::u16string_view text)
	{
		return first(CLexicalText(Tools, text).Read({&Punctuators, &Words, &Emergency}));
	}
};

TEST(WordModel, FindsWordsByTheirForms)
{
	CWordModels english(English), russian(Russian);
	struct {
		// A reference, so that the const array still allows the call of First, which is not const.
		// The soft hyphen in the last Russian word counts as a character and makes its segment end
		// at 6, not 5.
		CWordModels& Models;
		std::u16string_view Text;
		std::string Segments;
	} const cases[] = {
		{english, u"cats ", "0-4 Word cat"},     {english, u"cats", "0-4 Word cat"},
		{english, u"[T]he cat", "0-5 Word the"}, {english, u"cats-----", "0-4 Word cat"},
		{russian, u"книги ", "0-5 Word книга"},  {russian, u"кни\u00ADгу ", "0-6 Word книга"},
	};
	for (const auto& [models, text, segments] : cases)
		EXPECT_EQ(models.First(text), segments) << Utf8Str(text);
}

TEST(EmergencyModel, CoversWhatNobodyKnows)
{
	CWordModels english(English);
	// Letters of the other alphabet give #ForeignWord, unless they merely look like the right
	// ones: the third text is still found as cat.
	struct {
		std::u16string_view Text;
		std::string Segments;
	} const cases[] = {
		{u"grobul ", "0-6 Emergency #UnknownWord"},
		{u"чужое ", "0-5 Emergency #ForeignWord"},
		{u"сat ", "0-3 Word cat"}, // with a Cyrillic letter
		{u"XTR ", "0-3 Acronym #Acronym"},
		{u"= ", "0-1 Emergency #Expression"},
	};
	for (const auto& [text, segments] : cases)
		EXPECT_EQ(english.First(text), segments) << Utf8Str(text);
}

TEST(EmergencyModel, ReadsForeignLetters)
{
	CWordModels russian(Russian);
	// Has to be switched on before the text is read. The word found this way is marked as spelled
	// incorrectly, although its lemma is the proper one.
	russian.Emergency.SetTransliterationEnabled(true);
	CLexicalText text(russian.Tools, u"kniga ");
	EXPECT_EQ(first(text.Read({&russian.Emergency})), "0-5 Word книга");
	EXPECT_TRUE(text.Structure.GetOutgoing(CLexicalText::Begin)[0]->IsSpelledIncorrectly);
}

TEST(MorphoTransliterator, TriesOnlyWhatCanBecomeAWord)
{
	const auto transliterator = CreateObject<Transliteration::IMorphoTransliterator>(u"Sembra.MorphoTransliterator");
	CArray<CUnicodeString> variants;
	// At most three variants are wanted. The second call finds two, and they replace the three of
	// the first.
	EXPECT_TRUE(transliterator->GetVariants(u"Nil", 3, variants));
	EXPECT_THAT(variants, testing::ElementsAre(u"Нил", u"Ниль", u"Нйл"));
	EXPECT_TRUE(transliterator->GetVariants(u"la", 3, variants));
	EXPECT_THAT(variants, testing::ElementsAre(u"ла", u"льа"));
	// No combination of the first letters helps with the last one.
	EXPECT_FALSE(transliterator->GetVariants(std::u16string(60, u'n') + u'é', 3, variants));
}

TEST(InitialsModel, FindsNames)
{
	const CLexicalTools tools(English);
	CInitialsModel model(tools.Context(), false);
	struct {
		std::u16string_view Text;
		std::string Segments;
	} const cases[] = {
		{u"J. R. Smith", "0-5 Initials #Acronym"},
		{u"J.-P. Smith", "0-5 Initials #Acronym"},
		{u"J.R.Smith", "0-4 Initials #Acronym"},
		{u"J. r. Smith", "0-2 Initials #Acronym"},
		{u"Jo. Smith", ""},
		{u"1.", ""},
	};
	for (const auto& [text, segments] : cases) {
		CLexicalText lexicalText(tools, text);
		model.AddSegments(CLexicalText::Begin, lexicalText.Structure);
		EXPECT_EQ(lexicalText.Segments(), segments) << Utf8Str(text);
	}
}

TEST(PluralFormInBracketsModel, ReadsTheWordWithItsEnding)
{
	CWordModels english(English);
	CPluralFormInBracketsModel endings(english.Tools.Context(), english.Words);
	const auto findEnding = [&](std::u16string_view text, int position) {
		CLexicalText lexicalText(english.Tools, text);
		lexicalText.Read({&english.Punctuators, &english.Words, &endings});
		std::string found;
		for (const CLexicalSegment* segment : lexicalText.Structure.GetOutgoing(CLexicalText::Begin + position)) {
			// The opening bracket begins here too, as a punctuator, so other kinds are skipped.
			// The segment starts at the bracket, yet its text is the whole word: cat(s) gives cats
			// at 4.
			if (segment->Kind == TLexicalSegmentKind::Word)
				found += Utf8Str(segment->Text) + (segment->IsRare ? " rare" : "");
		}
		return found;
	};
	EXPECT_EQ(findEnding(u"cat(s) ", 4), "cats");
	// A space before the bracket makes the reading rare. Mismatched brackets and a capital ending,
	// further below, give none.
	EXPECT_EQ(findEnding(u"cat (s) ", 5), "cats rare");
	EXPECT_EQ(findEnding(u"cat(-s) ", 4), "cats");
	EXPECT_EQ(findEnding(u"cat(s] ", 4), "");
	EXPECT_EQ(findEnding(u"cat(S) ", 4), "");
}

TEST(FootnoteModel, FindsMarksBehindWords)
{
	CWordModels english(English);
	CFootnoteModel footnotes(english.Tools.Context());
	const auto findFootnote = [&](const CEngineTextWithFormatting& text, int position) {
		CLexicalText lexicalText(english.Tools, text);
		lexicalText.Read({&english.Punctuators, &english.Words, &footnotes});
		// Stays 0 when no footnote begins at the position, as with seven asterisks or behind a
		// comma.
		int length = 0;
		for (const CLexicalSegment* segment : lexicalText.Structure.GetOutgoing(CLexicalText::Begin + position)) {
			if (segment->Kind == TLexicalSegmentKind::Footnote)
				length = segment->End - segment->Begin;
		}
		return length;
	};
	EXPECT_EQ(findFootnote(CEngineTextWithFormatting(u"cat** "), 3), 2);
	EXPECT_EQ(findFootnote(CEngineTextWithFormatting(u"cat******* "), 3), 0);
	EXPECT_EQ(findFootnote(CEngineTextWithFormatting(u"cat,* "), 4), 0);

	CEngineTextWithFormatting raised(u"cat12 ");
	raised.Styles = {{0, 0, 0}, {0x10, 0, 0}};
	// The digits at 3 and 4 take the second style, which makes them a mark of length 2 instead of
	// a part of the word.
	raised.CharacterStyles = {0, 0, 0, 1, 1, 0};
	EXPECT_EQ(findFootnote(raised, 3), 2);
}
