#pragma once

#include "base/OrderedMap.h"
#include "results/sentence/SemanticSentenceImpl.h"

class CExternalContext;

// Spells out in an exported best tree what analysis has left implicit: a word that was left out gets the lexemes and
// the structure of the one that it repeats, and what stands for several conjuncts becomes one constituent, or one link,
// for each. Of the collocations only terms and idioms stay that are not a part of another one. It serves one sentence.
class CExportedSemanticSentenceNormalizer {
public:
	// A sentence without links into earlier ones needs no external context.
	CExportedSemanticSentenceNormalizer(const CSemanticDictionary& dictionary, CSemanticSentenceImpl& sentence,
	                                    const CExternalContext* externalContext);

	// A sentence that is not one tree stays as it is. New constituents have no ids yet.
	void Normalize();

private:
	using CLink = CSemanticNonTreeLinkImpl;
	using CNode = CSemanticConstituentImpl;

	const CSemanticDictionary& dictionary;
	CSemanticSentenceImpl& sentence;
	const CExternalContext* const externalContext;
	const bool isSentenceIncorrect;

	// These are made only for a sentence that needs them. The first is kept up to date, the others are not.
	CHashMap<const CNode*, CNode*> parentsByChild;
	COrderedMap<const CNode*, const CLink*> ellipsisControlByController;
	COrderedMap<const CNode*, const CLink*> linksByProform;
	CHashSet<const CLink*> processedEllipticLinks;

	// ExportedSemanticSentenceNormalizer.cpp
	static CNode& proformOf(const CSemanticNonTreeLinkBaseImpl& link);
	static CNode& controllerOf(const CLink& link);
	static CSemanticTreeLink& linkBetween(const CNode& parent, const CNode& child);
	CNode* findParent(const CNode& child);
	CNode& parentOf(const CNode& child);
	CNode& createConstituent(CSemanticCoreImpl& core, const CNode& place, int structure);
	void insertChild(CNode& parent, CNode& child, CSemanticTreeLink pattern, int alternative);
	CLink& addLinkLike(const CLink& pattern, CNode& proform, CNode& controller);

	void FilterCollocationMatches();
	void RemoveSubsumedCollocationMatches(SembraEngine::TCollocationType kind);
	void ReplicateCommonProExternalLinks();
	bool HasCommonProSemanteme(const CNode& constituent) const;

	// ExportedSemanticSentenceNormalizerEllipsis.cpp
	void restoreEllipses();
	void RestoreEllipsis(const CLink& link);
	auto GetLinksByProform(const CNode& proform) const { return linksByProform.ValuesOf(&proform); }
	bool isEmptyWord(const CSemanticCoreImpl& core) const;
	CArray<const CLink*> findRemnantLinks(const CNode& proform, const CNode& controller);
	void InsertIntermediateCopies(const CLink& link, CNode& remnant, CNode& counterpart);
	CNode& createEmptyCopy(const CNode& original, const CNode& remnant, int logPosition);

	// ExportedSemanticSentenceNormalizerCommonChildren.cpp
	void SplitCommonChildren();
	void SplitCommonChild(CArray<CLink*> links);
	void orderByControllers(CArray<CLink*>& links);
	CSemanticCoreImpl& CloneCoreAsSubstitutedProform(const CSemanticCoreImpl& core);
	void AdoptControllerContent(const CSemanticCoreImpl& controllerCore, CSemanticCoreImpl& core) const;
};
