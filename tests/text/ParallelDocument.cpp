/*
 * Checks what a parallel document does with its source and target: making the target anew from the
 * source, copying texts and blocks across, and keeping sections and alignment points in step while
 * either text is edited. The fixture puts a source of four paragraphs into a pair and keeps the
 * target that the pair returns; most tests first call RenewTarget so that both texts start out
 * alike. The last two tests concern attributes of words and sentences and need no pair.
 */
#include "text/DocumentView.h"

using namespace Text;
using namespace TextAttributes;

namespace {

class ParallelDocument : public testing::Test {
protected:
	const CPtr<IParallelDocument> pair = CreateObject<IParallelDocument>(u"Sembra.Text.ParallelDocument");
	const CPtr<ITextDocument> source = MakeDocument(u"one|two|three|four|");
	// Fetched once in SetUp and still good after RenewTarget, which fills this same document.
	CPtr<ITextDocument> target;

	void SetUp() override
	{
		pair->SetDocument(DS_Source, source);
		target = pair->GetDocument(DS_Target);
	}
};

} // namespace

TEST_F(ParallelDocument, RenewsTheTarget)
{
	const CPtr<IBlock> root = source->GetRootBlock();
	const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
	root->InsertChild(*table, root->GetFirstChild().Get());
	source->AddFurtherBlockTree();

	const auto at = [this](int offset) { return source->GetPosition(offset); };
	CTextStyle bold;
	bold.Flags = TSF_Bold;
	source->SetStyle(bold, *at(0), *at(3));
	const auto label = CreateObject<ILabeledWord>(LabeledWord);
	label->SetLabel(u"label");
	source->SetRangeAttribute(LabeledWord, label, *at(0), *at(2));
	// With the table's empty cell at offset 4, "two" begins at 5. The label object is the same as
	// the one on 0 to 2.
	source->SetRangeAttribute(LabeledWord, label, *at(5), *at(7));
	source->SetRangeAttribute(ProperNameInText, CreateObject<IProperNameInText>(ProperNameInText), *at(0), *at(3));

	// Old text in the target has to be gone after the renewal, not merely added to.
	target->ReplaceText(*target->GetBegin(), *target->GetBegin(), u"an old translation");
	pair->RenewTarget();
	EXPECT_EQ(Describe(*target), Describe(*source));
	EXPECT_EQ(target->GetStyle(*target->GetPosition(2)).Flags, TSF_Bold);
	// The label is copied, not shared: the target has an object of its own that equals the one in
	// the source.
	const CPtr<IObject> copy = target->GetRangeAttribute(LabeledWord, *target->GetBegin());
	EXPECT_NE(copy, label);
	EXPECT_TRUE(label->Equals(*QueryInterface<ITextAttribute>(copy)));
	EXPECT_EQ(target->GetRangeAttribute(LabeledWord, *target->GetPosition(5)), copy) << "one object here, one there";
	EXPECT_FALSE(target->FindAttribute(ProperNameInText, *target->GetBegin())) << "a result that belongs to the source";
}

TEST_F(ParallelDocument, CopiesTextsAndBlocks)
{
	pair->RenewTarget();
	const CPtr<IBlock> root = target->GetRootBlock(), first = root->GetFirstChild();
	// The copied text takes the place of the target range: "three" over the "ne" of "one" gives
	// "othree".
	pair->CopyText(*source->FindText(u"three", *source->GetBegin()), *target->FindText(u"ne", *target->GetBegin()));
	EXPECT_EQ(GetText(*target), "othree|two|three|four|");

	const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
	source->GetRootBlock()->AppendChild(*table);
	source->ReplaceText(*table->GetRange()->GetBegin(), *table->GetRange()->GetBegin(), u"cell");
	const CPtr<IBlock> copy = pair->CopyBlock(*table, *root, first.Get());
	EXPECT_TRUE(QueryInterface<ITable>(copy));
	// A null previous block puts the copy first, as with InsertChild.
	pair->CopyBlock(*source->GetRootBlock()->GetFirstChild(), *root, nullptr);
	EXPECT_EQ(Describe(*target), "[one| othree| table[0,0[cell|]] two| three| four|]");
	EXPECT_EQ(GetText(*copy->GetRange()), "cell|");
	// A copied cell keeps its column and row, so the table now has two cells that both say 0,0.
	pair->CopyBlock(*table->GetFirstChild(), *copy, copy->GetFirstChild().Get());
	EXPECT_EQ(Describe(copy), "table[0,0[cell|] 0,0[cell|]]");
	// A cell can go only into a table, and a block to be copied must come from the source; the
	// last call offers one from the target.
	EXPECT_THROW(pair->CopyBlock(*table->GetFirstChild(), *root, nullptr), CInternalException);
	EXPECT_THROW(pair->CopyBlock(*copy, *root, nullptr), CInternalException);
}

TEST_F(ParallelDocument, KeepsSectionsAndPointsTogether)
{
	pair->RenewTarget();
	const auto at = [](const CPtr<ITextDocument>& document, std::u16string_view text) {
		return document->FindText(text, *document->GetBegin())->GetBegin();
	};
	// In both texts "two" begins at 4, "three" at 8 and "four" at 14.
	const int second = pair->BeginSection(*at(source, u"two"), *at(target, u"two"));
	const int third = pair->BeginSection(*at(source, u"four"), *at(target, u"four"));
	pair->AddAlignmentPoint(*at(source, u"two"), *at(target, u"two"));
	pair->AddAlignmentPoint(*at(source, u"three"), *at(target, u"three"));
	pair->AddAlignmentPoint(*at(source, u"four"), *at(target, u"four"));

	// "eins" is one character longer than "one", so the marks in the target move on by one while
	// those in the source stay: 4-4 becomes 4-5.
	target->ReplaceText(*target->GetBegin(), *target->GetPosition(3), u"eins");
	EXPECT_EQ(pair->GetSection(DS_Target, *target->GetPosition(4)), pair->GetFirstSection());
	EXPECT_EQ(pair->GetSection(DS_Target, *at(target, u"two")), second);
	EXPECT_EQ(pair->GetSection(DS_Source, *source->GetEnd()), third);
	EXPECT_EQ(pair->GetLastSection(), third);

	const auto describePoints = [&](int section) {
		std::string text;
		for (const CAlignmentPoint& point : pair->GetAlignmentPoints(section)) {
			text += std::to_string(point.Source->GetOffset()) + "-" + std::to_string(point.Target->GetOffset()) + " ";
		}
		return text;
	};
	EXPECT_EQ(describePoints(second), "4-5 8-9 ");
	EXPECT_TRUE(pair->HasAlignmentPoint(*at(source, u"three")));
	EXPECT_FALSE(pair->HasAlignmentPoint(*at(source, u"hree")));
	// The first section takes over the text and the points of the second and keeps its own number;
	// the third is not touched.
	pair->JoinSections(pair->GetFirstSection(), second);
	EXPECT_EQ(pair->GetSection(DS_Target, *at(target, u"three")), pair->GetFirstSection());
	EXPECT_EQ(pair->GetSection(DS_Target, *at(target, u"four")), third);
	EXPECT_EQ(describePoints(pair->GetFirstSection()), "4-5 8-9 ");

	// A new target has the marks of the source and no others, also at its very begin and end.
	pair->AddAlignmentPoint(*at(source, u"ne"), *target->GetBegin());
	pair->BeginSection(*at(source, u"our"), *target->GetBegin());
	pair->BeginSection(*at(source, u"ur"), *target->GetEnd());
	pair->RenewTarget();
	EXPECT_EQ(describePoints(pair->GetFirstSection()), "1-1 4-4 8-8 ");
	// The end of the text is included, where there is a section but no character.
	for (int offset = 0; offset <= source->GetLength(); ++offset) {
		EXPECT_EQ(pair->GetSection(DS_Target, *target->GetPosition(offset)),
		          pair->GetSection(DS_Source, *source->GetPosition(offset)));
	}
}

TEST_F(ParallelDocument, JoinsSectionsThoughAnEditHasTakenOneFromTheTarget)
{
	pair->RenewTarget();
	const auto begin = [this](int offset) {
		return pair->BeginSection(*source->GetPosition(offset), *target->GetPosition(offset));
	};
	const int two = begin(4), three = begin(8), four = begin(14);
	// This removes "wo|t" and with it the place at 8 where section three began in the target,
	// though the source still has it.
	target->ReplaceText(*target->GetPosition(5), *target->GetPosition(9), u"");
	pair->JoinSections(three, four);
	EXPECT_EQ(pair->GetSection(DS_Source, *source->GetEnd()), three);
	// Joining three and four takes away the start of four as well. With neither left in the
	// target, its text up to the end belongs to two, the section before them.
	EXPECT_EQ(pair->GetSection(DS_Target, *target->GetPosition(4)), two);
	EXPECT_EQ(pair->GetSection(DS_Target, *target->GetEnd()), two);
}

TEST(TextAttributes, WordsOfferTheirVariantsAndTwoMore)
{
	const auto word = CreateObject<IWordInParallelText>(WordInParallelText);
	// Without a variant there is no class to name, and the answer is -1.
	EXPECT_EQ(word->GetFirstClassId(), -1);
	word->AddVariant(12, u"PLANT", u"Baum");
	word->SetWord({0x409, u"tree", u"трии", u"tree", 1});
	EXPECT_EQ(word->GetFirstClassId(), 12);
	EXPECT_FALSE(word->IsMarked());
	// Variants come first, then the word left as it is, then its transliteration, so one variant
	// makes three choices.
	const std::pair<TWordChoiceKind, std::u16string_view> choices[] = {
		{WCK_Variant, u"Baum"}, {WCK_DoNotTranslate, u"tree"}, {WCK_Transliterate, u"трии"}};
	ASSERT_EQ(word->GetChoiceCount(), 3);
	for (int i = 0; i < 3; ++i) {
		// Choices are counted from 1, so 3 is the last valid one here and 4 is refused.
		EXPECT_EQ(word->GetChoice(i + 1).Kind, choices[i].first);
		EXPECT_EQ(word->GetChoice(i + 1).Text, choices[i].second);
	}
	word->Choose(3);
	EXPECT_TRUE(word->IsMarked());
	EXPECT_THROW(word->Choose(4), CInternalException);
	EXPECT_TRUE(word->Equals(*QueryInterface<ITextAttribute>(DuplicateObject(*word))));
}

TEST(TextAttributes, SentencesKnowTheirTexts)
{
	const CPtr<ITextDocument> document = MakeDocument(u"It is. It is not.|");
	const auto at = [&](int offset) { return document->GetPosition(offset); };
	const auto sentence = CreateObject<ISentenceInText>(SentenceInText);
	// Before SetText even an empty stretch does not match, so having no text differs from having
	// an empty one.
	EXPECT_FALSE(sentence->HasText(DS_Source, *at(0), *at(0)));
	sentence->SetText(DS_Source, *at(0), *at(6));
	EXPECT_TRUE(sentence->HasText(DS_Source, *at(0), *at(6)));
	EXPECT_FALSE(sentence->HasText(DS_Target, *at(0), *at(6)));
	EXPECT_FALSE(sentence->HasText(DS_Source, *at(0), *at(7)));
	// The offsets 0 to 6 are the same as before, but "it is." is no longer the text that was set,
	// and the match fails.
	document->ReplaceText(*at(0), *at(1), u"i");
	EXPECT_FALSE(sentence->HasText(DS_Source, *at(0), *at(6)));
}
