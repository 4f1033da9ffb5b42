#pragma once

class CLeftContext;
class CSemanticDictionary;
struct PreciseAnalysisResult;

// Finishes the meaning of a sentence: applies the rules of the dictionary to the structure that syntax has found, looks
// for translations, and leaves only classes that all languages share. Rules and translations are not written yet: a
// sentence that would need them is an internal error.
class CSemanticAnalyser {
public:
	// The target is the dictionary of the sentence itself unless that is to be translated.
	CSemanticAnalyser(CLeftContext& leftContext, PreciseAnalysisResult& variant,
	                  const CSemanticDictionary& targetDictionary)
		: leftContext(leftContext), variant(variant), targetDictionary(targetDictionary)
	{
	}

	// Gives the result its SemanticStructure, and tells the left context. The converted one stays as it is.
	void Analyze();

private:
	CLeftContext& leftContext;
	PreciseAnalysisResult& variant;
	const CSemanticDictionary& targetDictionary;
};
