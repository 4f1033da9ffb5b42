#pragma once

#include "syntax/ellipsis/RoughEllipsisState.h"

// Restores words that a sentence leaves out, where the ellipsis templates of the dictionary fit its rough graph.
//
// The templates are matched twice. Before the graph's models are finished, a generous match tells which words may be
// missing, and these get models. In every build an exact match over the linked graph makes constituents of no width
// from them, with the children, conjuncts and parents that their templates describe. Templates go level by level: each
// may use the words that the levels before it have restored. RoughEllipsisSteps.h lists the steps.
class CRoughEllipsisProcessor : public CManaged {
public:
	RoughEllipsisSettings Settings; // the builder brings those of the profile, but not before the initial pass

	// Not for a copy of a graph.
	explicit CRoughEllipsisProcessor(CGenericConstituentsGraph& graph);
	CRoughEllipsisProcessor(const CRoughEllipsisProcessor&) = delete;
	CRoughEllipsisProcessor& operator=(const CRoughEllipsisProcessor&) = delete;

	// Once, before the graph's models are expanded: adds those of the words that may be left out.
	void PrepareEllipsisModels();
	// In every pass, when the words of the text are attached: makes constituents of these models and attaches them.
	void ProcessEllipsis();

private:
	// What the matched templates of a level may restore.
	struct CLevel {
		CArray<const CLexeme*> Lexemes;
		RoughEllipsis::CPositionValues Positions; // only in the initial pass
	};

	RoughEllipsis::CState state;
	const bool disableEllipsisProcessing;
	CArray<TObjectId> templatesToDebug;         // for whoever sets a breakpoint
	CArray<const CEllipsisTemplate*> templates; // by level, the best first
	CArray<CLevel> levels;
	bool hasGraphChanged = false; // since the dispatcher ran

	void loadTemplates();
	void forgetMatches();

	void runInitialCycle(bool isPreparatory, CArray<const CEllipsisTemplate*>& matched);
	void collectPresentObjects(int level);
	void collectPositionGrammarValues(int level);
	void collectFillableSlots();
	void recordTemplatePositions(const CEllipsisTemplate& ellipsis);

	void runBuildCycle(bool isPreparatory);
	void collectModelGrammarValues();
	void applyTemplate(const CEllipsisTemplate& ellipsis, bool isPreparatory);
	void attachWordsOfText();
};
