#include "syntax/trees/ResultRanking.h"

void CResultRanking::AddResult(PreciseAnalysisResult& result)
{
	if (!result.IsIncomplete)
		std::erase_if(results, [](const PreciseAnalysisResult* other) { return other->IsIncomplete; });
	else if (!results.empty() && (!AreIncompleteOnesWanted || HasCompleteResult()))
		return;
	if (!results.empty() && HasWantedCount() && !makeRoomFor(result.GetFinalQuality(), result.Structure->OriginalTree))
		return;

	results.insert(std::ranges::upper_bound(results, result.GetFinalQuality(), std::greater(),
	                                        &PreciseAnalysisResult::GetFinalQuality),
	               &result);
	while (results.back() != &result && isHopeless(results.back()->GetFinalQuality()))
		results.pop_back();
	std::erase_if(unfinished, [this](CQuality quality) { return isHopeless(quality); });
}

void CResultRanking::AddUnfinished(CQuality quality, const CPreciseConstituent& tree)
{
	if (makeRoomFor(quality, &tree))
		unfinished.push_back(quality);
}

bool CResultRanking::isHopeless(CQuality quality) const
{
	return quality <= results.front()->GetFinalQuality() + std::min(Window, FailureQuality);
}

// Drops the last reading of the same tree. False, and nothing changes, when the new result doesn't deserve a place.
bool CResultRanking::makeRoomFor(CQuality quality, const CPreciseConstituent* tree)
{
	const auto sameTree = std::find_if(results.rbegin(), results.rend(), [&](const PreciseAnalysisResult* other) {
		return other->Structure->OriginalTree == tree;
	});
	PreciseAnalysisResult* const rival = sameTree != results.rend() ? *sameTree : nullptr;
	if (rival != nullptr && quality < rival->GetFinalQuality())
		return false;
	// One that is as good as the best can't be hopeless, so it doesn't matter whether that is its rival.
	if (isHopeless(quality))
		return false;
	std::erase(results, rival);
	return true;
}

void CResultRanking::MoveToFront(int index)
{
	if (index > 0 && index < std::ssize(results))
		std::rotate(results.begin(), results.begin() + index, results.begin() + index + 1);
}
