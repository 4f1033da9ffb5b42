/*
 * Checks the models for Roman numbers, addresses and list markers against short texts. Most tests
 * call AddSegments at one position and compare the listing of the structure afterwards. Where a
 * model has to replace or respect what is already there, the test first puts in words, spaces or
 * punctuators by hand with add, since no other model runs. An empty listing means that the model
 * found nothing.
 */
#include "lexical/models/EnumerationModel.h"
#include "lexical/models/NumberModel.h"
#include "lexical/models/PunctuatorModel.h"
#include "lexical/models/RomanNumberModel.h"
#include "lexical/models/URLModel.h"
#include "support/Languages.h"
#include "support/LexicalText.h"

struct CCase {
	std::u16string_view Text;
	std::string Segments;
};

// Begin and end are offsets in the text. The cast is needed because Structure is const through a
// const reference; it is allowed because the callers pass local texts that are not const
// themselves.
static void add(const CLexicalText& text, TLexicalSegmentKind kind, int begin, int end)
{
	const_cast<CLexicalStructure&>(text.Structure)
		.AddSegment(std::make_unique<CLexicalSegment>(kind, CLexicalText::Begin + begin, CLexicalText::Begin + end));
}

TEST(RomanNumberModel, KnowsSmallNumbers)
{
	for (const std::u16string_view number : {u"XIV", u"xiv", u"ХХ", u"Ⅳ", u"XIV-XV", u"IV/V", u"xxx"})
		EXPECT_TRUE(IsRomanNumber(number)) << Utf8Str(number);
	// The limit lies at 30: xxx passes above, XXXI does not, and mix would be 1009. Mixed case and
	// a range without its second number are refused too.
	for (const std::u16string_view other : {u"XXXI", u"MCMXC", u"Xiv", u"XIV-", u"-", u"", u"mix"})
		EXPECT_FALSE(IsRomanNumber(other)) << Utf8Str(other);

	const CLexicalTools tools(English);
	CRomanNumberModel model(tools.Context());
	// Small letters give a rare segment, as they may be a word. A hyphen with no number behind it
	// stays outside, so XIV- ends at 3, and a letter directly behind the number prevents it
	// altogether.
	const CCase cases[] = {
		{u"XIV ", "0-3 Number #RomanNumber"},
		{u"iv ", "0-2 Number #RomanNumber rare"},
		{u"XIV- ", "0-3 Number #RomanNumber"},
		{u"XIV-XV ", "0-6 Number #RomanNumber"},
		{u"XIVa ", ""},
	};
	for (const auto& [text, segments] : cases)
		EXPECT_EQ(CLexicalText(tools, text).Read({&model}).Segments(), segments) << Utf8Str(text);
}

TEST(URLModel, RecognizesAddresses)
{
	const CLexicalTools tools(English);
	CURLModel model(tools.Context());
	// The prefix has 7 characters, so the longest address has 7 + 1994 = 2001 and the other one
	// 2002, just past the limit.
	const std::u16string longest = u"http://" + std::u16string(1994, u'z'), tooLong = longest + u"z";
	// A full stop or comma that ends an address is left out: the first text has its full stop at
	// 22, where the segment ends. A drive letter depends on what follows, so C: is found before
	// drive but not before cat.
	const CCase cases[] = {
		{u"http://a.example/b?c=1. ", "0-22 Expression #URL"},
		{u"(www.cats.com) ", ""}, // brackets are no part of an address
		{u"www.cats.com ", "0-12 Expression #URL"},
		{u"me@cats.example ", "0-15 Expression #URL rare"},
		{u"me@cats.com ", "0-11 Expression #URL rare"},
		{u"john@example.com ", "0-16 Expression #URL rare"},
		{u"me@home ", "0-7 Expression #URL rare"},
		{u"*.txt ", "0-5 Expression #URL"},
		{u"/usr/lib ", "0-8 Expression #URL"},
		{u"report.doc, ", "0-10 Expression #URL"},
		{u"C: drive ", "0-2 Expression #URL rare"},
		{u"C: cat ", ""},
		{u"end.Start ", ""},
		{u"cat ", ""},
		{u"12/34.56 ", ""},
		{longest, "0-2001 Expression #URL"},
		{tooLong, ""},
	};
	for (const auto& [text, segments] : cases) {
		CLexicalText lexicalText(tools, text);
		model.AddSegments(CLexicalText::Begin, lexicalText.Structure);
		EXPECT_EQ(lexicalText.Segments(), segments) << Utf8Str(text);
	}

	// A sure one takes the place of the words in it.
	CLexicalText words(tools, u"http://cats ");
	add(words, TLexicalSegmentKind::Word, 0, 4);
	add(words, TLexicalSegmentKind::Word, 7, 11);
	model.AddSegments(CLexicalText::Begin, words.Structure);
	EXPECT_EQ(words.Segments(), "0-11 Expression #URL");

	// Brackets around it are not in it.
	for (const std::u16string_view text : {u"<http://cat.dog/x> ", u"<aa.bb.cc.dd.e.ff> "}) {
		CLexicalText bracketed(tools, text);
		// Both texts have their brackets at 0 and 17, so the same segments fit both. The address
		// spans 0-18 and removes the word at 16, while the two punctuators stay.
		add(bracketed, TLexicalSegmentKind::Punctuator, 0, 1);
		add(bracketed, TLexicalSegmentKind::Word, 16, 17);
		add(bracketed, TLexicalSegmentKind::Punctuator, 17, 18);
		model.AddSegments(CLexicalText::Begin, bracketed.Structure);
		EXPECT_EQ(bracketed.Segments(), "0-1 Punctuator, 0-18 Expression #URL, 17-18 Punctuator") << Utf8Str(text);
	}
}

TEST(EnumerationModel, FindsMarkersWhereListsAreLikely)
{
	const CLexicalTools tools(English);
	CEnumerationModel model(tools.Context());
	// The size of a number matters where it stands alone or first: 1999. is no marker, but 1.999.
	// is one. A row of bullets is a single marker together with the spaces between them.
	const CCase cases[] = {
		{u"1. Cats", "0-2 Enumeration #Enumeration"},
		{u"2.3.1. Cats", "0-6 Enumeration #Enumeration"},
		{u"1999. Cats", ""},
		{u"1.999. Cats", "0-6 Enumeration #Enumeration"},
		{u"(iv) cats", "0-4 Enumeration #Enumeration"},
		{u"a) cats", "0-2 Enumeration #Enumeration"},
		{u"[12] cats", "0-4 Enumeration #Enumeration"},
		{u"• • • cats", "0-5 Enumeration #Enumeration"},
		{u"*** cats", "0-3 Enumeration #Enumeration"},
		{u"o\tcats", "0-1 Enumeration #Enumeration"},
		{u"A. Cats", "0-2 Enumeration #Enumeration"},
		{u"cats", ""},
	};
	for (const auto& [text, segments] : cases) {
		CLexicalText lexicalText(tools, text);
		model.AddSegments(CLexicalText::Begin, lexicalText.Structure);
		EXPECT_EQ(lexicalText.Segments(), segments) << Utf8Str(text);
	}
}

TEST(EnumerationModel, IsCarefulInsideOfSentences)
{
	const CLexicalTools tools(English);
	CEnumerationModel model(tools.Context());
	const auto findMarker = [&](std::u16string_view text, int position) {
		CLexicalText lexicalText(tools, text);
		// The word and the space fill the stretch before the marker, so that the model finds it
		// inside a sentence and not at its begin.
		add(lexicalText, TLexicalSegmentKind::Word, 0, position - 1);
		add(lexicalText, TLexicalSegmentKind::Space, position - 1, position);
		model.AddSegments(CLexicalText::Begin + position, lexicalText.Structure);
		const auto& found = lexicalText.Structure.GetOutgoing(CLexicalText::Begin + position);
		return found.empty() ? 0 : found[0]->End - found[0]->Begin;
	};
	EXPECT_EQ(findMarker(u"cats 1. dogs", 5), 2);
	EXPECT_EQ(findMarker(u"cats 1. Dogs", 5), 0);
	// The bracket behind a closes the one before see, so it cannot belong to a marker. Without the
	// opening bracket, as in the next check, it can.
	EXPECT_EQ(findMarker(u"(see a) below", 5), 0);
	EXPECT_EQ(findMarker(u"see a) below", 4), 2);
	EXPECT_EQ(findMarker(u"cats * dogs", 5), 0);
	EXPECT_EQ(findMarker(u"cats • dogs", 5), 1);
}

TEST(EnumerationModel, TakesStretchesThatTheDocumentMarks)
{
	const CLexicalTools tools(English);
	CEnumerationModel model(tools.Context());
	CEngineTextWithFormatting text(u"Item 5 cats");
	// Item 5 is six characters long. The marked stretch becomes one marker, and the word put in at
	// 0-4 has to go.
	text.EnumerationRanges = {{0, 6}};
	CLexicalText lexicalText(tools, text);
	add(lexicalText, TLexicalSegmentKind::Word, 0, 4);
	model.AddSegments(CLexicalText::Begin, lexicalText.Structure);
	EXPECT_EQ(lexicalText.Segments(), "0-6 Enumeration #Enumeration");
}
