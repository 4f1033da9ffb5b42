/*
 * Checks where a splitter cuts a document, with the cut offsets written as a string. Paragraph
 * ends are preferred, long paragraphs are cut at borders in their text, and tables stay in pieces
 * as large as the step allows. In the cases below a fragment that is cut off has at least one
 * step, and plain text without a better border is cut after two. A rest that is too short joins
 * the fragment before it.
 */
#include "sembra/TextDocumentSplitter.h"

#include "text/DocumentView.h"

using namespace Text;
using SembraEngine::ITextDocumentSplitter;

namespace {

// Initialized before the tests run, so the module is loaded by the time split creates its first
// splitter; the comma operator supplies the value.
const bool isEngineLoaded = (LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"))), true);

std::string split(const CPtr<ITextDocument>& document, int size = ITextDocumentSplitter::DefaultSize, int end = -1)
{
	const auto splitter = CreateObject<ITextDocumentSplitter>(u"SembraEngine.TextDocumentSplitter");
	splitter->SetDocument(document);
	std::string cuts;
	for (const CPtr<ITextPosition>& cut :
	     splitter->Split(*document->GetBegin(), *document->GetPosition(end == -1 ? document->GetLength() : end), size))
		cuts += std::to_string(cut->GetOffset()) + " ";
	return cuts;
}

// A text of so many characters, its separator included.
std::u16string paragraph(int length, std::u16string_view word = u"x")
{
	std::u16string text;
	while (static_cast<int>(text.size()) < length - 1)
		text += word;
	// Trims the last repetition to the exact length; a length of 1 leaves just the separator. The
	// length must be at least 1 and the word not empty.
	text.resize(length - 1);
	return text + u'|';
}

} // namespace

TEST(TextDocumentSplitter, CutsBehindParagraphs)
{
	struct CCase {
		std::vector<int> Paragraphs;
		int Size;
		std::string Cuts;
	};
	// A size of -1 selects the default step. With 1500, 1500 and 2000 the end at 1500 comes too
	// early, so the cut is at 3000; a rest of 2000 may stand alone, one of 1001 may not.
	const CCase cases[] = {
		{{4000}, -1, ""},
		{{1500, 1500, 1001}, -1, ""}, // the rest would be too short
		{{1500, 1500, 2000}, -1, "3000 "},
		{std::vector<int>(10, 1000), -1, "2000 4000 6000 8000 "},
		{std::vector<int>(10, 1000), 500, "1000 2000 3000 4000 5000 6000 7000 8000 9000 "},
		{std::vector<int>(10, 1000), 0x3FFFFFFF, ""},
		{{1, 1, 1, 1, 1}, 1, "1 2 3 4 "},
	};
	for (const CCase& testCase : cases) {
		std::u16string text;
		for (const int length : testCase.Paragraphs)
			text += paragraph(length);
		EXPECT_EQ(split(MakeDocument(text), testCase.Size), testCase.Cuts);
	}
}

TEST(TextDocumentSplitter, CutsLongParagraphsWhereTheirTextAllowsIt)
{
	EXPECT_EQ(split(MakeDocument(paragraph(10000))), "4000 8000 ");
	EXPECT_EQ(split(MakeDocument(paragraph(10000, u"word "))), "4000 8000 ");
	EXPECT_EQ(split(MakeDocument(paragraph(10000, u"1234567 "))), "4000 8000 ");
	// The full stops end at 18, 37, 56 and 75. The first is less than a step away, and 37 wins
	// over the comma that ends at 29.
	EXPECT_EQ(split(MakeDocument(paragraph(100, u"words and, more... ")), 20), "37 75 ");
	EXPECT_EQ(split(MakeDocument(paragraph(100, u"more and more; ")), 20), "29 59 ");
	// A run of separators stays whole unless it goes on and on.
	EXPECT_EQ(split(MakeDocument(std::u16string(3990, u'x') + std::u16string(20, u'.') + paragraph(3000))), "4010 ");
	// The cut due at 4000 falls into a run of commas, which is followed for 100 characters and
	// then cut all the same.
	EXPECT_EQ(split(MakeDocument(paragraph(12000, u","))), "4100 8200 ");
	EXPECT_EQ(split(MakeDocument(paragraph(12000, u"\n"))), "4100 8200 ");
	// The range ends in the midst of a step: a short rest joins the fragment before it.
	EXPECT_EQ(split(MakeDocument(paragraph(10000)), -1, 8100), "4000 ");

	const CPtr<ITextDocument> document = MakeDocument(paragraph(100, u"word ") + paragraph(100));
	document->SetIntegerAttribute(TextAttributes::UntranslatableText, 1, *document->GetPosition(30),
	                              *document->GetPosition(53));
	// Two steps end at 40, inside the marked range, so the cut moves to its end, 53. From there
	// the last blank within two steps ends at 90.
	EXPECT_EQ(split(document, 20), "53 90 140 180 ");
	document->SetIntegerAttribute(TextAttributes::UntranslatableText, 1, *document->GetPosition(30),
	                              *document->GetPosition(120));
	// The paragraph end at 100 is a cut although the marked range goes on to 120.
	EXPECT_EQ(split(document, 20), "100 140 180 ");
}

TEST(TextDocumentSplitter, KeepsTablesRowsAndCellsWhole)
{
	const CPtr<ITextDocument> document = MakeDocument(paragraph(15));
	const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
	// Two columns and three rows: once filled, a cell has 5 characters, a row 10 and the table 30.
	table->SetSize(2, 3);
	document->GetRootBlock()->AppendChild(*table);
	const CPtr<ITextPosition> end = document->GetEnd();
	document->ReplaceText(*end, *end, MakeDocument(paragraph(15))->GetPiece(0, 15));
	// Goes from the last cell to the first, so that no insertion moves a cell that is still to be
	// filled.
	for (int cell = 5; cell >= 0; --cell) {
		const CPtr<ITextPosition> begin = document->GetPosition(15 + cell);
		document->ReplaceText(*begin, *begin, std::u16string(4, u'c'));
	}
	EXPECT_EQ(split(document, 15), "15 45 ");            // the table has 30 characters
	EXPECT_EQ(split(document, 10), "15 25 45 ");         // its rows have 10; then the rest of it is short enough
	EXPECT_EQ(split(document, 5), "10 15 25 35 45 55 "); // a row is just as long as a step
	// A row of 10 is longer than two steps of 4, so it is cut into its cells of 5.
	EXPECT_EQ(split(document, 4), "8 15 20 25 30 35 40 45 53 ");
}

TEST(TextDocumentSplitter, RefusesWhatItCannotSplit)
{
	const auto splitter = CreateObject<ITextDocumentSplitter>(u"SembraEngine.TextDocumentSplitter");
	const CPtr<ITextDocument> document = MakeDocument(u"a|"), other = MakeDocument(u"b|");
	EXPECT_THROW(splitter->Split(*document->GetBegin(), *document->GetEnd(), 1), CInternalException);
	EXPECT_THROW(splitter->SetDocument(nullptr), CInternalException);
	splitter->SetDocument(document);
	// A splitter takes one document only, and refuses even the same one a second time.
	EXPECT_THROW(splitter->SetDocument(document), CInternalException);
	EXPECT_THROW(splitter->Split(*document->GetBegin(), *other->GetEnd(), 1), CInternalException);
	EXPECT_THROW(splitter->Split(*document->GetBegin(), *document->GetEnd(), 0), CInternalException);
}
