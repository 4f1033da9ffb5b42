#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Matches the templates of ellipsis against a whole precise graph, and finds the words that they would restore.
class CGraphEllipsisChecker {
public:
	// The restored words, by their parents.
	CPreciseConstituentMap<CRequiredFillingEntry> Attachments;
	// Where the items of the templates have matched.
	COrderedMap<const CEllipsisTemplateItem*, CPreciseConstituent*> ConstituentsByMatchedItem;
	// The identifiers of those whose matching the debug log follows.
	CArray<std::int32_t> TemplatesToDebug;

	// Reads the options of the current engine context.
	CGraphEllipsisChecker();

	// Narrows each elliptic constituent to the items that have matched at it. One that keeps none is no longer usable.
	void Check(std::span<CPreciseConstituent* const> roots);
};
