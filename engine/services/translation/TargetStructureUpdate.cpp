#include "services/translation/TargetStructureUpdate.h"

#include "services/translation/ParallelBlocks.h"

using namespace Text;

namespace {

// A block and its translation, or none.
struct CBlockPair {
	CPtr<IBlock> Source;
	CPtr<IBlock> Target;

	explicit operator bool() const { return static_cast<bool>(Source); }
};

// Goes down from a pair of blocks that both hold the stretch. What lies whole inside of it is copied anew; what only
// reaches into it is kept, and renewed up to there.
class CTargetStructureUpdater {
public:
	explicit CTargetStructureUpdater(IParallelDocument& pair)
		: pair(pair), source(pair.GetDocument(DS_Source)), target(pair.GetDocument(DS_Target))
	{
	}

	CPtr<ITextPosition> Update(const CParallelPosition& begin, const CParallelPosition& end)
	{
		Verify(source == &begin.Source->GetDocument() && target == &begin.Target->GetDocument(),
		       "a place in another document");
		const CBlockPair tree = findTree(begin);
		const auto isInside = [](const CParallelPosition& position) {
			return static_cast<bool>(position.SourceBlock->GetParent());
		};
		// Nothing before this place changes.
		const int result =
			isInside(begin) ? begin.Target->GetOffset() : tree.Target->GetRange()->GetBegin()->GetOffset();
		joinSections(begin, end);
		ReplaceTargetBlocks(tree, isInside(begin) ? &begin : nullptr, isInside(end) ? &end : nullptr);
		return target->GetPosition(result);
	}

private:
	IParallelDocument& pair;
	const CPtr<ITextDocument> source;
	const CPtr<ITextDocument> target;

	// --- Trees

	CBlockPair findTree(const CParallelPosition& position) const
	{
		const CPtr<IBlock> root = GetRootOfBlock(position.SourceBlock);
		if (position.TargetBlock)
			return {root, GetRootOfBlock(position.TargetBlock)};
		CPtr<IBlock> translation = findTranslatedNote(*root);
		if (!translation) {
			addMissingNotes();
			translation = findTranslatedNote(*root);
		}
		Verify(static_cast<bool>(translation), "a note without a translation");
		return {root, translation};
	}

	// It has come at the end of the target.
	CPtr<IBlock> findTranslatedNote(const IBlock& note) const
	{
		for (int i = target->GetFurtherBlockTreeCount(); i-- > 0;) {
			CPtr<IBlock> translation = target->GetFurtherBlockTree(i);
			if (ShareParallelBlockAttribute(note, *translation))
				return translation;
		}
		return nullptr;
	}

	// All at once, so that they stand in the order of the source. The user may have added notes to the target, too.
	void addMissingNotes() const
	{
		CHashSet<const IObject*> links;
		for (int i = 0; i < target->GetFurtherBlockTreeCount(); ++i)
			links.insert(target->GetFurtherBlockTree(i)->GetAttribute(CParallelBlockAttribute::Name).Get());
		for (int i = 0; i < source->GetFurtherBlockTreeCount(); ++i) {
			const CPtr<IBlock> note = source->GetFurtherBlockTree(i);
			const CPtr<IObject> link = note->GetAttribute(CParallelBlockAttribute::Name);
			if (!link || !links.contains(link.Get()))
				TieBlocks(*note, *target->AddFurtherBlockTree(), i); // numbered later
		}
	}

	// The new text belongs to the section that it begins in.
	void joinSections(const CParallelPosition& begin, const CParallelPosition& end) const
	{
		const auto join = [this](TDocumentSide side, const ITextPosition& from, const ITextPosition& to) {
			if (from.Compare(to) >= 0)
				return;
			const CPtr<ITextPosition> last = to.Clone();
			last->MoveBy(-1);
			pair.JoinSections(pair.GetSection(side, from), pair.GetSection(side, *last));
		};
		join(DS_Source, *begin.Source, *end.Source);
		join(DS_Target, *begin.Target, *end.Target);
	}

	// --- Blocks

	// The child of the parent that holds a block, which may be none.
	static CPtr<IBlock> findChild(const IBlock& parent, CPtr<IBlock> block)
	{
		while (block) {
			CPtr<IBlock> next = block->GetParent();
			Verify(static_cast<bool>(next), "a block outside of its parent");
			if (next->IsSameBlock(parent))
				break;
			block = std::move(next);
		}
		return block;
	}
	static CBlockPair findChildren(const CBlockPair& parents, const CParallelPosition* position)
	{
		if (position == nullptr)
			return {};
		return {findChild(*parents.Source, position->SourceBlock), findChild(*parents.Target, position->TargetBlock)};
	}

	// Without a place at one side, everything on that side is renewed.
	void ReplaceTargetBlocks(const CBlockPair& blocks, const CParallelPosition* begin,
	                         const CParallelPosition* end) const
	{
		Verify(ShareParallelBlockAttribute(*blocks.Source, *blocks.Target), "a block and its translation differ");
		if (QueryInterface<IParagraph>(blocks.Source)) {
			renewText(blocks, begin, end);
			return;
		}
		const CBlockPair first = findChildren(blocks, begin), last = findChildren(blocks, end);
		if (first && last && first.Source->IsSameBlock(*last.Source)) {
			ReplaceTargetBlocks(first, begin, end);
			return;
		}
		if (last)
			ReplaceTargetBlocks(last, nullptr, end);
		CopyChangedBlocks(blocks, first, last);
		if (first)
			ReplaceTargetBlocks(first, begin, nullptr);
	}

	// Those between two children. A block may never be without any, so the old ones go last.
	void CopyChangedBlocks(const CBlockPair& parents, const CBlockPair& first, const CBlockPair& last) const
	{
		const auto getNext = [](const IBlock& parent, const CPtr<IBlock>& child) {
			return child ? child->GetNextSibling() : parent.GetFirstChild();
		};
		const auto isInside = [](const CPtr<IBlock>& block, const CPtr<IBlock>& end) {
			return block && (!end || !block->IsSameBlock(*end));
		};
		CPtr<IBlock> previous = first.Target;
		for (CPtr<IBlock> block = getNext(*parents.Source, first.Source); isInside(block, last.Source);
		     block = block->GetNextSibling()) {
			previous = pair.CopyBlock(*block, *parents.Target, previous.Get());
			std::int32_t counter = 0; // numbered later, too
			AssignParallelBlockIds(pair, *block, *previous, counter);
			RemoveEngineAttributesInRange(*previous->GetRange());
		}
		for (CPtr<IBlock> old = getNext(*parents.Target, previous); isInside(old, last.Target);) {
			const CPtr<IBlock> next = old->GetNextSibling();
			parents.Target->RemoveChild(*old);
			old = next;
		}
	}

	// --- Text

	// Up to a place, or from it on. The end of the paragraph is no part of it.
	static CPtr<ITextRange> getText(const IBlock& paragraph, const CPtr<ITextPosition>& from,
	                                const CPtr<ITextPosition>& to)
	{
		const CPtr<ITextRange> range = paragraph.GetRange();
		const CPtr<ITextPosition> begin = from ? from : range->GetBegin(), last = range->GetEnd();
		last->MoveBy(-1);
		const CPtr<ITextPosition> end = to && to->Compare(*last) < 0 ? to : last;
		return paragraph.GetDocument().GetRange(begin->Compare(*end) < 0 ? *begin : *end, *end);
	}

	void renewText(const CBlockPair& paragraphs, const CParallelPosition* begin, const CParallelPosition* end) const
	{
		const CPtr<ITextRange> newText =
			getText(*paragraphs.Source, begin ? begin->Source : nullptr, end ? end->Source : nullptr);
		const CPtr<ITextRange> oldText =
			getText(*paragraphs.Target, begin ? begin->Target : nullptr, end ? end->Target : nullptr);
		// What took the place of the old text would belong to its attributes.
		const CPtr<ITextPosition> place = target->ReplaceText(*oldText->GetBegin(), *oldText->GetEnd(), u"");
		pair.CopyText(*newText, *target->GetRange(*place, *place));
		const CPtr<ITextPosition> copyEnd = place->Clone();
		copyEnd->MoveBy(newText->GetBegin()->GetDistanceTo(*newText->GetEnd()));
		RemoveEngineAttributesInRange(*target->GetRange(*place, *copyEnd));
	}
};

} // namespace

CPtr<ITextPosition> UpdateTargetStructure(IParallelDocument& pair, const CParallelPosition& begin,
                                          const CParallelPosition& end)
{
	const CMemoryManagerSwitcher defaultManager;
	return CTargetStructureUpdater(pair).Update(begin, end);
}
