#pragma once

#include "semantics/structure/CollocationMatch.h"
#include "semantics/translations/AnalysisTranslations.h"

class CCollocation;
class CSemanticStructure;
struct CTranslationGroup;
struct PreciseAnalysisResult;

// Finds what the target dictionary offers for the classes and collocations of a sentence, beyond the classes that both
// languages share, and leaves with the result what can be realised, in groups.
class CAnalysisTranslationsProcessor {
public:
	CAnalysisTranslationsProcessor(const CSemanticStructure& structure, PreciseAnalysisResult& variant,
	                               const CSemanticDictionary& targetDictionary);

	// Translation rules must keep them true.
	CArray<CCollocationItemMatch> CollocationMatches;
	// Those that have a translation, in a subtree. Before the translation rules, which may ask for them.
	void CollectCollocationMatches(CConstituent& node);
	// Whether the options have excluded one.
	bool IsChanged() const { return isChanged; }

	// After the rules.
	void Process();
	// Its first step: all that the dictionaries offer, whether it can be realised or not.
	const CArray<std::unique_ptr<CTranslation>>& CreateCandidates();

private:
	const CSemanticStructure& structure;
	const CSemanticDictionary& sourceDictionary;
	PreciseAnalysisResult& variant;
	const CSemanticDictionary& targetDictionary;
	bool isChanged = false;
	CArray<std::unique_ptr<CTranslation>> candidates;
	// What the last search for equivalents has found.
	CArray<const CSemanticClass*> equivalentClasses;
	CArray<const void*> equivalentCollocations;

	bool hasTranslation(const CCollocation& collocation);
	void CreateCollocationTranslations();
	void CreateClassTranslations(const CConstituent& node);
	template <class... TSource>
	CTranslation& addCandidate(const TSource&... source);
	template <class... TSource>
	void addEquivalents(const TSource&... source);
	void ExpandCollocationItemTranslations();
	void StoreTranslations(std::span<const CTranslationGroup> groups);
	void reportFinishedCollocations() const;
	void reportUseOf(const CTranslation& translation) const;
};

// They are made when they are first asked for.
CAnalysisTranslations& GetTranslationsOf(PreciseAnalysisResult& variant);
