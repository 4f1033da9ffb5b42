// A coordination rises by one level: "a glass of milk and water" becomes "a glass of milk and a glass of water".

#include "semantics/rules/ActionExecutor.h"

#include "semantics/structure/LinkEditing.h"

using namespace LinkEditing;

void CActionExecutor::splitConjunctionParents()
{
	for (CConstituent* const conjunct : readNodes())
		splitConjunctionParent(*conjunct);
}

// This conjunct keeps the parent itself.
void CActionExecutor::splitConjunctionParent(CConstituent& conjunct)
{
	if (conjunct.Parent == nullptr || conjunct.Parent->Parent == nullptr)
		return;
	CConstituent& parent = *conjunct.Parent;
	CSemanticStructureTransformer transformer(structure);
	CNodes chain;
	CArray<int> chainLinks;
	transformer.CollectConjunctionChain(conjunct, chain, chainLinks);
	if (chain.size() == 1)
		return;
	// Earlier actions may have parted them.
	for (const CConstituent* const member : chain) {
		if (member->Parent != &parent)
			state.Fail(
				{.Code = TRuleFailure::ConjunctsNotSiblings, .Constituent = &conjunct, .SecondConstituent = member});
	}

	CNodes sharedChildren;
	for (const CConstituentChild& entry : parent.Children) {
		if (!IsAmong(entry.Child, chain)) {
			sharedChildren.push_back(entry.Child);
			state.SharedChildConjuncts[entry.Child] = chain;
		}
	}
	const CArray<std::int32_t> sharedLinks = transformer.CollectLinksToDuplicate(parent, sharedChildren);

	rememberWithParent(parent);
	CNodes parents;
	for (CConstituent* const member : chain)
		parents.push_back(member == &conjunct ? &parent : &copyParentFor(*member, sharedChildren));
	transformer.DuplicateLinksForNodes(parent, parents, sharedLinks);
	transformer.RaiseConjunctionLinksToParents(chainLinks, parent, parents);
	state.ParentCopies.push_back({&parent, std::move(parents)});
}

// The copy gets the conjunct, copies of the shared children, and the links that lead into the conjunct.
CConstituent& CActionExecutor::copyParentFor(CConstituent& conjunct, CNodeSpan sharedChildren)
{
	using TEnds = CSemanticStructureTransformer::TRedirectedEnds;
	CSemanticStructureTransformer transformer(structure);
	CConstituent& parent = *conjunct.Parent;
	CConstituent& copy = *parent.CloneWithNewId();
	appendChild(*parent.Parent, copy, entryOf(parent));

	const CConstituentChild slots = entryOf(conjunct);
	state.RememberOriginal(conjunct);
	TakeFromParent(conjunct);
	appendChild(copy, conjunct, slots);
	state.SplitConjuncts.push_back(&conjunct);
	transformer.RedirectLinksIntoSubtree(parent, copy, conjunct, TEnds::ControllersAndProforms);

	for (CConstituent* const shared : sharedChildren) {
		CConstituent& sharedCopy = makeRecordedCopy(*shared);
		appendChild(copy, sharedCopy, entryOf(*shared));
		transformer.RedirectLinksIntoSubtree(*shared, sharedCopy, conjunct, TEnds::Controllers);
	}
	return copy;
}
