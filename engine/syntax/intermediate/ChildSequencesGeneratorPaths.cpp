// Checks of finished paths: against the templates of a constituent without core, and against the other side.

#include "syntax/ellipsis/EllipsisItemChecker.h"
#include "syntax/intermediate/ChildEvaluation.h"
#include "syntax/precise/PreciseModel.h"

// --- Ellipsis

static CEllipsisItemChecker::CChild describeForItemChecker(const CConstituentFragment& fragment)
{
	// The two text flags are strict comparisons with the limits of the rough child: with LeftLimit
	// 5, a fragment beginning at 3 has text before the core, one beginning at 5 has none.
	return {.GrammarValue = fragment.Child->BeginGrammarValues[fragment.Begin],
	        .SurfaceSlot = fragment.Link->GetSlotNumber(),
	        .HasTextBeforeCore = fragment.Begin < fragment.GetRoughChild().LeftLimit,
	        .HasTextAfterCore = fragment.GetRoughChild().RightLimit < fragment.End,
	        .MayRepeatOnLeft = MayHaveConjunctAtEdge<TCoreSide::Left>(fragment),
	        .MayRepeatOnRight = MayHaveConjunctAtEdge<TCoreSide::Right>(fragment)};
}

// Runs the path through the checker as through an automaton: a set of states is advanced by one
// fragment at a time, and the path fails as soon as a step is refused.
bool CChildSequencesGenerator::CheckEllipsisItems(CDynamicBitSet* templates, TSide side,
                                                  const CChildPathNode* path) const
{
	const CEllipsisItemChecker checker(GetCore().GetEllipsisTemplatePointers(), side);
	CDynamicBitSet states;
	if (!checker.InitializeForGrammarValue(GrammarValue, states))
		return false;
	CDynamicBitSet nextStates;
	// A missing path makes no step, so the initial states themselves must then be complete.
	for (const CConstituentFragment& fragment : CPathFragments(path)) {
		if (!checker.Step(states, describeForItemChecker(fragment), nextStates))
			return false;
		std::swap(states, nextStates);
	}
	// Without a set to fill, one complete item is enough and the templates needn't be told apart.
	if (templates == nullptr)
		return checker.IsAnyItemComplete(states);
	// The early returns above leave the caller's set as it was, so its contents mean something
	// only after true.
	templates->Clear();
	checker.GetCompleteItems(states, *templates);
	return !templates->IsEmpty();
}

// Each side may complete templates of its own, but one must be common to both: {1, 3} with {3}
// will do, {1, 3} with {2} won't.
static bool doPathsCompleteOneTemplate(const CChildSequencesGenerator& generator, CChildPaths paths)
{
	CDynamicBitSet onLeft;
	CDynamicBitSet onRight;
	return generator.CheckEllipsisItems(&onLeft, TCoreSide::Left, paths.Left) &&
	       generator.CheckEllipsisItems(&onRight, TCoreSide::Right, paths.Right) && onLeft.Intersects(onRight);
}

bool CChildSequencesGenerator::CheckEllipsisItemsOfSide(TSide side, const CChildPathNode& path) const
{
	// With children on the other side too, the common template can't be known yet;
	// ArePathsCompatible looks for it once there is a pair.
	if (HasChildrenOn(OppositeSide(side)))
		return CheckEllipsisItems(nullptr, side, &path);
	return doPathsCompleteOneTemplate(*this,
	                                  side == TSide::Left ? CChildPaths{.Left = &path} : CChildPaths{.Right = &path});
}

// --- Two paths

namespace {

bool canStandOnBothSides(const CConstituentFragment& left, const CConstituentFragment& right)
{
	return left.Link->CompatibleSlots.Contains(right.Link->Index) &&
	       left.Link->SlotInstance->CanCoexistWith(*right.Link->SlotInstance) && left.CanShareSlotWith(right);
}

// Compares every child on the left with every one on the right, stopping at the first clash.
// Children of the same side are not compared here.
bool doAllChildrenGoTogether(const CChildPathNode& left, const CChildPathNode& right)
{
	return std::ranges::all_of(CPathFragments(&left), [&](const CConstituentFragment& onLeft) {
		return std::ranges::all_of(CPathFragments(&right), [&](const CConstituentFragment& onRight) {
			return canStandOnBothSides(onLeft, onRight);
		});
	});
}

// What the child next to an omitted core accounts for there: by itself, or as the end of a chain of conjuncts.
template <TCoreSide Side>
std::uint32_t getPunctuatorsExplainedAtCore(const CChildPathNode& node, const CLogCoordPosition& gap)
{
	const CConstituentFragment& fragment = *node.Fragment;
	const std::uint32_t own =
		GetMaskOfPossiblePositions(InnerEdgeOfChild<Side>(fragment).PunctuationQualities(), gap.Groups);
	// Parent is the neighbour farther from the core. Only if the two can coordinate do the
	// conjunction flags on the child's inner side count as well.
	const bool endsChain = node.Parent != nullptr && fragment.CanCoordinateWith(*node.Parent->Fragment);
	return endsChain ? own | SideOf<OppositeSide(Side)>(fragment.GetRoughChild()).ConjunctionFlags() : own;
}

// The two sides meet in its place, so neither could check it alone.
bool isPlaceOfOmittedCoreExplained(const CGenericConstituent& core, const CChildPathNode& left,
                                   const CChildPathNode& right)
{
	const CLogCoordSystem& coords = *core.Graph->LogCoords;
	const int position = core.CoreBegin;
	const CLogCoordPosition& gap = coords.GetPosition(position);
	// No punctuators here means nothing to explain, whatever the children are.
	const std::uint32_t written = gap.PunctuatorsWithoutBoundary;
	if (written == 0)
		return true;
	const std::uint32_t explained = getPunctuatorsExplainedAtCore<TCoreSide::Left>(left, gap) |
	                                getPunctuatorsExplainedAtCore<TCoreSide::Right>(right, gap) |
	                                core.GetEllipsisPunctuationAtBegin() |
	                                coords.GetBracketPunctuatorKinds(position, position, position);
	// Explanations from different sources add up, and the closure also admits combinations of
	// them. Whatever is written but still not covered rejects the pair: written 110 with a closure
	// of 010 leaves 100.
	return (written & ~gap.CloseOverCombinations(explained & written)) == 0;
}

} // namespace

// The cheap mask test comes first, and the template and punctuation checks run only for an omitted
// core. The masks must share a bit: 011 and 110 agree on 010, while 001 and 110 have nothing in
// common. A required slot may be filled from either side.
bool CChildSequencesGenerator::ArePathsCompatible(const CChildPathNode& left, const CChildPathNode& right) const
{
	const CChildPaths paths = {&left, &right};
	const auto isFilled = [&](int slot) { return FillsChildSlot(left, slot) || FillsChildSlot(right, slot); };
	return (left.OrderRankMask & right.OrderRankMask) != 0 && doAllChildrenGoTogether(left, right) &&
	       std::ranges::all_of(RequiredSlots, isFilled) && HasClassForAllSlots(*Model, left, right) &&
	       (GetCore().HasCore() ||
	        (doPathsCompleteOneTemplate(*this, paths) && isPlaceOfOmittedCoreExplained(GetCore(), left, right)));
}

bool FillsChildSlot(const CChildPathNode& path, int slotIndex)
{
	return std::ranges::any_of(CPathFragments(&path),
	                           [=](const CConstituentFragment& fragment) { return fragment.Link->Index == slotIndex; });
}

// One and the same class must suit the model and all children of both paths. With model classes
// 0111, children 0110 and 0011 leave 0010, which passes; children 0100 and 0011 leave nothing,
// though each alone suits the model.
bool HasClassForAllSlots(const CPreciseModel& model, const CChildPathNode& path, const CChildPathNode& otherPath)
{
	const std::span<const std::uint32_t> words = model.LexicalClasses.Words();
	for (std::size_t i = 0; i < words.size(); ++i) {
		// The sets may differ in length; words beyond the end of a shorter one count as empty
		// instead of being read.
		const auto wordOf = [i](std::span<const std::uint32_t> set) { return i < set.size() ? set[i] : 0; };
		std::uint32_t classes = words[i];
		for (const CChildPathNode* node : {&otherPath, &path}) {
			// Stops early once this word has no class left; a missing path rules nothing out.
			for (; node != nullptr && classes != 0; node = node->Parent)
				classes &= wordOf(node->Fragment->Link->Classes);
		}
		if (classes != 0)
			return true;
	}
	return false;
}
