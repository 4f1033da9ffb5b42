// "The girl buys and reads the book": each conjunct is offered the children of its neighbours that a rule lets it
// share.

#include "syntax/control/GraphControlChecker.h"

// The hypotheses for the children that the fillers of one slot may lend to those of the next or the previous one.
class CGraphControlChecker::CSharedChildren {
public:
	CSharedChildren(const CGraphControlChecker& checker, const CPreciseConstituent& parent, int holderSlot,
	                int targetSlot)
		: checker(checker),
		  holders(parent.Children[holderSlot]),
		  leftConjunct(parent.GetChild(std::min(holderSlot, targetSlot))),
		  isForward(holderSlot < targetSlot)
	{
	}

	void Collect(const CConjunctionCommonSlotRule& rule)
	{
		for (const CPreciseFillerLink& holder : holders.Fillers()) {
			CollectSharedChildrenFromSlots(*holder.Child, rule);
			CollectSharedChildrenFromLinks(*holder.Child, rule);
			if (isForward)
				CollectSharedChildrenFromAttachments(*holder.Child, rule);
		}
	}

	// Those whose child is nearest to the word that holds it come first.
	CArray<CGraphControlHypothesis*> SortedHypotheses()
	{
		CArray<CGraphControlHypothesis*> sorted;
		for (auto& [key, hypothesis] : hypotheses)
			sorted.push_back(&hypothesis);
		std::ranges::stable_sort(sorted, {}, [core = holders.Child().CoreBegin](const CGraphControlHypothesis* one) {
			return std::abs(one->Controllers[0]->Begin - core);
		});
		return sorted;
	}

private:
	// Variants of the same two words make one hypothesis.
	struct CKey {
		const CConjunctionCommonSlotRule* Rule;
		CControlIdentity Holder;
		const CGenericConstituent* Child; // none for one without text
		const CGenericModel* ChildModel;
		std::uint16_t SurfaceSlot;

		bool operator==(const CKey&) const = default;
	};
	struct CKeyHash {
		std::size_t operator()(const CKey& key) const
		{
			return 33 * std::hash<CControlIdentity>()(key.Holder) + std::hash<const void*>()(key.ChildModel);
		}
	};

	const CGraphControlChecker& checker;
	const CPreciseChildSlot& holders;
	const CPreciseConstituent& leftConjunct;
	const bool isForward;
	COrderedMap<CKey, CGraphControlHypothesis, CKeyHash> hypotheses;

	// A child of the holder, or a proform that it has.
	struct CCandidate {
		const CPreciseConstituent& Child;
		const CSurfaceSlotInstance& Slot;
		bool IsInner = false;
	};

	CGraphControlHypothesis& hypothesisFor(const CConjunctionCommonSlotRule& rule, CPreciseConstituent& holder,
	                                       const CCandidate& candidate)
	{
		const auto& [child, slot, isInner] = candidate;
		CGraphControlHypothesis& hypothesis =
			hypotheses[{&rule, checker.GetControlIdentity(holder), child.GenericConstituent, &child.GetGenericModel(),
		                slot.GetSlotNumber()}];
		if (hypothesis.Model == nullptr) {
			auto* const model =
				new CCommonChildModel(CNonTreeLinkModel::TOrigin::Analysis, rule,
			                          child.IsOvert() ? child.OriginalConstituent : NoConstituentIdentity,
			                          leftConjunct.OriginalConstituent, slot.GetSlotNumber());
			model->IsInner = isInner;
			hypothesis.Model = model;
			hypothesis.Slot = &slot;
		}
		AddOnce(hypothesis.Holders, &holder);
		return hypothesis;
	}

	// Those on its outer side; one between the conjuncts only from the left one, if the rule says so.
	void CollectSharedChildrenFromSlots(CPreciseConstituent& holder, const CConjunctionCommonSlotRule& rule)
	{
		for (int index = 0; index < holder.ChildCount(); ++index) {
			const CPreciseChildSlot& slot = holder.Children[index];
			const bool isInner = holder.ChildStartsBeforeCore(index) != isForward;
			if ((isInner && !(isForward && rule.AllowsInnerDependents())) || !rule.HasKey(slot.GetSlotNumber()))
				continue;
			CGraphControlHypothesis& hypothesis =
				hypothesisFor(rule, holder, {slot.Child(), *slot.SurfaceSlot, isInner});
			for (const CPreciseFillerLink& filler : slot.Fillers())
				hypothesis.Controllers.push_back(filler.Child);
		}
	}

	// What it has got from its other neighbour, it hands on.
	void CollectSharedChildrenFromLinks(CPreciseConstituent& holder, const CConjunctionCommonSlotRule& rule)
	{
		for (const CGraphNonTreeLink* const link : linksAt(checker.LinksByParent, holder)) {
			const auto* const model = link->Model->As<CCommonChildModel>();
			if (model != nullptr && isForward == (link->ControllerParent->Begin < holder.End) &&
			    rule.HasKey(link->ProformSlot->GetSlotNumber())) {
				hypothesisFor(rule, holder, {*link->Proform, *link->ProformSlot, model->IsInner})
					.Controllers.push_back(link->Proform);
			}
		}
	}

	void CollectSharedChildrenFromAttachments(CPreciseConstituent& holder, const CConjunctionCommonSlotRule& rule)
	{
		for (const CRequiredFillingEntry& attachment : checker.Attachments.ValuesOf(holder.OriginalConstituent)) {
			if (rule.HasKey(attachment.ParentSlot->GetSlotNumber())) {
				hypothesisFor(rule, holder, {*attachment.Constituent, *attachment.ParentSlot})
					.Controllers.push_back(attachment.Constituent);
			}
		}
	}
};

// In these orders a child travels along a whole chain.
void CGraphControlChecker::ProposeCommonChildLinks(CPreciseConstituent& parent)
{
	const int pairCount = parent.ChildCount() - 1;
	for (int pair = 0; pair < pairCount; ++pair)
		ProposeCommonChildLinksForPair(parent, pair, pair + 1);
	for (int pair = pairCount - 1; pair >= 0; --pair)
		ProposeCommonChildLinksForPair(parent, pair + 1, pair);
}

void CGraphControlChecker::ProposeCommonChildLinksForPair(const CPreciseConstituent& parent, int holderSlot,
                                                          int targetSlot)
{
	CSharedChildren children(*this, parent, holderSlot, targetSlot);
	for (const auto* const rule : CollectCommonSlotRules(parent.Children[std::min(holderSlot, targetSlot)]))
		children.Collect(*rule);

	CPreciseConstituent::CInstanceList instances;
	for (CGraphControlHypothesis* const hypothesis : children.SortedHypotheses()) {
		if (!hypothesis->CheckGrammarValues())
			continue;
		for (const CPreciseFillerLink& filler : parent.Children[targetSlot].Fillers()) {
			CPreciseConstituent& target = *filler.Child;
			target.GetCompatibleSlotVariantsOf(hypothesis->Slot->GetSlotNumber(), instances);
			for (const CSurfaceSlotInstance* const instance : instances) {
				if (target.CanAcceptFiller(*instance, hypothesis->ControllerGrammarValue,
				                           *hypothesis->GetControllerGenericModel(), hypothesis->ControllerClasses))
					CreateSubstitutedProformLink(*hypothesis, target, *instance, {});
			}
		}
	}
}
