#pragma once

#include "foundation/ProfileSettings.h"

class CGenericConstituentsGraph;

// Restores words that a sentence leaves out, where the ellipsis templates of the dictionary fit its rough graph.
//
// Templates are not matched yet: a sentence to which one might apply is an internal error, unless the option
// DisableEllipsisProcessing is on.
class CRoughEllipsisProcessor : public CManaged {
public:
	RoughEllipsisSettings Settings; // the builder brings those of the profile

	// Not for a copy of a graph.
	explicit CRoughEllipsisProcessor(CGenericConstituentsGraph& graph);
	CRoughEllipsisProcessor(const CRoughEllipsisProcessor&) = delete;
	CRoughEllipsisProcessor& operator=(const CRoughEllipsisProcessor&) = delete;

	// Once, before the graph's models are expanded: adds those of the words that may be left out.
	void PrepareEllipsisModels();
	// In every pass, when the words of the text are attached: makes constituents of these models and attaches them.
	void ProcessEllipsis();

private:
	CGenericConstituentsGraph& graph;
	const bool isDisabled;
};
