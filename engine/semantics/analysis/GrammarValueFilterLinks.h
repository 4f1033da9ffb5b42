/*
 * Builds the agreement links that the filter applies later, and the flags, chains and groups in
 * the tree that decide which nodes they join. Conjunctions come first, since common children are
 * linked to whole groups of conjuncts. Every link is entered at each of its ends, so that
 * narrowing a node can open its links again. Slot control and anaphora also leave path records,
 * which are used once agreement has settled.
 */
#pragma once

// How the grammar value filter finds out who must agree with whom. Only for the source that instantiates it.

#include "semantics/analysis/GrammarValueFilter.h"

// The tree keeps a reference to the settings, which are a base of this class and so exist before
// it. Settings changed between construction and the run still count.
template <class TNode>
CGrammarValueFilter<TNode>::CGrammarValueFilter(TNode& root, CLinks nonTreeLinks, CLinks commonChildLinks,
                                                CExternalLinks externalNonTreeLinks, CConjunctionLinks conjunctionLinks)
	: tree(root, nonTreeLinks, commonChildLinks, *this), ExternalNonTreeLinks(externalNonTreeLinks)
{
	for (const auto& link : conjunctionLinks) {
		if (const CConjunction conjunction = TTraits::GetConjunction(link); conjunction.Model != nullptr)
			ConjunctionLinks.push_back(conjunction);
	}
}

template <class TNode>
CGrammarValueFilter<TNode>::~CGrammarValueFilter() = default;

// Its two ends are two places of one word.
template <class TNode>
bool CGrammarValueFilter<TNode>::isIdentityLink(const TLink& link)
{
	return link.Model != nullptr && link.Model->ControllerAndProformHaveTheSameGrammarValue();
}

// They are applied in the order in which they are built.
template <class TNode>
void CGrammarValueFilter<TNode>::buildLinks()
{
	BuildConjunctionLinks();
	// This has to come before the tree links, which ask for the groups made here, and before the
	// non-tree links, which follow the controllers recorded here.
	for (const CLinks links : {tree.NonTreeLinks, tree.CommonChildLinks}) {
		for (const TLink* const link : links) {
			if (isIdentityLink(*link))
				tree.AddSameValuePair(*link->Proform, *link->Controller);
		}
	}
	BuildTreeLinks(tree.TreeRoot);
	BuildCommonChildLinks();
	BuildNonTreeLinks();
	for (const auto* const link : ExternalNonTreeLinks) {
		if (link->Model != nullptr)
			addLink<CExternalNonTreeAgreementLink>(*link->Proform, TTraits::GetControllerValue(*link), *link->Model);
	}
}

template <class TNode>
template <template <class> class TKind, class... TArguments>
CAgreementLink<TNode>& CGrammarValueFilter<TNode>::addLink(TArguments&... arguments)
{
	// The array owns the link through a pointer, so its address holds when the array grows and the
	// nodes can refer to it.
	CAgreementLink<TNode>& link = *AgreementLinks.emplace_back(std::make_unique<TKind<TNode>>(arguments...));
	for (const TNode* const end : {link.FirstEnd, link.SecondEnd}) {
		if (end != nullptr)
			tree.Info(*end).AgreementLinks.push_back(&link);
	}
	return link;
}

template <class TNode>
void CGrammarValueFilter<TNode>::BuildConjunctionLinks()
{
	for (const CConjunction& link : ConjunctionLinks) {
		addLink<CConjunctionAgreementLink>(*link.Head, *link.Conjunct, *link.Model);
		tree.Info(*link.Head).IsConjunctionHead = true;
		tree.Info(*link.Conjunct).IsConjunct = true;
	}
	// Chains can be built only when all flags are set, because a chain begins at a head that is
	// nobody's conjunct.
	buildConjunctionChains();
	for (const CConjunctionChain& chain : tree.ConjunctionChains) {
		buildDoubleConjunctionLinks(chain);
		tree.AddConjunctGroup(chain);
	}
}

// A link that continues no chain, such as a second way to join a pair in the middle of one, stays outside.
template <class TNode>
void CGrammarValueFilter<TNode>::buildConjunctionChains()
{
	CArray<CConjunction> unplaced;
	for (const CConjunction& link : ConjunctionLinks) {
		if (tree.Info(*link.Head).IsConjunct)
			unplaced.push_back(link);
		else
			tree.ConjunctionChains.emplace_back().push_back(link);
	}
	// The order of the input does not matter. Given B-C and then A-B, the first waits in the
	// unplaced list because B is a conjunct; A-B opens a chain, and B-C is then found by its head
	// and moved there. A link goes to the first chain that asks for it.
	for (CConjunctionChain& chain : tree.ConjunctionChains) {
		const auto findNext = [&] { return std::ranges::find(unplaced, chain.back().Conjunct, &CConjunction::Head); };
		for (auto next = findNext(); next != unplaced.end(); next = findNext()) {
			chain.push_back(*next);
			unplaced.erase(next);
		}
	}
}

template <class TNode>
void CGrammarValueFilter<TNode>::buildDoubleConjunctionLinks(const CConjunctionChain& chain)
{
	for (auto i = std::ssize(chain) - 1; i >= 0; --i) {
		const CConjunctionLinkModel& model = *chain[i].Model;
		if (model.Rule == nullptr || !model.Rule->IsDouble())
			continue;
		// Where it begins is only settled with the chains.
		if (!ApplyRoleDefaults && model.LeftBracketPos == CConjunctionLinkModel::NoLeftBracket)
			continue;
		Verify(model.LeftBracketPos >= 0 && model.LeftBracketPos <= i, "a double conjunction begins outside its chain");
		// The bracket position counts links backwards from this one. For i = 2 and a position of
		// 1, the double conjunction runs from the head of link 1 to the conjunct of link 2; with 0
		// it begins at the link's own head.
		TNode& first = *chain[i - model.LeftBracketPos].Head;
		tree.Info(first).IsDoubleConjunctionFirst = true;
		addLink<CDoubleConjunctionAgreementLink>(first, *chain[i].Conjunct, *model.Rule);
	}
}

template <class TNode>
void CGrammarValueFilter<TNode>::BuildTreeLinks(TNode& node)
{
	for (const auto [child, slot] : TTraits::GetChildren(node)) {
		const auto places = tree.GetSameValueGroup(*child);
		if (places.empty())
			addLink<CTreeAgreementLink>(*child, node, *slot);
		// A word with several places has to suit the parent in each of them, so every place gets a
		// link to this parent, and ViaFirst names the child through which it came. The parent
		// itself may be one of the places and is not linked to itself.
		for (TNode* const place : places) {
			if (place != &node)
				addLink<CTreeAgreementLink>(*place, node, *slot).ViaFirst = place != child ? child : nullptr;
		}
		BuildTreeLinks(*child);
	}
}

template <class TNode>
void CGrammarValueFilter<TNode>::BuildCommonChildLinks()
{
	for (const TLink* const link : tree.CommonChildLinks) {
		if (link->Model == nullptr)
			continue;
		const auto conjuncts = tree.GetConjunctGroup(*link->Controller);
		// When the controller is coordinated, the proform must agree with each conjunct of its
		// group; otherwise the list is a view of the one controller pointer in the link.
		for (TNode* const shared : conjuncts.empty() ? typename CTree::CNodes(&link->Controller, 1) : conjuncts) {
			if (conjuncts.empty() || shared != link->Proform)
				addLink<CNonTreeAgreementLink>(*link->Proform, *shared, *link->Model);
			tree.Info(*shared).IsCommonChildEnd = true;
		}
		tree.Info(*link->Proform).IsCommonChildEnd = true;
	}
}

template <class TNode>
void CGrammarValueFilter<TNode>::BuildNonTreeLinks()
{
	for (TLink* const link : tree.NonTreeLinks) {
		const CNonTreeLinkModel* const model = link->Model;
		if (model == nullptr)
			continue;
		buildNonTreeAgreement(*link->Proform, *link->Controller, *model);
		if (const auto* const control = model->As<CSlotControlModel>())
			CSlotControlPathFinder<TNode>(tree, *link, *control).BuildSlotControlPath(ControlPaths);
		else if (const auto* const anaphora = model->As<CAnaphoricModel>())
			CAnaphoricPathFinder<TNode>(tree, *link, *anaphora).BuildAnaphoricPaths(ControlPaths);
	}
}

// A controller that only stands for a word elsewhere leaves the agreement to that one.
template <class TNode>
void CGrammarValueFilter<TNode>::buildNonTreeAgreement(TNode& proform, TNode& controller,
                                                       const CNonTreeLinkModel& model)
{
	CNodeList indirect;
	CollectIndirectControllers(controller, controller, indirect);
	// The direct link is used when the controller stands for no other word, and also when the walk
	// comes back to the proform, which would otherwise have to agree with itself.
	if (indirect.empty() || std::ranges::find(indirect, &proform) != indirect.end()) {
		addLink<CNonTreeAgreementLink>(proform, controller, model);
		return;
	}
	// All words found on the way get a link, not just the last: if the controller stands for Q and
	// Q for W, the proform is linked to both Q and W.
	for (TNode* const word : indirect)
		addLink<CNonTreeAgreementLink>(proform, *word, model).ViaSecond = &controller;
}

template <class TNode>
void CGrammarValueFilter<TNode>::CollectIndirectControllers(const TNode& controller, const TNode& from,
                                                            CNodeList& found)
{
	for (TNode* const next : tree.Info(from).ProformControllers) {
		// Identity links may form a loop. The start is left out and the walk goes on only from
		// nodes newly added, so it comes to an end.
		if (next != &controller && AddOnce(found, next))
			CollectIndirectControllers(controller, *next, found);
	}
}
