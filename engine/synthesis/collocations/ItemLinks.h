#pragma once

#include "base/OrderedMap.h"
#include "semantics/structure/SemanticStructureTransformer.h"

class CCollocationItem;
class CTranslation;
struct CCollocationItemMatch;

// Makes the links between the words of an expression that its items ask for: one is the proform of another.
class CItemLinker {
public:
	// Items may leave it to each other whether they are linked.
	enum class TForce : bool { IfAsked, Always };

	CItemLinker(CSemanticStructure& structure, const CConstituent& scope, CConstituent& constituent)
		: structure(structure), scope(scope), constituent(constituent)
	{
	}

	// For a translation that was realised at the node. If the answer is false no link was made.
	bool ApplyItemLinks(const CTranslation& translation, TForce force);

private:
	using CNodes = CSemanticStructureTransformer::CNodes;
	using CNodeSpan = CSemanticStructureTransformer::CNodeSpan;
	using CLink = CSemanticStructureTransformer::CLink;

	CSemanticStructure& structure;
	const CConstituent& scope;
	CConstituent& constituent;
	COrderedMap<const CCollocationItem*, CConstituent*> realizers; // several for an item
	CArray<const CCollocationItem*> linkedItems;                   // those that name another one
	CSemanticStructure::CNonTreeLinks newLinks;

	void addRealizer(const CCollocationItem& item, CConstituent& node);
	void collectLinkedItems(CConstituent& node, const CCollocationItem& item);
	void collectItemsFromMatch(const CCollocationItemMatch& match);
	CNodes getRealizers(const CCollocationItem& item) const;

	bool createItemLinks(TForce force);
	bool removeUnlinked(TForce force);
	bool createLinks(const CCollocationItem& item, CNodeSpan proforms, CNodeSpan controllers);
	void addLinks(const CCollocationItem& item, CNodeSpan proforms, CConstituent& controller, bool isImproper);

	bool commitNonTreeLinks();
	void removeShortcuts();
	void giveClassOfController(const CLink& link);
};
