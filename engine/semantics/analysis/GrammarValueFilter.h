#pragma once

#include "semantics/analysis/ControlFilter.h"
#include "semantics/analysis/PathRestrictionFilter.h"

// Makes the grammar values of one tree consistent: narrows values and models until all links agree and all rules along
// paths hold. It serves the trees of analysis and of synthesis; see CValueFilterTraits.
//
// A filter is made, given its settings, and run once. The lists of links must live as long as it does.
template <class TNode>
class CGrammarValueFilter : public CValueFilterSettings {
public:
	using TTraits = CValueFilterTraits<TNode>;
	using CLinks = std::span<typename TTraits::TNonTreeLink* const>;
	using CExternalLinks = std::span<typename TTraits::TExternalLink* const>;
	using CConjunctionLinks = std::span<const typename TTraits::TConjunctionLink>;

	// The first list is without the links of common children.
	CGrammarValueFilter(TNode& root, CLinks nonTreeLinks, CLinks commonChildLinks, CExternalLinks externalNonTreeLinks,
	                    CConjunctionLinks conjunctionLinks);
	CGrammarValueFilter(const CGrammarValueFilter&) = delete;
	~CGrammarValueFilter();

	// On success the nodes get their narrowed models, and links that agree only in a rare way are charged. On failure
	// they keep their models, but their values may be narrowed in part.
	bool Run();
	// Afterwards: the ways that the non-tree links take.
	std::span<const CControlPathRecord<TNode>> GetControlPaths() const { return ControlPaths; }

private:
	using CTree = CFilteredTree<TNode>;
	using TLink = typename CTree::TLink;
	using TModel = typename CTree::TModel;
	using CConjunction = typename CTree::CConjunction;
	using CConjunctionChain = typename CTree::CConjunctionChain;
	using CNodeList = CShortArray<TNode*, 4>;

	CTree tree;
	const CExternalLinks ExternalNonTreeLinks;
	CArray<CConjunction> ConjunctionLinks; // those with a model
	CArray<std::unique_ptr<CAgreementLink<TNode>>> AgreementLinks;
	CArray<CControlPathRecord<TNode>> ControlPaths;

	// GrammarValueFilterLinks.h
	void buildLinks();
	template <template <class> class TKind, class... TArguments>
	CAgreementLink<TNode>& addLink(TArguments&... arguments);
	void BuildConjunctionLinks();
	void buildConjunctionChains();
	void buildDoubleConjunctionLinks(const CConjunctionChain& chain);
	void BuildTreeLinks(TNode& node);
	void BuildCommonChildLinks();
	void BuildNonTreeLinks();
	void buildNonTreeAgreement(TNode& proform, TNode& controller, const CNonTreeLinkModel& model);
	void CollectIndirectControllers(const TNode& controller, const TNode& from, CNodeList& found);
	static bool isIdentityLink(const TLink& link);

	// GrammarValueFilterRun.h
	bool narrow();
	bool applyRoles();
	bool SetRoleCategoryDefaults(TNode& node);
	bool FilterConjunctionChain(const CConjunctionChain& chain);
	enum class TNodeCheck { BeforeEachSweep, None };
	bool sweepUntilStable(TNodeCheck check);
	bool RecheckNodes();
	bool ApplyAgreementLinks(bool& changed);
	bool applyControl();
	void shareAcrossIdentityLinks();
	bool ShareModelValues(const TLink& link);
	void ChargeAgreementPenalties();
};
