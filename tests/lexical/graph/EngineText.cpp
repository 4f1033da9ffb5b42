/*
 * Reads stretches of a sample document into an engine text, with its styles, ranges and
 * alternative texts, and checks what arrives. The texts then go through an archive and back,
 * whole, in part or with damaged bytes, and one is written to the log. Most comparisons use a
 * one-line description of the text, so a change in any printed field shows up in them. Each test
 * gets a fresh document from the fixture and may alter it.
 */
#include "lexical/graph/EngineTextWithFormatting.h"
#include "support/LogText.h"
#include "text/DocumentView.h"

#include <random>

using namespace Text;

namespace {

// Ends are exclusive, and each range is followed by a space, which is why expected strings have
// one even at the end of a list.
std::string describe(const CEngineTextWithFormatting::CRanges& ranges)
{
	std::string text;
	for (const auto& range : ranges)
		text += std::to_string(range.Begin) + "-" + std::to_string(range.End) + " ";
	return text;
}

std::string describe(const CEngineTextWithFormatting& text)
{
	// Style indexes are printed without separators, one digit per character, so this can be read
	// only while a text has no more than ten styles.
	std::string result = Utf8Str(text.Text) + " [";
	for (const std::int32_t style : text.CharacterStyles)
		result += std::to_string(style);
	for (const auto& style : text.Styles) {
		result +=
			" " + std::to_string(style.Flags) + "/" + std::to_string(style.Color) + "/" + std::to_string(style.Name);
	}
	result += "] enumerations " + describe(text.EnumerationRanges) + "links " + describe(text.LinkRanges) +
	          "transliterate " + describe(text.MarkedForTransliteration) + "keep " +
	          describe(text.MarkedToNotTranslate);
	for (const auto& alternative : text.AlternativeTexts) {
		result += Utf8Str(alternative.Text) + "@" + std::to_string(alternative.Begin) + "-" +
		          std::to_string(alternative.End) + " ";
	}
	return result + (text.IsImportedFromOCR ? "OCR" : "");
}

// "1. red  cat x2": an enumeration mark, a coloured word, words that a user decided about, a superscript.
class EngineText : public testing::Test {
protected:
	// The two characters in front make offsets in the document differ from those in the text. With
	// a reading that starts at 2, "red" is at 5 to 8 here and at 3 to 6 in the text, so a
	// forgotten shift would show.
	const CPtr<ITextDocument> document = MakeDocument(u"__1. red cat x2|");

	CPtr<ITextPosition> at(int offset) const { return document->GetPosition(offset); }
	CEngineTextWithFormatting read(int begin, int end) const { return {*at(begin), *at(end)}; }
	// The choice decides which list the word ends up in: in the results, 2 puts it among the words
	// to keep, 3 among those to transliterate, and 0 in neither.
	void markWord(int begin, int end, int choice) const
	{
		const auto word = CreateObject<TextAttributes::IWordInParallelText>(TextAttributes::WordInParallelText);
		word->AddVariant(1, u"", u"");
		word->SetWord({0, u"a", u"b", u"a", 0});
		word->Choose(choice);
		document->SetRangeAttribute(TextAttributes::WordInParallelText, word, *at(begin), *at(end));
	}

	void SetUp() override
	{
		document->SetStyle({0, {0xFF, 0}, {}}, *at(5), *at(8));
		document->SetStyle({TSF_Superscript, {}, {}}, *at(14), *at(15));
		document->SetIntegerAttribute(TextAttributes::PossibleEnumeration, 1, *at(2), *at(4));
		// Begins before the stretch that most tests read, so the reading has to cut it: 0 to 4
		// becomes 0 to 2.
		document->SetIntegerAttribute(TextAttributes::Link, 1, *at(0), *at(4));
		document->SetIntegerAttribute(TextAttributes::Link, 1, *at(9), *at(14));
		document->SetIntegerAttribute(TextAttributes::UntranslatableText, 1, *at(2), *at(3));
		markWord(5, 8, 2);
		markWord(9, 12, 3);
		markWord(13, 15, 0);
		const auto variants = CreateObject<TextAttributes::ISymbolVariants>(TextAttributes::SymbolVariants);
		// Each variant becomes an alternative text of its own for the same range, hence "car@7-10
		// oat@7-10".
		variants->AddVariant(u"car");
		variants->AddVariant(u"oat");
		document->SetRangeAttribute(TextAttributes::SymbolVariants, variants, *at(9), *at(12));
		const auto metadata = CreateObject<IMetadataInfo>(TextAttributes::MetadataInfo);
		metadata->SetValue(u"isocrimport", u"true");
		document->SetAttribute(TextAttributes::MetadataInfo, metadata);
	}
};

// The bounds are offsets in the text, not in the document, so the whole of the 13 characters is 0
// to 13.
CPtr<CMemoryBlob> store(const CEngineTextWithFormatting& text, int begin, int end)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	text.WriteToArchive(archive, begin, end);
	archive.Close();
	return file.Blob();
}

CEngineTextWithFormatting load(const CPtr<CMemoryBlob>& blob)
{
	CMemoryBlobFile file(blob);
	CArchive archive(file, TArchiveDirection::Loading);
	CEngineTextWithFormatting text;
	text.ReadFromArchive(archive);
	return text;
}

} // namespace

TEST_F(EngineText, HoldsWhatTheDocumentSays)
{
	EXPECT_EQ(describe(read(2, 15)), "1. red cat x2 [0001110000002 0/0/0 0/1/0 16/0/0] enumerations 0-2 links 0-2 7-12 "
	                                 "transliterate 7-10 keep 0-1 3-6 car@7-10 oat@7-10 OCR");
	// For a single character all that covers it is cut to 0-1, and the table holds only the style
	// in use.
	EXPECT_EQ(describe(read(10, 11)), "a [0 0/0/0] enumerations links 0-1 transliterate 0-1 keep car@0-1 oat@0-1 OCR");
	// An empty stretch comes back without even the mark for OCR, although the document's metadata
	// has it.
	EXPECT_EQ(describe(read(4, 4)), " [] enumerations links transliterate keep ");
	EXPECT_THROW(read(5, 4), CInternalException);

	// Changes the object that the document holds, so the next reading sees the new value without
	// setting the attribute again.
	QueryInterface<IMetadataInfo>(document->GetAttribute(TextAttributes::MetadataInfo))->SetValue(u"isocrimport", u"x");
	EXPECT_FALSE(read(2, 15).IsImportedFromOCR);
	// Puts an object of the wrong kind where a word is expected. This has to come last, as
	// readings across that place throw from then on.
	document->SetRangeAttribute(TextAttributes::WordInParallelText,
	                            document->GetAttribute(TextAttributes::MetadataInfo), *at(5), *at(6));
	EXPECT_THROW(read(2, 15), CInternalException);
}

TEST_F(EngineText, IsStoredWholeOrInPart)
{
	// Storing a part numbers the styles anew by first use: red is 1 in the whole and 0 in the part
	// from 5. Ranges must lie wholly inside: the link 7-12 becomes 2-7, while the kept word 3-6
	// begins too early and is dropped, not cut as it would be when reading a document.
	const CEngineTextWithFormatting text = read(2, 15);
	EXPECT_EQ(describe(load(store(text, 0, 13))), describe(text));
	// The part has two of the styles, and the link that lies inside.
	EXPECT_EQ(describe(load(store(text, 5, 13))), "d cat x2 [01111112 0/1/0 0/0/0 16/0/0] enumerations links 2-7 "
	                                              "transliterate 2-5 keep car@2-5 oat@2-5 OCR");
	// Unlike an empty reading of the document, an empty part keeps the mark for OCR.
	EXPECT_EQ(describe(load(store(text, 1, 1))), " [] enumerations links transliterate keep OCR");
	EXPECT_THROW(store(text, 5, 14), CInternalException);

	CEngineTextWithFormatting unstyled;
	unstyled.Text = u"ab";
	EXPECT_EQ(describe(load(store(unstyled, 1, 2))), "b [] enumerations links transliterate keep ");
}

TEST_F(EngineText, DamagedArchivesAreRefused)
{
	const CPtr<CMemoryBlob> blob = store(read(2, 15), 0, 13);
	// Tries each shorter length from nothing to one byte too few; the loader must notice the
	// missing end wherever it falls.
	for (std::size_t length = 0; length < blob->Bytes.size(); ++length) {
		EXPECT_THROW(load(MakeObject<CMemoryBlob>(std::vector(blob->Bytes.begin(), blob->Bytes.begin() + length))),
		             CCheckException);
	}
	// A text that has styles must have one for each character, so NoStyle for the first one
	// doesn't survive the round trip.
	CEngineTextWithFormatting unstyled = read(2, 15);
	unstyled.CharacterStyles[0] = CEngineTextWithFormatting::NoStyle;
	EXPECT_THROW(load(store(unstyled, 0, 13)), CCheckException);
	std::mt19937 random(5);
	for (int i = 0; i < 20000; ++i) {
		std::vector<std::byte> bytes = blob->Bytes;
		// The assigned value is drawn before the index, an order fixed since C++17, so the seed
		// gives the same damage everywhere. The new byte may equal the old one, and then the
		// archive loads as before.
		bytes[random() % bytes.size()] = static_cast<std::byte>(random());
		// Two outcomes are allowed: a refusal by CCheckException, or a text whose ranges lie
		// within it. Any other exception leaves the test and fails it.
		try {
			const CEngineTextWithFormatting text = load(MakeObject<CMemoryBlob>(bytes));
			const int length = text.Text.Length();
			// The result isn't needed; the call has to get through whatever styles were loaded.
			text.GetDominantStyle(0, length);
			for (const auto* ranges : {&text.EnumerationRanges, &text.LinkRanges, &text.MarkedToNotTranslate}) {
				for (const auto& range : *ranges)
					ASSERT_TRUE(0 <= range.Begin && range.Begin < range.End && range.End <= length);
			}
		} catch (const CCheckException&) {
		}
	}
}

TEST_F(EngineText, ArchivesThatContradictThemselvesAreRefused)
{
	// What follows the text "ab": styles of characters, styles, four lists of ranges, alternatives.
	const auto loadNumbers = [](const std::vector<std::int32_t>& numbers) {
		// Writes the archive by hand in the order the loader reads it, with the flag for OCR last.
		// Success gives the description and a refusal gives the message id, so both can be
		// compared as strings.
		CMemoryBlobFile file;
		CArchive archive(file, TArchiveDirection::Storing);
		archive.WriteString(u"ab");
		for (const std::int32_t number : numbers)
			archive.WriteValue(number);
		archive.WriteBool(false);
		archive.Close();
		try {
			return describe(load(file.Blob()));
		} catch (const CCheckException& exception) {
			return std::string(exception.Error().MessageId());
		}
	};
	// Read from the left: two characters of style 0, 0; one style 7, 8, 9; no enumerations; one
	// link from 0 to 2; then nothing in the three remaining lists.
	EXPECT_EQ(loadNumbers({2, 0, 0, 1, 7, 8, 9, 0, 1, 0, 2, 0, 0, 0}),
	          "ab [00 7/8/9] enumerations links 0-2 transliterate keep ");
	// Rows about ranges begin with 0, 0, a text without styles, which is allowed, so the refusal
	// comes from the range. In "no such style" the second character asks for index 1 while the
	// only style is 0.
	const std::pair<const char*, std::vector<std::int32_t>> cases[] = {
		{"negative count", {-1, 0, 0, 0, 0, 0, 0}},
		{"more styles than bytes", {0, INT32_MAX, 0, 0, 0, 0, 0}},
		{"a character without a style", {1, 0, 1, 7, 8, 9, 0, 0, 0, 0, 0}},
		{"a style too many", {3, 0, 0, 0, 1, 7, 8, 9, 0, 0, 0, 0, 0}},
		{"no such style", {2, 0, 1, 1, 7, 8, 9, 0, 0, 0, 0, 0}},
		{"range before the text", {0, 0, 1, -1, 1, 0, 0, 0, 0}},
		{"range behind the text", {0, 0, 0, 1, 0, 3, 0, 0, 0}},
		{"range backwards", {0, 0, 0, 0, 1, 2, 1, 0, 0}},
		{"alternative behind the text", {0, 0, 0, 0, 0, 0, 1, 0, 3, 0}},
	};
	for (const auto& [name, numbers] : cases)
		EXPECT_EQ(loadNumbers(numbers), "ERR_BAD_ARCHIVE") << name;
}

TEST_F(EngineText, ShowsItsFormattingInTheLog)
{
	// Neighbouring characters of one style share a node, and the last one returns to style 1
	// without a new entry. The final character, given as | to MakeDocument, is shown as a
	// paragraph sign.
	const CEngineTextWithFormatting text = read(5, 16);
	const CLogElement log = WriteToLog([&](CXmlLog& xmlLog) { WriteFormattingToXmlLog(xmlLog, text); });
	EXPECT_EQ(log.Summary(), "TextFormatting { PrimaryTextStyle=-1; "
	                         "TextStyleNode[red] { Begin=0; End=3; StyleId=0 }; "
	                         "TextStyleNode[ cat x] { Begin=3; End=9; StyleId=1; TSC_Color=yes }; "
	                         "TextStyleNode[2] { Begin=9; End=10; StyleId=2; TSC_SubOrSuperScript=yes; "
	                         "TSC_Color=yes }; "
	                         "TextStyleNode[<SS_Paragraph>] { Begin=10; End=11; StyleId=1; TSC_Color=yes } }");
}
