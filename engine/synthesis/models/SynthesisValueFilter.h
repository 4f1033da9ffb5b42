/*
 * Tells the general grammar value filter how to read and change a tree of constituents. The filter
 * reaches nodes, links and models through the static methods of the traits, so it needs to know
 * nothing of their layout. Short answers are given inline, while those that need the full model
 * are defined in the source file.
 */
#pragma once

#include "semantics/analysis/GrammarValueFilter.h"
#include "semantics/structure/SemanticStructure.h"

// Pointers and references to the model are enough here, which spares users of the header its full
// definition.
class CSynthesisModel;
struct CQualityParameters;

// The grammar value filter over the tree of a target sentence.

template <>
struct CValueFilterTraits<CConstituent> {
	using TNode = CConstituent;
	using TModel = CSynthesisModel;
	using TNonTreeLink = const CSemanticStructureNonTreeLink;
	using TExternalLink = const CSemanticStructureExternalNonTreeLink;
	using TConjunctionLink = CSemanticStructureConjunctionLink;

	// A lazy view over node.Children: the entries are made anew on access, so the node has to
	// outlive the view, and assigning to an entry does not change the tree.
	static auto GetChildren(const TNode& node)
	{
		return std::views::transform(node.Children, [](const CConstituentChild& entry) {
			return CValueFilterChild<TNode>{entry.Child, entry.SurfaceSlotRef};
		});
	}
	static TConstituentIdentity GetIdentity(const TNode& node) { return node.ID; }
	static bool HasLexicalCore(const TNode& node) { return !node.IsSubstitutedProform; }
	static CValueFilterConjunction<TNode> GetConjunction(const TConjunctionLink& link)
	{
		return {link.Head, link.Conjunct, link.Model};
	}
	// Refers to the controller's own value, so later changes of it show through. The link must
	// have a controller.
	static const CGrammarValueSet& GetControllerValue(const TExternalLink& link)
	{
		return link.Controller->GrammarValue;
	}

	// Replaces the value outright, where NarrowToModel intersects.
	static void SetGrammarValue(TNode& node, const CGrammarValueSet& value) { node.GrammarValue = value; }
	// A new value calls for no further test of a constituent, so this cannot fail.
	static bool Recheck(TNode&) { return true; }
	static void MarkAgreementFailure(TNode&) {}

	static const TModel* GetModel(const TNode& node) { return node.Model; }
	static bool NarrowToModel(TNode& node, const TModel& model);
	static void AgreeWithGrammarValue(const TNode& node, TModel& model, const CGrammarValueSet& value);
	static void InstallModel(TNode& node, TModel& model);
	static bool IntersectModel(TModel& model, const CGrammarValueSet& value);
	using CDescendantRules = std::span<const CSlotCheckDescendantRule* const>;
	static bool KeepDescendantRules(TModel& model, CDescendantRules rules);
	static void CollectDescendantRules(const TModel& model, CArray<const CSlotCheckDescendantRule*>& rules,
	                                   CDynamicBitSet& uncertain);

	static const CQualityParameters& GetQualityParameters(const TNode& root);
	// Links of synthesis are rated elsewhere.
	static void ChargeAgreementPenalties(std::span<TNode* const>, std::span<TNonTreeLink* const>,
	                                     std::span<TExternalLink* const>, CQuality)
	{
	}
};

// Keeps users of the header from instantiating the filter's members themselves; the source file
// does it once.
extern template class CGrammarValueFilter<CConstituent>;
using CSynthesisValueFilter = CGrammarValueFilter<CConstituent>;

// Runs a filter over a subtree, with the links of the structure that lie inside it.
bool FilterGrammarValues(const CSemanticStructure& structure, CConstituent& root, const CValueFilterSettings& settings);
