/*
 * Keeps copies of analysed sentences in one array, ordered from the last of the text to the first,
 * so that looking back from a sentence means going up in index. Additions go through InsertEntry,
 * which derives the antecedent candidates and the set of constituents from the entry's own source
 * copy and puts it in place by position. When an entry is replaced or removed, the links to it are
 * erased from those that remain, since links refer to constituents by address. Lookups by position
 * rest on findFirstBefore, a binary search that depends on the order.
 */
#include "semantics/analysis/LeftContext.h"

#include "syntax/precise/PreciseConstituent.h"
#include "syntax/rough/LogCoordSystem.h"

namespace {

int getOwnWordBegin(const CConstituent& node) { return node.TextInfo->Word.Begin; }

// Lists the constituents that have words from right to left, so that the nearest antecedent comes first.
class CAntecedentCandidateCollector {
public:
	CAntecedentCandidateCollector(const CSemanticStructure& structure, CArray<const CConstituent*>& candidates)
		: structure(structure), candidates(candidates)
	{
	}

	void CollectCandidates(const CConstituent& node)
	{
		Verify(static_cast<bool>(node.TextInfo), "a sentence doesn't know its place in the text");
		CArray<const CConstituent*> substitutes;
		// Children whose own word begins at or after the node's are listed before the node, and i
		// then stays at the first one that begins earlier. With the node at 20 and leaves at 5,
		// 12, 30 and 41, the result is 41, 30, 20, 12, 5.
		int i = node.ChildCount() - 1;
		for (; i >= 0; --i) {
			const CConstituent& child = node.GetChild(i);
			if (!child.TextInfo) {
				if (const CConstituent* const substitute = findSubstitute(child))
					substitutes.push_back(substitute);
			} else if (getOwnWordBegin(child) >= getOwnWordBegin(node)) {
				CollectCandidates(child);
			} else {
				break;
			}
		}
		AddOnce(candidates, &node);
		for (; i >= 0; --i) {
			const CConstituent& child = node.GetChild(i);
			if (child.TextInfo && getOwnWordBegin(child) <= getOwnWordBegin(node))
				CollectCandidates(child);
		}
		// Words that empty children stand for may be anywhere in the sentence, so they come after
		// the node's whole subtree, and among themselves from right to left.
		std::ranges::stable_sort(substitutes, std::greater(), [](const auto* word) { return getOwnWordBegin(*word); });
		for (const CConstituent* const substitute : substitutes)
			AddOnce(candidates, substitute);
	}

private:
	const CSemanticStructure& structure;
	CArray<const CConstituent*>& candidates;

	const CConstituent* findController(const CConstituent* proform) const
	{
		for (const auto* const links : {&structure.NonTreeLinks, &structure.CommonChildLinks}) {
			const auto link = std::ranges::find(*links, proform, &CSemanticStructureNonTreeLink::Proform);
			if (link != links->end())
				return link->Controller;
		}
		return nullptr;
	}

	// The word that an empty constituent stands for; may be missing.
	const CConstituent* findSubstitute(const CConstituent& empty) const
	{
		const CConstituent* node = &empty;
		// A controller may be empty itself, so the links are followed until a constituent with
		// text info turns up. A chain without repetition can't have more steps than there are
		// links: with 2 of one kind and 1 of the other it gives up after 3. Links that run in a
		// circle thus end in null, not in an endless loop.
		for (auto steps = structure.NonTreeLinks.size() + structure.CommonChildLinks.size(); steps > 0; --steps) {
			node = findController(node);
			if (node == nullptr || node->TextInfo)
				return node;
		}
		return nullptr;
	}
};

} // namespace

void CLeftContext::ClearEntries()
{
	// Swapping with an empty array on the same allocator gives up the storage too, which clear()
	// needn't do.
	decltype(entries)(entries.get_allocator()).swap(entries);
	current = 0;
}

void CLeftContext::AddSentence(const CSemanticStructure& structure)
{
	Verify(structure.Root != nullptr && structure.Root->TextInfo, "a sentence doesn't know its place in the text");
	// The switch has to come before MakeObject and the copying, or the entry would lie on the heap
	// of the sentence.
	const CMemoryManagerSwitcher defaultManager;
	CPtr<CTranslatedSentenceData> entry = MakeObject<CTranslatedSentenceData>();
	entry->Position = structure.Root->TextInfo->RangeBegin;
	entry->SourceStructure = structure.CreateDetachedCopy(CSemanticStructure::TExternalModels::Kept);
	entry->TargetStructure = std::make_unique<CSemanticStructure>();
	if (const CPreciseConstituent* const source = structure.Root->SourceConstituent) {
		const CLogCoordSystem& gaps = source->GetLogCoords();
		entry->WordIntervals.reserve(gaps.GetPositionCount());
		for (int i = 0; i < gaps.GetPositionCount(); ++i)
			entry->WordIntervals.push_back({gaps.GetBegin(i), gaps.GetEnd(i)});
	}
	InsertEntry(std::move(entry));
}

void CLeftContext::AddEmptySentence(int position)
{
	const CMemoryManagerSwitcher defaultManager;
	CPtr<CTranslatedSentenceData> entry = MakeObject<CTranslatedSentenceData>();
	entry->Position = position;
	InsertEntry(std::move(entry));
}

void CLeftContext::InsertEntry(CPtr<CTranslatedSentenceData> entry)
{
	// Both lists point into the entry's own source copy, so they are rebuilt from it here. For a
	// sentence without analysis they stay empty.
	entry->AntecedentCandidates.clear();
	entry->Constituents.clear();
	if (const CSemanticStructure* const source = entry->SourceStructure.get()) {
		CAntecedentCandidateCollector(*source, entry->AntecedentCandidates).CollectCandidates(*source->Root);
		source->Root->AddSubtreeToSet(entry->Constituents);
	}

	if (const int same = FindSentence(entry->Position); same != NoSentence) {
		// The old entry is held until the links to it are erased, because that needs its set of
		// constituents. The new entry is already in the array, so its links are looked through as
		// well.
		const CPtr<CTranslatedSentenceData> replaced = std::exchange(entries[same], std::move(entry));
		RemoveReferencesTo(*replaced);
		current = same;
	} else {
		// With sentences at 50, 30 and 10, one at 40 goes to index 1, which keeps the positions
		// descending.
		const int index = findFirstBefore(entry->Position);
		entries.insert(entries.begin() + index, std::move(entry));
		current = index;
	}
}

void CLeftContext::SetTranslation(int position, const CSemanticStructure* translation)
{
	const int index = FindSentence(position);
	Verify(index != NoSentence, "the left context lacks a sentence that was translated");
	const CMemoryManagerSwitcher defaultManager;
	// The copy is complete before the entry is touched, so an exception while copying leaves the
	// old translation in place.
	auto copy = translation != nullptr ? translation->CreateDetachedCopy(CSemanticStructure::TExternalModels::Dropped)
	                                   : std::make_unique<CSemanticStructure>();
	CTranslatedSentenceData& entry = *entries[index];
	entry.TargetConstituents.clear();
	entry.TargetStructure = std::move(copy);
	if (translation != nullptr)
		entry.TargetStructure->Root->AddSubtreeToIdMap(entry.TargetConstituents);
}

void CLeftContext::RemoveRange(int begin, int end)
{
	// The end is exclusive. With sentences at 50, 30 and 10, removing from 30 to 50 takes out
	// index 1 alone, and the one at 10 becomes current.
	removeEntries(findFirstBefore(end), findFirstBefore(begin));
	SetCurrentPosition(begin);
}

void CLeftContext::ForgetSentencesBefore(int position)
{
	// The last 11 sentences of the text have the indexes 0 to 10. If there are 15 and all begin
	// before the position, 11 to 14 go.
	removeEntries(std::max(findFirstBefore(position), ReferredSentenceCount), GetEntryCount());
	SetCurrentPosition(position);
}

void CLeftContext::removeEntries(int first, int end)
{
	// Going backwards keeps the smaller indexes valid. The current index isn't adjusted here, so
	// callers must set it afterwards.
	for (int i = end - 1; i >= first; --i) {
		const CPtr<CTranslatedSentenceData> removed = entries[i];
		entries.erase(entries.begin() + i);
		RemoveReferencesTo(*removed);
	}
}

// Only external links lead from one sentence to another.
void CLeftContext::RemoveReferencesTo(const CTranslatedSentenceData& entry)
{
	for (const CPtr<CTranslatedSentenceData>& other : entries) {
		if (other->SourceStructure == nullptr)
			continue;
		std::erase_if(other->SourceStructure->ExternalNonTreeLinks, [&](const auto& link) {
			return entry.Constituents.contains(link.Controller) || entry.Constituents.contains(link.Proform);
		});
	}
}

// Questions.

auto CLeftContext::GetEntry(int index) const -> CTranslatedSentenceData&
{
	Verify(index >= 0 && index < GetEntryCount(), "the left context has no such sentence");
	return *entries[index];
}

int CLeftContext::findFirstBefore(int position) const
{
	const auto first =
		std::ranges::partition_point(entries, [&](const auto& entry) { return entry->Position >= position; });
	return static_cast<int>(first - entries.begin());
}

int CLeftContext::FindSentence(int position) const
{
	// The entry just before the first smaller position has the smallest position that isn't below
	// the one sought, so it is the only one that can match.
	const int index = findFirstBefore(position) - 1;
	return index >= 0 && entries[index]->Position == position ? index : NoSentence;
}

const CConstituent* CLeftContext::FindTargetConstituent(std::int32_t id) const
{
	for (const CPtr<CTranslatedSentenceData>& entry : entries) {
		if (const auto found = entry->TargetConstituents.find(id); found != entry->TargetConstituents.end())
			return found->second;
	}
	return nullptr;
}

auto CLeftContext::FindWordInterval(int position) const -> std::optional<CInterval>
{
	if (entries.empty())
		return {};
	// If no sentence begins before the position, the index is the entry count, and min leads back
	// to the first sentence of the text. An interval of 4 to 7 covers 4, 5 and 6.
	for (const CInterval interval : entries[std::min(findFirstBefore(position), GetEntryCount() - 1)]->WordIntervals) {
		if (interval.Begin <= position && position < interval.End)
			return interval;
	}
	return {};
}
