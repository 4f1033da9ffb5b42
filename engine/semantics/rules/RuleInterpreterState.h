#pragma once

#include "foundation/FastStackManager.h"
#include "semantics/rules/Production.h"
#include "semantics/structure/SavedConstituent.h"
#include "semantics/structure/SemanticStructureTransformer.h"

// What a node was when the condition held.
struct CNodeSnapshot {
	const CSemanticClass* Class = nullptr;
	std::uint16_t SurfaceSlot = UndefinedSurfaceSlot;
	std::uint16_t SemanticSlot = UndefinedSemanticSlot;
	std::int32_t SurfaceSlotInvariant = CConstituentChild::NoInvariant;
	CGrammarValueSet GrammarValue = {};
	CSemanticValue SemanticValue = {};
};

// What an action needs, but later ones may still bring about.
struct CDeferredRequirement {
	enum class TKind { ParentAllowsSlot, ClassAllowsChildSlots, SameParent };

	TKind Kind;
	CConstituent* Node;
	CConstituent* SecondNode; // of SameParent
	CRuleStream::TPosition Item;
};

// How many steps below their lowest common ancestor the ends of a link lay before the actions.
struct CNonTreeLinkShape {
	std::int32_t LinkID;
	int ControllerDistance;
	int ProformDistance;

	bool operator==(const CNonTreeLinkShape&) const = default;
};

// One application of one rule. Productions are tried until the condition of one holds. Its actions change the structure
// and note here what they did; the finishing steps put the links in order by these notes. If any of that fails, all is
// undone. Either way no other production runs, so the notes are never emptied.
class CRuleInterpreterState {
public:
	using CProduction = CRuleInterpreter::CProduction;
	using CRuleCall = CRuleInterpreter::CRuleCall;
	using CNodes = CArray<CConstituent*>;
	using CLinks = CSemanticStructure::CNonTreeLinks;

	CRuleInterpreterState(const CRuleInterpreter& interpreter, const CRuleStream& stream, TTransformationRuleKind kind,
	                      CSemanticStructure& structure, const CSemanticDictionary* targetDictionary);
	~CRuleInterpreterState();
	CRuleInterpreterState(const CRuleInterpreterState&) = delete;
	CRuleInterpreterState& operator=(const CRuleInterpreterState&) = delete;

	CRuleStream Stream;
	const CSemanticDictionary& RuleDictionary;
	const TTransformationRuleKind RuleKind;
	const CSemanticDictionary* const TargetDictionary; // may be missing
	CSemanticStructure& Structure;
	IStructureChecker* const StructureChecker; // may be missing
	const bool ModificationsAllowed;

	CProduction* CurrentProduction = nullptr;
	CFastStackManager<1024> StackMemory;

	// ---- Results

	std::optional<CInterpreterException> Failure;
	CQuality ResultQuality;
	CArray<CDstLangAssignment> DstLangAssignments;

	// ---- Notes on nodes

	COrderedMap<const CConstituent*, CNodeSnapshot> Snapshots;
	CConstituentSet ActedOnNodes;
	CArray<CDeferredRequirement> DeferredRequirements;
	CNodes UncheckedNodes; // their slots need not be allowed
	COrderedMap<CConstituent*, CArray<TSemanteme>> SetSemantemes;
	struct CProformSubstitution {
		CConstituent* Proform;
		CConstituent* Antecedent;
	};
	CArray<CProformSubstitution> ProformSubstitutions;

	CNodes MovedNodes;                             // or new ones; what moves once more is copied
	CArray<CPendingAttachment> PendingAttachments; // a parked node, and those that took its place
	COrderedMap<const CConstituent*, CConstituent*> CopyMasters;
	COrderedMap<const CConstituent*, CConstituent*> MasterCopies; // several for a master
	CNodes CopiedMasters;

	// Of parents that were split over a coordination.
	CArray<CPendingAttachment> ParentCopies;
	CNodes SplitConjuncts;
	COrderedMap<const CConstituent*, CNodes> SharedChildConjuncts;

	// ---- Notes on links

	CArray<CNonTreeLinkShape> LinkShapes;
	CArray<CLinks> NonTreeLinkGroups; // deleted only as a whole
	CLinks AddedNonTreeLinks;
	CSemanticStructure::CConjunctionLinks AddedConjunctionLinks;
	CLinks RemovedNonTreeLinks;
	CNodes LeaveNonTreeLinksNodes;
	CNodes LeaveConjunctionLinksNodes;
	CNodes MergedProformControllers;

	// ==== Productions: RuleInterpreterState.cpp

	// Whether a production applied. Once for a state.
	bool RunRule(CConstituent& node);
	// Unless the failure names an item, it is that of the open one.
	[[noreturn]] void Fail(CInterpreterException failure) const;

	// ==== Conditions

	// The item at the cursor, which is left behind it.
	bool EvaluateCondition(CConstituent& node);

	// ==== Actions

	void TakeSnapshots();
	// The item at the cursor, which is left behind it.
	void ExecuteAction(CConstituent& node);

	// ==== Removing and undoing: ChangeTracking.cpp

	// Due before any change to a node: to its values, marks, children or parent. A node's slots are part of its parent.
	// Links need nothing of the kind. Fails for a node of an earlier sentence: conditions may find it through a link,
	// but what this sentence gave it would not live as long.
	void RememberOriginal(CConstituent& node);

	// Removed subtrees hang under this node, outside the tree.
	CConstituent& GetRemovedHolder();
	// Takes a node from its parent, if it has one, remembers both, and hangs it under the holder with nothing but its
	// semantic slot. Answers its new entry.
	CConstituentChild& ParkNode(CConstituent& node);
	bool IsParked(const CConstituent& node) const { return holderNode != nullptr && node.Parent == holderNode.get(); }
	// Also what lies below a parked node.
	bool IsRemoved(const CConstituent& node) const
	{
		return holderNode != nullptr && holderNode->IsAncestorOrSelfOf(node);
	}
	bool IsInTree(const CConstituent& node) const { return Structure.Root->IsAncestorOrSelfOf(node); }
	void DropLinksOfRemoved();

	void SaveStructure();
	// Values don't count.
	bool HasStructureChanged() const;
	void RestoreStructure();

	// ==== The last checks: FinalChecks.cpp

	void CheckDeferredRequirements() const;
	void CheckWithStructureChecker() const;

	// ==== Finishing coordinations: FinishingConjunctions.cpp

	// The indexes of the links in their order. A circle fails the production, and so does a link that was visited.
	void GetConjunctionChainOfConstituent(const CConstituent& node, CArray<int>& chain) const;
	void GetConjunctionChainOfLink(int index, CDynamicBitSet& visited, CArray<int>& chain) const;
	void ValidateConjunctionLinks();
	void MaintainConjunctionLinks();

	// ==== Links follow what replaces their ends: FinishingReplacements.cpp

	void RecordLinkShapes();
	void MergeConjunctProforms();
	void ReresolveRemovedControllers();
	void MoveNonTreeLinksToReplacements();
	void MoveCommonChildLinksToReplacements();

	// ==== Copies become one shared dependent: FinishingCopies.cpp

	void LinkCopies();

	// ==== What has become needless: FinishingRedundancy.cpp

	void CollectCommonChildGroups();
	void MergeCommonChildParents();
	void DropLinksRedundantWithCommonChildChains();
	void DropCommonChildLinksParallelToConjunctions();
	void RemoveUnlinkedProforms();

	// ==== Meanings flow along links: FinishingMeanings.cpp

	void CarrySemantemesToProforms();
	void ReplicateClasses(CLinks& links);
	void CheckSelfLinks(const CLinks& links);
	void CheckReplicationChains();
	void SpreadSemantemes();

private:
	struct CSavedStructure {
		const CConstituent* Root;
		CLinks NonTreeLinks;
		CLinks CommonChildLinks;
		CArray<CSemanticStructureExternalNonTreeLink> ExternalNonTreeLinks;
		CSemanticStructure::CConjunctionLinks ConjunctionLinks;
	};

	std::optional<CSavedStructure> savedStructure;
	COrderedMap<CConstituent*, CSavedConstituent> savedConstituents;
	std::unique_ptr<CConstituent> holderNode;

	bool applyItem(CConstituent& node);
	bool applyAlternatives(CConstituent& node);
	bool applyWithOwnVariables(TRuleItemKind kind, CConstituent& node);
	void applyProduction();
	void finishProduction();
	void detachRemoved();
	bool isOwnNode(const CConstituent& node) const;
};
