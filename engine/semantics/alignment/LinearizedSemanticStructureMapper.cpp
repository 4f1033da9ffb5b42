/*
 * Searches for the cheapest way to pair the words of two fragments, and keeps the pairs that are
 * settled already. Map resets the state and checks the initial records; then it searches if both
 * sides have words left, or else books the remaining words as missed. The search takes matchings
 * from the generator one by one, has the scoring rate each as a whole, and keeps the one with the
 * lowest total. That total goes back to the generator as its threshold and helps to decide when to
 * stop.
 */
#include "semantics/alignment/LinearizedSemanticStructureMapper.h"

#include "semantics/alignment/WordPairGenerator.h"

using namespace LinearizedSemanticStructure;
using namespace SembraEngine;

static CQuality sumPenalties(std::span<const CWordPairRecord> records)
{
	CQuality sum;
	for (const CWordPairRecord& record : records)
		sum += record.Penalty;
	return sum;
}

void CLinearizedSemanticStructureMapper::Map(CPtr<CFragment> sourceFragment, CPtr<CFragment> targetFragment,
                                             std::span<const CWordPairRecord> initialRecords)
{
	// Clears what an earlier call left, so initialRecords must not be a view of this mapper's own
	// result. A total has to be below UnsetQuality to be taken at all.
	result.clear();
	bestTotal = UnsetQuality;
	parentChangeTotal = orderBreakTotal = CQuality();
	bestCandidate = -1;
	source = std::move(sourceFragment);
	target = std::move(targetFragment);

	const auto hasSource = [](const CWordPairRecord& record) { return record.Pair->Source != nullptr; };
	const auto hasTarget = [](const CWordPairRecord& record) { return record.Pair->Target != nullptr; };
	// A record with both words counts on both sides: two pairs and a lone source word give 3 and
	// 2. As the settled words are the first ones, the counts are also the Ids of the first words
	// still open.
	const int settledSourceCount = static_cast<int>(std::ranges::count_if(initialRecords, hasSource));
	const int settledTargetCount = static_cast<int>(std::ranges::count_if(initialRecords, hasTarget));
	checkEachWordOnce(initialRecords, settledSourceCount, settledTargetCount);

	CWordPairScoring scoring(parameters, *source, *target);
	if (settledSourceCount < source->GetWordCount() && settledTargetCount < target->GetWordCount())
		findBestMatching(scoring, initialRecords, settledSourceCount, settledTargetCount);
	else
		missOtherWords(scoring.MissedWordPenalty, initialRecords, settledSourceCount, settledTargetCount);
}

// The records must have the first words of each side, and each of them once.
void CLinearizedSemanticStructureMapper::checkEachWordOnce(std::span<const CWordPairRecord> records, int sourceCount,
                                                           int targetCount) const
{
	// No Id may reach the count or come twice, so if as many words are met as there are, none is
	// left out. With 3 source and 2 target words, two pairs and one lone word make the 5 that are
	// needed.
	CArray<bool> isSourceMet(sourceCount);
	CArray<bool> isTargetMet(targetCount);
	const auto meet = [](const CWord* word, CArray<bool>& isMet) {
		if (word == nullptr)
			return;
		Verify(word->Id < std::ssize(isMet) && !isMet[word->Id], "a word is mapped twice, or before an earlier one");
		isMet[word->Id] = true;
	};
	int metCount = 0;
	for (const CWordPairRecord& record : records) {
		meet(record.Pair->Source, isSourceMet);
		meet(record.Pair->Target, isTargetMet);
		metCount += record.Pair->HasBothWords() ? 2 : 1;
	}
	Verify(metCount == sourceCount + targetCount, "a word is not mapped");
}

// One side has no words left, so the other ones have no partners.
void CLinearizedSemanticStructureMapper::missOtherWords(CQuality penalty,
                                                        std::span<const CWordPairRecord> initialRecords,
                                                        int settledSourceCount, int settledTargetCount)
{
	// The initial records keep the penalties they came with, as nothing is rated anew here. Parent
	// and order totals stay zero.
	result.assign(initialRecords.begin(), initialRecords.end());
	const auto addMissed = [&](const CWord* sourceWord, const CWord* targetWord) {
		CWordPairRecord& record = result.emplace_back();
		record.Pair = MakeObject<CWordPair>(sourceWord, targetWord);
		record.Pair->Penalty = record.Penalty = penalty;
		record.Pair->Flags = record.Flags = MF_MissedConstituent;
	};
	for (int i = settledSourceCount; i < source->GetWordCount(); ++i)
		addMissed(&source->GetWord(i), nullptr);
	for (int i = settledTargetCount; i < target->GetWordCount(); ++i)
		addMissed(nullptr, &target->GetWord(i));
	// Without initial records one side has no words at all, and the total stays UnsetQuality to
	// tell this.
	if (!initialRecords.empty())
		bestTotal = sumPenalties(result);
}

// What the record costs by itself.
static void scoreRecord(CWordPairRecord& record, const CWordPairScoring& scoring)
{
	// A word without a partner has a fixed price. A pair without variants brings its own penalty
	// and flags, and only a pair with variants needs the scoring to choose among them.
	const CWordPair& pair = *record.Pair;
	if (!pair.HasBothWords()) {
		record.Flags = MF_MissedConstituent;
		record.Penalty = scoring.MissedWordPenalty;
	} else if (pair.Variants.empty()) {
		record.Flags = pair.Flags;
		record.Penalty = pair.Penalty;
	} else {
		scoring.ScoreMatchedPair(record);
	}
}

void CLinearizedSemanticStructureMapper::findBestMatching(CWordPairScoring& scoring,
                                                          std::span<const CWordPairRecord> initialRecords,
                                                          int settledSourceCount, int settledTargetCount)
{
	// Indexed by the Id of the source word, which the check in Map has shown to be below the
	// count.
	CWordPairGenerator::CSettledPairs settledPairs(settledSourceCount);
	for (const CWordPairRecord& record : initialRecords) {
		if (record.Pair->HasBothWords())
			settledPairs[record.Pair->Source->Id] = record.Pair.Get();
	}
	const CQuality initialPenalty = sumPenalties(initialRecords);
	CWordPairGenerator generator(scoring, *source, *target, settledPairs, settledTargetCount);
	CArray<CWordPairPtr> pairs;
	for (int candidateCount = 0; candidateCount < MaxCandidates; ++candidateCount) {
		const CQuality bound = generator.GetNextPenaltyBound();
		// The bound is asked first, so no matching is made that can't win. With initial records
		// that cost 5 and a best total of 20, a bound of 16 ends the search, as 21 is more than
		// 20. UnsetQuality from the generator means that there are no more matchings.
		if (bound >= generator.Threshold || bound + initialPenalty > bestTotal ||
		    generator.GetNextMatching(pairs) >= UnsetQuality)
			break;

		CArray<CWordPairRecord> candidate;
		candidate.reserve(initialRecords.size() + pairs.size());
		// Only the pair is taken over. What it costs depends on the other pairs of the candidate,
		// so settled pairs are rated again with each one.
		for (const CWordPairRecord& record : initialRecords)
			candidate.emplace_back().Pair = record.Pair;
		for (const CWordPairPtr& pair : pairs)
			candidate.emplace_back().Pair = pair;
		checkEachWordOnce(candidate, source->GetWordCount(), target->GetWordCount());

		// The scoring must know the whole matching before it rates a single record. Penalties for
		// parents and order belong to the matching and not to a record, so they are added beside
		// the sum.
		scoring.SetCurrentMatching(candidate);
		for (CWordPairRecord& record : candidate)
			scoreRecord(record, scoring);
		const CQuality sum = sumPenalties(candidate);
		const CQuality ofParents = scoring.CalculateParentChangePenalties(candidate);
		const CQuality ofOrder = scoring.CalculateOrderBreakPenalties(candidate);
		const CQuality total = sum + ofParents + ofOrder;
		// On a tie the earlier candidate stays.
		if (total >= bestTotal)
			continue;
		bestTotal = total;
		parentChangeTotal = ofParents;
		orderBreakTotal = ofOrder;
		bestCandidate = candidateCount;
		result = std::move(candidate);
		generator.Threshold = total;
	}
}
