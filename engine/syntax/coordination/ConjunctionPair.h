#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"

class CConjunctionCommonSlotRule;
class CConjunctionRule;
class CSurfaceSlot;
class CSurfaceSlotInstance;

// How coordination shows in grammar values, and what it asks of those of two neighbours.

// What a constituent has where it is not coordinated. Each is the default of a category of its own.
struct CCoordinationGrammemes {
	TGrammeme NotFollowed;   // no conjunction with the next constituent
	TGrammeme NotPreceded;   // none with the one before
	TGrammeme NoLeftBracket; // no first part of a double conjunction before it
	TGrammeme Uncoordinated; // in no chain at all

	// Of the dictionary that a set or a header belongs to.
	explicit CCoordinationGrammemes(const CMainHeader& header);
	explicit CCoordinationGrammemes(const CGrammarValueSet& set)
		: CCoordinationGrammemes(CMainHeader::Of(&set.GetCategoryTable()))
	{
	}
};

// The values that a set allows in the category of Uncoordinated, which tell kinds of chains apart: bit k stands for
// value k. There may be no more than 64 of them.
std::uint64_t GetCoordinationMask(const CGrammarValueSet& set);

// Whether two neighbours can be joined by a rule or, without one, can stay apart.
bool CheckConjunctionPair(const CConjunctionRule* rule, const CGrammarValueSet& left, const CGrammarValueSet& right);
// These narrow both, the left one, the right one. Where the answer is false a set may be narrowed in part.
bool FilterConjunctionPair(const CConjunctionRule* rule, CGrammarValueSet& left, CGrammarValueSet& right);
bool FilterConjunctionPairHead(const CConjunctionRule* rule, CGrammarValueSet& left, const CGrammarValueSet& right);
bool FilterConjunctionPairConjunct(const CConjunctionRule* rule, const CGrammarValueSet& left, CGrammarValueSet& right);

// Whether two conjuncts can be joined by a rule, or stay apart without one, when these let them share dependents.
bool AllowsSharedDependents(const CConjunctionRule* rule, std::span<const CConjunctionCommonSlotRule* const> used);

// Whether the fillers of two slots may be conjuncts, in this order: the first slot names the other, and they have a
// side in common. So may two fillers of one instance, unless it is for a particular word.
bool CanHoldConjuncts(const CSurfaceSlot& left, const CSurfaceSlot& right);
bool CanHoldConjuncts(const CSurfaceSlotInstance& left, const CSurfaceSlotInstance& right);
