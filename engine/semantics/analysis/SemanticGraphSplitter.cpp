/*
 * Splits a constituent into fragments from the top down and rates them from the bottom up. Split
 * makes a fragment for each possible class, fills its slots with fragments of the children by
 * calling itself through SplitChild, then parts fillers that must not stay together, and at last
 * rates and sorts what remains. The memo makes sure that a constituent is split once, so fragments
 * are shared between parents and the result is a graph. Whatever is made is noted in the created
 * set, through which PruneCache and Clear free it; a fragment dropped on the way needs no delete
 * of its own.
 */
#include "semantics/analysis/SemanticGraphSplitter.h"

#include "dictionary/words/SemanticSlot.h"
#include "syntax/trees/PreciseAnalysisResult.h"

namespace {

// A constituent with so many fragments is not split any further.
constexpr int MaxFragmentCount = 100;

// The semantic slots that the filler of a surface slot may express.
using CSlotCandidates = CArray<const CSemanticSlot*>;

// Looks only at the left neighbour, so fillers of one surface slot count as repeats where they
// stand side by side.
bool repeatsSurfaceSlot(const CPreciseConstituent& parent, int slot)
{
	return slot > 0 && parent.Children[slot].SurfaceSlot == parent.Children[slot - 1].SurfaceSlot;
}

CArray<CSlotCandidates> collectSlotCandidates(const CPreciseConstituent& source, const CPreciseConstituent& fragment)
{
	CArray<CSlotCandidates> candidates(source.ChildCount());
	for (int slot = 0; slot < source.ChildCount(); ++slot) {
		if (repeatsSurfaceSlot(source, slot))
			candidates[slot] = candidates[slot - 1];
		else
			fragment.PreciseModel->GetFillerRestrictions(*source.Children[slot].SurfaceSlot, fragment.LexicalClasses,
			                                             fragment.GrammarValue, candidates[slot]);
	}
	return candidates;
}

// A slot without candidates sets no condition. If slot 0 may mean A or B and slot 1 only C, and A
// can't coexist with C, then A fails here and B stays if it goes with C.
bool hasPartnerInEverySlot(const CPreciseConstituent& parent, std::span<const CSlotCandidates> candidates, int slot,
                           const CSemanticSlot& meaning)
{
	for (int other = 0; other < parent.ChildCount(); ++other) {
		const auto goesWith = [&](const CSemanticSlot* partner) {
			return parent.AreInOneConjunctionGroup(slot, other) ? meaning.IsCompatibleWith(*partner)
			                                                    : meaning.CanCoexistWith(*partner);
		};
		if (other != slot && !candidates[other].empty() && std::ranges::none_of(candidates[other], goesWith))
			return false;
	}
	return true;
}

// False when a slot loses all that it had.
bool FilterSlotCandidates(const CPreciseConstituent& parent, std::span<CSlotCandidates> candidates)
{
	// A single pass from left to right: a later slot is held against the narrowed lists of the
	// earlier ones, but an earlier slot is not looked at again.
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		if (candidates[slot].empty())
			continue;
		if (repeatsSurfaceSlot(parent, slot) && parent.AreInOneConjunctionGroup(slot, slot - 1)) {
			// Coordinated fillers of one surface slot keep the same choice of meanings, so the
			// narrowed list is copied rather than filtered anew.
			candidates[slot] = candidates[slot - 1];
			continue;
		}
		// The test skips this slot's own list, which is being compacted while the test runs.
		std::erase_if(candidates[slot], [&](const CSemanticSlot* meaning) {
			return !hasPartnerInEverySlot(parent, candidates, slot, *meaning);
		});
		if (candidates[slot].empty())
			return false;
	}
	return true;
}

// The finer split costs more fragments, so it is asked for only if the child can pass on a class
// and at least one candidate looks at the lexical core.
CSemanticGraphSplitter::TTransferredClasses getNeededTransferSplit(const CPreciseConstituent& child,
                                                                   const CSlotCandidates& candidates)
{
	using enum CSemanticGraphSplitter::TTransferredClasses;
	const auto looksInside = [](const CSemanticSlot* meaning) {
		return meaning->GetInfo().IsRestrictedByLexicalCore();
	};
	return child.CanTransferClass() && std::ranges::any_of(candidates, looksInside) ? Separated : Mixed;
}

// Replaces fragments, from the front, by the parts that split(fragment) appends, until there are too many.
template <class TSplit>
void splitFragmentsWithinLimit(CPreciseConstituents& fragments, TSplit split)
{
	// Fixed before the loop, because split appends to the same array and its parts must not be
	// split again.
	const std::ptrdiff_t sourceCount = std::ssize(fragments);
	std::ptrdiff_t done = 0;
	// What counts is the parts plus the fragments still waiting. With 60 fragments that yield 3
	// parts each, the sum is 60 + 2 * done, so the loop stops after 20, with 40 whole fragments
	// and 60 parts.
	for (; done < sourceCount && std::ssize(fragments) - done < MaxFragmentCount; ++done)
		split(*fragments[done]);
	// Only the fragments that were handled go; those that the limit left whole stay in front of
	// the parts.
	fragments.erase(fragments.begin(), fragments.begin() + done);
}

// For a class that contradicts the value of its word.
CGrammarValueSet getEmergencyValueOfClass(const CPreciseConstituent& word, const CSemanticClass& lexicalClass)
{
	CGrammarValueSet value = word.GrammarValue;
	return value.SelectSortedGrammemesWithDefaults(lexicalClass.GetClassifyingGrammemes()) ? value : word.GrammarValue;
}

bool mayYieldCheckedTree(const CPreciseConstituent& fragment)
{
	return fragment.IsSuccessfullyChecked || fragment.BestSubtreeQuality - fragment.NextSubtreeQuality < UnsetQuality;
}

} // namespace

const CPreciseConstituents& CSemanticGraphSplitter::Split(const CPreciseConstituent& constituent,
                                                          TTransferredClasses transferred)
{
	// An empty list is remembered too, so a constituent without a reading isn't tried again for
	// the next parent. A known list is returned whatever split is asked for now.
	if (const CPreciseConstituents* const known = memo.Find(&constituent))
		return *known;

	CPreciseConstituents fragments;
	CreateClassFragments(constituent, fragments);
	// The order matters: the first fragment to ask for a child decides how that is split.
	for (auto index = std::ssize(fragments) - 1; index >= 0; --index) {
		if (!BuildFragmentChildren(constituent, *fragments[index]))
			fragments.erase(fragments.begin() + index);
	}
	if (transferred == TTransferredClasses::Separated)
		SplitByFlaggedSlot(constituent, fragments);
	splitBySlotForms(fragments);
	splitByJunctions(constituent, fragments);
	// Rating waits until all splits are done, because they change which fillers a fragment has,
	// and the sort below needs its result.
	std::erase_if(fragments, [&](CPreciseConstituent* one) { return !evaluateFragment(constituent, *one); });
	SortPreciseConstituentsByQuality(fragments);
	return memo.Add(&constituent, std::move(fragments));
}

const CPreciseConstituents& CSemanticGraphSplitter::GetFragments(const CPreciseConstituent& constituent) const
{
	const CPreciseConstituents* const fragments = memo.Find(&constituent);
	Verify(fragments != nullptr, "a constituent has not been split");
	return *fragments;
}

void CSemanticGraphSplitter::noteCreated(const CPreciseConstituents& fragments)
{
	// Splitting may hand back a fragment that is already noted; in a set that does no harm.
	for (CPreciseConstituent* const fragment : fragments)
		created.Add(*fragment);
}

// --- One fragment for each class

void CSemanticGraphSplitter::CreateClassFragments(const CPreciseConstituent& source, CPreciseConstituents& fragments)
{
	// A forced class wins over the chain, and the chain over the word's own classes. Chains
	// settled by junctions are no longer found here, so their members start with all their classes
	// and are matched later.
	CArray<const CSemanticClass*> classes;
	if (const CSemanticClass* const* const forced = forcedClasses.Find(&source))
		classes.push_back(*forced);
	else if (const CControlChain* const chain = findChain(source))
		classes = chain->CommonClasses;
	else
		source.PreciseModel->GetLexicalClassesInSet(source.LexicalClasses, classes);

	CPreciseConstituents contradicting;
	for (const CSemanticClass* const lexicalClass : classes) {
		CPreciseConstituent& fragment = *CPreciseConstituent::ConstructForLexicalClass(source, *lexicalClass);
		created.Add(fragment);
		(fragment.GrammarValue.IsNullOrClear() ? contradicting : fragments).push_back(&fragment);
	}
	// Contradicting fragments serve only as a last resort in tolerant mode. Otherwise they are
	// left to the created set.
	if (!isTolerant() || !fragments.empty())
		return;
	for (CPreciseConstituent* const fragment : contradicting)
		fragment->SetGrammarValue(getEmergencyValueOfClass(source, fragment->GetFirstLexicalClass()));
	fragments = std::move(contradicting);
}

bool CSemanticGraphSplitter::BuildFragmentChildren(const CPreciseConstituent& source, CPreciseConstituent& fragment)
{
	CArray<CSlotCandidates> candidates = collectSlotCandidates(source, fragment);
	// In tolerant mode the filter isn't run at all, so the candidates keep even meanings that
	// clash.
	if (!isTolerant() && !FilterSlotCandidates(source, candidates))
		return false;

	CPreciseConstituents fillers;
	for (int slot = 0; slot < source.ChildCount(); ++slot) {
		const CPreciseConstituent& child = source.GetChild(slot);
		SplitChild(child, fragment.GetFirstLexicalClass(), getNeededTransferSplit(child, candidates[slot]), fillers);
		// One slot that can't be filled makes the whole fragment useless. The caller drops it half
		// built.
		if (fillers.empty() ||
		    !fragment.AddSlotWithSemanticSlots(*source.Children[slot].SurfaceSlot, candidates[slot], fillers, mode))
			return false;
	}
	// The fillers hang under other fragments too, so their values must stay.
	fragment.FilterConjunctionModels(source, CPreciseConstituent::TConjunctValues::Kept);
	return true;
}

void CSemanticGraphSplitter::SplitChild(const CPreciseConstituent& child, const CSemanticClass& parentClass,
                                        TTransferredClasses transferred, CPreciseConstituents& suitable)
{
	const CPreciseConstituents& all = Split(child, transferred);
	// A copy, since the list in the memo also serves parents of other classes.
	suitable = all;
	const auto ofChild = junctions.ValuesOf(&child);
	const auto junction = std::ranges::find_if(ofChild, &CChainJunction::HoldsParent);
	if (junction == ofChild.end())
		return;

	// The parent and some grandchildren are in one chain here. For a parent of class A, a fragment
	// stays only if each slot of the junction holds a filler of class A. This relies on
	// splitByJunctions having parted the fillers by class before.
	std::erase_if(suitable, [&](const CPreciseConstituent* fragment) {
		return std::ranges::any_of((*junction).Slots, [&](int slot) {
			return &fragment->GetChild(slot).GetFirstLexicalClass() != &parentClass;
		});
	});
	if (suitable.empty() && isTolerant())
		suitable = all;
}

// --- Parting fillers that must not share a fragment

void CSemanticGraphSplitter::SplitByFlaggedSlot(const CPreciseConstituent& source, CPreciseConstituents& fragments)
{
	const auto isInner = [](const CPreciseChildSlot& slot) { return slot.GetSlot().IsInner(); };
	if (!source.CanTransferClass() || std::ranges::none_of(source.Children, isInner))
		return;
	splitFragmentsWithinLimit(fragments, [&](CPreciseConstituent& fragment) {
		CShortArray<int, 4> mixed;
		for (int slot = 0; slot < fragment.ChildCount(); ++slot) {
			if (fragment.NeedsSemanticSlotSplit(slot))
				mixed.push_back(slot);
		}
		if (mixed.empty())
			fragments.push_back(&fragment);
		// Each mixed slot is split on its own. With slots 1 and 3 mixed, a copy is split at 1 and
		// the fragment itself at 3; it comes last because the copies are taken from it.
		for (const int slot : mixed) {
			CPreciseConstituent& whole =
				slot == mixed.back()
					? fragment
					: *CPreciseConstituent::ConstructCopy(fragment, CPreciseConstituent::TFillerLists::Duplicated);
			created.Add(whole);
			whole.SplitOffTransferSemanticSlots(slot, fragments);
		}
	});
	noteCreated(fragments);
}

void CSemanticGraphSplitter::splitBySlotForms(CPreciseConstituents& fragments)
{
	splitFragmentsWithinLimit(fragments, [&](CPreciseConstituent& fragment) {
		// The size before the call tells where the parts of this fragment begin in the shared
		// array.
		fragment.SplitBySlotForm(0, static_cast<int>(fragments.size()), fragments);
	});
	noteCreated(fragments);
}

void CSemanticGraphSplitter::splitByJunctions(const CPreciseConstituent& source, CPreciseConstituents& fragments)
{
	// Each junction works on the parts left by the one before, so a fragment ends up in step with
	// all of them.
	for (const CChainJunction& junction : junctions.ValuesOf(&source)) {
		if (std::ssize(fragments) > MaxFragmentCount)
			return;
		CPreciseConstituents parts;
		for (CPreciseConstituent* const fragment : fragments)
			fragment->SplitByFillerClassRecord(junction.Slots, parts);
		noteCreated(parts);
		// Without any part, strict mode is left with no fragments, while tolerant mode goes on
		// with the unsplit ones.
		if (!parts.empty() || !isTolerant())
			fragments = std::move(parts);
	}
}

// False when the fragment is of no use.
bool CSemanticGraphSplitter::evaluateFragment(const CPreciseConstituent& source, CPreciseConstituent& fragment) const
{
	if (!fragment.Reevaluate(mode) || !(isTolerant() || mayYieldCheckedTree(fragment)))
		return false;
	if (controlledBy.empty())
		return true;

	for (int slot = 0; slot < source.ChildCount(); ++slot) {
		CShortArray<const CSemanticClass*, 4> ofControllers;
		for (const CPreciseConstituent* const head : controlledBy.ValuesOf(&source.GetChild(slot))) {
			// A head whose class is still open adds nothing; only forced classes are known at this
			// point.
			if (const CSemanticClass* const* const forced = forcedClasses.Find(head))
				ofControllers.push_back(*forced);
		}
		fragment.UpdateNonTreeLinkQualities(slot, ofControllers);
	}
	// Once after the loop, as each slot may have changed its link qualities.
	fragment.UpdateChildrenState();
	return true;
}

// --- Giving memory back

void CSemanticGraphSplitter::PruneCache()
{
	const CPreciseConstituentSet reached = CollectFamilies(ResultRoots);
	// The lists are cleaned before anything is deleted, so GetFragments can't return a freed
	// fragment afterwards.
	for (CPreciseConstituents& fragments : std::views::values(memo))
		std::erase_if(fragments, [&](const CPreciseConstituent* fragment) { return !reached.Contains(*fragment); });
	// Leaves the created set empty, which tells Clear that only the trees below ResultRoots
	// remain.
	DeleteConstituentsExcept(std::exchange(created, {}), reached);
}

void CSemanticGraphSplitter::Clear()
{
	// After PruneCache the roots lead to all that is left. Before it, the created set still holds
	// everything and is freed below, so the two ways never free the same fragment twice.
	if (created.empty())
		DeletePreciseConstituentTrees(ResultRoots);
	ResultRoots.clear();
	memo.clear();
	DeleteConstituentsExcept(std::exchange(created, {}), {});
}

CPreciseConstituents SplitSourceTree(const PreciseAnalysisResult& reading)
{
	CSemanticGraphSplitter splitter(*reading.SourceStructure, reading.GetCheckMode());
	if (splitter.Prepare())
		splitter.ResultRoots = splitter.Split(*reading.SourceStructure->Root);
	// Covers both a failed Prepare and a root without fragments. The splitter has no destructor
	// that would free them.
	if (splitter.ResultRoots.empty())
		splitter.Clear();
	else
		splitter.PruneCache();
	return std::move(splitter.ResultRoots);
}

void SortPreciseConstituentsByQuality(CPreciseConstituents& constituents)
{
	if (constituents.size() > 1)
		std::ranges::stable_sort(constituents, std::greater(), &CPreciseConstituent::BestSubtreeQuality);
}

CPreciseConstituentSet CollectFamilies(std::span<CPreciseConstituent* const> roots)
{
	CPreciseConstituentSet reached;
	for (CPreciseConstituent* const root : roots)
		CollectPreciseConstituentsRecursively(*root, reached);
	return reached;
}

void DeleteConstituentsExcept(const CPreciseConstituentSet& constituents, const CPreciseConstituentSet& kept)
{
	for (CPreciseConstituent* const constituent : constituents) {
		if (!kept.Contains(*constituent)) {
			constituent->ClearFillerVariants();
			delete constituent;
		}
	}
}
