#pragma once

class CConstituentHypothesis;

// Realises the coordinations of one hypothesis: which conjunction joins two conjuncts, and what they have in common.
class CConjunctionSynthesizer {
public:
	explicit CConjunctionSynthesizer(CConstituentHypothesis& hypothesis);

	// Those among the children of the node.
	bool SynthesizeChildChains();
	// Conjuncts that differ in a single child become one word with a coordination below it: "reads books and reads
	// letters". Answers whether a chain was changed; and tells whether there was one that could be.
	bool DescendOneChain(bool& isChainFound);

private:
	CConstituentHypothesis& hypothesis;

	bool hasConjuncts() const;
	bool realizeChildChains();
	bool descendChain(bool& isChainFound);
};
