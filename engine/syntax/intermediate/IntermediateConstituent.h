#pragma once

#include "foundation/PositionGraph.h"
#include "syntax/intermediate/ConstituentFragment.h"
#include "syntax/intermediate/PositionTables.h"
#include "syntax/rough/GenericConstituent.h"

class CIntermediateConstituentsGraph;
class CSlotAttachmentContext;

// A fragment as precise analysis tries it: over positions that take in its conjuncts in the same slot.
struct CChildExtent {
	const CConstituentFragment* Fragment;
	std::int16_t Begin;
	std::int16_t End;
	CConjunctSides MayBeJoined;
	CConjunctSides MustBeJoined;

	bool operator==(const CChildExtent&) const = default;
	struct CHash {
		std::size_t operator()(const CChildExtent& key) const
		{
			const std::size_t joins = key.MayBeJoined.Left | key.MayBeJoined.Right << 1 | key.MustBeJoined.Left << 2 |
			                          key.MustBeJoined.Right << 3;
			return ((reinterpret_cast<std::size_t>(key.Fragment) * 33 + key.Begin) * 33 + key.End) ^ joins << 5;
		}
	};
};

// When a child is known to fail.
enum class TKnownFailure : bool { OutsideEmergencyMode, Always };

// All rows of children that one rough constituent may have, as a graph over the logical positions from its MinBegin to
// its MaxEnd. A path of fragments from a position to the begin of the core is a row of left children, one from the end
// of the core a row of right children; the inside of brackets is a right path from CoreBegin to CoreEnd.
//
// It grows from the core outwards. Left fragments are sorted among the outgoing arcs of their begin, right ones among
// the incoming arcs of their end, best first; the tables say for each such position what the paths from there to the
// core have in common, and how good the best of them is. All tables cover all positions of the graph.
class CIntermediateConstituent : public CGLD<CConstituentFragment> {
public:
	using CChildSlot = CGenericChildSlot;

	// --- What it is

	CIntermediateConstituentsGraph* const Graph;
	const CGenericConstituent* const Constituent;
	// The brackets whose whole inside it fills, if it had to be built apart for them.
	CIntermediateConstituent* const ContextConstituent;
	// A sentence in emergency mode: its fragments are a chain of unrelated pieces, and only the qualities are kept up.
	bool IsRoot = false;
	std::uint32_t OrderRankMask = 0; // the order rules that its grammar value admits

	// --- By position

	// Those whose fragments are being built, or could not be.
	CDynamicBitSet PositionsInProgress;
	// How far from the core it may begin, and end: there a path has an outermost child that may be the last.
	CDynamicBitSet BeginDistances;
	CDynamicBitSet EndDistances;
	// The lowest order rank with which a path gets there, as in the rough constituent.
	CPositionTable<std::int16_t> LeftDistances;
	CPositionTable<std::int16_t> RightDistances;
	// The punctuators that may join it to a conjunct there: those of the rough constituent, narrowed.
	CPositionTable<std::uint32_t> PositionFlags;

	// The best path if the constituent begins or ends there, and the best one that more children may follow.
	CPositionTable<CQualityPair> EdgeQualities;
	CPositionTable<CQualityPair> ContinuationEdgeQualities;
	// How these paths account for the punctuators there, measured from the best.
	CPositionTable<CPositionQualities> EdgePunctuation;
	CPathPunctuation ContinuationPunctuation;

	// What the children up to there leave of its grammar value; null where no path comes.
	CPositionTable<CGrammarValueSet> BeginGrammarValues;
	CPositionTable<CGrammarValueSet> EndGrammarValues;
	// What they make possible of it, beyond the values of the bare core.
	CPositionTable<CGrammarValueSet> BeginModelGrammarValues;
	CPositionTable<CGrammarValueSet> EndModelGrammarValues;

	// Only without a core: the states of CEllipsisItemChecker over its templates.
	CPositionTable<CDynamicBitSet> LeftTemplateStates;
	CPositionTable<CDynamicBitSet> RightTemplateStates;

	// --- Counts and caches

	CArray<std::int32_t> SlotCounters; // by child slot: how many fragments were attached
	CHashMap<CChildExtent, TKnownFailure, CChildExtent::CHash> CheckMemo;
	mutable CHashMap<std::uint64_t, CGrammarValueSet> GrammarValueCache;      // by edges and conjunct intervals
	mutable CHashMap<std::uint64_t, CGrammarValueSet> ChildGrammarValueCache; // by child, slot and side

	// --- Making one (IntermediateConstituent.cpp)

	// The bare core.
	CIntermediateConstituent(CIntermediateConstituentsGraph& graph, const CGenericConstituent& constituent,
	                         CIntermediateConstituent* contextConstituent = nullptr);
	// The bare core again; only IsRoot stays.
	void Rebuild();

	// --- Small questions

	void MarkInProgress(int position) { PositionsInProgress.Add(position); }
	void ClearInProgress(int position) { PositionsInProgress.Remove(position); }
	bool IsInProgress(int position) const { return PositionsInProgress.Contains(position); }
	bool MayBeginAt(int position) const { return BeginDistances.Contains(Constituent->CoreBegin - position); }
	bool MayEndAt(int position) const { return EndDistances.Contains(position - Constituent->CoreEnd); }
	// Of its best children when it lies over these positions.
	CQuality GetSpanQuality(int begin, int end) const
	{
		return Combine(EdgeQualities[begin], EdgeQualities[end]).GetValue();
	}
	// Whether at least one fragment leads from one position to the other, through slots of these types alone.
	bool HasPathOfSlotKinds(int from, int to, CEnumSet<TSurfaceSlotType> kinds) const;

	// --- What precise analysis has found out (IntermediateConstituent.cpp)

	// None where nothing is known against the child.
	std::optional<TKnownFailure> LookupCheckMemo(const CChildExtent& extent) const;
	// A failure that always holds is never weakened.
	void AddToCheckMemo(const CChildExtent& extent, TKnownFailure failure);

	// --- What may follow a fragment towards the core (IntermediateConstituentContinuations.cpp)

	// The best path for a left, or right, fragment: its future ExtraPair. Sets its BestPartner, its joins and its
	// ContinuationComponent. The context is prepared for the fragment; what it says about the inner edge is changed.
	CQualityPair GetLeftContinuation(CConstituentFragment& fragment, CSlotAttachmentContext& context) const;
	CQualityPair GetRightContinuation(CConstituentFragment& fragment, CSlotAttachmentContext& context) const;
	// Whether it may begin, or end, at the position and have the slot filled elsewhere.
	bool HasLeftContinuation(int position, const CChildSlot& link) const;
	bool HasRightContinuation(int position, const CChildSlot& link) const;
	// Whether a fragment that touches it there is a homogeneous conjunct of it.
	bool HasConjoinedNeighbourAtBegin(const CConstituentFragment& fragment) const;
	bool HasConjoinedNeighbourAtEnd(const CConstituentFragment& fragment) const;

	// --- Grammar values (IntermediateConstituentValues.cpp)

	// When it lies over these positions. If it has a conjunct on a side: where that one's edge is.
	CGrammarValueSet GetSpanGrammarValue(int begin, int end, std::optional<int> leftConjunctEdge = {},
	                                     std::optional<int> rightConjunctEdge = {}) const;
	// On the child: its value in a slot that has a conjunct of it on that side too; null if it can have none.
	CGrammarValueSet GetConjoinedChildGrammarValue(const CIntermediateConstituent& parent, const CChildSlot& link,
	                                               CSurfaceSlot::TSide side) const;
	// On the child: narrow a value to the rules that join it to such a conjunct. False when there is none.
	bool ApplyLeftConjunctRules(const CIntermediateConstituent& parent, const CChildSlot& link,
	                            CGrammarValueSet& value) const;
	bool ApplyRightConjunctRules(const CIntermediateConstituent& parent, const CChildSlot& link,
	                             CGrammarValueSet& value) const;

	// --- Ellipsis (IntermediateConstituentEllipsis.cpp)

	// Without a core: fills an empty set with its templates, by index, that are complete over these positions.
	void GetTemplatesForSpan(int begin, int end, CDynamicBitSet& templates) const;
	// Without a core: whether one of those needs neither a group above it nor a slot.
	bool HasCompleteVariant(int begin, int end) const;
	// For a child without core: narrows this one's value to the child's templates, and gives the fragment their quality
	// and the conjuncts that they all need. False when none fits.
	bool ApplyEllipsisTemplates(CConstituentFragment& fragment, CGrammarValueSet& value,
	                            const CGrammarValueSet& childValue, CConjunctSides possibleConjuncts) const;

	// --- Attaching children. When the answer is false, nothing has changed.

	// Checks and rates a child whose inner edge has a path to the core, keeps its fragment and updates the tables.
	bool AttachLeftChild(CIntermediateConstituent& child, const CChildSlot& slot, int begin, int end);
	bool AttachRightChild(CIntermediateConstituent& child, const CChildSlot& slot, int begin, int end);
	// The next piece of a root, without any check of grammar.
	bool AttachChainChild(CIntermediateConstituent& child, const CChildSlot& slot, int begin, int end);
	// The same for a piece of another root, which keeps its qualities; behind those that end where it does.
	void CopyChainChild(const CConstituentFragment& source, const CChildSlot& slot);

	// --- Growing position by position

	// Whether what it has been through so far leaves it a chance over these positions.
	bool CanReuse(int begin, int end) const;
	// After the last attachment at a position: drops poor fragments and sums up the others.
	void CloseLeftNode(int position);
	void CloseRightNode(int position);
	// Keeps the PositionFlags of a begin whose conjunction rules its value there admits.
	void NarrowPunctuatorMask(int position);

	// --- Its fragments. It owns those that it has.

	// Behind all others at both of its positions.
	void AppendFragment(CConstituentFragment* fragment) { AddArc(fragment); }
	// By rank at its outer edge, before its equals.
	void InsertLeftFragment(CConstituentFragment* fragment) { AddArcSortedOutgoing(fragment); }
	void InsertRightFragment(CConstituentFragment* fragment) { AddArcSortedIncoming(fragment); }
	// Deletes it too.
	void RemoveFragment(CConstituentFragment* fragment)
	{
		DetachArc(fragment);
		delete fragment;
	}
};

const CGenericConstituent& CConstituentFragment::GetRoughChild() const { return *Child->Constituent; }
const CGenericConstituent& CConstituentFragment::GetRoughParent() const { return *Parent->Constituent; }
bool CConstituentFragment::IsLeftOfCore() const { return Begin < GetRoughParent().CoreBegin; }

// Whether what an ellipsis template restores for the item needs neither a group above it nor a slot.
bool CanEllipsisItemStandAlone(const CEllipsisTemplateItem& item);
// Whether a filler of the slot need not be the only child: the slot repeats, or goes with another of those filled.
bool IsSlotRefillable(const CGenericModel& model, const CDynamicBitSet& filledSlots, const CGenericChildSlot& slot);
// Whether the child is attached through such a slot.
bool HasRefillableSlotFor(const CGenericConstituent& parent, const CGenericConstituent& child);
