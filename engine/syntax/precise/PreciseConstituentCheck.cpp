// Whether a constituent can stand with the children that it has been given.

#include "syntax/precise/PreciseConstituent.h"

#include "context/EngineContext.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SyntParadigm.h"
#include "syntax/ellipsis/EllipsisTemplateQuality.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/punctuation/PrecisePunctuation.h"
#include "syntax/word_order/OrderChecker.h"

namespace {

// --- What whoever has filled the slots must have seen to

bool HasConsistentChildSpans(const CPreciseConstituent& parent)
{
	// All variants of a slot must share one span, because the code below reads positions from the
	// head alone. Slots are sorted by Begin, equal ones being allowed, and a slot joined to the
	// next by a conjunction must end exactly where that one begins.
	const CPreciseChildSlot* previous = nullptr;
	for (const CPreciseChildSlot& slot : parent.Children) {
		if (slot.FillerVariants == nullptr)
			return false;
		const CPreciseConstituent& head = slot.Child();
		const auto liesLikeHead = [&](const CPreciseFillerLink& link) {
			return link.Child->Begin == head.Begin && link.Child->End == head.End;
		};
		if (!std::ranges::all_of(slot.Fillers(), liesLikeHead))
			return false;
		if (previous != nullptr && (head.Begin < previous->Child().Begin ||
		                            (previous->HasConjunctionWithNext() && head.Begin != previous->Child().End)))
			return false;
		previous = &slot;
	}
	// The last slot has no neighbour to be joined to, so a conjunction that points past it is
	// refused.
	return previous == nullptr || !previous->HasConjunctionWithNext();
}

// Only the inside of brackets lies over the core.
bool isChildInItsPlace(const CPreciseConstituent& parent, const CPreciseChildSlot& slot)
{
	const CPreciseConstituent& child = slot.Child();
	// Ranges are half-open. With a core from 4 to 5, children at 2 to 4 and 5 to 8 stay clear of
	// it, while one at 3 to 5 overlaps it and passes only in a slot of the internal class under a
	// bracketed parent.
	const bool overlapsCore = child.Begin < parent.CoreEnd && child.End > parent.CoreBegin;
	return child.Begin >= parent.Begin && child.End <= parent.End &&
	       (slot.GetSlot().IsOfInternalClass() ? parent.IsBracketed && overlapsCore : !overlapsCore);
}

// Children and core leave no gaps, except beside an emergency slot.
bool HasConsistentCoreCoverage(const CPreciseConstituent& parent)
{
	if (!parent.IsOvert())
		return true;
	// Sweeps from left to right, with reached as the end of what is covered so far. In a parent
	// from 2 to 8 with its core at 4 to 5, a child at 2 to 4 moves reached to 4, the next may
	// begin at 5 by stepping over the core, and if it ends at 8 the parent is covered.
	int reached = parent.Begin;
	bool isAfterEmergencySlot = false;
	const auto mayGoOnAt = [&](int position) {
		// The core can be stepped over only from its very beginning. In brackets it can't be, so
		// there a child has to cover the inside.
		return position == reached || isAfterEmergencySlot ||
		       (!parent.IsBracketed && reached == parent.CoreBegin && position == parent.CoreEnd);
	};
	for (const CPreciseChildSlot& slot : parent.Children) {
		if (!slot.Child().IsOvert())
			continue;
		// An emergency slot may begin anywhere and frees the position after it as well, but it
		// must still lie within the parent and keep to the rule about the core.
		if (!(slot.IsEmergency() || mayGoOnAt(slot.Child().Begin)) || !isChildInItsPlace(parent, slot))
			return false;
		reached = slot.Child().End;
		isAfterEmergencySlot = slot.IsEmergency();
	}
	// The end is tested like one more beginning, so a core with nothing after it counts as
	// covered, while a gap before the end is refused.
	return mayGoOnAt(parent.End);
}

// --- The steps

// One run of the check. A step answers false when the constituent is refused.
class CMainCheck {
public:
	CMainCheck(CPreciseConstituent& constituent, TCheckMode mode, TCheckFailures failures)
		: constituent(constituent), isTolerant(mode == TCheckMode::Tolerant), failures(failures)
	{
	}

	// The order of the steps matters: the order check narrows the forms and the fillers, the links
	// are evaluated for the fillers that remain, and ranking and the constituent's own qualities
	// build on that. A refusal undoes nothing, so the constituent may be left with its proper
	// quality cut down and some fillers gone.
	bool Run()
	{
		// The steps below add their components anew, so those of an earlier run have to go first
		// or they would be counted along with the new ones.
		constituent.ProperQuality.KeepOnly({TProperComponent::NonTreeEstimate});
		// Called in tolerant mode too, where the answer is ignored but a failure can still be
		// logged.
		const bool canFillSlots = constituent.CheckMultipleFilling(failures);
		if (!isTolerant && !(canFillSlots && filterByPunctuation()))
			return false;
		if (!checkOrder() || !evaluateLinks())
			return false;
		rankFillers();
		if (!(isTolerant || UpdateUsedGenericConstituents()) || !checkEllipsis())
			return false;
		constituent.EvaluateOwnQualities();
		constituent.UpdateChildrenState();
		return true;
	}

private:
	CPreciseConstituent& constituent;
	const bool isTolerant;
	const TCheckFailures failures;

	// Answers whether the check goes on all the same.
	bool fail(std::u16string_view reason, int slot = CPreciseConstituent::NoSlot) const
	{
		constituent.LogFailure(failures, reason, slot);
		return isTolerant;
	}

	// Runs only in strict mode, so here a failure ends the whole check at the first slot that has
	// no filler left.
	bool filterByPunctuation()
	{
		for (int slot = 0; slot < constituent.ChildCount(); ++slot) {
			if (!FilterFillersByPunctuation(constituent, slot))
				return fail(u"Punctuation failure");
		}
		return true;
	}

	bool checkOrder()
	{
		const CQuality order = constituent.IsOvert() ? matchOrderRules() : CQuality();
		if (order.IsFailed()) {
			// Tolerant mode puts a fixed penalty in place of the failed quality. It also leaves
			// the grammar value alone, as no set of forms has passed by which it could be
			// narrowed.
			if (isTolerant)
				constituent.ProperQuality.Add(TProperComponent::LinearOrder,
				                              constituent.GetQualityCalculator().Parameters().BadLinearOrderPenalty);
			return isTolerant;
		}
		// Has to follow matchOrderRules, which settles the mask: the grammar value is cut down to
		// what the remaining forms support.
		constituent.GetGenericModel().Paradigm->FilterGrammarValueBySelectedVariants(constituent.SyntacticFormsMask,
		                                                                             constituent.GrammarValue);
		constituent.ProperQuality.Add(TProperComponent::LinearOrder,
		                              order + constituent.CalculateBestSyntFormQuality());
		return true;
	}

	// Keeps the rules that allow the order, and the fillers that may stand where these rules put them.
	CQuality matchOrderRules()
	{
		COrderChecker checker(*constituent.PreciseModel, constituent.GenericConstituent);
		CQuality order = checker.CheckConstituent(constituent, constituent.SyntacticFormsMask);
		if (order.IsFailed()) {
			fail(u"Linear order failure");
			return order;
		}
		// The checker knows which grammemes each position asks for only once it has matched the
		// rules, so the fillers are filtered after CheckConstituent.
		for (int slot = 0; slot < constituent.ChildCount(); ++slot) {
			if (constituent.FilterSlotFillersByGrammemes(slot, checker.GetPositionGrammemes(slot)) !=
			    TFilterResult::NonePassed)
				continue;
			// One slot without a suitable filler fails the whole order, even though the rules
			// matched. Strict mode stops there; tolerant mode goes on, so that the remaining slots
			// are filtered and logged as well.
			order = FailureQuality;
			if (!fail(u"Children filtering by linear order failure", slot))
				break;
		}
		return order;
	}

	bool evaluateLinks()
	{
		for (int slot = 0; slot < constituent.ChildCount(); ++slot) {
			if (constituent.FilterSlotFillersByLinkEvaluation(slot) == TFilterResult::NonePassed &&
			    !fail(u"Children filtering failure", slot))
				return false;
		}
		return true;
	}

	void rankFillers()
	{
		for (int slot = 0; slot < constituent.ChildCount(); ++slot) {
			// The conjunction components are brought up to date first, so that the sorting can
			// take them into account.
			constituent.UpdateConjunctionComponents(slot);
			constituent.SortFillerVariants(slot);
		}
	}

	// Omitted words and brackets take no room of their own, so positions don't keep a tree from using one twice.
	bool UpdateUsedGenericConstituents()
	{
		constituent.UsedGenericConstituents.Clear();
		if (!constituent.IsOvert())
			return true;
		const int own = constituent.GenericConstituent->Id;
		CDynamicBitSet used;
		for (const CPreciseChildSlot& slot : constituent.Children) {
			// A slot counts as using a constituent only if each of its variants does: {3, 5} and
			// {5, 7} give {5}. What only some variants use is no ground for refusal, since another
			// variant can still do without it.
			CDynamicBitSet byAllFillers = slot.Child().UsedGenericConstituents;
			for (const CPreciseFillerLink& link : CPreciseFillerRange(slot.Head().Next))
				byAllFillers.Intersect(link.Child->UsedGenericConstituents);
			// Refuses a child that uses this very constituent, and two children that use the same
			// one. The constituent's own set is empty at that point, as it was cleared above.
			if (byAllFillers.Contains(own) || byAllFillers.Intersects(used))
				return false;
			used.Unite(byAllFillers);
		}
		// The own id is recorded for the ancestors, which gather these sets through their children
		// and find a second use there.
		if (constituent.HasEllipsisItems() || constituent.IsBracketed)
			used.Add(own);
		constituent.UsedGenericConstituents = std::move(used);
		return true;
	}

	bool checkEllipsis()
	{
		if (!constituent.HasEllipsisItems() || !constituent.IsOvert())
			return true;
		const CQuality quality = CalculateConstituentEllipsisQuality(constituent);
		if (quality.IsFailed() && !fail(u"Ellipsis items filtering failure"))
			return false;
		constituent.ProperQuality.Add(TProperComponent::Ellipsis, quality);
		return true;
	}
};

constexpr std::u16string_view MultipleFillingFailure = u"Multiple filling failure";

void logRivalSlots(const CPreciseConstituent& parent, TCheckFailures failures, int later, int earlier)
{
	// The links to the slots are written straight to the log and not through LogFailure, so Silent
	// has to be dealt with here.
	if (failures == TCheckFailures::Silent)
		return;
	parent.LogFailure(failures, MultipleFillingFailure);
	CXmlLog& log = GetCurrentDebugLog();
	WriteSurfaceSlotLink(log, parent.GetDictionary(), parent.Children[later].SurfaceSlot, u"Slot1");
	WriteSurfaceSlotLink(log, parent.GetDictionary(), parent.Children[earlier].SurfaceSlot, u"Slot2");
}

} // namespace

bool CPreciseConstituent::CheckAndEvaluate(TCheckMode mode, TCheckFailures failures)
{
	// Both conditions are the caller's duty, so tolerant mode doesn't excuse them. The spans come
	// first because the coverage check reads the head of each slot, and it is the first check that
	// makes sure there is one.
	Verify(HasConsistentChildSpans(*this), "the children of a constituent are out of order");
	Verify(HasConsistentCoreCoverage(*this), "the children of a constituent don't cover it");
	return CMainCheck(*this, mode, failures).Run();
}

// Works in two stages: first each pair of slots by itself, then one slot from each conjunction
// group all together, since slots may get along in pairs and still not be allowed as a whole.
bool CPreciseConstituent::CheckMultipleFilling(TCheckFailures failures) const
{
	if (ChildCount() < 2)
		return true;
	CShortArray<const CSurfaceSlotInstance*, 8> oneOfEachGroup;
	for (int slot = 0; slot < ChildCount(); ++slot) {
		const CSurfaceSlotInstance& instance = *Children[slot].SurfaceSlot;
		// Each pair is tested once, so 4 slots make at most 6 tests. Members of one conjunction
		// group don't compete and are passed over.
		for (int earlier = 0; earlier < slot; ++earlier) {
			if (!AreInOneConjunctionGroup(slot, earlier) && !instance.CanCoexistWith(*Children[earlier].SurfaceSlot)) {
				logRivalSlots(*this, failures, slot, earlier);
				return false;
			}
		}
		// A conjunction group counts as one filling: from A, B joined with C, and D, the model is
		// asked about A, B and D.
		if (!AreInOneConjunctionGroup(slot, slot - 1))
			oneOfEachGroup.push_back(&instance);
	}
	if (PreciseModel->CanFillSlotsTogether(LexicalClasses, oneOfEachGroup))
		return true;
	LogFailure(failures, MultipleFillingFailure);
	return false;
}

CQuality CPreciseConstituent::CalculateBestSyntFormQuality() const
{
	// With no form selected there is no best one to look for, so the default quality is returned.
	if (SyntacticFormsMask == 0)
		return {};
	return GetQualityCalculator().CalculateBestOrderTemplateQuality(GetOrderTemplates(), GetOrderedWord(),
	                                                                GetEffectiveVariants());
}
