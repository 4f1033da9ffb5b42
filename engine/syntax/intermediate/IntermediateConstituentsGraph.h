#pragma once

#include "syntax/intermediate/IntermediateConstituent.h"
#include "syntax/intermediate/MiniConstituent.h"
#include "syntax/rough/GenericConstituentsGraph.h"

class CMiniArcCollectorPool;

// A constituent that was built apart for the brackets whose whole inside it fills.
struct CBracketMemberKey {
	const void* BracketParent;
	int GenericId;

	bool operator==(const CBracketMemberKey&) const = default;
	struct CHash {
		std::size_t operator()(const CBracketMemberKey& key) const
		{
			return reinterpret_cast<std::size_t>(key.BracketParent) * 33 + key.GenericId;
		}
	};
};

// A fragment, by the ids of its rough constituents.
struct CSlotStatisticsKey {
	int ParentId;
	int ChildId;
	std::uint16_t SurfaceSlot;
	int Begin;
	int End;

	auto operator<=>(const CSlotStatisticsKey&) const = default;
};

// How the mini graph had rated it.
struct CFragmentStatistics {
	CQuality ArcQuality;
	CQuality AttachmentQuality;
	CQuality BestPathQuality; // from its outer edge to the core
	CQuality Threshold;       // that it had to pass
};

// The conjuncts that a child may have and must have: any, and those in its own slot.
struct CFragmentConjunctionFlags {
	CConjunctSides Possible;
	CConjunctSides Required;
	CConjunctSides HomogeneousPossible;
	CConjunctSides HomogeneousRequired;
};

// Every way in which the constituents of a rough graph can lie side by side and cover its stretch of text.
//
// It is built in two stages, both from the sentences downwards and only where they are asked for. The mini graph finds
// out cheaply which children lie on a good path at all; these are then attached with all checks, to intermediate
// constituents. Where no sentence comes out, emergency mode covers the sentences with chains of unrelated pieces.
//
// Mini constituents and intermediate ones belong to the heap of the sentence.
class CIntermediateConstituentsGraph : public CManaged {
public:
	static constexpr int NoEmergencyEnd = -1;

	CGenericConstituentsGraph& GenericGraph;

	// --- Settings

	IntermediateGraphSettings Settings; // MaxNumberOfArcs is at least 1
	// Options.
	bool ForceEmergencyMode;
	bool ForbidSingleEmergencySlot;
	bool ForceSingleEmergencySlot;
	bool CollectSlotStatistics = false; // set by whoever wants them in the result

	// --- The mini graph

	CArray<CMiniConstituent*> MiniConstituentsByGenericId; // none for those not asked for
	COrderedMap<CBracketMemberKey, CMiniConstituent*, CBracketMemberKey::CHash> MiniConstituentsByBracketParent;
	CMiniConstituent* RootMiniConstituent = nullptr; // the whole stretch
	CDynamicBitSet RootGenericIds;                   // its children
	bool IsEmergencyMode = false;                    // once set, it stays
	CQuality MiniArcMargin;                          // how far below the best path an arc may lie

	// --- Intermediate constituents

	CArray<CIntermediateConstituent*> ConstituentsByGenericId; // none for those not asked for
	COrderedMap<CBracketMemberKey, CIntermediateConstituent*, CBracketMemberKey::CHash> ConstituentsByBracketParent;
	CDynamicBitSet BuiltGenericIds; // the sentences that could be built
	// Those of them that lie on a path through the stretch: by begin, then the longer first.
	CArray<CIntermediateConstituent*> ResultConstituents;
	// The logical position where that path ends. Whoever has cut the rough graph short leaves it to emergency mode.
	int EmergencyEnd;

	// --- Statistics

	std::int32_t AttachmentAttemptsCount = 0;
	std::int32_t SuccessAttachmentsCount = 0;
	CSortedMap<CSlotStatisticsKey, CFragmentStatistics> SlotStatistics;

	// --- Making one

	// Empty, with the profile and the options of the current engine context.
	explicit CIntermediateConstituentsGraph(CGenericConstituentsGraph& genericGraph);
	CIntermediateConstituentsGraph(const CIntermediateConstituentsGraph&) = delete;
	CIntermediateConstituentsGraph& operator=(const CIntermediateConstituentsGraph&) = delete;

	// --- Building it. False: the stretch is not covered.

	// Once, before the others.
	bool Build();
	// Replaces the results.
	bool BuildEmergency();
	// For one result that precise analysis could not use; where that fails too, it is removed.
	bool RebuildConstituentInEmergencyMode(int genericId);
	const CArray<CIntermediateConstituent*>& GetResultConstituents() const { return ResultConstituents; }

	// --- Its constituents. The bracket parent, and what is found, may be none.

	CMiniConstituent* FindMiniConstituent(int genericId, const CMiniConstituent* bracketParent) const;
	void RegisterMiniConstituent(CMiniConstituent& mini);
	CIntermediateConstituent* FindConstituent(int genericId, const CIntermediateConstituent* bracketParent) const;
	void RegisterConstituent(CIntermediateConstituent& constituent);
	// These append: by id, and then those with a bracket parent. The root comes first among the mini constituents.
	void GetAllConstituents(CArray<CIntermediateConstituent*>& constituents) const;
	void GetAllMiniConstituents(CArray<CMiniConstituent*>& minis) const;
	// From ResultConstituents and BuiltGenericIds.
	void RemoveResult(const CIntermediateConstituent& constituent);

	// --- Questions about rough constituents, for both stages

	// Whether it is alive, is no truncated copy, and may lie over exactly these positions.
	static bool CanSpan(const CGenericConstituent& constituent, int begin, int end);
	// Whether a word inside the brackets begins where they do, and one ends where they do.
	enum class TInnerWords { OfConstituent, OfGraph };
	bool CheckBracketCore(const CGenericConstituent& brackets, TInnerWords words) const;
	// A sentence that was cut, or that reaches beyond the stretch: only emergency mode builds it.
	bool IsIncompleteSentence(const CGenericConstituent& constituent) const;
	// Whether a child over these positions is built apart, with this parent as its bracket parent.
	static bool IsBracketMember(const CGenericConstituent& parent, const CGenericConstituent& child, int begin,
	                            int end);

	// --- The mini stage

	// Makes RootMiniConstituent and all below it. False when no path leads through the stretch.
	bool BuildRootMiniGraph(CMiniArcCollectorPool& pool);
	// MiniArcMargin for chains, whose qualities differ by whole pieces.
	CQuality GetEmergencyMargin() const;
	// From the root downwards: how poor the arcs of each position may be.
	void ComputeQualityMargins();
	// With paths from both positions to its core; none if it has none.
	CMiniConstituent* GetOrBuildMini(CMiniArcCollectorPool& pool, CMiniConstituent* bracketParent,
	                                 const CGenericConstituent& constituent, int begin, int end);

	// --- The final stage. What can't be built is none.

	// Builds the sentences, from the end of the stretch backwards. True when they reach its begin.
	enum class TMode { Normal, Emergency };
	bool BuildTopLevel(TMode mode);
	// A sentence as a chain of pieces, in the place of what was built for it before.
	CIntermediateConstituent* BuildRoot(const CMiniConstituent& mini);
	// With paths from both positions to its core, along the arcs of its mini constituent.
	CIntermediateConstituent* GetOrBuildConstituent(CIntermediateConstituent* bracketParent,
	                                                const CMiniConstituent& mini, int begin, int end);
	// Whether the fragments kept at a position are so many that one so much worse is not wanted.
	bool IsBelowArcThreshold(const CIntermediateConstituent::CArcs& kept, const CConstituentFragment& fragment) const;
	// Of the best punctuators that the slot could have around such a child; impossible if it has none.
	static CQuality EstimateFragmentQuality(const CGenericConstituent& parent, const CGenericChildSlot& slot,
	                                        const CGenericConstituent& child, int begin, int end);

	// --- For results and counters

	// After the arc of the parent's mini constituent has been attached.
	void RecordSlotStatistics(const CMiniConstituent& parent, const CMiniArc& arc);
	// None where nothing was recorded.
	const CFragmentStatistics* FindSlotStatistics(const CSlotStatisticsKey& fragment) const;
	// A sentence has neither parent nor slot.
	CFragmentConjunctionFlags GetFragmentConjunctionFlags(const CIntermediateConstituent* parent,
	                                                      const CIntermediateConstituent& child,
	                                                      const CGenericChildSlot* slot, int begin, int end) const;
	// Adds its counts to those of the engine context.
	void WriteStatistics() const;
};
