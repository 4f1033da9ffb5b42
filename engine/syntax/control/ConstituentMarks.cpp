/*
 * Walks a graph of constituents from its roots down and gathers in one mark per constituent what
 * holds for its places there: depth, quality, edges, conjuncts and sharing. MarkConstituents
 * collects the nodes with children before parents and then goes through them backwards, so that a
 * parent's mark is finished before its children build on it. The sorted list, the lookup and the
 * comparisons all read these marks, so that call has to come first.
 */
#include "syntax/control/ConstituentMarks.h"

#include "dictionary/rules/ConjunctionRule.h"

namespace {

using CMarkTable = CHashMap<const CPreciseConstituent*, CConstituentMark>;

// One parent is enough to set the first flag for good, and one to clear the second. A constituent
// without parents keeps the initial values and so counts as at the edge of every parent, but not
// of some.
void notePlaceAtEdge(CConstituentMark::CSide& side, bool isAtEdge)
{
	side.IsAtEdgeOfSomeParent |= isAtEdge;
	side.IsAtEdgeOfEveryParent &= isAtEdge;
}

// The parent's own mark must be complete.
void markPlacesOfChildren(CMarkTable& marks, const CPreciseConstituent& parent)
{
	const int depth = marks[&parent].Depth + 1;
	const CQuality quality = marks[&parent].PathQuality;
	for (const CPreciseChildSlot& slot : parent.Children) {
		for (const CPreciseFillerLink& link : slot.Fillers()) {
			CConstituentMark& mark = marks[link.Child];
			mark.Depth = std::max(mark.Depth, depth);
			// A link loses what its ranking key falls short of the head's. With the parent at 20,
			// a head key of 5 and a link key of 3, the child gets 18, while the head's own child
			// inherits 20. Other parents can only raise it.
			mark.PathQuality =
				std::max(mark.PathQuality, quality + (link.GetRankingKey() - slot.Head().GetRankingKey()));
			mark.MayFillIdiomaticSlot |= slot.GetSlot().GetType() == TSurfaceSlotType::Idiomatic;
			notePlaceAtEdge(mark.Left, parent.HasAtLeftEdge(*link.Child));
			notePlaceAtEdge(mark.Right, parent.HasAtRightEdge(*link.Child));
		}
	}
}

// --- Coordination

void noteConjunctionsBeside(CConstituentMark::CSide& side, const CConjunctionLinkModels& conjunctions)
{
	side.MayHaveConjunct |= !conjunctions.empty();
	side.MayLackConjunct |= conjunctions.empty() || conjunctions.back()->Rule == nullptr;
}

bool letsConjunctsShareChildren(const CConjunctionLinkModel* model)
{
	const CConjunctionRule* const rule = model->Rule;
	return rule != nullptr && rule->IsHomogeneous() &&
	       !(rule->GetAllowedCommonSlotRules().IsEmpty() && rule->GetRequiredCommonSlotRules().IsEmpty());
}

// Whether a child in the slot may be shared although it stands between the two conjuncts.
bool canShareInnerChild(std::span<CConjunctionLinkModel* const> conjunctions, std::uint16_t slot)
{
	const auto allows = [slot](const CConjunctionCommonSlotRule* rule) {
		return rule->AllowsInnerDependents() && rule->HasKey(slot);
	};
	return std::ranges::any_of(conjunctions, [&](const CConjunctionLinkModel* model) {
		return model->Rule != nullptr && (std::ranges::any_of(model->Rule->GetAllowedCommonSlotRules(), allows) ||
		                                  std::ranges::any_of(model->Rule->GetRequiredCommonSlotRules(), allows));
	});
}

void markFillersAsShareable(CMarkTable& marks, const CPreciseChildSlot& slot)
{
	for (const CPreciseFillerLink& link : slot.Fillers())
		marks[link.Child].MayBeShared = true;
}

void markSharingConjuncts(CMarkTable& marks, const CPreciseChildSlot& left, const CPreciseChildSlot& right)
{
	const std::span<CConjunctionLinkModel* const> all = left.ConjunctionWithNext;
	// Keeps everything from the first model that allows sharing, not just the models that do.
	// Later ones may have no rule, which is why canShareInnerChild tests for that again.
	const std::span conjunctions(std::ranges::find_if(all, letsConjunctsShareChildren), all.end());
	if (conjunctions.empty() || left.SurfaceSlot != right.SurfaceSlot)
		return;

	for (const CPreciseFillerLink& link : left.Fillers()) {
		const CPreciseConstituent& conjunct = *link.Child;
		marks[&conjunct].MayShareChildren = true;
		// The outer side of the left conjunct is its left. With the core beginning at 5, a child
		// that begins at 3 is shareable at once; one that begins at 6 stands between the conjuncts
		// and needs a rule for its slot.
		for (const CPreciseChildSlot& slot : conjunct.Children) {
			if (slot.Child().Begin <= conjunct.CoreBegin || canShareInnerChild(conjunctions, slot.GetSlotNumber()))
				markFillersAsShareable(marks, slot);
		}
	}
	for (const CPreciseFillerLink& link : right.Fillers()) {
		const CPreciseConstituent& conjunct = *link.Child;
		marks[&conjunct].MayShareChildren = true;
		// Here the outer side is the right. The loop stops at the first child from the end that
		// ends before the core does: with CoreEnd 6 and children ending at 4, 7 and 9, the last
		// two are marked.
		for (int slot = conjunct.ChildCount() - 1; slot >= 0 && conjunct.GetChild(slot).End >= conjunct.CoreEnd; --slot)
			markFillersAsShareable(marks, conjunct.Children[slot]);
	}
}

void setCoordinationFlags(CMarkTable& marks, const CPreciseConstituent& parent)
{
	const CConjunctionLinkModels none;
	const CPreciseChildSlot* previous = nullptr;
	for (const CPreciseChildSlot& slot : parent.Children) {
		for (const CPreciseFillerLink& link : slot.Fillers()) {
			CConstituentMark& mark = marks[link.Child];
			noteConjunctionsBeside(mark.Left, previous != nullptr ? previous->ConjunctionWithNext : none);
			noteConjunctionsBeside(mark.Right, slot.ConjunctionWithNext);
		}
		if (previous != nullptr)
			markSharingConjuncts(marks, *previous, slot);
		previous = &slot;
	}
}

void collectParentOccurrences(CMarkTable& marks, CPreciseConstituent& parent)
{
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		const CConstituentMark::CParentOccurrence occurrence = {&parent, slot};
		for (const CPreciseFillerLink& link : parent.Children[slot].Fillers()) {
			// A child may have several links in one slot.
			auto& occurrences = marks[link.Child].ParentOccurrences;
			// Comparing with the last entry is enough, since all links of a slot are seen before
			// the next slot. A child in two slots of one parent gets two entries.
			if (occurrences.empty() || occurrences.back() != occurrence)
				occurrences.push_back(occurrence);
		}
	}
}

} // namespace

void CConstituentMarks::MarkConstituents(std::span<CPreciseConstituent* const> roots,
                                         TParentOccurrences parentOccurrences)
{
	CPreciseConstituentSet childrenFirst;
	for (CPreciseConstituent* const root : roots)
		CollectPreciseConstituentsRecursively(*root, childrenFirst);
	marks.clear();
	marks.reserve(childrenFirst.size());
	for (const CPreciseConstituent* const root : roots) {
		CConstituentMark& mark = marks[root];
		// No parent provides these for a root, so they are set before the pass. If the root also
		// hangs below another one, the pass can still raise its depth and quality.
		mark.PathQuality = root->BestSubtreeQuality;
		mark.Left.MayLackConjunct = mark.Right.MayLackConjunct = true;
	}

	// Each comes after all its parents, so one visit is enough however many ways lead to it.
	for (CPreciseConstituent* const parent : std::views::reverse(childrenFirst)) {
		markPlacesOfChildren(marks, *parent);
		setCoordinationFlags(marks, *parent);
		if (parentOccurrences == TParentOccurrences::Collected)
			collectParentOccurrences(marks, *parent);
	}

	Constituents.assign(childrenFirst.begin(), childrenFirst.end());
	// Has to wait until all marks are final. Where quality and depth are both equal, the order of
	// collection stays.
	std::ranges::stable_sort(Constituents, [this](const CPreciseConstituent* a, const CPreciseConstituent* b) {
		return CompareMarksByQualityThenDepth(*a, *b);
	});
}

const CConstituentMark& CConstituentMarks::operator[](const CPreciseConstituent& constituent) const
{
	const auto found = marks.find(&constituent);
	Verify(found != marks.end(), "the constituent is below none of the roots");
	return found->second;
}

bool CConstituentMarks::CompareMarksByQualityThenDepth(const CPreciseConstituent& a, const CPreciseConstituent& b) const
{
	const CConstituentMark& first = (*this)[a];
	const CConstituentMark& second = (*this)[b];
	return first.PathQuality != second.PathQuality ? first.PathQuality > second.PathQuality
	                                               : first.Depth < second.Depth;
}

bool CConstituentMarks::CompareMarksByDepth(const CPreciseConstituent& a, const CPreciseConstituent& b) const
{
	return (*this)[a].Depth < (*this)[b].Depth;
}
