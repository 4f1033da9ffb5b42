#pragma once

class CSemanticDictionary;
class CSemanticStructure;

// Finds what the target dictionary offers for the classes and collocations of a sentence, beyond the classes that both
// languages share. So far it only makes sure that there is nothing of the kind: anything else is an internal error.
class CAnalysisTranslationsProcessor {
public:
	CAnalysisTranslationsProcessor(const CSemanticStructure& structure, const CSemanticDictionary& targetDictionary)
		: structure(structure), targetDictionary(targetDictionary)
	{
	}

	// Those that have a translation. Before the translation rules, which may ask for them.
	void CollectCollocationMatches() const;
	void Process() const;

private:
	const CSemanticStructure& structure;
	const CSemanticDictionary& targetDictionary;
};
