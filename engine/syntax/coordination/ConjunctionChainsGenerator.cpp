// Finding the chains of a tree: which of the proposed conjunctions go with its links, and what they are worth.

#include "syntax/coordination/ConjunctionChainsGenerator.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/models/QualityCalculator.h"

namespace {

// The links of the children that two neighbours share, and what they ask of a conjunction between the two.
class CSharedDependents {
public:
	// Needs a child after the pair's left one, since both neighbours are fetched at once.
	CSharedDependents(const CBaseNonTreeLinks& all, const CPreciseConstituent& parent, int pair)
		: left(parent.GetChild(pair)), right(parent.GetChild(pair + 1))
	{
		for (const CBaseNonTreeLink* const link : all) {
			// The type of link is tested first because modelOf dereferences the result of a cast
			// that fits only common child links. The model names the left conjunct by its
			// identity, which a copy of the tree keeps.
			if (link->SharesCommonChild() && modelOf(*link).ConjunctIdentity == left.OriginalConstituent)
				links.push_back(link->AsPrecise());
		}
	}

	bool AllowsCommonChildLinks(const CConjunctionRule* rule) const
	{
		CShortArray<const CConjunctionCommonSlotRule*, 4> rules;
		for (const CPreciseNonTreeLink* const link : links)
			rules.push_back(&modelOf(*link).Rule);
		// The conjunction's rule is asked even when nothing is shared; the list is empty then.
		return AllowsSharedDependents(rule, rules);
	}

	// "Old black cats and dogs": the dogs may be old alone, but if they are black they are old too.
	bool StandOutside(const CConjunctionRule& rule) const
	{
		bool isAnyLeft = false, isAnyRight = false;
		for (const CPreciseNonTreeLink* const link : links) {
			const CPreciseConstituent& dependent = *link->Controller;
			if (!dependent.IsOvert() || modelOf(*link).IsInner)
				continue;
			// A dependent that ends at or before the left core stands on the left: with a core
			// beginning at 2, one that ends at 1 or 2 is left, and one that ends at 3 is right. A
			// right one must then begin behind the right core, or the Verify fails.
			const bool isRight = left.CoreBegin < dependent.End;
			Verify(!isRight || dependent.Begin >= right.CoreEnd, "a shared dependent stands between the conjuncts");
			(isRight ? isAnyRight : isAnyLeft) = true;
		}
		// A side with no outer shared dependent is not walked. The walk would otherwise reject the
		// first own dependent it meets there, though with nothing shared on that side the order
		// doesn't matter.
		return (!isAnyLeft || CheckSharedDependentsOrder(left, TSide::Left, rule)) &&
		       (!isAnyRight || CheckSharedDependentsOrder(right, TSide::Right, rule));
	}

private:
	using TSide = CSurfaceSlot::TSide;

	const CPreciseConstituent& left;
	const CPreciseConstituent& right;
	CShortArray<const CPreciseNonTreeLink*, 4> links;

	static const CCommonChildModel& modelOf(const CBaseNonTreeLink& link)
	{
		return *link.Model->As<CCommonChildModel>();
	}

	static bool couldBeShared(const CSurfaceSlot& slot, const CConjunctionRule& rule)
	{
		// Dependents in slots that fail this test are passed over in the order check, so they may
		// stand anywhere among the others.
		return !slot.KeepsToLeftEdge() && !slot.KeepsToRightEdge() && !slot.IsNeverCommonInConjunction() &&
		       slot.GetConjunctionRules().Contains(rule.GetNumber());
	}

	// Such a child goes with the first of its chain.
	static bool followsLikeConjunct(const CPreciseConstituent& conjunct, int child)
	{
		// The conjunction with the previous sibling is stored on that sibling, hence the step back
		// and the guard for child 0.
		return child > 0 &&
		       std::ranges::any_of(conjunct.Children[child - 1].ConjunctionWithNext, [](const auto* model) {
				   return model->Rule != nullptr && model->Rule->IsHomogeneous();
			   });
	}

	bool isSharedFromOutside(const CPreciseConstituent& dependent) const
	{
		const auto link = std::ranges::find(links, dependent.OriginalConstituent,
		                                    [](const auto* one) { return one->Controller->OriginalConstituent; });
		// An inner shared child counts as the conjunct's own here, just as StandOutside leaves it
		// out.
		return link != links.end() && !modelOf(**link).IsInner;
	}

	// From the edge to the core: first those that are shared, then the conjunct's own.
	bool CheckSharedDependentsOrder(const CPreciseConstituent& conjunct, TSide side, const CConjunctionRule& rule) const
	{
		// With "old black cats and dogs", the left walk meets "old" and then "black". Old shared
		// and black own passes; old own and black shared fails at "old", because nothing shared
		// has been seen yet. Both shared passes too. On the right side the children are taken from
		// the last one backwards, so that the walk again runs from the edge to the core.
		bool isSharedSeen = false, isOwnSeen = false;
		for (int step = 0; step < conjunct.ChildCount(); ++step) {
			const int child = side == TSide::Left ? step : conjunct.ChildCount() - 1 - step;
			const CPreciseConstituent& dependent = conjunct.GetChild(child);
			// Relies on the children being in linear order: the first one that is not wholly on
			// this side of the core ends the walk.
			if (side == TSide::Left ? dependent.End > conjunct.CoreBegin : dependent.Begin < conjunct.CoreEnd)
				break;
			if (!dependent.IsOvert() || !couldBeShared(conjunct.Children[child].GetSlot(), rule))
				continue;
			if (isSharedFromOutside(dependent)) {
				if (isOwnSeen)
					return false;
				// A later own dependent is fine after this, but a shared one behind an own one is
				// not.
				isSharedSeen = true;
			} else if (!followsLikeConjunct(conjunct, child)) {
				if (!isSharedSeen)
					return false;
				isOwnSeen = true;
			}
		}
		return true;
	}
};

// Of a pair that has conjunctions.
bool mayStayApart(const CPreciseChildSlot& left) { return left.ConjunctionWithNext.back()->Rule == nullptr; }

int findChildByIdentity(const CPreciseConstituent& parent, const CPreciseConstituent& child)
{
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		if (parent.GetChild(slot).OriginalConstituent == child.OriginalConstituent)
			return slot;
	}
	// Identities are compared, not addresses, so a child is also found when the link points to
	// another copy of it.
	return CPreciseConstituent::NoSlot;
}

// The first pair between two conjuncts, if there is any.
int findPairThatMayStayApart(const CPreciseConstituent& parent, int one, int other)
{
	// Children 1 and 3 are joined by pairs 1 and 2. Each of these must have conjunctions, since
	// mayStayApart reads the last model of the list; callers make sure that both children are in
	// one group.
	for (int pair = std::min(one, other); pair < std::max(one, other); ++pair) {
		if (mayStayApart(parent.Children[pair]))
			return pair;
	}
	return CPreciseConstituent::NoSlot;
}

CQuality rateBestRuleOfPair(const CPreciseChildSlot& left)
{
	// The model without a rule, if there is one, is expected at the end of the list, where
	// mayStayApart looks for it. So the first model must have a rule.
	Verify(left.ConjunctionWithNext[0]->Rule != nullptr, "two conjuncts have no rule");
	CQuality best = ImpossibleQuality;
	for (const CConjunctionLinkModel* const model : left.ConjunctionWithNext) {
		if (model->Rule != nullptr)
			best = std::max(best, model->Quality.Total());
	}
	return best;
}

// For a child that is coordinated with the one before it. Where the slot changes, one chain ends and the next begins.
bool liesInsideChain(const CPreciseConstituent& parent, int child)
{
	// The child before exists because ExtractChains has already stepped past the chain's first
	// child, and the child after exists because there is a conjunction with it.
	const CPreciseChildSlot& slot = parent.Children[child];
	return slot.HasConjunctionWithNext() && slot.SurfaceSlot == parent.Children[child - 1].SurfaceSlot &&
	       slot.SurfaceSlot == parent.Children[child + 1].SurfaceSlot;
}

} // namespace

bool CConjunctionChainsGenerator::Initialize(CPreciseConstituent& root, const CPreciseNonTreeLinks& nonTreeLinks,
                                             const CPreciseNonTreeLinks& commonChildLinks)
{
	CBaseNonTreeLinks links(nonTreeLinks.begin(), nonTreeLinks.end());
	links.insert(links.end(), commonChildLinks.begin(), commonChildLinks.end());
	// The index comes first, as the checker is built on it, and CollectChains needs the checker
	// for each pair.
	treeIndex.Build(root);
	checker.emplace(treeIndex, links);
	return CollectChains(root);
}

TCheckFailures CConjunctionChainsGenerator::failuresOf(const CPreciseConstituent& parent) const
{
	const bool isWatched = parent.IsOvert() && parent.GenericConstituent->Id == conjunctionParentId;
	return isWatched ? TCheckFailures::Logged : TCheckFailures::Silent;
}

bool CConjunctionChainsGenerator::CollectChains(CPreciseConstituent& root)
{
	// A parent is settled before its children. In the strict mode the first failure ends the
	// descent; in the tolerant mode the whole tree is visited whatever FindChains says.
	return accepts(FindChains(root)) && std::ranges::all_of(root.Children, [this](const CPreciseChildSlot& slot) {
			   return CollectChains(slot.Child());
		   });
}

bool CConjunctionChainsGenerator::FindChains(CPreciseConstituent& parent)
{
	for (int pair = 0; pair + 1 < parent.ChildCount(); ++pair) {
		if (!filterConjunctions(parent, pair))
			return false;
	}
	// The order matters: chains are read off the conjunctions that survive both filters, and the
	// link qualities are brought up to date only when the lists no longer change.
	if (!BreakControlledCoordinations(parent))
		return false;
	ExtractChains(parent);
	parent.UpdateChildLinkQualities();
	return parent.CheckMultipleFilling(failuresOf(parent));
}

bool CConjunctionChainsGenerator::filterConjunctions(CPreciseConstituent& parent, int pair) const
{
	const CNonTreeLinkSetChecker::CHomogeneity homogeneity = checker->CheckConjunctPairLinks(parent, pair);
	// A pair without conjunctions passes unless the links need it to be homogeneous.
	if (!parent.Children[pair].HasConjunctionWithNext())
		return !homogeneity.IsNeeded;

	std::optional<bool> areParallel;
	const auto goesWithControl = [&](const CConjunctionRule* rule) {
		// Control decides by the kind of rule. A homogeneous one needs only permission. If
		// homogeneity is needed, other rules and the lack of a rule are both refused. If it isn't,
		// the lack of a rule passes, and an unlike rule passes when the links of the two conjuncts
		// are parallel.
		if (rule != nullptr && rule->IsHomogeneous())
			return homogeneity.IsAllowed;
		if (homogeneity.IsNeeded || rule == nullptr)
			return !homogeneity.IsNeeded;
		// Worked out at most once for the pair, and only if a rule that isn't homogeneous gets
		// this far.
		if (!areParallel)
			areParallel = checker->AreConjunctLinksParallel(parent, pair);
		return *areParallel;
	};

	const CSharedDependents shared(checker->Links, parent, pair);
	CConjunctionLinkModels kept;
	for (CConjunctionLinkModel* const model : parent.Children[pair].ConjunctionWithNext) {
		const CConjunctionRule* const rule = model->Rule;
		if (parent.CheckConjunctionRule(*model, pair, failuresOf(parent)) && shared.AllowsCommonChildLinks(rule) &&
		    goesWithControl(rule) && (rule == nullptr || shared.StandOutside(*rule)))
			kept.push_back(model);
	}
	if (!accepts(!kept.empty()))
		return false;
	// In the tolerant mode the kept list may be empty here, and the pair then loses its
	// conjunctions.
	parent.SetConjunctionWithNext(pair, std::move(kept));
	return true;
}

// No conjunct controls another one of its chain.
bool CConjunctionChainsGenerator::BreakControlledCoordinations(CPreciseConstituent& parent) const
{
	if (std::ranges::none_of(parent.Children, &CPreciseChildSlot::HasConjunctionWithNext))
		return true;

	// Pairs are collected first and cleared after the loop, because findPairThatMayStayApart reads
	// the same lists for later links and needs them filled. A pair that is listed twice is just
	// cleared twice.
	CShortArray<int, 4> broken;
	for (const CBaseNonTreeLink* const link : checker->Links) {
		if (!link->IsOfType(TNonTreeLinkType::StructControl))
			continue;
		const int controller = findChildByIdentity(parent, *link->AsPrecise()->Controller);
		const int proform = findChildByIdentity(parent, *link->Proform);
		if (controller == CPreciseConstituent::NoSlot || !parent.AreInOneConjunctionGroup(controller, proform))
			continue;
		// One break between controller and proform is enough to part them. Without a breakable
		// pair the strict mode gives up the tree, and the tolerant mode leaves the chain whole.
		if (const int pair = findPairThatMayStayApart(parent, controller, proform); pair != CPreciseConstituent::NoSlot)
			broken.push_back(pair);
		else if (mode == TCheckMode::Strict)
			return false;
	}
	for (const int pair : broken)
		parent.SetConjunctionWithNext(pair, {});
	return true;
}

void CConjunctionChainsGenerator::ExtractChains(const CPreciseConstituent& parent)
{
	for (int child = 0; child < parent.ChildCount();) {
		if (!parent.Children[child].HasConjunctionWithNext()) {
			++child;
			continue;
		}
		CConjunctionChain chain;
		chain.ParentIdentity = parent.OriginalConstituent;
		chain.FirstSlot = parent.Children[child].SurfaceSlot;
		chain.FirstIndex = child;
		// With children 0 and 1 in one slot, 2 in another, and conjunctions 0-1 and 1-2, the first
		// chain stops at 1. The outer loop goes on from that same child, so the second chain is 1
		// to 2 and the two share a conjunct.
		do {
			chain.Quality += rateBestRuleOfPair(parent.Children[child]) + parent.CalculatePairGain(child);
			// One pair that can't stay apart makes the whole chain obligatory.
			chain.IsObligatory |= !mayStayApart(parent.Children[child]);
		} while (liesInsideChain(parent, ++child));
		chain.LastIndex = child;
		addChain(chain, parent);
	}
}

void CConjunctionChainsGenerator::addChain(const CConjunctionChain& chain, const CPreciseConstituent& parent)
{
	chainParents[parent.OriginalConstituent] = &parent;
	// An obligatory chain is its own single alternative. Another one gets a second entry without a
	// parent, charged once for each pair given up: a chain from 1 to 3 costs two penalties.
	CArray<CConjunctionChain>& alternatives = Variants.emplace_back(1, chain);
	if (!chain.IsObligatory) {
		alternatives.emplace_back().Quality =
			parent.GetQualityCalculator().Parameters().EmptyConjunctionPenalty * (chain.LastIndex - chain.FirstIndex);
	}
}
