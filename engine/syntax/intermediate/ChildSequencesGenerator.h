#pragma once

#include "foundation/ProfileSettings.h"
#include "syntax/intermediate/ChildPath.h"
#include "syntax/intermediate/IntermediateConstituent.h"
#include "syntax/models/QualityQuestions.h"

#include <memory>

class CChildSequencesCombiner;
class CPreciseModel;
template <class TRules>
class CChildPathEnumerator;
template <CSurfaceSlot::TSide Side>
class CSequenceBuilder;

// Child slots of a model, by index, for one side of the core.
struct CSideSlotSets {
	CDynamicBitSet Allowed;
	CDynamicBitSet Required; // on this very side
};

// What the punctuators at the inner edge of a child cost, and what they ask for.
struct CJoinPunctuation {
	CQuality Sum = {};
	CQuality Minimum = {}; // of the conjunction rules that explain some of them; 0 without any
	bool MustJoin = false; // set when the children have to be conjuncts, never cleared
};

// Finds the sequences of children with which an intermediate constituent, taken as one precise model, lies over
// certain positions: one at a time, best first. It announces how good the next one can be, so that precise analysis can
// let many generators take turns.
//
// Each side of the core has a search of its own (CChildPathEnumerator) under the rules of syntax (CSequenceBuilder);
// where there are two, CChildSequencesCombiner pairs their paths.
class CChildSequencesGenerator {
public:
	using TSide = CSurfaceSlot::TSide;
	using CFragments = CArray<const CConstituentFragment*>;
	// Of these rules one must hold.
	using CControlPathVariant = CArray<const CSlotCheckDescendantRule*>;

	// --- What it is asked. All that it points to must live longer.

	const ChildSequencesGeneratorSettings* const Settings;
	CIntermediateConstituent* const Constituent;
	const TParentSlotLocation Location; // of the constituent against its own parent
	const int Begin;
	const int End;
	const CPreciseModel* const Model;
	const CGrammarValueSet GrammarValue; // the model's
	bool EmergencyMode = false;

	// --- What Start works out

	CDynamicBitSet RequiredSlots;                         // child slots that some child must fill
	const CArray<COrderRankRecord>* OrderRanks = nullptr; // see GetOrderRanksOf
	bool ControlPathsFiltered = false;
	CArray<CControlPathVariant> ControlPaths;

	// --- How it stands

	TNextSequence NextKind = TNextSequence::None; // None: it is exhausted, or has not started
	CQuality NextQuality = ImpossibleQuality;
	CQuality PriorityDelta; // its turn comes by NextQuality + PriorityDelta
	int ResultCount = 0;
	// The caller may change these two, and then calls UpdateNextQuality. No sequence is rated above the bound; it may
	// be lowered until the first one is handed out.
	CQuality EstimateBound;
	bool IsConstituentBuilt = false;

	// --- Handing out sequences (ChildSequencesGenerator.cpp)

	// The positions must take in the core.
	CChildSequencesGenerator(const ChildSequencesGeneratorSettings& settings, CIntermediateConstituent& constituent,
	                         TParentSlotLocation location, const CPreciseModel& model, int begin, int end);
	~CChildSequencesGenerator();
	CChildSequencesGenerator(const CChildSequencesGenerator&) = delete;
	CChildSequencesGenerator& operator=(const CChildSequencesGenerator&) = delete;

	// Once. False when there can be no sequence.
	bool Start(bool emergencyMode);
	bool IsExhausted() const { return NextKind == TNextSequence::None; }
	// Replaces the fragments by the children, in the order of the text. False only says that there is no sequence as
	// good as announced: unless it is exhausted, the generator has a new announcement.
	bool GetNextSequence(CFragments& fragments, CQuality& quality);
	// Does nothing once it is exhausted.
	void UpdateNextQuality();

	// --- Small questions

	const CGenericConstituent& GetCore() const { return *Constituent->Constituent; }
	// The place of a slot in the orders that GrammarValue admits.
	const COrderRankRecord& GetOrderRanksOf(const CGenericChildSlot& slot) const
	{
		return OrderRanks != nullptr ? (*OrderRanks)[slot.Index] : slot;
	}
	// Where the paths of a side begin, and where they stop. The inside of brackets belongs to the right side.
	int GetOuterPosition(TSide side) const { return side == TSide::Left ? Begin : End; }
	int GetStopPosition(TSide side) const
	{
		return side == TSide::Left || GetCore().IsBracketed() ? GetCore().CoreBegin : GetCore().CoreEnd;
	}
	bool HasChildrenOn(TSide side) const { return GetOuterPosition(side) != GetStopPosition(side); }

	// --- What the model asks of its children (ChildSequencesGeneratorSlots.cpp, …Paths.cpp)

	// Fills empty sets, RequiredSlots too.
	void CollectSlotSets(CSideSlotSets& left, CSideSlotSets& right);
	// Fills ControlPaths and sets ControlPathsFiltered.
	void FilterControlPaths();
	bool AcceptsByControlPaths(const CConstituentFragment& fragment);
	// For a constituent without core: whether a path, which may be missing, has the members of one of its templates.
	// The set, if there is one, gets all such templates.
	bool CheckEllipsisItems(CDynamicBitSet* templates, TSide side, const CChildPathNode* path) const;
	// The same for a complete path, and for the other side too if that has no children.
	bool CheckEllipsisItemsOfSide(TSide side, const CChildPathNode& path) const;
	bool ArePathsCompatible(const CChildPathNode& left, const CChildPathNode& right) const;

	// --- Punctuators between children (ChildSequencesGeneratorPunctuation.cpp). False when some have no explanation.

	// Between the last child of a path and a fragment that follows it. Sets Sum and lowers Minimum.
	bool PairPunctuation(TSide side, const CChildPathNode& outer, const CConstituentFragment& inner, bool mayCoordinate,
	                     CJoinPunctuation& punctuation) const;
	// Between the last child of a path and the core; it may be a conjunct of the child before it. Sets Sum.
	bool CoreBoundaryPunctuation(TSide side, const CChildPathNode& node, bool mayCoordinate,
	                             CJoinPunctuation& punctuation) const;

private:
	template <TSide Side>
	using CEnumeratorPtr = std::unique_ptr<CChildPathEnumerator<CSequenceBuilder<Side>>>;

	// None for a side without children; the combiner only where there are both.
	CEnumeratorPtr<TSide::Left> leftEnumerator;
	CEnumeratorPtr<TSide::Right> rightEnumerator;
	std::unique_ptr<CChildSequencesCombiner> combiner;
	CQuality qualityOffset; // that brought the first sequence down to EstimateBound

	bool startSearches();
	template <TSide Side>
	bool startSide(CEnumeratorPtr<Side>& enumerator, CSideSlotSets& slots);
	void finish();
	CSequenceForecast forecast() const;
	CQuality limitQuality(CQuality quality) const;
	std::optional<CChildPaths> takeNextPaths();
	std::optional<CChildPaths> takeCompatiblePair();
};
