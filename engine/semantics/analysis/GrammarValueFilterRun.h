/*
 * Narrows values and working models in a fixed order: roles in coordination if asked for,
 * agreement, control, sharing between the places of a word if asked for, and agreement once more.
 * Narrowing a working model opens the links at its node again, which is how a later sweep learns
 * what to revisit. In tolerant mode most failed steps do not stop the work. The nodes receive
 * their new models only after the last sweep.
 */
#pragma once

// The steps in which the grammar value filter narrows a tree. Only for the source that instantiates it.

#include "semantics/analysis/GrammarValueFilter.h"

template <class TNode>
bool CGrammarValueFilter<TNode>::Run()
{
	// The links are appended to the lists of the filter, so a second run would enter them twice.
	buildLinks();
	if (!narrow()) {
		tree.DiscardWorkingModels();
		return false;
	}
	tree.InstallWorkingModels();
	// Rare agreement is judged by the values of the nodes, so it is charged only when they are
	// final.
	ChargeAgreementPenalties();
	return true;
}

template <class TNode>
bool CGrammarValueFilter<TNode>::narrow()
{
	if ((ApplyRoleDefaults && !applyRoles()) || !sweepUntilStable(TNodeCheck::BeforeEachSweep) || !applyControl())
		return false;
	if (ShareAcrossIdentityLinks)
		shareAcrossIdentityLinks();
	// Control and sharing narrow nodes without regard to agreement, so the links that they have
	// opened are applied again, this time without rechecking the nodes.
	return sweepUntilStable(TNodeCheck::None);
}

// ---- The parts that nodes play in coordination

template <class TNode>
bool CGrammarValueFilter<TNode>::applyRoles()
{
	// The first two steps write values straight to the nodes; the last brings the working models
	// into line with them.
	return std::ranges::all_of(tree.GetNodes(), [this](TNode* node) { return SetRoleCategoryDefaults(*node); }) &&
	       std::ranges::all_of(tree.ConjunctionChains,
	                           [this](const auto& chain) { return FilterConjunctionChain(chain); }) &&
	       tree.PrepareWorkingModels();
}

template <class TNode>
bool CGrammarValueFilter<TNode>::SetRoleCategoryDefaults(TNode& node)
{
	const auto& info = tree.Info(node);
	CGrammarValueSet value = node.GrammarValue;
	const CCoordinationGrammemes grammemes(value);
	const TGrammeme unshared =
		CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), &CMainHeader::CommonChildCategory);
	const auto select = [&](TGrammeme grammeme) { return tree.Passes(value.SelectGrammeme(grammeme)); };

	// Each part that a node does not play is ruled out. In a chain A-B, B-C the middle B is head
	// and conjunct and keeps the first three choices open; A must be not preceded, and C not
	// followed. A node outside coordination gets all three restrictions.
	const bool isPossible = (info.IsConjunctionHead || select(grammemes.NotFollowed)) &&
	                        (info.IsConjunctionHead || info.IsConjunct || select(grammemes.Uncoordinated)) &&
	                        (info.IsConjunct || select(grammemes.NotPreceded)) &&
	                        (info.IsCommonChildEnd ? tree.Passes(value.ExcludeGrammeme(unshared)) : select(unshared)) &&
	                        (info.IsDoubleConjunctionFirst || select(grammemes.NoLeftBracket));
	if (value != node.GrammarValue)
		TTraits::SetGrammarValue(node, value);
	return isPossible;
}

// What each rule of a chain asks of all its members, and of some.
template <class TNode>
bool CGrammarValueFilter<TNode>::FilterConjunctionChain(const CConjunctionChain& chain)
{
	CNodeList members;
	CShortArray<const CConjunctionRule*, 4> rules;
	for (const CConjunction& link : chain) {
		members.push_back(link.Head);
		if (link.Model->Rule != nullptr)
			rules.push_back(link.Model->Rule);
	}
	// Each link gives its head, and the last one its conjunct too: A-B, B-C makes the members A, B
	// and C.
	members.push_back(chain.back().Conjunct);

	// The chain is worked out on copies, so a failure leaves the values of its members as they
	// were.
	CArray<CGrammarValueSet> values;
	values.reserve(members.size());
	for (const TNode* const member : members) {
		CGrammarValueSet& value = values.emplace_back(member->GrammarValue);
		for (const CConjunctionRule* const rule : rules) {
			// The filter runs on a further copy, so that in tolerant mode a rule that cannot be
			// met leaves the value as it was before that rule.
			if (CGrammarValueSet narrowed = value;
			    CGrammarValueExpression::Filter(rule->GetCommonExpression(), narrowed))
				value = std::move(narrowed);
			else if (!Tolerant)
				return false;
		}
	}
	for (const CConjunctionRule* const rule : rules) {
		if (!tree.Passes(rule->SatisfiesEachExpressionByAnyGrammarValue(values)))
			return false;
	}
	for (int i = 0; i < members.size(); ++i)
		TTraits::SetGrammarValue(*members[i], values[i]);
	return true;
}

// ---- Agreement

// This ends, since values only shrink and a link is opened again only when one of its ends has changed.
template <class TNode>
bool CGrammarValueFilter<TNode>::sweepUntilStable(TNodeCheck check)
{
	for (bool changed = true; changed;) {
		// Changes made by the recheck are not counted as a reason for another sweep. They need not
		// be, because the links that they open are applied in the sweep right after it.
		if (check == TNodeCheck::BeforeEachSweep && !tree.Passes(RecheckNodes()))
			return false;
		if (!ApplyAgreementLinks(changed))
			return false;
	}
	return true;
}

template <class TNode>
bool CGrammarValueFilter<TNode>::RecheckNodes()
{
	return std::ranges::all_of(tree.GetNodes(), [this](TNode* node) {
		const CGrammarValueSet before = node->GrammarValue;
		return tree.Passes(TTraits::Recheck(*node)) && (node->GrammarValue == before || tree.UpdateWorkingModel(*node));
	});
}

template <class TNode>
bool CGrammarValueFilter<TNode>::ApplyAgreementLinks(bool& changed)
{
	changed = false;
	for (const auto& link : AgreementLinks) {
		if (link->IsApplied || link->IsFailed)
			continue;
		typename CAgreementLink<TNode>::CChanges changes;
		if (!link->Apply(changes)) {
			if (!Tolerant)
				return false;
			// A link that is closed here is skipped in all later sweeps, so its failure is
			// reported once.
			if (!KeepFailedLinksOpen) {
				link->IsFailed = true;
				link->OnFailure();
			}
		}
		// The link has changed the value of an end, and its working model must follow. That opens
		// all links at this end, this one included, for the next sweep. It is done after a
		// tolerated failure too, since the link may have narrowed an end before it failed.
		if (changes.Second && !tree.Passes(tree.UpdateWorkingModel(*link->SecondEnd)))
			return false;
		if (changes.First && !tree.Passes(tree.UpdateWorkingModel(*link->FirstEnd)))
			return false;
		changed |= changes.First || changes.Second;
	}
	return true;
}

template <class TNode>
void CGrammarValueFilter<TNode>::ChargeAgreementPenalties()
{
	const auto& parameters = TTraits::GetQualityParameters(tree.TreeRoot);
	for (const CConjunction& link : ConjunctionLinks) {
		CAgreementRuleCheck::ApplyPenaltyOnce(*link.Model, link.Head->GrammarValue, link.Conjunct->GrammarValue,
		                                      parameters.RareConjunctionAgreementPenalty);
	}
	TTraits::ChargeAgreementPenalties(tree.GetNodes(), tree.NonTreeLinks, ExternalNonTreeLinks,
	                                  parameters.RareNonTreeAgreementPenalty);
}

// ---- Control

template <class TNode>
bool CGrammarValueFilter<TNode>::applyControl()
{
	CControlFilter<TNode> control(tree);
	// The paths were recorded while the links were built. They are followed after the controlling
	// nodes and the diathesis have been filtered, and the models are brought into line at the end.
	return control.FilterControllingNodes() && ApplyDiathesisRestrictions(tree, tree.TreeRoot) &&
	       std::ranges::all_of(ControlPaths,
	                           [&](auto& path) { return tree.Passes(control.FilterAlongControlPath(path)); }) &&
	       tree.PrepareWorkingModels();
}

// ---- Two places of one word

template <class TNode>
void CGrammarValueFilter<TNode>::shareAcrossIdentityLinks()
{
	// One pass may not be enough: where a word has three places, a change at the second link has
	// to travel back over the first.
	for (bool changed = true; changed;) {
		changed = false;
		for (const CLinks links : {tree.NonTreeLinks, tree.CommonChildLinks}) {
			for (const TLink* const link : links) {
				if (isIdentityLink(*link) && !link->IsImproperLink)
					changed |= ShareModelValues(*link);
			}
		}
	}
}

// True when a value has changed.
template <class TNode>
bool CGrammarValueFilter<TNode>::ShareModelValues(const TLink& link)
{
	// There is no working model when the node has failed or has no model of its own, and then
	// there is nothing to share.
	if (tree.GetWorkingModel(*link.Proform) == nullptr || tree.GetWorkingModel(*link.Controller) == nullptr)
		return false;
	const auto takeValue = [this](TNode& node, const TNode& other) {
		const TModel* const otherModel = tree.GetWorkingModel(other);
		const CGrammarValueSet before = node.GrammarValue;
		tree.NarrowWorkingModel(node, [&](TModel& model) {
			// Both models exist at the start, but the proform may fail in the first exchange and
			// lose its model. The controller then takes nothing from it.
			if (otherModel != nullptr)
				TTraits::AgreeWithGrammarValue(node, model, otherModel->GrammarValue);
			return true;
		});
		return node.GrammarValue != before;
	};
	// The result is stored first so that both directions are carried out; joined in one condition,
	// a change of the proform would skip the controller.
	const bool isProformChanged = takeValue(*link.Proform, *link.Controller);
	return takeValue(*link.Controller, *link.Proform) || isProformChanged;
}
