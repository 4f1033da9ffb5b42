#pragma once

#include "base/OrderedMap.h"
#include "context/EngineContext.h"
#include "semantics/structure/Constituent.h"
#include "syntax/coordination/ConjunctionLinkModel.h"
#include "syntax/links/NonTreeLinkModel.h"

class CCollocationItem;

// Links are plain values and own neither their ends nor their models, which may be missing. A new one takes the next
// number of the current engine context; copies keep it.

// Gives a proform its controller in the same tree.
struct CSemanticStructureNonTreeLink {
	::TNonTreeLinkType Type = ::TNonTreeLinkType::Unknown;
	CConstituent* Proform = nullptr;
	CConstituent* Controller = nullptr;
	bool IsClassReplicating = true;
	bool IsImproperLink = false; // the proform has its class through another link
	const CNonTreeLinkModel* Model = nullptr;
	std::int32_t ID = GetCurrentEngineContext().NextLinkNumber();

	bool operator==(const CSemanticStructureNonTreeLink&) const = default;
	// The proform has its class through this link.
	bool IsActiveClassReplicating() const { return IsClassReplicating && !IsImproperLink; }
	// Whether it has two different ends, which both hang properly in the subtree of a node.
	bool IsInsideSubtree(const CConstituent& node) const;
	// Whether it says the same as a link in another copy of the tree.
	bool IsEqual(const CSemanticStructureNonTreeLink& other) const;
	bool TouchesNodeSet(const CConstituentSet& nodes) const
	{
		return nodes.contains(Proform) || nodes.contains(Controller);
	}
};

// Its controller belongs to an earlier sentence.
struct CSemanticStructureExternalNonTreeLink {
	::TNonTreeLinkType Type = ::TNonTreeLinkType::Unknown;
	CConstituent* Proform = nullptr;
	const CConstituent* Controller = nullptr;
	const CNonTreeLinkModel* Model = nullptr;
	std::int32_t ID = GetCurrentEngineContext().NextLinkNumber();

	// Whether its proform is.
	bool IsInsideSubtree(const CConstituent& node) const;
};

// From a conjunct to the next one.
struct CSemanticStructureConjunctionLink {
	static constexpr std::int32_t NullConjunctionType = -1;

	CConstituent* Head = nullptr;
	CConstituent* Conjunct = nullptr;
	// "Either … or": the first part stands at the head of the link that lies so many before this one.
	int LeftBracketPosition = CConjunctionLinkModel::NoLeftBracket;
	std::int32_t Type = NullConjunctionType;
	CConjunctionLinkModel* Model = nullptr;
	std::int32_t ID = GetCurrentEngineContext().NextLinkNumber();

	bool IsInsideSubtree(const CConstituent& node) const;
};

// The meaning of one sentence, as all stages between syntax and synthesis work on it: a tree of constituents, and the
// links that a tree can't express.
//
// Callers change tree and links directly, and ask AreLinksValid afterwards; nothing here repairs a structure. Lists
// that receive an answer are emptied first.
class CSemanticStructure : public CManaged {
public:
	using CNonTreeLinks = CArray<CSemanticStructureNonTreeLink>;
	using CConjunctionLinks = CArray<CSemanticStructureConjunctionLink>;

	CConstituent* Root = nullptr; // deleted with the structure
	CNonTreeLinks NonTreeLinks;
	// For dependents that conjuncts share. The array says so; the type of a link in it may be another.
	CNonTreeLinks CommonChildLinks;
	CArray<CSemanticStructureExternalNonTreeLink> ExternalNonTreeLinks;
	CConjunctionLinks ConjunctionLinks;

	// The items of collocations, terms and idioms that a node stands for. A root item stands for the whole.
	COrderedMap<const CConstituent*, const CCollocationItem*> NodeCollocationMatches;

	// What plays no role, such as an article, is cut out of the tree. It hangs under a node without a class, which may
	// be missing and is deleted with the structure, and is found by the ID of its former parent: there may be several.
	CConstituent* DetachedSubtreesRoot = nullptr;
	COrderedMap<std::int32_t, CConstituent*> DetachedSubtrees;

	// ==== Copying: SemanticStructureCopy.cpp

	CSemanticStructure() = default;
	// With trees of its own; the models stay those of the source.
	CSemanticStructure(const CSemanticStructure& source);
	CSemanticStructure& operator=(const CSemanticStructure&) = delete;
	~CSemanticStructure();

	// Tree and links on the current memory manager, with nothing that dies with the sentence. The only models that it
	// may have are those of its external links, as copies of its own.
	enum class TExternalModels : bool { Dropped, Kept };
	std::unique_ptr<CSemanticStructure> CreateDetachedCopy(TExternalModels externalModels) const;

	// Replaces the links and collocations of another structure, and binds them to its tree.
	void CopyLinksTo(CSemanticStructure& target) const;
	// Moves the ends of links to the nodes of a tree that have the same IDs; the old nodes must still be there. An end
	// without a counterpart stays where it is, the collocations of such a node are forgotten.
	void RebindLinksToTree(CConstituent& newRoot);

	// ==== Questions

	// The index of the first link that has a node as its proform.
	static constexpr int NoLink = -1;
	int FindNonTreeLinkByProform(const CConstituent& node) const;
	int FindCommonChildLinkByProform(const CConstituent& node) const;

	// The links that lie inside the subtree of a node.
	void GetNonTreeLinksOfNode(const CConstituent& node, CArray<const CSemanticStructureNonTreeLink*>& links) const;
	void GetCommonChildLinksOfNode(const CConstituent& node, CArray<const CSemanticStructureNonTreeLink*>& links) const;

	// A shared dependent is handed on from controller to proform. The whole chain through a node, which is empty for
	// one without links; and its beginning, which then is the node itself.
	void GetCommonChildChain(const CConstituent& node, CArray<CConstituent*>& chain) const;
	CConstituent& GetCommonChildChainTop(CConstituent& node) const;
	// The same for conjuncts.
	void GetConjunctionChain(const CConstituent& node, CArray<CConstituent*>& chain) const;
	void GetConjunctionLinkChain(const CConstituent& node, CConjunctionLinks& chain) const;
	CConstituent& GetConjunctionChainHead(CConstituent& node) const;
	// The conjunct with the "either" for the "or" of a node; may be missing.
	CConstituent* FindLeftBracketHead(const CConstituent& node) const;

	// The node from which this one has its class, over any number of links; itself if it has its own.
	CConstituent& GetUltimateController(CConstituent& node) const;
	bool HasClassReplicationCycle() const;

	// Whether links have their ends in the tree and numbers of their own, every proform has its class from one source,
	// and conjuncts form simple chains. A structure that has only common children is not examined.
	bool AreLinksValid() const;

private:
	CArray<std::unique_ptr<const CNonTreeLinkModel>> ownModels; // of a detached copy
};
