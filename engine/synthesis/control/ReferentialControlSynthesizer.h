#pragma once

#include "synthesis/control/ControlSynthesizer.h"

// Finds out how the target language says that a node stands for something that is named elsewhere, in the sentence or
// before it: by which rule for pronouns, and as a reference to which of the words that name the same thing. What no
// rule allows remains a word of its own.
//
// Shared dependents that have no rule are treated in the same way, and are shared again where that finds nothing.
class CReferentialControlSynthesizer {
public:
	using CLink = CSemanticStructureNonTreeLink;
	using TLinkArray = CControlSynthesizer::TLinkArray;
	using CNodes = CArray<CConstituent*>;

	// The hypothesis is that of the whole sentence.
	explicit CReferentialControlSynthesizer(CControlSynthesizer& control);

	void Synthesize();

	// The indexes of the non-tree links without a rule through which a proform has its class, in the order in which
	// they are realised: a node gets its own controller before it controls others, and of these the nearest comes
	// first.
	CArray<int> OrderReplicatingLinks() const;

	// ==== One link: ReferentialControlSynthesizerOptions.cpp

	// Realises it in the best way that fits the tree. The ends of a shared dependent may change their places.
	enum class TExchange : bool { Never, Possible };
	bool SynthesizeReferentialLink(const CNonTreeLinkTemplate& link, TExchange exchange);

private:
	using CTemplates = CArray<CNonTreeLinkTemplate>;

	CControlSynthesizer& control;
	CSemanticStructure& structure = control.Structure;
	CArray<const CConstituent*> surfaceOrder; // as it was at the beginning

	void convertCommonChildLinks(CSemanticStructure::CNonTreeLinks& savedImproperLinks);
	void convertCommonChildLink(int index, CSemanticStructure::CNonTreeLinks& savedImproperLinks);
	void SortLinksByDistance(std::span<int> links) const;

	// Nodes with words of their own stand where the text has them; empty ones come first on their level.
	void CollectSurfaceOrder(const CConstituent& node);

	CNodes collectCandidates(const CNonTreeLinkTemplate& link) const;
	void AddReplicaCandidates(const CNonTreeLinkTemplate& link, CNodes& candidates) const;
	// The nodes that this one controls, and those that control it, over any number of links.
	CNodes CollectReplicas(CConstituent& node) const;
	CNodes CollectOriginals(CConstituent& node) const;
	CNodes followLinks(CConstituent& node, CConstituent* CLink::*from, CConstituent* CLink::*to) const;

	bool IsReferentialOrderAllowed(const CNonTreeLinkTemplate& option) const;
	void EvaluateReferentialOption(const CNonTreeLinkTemplate& option, CTemplates& options) const;
	CQuality rateWays(const CNonTreeLinkTemplate& option) const;
};
