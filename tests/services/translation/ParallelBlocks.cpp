/*
 * Checks the numbers that pair the blocks of a source document with those of its translation. The
 * first test numbers a pair, inserts a table on both sides, numbers that alone and then renumbers
 * the whole; it needs trees of the same shape on both sides until the last step breaks this. The
 * second removes the engine's attributes from a range and looks at what stays.
 */
#include "services/translation/ParallelBlocks.h"

#include "services/translation/TranslatedDocument.h"

using namespace Text;

namespace {

// The numbers of the blocks in the order of the tree; "-" for a block without one.
std::string describeIds(const CPtr<IBlock>& block)
{
	const auto attribute = QueryInterface<CParallelBlockAttribute>(block->GetAttribute(CParallelBlockAttribute::Name));
	std::string text = attribute ? std::to_string(attribute->Id) : "-";
	// A block comes before its children, so the text lists the tree in preorder.
	for (CPtr<IBlock> child = block->GetFirstChild(); child; child = child->GetNextSibling())
		text += " " + describeIds(child);
	return text;
}

} // namespace

TEST(ParallelBlocks, NumberPairsInTheOrderOfTheSource)
{
	const CPtr<ITextDocument> source = MakeDocument(u"one|two|");
	// The further tree is numbered on from the first: 0 to 2 are the root and its two paragraphs,
	// 3 and 4 belong to the second tree.
	source->AddFurtherBlockTree();
	const CPtr<IParallelDocument> pair = MakePair(source);
	pair->RenewTarget();
	AssignParallelBlockIds(*pair);
	const CPtr<ITextDocument> target = pair->GetDocument(DS_Target);
	EXPECT_EQ(describeIds(source->GetRootBlock()), "0 1 2");
	EXPECT_EQ(describeIds(target->GetFurtherBlockTree(0)), "3 4");
	EXPECT_EQ(pair->GetAlignmentPoints(pair->GetFirstSection()).size(), 3);

	const CPtr<IBlock> root = source->GetRootBlock(), second = root->GetLastChild();
	const CPtr<IBlock> table = CreateObject<ITable>(u"Sembra.Text.Table");
	root->InsertChild(*table, root->GetFirstChild().Get());
	const CPtr<IBlock> copy =
		pair->CopyBlock(*table, *target->GetRootBlock(), target->GetRootBlock()->GetFirstChild().Get());
	// The counter starts at 0 again, so the table's numbers repeat some that are in use until the
	// whole pair is renumbered. The table brings three blocks, which then get 1 to 3, and the
	// paragraphs move on to 4 and 5.
	std::int32_t counter = 0;
	AssignParallelBlockIds(*pair, *table, *copy, counter);
	RenumberParallelBlocks(*pair);
	EXPECT_EQ(describeIds(target->GetRootBlock()), "0 1 2 3 4 5");
	EXPECT_TRUE(ShareParallelBlockAttribute(*second, *target->GetRootBlock()->GetLastChild()));
	// The two last blocks both have the number 5, while the root has 0.
	EXPECT_FALSE(ShareParallelBlockAttribute(*second, *root));

	EXPECT_TRUE(FindCommonAncestorBlock(table->GetFirstChild()->GetFirstChild(), second)->IsSameBlock(*root));
	// The other tree has a root of its own, so the two blocks share no ancestor.
	EXPECT_THROW(FindCommonAncestorBlock(second, source->GetFurtherBlockTree(0)), CInternalException);

	// Taken out of the source alone, so the target has three blocks more.
	root->RemoveChild(*table);
	EXPECT_THROW(AssignParallelBlockIds(*pair), CInternalException) << "the documents are not built alike";
}

TEST(ParallelBlocks, EngineAttributesGoWithTheListOfPreferredClasses)
{
	using namespace TextAttributes;
	const CPtr<ITextDocument> document = MakeDocument(u"one two|");
	const auto at = [&](int offset) { return document->GetPosition(offset); };
	document->SetIntegerAttribute(ForbiddenClassRule, 1, *at(0), *at(7));
	document->SetIntegerAttribute(UntranslatableText, 1, *at(0), *at(7));
	document->SetAttribute(PreferredClassList, CreateObject<IPreferredClassesList>(PreferredClassList));
	// An empty range removes nothing, not even the list, which is set on the document as a whole.
	RemoveEngineAttributesInRange(*document->GetRange(*at(3), *at(3)));
	EXPECT_TRUE(document->GetAttribute(PreferredClassList));
	// The rule is cut back to "one", in front of offset 3, but the list can't be cut and goes
	// entirely.
	RemoveEngineAttributesInRange(*document->GetRange(*at(3), *at(8)));
	EXPECT_FALSE(document->GetAttribute(PreferredClassList));
	EXPECT_EQ(DescribeAttribute(*document, ForbiddenClassRule), "one=1");
	EXPECT_EQ(DescribeAttribute(*document, UntranslatableText), "one two=1") << "a wish of the user";
}
