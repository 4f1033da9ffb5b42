#pragma once

#include "dictionary/grammar_values/GrammarValueIntervals.h"
#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericLexicalArc.h"
#include "syntax/rough/GenericLinkQuality.h"
#include "syntax/rough/SlotFillerTable.h"

#include <optional>

class CConjunctionRule;
class CEllipsisTemplateItem;
class CGenericConstituentsGraph;
class CSurfaceSlotInstance;

// The key of a cache that goes by two numbers, such as a child and a slot.
constexpr std::uint64_t PairKey(std::int32_t first, std::int32_t second)
{
	return std::uint64_t{static_cast<std::uint32_t>(first)} << 32 | static_cast<std::uint32_t>(second);
}

// One side of a link, as its quality is asked for: some classes of a model.
struct CReadingSide {
	const CGenericModel& Model;
	const CDynamicBitSet& Classes;
	TSentencePosition ParadigmRow;
};

// A group item of an ellipsis template that a constituent stands for.
struct CEllipsisMatch {
	const CEllipsisTemplateItem* Item = nullptr;
	CQuality Quality; // the sum of the others
	CQuality TemplateQuality;
	CQuality PunctuationQuality;
	CQuality PreferredItemQuality;
	CQuality StatisticsQuality;
};

// An item of a template, and the other constituent that it was matched on.
struct CEllipsisLink {
	const CEllipsisTemplateItem* Item;
	int ConstituentId;

	bool operator==(const CEllipsisLink&) const = default;
};

// A slot that is filled by an omitted word, for which the graph has no constituent.
struct CExternalFiller {
	const CSurfaceSlotInstance* Slot;
	const CEllipsisTemplateItem* Item;

	bool operator==(const CExternalFiller&) const = default;
};

// A rough constituent: the guess that a word of the sentence, its core, is used as one model says, with all that rough
// analysis learns about it. It is not one phrase but all that may grow around the core: it has every child that might
// fill a slot, every parent that might take it, every position where it might begin or end.
//
// While candidates are attached, its relations and extents only grow; the recompute pass of the graph only narrows
// them. What becomes impossible is cleared and stays in the graph, so that ids hold.
//
// Positions are logical ones (CLogCoordSystem). Sets of constituents hold ids, sets of slots the indices of the model's
// child slots, sets of rules the numbers of conjunction rules.
class CGenericConstituent : public CManaged {
public:
	using CChildSlot = CGenericModel::CChildSlot;

	static constexpr int NoConstituent = -1;
	// Values of LeftDistances and RightDistances.
	static constexpr std::int16_t UnreachableDistance = 32767;
	static constexpr std::int16_t InnerEdgeDistance = -16384; // inside of brackets
	// Later than a candidate's missing check stamp, so every candidate is checked once.
	static constexpr std::int32_t NeverChanged = CSlotFillerTable::NeverChecked + 1;

	// --- What it is

	CGenericModel* Model;
	CGenericConstituentsGraph* Graph;
	int Id; // its index in the graph
	int CoreBegin = -1;
	int CoreEnd = -1;
	bool IsSentence = false;            // the brackets of a main sentence
	int SourceId = NoConstituent;       // that it was cut from
	TSentencePosition ParadigmRow = {}; // what the place of the word says about its capitals

	// Words joined by hyphens are analysed among themselves, as copies that belong to their hyphenoid.
	bool IsHyphenoid = false;
	int HyphenoidId = NoConstituent;
	std::uint32_t HyphenoidGrammemes = 0; // punctuators that a copy accounts for all over its core

	// --- What it may still be

	CDynamicBitSet LexicalClasses; // of the model's; none: it is impossible
	CGrammarValueSet GrammarValue;
	CGrammarValueSet ModelGrammarValue; // what the children and conjuncts found so far have made possible of it
	CGrammarValueSet ChildGrammarValue; // the same after the paradigm's filter: what a parent's slot tests
	std::uint32_t OrderRanks = 0;       // variants of word order, as bits
	// By how far it reaches beyond LeftLimit or RightLimit: what the children there make possible, and the conjuncts.
	CGrammarValueIntervals LeftGrammarValues;
	CGrammarValueIntervals RightGrammarValues;
	CGrammarValueIntervals LeftConjunctGrammarValues;
	CGrammarValueIntervals RightConjunctGrammarValues;

	// --- Relations. They may form cycles.

	CDynamicBitSet Children;
	CDynamicBitSet SecondChildren; // shared with a conjunct
	CDynamicBitSet Parents;
	CDynamicBitSet Ancestors;
	CDynamicBitSet Descendants;
	CDynamicBitSet LeftNeighbours;
	CDynamicBitSet RightNeighbours;

	// --- Slots

	CSlotFillerTable SlotFillerTable;
	CDynamicBitSet FilledSlots;
	CDynamicBitSet LeftFilledSlots;
	CDynamicBitSet RightFilledSlots;
	// The same for SecondChildren.
	CDynamicBitSet SecondFilledSlots;
	CDynamicBitSet SecondLeftFilledSlots;
	CDynamicBitSet SecondRightFilledSlots;

	// --- Extent. It begins somewhere from MinBegin to ExtendedBegin and ends from ExtendedEnd to MaxEnd.

	int MinBegin = -1;
	int ExtendedBegin = -1; // CoreBegin, or before it for a word that is restored by ellipsis
	int ExtendedEnd = -1;
	int MaxEnd = -1;
	// Left children end at or before the one, right children begin at or behind the other. These are the edges of the
	// core; brackets have them crosswise, since their children lie inside.
	int LeftLimit = -1;
	int RightLimit = -1;
	CDynamicBitSet BeginPositions;
	CDynamicBitSet EndPositions;
	// Punctuators that belong to the core itself.
	std::uint32_t BeginPunctuation = 0;
	std::uint32_t EndPunctuation = 0;
	// For each position: the punctuators that it accounts for when it begins or ends there, and the lowest order rank
	// with which it gets there.
	CArray<std::uint32_t> BeginPunctuationMasks;
	CArray<std::uint32_t> EndPunctuationMasks;
	CArray<std::int16_t> LeftDistances;
	CArray<std::int16_t> RightDistances;

	// --- Coordination

	std::optional<CConjunctionTable> ConjunctionTable; // of left partners; none if it can't be a right conjunct
	CDynamicBitSet LeftConjuncts;
	CDynamicBitSet RightConjuncts;
	CDynamicBitSet LeftConjunctRules;  // under which it is an accepted left conjunct
	CDynamicBitSet RightConjunctRules; // and an accepted right one
	// The model's rules that its grammar value admits: as a right conjunct, and as a left member of a chain.
	CDynamicBitSet AdmittedConjunctionRules;
	CDynamicBitSet AdmittedRules;
	CArray<std::uint32_t> PositionFlags; // for each position the punctuators that join it to a conjunct there
	// Punctuators that it may have beside it, earned as a left conjunct and as a right one.
	std::uint32_t ConjunctionFlags = 0;
	std::uint32_t ConjunctionFlags2 = 0;
	// In a series with commas it has a neighbour on the left, on the right.
	bool IsAdjacentOnly = false;
	bool IsAdjacentOnly2 = false;

	// --- Ellipsis

	CArray<CEllipsisMatch> EllipsisTemplates; // best first
	CArray<CEllipsisLink> SlotRecords;
	CArray<CExternalFiller> SlotMap;      // in the order of their adding; a slot may have several
	CDynamicBitSet ConjunctionCandidates; // the partners of its matched items: whose word it may repeat
	CDynamicBitSet ExtraCandidates;       // children that are preferred members of its templates
	// The outermost constituents in the text that its templates need.
	CDynamicBitSet LeftEllipsisPartners;
	CDynamicBitSet RightEllipsisPartners;
	int LeftPartnerBegin = 0;
	int RightPartnerEnd = 0;
	// By PairKey(child, slot index); only if the graph has KeepEllipsisTemplateUse.
	CSortedMap<std::uint64_t, CArray<const CEllipsisTemplateItem*>> EllipsisTemplateUse;

	// --- Stamps: the graph's PassNumber when something last grew. A pair is checked again only if one is newer.

	std::int32_t GrammarValueStamp = NeverChanged;
	std::int32_t BeginStamp = NeverChanged; // begins and their punctuators, left slots, ConjunctionFlags
	std::int32_t EndStamp = NeverChanged;   // ends and their punctuators, right slots, ConjunctionFlags2
	std::int32_t ConjunctionStamp = NeverChanged;
	std::int32_t LeftDistanceStamp = NeverChanged;
	std::int32_t RightDistanceStamp = NeverChanged;
	std::int32_t DescendantsStamp = NeverChanged;

	// --- Qualities

	// From the evaluation of the graph: of the best path through it, and of the word itself.
	CQuality NGrammsQuality;
	CQuality LexicalQuality;

	// Caches. The first answer stays, however the constituents narrow afterwards.
	mutable CQuality ProperQuality = ImpossibleQuality; // until it is computed
	mutable CArray<CQuality> BestChildTotals;           // by child, without the distance; grows on demand
	mutable CHashMap<std::uint64_t, CGenericLinkQuality> AttachmentQualityCache;   // child, slot index
	mutable CHashMap<std::uint64_t, CGenericLinkQuality> CoordinationQualityCache; // left partner, rule
	mutable CHashMap<std::uint64_t, CQuality> SlotFillingCache;                    // child, slot index
	mutable CHashMap<std::uint64_t, CQuality> SideQualityCache;                    // child, surface slot
	mutable CHashMap<std::uint64_t, CQuality> DependentStatisticsCache; // paradigm and surface slot, signed position
	mutable CHashMap<const CSurfaceSlotInstance*, CQuality> SlotVariantCache;
	mutable CDynamicBitSet FailedSemanticVariants; // child × the family's class slot entries + entry
	mutable CHashMap<std::uint64_t, CGrammarValueSet> GrammarValueMap; // by the four intervals of an extent

	// --- Making one (GenericConstituent.cpp)

	// Over the model's word. Initialize or InitializeAdded follows.
	CGenericConstituent(CGenericModel& model, CGenericConstituentsGraph& graph, int id);
	// Of no width, for a word that is left out. InitializeAdded follows.
	CGenericConstituent(CGenericModel& model, CGenericConstituentsGraph& graph, int id, int position);
	// For a copy of the graph.
	CGenericConstituent(const CGenericConstituent& source, CGenericModel& model, CGenericConstituentsGraph& graph);
	CGenericConstituent& operator=(const CGenericConstituent&) = delete;

	// Takes everything from the model, once that is finished.
	void Initialize(int id);
	// The same in a graph that stands already and has it in its list: it also finds its neighbours.
	void InitializeAdded();
	// Makes it impossible.
	void Clear();

	// --- Small questions

	bool IsAlive() const { return !LexicalClasses.IsEmpty(); }
	bool IsFilteredOut() const { return !IsAlive(); }
	bool HasCore() const { return Model->HasCore(); }
	bool IsBracketed() const { return Model->Family->FirstArcKind6; }
	// Only where it has a core.
	const CGenericLexicalArc& GetFirstArc() const { return *Model->Arcs[0]; }
	std::u16string_view GetFirstArcText() const
	{
		return HasCore() ? std::u16string_view(GetFirstArc().Text) : std::u16string_view();
	}
	bool IsWordOfDictionary() const { return HasCore() && DictionaryWordTypes.Contains(GetFirstArc().Type); }
	bool IsRightCompositePart() const { return HasCore() && GetFirstArc().RightCompositePart; }
	CReadingSide GetReading() const { return {*Model, LexicalClasses, ParadigmRow}; }
	// Both, one or neither may hold.
	bool CanHaveOnLeft(const CGenericConstituent& child) const { return LeftLimit >= child.ExtendedEnd; }
	bool CanHaveOnRight(const CGenericConstituent& child) const { return child.ExtendedBegin >= RightLimit; }
	// With all its children.
	bool CanBeginAt(int position) const { return position >= MinBegin && BeginPositions.Contains(position); }
	bool CanEndAt(int position) const { return position <= MaxEnd && EndPositions.Contains(position); }
	bool IsAttached(int childId, int slotIndex) const
	{
		return SlotFillerTable.GetCode(childId, slotIndex) == TFillerCode::Attached;
	}
	bool HasExternalFiller(const CSurfaceSlotInstance* slot) const
	{
		return std::ranges::find(SlotMap, slot, &CExternalFiller::Slot) != SlotMap.end();
	}
	// Of its best match; 0 without any.
	CQuality GetBestEllipsisQuality() const
	{
		return EllipsisTemplates.empty() ? CQuality() : EllipsisTemplates.front().Quality;
	}
	template <class TTest>
	bool AnyEllipsisMatch(TTest testItem) const
	{
		return std::ranges::any_of(EllipsisTemplates, [&](const CEllipsisMatch& m) { return testItem(*m.Item); });
	}
	// Behind all that are as good.
	void InsertEllipsisMatch(const CEllipsisMatch& match);
	// The items of EllipsisTemplates.
	const CArray<const CEllipsisTemplateItem*>& GetEllipsisTemplatePointers() const;
	// The punctuators at CoreBegin that its templates account for.
	std::uint32_t GetEllipsisPunctuationAtBegin() const;

	// --- Narrowing at the start

	// Selects the grammemes for capitals by how the word is written. False: nothing is left.
	bool ApplyCapitalizationGrammemes();
	// Leaves to a reading of the same word with a capital the classes that both have.
	void RemoveClassesOfCapitalizedHomonyms();
	// Narrows by what the sentence can offer to the grammatical slots, then by paradigm and word order.
	void ApplySlots();
	// Works out the two sets of admitted rules.
	void FilterConjunctionRules();
	// A copy inside a hyphenoid of at most two words.
	bool IsInShortHyphenoid() const;

	// --- May a child fill a slot?

	// All conditions that don't change while the graph grows.
	bool CanFillSlot(const CGenericConstituent& child, const CChildSlot& slot) const;
	// Of these: side, order, punctuation and distance.
	bool CanStandAtSlotSide(const CGenericConstituent& child, const CChildSlot& slot) const;
	// Of these: the child repeats a class, as reduplication needs.
	bool SharesRestrictedClass(const CGenericConstituent& child) const;
	// The two meet at some position, with grammar values that agree there.
	bool CheckSlotAgreement(const CGenericConstituent& child, int slotIndex) const;
	// The child has a punctuator that the slot wants at its outer edge.
	bool HasSeparatorBetween(const CGenericConstituent& child, const CChildSlot& slot) const;

	// --- Neighbours and attachment

	// Both ways; the dispatcher gets the pair in both orders.
	void AddLeftNeighbour(int id);
	void AddRightNeighbour(int id);
	// What stands beside a child stands beside this one.
	void InheritLeftNeighbours(const CGenericConstituent& child);
	void InheritRightNeighbours(const CGenericConstituent& child);
	// Resumes the checks of a cell where they failed last time; Attached if all pass.
	TFillerCode CheckSlotStage(TFillerCode startCode, const CGenericConstituent& child, int slotIndex) const;
	// Tries the child in every open slot and attaches it. True when no slot is left open.
	bool CheckAttachment(CGenericConstituent& child);
	// The child is attached through one of the surface slots; none: through any.
	bool HasChildThroughSlots(const CGenericConstituent& child, std::span<const std::uint16_t> surfaceSlots) const;
	// The same for one surface slot and one semantic slot; each may be undefined.
	bool HasAttachedChildInSlot(const CGenericConstituent& child, std::uint16_t surfaceSlot,
	                            std::uint16_t semanticSlot) const;

	// --- What an attachment implies

	// Extents, punctuators, distances, grammar values and filled slots.
	void AttachChild(const CGenericConstituent& child, const CChildSlot& slot);
	// Relations, also of all above and below.
	void UpdateAfterAttachment(CGenericConstituent& child);
	// On a child that has gained positions: the parents that have it on that side reach for them too.
	void ReextendToLeftChild(const CDynamicBitSet& positions);
	void ReextendToRightChild(const CDynamicBitSet& positions);
	// Widens ModelGrammarValue, and ChildGrammarValue with it.
	void UniteModelGrammarValue(const CGrammarValueSet& value);
	// Adds what a filler makes possible to one of the four lists, from an extent on. False: nothing was done.
	bool UpdateGrammarValueSteps(CGrammarValueIntervals& steps, int extent, const CChildSlot& slot,
	                             const CGrammarValueSet& childValue);

	// --- Coordination

	// On the right one: tries the pair under every rule. True when nothing is left open.
	bool CheckConjunctionPair(CGenericConstituent& left);
	// Adds its conjuncts on that side, and theirs.
	void CollectLeftConjunctChain(CDynamicBitSet& ids) const;
	void CollectRightConjunctChain(CDynamicBitSet& ids) const;
	// On the left one: replaces the set by the rules under which the two are accepted.
	void GetConjunctionRulesWith(const CGenericConstituent& right, CDynamicBitSet& rules) const;
	// Offers its outer dependents to a new partner.
	void ShareDependentsWithConjunct(CGenericConstituent& partner);
	// Offers one child to the partners on that side.
	void ShareFillerWithRightConjuncts(const CGenericConstituent& child, const CChildSlot& slot);
	void ShareFillerWithLeftConjuncts(const CGenericConstituent& child, const CChildSlot& slot);
	// May it begin, or end, at the position as the filler of a slot, or as a conjunct in it? The parent may be none.
	bool CanTakeLeftSeparator(const CGenericConstituent* parent, int position, const CChildSlot& slot) const;
	bool CanTakeRightSeparator(const CGenericConstituent* parent, int position, const CChildSlot& slot) const;

	// --- Ellipsis

	// The item was matched on the other one; the extent grows to it if it is the outermost that the template needs.
	void RegisterEllipsisPartner(const CEllipsisTemplateItem& item, const CGenericConstituent& other);
	// Tries the child in every slot that the item names. True when it is attached, now or already.
	bool CheckEllipsisAttachment(CGenericConstituent& child, const CEllipsisTemplateItem& item);
	// Do the templates of a parent without core allow the link, and those of such a child?
	bool CheckOwnTemplateItems(const CGenericConstituent& child, int slotIndex) const;
	bool CheckChildTemplateItems(const CGenericConstituent& child, int slotIndex) const;
	// The omitted word fills every slot that can take it. False when none can.
	bool AddExternalFiller(const CEllipsisTemplateItem& item, const CGrammarValueSet& value);
	// Add the slots that count as filled for the value: by the partners of its templates, by omitted words.
	void CollectEllipsisSlots(const CGrammarValueSet& value, CDynamicBitSet& slots) const;
	void CollectExternallyFilledSlots(const CGrammarValueSet& value, CDynamicBitSet& slots) const;
	// Narrows the value to what its templates allow, unless all of them, by index, are used.
	void FilterGrammarValueByEllipsisTemplates(const CDynamicBitSet& usedTemplates, CGrammarValueSet& value) const;

	// --- Qualities

	// On the parent: the link by its components.
	CGenericLinkQuality CalculateAttachmentQuality(const CGenericConstituent& child, const CChildSlot& slot) const;
	// This reading of the core.
	CQuality CalculateProperQuality() const;
	// On the parent: is a link that passed all checks too poor to keep? The extras count for those without a core.
	bool IsBelowAttachmentThreshold(const CGenericConstituent& child, const CChildSlot& slot, CQuality parentExtra = {},
	                                CQuality childExtra = {}) const;
	// On the parent: the bonus for the best collocation that the link is a part of.
	CQuality CalculateLinkCollocationQuality(const CGenericConstituent& child, int slotIndex) const;
	// On the parent: how well the child fills the slot, wherever it begins and ends.
	CQuality CalculateSlotFillingQuality(int childId, int slotIndex) const;
	// On the child: the link when it lies over these positions.
	CFragmentLinkQuality CalculateFragmentLinkQuality(int begin, int end, const CChildSlot& slot,
	                                                  const CGenericConstituent& parent) const;
	// What it costs as the filler of an emergency slot.
	CQuality GetEmergencyQuality() const;
	// On the right conjunct.
	CGenericLinkQuality CalculateCoordinationQuality(const CGenericConstituent& left,
	                                                 const CConjunctionRule& rule) const;

	// --- Steps of the graph's recompute pass, in its order. They only narrow.

	// Drops left conjuncts that no common parent and no rule supports any more.
	void RecheckLeftConjuncts();
	// Keeps the LeftConjunctRules that a right partner still accepts.
	void RestrictLeftConjunctRules();
	// Drop shared dependents that no partner holds any more.
	void RecheckLeftSharedFillers();
	void RecheckRightSharedFillers();
	// Brings classes, grammar value and order into line with the model and the relations.
	void RecomputeGrammarValue();
	// Parts of that: by the sides on which it has parents, by the brackets around it, by its grammatical slots.
	void RefreshParentSideGrammemes();
	void RefreshCapitalizationGrammeme();
	void RefreshFilledSlotGrammarValue();
	// The values for all its extents follow GrammarValue.
	void NarrowExtentGrammarValues();
	// Without a core it lives by its templates alone: keeps those that still hold.
	void RefreshCorelessConstituent();
	// Checks all attached children and left conjuncts again.
	void RecheckSlotFillers();
	// Ends that: no conjunction word stands where no rule could use it.
	void RestrictConjunctionPositions();
	// The limits of the profile.
	void LimitFillersPerSlot();
	void LimitParents();
	void FilterDominatedHomonym();
	// Keeps PositionFlags where a partner can still meet it.
	void RestrictPositionFlags();
	// Narrows by the slots that have lost all their fillers.
	void ApplyUnfilledSlots();

	// --- For later stages

	// Its grammar value when it lies over these positions. If it has a conjunct on a side: where that one's edge is.
	CGrammarValueSet GetGrammarValueForExtent(int begin, int end, std::optional<int> leftConjunctEdge = {},
	                                          std::optional<int> rightConjunctEdge = {}) const;
	// Words between the cores; 0 when they overlap.
	int GetWordDistance(const CGenericConstituent& other) const;
	CUnicodeString GetDebugName() const;

private:
	mutable CArray<const CEllipsisTemplateItem*> ellipsisTemplatePointers;

	CGenericConstituent(const CGenericConstituent&) = default;
};

// What any two conjuncts get for their rule. One that joins like with like is preferred a little.
CQuality GetConjunctionRuleBaseQuality(const CConjunctionRule& rule);
// What they get for the number of words between their cores.
CQuality CalculateConjunctDistanceQuality(const CGenericConstituent& left, const CGenericConstituent& right,
                                          const CConjunctionRule& rule);
