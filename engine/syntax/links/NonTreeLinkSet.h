#pragma once

#include "syntax/links/NonTreeLink.h"

class CLinkSetVariantNode;

// Links that go together in one reading of a tree.
struct CNonTreeLinkSetResult {
	CPreciseNonTreeLinks Links;
	CPreciseExternalNonTreeLinks ExternalLinks;
	// It failed the strict check, and was taken for lack of anything better.
	bool IsEmergency = false;
	// What it was drawn from, and goes by in the debug log; may be missing.
	const CLinkSetVariantNode* Hypothesis = nullptr;

	void Clear() { *this = {}; }
};
