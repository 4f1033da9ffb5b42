#include "services/tasks/ChunkState.h"

namespace SembraEngine {

// Shares of the limits.
static constexpr double fullChunkShare = 1.5;
static constexpr double smallestChunkShare = 0.5;
// Sentences that are still to come may refer to the newest ones, so nothing is known about a cut among these.
static constexpr int unsettledSentences = 10;

static int countConstituents(const CChunkSentence& item)
{
	return item.Sentence ? item.Sentence->GetConstituentsCount() : 0;
}

CChunkState::CChunkState(int constituentLimit, int sentenceLimit, CPtr<Text::ITextDocument> document)
	: constituentLimit(constituentLimit), sentenceLimit(sentenceLimit), document(std::move(document))
{
}

bool CChunkState::Add(CPtr<const ISemanticSentence> sentence, int offset)
{
	const bool isStart = !document || items.empty() || startsBlock(offset, items.back().Offset);
	items.push_back({std::move(sentence), offset, isStart});
	constituentCount += countConstituents(items.back());
	return isStart &&
	       (constituentCount >= fullChunkShare * constituentLimit || GetCount() >= fullChunkShare * sentenceLimit);
}

static CPtr<Text::ITableCell> findEnclosingCell(CPtr<Text::IBlock> block)
{
	for (; block; block = block->GetParent()) {
		if (CPtr<Text::ITableCell> cell = QueryInterface<Text::ITableCell>(block))
			return cell;
	}
	return {};
}

// A row of a table counts as one block.
bool CChunkState::startsBlock(int offset, int previousOffset) const
{
	const CPtr<Text::IBlock> block = document->GetPosition(offset)->GetBlock();
	const CPtr<Text::IBlock> previousBlock = document->GetPosition(previousOffset)->GetBlock();
	if (block->IsSameBlock(*previousBlock))
		return false;
	const CPtr<Text::ITableCell> cell = findEnclosingCell(block);
	if (!cell)
		return true;
	if (const auto previousCell = findEnclosingCell(previousBlock); previousCell && cell->IsSameBlock(*previousCell))
		return false;
	const auto neighbour = QueryInterface<Text::ITableCell>(cell->GetPreviousSibling());
	return !neighbour || neighbour->GetRow() != cell->GetRow();
}

// Going back through a text: the sentences that those passed so far refer to, and that have not been met.
static void passSentenceBackwards(const ISemanticSentence& sentence, CHashSet<std::u16string_view>& awaited)
{
	awaited.erase(sentence.GetGuid());
	for (int i = 0; i < sentence.GetExternalNonTreeLinksCount(); ++i)
		awaited.insert(sentence.GetExternalNonTreeLink(i).GetControllerSentenceGuid());
}

// The latest start of a block that no link passes and that leaves the chunk large enough; else the latest one of all.
int CChunkState::FindCut() const
{
	const int firstUnsettled = GetCount() - unsettledSentences;
	if (firstUnsettled <= 1)
		return GetCount();

	CHashSet<std::u16string_view> awaited;
	std::int64_t constituentsLeft = constituentCount;
	std::optional<int> latestStart;
	for (int cut = GetCount() - 1; cut > 0; --cut) {
		const bool isSettled = cut < firstUnsettled;
		if (isSettled &&
		    (constituentsLeft < smallestChunkShare * constituentLimit || cut < smallestChunkShare * sentenceLimit))
			break;
		const CChunkSentence& item = items[cut];
		if (item.Sentence)
			passSentenceBackwards(*item.Sentence, awaited);
		constituentsLeft -= countConstituents(item);
		if (item.StartsBlock && isSettled && awaited.empty())
			return cut;
		if (item.StartsBlock && !latestStart)
			latestStart = cut;
	}
	return latestStart.value_or(GetCount());
}

void CChunkState::MoveTo(CArray<CChunkSentence>& chunk, int count)
{
	Verify(count >= 0 && count <= GetCount(), "not so many sentences are held");
	chunk.reserve(chunk.size() + count);
	for (CChunkSentence& item : std::span(items).first(count)) {
		constituentCount -= countConstituents(item);
		chunk.push_back({std::move(item.Sentence), item.Offset});
	}
	items.erase(items.begin(), items.begin() + count);
}

} // namespace SembraEngine
