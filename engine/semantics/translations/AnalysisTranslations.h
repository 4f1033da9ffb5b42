#pragma once

#include "base/OrderedMap.h"
#include "base/ShortArray.h"
#include "semantics/translations/Translation.h"

// What a translation rule wants of a node in the target language, by the persistent identifiers of that language.
struct CRuleTranslation {
	enum class TKind : std::uint8_t { SemanticClass, SurfaceSlot, Grammeme, GrammarCategory };

	TKind Kind;
	std::int32_t Value;
	CShortArray<std::uint32_t, 1> Mask = {}; // of the grammemes of a category
};
using CRuleTranslations = COrderedMap<std::int32_t, CRuleTranslation>;

// What the analysis of a sentence hands to its translation, besides the meaning. The keys of the maps are the IDs of
// nodes, and may have several values.
struct CAnalysisTranslations : CManaged {
	// The translations of a group can be used together. One may be in several groups.
	CArray<CArray<CTranslation*>> Groups;
	COrderedMap<std::int32_t, int> GroupsByAnchor;
	COrderedMap<std::int32_t, CTranslation*> TranslationsByNode;
	CRuleTranslations RuleTranslations;

	CArray<std::unique_ptr<CTranslation>> Candidates; // with those that are in no group
};

// Behind those that the node has.
inline CRuleTranslation& AddRuleTranslation(CRuleTranslations& map, std::int32_t id, CRuleTranslation request)
{
	return map.Add(id, std::move(request));
}
