#pragma once

#include "semantics/structure/SemanticStructureTransformer.h"
#include "synthesis/collocations/ClassChange.h"
#include "synthesis/collocations/CollocationVariant.h"

// Rebuilds the target tree so that a node and what is below it carry a translation as its variant says.
class CCollocationRealizer {
public:
	// The class and the place of a hypothesis's own node are chosen elsewhere.
	enum class TRoot { Adapted, OfHypothesis };

	CCollocationRealizer(CSemanticStructure& structure, const CConstituentIdMap& nodes, const CConstituent& scope,
	                     CConstituent& constituent, TRoot rootTreatment)
		: structure(structure),
		  nodes(nodes),
		  scope(scope),
		  constituent(constituent),
		  rootTreatment(rootTreatment),
		  transformer(structure)
	{
	}

	// False if the links that its items ask for can't be made. The tree is left as far as it got then.
	bool ApplyVariant(CTranslation& translation, CCollocationVariant& variant);

private:
	using CNodes = CSemanticStructureTransformer::CNodes;
	using CNodeSpan = CSemanticStructureTransformer::CNodeSpan;

	struct CClassChange {
		CConstituent* Node;
		const CSemanticClass* FormerClass;
		const CSemanticClass* NewClass;
	};

	CSemanticStructure& structure;
	const CConstituentIdMap& nodes;
	const CConstituent& scope; // nothing outside of it may change
	CConstituent& constituent;
	const TRoot rootTreatment;
	CSemanticStructureTransformer transformer;

	// What was done for the present variant.
	CArray<CClassChange> classChanges;
	CArray<CRealizationNode*> createdNodes; // those with new words

	// ==== The tree: CollocationRealizer.cpp

	void removeEarlierPieces(const CCollocationItem& root);
	void realizeChildNodes(CRealizationNode& node, CCollocationVariant& variant);
	CConstituent& realizeNode(CRealizationNode& node, CCollocationVariant& variant);
	CConstituent* findReusableChild(const CRealizationNode& node, const CRealizationNode& root) const;
	void takeOverSource(const CRealizationNode& node);
	CConstituent& createItemConstituent(CRealizationNode& node);
	// With what is left of its former place. The slots may be undefined.
	static void hangInSlots(CConstituent& parent, CConstituent& node, std::uint16_t semanticSlot,
	                        std::uint16_t surfaceSlot, const CConstituentChild& former,
	                        int index = CConstituent::AtEnd);
	void attachToParent(CConstituent& node, CConstituent& parent, const CCollocationItem& item);
	void reattachKeptWords(const CCollocationVariant& variant);
	void dropWords(const CCollocationVariant& variant);

	void realizeRootNode(const CTranslation& translation, const CCollocationVariant& variant);
	const CSemanticClass* findNewRootClass(const CTranslation& translation) const;

	// ==== Conjuncts: CollocationRealizerConjunctions.cpp

	void addConjunctionLink(CConstituent& head, CConstituent& conjunct);
	void repairConjunctionLinks(const CCollocationVariant& variant);
	bool isConjunctionLinkAcyclic(int index, std::span<const int> excluded) const;

	// ==== What follows a change of classes: CollocationRealizerClasses.cpp

	void propagateClassOverLinks(const CConstituent& node, const CSemanticClass* termClass, TClassChange change);
	void propagateRootClass(const CSemanticClass& formerClass, const CSemanticClass& newClass,
	                        const CSemanticClass* termClass);
	void propagateClassChanges();
	void applySingleChildClassChanges(const CCollocationVariant& variant);
	void replaceConstituentInLinks(const CConstituent& node, CNodeSpan replacements);
	void moveCreatedUnderControllers();
	CConstituent* findControllerOfPlace(const CRealizationNode& created) const;
};
