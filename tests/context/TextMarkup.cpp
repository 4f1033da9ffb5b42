/*
 * Tests the markup that accompanies a text: items on words and constituents, nested brackets,
 * classes preferred for the whole text, and a map between positions before and after signs are
 * removed or expanded. Items with the same range and type are joined, and a map moves items and
 * brackets together. Parents and brackets are linked by plain pointers inside one markup, so
 * joining, copying, taking a part and loading all have to point them at the objects that remain.
 * Loading checks what it reads, and a refused archive leaves the markup empty.
 */
#include "context/TextMarkup.h"

#include "foundation/EngineHeap.h"
#include "foundation/XmlLog.h"
#include "support/CompiledDictionary.h"
#include "support/XmlLogReader.h"

using TType = CTextMarkupItem::TType;

static std::unique_ptr<CTextMarkupItem> makeItem(int begin, int end, TType type = TType::Word)
{
	auto item = std::make_unique<CTextMarkupItem>(begin, end);
	item->Type = type;
	return item;
}

// Brackets inside each other.
static CTextMarkup::CBrackets makeBrackets(std::initializer_list<std::pair<int, int>> ranges)
{
	// Each range becomes the child of the one before it, so they must be given from the outside
	// in; the depth counts from 0. The parent pointers stay valid while the list grows, because it
	// owns the brackets through pointers and does not move them.
	CTextMarkup::CBrackets brackets;
	CTextMarkupBracket* parent = nullptr;
	for (const auto& [begin, end] : ranges) {
		const int depth = static_cast<int>(brackets.size());
		brackets.push_back(std::make_unique<CTextMarkupBracket>(CTextMarkupBracket{begin, end, parent, depth}));
		parent = brackets.back().get();
	}
	return brackets;
}

TEST(TextMarkup, JoinsWhatIsSaidAboutAWord)
{
	CTextMarkup markup;
	auto label = makeItem(5, 8), classes = makeItem(5, 8), second = makeItem(5, 8);
	label->UserLabel = u"x";
	classes->LexicalClass = 7;
	classes->PreferredLexicalClass = {9, 3};
	second->UserLabel = u"y";
	markup.AddItem(makeItem(5, 8, TType::ElliptedCore));
	markup.AddItem(makeItem(1, 2, TType::ElliptedCore));
	markup.AddItem(std::move(label));
	markup.AddItem(std::move(classes));

	// Four items went in. The label and the classes had the same range and type and became one,
	// while the two ellipted cores stay apart from it.
	ASSERT_EQ(markup.MarkedWords().size(), 3u);
	const CTextMarkupItem* item = markup.FindItem(5, 8, TType::Word);
	ASSERT_NE(item, nullptr);
	EXPECT_EQ(item->UserLabel, u"x");
	EXPECT_EQ(item->LexicalClass, 7);
	// Lists of classes are kept sorted: 9, 3 went in.
	EXPECT_EQ(item->PreferredLexicalClass, (CArray<std::int32_t>{3, 9}));
	EXPECT_TRUE(markup.AttributeKinds().Contains(CTextMarkupItem::TAttribute::UserLabel));
	EXPECT_EQ(markup.FindItem(5, 8, TType::BracketedConstituent), nullptr);
	// The word already has the label x, and a different one cannot be joined with it.
	EXPECT_THROW(markup.AddItem(std::move(second)), CInternalException);

	CArray<const CTextMarkupItem*> found;
	EXPECT_TRUE(markup.FindItemsInside(1, 8, found));
	EXPECT_EQ(found.size(), 2u);
	// The items at 5 to 8 reach beyond 7 and the one at 1 to 2 begins too early; an item counts
	// only if it lies wholly inside.
	EXPECT_FALSE(markup.FindItemsInside(2, 7, found));

	// The parent of a word is the item that remains.
	CTextMarkup::CItems items;
	for (const int begin : {0, 0, 4})
		items.push_back(makeItem(begin, begin + 3));
	// The links point to one of two items that are about to be joined. Whichever of them is kept,
	// Set has to redirect both links to it.
	items[2]->ParentWord = items[2]->PreferredParentWord = items[1].get();
	markup.Set(std::move(items), {}, {});
	EXPECT_EQ(markup.FindItem(4, 7, TType::Word)->ParentWord, markup.FindItem(0, 3, TType::Word));
	EXPECT_EQ(markup.FindItem(4, 7, TType::Word)->PreferredParentWord, markup.FindItem(0, 3, TType::Word));
}

TEST(TextMarkup, AcceptsConstituentsThatRespectIt)
{
	CTextMarkup brackets, constituents;
	brackets.Set({}, makeBrackets({{0, 10}, {2, 5}}), {});
	constituents.AddItem(makeItem(2, 5, TType::BracketedConstituent));
	struct {
		int OuterBegin, InnerBegin, InnerEnd, OuterEnd;
		bool Loose, Strict; // with the brackets
		bool Constituents;
	} const cases[] = {
		{2, 2, 5, 5, true, true, true},   {3, 3, 7, 7, false, false, false}, {3, 3, 4, 4, true, false, true},
		{0, 0, 10, 10, true, true, true}, {6, 6, 8, 8, true, false, true},
	};
	// A range that crosses a bracket is always refused: 3 to 7 runs over the end of the bracket 2
	// to 5. A range that lies inside a bracket without filling it, such as 3 to 4 or 6 to 8,
	// passes the loose test but not the strict one, which 2 to 5 and 0 to 10 pass. A bracketed
	// constituent acts like a loose bracket.
	for (const auto& [ob, ib, ie, oe, loose, strict, other] : cases) {
		EXPECT_EQ(brackets.IsRangeConsistent(ob, ib, ie, oe, CTextMarkup::TBrackets::Loose), loose) << ob << "-" << oe;
		EXPECT_EQ(brackets.IsRangeConsistent(ob, ib, ie, oe, CTextMarkup::TBrackets::Strict), strict)
			<< ob << "-" << oe;
		EXPECT_EQ(constituents.IsRangeConsistent(ob, ib, ie, oe, CTextMarkup::TBrackets::Loose), other)
			<< ob << "-" << oe;
	}
}

TEST(TextMarkup, MovesWithTheTextThatLosesItsSigns)
{
	CTextPositionMap map(100, 11); // "a [bc] d{e}" and its end, without the brackets
	// The ranges need not be in order. A removed sign takes the new position of the character
	// behind it: the old 102 and 103 both become 102, so on the way back 102 has the first old
	// position 102 and the last 103.
	map.RemoveRanges({{105, 106}, {102, 103}, {108, 109}, {110, 111}});
	EXPECT_EQ(map.OldToNew, (CArray<std::int32_t>{100, 101, 102, 102, 103, 104, 104, 105, 106, 106, 107}));
	EXPECT_EQ(map.NewToOldFirst[2], 102);
	EXPECT_EQ(map.NewToOldLast[2], 103);

	CTextMarkup markup;
	CTextMarkup::CItems items;
	items.push_back(makeItem(103, 105));
	// The items and brackets are given in old positions and stored in new ones: 103 to 105 becomes
	// 102 to 104, and the bracket 102 to 106 ends at 104.
	markup.Set(std::move(items), makeBrackets({{102, 106}}), {}, map);
	EXPECT_NE(markup.FindItem(102, 104, TType::Word), nullptr);
	EXPECT_EQ(markup.Brackets()[0]->End, 104);
}

TEST(TextMarkup, MovesWithTheTextWhoseSignsGrow)
{
	CTextPositionMap map(10, 5); // "a*b*" and its end, with three signs for each asterisk
	// Each asterisk grows by two positions: the b moves from 12 to 14, the second asterisk from 13
	// to 15 and the end from 14 to 18.
	map.ExpandCharacters(CArray<std::int32_t>{11, 13}, 3);
	EXPECT_EQ(map.OldToNew, (CArray<std::int32_t>{10, 11, 14, 15, 18}));
	EXPECT_EQ(map.GetOldBegin(12), 11) << "a part of the sign begins and ends where the sign does";
	EXPECT_EQ(map.GetOldEnd(12), 12);

	CTextMarkup markup;
	markup.AddItem(makeItem(12, 13));
	markup.AddItem(makeItem(2, 4)); // elsewhere in the document
	// Behind the mapped text an item moves by the whole growth, 18 - 14 = 4, and arrives at 24;
	// one before the text stays where it is.
	markup.AddItem(makeItem(20, 21));
	markup.ApplyPositionMap(map);
	for (const auto& [begin, end] : {std::pair(14, 15), {2, 4}, {24, 25}})
		EXPECT_NE(markup.FindItem(begin, end, TType::Word), nullptr) << begin;
}

TEST(TextMarkup, CanBeTakenInParts)
{
	CTextPositionMap map(100, 31); // thirty characters, with a sign before and behind the ten in the middle
	map.RemoveRanges({{110, 111}, {121, 122}});
	CTextMarkup whole, part;
	CTextMarkup::CItems items;
	for (const int begin : {101, 112, 115, 125})
		items.push_back(makeItem(begin, begin + 2));
	// A chain of parents: the third item hangs on the fourth and that on the first. The part will
	// contain the third only.
	items[2]->ParentWord = items[3].get();
	items[3]->ParentWord = items[0].get();
	whole.Set(std::move(items), makeBrackets({{100, 130}, {111, 121}}), std::array{7}, map);
	// The limits are new positions. Old 111 to 121, the ten characters in the middle, became 110
	// to 120 when the sign before them went.
	part.CopyPartFrom(whole, 110, 120);

	// Two items lie in the part, at 111 and 114. The one at 123 lies outside but comes along as
	// the parent of the second; its own parent is left behind, so that link is null.
	EXPECT_EQ(part.MarkedWords().size(), 3u);
	EXPECT_EQ(part.FindItem(114, 116, TType::Word)->ParentWord, part.FindItem(123, 125, TType::Word));
	EXPECT_EQ(part.FindItem(123, 125, TType::Word)->ParentWord, nullptr) << "nobody asks for its parent";
	EXPECT_EQ(part.GetBracketAt(115)->Parent, part.Brackets()[0].get());
	EXPECT_EQ(part.WholeTextPreferredClasses().size(), 1u);
	// The old positions 110 to 122 lead to the new ones 110 to 120. Both removed signs are among
	// them, which makes 13 entries.
	EXPECT_EQ(part.PositionMap().OldToNew.size(), 13u);
	for (int position = 110; position <= 120; ++position) {
		EXPECT_EQ(part.PositionMap().GetOldBegin(position), map.GetOldBegin(position)) << position;
		EXPECT_EQ(part.PositionMap().GetOldEnd(position), map.GetOldEnd(position)) << position;
	}
}

TEST(TextMarkup, SurvivesCopiesAndArchives)
{
	DictionaryWriter::CDictionary description(1033);
	description.Grammar.AddCategory({u"Number", TGrammarCategoryKind::Morphological, {u"Singular", u"Plural"}});
	const CCompiledDictionary dictionary(description);

	auto markup = std::make_unique<CTextMarkup>();
	CTextMarkup::CItems items;
	items.push_back(makeItem(1, 3));
	items.push_back(makeItem(4, 6));
	CTextMarkup::CBrackets brackets = makeBrackets({{0, 9}, {1, 7}});
	// The links are set before the lists are moved into Set; moving hands over the owning
	// pointers, while the items and brackets keep their addresses.
	items[0]->ParentWord = items[1].get();
	items[0]->BracketArc = brackets[1].get();
	items[0]->GrammarValue.emplace_back().Category = 0;
	// Plural comes before Singular on purpose: the log has to show them in this order after the
	// copy and the archive.
	items[0]->GrammarValue[0].Grammemes.push_back(1);
	items[0]->GrammarValue[0].Grammemes.push_back(0);
	markup->Set(std::move(items), std::move(brackets), {});

	CMemoryBlobFile file;
	{
		CArchive archive(file, TArchiveDirection::Storing);
		markup->Serialize(archive, *dictionary);
		archive.Close();
	}
	CTextMarkup copy, loaded;
	copy.CopyFrom(*markup);
	// The original goes before the checks, so a link in the copy that still led into it would not
	// go unnoticed.
	markup.reset();
	file.Seek(0, TSeekFrom::Begin);
	CArchive archive(file, TArchiveDirection::Loading);
	loaded.Serialize(archive, *dictionary);

	for (const CTextMarkup* same : {&copy, &loaded}) {
		const CTextMarkupItem* item = same->FindItem(1, 3, TType::Word);
		ASSERT_NE(item, nullptr);
		EXPECT_EQ(item->ParentWord, same->FindItem(4, 6, TType::Word));
		EXPECT_EQ(item->BracketArc, same->Brackets()[1].get());
		EXPECT_EQ(item->BracketArc->Parent, same->Brackets()[0].get());

		const CUnicodeString path = TempFile::New(u"log", u".xml");
		CXmlLog log(path);
		WriteTextMarkup(log, *same, *dictionary);
		log.Close();
		const CXmlLogReader reader(path);
		// The reader has taken in the file when it was constructed, so the file can be deleted
		// before its content is examined.
		TempFile::Delete(path);
		const CLogElement* words = reader.Root().Find("MarkedWords");
		ASSERT_NE(words, nullptr);
		EXPECT_EQ(words->Value("GrammarValue"), "<Plural | Singular>");
		EXPECT_EQ(words->Value("ParentWord"), "[4, 6)");
	}
}

TEST(TextMarkup, ArchivesFromOutsideAreChecked)
{
	DictionaryWriter::CDictionary description(1033);
	const CCompiledDictionary dictionary(description);
	// Loads a small markup, changed in some way, in place of another one. It has little memory for that.
	using TChange = void (*)(CTextMarkup&);
	// Stores a markup that was changed in memory, so the archive has the right form and just one
	// value in it is wrong. Only a failed check counts as a refusal; any other exception leaves
	// the function and fails the test.
	const auto isAccepted = [&](TChange change) {
		CTextMarkup markup;
		markup.Set({}, makeBrackets({{0, 9}, {1, 7}}), {}, CTextPositionMap(0, 10));
		markup.AddItem(makeItem(1, 3));
		markup.AddItem(makeItem(4, 6));
		change(markup);
		CMemoryBlobFile file;
		CArchive stored(file, TArchiveDirection::Storing);
		markup.Serialize(stored, *dictionary);
		stored.Close();
		file.Seek(0, TSeekFrom::Begin);

		// From the switcher on, memory comes from this small heap, so a load that reserved space
		// by a huge number in the archive would run into the limit. The order matters: the markup
		// is destroyed first, then the switcher, then the heap.
		CSembraHeap heap;
		heap.SetLimits({.MaximumSize = 10'000});
		const CMemoryManagerSwitcher limited(&heap);
		CTextMarkup loaded;
		loaded.AddItem(makeItem(0, 1));
		try {
			CArchive archive(file, TArchiveDirection::Loading);
			loaded.Serialize(archive, *dictionary);
			return true;
		} catch (const CCheckException&) {
			// The item that was there before the load must be gone as well, not just the part that
			// was read.
			EXPECT_TRUE(loaded.GetItemsOfType(TType::Word).empty() && loaded.MarkedWords().empty() &&
			            loaded.Brackets().empty() && loaded.PositionMap().IsEmpty());
			return false;
		}
	};
	// A bracket may end far behind the text, and its length must not cost memory: the load
	// succeeds within the small heap.
	EXPECT_TRUE(isAccepted([](CTextMarkup& markup) { markup.Brackets()[0]->End = 100'000'000; }));
	// Each entry spoils one rule: positions that are not negative, ends behind begins, items in
	// order, numbers that the dictionary knows, brackets inside their parents, and no bracket as
	// its own parent. The inner bracket is made to end at 10 while the outer one ends at 9.
	const TChange damages[] = {
		[](CTextMarkup& markup) { markup.MarkedWords()[0]->BeginPos = -1; },
		[](CTextMarkup& markup) { markup.MarkedWords()[0]->EndPos = 0; },
		[](CTextMarkup& markup) { markup.MarkedWords()[1]->BeginPos = 0; }, // out of order
		[](CTextMarkup& markup) { markup.MarkedWords()[0]->LexicalClass = 5000; },
		[](CTextMarkup& markup) { markup.MarkedWords()[0]->PreferredLexicalClass = {-2}; },
		[](CTextMarkup& markup) { markup.MarkedWords()[0]->ProhibitedLexicalClass = {5000}; },
		[](CTextMarkup& markup) { markup.MarkedWords()[0]->SurfaceSlot = 5000; },
		[](CTextMarkup& markup) { markup.MarkedWords()[0]->SemanticSlot = 5000; },
		[](CTextMarkup& markup) { markup.MarkedWords()[0]->GrammarValue.emplace_back().Category = 5000; },
		[](CTextMarkup& markup) { markup.Brackets()[1]->End = 10; },
		[](CTextMarkup& markup) { markup.Brackets()[0]->Parent = markup.Brackets()[0].get(); },
		[](CTextMarkup& markup) { markup.Set({}, {}, std::array{5000}); },
		[](CTextMarkup& markup) {
			CTextPositionMap map(0, 10);
			// The tables that lead back to old positions have an entry for each new one, so this
			// single value would ask for a hundred million entries.
			map.OldToNew.back() = 100'000'000;
			markup.Set({}, {}, {}, map);
		},
	};
	// The message is the index of the entry, found from its address; the loop variable has to be a
	// reference for that.
	for (const TChange& damage : damages)
		EXPECT_FALSE(isAccepted(damage)) << &damage - damages;
}
