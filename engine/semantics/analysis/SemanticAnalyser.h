#pragma once

#include "base/Containers.h"
#include "dictionary/file/ObjectList.h"

class CConstituent;
class CLeftContext;
class CRuleInterpreter;
class CSemanticDictionary;
class CSemanticStructure;
class CTranslationRule;
struct CCollocationItemMatch;
struct PreciseAnalysisResult;

// Finishes the meaning of a sentence: applies the rules of the dictionary to the structure that syntax has found, looks
// for translations, and leaves only classes that all languages share.
class CSemanticAnalyser {
public:
	// The target is the dictionary of the sentence itself unless that is to be translated.
	CSemanticAnalyser(CLeftContext& leftContext, PreciseAnalysisResult& variant,
	                  const CSemanticDictionary& targetDictionary)
		: leftContext(leftContext), variant(variant), targetDictionary(targetDictionary)
	{
	}

	// Gives the result its SemanticStructure and its Translations, and tells the left context. The converted structure
	// stays as it is.
	void Analyze();

private:
	CLeftContext& leftContext;
	PreciseAnalysisResult& variant;
	const CSemanticDictionary& targetDictionary;

	bool isTranslated() const;
	void RunAnalysisRules(CSemanticStructure& structure) const;
	// Finds equivalents in the target's dictionary; the rules of translation only run if the target is another
	// language.
	void RunTranslations(CSemanticStructure& structure) const;
	// Whether any has applied or failed. No rule may break one of the matches.
	bool RunTranslationRules(CSemanticStructure& structure, CArray<CCollocationItemMatch>& matches) const;
	void ApplyTranslationRuleList(CSemanticStructure& structure, CConstituent& node,
	                              const CObjectList<CTranslationRule>& rules, CRuleInterpreter& interpreter) const;
};

// Gives the results of a text a meaning, each in a copy of its record.
CArray<PreciseAnalysisResult*> RunSemanticAnalysis(std::span<PreciseAnalysisResult* const> syntactic,
                                                   CLeftContext& leftContext,
                                                   const CSemanticDictionary& targetDictionary);
