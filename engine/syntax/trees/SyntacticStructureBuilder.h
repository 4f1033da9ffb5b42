#pragma once

#include "syntax/ellipsis/EllipsisChecker.h"
#include "syntax/links/NonTreeLinkSet.h"
#include "syntax/links/RequiredFillingRules.h"
#include "syntax/trees/NodeStore.h"

class CLeftContext;
class CSyntacticStructure;
class CTextMarkupChecker;

// A required filler under one variant of its rule, which may be missing. Without a constituent the slot stays empty.
using CSubstitutedPreciseConstituent = CRequiredFillingEntry;
struct CSubstitutedPreciseConstituentExt : CSubstitutedPreciseConstituent {
	const CRequiredFillingRuleVariant* RuleVariant = nullptr;
};
using CChildrenHypothesis = std::span<const CSubstitutedPreciseConstituentExt>;

// A slot whose instance follows from the class of the word: its fillers, and the instances that a derived model has.
struct CLexicalSlotEntry {
	static constexpr int NotChosen = -1;

	CShortArray<CPreciseConstituent*, 4> Fillers;
	CPreciseConstituent::CInstanceList SlotVariants;
	int Chosen = NotChosen;
};
using CLexicalSlotEntries = COrderedMap<std::uint16_t, CLexicalSlotEntry>; // by surface slot

// Makes syntactic structures of one tree of the precise graph and one set of links outside it.
//
// The constituents of the tree are shared with other trees, so each is built anew as a node: with a model that fits its
// place, with the classes of its controller, and with the proforms and required fillers that the text lacks as
// children. Over the best of these trees it tries the ways to restore what is left out and to chain conjuncts, and
// keeps those that pass the last checks.
//
// It lives on the stack for one task, and must not outlive what it was given.
class CSyntacticStructureBuilder {
public:
	// For sentences that nothing else covers: most failures are passed over, and the first structure will do.
	bool IsEmergency = false;
	// Where the markup of controllers outside of the sentence is looked for; may be missing.
	const CLeftContext* LeftContext = nullptr;
	// May be shared by the builders for one tree, which differ in their sets of links alone.
	CNodeStore* NodesOfTree = &OwnNodes;

	// What BuildStructures has found. They belong to the heap of the sentence, and stay when the builder goes.
	CArray<CSyntacticStructure*> AcceptedStructures;
	// Constituents of the tree that are to blame for a failure.
	CPreciseConstituents FailedConstituents;

	CSyntacticStructureBuilder(CPreciseConstituent& root, const CRequiredFillingMap& requiredFillers,
	                           std::span<const CElliptedConstituentHypothesis> ellipsisRecords,
	                           const CNonTreeLinkSetResult& linkSet);
	CSyntacticStructureBuilder(const CSyntacticStructureBuilder&) = delete;
	CSyntacticStructureBuilder& operator=(const CSyntacticStructureBuilder&) = delete;

	// Runs once. False when no structure is accepted.
	bool BuildStructures();

	// Whether a subtree can keep its models. The map, which may be missing, gets the values that were narrowed; that of
	// a proform or a required filler that fails is cleared.
	bool CheckTreeConstraints(CPreciseConstituent& constituent, CPreciseConstituentMap<CGrammarValueSet>* values);

	// Narrows each controller to what its proforms allow, until nothing changes. False when some link can't hold.
	bool PropagateLinkGrammarValues();
	// What that has left of the value of a constituent.
	const CGrammarValueSet& GetRefinedGrammarValue(const CPreciseConstituent& constituent) const
	{
		const CGrammarValueSet* const refined = RefinedGrammarValues.Find(constituent.OriginalConstituent);
		return refined != nullptr ? *refined : constituent.GrammarValue;
	}

	// The nodes of a constituent under a new parent, best first if it has required fillers; empty when it can't stand
	// there. The root has no slot and no parent. The list stays where it is as long as the store.
	const CNodeVariantList& GetNodeVariants(CPreciseConstituent& constituent, const CSurfaceSlotInstance* slot,
	                                        const CPreciseConstituent* parent,
	                                        const CRequiredFillingRuleVariant* ruleVariant);

private:
	using CInstanceList = CPreciseConstituent::CInstanceList;
	using CSlotNumberList = CArray<std::uint16_t>;

	// ---- What it was given

	CPreciseConstituent& Root;
	const CRequiredFillingMap& RequiredFillers;
	CElliptedConstituentHypotheses EllipsisRecords; // those that the links leave possible
	const CNonTreeLinkSetResult& LinkSet;
	// Failures to join the children of the rough constituent with this id are logged; may be -1.
	const int ConjunctionParentId;

	// ---- The links, by their ends. A key may have several.

	// Links that attach their proform, inner and external. These three have no improper links; and the last two none
	// whose proform is a constituent in its own right.
	CPreciseConstituentMap<const CBaseNonTreeLink*> SubstitutionLinksByProformParent;
	CPreciseConstituentMap<const CPreciseNonTreeLink*> LinksByProform;
	CPreciseConstituentMap<const CPreciseExternalNonTreeLink*> ExternalLinksByProform;
	CPreciseConstituentMap<const CPreciseNonTreeLink*> CommonChildLinksByController;
	CHashSet<const CPreciseConstituent*> LinkEnds;             // and their parents
	CHashSet<const CPreciseConstituent*> CommonChildFollowers; // the later conjuncts of a common child
	CHashSet<TConstituentIdentity> ControlledIdentities;       // the fillers of slots whose rule of control has a link

	// ---- What it works out

	CIdentityMap<CGrammarValueSet> RefinedGrammarValues;
	CPreciseConstituentMap<CTextCapitalizations> Capitalizations; // that the places of the tree's constituents call for
	std::optional<CLinksOfSubtrees> SubtreeLinks;                 // once the search has begun
	// By proform. Empty while it is being worked out; a null pointer where there is none.
	CPreciseConstituentMap<std::optional<const CPreciseModel*>> SubstitutedModels;

	// ---- What Clear gives back

	CNodeStore OwnNodes;                             // where none are shared
	CArray<CSyntacticStructure*> RejectedStructures; // each with a tree of its own

	// ==== Set-up and clean-up: SyntacticStructureBuilder.cpp

	void IndexLinks();
	void indexCommonChildLink(const CPreciseNonTreeLink& link);
	void FilterEllipsisRecords(std::span<const CElliptedConstituentHypothesis> records);
	bool CheckLinkEnds() const;
	bool narrowControllerByProform(const CPreciseNonTreeLink& link, const CGrammarValueSet& proform,
	                               CGrammarValueSet& controller) const;

	TCheckMode getCheckMode() const { return IsEmergency ? TCheckMode::Tolerant : TCheckMode::Strict; }
	// Some link gives it a controller.
	bool isLinkedProform(const CPreciseConstituent& constituent) const
	{
		return LinksByProform.contains(&constituent) || ExternalLinksByProform.contains(&constituent);
	}
	// A copy that belongs to the store.
	CPreciseModel& copyModel(const CPreciseModel& model);
	// Frees all that no accepted structure needs.
	void Clear();
	static void deleteLinksOf(CSyntacticStructure& structure);

	// ==== The search for structures: SyntacticStructureBuilderSearch.cpp

	void searchStructures();
	void searchOverFinalTree(CPreciseConstituent& finalRoot);
	bool SelectRootVariant(CPreciseConstituents& variants) const;
	bool CheckConjunctAgreement(CPreciseConstituent& constituent) const;
	void searchEllipses(const CSyntacticStructure& initial);
	void searchConjunctionChains(CSyntacticStructure& base);
	// A copy that counts as rejected until it is accepted.
	CSyntacticStructure& makeCandidate(const CSyntacticStructure& source);
	void acceptLastCandidate();

	// ==== The check before building: SyntacticStructureBuilderConstraints.cpp

	bool checkOwnConstraints(CPreciseConstituent& constituent, CGrammarValueSet& value);
	bool narrowModelByLinks(const CPreciseConstituent& constituent, CPreciseModel& model) const;

	// ==== Building nodes: SyntacticStructureBuilderNodes.cpp

	// What a node is made of. The link is the substituting one, and may be missing.
	struct CNodeRequest {
		const CNodeVariantKey& Key;
		CChildrenHypothesis Hypothesis;
		const CBaseNonTreeLink* Link;
	};

	// These append to the list, and answer whether they did.
	bool BuildNodeVariants(const CNodeVariantKey& key, CNodeVariantList& nodes);
	bool BuildNode(CNodeVariantList& nodes, const CNodeRequest& request);
	// For an emergency: with the model that the constituent had before, whatever its children are.
	bool buildNodeWithOwnModel(CNodeVariantList& nodes, const CNodeRequest& request);
	bool BuildOneNode(CNodeVariantList& nodes, const CNodeRequest& request, const CPreciseModel& model,
	                  const CLexicalSlotEntries& slots);
	bool completeNode(CPreciseConstituent& node, const CNodeRequest& request, const CLexicalSlotEntries& slots);
	// The link whose controller takes the place of a constituent; may be missing.
	const CBaseNonTreeLink* FindSubstitutingLink(const CPreciseConstituent& constituent) const;
	// One link for each proform without text that hangs under the parent.
	CShortArray<const CBaseNonTreeLink*, 4> getEmptyProformLinks(const CPreciseConstituent& parent) const;
	bool AttachOriginalChildren(const CPreciseConstituent& source, CPreciseConstituent& node,
	                            const CLexicalSlotEntries& slots);
	bool AttachEmptyProforms(const CPreciseConstituent& source, CPreciseConstituent& node,
	                         const CLexicalSlotEntries& slots);
	bool AttachHypothesisChildren(CChildrenHypothesis hypothesis, CPreciseConstituent& node,
	                              const CLexicalSlotEntries& slots);
	bool attachChild(CPreciseConstituent& node, const CSurfaceSlotInstance& slot, CPreciseConstituent& child,
	                 const CRequiredFillingRuleVariant* ruleVariant);

	// ==== The instances of slots under a derived model: SyntacticStructureBuilderSlotVariants.cpp

	// Whether it is the class of the word, whose value this is, that decides which instances the slot has.
	static bool isLexicalSyntactic(const CSurfaceSlotInstance& slot, const CGrammarValueSet& value);
	bool buildDerivedNodes(CNodeVariantList& nodes, const CNodeRequest& request, CPreciseModel& model);
	static bool RegisterLexicalSlotFiller(const CSurfaceSlotInstance& slot, const CPreciseModel& model,
	                                      CLexicalSlotEntries& slots, CPreciseConstituent& filler);
	bool BuildNodesWithSlotVariants(CNodeVariantList& nodes, const CNodeRequest& request, const CPreciseModel& model,
	                                CLexicalSlotEntries& slots);
	void EnumerateSlotVariants(CNodeVariantList& nodes, const CNodeRequest& request, const CPreciseModel& model,
	                           CLexicalSlotEntries& slots, CLexicalSlotEntries::iterator entry);

	// ==== The model of a node: SyntacticStructureBuilderNodeModel.cpp

	// It belongs to the store; none when the constituent can't stand there.
	CPreciseModel* ComputeNodeModel(const CNodeRequest& request);
	bool narrowNodeClasses(const CNodeRequest& request, CPreciseModel& model) const;
	bool narrowNodeForms(const CNodeRequest& request, CPreciseModel& model) const;
	bool narrowValueByOwnRole(const CNodeRequest& request, CGrammarValueSet& value) const;
	// These append what the list lacks: the slots of children and attached proforms, and those of required fillers.
	void GetFilledSlots(const CPreciseConstituent& constituent, CInstanceList& slots) const;
	void GetFilledSlotNumbers(const CPreciseConstituent& constituent, CSlotNumberList& numbers) const;
	void GetRequiredFillerSlotNumbers(const CPreciseConstituent& constituent, CSlotNumberList& numbers) const;
	// The same for those that its controller fills for a proform. False when it is not known which slots are filled.
	bool CollectSubstitutedSlotNumbers(const CBaseNonTreeLink& link, CSlotNumberList& numbers) const;
	// Either end of the link of a common child.
	bool IsCommonChildRelated(const CPreciseConstituent& constituent) const;
	// These narrow a value of the model to what agrees with children: those that links attach, those of a hypothesis,
	// and a single one.
	bool NarrowBySubstitutedChildren(const CPreciseConstituent& constituent, const CPreciseModel& model,
	                                 CGrammarValueSet& value) const;
	bool narrowByRequiredFillers(CChildrenHypothesis hypothesis, const CPreciseModel& model,
	                             CGrammarValueSet& value) const;
	bool narrowByChild(const CSurfaceSlotInstance& slot, const CPreciseConstituent& child, const CPreciseModel& model,
	                   CGrammarValueSet& value) const;

	// ==== The model that a proform gets from its controller, if any: SyntacticStructureBuilderSubstitution.cpp

	const CPreciseModel* GetSubstitutedModel(const CBaseNonTreeLink& link);
	static const CPreciseModel* getEmergencyModel(const CBaseNonTreeLink& link);
	const CPreciseModel* DeriveSubstitutedModel(const CBaseNonTreeLink& link, CGrammarValueSet& controllerValue);
	const CPreciseModel* deriveFromController(const CBaseNonTreeLink& link, const CPreciseModel& proform,
	                                          const CPreciseModel& controller);
	const CPreciseModel* RestrictProformModelByRuleObjects(const CBaseNonTreeLink& link,
	                                                       const CGrammarValueSet& controllerValue);
	const CPreciseModel* FinishSubstitutedModel(const CBaseNonTreeLink& link, const CPreciseModel& model,
	                                            const CGrammarValueSet& controllerValue);
	bool narrowProformForms(const CBaseNonTreeLink& link, CPreciseModel& model) const;
	bool narrowProformByPlace(const CBaseNonTreeLink& link, const CPreciseModel& model, CGrammarValueSet& value) const;
	bool narrowProformByOtherLinks(const CBaseNonTreeLink& link, const CPreciseModel& model,
	                               CGrammarValueSet& value) const;

	// ==== Required fillers: SyntacticStructureBuilderRequiredFillers.cpp

	using CFillerRecords = CArray<CSubstitutedPreciseConstituent>;
	using CFillerGroup = CArray<CSubstitutedPreciseConstituentExt>;

	// For each slot, or class of slots, the ways to fill it. False when the fillers that links need don't go together.
	bool BuildRequiredFillerGroups(CPreciseConstituent& parent, CArray<CFillerGroup>& groups) const;
	bool collectFillerGroupSlots(const CPreciseConstituent& parent, CInstanceList& slots) const;
	bool PruneFillerGroup(CFillerRecords& records) const;
	void appendFillerAlternatives(const CSubstitutedPreciseConstituent& record, CFillerGroup& group) const;
	void FilterRuleVariantsByRefinedValue(const CPreciseConstituent& filler,
	                                      CArray<const CRequiredFillingRuleVariant*>& variants) const;
	// It stands in the text, and no ellipsis item that it may be takes its word from a partner.
	static bool HasNoRequiredFillingDemand(const CPreciseConstituent& constituent);

	// ==== The ends of a structure's links: SyntacticStructureBuilderLinkEnds.cpp

	// Leaves a proform the forms that its slots and those of its controllers fill.
	bool RebuildLinkedModels(CSyntacticStructure& structure);
	// Leave the words that links give one meaning the classes that they have in common.
	bool harmoniseClassChains(const CSyntacticStructure& structure);
	bool HarmoniseClassChain(const CSyntacticStructure& structure, CPreciseConstituent& start,
	                         CShortArray<CPreciseConstituent*, 8>& processed);
	bool ApplyClassSet(CPreciseConstituent& constituent, const CDynamicBitSet& classes);

	// ==== The last checks: SyntacticStructureBuilderFinish.cpp

	// The left dependents of conjuncts that could belong to the whole coordination. The root has no parent and no slot.
	int CountLeftBracketOrder(const CPreciseConstituent* parent, int slot,
	                          const CPreciseConstituent& constituent) const;
	int countShareableLeftDependents(const CPreciseConstituent& conjunct,
	                                 const CConjunctionLinkModels& conjunctions) const;
	// After conjuncts have been chained: hands their links on to the next ones.
	bool CheckChainedStructure(CSyntacticStructure& structure);
	bool FinishStructure(CSyntacticStructure& structure) const;
};

// Whether links lead from every proform of the structure to the controllers that the markup of the text names for it.
bool CheckControllerMarkupRecursively(const CTextMarkupChecker& markup, const CPreciseConstituent& constituent,
                                      const CSyntacticStructure& structure);
