#pragma once

#include "base/Containers.h"
#include "base/ShortArray.h"
#include "foundation/FixedPoint.h"

namespace Zentha {

// The quality of a variant that stores it.
struct CStoredVariantQuality {
	CQuality operator()(const auto& variant) const { return variant.Quality; }
};

// A problem has elements, each element has variants, and a set takes one variant of every element. The generator gives
// out the sets one by one, by falling sum of their qualities, and does no work for those that nobody asks for. Without
// elements there is one set, the empty one. Among equals the earlier variant and the earlier element come first.
//
// TGetQuality gives the quality of a variant; it must not change while the generator runs.
template <class T, int MaxVariantCount = 64, class TGetQuality = CStoredVariantQuality>
class CSimpleGenerator {
public:
	// The variants of each element, at least one. To be filled before the first question, which sorts them and keeps
	// only the best MaxVariantCount of each element.
	CArray<CArray<T>> Variants;

	// Every set starts from the zero quality; the minimum quality stands for "no further set".
	explicit CSimpleGenerator(CQuality zeroQuality = {}, CQuality minQuality = ImpossibleQuality,
	                          TGetQuality getQuality = {})
		: zeroQuality(zeroQuality), minQuality(minQuality), getQuality(std::move(getQuality))
	{
	}

	// A variant for each element, in their order. False, and no variants, when all sets have been given out.
	bool GetNextSet(CArray<T>& set)
	{
		set.clear();
		sortVariants();
		if (state == TState::Sorted) {
			state = TState::Started;
			prepareFirstSteps();
		} else if (!queue.empty()) {
			takeBestStep();
		} else {
			state = TState::Exhausted;
			return false;
		}

		const CVariantNumbers numbers = getLastSetVariantNumbers();
		set.reserve(Variants.size());
		for (int element = 0; element < numbers.size(); ++element)
			set.push_back(Variants[element][numbers[element]]);
		return true;
	}

	// Of the set that GetNextSet will give next.
	CQuality NextSetQuality()
	{
		sortVariants();
		if (state == TState::Sorted)
			return CQuality::FromUnits(bestSetQuality);
		return queue.empty() ? minQuality : CQuality::FromUnits(bestSetQuality + queue[0].TotalLoss);
	}

	// True until GetNextSet has failed, so also after the last set.
	bool CanGenerate() const { return state != TState::Exhausted; }

private:
	enum class TState { Filling, Sorted, Started, Exhausted };
	static constexpr int NoStep = -1;

	// A set is the best one changed by a chain of steps, each of which gives one element a worse variant.
	struct CStep {
		int Rank; // of the element in `changeable`
		int Variant;
		int Previous;           // in the history
		int Number;             // the order of making, which breaks ties
		std::int64_t TotalLoss; // of the whole chain, not above 0
	};
	using CVariantNumbers = CShortArray<int, 16>;

	CQuality zeroQuality;
	CQuality minQuality;
	[[no_unique_address]] TGetQuality getQuality;
	TState state = TState::Filling;
	std::int64_t bestSetQuality = 0;
	CArray<int> changeable;       // elements with a second variant; those that lose least by it come first
	CShortArray<CStep, 10> queue; // a heap
	CArray<CStep> history;        // the last step of each set given out after the best one
	int stepCount = 0;

	static bool comesLater(const CStep& a, const CStep& b)
	{
		return a.TotalLoss != b.TotalLoss ? a.TotalLoss < b.TotalLoss : a.Number > b.Number;
	}
	std::int64_t unitsOf(const T& variant) const { return getQuality(variant).Units(); }
	std::int64_t lossOf(int element, int variant) const
	{
		return unitsOf(Variants[element][variant]) - unitsOf(Variants[element][0]);
	}

	void sortVariants()
	{
		if (state != TState::Filling)
			return;
		bestSetQuality = zeroQuality.Units();
		for (CArray<T>& variants : Variants) {
			Verify(!variants.empty(), "an element without variants");
			std::ranges::stable_sort(variants, std::greater(), [this](const T& variant) { return unitsOf(variant); });
			if (std::ssize(variants) > MaxVariantCount)
				variants.erase(variants.begin() + MaxVariantCount, variants.end());
			bestSetQuality += unitsOf(variants[0]);
		}
		state = TState::Sorted;
	}

	void prepareFirstSteps()
	{
		for (int element = 0; element < std::ssize(Variants); ++element) {
			if (Variants[element].size() > 1)
				changeable.push_back(element);
		}
		std::ranges::stable_sort(changeable, std::greater(), [this](int element) { return lossOf(element, 1); });
		offerStep(0, 1, NoStep);
	}

	// Every set is a successor of exactly one other set, which is no worse. So the best step of the queue always leads
	// to the best set that is left, and none comes twice.
	void takeBestStep()
	{
		const CStep step = queue[0];
		history.push_back(step);
		std::pop_heap(queue.begin(), queue.end(), comesLater);
		queue.pop_back();

		offerStep(step.Rank, step.Variant + 1, step.Previous); // the same element gets worse still
		offerStep(step.Rank + 1, 1, lastStep());               // the next element gets worse too
		if (step.Variant == 1)
			offerStep(step.Rank + 1, 1, step.Previous); // or in place of this one
	}

	// Nothing if there is no such element or variant.
	void offerStep(int rank, int variant, int previous)
	{
		if (rank >= std::ssize(changeable) || variant >= std::ssize(Variants[changeable[rank]]))
			return;
		const std::int64_t lossBefore = previous == NoStep ? 0 : history[previous].TotalLoss;
		queue.push_back({rank, variant, previous, stepCount++, lossBefore + lossOf(changeable[rank], variant)});
		std::push_heap(queue.begin(), queue.end(), comesLater);
	}

	int lastStep() const { return history.empty() ? NoStep : static_cast<int>(history.size()) - 1; }

	CVariantNumbers getLastSetVariantNumbers() const
	{
		CVariantNumbers numbers;
		numbers.resize(static_cast<int>(Variants.size()));
		for (int index = lastStep(); index != NoStep; index = history[index].Previous) {
			const CStep& step = history[index];
			Verify(step.Previous < index, "a broken chain of steps");
			numbers[changeable[step.Rank]] = step.Variant;
		}
		return numbers;
	}
};

} // namespace Zentha
