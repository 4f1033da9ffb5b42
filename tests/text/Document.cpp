/*
 * Checks the text document through its edits: characters, styles, attributes, positions, ranges,
 * searches and the tree of blocks. Two tests make thousands of random edits and compare the
 * document after them with a simple model kept beside it; their fixed seeds make a failure
 * repeatable. The others use short texts whose offsets can be counted by hand. Tests on nested
 * blocks share the TextBlocks fixture, whose SetUp builds a table within a table and a note.
 * Offsets run through the whole document, cells and note included, and a paragraph's separator
 * counts as its last character.
 */
#include "text/DocumentView.h"

#include <random>

using namespace Text;

namespace {

constexpr std::u16string_view Name = u"TextTools_PossibleEnumeration";

// The same document as a plain row of characters, each with all that is known about it.
class CPlainDocument {
public:
	struct CCharacter {
		char16_t Character;
		// Holds the style's Flags, the one part of a style that the random test sets and compares.
		int Style;
		int Attribute;
	};
	std::vector<CCharacter> Characters;

	// Needs begin to lie before the end of the row, since the character at begin is read even when
	// nothing is replaced.
	void Replace(int begin, int end, std::u16string_view text)
	{
		// With "a|" and a range of 0 to 2, only "a" is replaced. A range that held nothing but the
		// last separator thus becomes an insertion before it.
		if (end == static_cast<int>(Characters.size())) // the last separator stays
			--end;
		const bool isAtParagraph = begin == 0 || Characters[begin - 1].Character == ParagraphSeparator;
		// Text put in within a paragraph looks like the character before it. At the start of a
		// paragraph, or when something is replaced, it looks like the first character at begin.
		const int style = Characters[begin == end && !isAtParagraph ? begin - 1 : begin].Style;
		// New text has an attribute only where it cannot be in doubt. A replacement keeps the
		// value that the replaced characters share, and an insertion keeps it if the characters on
		// both sides have it: between 1 and 1 it gets 1, between 1 and 2 it gets 0.
		int attribute = begin < end ? Characters[begin].Attribute : begin > 0 ? Characters[begin - 1].Attribute : 0;
		for (int i = begin; i < std::max(end, begin + 1); ++i)
			attribute = Characters[i].Attribute == attribute ? attribute : 0;
		Characters.erase(Characters.begin() + begin, Characters.begin() + end);
		for (int i = 0; i < static_cast<int>(text.size()); ++i)
			Characters.insert(Characters.begin() + begin + i, {text[i], style, attribute});
	}
};

} // namespace

// Edits near and far, against the simplest thing that could work.
TEST(TextDocument, KeepsEverythingInPlaceThroughEdits)
{
	const CPtr<ITextDocument> document = MakeDocument(u"|");
	CPlainDocument plain = {{{ParagraphSeparator, 0, 0}}};
	std::mt19937 random(7);
	// The limit itself may come up too, so choose(2) gives 0, 1 or 2.
	const auto choose = [&](int limit) { return static_cast<int>(random() % (limit + 1)); };
	static constexpr std::u16string_view texts[] = {u"", u"a", u"bcd", u"\u2029", u"ef\u2029g", u"hi\u2029"};

	for (int step = 0; step < 3000; ++step) {
		const int length = document->GetLength();
		// Begin is always a character of the document, while end may lie behind the last one. Most
		// stretches have at most two characters; every fiftieth step allows up to 40, to reach
		// over several paragraphs.
		const int begin = choose(length - 1), end = std::min(begin + choose(step % 50 == 0 ? 40 : 2), length);
		const auto from = document->GetPosition(begin), to = document->GetPosition(end);
		const int value = choose(2);
		// Values 2 and 3 both lead to the default case, so about half of the steps replace text.
		switch (choose(3)) {
		case 0:
			document->SetIntegerAttribute(Name, value, *from, *to);
			for (int i = begin; i < end; ++i)
				plain.Characters[i].Attribute = value;
			break;
		case 1:
			document->SetStyle({.Flags = static_cast<std::uint32_t>(value)}, *from, *to);
			for (int i = begin; i < end; ++i)
				plain.Characters[i].Style = value;
			break;
		default:
			const std::u16string_view text = texts[choose(std::size(texts) - 1)];
			// What a separator replaces that comes again is tested elsewhere.
			if (end > begin && text.ends_with(ParagraphSeparator) &&
			    plain.Characters[end - 1].Character == ParagraphSeparator)
				break;
			// The model takes begin and end as numbers, so it does not matter that the document's
			// own positions move with the edit.
			plain.Replace(begin, end, text);
			EXPECT_EQ(document->ReplaceText(*from, *to, text)->GetOffset(), begin + static_cast<int>(text.size()));
		}

		ASSERT_EQ(document->GetLength(), static_cast<int>(plain.Characters.size()));
		int paragraph = 0;
		CPtr<IBlock> block = document->GetRootBlock()->GetFirstChild();
		const CPtr<ITextPosition> position = document->GetBegin();
		for (int i = 0; i < document->GetLength(); ++i, position->MoveBy(1)) {
			const CPlainDocument::CCharacter& character = plain.Characters[i];
			ASSERT_EQ(document->GetCharacter(*position), character.Character) << step << " " << i;
			ASSERT_EQ(document->GetIntegerAttribute(Name, *position), character.Attribute) << step << " " << i;
			ASSERT_EQ(static_cast<int>(document->GetStyle(*position).Flags), character.Style) << step << " " << i;
			if (character.Character == ParagraphSeparator) {
				// At each separator the walk over the siblings must have reached the paragraph
				// that holds it, and its range must run from behind the previous separator up to
				// and including this one.
				ASSERT_TRUE(block && block->IsSameBlock(*position->GetBlock()));
				ASSERT_EQ(block->GetRange()->GetBegin()->GetOffset(), paragraph);
				ASSERT_EQ(block->GetRange()->GetEnd()->GetOffset(), i + 1);
				paragraph = i + 1;
				block = block->GetNextSibling();
			}
		}
		// A block left over here would be a paragraph without a separator of its own.
		ASSERT_FALSE(block);
	}
}

// Positions and ranges follow edits by different rules. A position at the place of an insertion
// stays before the new text, but a range takes in nothing put at its edges: "xy" at 2 leaves
// position 2 where it is, while the range moves on with its "cde".
TEST(TextDocument, PositionsAndRangesKeepTheirText)
{
	struct CCase {
		const char* What;
		int Begin;
		int End;
		std::u16string Text;
		// One digit for each position, the offset modulo 10, so the final 0 in "034567890" is
		// offset 10.
		std::string Positions; // that stood before each character and at the end
		std::string Range;     // that held "cde"
	};
	// In "all of it", "x" replaces 2 to 5: positions 3, 4 and 5 go to 3, behind the new text, and
	// 6 to 8 move back by two. In "everything" the last separator stays, so position 7 goes to 0
	// and position 8 to 1.
	const CCase cases[] = {
		{"before", 0, 0, u"xy", "034567890", "cde"},
		{"at the begin of the range", 2, 2, u"xy", "012567890", "cde"},
		{"inside", 3, 3, u"xy", "012367890", "cxyde"},
		{"at its end", 5, 5, u"xy", "012345890", "cde"},
		{"all of it", 2, 5, u"x", "012333456", "x"},
		{"its begin and more", 1, 4, u"", "011112345", "e"},
		{"its end and more", 3, 6, u"xyz", "012366678", "c"},
		{"everything", 0, 8, u"", "000000001", ""},
	};
	for (const CCase& testCase : cases) {
		SCOPED_TRACE(testCase.What);
		const CPtr<ITextDocument> document = MakeDocument(u"abcdefg|");
		std::vector<CPtr<ITextPosition>> positions;
		for (int i = 0; i <= 8; ++i)
			positions.push_back(document->GetPosition(i));
		const CPtr<ITextRange> range = document->GetRange(*positions[2], *positions[5]);
		// An empty range has to stay empty even when text is put in exactly where it stands, as
		// the case "inside" does.
		const CPtr<ITextRange> empty = document->GetRange(*positions[3], *positions[3]);
		document->ReplaceText(*document->GetPosition(testCase.Begin), *document->GetPosition(testCase.End),
		                      testCase.Text);
		std::string offsets;
		for (const auto& position : positions)
			offsets += static_cast<char>('0' + position->GetOffset() % 10);
		EXPECT_EQ(offsets, testCase.Positions);
		EXPECT_EQ(GetText(*range), testCase.Range);
		EXPECT_TRUE(empty->IsEmpty());
		EXPECT_EQ(GetText(*empty), "");
	}
}

// Many positions that come, move and go between the edits, against plain numbers.
TEST(TextDocument, ManyPositionsFollowEdits)
{
	const CPtr<ITextDocument> document = MakeDocument(std::u16string(300, u'a'));
	std::mt19937 random(3);
	// Unlike the function of this name in the test above, it never gives count itself.
	const auto choose = [&](int count) { return static_cast<int>(random() % count); };
	// A slot not filled yet counts as offset 0, and the update below leaves it alone, since 0 is
	// never greater than begin.
	std::vector<std::pair<CPtr<ITextPosition>, int>> positions(100, {nullptr, 0});
	for (int step = 0; step < 2000; ++step) {
		const int length = document->GetLength();
		auto& [position, offset] = positions[choose(100)];
		const int newOffset = choose(length);
		// Either the live position moves on or a new one takes its place and the old one is let
		// go. The distance is right only because the expected offsets are updated after each edit.
		if (position && choose(2) == 0)
			position->MoveBy(newOffset - offset);
		else
			position = document->GetPosition(newOffset);
		offset = newOffset;
		if (choose(2) == 0)
			continue;

		// End stops before the last character, so the arithmetic below need not allow for a last
		// separator that stays.
		const int begin = choose(length), end = std::min(begin + choose(8), length - 1), newLength = choose(8);
		document->ReplaceText(*document->GetPosition(begin), *document->GetPosition(end),
		                      std::u16string(newLength, u'b'));
		for (auto& [live, expected] : positions) {
			// Positions up to begin stay, those inside the replaced stretch go behind the new
			// text, and later ones shift. With 10 to 14 replaced by three characters, 12 becomes
			// 14 + 3 - 4 = 13 and 20 becomes 19.
			if (expected > begin)
				expected = std::max(expected, end) + newLength - (end - begin);
			ASSERT_EQ(live ? live->GetOffset() : 0, expected) << step;
		}
	}
}

TEST(TextDocument, PositionsMoveWithinTheDocument)
{
	const CPtr<ITextDocument> document = MakeDocument(u"ab|c|");
	const CPtr<ITextPosition> position = document->GetBegin();
	EXPECT_TRUE(position->IsAtBegin());
	// MoveBy stops at either end of the document and returns the distance it really went: from 3,
	// a move by 10 in a text of five characters gives 2.
	EXPECT_EQ(position->MoveBy(-1), 0);
	EXPECT_EQ(position->MoveBy(3), 3);
	EXPECT_EQ(GetText(*position->GetBlock()->GetRange()), "c|");
	EXPECT_EQ(position->MoveBy(10), 2);
	EXPECT_TRUE(position->IsAtEnd());
	EXPECT_EQ(GetText(*position->GetBlock()->GetRange()), "c|");
	// The most negative distance must be cut to -5 as well, which a careless negation or sum would
	// overflow.
	EXPECT_EQ(position->MoveBy(INT32_MIN), -5);
	EXPECT_LT(position->Compare(*document->GetEnd()), 0);
	EXPECT_THROW(document->GetCharacter(*document->GetEnd()), CInternalException);
	EXPECT_THROW(document->GetCharacter(*MakeDocument(u"ab|")->GetBegin()), CInternalException);
}

TEST(TextDocument, TakesAPieceOfItsOwnText)
{
	// The piece 4 to 13 is "two|three". In the second case the replaced stretch 0 to 9 overlaps
	// it, and in the third it goes behind the last separator, so the new paragraph gets a
	// separator of its own.
	const std::tuple<int, int, std::string_view> cases[] = {
		{0, 0, "two|threeone two|three|"}, {0, 9, "two|threehree|"}, {14, 14, "one two|three|two|three|"}};
	for (const auto& [begin, end, expected] : cases) {
		const CPtr<ITextDocument> document = MakeDocument(u"one two|three|");
		document->ReplaceText(*document->GetPosition(begin), *document->GetPosition(end), document->GetPiece(4, 13));
		EXPECT_EQ(GetText(*document), expected);
	}
}

TEST(TextDocument, HasNoStretchThatEndsBeforeItBegins)
{
	const CPtr<ITextDocument> document = MakeDocument(u"ab|c|");
	const CPtr<ITextPosition> begin = document->GetPosition(1), end = document->GetPosition(4);
	EXPECT_THROW(document->SetStyle({TSF_Bold}, *end, *begin), CInternalException);
	EXPECT_THROW(document->GetPlainText(*end, *begin), CInternalException);
	// The refused SetStyle has left no trace: the style found at the begin still reaches to the
	// end.
	EXPECT_TRUE(document->FindStyleBoundary(*document->GetBegin())->IsAtEnd());
}

// Paragraphs, a table with a table in it, and a note.
class TextBlocks : public testing::Test {
protected:
	const CPtr<ITextDocument> document = MakeDocument(u"one|two|");

	// A null previous block puts the table first among the children of parent.
	static CPtr<IBlock> addTable(IBlock& parent, const IBlock* previous, int columns, int rows)
	{
		const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
		table->SetSize(columns, rows);
		parent.InsertChild(*table, previous);
		return CPtr<IBlock>(table.Get());
	}
	void insert(int offset, std::u16string_view text) const
	{
		document->ReplaceText(*document->GetPosition(offset), *document->GetPosition(offset), text);
	}
	void SetUp() override
	{
		const CPtr<IBlock> root = document->GetRootBlock();
		const CPtr<IBlock> table = addTable(*root, root->GetFirstChild().Get(), 2, 1);
		addTable(*table->GetLastChild(), nullptr, 1, 2);
		document->AddFurtherBlockTree();
		// Each offset counts what went in before. After "a" at 4 the inner cells stand at 6 and 7,
		// so "b" at 7 goes into the second, and then the note begins at 14.
		insert(4, u"a");
		insert(7, u"b");
		insert(14, u"note");
	}
};

TEST_F(TextBlocks, FormTrees)
{
	EXPECT_EQ(Describe(*document), "[one| table[0,0[a|] 1,0[table[0,0[|] 0,1[b|]] |]] two|] [note|]");
	const CPtr<IBlock> inner = document->GetPosition(6)->GetBlock()->GetParent();
	EXPECT_TRUE(QueryInterface<ITableCell>(inner));
	// Two steps up from the inner cell lies the outer cell 1,0. Its range covers both inner cells
	// and the paragraph behind the inner table.
	EXPECT_EQ(GetText(*inner->GetParent()->GetParent()->GetRange()), "|b||");
	EXPECT_TRUE(inner->GetNextSibling()->GetPreviousSibling()->IsSameBlock(*inner));
	EXPECT_FALSE(inner->GetPreviousSibling());
	EXPECT_TRUE(document->GetRootBlock()->GetLastChild()->GetPreviousSibling()->GetLastChild()->IsSameBlock(
		*inner->GetParent()->GetParent()));
	EXPECT_EQ(document->GetRootBlock()->GetRange()->GetEnd()->GetOffset(), 14);
}

TEST_F(TextBlocks, StayWhateverTextIsReplaced)
{
	const CPtr<IBlock> table = document->GetRootBlock()->GetFirstChild()->GetNextSibling();
	// The stretch reaches from the first paragraph across the table to the separator of "two". The
	// letters in it go, but the separators that end a cell or stand before the table stay, and the
	// new text lands before the table.
	const CPtr<ITextPosition> behind =
		document->ReplaceText(*document->GetPosition(1), *document->GetPosition(13), u"X\u2029Y");
	EXPECT_EQ(Describe(*document), "[oX| Y| table[0,0[|] 1,0[table[0,0[|] 0,1[|]] |]] |] [note|]");
	EXPECT_EQ(behind->GetOffset(), 4);
	EXPECT_EQ(GetText(*table->GetRange()), "||||");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), u"");
	EXPECT_EQ(Describe(*document), "[| table[0,0[|] 1,0[table[0,0[|] 0,1[|]] |]] |] [|]");
}

TEST_F(TextBlocks, ComeAndGo)
{
	const CPtr<IBlock> root = document->GetRootBlock();
	const CPtr<IBlock> first = root->GetFirstChild(), table = first->GetNextSibling(), last = root->GetLastChild();
	// This is also the offset where the new paragraph goes in. An inserted block pushes the
	// position on with the table, whereas inserted text would leave it in place.
	const CPtr<ITextPosition> atTable = table->GetRange()->GetBegin();
	const CPtr<ITextRange> firstText = first->GetRange();
	const auto paragraph = CreateObject<IParagraph>(u"Sembra.Text.Paragraph");
	EXPECT_THROW(paragraph->GetRange(), CInternalException);
	root->InsertChild(*paragraph, first.Get());
	document->ReplaceText(*paragraph->GetRange()->GetBegin(), *paragraph->GetRange()->GetBegin(), u"new");
	EXPECT_EQ(Describe(*document), "[one| new| table[0,0[a|] 1,0[table[0,0[|] 0,1[b|]] |]] two|] [note|]");
	EXPECT_TRUE(atTable->Equals(*table->GetRange()->GetBegin())) << "stays with the block that it denoted";
	EXPECT_EQ(GetText(*firstText), "one|");

	EXPECT_THROW(table->RemoveChild(*first), CInternalException);
	// A cell may not lose its only paragraph, while the root may be emptied altogether, as the
	// loop below does.
	EXPECT_THROW(table->GetFirstChild()->RemoveChild(*table->GetFirstChild()->GetFirstChild()), CInternalException);
	root->RemoveChild(*table);
	EXPECT_THROW(table->GetRange(), CInternalException);
	EXPECT_TRUE(paragraph->GetNextSibling()->IsSameBlock(*last));
	// The first child is fetched anew each time, because the one just removed no longer leads to a
	// sibling in the tree.
	for (CPtr<IBlock> child = root->GetFirstChild(); child; child = root->GetFirstChild())
		root->RemoveChild(*child);
	EXPECT_EQ(Describe(*document), "[] [note|]");
	root->AppendChild(*CreateObject<IParagraph>(u"Sembra.Text.Paragraph"));
	EXPECT_EQ(Describe(*document), "[|] [note|]");
}

TEST_F(TextBlocks, AreNestedAsDeepAsAnArchiveMayHaveThem)
{
	CPtr<IBlock> place = document->GetRootBlock();
	int depth = 0;
	try {
		// The first table goes into the root, each later one into the first cell of the one
		// before. Depth counts those that went in, so the one refused is the 500th.
		for (;; ++depth) {
			const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
			place->AppendChild(*table);
			place = table->GetFirstChild();
		}
	} catch (const CInternalException&) {
	}
	EXPECT_EQ(depth, 499);
	// A copy must still succeed at full depth, so the limit on building may not exceed what
	// copying can take.
	const auto copy = QueryInterface<ITextDocument>(DuplicateObject(*document));
	EXPECT_EQ(GetText(*copy), GetText(*document));
}

TEST_F(TextBlocks, OutliveTheChildThroughWhichTheyWereReached)
{
	const CPtr<IBlock> cell = document->GetPosition(4)->GetBlock()->GetParent();
	const auto paragraph = CreateObject<IParagraph>(u"Sembra.Text.Paragraph");
	cell->AppendChild(*paragraph);
	// The parent is reached here through a child that is then removed; the pointer must go on
	// denoting the cell, whichever paragraphs come and go.
	const CPtr<IBlock> fromLast = paragraph->GetParent();
	cell->RemoveChild(*paragraph);
	EXPECT_EQ(Describe(fromLast), "0,0[a|]");

	// The first child may become the last one.
	cell->InsertChild(*CreateObject<IParagraph>(u"Sembra.Text.Paragraph"), nullptr);
	cell->RemoveChild(*cell->GetLastChild());
	EXPECT_EQ(Describe(cell), "0,0[|]");
	EXPECT_EQ(Describe(fromLast), "0,0[|]");
}

TEST(TextDocument, ParagraphsKeepTheirAttributesWhileTheyLast)
{
	const CPtr<ITextDocument> document = MakeDocument(u"one|two|three|");
	const CPtr<IBlock> two = document->GetPosition(4)->GetBlock();
	const auto mark = CreateObject<ITextAttribute>(TextAttributes::FixedMarkedCore);
	two->SetAttribute(u"mark", mark);
	// The "|" in this text is an ordinary character, since only MakeDocument turns it into a
	// separator. "two" now begins at 3.
	document->ReplaceText(*document->GetBegin(), *document->GetPosition(4), u"1|\u2029");
	EXPECT_EQ(two->GetAttribute(u"mark"), mark) << "the separator before it has come again";
	// The split falls behind the "t". The block that was there keeps the first part and the mark,
	// and the new one behind it gets neither.
	document->SplitBlock(*document->GetPosition(4));
	EXPECT_EQ(GetText(*two->GetRange()), "t|");
	EXPECT_EQ(two->GetAttribute(u"mark"), mark);
	EXPECT_FALSE(two->GetNextSibling()->GetAttribute(u"mark"));
	// Offset 2 is the separator before "t". Without it the earlier paragraph takes in the text and
	// the later block ceases to exist, its mark with it.
	document->ReplaceText(*document->GetPosition(2), *document->GetPosition(3), u"");
	EXPECT_THROW(two->GetRange(), CInternalException) << "joined to the paragraph before it";
	EXPECT_FALSE(document->GetRootBlock()->GetFirstChild()->GetAttribute(u"mark"));
}

TEST(TextDocument, FindsCharactersAndTexts)
{
	const CPtr<ITextDocument> document = MakeDocument(u"abcabd, abe|abf|");
	const auto from = document->GetPosition(1);
	EXPECT_EQ(document->FindCharacter(u",|\u2029", *from, 100)->GetOffset(), 6);
	// Without a match the search ends at the limit, 1 + 3 = 4, or at the end of the document when
	// the limit lies beyond it.
	EXPECT_EQ(document->FindCharacter(u",", *from, 3)->GetOffset(), 4);
	EXPECT_EQ(document->FindCharacter(u"?", *from, INT32_MAX)->GetOffset(), 16);
	// The text lies in two pieces behind each edit: wherever they meet, it is found.
	for (int seam = 0; seam < document->GetLength(); ++seam) {
		// Putting a character in and taking it out again leaves the text as it was but moves the
		// place where the pieces meet. The position from is back at 1 after each round.
		document->ReplaceText(*document->GetPosition(seam), *document->GetPosition(seam), u"x");
		document->ReplaceText(*document->GetPosition(seam), *document->GetPosition(seam + 1), u"");
		// "ab" also occurs at 1 less one, at 8 and at 12, so a search that has matched a few
		// characters must be able to start again.
		EXPECT_EQ(document->FindText(u"abd, a", *from)->GetBegin()->GetOffset(), 3);
		EXPECT_FALSE(document->FindText(u"abg", *from));
	}
	const CPtr<ITextDocument> empty = MakeDocument();
	EXPECT_FALSE(empty->FindText(u"a", *empty->GetBegin()));
}

TEST(TextDocument, AttributesAreFoundByNameAndObject)
{
	const CPtr<ITextDocument> document = MakeDocument(u"one two three|");
	const auto at = [&](int offset) { return document->GetPosition(offset); };
	const auto word = CreateObject<ITextAttribute>(TextAttributes::LabeledWord);
	const auto otherWord = CreateObject<ITextAttribute>(TextAttributes::LabeledWord);
	document->SetRangeAttribute(u"word", word, *at(0), *at(3));
	document->SetRangeAttribute(u"word", otherWord, *at(3), *at(7));
	document->SetRangeAttribute(u"word", word, *at(8), *at(13));

	const auto describe = [](const CPtr<ITextRange>& range) { return range ? GetText(*range) : "none"; };
	// A search that starts inside an occurrence returns the whole of it, including the part before
	// the start.
	EXPECT_EQ(describe(document->FindAttribute(u"word", *at(1))), "one");
	EXPECT_EQ(describe(document->FindAttribute(u"word", *at(3))), " two");
	EXPECT_EQ(describe(document->FindAttribute(u"word", *at(7))), "three");
	EXPECT_EQ(describe(document->FindAttribute(u"word", *at(13))), "none");
	// Given an object, the search passes over stretches that carry another object under the same
	// name, here " two".
	EXPECT_EQ(describe(document->FindAttribute(u"word", *at(3), word.Get())), "three");
	EXPECT_EQ(describe(document->FindAttribute(u"other", *at(0))), "none");
	EXPECT_EQ(document->GetRangeAttribute(u"word", *at(5)), otherWord);
	const auto occurrences = document->GetOccurrences(u"word", *at(2), *at(10));
	ASSERT_EQ(occurrences.size(), 3);
	// Occurrences are cut to the stretch asked for: 2 to 3, 3 to 7 and 8 to 10.
	EXPECT_EQ(occurrences[0].Begin, 2);
	EXPECT_EQ(occurrences[2].End, 10);
	// A null object takes the attribute away from the stretch.
	document->SetRangeAttribute(u"word", nullptr, *at(0), *document->GetEnd());
	EXPECT_EQ(describe(document->FindAttribute(u"word", *at(0))), "none");
}

// A translation takes over how its source looks, and copies what has no translation.
TEST(TextDocument, TranslationsTakeThePlaceOfTheirSource)
{
	const CPtr<ITextDocument> document = MakeDocument(u"<red cat 5m2>|");
	const auto at = [&](int offset) { return document->GetPosition(offset); };
	document->SetStyle({.Flags = TSF_Bold}, *at(1), *at(4));
	document->SetStyle({.Flags = TSF_Superscript}, *at(11), *at(12));
	document->SetIntegerAttribute(u"link", 1, *at(5), *at(8));
	// The first two numbers count from the begin of the replaced stretch, which is 1, so 4 to 8 is
	// "cat " at 5 to 9. With -1 the text has no source, and true copies the source characters,
	// here "5m2".
	const CTargetTextSegment segments[] = {{4, 8, false, u"Katze "},
	                                       {-1, -1, false, u"ist "},
	                                       {0, 3, false, u"rot"},
	                                       {-1, -1, false, u" "},
	                                       {8, 11, true, {}}};
	const auto behind = document->ReplaceText(*at(1), *at(12), segments);
	EXPECT_EQ(GetText(*document), "<Katze ist rot 5m2>|");
	EXPECT_EQ(behind->GetOffset(), 18);
	// Only "cat" was linked, not the space behind it, yet the translated segment is marked in one
	// piece, its final space included.
	EXPECT_EQ(DescribeAttribute(*document, u"link"), "Katze =1");
	std::string styles;
	for (CPtr<ITextPosition> begin = document->GetBegin(); !begin->IsAtEnd();) {
		const CPtr<ITextPosition> end = document->FindStyleBoundary(*begin);
		styles +=
			GetText(*document->GetRange(*begin, *end)) + "=" + std::to_string(document->GetStyle(*begin).Flags) + ";";
		begin->Assign(*end);
	}
	EXPECT_EQ(styles, "<Katze ist =0;rot=1; 5m=0;2=16;>|=0;");
}
