#pragma once

#include "base/DynamicBitSet.h"
#include "base/OrderedMap.h"
#include "foundation/PositionGraph.h"
#include "semantics/structure/SemanticStructure.h"
#include "syntax/ellipsis/EllipsisItems.h"

class CQualityCalculator;
class CSynthesisModel;

// Leaves out what the templates of the language let a sentence leave out: "the boy reads books, and the girl letters".
//
// The nodes of the tree are arcs over positions, one for each leaf, and the items of a template run over them as a
// regular expression does over a text: forward to record what matches, and backward to confirm what leads from one end
// to the other and finds the node that it repeats.
class CEllipsisSynthesizer {
public:
	// The excluded nodes are left alone.
	CEllipsisSynthesizer(CSemanticStructure& structure, const CConstituentSet& excluded,
	                     const CQualityCalculator& calculator);
	~CEllipsisSynthesizer();

	void Synthesize();

private:
	using CItem = CEllipsisTemplateItem;
	using CNodes = CArray<const CConstituent*>;
	using CPositions = CDynamicBitSet;

	struct CConstituentArc : CManaged {
		CConstituent* Constituent;
		int Begin;
		int End;
		int CoreBegin; // behind the left children
		int CoreEnd;   // before the right ones
	};
	struct CEllipsisMatchRecord {
		const CItem* Item;
		CConstituent* Constituent;
		std::unique_ptr<CSynthesisModel> EllipsisModel = {}; // of an item whose core is left out
		CConstituent* Antecedent = nullptr;
		bool IsConfirmed = false;

		const CSynthesisModel& GetModel() const;
		const CGrammarValueSet& GetGrammarValue() const;
	};
	// On which side of its parent's core an item must find its node.
	enum class TSide { Left, Right, Any };
	enum class TDirection { Forward, Backward };

	CSemanticStructure& structure;
	const CConstituentSet& excluded;
	const CQualityCalculator& calculator;
	CGLD<CConstituentArc> graph{0};
	COrderedMap<const CItem*, CEllipsisMatchRecord> records; // of one template

	int AddConstituentArcs(int position, CConstituent& node);
	bool ApplyTemplate(const CEllipsisTemplate& ellipsis);

	// ---- Matching. Steps replace the positions where an item may begin by those where it then ends, or the other way
	// round. Without a parent any node will do. False when none is left.

	bool step(TDirection direction, const CItem& item, TSide side, const CConstituentArc* parent,
	          CPositions& positions);
	bool StepForward(const CItem& item, TSide side, const CConstituentArc* parent, CPositions& positions);
	bool StepBackward(const CItem& item, TSide side, const CConstituentArc* parent, CPositions& positions);
	bool matchMembers(TDirection direction, const CItem& item, const CConstituentArc& arc);
	bool MatchItem(const CItem& item, const CConstituentArc& arc);
	bool checkPlace(const CItem& item, const CConstituent& node) const;
	static bool checkWords(const CItem& item, const CConstituent& node, CGrammarValueSet& value);
	static bool makeEllipsisModel(CEllipsisMatchRecord& record, CGrammarValueSet& value);
	bool ConfirmMatch(CEllipsisMatchRecord& record, const CConstituentArc& arc, CPositions& positions);
	CEllipsisMatchRecord* FindMatchRecord(const CItem& item, const CConstituent& node);

	// ---- What is repeated: EllipsisAntecedents.cpp

	bool FindAntecedent(CEllipsisMatchRecord& record);
	bool takeAntecedent(CEllipsisMatchRecord& record, CConstituent& candidate) const;
	bool MatchesItemChain(const CConstituent& node, const CItemChain& chain);
	bool CheckBranchOrder(const CItem& item, const CConstituent& node, const CItem& otherItem,
	                      const CConstituent& otherNode);
	CNodes collectChildren(const CConstituent& parent) const;
	bool stepOverSiblings(const CItem& item, const CNodes& siblings, CPositions& positions);
	bool CheckAntecedent(const CEllipsisMatchRecord& record, const CConstituent& candidate) const;
	CSemanticStructureNonTreeLink* FindNonTreeLink(const CItem& item, const CConstituent& proform,
	                                               const CConstituent& controller) const;

	void ApplyMatches();
	void applyEllipsis(CEllipsisMatchRecord& record);
};
