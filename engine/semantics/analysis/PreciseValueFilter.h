#pragma once

#include "semantics/analysis/GrammarValueFilter.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/precise/PreciseConstituent.h"

class CSyntacticStructure;
struct CQualityParameters;

// The grammar value filter over the best tree of a precise constituent.

template <>
struct CValueFilterTraits<CPreciseConstituent> {
	using TNode = CPreciseConstituent;
	using TModel = CPreciseModel;
	using TNonTreeLink = CPreciseNonTreeLink;
	using TExternalLink = CPreciseExternalNonTreeLink;
	using TConjunctionLink = CAdjacentChildrenLink;

	static auto GetChildren(const TNode& node)
	{
		return std::views::transform(node.Children, [](const CPreciseChildSlot& slot) {
			return CValueFilterChild<TNode>{&slot.Child(), slot.SurfaceSlot};
		});
	}
	static TConstituentIdentity GetIdentity(const TNode& node) { return node.OriginalConstituent; }
	// Rules for descendants pass over a node without one.
	static bool HasLexicalCore(const TNode& node) { return node.IsOvert(); }
	static CValueFilterConjunction<TNode> GetConjunction(const TConjunctionLink& link)
	{
		return {link.LeftChild, link.RightChild, link.Conjunction};
	}
	static const CGrammarValueSet& GetControllerValue(const TExternalLink& link)
	{
		return link.GetControllerGrammarValue();
	}

	static void SetGrammarValue(TNode& node, const CGrammarValueSet& value) { node.SetGrammarValue(value); }
	// Narrows a node by what it knows itself.
	static bool Recheck(TNode& node) { return node.FilterGrammarValueByRequiredFillers(); }
	// One of its children doesn't agree with it.
	static void MarkAgreementFailure(TNode& parent) { parent.HasAgreementFailure = true; }

	// May be missing.
	static const TModel* GetModel(const TNode& node) { return node.PreciseModel; }
	// False, and nothing changes, when the model leaves nothing of the node.
	static bool NarrowToModel(TNode& node, const TModel& model);
	// Narrows the working model of a node towards a value, if both can bear it.
	static void AgreeWithGrammarValue(const TNode& node, TModel& model, const CGrammarValueSet& value);
	static void InstallModel(TNode& node, TModel& model) { node.ReplaceModel(model); }

	// These narrow a model, and answer whether anything is left of it.
	static bool IntersectModel(TModel& model, const CGrammarValueSet& value)
	{
		return model.IntersectGrammarValue(value);
	}
	using CDescendantRules = std::span<const CSlotCheckDescendantRule* const>;
	static bool KeepDescendantRules(TModel& model, CDescendantRules rules)
	{
		return model.FilterByDiathesisRestrictions(rules);
	}
	// All that its forms have, and the indexes of those that it may do without.
	static void CollectDescendantRules(const TModel& model, CArray<const CSlotCheckDescendantRule*>& rules,
	                                   CDynamicBitSet& uncertain)
	{
		model.GetDiathesisRestrictions(rules, uncertain);
	}

	static const CQualityParameters& GetQualityParameters(const TNode& root);
	// For rare agreement in the tree, and in the links outside it.
	static void ChargeAgreementPenalties(std::span<TNode* const> nodes, std::span<TNonTreeLink* const> links,
	                                     std::span<TExternalLink* const> externalLinks, CQuality linkPenalty);
};

extern template class CGrammarValueFilter<CPreciseConstituent>;
using CPreciseValueFilter = CGrammarValueFilter<CPreciseConstituent>;

// Runs a filter over the tree of a structure, with all its links and coordinations.
bool FilterGrammarValues(const CSyntacticStructure& structure, const CValueFilterSettings& settings);
