#pragma once

#include "base/Base.h"

class CEngineContext;

// A dictionary names an expression by its usual wording. So it can be checked against itself: is the expression found
// there?
enum class TSelfCheck {
	Collocations,
	Idioms,
	// Of the collocations that have equivalents in the target language of the context: is one of them offered?
	Translations
};
// Replaces the list by the identifiers of those that fail, in the source language of the context. One that belongs to
// several classes is there for each of them.
void CollectFailingCollocations(CEngineContext& context, TSelfCheck check, CArray<std::int32_t>& tarvikIds);
