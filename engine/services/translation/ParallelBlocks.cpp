/*
 * Ties the blocks of a source and its target by giving both the same attribute object, and later
 * recognises pairs by the identity of that object. The two trees are walked in step, parents
 * before children, with one counter for the main tree and the further ones. Other functions climb
 * from blocks to their ancestors or clear what the engine has attached to a text.
 */
#include "services/translation/ParallelBlocks.h"

#include "base/ObjectRegistry.h"

using namespace Text;

static const CClassRegistration<CParallelBlockAttribute> registration(CParallelBlockAttribute::Name);

// --- Pairs of blocks

void TieBlocks(IBlock& source, IBlock& target, std::int32_t id)
{
	// One object for both blocks, not two equal ones: ShareParallelBlockAttribute compares the
	// objects, and renumber changes the Id for both sides through the source alone.
	const auto attribute = MakeObject<CParallelBlockAttribute>();
	attribute->Id = id;
	source.SetAttribute(CParallelBlockAttribute::Name, attribute);
	target.SetAttribute(CParallelBlockAttribute::Name, attribute);
}

// Where a user has edited both texts, the sections of the host may not fit together any more.
static void addAlignmentPoint(IParallelDocument& pair, const IBlock& source, const IBlock& target)
{
	const CPtr<ITextPosition> sourceBegin = source.GetRange()->GetBegin(), targetBegin = target.GetRange()->GetBegin();
	// A block and its first child may begin at the same position. The parent comes first and sets
	// the point, and the child then finds it there.
	if (pair.GetSection(DS_Source, *sourceBegin) == pair.GetSection(DS_Target, *targetBegin) &&
	    !pair.HasAlignmentPoint(*sourceBegin))
		pair.AddAlignmentPoint(*sourceBegin, *targetBegin);
}

// Numbers go depth first: a root gets 0, its first child 1, a child of that one 2, and the second
// child of the root 3.
void AssignParallelBlockIds(IParallelDocument& pair, IBlock& source, IBlock& target, std::int32_t& counter)
{
	TieBlocks(source, target, counter++);
	addAlignmentPoint(pair, source, target);

	CPtr<IBlock> sourceChild = source.GetFirstChild(), targetChild = target.GetFirstChild();
	for (; sourceChild && targetChild; sourceChild = sourceChild->GetNextSibling()) {
		AssignParallelBlockIds(pair, *sourceChild, *targetChild, counter);
		targetChild = targetChild->GetNextSibling();
	}
	// Both lists must run out together. With three children against two, the loop stops with a
	// source child left over, and this fails after the earlier pairs have been tied.
	Verify(!sourceChild && !targetChild, "a block and its translation are not built alike");
}

void AssignParallelBlockIds(IParallelDocument& pair)
{
	const CPtr<ITextDocument> source = pair.GetDocument(DS_Source), target = pair.GetDocument(DS_Target);
	const int furtherTrees = source->GetFurtherBlockTreeCount();
	Verify(furtherTrees == target->GetFurtherBlockTreeCount(), "a document and its translation are not built alike");
	// Shared by all trees, so that an Id is unique in the whole document.
	std::int32_t counter = 0;
	AssignParallelBlockIds(pair, *source->GetRootBlock(), *target->GetRootBlock(), counter);
	for (int i = 0; i < furtherTrees; ++i)
		AssignParallelBlockIds(pair, *source->GetFurtherBlockTree(i), *target->GetFurtherBlockTree(i), counter);
}

static void renumber(const IBlock& block, std::int32_t& counter)
{
	// A block without the attribute uses up no number, but its children are still visited.
	if (const CPtr<IObject> attribute = block.GetAttribute(CParallelBlockAttribute::Name))
		TextAttributes::As<CParallelBlockAttribute>(attribute).Id = counter++;
	for (CPtr<IBlock> child = block.GetFirstChild(); child; child = child->GetNextSibling())
		renumber(*child, counter);
}

// Closes gaps in the numbers: 0, 1, 4 in the order of the walk become 0, 1, 2. Only the source is
// walked, since tied blocks share their attribute.
void RenumberParallelBlocks(const IParallelDocument& pair)
{
	const CPtr<ITextDocument> source = pair.GetDocument(DS_Source);
	std::int32_t counter = 0;
	renumber(*source->GetRootBlock(), counter);
	for (int i = 0; i < source->GetFurtherBlockTreeCount(); ++i)
		renumber(*source->GetFurtherBlockTree(i), counter);
}

bool ShareParallelBlockAttribute(const IBlock& a, const IBlock& b)
{
	const CPtr<IObject> attribute = a.GetAttribute(CParallelBlockAttribute::Name);
	// Two blocks without the attribute are no pair, hence the test for null first.
	return attribute && attribute == b.GetAttribute(CParallelBlockAttribute::Name);
}

bool AreParallelBlocks(CPtr<IBlock> a, CPtr<IBlock> b)
{
	while (a && b && ShareParallelBlockAttribute(*a, *b)) {
		a = a->GetParent();
		b = b->GetParent();
	}
	// True only if both chains ran out together, so blocks at different depths are not parallel
	// even if their lower ancestors match.
	return !a && !b;
}

bool IsTranslated(const IParallelDocument& pair)
{
	return ShareParallelBlockAttribute(*pair.GetDocument(DS_Source)->GetRootBlock(),
	                                   *pair.GetDocument(DS_Target)->GetRootBlock());
}

// --- Trees

CPtr<IBlock> FindCommonAncestorBlock(const CPtr<IBlock>& a, const CPtr<IBlock>& b)
{
	// Climbing from b upwards makes the first match the nearest common ancestor: if b lies inside
	// a, the answer is a. A block counts as its own ancestor here.
	CArray<CPtr<IBlock>> ancestors;
	for (CPtr<IBlock> block = a; block; block = block->GetParent())
		ancestors.push_back(block);
	for (CPtr<IBlock> block = b; block; block = block->GetParent()) {
		const auto isSame = [&](const CPtr<IBlock>& ancestor) { return ancestor->IsSameBlock(*block); };
		if (std::ranges::any_of(ancestors, isSame))
			return block;
	}
	GenerateInternalError("blocks of two trees have nothing in common");
}

// A root is its own answer; the block must not be null.
CPtr<IBlock> GetRootOfBlock(CPtr<IBlock> block)
{
	while (CPtr<IBlock> parent = block->GetParent())
		block = std::move(parent);
	return block;
}

// --- Attributes of the text

void RemoveEngineAttributesInRange(const ITextRange& range)
{
	using namespace TextAttributes;
	// An empty range leaves the preferred classes of the document alone, too.
	if (range.IsEmpty())
		return;
	const CPtr<ITextPosition> begin = range.GetBegin(), end = range.GetEnd();
	ITextDocument& document = begin->GetDocument();
	for (const std::u16string_view name :
	     {ProperNameInText, SentenceInText, WordInParallelText, UnknownWordInText, ForbiddenClassRule, ExactClassRule,
	      ExactSemanticSlotRule, FixedParentRule, LabeledWord, LabeledPronounWord, SyntaxPronounWord, FixedMarkedCore})
		document.SetRangeAttribute(name, nullptr, *begin, *end);
	// Belongs to the document and not to a range, so it goes even if the range covers only a part
	// of the text.
	document.SetAttribute(PreferredClassList, nullptr);
}
