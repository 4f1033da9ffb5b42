/*
 * Turns a coordination of like heads into one head with coordinated children, as from "buys bread
 * and buys milk" to "buys bread and milk". A first pass only reads the structure and picks a chain
 * whose conjuncts have one own child each and share the rest. The change is then tried on a clone:
 * the conjunction links move down to the own children, these are gathered below the first conjunct
 * and coordinated anew, and the other conjuncts are merged into it. Chains and shared dependents
 * are looked up in a snapshot made before the clone is changed.
 */
#include "synthesis/coordination/ConjunctionDescent.h"

#include "semantics/structure/LinkEditing.h"
#include "syntax/links/StructureLinksEraser.h"
#include "synthesis/SourceText.h"
#include "synthesis/coordination/ConjunctionChains.h"
#include "synthesis/coordination/ConjunctionSynthesizer.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using LinkEditing::CLink;
using LinkEditing::CNodes;
using CConjunctionLink = CSemanticStructureConjunctionLink;
using CChain = CConjunctionChains::CChain;

const CConstituent* findConjunctAbove(const CConstituent& node, const CChain& chain)
{
	return LinkEditing::IsAmong(node.Parent, chain) ? node.Parent : nullptr;
}

// Each conjunct has one copy of the shared dependent at most, and further conjuncts of it stand beside the first.
bool isCompatibleWithConjunctionChain(const CCommonChildLinkGroup& shared, const CChain& chain)
{
	const CConstituent& first = *shared.ChainLinks.front().Controller;
	CArray<const CConstituent*> conjuncts;
	// Remembers the conjuncts that it has met, so the answer depends on earlier calls: with
	// conjuncts A and B, a node below each passes, and a second one below A fails. A node outside
	// the chain passes and isn't recorded.
	const auto isAlone = [&](const CConstituent& node) {
		const CConstituent* const conjunct = findConjunctAbove(node, chain);
		const bool isNew = std::ranges::find(conjuncts, conjunct) == conjuncts.end();
		if (conjunct != nullptr)
			conjuncts.push_back(conjunct);
		return conjunct == nullptr || isNew;
	};
	return isAlone(first) &&
	       std::ranges::all_of(shared.ChainLinks, [&](const CLink& link) { return isAlone(*link.Proform); }) &&
	       std::ranges::all_of(shared.SameProformLinks, [&](const CLink& link) {
			   return findConjunctAbove(*link.Controller, chain) == findConjunctAbove(first, chain);
		   });
}

// Tells which chains look fit for it.
class CDescendableChains {
public:
	const CConjunctionChains Conjunctions;
	const CCommonChildChains SharedDependents;

	// The two lookups read the parameter, not the member of the same name, which is declared after
	// them and so isn't initialised yet. They don't follow later changes of the links.
	explicit CDescendableChains(const CSemanticStructure& structure)
		: Conjunctions(structure), SharedDependents(structure), structure(structure)
	{
	}

	// Missing unless the link begins one.
	const CChain* FindChainFrom(const CConjunctionLink& link) const
	{
		// A circle has no beginning: links A to B and B to A make the chain [A, B], but A is a
		// conjunct as well, so neither link yields a chain.
		const CChain* const chain = Conjunctions.Find(*link.Head);
		return chain != nullptr && chain->front() == link.Head && !Conjunctions.IsConjunct(*link.Head) ? chain
		                                                                                               : nullptr;
	}
	bool CanDescendChain(const CChain& chain) const;

private:
	const CSemanticStructure& structure;

	static bool areAlike(const CChain& chain);
	bool isCoordinated(const CConstituent& node) const;
};

// ==== Whether a chain can be changed

bool CDescendableChains::areAlike(const CChain& chain)
{
	const CConstituent& first = *chain.front();
	Verify(first.Model != nullptr, "a conjunct without a model");
	// One node of the chain will remain in the end, so no more than one may have stood in the
	// text.
	return std::ranges::count_if(chain, [](const CConstituent* node) { return StoodInText(*node); }) <= 1 &&
	       std::ranges::all_of(chain, [&](const CConstituent* node) {
			   return node->Class == first.Class &&
		              node->Model->InvariantGrammarValue == first.Model->InvariantGrammarValue;
		   });
}

bool CDescendableChains::isCoordinated(const CConstituent& node) const
{
	return LinkEditing::FindLink(structure.ConjunctionLinks, &CConjunctionLink::Head, &node) != nullptr ||
	       LinkEditing::FindLink(structure.ConjunctionLinks, &CConjunctionLink::Conjunct, &node) != nullptr;
}

// Beside its own child each conjunct has just the dependents that they all share.
bool CDescendableChains::CanDescendChain(const CChain& chain) const
{
	if (!areAlike(chain))
		return false;
	CArray<const CCommonChildLinkGroup*> ofFirst;
	for (const CConstituent* const conjunct : chain) {
		int ownCount = 0;
		CArray<const CCommonChildLinkGroup*> shared;
		for (const CConstituentChild& entry : conjunct->Children) {
			const CCommonChildLinkGroup* const group = SharedDependents.Find(*entry.Child);
			if (group == nullptr) {
				// An own child will become a conjunct, so it mustn't be an end of a conjunction
				// link already.
				if (++ownCount > 1 || isCoordinated(*entry.Child))
					return false;
			} else {
				AddOnce(shared, group);
			}
		}
		// Compatibility is checked for the groups of the first conjunct only, since the others
		// must have the same groups, in whatever order. A conjunct without an own child, or
		// without one of the shared dependents, rules the chain out.
		if (conjunct == chain.front()) {
			ofFirst = shared;
			if (!std::ranges::all_of(
					shared, [&](const auto* group) { return isCompatibleWithConjunctionChain(*group, chain); }))
				return false;
		}
		if (ownCount != 1 || !std::ranges::is_permutation(shared, ofFirst))
			return false;
	}
	return true;
}

// ==== Changing it

// Works in place, so it is given a copy of the hypothesis.
class CConjunctionDescent {
public:
	explicit CConjunctionDescent(CConstituentHypothesis& hypothesis)
		: hypothesis(hypothesis), structure(*hypothesis.Structure), chains(structure)
	{
	}

	// That which begins with a link.
	bool DescendChain(int firstLink);

private:
	CConstituentHypothesis& hypothesis;
	CSemanticStructure& structure;
	const CDescendableChains chains;

	CConstituent& findOwnChild(const CConstituent& conjunct) const;
	bool fitModel(CConstituent& node) const;
	bool moveLinksDown(const CChain& chain, const CNodes& ownChildren, CConjunctRow& row);
	bool gatherOwnChildren(CConstituent& head, const CNodes& ownChildren) const;
	bool coordinateOwnChildren(const CNodes& conjuncts, std::span<const int> links);
	void openSharedCategory(const CNodes& conjuncts);
	static void releaseCategory(CConstituent& node, TGrammarCategory category);
	void mergeInto(CConstituent& head, CConstituent& conjunct, CSemanticStructureTransformer& transformer) const;
	CNodes collectCounterparts(const CConstituent& child, const CConstituent& head) const;
};

// Must be asked before the own children are gathered: afterwards the head has several and the
// others none.
CConstituent& CConjunctionDescent::findOwnChild(const CConstituent& conjunct) const
{
	const auto own = std::ranges::find_if(conjunct.Children, [this](const CConstituentChild& entry) {
		return chains.SharedDependents.Find(*entry.Child) == nullptr;
	});
	Verify(own != conjunct.Children.end(), "a conjunct has no child of its own");
	return *own->Child;
}

bool CConjunctionDescent::fitModel(CConstituent& node) const
{
	CSynthesisModel* const model = hypothesis.CreateModelForSlot(node, CConstituentHypothesis::TFit::Again);
	if (model != nullptr)
		node.SetModel(model);
	return model != nullptr;
}

// The link must begin a chain that CanDescendChain has accepted. A false answer may leave the
// structure half changed, so the caller has to drop it.
bool CConjunctionDescent::DescendChain(int firstLink)
{
	CConstituent& head = *structure.ConjunctionLinks[firstLink].Head;
	const CChain& chain = *chains.FindChainFrom(structure.ConjunctionLinks[firstLink]);
	const auto fitEntry = [this](const CConstituentChild& entry) { return fitModel(*entry.Child); };
	if (!fitModel(head) || !std::ranges::all_of(head.Children, fitEntry))
		return false;

	CNodes ownChildren;
	// Index i stands for the same conjunct in chain, ownChildren and row.
	for (const CConstituent* const conjunct : chain)
		ownChildren.push_back(&findOwnChild(*conjunct));
	CConjunctRow row(static_cast<int>(chain.size()));
	CConjunctRow::CChain order;
	// The walk starts at 0, where the head stands. The order of the new conjuncts comes from the
	// row, as that of the chain depends on the order in which its links were found. If the steps
	// reach only two of three conjuncts, the descent fails.
	if (!moveLinksDown(chain, ownChildren, row) || !gatherOwnChildren(head, ownChildren) ||
	    !row.CollectChain(0, order) || order.Conjuncts.size() != chain.size())
		return false;
	CNodes conjuncts;
	for (const int index : order.Conjuncts)
		conjuncts.push_back(ownChildren[index]);
	if (!coordinateOwnChildren(conjuncts, order.Links))
		return false;

	{
		CStructureLinksEraser eraser(structure);
		CSemanticStructureTransformer transformer(structure, &eraser);
		// Merging has to wait until the own children have moved to the head, because it takes
		// every child that is left for a shared one.
		for (CConstituent* const conjunct : chain) {
			if (conjunct != &head)
				mergeInto(head, *conjunct, transformer);
		}
	}
	return structure.AreLinksValid() && hypothesis.FilterGrammarValues();
}

bool CConjunctionDescent::gatherOwnChildren(CConstituent& head, const CNodes& ownChildren) const
{
	for (CConstituent* const child : ownChildren) {
		if (child->Parent == &head)
			continue;
		head.MoveChildHere(*child);
		// The child that was below the head all along has been fitted in DescendChain; the others
		// need it here, under their new parent.
		if (!fitModel(*child))
			return false;
	}
	return true;
}

bool CConjunctionDescent::coordinateOwnChildren(const CNodes& conjuncts, std::span<const int> links)
{
	openSharedCategory(conjuncts);
	CConjunctionSynthesizer synthesizer(hypothesis);
	CConstituentSet superfluous;
	if (!synthesizer.SynthesizeChain(conjuncts, links, CConjunctionSynthesizer::TLinksWithoutRule::Refused,
	                                 superfluous))
		return false;
	synthesizer.DeleteNodes(superfluous);
	return true;
}

// They join the own children now. False when one leads out of the chain.
bool CConjunctionDescent::moveLinksDown(const CChain& chain, const CNodes& ownChildren, CConjunctRow& row)
{
	const auto indexOf = [&](const CConstituent* node) {
		return static_cast<int>(std::ranges::find(chain, node) - chain.begin());
	};
	const int outside = static_cast<int>(chain.size());
	// A link that starts outside the chain is left alone. One that leads out of it, or a second
	// one from the same head, makes the descent fail. For conjuncts A and B with own children a
	// and b, the link from A to B becomes one from a to b, and the row keeps its index for
	// SynthesizeChain.
	for (int i = 0; i < std::ssize(structure.ConjunctionLinks); ++i) {
		CConjunctionLink& link = structure.ConjunctionLinks[i];
		const int head = indexOf(link.Head), conjunct = indexOf(link.Conjunct);
		if (head == outside)
			continue;
		if (conjunct == outside || !row.Join(head, conjunct, i))
			return false;
		link.Head = ownChildren[head];
		link.Conjunct = ownChildren[conjunct];
		// The model belonged to the former ends, so the rule has to be found again.
		link.Model = nullptr;
	}
	return true;
}

// The dependents of the new conjuncts may be shared or not, whatever they were before.
void CConjunctionDescent::openSharedCategory(const CNodes& conjuncts)
{
	const TGrammarCategory category = hypothesis.Constituent->GetDictionary().Header().CommonChildCategory;
	// A link that has a model keeps its values. The others are opened only if both ends hang
	// directly below the new conjuncts.
	for (const CLink& link : structure.CommonChildLinks) {
		if (link.Model == nullptr && LinkEditing::IsAmong(link.Controller->Parent, conjuncts) &&
		    LinkEditing::IsAmong(link.Proform->Parent, conjuncts)) {
			releaseCategory(*link.Controller, category);
			releaseCategory(*link.Proform, category);
		}
	}
}

// The wider value is tried on a clone of the model, and the node gets that clone only if the
// restriction succeeds; otherwise its present model, which must exist, stays in place.
void CConjunctionDescent::releaseCategory(CConstituent& node, TGrammarCategory category)
{
	std::unique_ptr<CSynthesisModel> model = node.Model->CloneWithoutLexemes();
	CGrammarValueSet value = node.GrammarValue;
	value.SetCategoryFull(category);
	if (model != nullptr && model->RestrictGrammarValue(value))
		node.SetModel(model.release());
}

void CConjunctionDescent::mergeInto(CConstituent& head, CConstituent& conjunct,
                                    CSemanticStructureTransformer& transformer) const
{
	while (conjunct.ChildCount() > 0) {
		CConstituent& child = conjunct.GetChild(conjunct.ChildCount() - 1);
		transformer.DeleteNodeMovingLinks(child, collectCounterparts(child, head));
	}
	// The conjunct's own links have to reach the head before the node is deleted, or they would
	// lead to a node that is gone.
	CConstituent* const replacements[] = {&head};
	for (const LinkEditing::TLinkArray array : LinkEditing::BothLinkArrays)
		transformer.MoveLinkEnds(conjunct, replacements, array, CSemanticStructureTransformer::TImproperFlag::Ignored);
	transformer.DeleteSubtree(conjunct);
}

// The same shared dependent below the head; several if it is a coordination itself.
CNodes CConjunctionDescent::collectCounterparts(const CConstituent& child, const CConstituent& head) const
{
	const CCommonChildLinkGroup* const group = chains.SharedDependents.Find(child);
	Verify(group != nullptr, "a child of a conjunct is neither shared nor its own");
	const auto link =
		std::ranges::find(group->ChainLinks, &head, [](const CLink& one) { return one.Controller->Parent; });
	Verify(link != group->ChainLinks.end(), "a shared dependent has no counterpart");
	CNodes counterparts = {link->Controller};
	// The controllers of SameProformLinks stand beside the first one of the chain, so they are
	// added only if the head holds that first copy.
	if (link == group->ChainLinks.begin()) {
		for (const CLink& further : group->SameProformLinks)
			counterparts.push_back(further.Controller);
	}
	return counterparts;
}

} // namespace

// Gives back the first clone whose descent succeeds, else null. With null, isChainFound tells
// whether some chain looked fit and failed, or none was fit at all.
CConstituentHypothesis* DescendOneChain(const CConstituentHypothesis& hypothesis, bool& isChainFound)
{
	isChainFound = false;
	const CDescendableChains chains(*hypothesis.Structure);
	const CSemanticStructure::CConjunctionLinks& links = hypothesis.Structure->ConjunctionLinks;
	for (int i = 0; i < std::ssize(links); ++i) {
		const CChain* const chain = chains.FindChainFrom(links[i]);
		if (chain == nullptr || !chains.CanDescendChain(*chain))
			continue;
		isChainFound = true;
		// Each attempt gets a fresh clone, so a half-finished change can't reach the next one. The
		// link is passed by index because the clone has links of its own, which must stand in the
		// same order.
		CHypothesisTrial trial(hypothesis.CloneIntoNewStructure(hypothesis.Parent));
		if (CConjunctionDescent(*trial).DescendChain(i))
			return trial.release();
	}
	return nullptr;
}
