#pragma once

#include "semantics/structure/SemanticStructure.h"
#include "syntax/coordination/ConjunctionLinksGenerator.h"

class CConjunctRow;
class CConstituentHypothesis;
class CSynthesisModel;

// Realises the coordinations of one hypothesis: which conjunction joins two conjuncts, what form these have, and what
// they share. Where a step fails the hypothesis stays as far as it got.
class CConjunctionSynthesizer {
public:
	explicit CConjunctionSynthesizer(CConstituentHypothesis& hypothesis);

	// Those among the children of the node.
	bool SynthesizeChildChains();

	// One chain. A link that gets no rule may be allowed to stay without one. Nodes whose whole parent turns out to be
	// shared are only collected; the caller deletes them.
	enum class TLinksWithoutRule { Refused, Allowed };
	bool SynthesizeChain(std::span<CConstituent* const> conjuncts, std::span<const int> links, TLinksWithoutRule policy,
	                     CConstituentSet& superfluous);
	void DeleteNodes(const CConstituentSet& nodes) const;

private:
	using CVariant = CConjunctionLinksGenerator::CVariant;
	using CModels = CArray<std::unique_ptr<CSynthesisModel>>;

	CConstituentHypothesis& hypothesis;
	CSemanticStructure& structure;

	bool selectRoles(const CConjunctRow& row);
	bool FitChildModels();

	bool findVariant(CConjunctionLinksGenerator& generator, std::span<CConstituent* const> conjuncts, CVariant& variant,
	                 CModels& models) const;
	CQuality rateLinks(const CVariant& variant, std::span<const int> links) const;
	bool installLinks(const CVariant& variant, std::span<const int> links, TLinksWithoutRule policy);
	bool installSharedDependent(const CNonTreeLinkTemplate& shared, CConstituentSet& superfluous);
};
