// "Old cats and dogs": a child hangs on one conjunct, and a link gives the other one a proform for it.
//
// Children are shared from the outer edge inwards, and none without those farther out that could be shared as well. So
// the link of each builds on a link of an earlier one; the chain holds the links that the next one may build on.

#include "syntax/control/ControlChecker.h"

namespace {

bool isSlotEverShared(const CSurfaceSlot& slot)
{
	return !slot.KeepsToLeftEdge() && !slot.KeepsToRightEdge() && !slot.IsNeverCommonInConjunction();
}

bool isSharedUnder(const CSurfaceSlot& slot, const CConjunctionRule& conjunction)
{
	return slot.GetConjunctionRules().Contains(conjunction.GetNumber());
}

bool letsConjunctsShare(const CConjunctionRule* conjunction)
{
	return conjunction != nullptr && conjunction->IsHomogeneous() &&
	       !(conjunction->GetAllowedCommonSlotRules().IsEmpty() && conjunction->GetRequiredCommonSlotRules().IsEmpty());
}

// Rules are compared by address, so the given one must be the very object that the conjunction
// lists, not an equal copy.
bool hasCommonSlotRule(const CConjunctionRule& conjunction, const CConjunctionCommonSlotRule& rule)
{
	const auto isIn = [&rule](const auto& rules) { return std::ranges::find(rules, &rule) != rules.end(); };
	return isIn(conjunction.GetAllowedCommonSlotRules()) || isIn(conjunction.GetRequiredCommonSlotRules());
}

// One conjunction must allow all that is shared at once.
bool allowsSharingOfChain(const CConjunctionRule& conjunction, const CBaseNonTreeLink* link)
{
	// Follows the base links as long as they share a common child. A null link passes at once, so
	// a child that builds on nothing is not held back here.
	for (; link != nullptr && link->SharesCommonChild(); link = link->BaseLink) {
		if (!hasCommonSlotRule(conjunction, link->Model->As<CCommonChildModel>()->Rule))
			return false;
	}
	return true;
}

} // namespace

// The search for what one conjunct of a pair may share with the other.
class CControlChecker::CCommonChildSearch {
public:
	// The pair names its left conjunct in both directions: with Left = 2, children go from 2 to 3
	// when Rightwards and from 3 to 2 when Leftwards. The conjunction and its common slot rules
	// are stored with the left one either way.
	CCommonChildSearch(CControlChecker& checker, const CConjunctPair& pair)
		: checker(checker),
		  isGiverLeft(pair.Direction == TSharing::Rightwards),
		  left(pair.Parent.GetChild(pair.Left)),
		  giver(pair.Parent.GetChild(isGiverLeft ? pair.Left : pair.Left + 1)),
		  receiver(pair.Parent.GetChild(isGiverLeft ? pair.Left + 1 : pair.Left)),
		  conjunctions(pair.Parent.Children[pair.Left].ConjunctionWithNext),
		  rules(checker.commonSlotRules.at(&left))
	{
	}

	void FindCommonChildrenOfPair()
	{
		shareOuterChildren();
		// In this search, inner children and supplied fillers are handed on only from left to
		// right.
		if (!isGiverLeft)
			return;
		shareInnerChildren();
		for (const CRequiredFillingEntry& supplied : checker.pendingPositions.ValuesOf(giver.OriginalConstituent))
			ShareProform(*supplied.Constituent, *supplied.ParentSlot, nullptr);
	}

	void ShareProform(CPreciseConstituent& proform, const CSurfaceSlotInstance& slot, CPreciseNonTreeLink* link)
	{
		CDependent dependent = {proform, slot, CPreciseConstituent::NoSlot, &proform, false};
		Verify(link == nullptr || link->Proform == &proform, "a proform is handed on with the link of another one");
		if (link != nullptr && link->SharesCommonChild()) {
			// A proform that the giver has itself received stands for the child where the sharing
			// began, so the new model names that child and keeps its inner position.
			dependent.Original = &link->FindOriginalCommonChild();
			dependent.IsInner = link->Model->As<CCommonChildModel>()->IsInner;
		}
		BuildCommonChildLinks(dependent, {&link, 1});
	}

private:
	// An entry without a link stands for building on none.
	using CChain = std::span<CPreciseNonTreeLink* const>;
	static constexpr CPreciseNonTreeLink* NoBase = nullptr;

	struct CDependent {
		CPreciseConstituent& Constituent;
		const CSurfaceSlotInstance& Slot;
		int Index;                           // among the children of the giver; none for a proform
		const CPreciseConstituent* Original; // itself, unless the giver has got it from a third conjunct
		bool IsInner;                        // it stands between the conjuncts
	};
	// Whether a child is offered, and whether those behind it are shared only together with it.
	enum class TOffer { None, Optional, Leading };

	CControlChecker& checker;
	// Initialised before giver and receiver, which depend on it, as rules depends on left; keep
	// the declaration order.
	const bool isGiverLeft;
	const CPreciseConstituent& left;
	CPreciseConstituent& giver;
	CPreciseConstituent& receiver;
	const CConjunctionLinkModels& conjunctions;
	const CCommonSlotRules& rules;

	int inwardStep() const { return isGiverLeft ? 1 : -1; }
	bool isChildIndex(int index) const { return index >= 0 && index < giver.ChildCount(); }
	CDependent describeChild(int index) const
	{
		CPreciseConstituent& child = giver.GetChild(index);
		// The core divides outer from inner. With CoreBegin = 5, a child that ends at 5 is outer
		// for a left giver and inner for a right one; for a child that ends at 7 it is the
		// reverse.
		return {child, *giver.Children[index].SurfaceSlot, index, &child,
		        (child.End <= giver.CoreBegin) != isGiverLeft};
	}

	// --- Which children are offered

	void shareOuterChildren()
	{
		CLinkList chain;
		chain.push_back(NoBase);
		// Goes from the outer edge to the core. The chain starts with NoBase; an Optional child
		// adds its links to it, a Leading one replaces it. If a Leading child gets no link, the
		// chain is empty and the walk ends, since nothing farther in may be shared without it.
		for (int index = isGiverLeft ? 0 : giver.ChildCount() - 1; isChildIndex(index) && !chain.empty();
		     index += inwardStep()) {
			const CPreciseConstituent& child = giver.GetChild(index);
			if (!child.IsOvert())
				continue;
			if (isGiverLeft ? child.End > giver.CoreBegin : child.Begin < giver.CoreBegin)
				break;
			const TOffer offer = CanShareDependent(giver.Children[index]);
			if (offer == TOffer::None)
				continue;
			// Built before the chain is cleared, since these links need the earlier ones as bases.
			const CLinkList links = BuildCommonChildLinks(describeChild(index), chain);
			if (offer == TOffer::Leading)
				chain.clear();
			for (CPreciseNonTreeLink* const link : links)
				chain.push_back(link);
		}
	}

	void shareInnerChildren()
	{
		for (int index = 0; index < giver.ChildCount(); ++index) {
			const CPreciseConstituent& child = giver.GetChild(index);
			// This runs only for a left giver, so a child behind the core stands between the
			// conjuncts. Such children build on no base and join no chain.
			if (child.IsOvert() && child.End > giver.CoreBegin && CanShareInnerDependent(giver.Children[index]))
				BuildCommonChildLinks(describeChild(index), {&NoBase, 1});
		}
	}

	TOffer CanShareDependent(const CPreciseChildSlot& child) const
	{
		if (!isSlotEverShared(child.GetSlot()))
			return TOffer::None;
		// Only readings that let conjuncts share have a vote. If two do and both list the slot,
		// the child can be Leading; if just one lists it, at most Optional; if neither, None.
		bool isAdmitted = false, isRefused = false;
		for (const CConjunctionLinkModel* const model : conjunctions) {
			if (letsConjunctsShare(model->Rule))
				(isSharedUnder(child.GetSlot(), *model->Rule) ? isAdmitted : isRefused) = true;
		}
		if (!isAdmitted)
			return TOffer::None;
		// A child that follows a like conjunct in some readings only must not bind the children
		// behind it, so it is Optional.
		if (!isRefused && !checker.homogeneousRightConjuncts.contains(&child.Child()))
			return TOffer::Leading;
		// The first of like conjuncts stands for them all.
		return checker.IsHomogeneousRightConjunct(child.Child()) ? TOffer::None : TOffer::Optional;
	}

	bool CanShareInnerDependent(const CPreciseChildSlot& child) const
	{
		const auto allowsIt = [&](const CConjunctionCommonSlotRule* rule) {
			return rule->AllowsInnerDependents() && rule->HasKey(child.GetSlotNumber());
		};
		return std::ranges::any_of(rules, allowsIt) && isSlotEverShared(child.GetSlot()) &&
		       !checker.IsHomogeneousRightConjunct(child.Child());
	}

	// --- The links of one of them

	CLinkList BuildCommonChildLinks(const CDependent& dependent, CChain chain)
	{
		// A hypothesis needs a model of any form of the child, which is costly: first see whether there is room for it.
		CLinkList links;
		CPreciseConstituent::CInstanceList places;
		receiver.GetCompatibleSlotVariantsOf(dependent.Slot.GetSlotNumber(), places);
		if (places.empty())
			return links;
		for (const CConjunctionCommonSlotRule* const rule : rules) {
			// Whether the rule allows inner dependents matters only for overt ones; an inner
			// proform passes.
			if (!rule->HasKey(dependent.Slot.GetSlotNumber()) ||
			    (dependent.IsInner && dependent.Constituent.IsOvert() && !rule->AllowsInnerDependents()))
				continue;
			// The view is lazy: empty() looks no farther than the first admitted base, and where
			// there is none, the costly preparation is spared.
			auto bases = std::views::filter(
				chain, [&](const CPreciseNonTreeLink* base) { return IsSharingAdmitted(base, *rule, dependent); });
			CControlHypothesis hypothesis;
			if (bases.empty() || !prepare(hypothesis, *rule, dependent))
				continue;
			for (CPreciseNonTreeLink* const base : bases) {
				hypothesis.BaseLink = base;
				obtainLinks(hypothesis, places, links);
			}
		}
		return links;
	}

	bool prepare(CControlHypothesis& hypothesis, const CConjunctionCommonSlotRule& rule,
	             const CDependent& dependent) const
	{
		const CPreciseConstituent& original = *dependent.Original;
		// The model names the original child, if that is overt, and the left conjunct, whichever
		// side gives. The controller below is what stands in the giver itself, which may be a
		// proform.
		auto* const model =
			new CCommonChildModel(CNonTreeLinkModel::TOrigin::Analysis, rule,
		                          original.IsOvert() ? original.OriginalConstituent : NoConstituentIdentity,
		                          left.OriginalConstituent, dependent.Slot.GetSlotNumber());
		model->IsInner = dependent.IsInner;
		hypothesis.Model = model;
		hypothesis.Controller = &dependent.Constituent;
		hypothesis.ControllerParent = &giver;
		hypothesis.ControllerSlot = &dependent.Slot;
		hypothesis.IsOfLeftConjunct = isGiverLeft;
		hypothesis.IsRequired = checker.IsControlledSubstitutedProform(original);
		return hypothesis.Prepare(checker);
	}

	void obtainLinks(CControlHypothesis& hypothesis, const CPreciseConstituent::CInstanceList& places, CLinkList& links)
	{
		if (hypothesis.IsSlotTakenInBaseChain(receiver, hypothesis.ControllerSlot->GetSlotNumber()))
			return;
		for (const CSurfaceSlotInstance* const instance : places) {
			if (!FitsSlotVariants(receiver, *instance, hypothesis, hypothesis.GetAdjustedControllerGrammarValue()))
				continue;
			if (CPreciseNonTreeLink* const link = checker.ObtainProformLink(hypothesis, receiver, *instance))
				links.push_back(link);
		}
	}

	bool IsSharingAdmitted(const CPreciseNonTreeLink* base, const CConjunctionCommonSlotRule& rule,
	                       const CDependent& dependent) const
	{
		const bool isOuterChild = !dependent.IsInner && dependent.Index != CPreciseConstituent::NoSlot;
		// Without a base, only an outer child has anything left to prove, since the others do not
		// depend on children farther out.
		if (base == nullptr && !isOuterChild)
			return true;
		// One and the same conjunction has to pass all tests; two readings that each pass a part
		// do not add up.
		return std::ranges::any_of(conjunctions, [&](const CConjunctionLinkModel* model) {
			const CConjunctionRule* const conjunction = model->Rule;
			return conjunction != nullptr && hasCommonSlotRule(*conjunction, rule) &&
			       allowsSharingOfChain(*conjunction, base) &&
			       (!isOuterChild || sharesAllFartherChildren(*conjunction, dependent.Index, base));
		});
	}

	bool sharesAllFartherChildren(const CConjunctionRule& conjunction, int child, const CBaseNonTreeLink* link) const
	{
		// Steps outwards and follows the base links in parallel. For child 2 of a left giver, a
		// base controlled by child 1, whose own base is controlled by child 0, matches both and
		// passes. With no base, an overt child 1 in a slot that the conjunction shares refuses it,
		// unless child 1 continues a conjunct run.
		for (int index = child - inwardStep(); isChildIndex(index); index -= inwardStep()) {
			const CPreciseChildSlot& farther = giver.Children[index];
			if (link != nullptr && link->AsPrecise()->Controller == &farther.Child())
				link = link->BaseLink;
			else if (farther.Child().IsOvert() && !checker.continuesConjunctRun(giver, index) &&
			         isSharedUnder(farther.GetSlot(), conjunction))
				return false;
		}
		return true;
	}
};

void CControlChecker::FindCommonChildren(CPreciseConstituent& parent)
{
	const auto search = [&](int left, TSharing direction) {
		if (!parent.Children[left].HasConjunctionWithNext())
			return;
		CCommonChildSearch(*this, {parent, left, direction}).FindCommonChildrenOfPair();
		RecheckLinks();
	};
	// With three conjuncts, the pairs are searched as 0-1, 1-2 and then backwards as 1-2, 0-1, so
	// the links of one pair exist when its neighbour is searched. With fewer than two children
	// neither loop runs.
	for (int left = 0; left + 1 < parent.ChildCount(); ++left)
		search(left, TSharing::Rightwards);
	for (int left = parent.ChildCount() - 2; left >= 0; --left)
		search(left, TSharing::Leftwards);
}

void CControlChecker::OfferProformToConjunct(const CConjunctPair& pair, CPreciseNonTreeLink& link)
{
	CCommonChildSearch(*this, pair).ShareProform(*link.Proform, *link.ProformSlot, &link);
}

bool CControlChecker::FitsSlotVariants(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
                                       const CControlHypothesis& hypothesis, const CGrammarValueSet& value)
{
	// One fitting entry is enough; without any controller classes the answer is false.
	return std::ranges::any_of(hypothesis.ControllerClasses, [&](const auto& ofModel) {
		return parent.CanAcceptFiller(slot, value, *ofModel.first, ofModel.second);
	});
}
