/*
 * Prices the pairs of words that two fragments leave open and strikes out those too dear to be
 * worth it, before the base class builds its matchings. makePairs gets the pairs and the missed
 * words from the scoring; then two kinds of pruning alternate, one looking up at the parents and
 * one down at the children. A strike can take away what kept a neighbouring pair alive, so both
 * repeat until neither strikes anything. possibleOfSource and possibleOfTarget are kept in step
 * with the strikes. Word identifiers include the settled words, whereas the base class counts from
 * the first open one.
 */
#include "semantics/alignment/WordPairGenerator.h"

using namespace LinearizedSemanticStructure;
using namespace SembraEngine;

CWordPairGenerator::CWordPairGenerator(CWordPairScoring& scoring, const CFragment& source, const CFragment& target,
                                       const CSettledPairs& settledPairs, int settledTargetCount)
	: CMatchingGenerator(source.GetWordCount() - static_cast<int>(settledPairs.size()),
                         target.GetWordCount() - settledTargetCount),
	  scoring(scoring),
	  source(source),
	  target(target),
	  settledPairs(settledPairs),
	  firstSource(static_cast<int>(settledPairs.size())),
	  firstTarget(settledTargetCount),
	  possibleOfSource(source.GetWordCount()),
	  possibleOfTarget(target.GetWordCount())
{
	// The parameter hides the member of the same name, which is const and couldn't register pairs.
	makePairs(scoring);
	bool hasChanged = true;
	while (hasChanged) {
		// The loop ends because only a forbidden pair counts as a change, and none is ever allowed
		// again.
		hasChanged = penalizeParentChanges();
		// The call stands before the || so that it always runs: it has to see the penalties just
		// added, which are not reported as a change.
		hasChanged = forbidDearPairs() || hasChanged;
	}
	Build();
}

void CWordPairGenerator::makePairs(CWordPairScoring& scoring)
{
	// Most pairs of a long text are impossible, so they are all the same object.
	const CWordPairPtr forbidden = MakeObject<CWordPair>(nullptr, nullptr);
	forbidden->Forbid();
	CDynamicBitSet sourceMembers;
	CDynamicBitSet targetMembers;
	for (int s = firstSource; s < source.GetWordCount(); ++s) {
		for (int t = firstTarget; t < target.GetWordCount(); ++t) {
			CWordPair pair(&source.GetWord(s), &target.GetWord(t));
			scoring.CalculatePairPenalty(pair);
			if (pair.IsForbidden()) {
				pairOf(s, t) = forbidden;
				continue;
			}
			pairOf(s, t) = MakeObject<CWordPair>(pair);
			// The scoring keeps this address, so it needs the stored object and not the local
			// pair, which is gone after this step.
			scoring.RegisterClassPairs(*pairOf(s, t));
			CWordPairScoring::CollectCollocationMembers(pair, sourceMembers, targetMembers);
			++possibleOfSource[s];
			++possibleOfTarget[t];
		}
	}
	// This takes a second pass, since comparing parents looks up their registered pairs, and these
	// may come later in the loop above.
	forEachPossiblePair([&](CWordPair& pair) { scoring.CalculatePairParentPenalty(pair); });

	const auto makeMissed = [&](const CWord* sourceWord, const CWord* targetWord, bool isPartOfTerm) {
		CWordPairPtr missed = MakeObject<CWordPair>(sourceWord, targetWord);
		missed->Penalty = scoring.MissedWordPenalty;
		missed->Flags = MF_MissedConstituent;
		if (isPartOfTerm) {
			// The other half comes off the pair that carries the term, in
			// CalculatePairParentPenalty. If a missed word costs 60 and both parts of a term are
			// missed, that makes 30 + 30 - 60 = 0.
			missed->Penalty = CQuality(missed->Penalty.Units() / 2);
			missed->Flags |= MF_CollocationCompensation;
		}
		return missed;
	};
	for (int s = firstSource; s < source.GetWordCount(); ++s)
		MissedLeft(s - firstSource) = makeMissed(&source.GetWord(s), nullptr, sourceMembers.Contains(s));
	for (int t = firstTarget; t < target.GetWordCount(); ++t)
		MissedRight(t - firstTarget) = makeMissed(nullptr, &target.GetWord(t), targetMembers.Contains(t));
}

// The function may forbid the pair.
template <class TFunction>
void CWordPairGenerator::forEachPossiblePair(TFunction function)
{
	for (int s = firstSource; s < source.GetWordCount(); ++s) {
		// The count is read again at each step, so the row ends as soon as the function has
		// forbidden its last pair.
		for (int t = firstTarget; possibleOfSource[s] > 0 && t < target.GetWordCount(); ++t) {
			if (!pairOf(s, t)->IsForbidden())
				function(*pairOf(s, t));
		}
	}
}

void CWordPairGenerator::forbid(int sourceWord, int targetWord)
{
	// Only for pairs that are still possible; a second call for the same pair would count it off
	// twice.
	pairOf(sourceWord, targetWord)->Forbid();
	--possibleOfSource[sourceWord];
	--possibleOfTarget[targetWord];
}

// ==== Parents that can't be paired

bool CWordPairGenerator::penalizeParentChanges()
{
	bool hasForbidden = false;
	CDynamicBitSet images;
	const CWord* imagesOwner = nullptr;
	forEachPossiblePair([&](CWordPair& pair) {
		// The flag shows that the pair has paid already, so further rounds don't charge it again.
		if (pair.Source->IsRoot || (pair.Flags & MF_TreeParentNotMapped) != 0)
			return;
		// Pairs come row by row, so one set of images serves all pairs of a source word.
		if (imagesOwner != pair.Source) {
			collectParentImages(*pair.Source, images);
			imagesOwner = pair.Source;
		}
		if (std::ranges::any_of(pair.Target->ParentLinks(), [&](const auto& link) {
				return link->Parent != nullptr && images.Contains(link->Parent->Id);
			}))
			return;
		// Derived words may not change their parent at all, so the pair goes; others stay and pay
		// for it.
		if (pair.Source->IsDerived() || pair.Target->IsDerived()) {
			forbid(pair.Source->Id, pair.Target->Id);
			hasForbidden = true;
		} else {
			pair.Penalty += scoring.GetParentChangePenalty(*pair.Source, *pair.Target);
			pair.Flags |= MF_TreeParentNotMapped;
		}
	});
	return hasForbidden;
}

// The target words with which a parent may be paired.
void CWordPairGenerator::collectParentImages(const CWord& sourceWord, CDynamicBitSet& images)
{
	images.Clear();
	for (const auto& link : sourceWord.ParentLinks()) {
		if (link->Parent == nullptr)
			continue;
		const int parent = link->Parent->Id;
		// A settled parent has its one partner or none; an open one has all the partners that are
		// still possible, so the images shrink from round to round.
		if (parent < firstSource) {
			if (settledPairs[parent] != nullptr)
				images.Add(settledPairs[parent]->Target->Id);
			continue;
		}
		for (int t = firstTarget; t < target.GetWordCount(); ++t) {
			if (!pairOf(parent, t)->IsForbidden())
				images.Add(t);
		}
	}
}

// ==== Pairs that cost more than to miss both words

bool CWordPairGenerator::forbidDearPairs()
{
	bool hasForbidden = false;
	forEachPossiblePair([&](CWordPair& pair) {
		if (pair.Penalty <= CQuality())
			return;
		const CQuality missed = missedPenalty(*pair.Source, *pair.Target);
		// The cheap test comes first. If missing both words costs 120 and the children could lose
		// 30, a pair at 140 stays and one at 150 goes.
		if (pair.Penalty < missed || pair.Penalty < missed + estimateChildLoss(*pair.Source, *pair.Target))
			return;
		forbid(pair.Source->Id, pair.Target->Id);
		hasForbidden = true;
	});
	return hasForbidden;
}

// What the children lose at most when their parents are not paired.
CQuality CWordPairGenerator::estimateChildLoss(const CWord& sourceWord, const CWord& targetWord)
{
	// Each child has one partner at most, so the largest loss per child, summed over one side, is
	// a bound, and the smaller of the two sums holds. Two source children that could each lose 40
	// with the same target child give 80 and 40, hence 40.
	CQuality ofSourceChildren;
	CQuality ofTargetChildren;
	// How much each child of the target word loses depends on its partner.
	CArray<CQuality> losses(targetWord.ChildLinks().size());
	for (const CWordLink* const sourceLink : sourceWord.ChildLinks()) {
		const CWord& child = sourceLink->Child;
		CQuality largest;
		for (std::size_t i = 0; i < losses.size(); ++i) {
			const CWord& partner = targetWord.ChildLinks()[i]->Child;
			CQuality loss = scoring.GetParentChangePenalty(child, partner);
			if (child.Id < firstSource) {
				if (settledPairs[child.Id] == nullptr || settledPairs[child.Id]->Target != &partner)
					continue;
			} else {
				// The identifier is tested first, as pairOf would get a negative index for a
				// settled partner.
				if (partner.Id < firstTarget || pairOf(child.Id, partner.Id)->IsForbidden())
					continue;
				// A child pair that would lose more than it is worth can be dropped instead, so
				// its worth caps the loss.
				loss = std::min(loss, estimatePairGain(*pairOf(child.Id, partner.Id)));
			}
			largest = std::max(largest, loss);
			losses[i] = std::max(losses[i], loss);
		}
		ofSourceChildren += largest;
	}
	for (const CQuality loss : losses)
		ofTargetChildren += loss;
	return std::min(ofSourceChildren, ofTargetChildren);
}

// What the pair is worth at most, beside missing both words.
CQuality CWordPairGenerator::estimatePairGain(const CWordPair& pair)
{
	const CQuality ofSource = sumChildGains(*pair.Source, [&](const CWord& child) {
		// Settled words keep a count of zero, so the index below never becomes negative.
		return possibleOfSource[child.Id] > 0 ? MissedLeft(child.Id - firstSource).Get() : nullptr;
	});
	const CQuality ofTarget = sumChildGains(*pair.Target, [&](const CWord& child) {
		return possibleOfTarget[child.Id] > 0 ? MissedRight(child.Id - firstTarget).Get() : nullptr;
	});
	const CQuality gain = missedPenalty(*pair.Source, *pair.Target) + std::min(ofSource, ofTarget) - pair.Penalty;
	return std::max(gain, CQuality());
}

// Children that may be paired at all have a missed(child).
template <class TGetMissed>
CQuality CWordPairGenerator::sumChildGains(const CWord& word, TGetMissed missed) const
{
	CQuality sum;
	for (const CWordLink* const link : word.ChildLinks()) {
		if (const CWordPair* const missedChild = missed(link->Child))
			sum += link->Child.IsSubstitutedProform ? scoring.MissedWordPenalty + missedChild->Penalty
			                                        : scoring.GetParentChangePenalty();
	}
	return sum;
}
